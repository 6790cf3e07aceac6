/*
 * Writes a drawing as a DXF file in text form. The constructor goes through all pens, fills and
 * texts first and settles their layers, line types and text styles, because the tables that name
 * these stand in the file before the entities that use them. write() then puts out header, tables,
 * blocks, entities and objects in that order. Everything passes through one buffer as pairs of
 * code and value, and one running counter gives records and entities their handles. The lists of
 * looks run parallel to those of the drawing, so an item's look finds its entry in both.
 */
#include "engine/paper/dxf.h"
#include <charconv>
#include <fstream>
#include <map>
#include "runtime/files/replaceFile.h"

namespace Vantrel::Engine {

using geo::Vec2;

namespace {

// The colours that a DXF file numbers: a circle of hues, each in five strengths and once more pale, and greys.
std::array<int, 3> numberedColor(int number) {
  // Numbers below 10 do not fit the calculation further down; the caller starts at 10.
  if (number >= 250) {
    static constexpr int greys[]{51, 80, 105, 130, 190, 255};
    return {greys[number - 250], greys[number - 250], greys[number - 250]};
  }
  static constexpr int strengths[]{255, 165, 127, 76, 38};
  const double strength = strengths[number % 10 / 2], hue = (number / 10 - 1) * 0.25;  // 0 to 6 round the circle
  // Odd numbers are the pale ones: their weakest part is half the strength in place of 0. So 10
  // gives 255, 0, 0 and 11 gives 255, 127, 127.
  const double floor = number % 2 ? strength / 2 : 0;
  std::array<int, 3> color;
  for (int i = 0; i < 3; ++i) {  // red stands at 0, green at 2, blue at 4
    // The distance round the circle, at most 3. A part is full up to 1 away and gone from 2 on:
    // number 30 has hue 0.5, which leaves red at 255, green 1.5 away at 127, and blue at 0.
    const double apart = std::abs(std::remainder(hue - 2 * i, 6));
    color[std::size_t(i)] = int(floor + (strength - floor) * std::clamp(2 - apart, 0.0, 1.0));
  }
  return color;
}
int colorNumber(std::uint32_t word) {
  if (word == 0) return 7;  // what shows on any ground: black on paper
  int best = 7, least = 1 << 30;
  // Takes the number with the least sum of squared differences; among equals the lowest wins. The
  // highest byte of the word plays no part.
  for (int number = 10; number <= 255; ++number) {
    const auto color = numberedColor(number);
    int away = 0;
    for (int i = 0; i < 3; ++i) {
      const int d = color[std::size_t(i)] - int(word >> 8 * i & 255);
      away += d * d;
    }
    if (away < least) least = away, best = number;
  }
  return best;
}

// Widths that such a file knows, in hundredths of a millimetre.
int lineWeight(double feet) {
  static constexpr int known[]{0,  5,  9,  13, 15, 18,  20,  25,  30,  35,  40,  50,
                               53, 60, 70, 80, 90, 100, 106, 120, 140, 158, 200, 211};
  const double wanted = feet / kMillimetre * 100;
  const auto closer = [&](int a, int b) { return std::abs(a - wanted) < std::abs(b - wanted); };
  // A width of 0.22 mm becomes 20, which is nearer than 25; whatever is wider than the last entry
  // gets 211.
  return *std::min_element(std::begin(known), std::end(known), closer);
}

// A file of codes and values, a line each; one pair in a text would begin another one, so texts hold no line ends.
std::string inOneLine(std::string_view text) {
  std::string line;
  for (std::size_t i = 0; i < text.size();) {
    const auto byte = static_cast<unsigned char>(text[i]);
    // The first byte of a UTF-8 character tells its length. The bytes C3 A9 give 3 << 6 | 0x29 =
    // E9, written as \U+00E9. Control characters, line ends among them, turn into one space each.
    const std::size_t length = byte < 0x80 ? 1 : byte < 0xE0 ? 2 : byte < 0xF0 ? 3 : 4;
    if (length == 1) {
      line += byte < ' ' ? ' ' : text[i++];
      i += byte < ' ';
      continue;
    }
    unsigned code = byte & (0xFF >> (length + 1));
    // The test against the size keeps a character that is cut off at the end from reading past the
    // text.
    for (std::size_t k = 1; k < length && i + k < text.size(); ++k) code = code << 6 | (text[i + k] & 0x3F);
    i += length;
    char escape[16];
    std::snprintf(escape, sizeof escape, "\\U+%04X", code);
    line += escape;
  }
  return line;
}
std::string layerName(std::string name) {
  for (char& c : name)
    if (std::string_view("<>/\\\":;?*|=`,").find(c) != std::string_view::npos) c = '_';
  // This has to follow the replacement above, which would otherwise spoil the backslash of the
  // escapes. A layer needs a name, so an empty one falls back to the layer that is there from the
  // start.
  name = inOneLine(name);
  return name.empty() ? "0" : name;
}

// Looks are compared as a whole to decide whether things can share a layer, and part by part to
// decide what an entity must say itself.
struct DxfLook {
  std::uint32_t color = 0;
  std::string lineType = "Continuous";
  int weight = -3;  // as wide as lines are when nobody says it
  bool operator==(const DxfLook&) const = default;
};

class DxfWriter {
  struct Layer {
    std::string name;
    DxfLook look{};
  };
  struct Drawn {  // with a pen, as a fill or as text
    std::size_t layer;
    DxfLook look;
  };
  std::ofstream file_;
  std::string lines_;  // the next ones in it
  // Drawing and options are only referred to, so both must outlive the writer.
  const Drawing& d_;
  const DxfOptions& options_;
  // With a scale of 48 and a unit of 1/12 foot this is 576: half a foot on paper becomes 288 units
  // in the file.
  const double size_;                                  // from paper to the file
  const Vec2 along_;                                   // the paper's u there
  int handle_ = 0x100;                                 // the fixed ones lie below
  // Keyed by the lengths themselves, so pens with equal dashes share one line type.
  std::map<std::vector<double>, std::string> dashes_;  // the names of the line types
  std::vector<Layer> layers_{{"0"}};
  std::map<std::string, std::size_t> layerNumbers_{{"0", 0}};
  std::vector<Drawn> pens_, fills_, texts_;  // as the drawing numbers them
  std::map<std::string, std::string> fonts_{
      {"Standard", "DejaVuSans.ttf"}};  // their files, by the names of text styles

