/*
 * Groups spaces into zones and adds up what a zone comes to. Membership is stored on the space, as
 * its zoneId, so adding or removing edits the space, and the zone finds its members by asking who
 * refers to it. Sums and boundary are worked out from those members at each call. The default zone
 * takes in what is removed from a zone, and setDefault hands that flag on.
 */
#include "engine/rooms/ZoneElement.h"
#include "engine/document/findFirst.h"
#include "engine/document/names.h"
#include "engine/elements/Properties.h"
#include "engine/phases/ProjectPhase.h"
#include "engine/solids/extrusion.h"

namespace Vantrel::Engine {

using namespace geo;

ElementId ZoneElement::create(ADocument& document, ElementId levelId, ElementId phaseId) {
  const auto made = document.add<ZoneElement>();
  made->name = "Zone 1";
  made->levelId = levelId;
  made->phaseId = phaseId;
  makeNameUnique(*made);
  return made->id();
}

const ZoneElement* ZoneElement::findDefault(const ADocument& document) {
  return findFirst<ZoneElement>(document, [](const ZoneElement& zone) { return zone.isDefault; });
}
ElementId ZoneElement::getOrAddDefault(ADocument& document) {
  // Looked for first, so that a second call gives the same zone and not another default.
  if (const ZoneElement* known = findDefault(document)) return known->id();
  const auto made = document.add<ZoneElement>();
  made->name = "Default";
  made->phaseId = AllProjectPhases::getLastPhaseId(document);
  made->isDefault = true;
  return made->id();
}

Err ZoneElement::setDefault(bool is) {
  if (is == isDefault) return Err::None;
  // The flag cannot be dropped, just taken over by another zone, or the document would be left
  // without a default.
  if (!is) return Err::Failed;
  if (const ZoneElement* before = findDefault(document())) document().edit(*before)->isDefault = false;
  isDefault = true;
  return Err::None;
}

void ZoneElement::regenerate(ADocument& document) const {
  // A phase that is gone leaves an id that finds nothing; the last phase then takes its place, if
  // the document may be changed.
  if (!document.find(phaseId) && document.isModifiable())
    document.edit(*this)->phaseId = AllProjectPhases::getLastPhaseId(document);
}

// --- its spaces

std::vector<const RoomElem*> ZoneElement::getSpaces() const { return document().users<&RoomElem::zoneId>(id()); }

bool ZoneElement::isOnLevelOf(const RoomElem& space) const {
  return isDefault || !document().find(levelId) || !space.isPlaced || space.levelId == levelId;
}
Err ZoneElement::addSpace(const RoomElem& space) const {
  if (space.kind != RoomKind::Space || !(space.phaseId == phaseId) || !isOnLevelOf(space)) return Err::Failed;
  document().edit(space)->zoneId = id();
  return Err::None;
}
Err ZoneElement::removeSpace(const RoomElem& space) const {
  if (!(space.zoneId == id())) return Err::Failed;
  document().edit(space)->zoneId = getOrAddDefault(document());
  return Err::None;
}

// --- what they come to

double ZoneElement::getArea() const {
  double sum = 0;
  for (const RoomElem* s : getSpaces()) sum += s->getArea();
  return sum;
}
double ZoneElement::getVolume() const {
  double sum = 0;
  for (const RoomElem* s : getSpaces()) sum += s->getVolume();
  return sum;
}
double ZoneElement::getPerimeter() const {
  double sum = 0;
  // Walls between the spaces do not count: two of 10 by 10 with a side in common have 60 around
  // them, not 80.
  for (const CurveLoop& loop : getBoundary()) sum += loop.length();
  return sum;
}
std::optional<double> ZoneElement::getGrossArea() const {
  double sum = 0;
  for (const RoomElem* s : getSpaces()) sum += areaOf(s->getBoundary(BoundaryLocationType::WallCenter));
  return sum > 0 ? std::optional(sum) : std::nullopt;
}
std::optional<double> ZoneElement::getGrossVolume() const {
  double sum = 0;
  for (const RoomElem* s : getSpaces())
    sum += areaOf(s->getBoundary(BoundaryLocationType::WallCenter)) * s->getHeight();
  return sum > 0 ? std::optional(sum) : std::nullopt;
}
std::optional<double> ZoneElement::getCalculated(double RoomElem::*what) const {
  const std::vector<const RoomElem*> spaces = getSpaces();
  double sum = 0;
  for (const RoomElem* s : spaces) {
    const std::optional<double> own = s->getCalculated(what);
    if (!own) return {};
    sum += *own;
  }
  return spaces.empty() ? std::nullopt : std::optional(sum);
}

// Lays the outlines of the spaces over each other and keeps the rings around what at least one of
// them covers, so that the line two neighbours share drops out. Curves go in as chords, and the
// labels of these let drawnBack go from chords back to curves.
std::vector<CurveLoop> ZoneElement::getBoundary() const {
  Arrangement plan(kShortCurve);
  std::vector<Curve> curves;
  double height = 0;
  for (const RoomElem* s : getSpaces())
    for (const CurveLoop& loop : s->getBoundary(BoundaryLocationType::WallCenter))
      for (const Curve& c : loop.curves) {
        const std::vector<Vec> points = c.tessellate(kShortCurve / 5);
        // The label is the index that the curve gets below, so the curve must be stored after its
        // chords are added.
        for (std::size_t i = 1; i < points.size(); ++i)
          plan.add(flat(points[i - 1]), flat(points[i]), int(curves.size()), Arrangement::first);
        curves.push_back(c);
        // The plan is flat: the loops come back at the height of the last curve that was read.
        height = c.from().z;
      }
  std::vector<CurveLoop> loops;
  const Frame level{{0, 0, height}};
  for (const Region& r : plan.regions([](int n, int) { return n > 0; })) {
    loops.push_back(drawnBack(r.outer, level, curves));
    for (const Ring& hole : r.holes) loops.push_back(drawnBack(hole, level, curves));
  }
  return loops;
}

// Makes a function of the zone alone out of a field of rooms, so that properties() can pass it as
// a template argument like the getters.
template<auto field> static std::optional<double> calculatedOfZone(const ZoneElement& zone) {
  return zone.getCalculated(field);
}
void ZoneElement::properties(Properties<ZoneElement>& p) {
  p.add<&ZoneElement::getArea>(BuiltInParameter::ZONE_AREA);
  p.add<&ZoneElement::getVolume>(BuiltInParameter::ZONE_VOLUME);
  p.add<&ZoneElement::getPerimeter>(BuiltInParameter::ZONE_PERIMETER);
  p.add<&calculatedOfZone<&RoomElem::calculatedHeatingLoad>>(BuiltInParameter::ZONE_CALCULATED_HEATING_LOAD_PARAM);
  p.add<&calculatedOfZone<&RoomElem::calculatedCoolingLoad>>(BuiltInParameter::ZONE_CALCULATED_COOLING_LOAD_PARAM);
  p.add<&calculatedOfZone<&RoomElem::calculatedSupplyAirflow>>(BuiltInParameter::ZONE_CALCULATED_SUPPLY_AIRFLOW_PARAM);
}

}  // namespace Vantrel::Engine
