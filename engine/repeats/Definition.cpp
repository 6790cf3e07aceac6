#include "engine/repeats/Definition.h"
#include <cstring>
#include <unordered_map>
#include "engine/document/names.h"
#include "engine/document/numbers.h"
#include "engine/geometry/curve.h"
#include "engine/hosts/Insert.h"
#include "engine/repeats/Repeated.h"
#include "engine/repeats/Repeating.h"
#include "runtime/storage/Archive.h"

namespace Vantrel::Engine {

Slots slotsFor(const std::vector<ElementId>& ids) {
  Slots slots;
  for (ElementId id : ids) slots.appendOne({id});
  return slots;
}
std::vector<ElementId> idsIn(const Slots& slots) {
  std::vector<ElementId> ids;
  for (const Slot& s : slots)
    if (s.id != ElementId()) ids.push_back(s.id);
  return ids;
}

// --- elements that stand nowhere

// In a definition, links from one of its elements to another name that by its number.
static constexpr int kFirstInner = 2'000'000'000;
static bool isInner(ElementId id) { return id.get_IntegerValue() >= kFirstInner; }
// An array in a group has a definition of its own, whose elements may name others of the group, as doors do their wall.
// There these have numbers below its own: further below for each definition in between.
static constexpr int kStep = 100'000'000, kFirstOuter = kFirstInner - 9 * kStep;
static bool isNumber(ElementId id) { return id.get_IntegerValue() >= kFirstOuter; }
static ElementId seenFromOutside(ElementId id) { return isNumber(id) ? ElementId(id.get_IntegerValue() + kStep) : id; }
static ElementId seenFromInside(ElementId id) { return isNumber(id) ? ElementId(id.get_IntegerValue() - kStep) : id; }
// A group or an array in a place has members of its own, wherever that is. So its state only says that there are some.
static const ElementId kOwnMember(INT32_MAX);
bool isOwnMember(ElementId id) { return id == kOwnMember; }
static ElementId placeOf(ElementId inner, const Slots& slots) {  // who stands for it there; invalid: nobody
  if (isOwnMember(inner)) return inner;
  const int number = inner.get_IntegerValue() - kFirstInner;
  return number < slots.size() ? slots[number].id : ElementId();
}

class Numbers {                                 // of the elements in a place
  std::vector<std::pair<ElementId, int>> all_;  // ascending
  auto behind(ElementId id) const {
    return std::lower_bound(all_.begin(), all_.end(), id, [](const auto& one, ElementId i) { return one.first < i; });
  }
public:
  explicit Numbers(const Slots& slots) {
    all_.reserve(std::size_t(slots.size()));
    for (int i = 0; i < slots.size(); ++i)
      if (slots[i].id != ElementId()) all_.emplace_back(slots[i].id, i);
    std::sort(all_.begin(), all_.end());
  }
  int of(ElementId id) const {  // -1: it is none of them
    const auto known = behind(id);
    return known != all_.end() && known->first == id ? known->second : -1;
  }
  bool has(ElementId id) const { return of(id) >= 0; }
  void add(ElementId id, int number) { all_.insert(behind(id), {id, number}); }
  void keepThoseIn(const Slots& slots) {
    std::erase_if(all_, [&](const auto& one) { return slots[one.second].id != one.first; });
  }
};

// A copy of an element that can be moved and changed, and touches nobody.
static Owner<Element> standIn(ADocument& document, const Element& e) {
  Owner<Element> made = document.sample(e.getRuntimeClass());
  const Owner<Element> copy = ARuntimeClass::copyOf(e);
  e.getRuntimeClass().swapFields(*made, *copy);
  return made;
}

template<class F> static void eachWhole(const Element& e, F f) {  // of which it is a part, as a panel of its grid
  for (const Field& link : e.getRuntimeClass().uses)
    if (link.traits.link == Link::PartOf) link.eachId(e, f);
}

// InAnother, PartOfAnother: of the same place. Elsewhere: in something that is not repeated.
enum class Stands { Free, InAnother, PartOfAnother, Elsewhere };
static Stands standing(const Element& e, FunctionRef<bool(ElementId)> isHere) {
  Stands how = Stands::Free;
  eachWhole(e, [&](ElementId id) {
    if (isHere(id)) how = Stands::PartOfAnother;
  });
  if (how != Stands::Free && !e.hasOwnPlace()) return how;
  for (const Field& f : e.getRuntimeClass().shapes)
    f.eachId(e, [&](ElementId id) { how = isHere(id) ? Stands::InAnother : Stands::Elsewhere; });
  return how == Stands::InAnother && e.hasOwnPlace() ? Stands::Free : how;
}

static void carry(Element& e, const geo::Trf& by, Stands how) {
  if (how == Stands::PartOfAnother) return;
  if (how != Stands::InAnother) {
    if (e.canBeMoved()) e.transform(by);
  } else if (cast<Insert>(&e) && by.mirrors()) static_cast<Insert&>(e).mirrorWithHost();
}

static std::shared_ptr<const Element> stateOf(ADocument& document, const Element& e, const Numbers& numbers,
                                              const geo::Trf& back) {
  Owner<Element> state = standIn(document, e);
  carry(*state, back, standing(e, [&](ElementId id) { return numbers.has(id); }));
  // Those of a group or an array in this place are its own, unless they all stand here, too.
  const auto* whole = cast<Repeating>(&e);
  std::vector<ElementId> members = whole ? whole->getPlacedIds() : std::vector<ElementId>();
  if (std::ranges::all_of(members, [&](ElementId id) { return numbers.has(id); })) members = {};
  std::sort(members.begin(), members.end());
  for (const Field& f : e.getRuntimeClass().links)
    f.type->mapIds(f.of(*state), [&](ElementId id) {
      if (std::binary_search(members.begin(), members.end(), id)) return kOwnMember;
      if (const int number = numbers.of(id); number >= 0) return ElementId(kFirstInner + number);
      return f.role().lostInCopies ? ElementId() : id;
    });
  return std::shared_ptr<const Element>(state.relinquish());
}

// They arrange their parts.
static void renewWholes(ADocument& document, const Element& part) {
  eachWhole(part, [&](ElementId id) {
    if (const Element* whole = document.find(id)) *document.edit(*whole);
  });
}

// As that state would stand here.
static Owner<Element> placed(ADocument& document, const Element& state, const Slots& slots, const geo::Trf& frame) {
  Owner<Element> e = standIn(document, state);
  for (const Field& f : state.getRuntimeClass().links)
    f.type->mapIds(f.of(*e), [&](ElementId id) { return isInner(id) ? placeOf(id, slots) : id; });
  carry(*e, frame, standing(state, [](ElementId id) { return isInner(id); }));
  return e;
}

// --- definitions

Definition Definition::of(ADocument& document, const Slots& slots, const geo::Trf& frame) {
  Definition made;
  const Numbers numbers(slots);
  const geo::Trf back = *frame.inverse();
  for (const Slot& s : slots) {
    const Element* e = document.find(s.id);
    made.elements_.append(e ? stateOf(document, *e, numbers, back) : nullptr);
  }
  return made;
}

static bool standHere(const std::vector<ElementId>& ids, const Numbers& numbers) {
  return !ids.empty() && std::ranges::all_of(ids, [&](ElementId id) { return numbers.has(id); });
}

// Makes those that a place has no slots for yet: it had so many. What a rule has made comes with its whole; a whole
// that is there already makes it itself.
void Definition::complete(ADocument& document, const geo::Trf& frame, Slots& slots, int had, const Slots* like) const {
  const auto comesByItself = [&](const Element& state) {
    bool does = false;
    eachWhole(state, [&](ElementId id) {
      const int whole = id.get_IntegerValue() - kFirstInner;
      does |= isInner(id) && whole < had && (state.pinned || slots[whole].id == ElementId());
    });
    return does;
  };
  std::vector<int> made;
  for (int i = like ? 0 : had; i < int(elements_.size()); ++i) {
    if (i == slots.size()) slots.appendOne({});
    if (like && i < like->size() && (*like)[i].id == ElementId()) continue;
    const auto& state = elements_[std::size_t(i)];
    if (!state || slots[i].id != ElementId() || comesByItself(*state)) continue;
    slots[i].id = document.add(state->getRuntimeClass())->id();
    made.push_back(i);
  }
  for (int i : made) {
    const Element& state = *elements_[std::size_t(i)];
    const Element& e = *document.find(slots[i].id);
    const ElementId option = e.designOptionId;
    const Owner<Element> wanted = placed(document, state, slots, frame);
    if (option != ElementId()) wanted->designOptionId = option;
    e.getRuntimeClass().swapFields(*document.edit(e), *wanted);
    makeNameUnique(e);
    makeNumberUnique(e);
    if (const auto* whole = cast<Repeating>(&e); whole && !standHere(whole->getPlacedIds(), Numbers(slots)))
      whole->placeMembers();
    if (had > 0) renewWholes(document, e);
  }
}

Slots Definition::place(ADocument& document, const geo::Trf& frame) const {
  Slots slots;
  complete(document, frame, slots, 0);
  return slots;
}

void Definition::fill(ADocument& document, const geo::Trf& frame, Slots& slots, const Slots& like) const {
  complete(document, frame, slots, slots.size(), &like);
}

// Whether what has this slot stands in something outside, though its definition says otherwise.
bool Definition::hasMoved(const ADocument& document, const Slots& slots, int place,
                          FunctionRef<bool(ElementId)> isHere) const {
  const States::State state = std::size_t(place) < elements_.size() ? elements_[std::size_t(place)] : nullptr;
  if (!state || state->getRuntimeClass().shapes.empty()) return false;
  const Element* e = document.find(slots[place].id);
  if (!e || &e->getRuntimeClass() != &state->getRuntimeClass()) return false;
  return std::ranges::any_of(state->getRuntimeClass().shapes, [&](const Field& f) {
    ElementId before, now;
    f.eachId(*state, [&](ElementId id) { before = id; });
    f.eachId(*e, [&](ElementId id) { now = id; });
    return isInner(before) && now != ElementId() && now != placeOf(before, slots) && !isHere(now);
  });
}

std::vector<int> Definition::findMoved(const ADocument& document, const Slots& slots) const {
  std::vector<int> moved;
  std::optional<Numbers> numbers;
  const auto isHere = [&](ElementId id) {
    if (!numbers) numbers.emplace(slots);
    return numbers->has(id);
  };
  for (int i = 0; i < slots.size(); ++i)
    if (hasMoved(document, slots, i, isHere)) moved.push_back(i);
  return moved;
}

std::vector<int> Definition::findMoved(const ADocument& document, const Place& place,
                                       const std::vector<ElementId>& changed) const {
  const Numbers* numbers = place.seen.numbersOf(place.slots);
  if (!numbers) return findMoved(document, place.slots);
  std::vector<int> moved;
  const auto isHere = [&](ElementId id) { return numbers->has(id); };
  for (const ElementId id : changed)
    if (const int i = numbers->of(id); i >= 0 && hasMoved(document, place.slots, i, isHere)) moved.push_back(i);
  return moved;
}

Definition Definition::carried(ADocument& document, const geo::Trf& by) const {
  Definition moved;
  for (std::size_t i = 0; i < elements_.size(); ++i) {
    const States::State& state = elements_[i];
    Owner<Element> e = state ? standIn(document, *state) : nullptr;
    if (e) carry(*e, by, standing(*state, [](ElementId id) { return isInner(id); }));
    moved.elements_.append(States::State(e.relinquish()));
  }
  return moved;
}

Shared<Definition> Definition::withoutDeleted(const Shared<Definition>& definition, const Place& place) {
  std::optional<Definition> left;
  for (const int i : place.seen.bidFarewell(place.slots))
    if (i < definition->size() && definition->elements_[std::size_t(i)]) {
      if (!left) left = *definition;
      left->replace(std::size_t(i), nullptr);
    }
  return left ? Shared(std::move(*left)) : definition;
}

// What a place and its definition share. Marks, records, phases and lists of members are each element's own. A part
// goes where its whole goes. While it is pinned there, a rule measures it, in each place anew: so it is shared who
// does.
static FieldSet sharedFields(const Element& e, bool isPart, bool isPinned) {
  const ARuntimeClass& c = e.getRuntimeClass();
  FieldSet shared = c.shaping & ~c.bitOf(&Element::designOptionId);
  const bool isWhole = cast<Repeating>(&e);  // what it consists of is its own
  const bool isHeld = !c.places.empty() && !e.canBeMoved();
  for (const Field& f : c.fields) {
    if (f.type->storage == StorageType::String && c.loud & f.bit) shared |= f.bit;  // what a note says
    if (f.type->holdsIds && (isWhole || !f.isId())) shared &= ~f.bit;
    const bool isMeasure = f.type->storage == StorageType::Double && (isPinned || isHeld);
    if (isPart && (isMeasure || f.type->holdsCurve || f.traits.placed != Placed::None)) shared &= ~f.bit;
  }
  if (isPart) shared |= c.bitOf(&Element::pinned);
  return shared;
}

// Closer than anybody could see: two definitions may hold an element, and what one leaves off the other would correct.
static bool isNear(const Field& f, const Element& a, const Element& b) {
  if (f.equal(a, b)) return true;
  const void *x = f.of(a), *y = f.of(b);
  if (f.type->storage == StorageType::Double) {
    const double off = *static_cast<const double*>(x) - *static_cast<const double*>(y);
    return std::abs(f.traits.placed == Placed::Angle ? std::remainder(off, 2 * geo::kPi) : off) <= geo::kEqual;
  }
  if (f.type == &fieldType<XYZ>())
    return geo::near(geo::toVec(*static_cast<const XYZ*>(x)), geo::toVec(*static_cast<const XYZ*>(y)), geo::kEqual);
  if (!f.type->isCurve) return false;
  const auto &first = *static_cast<const CurvePtr*>(x), &second = *static_cast<const CurvePtr*>(y);
  if (!first || !second || first->kind() != second->kind() || !first->isBound() || !second->isBound()) return false;
  const auto middle = [](const geo::Curve& c) { return c.at((c.start() + c.end()) / 2).point; };
  const auto same = [](geo::Vec a, geo::Vec b) { return geo::near(a, b, geo::kEqual); };
  return same(first->from(), second->from()) && same(first->to(), second->to()) &&
         same(middle(*first), middle(*second));
}

// What stands in these, as doors do in walls, and their parts.
static std::vector<ElementId> standingIn(const ADocument& document, const Slots& slots) {
  std::vector<ElementId> all;
  for (const Slot& s : slots)
    document.elements().eachUser(s.id, &LinkRole::carried,
                                 [&](const Element& user, const Field&) { all.push_back(user.id()); });
  std::sort(all.begin(), all.end());  // lines come before the panels between them
  return all;
}

// Of an array in a place, some of whose members have slots there: those that have none yet, as it has grown.
static std::vector<ElementId> membersToCome(const ADocument& document, const Element* e, const Numbers& numbers) {
  const auto* whole = cast<Repeating>(e);
  std::vector<ElementId> ids = whole ? whole->getPlacedIds() : std::vector<ElementId>();
  const auto isHere = [&](ElementId id) { return numbers.has(id); };
  if (std::ranges::none_of(ids, isHere)) return {};
  std::erase_if(ids, [&](ElementId id) {
    const Element* member = document.find(id);
    return isHere(id) || !member || member->groupId != ElementId();
  });
  return ids;
}

static bool standsInOneOf(const Numbers& numbers, const Element& e) {
  bool stands = false;
  for (const Field& link : e.getRuntimeClass().uses)
    if (link.role().carried) link.eachId(e, [&](ElementId in) { stands |= numbers.has(in); });
  return stands;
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
    if (f.bit & telling && f.type->storage != StorageType::Double && !f.type->holdsCurve &&
        f.traits.placed == Placed::None)
      f.type->write(f.of(state), name);
  return std::move(name.bytes());
}

// Rules make parts in each place by themselves: those that the definition knows from another place get their slots.
void Definition::recognize(ADocument& document, const std::vector<ElementId>& standing, Slots& slots) const {
  Numbers numbers(slots);
  std::vector<const Element*> strangers;
  for (ElementId id : standing)
    if (const Element* e = document.find(id); !numbers.has(id))
      eachWhole(*e, [&](ElementId) { strangers.push_back(e); });
  if (strangers.empty()) return;
  std::unordered_map<std::string, int> missing;
  for (int i = 0; i < int(elements_.size()); ++i)
    if (const auto& state = elements_[std::size_t(i)]; state && (i >= slots.size() || slots[i].id == ElementId()))
      eachWhole(*state, [&](ElementId) { missing.insert({nameOfPart(*state), i}); });
  for (const Element* e : strangers) {
    if (missing.empty()) return;
    const auto known = missing.find(nameOfPart(*stateOf(document, *e, numbers, {})));
    if (known == missing.end()) continue;
    while (slots.size() <= known->second) slots.appendOne({});
    slots[known->second].id = e->id();
    numbers.add(e->id(), known->second);
    missing.erase(known);
  }
}

Numbers* Definition::Seen::numbersOf(const Slots& now) {
  static_assert(std::has_unique_object_representations_v<Slot>);  // so their bytes tell, many at once
  if (now.size() != slots.size() || std::memcmp(now.begin(), slots.begin(), sizeof(Slot) * now.size()) != 0)
    return nullptr;
  if (!numbers) numbers = std::make_shared<Numbers>(slots);
  return numbers.get();
}

bool Definition::Seen::has(ElementId id) { return numbersOf(slots)->has(id); }

std::vector<int> Definition::Seen::bidFarewell(const Slots& now) {
  std::vector<int> empty;
  if (numbersOf(now)) return empty;
  bool isAll = now.size() == slots.size();
  std::vector<ElementId> gone;
  for (int i = 0; i < std::min(now.size(), slots.size()); ++i) {
    if (now[i] == slots[i]) continue;
    if (now[i].id == ElementId()) empty.push_back(i), gone.push_back(slots[i].id);
    else isAll = false;
  }
  if (!isAll) return empty;
  std::sort(gone.begin(), gone.end());
  std::erase_if(standing, [&](ElementId id) { return std::binary_search(gone.begin(), gone.end(), id); });
  for (const int i : empty) slots[i].id = {};
  if (numbers) numbers->keepThoseIn(slots);
  return empty;
}

class Definition::Comparison {  // of one place
public:
  Comparison(const Element& whole, const Shared<Definition>& definition, const Place& place)
      : document_(whole.document()),
        whole_(whole),
        definition_(definition),
        frame_(place.frame),
        seen_(place.seen),
        stood_(seen_.frame.isNear(frame_)) {}
  // False: that is not enough, all have to be compared.
  bool compareFew(std::optional<Slots>& others, const Slots& given, const std::vector<ElementId>& changed);
  void compareAll(Slots& slots);
  Shared<Definition> definition() { return newer_ ? Shared(std::move(*newer_)) : definition_; }
private:
  void look(const Slots& slots, int place);
  void compare(const Slots& slots, std::size_t place, const Element& e);
  void takeIn(const std::vector<ElementId>& standing, Slots& slots);
  void admit(const std::vector<ElementId>& coming, Slots& slots);
  void state(const Slots& slots, int place) {
    while (newer().size() <= place) newer().elements_.append(nullptr);
    const Element& e = *document_.find(slots[place].id);
    newer().replace(std::size_t(place), stateOf(document_, e, *numbers_, *frame_.inverse()));
  }
  void number(const Slots& slots) {
    if (!numbers_) numbers_ = std::make_shared<Numbers>(slots);
  }
  bool wasSo(std::size_t place) const {
    const States& before = seen_.definition->elements_;
    return place < before.size() && before[place] == definition_->elements_[place];
  }
  Definition& newer() { return newer_ ? *newer_ : newer_.emplace(*definition_); }

