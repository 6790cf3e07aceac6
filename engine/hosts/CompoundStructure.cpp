/*
 * Computes with the layers of a wall, floor or roof: widths, the place of the core, faults, and
 * the build-up at a given height. A structure is either plain, with widths kept in the layers, or
 * vertical, with regions drawn over the height from which the widths follow. getRegions gives both
 * the same form, so that most questions need one way only. Regions name their layers by index, and
 * the core counts its shells from both ends, so what adds, removes or resizes layers must keep
 * layers, core and regions in step.
 */
#include "engine/hosts/CompoundStructure.h"

namespace Vantrel::Engine {

// The regions are asked when there are any: a layer's own width is that of its widest region, and
// the sum of these may exceed the wall's.
double CompoundStructure::width() const {
  if (isVertical()) return section.regions.width();
  double sum = 0;
  for (const Layer& l : layers) sum += l.width;
  return sum;
}

void CompoundStructure::setLayers(const Arr<Layer>& now) {
  // With another number of layers the indices in the regions would point to the wrong ones, so the
  // regions go, and with them the lists that name them. The core's counts stay; check reports them
  // if they no longer fit.
  if (now.size() != layers.size()) {
    section.regions = {};
    section.atTop.clear(), section.atFoot.clear();
    layers = now;
  } else
    for (int i = 0; i < now.size(); ++i) setLayer(i, now[i]);
}

void CompoundStructure::setLayer(int layer, const Layer& now) {
  const double before = layers[layer].width;
  layers[layer] = now;
  if (!isVertical() || now.width == before) return;
  // In a vertical structure the width comes from the regions. So the old one is put back, and the
  // new one arrives through setRegions, or not at all if no region takes it.
  layers[layer].width = before;
  changeRegions([&](LayerRegions& all) {
    bool any = false;
    // Goes through a copy, as setWidth changes the regions that would otherwise be iterated.
    for (const LayerRegions::Region& r : LayerRegions(all).regions)
      if (r.layer == layer) any |= all.setWidth(r.id, now.width);
    return any;
  });
}

bool CompoundStructure::remove(int layer) {
  if (layer < 0 || layer >= layers.size()) return false;
  Arr<LayerRegions::Region>& regions = section.regions.regions;
  // A region without its layer would have no meaning, so a layer in use stays.
  if (std::any_of(regions.begin(), regions.end(), [&](const auto& r) { return r.layer == layer; })) return false;
  // The indices behind the gap move up by one: without layer 1, a region of layer 3 belongs to
  // layer 2.
  for (LayerRegions::Region& r : regions) r.layer -= r.layer > layer;
  // Asked before the list gets shorter, since lastOfCore counts from its end. Of five layers with
  // one shell on each side the core is 1 to 3; without layer 0 it is 0 to 2.
  if (layer < firstOfCore()) --core.outerShells;
  else if (layer > lastOfCore()) --core.innerShells;
  if (core.variableLayer == layer) core.variableLayer = -1;
  else if (core.variableLayer > layer) --core.variableLayer;
  Arr<Layer> rest;
  for (int i = 0; i < layers.size(); ++i)
    if (i != layer) rest.appendOne(layers[i]);
  layers = std::move(rest);
  return true;
}

double CompoundStructure::offsetOf(WallLocationLine line) const {
  // Distances from the outer and from the inner side to the nearest region of the core. They start
  // at the full width, so that any region can only lower them.
  double outside = width(), inside = width();  // of the core
  const LayerRegions all = getRegions();
  for (const LayerRegions::Region& r : all.regions) {
    if (r.layer < firstOfCore() || r.layer > lastOfCore()) continue;
    outside = std::min(outside, all.getEnvelope(r.id).min.u);
    inside = std::min(inside, width() - all.getEnvelope(r.id).max.u);
  }
  // Now from the middle, outwards positive. Widths 1, 6, 2 with the second as core give half 4.5,
  // outside 1, inside 2: so outer 3.5, inner -2.5, and the core's centre 0.5.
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

// Concrete lies on a deck and fills its ribs: not a membrane, nor another deck.
static bool canHoldDeck(const Arr<Layer>& layers, int layer) {
  return layer >= 0 && !layers[layer].isMembrane() && !layers[layer].isDeck();
}

// The order of the questions decides which fault is named. Membranes and decks that merge are
// answered first, as the least thickness does not apply to them.
std::optional<CompoundStructureError> CompoundStructure::faultOf(int layer) const {
  using enum CompoundStructureError;
  using Usage = Tarsil::DB::CompoundStructureDeckUsage;  // one more than add-ins have a name for
  const Layer& l = layers[layer];
  const Usage usage = l.isDeck() ? Usage(int(l.deckEmbedding)) : Usage::Invalid;
  if (isVertical() && l.width == 0 && !l.isMembrane()) return VerticalUnusedLayer;
  if (l.isMembrane()) return l.width == 0 ? std::nullopt : std::optional(MembraneTooThick);
  if (usage == Usage::MergeWithLayerAbove)
    return canHoldDeck(layers, layer - 1) ? std::nullopt : std::optional(DeckCantBoundAbove);
  if (usage == Usage::MergeWithLayerBelow) return DeckCantBoundBelow;
  if (l.width >= kThinnest) return {};
  if (layer == core.variableLayer) return VarThickLayerCantBeZero;
  if (l.width == 0) return NonmembraneTooThin;
  // A width of 0.001 is below 1/384: in the first or last layer it is ThinOuterLayer, between them
  // LayerTooThin.
  return layer == 0 || layer == layers.size() - 1 ? ThinOuterLayer : LayerTooThin;
}

// Away from the core, no layer carries more than the one that it lies on. Membranes may lie anywhere.
static void checkShells(const CompoundStructure& all, CompoundStructure::Faults& faults) {
  const Arr<Layer>& layers = all.layers;
  const auto rankOf = [&](int layer) {  // from what carries to what is seen; 0: it has none
    using enum MaterialFunctionAssignment;
    const int function = int(layers[layer].isDeck() ? Structure : layers[layer].function);
    return function >= int(Structure) && function <= int(Finish2) ? function : 0;
  };
  // Goes from the core to the outside. Layers without a rank are passed over, so two that a
  // membrane parts are still compared.
  const auto checkSide = [&](int first, int end, int outwards) {
    int below = -1;
    for (int i = first; i != end; i += outwards) {
      if (!rankOf(i)) continue;
      if (below >= 0 && rankOf(i) < rankOf(below)) {
        faults.byLayer.emplace(i, CompoundStructureError::BadShellOrder);
        faults.pairs.emplace(i, below);
      }
      // The next one is compared with this layer even if it was at fault. Ranks 1, 4, 2, 3 give
      // one fault, the 2 paired with the 4.
      below = i;
    }
  };
  checkSide(all.firstOfCore() - 1, -1, -1);
  checkSide(all.lastOfCore() + 1, layers.size(), 1);
}

CompoundStructure::Faults CompoundStructure::check(const ADocument& document) const {
  using enum CompoundStructureError;
  // First, and alone: the loops below index layers by the bounds of the core. This also catches an
  // empty list, where the last of the core is -1.
  if (core.outerShells < 0 || core.innerShells < 0 || firstOfCore() > lastOfCore())
    return {{{-1, BadShellsStructure}}, {}};
  Faults faults;
  const auto isMaterial = [&](ElementId id) {
    const Element* e = document.find(id);
    return id == ElementId() || (e && e->canBeValueOf(id, Tarsil::DB::ParameterType::Material));
  };
  const auto isProfile = [&](ElementId id) {
    const Element* e = document.find(id);
    return e && e->getCategoryId() == BuiltInCategory::OST_ProfileFamilies;
  };
  double thickness = 0;  // of the core
  for (int i = 0; i < layers.size(); ++i) {
    // A layer's own fault is set here; the later checks use emplace, which keeps what is there. So
    // each layer reports the first fault found.
    if (const auto fault = faultOf(i)) faults.byLayer[i] = *fault;
    else if (!isMaterial(layers[i].materialId)) faults.byLayer[i] = InvalidMaterialId;
    else if (const ElementId deck = layers[i].deckProfileId; !(deck == ElementId()) && !isProfile(deck))
      faults.byLayer[i] = InvalidProfileId;
    if (i >= firstOfCore() && i <= lastOfCore()) thickness += layers[i].width;
  }
  checkShells(*this, faults);
  if (isVertical()) checkRegions(faults);
  for (const WallSweepInfo& s : section.sweeps)
    if (!isProfile(s.profileId)) faults.byLayer.emplace(-1, InvalidProfileId);
  // Only when nothing else is wrong. A core of one membrane gets here: it has no fault of its own,
  // but a thickness of 0.
  if (faults.empty() && thickness < kThinnest) faults.byLayer[-1] = CoreTooThin;
  return faults;
}

// From the outer side to the inner, layers follow each other at every height as they do in their list.
void CompoundStructure::checkRegions(Faults& faults) const {
  using enum CompoundStructureError;
  const LayerRegions& all = section.regions;
  for (int row = 0; row < all.rows(); ++row)
    for (int column = 1; column < all.columns(); ++column) {
      const int outer = all.layerOf(all.at(column - 1, row)), inner = all.layerOf(all.at(column, row));
      // The same layer on both sides of a border, or a later one on the inner side, is as it
      // should be. Layers 0, 2, 1 across a row fault layer 2 and pair it with 1.
      if (outer <= inner) continue;
      const bool beforeCore = inner<firstOfCore(), behindCore = outer> lastOfCore();
      const bool isMembrane = layers[outer].isMembrane() || layers[inner].isMembrane();
      faults.byLayer.emplace(outer, isMembrane   ? VerticalWrongOrderMembrane
                                    : beforeCore ? VerticalWrongOrderCoreExterior
                                    : behindCore ? VerticalWrongOrderCoreInterior
                                                 : VerticalWrongOrderLayer);
      faults.pairs.emplace(outer, inner);
    }
  // Counts the unbroken runs of regions that reach beyond the wall in one row. Reaching, not,
  // reaching makes two and is refused; none at all is fine.
  const auto areTogether = [&](const Arr<int>& reaching, int row) {
    int stretches = 0;
    bool before = false;
    for (int column = 0; column < all.columns(); ++column) {
      const bool reaches = isInArr(reaching, all.at(column, row));
      stretches += reaches && !before;
      before = reaches;
    }
    return stretches <= 1;
  };
  if (!areTogether(section.atTop, all.rows() - 1)) faults.byLayer.emplace(-1, ExtensibleRegionsNotContiguousAlongTop);
  if (!areTogether(section.atFoot, 0)) faults.byLayer.emplace(-1, ExtensibleRegionsNotContiguousAlongBottom);
}

// --- over the height

LayerRegions CompoundStructure::getRegions() const {
  if (isVertical()) return section.regions;
  LayerRegions all;
  all.up = {0, section.sampleHeight};
  // Layers of no width get no region, but the others keep their index in the layer list, so a
  // region's layer can be used for both.
  for (int i = 0; i < layers.size(); ++i)
    if (layers[i].width > 0) all.addRegion(layers[i].width, i);
  return all;
}

// A layer that no region uses ends with width 0, which faultOf reports unless it is a membrane.
void CompoundStructure::setRegions(LayerRegions now) {
  for (int i = 0; i < layers.size(); ++i) {  // a layer is as wide as the widest of its regions
    layers[i].width = 0;
    for (const LayerRegions::Region& r : now.regions)
      if (r.layer == i)
        layers[i].width = std::max(layers[i].width, now.getEnvelope(r.id).max.u - now.getEnvelope(r.id).min.u);
  }
  const auto isGone = [&](int region) { return !now.has(region); };
  section.atTop.removeIf(isGone), section.atFoot.removeIf(isGone);
  // Moved last, as isGone still looks into it.
  section.regions = std::move(now);
}

bool CompoundStructure::isHomogeneous() const {
  const LayerRegions all = getRegions();
  for (int row = 1; row < all.rows(); ++row)
    for (int column = 0; column < all.columns(); ++column)
      if (all.layerOf(all.at(column, row)) != all.layerOf(all.at(column, 0))) return false;
  return true;
}

void CompoundStructure::setSampleHeight(double height) {
  if (isVertical()) section.regions = section.regions.inWall(height, section.cutoff);
  // Compared with the old sample height, so that is set after it. A cutoff at the top goes along:
  // 10 of 10 becomes 12 of 12. One below it stays, but not above the wall: 6 becomes 4 at a height
  // of 4.
  section.cutoff = section.cutoff >= section.sampleHeight ? height : std::min(section.cutoff, height);
  section.sampleHeight = height;
}

// What a wall of the given height consists of at one height, as a plain structure. Sweeps and
// regions are left out.
CompoundStructure CompoundStructure::at(double height, double wallHeight) const {
  CompoundStructure plain{layers, core, {}};
  plain.section.sampleHeight = plain.section.cutoff = section.sampleHeight;
  if (!isVertical()) return plain;
  const LayerRegions wall = section.regions.inWall(wallHeight, section.cutoff);
  if (wall.rows() == 0) return plain;  // so low a wall has room for none of them
  const int row = wall.rowAt(height);
  // The widths so far are those of the widest regions. They are summed anew from the columns of
  // this row, as a layer may cover several.
  for (Layer& l : plain.layers) l.width = 0;
  for (int column = 0; column < wall.columns(); ++column)
    plain.layers[wall.layerOf(wall.at(column, row))].width += wall.across[column + 1] - wall.across[column];
  // From the end, so that the indices still to come mean the same in both lists. Membranes stay,
  // though they have no width; remove keeps the core in step.
  for (int i = layers.size() - 1; i >= 0; --i)
    if (plain.layers[i].width == 0 && !layers[i].isMembrane()) plain.remove(i);
  return plain;
}

}  // namespace Vantrel::Engine
