// What may not be twice in one place, or only with a warning.
#pragma once
#include "engine/checks/Traces.h"

namespace Vantrel::Engine {

// Each says which fields its traces follow from.
class SameMarks final : public Traces {  // of one category
public:
  using Traces::Traces;
  static FieldSet fieldsOf(const ARuntimeClass& c);
  static const std::string& markOf(const Element& e);  // empty when it has none
protected:
  std::optional<Trace> traceOf(const Element& e) const override;
};

class SamePlaces final : public Traces {  // of instances of one type
public:
  using Traces::Traces;
  static FieldSet fieldsOf(const ARuntimeClass& c);
protected:
  std::optional<Trace> traceOf(const Element& e) const override;
};

// Straight walls of one level that stand in each other along a piece of one line. Of walls that have only become higher
// nobody asks: that happens to thousands at once.
class OverlappingWalls final : public Traces {
public:
  using Traces::Traces;
  static FieldSet fieldsOf(const ARuntimeClass& c);
protected:
  std::optional<Trace> traceOf(const Element& e) const override;
};

class SameElevations final : public Traces {  // of levels
public:
  using Traces::Traces;
  static FieldSet fieldsOf(const ARuntimeClass& c);
protected:
  std::optional<Trace> traceOf(const Element& e) const override;
};

}  // namespace Vantrel::Engine
