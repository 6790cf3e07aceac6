// Spaces, and what the energy model tells of them: the surfaces around each of them, what lies beyond, what is open
// there.
#include "engine/datums/Level.h"
#include "engine/energy/EnergyModel.h"
#include "engine/geometry/loop.h"
#include "engine/rooms/RoomSettings.h"
#include "engine/rooms/ZoneElement.h"
#include "engine/sketches/CurveElem.h"
#include "engine/sketches/SketchPlane.h"
#include "interface/DB/energy/EnergyDataSettings.h"
#include "interface/DB/phases/Phase.h"
#include "interface/DB/rooms/Space.h"
#include "interface/DB/rooms/Zone.h"
#include "interface/DB/sketches/CurveElement.h"
#include "interface/testing/toldHouse.h"

namespace Vantrel::Tarsil {

// As who stands before the house sees it.
static geo::Vec seen(const DrawnHouse& h, geo::Vec way) {
  // The axes are taken as differences between two places of the house, so its position cancels out
  // and its turning or mirroring remains. The result is the direction in the house's own axes,
  // which makes facts comparable wherever the house stands.
  const geo::Vec corner = geo::toVec(h.at({}, 1));
  const auto along = [&](const DB::XYZ& axis) { return dot(way, geo::toVec(h.at(axis, 1)) - corner); };
  return {along({1, 0, 0}), along({0, 1, 0}), along({0, 0, 1})};
}
// Measured from the corner of storey 1, so z is the height above that and not above the point's
// own storey.
static geo::Vec placeOf(const DrawnHouse& h, geo::Vec point) { return seen(h, point - geo::toVec(h.at({}, 1))); }
// Not what it is copied from: that stands to the right, or to the left where it is mirrored.
static bool isOfHouse(const DrawnHouse& h, geo::Vec point) {
  // A point counts if it is less than 30 to either side of the middle of the house's width.
  return std::abs(placeOf(h, point).x - DrawnHouse::width / 2) < 30;
}

// Takes x and y in the house's own axes; h.at turns them into model coordinates, which NewSpace is
// given as a UV.
static void drawSpace(DrawnHouse& h, int s, double x, double y) {
  const DB::XYZ at = h.at({x, y, 0}, s);
  h.add(h.make->NewSpace(h.levelOf(s), DB::UV(at.get_X(), at.get_Y())))->set_LimitOffset(h.says("space height", s));
}
// Rooms that are not spaces, spaces of other levels and those of a copy beside the house are
// passed over.
static std::vector<const eng::RoomElem*> spacesOn(const DrawnHouse& h, int s) {
  std::vector<const eng::RoomElem*> found;
  h.document->native().each<eng::RoomElem>([&](const eng::RoomElem& room) {
    if (room.kind == eng::RoomKind::Space && room.levelId == h.levelOf(s)->get_Id() &&
        isOfHouse(h, geo::toVec(room.point)))
      found.push_back(&room);
  });
  return found;
}
// Through the right part of a storey.
static void drawSpaceLine(DrawnHouse& h, int s) {
  eng::ADocument& model = h.document->native();
  const geo::Vec from = geo::toVec(h.at({h.says("partition", s), 20, 0}, s)),
                 to = geo::toVec(h.at({DrawnHouse::width, 20, 0}, s));
  // A horizontal plane through the start of the line, which therefore lies at the height of the
  // storey.
  const DB::ElementId plane = eng::SketchPlane::create(model, {from, {1, 0, 0}, {0, 1, 0}});
  const DB::ElementId line = eng::CurveElem::create(model.at<eng::SketchPlane>(plane), geo::Curve::line(from, to),
                                                    DB::CurveElementType::SpaceSeparation);
  // The level is set afterwards, since create is not given one.
  model.edit(model.at<eng::CurveElem>(line))->levelId = h.levelOf(s)->get_Id();
  h.add(wrap<DB::ModelCurve>(model.find(line)));
}
// Zones that the model has by default do not count, neither when a storey's zone is looked for nor
// in what is handed to toldEnergy.
static bool isOwnZone(const eng::Element& e) {
  const auto* zone = eng::cast<eng::ZoneElement>(&e);
  return zone && !zone->isDefault;
}
// Hands over every space of the house on that storey, so it serves for a new zone as well as for
// one to which a space has come later.
static void fillZone(const DrawnHouse& h, int s, const Ref<DB::Mechanical::Zone>& zone) {
  const auto spaces = New<DB::Mechanical::SpaceSet>();
  for (const eng::RoomElem* space : spacesOn(h, s)) spaces->Insert(wrap<DB::Mechanical::Space>(space));
  zone->AddSpaces(spaces);
}
static void drawZone(DrawnHouse& h, int s) {
  // The phase is that of the first space, so the storey must have one; this is why the entry for
  // the zone needs "spaces".
  const auto phase = wrap<DB::Phase>(h.document->native().find(spacesOn(h, s)[0]->phaseId));
  fillZone(h, s, h.add(h.make->NewZone(h.levelOf(s), phase)));
}
// Whoever draws it later puts it into the zone of its storey.
static void drawSpaceBeforeLine(DrawnHouse& h, int s) {
  // At y = 18.3 it lies just before the line, which runs at y = 20.
  drawSpace(h, s, 30, 18.3);
  const eng::ZoneElement* there = nullptr;
  h.document->native().each<eng::ZoneElement>([&](const eng::ZoneElement& zone) {
    if (isOwnZone(zone) && zone.levelId == h.levelOf(s)->get_Id()) there = &zone;
  });
  // Without a zone on this storey nothing is done: if one is drawn later, fillZone finds this
  // space by itself.
  if (there) fillZone(h, s, wrap<DB::Mechanical::Zone>(there));
}

// The ground lies at the first level, whoever has spaces there.
static void prepareProject(DrawnHouse& h, int) {
  eng::RoomSettings::set(h.document->native(), {}, true);
  DB::Analysis::EnergyDataSettings::GetFromDocument(h.document)->set_GroundPlane(h.levelOf(1)->get_Id());
}

static std::vector<HouseWord> energyWords() {
  using enum HouseWord::Of;
  return {
      {.name = "volumes", .values = {1}, .of = Whole, .draw = prepareProject},
      {.name = "spaces",
       .values = {0, 1},
       .of = Level,
       .draw =
           [](DrawnHouse& h, int s) {
             // Two spaces at the same y, one towards the left and one towards the right of the
             // house.
             for (const double x : {4, 36}) drawSpace(h, s, x, 26);
           }},
      {.name = "space height",  // 30: up to what hangs there
       .values = {10, 30, 7},
       .of = Level,
       .change =
           [](DrawnHouse& h, int s, double by) {
             // The difference is added to the offset that is there: going from 10 to 30, by is 20.
             // Spaces drawn by the other entry are changed too, as spacesOn finds them as well.
             for (const eng::RoomElem* space : spacesOn(h, s)) {
               const auto changed = wrap<DB::Mechanical::Space>(space);
               changed->set_LimitOffset(changed->get_LimitOffset() + by);
             }
           },
       .needs = "spaces"},
      {.name = "space line", .values = {0, 1}, .draw = drawSpaceLine},
      {.name = "space before it", .values = {0, 1}, .of = Level, .draw = drawSpaceBeforeLine, .needs = "space line"},
      {.name = "zone", .values = {0, 1}, .of = Level, .draw = drawZone, .needs = "spaces"},
      {.name = "garden wall",
       .values = {0, 1},
       .of = Whole,
       .draw =
           [](DrawnHouse& h, int) {
             // Runs along x at y = -12, apart from the house and before its front corner.
             h.wall(1, 2, {5, -12, 0}, {25, -12, 0}, "Plain wall 8 in");
           }},
  };
}

// The lowest one on the left tells of all: models take long to make.
static bool tellsOfAll(const DrawnHouse& h, const eng::RoomElem& space) {
  // Pairs compare by elevation first and by x only where that is equal: with spaces at x = 4 and
  // 36 on two levels, the one at 4 on the lower level comes first.
  const auto orderOf = [&](const eng::RoomElem& e) {
    const geo::Vec at = placeOf(h, geo::toVec(e.point));
    return std::pair(h.document->native().at<eng::Level>(e.levelId).elevation, at.x);
  };
  // A room that is no space is out from the start. The loop also meets the space itself, which is
  // why the comparison allows equality.
  bool isFirst = space.kind == eng::RoomKind::Space;
  h.document->native().each<eng::RoomElem>([&](const eng::RoomElem& other) {
    if (other.kind == eng::RoomKind::Space && isOfHouse(h, geo::toVec(other.point)))
      isFirst = isFirst && orderOf(space) <= orderOf(other);
  });
  return isFirst;
}

// Describes the surfaces, openings, gaps and volumes of the whole energy model in words with
// rounded numbers. Sizes with the same description are added up first, so it makes no difference
// whether a surface comes whole or in pieces of the same direction.
static void lookAtEnergy(const DrawnHouse& h, const eng::Element& e, HouseFacts& facts) {
  const auto* room = eng::cast<eng::RoomElem>(&e);
  if (!room || !tellsOfAll(h, *room)) return;
  const eng::EnergyModel model = eng::EnergyModel::of(h.document->native(), {});
  const auto nameOf = [&](int space) {
    const eng::EnergySpace& own = model.spaces[std::size_t(space)];
    // Named by description and area instead of by index, so the facts do not depend on the order
    // of the spaces. Two spaces alike in both share a name, and their sizes add up.
    return own.description + " of" + rounded(own.area);
  };
  std::map<std::string, double> sizes;
  std::map<int, geo::Vec> gaps;
  for (const eng::EnergySurface& s : model.surfaces) {
    if (!isOfHouse(h, s.outline[0])) continue;
    for (const int space : s.spaces) {
      // The area vector has the area as its length and points out of the first space. For the
      // space on the other side it is turned round, so a surface between two spaces is told once
      // from each, with opposite directions.
      const geo::Vec out = areaVector(s.outline) * (space == s.spaces[0] ? 1 : -1), side = seen(h, unit(out));
      std::string what = nameOf(space) + ": " + std::string(Vantrel::nameOf(s.type)) + rounded(side.x) +
                         rounded(side.y) + rounded(side.z);
      for (const int other : s.spaces)
        if (other != space) what += " to " + nameOf(other);
      // Around a closed body the outward area vectors add up to zero, so what remains is the part
      // left open. A box without its roof of 10 by 8 leaves a vector of length 80. Openings
      // opposite each other and equally large cancel out and do not show.
      gaps[space] += out;
      sizes[what] += length(out);
      // Openings are listed under their surface's description with their own type added; the
      // surface's size stays that of its full outline.
      for (const eng::EnergyOpening& o : s.openings)
        sizes[what + " " + std::string(Vantrel::nameOf(o.type))] += length(areaVector(o.outline));
    }
  }
  for (const auto& [space, gap] : gaps) {
    sizes[nameOf(space) + ": volume"] += model.spaces[std::size_t(space)].volume;
    sizes[nameOf(space) + ": volume within"] += model.spaces[std::size_t(space)].innerVolume;
    // Up to 0.01 is taken as the inaccuracy of the sum and not as an opening.
    if (length(gap) > 0.01) sizes[nameOf(space) + " is open"] += length(gap);
  }
  // Shades belong to no space, so those of the house are added up as one size.
  for (const eng::EnergySurface& s : model.shades)
    if (isOfHouse(h, s.outline[0])) sizes["Shade"] += length(areaVector(s.outline));
  // Rounded only now, when the sums are complete, so that rounding errors do not pile up.
  for (const auto& [what, size] : sizes) facts.insert(what + rounded(size));
}
// Ties the three together: the words that can be drawn, which elements count as its own, and how
// facts are gathered.
const HouseTrade toldEnergy{energyWords(), isOwnZone, lookAtEnergy};

}  // namespace Vantrel::Tarsil
