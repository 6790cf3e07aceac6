// What an add-in implements to bring point clouds of its own format into the model: the engine, the points that it
// hands over, and the filter that says which are wanted.
#pragma once
#include <span>
#include <vector>
#include "interface/core/Held.h"
#include "runtime/Enumeration.h"
#include "runtime/enumerations/PointClouds.h"
#include "runtime/Object.h"
#include "runtime/String.h"
#include "runtime/Values.h"

namespace Vantrel::Engine {
class PointCloudFilter;
class PointCollection;
class PointIterator;
}
namespace Vantrel::Tarsil::DB {
class Outline;
class Plane;
}
namespace Vantrel::Tarsil::DB::PointClouds {

class PointIterator : public Owning<Vantrel::Engine::PointIterator> {  // keeps the points, also of a freed collection
public:
  using Owning::Owning;
  CloudPoint get_Current() const;
  bool MoveNext();  // at first to the first point
  bool IsDone() const;
  void Reset();
  void Free();
};

class PointCollection : public Owning<Vantrel::Engine::PointCollection> {  // what was read from a cloud
public:
  using Owning::Owning;
  int get_Count() const;
  const CloudPoint* GetPointBufferPointer() const;  // to Count points, as long as the collection or an iterator lives
  Ref<PointIterator> GetPointIterator() const;
  Ref<PointIterator> GetEnumerator() const { return GetPointIterator(); }
  void Free();
  auto begin() const { return Enumeration(GetPointIterator()); }  // "for (const CloudPoint& p : points)"
  auto end() const { return Enumeration<PointIterator>(); }
};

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

// An add-in registers an engine, and the host asks that for clouds and points. ReadPoints writes points to the
// beginning of the buffer and gives their number, which the buffer's size limits.

class IPointSetIterator : public virtual Object {
public:
  virtual int ReadPoints(std::span<CloudPoint> buffer) = 0;  // the next ones; 0: there are no more
  virtual void Free() = 0;                                   // it is not read any more
};

class IPointCloudAccess : public virtual Object {  // one cloud, in units and coordinates of its own
public:
  virtual double GetUnitsToFeetConversionFactor() = 0;
  // Null: the cloud has none, and is always read at once.
  virtual Ref<IPointSetIterator> CreatePointSetIterator(const Ref<PointCloudFilter>& rFilter, ElementId viewId) = 0;
  virtual int ReadPoints(const Ref<PointCloudFilter>& rFilter, ElementId viewId, std::span<CloudPoint> buffer) = 0;
  virtual Ref<Outline> GetExtent() = 0;
  virtual String GetName() = 0;
  virtual PointCloudColorEncoding GetColorEncoding() = 0;
};

class IPointCloudEngine : public virtual Object {
public:
  virtual Ref<IPointCloudAccess> CreatePointCloudAccess(const String& identifier) = 0;  // null: there is no such cloud
  virtual void Free() = 0;                                                              // it is not asked any more
};

class PointCloudEngineRegistry {
public:
  static void RegisterPointCloudEngine(const String& identifier, const Ref<IPointCloudEngine>& engine,
                                       bool isFileBased);
  static void UnregisterPointCloudEngine(const String& identifier);
  static bool IsEngineFileBased(const String& identifier);
  static std::vector<String> GetSupportedEngines();  // their identifiers
};

}  // namespace Vantrel::Tarsil::DB::PointClouds
