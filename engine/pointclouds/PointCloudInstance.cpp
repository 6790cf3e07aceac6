#include "engine/pointclouds/PointCloudInstance.h"
#include <limits>
#include "engine/pointclouds/PointCloudType.h"
#include "engine/solids/graphics.h"

namespace Vantrel::Engine {

ElementId PointCloudInstance::create(ADocument& document, ElementId typeId, const geo::Trf& transform) {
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

static geo::Trf scaled(const geo::Trf& t, double by) { return {t.x * by, t.y * by, t.z * by, t.origin}; }

geo::RepPtr PointCloudInstance::getGeometry() const {
  const auto* type = document().find<PointCloudType>(typeId);
  if (!type) return nullptr;
  const geo::Trf placed = scaled(trf, type->scale);
  const geo::Vec low = geo::toVec(type->min), high = geo::toVec(type->max);
  auto rep = std::make_shared<geo::Rep>();
  for (int i = 0; i < 8; ++i) {
    const geo::Vec corner{i & 1 ? high.x : low.x, i & 2 ? high.y : low.y, i & 4 ? high.z : low.z};
    rep->nodes.push_back({.shape = placed.point(corner), .levels = 0});
  }
  return rep;
}

// --- reading

namespace {

class Reading {  // collects the points that are wanted, up to a number
  const PointCloudFilter wanted_;
  const geo::Trf toModel_;
  const std::size_t limit_;
  std::vector<CloudPoint> points_, buffer_;
public:
  Reading(const PointCloudFilter& wanted, const geo::Trf& toModel, int limit)
      : wanted_(wanted),
        toModel_(toModel),
        limit_(limit) {}
  bool isFull() const { return points_.size() == limit_; }
  std::size_t missing() const { return limit_ - points_.size(); }
  void restart() { points_.clear(); }
  std::vector<CloudPoint> takePoints() { return std::move(points_); }

  std::span<CloudPoint> buffer(std::size_t size) {  // of points that are nowhere, until an engine writes some
    constexpr float nowhere = std::numeric_limits<float>::quiet_NaN();
    buffer_.assign(size, {nowhere, nowhere, nowhere, 0});
    return buffer_;
  }

  // An engine may know only roughly which points the filter lets pass: each is tested again.
  void take(int count) {
    bool written = count == 0;
    for (const CloudPoint& p : std::span(buffer_).first(count)) {
      const geo::Vec at = toModel_.point({p.X, p.Y, p.Z});
      constexpr double far = std::numeric_limits<float>::max();
      if (!geo::Outline{{-far, -far, -far}, {far, far, far}}.contains(at)) continue;  // NaN, too: scanners mark gaps so
      written = true;
      const CloudPoint placed(float(at.x), float(at.y), float(at.z), p.Color);
      if (!isFull() && wanted_.testPoint(placed)) points_.push_back(placed);
    }
    if (!written) throw InvalidOperationException("The point cloud engine counted points that it did not write.");
  }
};

struct FreedAtEnd {
  IPointSetIterator& iterator;
  ~FreedAtEnd() {
    freeQuietly([&] { iterator.free(); });
  }
};

}  // namespace

// The add-in behind the engine may do anything while it is asked: unregister the engine, delete this element, free the
// caller's filter. So all that is needed is held here; only the document must stay.
PointCollection PointCloudInstance::getPoints(const PointCloudFilter& given, int numPoints) const {
  if (numPoints < 0) throw ArgumentOutOfRangeException("numPoints", "The number of points must not be negative.");
  const PointCloudFilter filter = given;
  const ADocument::APILimitationSetter reading(document(), ADocument::Closing);
  const PointCloudType& type = document().at<PointCloudType>(typeId);
  const geo::Trf placed = scaled(trf, type.scale);
  const RefPtr<OpenPointCloud> cloud = type.require();
  const geo::Trf toModel = scaled(placed, cloud->unitsToFeet());
  const auto toCloud = toModel.inverse();
  if (!toCloud) throw InvalidOperationException("The point cloud has no size.");
  Reading read(filter, toModel, numPoints);
  PointCloudFilter wanted = filter.transformed(*toCloud);

  if (const Owner<IPointSetIterator> iterator = cloud->access->createPointSetIterator(wanted, {})) {
    const FreedAtEnd freed{*iterator};
    while (!read.isFull()) {
      const int count = iterator->readPoints(read.buffer(std::min<std::size_t>(read.missing(), 1 << 16)));
      if (count == 0) break;
      read.take(count);
    }
  } else {  // all at once, so a full buffer may have been too small
    const int most = std::max(numPoints, 1 << 24);
    for (int size = std::min(numPoints, 1 << 16), count = size; count == size && !read.isFull();
         size = size > most / 4 ? most : size * 4) {
      read.restart();
      count = cloud->access->readPoints(wanted, {}, read.buffer(size));
      read.take(count);
      if (size == most) break;
    }
  }
  return PointCollection(read.takePoints());
}

}  // namespace Vantrel::Engine
