#pragma once
#include <vector>
#include "interface/core/Held.h"
#include "runtime/PointClouds.h"

namespace Vantrel::Engine {
class PointCloudFilter;
}
namespace Vantrel::Tarsil::DB {
class Outline;
class Plane;
}
namespace Vantrel::Tarsil::DB::PointClouds {

// Which points of a cloud are wanted. One that an engine is given lives during that call; keep a Clone for later.
class PointCloudFilter : public Object {
  Held<Vantrel::Engine::PointCloudFilter> m_pOwnedObject;  // null: lent
  TarsilAPIManagedWeakPointer<Vantrel::Engine::PointCloudFilter> m_wpRefObject;
public:
  using Engine = Vantrel::Engine::PointCloudFilter;
  explicit PointCloudFilter(Held<Engine> own);
  explicit PointCloudFilter(Engine& lent);
  Engine& native() const { return m_wpRefObject.getValidPtr(); }
  void Dispose();

  bool TestPoint(const CloudPoint& point) const;
  // For all points of a box at once. 1: they pass; -1: none does; 0: each must be tested.
  int TestCell(const XYZ& min, const XYZ& max) const;
  void PrepareForCell(const XYZ& min, const XYZ& max, int numTests);  // many points in the box will be tested
  Ref<PointCloudFilter> Clone() const;
  Ref<Outline> GetFilterOutline() const;  // all that passes lies in it
  void Free();                            // it is not used any more
};

class PointCloudFilterFactory {
public:
  // Lets the points pass that lie on no plane's back; its normal points to the front.
  static Ref<PointCloudFilter> CreateMultiPlaneFilter(const std::vector<Ref<Plane>>& planes);
  // Only the first planes are applied to each point, the others to whole cells: faster, and good enough to draw.
  static Ref<PointCloudFilter> CreateMultiPlaneFilter(const std::vector<Ref<Plane>>& planes, int exactPlaneCount);
};

class PointCloudFilterUtils {
public:
  static Ref<Outline> GetFilteredOutline(const Ref<PointCloudFilter>& filter, const Ref<Outline>& box);
};

}  // namespace Vantrel::Tarsil::DB::PointClouds
