// The outlines of walls in an IFC file, as they stand there under sloping roofs.
//
// Seen along the wall's middle plane: x along its axis, y up. A file shows bodies that end where other walls go
// through, so their outlines have gaps and steps. What another wall, an opening or a door fills there belongs to the
// wall: its joints make the gap anew. So a wall is as simple as its neighbours let it be.
#pragma once
#include "engine/ifcfile/IFCSource.h"
#include "engine/walls/WallPlan.h"

namespace Vantrel::Engine {

class WallOutlines {
public:
  explicit WallOutlines(IFCSource& from) : from_(from) {}

  struct End {  // of its axis
    Vec2 at{INFINITY, INFINITY};
    double beyond = -INFINITY;  // so far the body goes on from there, where that is a line
    double middle = -INFINITY;  // and so far between both sides
    double low = -INFINITY;     // and so far at its foot: a gable goes on above the wall at which it stops
  };
  struct Wall {
    IFCAnyHandle product;
    geo::Frame plane;        // upright, along the axis, and its origin is where that begins
    double width = 0;        // of the body: others may have taken some of its layers
    WallPlace place{};       // as it will stand, where nobody meets it
    bool isUpright = false;  // its body is: seen from its side, that is a rectangle
    std::array<End, 2> ends{};
    double foot = INFINITY;  // the height of its axis: others may have taken what is below its body
    double length() const { return place.line.length(); }
  };
  // All walls are told first, in their order: what two of them would fill is left to one of them. A product may be
  // several. From then on, each is known by its number.
  std::size_t add(Wall wall, const geo::Outline& box);
  // Its pieces. None: its shape is not to be understood.
  const std::vector<geo::Region>& find(std::size_t wall) { return outlineOf(wall).pieces; }
  // How far an upright wall reaches: where another one hides all of it from some height on, its neighbours show that it
  // goes on there, as they are cut along it.
  geo::Heights heightsOf(std::size_t wall);
  // Whether it goes through a corner at that end, where another one stops. In a mitre, none does.
  bool leadsAt(std::size_t wall, int end) const;

private:
  using Regions = std::vector<geo::Region>;
  struct Found {
    Regions pieces;
    bool isWhole = false;  // as simple as it can be
  };
  struct Neighbour {
    IFCAnyHandle product;
    std::optional<Wall> wall{};  // none: it is a door or a window
    std::optional<Found> found{};
  };
  struct Besides {
    Regions all;    // what may fill its gaps
    Regions first;  // of that, what is left to others wherever both would be
  };
  struct Section {  // in one of its planes
    Regions body;   // as the file shows it
    Regions own;    // with its gaps filled
    Regions first;  // left to others
  };
  static std::array<geo::Frame, 3> planesOf(const Wall& wall);
  const Found& outlineOf(std::size_t number);
  Section sectionOf(const Wall& wall);
  void findInserts();
  Besides besides(const Wall& wall);
  bool isHidden(const Wall& wall, double from, double to) const;
  double footOf(const Wall& wall) const;  // that of its axis, if others have taken all in between
  template<class F> void eachNear(const Wall& wall, F f) const;  // f(number); some are not that near
  template<class F> void eachNear(const Wall& wall, const geo::Heights& heights, F f) const;

  IFCSource& from_;
  std::vector<Neighbour> neighbours_;
  geo::SpaceGrid grid_;
  bool hasInserts_ = false;
};

}  // namespace Vantrel::Engine
