// The file that an exporter writes: a method for each kind of instance.
//
//   const auto file = exporter->GetFile();
//   const auto oak = file->CreateMaterial(IFCLabel::Create("Oak"));
//
// Arguments are attributes of IFC2X3. An empty value leaves one unset. Lengths are those of the file, which
// ExporterIFC::get_LinearScale gives for a foot; only what takes an ExporterIFC counts in feet. Enumerations that are
// texts take the literals of the schema in any case; what is none counts as not defined. What the schema does not admit
// is refused with an ArgumentException that names the attribute.
#pragma once
#include <vector>
#include "interface/DB/ifcexchange/IFCValues.h"
#include "runtime/enumerations/IFC.h"

namespace Vantrel::Engine {
// Builds an IFC2X3 model from the bottom up: calls add instances to the engine's file and return
// handles, and those handles are the arguments of later calls. Points and directions make
// placements, and geometry goes into a shape representation, then into a product definition shape,
// which an element takes together with its local placement. Relations come last, since they need
// the handles of both sides. The wrapper itself holds nothing but a pointer to the engine file, so
// what ties the calls together is the handles that the caller keeps.
class IFCFileOwner;
}
namespace Vantrel::Tarsil::DB {
// Declared but not included, because the signatures only name these types inside Ref. Code that
// creates or uses one needs its full header.
class CurveLoop;
class ElementType;
class Plane;
class Transform;
}
namespace Vantrel::Tarsil::DB::IFC {

class ExporterIFC;

// The short aliases for parameters and results are private, so code outside can't write
// IFCFile::Made. It can still use auto or spell out Ref<IFCAnyHandle>. Label, Handle, Measure and
// Handles are already const references, which is why the signatures add no & of their own.
class IFCFile : public Object {
  // The only state of the wrapper. The Create methods can be const because what they add goes into
  // the engine file behind this pointer and not into the wrapper.
  TarsilAPIManagedWeakPointer<Vantrel::Engine::IFCFileOwner> m_wpRefObject;
  using Made = Ref<IFCAnyHandle>;
  using Label = const Ref<IFCLabel>&;
  using Handle = const Ref<IFCAnyHandle>&;
  using Measure = const Ref<IFCMeasureValue>&;
  using Handles = const std::vector<Ref<IFCAnyHandle>>&;
public:
  using Engine = Vantrel::Engine::IFCFileOwner;
  // Takes a reference, so a wrapper starts out with an engine file. Being explicit, it keeps an
  // engine file from turning into a wrapper unnoticed in a call.
  explicit IFCFile(Engine& file);
  // Goes through getValidPtr on each call and caches nothing. A const IFCFile still hands out an
  // engine file that can be changed, so const here protects the wrapper alone.
  Engine& native() const { return m_wpRefObject.getValidPtr(); }
  // Not const, as it acts on m_wpRefObject itself. native() reads the same pointer, so finish the
  // work on the file before calling this.
  void Dispose() { m_wpRefObject.Dispose(); }

  // --- building elements

