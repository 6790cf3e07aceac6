// What elements write on a drawing beside their shapes: grids, levels, dimensions, texts, tags. Their sizes are those
// on paper, whatever the scale.
#pragma once
#include <functional>
#include "engine/drawing/Drawing.h"
#include "engine/drawing/Look.h"
#include "engine/geometry/curve.h"

namespace Vantrel::Engine {

inline constexpr double kTextHeight = 2.5 * kMillimetre;

struct Notes {
  const Look& look;
  Drawing& paper;
  std::function<Pen(Tarsil::DB::ElementId category)> penOf;
  std::function<bool(Tarsil::DB::ElementId category)> isHidden = [](auto) { return false; };
  Notes(const Look& look, Drawing& paper, std::function<Pen(Tarsil::DB::ElementId)> penOf)
      : look(look),
        paper(paper),
        penOf(std::move(penOf)) {}

  bool isPlan() const { return std::abs(look.plane.z().z) > 0.999; }
  bool isUpright() const { return std::abs(look.plane.z().z) < 0.001; }
  geo::Vec2 at(geo::Vec p) const { return look.onPaper(look.see(p)); }
  void curve(const Pen& pen, const geo::Curve& c);
  void clippedLine(const Pen& pen, geo::Vec2 from, geo::Vec2 to);  // as far as there is paper
  bool clip(geo::Vec2& from, geo::Vec2& to, double border) const;  // so far inside of it; false: nothing is left
  void circle(const Pen& pen, geo::Vec2 middle, double radius);
  void leader(const Pen& pen, const std::vector<geo::Vec2>& path);  // to what it ends at, with an arrow there
  // A line with a head at its end, in which its name stands; both stay on the paper. Nothing, where all of it lies
  // aside.
  void datum(const Pen& pen, geo::Vec2 from, geo::Vec2 to, const std::string& name);
  // Between two points, drawn so far aside from them; the text stands upright above it.
  void dimension(const Pen& pen, geo::Vec2 from, geo::Vec2 to, double aside, const std::string& text);
};

}  // namespace Vantrel::Engine
