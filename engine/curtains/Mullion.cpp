/*
 * Works out how far the bars of a curtain grid reach at their crossings, and from that their
 * length, location curve and shape. getAxis gives the line from crossing to crossing, meetingAt
 * gathers the bars that touch one end of it, and goesThrough settles who gives way. getReach turns
 * this into two ends with slants, which getBars spreads over the pieces between openings. These
 * results are not kept but computed anew from the neighbours on each call. At a corner of two
 * faces fitShape cuts the section of the bar instead of its ends.
 */
#include "engine/curtains/Mullion.h"
#include "engine/curtains/BarPlaces.h"
#include "engine/curtains/CurtainGridLine.h"
#include "engine/curtains/FittedShapes.h"
#include "engine/curtains/frontPieces.h"
#include "engine/curtains/systemFamilies.h"
#include "engine/curtains/WallCorners.h"
#include "engine/elements/Properties.h"
#include "engine/walls/VWall.h"

namespace Vantrel::Engine {

using geo::Vec;

// None when the grid gives no ends for this edge, and what is built on the axis is then empty too.
// The normal is taken in the middle, as a curved face can have another one at each end.
std::optional<Mullion::Axis> Mullion::getAxis() const {
  const auto ends = getGrid().endsOf(edge);
  if (!ends) return {};
  const GridFace& face = getGrid().getFace();
  return Axis{face.at((*ends)[0]), face.at((*ends)[1]), face.getNormal(((*ends)[0] + (*ends)[1]) * 0.5)};
}

// The halves of a system type may differ, and their mean stands for both: 0.1 and 0.3 count as
// 0.2. Another family gives half its width, a missing type 0.
double Mullion::getHalfWidth() const {
  const FamilySymbol* type = getMasterFamilySymbol();
  const auto* bar = cast<SysMullionFamSym>(type);
  return bar ? (bar->getHalfWidth(0) + bar->getHalfWidth(1)) / 2 : type ? type->width / 2 : 0;
}

// --- who goes through where several meet

void Mullion::meet(Meeting& meeting, int end, const Axis& own, const Mullion& m) const {
  // Leaves out itself and bars without an axis, so getReach may dereference the axis of each one
  // listed.
  const std::optional<Axis> axis = m.id() == id() ? std::nullopt : m.getAxis();
  if (!axis) return;
  // Within one grid the next bar must share line, border and side. Lines of two grids have
  // different ids, so across them two isU edges whose ends touch count as one line.
  const bool isOnLine = m.gridId == gridId
                            ? m.edge.line == edge.line && m.edge.border == edge.border && m.edge.side == edge.side
                            : m.edge.isU && edge.isU;
  // The same bar may be offered more than once, by its line and by its crossing, so it is listed
  // only the first time.
  for (const int its : {0, 1}) {
    if (!near(axis->end(its), own.end(end), geo::kShortCurve)) continue;
    if (isOnLine) meeting.goesOn = true;
    else if (std::none_of(meeting.others.begin(), meeting.others.end(), [&](auto& o) { return o.mullion == &m; }))
      meeting.others.push_back({&m, its});
  }
}

// Asks for the bars by the pair of line and crossing, in both orders, and leaves it to meet to
// compare the actual points.
Mullion::Meeting Mullion::meetingAt(int end, const Axis& own) const {
  const ElementId crossing = end ? edge.to : edge.from;
  Meeting meeting;
  const auto add = [&](ElementId id) {
    if (const auto* m = document().find<Mullion>(id); m && m->gridId == gridId) meet(meeting, end, own, *m);
  };
  const BarPlaces& places = document().overview<BarPlaces>();
  places.eachAt(edge.line, crossing, add);
  if (!(edge.line == crossing)) places.eachAt(crossing, edge.line, add);
  else  // a corner of the border, in which lines may end
    for (const bool isU : {false, true})
      for (const ElementId line : getGrid().lines(isU).order) places.eachAt(line, gridId, add);
  // The border goes by the id of the grid. An isU edge leaves the grid where it ends at that
  // border; one that runs the other way touches the next piece only if it stands on the border
  // itself.
  if (edge.isU ? crossing == gridId : edge.border != Edge::Inner)
    meetNextPiece(meeting, end, own, edge.isU ? edge.line : crossing);
  return meeting;
}

// Where its wall ends and the front goes on, as if that were one wall.
void Mullion::meetNextPiece(Meeting& meeting, int end, const Axis& own, ElementId row) const {
  // An isU edge looks past the end that was asked for, an upright one past the side on which it
  // stands.
  const int side = edge.isU ? end : edge.border == Edge::Last;
  const std::optional<FrontPiece> next = nextPiece(getGrid(), side);
  const bool hasLeft = next && hasLeftBars(getGrid(), side);
  if (!next || !(hasLeft || hasLeftBars(*next->grid, next->end))) return;
  const BarPlaces& places = document().overview<BarPlaces>();
  const ElementId border = next->grid->id(), there = rowBeside(getGrid(), row, *next->grid);
  const auto add = [&](ElementId id) {
    if (const auto* m = document().find<Mullion>(id)) meet(meeting, end, own, *m);
  };
  if (isThere(there)) places.eachAt(there, border, add);
  if (isThere(there) && !(there == border)) places.eachAt(border, there, add);
  // Goes on only where this piece has left its bars and the row has no counterpart beyond. The
  // joining bar is then no crossing one, so just its half width is noted, from which getReach
  // starts to cut.
  if (isThere(there) || !hasLeft) return;
  places.eachAt(border, border, [&](ElementId id) {
    if (const auto* m = document().find<Mullion>(id); m && m->joinsWalls()) meeting.passing = m->getHalfWidth();
  });
}

// Such a bar does not count as one on the border for isOnBorder, so it ranks like an inner one and
// shares no corner.
bool Mullion::joinsWalls() const {
  if (edge.isU || edge.border == Edge::Inner) return false;
  const std::optional<FrontPiece> next = nextPiece(getGrid(), edge.border == Edge::Last);
  return next && hasLeftBars(*next->grid, next->end);
}

// The border weighs more than the direction. With BorderAndLevelThrough an upright bar on the
// border gets 0 + 2 = 2 and passes a level inner one with 1 + 0 = 1.
static int rankOf(const Edge& edge, bool isOnBorder, MullionJoint joint) {
  using enum MullionJoint;
  const bool levelLeads = joint == LevelThrough || joint == BorderAndLevelThrough;
  const bool borderLeads = joint == BorderAndUprightThrough || joint == BorderAndLevelThrough;
  return (edge.isU == levelLeads) + (borderLeads && isOnBorder ? 2 : 0);
}

// Each of two bars asks this from its own side. What was said of their ends comes before the
// corner, and that before the type's rules. At equal rank a bar on the border wins over an inner
// one, and otherwise the lower id, so that two equal bars never both go through by rank.
bool Mullion::goesThrough(int end, const Meeting::Other& other) const {
  const Mullion& m = *other.mullion;
  if (joined >> end & 1 || m.broken >> other.end & 1) return true;
  if (broken >> end & 1 || m.joined >> other.end & 1) return false;
  if (const Mullion& rim = isOnBorder() ? *this : m; isOnBorder() != m.isOnBorder() && rim.sharesCorner())
    return &rim == this;  // what ends at a corner must not reach into the other face
  const CurtainRules* rules = getGrid().getRules();
  const MullionJoint joint = rules ? rules->joint : MullionJoint::UprightThrough;
  const int own = rankOf(edge, isOnBorder(), joint), its = rankOf(m.edge, m.isOnBorder(), joint);
  if (own != its) return own > its;
  return isOnBorder() == m.isOnBorder() ? id() < m.id() : isOnBorder();
}

// A bar that stops at another one ends at its side. One that goes through and ends there reaches over all of it. Where
// they meet at an angle, it is cut along the other one.
Mullion::Bar Mullion::getReach(const Axis& own) const {
  // Measured from own.from. Ten feet between two bars of half width 0.1 at right angles become 0.1
  // to 9.9 if it stops at both, and -0.1 to 10.1 if it goes through and ends at both.
  const Vec along = unit(own.to - own.from), across = cross(own.out, along);
  Bar reach{{0, distance(own.from, own.to)}};
  for (const int end : {0, 1}) {
    const Meeting meeting = meetingAt(end, own);
    const Vec inward = end ? -along : along;
    double stop = meeting.passing, over = 0, slant = 0, slantOver = 0;
    std::optional<double> bend;
    for (const Meeting::Other& other : meeting.others) {
      const Axis theirs = *other.mullion->getAxis();
      const Vec way = unit(theirs.end(1 - other.end) - theirs.end(other.end));
      // The sine of the angle between the two, without a sign; side tells towards which half of
      // this bar the other one leaves.
      const double half = other.mullion->getHalfWidth(), turn = length(cross(along, way)), side = dot(way, across);
      const bool isInLine = turn < 0.3;                               // then they overlap
      if (isInLine && isOnBorder() && other.mullion->isOnBorder()) {  // pieces of a round side: each goes half the way
        // The tangent of half the bend, so both pieces are cut along the same plane. At a bend of
        // 10° it is 0.174 / (1 + 0.985), about 0.087.
        bend = side / (1 - dot(way, inward));
        continue;
      }
      // Along this bar the flank of the other lies at its half width divided by the sine: 0.1
      // becomes 0.2 at 30°. The 0.3 keeps nearly parallel bars from cutting without limit. The
      // slant is the cotangent, 0 at right angles and 1 or -1 at 45°.
      const double by = half / (isInLine ? 0.3 : turn),
                   cut = isInLine ? 0 : dot(way, inward) / std::copysign(turn, side);
      if (!goesThrough(end, other)) {
        if (by > stop) stop = by, slant = cut;
      } else if (!isInLine && by > over) over = by, slantOver = cut;
    }
    // Only an end that nothing stops, with no next bar on its line and no bend, is drawn out over
    // the bars it passes. Otherwise two bars on one line would overlap.
    const bool ends = stop == 0 && !meeting.goesOn && !bend;
    // Positive shortens the bar, negative lengthens it. At the far end the signs turn, since
    // inward runs against along there.
    const double by = ends ? -over : stop, cut = ends ? slantOver : stop > 0 ? slant : bend.value_or(0);
    (end ? reach.to : reach.from) += end ? -by : by;
    (end ? reach.toSlant : reach.fromSlant) = end ? -cut : cut;
  }
  return reach;
}

std::vector<Mullion::Bar> Mullion::getBars() const {
  const std::optional<Axis> axis = getAxis();
  if (!axis) return {};
  const Bar reach = getReach(*axis);
  const std::vector<CGDriver::Ends> pieces = getGrid().piecesOf(edge);
  const geo::Vec2 start = pieces.front()[0];
  // Pieces are measured on the grid's face, bars along the straight axis. On a curved face the two
  // lengths differ, and this factor brings the first to the second.
  const double scale = distance(axis->from, axis->to) / geo::length(pieces.back()[1] - start);  // of a chord
  std::vector<Bar> bars;
  for (const CGDriver::Ends& piece : pieces) {
    Bar bar{{scale * geo::length(piece[0] - start), scale * geo::length(piece[1] - start)}};
    if (&piece == &pieces.front()) bar.from = reach.from, bar.fromSlant = reach.fromSlant;
    if (&piece == &pieces.back()) bar.to = reach.to, bar.toSlant = reach.toSlant;
    // An opening may begin in the part that a neighbour takes away, so inner ends are held within
    // the reach too. A reach of 0.1 to 9.9 with an opening from 4 to 7 leaves 0.1 to 4 and 7 to
    // 9.9.
    bar.from = std::max(bar.from, reach.from), bar.to = std::min(bar.to, reach.to);
    if (bar.to - bar.from >= geo::kShortCurve) bars.push_back(bar);
  }
  return bars;
}

// True as well for a bar without an axis. No neighbours are asked, which makes it a cheap test
// ahead of getLocationCurve.
bool Mullion::isShorterThan(double length) const {
  const std::optional<Axis> axis = getAxis();
  return !axis || distance(axis->from, axis->to) < length;
}

std::vector<Vec> Mullion::getOutline() const {
  const std::optional<Axis> axis = getAxis();
  if (!axis) return {};
  const auto* bar = cast<SysMullionFamSym>(getMasterFamilySymbol());
  // Half 0 lies against this direction, half 1 along it. The outline keeps the full length between
  // the crossings, whatever the neighbours take.
  const Vec across = cross(axis->out, unit(axis->to - axis->from)),
            before = across * (bar ? bar->getHalfWidth(0) : getHalfWidth()),
            behind = across * (bar ? bar->getHalfWidth(1) : getHalfWidth());
  return {axis->from - before, axis->from + behind, axis->to + behind, axis->to - before};
}

void Mullion::join(bool through) {
  joined = through ? 3 : 0;
  broken = through ? 0 : 3;
  const std::optional<Axis> axis = getAxis();
  for (const int end : {0, 1}) {  // what was said of the others there does not count any more
    const Meeting meeting = axis ? meetingAt(end, *axis) : Meeting();
    for (const Meeting::Other& other : meeting.others) {
      const Mullion& m = *other.mullion;
      // The bit goes by the neighbour's own end: its end 1 is bit 2. Left set, it could make
      // goesThrough answer true for both bars. An edit is opened only where there is something to
      // clear.
      const int bit = 1 << other.end;
      if ((m.joined | m.broken) & bit) {
        const Edit<Mullion> freed = document().edit(m);
        freed->joined &= ~bit, freed->broken &= ~bit;
      }
    }
  }
}

// --- the bar

double Mullion::getLength() const {
  double length = 0;
  for (const Bar& bar : getBars()) length += bar.to - bar.from;
  return length;
}

// Spans the openings from the first bar to the last, so it can be longer than getLength.
std::optional<geo::Curve> Mullion::getLocationCurve() const {
  const std::vector<Bar> bars = getBars();
  if (bars.empty()) return {};
  const std::optional<Axis> axis = getAxis();
  const Vec along = unit(axis->to - axis->from);
  return geo::Curve::line(axis->from + along * bars.front().from, axis->from + along * bars.back().to);
}

geo::Trf Mullion::getTrf() const {
  const std::optional<Axis> axis = getAxis();
  if (!axis) return {};
  const Vec along = unit(axis->to - axis->from);
  // Out crossed with along, in this order, keeps the axes right-handed. The origin in the middle
  // is what fitShape measures from.
  return {cross(axis->out, along), axis->out, along, (axis->from + axis->to) / 2};
}

void Mullion::regenerate(ADocument& document) const {
  Parent::regenerate(document);
  // An edge that has no place on the grid keeps its last location.
  if (getGrid().isPlaced(edge)) location_ = geo::toXYZ(getTrf().origin);
}

ElementId Mullion::getRuledTypeId() const {
  const CurtainRules* rules = getGrid().getRules();
  return rules ? rules->furniture.typeFor(edge) : ElementId();
}

std::optional<int> Mullion::getWallEnd() const {
  const auto* wall = document().find<VWall>(getGrid().hostId);
  const auto* type = cast<SysMullionFamSym>(getMasterFamilySymbol());
  if (!wall || !wall->axis || edge.border == Edge::Inner || edge.isU || !type || type->isRound) return {};
  const std::optional<Axis> axis = getAxis();
  if (!axis) return {};
  // The middle of the bar is compared with the ends of the wall as seen from above, so its height
  // does not matter.
  return WallCorners::endNear(*wall, (axis->from + axis->to) / 2);
}

// The mullions of two curtain walls share their corner: each reaches to the plane between the walls. So do those on the
// ridges and hips of a roof, where two faces of one host meet.
std::optional<geo::Frame> Mullion::getCornerPlane(const Axis& axis) const {
  if (!isOnBorder()) return {};
  const std::optional<int> end = getWallEnd();
  // Without a wall end, as on a roof, the other face is the first other grid of the host that also
  // knows a way inwards from this line.
  if (!end) {
    const std::optional<Vec> own = getGrid().getFace().wayInto(axis.from, axis.to);
    if (!own) return {};
    for (const CGDriver* grid : CGDriver::gridsOf(*document().find(getGrid().hostId)))
      if (const auto way = grid->id() == gridId ? std::nullopt : grid->getFace().wayInto(axis.from, axis.to))
        return WallCorners::planeBetween(axis.from, *own, *way);
    return {};
  }
  const VWall& wall = document().at<VWall>(getGrid().hostId);
  // The middle of the bar's height picks the neighbour, as other walls may end above or below.
  return document().overview<WallCorners>().planeAt(wall, *end, (axis.from.z + axis.to.z) / 2);
}

bool Mullion::sharesCorner() const {
  const std::optional<Axis> axis = getAxis();
  return axis && getCornerPlane(*axis);
}

std::optional<geo::Region> Mullion::getCornerProfile(const Axis& axis, const SysMullionFamSym& type) const {
  const std::optional<geo::Frame> plane = type.isRound ? std::nullopt : getCornerPlane(axis);
  if (!plane) return {};
  const geo::Trf trf = getTrf();
  // The plane's normal as seen in the section of the bar. Its sign along x tells on which side the
  // own face lies.
  const geo::Vec2 normal{dot(plane->z(), trf.x), dot(plane->z(), trf.y)};  // into its own face
  const double reach = 8 * type.thickness, low = type.offset - type.thickness / 2, high = low + type.thickness;
  // Towards the own face the bar keeps its half width. Towards the corner it is drawn far out, so
  // that the plane and not the end of the strip bounds it.
  const double left = normal.u > 0 ? -reach : -type.getHalfWidth(0),
               right = normal.u > 0 ? type.getHalfWidth(1) : reach;
  GridFace strip{{}, {{{{left, low}}, {{right, low}}, {{right, high}}, {{left, high}}}, {}}};
  const HalfPlane side{normal, 0};
  std::vector<geo::Region> profile = strip.within({&side, 1});
  return profile.empty() ? std::nullopt : std::optional(std::move(profile[0]));
}

// Its shape is looked for each time: neighbours have a part in it.
SymbolShapePtr Mullion::fitShape(const FamilySymbol& type, const ParameterValues& own) const {
  std::vector<Bar> bars = getBars();
  if (bars.empty()) return nullptr;
  const std::optional<Axis> axis = getAxis();
  const auto* bar = cast<SysMullionFamSym>(&type);
  const double half = distance(axis->from, axis->to) / 2;
  // From here on measured from the middle, where getTrf has its origin: 0.1 to 9.9 of ten feet
  // becomes -4.9 to 4.9.
  for (Bar& b : bars) b.from -= half, b.to -= half;
  if (const auto profile = bar ? getCornerProfile(*axis, *bar) : std::nullopt)
    return document().overview<FittedShapes>().get(*bar, *profile, {bars.begin(), bars.end()}, own);
  const double left = bar ? -bar->getHalfWidth(0) : -type.width / 2,
               right = bar ? bar->getHalfWidth(1) : type.width / 2;
  std::vector<geo::Region> places;
  for (const Bar& b : bars) {
    // Shifts both ends by their slants at a distance across. From 1 with a slant of 0.5 and halves
    // of 0.1, the left edge starts at 0.95 and the right one at 1.05.
    const auto heights = [&](double x) { return geo::Interval{b.from + b.fromSlant * x, b.to + b.toSlant * x}; };
    geo::Interval there = heights(left), here = heights(right);
    // Round bars, other families and pieces with hardly anything left on one side get square ends,
    // as crossing slants would turn the outline inside out.
    const bool isCut = bar && !bar->isRound && std::min(there.size(), here.size()) > geo::kShortCurve;
    if (!isCut) there = here = b;
    places.push_back({{{{left, there.from}}, {{right, here.from}}, {{right, here.to}}, {{left, there.to}}}, {}});
  }
  return document().overview<FittedShapes>().get(type, std::move(places), own);
}

void Mullion::properties(Properties<Mullion>& p) { p.add<&Mullion::getLength>(BuiltInParameter::CURVE_ELEM_LENGTH); }

}  // namespace Vantrel::Engine
