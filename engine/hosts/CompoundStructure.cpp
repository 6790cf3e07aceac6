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

std::optional<CompoundStructureError> CompoundStructure::faultOf(int layer) const {
  using enum CompoundStructureError;
  const Layer& l = layers[layer];
  const bool merged = l.isDeck() && l.deckEmbedding == StructDeckEmbeddingType::MergeWithLayerAbove;
  if (l.isMembrane()) return l.width == 0 ? std::nullopt : std::optional(MembraneTooThick);
  if (merged) return layer > 0 ? std::nullopt : std::optional(DeckCantBoundAbove);
  if (l.width >= kThinnest) return {};
  return layer == core.variableLayer ? VarThickLayerCantBeZero : NonmembraneTooThin;
}

CompoundStructure::Errors CompoundStructure::check(const ADocument& document) const {
  using enum CompoundStructureError;
  Errors errors;
  if (core.outerShells < 0 || core.innerShells < 0 || firstOfCore() > lastOfCore()) return {{-1, BadShellsStructure}};
  const auto missing = [&](ElementId id) { return !(id == ElementId()) && !document.find(id); };
  double thickness = 0;  // of the core
  for (int i = 0; i < int(layers.size()); ++i) {
    if (const auto fault = faultOf(i)) errors[i] = *fault;
    else if (missing(layers[i].materialId)) errors[i] = InvalidMaterialId;
    else if (missing(layers[i].deckProfileId)) errors[i] = InvalidProfileId;
    if (i >= firstOfCore() && i <= lastOfCore()) thickness += layers[i].width;
  }
  if (errors.empty() && thickness < kThinnest) errors[-1] = CoreTooThin;
  return errors;
}

}  // namespace Vantrel::Engine
