// New elements of which each has a name of its own.
#pragma once
#include "engine/document/ADocument.h"
#include "engine/document/findNamed.h"
#include "engine/document/names.h"

namespace Vantrel::Engine {

template<class E> ElementId createNamed(ADocument& document, const std::string& name) {
  validateNameString(name, "strName");
  if (findNamed(document, classOf<E>(), name)) throw ArgumentException("Name must be unique.", "strName");
  const Edit<E> made = document.add<E>();
  made->name = name;
  return made->id();
}

}  // namespace Vantrel::Engine
