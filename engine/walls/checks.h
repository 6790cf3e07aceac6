// What walls check about themselves.
#pragma once
#include "engine/checks/Traces.h"

namespace Vantrel::Engine {

// Straight walls of one level that stand in each other along a piece of one line. Of walls that have only become higher
// nobody asks: that happens to thousands at once.
class OverlappingWalls final : public Traces {
public:
  using Traces::Traces;
  static FieldSet fieldsOf(const ARuntimeClass& c);
protected:
  std::optional<Trace> traceOf(const Element& e) const override;
};

}  // namespace Vantrel::Engine
