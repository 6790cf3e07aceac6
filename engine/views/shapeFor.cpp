/*
 * Chooses between an element's own shape and the one a view gives it, and tells which it was. A
 * shape made for the view but built of the same parts counts as the element's own.
 */
#include "engine/views/shapeFor.h"
#include <algorithm>
#include "engine/views/DBView.h"

namespace Vantrel::Engine {

// Shapes are made anew for each who asks, of the same solids.
static bool isSame(const geo::Node& a, const geo::Node& b) {
  // Solids and placed shapes are compared by pointer, other kinds by kind alone.
  if (a.shape.index() != b.shape.index()) return false;
  if (const auto* solid = std::get_if<geo::SolidPtr>(&a.shape)) return *solid == std::get<geo::SolidPtr>(b.shape);
  const auto* placed = std::get_if<geo::Instance>(&a.shape);
  return !placed || placed->rep == std::get<geo::Instance>(b.shape).rep;
}

ShapeFor shapeFor(const Element& e, const DBView* view) {
  const geo::RepPtr own = e.getGeometry(), seen = view ? e.getShapeIn(*view) : nullptr;
  if (!seen || seen == own) return {own};
  if (own && std::ranges::equal(seen->nodes, own->nodes, isSame)) return {own};
  return {seen, false};
}

}  // namespace Vantrel::Engine
