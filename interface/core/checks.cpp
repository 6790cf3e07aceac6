/*
 * Turns states and error codes of the engine into the exceptions that add-ins see. The validating
 * functions and the string check return silently or throw with a text and a FunctionId, so callers
 * run them before they act; errToExceptionHandler does the same with the code an operation gave
 * back. The tests of numbers and names just answer with a bool.
 */
#include "interface/core/checks.h"
#include <cmath>
#include <limits>
#include "engine/application/TarsilApplication.h"
#include "engine/document/names.h"
#include "engine/families/Family.h"
#include "engine/filters/FilterRule.h"

namespace Vantrel::Tarsil {

using namespace Exceptions;

void validateCanModifyDocument(const eng::ADocument& document, const char* msg) {
  if (!document.isModifiable())
    throw InvalidOperationException(msg, FunctionId("APIUtility::validateCanModifyDocument"));
}

void validateNotLimited(const eng::ADocument& document, unsigned limitation, const std::string& action) {
  // Either is enough to refuse: a limitation of the document itself or a temporary one of its
  // application.
  if (document.isLimited(limitation) || eng::TarsilApplication::of(document).isAPITempLimited(limitation))
    throw InvalidOperationException(action + " is temporarily disabled.", FunctionId::ofMember());
}

void validateFamilyCreationMethod(const eng::ADocument& document, eng::FamilyOperation operation) {
  // A document without an owner family passes, and the null test must stay in front of allows().
  if (const eng::Family* family = eng::getOwnerFamily(document); family && !family->allows(operation))
    throw InvalidOperationException("The attempted operation is not permitted in this type of family.",
                                    FunctionId("APIUtility::validateFamilyCreationMethod"));
}

void validateNotInDynamicUpdate(const eng::ADocument& document, const std::string& methodName) {
  if (document.isInDynamicUpdate())
    throw ForbiddenForDynamicUpdateException(methodName + " may not be called during dynamic update.",
                                             FunctionId("APIUtility::validateNotInDynamicUpdate"));
}

void verifyStringArgumentIsNotNullOrEmpty(const String& argument, const char* argName) {
  const FunctionId at("APIUtility::verifyStringArgumentIsNotNullOrEmpty");
  // Null comes first, since it has an exception type of its own and trimming needs a string. Mind
  // the order of arguments: this constructor takes the name before the text, the next one after
  // it.
  if (argument.IsNull()) throw ArgumentNullException(argName, "Value cannot be null.", at);
  // Trims for the test alone: "   " is refused, " x" passes and keeps its blank.
  if (eng::trimmed(argument).empty()) throw ArgumentException("The value cannot be empty.", argName, at);
}

bool APIBasicTypesHelper::IsDoubleNanOrInfinity(double value) { return !std::isfinite(value); }
// The strict comparison shuts out both extremes and the infinities. NaN needs no test of its own,
// as it compares false with everything.
bool isDoubleParameterValid(double value) { return std::abs(value) < std::numeric_limits<double>::max(); }

void errToExceptionHandler(eng::Err err) {
  const FunctionId at("APIUtility::errToExceptionHandler");
  // The number is kept for the default branch, so an unlisted code such as 42 still shows up in
  // the text. Codes 5 and 7 pass an empty argument name, because the code doesn't tell which
  // argument was at fault.
  switch (const int code = int(err)) {
    case 0:
      return;
    case 5:
      throw ArgumentException(
          "One of the conditions for the inputs was not satisfied. Consult the documentation for requirements for each "
          "argument.",
          "", at);
    case 7:
      throw ArgumentException("The input curve loop does not lie in a  plane.", "", at);
    case 95:
      throw InvalidOperationException("The attempted operation is not permitted in this type of family.", at);
    default:
      throw ApplicationException("Unexpected internal error: code " + std::to_string(code) + ".", at);
  }
}

bool isSameName(const std::string& a, const std::string& b) {
  return eng::compare(eng::Comparison::Equals, a, b, false);
}

}  // namespace Vantrel::Tarsil
