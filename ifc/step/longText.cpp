// Texts that hold more than plain characters: line ends, since many programs let no line get longer than 80
// characters, and characters that STEP writes in longer forms.
#include <charconv>
#include "ifc/step/reader.h"
#include "ifc/step/text.h"

namespace ifc {

// Behind its apostrophe.
const char* Reader::longText(const char* p, Slot& slot) {
  std::string whole;
  for (;;) {
    const std::size_t run = plainRun(p);
    whole.append(p, run);
    p += run;
    if (*p == '\'') {
      if (*++p != '\'') break;
      whole += *p++;
    } else if (*p == '\\') {
      p = longCharacter(p + 1, whole);
      if (!p) return nullptr;
    } else if (*p == '\r' || *p == '\n') {  // it means nothing
      severalLines_ |= *p++ == '\n';
    } else {
      return stop(p);
    }
  }
  if (whole.size() > INT32_MAX) return stop(p);
  slot = store_.text(whole);
  return p;
}

// Behind its backslash: \\, \S\c, \X\hh, or \X2\hhhh…\X0\.
const char* Reader::longCharacter(const char* p, std::string& text) {
  std::uint32_t code;
  const auto readHex = [&](int digits) {
    const char* const end = p + digits;
    const bool good = std::from_chars(p, end, code, 16).ptr == end;
    p = end;
    return good;
  };
  if (*p == '\\') {
    text += '\\';
    return p + 1;
  }
  const char form = *p++;
  if (form == 'S' && *p == '\\' && p[1] >= ' ' && p[1] < 127)
    return input_.put(text, Escape::Latin, std::uint32_t(p[1]), 1) ? p + 2 : stop(p);
  if (form != 'X') return stop(p);
  if (*p == '\\') {
    ++p;
    if (!readHex(2)) return stop(p);
    appendUtf8(text, code);
    return p;
  }
  if (*p++ != '2' || *p++ != '\\') return stop(p);
  do {
    const bool isWhole = readHex(4) && (code < 0xD800 || code >= 0xE000);  // not half of a character
    if (!isWhole || !input_.put(text, Escape::TwoOctets, code, 1)) return stop(p);
  } while (*p != '\\');
  return std::string_view(p, 4) == "\\X0\\" ? p + 4 : stop(p);
}

}  // namespace ifc
