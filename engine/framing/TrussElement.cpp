/*
 * Lays the members of a truss along a base curve. The lines of the family symbol are read as a
 * flat drawing, scaled to the height of the type and stretched until their width fills the base.
 * Chords may follow a drawn profile or another element instead, and webs keep their share of the
 * room between the chords. On regeneration the base first goes along with its level and plane,
 * then the new layout is handed to layBeams. Lines, extent and kinds of members are worked out
 * from the drawing again at each call.
 */
#include "engine/framing/TrussElement.h"
#include <cmath>
#include <set>
#include "engine/datums/Level.h"
#include "engine/document/ADocument.h"
#include "engine/elements/Properties.h"
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"
#include "engine/geometry/chains.h"
#include "engine/geometry/planes.h"
#include "engine/parameters/parameters.h"
#include "engine/sketches/CurveElem.h"
#include "engine/sketches/SketchPlane.h"
#include "engine/solids/extent.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Frame, geo::Vec, geo::Vec2;
using enum TrussMemberType;

// --- what the family draws

struct TrussLine {
  int id;  // in the family
  TrussMemberType kind;
  std::vector<Vec2> points;  // along the truss, and upwards; two, unless it is round
};
// A height for each place along a chord. The points must be sorted by u before at is asked, as it
// searches by halves.
struct ChordLine {
  std::vector<Vec2> points;  // from the left
  double at(double x) const {
    if (points.empty()) return 0;
    // Left and right of the points the end heights go on. Between (0, 2) and (10, 4), x = 5 gives
    // 2 + 2 * 5 / 10 = 3.
    const auto next = std::lower_bound(points.begin(), points.end(), x, [](Vec2 p, double v) { return p.u < v; });
    if (next == points.begin()) return points.front().v;
    if (next == points.end()) return points.back().v;
    const Vec2 a = next[-1], b = *next;
    // Where the chord jumps straight up, the two points share their u, and dividing by their
    // distance would fail.
    return b.u - a.u < geo::kNear ? b.v : a.v + (b.v - a.v) * (x - a.u) / (b.u - a.u);
  }
};

