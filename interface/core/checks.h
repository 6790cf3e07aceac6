// Checks that members of many areas share, with their given texts. Not for add-ins. Names: see engine/document/names.h.
#pragma once
#include "interface/core/Call.h"

namespace Vantrel::Engine {
enum class FamilyOperation;
}
namespace Vantrel::Tarsil {

// Refuses while no transaction is open, or changes are forbidden for another reason.
void validateCanModifyDocument(const eng::ADocument& document, const char* msg = "The document is not modifiable.");

// Refuses what this kind of family cannot have. Projects can have all.
void validateFamilyCreationMethod(const eng::ADocument& document, eng::FamilyOperation operation);

// Refuses what the document or the application may not do for a while: "Print is temporarily disabled."
void validateNotLimited(const eng::ADocument& document, unsigned limitation, const std::string& action);

// Refuses while updaters run.
void validateNotInDynamicUpdate(const eng::ADocument& document, const std::string& methodName);

void verifyStringArgumentIsNotNullOrEmpty(const String& argument, const char* argName);  // nor only white space

// Finite, and not the largest or smallest that there is: those stand for "no value".
bool isDoubleParameterValid(double value);
struct APIBasicTypesHelper {
  static bool IsDoubleNanOrInfinity(double value);
};

// Throws what the engine's refusal means to an add-in; nothing for Err::None.
void errToExceptionHandler(eng::Err err);

bool isSameName(const std::string& a, const std::string& b);  // in whatever case
// The first element with this name; null when there is none.
template<class Elements> auto findElementByName(const Elements& elements, const String& name) {
  for (const auto& e : elements)
    if (e && isSameName(e->get_Name(), name)) return e;
  return std::remove_cvref_t<decltype(*begin(elements))>();
}

}  // namespace Vantrel::Tarsil
