#include "engine/ifcexchange/guid.h"
#include "engine/exchange/options.h"
#include "engine/ifcexchange/IFCIds.h"
#include "engine/types/ElementType.h"

namespace Vantrel::Engine {

using Bits = unsigned __int128;
constexpr std::string_view kDigits = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz_$";
constexpr std::size_t kLength = 22;

static Bits bitsOf(const Tarsil::Guid& guid) {
  Bits bits = 0;
  for (int i = 0; i < 16; ++i) bits = bits << 8 | guid.bytes()[i];
  return bits;
}
static std::string toDigits(Bits bits) {  // of 6 bits each
  std::string text(kLength, '0');
  for (int i = kLength - 1; i >= 0; --i, bits >>= 6) text[std::size_t(i)] = kDigits[std::size_t(bits & 63)];
  return text;
}
static Bits fromDigits(const std::string& text) {
  Bits bits = 0;
  for (const char c : text) bits = bits << 6 | kDigits.find(c);
  return bits;
}
bool isIfcGuid(const std::string& text) {
  return text.size() == kLength && text[0] < '4' && text.find_first_not_of(kDigits) == std::string::npos;
}
std::string toIfcGuid(const Tarsil::Guid& guid) { return toDigits(bitsOf(guid)); }

// What an element or the project was called in the file from which it came; role: then without it. Null: nothing.
static const std::string* findOwnId(const ADocument& document, ElementId element, std::string_view& role) {
  const IFCIds* all = document.only<IFCIds>();
  if (!all) return nullptr;
  const Element* e = document.find(element);
  const auto own = [&](const std::string& id) {
    role = {};
    return id.empty() ? nullptr : &id;
  };
  if (!e && role == "IfcSite") return own(all->siteId);
  if (!e && role == "IfcBuilding") return own(all->buildingId);
  if (!e) return all->projectId.empty() ? nullptr : &all->projectId;
  const int number = element.get_IntegerValue();
  if (!cast<ElementType>(e)) return all->find(number);
  // A type is written once as it is, and once mirrored.
  const std::string* id = all->find(role.starts_with("mirrored ") ? -number : number);
  if (id) role = {};
  return id;
}

std::string ifcGuidOf(const ADocument& document, Tarsil::DB::ElementId element, std::string_view role) {
  const std::string_view whole = role;
  const std::string* own = findOwnId(document, element, role);
  if (own && role.empty()) return *own;
  Bits bits = own                      ? fromDigits(*own)
              : document.find(element) ? bitsOf(getExportId(document, element))
                                       : bitsOf(document.identity());
  constexpr Bits kPrime = Bits(1) << 88 | 0x13B;  // of the hash FNV-1a, which is the same on every machine
  for (const unsigned char c : whole) bits = (bits ^ c) * kPrime;
  return toDigits(bits);
}

}  // namespace Vantrel::Engine
