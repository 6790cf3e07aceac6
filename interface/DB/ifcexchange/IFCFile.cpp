/*
 * Writes instances of IFC entities into the engine's file and returns handles to them. Most
 * methods pass their parameters to makeInstance, where valueOf turns them into attribute values
 * and the file's create assigns them by position or by a list of names. Handles tie the instances
 * together, so parts are made first: points and directions before a placement, items before their
 * representation, that before the product. Methods that need typed values or several instances at
 * once call create themselves, while CreateExtrudedSolidFromCurveLoop and CreateStyle work through
 * the exporter.
 */
#include "interface/DB/ifcexchange/IFCFile.h"
#include "engine/ifcexchange/shapes.h"
#include "engine/types/ElementType.h"
#include "interface/core/Geometry.h"
#include "interface/DB/geometry/CurveLoop.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/ifcexchange/ExporterIFC.h"
#include "interface/DB/ifcexchange/handles.h"
#include "interface/DB/types/ElementType.h"

namespace Vantrel::Tarsil::DB::IFC {

using eng::IFCTyped, eng::IFCValue;

// Takes the address of the engine's file, not a copy, so whatever is created through this object
// lands in that very file.
IFCFile::IFCFile(Engine& file) : m_wpRefObject(&file) {}

// --- arguments as values of attributes

static IFCValue valueOf(const eng::IFCLabel& v) { return v.text ? IFCValue(*v.text) : IFCValue(); }
// As with labels, a missing content becomes the empty value, which leaves the attribute unset. The
// test is for presence, not for size: a measure of 0 is written as 0.
static IFCValue valueOf(const eng::IFCMeasureValue& v) { return v.value ? IFCValue(*v.value) : IFCValue(); }
static IFCValue valueOf(const eng::IFCAnyHandle& v) { return v; }
static IFCValue valueOf(const std::vector<Ref<IFCAnyHandle>>& v) { return handlesIn(v); }
static IFCValue valueOf(const std::vector<double>& v) { return Arr<double>(v); }
// A plain string has no unset state, unlike a label. Parameters of type String therefore reach the
// file as text in every case.
static IFCValue valueOf(const std::string& v) { return v; }
// Elements have no counterpart in the file. This overload exists so that methods can take them as
// arguments like the others; the names lists mark their places with a dash.
static IFCValue valueOf(const eng::Element&) { return {}; }
template<class T>
requires std::is_arithmetic_v<T> IFCValue valueOf(T v) { return v; }
// An enumeration is handed on as its number, not as its literal, so renumbering one changes what
// create receives. Kinds that arrive as String go on as text instead.
template<class T>
requires std::is_enum_v<T> IFCValue valueOf(T v) { return int(v); }

// Makes an instance. The arguments are its attributes in the order of the schema, or those that the names say.
template<class... A> static Ref<IFCAnyHandle> makeInstance(const IFCFile* file, const char* entity, const char* names,
                                                           const Arg<A>&... arguments) {
  // The names list has one entry for each argument, parted by single blanks. A name sends the
  // argument to that attribute, an entry left blank keeps the attribute at its own position, and a
  // dash marks an argument that is not written. Attributes that no entry reaches stay unset.
  // Whoever adds, removes or moves a parameter has to change the list along with it.
  return callChecked(
      [&](const auto&... values) {
        // Picks the overload of valueOf by the type of each argument. The values keep the order of
        // the arguments, on which the assignment by position rests.
        const Arr<IFCValue> all{valueOf(values)...};
        return handleOf(engine(file).create(entity, all, names));
      },
      arguments...);
}

// --- building elements

#define WALL(Entity)                                                                                               \
  Ref<IFCAnyHandle> IFCFile::Create##Entity(Label ifcGUID, Handle ownerHistory, Label name, Label description,     \
                                            Label objectType, Handle localPlacement, Label elementIdentifierLabel, \
                                            Handle representation) const {                                         \
    return makeInstance(this, "Ifc" #Entity,                                                                       \
                        "GlobalId OwnerHistory Name Description ObjectType ObjectPlacement Tag Representation",    \
                        ARG(ifcGUID), ARG(ownerHistory), ARG(name), ARG(description), ARG(objectType),             \
                        ARG(localPlacement), ARG(elementIdentifierLabel), ARG(representation));                    \
  }
// The macro forms both the method and the entity from one word: Wall gives CreateWall and
// "IfcWall". Names are needed as the parameters put the tag before the representation, while the
// schema has them the other way round; by position the two would be swapped.
WALL(Wall)
WALL(WallStandardCase)
WALL(CurtainWall)

#define SLAB(Entity, KindAttribute)                                                                                \
  Ref<IFCAnyHandle> IFCFile::Create##Entity(Label ifcGUID, Handle ownerHistory, Label name, Label description,     \
                                            Label objectType, Handle localPlacement, Label elementIdentifierLabel, \
                                            const String& ifcEnumType, Handle representation) const {              \
    return makeInstance(this, "Ifc" #Entity,                                                                       \
                        "GlobalId OwnerHistory Name Description ObjectType ObjectPlacement Tag " KindAttribute     \
                        " Representation",                                                                         \
                        ARG(ifcGUID), ARG(ownerHistory), ARG(name), ARG(description), ARG(objectType),             \
                        ARG(localPlacement), ARG(elementIdentifierLabel), ARG(ifcEnumType), ARG(representation));  \
  }
