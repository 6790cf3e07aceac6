// Grids and reference planes.
#include "interface/DB/datums/Datums.h"
#include "engine/datums/Grid.h"
#include "engine/datums/RefPlane.h"
#include "engine/families/Family.h"
#include "engine/views/DBView.h"
#include "interface/core/checks.h"
#include "interface/core/elements.h"
#include "interface/core/Geometry.h"
#include "interface/Creation/Document.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/geometry/CurveKinds.h"
#include "interface/DB/views/View.h"

namespace Vantrel::Tarsil::Creation {

using namespace Exceptions;
using Kind = geo::Curve::Kind;

// --- reference planes

static Ref<DB::ReferencePlane> planeThrough(const Ref<DB::Document>& in, const DB::XYZ& bubbleEnd,
                                            const DB::XYZ& freeEnd, const DB::XYZ& cutVec, const Ref<DB::View>& view) {
  // The view must be of the same document, because its id may be stored in the new plane as its
  // owner.
  requireIn(engine(in), view, "pView");
  validateFamilyCreationMethod(engine(in), eng::FamilyOperation::ReferencePlane);
  // The owner view is set in the step that creates the plane, so a plane meant for one view is not
  // left without its owner. With no view, or with one that shows the model, ownerViewId is left
  // alone.
  return create<DB::ReferencePlane>(engine(in), "", [&](eng::ADocument& document) {
    const DB::ElementId made = eng::RefPlane::create(document, bubbleEnd, freeEnd, cutVec);
    // All views of the model show it. Where there is no model, it is a drawing like others.
    if (view && !engine(view).showsModel())
      document.edit(document.at<eng::RefPlane>(made))->ownerViewId = view->get_Id();
    return made;
  });
}
Ref<DB::ReferencePlane> ItemFactoryBase::NewReferencePlane(const DB::XYZ& bubbleEnd, const DB::XYZ& freeEnd,
                                                           const DB::XYZ& cutVec, const Ref<DB::View>& pView) {
  return call([&] {
    requireGiven(bubbleEnd, freeEnd, cutVec);
    return planeThrough(getDocument(), bubbleEnd, freeEnd, cutVec, pView);
  });
}
// Takes a third point in place of a cut vector and works the vector out itself, then goes on like
// NewReferencePlane.
Ref<DB::ReferencePlane> ItemFactoryBase::NewReferencePlane2(const DB::XYZ& bubbleEnd, const DB::XYZ& freeEnd,
                                                            const DB::XYZ& thirdPnt, const Ref<DB::View>& pView) {
  return call([&] {
    requireGiven(bubbleEnd, freeEnd, thirdPnt);
    // The part of aside that runs along the line is taken away, so what is left stands square to
    // it. With bubbleEnd (10,0,0), freeEnd (0,0,0) and thirdPnt (4,3,0), way is (1,0,0), aside is
    // (4,3,0) and their product is 4, which leaves (0,3,0). A third point on the line would leave
    // a zero vector.
    const DB::XYZ way = (bubbleEnd - freeEnd).Normalize(), aside = thirdPnt - freeEnd;
    return planeThrough(getDocument(), bubbleEnd, freeEnd, aside - way * aside.DotProduct(way), pView);
  });
}

// --- grids

static DB::ElementId gridAlong(eng::ADocument& document, const Ref<DB::Curve>& curve) {
  if (!curve) throw ArgumentNullException("", "Value cannot be null.");
  const geo::Curve& line = engine(curve);
  // Has to come before the ends are asked for, since an unbounded curve has none.
  if (!line.isBound()) throw ArgumentException("Can't create grid with the unbounded curve.", "");
  const geo::Vec way = line.to() - line.from();
  if (line.kind() == Kind::line) {
    // A straight grid must be level and have some length in plan. A line from (0,0,0) to (0,0,5)
    // fails on its height, and one whose ends coincide fails on its length.
    if (std::abs(way.z) > geo::kEqual || std::hypot(way.x, way.y) <= geo::kEqual)
      throw ArgumentException("Can't create grid with the input curve.", "");
  } else {
    // Arcs are held as ellipses, so the kind is tested as well as the shape: a true ellipse leaves
    // arc null and is refused.
    const auto* arc = line.kind() == Kind::arc ? std::get_if<geo::Ellipse>(&line.shape()) : nullptr;
    // The axis of the arc must be vertical, which means the arc lies level. An axis of (0,0,1)
    // gives 0 and passes, while (0,1,0) gives 1 and is refused.
    if (!arc || std::hypot(arc->frame.z().x, arc->frame.z().y) > geo::kParallel) throw InvalidOperationException("");
  }
  return eng::Grid::create(document, line);
}

// The curve is checked inside the create step, by gridAlong, so both public overloads can pass
// theirs on untested, even a null one.
static Ref<DB::Grid> newGrid(const Ref<DB::Document>& in, const Ref<DB::Curve>& curve) {
  return create<DB::Grid>(engine(in), "", [&](eng::ADocument& document) { return gridAlong(document, curve); });
}
Ref<DB::Grid> Document::NewGrid(const Ref<DB::Line>& line) {
  return call([&] { return newGrid(getDocument(), line); });
}
Ref<DB::Grid> Document::NewGrid(const Ref<DB::Arc>& arc) {
  return call([&] { return newGrid(getDocument(), arc); });
}
Ref<DB::ElementSet> Document::NewGrids(const Ref<DB::CurveArray>& curves) {
  return call(
      [&](const Ref<DB::CurveArray>& lines) {
        eng::ADocument& here = engine(getDocument());
        const auto made = New<DB::ElementSet>();
        // One change spans all the curves, so a curve refused by gridAlong ends the whole call and
        // not just its own grid.
        change(here, [&] {
          for (const Ref<DB::Curve>& line : lines) made->Insert(wrap<DB::Element>(here.find(gridAlong(here, line))));
        });
        // Locked only now, because the loop above still has to insert into the set.
        made->set_IsReadOnlyInternal(true);
        return made;
      },
      ARG(curves));
}

}  // namespace Vantrel::Tarsil::Creation
