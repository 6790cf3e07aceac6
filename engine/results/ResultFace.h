// A face as results need it: triangles in the model, and their corners in u and v, which add-ins measure by. So it can
// also be kept where no element has it.
#pragma once
#include "engine/geometry/PlanGrid.h"
#include "engine/solids/solid.h"

namespace Vantrel {
class Reader;
class Writer;
}
namespace Vantrel::Engine {

struct FaceMesh {
  geo::Mesh mesh{};
  std::vector<geo::Vec2> uv{};  // of its points
  static FaceMesh of(const geo::Solid& solid, int face, const geo::Trf& placed);
  bool operator==(const FaceMesh& o) const;
  bool isPossible() const;
  void save(Writer& w) const;
  static FaceMesh load(Reader& r);
};

// Laid out flat: in feet along the surface, whatever u and v count in.
class ResultFace {
public:
  explicit ResultFace(std::shared_ptr<const FaceMesh> face);
  geo::Vec2 flat(geo::Vec2 uv) const { return {uv.u * scale_.u, uv.v * scale_.v}; }
  geo::Vec2 parametersOf(geo::Vec2 flat) const { return {flat.u / scale_.u, flat.v / scale_.v}; }
  geo::Vec2 nearest(geo::Vec point) const;  // to a point in the model
  bool covers(geo::Vec2 flat) const { return find(flat) >= 0; }
  geo::Vec at(geo::Vec2 flat) const;      // in the model; beside the face, its plane goes on
  geo::Vec normal(geo::Vec2 flat) const;  // out of the solid
  double area() const { return area_; }
  // The sides of the face; of a round one, also the lines along which it bends.
  struct Side {
    geo::Vec2 from, to;
  };
  const std::vector<Side>& sides() const { return sides_; }

private:
  using Triangle = std::array<int, 3>;
  geo::Vec2 corner(int i) const { return flat(face_->uv[std::size_t(i)]); }
  const geo::Vec& there(int i) const { return face_->mesh.points[std::size_t(i)]; }
  int find(geo::Vec2 flat) const;  // the triangle there; -1: none
  const Triangle& triangleAt(geo::Vec2 flat) const;

  std::shared_ptr<const FaceMesh> face_;
  geo::Vec2 scale_{1, 1};
  double area_ = 0;
  std::vector<Side> sides_;
  geo::PlanGrid grid_;
};

}  // namespace Vantrel::Engine
