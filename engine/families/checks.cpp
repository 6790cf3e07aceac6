/*
 * Warns of instances that double one another, of columns without height, and of type values that
 * leave too little of a shape. getChecks() hands out the list of checks. Those here start from
 * what has changed in the document, follow it to the instances concerned and post failures.
 * Duplicates are found through SamePlaces, which turns an instance into a trace of its type and
 * rough place.
 */
#include "engine/families/checks.h"
#include "engine/checks/warnings.h"
#include "engine/datums/Level.h"
#include "engine/families/columnEnds.h"
#include "engine/families/Family.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/families/shape.h"
#include "engine/parameters/ParamDef.h"

namespace Vantrel::Engine {

// These are the fields behind traceOf(). Whatever else a trace comes to depend on belongs in this
// list, too.
FieldSet SamePlaces::fieldsOf(const ARuntimeClass& c) {
  using I = FamilyInstance;
  return fieldsIn<I, &I::typeId, &I::hostId, &I::ownerViewId, &I::along, &I::position, &I::driver, &I::angle,
                  &I::flippedX, &I::flippedY>(c);
}
std::optional<Trace> SamePlaces::traceOf(const Element& e) const {
  const auto* i = cast<FamilyInstance>(&e);
  if (!i || !i->isRigid()) return {};
  if (i->driver) {  // two beams may begin at one point, so both ends and the middle tell them apart
    const geo::Vec a = i->driver->from(), b = i->driver->to(),
                   middle = i->driver->at((i->driver->start() + i->driver->end()) / 2).point;
    // A beam drawn from the other end takes up the same place, so the ends are put in order by
    // rough x, then y, then z. From (10, 0, 0) to (0, 0, 0) the two are swapped, and the trace
    // equals that of its reverse.
    const bool isBackwards = std::tuple(coarse(b.x), coarse(b.y), coarse(b.z)) <
                             std::tuple(coarse(a.x), coarse(a.y), coarse(a.z));
    const geo::Vec &from = isBackwards ? b : a, &to = isBackwards ? a : b;
    // Host, angle and flips play no part for a member with a driver, while they do for one that
    // stands at a point.
    return Trace{
        placeOf({numberOf(i->typeId), numberOf(i->ownerViewId), coarse(from.x), coarse(from.y), coarse(from.z),
                 coarse(to.x), coarse(to.y), coarse(to.z), coarse(middle.x), coarse(middle.y), coarse(middle.z)})};
  }
  const XYZ& at = i->getLocation();
  return Trace{placeOf({numberOf(i->typeId), numberOf(i->hostId), numberOf(i->ownerViewId), coarse(at.get_X()),
                        coarse(at.get_Y()), coarse(at.get_Z()), coarse(i->angle), i->flippedX, i->flippedY})};
}

static void checkDuplicates(ADocument& document) {
  warnOfTwins<SamePlaces>(document, BuiltInFailures::OverlapFailures::DuplicateInstances);
}
// A column whose top is not above its foot, as when a level has sunk, shows nowhere.
static void checkHeights(ADocument& document) {
  using I = FamilyInstance;
  // A change of a level's elevation can take a column's height without a change to the column
  // itself, so both are watched.
  constexpr FieldsOf ofColumns = fieldsIn<I, &I::top, &I::position, &I::ends>,
                     ofLevels = fieldsIn<Level, &Level::elevation>;
  // One column can turn up through its own change and through its levels, but is to be reported
  // once.
  kvx::set<ElementId> asked;
  const auto ask = [&](const Element& e) {
    const auto& column = static_cast<const FamilyInstance&>(e);
    if (!column.top || column.driver || !asked.insert(e.id()).second) return;
    // An unknown length counts as 1 and gives no warning. Negative lengths, with the top below the
    // foot, are caught along with zero.
    if (column.getLength().value_or(1) <= geo::kShortCurve)
      document.postFailure(FailureMessage(BuiltInFailures::FamilyFailures::ColumnHeightZeroBecauseOfInvalidOffset)
                               .setFailingElement(e.id()));
  };
  document.eachChanged(ofColumns, [&](const Element& e, bool) { ask(e); });
  document.eachChanged(ofLevels, [&](const Element& level, bool) {
    document.elements().eachUser(level.id(), classOf<FamilyInstance>(),
                                 [&](const Element& user, const Field&) { ask(user); });
  });
}
// A column 0 ft wide, by hand or by a list of types: wherever the type stands, nothing would be left.
static void checkTypes(ADocument& document) {
  // Any changed field of a type counts, since any may carry a value. Other classes give 0 and are
  // left out.
  for (const ElementId id : idsOfChanged(
           document, [](const ARuntimeClass& c) { return c.isKindOf(classOf<FamilySymbol>()) ? kAllFields : 0; })) {
    const auto& type = document.at<FamilySymbol>(id);
    const Family* family = document.find<Family>(type.familyId);
    // Holds for a length of 0 or less that somebody has entered. One that follows from a formula
    // is passed over.
    const auto isTooSmall = [&](ElementId parameter) {
      const std::optional<ParamDef> def = getParamDef(document, parameter);
      const ParameterValue value = type.getValue(parameter);
      const double* length = std::get_if<double>(&value);
      return length && *length <= 0 && def && def->type == Tarsil::DB::ParameterType::Length &&
             !family->isDeterminedByFormula(parameter);
    };
    // The test for a missing family must come first, because isTooSmall reads through that
    // pointer. Without a suspicious length the costlier search for instances and the shape are
    // spared.
    if (!family || !family->definition || std::ranges::none_of(family->getParamIds(), isTooSmall)) continue;
    bool isPlaced = false;
    document.elements().eachUser(id, classOf<FamilyInstance>(), [&](auto&, auto&) { isPlaced = true; });
    const SymbolShapePtr& shape = type.getShape(0, type.instanceValues);
    // All three must hold: the type is in use, its shape has lost something, and no solid remains.
    // Where solids remain, checkShapes() speaks of the loss.
    if (isPlaced && shape->isLost && geo::solidsOf(*shape->rep).empty())
      document.postFailure(FailureMessage(BuiltInFailures::FamilyFailures::CannotMakeType).setFailingElement(id));
  }
}
// Other values take more than they give: a frame that has no room, more rungs than anybody can make. The rest still
// shows, and types and schedules tell of all of it.
static void checkShapes(ADocument& document) {
  using I = FamilyInstance;
  constexpr FieldsOf ofInstances = fieldsIn<I, &I::typeId, &I::boundParameters, &I::driver, &I::top, &I::hostId>;
  const auto ofTypes = [](const ARuntimeClass& c) { return c.isKindOf(classOf<FamilySymbol>()) ? kAllFields : 0; };
  // Gathered by type, so that each type gives one warning with all its instances. The sets drop
  // those that are found twice, by their own change and by that of their type.
  std::map<ElementId, std::set<ElementId>> lossy;  // by types
  const auto ask = [&](const Element& e) {
    const auto& instance = static_cast<const FamilyInstance&>(e);
    const FamilySymbol* type = instance.getMasterFamilySymbol();
    const Family* family = type ? document.find<Family>(type->familyId) : nullptr;
    if (!family || !family->definition || !instance.getPlaceAsPart().points.empty()) return;
    if (const SymbolShapePtr shape = instance.getShape(); shape && shape->isLost) lossy[type->id()].insert(e.id());
  };
  for (const ElementId id : idsOfChanged(document, ofInstances)) ask(document.at<Element>(id));
  // A changed type can spoil instances that have not changed themselves, so its users are asked as
  // well.
  for (const ElementId id : idsOfChanged(document, ofTypes))
    document.elements().eachUser(id, classOf<I>(), [&](const Element& user, const Field&) { ask(user); });
  for (const auto& [type, ids] : lossy)
    document.postFailure(
        FailureMessage(BuiltInFailures::FamilyFailures::ValueOutOfRange).setFailingElements({ids.begin(), ids.end()}));
}
std::span<const Check> FamilyInstance::getChecks() const {
  // Static, so that the returned span stays valid after the call.
  static constexpr Check all[]{checkDuplicates, checkTargets, checkHeights, checkTypes, checkShapes};
  return all;
}

}  // namespace Vantrel::Engine
