// The font files that are part of the library.
#pragma once
#include <span>

namespace Vantrel::Engine {

struct FontFile {
  const char* name;
  bool isBold;
  std::span<const unsigned char> bytes;
  int number = 0;  // of the font in its file, which may hold several
};
std::span<const FontFile> fontFiles();  // the first is the usual one; each font in plain letters before bold ones

}  // namespace Vantrel::Engine
