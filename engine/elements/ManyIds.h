// Sets of ids, and maps by them, may hold thousands and change by one: nobody needs to read them all.
#pragma once
#include "engine/elements/FieldType.h"

namespace Vantrel::Engine {

struct ManyIds {
  bool (*names)(const void*, ElementId);
  void (*forget)(void*, ElementId);
  void (*readNew)(const void*, const void* before, ReadId);  // and perhaps some that were there before
};
const ManyIds* findManyIds(const FieldType& type);
inline const ManyIds* manyIdsOf(const FieldType& type) {  // null: its values are small, or have to be read
  return type.bytes > 0 ? nullptr : findManyIds(type);    // trees do not tell by their bytes
}

}  // namespace Vantrel::Engine
