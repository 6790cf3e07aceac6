// What elements write on a drawing beside their shapes: grids, levels, dimensions, texts, tags. Their sizes are those
// on paper, whatever the scale.
#pragma once
#include <functional>
#include <memory>
#include "engine/drawing/Drawing.h"
#include "engine/drawing/Look.h"
#include "engine/geometry/curve.h"

namespace Vantrel::Engine {

class NoteStyle;
struct ColoredMesh;
inline constexpr double kTextHeight = 2.5 * kMillimetre;

struct Script {  // how notes of one kind are written: their lines, and a text without words
  Pen pen;
  Text letters{{}, {}, kTextHeight};
  double widthOf(const std::string& text) const;
  void fit(const std::string& text, double room);  // makes the letters smaller where it would be wider than that
};

struct Notes {
  const Look& look;
  Drawing& paper;
  std::function<Pen(Tarsil::DB::ElementId category)> penOf;
  std::function<bool(Tarsil::DB::ElementId category)> isHidden = [](auto) { return false; };
  Tarsil::DB::ElementId viewId{};      // that is drawn
  Tarsil::DB::ElementId settingsId{};  // of the view whose settings hold: the one that is drawn, or a template
  std::vector<std::shared_ptr<const ColoredMesh>> colored{};  // surfaces that lie on those of the model
  Drawing beside{};       // legends: they stand to the right of the paper, which grows by them
  double skyline = -1e9;  // of the model: nothing that is built reaches higher. Asked for in elevations and sections
  Notes(const Look& look, Drawing& paper, std::function<Pen(Tarsil::DB::ElementId)> penOf)
      : look(look),
        paper(paper),
        penOf(std::move(penOf)) {}

  Script scriptOf(Tarsil::DB::ElementId category, const NoteStyle* type) const;  // null: as usual

  bool isPlan() const { return std::abs(look.plane.z().z) > 0.999; }
  bool isUpright() const { return std::abs(look.plane.z().z) < 0.001; }
  geo::Vec2 at(geo::Vec p) const { return look.onPaper(look.see(p)); }
  void curve(const Pen& pen, const geo::Curve& c);
  void clippedLine(const Pen& pen, geo::Vec2 from, geo::Vec2 to);  // as far as there is paper
  bool clip(geo::Vec2& from, geo::Vec2& to, double border) const;  // so far inside of it; false: nothing is left
  void circle(const Pen& pen, geo::Vec2 middle, double radius);
  void write(const Script& script, geo::Vec2 at, const std::string& text, double align = 0.5, double angle = 0);
  // Above a line, up to its end, so that it is read from below or from the right.
  void writeAlong(const Script& script, geo::Vec2 from, geo::Vec2 to, const std::string& text);
  void leader(const Pen& pen, const std::vector<geo::Vec2>& path);  // to what it ends at, with an arrow there
  // A line with a head at its end, in which its name stands; both stay on the paper. Nothing, where all of it lies
  // aside.
  void datum(Script script, geo::Vec2 from, geo::Vec2 to, const std::string& name);
  // Between two points. The text stands above, so that it is read from below or from the right; where it is wider than
  // the distance, it stands aside.
  enum class Aside { Before, After, Above, Below };
  void dimension(const Script& script, geo::Vec2 from, geo::Vec2 to, const std::string& text, Aside aside);
  void tick(const Pen& pen, geo::Vec2 at, geo::Vec2 way);  // where a dimension ends
};

}  // namespace Vantrel::Engine
