/*
 * Stores the outline of a piece of land side by side and derives its area and its drawing from
 * that. create copies the loop's curves in their order, and getLine puts them together again for
 * getArea.
 */
#include "engine/site/PropertyLine.h"
#include "engine/document/ADocument.h"
#include "engine/elements/Properties.h"
#include "engine/solids/graphics.h"

namespace Vantrel::Engine {

ElementId PropertyLine::create(ADocument& document, const geo::CurveLoop& line) {
  if (line.curves.empty()) throw ArgumentException("A property line has one side at least.", "line");
  const auto made = document.add<PropertyLine>();
  for (const geo::Curve& side : line.curves) made->sides.appendOne(side);
  return made->id();
}

geo::CurveLoop PropertyLine::getLine() const {
  geo::CurveLoop line;
  // Empty entries are passed over, so the loop can have fewer curves than there are sides.
  for (const CurvePtr& side : sides)
    if (side) line.curves.push_back(*side);
  return line;
}

std::optional<double> PropertyLine::getArea() const {
  const geo::CurveLoop line = getLine();
  if (line.isOpen()) return {};
  // The length of the vector does not depend on which way round the line runs.
  return length(areaVector(line));
}

geo::RepPtr PropertyLine::getGeometry() const {
  auto rep = std::make_shared<geo::Rep>();
  // Each node carries the index within sides, which does not shift when an empty entry is skipped.
  for (int i = 0; i < sides.size(); ++i)
    if (sides[i]) rep->nodes.push_back({.shape = *sides[i], .origin = {{}, 0, i, geo::Role::curve, -1}});
  return rep;
}

void PropertyLine::properties(Properties<PropertyLine>& p) {
  p.add<&PropertyLine::getArea>(BuiltInParameter::PROPERTY_AREA, &PropertyLine::sides);
}

}  // namespace Vantrel::Engine
