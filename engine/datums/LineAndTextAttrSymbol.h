// The types of datums: how the line and the head of a level or a grid are drawn.
#pragma once
#include "engine/types/ElementType.h"

namespace Vantrel::Engine {

class LineAndTextAttrSymbol : public ElementClass<LineAndTextAttrSymbol, ElementType> {};

class LevelAttributes : public ElementClass<LevelAttributes, LineAndTextAttrSymbol> {
public:
  static ElementId getOrCreateDefault(ADocument& document);
  ElementId getCategoryId() const override { return BuiltInCategory::OST_Levels; }
};

class GridAttributes : public ElementClass<GridAttributes, LineAndTextAttrSymbol> {
public:
  static ElementId getOrCreateDefault(ADocument& document);
  ElementId getCategoryId() const override { return BuiltInCategory::OST_Grids; }
};

}  // namespace Vantrel::Engine
