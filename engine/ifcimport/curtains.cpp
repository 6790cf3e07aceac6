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
  std::vector<std::array<geo::Vec2, 2>> sides{};  // how far along, and how high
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

// Lines of a grid can lean, all that run one way alike: panels lie on both sides of them.
struct Leaning {
  double slope = 0;                 // how far along for each foot of height, or how high for each foot along
  std::vector<geo::Vec2> places{};  // on each line
};
Leaning leaningOf(const std::vector<Filling>& pieces, bool areUpright) {
  struct Side {
    double at, slope;  // where it comes to the middle of the first piece
    geo::Vec2 middle;
    bool isBefore;  // its panel lies before it
  };
  constexpr double kLeast = 0.005, kSame = 0.01;
  const auto swapped = [&](geo::Vec2 p) { return areUpright ? p : geo::Vec2{p.v, p.u}; };
  const geo::Vec2 start = swapped({pieces[0].along.middle(), pieces[0].up.middle()});
  std::vector<Side> sides;
  for (const Filling& p : pieces)
    for (const auto& [from, to] : p.sides) {
      const geo::Vec2 a = swapped(from) - start, way = swapped(to) - swapped(from), middle = a + way * 0.5;
      if (p.isBar || length(way) < kBar || std::abs(way.u) >= std::abs(way.v)) continue;
      const double slope = way.u / way.v, at = middle.u - middle.v * slope;
      const geo::Vec2 inside = swapped({p.along.middle(), p.up.middle()}) - start;
      if (std::abs(slope) > kLeast) sides.push_back({at, slope, (from + to) * 0.5, inside.u - inside.v * slope > at});
    }
  std::ranges::sort(sides, {}, &Side::at);
  Leaning all;
  for (const bool isKnown : {false, true}) {  // beside lines that lean alike, hands may have taken panels away
    if (isKnown && all.slope == 0) break;
    for (std::size_t i = 0, end; i < sides.size(); i = end) {
      for (end = i; end < sides.size() && sides[end].at - sides[i].at < kBar / 2;) ++end;
      const auto here = std::span(sides).subspan(i, end - i);
      const double slope = isKnown ? all.slope : here[0].slope;
      if (std::ranges::any_of(here, [&](const Side& s) { return std::abs(s.slope - slope) > kSame; })) continue;
      const auto before = std::ranges::find(here, true, &Side::isBefore),
                 behind = std::ranges::find(here, false, &Side::isBefore);
      const bool isInner = before != here.end() && behind != here.end();
      if (isKnown) all.places.push_back(isInner ? (before->middle + behind->middle) * 0.5 : here[0].middle);
      else if (isInner && all.slope == 0) all.slope = slope;
    }
  }
  return all;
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
    std::vector<IFCFace> faces{};
  };
  std::vector<Body> bodies;
  const auto add = [&](const IFCAnyHandle& part) {
    if (IFCBody body = from.getBody(part); !body.points.empty())
      bodies.push_back({std::move(body.points), from.file.isA(part, "IfcMember"), from.file.isA(part, "IfcDoor"),
                        std::move(body.faces)});
  };
  for (const IFCAnyHandle& part : from.getParts(product)) add(part);
  if (bodies.empty()) add(product);
  if (bodies.empty()) throw InvalidOperationException(kNoShape);
  std::vector<Vec> all;
  for (const bool withDoors : {false, true})  // which stand open
    for (const auto& [points, isBar, isDoor, faces] : bodies)
      if (isDoor == withDoors && (!withDoors || all.empty())) all.insert(all.end(), points.begin(), points.end());
  const Vec along = wayOf(all), left{-along.y, along.x, 0};
  Reach across;
  for (const Vec p : all) across.add(dot(p, left));
  constexpr double kThickest = 3;
  if (across.size() > kThickest) throw InvalidOperationException("It does not stand in one plane.");
  std::vector<Filling> pieces;
  const auto placeOf = [&](Vec p) { return geo::Vec2{dot(p, along), p.z}; };
  for (const auto& [points, isBar, isDoor, faces] : bodies) {
    Filling& piece = pieces.emplace_back(Reach(), Reach(), isBar);
    for (const Vec p : points) piece.along.add(dot(p, along)), piece.up.add(p.z);
    for (const IFCFace& face : faces)
      for (const std::vector<Vec>& loop : face)
        for (std::size_t i = 0; i < loop.size(); ++i)
          piece.sides.push_back({placeOf(loop[i]), placeOf(loop[(i + 1) % loop.size()])});
  }
  Reach height;
  for (const Filling& piece : pieces) height.add(piece.up.from), height.add(piece.up.to);
  if (height.size() < kBar) throw InvalidOperationException("It does not stand upright.");
  const Leaning leaning[]{leaningOf(pieces, true), leaningOf(pieces, false)};
  std::vector<double> uprights = linesOf(pieces, &Filling::along, &Filling::up),
                      levels = linesOf(pieces, &Filling::up, &Filling::along);
  if (!leaning[0].places.empty()) uprights = {uprights.front(), uprights.back()};
  if (!leaning[1].places.empty()) levels = {levels.front(), levels.back()};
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
  for (const bool isU : {false, true}) {
    const auto& [slope, places] = leaning[isU];
    if (places.empty()) continue;
    const double turn = std::atan(isU ? slope : -slope);  // counterclockwise, seen from where it runs to the right
    const auto turned = document.edit(grid);
    (isU ? turned->uAngle : turned->vAngle) = dot(grid.getFace().plane.x, along) < 0 ? -turn : turn;
  }
  document.regenerate();
  for (const bool isU : {false, true})
    for (const geo::Vec2 place : leaning[isU].places) grid.addLine(isU, pointAt(place.u, place.v), false);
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
  bool isAllKnown = !from.getParts(product).empty();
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
      isAllKnown &= nearest != nullptr;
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
    } catch (const ApplicationException&) { isAllKnown = false; }  // a part that cannot be read says nothing
  std::vector<ElementId> more;  // the type asks for them, but hands have taken them away
  for (const Filling& f : fillings)
    if (f.element && isAllKnown) more.push_back(f.element->id());
  if (!more.empty())
    attempt([&] {
      document.remove(more);
      return wall.id();
    });
}

void IFCImporter::importCurtainWalls() {
  each("IfcCurtainWall", [&](const IFCAnyHandle& product) { return addCurtainWall(product); });
  for (const IFCAnyHandle& product : from.all("IfcCurtainWall"))
    if (const auto* wall = findMade<VWall>(product)) noteFillings(product, *wall);
}

}  // namespace Vantrel::Engine
