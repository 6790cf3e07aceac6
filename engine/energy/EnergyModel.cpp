/*
 * Finishes an energy model whose spaces and surfaces are there already: rectangles, kinds,
 * construction numbers, names and shared axes. Ids are made of the ids of elements and a running
 * number where several share them. That number follows the place of the outlines, so nameAll()
 * before transform() and after it can number the same surfaces differently.
 */
#include "engine/energy/EnergyModel.h"
#include <map>
#include "engine/document/names.h"
#include "engine/energy/EnergyDataSettings.h"
#include "engine/site/GeoLocation.h"

namespace Vantrel::Engine {

using analysis::EnergyAnalysisSurfaceType, analysis::gbXMLSurfaceType;
using geo::Vec, geo::Vec2;

// The remainder keeps the sign of the angle, so -90 becomes 270. What rounding leaves just below 0
// becomes 0, not nearly 360.
static double degrees(double angle) {  // from 0 to 360
  const double all = std::fmod(angle * 180 / geo::kPi, 360);
  return all < -geo::kNear ? all + 360 : std::max(all, 0.0);
}
// The height comes from the area and not from the extent: a triangle 4 wide and 3 high has an area
// of 6 and gives 4 by 1.5. The outline needs some area and width to divide by.
EnergyRectangle EnergyRectangle::around(const Outline3& outline) {
  const Vec area = areaVector(outline), out = unit(area);
  const geo::Frame frame = geo::Frame::onNormal(outline[0], out);
  Vec2 low{INFINITY, INFINITY}, high{-INFINITY, -INFINITY};
  for (const Vec p : outline) {
    const Vec2 at = frame.in(p);
    low = {std::min(low.u, at.u), std::min(low.v, at.v)}, high = {std::max(high.u, at.u), std::max(high.v, at.v)};
  }
  // In plan, an upright normal has no direction but rounding noise, so such a surface gets azimuth
  // 0.
  const bool isLevel = std::hypot(out.x, out.y) < geo::kNear;
  const double width = high.u - low.u;
  // With x before y the angle runs clockwise from y: a normal along x gives 90, one against it -90
  // and so 270. The clamp keeps acos from NaN where rounding takes z just past 1.
  return {frame.at(low), width, length(area) / width, isLevel ? 0 : degrees(std::atan2(out.x, out.y)),
          degrees(std::acos(std::clamp(out.z, -1.0, 1.0)))};
}

// Both classifications of a surface, and what people call it.
struct SurfaceRow {
  EnergyAnalysisSurfaceType kind;
  const char* label;
};
// The type's value is the index, so the rows must keep the order of that enumeration, and a value
// past the last row must not get here.
static const SurfaceRow& rowOf(gbXMLSurfaceType type) {
  using enum EnergyAnalysisSurfaceType;
  static constexpr SurfaceRow rows[]{{InteriorWall, "Inner wall"},
                                     {ExteriorWall, "Outer wall"},
                                     {Roof, "Roof"},
                                     {InteriorFloor, "Floor"},
                                     {Shading, "Shade"},
                                     {Underground, "Wall below ground"},
                                     {Underground, "Slab below ground"},
                                     {Ceiling, "Ceiling"},
                                     {Air, "Opening"},
                                     {Underground, "Ceiling below ground"},
                                     {ExteriorFloor, "Floor over the open"},
                                     {Underground, "Slab on the ground"}};
  return rows[std::size_t(type)];
}
EnergyAnalysisSurfaceType EnergySurface::kind() const { return rowOf(type).kind; }

EnergyModelOptions EnergyModelOptions::of(const EnergyDataSettings& settings) {
  return {.includeShadingSurfaces = settings.exportsShades(),
          .simplifyCurtainSystems = settings.exportsSimpleCurtains(),
          .exportMullions = settings.exportsMullions()};
}

// A known id keeps its first entry, and the rest of the new one is dropped. New entries go to the
// end, so numbers given out before still hold.
int EnergyModel::numberOf(EnergyConstruction construction) {
  const auto known = std::ranges::find(constructions, construction.id, &EnergyConstruction::id);
  if (known != constructions.end()) return int(known - constructions.begin());
  constructions.push_back(std::move(construction));
  return int(constructions.size()) - 1;
}

// --- names

static std::string textOf(ElementId id) { return std::to_string(std::max(id.get_IntegerValue(), 0)); }
static std::string describe(const Element& e) { return getElementName(e) + " [" + textOf(e.id()) + "]"; }
void EnergySurface::nameAfter(const Element& e) { elementName = describe(e); }
void EnergyOpening::nameAfter(const Element& e) { name = getElementName(e), elementName = describe(e); }

static Vec middleOf(const Outline3& outline) {
  Vec sum;
  for (const Vec p : outline) sum += p;
  return sum / double(outline.size());
}
// So small steps that rounding changes no order, and neighbours differ.
static auto orderOf(const Outline3& outline) {
  const Vec middle = middleOf(outline);
  const auto round = [](double x) { return std::llround(x * 100); };
  return std::tuple(round(middle.x), round(middle.y), round(middle.z));
}

// The list holds pointers into surfaces and shades, so neither may grow or be sorted until the
// names are given.
void EnergyModel::nameAll(const ADocument& document) {
  using Entry = std::pair<decltype(orderOf({})), EnergySurface*>;
  std::vector<Entry> order;
  for (std::vector<EnergySurface>* all : {&surfaces, &shades})
    for (EnergySurface& s : *all) order.push_back({orderOf(s.outline), &s});
  // Stable, so those with the same rounded middle keep the order they had, surfaces before shades.
  std::ranges::stable_sort(order, {}, &Entry::first);
  std::map<std::string, int> used, counts;
  for (const auto& [place, s] : order) {
    std::vector<ElementId> ids;
    for (const int space : s->spaces) ids.push_back(spaces[std::size_t(space)].elementId);
    std::ranges::sort(ids);
    std::string where;
    for (const ElementId id : ids) where += textOf(id) + "-";
    where += textOf(s->elementId);
    // Spaces 20 and 10 with wall 300 between them give 10-20-300-1, the next such piece
    // 10-20-300-2. Without an element, 0 stands in its place.
    const std::string key = where + "-" + std::to_string(++used[where]);
    s->id = (s->spaces.empty() ? "shade-" : "surface-") + key;
    const std::string label = rowOf(s->type).label;
    const std::string of = s->spaces.empty() ? "" : " of " + spaces[std::size_t(s->spaces[0])].fullName();
    // Counted by label and first space, as in "Outer wall 2 of 101 Office".
    s->name = label + " " + std::to_string(++counts[label + of]) + of;
    if (const Element* e = document.find(s->elementId); e && s->elementName.empty()) s->nameAfter(*e);
    std::ranges::stable_sort(s->openings, {}, [](const EnergyOpening& o) { return orderOf(o.outline); });
    int number = 0;
    for (EnergyOpening& o : s->openings) {
      o.id = "opening-" + key + "-" + std::to_string(++number);
      if (const Element* e = document.find(o.elementId); e && o.elementName.empty()) o.nameAfter(*e);
    }
  }
}

// --- its axes

void EnergyModel::transform(const ADocument& document) {
  const GeoLocation* location = GeoLocation::getActive(document);
  // Without a location the flag stays false, so a later call can still move the model.
  if (isTransformed || !location) return;
  isTransformed = true;
  const geo::Trf there = location->fromInternalTrf();
  const auto move = [&](Outline3& outline) {
    for (Vec& p : outline) p = there.point(p);
  };
  for (EnergySpace& s : spaces) {
    std::ranges::for_each(s.shell, move);
    std::ranges::for_each(s.boundary, move);
  }
  for (std::vector<EnergySurface>* all : {&surfaces, &shades})
    for (EnergySurface& s : *all) {
      move(s.outline);
      for (EnergyOpening& o : s.openings) move(o.outline);
    }
}

}  // namespace Vantrel::Engine
