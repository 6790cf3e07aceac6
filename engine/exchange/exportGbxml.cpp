/*
 * Writes an energy model as one gbXML document. An empty model is refused; otherwise the code
 * walks through it: the place, the building with its storeys and spaces, the surfaces and shades
 * with their openings, and after the campus the constructions, the operation and the calculated
 * results. The parts refer to one another by id, so the id functions must give the same text where
 * a thing is written and where it is named. Surfaces and openings name spaces and constructions by
 * their positions in the model's vectors.
 */
#include "engine/exchange/exportGbxml.h"
#include <set>
#include "engine/datums/Level.h"
#include "engine/document/IApplication.h"
#include "engine/document/names.h"
#include "engine/energy/EnergyDataSettings.h"
#include "engine/energy/EnergyModel.h"
#include "engine/exchange/gbxmlSpaces.h"
#include "engine/exchange/gbxmlZones.h"
#include "engine/files/XmlWriter.h"
#include "engine/parameters/parameters.h"
#include "engine/project/ProjectInfo.h"
#include "engine/rooms/RoomElem.h"
#include "engine/site/GeoLocation.h"
#include "engine/units/values.h"

namespace Vantrel::Engine {

using geo::Vec;

namespace {

std::string idOf(const char* kind, ElementId id) { return kind + std::to_string(id.get_IntegerValue()); }

// fmod keeps the sign, so -90 stays -90 and then becomes 270, while 450 becomes 90. A negative
// rest within kNear of zero counts as rounding: it becomes 0 and not almost 360.
double degrees(double angle) {  // from 0 to 360
  const double all = std::fmod(angle * 180 / geo::kPi, 360);
  return all < -geo::kNear ? all + 360 : std::max(all, 0.0);
}

void writePoint(XmlWriter& to, Vec p) {
  to.element("CartesianPoint", {}, [&] {
    for (const double c : {p.x, p.y, p.z}) to.number("Coordinate", c);
  });
}
void writeLoop(XmlWriter& to, const Outline3& outline) {
  to.element("PolyLoop", {}, [&] {
    for (const Vec p : outline) writePoint(to, p);
  });
}

// As a rectangle, and as it is.
void writeGeometry(XmlWriter& to, const Outline3& outline) {
  const EnergyRectangle rectangle = EnergyRectangle::around(outline);
  to.element("RectangularGeometry", {}, [&] {
    to.number("Azimuth", rectangle.azimuth);
    writePoint(to, rectangle.corner);
    to.number("Tilt", rectangle.tilt);
    to.number("Height", rectangle.height);
    to.number("Width", rectangle.width);
  });
  to.element("PlanarGeometry", {}, [&] { writeLoop(to, outline); });
}

// Empty when there is no project information, when the parameter has no value or when its value is
// not text.
std::string factOf(const ADocument& document, BuiltInParameter id) {
  const ProjectInfo* info = document.only<ProjectInfo>();
  const ParameterValue value = info ? getParameterValue(*info, id) : ParameterValue();
  const auto* text = std::get_if<std::string>(&value);
  return text ? *text : "";
}

void writeLocation(XmlWriter& to, const ADocument& document) {
  const GeoLocation* location = GeoLocation::getActive(document);
  const GeoSite* site = location ? document.find<GeoSite>(location->typeId) : nullptr;
  to.element("Location", {}, [&] {
    to.text("ZipcodeOrPostalCode", factOf(document, BuiltInParameter::PROJECT_POSTAL_CODE));
    if (!site) return;
    // remainder gives -180 to 180, so a longitude kept as 190 degrees is written as -170.
    to.number("Longitude", std::remainder(site->longitude * 180 / geo::kPi, 360));  // west is below zero
    to.number("Latitude", site->latitude * 180 / geo::kPi);
    to.number("CADModelAzimuth", degrees(-location->angle));  // of the model's north, clockwise from true north
    to.text("Name", site->placeName);
  });
}

// Writes one figure in the first of its units, or nothing where the space has no value for it. A
// result becomes an element of its own that names its space by ObjectId, since it stands outside
// the Space element; other figures are written in place, with a heatGainType if they have a kind.
void writeFigure(XmlWriter& to, const RoomElem& space, const SpaceFigure& figure) {
  const std::optional<double> value = figure.get(space);
  if (!value) return;
  const auto& [unit, type] = figure.units[0];
  const double shown = toDisplay(type, *value);
  if (figure.isResult)
    to.element("Results", {{"id", idOf(figure.kind, space.id())}, {"resultsType", figure.kind}, {"unit", unit}}, [&] {
      to.text("ObjectId", gbxmlIdOf(space));
      to.number("Value", shown);
    });
  else if (figure.kind) to.number(figure.name, shown, {{"unit", unit}, {"heatGainType", figure.kind}});
  else to.number(figure.name, shown, {{"unit", unit}});
}
// What is said of a space of building services, or has been calculated for it.
void writeFigures(XmlWriter& to, const ADocument& document, const EnergySpace& space, bool results) {
  // An energy space may stand for an element that is no RoomKind::Space, such as a plain room;
  // then nothing is written.
  const auto* room = document.find<RoomElem>(space.elementId);
  if (!room || room->kind != RoomKind::Space) return;
  for (const SpaceFigure& f : SpaceFigure::all())
    if (f.isResult == results) writeFigure(to, *room, f);
}

std::string idOf(const ADocument& document, const EnergySpace& space) {
  return gbxmlIdOf(document.at<Element>(space.elementId));
}

// The ids named here must match those written elsewhere: writeBuilding makes the storey's id from
// the same prefix and level, and surfaces and results name the space by its own id. A condition or
// space type that is not set leaves its attribute out.
void writeSpace(XmlWriter& to, const ADocument& document, const EnergySpace& space) {
  XmlWriter::Attributes attributes{{"id", idOf(document, space)},
                                   {"buildingStoreyIdRef", idOf("storey-", space.levelId)},
                                   {"zoneIdRef", gbxmlZoneIdOf(document, space)},
                                   {"peopleScheduleIdRef", "schedule"}};
  if (space.conditionType != analysis::gbXMLConditionType::NoConditionType)
    attributes.emplace_back("conditionType", nameOf(space.conditionType));
  if (space.spaceType != analysis::gbXMLSpaceType::NoSpaceType)
    attributes.emplace_back("spaceType", nameOf(space.spaceType));
  to.element("Space", attributes, [&] {
    to.text("Name", space.fullName());
    writeFigures(to, document, space, false);
    to.number("Area", space.area);
    to.number("Volume", space.innerVolume);
    to.element("ShellGeometry", {{"id", idOf("shell-", space.elementId)}, {"unit", "Feet"}}, [&] {
      to.element("ClosedShell", {}, [&] {
        for (const Outline3& face : space.shell) writeLoop(to, face);
      });
    });
    to.text("CADObjectId", std::to_string(space.elementId.get_IntegerValue()));
  });
}

void writeBuilding(XmlWriter& to, const ADocument& document, const EnergyModel& model) {
  const analysis::gbXMLBuildingType type = EnergyDataSettings::in(document).buildingType;
  const bool isKnown = type != analysis::gbXMLBuildingType::NoBuildingType;
  to.element("Building", {{"id", "building"}, {"buildingType", isKnown ? nameOf(type) : "Unknown"}}, [&] {
    double area = 0;
    std::set<ElementId> levels;
    // The set gives one storey for each level in use, however many spaces share it. Three spaces
    // of 100, 150 and 50 on two levels give an area of 300 and two storeys.
    for (const EnergySpace& s : model.spaces) area += s.area, levels.insert(s.levelId);
    to.text("Name", factOf(document, BuiltInParameter::PROJECT_NAME));
    to.text("StreetAddress", factOf(document, BuiltInParameter::PROJECT_ADDRESS));
    to.number("Area", area);
    for (const ElementId id : levels) {
      // A level that is not found still gets its storey, with an empty name, because spaces name
      // its id.
      const auto* level = document.find<Level>(id);
      to.element("BuildingStorey", {{"id", idOf("storey-", id)}}, [&] {
        to.text("Name", level ? getElementName(*level) : "");
        to.number("Level", elevationOf(level));
      });
    }
    for (const EnergySpace& s : model.spaces) writeSpace(to, document, s);
  });
}

// Heat above zero marks a window. The prefix follows the same test as the element in
// writeConstruction and the attribute in addConstruction; if one changed alone, the kind of
// reference and the kind of element would no longer agree.
std::string idOf(const EnergyConstruction& construction) {
  return (construction.heat > 0 ? "window-" : "construction-") + construction.id;
}
void writeConstruction(XmlWriter& to, const EnergyConstruction& construction) {
  const bool isWindow = construction.heat > 0;
  to.element(isWindow ? "WindowType" : "Construction", {{"id", idOf(construction)}}, [&] {
    // Unlike the lengths and areas of the file this is metric, so it carries its own unit.
    to.number("U-value", construction.uValue, {{"unit", "WPerSquareMeterK"}});
    if (isWindow) {
      to.number("SolarHeatGainCoeff", construction.heat, {{"unit", "Fraction"}});
      to.number("Transmittance", construction.light, {{"unit", "Fraction"}, {"type", "Visible"}});
    }
    to.text("Name", construction.name);
  });
}
// Which construction something has, as an attribute.
void addConstruction(XmlWriter::Attributes& attributes, const EnergyModel& model, int number) {
  // A negative number means no construction and adds no attribute; 0 is the first one in the
  // model.
  if (number < 0) return;
  const EnergyConstruction& construction = model.constructions[std::size_t(number)];
  attributes.emplace_back(construction.heat > 0 ? "windowTypeIdRef" : "constructionIdRef", idOf(construction));
}

void writeSurface(XmlWriter& to, const ADocument& document, const EnergyModel& model, const EnergySurface& surface) {
  using enum analysis::gbXMLSurfaceType;
  // A type that is not named here is written as not exposed to the sun, so a new outer type has to
  // be added to this list.
  const bool isExposed = surface.type == ExteriorWall || surface.type == Roof || surface.type == RaisedFloor ||
                         surface.type == Shade;
  XmlWriter::Attributes attributes{{"id", surface.id},
                                   {"surfaceType", surface.type == SurfaceAir ? "Air" : nameOf(surface.type)},
                                   {"exposedToSun", isExposed ? "true" : "false"}};
  addConstruction(attributes, model, surface.construction);
  to.element("Surface", attributes, [&] {
    // These are positions in model.spaces, turned into the ids of the spaces: a wall between
    // spaces 0 and 2 gets two AdjacentSpaceId elements, and a surface without a space gets none.
    for (const int space : surface.spaces)
      to.empty("AdjacentSpaceId", {{"spaceIdRef", idOf(document, model.spaces[std::size_t(space)])}});
    writeGeometry(to, surface.outline);
    for (const EnergyOpening& o : surface.openings) {
      const bool isAir = o.type == analysis::gbXMLOpeningType::OpeningAir;
      XmlWriter::Attributes own{{"id", o.id}, {"openingType", isAir ? "Air" : nameOf(o.type)}};
      addConstruction(own, model, o.construction);
      to.element("Opening", own, [&] {
        writeGeometry(to, o.outline);
        to.text("CADObjectId", std::to_string(o.elementId.get_IntegerValue()));
        to.text("Name", o.name);
      });
    }
    to.text("Name", surface.name);
  });
}

}  // namespace

Err exportGbxml(const ADocument& document, const std::string& path) {
  return exportGbxml(document, EnergyModel::of(document, EnergyModelOptions::of(EnergyDataSettings::in(document))),
                     path);
}
Err exportGbxml(const ADocument& document, const EnergyModel& model, const std::string& path) {
  // This test comes before writeXml, so a file that is already at the path stays as it was.
  if (model.spaces.empty()) {
    document.application().writeJournal("There is no energy model: the building has no enclosed space or room.");
    return Err::Failed;
  }
  writeXml(path, [&](XmlWriter& to) {
    to.element("gbXML",
               {{"xmlns", "http://www.gbxml.org/schema"},
                {"version", "0.37"},
                {"temperatureUnit", "F"},
                {"lengthUnit", "Feet"},
                {"areaUnit", "SquareFeet"},
                {"volumeUnit", "CubicFeet"},
                {"useSIUnitsForResults", "false"}},
               [&] {
                 to.element("Campus", {{"id", "campus"}}, [&] {
                   writeLocation(to, document);
                   writeBuilding(to, document, model);
                   for (const EnergySurface& s : model.surfaces) writeSurface(to, document, model, s);
                   for (const EnergySurface& s : model.shades) writeSurface(to, document, model, s);
                 });
                 for (const EnergyConstruction& c : model.constructions) writeConstruction(to, c);
                 writeOperation(to, document, model);
                 for (const EnergySpace& s : model.spaces) writeFigures(to, document, s, true);
               });
  });
  return Err::None;
}

}  // namespace Vantrel::Engine
