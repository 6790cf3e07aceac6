/*
 * Keeps the analysis results of one view and refuses input that does not fit together. Primitives
 * say what values lie on, registered results say what the values mean, and each primitive holds
 * its samples by result number. After create, a caller adds primitives and updates them with
 * places and values; the first update registers a result if there is none. Input is checked before
 * it is stored, so a refused update leaves the old state. Ranges are computed from the samples
 * when asked for, and the current measurement and two switches decide which values count.
 */
#include "engine/results/SpatialFieldManager.h"
#include "engine/elements/ManyIds.h"
#include "engine/elements/Properties.h"
#include "engine/links/LinkedModel.h"
#include "engine/results/AnalysisDisplayLegend.h"
#include "engine/results/AnalysisDisplayStyle.h"
#include "engine/solids/extent.h"
#include "engine/views/DBView.h"

namespace Vantrel::Engine {

// Of thousands, only those are read that are new.
const ManyIds FieldPrimitives::manyIds{
    [](const void* all, ElementId id) {
      bool found = false;
      for (const auto& [number, primitive] : *static_cast<const FieldPrimitives*>(all))
        primitive.on.readIds([&](ElementId named) { found |= named == id; });
      return found;
    },
    [](void* all, ElementId id) {
      auto& primitives = *static_cast<FieldPrimitives*>(all);
      // Numbers are collected first, so that nothing is written to the map while the loop runs
      // over it. A reference that names the id twice puts its number in twice, which does no harm:
      // the second round finds nothing to replace.
      std::vector<int> losing;
      for (const auto& [number, primitive] : primitives)
        primitive.on.readIds([&](ElementId named) {
          if (named == id) losing.push_back(number);
        });
      for (const int number : losing)
        primitives[number].on.mapIds([&](ElementId named) { return named == id ? ElementId() : named; });
    },
    [](const void* all, const void* before, ReadId f) {
      static_cast<const FieldPrimitives*>(all)->eachNotIn(
          *static_cast<const FieldPrimitives*>(before),
          [&](const std::pair<int, FieldPrimitive>& entry) { entry.second.on.readIds(f); });
    }};

// Places on a face or curve are parameters and no points of the model, so only samples given in
// the model count. These count even when their primitive lies on an element.
geo::Extent SpatialFieldManager::getExtent() const {
  geo::Extent around;
  for (const auto& [number, primitive] : primitives) {
    if (primitive.curve) around.add(*primitive.curve);
    if (primitive.face)
      for (const geo::Vec p : primitive.face->mesh.points) around.add(p);
    for (const auto& [result, samples] : primitive.results)
      if (samples->where().on == FieldDomainPoints::On::Model)
        for (const geo::Vec p : samples->where().points) around.add(p);
  }
  return around;
}

// --- the manager of a view

const SpatialFieldManager* SpatialFieldManager::of(const DBView& view) {
  const SpatialFieldManager* found = nullptr;
  view.document().elements().eachUser(view.id(), classOf<SpatialFieldManager>(), [&](const Element& e, const Field&) {
    // Being a user of the view is not enough; the view must also own the manager.
    if (e.ownerViewId == view.id()) found = static_cast<const SpatialFieldManager*>(&e);
  });
  return found;
}
ElementId SpatialFieldManager::create(const DBView& view, int numberOfMeasurements) {
  // All checks come before add, so a refusal leaves no half-made manager in the document.
  if (!view.hasViewer() || !view.allowsAnalysisDisplay())
    throw ArgumentException("The view does not show the model.", "view");
  if (numberOfMeasurements < 1 || numberOfMeasurements > 10000)
    throw ArgumentOutOfRangeException("numberOfMeasurements", "There are from 1 to 10000 measurements.");
  if (of(view)) throw InvalidOperationException("The view has results already: add further ones to these.");
  ADocument& document = view.document();
  const Edit<SpatialFieldManager> made = document.add<SpatialFieldManager>();
  made->ownerViewId = view.id();
  made->numberOfMeasurements = numberOfMeasurements;
  // The legend is made from the manager, which has its view and its number of measurements by now.
  AnalysisDisplayLegend::create(*made);
  return made->id();
}
const DBView& SpatialFieldManager::getView() const { return document().at<DBView>(ownerViewId); }
const AnalysisDisplayLegend* SpatialFieldManager::getLegend() const {
  const auto all = document().users<&AnalysisDisplayLegend::managerId>(id());
  return all.empty() ? nullptr : all[0];
}

// Only the first element of the path is looked for. If it is still there but has lost the face or
// edge, the primitive stays.
void SpatialFieldManager::regenerate(ADocument& document) const {
  if (!document.isModifiable()) return;
  std::vector<int> gone;
  for (const auto& [number, primitive] : primitives)
    if (!primitive.on.path.empty() && !document.find(primitive.on.path[0])) gone.push_back(number);
  // Without this, the manager would be edited at each regeneration, even when nothing has gone.
  if (gone.empty()) return;
  const Edit<SpatialFieldManager> edit = document.edit(*this);
  for (const int number : gone) edit->primitives.erase(number);
}

// --- what values lie on

int SpatialFieldManager::add(FieldPrimitive primitive) {
  // Counting starts from -1, so the first primitive is 0. After 0 and 1 have been added and 1
  // removed, the next is 2.
  primitives.insert({++lastPrimitive, std::move(primitive)});
  return lastPrimitive;
}
// Accepts what leads to a face, an edge or a curve, or names no part of an element that follows a
// curve. The shape found here serves only as proof: the reference itself is stored, and the shape
// is looked up anew when needed.
int SpatialFieldManager::addPrimitive(const geo::Reference& reference) {
  const Target target = follow(document(), reference);
  const auto found = target.element ? geo::locate(target.element->getGeometry(), target.within) : std::nullopt;
  const bool isCurve = found &&
                       (found->edge >= 0 || (found->node && std::holds_alternative<geo::Curve>(found->node->shape)));
  const bool followsCurve = target.element && !reference.name && target.element->getCurve();
  if (!isCurve && !followsCurve && !(found && found->face >= 0))
    throw ArgumentException("It leads to no face, edge or curve.", "reference");
  FieldPrimitive made;
  made.on = reference;
  return add(std::move(made));
}
int SpatialFieldManager::addPrimitive(const geo::Extract& face, const geo::Trf* placed) {
  if (placed && !placed->isConformal()) throw ArgumentException("It must keep shapes as they are.", "trf");
  // A face stays tied to its element only if it has a reference in this document and comes without
  // a placement; even one that moves nothing leads to a copy. The copied mesh does not follow
  // later changes of the element.
  const auto reference = placed ? std::nullopt : referenceTo(face);
  if (reference && face.document.ptr() == &document()) return addPrimitive(*reference);
  FieldPrimitive made;
  made.face = FaceMesh::of(face.solid(), face.face, placed ? *placed : geo::Trf());
  return add(std::move(made));
}
int SpatialFieldManager::addPrimitive(const geo::Curve& curve, const geo::Trf* placed) {
  if (placed && !placed->isConformal()) throw ArgumentException("It must keep shapes as they are.", "trf");
  // An endless line is refused, while a full circle passes because it has a period.
  if (!curve.isBound() && !curve.period()) throw ArgumentException("The curve has no ends.", "curve");
  FieldPrimitive made;
  made.curve = placed ? curve.transformed(*placed) : curve;
  return add(std::move(made));
}
const FieldPrimitive& SpatialFieldManager::primitiveAt(int number) const {
  const auto found = primitives.find(number);
  if (found == primitives.end()) throw ArgumentOutOfRangeException("idx", "There is no such primitive.");
  return found->second;
}
void SpatialFieldManager::removePrimitive(int number) {
  // Called for its exception, so that a wrong number is reported and not passed over.
  primitiveAt(number);
  primitives.erase(number);
}

// Refuses what does not belong together, before anything has changed.
Samples SpatialFieldManager::samplesFor(int primitive, const FieldDomainPoints* points, const FieldValues& values,
                                        int result) const {
  using On = FieldDomainPoints::On;
  const FieldPrimitive& on = primitiveAt(primitive);
  const auto before = on.results.find(result);
  if (!points && before == on.results.end())
    throw ArgumentException("Nobody has said yet where these values lie.", "fieldDomainPoints");
  // The check above makes sure that there are earlier places to take when points is null.
  Samples samples(points ? *points : before->second->where(), values, numberOfMeasurements);
  if (!samples.isPossible()) throw ArgumentOutOfRangeException("fieldValues", "Values and places must be finite.");
  // The kind is judged from the stored primitive alone, without looking up the shape. isNamed says
  // that it lies on an element; if the reference then has no name, it counts as a curve, the one
  // that the element follows.
  const bool isNamed = !on.on.path.empty();
  const bool isFace = on.face ||
                      (isNamed && on.on.name && !on.on.name->isEdge() && on.on.name->face.role != geo::Role::curve);
  const bool isCurve = on.curve || (isNamed && !isFace);
  // Points given in the model pass on any primitive. They are the only ones that pass on a
  // primitive without face, curve or element.
  if ((samples.where().on == On::Face && !isFace) || (samples.where().on == On::Curve && !isCurve))
    throw ArgumentException("Such places do not lie on what the values belong to.", "fieldDomainPoints");
  return samples;
}
void SpatialFieldManager::update(int primitive, const FieldDomainPoints* points, const FieldValues& values) {
  // This must be the number that registerResult will give, so that samplesFor can refuse before
  // anything is registered. With lastResult at -1 it is 0, and registerResult then counts up to 0
  // as well.
  const int first = results.empty() ? lastResult + 1 : results.begin()->first;
  Samples samples = samplesFor(primitive, points, values, first);
  if (results.empty()) registerResult({"Results", ""});
  // samplesFor has made sure that the primitive exists; otherwise this would add one.
  primitives[primitive].results[first] = std::move(samples);
}
void SpatialFieldManager::update(int primitive, const FieldDomainPoints* points, const FieldValues& values,
                                 int result) {
  // Comes first so that a wrong primitive is reported before a wrong result.
  primitiveAt(primitive);
  if (results.find(result) == results.end())
    throw ArgumentOutOfRangeException("resultIndex", "There is no such result.");
  // The right side is evaluated first: if samplesFor throws, the left side has not yet made an
  // empty entry for the result.
  primitives[primitive].results[result] = samplesFor(primitive, points, values, result);
}

// --- results

void SpatialFieldManager::requireResult(int number) const {
  if (results.find(number) == results.end()) throw ArgumentOutOfRangeException("idx", "There is no such result.");
}
// The result numbered except may keep its own name. registerResult passes -1, which no result has,
// since numbers start at 0.
void SpatialFieldManager::requireSchema(const AnalysisResultSchema& schema, int except) const {
  if (!isResultSchemaNameUnique(schema.name, except))
    throw ArgumentException("There is another result of this name.", "resultSchema");
  // An empty id passes; any other must lead to a display style.
  if (!(schema.analysisDisplayStyleId == ElementId()) &&
      !document().find<AnalysisDisplayStyle>(schema.analysisDisplayStyleId))
    throw ArgumentException("There is no such display style.", "resultSchema");
}
int SpatialFieldManager::registerResult(const AnalysisResultSchema& schema) {
  // Comes before the counting, so a refused schema uses up no number.
  requireSchema(schema, -1);
  results[++lastResult] = schema;
  return lastResult;
}
AnalysisResultSchema SpatialFieldManager::getResultSchema(int number) const {
  requireResult(number);
  return results.find(number)->second;
}
void SpatialFieldManager::setResultSchema(int number, const AnalysisResultSchema& schema) {
  // Without this, the assignment below would add a result under a number that was never given out.
  requireResult(number);
  requireSchema(schema, number);
  results[number] = schema;
}
std::vector<int> SpatialFieldManager::getRegisteredResults() const {
  std::vector<int> all;
  for (const auto& [number, schema] : results) all.push_back(number);
  return all;
}
bool SpatialFieldManager::isResultSchemaNameUnique(const std::string& name, int except) const {
  return std::none_of(results.begin(), results.end(),
                      [&](const auto& r) { return r.first != except && r.second.name == name; });
}

std::optional<ResultRange> SpatialFieldManager::getRange(int result) const {
  // The range starts from the first value that counts and not from 0: values 5 and 8 give 5 to 8.
  // No multiplier of units is applied yet.
  std::optional<ResultRange> range;
  for (const auto& [number, primitive] : primitives)
    for (const auto& [of, samples] : primitive.results) {
      // With useRangeForAllResults, a result without values of its own gets the range of the
      // others.
      if (of != result && !useRangeForAllResults) continue;
      for (std::size_t i = 0; i < samples->size(); ++i)
        for (int m = 0; m < samples->measurements(); ++m) {
          // If the current measurement runs from 2 to 7 and another from 1 to 9, the range is 2 to
          // 7, or 1 to 9 with useRangeForAllMeasurements.
          if (m != currentMeasurement && !useRangeForAllMeasurements) continue;
          const double value = samples->valueOf(i, m);
          if (!range) range = ResultRange{value, value};
          range->least = std::min(range->least, value), range->most = std::max(range->most, value);
        }
    }
  return range;
}
static ResultRange rangeInUnits(const SpatialFieldManager& manager, int result, bool raw) {
  const AnalysisResultSchema schema = manager.getResultSchema(result);
  const std::optional<ResultRange> range = manager.getRange(result);
  if (!range) throw InvalidOperationException("The result has no values.");
  const double factor = raw ? 1 : manager.unitsOf(schema).multiplier();
  // A negative multiplier swaps the ends: 2 to 5 times -1 gives -2 and -5, sorted to -5 and -2.
  // The inner braces matter: given a list, std::minmax returns values, while its form with two
  // arguments would return references to temporaries.
  const auto [least, most] = std::minmax({range->least * factor, range->most * factor});
  return {least, most};
}
double SpatialFieldManager::getMinimum(int result, bool raw) const { return rangeInUnits(*this, result, raw).least; }
double SpatialFieldManager::getMaximum(int result, bool raw) const { return rangeInUnits(*this, result, raw).most; }

// --- measurements, and what shows

void SpatialFieldManager::setCurrentMeasurement(int to) {
  // Counted from 0: with three measurements, 0 to 2 are allowed.
  if (to < 0 || to >= numberOfMeasurements)
    throw ArgumentOutOfRangeException("measurement", "There is no such measurement.");
  currentMeasurement = to;
}
// As there is at least one measurement after create, an empty list is refused too: names can be
// replaced through the setters but not cleared.
void SpatialFieldManager::requireForMeasurements(std::size_t count) const {
  if (count != std::size_t(numberOfMeasurements))
    throw ArgumentsInconsistentException("There must be one for each measurement.");
}
void SpatialFieldManager::setMeasurementNames(const std::vector<std::string>& to) {
  requireForMeasurements(to.size());
  measurementNames = to;
}
void SpatialFieldManager::setMeasurementDescriptions(const std::vector<std::string>& to) {
  requireForMeasurements(to.size());
  measurementDescriptions = to;
}
bool SpatialFieldManager::getResultsVisibleInView() const { return getView().showsResults; }
// The switch belongs to the view, so the view is edited and not the manager.
void SpatialFieldManager::setResultsVisibleInView(bool to) { document().edit(getView())->showsResults = to; }
void SpatialFieldManager::setLegendTextTypeId(ElementId to) {
  if (!isTextTypeIdValid(to, &document())) throw ArgumentException("It is no type of texts.", "legendTextTypeId");
  legendTextTypeId = to;
}

void SpatialFieldManager::properties(Properties<SpatialFieldManager>& p) {
  using enum BuiltInParameter;
  p.add<&SpatialFieldManager::getResultsVisibleInView, &SpatialFieldManager::setResultsVisibleInView>(
      SPATIAL_FIELD_MGR_RESULTS_VISIBILITY);
  // Has a getter only: the text follows the current measurement, and is empty where no names have
  // been set.
  p.add<[](const SpatialFieldManager& m) { return m.getCurrentOf(m.measurementNames); }>(
      SPATIAL_FIELD_MGR_CURRENT_NAME);
}

}  // namespace Vantrel::Engine
