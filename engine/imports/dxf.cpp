/*
 * Turns the text of a DXF file into lines, texts and filled areas that are sorted by layer.
 * DxfReader walks the file once: take() hands out one thing at a time and already knows the type
 * of the following one, and read() sends it by its section to the tables, to a named block or to
 * the block of the drawing itself. Only at the end of the file does place() copy blocks to where
 * they are shown, nested ones too, and drawSpots() adds the points. Counters shared by these steps
 * end the import with an exception once the result grows too large.
 */
#include "engine/imports/dxf.h"
#include <filesystem>
#include <fstream>
#include <map>
#include "engine/imports/dxfThing.h"
#include "runtime/Exceptions.h"

// A file is a list of values, each after a number that says what it is: 0 begins a thing, 8 is its layer, 10, 20 and 30
// are its place. Things stand in the sections ENTITIES, what the drawing shows, and BLOCKS, what it shows by INSERT.

namespace Vantrel::Engine {

namespace fs = std::filesystem;
using geo::Curve, geo::Frame, geo::Trf, geo::Vec;

[[noreturn]] static void refuseDrawing(const std::string& name, const char* why) {
  throw Tarsil::Exceptions::InvalidDataStreamException(name + ": " + why);
}

namespace {

constexpr std::uint32_t rgb(std::uint32_t red, std::uint32_t green, std::uint32_t blue) {
  return red | green << 8 | blue << 16;
}
// The sign is dropped, since readLayer() passes the number of a layer that is off as a negative
// one. From 10 to 249 the tens choose the hue, the units how dark it is, and odd numbers are mixed
// half with white: 30 gives 255, 127, 0 and 31 gives 255, 191, 127.
std::uint32_t colorOf(int number) {  // the first are named; of the others ten share a hue, ever darker
  static constexpr std::uint32_t kNamed[] = {rgb(0, 0, 0),     rgb(255, 0, 0),    rgb(255, 255, 0), rgb(0, 255, 0),
                                             rgb(0, 255, 255), rgb(0, 0, 255),    rgb(255, 0, 255), rgb(0, 0, 0),
                                             rgb(65, 65, 65),  rgb(128, 128, 128)};
  static constexpr double kDark[] = {1, 0.65, 0.5, 0.3, 0.15};
  number = std::abs(std::clamp(number, -255, 255));
  if (number < 10) return kNamed[number];
  if (number >= 250) {
    // 250 gives 51 and 254 gives 215; 255 would come to 256, one more than a byte holds, hence the
    // limit.
    const std::uint32_t grey = std::min(255, 51 + (number - 250) * 41);
    return rgb(grey, grey, grey);
  }
  const double hue = (number / 10 - 1) / 4.0, bright = kDark[number % 10 / 2];  // 24 of them, in sixths of the circle
  const auto part = [&](double at) {
    // The remainder takes the shorter way round the circle: hue 5.75 is 0.25 away from red at 0. A
    // part is full up to 1 away and gone from 2 on.
    const double away = std::abs(std::remainder(hue - at, 6));
    const double full = std::clamp(2 - away, 0.0, 1.0), pale = number % 2 ? (1 + full) / 2 : full;
    return std::uint32_t(255 * bright * pale);
  };
  return rgb(part(0), part(2), part(4));
}

// A stretched arc is no arc any more.
std::vector<Curve> straightened(const std::vector<Curve>& curves) {
  // Done before the curves are transformed: pieces of a straight line stay straight however they
  // are stretched.
  std::vector<Curve> lines;
  for (const Curve& c : curves) {
    const std::vector<Vec> path = c.tessellate(std::max(c.length() / 1000, 1e-9));
    for (std::size_t i = 1; i < path.size(); ++i)
      if (geo::distance(path[i - 1], path[i]) > 1e-9) lines.push_back(lineBetween(path[i - 1], path[i]));
  }
  return lines;
}

}  // namespace

// A bulge belongs to the side that begins at its corner. An open path has one side less than
// corners, a closed one as many, so two corners with bulges can make a full circle; fewer than two
// corners give nothing.
std::vector<Curve> sidesOf(const std::vector<std::pair<Vec, double>>& corners, bool closed, const Trf& plane) {
  std::vector<Curve> sides;
  const std::size_t count = corners.size() < 2 ? 0 : corners.size() - (closed ? 0 : 1);
  for (std::size_t i = 0; i < count; ++i) {
    const auto& [a, bulge] = corners[i];
    const Vec b = corners[(i + 1) % corners.size()].first, way = b - a;
    // The top of the arc lies beside the middle of the side, by bulge times half its length, to
    // the right of the way. From (0, 0) to (2, 0) with bulge 1 it is (1, -1): a half circle, run
    // counter-clockwise.
    const Vec top = (a + b) / 2 + Vec{way.y, -way.x, 0} * (bulge / 2);
    // Equal neighbours have no direction between them. addFilled() relies on this to get a
    // triangle out of four corners.
    if (geo::length(way) < 1e-9) continue;
    if (std::abs(bulge) < 1e-6) sides.push_back(lineBetween(plane.point(a), plane.point(b)));
    else sides.push_back(Curve::arc(plane.point(a), plane.point(b), plane.point(top)));
  }
  return sides;
}

namespace {

// Serves one file, as read() moves drawing_ out at its end. Name and stream are held by reference
// and must outlive the reader.
class DxfReader {
  // kMostLines bounds the lines of a block, the copies in rows and columns, and what is placed in
  // the end. kDeepest stops blocks that show themselves.
  static constexpr int kMostLines = 2'000'000, kDeepest = 32;
  struct Insert {
    std::string block;
    int layer;
    std::vector<Trf> places;
  };
  struct Spot {
    Vec at;
    int layer;
  };
  struct Block {
    Vec base;
    std::vector<DxfDrawing::Line> lines;
    std::vector<DxfDrawing::Text> texts;
    std::vector<DxfDrawing::Area> areas;
    std::vector<Spot> spots;
    std::vector<Insert> inserts;
  };
  const std::string& name_;
  std::istream& file_;
  DxfDrawing drawing_;
  // From a name to its index in drawing_.layers; layerOf() lets both grow together.
  std::map<std::string, int> layers_;
  std::map<std::string, std::vector<double>> lineTypes_;
  std::map<std::string, Block> blocks_;
  DxfThing next_;  // that begins where the last one ended
  bool ended_ = false;
  std::size_t placed_ = 0, inRows_ = 0;  // lines, and blocks that are shown in rows
  std::vector<Spot> spots_;              // where points are shown
  double spotSize_ = 0;                  // how large the file wants them; 0 or less: it depends on the drawing

