/*
 * Holds the geometry of a rebar set apart from the element, so that it can be changed and tried
 * out. The constructor reads the set, bend makes a bar in the shape's own axes from the values,
 * and getTrf places it in the model. stretch and fill alter the measures, bend again and move the
 * plane; the element changes only with writeTo. Without a shape that can be bent, bar stays empty;
 * getReach, getMiddle and stretch need one.
 */
#include "engine/reinforcement/BarSet.h"

namespace Vantrel::Engine {

using geo::Vec;

static ShapeValues valuesOf(const Rebar& set, const ShapeDefinition& shape) {
  ShapeValues values;
  for (const ShapeParameter& p : shape.parameters) {
    const auto own = set.boundParameters->find(p.id);
    // A number bound to the set goes before the shape's own value, which serves where nothing is
    // bound or what is bound is no number.
    const double* value = own == set.boundParameters->end() ? nullptr : std::get_if<double>(&own->second);
    values.appendOne({p.id, value ? *value : p.value});
  }
  return values;
}

BarSet::BarSet(const Rebar& set)
    : shape(set.getShape()),
      spiral(set.spiral),
      layout(set.layout),
      plane{geo::toVec(set.origin), geo::toVec(set.xVec), geo::toVec(set.yVec)},
      isTurnedOver(set.isTurnedOver) {
  const Rebar::Hooks hooks = set.getHooks();
  size = sizeOf(set.getBendData(), hooks.types, hooks.sides);
  // getTrf turns y around for such a set and would swap the hooks' sides with it; turning them
  // against that first keeps them where they were asked for.
  if (isTurnedOver)
    for (BarHook& h : size.hooks) h.turn = -h.turn;
  if (!shape) return;
  values = valuesOf(set, *shape->definition);
  bend();
}

bool BarSet::bend() {
  if (!shape) return false;
  try {
    shape->definition->complete(values);
    std::optional<BentBar> made = shape->definition->bend(values, size, spiral,
                                                          shape->planes ? &*shape->planes : nullptr);
    if (!made) return false;
    // Replaced only when there is a new one. After a failure the last bar remains beside values
    // that do not belong to it, so stretch puts its old values back.
    bar = std::move(made);
  } catch (const InvalidOperationException&) { return false; }  // a formula gives no number
  shape->definition->listen(values, *bar, size);
  return true;
}

void BarSet::writeTo(Rebar& set) const {
  set.origin = geo::toXYZ(plane.origin);
  set.layout = layout;
  set.spiral = spiral;
  bool differs = false;
  for (const ShapeValue& v : values) {
    const auto own = set.boundParameters->find(v.parameter);
    differs |= own == set.boundParameters->end() || !(own->second == ParameterValue(v.value));
  }
  // The bound parameters are opened for change only if a value is missing there or differs.
  if (!differs) return;
  set.boundParameters.change([&](auto& all) {
    for (const ShapeValue& v : values) all[v.parameter] = v.value;
  });
}

geo::Trf BarSet::getTrf() const { return {plane.x, isTurnedOver ? -plane.y : plane.y, getAxis(), plane.origin}; }
Vec BarSet::getAxis() const { return plane.z() * (layout.onNormalSide ? 1 : -1); }

static BarPieces placed(const BarPieces& pieces, const geo::Trf& by) {
  BarPieces all;
  // Rise counts along x × y, and a mirror reverses that product against the mirrored axis.
  const double side = by.mirrors() ? -1 : 1;  // a spiral rises against its turn there
  for (const BarPiece& p : pieces)
    all.push_back({by.point(p.at), by.vector(p.x), by.vector(p.y), p.radius, p.size, p.rise * side});
  return all;
}
BarPieces BarSet::getPieces() const { return bar ? placed(bar->pieces, getTrf()) : BarPieces(); }

// Sides go in pairs by axis, the lower one first: 0 is against x, 1 along x, 5 along the set.
Vec BarSet::getAway(int side) const {
  const geo::Trf t = getTrf();
  const Vec axes[]{t.x, t.y, t.z};
  return axes[side / 2] * (side % 2 ? 1 : -1);
}

double BarSet::getReach(Vec direction) const {
  const geo::Trf t = getTrf();
  // The direction in the bar's own axes. The length of the set counts only when looking the way it
  // runs: 8 long, it adds 8 along z and nothing against it.
  const Vec own{dot(direction, t.x), dot(direction, t.y), dot(direction, t.z)};
  return reachOf(bar->pieces, size.diameter, own) + dot(direction, t.origin) +
         std::max(0.0, own.z * layout.getLength());
}

Vec BarSet::getMiddle() const {
  Vec middle;
  for (int axis = 0; axis < 3; ++axis) {
    const Vec away = getAway(2 * axis + 1);
    // The lower end lies at minus the reach the other way: reaches of 10 and -4 mean from 4 to 10,
    // with the middle at 7.
    middle += away * ((getReach(away) - getReach(-away)) / 2);
  }
  return middle;
}

// The lower end of each axis stands where it shall; so the plane's origin follows.
bool BarSet::stretch(int axis, double low, double high) {
  const Vec away = getAway(2 * axis + 1);
  const double has = getReach(away) + getReach(-away), wanted = high - low;
  // Measures again when called, as bending may have shifted the lower end: standing at 2 and
  // wanted at 5, the set moves by 3.
  const auto settle = [&] {
    move(away * (low + getReach(-away)));
    return true;
  };
  if (std::abs(wanted - has) < 1e-9) return settle();
  if (axis == 2) {
    const bool isSpiral = bar->arc && shape->definition->byArc.type == RebarShapeDefinitionByArcType::Spiral;
    // Along its axis a spiral grows in height and other sets in layout length. Rules that have no
    // length of their own refuse.
    double& grows = isSpiral ? spiral.height : layout.length;
    const bool hasLength = isSpiral || (layout.rule != RebarLayoutRule::Single &&
                                        layout.rule != RebarLayoutRule::NumberWithSpacing);
    if (!hasLength || grows + wanted - has < 0) return false;
    grows += wanted - has;
    return bend() && settle();
  }
  const geo::Vec2 flat = sizeOf(*bar, size.diameter);
  const std::optional<ShapeValues> stretched = shape->definition->stretch(
      values, size, axis == 0 ? geo::Vec2{wanted, flat.v} : geo::Vec2{flat.u, wanted});
  if (!stretched) return false;
  const ShapeValues before = std::exchange(values, *stretched);
  if (bend()) return settle();
  values = before;
  return false;
}

bool BarSet::fill(Vec corner, double width, double height) {
  if (!bar) return false;
  const geo::Vec2 flat = sizeOf(*bar, size.diameter);
  const ShapeValues before = values;
  bool fits = false;
  // A straight bar has no height of its own, and formulas may tie one to the other.
  for (const geo::Vec2 wanted : {geo::Vec2{width, height}, {width, flat.v}, {flat.u, height}}) {
    // Each try starts from the values before, so nothing of a failed one remains: both measures
    // first, then the width alone, then the height alone.
    const std::optional<ShapeValues> found = shape->definition->stretch(before, size, wanted);
    if (!found) continue;
    values = *found;
    fits = bend();
    if (fits) break;
  }
  if (!fits) {
    values = before;
    bend();
  }
  const geo::Trf t = getTrf();
  const Vec y = plane.y;
  // The plane's y, not the one turned over, so that the corner is the lower one in the plane in
  // both cases. The bar is moved there even if it does not fit.
  move(t.x * (dot(corner, t.x) + getReach(-t.x)) + y * (dot(corner, y) + getReach(-y)));
  return fits;
}

}  // namespace Vantrel::Engine