  Made CreateWall(Label ifcGUID, Handle ownerHistory, Label name, Label description, Label objectType,
                  Handle localPlacement, Label elementIdentifierLabel, Handle representation) const;
  // Takes the same arguments as CreateWall. The schema means this entity for a wall of constant
  // thickness along its axis; a wall that tapers or has an irregular section belongs in
  // CreateWall.
  Made CreateWallStandardCase(Label ifcGUID, Handle ownerHistory, Label name, Label description, Label objectType,
                              Handle localPlacement, Label elementIdentifierLabel, Handle representation) const;
  Made CreateCurtainWall(Label ifcGUID, Handle ownerHistory, Label name, Label description, Label objectType,
                         Handle localPlacement, Label elementIdentifierLabel, Handle representation) const;
  // ifcEnumType is a text, so the compiler can't catch a wrong literal. "flat_roof" is taken as
  // FLAT_ROOF, but a misspelt "flatroof" ends as not defined and raises no exception.
  Made CreateRoof(Label ifcGUID, Handle ownerHistory, Label name, Label description, Label objectType,
                  Handle localPlacement, Label elementIdentifierLabel, const String& ifcEnumType,
                  Handle representation) const;
  Made CreateSlab(Label ifcGUID, Handle ownerHistory, Label name, Label description, Label objectType,
                  Handle localPlacement, Label elementIdentifierLabel, const String& ifcEnumType,
                  Handle representation) const;
  // Here the representation comes before the identifier, while walls, roofs and slabs have it
  // after. localPlacement and productRepresentation are both Handle, so the compiler accepts them
  // swapped.
  Made CreateColumn(Label guid, Handle ownerHistory, Label name, Label description, Label instanceObjectType,
                    Handle localPlacement, Handle productRepresentation, Label elemId) const;
  Made CreateMember(Label guid, Handle ownerHistory, Label name, Label description, Label instanceObjectType,
                    Handle localPlacement, Handle productRepresentation, Label elemId) const;
  Made CreatePlate(Label guid, Handle ownerHistory, Label name, Label description, Label instanceObjectType,
                   Handle localPlacement, Handle productRepresentation, Label elemId) const;
  // Height comes before width, and both are Measure, so swapping them compiles. A door 900 wide
  // and 2100 high in a millimetre file is passed as 2100, 900. CreateWindow has the same order.
  Made CreateDoor(Label guid, Handle ownerHistory, Label name, Label description, Label instanceObjectType,
                  Handle localPlacement, Handle productRepresentation, Label elemId, Measure height,
                  Measure width) const;
  Made CreateWindow(Label guid, Handle ownerHistory, Label name, Label description, Label instanceObjectType,
                    Handle localPlacement, Handle productRepresentation, Label elemId, Measure height,
                    Measure width) const;
  // An opening cuts nothing by itself. CreateRelVoidsElement ties it to the wall or slab it goes
  // through, and CreateRelFillsElement to the door or window that sits in it.
  Made CreateOpeningElement(Label guid, Handle ownerHistory, Label name, Label description, Label instanceObjectType,
                            Handle localPlacement, Handle productRepresentation, Label elemId) const;
  Made CreateFurnishingElement(Label guid, Handle ownerHistory, Label name, Label description, Label instanceObjectType,
                               Handle localPlacement, Handle productRepresentation, Label elemId) const;
  Made CreateBuildingElementProxy(Label guid, Handle ownerHistory, Label name, Label description,
                                  Label instanceObjectType, Handle localPlacement, Handle productRepresentation,
                                  Label elemId, IFCElementComposition proxyType) const;
  // The last two fill no attribute.
  Made CreateTransportElement(Label guid, Handle ownerHistory, Label name, Label description, Label instanceObjectType,
                              Handle localPlacement, Handle productRepresentation, Label elemId,
                              const String& transportTypeOpt, Measure capacityByWeightOpt, Measure capacityByNumOpt,
                              const Ref<Element>& familyInstance, const Ref<ElementType>& familySymbol) const;

  // --- building services

  Made CreateDistributionControlElement(Label guid, Handle ownerHistory, Label name, Label description,
                                        Label instanceObjectType, Handle localPlacement, Handle productRepresentation,
                                        Label elemId, Label controlElemId) const;
  // The general kind for parts that carry a flow. The device, controller, fitting, segment and
  // terminal entities below are its subtypes in the schema, so use this one only where none of
  // them fits.
  Made CreateDistributionFlowElement(Label guid, Handle ownerHistory, Label name, Label description,
                                     Label instanceObjectType, Handle localPlacement, Handle productRepresentation,
                                     Label elemId) const;
  Made CreateEnergyConversionDevice(Label guid, Handle ownerHistory, Label name, Label description,
                                    Label instanceObjectType, Handle localPlacement, Handle productRepresentation,
                                    Label elemId) const;
  // IFC2X3 has no occurrence entity for a valve or a damper: both are flow controllers. Which one
  // it is shows in the type, such as one made by CreateValveType.
  Made CreateFlowController(Label guid, Handle ownerHistory, Label name, Label description, Label instanceObjectType,
                            Handle localPlacement, Handle productRepresentation, Label elemId) const;
  Made CreateFlowFitting(Label guid, Handle ownerHistory, Label name, Label description, Label instanceObjectType,
                         Handle localPlacement, Handle productRepresentation, Label elemId) const;
  Made CreateFlowMovingDevice(Label guid, Handle ownerHistory, Label name, Label description, Label instanceObjectType,
                              Handle localPlacement, Handle productRepresentation, Label elemId) const;
  Made CreateFlowSegment(Label guid, Handle ownerHistory, Label name, Label description, Label instanceObjectType,
                         Handle localPlacement, Handle productRepresentation, Label elemId) const;
  Made CreateFlowStorageDevice(Label guid, Handle ownerHistory, Label name, Label description, Label instanceObjectType,
                               Handle localPlacement, Handle productRepresentation, Label elemId) const;
  Made CreateFlowTerminal(Label guid, Handle ownerHistory, Label name, Label description, Label instanceObjectType,
                          Handle localPlacement, Handle productRepresentation, Label elemId) const;
  Made CreateFlowTreatmentDevice(Label guid, Handle ownerHistory, Label name, Label description,
                                 Label instanceObjectType, Handle localPlacement, Handle productRepresentation,
                                 Label elemId) const;

