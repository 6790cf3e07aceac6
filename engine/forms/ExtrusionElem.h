// Forms that stand on the plane of their sketch: drawn out from it, or blended from one outline into another.
#pragma once
#include "engine/forms/GenSweep.h"
#include "engine/placement/DrawnOut.h"

namespace Vantrel::Engine {

namespace geo {
struct CurveLoop;
struct VertexPair;
}

class ExtrusionElem : public ElementClass<ExtrusionElem, GenSweep>, public DrawnOut {
public:
  FIELD(double, startOffset, 0, {BuiltInParameter::EXTRUSION_START_PARAM, Limit::Offset});
  FIELD(double, endOffset, 1, {BuiltInParameter::EXTRUSION_END_PARAM, Limit::Offset});
  FIELD(XYZ, up, XYZ(0, 0, 1), Placed::Direction);  // the side of the plane to which offsets count
  geo::Line getWay() const override;
protected:
  double& offsetOf(int end) override { return end ? endOffset : startOffset; }
  Solids makeSolids() const override;
};

struct VertexConnection {  // corners that an edge connects
  int bottom = 0, top = 0;
  static constexpr auto members() { return std::tuple(&VertexConnection::bottom, &VertexConnection::top); }
};

class BlendElem : public ElementClass<BlendElem, GenSweep>, public DrawnOut {
public:
  enum Outline { Bottom, Top };  // the numbers of its sketches, which lie in one plane
  FIELD(double, bottomOffset, 0, {BuiltInParameter::BLEND_START_PARAM, Limit::Offset});
  FIELD(double, topOffset, 1, {BuiltInParameter::BLEND_END_PARAM, Limit::Offset});
  FIELD(XYZ, up, XYZ(0, 0, 1), Placed::Direction);
  FIELD(Arr<VertexConnection>, connections);  // none: corners are paired in their order

  geo::CurveLoop getProfile(Outline outline) const;  // throws when the sketch is not one loop
  std::vector<VertexConnection> getConnections() const;
  geo::Line getWay() const override;
protected:
  double& offsetOf(int end) override { return end ? topOffset : bottomOffset; }
  Solids makeSolids() const override;
};

// For all that blends two profiles: the pairs that were chosen, or those that follow from the numbers of curves.
std::vector<VertexConnection> connectionsOf(const Arr<VertexConnection>& chosen, const geo::CurveLoop& bottom,
                                            const geo::CurveLoop& top);
std::vector<geo::VertexPair> pairsOf(const Arr<VertexConnection>& chosen);

}  // namespace Vantrel::Engine
