#include "engine/sketches/turnedOutlines.h"
#include <cmath>
#include <map>
#include "engine/sketches/Sketch.h"

namespace Vantrel::Engine {

using geo::Vec;

static Vec wayOf(const geo::Curve& c) { return c.to() - c.from(); }

struct Ways {  // of a curve, before it was moved and now
  Vec before, now;
};

// By how much a closed row turns about an axis on its way round.
static double turnOf(const std::vector<Vec>& ways, const Vec& axis) {
  double turn = 0;
  for (const auto& [a, b] : sidesOf(ways)) turn += std::atan2(dot(cross(a, b), axis), dot(a, b));
  return turn;
}

// Then the row runs the other way round, or each of its curves does.
static bool isTurned(const geo::CurveLoop& row, const std::map<int, Ways>& ways) {
  if (row.isOpen() || row.curves.size() < 3) return false;
  std::vector<Vec> before;
  bool isReversed = true;
  for (std::size_t i = 0; i < row.curves.size(); ++i) {
    const Ways& own = ways.at(row.origins[i].curve);
    const Vec walked = wayOf(row.curves[i]);
    before.push_back(dot(walked, own.now) < 0 ? -own.before : own.before);
    isReversed = isReversed && dot(walked, before.back()) < 0;
  }
  return isReversed || turnOf(before, areaVector(row)) < 0;
}

void noteTurnedOutlines(ADocument& document, std::size_t since) {
  std::map<ElementId, std::map<int, Vec>> moved;  // the lines of each sketch, by their tags, as they ran
  for (const Changed& c : document.changedSince(since))
    if (const auto* line = cast<CurveElem>(c.before); line && c.now && line->curve)
      if (document.find<SketchBase>(line->sketchId)) moved[line->sketchId][line->tag] = wayOf(*line->curve);
  for (const auto& [id, lines] : moved) {
    const SketchBase& sketch = document.at<SketchBase>(id);
    std::map<int, Ways> ways;
    for (const CurveElem* c : sketch.getCurves()) {
      const auto earlier = lines.find(c->tag);
      const Vec now = wayOf(*c->curve);
      ways[c->tag] = {earlier == lines.end() ? now : earlier->second, now};
    }
    std::vector<geo::CurveLoop> rows;
    try {
      rows = sketch.getRows();
    } catch (const InvalidOperationException&) { continue; }  // who uses it will say why
    if (std::any_of(rows.begin(), rows.end(), [&](const geo::CurveLoop& row) { return isTurned(row, ways); }))
      document.edit(sketch)->isInsideOut = !sketch.isInsideOut;
  }
}

}  // namespace Vantrel::Engine
