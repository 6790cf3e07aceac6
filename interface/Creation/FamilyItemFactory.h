// What add-ins create in the document of a family, besides what they create in projects, too.
#pragma once
#include "interface/Creation/ItemFactoryBase.h"
#include "runtime/enumerations/Connectors.h"
#include "runtime/enumerations/Families.h"

namespace Vantrel::Tarsil::DB {
class Arc;
class Blend;
class Control;
class CurveArrArray;
class CurveByPoints;
class DividedSurface;
class Extrusion;
class Form;
class FormArray;
class Line;
class ModelText;
class ModelTextType;
class Opening;
class PointElementReference;
class Reference;
class ReferenceArray;
class ReferenceArrayArray;
class ReferencePoint;
class ReferencePointArray;
class Revolution;
class Sweep;
class SweepProfile;
class SweptBlend;
class SymbolicCurve;
class Transform;
enum class ProfilePlaneLocation : int;
}
namespace Vantrel::Tarsil::DB::Electrical {
class ElectricalConnector;
}
namespace Vantrel::Tarsil::DB::Mechanical {
class DuctConnector;
}
namespace Vantrel::Tarsil::DB::Plumbing {
class PipeConnector;
}
namespace Vantrel::Tarsil::Creation {

class FamilyItemFactory : public ItemFactoryBase {  // the factory behind document->get_FamilyCreate()
public:
  using ItemFactoryBase::ItemFactoryBase;

  // Solids, or voids that cut. Outlines lie in the sketch plane; that of a blend may be null, and its top profile lie
  // above the other. Wherever that begins, the blend is not twisted: see Blend::SetVertexConnectionMap.
  Ref<DB::Extrusion> NewExtrusion(bool isSolid, const Ref<DB::CurveArrArray>& profile,
                                  const Ref<DB::SketchPlane>& sketchPlane, double end);
  Ref<DB::Blend> NewBlend(bool isSolid, const Ref<DB::CurveArray>& topProfile, const Ref<DB::CurveArray>& baseProfile,
                          const Ref<DB::SketchPlane>& sketchPlane);
  Ref<DB::Revolution> NewRevolution(bool isSolid, const Ref<DB::CurveArrArray>& profile,
                                    const Ref<DB::SketchPlane>& sketchPlane, const Ref<DB::Line>& axis,
                                    double startAngle, double endAngle);
  // Along curves in a plane, or along edges and lines that it follows from then on. Profiles are given in x and y, as
  // seen by who walks along the path: x to the right, y upwards from the path's plane.
  Ref<DB::Sweep> NewSweep(bool isSolid, const Ref<DB::CurveArray>& path, const Ref<DB::SketchPlane>& pathPlane,
                          const Ref<DB::SweepProfile>& profile, int profileLocationCurveIndex,
                          DB::ProfilePlaneLocation profilePlaneLocation);
  Ref<DB::Sweep> NewSweep(bool isSolid, const Ref<DB::ReferenceArray>& path, const Ref<DB::SweepProfile>& profile,
                          int profileLocationCurveIndex, DB::ProfilePlaneLocation profilePlaneLocation);
  Ref<DB::SweptBlend> NewSweptBlend(bool isSolid, const Ref<DB::Curve>& path, const Ref<DB::SketchPlane>& pathPlane,
                                    const Ref<DB::SweepProfile>& bottomProfile,
                                    const Ref<DB::SweepProfile>& topProfile);
  Ref<DB::SweptBlend> NewSweptBlend(bool isSolid, const Ref<DB::Reference>& path,
                                    const Ref<DB::SweepProfile>& bottomProfile,
                                    const Ref<DB::SweepProfile>& topProfile);

  // Forms of conceptual design, in the families of masses. Picked lines become a part of the form; it follows edges and
  // reference lines. What cannot be made leaves nothing behind.
  Ref<DB::Form> NewLoftForm(bool isSolid, const Ref<DB::ReferenceArrayArray>& profiles);
  Ref<DB::Form> NewExtrusionForm(bool isSolid, const Ref<DB::ReferenceArray>& profile, const DB::XYZ& direction);
  Ref<DB::Form> NewSweptBlendForm(bool isSolid, const Ref<DB::ReferenceArray>& path,
                                  const Ref<DB::ReferenceArrayArray>& profiles);
  Ref<DB::FormArray> NewRevolveForms(bool isSolid, const Ref<DB::ReferenceArray>& profile,
                                     const Ref<DB::Reference>& axis, double startAngle, double endAngle);
  Ref<DB::Form> NewFormByCap(bool isSolid, const Ref<DB::ReferenceArray>& profile);  // a surface without thickness
  Ref<DB::Form> NewFormByThickenSingleSurface(bool isSolid, const Ref<DB::Form>& singleSurfaceForm,
                                              const DB::XYZ& thickenDir);  // gives the same form, now a body

