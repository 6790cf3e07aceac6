// What the body of a wall in an IFC file is: where it runs, how thick it is, and how it ends.
#pragma once
#include "engine/ifcfile/regions.h"
#include "engine/ifcplans/WallOutlines.h"

namespace Vantrel::Engine {

// Files round their numbers: a wall lies in the middle of its line, or this far off.
inline constexpr double kOffLine = 1e-4;

struct WallBody {
  geo::Curve line;  // in the middle of the body, at height 0
  double width = 0;
  Interval height;
  bool isUpright = true;  // seen from its side, it is a rectangle
  std::array<WallOutlines::End, 2> ends{};
  geo::Vec aside{};            // from its line to the middle of its layers, of which others have taken some
  double thickness = 0;        // of these
  double middle = 0;           // of these, too: to the left of the axis in the file
  geo::Outline box{};          // around the body
  bool slopes = false;         // some of its sides: a gable, and no wall that others have cut
  double foot = INFINITY;      // at which the file draws its axis
  std::array<bool, 2> free{};  // ends that the file keeps from joining others
  bool isAxisTold = false;     // by the file

  geo::Frame plane() const;  // upright, along its middle
  geo::Vec toLine() const;   // from the middle of the body to the line that it will have
  WallPlace place() const;   // as it will stand, where nobody meets it
};
using WallBodies = std::map<IFCAnyHandle, std::vector<WallBody>>;

// One, as a rule. Where a file says nothing of its axis, its plan does. What is no wall here stays what the file shows.
std::vector<WallBody> bodiesOfWall(IFCSource& from, const IFCAnyHandle& product);
// Axes end where they meet. So do the lines of walls of which the file tells none: it shows where their bodies end.
// Some programs end an axis before the wall that cuts the body: there, it goes on to that one.
void endWhereOthersAre(IFCSource& from, WallBodies& bodies);

}  // namespace Vantrel::Engine
