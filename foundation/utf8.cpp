#include "foundation/utf8.h"
#include <cstdint>
#include <cstring>

namespace Vantrel {

// The length of the character that begins here; 0: it is none. Each has one form only, and halves of pairs are none.
static std::size_t characterAt(std::string_view text) {
  const auto byte = [&](std::size_t i) { return i < text.size() ? static_cast<unsigned char>(text[i]) : 0u; };
  const auto follows = [&](std::size_t i) { return (byte(i) & 0xC0) == 0x80; };
  const unsigned first = byte(0), second = byte(1);
  if (first < 0x80) return 1;
  if (first < 0xC2 || first > 0xF4 || !follows(1)) return 0;
  if (first < 0xE0) return 2;
  if (first < 0xF0) {
    const bool shorter = first == 0xE0 && second < 0xA0, half = first == 0xED && second >= 0xA0;
    return !shorter && !half && follows(2) ? 3 : 0;
  }
  const bool shorter = first == 0xF0 && second < 0x90, beyond = first == 0xF4 && second >= 0x90;
  return !shorter && !beyond && follows(2) && follows(3) ? 4 : 0;
}

bool isUtf8(std::string_view text) {
  while (!text.empty()) {
    std::uint64_t eight;  // as a rule they are plain letters
    if (text.size() >= sizeof eight &&
        (std::memcpy(&eight, text.data(), sizeof eight), (eight & 0x8080808080808080) == 0)) {
      text.remove_prefix(sizeof eight);
      continue;
    }
    const std::size_t length = characterAt(text);
    if (length == 0) return false;
    text.remove_prefix(length);
  }
  return true;
}

}  // namespace Vantrel
