/*
 * Decides as which IFC entity, type and literal an element is written, and in reverse which
 * category a piece read from a file gets. The constructor of IFCKinds reads the user's mapping
 * file into own_, and of() asks that first, then what the element was in the file it came from,
 * then a few special cases, and last the tables by category. A kind without an entity means that
 * the element is not written, and whyNot may say why. The tables are searched from the top, so the
 * order of their rows matters.
 */
#include "engine/ifcexchange/kinds.h"
#include <fstream>
#include <sstream>
#include "engine/categories/Category.h"
#include "engine/families/Family.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/ifcexchange/IFCIds.h"
#include "engine/ifcexchange/store/schema.h"
#include "engine/slabs/Floor.h"
#include "engine/walls/VWall.h"
#include "engine/walls/WallType.h"

namespace Vantrel::Engine {

namespace {

using enum BuiltInCategory;
constexpr const char* kProxy = "IfcBuildingElementProxy";

// Only rows marked as pieces are considered by categoryOfPiece. AsPiece asks for the right type as
// well, while AsPieceOfAnyType is also content with the entity alone.
enum class Read { Otherwise, AsPiece, AsPieceOfAnyType };  // how a file is read: pieces become families
struct Row {
  BuiltInCategory category;
  const char *entity, *type = "", *literal = "";
  Read read = Read::Otherwise;
};
// A category may stand here twice, but findKind takes its first row, so the second serves reading
// only. OST_MechanicalEquipment is written as IfcEnergyConversionDevice, yet a piece read as
// IfcFlowMovingDevice gets that category too. An empty type means that no type entity is named.
constexpr Row kinds[] = {
    {OST_Walls, "IfcWall", "IfcWallType", "STANDARD"},
    {OST_Floors, "IfcSlab", "IfcSlabType", "FLOOR"},
    {OST_EdgeSlab, "IfcSlab", "IfcSlabType", "FLOOR"},
    {OST_BuildingPad, "IfcSlab", "IfcSlabType", "BASESLAB"},
    {OST_Parts, "IfcBuildingElementPart"},
    {OST_Ceilings, "IfcCovering", "IfcCoveringType", "CEILING"},
    {OST_Roofs, "IfcRoof"},
    {OST_Columns, "IfcColumn", "IfcColumnType", "COLUMN", Read::AsPieceOfAnyType},
    {OST_StructuralColumns, "IfcColumn", "IfcColumnType", "COLUMN"},
    {OST_StructuralFraming, "IfcBeam", "IfcBeamType", "BEAM", Read::AsPieceOfAnyType},
    {OST_StructuralTruss, "IfcElementAssembly", "", "TRUSS"},
    {OST_StructuralFramingSystem, "IfcElementAssembly", "", "BEAM_GRID"},
    {OST_StructuralFoundation, "IfcFooting", "", "", Read::AsPieceOfAnyType},
    {OST_Doors, "IfcDoor", "IfcDoorStyle"},
    {OST_Windows, "IfcWindow", "IfcWindowStyle"},
    {OST_Stairs, "IfcStair"},
    {OST_Stair2012, "IfcStair"},
    {OST_Ramps, "IfcRamp"},
    {OST_StairsRailing, "IfcRailing", "IfcRailingType"},
    {OST_RailingSystem, "IfcRailing", "IfcRailingType"},
    {OST_Curtain_Systems, "IfcCurtainWall", "IfcCurtainWallType"},
    {OST_CurtainWallPanels, "IfcPlate", "IfcPlateType", "CURTAIN_PANEL"},
    {OST_CurtainWallMullions, "IfcMember", "IfcMemberType", "MULLION"},
    {OST_Rebar, "IfcReinforcingBar"},
    {OST_AreaRein, "IfcReinforcingBar"},
    {OST_PathRein, "IfcReinforcingBar"},
    {OST_Furniture, "IfcFurnishingElement", "IfcFurnitureType", "", Read::AsPieceOfAnyType},
    {OST_Casework, "IfcFurnishingElement", "IfcFurnitureType"},
    {OST_FurnitureSystems, "IfcFurnishingElement", "IfcSystemFurnitureElementType", "", Read::AsPiece},
    {OST_PlumbingFixtures, "IfcFlowTerminal", "IfcSanitaryTerminalType", "", Read::AsPiece},
    {OST_LightingFixtures, "IfcFlowTerminal", "IfcLightFixtureType", "", Read::AsPiece},
    {OST_ElectricalFixtures, "IfcFlowTerminal", "IfcOutletType", "", Read::AsPiece},
    {OST_DuctTerminal, "IfcFlowTerminal", "IfcAirTerminalType", "", Read::AsPiece},
    {OST_Sprinklers, "IfcFlowTerminal", "IfcFireSuppressionTerminalType", "SPRINKLER", Read::AsPiece},
    {OST_MechanicalEquipment, "IfcEnergyConversionDevice", "IfcUnitaryEquipmentType", "", Read::AsPiece},
    {OST_ElectricalEquipment, "IfcElectricDistributionPoint", "", "DISTRIBUTIONBOARD", Read::AsPieceOfAnyType},
    {OST_ElectricalEquipment, "IfcEnergyConversionDevice", "IfcTransformerType", "", Read::AsPiece},
    {OST_MechanicalEquipment, "IfcFlowMovingDevice", "", "", Read::AsPieceOfAnyType},
    {OST_DuctCurves, "IfcFlowSegment", "IfcDuctSegmentType"},
    {OST_FlexDuctCurves, "IfcFlowSegment", "IfcDuctSegmentType", "FLEXIBLESEGMENT"},
    {OST_PipeCurves, "IfcFlowSegment", "IfcPipeSegmentType"},
    {OST_FlexPipeCurves, "IfcFlowSegment", "IfcPipeSegmentType", "FLEXIBLESEGMENT"},
    {OST_CableTray, "IfcFlowSegment", "IfcCableCarrierSegmentType", "CABLETRAYSEGMENT"},
    {OST_Conduit, "IfcFlowSegment", "IfcCableCarrierSegmentType", "CONDUITSEGMENT"},
    {OST_DuctFitting, "IfcFlowFitting", "IfcDuctFittingType", "", Read::AsPiece},
    {OST_PipeFitting, "IfcFlowFitting", "IfcPipeFittingType", "", Read::AsPiece},
    {OST_CableTrayFitting, "IfcFlowFitting", "IfcCableCarrierFittingType", "", Read::AsPiece},
    {OST_ConduitFitting, "IfcFlowFitting", "IfcCableCarrierFittingType"},
    {OST_DuctInsulations, "IfcCovering", "IfcCoveringType", "INSULATION"},
    {OST_DuctLinings, "IfcCovering", "IfcCoveringType", "INSULATION"},
    {OST_PipeInsulations, "IfcCovering", "IfcCoveringType", "INSULATION"},
    {OST_DuctAccessory, "IfcFlowController", "IfcDamperType", "", Read::AsPiece},
    {OST_PipeAccessory, "IfcFlowController", "IfcValveType", "", Read::AsPiece},
    {OST_FireAlarmDevices, "IfcDistributionControlElement", "IfcAlarmType", "", Read::AsPiece},
    {OST_SecurityDevices, "IfcDistributionControlElement", "IfcSensorType", "", Read::AsPiece},
    {OST_Rooms, "IfcSpace"},
    {OST_MEPSpaces, "IfcSpace"},
    {OST_Levels, "IfcBuildingStorey"},
    {OST_Grids, "IfcGrid"},
    {OST_DuctSystem, "IfcSystem"},
    {OST_PipingSystem, "IfcSystem"},
    {OST_ElectricalCircuit, "IfcElectricalCircuit"},
    {OST_ProjectInformation, "IfcProject"},
};

struct Omission {
  BuiltInCategory category;
  const char* why = "";  // empty: nobody expects it
};
constexpr Omission omissions[] = {
    {OST_TxlLinks, "linked models have files of their own"},
    {OST_PointClouds, "points have no bodies"},
    {OST_Areas, "areas are no rooms"},
    {OST_Mass, "of masses, only the walls and floors that stand on them go"},
    {OST_Reveals},  // they are cut out of their walls
    {OST_Assemblies},
    {OST_CurtainGrids},
    {OST_Lines},
    {OST_DetailComponents},
    {OST_RasterImages},
    {OST_ShaftOpening},
    {OST_HVAC_Zones},
    {OST_ImportObjectStyles},
};

// No result means that neither table knows the category, and the caller may look further. A result
// without an entity means that it is left out on purpose. Omissions come first, so they win over a
// row in kinds.
std::optional<IFCKind> findKind(ElementId category) {
  for (const Omission& o : omissions)
    if (ElementId(o.category) == category) return IFCKind{.whyNot = o.why};
  for (const Row& r : kinds)
    if (ElementId(r.category) == category) return IFCKind{r.entity, r.type, r.literal};
  return {};
}
IFCKind kindOf(const ADocument& document, ElementId category) {
  if (const auto own = findKind(category)) return *own;
  const auto known = Category::find(document, category);
  // Asked before the test for model categories, which would turn these away without a reason.
  if (known && known->getCategoryType() == CategoryKind::Analytical)
    return {.whyNot = "analytical models, loads and supports are no building"};
  if (!known || known->getCategoryType() != CategoryKind::Model) return {};  // it is drawn in views, or says something
  // Only the direct parent is asked. A subcategory of doors becomes IfcDoor, and one of an omitted
  // category is omitted with the same reason; if the parent is in neither table, the proxy is
  // used.
  const auto inherited = findKind(known->getParentCategoryId());
  return inherited ? *inherited : IFCKind{kProxy, "IfcBuildingElementProxyType"};
}

}  // namespace

// Reads up to three words parted by blanks; those that are absent stay empty. The dash holds the
// place of an empty type: without it, the literal in "IfcElementAssembly - TRUSS" would be taken
// for the type.
IFCKind IFCKind::fromText(const std::string& text) {
  IFCKind kind;
  std::istringstream(text) >> kind.entity >> kind.type >> kind.literal;
  if (kind.type == "-") kind.type.clear();
  return kind;
}
// Keeps the order of words that fromText expects. whyNot is not part of the text and is lost.
std::string IFCKind::toText() const { return entity + " " + (type.empty() ? "-" : type) + " " + literal; }

BuiltInCategory categoryOfPiece(const IFCKind& kind) {
  // The exact rows go first, so that IfcFurnishingElement with IfcSystemFurnitureElementType
  // becomes OST_FurnitureSystems and not OST_Furniture. Where a row has a literal, that must agree
  // too.
  for (const Row& r : kinds)
    if (r.read != Read::Otherwise && r.entity == kind.entity && r.type == kind.type &&
        (!*r.literal || r.literal == kind.literal))
      return r.category;
  // Catches pieces whose type or literal is not in the table: an IfcColumn without a type still
  // becomes OST_Columns. Entities without such a row end up as generic models.
  for (const Row& r : kinds)
    if (r.read == Read::AsPieceOfAnyType && r.entity == kind.entity) return r.category;
  return OST_GenericModel;
}

// Each line holds the name of a category, an entity and, if wanted, a literal, parted by tabs.
// Without a file name nothing is mapped. The first line that cannot be understood ends the reading
// with an exception, and of two lines for one category the later one counts.
IFCKinds::IFCKinds(const ADocument& document, const std::string& mappingFile) {
  if (mappingFile.empty()) return;
  std::ifstream in(mappingFile);
  if (!in) throw FileNotFoundException(mappingFile);
  int number = 0;
  for (std::string line; std::getline(in, line);) {
    // Counted before blank lines and remarks are skipped, so that the number in a message is the
    // one an editor shows.
    ++number;
    // Files with Windows line ends leave this character behind, and it would stick to the last
    // word of the line.
    if (line.ends_with('\r')) line.pop_back();
    if (line.empty() || line[0] == '#') continue;
    const auto take = [&] {
      // Without a further tab the word is all that remains, and the line is then empty. Any later
      // call returns an empty word, so a line may end after the entity.
      const std::string word = line.substr(0, line.find('\t'));
      line.erase(0, word.size() + 1);
      return word;
    };
    // Each call removes its word from the line, so these must stay in the order of the columns.
    const std::string name = take(), entity = take(), literal = take();
    const auto refuse = [&](const std::string& why) {
      throw InvalidOperationException(mappingFile + ", line " + std::to_string(number) + ": " + why);
    };
    const auto category = Category::findNamed(document, name);
    if (!category) refuse("there is no category \"" + name + "\".");
    // An empty kind is stored rather than nothing, because of() would otherwise go on to the
    // tables and write the element after all.
    if (entity == "Not Exported") {
      own_[category->id()] = {};
      continue;
    }
    // Only concrete kinds of IfcElement are accepted. IfcSpace, for one, is refused, since it is a
    // spatial structure and not an element.
    const IFCEntity* known = findIfcEntity(entity);
    if (!known || !known->isKindOf(ifcEntity("IfcElement")) || known->isAbstract)
      refuse("IFC2X3 has no elements called \"" + entity + "\".");
    IFCKind kind = kindOf(document, category->id());
    // If the entity is the usual one, its type and literal are kept: floors mapped to IfcSlab
    // without a literal remain FLOOR. Otherwise the type is found by name, so roofs mapped to
    // IfcSlab get IfcSlabType and no literal unless the line gives one.
    if (kind.entity != entity) kind = {entity, findIfcEntity(entity + "Type") ? entity + "Type" : ""};
    if (!literal.empty()) kind.literal = literal;
    own_[category->id()] = kind;
  }
}

// What it was in the file from which it came, where its category does not say so: by itself, or as all of its family.
static const std::string* findEntityOf(const Element& e) {
  const auto* known = e.document().only<IFCIds>();
  if (!known) return nullptr;
  // What is known of the element itself goes before what is known of its family. The family is
  // reached through the symbol, which may be the element itself or its type.
  if (const std::string* own = known->findEntity(e.id())) return own;
  const auto* type = cast<FamilySymbol>(&e) ? cast<FamilySymbol>(&e) : e.document().find<FamilySymbol>(e.typeId);
  if (!type) return nullptr;
  return known->findEntity(type->familyId);
}

IFCKind IFCKinds::of(const Element& e) const {
  const ElementId category = e.getCategoryId();
  // The mapping wins over everything below, even for elements that would be special cases, and
  // also when it says that they are not exported.
  if (const auto own = own_.find(category); own != own_.end()) return own->second;
  if (const std::string* was = findEntityOf(e)) return IFCKind::fromText(*was);
  // The element may itself be the type, since types are asked about too. Footings are floors by
  // category, and without this check would be written as FLOOR instead of BASESLAB.
  const auto* slab = cast<FloorAttributes>(&e) ? cast<FloorAttributes>(&e)
                                               : e.document().find<FloorAttributes>(e.typeId);
  if (slab && slab->isFooting) return *findKind(OST_BuildingPad);
  if (const auto* wall = cast<VWall>(&e)) {
    const auto* type = e.document().find<WallType>(wall->typeId);
    // Curtain walls share a category with other walls, so only the kind of their type tells them
    // apart. The result is used unchecked, which requires that the row for OST_Curtain_Systems
    // stays in the table.
    if (type && type->getKind() == WallKind::Curtain) return *findKind(OST_Curtain_Systems);
    if (type && type->getKind() == WallKind::Stacked) return {};  // the walls of which it consists go
  }
  // By category alone, a brace in structural framing would become an IfcBeam.
  if (const auto* member = cast<FamilyInstance>(&e); member && member->structuralType == StructuralType::Brace)
    return {"IfcMember", "IfcMemberType", "BRACE"};
  if (const auto* type = e.document().find<FamilySymbol>(e.typeId); type && category == OST_ElectricalEquipment) {
    // Only these two kinds of part differ. Any other electrical equipment falls through to its
    // first row in the table and becomes a DISTRIBUTIONBOARD.
    const PartType part = e.document().at<Family>(type->familyId).partType;
    if (part == PartType::SwitchBoard) return {"IfcElectricDistributionPoint", "", "SWITCHBOARD"};
    if (part == PartType::Transformer) return {"IfcEnergyConversionDevice", "IfcTransformerType"};
  }
  return kindOf(e.document(), category);
}

}  // namespace Vantrel::Engine