namespace {

TrussMemberType kindOf(TrussCurveType role, Vec2 from, Vec2 to) {
  if (role == TrussCurveType::TopChord) return ETK_TrussTopChord;
  if (role == TrussCurveType::BottomChord) return ETK_TrussBottomChord;
  // A web is vertical if it runs aside by less than a thousandth of its rise: with a rise of 4,
  // 0.003 passes and 0.005 is diagonal.
  return std::abs(from.u - to.u) < 1e-3 * std::abs(from.v - to.v) ? ETK_TrussVertWeb : ETK_TrussDiagWeb;
}

// It may be drawn upright, or on the ground.
std::vector<TrussLine> linesOf(const FamilySymbol& type) {
  std::vector<TrussLine> lines;
  const auto* family = type.document().find<Family>(type.familyId);
  const geo::RepPtr shape = family && family->definition ? type.getRep() : nullptr;
  if (!shape) return lines;
  const ADocument& definition = family->definition->getDocument(type.document().application());
  std::vector<std::pair<const CurveElem*, std::vector<Vec>>> drawn;
  double highest = 0;
  for (const geo::Node& n : shape->nodes) {
    const auto* curve = std::get_if<Curve>(&n.shape);
    const auto* maker = curve ? definition.find<CurveElem>(n.origin.source) : nullptr;
    if (!maker || maker->trussRole == TrussCurveType::NonTrussCurve) continue;
    const bool isLine = curve->kind() == Curve::Kind::line;
    // A line keeps just its two ends; layOut relies on that to tell straight chords from round
    // ones.
    drawn.emplace_back(maker, isLine ? std::vector{curve->from(), curve->to()} : curve->tessellate());
    for (const Vec p : drawn.back().second) highest = std::max(highest, std::abs(p.z));
  }
  // A second pass, since a single point off the ground decides for the whole drawing whether z or
  // y leads upwards.
  for (const auto& [maker, points] : drawn) {
    TrussLine line{maker->id().get_IntegerValue(), {}, {}};
    for (const Vec p : points) line.points.push_back({p.x, highest > geo::kNear ? p.z : p.y});
    line.kind = kindOf(maker->trussRole, line.points.front(), line.points.back());
    lines.push_back(std::move(line));
  }
  // Sorted by id, so the layout does not depend on the order of nodes in the shape.
  std::sort(lines.begin(), lines.end(), [](const TrussLine& a, const TrussLine& b) { return a.id < b.id; });
  return lines;
}

bool isChord(TrussMemberType kind) { return kind == ETK_TrussTopChord || kind == ETK_TrussBottomChord; }

struct MemberParameters {
  TrussMemberType kind;
  BuiltInParameter type, angle, start, end, height;  // the last of chords alone
};
#define MEMBER(kind, name, height)                                                         \
  MemberParameters {                                                                       \
    kind, BuiltInParameter::TRUSS_FAMILY_##name##_STRUCTURAL_TYPES_PARAM,                  \
        BuiltInParameter::TRUSS_FAMILY_##name##_ANGLE_PARAM,                               \
        BuiltInParameter::TRUSS_FAMILY_##name##_START_RELEASE_TYPE,                        \
        BuiltInParameter::TRUSS_FAMILY_##name##_END_RELEASE_TYPE, BuiltInParameter::height \
  }
constexpr MemberParameters kMembers[]{
    MEMBER(ETK_TrussTopChord, TOP_CHORD, TRUSS_FAMILY_TOP_CHORD_VERTICAL_PROJECTION_PARAM),
    MEMBER(ETK_TrussBottomChord, BOTTOM_CHORD, TRUSS_FAMILY_BOTTOM_CHORD_VERTICAL_PROJECTION_PARAM),
    MEMBER(ETK_TrussVertWeb, VERT_WEB, INVALID), MEMBER(ETK_TrussDiagWeb, DIAG_WEB, INVALID)};
#undef MEMBER
// The row is the number of the kind less one. Rows must stay in the order of the enumeration, and
// only kinds from 1 to 4 may come here.
const MemberParameters& parametersOf(TrussMemberType kind) { return kMembers[int(kind) - 1]; }

}  // namespace

// The drawing in its own measures, not yet those of the base. Both chords and the nodes are
// gathered once, when it is made.
struct TrussElement::Shape {
  std::vector<TrussLine> lines;
  ChordLine top, bottom;      // as drawn
  std::vector<double> nodes;  // where lines end, from the left
  double from = 0, to = 0;

  explicit Shape(std::vector<TrussLine> all) : lines(std::move(all)) {
    std::set<double> ends;
    for (const TrussLine& l : lines) {
      for (const Vec2 p : {l.points.front(), l.points.back()}) ends.insert(p.u);
      if (isChord(l.kind)) {
        auto& points = (l.kind == ETK_TrussTopChord ? top : bottom).points;
        points.insert(points.end(), l.points.begin(), l.points.end());
      }
    }
    for (ChordLine* c : {&top, &bottom})
      std::sort(c->points.begin(), c->points.end(), [](Vec2 a, Vec2 b) { return a.u < b.u; });
    // Ends closer than kShortCurve to the last node kept count as that node, so no member is laid
    // between them.
    for (const double x : ends)
      if (nodes.empty() || x - nodes.back() > geo::kShortCurve) nodes.push_back(x);
    if (!nodes.empty()) from = nodes.front(), to = nodes.back();
  }
};

TrussElement::Shape TrussElement::getShape() const {
  const auto* type = document().find<FamilySymbol>(typeId);
  std::vector<TrussLine> lines = type ? linesOf(*type) : std::vector<TrussLine>();
  const ParameterValue wanted = type ? getParameterValue(*type, BuiltInParameter::TRUSS_HEIGHT) : ParameterValue();
  const double* height = std::get_if<double>(&wanted);
  // Without a usable height the drawing keeps its own size.
  if (!height || !(*height > geo::kShortCurve)) return Shape(std::move(lines));
  double drawn = 0;
  for (const TrussLine& l : lines)
    for (const Vec2 p : l.points) drawn = std::max(drawn, p.v);
  // Heights grow from the zero of the drawing while widths stay: if its highest point is at 4 and
  // the type wants 6, each height is taken 1.5 times. With nothing above zero the factor is 1.
  for (TrussLine& l : lines)
    for (Vec2& p : l.points) p.v *= drawn > 0 ? *height / drawn : 1;
  return Shape(std::move(lines));
}

