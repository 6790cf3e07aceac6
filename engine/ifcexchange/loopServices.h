// Closed loops for exporters of add-ins: which lies within which, and how they run.
#pragma once
#include <span>
#include "engine/geometry/loop.h"
#include "engine/geometry/region.h"

namespace Vantrel::Engine {

// Each outline with the holes in it. Numbers of loops, which have to be closed and lie in one plane.
std::vector<std::vector<int>> sortLoops(std::span<const geo::CurveLoop> loops);
double areaOfLoops(std::span<const geo::CurveLoop> loops);  // less the holes
// Turns outlines counterclockwise about the direction, and holes clockwise. False: it lies in their plane.
bool orientLoops(std::vector<geo::CurveLoop>& loops, geo::Vec direction);
geo::CurveLoop withoutBreaks(const geo::CurveLoop& loop);               // lines that go on straight become one
std::vector<geo::Vec2> hullOf(std::vector<geo::Vec2> points);           // the corners of what is convex around them
geo::Ring ringOf(const geo::CurveLoop& loop, const geo::Frame& plane);  // arcs as chords
struct LoopForm {
  bool isConvex = false, isDegenerate = false;  // it encloses nothing
};
LoopForm formOf(const geo::CurveLoop& loop);

}  // namespace Vantrel::Engine
