// How loads and supports are drawn: arrows as long as the types say, with their values, and symbols that stand for how
// something is held.
#include <cmath>
#include "engine/analytical/drawing.h"
#include "engine/drawing/Notes.h"
#include "engine/families/drawnSymbol.h"
#include "engine/families/FamilySymbol.h"
#include "engine/framing/StructuralSettings.h"
#include "engine/loads/BoundaryConditions.h"
#include "engine/loads/orders.h"
#include "engine/solids/extent.h"
#include "engine/units/values.h"

namespace Vantrel::Engine {

using geo::Vec, geo::Vec2;
using Tarsil::DB::DisplayUnitType;

namespace {
// Draws on paper with one pen and one kind of head. LoadBase::annotate makes three of these,
// because a type sets the heads of forces, moment lines and moment arcs separately.
struct ArrowPen {
  Notes& notes;
  const Script script;
  LoadArrowhead head;
  void tip(Vec2 at, Vec2 way) const {  // way: of unit length, towards the tip
    constexpr double size = 2 * kMillimetre, half = 0.5 * kMillimetre;
    // The two corners lie 2 mm behind the tip and 0.5 mm to either side. A way that is not of unit
    // length would stretch the head.
    const Vec2 aside{-way.v, way.u}, left = at - way * size + aside * half, right = at - way * size - aside * half;
    // Open gives two strokes and Filled a triangle; Plain leaves at the next line with nothing
    // drawn.
    if (head == LoadArrowhead::Open) notes.paper.line(script.pen, {left, at, right});
    if (head != LoadArrowhead::Filled) return;
    const geo::Region arrow{{{at}, {left}, {right}}, {}};
    notes.paper.area({.color = script.pen.color, .category = script.pen.category}, {&arrow, 1});
  }
  // Its tip stands where the force acts. Gives its tail; what runs along the line of sight is a ring: with a dot when
  // it comes out of the picture, else with a cross.
  Vec2 force(Vec at, Vec length3) const {
    const Vec2 to = notes.at(at), from = notes.at(at - length3);
    // A force without length is taken as running along the line of sight, so it ends up as a ring.
    const Vec along = length(length3) > 0 ? unit(length3) : notes.look.plane.z();
    // Compares directions, so the length of the force plays no part: 0.02 is the sine of about 1.1
    // degrees off the line of sight.
    if (length(cross(along, notes.look.plane.z())) > 0.02) {  // however small it is
      // The way comes from a step of unit length and not from the tail, which may fall on the tip
      // for a tiny force and leave nothing to divide by.
      const Vec2 way = to - notes.at(at - along);
      notes.paper.line(script.pen, {from, to});
      tip(to, way * (1 / length(way)));
      return from;
    }
    // 0.7071 is the cosine of 45 degrees, so the strokes of the cross end on the ring.
    constexpr double radius = kMillimetre, d = radius * 0.7071;
    notes.circle(script.pen, to, radius);
    if (dot(length3, notes.look.plane.z()) > 0) notes.circle(script.pen, to, radius / 4);
    else {
      notes.paper.line(script.pen, {to - Vec2{d, d}, to + Vec2{d, d}});
      notes.paper.line(script.pen, {to - Vec2{d, -d}, to + Vec2{d, -d}});
    }
    // The top of the ring serves as the tail, which gives writeBeside an upward direction to put
    // the text in.
    return to + Vec2{0, radius};
  }
  // A line with two tips; about the line of sight, an arc that leads the way in which it turns. False: it is none here.
  bool momentLine(Vec at, Vec length3) const {
    const Vec2 from = notes.at(at), to = notes.at(at + length3);
    const double long2 = length(to - from);
    // Too short on paper, either because it runs along the line of sight or because it is small.
    // The test also keeps the division below away from zero.
    if (long2 < kMillimetre) return false;
    const Vec2 way = (to - from) * (1 / long2);
    notes.paper.line(script.pen, {from, to});
    tip(to, way);
    // The second tip sits 1.5 mm behind the first, which tells a moment from a force.
    tip(to - way * (1.5 * kMillimetre), way);
    return true;
  }
  // The arc has the same size for every moment; only the sign along the line of sight changes it,
  // by turning it the other way.
  void momentArc(Vec at, Vec length3) const {
    constexpr double radius = 2 * kMillimetre;
    constexpr int kSteps = 24;  // of a whole turn; a quarter stays open
    const double turn = dot(length3, notes.look.plane.z()) < 0 ? -1 : 1;
    const Vec2 middle = notes.at(at);
    std::vector<Vec2> arc;
    // Runs from 0 to 18 in steps of 15 degrees, so 19 points cover 270 degrees, starting at the
    // right.
    for (int i = 0; i <= kSteps * 3 / 4; ++i) {
      const double angle = turn * 2 * geo::kPi * i / kSteps;
      arc.push_back(middle + Vec2{std::cos(angle), std::sin(angle)} * radius);
    }
    notes.paper.line(script.pen, arc);
    // The last piece of the arc gives the tip its direction.
    const Vec2 last = arc.back() - arc[arc.size() - 2];
    tip(arc.back(), last * (1 / length(last)));
  }
};
}

namespace {
// On paper: the tip is where the load acts and the tail where its arrow begins.
struct Shaft {
  Vec2 tip, tail;
};
}  // namespace

// Beside the arrows, where these come from: along the row of a line load, else beyond the tail that is farthest out.
static void writeBeside(Notes& notes, const Script& script, const std::vector<Shaft>& shafts, bool isRow,
                        const std::string& text) {
  constexpr double gap = 0.8 * kMillimetre;
  const double height = script.letters.height;
  // Needs at least one shaft, which the caller checks. The middle one stands for the direction of
  // all.
  const Shaft& middle = shafts[shafts.size() / 2];
  Vec2 away = middle.tail - middle.tip, row = shafts.back().tail - shafts.front().tail;
  away = length(away) > 0 ? away * (1 / length(away)) : Vec2{0, 1};
  if (isRow && length(row) > 2 * kMillimetre) {
    // Turning the row keeps the text from standing on its head: (-5,0) becomes (5,0), and (0,-4)
    // becomes (0,4), which reads upwards.
    if (row.u < -geo::kNear || (row.u <= geo::kNear && row.v < 0)) row = row * -1.0;  // read from below or the right
    const Vec2 reading = row * (1 / length(row)), up{-reading.v, reading.u};
    // The text goes on the side of the tails. Below the row it is moved down by its own height as
    // well, so that it does not run into the arrows.
    const double rise = dot(away, up) >= 0 ? gap : -gap - height;
    return notes.write(script, middle.tail + up * rise, text, 0.5, std::atan2(reading.v, reading.u));
  }
  const auto farthest = std::ranges::max_element(shafts, {}, [&](const Shaft& s) { return dot(s.tail, away); });
  // Text to the right starts at the tail, text to the left ends there, and otherwise it is
  // centred. Sideways it drops by half its height to sit level with the tail; below, by its full
  // height so that it hangs under it.
  const double align = away.u > 0.3 ? 0 : away.u < -0.3 ? 1 : 0.5;
  const double drop = align != 0.5 ? height / 2 : away.v < 0 ? height : 0;
  notes.write(script, farthest->tail + away * gap - Vec2{0, drop}, text, align);
}

// Also used for forces per length or area and for moments, whose scales in the types count by the
// same number.
static double kips(Vec force) { return toDisplay(DisplayUnitType::DUT_KIPS, length(force)); }

void LoadBase::annotate(Notes& notes) const {
  const LoadCaseElem* own = getCase();
  // A load whose case was deleted has no category to hide it by, so it is still drawn.
  if (!isEnabled() || (own && notes.isHidden(own->category))) return;
  const auto* type = document().find<LoadTypeBase>(typeId);
  const Script script = notes.scriptOf(getCategoryId(), nullptr);
  // Without a type, one unit is drawn one foot long and the heads are those a new type starts
  // with.
  const double perKip = type ? type->getForceScale() : 1, perMoment = type ? type->momentScale : 1;
  const ArrowPen forces{notes, script, type ? type->arrowhead : LoadArrowhead::Filled},
      moments{notes, script, type ? type->momentArrowhead : LoadArrowhead::Open},
      arcs{notes, script, type ? type->momentArcArrowhead : LoadArrowhead::Filled};
  const auto scaled = [](Vec v, double perUnit) {  // so long that it can be drawn, whatever the force
    // 10 kips at 0.25 give 2.5 feet, while 5000 would give 1250 and are cut to 1000. Zero is
    // caught first, since it has no direction.
    const double size = kips(v);
    return size > 0 ? unit(v) * std::min(size * perUnit, 1000.0) : Vec();
  };
  std::vector<Vec2> tails;
  std::vector<Shaft> shafts;
  for (const Arrow& a : getArrows(type ? type->getSeparation() : 0)) {
    if (!isInView(notes, a.at)) continue;
    // Tests the force itself and not its scaled length. Places without a force add no tail, so the
    // line through the tails passes them by.
    if (length(a.force) > 0) {
      tails.push_back(forces.force(a.at, scaled(a.force, perKip)));
      shafts.push_back({notes.at(a.at), tails.back()});
    }
    const Vec moment = scaled(a.moment, perMoment);
    // The arc is tried only after the line has refused, and a zero moment draws neither.
    if (length(a.moment) > 0 && !moments.momentLine(a.at, moment)) arcs.momentArc(a.at, moment);
  }
  if (!cast<PointLoad>(this)) {
    // The tails come in order along the load, so joining them shows how the force changes from end
    // to end.
    if (tails.size() > 1 && cast<LineLoad>(this)) notes.paper.line(script.pen, tails);
    for (const geo::Curve& c : getCurves())
      if (isInView(notes, c.from())) notes.curve(script.pen, c);
  }
  // Written once for the whole load, with the values as stored and not those of single arrows.
  if (!shafts.empty()) writeBeside(notes, script, shafts, cast<LineLoad>(this) != nullptr, getAllText());
}

// --- supports

// The symbol that the settings name for it; null: there is none.
static const FamilySymbol* symbolOf(const ADocument& document, SupportState state) {
  const StructuralSettings& s = StructuralSettings::of(document);
  // Indexed by the state, so the order must follow SupportState, and a new state needs an entry
  // here.
  const ElementId symbols[]{s.boundaryConditionFamilySymbolFixed, s.boundaryConditionFamilySymbolPinned,
                            s.boundaryConditionFamilySymbolRoller, s.boundaryConditionFamilySymbolUserDefined};
  return document.find<FamilySymbol>(symbols[std::size_t(state)]);
}
static bool drawOwn(Notes& notes, const Pen& pen, const FamilySymbol& symbol, Vec2 at) {  // false: it draws nothing
  // A symbol that is not drawn by its family counts as drawing nothing, so the caller falls back
  // on its own shapes.
  const geo::RepPtr shape = isDrawnByFamily(symbol) ? symbol.getRep() : nullptr;
  bool isDrawn = false;
  if (shape)
    for (const auto* nodes : {&shape->nodes, &shape->symbols})
      for (const geo::Node& n : *nodes)
        if (const auto* curve = std::get_if<geo::Curve>(&n.shape); curve && n.visible) {
          std::vector<Vec2> path;
          // The symbol's x and y are added to the place on paper as they are, without the scale of
          // the view; z is dropped.
          for (const Vec p : curve->tessellate(kMillimetre / 50)) path.push_back(at + Vec2{p.x, p.y});
          notes.paper.line(pen, path);
          isDrawn = true;
        }
  return isDrawn;
}

static void drawSupport(Notes& notes, const Pen& pen, const ADocument& document, SupportState state, Vec2 at) {
  // The built-in shapes below serve only when the settings name no symbol or the symbol leaves
  // nothing on paper.
  if (const FamilySymbol* symbol = symbolOf(document, state); symbol && drawOwn(notes, pen, *symbol, at)) return;
  constexpr double s = 3 * kMillimetre;
  const Vec2 left = at + Vec2{-s / 2, -s}, right = at + Vec2{s / 2, -s};
  const auto ground = [&](double below) {
    notes.paper.line(pen, {at + Vec2{-s, -below}, at + Vec2{s, -below}});
    for (int i = -2; i < 2; ++i) {
      const Vec2 from = at + Vec2{s * (i + 1) / 2, -below};
      notes.paper.line(pen, {from, from - Vec2{s / 3, s / 3}});
    }
  };
  if (state == SupportState::Fixed) return ground(0);
  if (state == SupportState::User) {
    // A zigzag like a spring, ending at the depth s where the ground is drawn.
    notes.paper.line(pen, {at, at - Vec2{0, s / 4}, at + Vec2{s / 4, -s * 0.4}, at + Vec2{-s / 4, -s * 0.6},
                           at + Vec2{0, -s * 0.8}, at + Vec2{0, -s}});
    return ground(s);
  }
  notes.paper.line(pen, {at, left, right, at});
  if (state == SupportState::Pinned) return ground(s);
  // The rollers fit exactly between triangle and ground: with s = 3 mm their middles lie 3.6 mm
  // down and their radius is 0.6, so they reach from 3.0 to 4.2, which is s * 1.4.
  notes.circle(pen, at + Vec2{-s / 4, -s * 1.2}, s / 5);
  notes.circle(pen, at + Vec2{s / 4, -s * 1.2}, s / 5);
  ground(s * 1.4);
}

void BoundaryConditions::annotate(Notes& notes) const {
  // Supports that are not enabled, or have no geometry, leave nothing on paper.
  const geo::RepPtr shape = isEnabled() ? getGeometry() : nullptr;
  if (!shape) return;
  const Pen pen = notes.penOf(getCategoryId());
  // The setting is a distance on paper; times the scale it becomes one in the model, comparable
  // with the length of the curve.
  const double apart = StructuralSettings::of(document()).boundaryConditionAreaAndLineSymbolSpacing * notes.look.scale;
  for (const geo::Node& n : shape->nodes) {
    const auto* point = std::get_if<Vec>(&n.shape);
    const auto* curve = std::get_if<geo::Curve>(&n.shape);
    if (point && isInView(notes, *point)) drawSupport(notes, pen, document(), getState(), notes.at(*point));
    if (!curve || !isInView(notes, curve->from())) continue;
    notes.curve(pen, *curve);
    const double length = curve->length();
    // Rounds down, so symbols stand no closer than asked unless the curve is shorter than one
    // spacing: a length of 10 at 3 apart gives 3 pieces and 4 symbols, both ends included.
    const int pieces = int(std::clamp(length / apart, 1.0, 1000.0));
    for (int i = 0; i <= pieces; ++i)
      drawSupport(notes, pen, document(), getState(),
                  notes.at(curve->at(curve->parameterAt(length * i / pieces)).point));
  }
}

}  // namespace Vantrel::Engine
