// The two members behind a PROPERTY of a public header, which lead to a field of the engine object:
//   PROPERTY_OF(KDRWExportOptions, bool, SharedCoords, sharedCoords)
// The field's name is also that of the argument, should it be refused.
#pragma once
#include "interface/core/Call.h"

#define PROPERTY_OF(Class, T, Name, field)                                          \
  T Class::get_##Name() const { return get<&Class::Engine::field>(this); }          \
  void Class::set_##Name(const T& value) {                                          \
    set<&Class::Engine::field>(this, Arg(value, ManagedToNativeParameter(#field))); \
  }
