// An adaptive component: an instance with a reference point for each adaptive point of its family. Who moves one of
// these, or what it stands on, changes the component.
#pragma once
#include "engine/adaptive/FittedInstance.h"
#include "engine/points/ReferencePoint.h"

namespace Vantrel::Engine {

class AdaptiveInstance : public ElementClass<AdaptiveInstance, FittedInstance> {
public:
  static ElementId create(ADocument& document, const FamilySymbol& symbol);  // invalid: its family is not adaptive
  std::vector<const ReferencePoint*> getPoints() const;  // in the order of the family's: placement points first
  std::vector<geo::Frame> getPlaces() const override;
  geo::Reference referToPlace(std::size_t i) const override { return {{getPoints()[i]->id()}, {}}; }
  // Its points go along. Those that stand on something slide there, or leave it.
  Err moveBy(const geo::Trf& by, bool unHost) const;
  void regenerate(ADocument& document) const override;  // its family may have other points now
  std::span<const Check> getChecks() const override;
private:
  void renewPoints(ADocument& document) const;
};

}  // namespace Vantrel::Engine