  // --- rooms and notes

  Made CreateSpace(Label ifcGUID, Handle ownerHistory, Label name, Label description, Label objectType,
                   Handle objectPlacement, Handle productRepresentation, Label elementLongName,
                   IFCElementComposition compositionType, bool isObjectExterior, Measure elevationWithFlooring) const;
  // Has no identifier argument, unlike the elements: in the schema an annotation is a product but
  // not an element, and so has no tag.
  Made CreateAnnotation(Label ifcGUID, Handle ifcOwnerHistory, Label name, Label description, Label objectType,
                        Handle localPlacement, Handle representation) const;

  // --- types: CreateValveType("CHECK", …). The last two fill no attribute

#define IFC_TYPE(Entity)                                                                                             \
  Made Create##Entity(const String& ifcEnumType, Label guid, Handle ownerHistory, Label name, Label description,     \
                      Label applicableOccurrence, Handles propertySets, Handles representationMapList, Label elemId, \
                      Label typeName, const Ref<Element>& familyInstance, const Ref<ElementType>& familySymbol) const;
#include "runtime/vocabulary/ifcTypes.inc"
  // Stands outside the IFC_TYPE list because its signature differs: the entity has no predefined
  // type in IFC2X3, so there is no ifcEnumType, and the family arguments are absent too.
  Made CreateSystemFurnitureElementType(Label guid, Handle ownerHistory, Label name, Label description,
                                        Label applicableOccurrence, Handles propertySets, Handles representationMapList,
                                        Label elemId, Label typeName) const;
  // The handles from CreateDoorLiningProperties and CreateDoorPanelProperties go into
  // propertySets, so make those first. operationType is a C++ enumeration but constructionType a
  // text, so only the first is checked by the compiler. The two bools at the end can be swapped
  // without an error.
  Made CreateDoorStyle(Label doorStyleGUID, Handle ownerHistory, Label name, Label descriptionOpt,
                       Label applicableOccurrenceOpt, Handles propertySets, Handles repMapList, Label doorStyleElemId,
                       IFCDoorStyleOperation operationType, const String& constructionType, bool paramTakesPrecedence,
                       bool sizeable) const;
  // Operation comes before construction, as for doors, although the schema lists these two
  // attributes the other way round for window styles. Follow the parameter order here, not that of
  // the entity.
  Made CreateWindowStyle(Label doorStyleGUID, Handle ownerHistory, Label name, Label descriptionOpt,
                         Label applicableOccurrenceOpt, Handles propertySets, Handles repMapList,
                         Label windowStyleElemId, IFCWindowStyleOperation operationType, const String& constructionType,
                         bool paramTakesPrecedence, bool sizeable) const;

  // --- what belongs to what

  Made CreateRelAggregates(Label guid, Handle ownerHistory, Label name, Label description, Handle elem,
                           Handles relatedElems) const;
  // The opening comes first, then what fills it, which is the reverse of CreateRelVoidsElement.
  // For a door in a wall, call CreateRelVoidsElement with wall, opening and then this with
  // opening, door. All four are Handle, so the compiler won't notice a mix-up.
  Made CreateRelFillsElement(Label guid, Handle ownerHistory, Label name, Label description, Handle openingElement,
                             Handle buildingElement) const;
  Made CreateRelVoidsElement(Label guid, Handle ownerHistory, Label name, Label description, Handle buildingElement,
                             Handle openingElement) const;
  // connectionGeometry can come from CreateConnectionSurfaceGeometry. isObjectExternal is a bool,
  // so a caller can say internal or external but not leave the matter undefined.
  Made CreateRelSpaceBoundary(Label ifcGUID, Handle ownerHistory, Label name, Label description, Handle relatingSpace,
                              Handle relatedBuildingElement, Handle connectionGeometry,
                              IFCSpaceBoundaryType spaceBoundaryType, bool isObjectExternal) const;
  // obj1 is the property set or quantity set, as relatedObjects already names the other side of
  // the relation. One call can give the same set to many objects, which saves a relation for each.
  Made CreateRelDefinesByProperties(Label ifcGUIDLabel, Handle ownerHistory, Handle obj1, Handles relatedObjects) const;
  // The same relation for a single object. Here too the set comes before the object, and both are
  // Handle.
  Made CreateRelDefinesByProperties(Label ifcGUIDLabel, Handle ownerHistory, Handle propertySet, Handle object) const;

  // --- properties and materials

