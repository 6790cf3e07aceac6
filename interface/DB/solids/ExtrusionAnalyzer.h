// Compares a solid with the plain extrusion that has its outline and height, seen along a direction.
#pragma once
#include <utility>
#include <vector>
#include "interface/core/Held.h"
#include "runtime/Shapes.h"

namespace Vantrel::Engine::geo {
struct Analysis;
}
namespace Vantrel::Tarsil::DB {

class Face;
class Plane;
class Solid;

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
