#include "engine/repeats/Definition.h"
#include <array>
#include <unordered_map>
#include "engine/document/names.h"
#include "engine/document/numbers.h"
#include "engine/geometry/curve.h"
#include "engine/hosts/Insert.h"
#include "engine/repeats/Recent.h"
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
static ElementId placeOf(ElementId inner, const Slots& slots) {  // who stands for it there; invalid: nobody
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
  // A group or an array in this place gets members of its own wherever it is placed, unless they all stand here, too.
  const auto* whole = cast<Repeating>(&e);
  std::vector<ElementId> members = whole ? whole->getPlacedIds() : std::vector<ElementId>();
  if (std::ranges::all_of(members, [&](ElementId id) { return numbers.has(id); })) members = {};
  std::sort(members.begin(), members.end());
  for (const Field& f : e.getRuntimeClass().links)
    f.type->mapIds(f.of(*state), [&](ElementId id) {
      if (std::binary_search(members.begin(), members.end(), id)) return ElementId();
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
    made.elements_.push_back(e ? stateOf(document, *e, numbers, back) : nullptr);
  }
  return made;
}

static bool standHere(const std::vector<ElementId>& ids, const Slots& slots) {
  const Numbers numbers(slots);
  return !ids.empty() && std::ranges::all_of(ids, [&](ElementId id) { return numbers.has(id); });
}

// Makes those that a place has no slots for yet: it had so many. What a rule has made comes with its whole; a whole
// that is there already makes it itself.
void Definition::complete(ADocument& document, const geo::Trf& frame, Slots& slots, int had) const {
  const auto comesByItself = [&](const Element& state) {
    bool does = false;
    eachWhole(state, [&](ElementId id) {
      const int whole = id.get_IntegerValue() - kFirstInner;
      does |= isInner(id) && whole < had && (state.pinned || slots[whole].id == ElementId());
    });
    return does;
  };
  std::vector<int> made;
  for (int i = had; i < int(elements_.size()); ++i) {
    if (i == slots.size()) slots.appendOne({});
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
    if (const auto* whole = cast<Repeating>(&e); whole && !standHere(whole->getPlacedIds(), slots))
      whole->placeMembers();
    if (had > 0) renewWholes(document, e);
  }
}

Slots Definition::place(ADocument& document, const geo::Trf& frame) const {
  Slots slots;
  complete(document, frame, slots, 0);
  return slots;
}

std::vector<int> Definition::findMoved(const ADocument& document, const Slots& slots) const {
  std::vector<int> moved;
  std::optional<Numbers> numbers;
  const auto isHere = [&](ElementId id) {
    if (!numbers) numbers.emplace(slots);
    return numbers->has(id);
  };
  for (int i = 0; i < std::min(slots.size(), int(elements_.size())); ++i) {
    const auto& state = elements_[std::size_t(i)];
    if (!state || state->getRuntimeClass().shapes.empty()) continue;
    const Element* e = document.find(slots[i].id);
    if (!e || &e->getRuntimeClass() != &state->getRuntimeClass()) continue;
    for (const Field& f : state->getRuntimeClass().shapes) {
      ElementId before, now;
      f.eachId(*state, [&](ElementId id) { before = id; });
      f.eachId(*e, [&](ElementId id) { now = id; });
      if (!isInner(before) || now == ElementId() || now == placeOf(before, slots) || isHere(now)) continue;
      moved.push_back(i);
      break;
    }
  }
  return moved;
}

Definition Definition::carried(ADocument& document, const geo::Trf& by) const {
  Definition moved;
  for (const auto& state : elements_) {
    Owner<Element> e = state ? standIn(document, *state) : nullptr;
    if (e) carry(*e, by, standing(*state, [](ElementId id) { return isInner(id); }));
    moved.elements_.emplace_back(e.relinquish());
  }
  return moved;
}

Shared<Definition> Definition::withoutDeleted(const Shared<Definition>& definition, const Slots& slots,
                                              const Seen& seen) {
  std::optional<Definition> left;
  for (std::size_t i = 0; i < std::min(seen.there.size(), definition->elements_.size()); ++i)
    if (seen.there[i] && slots[int(i)].id == ElementId() && definition->elements_[i]) {
      if (!left) left = *definition;
      left->elements_[i] = nullptr;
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

// Whether the same stand in the elements of a place as before, if only these have changed since.
static bool standsAsBefore(const ADocument& document, const std::vector<ElementId>& changed, const Numbers& numbers,
                           const std::vector<ElementId>& standing) {
  const auto stood = [&](ElementId id) { return std::binary_search(standing.begin(), standing.end(), id); };
  const auto isSame = [&](ElementId id) {
    const Element* e = document.find(id);
    bool stands = false, same = true;
    if (e)
      for (const Field& link : e->getRuntimeClass().links)
        if (link.role().carried) link.eachId(*e, [&](ElementId in) { stands |= numbers.has(in); });
    if (e && numbers.has(id))
      document.elements().eachUser(id, &LinkRole::carried,
                                   [&](const Element& user, const Field&) { same &= stood(user.id()); });
    return same && stands == stood(id);
  };
  return std::ranges::all_of(changed, isSame);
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

Shared<Definition> Definition::conform(ADocument& document, const Shared<Definition>& definition, Slots& slots,
                                       const geo::Trf& frame, Seen& seen) {
  const Recent& recent = document.overview<Recent>();
  const std::size_t moment = recent.now();
  const bool stood = seen.frame.isNear(frame);
  const auto& before = seen.definition->elements_;
  const auto wasSo = [&](std::size_t i) { return i < before.size() && before[i] == definition->elements_[i]; };
  bool isMoved = false;  // something into another element
  std::optional<Definition> newer;
  std::shared_ptr<const Numbers> numbers;
  const auto number = [&] {
    if (!numbers) numbers = std::make_shared<Numbers>(slots);
  };
  // As a rule few have changed: nobody asks all others again what stands in them.
  std::optional<std::vector<ElementId>> changed;
  if (slots == seen.slots) {
    numbers = seen.numbers;
    changed = recent.since(seen.moment, std::size_t(slots.size()) + 16);
    if (changed) number();
    if (changed && !standsAsBefore(document, *changed, *numbers, seen.standing)) changed.reset();
  }
  const auto compare = [&](std::size_t i, const Element& e) {
    const auto& state = definition->elements_[i];
    if (!state || &e.getRuntimeClass() != &state->getRuntimeClass()) return;
    number();
    const auto isHere = [&](ElementId id) { return numbers->has(id); };
    const Stands how = Engine::standing(e, isHere);
    if (how == Stands::Elsewhere) return;
    const Owner<Element> wanted = placed(document, *state, slots, frame);
    const FieldSet shared = sharedFields(e, how == Stands::PartOfAnother, e.pinned && state->pinned);
    // Where it was not as its definition and its place had it, somebody has edited it.
    const Owner<Element> there = wasSo(i) && !stood ? placed(document, *state, slots, seen.frame) : nullptr;
    bool isNews = false;
    std::vector<const Field*> unlike;
    for (const Field& f : e.getRuntimeClass().fields)
      if (f.bit & shared && !isNear(f, e, *wanted)) {
        unlike.push_back(&f);
        isNews |= wasSo(i) && (stood || !isNear(f, e, *there));
      }
    if (isNews) {
      if (!newer) newer = *definition;
      newer->elements_[i] = stateOf(document, e, *numbers, *frame.inverse());
    } else if (!unlike.empty()) {
      isMoved |= std::ranges::any_of(unlike, [](const Field* f) { return f->role().carried; });
      Element& writable = *document.edit(e);
      for (const Field* f : unlike) f->type->swap(f->of(writable), f->of(*wanted));
      const auto isMeasure = [](const Field* f) { return f->type->storage == StorageType::Double; };
      if (std::any_of(unlike.begin(), unlike.end(), isMeasure)) renewWholes(document, e);
    }
  };
  std::vector<ElementId> standing = changed ? seen.standing : standingIn(document, slots);
  const Slots given = slots;
  if (document.isModifiable()) {
    const int had = slots.size();
    if (standing != seen.standing) definition->recognize(document, standing, slots);
    definition->complete(document, frame, slots, had);
  }
  const bool isFilled = !(slots == given);  // others name those that have come
  if (isFilled) numbers = nullptr;
  std::uint64_t newest = 0;
  for (int i = 0; i < slots.size(); ++i)
    if (const Element* e = document.find(slots[i].id)) {
      // Undo and files bring back what was alike already.
      const std::size_t place = std::size_t(i);
      const bool isKnown = !document.isModifiable() || place >= definition->elements_.size() ||
                           (stood && !isFilled && e->changedAt() <= seen.newest && wasSo(place));
      if (!isKnown) compare(place, *e);
      newest = std::max(newest, e->changedAt());
    }
  if (isFilled || isMoved) standing = standingIn(document, slots);
  if (document.isModifiable() && standing != seen.standing) {
    const auto all = std::make_shared<Numbers>(slots);
    numbers = all;
    kvx::set<int> wholes;  // which know their parts
    for (ElementId id : standing) {
      if (numbers->has(id)) continue;
      all->add(id, slots.size());
      slots.appendOne({id});
      if (!newer) newer = *definition;
      const Element& e = *document.find(id);
      newer->elements_.push_back(stateOf(document, e, *numbers, *frame.inverse()));
      eachWhole(e, [&](ElementId whole) {
        if (numbers->has(whole)) wholes.insert(numbers->of(whole));
      });
    }
    for (int i : wholes)
      newer->elements_[std::size_t(i)] = stateOf(document, *document.find(slots[i].id), *numbers, *frame.inverse());
  }
  const Shared<Definition> now = newer ? Shared(std::move(*newer)) : definition;
  std::vector<bool> there;
  for (const Slot& s : slots) there.push_back(s.id != ElementId());
  seen = {now, frame, newest, std::move(standing), std::move(there), slots, std::move(numbers), moment};
  return now;
}

// --- as the value of a field

void Definition::save(Writer& w) const {
  w.put(std::uint32_t(elements_.size()));
  for (const auto& e : elements_) {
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
    made.elements_.emplace_back(e.relinquish());
  }
  return made;
}

// Thousands of walls are of one type and on one level: it is not named for each of them.
void Definition::readIds(ReadId f) const {
  std::array<ElementId, 64> lately{};
  for (const auto& e : elements_)
    if (e)
      for (const Field& link : e->getRuntimeClass().links)
        link.eachId(*e, [&](ElementId id) {
          if (isInner(id)) return;
          const ElementId seen = seenFromOutside(id);
          if (ElementId& last = lately[std::uint32_t(seen.get_IntegerValue()) % lately.size()]; last != seen)
            f(last = seen);
        });
}

// An element that would die with what has gone leaves an empty place.
void Definition::mapIds(MapId f) {
  const auto now = [&](ElementId id) { return isInner(id) ? id : seenFromInside(f(seenFromOutside(id))); };
  for (auto& e : elements_) {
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
    e = dies ? nullptr : std::shared_ptr<const Element>(mapped.relinquish());
  }
}

bool operator==(const Definition& a, const Definition& b) {
  return std::equal(a.elements_.begin(), a.elements_.end(), b.elements_.begin(), b.elements_.end(),
                    [](const auto& x, const auto& y) {
                      if (x == y || !x || !y) return x == y;
                      const ARuntimeClass& c = x->getRuntimeClass();
                      return &c == &y->getRuntimeClass() && c.differences(*x, *y) == 0;
                    });
}

}  // namespace Vantrel::Engine
