// The layers that walls, floors and roofs of a type are made of. Structures and layers are copies: the type changes
// when its structure is set again.
#pragma once
#include <map>
#include <vector>
#include "interface/core/Held.h"
#include "runtime/enumerations/Walls.h"

namespace Vantrel::Engine {
struct CompoundStructure;
struct Layer;
}
namespace Vantrel::Tarsil::DB {

class BoundingBoxUV;
class Document;
class WallSweepInfo;

class CompoundStructureLayer : public Owning<Vantrel::Engine::Layer> {
public:
  using Owning::Owning;
  CompoundStructureLayer();
  CompoundStructureLayer(double width, MaterialFunctionAssignment function, ElementId materialId);
  explicit CompoundStructureLayer(const Ref<CompoundStructureLayer>& cs);
  double get_Width() const;
  void set_Width(double width);
  MaterialFunctionAssignment get_Function() const;
  void set_Function(MaterialFunctionAssignment function);
  ElementId get_MaterialId() const;
  void set_MaterialId(ElementId materialId);
  ElementId get_DeckProfileId() const;
  void set_DeckProfileId(ElementId deckProfileId);
  StructDeckEmbeddingType get_DeckEmbeddingType() const;
  void set_DeckEmbeddingType(StructDeckEmbeddingType deckEmbeddingType);
  bool get_LayerCapFlag() const;  // it wraps around the ends of walls and their openings
  void set_LayerCapFlag(bool layerCapFlag);
  int get_LayerId() const;  // lasts; 0 until the layer has belonged to a type
};

class CompoundStructure : public Owning<Vantrel::Engine::CompoundStructure> {
public:
  using Owning::Owning;
  using Layers = std::vector<Ref<CompoundStructureLayer>>;
  static Ref<CompoundStructure> CreateSimpleCompoundStructure(const Layers& layers);
  static Ref<CompoundStructure> CreateSingleLayerCompoundStructure(MaterialFunctionAssignment layerFunction,
                                                                   double width, ElementId materialId);
  static Ref<CompoundStructure> CreateSingleLayerCompoundStructure(double sampleHeight,
                                                                   MaterialFunctionAssignment layerFunction,
                                                                   double width, ElementId materialId);
  static double GetMinimumLayerThickness();

  // Layers, from the outer side to the inner
  bool get_IsEmpty() const;
  int get_LayerCount() const;
  Layers GetLayers() const;
  void SetLayers(const Layers& layers);  // regions stay while there are as many layers as before
  void SetLayer(int layerIdx, const Ref<CompoundStructureLayer>& layer);
  bool DeleteLayer(int layerIdx);  // false: regions belong to it
  double GetWidth() const;
  double GetLayerWidth(int layerIdx) const;
  void SetLayerWidth(int layerIdx, double width);
  bool CanLayerWidthBeNonZero(int layerIdx) const;  // false: it is a membrane
  MaterialFunctionAssignment GetLayerFunction(int layerIdx) const;
  void SetLayerFunction(int layerIdx, MaterialFunctionAssignment function);
  ElementId GetMaterialId(int layerIdx) const;
  void SetMaterialId(int layerIdx, ElementId materialId);
  bool IsLayerValid(int layerIdx, const Ref<CompoundStructureLayer>& layer) const;  // in the place of the one there
  int GetPreviousNonZeroLayerIndex(int thisIdx) const;                              // -1: there is none
  int get_VariableLayerIndex() const;                                               // -1: there is none
  void set_VariableLayerIndex(int variableLayerIndex);
  bool get_HasStructuralDeck() const;
  bool IsStructuralDeck(int layerIdx) const;
  ElementId GetDeckProfileId(int layerIdx) const;
  void SetDeckProfileId(int layerIdx, ElementId profileId);
  StructDeckEmbeddingType GetDeckEmbeddingType(int layerIdx) const;
  void SetDeckEmbeddingType(int layerIdx, StructDeckEmbeddingType embedType);
  bool ParticipatesInWrapping(int layerIdx) const;
  void SetParticipatesInWrapping(int layerIdx, bool participatesInWrapping);

