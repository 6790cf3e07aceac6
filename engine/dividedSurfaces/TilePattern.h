// How tiles repeat over a grid.
#pragma once
#include <array>
#include <vector>
#include "engine/types/ElementType.h"
#include "runtime/enumerations/DividedSurfaces.h"

namespace Vantrel::Engine {

using Tarsil::DB::TilePatternsBuiltIn;

struct GridStep {  // from node to node
  int u = 0, v = 0;
  friend GridStep operator+(GridStep a, GridStep b) { return {a.u + b.u, a.v + b.v}; }
  friend GridStep operator-(GridStep a, GridStep b) { return {a.u - b.u, a.v - b.v}; }
};

struct TilePattern {
  TilePatternsBuiltIn type;
  const char* name;
  GridStep next, nextRow;                    // from one seed node to others, again and again
  std::vector<std::vector<GridStep>> tiles;  // of each seed node: their corners, counterclockwise

  bool isSeed(GridStep node) const;
  static const std::vector<TilePattern>& getAll();
  static const TilePattern* find(TilePatternsBuiltIn type);
};

// A pattern that surfaces of the document can have. Their first one has no tiles.
class TilePatternType : public ElementClass<TilePatternType, ElementType> {
public:
  FIELD(int, pattern, 0);  // of TilePatternsBuiltIn; 0: no tiles
  const TilePattern* getTilePattern() const { return TilePattern::find(TilePatternsBuiltIn(pattern)); }  // or null
  ElementId getCategoryId() const override { return BuiltInCategory::OST_TilePatterns; }
  // Instead of tiles that are only drawn, panels of a family can stand there.
  bool isSimilarTo(const ElementType& other) const override;

  static void addAll(ADocument& document);  // to a new family of conceptual design
  static const TilePatternType* find(const ADocument& document, TilePatternsBuiltIn pattern);
};

}  // namespace Vantrel::Engine