SLAB(Roof, "ShapeType")
SLAB(Slab, "PredefinedType")

#define PRODUCT_PARAMETERS                                                                                         \
  Label guid, Handle ownerHistory, Label name, Label description, Label instanceObjectType, Handle localPlacement, \
      Handle productRepresentation, Label elemId
#define PRODUCT_ARGUMENTS                                                                                  \
  ARG(guid), ARG(ownerHistory), ARG(name), ARG(description), ARG(instanceObjectType), ARG(localPlacement), \
      ARG(productRepresentation), ARG(elemId)
#define PRODUCT(Entity)                                                 \
  Ref<IFCAnyHandle> IFCFile::Create##Entity(PRODUCT_PARAMETERS) const { \
    return makeInstance(this, "Ifc" #Entity, "", PRODUCT_ARGUMENTS);    \
  }
PRODUCT(Column)
PRODUCT(DistributionFlowElement)
PRODUCT(EnergyConversionDevice)
PRODUCT(FlowController)
PRODUCT(FlowFitting)
PRODUCT(FlowMovingDevice)
PRODUCT(FlowSegment)
PRODUCT(FlowStorageDevice)
PRODUCT(FlowTerminal)
PRODUCT(FlowTreatmentDevice)
PRODUCT(FurnishingElement)
PRODUCT(Member)
PRODUCT(OpeningElement)
PRODUCT(Plate)

Ref<IFCAnyHandle> IFCFile::CreateDoor(PRODUCT_PARAMETERS, Measure height, Measure width) const {
  // The shared product parameters already stand in the order of the schema, so no names are
  // needed. Height and width follow as the ninth and tenth attribute, height first; both are
  // measures, so the compiler would not notice a swap.
  return makeInstance(this, "IfcDoor", "", PRODUCT_ARGUMENTS, ARG(height), ARG(width));
}
Ref<IFCAnyHandle> IFCFile::CreateWindow(PRODUCT_PARAMETERS, Measure height, Measure width) const {
  return makeInstance(this, "IfcWindow", "", PRODUCT_ARGUMENTS, ARG(height), ARG(width));
}
Ref<IFCAnyHandle> IFCFile::CreateBuildingElementProxy(PRODUCT_PARAMETERS, IFCElementComposition proxyType) const {
  return makeInstance(this, "IfcBuildingElementProxy", "", PRODUCT_ARGUMENTS, ARG(proxyType));
}
Ref<IFCAnyHandle> IFCFile::CreateDistributionControlElement(PRODUCT_PARAMETERS, Label controlElemId) const {
  // The identifier of the control element is the ninth attribute, directly after the eight shared
  // ones.
  return makeInstance(this, "IfcDistributionControlElement", "", PRODUCT_ARGUMENTS, ARG(controlElemId));
}
Ref<IFCAnyHandle> IFCFile::CreateTransportElement(PRODUCT_PARAMETERS, const String& transportTypeOpt,
                                                  Measure capacityByWeightOpt, Measure capacityByNumOpt,
                                                  const Ref<Element>& familyInstance,
                                                  const Ref<ElementType>& familySymbol) const {
  // The eight leading blanks are eight empty entries, one for each of the product arguments, which
  // thus keep their positions. OperationType is the ninth entry. The two dashes drop the family
  // instance and its symbol. Removing a blank would shift every later argument by one attribute.
  return makeInstance(this, "IfcTransportElement", "        OperationType CapacityByWeight CapacityByNumber - -",
                      PRODUCT_ARGUMENTS, ARG(transportTypeOpt), ARG(capacityByWeightOpt), ARG(capacityByNumOpt),
                      ARG(familyInstance), ARG(familySymbol));
}

// --- rooms and notes

static const char* sideOf(bool isExternal) { return isExternal ? "EXTERNAL" : "INTERNAL"; }

Ref<IFCAnyHandle> IFCFile::CreateSpace(Label ifcGUID, Handle ownerHistory, Label name, Label description,
                                       Label objectType, Handle objectPlacement, Handle productRepresentation,
                                       Label elementLongName, IFCElementComposition compositionType,
                                       bool isObjectExterior, Measure elevationWithFlooring) const {
  // The attribute is an enumeration of the schema, not a boolean. Passed as it is, the flag would
  // go through valueOf as a bool, so it is turned into the literal first.
  const String side = sideOf(isObjectExterior);
  return makeInstance(this, "IfcSpace", "", ARG(ifcGUID), ARG(ownerHistory), ARG(name), ARG(description),
                      ARG(objectType), ARG(objectPlacement), ARG(productRepresentation), ARG(elementLongName),
                      ARG(compositionType), ARG(side), ARG(elevationWithFlooring));
}
Ref<IFCAnyHandle> IFCFile::CreateAnnotation(Label ifcGUID, Handle ifcOwnerHistory, Label name, Label description,
                                            Label objectType, Handle localPlacement, Handle representation) const {
  // An annotation is a product but no building element, so its attributes end with the
  // representation and there is no tag to pass.
  return makeInstance(this, "IfcAnnotation", "", ARG(ifcGUID), ARG(ifcOwnerHistory), ARG(name), ARG(description),
                      ARG(objectType), ARG(localPlacement), ARG(representation));
}

