#include "interface/core/Registry.h"
#include "foundation/kvx.h"
#include "runtime/Exceptions.h"

namespace Vantrel::Tarsil {

using namespace Exceptions;

APIObjectRuntimeMap::Creator APIObjectRuntimeMap::getAPIObjectCreator(const AObject& object) {
  for (const ARuntimeClass* c = &object.getRuntimeClass(); c; c = c->parent)
    if (c->wrapper) return c->wrapper;
  throw InternalException("Error converting native object to API. No match found for " + object.getRuntimeClass().name +
                          " or any of its parents.");
}

static kvx::map<Type, const ARuntimeClass*> types;

void APITypeMap::registerNativeTypeMap(Type type, const ARuntimeClass& c) { types[type] = &c; }

const ARuntimeClass& APITypeMap::getNativeType(Type type) {
  const auto found = types.find(type);
  if (found == types.end()) throw ArgumentException("Input type is not a recognized Tarsil API type", "type");
  return *found->second;
}

Type APITypeMap::getManagedType(const ARuntimeClass& c) {
  for (const auto& [type, native] : types)
    if (native == &c) return type;
  throw InternalException("Unrecognized native class not found in type map.");
}

void throwUnpaired(Type type) { throw EngineFault(type.get_FullName() + " is not listed in its area's pairs.cpp"); }

void pairDB();

void registerPairs() {  // a line for each area
  pairDB();
}

}  // namespace Vantrel::Tarsil
