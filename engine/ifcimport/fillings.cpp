// What stands in the grids of curtain walls: panels, bars, doors, and other walls.
#include <algorithm>
#include "engine/curtains/CGDriver.h"
#include "engine/curtains/CurtainPanel.h"
#include "engine/curtains/CurtainWallType.h"
#include "engine/curtains/Mullion.h"
#include "engine/curtains/systemFamilies.h"
#include "engine/curtains/WallPanel.h"
#include "engine/families/FamilySymbol.h"
#include "engine/geometry/PlanGrid.h"
#include "engine/ifcimport/curtains.h"
#include "engine/ifcimport/IFCImport.h"
#include "engine/ifcimport/inserts.h"
#include "engine/ifcimport/typeNames.h"
#include "engine/ifcplans/CurtainPlan.h"
#include "engine/solids/extent.h"
#include "engine/walls/WallType.h"

namespace Vantrel::Engine {

using geo::Vec, geo::Vec2;

namespace {

// A part of the file and the element that stands for it in the grid. It holds an id and not a
// pointer, since elements are exchanged and removed between the steps of fillGrid, and whoever
// needs one looks it up again.
struct Filling {  // of a curtain grid
  const CurtainPart* part;
  ElementId id;
};

// For a panel, low and high are the corners around its area; for a bar, the two ends of its edge.
// An empty id in there means an edge without a bar, and edge is set for bars alone.
struct Place {  // in a grid, for a panel or a bar
  Vec2 low, high;
  ElementId there{};
  std::optional<Edge> edge{};
  bool isTaken = false;
  Vec2 getMiddle() const { return (low + high) * 0.5; }
};

}  // namespace

// Panels without an area give no place. Edges do give one even where no bar stands, so that a bar
// of the file can be put on a bare edge; an edge without ends is left out.
static std::vector<Place> placesIn(const CGDriver& grid, bool ofBars) {
  std::vector<Place> places;
  if (!ofBars) {
    for (const CurtainPanel* p : grid.getPanels())
      if (const std::vector<geo::Region> area = grid.areaOf(p->cell); !area.empty()) {
        const auto [low, high] = cornersAround(area);
        places.push_back({low, high, p->id()});
      }
    return places;
  }
  std::map<Edge, ElementId> bars;
  for (const Mullion* m : grid.getMullions()) bars[m->edge] = m->id();
  for (const Edge& e : grid.getEdges())
    if (const auto ends = grid.endsOf(e)) {
      const auto bar = bars.find(e);
      places.push_back({(*ends)[0], (*ends)[1], bar == bars.end() ? ElementId() : bar->second, e});
    }
  return places;
}

// Adds up how far both ends lie apart and takes the better of the two directions, as a bar may be
// drawn from either end. Shown from (0, 0) to (0, 3), against a place from (0, 3) to (0, 0), that
// is 6 one way and 0 the other.
static double distanceOf(const CurtainPlan::Shown& shown, const Place& place) {
  const auto apart = [&](Vec2 a, Vec2 b) { return length(shown.low - a) + length(shown.high - b); };
  return std::min(apart(place.low, place.high), apart(place.high, place.low));
}

static bool isAsShown(const Element* there, const CurtainPart& part) {
  constexpr double kSame = 0.004;
  const geo::Outline box = part.body.box();
  const geo::Extent now = there ? there->getExtent() : geo::Extent();
  return !now.isEmpty() && near(now.min, box.min, kSame) && near(now.max, box.max, kSame);
}

// The nearest ones find each other first. Null: there is no place for it.
static std::vector<Place*> placesOf(const ADocument& document, const CurtainPlan& plan, std::vector<Place>& places,
                                    bool areBars) {
  geo::PlanGrid nearby;
  for (std::size_t i = 0; i < places.size(); ++i) nearby.insert(int(i), {places[i].getMiddle(), places[i].getMiddle()});
  struct Pair {
    double apart;
    std::size_t shown;
    int place;
  };
  std::vector<Pair> pairs;
  const std::vector<CurtainPlan::Shown>& all = plan.getShown();
  double widest = 0;
  for (const CurtainPlan::Shown& s : all) widest = std::max(widest, 2 * s.half);
  for (std::size_t i = 0; i < all.size(); ++i) {
    if ((all[i].part->kind == CurtainPart::Bar) != areBars) continue;
    constexpr double kBeside = 0.5;
    const std::size_t first = pairs.size();
    nearby.eachNear(geo::Box2{all[i].getMiddle(), all[i].getMiddle()}.grown(kBeside), [&](int place) {
      pairs.push_back({distanceOf(all[i], places[std::size_t(place)]), i, place});
    });
    // In the last row before a ridge, and where hips meet, bars can be wider than the places between them: then their
    // bodies tell them apart.
    const std::span<Pair> own = std::span(pairs).subspan(first);
    // Comparing bodies is left to bars with at least two candidates closer than three times the
    // greatest width. One that matches gets a distance of 0 and so comes first in the order below.
    if (!areBars || std::ranges::count_if(own, [&](const Pair& p) { return p.apart < 3 * widest; }) < 2) continue;
    for (Pair& p : own)
      if (isAsShown(document.find(places[std::size_t(p.place)].there), *all[i].part)) p.apart = 0;
  }
  // Greedy, from the shortest distance up. If place P is 0.1 from part A and 0.3 from B, and Q is
  // 0.4 from B, then A takes P, the pair of B and P is passed over, and B gets Q.
  std::ranges::sort(pairs, {}, &Pair::apart);
  // Runs parallel to the parts of the plan; those of the other kind stay null. The pointers lead
  // into places, so that vector must not grow while they are in use.
  std::vector<Place*> found(all.size());
  for (const Pair& p : pairs)
    if (Place& place = places[std::size_t(p.place)]; !found[p.shown] && !place.isTaken)
      found[p.shown] = &place, place.isTaken = true;
  return found;
}

// One part of the file can fill several places, as posts do that go through from floor to roof.
static bool isCovered(const Place& place, const CurtainPlan::Shown& by) {
  const Vec2 axis = by.high - by.low, to = place.getMiddle() - by.low;
  if (by.part->kind != CurtainPart::Bar) return to.u > 0 && to.v > 0 && to.u < axis.u && to.v < axis.v;
  const Vec2 own = place.high - place.low;
  // The cross product divided by size is the distance from the axis, so the middle must lie within
  // half the bar's width. The second one compares directions: the sine of the angle must stay
  // below 0.1, nearly 6 degrees. A post from (0, 0) to (0, 10) covers the place from (0, 3) to (0,
  // 6).
  const double size = length(axis), along = dot(to, axis) / size;
  return along > 0 && along < size && std::abs(cross(axis, to)) < by.half * size &&
         std::abs(cross(axis, own)) < 0.1 * size * length(own);
}

// How a part lies in the axes of its place.
static CurtainMeasures measuresOf(const CurtainPart& part, const geo::Trf& place) {
  // In the axes of the place, x runs across and y out of it. A bar with x from -0.1 to 0.15
  // reaches 0.1 to one side and 0.15 to the other.
  const geo::Trf back = *place.inverse();
  Interval across, out;
  for (const Vec p : part.body.points) across.add(back.point(p).x), out.add(back.point(p).y);
  if (part.kind != CurtainPart::Bar) return {.thickness = out.size(), .offset = out.middle()};
  const bool isRound = part.body.isSwept() && part.body.sweeps.size() == 1 &&
                       part.body.sweeps[0].loops.at(0)[0].kind() == geo::Curve::Kind::arc;
  return {-across.from, across.to, out.size(), out.middle(), isRound};
}

// What goes through where bars meet shows in their lengths. First those are told that do; most others stop by then.
static void joinAsShown(const Mullion& bar, const CurtainPart& part, bool areAllThrough) {
  constexpr double kSame = 0.01;
  if (isAsShown(&bar, part)) return;
  const geo::Trf back = *bar.getTrf().inverse();
  Interval across;
  for (const Vec p : part.body.points) across.add(back.point(p).x);
  std::array<Interval, 2> sides;  // ends can be cut aslant, and something can be cut out of its middle
  for (const Vec p : part.body.points)
    for (const int side : {0, 1})
      if (const Vec at = back.point(p); std::abs(at.x - (side ? across.to : across.from)) < kSame)
        sides[side].add(at.z);
  // An end cut aslant counts in the middle of its slant: with one side up to 10 and the other up
  // to 10.2, the bar ends at 10.1.
  const double shown[]{(sides[0].from + sides[1].from) / 2, (sides[0].to + sides[1].to) / 2};
  for (const int end : {0, 1}) {
    // Positive where the file shows the bar longer at this end, negative where shorter. It reads
    // the location curve anew, so the second call sees what the edit has changed.
    const auto missing = [&] {  // so much longer it is to be there
      const auto line = bar.getLocationCurve();
      const double now = line ? back.point(end ? line->to() : line->from()).z : 0;
      return end ? shown[end] - now : now - shown[end];
    };
    const double before = missing();
    if (std::abs(before) < kSame || (before < 0 && !areAllThrough)) continue;
    const int joined = bar.joined, broken = bar.broken, bit = 1 << end;
    const auto turned = bar.document().edit(bar);
    // The bit is 1 for the start and 2 for the end. An end that is too short becomes joined and no
    // longer broken, one that is too long the reverse.
    turned->joined = before > 0 ? joined | bit : joined & ~bit;
    turned->broken = before > 0 ? broken & ~bit : broken | bit;
    // Both masks go back unless the end came closer by at least 0.005. From 0.1 to 0.097 is not
    // enough, as 0.097 is more than 0.095.
    if (std::abs(missing()) > std::abs(before) - kSame / 2) turned->joined = joined, turned->broken = broken;
  }
}

// Their types are as thick as they are, and lie as far out.
static void shapeFillings(IFCImport& in, std::span<const Filling> fillings) {
  ADocument& document = in.document;
  struct Size {
    CurtainMeasures own;
    int uses = 0;
    ElementId typeId{};
  };
  std::map<std::string, std::vector<Size>> sizes;             // by what they consist of, and the names of their types
  // Symmetry goes before number: a size that reaches equally far on both sides and is used 3 times
  // wins over a lopsided one used 40 times. The list must not be empty.
  const auto usualOf = [](std::vector<Size>& all) -> Size& {  // those that are cut reach further on one side
    return *std::ranges::max_element(
        all, {}, [](const Size& s) { return std::pair(std::abs(s.own.before - s.own.behind) < kSlit / 2, s.uses); });
  };
  struct Sized {
    // Holds an index and not a pointer to the size, as the list still grows while fillings are
    // sorted into it. The lists themselves stay where they are in the map.
    const Filling& filling;
    std::vector<Size>& all;
    std::size_t own;
  };
  std::vector<Sized> sized;
  for (const Filling& f : fillings) {
    const auto* there = document.find<GridInstance>(f.id);
    if (!there || f.part->kind == CurtainPart::Insert) continue;
    const bool isBar = f.part->kind == CurtainPart::Bar;
    std::vector<Size>& all = sizes[(isBar ? "bar " : "panel ") + in.from.getSubstance(f.part->product) + "\n" +
                                   nameOfType(in.from, f.part->product)];
    const CurtainMeasures own = measuresOf(*f.part, there->getTrf());
    const auto same = std::ranges::find_if(all, [&](const Size& s) { return s.own.isLike(own); });
    sized.push_back({f, all, std::size_t(same - all.begin())});
    if (same == all.end()) all.push_back({own});
    ++all[sized.back().own].uses;
  }
  in.ledger.attempt([&] {
    for (const auto& [filling, all, own] : sized) {
      const auto& there = document.at<GridInstance>(filling.id);
      const auto* bar = cast<Mullion>(&there);
      // Uses must have been counted for the whole list by now, since bars on a border take its
      // usual size instead of their own, which the corner may have cut.
      const bool isCut = bar && bar->edge.border != Edge::Inner;  // on the plane of a corner that it shares
      Size& size = isCut ? usualOf(all) : all[own];
      if (size.typeId == ElementId())
        if (const FamilySymbol* type = in.types.filling(filling.part->product, bar, size.own)) size.typeId = type->id();
      if (there.typeId != size.typeId && size.typeId != ElementId()) document.edit(there)->typeId = size.typeId;
    }
    return fillings.empty() ? ElementId() : fillings[0].id;
  });
  in.ledger.attempt([&] {
    // A bar whose measures are like the usual ones is not cut, so it does not share the corner;
    // that end of its wall is then marked as unjoined, with one bit per end.
    for (const auto& [filling, all, own] : sized)  // others may stand at the same corner, and share nothing with it
      if (const auto* bar = document.find<Mullion>(filling.id); bar && bar->getWallEnd() && bar->sharesCorner())
        if (all[own].own.isLike(usualOf(all).own))
          document.edit(document.at<VWall>(bar->getHostId()))->unjoined |= 1 << *bar->getWallEnd();
    for (const bool areAllThrough : {false, true})
      for (const Filling& f : fillings)
        if (const auto* bar = document.find<Mullion>(f.id)) joinAsShown(*bar, *f.part, areAllThrough);
    return fillings.empty() ? ElementId() : fillings[0].id;
  });
}

// In place of a panel. If it cannot stand there, it becomes a wall like all others.
static void addWallPanel(IFCImport& in, const CGDriver& grid, ElementId panelId, const CurtainPart& part) {
  ADocument& document = in.document;
  IFCSource& from = in.from;
  const auto* panel = document.find<CurtainPanel>(panelId);
  if (!panel || in.ledger.isMade(part.product)) return;  // in a damaged file, walls can stand in each other
  const std::vector<CurtainPart> own = from.file.isA(part.product, "IfcCurtainWall")
                                           ? curtainPartsOf(from, part.product)
                                           : std::vector<CurtainPart>();
  in.ledger.take(part.product, [&]() -> ElementId {
    const IFCAnyHandle use = from.getMaterial(part.product);  // others can have taken some of its layers
    const double layers = from.file.isA(use, "IfcMaterialLayerSetUsage")
                              ? from.getThickness(from.file.getHandle(use, "ForLayerSet"))
                              : 0;
    // The greater one holds: layers of 0.3 with a body of 0.2 give 0.3, and without a layer set
    // the body alone decides.
    const double thickness = std::max(layers, measuresOf(part, panel->getTrf()).thickness);
    const HostObjAttr* const type = own.empty()
                                        ? &in.types.layered(classOf<WallType>(), part.product, thickness, "Wall")
                                        : in.types.curtain(part.product, haveBars(own));
    return type ? grid.exchange(*panel, *type) : ElementId();
  });
  const auto* wall = in.ledger.findMade<WallPanel>(part.product);
  if (!wall) {
    in.ledger.attempt([&] { return document.remove({panelId}), grid.id(); });
    return;
  }
  // A curtain wall within the grid gets grids of its own, and noteFillings fills them through
  // fillGrid, which can lead back here for walls one level deeper.
  if (!own.empty()) {
    in.ledger.attempt([&] { return layGrids(*wall, own), wall->id(); });
    return noteFillings(in, part.product, *wall);
  }
  // Running back swaps left and right of the wall, so the same outer side calls for the opposite
  // flip.
  const bool runsBack = dot(wall->axis->to() - wall->axis->from(), from.getPlace(part.product).x) < 0;
  if (isOuterRight(from, part.product) != runsBack)
    in.ledger.attempt([&] { return document.edit(*wall)->flipped = true, wall->id(); });
  const VWall* const pieces[]{wall};
  for (const bool areEmpty : {false, true}) addOpenings(in, pieces, part.product, areEmpty);
}

// The order matters: parts are matched and leftovers cleared first, then products are noted with
// the ids they got, then walls and inserts take the place of their panels, and shaping comes last.
static void fillGrid(IFCImport& in, const CGDriver& grid, const std::vector<const CurtainPart*>& parts,
                     bool isAllKnown) {
  ADocument& document = in.document;
  IFCSource& from = in.from;
  const CurtainPlan plan(parts, grid.getFace());
  const std::vector<CurtainPlan::Shown>& shown = plan.getShown();
  std::vector<Filling> made;
  const FamilySymbol* anyBar = nullptr;
  document.each<SysMullionFamSym>([&](const SysMullionFamSym& e) { anyBar = static_cast<const FamilySymbol*>(&e); });
  in.ledger.attempt([&] {
    std::vector<ElementId> more;             // the type asks for them, but hands have taken them away
    const auto isSeen = [&](ElementId id) {  // bars without length are in no file, and others end at them
      const auto* bar = document.find<Mullion>(id);
      return !bar || bar->getLocationCurve();
    };
    for (const bool areBars : {true, false}) {
      std::vector<Place> places = placesIn(grid, areBars);
      const std::vector<Place*> found = placesOf(document, plan, places, areBars);
      for (std::size_t i = 0; i < shown.size(); ++i) {
        if (!found[i]) continue;
        if (found[i]->there == ElementId()) {
          if (!anyBar) continue;
          const auto bar = document.add<Mullion>();
          bar->gridId = grid.id();
          bar->edge = *found[i]->edge;
          bar->typeId = anyBar->id();
          found[i]->there = bar->id();
        }
        made.push_back({shown[i].part, found[i]->there});
      }
      // Something is removed if the parts are fully known and none of its kind has taken its place
      // or covers it. A post from floor to roof takes one edge, and isCovered keeps the bars on
      // the others.
      for (const Place& place : places)
        if (isAllKnown && !place.isTaken && place.there != ElementId() && isSeen(place.there) &&
            std::ranges::none_of(shown, [&](const auto& s) {
              return (s.part->kind == CurtainPart::Bar) == areBars && isCovered(place, s);
            }))
          more.push_back(place.there);
    }
    if (!more.empty()) document.remove(more);
    return grid.id();
  });
  for (const auto& [part, id] : made)
    if (!part->standsBetweenBars() && document.find(id)) in.ledger.note(part->product, id);
  for (const auto& [part, id] : made)
    if (part->kind == CurtainPart::Wall) addWallPanel(in, grid, id, *part);
  for (const auto& [part, id] : made)
    if (part->kind == CurtainPart::Insert)
      in.ledger.take(part->product, [&] {
        const Element* there = document.find(id);
        const FamilySymbol* insert = in.types.symbol(
            from.file.isA(part->product, "IfcDoor") ? BuiltInCategory::OST_Doors : BuiltInCategory::OST_Windows,
            part->product, operationOf(from, part->product), 0, 0);
        return there && insert ? grid.exchange(*there, *insert) : ElementId();
      });
  shapeFillings(in, made);
}

// Each part keeps its id, and what is said of it.
void noteFillings(IFCImport& in, const IFCAnyHandle& product, const Element& host) {
  IFCSource& from = in.from;
  if (from.getParts(product).empty()) return;
  const std::vector<CurtainPart> parts = curtainPartsOf(from, product);
  // Parts that curtainPartsOf leaves out make the counts differ, and then fillGrid removes
  // nothing, since a place that looks empty may belong to one of them.
  noteFillings(in, parts, int(parts.size()) == from.getParts(product).size(), host);
}
void noteFillings(IFCImport& in, const std::vector<CurtainPart>& parts, bool areAllKnown, const Element& host) {
  const std::vector<const CGDriver*> grids = CGDriver::gridsOf(host);
  const std::vector<CurtainPlan::Parts> own = partsOn(grids, parts);
  for (std::size_t i = 0; i < grids.size(); ++i) fillGrid(in, *grids[i], own[i], areAllKnown);
}

}  // namespace Vantrel::Engine
