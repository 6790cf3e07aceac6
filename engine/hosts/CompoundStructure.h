// The layers of a wall, floor or roof, from the outer side to the inner, with the core in their middle. A plain value.
#pragma once
#include <map>
#include <tuple>
#include "engine/document/ADocument.h"
#include "engine/geometry/vec.h"
#include "runtime/Walls.h"

namespace Vantrel::Engine {

using Tarsil::DB::CompoundStructureError, Tarsil::DB::EndCapCondition, Tarsil::DB::MaterialFunctionAssignment,
    Tarsil::DB::OpeningWrappingCondition, Tarsil::DB::ShellLayerType, Tarsil::DB::StructDeckEmbeddingType,
    Tarsil::DB::WallLocationLine;

struct Layer {
  double width = 0;
  ElementId materialId{};
  int id = 0;  // lasts, and names the layer's faces; given by the type
  MaterialFunctionAssignment function = MaterialFunctionAssignment::Structure;
  ElementId deckProfileId{};
  StructDeckEmbeddingType deckEmbedding = StructDeckEmbeddingType::Invalid;
  bool wraps = true;  // around ends and into openings
  static constexpr auto members() {
    return std::tuple(&Layer::width, &Layer::materialId, &Layer::id, &Layer::function, &Layer::deckProfileId,
                      &Layer::deckEmbedding, &Layer::wraps);
  }
  bool operator==(const Layer&) const = default;
  bool isPossible() const { return width >= 0 && width <= geo::kFarthest; }
  bool isMembrane() const { return function == MaterialFunctionAssignment::Membrane; }
  bool isDeck() const { return function == MaterialFunctionAssignment::StructuralDeck; }
};

struct Core {                            // what is said of the layers together
  int outerShells = 0, innerShells = 0;  // layers outside and inside of the core
  EndCapCondition endCap = EndCapCondition::None;
  OpeningWrappingCondition wrapping = OpeningWrappingCondition::None;
  int variableLayer = -1;  // of varying thickness; none
  bool operator==(const Core&) const = default;
  static constexpr auto members() {
    return std::tuple(&Core::outerShells, &Core::innerShells, &Core::endCap, &Core::wrapping, &Core::variableLayer);
  }
};

struct CompoundStructure {
  static constexpr double kThinnest = 1.0 / 384;  // 1/32 inch
  Arr<Layer> layers;
  Core core;

  double width() const;
  int& shells(ShellLayerType side) { return side == ShellLayerType::Exterior ? core.outerShells : core.innerShells; }
  int firstOfCore() const { return core.outerShells; }
  int lastOfCore() const { return int(layers.size()) - 1 - core.innerShells; }
  bool remove(int layer);
  double offsetOf(WallLocationLine line) const;  // from the middle, outwards
  using Errors = std::map<int, CompoundStructureError>;
  std::optional<CompoundStructureError> faultOf(int layer) const;  // in any document
  Errors check(const ADocument& document) const;                   // by layer; -1: of the whole
  bool operator==(const CompoundStructure& o) const {
    return core == o.core && std::equal(layers.begin(), layers.end(), o.layers.begin(), o.layers.end());
  }
};

}  // namespace Vantrel::Engine
