/*
 * Keeps the points of a terrain, one for each place in plan, and answers from a triangulation of
 * them: heights, area, the visible surface and the earth below. The triangulation is made by
 * getGround at the first question and then shared by all the others. Only regenerate drops it, so
 * a change of points, gaps or ridges shows in the answers after that has run. Triangles inside a
 * gap stay in the mesh, and whoever walks over it has to ask covers to leave them out.
 */
#include "engine/terrain/SiteSurface.h"
#include "engine/elements/fieldTypes.h"
#include "engine/elements/Properties.h"
#include "engine/solids/extent.h"
#include "engine/solids/feature.h"

namespace Vantrel::Engine {

using geo::Vec, geo::Vec2;

ElementId SiteSurface::create(ADocument& document, const std::vector<Vec>& points) {
  const auto made = document.add<SiteSurface>();
  // The field is false by default, for the sake of older files. New surfaces hand their heights to
  // the triangulation.
  made->hasRidges = true;
  made->addPoints(points);
  return made->id();
}

// Compares places on a grid of kNear and ignores the height, so two points above one another count
// as the same. Rounding first keeps the order consistent, which a set needs: with a plain
// tolerance, a could equal b and b equal c while a and c differ.
bool ByPlace::operator()(const XYZ& a, const XYZ& b) const {
  const auto coarse = [](double feet) { return std::llround(feet / geo::kNear); };
  const auto u = coarse(a.get_X()), v = coarse(b.get_X());
  return u < v || (u == v && coarse(a.get_Y()) < coarse(b.get_Y()));
}

bool GroundPoints::isPossible() const {
  return allPass(1, [](const XYZ& p) { return !p.IsNull() && Engine::isPossible(p); });
}

// A point at a place that is already taken replaces the old one: after (1, 2, 3), adding (1, 2, 5)
// changes the height there to 5.
void SiteSurface::addPoints(const std::vector<Vec>& more) {
  points.edit([&](GroundPoints& all) {
    for (const Vec p : more) all.replace(geo::toXYZ(p));
  });
}

// Whether some of them are clearly the corners of a triangle: so high that it is one on any grid of a Triangulation. As
// a rule, the first ones tell.
static bool spanTriangle(const GroundPoints& points) {
  // False only means that it is not clear. With corners at (0, 0) and (100, 0), the point (50, 40)
  // gives a cross product of 4000 against 10 * (100 + 64), about 1640, and passes. The point (50,
  // 10) gives 1000 against about 1510 and does not.
  constexpr double clear = 10;
  std::vector<Vec2> corners;
  for (const XYZ& p : points) {
    const Vec2 at{p.get_X(), p.get_Y()};
    if (corners.size() < 2) {
      if (corners.empty() || length(at - corners[0]) > clear) corners.push_back(at);
    } else if (const Vec2 side = corners[1] - corners[0];
               std::abs(cross(side, at - corners[0])) > clear * (length(side) + length(at - corners[0])))
      return true;
  }
  return false;
}

void SiteSurface::regenerate(ADocument&) const {
  // Dropped first, as getGround would otherwise answer from the old points. The triangulation is
  // only made here if the quick test cannot tell.
  ground_ = nullptr;
  if (!spanTriangle(*points) && getGround().mesh.triangles.empty())
    throw InvalidOperationException("The points of a surface cannot lie on one line.");
}

// Its sides are those of triangles, too, where they run between points.
static std::vector<std::array<int, 2>> linesAround(const Arr<XYZ>& gaps, std::span<const Vec2> points) {
  // The index of the point at this place in plan, or -1. A side with an end that meets no point is
  // left out of the lines.
  const auto numberOf = [&](const XYZ& p) {
    const Vec2 at{p.get_X(), p.get_Y()};
    const auto there = std::ranges::find_if(points, [&](Vec2 o) { return length(o - at) < geo::kShortCurve; });
    return there == points.end() ? -1 : int(there - points.begin());
  };
  std::vector<std::array<int, 2>> lines;
  // Gaps hold their sides as pairs, so the step is 2, and a single point left at the end is passed
  // over.
  for (int i = 0; i + 1 < gaps.size(); i += 2)
    if (const int a = numberOf(gaps[i]), b = numberOf(gaps[i + 1]); a >= 0 && b >= 0 && a != b) lines.push_back({a, b});
  return lines;
}
static bool isIn(const Arr<XYZ>& gaps, Vec2 p) {  // an odd number of sides lies to the right of it
  bool isSo = false;
  for (int i = 0; i + 1 < gaps.size(); i += 2) {
    const Vec2 a{gaps[i].get_X(), gaps[i].get_Y()}, b{gaps[i + 1].get_X(), gaps[i + 1].get_Y()};
    // The first condition is false for a side along u, so the division never has a zero below it.
    // For (5, 5) in a square from 0 to 10, only the side at u = 10 lies to the right: one change,
    // so it is inside.
    isSo ^= (a.v > p.v) != (b.v > p.v) && a.u + (b.u - a.u) * (p.v - a.v) / (b.v - a.v) > p.u;
  }
  return isSo;
}

// The points, the plan and the heights are filled in the same order, so the corner numbers of a
// triangle fit all of them. Without ridges the heights stay empty.
SiteSurface::Ground& SiteSurface::getGround() const {
  if (!ground_) {
    std::vector<Vec> all;
    std::vector<Vec2> plan;
    std::vector<double> heights;
    for (const XYZ& p : *points) {
      all.push_back(geo::toVec(p));
      plan.push_back({p.get_X(), p.get_Y()});
      if (hasRidges) heights.push_back(p.get_Z());
    }
    ground_ = std::make_shared<Ground>(
        Ground{std::move(all), geo::Triangulation(plan, linesAround(gaps, plan), heights)});
    for (const auto& [corners, beside] : ground_->mesh.triangles) {
      Vec2 middle;
      // Sides of a gap that run between points are also sides of triangles, so the middle can
      // speak for the whole triangle. isOpen gets one entry for each triangle, in the order of the
      // mesh, by which covers looks it up.
      for (const int corner : corners) middle = middle + plan[std::size_t(corner)] * (1 / 3.0);
      ground_->isOpen.push_back(isIn(gaps, middle));
    }
  }
  return *ground_;
}

// Nothing beside the mesh or in a gap. The search starts at the last triangle found, and a miss
// leaves that start as it was.
std::optional<double> SiteSurface::heightIn(Ground& ground, Vec2 at) {
  const int found = ground.mesh.find(at, ground.latest);
  if (found >= 0) ground.latest = found;
  if (!ground.covers(found)) return {};
  return ground.mesh.at(
      at, [&](int i) { return ground.points[std::size_t(i)].z; }, ground.latest);
}

geo::Feature SiteSurface::getFeature(const geo::Reference& part) const {
  // The call of getGround also fills ground_, which the function below copies.
  if (part.name || getGround().mesh.triangles.empty()) return {};
  const Vec x = geo::toVec(right), y = geo::toVec(ahead);
  // Shares the ground instead of pointing to the surface, so it stays valid, with the heights of
  // that time, when regenerate drops ground_.
  const auto heightAt = [ground = ground_](Vec2 at) {
    if (const std::optional<double> height = heightIn(*ground, at)) return *height;
    const auto away = [&](Vec p) { return length(Vec2{p.x, p.y} - at); };
    // In a gap, too, the point nearest in plan gives the height.
    return std::ranges::min(ground->points, {}, away).z;  // beside it, its border goes on
  };
  return {geo::Relief{{x, y, cross(x, y), geo::toVec(origin)}, heightAt}};
}

double SiteSurface::getArea() const {
  double area = 0;
  const Ground& ground = getGround();
  const auto at = [&](int i) { return ground.points[std::size_t(i)]; };
  for (std::size_t i = 0; i < ground.mesh.triangles.size(); ++i)
    if (const auto& [a, b, c] = ground.mesh.triangles[i].corners; ground.covers(int(i)))
      area += length(cross(at(b) - at(a), at(c) - at(a))) / 2;
  return area;
}

static geo::RepPtr shapeOf(geo::Mesh mesh) {
  return std::make_shared<const geo::Rep>(geo::Rep{{geo::Node{std::make_shared<const geo::Mesh>(std::move(mesh))}}});
}

geo::RepPtr SiteSurface::getGeometry() const {
  const Ground& ground = getGround();
  if (ground.mesh.triangles.empty()) return nullptr;
  geo::Mesh shape;
  // All points are copied, even those that only open triangles use, so that the corner numbers
  // stay right.
  shape.points = ground.points;
  for (std::size_t i = 0; i < ground.mesh.triangles.size(); ++i)
    if (ground.covers(int(i))) shape.triangles.push_back(ground.mesh.triangles[i].corners);
  return shapeOf(std::move(shape));
}

// Closes the surface to a solid: the covered triangles on top, the same ones at a flat bottom, and
// walls around. A square of two triangles has 2 above, 2 below and 2 for each of its 4 sides, 12
// in all.
geo::RepPtr SiteSurface::getLayers(ElementId) const {
  constexpr double depth = 10;  // below its lowest point
  const Ground& ground = getGround();
  if (ground.mesh.triangles.empty()) return nullptr;
  const double bottom = getExtent().min.z - depth;
  const int below = int(ground.points.size());  // each point has one there
  geo::Mesh earth;
  for (const bool deep : {false, true})
    for (const Vec p : ground.points) earth.points.push_back({p.x, p.y, deep ? bottom : p.z});
  for (std::size_t t = 0; t < ground.mesh.triangles.size(); ++t) {
    const auto& [corners, beside] = ground.mesh.triangles[t];
    if (!ground.covers(int(t))) continue;
    const auto [a, b, c] = corners;
    earth.triangles.push_back(corners);
    // Turned the other way round than the top, so that it faces down.
    earth.triangles.push_back({below + a, below + c, below + b});
    for (std::size_t i = 0; i < 3; ++i) {
      // beside[i] lies across from corner i, over the side between the other two. A wall is needed
      // where nothing covered follows, at the outer border as well as around a gap.
      if (ground.covers(beside[i])) continue;
      const int from = corners[(i + 1) % 3], to = corners[(i + 2) % 3];
      earth.triangles.push_back({from, below + from, below + to});
      earth.triangles.push_back({from, below + to, to});
    }
  }
  return shapeOf(std::move(earth));
}

geo::Extent SiteSurface::getExtent() const {
  geo::Extent box;
  for (const XYZ& p : *points) box.add(geo::toVec(p));
  return box;
}

void SiteSurface::properties(Properties<SiteSurface>& p) {
  p.add<&SiteSurface::getArea>(BuiltInParameter::SURFACE_AREA, &SiteSurface::points);
}

}  // namespace Vantrel::Engine
