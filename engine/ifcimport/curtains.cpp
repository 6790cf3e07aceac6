// Curtain walls. A file shows the bodies of their panels and bars: these tell where the lines of the grid lie.
#include <algorithm>
#include <numeric>
#include "engine/curtains/CGDriver.h"
#include "engine/curtains/CurtainGridLine.h"
#include "engine/curtains/CurtainPanel.h"
#include "engine/curtains/CurtainWallType.h"
#include "engine/curtains/Mullion.h"
#include "engine/datums/Level.h"
#include "engine/document/names.h"
#include "engine/families/FamilySymbol.h"
#include "engine/geometry/PlanGrid.h"
#include "engine/ifcimport/IFCImporter.h"
#include "engine/ifcimport/regions.h"
#include "engine/solids/extent.h"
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
  const auto& made = document.at<CurtainWallType>(like->createIdenticalAndAddNamed(document, name + " of the file"));
  takeName(made, name);
  const auto type = document.edit(made);
  type->rules.u = type->rules.v = {};
  if (!hasBars) type->rules.furniture.u = type->rules.furniture.v = {};
  return &made;
}

}  // namespace

ElementId IFCImporter::addCurtainWall(const IFCAnyHandle& product) {
  struct Body {
    std::vector<Vec> points;
    bool isBar, isDoor;
  };
  std::vector<Body> bodies;
  const auto add = [&](const IFCAnyHandle& part) {
    if (std::vector<Vec> points = from.getBody(part).points; !points.empty())
      bodies.push_back({std::move(points), from.file.isA(part, "IfcMember"), from.file.isA(part, "IfcDoor")});
  };
  for (const IFCAnyHandle& part : from.getParts(product)) add(part);
  if (bodies.empty()) add(product);
  if (bodies.empty()) return {};
  std::vector<Vec> all;
  for (const bool withDoors : {false, true})  // which stand open
    for (const auto& [points, isBar, isDoor] : bodies)
      if (isDoor == withDoors && (!withDoors || all.empty())) all.insert(all.end(), points.begin(), points.end());
  const Vec along = wayOf(all), left{-along.y, along.x, 0};
  Reach across;
  for (const Vec p : all) across.add(dot(p, left));
  constexpr double kThickest = 3;
  if (across.size() > kThickest) throw InvalidOperationException("It does not stand in one plane.");
  std::vector<Filling> pieces;
  for (const auto& [points, isBar, isDoor] : bodies) {
    Filling& piece = pieces.emplace_back(Reach(), Reach(), isBar);
    for (const Vec p : points) piece.along.add(dot(p, along)), piece.up.add(p.z);
  }
  const std::vector<double> uprights = linesOf(pieces, &Filling::along, &Filling::up),
                            levels = linesOf(pieces, &Filling::up, &Filling::along);
  const CurtainWallType* type = typeFor(document, nameOfType(from, product),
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
  std::vector<ElementId> uprightLines{{}}, levelLines{{}};
  for (std::size_t i = 1; i + 1 < uprights.size(); ++i)
    uprightLines.push_back(grid.addLine(false, pointAt(uprights[i], low), false));
  for (std::size_t i = 1; i + 1 < levels.size(); ++i)
    levelLines.push_back(grid.addLine(true, pointAt(somewhere, levels[i]), false));
  document.regenerate();
  // Where a panel goes on beyond a line, that has a gap.
  const auto open = [&](ElementId line, double u, double z) {
    if (const auto* l = document.find<CurtainGridLine>(line)) grid.changeSegment(*l, pointAt(u, z), true);
  };
  for (const Filling& p : pieces) {
    if (p.isBar) continue;
    const auto isAcross = [](const Reach& reach, double line) {
      return reach.from + kBar < line && line < reach.to - kBar;
    };
    for (std::size_t i = 1; i < uprightLines.size(); ++i)
      for (std::size_t j = 1; isAcross(p.along, uprights[i]) && j < levels.size(); ++j)
        if (const double z = (levels[j - 1] + levels[j]) / 2; p.up.from < z && z < p.up.to)
          open(uprightLines[i], uprights[i], z);
    for (std::size_t i = 1; i < levelLines.size(); ++i)
      for (std::size_t j = 1; isAcross(p.up, levels[i]) && j < uprights.size(); ++j)
        if (const double u = (uprights[j - 1] + uprights[j]) / 2; p.along.from < u && u < p.along.to)
          open(levelLines[i], u, levels[i]);
  }
  return made;
}

// Each stands where its own middle is: so it keeps its id, and what is said of it.
void IFCImporter::noteFillings(const IFCAnyHandle& product, const VWall& wall) {
  constexpr double kBeside = 0.5;
  const Vec along = unit(wall.axis->to() - wall.axis->from());
  const auto placeOf = [&](const geo::Outline& box) {
    const Vec middle = (box.min + box.max) / 2;
    return geo::Vec2{dot(middle, along), middle.z};
  };
  struct Filling {
    const Element* element;
    geo::Vec2 at;
  };
  std::vector<Filling> fillings;
  geo::PlanGrid nearby;
  const auto add = [&](const auto& all) {
    for (const Element* e : all)
      if (const geo::Extent box = e->getExtent(); !box.isEmpty()) {
        const geo::Vec2 at = placeOf(box);
        nearby.insert(int(fillings.size()), {at, at});
        fillings.push_back({e, at});
      }
  };
  const CGDriver& grid = CGDriver::get(wall, 0);
  add(grid.getMullions());
  const int panels = int(fillings.size());
  add(grid.getPanels());
  for (const IFCAnyHandle& part : from.getParts(product)) try {
      geo::Outline box;
      for (const Vec p : from.getBody(part).points) box.add(p);
      if (box.isEmpty()) continue;
      const geo::Vec2 at = placeOf(box);
      const bool isBar = from.file.isA(part, "IfcMember");
      Filling* nearest = nullptr;
      nearby.eachNear(geo::Box2{at, at}.grown(kBeside), [&](int i) {
        Filling& f = fillings[std::size_t(i)];
        if (isBar != (i < panels) || !f.element) return;
        if (!nearest || length(f.at - at) < length(nearest->at - at)) nearest = &f;
      });
      if (!nearest) continue;
      const Element& there = *std::exchange(nearest->element, nullptr);
      const bool isDoor = from.file.isA(part, "IfcDoor");
      take(part, [&] {
        if (!isDoor) return there.id();
        const FamilySymbol* door = symbolOf(BuiltInCategory::OST_Doors, part, operationOf(part),
                                            from.lengthOf(part, "OverallWidth").value_or(3),
                                            from.lengthOf(part, "OverallHeight").value_or(7));
        return door ? grid.exchange(there, *door) : ElementId();
      });
    } catch (const ApplicationException&) {}  // a part that cannot be read says nothing
}

void IFCImporter::importCurtainWalls() {
  each("IfcCurtainWall", [&](const IFCAnyHandle& product) { return addCurtainWall(product); });
  for (const IFCAnyHandle& product : from.all("IfcCurtainWall"))
    if (const auto* wall = findMade<VWall>(product)) noteFillings(product, *wall);
}

}  // namespace Vantrel::Engine
