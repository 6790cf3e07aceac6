// Solids from profiles: extruded, revolved, swept, blended; and what is common to several.
#pragma once
#include "engine/solids/profile.h"
#include "engine/solids/solid.h"

namespace Vantrel::Engine::geo {

enum class Combine { unite = 0, subtract = 1, intersect = 2 };  // values of BooleanOperationsType
struct VertexPair {
  int first, second;
};

// Straight profiles take the planar road, all others the kernel.
SolidPtr extrude(std::span<const CurveLoop> profile, Vec direction, double distance);
SolidPtr revolve(const Frame&, std::span<const CurveLoop> profile, double startAngle,
                 double endAngle);  // about the frame's z
// The profile stands somewhere on the path: at the start, or at a parameter of one of its curves.
struct Attachment {
  int curve = 0;
  std::optional<double> parameter{};  // none: where the curve starts
};
SolidPtr sweep(const CurveLoop& path, std::span<const CurveLoop> profile, Attachment at = {});
std::vector<VertexPair> defaultPairs(int first, int second);  // of profiles with so many curves
// Without pairs, corners are paired in order from the first. A corner in several pairs becomes the tip of triangles.
SolidPtr blend(const CurveLoop& first, const CurveLoop& second, std::span<const VertexPair> = {});
// A closed curve, with a corner for each of another loop, where it comes closest to that. Others stay as they are.
CurveLoop cornered(const CurveLoop& round, const CurveLoop& other);
// Through several profiles, each at its parameter of the path.
SolidPtr sweptBlend(const Curve& path, std::span<const double> parameters, std::span<const CurveLoop> profiles,
                    std::span<const std::vector<VertexPair>> = {});
// Takes all tools at once: faster than one after the other, and names pass one step instead of many. What has nothing
// left is a solid without faces.
SolidPtr combine(const Solid&, std::span<const SolidPtr> tools, Combine);
SolidPtr unite(std::span<const SolidPtr>);  // one alone stays as it is; null: there are none

// The solid kernel. Only the folder kernel includes its headers.
namespace kernel {
SolidPtr extrude(const Profile&, Vec by);
SolidPtr revolve(const Profile&, Vec at, Vec axis, double angle, int part);
SolidPtr sweep(const CurveLoop& path, const Profile&);  // without holes
SolidPtr blend(const CurveLoop& first, const CurveLoop& second, Origin startCap);
// ways: from each profile to the next, as one path
SolidPtr loft(std::span<const CurveLoop> ways, std::span<const CurveLoop> profiles, Origin startCap);
SolidPtr combine(const Solid&, std::span<const SolidPtr> tools, Combine);  // null: nothing is left
SolidPtr beside(std::span<const SolidPtr>);  // as one solid; none of them may touch another
// What lies below a square, so far around its middle, and what lies above. Null: nothing does.
std::array<SolidPtr, 2> halves(const Solid&, const Frame& middle, double reach, const Origin& capBelow,
                               const Origin& capAbove);
}  // namespace kernel

}  // namespace Vantrel::Engine::geo