// --- types. The literal of their own enumeration comes first, though it is their last attribute

static const std::string& namesOfType(const char* entity) {  // the attributes, in the order of the parameters
  // The lists are kept for the life of the program and built once per entity. Entries of a
  // std::map stay where they are when others are added, so the returned reference, and the c_str()
  // taken from it, remain valid.
  static std::map<std::string, std::string> known;
  std::string& names = known[entity];
  // An empty text means that the entity was just added by the lookup above. If its last attribute
  // is PredefinedType, the list begins "PredefinedType GlobalId OwnerHistory" and has twelve
  // entries, matching the twelve parameters of IFC_TYPE: the literal, nine common attributes, and
  // two elements that are not written.
  if (names.empty())
    names = std::string(eng::ifcEntity(entity).attributes.back().name) +
            " GlobalId OwnerHistory Name Description ApplicableOccurrence HasPropertySets RepresentationMaps Tag "
            "ElementType - -";
  return names;
}
// Has to be defined before the list of types is included below, which expands it once for each
// type. A new parameter here needs a new entry in namesOfType at the same place, and a matching
// declaration in the class.
#define IFC_TYPE(Entity)                                                                                              \
  Ref<IFCAnyHandle> IFCFile::Create##Entity(                                                                          \
      const String& ifcEnumType, Label guid, Handle ownerHistory, Label name, Label description,                      \
      Label applicableOccurrence, Handles propertySets, Handles representationMapList, Label elemId, Label typeName,  \
      const Ref<Element>& familyInstance, const Ref<ElementType>& familySymbol) const {                               \
    return makeInstance(this, "Ifc" #Entity, namesOfType("Ifc" #Entity).c_str(), ARG(ifcEnumType), ARG(guid),         \
                        ARG(ownerHistory), ARG(name), ARG(description), ARG(applicableOccurrence), ARG(propertySets), \
                        ARG(representationMapList), ARG(elemId), ARG(typeName), ARG(familyInstance),                  \
                        ARG(familySymbol));                                                                           \
  }
#include "runtime/vocabulary/ifcTypes.inc"

// Written out by hand because this type has no enumeration of its own. Its last attribute is
// already ElementType, which namesOfType would take for the literal and then name a second time.
Ref<IFCAnyHandle> IFCFile::CreateSystemFurnitureElementType(Label guid, Handle ownerHistory, Label name,
                                                            Label description, Label applicableOccurrence,
                                                            Handles propertySets, Handles representationMapList,
                                                            Label elemId, Label typeName) const {
  return makeInstance(this, "IfcSystemFurnitureElementType", "", ARG(guid), ARG(ownerHistory), ARG(name),
                      ARG(description), ARG(applicableOccurrence), ARG(propertySets), ARG(representationMapList),
                      ARG(elemId), ARG(typeName));
}
Ref<IFCAnyHandle> IFCFile::CreateDoorStyle(Label doorStyleGUID, Handle ownerHistory, Label name, Label descriptionOpt,
                                           Label applicableOccurrenceOpt, Handles propertySets, Handles repMapList,
                                           Label doorStyleElemId, IFCDoorStyleOperation operationType,
                                           const String& constructionType, bool paramTakesPrecedence,
                                           bool sizeable) const {
  // The parameters match the schema, where the operation of a door style precedes its
  // construction. The operation arrives as an enumeration, the construction as text.
  return makeInstance(this, "IfcDoorStyle", "", ARG(doorStyleGUID), ARG(ownerHistory), ARG(name), ARG(descriptionOpt),
                      ARG(applicableOccurrenceOpt), ARG(propertySets), ARG(repMapList), ARG(doorStyleElemId),
                      ARG(operationType), ARG(constructionType), ARG(paramTakesPrecedence), ARG(sizeable));
}
Ref<IFCAnyHandle> IFCFile::CreateWindowStyle(Label doorStyleGUID, Handle ownerHistory, Label name, Label descriptionOpt,
                                             Label applicableOccurrenceOpt, Handles propertySets, Handles repMapList,
                                             Label windowStyleElemId, IFCWindowStyleOperation operationType,
                                             const String& constructionType, bool paramTakesPrecedence,
                                             bool sizeable) const {
  // Here the schema has the construction before the operation, the opposite of a door style, while
  // the parameters keep the order of CreateDoorStyle. So the first eight arguments go by position,
  // through the eight blanks, and the last four by name.
  return makeInstance(this, "IfcWindowStyle",
                      "        OperationType ConstructionType ParameterTakesPrecedence Sizeable", ARG(doorStyleGUID),
                      ARG(ownerHistory), ARG(name), ARG(descriptionOpt), ARG(applicableOccurrenceOpt),
                      ARG(propertySets), ARG(repMapList), ARG(windowStyleElemId), ARG(operationType),
                      ARG(constructionType), ARG(paramTakesPrecedence), ARG(sizeable));
}

// --- what belongs to what

