/*
 * Places a cloud in the model and reads its points from the engine. Points reach the model through
 * the engine's factor to feet, the scale of the type and the instance's transform; the filter goes
 * the other way, into the units of the engine. In read, a Reading collects what the engine writes
 * and tests each point again in the model. getPoints takes the first ones that pass, getPointsIn
 * an even sample of those read, coloured for a view.
 */
#include "engine/pointclouds/PointCloudInstance.h"
#include <limits>
#include "engine/pointclouds/PointCloudType.h"
#include "engine/solids/graphics.h"

namespace Vantrel::Engine {

ElementId PointCloudInstance::create(ADocument& document, ElementId typeId, const geo::Trf& transform) {
  // Both checks come before the document gets a new element, so a refusal adds nothing to it.
  if (!document.find<PointCloudType>(typeId))
    throw ArgumentException("The element is not a point cloud type.", "typeId");
  if (!transform.isConformal()) throw ArgumentException("The transform must keep angles.", "transform");
  const Edit<PointCloudInstance> made = document.add<PointCloudInstance>();
  made->typeId = typeId;
  made->trf = transform;
  return made->id();
}

void PointCloudInstance::transform(const geo::Trf& by) {
  Parent::transform(by);
  trf = by * trf;
  if (selectionFilter) selectionFilter = selectionFilter->transformed(by);  // the same points are selected
}

// The origin stays: the cloud grows about its own origin, wherever that is placed.
static geo::Trf scaled(const geo::Trf& t, double by) { return {t.x * by, t.y * by, t.z * by, t.origin}; }

static std::array<geo::Vec, 8> cornersOf(const PointCloudType& type, const geo::Trf& placed) {
  const geo::Vec low = geo::toVec(type.min), high = geo::toVec(type.max);
  std::array<geo::Vec, 8> corners;
  // Bit 0 of the index chooses x, bit 1 y, bit 2 z: corner 5 has high x, low y and high z. The
  // faces in getBox count on this.
  for (unsigned i = 0; i < 8; ++i)
    corners[i] = placed.point({i & 1 ? high.x : low.x, i & 2 ? high.y : low.y, i & 4 ? high.z : low.z});
  return corners;
}
geo::RepPtr PointCloudInstance::getGeometry() const {
  const auto* type = document().find<PointCloudType>(typeId);
  if (!type) return nullptr;
  auto rep = std::make_shared<geo::Rep>();
  for (const geo::Vec corner : cornersOf(*type, scaled(trf, type->scale)))
    rep->nodes.push_back({.shape = corner, .levels = 0});
  return rep;
}
geo::RepPtr PointCloudInstance::getBox() const {
  const auto* type = document().find<PointCloudType>(typeId);
  if (!type) return nullptr;
  const std::array<geo::Vec, 8> corners = cornersOf(*type, scaled(trf, type->scale));
  auto sides = std::make_shared<geo::Mesh>();
  sides->points.assign(corners.begin(), corners.end());
  for (const auto& [a, b, c, d] :
       {std::array{0, 1, 3, 2}, {4, 5, 7, 6}, {0, 1, 5, 4}, {2, 3, 7, 6}, {0, 2, 6, 4}, {1, 3, 7, 5}}) {
    sides->triangles.push_back({a, b, c});
    sides->triangles.push_back({a, c, d});
  }
  return std::make_shared<const geo::Rep>(geo::Rep{{{.shape = std::shared_ptr<const geo::Mesh>(std::move(sides))}}});
}

// --- reading

namespace {

class Reading {                                          // collects the points that are wanted, up to a number
  static constexpr std::size_t kMostRead = 100'000'000;  // an engine may never come to an end
  const PointCloudFilter wanted_;
  const geo::Trf toModel_;
  const std::size_t limit_;
  const bool spreads_;  // over all that there are: of so many, each time one is taken. Else the first ones are
  // found_ counts the points that passed, read_ all that the engine counted. restart leaves read_
  // alone, so repeated readings add up towards kMostRead.
  std::size_t step_ = 1, found_ = 0, read_ = 0;
  std::vector<CloudPoint> points_, buffer_;

  void add(const CloudPoint& p) {
    if (!spreads_) {
      if (!isFull()) points_.push_back(p);
      return;
    }
    // Thins out as it goes. With a limit of 4, the fifth point leaves numbers 0, 2 and 4 and a
    // step of 2; once 6 and 8 are added, 0, 4 and 8 remain with a step of 4. So the kept ones stay
    // evenly spaced.
    if (found_++ % step_) return;
    points_.push_back(p);
    if (points_.size() <= limit_) return;
    std::size_t kept = 0;
    for (std::size_t i = 0; i < points_.size(); i += 2) points_[kept++] = points_[i];
    points_.resize(kept);
    step_ *= 2;
  }
public:
  Reading(const PointCloudFilter& wanted, const geo::Trf& toModel, int limit, bool spreads)
      : wanted_(wanted),
        toModel_(toModel),
        limit_(limit),
        spreads_(spreads) {}
  bool isFull() const { return spreads_ ? read_ >= kMostRead : points_.size() == limit_; }
  std::size_t missing() const { return spreads_ ? kMostRead : limit_ - points_.size(); }
  void restart() {
    points_.clear();
    step_ = 1, found_ = 0;
  }
  std::vector<CloudPoint> takePoints() { return std::move(points_); }

