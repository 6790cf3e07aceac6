// What nobody can have meant of a room: that nothing encloses it, that it lies where another one does, that its name
// stands in another one, that it has no height, or the number of another one.
#include <map>
#include <set>
#include "engine/checks/warnings.h"
#include "engine/document/numbers.h"
#include "engine/links/TxlLink.h"
#include "engine/rooms/movedWalls.h"
#include "engine/rooms/RoomElem.h"
#include "engine/rooms/RoomTag.h"
#include "engine/sketches/CurveElem.h"
#include "engine/walls/VWall.h"

namespace Vantrel::Engine {

namespace {

// Where something that bounds rooms has come, changed or gone.
struct MovedBound {
  geo::Box2 box;
  Heights heights;
};

FieldSet boundingFields(const ARuntimeClass& c) {
  using W = VWall;
  return fieldsIn<W, &W::axis, &W::height, &W::topLevelId, &W::baseOffset, &W::boundsRooms, &W::levelId, &W::typeId,
                  &W::phaseCreated, &W::phaseDemolished, &W::designOptionId>(c) |
         fieldsIn<CurveElem, &CurveElem::curve, &CurveElem::kind, &CurveElem::levelId>(c) |
         fieldsIn<TxlLinkInstance, &TxlLinkInstance::trf>(c) |
         fieldsIn<TxlLinkSymbol, &TxlLinkSymbol::boundsRooms, &TxlLinkSymbol::state>(c);
}
bool mayHaveMovedBounds(const ADocument& document) {
  return std::ranges::any_of(document.changedClasses(), [](const ClassChange& c) {
    const FieldSet asked = boundingFields(*c.elementClass);
    return asked && (c.added || c.deleted || c.fields & asked);
  });
}
std::vector<MovedBound> findMovedBounds(const std::vector<Changed>& changes) {
  std::vector<MovedBound> all;
  const auto add = [&](const Element* e) {
    if (cast<TxlLinkInstance>(e) || cast<TxlLinkSymbol>(e))
      all.push_back({{{-geo::kFarthest, -geo::kFarthest}, {geo::kFarthest, geo::kFarthest}}, Heights::all()});
    const CurvePtr curve = MovedWalls::lineOf(e);
    if (!curve) return;
    const geo::Vec from = curve->from(), to = curve->to();
    all.push_back({{{std::min(from.x, to.x), std::min(from.y, to.y)}, {std::max(from.x, to.x), std::max(from.y, to.y)}},
                   MovedWalls::heightsOf(*e, *curve)});
  };
  for (const Changed& c : changes) add(c.before), add(c.now);
  return all;
}

// Rooms that lie where others do, or that nothing encloses, and tags that name one in another.
class RoomTroubles {
  ADocument& document_;
  std::set<std::pair<const PlanTopology*, int>> told_;  // once for each circuit, and for each room that has none
  std::set<ElementId> asked_;                           // whose tags were looked at
  const std::vector<Changed> changes_;
  std::map<const PlanTopology*, MovedWalls> moved_;

  // Nothing stands between a room and what has moved.
  static bool sees(const PlanTopology& plan, Vec2 from, const geo::Box2& box) {
    constexpr double kStep = 0.25, kFarthest = 100;
    const Vec2 to{std::clamp(from.u, box.min.u, box.max.u), std::clamp(from.v, box.min.v, box.max.v)};
    const double length = geo::length(to - from);
    if (length > kFarthest) return false;
    for (double at = kStep; at < length - 1; at += kStep)
      if (plan.isBuiltOn(from + (to - from) * (at / length))) return false;
    return true;
  }

  // Who moves a wall past the name of a room leaves that in the next one. With a leader it may stand anywhere; so may
  // that of a closet, which has no room for it.
  void tellOfTags(const PlanTopology& plan, const RoomElem& room, int circuit) {
    using RoomFailures = BuiltInFailures::RoomFailures;
    static const FailureDefinitionId* const outside[]{
        &RoomFailures::RoomTagNotInRoom, &RoomFailures::RoomTagNotInRoomToSpace, &RoomFailures::RoomTagNotInRoomToArea};
    std::vector<ElementId> lost;
    for (const RoomTag* tag : document_.users<&RoomTag::roomId>(room.id())) {
      const Element* view = document_.find(tag->ownerViewId);
      const std::optional<geo::Frame> paper = view ? view->getPlane() : std::nullopt;
      const Vec2 at = flat(geo::toVec(tag->point));
      if (tag->hasLeader || !paper || std::abs(paper->z().z) < 0.5) continue;
      const Circuit* there = plan.at(at);  // none: it lies on a column, or in a wall
      if (there ? there->id == circuit : geo::contains({plan.find(circuit)->region.outer, {}}, at)) continue;
      const MovedWalls& moved = moved_.try_emplace(&plan, changes_, plan.getHeight()).first->second;
      if (moved.haveComeBetween(room, *tag)) lost.push_back(tag->id());
    }
    if (!lost.empty()) document_.postFailure(FailureMessage(*outside[int(room.kind)]).setFailingElements(lost));
  }

public:
  explicit RoomTroubles(ADocument& document) : document_(document), changes_(document.changedSince(0)) {}
  const std::vector<Changed>& changes() const { return changes_; }

