/*
 * Finds a font that can draw a letter, first among the library's own fonts and then, through
 * fontconfig, among those of the machine. One lock is held for the whole search, so it guards both
 * the map of answers here and the map of machine fonts inside findInMachine, which takes no lock
 * itself. Answers are kept for good, null ones too: a letter is searched for once for each weight.
 */
#include "engine/fonts/otherFonts.h"
#include <fontconfig/fontconfig.h>
#include <fstream>
#include <memory>
#include "engine/fonts/Font.h"
#include "engine/fonts/fontFiles.h"
#include "runtime/Exceptions.h"

namespace Vantrel::Engine {

namespace {

struct MachineFont {  // read when somebody writes a letter that only this one has, and kept
  // The file below points into these bytes, so they must live as long as the font and stay where
  // they are.
  std::string bytes;
  FontFile file{};
  std::unique_ptr<Font> font{};  // none: it cannot be read
};

// The file of the font that the machine takes for such a letter, and its number there.
std::pair<std::string, int> findFile(char32_t letter, bool isBold) {
  const auto free = [](FcPattern* p) { FcPatternDestroy(p); };
  const std::unique_ptr<FcPattern, decltype(free)> wanted(FcPatternCreate(), free);
  const std::unique_ptr<FcCharSet, decltype(&FcCharSetDestroy)> letters(FcCharSetCreate(), FcCharSetDestroy);
  FcCharSetAddChar(letters.get(), letter);
  FcPatternAddCharSet(wanted.get(), FC_CHARSET, letters.get());
  FcPatternAddBool(wanted.get(), FC_SCALABLE, FcTrue);
  FcPatternAddInteger(wanted.get(), FC_WEIGHT, isBold ? FC_WEIGHT_BOLD : FC_WEIGHT_REGULAR);
  FcConfigSubstitute(nullptr, wanted.get(), FcMatchPattern);
  FcDefaultSubstitute(wanted.get());
  FcResult result{};
  const std::unique_ptr<FcPattern, decltype(free)> found(FcFontMatch(nullptr, wanted.get(), &result), free);
  FcCharSet* has = nullptr;
  FcChar8* path = nullptr;
  int number = 0;
  // Fontconfig offers its nearest match even when that lacks the letter, so the character set
  // found is asked again.
  if (!found || FcPatternGetCharSet(found.get(), FC_CHARSET, 0, &has) != FcResultMatch ||
      !FcCharSetHasChar(has, letter) || FcPatternGetString(found.get(), FC_FILE, 0, &path) != FcResultMatch)
    return {};
  FcPatternGetInteger(found.get(), FC_INDEX, 0, &number);
  return {reinterpret_cast<const char*>(path), number};
}

const Font* findInMachine(char32_t letter, bool isBold) {
  static std::map<std::pair<std::string, int>, MachineFont> read;
  const auto place = findFile(letter, isBold);
  if (place.first.empty()) return nullptr;
  const auto [known, isNew] = read.try_emplace(place);
  MachineFont& font = known->second;
  if (isNew) {
    std::ifstream file(place.first, std::ios::binary);
    font.bytes.assign(std::istreambuf_iterator<char>(file), {});
    // Name and bytes point into the map's own node, which std::map never moves; the local place
    // would be gone after the return.
    font.file = {known->first.first.c_str(),
                 isBold,
                 {reinterpret_cast<const unsigned char*>(font.bytes.data()), font.bytes.size()},
                 place.second};
    try {
      font.font = std::make_unique<Font>(font.file);
    } catch (const Tarsil::Exceptions::InvalidOperationException&) {}  // then the letter is as good as missing
  }
  // A font kept from an earlier letter may lack this one, so it is asked each time.
  return font.font && font.font->has(letter) ? font.font.get() : nullptr;
}

}  // namespace

const Font* findFontWith(char32_t letter, bool isBold) {
  static std::mutex lock;
  static std::map<std::pair<char32_t, bool>, const Font*> known;
  const std::lock_guard guard(lock);
  const auto [place, isNew] = known.try_emplace({letter, isBold}, nullptr);
  if (!isNew) return place->second;
  // The first hit stays: later files are still looked up, but no longer replace it.
  for (const FontFile& file : fontFiles())
    if (const Font& font = Font::find(file.name, isBold); !place->second && font.has(letter)) place->second = &font;
  if (!place->second) place->second = findInMachine(letter, isBold);
  return place->second;
}

}  // namespace Vantrel::Engine
