// The circuits that walls and separation lines leave between them, seen from above, and the boundary of each: at the
// faces of the walls, or within them.
#pragma once
#include <array>
#include "engine/geometry/loop.h"
#include "engine/geometry/PlanGrid.h"
#include "engine/geometry/region.h"
#include "engine/walls/WallLine.h"
#include "runtime/Rooms.h"

namespace Vantrel::Engine {

using Tarsil::DB::Architecture::BoundaryLocationType;

// A side of what bounds rooms: a face of a wall, or one side of a line.
struct RoomSide {
  ElementId element{};
  int face = 0;                     // tells the sides of one element apart; of a wall, a WallFace
  int model = -1;                   // of a link: see ModelPlace::number
  int bound = 0;                    // the key of what it is a side of
  WallLine line{};                  // it runs beside this one,
  std::array<double, 4> offsets{};  // so far to the left, by BoundaryLocationType
  CurvePtr drawn{};                 // or along this curve, when that is neither a line nor an arc
  bool isEnd = false;               // it only closes a wall: there is none where the boundary runs within walls
  bool isOfColumn = false;
};

geo::Box2 boxAround(const geo::Box2& a, const geo::Box2& b);

inline constexpr int kLinkedFaces = 64;  // sides of what stands in linked models are numbered on: its id times this

// What one element covers of a level, or the line that it draws there.
struct RoomBound {
  ElementId element{};
  int key = 0;                      // tells it from the others; as a rule the number of its element
  int firstFace = 0;                // of what is linked: see kLinkedFaces
  int model = -1;                   // likewise: see ModelPlace::number
  std::vector<WallLine> outline{};  // of a column: its sides, by face. All that follows up to the ring is of others
  WallLine line{};
  std::array<double, 4> left{}, right{};  // where rooms on either side of it may end
  CurvePtr drawn{};
  bool isMirrored = false;  // the front is on the right
  bool isLine = false;      // it covers nothing; the last corner ends it
  geo::Ring ring{};         // labels are faces
  RoomSide side(int face) const;
  bool isSameAs(const RoomBound& other) const;
  geo::Box2 box() const;
  RoomBound placed(const geo::Trf& trf) const;  // it stays upright, and may be mirrored
};

geo::Ring walkedBack(const geo::Ring& ring);  // the other way around; each side keeps its label

// One ring of a boundary, and all sides along it. Those around what stands free in a circuit run clockwise.
struct Border {
  geo::Ring ring;  // labels are numbers of sides
  std::vector<RoomSide> sides;
  geo::Box2 box;
};

std::uint64_t keyOf(const Border& border);  // follows from what has these sides. Keys of several are added up
// Too narrow to be a room. When a wall beside it goes, it leads on to what lies at its other end.
bool isGap(double area, const geo::Ring& outline);

struct Circuit {
  int id = 0;
  geo::Region region;           // at the faces; labels are numbers of sides
  std::vector<RoomSide> sides;  // all that bound it
  geo::Box2 box;

  void add(const Border& border);  // the outer one first
  std::vector<Border> borders() const;
  bool isGap() const { return Engine::isGap(area(region), region.outer); }
  bool contains(Vec2 point) const { return geo::contains(region, point); }
  // The outer loop comes first and runs counterclockwise. Origins name the element and its face. Without columns, the
  // walls beside them go on up to each other, and what stands free is not there.
  std::vector<geo::CurveLoop> getBoundary(BoundaryLocationType at, double height, bool withColumns = true) const;
};

// From the top left to the bottom right, as people read a plan: so rooms are numbered.
bool isReadBefore(const Circuit& a, const Circuit& b);

// The areas that are neither covered nor divided, gaps too. With a frame, which must lie around all, also what lies
// outside.
std::vector<Circuit> findCircuits(const std::vector<const RoomBound*>& bounds, const geo::Box2* frame = nullptr);

double areaOf(const std::vector<geo::CurveLoop>& loops);  // of level ones, less the holes

}  // namespace Vantrel::Engine
