/*
 * Puts an engine point filter behind the interface's own class, whether the wrapper owns it or
 * only borrows it. Queries run inside call() and reach the engine object through the weak pointer;
 * a cell comes in as two corners and is turned into an outline first. The factory reduces planes
 * to half spaces and hands the finished filter to a wrapper that owns it. After Free or Dispose a
 * wrapper has no engine object left to ask.
 */
#include "interface/DB/PointClouds/PointCloudFilter.h"
#include "engine/pointclouds/PointCloudFilter.h"
#include "interface/core/Geometry.h"
#include "interface/DB/geometry/Outline.h"
#include "interface/DB/geometry/Plane.h"

namespace Vantrel::Tarsil::DB::PointClouds {

// The pointer is taken from m_pOwnedObject, since own has been moved from by then. This needs
// m_pOwnedObject to stay declared before m_wpRefObject in the class, because members are
// initialised in that order.
PointCloudFilter::PointCloudFilter(Held<Engine> own)
    : m_pOwnedObject(std::move(own)),
      m_wpRefObject(&m_pOwnedObject.get()) {}
PointCloudFilter::PointCloudFilter(Engine& lent) : m_pOwnedObject(Owner<Engine>()), m_wpRefObject(&lent) {}
void PointCloudFilter::Dispose() {
  // The reference goes first, so that it never points to an object that has just been destroyed.
  m_wpRefObject.Dispose();
  m_pOwnedObject.Dispose();
}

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
  return call([&](const XYZ& a, const XYZ& b) { return int(engine(this).testCell(boxOf(a, b))); }, ARG(min), ARG(max));
}
void PointCloudFilter::PrepareForCell(const XYZ& min, const XYZ& max, int numTests) {
  call([&](const XYZ& a, const XYZ& b) { engine(this).prepareForCell(boxOf(a, b), numTests); }, ARG(min), ARG(max));
}
Ref<PointCloudFilter> PointCloudFilter::Clone() const {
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

// The count is a pointer so that "none given" differs from every number, 0 included.
static Ref<PointCloudFilter> ofPlanes(const Arg<std::vector<Ref<Plane>>>& planes, const int* exactPlaneCount) {
  return call(
      [&](const std::vector<Ref<Plane>>& given) {
        Arr<eng::HalfSpace> sides;
        for (const Ref<Plane>& plane : given) sides.appendOne({engine(plane).origin, engine(plane).z()});
        // Without a count each plane is exact: six planes give 6. With a count of 2, the first two
        // of the six are exact, so the order of the planes matters.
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

}  // namespace Vantrel::Tarsil::DB::PointClouds
