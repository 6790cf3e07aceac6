// Derived data is renewed for what has changed, all that uses it, and what these shape; each after what it uses itself.
#include <algorithm>
#include "engine/document/ADocument.h"
#include "engine/document/Holder.h"
#include "engine/document/IApplication.h"
#include "engine/document/names.h"
#include "engine/document/walk.h"
#include "engine/document/wholes.h"

namespace Vantrel::Engine {

Err Renewal::run() {
  std::vector<ElementId> failed;
  const auto retry = [&] {
    dirty_.insert(dirty_.end(), failed.begin(), failed.end());
    failed.clear();
  };
  const auto renewOne = [&](const Element* e) {
    if (table_.find(e->id()) == e && !renew(*e)) failed.push_back(e->id());
  };
  bool held = false;
  const auto hold = [&](Holder& holder) {
    std::string why = "no reason given";
    try {
      for (ElementId id : holder.hold(held)) failed.push_back(id);
      return;
    } catch (const std::exception& x) { why = x.what(); } catch (...) {
    }
    document_.application_.writeJournal("What holds elements has failed: " + why);
    for (std::size_t i = log_.size(); i-- > 0;)  // one of the changes stays unfinished: so the commit fails, too
      if (table_.find(log_[i].id)) return failed.push_back(log_[i].id);
  };
  for (int round = 0; round < 16 && !isCurrent(); ++round) {  // it may change further elements
    const bool nobodyWaits = !othersConcerned_ && asked_.empty() && dirty_.empty() && dirtyAlone_.empty() &&
                             failed.empty();
    note([&](const Element& e) {
      if (nobodyWaits && !renew(e)) failed.push_back(e.id());
      return nobodyWaits;
    });
    retry();  // what has changed since may have been what was missing
    walk(due(), fetch, renewOne, fetchCurve);
    if (!isCurrent()) continue;  // what has failed may wait for what is moved now
    document_.overviews_.eachHolder(hold);
    held = true;
  }
  const bool settled = isCurrent();
  const bool good = failed.empty();
  retry();  // next time
  return !settled ? Err::DoesNotSettle : good ? Err::None : Err::Failed;
}

// What changed, all that use it and what these shape, each after the elements that it uses itself.
std::vector<const Element*> Renewal::due() {
  const Marks reached{table_.newMark(), table_.newMark()};
  const std::uint32_t opened = table_.newMark(), done = table_.newMark();
  // Most elements are used by nobody: nothing follows from them, and nobody waits for them. So they come last, as they
  // are.
  std::vector<const Element*> last, others, ordered, stack;
  std::vector<ElementId> followed;
  const auto near = [&](ElementId id) { __builtin_prefetch(table_.find(id)); };
  last.reserve(dirty_.size());
  walk(dirty_, near, [&](ElementId id) {
    const Element* e = table_.find(id);
    if (!e) return;
    if (table_.isUsed(id) || !e->getRuntimeClass().shapes.empty()) followed.push_back(id);
    else reach(*e, reached.met, last);
  });
  reachWithFollowers(followed, reached, others);
  walk(dirtyAlone_, near, [&](ElementId id) {
    const Element* e = table_.find(id);
    if (e && !reached.has(*e)) reach(*e, reached.met, table_.isUsed(id) ? others : last);
  });
  clearKeepingRoom(dirty_);
  clearKeepingRoom(dirtyAlone_);
  if (others.empty()) return last;

  const auto usedFirst = [&](ElementId id) {
    if (const Element* e = table_.find(id); e && reached.has(*e)) stack.push_back(e);
  };
  ordered.reserve(others.size() + last.size());
  walk(others, fetch, [&](const Element* first) {
    for (stack.push_back(first); !stack.empty();) {
      const Element* e = stack.back();
      if (reached.has(*e)) {
        e->mark_ = opened;
        for (const Field& f : e->getRuntimeClass().uses) f.eachId(*e, usedFirst);
      } else {
        stack.pop_back();
        if (e->mark_ == opened) {
          e->mark_ = done;
          ordered.push_back(e);
        }
      }
    }
  });
  ordered.insert(ordered.end(), last.begin(), last.end());
  return ordered;
}

bool Renewal::renewOrThrow(const Element& e) {
  if (!impossible_.empty() && impossible_.find(e.id()) != impossible_.end()) {
    if (const Field* wrong = e.getRuntimeClass().findImpossible(e)) {
      if (wrong->traits.limit != Limit::None) e.regenerate(document_);  // which may say it better
      throw InvalidOperationException("Its " + std::string(wrong->name) + " has an impossible value.");
    }
    impossible_.erase(e.id());
  }
  if (const Element& whole = e.getWhole(); differsFromWhole(e, whole) && document_.isModifiable())
    followWhole(e, whole);
  e.regenerate(document_);
  if (table_.find(e.id()) != &e) return false;
  table_.classify(e);
  return true;
}

// False: it could not be done, and that is new.
bool Renewal::renew(const Element& e) {
  try {
    if (!renewOrThrow(e)) return true;
    if (!ailing_.empty()) ailing_.erase(e.id());
    document_.overviews_.tellOfChange(e);
    noteKind(e);
    return true;
  } catch (const std::exception& x) {
    document_.application_.writeJournal("Element " + describeElement(document_, e.id()) + ": " + x.what());
  } catch (...) {}
  return ailing_.find(e.id()) != ailing_.end() && impossible_.find(e.id()) == impossible_.end();
}

std::vector<ElementId> Renewal::unfinished() const {
  std::vector<ElementId> ids;
  for (std::size_t i = noted_; i < log_.size(); ++i) ids.push_back(log_[i].id);
  for (const auto* list : {&again_, &dirty_, &dirtyAlone_}) ids.insert(ids.end(), list->begin(), list->end());
  std::erase_if(ids, [&](ElementId id) { return !table_.find(id); });
  return ids;
}

// Adds these elements, all that use them, and what these shape. A door that comes, changes or goes does not concern the
// others in its wall: so a thousand doors are put into one wall without renewing half a million.
void Renewal::reachWithFollowers(const std::vector<ElementId>& ids, const Marks& marks,
                                 std::vector<const Element*>& met) const {
  std::vector<const Element*> again;  // hosts that have changed themselves, as it turns out
  const auto reachWholly = [&](const Element& e) {
    if (e.mark_ == marks.hosts) again.push_back(&e), e.mark_ = marks.met;
    else reach(e, marks.met, met);
  };
  const auto isNew = [&](const Element& user) { return user.mark_ != marks.met; };
  const auto follow = [&](const Element& e) {
    const bool isHost = e.mark_ == marks.hosts;
    const auto reachUser = [&](const Element& user, const Field& link) {
      if (!isHost || !link.role().shapes) reachWholly(user);
      else if (!marks.has(user)) reach(user, marks.hosts, met);  // its sketch has not changed, and does not change it
    };
    table_.eachUser(e.id(), &LinkRole::renews, isNew, reachUser, !isHost);
    for (const Field& f : e.getRuntimeClass().shapes)
      f.eachId(e, [&](ElementId id) {
        const Element* shaped = table_.find(id);
        if (!shaped || (isHost && shaped->mark_ == marks.hosts)) return;
        if (!f.role().apart) reachWholly(*shaped);
        else if (!marks.has(*shaped)) reach(*shaped, marks.hosts, met);
      });
  };
  std::size_t next = met.size();
  walk(
      ids, [&](ElementId id) { fetch(table_.find(id)); },
      [&](ElementId id) {
        if (const Element* e = table_.find(id)) reachWholly(*e);
        while (next < met.size() || !again.empty()) {
          const Element* e = again.empty() ? met[next++] : again.back();
          if (!again.empty()) again.pop_back();
          follow(*e);
        }
      });
}

std::vector<const Element*> Renewal::withFollowers(const std::vector<ElementId>& ids) {
  std::vector<const Element*> met;
  reachWithFollowers(ids, {table_.newMark(), table_.newMark()}, met);
  return met;
}

// Adds an element to those that a walk has met already.
void Renewal::reach(const Element& e, std::uint32_t mark, std::vector<const Element*>& met) {
  if (e.mark_ == mark) return;
  e.mark_ = mark;
  met.push_back(&e);
}

void Renewal::eachPutDown(Heard& heard, FunctionRef<void(const Element&)> f) {
  if (hasNews()) noteSoFar();
  if (heard.mark != table_.mark()) heard = {table_.mark()};  // a regeneration may have emptied the lists
  const auto go = [&](const std::vector<ElementId>& list, std::size_t& next) {
    for (; next < list.size(); ++next)
      if (const Element* e = table_.find(list[next])) f(*e);
  };
  go(dirty_, heard.users);
  go(dirtyAlone_, heard.alone);
}

void Renewal::accept(const std::vector<ElementId>& ailing) {
  for (const ElementId id : ailing) ailing_.insert(id);
  again_.clear();
  noted_ = log_.size();
  dirty_.clear();
  dirtyAlone_.clear();
}

std::vector<ElementId> Renewal::takeImpossible() {
  const kvx::set<ElementId> all = std::exchange(impossible_, {});
  return {all.begin(), all.end()};
}

}  // namespace Vantrel::Engine
