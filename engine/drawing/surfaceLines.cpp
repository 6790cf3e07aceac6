/*
 * Lays the grids of a hatch over a flat face and hands out each dash as a line in the model. The
 * face's triangles become an area in two coordinates of its plane, the hatching runs there, and
 * its ends go back through inModel.
 */
#include "engine/drawing/surfaceLines.h"
#include "engine/paper/hatch.h"

namespace Vantrel::Engine {

using geo::Vec, geo::Vec2;

void eachSurfaceLine(const Scene::Body& body, int face, const Fill& pattern, FunctionRef<void(Vec from, Vec to)> draw) {
  const geo::Surface surface = body.solid ? body.solid->surface(face) : geo::Surface(geo::Freeform());
  const auto* plane = std::get_if<geo::Plane>(&surface);
  if (!plane || !pattern.hatch) return;
  const geo::Frame& own = plane->frame;
  const Vec normal = unit(cross(body.placed.vector(own.x), body.placed.vector(own.y)));
  const bool isLevel = std::abs(normal.z) > 0.999;  // upright ones have level courses
  // A normal of (1, 0, 0) gives x = (0, 1, 0) and y = (0, 0, 1), so v is the height there.
  const Vec x = unit(isLevel ? Vec{1, 0, 0} - normal * normal.x : cross({0, 0, 1}, normal)), y = cross(normal, x);
  // The point of the plane nearest to the model's origin, not the face's own origin: so faces in
  // one plane share one grid.
  const Vec foot = normal * dot(normal, body.placed.point(own.origin));
  Drawing area;
  const geo::Mesh mesh = body.mesh(face);
  for (const auto& t : mesh.triangles) {
    for (const int corner : t) {
      const Vec p = body.placed.point(mesh.points[std::size_t(corner)]);
      area.points.push_back({dot(p, x), dot(p, y)});
    }
    area.ends.push_back(int(area.points.size()));
  }
  const Drawing::Item all{Drawing::Kind::Area, 0, 0, int(mesh.triangles.size())};
  const auto inModel = [&](Vec2 p) { return foot + x * p.u + y * p.v; };
  for (const FillGrid& grid : pattern.hatch->getFillGrids())
    if (grid.offset != 0)
      eachHatchLine(area, all, grid, pattern.size, [&](Vec2 from, Vec2 to, double phase) {
        if (length(to - from) < geo::kNear) return;
        eachDash(grid.getSegments(), pattern.size, from, to, phase,
                 [&](Vec2 a, Vec2 b) { draw(inModel(a), inModel(b)); });
      });
}

}  // namespace Vantrel::Engine
