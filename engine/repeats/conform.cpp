// Makes a place and its definition alike.
#include <unordered_map>
#include "engine/datums/Level.h"
#include "engine/document/names.h"
#include "engine/geometry/curve.h"
#include "engine/placement/Companions.h"
#include "engine/placement/Following.h"
#include "engine/repeats/placing.h"
#include "engine/repeats/Repeated.h"
#include "engine/repeats/Repeating.h"
#include "runtime/storage/Archive.h"

namespace Vantrel::Engine {

// What a place and its definition share. Marks, records, phases and what a rule lists are each element's own, as is a
// type that nobody can choose: a part without a choice is all that its whole says. Other parts go where that goes.
// While they are pinned there, a rule measures them, in each place anew: so it is shared who does.
static FieldSet sharedFields(const Element& e, bool isPart, bool isPinned) {
  const ARuntimeClass& c = e.getRuntimeClass();
  FieldSet shared = c.shaping & ~c.bitOf(&Element::designOptionId);
  const bool isWhole = cast<Repeating>(&e);                     // what it consists of is its own
  const bool listsIds = !isWhole && !e.getMemberIds().empty();  // as a curve its points
  if (!e.isParameterModifiable(BuiltInParameter::ELEM_TYPE_PARAM)) {
    if (isPart) return c.bitOf(&Element::pinned);
    shared &= ~c.bitOf(&Element::typeId);
  }
  const bool isHeld = (!c.places.empty() && !e.canBeMoved()) || (isPart && e.getNeeded() == Needed::ByItsWhole);
  for (const Field& f : c.fields) {
    // What a note says. Its name tells each from all others.
    if (f.storage == StorageType::String && c.loud & f.bit && &f != getNameField(e)) shared |= f.bit;
    if (f.type->holdsIds && (isWhole || !(f.isId() || listsIds))) shared &= ~f.bit;
    const bool isMeasure = f.storage == StorageType::Double && (isPinned || isHeld);
    if (isPart && (isMeasure || f.type->holdsCurve || f.traits.placed != Placed::None)) shared &= ~f.bit;
  }
  if (isPart) shared |= c.bitOf(&Element::pinned);
  return shared;
}

// Closer than anybody could see: two definitions may hold an element, and what one leaves off the other would correct.
static bool isNear(const Field& f, const Element& a, const Element& b) {
  if (f.equal(a, b)) return true;
  const void *x = f.of(a), *y = f.of(b);
  if (f.storage == StorageType::Double) {
    const double off = *static_cast<const double*>(x) - *static_cast<const double*>(y);
    return std::abs(f.traits.placed == Placed::Angle ? std::remainder(off, 2 * geo::kPi) : off) <= geo::kEqual;
  }
  if (f.type == &fieldType<XYZ>())
    return geo::near(geo::toVec(*static_cast<const XYZ*>(x)), geo::toVec(*static_cast<const XYZ*>(y)), geo::kEqual);
  if (!f.type->isCurve) return false;
  const auto &first = *static_cast<const CurvePtr*>(x), &second = *static_cast<const CurvePtr*>(y);
  if (!first || !second || first->kind() != second->kind() || first->isBound() != second->isBound()) return false;
  const auto same = [&](double part) {
    const auto at = [&](const geo::Curve& c) {
      return c.at(c.isBound() ? c.start() + (c.end() - c.start()) * part : part).point;
    };
    return geo::near(at(*first), at(*second), geo::kEqual);
  };
  return same(0) && same(0.5) && same(1);
}

// Whether it holds places among other things, as the leaders of a note do: nobody can tell whether these are near.
static bool holdsPlaces(const Field& f) {
  const bool isPlain = f.storage == StorageType::Double || f.type == &fieldType<XYZ>() || f.type->isCurve;
  const bool moves = f.traits.placed != Placed::None && f.traits.placed != Placed::Within;
  return !isPlain && (moves || f.type->holdsCurve);
}

// Whom it can be compared with, and in what. What it has to do with something outside is its own affair: a bar lies in
// the concrete that is there.
struct LikenessInPlace {
  Stands how;
  FieldSet shared;
  LikenessInPlace(const Element& e, const Element& state, const Slots& slots, const Spot& at) {
    const auto isHere = [&](ElementId id) { return slots.names(id); };
    how = howStands(e, isHere);
    shared = sharedFields(e, how == Stands::PartOfAnother, e.pinned && state.pinned);
    if (const Alike* alike = Alike::find(e)) shared &= ~alike->getFollowing(isHere);
    if (at.groundId != ElementId())  // up to its own upper level, a wall is as high as that storey
      for (const Field& f : e.getRuntimeClass().fields)
        if (f.storage == StorageType::Double && f.traits.parameter != BuiltInParameter::INVALID &&
            !e.isParameterModifiable(f.traits.parameter))
          shared &= ~f.bit;
    const auto isOutside = [&](ElementId id) {  // and has a place of its own there: no type, no level
      const Element* other = e.document().find(id);
      return other && other->canBeMoved() && !cast<Level>(other);
    };
    for (const Field& f : e.getRuntimeClass().links) {
      if (!f.isId() || !(f.bit & shared)) continue;
      const ElementId there = *static_cast<const ElementId*>(f.of(e)),
                      known = *static_cast<const ElementId*>(f.of(state));
      if (!isHere(there) && !isInner(known) && (isOutside(there) || isOutside(known))) shared &= ~f.bit;
    }
  }
};

// Where a field has it now, and where it was to be; none: the two are the same.
static std::optional<std::pair<geo::Vec, geo::Vec>> findMove(const Element& wanted, const Element& now) {
  for (const Field& f : now.getRuntimeClass().places) {
    if (isNear(f, now, wanted)) continue;
    const auto pointOf = [&](const Element& e) -> std::optional<geo::Vec> {
      if (f.type == &fieldType<XYZ>() && f.traits.placed == Placed::Point)
        return geo::toVec(*static_cast<const XYZ*>(f.of(e)));
      const auto* curve = f.type->isCurve ? static_cast<const CurvePtr*>(f.of(e)) : nullptr;
      return curve && *curve ? std::optional((*curve)->at((*curve)->start()).point) : std::nullopt;
    };
    if (const auto from = pointOf(wanted), to = pointOf(now); from && to) return std::pair(*from, *to);
  }
  return {};
}

std::optional<geo::Trf> Definition::findStep(ADocument& document, const Place& place,
                                             const std::vector<ElementId>& changed, StepTo stepTo) const {
  const auto find = [&](int i) {  // null: it is where others are, as their planes
    const Element* e = i >= 0 && i < size() && elements_[i] ? document.find(place.slots[i].id) : nullptr;
    return e && !e->getRuntimeClass().places.empty() ? e : nullptr;
  };
  const auto at = [&](int i, const geo::Trf& frame) {
    return placedAt(document, i, place.slots, place.at.moved(frame));
  };
  std::optional<geo::Trf> step;
  for (const ElementId id : changed) {
    const int i = step ? -1 : place.slots.numberOf(id);
    const Element* e = find(i);
    if (const auto move = e ? findMove(*at(i, place.at.frame), *e) : std::nullopt)
      step = stepTo(move->first, move->second);
  }
  for (int i = 0; step && i < place.slots.size(); ++i) {
    const Element* e = find(i);
    if (!e) continue;
    const LikenessInPlace like(*e, *elements_[i], place.slots, place.at);
    const Owner<Element> wanted = like.how == Stands::Elsewhere ? nullptr : at(i, *step * place.at.frame);
    for (const Field& f : e->getRuntimeClass().fields)
      if (wanted && f.bit & like.shared && !holdsPlaces(f) && !isNear(f, *e, *wanted)) return {};
  }
  return step;
}

// A plane to draw on, with a place of its own.
static bool isFreePlane(const Element& e) {
  const auto carries = [](const Field& link) { return link.role().carried; };
  return e.hasOwnPlace() && e.getPlane() && std::ranges::none_of(e.getRuntimeClass().links, carries);
}
// One that others repeat, too, stays outside: each place gets its own when something is drawn there.
static bool standsAmong(const Element& e, FunctionRef<bool(ElementId)> isHere) {
  if (!isCarried(e, isHere)) return false;
  bool isOthers = false;
  const auto matters = [&](const Element& user) { return !isOthers && onlyRemembers(user) && !isHere(user.id()); };
  if (isFreePlane(e))
    e.document().elements().eachUser(e.id(), nullptr, matters, [&](const Element&, const Field&) { isOthers = true; });
  return !isOthers;
}
static bool standsIn(const Slots& slots, const Element& e) {
  return standsAmong(e, [&](ElementId id) { return slots.names(id); });
}

// What goes along with these, as doors do with walls, and their parts; and what goes along with that, as a curtain
// system with its grid. All of it comes at once: else the others would get the grid alone. Ascending, as lines come
// before the panels between them.
static std::vector<ElementId> standingIn(const ADocument& document, const Slots& slots) {
  ChosenIds all;
  const auto isHere = [&](ElementId id) { return slots.names(id) || all.has(id); };
  std::vector<ElementId> latest;
  for (const Slot& s : slots) latest.push_back(s.id);
  while (!latest.empty()) {
    ChosenIds asked;
    for (const ElementId id : latest)
      if (const Element* e = document.find(id))
        eachCandidate(
            *e, [&](ElementId other) { return !all.has(other); },
            [&](const Element& other) { asked.insert(other.id()); });
    latest.clear();
    for (const ElementId id : asked)
      if (standsAmong(*document.find(id), isHere) && all.insert(id) && !slots.names(id)) latest.push_back(id);
  }
  all.sort();
  return {all.begin(), all.end()};
}

// Of an array in a place, some of whose members have slots there: those that have none yet, as it has grown.
static std::vector<ElementId> membersToCome(const ADocument& document, const Element* e, const Slots& slots) {
  const auto* whole = cast<Repeating>(e);
  std::vector<ElementId> ids = whole ? whole->getPlacedIds() : std::vector<ElementId>();
  const auto isHere = [&](ElementId id) { return slots.names(id); };
  if (std::ranges::none_of(ids, isHere)) return {};
  std::erase_if(ids, [&](ElementId id) {
    const Element* member = document.find(id);
    return isHere(id) || !member || member->groupId != ElementId();
  });
  return ids;
}

static bool isPart(const Element& e) {
  bool is = false;
  eachWhole(e, [&](ElementId) { is = true; });
  return is;
}

// What tells one part of an element from all others, whatever it has been made of and wherever it lies.
static std::string nameOfPart(const Element& state) {
  const ARuntimeClass& c = state.getRuntimeClass();
  const FieldSet telling = c.shaping & ~c.bitOf(&Element::typeId) & ~c.bitOf(&Element::designOptionId);
  Writer name;
  name.put(std::string_view(c.name));
  for (const Field& f : c.fields)
    if (f.bit & telling && f.storage != StorageType::Double && !f.type->holdsCurve && f.traits.placed == Placed::None)
      f.type->write(f.of(state), name);
  return std::move(name.bytes());
}

// Rules make parts in each place by themselves: those that the definition knows from another place get their slots.
void Definition::recognize(ADocument& document, const std::vector<ElementId>& standing, Slots& slots,
                           const Spot& at) const {
  std::vector<const Element*> strangers;
  for (ElementId id : standing)
    if (const Element* e = document.find(id); !slots.names(id))
      eachWhole(*e, [&](ElementId) { strangers.push_back(e); });
  if (strangers.empty()) return;
  std::unordered_map<std::string, int> missing;
  for (int i = 0; i < elements_.size(); ++i)
    if (const State& state = elements_[i]; state && (i >= slots.size() || slots[i].id == ElementId()))
      eachWhole(*state, [&](ElementId) { missing.insert({nameOfPart(*state), i}); });
  Definition asKnown = *this;  // may name more for them: that is nobody's news
  for (const Element* e : strangers) {
    if (missing.empty()) return;
    const auto known = missing.find(nameOfPart(*asKnown.stateIn(document, *e, slots, at)));
    if (known == missing.end()) continue;
    while (slots.size() <= known->second) slots.appendOne({});
    slots.set(known->second, {e->id()});
    missing.erase(known);
  }
}

std::vector<int> Definition::Seen::bidFarewell(const Slots& now) {
  std::vector<int> empty;
  bool isAll = now.size() == slots.size(), stood = false;
  now.eachUnlike(slots, [&](int i) {
    if (now[i].id != ElementId() || i >= slots.size()) return void(isAll = false);
    empty.push_back(i);
    stood |= std::binary_search(standing.begin(), standing.end(), slots[i].id);
  });
  if (!isAll) return empty;
  if (stood) std::erase_if(standing, [&](ElementId id) { return !now.names(id) && slots.names(id); });
  slots = now;
  return empty;
}

class Definition::Comparison {  // of one place
public:
  Comparison(const Element& whole, const Shared<Definition>& definition, const Place& place)
      : document_(whole.document()),
        whole_(whole),
        definition_(definition),
        at_(place.at),
        seen_(place.seen),
        stood_(seen_.frame.isNear(at_.frame)) {}
  // False: that is not enough, all have to be compared.
  bool compareFew(std::optional<Slots>& others, const Slots& given, const std::vector<ElementId>& changed);
  void compareAll(Slots& slots);
  Shared<Definition> definition() { return newer_ ? Shared(std::move(*newer_)) : definition_; }
private:
  void look(const Slots& slots, int i);
  bool isFree(const Element& e) const {  // who is in no group or array follows what is changed here, as a party wall
    bool is = true;
    document_.overview<Repeated>().eachAround(e.id(), [&](const Element&) { is = false; });
    return is;
  }
  void compare(const Slots& slots, int place, const Element& e);
  void takeIn(const std::vector<ElementId>& standing, Slots& slots);
  void admit(const std::vector<ElementId>& coming, Slots& slots);
  void state(const Slots& slots, int place) {
    while (newer().size() <= place) newer().elements_.appendOne(nullptr);
    const Element& e = *document_.find(slots[place].id);
    newer().replace(place, newer().stateIn(document_, e, slots, at_));
  }
  bool wasSo(int place) const {
    const PagedList<State>& before = seen_.definition->elements_;
    return place < before.size() && before[place] == definition_->elements_[place];
  }
  Definition& newer() { return newer_ ? *newer_ : newer_.emplace(*definition_); }

