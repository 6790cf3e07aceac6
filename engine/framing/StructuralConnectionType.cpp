/*
 * Makes connection types and decides which family symbols may stand for them. A new type copies
 * its cutback from the settings once and holds its own value from then on.
 */
#include "engine/framing/StructuralConnectionType.h"
#include "engine/document/names.h"
#include "engine/elements/Properties.h"
#include "engine/families/FamilySymbol.h"
#include "engine/framing/StructuralSettings.h"

namespace Vantrel::Engine {

bool StructuralConnectionType::validFamilySymbolId(const ADocument& document, StructuralConnectionApplyTo applyTo,
                                                   ElementId id) {
  // An id under which no FamilySymbol is found fails, and so does an applyTo outside its
  // enumeration.
  const auto* symbol = document.find<FamilySymbol>(id);
  return isMember(applyTo) && symbol &&
         (symbol->getCategoryId() == BuiltInCategory::OST_StructConnectionSymbols ||
          symbol->getCategoryId() == BuiltInCategory::OST_GenericAnnotation);
}

ElementId StructuralConnectionType::create(ADocument& document, StructuralConnectionApplyTo applyTo,
                                           const std::string& name, ElementId familySymbolId) {
  // The symbol is taken as given, so ask validFamilySymbolId before.
  const auto made = document.add<StructuralConnectionType>();
  made->applyTo = applyTo;
  made->familySymbolId = familySymbolId;
  // Whatever is not BeamsAndBraces gets the cutback of columns.
  const StructuralSettings& usual = StructuralSettings::of(document);
  made->cutback = applyTo == StructuralConnectionApplyTo::BeamsAndBraces ? usual.symbolicCutbackForBeamAndTruss
                                                                         : usual.symbolicCutbackForColumn;
  assignName(*made, name);
  return made->id();
}
Err StructuralConnectionType::setFamilySymbolId(ElementId id) {
  // Judged by the applyTo the type has now; if it fails, the former symbol stays.
  if (!validFamilySymbolId(document(), applyTo, id)) return Err::Failed;
  familySymbolId = id;
  return Err::None;
}

void StructuralConnectionType::properties(Properties<StructuralConnectionType>& p) {
  p.add<&StructuralConnectionType::name>(BuiltInParameter::STRUCT_CONNECTION_TYPE_NAME);
}

}  // namespace Vantrel::Engine
