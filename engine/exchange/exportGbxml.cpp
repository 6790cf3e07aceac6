#include "engine/exchange/exportGbxml.h"
#include <set>
#include "engine/datums/Level.h"
#include "engine/document/IApplication.h"
#include "engine/document/names.h"
#include "engine/exchange/EnergyModel.h"
#include "engine/exchange/gbxmlSpaces.h"
#include "engine/families/operation.h"
#include "engine/files/XmlWriter.h"
#include "engine/hosts/Insert.h"
#include "engine/parameters/parameters.h"
#include "engine/project/ProjectInfo.h"
#include "engine/rooms/RoomElem.h"
#include "engine/site/GeoLocation.h"
#include "engine/types/ElementType.h"
#include "engine/units/values.h"

namespace Vantrel::Engine {

using geo::Vec;

namespace {

std::string idOf(const char* kind, ElementId id) { return kind + std::to_string(id.get_IntegerValue()); }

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

Vec spreadOf(const Outline3& outline) {  // twice its area long
  Vec sum;
  for (std::size_t i = 1; i + 1 < outline.size(); ++i)
    sum += cross(outline[i] - outline[0], outline[i + 1] - outline[0]);
  return sum;
}

// As a rectangle of the same area and width, and as it is.
void writeGeometry(XmlWriter& to, const Outline3& outline) {
  const Vec spread = spreadOf(outline), out = unit(spread);
  const geo::Frame frame = geo::Frame::onNormal(outline[0], out);
  geo::Vec2 low{INFINITY, INFINITY}, high{-INFINITY, -INFINITY};
  for (const Vec p : outline) {
    const geo::Vec2 at = frame.in(p);
    low = {std::min(low.u, at.u), std::min(low.v, at.v)}, high = {std::max(high.u, at.u), std::max(high.v, at.v)};
  }
  const bool isLevel = std::hypot(out.x, out.y) < geo::kNear;
  to.element("RectangularGeometry", {}, [&] {
    to.number("Azimuth", isLevel ? 0 : degrees(std::atan2(out.x, out.y)));  // clockwise from the north of the model
    writePoint(to, frame.at(low));
    to.number("Tilt", degrees(std::acos(std::clamp(out.z, -1.0, 1.0))));  // 0 looks up, 90 to the side
    to.number("Height", length(spread) / 2 / (high.u - low.u));
    to.number("Width", high.u - low.u);
  });
  to.element("PlanarGeometry", {}, [&] { writeLoop(to, outline); });
}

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
    to.number("Longitude", site->longitude * 180 / geo::kPi);
    to.number("Latitude", site->latitude * 180 / geo::kPi);
    to.number("CADModelAzimuth", degrees(-location->angle));  // of the model's north, clockwise from true north
    to.text("Name", site->placeName);
  });
}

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
void writeFigures(XmlWriter& to, const RoomElem& room, bool results) {
  if (room.kind != RoomKind::Space) return;  // nobody says such things of rooms
  for (const SpaceFigure& f : SpaceFigure::all())
    if (f.isResult == results) writeFigure(to, room, f);
}

void writeSpace(XmlWriter& to, const EnergySpace& space) {
  const RoomElem& room = *space.room;
  XmlWriter::Attributes attributes{{"id", gbxmlIdOf(room)}, {"buildingStoreyIdRef", idOf("storey-", room.levelId)}};
  if (room.kind == RoomKind::Space && room.conditionType != mep::ConditionType::NoOfConditionTypes)
    attributes.emplace_back("conditionType", gbxmlNameOf(room.conditionType));
  if (room.kind == RoomKind::Space && room.spaceType != mep::SpaceType::NoSpaceType)
    attributes.emplace_back("spaceType", gbxmlNameOf(room.spaceType));
  to.element("Space", attributes, [&] {
    to.text("Name", room.number.empty() ? room.name : room.number + " " + room.name);
    writeFigures(to, room, false);
    to.number("Area", room.getArea());
    to.number("Volume", space.volume);
    to.element("ShellGeometry", {{"id", idOf("shell-", room.id())}, {"unit", "Feet"}}, [&] {
      to.element("ClosedShell", {}, [&] {
        for (const Outline3& face : space.shell) writeLoop(to, face);
      });
    });
    to.text("CADObjectId", std::to_string(room.id().get_IntegerValue()));
  });
}

