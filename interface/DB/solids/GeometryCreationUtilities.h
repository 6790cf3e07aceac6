// Makes solids, combines them, and says of which extrusion a solid is made.
#pragma once
#include <utility>
#include <vector>
#include "interface/core/Held.h"
#include "runtime/enumerations/Shapes.h"
#include "runtime/Object.h"

namespace Vantrel::Engine::geo {
struct Analysis;
struct VertexPair;
}
namespace Vantrel::Tarsil::DB {

class Curve;
class CurveLoop;
class Face;
class Frame;
class Plane;
class Solid;

// Solids of the add-in's own: drawn out, revolved, swept and blended from loops of curves, which stay as they are.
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

class BooleanOperationsUtils : public Object {
  BooleanOperationsUtils() = delete;
public:
  // A new solid. It has no faces when nothing is left.
  static Ref<Solid> ExecuteBooleanOperation(const Ref<Solid>& solid0, const Ref<Solid>& solid1,
                                            BooleanOperationsType booleanType);
  // The first solid becomes the result; one that belongs to an element is refused.
  static void ExecuteBooleanOperationModifyingOriginalSolid(const Ref<Solid>& solid0, const Ref<Solid>& solid1,
                                                            BooleanOperationsType booleanType);
};

// Compares a solid with the plain extrusion that has its outline and height, seen along a direction.
class ExtrusionAnalyzer : public Owning<Vantrel::Engine::geo::Analysis> {
public:
  using Owning::Owning;
  static Ref<ExtrusionAnalyzer> Create(const Ref<Solid>& solidGeometry, const Ref<Plane>& plane, const XYZ& direction);
  XYZ get_ExtrusionDirection() const;
  double get_StartParameter() const;  // along the direction, from the plane
  double get_EndParameter() const;
  Ref<Face> GetExtrusionBase() const;  // the outline, on the plane
  // For each face of the solid, how much of it lies on the extrusion.
  std::vector<std::pair<Ref<Face>, ExtrusionAnalyzerFaceAlignment>> CalculateFaceAlignment() const;
};

}  // namespace Vantrel::Tarsil::DB