  ADocument& document_;
  const Element& whole_;
  const Shared<Definition>& definition_;
  const Spot& at_;
  Seen& seen_;
  const bool stood_;
  bool isFilled_ = false;  // others name those that have come
  bool isMoved_ = false;   // something into another element
  std::optional<Definition> newer_;
};

void Definition::Comparison::compare(const Slots& slots, int i, const Element& e) {
  const State& state = definition_->elements_[i];
  if (!state || &e.getRuntimeClass() != &state->getRuntimeClass()) return;
  const auto [how, shared] = LikenessInPlace(e, *state, slots, at_);
  if (how == Stands::Elsewhere) return;
  const Owner<Element> wanted = definition_->placedAt(document_, i, slots, at_);
  const Alike* alike = Alike::find(e);
  // Where it was not as its definition and its place had it, somebody has edited it.
  const Owner<Element> there = wasSo(i) && !stood_ ? definition_->placedAt(document_, i, slots, at_.moved(seen_.frame))
                                                   : nullptr;
  bool isNews = false;
  std::vector<const Field*> unlike;
  for (const Field& f : e.getRuntimeClass().fields)
    if (f.bit & shared && !isNear(f, e, *wanted) && (stood_ || !holdsPlaces(f))) {  // else it has gone along
      unlike.push_back(&f);
      isNews |= wasSo(i) && (stood_ || !isNear(f, e, *there));
    }
  const bool isLike = !alike || alike->isLike(*wanted);
  isNews |= wasSo(i) && !isLike;
  if (isNews) this->state(slots, i);
  else if (!unlike.empty()) {
    isMoved_ |= std::ranges::any_of(unlike, [](const Field* f) { return f->role().carried; });
    const Following following = Following::of(e, *wanted, [&](const Element& other) { return isFree(other); });
    Element& writable = *document_.edit(e);
    for (const Field* f : unlike) f->type->swap(f->of(writable), f->of(*wanted));
    following.carryOut(document_);
    if (alike) writable.transform({});  // it has been put there: what it stands on does not hold it back
    const auto isMeasure = [](const Field* f) { return f->storage == StorageType::Double; };
    if (std::any_of(unlike.begin(), unlike.end(), isMeasure)) renewWholes(document_, e);
  }
  if (!isNews && !isLike) alike->becomeLike(*wanted);
}

void Definition::Comparison::look(const Slots& slots, int i) {
  const Element* e = document_.find(slots[i].id);
  if (!e) return;
  // Undo and files bring back what was alike already.
  const bool isSame = i < seen_.slots.size() && seen_.slots[i] == slots[i];
  const bool isKnown = !document_.isModifiable() || i >= definition_->elements_.size() ||
                       (stood_ && !isFilled_ && isSame && e->changedAt() == seen_.stamps[std::size_t(i)] && wasSo(i));
  if (!isKnown) compare(slots, i, *e);
  seen_.stamps[std::size_t(i)] = e->changedAt();
}

bool Definition::Comparison::compareFew(std::optional<Slots>& others, const Slots& given,
                                        const std::vector<ElementId>& changed) {
  if (!stood_ || given != seen_.slots) return false;
  std::vector<ElementId> coming;  // to stand in one of them
  for (const ElementId id : changed) {
    const Element* e = document_.find(id);
    const bool stands = e && standsIn(given, *e), isHere = given.names(id);
    if (isHere && !membersToCome(document_, e, given).empty()) return false;
    if (stands == std::binary_search(seen_.standing.begin(), seen_.standing.end(), id)) continue;
    if (!stands || isHere || isPart(*e)) return false;
    coming.push_back(id);
  }
  const auto isHere = [&](ElementId id) { return given.names(id) || std::ranges::find(coming, id) != coming.end(); };
  bool areAll = true;  // nothing else comes with them
  for (const ElementId id : coming)
    eachCandidate(
        *document_.find(id), [&](ElementId other) { return areAll && !isHere(other); },
        [&](const Element& other) { areAll = areAll && !standsAmong(other, isHere); });
  if (!areAll) return false;
  const int had = given.size();
  if (definition_->size() > had || !coming.empty()) {
    for (int i = had; i < definition_->size(); ++i)
      if (const State& state = definition_->elements_[i]; state && isPart(*state)) return false;
    if (!document_.isModifiable()) return false;
    others = given;
    admit(coming, *others);
  }
  const Slots& slots = others ? *others : given;
  for (const ElementId id : changed)
    if (const int i = slots.numberOf(id); i >= 0) look(slots, i);
  if (!definition_.isSameAs(seen_.definition))
    definition_->elements_.eachUnlike(seen_.definition->elements_, [&](int i) { look(slots, i); });
  return !isMoved_;
}

// Makes those that have come elsewhere, and gives slots to those that have come here.
void Definition::Comparison::admit(const std::vector<ElementId>& coming, Slots& slots) {
  const int had = slots.size();
  definition_->complete(document_, at_, slots, had);
  const int made = slots.size();
  for (const ElementId id : coming) slots.appendOne({id});
  document_.overview<Repeated>().enlist(whole_.id(), seen_.slots, slots);
  seen_.slots = slots;
  seen_.stamps.resize(std::size_t(slots.size()));
  std::vector<ElementId>& standing = seen_.standing;
  for (int i = had; i < slots.size(); ++i)
    if (const Element* e = document_.find(slots[i].id); e && standsIn(slots, *e))
      standing.insert(std::upper_bound(standing.begin(), standing.end(), e->id()), e->id());
  for (int i = made; i < slots.size(); ++i) state(slots, i);
}

void Definition::Comparison::compareAll(Slots& slots) {
  std::vector<ElementId> standing = standingIn(document_, slots);
  if (document_.isModifiable()) {
    const Slots given = slots;
    if (standing != seen_.standing) definition_->recognize(document_, standing, slots, at_);
    definition_->complete(document_, at_, slots, given.size());
    isFilled_ = !(slots == given);
  }
  seen_.stamps.resize(std::size_t(slots.size()));
  for (int i = 0; i < slots.size(); ++i) look(slots, i);
  if (isFilled_ || isMoved_) standing = standingIn(document_, slots);
  if (document_.isModifiable()) {
    for (int i = 0; i < slots.size(); ++i)
      if (slots[i].id != ElementId() && !document_.find(slots[i].id)) slots.set(i, {});  // an array has shrunk
    takeIn(standing, slots);
  }
  seen_.frame = at_.frame;
  seen_.standing = std::move(standing);
  document_.overview<Repeated>().enlist(whole_.id(), seen_.slots, slots);
  seen_.slots = slots;
  seen_.stamps.resize(std::size_t(slots.size()));
}

// What stands in the elements of this place belongs to them, as the members of its arrays do.
void Definition::Comparison::takeIn(const std::vector<ElementId>& standing, Slots& slots) {
  kvx::set<ElementId> coming;  // ascending: lines before the panels between them
  for (const ElementId id : standing)
    if (!slots.names(id)) coming.insert(id);
  for (const Slot& s : slots)
    for (const ElementId id : membersToCome(document_, document_.find(s.id), slots)) coming.insert(id);
  if (coming.empty()) return;
  while (newer_ && slots.size() < newer_->size()) slots.appendOne({});
  const int had = slots.size();
  for (const ElementId id : coming) slots.appendOne({id});
  kvx::set<int> changed;  // those that know their parts or members, and these
  for (int i = 0; i < slots.size(); ++i) {
    const Element* e = document_.find(slots[i].id);
    if (i >= had) {
      changed.insert(i);
      eachWhole(*e, [&](ElementId whole) {
        if (slots.names(whole)) changed.insert(slots.numberOf(whole));
      });
    } else if (const auto* whole = cast<Repeating>(e); whole && slots.nameAll(whole->getPlacedIds())) changed.insert(i);
  }
  for (const int i : changed) state(slots, i);
}

Definition::Conformed Definition::conform(const Element& whole, const Shared<Definition>& definition,
                                          const Place& place, const std::vector<ElementId>& changed) {
  place.seen.bidFarewell(place.slots);
  Comparison comparison(whole, definition, place);
  std::optional<Slots> others;
  if (!comparison.compareFew(others, place.slots, changed)) {
    if (!others) others = place.slots;
    comparison.compareAll(*others);
    if (*others == place.slots) others.reset();
  }
  place.seen.definition = comparison.definition();
  return {place.seen.definition, std::move(others)};
}

}  // namespace Vantrel::Engine
