/*
 * Holds the registered updaters in the order in which they run, with their triggers. An id may be
 * registered several times, for places that do not meet, so most calls fetch all its registrations
 * through at(), which first drops those of closed documents. Whatever changes the registrations or
 * their order ends in arrange(), which numbers the turns anew and discards the plans; adding or
 * removing triggers through the public calls discards just the plans.
 */
#include "engine/updaters/UpdaterRegistry.h"
#include <algorithm>
#include "engine/filters/filters.h"

namespace Vantrel::Engine {

UpdaterRegistry::UpdaterRegistry() { TarsilApplication::getApplication_()->dynamicUpdate = this; }
UpdaterRegistry::~UpdaterRegistry() = default;

// --- who is registered

void UpdaterRegistry::forgetClosedDocuments() {
  // A registration can outlive a document that some of its triggers were meant for, so the
  // triggers are pruned separately. Registrations that go leave gaps in the turns, which arrange()
  // closes.
  for (const auto& r : registered_) std::erase_if(r->triggers, [](const Trigger& t) { return t.place.isGone(); });
  if (std::erase_if(registered_, [](const auto& r) { return r->place.isGone(); })) arrange();
}

// Sorts them by their priorities, then by age; but those that must go after another wait for it.
void UpdaterRegistry::arrange() {
  forgetPlans();
  std::vector<RefPtr<Registration>> rest = std::move(registered_);
  registered_.clear();
  // The number settles ties, so the result does not depend on std::sort, which is not stable.
  std::sort(rest.begin(), rest.end(), [](const auto& a, const auto& b) {
    return a->priority != b->priority ? a->priority < b->priority : a->number < b->number;
  });
  // Takes the first one that waits for nobody left in rest, then starts again from the front. With
  // A at priority 1, B at 2 and B ordered before A, A is passed over, B gets turn 0 and A turn 1.
  // There is always one to take, because setExecutionOrder refuses circles.
  while (!rest.empty()) {
    const auto next = std::find_if(rest.begin(), rest.end(), [&](const auto& r) {
      return std::none_of(orders_.begin(), orders_.end(), [&](const auto& order) {
        return order.second == r->id &&
               std::any_of(rest.begin(), rest.end(), [&](const auto& other) { return other->id == order.first; });
      });
    });
    (*next)->turn = int(registered_.size());
    registered_.push_back(std::move(*next));
    rest.erase(next);
  }
}

// Returns a list of its own, never empty, so callers may change registered_ while they go through
// it.
std::vector<RefPtr<UpdaterRegistry::Registration>> UpdaterRegistry::at(const UpdaterId& id) {
  forgetClosedDocuments();
  std::vector<RefPtr<Registration>> found;
  std::copy_if(registered_.begin(), registered_.end(), std::back_inserter(found),
               [&](const auto& r) { return r->id == id; });
  if (found.empty()) throw ArgumentException("No updater is registered with this id.", "id");
  return found;
}

void UpdaterRegistry::registerUpdater(const RefPtr<IUpdater>& updater, ADocument* document, bool isOptional) {
  const std::optional<UpdaterId> id = updater->getUpdaterId();
  if (!id) throw ArgumentException("The updater has no id.", "updater");
  const AddInId active(TarsilApplication::getApplication_()->activeAddIn());
  if (active.isValid() && !(active == id->getAddInId()))
    throw ArgumentException("The id of the updater is that of another add-in.", "updater");
  // The updater is asked for everything before it is entered, so an exception from it leaves no
  // half-made registration. The priority is kept: a different answer later does not move it.
  const ChangePriority priority = updater->getChangePriority();
  if (!isMember(priority)) throw ArgumentException("The updater has no valid change priority.", "updater");
  const std::string name = updater->getUpdaterName();
  forgetClosedDocuments();
  const Place place(document);
  for (const auto& r : registered_)
    if (r->id == *id && r->place.meets(place))
      throw ArgumentException("An updater is registered with this id already.", "updater");
  registered_.push_back(RefPtr(new Registration{{}, *id, updater, name, place, isOptional, priority, ++last_}));
  arrange();
}

void UpdaterRegistry::unregisterUpdater(const UpdaterId& id) {
  // -1 only marks what the next line erases; arrange() numbers those that stay.
  for (const auto& r : at(id)) r->turn = -1;
  std::erase_if(registered_, [](const auto& r) { return r->turn < 0; });
  std::erase_if(orders_, [&](const auto& order) { return order.first == id || order.second == id; });
  arrange();
}

void UpdaterRegistry::dismiss(const AddIn& addIn) {
  const AddInId id(&addIn);
  const auto own = [&](const auto& r) { return id.isValid() && r->id.getAddInId() == id; };
  // Searches from the start each time, since unregisterUpdater rebuilds the list. It gets a copy
  // of the id because it still compares with it after the registration that held the original is
  // gone.
  for (auto r = registered_.end();
       (r = std::find_if(registered_.begin(), registered_.end(), own)) != registered_.end();)
    unregisterUpdater(UpdaterId((*r)->id));
}

bool UpdaterRegistry::isUpdaterRegistered(const UpdaterId& id) {
  forgetClosedDocuments();
  return std::any_of(registered_.begin(), registered_.end(), [&](const auto& r) { return r->id == id; });
}

// Registrations of one id may differ in this until the setter levels them; the one that runs first
// answers.
bool UpdaterRegistry::getIsUpdaterOptional(const UpdaterId& id) { return at(id).front()->isOptional; }
void UpdaterRegistry::setIsUpdaterOptional(const UpdaterId& id, bool isOptional) {
  for (const auto& r : at(id)) r->isOptional = isOptional;
}

void UpdaterRegistry::setExecutionOrder(const UpdaterId& first, const UpdaterId& second) {
  // Called only to throw for an id that is not registered.
  at(first), at(second);
  std::vector<UpdaterId> later{second};  // all that must run after the second
  // Follows the orders onward from the second. With A before B and B before C, asking for C before
  // A collects A, B, C, meets C and throws before anything is stored. The index stays valid while
  // the list grows, and entering each id once makes the loop end.
  for (std::size_t i = 0; i < later.size(); ++i) {
    if (later[i] == first) throw ArgumentException("The second updater must run before the first.", "second");
    for (const auto& [before, after] : orders_)
      if (before == later[i] && std::find(later.begin(), later.end(), after) == later.end()) later.push_back(after);
  }
  orders_.emplace_back(first, second);
  arrange();
}

std::vector<UpdaterInfo> UpdaterRegistry::getRegisteredUpdaterInfos(const ADocument* document) {
  forgetClosedDocuments();
  std::vector<UpdaterInfo> infos;
  for (const auto& r : std::vector(registered_))  // which the updaters may change meanwhile
    if (!document || r->place.has(*document))
      infos.push_back({r->updater->getUpdaterName(), r->updater->getAdditionalInformation(),
                       r->id.getAddInId().getAddInName(), r->isOptional});
  return infos;
}

// --- triggers

void UpdaterRegistry::forgetPlans() {
  plans_.clear();
  watchesShapes_ = {};
}

// True for a parameter if in at least one class it is a property without a source, the case in
// which differs() compares shapes. The trigger does not tell which classes its elements will have.
static bool isOfShapes(const ChangeType::Item& item) {
  if (item.kind != ChangeType::Parameter) return item.kind == ChangeType::Any || item.kind == ChangeType::Geometry;
  const auto id = BuiltInParameter(item.parameter.get_IntegerValue());
  return std::ranges::any_of(ARuntimeClass::all(), [&](const auto& c) {
    const Property* property = c->field(id) ? nullptr : c->property(id);
    return property && !property->from;
  });
}

void UpdaterRegistry::addTrigger(const UpdaterId& id, ADocument* document, const ElementFilter& filter,
                                 const ChangeType& change) {
  const Place place(document);
  const bool isShape = std::ranges::any_of(change.items(), isOfShapes);
  bool fits = false;
  for (const auto& r : at(id))
    if (r->place.meets(place)) {
      // The trigger keeps a clone, so the caller's filter may be a temporary, as in the overload
      // below.
      r->triggers.push_back({place, filter.clone(), change, isShape});
      fits = true;
    }
  if (!fits) throw ArgumentException("The updater is registered for another document.", "doc");
  forgetPlans();
}

void UpdaterRegistry::addTrigger(const UpdaterId& id, ADocument& document, const std::vector<ElementId>& elements,
                                 const ChangeType& change) {
  addTrigger(id, &document, ElementSetFilter(elements), change);
}

void UpdaterRegistry::removeAllTriggers(const UpdaterId& id) {
  for (const auto& r : at(id)) r->triggers.clear();
  forgetPlans();
}

void UpdaterRegistry::removeDocumentTriggers(const UpdaterId& id, const ADocument& document) {
  // Triggers for all documents stay, though they apply to this one too.
  for (const auto& r : at(id))
    std::erase_if(r->triggers, [&](const Trigger& t) { return !t.place.isEverywhere() && t.place.has(document); });
  forgetPlans();
}

}  // namespace Vantrel::Engine
