/*
 * Splits solids by a plane, or by a row of curves drawn out square to their plane. The constructor
 * reduces a lone straight line to a plane, and an empty row_ tells halve() and cut() to use it.
 * Otherwise drawnOut() makes a tool that covers the front side, first closing an open row around
 * the solid; the front is what the solid shares with it, the back what it leaves.
 */
#include "engine/parts/Divider.h"
#include "engine/datums/Grid.h"
#include "engine/sketches/Sketch.h"
#include "engine/sketches/SketchPlane.h"
#include "engine/solids/cut.h"
#include "engine/solids/make.h"

namespace Vantrel::Engine {

using geo::Curve, geo::CurveLoop, geo::Frame, geo::Vec, geo::Vec2;

// A single straight line is a plane, too: most are, and planes cut a thousand times faster.
Divider::Divider(ElementId id, const Frame& plane, CurveLoop row) : id_(id), plane_(plane) {
  if (row.curves.size() == 1 && row.isStraight()) {
    const Vec from = row.curves[0].from();
    // The normal is the cross product of the two axes given: for a line along +x in a level plane,
    // +x by -z gives +y, its left.
    plane_ = {from, unit(row.curves[0].to() - from), -plane.z()};  // in front lies what is left of it
  } else row_ = std::move(row);
}

std::optional<Divider> Divider::of(const DatumPlane& datum, double offset) {
  if (std::optional<Frame> plane = datum.getPlane()) {
    plane->origin += plane->z() * offset;
    return Divider(datum.id(), *plane);
  }
  const auto* grid = cast<Grid>(&datum);
  const auto* arc = grid && grid->line ? std::get_if<geo::Ellipse>(&grid->line->shape()) : nullptr;
  if (!arc) return {};
  // An arc about an upward axis runs counterclockwise, so its right is outside: an offset of 2
  // turns a radius of 10 into 12, about a downward axis into 8.
  const double radius = arc->rx + (arc->frame.z().z > 0 ? offset : -offset);  // to the right, as with straight ones
  if (radius < geo::kShortCurve) return {};
  CurveLoop row;
  row.append(Curve::arc(arc->frame, radius, grid->line->start(), grid->line->end()));
  return Divider(datum.id(), Frame{arc->frame.origin}, std::move(row));
}

std::vector<Divider> Divider::of(const Sketch& sketch) {
  std::vector<Divider> all;
  if (sketch.getCurves().empty()) return all;
  const Frame plane = *sketch.document().at<SketchPlane>(sketch.planeId).getPlane();
  for (CurveLoop& row : sketch.getRows()) {
    ElementId first = sketch.findCurve(row.origins[0].curve)->id();
    // The smallest id names the row, whichever curve it begins with.
    for (const geo::Origin& o : row.origins) first = std::min(first, sketch.findCurve(o.curve)->id());
    row.origins.clear();
    all.emplace_back(first, plane, std::move(row));
  }
  return all;
}

// --- rows that are drawn out

namespace {

// A square around all that matters; its border is counted from 0 to 4, counterclockwise from the lowest corner.
struct Surroundings {
  Vec2 middle;
  double reach;
  Vec2 corner(int number) const {
    static constexpr Vec2 corners[]{{-1, -1}, {1, -1}, {1, 1}, {-1, 1}};
    return middle + corners[number % 4] * reach;
  }
  double leftAt(Vec2 from, Vec2 way) const {  // where it is left on that way
    const Vec2 at = from - middle;
    // The infinite distance stands for a side that is not met. From the middle with reach 10, the
    // way (1, 0) gives u = 10 and along = 0.5, so 1.5: halfway up the right side.
    const double u = way.u == 0 ? HUGE_VAL : (std::copysign(reach, way.u) - at.u) / way.u,
                 v = way.v == 0 ? HUGE_VAL : (std::copysign(reach, way.v) - at.v) / way.v;
    const Vec2 out = at + way * std::min(u, v);
    const double along = (1 + (u < v ? out.v : out.u) / reach) / 2;
    return u < v ? (way.u > 0 ? 1 + along : 4 - along) : way.v > 0 ? 3 - along : along;
  }
  Vec2 at(double border) const {
    const int side = int(border) % 4;
    const Vec2 from = corner(side), to = corner(side + 1);
    return from + (to - from) * (border - std::floor(border));
  }
};

}  // namespace

// An open row goes on straight at both ends; what lies left of it is in front.
static CurveLoop closedAround(const CurveLoop& row, const Frame& plane, const Surroundings& around) {
  const Curve &first = row.curves.front(), &last = row.curves.back();
  const auto flat = [&](Vec way) { return Vec2{dot(way, plane.x), dot(way, plane.y)}; };
  const double back = around.leftAt(plane.in(first.from()), flat(-first.at(first.start()).d1)),
               ahead = around.leftAt(plane.in(last.to()), flat(last.at(last.end()).d1));
  CurveLoop loop = row;
  const auto lineTo = [&](Vec to) {
    if (const Vec from = loop.curves.back().to(); distance(from, to) > geo::kShortCurve)
      loop.append(Curve::line(from, to));
  };
  lineTo(plane.at(around.at(ahead)));
  // Going counterclockwise encloses the left. For a row to the right through the middle, ahead is
  // 1.5 and back 3.5, so the upper corners 2 and 3 are passed. Drawn the other way, back rises
  // from 1.5 to 5.5, and 4 and 5 stand for corners 0 and 1.
  const double end = back > ahead ? back : back + 4;
  for (int corner = int(ahead) + 1; corner < end; ++corner) lineTo(plane.at(around.corner(corner)));
  lineTo(plane.at(around.at(back)));
  if (const Vec start = loop.curves.front().from(); !near(loop.curves.back().to(), start))
    loop.append(Curve::line(loop.curves.back().to(), start));
  return loop;
}

geo::SolidPtr Divider::drawnOut(const geo::Solid& across) const {
  geo::Outline seen;  // from the row's plane
  const auto add = [&](Vec p) { seen.add({plane_.in(p).u, plane_.in(p).v, plane_.height(p)}); };
  const geo::Outline box = across.outline();
  for (int corner = 0; corner < 8; ++corner)
    add({corner & 1 ? box.max.x : box.min.x, corner & 2 ? box.max.y : box.min.y, corner & 4 ? box.max.z : box.min.z});
  // Taken before the row's points are added: the tool spans the solid, and one unit more at both
  // ends keeps its end faces off the solid's.
  const double low = seen.min.z - 1, high = seen.max.z + 1;
  for (const Curve& c : row_.curves)
    for (const Vec p : c.tessellate()) add(p);
  const Vec middle = (seen.min + seen.max) / 2, size = seen.max - seen.min;
  // An extent of 30 by 12 gives a reach of 25, which leaves 10 to spare around the points of solid
  // and row.
  const Surroundings around{{middle.x, middle.y}, std::max(size.x, size.y) / 2 + 10};
  const CurveLoop loop = row_.isOpen() ? closedAround(row_, plane_, around) : row_;
  const double height = plane_.height(row_.curves[0].from());
  const CurveLoop foot = loop.transformed(geo::Trf::move(plane_.z() * (low - height)));
  return toolOf(id_, *extrude(std::array{foot}, plane_.z(), high - low), false);
}

Divider::Halves Divider::halve(const geo::SolidPtr& solid) const {
  if (!row_.curves.empty()) return {cut(solid, true), cut(solid, false)};
  // The lower side comes first. The roles match those in cut(), start for the front and end for
  // the back.
  auto [below, above] = geo::halve(solid, plane_, {id_, 0, 0, geo::Role::end}, {id_, 0, 0, geo::Role::start});
  return {std::move(above), std::move(below)};
}
geo::SolidPtr Divider::cut(const geo::SolidPtr& solid, bool front) const {
  if (row_.curves.empty()) {
    const Frame plane = front ? geo::backOf(plane_) : plane_;
    return geo::cut(solid, plane, {id_, 0, 0, front ? geo::Role::start : geo::Role::end});
  }
  // The solid must not be null here; findPieces() and cutOut() stop at null before they call.
  const geo::SolidPtr left = combine(*solid, std::array{drawnOut(*solid)},
                                     front ? geo::Combine::intersect : geo::Combine::subtract);
  return left->faces() > 0 ? left : nullptr;
}

}  // namespace Vantrel::Engine
