/*
 * Reduces what a type says of its opening to a plain word, so that spellings differing only in
 * case, spaces or dashes compare equal.
 */
#include "engine/families/operation.h"
#include <cctype>
#include "engine/parameters/parameters.h"
#include "engine/types/ElementType.h"

namespace Vantrel::Engine {

std::string getOperation(const ElementType& type) {
  const ParameterValue said = getParameterValue(type, BuiltInParameter::DOOR_OPERATION_TYPE);  // also of windows
  const auto* text = std::get_if<std::string>(&said);
  std::string word;
  for (const char c : text ? *text : "")
    if (std::isalnum(static_cast<unsigned char>(c))) word += char(std::tolower(static_cast<unsigned char>(c)));
  // Still empty if the value holds no text.
  return word;
}

}  // namespace Vantrel::Engine
