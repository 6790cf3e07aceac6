/*
 * Holds the table of tilings and gives each of them a type element in a document. In a pattern,
 * next and nextRow lead from seed to seed, and tiles lists corners counted from a seed. addAll()
 * writes the number of each table entry into an element, through which getTilePattern() comes back
 * to the entry.
 */
#include "engine/dividedSurfaces/TilePattern.h"

namespace Vantrel::Engine {

const std::vector<TilePattern>& TilePattern::getAll() {
  using enum TilePatternsBuiltIn;
  using Tile = std::vector<GridStep>;
  static const Tile square{{0, 0}, {1, 0}, {1, 1}, {0, 1}}, upFlat{{0, 0}, {2, 0}, {1, 1}},
      upBent{{0, 0}, {1, 0}, {2, 0}, {1, 1}}, diamond{{1, 0}, {2, 1}, {1, 2}, {0, 1}},
      octagon{{1, 0}, {2, 0}, {3, 1}, {3, 2}, {2, 3}, {1, 3}, {0, 2}, {0, 1}};
  // The cross product of the two steps is the number of grid cells for each seed. Triangle (Bent)
  // has 2 * 1 - 0 * 1 = 2, filled by two triangles of one cell each; its checkerboard has the same
  // steps but one triangle, so half stays bare. PanelGrid::of() takes the first entry that fits,
  // so the order matters.
  static const std::vector<TilePattern> all{
      {Rectangle, "Rectangle", {1, 0}, {0, 1}, {square}},
      {Triangle_Bent, "Triangle (Bent)", {2, 0}, {1, 1}, {upBent, {{2, 0}, {3, 1}, {2, 1}, {1, 1}}}},
      {Rhomboid, "Rhomboid", {2, 0}, {1, 1}, {diamond}},
      {Hexagon, "Hexagon", {2, 1}, {0, 2}, {{{1, 0}, {2, 0}, {3, 1}, {2, 2}, {1, 2}, {0, 1}}}},
      {HalfStep, "1/2 Step", {2, 0}, {1, 1}, {{{0, 0}, {2, 0}, {2, 1}, {0, 1}}}},
      {ThirdStep, "1/3 Step", {3, 0}, {1, 1}, {{{0, 0}, {3, 0}, {3, 1}, {0, 1}}}},
      {TriangleCheckerboard_Bent, "Triangle Checkerboard (Bent)", {2, 0}, {1, 1}, {upBent}},
      {RectangleCheckerboard, "Rectangle Checkerboard", {2, 0}, {1, 1}, {square}},
      {RhomboidCheckerboard, "Rhomboid Checkerboard", {2, 0}, {0, 2}, {diamond}},
      {TriangleStep_Bent, "Triangle Step (Bent)", {2, 0}, {0, 1}, {upBent, {{2, 0}, {3, 1}, {2, 1}, {1, 1}}}},
      {Arrows, "Arrows", {2, 0}, {0, 1}, {{{0, 0}, {1, 1}, {2, 0}, {2, 1}, {1, 2}, {0, 1}}}},
      {ZigZag, "Zig Zag", {2, 0}, {0, 1}, {{{0, 0}, {1, 1}, {1, 2}, {0, 1}}, {{1, 1}, {2, 0}, {2, 1}, {1, 2}}}},
      {Octagon, "Octagon", {3, 0}, {0, 3}, {octagon, {{3, 2}, {4, 3}, {3, 4}, {2, 3}}}},
      {OctagonRotate, "Octagon Rotate", {2, 2}, {2, -2}, {octagon, {{3, 1}, {4, 1}, {4, 2}, {3, 2}}}},
      {Triangle_Flat, "Triangle (Flat)", {2, 0}, {1, 1}, {upFlat, {{2, 0}, {3, 1}, {1, 1}}}},
      {TriangleCheckerboard_Flat, "Triangle Checkerboard (Flat)", {2, 0}, {1, 1}, {upFlat}},
  };
  return all;
}
const TilePattern* TilePattern::find(TilePatternsBuiltIn type) {
  const auto found = std::find_if(getAll().begin(), getAll().end(), [&](auto& p) { return p.type == type; });
  return found == getAll().end() ? nullptr : &*found;
}

bool TilePattern::isSeed(GridStep node) const {  // a whole number of steps of both kinds leads there
  const auto cross = [](GridStep a, GridStep b) { return a.u * b.v - a.v * b.u; };
  // Never 0 for the patterns of the table, but -8 for Octagon Rotate; the remainder of an exact
  // multiple is 0 with either sign.
  const int whole = cross(next, nextRow);
  // With steps {2, 0} and {1, 1}, node {3, 1} gives 2 and 2, both divisible by 2: one step of each
  // kind. Node {1, 0} gives 1 and 0, so it is no seed.
  return cross(node, nextRow) % whole == 0 && cross(next, node) % whole == 0;
}

bool TilePatternType::isSimilarTo(const ElementType& other) const {
  return cast<TilePatternType>(&other) || other.getCategoryId() == BuiltInCategory::OST_CurtainWallPanels;
}
void TilePatternType::addAll(ADocument& document) {
  document.add<TilePatternType>()->name = "_No Pattern";
  for (const TilePattern& p : TilePattern::getAll()) {
    const Edit<TilePatternType> made = document.add<TilePatternType>();
    made->name = p.name;
    made->pattern = int(p.type);
  }
}
const TilePatternType* TilePatternType::find(const ADocument& document, TilePatternsBuiltIn pattern) {
  const TilePatternType* found = nullptr;
  document.each<TilePatternType>([&](const TilePatternType& type) {
    // The visit cannot stop early, so the test of found keeps the match with the lowest id.
    if (!found && type.pattern == int(pattern)) found = &type;
  });
  return found;
}

}  // namespace Vantrel::Engine
