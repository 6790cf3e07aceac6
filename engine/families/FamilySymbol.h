// A type of a family. Its shape is a panel of the type's measures, which all its instances share.
#pragma once
#include "engine/core/Element.h"
#include "engine/geometry/graphics.h"

namespace Vantrel::Engine {

class FamilySymbol : public ElementClass<FamilySymbol, Element> {
public:
  FIELD(std::string, name, {}, Concerns::Nobody);
  FIELD(ElementId, familyId, {}, Link::DiesWith);
  FIELD(double, width, 3, BuiltInParameter::FAMILY_WIDTH_PARAM);
  FIELD(double, height, 7, BuiltInParameter::FAMILY_HEIGHT_PARAM);
  FIELD(double, thickness, 1.0 / 6, BuiltInParameter::FAMILY_THICKNESS_PARAM);

  ElementId getCategoryId() const override;
  std::string getName() const override { return name; }
  void regenerate(ADocument&) const override { rep_ = nullptr; }
  geo::RepPtr getRep() const;  // its middle stands at the origin, its width along x
private:
  mutable geo::RepPtr rep_;  // made when somebody looks
};

}  // namespace Vantrel::Engine