Ref<IFCAnyHandle> IFCFile::CreateRelAggregates(Label guid, Handle ownerHistory, Label name, Label description,
                                               Handle elem, Handles relatedElems) const {
  return makeInstance(this, "IfcRelAggregates", "", ARG(guid), ARG(ownerHistory), ARG(name), ARG(description),
                      ARG(elem), ARG(relatedElems));
}
Ref<IFCAnyHandle> IFCFile::CreateRelFillsElement(Label guid, Handle ownerHistory, Label name, Label description,
                                                 Handle openingElement, Handle buildingElement) const {
  // The opening comes first and the element that fills it second, such as a door. Both are plain
  // handles, so exchanged arguments compile and turn the relation around.
  return makeInstance(this, "IfcRelFillsElement", "", ARG(guid), ARG(ownerHistory), ARG(name), ARG(description),
                      ARG(openingElement), ARG(buildingElement));
}
Ref<IFCAnyHandle> IFCFile::CreateRelVoidsElement(Label guid, Handle ownerHistory, Label name, Label description,
                                                 Handle buildingElement, Handle openingElement) const {
  // The reverse of CreateRelFillsElement: first the element that is cut, then the opening. A door
  // in a wall takes both relations, with the same opening in each.
  return makeInstance(this, "IfcRelVoidsElement", "", ARG(guid), ARG(ownerHistory), ARG(name), ARG(description),
                      ARG(buildingElement), ARG(openingElement));
}
Ref<IFCAnyHandle> IFCFile::CreateRelSpaceBoundary(Label ifcGUID, Handle ownerHistory, Label name, Label description,
                                                  Handle relatingSpace, Handle relatedBuildingElement,
                                                  Handle connectionGeometry, IFCSpaceBoundaryType spaceBoundaryType,
                                                  bool isObjectExternal) const {
  // The same conversion as in CreateSpace: the schema expects a literal for the side.
  const String side = sideOf(isObjectExternal);
  return makeInstance(this, "IfcRelSpaceBoundary", "", ARG(ifcGUID), ARG(ownerHistory), ARG(name), ARG(description),
                      ARG(relatingSpace), ARG(relatedBuildingElement), ARG(connectionGeometry), ARG(spaceBoundaryType),
                      ARG(side));
}
// Shared by both overloads below. The schema puts the related objects before the property
// definition, the parameters after it, hence the names. Name and Description are not in the list
// and stay unset.
static constexpr const char* kDefinition = "GlobalId OwnerHistory RelatingPropertyDefinition RelatedObjects";
Ref<IFCAnyHandle> IFCFile::CreateRelDefinesByProperties(Label ifcGUIDLabel, Handle ownerHistory, Handle obj1,
                                                        Handles relatedObjects) const {
  return makeInstance(this, "IfcRelDefinesByProperties", kDefinition, ARG(ifcGUIDLabel), ARG(ownerHistory), ARG(obj1),
                      ARG(relatedObjects));
}
Ref<IFCAnyHandle> IFCFile::CreateRelDefinesByProperties(Label ifcGUIDLabel, Handle ownerHistory, Handle propertySet,
                                                        Handle object) const {
  // The attribute holds a set, so the single object is wrapped in a list of one. That list is a
  // local variable; the Arg is therefore built by hand with the name "object", the parameter that
  // the caller knows.
  const std::vector objects{object};
  return makeInstance(this, "IfcRelDefinesByProperties", kDefinition, ARG(ifcGUIDLabel), ARG(ownerHistory),
                      ARG(propertySet), Arg(objects, ManagedToNativeParameter("object")));
}

// --- properties and materials

