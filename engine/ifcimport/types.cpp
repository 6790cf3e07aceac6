// The types and materials of what is imported: those that the document has, where they fit.
#include <algorithm>
#include <cmath>
#include "engine/curtains/systemFamilies.h"
#include "engine/document/findNamed.h"
#include "engine/document/names.h"
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"
#include "engine/hosts/HostObjAttr.h"
#include "engine/hosts/Insert.h"
#include "engine/ifcexchange/IFCDoorWindowInfo.h"
#include "engine/ifcimport/IFCImporter.h"
#include "engine/ifcimport/inserts.h"
#include "engine/ifcplans/CurtainPlan.h"
#include "engine/materials/MaterialElem.h"
#include "engine/parameters/parameters.h"
#include "engine/slabs/Floor.h"
#include "engine/templates/RoundLengths.h"
#include "engine/units/UnitsElem.h"

namespace Vantrel::Engine {

// The whole name is asked first, and single characters only if something in it is prohibited. Each
// such character becomes a dash of its own, so the length stays until the ends are trimmed.
std::string usableName(std::string name) {
  if (hasProhibitedChars(name))
    for (char& c : name)
      if (hasProhibitedChars(std::string(1, c))) c = '-';
  return trimmed(name);
}

// "900 x 2100" is a measure: another one beside it is "900 x 2100 2".
void tellApart(const Element& e) {
  // The number is added only if the name is taken, so the first type of these measures keeps it as
  // it is.
  const std::string name = e.getName();
  const bool endsWithDigit = !name.empty() && name.back() >= '0' && name.back() <= '9';
  if (endsWithDigit && !isNameFree(e, name)) assignName(e, name + " 2");
  makeNameUnique(e);
}

// Three outcomes: the name is free and simply taken; an unused element has it and is renamed; or a
// used one has it, and then it is the new element that tellApart renames.
void takeName(const Element& made, const std::string& name) {
  const ADocument& document = made.document();
  // Only an element of exactly the same class can be asked to give way, and the new one does not
  // count as its own rival.
  const Element* owner = findNamed(document, made.getRuntimeClass(), name, [&](const Element& e) {
    return &e != &made && &e.getRuntimeClass() == &made.getRuntimeClass();
  });
  const auto isUsed = [&](const Element& type) { return !document.users<&Element::typeId>(type.id()).empty(); };
  bool isFree = owner && !isUsed(*owner);
  if (cast<Family>(owner))
    for (const FamilySymbol* type : document.users<&FamilySymbol::familyId>(owner->id())) isFree &= !isUsed(*type);
  // The old name must be changed before the new element gets it, or tellApart would find it taken.
  if (isFree) {
    assignName(*owner, name + " of the library");
    makeNameUnique(*owner);
  }
  assignName(made, name);
  tellApart(made);
}

// Gives an invalid id for no material, for one without a name and for kinds it does not resolve,
// such as a layer set. Callers store that id as it is.
ElementId IFCImporter::materialOf(const IFCAnyHandle& material) {
  if (from.file.isA(material, "IfcMaterialList")) {  // the first one is what it mostly consists of
    const IFCHandles all = from.file.getHandles(material, "Materials");
    return all.empty() ? ElementId() : materialOf(all[0]);
  }
  if (!from.file.isA(material, "IfcMaterial")) return {};
  // The entry is made at the first meeting, even if no name comes of it, so a nameless material is
  // not read again.
  const auto [known, isNew] = materials_.try_emplace(material);
  const std::string name = isNew ? usableName(from.textOf(material, "Name")) : "";
  if (!name.empty()) {
    const MaterialElem* own = MaterialElem::find(document, name);
    known->second = own ? own->id() : MaterialElem::create(document, name);
    // Only materials created here wait for a colour. Those that the document had keep theirs.
    if (!own) unpainted_.insert(known->second);
  }
  // An id may be remembered whose element has since gone, and then it counts as no material.
  return document.find(known->second) ? known->second : ElementId();
}

// A body has the colour of what it mostly consists of.
void IFCImporter::importColors() {
  // Goes through the made things until each new material has a colour. The first body with a look
  // decides, and one without a look leaves the material waiting for the next.
  for (const auto& [product, made] : made_) {
    const Element* e = document.find(made);
    const auto* type = e ? document.find<HostObjAttr>(e->typeId) : nullptr;
    if (!type || type->layers.empty() || unpainted_.empty()) continue;
    // Safe to dereference, since types without layers were passed over just above. Of equally
    // thick layers, the first is taken.
    const Layer& thickest = *std::ranges::max_element(type->layers, {}, &Layer::width);
    const auto* material = unpainted_.contains(thickest.materialId) ? document.find<MaterialElem>(thickest.materialId)
                                                                    : nullptr;
    if (!material) continue;
    attempt([&] {
      const auto look = from.getLookOf(product);
      if (!look) return ElementId();
      document.edit(*material)->color = look->color;
      // Taken off the list after the colour is set, so later bodies of the same material do not
      // change it.
      unpainted_.erase(material->id());
      return material->id();
    });
  }
}

// What programs write with few digits is no other type.
static long roughly(double feet) { return std::lround(feet * 0.3048 * 4e4); }

// Two types are the same if kind, name and the layers in their order agree. Layers turned round
// make another key, as the outside of a wall is not its inside.
static std::string keyOf(const std::string& kind, const std::string& name, const Arr<Layer>& layers) {
  std::string key = kind + "\n" + name;
  for (const Layer& l : layers)
    key += "\n" + std::to_string(roughly(l.width)) + " " + std::to_string(l.materialId.get_IntegerValue());
  return key;
}

// Set behind the class name in both caches, so a footing and a floor with the same name and layers
// stay two types.
constexpr const char* kFooting = " on the ground";
static std::string kindOf(const HostObjAttr& type) {
  const auto* floor = cast<FloorAttributes>(&type);
  return type.getRuntimeClass().name + (floor && floor->isFooting ? kFooting : "");
}

// Two caches work in turn. typesBySets_ answers for what the file repeats, without reading the
// layers again; types_ answers for what the document has, by name and layers. Only when both fail
// is a type made.
const HostObjAttr& IFCImporter::typeOf(const ARuntimeClass& kind, const IFCAnyHandle& product, double thickness,
                                       const char* otherwise, bool isFooting) {
  IFCFileOwner& file = from.file;
  IFCAnyHandle material = from.getMaterial(product);
  // A usage only places a layer set in an element, so the set behind it is what gets compared and
  // read.
  if (file.isA(material, "IfcMaterialLayerSetUsage")) material = file.getHandle(material, "ForLayerSet");
  const std::string typeName = nameOfType(from, product);
  ElementId& before = typesBySets_[{
      material, kind.name + (isFooting ? kFooting : "") + "\n" + typeName + "\n" + std::to_string(roughly(thickness))}];
  // Asking the document, and not the id alone, also covers a new entry and a type that has been
  // removed since.
  if (const auto* type = document.find<HostObjAttr>(before)) return *type;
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
  // If the layers miss the body's thickness by more than 0.005 feet, about 1.5 mm, a single layer
  // takes their place. Layers of 0.3 and 0.1 against a body of 0.5 become one of 0.5. A sole layer
  // hands on its material; otherwise the product's material is asked.
  if (layers.empty() || std::abs(whole - thickness) > 0.005)  // the body holds: it is what everybody sees
    layers = {Layer{thickness, layers.size() == 1 ? layers[0].materialId : materialOf(material)}};
  // The layer set's name goes first, then the type's, and last one made up from the thickness.
  if (name.empty()) name = typeName;
  if (name.empty()) name = RoundLengths{getAUnits(document).system}.name(otherwise, {thickness});

  // Filled at the first need from the types already there, so that those of the template can be
  // found by the same key as those made here.
  if (types_.empty())
    document.elements().each(classOf<HostObjAttr>(), [&](const Element& e) {
      const auto& type = static_cast<const HostObjAttr&>(e);
      types_[keyOf(kindOf(type), type.name, type.layers)] = e.id();
    });
  ElementId& known = types_[keyOf(kind.name + (isFooting ? kFooting : ""), name, layers)];
  // Notes the type in the first cache as well, so the next product with this material ends at the
  // earlier test.
  if (const auto* type = document.find<HostObjAttr>(known)) return before = known, *type;
  const Edit<Element> made = document.add(kind);
  const auto& type = static_cast<const HostObjAttr&>(*made);
  if (const auto* floor = cast<FloorAttributes>(&type)) document.edit(*floor)->isFooting = isFooting;
  document.edit(type)->layers = layers;
  takeName(type, name);
  // Noted under the name that was asked for, even if takeName has given the type another. The next
  // product asks by the file's name again and has to find it.
  before = known = type.id();
  return type;
}

// "Entrance": what one thing alone is called. Many programs, as this one, make up names out of types and numbers.
void IFCImporter::importMarks() {
  // Counted over all products before any is judged, since a name that several share cannot mark
  // one of them.
  std::map<std::string, int> uses;
  std::vector<std::pair<ElementId, std::string>> marks;
  for (const auto& [product, made] : made_) ++uses[trimmed(from.textOf(product, "Name"))];
  for (const auto& [product, made] : made_) {
    const Element* e = document.find(made);
    const std::string name = trimmed(from.textOf(product, "Name"));
    const auto* insert = cast<Insert>(e);
    // Things that only cut or add to others get no mark, except those that stand here as an
    // opening.
    const bool isCutter = from.file.isA(product, "IfcFeatureElement") && !(insert && insert->isOpening());
    if (!e || isCutter || !from.file.isA(product, "IfcElement") || name.empty() || uses[name] > 1) continue;
    const ParameterValue own = getParameterValue(*e, BuiltInParameter::ALL_MODEL_MARK);
    if (const auto* mark = std::get_if<std::string>(&own); mark && !mark->empty()) continue;  // the file names it
    const std::string tag = from.textOf(product, "Tag");
    const Element* type = document.find(e->typeId);
    // Signs of a made-up name: a colon, the tag at its end, or the name of the type in one of its
    // forms. "Wall 345" with the tag "345" is made up; "Entrance" on a door of type "Oak" is not.
    const bool isMadeUp = name.find(':') != std::string::npos || (!tag.empty() && name.ends_with(tag)) ||
                          name == from.textOf(from.getType(product), "Name") || name == nameOfType(from, product) ||
                          name == from.textOf(product, "ObjectType") || (type && type->getName() == name);
    if (!isMadeUp) marks.emplace_back(made, name);
  }
  // All at once, for each time they are all renewed; one by one where some cannot have theirs.
  const auto give = [&](std::span<const std::pair<ElementId, std::string>> to) {
    // Any valid id tells attempt that it went well. The span must not be empty, as its first id is
    // the one returned.
    return attempt([&] {
      for (const auto& [id, mark] : to)
        setParameterValue(document.at<Element>(id), BuiltInParameter::ALL_MODEL_MARK, mark);
      return to[0].first;
    });
  };
  // An invalid id means that setting them together failed. Singly, a mark that cannot be set costs
  // only its own element.
  if (!marks.empty() && give(marks) == ElementId())
    for (const auto& one : marks) give({&one, 1});
}

// --- doors, windows and columns

// "SINGLE_SWING_LEFT"
bool opensAs(const FamilySymbol& type, bool isMirrored, std::string operation) {
  // Underscores go and letters are raised, so that both ways of writing meet: "SINGLE_SWING_LEFT"
  // and "SingleSwingLeft" both become "SINGLESWINGLEFT".
  std::erase(operation, '_');
  std::string own = nameOf(operationOf(type, isMirrored));
  for (char& c : own) c = char(std::toupper(c));
  return own == operation;
}

// "Oak with glass", or "Single door:Oak with glass", as some programs write.
static std::string wholeNameOf(const IFCSource& from, const IFCAnyHandle& product) {
  // The type's name comes first; the object type stands in for products without a type or with a
  // nameless one.
  const std::string name = from.textOf(from.getType(product), "Name");
  return name.empty() ? from.textOf(product, "ObjectType") : name;
}
std::string nameOfType(const IFCSource& from, const IFCAnyHandle& product) {
  const std::string name = wholeNameOf(from, product);
  // Cut at the first colon only. Where there is none, find gives npos, one more than that is 0,
  // and the name stays whole.
  return usableName(name.substr(name.find(':') + 1));
}
std::string familyNameOf(const IFCSource& from, const IFCAnyHandle& product) {
  // A name without a colon serves as family name too: "Oak" is then both family and type. With no
  // name at all, the entity's name steps in, without its first three letters.
  const std::string name = wholeNameOf(from, product), own = usableName(name.substr(0, name.find(':')));
  return own.empty() ? std::string(from.file.entityOf(product).name.substr(std::string_view("Ifc").size())) : own;
}
constexpr int kIsIt = 7;  // named alike, and of the same measures
// The parts add up like bits: 4 for the family, 2 for the measures, 1 for the type's name if the
// measures fit too. Family "Single door", type "900 x 2100" and the right size make 7. A fitting
// family of the wrong size, 4, beats another family of the right size, at most 3. Callers read the
// size back with best & 2.
static int likenessOf(const FamilySymbol& type, const std::string& wholeName, bool isSized) {
  return 4 * wholeName.starts_with(type.getFamilyName() + ":") + 2 * isSized +
         (isSized && wholeName.ends_with(type.getName()));
}

// What belongs to a type here belongs to each thing in the file: so each name there is a type of its own here.
const FamilySymbol* IFCImporter::likeNamed(const IFCAnyHandle& product, const FamilySymbol* like, bool fits,
                                           const std::string& measures, FunctionRef<void(const FamilySymbol&)> shape) {
  const std::string name = nameOfType(from, product);
  if (!like || (fits && (name.empty() || like->getName() == name))) return like;
  // The measures are part of the key, so products that share a name but not a size get types of
  // their own.
  ElementId& known = symbols_[std::to_string(like->familyId.get_IntegerValue()) + "\n" + name + "\n" + measures];
  if (const auto* type = document.find<FamilySymbol>(known)) return type;
  const auto& type = document.at<FamilySymbol>(
      like->createIdenticalAndAddNamed(document, name.empty() ? measures : name));
  tellApart(type);
  shape(type);
  // Noted after shaping, so a type is found again only once it has its measures.
  known = type.id();
  return &type;
}

// Looks through all types of the category for the one most like the product, then leaves it to
// likeNamed to use or copy it.
const FamilySymbol* IFCImporter::symbolOf(BuiltInCategory category, const IFCAnyHandle& product,
                                          const std::string& operation, double width, double height) {
  const std::string name = wholeNameOf(from, product);
  const FamilySymbol* like = nullptr;
  int best = -1;
  document.elements().each(classOf<FamilySymbol>(), [&](const Element& e) {
    const auto& type = static_cast<const FamilySymbol&>(e);
    if (!(type.getCategoryId() == ElementId(category))) return;
    const bool isSized = std::abs(type.width - width) < 0.005 && std::abs(type.height - height) < 0.005;
    // The way it opens weighs 8, more than family, measures and name together, which make 7 at
    // most. A copy can be given other measures, but not another way to open. Either hand counts,
    // since the insert can be mirrored.
    const int fit = 8 * (opensAs(type, false, operation) || opensAs(type, true, operation)) +
                    likenessOf(type, name, isSized);
    // Only a better score replaces the best, so among equals the first one stays.
    if (fit > best) best = fit, like = &type;
  });
  const std::string measures = RoundLengths{getAUnits(document).system}.name("", {width, height});
  return likeNamed(product, like, best & 2, measures, [&](const FamilySymbol& type) {
    const auto made = document.edit(type);
    made->width = width;
    made->height = height;
  });
}

std::string IFCImporter::operationOf(const IFCAnyHandle& door) const {
  const IFCAnyHandle style = from.getType(door);
  // An empty text stands for anything unknown: no door style, or one that says NOTDEFINED.
  const std::string told = from.file.isA(style, "IfcDoorStyle") ? from.literalOf(style, "OperationType") : "";
  return told == "NOTDEFINED" ? "" : told;
}

// Finds a type by name alone, once for each name and category. The copy made for a missing type is
// a trial, and replaceInsert may put another in its place.
const FamilySymbol* IFCImporter::findInsert(BuiltInCategory category, const IFCAnyHandle& product,
                                            const IFCInsert& like) {
  const std::string name = wholeNameOf(from, product);
  const auto [known, isNew] = inserts_.try_emplace(std::to_string(int(category)) + " " + name);
  // An invalid id in an entry that is not new says that the search was made and found nothing, so
  // it is not repeated. A type that has been removed since is searched for again.
  if (const auto* type = document.find<FamilySymbol>(known->second); type || (!isNew && known->second == ElementId()))
    return type;
  const FamilySymbol* best = nullptr;
  int most = -1;
  document.elements().each(classOf<FamilySymbol>(), [&](const Element& e) {
    const auto& type = static_cast<const FamilySymbol&>(e);
    const std::string family = type.getFamilyName() + ":";
    const bool isKin = name.starts_with(family) && name.size() > family.size();
    // 2 is the very type, 1 another of its family, and 0 any other type of the category, which is
    // then used unchanged.
    const int fit = !isKin ? 0 : name == family + type.getName() ? 2 : 1;
    if (fit > most && e.getCategoryId() == ElementId(category)) most = fit, best = &type;
  });
  // The family is right but has no type of that name, so one is made with the file's name and
  // size. tried_ points at the entry in inserts_, which must stay in place until replaceInsert has
  // used it.
  if (most == 1) {
    const auto& made = document.at<FamilySymbol>(best->createIdenticalAndAddNamed(document, nameOfType(from, product)));
    const auto measured = document.edit(made);
    measured->width = like.width, measured->height = like.height;
    best = &made, tried_ = &known->second;
  }
  known->second = best ? best->id() : ElementId();
  return best;
}

void IFCImporter::replaceInsert(ElementId tried, ElementId by) {
  // Acts only on the type of the last trial. After that tried_ is null, so a second call changes
  // nothing.
  if (!tried_ || !(tried == *tried_)) return;
  *std::exchange(tried_, nullptr) = by;
  // The id was passed by value, so it still names the trial type after the entry was overwritten.
  // The type goes only if nothing is using it.
  if (document.users<&Element::typeId>(tried).empty()) document.remove({tried});
}

// What is not a mullion must be a panel, as the cast at the end does not check. Panels leave the
// widths and the roundness at their defaults.
static CurtainMeasures measuresOfType(const FamilySymbol& type) {
  if (const auto* bar = cast<SysMullionFamSym>(&type))
    return {bar->getHalfWidth(0), bar->getHalfWidth(1), bar->thickness, bar->offset, bar->isRound};
  return {.thickness = type.thickness, .offset = static_cast<const SysPanelFamSym&>(type).offset};
}
// Mullions and panels go the same way: find the likest type, let its family take the file's name
// if nothing speaks against it, then use or copy it.
const FamilySymbol* IFCImporter::fillingOf(const IFCAnyHandle& part, bool isBar, const CurtainMeasures& size) {
  const std::string name = wholeNameOf(from, part);
  const FamilySymbol* like = nullptr;
  int best = -1;
  document.elements().each(isBar ? classOf<SysMullionFamSym>() : classOf<SysPanelFamSym>(), [&](const Element& e) {
    const auto& type = static_cast<const FamilySymbol&>(e);
    if (const int fit = likenessOf(type, name, measuresOfType(type).isLike(size)); fit > best) best = fit, like = &type;
  });
  // Nobody needs a family file for them, but hands can have given their family another name.
  const std::string family = usableName(name.substr(0, name.find(':')));
  // Asked once for each family, when the best type is of another family than the file says and the
  // name has a family part.
  if (like && best < 4 && family.size() < name.size() && knownFillings_.insert(like->familyId).second) {
    const std::string own = like->getFamilyName() + ":";
    // If another type in the file goes by the family's present name, renaming it would take the
    // match away from that one.
    if (std::ranges::none_of(from.all(isBar ? "IfcMemberType" : "IfcPlateType"),
                             [&](const IFCAnyHandle& type) { return from.textOf(type, "Name").starts_with(own); }))
      takeName(document.at<Family>(like->familyId), family);
  }
  const ElementId material = materialOf(from.getMaterial(part));
  const auto useMaterial = [&](const FamilySymbol& type) {
    if (const auto* panel = cast<SysPanelFamSym>(&type)) document.edit(*panel)->materialId = material;
    if (const auto* bar = cast<SysMullionFamSym>(&type)) document.edit(*bar)->materialId = material;
  };
  // The type itself is meant, so it takes the file's material, at the first part only. Later parts
  // with another material do not change it. The set holds ids of families and of types side by
  // side.
  if (like && best == kIsIt && knownFillings_.insert(like->id()).second) useMaterial(*like);  // it is that type
  const RoundLengths round{getAUnits(document).system};
  const std::string measures = isBar ? round.name("", {size.before + size.behind, size.thickness})
                                     : round.name("Panel", {size.thickness});
  return likeNamed(part, like, best & 2, measures, [&](const FamilySymbol& type) {
    document.edit(type)->thickness = size.thickness;
    // The copy keeps the material of the type it came from where the file names none.
    if (material != ElementId()) useMaterial(type);
    // Panels end here, so what comes below may treat the type as a mullion.
    if (const auto* panel = cast<SysPanelFamSym>(&type)) return void(document.edit(*panel)->offset = size.offset);
    const auto bar = document.edit(static_cast<const SysMullionFamSym&>(type));
    bar->offset = size.offset;
    bar->before = size.before, bar->behind = size.behind;
    bar->isRound = size.isRound;
  });
}

using Measures = std::vector<std::pair<ElementId, double>>;  // by their parameters
// NAN stands for a parameter that is no length. Comparisons with it are false, so such a type
// neither fits nor counts as massive.
static double measureOf(const FamilySymbol& type, ElementId parameter) {
  const ParameterValue value = type.getValue(parameter);
  const auto* length = std::get_if<double>(&value);
  return length ? *length : NAN;
}
// A tube is as wide and deep as others.
static bool isMassive(const FamilySymbol& type, const Measures& measures) {
  // Compares the body with the full block that its measures allow. A single measure is a diameter
  // and counts twice, times π / 4: with diameter 2 and length 10, the full volume is about 31.4. A
  // body more than 2 percent away from that is hollow or of another shape.
  double full = type.length;
  for (const auto& [id, length] : measures) full *= measureOf(type, id);
  if (measures.size() == 1) full *= measureOf(type, measures[0].first) * geo::kPi / 4;
  const geo::RepPtr rep = type.getRep();
  return rep && std::abs(bulkOf(*rep).volume - full) < 0.02 * full;
}

// Round columns are known by their diameter, others by width and depth. The parameters differ from
// family to family, so those of the best type are kept beside it.
const FamilySymbol* IFCImporter::columnOf(const IFCAnyHandle& product, bool isBearing, bool isRound, double width,
                                          double depth) {
  const std::string name = wholeNameOf(from, product);
  const BuiltInCategory category = isBearing ? BuiltInCategory::OST_StructuralColumns : BuiltInCategory::OST_Columns;
  const FamilySymbol* like = nullptr;
  Measures measures;  // that a new type needs
  int best = -1;
  document.elements().each(classOf<FamilySymbol>(), [&](const Element& e) {
    const auto& type = static_cast<const FamilySymbol&>(e);
    if (!(type.getCategoryId() == ElementId(category))) return;
    const Family& family = document.at<Family>(type.familyId);
    const Measures own = isRound ? Measures{{family.findParam("Diameter"), width}}
                                 : Measures{{family.findParam("Width"), width}, {family.findParam("Depth"), depth}};
    // A family without these parameters could not be given the measures, so its types are left
    // out.
    if (std::ranges::any_of(own, [](const auto& measure) { return measure.first == ElementId(); })) return;
    // Asked of bearing columns only, where the section matters as much as the outline.
    if (isBearing && !isMassive(type, own)) return;
    const bool fits = std::ranges::all_of(
        own, [&](const auto& measure) { return std::abs(measureOf(type, measure.first) - measure.second) < 0.005; });
    const int fit = likenessOf(type, name, fits);
    // The measures go along with the type, since their parameter ids hold for its family and not
    // for that of the type before.
    if (fit > best) best = fit, like = &type, measures = own;
  });
  const RoundLengths round{getAUnits(document).system};
  const std::string size = isRound ? round.name("", {width}) : round.name("", {width, depth});
  // A new copy gets its size through the family's parameters, not through width and height as
  // doors and windows do.
  return likeNamed(product, like, best & 2, size, [&](const FamilySymbol& type) {
    for (const auto& [id, length] : measures) type.setValue(id, length);
  });
}

}  // namespace Vantrel::Engine