  bool line(std::string& text) {
    if (!std::getline(file_, text)) return false;
    if (!text.empty() && text.back() == '\r') text.pop_back();
    return true;
  }
  // Gives the thing that comes now. The end is one without a type.
  DxfThing take() {
    // Of next_ just the type is known so far. Its values are read now, up to the next 0, whose
    // text becomes the new type in next_; so callers can look at next_.type before they take the
    // thing.
    DxfThing t = std::exchange(next_, {});
    std::string code, text;
    while (!ended_) {
      // A number without its text is dropped, but the values before it still go out with t. The
      // last thing is therefore handled although ended_ is set.
      ended_ = !line(code) || !line(text);
      if (ended_) break;
      const int number = toInteger(toNumber(code));
      constexpr int kText = 1, kMoreText = 3;  // of all others, spaces are no part
      while (number != kText && number != kMoreText && !text.empty() && text.back() == ' ') text.pop_back();
      if (number == 0) {
        next_.type = text;
        break;
      }
      if (t.values.size() > std::size_t(kMostLines) * 4) refuseDrawing(name_, "it is too large");
      t.values.push_back({number, text});
    }
    return t;
  }

  // Makes the layer when its name is new, so things may name layers that no table lists. Growing
  // can move drawing_.layers, so a reference into it holds only until a layer is added.
  int layerOf(std::string name) {
    name = toUtf8(name);
    const auto [place, isNew] = layers_.insert({name, int(drawing_.layers.size())});
    if (isNew) drawing_.layers.push_back({name});
    return place->second;
  }

