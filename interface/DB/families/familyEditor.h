// What the members of FamilyManager ask of the document that they stand in.
#pragma once
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"
#include "engine/parameters/ParamDef.h"
#include "interface/core/Call.h"
#include "interface/DB/families/FamilyManager.h"
#include "interface/DB/families/FamilyParameter.h"

namespace Vantrel::Tarsil::DB {

// Finds the family of a document, its types and its current type, and vets parameters that callers
// hand in. The lookups go through familyOf, so a document without an owner family is refused
// before its types are read.
inline const char* const kNotRenewed = "Document regeneration failed.";

inline const eng::Family& familyOf(const eng::ADocument& document) {
  if (const eng::Family* family = eng::getOwnerFamily(document)) return *family;
  throw Exceptions::InvalidOperationException("The family document is invalid.", FunctionId::ofMember());
}
inline const eng::FamilySymbol* currentTypeOf(const eng::ADocument& document) {
  // Called only for its exception; the result is not needed.
  familyOf(document);
  return document.find<eng::FamilySymbol>(document.only<eng::FamilyDocumentSettings>()->currentTypeId);
}
inline std::vector<const eng::FamilySymbol*> typesOf(const eng::ADocument& document) {
  return document.users<&eng::FamilySymbol::familyId>(familyOf(document).id());
}

inline void requireOwn(const FamilyManager* manager, const Ref<FamilyParameter>& parameter, const char* argName,
                       const char* refusal = "It is an invalid family parameter.") {
  if (!parameter) throw Exceptions::ArgumentNullException(argName, "Value cannot be null.", FunctionId::ofMember());
  // Refuses a parameter of another document, and also one whose definition has gone since the
  // caller got hold of it. Callers may therefore dereference getParamDef for this id afterwards.
  // The null test has to come first.
  if (!parameter->isOf(manager->native()) || !getParamDef(manager->native(), parameter->get_Id()))
    throw Exceptions::ArgumentException(refusal, argName, FunctionId::ofMember());
}

}  // namespace Vantrel::Tarsil::DB
