/*
 * Finds the walls that stand behind a side of a space and what is open in them. find() leads from
 * the origins of a side to elements, wallsAt() adds walls that run along it, and bodyAt() those
 * that follow close behind as further layers. openingsIn() then gathers the openings of each layer
 * in the frame of the side and keeps those that no other layer closes. Distances count from the
 * side and grow outwards, along the normal of its frame. Results point at elements and places and
 * own neither.
 */
#include "engine/energy/EnergyWalls.h"
#include "engine/curtains/CurtainPanel.h"
#include "engine/energy/EnergySlabs.h"
#include "engine/hosts/Insert.h"
#include "engine/rooms/circuits.h"
#include "engine/walls/WallJoints.h"
#include "engine/walls/WallType.h"

namespace Vantrel::Engine {

using geo::Interval, geo::Region, geo::Ring, geo::Vec;

EnergyWalls::EnergyWalls(const std::vector<ModelPlace>& places, ElementId phaseId, const EnergyModelOptions& options,
                         double gap)
    : places_(places),
      phaseId_(phaseId),
      options_(options),
      gap_(gap),
      standing_(places, [phaseId](const Element& e) { return standsIn({&e.document()}, e, phaseId); }) {}

// A side from a link carries the link's id as source, the number of the place as form, and the
// element's id in curve, once the division has dropped what is below kLinkedFaces. The place may
// come back with a null element, so callers must test the element.
Built EnergyWalls::find(const geo::Origin& side) const {
  for (const ModelPlace& place : places_) {
    if (!place.link) {
      if (const Element* own = place.model->find(side.source); own && !cast<TxlLinkInstance>(own)) return {own, &place};
    } else if (place.link->id() == side.source && place.number == side.form)
      return {place.model->find(ElementId(side.curve / kLinkedFaces)), &place};
  }
  return {};
}

// Between which distances from a side a wall lies that runs along it, perhaps in another storey of it. None: it does
// not.
static std::optional<Interval> runsAlong(const StandingWalls::Wall& wall, const Facet& side) {
  const geo::Outline& box = side.box;
  const double low = box.min.z - wall.place.trf.origin.z, high = box.max.z - wall.place.trf.origin.z;
  if (wall.plan.base > high - geo::kSag || wall.plan.top < low + geo::kSag) return std::nullopt;
  const Vec middle = (box.min + box.max) / 2,
            half = side.frame.x * (std::hypot(box.max.x - box.min.x, box.max.y - box.min.y) / 2);
  const auto unrolled = [&](Vec p) { return wall.plan.line.unrolled(flat(wall.place.into(p))); };
  const Vec2 from = unrolled(middle - half), to = unrolled(middle + half);
  const double first = std::min(from.v, to.v), last = std::max(from.v, to.v), length = last - first;
  // On a side 10 long, the distance may change by 1 from end to end, besides kSag.
  if (std::abs(to.u - from.u) > 0.1 * length + geo::kSag) return std::nullopt;  // it leads across
  // They must share at least 0.1 of length, so a wall that only meets the end of the side does not
  // count.
  if (std::min(last, wall.plan.line.length()) - std::max(first, 0.0) < 0.1) return std::nullopt;
  const double offset = (from.u + to.u) / 2, left = wall.plan.left - offset, right = wall.plan.right() - offset;
  // Makes outwards positive on either side of the wall. With faces at 0.5 and -0.5, a side at -0.5
  // that looks towards the left one gets 0 to 1; from 0.5, looking the other way, the values
  // change sign and it is 0 to 1 again.
  const bool liesLeft = unrolled(middle + side.frame.z() * geo::kSag).u > unrolled(middle).u;  // what is further out
  return liesLeft ? Interval{right, left} : Interval{-left, -right};
}

std::vector<Built> EnergyWalls::wallsAt(const Facet& side) const {
  constexpr double kHole = 1;  // so far from the edge of a hole in a roof, the walls of a dormer may stand
  std::vector<Built> walls;
  bool isBuilt = false;
  for (const geo::Origin& o : side.origins) {
    const Built built = find(o);
    if (cast<VWall>(built.element)) walls.push_back(built);
    isBuilt |= bool(cast<HostObj>(built.element));
  }
  if (!isBuilt) return walls;
  // Beside a known wall, only what touches the side may join it; without one, the reach is wider.
  const double beside = walls.empty() ? kHole : kFlat;
  standing_.eachNear(side.box.grown(beside + 1), [&](const StandingWalls::Wall& w) {
    const auto isKnown = [&](const Built& known) { return known.element == &w.wall; };
    if (!w.wall.boundsRooms || !std::ranges::none_of(walls, isKnown)) return;
    if (const auto span = runsAlong(w, side); span && span->from < beside && span->to > -beside)
      walls.push_back({&w.wall, &w.place});
  });
  return walls;
}

EnergyWalls::Body EnergyWalls::bodyAt(const Facet& side) const {
  Body body{wallsAt(side)};
  if (body.layers.empty()) return body;
  struct Beside {
    Built wall;
    Interval span;
  };
  std::vector<Beside> beside;
  Interval all{0, 0};
  standing_.eachNear(side.box.grown(kThickestWall), [&](const StandingWalls::Wall& w) {
    const auto span = runsAlong(w, side);
    if (!span) return;
    const auto isKnown = [&](const Built& known) { return known.element == &w.wall; };
    // Glass set into another wall is found as an opening of that wall and must not count as a
    // layer too.
    if (w.plan.cuts && !w.place.model->overview<WallJoints>().getHostsOfGlass(w.wall).empty()) return;  // an opening
    if (std::ranges::none_of(body.layers, isKnown)) beside.push_back({{&w.wall, &w.place}, *span});
    else all.add(span->from), all.add(span->to);
  });
  // A wall that joins widens the body, which can bring another within reach, so it goes round
  // until none joins. With a gap of 0.2 and a body from 0 to 0.5, a wall from 0.6 to 1 joins, and
  // then one from 1.1 to 1.3.
  for (bool grows = true; grows;) {
    grows = false;
    // The predicate also does the joining: true takes the wall out of the list and asks for one
    // more round.
    std::erase_if(beside, [&](const Beside& b) {
      if (b.span.from > all.to + gap_ || b.span.to < all.from - gap_) return false;
      body.layers.push_back(b.wall);
      all.add(b.span.from), all.add(b.span.to);
      return grows = true;
    });
  }
  body.outerFace = all.to;
  return body;
}

// --- what is open in them

void EnergyWalls::addPanels(std::vector<Opening>& openings, const Facet& side, const Built& wall) const {
  for (const CGDriver* grid : CGDriver::gridsOf(*wall.element))
    for (const CurtainPanel* panel : grid->getPanels()) {
      const CurtainPanel::Fit fit = options_.exportMullions
                                        ? CurtainPanel::fitBetween(*grid, panel->cell, grid->barsAround(panel->cell))
                                        : CurtainPanel::fitIn(*grid, panel->cell);
      for (const Region& glass : fit.area) {
        Ring ring;
        // From the plane of the panel to its model, from there to the building, then to the frame
        // of the side.
        for (const geo::Side& s : glass.outer)
          ring.push_back({side.frame.in(wall.place->trf.point(fit.trf.point({s.at.u, 0, s.at.v})))});
        openings.push_back({{panel, wall.place}, std::move(ring)});
      }
    }
}

void EnergyWalls::addInserts(std::vector<Opening>& openings, std::set<const Element*>& hosts, const Facet& side,
                             const Region& region, const Built& built) const {
  const auto& wall = static_cast<const VWall&>(*built.element);
  ADocument& model = *built.place->model;
  for (const VWall* host : {&wall, model.find<VWall>(wall.getWholeId())}) {
    // The set is shared by the layers: a host seen before is passed over, and so is a wall that is
    // its own whole.
    if (!host || !hosts.insert(host).second) continue;  // several parts of a stacked one may stand there
    // How far along the wall the ends of the surface lie; between them, it runs beside it.
    const WallLine line = host->getLine();
    const auto [first, last] = std::ranges::minmax(region.outer, {}, [](const geo::Side& s) { return s.at.u; });
    const double left = first.at.u, width = last.at.u - left;
    const auto alongAt = [&](double u) { return line.unrolled(flat(built.place->into(side.frame.at({u, 0})))).v; };
    // Negative where the side runs against the wall. With left 0, width 10, from 20 and length
    // -10, an opening at 17 lands at 3.
    const double from = alongAt(left), length = alongAt(left + width) - from;
    if (std::abs(length) < geo::kShortCurve) continue;
    // The foot of the wall seen from the origin of the side: at -1, a sill 3 above the foot lies
    // at 2.
    const double foot = host->getFoot() + built.place->trf.origin.z - side.frame.origin.z;
    const auto add = [&](const HostOpening& opening, const Element& element) {
      Ring ring;
      for (const Vec2 p : opening.boundary) ring.push_back({{left + (p.u - from) / length * width, foot + p.v}});
      const auto [start, end] = std::ranges::minmax(ring, {}, [](const geo::Side& s) { return s.at.u; });
      // What lies wholly past an end is dropped; what reaches over one stays at full width.
      if (end.at.u <= left || start.at.u >= left + width) return;
      const bool isGrid = cast<VWall>(&element) && !options_.simplifyCurtainSystems;
      if (isGrid) addPanels(openings, side, {&element, built.place});
      else openings.push_back({{&element, built.place}, std::move(ring)});
    };
    for (const Insert* insert : model.users<&Insert::hostId>(host->id()))
      if (standsIn(*built.place, *insert, phaseId_))
        for (const HostOpening& opening : insert->getOpenings()) add(opening, *insert);
    for (const HostOpening& glass : model.overview<WallJoints>().getGlass(*host))
      if (const Element* curtain = model.find(glass.id); curtain && standsIn(*built.place, *curtain, phaseId_))
        add(glass, *curtain);
  }
}

void EnergyWalls::addOpenings(std::vector<Opening>& openings, std::set<const Element*>& hosts, const Facet& side,
                              const Region& region, const Built& wall) const {
  const auto* type = wall.place->model->find<WallType>(wall.element->typeId);
  if (!type || type->getKind() != WallKind::Curtain) addInserts(openings, hosts, side, region, wall);
  else if (options_.simplifyCurtainSystems) openings.push_back({wall, region.outer});
  else addPanels(openings, side, wall);
}

// Whether a wall stands at a point beside it.
static bool covers(const Built& built, Vec at) {
  // Asks for height and length only; how far the wall is from the side has been settled in
  // bodyAt().
  const WallPlace* plan = built.place->model->overview<WallJoints>().plan().find(built.element->id());
  const Vec there = built.place->into(at);
  if (!plan || there.z < plan->base || there.z > plan->top) return false;
  const double along = plan->line.unrolled(flat(there)).v;
  return along > 0 && along < plan->line.length();
}

// Where several layers stand, a side is open where all of them are, and closed there by what closes one of them: so a
// window behind a hole in the lining is that window.
std::vector<EnergyWalls::Opening> EnergyWalls::openingsIn(const Facet& side, const Region& region) const {
  struct Layer {
    Built wall;
    std::vector<Opening> openings{};
  };
  std::vector<Layer> layers;
  std::set<const Element*> hosts;
  for (const Built& wall : bodyAt(side).layers) {
    std::vector<Opening>& own = layers.emplace_back(Layer{wall}).openings;
    addOpenings(own, hosts, side, region, wall);
    // Mapping can turn a ring around, as where the side runs against the wall, so rings are put
    // back to a positive area.
    for (Opening& o : own)
      if (area(o.ring) < 0) std::ranges::reverse(o.ring);
  }
  const auto isAir = [](const Opening& o) {
    const auto* insert = cast<Insert>(o.built.element);
    return insert && insert->isOpening();
  };
  // A window closes a mere hole whatever their sizes, and of two windows the smaller closes the
  // larger. About equal ones close neither.
  const auto closes = [&](const Opening& a, const Opening& b) {  // rather than the other one
    return isAir(a) != isAir(b) ? isAir(b) : std::abs(area(a.ring)) < std::abs(area(b.ring)) - geo::kSag;
  };
  const auto wholeOf = [](const Layer& layer) { return static_cast<const VWall&>(*layer.wall.element).getWholeId(); };
  const auto isOpen = [&](const Layer& own, const Opening& opening) {
    // One point inside the opening decides for the whole of it.
    const Vec2 middle = geo::pointIn({opening.ring, {}});
    for (const Layer& other : layers) {
      // Parts of the same stacked wall do not close one another, and a layer that does not reach
      // this point has no say.
      if (&other == &own || wholeOf(other) == wholeOf(own) || !covers(other.wall, side.frame.at(middle))) continue;
      const auto holds = [&](const Opening& o) { return contains({o.ring, {}}, middle); };
      const auto there = std::ranges::find_if(other.openings, holds);
      if (there == other.openings.end()) return false;
      // Of equal openings in two layers the first layer's stays, so that they give one and not
      // two.
      if (closes(*there, opening) || (!closes(opening, *there) && &other < &own)) return false;
    }
    return true;
  };
  std::vector<Opening> open;
  for (const Layer& layer : layers)
    for (const Opening& o : layer.openings)
      if (isOpen(layer, o)) open.push_back(o);
  return open;
}

}  // namespace Vantrel::Engine