Ref<IFCAnyHandle> IFCFile::CreatePropertySet(Label ifcGUID, Handle ownerHistory, Label name, Label description,
                                             Handles properties) const {
  return makeInstance(this, "IfcPropertySet", "", ARG(ifcGUID), ARG(ownerHistory), ARG(name), ARG(description),
                      ARG(properties));
}
Ref<IFCAnyHandle> IFCFile::CreateElementQuantity(Label ifcGUID, Handle ownerHistory, Label name, Label description,
                                                 Label methodOfMeasurement,
                                                 Handles IfcElementQuantity_Quantities) const {
  // The quantities must have been created before, as their handles are stored here. The method of
  // measurement is a label and may be missing.
  return makeInstance(this, "IfcElementQuantity", "", ARG(ifcGUID), ARG(ownerHistory), ARG(name), ARG(description),
                      ARG(methodOfMeasurement), ARG(IfcElementQuantity_Quantities));
}
Ref<IFCAnyHandle> IFCFile::CreateDoorLiningProperties(Label doorLiningGUID, Handle ownerHistory, Label doorLiningName,
                                                      Label descriptionOpt, Measure liningDepthOpt,
                                                      Measure liningThicknessOpt, Measure thresholdDepthOpt,
                                                      Measure thresholdThicknessOpt, Measure transomThicknessOpt,
                                                      Measure transomOffsetOpt, Measure liningOffsetOpt,
                                                      Measure thresholdOffsetOpt, Measure casingThicknessOpt,
                                                      Measure casingDepthOpt, Handle shapeAspectStyleOpt) const {
  // Ten measures in a row are assigned by position alone. They share one type, so a changed order
  // compiles and quietly writes a depth as a thickness; keep the signature and this list in step
  // with the schema.
  return makeInstance(this, "IfcDoorLiningProperties", "", ARG(doorLiningGUID), ARG(ownerHistory), ARG(doorLiningName),
                      ARG(descriptionOpt), ARG(liningDepthOpt), ARG(liningThicknessOpt), ARG(thresholdDepthOpt),
                      ARG(thresholdThicknessOpt), ARG(transomThicknessOpt), ARG(transomOffsetOpt), ARG(liningOffsetOpt),
                      ARG(thresholdOffsetOpt), ARG(casingThicknessOpt), ARG(casingDepthOpt), ARG(shapeAspectStyleOpt));
}
Ref<IFCAnyHandle> IFCFile::CreateDoorPanelProperties(Label doorPanelGUID, Handle ownerHistory, Label doorLiningName,
                                                     Label descriptionOpt, Measure panelDepthOpt,
                                                     const String& panelOperation, Measure panelWidthOpt,
                                                     const String& panelPosition, Handle shapeAspectStyleOpt) const {
  // The depth of the panel comes before its operation, the width after it. Operation and position
  // are texts and have to be literals of the schema; nothing here checks them.
  return makeInstance(this, "IfcDoorPanelProperties", "", ARG(doorPanelGUID), ARG(ownerHistory), ARG(doorLiningName),
                      ARG(descriptionOpt), ARG(panelDepthOpt), ARG(panelOperation), ARG(panelWidthOpt),
                      ARG(panelPosition), ARG(shapeAspectStyleOpt));
}
Ref<IFCAnyHandle> IFCFile::CreateWindowLiningProperties(Label doorLiningGUID, Handle ownerHistory,
                                                        Label windowLiningName, Label descriptionOpt,
                                                        Measure liningDepthOpt, Measure liningThicknessOpt,
                                                        Measure transomThicknessOpt, Measure mullionThicknessOpt,
                                                        Measure firstTransomOffsetOpt, Measure secondTransomOffsetOpt,
                                                        Measure firstMullionOffsetOpt, Measure secondMullionOffsetOpt,
                                                        Handle shapeAspectStyleOpt) const {
  // Unlike the door lining, this has thicknesses for transoms and mullions and two offsets for
  // each of them. Measures without a value leave their attribute unset, as for a window without a
  // second mullion.
  return makeInstance(this, "IfcWindowLiningProperties", "", ARG(doorLiningGUID), ARG(ownerHistory),
                      ARG(windowLiningName), ARG(descriptionOpt), ARG(liningDepthOpt), ARG(liningThicknessOpt),
                      ARG(transomThicknessOpt), ARG(mullionThicknessOpt), ARG(firstTransomOffsetOpt),
                      ARG(secondTransomOffsetOpt), ARG(firstMullionOffsetOpt), ARG(secondMullionOffsetOpt),
                      ARG(shapeAspectStyleOpt));
}
Ref<IFCAnyHandle> IFCFile::CreateWindowPanelProperties(Label panelGUID, Handle ownerHistory, Label windowLiningName,
                                                       Label descriptionOpt, const String& panelOperation,
                                                       const String& panelPosition, Measure frameDepthOpt,
                                                       Measure frameThicknessOpt, Handle shapeAspectStyleOpt) const {
  // Other than for a door panel, operation and position come first here and the two measures of
  // the frame after them.
  return makeInstance(this, "IfcWindowPanelProperties", "", ARG(panelGUID), ARG(ownerHistory), ARG(windowLiningName),
                      ARG(descriptionOpt), ARG(panelOperation), ARG(panelPosition), ARG(frameDepthOpt),
                      ARG(frameThicknessOpt), ARG(shapeAspectStyleOpt));
}
Ref<IFCAnyHandle> IFCFile::CreateMaterial(Label materialName) const {
  return makeInstance(this, "IfcMaterial", "", ARG(materialName));
}
Ref<IFCAnyHandle> IFCFile::CreateComplexProperty(const String& name, Handles value) const {
  const String usage = "";  // the schema wants one
  // Names are used because the schema places the usage before the properties and has a description
  // in between the name and both, which stays unset here. The usage is passed as a String since a
  // label could be left without a value.
  return makeInstance(this, "IfcComplexProperty", "Name HasProperties UsageName", ARG(name), ARG(value), ARG(usage));
}
Ref<IFCAnyHandle> IFCFile::CreateIntegerProperty(const Ref<ExporterIFC>& exporterIFC, const String& name,
                                                 int value) const {
  // The exporter may be null and is not used: the lambda receives it as a pointer without a name.
  // The property goes into the file of this object.
  return callChecked(
      [&](auto*, const std::string& called, int number) {
        // The nominal value may be of many types in the schema, so a bare number would not say
        // which one is meant; IFCTyped adds the name, as in IFCINTEGER(5). The description is left
        // unset in the second place, and the unit, which would come fourth, is not passed.
        return handleOf(
            engine(this).create("IfcPropertySingleValue", {called, eng::kUnset, IFCTyped{"IfcInteger", number}}));
      },
      OPTIONAL(exporterIFC), ARG(name), ARG(value));
}
Ref<IFCAnyHandle> IFCFile::CreateStringProperty(const String& name, const String& value) const {
  return call(
      [&](const std::string& called, const std::string& text) {
        // Built like the integer property, with IfcText as the type of the value. Going through
        // makeInstance would pass the text without that type.
        return handleOf(
            engine(this).create("IfcPropertySingleValue", {called, eng::kUnset, IFCTyped{"IfcText", text}}));
      },
      ARG(name), ARG(value));
}

// --- where things are