double TrussElement::getHeight() const {
  const Shape shape = getShape();
  double height = 0;
  // Compares the chords of the scaled drawing at its nodes; profiles and targets of this truss do
  // not count.
  for (const double x : shape.nodes) height = std::max(height, shape.top.at(x) - shape.bottom.at(x));
  return height;
}

// --- where it stands

bool TrussElement::canBeBase(const Curve& curve, const Element& plane) {
  const bool fits = curve.kind() == Curve::Kind::line || curve.kind() == Curve::Kind::arc;
  return fits && curve.isBound() && curve.length() > geo::kShortCurve && liesIn(curve, *plane.getPlane());
}
// Unlike canBeBase this does not ask about the plane, so a base may leave it.
bool TrussElement::allowsCurve(const Curve& curve) const {
  return curve.isBound() && (curve.kind() == Curve::Kind::line || curve.kind() == Curve::Kind::arc) &&
         curve.length() > geo::kShortCurve;
}

// A copy of the plane as it is now, against which followPlane later sees how it moved. The element
// must have a plane.
static WorkPlane planeNow(const Element& plane) {
  const Frame f = *plane.getPlane();
  return {plane.id(), geo::toXYZ(f.origin), geo::toXYZ(f.x), geo::toXYZ(f.y), {}};
}

ElementId TrussElement::create(ADocument& document, const FamilySymbol& type, const Element& plane, const Curve& base) {
  const auto made = document.add<TrussElement>();
  made->typeId = type.id();
  made->base = base;
  made->plane = planeNow(plane);
  const auto* drawnOn = cast<SketchPlane>(&plane);
  // A sketch plane stands on the first element of its support path; if that is no level, the
  // nearest one below the start of the base serves.
  const Element* support = drawnOn && !drawnOn->support.path.empty() ? document.find(drawnOn->support.path[0]) : &plane;
  const auto* level = cast<Level>(support);
  if (!level) level = findLevelBelow(document, base.from().z);
  if (level) made->levelId = level->id();
  return made->id();
}

void TrussElement::followLevel() const {  // on a plane of its own
  const Level* level = base ? document().find<Level>(levelId) : nullptr;
  const double rise = level ? ground_.riseOf(*this, levelId, level->elevation, base->from().z) : 0;
  if (rise != 0) document().edit(*this)->base = base->transformed(geo::Trf::move({0, 0, rise}));
}

// What was taken elsewhere stays there.
void TrussElement::followPlane() const {
  const Element* on = plane ? document().find(plane->planeId) : nullptr;
  const std::optional<Frame> now = on ? on->getPlane() : std::nullopt;
  if (!now || !base) return;
  const Frame before{geo::toVec(plane->origin), geo::toVec(plane->x), geo::toVec(plane->y)};
  const auto same = [](Vec a, Vec b) { return near(a, b, geo::kEqual); };
  if (same(before.origin, now->origin) && same(before.x, now->x) && same(before.y, now->y)) return;
  const auto own = document().edit(*this);
  // A base that followLevel has already lifted into the new plane is not moved twice: if a level
  // goes from 10 to 12 and the base with it, only the remembered plane is renewed below.
  if (liesIn(*base, before) && !liesIn(*base, *now))
    if (const auto back = geo::Trf{before.x, before.y, before.z(), before.origin}.inverse())
      own->base = base->transformed(geo::Trf{now->x, now->y, now->z(), now->origin} * *back);
  own->plane = planeNow(*on);
}

void TrussElement::transform(const geo::Trf& by) {  // in a mirror it leans the other way
  Parent::transform(by);
  // Taken from zero, so an upright truss keeps 0 and does not get -0.
  if (by.mirrors()) angle = 0 - angle;
}

