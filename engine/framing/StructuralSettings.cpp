/*
 * Finds the settings in force for a document and tells which symbols may be used on drawings.
 */
#include "engine/framing/StructuralSettings.h"
#include "engine/document/ADocument.h"
#include "engine/families/FamilySymbol.h"

namespace Vantrel::Engine {

const StructuralSettings& StructuralSettings::of(const ADocument& document) {
  const auto* own = document.only<StructuralSettings>();
  // A document without its own settings reads the prototype of the class, which holds the defaults
  // and is shared, hence const.
  return own ? *own : static_cast<const StructuralSettings&>(*classOf<StructuralSettings>().prototype);
}

static bool isOneOf(const Element& symbol, std::initializer_list<BuiltInCategory> categories) {
  // Anything but a FamilySymbol fails, whatever its category.
  return cast<FamilySymbol>(&symbol) &&
         std::any_of(categories.begin(), categories.end(), [&](auto c) { return symbol.getCategoryId() == c; });
}
bool StructuralSettings::canStandForMembers(const Element& symbol) {
  return isOneOf(symbol, {BuiltInCategory::OST_StructuralBracePlanReps, BuiltInCategory::OST_GenericAnnotation});
}
bool StructuralSettings::canStandForSupports(const Element& symbol) {
  return isOneOf(symbol, {BuiltInCategory::OST_BoundaryConditions, BuiltInCategory::OST_GenericAnnotation});
}

}  // namespace Vantrel::Engine
