// A floor of a mass: where a level cuts it. Its measures are worked out when somebody asks.
#pragma once
#include "engine/document/ADocument.h"
#include "engine/masses/slices.h"
#include "runtime/enumerations/Energy.h"

namespace Vantrel::Engine {

class FamilyInstance;
class Level;
namespace analysis = Tarsil::DB::Analysis;

class MassLevelData : public ElementClass<MassLevelData, Element> {  // its level is Element::levelId
public:
  FIELD(ElementId, massId, {}, Link::Shapes);  // so the mass's zones hear of its floors
  FIELD(std::string, usage, {}, {BuiltInParameter::LEVEL_DATA_SPACE_USAGE, Concerns::Nobody});
  // What is thought of it, as of the faces of the mass: see MassSurfaceData.
  FIELD(ElementId, materialId, {}, {Link::Needs, Concerns::Nobody});
  FIELD(analysis::MassSurfaceDataMaterialType, materialType,
        analysis::MassSurfaceDataMaterialType::MaterialByConstruction, Concerns::Nobody);
  FIELD(bool, isConstructionByEnergyData, true, Concerns::Nobody);
  FIELD(ElementId, constructionId, {}, {Link::Needs, Concerns::Nobody});

  static ElementId create(const FamilyInstance& mass, const Level& level);  // or the one that is there
  static std::vector<const MassLevelData*> of(const Element& mass);         // from the lowest level up
  static const MassLevelData* find(const Element& mass, ElementId levelId);
  geo::Slice getMeasures() const;
  ElementId getCategoryId() const override { return BuiltInCategory::OST_MassFloor; }
  geo::RepPtr getGeometry() const override;  // where the mass is cut, without thickness
  ElementId getConstructionId() const;
  void setConstructionId(ElementId to);
  ElementId getMaterialId() const;
  void setMaterialId(ElementId to);
  void regenerate(ADocument& document) const override;  // a mass with floors has an energy model, if the project wants
  static void properties(Properties<MassLevelData>& p);
};

struct MassQuantities {
  double floorArea = 0, surfaceArea = 0, volume = 0;
};
bool isMass(const FamilyInstance& e);
geo::SolidPtr bodyOf(const FamilyInstance& mass);         // all its solids as one; null: there is none
MassQuantities quantitiesOf(const FamilyInstance& mass);  // of all its solids as one body
void addMassParameters();                                 // so that instances tell them, those that are masses
// That cut it, or that it cuts: those share no space with it.
std::vector<ElementId> getJoinedElementIds(const Element& mass);

}  // namespace Vantrel::Engine
