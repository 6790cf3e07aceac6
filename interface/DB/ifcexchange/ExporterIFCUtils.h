// What the engine does for the exporter of an add-in: writes elements and their properties, and answers questions about
// the model.
//
// What is called scaled counts in the units of the file, all else in feet. A range is a stretch of height, in
// coordinates of the model; where its second value is not the greater one, it stands for the whole element.
#pragma once
#include <vector>
#include "interface/core/Held.h"
#include "runtime/enumerations/IFC.h"
#include "runtime/String.h"

namespace Vantrel::Tarsil::DB {
class Curve;
class CurveElement;
class CurveLoop;
class Element;
class FamilyInstance;
class FamilySymbol;
class GeometryElement;
class GeometryObject;
class HostObject;
class Plane;
class SpatialElement;
class SpatialElementBoundaryOptions;
class Transform;
class Wall;
}
namespace Vantrel::Tarsil::DB::IFC {

class ExporterIFC;
class IFCAnyHandle;
class IFCConnectedWallData;
class IFCDoorWindowInfo;
class IFCExtrusionCreationData;
class IFCExtrusionData;
class IFCFamilyInstanceExtrusionExportResults;
class IFCGeometryInfo;
class IFCPlacementSetter;
class IFCProductWrapper;
class IFCSolidMeshGeometryInfo;
class IFCTransformSetter;
class IFCTypeInfo;

class ExporterIFCUtils : public Object {
  ExporterIFCUtils() = delete;
  using Exporter = const Ref<ExporterIFC>&;
  using Wrapper = const Ref<IFCProductWrapper>&;
  using Handle = const Ref<IFCAnyHandle>&;
  using Handles = std::vector<Ref<IFCAnyHandle>>;
  using Loops = std::vector<Ref<CurveLoop>>;
public:
  // --- elements. What is written comes into the wrapper, and is related to its storey already

  static void ExportElementInternal(Exporter exporterIFC, const Ref<Element>& element, Wrapper wrapper);
  // False: it has no body.
  static bool ExportHostObject(Exporter exporterIFC, const Ref<HostObject>& hostObject,
                               const Ref<GeometryElement>& geometry, Wrapper wrapper);
  static void ExportProxyElement(Exporter exporterIFC, const Ref<Element>& proxyElement,
                                 const Ref<GeometryElement>& geometry, Wrapper wrapper);
  static void ExportCurtainWall(Exporter exporterIFC, const Ref<Wall>& wall, const Ref<GeometryElement>& geometry,
                                Wrapper productWrapper);  // with its panels and mullions
  static void ExportLegacyCurtainWall(Exporter exporterIFC, const Ref<Wall>& wall, const Ref<GeometryElement>& geometry,
                                      Wrapper productWrapper);  // likewise
  // A floor as one solid for each of its areas, without the holes in them: the next one writes those. False, and all
  // lists are empty: it is no extrusion across the plane.
  static bool ExportSlabAsExtrusion(Exporter exporterIFC, const Ref<Element>& pCeilingAndFloor,
                                    const Ref<GeometryElement>& pGRep, const Ref<IFCTransformSetter>& pTmpTrfSetter,
                                    Handle localPlacement, Handles& localPlacementAnyArr, Handles& reps,
                                    std::vector<Loops>& extrusionLoops,
                                    std::vector<Ref<IFCExtrusionCreationData>>& loopExtraParams,
                                    const Ref<Plane>& plane);
  static void ExportExtrudedSlabOpenings(Exporter exporterIFC, const Ref<Element>& pElem,
                                         const Ref<IFCPlacementSetter>& setter, Handle localPlacementAny,
                                         const Handles& elementSlabAnyArr, const std::vector<Loops>& extrusionLoops,
                                         const Ref<Plane>& plane, Wrapper pWrapper);
  // The body of an element as one extrusion: where it stands, or in the coordinates of its family. The measures go into
  // the last argument, whose axes are tried.
  static Ref<IFCFamilyInstanceExtrusionExportResults> ExportFamilyInstanceAsExtrusion(
      Exporter exporterIFC, const Ref<FamilyInstance>& familyInstance, bool useInstanceGeometry,
      ElementId overrideLevelId, const Ref<IFCExtrusionCreationData>& extraParams);
  static Ref<IFCFamilyInstanceExtrusionExportResults> ExportFamilyInstanceAsExtrusion(
      Exporter exporterIFC, const Ref<FamilyInstance>& familyInstance, bool useInstanceGeometry, const UV& range,
      ElementId overrideLevelId, const Ref<IFCExtrusionCreationData>& extraParams);
  // A hole for each door, window and opening. The wall was drawn in the placement.
  static void AddOpeningsToWall(Exporter exporterIFC, Handle wallHandle, const Ref<Wall>& wall, double scaledWidth,
                                const UV& range, const Ref<IFCPlacementSetter>& setter, Handle localPlacement,
                                Wrapper localWrapper);
  // Cuts an upright body of the wall where that is lower. Without a value: planes cannot do that.
  static Ref<IFCAnyHandle> AddClippingsToBaseExtrusion(Exporter exporterIFC, const Ref<Wall>& wall,
                                                       const XYZ& setterOffset, const UV& range, const UV& zSpan,
                                                       Handle baseBodyItemHandle,
                                                       std::vector<Ref<IFCExtrusionData>>& pCutPairOpenings);
  static Ref<IFCAnyHandle> CreateExtrudedSurfaceFromCurve(Exporter exporterIFC, const Ref<Curve>& curve,
                                                          const XYZ& extrusionDir, double length,
                                                          double baseHeightNonScaled);

