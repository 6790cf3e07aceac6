// What structural analysis takes an element for: where its line, surface or point lies, and what is said of that.
#pragma once
#include <vector>
#include "interface/DB/elements/Element.h"
#include "runtime/enumerations/StructuralAnalysis.h"

namespace Vantrel::Engine {
class AnalyticalModel;
}
namespace Vantrel::Tarsil::DB {
class Curve;
class Reference;
}
namespace Vantrel::Tarsil::DB::Structure {

class AnalyticalModelSelector;
class AnalyticalModelSketchComponent;
class AnalyticalModelSupport;
class AnalyticalModelSweptProfile;

class AnalyticalModel : public Element {
public:
  using Engine = Vantrel::Engine::AnalyticalModel;
  using Element::Element;

  // Its shape: a point, one curve, or the curves around a surface
  bool IsSinglePoint() const;
  bool IsSingleCurve() const;
  XYZ GetPoint() const;             // refused where it is no single point
  Ref<DB::Curve> GetCurve() const;  // null: it is no single curve
  std::vector<Ref<DB::Curve>> GetCurves(AnalyticalCurveType curveType) const;
  ElementId GetElementId() const;  // of the element for which it stands
  bool IsModified() const;         // somebody has said something of it
  bool IsElementFullySupported() const;
  bool HasSweptProfile() const;
  Ref<AnalyticalModelSweptProfile> GetSweptProfile() const;  // null: it has none
  std::vector<Ref<AnalyticalModelSketchComponent>> GetAnalyticalModelSketchComponents() const;
  std::vector<Ref<AnalyticalModelSupport>> GetAnalyticalModelSupports() const;

  // Its parts, which loads and supports stand on, and the rigid links that lead to its neighbours
  bool IsValidSelector(const Ref<AnalyticalModelSelector>& selector) const;
  bool IsValidSelectorAndDirection(AnalyticalElementSelector selector, AnalyticalDirection direction) const;
  Ref<DB::Reference> GetReference(const Ref<AnalyticalModelSelector>& selector) const;  // null: it has no such part
  Ref<DB::Curve> GetRigidLink(const Ref<AnalyticalModelSelector>& selector) const;  // null: there is none at that end
  AnalyticalRigidLinksOption get_RigidLinksOption() const;
  void set_RigidLinksOption(AnalyticalRigidLinksOption rigidLinksOption);
  bool CanHaveRigidLinks() const;
  bool IsValidRigidLinksOption(AnalyticalRigidLinksOption rigidLinksOption) const;
  bool HasRigidLinksWith(ElementId neighborId) const;

  // Onto which side of the element, or which plane, it is projected: all of it, or one end
  bool IsValidDirectionForProjection(AnalyticalDirection direction) const;
  bool IsValidAnalyticalProjectionType(AnalyticalDirection direction, AnalyticalProjectionType projectionType) const;
  bool IsValidProjectionType(AnalyticalElementSelector selector, AnalyticalDirection direction,
                             AnalyticalProjectionType projectionType) const;
  AnalyticalProjectionType GetAnalyticalProjectionType(AnalyticalDirection direction) const;
  AnalyticalProjectionType GetAnalyticalProjectionType(AnalyticalElementSelector selector,
                                                       AnalyticalDirection direction) const;
  void SetAnalyticalProjectionType(AnalyticalDirection direction, AnalyticalProjectionType projectionType);
  void SetAnalyticalProjectionType(AnalyticalElementSelector selector, AnalyticalDirection direction,
                                   AnalyticalProjectionType projectionType);
  ElementId GetAnalyticalProjectionDatumPlane(AnalyticalDirection direction) const;
  ElementId GetAnalyticalProjectionDatumPlane(AnalyticalElementSelector selector, AnalyticalDirection direction) const;
  bool IsValidDatumPlaneForProjection(AnalyticalDirection direction, ElementId datumPlaneId) const;
  bool IsValidProjectionDatumPlane(AnalyticalElementSelector selector, AnalyticalDirection direction,
                                   ElementId datumPlaneId) const;
  void SetAnalyticalProjectionDatumPlane(AnalyticalDirection direction, ElementId datumPlaneId);
  void SetAnalyticalProjectionDatumPlane(AnalyticalElementSelector selector, AnalyticalDirection direction,
                                         ElementId datumPlaneId);

  // Its ends look for what bears them, and move there
  bool IsValidDirectionForAutoDetect(AnalyticalDirection direction) const;
  bool IsAutoDetectEnabled(AnalyticalDirection direction) const;
  bool CanDisableAutoDetect(AnalyticalDirection direction) const;
  void EnableAutoDetect(AnalyticalDirection direction, bool enabled);
  std::vector<ElementId> GetAutoDetectMatchedElements(AnalyticalDirection direction) const;
  bool HasAlignment(AnalyticalDirection direction) const;
  AnalyticalAlignmentMethod GetAlignmentMethod(AnalyticalElementSelector selector, AnalyticalDirection direction) const;
  void SetAlignmentMethod(AnalyticalElementSelector selector, AnalyticalDirection direction,
                          AnalyticalAlignmentMethod method);
  void Disconnect(AnalyticalElementSelector selector);

  // Ends that hands have put onto others. Locked, they stay there.
  bool SupportsManualAdjustment() const;
  bool IsValidManualAdjustmentSource(const Ref<DB::Reference>& source, AnalyticalDirection adjustmentDirection) const;
  bool IsValidManualAdjustmentTarget(const Ref<DB::Reference>& target, const Ref<DB::Reference>& source,
                                     AnalyticalDirection direction) const;
  bool IsValidForManualAdjustment(const Ref<DB::Reference>& reference) const;
  bool ManuallyAdjust(const Ref<DB::Reference>& source, const Ref<DB::Reference>& target, bool lock);
  bool ResetManualAdjustment();  // false: there was none
  bool IsManuallyAdjusted() const;
  std::vector<ElementId> GetManualAdjustmentMatchedElements() const;

  // Curves as chords; hard points are where others end on them
  bool CanUseHardPoints() const;
  bool UsesHardPoints() const;
  void SetUsesHardPoints(bool hardPoints);
  bool CanApproximate() const;
  bool IsApproximated() const;
  void Approximate(bool enableApproximation);
  double GetApproximationDeviation() const;  // how far chords may lie from the curve
  void SetApproximationDeviation(double deviation);

  // Switched off, it bears nobody
  bool CanDisable() const;
  bool IsEnabled() const;
  void Enable(bool enable);
  bool IsAnalyzeAsValid(AnalyzeAs analyzeAs) const;
  AnalyzeAs GetAnalyzeAs() const;
  void SetAnalyzeAs(AnalyzeAs analyzeAs);

  bool CanSetAnalyticalOffset() const;
  void SetAnalyticalOffset(const XYZ& offset);  // of all of it
  XYZ GetAnalyticalOffset() const;
  void SetOffset(AnalyticalElementSelector selector, const XYZ& offset);  // of one end, or of both
  XYZ GetOffset(AnalyticalElementSelector selector) const;
};

}  // namespace Vantrel::Tarsil::DB::Structure
