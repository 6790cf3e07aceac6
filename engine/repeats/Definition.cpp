/*
 * Keeps what is repeated as a numbered list of states and turns it into elements in a place, and
 * back. States name one another by kFirstInner plus their number, and the slots of a place hold
 * the element for the same number. Levels and members of inner groups take numbers without
 * elements in the slots, so whoIs, nameLevel and nameInner translate between numbers and ids.
 * Reading goes through of and stateIn, making through complete and placedAt, and the two must undo
 * each other. Numbers have to stay as they are, so what goes leaves an empty state.
 */
#include "engine/repeats/Definition.h"
#include "engine/datums/Level.h"
#include "engine/document/names.h"
#include "engine/document/numbers.h"
#include "engine/document/occupy.h"
#include "engine/elements/fieldTypes.h"
#include "engine/placement/BesideOthers.h"
#include "engine/placement/EndOnLevel.h"
#include "engine/placement/OnStorey.h"
#include "engine/placement/upstairs.h"
#include "engine/repeats/OwnInEachPlace.h"
#include "engine/repeats/placing.h"
#include "engine/repeats/Repeating.h"
#include "runtime/storage/Archive.h"

namespace Vantrel::Engine {

// One of thousands is found, and goes, without a look at the others.
const ManyIds Slots::manyIds{
    [](const void* slots, ElementId id) { return static_cast<const Slots*>(slots)->names(id); },
    [](void* slots, ElementId id) { static_cast<Slots*>(slots)->forget(id); },
    [](const void* slots, const void* before, ReadId f) {
      // Tells only of slots that differ from those before, and passes over empty ones.
      static_cast<const Slots*>(slots)->eachNotIn(*static_cast<const Slots*>(before), [&](const Slot& s) {
        if (s.id != ElementId()) f(s.id);
      });
    }};

// The pointer leads into the given array and holds as long as that is not changed. Null if the
// place has no level of this number.
const OwnLevel* findOwnLevel(const Arr<OwnLevel>& levels, int number) {
  const auto own = std::ranges::find(levels, number, &OwnLevel::number);
  return own == levels.end() ? nullptr : &*own;
}

// Null where the place stands on no level. Callers take that as a sign to leave levels and heights
// alone.
static const Level* groundOf(const ADocument& document, const Spot& at) { return document.find<Level>(at.groundId); }

// The height counts from the ground level of the place, so that it means the same on another
// storey.
static State innerLevel(double height) {
  Owner<Element> made = classOf<InnerLevel>().create();
  static_cast<InnerLevel&>(*made).height = height;
  return State(made.relinquish());
}

Definition Definition::of(ADocument& document, const Slots& slots, const Spot& at) {
  Definition made;
  // Gives an inner level where the place has one of its own under this number, and an empty state
  // otherwise.
  const auto levelAt = [&](int number) -> State {  // they keep their numbers
    const OwnLevel* own = findOwnLevel(at.levels, number);
    const Level* level = own ? document.find<Level>(own->levelId) : nullptr;
    return level ? innerLevel(level->elevation - groundOf(document, at)->elevation) : nullptr;
  };
  while (made.size() < slots.size()) made.append(levelAt(made.size()));
  // The list is already as long as the slots. What stateIn appends on the way, as levels and inner
  // members, so gets numbers behind them and does not take that of an element still to come.
  for (int i = 0; i < slots.size(); ++i)
    if (const Element* e = document.find(slots[i].id)) made.elements_.set(i, made.stateIn(document, *e, slots, at));
  return made;
}

State Definition::stateIn(ADocument& document, const Element& e, const Slots& slots, const Spot& at) {
  const Level* ground = groundOf(document, at);
  // With a ground, levels are named by their number or height. Without one they go to nameInner,
  // which has no number for levels.
  const auto name = [&](ElementId id) {
    const Level* level = ground ? document.find<Level>(id) : nullptr;
    return level ? nameLevel(document, *level, slots, at) : nameInner(document, id, slots);
  };
  State state = stateOf(document, e, slots, *at.frame.inverse(), ground, name);
  // The earlier state is needed only where a level is missing, as it still tells which level was
  // meant. It must be of the same class for its links to be compared.
  const int i = lacksLevels(at) ? slots.numberOf(e.id()) : -1;
  const State known = i >= 0 && i < size() ? elements_[i] : nullptr;
  const bool isKnown = known && &known->getRuntimeClass() == &e.getRuntimeClass();
  const bool hasEnd = ground && EndOnLevel::levelOf(e) != ElementId();
  if (!isKnown && !hasEnd) return state;
  Owner<Element> copy = standIn(document, *state);
  if (isKnown) nameMissing(*copy, *known, at);
  if (hasEnd) raiseEnd(document, *copy, *copy, e, at, -1);
  return State(copy.relinquish());
}
// The way back from stateIn. There the missing levels are put right first and the end is lowered
// after, both with sign -1. Here the end is raised first and the heights follow, both with sign 1.
// If one of them changes, an element would drift whenever it is read and placed again.
Owner<Element> Definition::placedAt(ADocument& document, int i, const Slots& slots, const Spot& at) const {
  const auto who = [&](ElementId inner) { return whoIs(document, inner, slots, at); };
  const Level* ground = groundOf(document, at);
  Owner<Element> e = placed(document, *elements_[i], who, at.frame, ground);
  if (ground) raiseEnd(document, *e, *elements_[i], *e, at, 1);
  if (lacksLevels(at)) countFromStandIns(*e, *standIn(document, *elements_[i]), at, 1);
  return e;
}

// --- levels of its own

double Definition::getHeightOf(int level) const {
  // An entry that is not a level has the height 0, the same as the ground.
  const auto* known = cast<InnerLevel>(elements_[level].get());
  return known ? known->height : 0;
}

// Above the highest storey there is no level. The highest one that is there stands for it as well, and what counts from
// there is as much higher as the missing one lay above that. 0: it is there.
double Definition::getMissing(ElementId level, const Spot& at) const {
  // What is no inner number gets size(), which finds no level and so gives 0.
  const int number = isInner(level) && !isOwnMember(level) ? innerNumberOf(level) : size();
  const OwnLevel* own = number < size() ? findOwnLevel(at.levels, number) : nullptr;
  if (!own) return 0;
  const double height = getHeightOf(number);
  // If the ground itself stands for the level, its whole height above the ground is missing.
  if (own->levelId == at.groundId) return height;
  // Several numbers may share one level here, and the lowest of them is the one that is really
  // there. If 3 and 6 both have the same level and isStoreyBetween holds for them, 6 lacks 3 and 3
  // lacks 0.
  double lowest = height;
  for (const OwnLevel& other : at.levels)
    if (other.levelId == own->levelId && other.number < size() && isStoreyBetween(getHeightOf(other.number), height))
      lowest = std::min(lowest, getHeightOf(other.number));
  return height - lowest;
}
bool Definition::lacks(int level, const Spot& at) const { return getMissing(ElementId(kFirstInner + level), at) > 0; }
bool Definition::lacksLevels(const Spot& at) const {
  return std::ranges::any_of(at.levels, [&](const OwnLevel& own) { return lacks(own.number, at); });
}
// Like: a copy as the definition has it, which can be asked. Sign: here, or back there.
void Definition::countFromStandIns(Element& e, const Element& like, const Spot& at, double sign) const {
  const auto find = [&](ElementId id) {
    return isInner(id) && innerNumberOf(id) < size() ? elements_[innerNumberOf(id)].get() : nullptr;
  };
  // The level under the element is sought among the states, since getMissing asks by inner numbers
  // and the element in the place names real levels.
  riseInPlace(e, howStands(like, [](ElementId id) { return isInner(id); }),
              sign * getMissing(findLevelUnder(like, find), at));
  // First the missing heights are collected from like, then they are added to e in the same order.
  // That works only if both walks meet the heights alike. It also lets e and like be the same
  // element, as nothing is changed while it is still being asked.
  std::vector<double> missing;
  const auto ask = [&](ElementId level, double&) { missing.push_back(getMissing(level, at)); };
  const_cast<Element&>(like).eachHeight(ask);  // who only looks changes nothing
  OnStorey::eachTop(const_cast<Element&>(like), ask);
  // Runs on through both walks below, storeys and tops, just as the list was filled by both.
  std::size_t next = 0;
  const auto count = [&](ElementId, double& above) {
    if (next < missing.size()) above += sign * missing[next++];
  };
  e.eachHeight(count);
  OnStorey::eachTop(e, count);
}
// What is edited there names it again: else all others would be freed from theirs.
void Definition::nameMissing(Element& state, const Element& known, const Spot& at) const {
  // The real level that an inner number has in this place, or an invalid id.
  const auto levelOf = [&](ElementId id) {
    const OwnLevel* own = isInner(id) ? findOwnLevel(at.levels, innerNumberOf(id)) : nullptr;
    return own ? own->levelId : ElementId();
  };
  for (const Field& link : state.getRuntimeClass().links) {
    std::vector<ElementId> were;
    std::size_t count = 0, next = 0;
    link.eachId(known, [&](ElementId id) { were.push_back(id); });
    link.eachId(state, [&](ElementId) { ++count; });
    // Ids are compared by their position in the link. The modulo brings a second round over the
    // same ids back to the first position.
    link.type->mapIds(link.of(state), [&](ElementId id) {  // a value that others share is asked twice
      const std::size_t i = next++ % count;
      const ElementId was = i < were.size() ? were[i] : ElementId();
      // If the number 7 is missing here and the level of number 5 stands for it, reading the
      // element gives 5. As both lead to the same real level, it is still the 7 that was meant. If
      // the element was moved to another level, the new name stays.
      return getMissing(was, at) > 0 && levelOf(id) == levelOf(was) ? was : id;
    });
  }
  // Has to come after the names are restored, because the missing heights are looked up by them.
  countFromStandIns(state, state, at, -1);
}

// A brace reaches up to the next storey, which is higher here than where its level was named. Sign: up to that, or
// down.
void Definition::raiseEnd(const ADocument& document, Element& e, const Element& state, const Element& here,
                          const Spot& at, double sign) const {
  // The end is left alone unless both levels are found here, differ, and have inner numbers in the
  // state.
  const ElementId known = EndOnLevel::levelOf(state);
  const Level *own = document.find<Level>(here.levelId), *other = document.find<Level>(EndOnLevel::levelOf(here));
  if (!own || !other || own == other || !isInner(known) || !isInner(state.levelId)) return;
  const double height = other->elevation + getMissing(known, at) - own->elevation - getMissing(state.levelId, at),
               usual = getHeightOf(innerNumberOf(known)) - getHeightOf(innerNumberOf(state.levelId));
  if (std::abs(height - usual) <= geo::kEqual) return;
  auto& line = *static_cast<CurvePtr*>(e.getRuntimeClass().curve()->of(e));
  // The sign of the height tells whether the upper or the lower end is the one that reaches the
  // other level.
  const int end = EndOnLevel::endOf(*line, height > 0);
  const bool hangs = EndOnLevel::hangs(*here.getCurve(), end, own->elevation);
  line = EndOnLevel::raised(*line, end, sign * (height - usual), hangs);
}

ElementId Definition::nameLevel(const ADocument& document, const Level& level, const Slots& slots, const Spot& at) {
  // A level that merely stands for a missing one does not answer to that number, hence the check
  // for 0. The search relies on levels_ being ascending, as append leaves it.
  for (const OwnLevel& own : at.levels)
    if (const ElementId inner(kFirstInner + own.number);
        own.levelId == level.id() && std::ranges::binary_search(levels_, own.number) && getMissing(inner, at) == 0)
      return inner;
  // Otherwise a known level of the same height is taken, if this place has not already tied that
  // number to a level.
  const double height = level.elevation - groundOf(document, at)->elevation;
  for (const int number : levels_)
    if (std::abs(getHeightOf(number) - height) <= geo::kNear && !findOwnLevel(at.levels, number))
      return ElementId(kFirstInner + number);
  while (size() < slots.size()) append(nullptr);
  // A new level gets the next number behind the slots. The gap up to there was filled with empty
  // states so that no slot loses its number to it.
  append(innerLevel(height));
  return ElementId(kFirstInner + size() - 1);
}

Definition Definition::withLinesMoved(ADocument& document, double sign) const {
  return withEach(document, [&](Element& copy, const Element&) { moveLine(document, copy, sign); });
}

// --- members of the groups and arrays in a place

static const InnerMember* innerAt(const PagedList<State>& elements, int i) {
  // Null for a number beyond the end as well as for an entry of another sort.
  return i < elements.size() ? cast<InnerMember>(elements[i].get()) : nullptr;
}
// Such entries have a number so that others can name them, but complete makes no element for them.
bool Definition::isForInner(int i) const { return innerAt(elements_, i) || std::ranges::binary_search(levels_, i); }

void Definition::append(State state) {
  if (const auto* inner = cast<InnerMember>(state.get())) {
    // The whole must stand before its member in the list. So each step from a member to its whole
    // leads to a smaller number, and the recursion in whoIs comes to an end.
    const int whole = isInner(inner->wholeId) ? innerNumberOf(inner->wholeId) : -1;
    const bool isSound = whole >= 0 && whole < size() && inner->position >= 0 && inner->slot >= 0;
    // By whole, position and slot nameInner finds the number again and need not give a second one.
    if (isSound) innerOf_.insert({{whole, inner->position, inner->slot}, size()});
    else state = nullptr;  // the file is damaged
  }
  // Numbers only grow here, which keeps levels_ sorted for the binary searches.
  if (cast<InnerLevel>(state.get())) levels_.push_back(size());
  elements_.appendOne(std::move(state));
}

// Who stands for it there; invalid: nobody.
ElementId Definition::whoIs(const ADocument& document, ElementId inner, const Slots& slots, const Spot& at) const {
  // Levels of the place come first, then slots. For a member of an inner group its whole is found
  // in the same way, however deep, and then asked who has the seat. A whole that is not there
  // gives nobody.
  const int number = innerNumberOf(inner);
  if (const OwnLevel* own = findOwnLevel(at.levels, number)) return own->levelId;
  const InnerMember* member = innerAt(elements_, number);
  if (!member) return number < slots.size() ? slots[number].id : ElementId();
  const auto* whole = document.find<Repeating>(whoIs(document, member->wholeId, slots, at));
  return whole ? whole->findAt({member->position, member->slot}) : ElementId();
}

// What has thousands of users, as a level or a type, is nobody's member: so few are asked.
static bool canBeMember(const Element* e) {
  if (!e || cast<Level>(e)) return false;
  return e->canBeMoved() || e->getPlane() ||
         std::ranges::any_of(e->getRuntimeClass().links, [](const Field& f) { return f.role().carried; });
}

// By what number others name a member of a group or an array in this place, also of one in another. Invalid: by none.
ElementId Definition::nameInner(const ADocument& document, ElementId id, const Slots& slots, int most) {
  // The count limits how many wholes around wholes are climbed, and runs down with each step.
  if (most == 0 || !canBeMember(document.find(id))) return {};
  kvx::set<ElementId> wholes;
  // The wholes are gathered first, each once, and asked only after the walk over the users is
  // done.
  document.elements().eachUser(id, classOf<Repeating>(), [&](const Element& user, const Field& link) {
    if (link.role().gathers) wholes.insert(user.id());
  });
  for (const ElementId whole : wholes) {
    const int slot = slots.numberOf(whole);
    // A whole without a slot may itself be a member of a further group. Then it is named first,
    // which may append an entry of its own.
    const ElementId known = slot >= 0 ? ElementId(kFirstInner + slot) : nameInner(document, whole, slots, most - 1);
    const std::optional<Seat> seat = known != ElementId() ? document.at<Repeating>(whole).findSeat(id) : std::nullopt;
    if (!seat) continue;
    // The same seat of the same whole keeps the number it was given before.
    const auto there = innerOf_.find({innerNumberOf(known), seat->position, seat->slot});
    if (there != innerOf_.end()) return ElementId(kFirstInner + there->second);
    while (size() < slots.size()) append(nullptr);
    Owner<Element> made = classOf<InnerMember>().create();
    auto& inner = static_cast<InnerMember&>(*made);
    inner.wholeId = known, inner.position = seat->position, inner.slot = seat->slot;
    append(State(made.relinquish()));
    return ElementId(kFirstInner + size() - 1);
  }
  return {};
}

// --- places

// Makes those that a place has no slots for yet: it had so many. What a rule has made comes with its whole; a whole
// that is there already makes it itself.
void Definition::complete(ADocument& document, const Spot& at, Slots& slots, int had, const Slots* like) const {
  // Tells what must not be made here. A member of a whole that was here before is left out if it
  // is pinned or if that whole has no element here.
  const auto comesByItself = [&](const auto& self, const Element& state, int most) -> bool {
    bool does = false;
    eachWhole(state, [&](ElementId id) {
      const int whole = id.get_IntegerValue() - kFirstInner;
      does |= isInner(id) && whole < had && (state.pinned || slots[whole].id == ElementId());
    });
    // What is needed by its whole shares the fate of what it hangs on. If that is itself new the
    // question is passed on to it, at most eight times, so a ring cannot keep it going.
    if (state.getNeeded() == Needed::ByItsWhole && most > 0)  // as the handle of such a panel
      eachWholeOrShaped(state, [&](ElementId id) {
        const int whole = isInner(id) ? innerNumberOf(id) : size();
        if (whole < had) does |= !document.find(slots[whole].id);
        else if (whole < size() && elements_[whole]) does |= self(self, *elements_[whole], most - 1);
      });
    return does;
  };
  std::vector<int> made;
  // With like the old slots are gone through as well, since gaps may have to be filled. Without it
  // only those behind had are new.
  for (int i = like ? 0 : had; i < elements_.size(); ++i) {
    if (i == slots.size()) slots.appendOne({});
    // What the model place does not have stays away here, too.
    if (like && i < like->size() && (*like)[i].id == ElementId()) continue;
    const State& state = elements_[i];
    if (!state || isForInner(i) || slots[i].id != ElementId() || comesByItself(comesByItself, *state, 8)) continue;
    // New elements are first made bare and get their ids, and are filled in below. So states can
    // name one another in whatever order they stand.
    slots.set(i, {document.add(state->getRuntimeClass())->id()});
    made.push_back(i);
  }
  if (made.empty()) return;
  std::vector<bool> isWaiting(std::size_t(elements_.size()));
  for (const int i : made) isWaiting[std::size_t(i)] = true;
  const auto put = [&](const auto& self, int i) -> void {
    if (i >= size() || !isWaiting[std::size_t(i)]) return;
    // Cleared before the links are followed. Elements that name each other in a ring would
    // otherwise call put without end.
    isWaiting[std::size_t(i)] = false;
    const Element& state = *elements_[i];
    for (const Field& link : state.getRuntimeClass().links)
      link.eachId(state, [&](ElementId id) {  // in what it stands, and of whose members it names one, comes first
        if (isInner(id) && link.role().carried) self(self, innerNumberOf(id));
        // A name for a member of a group can be resolved only when the group has placed its
        // members. From groups within groups it climbs to the outermost, whose own number is then
        // put first.
        const InnerMember* inner = isInner(id) ? innerAt(elements_, innerNumberOf(id)) : nullptr;
        while (const InnerMember* outer = inner ? innerAt(elements_, innerNumberOf(inner->wholeId)) : nullptr)
          inner = outer;
        if (inner) self(self, innerNumberOf(inner->wholeId));
      });
    const Element& e = *document.find(slots[i].id);
    // The option that the new element got from the document outlives the swap of its fields.
    const ElementId option = e.designOptionId;
    const Owner<Element> wanted = placedAt(document, i, slots, at);
    if (option != ElementId()) wanted->designOptionId = option;
    e.getRuntimeClass().swapFields(*document.edit(e), *wanted);
    makeNameUnique(e);
    makeNumberUnique(e);
    // If the slots name the placed members they are filled from here. If one is not among them,
    // the whole places its members itself.
    if (const auto* whole = cast<Repeating>(&e); whole && !slots.nameAll(whole->getPlacedIds())) whole->placeMembers();
    if (had > 0) renewWholes(document, e);
  };
  for (const int i : made) put(put, i);
  for (const int i : made)  // beside whom it stood elsewhere, it does not stand here
    if (const auto* state = BesideOthers::find(*elements_[i]); state && !isInner(state->getNeighbour()))
      if (const Element* e = document.find(slots[i].id))
        BesideOthers::of(*document.edit(*e)).findNeighbours([](ElementId) { return false; });
}

// Nothing was there before, so had is 0 and the slots grow along with the list.
Slots Definition::place(ADocument& document, const Spot& at) const {
  Slots slots;
  complete(document, at, slots, 0);
  return slots;
}

// Keeps what the slots have, and makes what like has and they lack.
void Definition::fill(ADocument& document, const Spot& at, Slots& slots, const Slots& like) const {
  complete(document, at, slots, slots.size(), &like);
}

// Looks for members of a category that stand in something present here. The result holds inner
// numbers, not ids of the model, and is empty as soon as one member of that category is there.
Slots Definition::findLacking(ADocument& document, const Slots& slots, ElementId categoryId) const {
  const auto isHere = [&](ElementId id) {
    const int i = isInner(id) ? innerNumberOf(id) : slots.size();
    return i < slots.size() && slots[i].id != ElementId();
  };
  Slots lacking;
  for (int i = 0; i < std::min(slots.size(), size()); ++i) {
    const State& state = elements_[i];
    bool isCarried = false;
    if (state && !isForInner(i))
      for (const Field& link : state->getRuntimeClass().links)
        if (link.role().carried) link.eachId(*state, [&](ElementId id) { isCarried |= isHere(id); });
    const bool is = isCarried && standIn(document, *state)->getCategoryId() == categoryId;
    if (is && slots[i].id != ElementId()) return {};
    // Empty slots are appended, too, so that an index means the same in both lists.
    lacking.appendOne(is ? Slot{ElementId(kFirstInner + i)} : Slot());
  }
  return lacking;
}

void Definition::follow(ADocument& document, const Spot& at, Slots& slots, const Slots& like) const {
  std::vector<ElementId> left;
  for (int i = 0; i < slots.size(); ++i)
    if (slots[i].id != ElementId() && (i >= like.size() || like[i].id == ElementId())) {
      left.push_back(slots[i].id);
      slots.set(i, {});
    }
  removeHere(document, left);
  fill(document, at, slots, like);
}

// Whether what has this slot stands in something outside, though its definition says otherwise.
bool Definition::hasMoved(const ADocument& document, const Slots& slots, const Spot& at, int place) const {
  const State state = place < elements_.size() ? elements_[place] : nullptr;
  if (!state || state->getRuntimeClass().shapes.empty()) return false;
  const Element* e = document.find(slots[place].id);
  if (!e || &e->getRuntimeClass() != &state->getRuntimeClass()) return false;
  // Moved means: the state names something inner, but the element names neither what stands for
  // that here nor another member of this place.
  return std::ranges::any_of(state->getRuntimeClass().shapes, [&](const Field& f) {
    ElementId before, now;
    f.eachId(*state, [&](ElementId id) { before = id; });
    f.eachId(*e, [&](ElementId id) { now = id; });
    return isInner(before) && now != ElementId() && now != whoIs(document, before, slots, at) && !slots.names(now);
  });
}

std::vector<int> Definition::findMoved(const ADocument& document, const Slots& slots, const Spot& at) const {
  std::vector<int> moved;
  for (int i = 0; i < slots.size(); ++i)
    if (hasMoved(document, slots, at, i)) moved.push_back(i);
  return moved;
}

std::vector<int> Definition::findMoved(const ADocument& document, const Place& place,
                                       const std::vector<ElementId>& changed) const {
  // If the slots are others than when last seen, the list of changes does not tell enough, and
  // each slot is looked at.
  if (place.slots != place.seen.slots) return findMoved(document, place.slots, place.at);
  std::vector<int> moved;
  for (const ElementId id : changed)
    if (const int i = place.slots.numberOf(id); i >= 0 && hasMoved(document, place.slots, place.at, i))
      moved.push_back(i);
  return moved;
}

// Empty states are passed on as empty, so the numbers hold. Going through append also builds
// levels_ and the inner members anew.
Definition Definition::withEach(ADocument& document, FunctionRef<void(Element&, const Element&)> change) const {
  Definition changed;
  for (const State& state : elements_) {
    Owner<Element> copy = state ? standIn(document, *state) : nullptr;
    if (copy) change(*copy, *state);
    changed.append(State(copy.relinquish()));
  }
  return changed;
}
Definition Definition::carried(ADocument& document, const geo::Trf& by) const {
  return withEach(document, [&](Element& copy, const Element& state) {
    carry(copy, by, howStands(state, [](ElementId id) { return isInner(id); }));
  });
}

Shared<Definition> Definition::withoutDeleted(const Shared<Definition>& definition, const Place& place,
                                              FunctionRef<bool(int)> isElsewhere) {
  std::optional<Definition> left;
  // The definition is copied when the first state has to go. If none has, the very same shared one
  // comes back, and no other place need notice.
  for (const int i : place.seen.bidFarewell(place.slots))
    if (i < definition->size() && definition->elements_[i] && !definition->isForInner(i) && !isElsewhere(i)) {
      if (!left) left = *definition;
      left->replace(i, nullptr);
    }
  return left ? Shared(std::move(*left)) : definition;
}

// --- as the value of a field

void Definition::save(Writer& w) const {
  // An empty state is written as an empty name without fields. It must not be skipped, or the
  // numbers behind it would shift.
  w.put(std::uint32_t(elements_.size()));
  for (const State& state : elements_) {
    const Element* e = state.get();
    w.put(std::string_view(e ? e->getRuntimeClass().name : ""));
    if (!e) continue;
    w.put(std::uint32_t(e->getRuntimeClass().fields.size()));
    for (const Field& f : e->getRuntimeClass().fields) {
      // Each value is packed by itself and written with the name of its field, so that load can
      // step over a field that it does not know.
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
      // When a constructor throws, the destructor does not run. So the count is taken back here,
      // or this thread would stay one level too deep.
      if (++depth > 100)
        --depth, throw InvalidDataStreamException("The file is damaged: a value is nested too deeply.");
    }
    ~Level() { --depth; }
  } level;
  for (auto count = r.get<std::uint32_t>(); count > 0; --count) {
    const std::string_view name = r.text();
    const ARuntimeClass* c = name.empty() ? nullptr : ARuntimeClass::find(name);
    // For an unknown class nothing is made, but its fields are still read below, as the next state
    // begins behind them.
    Owner<Element> e = c && c->prototype ? c->create() : nullptr;
    if (!name.empty())
      for (auto fields = r.get<std::uint32_t>(); fields > 0; --fields) {
        const std::string_view field = r.text();
        Reader value(r.text());
        if (e)
          for (const Field& f : c->fields)
            if (field == f.name) f.type->read(f.of(*e), value);
      }
    // An unknown or empty one is appended as an empty state and keeps its number.
    made.append(State(e.relinquish()));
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
  // Sorted and without repeats, so that two lists can be compared directly and a state counts once
  // for an id, however often it names it.
  std::sort(ids.begin(), ids.end());
  ids.erase(std::unique(ids.begin(), ids.end()), ids.end());
  return ids;
}

void Definition::count(Names& names, const Element* state, int by) const {
  // The number is how many states name the id. At 0 the entry goes, as readIds tells of everything
  // that is left in the map.
  for (const ElementId id : namedBy(state))
    if ((names[id] += by) == 0) names.erase(id);
}

void Definition::replace(int place, State state) {
  // Counts are adjusted before the state is exchanged, while the old one can still be read. The
  // new map is a copy, because copies of this definition may share the old one. If both states
  // name the same, it can stay.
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
  // Counted on the first question and kept. After that replace keeps it up to date.
  if (!names_) {
    Names all;
    for (const State& state : elements_) count(all, state.get(), 1);
    names_ = std::make_shared<Names>(std::move(all));
  }
  for (const auto& [id, times] : *names_) f(id);
}

// Unlike readIds it can tell of an id several times, since the caller chooses by state and link.
void Definition::eachId(FunctionRef<bool(const Element&, const Field&)> isSuch, ReadId f) const {
  for (const State& state : elements_)
    if (state)
      for (const Field& link : state->getRuntimeClass().links)
        if (isSuch(*state, link))
          link.eachId(*state, [&](ElementId id) {
            if (!isInner(id)) f(seenFromOutside(id));
          });
}

// An element that would die with what has gone leaves an empty place.
void Definition::mapIds(MapId f) {
  // Inner numbers stay as they are. Other ids are turned into what the model knows before f is
  // asked, and back again after.
  const auto now = [&](ElementId id) { return isInner(id) ? id : seenFromInside(f(seenFromOutside(id))); };
  // Dropped at once, so that replace need not adjust it for each state. The next readIds counts
  // anew.
  names_ = nullptr;
  for (int i = 0; i < elements_.size(); ++i) {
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
        // One lost id in a link that dies with it is enough to empty the place, whatever the other
        // links name.
        dies |= mapped == ElementId() && link.role().dies;
        return mapped;
      });
    replace(i, dies ? nullptr : State(mapped.relinquish()));
  }
}

bool operator==(const Definition& a, const Definition& b) {
  bool same = a.elements_.size() == b.elements_.size();
  // Compares only the entries that are not the same state. The walk cannot be stopped, so after
  // the first difference the rest is passed over.
  a.elements_.eachUnlike(b.elements_, [&](int i) {
    if (!same) return;
    const Element *x = a.elements_[i].get(), *y = b.elements_[i].get();
    same = x && y && &x->getRuntimeClass() == &y->getRuntimeClass() && x->getRuntimeClass().differences(*x, *y) == 0;
  });
  return same;
}

}  // namespace Vantrel::Engine
