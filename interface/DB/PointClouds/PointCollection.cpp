/*
 * Exposes an engine point collection and its iterators, each wrapper owning its engine object.
 * Calls are forwarded through get or call, and both Free methods first touch the engine object and
 * then dispose of it.
 */
#include "interface/DB/PointClouds/PointCollection.h"
#include "engine/pointclouds/PointCollection.h"
#include "interface/core/Call.h"

namespace Vantrel::Tarsil::DB::PointClouds {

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
  // The engine returns the iterator by value; it is put on the heap so that the wrapper can own it
  // apart from this collection.
  return call([&] { return New<PointIterator>(Owner(new eng::PointIterator(engine(this).getPointIterator()))); });
}
void PointCollection::Free() {
  call([&] {
    engine(this);
    Dispose();
  });
}

}  // namespace Vantrel::Tarsil::DB::PointClouds
