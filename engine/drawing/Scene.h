// What a view shows: shapes, and how each is drawn. A scene knows no document and never changes, so any thread may draw
// it.
#pragma once
#include "engine/drawing/Drawing.h"
#include "engine/drawing/shade.h"
#include "engine/solids/graphics.h"

namespace Vantrel::Engine {

struct Ink {
  Pen line, cut;                    // seen, and where the plane cuts
  std::uint32_t ground = 0xFFFFFF;  // of cut faces
  Fill hatch{};                     // on them; without one there is none
  std::uint32_t surface = 0xFFFFFF;
  bool operator==(const Ink&) const = default;
};

struct Shading {  // surfaces in the colours of their materials, as a picture behind the lines
  bool on = false;
  Light light{};
};

struct Scene {
  struct Body {
    geo::SolidPtr solid;
    geo::Trf placed;
    int ink;
    std::vector<std::uint32_t> colors{};  // of its faces; none: that of the ink
    bool seen = true, filled = true;      // a wall with layers is seen as a whole; where it is cut, they fill it
    Tarsil::DB::ElementId element{};      // whose it is
  };
  struct Wire {
    geo::Curve curve;  // in the model
    int ink;
    bool symbol;  // lies on the picture, whatever stands there
  };
  Look look;
  Shading shading;
  std::vector<Ink> inks;
  std::vector<Body> bodies;
  std::vector<Wire> wires;
  Drawing notes;  // lies on all else
};

}  // namespace Vantrel::Engine
