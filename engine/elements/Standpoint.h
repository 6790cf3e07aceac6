// From where in time somebody looks at a building, and at which of its alternatives.
#pragma once
#include "runtime/Values.h"

namespace Vantrel::Engine {

struct Standpoint {
  Tarsil::DB::ElementId phase{};   // at its end; invalid: of the last one
  Tarsil::DB::ElementId option{};  // on which somebody works; invalid: in the main model, with the primary ones
  bool operator==(const Standpoint&) const = default;
};

}  // namespace Vantrel::Engine
