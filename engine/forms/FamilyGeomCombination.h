// Forms that are one body: solids joined, less the voids among them.
#pragma once
#include "engine/forms/GenSweep.h"

namespace Vantrel::Engine {

class FamilyGeomCombination : public ElementClass<FamilyGeomCombination, Element> {
public:
  static ElementId create(ADocument& document, const std::vector<ElementId>& forms);
  // They stand alone again. Of a combination, more than one form is left, or nothing.
  static void separate(ADocument& document, const std::vector<ElementId>& forms);
  std::vector<ElementId> getMemberIds() const override;  // ascending
  ElementId getCategoryId() const override;              // that of its first member
  std::shared_ptr<const geo::Solid> getSolid() const;    // throws when they cannot be combined; null: no solid is left
  geo::RepPtr getGeometry() const override;
  bool canBeMoved() const override { return true; }
  void regenerate(ADocument& document) const override;
private:
  mutable std::optional<std::shared_ptr<const geo::Solid>> solid_;  // made when somebody looks: its members come later
};

}  // namespace Vantrel::Engine
