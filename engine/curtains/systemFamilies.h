// The panels and bars that every project has: types that need no family file.
#pragma once
#include "engine/families/FamilySymbol.h"

namespace Vantrel::Engine {

class SysPanelFamSym : public ElementClass<SysPanelFamSym, FamilySymbol> {  // as thick as its type says
public:
  FIELD(double, offset, {}, {BuiltInParameter::CURTAIN_WALL_SYSPANEL_OFFSET, Limit::Offset});  // out of the grid's face
  FIELD(ElementId, materialId, {}, {Link::Uses, BuiltInParameter::MATERIAL_ID_PARAM});
  bool isFitted() const override { return true; }
};

class SysMullionFamSym : public ElementClass<SysMullionFamSym, FamilySymbol> {  // as deep as its type is thick
public:
  FIELD(double, before, 1.0 / 12, {BuiltInParameter::RECT_MULLION_WIDTH1, Limit::Size});  // of the line, and behind it
  FIELD(double, behind, 1.0 / 12, {BuiltInParameter::RECT_MULLION_WIDTH2, Limit::Size});
  FIELD(bool, isRound);  // as thick all around
  FIELD(double, offset, {}, {BuiltInParameter::MULLION_OFFSET, Limit::Offset});
  FIELD(ElementId, materialId, {}, {Link::Uses, BuiltInParameter::MATERIAL_ID_PARAM});
  bool isFitted() const override { return true; }

  double getHalfWidth(int side) const { return isRound ? thickness / 2 : side ? behind : before; }
};

}  // namespace Vantrel::Engine
