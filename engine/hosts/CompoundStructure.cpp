#include "engine/hosts/CompoundStructure.h"

namespace Vantrel::Engine {

double CompoundStructure::width() const {
  double sum = 0;
  for (const Layer& l : layers) sum += l.width;
  return sum;
}

bool CompoundStructure::remove(int layer) {
  if (layer < 0 || layer >= int(layers.size())) return false;
  if (layer < firstOfCore()) --core.outerShells;
  else if (layer > lastOfCore()) --core.innerShells;
  if (core.variableLayer == layer) core.variableLayer = -1;
  else if (core.variableLayer > layer) --core.variableLayer;
  Arr<Layer> rest;
  for (int i = 0; i < int(layers.size()); ++i)
    if (i != layer) rest.appendOne(layers[i]);
  layers = std::move(rest);
  return true;
}

double CompoundStructure::offsetOf(WallLocationLine line) const {
  double outside = 0, inside = 0;  // of the core
  for (int i = 0; i < int(layers.size()); ++i)
    if (i < firstOfCore()) outside += layers[i].width;
    else if (i > lastOfCore()) inside += layers[i].width;
  const double half = width() / 2, outer = half - outside, inner = inside - half;
  switch (line) {
    case WallLocationLine::WallCenterline:
      return 0;
    case WallLocationLine::CoreCenterline:
      return (outer + inner) / 2;
    case WallLocationLine::FinishFaceExterior:
      return half;
    case WallLocationLine::FinishFaceInterior:
      return -half;
    case WallLocationLine::CoreExterior:
      return outer;
    case WallLocationLine::CoreInterior:
      return inner;
  }
  throw ArgumentOutOfRangeException("wallLocationLine", "There is no such location line.");
}

CompoundStructure::Errors CompoundStructure::check(const ADocument& document) const {
  using enum CompoundStructureError;
  Errors errors;
  if (core.outerShells < 0 || core.innerShells < 0 || firstOfCore() > lastOfCore()) return {{-1, BadShellsStructure}};
  double thickness = 0;
  for (int i = 0; i < int(layers.size()); ++i) {
    const Layer& l = layers[i];
    const bool merged = l.function == MaterialFunctionAssignment::StructuralDeck &&
                        l.deckEmbedding == StructDeckEmbeddingType::MergeWithLayerAbove;
    const auto missing = [&](ElementId id) { return !(id == ElementId()) && !document.find(id); };
    if (l.isMembrane() && l.width != 0) errors[i] = MembraneTooThick;
    else if (!l.isMembrane() && !merged && l.width < kThinnest)
      errors[i] = i == core.variableLayer ? VarThickLayerCantBeZero : NonmembraneTooThin;
    else if (merged && i == 0) errors[i] = DeckCantBoundAbove;
    else if (missing(l.materialId)) errors[i] = InvalidMaterialId;
    else if (missing(l.deckProfileId)) errors[i] = InvalidProfileId;
    if (i >= firstOfCore() && i <= lastOfCore()) thickness += l.width;
  }
  if (errors.empty() && thickness < kThinnest) errors[-1] = CoreTooThin;
  return errors;
}

}  // namespace Vantrel::Engine
