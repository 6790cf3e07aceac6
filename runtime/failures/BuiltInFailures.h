// The ids of the built-in failures. Their names stand in runtime/vocabulary, a line each.
#pragma once
#include "runtime/failures/Failures.h"

namespace Vantrel::Tarsil::DB {

// BuiltInFailures::OverlapFailures::WallsOverlap, and all others.
struct BuiltInFailures {
#define FAILURES(group) struct group {
#define ROW(severity, group, name, ...) static const FailureDefinitionId name;
#define END \
  }         \
  ;
#include "runtime/vocabulary/failures.inc"
};

}  // namespace Vantrel::Tarsil::DB
