// What a view or a sheet is on paper: lines, filled areas, texts and pictures, in the order in which they cover each
// other. Every output is made from this one list. Lengths are feet on paper, from the lower left corner; colours hold
// red in the lowest byte, then green and blue.
#pragma once
#include <string>
#include "engine/geometry/image.h"
#include "engine/geometry/region.h"
#include "engine/patterns/FillPattern.h"

namespace Vantrel::Engine {

double widthOfPen(int pen);                           // feet on paper; pens are numbered from 1 to 16
inline constexpr std::uint32_t kHalftone = 0x808080;  // of what only stands behind, as what was there before

struct Pen {
  double width = 0;
  std::uint32_t color = 0;
  std::vector<double> dashes{};      // lengths of dashes and spaces in turns; none: solid
  Tarsil::DB::ElementId category{};  // of what it draws: exports with layers put each on its own
  bool operator==(const Pen&) const = default;
};

struct Fill {
  std::uint32_t color = 0xFFFFFF;  // the highest byte: how much of what lies below shines through
  Shared<FillPattern> hatch{};     // lines in place of the whole area
  double size = 1;                 // of the hatch on paper
  Tarsil::DB::ElementId category{};
  bool operator==(const Fill& o) const {
    return color == o.color && hatch.isSameAs(o.hatch) && size == o.size && category == o.category;
  }
};

struct Text {
  geo::Vec2 at;  // on the base line
  std::string text;
  double height = 0;  // of its capitals
  double angle = 0;   // counterclockwise
  double align = 0;   // 0: it begins there; 0.5: that is its middle; 1: it ends there
  std::uint32_t color = 0;
  Tarsil::DB::ElementId category{};
  std::string font = "DejaVu Sans";
  bool isBold = false, isItalic = false, isUnderlined = false;
  double stretch = 1;  // so many times wider are its letters than usual
};

struct Picture {
  geo::Vec2 min, max;
  geo::Image image;  // the highest byte: how much of what lies below shines through
};

struct Drawing {
  enum class Kind : std::uint8_t { Lines, Area, Text, Picture };
  struct Item {
    Kind kind;
    int look;         // number of its pen, fill, text or picture
    int first, last;  // its paths: from, and up to
  };
  double width = 0, height = 0;  // of the paper
  double scale = 1;              // so many times larger is what it shows
  std::vector<Item> items;
  std::vector<geo::Vec2> points;
  std::vector<int> ends{0};  // path i holds the points from ends[i] up to ends[i + 1]
  std::vector<Pen> pens;
  std::vector<Fill> fills;
  std::vector<Text> texts;
  std::vector<Picture> pictures;

  void line(const Pen& pen, std::span<const geo::Vec2> path);  // a closed one ends where it began
  void line(const Pen& pen, std::initializer_list<geo::Vec2> path) { line(pen, std::span(path.begin(), path.size())); }
  void area(const Fill& fill, std::span<const geo::Region> regions);
  void write(Text text);
  void show(Picture picture);
  void place(Drawing other, geo::Vec2 at);  // its lower left corner
  std::span<const geo::Vec2> path(int i) const {
    return std::span(points).subspan(std::size_t(ends[std::size_t(i)]),
                                     std::size_t(ends[std::size_t(i) + 1] - ends[std::size_t(i)]));
  }

private:
  void add(Kind kind, int look, std::span<const geo::Vec2> path);
};

}  // namespace Vantrel::Engine
