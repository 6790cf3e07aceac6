#include "foundation/letters.h"

namespace Vantrel {

// Capitals and what their small letters lie further, in the alphabets of Europe. All of these take two bytes, as do the
// small ones.
struct Capitals {
  int first, last, step, toSmall;
};
static constexpr Capitals kCapitals[] = {
    {0xC0, 0xD6, 1, 32},   {0xD8, 0xDE, 1, 32},     {0x100, 0x12E, 2, 1},  {0x132, 0x136, 2, 1},  {0x139, 0x147, 2, 1},
    {0x14A, 0x176, 2, 1},  {0x178, 0x178, 1, -121}, {0x179, 0x17D, 2, 1},  {0x386, 0x386, 1, 38}, {0x388, 0x38A, 1, 37},
    {0x38C, 0x38C, 1, 64}, {0x38E, 0x38F, 1, 63},   {0x391, 0x3AB, 1, 32}, {0x400, 0x40F, 1, 80}, {0x410, 0x42F, 1, 32},
};
std::string foldCase(std::string text) {
  for (std::size_t i = 0; i < text.size(); ++i) {
    text[i] = char(foldCase((unsigned char)text[i]));
    if ((text[i] & 0xE0) != 0xC0 || i + 1 == text.size() || (text[i + 1] & 0xC0) != 0x80) continue;
    int letter = (text[i] & 0x1F) << 6 | (text[i + 1] & 0x3F);
    for (const Capitals& c : kCapitals)
      if (letter >= c.first && letter <= c.last && (letter - c.first) % c.step == 0) {
        letter += c.toSmall;
        break;
      }
    text[i] = char(0xC0 | letter >> 6);
    text[++i] = char(0x80 | (letter & 0x3F));
  }
  return text;
}

bool equalIgnoringCase(std::string_view a, std::string_view b) {
  return a == b || foldCase(std::string(a)) == foldCase(std::string(b));
}

}  // namespace Vantrel
