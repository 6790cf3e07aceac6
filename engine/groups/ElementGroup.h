// Elements that are handled as one. Members name their group; a group type is placed again by copying one of its
// groups.
#pragma once
#include "engine/solids/extent.h"
#include "engine/types/ElementType.h"

namespace Vantrel::Engine {

class ElementGroup : public ElementClass<ElementGroup, Element> {
public:
  FIELD(XYZ, origin, {}, Placed::Point);
  FIELD(double, angle, {}, Placed::Angle);
  FIELD(bool, mirrored);

  // With a type of its own. Invalid: there is nothing that could stand in a group.
  static ElementId create(ADocument& document, const kvx::set<ElementId>& elementIds);
  std::vector<ElementId> getMemberIds() const;  // ascending
  geo::Extent getExtent() const override;       // around its members
  geo::Trf getTrf() const;                      // from where the first group of its type was made
  void transform(const geo::Trf& by) override;
  std::vector<ElementId> ungroup() const;  // the group goes, its former members stay
};

class ElementGroupType : public ElementClass<ElementGroupType, ElementType> {
public:
  std::vector<ElementId> getPlacedInstances() const;
  void applyTo(const Element& group) const override;  // its members become copies of those of another such group
  ElementId placeGroupAtLocation(const XYZ& location) const;  // invalid: no group is left to copy
private:
  const ElementGroup* getModel() const;  // that others are made after
};

}  // namespace Vantrel::Engine
