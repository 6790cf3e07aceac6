// Letters: how much room they take, and their outlines. All measures are in heights of a capital letter.
#pragma once
#include <map>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>
#include "engine/geometry/region.h"

struct FT_FaceRec_;
struct FT_LibraryRec_;

namespace Vantrel::Engine {

struct FontFile;

class Font {  // any thread may read it
public:
  // A font of the library; the usual one in place of a font that it does not have.
  static const Font& find(std::string_view name, bool isBold = false);
  explicit Font(const FontFile& file);
  Font(const Font&) = delete;
  ~Font();

  const FontFile& file() const { return file_; }
  double lineHeight() const { return lineHeight_; }  // from one base line to the next
  double ascent() const { return ascent_; }          // how far letters rise above their base line
  double widthOf(std::string_view line) const;
  struct Line {
    std::string text;
    double width = 0;
  };
  // Broken between words, so that no line is longer than the width; a single word may be. 0: only where the text says.
  std::vector<Line> linesOf(std::string_view text, double width) const;
  struct Block {
    double size;  // of its letters
    std::vector<Line> lines;
    double step = 0, height = 0;  // from one base line to the next; from the last one to the top of the first
  };
  // The same in a field of that size, with smaller letters where it would not fit, but none below the least.
  Block fit(std::string_view text, double width, double height, double size, double least) const;
  // What it lacks, other fonts have: the next best of the library, or else one of the machine.
  struct Run {
    const Font* font;
    std::string text;
  };
  std::vector<Run> runsOf(std::string_view line) const;
  std::vector<std::string> lettersWithoutFont(std::string_view text) const;  // no font has these: they are boxes
  bool has(char32_t letter) const;
  double squareSize() const { return square_; }  // of the square in which letters are drawn
  // What is filled of a line that begins at the origin: pieces with their holes.
  std::vector<geo::Region> outlineOf(std::string_view line) const;

private:
  struct Glyph {
    double advance = 0;
    std::vector<geo::Region> filled;
  };
  const Glyph& glyph(char32_t letter) const;
  const Font& fontFor(char32_t letter) const;
  const FontFile& file_;
  FT_LibraryRec_* library_ = nullptr;
  FT_FaceRec_* face_ = nullptr;
  double unit_ = 1, lineHeight_ = 0, ascent_ = 0, square_ = 1;
  mutable std::mutex lock_;
  mutable std::map<unsigned, Glyph> known_;  // by their numbers in the font; those that somebody has asked for
};

}  // namespace Vantrel::Engine
