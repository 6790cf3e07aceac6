// The fonts that texts are written in. They are part of the library: so a text takes the same room on every machine,
// whatever fonts it has. The files are those of the package fonts-dejavu-core.
#include "engine/fonts/fontFiles.h"

#define FONT_FILE(symbol, file)                                                        \
  asm(".section .rodata\n.balign 16\n"                                                 \
      ".global " #symbol "\n.hidden " #symbol "\n" #symbol ":\n.incbin \"" file        \
      "\"\n"                                                                           \
      ".global " #symbol "End\n.hidden " #symbol "End\n" #symbol "End:\n.previous\n"); \
  extern "C" const unsigned char symbol[], symbol##End[];
FONT_FILE(sans, "DejaVuSans.ttf")
FONT_FILE(sansBold, "DejaVuSans-Bold.ttf")
FONT_FILE(mono, "DejaVuSansMono.ttf")
FONT_FILE(monoBold, "DejaVuSansMono-Bold.ttf")
FONT_FILE(serif, "DejaVuSerif.ttf")
FONT_FILE(serifBold, "DejaVuSerif-Bold.ttf")

namespace Vantrel::Engine {

static const FontFile files[] = {
    {"DejaVu Sans", false, {sans, sansEnd}},      {"DejaVu Sans", true, {sansBold, sansBoldEnd}},
    {"DejaVu Sans Mono", false, {mono, monoEnd}}, {"DejaVu Sans Mono", true, {monoBold, monoBoldEnd}},
    {"DejaVu Serif", false, {serif, serifEnd}},   {"DejaVu Serif", true, {serifBold, serifBoldEnd}},
};
std::span<const FontFile> fontFiles() { return files; }

}  // namespace Vantrel::Engine
