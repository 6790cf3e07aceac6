// What elements write on a drawing beside their shapes: grids, levels, dimensions, texts, tags. Their sizes are those
// on paper, whatever the scale.
#pragma once
#include <array>
#include <functional>
#include <memory>
#include "engine/drawing/Look.h"
#include "engine/geometry/curve.h"
#include "engine/paper/Drawing.h"

namespace Vantrel::Engine {

class NoteStyle;
struct ColoredMesh;
namespace geo {
struct Reference;
}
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
  // Whether what a note speaks of is seen there. Chains of dimensions ask for each of their ends.
  std::function<bool(const geo::Reference&)> shows = [](const auto&) { return true; };
  // What is written next stands by itself: where there is no paper for it, the rest of the note stays.
  std::function<void()> endPart = [] {};
  bool isLost = false;                 // it points at something beside the crop region, where nothing is drawn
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
  void arrow(const Pen& pen, const std::vector<geo::Vec2>& path);   // with its head at the end
  void leader(const Pen& pen, const std::vector<geo::Vec2>& path);  // an arrow to what the note speaks of
  void pointAt(geo::Vec2 tip);                                      // what the note speaks of lies there
  // A line with a head at its end, in which its name stands; both stay on the paper. Nothing, where all of it lies
  // aside.
  void datum(Script script, geo::Vec2 from, geo::Vec2 to, const std::string& name);
  // Numbers of one chain that are wider than what they measure stand in rows above and below its line, each in the
  // first one that has room for it.
  class Rows {
    std::vector<std::vector<std::array<double, 2>>> taken_;  // along the line
  public:
    int take(double from, double to);  // 1: above, -1: below, 2: above that, and so on
  };
  // Between two points. The text stands above, so that it is read from below or from the right; where it is wider than
  // the distance, it stands aside.
  enum class Aside { Before, After, InRows };
  void dimension(const Script& script, geo::Vec2 from, geo::Vec2 to, const std::string& text, Aside aside, Rows& rows);
  void tick(const Pen& pen, geo::Vec2 at, geo::Vec2 way);  // where a dimension ends
};

}  // namespace Vantrel::Engine
