// How dimensions are written on drawings.
#include "engine/dimensions/kinds.h"
#include "engine/dimensions/SpotElevation.h"
#include "engine/document/ADocument.h"
#include "engine/drawing/Notes.h"
#include "engine/units/values.h"

namespace Vantrel::Engine {

using geo::Vec;

static void write(Notes& notes, const Pen& pen, geo::Vec2 at, const std::string& text) {
  notes.paper.write({at, text, kTextHeight, 0, 0.5, pen.color, pen.category});
}

// Beside a point, on the side that looks away from another.
static void writeBeside(Notes& notes, const Pen& pen, geo::Vec2 at, geo::Vec2 from, const std::string& text) {
  constexpr double aside = 8 * kMillimetre;
  const geo::Vec2 way = at - from;
  write(notes, pen, at + way * (aside / std::max(length(way), 1e-9)) - geo::Vec2{0, kTextHeight / 2}, text);
}

// From what is measured to the dimension's line. Grids and planes reach it by themselves.
static void drawWitness(Notes& notes, const Pen& pen, const Element* e, const Vec& along, const Vec& to) {
  if (!e || !e->getCurve() || e->getPlane()) return;
  const Vec near = e->getCurve()->closest(to).point, foot = near + along * dot(to - near, along);
  if (distance(foot, to) > geo::kNear) notes.paper.line(pen, {notes.at(foot), notes.at(to)});
}

void LinearDimString::annotate(Notes& notes) const {
  const Pen pen = notes.penOf(getCategoryId());
  std::optional<Vec> last;
  for (int i = 0; i < witnesses.size(); ++i) {
    const auto here = getPoint(i);
    if (here) drawWitness(notes, pen, document().find(witnesses[i].elementId()), geo::toVec(direction), *here);
    if (last && here) notes.dimension(pen, notes.at(*last), notes.at(*here), 0, getValueText(i - 1));
    last = here;
  }
}

void AngularDim::annotate(Notes& notes) const {
  const Pen pen = notes.penOf(getCategoryId());
  const auto arc = getDrawnCurve();
  if (!arc) return;
  notes.curve(pen, *arc);
  writeBeside(notes, pen, notes.at(*getSegOrigin(0)), notes.at(*getPivot()), getValueText(0));
}

void RadialDim::annotate(Notes& notes) const {
  const Pen pen = notes.penOf(getCategoryId());
  const auto line = getDrawnCurve();
  if (!line) return;
  notes.curve(pen, *line);
  writeBeside(notes, pen, notes.at(line->to()), notes.at(line->from()), "R " + getValueText(0));
}

void SpotElevation::annotate(Notes& notes) const {
  const Pen pen = notes.penOf(getCategoryId());
  const auto at = getMeasurePt();
  if (!at) return;
  const geo::Vec2 point = notes.at(*at), turn = notes.at(geo::toVec(bend)), head = notes.at(geo::toVec(end));
  notes.circle(pen, point, 0.5 * kMillimetre);
  if (hasLeader) notes.paper.line(pen, {point, turn, head});
  const auto length = [&](double feet) { return formatValue(UnitType::UT_Length, getAUnits(document()), feet); };
  const bool isHeight = getCategoryId() == BuiltInCategory::OST_SpotElevations;
  write(notes, pen, hasLeader ? head : point, isHeight ? length(at->z) : length(at->x) + ", " + length(at->y));
}

}  // namespace Vantrel::Engine
