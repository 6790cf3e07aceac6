#include "interface/DB/solids/GeometryCreationUtilities.h"
#include "engine/solids/graphics.h"
#include "engine/solids/make.h"
#include "interface/core/Geometry.h"
#include "interface/DB/geometry/Curve.h"
#include "interface/DB/geometry/CurveLoop.h"
#include "interface/DB/geometry/Frame.h"
#include "interface/DB/solids/Solid.h"

namespace Vantrel::Tarsil::DB {

VertexPair::VertexPair(int firstVertexIdx, int secondVertexIdx)
    : Owning(Owner(new geo::VertexPair{firstVertexIdx, secondVertexIdx})) {}
int VertexPair::get_First() const { return get<&geo::VertexPair::first>(this); }
void VertexPair::set_First(int firstVertexIdx) { set<&geo::VertexPair::first>(this, ARG(firstVertexIdx)); }
int VertexPair::get_Second() const { return get<&geo::VertexPair::second>(this); }
void VertexPair::set_Second(int secondVertexIdx) { set<&geo::VertexPair::second>(this, ARG(secondVertexIdx)); }

static std::vector<geo::CurveLoop> loopsOf(const std::vector<Ref<CurveLoop>>& loops) {
  std::vector<geo::CurveLoop> all;
  for (const Ref<CurveLoop>& l : loops) all.push_back(engine(l));
  return all;
}
static std::vector<geo::VertexPair> pairsOf(const std::vector<Ref<VertexPair>>& pairs) {
  std::vector<geo::VertexPair> all;
  for (const Ref<VertexPair>& p : pairs) all.push_back(engine(p));
  return all;
}
static Ref<Solid> own(geo::SolidPtr solid) { return copyOut<Solid>(geo::Extract::own({std::move(solid)})); }

Ref<Solid> GeometryCreationUtilities::CreateExtrusionGeometry(const Loops& profileLoops, const XYZ& extrusionDir,
                                                              double extrusionDist) {
  return call(
      [&](const Loops& loops, const XYZ& way) {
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
        std::vector<std::vector<geo::VertexPair>> pairs;
        for (const VertexPairs& p : given) pairs.push_back(pairsOf(p));
        return own(sweptBlend(path, parameters, loopsOf(loops), pairs));
      },
      ARG(pathCurve), ARG(pathParams), ARG(profileLoops), ARG(vertexPairs));
}

Ref<Solid> GeometryCreationUtilities::CreateBlendGeometry(const Ref<CurveLoop>& firstLoop,
                                                          const Ref<CurveLoop>& secondLoop,
                                                          const VertexPairs& vertexPairs) {
  return call([&](const geo::CurveLoop& first, const geo::CurveLoop& second,
                  const VertexPairs& pairs) { return own(blend(first, second, pairsOf(pairs))); },
              ARG(firstLoop), ARG(secondLoop), ARG(vertexPairs));
}

}  // namespace Vantrel::Tarsil::DB