// So far along the base, and above it: upright, but for its angle.
Vec TrussElement::at(double along, double above) const {
  const Curve::Jet here = base->at(base->parameterAt(along));
  // Up is taken square to the base, so a sloping truss stands square to its slope; on a base that
  // leads straight up, north takes its place. With a base along x, an angle of a quarter turn lays
  // the truss towards negative y.
  const Vec way = unit(here.d1), up = Vec{0, 0, 1} - way * way.z;
  const Vec upright = length(up) > geo::kNear ? unit(up) : Vec{0, 1, 0};
  return here.point + (upright * std::cos(angle) + cross(way, upright) * std::sin(angle)) * above;
}

// Lines that lead straight up count their angles from north. All sections lie in the plane of the truss.
double TrussElement::angleOfPost(const Curve& line) const {
  const Vec way = unit(line.to() - line.from()), north{0, 1, 0},
            along = base->at(base->closest(line.from()).parameter).d1;
  // Curves and slanting lines need no correction.
  if (line.kind() != Curve::Kind::line || length(cross(way, {0, 0, 1})) > geo::kParallel) return 0;
  const Vec aside = cross({0, 0, 1}, unit(along));
  // The angle between north and the horizontal normal of the truss: 0 for a truss along x, a
  // quarter turn for one along y. Only the ratio counts for atan2, so a sloping base, which
  // shortens aside, does no harm.
  return std::atan2(dot(aside, cross(way, north)), dot(aside, north));
}

// A top chord lies under its target, a bottom chord on it.
std::optional<double> TrussElement::heightOfTarget(ElementId target, double along, bool isTop) const {
  const Element* e = document().find(target);
  const Vec here = at(along, 0), up = at(along, 1) - here;
  // A truss that lies almost flat cannot reach a height by going up its own plane.
  if (!e || std::abs(up.z) < 0.1) return {};
  const std::optional<Frame> side = e->getSideAt(geo::toXYZ(here), !isTop);
  // The rise is vertical, but the result is measured in the leaning plane: with up.z at 0.5, a
  // side 3 higher is reached after 6.
  return side ? std::optional((side->origin.z - here.z) / up.z) : std::nullopt;
}

// --- its members

// Where the line of a beam goes: through these points along and above the base.
static Curve curveThrough(const std::vector<Vec>& points) {
  const Vec from = points.front(), to = points.back(), on = points[points.size() / 2];
  // The cross product divided by the distance of the ends is how far the middle point bulges out;
  // below kNear the line counts as straight.
  const bool isStraight = points.size() == 2 || length(cross(on - from, to - from)) < geo::kNear * distance(from, to);
  return isStraight ? evenLine(from, to) : Curve::arc(from, to, on);
}

