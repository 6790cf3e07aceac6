// Faces of conceptual masses that are divided by a grid, and the tiles that repeat over it.
#pragma once
#include "interface/DB/types/ElementType.h"
#include "runtime/enumerations/DividedSurfaces.h"

namespace Vantrel::Engine {
class DividedSurface;
class TilePatternType;
struct SpacingRule;
}
namespace Vantrel::Tarsil::DB {

class DividedSurface;
class FamilyInstance;
class Reference;
class ReferenceArray;

class GridNode {  // where two lines cross: their numbers, from 0
  int m_uIndex, m_vIndex;
public:
  GridNode(int uIndex, int vIndex) : m_uIndex(uIndex), m_vIndex(vIndex) {}
  int get_UIndex() const { return m_uIndex; }
  void set_UIndex(int value) { m_uIndex = value; }
  int get_VIndex() const { return m_vIndex; }
  void set_VIndex(int value) { m_vIndex = value; }
};

// How the lines that follow each other along u, or along v, are laid out. Lengths are those along the surface's belt.
class SpacingRule : public PartOf<SpacingRule, DividedSurface, int> {
public:
  using Engine = Vantrel::Engine::SpacingRule;
  using PartOf::PartOf;
  SpacingRuleLayout get_Layout() const;
  void SetLayoutNone();  // no lines but the borders, and those of intersecting elements
  void SetLayoutFixedDistance(double distance, SpacingRuleJustification just, double gridlinesRotation, double offset);
  void SetLayoutFixedNumber(int number, SpacingRuleJustification just, double gridlinesRotation, double offset);
  void SetLayoutMaximumSpacing(double distance, SpacingRuleJustification just, double gridlinesRotation, double offset);
  void SetLayoutMinimumSpacing(double distance, SpacingRuleJustification just, double gridlinesRotation, double offset);
  double get_Distance() const;
  void set_Distance(double distance);
  int get_Number() const;  // of the parts into which the lines divide the surface
  void set_Number(int number);
  SpacingRuleJustification get_Justification() const;
  void set_Justification(SpacingRuleJustification just);
  double get_GridlinesRotation() const;
  void set_GridlinesRotation(double gridlinesRotation);
  double get_Offset() const;
  void set_Offset(double offset);
  bool get_HasBeltMeasurement() const;  // its distances are measured somewhere
  double get_BeltMeasurement() const;   // where: a share, from 0 to 1, of the surface's other direction
  void set_BeltMeasurement(double beltMeasurement);
};

// Its type is a tile pattern, or a panel of a family; then an instance stands for each tile.
class DividedSurface : public Element {
public:
  using Engine = Vantrel::Engine::DividedSurface;
  using Element::Element;
  Ref<Element> get_Host() const;
  Ref<Reference> get_HostReference() const;  // the face; null when it is gone
  Ref<SpacingRule> get_USpacingRule() const;
  Ref<SpacingRule> get_VSpacingRule() const;
  double get_AllGridRotation() const;
  void set_AllGridRotation(double allGridRotation);
  DB::BorderTile get_BorderTile() const;
  void set_BorderTile(DB::BorderTile borderTile);
  int get_UPatternIndent() const;
  void set_UPatternIndent(int uPatternIndent);
  int get_VPatternIndent() const;
  void set_VPatternIndent(int vPatternIndent);
  DB::ComponentRotation get_ComponentRotation() const;
  void set_ComponentRotation(DB::ComponentRotation componentRotation);
  bool get_IsComponentMirrored() const;
  void set_IsComponentMirrored(bool isComponentMirrored);
  bool get_IsComponentFlipped() const;
  void set_IsComponentFlipped(bool isComponentFlipped);

  // References are null where there is nothing.
  int get_NumberOfUGridlines() const;
  int get_NumberOfVGridlines() const;
  UV GetGridNodeUV(const GridNode& gridNode) const;
  GridNodeLocation GetGridNodeLocation(const GridNode& gridNode) const;
  Ref<Reference> GetGridNodeReference(const GridNode& gridNode) const;
  Ref<Reference> GetGridSegmentReference(const GridNode& gridNode, GridSegmentDirection gridSegmentDirection) const;
  bool IsSeedNode(const GridNode& gridNode) const;  // tiles are numbered from there
  Ref<Reference> GetTileReference(const GridNode& gridNode, int tileIndex) const;
  Ref<FamilyInstance> GetTileFamilyInstance(const GridNode& gridNode, int tileIndex) const;

  // Levels, grids and reference planes add lines where they cross the middle of the surface.
  std::vector<ElementId> GetAllIntersectionElements() const;
  void AddIntersectionElement(ElementId newIntersectionElemId);
  void RemoveIntersectionElement(ElementId referenceElemIdToRemove);
  void RemoveAllIntersectionElements();
  bool CanBeIntersectionElement(ElementId id) const;
};

class DividedSurfaceData : public APIObject {  // the divided surfaces on an element's faces
  Ref<const Element> host_;
public:
  explicit DividedSurfaceData(Ref<const Element> host) : host_(std::move(host)) {}
  Ref<DividedSurface> GetDividedSurfaceForReference(const Ref<Reference>& reference) const;  // null: it has none
  Ref<ReferenceArray> GetReferencesWithDividedSurfaces() const;
};

class TilePattern : public ElementType {
public:
  using Engine = Vantrel::Engine::TilePatternType;
  using ElementType::ElementType;
  TilePatternsBuiltIn get_TilePatternType() const;
  int get_TilesPerSeedNode() const;
};

class TilePatterns : public APIObject {
  TarsilAPIManagedWeakPointer<Vantrel::Engine::ADocument> m_wpDocument;
public:
  explicit TilePatterns(Vantrel::Engine::ADocument& document);
  Ref<TilePattern> GetTilePattern(TilePatternsBuiltIn tilePatternBuiltIn) const;  // null outside of conceptual design
};

}  // namespace Vantrel::Tarsil::DB