  // --- properties and quantities, for those in the wrapper that are of the kind

  static void CreateDoorPropertySet(Exporter exporterIFC, const Ref<Element>& pElem, Wrapper pWrapper);
  static void CreateWindowPropertySet(Exporter exporterIFC, const Ref<Element>& pElem, Wrapper pWrapper);
  static void CreateCurtainWallPropertySet(Exporter exporterIFC, const Ref<Element>& pElem, Wrapper pWrapper);
  static void CreateGenericElementPropertySet(Exporter exporterIFC, const Ref<Element>& pElem, Wrapper pWrapper);
  static void CreateColumnPropertySet(Exporter exporterIFC, const Ref<Element>& pElem,
                                      const Ref<IFCExtrusionCreationData>& params, Wrapper pWrapper);
  static void CreateSpatialElementPropertySet(Exporter exporterIFC, const Ref<SpatialElement>& spatialElement,
                                              Wrapper wrapper);
  static void CreatePreCOBIEGSAQuantities(Exporter exporterIFC, Handle elemHnd, const String& quantityName,
                                          const String& areaName, double dArea);
  static void CreateNonCOBIERoomQuantities(Exporter exporterIFC, Handle spaceHnd, const Ref<SpatialElement>& roomElem,
                                           double scaledArea, double scaledHeight);
  static void CreateWallBaseQuantities(Exporter exporterIFC, Handle wallElement, const Ref<Wall>& pElem, double width);
  static void CreateBeamColumnBaseQuantities(Exporter exporterIFC, Handle beamColumnElement, const Ref<Element>& pElem,
                                             const Ref<IFCTypeInfo>& typeInfo);
  static void CreateOpeningQuantities(Exporter exporterIFC, Handle openingElement,
                                      const Ref<IFCExtrusionCreationData>& extraParams);
  static void CreateDoorWindowBaseQuantities(Exporter exporterIFC, Handle instanceHandle, double scaledHeight,
                                             double scaledWidth);

  // --- walls

  static bool IsWallCompletelyClipped(const Ref<Wall>& pVWall, Exporter exporterIFC, const UV& range);
  static double GetWallBaseOffset(const Ref<Wall>& wall);
  static Ref<Curve> GetWallTrimmedCurve(const Ref<Wall>& pVWall);  // its line, from joint to joint
  static bool HasElevationProfile(const Ref<Wall>& pVWall);        // it is no upright rectangle
  static Loops GetElevationProfile(const Ref<Wall>& pVWall);
  static Loops GetLoopsFromTopBottomFace(Exporter exporterIFC, const Ref<Wall>& wall);  // on which it stands
  static XYZ GetWallHeightDirection(const Ref<Wall>& wall);
  static bool IsWallBaseRectangular(const Ref<Wall>& wall, const Ref<Curve>& curve);  // along its line
  static bool CanExportWallGeometryAsExtrusion(const Ref<Element>& element, const UV& range);
  static bool IsCurveLoopConvexWithOpenings(const Ref<CurveLoop>& inputCurveLoop, const UV& range,
                                            const Ref<Wall>& wall, bool& loopIsDegenerate);
  static Ref<GeometryElement> GetGeometryFromInplaceWall(
      const Ref<FamilyInstance>& pFamInstWallElem);          // null: it is none
  static bool IsLegacyCurtainWall(const Ref<Wall>& pVWall);  // models of this kind have none
  static std::vector<Ref<IFCConnectedWallData>> GetConnectedWalls(const Ref<Wall>& pWallElem,
                                                                  IFCConnectedWallDataLocation locaction);
  static std::vector<Ref<FamilyInstance>> GetAttachedColumns(const Ref<Wall>& pWallElem);  // that stand in it

