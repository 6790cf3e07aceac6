// An instance of an adaptive family: the family's points are brought to places in the model, and its shape follows.
#pragma once
#include "engine/families/FamilyInstance.h"

namespace Vantrel::Engine {

class FittedInstance : public ElementClass<FittedInstance, FamilyInstance> {
public:
  FIELD(bool, isFlipped, {}, Own::InEachPart);  // it lies on the other side of its points
  // Of a part of another instance, which has brought its points there: each with the x and y of its axes.
  FIELD(Arr<XYZ>, points, {}, Placed::Point);
  FIELD(Arr<XYZ>, ways, {}, Placed::Direction);
  // Of the family's adaptive points, in their order. Those that have none stay where they are in the family, as seen
  // from the first.
  virtual std::vector<geo::Frame> getPlaces() const;
  virtual geo::Reference referToPlace(std::size_t) const { return {{id()}, {}}; }  // to what gives it that place
  SymbolShapePtr getShapeWith(const ParameterValues& own) const override;  // shared by all whose places are alike
  geo::RepPtr getWholeRep() const override;                                // as far as the place of its whole reaches
  geo::Trf getTrf() const override;                                        // to the first place
  PartPlace getPlaceAsPart() const override;
  void takePlace(const PartPlace& place) override;
  bool isRigid() const override { return false; }
  void transform(const geo::Trf& by) override;
  void regenerate(ADocument& document) const override;
protected:
  // What the place leaves of it, and of its parts.
  virtual geo::RepPtr cutAtPlace(const geo::RepPtr& whole, const geo::Trf&) const { return whole; }
private:
  bool hasFamilyPoints() const;     // else its type alone says how it looks
  mutable SymbolShapePtr shape_;    // made when somebody looks
  mutable ParameterValues shaped_;  // with these values
};

}  // namespace Vantrel::Engine
