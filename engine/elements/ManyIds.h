// Sets of ids, and maps by them, may hold thousands and change by one: nobody needs to read them all.
#pragma once
#include "engine/elements/FieldType.h"

namespace Vantrel::Engine {

struct ManyIds {
  bool (*names)(const void*, ElementId);
  void (*forget)(void*, ElementId);
  void (*readNew)(const void*, const void* before, ReadId);  // and perhaps some that were there before
};

}  // namespace Vantrel::Engine
