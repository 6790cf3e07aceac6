#include "engine/dimensions/SpotElevation.h"
#include "engine/drawing/Notes.h"
#include "engine/solids/feature.h"
#include "engine/units/values.h"

namespace Vantrel::Engine {

ElementId SpotElevationStyle::getOrCreateDefault(ADocument& document, DimensionStyleType styleType) {
  return defaultOf<SpotElevationStyle>(document, styleType);
}
ElementId SpotElevationStyle::getCategoryId() const {
  const bool isHeight = styleType == DimensionStyleType::SpotElevation;
  return isHeight ? BuiltInCategory::OST_SpotElevations : BuiltInCategory::OST_SpotCoordinates;
}
ElementId SpotElevation::getCategoryId() const {
  const auto* style = document().find<SpotElevationStyle>(typeId);
  return style ? style->getCategoryId() : BuiltInCategory::OST_SpotElevations;
}

ElementId SpotElevation::create(ADocument& document, DimensionStyleType kind, const geo::Reference& reference,
                                const XYZ& origin, const Leader& leader, ElementId viewId) {
  const Element* e = reference.path.empty() ? nullptr : document.find(reference.path[0]);
  const geo::Feature feature = e ? e->getFeature(reference) : geo::Feature();
  if (!feature) return {};
  const auto [u, v] = feature.parametersOf(geo::toVec(origin));
  const ElementId style = SpotElevationStyle::getOrCreateDefault(document, kind);
  const auto made = document.add<SpotElevation>();
  made->typeId = style;
  made->ownerViewId = viewId;
  made->reference = reference;
  made->u = u;
  made->v = v;
  made->bend = leader.bend;
  made->end = leader.end;
  made->hasLeader = leader.isShown;
  return made->id();
}

std::optional<geo::Vec> SpotElevation::getMeasurePt() const {
  const geo::Feature feature = getMeasured(reference);
  return feature ? std::optional(feature.at({u, v})) : std::nullopt;
}

// A cross on the point, a leader where there is one, and what it tells at its end.
void SpotElevation::annotate(Notes& notes) const {
  const std::optional<geo::Vec> point = getMeasurePt();
  if (!point) return;
  constexpr double arm = 1 * kMillimetre;
  const Pen pen = notes.penOf(getCategoryId());
  const geo::Vec2 at = notes.at(*point);
  for (const geo::Vec2 way : {geo::Vec2{arm, arm}, geo::Vec2{arm, -arm}}) notes.paper.line(pen, {at - way, at + way});
  geo::Vec2 last = at + geo::Vec2{2 * arm, arm};
  if (hasLeader) {
    last = notes.at(geo::toVec(end));
    notes.paper.line(pen, {at, notes.at(geo::toVec(bend)), last});
  }
  const auto shown = [&](double value) { return formatValue(UnitType::UT_Length, getAUnits(document()), value); };
  const bool isPlace = getCategoryId() == ElementId(BuiltInCategory::OST_SpotCoordinates);
  const std::string text = isPlace ? shown(point->x) + ", " + shown(point->y) : shown(point->z);
  notes.paper.write({last + geo::Vec2{arm, 0}, text, kTextHeight, 0, 0, pen.color, pen.category});
}

}  // namespace Vantrel::Engine
