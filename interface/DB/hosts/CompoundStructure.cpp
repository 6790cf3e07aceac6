/*
 * Reads and edits the layers, shells and wrapping of a compound structure that the object owns, by
 * handing each request to the engine's struct. Most of the work runs inside call, with arguments
 * wrapped in ARG arriving as engine values: a layer handle as a Layer, a document as an ADocument.
 * Methods that touch one layer mostly find it through layerAt, which refuses a wrong index.
 * Function, material, deck and wrapping are then written straight into the layer, while a new
 * width or a whole new layer goes through the engine's setLayer.
 */
#include "interface/DB/hosts/CompoundStructure.h"
#include "engine/hosts/CompoundStructure.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"

namespace Vantrel::Tarsil::DB {

using eng::Layer;

// --- one layer

CompoundStructureLayer::CompoundStructureLayer() : Owning(Owner(new Layer)) {}
CompoundStructureLayer::CompoundStructureLayer(double width, MaterialFunctionAssignment function, ElementId materialId)
    : Owning(call(
          [&](ElementId id) {
            return Owner(new Layer{width, id, 0, function});
          },
          ARG(materialId))) {}
// Makes a layer of its own from the other's, so the two handles do not share one.
CompoundStructureLayer::CompoundStructureLayer(const Ref<CompoundStructureLayer>& cs) : Owning(make<Layer>(ARG(cs))) {}

// The accessors name an engine field as a template argument, and get and set do the rest. A new
// plain field needs no more than such a pair.
double CompoundStructureLayer::get_Width() const { return get<&Layer::width>(this); }
void CompoundStructureLayer::set_Width(double width) { set<&Layer::width>(this, ARG(width)); }
MaterialFunctionAssignment CompoundStructureLayer::get_Function() const { return get<&Layer::function>(this); }
void CompoundStructureLayer::set_Function(MaterialFunctionAssignment function) {
  set<&Layer::function>(this, ARG(function));
}
ElementId CompoundStructureLayer::get_MaterialId() const { return get<&Layer::materialId>(this); }
void CompoundStructureLayer::set_MaterialId(ElementId materialId) { set<&Layer::materialId>(this, ARG(materialId)); }
ElementId CompoundStructureLayer::get_DeckProfileId() const { return get<&Layer::deckProfileId>(this); }
void CompoundStructureLayer::set_DeckProfileId(ElementId deckProfileId) {
  set<&Layer::deckProfileId>(this, ARG(deckProfileId));
}
StructDeckEmbeddingType CompoundStructureLayer::get_DeckEmbeddingType() const {
  return get<&Layer::deckEmbedding>(this);
}
void CompoundStructureLayer::set_DeckEmbeddingType(StructDeckEmbeddingType deckEmbeddingType) {
  set<&Layer::deckEmbedding>(this, ARG(deckEmbeddingType));
}
// The same field that ParticipatesInWrapping reads for a layer within a structure.
bool CompoundStructureLayer::get_LayerCapFlag() const { return get<&Layer::wraps>(this); }
void CompoundStructureLayer::set_LayerCapFlag(bool layerCapFlag) { set<&Layer::wraps>(this, ARG(layerCapFlag)); }
// There is no setter: callers can read the number but not choose it.
int CompoundStructureLayer::get_LayerId() const { return get<&Layer::id>(this); }

// --- all of them

Ref<CompoundStructure> CompoundStructure::CreateSimpleCompoundStructure(const Layers& layers) {
  // Only the layers are given, so shells, end caps and the other settings begin with the engine's
  // defaults.
  return call([](auto& list) { return New<CompoundStructure>(Owner(new eng::CompoundStructure{stored(list)})); },
              ARG(layers));
}
Ref<CompoundStructure> CompoundStructure::CreateSingleLayerCompoundStructure(MaterialFunctionAssignment layerFunction,
                                                                             double width, ElementId materialId) {
  return call(
      [&](ElementId id) {
        return CreateSimpleCompoundStructure({New<CompoundStructureLayer>(width, layerFunction, id)});
      },
      ARG(materialId));
}
// Builds the structure as the shorter overload does and sets the height afterwards. If the height
// is refused, the exception leaves before anything is returned.
Ref<CompoundStructure> CompoundStructure::CreateSingleLayerCompoundStructure(double sampleHeight,
                                                                             MaterialFunctionAssignment layerFunction,
                                                                             double width, ElementId materialId) {
  return call(
      [&](ElementId id) {
        const auto made = CreateSingleLayerCompoundStructure(layerFunction, width, id);
        made->set_SampleHeight(sampleHeight);
        return made;
      },
      ARG(materialId));
}
double CompoundStructure::GetMinimumLayerThickness() { return eng::CompoundStructure::kThinnest; }

bool CompoundStructure::get_IsEmpty() const { return get_LayerCount() == 0; }
int CompoundStructure::get_LayerCount() const {
  return call([&] { return int(engine(this).layers.size()); });
}
CompoundStructure::Layers CompoundStructure::GetLayers() const {
  return ref<CompoundStructureLayer, &eng::CompoundStructure::layers>(this);
}
void CompoundStructure::SetLayers(const Layers& layers) { set<&eng::CompoundStructure::setLayers>(this, ARG(layers)); }

// Returns the engine's own layer, not a copy, even for a const structure, so getters and setters
// can share it. The reference holds only while the list of layers stays as it is. With 3 layers, 0
// to 2 are accepted, and an empty structure refuses every index.
static Layer& layerAt(const CompoundStructure* structure, int layerIdx) {
  Arr<Layer>& layers = engine(structure).layers;
  if (layerIdx < 0 || layerIdx >= int(layers.size()))
    throw Exceptions::ArgumentOutOfRangeException("layerIdx", "There is no such layer.");
  return layers[layerIdx];
}
// The index is checked before the engine is asked to change anything, so a refused call leaves the
// structure as it was.
void CompoundStructure::SetLayer(int layerIdx, const Ref<CompoundStructureLayer>& layer) {
  call(
      [&](const Layer& l) {
        layerAt(this, layerIdx);  // refuses a wrong index
        engine(this).setLayer(layerIdx, l);
      },
      ARG(layer));
}
bool CompoundStructure::DeleteLayer(int layerIdx) {
  return call([&] { return engine(this).remove(layerIdx); });
}
double CompoundStructure::GetWidth() const { return get<&eng::CompoundStructure::width>(this); }
double CompoundStructure::GetLayerWidth(int layerIdx) const {
  return call([&] { return layerAt(this, layerIdx).width; });
}
void CompoundStructure::SetLayerWidth(int layerIdx, double width) {
  call([&] {
    // Works on a copy, so the engine's layer still has its old width when setLayer gets the new
    // one. Writing through the reference would bypass setLayer.
    Layer changed = layerAt(this, layerIdx);
    changed.width = width;
    engine(this).setLayer(layerIdx, changed);
  });
}
bool CompoundStructure::CanLayerWidthBeNonZero(int layerIdx) const {
  return call([&] { return !layerAt(this, layerIdx).isMembrane(); });
}
MaterialFunctionAssignment CompoundStructure::GetLayerFunction(int layerIdx) const {
  return call([&] { return layerAt(this, layerIdx).function; });
}
void CompoundStructure::SetLayerFunction(int layerIdx, MaterialFunctionAssignment function) {
  call([&] { layerAt(this, layerIdx).function = function; });
}
ElementId CompoundStructure::GetMaterialId(int layerIdx) const {
  return call([&] { return layerAt(this, layerIdx).materialId; });
}
void CompoundStructure::SetMaterialId(int layerIdx, ElementId materialId) {
  call([&](ElementId id) { layerAt(this, layerIdx).materialId = id; }, ARG(materialId));
}
bool CompoundStructure::IsLayerValid(int layerIdx, const Ref<CompoundStructureLayer>& layer) const {
  return call(
      [&](const Layer& l) {
        // The layer is tried out in a copy of the whole structure, so it is judged among its
        // neighbours and this structure stays unchanged.
        eng::CompoundStructure changed = engine(this);
        layerAt(this, layerIdx);  // refuses a wrong index
        changed.layers[layerIdx] = l;
        return !changed.faultOf(layerIdx);
      },
      ARG(layer));
}
int CompoundStructure::GetPreviousNonZeroLayerIndex(int thisIdx) const {
  return call([&] {
    // Starts one before thisIdx and walks outwards past layers of no width. With widths 0.3, 0,
    // 0.5, index 2 skips layer 1 and gives 0, while index 0 gives -1. Indexes out of range are
    // clamped, not refused: 10 counts as 3 here and starts at layer 2.
    int i = std::clamp(thisIdx, 0, get_LayerCount()) - 1;
    while (i >= 0 && engine(this).layers[i].width == 0) --i;
    return std::max(i, -1);
  });
}
int CompoundStructure::get_VariableLayerIndex() const {
  return call([&] { return engine(this).core.variableLayer; });
}
void CompoundStructure::set_VariableLayerIndex(int variableLayerIndex) {
  call([&] {
    // -1 takes the variable layer away and skips the check; any other number must be the index of
    // a layer.
    if (variableLayerIndex != -1) layerAt(this, variableLayerIndex);
    engine(this).core.variableLayer = variableLayerIndex;
  });
}

bool CompoundStructure::get_HasStructuralDeck() const {
  return call([&] {
    const Arr<Layer>& layers = engine(this).layers;
    // False for a structure without layers.
    return std::any_of(layers.begin(), layers.end(), [](const Layer& l) { return l.isDeck(); });
  });
}
bool CompoundStructure::IsStructuralDeck(int layerIdx) const {
  return call([&] { return layerAt(this, layerIdx).isDeck(); });
}
ElementId CompoundStructure::GetDeckProfileId(int layerIdx) const {
  return call([&] { return layerAt(this, layerIdx).deckProfileId; });
}
void CompoundStructure::SetDeckProfileId(int layerIdx, ElementId profileId) {
  call([&](ElementId id) { layerAt(this, layerIdx).deckProfileId = id; }, ARG(profileId));
}
StructDeckEmbeddingType CompoundStructure::GetDeckEmbeddingType(int layerIdx) const {
  return call([&] { return layerAt(this, layerIdx).deckEmbedding; });
}
void CompoundStructure::SetDeckEmbeddingType(int layerIdx, StructDeckEmbeddingType embedType) {
  call([&] { layerAt(this, layerIdx).deckEmbedding = embedType; });
}
bool CompoundStructure::ParticipatesInWrapping(int layerIdx) const {
  return call([&] { return layerAt(this, layerIdx).wraps; });
}
void CompoundStructure::SetParticipatesInWrapping(int layerIdx, bool participatesInWrapping) {
  call([&] { layerAt(this, layerIdx).wraps = participatesInWrapping; });
}

// --- the core

int CompoundStructure::GetNumberOfShellLayers(ShellLayerType shellLayerType) const {
  return call([&] { return engine(this).shells(shellLayerType); });
}
void CompoundStructure::SetNumberOfShellLayers(ShellLayerType shellLayerType, int numLayers) {
  call([&] {
    // The count may be anything from 0 to the number of layers: with 3 layers, 3 is accepted and 4
    // is refused. The check comes first, so a refused number changes nothing.
    if (numLayers < 0 || numLayers > get_LayerCount())
      throw Exceptions::ArgumentOutOfRangeException("numLayers", "There are not so many layers.");
    engine(this).shells(shellLayerType) = numLayers;
  });
}
bool CompoundStructure::IsCoreLayer(int layerIdx) const {
  // Both ends belong to the core. The index is only compared and not looked up, so one beyond the
  // layers is not refused. If the first lies behind the last, no layer is core.
  return call([&] { return layerIdx >= engine(this).firstOfCore() && layerIdx <= engine(this).lastOfCore(); });
}
int CompoundStructure::GetFirstCoreLayerIndex() const { return get<&eng::CompoundStructure::firstOfCore>(this); }
int CompoundStructure::GetLastCoreLayerIndex() const { return get<&eng::CompoundStructure::lastOfCore>(this); }
int CompoundStructure::GetCoreBoundaryLayerIndex(ShellLayerType shellLayerType) const {
  // Layers count from the outer side, so the exterior shell borders on the first layer of the
  // core. Any other value is taken as the interior.
  return shellLayerType == ShellLayerType::Exterior ? GetFirstCoreLayerIndex() : GetLastCoreLayerIndex();
}
double CompoundStructure::GetOffsetForLocationLine(WallLocationLine wallLocationLine) const {
  return call([&] { return engine(this).offsetOf(wallLocationLine); });
}

EndCapCondition CompoundStructure::get_EndCap() const {
  return call([&] { return engine(this).core.endCap; });
}
void CompoundStructure::set_EndCap(EndCapCondition endCap) {
  call([&] { engine(this).core.endCap = endCap; });
}
// This and the end cap hold for the structure as a whole; whether a single layer takes part is
// kept in the layer.
OpeningWrappingCondition CompoundStructure::get_OpeningWrapping() const {
  return call([&] { return engine(this).core.wrapping; });
}
void CompoundStructure::set_OpeningWrapping(OpeningWrappingCondition wrapping) {
  call([&] { engine(this).core.wrapping = wrapping; });
}

bool CompoundStructure::IsEqual(const Ref<CompoundStructure>& otherStructure) const {
  // Compares the contents, not the handles, so two separately made structures can be equal.
  return call([&](const eng::CompoundStructure& other) { return engine(this) == other; }, ARG(otherStructure));
}
bool CompoundStructure::IsValid(const Ref<Document>& doc, std::map<int, CompoundStructureError>& errMap,
                                std::map<int, int>& twoLayerErrorsMap) const {
  return call(
      [&](const eng::ADocument& document) {
        // The check is finished before either map is touched, so if it throws, both keep what they
        // held. Otherwise their old contents are replaced, not added to.
        eng::CompoundStructure::Faults faults = engine(this).check(document);
        errMap = std::move(faults.byLayer);
        twoLayerErrorsMap = std::move(faults.pairs);
        // The answer rests on errMap alone. Pairs of layers are reported only through the other
        // map, which the caller has to read for itself.
        return errMap.empty();
      },
      ARG(doc));
}

}  // namespace Vantrel::Tarsil::DB
