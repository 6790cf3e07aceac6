/*
 * Measures distances or angles between elements of the model, and says what of them is to stay.
 * The value of a segment is worked out anew from the positions of two neighbouring witnesses,
 * which each kind of dimension supplies; locks, equality and a label say what is held. Whoever
 * changes those asks holds() first, so that places remembered from before it held anything do not
 * count. References that lead nowhere are found by hasLost and cut away by dropLost, and
 * stayBeside shifts the drawing after the elements. The check of what is held is left to
 * Constraints, which regenerate calls.
 */
#include "engine/dimensions/Dimension.h"
#include "engine/datums/DatumPlane.h"
#include "engine/dimensions/Constraints.h"
#include "engine/dimensions/fitting.h"
#include "engine/elements/Properties.h"
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"
#include "engine/parameters/ParamDef.h"
#include "engine/parameters/parameters.h"
#include "engine/solids/extent.h"
#include "engine/solids/feature.h"
#include "engine/units/values.h"

namespace Vantrel::Engine {

geo::Feature Dimension::getMeasured(const geo::Reference& reference) const {
  const Element* e = reference.path.empty() ? nullptr : document().find(reference.path[0]);
  try {
    return e ? e->getFeature(reference) : geo::Feature();
  } catch (const std::exception&) { return {}; }  // its sketch is open just now: whoever renews it says so
}

std::vector<geo::Reference> Dimension::getReferences() const {
  std::vector<geo::Reference> all;
  for (const Witness& w : witnesses) all.push_back(w.reference);
  return all;
}

geo::Extent Dimension::getExtent() const {
  geo::Extent around;
  if (const auto drawn = getDrawnCurve(); drawn && drawn->isBound()) around.add(*drawn);
  return around;
}

// --- what it measures

double Dimension::getApart(double from, double to) const {
  // Where it turns, the remainder lies between minus and plus half a turn: from 0.1 to 6.2 gives
  // 6.1 - 6.283, about -0.183, and not the long way round. The sign tells on which side the second
  // lies.
  return getWay().turns ? std::remainder(to - from, 2 * geo::kPi) : to - from;
}
std::optional<double> Dimension::getSegValue(int segment) const {
  // With fewer than two witnesses even segment 0 ends here, so callers may ask for it unchecked.
  if (segment < 0 || segment >= getNumSegs()) return {};
  const auto from = getPosition(segment), to = getPosition(segment + 1);
  return from && to ? std::optional(std::abs(getApart(*from, *to)) * getScale()) : std::nullopt;
}

std::string Dimension::getValueText(int segment) const {
  const auto value = getSegValue(segment);
  const UnitType type = getShape() == DimensionShape::Angular ? UnitType::UT_Angle : UnitType::UT_Length;
  return value ? formatValue(type, getAUnits(document()), *value) : "";
}

std::optional<double> Dimension::getLength() const {
  return getNumSegs() < 2 && getShape() != DimensionShape::Angular ? getSegValue(0) : std::nullopt;
}
std::optional<double> Dimension::getAngle() const {
  return getShape() == DimensionShape::Angular ? getSegValue(0) : std::nullopt;
}
void Dimension::properties(Properties<Dimension>& p) {
  p.add<&Dimension::getLength>(BuiltInParameter::DIM_VALUE_LENGTH);
  p.add<&Dimension::getAngle>(BuiltInParameter::DIM_VALUE_ANGLE);
  p.add<&Dimension::labelId>(BuiltInParameter::DIM_LABEL);
}

// --- what it holds

bool Dimension::holds() const {
  return equal || (isLabeled() && !isReporting()) ||
         std::any_of(witnesses.begin(), witnesses.end(), [](const Witness& w) { return w.isLocked; });
}

void Dimension::setSegLocked(int segment, bool lock) {
  // Asked before the lock changes: if nothing was held until now, the remembered places mean
  // nothing and are forgotten.
  remembers &= holds();
  const auto from = getPosition(segment), to = getPosition(segment + 1);
  Witness& w = witnesses[segment];
  w.isLocked = lock && from && to;
  // The distance keeps its sign and is in units of the value: from 100 to 40 at a scale of 12 it
  // is -720. Without both positions nothing is locked.
  w.distance = w.isLocked ? getApart(*from, *to) * getScale() : 0;
}
bool Dimension::isLike(const Element& state) const {
  const auto isSame = [](const Witness& a, const Witness& b) { return a.isLocked == b.isLocked; };
  return std::ranges::equal(witnesses, static_cast<const Dimension&>(state).witnesses, isSame);
}
void Dimension::becomeLike(const Element& state) const {
  const auto& wanted = static_cast<const Dimension&>(state);
  const Edit<Dimension> self = document().edit(*this);
  for (int i = 0; i < getNumSegs(); ++i)
    if (isSegLocked(i) != wanted.isSegLocked(i)) self->setSegLocked(i, wanted.isSegLocked(i));
}
void Dimension::toggleSegmentsEqual() {
  remembers &= holds();
  equal = !equal;
}
bool Dimension::canBeLabeled() const {
  return canBeHeld() && getShape() != DimensionShape::Unknown && getOwnerFamily(document());
}
bool Dimension::takesLabel(ElementId parameterId) const {
  using enum Tarsil::DB::ParameterType;
  // Needs an owner family, which canBeLabeled asks for.
  const std::vector<ElementId> own = getOwnerFamily(document())->getParamIds();
  return std::find(own.begin(), own.end(), parameterId) != own.end() &&
         getParamDef(document(), parameterId)->type == (getShape() == DimensionShape::Angular ? Angle : Length);
}
void Dimension::setLabel(ElementId parameterId) {
  remembers &= holds();
  labelId = parameterId;
  if (!isLabeled()) return;
  if (getNumSegs() > 0) {
    setSegLocked(0, true);  // to remember on which side it is
    // The lock is taken off at once but its signed distance stays, for getHeldApart; the length
    // itself comes from the parameter.
    witnesses[0].isLocked = false;
  }
  giveFirstValue();
}
// A new parameter is 0 in all types. What it is to hold would have no extent any more.
void Dimension::giveFirstValue() const {
  const Family& family = *getOwnerFamily(document());
  const std::optional<double> value = getSegValue(0);
  // An empty label value differs from 0 and ends here as well, as does a parameter that already
  // has a value in the current type.
  if (!value || getLabelValue() != 0 || family.isDeterminedByFormula(labelId)) return;
  for (ElementId id : document().elements().idsOf(classOf<FamilySymbol>())) {
    const auto& type = document().at<FamilySymbol>(id);
    // Types that already have another value keep it.
    if (type.familyId == family.id() && type.getValue(labelId) == ParameterValue(0.0)) type.setValue(labelId, *value);
  }
}
void Dimension::letGo() {
  for (Witness& w : witnesses) w.isLocked = false;
  equal = remembers = false;
  labelId = {};
}
bool Dimension::isReporting() const {
  const Family* family = isLabeled() ? getOwnerFamily(document()) : nullptr;
  return family && family->isReporting(labelId);
}
void Dimension::report() const {
  const FamilySymbol* type = getCurrentType(document());
  const std::optional<double> value = getSegValue(0);
  // Written only when it differs, so that a report without news changes no type.
  if (type && value && !almostEqual(type->getValue(labelId), *value)) type->setValue(labelId, *value);
}
bool Dimension::isAdapting() const {
  const Family* family = isLabeled() && remembers ? getOwnerFamily(document()) : nullptr;
  return family && family->allowsDirectManipulation() && !family->isLocked(labelId) &&
         !family->isDeterminedByFormula(labelId) && hasBeenMoved();
}
bool Dimension::hasBeenMoved() const {
  if (!document().find(witnesses[0].elementId()) || !document().find(witnesses[1].elementId())) return false;
  // Only the gap counts: places 0 and 10 that are now 5 and 15 have gone together, and that is no
  // move.
  const double before = witnesses[1].place - witnesses[0].place, now = placeOf(*this, 1) - placeOf(*this, 0);
  return std::abs(now - before) > geo::kEqual;
}

std::optional<double> Dimension::getLabelValue() const {
  const ParameterValue value = isLabeled() ? getCurrentValue(document(), labelId) : ParameterValue();
  const double* number = std::get_if<double>(&value);
  return number ? std::optional(*number) : std::nullopt;
}
std::optional<double> Dimension::getHeldApart(int segment) const {
  if (isSegLocked(segment)) return witnesses[segment].distance / getScale();
  const auto wanted = getLabelValue(), from = getPosition(segment), to = getPosition(segment + 1);
  if (!wanted || !from || !to) return {};
  const double now = getApart(*from, *to);  // it stays on its side, even after both were in one place
  // With 8 wanted at a scale of 1, a second position 5 below the first gives -8. Once both
  // coincide, the sign comes from the distance that setLabel noted, since that of a tiny gap means
  // nothing.
  return std::copysign(*wanted / getScale(), std::abs(now) > geo::kNear ? now : witnesses[segment].distance);
}

// The element is gone, or has no such face any more, as a wall without its window. What links bring may come back. Of a
// side that is folded now, points are left to be marked, but no distance.
static bool isLost(const ADocument& document, const geo::Reference& r, bool isMark) {
  const Element* e = r.path.empty() ? nullptr : document.find(r.path[0]);
  // A reference to a whole element, or one with a longer path, is lost only with its first
  // element.
  if (!e || !r.name || r.path.size() != 1) return !e;
  try {
    const geo::Feature there = e->getFeature(r);
    // While the element has no geometry at all, a missing face proves nothing, so the reference is
    // kept.
    return (!there || (there.as<geo::Relief>() && !isMark)) && !isEndOfLine(*e, r) && e->getGeometry();
  } catch (const std::exception&) { return false; }
}
bool Dimension::hasLost() const {
  const std::vector<geo::Reference> all = getReferences();
  return std::any_of(all.begin(), all.end(),
                     [&](const geo::Reference& r) { return isLost(document(), r, witnesses.empty()); });
}
bool Dimension::isWaiting() const {
  const std::vector<geo::Reference> all = getReferences();
  return std::any_of(all.begin(), all.end(), [&](const geo::Reference& r) {
    const Element* e = r.path.empty() ? nullptr : document().find(r.path[0]);
    // A whole element needs no shape, so a reference without a name never waits.
    return e && r.name && !getMeasured(r) && !isLost(document(), r, witnesses.empty()) && !isEndOfLine(*e, r);
  });
}
// A segment that loses an end holds nothing any more.
void Dimension::dropLost() {
  Arr<Witness> left;
  // The witness before a dropped one now leads to a later one, at another distance: of A, B, C
  // without B, the segment from A to C starts unlocked.
  for (const Witness& w : witnesses)
    if (!isLost(document(), w.reference, false)) left.appendOne(w);
    else if (!left.empty()) left[left.size() - 1].isLocked = false;
  // The last witness starts no segment, and a lock left on it would make holds() true for nothing.
  if (!left.empty()) left[left.size() - 1].isLocked = false;
  witnesses = left;
  equal &= getNumSegs() > 1;
}

// --- where it is drawn

void Dimension::transform(const geo::Trf& by) {
  Parent::transform(by);
  for (BesideNoted& beside : beside_) beside.goWith(by);
}
BesideNoted& Dimension::besideOf(std::size_t reference) const {
  // Grows on demand, and the returned reference is good only until the next growth.
  if (beside_.size() <= reference) beside_.resize(reference + 1);
  return beside_[reference];
}
// Who only goes up leaves no wall that is as high here and there, as a facade through all storeys, and no grid.
static bool standsBesideBoth(const Element& e, const geo::Vec& from, const geo::Vec& way) {
  if (std::hypot(way.x, way.y) > geo::kEqual) return false;
  if (cast<DatumPlane>(&e)) return true;
  if (!e.getCurve()) return false;
  const geo::Extent box = e.getExtent();
  // Both the old and the new height have to lie within it: a move from 3 to 13 needs an element
  // that reaches from 3 or lower to 13 or higher.
  return std::min(from.z, from.z + way.z) >= box.min.z && std::max(from.z, from.z + way.z) <= box.max.z;
}
// Along its own line it reaches wherever that goes.
void Dimension::stayBeside() const {
  const XYZ* head = getHead();
  if (!head) return;
  const geo::Vec along = getWay().turns ? geo::Vec() : getWay().axis;
  std::optional<geo::Vec> common;
  std::vector<const Element*> still;
  const std::vector<geo::Reference> all = getReferences();
  beside_.resize(all.size());
  for (std::size_t i = 0; i < all.size(); ++i) {
    const Element* e = document().find(all[i].path[0]);
    geo::Vec way = e ? beside_[i].wayOf(*this, *head, BesideNoted::placeOf(*e)) : geo::Vec();
    // What remains is square to the axis, which has to be of length 1 for this.
    way = way - along * dot(way, along);
    // The first way is taken as common; one that differs, or an element that is gone, makes it
    // zero, and no later way can mend that. Walls that went 3 and 5 thus leave the dimension where
    // it is.
    if (e && length(way) <= geo::kEqual) still.push_back(e);
    else common = !common || near(*common, way, geo::kEqual) ? way : geo::Vec();
  }
  if (!common || length(*common) <= geo::kEqual) return;
  const geo::Vec from = geo::toVec(*head);
  // Elements that stayed put have a say, too: it goes only if they also stand at its new place.
  if (std::ranges::all_of(still, [&](const Element* e) { return standsBesideBoth(*e, from, *common); }))
    document().edit(*this)->transform(geo::Trf::move(*common));
}

void Dimension::regenerate(ADocument& document) const { document.overview<Constraints>().check(*this); }

}  // namespace Vantrel::Engine
