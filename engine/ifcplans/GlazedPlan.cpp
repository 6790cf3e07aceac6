/*
 * Draws a glazed roof from above, as outlines and the holes in them. The constructor lays all
 * planes that are not upright into one level drawing, where edges of glass and bars carry the
 * number of their line. getLoops joins glass and bars, pulls the ragged edges of the whole onto
 * those lines, and then looks for openings inside. liesOn stands apart: it tells whether given
 * grids already hold these panels.
 */
#include "engine/ifcplans/GlazedPlan.h"
#include <algorithm>
#include "engine/curtains/CGDriver.h"
#include "engine/ifcfile/faces.h"

namespace Vantrel::Engine {

using geo::Vec, geo::Vec2;

static constexpr double kSameLine = 0.004;  // so far apart, edges of glass and middles of bars are one line

static Vec2 fromAbove(Vec p) { return {p.x, p.y}; }
// Solves the plane for its height over p, so out.z must not be 0. With out {0.6, 0, 0.8} and
// middle {0, 0, 3}, one metre along x gives 3 - 0.6 / 0.8 = 2.25.
static Vec onPlane(const GlassPlane& plane, Vec2 p) {
  const Vec& out = plane.out;
  return {p.u, p.v, plane.middle.z - (out.x * (p.u - plane.middle.x) + out.y * (p.v - plane.middle.y)) / out.z};
}

// lines_ points into planes_, which therefore must not change once show has begun. Upright planes
// are not drawn, but liesOn still asks for them.
GlazedPlan::GlazedPlan(const std::vector<CurtainPart>& parts) : planes_(GlassPlane::withBars(parts)) {
  for (const GlassPlane& plane : planes_)
    if (std::abs(plane.out.z) > 0.01) show(plane);
}

// What it returns becomes the label of sides in rings. half is 0 for an edge of glass, and
// stretchesOf and addHoles know bars by a larger one.
int GlazedPlan::addLine(Vec2 from, Vec2 to, const GlassPlane& plane, double half) {
  const Vec2 way = to - from;
  lines_.push_back({from, way * (1 / std::max(length(way), geo::kNear)), length(way), &plane, half});
  return int(lines_.size()) - 1;
}

void GlazedPlan::show(const GlassPlane& plane) {
  // Turned upward, so that the view from above is no mirror image and rings keep their sense.
  const geo::Frame frame = geo::Frame::onNormal(plane.middle, plane.out.z > 0 ? plane.out : -plane.out);
  CurtainPlan::Parts parts = plane.panels;
  parts.insert(parts.end(), plane.bars.begin(), plane.bars.end());
  const auto place = [&](Vec2 p) { return fromAbove(frame.at(p)); };
  const CurtainPlan plan(parts, GridFace{frame, {}});
  // A pass of its own, since the next one tells stumps by widest_.
  for (const CurtainPlan::Shown& s : plan.getShown()) widest_ = std::max(widest_, 2 * s.half);
  for (const CurtainPlan::Shown& s : plan.getShown()) {
    for (geo::Region r : s.front) {
      geo::eachRing(r, [&](geo::Ring& ring) {
        for (geo::Side& side : ring) side.at = place(side.at);
        for (std::size_t i = 0; i < ring.size(); ++i)
          ring[i].label = addLine(ring[i].at, ring[(i + 1) % ring.size()].at, plane, 0);
      });
      glass_.push_back(std::move(r));
    }
    const Vec2 way = s.high - s.low;
    if (s.part->kind != CurtainPart::Bar || length(way) < geo::kShortCurve) continue;
    const Vec2 aside = Vec2{-way.v, way.u} * (s.half / length(way));
    const bool isStump = length(way) < 1.5 * widest_;  // as wide as long, in a narrow row: it shows no way
    const int end = -1, line = isStump ? end : addLine(place(s.low), place(s.high), plane, s.half);
    // Both long sides carry the middle line, so an outline along either is drawn through the
    // middle of the bar. From {0, 0} to {2, 0} with a half of 0.03, the ring is {0, -0.03}, {2,
    // -0.03}, {2, 0.03}, {0, 0.03}.
    bars_.push_back({{{place(s.low - aside), line},
                      {place(s.high - aside), end},
                      {place(s.high + aside), line},
                      {place(s.low + aside), end}},
                     {}});
    const auto [low, high] = cornersAround({bars_.back()});
    barPlaces_.insert(int(bars_.size()) - 1, {low, high});
  }
}

// Where bars meet, their ends may stick out.
std::vector<GlazedPlan::Stretch> GlazedPlan::stretchesOf(const geo::Ring& ring) const {
  const auto goesOn = [](const Stretch& a, const Stretch& b) {
    const bool runsAlike = std::abs(cross(a.line->along, b.line->along)) < 1e-3;
    return a.line->plane == b.line->plane && runsAlike &&
           length(a.line->foot(b.from) - b.line->foot(b.from)) < kSameLine;
  };
  std::vector<Stretch> all;
  for (const auto& [start, end, label] : labelledSidesOf(ring)) {
    const Stretch s{start, end, label < 0 ? nullptr : &lines_[std::size_t(label)]};
    // Drops sides without a line, and pieces along a bar that are shorter than the widest bar;
    // drawAlong finds the corners again from the lines that remain.
    if (!s.line || length(s.to - s.from) < (s.line->half > 0 ? widest_ : geo::kShortCurve)) continue;
    if (!all.empty() && goesOn(all.back(), s)) all.back().to = s.to;
    else all.push_back(s);
  }
  // A ring can begin in the midst of a straight run, so its last stretch may belong to its first.
  if (all.size() > 1 && goesOn(all.back(), all.front())) all.front().from = all.back().from, all.pop_back();
  return all;
}

RoofLoop GlazedPlan::drawAlong(const std::vector<Stretch>& stretches) const {
  struct Corner {
    Vec2 at;
    const Line* next;
  };
  std::vector<Corner> corners;
  for (std::size_t i = 0; i < stretches.size(); ++i) {
    const Stretch &before = stretches[(i + stretches.size() - 1) % stretches.size()], &own = stretches[i];
    const Line &a = *before.line, &b = *own.line;
    if (const double turn = cross(a.along, b.along); std::abs(turn) > 0.02) {
      // Where the two lines cross: from {0, 0} to the right and from {5, -1} upward, turn is 1 and
      // the product 5, so the corner is {5, 0}.
      corners.push_back({a.at + a.along * (cross(b.at - a.at, b.along) / turn), own.line});
      continue;
    }
    const Vec2 end = a.foot(before.to), start = b.foot(own.from);
    // Lines that run alike have no usable crossing. If they lie apart, a side that belongs to no
    // line joins them.
    if (length(start - end) > kSameLine) corners.push_back({end, nullptr});
    corners.push_back({start, own.line});
  }
  // Where several lines meet in one corner, nothing lies between them; nor where a short one runs out and back.
  const auto isNoCorner = [&](std::size_t i) {
    const Vec2 in = corners[i].at - corners[(i + corners.size() - 1) % corners.size()].at,
               out = corners[(i + 1) % corners.size()].at - corners[i].at;
    const double shorter = std::min(length(in), length(out));
    return length(out) < kSameLine || (shorter < widest_ && dot(in, out) < 0 &&
                                       std::abs(cross(in, out)) < kSameLine * std::max(length(in), length(out)));
  };
  // When a corner goes, the one before it has a new neighbour and is looked at again.
  for (std::size_t i = 0; i < corners.size() && corners.size() > 2;)
    if (isNoCorner(i)) corners.erase(corners.begin() + std::ptrdiff_t(i)), i = i > 0 ? i - 1 : 0;
    else ++i;
  RoofLoop loop;
  for (std::size_t i = corners.size(); i-- > 0;) {  // the other way round
    const Corner &to = corners[i], &from = corners[(i + 1) % corners.size()];
    // next is the line from a corner to the following one; going backwards, it belongs to the end
    // of the side. A side without a line borrows the first plane for its heights and loses its
    // slope.
    const GlassPlane& plane = *(to.next ? to.next->plane : stretches[0].line->plane);
    loop.push_back(
        RoofSide::of(onPlane(plane, from.at), onPlane(plane, to.at), plane.out.z > 0 ? -plane.out : plane.out));
    if (!to.next) loop.back().slope.reset();
  }
  return loop;
}

// Where planes meet, bars stand over openings, too: any others show that only their panels are gone.
bool GlazedPlan::standsWithinPlane(const Line& bar) const {
  // False where another plane passes the middle of the bar within half its width: there the two
  // meet.
  return std::ranges::all_of(planes_, [&](const GlassPlane& other) {
    const Vec middle = onPlane(*bar.plane, bar.at + bar.along * (bar.length / 2));
    return &other == bar.plane || std::abs(dot(middle - other.middle, other.out)) > bar.half;
  });
}

// Between bars on all sides, hands have taken a panel away. Anything else without glass is an opening.
bool GlazedPlan::isOpening(const geo::Region& place) const {
  std::vector<geo::Region> around;
  const auto [low, high] = cornersAround({place});
  barPlaces_.eachNear({low, high}, [&](int i) { around.push_back(bars_[std::size_t(i)]); });
  double open = 0;
  for (const geo::Region& rest : subtract(place, around)) open += geo::area(rest);
  if (open < kSameLine) return false;  // glass can end beside its bars
  const auto isFramed = [&](Vec2 p) {
    return std::ranges::any_of(around, [p](const geo::Region& bar) { return contains(bar, p); });
  };
  // addHoles cuts along the middles of bars, so a cell framed all round has its sides within them.
  // Each side is tried at a quarter and at three quarters, away from its corners.
  for (const auto& [from, to] : sidesOf(place.outer))
    if (!isFramed(from * 0.75 + to * 0.25) || !isFramed(from * 0.25 + to * 0.75)) return true;
  return false;
}

void GlazedPlan::addHoles(std::vector<RoofLoop>& loops) const {
  geo::Arrangement all(kExact);
  for (const RoofLoop& loop : loops) {
    geo::Ring ring;
    for (const RoofSide& s : loop) ring.push_back({fromAbove(s.to)});
    // drawAlong has reversed the outlines; turned back, they count as inside.
    std::ranges::reverse(ring);
    all.add(ring, geo::Arrangement::first);
  }
  for (const geo::Region& r : glass_) all.add(r, geo::Arrangement::second);
  for (const Line& bar : lines_)
    if (bar.half > 0 && standsWithinPlane(bar))  // to the middle of those at which it ends
      all.add(bar.at - bar.along * widest_, bar.at + bar.along * (bar.length + widest_), 0, geo::Arrangement::divider);
  for (geo::Region& r : all.regions([](int whole, int glass) { return whole > 0 && glass <= 0; })) {
    if (!simplify(r, kRounded) || !r.holes.empty() || !isOpening(r)) continue;
    RoofLoop& hole = loops.emplace_back();
    // Holes keep the order of the region, and so run against the outlines.
    for (const auto& [from, to] : sidesOf(r.outer)) hole.push_back({{from.u, from.v, 0}, {to.u, to.v, 0}});
  }
}

std::vector<RoofLoop> GlazedPlan::getLoops() const {
  geo::Arrangement all(kExact);
  // Holes in the glass are left out here; addHoles finds them, since it takes the whole regions.
  for (const geo::Region& r : glass_) all.add(r.outer, geo::Arrangement::first);
  for (const geo::Region& r : bars_) all.add(r, geo::Arrangement::first);
  std::vector<RoofLoop> loops;
  for (const geo::Region& r : all.regions([](int times, int) { return times > 0; }))
    if (const std::vector<Stretch> stretches = stretchesOf(r.outer); stretches.size() > 2)
      loops.push_back(drawAlong(stretches));
  addHoles(loops);
  return loops;
}

// Within a panel that may be cut out at a corner.
static Vec pointOn(const CurtainPart& panel, Vec out) {
  // The face that shows most along out gives the point, outside of its holes. The panel must have
  // faces, as those in planes do.
  const auto sizeOf = [&](const IFCFace& f) { return std::abs(dot(areaVector(f), out)); };
  const IFCFace& face = *std::ranges::max_element(panel.body.faces, {}, sizeOf);
  const geo::Frame plane = geo::Frame::onNormal(face[0][0], out);
  geo::Region shown;
  for (const std::vector<Vec>& loop : face) {
    geo::Ring& ring = &loop == &face[0] ? shown.outer : shown.holes.emplace_back();
    for (const Vec p : loop) ring.push_back({plane.in(p)});
  }
  return plane.at(pointIn(shown));
}

bool GlazedPlan::liesOn(const std::vector<const CGDriver*>& grids) const {
  return std::ranges::all_of(planes_, [&](const GlassPlane& plane) {
    std::vector<const GridFace*> faces;
    // A face fits if it runs alike and passes the middle of the plane closer than half the widest
    // bar and 4 mm: 0.034 for a bar of 0.06.
    for (const CGDriver* grid : grids)
      if (const geo::Frame& own = grid->getFace().plane;
          length(cross(own.z(), plane.out)) < 0.01 && std::abs(own.height(plane.middle)) < widest_ / 2 + kSameLine)
        faces.push_back(&grid->getFace());
    const auto hasPlace = [&](const CurtainPart* panel) {
      const Vec middle = pointOn(*panel, plane.out);
      return std::ranges::any_of(faces, [&](const GridFace* f) { return contains(f->area, f->placeOf(middle)); });
    };
    // A plane of bars alone needs just such a face. Without any planes, the answer is true.
    return !faces.empty() && std::ranges::all_of(plane.panels, hasPlace);
  });
}

}  // namespace Vantrel::Engine
