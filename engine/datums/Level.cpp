#include "engine/datums/Level.h"
#include "engine/datums/LineAndTextAttrSymbol.h"
#include "engine/document/ADocument.h"
#include "engine/document/names.h"
#include "engine/drawing/Notes.h"
#include "engine/geometry/vec.h"
#include "engine/units/values.h"

namespace Vantrel::Engine {

ElementId Level::create(ADocument& document, double elevation) {
  const ElementId type = LevelAttributes::getOrCreateDefault(document);
  const Edit<Level> level = document.add<Level>();
  level->typeId = type;
  level->name = "Level 1";
  makeNameUnique(*level);
  level->elevation = elevation;
  return level->id();
}

std::optional<geo::Frame> Level::getPlane() const { return geo::Frame{{0, 0, elevation}}; }

// Across sections and elevations, with its height above the origin. The heads of all levels stand above each other, and
// leave room for the longest name.
void Level::annotate(Notes& notes) const {
  if (!notes.isUpright()) return;
  constexpr double head = 3 * kMillimetre, gap = kMillimetre;
  const Script script = notes.scriptOf(getCategoryId(), document().find<LevelAttributes>(typeId));
  const auto heightOf = [&](double feet) { return formatValue(UnitType::UT_Length, getAUnits(document()), feet); };
  double widest = 0;
  document().elements().each(classOf<Level>(), [&](const Element& e) {
    const auto& level = static_cast<const Level&>(e);
    widest = std::max({widest, script.widthOf(level.name), script.widthOf(heightOf(level.elevation))});
  });
  const geo::Vec2 end{notes.paper.width - head - 2 * gap - widest, notes.at({0, 0, elevation}).v};
  notes.paper.line(script.pen, {{5 * kMillimetre, end.v}, end});
  const geo::Vec2 left = end + geo::Vec2{-head, head}, right = end + geo::Vec2{head, head};
  const geo::Region triangle{{{end}, {right}, {left}}, {}};
  notes.paper.area({.color = script.pen.color, .category = script.pen.category}, {&triangle, 1});
  notes.write(script, right + geo::Vec2{gap, 0.3 * gap}, name, 0);
  notes.write(script, right + geo::Vec2{gap, -1.5 * gap - script.letters.height}, heightOf(elevation), 0);
}

const Level* findNearestLevel(const ADocument& document, double height, double* offset) {
  const Level* nearest = nullptr;
  const auto order = [&](const Level& l) { return std::pair(std::abs(height - l.elevation), l.elevation); };
  document.elements().each(classOf<Level>(), [&](const Element& e) {
    const Level& level = static_cast<const Level&>(e);
    if (!nearest || order(level) < order(*nearest)) nearest = &level;
  });
  if (offset && nearest) {
    *offset = height - nearest->elevation;
    if (std::abs(*offset) <= 1e-9) *offset = 0;
  }
  return nearest;
}

}  // namespace Vantrel::Engine
