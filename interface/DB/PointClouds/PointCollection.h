#pragma once
#include "interface/core/Held.h"
#include "runtime/Enumeration.h"
#include "runtime/PointClouds.h"

namespace Vantrel::Engine {
class PointCollection;
class PointIterator;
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

}  // namespace Vantrel::Tarsil::DB::PointClouds
