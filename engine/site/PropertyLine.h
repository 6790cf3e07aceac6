// The line around a piece of land.
#pragma once
#include "engine/elements/Element.h"
#include "engine/geometry/loop.h"

namespace Vantrel::Engine {

class PropertyLine : public ElementClass<PropertyLine, Element> {
public:
  FIELD(Arr<CurvePtr>, sides);  // each begins where the one before ends; the last may leave the line open

  static ElementId create(ADocument& document, const geo::CurveLoop& line);
  ElementId getCategoryId() const override { return BuiltInCategory::OST_SiteProperty; }
  geo::RepPtr getGeometry() const override;
  std::optional<double> getArea() const;  // none: the line is open
  static void properties(Properties<PropertyLine>& p);
private:
  geo::CurveLoop getLine() const;
};

}  // namespace Vantrel::Engine
