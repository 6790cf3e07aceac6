/*
 * Finds or makes the types and materials that imported elements need, and remembers them under
 * what the file says of them. Layered types are matched by class, name and layers, curtain walls
 * by a score that called compares. What the document has is preferred, and new types are made
 * where nothing fits. Remembered types are looked up in the document before they are used again,
 * because a failed attempt can have rolled them back.
 */
#include "engine/ifcimport/IFCTypes.h"
#include <algorithm>
#include <cmath>
#include "engine/curtains/CurtainWallType.h"
#include "engine/hosts/HostObjAttr.h"
#include "engine/ifcfile/faces.h"
#include "engine/ifcfile/regions.h"
#include "engine/ifcimport/typeNames.h"
#include "engine/materials/MaterialElem.h"
#include "engine/slabs/Floor.h"
#include "engine/templates/RoundLengths.h"
#include "engine/units/UnitsElem.h"

namespace Vantrel::Engine {

// Two texts of the file can come to the same usable name; the second then finds the material of
// the first. Materials that the document had do not enter unpainted_, so isUnpainted tells callers
// to leave their colours. A text without a usable name gives an invalid id.
ElementId IFCTypes::materialCalled(const std::string& told) {
  const auto [known, isNew] = materials_.try_emplace(told);
  const std::string name = isNew ? usableName(told) : "";
  if (!name.empty()) {
    const MaterialElem* own = MaterialElem::find(document_, name);
    known->second = own ? own->id() : MaterialElem::create(document_, name);
    if (!own) unpainted_.insert(known->second);
  }
  return document_.find(known->second) ? known->second : ElementId();
}
ElementId IFCTypes::materialOf(const IFCAnyHandle& material) { return materialCalled(from_.substanceOf(material)); }

// The thickest layer speaks for the whole: of widths 0.04, 0.5 and 0.04 it is the second, and of
// equal ones the first. Without layers this looks up what the file names, and makes no material.
ElementId IFCTypes::findMaterialOf(const IFCAnyHandle& product, const Element& made) const {
  const auto* type = document_.find<HostObjAttr>(made.typeId);
  if (type && !type->layers.empty()) return std::ranges::max_element(type->layers, {}, &Layer::width)->materialId;
  const auto known = materials_.find(from_.getSubstance(product));
  return known == materials_.end() ? ElementId() : known->second;
}

void IFCTypes::paint(ElementId material, std::uint32_t color) {
  document_.edit(document_.at<MaterialElem>(material))->color = color;
  unpainted_.erase(material);
}

// What programs write with few digits is no other type.
static long roughly(double feet) { return std::lround(feet * kFoot * 4e4); }

// The order of the layers counts, and widths are rounded, so that tiny differences still give the
// same key.
static std::string keyOf(const std::string& kind, const std::string& name, const Arr<Layer>& layers) {
  std::string key = kind + "\n" + name;
  for (const Layer& l : layers)
    key += "\n" + std::to_string(roughly(l.width)) + " " + std::to_string(l.materialId.get_IntegerValue());
  return key;
}

constexpr const char* kFooting = " on the ground";
// Footings and other floors share a class, so the suffix keeps them apart. layered must build its
// keys with the same suffix, or it would not find the types of the document.
static std::string kindOf(const HostObjAttr& type) {
  const auto* floor = cast<FloorAttributes>(&type);
  return type.getRuntimeClass().name + (floor && floor->isFooting ? kFooting : "");
}

// Parts with bodies of their own, from above, or as the file has them.
Arr<Layer> IFCTypes::layersShown(const IFCHandles& parts) {
  // The width of a part is its volume by its largest face: 4 by 3 by 0.2 gives 2.4 / 12 = 0.2. A
  // part without a body has no such face and is skipped, which also avoids a division by zero.
  std::vector<std::pair<double, Layer>> all;  // by their heights
  for (const IFCAnyHandle& part : parts) {
    const IFCBody body = from_.file.isA(part, "IfcBuildingElementPart") ? from_.getCutBody(part) : IFCBody();
    double largest = 0;
    Interval height;
    for (const IFCFace& face : body.faces) largest = std::max(largest, length(areaVector(face)));
    for (const geo::Vec p : body.points) height.add(p.z);
    if (largest > 0)
      all.push_back({height.middle(), {std::abs(volumeOf(body.faces)) / largest, materialOf(from_.getMaterial(part))}});
  }
  // Highest first. Heights are rounded and the sort is stable, so parts side by side, as in an
  // upright wall, keep the order of the file.
  std::ranges::stable_sort(all, std::greater(), [](const auto& l) { return std::lround(l.first / kRounded); });
  Arr<Layer> layers;
  for (const auto& [height, layer] : all) layers.appendOne(layer);
  return layers;
}

const HostObjAttr& IFCTypes::layered(const ARuntimeClass& kind, const IFCAnyHandle& product, double thickness,
                                     const char* otherwise, bool isFooting) {
  IFCFileOwner& file = from_.file;
  IFCAnyHandle material = from_.getMaterial(product);
  if (file.isA(material, "IfcMaterialLayerSetUsage")) material = file.getHandle(material, "ForLayerSet");
  const std::string typeName = nameOfType(from_, product);
  // This reference stays good while the map grows, and is filled at the end for the next product
  // with the same material, type name and thickness.
  ElementId& before = bySets_[{
      material, kind.name + (isFooting ? kFooting : "") + "\n" + typeName + "\n" + std::to_string(roughly(thickness))}];
  const IFCHandles parts = material.hasValue() ? IFCHandles() : from_.getParts(product);
  // Products with parts may differ though their keys are the same, so their layers are read anew.
  if (const auto* type = document_.find<HostObjAttr>(before); type && parts.empty()) return *type;
  Arr<Layer> layers = layersShown(parts);
  double whole = 0;
  for (const Layer& l : layers) whole += l.width;
  std::string name;
  if (file.isA(material, "IfcMaterialLayerSet")) {
    name = usableName(from_.textOf(material, "LayerSetName"));
    for (const IFCAnyHandle& layer : file.getHandles(material, "MaterialLayers")) {
      layers.appendOne(
          {from_.lengthOf(layer, "LayerThickness").value_or(0), materialOf(file.getHandle(layer, "Material"))});
      whole += layers.last().width;
    }
  }
  // Layers of 0.5 and 0.1 make 0.6; for a body of 0.65 they give way to one layer of 0.65. A
  // single layer hands its material on, while several leave it to what the material of the product
  // says.
  if (layers.empty() || std::abs(whole - thickness) > 0.005)  // the body holds: it is what everybody sees
    layers = {Layer{thickness, layers.size() == 1 ? layers[0].materialId : materialOf(material)}};
  if (name.empty()) name = typeName;
  if (name.empty()) name = RoundLengths{getAUnits(document_).system}.name(otherwise, {thickness});

  // Done on first use, so that types which the document already has are found by the same keys as
  // new ones.
  if (layers_.empty())
    document_.each<HostObjAttr>(
        [&](const HostObjAttr& type) { layers_[keyOf(kindOf(type), type.name, type.layers)] = type.id(); });
  ElementId& known = layers_[keyOf(kind.name + (isFooting ? kFooting : ""), name, layers)];
  if (const auto* type = document_.find<HostObjAttr>(known)) return before = known, *type;
  const Edit<Element> made = document_.add(kind);
  const auto& type = static_cast<const HostObjAttr&>(*made);
  if (const auto* floor = cast<FloorAttributes>(&type)) document_.edit(*floor)->isFooting = isFooting;
  document_.edit(type)->layers = layers;
  takeName(type, name);
  // The key holds the name that was asked for, so the type is found again even if takeName had to
  // give it another.
  before = known = type.id();
  return type;
}

// Copies that were made for this name come first, as the document may call them otherwise. Then a
// suitable type of that name wins even over one with a higher score.
const ElementType* IFCTypes::called(const ARuntimeClass& kind, const std::string& name,
                                    FunctionRef<int(const ElementType&)> suits,
                                    FunctionRef<void(const ElementType&)> shape) {
  std::vector<ElementId>& copies = copies_[{&kind, name}];
  for (const ElementId id : copies)
    if (const auto* type = document_.find<ElementType>(id); type && suits(*type) >= 0) return type;
  const ElementType *named = nullptr, *best = nullptr;
  int most = -1;
  document_.elements().each(kind, [&](const Element& e) {
    const auto& type = static_cast<const ElementType&>(e);
    const int fit = suits(type);
    // Starting at -1 keeps out types that do not suit. Of equal scores the first stays: 1, 3, 3
    // gives the second type.
    if (fit > most) most = fit, best = &type;
    if (fit >= 0 && !named && type.name == name) named = &type;
  });
  if (named || !best || name.empty()) return named ? named : best;
  const auto& made = document_.at<ElementType>(copyAs(*best, name, NewName::OfKind));
  shape(made);
  copies.push_back(made.id());
  return &made;
}

// What walls of one name in a file have in common. Its own lines may lie elsewhere than there: hands can move them.
const CurtainWallType* IFCTypes::curtain(const IFCAnyHandle& product, bool hasBars) {
  enum { isPlain = 1, fits = 2 };
  // Bars as wanted give 2 and a type without lines of its own gives 1, so bars weigh more. No
  // score is below 0, so each type suits somehow.
  const auto suits = [&](const CurtainWallType& type) {
    constexpr auto kNone = LineLayout().spacing;
    const CurtainRules& rules = type.rules;
    return isPlain * (rules.u.spacing == kNone && rules.v.spacing == kNone) +
           fits * (rules.furniture.hasMullions() == hasBars);
  };
  const auto shape = [&](const CurtainWallType& made) {
    const auto type = document_.edit(made);
    type->rules.u = type->rules.v = {};
    if (!hasBars) type->rules.furniture.u = type->rules.furniture.v = {};
  };
  const std::string name = nameOfType(from_, product);
  const auto* type = called<CurtainWallType>(name, suits, shape);
  // Without a name in the file, called gives the best type unchanged. If that scores less than 3,
  // the next call asks under a name of our own, so that a copy is shaped and not the type of the
  // document.
  if (!type || !name.empty() || suits(*type) == isPlain + fits) return type;
  return called<CurtainWallType>(hasBars ? "Curtain wall with mullions" : "Curtain wall", suits, shape);
}

}  // namespace Vantrel::Engine
