/*
 * Answers the interface's calls about an analytical model by passing them to the engine's model
 * and turning the results back into interface objects. Plain reads go through get, reads with
 * arguments or conversions through call and engine(this), and changes through set, or through edit
 * where the engine's answer is needed. Overloads without a selector speak for the whole model.
 * Several questions share one engine test, so a change to axesOf or getReference shows in more
 * than one method. The Element methods at the end lead from an element to its model.
 */
#include "interface/DB/analytical/AnalyticalModel.h"
#include "engine/analytical/AnalyticalModel.h"
#include "engine/analytical/SketchLine.h"
#include "engine/analytical/Sweep.h"
#include "engine/families/FamilyInstance.h"
#include "interface/core/Geometry.h"
#include "interface/DB/analytical/AnalyticalModelSelector.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/geometry/Curve.h"
#include "interface/DB/geometry/Reference.h"

namespace Vantrel::Tarsil::DB::Structure {

using Model = eng::AnalyticalModel;
using Exceptions::InvalidOperationException;
// Stands in for the selector in methods that take a direction alone, so they give the same answer
// as their longer forms called with Whole.
constexpr auto kWhole = AnalyticalElementSelector::Whole;

// Turns an empty optional into a null reference, so callers test for null and need not catch
// anything.
static Ref<DB::Curve> curveOf(const std::optional<geo::Curve>& curve) {
  return curve ? DB::Curve::of(*curve) : nullptr;
}

// --- its shape

bool AnalyticalModel::IsSinglePoint() const { return get<&Model::isPoint>(this); }
bool AnalyticalModel::IsSingleCurve() const { return get<&Model::isLine>(this); }
// An XYZ is a plain value and has no null to return, so a model that is no single point is refused
// with an exception. Ask IsSinglePoint first to avoid it.
XYZ AnalyticalModel::GetPoint() const {
  return call([&] {
    const std::optional<geo::Vec> point = engine(this).getPoint();
    if (!point) throw InvalidOperationException("The analytical model is no single point.");
    return geo::toXYZ(*point);
  });
}
Ref<DB::Curve> AnalyticalModel::GetCurve() const {
  return call([&] { return curveOf(engine(this).getCurve()); });
}
// Keeps the engine's order. Where the engine has no curve of this type the list is empty, not
// null.
std::vector<Ref<DB::Curve>> AnalyticalModel::GetCurves(AnalyticalCurveType curveType) const {
  return call([&] {
    std::vector<Ref<DB::Curve>> all;
    for (const geo::Curve& c : engine(this).getCurves(curveType)) all.push_back(DB::Curve::of(c));
    return all;
  });
}
ElementId AnalyticalModel::GetElementId() const { return get<&Model::elementId>(this); }
bool AnalyticalModel::IsModified() const { return get<&Model::isModified>(this); }
bool AnalyticalModel::IsElementFullySupported() const { return get<&Model::isFullySupported>(this); }

// Only a family instance can have a sweep here. For other elements the cast gives null and the
// answer is empty, as it is for an instance in which the engine finds none.
static std::optional<eng::AnalyticalSweep> sweepOf(const Model& model) {
  const auto* member = eng::cast<eng::FamilyInstance>(&model.getElement());
  return member ? eng::sweepOf(*member) : std::nullopt;
}
// True exactly when GetSweptProfile would return an object, as both rest on sweepOf. Each call
// works the sweep out anew.
bool AnalyticalModel::HasSweptProfile() const {
  return call([&] { return sweepOf(engine(this)).has_value(); });
}
Ref<AnalyticalModelSweptProfile> AnalyticalModel::GetSweptProfile() const {
  return call([&]() -> Ref<AnalyticalModelSweptProfile> {
    const std::optional<eng::AnalyticalSweep> sweep = sweepOf(engine(this));
    // The sweep is a local that ends with this lambda, so the returned object gets a copy on the
    // heap and owns it.
    return sweep ? New<AnalyticalModelSweptProfile>(Owner(new eng::AnalyticalSweep(*sweep))) : nullptr;
  });
}
std::vector<Ref<AnalyticalModelSketchComponent>> AnalyticalModel::GetAnalyticalModelSketchComponents() const {
  return call([&] {
    std::vector<Ref<AnalyticalModelSketchComponent>> all;
    // Each component owns a copy of its line, because the list may be gone once the loop ends.
    for (const eng::AnalyticalSketchLine& line : eng::AnalyticalSketchLine::listOf(engine(this)))
      all.push_back(New<AnalyticalModelSketchComponent>(Owner(new eng::AnalyticalSketchLine(line))));
    return all;
  });
}
std::vector<Ref<AnalyticalModelSupport>> AnalyticalModel::GetAnalyticalModelSupports() const {
  return call([&] {
    std::vector<Ref<AnalyticalModelSupport>> all;
    // The supports are copied as well, so the returned objects do not point into the engine's
    // list.
    for (const eng::AnalyticalSupport& s : engine(this).getSupports())
      all.push_back(New<AnalyticalModelSupport>(Owner(new eng::AnalyticalSupport(s))));
    return all;
  });
}

// --- its parts

bool AnalyticalModel::IsValidSelector(const Ref<AnalyticalModelSelector>& selector) const {
  // A selector is valid if the model can turn it into a reference, so true here means that
  // GetReference does not return null for the same selector.
  return call([&](const eng::AnalyticalSelection& s) { return engine(this).getReference(s).has_value(); },
              ARG(selector));
}
bool AnalyticalModel::IsValidSelectorAndDirection(AnalyticalElementSelector selector,
                                                  AnalyticalDirection direction) const {
  // Any result other than zero will do. Auto-detection and manual adjustment below put the same
  // question for the whole model.
  return call([&] { return engine(this).axesOf(selector, direction) != 0; });
}
Ref<DB::Reference> AnalyticalModel::GetReference(const Ref<AnalyticalModelSelector>& selector) const {
  return call(
      [&](const eng::AnalyticalSelection& s) -> Ref<DB::Reference> {
        const std::optional<geo::Reference> reference = engine(this).getReference(s);
        // The engine's reference is bound to the model's own document, not to one that the caller
        // names.
        return reference ? DB::Reference::of(*reference, engine(this).document()) : nullptr;
      },
      ARG(selector));
}
Ref<DB::Curve> AnalyticalModel::GetRigidLink(const Ref<AnalyticalModelSelector>& selector) const {
  return call(
      [&](const eng::AnalyticalSelection& s) {
        // The part serves as the index of an end in the next line, so WholeCurve, which is no end,
        // must be sorted out first. The reference test then drops ends that this model does not
        // have. Either way the caller gets null, just as for an end without a link.
        const bool isEnd = s.part != AnalyticalCurveSelector::WholeCurve && engine(this).getReference(s);
        return isEnd ? curveOf(engine(this).getLink(int(s.part))) : nullptr;
      },
      ARG(selector));
}
AnalyticalRigidLinksOption AnalyticalModel::get_RigidLinksOption() const { return get<&Model::rigidLinks>(this); }
void AnalyticalModel::set_RigidLinksOption(AnalyticalRigidLinksOption rigidLinksOption) {
  set<&Model::setRigidLinks>(this, ARG(rigidLinksOption));
}
bool AnalyticalModel::CanHaveRigidLinks() const { return get<&Model::canHaveRigidLinks>(this); }
bool AnalyticalModel::IsValidRigidLinksOption(AnalyticalRigidLinksOption rigidLinksOption) const {
  return call([&] { return engine(this).isRigidLinksOptionValid(rigidLinksOption); });
}
bool AnalyticalModel::HasRigidLinksWith(ElementId neighborId) const {
  // The id goes through ARG to become the engine's id. Enumerations, as in the method above, are
  // captured as they are.
  return call([&](ElementId id) { return engine(this).hasRigidLinksWith(id); }, ARG(neighborId));
}

// --- projections

bool AnalyticalModel::IsValidDirectionForProjection(AnalyticalDirection direction) const {
  // AutoDetect serves as the probe: a direction counts as valid if the whole model accepts this
  // type there. The question runs through the next two methods down to isProjectionValid.
  return IsValidAnalyticalProjectionType(direction, AnalyticalProjectionType::AutoDetect);
}
bool AnalyticalModel::IsValidAnalyticalProjectionType(AnalyticalDirection direction,
                                                      AnalyticalProjectionType projectionType) const {
  return IsValidProjectionType(kWhole, direction, projectionType);
}
bool AnalyticalModel::IsValidProjectionType(AnalyticalElementSelector selector, AnalyticalDirection direction,
                                            AnalyticalProjectionType projectionType) const {
  return call([&] { return engine(this).isProjectionValid(selector, direction, projectionType); });
}
AnalyticalProjectionType AnalyticalModel::GetAnalyticalProjectionType(AnalyticalDirection direction) const {
  return GetAnalyticalProjectionType(kWhole, direction);
}
AnalyticalProjectionType AnalyticalModel::GetAnalyticalProjectionType(AnalyticalElementSelector selector,
                                                                      AnalyticalDirection direction) const {
  return call([&] { return engine(this).getProjection(selector, direction); });
}
void AnalyticalModel::SetAnalyticalProjectionType(AnalyticalDirection direction,
                                                  AnalyticalProjectionType projectionType) {
  // Ends in the overload below, so that the whole model and a single end are set by the same
  // engine call.
  SetAnalyticalProjectionType(kWhole, direction, projectionType);
}
void AnalyticalModel::SetAnalyticalProjectionType(AnalyticalElementSelector selector, AnalyticalDirection direction,
                                                  AnalyticalProjectionType projectionType) {
  set<&Model::setProjection>(this, ARG(selector), ARG(direction), ARG(projectionType));
}
ElementId AnalyticalModel::GetAnalyticalProjectionDatumPlane(AnalyticalDirection direction) const {
  return GetAnalyticalProjectionDatumPlane(kWhole, direction);
}
ElementId AnalyticalModel::GetAnalyticalProjectionDatumPlane(AnalyticalElementSelector selector,
                                                             AnalyticalDirection direction) const {
  return call([&] { return engine(this).getDatum(selector, direction); });
}
bool AnalyticalModel::IsValidDatumPlaneForProjection(AnalyticalDirection direction, ElementId datumPlaneId) const {
  // Asks about the whole model. For a single end use IsValidProjectionDatumPlane, since the engine
  // is given the selector and may answer differently.
  return call([&](ElementId id) { return engine(this).isDatumValid(kWhole, direction, id); }, ARG(datumPlaneId));
}
bool AnalyticalModel::IsValidProjectionDatumPlane(AnalyticalElementSelector selector, AnalyticalDirection direction,
                                                  ElementId datumPlaneId) const {
  return call([&](ElementId id) { return engine(this).isDatumValid(selector, direction, id); }, ARG(datumPlaneId));
}
void AnalyticalModel::SetAnalyticalProjectionDatumPlane(AnalyticalDirection direction, ElementId datumPlaneId) {
  // Gives ARG a variable of the same name as in the overload below, so both hand the engine the
  // same three arguments.
  const AnalyticalElementSelector selector = kWhole;
  set<&Model::setDatum>(this, ARG(selector), ARG(direction), ARG(datumPlaneId));
}
void AnalyticalModel::SetAnalyticalProjectionDatumPlane(AnalyticalElementSelector selector,
                                                        AnalyticalDirection direction, ElementId datumPlaneId) {
  set<&Model::setDatum>(this, ARG(selector), ARG(direction), ARG(datumPlaneId));
}

// --- who bears its ends

bool AnalyticalModel::IsValidDirectionForAutoDetect(AnalyticalDirection direction) const {
  // Valid if axesOf finds something for the whole model in this direction. CanDisableAutoDetect
  // and HasAlignment return this very answer.
  return IsValidSelectorAndDirection(kWhole, direction);
}
bool AnalyticalModel::IsAutoDetectEnabled(AnalyticalDirection direction) const {
  return call([&] { return engine(this).looks(direction); });
}
bool AnalyticalModel::CanDisableAutoDetect(AnalyticalDirection direction) const {
  // Tells whether the direction applies to this model, not whether detection is on at the moment;
  // for that there is IsAutoDetectEnabled.
  return IsValidDirectionForAutoDetect(direction);
}
void AnalyticalModel::EnableAutoDetect(AnalyticalDirection direction, bool enabled) {
  set<&Model::setLooks>(this, ARG(direction), ARG(enabled));
}
std::vector<ElementId> AnalyticalModel::GetAutoDetectMatchedElements(AnalyticalDirection direction) const {
  return call([&] { return engine(this).getFound(direction); });
}
bool AnalyticalModel::HasAlignment(AnalyticalDirection direction) const {
  // Says only that the direction applies. It takes no selector, while the alignment itself is read
  // and set for a selector and a direction.
  return IsValidDirectionForAutoDetect(direction);
}
AnalyticalAlignmentMethod AnalyticalModel::GetAlignmentMethod(AnalyticalElementSelector selector,
                                                              AnalyticalDirection direction) const {
  return call([&] { return engine(this).getAlignment(selector, direction); });
}
void AnalyticalModel::SetAlignmentMethod(AnalyticalElementSelector selector, AnalyticalDirection direction,
                                         AnalyticalAlignmentMethod method) {
  set<&Model::setAlignment>(this, ARG(selector), ARG(direction), ARG(method));
}
void AnalyticalModel::Disconnect(AnalyticalElementSelector selector) { set<&Model::disconnect>(this, ARG(selector)); }

// --- adjusted by hand

bool AnalyticalModel::SupportsManualAdjustment() const { return get<&Model::canBeAdjusted>(this); }
bool AnalyticalModel::IsValidManualAdjustmentSource(const Ref<DB::Reference>& source,
                                                    AnalyticalDirection adjustmentDirection) const {
  return call(
      [&](const geo::Reference& from) {
        // Both must hold: the direction means something for the whole model, and the reference is
        // one that the engine accepts as a source. The direction is tested first, and a zero from
        // axesOf ends the matter.
        return engine(this).axesOf(kWhole, adjustmentDirection) && engine(this).isSource(from);
      },
      ARG(source));
}
bool AnalyticalModel::IsValidManualAdjustmentTarget(const Ref<DB::Reference>& target, const Ref<DB::Reference>& source,
                                                    AnalyticalDirection direction) const {
  return call(
      [&](const geo::Reference& to, const geo::Reference& from) {
        // The target is judged together with its source, so a target that fits one source need not
        // fit another. Mind the order: target comes first here, but ManuallyAdjust takes the
        // source first.
        return engine(this).axesOf(kWhole, direction) && engine(this).isTarget(to, from);
      },
      ARG(target), ARG(source));
}
bool AnalyticalModel::IsValidForManualAdjustment(const Ref<DB::Reference>& reference) const {
  // The same source test as above without a direction, so true here does not promise true from
  // IsValidManualAdjustmentSource.
  return call([&](const geo::Reference& r) { return engine(this).isSource(r); }, ARG(reference));
}
bool AnalyticalModel::ManuallyAdjust(const Ref<DB::Reference>& source, const Ref<DB::Reference>& target, bool lock) {
  set<&Model::adjust>(this, ARG(source), ARG(target), ARG(lock));
  // Nothing comes back from set here, so true means no more than that it returned without an
  // exception.
  return true;
}
bool AnalyticalModel::ResetManualAdjustment() {
  // Goes through edit and not set because the engine's answer is passed on: false if there was no
  // adjustment to take back.
  return call([&] { return edit(this)->resetAdjustment(); });
}
bool AnalyticalModel::IsManuallyAdjusted() const { return get<&Model::isAdjusted>(this); }
std::vector<ElementId> AnalyticalModel::GetManualAdjustmentMatchedElements() const {
  return get<&Model::getAdjustedTo>(this);
}

// --- chords, on and off, offsets

bool AnalyticalModel::CanUseHardPoints() const { return get<&Model::canUseHardPoints>(this); }
bool AnalyticalModel::UsesHardPoints() const { return get<&Model::usesHardPoints>(this); }
void AnalyticalModel::SetUsesHardPoints(bool hardPoints) { set<&Model::setUsesHardPoints>(this, ARG(hardPoints)); }
bool AnalyticalModel::CanApproximate() const { return get<&Model::canApproximate>(this); }
bool AnalyticalModel::IsApproximated() const { return get<&Model::isApproximated>(this); }
void AnalyticalModel::Approximate(bool enableApproximation) {
  // Switches chords on or off. How far they may lie from the curve is a separate value, set by
  // SetApproximationDeviation.
  set<&Model::setApproximated>(this, ARG(enableApproximation));
}
double AnalyticalModel::GetApproximationDeviation() const { return get<&Model::deviation>(this); }
void AnalyticalModel::SetApproximationDeviation(double deviation) { set<&Model::setDeviation>(this, ARG(deviation)); }

bool AnalyticalModel::CanDisable() const { return get<&Model::canDisable>(this); }
bool AnalyticalModel::IsEnabled() const { return get<&Model::isEnabled>(this); }
void AnalyticalModel::Enable(bool enable) { set<&Model::enable>(this, ARG(enable)); }
bool AnalyticalModel::IsAnalyzeAsValid(AnalyzeAs analyzeAs) const {
  // Asks about this model, so a value that is valid for one may be refused for another. Ask before
  // SetAnalyzeAs.
  return call([&] { return engine(this).isAnalyzeAsValid(analyzeAs); });
}
AnalyzeAs AnalyticalModel::GetAnalyzeAs() const { return get<&Model::getAnalyzeAs>(this); }
void AnalyticalModel::SetAnalyzeAs(AnalyzeAs analyzeAs) { set<&Model::setAnalyzeAs>(this, ARG(analyzeAs)); }

bool AnalyticalModel::CanSetAnalyticalOffset() const { return get<&Model::canBeOffset>(this); }
void AnalyticalModel::SetAnalyticalOffset(const XYZ& offset) { set<&Model::setOffset>(this, ARG(offset)); }
XYZ AnalyticalModel::GetAnalyticalOffset() const { return get<&Model::offset>(this); }
void AnalyticalModel::SetOffset(AnalyticalElementSelector selector, const XYZ& offset) {
  // The offset of an end is set apart from that of the whole model: this one reaches setEndOffset
  // and is read by GetOffset, the other reaches setOffset and is read by GetAnalyticalOffset.
  set<&Model::setEndOffset>(this, ARG(selector), ARG(offset));
}
XYZ AnalyticalModel::GetOffset(AnalyticalElementSelector selector) const {
  return call([&] { return engine(this).getEndOffset(selector); });
}

}  // namespace Vantrel::Tarsil::DB::Structure

namespace Vantrel::Tarsil::DB {

Ref<Structure::AnalyticalModel> Element::GetAnalyticalModel() const {
  return call([&] { return wrap<Structure::AnalyticalModel>(eng::AnalyticalModel::of(engine(this))); });
}
ElementId Element::GetAnalyticalModelId() const {
  return call([&] {
    const auto* model = eng::AnalyticalModel::of(engine(this));
    // An element may have no model. The caller then gets a default ElementId, and the null pointer
    // is not followed.
    return model ? model->id() : ElementId();
  });
}
bool Element::CanHaveAnalyticalModel() const {
  // Looks for no model, unlike the two methods above, but puts the question to the engine about
  // the element itself.
  return call([&] { return eng::bearsNow(engine(this)); });
}

}  // namespace Vantrel::Tarsil::DB