  // The header has no 0 among its variables, so they are values of the SECTION thing itself: a
  // name after 9, and its value in the next pair.
  void readHeader(const DxfThing& section) {
    static constexpr double kFeet[] = {0, 1.0 / 12, 1, 5280, 1 / 304.8, 1 / 30.48, 1 / 0.3048, 1000 / 0.3048};
    const auto& values = section.values;
    for (std::size_t i = 0; i + 1 < values.size(); ++i) {
      if (values[i].code != 9) continue;
      const double value = toNumber(values[i + 1].text);
      // The value is an index into kFeet: 4 makes the unit 1 / 304.8 feet, a millimetre. 0 and
      // numbers past the end leave it unknown.
      if (values[i].text == "$INSUNITS" && value > 0 && value < double(std::size(kFeet)))
        drawing_.unit = kFeet[int(value)];
      if (values[i].text == "$PDSIZE") spotSize_ = value;
    }
  }
  void readLayer(const DxfThing& t) {
    DxfDrawing::Layer& layer = drawing_.layers[std::size_t(layerOf(t.text(2)))];
    const int color = toInteger(t.number(62, 7));
    layer.number = std::abs(color);
    layer.color = colorOf(color);
    layer.isVisible = color >= 0 && (toInteger(t.number(70)) & 1) == 0;  // it is neither off nor frozen
    // The file counts hundredths of a millimetre: 25 is 0.25 mm, or about 0.00082 feet. Numbers
    // below 0 are no widths and become 0.
    layer.width = std::max(0.0, t.number(370)) / 100 / 304.8;
    layer.lineType = toUtf8(t.text(6));
    layer.dashes = lineTypes_[t.text(6)];  // they stand before the layers
  }

  // --- what is drawn