  Made CreatePropertySet(Label ifcGUID, Handle ownerHistory, Label name, Label description, Handles properties) const;
  Made CreateElementQuantity(Label ifcGUID, Handle ownerHistory, Label name, Label description,
                             Label methodOfMeasurement, Handles IfcElementQuantity_Quantities) const;
  // The transom offset of a door is a length, unlike the offsets in CreateWindowLiningProperties.
  // Transom thickness and offset describe the same bar, so give both or neither.
  Made CreateDoorLiningProperties(Label doorLiningGUID, Handle ownerHistory, Label doorLiningName, Label descriptionOpt,
                                  Measure liningDepthOpt, Measure liningThicknessOpt, Measure thresholdDepthOpt,
                                  Measure thresholdThicknessOpt, Measure transomThicknessOpt, Measure transomOffsetOpt,
                                  Measure liningOffsetOpt, Measure thresholdOffsetOpt, Measure casingThicknessOpt,
                                  Measure casingDepthOpt, Handle shapeAspectStyleOpt) const;
  // panelWidthOpt is a share of the door's width in the schema, not a length. Two leaves of 600
  // and 300 in a door of 900 have about 0.667 and 0.333. panelDepthOpt is a length.
  Made CreateDoorPanelProperties(Label doorPanelGUID, Handle ownerHistory, Label doorLiningName, Label descriptionOpt,
                                 Measure panelDepthOpt, const String& panelOperation, Measure panelWidthOpt,
                                 const String& panelPosition, Handle shapeAspectStyleOpt) const;
  // The four transom and mullion offsets are ratios in the schema, while depths and thicknesses
  // are lengths. A transom 450 above the bottom of a window 1500 high has the offset 0.3.
  Made CreateWindowLiningProperties(Label doorLiningGUID, Handle ownerHistory, Label windowLiningName,
                                    Label descriptionOpt, Measure liningDepthOpt, Measure liningThicknessOpt,
                                    Measure transomThicknessOpt, Measure mullionThicknessOpt,
                                    Measure firstTransomOffsetOpt, Measure secondTransomOffsetOpt,
                                    Measure firstMullionOffsetOpt, Measure secondMullionOffsetOpt,
                                    Handle shapeAspectStyleOpt) const;
  Made CreateWindowPanelProperties(Label panelGUID, Handle ownerHistory, Label windowLiningName, Label descriptionOpt,
                                   const String& panelOperation, const String& panelPosition, Measure frameDepthOpt,
                                   Measure frameThicknessOpt, Handle shapeAspectStyleOpt) const;
  Made CreateMaterial(Label materialName) const;
  // The handles in value are properties themselves, for example from CreateStringProperty, so they
  // have to be made first.
  Made CreateComplexProperty(const String& name, Handles value) const;
  Made CreateIntegerProperty(const Ref<ExporterIFC>& exporterIFC, const String& name, int value) const;  // null will do
  Made CreateStringProperty(const String& name, const String& value) const;

  // --- where things are

  Made CreateCartesianPoint(const XYZ& point) const;
  // The length of the vector sets the dimension: two numbers make a point in a plane, such as for
  // a profile, and three a point in space. The XYZ overload can only make the latter.
  Made CreateCartesianPoint(const std::vector<double>& cartesianPointCoordinates) const;
  // Only the proportion of the numbers matters: {0, 0, 2} points the same way as {0, 0, 1}. Two
  // numbers give a direction in a plane.
  Made CreateDirection(const std::vector<double>& directionRatios) const;
  // dir is the local Z axis and ref gives the local X axis; Y follows from the two. With dir (0,
  // 0, 1) and ref (1, 0, 0), Y is (0, 1, 0). The two must not be parallel, and the schema wants
  // both or neither.
  Made CreateAxis2Placement3D(Handle orig, Handle dir, Handle ref) const;
  // orig is in lengths of the file, although XYZ elsewhere often holds feet. With a linear scale
  // of 304.8, a point 10 feet up has to be passed as 3048. dir and ref are directions and need no
  // scaling.
  Made CreateAxis2Placement3D(const XYZ& orig, const XYZ& dir, const XYZ& ref) const;
  // The entity keeps an origin and two directions, so it has no room for a scale or a mirroring.
  // CreateCartesianTransformationOperator3D can carry these.
  Made CreateAxis2Placement3D(const Ref<Transform>& trf) const;
  Made CreateAxis2Placement3D() const;  // at the origin
  // Placements form a chain, each relative to the one before. Without placementRelToOpt the
  // placement counts from the world origin. A storey at height 3000 and a wall at 500 within it,
  // neither rotated, put the wall at 3500, which is what Create3DAxisFromLocalPlacement works out.
  Made CreateLocalPlacement(Handle placementRelToOpt, Handle relativePlacement) const;
  Made Create3DAxisFromLocalPlacement(Handle genLocalPlacement) const;  // where it is in the end, whatever it stands in
  // axis3Opt comes after the scale, apart from the other two axes. Its direction decides whether
  // the mapping mirrors: X (1, 0, 0), Y (0, 1, 0) and Z (0, 0, -1) give a left-handed system.
  Made CreateCartesianTransformationOperator3D(Handle axis1Opt, Handle axis2Opt, Handle localOrigin, Measure scaleOpt,
                                               Handle axis3Opt) const;

