/*
 * Builds solids from loops of curves, joins or cuts them, and compares a solid with a plain
 * extrusion. The creating methods follow one path: they take the engine's values out of the
 * arguments, check what the engine call needs, and wrap the new solid with own. Both Boolean
 * methods go through combined and differ only in where its result ends up. The analyzer does its
 * work once in Create and keeps the outcome in an Analysis, from which its getters read.
 */
#include "interface/DB/solids/GeometryCreationUtilities.h"
#include "engine/solids/extrusion.h"
#include "engine/solids/graphics.h"
#include "engine/solids/make.h"
#include "interface/core/Geometry.h"
#include "interface/DB/geometry/Curve.h"
#include "interface/DB/geometry/CurveLoop.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/solids/Solid.h"

namespace Vantrel::Tarsil::DB {

// The pair owns a new engine object. The indices are stored as given, since the loops they refer
// to aren't known here.
VertexPair::VertexPair(int firstVertexIdx, int secondVertexIdx)
    : Owning(Owner(new geo::VertexPair{firstVertexIdx, secondVertexIdx})) {}
int VertexPair::get_First() const { return get<&geo::VertexPair::first>(this); }
void VertexPair::set_First(int firstVertexIdx) { set<&geo::VertexPair::first>(this, ARG(firstVertexIdx)); }
int VertexPair::get_Second() const { return get<&geo::VertexPair::second>(this); }
void VertexPair::set_Second(int secondVertexIdx) { set<&geo::VertexPair::second>(this, ARG(secondVertexIdx)); }

static std::vector<geo::CurveLoop> loopsOf(const std::vector<Ref<CurveLoop>>& loops) {
  std::vector<geo::CurveLoop> all;
  // Each engine loop is copied into the list, so building a solid leaves the caller's loops as
  // they were.
  for (const Ref<CurveLoop>& l : loops) all.push_back(engine(l));
  return all;
}
static std::vector<geo::VertexPair> pairsOf(const std::vector<Ref<VertexPair>>& pairs) {
  std::vector<geo::VertexPair> all;
  for (const Ref<VertexPair>& p : pairs) all.push_back(engine(p));
  return all;
}
// Puts a bare solid in a new node that belongs to no element, which is what later lets it be
// changed in place.
static Ref<Solid> own(geo::SolidPtr solid) { return copyOut<Solid>(geo::Extract::own({std::move(solid)})); }

Ref<Solid> GeometryCreationUtilities::CreateExtrusionGeometry(const Loops& profileLoops, const XYZ& extrusionDir,
                                                              double extrusionDist) {
  return call(
      [&](const Loops& loops, const XYZ& way) {
        // The distance is a plain number that doesn't pass through ARG, so it is checked here,
        // before the extrusion starts.
        requireFinite(extrusionDist, "The distance must be finite.", "extrusionDist");
        return own(extrude(loopsOf(loops), geo::toVec(way), extrusionDist));
      },
      ARG(profileLoops), ARG(extrusionDir));
}

Ref<Solid> GeometryCreationUtilities::CreateRevolvedGeometry(const Ref<Frame>& coordinateFrame,
                                                             const Loops& profileLoops, double startAngle,
                                                             double endAngle) {
  return call(
      [&](const geo::Trf& frame, const Loops& loops) {
        requireFinite(startAngle, "The angle must be finite.", "startAngle");
        requireFinite(endAngle, "The angle must be finite.", "endAngle");
        // Only the origin, x and y go on to revolve. In an orthonormal, right-handed frame they
        // fix z as x cross y, whereas with a left-handed one the axis of turning would point the
        // other way.
        if (!coordinateFrame->IsOrthonormal() || !coordinateFrame->IsRightHanded())
          throw Exceptions::ArgumentException("The frame must be orthonormal and right-handed.", "coordinateFrame");
        return own(revolve({frame.origin, frame.x, frame.y}, loopsOf(loops), startAngle, endAngle));
      },
      ARG(coordinateFrame), ARG(profileLoops));
}

Ref<Solid> GeometryCreationUtilities::CreateSweptGeometry(const Ref<CurveLoop>& sweepPath, int pathAttachmentCrvIdx,
                                                          double pathAttachmentParam, const Loops& profileLoops) {
  return call(
      [&](const geo::CurveLoop& path, const Loops& loops) {
        // The index says which curve of the path the profile is attached to, and the parameter
        // where on it. Neither is checked here; sweep refuses index 2 on a path of two curves.
        return own(sweep(path, loopsOf(loops), {pathAttachmentCrvIdx, pathAttachmentParam}));
      },
      ARG(sweepPath), ARG(profileLoops));
}

Ref<Solid> GeometryCreationUtilities::CreateSweptBlendGeometry(const Ref<Curve>& pathCurve,
                                                               const std::vector<double>& pathParams,
                                                               const Loops& profileLoops,
                                                               const std::vector<VertexPairs>& vertexPairs) {
  return call(
      [&](const geo::Curve& path, auto& parameters, const Loops& loops, auto& given) {
        // Each inner list joins the vertices of one profile to those of the next, so two profiles
        // go with one list.
        std::vector<std::vector<geo::VertexPair>> pairs;
        for (const VertexPairs& p : given) pairs.push_back(pairsOf(p));
        return own(sweptBlend(path, parameters, loopsOf(loops), pairs));
      },
      ARG(pathCurve), ARG(pathParams), ARG(profileLoops), ARG(vertexPairs));
}

Ref<Solid> GeometryCreationUtilities::CreateBlendGeometry(const Ref<CurveLoop>& firstLoop,
                                                          const Ref<CurveLoop>& secondLoop,
                                                          const VertexPairs& vertexPairs) {
  // The list of pairs may be empty, in which case the engine matches the vertices without help.
  return call([&](const geo::CurveLoop& first, const geo::CurveLoop& second,
                  const VertexPairs& pairs) { return own(blend(first, second, pairsOf(pairs))); },
              ARG(firstLoop), ARG(secondLoop), ARG(vertexPairs));
}

// --- BooleanOperationsUtils

static geo::Extract combined(const geo::Extract& first, const geo::Extract& second, BooleanOperationsType type) {
  // An enumeration can hold a number that is none of its members, and the cast below would hand it
  // on unnoticed.
  if (!isMember(type)) throw Exceptions::ArgumentOutOfRangeException("booleanType", "");
  geo::Node node = *first.node;  // keeps its style and material
  // The cast works only while both enumerations give the same numbers to the same operations. The
  // function takes a list of solids to combine with, here just one.
  node.shape = combine(first.solid(), std::array{second.as<geo::SolidPtr>()}, geo::Combine(type));
  return geo::Extract::own(std::move(node));
}

Ref<Solid> BooleanOperationsUtils::ExecuteBooleanOperation(const Ref<Solid>& solid0, const Ref<Solid>& solid1,
                                                           BooleanOperationsType booleanType) {
  // The result goes out in a new object, and both arguments stay as they were.
  return call([&](auto& first, auto& second) { return copyOut<Solid>(combined(first, second, booleanType)); },
              ARG(solid0), ARG(solid1));
}

void BooleanOperationsUtils::ExecuteBooleanOperationModifyingOriginalSolid(const Ref<Solid>& solid0,
                                                                           const Ref<Solid>& solid1,
                                                                           BooleanOperationsType booleanType) {
  call(
      [&](geo::Extract& first, auto& second) {
        // Tested before anything is computed: geometry that comes straight from an element isn't
        // owned by the caller and must not be replaced.
        if (!first.owned)
          throw Exceptions::ArgumentException("The first solid object cannot be obtained directly from an element.",
                                              "solid0");
        // The right side is finished before the assignment, so if combining throws, the first
        // solid keeps its old shape. Afterwards the caller's same object holds the result.
        first = combined(first, second, booleanType);
      },
      ARG(solid0), ARG(solid1));
}

}  // namespace Vantrel::Tarsil::DB

