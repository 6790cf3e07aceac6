// How bars show: as dots where a view cuts them, as lines where they stick out or lie in front of all else, and as
// solids where a view in space asks for them.
#include "engine/drawing/Notes.h"
#include "engine/reinforcement/BarSet.h"
#include "engine/reinforcement/Region.h"
#include "engine/solids/extent.h"
#include "engine/solids/make.h"
#include "engine/views/DBView.h"

namespace Vantrel::Engine {

using geo::Vec, geo::Vec2;

// Taking the view out before adding it keeps each id in the list once, however often it is set.
static void setNamed(Arr<ElementId>& views, ElementId view, bool is) {
  views.removeIf([&](ElementId id) { return id == view; });
  if (is) views.appendOne(view);
}
bool Rebar::isInFrontIn(const DBView& view) const { return isInArr(inFrontIn, view.id()); }
void Rebar::setInFrontIn(const DBView& view, bool is) { setNamed(inFrontIn, view.id(), is); }
bool Rebar::isSolidIn(const DBView& view) const { return isInArr(solidIn, view.id()); }
void Rebar::setSolidIn(const DBView& view, bool is) { setNamed(solidIn, view.id(), is); }

// --- shapes

static geo::Rep linesOf(std::span<const BarPiece> pieces) {
  geo::Rep rep;
  for (geo::Curve& c : curvesOf(pieces)) rep.nodes.push_back({std::move(c)});
  return rep;
}

// As thick as it is.
static geo::Rep tubeOf(std::span<const BarPiece> pieces, double diameter) {
  const std::vector<geo::Curve> curves = curvesOf(pieces);
  geo::CurveLoop path;
  for (const geo::Curve& c : curves) path.append(c);
  // The circle has to stand square to the path where the path begins, so its normal is the tangent
  // there. There must be at least one piece, or curves[0] does not exist.
  const Vec along = unit(curves[0].at(curves[0].start()).d1);
  geo::CurveLoop circle;
  circle.append(geo::Curve::arc(geo::Frame::onNormal(curves[0].from(), along), diameter / 2).unbound());
  return {{geo::Node{geo::sweep(path, {&circle, 1})}}};
}

// All bars share the shape of the first one.
static geo::RepPtr repeated(const BarSet& set, geo::Rep first) {
  // One shape is held in memory for the whole set, and each bar is an instance that only moves it
  // along the axis. So a set of 200 bars costs one sweep, not 200.
  const auto shared = std::make_shared<const geo::Rep>(std::move(first));
  geo::Rep all;
  int number = 0;
  set.layout.eachBar(set.size.diameter, [&](double at) {
    // The id here is the bar's place in the order of eachBar, from 0, and not that of an element
    // in the document.
    all.nodes.push_back({geo::Instance{ElementId(number++), {}, geo::Trf::move(set.getAxis() * at), shared}});
  });
  return std::make_shared<const geo::Rep>(std::move(all));
}

geo::RepPtr Rebar::getGeometry() const {
  const BarSet set(*this);
  return set.bar ? repeated(set, linesOf(set.getPieces())) : nullptr;
}

geo::RepPtr Rebar::getShapeIn(const DBView& view) const {
  const bool isSolid = isSolidIn(view);
  const Element* host = document().find(hostId);
  // A host that the view shows hides its bars, so there is nothing to draw unless they stick out
  // or are wanted as solids. Without a host they show as lines.
  if (!isSolid && !sticksOut && host && view.shows(*host)) return nullptr;
  if (!isSolid) return getGeometry();
  const BarSet set(*this);
  return set.bar ? repeated(set, tubeOf(set.getPieces(), set.size.diameter)) : nullptr;
}

geo::Extent Rebar::getExtent() const {
  geo::Extent around;
  const BarSet set(*this);
  if (!set.bar) return around;
  const auto reach = [&](Vec way) { return set.getReach(way); };
  // The reach is the furthest point along a direction, so the lower bounds come from asking
  // backwards and negating. Bars from x = 2 to x = 5 reach -2 along -x, which gives 2.
  around.add(Vec{-reach({-1, 0, 0}), -reach({0, -1, 0}), -reach({0, 0, -1})});
  around.add(Vec{reach({1, 0, 0}), reach({0, 1, 0}), reach({0, 0, 1})});
  return around;
}

// --- notes

namespace {
// The dots of cut bars, as one area on the paper.
class Dots {
  Notes& notes_;
  std::vector<geo::Region> all_;
public:
  explicit Dots(Notes& notes) : notes_(notes) {}
  void add(Vec at, double diameter) {
    const Vec seen = notes_.look.see(at);
    const geo::Vec2 min = notes_.look.min, max = notes_.look.max;
    // Only the middle counts: a dot on the edge of the view is drawn whole or not at all.
    if (seen.x < min.u || seen.y < min.v || seen.x > max.u || seen.y > max.v) return;
    const Vec2 middle = notes_.look.onPaper(seen);
    constexpr int kCorners = 12;
    // On paper a dot is never less than 0.35 mm wide, or it would vanish at small scales. A bar of
    // 10 mm at 1:50 would be 0.2 mm and is drawn as 0.35; at 1:20 it has its own 0.5 mm.
    const double radius = std::max(diameter / notes_.look.scale, 0.35 * kMillimetre) / 2;
    geo::Region dot;
    for (int i = 0; i < kCorners; ++i) {
      const double angle = 2 * geo::kPi * i / kCorners;
      dot.outer.push_back({middle + Vec2{std::cos(angle), std::sin(angle)} * radius});
    }
    all_.push_back(std::move(dot));
  }
  void draw(const Pen& pen) const {
    if (!all_.empty()) notes_.paper.area({.color = pen.color, .category = pen.category}, all_);
  }
};
}  // namespace

// A cheap test with the box around the bars, to spare the work of cutting each. It may say yes
// where no bar is met, and eachCut then finds nothing.
static bool isCutting(const Notes& notes, const Element& bars) {
  if (!notes.look.cuts) return false;
  const geo::Extent around = bars.getExtent();
  if (around.isEmpty()) return false;
  const Vec up = notes.look.plane.z();
  // The width of the box along the view's normal. With a width of 4, a plane 1.5 from the middle
  // of the box is within the half of 2 and cuts it; one at 3 does not.
  const double most = std::abs(up.x) * (around.max.x - around.min.x) + std::abs(up.y) * (around.max.y - around.min.y) +
                      std::abs(up.z) * (around.max.z - around.min.z);
  return std::abs(notes.look.plane.height((around.min + around.max) / 2)) <= most / 2 + geo::kNear;
}

// Of a set, those bars that the view sees; where they cover each other, one.
static void drawInFront(Notes& notes, const BarSet& set, const Pen& pen) {
  const BarPieces pieces = set.getPieces();
  const std::vector<geo::Curve> curves = curvesOf(pieces);
  // How far one unit along the axis goes on paper. It is zero when the view looks along the axis.
  const Vec2 origin = notes.at({}), step = notes.at(set.getAxis()) - origin;
  std::optional<double> last;
  set.layout.eachBar(set.size.diameter, [&](double at) {
    // Measured from the last bar drawn, not the last one visited, so a dense set thins out evenly.
    // With a step of zero, one bar stands for all. The difference has a sign, so this counts on
    // bars coming in ascending order.
    if (last && (at - *last) * length(step) < 0.1 * kMillimetre) return;
    const Vec by = set.getAxis() * at;
    // The middle of the first piece stands for the whole bar, which is drawn or left out as one.
    const double depth = notes.look.see(pieces[0].pointAt(0.5) + by).z;
    if (notes.look.cuts && (depth > geo::kShortCurve || depth < -notes.look.depth)) return;
    // Set only after the depth check, or a bar outside the view would suppress one inside it that
    // covers the same place.
    last = at;
    for (const geo::Curve& c : curves) notes.curve(pen, c.transformed(geo::Trf::move(by)));
  });
}

void Rebar::annotate(Notes& notes) const {
  const Pen pen = notes.penOf(getCategoryId());
  const bool isInFront = isInArr(inFrontIn, notes.viewId), isCut = isCutting(notes, *this);
  // Leaves before the set is worked out, which many views don't need.
  if (!isInFront && !isCut) return;
  const BarSet set(*this);
  if (!set.bar) return;
  if (isInFront) drawInFront(notes, set, pen);
  if (!isCut) return;
  Dots dots(notes);
  const BarPieces pieces = set.getPieces();
  set.layout.eachBar(set.size.diameter, [&](double at) {
    const Vec by = set.getAxis() * at;
    geo::Frame plane = notes.look.plane;
    // Instead of moving the pieces to each bar, the plane is moved back by the same way; the cuts
    // found are then moved forward again. A bar 3 along the axis is cut where the first one meets
    // the plane shifted by -3.
    plane.origin = plane.origin - by;
    eachCut(pieces, plane, [&](const BarCut& cut) { dots.add(cut.at + by, set.size.diameter); });
  });
  dots.draw(pen);
}

// --- regions

geo::RepPtr ReinforcementRegion::getGeometry() const {
  // The bars of a region are laid one by one and bring their own pieces, so no shape is shared as
  // it is in a set.
  geo::Rep rep;
  for (const LaidBar& bar : getBars().bars)
    for (geo::Node& n : linesOf(bar.pieces).nodes) rep.nodes.push_back(std::move(n));
  return rep.nodes.empty() ? nullptr : std::make_shared<const geo::Rep>(std::move(rep));
}

geo::RepPtr ReinforcementRegion::getShapeIn(const DBView& view) const {
  const Element* host = document().find(hostId);
  return host && view.shows(*host) ? nullptr : getGeometry();
}

geo::Extent ReinforcementRegion::getExtent() const {
  // The host's extent stands in for that of the bars, which need not be laid out for it. It makes
  // isCutting coarser here: it says whether the view cuts the host.
  const Element* host = document().find(hostId);
  return host ? host->getExtent() : geo::Extent();
}

// Its border, and the way in which its bars run; tags tell what they are. And a dot for each that the view cuts.
void ReinforcementRegion::annotate(Notes& notes) const {
  const Pen pen = notes.penOf(getCategoryId());
  const std::optional<geo::Frame> plane = getPlane();
  // The symbol only makes sense on a face seen square on, from either side; 0.999 allows about 2.5
  // degrees. The plane is tested first because isSeenIn takes it for granted.
  if (plane && std::abs(dot(plane->z(), notes.look.plane.z())) > 0.999 && isSeenIn(notes)) drawSymbol(notes, *plane);
  if (!isCutting(notes, *this)) return;
  Dots dots(notes);
  for (const LaidBar& bar : getBars().bars)
    eachCut(bar.pieces, notes.look.plane, [&](const BarCut& cut) { dots.add(cut.at, bar.diameter); });
  dots.draw(pen);
}

bool ReinforcementRegion::isSeenIn(const Notes& notes) const {  // the view reaches the face on which it lies
  if (!notes.look.cuts) return true;
  const std::optional<geo::Frame> plane = getPlane();
  // There must be a plane here, which annotate has made sure of.
  const double depth = notes.look.see(plane->origin).z;
  return depth <= geo::kShortCurve && depth >= -notes.look.symbolDepth;
}

void ReinforcementRegion::drawSymbol(Notes& notes, const geo::Frame& plane) const {
  const Pen pen = notes.penOf(getCategoryId());
  Pen border = pen;
  border.dashes = {2 * kMillimetre, 1 * kMillimetre};
  geo::Outline around;
  for (const geo::Curve& c : getSketched()) {
    notes.curve(border, c);
    // Gathered in the coordinates of the face, so the symbol sits in the middle of the border's
    // box there, however the face is turned in space.
    for (const Vec& p : c.tessellate()) around.add({plane.in(p).u, plane.in(p).v, 0});
  }
  if (around.isEmpty()) return;
  const Vec middle = plane.at({(around.min.x + around.max.x) / 2, (around.min.y + around.max.y) / 2});
  const Vec way = getWay();
  // No way to show: the border alone is drawn.
  if (length(way) < 0.5) return;
  const Vec2 at = notes.at(middle), end = notes.at(middle + way);
  // The length is fixed on paper, 8 mm to each side of the middle at any scale. The lower limit
  // avoids a division by zero should both points fall together.
  const Vec2 along = (end - at) * (1 / std::max(length(end - at), 1e-9)) * (8 * kMillimetre);
  const Vec2 across{-along.v, along.u};
  notes.paper.line(pen, {at - along, at + along});
  for (const double side : {-1.0, 1.0}) {  // a half head at each end, as for what spans
    const Vec2 tip = at + along * side;
    // Goes back 2 mm from the tip and 0.96 mm aside. The sign of side turns both, so the two half
    // heads lie on opposite sides of the line.
    notes.paper.line(pen, {tip, tip - along * (side * 0.25) + across * (side * 0.12)});
  }
}

}  // namespace Vantrel::Engine
