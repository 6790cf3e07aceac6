// The layers of a wall, floor or roof, from the outer side to the inner, with the core in their middle. A plain value.
#pragma once
#include <map>
#include <tuple>
#include "engine/document/ADocument.h"
#include "engine/geometry/vec.h"
#include "engine/hosts/LayerRegions.h"
#include "engine/hosts/WallSweepInfo.h"
#include "runtime/enumerations/Walls.h"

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

struct Section {                // what changes over the height of walls
  LayerRegions regions{};       // none: each layer is as high as the wall
  double sampleHeight = 10;     // of the wall that the regions are drawn in
  double cutoff = 10;           // borders above it keep their distance to the top of a higher wall
  Arr<int> atTop{}, atFoot{};   // regions that may reach beyond the wall there
  Arr<WallSweepInfo> sweeps{};  // of every wall of the type
  int lastSweep = 0;            // numbers are not used again
  bool operator==(const Section&) const = default;
  static constexpr auto members() {
    return std::tuple(&Section::regions, &Section::sampleHeight, &Section::cutoff, &Section::atTop, &Section::atFoot,
                      &Section::sweeps, &Section::lastSweep);
  }
};

struct CompoundStructure {
  static constexpr double kThinnest = 1.0 / 384;  // 1/32 inch
  Arr<Layer> layers{};
  Core core{};
  Section section{};

  double width() const;
  int& shells(ShellLayerType side) { return side == ShellLayerType::Exterior ? core.outerShells : core.innerShells; }
  int firstOfCore() const { return core.outerShells; }
  int lastOfCore() const { return layers.size() - 1 - core.innerShells; }
  void setLayers(const Arr<Layer>& now);  // regions stay while there are as many layers
  void setLayer(int layer, const Layer& now);
  bool remove(int layer);                        // false: there is none, or regions need it
  double offsetOf(WallLocationLine line) const;  // from the middle, outwards

  // What is wrong, by layer; -1 stands for the whole. Pairs are layers that lie in the wrong order.
  struct Faults {
    std::map<int, CompoundStructureError> byLayer;
    std::map<int, int> pairs;
    bool empty() const { return byLayer.empty(); }
  };
  std::optional<CompoundStructureError> faultOf(int layer) const;  // in any document
  Faults check(const ADocument& document) const;

  // --- over the height

  bool isVertical() const { return !section.regions.isEmpty(); }
  bool isHomogeneous() const;       // the same layers at every height
  LayerRegions getRegions() const;  // of plain layers, too: one for each that is not a membrane
  // Changes the regions, and the layers' widths with them. F says whether it did anything.
  template<class F> auto changeRegions(F change) {
    LayerRegions changed = getRegions();
    const auto result = change(changed);
    if (result) setRegions(std::move(changed));
    return result;
  }
  void setSampleHeight(double height);
  CompoundStructure at(double height, double wallHeight) const;  // plain layers
  bool operator==(const CompoundStructure&) const = default;
private:
  void setRegions(LayerRegions now);
  void checkRegions(Faults& faults) const;
};

}  // namespace Vantrel::Engine
