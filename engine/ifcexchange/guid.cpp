#include "engine/ifcexchange/guid.h"
#include "engine/document/ADocument.h"
#include "engine/exchange/options.h"

namespace Vantrel::Engine {

using Bits = unsigned __int128;

static Bits bitsOf(const Tarsil::Guid& guid) {
  Bits bits = 0;
  for (int i = 0; i < 16; ++i) bits = bits << 8 | guid.bytes()[i];
  return bits;
}
static std::string toDigits(Bits bits) {  // of 6 bits each
  std::string text(22, '0');
  for (int i = 21; i >= 0; --i, bits >>= 6)
    text[std::size_t(i)] = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz_$"[int(bits & 63)];
  return text;
}
std::string toIfcGuid(const Tarsil::Guid& guid) { return toDigits(bitsOf(guid)); }

std::string ifcGuidOf(const ADocument& document, Tarsil::DB::ElementId element, std::string_view role) {
  Bits bits = bitsOf(document.find(element) ? getExportId(document, element) : document.identity());
  constexpr Bits kPrime = Bits(1) << 88 | 0x13B;  // of the hash FNV-1a, which is the same on every machine
  for (const unsigned char c : role) bits = (bits ^ c) * kPrime;
  return toDigits(bits);
}

}  // namespace Vantrel::Engine
