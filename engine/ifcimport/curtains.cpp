// Curtain walls. A file shows the bodies of their panels and bars: these tell where the lines of the grid lie.
#include <algorithm>
#include <numeric>
#include "engine/curtains/CGDriver.h"
#include "engine/curtains/CurtainWallType.h"
#include "engine/datums/Level.h"
#include "engine/document/names.h"
#include "engine/ifcimport/IFCImporter.h"
#include "engine/ifcimport/regions.h"
#include "engine/walls/VWall.h"

namespace Vantrel::Engine {

using geo::Vec;

namespace {

constexpr double kBar = 0.5;  // no bar is wider, as a rule

struct Filling {
  Reach along, up;
  bool isBar;
};

// The direction in plan in which most of it lies.
Vec wayOf(const std::vector<Vec>& points) {
  const Vec middle = std::accumulate(points.begin(), points.end(), Vec()) / double(points.size());
  double xx = 0, yy = 0, xy = 0;
  for (const Vec p : points) {
    const Vec d = p - middle;
    xx += d.x * d.x, yy += d.y * d.y, xy += d.x * d.y;
  }
  const double angle = std::atan2(2 * xy, xx - yy) / 2;
  return {std::cos(angle), std::sin(angle), 0};
}

// Where its lines lie that run one way, from border to border: in the middle of bars, or between panels.
std::vector<double> linesOf(const std::vector<Filling>& pieces, Reach Filling::*across, Reach Filling::*along) {
  const bool hasBars = std::ranges::any_of(pieces, &Filling::isBar);
  Reach whole;
  std::vector<double> places;
  for (const Filling& p : pieces) {
    const Reach& reach = p.*across;
    whole.add(reach.from), whole.add(reach.to);
    if (p.isBar && (p.*along).size() > reach.size()) places.push_back(reach.middle());
    if (!hasBars) places.insert(places.end(), {reach.from, reach.to});
  }
  std::ranges::sort(places);
  std::vector<double> lines;
  for (std::size_t i = 0, end; i < places.size(); i = end) {
    for (end = i; end < places.size() && places[end] - places[i] < kBar / 2;) ++end;
    lines.push_back(std::accumulate(places.begin() + std::ptrdiff_t(i), places.begin() + std::ptrdiff_t(end), 0.0) /
                    double(end - i));
  }
  if (lines.empty() || lines.front() > whole.from + kBar) lines.insert(lines.begin(), whole.from);
  if (lines.back() < whole.to - kBar || lines.size() < 2) lines.push_back(whole.to);
  return lines;
}

// Of that name, without rules of its own for the lines: hands have laid them.
const CurtainWallType* typeFor(ADocument& document, std::string name, bool hasBars) {
  const CurtainWallType* like = nullptr;
  constexpr auto kNone = LineLayout().spacing;
  const auto isPlain = [](const CurtainRules& rules) { return rules.u.spacing == kNone && rules.v.spacing == kNone; };
  bool isFound = false;
  document.elements().each(classOf<CurtainWallType>(), [&](const Element& e) {
    const auto& type = static_cast<const CurtainWallType&>(e);
    if (isFound) return;
    const bool fits = type.rules.furniture.hasMullions() == hasBars;
    isFound = fits && isPlain(type.rules) && (name.empty() || type.name == name);
    if (isFound || !like || (fits && like->rules.furniture.hasMullions() != hasBars)) like = &type;
  });
  if (!like || isFound) return like;
  if (name.empty()) name = hasBars ? "Curtain wall with mullions" : "Curtain wall";
  const auto& made = document.at<CurtainWallType>(like->createIdenticalAndAddNamed(document, name));
  makeNameUnique(made);
  const auto type = document.edit(made);
  type->rules.u = type->rules.v = {};
  if (!hasBars) type->rules.furniture.u = type->rules.furniture.v = {};
  return &made;
}

}  // namespace

ElementId IFCImporter::addCurtainWall(const IFCAnyHandle& product) {
  std::vector<std::pair<std::vector<Vec>, bool>> bodies;
  const auto add = [&](const IFCAnyHandle& part) {
    if (std::vector<Vec> points = from.getBody(part).points; !points.empty())
      bodies.emplace_back(std::move(points), from.file.isA(part, "IfcMember"));
  };
  for (const IFCAnyHandle& part : from.getParts(product)) add(part);
  if (bodies.empty()) add(product);
  if (bodies.empty()) return {};
  std::vector<Vec> all;
  for (const auto& [points, isBar] : bodies) all.insert(all.end(), points.begin(), points.end());
  const Vec along = wayOf(all), left{-along.y, along.x, 0};
  Reach across;
  for (const Vec p : all) across.add(dot(p, left));
  constexpr double kThickest = 3;
  if (across.size() > kThickest) throw InvalidOperationException("It does not stand in one plane.");
  std::vector<Filling> pieces;
  for (const auto& [points, isBar] : bodies) {
    Filling& piece = pieces.emplace_back(Reach(), Reach(), isBar);
    for (const Vec p : points) piece.along.add(dot(p, along)), piece.up.add(p.z);
  }
  const std::vector<double> uprights = linesOf(pieces, &Filling::along, &Filling::up),
                            levels = linesOf(pieces, &Filling::up, &Filling::along);
  const std::string name = usableName(from.textOf(from.getType(product), "Name"));
  const CurtainWallType* type = typeFor(document, name.substr(name.find(':') + 1),
                                        std::ranges::any_of(pieces, &Filling::isBar));
  if (!type) return {};
  const Level& level = levelOf(product, levels.front());
  const auto pointAt = [&](double u, double z) { return along * u + left * across.middle() + Vec{0, 0, z}; };
  const ElementId made = VWall::create(
      document,
      {.axis = geo::Curve::line(pointAt(uprights.front(), level.elevation), pointAt(uprights.back(), level.elevation)),
       .height = levels.back() - levels.front(),
       .offset = levels.front() - level.elevation},
      *type, level.id(), false, false);
  document.regenerate();
  const CGDriver& grid = CGDriver::get(document.at<VWall>(made), 0);
  const double somewhere = (uprights[0] + uprights[1]) / 2, low = (levels[0] + levels[1]) / 2;
  for (std::size_t i = 1; i + 1 < uprights.size(); ++i) grid.addLine(false, pointAt(uprights[i], low), false);
  for (std::size_t i = 1; i + 1 < levels.size(); ++i) grid.addLine(true, pointAt(somewhere, levels[i]), false);
  return made;
}

void IFCImporter::importCurtainWalls() {
  each("IfcCurtainWall", [&](const IFCAnyHandle& product) { return addCurtainWall(product); });
}

}  // namespace Vantrel::Engine
