#include "engine/datums/LineAndTextAttrSymbol.h"

namespace Vantrel::Engine {

template<class T> static ElementId firstOrNew(ADocument& document, const char* name) {
  if (const T* type = document.only<T>()) return type->id();
  const Edit<T> made = document.add<T>();
  made->name = name;
  return made->id();
}
ElementId LevelAttributes::getOrCreateDefault(ADocument& document) {
  return firstOrNew<LevelAttributes>(document, "Level head");
}
ElementId GridAttributes::getOrCreateDefault(ADocument& document) {
  return firstOrNew<GridAttributes>(document, "Grid bubble");
}

}  // namespace Vantrel::Engine