  // --- family instances

  static Ref<FamilySymbol> GetOriginalSymbol(const Ref<FamilyInstance>& familyInstance);
  static bool UsesInstanceGeometry(const Ref<FamilyInstance>& familyInstance);  // others have cut it
  static double GetMinSymbolHeight(const Ref<FamilySymbol>& symbol);
  static double GetMinSymbolWidth(const Ref<FamilySymbol>& symbol);
  static Ref<Transform> GetTransformForDoorOrWindow(const Ref<FamilyInstance>& familyInstance,
                                                    const Ref<FamilySymbol>& familySymbol,
                                                    const Ref<IFCDoorWindowInfo>& info);

  // --- closed loops in one plane

  static double ComputeAreaOfCurveLoops(const Loops& curveLoops);  // less the holes
  // Turns the loops themselves: outlines counterclockwise about the direction, holes clockwise. False: they cannot be
  // drawn out along that.
  static bool CorrectCurveLoopOrientation(const Loops& pExtrusionLoops, const Ref<Plane>& plane,
                                          const XYZ& extrusionDir);
  static std::vector<Loops> SortCurveLoops(const Loops& loops);  // each outline with its holes

  // --- notes

  static Ref<IFCAnyHandle> CreateCurveAnnotation(Exporter exporterIFC, ElementId categoryId, ElementId sketchPlaneId,
                                                 const Ref<Plane>& refPlane, Handle curveStyle,
                                                 const Ref<IFCPlacementSetter>& placementSetter, Handle placementHnd,
                                                 Handle repItemHnd);
  static void AddCurveToAnnotation(Handle annotationHandle, Handle curve);
  static bool IsCurveFromOtherElementSketch(const Ref<CurveElement>& curveElement);

  // --- placements, and what all share

  static Ref<IFCAnyHandle> GetBuilding(Exporter pExporterIFC);
  static Ref<Transform> GetUnscaledTransform(Exporter exporterIFC, Handle placement);  // from there to the model
  static Ref<Transform> GetRelativeLocalPlacementOffsetTransform(Handle originalPlacement, Handle relativePlacement);
  static Ref<IFCAnyHandle> GetGlobal3DOriginHandle();  // this and the next three: of the running export
  static Ref<IFCAnyHandle> GetGlobal2DOriginHandle();
  static Handles GetGlobal3DDirectionHandles(bool positive);  // along x, y and z, or against them
  static Handles GetGlobal2DDirectionHandles(bool positive);
  static String GetIFCClassName(const Ref<Element>& element, Exporter exporterIFC);  // empty: it is not exported
  static String GetIFCType(const Ref<Element>& element, Exporter exporterIFC);       // "FLOOR"; empty: there is none

  // --- rooms and shapes

  static Ref<SpatialElementBoundaryOptions> GetSpatialElementBoundaryOptions(Exporter exporterIFC,
                                                                             const Ref<SpatialElement>& spatialElement);
  static Loops GetRoomBoundaryAsCurveLoopArray(const Ref<SpatialElement>& spatialElement,
                                               const Ref<SpatialElementBoundaryOptions>& options, bool cleanCurves);
  static void CollectGeometryInfo(Exporter exporterIFC, const Ref<IFCGeometryInfo>& geometryInfo,
                                  const Ref<GeometryObject>& gNode, const XYZ& offset, bool forceVisible,
                                  const Ref<Transform>& transform);
  static void CollectGeometryInfo(Exporter exporterIFC, const Ref<IFCGeometryInfo>& geometryInfo,
                                  const Ref<GeometryObject>& gNode, const XYZ& offset, bool forceVisible);
  static Ref<IFCSolidMeshGeometryInfo> GetSolidMeshGeometry(Exporter exporterIFC,
                                                            const Ref<GeometryElement>& geometryElement,
                                                            const Ref<Transform>& pTrf);  // which may be null
  // Split: what does not hang together becomes several solids.
  static Ref<IFCSolidMeshGeometryInfo> GetSplitSolidMeshGeometry(Exporter exporterIFC,
                                                                 const Ref<GeometryElement>& geometryElement);
  static Ref<IFCSolidMeshGeometryInfo> GetClippedSolidMeshGeometry(Exporter exporterIFC, const UV& range,
                                                                   const Ref<GeometryElement>& geometryElement);
  static Ref<IFCSolidMeshGeometryInfo> GetSplitClippedSolidMeshGeometry(Exporter exporterIFC, const UV& range,
                                                                        const Ref<GeometryElement>& geometryElement);
};

}  // namespace Vantrel::Tarsil::DB::IFC
