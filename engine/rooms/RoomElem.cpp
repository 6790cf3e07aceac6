/*
 * Keeps rooms, spaces and areas as one type of element, told apart by kind, and works out their
 * shape on demand. An element stores a point, levels and offsets; getCircuit finds the enclosed
 * part of the plan that belongs to it, and boundary, area, solid and extent follow from that.
 * Without a circuit these come out empty or zero instead of failing. Regenerating keeps the height
 * when the upper level vanishes and gives spaces a zone and a set of constructions. The later part
 * derives loads and airflows of spaces and registers the values as parameters, whose setters
 * refuse numbers that the chosen basis would ignore.
 */
#include "engine/rooms/RoomElem.h"
#include "engine/datums/Level.h"
#include "engine/document/numbers.h"
#include "engine/elements/Properties.h"
#include "engine/geometry/segment.h"
#include "engine/phases/ProjectPhase.h"
#include "engine/placement/upstairs.h"
#include "engine/rooms/AreaScheme.h"
#include "engine/rooms/ConstructionSet.h"
#include "engine/rooms/RoomSettings.h"
#include "engine/rooms/roomSolid.h"
#include "engine/rooms/RoomTag.h"
#include "engine/rooms/spaceAir.h"
#include "engine/rooms/ZoneElement.h"
#include "engine/solids/extent.h"
#include "engine/units/volt.h"

