// How far a deletion goes: the roles of the links tell.
#include <algorithm>
#include "engine/document/ADocument.h"

namespace Vantrel::Engine {

// How far a deletion goes. All that go with it have its mark.
struct ADocument::Deletion {
  std::uint32_t mark;
  std::vector<const Element*> gone, kept;  // kept: they name what goes
  const char* refusal = nullptr;           // why it cannot be; null: it can
};

ADocument::Deletion ADocument::deletionOf(const std::vector<ElementId>& ids) {
  noteChanges();
  Deletion d{newMark(), {}, {}};
  const std::uint32_t staying = newMark();
  const auto reach = [&](const Element& e, std::uint32_t mark, std::vector<const Element*>& list) {
    if (e.mark_ != d.mark && e.mark_ != mark) {
      e.mark_ = mark;
      list.push_back(&e);
    }
  };
  for (ElementId id : ids)
    if (const Element* e = table_.find(id)) reach(*e, d.mark, d.gone);
  kvx::map<ElementId, std::size_t> left;  // members of the groups that lose some
  for (std::size_t i = 0; i < d.gone.size(); ++i) {
    table_.eachUser(d.gone[i]->id(), &LinkRole::dies,
                    [&](const Element& user, const Field&) { reach(user, d.mark, d.gone); });
    const Element* group = table_.find(d.gone[i]->groupId);
    if (!group) continue;
    const auto [members, isFirst] = left.insert({group->id(), 0});
    if (isFirst) members->second = users<&Element::groupId>(group->id()).size();
    if (--members->second == 0) reach(*group, d.mark, d.gone);  // a group is nothing but its members
  }
  for (const Element* e : d.gone)
    table_.eachUser(e->id(), [&](const Element& user, const Field& link) {
      if (link.role().holds && user.mark_ != d.mark) d.refusal = "The element is in use and cannot be deleted.";
      reach(user, staying, d.kept);
    });
  const auto others = [&](const Element& e) {  // of its class, that stay
    bool any = false;
    table_.each(e.getRuntimeClass(), [&](const Element& other) { any |= other.mark_ != d.mark; });
    return any;
  };
  for (const Element* e : d.gone)
    if (const Needed needed = e->getNeeded(); needed == Needed::Always || (needed != Needed::No && !others(*e)))
      d.refusal = "The document needs the element, which cannot be deleted.";
  return d;
}

bool ADocument::canDelete(const std::vector<ElementId>& ids) {
  return std::all_of(ids.begin(), ids.end(), [&](ElementId id) { return find(id); }) && !deletionOf(ids).refusal;
}

std::vector<ElementId> ADocument::remove(const std::vector<ElementId>& ids) {
  requireTransaction();
  const Deletion deletion = deletionOf(ids);
  if (deletion.refusal) throw InvalidOperationException(deletion.refusal);
  const auto clear = [&](ElementId id) {
    const Element* e = table_.find(id);
    return e && e->mark_ == deletion.mark ? ElementId() : id;
  };
  for (const Element* user : deletion.kept)
    for (const Field& f : user->getRuntimeClass().links) f.type->mapIds(f.of(*edit(*user)), clear);
  std::vector<ElementId> result;
  for (const Element* e : deletion.gone) {
    result.push_back(e->id());
    renewWhatItShaped(*e);
    noteKind(*e);
    changeOf(e->getRuntimeClass()).deleted = true;
    log_.push_back({e->id(), std::move(table_.place(e->id()))});
    for (auto& [kind, overview] : overviews_) overview->gone(*e);
    table_.strikeOff();
  }
  table_.forgetTheDead();
  ++stamp_;  // an Edit of a deleted element is refused from now on
  std::sort(result.begin(), result.end());
  return result;
}

}  // namespace Vantrel::Engine
