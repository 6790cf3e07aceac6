/*
 * Makes levels, draws each one's line and head in upright views, and finds levels by height. The
 * searches all go through one scan of the document's levels, and differ in which levels they let
 * in and which of two they prefer; they return null if none fits. For drawing, each level works
 * out the places of all heads anew and takes its own from them, so that neighbours make room for
 * each other without sharing any state.
 */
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
  // Needs the name set above, which is only a first proposal.
  makeNameUnique(*level);
  level->elevation = elevation;
  return level->id();
}

std::optional<geo::Frame> Level::getPlane() const { return geo::Frame{{0, 0, elevation}}; }

// Where heads stand that need so much room each, as near to their lines as they can: by ascending heights.
static std::vector<double> spread(const std::vector<double>& lines, double room) {
  struct Row {       // of heads that stand close together
    double sum = 0;  // of the places at which each of them would like the first one
    int count = 0;
    double first() const { return sum / count; }
  };
  // The lines must ascend. Each row lies where its heads are on average nearest to their lines.
  // With room 4, lines at 0 and 1 give one row that begins at (0 + 1 - 4) / 2 = -1.5, so its heads
  // stand at -1.5 and 2.5.
  std::vector<Row> rows;
  for (const double at : lines) {
    rows.push_back({at, 1});
    // A joined row may begin lower than before and so run into the one before it: hence a loop.
    while (rows.size() > 1 && rows.end()[-2].first() + rows.end()[-2].count * room > rows.back().first()) {
      const Row next = rows.back();
      rows.pop_back();
      // The heads of the later row now come after those of the earlier one, so they would like the
      // first place lower by that many rooms. This needs the earlier row's old count, so the sum
      // goes first.
      rows.back().sum += next.sum - next.count * rows.back().count * room;
      rows.back().count += next.count;
    }
  }
  std::vector<double> heads;
  for (const Row& row : rows)
    for (int n = 0; n < row.count; ++n) heads.push_back(row.first() + n * room);
  return heads;
}

// Across sections and elevations, with its height above the origin. The heads of all levels stand above each other, and
// leave room for the longest name. Where lines lie close together, they bend to their heads.
void Level::annotate(Notes& notes) const {
  if (!notes.isUpright()) return;
  constexpr double head = 3 * kMillimetre, gap = kMillimetre;
  const Script script = notes.scriptOf(getCategoryId(), document().find<LevelAttributes>(typeId));
  const auto heightOf = [&](double feet) { return formatValue(UnitType::UT_Length, getAUnits(document()), feet); };
  const auto lineOf = [&](const Level& level) { return notes.at({0, 0, level.elevation}).v; };
  const auto isOnPaper = [&](double at) { return at >= -geo::kNear && at <= notes.paper.height + geo::kNear; };
  const double line = lineOf(*this);
  if (!isOnPaper(line)) return;  // a detail of another storey
  double widest = 0;
  std::vector<double> lines;
  std::size_t below = 0;  // others, or at the same height
  document().each<Level>([&](const Level& level) {
    // Levels off the paper count here too, but get no head below.
    widest = std::max({widest, script.widthOf(level.name), script.widthOf(heightOf(level.elevation))});
    const double at = lineOf(level);
    if (!isOnPaper(at)) return;
    lines.push_back(at);
    // Levels at the same height are ranked by id, so that no two take the same head.
    below += at < line || (at == line && level.id() < id());
  });
  std::ranges::sort(lines);
  const std::vector<double> heads = spread(lines, 2 * script.letters.height + 4 * gap);
  const geo::Vec2 end{notes.paper.width - head - 2 * gap - widest, below < heads.size() ? heads[below] : line};
  std::vector<geo::Vec2> way{{5 * kMillimetre, line}, end};
  if (std::abs(end.v - line) > geo::kNear) {
    // The slope runs as far across as it rises or falls, at 45 degrees, and leaves a level piece
    // of two heads before the end.
    const double bend = end.u - 2 * head;
    way = {way[0], {bend - std::abs(end.v - line), line}, {bend, end.v}, end};
  }
  notes.paper.line(script.pen, way);
  const geo::Vec2 left = end + geo::Vec2{-head, head}, right = end + geo::Vec2{head, head};
  const geo::Region triangle{{{end}, {right}, {left}}, {}};
  notes.paper.area({.color = script.pen.color, .category = script.pen.category}, {&triangle, 1});
  notes.write(script, right + geo::Vec2{gap, 0.3 * gap}, name, 0);
  notes.write(script, right + geo::Vec2{gap, -1.5 * gap - script.letters.height}, heightOf(elevation), 0);
}

template<class Better>
static const Level* findFirstLevel(const ADocument& document, AmongLevels among, Better isBetter) {
  // On a tie the one met first stays, provided that isBetter is strict.
  const Level* first = nullptr;
  document.each<Level>([&](const Level& level) {
    if ((!first || isBetter(level, *first)) && among(level)) first = &level;
  });
  return first;
}

const Level* findNearestLevel(const ADocument& document, double height, double* offset) {
  // Of two equally near levels the lower one wins: for height 5 between levels at 0 and 10, the
  // one at 0.
  const auto order = [&](const Level& l) { return std::pair(std::abs(height - l.elevation), l.elevation); };
  const Level* nearest = findFirstLevel(document, anyLevel,
                                        [&](const Level& a, const Level& b) { return order(a) < order(b); });
  if (offset && nearest) {
    *offset = height - nearest->elevation;
    // Rounding leftovers become an exact zero. Without any level, offset stays untouched.
    if (std::abs(*offset) <= 1e-9) *offset = 0;
  }
  return nearest;
}

const Level* findLevelAt(const ADocument& document, double height) {
  double off = 0;
  const Level* level = findNearestLevel(document, height, &off);
  // If the nearest is too far off, so are all others.
  return level && std::abs(off) <= geo::kShortCurve ? level : nullptr;
}

const Storey* Level::findHigher(double rise) const { return findLevelAt(document(), elevation + rise); }

const Level* findLowestLevel(const ADocument& document, AmongLevels among) {
  return findFirstLevel(document, among, [](const Level& a, const Level& b) { return a.elevation < b.elevation; });
}

const Level* findNextLevel(const ADocument& document, double above, AmongLevels among) {
  // The margin keeps a level at the given height itself from being found as the next one.
  return findLowestLevel(document, [&](const Level& l) { return l.elevation > above + geo::kNear && among(l); });
}

// What is laid on a level may reach a little below it.
const Level* findLevelBelow(const ADocument& document, double foot, AmongLevels among) {
  const Level* below = findFirstLevel(
      document, [&](const Level& l) { return l.elevation <= foot + geo::kShortCurve && among(l); },
      [](const Level& a, const Level& b) { return a.elevation > b.elevation; });
  // Below all levels the lowest one serves: with levels at 0 and 10, a foot at 7 gives 0, and so
  // does one at -3.
  return below ? below : findLowestLevel(document, among);
}

}  // namespace Vantrel::Engine
