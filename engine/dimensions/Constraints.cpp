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
  open_.insert(d.id());
  if (d.isLabeled()) labeled_.insert(d.id());
  else labeled_.erase(d.id());
  for (int i = 0; i < d.witnesses.size(); ++i) {
    const Element* mover = getMover(d, i);
    if (!mover) continue;
    const int id = mover->id().get_IntegerValue();
    if (d.holds()) on_[id].insert(d.id());
    else if (const auto known = on_.find(id); known != on_.end()) known->second.erase(d.id());
  }
}

void Constraints::changed(const Element& e) {
  if (labeled_.empty() || (!cast<FamilySymbol>(&e) && !cast<FamilyDocumentSettings>(&e))) return;
  for (ElementId id : labeled_) open_.insert(id);
}
void Constraints::gone(const Element& e) {
  on_.erase(e.id().get_IntegerValue());
  labeled_.erase(e.id());
}

// And all that hangs on them: whatever cannot move passes nothing on.
Constraints::Dimensions Constraints::withNeighbours(const Dimensions& first) {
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
      const Element* e = getMover(*d, i);
      if (e && !e->pinned && met.insert(e->id()).second)
        for (ElementId other : on_[e->id().get_IntegerValue()]) take(other);
    }
  }
  Dimensions all;
  for (ElementId id : seen)
    if (const auto* d = document_.find<Dimension>(id); d && d->holds() && !d->hasLost()) all.push_back(d);
  return all;
}

// Those that do not fit are "loose"; those that have lost what they refer to, "poor".
std::vector<ElementId> Constraints::hold(bool again) {
  if (isMoving_) return {};  // what was tried is being taken back
  conflicts_.clear();
  if (!again) tried_ = {};
  if (open_.empty()) return {};
  Ids poor;
  Dimensions loose;
  for (ElementId id : open_) {
    const auto* d = document_.find<Dimension>(id);
    if (!d) continue;
    if (d->hasLost()) poor.push_back(id);
    else if (d->holds() && !fits(*d)) loose.push_back(d);
  }
  if (!document_.isModifiable()) {  // after an undo, say: all fits as it did before
    if (poor.empty() && loose.empty()) open_ = {};
    return {};
  }
  if (!poor.empty()) {
    dropLost(poor);
    return {};
  }
  std::erase_if(loose, [](const Dimension* d) {
    const bool adapts = d->isAdapting();
    if (adapts) d->report();
    return adapts;
  });
  if (!loose.empty()) return settle(loose);
  tried_ = {};
  for (ElementId id : std::exchange(open_, {}))
    if (const auto* d = document_.find<Dimension>(id)) {
      note(*d, nullptr);
      if (d->isReporting()) d->report();
    }
  return {};
}

// Moves what can move until they fit. Those that fail are returned.
std::vector<ElementId> Constraints::settle(const Dimensions& loose) {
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
    if (d->getWay().turns == areTurned) tried_.insert(d->id());
  }
  if (conflicts_.empty() && !move(fitting))
    for (const Dimension* d : loose) conflicts_.push_back({{d->id()}, {}});
  for (const ElementId id : fitting.impossible) conflicts_.push_back({{id}, {}});
  Ids failed;
  for (const Conflict& c : conflicts_) failed.insert(failed.end(), c.dimensions.begin(), c.dimensions.end());
  if (!failed.empty()) tried_ = {};
  return failed;
}

// All or none. False: one cannot go there, as a door beyond the end of its wall.
bool Constraints::move(const Fitting& fitting) {
  const struct Moving {
    bool& flag;
    ~Moving() { flag = false; }
  } now{isMoving_ = true};
  SubTransaction step(document_);
  step.start();
  const std::size_t begin = document_.position();
  try {
    moveEach(document_, fitting.moves);
    for (const auto& [end, way] : fitting.stretches) stretch(*document_.find(end.elementId), end.number, way);
    for (const auto& [id, radius] : fitting.radii)
      if (!setRadius(*document_.find(id), radius)) throw InvalidOperationException("No such arc is possible.");
    noteTurnedOutlines(document_, begin);
  } catch (const ApplicationException&) {
    step.rollBack();
    return false;
  }
  step.commit();
  kvx::set<ElementId> moved, holding;
  for (const auto& [id, way] : fitting.moves) moved.insert(id);
  for (const auto& [end, way] : fitting.stretches) moved.insert(end.elementId);
  for (ElementId id : moved)
    for (ElementId dimension : on_[id.get_IntegerValue()]) holding.insert(dimension);
  for (ElementId id : holding)
    if (const auto* d = document_.find<Dimension>(id)) note(*d, &moved);
  return true;
}

// What is left with too few references is no dimension any more.
void Constraints::dropLost(const Ids& poor) {
  Ids empty;
  for (ElementId id : poor) {
    const auto d = document_.edit(document_.at<Dimension>(id));
    d->dropLost();
    if (!d->isWhole()) empty.push_back(id);
  }
  if (!empty.empty()) document_.remove(empty);
}

// Remembers where the elements are that it holds: all, or only those that were moved for it.
void Constraints::note(const Dimension& d, const kvx::set<ElementId>* only) {
  if (!d.holds()) return;
  if (!d.remembers && !only) document_.edit(d)->remembers = true;
  if (const auto* radial = cast<RadialDim>(&d); radial && radial->hasBeenMoved())
    document_.edit(*radial)->place = *radial->getSegValue(0);
  for (int i = 0; i < d.witnesses.size(); ++i) {
    const Element* e = getMover(d, i);
    if (!e || (only && only->find(e->id()) == only->end())) continue;
    const double now = placeOf(d, i);
    if (std::abs(now - d.witnesses[i].place) > geo::kEqual) document_.edit(d)->witnesses[i].place = now;
  }
}

void Constraints::explain(const Ids& unfinished, FunctionRef<void(const FailureMessage&)> post) const {
  const auto isOpen = [&](ElementId id) {
    return std::find(unfinished.begin(), unfinished.end(), id) != unfinished.end();
  };
  for (const Conflict& c : conflicts_) {
    if (!std::all_of(c.dimensions.begin(), c.dimensions.end(), isOpen)) continue;  // an earlier attempt found it
    const ElementId youngest = c.dimensions.back();
    FailureMessage message(BuiltInFailures::DimensionFailures::DimensionOverconstrainedError);
    message.setFailingElements(c.dimensions).setAdditionalElements(c.fixed);
    message.addResolution(FailureResolutionType::UnlockConstraints,
                          ResolutionPtr(new Remedy(document_, [youngest](ADocument& d) {
                            if (const auto* dimension = d.find<Dimension>(youngest)) d.edit(*dimension)->letGo();
                          })));
    post(message);
  }
}

}  // namespace Vantrel::Engine
