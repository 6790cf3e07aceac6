// A wall as a shape of its own, without a document: its layers, its openings, and what its neighbours leave of it.
#pragma once
#include "engine/hosts/CompoundStructure.h"
#include "engine/hosts/HostOpening.h"
#include "engine/solids/draw.h"
#include "engine/solids/make.h"
#include "engine/walls/WallLine.h"

namespace Vantrel::Engine::geo {
inline bool operator==(const Side& a, const Side& b) { return a.at == b.at && a.label == b.label; }
}
namespace Vantrel::Engine {

inline bool operator==(const HostOpening& a, const HostOpening& b) {
  return a.id == b.id && a.boundary == b.boundary && a.form == b.form;
}

// A wall's own faces. The front is left of its line, unless it was mirrored.
enum WallFace { kBottom, kEndFace, kTop, kStartFace, kSecondEndFace, kSecondStartFace, kFront, kBack, kFirstOfProfile };
geo::Origin originOf(int face, int layer = 0);
// A curve comes in pieces that bend little where they meet. They have the name of the first, and this much more for
// each after it in their part: drawings show no lines between them.
inline constexpr int kPieceOfArch = 1 << 16;
std::size_t firstOfArch(std::span<const Vec2> outline, std::size_t side);

// The parts of a cut are counted from the front: so all faces keep their names in a mirror.
inline std::size_t seenFromFront(std::size_t part, std::size_t count, bool isMirrored) {
  return isMirrored ? count - 1 - part : part;
}

struct WallLayer {
  int id;  // lasts while the type lives; never 0
  double thickness;
  bool operator==(const WallLayer&) const = default;
};
// From the outer side. Where layers change over the height, these are the columns of the regions, from 1.
std::vector<WallLayer> wallLayersOf(const CompoundStructure& structure);

// Where an end is cut, seen from above: how far along the wall (v) at each offset (u), from the left side to the
// right. Straight from point to point, or along the face of a curved wall.
struct EndCut {
  std::vector<Vec2> line;
  Bend along{};
  double at(double offset) const;  // of a straight wall
  bool operator==(const EndCut&) const = default;
};

// A stretch of a wall's height in which its ends meet others than elsewhere, or another wall stands in it.
struct WallCourse {
  double from = 0, to = 0;  // up from its foot
  std::array<EndCut, 2> ends{};
  // Whose height makes this end differ from that of the whole wall: names its face. None: it is the same.
  std::array<geo::ElementId, 2> beside{};
  struct Filled {
    geo::ElementId by;
    geo::Ring outline;  // seen from above; labels are WallFaces
    bool operator==(const Filled&) const = default;
  };
  std::vector<Filled> filled{};
  bool operator==(const WallCourse&) const = default;
};

// What a wall's geometry depends on. Offsets count to the left of the base line.
struct WallShape {
  geo::ElementId id;
  geo::Vec from, to;
  double height = 10, left = 0;   // offset of the left side face
  std::vector<WallLayer> layers;  // from left to right
  std::vector<HostOpening> openings;
  std::array<EndCut, 2> ends;  // see WallPlan
  Bend bend{};
  std::vector<geo::Curve> profile{};  // seen from its right, along (x) and up (y): in place of the upright rectangle
  std::array<bool, 2> free{};         // ends that join nothing
  std::array<bool, 2> leads{};        // ends that go through a corner of two walls, where the other one stops
  bool mirrored = false;              // what was its left side, the front, is now its right one
  std::vector<WallCourse> courses{};  // from its foot to its top; none: it is the same all the way up

  WallLine line() const { return {flat(from), flat(to), bend}; }
  double length() const { return line().length(); }  // of the base line
  double width() const;
  double right() const { return left - width(); }
  Vec2 plan(double along, double offset) const { return line().plan(along, offset); }
  Vec2 cornerAt(const EndCut& cut, double offset) const;  // where the cut leaves the wall there, seen from above
  int sideFace(bool onLeft) const { return onLeft != mirrored ? kFront : kBack; }
  int endFace(int end, std::size_t part, const EndCut& cut) const;  // parts count from the left side to the right
  void standAlone();                                                // with square ends, the same all the way up
  bool operator==(const WallShape&) const = default;
};

// An opening that is an upright rectangle.
struct UprightHole {
  const HostOpening* opening;
  double from, to, low, high;
};
std::optional<UprightHole> uprightHoleOf(const HostOpening& opening);  // none: it has another outline

// The whole wall (layer 0) or one layer. Both roads give the same faces, names and parameters; the planar one is taken
// for straight walls wherever openings are rectangles or stay clear of the joints.
enum class Road { fitting, kernel };
geo::SolidPtr wallSolid(const WallShape&, int layer = 0, Road = Road::fitting);
// One layer that changes over the height, by its place in the structure; the shape's layers are columns. Null: the wall
// is too low to have it.
geo::SolidPtr changingLayerSolid(const WallShape&, const CompoundStructure& structure, int layer);
// The same, or the whole wall (layer below 0), with what the structure's regions add to it beyond its foot and its top.
geo::SolidPtr withExtensions(const geo::SolidPtr& solid, const WallShape&, const CompoundStructure& structure,
                             int layer, double atFoot, double atTop);

}  // namespace Vantrel::Engine
