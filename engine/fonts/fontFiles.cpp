// The fonts that texts are written in. They are part of the library: so a text takes the same room on every machine,
// whatever fonts it has. The files are those of the package fonts-dejavu-core.
#include "engine/fonts/fontFiles.h"
#include "runtime/files/embedFile.h"

EMBED_FILE(sans, "DejaVuSans.ttf")
EMBED_FILE(sansBold, "DejaVuSans-Bold.ttf")
EMBED_FILE(mono, "DejaVuSansMono.ttf")
EMBED_FILE(monoBold, "DejaVuSansMono-Bold.ttf")
EMBED_FILE(serif, "DejaVuSerif.ttf")
EMBED_FILE(serifBold, "DejaVuSerif-Bold.ttf")

namespace Vantrel::Engine {

static const FontFile files[] = {
    {"DejaVu Sans", false, {sans, sansEnd}},      {"DejaVu Sans", true, {sansBold, sansBoldEnd}},
    {"DejaVu Sans Mono", false, {mono, monoEnd}}, {"DejaVu Sans Mono", true, {monoBold, monoBoldEnd}},
    {"DejaVu Serif", false, {serif, serifEnd}},   {"DejaVu Serif", true, {serifBold, serifBoldEnd}},
};
std::span<const FontFile> fontFiles() { return files; }

}  // namespace Vantrel::Engine
