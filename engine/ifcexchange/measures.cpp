/*
 * Measures elements and answers the questions that property entries ask about them. Geometry is
 * measured in feet, and inFile turns the results into units of the file. Values leave by two ways:
 * named calculators, which entries look up with IFCPropertyCalculator::get, and the list of base
 * quantities, which addBaseQuantities hands on to be written. An empty IFCPropertyValue means that
 * the question does not fit the element, which is different from false or 0.
 */
#include "engine/ifcexchange/measures.h"
#include <functional>
#include "engine/document/FailuresAccessor.h"
#include "engine/document/names.h"
#include "engine/elements/shapes.h"
#include "engine/families/BeamJoints.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/ifcexchange/IFCWhole.h"
#include "engine/rooms/RoomElem.h"
#include "engine/slabs/Floor.h"
#include "engine/walls/VWall.h"
#include "engine/walls/WallType.h"

namespace Vantrel::Engine {

// The scale is one of lengths, so it counts once per dimension: at a scale of 0.5, an area of 8
// becomes 8 * 0.5 * 0.5 = 2.
double inFile(const ADocument& document, double feet, int dimensions) {
  return feet * std::pow(linearScaleOf(document), dimensions);
}

// An insert is judged by its host, so a door is external if its wall is. Without a host that can
// be found the element itself is judged, and what is no wall in the end gives false. Every wall
// function but Interior and Coreshaft counts as external.
bool isExternal(const Element& e) {
  const auto* insert = cast<Insert>(&e);
  const Element* host = insert ? e.document().find(insert->hostId) : nullptr;
  const auto* wall = cast<VWall>(host ? host : &e);
  const auto* type = wall ? e.document().find<WallType>(wall->typeId) : nullptr;
  return type && type->function != WallFunction::Interior && type->function != WallFunction::Coreshaft;
}

// Its upper side may consist of several faces, as that of a floor that falls to a drain: what counts is the border of
// them all, without that of holes.
double perimeterOf(const Element& slab) {
  // What is no slab, or has no thickness or solid, gives 0, which addQuantities later leaves out.
  const auto* own = cast<Slab>(&slab);
  const geo::SolidPtr solid = own && own->getThickness() > 0 ? own->getSolid() : nullptr;
  if (!solid) return 0;
  const auto isAbove = [&](int half) {
    const int face = solid->halves[std::size_t(half)].face;
    return face >= 0 && solid->origin(face).role == geo::Role::end;
  };
  // The two halves of an edge have the numbers n and n ^ 1, such as 6 and 7. An edge is on the
  // border if one half belongs to an upper face and its other half does not; edges between two
  // upper faces drop out that way.
  std::map<int, int> border;  // halves of its edges, by the corners at which they begin
  for (int half = 0; half < int(solid->halves.size()); ++half)
    if (isAbove(half) && !isAbove(half ^ 1)) border[solid->halves[std::size_t(half)].from] = half;
  double sum = 0;
  // Each round follows one closed border, from corner to corner, and takes its halves out of the
  // map. It ends when the next corner is no longer there, which is the one where it began.
  while (!border.empty()) {
    double length = 0, turns = 0;
    for (auto next = border.begin(); next != border.end();) {
      const int half = next->second;
      const geo::Curve edge = solid->curveAlong(half);
      length += edge.length();
      const std::vector<geo::Vec> points = edge.tessellate();
      // The cross products add up to twice the signed area seen from above. A unit square run
      // counterclockwise gives 2, a hole runs the other way and gives a negative sum, so its
      // length is not added.
      for (std::size_t i = 1; i < points.size(); ++i) turns += cross(flat(points[i - 1]), flat(points[i]));
      border.erase(next);
      // The other half of an edge begins where this one ends, so its corner is the key of the next
      // piece of border.
      next = border.find(solid->halves[std::size_t(half ^ 1)].from);
    }
    if (turns > 0) sum += length;
  }
  return sum;
}

// --- what entries can ask for

static IFCPropertyValue reference(const Element& e) {
  // The name of the type comes before that of the element, which serves only where no type is
  // found.
  if (const auto* whole = cast<IFCWhole>(&e)) return whole->title;
  const Element* type = e.document().find(e.typeId);
  return getElementName(type ? *type : e);
}
// Walls tell it by their usage, floors by a flag and family instances by their structural type.
// Anything else is false rather than empty, so the property is still written.
static IFCPropertyValue isBearing(const Element& e) {
  if (const auto* wall = cast<VWall>(&e)) return wall->usage != StructuralWallUsage::NonBearing;
  if (const auto* floor = cast<Floor>(&e)) return floor->isStructural;
  const auto* member = cast<FamilyInstance>(&e);
  return member && member->structuralType != StructuralType::NonStructural;
}
// True for a wall whose top is tied to a level that the document has; a wall of free height gives
// false.
static IFCPropertyValue reachesStructure(const Element& e) {
  const auto* wall = cast<VWall>(&e);
  return wall && e.document().find(wall->topLevelId);
}
// Files know joints, but not that there must be none.
template<int end> static IFCPropertyValue joinsAt(const Element& e) {
  // A value exists only where a wall refuses to join at that end. Otherwise it is empty, and no
  // property is written.
  const auto* wall = cast<VWall>(&e);
  return wall && !wall->joinsAt(end) ? IFCPropertyValue(false) : IFCPropertyValue();
}
static IFCPropertyValue beamSpan(const Element& e) {
  const auto* beam = cast<FamilyInstance>(&e);
  const std::optional<double> length = beam ? beam->getLength() : std::nullopt;
  return length ? IFCPropertyValue(inFile(e.document(), *length)) : IFCPropertyValue();
}
static IFCPropertyValue beamSlope(const Element& e) {
  const auto* beam = cast<FamilyInstance>(&e);
  if (!beam || !beam->driver) return {};
  const geo::Vec way = beam->driver->to() - beam->driver->from();
  // The angle to the horizontal in radians, whichever end is higher: 3 up over 4 along gives
  // atan2(3, 4), about 0.64. A vertical member gives half of pi.
  return std::abs(std::atan2(way.z, std::hypot(way.x, way.y)));
}

// The areas of all rooms in one plan together. A file asks for them with each room: they are kept until something
// changes.
class PlanAreas final : public Overview {
  ADocument& document_;
  std::map<PlanKey, double> sums_;
public:
  explicit PlanAreas(ADocument& document) : document_(document) {}
  void changed(const Element&) override { sums_.clear(); }
  void gone(const Element&) override { sums_.clear(); }
  double of(const PlanKey& key) {
    // While the document is not up to date the sums may rest on old areas, so they are made anew
    // with each question.
    if (!FailuresAccessor::isUpToDate(document_)) sums_.clear();
    // The new entry is 0 and the loop adds to it in place; an entry that was there is returned as
    // it is.
    const auto [sum, isNew] = sums_.try_emplace(key, 0.0);
    if (isNew)
      for (ElementId id : document_.overview<PlanTopologies>().of(key).rooms())
        sum->second += document_.find<RoomElem>(id)->getArea();
    return sum->second;
  }
};

// Stays in square feet, since valueOf applies the scale with its two dimensions.
static double areaOfLevel(const RoomElem& room) { return room.document().overview<PlanAreas>().of(room.getPlanKey()); }

// What such an element measures; other elements have no value.
template<class E, auto measure, int dimensions = 1> static IFCPropertyValue valueOf(const Element& e) {
  // The measure may be a member function or a free one; std::invoke calls both alike. Its
  // dimensions must fit what it returns, or the scale is applied with the wrong power.
  const E* measured = cast<E>(&e);
  return measured ? IFCPropertyValue(inFile(e.document(), std::invoke(measure, *measured), dimensions))
                  : IFCPropertyValue();
}

// Finds a calculator by its exact name and throws if there is none. The table is static, so
// entries may keep the address of what they get.
IFCPropertyCalculator& IFCPropertyCalculator::get(std::string_view name) {
  using Body = IFCExportBodyParams;
  // The third column names a field of the body's parameters. IFCBaseEntry::getValue prefers that
  // field to the function if it is above 0.
  static IFCPropertyCalculator all[] = {
      {"Reference", reference},
      {"LoadBearing", isBearing},
      {"FloorLoadBearing", isBearing},
      {"ExtendToStructure", reachesStructure},
      {"JoinsAtStart", joinsAt<0>},
      {"JoinsAtEnd", joinsAt<1>},
      {"External", [](const Element& e) -> IFCPropertyValue { return isExternal(e); }},
      {"BeamSpan", beamSpan, &Body::scaledLength},
      {"BeamSlope", beamSlope, &Body::slope},
      {"BeamLoadBearing", isBearing},
      {"FloorCrossArea", valueOf<Slab, &Slab::getArea, 2>, &Body::scaledArea},
      {"FloorGrossVolume", valueOf<Slab, &Slab::getVolume, 3>},
      {"FloorPerimeter", valueOf<Slab, &perimeterOf>, &Body::scaledOuterPerimeter},
      {"FloorWidth", valueOf<Slab, &Slab::getThickness>, &Body::scaledLength},
      {"SpatialElementHeight", valueOf<RoomElem, &RoomElem::getHeight>},
      {"SpatialElementArea", valueOf<RoomElem, &RoomElem::getArea, 2>},
      {"SpatialElementPerimeter", valueOf<RoomElem, &RoomElem::getPerimeter>},
      {"SpatialElementVolume", valueOf<RoomElem, &RoomElem::getVolume, 3>},
      {"SpatialElementLevelArea", valueOf<RoomElem, &areaOfLevel, 2>},
  };
  for (IFCPropertyCalculator& c : all)
    if (c.name == name) return c;
  throw EngineFault("there is no calculator " + std::string(name));
}

// --- quantities

static double volumeOf(const FamilyInstance& piece, const Standpoint& when) {
  // The shape stays null if the drawing does not get as far as setting it. The volume is 0 then,
  // and no quantity is written for it.
  geo::RepPtr shape;
  tryToDraw(piece, [&] { shape = shapeThen(piece, when); });
  double volume = 0;
  for (const geo::SolidPtr& solid : shape ? solidsOf(*shape) : std::vector<geo::SolidPtr>())
    volume += solid->mass().volume;
  return volume;
}

// The first kind that fits decides the list. Walls and other pieces are measured as they stand at
// the exporter's standpoint; slabs and rooms are asked without one. Elements of no known kind give
// an empty list.
std::vector<IFCQuantity> baseQuantitiesOf(const Element& e) {
  using enum IFCQuantityType;
  const auto size = [&](double feet, int dimensions = 1) { return inFile(e.document(), feet, dimensions); };
  const Standpoint when = ExporterIFCRegistry::get().when();
  if (const auto* wall = cast<VWall>(&e))
    return {{"Length", PositiveLength, size(wall->getLength())},
            {"Width", PositiveLength, size(wall->getWidth())},
            {"Height", PositiveLength, size(wall->height)},
            {"NetSideArea", Area, size(wall->getArea(when), 2)},
            {"NetVolume", Volume, size(wall->getVolume(when), 3)}};
  if (const auto* slab = cast<Slab>(&e))
    return {{"Width", PositiveLength, size(slab->getThickness())},
            {"Perimeter", PositiveLength, size(perimeterOf(e))},
            {"NetArea", Area, size(slab->getArea(), 2)},
            {"NetVolume", Volume, size(slab->getVolume(), 3)}};
  if (const auto* room = cast<RoomElem>(&e))
    return {{"FinishCeilingHeight", PositiveLength, size(room->getHeight())},
            {"GrossPerimeter", PositiveLength, size(room->getPerimeter())},
            {"NetFloorArea", Area, size(room->getArea(), 2)},
            {"GrossVolume", Volume, size(room->getVolume(), 3)}};
  const auto* piece = cast<FamilyInstance>(&e);
  if (!piece) return {};
  const FamilySymbol* type = piece->getMasterFamilySymbol();
  // A piece that cuts openings is measured by its type: 7 high and 3 wide gives an area of 21
  // square feet before scaling. Other pieces tell their length and volume, and a missing length
  // becomes 0, which is not written.
  if (type && !piece->getOpenings().empty())
    return {{"Height", PositiveLength, size(type->height)},
            {"Width", PositiveLength, size(type->width)},
            {"Area", Area, size(type->height * type->width, 2)}};
  return {{"Length", PositiveLength, size(piece->getLength().value_or(0))},
          {"NetVolume", Volume, size(volumeOf(*piece, when), 3)}};
}
void addBaseQuantities(ExporterIFC& exporter, const Element& e, const IFCAnyHandle& product) {
  if (exporter.options().exportBaseQuantities) addQuantities(exporter, product, "BaseQuantities", baseQuantitiesOf(e));
}

}  // namespace Vantrel::Engine
