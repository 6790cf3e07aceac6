// How far a deletion goes: the roles of the links tell.
#include <algorithm>
#include "engine/document/wholes.h"
#include "engine/elements/ManyIds.h"

namespace Vantrel::Engine {

// How far a deletion goes. All that go with it have its mark.
struct ADocument::Deletion {
  // An element goes if its mark_ equals this one. It has room for one mark only, so going replaces
  // being asked or staying.
  std::uint32_t mark;
  std::vector<const Element*> gone, kept;  // kept: they name what goes
  bool held = false;                       // by one that stays
};

// What goes is spread to its users, users that lose something are asked whether they outlive it,
// and then the twins of group members follow. This is repeated until a round adds nothing. No
// element is taken out here, so canDelete can use it as a trial.
ADocument::Deletion ADocument::deletionOf(const std::vector<ElementId>& ids) {
  if (renewal_.hasNews()) renewal_.noteSoFar();
  Deletion d{table_.newMark(), {}, {}};
  const std::uint32_t asked = table_.newMark(), staying = table_.newMark();
  const auto reach = [&](const Element& e, std::uint32_t mark, std::vector<const Element*>& list) {
    if (e.mark_ != d.mark && e.mark_ != mark) {
      e.mark_ = mark;
      list.push_back(&e);
    }
  };
  for (ElementId id : ids)
    if (const Element* e = table_.find(id)) reach(*e, d.mark, d.gone);
  const auto goes = [&](ElementId id) {
    const Element* e = table_.find(id);
    return !e || e->mark_ == d.mark;
  };
  const auto stays = [&](const Element& user) { return user.mark_ != d.mark; };
  std::vector<const Element*> losers, living;  // they stay so far, but what they use goes
  const auto spread = [&](std::size_t i) {
    const ElementId id = d.gone[i]->id();
    table_.eachUser(id, &LinkRole::dies, stays,
                    [&](const Element& user, const Field&) { reach(user, d.mark, d.gone); });
    table_.eachUser(
        id, nullptr, [&](const Element& user) { return stays(user) && user.mark_ != asked; },
        [&](const Element& user, const Field&) { reach(user, asked, losers); });
  };
  kvx::set<ElementId> twins;
  for (std::size_t next = 0, alike = 0; next < d.gone.size();) {
    for (; next < d.gone.size(); ++next) spread(next);
    // They are asked only when all that is marked so far has spread, because outlives gets its
    // answers from the marks.
    for (const Element* loser : std::exchange(losers, {})) {
      if (!stays(*loser)) continue;
      loser->mark_ = 0;  // it may lose more
      if (!loser->outlives(goes)) reach(*loser, d.mark, d.gone);
      else living.push_back(loser);
    }
    // Whatever was newly marked is spread before twins are looked at: it may turn out that the
    // group goes itself, and then the twins of its members are left alone.
    if (next < d.gone.size()) continue;
    for (; alike < next; ++alike) {  // what a group loses that stays itself, its type loses everywhere
      const ElementId id = d.gone[alike]->id();
      const Element* group = table_.find(d.gone[alike]->groupId);
      if (!group || group->mark_ == d.mark || twins.find(id) != twins.end()) continue;
      for (ElementId twin : group->getTwins(id)) {
        twins.insert(twin);
        if (const Element* e = table_.find(twin)) reach(*e, d.mark, d.gone);
      }
    }
  }
  for (const Element* e : d.gone)
    table_.eachUser(e->id(), &LinkRole::holds, stays, [&](const Element&, const Field&) { d.held = true; });
  // The list can name an element twice, or one that went in a later round. The test and the mark
  // sort out both.
  for (const Element* e : living)
    if (stays(*e)) reach(*e, staying, d.kept);
  return d;
}

bool ADocument::goesWithItsWhole(const Element& part, std::uint32_t mark) const {
  bool goes = false;
  eachWholeOrShaped(part, [&](ElementId id) {
    const Element* whole = table_.find(id);
    goes |= whole && whole->mark_ == mark;
  });
  return goes;
}

bool ADocument::canDelete(const std::vector<ElementId>& ids) {
  if (!std::all_of(ids.begin(), ids.end(), [&](ElementId id) { return find(id); })) return false;
  const Deletion deletion = deletionOf(ids);
  const auto isNeeded = [&](const Element* e) {
    // A part needed by its whole may go only together with it. Where one of the class must remain,
    // deleting one of two is fine, but not both.
    const Needed needed = e->getNeeded();
    if (needed == Needed::ByItsWhole) return !goesWithItsWhole(*e, deletion.mark);
    if (needed != Needed::OneOfItsClass) return needed == Needed::Always;
    const auto stays = [&](ElementId id) { return find(id) && find(id)->mark_ != deletion.mark; };
    return std::ranges::none_of(table_.listsOf(e->getRuntimeClass()), [&](const Arr<ElementId>* others) {
      return std::any_of(others->begin(), others->end(), stays);
    });
  };
  return !deletion.held && std::none_of(deletion.gone.begin(), deletion.gone.end(), isNeeded);
}

std::vector<ElementId> ADocument::remove(const std::vector<ElementId>& ids) {
  requireTransaction();
  const Deletion deletion = deletionOf(ids);
  if (deletion.held) throw InvalidOperationException("The element is in use and cannot be deleted.");
  // Reads the marks of elements that are still in the table, so links must be cleared before the
  // last loop takes the elements out.
  const auto clear = [&](ElementId id) {
    const Element* e = table_.find(id);
    return e && e->mark_ == deletion.mark ? ElementId() : id;
  };
  // Up to 16 gone elements are forgotten one by one where the field type has manyIds. From 17 on,
  // or without manyIds, one pass over the value clears them all.
  constexpr std::size_t few = 16;
  for (const Element* user : deletion.kept)
    for (const Field& f : user->getRuntimeClass().links) {
      void* const value = f.of(*edit(*user));
      const ManyIds* many = deletion.gone.size() > few ? nullptr : f.type->manyIds;
      if (!many) f.type->mapIds(value, clear);
      else
        for (const Element* e : deletion.gone) many->forget(value, e->id());
    }
  std::vector<ElementId> result;
  for (const Element* e : deletion.gone) {
    result.push_back(e->id());
    renewal_.renewWhatItShaped(*e);
    renewal_.noteKind(*e);
    renewal_.changeOf(e->getRuntimeClass()).deleted = true;
    makeWhole(*e);
    // The element itself moves into the log, which owns it from here on, so that undo can put the
    // same object back. The pointer e stays good for tellOfEnd below.
    log_.push_back({e->id(), e->getRuntimeClass().bytes, std::move(table_.place(e->id())), e->stamp_, e->change_});
    overviews_.tellOfEnd(*e);
    table_.strikeOff();
  }
  table_.forgetTheDead();
  stamp_ += 2;  // an Edit of a deleted element is refused from now on
  std::sort(result.begin(), result.end());
  return result;
}

}  // namespace Vantrel::Engine