namespace Vantrel::Engine::geo {

// --- ExtrusionAnalyzer

struct Analysis {
  // The solid as it was given, kept so that its faces can still be handed out after Create has
  // returned.
  Extract solid;
  // Holds a solid of its own, the extrusion compared with, and one alignment for each face number
  // of the solid above.
  Extrusion found;
};
}
namespace Vantrel::Tarsil::DB {

Ref<ExtrusionAnalyzer> ExtrusionAnalyzer::Create(const Ref<Solid>& solidGeometry, const Ref<Plane>& plane,
                                                 const XYZ& direction) {
  return call(
      [&](const geo::Extract& solid, const geo::Frame& base, const XYZ& way) {
        // The plane arrives as a frame and serves as the base from which the start and end are
        // measured.
        return copyOut<ExtrusionAnalyzer>({solid, analyse(solid.solid(), base, geo::toVec(way))});
      },
      ARG(solidGeometry), ARG(plane), ARG(direction));
}

XYZ ExtrusionAnalyzer::get_ExtrusionDirection() const {
  return call([&] { return geo::toXYZ(engine(this).found.direction); });
}
double ExtrusionAnalyzer::get_StartParameter() const {
  return call([&] { return engine(this).found.start; });
}
double ExtrusionAnalyzer::get_EndParameter() const {
  return call([&] { return engine(this).found.end; });
}
Ref<Face> ExtrusionAnalyzer::GetExtrusionBase() const {
  return call([&] {
    const geo::Extrusion& found = engine(this).found;
    // The base is a face of the extrusion that the analysis made, not of the solid that was
    // analysed.
    return as<Face>(GeometryObject::of(geo::Extract::own({found.solid}).ofFace(found.base)));
  });
}
std::vector<std::pair<Ref<Face>, ExtrusionAnalyzerFaceAlignment>> ExtrusionAnalyzer::CalculateFaceAlignment() const {
  return call([&] {
    std::vector<std::pair<Ref<Face>, ExtrusionAnalyzerFaceAlignment>> all;
    const geo::Analysis& own = engine(this);
    // The face number is the link between the two lists: alignment f belongs to face f of the
    // analysed solid, so neither may be reordered alone.
    for (int f = 0; f < own.solid.solid().faces(); ++f)
      all.push_back({as<Face>(GeometryObject::of(own.solid.ofFace(f))),
                     ExtrusionAnalyzerFaceAlignment(own.found.faces[std::size_t(f)])});
    return all;
  });
}

}  // namespace Vantrel::Engine::geo
