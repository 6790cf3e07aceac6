// How dimensions are written on drawings.
#include "engine/dimensions/DimensionStyle.h"
#include "engine/dimensions/kinds.h"
#include "engine/dimensions/SpotElevation.h"
#include "engine/document/ADocument.h"
#include "engine/drawing/Notes.h"
#include "engine/solids/extent.h"
#include "engine/units/values.h"

namespace Vantrel::Engine {

using geo::Vec, geo::Vec2;

static constexpr double kGap = 0.8 * kMillimetre;  // between lines and texts

static Script scriptOf(const Notes& notes, const Dimension& d) {
  return notes.scriptOf(d.getCategoryId(), d.document().find<DimensionStyle>(d.typeId));
}

// Beside a point, on the side that looks away from another.
static void writeBeside(Notes& notes, const Script& script, Vec2 at, Vec2 from, const std::string& text) {
  const double height = script.letters.height, l = length(at - from);
  const Vec2 way = l < 1e-9 ? Vec2{1, 0} : (at - from) * (1 / l);
  const double aside = 2 * kGap + std::abs(way.u) * script.widthOf(text) / 2 + std::abs(way.v) * height / 2;
  notes.write(script, at + way * aside - Vec2{0, height / 2}, text);
}

// Where an element comes nearest: its line, or else the box around it.
static Vec nearestOf(const Element& e, const Vec& to) {
  if (e.getCurve()) return e.getCurve()->closest(to).point;
  const geo::Extent box = e.getExtent();
  if (box.isEmpty()) return to;
  return {std::clamp(to.x, box.min.x, box.max.x), std::clamp(to.y, box.min.y, box.max.y),
          std::clamp(to.z, box.min.z, box.max.z)};
}
// From what is measured to the dimension's line. Grids and planes reach it by themselves.
static void drawWitness(Notes& notes, const Pen& pen, const Element* e, const Vec& along, const Vec& to) {
  if (!e || e->getPlane()) return;
  const Vec near = nearestOf(*e, to), foot = near + along * dot(to - near, along);
  if (distance(foot, to) > geo::kNear) notes.paper.line(pen, {notes.at(foot), notes.at(to)});
}

// A chain loses links, not its life: what one end measures may be hidden, or lie where there is no paper.
void LinearDimString::annotate(Notes& notes) const {
  const Script script = scriptOf(notes, *this);
  const int segments = getNumSegs();
  const auto isOnPaper = [&](Vec2 p) {
    return notes.look.margin == 0 || (p.u >= 0 && p.v >= 0 && p.u <= notes.paper.width && p.v <= notes.paper.height);
  };
  Notes::Rows rows;
  std::optional<Vec> last;
  bool isDrawn = false;  // the witness line of the last one
  const auto witness = [&](int i, const Vec& at) {
    drawWitness(notes, script.pen, document().find(witnesses[i].elementId()), geo::toVec(direction), at);
  };
  for (int i = 0; i < witnesses.size(); ++i) {
    auto here = getPoint(i);
    if (here && (!isOnPaper(notes.at(*here)) || !notes.shows(witnesses[i].reference))) here = {};
    if (last && here) {
      if (!isDrawn) witness(i - 1, *last);
      witness(i, *here);
      const auto aside = i == segments ? Notes::Aside::After : i == 1 ? Notes::Aside::Before : Notes::Aside::InRows;
      notes.dimension(script, notes.at(*last), notes.at(*here), getValueText(i - 1), aside, rows);
      notes.endPart();
    }
    isDrawn = last && here;
    last = here;
  }
}

void AngularDim::annotate(Notes& notes) const {
  const Script script = scriptOf(notes, *this);
  const auto arc = getDrawnCurve();
  if (!arc) return;
  notes.curve(script.pen, *arc);
  const Vec2 middle = notes.at(*getPivot());
  const bool turnsBack = getApart(*getPosition(0), *getPosition(1)) < 0;
  const std::vector<geo::Reference> measured = getReferences();  // of a length along an arc, that comes first
  for (const int i : {0, 1}) {
    const Vec end = (i == 0) == turnsBack ? arc->to() : arc->from();
    const geo::Reference& from = measured[measured.size() > 2 ? 0 : std::size_t(i)];
    drawWitness(notes, script.pen, document().find(from.path[0]), {}, end);
    const Vec2 out = notes.at(end) - middle;
    notes.tick(script.pen, notes.at(end), Vec2{-out.v, out.u} * (1 / std::max(length(out), 1e-9)));
  }
  writeBeside(notes, script, notes.at(*getSegOrigin(0)), middle, getValueText(0));
}

void RadialDim::annotate(Notes& notes) const {
  const Script script = scriptOf(notes, *this);
  const auto line = getDrawnCurve();
  if (!line) return;
  const Vec2 middle = notes.at(line->from()), end = notes.at(line->to());
  notes.leader(script.pen, {middle, end});
  writeBeside(notes, script, end, middle, "R " + getValueText(0));
}

// The text goes on where the leader ends.
void SpotElevation::annotate(Notes& notes) const {
  const Script script = scriptOf(notes, *this);
  const auto at = getMeasurePt();
  if (!at) return;
  const Vec2 point = notes.at(*at), turn = notes.at(geo::toVec(bend)), head = notes.at(geo::toVec(end));
  notes.circle(script.pen, point, 0.5 * kMillimetre);
  if (hasLeader) notes.paper.line(script.pen, {point, turn, head});
  const auto length = [&](double feet) { return formatValue(UnitType::UT_Length, getAUnits(document()), feet); };
  const bool isHeight = getCategoryId() == BuiltInCategory::OST_SpotElevations;
  const bool toLeft = hasLeader && head.u < (turn.u == head.u ? point.u : turn.u);
  const Vec2 beside{toLeft ? -2 * kGap : 2 * kGap, -script.letters.height / 2};
  notes.write(script, (hasLeader ? head : point) + beside,
              isHeight ? length(at->z) : length(at->x) + ", " + length(at->y), toLeft ? 1 : 0);
}

}  // namespace Vantrel::Engine
