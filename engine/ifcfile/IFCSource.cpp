/*
 * Gathers what an IFC file says across its records: units, what belongs to what, where the project
 * lies and how it is turned, and from these the names, materials, profiles and storeys of
 * products. The constructor needs its order: units first, so that lengths come in feet, then the
 * links, which can be searched only after finish, and then origin and turn. Later questions follow
 * those links or read attributes, and walks that could go in a circle stop after a fixed number of
 * steps.
 */
#include "engine/ifcfile/IFCSource.h"
#include <algorithm>
#include <charconv>
#include <cmath>
#include "engine/ifcexchange/store/measures.h"
#include "engine/ifcexchange/store/stepText.h"
#include "foundation/utf8.h"

namespace Vantrel::Engine {

constexpr double kFeetToMetre = 1 / kFoot;

IFCSource::IFCSource(IFCFileOwner& file)
    : forLarge_(1'000'000 + 1'000LL * file.count()),
      forSmall_(2'000'000 + 300LL * file.count()),
      file(file) {
  const IFCHandles projects = all("IfcProject");
  toFeet_ = kFeetToMetre, toSquareFeet_ = toFeet_ * toFeet_, toCubicFeet_ = toSquareFeet_ * toFeet_;
  if (!projects.empty()) readUnits(projects[0]);
  for (const IFCAnyHandle& r : all("IfcRelationship")) relate(r);
  for (const IFCAnyHandle& s : all("IfcStyledItem"))
    if (const IFCAnyHandle shape = file.getHandle(s, "Item"); shape.hasValue()) styles_.add(shape, s);
  for (const IFCAnyHandle& layer : all("IfcPresentationLayerAssignment"))
    for (const IFCAnyHandle& shape : file.getHandles(layer, "AssignedItems")) layers_.add(shape, layer);
  for (const IFCAnyHandle& item : all("IfcMappedItem")) ++uses_[file.getHandle(item, "MappingSource")];
  // The links are searched by halves, so they must be in order before the first question and get
  // nothing new afterwards. A links member left out here would give wrong answers.
  for (IFCLinks* links : {&containers_, &wholes_, &inserts_, &materials_, &types_, &openings_, &parts_, &properties_,
                          &members_, &styles_, &layers_})
    links->finish();
  findOrigin();
  findTurn();
}

// In feet, some 45,700 km: longer than the equator, so what lies beyond is on no map.
static constexpr double kAroundTheEarth = 1.5e8;
static bool isOnMap(geo::Vec at) { return length(at) > geo::kLongest / 10 && length(at) < kAroundTheEarth; }

// The place of a site is told by the project, not by all that stands there. A building may have the coordinates of a
// map instead. Some programs write them into each shape: then most of the first ones lie there.
void IFCSource::findOrigin() {
  // A place that cannot be had counts as zero, which is on no map and so moves nothing.
  const auto tryPlace = [&](const IFCAnyHandle& at) {
    try {
      return getPlace(at).origin;
    } catch (const ApplicationException&) { return geo::Vec(); }  // what stands there says so
  };
  if (const IFCHandles sites = all("IfcSite"); !sites.empty())
    if (const geo::Vec at = tryPlace(sites[0]); length(at) < kAroundTheEarth) origin_ = at;
  for (const char* const place : {"IfcSite", "IfcBuilding"})
    for (const IFCAnyHandle& p : all(place))
      if (const geo::Vec at = tryPlace(p); isOnMap(at)) origin_ = origin_ + at;
  // The first 15 elements with points decide. No more than 100 are tried, so a file whose elements
  // show nothing is not gone through to its end.
  constexpr std::size_t kSome = 15;
  constexpr int kMostTried = 100;
  std::vector<geo::Vec> shown;
  int tried = 0;
  for (const IFCAnyHandle& element : all("IfcElement")) {
    if (shown.size() == kSome || ++tried > kMostTried) break;
    try {
      if (const IFCBody body = getBody(element); !body.points.empty()) shown.push_back(body.points[0]);
    } catch (const std::exception&) {}
  }
  bodies_.clear();  // they stand elsewhere from now on
  keptPoints_ = 0;
  if (shown.empty()) return;
  // The middle one by distance: of 15 the eighth, so up to seven strays cannot decide. For this
  // nth_element need not sort the rest.
  const auto middle = shown.begin() + std::ptrdiff_t(shown.size() / 2);
  std::ranges::nth_element(shown, middle, {}, [](geo::Vec v) { return length(v); });
  // To whole metres: 1000 feet are 304.8 m, which become 305 m or 1000.66 feet. The height is left
  // alone below.
  const auto whole = [](double feet) { return std::round(feet / kFeetToMetre) * kFeetToMetre; };
  if (isOnMap(*middle)) origin_ = origin_ + geo::Vec{whole(middle->x), whole(middle->y), 0};
}

// The angle from the y axis towards x, as atan2 gets x first: (0,1) gives 0, (1,0) a quarter turn.
// The first context with a usable direction wins.
std::optional<double> IFCSource::getNorth() {
  for (const IFCAnyHandle& context : all("IfcGeometricRepresentationContext"))
    if (const IFCAnyHandle north = file.getHandle(context, "TrueNorth"); north.hasValue())
      if (const std::vector<double> way = file.getNumbers(north, "DirectionRatios"); way.size() > 1)
        return std::atan2(way[0], way[1]);
  return {};
}
// Only for files that tell north. The x axis of the first site gives the angle, a quarter turn for
// (0,1,0); a tilted site leaves turn_ as it was.
void IFCSource::findTurn() {
  const IFCHandles sites = all("IfcSite");
  if (sites.empty() || !getNorth()) return;
  try {
    const geo::Trf place = getPlace(sites[0]);
    if (near(place.z, {0, 0, 1}, 1e-9)) turn_ = std::atan2(place.x.y, place.x.x);
  } catch (const ApplicationException&) {}  // what stands there says so
}

// --- values

IFCHandles IFCSource::all(std::string_view entity) const {
  IFCHandles found;
  for (const int number : file.numbersOf(ifcEntity(entity))) found.appendOne(IFCAnyHandle(file, number));
  return found;
}
// Thousands of things may be called alike: a name without end would be copied for each of them, again and again.
std::string IFCSource::nameIn(std::string_view written) {
  constexpr std::size_t kLongest = 5000;  // no label has more than 255 letters
  std::string name = fromStepText(written.substr(0, kLongest));
  if (written.size() > kLongest)
    while (!isUtf8(name)) name.pop_back();
  return name;
}
std::string IFCSource::textOf(const IFCAnyHandle& instance, std::string_view attribute) const {
  return instance.hasValue() ? nameIn(file.read(instance, attribute)) : "";
}
std::string IFCSource::literalOf(const IFCAnyHandle& instance, std::string_view attribute) const {
  const std::string_view value = instance.hasValue() ? file.read(instance, attribute) : "$";
  return value.size() > 2 && value[0] == '.' ? std::string(value.substr(1, value.size() - 2)) : "";
}
std::optional<double> IFCSource::lengthOf(const IFCAnyHandle& instance, std::string_view attribute) const {
  const std::vector<double> value = file.getNumbers(instance, attribute);
  return value.size() == 1 ? std::optional(value[0] * toFeet_) : std::nullopt;
}

// Goes down from the first item of the body: a clipping leads to what it was cut from, a mapped
// item to the first shared one. Only a swept area at the bottom has a profile to name.
std::string IFCSource::getProfile(const IFCAnyHandle& product) const {
  const IFCHandles items = itemsOf(product, "Body");
  IFCAnyHandle item = items.empty() ? IFCAnyHandle() : items[0];
  for (int depth = 0; item.hasValue() && depth < kDeepest; ++depth)
    if (file.isA(item, "IfcBooleanResult")) item = file.getHandle(item, "FirstOperand");
    else if (file.isA(item, "IfcMappedItem")) {
      const IFCHandles shared = sharedItems(item);
      item = shared.empty() ? IFCAnyHandle() : shared[0];
    } else return file.isA(item, "IfcSweptAreaSolid") ? textOf(file.getHandle(item, "SweptArea"), "ProfileName") : "";
  return "";
}

// The names of all elements are counted at the first question, which has to read each of them. A
// name must belong to exactly one element; the empty one never counts.
bool IFCSource::isOwnName(const std::string& name) const {
  if (elementsByName_.empty())
    for (const IFCAnyHandle& element : all("IfcElement")) ++elementsByName_[textOf(element, "Name")];
  const auto known = elementsByName_.find(name);
  return !name.empty() && known != elementsByName_.end() && known->second == 1;
}

// The nearest answer wins: the product's own, then its type's, then in the same way that of the
// whole it belongs to, as long as this is an element.
IFCAnyHandle IFCSource::getMaterial(const IFCAnyHandle& product) const {
  IFCAnyHandle owner = product;
  for (int depth = 0; owner.hasValue() && depth < kDeepest; ++depth) {
    for (const IFCAnyHandle& told : {owner, getType(owner)})
      if (const IFCAnyHandle material = materials_.last(file, told); material.hasValue()) return material;
    owner = getWhole(owner);
    if (!file.isA(owner, "IfcElement")) break;
  }
  return {};
}

std::vector<std::string> IFCSource::substancesIn(const IFCAnyHandle& material) const {
  std::vector<std::string> all;
  if (file.isA(material, "IfcMaterialList"))
    for (const IFCAnyHandle& one : file.getHandles(material, "Materials")) all.push_back(textOf(one, "Name"));
  return all;
}

// Each step opens one shell, and the order of the tests follows the nesting: usage, set, layer,
// material. The thickest layer speaks for a set, so of 10, 200 and 15 the second; among equals it
// is the first, and one without a thickness counts as 0.
std::string IFCSource::substanceOf(IFCAnyHandle material) const {
  const auto goToFirst = [&](const char* attribute) {
    const IFCHandles all = file.getHandles(material, attribute);
    material = all.empty() ? IFCAnyHandle() : all[0];
  };
  if (file.isA(material, "IfcMaterialLayerSetUsage")) material = file.getHandle(material, "ForLayerSet");
  if (file.isA(material, "IfcMaterialLayerSet")) {
    const IFCHandles layers = file.getHandles(material, "MaterialLayers");
    const auto widthOf = [&](const IFCAnyHandle& layer) { return lengthOf(layer, "LayerThickness").value_or(0); };
    material = layers.empty() ? IFCAnyHandle() : *std::ranges::max_element(layers, {}, widthOf);
  }
  if (file.isA(material, "IfcMaterialLayer")) material = file.getHandle(material, "Material");
  if (file.isA(material, "IfcMaterialList")) goToFirst("Materials");
  return file.isA(material, "IfcMaterial") ? textOf(material, "Name") : "";
}

double IFCSource::getThickness(const IFCAnyHandle& layers) const {
  const auto [known, isNew] = thicknesses_.try_emplace(layers);
  if (isNew && layers.hasValue())  // a damaged file may have lost them
    for (const IFCAnyHandle& layer : file.getHandles(layers, "MaterialLayers"))
      known->second += lengthOf(layer, "LayerThickness").value_or(0);
  return known->second;
}

// "IFCLENGTHMEASURE(0.3048)"
static double typedNumber(std::string_view value) {
  // Stays 1 if no number can be read. Without a parenthesis npos + 1 is 0 and reading begins at
  // the front, so a bare 0.3048 works too.
  double number = 1;
  value.remove_prefix(std::min(value.find('(') + 1, value.size()));
  std::from_chars(value.data(), value.data() + value.size(), number);
  return number;
}

static double siFactor(const IFCFileOwner& file, const IFCAnyHandle& unit) {
  static constexpr std::pair<std::string_view, double> prefixes[]{
      {".KILO.", 1e3}, {".DECI.", 0.1}, {".CENTI.", 0.01}, {".MILLI.", 1e-3}, {".MICRO.", 1e-6}};
  for (const auto& [prefix, factor] : prefixes)
    if (file.read(unit, "Prefix") == prefix) return factor;
  return 1;
}

// Here factor is what one unit has in metres or radians. An inch given as 25.4 of a millimetre
// makes 25.4 * 0.001 = 0.0254, so toFeet_ becomes 1/12. What the project does not tell keeps its
// default.
void IFCSource::readUnits(const IFCAnyHandle& project) {
  const IFCAnyHandle assigned = file.getHandle(project, "UnitsInContext");
  if (!assigned.hasValue()) return;
  for (const IFCAnyHandle& unit : file.getHandles(assigned, "Units")) {
    if (!file.isA(unit, "IfcNamedUnit")) continue;
    double factor = 1;
    if (file.isA(unit, "IfcSIUnit")) factor = siFactor(file, unit);
    else if (file.isA(unit, "IfcConversionBasedUnit")) {
      const IFCAnyHandle measure = file.getHandle(unit, "ConversionFactor");
      if (!measure.hasValue()) continue;
      const IFCAnyHandle base = file.getHandle(measure, "UnitComponent");
      factor = typedNumber(file.read(measure, "ValueComponent")) *
               (file.isA(base, "IfcSIUnit") ? siFactor(file, base) : 1);
    }
    // Written as a negation, so that NaN fails as well; zero would make all lengths vanish.
    if (!(factor > 0) || !std::isfinite(factor)) continue;
    // A prefix belongs to the metre before it is squared: for square millimetres 0.001 * 0.001,
    // for cubic ones that times 0.001 again. Converted units tell their whole size, hence 1.
    const double side = file.isA(unit, "IfcSIUnit") ? factor : 1;  // of a square millimetre: a millimetre
    if (file.read(unit, "UnitType") == ".LENGTHUNIT.") toFeet_ = factor * kFeetToMetre;
    if (file.read(unit, "UnitType") == ".AREAUNIT.") toSquareFeet_ = factor * side * std::pow(kFeetToMetre, 2);
    if (file.read(unit, "UnitType") == ".VOLUMEUNIT.") toCubicFeet_ = factor * side * side * std::pow(kFeetToMetre, 3);
    if (file.read(unit, "UnitType") == ".PLANEANGLEUNIT.") toRadians_ = factor;
  }
}

// Feet, inches and yards count, within one part in a thousand. The US survey foot differs by two
// in a million and passes.
bool IFCSource::isInFeet() const {
  constexpr double kAlike = 1e-3;  // surveyors have feet of their own
  for (const double unit : {1.0, 1.0 / 12, 3.0})
    if (std::abs(toFeet_ / unit - 1) < kAlike) return true;
  return false;
}

// --- what belongs to what

void IFCSource::relate(const IFCAnyHandle& relation) {
  // Each row leads from the many things to the one, and links says where to note it. A new kind
  // needs a row here and its links among those the constructor finishes.
  struct Row {
    const char *entity, *one, *many;
    IFCLinks IFCSource::*links;
  };
  static constexpr Row rows[]{
      {"IfcRelContainedInSpatialStructure", "RelatingStructure", "RelatedElements", &IFCSource::containers_},
      {"IfcRelDecomposes", "RelatingObject", "RelatedObjects", &IFCSource::wholes_},
      {"IfcRelAssociatesMaterial", "RelatingMaterial", "RelatedObjects", &IFCSource::materials_},
      {"IfcRelDefinesByType", "RelatingType", "RelatedObjects", &IFCSource::types_},
  };
  for (const Row& row : rows)
    if (file.isA(relation, row.entity)) {
      const IFCAnyHandle one = file.getHandle(relation, row.one);
      for (const IFCAnyHandle& other : file.getHandles(relation, row.many)) (this->*row.links).add(other, one);
    }
  // The same relation the other way round, from the whole to its parts; wholes_ has it from part
  // to whole.
  if (file.isA(relation, "IfcRelDecomposes"))
    for (const IFCAnyHandle& part : file.getHandles(relation, "RelatedObjects"))
      parts_.add(file.getHandle(relation, "RelatingObject"), part);
  if (file.isA(relation, "IfcRelAssignsToGroup"))
    if (const IFCAnyHandle group = file.getHandle(relation, "RelatingGroup"); group.hasValue())
      for (const IFCAnyHandle& member : file.getHandles(relation, "RelatedObjects")) members_.add(group, member);
  if (file.isA(relation, "IfcRelDefinesByProperties"))
    for (const IFCAnyHandle& product : file.getHandles(relation, "RelatedObjects"))
      properties_.add(product, file.getHandle(relation, "RelatingPropertyDefinition"));
  // For relations of one thing to one other. From a wall, openings_ leads to its openings, and
  // inserts_ from each of these to what fills it.
  const auto pair = [&](const char* entity, const char* one, const char* other, auto keep) {
    if (!file.isA(relation, entity)) return;
    const IFCAnyHandle a = file.getHandle(relation, one), b = file.getHandle(relation, other);
    if (a.hasValue() && b.hasValue()) keep(a, b);  // a damaged file may have lost either
  };
  pair("IfcRelVoidsElement", "RelatingBuildingElement", "RelatedOpeningElement",
       [&](const IFCAnyHandle& host, const IFCAnyHandle& opening) { openings_.add(host, opening); });
  pair("IfcRelFillsElement", "RelatingOpeningElement", "RelatedBuildingElement",
       [&](const IFCAnyHandle& opening, const IFCAnyHandle& insert) { inserts_.add(opening, insert); });
}

// Climbs until a storey is met: by the container where there is one, else by the whole, so a part
// without a container of its own gets the storey of what it belongs to. A storey gives itself.
IFCAnyHandle IFCSource::getStorey(IFCAnyHandle product) const {
  for (int steps = 0; product.hasValue() && steps < 100; ++steps) {  // a file may lead in a circle
    if (file.isA(product, "IfcBuildingStorey")) return product;
    const IFCAnyHandle container = containers_.last(file, product);
    product = container.hasValue() ? container : getWhole(product);
  }
  return {};
}

}  // namespace Vantrel::Engine