  // Handles of tables, block records and dictionaries. They are fixed because other records name
  // them as owners, some before the record itself is written.
  enum Fixed {
    Blocks = 1,
    Model,
    Paper,
    Layers,
    Types,
    Styles,
    Apps,
    Views,
    Systems,
    Ports,
    Dimensions,
    Root,
    Groups,
    Zero = 0x20
  };

  void flush() {
    file_.write(lines_.data(), std::streamsize(lines_.size()));
    lines_.clear();
  }
  // Writes the value as it is; a line end in it would shift every pair that follows, so texts come
  // here by way of put.
  void write(int code, std::string_view value) {
    constexpr std::size_t kMany = 1 << 20;
    char digits[16];
    lines_.append(digits, std::to_chars(digits, std::end(digits), code).ptr) += '\n';
    (lines_ += value) += '\n';
    if (lines_.size() > kMany) flush();
  }
  // Plain ASCII goes straight through without a copy.
  void put(int code, std::string_view text) {
    const auto isPlain = [](char c) { return c >= ' ' && c <= '~'; };
    if (std::ranges::all_of(text, isPlain)) write(code, text);
    else write(code, inOneLine(text));
  }
  void put(int code, double number) {  // the same in every country
    char digits[32];
    write(code, {digits, std::to_chars(digits, std::end(digits), number).ptr});
  }
  void put(int code, int number) {
    char digits[16];
    write(code, {digits, std::to_chars(digits, std::end(digits), number).ptr});
  }
  // Handles are hexadecimal in capitals, whereas to_chars writes small letters: 0x1ab becomes 1AB.
  void name(int code, int handle) {
    char digits[16];
    const char* const end = std::to_chars(digits, std::end(digits), unsigned(handle), 16).ptr;
    std::transform(digits, digits + (end - digits), digits, [](char c) { return c > '9' ? char(c - 'a' + 'A') : c; });
    write(code, {digits, end});
  }
  // The second coordinate has the code of the first plus 10: 10 goes with 20, 11 with 21.
  void at(int code, Vec2 p) {
    put(code, p.u);
    put(code + 10, p.v);
  }