  static void add(Block& to, int layer, const Curve& curve) { to.lines.push_back({curve, layer}); }
  static void addLine(Block& to, int layer, Vec a, Vec b) {
    if (geo::distance(a, b) > 1e-9) add(to, layer, lineBetween(a, b));
  }
  static void addPath(Block& to, int layer, const std::vector<Vec>& points, bool closed) {
    for (std::size_t i = 1; i < points.size(); ++i) addLine(to, layer, points[i - 1], points[i]);
    // With two points the closing line would cover the first one again.
    if (closed && points.size() > 2) addLine(to, layer, points.back(), points[0]);
  }
  static void addAll(Block& to, int layer, const std::vector<Curve>& curves) {
    for (const Curve& c : curves) add(to, layer, c);
  }
  static void addArc(Block& to, int layer, const DxfThing& t, double start, double end) {
    const Trf plane = planeOf(t);
    const double radius = t.number(40);
    // Arcs run counter-clockwise, so an end that is not after the start lies one turn further: 350
    // to 10 degrees becomes 350 to 370.
    if (end <= start) end += 2 * geo::kPi;
    if (radius > 1e-9) add(to, layer, Curve::arc({plane.point(t.point(10)), plane.x, plane.y}, radius, start, end));
  }
  // Centre and long axis are given in space, not in the plane of the thing, so no plane is
  // applied. The axis starts at the centre, 40 is the ratio of the short one to it, and the angles
  // are in radians already.
  static void addEllipse(Block& to, int layer, const DxfThing& t) {
    const Vec axis = t.point(11), z = t.normal();
    const double rx = geo::length(axis), ry = rx * t.number(40, 1), start = t.number(41);
    double end = t.number(42, 2 * geo::kPi);
    if (end <= start) end += 2 * geo::kPi;
    if (rx < 1e-9 || ry < 1e-9) return;
    const Vec x = axis / rx;
    add(to, layer, Curve::ellipse({t.point(10), x, geo::cross(z, x)}, rx, ry, start, end));
  }
  static void addSpline(Block& to, int layer, const DxfThing& t) {
    const std::vector<Vec> control = t.points(10);
    const std::vector<double> weights = t.all(41);
    std::vector<geo::Weighted> points;
    for (std::size_t i = 0; i < control.size(); ++i)
      points.push_back({i < weights.size() ? weights[i] : 1, control[i]});
    try {
      add(to, layer, Curve::nurbs(toInteger(t.number(71, 3)), t.all(40), points));
    } catch (const std::exception&) {  // what no spline can be is drawn along its points
      addPath(to, layer, control.empty() ? t.points(11) : control, false);
    }
  }
  void addPolyline(Block& to, int layer, const DxfThing& t) {
    const int flags = toInteger(t.number(70));
    std::vector<std::pair<Vec, double>> corners;
    // The corners are things of their own. They are taken before the flags are tested, so those of
    // a mesh are consumed as well when it is left out.
    while (next_.type == "VERTEX") {
      const DxfThing corner = take();
      corners.push_back({corner.point(10), corner.number(42)});
    }
    constexpr int kClosed = 1, kInSpace = 8, kMesh = 16, kFaces = 64;
    if (flags & (kMesh | kFaces)) return;
    addAll(to, layer, sidesOf(corners, flags & kClosed, flags & kInSpace ? Trf() : planeOf(t)));
  }
  static void addFlat(Block& to, int layer, const DxfThing& t) {
    std::vector<std::pair<Vec, double>> corners;
    const double height = t.number(38);
    // The corners are values of the one thing, and their order matters: 10 begins a corner, and a
    // 20 or 42 after it belongs to that corner until the next 10.
    for (const DxfThing::Value& v : t.values) {
      if (v.code == 10) corners.push_back({{toNumber(v.text), 0, height}, 0});
      if (corners.empty()) continue;
      if (v.code == 20) corners.back().first.y = toNumber(v.text);
      if (v.code == 42) corners.back().second = toNumber(v.text);
    }
    addAll(to, layer, sidesOf(corners, toInteger(t.number(70)) & 1, planeOf(t)));
  }
  static void addFilled(Block& to, int layer, const DxfThing& t) {  // the third corner stands beside the first one
    // The file goes across in a zigzag, so 13 comes before 12 here; otherwise the border would
    // cross itself. Without 13 the corner 12 stands twice, its side of no length is dropped and a
    // triangle remains.
    std::vector<Curve> border = sidesOf(
        {{t.point(10), 0}, {t.point(11), 0}, {t.point(t.find(13) ? 13 : 12), 0}, {t.point(12), 0}}, true, planeOf(t));
    if (border.size() > 2) to.areas.push_back({std::move(border), layer});
  }
  void addInsert(Block& to, int layer, const DxfThing& t) {
    Insert insert{t.text(2), layer, {}};
    const Trf plane = planeOf(t);
    const Vec at = t.point(10);
    const double turn = t.number(50) * geo::kPi / 180, sx = t.number(41, 1), sy = t.number(42, 1), sz = t.number(43, 1);
    const Vec x{std::cos(turn), std::sin(turn), 0}, y{-std::sin(turn), std::cos(turn), 0};
    const int columns = std::clamp(toInteger(t.number(70, 1)), 1, 1000),
              rows = std::clamp(toInteger(t.number(71, 1)), 1, 1000);
    // The sum runs over all inserts, because a place is stored for each copy: two of 1000 by 1000
    // reach the limit of 2,000,000, a third exceeds it.
    requireFew(name_, inRows_ += std::size_t(columns * rows));
    for (int row = 0; row < rows; ++row)
      for (int column = 0; column < columns; ++column) {
        // The distances between rows and columns follow the turn of the block but not its scale.
        const Vec place = at + x * (column * t.number(44)) + y * (row * t.number(45));
        insert.places.push_back(plane * Trf{x * sx, y * sy, {0, 0, sz}, place});
      }
    to.inserts.push_back(std::move(insert));
  }

  static void addTexts(Block& to, int layer, const DxfThing& t) {
    for (DxfDrawing::Text& text : readDxfTexts(t)) {
      text.layer = layer;
      to.texts.push_back(std::move(text));
    }
  }
  static void addHatch(Block& to, int layer, const DxfThing& t) {
    DxfHatch hatch = readDxfHatch(t, std::size_t(kMostLines) - std::min(to.lines.size(), std::size_t(kMostLines)));
    addAll(to, layer, hatch.lines);
    if (hatch.isSolid && !hatch.border.empty()) to.areas.push_back({std::move(hatch.border), layer});
  }