static Arr<double> numbersOf(const geo::Vec& v) { return {v.x, v.y, v.z}; }
// Writes four instances: the point, the two directions, then the placement that refers to them.
// "up" becomes the z axis and "along" the reference for x. Numbers go in as they come, neither
// scaled to the units of the file nor brought to length one, so callers have to see to both.
static eng::IFCAnyHandle axesAt(eng::IFCFileOwner& file, const geo::Vec& origin, const geo::Vec& up,
                                const geo::Vec& along) {
  const auto location = file.create("IfcCartesianPoint", {numbersOf(origin)}),
             axis = file.create("IfcDirection", {numbersOf(up)}),
             reference = file.create("IfcDirection", {numbersOf(along)});
  return file.create("IfcAxis2Placement3D", {location, axis, reference});
}

Ref<IFCAnyHandle> IFCFile::CreateCartesianPoint(const XYZ& point) const {
  // The coordinates are written unchanged, so they must already count in the units of the file.
  return call(
      [&](const XYZ& p) { return handleOf(engine(this).create("IfcCartesianPoint", {numbersOf(geo::toVec(p))})); },
      ARG(point));
}
Ref<IFCAnyHandle> IFCFile::CreateCartesianPoint(const std::vector<double>& cartesianPointCoordinates) const {
  // The number of coordinates decides between a point in the plane and one in space: {2, 3} gives
  // the former, {2, 3, 0} the latter. Nothing is filled in or checked here.
  return makeInstance(this, "IfcCartesianPoint", "", ARG(cartesianPointCoordinates));
}
Ref<IFCAnyHandle> IFCFile::CreateDirection(const std::vector<double>& directionRatios) const {
  return makeInstance(this, "IfcDirection", "", ARG(directionRatios));
}
Ref<IFCAnyHandle> IFCFile::CreateAxis2Placement3D(Handle orig, Handle dir, Handle ref) const {
  return makeInstance(this, "IfcAxis2Placement3D", "", ARG(orig), ARG(dir), ARG(ref));
}
Ref<IFCAnyHandle> IFCFile::CreateAxis2Placement3D(const XYZ& orig, const XYZ& dir, const XYZ& ref) const {
  return call(
      [&](const XYZ& origin, const XYZ& up, const XYZ& along) {
        return handleOf(axesAt(engine(this), geo::toVec(origin), geo::toVec(up), geo::toVec(along)));
      },
      ARG(orig), ARG(dir), ARG(ref));
}
Ref<IFCAnyHandle> IFCFile::CreateAxis2Placement3D(const Ref<Transform>& trf) const {
  // The y axis of the transform is not written, since the schema derives it from the other two as
  // z × x: with z (0, 0, 1) and x (1, 0, 0) it is (0, 1, 0). The transform therefore has to be
  // right-handed; a mirrored one cannot be expressed this way.
  return call([&](const geo::Trf& t) { return handleOf(axesAt(engine(this), t.origin, t.z, t.x)); }, ARG(trf));
}
Ref<IFCAnyHandle> IFCFile::CreateAxis2Placement3D() const {
  return call([&] {
    Engine& file = engine(this);
    // The location alone is enough: without axis and reference direction the schema takes the z
    // and x axes of the surrounding coordinates.
    return handleOf(file.create("IfcAxis2Placement3D", {file.create("IfcCartesianPoint", {Arr<double>{0, 0, 0}})}));
  });
}
Ref<IFCAnyHandle> IFCFile::CreateLocalPlacement(Handle placementRelToOpt, Handle relativePlacement) const {
  // Where the first handle has no value, the placement is relative to no other one and counts in
  // the coordinates of the whole model.
  return makeInstance(this, "IfcLocalPlacement", "", ARG(placementRelToOpt), ARG(relativePlacement));
}
Ref<IFCAnyHandle> IFCFile::Create3DAxisFromLocalPlacement(Handle genLocalPlacement) const {
  return call(
      [&](const eng::IFCAnyHandle& placement) {
        // Reduces the placement to one transform and writes that as new axes. The result is an
        // IfcAxis2Placement3D, which unlike a local placement refers to no parent, so later
        // changes to the original do not reach it.
        const geo::Trf at = eng::totalTrfOf(placement, 1);
        return handleOf(axesAt(engine(this), at.origin, at.z, at.x));
      },
      ARG(genLocalPlacement));
}
Ref<IFCAnyHandle> IFCFile::CreateCartesianTransformationOperator3D(Handle axis1Opt, Handle axis2Opt, Handle localOrigin,
                                                                   Measure scaleOpt, Handle axis3Opt) const {
  // The third axis comes last, after the scale, because the schema adds it in the entity for three
  // dimensions to the attributes of the general operator.
  return makeInstance(this, "IfcCartesianTransformationOperator3D", "", ARG(axis1Opt), ARG(axis2Opt), ARG(localOrigin),
                      ARG(scaleOpt), ARG(axis3Opt));
}

// --- shapes

