/*
 * Reads fonts through FreeType and turns text into widths, lines and filled outlines, measured in
 * heights of a capital letter. nextLetter cuts the text into letters, and glyph finds the font for
 * each and keeps what it loads in known_; widthOf, linesOf and outlineOf build on that, and fit
 * repeats linesOf with smaller letters. lock_ guards the face and known_. It is let go before
 * another font is asked, so no font waits for another while holding its own lock.
 */
#include "engine/fonts/Font.h"
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include "engine/fonts/fontFiles.h"
#include "engine/fonts/otherFonts.h"
#include "runtime/Exceptions.h"

namespace Vantrel::Engine {

using geo::Vec2;

const Font& Font::find(std::string_view name, bool isBold) {
  static std::mutex lock;
  static std::map<const FontFile*, Font> open;
  const FontFile* found = nullptr;
  // The first file of that name is taken, and gives way only to one of the wanted weight. So a
  // font without a bold file is still found when bold is asked for.
  for (const FontFile& file : fontFiles())
    if (file.name == name && (!found || file.isBold == isBold)) found = &file;
  // Comes before the lock, which the inner call takes itself. That call finds its name for
  // certain, as it is the first in the list.
  if (!found) return find(fontFiles()[0].name, isBold);
  const std::lock_guard guard(lock);
  // A map never moves its entries, so references given out earlier stay valid when more fonts are
  // opened. The Font is built in place, and only at the first request.
  return open.try_emplace(found, *found).first->second;
}

Font::Font(const FontFile& file) : file_(file) {
  if (FT_Init_FreeType(&library_) ||
      FT_New_Memory_Face(library_, file.bytes.data(), FT_Long(file.bytes.size()), file.number, &face_) ||
      !FT_IS_SCALABLE(face_)) {
    // The destructor does not run when a constructor throws, so the library is released here; that
    // closes the face too. FreeType reads from file.bytes without copying them, so they must
    // outlive the font.
    FT_Done_FreeType(library_);
    throw Tarsil::Exceptions::InvalidOperationException(std::string("The font ") + file.name + " cannot be read.");
  }
  constexpr double kUsual = 0.729;  // height of capitals, as a share of that square
  // A first guess, kept if the font has no usable H. With 2048 units to the square and an H 1493
  // high, unit_ becomes 1493 and square_ about 1.37. The measures below are divided by unit_, so
  // it must be settled before them.
  unit_ = kUsual * face_->units_per_EM;
  if (has('H') && FT_Load_Char(face_, 'H', FT_LOAD_NO_SCALE) == 0 && face_->glyph->metrics.horiBearingY > 0)
    unit_ = double(face_->glyph->metrics.horiBearingY);
  square_ = face_->units_per_EM / unit_;
  lineHeight_ = double(face_->height) / unit_;
  ascent_ = double(face_->ascender) / unit_;
}
Font::~Font() { FT_Done_FreeType(library_); }

// One letter of a text in UTF-8, which is cut off. What is no letter becomes U+FFFD.
static char32_t nextLetter(std::string_view& text) {
  const auto first = static_cast<unsigned char>(text[0]);
  // The leading bits of the first byte tell the length. For C3 A4, C3 >> 5 is 6, so there are 2
  // bytes; C3 & 1F leaves 3, and 3 << 6 | 24 makes E4, the letter ä.
  const std::size_t length = first < 0x80 ? 1 : first >> 5 == 6 ? 2 : first >> 4 == 14 ? 3 : first >> 3 == 30 ? 4 : 0;
  // One byte is dropped even if it makes no letter, so loops over a text always come to an end.
  // The text must not be empty.
  if (length == 0 || length > text.size()) return text.remove_prefix(1), 0xfffd;
  char32_t letter = length == 1 ? first : first & (0x7f >> length);
  for (std::size_t i = 1; i < length; ++i) letter = letter << 6 | (static_cast<unsigned char>(text[i]) & 0x3f);
  text.remove_prefix(length);
  return letter == '\t' ? ' ' : letter;
}

// --- outlines

namespace {
struct Pencil {                      // follows an outline as the library tells it
  static constexpr int kPieces = 6;  // of a curve
  double unit;
  std::vector<geo::Ring> rings{};
  Vec2 at{};

