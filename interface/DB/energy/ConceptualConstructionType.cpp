/*
 * Makes the engine's conceptual constructions, and the parts of a mass that they suit, available
 * through the public interface. Static lookups take a document and search it for constructions by
 * kind, by id or by mass subcategory. A ConceptualSurfaceType is no element itself: it pairs a
 * document's energy settings with the number of one mass part, and reads or writes that part's
 * default construction in those settings. Part numbers and subcategory ids are turned into each
 * other through eng::MassPart, so both halves depend on its table.
 */
#include "interface/DB/energy/ConceptualConstructionType.h"
#include "engine/energy/ConceptualConstructionType.h"
#include "engine/energy/EnergyDataSettings.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/energy/EnergyDataSettings.h"

namespace Vantrel::Tarsil::DB::Analysis {

using Construction = eng::ConceptualConstructionType;

ElementId ConceptualConstructionType::get_MaterialId() const { return get<&Construction::materialId>(this); }
void ConceptualConstructionType::set_MaterialId(ElementId materialId) {
  set<&Construction::setMaterialId>(this, ARG(materialId));
}
ElementId ConceptualConstructionType::get_MassSurfaceSubCategoryId() const {
  return get<&Construction::getSubcategoryId>(this);
}

// Defines one static getter for each kind; KIND(Wall, ...) yields GetWallConstructionType. The
// public enum is passed on as a plain int, so its numbering must stay in step with what the engine
// expects for that kind.
#define KIND(Name, T, kind)                                                                                  \
  ElementId ConceptualConstructionType::Get##Name##ConstructionType(const Ref<Document>& ccda, T typeEnum) { \
    return call(                                                                                             \
        [&](const eng::ADocument& document) {                                                                \
          return Construction::find(document, eng::ConceptualKind::kind, int(typeEnum));                     \
        },                                                                                                   \
        ARG(ccda));                                                                                          \
  }
// The first argument shapes the public method's name and the last one names the engine's kind.
// They differ in places, as with FloorOrSlab and FloorSlab.
KIND(Wall, ConceptualConstructionWallType, Wall)
KIND(Roof, ConceptualConstructionRoofType, Roof)
KIND(FloorOrSlab, ConceptualConstructionFloorSlabType, FloorSlab)
KIND(WindowOrSkylight, ConceptualConstructionWindowSkylightType, WindowSkylight)
KIND(Shade, ConceptualConstructionShadeType, Shade)
KIND(Opening, ConceptualConstructionOpeningType, Opening)
#undef KIND

std::vector<ElementId> ConceptualConstructionType::GetAllConceptualConstructionsForCategory(
    const Ref<Document>& ccda, ElementId massSubCategoryId) {
  return call([](const eng::ADocument& document, ElementId part) { return Construction::findFor(document, part); },
              ARG(ccda), ARG(massSubCategoryId));
}
// An id under which the document finds no construction gives false, not an exception.
bool ConceptualConstructionType::IsValidConceptualConstructionId(const Ref<Document>& ccda,
                                                                 ElementId constructionTypeId) {
  return call([](const eng::ADocument& document, ElementId id) { return document.find<Construction>(id) != nullptr; },
              ARG(ccda), ARG(constructionTypeId));
}
bool ConceptualConstructionType::IsValidSurfaceSubcategoryForConstruction(ElementId massSurfaceSubcategoryId) const {
  return call([&](ElementId part) { return engine(this).fits(part); }, ARG(massSurfaceSubcategoryId));
}
bool ConceptualConstructionType::IsValidConceptualConstructionIdForCategory(const Ref<Document>& ccda,
                                                                            ElementId constructionTypeId,
                                                                            ElementId massSubcategoryId) {
  return call(
      [](const eng::ADocument& document, ElementId id, ElementId part) {
        const auto* type = document.find<Construction>(id);
        // The lookup may find nothing, so the pointer is tested before the construction is asked
        // whether it fits.
        return type && type->fits(part);
      },
      ARG(ccda), ARG(constructionTypeId), ARG(massSubcategoryId));
}
bool ConceptualConstructionType::IsValidSubcategoryForMassSurfaceDatas(ElementId massSubCategoryId) {
  // numberOf gives a negative number for an id that is not a mass part, and 0 is a valid part.
  return call([](ElementId part) { return eng::MassPart::numberOf(part) >= 0; }, ARG(massSubCategoryId));
}
// Gives the number of the construction's row, or -1 when the subcategory does not suit this
// construction.
int ConceptualConstructionType::GetQesId(ElementId massSurfaceSubCategoryId) const {
  return call([&](ElementId part) { return engine(this).fits(part) ? engine(this).getRow().number : -1; },
              ARG(massSurfaceSubCategoryId));
}

// --- parts

ConceptualSurfaceType::ConceptualSurfaceType(Ref<EnergyDataSettings> settings, int part)
    : settings_(std::move(settings)),
      part_(part) {}
// Gives null both when the id is no mass part and when the document yields no energy settings. The
// part number is tested here because the constructor takes it as it comes, and the members below
// use it as an index.
Ref<ConceptualSurfaceType> ConceptualSurfaceType::GetByMassSubCategoryId(const Ref<Document>& cda,
                                                                         ElementId massSubCategoryId) {
  return call(
      [&](auto&, ElementId id) {
        const int part = eng::MassPart::numberOf(id);
        const Ref<EnergyDataSettings> settings = EnergyDataSettings::GetFromDocument(cda);
        return part >= 0 && settings ? New<ConceptualSurfaceType>(settings, part) : nullptr;
      },
      ARG(cda), ARG(massSubCategoryId));
}
std::vector<ElementId> ConceptualSurfaceType::GetAllMassSubCategoryIds() {
  return call([] {
    std::vector<ElementId> all;
    for (const eng::MassPart& part : eng::MassPart::all()) all.push_back(part.subcategory);
    return all;
  });
}
// A surface type keeps its settings wrapper for as long as it lives, and the settings may go
// before it does. The members below therefore come through here, so that the wrapper is validated
// before its engine object is touched.
static const eng::EnergyDataSettings& settingsOf(const Ref<EnergyDataSettings>& settings) {
  validateManagedInstance(settings.ptr());
  return engine(settings);
}
ElementId ConceptualSurfaceType::get_MassSubCategoryId() const {
  return call([&] {
    // Called only for its check. The id comes from the table of parts and would be found without
    // the settings, but a surface type whose settings are gone should fail here as it does
    // elsewhere.
    settingsOf(settings_);
    return ElementId(eng::MassPart::all()[std::size_t(part_)].subcategory);
  });
}
ElementId ConceptualSurfaceType::get_DefaultConstructionTypeId() const {
  return call([&] { return settingsOf(settings_).getConstructionId(part_); });
}
void ConceptualSurfaceType::set_DefaultConstructionTypeId(ElementId defaultConstructionTypeId) {
  call(
      [&](ElementId id) {
        const eng::EnergyDataSettings& settings = settingsOf(settings_);
        // The settings are reached as const, so the change goes through an edit opened on the
        // document that owns them.
        settings.document().edit(settings)->setConstructionId(part_, id);
      },
      ARG(defaultConstructionTypeId));
}
// Searches the settings' own document, with the same search as
// GetAllConceptualConstructionsForCategory, for the subcategory of this part.
std::vector<ElementId> ConceptualSurfaceType::GetConstructionTypeIds() const {
  return call([&] {
    return Construction::findFor(settingsOf(settings_).document(),
                                 eng::MassPart::all()[std::size_t(part_)].subcategory);
  });
}

}  // namespace Vantrel::Tarsil::DB::Analysis