  // The layer of a category has the look of what comes first on it.
  Drawn drawn(Tarsil::DB::ElementId category, const DxfLook& look) {
    const std::string name = options_.layerOf ? layerName(options_.layerOf(category)) : "0";
    // If each look is to have its own layer, names are tried in turn, such as "Walls", "Walls 2"
    // and "Walls 3", until one is new or already has this look. In the other modes the first round
    // returns, whatever the look of that layer. The loop ends because a new layer takes the look
    // it was asked for.
    for (int other = 1;; ++other) {
      const std::string called = other == 1 ? name : name + " " + std::to_string(other);
      const auto [known, isNew] = layerNumbers_.try_emplace(called, layers_.size());
      if (isNew) layers_.push_back({called, look});
      if (options_.overrides != Tarsil::DB::PropOverrideMode::NewLayer || layers_[known->second].look == look)
        return {known->second, look};
    }
  }
  void color(std::uint32_t word) {
    put(62, colorNumber(word));
    // The file wants red in the highest of three bytes, the drawing has it in the lowest: 0x0000FF
    // becomes 0xFF0000, and green stays where it is.
    if (options_.trueColors) put(420, int((word & 255) << 16 | (word & 0xFF00) | (word >> 16 & 255)));
  }

  // --- what every file has

  void header() {
    put(0, "SECTION"), put(2, "HEADER");
    put(9, "$ACADVER"), put(1, options_.version);
    // The next free handle, which must lie above those that handle_ gives out.
    put(9, "$HANDSEED"), put(5, "FFFFFFF");
    put(9, "$INSUNITS"), put(70, options_.insertionUnits);
    put(9, "$LWDISPLAY"), put(290, 1);
    using enum Tarsil::DB::LineScaling;
    // This works together with the size in lineType, so that the scale enters the dashes once. A
    // dash of 0.01 feet at scale 100 and unit 1 is written as 1 with factor 1 for ViewScale, and
    // as 0.01 with factor 100 for ModelSpace.
    put(9, "$LTSCALE"), put(40, options_.dashes == ModelSpace ? d_.scale : 1);
    put(9, "$PSLTSCALE"), put(70, options_.dashes == PaperSpace ? 1 : 0);
    put(0, "ENDSEC");
  }
  void table(const char* kind, int handle, int entries) {
    put(0, "TABLE"), put(2, kind), name(5, handle), put(330, "0"), put(100, "AcDbSymbolTable"), put(70, entries);
    if (handle == Dimensions) put(100, "AcDbDimStyleTable");
  }
  // The part that all records have in common; the caller adds the rest right after it.
  void entry(const char* kind, const char* record, int handle, int owner, const std::string& called) {
    put(0, kind), name(5, handle), name(330, owner);
    put(100, "AcDbSymbolTableRecord"), put(100, record), put(2, called);
  }
  void lineType(const std::string& called, const std::vector<double>& lengths) {
    const double size = options_.dashes == Tarsil::DB::LineScaling::ViewScale ? size_ : 1 / options_.unit;
    entry("LTYPE", "AcDbLinetypeTableRecord", handle_++, Types, called);
    double sum = 0;
    for (const double l : lengths) sum += l;
    put(70, 0), put(3, ""), put(72, 65), put(73, int(lengths.size())), put(40, sum * size);
    // Spaces are negative: lengths of 2 and 1 are written as 2 and -1, with a sum of 3 above.
    for (std::size_t i = 0; i < lengths.size(); ++i) put(49, (i % 2 ? -1 : 1) * lengths[i] * size), put(74, 0);
  }
  void tables() {
    put(0, "SECTION"), put(2, "TABLES");
    table("VPORT", Ports, 0), put(0, "ENDTAB");
    // The count includes the three usual types written first.
    table("LTYPE", Types, int(dashes_.size()) + 3);
    for (const char* usual : {"ByBlock", "ByLayer", "Continuous"}) lineType(usual, {});
    for (const auto& [lengths, called] : dashes_) lineType(called, lengths);
    put(0, "ENDTAB");
    table("LAYER", Layers, int(layers_.size()));
    // Needs the layers complete, since a layer added later would be missing from the file.
    for (const Layer& layer : layers_) {
      entry("LAYER", "AcDbLayerTableRecord", handle_++, Layers, layer.name);
      put(70, 0), color(layer.look.color), put(6, layer.look.lineType), put(370, layer.look.weight), put(390, "0");
    }
    put(0, "ENDTAB");
    table("STYLE", Styles, int(fonts_.size()));
    for (const auto& [called, file] : fonts_) {
      entry("STYLE", "AcDbTextStyleTableRecord", handle_++, Styles, called);
      // The height of 0 leaves the style open, so that each text brings its own.
      put(70, 0), put(40, 0), put(41, 1), put(50, 0), put(71, 0), put(42, 1), put(3, file), put(4, "");
    }
    put(0, "ENDTAB");
    table("VIEW", Views, 0), put(0, "ENDTAB");
    table("UCS", Systems, 0), put(0, "ENDTAB");
    table("APPID", Apps, 1);
    entry("APPID", "AcDbRegAppTableRecord", handle_++, Apps, "ACAD"), put(70, 0);
    put(0, "ENDTAB");
    table("DIMSTYLE", Dimensions, 0), put(0, "ENDTAB");
    table("BLOCK_RECORD", Blocks, 2);
    entry("BLOCK_RECORD", "AcDbBlockTableRecord", Model, Blocks, "*Model_Space");
    entry("BLOCK_RECORD", "AcDbBlockTableRecord", Paper, Blocks, "*Paper_Space");
    put(0, "ENDTAB"), put(0, "ENDSEC");
  }
  void blocks() {
    put(0, "SECTION"), put(2, "BLOCKS");
    // Both blocks stay empty here; what is drawn follows in the section of entities and names the
    // model as its owner.
    for (const auto& [owner, called] : {std::pair(Model, "*Model_Space"), std::pair(Paper, "*Paper_Space")}) {
      put(0, "BLOCK"), name(5, handle_++), name(330, owner), put(100, "AcDbEntity"), put(8, "0");
      put(100, "AcDbBlockBegin"), put(2, called), put(70, 0), at(10, {}), put(30, 0), put(3, called), put(1, "");
      put(0, "ENDBLK"), name(5, handle_++), name(330, owner), put(100, "AcDbEntity"), put(8, "0");
      put(100, "AcDbBlockEnd");
    }
    put(0, "ENDSEC");
  }
  void objects() {
    put(0, "SECTION"), put(2, "OBJECTS");
    // The root dictionary comes first and leads to the one for groups, which is empty.
    put(0, "DICTIONARY"), name(5, Root), put(330, "0"), put(100, "AcDbDictionary"), put(281, 1);
    put(3, "ACAD_GROUP"), name(350, Groups);
    put(0, "DICTIONARY"), name(5, Groups), name(330, Root), put(100, "AcDbDictionary"), put(281, 1);
    put(0, "ENDSEC"), put(0, "EOF");
  }

