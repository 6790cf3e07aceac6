/*
 * Creates dimensions from references and works out where their witnesses stand, reading the
 * geometry anew at each call. A witness is reduced to one number by getPosition: an offset along a
 * direction for LinearDimString, an angle for AngularDim, and an angle on the measured circle for
 * ArcLengthDim. Points, arcs and segment middles are derived from that number. ArcLengthDim reuses
 * the frame, traces and takeSides of AngularDim but overrides getPosition and getPivot beneath
 * them. RadialDim reads a radius straight from its arc. A reference that leads nowhere shows up as
 * an empty optional, which the callers pass on.
 */
#include "engine/dimensions/kinds.h"
#include "engine/dimensions/DimensionStyle.h"
#include "engine/dimensions/fitting.h"
#include "engine/document/ADocument.h"
#include "engine/solids/extent.h"
#include "engine/solids/feature.h"
#include "engine/views/DBView.h"

namespace Vantrel::Engine {

using geo::Vec;

// An empty path or a vanished element gives an empty feature, so callers can ask it for a position
// or a shape without testing for null first.
static geo::Feature featureOf(const ADocument& document, const geo::Reference& r) {
  const Element* e = r.path.empty() ? nullptr : document.find(r.path[0]);
  return e ? e->getFeature(r) : geo::Feature();
}
// What could not be made leaves nothing behind.
static ElementId madeOrNot(const Dimension& made, bool isGood) {
  // The id is read first, because the reference must not be used once its element is removed.
  const ElementId id = made.id();
  if (isGood) return id;
  made.document().remove({id});
  return {};
}

// --- LinearDimString

ElementId LinearDimString::create(ADocument& document, const geo::Line& line, const References& references,
                                  ElementId viewId) {
  // Pairs each reference with its offset along the line, so that witnesses can be stored in the
  // order in which they stand, whatever order the caller gave.
  std::vector<std::pair<double, const geo::Reference*>> found;
  for (const geo::Reference& r : references)
    if (const auto at = featureOf(document, r).position(line.direction)) found.push_back({*at, &r});
  std::stable_sort(found.begin(), found.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
  const auto isSame = [](const auto& a, const auto& b) { return a.first == b.first && *a.second == *b.second; };
  // Drops a repeated reference only if its position is equal, too. Two different references at one
  // position both stay: align needs that, as its two witnesses coincide.
  found.erase(std::unique(found.begin(), found.end(), isSame), found.end());
  // One witness bounds no segment. Leaving here, before the style is looked up, keeps the document
  // unchanged.
  if (found.size() < 2) return {};
  const ElementId style = DimensionStyle::getOrCreateDefault(document, DimensionStyleType::Linear);
  const auto made = document.add<LinearDimString>();
  made->typeId = style;
  made->origin = geo::toXYZ(line.origin);
  made->direction = geo::toXYZ(line.direction);
  made->ownerViewId = viewId;
  for (const auto& [at, reference] : found) made->witnesses.appendOne({*reference});
  return made->id();
}

// Square to a plane, or to a line in the plane of a view.
static std::optional<Vec> acrossOf(const geo::Feature& feature, const std::optional<geo::Frame>& view) {
  // A plane counts in a view only if it stands upright there, its normal square to that of the
  // view. A line needs a view: with the view's normal (0,0,1) and a line along (1,0,0) the result
  // is (0,1,0), in the view and square to the line.
  const auto* plane = feature.as<geo::Frame>();
  if (plane)
    return !view || std::abs(dot(plane->z(), view->z())) < geo::kNear ? std::optional(plane->z()) : std::nullopt;
  const auto line = view ? feature.traceIn(view->z()) : std::nullopt;
  return line ? std::optional(cross(view->z(), line->direction)) : std::nullopt;
}
// Measures both references along one direction, taken from the first if it has one, else from the
// second. With the first at 5 and the second at 2, way is 3 and the second goes 3 along across.
// The dimension is created after the move, so it sorts and stores what stands there then.
ElementId LinearDimString::align(const DBView& view, const geo::Reference& first, const geo::Reference& second) {
  ADocument& document = view.document();
  const geo::Feature there = featureOf(document, first), here = featureOf(document, second);
  auto across = acrossOf(there, view.getPlane());
  if (!across) across = acrossOf(here, view.getPlane());
  if (!across || !there.position(*across) || !here.position(*across) || first == second) return {};
  const double way = *there.position(*across) - *here.position(*across);
  // What is already in line is not moved, so a pinned element can still be aligned if it stands
  // there.
  if (std::abs(way) > geo::kEqual) {
    const auto [e, end, axis] = getMover(*document.find(second.path[0]), second, {*across});
    if (e->pinned || !e->canBeMoved()) return {};
    // A mover without an end goes as a whole; otherwise just that end of its line is stretched or
    // shortened.
    if (end < 0) moveEach(document, {{e->id(), geo::Trf::move(*across * way)}});
    else if (!stretch(*e, end, *across * way)) return {};
  }
  const ElementId id = create(document, {*there.point(), *across}, {first, second}, view.id());
  const auto made = document.edit(document.at<LinearDimString>(id));
  // The one segment is locked and its distance set to exactly 0, whatever rounding the move has
  // left.
  made->setSegLocked(0, true);
  made->witnesses[0].distance = 0;
  return id;
}

std::optional<geo::Curve> LinearDimString::getDrawnCurve() const {
  return geo::Curve::unboundLine(geo::toVec(origin), geo::toVec(direction));
}
// Asks the measured feature first. If that has no position along the direction, the part may be a
// leaning or filled end face, and the end of its line stands in for it.
std::optional<double> LinearDimString::getPosition(int witness) const {
  const geo::Reference& part = witnesses[witness].reference;
  const Vec along = geo::toVec(direction);
  if (const auto position = getMeasured(part).position(along)) return position;
  const Element* e = document().find(witnesses[witness].elementId());
  return e ? getEndOfLine(*e, part, along) : std::nullopt;
}
// Positions count from the zero point of the model, not from origin, hence the subtraction. With
// origin (2,7,0), direction (1,0,0) and position 5 the point is (5,7,0). The direction must have
// unit length for this.
std::optional<Vec> LinearDimString::getPoint(int witness) const {
  const auto position = getPosition(witness);
  const Vec along = geo::toVec(direction), start = geo::toVec(origin);
  return position ? std::optional(start + along * (*position - dot(start, along))) : std::nullopt;
}
// Segment i lies between witnesses i and i + 1; if either has lost its place there is no middle.
std::optional<Vec> LinearDimString::getSegOrigin(int segment) const {
  const auto from = getPoint(segment), to = getPoint(segment + 1);
  return from && to ? std::optional((*from + *to) / 2) : std::nullopt;
}
geo::Extent LinearDimString::getExtent() const {
  geo::Extent around;
  for (int i = 0; i < witnesses.size(); ++i)
    if (const auto point = getPoint(i)) around.add(*point);
  return around;
}

// Follows measured planes that were turned together. It acts only if the first witness is a plane
// that can no longer be measured along the drawn direction, and if every witness can be measured
// along that plane's normal; otherwise the direction stays.
void LinearDimString::turnWithMeasured() const {
  const Vec drawn = geo::toVec(direction);
  const auto isSquareTo = [&](const Vec& way) {
    return std::all_of(witnesses.begin(), witnesses.end(),
                       [&](const Witness& w) { return getMeasured(w.reference).position(way).has_value(); });
  };
  const geo::Feature first = witnesses.empty() ? geo::Feature() : getMeasured(witnesses[0].reference);
  const auto* plane = first.as<geo::Frame>();
  if (!plane || first.position(drawn) || !isSquareTo(plane->z())) return;
  const auto own = document().edit(*this);
  // Of the two normals the one nearer to the old direction is taken, so the string keeps its
  // sense. Drawn along (1,0,0) with a normal of (-0.8,0.6,0), it becomes (0.8,-0.6,0).
  own->direction = geo::toXYZ(dot(plane->z(), drawn) < 0 ? -plane->z() : plane->z());
  own->remembers = false;  // nobody has moved them aside
}

// --- AngularDim

void AngularDim::draw(const geo::Ellipse& arc) {
  // The ends of the arc are not stored: they are found again from the witnesses. The axes matter
  // beyond drawing, since the angles of getPosition count from xVec towards yVec.
  center = geo::toXYZ(arc.frame.origin);
  xVec = geo::toXYZ(arc.frame.x);
  yVec = geo::toXYZ(arc.frame.y);
  radius = arc.rx;
}

// A trace is an endless line; backwards chooses which of its two directions counts, and so which
// of the angles at the crossing is measured.
std::optional<geo::Line> AngularDim::getTrace(int witness) const {
  if (witness >= witnesses.size()) return {};  // some files lack one
  auto trace = getMeasured(witnesses[witness].reference).traceIn(getFrame().z());
  if (trace && witnesses[witness].backwards) trace->direction = -trace->direction;
  return trace;
}

// In radians from x towards y, between -pi and pi. Parts of the way that point out of the plane
// drop out, and its length does not matter.
static double angleOf(const geo::Frame& frame, const Vec& way) {
  return std::atan2(dot(way, frame.y), dot(way, frame.x));
}

// Only the direction counts, not where the line lies; whether the two lines cross is for getPivot
// to tell.
std::optional<double> AngularDim::getPosition(int witness) const {
  const auto trace = getTrace(witness);
  return trace ? std::optional(angleOf(getFrame(), trace->direction)) : std::nullopt;
}

// Solves for the point of line a that lies on line b, in the plane of the frame. With a through
// (0,0) along (1,0) and b through (3,-1) along (0,1), turn is 1 and along is 3, so they cross at
// (3,0). Nearly parallel lines would divide by almost zero and give none.
std::optional<Vec> AngularDim::getPivot() const {
  const auto a = getTrace(0), b = getTrace(1);
  if (!a || !b) return {};
  const geo::Frame frame = getFrame();
  const auto flat = [&](const Vec& way) { return geo::Vec2{dot(way, frame.x), dot(way, frame.y)}; };
  const double turn = cross(flat(a->direction), flat(b->direction));
  if (std::abs(turn) < geo::kParallel) return {};
  const double along = cross(frame.in(b->origin) - frame.in(a->origin), flat(b->direction)) / turn;
  return frame.at(frame.in(a->origin) + flat(a->direction) * along);
}

// The first witness belongs to the start of the arc, the second to its end. The witnesses must not
// be turned yet, as getPosition already takes backwards into account.
bool AngularDim::takeSides(const geo::Curve& arc) {
  for (const int i : {0, 1}) {
    const auto at = getPosition(i);
    if (!at) return false;
    const double wanted = angleOf(getFrame(), (i ? arc.to() : arc.from()) - geo::toVec(center));
    // The remainder brings the difference between -180 and 180 degrees: 170 against -170 is 20
    // apart, not 340, and stays. A line at 0 with an arc end at 170 is more than 90 off and gets
    // turned.
    witnesses[i].backwards = std::abs(std::remainder(*at - wanted, 2 * geo::kPi)) > geo::kPi / 2;
  }
  return getPivot().has_value();
}

// The frame and both witnesses must be set before takeSides, which measures with them. The arc
// must hold an ellipse, as std::get throws for other shapes.
ElementId AngularDim::create(ADocument& document, const geo::Curve& arc, const geo::Reference& first,
                             const geo::Reference& second, ElementId viewId) {
  const ElementId style = DimensionStyle::getOrCreateDefault(document, DimensionStyleType::Angular);
  const auto made = document.add<AngularDim>();
  made->typeId = style;
  made->ownerViewId = viewId;
  made->draw(std::get<geo::Ellipse>(arc.shape()));
  for (const geo::Reference* r : {&first, &second}) made->witnesses.appendOne({*r});
  return madeOrNot(*made, made->takeSides(arc));
}

// The arc is drawn about the present pivot, not the stored center, so it follows the elements.
// Arcs run upwards in angle, so a negative turn starts at the second witness: from 90 with a turn
// of -60 it runs from 30 to 90 degrees.
std::optional<geo::Curve> AngularDim::getDrawnCurve() const {
  const auto from = getPosition(0), to = getPosition(1);
  const auto pivot = getPivot();
  if (!from || !to || !pivot) return {};
  const double turn = getApart(*from, *to), start = turn < 0 ? *to : *from;
  geo::Frame frame = getFrame();
  frame.origin = *pivot;
  return geo::Curve::arc(frame, radius, start, start + std::abs(turn));
}
std::optional<Vec> AngularDim::getSegOrigin(int) const {
  const auto arc = getDrawnCurve();
  return arc ? std::optional(arc->at((arc->start() + arc->end()) / 2).point) : std::nullopt;
}

// --- ArcLengthDim

ElementId ArcLengthDim::create(ADocument& document, const geo::Curve& drawn, const geo::Reference& arc,
                               const geo::Reference& first, const geo::Reference& second, ElementId viewId) {
  // The linear style is used, as the value is a length, though it is laid out as an angle.
  const ElementId style = DimensionStyle::getOrCreateDefault(document, DimensionStyleType::Linear);
  const auto made = document.add<ArcLengthDim>();
  made->typeId = style;
  made->ownerViewId = viewId;
  made->draw(std::get<geo::Ellipse>(drawn.shape()));
  // Must be set before takeSides, whose calls to getPosition and getPivot end up in the overrides
  // of this class, and these need the arc.
  made->arc = arc;
  for (const geo::Reference* r : {&first, &second}) made->witnesses.appendOne({*r});
  return madeOrNot(*made, made->takeSides(drawn));
}

// The arc comes first, so the references of the witnesses stand one place later than in the
// witnesses themselves.
std::vector<geo::Reference> ArcLengthDim::getReferences() const {
  std::vector<geo::Reference> all = Parent::getReferences();
  all.insert(all.begin(), arc);
  return all;
}
// Accepts a circle in a plane parallel to that of the dimension, even with its normal reversed.
// Anything else counts as lost.
std::optional<geo::Ellipse> ArcLengthDim::getArc() const {
  const geo::Feature feature = getMeasured(arc);
  const auto* found = feature.as<geo::Ellipse>();
  const bool liesHere = found && length(cross(found->frame.z(), getFrame().z())) < geo::kNear;
  return liesHere ? std::optional(*found) : std::nullopt;
}

// Where the witness crosses the arc, on the side to which it looks.
std::optional<double> ArcLengthDim::getPosition(int witness) const {
  const auto trace = getTrace(witness);
  const auto circle = getArc();
  if (!trace || !circle) return {};
  const geo::Frame frame = getFrame();
  const Vec way = trace->direction, toLine = trace->origin - circle->frame.origin;
  // The foot is the point of the line nearest to the middle of the circle. With radius 5 and a
  // foot 3 away, half is 16, so the crossing lies 4 further along the way. A negative half means
  // that the line misses the circle. The full circle counts, not the ends of the arc.
  const Vec inPlane = toLine - frame.z() * dot(toLine, frame.z()), foot = inPlane - way * dot(inPlane, way);
  const double half = circle->rx * circle->rx - dot(foot, foot);
  return half < 0 ? std::nullopt : std::optional(angleOf(frame, foot + way * std::sqrt(half)));
}
// Relates angles to lengths: 1.5 radians on a radius of 2 are a length of 3.
double ArcLengthDim::getScale() const {
  const auto circle = getArc();
  return circle ? circle->rx : 1;
}
// The middle of the measured circle, not where the witnesses cross, so parallel witnesses are
// allowed here.
std::optional<Vec> ArcLengthDim::getPivot() const {
  const auto circle = getArc();
  return circle ? std::optional(circle->frame.origin) : std::nullopt;
}

// --- RadialDim

ElementId RadialDim::create(ADocument& document, const geo::Reference& arc, const XYZ& origin, ElementId viewId) {
  // Tested before anything is added, so a refusal leaves nothing to remove.
  if (!featureOf(document, arc).as<geo::Ellipse>()) return {};
  const ElementId style = DimensionStyle::getOrCreateDefault(document, DimensionStyleType::Radial);
  const auto made = document.add<RadialDim>();
  made->typeId = style;
  made->arc = arc;
  made->origin = origin;
  made->ownerViewId = viewId;
  return made->id();
}
std::optional<double> RadialDim::getSegValue(int segment) const {
  const geo::Feature feature = getMeasured(arc);
  const auto* found = feature.as<geo::Ellipse>();
  return found && segment == 0 ? std::optional(found->rx) : std::nullopt;
}
// The reference may lead to an element whose part was made by another one, so the curve is asked
// of the maker.
const Element* RadialDim::getHeld() const {
  const Element* e = arc.path.empty() ? nullptr : document().find(arc.path[0]);
  const Element* maker = e ? &getMaker(*e, arc) : nullptr;
  return maker && maker->getCurve() && maker->getCurve()->kind() == geo::Curve::Kind::arc ? maker : nullptr;
}
// A lost arc is compared with place itself and so does not count as moved.
bool RadialDim::hasBeenMoved() const { return std::abs(getSegValue(0).value_or(place) - place) > geo::kEqual; }

std::optional<geo::Curve> RadialDim::getDrawnCurve() const {
  const geo::Feature feature = getMeasured(arc);
  const auto* found = feature.as<geo::Ellipse>();
  if (!found) return {};
  const geo::Frame& frame = found->frame;
  // The origin is dropped into the plane of the arc, as it may lie above it. For an arc about
  // (0,0,0) with radius 2 and an origin at (3,4,9), out is (0.6,0.8,0) and the line ends at
  // (1.2,1.6,0). An origin over the middle gives no direction, so x is used.
  const Vec way = geo::toVec(origin) - frame.origin, flat = way - frame.z() * dot(way, frame.z());
  const Vec out = length(flat) > geo::kNear ? unit(flat) : frame.x;
  return geo::Curve::line(frame.origin, frame.origin + out * found->rx);
}

}  // namespace Vantrel::Engine