  Ref<DB::DividedSurface> NewDividedSurface(const Ref<DB::Reference>& hostReference);  // on a face

  // Through the wall or ceiling of the family's document, and through the host of each of its instances.
  Ref<DB::Opening> NewOpening(const Ref<DB::Element>& host, const Ref<DB::CurveArray>& profile);

  // Seen only in views that look at its plane, where it stands for the family's shape.
  Ref<DB::SymbolicCurve> NewSymbolicCurve(const Ref<DB::Curve>& curve, const Ref<DB::SketchPlane>& sketchPlane);
  // Letters as solids, whose lines run along the plane's x direction. The type may be null.
  Ref<DB::ModelText> NewModelText(const String& text, const Ref<DB::ModelTextType>& modelTextType,
                                  const Ref<DB::SketchPlane>& sketchPlane, const DB::XYZ& position,
                                  DB::HorizontalAlign horizontalAlign, double depth);

  // Where ducts, pipes and wires join instances of the family: in the middle of a plane face, with which it goes.
  Ref<DB::Mechanical::DuctConnector> NewDuctConnector(const Ref<DB::Reference>& planarFaceReference,
                                                      DB::Mechanical::DuctSystemType systemType);
  Ref<DB::Plumbing::PipeConnector> NewPipeConnector(const Ref<DB::Reference>& planarFaceReference,
                                                    DB::Plumbing::PipeSystemType systemType);
  Ref<DB::Electrical::ElectricalConnector> NewElectricalConnector(const Ref<DB::Reference>& planarFaceReference,
                                                                  DB::Electrical::ElectricalSystemType systemType);

  // What users click to flip instances of the family or to turn them, in a plan.
  Ref<DB::Control> NewControl(DB::ControlShape controlShape, const Ref<DB::View>& view, const DB::XYZ& origin);
  // Points to draw from, free or on something that they follow, and curves through them.
  Ref<DB::ReferencePoint> NewReferencePoint(const DB::XYZ& xyz);
  Ref<DB::ReferencePoint> NewReferencePoint(const Ref<DB::Transform>& transform);  // unit axes, square to each other
  Ref<DB::ReferencePoint> NewReferencePoint(const Ref<DB::PointElementReference>& reference);
  Ref<DB::CurveByPoints> NewCurveByPoints(const Ref<DB::ReferencePointArray>& points);

  // Dimensions. Without a type they are of the usual one. An arc says which of the angles is meant.
  Ref<DB::Dimension> NewLinearDimension(const Ref<DB::View>& view, const Ref<DB::Line>& line,
                                        const Ref<DB::ReferenceArray>& references,
                                        const Ref<DB::DimensionType>& dimensionType);
  Ref<DB::Dimension> NewLinearDimension(const Ref<DB::View>& view, const Ref<DB::Line>& line,
                                        const Ref<DB::ReferenceArray>& references);
  Ref<DB::Dimension> NewAngularDimension(const Ref<DB::View>& view, const Ref<DB::Arc>& arc,
                                         const Ref<DB::Reference>& firstRef, const Ref<DB::Reference>& secondRef,
                                         const Ref<DB::DimensionType>& dimensionType);
  Ref<DB::Dimension> NewAngularDimension(const Ref<DB::View>& view, const Ref<DB::Arc>& arc,
                                         const Ref<DB::Reference>& firstRef, const Ref<DB::Reference>& secondRef);
  Ref<DB::Dimension> NewArcLengthDimension(const Ref<DB::View>& view, const Ref<DB::Arc>& arc,
                                           const Ref<DB::Reference>& arcRef, const Ref<DB::Reference>& firstRef,
                                           const Ref<DB::Reference>& secondRef,
                                           const Ref<DB::DimensionType>& dimensionType);
  Ref<DB::Dimension> NewArcLengthDimension(const Ref<DB::View>& view, const Ref<DB::Arc>& arc,
                                           const Ref<DB::Reference>& arcRef, const Ref<DB::Reference>& firstRef,
                                           const Ref<DB::Reference>& secondRef);
  Ref<DB::Dimension> NewRadialDimension(const Ref<DB::View>& view, const Ref<DB::Reference>& arcRef,
                                        const DB::XYZ& origin, const Ref<DB::DimensionType>& dimensionType);
  Ref<DB::Dimension> NewRadialDimension(const Ref<DB::View>& view, const Ref<DB::Reference>& arcRef,
                                        const DB::XYZ& origin);
};

}  // namespace Vantrel::Tarsil::Creation
