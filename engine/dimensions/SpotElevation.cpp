/*
 * Pins a mark to a feature of another element by a reference and two parameters, u and v, from
 * which its point is worked out anew on each call. create and movePoint turn a point into these
 * parameters, and getMeasurePt turns them back. stayBeside keeps the mark in step with its host:
 * it settles a mirrored point, lets riseWithHost correct the height, then shifts the mark by the
 * way found for its leader's end, each step reading the u and v that the one before may have
 * written.
 */
#include "engine/dimensions/SpotElevation.h"
#include "engine/solids/extent.h"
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
  // A mark whose style is not found counts as a height. annotate chooses by this category, so such
  // a mark writes its z.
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

void SpotElevation::movePoint(const geo::Trf& by) {
  const geo::Feature there = getMeasured(reference);
  if (!there) return;
  const geo::Vec2 found = there.parametersOf(by.point(there.at({u, v})));
  u = found.u, v = found.v;
}
// Upright faces count heights from 0, wherever they stand.
void SpotElevation::riseWithHost(const geo::Feature& there) const {
  const geo::Vec point = there.at({u, v});
  // The new place is stored before the early returns, so the next call compares with this one even
  // if nothing is moved now.
  const std::optional<Stood> before = std::exchange(
      stood_, Stood{BesideNoted::placeOf(*document().find(reference.path[0])), point});
  if (!before || !(before->host.id == stood_->host.id) || !document().isModifiable()) return;
  const double rise = before->host.wayTo(stood_->host, before->point).z;
  // With a host raised by 3 and a point still at z 4, the parameters must be found anew for z 7. A
  // point that already reads 7 went up with its face and is left alone.
  if (std::abs(rise) <= geo::kEqual || std::abs(point.z - before->point.z) > geo::kEqual) return;
  stood_->point.z += rise;
  const geo::Vec2 found = there.parametersOf(stood_->point);
  const Edit<SpotElevation> own = document().edit(*this);
  own->u = found.u, own->v = found.v;
}
// In a mirror it keeps its point, and finds anew by what the face knows that.
void SpotElevation::stayBeside() const {
  const geo::Feature there = getMeasured(reference);
  if (!there) return;
  const bool isOpen = document().isModifiable();
  if (const std::optional<geo::Vec> point = isOpen ? besideOf(0).getMirrored() : std::nullopt) {
    const geo::Vec2 found = there.parametersOf(*point);
    // Where the feature cannot give the mirrored point back from the parameters found, u and v
    // stay as they were.
    if (near(there.at(found), *point, geo::kEqual)) {
      const Edit<SpotElevation> own = document().edit(*this);
      own->u = found.u, own->v = found.v;
    }
  }
  riseWithHost(there);
  const geo::Vec way = besideOf(0).wayOf(*this, end, {reference.path[0], {}, there.at({u, v})});
  if (!(way == geo::Vec())) document().edit(*this)->transform(geo::Trf::move(way));
}
FieldSet SpotElevation::getFollowing(FunctionRef<bool(ElementId)>) const {
  const ARuntimeClass& c = getRuntimeClass();
  return c.bitOf(&SpotElevation::u) | c.bitOf(&SpotElevation::v);
}

geo::Extent SpotElevation::getExtent() const {
  geo::Extent around;
  if (const auto point = getMeasurePt()) around.add(*point);
  // Without a measured point the leader is left out too, so a mark that lost its host has an empty
  // extent.
  if (hasLeader && !around.isEmpty()) around.add(geo::toVec(bend)), around.add(geo::toVec(end));
  return around;
}
std::optional<geo::Vec> SpotElevation::getMeasurePt() const {
  const geo::Feature feature = getMeasured(reference);
  return feature ? std::optional(feature.at({u, v})) : std::nullopt;
}

}  // namespace Vantrel::Engine