std::vector<BeamHolder::Stretch> TrussElement::layOut() const {
  const Shape shape = getShape();
  std::vector<Stretch> all;
  if (shape.lines.empty() || !base || shape.to - shape.from < geo::kShortCurve) return all;
  // Drawn from -10 to 10 on a base of 40, the stretch is 2, and x = 0 comes to lie at 20.
  const double span = base->length(), stretch = span / (shape.to - shape.from);
  // The bearing chord begins on the base: its height at the left end becomes zero for the whole
  // truss.
  const double foot = (bearingChord == TrussChordLocation::Top ? shape.top : shape.bottom).at(shape.from);
  // The chord that does not bear may begin further in, and takes along what ends at it.
  const double inset = std::min(otherChordInset, 0.45 * span);
  // Places beyond the inset move to its edge, the others stay. A span of 20 and a wish of 12 give
  // an inset of 9, so the chord runs from 9 to 11; the cap also keeps the bounds of clamp in
  // order.
  const auto alongOf = [&](double x, bool isTop) {
    const double cut = isTop == (bearingChord == TrussChordLocation::Top) ? 0 : inset;
    return std::clamp((x - shape.from) * stretch, cut, span - cut);
  };
  // A profile goes before a target, and a target before the drawing. Where the target offers no
  // side at this place, the drawn height stands in for that place alone.
  const auto chordAt = [&](double x, bool isTop) {  // as it is here
    const Arr<XYZ>& profile = isTop ? topProfile : bottomProfile;
    ChordLine drawn;
    for (const XYZ& p : profile) drawn.points.push_back({p.get_X(), p.get_Z()});
    if (!drawn.points.empty()) return drawn.at(alongOf(x, isTop));
    const auto held = heightOfTarget(isTop ? topTargetId : bottomTargetId, alongOf(x, isTop), isTop);
    return held.value_or((isTop ? shape.top : shape.bottom).at(x) - foot);
  };
  // With chords drawn at 0 and 4, an end at 3 has a share of 0.75; if they are at 0 and 6 here, it
  // comes to 4.5. Places along the base are blended alike, so webs follow the inset. Where the
  // chords meet, the lower one counts.
  const auto placeOf = [&](Vec2 p) {  // a web keeps its share of the height between the chords
    const double low = shape.bottom.at(p.u), high = shape.top.at(p.u);
    const double share = high - low > geo::kNear ? (p.v - low) / (high - low) : 0;
    const auto between = [&](double below, double above) { return below * (1 - share) + above * share; };
    return at(between(alongOf(p.u, false), alongOf(p.u, true)), between(chordAt(p.u, false), chordAt(p.u, true)));
  };
  // Lines were found, so the type exists and may be dereferenced below.
  const auto* type = document().find<FamilySymbol>(typeId);
  const ElementId usual = firstBeamType(document());
  for (const TrussLine& line : shape.lines) {
    const bool isTop = line.kind == ETK_TrussTopChord, isOfChord = isChord(line.kind);
    // Only its beams are left out; webs still end where the chord would be.
    if (isOfChord && !(isTop ? hasTopChord : hasBottomChord)) continue;
    const MemberParameters& own = parametersOf(line.kind);
    const ParameterValue chosen = getParameterValue(*type, own.type), turn = getParameterValue(*type, own.angle);
    Stretch member{{line.id, 0},
                   {},
                   usual,
                   isOfChord ? StructuralInstanceUsage::TrussChord : StructuralInstanceUsage::TrussWeb,
                   true};
    if (const auto* id = std::get_if<ElementId>(&chosen); id && document().find(*id)) member.typeId = *id;
    if (const auto* radians = std::get_if<double>(&turn)) member.turn = *radians;
    // Overrides the usual value only if the type holds a number. Webs have no height parameter and
    // keep theirs.
    const auto say = [&]<class T>(T& usual, BuiltInParameter id) {
      const ParameterValue said = id == BuiltInParameter::INVALID ? ParameterValue() : getParameterValue(*type, id);
      if (const int* number = std::get_if<int>(&said)) usual = T(*number);
    };
    say(member.usualModel.start, own.start), say(member.usualModel.end, own.end);
    say(member.usualModel.height, own.height);
    const bool isDrawnAnew = isOfChord && !((isTop ? topProfile : bottomProfile).empty() &&
                                            (isTop ? topTargetId : bottomTargetId) == ElementId());
    std::vector<Vec> points;
    if (isDrawnAnew) {  // from node to node, as far as it goes on straight
      const auto [low, high] = std::minmax(line.points.front().u, line.points.back().u);
      for (const double x : shape.nodes)
        if (x >= low - geo::kNear && x <= high + geo::kNear) {
          const Vec node = at(alongOf(x, isTop), chordAt(x, isTop));
          if (points.empty() || distance(points.back(), node) > geo::kShortCurve) points.push_back(node);
        }
      std::size_t first = 0;
      // A piece ends where the next step leaves its direction, or at the last point. Nodes at 0,
      // 5, 10 and 15 with a bend at 10 give pieces from 0 to 10 and from 10 to 15.
      for (std::size_t i = 1; i < points.size(); ++i) {
        const bool goesOn = i + 1 < points.size() &&
                            length(cross(unit(points[i + 1] - points[i]), unit(points[i] - points[first]))) < 1e-4;
        if (goesOn) continue;
        member.line = evenLine(points[first], points[i]);
        all.push_back(member);
        // Pieces of one line share its id, so the count tells their places apart.
        ++member.place.piece, first = i;
      }
      continue;
    }
    if (isOfChord) {
      for (const Vec2 p : line.points) points.push_back(at(alongOf(p.u, isTop), p.v - foot));
      // On a round base two points would give a straight chord; a point halfway makes it an arc.
      if (points.size() == 2 && base->kind() != Curve::Kind::line)
        points.insert(points.begin() + 1, at((alongOf(line.points[0].u, isTop) + alongOf(line.points[1].u, isTop)) / 2,
                                             (line.points[0].v + line.points[1].v) / 2 - foot));
    } else points = {placeOf(line.points.front()), placeOf(line.points.back())};
    // The inset can push both ends of a member together; nothing is laid then.
    if (distance(points.front(), points.back()) < geo::kShortCurve) continue;
    member.line = curveThrough(points);
    if (member.line.kind() != Curve::Kind::line && base->kind() == Curve::Kind::line)
      member.angle = -geo::kPi / 2;  // it stands up
    if (!isOfChord) member.angle += angleOfPost(member.line);
    all.push_back(std::move(member));
  }
  return all;
}

