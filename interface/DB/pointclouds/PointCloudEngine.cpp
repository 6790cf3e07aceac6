/*
 * Carries point cloud calls between add-ins and the engine, in both directions. Wrappers such as
 * PointCollection and PointCloudFilter turn calls of add-ins into calls on engine objects, and
 * wrap what comes back. The three bridges go the other way: registration wraps an add-in's engine,
 * that bridge wraps the access it creates, and that one wraps the point iterator. Counts of points
 * that come back are checked against the buffer, and a filter goes out as a lent wrapper around
 * the engine's own object.
 */
#include "interface/DB/pointclouds/PointCloudEngine.h"
#include "engine/pointclouds/PointCloudEngine.h"
#include "engine/pointclouds/PointCloudFilter.h"
#include "engine/pointclouds/PointCollection.h"
#include "interface/core/Bridge.h"
#include "interface/core/Call.h"
#include "interface/core/Geometry.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/geometry/Transform.h"

namespace Vantrel::Tarsil::DB::PointClouds {

using Exceptions::InvalidOperationException;

CloudPoint PointIterator::get_Current() const { return get<&eng::PointIterator::getPoint>(this); }
bool PointIterator::MoveNext() {
  return call([&] { return engine(this).moveNext(); });
}
bool PointIterator::IsDone() const { return get<&eng::PointIterator::isDone>(this); }
void PointIterator::Reset() {
  call([&] { engine(this).reset(); });
}
void PointIterator::Free() {
  call([&] {
    engine(this);  // a dead one says so
    Dispose();
  });
}

int PointCollection::get_Count() const { return get<&eng::PointCollection::getCount>(this); }
const CloudPoint* PointCollection::GetPointBufferPointer() const {
  return get<&eng::PointCollection::getPointBufferPointer>(this);
}
Ref<PointIterator> PointCollection::GetPointIterator() const {
  // The result goes into an engine iterator of its own on the heap, which the new wrapper owns, so
  // freeing the collection does not dispose of it.
  return call([&] { return New<PointIterator>(Owner(new eng::PointIterator(engine(this).getPointIterator()))); });
}
void PointCollection::Free() {
  call([&] {
    engine(this);
    Dispose();
  });
}

// --- PointCloudFilter

PointCloudFilter::PointCloudFilter(Held<Engine> own)
    : m_pOwnedObject(std::move(own)),
      m_wpRefObject(&m_pOwnedObject.get()) {}
// The owner stays empty and only the weak pointer is set, so disposing of this wrapper leaves the
// engine's filter alone. The methods reach the filter through the weak pointer in both cases and
// need not know who owns it.
PointCloudFilter::PointCloudFilter(Engine& lent) : m_pOwnedObject(Owner<Engine>()), m_wpRefObject(&lent) {}
void PointCloudFilter::Dispose() {
  // The weak pointer goes first, so that it does not point to a filter that is already disposed
  // of.
  m_wpRefObject.Dispose();
  m_pOwnedObject.Dispose();
}

// Both corners are added to an empty outline, so their order does not matter: (3, 3, 3) and (1, 1,
// 1) give the box from 1 to 3 on each axis.
static geo::Outline boxOf(const XYZ& corner, const XYZ& opposite) {
  geo::Outline box;
  box.add(geo::toVec(corner));
  box.add(geo::toVec(opposite));
  return box;
}

bool PointCloudFilter::TestPoint(const CloudPoint& point) const {
  return call([&] { return engine(this).testPoint(point); });
}
int PointCloudFilter::TestCell(const XYZ& min, const XYZ& max) const {
  // The cast passes the engine's number on as it is, so its values must stay 1, 0 and -1, which
  // callers compare with.
  return call([&](const XYZ& a, const XYZ& b) { return int(engine(this).testCell(boxOf(a, b))); }, ARG(min), ARG(max));
}
void PointCloudFilter::PrepareForCell(const XYZ& min, const XYZ& max, int numTests) {
  call([&](const XYZ& a, const XYZ& b) { engine(this).prepareForCell(boxOf(a, b), numTests); }, ARG(min), ARG(max));
}
Ref<PointCloudFilter> PointCloudFilter::Clone() const {
  // The copy has an owner of its own, so a clone of a lent filter can still be used after the call
  // that lent it.
  return call([&] { return copyOut<PointCloudFilter>(engine(this)); });
}
Ref<Outline> PointCloudFilter::GetFilterOutline() const {
  return ref<Outline, &eng::PointCloudFilter::getFilterOutline>(this);
}
void PointCloudFilter::Free() {
  call([&] {
    engine(this);  // a dead one says so
    Dispose();
  });
}

// Both factory methods end here. A null count comes from the overload without one and makes all
// planes exact: of two planes that is 2, while a given 1 applies just the first to single points.
static Ref<PointCloudFilter> ofPlanes(const Arg<std::vector<Ref<Plane>>>& planes, const int* exactPlaneCount) {
  return call(
      [&](const std::vector<Ref<Plane>>& given) {
        Arr<eng::HalfSpace> sides;
        for (const Ref<Plane>& plane : given) sides.appendOne({engine(plane).origin, engine(plane).z()});
        // The size must be read before the sides are moved into the filter.
        const int exact = exactPlaneCount ? *exactPlaneCount : sides.size();
        return New<PointCloudFilter>(Owner(new eng::PointCloudFilter(std::move(sides), exact)));
      },
      planes);
}
Ref<PointCloudFilter> PointCloudFilterFactory::CreateMultiPlaneFilter(const std::vector<Ref<Plane>>& planes) {
  return ofPlanes(ARG(planes), nullptr);
}
Ref<PointCloudFilter> PointCloudFilterFactory::CreateMultiPlaneFilter(const std::vector<Ref<Plane>>& planes,
                                                                      int exactPlaneCount) {
  return ofPlanes(ARG(planes), &exactPlaneCount);
}

Ref<Outline> PointCloudFilterUtils::GetFilteredOutline(const Ref<PointCloudFilter>& filter, const Ref<Outline>& box) {
  return call(
      [](const eng::PointCloudFilter& f, const geo::Outline& b) { return copyOut<Outline>(f.getFilteredOutline(b)); },
      ARG(filter), ARG(box));
}

// --- PointCloudEngine

// An add-in's count is never believed: behind the buffer lies what is not its own.
static int checked(int count, std::span<CloudPoint> buffer) {
  // Zero and a full buffer are both valid: with room for 100, a count of 100 passes and 101
  // throws. The sign is tested before the cast, which would turn -1 into a huge number.
  if (count < 0 || std::size_t(count) > buffer.size())
    throw InvalidOperationException("The point cloud engine reports " + std::to_string(count) +
                                    " points in a buffer for " + std::to_string(buffer.size()) + ".");
  return count;
}

class IPointSetIteratorBridge final : public eng::IPointSetIterator, Bridge<IPointSetIterator> {
public:
  using Bridge::Bridge;
  void free() override {
    // Calls to the add-in run inside out(), here and in the other bridges, so that whatever it
    // throws, even a plain int, becomes an exception that a reader can catch.
    out([&] { object().Free(); });
  }
  int readPoints(std::span<CloudPoint> buffer) override {
    return out([&] { return checked(object().ReadPoints(buffer), buffer); });
  }
};

class IPointCloudAccessBridge final : public eng::IPointCloudAccess, Bridge<IPointCloudAccess> {
public:
  using Bridge::Bridge;
  double getUnitsToFeetConversionFactor() override {
    return out([&] { return object().GetUnitsToFeetConversionFactor(); });
  }
  Owner<eng::IPointSetIterator> createPointSetIterator(eng::PointCloudFilter& filter, ElementId viewId) override {
    return out([&]() -> Owner<eng::IPointSetIterator> {
      // The filter is wrapped anew and only lent, so an add-in that keeps the wrapper finds it
      // invalid once the engine's filter is gone.
      const auto iterator = object().CreatePointSetIterator(New<PointCloudFilter>(filter), viewId);
      // Null is a valid answer and must stay null, since a bridge around nothing would pass for an
      // iterator.
      return Owner(iterator ? new IPointSetIteratorBridge(iterator) : nullptr);
    });
  }
  int readPoints(eng::PointCloudFilter& filter, ElementId viewId, std::span<CloudPoint> buffer) override {
    return out([&] { return checked(object().ReadPoints(New<PointCloudFilter>(filter), viewId, buffer), buffer); });
  }
  eng::geo::Outline getExtent() override {
    return out([&] {
      const Ref<Outline> extent = object().GetExtent();
      // Tested before engine(extent), so that an add-in without an extent gets a message that
      // tells what is missing.
      if (!extent) throw InvalidOperationException("The point cloud engine gives no extent.");
      return call([&] { return engine(extent); });
    });
  }
  std::string getName() override {
    // The stated return type makes the conversion from String happen inside out() as well.
    return out([&]() -> std::string { return object().GetName(); });
  }
  PointCloudColorEncoding getColorEncoding() override {
    return out([&] { return object().GetColorEncoding(); });
  }
};

class IPointCloudEngineBridge final : public eng::IPointCloudEngine, Bridge<IPointCloudEngine> {
public:
  using Bridge::Bridge;
  Owner<eng::IPointCloudAccess> createPointCloudAccess(const std::string& identifier) override {
    return out([&]() -> Owner<eng::IPointCloudAccess> {
      const auto access = object().CreatePointCloudAccess(identifier);
      // Null tells the engine that the cloud does not exist; creating a type then fails with an
      // error about typeIdentifier.
      return Owner(access ? new IPointCloudAccessBridge(access) : nullptr);
    });
  }
  void free() override {
    out([&] { object().Free(); });
  }
};

static eng::PointCloudEngineRegistry& registry() {
  return eng::TarsilApplication::getApplication_()->service<eng::PointCloudEngineRegistry>();
}

void PointCloudEngineRegistry::RegisterPointCloudEngine(const String& identifier, const Ref<IPointCloudEngine>& engine,
                                                        bool isFileBased) {
  call(
      [&](const std::string& id, const Ref<IPointCloudEngine>& given) {
        // The registry takes over the bridge. Unregistering leads to its free(), and so to Free of
        // the add-in's engine, but not before a reading in progress has ended.
        registry().registerPointCloudEngine(id, Owner(new IPointCloudEngineBridge(given)), isFileBased);
      },
      ARG(identifier), ARG(engine));
}
void PointCloudEngineRegistry::UnregisterPointCloudEngine(const String& identifier) {
  call([](const std::string& id) { registry().unregisterPointCloudEngine(id); }, ARG(identifier));
}
bool PointCloudEngineRegistry::IsEngineFileBased(const String& identifier) {
  return call([](const std::string& id) { return registry().isEngineFileBased(id); }, ARG(identifier));
}
std::vector<String> PointCloudEngineRegistry::GetSupportedEngines() {
  return call([] {
    const std::vector<std::string> identifiers = registry().getSupportedEngines();
    return std::vector<String>(identifiers.begin(), identifiers.end());
  });
}

}  // namespace Vantrel::Tarsil::DB::PointClouds
