#pragma once
#include "runtime/Object.h"
#include "runtime/Shapes.h"

namespace Vantrel::Tarsil::DB {

class Solid;

class BooleanOperationsUtils : public Object {
  BooleanOperationsUtils() = delete;
public:
  // A new solid. It has no faces when nothing is left.
  static Ref<Solid> ExecuteBooleanOperation(const Ref<Solid>& solid0, const Ref<Solid>& solid1,
                                            BooleanOperationsType booleanType);
  // The first solid becomes the result; one that belongs to an element is refused.
  static void ExecuteBooleanOperationModifyingOriginalSolid(const Ref<Solid>& solid0, const Ref<Solid>& solid1,
                                                            BooleanOperationsType booleanType);
};

}  // namespace Vantrel::Tarsil::DB
