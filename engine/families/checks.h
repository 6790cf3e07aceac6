// What instances of families check about themselves.
#pragma once
#include "engine/checks/Traces.h"

namespace Vantrel::Engine {

class SamePlaces final : public Traces {  // of instances of one type
public:
  using Traces::Traces;
  static FieldSet fieldsOf(const ARuntimeClass& c);
protected:
  std::optional<Trace> traceOf(const Element& e) const override;
};

}  // namespace Vantrel::Engine
