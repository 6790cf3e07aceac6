// Names a part of an analytical model, and what comes out of one: supports, swept profiles, the lines of sketches.
#pragma once
#include <vector>
#include "interface/core/Held.h"
#include "interface/DB/elements/Element.h"
#include "runtime/enumerations/StructuralAnalysis.h"

namespace Vantrel::Engine {
class AnalyticalSketchLine;
struct AnalyticalSelection;
struct AnalyticalSupport;
struct AnalyticalSweep;
}
namespace Vantrel::Tarsil::DB {
class Curve;
class Face;
class Profile;
}
namespace Vantrel::Tarsil::DB::Structure {

class AnalyticalModel;

// An end or all of a curve; without a curve, of the first.
class AnalyticalModelSelector : public Owning<Vantrel::Engine::AnalyticalSelection> {
public:
  AnalyticalModelSelector();  // all of it
  explicit AnalyticalModelSelector(AnalyticalCurveSelector inCurveSelector);
  explicit AnalyticalModelSelector(const Ref<DB::Curve>& curve);
  AnalyticalModelSelector(const Ref<DB::Curve>& curve, AnalyticalCurveSelector inCurveSelector);
  AnalyticalCurveSelector get_CurveSelector() const;
  void set_CurveSelector(AnalyticalCurveSelector curveSelector);
};

class AnalyticalModelSupport : public Owning<Vantrel::Engine::AnalyticalSupport> {
public:
  using Owning::Owning;
  AnalyticalSupportType GetSupportType() const;
  AnalyticalSupportPriority GetPriority() const;
  ElementId GetSupportingElement() const;
  Ref<DB::Curve> GetCurve() const;  // along which it bears; null: at a point
  XYZ GetPoint() const;
  Ref<DB::Face> GetFace() const;  // null: it bears at a point or along a curve
};

// A beam as a profile that is drawn along a curve. Set-backs: how far what is built ends before the curve does.
class AnalyticalModelSweptProfile : public Owning<Vantrel::Engine::AnalyticalSweep> {
public:
  using Owning::Owning;
  double get_StartSetBack() const;
  double get_EndSetBack() const;
  Ref<DB::Curve> GetDrivingCurve() const;
  Ref<DB::Profile> GetSweptProfile() const;
};

// A line of a slab's outline. It lies on what runs along under it, or as it is said here.
class AnalyticalModelSketchComponent : public Owning<Vantrel::Engine::AnalyticalSketchLine> {
public:
  using Owning::Owning;
  bool IsAutoDetectEnabled() const;
  void EnableAutoDetect();
  AnalyticalAlignmentMethod GetAnalyticalAlignmentMethod() const;
  AnalyticalProjectionType GetAnalyticalProjectionType() const;
  ElementId GetAnalyticalProjectionDatumPlane() const;
  bool IsValidAnalyticalAlignmentMethod(AnalyticalAlignmentMethod alignmentMethod) const;
  bool IsValidAnalyticalProjectionType(AnalyticalProjectionType projectionType) const;
  bool IsValidDatumPlaneForProjection(ElementId datumPlaneId) const;
  void SetAnalyticalAlignmentMethod(AnalyticalAlignmentMethod alignmentMethod);
  void SetAnalyticalProjectionType(AnalyticalProjectionType projectionType);
  void SetAnalyticalProjectionDatumPlane(ElementId datumPlaneId);
  std::vector<ElementId> GetAutoDetectMatchedElements() const;
  ElementId GetComponentElementId() const;  // of the drawn line
};

}  // namespace Vantrel::Tarsil::DB::Structure