void TrussElement::regenerate(ADocument& document) const {
  // The base must be in place before layOut, which measures everything from it.
  followLevel();
  if (!document.isModifiable()) return;
  followPlane();
  layBeams(layOut());
}

std::vector<Curve> TrussElement::getLines() const {
  std::vector<Curve> all;
  // Taken from a fresh layout, not from the beams that are held.
  for (const Stretch& s : layOut()) all.push_back(s.line);
  return all;
}
geo::Extent TrussElement::getExtent() const {
  geo::Extent box;
  for (const Curve& c : getLines()) box.add(c);
  return box;
}

TrussMemberType TrussElement::kindOf(const HeldBeam& member) const {
  const Shape shape = getShape();
  for (const TrussLine& line : shape.lines)
    if (line.id == member.place.line) return line.kind;
  // The family no longer has the line for which the beam was laid.
  return ETK_Unknown;
}

// --- chords that follow others, or are drawn

Err TrussElement::attachChord(ElementId target, TrussChordLocation chord, bool removesProfile) {
  const bool isTop = chord == TrussChordLocation::Top;
  const Element* e = document().find(target);
  if (!e || !base || !isMember(chord) || cast<HeldBeam>(e)) return Err::Failed;
  // Tried at the middle of the base only. Nothing is changed until all checks have passed.
  if (!heightOfTarget(target, base->length() / 2, isTop)) return Err::Failed;
  Arr<XYZ>& profile = isTop ? topProfile : bottomProfile;
  if (!profile.empty() && !removesProfile) return Err::Failed;
  // A profile left here would win over the target in chordAt.
  profile = {};
  (isTop ? topTargetId : bottomTargetId) = target;
  return Err::None;
}
Err TrussElement::detachChord(TrussChordLocation chord) {
  ElementId& target = chord == TrussChordLocation::Top ? topTargetId : bottomTargetId;
  if (target == ElementId()) return Err::Failed;
  // From now on the chord is as the family draws it, unless it has a profile.
  target = {};
  return Err::None;
}

