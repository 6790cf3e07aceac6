/*
 * Writes an identity as the 36 characters of its GUID, a dash and eight hexadecimal digits, and
 * reads only text of exactly that form.
 */
#include "engine/elements/ElementBasis.h"
#include <charconv>
#include "runtime/Exceptions.h"

namespace Vantrel::Engine {

using Tarsil::DB::ElementId, Tarsil::Exceptions::ArgumentException;

static constexpr std::size_t kGuid = 36, kId = 8;

std::string ElementBasis::toString() const {
  char digits[kId + 1];
  std::snprintf(digits, sizeof digits, "%08x", unsigned(id_.get_IntegerValue()));
  return episode_.ToString() + '-' + digits;
}

std::optional<ElementBasis> ElementBasis::fromString(std::string_view text) {
  if (text.size() != kGuid + 1 + kId) return {};
  const std::string_view digits = text.substr(kGuid + 1);
  // Stays 0 when no digit can be read. No error is looked at here: text with anything but digits
  // differs from what toString() gives.
  unsigned id = 0;
  std::from_chars(digits.begin(), digits.end(), id, 16);
  try {
    const ElementBasis basis(Tarsil::Guid(std::string(text.substr(0, kGuid))), ElementId(int(id)));
    if (basis.toString() == text) return basis;  // there is one way to write it
  } catch (const ArgumentException&) {}
  return {};
}

}  // namespace Vantrel::Engine
