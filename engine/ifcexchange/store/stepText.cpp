#include "engine/ifcexchange/store/stepText.h"
#include <charconv>
#include <cstdio>

namespace Vantrel::Engine {

void addStepReal(std::string& out, double value) {
  char digits[32];
  const std::string_view text(digits, std::size_t(std::to_chars(digits, digits + sizeof digits, value).ptr - digits));
  const std::size_t exponent = text.find('e');
  out += text.substr(0, exponent);
  if (text.find('.') == std::string_view::npos) out += '.';
  if (exponent != std::string_view::npos) (out += 'E') += text.substr(exponent + 1);
}

// The character that begins there, which it takes off the front. What is no character becomes a question mark.
static char32_t takeCharacter(std::string_view& text) {
  const auto first = static_cast<unsigned char>(text[0]);
  const std::size_t length = first < 0x80 ? 1 : first >> 5 == 6 ? 2 : first >> 4 == 14 ? 3 : first >> 3 == 30 ? 4 : 0;
  char32_t c = length == 1 ? first : first & (0x7F >> length);
  std::size_t taken = 1;
  for (; taken < length && taken < text.size() && (text[taken] & 0xC0) == 0x80; ++taken)
    c = c << 6 | (text[taken] & 0x3F);
  text.remove_prefix(taken);
  return length > 0 && taken == length ? c : U'?';
}

void addStepText(std::string& out, std::string_view utf8) {
  out += '\'';
  while (!utf8.empty()) {
    const char32_t c = takeCharacter(utf8);
    if (c >= ' ' && c < 0x7F) {
      if (c == '\'' || c == '\\') out += char(c);
      out += char(c);
    } else {
      char code[24];
      std::snprintf(code, sizeof code, c > 0xFFFF ? "\\X4\\%08X\\X0\\" : "\\X2\\%04X\\X0\\", unsigned(c));
      out += code;
    }
  }
  out += '\'';
}

std::string_view StepValues::next() {
  std::size_t end = 0;
  int depth = 0;
  bool inText = false;
  for (; end < rest_.size(); ++end) {
    const char c = rest_[end];
    if (c == '\'') inText = !inText;
    else if (inText) continue;
    else if (c == '(') ++depth;
    else if (c == ')') --depth;
    else if (c == ',' && depth == 0) break;
  }
  const std::string_view value = rest_.substr(0, end);
  rest_.remove_prefix(end < rest_.size() ? end + 1 : end);
  return value;
}

}  // namespace Vantrel::Engine