  // --- the drawing

  Vec2 turned(Vec2 p) const { return {p.u * along_.u - p.v * along_.v, p.u * along_.v + p.v * along_.u}; }
  // Turned, then scaled, then moved, so the origin counts in units of the file. At 90 degrees,
  // size 10 and origin (5, 0), the point (1, 0) lands at (5, 10).
  Vec2 place(Vec2 onPaper) const { return turned(onPaper) * size_ + options_.origin; }
  double degrees(double angle) const { return (angle + options_.angle) * 180 / geo::kPi; }
  void begin(const char* kind, const Drawn& as) {
    const Layer& layer = layers_[as.layer];
    put(0, kind), name(5, handle_++), name(330, Model), put(100, "AcDbEntity"), put(8, layer.name);
    // Only in this mode does an entity state where it differs from its layer. In the others it has
    // the look of the layer, which with NewLayer is its own look anyway.
    if (options_.overrides != Tarsil::DB::PropOverrideMode::ByEntity) return;
    if (as.look.lineType != layer.look.lineType) put(6, as.look.lineType);
    if (as.look.color != layer.look.color) color(as.look.color);
    if (as.look.weight != layer.look.weight) put(370, as.look.weight);
  }
  void lines(const Drawing::Item& item) {
    for (int i = item.first; i < item.last; ++i) {
      std::span<const Vec2> path = d_.path(i);
      // A closed path repeats its first point, which the flag replaces: a square of five points is
      // written with four. Two equal points alone stay as they are.
      const bool closed = path.size() > 2 && length(path.front() - path.back()) == 0;
      if (closed) path = path.first(path.size() - 1);
      begin("LWPOLYLINE", pens_[std::size_t(item.look)]);
      put(100, "AcDbPolyline"), put(90, int(path.size())), put(70, closed ? 1 : 0);
      for (const Vec2 p : path) at(10, place(p));
    }
  }
  void area(const Drawing::Item& item) {
    const Fill& fill = d_.fills[std::size_t(item.look)];
    if (!fill.hatch && fill.color == 0xFFFFFF) return;  // paper: nothing lies below
    begin("HATCH", fills_[std::size_t(item.look)]);
    put(100, "AcDbHatch"), at(10, {}), put(30, 0), put(210, 0), put(220, 0), put(230, 1);
    put(2, fill.hatch ? layerName(fill.hatch->name) : "SOLID"), put(70, fill.hatch ? 0 : 1), put(71, 0);
    put(91, item.last - item.first);
    for (int i = item.first; i < item.last; ++i) {
      const std::span<const Vec2> path = d_.path(i);
      // Each path is a polyline of its own, and the first is also marked as the outer one: 3, then
      // 2 for the rest.
      put(92, 2 | (i == item.first)), put(72, 0), put(73, 1), put(93, int(path.size()));
      for (const Vec2 p : path) at(10, place(p));
      put(97, 0);
    }
    put(75, 0), put(76, fill.hatch ? 2 : 1);
    if (fill.hatch) hatch(*fill.hatch, fill.size * size_);
    put(98, 0);
  }
  void hatch(const FillPattern& pattern, double size) {
    // Angle and scale of the pattern are given as 0 and 1 because they are already worked into the
    // lines below.
    put(52, 0), put(41, 1), put(77, 0), put(78, pattern.getNumGrids());
    for (const FillGrid& grid : pattern.getFillGrids()) {
      put(53, degrees(grid.angle));
      const Vec2 from = turned(grid.origin) * size + options_.origin;
      put(43, from.u), put(44, from.v);
      // The step from one line of the hatch to the next: across by the offset and along by the
      // shift. It is a direction, so it is turned and scaled but not moved by the origin.
      const Vec2 next = turned(grid.getHatchingDirection() * grid.offset + grid.getSegmentDirection() * grid.shift);
      put(45, next.u * size), put(46, next.v * size), put(79, int(grid.getSegments().size()));
      int i = 0;
      for (const double length : grid.getSegments()) put(49, (i++ % 2 ? -1 : 1) * length * size);
    }
  }
  // The constructor enters fonts under this name and text() refers to them by it, so both must get
  // it from here.
  static std::string styleOf(const Text& t) {
    if (t.font == Text().font && !t.isBold) return "Standard";
    return t.font + (t.isBold ? " Bold" : "");
  }
  void text(const Drawing::Item& item) {
    const Text& t = d_.texts[std::size_t(item.look)];
    begin("TEXT", texts_[std::size_t(item.look)]);
    put(100, "AcDbText"), at(10, place(t.at)), put(30, 0), put(40, t.height * size_);
    // %%u switches underlining on for what follows.
    put(1, (t.isUnderlined ? "%%u" : "") + t.text);
    if (t.stretch != 1) put(41, t.stretch);
    put(50, degrees(t.angle));
    if (t.isItalic) put(51, 11);
    if (styleOf(t) != "Standard") put(7, styleOf(t));
    // An align of 0.5 gives 1, the middle, and 1 gives 2, the right end. The second point is then
    // the one that places the text.
    if (t.align > 0) put(72, int(t.align * 2)), at(11, place(t.at)), put(31, 0);
    put(100, "AcDbText");
  }

public:
  DxfWriter(const std::string& path, const Drawing& drawing, const DxfOptions& options)
      : file_(path, std::ios::binary),
        d_(drawing),
        options_(options),
        size_(drawing.scale / options.unit),
        along_{std::cos(options.angle), std::sin(options.angle)} {
    for (const Pen& pen : d_.pens) {
      DxfLook look{pen.color, "Continuous", lineWeight(pen.width)};
      // The number is taken before the entry is added, so the first pattern is "Dashes 1". For
      // known lengths the earlier name stays.
      if (!pen.dashes.empty())
        look.lineType = dashes_.try_emplace(pen.dashes, "Dashes " + std::to_string(dashes_.size() + 1)).first->second;
      pens_.push_back(drawn(pen.category, look));
    }
    // Pens come before fills and fills before texts, which also decides whose look a shared layer
    // gets.
    for (const Fill& fill : d_.fills) fills_.push_back(drawn(fill.category, {fill.color}));
    for (const Text& t : d_.texts) {
      texts_.push_back(drawn(t.category, {t.color}));
      // A bold "DejaVu Sans" becomes DejaVuSans-Bold.ttf.
      std::string file = t.font + (t.isBold ? "-Bold.ttf" : ".ttf");
      std::erase(file, ' ');
      fonts_.try_emplace(styleOf(t), file);
    }
  }
  void write() {
    header();
    tables();
    blocks();
    put(0, "SECTION"), put(2, "ENTITIES");
    // Entities keep the order of the items, since later ones cover earlier ones.
    for (const Drawing::Item& item : d_.items) switch (item.kind) {
        case Drawing::Kind::Lines:
          lines(item);
          break;
        case Drawing::Kind::Area:
          area(item);
          break;
        case Drawing::Kind::Text:
          text(item);
          break;
        case Drawing::Kind::Picture:  // such a file only names pictures that lie elsewhere
          break;
      }
    put(0, "ENDSEC");
    objects();
    flush();
    // Closing comes before the test because the last bytes may only reach the disk then. The
    // stream remembers earlier failures too, even that it could not be opened.
    file_.close();
    if (!file_) throw Tarsil::Exceptions::InvalidOperationException("The drawing could not be written.");
  }
};

}  // namespace

void writeDxf(const std::string& path, const Drawing& drawing, const DxfOptions& options) {
  // The writer is gone at the end of the statement, and its file with it, before replaceFile goes
  // on. An exception from write() passes through replaceFile.
  replaceFile(path, [&](const std::string& fresh) { DxfWriter(fresh, drawing, options).write(); });
}

}  // namespace Vantrel::Engine
