// The types of datums and texts: how their lines and letters are drawn.
#pragma once
#include "engine/drawing/NoteStyle.h"
#include "engine/types/ElementType.h"

namespace Vantrel::Engine {

class LineAndTextAttrSymbol : public ElementClass<LineAndTextAttrSymbol, ElementType>, public NoteStyle {
public:
  static void properties(Properties<LineAndTextAttrSymbol>& p) { addLines(p); }
};

class LevelAttributes : public ElementClass<LevelAttributes, LineAndTextAttrSymbol> {
public:
  static ElementId getOrCreateDefault(ADocument& document);
  ElementId getCategoryId() const override { return BuiltInCategory::OST_Levels; }
};

class GridAttributes : public ElementClass<GridAttributes, LineAndTextAttrSymbol> {
public:
  GridAttributes() { textSize = 3.2 * kMillimetre; }  // of the names in their heads
  static ElementId getOrCreateDefault(ADocument& document);
  ElementId getCategoryId() const override { return BuiltInCategory::OST_Grids; }
};

}  // namespace Vantrel::Engine
