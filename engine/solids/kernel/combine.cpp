// Several solids as one: united, cut out of each other, or side by side.
#include <algorithm>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepAlgoAPI_BooleanOperation.hxx>
#include <BRepAlgoAPI_Splitter.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepGProp.hxx>
#include <GProp_GProps.hxx>
#include <ShapeUpgrade_UnifySameDomain.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>

#include "engine/solids/kernel/kernel.h"
#include "engine/solids/make.h"

namespace Vantrel::Engine::geo::kernel {

// Hands the names of the faces that went into an operation on to the faces that came out of it.
template<class Operation> static void pass(const Names& before, Operation& op, Names& after) {
  for (Names::Iterator i(before); i.More(); i.Next()) {
    if (op.IsDeleted(i.Key())) continue;
    const TopTools_ListOfShape& now = op.Modified(i.Key());
    for (const Origin& o : i.Value()) {
      if (now.IsEmpty()) give(after, i.Key(), o);
      for (const TopoDS_Shape& f : now) give(after, f, o);
    }
  }
}

// What lies within that distance of each other, counts as one.
static SolidPtr combineWithin(double distance, const Solid& solid, std::span<const SolidPtr> tools, Combine how) {
  return guarded([&] {
    Names before, after;
    TopTools_ListOfShape arguments, others;
    arguments.Append(unwrap(solid, before));
    for (const SolidPtr& t : tools) others.Append(unwrap(*t, before));
    BRepAlgoAPI_BooleanOperation op;
    op.SetArguments(arguments);
    op.SetTools(others);
    op.SetOperation(how == Combine::unite ? BOPAlgo_FUSE : how == Combine::subtract ? BOPAlgo_CUT : BOPAlgo_COMMON);
    op.SetNonDestructive(true);  // the solids that came in never change
    op.SetFuzzyValue(distance);
    op.Build();
    if (op.HasErrors()) throw GeometryError("The solids cannot be combined.");
    if (!TopExp_Explorer(op.Shape(), TopAbs_FACE).More()) return SolidPtr();
    pass(before, op, after);
    if (how != Combine::unite) return wrap(op.Shape(), after);
    // Plane faces that now lie side by side become one; curved ones stay as they are, closed faces would come back.
    ShapeUpgrade_UnifySameDomain unify(op.Shape(), true, true, false);
    TopTools_IndexedDataMapOfShapeListOfShape around;
    TopExp::MapShapesAndAncestors(op.Shape(), TopAbs_EDGE, TopAbs_FACE, around);
    for (int i = 1; i <= around.Extent(); ++i)
      for (const TopoDS_Shape& f : around(i))
        if (BRepAdaptor_Surface(TopoDS::Face(f)).GetType() != GeomAbs_Plane) unify.KeepShape(around.FindKey(i));
    unify.Build();
    Names unified;
    struct {
      const Handle(BRepTools_History) & h;
      bool IsDeleted(const TopoDS_Shape& s) { return h->IsRemoved(s); }
      const TopTools_ListOfShape& Modified(const TopoDS_Shape& s) { return h->Modified(s); }
    } history{unify.History()};
    pass(after, history, unified);
    return wrap(unify.Shape(), unified);
  });
}

static bool hasSeam(const Solid& s) {
  for (int f = 0; f < s.faces(); ++f)
    if (s.period(f, 0)) return true;
  return false;
}

// Where rounds cross each other at their seams, the kernel may miss that they meet at all: then it sees more when it
// looks less closely.
SolidPtr combine(const Solid& solid, std::span<const SolidPtr> tools, Combine how) {
  const SolidPtr result = combineWithin(0, solid, tools, how);
  const auto isRound = [](const SolidPtr& tool) { return hasSeam(*tool); };
  if (how == Combine::unite || !hasSeam(solid) || std::none_of(tools.begin(), tools.end(), isRound)) return result;
  const double untouched = how == Combine::subtract ? solid.mass().volume : 0;
  const double blurred = 10 * kNear * (1 + solid.totalArea());  // so much may come of the way it looks
  const auto isUntouched = [&](const SolidPtr& s) {
    return std::abs((s ? s->mass().volume : 0) - untouched) <= blurred;
  };
  if (!isUntouched(result)) return result;
  const SolidPtr again = combineWithin(kNear, solid, tools, how);
  return isUntouched(again) ? result : again;
}

static double sideOf(const TopoDS_Shape& solid, const Frame& plane) {  // above 0: it lies above
  double most = 0;
  for (TopExp_Explorer i(solid, TopAbs_VERTEX); i.More(); i.Next())
    if (const double height = plane.height(from(BRep_Tool::Pnt(TopoDS::Vertex(i.Current()))));
        std::abs(height) > std::abs(most))
      most = height;
  if (std::abs(most) > kNear) return most;
  GProp_GProps all;  // all its corners lie on the plane
  BRepGProp::VolumeProperties(solid, all);
  return plane.height(from(all.CentreOfMass()));
}

std::array<SolidPtr, 2> halves(const Solid& solid, const Frame& middle, double reach, const Origin& capBelow,
                               const Origin& capAbove) {
  return guarded([&] {
    Names own;
    TopTools_ListOfShape arguments, tools;
    arguments.Append(unwrap(solid, own));
    const TopoDS_Face square = BRepBuilderAPI_MakeFace(gp_Pln(gp_Ax3(ax2(middle))), -reach, reach, -reach, reach);
    tools.Append(square);
    BRepAlgoAPI_Splitter op;
    op.SetArguments(arguments);
    op.SetTools(tools);
    op.SetNonDestructive(true);  // the solid that came in never changes
    op.Build();
    if (op.HasErrors()) throw GeometryError("The solid cannot be cut there.");
    std::array<SolidPtr, 2> parts;
    for (const int above : {0, 1}) {
      BRep_Builder make;
      TopoDS_Compound all;
      make.MakeCompound(all);
      bool any = false;
      for (TopExp_Explorer i(op.Shape(), TopAbs_SOLID); i.More(); i.Next())
        if ((sideOf(i.Current(), middle) > 0) == above) make.Add(all, i.Current()), any = true;
      if (!any) continue;
      Names before = own, after;
      give(before, square, above ? capAbove : capBelow);
      pass(before, op, after);
      parts[std::size_t(above)] = wrap(all, after);
    }
    return parts;
  });
}

SolidPtr beside(std::span<const SolidPtr> solids) {
  return guarded([&] {
    BRep_Builder make;
    TopoDS_Compound all;
    make.MakeCompound(all);
    Names names;
    for (const SolidPtr& s : solids) make.Add(all, unwrap(*s, names));
    return wrap(all, names);
  });
}

}  // namespace Vantrel::Engine::geo::kernel