namespace Vantrel::Engine {

using namespace geo;

// --- making one

ElementId RoomElem::create(ADocument& document, const Plan& plan) {
  // Indexed by the number of the kind, so the order must follow that of RoomKind.
  constexpr const char* names[]{"Room", "Space", "Area"};
  const auto made = document.add<RoomElem>();
  made->kind = plan.kind;
  made->name = names[int(plan.kind)];
  made->phaseId = plan.phaseId;
  made->areaSchemeId = plan.areaSchemeId;
  makeNumberUnique(*made);
  // The first type of the scheme serves as the default; a scheme without types leaves the field as
  // it was.
  if (const auto types = document.users<&AreaTypeElem::schemeId>(plan.areaSchemeId); !types.empty())
    made->areaTypeId = types[0]->id();
  return made->id();
}

void RoomElem::placeAt(ElementId level, Vec2 at) {
  // This must be tested before levelId changes. A room from level 1 up to level 1 that goes to
  // level 2 gets level 2 as its upper one; one that reaches up to level 3 keeps level 3.
  if (!(upperLevelId == levelId) || levelId == ElementId()) upperLevelId = level;
  levelId = level;
  point = XYZ(at.u, at.v, 0);
  isPlaced = true;
}
void RoomElem::unplace() {
  levelId = upperLevelId = {};
  isPlaced = false;
  std::vector<ElementId> tags;  // they would go on telling its name in the plan
  // The ids are gathered first, so that no tag is removed while the users are still being walked
  // through.
  for (const RoomTag* tag : document().users<&RoomTag::roomId>(id())) tags.push_back(tag->id());
  document().remove(tags);
}

ElementId RoomElem::getCategoryId() const {
  // In the order of RoomKind, as the names in create are.
  constexpr BuiltInCategory categories[]{BuiltInCategory::OST_Rooms, BuiltInCategory::OST_MEPSpaces,
                                         BuiltInCategory::OST_Areas};
  return categories[int(kind)];
}

void RoomElem::transform(const Trf& by) {
  Parent::transform(by);
  point = XYZ(point.get_X(), point.get_Y(), 0);  // it stays on its level
}

// With the level up to which it reaches; where none is above, it stays as high as it was.
void RoomElem::riseToLevel(double by) {
  const Level *own = document().find<Level>(levelId), *upper = document().find<Level>(upperLevelId);
  // Where no level lies at the new height the room stays as it is, on both levels.
  const Level* there = own ? findLevelAt(document(), own->elevation + by) : nullptr;
  if (!there) return;
  if (upper) {
    const double height = upper->elevation - own->elevation;
    // Looks for a storey that lies above the new level as the upper one lies above the old, by
    // height and by the count of steps between them.
    const Storey* above = findLike(document(), *there, height, countSteps(document(), *own, height));
    // The upper limit becomes the new level itself, and the offset takes over the distance. From 0
    // up to 10 with an offset of 1, the top was at 11; at a level at 30 the offset becomes 11 and
    // the top 41.
    if (!above) upperOffset += height;
    upperLevelId = above ? above->getLevelId() : there->id();
  }
  levelId = there->id();
}

// When the level goes up to which it reaches, it stays as high as it was.
void RoomElem::keepHeight() const {
  const Level *upper = document().find<Level>(upperLevelId), *own = document().find<Level>(levelId);
  // As long as the upper level exists, the absolute height of the top is noted with each
  // regeneration, because it can't be worked out once the level is gone.
  if (upper) head_ = upper->elevation + upperOffset;
  else if (isPlaced && own && head_ && document().isModifiable()) {
    const auto room = document().edit(*this);
    room->upperLevelId = levelId;
    // With the top last seen at 19 and its own level at 10, the room now reaches up to its own
    // level plus 9.
    room->upperOffset = *head_ - own->elevation;
  }
}

void RoomElem::regenerate(ADocument& document) const {
  // This comes before the return below, since rooms and areas have to keep their height too.
  keepHeight();
  if (kind != RoomKind::Space || !document.isModifiable()) return;
  const auto* zone = document.find<ZoneElement>(zoneId);
  // A zone that is gone or no longer on the level of the space is replaced by the default one. The
  // element is opened for editing just where something has to change.
  if (!zone || !zone->isOnLevelOf(*this)) document.edit(*this)->zoneId = ZoneElement::getOrAddDefault(document);
  if (!document.find(constructionSetId))
    document.edit(*this)->constructionSetId = ConstructionSetBase::getOrAddOfProject(document);
}

// --- where it lies

const Circuit* RoomElem::getCircuit() const {
  if (!isPlaced) return nullptr;
  const PlanTopology& plan = document().overview<PlanTopologies>().of(getPlanKey());
  const int circuit = plan.circuitOf(id());
  // Zero stands for no circuit: the point lies in nothing enclosed.
  if (!circuit) return nullptr;
  std::vector<const RoomElem*> there;  // one above the other
  // Rooms listed earlier come first in claiming the circuit. The loop ends at this room's own
  // entry, so those behind it are not asked.
  for (const ElementId room : plan.roomsIn(circuit)) {
    if (room == id()) return plan.find(circuit);
    const RoomElem& elder = document().at<RoomElem>(room);
    // A room that was refused itself blocks nobody. With A from 0 to 10, B from 5 to 15 and C from
    // 10 to 20, A keeps the circuit, B meets A and gets none, and C gets it because B no longer
    // counts.
    if (std::ranges::any_of(there, [&](const RoomElem* other) { return other->meetsHeightOf(elder); })) continue;
    if (meetsHeightOf(elder)) return nullptr;
    there.push_back(&elder);
  }
  return nullptr;
}

bool RoomElem::meetsHeightOf(const RoomElem& other) const {
  const double foot = getFoot(), top = foot + getHeight(), otherFoot = other.getFoot(),
               otherTop = otherFoot + other.getHeight();
  // Areas, and rooms without a height, can't lie above one another, so they count as meeting.
  const bool areHigh = kind != RoomKind::Area && top > foot && otherTop > otherFoot;
  // An overlap of up to kShortCurve is let pass, so a room may begin just where the one below it
  // ends.
  return !areHigh || (top > otherFoot + kShortCurve && otherTop > foot + kShortCurve);
}

static double elevationOf(const ADocument& document, ElementId levelId) {
  const Level* level = document.find<Level>(levelId);
  return elevationOf(level);
}

std::vector<CurveLoop> RoomElem::getBoundary(BoundaryLocationType at, bool withColumns) const {
  const Circuit* circuit = getCircuit();
  // Not placed, not enclosed or refused in favour of an earlier room: each gives an empty list,
  // and so an area and a perimeter of zero.
  return circuit ? circuit->getBoundary(at, elevationOf(document(), levelId), withColumns) : std::vector<CurveLoop>();
}
std::vector<CurveLoop> RoomElem::getBoundary() const {
  // The location comes from the settings of the document, so changing it there changes the area
  // and the perimeter.
  return getBoundary(RoomSettings::getBoundaryLocation(document()));
}

double RoomElem::getArea() const { return areaOf(getBoundary()); }
double RoomElem::getPerimeter() const {
  double sum = 0;
  // The loops are added up alike, so one around something inside the room lengthens the perimeter.
  for (const CurveLoop& loop : getBoundary()) sum += loop.length();
  return sum;
}
double RoomElem::getFoot() const { return elevationOf(document(), levelId) + baseOffset; }
double RoomElem::getHeight() const {
  // Where the upper level is gone, the offset counts from the room's own level. With levels at 0
  // and 10, a base offset of 0.5 and an upper one of -1 the height is 8.5; offsets can also make
  // it negative.
  const ElementId upper = document().find(upperLevelId) ? upperLevelId : levelId;
  return elevationOf(document(), upper) + upperOffset - getFoot();
}

SolidPtr RoomElem::getSolid(BoundaryLocationType at) const {
  return roomSolid(*this, getBoundary(at), RoomSettings::doesComputeVolumes(document()));
}
double RoomElem::getVolume() const {
  // Tested first, so that no solid is built merely to be thrown away.
  if (!RoomSettings::doesComputeVolumes(document())) return 0;
  const SolidPtr solid = getSolid(RoomSettings::getBoundaryLocation(document()));
  return solid ? solid->mass().volume : 0;
}
RepPtr RoomElem::getGeometry() const {  // nobody sees it: only who asks for it gets it
  const SolidPtr solid = getSolid(RoomSettings::getBoundaryLocation(document()));
  return solid ? std::make_shared<const Rep>(Rep{{{.shape = solid, .visible = false}}}) : nullptr;
}
Extent RoomElem::getExtent() const {
  Extent box;
  // The box is that of the circuit, whatever boundary location is set, and it stays empty without
  // one.
  if (const Circuit* circuit = getCircuit()) {
    const double foot = getFoot();
    box.add(Vec{circuit->box.min.u, circuit->box.min.v, foot});
    box.add(Vec{circuit->box.max.u, circuit->box.max.v, foot + getHeight()});
  }
  return box;
}

bool RoomElem::holds(const Vec& at) const {
  // Heights are compared first because that needs no plan, with a little slack at the floor and at
  // the top.
  const double above = at.z - getFoot();
  if (!isPlaced || above < -kNear || above > getHeight() + kNear) return false;
  const Circuit* circuit = getCircuit();
  // Both pointers come from the same plan, so comparing them is enough. A room refused in
  // getCircuit holds no point, though its own point lies in the circuit.
  if (!circuit || document().overview<PlanTopologies>().of(getPlanKey()).at({at.x, at.y}) != circuit) return false;
  // The solid matters just where volumes are computed; otherwise the room goes straight up from
  // its outline.
  return !RoomSettings::doesComputeVolumes(document()) || isInSolid(*this, at);
}

static double distanceToBorder(const geo::Region& region, Vec2 p) {
  // Inner rings count as well, so a point beside an island is near a border too.
  double least = HUGE_VAL;
  eachRing(region, [&](const Ring& ring) {
    for (const auto& [from, to] : sidesOf(ring)) least = std::min(least, geo::distanceToSegment(p, from, to));
  });
  return least;
}

// The corners alone, from the lower left on. A ring also has points where walls ended that are gone, and begins where
// the plan was changed last: so the same room would lie elsewhere after saving and opening.
static Ring cornersOf(const Ring& ring) {
  Ring corners = turnsOf(ring);
  if (corners.empty()) return ring;
  // With u alone the two left corners of a rectangle would tie. With a width of 10 and a depth of
  // 8 the ranks are 0, 10, 14.944 and 4.944, counted round from the lower left.
  const auto rank = [](const Side& s) { return s.at.u + 0.618 * s.at.v; };  // aslant, so that no two are equal
  const auto first = std::min_element(corners.begin(), corners.end(),
                                      [&](const Side& a, const Side& b) { return rank(a) < rank(b); });
  std::rotate(corners.begin(), first, corners.end());
  return corners;
}

// Of all ways through an area from left to right, between the heights at which it has corners.
static std::vector<Vec2> middlesAcross(const geo::Region& region) {
  std::vector<double> heights;
  eachRing(region, [&](const Ring& ring) {
    for (const Side& s : ring) heights.push_back(s.at.v);
  });
  std::sort(heights.begin(), heights.end());
  std::vector<Vec2> middles;
  // Keeps the work bounded for round outlines: below 100 corners each height is used, with 250
  // each third.
  const std::size_t step = heights.size() / 100 + 1;
  for (std::size_t i = step; i < heights.size(); i += step) {
    // Midway between two heights: corners at 0 and 8 give a line at 4. Two corners at one height
    // give that height itself, so the caller has to test what comes out.
    const double height = (heights[i - step] + heights[i]) / 2;
    for (const geo::Interval& way : stretchesAt(region, height)) middles.push_back({way.middle(), height});
  }
  return middles;
}

std::optional<Vec2> findPointIn(const Circuit& circuit) {
  constexpr double kClear = 1;  // of what bounds it, so that its tag is, too; else the place that has most
  std::optional<Vec2> best;
  double most = -1;
  // Remembers the clearest place so far as it goes, and tells whether it is clear enough to stop
  // the search.
  const auto isGood = [&](Vec2 p) {
    if (!circuit.contains(p)) return false;
    if (const double clear = distanceToBorder(circuit.region, p); clear > most) most = clear, best = p;
    return most >= kClear;
  };
  // The guesses go from cheap to costly, and the first with enough room ends the search. So their
  // order decides where a point lands, and changing it would move the points of existing rooms.
  if (isGood((circuit.box.min + circuit.box.max) * 0.5)) return best;
  // The mean below counts the first corner twice, so it depends on where the ring begins; a square
  // of 10 from the origin gives (4, 4). That is why the start has to be settled here.
  const Ring ring = cornersOf(circuit.region.outer);
  Vec2 sum;
  for (const Side& s : ring) sum = sum + s.at;
  if (isGood((sum + ring[0].at) * (1.0 / double(ring.size() + 1)))) return best;  // the first corner closes it
  const std::size_t n = ring.size(), step = n / 100 + 1;                          // a round room has many corners
  // Halfway between the two neighbours of a corner, which lies inside where the outline bulges
  // outwards.
  for (std::size_t i = 0; i < n; ++i)
    if (isGood((ring[i].at + ring[(i + 2) % n].at) * 0.5)) return best;
  // With 250 corners the step is 3, which leaves 84 of them and 3486 pairs.
  for (std::size_t i = 0; i < n; i += step)
    for (std::size_t k = i + step; k < n; k += step)
      if (isGood((ring[i].at + ring[k].at) * 0.5)) return best;
  for (const Vec2 middle : middlesAcross(circuit.region))  // it lies around others
    if (isGood(middle)) return best;
  // Here the place is less than kClear from a border; it is empty if no guess lay inside the
  // circuit.
  return best;
}

// --- what follows for a space

// Where nobody says otherwise, as in an office.
constexpr double kWatt = kVolt;
// A watt is a volt times an ampere, so one factor serves both units.
constexpr double kAreaPerPerson = 200, kSensibleGain = 73.27 * kWatt, kLatentGain = 58.61 * kWatt;

double RoomElem::getCavityRatio() const {
  const double area = getArea();
  // A room of 10 by 20 and 9 high with a workplane at 2.5 gives 2.5 * 6.5 * 60 / 200 = 4.875. A
  // workplane above the top gives zero, as does a room without an area.
  return area > 0 ? 2.5 * std::max(getHeight() - workplane, 0.0) * getPerimeter() / area : 0;
}
double RoomElem::getNumberOfPeople() const {
  // Dividing is possible here: unless the people are counted, getAreaPerPerson gives a number
  // above zero. An area of 1000 at the default of 200 holds 5 people.
  return occupancyUnit == mep::OccupancyUnit::NumberOfPeople ? people : getArea() / getAreaPerPerson();
}
double RoomElem::getAreaPerPerson() const {
  // The other way round, from the number entered: 4 people on 1000 have 250 each, and none have
  // zero.
  if (occupancyUnit == mep::OccupancyUnit::NumberOfPeople) return people > 0 ? getArea() / people : 0;
  return occupancyUnit == mep::OccupancyUnit::AreaPerPerson && areaPerPerson > 0 ? areaPerPerson : kAreaPerPerson;
}
double RoomElem::getSensibleGain() const {
  return heatGainBasis == BaseLoadOn::kUseDefaultLoad ? kSensibleGain : sensibleGain;
}
double RoomElem::getLatentGain() const {
  return heatGainBasis == BaseLoadOn::kUseDefaultLoad ? kLatentGain : latentGain;
}
double RoomElem::getReturnAirflow() const {
  switch (returnAirflowBasis) {
    case mep::ReturnAirflowType::SpecifiedSupplyAirflow:
      return supplyAirflow;
    case mep::ReturnAirflowType::CalculatedSupplyAirflow:
      // Below zero means not calculated yet, which must not show up as a negative flow.
      return std::max(calculatedSupplyAirflow, 0.0);
    case mep::ReturnAirflowType::ActualSupplyAirflow:
      return getAirflow(*this, MEPSystemClassification::SupplyAir);
    default:
      return returnAirflow;
  }
}
void RoomElem::setReturnAirflow(double to) {
  // Without this the getter would go on following the supply air and ignore the number just set.
  returnAirflowBasis = mep::ReturnAirflowType::Specified;
  returnAirflow = to;
}
std::optional<double> RoomElem::getCalculated(double RoomElem::*what) const {
  // Calculated fields use a value below zero as the mark for no result, so zero is a real result.
  return this->*what < 0 ? std::nullopt : std::optional(this->*what);
}

// Tells whether the present basis reads this field. setOfSpace asks it, so a new field with a
// basis of its own needs a line here, or else the last return lets it be set without effect.
bool RoomElem::isEntered(double RoomElem::*what) const {
  if (what == &RoomElem::people) return occupancyUnit == mep::OccupancyUnit::NumberOfPeople;
  if (what == &RoomElem::areaPerPerson) return occupancyUnit == mep::OccupancyUnit::AreaPerPerson;
  if (what == &RoomElem::sensibleGain || what == &RoomElem::latentGain)
    return heatGainBasis != BaseLoadOn::kUseDefaultLoad;
  if (what == &RoomElem::lightingLoad) return lightingLoadBasis == BaseLoadOn::kUseEnteredLoad;
  if (what == &RoomElem::powerLoad) return powerLoadBasis == BaseLoadOn::kUseEnteredLoad;
  return true;
}

// --- parameters

template<auto field> static std::optional<double> calculatedOfSpace(const RoomElem& room) {
  return room.getCalculated(field);
}
static std::optional<ElementId> getUpperLevel(const RoomElem& room) {
  // For an area the parameter is missing, not empty.
  return room.kind == RoomKind::Area ? std::nullopt : std::optional(room.upperLevelId);
}
static void setUpperLevel(RoomElem& room, ElementId id) {
  if (!room.document().find<Level>(id)) throw ArgumentException("The upper limit must be a level.", "value");
  room.upperLevelId = id;
}
static std::string getLevelName(const RoomElem& room) {
  const Level* level = room.document().find<Level>(room.levelId);
  return level ? level->name : std::string();
}
static std::string getPhaseName(const RoomElem& room) {
  const auto* phase = room.document().find<ProjectPhase>(room.phaseId);
  return phase ? phase->name : std::string();
}

// Of spaces alone; rooms and areas lack such a parameter.
template<auto value> static auto ofSpace(const RoomElem& room) {
  using T = std::remove_cvref_t<std::invoke_result_t<decltype(value), const RoomElem&>>;
  // std::invoke reads a data member, calls a method or calls a free function alike, so one
  // template serves the stored and the derived values.
  return room.kind == RoomKind::Space ? std::optional<T>(std::invoke(value, room)) : std::nullopt;
}
static void requireAmount(double value, double least = 0) {
  // Written as a negated condition so that NaN, which fails each comparison, is refused as well.
  if (!(value >= least && std::isfinite(value)))
    throw ArgumentOutOfRangeException("value", "It must be a number that is not below zero.");
}
template<auto field> static void setOfSpace(RoomElem& room, std::remove_cvref_t<decltype(room.*field)> value) {
  if constexpr (std::is_same_v<decltype(value), double>) {
    // The basis has to be set before the amount: a number of people is refused while the space
    // counts by area per person.
    if (!room.isEntered(field)) throw InvalidOperationException("Other values of the space say how much it is.");
    // An area per person is divided by, so it must be a little above zero; other amounts may be
    // zero.
    requireAmount(value, field == &RoomElem::areaPerPerson ? geo::kNear : 0);
  }
  room.*field = value;
}
template<auto field> static void setReflectance(RoomElem& room, double value) {
  // NaN is refused here too.
  if (!(value >= 0.001 && value <= 1)) throw ArgumentOutOfRangeException("value", "A reflectance is from 0.001 to 1.");
  room.*field = value;
}
static void setReturnOfSpace(RoomElem& room, double value) {
  // Unlike setOfSpace this does not refuse by basis, since setReturnAirflow switches the basis
  // itself.
  requireAmount(value);
  room.setReturnAirflow(value);
}
template<auto field> static void addOfSpace(Properties<RoomElem>& p, BuiltInParameter id) {
  p.add<&ofSpace<field>, &setOfSpace<field>>(id);
}
template<auto field> static void addReflectance(Properties<RoomElem>& p, BuiltInParameter id) {
  p.add<&ofSpace<field>, &setReflectance<field>>(id);
}

static void setConstructionSet(RoomElem& room, ElementId id) {
  if (!room.document().find<ConstructionSetBase>(id))
    throw ArgumentException("It must be a set of constructions.", "value");
  room.constructionSetId = id;
}

template<MEPSystemClassification carries> static double airflowIn(const RoomElem& space) {
  // The classification is a template argument, so that each kind of air has a plain function whose
  // address can be given to add.
  return getAirflow(space, carries);
}

void RoomElem::properties(Properties<RoomElem>& p) {
  using enum BuiltInParameter;
  // With a getter alone a parameter is read-only; a second argument makes it writable.
  p.add<&RoomElem::getArea>(ROOM_AREA);
  p.add<&RoomElem::getPerimeter>(ROOM_PERIMETER);
  p.add<&RoomElem::getVolume>(ROOM_VOLUME);
  p.add<&RoomElem::getHeight>(ROOM_HEIGHT);
  p.add<&getUpperLevel, &setUpperLevel>(ROOM_UPPER_LEVEL);
  p.add<&getLevelName>(ROOM_LEVEL_ID);
  p.add<&RoomElem::phaseId>(ROOM_PHASE);
  p.add<&getPhaseName>(ROOM_PHASE_ID);
  // Of spaces
  p.add<&ofSpace<&RoomElem::getCavityRatio>>(QYN_ELEC_ROOM_CAVITY_RATIO);
  p.add<&ofSpace<&airflowIn<MEPSystemClassification::SupplyAir>>>(ROOM_ACTUAL_SUPPLY_AIRFLOW_PARAM);
  p.add<&ofSpace<&airflowIn<MEPSystemClassification::ReturnAir>>>(ROOM_ACTUAL_RETURN_AIRFLOW_PARAM);
  p.add<&ofSpace<&airflowIn<MEPSystemClassification::ExhaustAir>>>(ROOM_ACTUAL_EXHAUST_AIRFLOW_PARAM);
  addReflectance<&RoomElem::ceilingReflectance>(p, QYN_ELEC_ROOM_REFLECTIVITY_CEILING);
  addReflectance<&RoomElem::wallReflectance>(p, QYN_ELEC_ROOM_REFLECTIVITY_WALLS);
  addReflectance<&RoomElem::floorReflectance>(p, QYN_ELEC_ROOM_REFLECTIVITY_FLOOR);
  addOfSpace<&RoomElem::workplane>(p, QYN_ELEC_ROOM_LIGHTING_CALC_WORKPLANE);
  addOfSpace<&RoomElem::spaceType>(p, ROOM_SPACE_TYPE_PARAM);
  addOfSpace<&RoomElem::conditionType>(p, ROOM_CONDITION_TYPE_PARAM);
  addOfSpace<&RoomElem::isOccupiable>(p, SPACE_IS_OCCUPIABLE);
  addOfSpace<&RoomElem::isPlenum>(p, SPACE_IS_PLENUM);
  addOfSpace<&RoomElem::mechanicalLoadPerArea>(p, ROOM_DESIGN_MECHANICAL_LOAD_PER_AREA_PARAM);
  addOfSpace<&RoomElem::otherLoadPerArea>(p, ROOM_DESIGN_OTHER_LOAD_PER_AREA_PARAM);
  addOfSpace<&RoomElem::supplyAirflow>(p, ROOM_DESIGN_SUPPLY_AIRFLOW_PARAM);
  // Reads what the basis yields, perhaps the supply air, while writing makes the number a
  // specified one.
  p.add<&ofSpace<&RoomElem::getReturnAirflow>, &setReturnOfSpace>(ROOM_DESIGN_RETURN_AIRFLOW_PARAM);
  addOfSpace<&RoomElem::exhaustAirflow>(p, ROOM_DESIGN_EXHAUST_AIRFLOW_PARAM);
  addOfSpace<&RoomElem::returnAirflowBasis>(p, ROOM_BASE_RETURN_AIRFLOW_ON_PARAM);
  addOfSpace<&RoomElem::heatingLoad>(p, ROOM_DESIGN_HEATING_LOAD_PARAM);
  addOfSpace<&RoomElem::coolingLoad>(p, ROOM_DESIGN_COOLING_LOAD_PARAM);
  // These have no setter, and no value until a calculation has left one that is not below zero.
  p.add<&calculatedOfSpace<&RoomElem::calculatedHeatingLoad>>(ROOM_CALCULATED_HEATING_LOAD_PARAM);
  p.add<&calculatedOfSpace<&RoomElem::calculatedCoolingLoad>>(ROOM_CALCULATED_COOLING_LOAD_PARAM);
  p.add<&calculatedOfSpace<&RoomElem::calculatedSupplyAirflow>>(ROOM_CALCULATED_SUPPLY_AIRFLOW_PARAM);
  addOfSpace<&RoomElem::occupancyUnit>(p, ROOM_OCCUPANCY_UNIT_PARAM);
  // Reading gives the derived number whatever the unit is; writing goes to the stored field and is
  // refused unless people are what is counted. The pairs of getter and field below work the same
  // way.
  p.add<&ofSpace<&RoomElem::getNumberOfPeople>, &setOfSpace<&RoomElem::people>>(ROOM_NUMBER_OF_PEOPLE_PARAM);
  p.add<&ofSpace<&RoomElem::getAreaPerPerson>, &setOfSpace<&RoomElem::areaPerPerson>>(ROOM_AREA_PER_PERSON_PARAM);
  addOfSpace<&RoomElem::heatGainBasis>(p, ROOM_BASE_HEAT_LOAD_ON_PARAM);
  p.add<&ofSpace<&RoomElem::getSensibleGain>, &setOfSpace<&RoomElem::sensibleGain>>(
      ROOM_PEOPLE_SENSIBLE_HEAT_GAIN_PER_PERSON_PARAM);
  p.add<&ofSpace<&RoomElem::getLatentGain>, &setOfSpace<&RoomElem::latentGain>>(
      ROOM_PEOPLE_LATENT_HEAT_GAIN_PER_PERSON_PARAM);
  addOfSpace<&RoomElem::lightingLoadBasis>(p, ROOM_BASE_LIGHTING_LOAD_ON_PARAM);
  p.add<&ofSpace<&RoomElem::getLightingLoad>, &setOfSpace<&RoomElem::lightingLoad>>(ROOM_DESIGN_LIGHTING_LOAD_PARAM);
  addOfSpace<&RoomElem::powerLoadBasis>(p, ROOM_BASE_POWER_LOAD_ON_PARAM);
  p.add<&ofSpace<&RoomElem::getPowerLoad>, &setOfSpace<&RoomElem::powerLoad>>(ROOM_DESIGN_POWER_LOAD_PARAM);
  p.add<&ofSpace<&RoomElem::constructionSetId>, &setConstructionSet>(ROOM_CONSTRUCTION_SET_PARAM);
}

}  // namespace Vantrel::Engine
