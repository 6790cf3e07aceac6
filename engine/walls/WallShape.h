// A wall as geometry alone, without a model: what its solid is made from.
#pragma once
#include "engine/hosts/HostOpening.h"
#include "engine/solids/draw.h"
#include "engine/solids/make.h"

namespace Vantrel::Engine {

// Curve ids of a wall's own faces. The side faces are Role::start (left of the base line) and Role::end (right of it).
enum WallFace { kBottom, kEndFace, kTop, kStartFace, kEndFace2, kStartFace2, kFirstOfProfile = 10 };

struct WallLayer {
  int id;  // lasts while the type lives; never 0
  double thickness;
};

// The arc that a wall follows, seen from above.
struct Bend {
  geo::Vec2 center;
  double radius = 0;  // below zero when the wall turns right; 0: it is straight
};

// Where an end is cut, seen from above: how far along the wall (v) at each offset (u), from the left side to the
// right. Straight from point to point, or along the face of a curved wall.
struct EndCut {
  std::vector<geo::Vec2> line;
  Bend along{};
  double at(double offset) const;  // of a straight wall
};

// What a wall's geometry depends on. Offsets count to the left of the base line.
struct WallShape {
  geo::ElementId id;
  geo::Vec from, to;
  double height = 10, left = 0;   // offset of the left side face
  std::vector<WallLayer> layers;  // from left to right
  std::vector<HostOpening> openings;
  std::array<EndCut, 2> ends;  // filled by join
  Bend bend{};
  std::vector<geo::Curve> profile{};  // seen from its right, along (x) and up (y): in place of the upright rectangle
  std::array<bool, 2> free{};         // ends that join nothing
  std::array<bool, 2> leads{};        // ends that go through a corner of two walls, where the other one stops

  double length() const;  // of the base line
  double width() const;
  double right() const { return left - width(); }
  geo::Vec2 plan(double along, double offset) const;  // seen from above
  geo::Vec2 unrolled(geo::Vec2 plan) const;           // its offset and how far along
  bool passes(geo::Vec2 plan) const;                  // it covers the point and goes on at both sides
};

// Cuts all ends so that walls that meet in a point share it without gap or overlap. Free ends are cut square. An end
// that lies in one of `passing`, a wall that goes on, is cut along the face of that one.
void join(std::span<WallShape>, std::span<const WallShape> passing = {});

// The whole wall (layer 0) or one layer. Both roads give the same faces, names and parameters; the planar one is taken
// for straight walls wherever openings stay clear of the joints.
enum class Road { fitting, kernel };
geo::SolidPtr wallSolid(const WallShape&, int layer = 0, Road = Road::fitting);

}  // namespace Vantrel::Engine
