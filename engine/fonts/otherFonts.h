// Fonts for letters that another one lacks.
#pragma once

namespace Vantrel::Engine {

class Font;

// Of the library, or else of the machine; null: none has it. Any thread may ask.
const Font* findFontWith(char32_t letter, bool isBold);

}  // namespace Vantrel::Engine