  Vec2 in(const FT_Vector* p) const { return {double(p->x) / unit, double(p->y) / unit}; }
  void begin(Vec2 p) { rings.push_back({{at = p}}); }
  void to(Vec2 p) {
    // Steps too short to matter are left out, so that a ring gets no sides of length zero.
    if (length(p - at) > 1e-4) rings.back().push_back({at = p});
  }
  template<class F> void along(F curve) {
    // Begins at 1/6, not at 0, since the beginning of the curve is already in the ring.
    for (int i = 1; i <= kPieces; ++i) to(curve(double(i) / kPieces, 1 - double(i) / kPieces));
  }
};
}  // namespace

static std::vector<geo::Region> regionsOf(FT_Outline& outline, double unit) {
  FT_Outline_Funcs tell{};
  tell.move_to = [](const FT_Vector* p, void* o) {
    auto& pencil = *static_cast<Pencil*>(o);
    return pencil.begin(pencil.in(p)), 0;
  };
  tell.line_to = [](const FT_Vector* p, void* o) {
    auto& pencil = *static_cast<Pencil*>(o);
    return pencil.to(pencil.in(p)), 0;
  };
  tell.conic_to = [](const FT_Vector* control, const FT_Vector* end, void* o) {
    auto& pencil = *static_cast<Pencil*>(o);
    // The beginning is copied, because pencil.at moves on while the curve is followed.
    const Vec2 a = pencil.at, b = pencil.in(control), c = pencil.in(end);
    return pencil.along([=](double t, double s) { return a * (s * s) + b * (2 * s * t) + c * (t * t); }), 0;
  };
  tell.cubic_to = [](const FT_Vector* first, const FT_Vector* second, const FT_Vector* end, void* o) {
    auto& pencil = *static_cast<Pencil*>(o);
    const Vec2 a = pencil.at, b = pencil.in(first), c = pencil.in(second), d = pencil.in(end);
    return pencil.along([=](double t, double s) {
      return a * (s * s * s) + b * (3 * s * s * t) + c * (3 * s * t * t) + d * (t * t * t);
    }),
           0;
  };
  Pencil pencil{unit};
  FT_Outline_Decompose(&outline, &tell, &pencil);
  geo::Arrangement plan;
  for (geo::Ring& ring : pencil.rings) {
    // An outline may come back to its first point; a ring closes by itself, so the repeated point
    // goes.
    if (ring.size() > 1 && length(ring.back().at - ring[0].at) < 1e-4) ring.pop_back();
    plan.add(ring, geo::Arrangement::first);
  }
  // A hole runs against its outline, and the turns add up to 0; where two pieces overlap they make
  // 2, which stays filled.
  return plan.regions([](int turns, int) { return turns != 0; });  // whichever way round the font draws
}

bool Font::has(char32_t letter) const {
  const std::lock_guard guard(lock_);
  return FT_Get_Char_Index(face_, letter) != 0;
}
const Font& Font::fontFor(char32_t letter) const {
  // Letters below 0x80 stay with this font even if it lacks them.
  const bool isOwn = letter < 0x80 || has(letter);
  const Font* other = isOwn ? nullptr : findFontWith(letter, file_.isBold);
  return other ? *other : *this;
}
std::vector<Font::Run> Font::runsOf(std::string_view line) const {
  std::vector<Run> runs;
  while (!line.empty()) {
    const std::string_view from = line;
    const Font& font = fontFor(nextLetter(line));
    if (runs.empty() || runs.back().font != &font) runs.push_back({&font, {}});
    runs.back().text += from.substr(0, from.size() - line.size());
  }
  return runs;
}
std::vector<std::string> Font::lettersWithoutFont(std::string_view text) const {
  std::vector<std::string> all;
  while (!text.empty()) {
    const std::string_view from = text;
    const char32_t letter = nextLetter(text);
    // fontFor falls back to this font when no other has the letter, so its answer has to be
    // checked once more.
    if (letter >= 0x80 && !fontFor(letter).has(letter)) all.emplace_back(from.substr(0, from.size() - text.size()));
  }
  return all;
}

const Font::Glyph& Font::glyph(char32_t letter) const {
  if (const Font& font = fontFor(letter); &font != this) return font.glyph(letter);
  const std::lock_guard guard(lock_);
  const FT_UInt number = FT_Get_Char_Index(face_, letter);  // 0: the font lacks it, and has a sign for all of those
  // Kept by glyph number, so all the letters that the font lacks share entry 0. A glyph that fails
  // to load stays empty, with no advance, and is not tried again. The reference outlives the lock:
  // entries do not move, and are not changed once filled.
  const auto [place, isNew] = known_.insert({number, {}});
  if (isNew && FT_Load_Glyph(face_, number, FT_LOAD_NO_SCALE) == 0) {
    place->second.advance = double(face_->glyph->advance.x) / unit_;
    place->second.filled = regionsOf(face_->glyph->outline, unit_);
  }
  return place->second;
}

std::vector<geo::Region> Font::outlineOf(std::string_view line) const {
  std::vector<geo::Region> all;
  double x = 0;
  const auto moved = [&](geo::Ring ring) {
    for (geo::Side& s : ring) s.at.u += x;
    return ring;
  };
  while (!line.empty()) {
    const Glyph& g = glyph(nextLetter(line));
    for (const geo::Region& r : g.filled) {
      geo::Region& placed = all.emplace_back(geo::Region{moved(r.outer), {}});
      for (const geo::Ring& hole : r.holes) placed.holes.push_back(moved(hole));
    }
    x += g.advance;
  }
  return all;
}

// --- lines

double Font::widthOf(std::string_view line) const {
  double width = 0;
  while (!line.empty()) width += glyph(nextLetter(line)).advance;
  return width;
}

std::vector<Font::Line> Font::linesOf(std::string_view text, double width) const {
  std::vector<Line> lines;
  struct Place {
    const char* at = nullptr;
    double x = 0;  // from the line's beginning
  };
  const char* begin = text.data();
  Place wordEnd, nextWord;  // where the line could be broken; none yet
  double x = 0;
  // With letters and blanks 1 wide and a width of 4, "ab cde" has wordEnd at 2 and nextWord at 3.
  // The d brings x to 5, so "ab" is finished with width 2; the next line begins at c, with x = 5 -
  // 3 = 2.
  const auto finish = [&](Place end) { lines.push_back({std::string(begin, end.at), end.x}); };
  const auto finishParagraph = [&](const char* end) {  // blanks at its end take no room
    finish(wordEnd.at && nextWord.at == end ? wordEnd : Place{end, x});
  };
  while (!text.empty()) {
    const char* at = text.data();
    const char32_t letter = nextLetter(text);
    if (letter == '\n' || letter == '\r') {
      finishParagraph(at);
      if (letter == '\r' && text.starts_with('\n')) text.remove_prefix(1);
      begin = text.data();
      x = 0;
      wordEnd = {};
      continue;
    }
    // Only the first blank of several marks the end of a word. Blanks that begin a line mark none,
    // and so stay part of it.
    if (letter == ' ' && nextWord.at != at && at != begin) wordEnd = {at, x};
    x += glyph(letter).advance;
    if (letter == ' ') nextWord = {text.data(), x};
    else if (width > 0 && x > width + geo::kNear && wordEnd.at) {
      finish(wordEnd);
      begin = nextWord.at;
      x -= nextWord.x;
      wordEnd = {};
    }
  }
  finishParagraph(text.data());
  return lines;
}

Font::Block Font::fit(std::string_view text, double width, double height, double size, double least) const {
  for (Block block{size, {}};; block.size *= 0.9) {
    // The width is put in heights of a capital, as linesOf wants it: a field 30 wide with letters
    // of size 2 holds 15.
    block.lines = linesOf(text, width / block.size);
    block.step = lineHeight_ * block.size;
    block.height = block.size + block.step * double(block.lines.size() - 1);
    double widest = 0;
    for (const Line& line : block.lines) widest = std::max(widest, line.width * block.size);
    // A single line is never refused for its height, only for its width.
    const bool fits = widest <= width + geo::kNear && (block.lines.size() == 1 || block.height <= height);
    if (fits || block.size < least) return block;
  }
}

}  // namespace Vantrel::Engine