// In the truss's own plane, in one row from end to end, never back.
std::optional<Arr<XYZ>> TrussElement::readProfile(const std::vector<Curve>& chord) const {
  if (!base || base->kind() != Curve::Kind::line) return {};
  const geo::Chains chains = geo::chainsOf(chord);
  // One open row without branches is required; the curves may come in any order.
  if (chains.forked || chains.all.size() != 1 || chains.all[0].closed) return {};
  const Vec from = at(0, 0), way = unit(base->to() - base->from()), up = at(0, 1) - from, side = cross(way, up);
  Arr<XYZ> points;
  for (const geo::Step& s : chains.all[0].steps) {
    std::vector<Vec> drawn = chord[std::size_t(s.curve)].tessellate();
    if (s.back) std::reverse(drawn.begin(), drawn.end());
    for (const Vec p : drawn) {
      if (std::abs(dot(p - from, side)) > geo::kNear * 10) return {};
      // Along the base and above it, as chordAt reads X and Z.
      points.appendOne(XYZ(dot(p - from, way), 0, dot(p - from, up)));
    }
  }
  // The chord may be drawn from either end, but is kept from the start of the base.
  if (points[0].get_X() > points[points.size() - 1].get_X()) std::reverse(points.begin(), points.end());
  // Equal places are fine: neighbouring curves repeat their common point, and a chord may step
  // straight up.
  for (int i = 1; i < points.size(); ++i)
    if (points[i].get_X() < points[i - 1].get_X() - geo::kNear) return {};
  const bool reaches = std::abs(points[0].get_X()) < 0.01 &&
                       std::abs(points[points.size() - 1].get_X() - base->length()) < 0.01;
  return reaches ? std::optional(points) : std::nullopt;
}
bool TrussElement::canHaveProfile(const std::vector<Curve>& top, const std::vector<Curve>& bottom) const {
  if (top.empty() && bottom.empty()) return false;
  // An empty chord means that this one is left as it is, so one of the two is enough.
  const auto fits = [&](const std::vector<Curve>& chord) { return chord.empty() || readProfile(chord); };
  return fits(top) && fits(bottom);
}
void TrussElement::setProfile(const std::vector<Curve>& top, const std::vector<Curve>& bottom) {
  // Ask canHaveProfile first, as the result is dereferenced. The target goes, so a chord has
  // either a profile or a target.
  if (!top.empty()) topProfile = *readProfile(top), topTargetId = {};
  if (!bottom.empty()) bottomProfile = *readProfile(bottom), bottomTargetId = {};
}

// --- what users read and set of it

static double getSpan(const TrussElement& t) { return t.base ? t.base->length() : 0; }
static double getInset(const TrussElement& t) { return t.otherChordInset; }
static void setInset(TrussElement& t, double inset) {
  // Written so that NaN is refused too; without a base the span is 0 and no inset fits. layOut
  // caps the value again, as the base may become shorter later.
  if (!(inset >= 0 && inset < getSpan(t) / 2)) throw ArgumentException("The chord cannot begin there.", "value");
  t.otherChordInset = inset;
}
static std::optional<ElementId> getReferenceLevel(const TrussElement& t) { return t.levelId; }
template<int end> static std::optional<double> getEndHeight(const TrussElement& t) {
  const Level* level = t.document().find<Level>(t.levelId);
  // Measured from the reference level; without a level or a base there is no height.
  return level && t.base ? std::optional((end ? t.base->to() : t.base->from()).z - level->elevation) : std::nullopt;
}
template<int end> static void setEndHeight(TrussElement& t, double height) {
  const Curve& line = *t.base;
  if (line.kind() != Curve::Kind::line) throw ArgumentException("The truss cannot end at this height.", "value");
  // Needs a height to start from, thus a level and a base. An end at 12 that is to be at 15 goes
  // up by 3, and the other end stays.
  const Vec up{0, 0, height - *getEndHeight<end>(t)};
  t.base = Curve::line(end ? line.from() : line.from() + up, end ? line.to() + up : line.to());
}
void TrussElement::properties(Properties<TrussElement>& p) {
  using enum BuiltInParameter;
  p.add<&getSpan>(TRUSS_LENGTH);
  p.add<&getSpan>(TRUSS_ELEMENT_SPAN_PARAM);
  p.add<&TrussElement::getHeight>(TRUSS_HEIGHT);
  p.add<&getInset, &setInset>(TRUSS_NON_BEARING_OFFSET_PARAM);
  p.add<&getReferenceLevel>(TRUSS_ELEMENT_REFERENCE_LEVEL_PARAM);
  p.add<&getEndHeight<0>, &setEndHeight<0>>(TRUSS_ELEMENT_END0_ELEVATION);
  p.add<&getEndHeight<1>, &setEndHeight<1>>(TRUSS_ELEMENT_END1_ELEVATION);
}

}  // namespace Vantrel::Engine
