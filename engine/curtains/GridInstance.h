// What stands in a curtain grid, made to fit its place there: panels and mullions.
#pragma once
#include "engine/curtains/CGDriver.h"
#include "engine/families/FamilyInstance.h"

namespace Vantrel::Engine {

class GridInstance : public ElementClass<GridInstance, FamilyInstance> {
public:
  FIELD(ElementId, gridId, {}, Link::PartOf);

  const CGDriver& getGrid() const;
  ElementId getHostId() const override;
  bool canBeMoved() const override { return false; }
  bool hasOwnPlace() const override { return false; }
  geo::Feature getFeature(const geo::Reference& part) const override;  // as a whole, where its place in the grid is now
  SymbolShapePtr getShapeWith(const ParameterValues& own) const override;
  bool isRigid() const override { return false; }
  // The type that the host's type asks for at its place. Invalid: none; then nobody can lock it there.
  virtual ElementId getRuledTypeId() const { return {}; }
  bool isLockable() const { return !(getRuledTypeId() == ElementId()); }
  bool isLocked() const { return pinned && isLockable(); }
  void setLocked(bool lock);  // who locks it gives it back to the host's type
protected:
  // Null: nothing is left of its place.
  virtual SymbolShapePtr fitShape(const FamilySymbol&, const ParameterValues&) const { return nullptr; }
};

}  // namespace Vantrel::Engine
