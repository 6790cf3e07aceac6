/*
 * Carries calls on result schemas, a view's manager and its legend over to the engine objects
 * behind them. Arguments pass through ARG or OPTIONAL, and the work runs inside get, set, call or
 * callChecked. Where a method spells out its own work, engine(this) is for reading and edit(this)
 * for changing the manager. A schema is a value: callers get a copy, alter it and hand it back
 * through SetResultSchema. The legend, in contrast, is wrapped and altered in place. Primitives
 * and results are known by the indices that adding or registering them returns.
 */
#include "interface/DB/results/SpatialFieldManager.h"
#include "engine/results/AnalysisDisplayLegend.h"
#include "engine/results/DisplaySettings.h"
#include "engine/results/SpatialFieldManager.h"
#include "engine/views/DBView.h"
#include "interface/core/Geometry.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/geometry/Curve.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/results/AnalysisResultSchema.h"
#include "interface/DB/results/FieldDomainPoints.h"
#include "interface/DB/results/FieldValues.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/views/View.h"

namespace Vantrel::Tarsil::DB::Analysis {

// --- what a result is

using Schema = eng::AnalysisResultSchema;
// The object owns its engine schema. It has no part in a document until it is given to a manager
// by RegisterResult or SetResultSchema.
AnalysisResultSchema::AnalysisResultSchema(const String& name, const String& description)
    : Owning(make<Engine>(ARG(name), ARG(description))) {}
// Builds a second engine schema from the first, so that the two can then be altered apart from
// each other.
AnalysisResultSchema::AnalysisResultSchema(const Ref<AnalysisResultSchema>& otherObject)
    : Owning(make<Engine>(ARG(otherObject))) {}
// get and set take a pointer to a member of the engine class. Where the same one serves both, as
// here, the field is read and written directly; where the engine has a method for the change, that
// is named instead.
String AnalysisResultSchema::get_Name() const { return get<&Schema::name>(this); }
void AnalysisResultSchema::set_Name(const String& name) { set<&Schema::name>(this, ARG(name)); }
String AnalysisResultSchema::get_Description() const { return get<&Schema::description>(this); }
void AnalysisResultSchema::set_Description(const String& description) {
  set<&Schema::description>(this, ARG(description));
}
ElementId AnalysisResultSchema::get_AnalysisDisplayStyleId() const {
  return get<&Schema::analysisDisplayStyleId>(this);
}
void AnalysisResultSchema::set_AnalysisDisplayStyleId(const ElementId& analysisDisplayStyleId) {
  set<&Schema::analysisDisplayStyleId>(this, ARG(analysisDisplayStyleId));
}
bool AnalysisResultSchema::get_IsVisible() const { return get<&Schema::isVisible>(this); }
void AnalysisResultSchema::set_IsVisible(const bool& isVisible) { set<&Schema::isVisible>(this, ARG(isVisible)); }
int AnalysisResultSchema::get_CurrentUnits() const { return get<&Schema::getCurrentUnits>(this); }
void AnalysisResultSchema::set_CurrentUnits(const int& currentUnits) {
  set<&Schema::setCurrentUnits>(this, ARG(currentUnits));
}
double AnalysisResultSchema::get_Scale() const { return get<&Schema::scale>(this); }
// Read from the field but written through setScale, so that the engine's method has its say on a
// new value. A scale of 2 draws fences twice as high.
void AnalysisResultSchema::set_Scale(const double& scale) { set<&Schema::setScale>(this, ARG(scale)); }
// Compares the contents with the engine's ==, so two separate objects can be equal.
bool AnalysisResultSchema::IsEqual(const Ref<AnalysisResultSchema>& other) const {
  return call([&](const Schema& o) { return engine(this) == o; }, ARG(other));
}
// Turns the interface's strings into the engine's, in the same order; an empty list stays empty.
// The manager uses it too, for its units and its measurement names and descriptions.
static std::vector<std::string> textsOf(const std::vector<String>& texts) { return {texts.begin(), texts.end()}; }
// Names and multipliers belong together by position: {"m/s"} with {10} shows a value of 1 as 10.
// Written out with call rather than set because the names must be converted first.
void AnalysisResultSchema::SetUnits(const std::vector<String>& names, const std::vector<double>& multipliers) {
  call([&](auto& texts, auto& factors) { engine(this).setUnits(textsOf(texts), factors); }, ARG(names),
       ARG(multipliers));
}
int AnalysisResultSchema::GetNumberOfUnits() const { return get<&Schema::getNumberOfUnits>(this); }
// The String is made inside call, together with the lookup. The same index gives the matching
// factor in GetUnitsMultiplier.
String AnalysisResultSchema::GetUnitsName(int index) const {
  return call([&] { return String(engine(this).units.nameAt(index)); });
}
double AnalysisResultSchema::GetUnitsMultiplier(int index) const {
  return call([&] { return engine(this).units.multiplierAt(index); });
}

// --- the legend

double AnalysisDisplayLegend::get_Width() const { return get<&Engine::getWidth>(this); }
// Sizes are judged by the engine: a negative width, for instance, is refused with
// ArgumentOutOfRangeException and the old one stays. The same goes for heights.
void AnalysisDisplayLegend::set_Width(const double& width) { set<&Engine::setWidth>(this, ARG(width)); }
double AnalysisDisplayLegend::get_Height() const { return get<&Engine::getHeight>(this); }
void AnalysisDisplayLegend::set_Height(const double& height) { set<&Engine::setHeight>(this, ARG(height)); }

// --- the manager

using Manager = eng::SpatialFieldManager;
// The manager is created in the document that the view belongs to, so the caller doesn't name one.
// The number of measurements says how many numbers a ValueAtPoint should bring, one for each.
Ref<SpatialFieldManager> SpatialFieldManager::CreateSpatialFieldManager(const Ref<View>& view,
                                                                        int numberOfMeasurements) {
  return callChecked(
      [&](const eng::DBView& v) {
        return create<SpatialFieldManager>(v.document(), "",
                                           [&](auto&) { return Manager::create(v, numberOfMeasurements); });
      },
      ARG(view));
}
// A null view is answered with null here, before engine(view) would need a real one.
Ref<SpatialFieldManager> SpatialFieldManager::GetSpatialFieldManager(const Ref<View>& view) {
  return call([&] { return view ? wrap<SpatialFieldManager>(Manager::of(engine(view))) : nullptr; });
}
// Needs no manager. The document goes to the engine as a pointer, because it is optional.
bool SpatialFieldManager::IsTextTypeIdValid(ElementId textTypeId, const Ref<Document>& doc) {
  return call([](ElementId id, const eng::ADocument* d) { return eng::isTextTypeIdValid(id, d); }, ARG(textTypeId),
              OPTIONAL(doc));
}

// For points that lie on no element, given by their coordinates. The returned index is what
// UpdateSpatialFieldPrimitive and RemoveSpatialFieldPrimitive expect.
int SpatialFieldManager::AddSpatialFieldPrimitive() {
  return call([&] { return edit(this)->addPrimitive(); });
}
// The reference is resolved against the manager's own document. The value that ARG yields isn't
// used by the lambda, which asks the reference itself through usedIn.
int SpatialFieldManager::AddSpatialFieldPrimitive(const Ref<Reference>& reference) {
  return call([&](auto&) { return edit(this)->addPrimitive(reference->usedIn(documentOf(this), "reference")); },
              ARG(reference));
}
// Takes the geometry itself instead of a reference to it. The transform is optional and reaches
// the engine as a pointer; the overload for curves works the same way.
int SpatialFieldManager::AddSpatialFieldPrimitive(const Ref<Face>& face, const Ref<Transform>& trf) {
  return call([&](const geo::Extract& f, const geo::Trf* placed) { return edit(this)->addPrimitive(f, placed); },
              ARG(face), OPTIONAL(trf));
}
int SpatialFieldManager::AddSpatialFieldPrimitive(const Ref<Curve>& curve, const Ref<Transform>& trf) {
  return call([&](const geo::Curve& c, const geo::Trf* placed) { return edit(this)->addPrimitive(c, placed); },
              ARG(curve), OPTIONAL(trf));
}
void SpatialFieldManager::RemoveSpatialFieldPrimitive(int idx) { set<&Manager::removePrimitive>(this, ARG(idx)); }
void SpatialFieldManager::Clear() { set<&Manager::clear>(this); }
// Fills a primitive that was added before. The values are required, while the points are optional
// and arrive as a pointer. No result is named here; the overload with resultIndex does that.
void SpatialFieldManager::UpdateSpatialFieldPrimitive(int idx, const Ref<FieldDomainPoints>& fieldDomainPoints,
                                                      const Ref<FieldValues>& fieldValues) {
  call([&](const auto* points, const auto& values) { edit(this)->update(idx, points, values); },
       OPTIONAL(fieldDomainPoints), ARG(fieldValues));
}
// resultIndex says which registered result the values belong to, so one primitive can be given
// values for several.
void SpatialFieldManager::UpdateSpatialFieldPrimitive(int idx, const Ref<FieldDomainPoints>& fieldDomainPoints,
                                                      const Ref<FieldValues>& fieldValues, int resultIndex) {
  call([&](const auto* points, const auto& values) { edit(this)->update(idx, points, values, resultIndex); },
       OPTIONAL(fieldDomainPoints), ARG(fieldValues));
}

// The returned index is the one that the schema methods below and the longer
// UpdateSpatialFieldPrimitive take.
int SpatialFieldManager::RegisterResult(const Ref<AnalysisResultSchema>& resultSchema) {
  return call([&](const Schema& schema) { return edit(this)->registerResult(schema); }, ARG(resultSchema));
}
// Hands out a copy. Setting its scale to 2, for example, changes nothing in the view until
// SetResultSchema gets it back under the same index.
Ref<AnalysisResultSchema> SpatialFieldManager::GetResultSchema(int idx) const {
  return call([&] { return copyOut<AnalysisResultSchema>(engine(this).getResultSchema(idx)); });
}
void SpatialFieldManager::SetResultSchema(int idx, const Ref<AnalysisResultSchema>& resultSchema) {
  set<&Manager::setResultSchema>(this, ARG(idx), ARG(resultSchema));
}
// Gives indices, not schemas; GetResultSchema turns one into the other.
std::vector<int> SpatialFieldManager::GetRegisteredResults() const { return get<&Manager::getRegisteredResults>(this); }
bool SpatialFieldManager::IsResultSchemaNameUnique(const String& name, int resultIndexToSkip) const {
  return call([&](const std::string& n) { return engine(this).isResultSchemaNameUnique(n, resultIndexToSkip); },
              ARG(name));
}
double SpatialFieldManager::GetMinimum(int resultIndex, bool rawValue) const {
  return call([&] { return engine(this).getMinimum(resultIndex, rawValue); });
}
double SpatialFieldManager::GetMaximum(int resultIndex, bool rawValue) const {
  return call([&] { return engine(this).getMaximum(resultIndex, rawValue); });
}

// There is no setter beside it: the number is given once, to CreateSpatialFieldManager.
int SpatialFieldManager::get_NumberOfMeasurements() const { return get<&Manager::numberOfMeasurements>(this); }
int SpatialFieldManager::get_CurrentMeasurement() const { return get<&Manager::currentMeasurement>(this); }
// Goes through the engine's method, although the getter reads the field directly.
void SpatialFieldManager::set_CurrentMeasurement(const int& measurement) {
  set<&Manager::setCurrentMeasurement>(this, ARG(measurement));
}
// Names go with the measurements by position. The name of the current one can appear in the
// legend, as "noon" does below "Wind".
void SpatialFieldManager::SetMeasurementNames(const std::vector<String>& measurementNames) {
  call([&](auto& names) { edit(this)->setMeasurementNames(textsOf(names)); }, ARG(measurementNames));
}
void SpatialFieldManager::SetMeasurementDescriptions(const std::vector<String>& measurementDescriptions) {
  call([&](auto& texts) { edit(this)->setMeasurementDescriptions(textsOf(texts)); }, ARG(measurementDescriptions));
}
// Units of the manager itself, apart from those that a schema carries in its own SetUnits. The
// pairing by position is the same.
void SpatialFieldManager::SetUnits(const std::vector<String>& names, const std::vector<double>& multipliers) {
  call([&](auto& texts, auto& factors) { edit(this)->setUnits(textsOf(texts), factors); }, ARG(names),
       ARG(multipliers));
}
int SpatialFieldManager::get_CurrentUnits() const { return get<&Manager::getCurrentUnits>(this); }
void SpatialFieldManager::set_CurrentUnits(const int& currentUnits) {
  set<&Manager::setCurrentUnits>(this, ARG(currentUnits));
}
bool SpatialFieldManager::get_UseRangeForAllResults() const { return get<&Manager::useRangeForAllResults>(this); }
void SpatialFieldManager::set_UseRangeForAllResults(const bool& useRangeForAllResults) {
  // Stored directly in the engine's field, as is the setting for measurements below.
  set<&Manager::useRangeForAllResults>(this, ARG(useRangeForAllResults));
}
bool SpatialFieldManager::get_UseRangeForAllMeasurements() const {
  return get<&Manager::useRangeForAllMeasurements>(this);
}
void SpatialFieldManager::set_UseRangeForAllMeasurements(const bool& useRangeForAllMeasurements) {
  set<&Manager::useRangeForAllMeasurements>(this, ARG(useRangeForAllMeasurements));
}
bool SpatialFieldManager::get_ResultsVisibleInView() const { return get<&Manager::getResultsVisibleInView>(this); }
void SpatialFieldManager::set_ResultsVisibleInView(const bool& bResultsVisibleInView) {
  set<&Manager::setResultsVisibleInView>(this, ARG(bResultsVisibleInView));
}
String SpatialFieldManager::GetDescription() const { return get<&Manager::description>(this); }
// Shown in the legend only if LegendShowDescription is on.
void SpatialFieldManager::SetDescription(const String& description) {
  set<&Manager::description>(this, ARG(description));
}

// --- its legend

static const eng::AnalysisDisplayLegend& legendOf(const SpatialFieldManager* self) {
  // Asked for anew on each call, since the legend is an element that can be deleted at any time
  // while its manager lives on.
  const eng::AnalysisDisplayLegend* legend = engine(self).getLegend();
  // A position can't be read from or given to a legend that is gone, so the callers get an
  // exception that says why.
  if (!legend) throw Exceptions::InvalidOperationException("The legend was deleted.");
  return *legend;
}
// Doesn't use legendOf, so after the legend's deletion the answer is null rather than an
// exception, and callers can test for it.
Ref<AnalysisDisplayLegend> SpatialFieldManager::GetLegend() const {
  return call([&] { return wrap<AnalysisDisplayLegend>(engine(this).getLegend()); });
}
XYZ SpatialFieldManager::get_LegendPosition() const {
  return call([&] { return legendOf(this).getPlace(); });
}
// The change is made to the legend, not to the manager, so the legend is what the document opens
// for editing. legendOf runs inside call, and throws before anything is edited if there is no
// legend.
void SpatialFieldManager::set_LegendPosition(const XYZ& newLegendPosition) {
  call([&](const XYZ& to) { documentOf(this).edit(legendOf(this))->setPlace(to); }, ARG(newLegendPosition));
}
ElementId SpatialFieldManager::get_LegendTextTypeId() const { return get<&Manager::legendTextTypeId>(this); }
// Written through the engine's method, while the getter reads the field. IsTextTypeIdValid lets a
// caller ask about an id beforehand.
void SpatialFieldManager::set_LegendTextTypeId(const ElementId& legendTextTypeId) {
  set<&Manager::setLegendTextTypeId>(this, ARG(legendTextTypeId));
}
bool SpatialFieldManager::get_LegendShowConfigurationName() const {
  return get<&Manager::legendShowConfigurationName>(this);
}
// The configuration name is the name of the display style in use, such as "Own".
void SpatialFieldManager::set_LegendShowConfigurationName(const bool& legendShowConfigurationName) {
  set<&Manager::legendShowConfigurationName>(this, ARG(legendShowConfigurationName));
}
bool SpatialFieldManager::get_LegendShowDescription() const { return get<&Manager::legendShowDescription>(this); }
// Turns on the text from SetDescription, which stands above the result's own description in the
// legend.
void SpatialFieldManager::set_LegendShowDescription(const bool& legendShowDescription) {
  set<&Manager::legendShowDescription>(this, ARG(legendShowDescription));
}

}  // namespace Vantrel::Tarsil::DB::Analysis