  void tell(const PlanTopology& plan, ElementId id) {
    using RoomFailures = BuiltInFailures::RoomFailures;
    struct Warnings {
      const FailureDefinitionId &notEnclosed, &inSameRegion;
    };
    static const Warnings warnings[]{{RoomFailures::RoomNotEnclosedRooms, RoomFailures::RoomsInSameRegionRooms},
                                     {RoomFailures::RoomNotEnclosedSpaces, RoomFailures::RoomsInSameRegionSpaces},
                                     {RoomFailures::RoomNotEnclosedAreas, RoomFailures::RoomsInSameRegionAreas}};
    const auto* room = document_.find<RoomElem>(id);
    if (!room || !room->isPlaced || !(room->getPlanKey() == plan.key)) return;
    const int circuit = plan.circuitOf(id);
    if (circuit && asked_.insert(id).second) tellOfTags(plan, *room, circuit);
    if (!told_.insert({&plan, circuit ? circuit : -id.get_IntegerValue()}).second) return;
    const std::vector<ElementId> all = circuit ? plan.roomsIn(circuit) : std::vector{id};
    if (circuit && all.size() == 1) return;
    const auto hasPlace = [&](ElementId one) { return document_.at<RoomElem>(one).getCircuit() != nullptr; };
    if (circuit && std::ranges::all_of(all, hasPlace)) return;  // one above the other
    const Warnings& own = warnings[int(room->kind)];
    document_.postFailure(FailureMessage(circuit ? own.inSameRegion : own.notEnclosed).setFailingElements(all));
  }
  // Of a plan about which nobody has been warned before, it is not known which rooms were in order then.
  void tellBeside(const PlanTopology& plan, const std::vector<MovedBound>& moved) {
    constexpr std::size_t kMany = 1000;  // then all that is there is new
    for (const ElementId id : plan.rooms()) {
      const int circuit = plan.circuitOf(id);
      const Vec2 at = flat(geo::toVec(document_.at<RoomElem>(id).point));
      const auto isBeside = [&](const MovedBound& m) {
        if (!m.heights.reach(plan.getHeight())) return false;
        return circuit ? plan.find(circuit)->box.grown(1).touches(m.box) : sees(plan, at, m.box);
      };
      if (moved.size() > kMany || std::ranges::any_of(moved, isBeside)) tell(plan, id);
    }
  }
};

}  // namespace

static void checkPlaces(ADocument& document) {
  const std::vector<ElementId> rooms = idsOfChanged(
      document, fieldsIn<RoomElem, &RoomElem::isPlaced, &RoomElem::point, &RoomElem::levelId>);
  const bool mayBeMoved = document.only<RoomElem>() && mayHaveMovedBounds(document);
  if (rooms.empty() && !mayBeMoved) return;
  RoomTroubles troubles(document);
  PlanTopologies& plans = document.overview<PlanTopologies>();
  for (const ElementId id : rooms) troubles.tell(plans.of(document.at<RoomElem>(id).getPlanKey()), id);
  if (!mayBeMoved) return;
  const std::vector<MovedBound> moved = findMovedBounds(troubles.changes());
  if (moved.empty()) return;
  const auto concerns = [&](const PlanKey& key) {
    const double height = RoomBounds::heightOf(document, key.levelId);
    return std::ranges::any_of(moved, [&](const MovedBound& m) { return m.heights.reach(height); });
  };
  plans.eachResettled(concerns, [&](PlanTopology& plan, bool isNew) {
    const std::set<ElementId> resettled = plan.takeReshaped(PlanTopology::Asking::ForWarnings);
    if (isNew) troubles.tellBeside(plan, moved);
    else
      for (const ElementId id : resettled) troubles.tell(plan, id);
  });
}

static void checkHeights(ADocument& document) {
  for (const ElementId id : idsOfChanged(document, fieldsIn<RoomElem, &RoomElem::isPlaced, &RoomElem::upperLevelId,
                                                            &RoomElem::upperOffset, &RoomElem::baseOffset>))
    if (const RoomElem& room = document.at<RoomElem>(id); room.isPlaced && !(room.getHeight() > 0))
      document.postFailure(FailureMessage(BuiltInFailures::RoomFailures::RoomHeightNegative).setFailingElement(id));
}

namespace {
class SameNumbers final : public Traces {  // of one kind in one phase
public:
  using Traces::Traces;
  static FieldSet fieldsOf(const ARuntimeClass& c) {
    return fieldsIn<RoomElem, &RoomElem::number, &RoomElem::phaseId, &RoomElem::areaSchemeId>(c);
  }
protected:
  std::optional<Trace> traceOf(const Element& e) const override {
    const auto* room = cast<RoomElem>(&e);
    if (!room || room->number.empty()) return {};
    return Trace{placeOf({std::int64_t(room->kind), numberOf(room->phaseId), numberOf(room->areaSchemeId),
                          std::int64_t(std::hash<std::string>()(room->number))})};
  }
};
}  // namespace

static void checkNumbers(ADocument& document) {
  const auto complete = [&](FailureMessage& message, const Ids& group, const Ids& own) {
    const auto renumber = [changed = butTheFirst(group, own)](ADocument& d) {
      for (const ElementId id : changed)
        if (const Element* e = d.find(id)) makeNumberUnique(*e);
    };
    message.setDetail("Number: " + document.at<RoomElem>(group[0]).number)
        .addResolution(FailureResolutionType::SetValue, remedy(document, renumber));
  };
  warnOfMeetings<SameNumbers>(document, BuiltInFailures::GeneralFailures::DuplicateValue, complete);
}

std::span<const Check> RoomElem::getChecks() const {
  static constexpr Check all[]{checkPlaces, checkHeights, checkNumbers};
  return all;
}

}  // namespace Vantrel::Engine