  // The core, and the shells on both sides of it
  int GetNumberOfShellLayers(ShellLayerType shellLayerType) const;
  void SetNumberOfShellLayers(ShellLayerType shellLayerType, int numLayers);
  bool IsCoreLayer(int layerIdx) const;
  int GetFirstCoreLayerIndex() const;
  int GetLastCoreLayerIndex() const;
  int GetCoreBoundaryLayerIndex(ShellLayerType shellLayerType) const;        // the core's layer next to that shell
  double GetOffsetForLocationLine(WallLocationLine wallLocationLine) const;  // from the middle, outwards

  EndCapCondition get_EndCap() const;
  void set_EndCap(EndCapCondition endCap);
  OpeningWrappingCondition get_OpeningWrapping() const;
  void set_OpeningWrapping(OpeningWrappingCondition wrapping);

  bool IsEqual(const Ref<CompoundStructure>& otherStructure) const;
  // What is wrong, by layer; -1 stands for the whole. The second map names pairs of layers that do not fit together.
  bool IsValid(const Ref<Document>& doc, std::map<int, CompoundStructureError>& errMap,
               std::map<int, int>& twoLayerErrorsMap) const;

  // --- over the height of walls. At first each layer is a region of the section, as high as a sample wall. Regions can
  // be cut and put together, and each belongs to one of the layers. Points count from the outer side (u) and from the
  // foot (v).
  bool get_IsVerticallyCompound() const;  // its regions were changed
  bool IsVerticallyHomogeneous() const;   // the same layers at every height
  double get_SampleHeight() const;
  void set_SampleHeight(double newSampleHeight);
  double get_MinimumSampleHeight() const;  // in which all regions have room
  double get_CutoffHeight() const;         // borders above it keep their distance to the top of a wall
  void set_CutoffHeight(double cutOffHeight);
  Ref<CompoundStructure> GetSimpleCompoundStructure(double wallHeight, double distAboveBase) const;  // as it is there

  using Numbers = std::vector<int>;
  Numbers GetRegionIds() const;
  bool IsValidRegionId(int regionId) const;
  bool IsSimpleRegion(int regionId) const;  // nothing lies within it
  bool IsRectangularRegion(int regionId) const;
  Ref<BoundingBoxUV> GetRegionEnvelope(int regionId) const;
  double GetWidth(int regionId) const;
  bool ChangeRegionWidth(int regionId, double newWidth);  // what lies above and below goes along
  Numbers GetRegionsAlongLevel(double height) const;      // from the outer side
  Numbers GetRegionsAssociatedToLayer(int layerIdx) const;
  int GetLayerAssociatedToRegion(int regionId) const;
  void AssociateRegionWithLayer(int regionId, int layerIdx);
  // The region there is cut as far as it reaches; the inner or upper part is the new one, which is returned.
  int SplitRegion(const UV& gridUV, RectangularGridSegmentOrientation splitDirection);
  int SplitRegion(const UV& gridUV, RectangularGridSegmentOrientation splitDirection, int& newSegmentId);
  // The region there, and the segments between which it would be cut.
  int FindEnclosingRegionAndSegments(const UV& gridUV, RectangularGridSegmentOrientation splitDirection,
                                     int& segmentId1, int& segmentId2) const;
  // Regions that may reach beyond the top or the foot of a wall. They lie side by side.
  Numbers GetExtendableRegionIds(bool top) const;
  void SetExtendableRegionIds(bool top, const Numbers& regionIds);

  // Segments are the borders of regions. Their numbers hold until regions are cut or merged.
  Numbers GetSegmentIds() const;
  bool IsValidSegmentId(int segmentId) const;
  Numbers GetAdjacentRegions(int segmentId) const;  // one at the outline of the section, else two
  RectangularGridSegmentOrientation GetSegmentOrientation(int segmentId) const;
  double GetSegmentCoordinate(int segmentId) const;  // how far inside it stands, or how high it lies
  void GetSegmentEndPoints(int segmentId, int regionId, UV& end1, UV& end2) const;  // that region lies on its left
  int MergeRegionsAdjacentToSegment(int segmentId, int layerIdxForMergedRegion);

  // Profiles along every wall of the type
  std::vector<Ref<WallSweepInfo>> GetWallSweepsInfo(WallSweepType wallSweepType) const;
  void AddWallSweep(const Ref<WallSweepInfo>& wallSweepInfo);  // in place of the one with its number, if any
  void RemoveWallSweep(WallSweepType wallSweepType, int id);
  void ClearWallSweeps(WallSweepType wallSweepType);
};

}  // namespace Vantrel::Tarsil::DB