Ref<IFCAnyHandle> IFCFile::CreateMappedItem(Handle mappingSource, Handle mappingTarget) const {
  return makeInstance(this, "IfcMappedItem", "", ARG(mappingSource), ARG(mappingTarget));
}
Ref<IFCAnyHandle> IFCFile::CreateRepresentationMap(Handle origin, Handle repMap) const {
  // Despite its name, repMap is the shape representation that is to be reused; the map is what
  // this method returns, to serve as the source of CreateMappedItem.
  return makeInstance(this, "IfcRepresentationMap", "", ARG(origin), ARG(repMap));
}
Ref<IFCAnyHandle> IFCFile::CreateShapeRepresentation(Handle contextOfItems, Label identifier, Label representationType,
                                                     Handles items) const {
  return makeInstance(this, "IfcShapeRepresentation", "", ARG(contextOfItems), ARG(identifier), ARG(representationType),
                      ARG(items));
}
Ref<IFCAnyHandle> IFCFile::CreateProductDefinitionShape(Label name, Label description, Handles representations) const {
  return makeInstance(this, "IfcProductDefinitionShape", "", ARG(name), ARG(description), ARG(representations));
}
Ref<IFCAnyHandle> IFCFile::CreateProductDefinitionShape(Handle bodyRep) const {
  // The attribute is a list, so the one representation is wrapped. As in
  // CreateRelDefinesByProperties, the Arg carries the name of the caller's parameter and not that
  // of the local list.
  const std::vector representations{bodyRep};
  return makeInstance(this, "IfcProductDefinitionShape", "Representations",
                      Arg(representations, ManagedToNativeParameter("bodyRep")));
}
#define GROUP(Entity, Parts)                                       \
  Ref<IFCAnyHandle> IFCFile::Create##Entity(Handles Parts) const { \
    return makeInstance(this, "Ifc" #Entity, "", ARG(Parts));      \
  }
// The macro serves entities whose single attribute is a list of handles. Its second argument
// merely names the parameter, which ARG passes on.
GROUP(GeometricSet, curves)
GROUP(GeometricCurveSet, curves)
GROUP(ConnectedFaceSet, faces)
GROUP(ClosedShell, faces)
GROUP(FaceBasedSurfaceModel, faces)
GROUP(PresentationStyleAssignment, presStyleSet)

Ref<IFCAnyHandle> IFCFile::CreateFacetedBrep(Handle shell) const {
  return makeInstance(this, "IfcFacetedBrep", "", ARG(shell));
}
Ref<IFCAnyHandle> IFCFile::CreateCurveBoundedPlane(const std::vector<XYZ>& outerLoop,
                                                   const std::vector<std::vector<XYZ>>& innerLoops) const {
  return call(
      [&](const std::vector<XYZ>& outline, const std::vector<std::vector<XYZ>>& holes) {
        Engine& file = engine(this);
        // The plane is found from the outline alone and serves the holes as well. Points that span
        // no plane, such as three on one line, end here with an exception, before anything is
        // written to the file.
        const auto plane = geo::CurveLoop::polygon(pointsOf(outline)).plane();
        if (!plane) throw Exceptions::ArgumentException("The points lie in no plane.", "outerLoop");
        // Turns a loop into a closed polyline in the coordinates of the plane. It serves the
        // outline and the holes alike, so both are measured from the same origin and axes.
        const auto curveAround = [&](const std::vector<XYZ>& loop) {
          eng::IFCHandles points;
          for (const geo::Vec p : pointsOf(loop)) {
            // Boundaries of a bounded plane are given in two dimensions. With the origin (10, 0,
            // 0), x along (1, 0, 0) and z upward, the point (12, 3, 0) becomes (2, 3). A distance
            // from the plane has no place in the pair and is dropped.
            const geo::Vec2 in = plane->in(p);
            points.appendOne(file.create("IfcCartesianPoint", {Arr<double>{in.u, in.v}}));
          }
          // The message names the holes, since an outline with fewer than three points has already
          // failed to give a plane.
          if (points.size() < 3) throw Exceptions::ArgumentException("A loop needs three points.", "innerLoops");
          // Closes the polyline with the same point instance rather than an equal one: four
          // corners make four points and a list of five handles. The handle is copied first, so
          // the argument does not refer into the list that is growing.
          points.appendOne(eng::IFCAnyHandle(points[0]));
          return file.create("IfcPolyline", {points});
        };
        // Must be written from the same origin, z and x with which the points were converted. With
        // other axes the loops would be turned or shifted within the surface.
        const auto surface = file.create("IfcPlane", {axesAt(file, plane->origin, plane->z(), plane->x)});
        eng::IFCHandles inner;
        for (const auto& hole : holes) inner.appendOne(curveAround(hole));
        // The schema has the outer boundary before the inner ones. Without holes the last list is
        // empty, which is a plain surface.
        return handleOf(file.create("IfcCurveBoundedPlane", {surface, curveAround(outline), inner}));
      },
      ARG(outerLoop), ARG(innerLoops));
}
Ref<IFCAnyHandle> IFCFile::CreateConnectionSurfaceGeometry(Handle surfaceOnRelatingElement,
                                                           Handle surfaceOnRelatedElement) const {
  return makeInstance(this, "IfcConnectionSurfaceGeometry", "", ARG(surfaceOnRelatingElement),
                      ARG(surfaceOnRelatedElement));
}
Ref<IFCAnyHandle> IFCFile::CreatePlanarExtent(double sizeInX, double sizeInY) const {
  return makeInstance(this, "IfcPlanarExtent", "", ARG(sizeInX), ARG(sizeInY));
}
Ref<IFCAnyHandle> IFCFile::CreateExtrudedSolidFromCurveLoop(const Ref<ExporterIFC>& exporterIFC, ElementId catId,
                                                            const std::vector<Ref<CurveLoop>>& curveLoops,
                                                            const Ref<Plane>& plane, const XYZ& extrDirVec,
                                                            double extrusionSize) const {
  return callChecked(
      [&](eng::ExporterIFC& exporter, ElementId category, const std::vector<Ref<CurveLoop>>& loops,
          const geo::Frame& in, const XYZ& direction, double length) {
        // The result is not used. The solid is written through the exporter and not through this
        // object, so pass the exporter that this file belongs to.
        engine(this);
        std::vector<geo::CurveLoop> own;
        // Unwraps the loops into a list of the engine's own type, in the given order, as
        // addExtrusion takes no wrappers.
        for (const Ref<CurveLoop>& loop : loops) own.push_back(engine(loop));
        const auto solid = addExtrusion(exporter, own, in, geo::toVec(direction), length);
        // Style and layer refer to the solid, so it has to exist first. The style follows the
        // material that the exporter has current at this moment; set that before the call. The
        // layer is chosen by the category.
        exporter.createStyle(solid, exporter.getMaterialId());
        exporter.relations.addToLayer(category, solid);
        return handleOf(solid);
      },
      ARG(exporterIFC), ARG(catId), ARG(curveLoops), ARG(plane), ARG(extrDirVec), ARG(extrusionSize));
}