  std::span<CloudPoint> buffer(std::size_t size) {  // of points that are nowhere, until an engine writes some
    constexpr float nowhere = std::numeric_limits<float>::quiet_NaN();
    // Filled anew for each reading, so that points of the last one cannot pass for new ones.
    buffer_.assign(size, {nowhere, nowhere, nowhere, 0});
    return buffer_;
  }

  // An engine may know only roughly which points the filter lets pass: each is tested again.
  void take(int count) {
    bool written = count == 0;
    read_ += std::size_t(count);
    for (const CloudPoint& p : std::span(buffer_).first(count)) {
      const geo::Vec at = toModel_.point({p.X, p.Y, p.Z});
      constexpr double far = std::numeric_limits<float>::max();
      if (!geo::Outline{{-far, -far, -far}, {far, far, far}}.contains(at)) continue;  // NaN, too: scanners mark gaps so
      written = true;
      // The range was checked in double, since converting a number beyond it to float is
      // undefined. The test below uses the rounded point, the one that the caller gets.
      const CloudPoint placed(float(at.x), float(at.y), float(at.z), p.Color);
      if (wanted_.testPoint(placed)) add(placed);
    }
    if (!written) throw InvalidOperationException("The point cloud engine counted points that it did not write.");
  }
};

// Calls free even when a reading throws. Declared after the iterator's owner, it ends first, so
// the iterator is still there.
struct FreedAtEnd {
  IPointSetIterator& iterator;
  ~FreedAtEnd() {
    freeQuietly([&] { iterator.free(); });
  }
};

}  // namespace

// The add-in behind the engine may do anything while it is asked: unregister the engine, delete this element, free the
// caller's filter. So all that is needed is held here; only the document must stay.
std::vector<CloudPoint> PointCloudInstance::read(const PointCloudFilter& given, ElementId viewId, int numPoints,
                                                 Take which) const {
  const PointCloudFilter filter = given;
  const ADocument::APILimitationSetter reading(document(), ADocument::Closing);
  const PointCloudType& type = document().at<PointCloudType>(typeId);
  const geo::Trf placed = scaled(trf, type.scale);
  const RefPtr<OpenPointCloud> cloud = type.require();
  const geo::Trf toModel = scaled(placed, cloud->unitsToFeet());
  const auto toCloud = toModel.inverse();
  if (!toCloud) throw InvalidOperationException("The point cloud has no size.");
  const bool spreads = which == Take::Spread;
  Reading read(filter, toModel, numPoints, spreads);
  // This one is in the cloud's units and goes to the engine. Reading has its own copy of the
  // filter, so what the engine does to this one leaves the second test unchanged.
  PointCloudFilter wanted = filter.transformed(*toCloud);

  if (const Owner<IPointSetIterator> iterator = cloud->access->createPointSetIterator(wanted, viewId)) {
    const FreedAtEnd freed{*iterator};
    while (!read.isFull()) {
      const int count = iterator->readPoints(read.buffer(std::min<std::size_t>(read.missing(), 1 << 16)));
      if (count == 0) break;
      read.take(count);
    }
  } else {  // all at once, so a full buffer may have been too small
    const int most = std::max(numPoints, spreads ? 1 << 20 : 1 << 24);
    // A buffer that was not filled shows that the engine had no more. A spread reading of 100000
    // points tries 65536, 262144 and 1048576, then stops; each try starts from the beginning,
    // hence restart.
    for (int size = std::min(numPoints, 1 << 16), count = size; count == size && !read.isFull();
         size = size > most / 4 ? most : size * 4) {
      read.restart();
      count = cloud->access->readPoints(wanted, viewId, read.buffer(size));
      read.take(count);
      if (size == most) break;
    }
  }
  return read.takePoints();
}

PointCollection PointCloudInstance::getPoints(const PointCloudFilter& given, int numPoints) const {
  if (numPoints < 0) throw ArgumentOutOfRangeException("numPoints", "The number of points must not be negative.");
  return PointCollection(read(given, {}, numPoints, Take::First));
}

std::vector<CloudPoint> PointCloudInstance::getPointsIn(ElementId viewId, const PointCloudFilter& seen,
                                                        int most) const {
  constexpr int kHighlight = 0x0080FF;
  const SelectionFilterAction action = selectionFilter ? filterAction : SelectionFilterAction::None;
  const PointCloudFilter selected = *selectionFilter;  // the engine may change this element
  const auto* type = document().find<PointCloudType>(typeId);
  const bool hasRedAbove = type && type->colorEncoding == PointCloudColorEncoding::ARGB;
  const bool isIsolated = action == SelectionFilterAction::Isolate;
  // Isolating adds the planes of the selection, so the sample is spread over the selected points
  // alone.
  std::vector<CloudPoint> points = read(isIsolated ? seen.both(selected) : seen, viewId, most, Take::Spread);
  for (CloudPoint& p : points) {
    const int c = p.Color;
    // For ARGB, red goes to the lowest byte and the top byte is dropped: 0x112233 becomes
    // 0x332211. In that order kHighlight is orange.
    p.Color = hasRedAbove ? (c & 0xFF00) | (c >> 16 & 0xFF) | (c & 0xFF) << 16 : c & 0xFFFFFF;
    if (action == SelectionFilterAction::Highlight && selected.testPoint(p)) p.Color = kHighlight;
  }
  return points;
}

}  // namespace Vantrel::Engine
