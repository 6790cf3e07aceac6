/*
 * Turns parameters and calculated values into properties and quantities, and ties sets of them to
 * products. A value is found first, as an IFCPropertyValue whose index 0 means that there is none;
 * then it gets the type that the schema has for it, and addSet writes the set with its relation.
 * For an element, addPropertySets joins the properties that came from a file with the table of
 * standard ones, and then adds the parameters of the element and of its type. Values of types are
 * remembered on the exporter, so that elements of one type need not read them again.
 */
#include "engine/ifcexchange/properties.h"
#include <algorithm>
#include <cmath>
#include "engine/document/names.h"
#include "engine/document/wholes.h"
#include "engine/ifcexchange/guid.h"
#include "engine/ifcexchange/IFCIds.h"
#include "engine/ifcexchange/measures.h"
#include "engine/parameters/ExternalParamDatabase.h"
#include "engine/parameters/ParamDef.h"
#include "engine/parameters/parameters.h"
#include "engine/project/ProjectInfo.h"
#include "engine/types/ElementType.h"

namespace Vantrel::Engine {

// --- parameters as values

using enum ParameterType;
static const IFCMeasure* findMeasure(ParameterType type) {  // null: it is but a number there
  const auto quantity = unitTypeOf(type);
  const auto found = std::ranges::find(allMeasures(), quantity, &IFCMeasure::quantity);
  return quantity && found != allMeasures().end() ? &*found : nullptr;
}
// Lengths, areas and volumes follow the unit that the document chose for its files; other measures
// take the fixed kFoot.
double scaleOf(const ADocument& document, ParameterType type) {
  return type == Length || type == Area || type == Volume ? linearScaleOf(document) : kFoot;
}
// The scale is raised to the dimensions of the measure. A parameter without a definition, or of a
// type that has no measure, keeps its number.
static double toFile(const ADocument& document, ElementId parameterId, double value) {
  const auto def = getParamDef(document, parameterId);
  const IFCMeasure* measure = def ? findMeasure(def->type) : nullptr;
  return measure ? value * std::pow(scaleOf(document, measure->type), measure->dimensions) : value;
}
// Empty text counts as no value, so such properties are not written. Whole numbers become double,
// or bool for YesNo, and typedOf later makes integers of those that are of an integer type. An id
// becomes the name of its element, and nothing if that element is not found.
static IFCPropertyValue toFile(const ADocument& document, ElementId id, const ParameterValue& value) {
  const auto def = getParamDef(document, id);
  if (const auto* text = std::get_if<std::string>(&value)) return text->empty() ? IFCPropertyValue() : *text;
  if (const auto* number = std::get_if<double>(&value)) return toFile(document, id, *number);
  if (const auto* count = std::get_if<int>(&value))
    return def && def->type == ParameterType::YesNo ? IFCPropertyValue(*count != 0) : double(*count);
  if (const auto* other = std::get_if<ElementId>(&value))
    if (const Element* named = document.find(*other)) return getElementName(*named);
  return {};
}
static IFCPropertyValue valueOfParameter(const Element& e, ElementId id) {
  return toFile(e.document(), id, getParameterValue(e, id));
}
// Compares captions exactly and takes the first parameter that fits.
static ElementId findParameter(const Element& e, const std::string& name) {  // invalid: it has none of that name
  for (const ElementId id : publicListParams(e))
    if (const auto def = getParamDef(e.document(), id); def && def->caption == name) return id;
  return {};
}

// The order is: the measure of the body, the calculator, the two parameter ids, and last the
// parameter's name. An entry with a calculator does not fall back to parameters, even if the
// calculator has no value.
IFCPropertyValue IFCBaseEntry::getValue(const Element* e, const ElementType* type,
                                        const IFCExportBodyParams* body) const {
  // A measure of 0 or less counts as not taken, and the calculator is asked instead. The body's
  // number is returned as it is, so it must be in units of the file already.
  if (calculator && calculator->measured && body && body->*calculator->measured > 0) return body->*calculator->measured;
  if (calculator) return e ? calculator->calculate(*e) : IFCPropertyValue();
  // A property of the type is read from the type alone; an element without one has no such value.
  const Element* carrier = isTypeProperty ? type : e;
  if (!carrier) return {};
  // A parameter that exists but is empty does not stop the search, so the next id or the name can
  // still give the value.
  for (const ElementId id : {parameterId, builtInParameterId})
    if (id != ElementId())
      if (const IFCPropertyValue value = valueOfParameter(*carrier, id); value.index() > 0) return value;
  const ElementId named = parameterName.empty() ? ElementId() : findParameter(*carrier, parameterName);
  return named == ElementId() ? IFCPropertyValue() : valueOfParameter(*carrier, named);
}

// --- entries

static IFCAnyHandle addProperty(ExporterIFC& exporter, const std::string& name, IFCTyped value) {
  return exporter.file().create("IfcPropertySingleValue", {name, kUnset, std::move(value)});
}
// The numbers of IFCPropertyType are the places in this array, so a new kind must be added to both
// in the same order.
static const char* const propertyTypes[] = {
    "IfcLabel", "IfcBoolean", "IfcReal", "IfcPositiveLengthMeasure", "IfcPlaneAngleMeasure", "IfcIdentifier"};

// Writes the property only if the value is of the kind that the entry's type needs; text for a
// Boolean entry, for example, gives an empty handle. Callers take that as nothing to write.
IFCAnyHandle IFCPSetEntry::process(ExporterIFC& exporter, const Element* e, const ElementType* elementType,
                                   const IFCExportBodyParams* body) const {
  const IFCPropertyValue value = getValue(e, elementType, body);
  if (int(type) < 0 || int(type) >= int(std::size(propertyTypes))) return {};
  const char* as = propertyTypes[int(type)];
  const auto add = [&](auto given) { return addProperty(exporter, propertyName, {as, given}); };
  switch (type) {
    case IFCPropertyType::Boolean:
      if (const auto* yes = std::get_if<bool>(&value)) return add(*yes);
      return {};
    case IFCPropertyType::Real:
    case IFCPropertyType::PositiveLength:
    case IFCPropertyType::PlaneAngle:
      // IFC allows no positive length of 0, so a span of 0 is left out, while a slope of 0 is
      // written.
      if (const auto* number = std::get_if<double>(&value);
          number && (type != IFCPropertyType::PositiveLength || *number > 0))
        return add(ExporterIFC::rounded(*number));
      return {};
    default:
      if (const auto* text = std::get_if<std::string>(&value)) return add(*text);
      return {};
  }
}

static IFCAnyHandle addQuantity(ExporterIFC& exporter, const std::string& name, IFCQuantityType type, double value) {
  // Indexed by IFCQuantityType, so the order must be the same as there.
  static const char* const entities[] = {"IfcQuantityCount", "IfcQuantityLength", "IfcQuantityArea",
                                         "IfcQuantityVolume"};
  if (int(type) < 0 || int(type) >= int(std::size(entities))) return {};
  return exporter.file().create(entities[int(type)], {name, kUnset, kUnset, ExporterIFC::rounded(value)});
}
IFCAnyHandle IFCQuantityEntry::process(ExporterIFC& exporter, const Element* e, const ElementType* elementType,
                                       const IFCExportBodyParams* body) const {
  const IFCPropertyValue value = getValue(e, elementType, body);
  const auto* number = std::get_if<double>(&value);
  // An entry may write a quantity of 0, unlike addQuantities, which leaves it out. Negative
  // numbers give nothing here too.
  return number && *number >= 0 ? addQuantity(exporter, propertyName, type, *number) : IFCAnyHandle();
}

// --- sets

bool IFCBaseDescription::isAppropriateType(const IFCAnyHandle& instance) const {
  // Indexed by entryType. A number outside the array fits no instance.
  static const char* const entities[] = {"IfcWall", "IfcBeam", "IfcSlab", "IfcSpace", "IfcBuilding"};
  const int type = int(entryType);
  return type >= 0 && type < int(std::size(entities)) && instance.hasValue() &&
         instance.file().isA(instance, entities[type]);
}
IFCRedirectDescCalculator& IFCRedirectDescCalculator::getSpatialElementLevelRedirect() {
  static IFCRedirectDescCalculator only;
  return only;
}
// Leads from an element to the handle of its level in the file. It is empty if the exporter knows
// no such level.
IFCAnyHandle IFCRedirectDescCalculator::redirect(ExporterIFC& exporter, const Element& e) const {
  const IFCLevelInfo* level = exporter.findLevel(getLevelIdOf(e));
  return level ? level->handle : IFCAnyHandle();
}

// Writes a set and the relation that ties it to the products. Without content neither is written,
// so callers need not check for that.
static void addSet(ExporterIFC& exporter, const char* entity, const IFCHandles& products, const std::string& name,
                   const IFCHandles& content) {
  if (content.empty()) return;
  // Both guids are made from the set's name and the first product, so there must be at least one
  // product. The prefix "with " keeps the relation's guid apart from that of the set.
  const std::string id = exporter.relationGuid(name, products[0]);
  const auto set = exporter.file().create(entity, {id, exporter.getOwnerHistory(), name, content},
                                          entity == std::string_view("IfcPropertySet")
                                              ? "GlobalId OwnerHistory Name HasProperties"
                                              : "GlobalId OwnerHistory Name Quantities");
  exporter.file().create(
      "IfcRelDefinesByProperties",
      {exporter.relationGuid("with " + name, products[0]), exporter.getOwnerHistory(), products, set},
      "GlobalId OwnerHistory RelatedObjects RelatingPropertyDefinition");
}
void addQuantities(ExporterIFC& exporter, const IFCAnyHandle& product, const std::string& setName,
                   const std::vector<IFCQuantity>& quantities) {
  IFCHandles all;
  for (const IFCQuantity& q : quantities)
    if (q.value > 0) all.appendOne(addQuantity(exporter, q.name, q.type, q.value));
  addSet(exporter, "IfcElementQuantity", {product}, setName, all);
}

namespace {

// One row of the table below: the property, the entity that carries it, and where its value comes
// from. Rows that name no type are Boolean.
struct StandardProperty {
  const char *set, *entity, *name, *calculator;  // without a calculator, a parameter of the type
  IFCPropertyType type = IFCPropertyType::Boolean;
  BuiltInParameter parameter = BuiltInParameter::INVALID;
};
using enum IFCPropertyType;
// A calculator's name must be one that IFCPropertyCalculator::get knows, because an unknown one
// throws. As entryOf makes the entries together, one wrong name would stop them all at the first
// use.
constexpr StandardProperty standardProperties[] = {
    {"Pset_WallCommon", "IfcWall", "Reference", "Reference", Identifier},
    {"Pset_WallCommon", "IfcWall", "FireRating", nullptr, Label, BuiltInParameter::DOOR_FIRE_RATING},
    {"Pset_WallCommon", "IfcWall", "IsExternal", "External"},
    {"Pset_WallCommon", "IfcWall", "LoadBearing", "LoadBearing"},
    {"Pset_WallCommon", "IfcWall", "ExtendToStructure", "ExtendToStructure"},
    {kWallEndSet, "IfcWall", kJoinsAt[0], "JoinsAtStart"},
    {kWallEndSet, "IfcWall", kJoinsAt[1], "JoinsAtEnd"},
    {"Pset_SlabCommon", "IfcSlab", "Reference", "Reference", Identifier},
    {"Pset_SlabCommon", "IfcSlab", "LoadBearing", "FloorLoadBearing"},
    {"Pset_RoofCommon", "IfcRoof", "Reference", "Reference", Identifier},
    {"Pset_CoveringCommon", "IfcCovering", "Reference", "Reference", Identifier},
    {"Pset_CurtainWallCommon", "IfcCurtainWall", "Reference", "Reference", Identifier},
    {"Pset_BeamCommon", "IfcBeam", "Reference", "Reference", Identifier},
    {"Pset_BeamCommon", "IfcBeam", "Span", "BeamSpan", PositiveLength},
    {"Pset_BeamCommon", "IfcBeam", "Slope", "BeamSlope", PlaneAngle},
    {"Pset_BeamCommon", "IfcBeam", "LoadBearing", "BeamLoadBearing"},
    {"Pset_ColumnCommon", "IfcColumn", "Reference", "Reference", Identifier},
    {"Pset_ColumnCommon", "IfcColumn", "LoadBearing", "LoadBearing"},
    {"Pset_DoorCommon", "IfcDoor", "Reference", "Reference", Identifier},
    {"Pset_DoorCommon", "IfcDoor", "FireRating", nullptr, Label, BuiltInParameter::DOOR_FIRE_RATING},
    {"Pset_DoorCommon", "IfcDoor", "IsExternal", "External"},
    {"Pset_WindowCommon", "IfcWindow", "Reference", "Reference", Identifier},
    {"Pset_WindowCommon", "IfcWindow", "IsExternal", "External"},
    {"Pset_SpaceCommon", "IfcSpace", "Reference", "Reference", Identifier},
};

}  // namespace

// As the schema knows such values.
static IFCTyped typedOf(const IFCPropertyValue& value, ParameterType type) {
  // The value must not be empty, as std::get would throw on it at the end; callers test the index
  // before.
  if (const auto* yes = std::get_if<bool>(&value)) return {"IfcBoolean", *yes};
  if (const auto* text = std::get_if<std::string>(&value)) return {"IfcText", *text};
  // Counts have travelled as double, since a property value has no integer of its own, and become
  // int again here.
  if (type == ParameterType::Integer || type == ParameterType::NumberOfPoles)
    return {"IfcInteger", int(std::get<double>(value))};
  const IFCMeasure* measure = findMeasure(type);
  return {measure ? measure->entity : "IfcReal", ExporterIFC::rounded(std::get<double>(value))};
}

// What came from a file goes back as what it was there: "IfcLabel".
static IFCTyped typedOf(const ExporterIFC& exporter, ElementId parameter, const IFCPropertyValue& value,
                        ParameterType type) {
  IFCTyped typed = typedOf(value, type);
  const auto* known = exporter.document().only<IFCIds>();
  const std::string* was = known ? known->findMeasure(parameter) : nullptr;
  // Only the general types give way to the remembered one. A length that was converted keeps its
  // measure, and a bool stays IfcBoolean.
  if (was && (typed.type == "IfcText" || typed.type == "IfcReal"))
    if (const std::string_view own = propertyValueCalled(*was); !own.empty()) typed.type = own;
  return typed;
}

static IFCPSetEntry entryFor(const StandardProperty& p) {
  IFCPSetEntry entry(p.name);
  entry.type = p.type;
  entry.calculator = p.calculator ? &IFCPropertyCalculator::get(p.calculator) : nullptr;
  // Without a calculator the value is a parameter of the type, as with FireRating.
  entry.isTypeProperty = !p.calculator;
  if (p.parameter != BuiltInParameter::INVALID) entry.builtInParameterId = p.parameter;
  return entry;
}
// The place in the table is the distance from its start, so the argument must be a row of the
// table itself and not a copy. Entries are made once, at the first call.
static const IFCPSetEntry& entryOf(const StandardProperty& p) {  // of the table
  static const std::vector<IFCPSetEntry> all = [] {
    std::vector<IFCPSetEntry> made;
    for (const StandardProperty& each : standardProperties) made.push_back(entryFor(each));
    return made;
  }();
  return all[std::size_t(&p - standardProperties)];
}
// Gives the value that an element has for a standard property, without writing it. No body is
// passed, so a beam's span comes from the calculator here. A set or name that the table lacks
// gives an empty value.
IFCPropertyValue standardValue(const Element& e, std::string_view set, std::string_view name) {
  for (const StandardProperty& p : standardProperties)
    if (set == p.set && name == p.name)
      return entryOf(p).getValue(&e, e.document().find<ElementType>(e.typeId), nullptr);
  return {};
}

// What files have said and nothing else here tells stands in parameters that are called "Pset_BeamCommon.Span".
static std::optional<std::string> setOfFile(const ParamDef& def) {
  // Both the group and the dot are needed: "Pset_BeamCommon.Span" in PG_IFC gives
  // "Pset_BeamCommon", while the same caption in another group is an ordinary parameter.
  const std::size_t dot = def.groupId == BuiltInParameterGroup::PG_IFC ? def.caption.find('.') : std::string::npos;
  return dot == std::string::npos ? std::nullopt : std::optional(def.caption.substr(0, dot));
}

// In the order of their names.
static IFCHandles writeParameters(ExporterIFC& exporter, const Element& carrier,
                                  const std::vector<ElementId>& parameters) {
  // The map sorts the properties by name and keeps one for each caption. The first parameter with
  // a value wins, so the order of the list decides between equal captions.
  std::map<std::string, IFCAnyHandle> properties;
  for (const ElementId id : parameters) {
    const auto def = getParamDef(exporter.document(), id);
    // Hidden parameters are left out. So are those that came from files, because setsOfFiles puts
    // them into sets of their own.
    const bool isOwn = def && def->userVisible && !setOfFile(*def);
    const IFCPropertyValue value = isOwn ? valueOfParameter(carrier, id) : IFCPropertyValue();
    if (value.index() > 0 && !properties.contains(def->caption))
      properties[def->caption] = addProperty(exporter, def->caption, typedOf(value, def->type));
  }
  IFCHandles all;
  for (const auto& [name, property] : properties) all.appendOne(property);
  return all;
}
void addParameters(ExporterIFC& exporter, const Element& carrier, const IFCAnyHandle& product, const char* setName,
                   const std::vector<ElementId>& parameters) {
  addSet(exporter, "IfcPropertySet", {product}, setName, writeParameters(exporter, carrier, parameters));
}

// The products share one set. Unlike writeParameters, this takes values as they are given: it does
// not look whether users see the parameter, and it keeps the order of the ids.
void addValues(ExporterIFC& exporter, const IFCHandles& products, const char* setName, const ValuesByIds& values) {
  IFCHandles all;
  for (const auto& [id, value] : values) {
    const auto def = getParamDef(exporter.document(), id);
    const IFCPropertyValue told = def ? toFile(exporter.document(), id, value) : IFCPropertyValue();
    if (told.index() > 0) all.appendOne(addProperty(exporter, def->caption, typedOf(told, def->type)));
  }
  addSet(exporter, "IfcPropertySet", products, setName, all);
}

using SetsOfFiles = std::map<std::string, std::map<std::string, IFCAnyHandle>>;  // by their names, and the properties'
// Gathers the parameters that came from files by set and name. A prefix in whose picks those of
// one place and is cut off: with "A." the caption "A.B.C" gives the set "B" and the name "C".
static SetsOfFiles setsOfFiles(ExporterIFC& exporter, const Element& e, std::string_view whose = "") {
  SetsOfFiles sets;
  for (const auto& [id, value] : *e.boundParameters) {
    const auto def = getParamDef(exporter.document(), id);
    if (!def || !setOfFile(*def) || !def->caption.starts_with(whose)) continue;
    // The search begins after the prefix, so the dot found is the one between set and name. A
    // caption with no further dot is passed over.
    const std::size_t dot = def->caption.find('.', whose.size());
    const IFCPropertyValue told = dot == std::string::npos ? IFCPropertyValue() : valueOfParameter(e, id);
    if (told.index() == 0) continue;
    const std::string set = def->caption.substr(whose.size(), dot - whose.size()), name = def->caption.substr(dot + 1);
    sets[set][name] = addProperty(exporter, name, typedOf(exporter, id, told, def->type));
  }
  return sets;
}
static void addSets(ExporterIFC& exporter, const IFCAnyHandle& product, const SetsOfFiles& sets) {
  for (const auto& [set, properties] : sets) {
    IFCHandles all;
    for (const auto& [name, property] : properties)
      if (property.hasValue()) all.appendOne(property);
    addSet(exporter, "IfcPropertySet", {product}, set, all);
  }
}
void addPropertySetsOfPlaces(ExporterIFC& exporter) {
  // The order must be that of kPlaces, as both are read with the same index. ProjectInfo holds the
  // parameters of all three places, and the prefix tells whose they are; levels carry their own
  // without one.
  const IFCAnyHandle places[]{exporter.getProject(), exporter.getSite(), exporter.getBuilding()};
  if (const auto* info = exporter.document().only<ProjectInfo>())
    for (std::size_t i = 0; i < std::size(places); ++i)
      addSets(exporter, places[i], setsOfFiles(exporter, *info, kPlaces[i].first));
  for (const auto& [id, level] : exporter.getLevels())
    addSets(exporter, level.handle, setsOfFiles(exporter, exporter.document().at<Element>(id)));
}

// The mark comes first, then bound and kept parameters. A caption that turns up twice does no
// harm, as writeParameters takes the first that has a value.
static std::vector<ElementId> filledIn(const Element& carrier) {  // by users
  std::vector<ElementId> filled{BuiltInParameter::ALL_MODEL_MARK};
  for (const ParameterValues* values : {&carrier.boundParameters, &carrier.keptParameters})
    for (const auto& [id, value] : **values) filled.push_back(id);
  return filled;
}

// Thousands of chairs have one type.
static void addTypeParameters(ExporterIFC& exporter, const ElementType& type, const IFCAnyHandle& product) {
  IFCFileOwner& file = exporter.file();
  // The position tells whether the document has changed since the properties were remembered; if
  // it has, they are read anew.
  const std::size_t position = exporter.document().position();
  const auto [known, isNew] = exporter.typeProperties.try_emplace(type.id());
  ExporterIFC::TypeProperties& same = known->second;
  IFCHandles all;
  if (isNew || same.position != position) {
    // Records are numbered in the order in which they are written, so those made by
    // writeParameters are the ones after this count. Nothing else may be written to the file
    // before the loop has copied them.
    const int before = file.count();
    all = writeParameters(exporter, type, filledIn(type));
    same = {{}, {}, position};
    for (int number = before + 1; number <= file.count(); ++number)
      same.records.push_back(file.recordOf(IFCAnyHandle(file, number)));
    for (const IFCAnyHandle& property : all)
      same.inSet.push_back(std::size_t(property.getHandleAsInteger() - before - 1));
  } else {
    // A later element of the type gets new records with the same content, without reading the
    // parameters again. They are written in their first order, so that the remembered places still
    // fit.
    IFCHandles written;
    for (const IFCFileOwner::Record& record : same.records) written.appendOne(file.create(record));
    for (const std::size_t place : same.inSet) all.appendOne(written[int(place)]);
  }
  addSet(exporter, "IfcPropertySet", {product}, "Type parameters", all);
}

void addPropertySets(ExporterIFC& exporter, const Element& e, const IFCAnyHandle& product,
                     const IFCExportBodyParams* body) {
  const auto* type = e.document().find<ElementType>(e.typeId);
  const IFCEntity& entity = exporter.file().entityOf(product);
  // These come first, so that what a file said wins over what is calculated. A beam that came with
  // "Pset_BeamCommon.Span" keeps that span, and its slope is still calculated.
  SetsOfFiles sets = setsOfFiles(exporter, e);
  for (const StandardProperty& p : standardProperties) {
    if (!entity.isKindOf(ifcEntity(p.entity))) continue;
    // The lookup makes an entry even if no value follows; addSets passes over such empty handles.
    IFCAnyHandle& property = sets[p.set][p.name];
    if (!property.hasValue()) property = entryOf(p).process(exporter, &e, type, body);
  }
  addSets(exporter, product, sets);
  addParameters(exporter, e, product, "Parameters", filledIn(e));
  if (type) addTypeParameters(exporter, *type, product);
}

}  // namespace Vantrel::Engine