  // --- shapes

  Made CreateMappedItem(Handle mappingSource, Handle mappingTarget) const;
  // repMap is the shape representation to be reused, not a map. The order is
  // CreateShapeRepresentation, then this, then a CreateMappedItem for each use, with this handle
  // as mappingSource and a transformation operator as mappingTarget.
  Made CreateRepresentationMap(Handle origin, Handle repMap) const;
  // representationType has to match the items, because readers go by it: "SweptSolid" for
  // extrusions, "Brep" for faceted breps, "MappedRepresentation" for mapped items.
  Made CreateShapeRepresentation(Handle contextOfItems, Label identifier, Label representationType,
                                 Handles items) const;
  Made CreateProductDefinitionShape(Label name, Label description, Handles representations) const;
  // For an element with a single representation; use the other overload to give several, or a name
  // and description.
  Made CreateProductDefinitionShape(Handle bodyRep) const;
  Made CreateGeometricSet(Handles curves) const;
  // Narrower than CreateGeometricSet: the schema allows points and curves here, but no surfaces.
  Made CreateGeometricCurveSet(Handles curves) const;
  Made CreateConnectedFaceSet(Handles faces) const;
  Made CreateClosedShell(Handles faces) const;
  // The schema expects connected face sets here, so pass handles from CreateConnectedFaceSet and
  // not single faces.
  Made CreateFaceBasedSurfaceModel(Handles faces) const;
  // Needs the handle of a closed shell, from CreateClosedShell. A surface that doesn't enclose a
  // volume belongs in CreateFaceBasedSurfaceModel.
  Made CreateFacetedBrep(Handle shell) const;
  // No plane is passed, so the points have to define it: the outline and the holes must lie in one
  // plane. The points are in lengths of the file.
  Made CreateCurveBoundedPlane(const std::vector<XYZ>& outerLoop,
                               const std::vector<std::vector<XYZ>>& innerLoops) const;
  Made CreateConnectionSurfaceGeometry(Handle surfaceOnRelatingElement, Handle surfaceOnRelatedElement) const;
  // Serves as the extent of CreateTextLiteralWithExtent, the box in which the text is aligned.
  Made CreatePlanarExtent(double sizeInX, double sizeInY) const;
  // The first loop is the outline, all others are holes in it. It looks as the category does.
  Made CreateExtrudedSolidFromCurveLoop(const Ref<ExporterIFC>& exporterIFC, ElementId catId,
                                        const std::vector<Ref<CurveLoop>>& curveLoops, const Ref<Plane>& plane,
                                        const XYZ& extrDirVec, double extrusionSize) const;

  // --- how things look

  Made CreateColourRgb(Label name, double redVal, double greenVal, double blueVal) const;  // from 0 to 1
  Made CreateTextStyleFontModel(Label name, const std::vector<Ref<IFCLabel>>& fontFamily, Label fontStyle,
                                Label fontVariant, Label fontWeight, Measure fontSize) const;
  Made CreateTextStyleForDefinedFont(Handle color, Handle backgroundColor) const;
  // textCharacterAppearance is the colour, from CreateTextStyleForDefinedFont, and textFontStyle
  // the font, from CreateTextStyleFontModel. Both are Handle, with textStyle between them, so keep
  // the order.
  Made CreateTextStyle(Label name, Handle textCharacterAppearance, Handle textStyle, Handle textFontStyle) const;
  Made CreatePresentationStyleAssignment(Handles presStyleSet) const;
  // In IFC2X3 an item takes its styles through assignments, so presentationStyles holds handles
  // from CreatePresentationStyleAssignment and not the styles themselves.
  Made CreateStyledItem(Handle repItem, Handles presentationStyles, Label name) const;
  Made CreateTextLiteralWithExtent(Label text, Handle origin, IFCTextPath textPath, Handle extent,
                                   Label boxAlign) const;
  // As the material of the element that is being exported; none where it has none.
  Made CreateStyle(const Ref<ExporterIFC>& exporterIFC, Handle repItem) const;
};

}  // namespace Vantrel::Tarsil::DB::IFC
