/*
 * Bridges the public API for IFC export to the engine: wrapped elements, handles and UV or XYZ
 * values go through callChecked or call into a lambda that works on engine objects, and the
 * results are wrapped again on the way out. Element exporters put the instances they make into the
 * product wrapper; the property set methods later search that same wrapper, so an element must be
 * exported before its sets are added. Lengths meet in two units, file units and model units, and
 * the exporter's linear scale converts between them. Placement helpers that take no exporter use
 * the one the registry reports as running.
 */
#include "interface/DB/ifcexchange/ExporterIFCUtils.h"
#include "engine/families/Family.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/ifcexchange/extrusionServices.h"
#include "engine/ifcexchange/geometryServices.h"
#include "engine/ifcexchange/IFCDoorWindowInfo.h"
#include "engine/ifcexchange/loopServices.h"
#include "engine/ifcexchange/measures.h"
#include "engine/ifcexchange/noteServices.h"
#include "engine/ifcexchange/scopes.h"
#include "engine/ifcexchange/wallServices.h"
#include "engine/rooms/boundaryOptions.h"
#include "engine/rooms/RoomElem.h"
#include "engine/sketches/Sketch.h"
#include "engine/walls/VWall.h"
#include "interface/core/Geometry.h"
#include "interface/DB/families/Family.h"
#include "interface/DB/geometry/Curve.h"
#include "interface/DB/geometry/CurveLoop.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/ifcexchange/ExporterIFC.h"
#include "interface/DB/ifcexchange/handles.h"
#include "interface/DB/ifcexchange/IFCExtrusion.h"
#include "interface/DB/ifcexchange/IFCGeometry.h"
#include "interface/DB/ifcexchange/IFCRecords.h"
#include "interface/DB/ifcexchange/IFCScopes.h"
#include "interface/DB/rooms/SpatialElement.h"
#include "interface/DB/sketches/CurveElement.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/walls/Wall.h"

