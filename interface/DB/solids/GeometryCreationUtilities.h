// Solids of the add-in's own: drawn out, revolved, swept and blended from loops of curves, which stay as they are.
#pragma once
#include <vector>
#include "interface/core/Held.h"

namespace Vantrel::Engine::geo {
struct VertexPair;
}
namespace Vantrel::Tarsil::DB {

class Curve;
class CurveLoop;
class Frame;
class Solid;

class VertexPair : public Owning<Vantrel::Engine::geo::VertexPair> {  // joins a vertex of one loop to one of the next
public:
  using Owning::Owning;
  VertexPair(int firstVertexIdx, int secondVertexIdx);
  int get_First() const;
  void set_First(int firstVertexIdx);
  int get_Second() const;
  void set_Second(int secondVertexIdx);
};

class GeometryCreationUtilities : public Object {
  GeometryCreationUtilities() = delete;
public:
  using Loops = std::vector<Ref<CurveLoop>>;
  using VertexPairs = std::vector<Ref<VertexPair>>;

  static Ref<Solid> CreateExtrusionGeometry(const Loops& profileLoops, const XYZ& extrusionDir, double extrusionDist);
  // About the frame's z axis; angle 0 is where its x axis points, in the plane of which the loops are drawn.
  static Ref<Solid> CreateRevolvedGeometry(const Ref<Frame>& coordinateFrame, const Loops& profileLoops,
                                           double startAngle, double endAngle);
  static Ref<Solid> CreateSweptGeometry(const Ref<CurveLoop>& sweepPath, int pathAttachmentCrvIdx,
                                        double pathAttachmentParam, const Loops& profileLoops);
  static Ref<Solid> CreateSweptBlendGeometry(const Ref<Curve>& pathCurve, const std::vector<double>& pathParams,
                                             const Loops& profileLoops, const std::vector<VertexPairs>& vertexPairs);
  static Ref<Solid> CreateBlendGeometry(const Ref<CurveLoop>& firstLoop, const Ref<CurveLoop>& secondLoop,
                                        const VertexPairs& vertexPairs);
};

}  // namespace Vantrel::Tarsil::DB