// --- how things look

Ref<IFCAnyHandle> IFCFile::CreateColourRgb(Label name, double redVal, double greenVal, double blueVal) const {
  // The schema counts each colour from 0 to 1, so 255 has to come in as 1 and 51 as 0.2. Nothing
  // is converted or checked here.
  return makeInstance(this, "IfcColourRgb", "", ARG(name), ARG(redVal), ARG(greenVal), ARG(blueVal));
}
Ref<IFCAnyHandle> IFCFile::CreateTextStyleFontModel(Label name, const std::vector<Ref<IFCLabel>>& fontFamily,
                                                    Label fontStyle, Label fontVariant, Label fontWeight,
                                                    Measure fontSize) const {
  return call(
      [&](const eng::IFCLabel& called, const std::vector<Ref<IFCLabel>>& families, const eng::IFCLabel& style,
          const eng::IFCLabel& variant, const eng::IFCLabel& weight, const eng::IFCMeasureValue& size) {
        // A family without a text still takes its place in the list through the fallback, because
        // a list of strings has no unset entry.
        Arr<std::string> fonts;
        for (const Ref<IFCLabel>& f : families) fonts.appendOne(engine(f).text.value_or(""));
        // The size may be of several types in the schema, so a value of 2.5 is written with its
        // type, as IFCLENGTHMEASURE(2.5). valueOf would give the bare number, which is one reason
        // why this method does not use makeInstance; without a value the attribute stays unset.
        const IFCValue high = size.value ? IFCValue(IFCTyped{"IfcLengthMeasure", *size.value}) : IFCValue();
        return handleOf(engine(this).create("IfcTextStyleFontModel", {valueOf(called), fonts, valueOf(style),
                                                                      valueOf(variant), valueOf(weight), high}));
      },
      ARG(name), ARG(fontFamily), ARG(fontStyle), ARG(fontVariant), ARG(fontWeight), ARG(fontSize));
}
Ref<IFCAnyHandle> IFCFile::CreateTextStyleForDefinedFont(Handle color, Handle backgroundColor) const {
  return makeInstance(this, "IfcTextStyleForDefinedFont", "", ARG(color), ARG(backgroundColor));
}
Ref<IFCAnyHandle> IFCFile::CreateTextStyle(Label name, Handle textCharacterAppearance, Handle textStyle,
                                           Handle textFontStyle) const {
  return makeInstance(this, "IfcTextStyle", "", ARG(name), ARG(textCharacterAppearance), ARG(textStyle),
                      ARG(textFontStyle));
}
Ref<IFCAnyHandle> IFCFile::CreateStyledItem(Handle repItem, Handles presentationStyles, Label name) const {
  return makeInstance(this, "IfcStyledItem", "", ARG(repItem), ARG(presentationStyles), ARG(name));
}
Ref<IFCAnyHandle> IFCFile::CreateTextLiteralWithExtent(Label text, Handle origin, IFCTextPath textPath, Handle extent,
                                                       Label boxAlign) const {
  // Text and alignment are labels, the path an enumeration passed as its number. The extent comes
  // from CreatePlanarExtent and has to be made beforehand.
  return makeInstance(this, "IfcTextLiteralWithExtent", "", ARG(text), ARG(origin), ARG(textPath), ARG(extent),
                      ARG(boxAlign));
}
Ref<IFCAnyHandle> IFCFile::CreateStyle(const Ref<ExporterIFC>& exporterIFC, Handle repItem) const {
  return callChecked(
      [&](eng::ExporterIFC& exporter, const eng::IFCAnyHandle& item) {
        // As in CreateExtrudedSolidFromCurveLoop, the exporter does the writing and its current
        // material decides the style. What is returned belongs to the style; the item keeps its
        // own handle.
        engine(this);
        return handleOf(exporter.createStyle(item, exporter.getMaterialId()));
      },
      ARG(exporterIFC), ARG(repItem));
}

}  // namespace Vantrel::Tarsil::DB::IFC
