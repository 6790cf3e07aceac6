// A floor of a mass: where a level cuts it. Its measures are worked out when somebody asks.
#pragma once
#include "engine/document/ADocument.h"
#include "engine/masses/slices.h"

namespace Vantrel::Engine {

class FamilyInstance;
class Level;

class MassLevelData : public ElementClass<MassLevelData, Element> {  // its level is Element::levelId
public:
  FIELD(ElementId, massId, {}, Link::DiesWith);

  static ElementId create(const FamilyInstance& mass, const Level& level);  // or the one that is there
  static std::vector<const MassLevelData*> of(const Element& mass);         // from the lowest level up
  static const MassLevelData* find(const Element& mass, ElementId levelId);
  geo::Slice getMeasures() const;
  ElementId getCategoryId() const override { return BuiltInCategory::OST_MassFloor; }
  geo::RepPtr getGeometry() const override;  // where the mass is cut, without thickness
  static void properties(Properties<MassLevelData>& p);
};

struct MassQuantities {
  double floorArea = 0, surfaceArea = 0, volume = 0;
};
bool isMass(const FamilyInstance& e);
MassQuantities quantitiesOf(const FamilyInstance& mass);  // of all its solids as one body
void addMassParameters();                                 // so that instances tell them, those that are masses
// That cut it, or that it cuts: those share no space with it.
std::vector<ElementId> getJoinedElementIds(const Element& mass);

}  // namespace Vantrel::Engine
