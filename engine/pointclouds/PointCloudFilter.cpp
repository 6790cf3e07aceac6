/*
 * Decides which points and cells of a cloud lie above the planes of a filter, and how large a
 * region they leave. Single points are tested with the exact planes, which come first in the list,
 * whole cells with all of them. prepareForCell picks the exact planes that cut a cell, and
 * testPoint uses just these inside it. Outlines come from cutting a box plane by plane.
 */
#include "engine/pointclouds/PointCloudFilter.h"
#include "engine/geometry/sides.h"

namespace Vantrel::Engine {

using geo::Frame, geo::kNear, geo::Outline, geo::Vec;

PointCloudFilter::PointCloudFilter(Arr<HalfSpace> planes, int exactPlaneCount)
    : planes_(std::move(planes)),
      exactCount_(exactPlaneCount) {
  if (exactPlaneCount < 0 || exactPlaneCount > planes_.size())
    throw ArgumentOutOfRangeException("exactPlaneCount",
                                      "There are only " + std::to_string(planes_.size()) + " planes.");
}

bool PointCloudFilter::testPoint(Vec point) const {
  const bool prepared = cell_.contains(point);
  const HalfSpace* plane = prepared ? cutting_.begin() : planes_.begin();
  const HalfSpace* end = plane + (prepared ? cutting_.size() : exactCount());
  while (plane != end && plane->height(point) >= -kNear) ++plane;
  return plane == end;
}

// The heights between which a box lies above a plane.
static std::pair<double, double> heights(const HalfSpace& plane, const Outline& box) {
  const Vec half = (box.max - box.min) / 2, n = plane.normal;
  const double middle = plane.height(box.min + half);
  // The farthest corner lies this far above the middle. For a normal (0, 0, 1) at the origin and z
  // from 2 to 6, middle is 4 and reach 2.
  const double reach = std::abs(n.x) * half.x + std::abs(n.y) * half.y + std::abs(n.z) * half.z;
  return {middle - reach, middle + reach};
}

PointCloudFilter::Cell PointCloudFilter::testCell(const Outline& cell) const {
  int cuts = 0, exactCuts = 0;
  for (int i = 0; i < planes_.size(); ++i) {
    const auto [low, high] = heights(planes_[i], cell);
    if (high < -kNear) return Outside;
    if (low >= -kNear) continue;
    ++cuts;
    exactCuts += i < exactCount();
  }
  // A cell may lie across several planes, and yet beside the edge in which they meet.
  if (cuts > 1 && outlineWithin(cell, 0).isEmpty()) return Outside;
  // Planes that are not exact refuse no single point, so a cell that only they cut counts as
  // Inside.
  return exactCuts ? Cut : Inside;
}

void PointCloudFilter::prepareForCell(const Outline& cell, int numTests) {
  // Forgotten first, so that after an early return no old cell is paired with an empty cutting_.
  cell_ = {};
  cutting_.clear();
  if (numTests < 2) return;  // it takes as long as one test
  for (int i = 0; i < exactCount(); ++i)
    if (heights(planes_[i], cell).first < -kNear) cutting_.appendOne(planes_[i]);
  cell_ = cell;
}

PointCloudFilter PointCloudFilter::transformed(const geo::Trf& by) const {
  PointCloudFilter moved;
  moved.exactCount_ = exactCount_;
  // The normal gets length 1 again: after scaling by 2 it would double the heights that are
  // compared with kNear.
  for (const HalfSpace& plane : planes_)
    moved.planes_.appendOne({by.point(plane.origin), unit(by.vector(plane.normal))});
  return moved;
}

PointCloudFilter PointCloudFilter::both(const PointCloudFilter& other) const {
  PointCloudFilter all;
  all.exactCount_ = exactCount() + other.exactCount();
  const auto add = [&](const PointCloudFilter& from, int first, int last) {
    for (int i = first; i < last; ++i) all.planes_.appendOne(from.planes_[i]);
  };
  // The exact planes must stay in front: 2 exact of 3 and 1 exact of 2 give 3 exact ones, then the
  // 2 others.
  for (const PointCloudFilter* each : {this, &other}) add(*each, 0, each->exactCount());
  for (const PointCloudFilter* each : {this, &other}) add(*each, each->exactCount(), each->planes_.size());
  return all;
}

// --- how far the filter reaches

using Polygon = std::vector<Vec>;

static std::vector<Polygon> facesOf(const Outline& box) {
  const auto corner = [&](int i) {
    return Vec{i & 1 ? box.max.x : box.min.x, i & 2 ? box.max.y : box.min.y, i & 4 ? box.max.z : box.min.z};
  };
  std::vector<Polygon> faces;
  for (const auto& [a, b, c, d] :
       {std::array{0, 2, 3, 1}, {4, 5, 7, 6}, {0, 1, 5, 4}, {2, 6, 7, 3}, {0, 4, 6, 2}, {1, 3, 7, 5}})
    faces.push_back({corner(a), corner(b), corner(c), corner(d)});
  return faces;
}

// Takes away what lies below a plane; the cut becomes a face.
static void cut(std::vector<Polygon>& faces, const HalfSpace& plane, double slack) {
  Polygon rim;
  for (Polygon& face : faces) {
    Polygon kept;
    for (const auto& [a, b] : geo::sidesOf(face)) {
      const double from = plane.height(a) + slack, to = plane.height(b) + slack;
      if (from >= -kNear) kept.push_back(a);
      if ((from >= -kNear) == (to >= -kNear)) continue;
      // From 3 above to 1 below, the crossing is 3 / 4 of the way. The clamp matters where an end
      // lies within kNear below the plane and still counts as above.
      rim.push_back(a + (b - a) * std::clamp(from / (from - to), 0.0, 1.0));
      kept.push_back(rim.back());
    }
    face = std::move(kept);
  }
  std::erase_if(faces, [](const Polygon& face) { return face.empty(); });
  if (rim.empty()) return;
  // The points come face by face, not in order round the cut. The section of a convex body is
  // convex, so sorting them by direction around their middle gives its border.
  Vec middle;
  for (const Vec p : rim) middle += p / double(rim.size());
  const Frame frame = Frame::onNormal(middle, plane.normal);
  const auto direction = [&](Vec p) {
    const geo::Vec2 at = frame.in(p);
    return std::atan2(at.v, at.u);
  };
  std::sort(rim.begin(), rim.end(), [&](Vec a, Vec b) { return direction(a) < direction(b); });
  faces.push_back(std::move(rim));
}

Outline PointCloudFilter::outlineWithin(const Outline& box, double slack) const {
  Outline around;
  if (box.isEmpty()) return around;
  std::vector<Polygon> faces = facesOf(box);
  for (const HalfSpace& plane : planes_) cut(faces, plane, slack);
  for (const Polygon& face : faces)
    for (const Vec p : face) around.add(p);
  return around;
}

Outline PointCloudFilter::getFilterOutline() const {
  constexpr double far = 1e9;
  // Near 1e9 doubles are about 1e-7 apart, so the first cut leaves a foot to spare, lest rounding
  // take away part of the region.
  const Outline rough = outlineWithin({{-far, -far, -far}, {far, far, far}}, 1);
  return outlineWithin(rough, 0);  // again, with numbers of its own size: they are exact
}

}  // namespace Vantrel::Engine
