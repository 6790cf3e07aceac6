/*
 * Runs a set of tests over analytical models and posts one failure for each test that finds
 * something, naming all elements concerned. Each test is a small predicate on a model; Inspection
 * walks the models, applies the predicate and remembers whether anything was found. The two checks
 * that are asked for regenerate first and look at all models, while checkAnalysis looks only at
 * what has changed and what rests directly on it. Support tests and consistency tests are kept
 * apart, because the settings switch them on separately.
 */
#include "engine/analytical/checks.h"
#include "engine/analytical/Framework.h"
#include "engine/analytical/Hub.h"
#include "engine/analytical/lying.h"
#include "engine/analytical/surfaces.h"
#include "engine/checks/warnings.h"
#include "engine/framing/StructuralSettings.h"
#include "engine/slabs/Floor.h"
#include "engine/walls/VWall.h"

namespace Vantrel::Engine {

using AnalyticalModelFailures = BuiltInFailures::AnalyticalModelFailures;
using geo::Curve, geo::Vec;

namespace {
// One run of tests over the same set of models. The verdict adds up over the calls of look, so
// isGood is to be asked after the last of them.
class Inspection {
  ADocument& document_;
  const Ids* among_;  // null: all models
  bool isGood_ = true;
public:
  Inspection(ADocument& document, const Ids* among) : document_(document), among_(among) {}
  bool isGood() const { return isGood_; }
  // Posts that failure for all elements of which F says so.
  template<class F> void look(bool isAsked, const FailureDefinitionId& failure, F isWrong) {
    Ids found;
    const auto visit = [&](const AnalyticalModel& model) {
      // Models that are switched off or not meant for analysis are passed over before the
      // predicate sees them.
      if (model.isEnabled() && model.getAnalyzeAs() != AnalyzeAs::NotForAnalysis && isWrong(model))
        found.push_back(model.elementId);
    };
    if (!isAsked) return;
    // The ids in among_ are those of the elements and not of their models, so each model is looked
    // up through its element. Ids that are gone or have no model are skipped.
    if (!among_) document_.each<AnalyticalModel>([&](const AnalyticalModel& e) { visit(e); });
    else
      for (const ElementId id : *among_)
        if (const Element* e = document_.find(id))
          if (const AnalyticalModel* model = AnalyticalModel::of(*e)) visit(*model);
    if (found.empty()) return;
    // Set even where no failure can be posted: outside of a transaction the returned bool is all
    // that the caller learns.
    isGood_ = false;
    if (document_.isModifiable()) document_.postFailure(FailureMessage(failure).setFailingElements(found));
  }
};
}

// --- who bears whom

static bool checkSupports(ADocument& document, const Ids* among) {
  const StructuralSettings& settings = StructuralSettings::of(document);
  Inspection all(document, among);
  all.look(true, AnalyticalModelFailures::StructuralElementMayNotBeSupported,
           [](const AnalyticalModel& m) { return !m.isFullySupported(); });
  // Unlike the test above, which always runs, this one depends on a setting.
  all.look(settings.analyticalModelCheckCircularReferences, AnalyticalModelFailures::AnalyticalSupportCycleWarning,
           [](const AnalyticalModel& m) {
             // Only lines are asked for a stance, so surfaces are never reported as part of a
             // ring.
             const Stance* stance = m.isLine() ? m.getStance() : nullptr;
             return stance && stance->isInRing;
           });
  return all.isGood();
}

// --- whether lines and surfaces fit each other, and their elements

// How far an end of the line lies from where the element has it.
static double missOf(const AnalyticalModel& model, int end) {
  const std::optional<Curve> line = model.getCurve();
  const std::optional<Bone> bone = boneOf(model.getElement());
  // Without a line or a bone there is nothing to compare, and 0 keeps such a model from being
  // reported.
  return line && bone ? distance(end ? line->to() : line->from(), bone->end(end)) : 0;
}
static bool isBeside(const AnalyticalModel& model, double tolerance) {
  // kNear is added to the tolerance here and in the tests below, so that a tolerance of 0 does not
  // report mere rounding.
  if (model.isLine()) return missOf(model, 0) > tolerance + geo::kNear || missOf(model, 1) > tolerance + geo::kNear;
  const std::optional<Bone> own = boneOf(model.getElement());
  // A surface has no two ends to compare. The bone is laid as the rules and the offset say, and
  // the distance its first end has travelled is what counts.
  return own && distance(lieAsSaid(model.getElement(), *own, model).end(0), own->end(0)) > tolerance + geo::kNear;
}
static bool missesSupport(const AnalyticalModel& model, double tolerance) {
  const Stance* stance = model.isLine() ? model.getStance() : nullptr;
  for (int end = 0; stance && end < 2; ++end) {
    const Stance::End& e = stance->ends[std::size_t(end)];
    // An end without a bearer is no gap but a missing support, which is another test's matter; a
    // linked end has its distance bridged already.
    if (!(e.bearerId == ElementId()) && !e.isLinked &&
        distance(end ? stance->line.to() : stance->line.from(), e.at) > tolerance + geo::kNear)
      return true;
  }
  return false;
}
static bool hasBeamBeside(const AnalyticalModel& model, double tolerance) {
  const auto* slab = cast<Floor>(&model.getElement());
  const std::optional<Bone> bone = slab ? boneOf(*slab) : std::nullopt;
  if (!bone) return false;
  // The plane of the slab after its projection and offset, which is the height the beams below are
  // compared with.
  const double height = lieAsSaid(*slab, *bone, model).top;
  // Only the height at the start of each supporting curve is compared, and only beams count; walls
  // and other supports may lie at another height.
  for (const AnalyticalSupport& s : model.getSupports())
    if (s.curve && std::abs(s.curve->from().z - height) > tolerance + geo::kNear &&
        boneKindOf(*model.document().find(s.elementId)) == BoneKind::Beam)
      return true;
  return false;
}
static bool hasNoSize(const AnalyticalModel& model) {
  if (model.isPoint()) return false;
  // A surface counts as empty when its area is below that of a square with sides of kShortCurve.
  if (!model.isLine()) return areaWithin(model.getOutline()) < geo::kShortCurve * geo::kShortCurve;
  const Stance* stance = model.getStance();
  // A line for which no stance is found is reported like one that has shrunk to nothing.
  return !stance || stance->isVoid;
}
// It slides along its line, turns about it, or is a row of hinges.
static bool isLoose(const AnalyticalModel& model) {
  // Bits of the released freedoms: 0 is sliding along the line, 3 turning about it, 4 and 5 the
  // two bendings.
  constexpr int kAlong = 1, kAbout = 1 << 3, kBends = 0b110000;
  const int first = model.ruleAt(0).released, last = model.ruleAt(1).released;
  const Stance* stance = model.isLine() ? model.getStance() : nullptr;
  // Exactly one end has a bearer, as with a cantilever.
  const bool hangsFree = stance &&
                         (stance->ends[0].bearerId == ElementId()) != (stance->ends[1].bearerId == ElementId());
  // Sliding or turning needs the same bit free at both ends: 0b001001 and 0b001000 share bit 3, so
  // the member turns. For a cantilever the index picks the end that is borne: if end 0 has no
  // bearer the comparison is true and rule 1 is read. One free bending there makes it a hinge with
  // nothing to hold the other end.
  return first & last & (kAlong | kAbout) || (hangsFree && (first | last) & kBends &&
                                              model.ruleAt(stance->ends[0].bearerId == ElementId()).released & kBends);
}
static bool isPushedTooFar(const AnalyticalModel& model, double tolerance) {
  // Only ends that were adjusted are measured; ends that lie elsewhere for other reasons are left
  // to isBeside.
  for (const int end : {0, 1})
    if (model.ruleAt(end).isAdjusted && missOf(model, end) > tolerance + geo::kNear) return true;
  return false;
}

static bool checkConsistency(ADocument& document, const Ids* among) {
  const StructuralSettings& s = StructuralSettings::of(document);
  Inspection all(document, among);
  all.look(s.analyticalModelCheckDiscrepancy, AnalyticalModelFailures::AnalyticalDiscrepancyWarning,
           [&](const AnalyticalModel& m) { return isBeside(m, s.analyticalModelDiscrepancyTolerance); });
  all.look(s.analyticalModelCheckSupportDistance, AnalyticalModelFailures::AnalyticalGapWarning,
           [&](const AnalyticalModel& m) { return missesSupport(m, s.analyticalModelSupportDistanceTolerance); });
  all.look(s.analyticalModelCheckBeamSlabDistance, AnalyticalModelFailures::AnalyticalBeamSlabWarning,
           [&](const AnalyticalModel& m) { return hasBeamBeside(m, s.analyticalModelSupportDistanceTolerance); });
  // Lines and surfaces share a setting and a predicate, but are split over two calls so that each
  // gets its own failure.
  all.look(s.analyticalModelCheckZeroAreaOrLength, AnalyticalModelFailures::ZeroLengthAnalyticalModel,
           [](const AnalyticalModel& m) { return m.isLine() && hasNoSize(m); });
  all.look(s.analyticalModelCheckZeroAreaOrLength, AnalyticalModelFailures::ZeroAreaAnalyticalModel,
           [](const AnalyticalModel& m) { return !m.isLine() && hasNoSize(m); });
  all.look(s.analyticalModelCheckInstability, AnalyticalModelFailures::AnalyticalMemberInstability, isLoose);
  all.look(s.analyticalModelCheckAdjustment, AnalyticalModelFailures::CannotKeepAnalyticalAdjustment,
           [&](const AnalyticalModel& m) { return isPushedTooFar(m, s.analyticalModelAdjustmentTolerance); });
  return all.isGood();
}

bool checkMemberSupports(ADocument& document) {
  // The tests read derived lines and stances, so a document that fails to regenerate counts as not
  // passed and is not inspected.
  return document.regenerate() == Err::None && checkSupports(document, nullptr);
}
bool checkAnalyticalConsistency(ADocument& document) {
  if (document.regenerate() != Err::None) return false;
  // Renewing the hubs changes the document and therefore happens only where changes are allowed;
  // the tests themselves run either way.
  if (document.isModifiable()) Hub::renewAll(document);
  return checkConsistency(document, nullptr);
}

// What carries nothing from now on keeps the loads and supports on it. They are switched off with it, and named.
static void warnOfIdleHosts(ADocument& document) {
  // Names the fields that decide whether a wall or a floor bears, so that other changes do not
  // lead to a search for loads.
  constexpr FieldsOf sought = [](const ARuntimeClass& c) {
    return fieldsIn<VWall, &VWall::usage>(c) | fieldsIn<Floor, &Floor::isStructural>(c);
  };
  if (!mayHaveChanged(document, sought)) return;
  document.eachChanged(sought, [&](const Element& e, bool isNew) {
    // A new element is left out, as it has not stopped bearing anything, and so is one that still
    // bears.
    const AnalyticalModel* model = isNew || bearsNow(e) ? nullptr : AnalyticalModel::of(e);
    if (!model) return;
    Ids idle;
    document.elements().eachUser(model->id(), [&](const Element& user, const Field& link) {
      // Other kinds of links to the model do not make the user a load or support on it.
      if (link.traits.link == Link::LiesIn) idle.push_back(user.id());
    });
    if (!idle.empty())
      document.postFailure(FailureMessage(BuiltInFailures::LoadFailures::HostChangeDisallowsLoadOrBoundaryConditions)
                               .setFailingElements(idle)
                               .setAdditionalElement(e.id()));
  });
}

// What has changed, and what lies on it.
void checkAnalysis(ADocument& document) {
  warnOfIdleHosts(document);
  const StructuralSettings& settings = StructuralSettings::of(document);
  if (!settings.analyticalModelAutoCheckMemberSupports && !settings.analyticalModelAutoCheckConsistency) return;
  Ids ids;
  document.eachChanged([](const ARuntimeClass&) { return kAllFields; },
                       [&](const Element& e, bool) {
                         const auto* model = cast<AnalyticalModel>(&e);
                         // A changed model stands for its element, since Inspection expects ids of
                         // elements.
                         if (model || boneKindOf(e)) ids.push_back(model ? model->elementId : e.id());
                       });
  Framework& framework = document.overview<Framework>();
  // The count is taken before the list grows, so just one step is followed: if A changed, A bears
  // B and B bears C, the list becomes A, B. The index stays valid while push_back moves the
  // storage.
  for (std::size_t i = 0, count = ids.size(); i < count; ++i)
    for (const ElementId id : framework.findBorneBy(ids[i])) ids.push_back(id);
  std::sort(ids.begin(), ids.end());
  // An element can come in twice, by its own change and its model's or through two bearers, and
  // would then be named twice in a failure.
  ids.erase(std::unique(ids.begin(), ids.end()), ids.end());
  if (ids.empty()) return;
  if (settings.analyticalModelAutoCheckMemberSupports) checkSupports(document, &ids);
  if (settings.analyticalModelAutoCheckConsistency) checkConsistency(document, &ids);
}

}  // namespace Vantrel::Engine