  void readThing(Block& to, const DxfThing& t) {
    try {
      addThing(to, t);
    } catch (const geo::GeometryError&) {}  // nobody could see it; all others are shown
    if (to.lines.size() > std::size_t(kMostLines)) refuseDrawing(name_, "it is too large");
  }
  void addThing(Block& to, const DxfThing& t) {
    constexpr int kOnPaper = 67;
    // Leaves before layerOf(), so such a thing adds no layer either.
    if (t.number(kOnPaper) != 0) return;
    const int layer = layerOf(t.text(8).empty() ? "0" : t.text(8));
    const double degree = geo::kPi / 180;
    if (t.type == "LINE") addLine(to, layer, t.point(10), t.point(11));
    else if (t.type == "CIRCLE") addArc(to, layer, t, 0, 2 * geo::kPi);
    else if (t.type == "ARC") addArc(to, layer, t, t.number(50) * degree, t.number(51) * degree);
    else if (t.type == "ELLIPSE") addEllipse(to, layer, t);
    else if (t.type == "SPLINE") addSpline(to, layer, t);
    else if (t.type == "LWPOLYLINE") addFlat(to, layer, t);
    else if (t.type == "POLYLINE") addPolyline(to, layer, t);
    else if (t.type == "POINT") to.spots.push_back({t.point(10), layer});
    else if (t.type == "SOLID" || t.type == "TRACE") addFilled(to, layer, t);
    else if (t.type == "3DFACE") addPath(to, layer, {t.point(10), t.point(11), t.point(12), t.point(13)}, true);
    else if (t.type == "TEXT" || t.type == "MTEXT" || t.type == "ATTRIB") addTexts(to, layer, t);
    else if (t.type == "HATCH") addHatch(to, layer, t);
    else if (t.type == "INSERT") addInsert(to, layer, t);
    else if (t.type == "DIMENSION" && t.find(2)) to.inserts.push_back({t.text(2), layer, {Trf()}});
  }
  void readBlock() {
    const DxfThing head = take();
    // A name that comes twice adds to the same block, with the later base. Inserts look blocks up
    // by name in place(), so a block may be read after the thing that shows it.
    Block& block = blocks_[head.text(2)];
    block.base = head.point(10);
    while (!ended_ && next_.type != "ENDBLK" && next_.type != "ENDSEC") readThing(block, take());
  }

  // --- blocks where they are shown. Blocks that show others several times each multiply

  static void requireFew(const std::string& name, std::size_t count) {
    if (count > std::size_t(kMostLines)) refuseDrawing(name, "it shows more than can be drawn");
  }
  void count(std::size_t lines = 1) { requireFew(name_, placed_ += lines); }
  void place(const Block& block, const Trf& trf, int layer, int depth) {
    // A line on layer 0 in a block that is inserted on layer 3 goes to 3, one on layer 5 stays
    // there. Nested inserts pass the result on; -1 means there is no insert around it.
    const auto own = [&](int of) { return of == 0 && layer >= 0 ? layer : of; };  // layer 0 is that of the whole
    for (const DxfDrawing::Line& l : block.lines) {
      count();
      // Such a transformation keeps the shape, so an arc stays an arc. Otherwise the curve is cut
      // into points first and these are moved.
      if (trf.isConformal()) {
        drawing_.lines.push_back({l.curve.transformed(trf), own(l.layer)});
        continue;
      }
      Block path;
      std::vector<Vec> points = l.curve.tessellate(l.curve.length() / 1000);
      for (Vec& p : points) p = trf.point(p);
      addPath(path, own(l.layer), points, false);
      count(path.lines.size());
      drawing_.lines.insert(drawing_.lines.end(), path.lines.begin(), path.lines.end());
    }
    for (DxfDrawing::Text t : block.texts) {
      constexpr std::size_t kOfALine = 64;  // letters that need as much memory
      count(1 + t.text.size() / kOfALine);
      t.at = trf.point(t.at), t.right = trf.vector(t.right), t.up = trf.vector(t.up), t.layer = own(t.layer);
      drawing_.texts.push_back(std::move(t));
    }
    for (const Spot& s : block.spots) {
      // Two, for the lines of the cross that drawSpots() will add without counting.
      count(2);
      spots_.push_back({trf.point(s.at), own(s.layer)});
    }
    for (DxfDrawing::Area a : block.areas) {
      count(a.border.size());
      if (!trf.isConformal()) a.border = straightened(a.border);
      for (Curve& side : a.border) side = side.transformed(trf);
      a.layer = own(a.layer);
      drawing_.areas.push_back(std::move(a));
    }
    for (const Insert& insert : block.inserts) {
      const auto shown = blocks_.find(insert.block);
      for (const Trf& at : insert.places) {
        // Counted even when nothing is shown, so blocks that hold nothing but other blocks reach
        // the limit, too.
        count();
        if (shown == blocks_.end() || depth == kDeepest || std::abs(at.determinant()) < 1e-12) continue;
        // Read from the right: the base moves to the origin, then the insert places it, then
        // whatever is around it. With base (5, 0) and an insert at (20, 0), the point (6, 0) lands
        // at (21, 0).
        place(shown->second, trf * at * Trf::move(-shown->second.base), own(insert.layer), depth + 1);
      }
    }
  }