namespace Vantrel::Tarsil::DB::IFC {

using Product = eng::IFCAPIProductWrapper;
using Running = eng::ExporterIFC;
using Instance = eng::IFCAnyHandle;

// Carries U over as the lower and V as the upper end of a height range. Nothing is reordered or
// checked here, so a reversed or empty pair reaches the engine as given.
static geo::Vec2 rangeOf(const UV& range) { return {range.get_U(), range.get_V()}; }
// Makes one API loop for each engine loop, in the same order, so an index into the result still
// matches the engine's list. An empty list gives an empty result.
static std::vector<Ref<CurveLoop>> copiesOf(const std::vector<geo::CurveLoop>& loops) {
  std::vector<Ref<CurveLoop>> copies;
  for (const geo::CurveLoop& loop : loops) copies.push_back(copyOut<CurveLoop>(loop));
  return copies;
}
// Collects the engine loops by value, so the engine may reorder or flip them without touching the
// caller's objects. CorrectCurveLoopOrientation depends on this and writes its result back by
// index.
static std::vector<geo::CurveLoop> loopsIn(const std::vector<Ref<CurveLoop>>& loops) {
  std::vector<geo::CurveLoop> all;
  for (const Ref<CurveLoop>& loop : loops) all.push_back(engine(loop));
  return all;
}

// --- elements

void ExporterIFCUtils::ExportElementInternal(Exporter exporterIFC, const Ref<Element>& element, Wrapper wrapper) {
  // The lambda's parameters match the ARG list by position, so a change to one must be made to the
  // other. The instances go into the caller's wrapper, which is how later calls such as the
  // property set methods find them.
  callChecked([](Running& exporter, const eng::Element& e,
                 Product& products) { products.addObjects(exportElement(exporter, e)); },
              ARG(exporterIFC), ARG(element), ARG(wrapper));
}
// Returns whether the export produced at least one instance; an empty result is reported as false
// and not as an exception, unlike in ExportProxyElement.
bool ExporterIFCUtils::ExportHostObject(Exporter exporterIFC, const Ref<HostObject>& hostObject,
                                        const Ref<GeometryElement>& geometry, Wrapper wrapper) {
  return callChecked(
      [](Running& exporter, const eng::HostObj& host, const geo::Extract& shape, Product& products) {
        const eng::IFCKind kind = exporter.kinds().of(host);
        const bool isWall = eng::cast<eng::VWall>(&host);  // its shape follows from what stands in it
        // Two cases skip the geometry handed in: a wall, and a host whose kind names no entity.
        // Both go to exportElement, which gets just the element. Other hosts, a floor with a known
        // entity for example, are written from the caller's shape under the kind that was looked
        // up.
        const eng::IFCHandles made = isWall || kind.entity.empty() ? exportElement(exporter, host)
                                                                   : exportPlain(exporter, host, kind, shape.rep);
        // Added even when empty, which leaves the decision about success to the return value
        // below.
        products.addObjects(made);
        return !made.empty();
      },
      ARG(exporterIFC), ARG(hostObject), ARG(geometry), ARG(wrapper));
}
void ExporterIFCUtils::ExportProxyElement(Exporter exporterIFC, const Ref<Element>& proxyElement,
                                          const Ref<GeometryElement>& geometry, Wrapper wrapper) {
  callChecked(
      [](Running& exporter, const eng::Element& e, const geo::Extract& shape, Product& products) {
        // The entity and its type are fixed here instead of being looked up in the exporter's
        // kinds, so the element becomes a proxy whatever its category maps to.
        const eng::IFCHandles made = exportPlain(exporter, e,
                                                 {"IfcBuildingElementProxy", "IfcBuildingElementProxyType"}, shape.rep);
        // The method returns nothing, so an exception is the way to tell the caller that no
        // instance came out. It is thrown before the wrapper is touched.
        if (made.empty()) throw Exceptions::InvalidOperationException("this operation failed.", FunctionId::ofMember());
        products.addObjects(made);
      },
      ARG(exporterIFC), ARG(proxyElement), ARG(geometry), ARG(wrapper));
}
void ExporterIFCUtils::ExportCurtainWall(Exporter exporterIFC, const Ref<Wall>& wall,
                                         const Ref<GeometryElement>& geometry, Wrapper productWrapper) {
  // What gets exported follows from the wall element; the geometry argument has no influence on
  // the result.
  callChecked([](Running& exporter, const eng::VWall& e, const geo::Extract&,
                 Product& products) { products.addObjects(exportCurtainWall(exporter, e)); },
              ARG(exporterIFC), ARG(wall), ARG(geometry), ARG(productWrapper));
}
void ExporterIFCUtils::ExportLegacyCurtainWall(Exporter exporterIFC, const Ref<Wall>& wall,
                                               const Ref<GeometryElement>& geometry, Wrapper productWrapper) {
  // Legacy curtain walls take the same path as current ones, which fits IsLegacyCurtainWall
  // answering false for every wall.
  ExportCurtainWall(exporterIFC, wall, geometry, productWrapper);
}

// Fills four parallel lists, one entry per extruded piece: entry i of the placements, shapes,
// loops and parameters describes the same piece. ExportExtrudedSlabOpenings takes the shapes and
// loops in this pairing, so callers must not reorder one list alone.
bool ExporterIFCUtils::ExportSlabAsExtrusion(Exporter exporterIFC, const Ref<Element>& pCeilingAndFloor,
                                             const Ref<GeometryElement>& pGRep,
                                             const Ref<IFCTransformSetter>& pTmpTrfSetter, Handle localPlacement,
                                             Handles& localPlacementAnyArr, Handles& reps,
                                             std::vector<Loops>& extrusionLoops,
                                             std::vector<Ref<IFCExtrusionCreationData>>& loopExtraParams,
                                             const Ref<Plane>& plane) {
  // Captures by reference because the four result lists are the caller's own and are filled inside
  // the lambda.
  return callChecked(
      [&](Running& exporter, const eng::Element& slab, const geo::Extract&, eng::IFCAPITmpTrfSetter&,
          const Instance& placement, const geo::Frame& across) {
        // Earlier contents are dropped first. Leftovers from a previous slab would shift the
        // indices and make the return value true for a slab without pieces.
        localPlacementAnyArr.clear(), reps.clear(), extrusionLoops.clear(), loopExtraParams.clear();
        for (const eng::SlabExtrusion& piece : exportSlabAsExtrusions(exporter, slab, placement, across)) {
          localPlacementAnyArr.push_back(handleOf(piece.placement));
          reps.push_back(handleOf(piece.shape));
          extrusionLoops.push_back(copiesOf(piece.loops));
          loopExtraParams.push_back(copyOut<IFCExtrusionCreationData>(piece.params));
        }
        // False means the slab gave no extrusion and the four lists are empty, so the caller can
        // choose another form of export.
        return !reps.empty();
      },
      ARG(exporterIFC), ARG(pCeilingAndFloor), ARG(pGRep), ARG(pTmpTrfSetter), ARG(localPlacement), ARG(plane));
}
void ExporterIFCUtils::ExportExtrudedSlabOpenings(Exporter exporterIFC, const Ref<Element>& pElem,
                                                  const Ref<IFCPlacementSetter>& setter, Handle localPlacementAny,
                                                  const Handles& elementSlabAnyArr,
                                                  const std::vector<Loops>& extrusionLoops, const Ref<Plane>& plane,
                                                  Wrapper pWrapper) {
  callChecked(
      [](Running& exporter, const eng::Element& slab, const eng::IFCAPIPlacementSetter& own, const Instance& placement,
         const Handles& slabs, const std::vector<Loops>& loops, const geo::Frame& across, Product& products) {
        // An explicit placement wins; a handle without a value falls back to the placement held by
        // the setter.
        const Instance in = placement.hasValue() ? placement : own.getPlacement();
        // Pairs slab i with loop group i and stops at the shorter list. With three slabs and two
        // loop groups, the third slab gets no openings.
        for (std::size_t i = 0; i < slabs.size() && i < loops.size(); ++i)
          products.addObjects(exportSlabOpenings(exporter, slab, engine(slabs[i]), in, loopsIn(loops[i]), across));
      },
      ARG(exporterIFC), ARG(pElem), ARG(setter), ARG(localPlacementAny), ARG(elementSlabAnyArr), ARG(extrusionLoops),
      ARG(plane), ARG(pWrapper));
}

Ref<IFCFamilyInstanceExtrusionExportResults> ExporterIFCUtils::ExportFamilyInstanceAsExtrusion(
    Exporter exporterIFC, const Ref<FamilyInstance>& familyInstance, bool useInstanceGeometry,
    ElementId overrideLevelId, const Ref<IFCExtrusionCreationData>& extraParams) {
  // Goes on to the overload with a range, passing 0 to 0, the same pair GetSolidMeshGeometry
  // passes when it wants the whole shape.
  return ExportFamilyInstanceAsExtrusion(exporterIFC, familyInstance, useInstanceGeometry, UV(0, 0), overrideLevelId,
                                         extraParams);
}
Ref<IFCFamilyInstanceExtrusionExportResults> ExporterIFCUtils::ExportFamilyInstanceAsExtrusion(
    Exporter exporterIFC, const Ref<FamilyInstance>& familyInstance, bool useInstanceGeometry, const UV& range,
    ElementId overrideLevelId, const Ref<IFCExtrusionCreationData>& extraParams) {
  return callChecked(
      [](Running& exporter, const eng::FamilyInstance& e, bool inModel, const UV& heights, ElementId level,
         eng::IFCExportBodyParams& params) {
        // The extrusion parameters arrive as a non-const reference, so the engine can write to
        // them in addition to the results returned here.
        return copyOut<IFCFamilyInstanceExtrusionExportResults>(
            exportAsExtrusion(exporter, e, inModel, rangeOf(heights), level, params));
      },
      ARG(exporterIFC), ARG(familyInstance), ARG(useInstanceGeometry), ARG(range), ARG(overrideLevelId),
      ARG(extraParams));
}

void ExporterIFCUtils::AddOpeningsToWall(Exporter exporterIFC, Handle wallHandle, const Ref<Wall>& wall,
                                         double scaledWidth, const UV& range, const Ref<IFCPlacementSetter>& setter,
                                         Handle localPlacement, Wrapper localWrapper) {
  callChecked(
      [](Running& exporter, const Instance& product, const eng::VWall& e, double width, const UV& heights,
         const eng::IFCAPIPlacementSetter& own, const Instance& placement, Product& products) {
        // Same fallback as in ExportExtrudedSlabOpenings: the setter's placement is used when the
        // given handle has no value.
        const Instance in = placement.hasValue() ? placement : own.getPlacement();
        // Leads from model coordinates into the wall's own placement. The placement is stored in
        // file units, so it is read with the reciprocal of the linear scale to get model lengths,
        // and then inverted.
        const geo::Trf toWall = *totalTrfOf(in, 1 / exporter.getLinearScale()).inverse();
        // The width comes in file units while the engine call works in model lengths. With a
        // linear scale of 304.8, a scaled width of 152.4 becomes 0.5. Passing it undivided would
        // make the openings far too deep.
        products.addObjects(addOpeningsToWall(exporter, e, product, in, toWall, eng::spanOf(rangeOf(heights)),
                                              width / exporter.getLinearScale()));
      },
      ARG(exporterIFC), ARG(wallHandle), ARG(wall), ARG(scaledWidth), ARG(range), ARG(setter), ARG(localPlacement),
      ARG(localWrapper));
}
Ref<IFCAnyHandle> ExporterIFCUtils::AddClippingsToBaseExtrusion(Exporter exporterIFC, const Ref<Wall>& wall,
                                                                const XYZ& setterOffset, const UV& range,
                                                                const UV& zSpan, Handle baseBodyItemHandle,
                                                                std::vector<Ref<IFCExtrusionData>>& pCutPairOpenings) {
  // Returns the handle of the body after clipping, which may be used in place of the base body
  // passed in. The list of cut pairs is an output, hence the capture by reference.
  return callChecked(
      [&](Running& exporter, const eng::VWall& e, const XYZ& offset, const UV& heights, const UV& span,
          const Instance& body) {
        pCutPairOpenings.clear();  // what stands in the wall has openings of its own
        const geo::Vec2 asked = rangeOf(heights);
        // The range counts if its upper end lies above its lower one; otherwise the span is used.
        // A range of 2 to 8 wins over a span of 0 to 10, while a range of 0 to 0 gives way and the
        // wall is clipped over 0 to 10. The offset is passed on without conversion.
        return handleOf(addClippings(exporter, e, geo::toVec(offset), asked.v > asked.u ? asked : rangeOf(span), body));
      },
      ARG(exporterIFC), ARG(wall), ARG(setterOffset), ARG(range), ARG(zSpan), ARG(baseBodyItemHandle));
}
Ref<IFCAnyHandle> ExporterIFCUtils::CreateExtrudedSurfaceFromCurve(Exporter exporterIFC, const Ref<Curve>& curve,
                                                                   const XYZ& extrusionDir, double length,
                                                                   double baseHeightNonScaled) {
  return callChecked(
      [](Running& exporter, const geo::Curve& line, const XYZ& direction, double depth, double height) {
        // The base height is not scaled, so it can be applied to the curve directly. The lift
        // along Z comes first, then the exporter's shift, which moves the raised curve to where
        // the export places the model.
        const geo::Curve foot = line.transformed(exporter.shift * geo::Trf::move({0, 0, height}));
        // The length, unlike the base height, is in file units and must be divided. With a linear
        // scale of 304.8, a length of 3048 becomes a depth of 10.
        return handleOf(addExtrudedSurface(exporter, foot, geo::toVec(direction), depth / exporter.getLinearScale()));
      },
      ARG(exporterIFC), ARG(curve), ARG(extrusionDir), ARG(length), ARG(baseHeightNonScaled));
}

// --- properties and quantities

template<class... A> static void addSets(const char* entity, const Arg<A>&... arguments) {
  callChecked(
      [&](Running& exporter, const eng::Element& e, Product& products) {
        // One element may have put several kinds of instance into the wrapper, so each is tested
        // against the entity name. Without a match nothing is written and no error is raised; a
        // wrapper holding a door and an opening gets sets on the door alone when asked for
        // IfcDoor.
        for (const Instance& product : products.getAllObjects())
          if (exporter.file().isA(product, entity)) addPropertySets(exporter, e, product);
      },
      arguments...);
}
void ExporterIFCUtils::CreateDoorPropertySet(Exporter exporterIFC, const Ref<Element>& pElem, Wrapper pWrapper) {
  addSets("IfcDoor", ARG(exporterIFC), ARG(pElem), ARG(pWrapper));
}
void ExporterIFCUtils::CreateWindowPropertySet(Exporter exporterIFC, const Ref<Element>& pElem, Wrapper pWrapper) {
  addSets("IfcWindow", ARG(exporterIFC), ARG(pElem), ARG(pWrapper));
}
void ExporterIFCUtils::CreateCurtainWallPropertySet(Exporter exporterIFC, const Ref<Element>& pElem, Wrapper pWrapper) {
  addSets("IfcCurtainWall", ARG(exporterIFC), ARG(pElem), ARG(pWrapper));
}
void ExporterIFCUtils::CreateGenericElementPropertySet(Exporter exporterIFC, const Ref<Element>& pElem,
                                                       Wrapper pWrapper) {
  // IfcObject is an abstract supertype in the IFC schema, so no instance carries it as its own
  // name. The filter can match through inheritance only, which makes it the broadest one among
  // these methods.
  addSets("IfcObject", ARG(exporterIFC), ARG(pElem), ARG(pWrapper));
}
void ExporterIFCUtils::CreateColumnPropertySet(Exporter exporterIFC, const Ref<Element>& pElem,
                                               const Ref<IFCExtrusionCreationData>& params, Wrapper pWrapper) {
  // Does not go through addSets because the extrusion parameters have to reach addPropertySets as
  // a further argument. The search through the wrapper is the same.
  callChecked(
      [](Running& exporter, const eng::Element& e, const eng::IFCExportBodyParams& body, Product& products) {
        for (const Instance& product : products.getAllObjects())
          if (exporter.file().isA(product, "IfcColumn")) addPropertySets(exporter, e, product, &body);
      },
      ARG(exporterIFC), ARG(pElem), ARG(params), ARG(pWrapper));
}
void ExporterIFCUtils::CreateSpatialElementPropertySet(Exporter exporterIFC, const Ref<SpatialElement>& spatialElement,
                                                       Wrapper wrapper) {
  // Looks for the space instance made for the room; other instances in the wrapper are left alone.
  addSets("IfcSpace", ARG(exporterIFC), ARG(spatialElement), ARG(wrapper));
}

using enum IFCQuantityType;
// Keeps the set name in one place, so rooms, walls, beams, columns, openings, doors and windows
// get their quantities under the same name.
static void addBaseSet(Running& exporter, const Instance& product, const std::vector<eng::IFCQuantity>& quantities) {
  addQuantities(exporter, product, "BaseQuantities", quantities);
}
void ExporterIFCUtils::CreatePreCOBIEGSAQuantities(Exporter exporterIFC, Handle elemHnd, const String& quantityName,
                                                   const String& areaName, double dArea) {
  callChecked(
      [](Running& exporter, const Instance& product, const std::string& set, const std::string& name, double area) {
        // Both the set name and the quantity name come from the caller, so this is the one
        // quantity method that does not use the base set. The area is written as given, without
        // conversion.
        addQuantities(exporter, product, set, {{name, Area, area}});
      },
      ARG(exporterIFC), ARG(elemHnd), ARG(quantityName), ARG(areaName), ARG(dArea));
}
void ExporterIFCUtils::CreateNonCOBIERoomQuantities(Exporter exporterIFC, Handle spaceHnd,
                                                    const Ref<SpatialElement>& roomElem, double scaledArea,
                                                    double scaledHeight) {
  callChecked(
      [](Running& exporter, const Instance& space, const eng::RoomElem& room, double area, double height) {
        // Area and height arrive in file units, but the perimeter is read from the room in model
        // units and must go through inFile first. The volume is simply area times height: 20 by 3
        // gives 60, so a sloped ceiling is not taken into account.
        addBaseSet(exporter, space,
                   {{"FinishCeilingHeight", PositiveLength, height},
                    {"GrossPerimeter", PositiveLength, eng::inFile(room.document(), room.getPerimeter())},
                    {"NetFloorArea", Area, area},
                    {"GrossVolume", Volume, area * height}});
      },
      ARG(exporterIFC), ARG(spaceHnd), ARG(roomElem), ARG(scaledArea), ARG(scaledHeight));
}
void ExporterIFCUtils::CreateWallBaseQuantities(Exporter exporterIFC, Handle wallElement, const Ref<Wall>& pElem,
                                                double width) {
  callChecked(
      [](Running& exporter, const Instance& product, const eng::VWall& wall, double thickness) {
        // Starts from the quantities the engine derives from the wall itself; the caller's width
        // may replace one of them.
        std::vector<eng::IFCQuantity> all = eng::baseQuantitiesOf(wall);
        // A width of zero or below keeps the engine's value. A positive one replaces Width and
        // nothing else: areas and volumes are not computed again, and no Width entry is added if
        // the list has none.
        for (eng::IFCQuantity& q : all)
          if (q.name == "Width" && thickness > 0) q.value = thickness;
        addBaseSet(exporter, product, all);
      },
      ARG(exporterIFC), ARG(wallElement), ARG(pElem), ARG(width));
}
void ExporterIFCUtils::CreateBeamColumnBaseQuantities(Exporter exporterIFC, Handle beamColumnElement,
                                                      const Ref<Element>& pElem, const Ref<IFCTypeInfo>& typeInfo) {
  callChecked(
      [](Running& exporter, const Instance& product, const eng::Element& e, const eng::IFCTypeInfo& type) {
        // Without a positive depth the products below would be zero or meaningless, so the engine
        // measures the element instead. Written as a negated comparison, the test also catches
        // NaN.
        if (!(type.scaledDepth > 0)) return addBaseSet(exporter, product, eng::baseQuantitiesOf(e));
        // Derived from the profile and its depth, in file units. A depth of 3, an area of 0.1 and
        // a perimeter of 1.4 give an outer surface of 4.2 and a volume of 0.3. The surface covers
        // the sides without the two end faces.
        addBaseSet(exporter, product,
                   {{"Length", PositiveLength, type.scaledDepth},
                    {"CrossSectionArea", Area, type.scaledArea},
                    {"OuterSurfaceArea", Area, type.scaledDepth * type.scaledOuterPerimeter},
                    {"GrossVolume", Volume, type.scaledDepth * type.scaledArea}});
      },
      ARG(exporterIFC), ARG(beamColumnElement), ARG(pElem), ARG(typeInfo));
}
void ExporterIFCUtils::CreateOpeningQuantities(Exporter exporterIFC, Handle openingElement,
                                               const Ref<IFCExtrusionCreationData>& extraParams) {
  callChecked(
      [](Running& exporter, const Instance& opening, const eng::IFCExportBodyParams& body) {
        // The area is taken from the parameters and not multiplied from height and width, so an
        // opening that is not a rectangle keeps its own area. The values are expected in file
        // units already.
        addBaseSet(exporter, opening,
                   {{"Depth", PositiveLength, body.scaledLength},
                    {"Height", PositiveLength, body.scaledHeight},
                    {"Width", PositiveLength, body.scaledWidth},
                    {"Area", Area, body.scaledArea}});
      },
      ARG(exporterIFC), ARG(openingElement), ARG(extraParams));
}
void ExporterIFCUtils::CreateDoorWindowBaseQuantities(Exporter exporterIFC, Handle instanceHandle, double scaledHeight,
                                                      double scaledWidth) {
  callChecked(
      [](Running& exporter, const Instance& product, double height, double width) {
        // Here the area is the full rectangle: a height of 2.1 and a width of 0.9 give 1.89. The
        // values are written as given, so both must be in the file's length unit and that unit's
        // square must suit the area.
        addBaseSet(
            exporter, product,
            {{"Height", PositiveLength, height}, {"Width", PositiveLength, width}, {"Area", Area, height * width}});
      },
      ARG(exporterIFC), ARG(instanceHandle), ARG(scaledHeight), ARG(scaledWidth));
}

// --- walls

bool ExporterIFCUtils::IsWallCompletelyClipped(const Ref<Wall>& pVWall, Exporter exporterIFC, const UV& range) {
  // Asks the engine about the given height range alone; the exporter has no part in the answer.
  return callChecked(
      [](const eng::VWall& wall, Running&, const UV& heights) { return isCompletelyClipped(wall, rangeOf(heights)); },
      ARG(pVWall), ARG(exporterIFC), ARG(range));
}
// Short form for questions that need nothing but the wall. It returns by value, so an answer read
// from a field of the wall does not stay tied to it.
template<class F> static auto ask(const Arg<Ref<Wall>>& wall, F f) {
  return callChecked([&](const eng::VWall& e) { return f(e); }, wall);
}
double ExporterIFCUtils::GetWallBaseOffset(const Ref<Wall>& wall) {
  // The offset is returned in model units, as there is no exporter here whose scale could be
  // applied.
  return ask(ARG(wall), [](const eng::VWall& w) { return w.baseOffset; });
}
Ref<Curve> ExporterIFCUtils::GetWallTrimmedCurve(const Ref<Wall>& pVWall) {
  return ask(ARG(pVWall), [](const eng::VWall& w) { return Curve::of(trimmedCurveOf(w)); });
}
bool ExporterIFCUtils::HasElevationProfile(const Ref<Wall>& pVWall) {
  // True once the wall has a profile of its own. This reads the stored profile directly, without
  // building loops as GetElevationProfile does.
  return ask(ARG(pVWall), [](const eng::VWall& w) { return !w.profile.empty(); });
}
std::vector<Ref<CurveLoop>> ExporterIFCUtils::GetElevationProfile(const Ref<Wall>& pVWall) {
  return ask(ARG(pVWall), [](const eng::VWall& w) { return copiesOf(elevationProfileOf(w)); });
}
std::vector<Ref<CurveLoop>> ExporterIFCUtils::GetLoopsFromTopBottomFace(Exporter exporterIFC, const Ref<Wall>& wall) {
  // The loops are taken from the wall's foot, so they describe the bottom outline even though the
  // top face is named as well.
  return callChecked([](Running&, const eng::VWall& w) { return copiesOf(footOf(w)); }, ARG(exporterIFC), ARG(wall));
}
XYZ ExporterIFCUtils::GetWallHeightDirection(const Ref<Wall>& wall) {
  // Straight up for every wall, without looking at its shape. It still runs through ask, so the
  // wall argument is handled as in the other questions.
  return ask(ARG(wall), [](const eng::VWall&) { return XYZ(0, 0, 1); });
}
bool ExporterIFCUtils::IsWallBaseRectangular(const Ref<Wall>& wall, const Ref<Curve>& curve) {
  return callChecked(
      [](const eng::VWall& w, const geo::Curve& line) {
        // Both conditions must hold: the curve is a straight line and the wall's foot is a
        // rectangle. An arc is refused at once, before the foot is looked at.
        return line.kind() == geo::Curve::Kind::line && isFootRectangular(w);
      },
      ARG(wall), ARG(curve));
}
bool ExporterIFCUtils::CanExportWallGeometryAsExtrusion(const Ref<Element>& element, const UV& range) {
  // Takes any element, not just walls; the answer holds for the given height range and may differ
  // for another one.
  return callChecked([](const eng::Element& e, const UV& heights) { return isExtrusion(e, rangeOf(heights)); },
                     ARG(element), ARG(range));
}
bool ExporterIFCUtils::IsCurveLoopConvexWithOpenings(const Ref<CurveLoop>& inputCurveLoop, const UV& range,
                                                     const Ref<Wall>& wall, bool& loopIsDegenerate) {
  return callChecked(
      [&](const geo::CurveLoop& loop, const UV& heights, const eng::VWall& w) {
        // One analysis yields both answers. The degenerate flag is written whether or not the loop
        // is convex, so callers should look at it before they rely on the return value.
        const eng::LoopForm form = formIn(w, loop, rangeOf(heights));
        loopIsDegenerate = form.isDegenerate;
        return form.isConvex;
      },
      ARG(inputCurveLoop), ARG(range), ARG(wall));
}
Ref<GeometryElement> ExporterIFCUtils::GetGeometryFromInplaceWall(const Ref<FamilyInstance>& pFamInstWallElem) {
  return callChecked(
      [&](const eng::FamilyInstance& e) -> Ref<GeometryElement> {
        // Goes from the instance to its master symbol and from there to the family. A missing
        // symbol or family makes isWall false, so the result is null and not an error.
        const eng::FamilySymbol* type = e.getMasterFamilySymbol();
        const auto* family = type ? e.document().find<eng::Family>(type->familyId) : nullptr;
        // Both tests are needed: an in-place family may belong to another category, and a family
        // in the wall category need not be in place.
        const bool isWall = family && family->isInPlace && family->category == BuiltInCategory::OST_Walls;
        // Reads the geometry through the public wrapper, with default options, which is why the
        // lambda captures the argument itself and not just the engine object.
        return isWall ? pFamInstWallElem->get_Geometry(New<DB::Options>()) : nullptr;
      },
      ARG(pFamInstWallElem));
}
bool ExporterIFCUtils::IsLegacyCurtainWall(const Ref<Wall>& pVWall) {
  // No wall is treated as legacy, so callers that branch on this take the path for current curtain
  // walls.
  return ask(ARG(pVWall), [](const eng::VWall&) { return false; });
}
std::vector<Ref<IFCConnectedWallData>> ExporterIFCUtils::GetConnectedWalls(const Ref<Wall>& pWallElem,
                                                                           IFCConnectedWallDataLocation locaction) {
  // The location decides which connections the engine lists. Each record is turned into an API
  // object in the engine's order, and a wall without connections there gives an empty list.
  return ask(ARG(pWallElem), [&](const eng::VWall& wall) {
    std::vector<Ref<IFCConnectedWallData>> all;
    for (const eng::IFCConnectedWallData& data : connectedWallsOf(wall, locaction))
      all.push_back(copyOut<IFCConnectedWallData>(data));
    return all;
  });
}
std::vector<Ref<FamilyInstance>> ExporterIFCUtils::GetAttachedColumns(const Ref<Wall>& pWallElem) {
  return ask(ARG(pWallElem), [](const eng::VWall& wall) {
    std::vector<Ref<FamilyInstance>> all;
    // Columns are elements of the document, so they are wrapped, where the connection records
    // above are plain data and go through copyOut.
    for (const eng::FamilyInstance* column : columnsIn(wall)) all.push_back(wrap<FamilyInstance>(column));
    return all;
  });
}

// --- family instances

Ref<FamilySymbol> ExporterIFCUtils::GetOriginalSymbol(const Ref<FamilyInstance>& familyInstance) {
  // Gives the same master symbol from which GetGeometryFromInplaceWall starts.
  return callChecked([](const eng::FamilyInstance& e) { return wrap<FamilySymbol>(e.getMasterFamilySymbol()); },
                     ARG(familyInstance));
}
bool ExporterIFCUtils::UsesInstanceGeometry(const Ref<FamilyInstance>& familyInstance) {
  return callChecked(
      [](const eng::FamilyInstance& e) {
        const geo::RepPtr rep = e.getGeometry();
        // An instance that merely places its symbol has exactly one top node, a geo::Instance, and
        // gives false. One solid, or two nodes of whatever kind, gives true, and so does a
        // representation without nodes. No geometry at all gives false. The size is tested first
        // because nodes[0] must exist before its shape is read.
        return rep && !(rep->nodes.size() == 1 && std::holds_alternative<geo::Instance>(rep->nodes[0].shape));
      },
      ARG(familyInstance));
}
double ExporterIFCUtils::GetMinSymbolHeight(const Ref<FamilySymbol>& symbol) {
  // The symbol's height as the engine holds it, in model units; no scale is applied. The same goes
  // for the width below.
  return callChecked([](const eng::FamilySymbol& s) { return s.height; }, ARG(symbol));
}
double ExporterIFCUtils::GetMinSymbolWidth(const Ref<FamilySymbol>& symbol) {
  return callChecked([](const eng::FamilySymbol& s) { return s.width; }, ARG(symbol));
}
Ref<Transform> ExporterIFCUtils::GetTransformForDoorOrWindow(const Ref<FamilyInstance>& familyInstance,
                                                             const Ref<FamilySymbol>& familySymbol,
                                                             const Ref<IFCDoorWindowInfo>& info) {
  return callChecked(
      [](const eng::FamilyInstance& e, const eng::FamilySymbol&, const eng::IFCDoorWindowInfo& known) {
        // The turn stands on the right, so it acts in the symbol's own coordinates before the
        // instance transform carries the result into the model. Swapping the factors would turn
        // the door or window about the model origin. The flip state must therefore be set in the
        // info beforehand.
        return copyOut<Transform>(e.getTrf() * eng::turnToOpening(known.isSymbolFlipped));
      },
      ARG(familyInstance), ARG(familySymbol), ARG(info));
}

// --- closed loops

double ExporterIFCUtils::ComputeAreaOfCurveLoops(const Loops& curveLoops) {
  // Measures the loops as one set, working on copies, so the caller's loops stay as they are.
  return call([](const Loops& loops) { return eng::areaOfLoops(loopsIn(loops)); }, ARG(curveLoops));
}
// Changes the caller's loops in place when it succeeds, although the list itself is const: the
// references stay the same and the engine loops behind them are overwritten.
bool ExporterIFCUtils::CorrectCurveLoopOrientation(const Loops& pExtrusionLoops, const Ref<Plane>& plane,
                                                   const XYZ& extrusionDir) {
  return call(
      [](const Loops& loops, const geo::Frame& in, const XYZ& direction) {
        std::vector<geo::CurveLoop> own = loopsIn(loops);
        // The extrusion must run along the plane's normal, in either sense. For a normal of (0, 0,
        // 1), a direction of (0, 0, -5) becomes (0, 0, -1) and the absolute product is 1; (1, 0,
        // 0) lies in the plane and gives 0. Orientation is tried only after this test passes.
        if (std::abs(dot(in.z(), unit(geo::toVec(direction)))) < geo::kParallel ||
            !eng::orientLoops(own, geo::toVec(direction)))
          return false;
        // Written back only after success, so a result of false leaves the loops untouched. The
        // copy goes by index, which requires that orienting keeps the order and number of loops.
        for (std::size_t i = 0; i < loops.size(); ++i) engine(loops[i]) = own[i];
        return true;
      },
      ARG(pExtrusionLoops), ARG(plane), ARG(extrusionDir));
}
std::vector<std::vector<Ref<CurveLoop>>> ExporterIFCUtils::SortCurveLoops(const Loops& loops) {
  return call(
      [](const Loops& all) {
        std::vector<Loops> groups;
        // The engine returns groups of indices into the input. Groups {0, 2} and {1} become two
        // lists, the first with loops 0 and 2, the second with loop 1.
        for (const std::vector<int>& group : eng::sortLoops(loopsIn(all))) {
          Loops& made = groups.emplace_back();
          // Pushes the caller's own references and no copies, so a change made to a loop in a
          // group also shows in the original list.
          for (const int loop : group) made.push_back(all[std::size_t(loop)]);
        }
        return groups;
      },
      ARG(loops));
}

// --- notes

Ref<IFCAnyHandle> ExporterIFCUtils::CreateCurveAnnotation(Exporter exporterIFC, ElementId categoryId,
                                                          ElementId sketchPlaneId, const Ref<Plane>& refPlane,
                                                          Handle curveStyle,
                                                          const Ref<IFCPlacementSetter>& placementSetter,
                                                          Handle placementHnd, Handle repItemHnd) {
  return callChecked(
      [](Running& exporter, ElementId category, ElementId source, const geo::Frame& plane, const Instance& style,
         const eng::IFCAPIPlacementSetter& setter, const Instance& placement, const Instance& curve) {
        // The setter's placement stands in for a handle without a value. The setter is needed in
        // both cases, because the level below is read from it.
        const Instance in = placement.hasValue() ? placement : setter.getPlacement();
        const Instance note = addCurveAnnotation(exporter, category, source, plane, style, in, curve);
        // The annotation is tied to the setter's level once it exists; without this step it would
        // be written but not related to a storey by this method.
        exporter.relateToLevel(note, setter.getLevelId());
        return handleOf(note);
      },
      ARG(exporterIFC), ARG(categoryId), ARG(sketchPlaneId), ARG(refPlane), ARG(curveStyle), ARG(placementSetter),
      ARG(placementHnd), ARG(repItemHnd));
}
void ExporterIFCUtils::AddCurveToAnnotation(Handle annotationHandle, Handle curve) {
  call(
      [](const Instance& annotation, const Instance& line) {
        // There is no return value, so the outcome of adding the curve is handed to requireDone
        // together with the message for the failure case.
        requireDone(addCurveToAnnotation(annotation, line), "Unable to add curve to the input annotation handle.");
      },
      ARG(annotationHandle), ARG(curve));
}
bool ExporterIFCUtils::IsCurveFromOtherElementSketch(const Ref<CurveElement>& curveElement) {
  // Looks the curve's sketch id up in its document; an id that leads to no sketch there means
  // false.
  return callChecked([](const eng::CurveElem& e) { return bool(e.document().find<eng::SketchBase>(e.sketchId)); },
                     ARG(curveElement));
}

// --- placements, and what all share

Ref<IFCAnyHandle> ExporterIFCUtils::GetBuilding(Exporter pExporterIFC) {
  return callChecked([](Running& exporter) { return handleOf(exporter.getBuilding()); }, ARG(pExporterIFC));
}
// For methods whose signatures carry no exporter. They depend on the registry's current state, so
// they belong inside a running export, and their results follow that export's scale and file.
static Running& running() { return eng::ExporterIFCRegistry::get().running(); }
Ref<Transform> ExporterIFCUtils::GetUnscaledTransform(Exporter exporterIFC, Handle placement) {
  return callChecked(
      [](Running& exporter, const Instance& at) {
        // The whole placement chain is resolved with the reciprocal scale, turning file lengths
        // into model lengths. At a linear scale of 304.8, an offset of 609.6 comes out as 2.
        return copyOut<Transform>(eng::totalTrfOf(at, 1 / exporter.getLinearScale()));
      },
      ARG(exporterIFC), ARG(placement));
}
Ref<Transform> ExporterIFCUtils::GetRelativeLocalPlacementOffsetTransform(Handle originalPlacement,
                                                                          Handle relativePlacement) {
  return call(
      [](const Instance& original, const Instance& relative) {
        // No exporter is passed in, so the scale comes from the running one. Both placements must
        // belong to that export, or the lengths would be converted wrongly.
        const double feet = 1 / running().getLinearScale();
        // Expresses the second placement in the coordinates of the first. Without rotation, an
        // original at x = 10 and a relative one at x = 14 give an offset of 4; swapping the
        // arguments gives -4.
        return copyOut<Transform>(*eng::totalTrfOf(original, feet).inverse() * eng::totalTrfOf(relative, feet));
      },
      ARG(originalPlacement), ARG(relativePlacement));
}

// Builds one direction per axis, in the order X, Y, Z, so callers can pick an axis by index. The
// number of dimensions also sets how many ratios each direction has.
static std::vector<Ref<IFCAnyHandle>> directions(int dimensions, bool positive) {
  std::vector<Ref<IFCAnyHandle>> all;
  for (int axis = 0; axis < dimensions; ++axis) {
    Arr<double> ratios;
    // Only the entry on the axis itself differs from zero. Two positive dimensions give (1, 0) and
    // (0, 1); three negative ones give (-1, 0, 0), (0, -1, 0) and (0, 0, -1).
    for (int i = 0; i < dimensions; ++i) ratios.appendOne(i != axis ? 0 : positive ? 1 : -1);
    all.push_back(handleOf(running().common("IfcDirection", ratios)));
  }
  return all;
}
Ref<IFCAnyHandle> ExporterIFCUtils::GetGlobal3DOriginHandle() {
  // The number of coordinates makes the point three-dimensional; the 2D origin below differs just
  // by having two.
  return call([] { return handleOf(running().common("IfcCartesianPoint", {0, 0, 0})); });
}
Ref<IFCAnyHandle> ExporterIFCUtils::GetGlobal2DOriginHandle() {
  return call([] { return handleOf(running().common("IfcCartesianPoint", {0, 0})); });
}
std::vector<Ref<IFCAnyHandle>> ExporterIFCUtils::GetGlobal3DDirectionHandles(bool positive) {
  return call([&] { return directions(3, positive); });
}
std::vector<Ref<IFCAnyHandle>> ExporterIFCUtils::GetGlobal2DDirectionHandles(bool positive) {
  return call([&] { return directions(2, positive); });
}
String ExporterIFCUtils::GetIFCClassName(const Ref<Element>& element, Exporter exporterIFC) {
  // The same lookup that ExportHostObject uses to choose the entity. The name can be empty, which
  // there means that the element has no kind of its own to be written under.
  return callChecked([](const eng::Element& e, Running& exporter) { return String(exporter.kinds().of(e).entity); },
                     ARG(element), ARG(exporterIFC));
}
String ExporterIFCUtils::GetIFCType(const Ref<Element>& element, Exporter exporterIFC) {
  // Comes from the same record as the class name, so the two answers for an element belong
  // together.
  return callChecked([](const eng::Element& e, Running& exporter) { return String(exporter.kinds().of(e).literal); },
                     ARG(element), ARG(exporterIFC));
}

// --- rooms and shapes

Ref<SpatialElementBoundaryOptions> ExporterIFCUtils::GetSpatialElementBoundaryOptions(
    Exporter exporterIFC, const Ref<SpatialElement>& spatialElement) {
  // Returns fresh default options whatever the element is. The element is optional, so null is
  // accepted and reaches the lambda as a null pointer.
  return callChecked([](Running&, const eng::RoomElem*) { return New<SpatialElementBoundaryOptions>(); },
                     ARG(exporterIFC), OPTIONAL(spatialElement));
}
std::vector<Ref<CurveLoop>> ExporterIFCUtils::GetRoomBoundaryAsCurveLoopArray(
    const Ref<SpatialElement>& spatialElement, const Ref<SpatialElementBoundaryOptions>& options, bool cleanCurves) {
  return callChecked(
      [](const eng::RoomElem& room, const eng::SpatialElementBoundaryOptions& where, bool clean) {
        // The location in the options decides which line of the bounding elements the loops
        // follow. The vector is a local one, so cleaning the loops below does not alter the room.
        std::vector<geo::CurveLoop> loops = room.getBoundary(where.getLocation());
        // Replaces each loop by its version without breaks. Loops that must keep one curve per
        // boundary piece should be fetched with this switched off.
        if (clean)
          for (geo::CurveLoop& loop : loops) loop = eng::withoutBreaks(loop);
        return copiesOf(loops);
      },
      ARG(spatialElement), ARG(options), ARG(cleanCurves));
}

// Common part of both CollectGeometryInfo overloads. The placement is the last parameter on
// purpose, so that the shorter overload can append an identity to its own arguments.
static void collect(Running& exporter, eng::IFCAPIGeometryInfo& info, const geo::Extract& shape, const XYZ& offset,
                    bool forceVisible, const geo::Trf& placed) {
  // Read from right to left: the object's placement, then the offset, then the exporter's shift. A
  // point at x = 1 with a placement of 2 and an offset of 3 along X reaches 6 before the shift is
  // applied.
  const geo::Trf at = exporter.shift * geo::Trf::move(geo::toVec(offset)) * placed;
  // An extract stands either for a single node or for a whole representation. With a node set,
  // that node alone is collected; otherwise the representation must be present, and its top nodes
  // are collected one by one under the same transform.
  if (shape.node) info.collect(exporter, *shape.node, at, forceVisible);
  else
    for (const geo::Node& node : shape.rep->nodes) info.collect(exporter, node, at, forceVisible);
}
void ExporterIFCUtils::CollectGeometryInfo(Exporter exporterIFC, const Ref<IFCGeometryInfo>& geometryInfo,
                                           const Ref<GeometryObject>& gNode, const XYZ& offset, bool forceVisible,
                                           const Ref<Transform>& transform) {
  // The generic lambda passes the unpacked values straight on, so the order of the ARG list must
  // equal the parameter order of collect.
  callChecked([](auto&... values) { collect(values...); }, ARG(exporterIFC), ARG(geometryInfo), ARG(gNode), ARG(offset),
              ARG(forceVisible), ARG(transform));
}
void ExporterIFCUtils::CollectGeometryInfo(Exporter exporterIFC, const Ref<IFCGeometryInfo>& geometryInfo,
                                           const Ref<GeometryObject>& gNode, const XYZ& offset, bool forceVisible) {
  // Without a transform of its own, the object is collected under an identity, leaving offset and
  // shift to place it.
  callChecked([](auto&... values) { collect(values..., geo::Trf()); }, ARG(exporterIFC), ARG(geometryInfo), ARG(gNode),
              ARG(offset), ARG(forceVisible));
}

// Serves the four solid and mesh queries below, which differ in placement, height range and
// splitting. The steps run in a fixed order: add, clip, split.
static Ref<IFCSolidMeshGeometryInfo> solidsIn(const geo::Extract& shape, const geo::Trf& placed, const UV& range,
                                              bool split) {
  eng::IFCSolidMeshGeometryInfo info;
  info.add(shape, placed);
  // A range that covers everything skips the clipping, so the solids stay as they were added. The
  // queries without a range pass 0 to 0 to get there.
  if (const eng::IFCSpan span = eng::spanOf(rangeOf(range)); !span.isWhole()) info.clip(span);
  // Splitting comes after clipping, since a cut can leave a solid in separate pieces; the other
  // way round, those pieces would stay together as one.
  if (split) info.split();
  return copyOut<IFCSolidMeshGeometryInfo>(info);
}
Ref<IFCSolidMeshGeometryInfo> ExporterIFCUtils::GetSolidMeshGeometry(Exporter exporterIFC,
                                                                     const Ref<GeometryElement>& geometryElement,
                                                                     const Ref<Transform>& pTrf) {
  return callChecked(
      [](Running&, const geo::Extract& shape, const geo::Trf* placed) {
        // The transform is optional: null means the shape stays where it is, under an identity.
        // This is the one query of the four that can move the shape.
        return solidsIn(shape, placed ? *placed : geo::Trf(), UV(0, 0), false);
      },
      ARG(exporterIFC), ARG(geometryElement), OPTIONAL(pTrf));
}
Ref<IFCSolidMeshGeometryInfo> ExporterIFCUtils::GetSplitSolidMeshGeometry(Exporter exporterIFC,
                                                                          const Ref<GeometryElement>& geometryElement) {
  // Empty braces stand for the identity placement; the shape is split over its full height.
  return callChecked([](Running&, const geo::Extract& shape) { return solidsIn(shape, {}, UV(0, 0), true); },
                     ARG(exporterIFC), ARG(geometryElement));
}
Ref<IFCSolidMeshGeometryInfo> ExporterIFCUtils::GetClippedSolidMeshGeometry(
    Exporter exporterIFC, const UV& range, const Ref<GeometryElement>& geometryElement) {
  // Clips to the height range but leaves the remaining solids unsplit, so one entry may still
  // consist of several separate pieces.
  return callChecked(
      [](Running&, const UV& heights, const geo::Extract& shape) { return solidsIn(shape, {}, heights, false); },
      ARG(exporterIFC), ARG(range), ARG(geometryElement));
}
Ref<IFCSolidMeshGeometryInfo> ExporterIFCUtils::GetSplitClippedSolidMeshGeometry(
    Exporter exporterIFC, const UV& range, const Ref<GeometryElement>& geometryElement) {
  // Clips first and splits what is left, so pieces outside the height range do not appear in the
  // result.
  return callChecked(
      [](Running&, const UV& heights, const geo::Extract& shape) { return solidsIn(shape, {}, heights, true); },
      ARG(exporterIFC), ARG(range), ARG(geometryElement));
}

}  // namespace Vantrel::Tarsil::DB::IFC
