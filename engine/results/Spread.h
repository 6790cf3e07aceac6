// Values at a few points, spread over all of a face.
#pragma once
#include "engine/results/FieldData.h"
#include "engine/results/ResultFace.h"

namespace Vantrel::Engine {

// Triangles between the points and the border of the face. What holds at a corner that is no point is mixed from up to
// three of them; beside all points, what holds on their border holds on. The same for all measurements.
class Spread {
public:
  Spread(const ResultFace& face, const std::vector<geo::Vec2>& points);  // in feet along the face; at least one
  std::shared_ptr<const geo::Mesh> mesh;                                 // in the model
  std::vector<float> values(const Samples& samples, int measurement) const;

private:
  struct Mix {
    std::array<int, 3> points{};
    std::array<float, 3> shares{1, 0, 0};
  };
  std::vector<Mix> mixes_;  // by corner of the mesh
};

}  // namespace Vantrel::Engine