  ADocument& document_;
  const Element& whole_;
  const Shared<Definition>& definition_;
  const geo::Trf& frame_;
  Seen& seen_;
  const bool stood_;
  bool isFilled_ = false;  // others name those that have come
  bool isMoved_ = false;   // something into another element
  std::optional<Definition> newer_;
  std::shared_ptr<Numbers> numbers_;
};

void Definition::Comparison::compare(const Slots& slots, std::size_t i, const Element& e) {
  const States::State& state = definition_->elements_[i];
  if (!state || &e.getRuntimeClass() != &state->getRuntimeClass()) return;
  number(slots);
  const Stands how = Engine::standing(e, [&](ElementId id) { return numbers_->has(id); });
  if (how == Stands::Elsewhere) return;
  const Owner<Element> wanted = placed(document_, *state, slots, frame_);
  const FieldSet shared = sharedFields(e, how == Stands::PartOfAnother, e.pinned && state->pinned);
  // Where it was not as its definition and its place had it, somebody has edited it.
  const Owner<Element> there = wasSo(i) && !stood_ ? placed(document_, *state, slots, seen_.frame) : nullptr;
  bool isNews = false;
  std::vector<const Field*> unlike;
  for (const Field& f : e.getRuntimeClass().fields)
    if (f.bit & shared && !isNear(f, e, *wanted)) {
      unlike.push_back(&f);
      isNews |= wasSo(i) && (stood_ || !isNear(f, e, *there));
    }
  const auto *whole = cast<Repeating>(&e), *other = cast<Repeating>(wanted.ptr());
  const bool repeatsLike = !whole || whole->repeatsLike(*other);
  isNews |= wasSo(i) && !repeatsLike;
  if (isNews) this->state(slots, int(i));
  else if (!unlike.empty()) {
    isMoved_ |= std::ranges::any_of(unlike, [](const Field* f) { return f->role().carried; });
    Element& writable = *document_.edit(e);
    for (const Field* f : unlike) f->type->swap(f->of(writable), f->of(*wanted));
    const auto isMeasure = [](const Field* f) { return f->type->storage == StorageType::Double; };
    if (std::any_of(unlike.begin(), unlike.end(), isMeasure)) renewWholes(document_, e);
  }
  if (!isNews && !repeatsLike) whole->repeatLike(*other);
}

void Definition::Comparison::look(const Slots& slots, int place) {
  const Element* e = document_.find(slots[place].id);
  if (!e) return;
  // Undo and files bring back what was alike already.
  const auto i = std::size_t(place);
  const bool isSame = place < seen_.slots.size() && seen_.slots[place] == slots[place];
  const bool isKnown = !document_.isModifiable() || i >= definition_->elements_.size() ||
                       (stood_ && !isFilled_ && isSame && e->changedAt() == seen_.stamps[i] && wasSo(i));
  if (!isKnown) compare(slots, i, *e);
  seen_.stamps[i] = e->changedAt();
}

bool Definition::Comparison::compareFew(std::optional<Slots>& others, const Slots& given,
                                        const std::vector<ElementId>& changed) {
  const Numbers* numbers = stood_ ? seen_.numbersOf(given) : nullptr;
  if (!numbers) return false;
  std::vector<ElementId> coming;  // to stand in one of them
  for (const ElementId id : changed) {
    const Element* e = document_.find(id);
    const bool stands = e && standsInOneOf(*numbers, *e), isHere = numbers->has(id);
    if (isHere && !membersToCome(document_, e, *numbers).empty()) return false;
    if (stands == std::binary_search(seen_.standing.begin(), seen_.standing.end(), id)) continue;
    if (!stands || isHere || isPart(*e)) return false;
    coming.push_back(id);
  }
  numbers_ = seen_.numbers;
  const int had = given.size();
  if (definition_->size() > had || !coming.empty()) {
    for (int i = had; i < definition_->size(); ++i)
      if (const States::State& state = definition_->elements_[std::size_t(i)]; state && isPart(*state)) return false;
    if (!document_.isModifiable()) return false;
    others = given;
    admit(coming, *others);
  }
  const Slots& slots = others ? *others : given;
  for (const ElementId id : changed)
    if (const int place = numbers->of(id); place >= 0) look(slots, place);
  if (!definition_.isSameAs(seen_.definition))
    definition_->elements_.eachUnlike(seen_.definition->elements_, [&](std::size_t i) { look(slots, int(i)); });
  return !isMoved_;
}

// Makes those that have come elsewhere, and gives slots to those that have come here.
void Definition::Comparison::admit(const std::vector<ElementId>& coming, Slots& slots) {
  const int had = slots.size();
  definition_->complete(document_, frame_, slots, had);
  const int made = slots.size();
  for (const ElementId id : coming) slots.appendOne({id});
  for (int i = had; i < slots.size(); ++i) {
    seen_.slots.appendOne(slots[i]);
    seen_.stamps.push_back(0);
    if (slots[i].id == ElementId()) continue;
    numbers_->add(slots[i].id, i);
    document_.overview<Repeated>().enlist(whole_.id(), slots[i].id);
  }
  std::vector<ElementId>& standing = seen_.standing;
  for (int i = had; i < slots.size(); ++i)
    if (const Element* e = document_.find(slots[i].id); e && standsInOneOf(*numbers_, *e))
      standing.insert(std::upper_bound(standing.begin(), standing.end(), e->id()), e->id());
  for (int i = made; i < slots.size(); ++i) state(slots, i);
}

void Definition::Comparison::compareAll(Slots& slots) {
  std::vector<ElementId> standing = standingIn(document_, slots);
  if (document_.isModifiable()) {
    const Slots given = slots;
    if (standing != seen_.standing) definition_->recognize(document_, standing, slots);
    definition_->complete(document_, frame_, slots, given.size());
    isFilled_ = !(slots == given);
  }
  numbers_ = nullptr;
  seen_.stamps.resize(std::size_t(slots.size()));
  for (int i = 0; i < slots.size(); ++i) look(slots, i);
  if (isFilled_ || isMoved_) standing = standingIn(document_, slots);
  if (document_.isModifiable()) {
    for (Slot& s : slots)
      if (s.id != ElementId() && !document_.find(s.id)) s.id = {}, numbers_ = nullptr;  // an array has shrunk
    takeIn(standing, slots);
  }
  seen_.frame = frame_;
  seen_.standing = std::move(standing);
  document_.overview<Repeated>().enlist(whole_.id(), seen_.slots, slots);
  seen_.slots = slots;
  seen_.stamps.resize(std::size_t(slots.size()));
  seen_.numbers = std::move(numbers_);
}

// What stands in the elements of this place belongs to them, as the members of its arrays do.
void Definition::Comparison::takeIn(const std::vector<ElementId>& standing, Slots& slots) {
  number(slots);
  kvx::set<ElementId> coming;  // ascending: lines before the panels between them
  for (const ElementId id : standing)
    if (!numbers_->has(id)) coming.insert(id);
  for (const Slot& s : slots)
    for (const ElementId id : membersToCome(document_, document_.find(s.id), *numbers_)) coming.insert(id);
  if (coming.empty()) return;
  const int had = slots.size();
  for (const ElementId id : coming) slots.appendOne({id});
  numbers_ = std::make_shared<Numbers>(slots);
  kvx::set<int> changed;  // those that know their parts or members, and these
  for (int i = 0; i < slots.size(); ++i) {
    const Element* e = document_.find(slots[i].id);
    if (i >= had) {
      changed.insert(i);
      eachWhole(*e, [&](ElementId whole) {
        if (numbers_->has(whole)) changed.insert(numbers_->of(whole));
      });
    } else if (const auto* whole = cast<Repeating>(e); whole && standHere(whole->getPlacedIds(), *numbers_))
      changed.insert(i);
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

// --- as the value of a field

void Definition::save(Writer& w) const {
  w.put(std::uint32_t(elements_.size()));
  for (std::size_t i = 0; i < elements_.size(); ++i) {
    const Element* e = elements_[i].get();
    w.put(std::string_view(e ? e->getRuntimeClass().name : ""));
    if (!e) continue;
    w.put(std::uint32_t(e->getRuntimeClass().fields.size()));
    for (const Field& f : e->getRuntimeClass().fields) {
      Writer value;
      f.type->write(f.of(*e), value);
      w.put(std::string_view(f.name));
      w.put(std::string_view(value.bytes()));
    }
  }
}

Definition Definition::load(Reader& r) {
  Definition made;
  static thread_local int depth = 0;  // an array may be repeated itself, but no file leads us down without end
  const struct Level {
    Level() {
      if (++depth > 100)
        --depth, throw InvalidDataStreamException("The file is damaged: a value is nested too deeply.");
    }
    ~Level() { --depth; }
  } level;
  for (auto count = r.get<std::uint32_t>(); count > 0; --count) {
    const std::string_view name = r.text();
    const ARuntimeClass* c = name.empty() ? nullptr : ARuntimeClass::find(name);
    Owner<Element> e = c && c->prototype ? c->create() : nullptr;
    if (!name.empty())
      for (auto fields = r.get<std::uint32_t>(); fields > 0; --fields) {
        const std::string_view field = r.text();
        Reader value(r.text());
        if (e)
          for (const Field& f : c->fields)
            if (field == f.name) f.type->read(f.of(*e), value);
      }
    made.elements_.append(States::State(e.relinquish()));
  }
  return made;
}

// Those that it names in the model, ascending.
static std::vector<ElementId> namedBy(const Element* state) {
  std::vector<ElementId> ids;
  if (state)
    for (const Field& link : state->getRuntimeClass().links)
      link.eachId(*state, [&](ElementId id) {
        if (!isInner(id)) ids.push_back(seenFromOutside(id));
      });
  std::sort(ids.begin(), ids.end());
  ids.erase(std::unique(ids.begin(), ids.end()), ids.end());
  return ids;
}

void Definition::count(Names& names, const Element* state, int by) const {
  for (const ElementId id : namedBy(state))
    if ((names[id] += by) == 0) names.erase(id);
}

void Definition::replace(std::size_t place, States::State state) {
  if (const Element* before = elements_[place].get(); names_ && namedBy(before) != namedBy(state.get())) {
    Names now = *names_;
    count(now, before, -1);
    count(now, state.get(), 1);
    names_ = std::make_shared<Names>(std::move(now));
  }
  elements_.set(place, std::move(state));
}

// Thousands of walls are of one type and on one level: it is not named for each of them.
void Definition::readIds(ReadId f) const {
  if (!names_) {
    Names all;
    for (std::size_t i = 0; i < elements_.size(); ++i) count(all, elements_[i].get(), 1);
    names_ = std::make_shared<Names>(std::move(all));
  }
  for (const auto& [id, times] : *names_) f(id);
}

// An element that would die with what has gone leaves an empty place.
void Definition::mapIds(MapId f) {
  const auto now = [&](ElementId id) { return isInner(id) ? id : seenFromInside(f(seenFromOutside(id))); };
  names_ = nullptr;
  for (std::size_t i = 0; i < elements_.size(); ++i) {
    const Element* e = elements_[i].get();
    if (!e) continue;
    bool dies = false, changes = false;
    for (const Field& link : e->getRuntimeClass().links)
      link.eachId(*e, [&](ElementId id) { changes |= now(id) != id; });
    if (!changes) continue;
    Owner<Element> mapped = ARuntimeClass::copyOf(*e);
    for (const Field& link : e->getRuntimeClass().links)
      link.type->mapIds(link.of(*mapped), [&](ElementId id) {
        const ElementId mapped = now(id);
        dies |= mapped == ElementId() && link.role().dies;
        return mapped;
      });
    replace(i, dies ? nullptr : States::State(mapped.relinquish()));
  }
}

bool operator==(const Definition& a, const Definition& b) {
  bool same = a.elements_.size() == b.elements_.size();
  a.elements_.eachUnlike(b.elements_, [&](std::size_t i) {
    if (!same) return;
    const Element *x = a.elements_[i].get(), *y = b.elements_[i].get();
    same = x && y && &x->getRuntimeClass() == &y->getRuntimeClass() && x->getRuntimeClass().differences(*x, *y) == 0;
  });
  return same;
}

}  // namespace Vantrel::Engine
