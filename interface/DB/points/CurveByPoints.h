// Curves that run through reference points and follow them.
#pragma once
#include "interface/DB/sketches/CurveElement.h"
#include "runtime/enumerations/Points.h"

namespace Vantrel::Engine {
class CurveByPoints;
class FaceSplitter;
}
namespace Vantrel::Tarsil::DB {

class Reference;
class ReferencePoint;
class ReferencePointArray;

class CurveByPoints : public CurveElement {
public:
  using Engine = Vantrel::Engine::CurveByPoints;
  using CurveElement::CurveElement;
  Ref<DB::SketchPlane> get_SketchPlane() const;                   // null: it lies in space
  void set_SketchPlane(const Ref<DB::SketchPlane>& sketchPlane);  // refuses each

  Ref<ReferencePointArray> GetPoints() const;
  void SetPoints(const Ref<ReferencePointArray>& points);  // two or more, each once
  // So that a curve through them goes no detours. False: there is no such order, as when two stand in one place.
  static bool SortPoints(const Ref<ReferencePointArray>& arr);

  bool get_IsReferenceLine() const;
  void set_IsReferenceLine(bool value);
  DB::ReferenceType get_ReferenceType() const;
  void set_ReferenceType(DB::ReferenceType referenceType);
  bool get_Visible() const;
  void set_Visible(bool visible);
  Ref<FamilyElementVisibility> GetVisibility() const;  // this and the next: in families only
  void SetVisibility(const Ref<FamilyElementVisibility>& visibility);
  Ref<GraphicsStyle> get_Subcategory() const;  // null: the family's own category
  void set_Subcategory(const Ref<GraphicsStyle>& subcategory);
};

class FaceSplitter : public Element {  // holds the regions of a face
public:
  using Engine = Vantrel::Engine::FaceSplitter;
  using Element::Element;
  ElementId get_SplitElementId() const;  // whose face it is
};

// What curves whose points stand on one face do there.
class CurveByPointsUtils {
public:
  // On the surface: bent to run along the face, in the direction of the projection.
  static CurveProjectionType GetProjectionType(const Ref<CurveElement>& curveElem);
  static void SetProjectionType(const Ref<CurveElement>& curveElem, CurveProjectionType value);
  static bool GetSketchOnSurface(const Ref<CurveElement>& curveElem);
  static void SetSketchOnSurface(const Ref<CurveElement>& curveElem, bool sketchOnSurface);
  static Ref<Reference> GetHostFace(const Ref<CurveElement>& curveElem);  // null: its points stand on none, or several

  // Closed rows of curves divide the face on which all their points stand. Regions can be named as faces can; what is
  // left of the face comes last.
  static bool ValidateCurveElementIdArrayForFaceRegions(const Ref<Document>& document,
                                                        const std::vector<ElementId>& curveElemIds);
  static void AddCurvesToFaceRegion(const Ref<Document>& document, const std::vector<ElementId>& curveElemIds);
  static std::vector<Ref<Reference>> GetFaceRegions(const Ref<Document>& cda, const Ref<Reference>& referenceOfFace);

  // Four curves with the two points in opposite corners, and the points in the other two. The points stand on one face
  // or plane; free ones lie in the XY plane of the first.
  static void CreateRectangle(const Ref<Document>& document, const Ref<ReferencePoint>& startPoint,
                              const Ref<ReferencePoint>& endPoint, CurveProjectionType projectionType,
                              bool boundaryReferenceLines, bool boundaryCurvesFollowSurface,
                              std::vector<ElementId>& createdCurvesIds, std::vector<ElementId>& createdCornersIds);
};

}  // namespace Vantrel::Tarsil::DB
