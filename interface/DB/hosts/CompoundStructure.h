// The layers that walls, floors and roofs of a type are made of. Structures and layers are copies: the type changes
// when its structure is set again.
#pragma once
#include <map>
#include <vector>
#include "interface/core/Held.h"
#include "runtime/Walls.h"

namespace Vantrel::Engine {
struct CompoundStructure;
struct Layer;
}
namespace Vantrel::Tarsil::DB {

class Document;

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
  bool get_LayerCapFlag() const;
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
  static double GetMinimumLayerThickness();

  // Layers, from the outer side to the inner
  bool get_IsEmpty() const;
  int get_LayerCount() const;
  Layers GetLayers() const;
  void SetLayers(const Layers& layers);
  void SetLayer(int layerIdx, const Ref<CompoundStructureLayer>& layer);
  bool DeleteLayer(int layerIdx);
  double GetWidth() const;
  double GetLayerWidth(int layerIdx) const;
  void SetLayerWidth(int layerIdx, double width);
  bool CanLayerWidthBeNonZero(int layerIdx) const;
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
};

}  // namespace Vantrel::Tarsil::DB
