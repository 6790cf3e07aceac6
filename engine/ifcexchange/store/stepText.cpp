/*
 * Writes numbers and texts the way STEP files have them, reads such texts back as UTF-8 and splits
 * lists of values at their commas. Writing gives what is not plain ASCII by its code; reading
 * returns texts without anything unusual as they are and undoes the escapes of others sign by
 * sign. Where that yields controls, inOwnLetters gets the text first, and only the controls it
 * leaves become question marks.
 */
#include "engine/ifcexchange/store/stepText.h"
#include <algorithm>
#include <charconv>
#include <cstdio>
#include <cstring>
#include "foundation/utf8.h"

namespace Vantrel::Engine {

// The shortest digits that read back as the same value, at most 24. A real needs its point and a
// capital E, so 1e-05 is cut at the e and joined again as 1.E-05.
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
  // In hexadecimal, for the bytes C3 A9: C3 >> 5 is 6, so two belong together, and 3 << 6 | 29 is
  // E9. A byte that can begin nothing has length 0 and goes alone, so each call takes at least
  // one.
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
      // Each character has a run of its own: E9 becomes \X2\00E9\X0\, and eight digits serve
      // beyond FFFF.
      std::snprintf(code, sizeof code, c > 0xFFFF ? "\\X4\\%08X\\X0\\" : "\\X2\\%04X\\X0\\", unsigned(c));
      out += code;
    }
  }
  out += '\'';
}

static void addUtf8(std::string& out, char32_t c) {
  if (c >= 0xD800 && c < 0xE000) c = U'?';
  if (c < 0x80) return void(out += char(c));
  const int more = c < 0x800 ? 1 : c < 0x10000 ? 2 : 3;
  out += char((0xFF00 >> (more + 1)) | (c >> (6 * more)));
  for (int i = more - 1; i >= 0; --i) out += char(0x80 | (c >> (6 * i) & 0x3F));
}

// Control characters belong into no text.
static std::string withoutControls(const std::string& text) {
  std::string out;
  for (std::size_t i = 0; i < text.size(); ++i) {
    const bool isControl = text[i] == '\xC2' && i + 1 < text.size() && std::uint8_t(text[i + 1]) < 0xA0;
    i += isControl;
    out += isControl || text[i] == '\x7F' ? '?' : text[i];
  }
  return out;
}

// The character whose code is so many hexadecimal digits long, which it takes off the front.
static char32_t takeCode(std::string_view& text, std::size_t digits) {
  std::uint32_t code = 0;
  const std::string_view own = text.substr(0, digits);
  std::from_chars(own.data(), own.data() + own.size(), code, 16);
  text.remove_prefix(own.size());
  return code < 0x110000 ? code : U'?';
}

std::string fromStepText(std::string_view value) {
  std::string out;
  if (value.size() < 2 || value[0] != '\'') return out;
  const std::string_view own = value.substr(1, value.size() - 2);
  const auto standsForItself = [](char c) {
    return c != '\0' && c != '\'' && c != '\\' && static_cast<unsigned char>(c) < 0x80;
  };
  if (std::ranges::all_of(own, standsForItself)) return std::string(own);
  const bool isReadable = isUtf8(value);  // some programs write their own code page
  bool hasControls = false;
  const auto addLatin = [&](char32_t c) {
    addUtf8(out, c);
    // Latin has only controls there, but code pages of Windows have letters: such a text needs
    // another look at the end.
    hasControls |= c >= 0x7F && c < 0xA0;
  };
  for (std::string_view text = own; !text.empty();) {
    const auto takes = [&](std::string_view sign) {
      const bool begins = text.starts_with(sign);
      if (begins) text.remove_prefix(sign.size());
      return begins;
    };
    if (takes("''")) out += '\'';
    else if (takes("\\\\")) out += '\\';
    else if (takes("\\X\\")) addLatin(takeCode(text, 2));
    else if (takes("\\X2\\"))
      while (!text.empty() && !takes("\\X0\\")) {
        char32_t c = takeCode(text, 4);
        // The first half of a UTF-16 pair takes the next four digits with it: D83D DE00 becomes
        // 1F600.
        if (c >> 10 == 0xD800 >> 10) c = 0x10000 + ((c & 0x3FF) << 10) + (takeCode(text, 4) & 0x3FF);
        addUtf8(out, c);
      }
    else if (takes("\\X4\\"))
      while (!text.empty() && !takes("\\X0\\")) addUtf8(out, takeCode(text, 8));
    else if (takes("\\S\\") && !text.empty()) {
      addLatin((text[0] & 0x7F) | 0x80);
      text.remove_prefix(text.starts_with("''") ? 2 : 1);
    } else if (!text.empty()) {
      if (isReadable) out += text[0];
      else addLatin(static_cast<unsigned char>(text[0]));
      text.remove_prefix(1);
    }
  }
  out.resize(std::strlen(out.c_str()));  // programs may fill their texts up with nulls
  return hasControls ? withoutControls(inOwnLetters(out)) : out;
}

// Commas within parentheses or quotes do not separate: "#1,(2,3)" gives "#1" and "(2,3)". The
// results are views into the caller's list, which must outlive them.
std::string_view StepValues::next() {
  const char *const begin = rest_.data(), *const last = begin + rest_.size(), *end = begin;
  for (int depth = 0; end < last && (*end != ',' || depth > 0); ++end)
    if (*end == '(') ++depth;
    else if (*end == ')') --depth;
    else if (*end == '\'') {  // up to the next one; where it is doubled, two texts follow each other
      end = static_cast<const char*>(std::memchr(end + 1, '\'', std::size_t(last - end - 1)));
      // A text without its end takes all that is left.
      if (!end) end = last - 1;
    }
  rest_.remove_prefix(std::size_t(end - begin) + (end < last));
  return {begin, end};
}

}  // namespace Vantrel::Engine
