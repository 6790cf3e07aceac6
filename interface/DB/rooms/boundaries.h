// Boundaries in the form that Room, Space and Area have each in their own namespace. Not for add-ins.
#pragma once
#include "engine/rooms/RoomElem.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/geometry/Curve.h"
#include "interface/DB/rooms/SpatialElement.h"

namespace Vantrel::Tarsil {

template<class Segment>
std::vector<Ref<Segment>> segmentsOf(const Ref<DB::Document>& document, const eng::geo::CurveLoop& loop) {
  std::vector<Ref<Segment>> all;
  for (std::size_t i = 0; i < loop.curves.size(); ++i)
    all.push_back(New<Segment>(document, loop.origins[i].source, DB::Curve::of(loop.curves[i])));
  return all;
}

// As the document measures areas; null: it has none.
template<class Loops, class Loop, class Segment>
Ref<Loops> boundaryOf(const DB::SpatialElement* self, SourceLocation at = SourceLocation::current()) {
  const auto read = [&]() -> Ref<Loops> {
    const auto loops = New<Loops>();
    for (const eng::geo::CurveLoop& loop : engine(self).getBoundary()) {
      const auto made = New<Loop>();
      for (const Ref<Segment>& segment : segmentsOf<Segment>(self->get_Document(), loop)) made->Append(segment);
      made->set_IsReadOnlyInternal(true);
      loops->Append(made);
    }
    loops->set_IsReadOnlyInternal(true);
    return loops->get_IsEmpty() ? nullptr : loops;
  };
  return call(read, at);
}

}  // namespace Vantrel::Tarsil
