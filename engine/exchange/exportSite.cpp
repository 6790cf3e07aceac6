/*
 * Writes one XML document about a site: the terrain that the view shows, the areas on the plan's
 * level and, where given, the figures of the site. Each part goes straight from the elements to
 * the writer, and outlines of areas and property lines pass through writeCurves, which turns
 * curves into points. Ids are the numbers of the elements.
 */
#include "engine/exchange/exportSite.h"
#include "engine/document/names.h"
#include "engine/files/XmlWriter.h"
#include "engine/rooms/RoomElem.h"
#include "engine/site/PropertyLine.h"
#include "engine/terrain/SiteSurface.h"

namespace Vantrel::Engine {

using geo::Vec;

static std::string idOf(const Element& e) { return std::to_string(e.id().get_IntegerValue()); }

static void writeSitePoint(XmlWriter& to, Vec p) {
  to.empty("Point", {{"x", toDecimal(p.x)}, {"y", toDecimal(p.y)}, {"z", toDecimal(p.z)}});
}
// Where two curves meet, the shared point is written once. Only neighbours are compared, so a
// closed loop ends with its first point again: four straight sides of two points each give five
// points.
static void writeCurves(XmlWriter& to, const std::vector<geo::Curve>& curves) {  // one begins where another ends
  std::vector<Vec> points;
  for (const geo::Curve& curve : curves)
    for (const Vec p : curve.tessellate())
      if (points.empty() || !near(points.back(), p)) points.push_back(p);
  for (const Vec p : points) writeSitePoint(to, p);
}

static void writeTerrain(XmlWriter& to, const SiteSurface& surface) {
  const geo::RepPtr shape = surface.getGeometry();
  to.element("Terrain", {{"id", idOf(surface)}}, [&] {
    // Without geometry the element has its id and nothing in it.
    if (!shape) return;
    const geo::Mesh& mesh = *std::get<std::shared_ptr<const geo::Mesh>>(shape->nodes[0].shape);
    // Triangles name points by position, so all points are written, in the order of the mesh;
    // leaving out doubles here would shift the numbers.
    for (const Vec p : mesh.points) writeSitePoint(to, p);
    for (const auto& [a, b, c] : mesh.triangles) {  // the first point is number 0
      to.empty("Triangle", {{"a", std::to_string(a)}, {"b", std::to_string(b)}, {"c", std::to_string(c)}});
    }
  });
}

static void writeArea(XmlWriter& to, const RoomElem& area) {
  to.element("Area", {{"id", idOf(area)}, {"name", area.name}, {"size", toDecimal(area.getArea())}}, [&] {
    for (const geo::CurveLoop& loop : area.getBoundary())  // the outer one comes first
      to.element("Outline", {}, [&] { writeCurves(to, loop.curves); });
  });
}

static void writeFigures(XmlWriter& to, const BuildingSite& site) {
  if (const PropertyLine* line = site.propertyLine)
    to.element("PropertyLine", {{"id", idOf(*line)}, {"offset", toDecimal(site.propertyLineOffset)}}, [&] {
      std::vector<geo::Curve> sides;
      // Sides may be null and are passed over; the points before and after the gap then follow
      // each other.
      for (const CurvePtr& side : line->sides)
        if (side) sides.push_back(*side);
      writeCurves(to, sides);
    });
  to.number("AreaPerPerson", site.areaPerPerson);
  to.number("TotalGrossArea", site.totalGrossArea);
  to.number("TotalOccupancy", site.totalOccupancy);
}

void exportSite(const DBView3d& view, const DBViewPlan& grossAreaPlan, const std::optional<BuildingSite>& site,
                const std::string& path) {
  const ADocument& document = view.document();
  writeXml(path, [&](XmlWriter& to) {
    to.element("BuildingSite", {{"lengthUnit", "Feet"}, {"areaUnit", "SquareFeet"}}, [&] {
      document.elements().each(classOf<SiteSurface>(), [&](const Element& e) {
        if (view.shows(e)) writeTerrain(to, static_cast<const SiteSurface&>(e));
      });
      to.element("Building", {{"level", idOf(document.at<Element>(grossAreaPlan.genLevelId))}}, [&] {
        document.elements().each(classOf<RoomElem>(), [&](const Element& e) {
          const auto& area = static_cast<const RoomElem&>(e);
          // The scheme is compared as well as the level, so that areas of another scheme on the
          // same level stay out; so do those without a circuit.
          if (area.areaSchemeId == grossAreaPlan.areaSchemeId && area.levelId == grossAreaPlan.genLevelId &&
              area.getCircuit())
            writeArea(to, area);
        });
      });
      if (site) writeFigures(to, *site);
    });
  });
}

}  // namespace Vantrel::Engine
