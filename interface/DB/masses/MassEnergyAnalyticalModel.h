// The energy of masses while there are no rooms. Where the energy settings ask for it, each mass with floors has a
// model, which divides it into zones; its faces and floors say what they are thought to be built of.
#pragma once
#include "interface/DB/elements/Element.h"
#include "runtime/enumerations/Energy.h"
#include "runtime/Property.h"

namespace Vantrel::Engine {
class MassEnergyAnalyticalModel;
class MassLevelData;
struct MassGBXMLExportOptions;
class MassSurfaceData;
class MassZone;
}
namespace Vantrel::Tarsil::DB::Analysis {

class MassEnergyAnalyticalModel : public Element {
public:
  using Engine = Vantrel::Engine::MassEnergyAnalyticalModel;
  using Element::Element;
  // Invalid: it has none.
  static ElementId GetMassEnergyAnalyticalModelIdForMassInstance(const Ref<DB::Document>& document,
                                                                 ElementId massInstanceId);
  ElementId get_MassId() const;
  PROPERTY(double, MassZoneCoreOffset);  // as the energy settings have it, until somebody sets it here
  std::vector<ElementId> GetMassZoneIds() const;
  std::vector<ElementId> GetJoinedMassEnergyAnalyticalModelElementIds()
      const;  // of masses that it cuts, or that cut it

  // The faces of the mass, as they belong to the model.
  std::vector<Ref<DB::Reference>> GetReferencesToAllFaces() const;
  std::vector<Ref<DB::Reference>> GetReferencesToAllShadingFaces() const;                 // those that enclose no zone
  ElementId GetMassSurfaceDataIdForReference(const Ref<DB::Reference>& reference) const;  // invalid: there is none
  // The parts that such a face can be. The one that it is comes out as well; invalid: it leads to no face.
  std::vector<ElementId> GetValidSurfaceCategoryIdsForReference(const Ref<DB::Reference>& reference,
                                                                ElementId& recommendedDefaultSubcategoryId) const;
  // What lies on a face of the document. Null, or none: nothing does.
  static Ref<DB::Reference> GetCoincidentEnergyAnalyticalModelFaceReference(const Ref<DB::Document>& document,
                                                                            const Ref<DB::Reference>& referenceToFace);
  static std::vector<Ref<DB::Reference>> GetCoincidentMassZoneFaceReferences(const Ref<DB::Document>& document,
                                                                             const Ref<DB::Reference>& referenceToFace);
};

class MassZone : public Element {
public:
  using Engine = Vantrel::Engine::MassZone;
  using Element::Element;
  double get_Volume() const;
  double get_FloorArea() const;
  ElementId get_LowerLevelId() const;  // invalid: it begins with the mass
  ElementId get_UpperLevelId() const;  // invalid: it ends with the mass
  MassZoneLevelCutState get_CutByLowerLevel() const;
  MassZoneLevelCutState get_CutByUpperLevel() const;
  ElementId get_MassEnergyAnalyticalModelId() const;
  bool get_IsZoneOccupiable() const;  // it has a floor
  bool IsEmpty() const;               // it has no shape now
  PROPERTY(gbXMLSpaceType, SpaceType);
  PROPERTY(gbXMLConditionType, ConditionType);
  PROPERTY(ElementId, MaterialId);
  PROPERTY(MassZoneMaterialType, MaterialType);

  std::vector<Ref<DB::Reference>> GetReferencesToEnergyAnalysisFaces() const;
  // From one of these faces to what lies there: the face of the mass or its floor, the face of the next zone, and the
  // element that says what is built there. Null or invalid: there is none.
  Ref<DB::Reference> GetEquivalentReferenceFromMassOrLevel(const Ref<DB::Reference>& referenceToZoneFace) const;
  Ref<DB::Reference> GetCoincidentReferenceFromAdjacentZone(const Ref<DB::Reference>& referenceToZoneFace) const;
  ElementId GetMassDataElementIdForZoneFaceReference(const Ref<DB::Reference>& referenceOfZone) const;
};

class MassSurfaceData : public Element {  // what is thought of a face of a mass
public:
  using Engine = Vantrel::Engine::MassSurfaceData;
  using Element::Element;
  double get_Area() const;
  PROPERTY(MassSurfaceDataSource, SurfaceDataSource);  // whether the next count, or those of the energy settings
  PROPERTY(double, PercentageGlazing);
  PROPERTY(double, SillHeight);
  PROPERTY(bool, IsGlazingShaded);
  PROPERTY(double, ShadeDepth);
  PROPERTY(double, PercentageSkylights);
  PROPERTY(double, SkylightWidth);
  PROPERTY(ElementId, ConceptualConstructionId);
  PROPERTY(bool, IsConceptualConstructionByEnergyData);
  PROPERTY(ElementId, MaterialId);
  PROPERTY(MassSurfaceDataMaterialType, MaterialType);
  PROPERTY(bool, IsUnderground);
  bool get_IsSlab() const;
  ElementId get_CategoryIdForConceptualSurfaceType() const;  // the part of a mass that it is
  ElementId get_MassLevelDataId() const;                     // the floor that lies on it; invalid: none does
  ElementId get_ReferenceElementId() const;                  // the mass
  std::vector<Ref<DB::Reference>> GetFaceReferences() const;
};

class MassLevelData : public Element {  // a floor of a mass
public:
  using Engine = Vantrel::Engine::MassLevelData;
  using Element::Element;
  ElementId get_OwningMassId() const;
  ElementId get_LevelId() const;
  double get_NLevelFafArea() const;  // of the floor
  double get_NLevelPerimeter() const;
  double get_NVolume() const;  // these two up to the next floor
  double get_NExteriorSurfaceArea() const;
  PROPERTY(String, StrUsage);
  PROPERTY(ElementId, MaterialId);
  PROPERTY(MassSurfaceDataMaterialType, MaterialType);
  PROPERTY(ElementId, ConceptualConstructionId);
  PROPERTY(bool, ConceptualConstructionIsByEnergyData);
  bool IsEmpty() const;  // the mass does not reach its level
  static bool IsMassFamilyInstance(const Ref<DB::Document>& document, ElementId id);
  bool IsValidConceptualConstructionTypeElement(ElementId id) const;
};

// Which zones go into a gbXML file, and which masses give them shade: see Document::Export.
class MassGBXMLExportOptions : public Owning<Vantrel::Engine::MassGBXMLExportOptions> {
public:
  using Owning::Owning;
  explicit MassGBXMLExportOptions(const std::vector<ElementId>& massZoneIds);
  MassGBXMLExportOptions(const std::vector<ElementId>& massZoneIds, const std::vector<ElementId>& massIds);
  std::vector<ElementId> GetMassZoneIds() const;
  std::vector<ElementId> GetMassIds() const;
};

}  // namespace Vantrel::Tarsil::DB::Analysis
