// What a view shows: shapes, and how each is drawn. A scene knows no document and never changes, so any thread may draw
// it.
#pragma once
#include <deque>
#include "engine/drawing/shade.h"
#include "engine/paper/Drawing.h"
#include "engine/solids/graphics.h"

namespace Vantrel::Engine {

struct Finish {                    // how a surface looks
  std::uint32_t color = 0xFFFFFF;  // the highest byte: how much of what lies behind shines through
  Fill pattern{};                  // lines on it, at the size of the model; without them there are none
  bool isSolid() const { return color >> 24 == 0; }
  bool operator==(const Finish&) const = default;
};

struct Ink {
  Pen line{}, cut{};                // seen, and where the plane cuts
  std::uint32_t ground = 0xFFFFFF;  // of cut faces
  Fill hatch{};                     // on them; without one there is none
  Finish surface{};
  bool operator==(const Ink&) const = default;
};

struct ColoredMesh;

struct Shading {  // surfaces in the colours of their materials, as a picture behind the lines
  bool on = false;
  Light light{};
};

struct Scene {
  struct Body {
    geo::SolidPtr solid;
    geo::Trf placed;
    int ink;
    std::vector<int> finishes{};      // of its faces; none: that of the ink
    bool seen = true, filled = true;  // a wall with layers is seen as a whole; where it is cut, they fill it
    Tarsil::DB::ElementId element{};  // whose it is; of all that a link shows, the link
    int whole = 0;                    // pieces of one element share it, also within a link
    std::shared_ptr<const geo::Mesh> triangles{};  // in place of a solid, as the ground has them
    bool apart = false;                            // a line shows where it meets another of its kind
    bool yields = false;  // no line shows where it is flush with others, as the edge of a slab with that
    bool goes = false;    // it is being pulled down: its lines show, and it hides nothing
    double deeper = 0;    // so much further than all others it is seen from above, as the eaves of a roof
    // Where two are cut in one place, one ends at the other, as a wall at a floor slab.
    enum class Meets : std::uint8_t { Nothing, Ends, GoesOn } meets = Meets::Nothing;

    int faces() const { return solid ? solid->faces() : 1; }
    bool isRound(int face) const { return solid && !std::holds_alternative<geo::Plane>(solid->surface(face)); }
    geo::Mesh mesh(int face) const { return solid ? solid->mesh(face, geo::kSag) : *triangles; }
  };
  struct Wire {
    geo::Curve curve;  // in the model
    int ink;
    bool symbol;  // lies on the picture, whatever stands there
  };
  struct Area {  // flat and filled; a ring within another one is a hole
    std::vector<geo::Curve> border;
    Fill fill;
  };
  struct Dot {  // of a scan: it has its colour whatever the light
    geo::Vec at;
    std::uint32_t color;
  };
  Look look;
  Shading shading;
  std::vector<Ink> inks;
  std::vector<Finish> finishes;
  std::deque<Body> bodies;  // those of a tower are never moved
  std::vector<Wire> wires;
  std::vector<Area> areas;
  std::vector<Dot> dots;
  std::vector<std::shared_ptr<const ColoredMesh>> colored;  // surfaces that lie on the bodies, as results do
  Drawing notes;                                            // lies on all else

  // Values and dots are no lines: they need a picture, in which bodies hide them.
  bool needsPicture() const { return !colored.empty() || !dots.empty(); }
  const Finish& finishOf(const Body& body, int face) const {
    return body.finishes.empty() ? inks[std::size_t(body.ink)].surface
                                 : finishes[std::size_t(body.finishes[std::size_t(face)])];
  }
};

}  // namespace Vantrel::Engine
