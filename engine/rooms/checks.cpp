// What nobody can have meant of a room: that nothing encloses it, that it lies where another one does, that it has no
// height, or the number of another one.
#include <set>
#include "engine/checks/warnings.h"
#include "engine/document/numbers.h"
#include "engine/rooms/RoomElem.h"

namespace Vantrel::Engine {

static void checkPlaces(ADocument& document) {
  using RoomFailures = BuiltInFailures::RoomFailures;
  struct Warnings {
    const FailureDefinitionId &notEnclosed, &inSameRegion;
  };
  const Warnings warnings[]{{RoomFailures::RoomNotEnclosedRooms, RoomFailures::RoomsInSameRegionRooms},
                            {RoomFailures::RoomNotEnclosedSpaces, RoomFailures::RoomsInSameRegionSpaces},
                            {RoomFailures::RoomNotEnclosedAreas, RoomFailures::RoomsInSameRegionAreas}};
  PlanTopologies& plans = document.overview<PlanTopologies>();
  std::set<int> told;  // once for each circuit, by the first room in it
  for (const ElementId id :
       idsOfChanged(document, fieldsIn<RoomElem, &RoomElem::isPlaced, &RoomElem::point, &RoomElem::levelId>)) {
    const RoomElem& room = document.at<RoomElem>(id);
    if (!room.isPlaced) continue;
    const PlanTopology& plan = plans.of(room.getPlanKey());
    const int circuit = plan.circuitOf(id);
    const std::vector<ElementId> all = circuit ? plan.roomsIn(circuit) : std::vector{id};
    if (circuit && (all.size() == 1 || !told.insert(all[0].get_IntegerValue()).second)) continue;
    const auto hasPlace = [&](ElementId one) { return document.at<RoomElem>(one).getCircuit() != nullptr; };
    if (circuit && std::ranges::all_of(all, hasPlace)) continue;  // one above the other
    const Warnings& own = warnings[int(room.kind)];
    document.postFailure(FailureMessage(circuit ? own.inSameRegion : own.notEnclosed).setFailingElements(all));
  }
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
