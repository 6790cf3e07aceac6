// What add-ins create in projects and in families alike.
#pragma once
#include "runtime/Object.h"
#include "runtime/String.h"
#include "runtime/StructuralType.h"
#include "runtime/Values.h"
#include "runtime/Views.h"

namespace Vantrel::Tarsil::DB {
class BoundingBoxXYZ;
class Curve;
class CurveArray;
class DetailCurve;
class DetailCurveArray;
class Document;
class Element;
class ElementSet;
class FamilyInstance;
class FamilySymbol;
class Group;
class GroupType;
class Level;
class ModelCurve;
class ModelCurveArray;
class PlanarFace;
class Plane;
class ReferencePlane;
class SketchPlane;
class View;
class View3D;
class ViewPlan;
class ViewSection;
}
namespace Vantrel::Tarsil::Creation {

class ItemFactoryBase : public DB::APIObject {
  Ref<DB::Document> document_;
public:
  explicit ItemFactoryBase(Ref<DB::Document> document) : document_(std::move(document)) {}
  const Ref<DB::Document>& getDocument() const { return document_; }

  Ref<DB::Level> NewLevel(double elevation);
  // Through both ends and along the cut vector, which is square to the line between them; or through a third point. The
  // view, in which it is drawn first, may be null.
  Ref<DB::ReferencePlane> NewReferencePlane(const DB::XYZ& bubbleEnd, const DB::XYZ& freeEnd, const DB::XYZ& cutVec,
                                            const Ref<DB::View>& pView);
  Ref<DB::ReferencePlane> NewReferencePlane2(const DB::XYZ& bubbleEnd, const DB::XYZ& freeEnd, const DB::XYZ& thirdPnt,
                                             const Ref<DB::View>& pView);
  Ref<DB::ViewPlan> NewViewPlan(const String& pViewName, const Ref<DB::Level>& pLevel, DB::ViewPlanType viewType);
  Ref<DB::View3D> NewView3D(const DB::XYZ& viewDirection);  // in which it looks
  // Cut where the box ends along z, and looking down its z; as wide and as deep as the box.
  Ref<DB::ViewSection> NewViewSection(const Ref<DB::BoundingBoxXYZ>& box);

  // Planes to draw on: a fixed one, or one that follows a face.
  Ref<DB::SketchPlane> NewSketchPlane(const Ref<DB::Plane>& geometryPlane);
  Ref<DB::SketchPlane> NewSketchPlane(const Ref<DB::PlanarFace>& planarFace);
  // Lines of the model lie in their plane. Those of a view are laid onto its plane from any parallel one.
  Ref<DB::ModelCurve> NewModelCurve(const Ref<DB::Curve>& geometryCurve, const Ref<DB::SketchPlane>& sketchPlane);
  Ref<DB::ModelCurveArray> NewModelCurveArray(const Ref<DB::CurveArray>& geometryCurveArray,
                                              const Ref<DB::SketchPlane>& sketchPlane);
  Ref<DB::DetailCurve> NewDetailCurve(const Ref<DB::View>& view, const Ref<DB::Curve>& geometryCurve);
  Ref<DB::DetailCurveArray> NewDetailCurveArray(const Ref<DB::View>& view,
                                                const Ref<DB::CurveArray>& geometryCurveArray);

  Ref<DB::Group> NewGroup(const Ref<DB::ElementSet>& elements);  // of those that are in no group yet
  Ref<DB::Group> PlaceGroup(const DB::XYZ& location, const Ref<DB::GroupType>& groupType);
  Ref<DB::FamilyInstance> NewFamilyInstance(const DB::XYZ& location, const Ref<DB::FamilySymbol>& symbol,
                                            DB::Structure::StructuralType structuralType);
  // In a wall the instance stands where the location comes nearest to the wall's line.
  Ref<DB::FamilyInstance> NewFamilyInstance(const DB::XYZ& location, const Ref<DB::FamilySymbol>& symbol,
                                            const Ref<DB::Element>& host, DB::Structure::StructuralType structuralType);
protected:
  Ref<DB::FamilyInstance> place(const DB::XYZ& location, const Ref<DB::FamilySymbol>& symbol,
                                const Ref<DB::Element>& host, const Ref<DB::Level>& level,
                                DB::Structure::StructuralType structuralType);
};

}  // namespace Vantrel::Tarsil::Creation
