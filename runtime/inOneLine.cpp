#include "runtime/inOneLine.h"

namespace Vantrel {

std::string inOneLine(std::string text) {
  for (std::size_t i = 0; i < text.size(); ++i) {
    const auto byte = static_cast<unsigned char>(text[i]);
    if (byte < ' ' || byte == 0x7F) text[i] = ' ';
    else if (byte == 0xC2 && i + 1 < text.size() && static_cast<unsigned char>(text[i + 1]) < 0xA0)
      text.replace(i, 2, " ");  // codes of their own, from U+0080 to U+009F
  }
  return text;
}

}  // namespace Vantrel