void writeBuilding(XmlWriter& to, const ADocument& document, const EnergyModel& model) {
  to.element("Building", {{"id", "building"}, {"buildingType", "Unknown"}}, [&] {
    double area = 0;
    std::set<ElementId> levels;
    for (const EnergySpace& s : model.spaces) area += s.room->getArea(), levels.insert(s.room->levelId);
    to.text("Name", factOf(document, BuiltInParameter::PROJECT_NAME));
    to.text("StreetAddress", factOf(document, BuiltInParameter::PROJECT_ADDRESS));
    to.number("Area", area);
    for (const ElementId id : levels) {
      const auto& level = document.at<Level>(id);
      to.element("BuildingStorey", {{"id", idOf("storey-", id)}}, [&] {
        to.text("Name", getElementName(level));
        to.number("Level", level.elevation);
      });
    }
    for (const EnergySpace& s : model.spaces) writeSpace(to, s);
  });
}

// Windows that do not say how they open stay shut.
const char* typeOf(const EnergyOpening& opening, EnergySurfaceType surface) {
  if (const auto* insert = cast<Insert>(opening.element); insert && insert->isOpening()) return "Air";
  const auto* type = opening.element->document().find<ElementType>(opening.element->typeId);
  const std::string way = type ? getOperation(*type) : "";
  const auto says = [&](auto... word) { return ((way.find(word) != std::string::npos) || ...); };
  if (opening.element->getCategoryId() == ElementId(BuiltInCategory::OST_Doors))
    return says("slid") ? "SlidingDoor" : "NonSlidingDoor";
  const bool opens = !says("fix", "inoperable", "notoperable", "nonoperable") &&
                     says("casement", "hung", "tilt", "turn", "awning", "hopper", "pivot", "slid", "louv", "jalousie",
                          "swing", "fold", "open", "opera", "vent");
  if (surface == EnergySurfaceType::Roof) return opens ? "OperableSkylight" : "FixedSkylight";
  return opens ? "OperableWindow" : "FixedWindow";
}

void writeSurface(XmlWriter& to, const EnergySurface& surface, int number, int& openings) {
  using enum EnergySurfaceType;
  const bool isExposed = surface.type == ExteriorWall || surface.type == Roof || surface.type == RaisedFloor;
  to.element("Surface",
             {{"id", "surface-" + std::to_string(number)},
              {"surfaceType", nameOf(surface.type)},
              {"exposedToSun", isExposed ? "true" : "false"}},
             [&] {
               for (const RoomElem* space : surface.spaces)
                 to.empty("AdjacentSpaceId", {{"spaceIdRef", gbxmlIdOf(*space)}});
               writeGeometry(to, surface.outline);
               for (const EnergyOpening& o : surface.openings)
                 to.element("Opening",
                            {{"id", "opening-" + std::to_string(++openings)}, {"openingType", typeOf(o, surface.type)}},
                            [&] {
                              writeGeometry(to, o.outline);
                              to.text("CADObjectId", std::to_string(o.element->id().get_IntegerValue()));
                              to.text("Name", getElementName(*o.element));
                            });
             });
}

}  // namespace

Err exportGbxml(const ADocument& document, const std::string& path) {
  const EnergyModel model = EnergyModel::of(document);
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
                   int number = 0, openings = 0;
                   for (const EnergySurface& s : model.surfaces) writeSurface(to, s, ++number, openings);
                 });
                 for (const EnergySpace& s : model.spaces) writeFigures(to, *s.room, true);
               });
  });
  return Err::None;
}

}  // namespace Vantrel::Engine
