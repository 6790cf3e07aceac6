// Bodies as files show them: faces, of which several may lie in one plane, and the solids that they enclose.
#pragma once
#include <span>
#include "engine/ifcfile/IFCSource.h"
#include "engine/solids/solid.h"

namespace Vantrel::Engine {

constexpr double kExact = 1e-5, kRounded = 3e-3;  // how far corners may lie off: files have all digits, or millimetres

// As it is seen from at(), which gives each point its place there. Only one that is so much longer than those before it
// counts.
template<class At> auto longestEdgeOf(std::span<const IFCFace> faces, double more, At at) {
  decltype(at(geo::Vec())) longest{};
  for (const IFCFace& face : faces)
    for (const std::vector<geo::Vec>& loop : face)
      for (const auto& [from, to] : sidesOf(loop))
        if (const auto edge = at(to) - at(from); length(edge) > length(longest) + more) longest = edge;
  return longest;
}
inline geo::Vec longestEdgeOf(std::span<const IFCFace> faces) {
  return longestEdgeOf(faces, geo::kNear, [](geo::Vec p) { return p; });
}

bool hasSlope(const IFCFace& face);               // one of its sides is neither level nor upright
bool areInReach(std::span<const IFCFace> faces);  // a damaged file may show them anywhere

// What faces in one plane cover, one by one or together. Sides that two of them share are gone before anybody compares
// lines.
class Outlines {
  struct Edge {
    std::array<std::int64_t, 4> ends;  // the lesser one first
    geo::Vec2 from, to;
    int turns;
  };
  std::vector<Edge> edges_;
  const double within_;
  const bool isAnyWay_;
public:
  // Faces may look anywhere: then what they cover an odd number of times counts.
  Outlines(double within, bool isAnyWay) : within_(within), isAnyWay_(isAnyWay) {}
  void add(const IFCFace& face, const geo::Frame& plane);
  std::optional<std::vector<geo::Region>> regions();  // none: they have too many sides
};

// Without the corners at which it goes straight on, or which stand next to another. What was a rectangle is one again.
// False: nothing is left.
bool simplify(geo::Region& region, double within);

// What the level faces at this height cover.
std::vector<geo::Region> outlinesAt(double height, std::span<const IFCFace> faces);

std::vector<IFCFace> outward(std::vector<IFCFace> faces);  // some programs write them inside out
// With all of them looking out of the same skin, and small flat gaps in that closed: mended.cpp
std::vector<IFCFace> mended(std::span<const IFCFace> faces);
std::vector<std::vector<IFCFace>> piecesOf(std::span<const IFCFace> faces);  // each hangs together by its edges
// Some programs write each face twice, once for each side from which anybody may look. Empty: this one has not.
std::vector<IFCFace> outsideOf(std::span<const IFCFace> faces);

constexpr std::size_t kMostFaces = 1000;  // of a piece, as a rule: thousands of larger ones could not be drawn

// Null: they enclose none, or too many of them remain when those in one plane are one.
geo::SolidPtr solidOf(std::span<const IFCFace> faces, std::size_t most = kMostFaces);
// Of faces that enclose none, as those of a curtain or a lampshade: sheets behind what everybody sees of them. Null:
// they are too many.
geo::SolidPtr sheetsOf(std::span<const IFCFace> faces, std::size_t most = kMostFaces);
void addFaces(std::vector<IFCFace>& faces, const geo::Solid& solid);  // whose faces are plane

}  // namespace Vantrel::Engine
