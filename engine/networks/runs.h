// Ducts and pipes, stiff and flexible.
#pragma once
#include "engine/networks/Run.h"

namespace Vantrel::Engine {

// Overrides neither size parameters nor profiles, so ducts use the inherited ones.
class QynDuctCurve : public ElementClass<QynDuctCurve, Run> {
public:
  Domain getDomain() const override { return Domain::DomainHvac; }
  ElementId getCategoryId() const override { return BuiltInCategory::OST_DuctCurves; }
  static void properties(Properties<QynDuctCurve>& p);
};

// Its profiles are looked up in the type by the pipe's width, so another type can change them
// while the width stays.
class QynPipeCurve : public ElementClass<QynPipeCurve, Run> {
public:
  Domain getDomain() const override { return Domain::DomainPiping; }
  ElementId getCategoryId() const override { return BuiltInCategory::OST_PipeCurves; }
  SizeParameters getSizeParameters() const override;
  Profile getOuterProfile() const override;  // as its type's sizes say
  Profile getInnerProfile() const override;
  static void properties(Properties<QynPipeCurve>& p);
};

// It counts as a Run too, so code that needs a straight line has to rule out QynFlexCurve as well.
class QynFlexDuctCurve : public ElementClass<QynFlexDuctCurve, QynFlexCurve> {
public:
  Domain getDomain() const override { return Domain::DomainHvac; }
  ElementId getCategoryId() const override { return BuiltInCategory::OST_FlexDuctCurves; }
  static void properties(Properties<QynFlexDuctCurve>& p);
};

// Only the size parameter is set here. Unlike a stiff pipe it looks up no wall in its type: its
// profiles are the inherited ones.
class QynFlexPipeCurve : public ElementClass<QynFlexPipeCurve, QynFlexCurve> {
public:
  Domain getDomain() const override { return Domain::DomainPiping; }
  ElementId getCategoryId() const override { return BuiltInCategory::OST_FlexPipeCurves; }
  SizeParameters getSizeParameters() const override;
  static void properties(Properties<QynFlexPipeCurve>& p);
};

}  // namespace Vantrel::Engine
