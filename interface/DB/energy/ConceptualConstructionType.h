// What the parts of masses are thought to be built of, while nobody has drawn walls and roofs. Parts are subcategories
// of masses, such as OST_MassExteriorWall.
#pragma once
#include "interface/DB/types/ElementType.h"
#include "runtime/enumerations/Energy.h"

namespace Vantrel::Engine {
class ConceptualConstructionType;
}
namespace Vantrel::Tarsil::DB::Analysis {

class EnergyDataSettings;

class ConceptualConstructionType : public ElementType {
public:
  using Engine = Vantrel::Engine::ConceptualConstructionType;
  using ElementType::ElementType;
  ElementId get_MaterialId() const;
  void set_MaterialId(ElementId materialId);
  ElementId get_MassSurfaceSubCategoryId() const;  // the first for which it can be used

  // Those of the catalogue. Invalid: there is none.
  static ElementId GetWallConstructionType(const Ref<DB::Document>& ccda, ConceptualConstructionWallType typeEnum);
  static ElementId GetRoofConstructionType(const Ref<DB::Document>& ccda, ConceptualConstructionRoofType typeEnum);
  static ElementId GetFloorOrSlabConstructionType(const Ref<DB::Document>& ccda,
                                                  ConceptualConstructionFloorSlabType typeEnum);
  static ElementId GetWindowOrSkylightConstructionType(const Ref<DB::Document>& ccda,
                                                       ConceptualConstructionWindowSkylightType typeEnum);
  static ElementId GetShadeConstructionType(const Ref<DB::Document>& ccda, ConceptualConstructionShadeType typeEnum);
  static ElementId GetOpeningConstructionType(const Ref<DB::Document>& ccda,
                                              ConceptualConstructionOpeningType typeEnum);

  static std::vector<ElementId> GetAllConceptualConstructionsForCategory(const Ref<DB::Document>& ccda,
                                                                         ElementId massSubCategoryId);
  static bool IsValidConceptualConstructionId(const Ref<DB::Document>& ccda, ElementId constructionTypeId);
  bool IsValidSurfaceSubcategoryForConstruction(ElementId massSurfaceSubcategoryId) const;
  static bool IsValidConceptualConstructionIdForCategory(const Ref<DB::Document>& ccda, ElementId constructionTypeId,
                                                         ElementId massSubcategoryId);
  static bool IsValidSubcategoryForMassSurfaceDatas(ElementId massSubCategoryId);
  // The number by which other programs know it, which never changes. -1: such parts cannot have it.
  int GetQesId(ElementId massSurfaceSubCategoryId) const;
};

class ConceptualSurfaceType : public Object {  // one kind of part, and what it begins with
  Ref<EnergyDataSettings> settings_;
  int part_;
public:
  ConceptualSurfaceType(Ref<EnergyDataSettings> settings, int part);
  void Dispose() { settings_ = nullptr; }
  static Ref<ConceptualSurfaceType> GetByMassSubCategoryId(const Ref<DB::Document>& cda,
                                                           ElementId massSubCategoryId);  // null: it is no such part
  static std::vector<ElementId> GetAllMassSubCategoryIds();
  ElementId get_MassSubCategoryId() const;
  ElementId get_DefaultConstructionTypeId() const;
  void set_DefaultConstructionTypeId(ElementId defaultConstructionTypeId);  // one of the next
  std::vector<ElementId> GetConstructionTypeIds() const;
};

}  // namespace Vantrel::Tarsil::DB::Analysis
