// The types and materials of what is imported: those that the document has, where they fit.
#include <algorithm>
#include <cmath>
#include "engine/document/names.h"
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"
#include "engine/hosts/HostObjAttr.h"
#include "engine/ifcexchange/IFCDoorWindowInfo.h"
#include "engine/ifcimport/IFCImporter.h"
#include "engine/materials/MaterialElem.h"
#include "engine/templates/RoundLengths.h"

namespace Vantrel::Engine {

std::string usableName(std::string name) {
  for (char& c : name)
    if (hasProhibitedChars(std::string(1, c))) c = '-';
  return trimmed(name);
}

ElementId IFCImporter::materialOf(const IFCAnyHandle& material) {
  if (!from.file.isA(material, "IfcMaterial")) return {};
  const auto [known, isNew] = materials_.try_emplace(material);
  const std::string name = isNew ? usableName(from.textOf(material, "Name")) : "";
  if (!name.empty()) {
    const MaterialElem* own = MaterialElem::find(document, name);
    known->second = own ? own->id() : MaterialElem::create(document, name);
    if (!own) unpainted_.insert(known->second);
  }
  return document.find(known->second) ? known->second : ElementId();
}

// A body has the colour of what it mostly consists of.
void IFCImporter::importColors() {
  for (const auto& [product, made] : made_) {
    const Element* e = document.find(made);
    const auto* type = e ? document.find<HostObjAttr>(e->typeId) : nullptr;
    if (!type || type->layers.empty() || unpainted_.empty()) continue;
    const Layer& thickest = *std::ranges::max_element(type->layers, {}, &Layer::width);
    const auto* material = unpainted_.contains(thickest.materialId) ? document.find<MaterialElem>(thickest.materialId)
                                                                    : nullptr;
    if (!material) continue;
    attempt([&] {
      const auto look = from.getLookOf(product);
      if (!look) return ElementId();
      document.edit(*material)->color = look->color;
      unpainted_.erase(material->id());
      return material->id();
    });
  }
}

static std::string keyOf(const std::string& kind, const std::string& name, const Arr<Layer>& layers) {
  std::string key = kind + "\n" + name;
  for (const Layer& l : layers)
    key += "\n" + std::to_string(std::lround(l.width * 1e5)) + " " + std::to_string(l.materialId.get_IntegerValue());
  return key;
}

const HostObjAttr& IFCImporter::typeOf(const ARuntimeClass& kind, const IFCAnyHandle& product, double thickness,
                                       const char* otherwise) {
  IFCFileOwner& file = from.file;
  IFCAnyHandle material = from.getMaterial(product);
  if (file.isA(material, "IfcMaterialLayerSetUsage")) material = file.getHandle(material, "ForLayerSet");
  Arr<Layer> layers;
  double whole = 0;
  std::string name;
  if (file.isA(material, "IfcMaterialLayerSet")) {
    name = usableName(from.textOf(material, "LayerSetName"));
    for (const IFCAnyHandle& layer : file.getHandles(material, "MaterialLayers")) {
      layers.appendOne(
          {from.lengthOf(layer, "LayerThickness").value_or(0), materialOf(file.getHandle(layer, "Material"))});
      whole += layers.last().width;
    }
  }
  if (layers.empty() || std::abs(whole - thickness) > 0.005)  // the body holds: it is what everybody sees
    layers = {Layer{thickness, layers.size() == 1 ? layers[0].materialId : materialOf(material)}};
  if (name.empty()) name = usableName(from.textOf(from.getType(product), "Name"));
  if (name.empty()) name = RoundLengths{Tarsil::DB::DisplayUnit::METRIC}.name(otherwise, {thickness});

  if (types_.empty())
    document.elements().each(classOf<HostObjAttr>(), [&](const Element& e) {
      const auto& type = static_cast<const HostObjAttr&>(e);
      types_[keyOf(e.getRuntimeClass().name, type.name, type.layers)] = e.id();
    });
  ElementId& known = types_[keyOf(kind.name, name, layers)];
  if (const auto* type = document.find<HostObjAttr>(known)) return *type;
  const Edit<Element> made = document.add(kind);
  const auto& type = static_cast<const HostObjAttr&>(*made);
  document.edit(type)->layers = layers;
  document.edit(type)->name = name;
  makeNameUnique(type);
  known = type.id();
  return type;
}

// --- doors, windows and columns

// "SINGLE_SWING_LEFT"
bool opensAs(const FamilySymbol& type, bool isMirrored, std::string operation) {
  std::erase(operation, '_');
  std::string own = nameOf(operationOf(type, isMirrored));
  for (char& c : own) c = char(std::toupper(c));
  return own == operation;
}

const FamilySymbol* IFCImporter::symbolOf(BuiltInCategory category, const std::string& operation, double width,
                                          double height) {
  const FamilySymbol* like = nullptr;
  int best = -1;
  document.elements().each(classOf<FamilySymbol>(), [&](const Element& e) {
    const auto& type = static_cast<const FamilySymbol&>(e);
    if (!(type.getCategoryId() == ElementId(category))) return;
    const bool isSized = std::abs(type.width - width) < 0.005 && std::abs(type.height - height) < 0.005;
    const int fit = 2 * (opensAs(type, false, operation) || opensAs(type, true, operation)) + isSized;
    if (fit > best) best = fit, like = &type;
  });
  if (!like || best % 2 == 1) return like;
  const std::string name = RoundLengths{Tarsil::DB::DisplayUnit::METRIC}.name("", {width, height});
  const auto& type = document.at<FamilySymbol>(like->createIdenticalAndAddNamed(document, name));
  makeNameUnique(type);
  document.edit(type)->width = width;
  document.edit(type)->height = height;
  return &type;
}

const FamilySymbol* IFCImporter::columnOf(bool isRound, double width, double depth) {
  using Measures = std::vector<std::pair<ElementId, double>>;
  const FamilySymbol* like = nullptr;
  Measures measures;  // that a new type needs; none: there is one
  document.elements().each(classOf<FamilySymbol>(), [&](const Element& e) {
    const auto& type = static_cast<const FamilySymbol&>(e);
    if (!(type.getCategoryId() == ElementId(BuiltInCategory::OST_Columns)) || (like && measures.empty())) return;
    const Family& family = document.at<Family>(type.familyId);
    const Measures own = isRound ? Measures{{family.findParam("Diameter"), width}}
                                 : Measures{{family.findParam("Width"), width}, {family.findParam("Depth"), depth}};
    if (std::ranges::any_of(own, [](const auto& measure) { return measure.first == ElementId(); })) return;
    const bool fits = std::ranges::all_of(own, [&](const auto& measure) {
      const ParameterValue value = type.getValue(measure.first);
      const auto* length = std::get_if<double>(&value);
      return length && std::abs(*length - measure.second) < 0.005;
    });
    if (!like || fits) like = &type, measures = fits ? Measures() : own;
  });
  if (!like || measures.empty()) return like;
  const std::string name = RoundLengths{Tarsil::DB::DisplayUnit::METRIC}.name("", {width, depth});
  const auto& type = document.at<FamilySymbol>(like->createIdenticalAndAddNamed(document, name));
  makeNameUnique(type);
  for (const auto& [id, length] : measures) type.setValue(id, length);
  return &type;
}

}  // namespace Vantrel::Engine
