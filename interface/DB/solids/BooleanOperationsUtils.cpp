/*
 * Joins, cuts or otherwise combines two solids, either into a new solid or in place of the first.
 * Both entry points go through combined, which checks the operation, computes the shape and
 * returns an extract of its own. They differ in where that result goes and in which first solid
 * they accept.
 */
#include "interface/DB/solids/BooleanOperationsUtils.h"
#include "engine/solids/graphics.h"
#include "engine/solids/make.h"
#include "interface/core/Geometry.h"
#include "interface/DB/solids/Solid.h"

namespace Vantrel::Tarsil::DB {

static geo::Extract combined(const geo::Extract& first, const geo::Extract& second, BooleanOperationsType type) {
  // The value is checked before it is cast to geo::Combine below. The cast keeps the number, so
  // both enumerations have to number their operations alike.
  if (!isMember(type)) throw Exceptions::ArgumentOutOfRangeException("booleanType", "");
  geo::Node node = *first.node;  // keeps its style and material
  node.shape = combine(first.solid(), std::array{second.as<geo::SolidPtr>()}, geo::Combine(type));
  return geo::Extract::own(std::move(node));
}

Ref<Solid> BooleanOperationsUtils::ExecuteBooleanOperation(const Ref<Solid>& solid0, const Ref<Solid>& solid1,
                                                           BooleanOperationsType booleanType) {
  return call([&](auto& first, auto& second) { return copyOut<Solid>(combined(first, second, booleanType)); },
              ARG(solid0), ARG(solid1));
}

void BooleanOperationsUtils::ExecuteBooleanOperationModifyingOriginalSolid(const Ref<Solid>& solid0,
                                                                           const Ref<Solid>& solid1,
                                                                           BooleanOperationsType booleanType) {
  call(
      [&](geo::Extract& first, auto& second) {
        // Only a solid that owns its geometry may be overwritten; otherwise the geometry still
        // belongs to an element.
        if (!first.owned)
          throw Exceptions::ArgumentException("The first solid object cannot be obtained directly from an element.",
                                              "solid0");
        // The result is complete before it is assigned, so an exception from combined leaves the
        // first solid as it was.
        first = combined(first, second, booleanType);
      },
      ARG(solid0), ARG(solid1));
}

}  // namespace Vantrel::Tarsil::DB