  // Points have no size. Each is a cross that can be seen beside all others.
  void drawSpots() {
    geo::Outline around;
    for (const DxfDrawing::Line& l : drawing_.lines) around.add(l.curve.from()), around.add(l.curve.to());
    for (const Spot& s : spots_) around.add(s.at);
    const Vec size = around.max - around.min;
    // Half the width of a cross. In a drawing 100 wide it is 0.25 when the file gives no size;
    // when everything lies in one place, 0.5.
    const double usual = std::max(size.x, size.y) / 200, arm = (spotSize_ > 0 ? spotSize_ : usual > 0 ? usual : 1) / 2;
    for (const Spot& s : spots_)
      for (const Vec way : {Vec{arm, 0, 0}, Vec{0, arm, 0}})
        drawing_.lines.push_back({lineBetween(s.at - way, s.at + way), s.layer});
  }

public:
  // Layer "0" must be the first, because place() knows it by the index 0.
  DxfReader(std::istream& file, const std::string& name) : name_(name), file_(file) { layerOf("0"); }
  DxfDrawing read() {
    Block all;
    std::string section;
    bool any = false;
    take();  // nothing stands before the first
    while (!ended_) {
      // Tested before it is taken, since readBlock() takes the head itself.
      if (section == "BLOCKS" && next_.type == "BLOCK") {
        readBlock();
        continue;
      }
      const DxfThing t = take();
      if (t.type == "SECTION") {
        section = t.text(2);
        any |= section == "ENTITIES";
        if (section == "HEADER") readHeader(t);
      } else if (t.type == "LTYPE" && section == "TABLES") lineTypes_[t.text(2)] = t.all(49);
      else if (t.type == "LAYER" && section == "TABLES") readLayer(t);
      else if (section == "ENTITIES") readThing(all, t);
    }
    if (!any) refuseDrawing(name_, "it holds no drawing that can be read here");
    // Waits for the end of the file, when all blocks are known.
    place(all, {}, -1, 0);
    if (!spots_.empty()) drawSpots();
    return std::move(drawing_);
  }
};

}  // namespace

DxfDrawing readDxf(std::istream& file, const std::string& name) { return DxfReader(file, name).read(); }

DxfDrawing readDxf(const std::string& path) {
  constexpr std::uintmax_t kMostBytes = 1'000'000'000;
  std::error_code none;
  if (!fs::is_regular_file(path, none)) refuseDrawing(path, "it is no file");
  // A size that cannot be found out comes back as the largest number and is refused here as well.
  if (fs::file_size(path, none) > kMostBytes) refuseDrawing(path, "it is too large");
  std::ifstream file(path, std::ios::binary);
  char start[4] = {};
  file.read(start, sizeof start);
  if (std::string_view(start, sizeof start) == "AC10")
    throw Tarsil::Exceptions::OptionalFunctionalityNotAvailableException(
        "The DWG Import/Link module is not available in the installed Tarsil. Save the drawing as DXF.");
  // A file shorter than four bytes leaves the stream failed, and seekg() would then do nothing.
  file.clear();
  file.seekg(0);
  return readDxf(file, path);
}

}  // namespace Vantrel::Engine
