// Texts that a program has written byte by byte, in the code page of its country, as if they were Latin letters: "柱"
// comes as two control characters, which belong into no text.
#include <iconv.h>
#include <cctype>
#include <cstdint>
#include "engine/ifcexchange/store/stepText.h"

namespace Vantrel::Engine {

// Empty: it has other letters as well, or no such characters.
static std::string strayBytesOf(const std::string& text) {
  std::string bytes;
  bool isStray = false;
  for (std::size_t i = 0; i < text.size(); ++i) {
    const auto c = std::uint8_t(text[i]);
    if (c >= 0x80 && ((c != 0xC2 && c != 0xC3) || i + 1 == text.size())) return "";
    const auto next = c < 0x80 ? c : std::uint8_t(text[++i]);
    isStray |= c == 0xC2 && next < 0xA0;
    bytes += char(c == 0xC3 ? next + 0x40 : next);
  }
  return isStray ? bytes : "";
}

// Two bytes make a letter there. An apostrophe of another code page stands behind a letter, as a rule.
static bool isJapanese(const std::string& bytes) {
  bool isAny = false;
  for (std::size_t i = 0; i < bytes.size(); ++i) {
    const auto c = std::uint8_t(bytes[i]);
    if (c < 0x80 || (c > 0xA0 && c < 0xE0)) continue;
    const auto next = i + 1 < bytes.size() ? std::uint8_t(bytes[i + 1]) : 0;
    if (c == 0x80 || c == 0xA0 || c > 0xFC || next < 0x40 || next == 0x7F || next > 0xFC) return false;
    isAny |= next >= 0x80 || i == 0 || !std::isalpha(std::uint8_t(bytes[i - 1]));
    ++i;
  }
  return isAny;
}

std::string inOwnLetters(const std::string& text) {
  if (text.find('\xC2') == std::string::npos) return text;
  std::string bytes = strayBytesOf(text);
  if (!isJapanese(bytes)) return text;
  const iconv_t to = iconv_open("UTF-8", "CP932");
  if (to == iconv_t(-1)) return text;  // this machine does not know it
  std::string letters(3 * bytes.size(), '\0');
  char *from = bytes.data(), *end = letters.data();
  std::size_t left = bytes.size(), room = letters.size();
  const bool isAll = iconv(to, &from, &left, &end, &room) != std::size_t(-1) && left == 0;
  iconv_close(to);
  letters.resize(letters.size() - room);
  return isAll ? letters : text;
}

}  // namespace Vantrel::Engine
