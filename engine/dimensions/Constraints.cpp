/*
 * Keeps dimensions that hold true by moving what they measure. Notices of changes merely gather
 * ids in doubtful_; hold() sorts these, settle() solves the loose ones with their neighbours, and
 * move() applies the result or takes it back. Once they fit, notePlaces() stores where the
 * elements stand. on_ leads from an element to the dimensions that concern it, and tried_ tells
 * the next call of hold() for which dimensions something was already moved. Failures are kept in
 * conflicts_ for explain(), and misfits found while nothing could be changed wait for
 * tellOfKnown().
 */
#include "engine/dimensions/Constraints.h"
#include <algorithm>
#include "engine/dimensions/kinds.h"
#include "engine/document/FailureMessage.h"
#include "engine/document/UndoScope.h"
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"
#include "engine/sketches/turnedOutlines.h"

namespace Vantrel::Engine {

using Ids = std::vector<ElementId>;

void Constraints::check(const Dimension& d) {
  doubtful_.insert(d.id());
  if (d.isLabeled()) labeled_.insert(d.id());
  else labeled_.erase(d.id());
}
void Constraints::changed(const Element& e) {
  // Labeled dimensions follow the current type of the family, so a change to a type or to the
  // settings puts them in doubt although nothing they measure has changed.
  if (labeled_.empty() || (!cast<FamilySymbol>(&e) && !cast<FamilyDocumentSettings>(&e))) return;
  for (ElementId id : labeled_) doubtful_.insert(id);
}
void Constraints::gone(const Element& e) {
  // The id may remain in doubtful_ or in the sets of other elements; whoever reads those looks it
  // up again and skips what is not found.
  on_.erase(e.id().get_IntegerValue());
  labeled_.erase(e.id());
}
void Constraints::reshaped(ElementId id) {
  if (const auto known = on_.find(id.get_IntegerValue()); known != on_.end())
    for (ElementId dimension : known->second) doubtful_.insert(dimension);
}

// Anew each time: in a corner that was closed since, another wall moves.
void Constraints::noteWhomItHolds(const Dimension& d) {
  for (int i = 0; i < d.witnesses.size(); ++i) {
    const std::optional<Mover> mover = getMover(d, i);
    if (!mover) continue;
    // The two can differ, as with a side of a solid and the sketch line that made it. A change to
    // either has to lead back to this dimension.
    for (const ElementId id : {d.witnesses[i].elementId(), mover->element->id()})
      on_[id.get_IntegerValue()].insert(d.id());
    // A named part or an end can shift while its element is not edited itself. Once set, this
    // stays set, and hold() asks for such shifts each time.
    listens_ |= d.witnesses[i].reference.name || d.witnesses[i].reference.end >= 0;
  }
}

// And all that hangs on them: whatever cannot move passes nothing on.
Constraints::Dimensions Constraints::withNeighbours(const Dimensions& first) {
  // Goes from dimension to mover to further dimensions, breadth first. If A-B and B-C are locked
  // and A-B is loose, B-C joins by way of B, but not if B is pinned. The two sets make sure that a
  // cycle ends.
  kvx::set<ElementId> seen;
  Ids queue;
  const auto take = [&](ElementId id) {
    if (seen.insert(id).second) queue.push_back(id);
  };
  for (const Dimension* d : first) take(d->id());
  kvx::set<ElementId> met;
  for (std::size_t next = 0; next < queue.size(); ++next) {
    const auto* d = document_.find<Dimension>(queue[next]);
    for (int i = 0; d && i < d->witnesses.size(); ++i) {
      const std::optional<Mover> mover = getMover(*d, i);
      if (mover && !mover->element->pinned && met.insert(mover->element->id()).second)
        for (ElementId other : on_[mover->element->id().get_IntegerValue()]) take(other);
    }
  }
  Dimensions all;
  for (ElementId id : seen)
    if (const auto* d = document_.find<Dimension>(id);
        d && d->holds() && !d->isKnownNotToFit && !d->hasLost() && !d->isWaiting())
      all.push_back(d);
  return all;
}

// Those that do not fit are "loose", unless that is known.
std::vector<ElementId> Constraints::hold(bool again) {
  if (isMoving_) return {};  // what was tried is being taken back
  conflicts_.clear();
  if (!again) tried_ = {};
  // Has to come before the test for emptiness, as reshaped() adds to doubtful_.
  if (listens_) document_.tellReshaped();
  if (doubtful_.empty()) return {};
  Ids lost, waiting;
  Dimensions loose;
  for (ElementId id : doubtful_) {
    const auto* d = document_.find<Dimension>(id);
    if (!d) continue;
    if (d->hasLost()) {
      lost.push_back(id);
      continue;
    }
    d->stayBeside();
    if (!d->holds()) continue;
    if (document_.isModifiable()) d->turnWithMeasured();
    noteWhomItHolds(*d);
    const bool isLoose = !fits(*d);
    // A loose one that waits is put off, one that is new goes to be solved, and one already known
    // not to fit is left alone. One that was known and fits now loses its mark in tellOfKnown().
    if (isLoose && d->isWaiting()) waiting.push_back(id);
    else if (isLoose && !d->isKnownNotToFit) loose.push_back(d);
    else if (isLoose) fittingAgain_.erase(id);
    else if (d->isKnownNotToFit) fittingAgain_.insert(id);  // until the end, as this may be taken back
  }
  // Nothing may be moved here, so the loose are just marked and kept for a warning. The lost and
  // the waiting stay in doubt for a later call that may change the document.
  if (!document_.isModifiable()) {  // after an undo, say, or when a file was opened
    for (const Dimension* d : loose) d->isKnownNotToFit = true, untold_.insert(d->id());
    doubtful_ = {};
    for (const Ids* later : {&lost, &waiting})
      for (ElementId id : *later) doubtful_.insert(id);
    return {};
  }
  if (!lost.empty()) {
    // doubtful_ is left as it is, so the next call looks again at what remains of them.
    dropLost(lost);
    return {};
  }
  // Those that adapt report instead of being solved for, so nothing is moved on their account.
  std::erase_if(loose, [](const Dimension* d) {
    const bool adapts = d->isAdapting();
    if (adapts) d->report();
    return adapts;
  });
  if (!loose.empty()) return settle(loose);
  tried_ = {};
  // Emptied before the loop, so that ids which the edits below put in doubt are kept for the next
  // call and do not disturb the iteration.
  for (ElementId id : std::exchange(doubtful_, {}))
    if (const auto* d = document_.find<Dimension>(id)) {
      notePlaces(*d);
      if (d->isReporting()) d->report();
    }
  for (ElementId id : waiting) doubtful_.insert(id);
  return {};
}

// Moves what can move until they fit. Those that fail are returned.
std::vector<ElementId> Constraints::settle(const Dimensions& loose) {
  // Taken out at once: what is loose now and was tried last time is a conflict, and the set is
  // filled anew for the next call.
  const kvx::set<ElementId> tried = std::exchange(tried_, {});
  const Fitting fitting = fit(withNeighbours(loose));
  conflicts_ = fitting.conflicts;
  const bool areTurned = std::any_of(loose.begin(), loose.end(), [](const Dimension* d) { return d->getWay().turns; });
  const auto isImpossible = [&](const Dimension* d) {
    return std::find(fitting.impossible.begin(), fitting.impossible.end(), d->id()) != fitting.impossible.end();
  };
  for (const Dimension* d : loose) {
    if (isImpossible(d)) continue;
    if (tried.find(d->id()) != tried.end()) conflicts_.push_back({{d->id()}, {}});  // something else holds against it
    // While some of the loose ones turn, just those count as tried. A distance that is still loose
    // after the turn then gets an attempt of its own before it is called a conflict.
    if (d->getWay().turns == areTurned) tried_.insert(d->id());
  }
  // move() is reached only without conflicts. If it fails, or leaves nothing in the document to be
  // renewed, each loose dimension becomes a conflict by itself.
  if (conflicts_.empty() &&
      (!move(fitting) || document_.unfinished().empty()))  // nothing has changed: nobody looks again
    for (const Dimension* d : loose) conflicts_.push_back({{d->id()}, {}});
  for (const ElementId id : fitting.impossible) conflicts_.push_back({{id}, {}});
  Ids failed;
  for (const Conflict& c : conflicts_) failed.insert(failed.end(), c.dimensions.begin(), c.dimensions.end());
  if (!failed.empty()) tried_ = {};
  return failed;
}

// All or none. False: one cannot go there, as a door beyond the end of its wall.
bool Constraints::move(const Fitting& fitting) {
  // The destructor clears the flag on every way out, exceptions included. While it is set hold()
  // returns at once, so that rolling back starts no new attempt.
  const struct Moving {
    bool& flag;
    ~Moving() { flag = false; }
  } now{isMoving_ = true};
  SubTransaction step(document_);
  step.start();
  const std::size_t begin = document_.position();
  try {
    moveEach(document_, fitting.moves);
    // Thrown to reach the handler below, which takes back the moves already made.
    if (!stretchEach(document_, fitting.stretches)) throw InvalidOperationException("Nothing would be left of a line.");
    for (const auto& [id, radius] : fitting.radii)
      if (!setRadius(*document_.find(id), radius)) throw InvalidOperationException("No such arc is possible.");
    noteTurnedOutlines(document_, begin);
  } catch (const ApplicationException&) {
    step.rollBack();
    return false;
  }
  step.commit();
  kvx::set<ElementId> moved, followed, holding;
  for (const auto& [id, way] : fitting.moves) moved.insert(id);
  for (const Stretch& s : fitting.stretches) moved.insert(s.end.elementId);
  // Curves that changed along with the moves, as a wall does that stays in its corner. What was
  // added or removed by the step is left out.
  for (const Changed& c : document_.changedSince(begin))
    if (c.before && c.now && c.now->getCurve()) followed.insert(c.now->id());
  for (const auto* all : {&moved, &followed})
    for (ElementId id : *all)
      for (ElementId dimension : on_[id.get_IntegerValue()]) holding.insert(dimension);
  const auto hasGone = [&](const Mover& m) {  // also with an end that was taken along
    const ElementId id = m.element->id();
    return moved.find(id) != moved.end() || (m.end >= 0 && followed.find(id) != followed.end());
  };
  for (ElementId id : holding)
    if (const auto* d = document_.find<Dimension>(id)) notePlaces(*d, hasGone);
  return true;
}

// What is left with too few references is no dimension any more.
void Constraints::dropLost(const Ids& lost) {
  Ids empty;
  for (ElementId id : lost) {
    const auto d = document_.edit(document_.at<Dimension>(id));
    d->dropLost();
    if (!d->isWhole()) empty.push_back(id);
  }
  if (!empty.empty()) document_.remove(empty);
}

// Remembers where the elements are that it holds: all, or only those that were moved for it.
void Constraints::notePlaces(const Dimension& d, std::optional<FunctionRef<bool(const Mover&)>> only) {
  if (!d.holds() || d.isKnownNotToFit) return;
  // Set only when the places of all witnesses are noted; with a filter some would still be
  // missing.
  if (!d.remembers && !only) document_.edit(d)->remembers = true;
  if (const auto* radial = cast<RadialDim>(&d); radial && radial->hasBeenMoved())
    document_.edit(*radial)->place = *radial->getSegValue(0);
  for (int i = 0; i < d.witnesses.size(); ++i) {
    const std::optional<Mover> mover = getMover(d, i);
    if (!mover || (only && !(*only)(*mover))) continue;
    const double now = placeOf(d, i);
    // Differences up to geo::kEqual are not written, so a dimension that is already right is not
    // edited.
    if (std::abs(now - d.witnesses[i].place) > geo::kEqual) document_.edit(d)->witnesses[i].place = now;
  }
}

// Keeps the id rather than a pointer, as the dimension may be gone when the remedy is run.
static ResolutionPtr unlocking(ADocument& document, ElementId id) {
  return ResolutionPtr(new Remedy(document, [id](ADocument& d) {
    if (const auto* dimension = d.find<Dimension>(id)) d.edit(*dimension)->letGo();
  }));
}

void Constraints::explain(const Ids& unfinished, FunctionRef<void(const FailureMessage&)> post) const {
  const auto isOpen = [&](ElementId id) {
    return std::find(unfinished.begin(), unfinished.end(), id) != unfinished.end();
  };
  for (const Conflict& c : conflicts_) {
    if (!std::all_of(c.dimensions.begin(), c.dimensions.end(), isOpen)) continue;  // an earlier attempt found it
    FailureMessage message(BuiltInFailures::DimensionFailures::DimensionOverconstrainedError);
    message.setFailingElements(c.dimensions).setAdditionalElements(c.fixed);
    message.addResolution(FailureResolutionType::UnlockConstraints, unlocking(document_, c.dimensions.back()));
    post(message);
  }
}

void Constraints::tellOfKnown(ADocument& document) {
  if (!document.only<Dimension>()) return;
  auto& all = document.overview<Constraints>();
  // Has to come before the loop below: a dimension that is in both sets loses its mark here and is
  // then not warned of.
  for (ElementId id : std::exchange(all.fittingAgain_, {}))
    if (const auto* d = document.find<Dimension>(id)) d->isKnownNotToFit = false;
  Ids ids;
  for (ElementId id : std::exchange(all.untold_, {}))
    if (const auto* d = document.find<Dimension>(id); d && d->isKnownNotToFit) ids.push_back(id);
  if (ids.empty()) return;
  FailureMessage message(BuiltInFailures::DimensionFailures::DimensionOverconstrained);
  document.postFailure(message.setFailingElements(ids));
}

}  // namespace Vantrel::Engine
