#include "engine/terrain/SiteSurface.h"
#include "engine/elements/Properties.h"
#include "engine/solids/extent.h"

namespace Vantrel::Engine {

using geo::Vec, geo::Vec2;

ElementId SiteSurface::create(ADocument& document, const std::vector<Vec>& points) {
  const auto made = document.add<SiteSurface>();
  made->addPoints(points);
  return made->id();
}

void SiteSurface::addPoints(const std::vector<Vec>& more) {
  std::vector<Vec> all;
  if (points)
    for (const XYZ& p : *points) all.push_back(geo::toVec(p));
  all.insert(all.end(), more.begin(), more.end());
  std::vector<std::size_t> order(all.size());
  for (std::size_t i = 0; i < order.size(); ++i) order[i] = i;
  const auto placeOf = [&](std::size_t i) {
    return std::pair(std::llround(all[i].x / geo::kNear), std::llround(all[i].y / geo::kNear));
  };
  std::sort(order.begin(), order.end(),
            [&](std::size_t a, std::size_t b) { return std::pair(placeOf(a), a) < std::pair(placeOf(b), b); });
  std::vector<bool> isOld(all.size());
  for (std::size_t i = 1; i < order.size(); ++i) isOld[order[i - 1]] = placeOf(order[i - 1]) == placeOf(order[i]);
  Arr<XYZ> kept;
  for (std::size_t i = 0; i < all.size(); ++i)
    if (!isOld[i]) kept.appendOne(geo::toXYZ(all[i]));
  points = std::move(kept);
}

void SiteSurface::regenerate(ADocument&) const {
  mesh_ = nullptr;
  latest_ = 0;
  if (getMesh().triangles.empty()) throw InvalidOperationException("The points of a surface cannot lie on one line.");
}

const geo::Triangulation& SiteSurface::getMesh() const {
  if (!mesh_) {
    std::vector<Vec2> plan;
    if (points)
      for (const XYZ& p : *points) plan.push_back({p.get_X(), p.get_Y()});
    mesh_ = std::make_shared<const geo::Triangulation>(plan);
  }
  return *mesh_;
}

std::optional<double> SiteSurface::getHeightAt(Vec2 at) const {
  const geo::Triangulation& mesh = getMesh();
  if (const int found = mesh.find(at, latest_); found >= 0) latest_ = found;
  return mesh.at(
      at, [&](int i) { return (*points)[i].get_Z(); }, latest_);
}

double SiteSurface::getArea() const {
  double area = 0;
  const auto at = [&](int i) { return geo::toVec((*points)[i]); };
  for (const auto& t : getMesh().triangles)
    area += length(cross(at(t.corners[1]) - at(t.corners[0]), at(t.corners[2]) - at(t.corners[0]))) / 2;
  return area;
}

static geo::RepPtr shapeOf(geo::Mesh mesh) {
  return std::make_shared<const geo::Rep>(geo::Rep{{geo::Node{std::make_shared<const geo::Mesh>(std::move(mesh))}}});
}

geo::RepPtr SiteSurface::getGeometry() const {
  const geo::Triangulation& mesh = getMesh();
  if (mesh.triangles.empty()) return nullptr;
  geo::Mesh shape;
  for (const XYZ& p : *points) shape.points.push_back(geo::toVec(p));
  for (const auto& t : mesh.triangles) shape.triangles.push_back(t.corners);
  return shapeOf(std::move(shape));
}

geo::RepPtr SiteSurface::getLayers() const {
  constexpr double depth = 10;  // below its lowest point
  const geo::Triangulation& mesh = getMesh();
  if (mesh.triangles.empty()) return nullptr;
  const double bottom = getExtent().min.z - depth;
  const int below = points->size();  // each point has one there
  geo::Mesh earth;
  for (const bool deep : {false, true})
    for (const XYZ& p : *points) earth.points.push_back({p.get_X(), p.get_Y(), deep ? bottom : p.get_Z()});
  for (const auto& [corners, beside] : mesh.triangles) {
    const auto [a, b, c] = corners;
    earth.triangles.push_back(corners);
    earth.triangles.push_back({below + a, below + c, below + b});
    for (std::size_t i = 0; i < 3; ++i) {
      if (beside[i] >= 0) continue;
      const int from = corners[(i + 1) % 3], to = corners[(i + 2) % 3];
      earth.triangles.push_back({from, below + from, below + to});
      earth.triangles.push_back({from, below + to, to});
    }
  }
  return shapeOf(std::move(earth));
}

geo::Extent SiteSurface::getExtent() const {
  geo::Extent box;
  if (points)
    for (const XYZ& p : *points) box.add(geo::toVec(p));
  return box;
}

void SiteSurface::properties(Properties<SiteSurface>& p) {
  p.add<&SiteSurface::getArea>(BuiltInParameter::SURFACE_AREA, &SiteSurface::points);
}

}  // namespace Vantrel::Engine
