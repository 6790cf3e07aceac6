// Where a plane cuts the bodies in an IFC file.
#include <algorithm>
#include "engine/ifcfile/IFCSource.h"
#include "engine/ifcfile/regions.h"

namespace Vantrel::Engine {

using geo::Arrangement, geo::Frame, geo::Region, geo::Trf, geo::Vec, geo::Vec2;

// The outline of a face crosses the plane an even number of times: between the first two lies a side of the section,
// and so on. A corner on the plane lies behind it for all faces that meet there, so nothing is counted twice.
static void addCut(Arrangement& section, const IFCFace& face, const Frame& plane) {
  const Vec way = cross(plane.z(), areaVector(face));  // the body lies on its left
  std::vector<std::pair<double, Vec>> crossings;
  for (const std::vector<Vec>& loop : face)
    for (const auto& [a, b] : sidesOf(loop)) {
      const double before = plane.height(a), after = plane.height(b);
      if ((before < 0) == (after < 0)) continue;
      // From the same end for both faces that share this side: else they would miss each other by a hair.
      const Vec at = before < 0 ? a + (b - a) * (before / (before - after)) : b + (a - b) * (after / (after - before));
      crossings.emplace_back(dot(at, way), at);
    }
  std::ranges::sort(crossings, {}, &std::pair<double, Vec>::first);
  for (std::size_t i = 0; i + 1 < crossings.size(); i += 2)
    section.add(plane.in(crossings[i].second), plane.in(crossings[i + 1].second), 0, Arrangement::first);
}

static std::vector<Region> cut(const std::vector<IFCFace>& faces, const Frame& plane) {
  Arrangement section;
  for (const IFCFace& face : faces) addCut(section, face, plane);
  return section.regions([](int turns, int) { return turns != 0; });  // some faces look inwards
}

// All that may lie on one side of a plane is endless: so much of it as matters for these.
std::vector<Region> IFCSource::sectionOfHalfSpace(const IFCAnyHandle& item, const Trf& at, const Frame& plane,
                                                  Regions within) {
  const IFCAnyHandle surface = need(item, "BaseSurface");
  if (!file.isA(surface, "IfcPlane")) throw InvalidOperationException("It is cut by a surface that is no plane.");
  const Trf base = at * placeOf(need(surface, "Position"));
  const Vec out = file.read(item, "AgreementFlag") == ".F." ? -unit(base.z) : unit(base.z);  // of what is solid
  Vec2 low{INFINITY, INFINITY}, high{-INFINITY, -INFINITY};
  eachRing(within, [&](const geo::Ring& ring) {
    for (const geo::Side& s : ring) {
      low = {std::min(low.u, s.at.u), std::min(low.v, s.at.v)};
      high = {std::max(high.u, s.at.u), std::max(high.v, s.at.v)};
    }
  });
  const Vec2 corners[]{
      {low.u - 1, low.v - 1}, {high.u + 1, low.v - 1}, {high.u + 1, high.v + 1}, {low.u - 1, high.v + 1}};
  Region solid;
  for (const auto& [a, b] : sidesOf(corners)) {
    const double before = dot(plane.at(a) - base.origin, out), after = dot(plane.at(b) - base.origin, out);
    if (before <= 0) solid.outer.push_back({a});
    if ((before <= 0) != (after <= 0)) solid.outer.push_back({a + (b - a) * (before / (before - after))});
  }
  if (solid.outer.size() < 3) return {};
  if (!file.isA(item, "IfcPolygonalBoundedHalfSpace")) return {solid};
  // And of that what lies above or below an outline.
  const Trf place = at * placeOf(need(item, "Position"));
  IFCFace outline(1);
  for (const geo::Curve& c : curvesOf(need(item, "PolygonalBoundary"))) {
    const std::vector<Vec> points = c.transformed(place).tessellate();
    for (std::size_t i = 0; i + 1 < points.size(); ++i) outline[0].push_back(points[i] - unit(place.z) * geo::kLongest);
  }
  if (outline[0].size() < 3) return {solid};
  std::vector<IFCFace> faces;
  addSweep(faces, std::move(outline), unit(place.z) * (2 * geo::kLongest));
  return common({solid}, cut(faces, plane));
}

std::vector<Region> IFCSource::sectionOf(const IFCAnyHandle& item, const Trf& at, const Frame& plane, int depth) {
  if (!item.hasValue() || depth > kDeepest) return {};
  spend(1);
  if (file.isA(item, "IfcBooleanResult")) {
    const Regions first = sectionOf(need(item, "FirstOperand"), at, plane, depth + 1);
    const IFCAnyHandle other = need(item, "SecondOperand");
    if (first.empty()) return first;
    constexpr std::int64_t kToCombine = 16;  // it takes as long as so many steps
    spend(kToCombine);
    const Regions second = file.isA(other, "IfcHalfSpaceSolid") ? sectionOfHalfSpace(other, at, plane, first)
                                                                : sectionOf(other, at, plane, depth + 1);
    const std::string_view how = file.read(item, "Operator");
    return combined(first, second, [&](bool inFirst, bool inSecond) {
      return how == ".UNION." ? inFirst || inSecond : inFirst && inSecond == (how == ".INTERSECTION.");
    });
  }
  if (file.isA(item, "IfcMappedItem")) {
    const Mapped shared = mappedBy(item);
    Regions all;
    for (const IFCAnyHandle& part : shared.items)
      all = united(std::move(all), sectionOf(part, at * shared.to, plane, depth + 1));
    return all;
  }
  const IFCBody body = getPlaced(item, at, false, [&] {
    IFCBody read;
    addItem(read, item, at, depth);
    return read;
  });
  return cut(body.faces, plane);
}

// Walls of one shape are cut in the same places of it, by themselves and for their neighbours.
std::vector<Region> IFCSource::getSection(const IFCAnyHandle& product, const Frame& plane) {
  constexpr std::size_t kMostPlanes = 30, kMostShapes = 1000;
  constexpr std::int64_t kToFind = 10;  // as dear as so many steps: thousands of walls may stand in one place
  beginShape(0);
  spend(kToFind);
  const auto [place, isNew] = sectioned_.try_emplace(product);
  if (isNew)
    if (const std::optional<Shared> shared = getShared(product))
      if (const std::optional<Trf> back = shared->at.inverse()) place->second = {shared->shape, *back};
  const auto& [shape, back] = place->second;
  if (!shape.hasValue()) return readSection(product, plane);
  const Trf within = back * Trf{plane.x, plane.y, plane.z(), plane.origin};
  if (sections_.size() > kMostShapes) sections_.clear();
  std::vector<KnownSection>& known = sections_[shape];
  for (const KnownSection& s : known)
    if (s.plane.isNear(within, 1e-9)) return s.regions;
  Regions made = readSection(product, plane);
  if (known.size() == kMostPlanes) known.erase(known.begin());
  known.push_back({within, made});
  return made;
}

std::vector<Region> IFCSource::readSection(const IFCAnyHandle& product, const Frame& plane) {
  beginShape(0);
  Regions all;
  const auto add = [&](const IFCAnyHandle& part) {
    const Trf at = getPlace(part);
    for (const IFCAnyHandle& item : itemsOf(part, "Body")) all = united(std::move(all), sectionOf(item, at, plane, 0));
  };
  add(product);
  if (all.empty())
    for (const IFCAnyHandle& part : getParts(product))
      if (file.isA(part, "IfcBuildingElementPart")) add(part);
  return all;
}

}  // namespace Vantrel::Engine
