// Makes a place and its definition alike: see repeats.md.
#include <map>
#include <unordered_map>
#include "engine/connectors/Connector.h"
#include "engine/document/names.h"
#include "engine/geometry/curve.h"
#include "engine/hosts/Insert.h"
#include "engine/placement/AtEdge.h"
#include "engine/placement/Companions.h"
#include "engine/placement/Following.h"
#include "engine/repeats/LikenessInPlace.h"
#include "engine/repeats/Neighbourhood.h"
#include "engine/repeats/OwnInEachPlace.h"
#include "engine/repeats/placing.h"
#include "engine/repeats/Repeated.h"
#include "engine/repeats/Repeating.h"
#include "engine/repeats/standing.h"
#include "runtime/storage/Archive.h"

namespace Vantrel::Engine {

// The first point of an element that is not where it is wanted: where it was to be, and where it is now. None: it is
// there.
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
  const auto find = [&](int i) {  // null: it is gone, or has no place of its own
    const Element* e = i >= 0 && i < size() && elements_[i] ? document.find(place.slots[i].id) : nullptr;
    return e && !e->getRuntimeClass().places.empty() ? e : nullptr;
  };
  const auto at = [&](int i, const geo::Trf& frame) {
    Owner<Element> wanted = placedAt(document, i, place.slots, place.at.moved(frame));
    const Element& here = *document.find(place.slots[i].id);
    OwnAffairs own = Neighbourhood(document).affairsOf(here, place.slots);
    own.ends = {};
    own.keep(*wanted, here);  // who stands on a floor has not moved when that has
    return wanted;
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
    const FieldSet shared = like.shared & ~chosenFields(*e);  // a finish says nothing of places
    for (const Field& f : e->getRuntimeClass().fields)
      if (wanted && f.bit & shared && !holdsPlaces(f) && !isNear(f, *e, *wanted)) return {};
  }
  return step;
}

static FieldSet placesOf(const Element& e) {
  FieldSet all = 0;
  for (const Field& f : e.getRuntimeClass().places) all |= f.bit;
  return all;
}

// By this name, an element of a place finds the slot that the definition has for it. Of a part, as the panel of a
// curtain wall, it holds what tells that from all other parts, whatever it is made of and wherever it lies. Of all
// else, it holds the class, and to what it belongs: several may have that name.
static std::string nameOf(const Element& state) {
  const ARuntimeClass& c = state.getRuntimeClass();
  const bool isOfAWhole = isPart(state);
  const FieldSet telling = c.shaping & ~c.bitOf(&Element::typeId) & ~c.bitOf(&Element::designOptionId);
  Writer name;
  name.put(std::string_view(c.name));
  for (const Field& f : c.fields)
    if (isOfAWhole ? f.bit & telling && f.storage != StorageType::Double && !f.type->holdsCurve &&
                         f.traits.placed == Placed::None
                   : f.isId() && f.role().carried)
      f.type->write(f.of(state), name);
  return std::move(name.bytes());
}

Definition::Seen Definition::Seen::same() const {
  Seen copy;
  copy.definition = definition;
  copy.frame = frame;
  copy.stamps = stamps;
  copy.standing = standing;
  copy.slots = slots;
  return copy;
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
  Comparison(const Element& whole, const Shared<Definition>& definition, const Place& place,
             const std::vector<ElementId>& changed)
      : document_(whole.document()),
        whole_(whole),
        definition_(definition),
        at_(place.at),
        seen_(place.seen),
        changed_(changed),
        stood_(seen_.frame.isNear(at_.frame)) {}
  // Looks at what has changed alone. False: that is not enough, all members have to be compared.
  bool compareFew(std::optional<Slots>& others, const Slots& given, const std::vector<ElementId>& changed);
  void compareAll(Slots& slots);
  Shared<Definition> definition() { return newer_ ? Shared(std::move(*newer_)) : definition_; }
private:
  // Between a member and the definition. All members are compared before the first is written to: until then it can be
  // seen how they meet their neighbours.
  struct Difference {
    int slot;
    const Element* element;
    Owner<Element> wanted;             // the member as the definition would have it here
    std::vector<const Field*> unlike;  // that it has to take over from there
    bool isNews;                       // somebody has edited it here, and the definition learns that
    bool isLike;                       // see Alike
    OwnAffairs own;
  };
  void look(const Slots& slots, int i);
  bool isFree(const Element& e) const {  // who is in no group or array follows what is changed here, as a party wall
    bool is = true;
    document_.overview<Repeated>().eachAround(e.id(), [&](const Element&) { is = false; });
    return is;
  }
  void compare(const Slots& slots, int place, const Element& e);
  void compareWithInserts(const Slots& slots, int place, const Element& e);
  void settle(const Slots& slots);
  void settle(const Slots& slots, const Difference& d);
  void bringAlong(const Slots& slots, const std::map<int, geo::Trf>& moved);
  bool isLetGo(int i, const Element& e) const;
  void settleOutlines(const Slots& slots, const std::vector<Difference>& differences);
  std::vector<int> outlineOf(const Slots& slots, ElementId sketch) const;
  void redraw(const Slots& slots, const std::vector<int>& outline);
  double shiftOf(const Slots& slots, const Element& e);
  void takeIn(const std::vector<ElementId>& standing, Slots& slots);
  void admit(const std::vector<ElementId>& coming, Slots& slots);
  void state(const Slots& slots, int place, const OwnAffairs& own = {});
  State stateOf(Definition& in, const Slots& slots, const Element& e, const OwnAffairs& own = {}, int place = -1);
  void recognize(const std::vector<ElementId>& standing, Slots& slots);
  State stateBefore(int place) const {  // when this place was last compared; null: it was not there
    const PagedList<State>& before = seen_.definition->elements_;
    const State state = place < before.size() ? before[place] : nullptr;
    const State& now = definition_->elements_[place];
    return state && now && &state->getRuntimeClass() == &now->getRuntimeClass() ? state : nullptr;
  }
  // Whether nobody has touched a member since it was last compared.
  bool isUntouched(const Slots& slots, int i, const Element& e) const {
    return i < seen_.slots.size() && seen_.slots[i] == slots[i] && e.changedAt() == seen_.stamps[std::size_t(i)];
  }
  OwnAffairs affairsOf(const Slots& slots, const Element& e, ElementId concerned);
  Definition& newer() { return newer_ ? *newer_ : newer_.emplace(*definition_); }

  ADocument& document_;
  const Element& whole_;
  const Shared<Definition>& definition_;
  const Spot& at_;
  Seen& seen_;
  const kvx::set<ElementId> changed_;  // or a neighbour outside
  const bool stood_;
  bool isFilled_ = false;  // others name those that have come
  bool isMoved_ = false;   // something into another element
  std::optional<Definition> newer_;
  std::vector<Difference> differences_;
  kvx::set<int> compared_;              // slots, since it was last settled
  std::map<ElementId, double> shifts_;  // of hosts
};

// Concerned: who is to be looked at when one of these neighbours changes.
OwnAffairs Definition::Comparison::affairsOf(const Slots& slots, const Element& e, ElementId concerned) {
  // What a member has from neighbours outside. These are watched from now on, for the member itself or a door in it.
  OwnAffairs own = Neighbourhood(document_).affairsOf(e, slots);
  for (const ElementId id : own.neighbours) document_.overview<Repeated>().watch(id, whole_.id(), concerned);
  return own;
}

// How much farther from the start of its wall a door lies here than the definition says: that wall may begin elsewhere
// in each place, at the facade that is there, and the door stays where it is.
double Definition::Comparison::shiftOf(const Slots& slots, const Element& e) {
  const auto* insert = cast<Insert>(&e);
  const int host = insert ? slots.numberOf(insert->hostId) : -1;
  const State state = host >= 0 && host < definition_->size() ? definition_->elements_[host] : nullptr;
  const Element* wall = state ? document_.find(insert->hostId) : nullptr;
  const CurvePtr line = wall ? wall->getCurve() : CurvePtr();
  if (!line || line->kind() != geo::Curve::Kind::line) return 0;
  const bool isOwn = affairsOf(slots, *wall, e.id()).ends[0];
  const auto [known, isNew] = shifts_.try_emplace(wall->id());
  if (!isNew || !isOwn) return known->second;
  const Owner<Element> there = definition_->placedAt(document_, host, slots, at_);
  if (const CurvePtr wanted = there->getCurve();
      wanted && &there->getRuntimeClass() == &wall->getRuntimeClass()) {  // along the line on which it is going to be
    const geo::Curve& along = isUntouched(slots, host, *wall) ? *wanted : *line;
    known->second = dot(wanted->from() - line->from(), unit(along.to() - along.from()));
  }
  return known->second;
}

// Finds out who leads in each field in which a member differs from the definition. If it also differs from what this
// place had when it was last compared, somebody has edited it here: that is news, and goes to the definition. Else the
// definition has changed, and the member follows. Where a field was edited in two places, the one leads that is
// compared first.
void Definition::Comparison::compare(const Slots& slots, int i, const Element& e) {
  const State& state = definition_->elements_[i];
  if (!state || &e.getRuntimeClass() != &state->getRuntimeClass()) return;
  auto [how, shared] = LikenessInPlace(e, *state, slots, at_);
  if (how == Stands::Elsewhere) return;
  if (isLetGo(i, e)) shared |= BesideOthers::find(e)->getFollowing();
  else if (Neighbourhood(document_).followsOutside(e, slots)) affairsOf(slots, e, e.id());
  Owner<Element> wanted = definition_->placedAt(document_, i, slots, at_);
  keepHeightsNear(*wanted, e);
  const double shift = shiftOf(slots, e);
  if (shift != 0) static_cast<Insert&>(*wanted).along += shift;
  const Alike* alike = Alike::find(e);
  if (alike) alike->lieLikeThis(*wanted);
  const bool isLike = !alike || alike->isLike(*wanted);
  keepOwnValues(*wanted, e, [&](ElementId id) { return slots.names(id); });
  const auto differs = [&, &shared = shared](const Field& f) { return f.bit & shared && !isNear(f, e, *wanted); };
  const std::vector<Field>& fields = e.getRuntimeClass().fields;
  if (isLike && std::ranges::none_of(fields, differs)) return;
  const State before = stateBefore(i);
  const bool isSame = before == state;
  // As it was wanted before the definition changed, and before this place went elsewhere.
  const Owner<Element> were[]{
      before && !isSame ? seen_.definition->placedAt(document_, i, slots, at_) : nullptr,
      before && !stood_ ? seen_.definition->placedAt(document_, i, slots, at_.moved(seen_.frame)) : nullptr};
  const OwnAffairs own = affairsOf(slots, e, e.id());
  for (Element* each : {wanted.ptr(), were[0].ptr(), were[1].ptr()})
    if (each) {
      own.keep(*each, e);
      if (alike) alike->lieLikeThis(*each);
      if (shift != 0 && each != wanted.ptr()) static_cast<Insert*>(each)->along += shift;
      keepHeightsNear(*each, e);
    }
  const Repeated& repeated = document_.overview<Repeated>();
  // What it had from a neighbour that has gone is no edit, either.
  const bool isUntouched = stood_ ? this->isUntouched(slots, i, e) || repeated.isBereft(whole_.id(), e.id())
                                  : repeated.wasBeside(whole_.id(), e.id());  // it has gone away from there
  const auto isEdited = [&](const Field& f) {
    if (!before || isUntouched || (!isSame && (holdsPlaces(f) || !isNear(f, *before, *state)))) return false;
    return std::ranges::none_of(were, [&](const Owner<Element>& was) { return was && isNear(f, e, *was); });
  };
  const bool hasStayed = AtEdge::is(e) && were[1] && alike && alike->isLike(*were[1]);  // as its place went elsewhere
  bool isNews = !isLike && isSame && !hasStayed;
  std::vector<const Field*> unlike;
  for (const Field& f : fields)
    if (differs(f) && (stood_ || !holdsPlaces(f))) {  // else it has gone along
      if (isEdited(f)) isNews = true;
      else unlike.push_back(&f);
    }
  if (isNews || !isLike || !unlike.empty())
    differences_.push_back({i, &e, std::move(wanted), std::move(unlike), isNews, isLike, own});
}

// Writes what differs: into the member, with all that follows it, or into the definition.
void Definition::Comparison::settle(const Slots& slots, const Difference& d) {
  const Element& e = *d.element;
  const Alike* alike = Alike::find(e);
  if (!d.unlike.empty()) {
    isMoved_ |= std::ranges::any_of(d.unlike, [](const Field* f) { return f->role().carried; });
    const Following following = Following::of(e, *d.wanted, d.own.ends,
                                              [&](const Element& other) { return isFree(other); });
    Element& writable = *document_.edit(e);
    for (const Field* f : d.unlike) f->type->swap(f->of(writable), f->of(*d.wanted));
    following.carryOut(document_);
    if (alike) writable.transform({});  // it has been put there: what it stands on does not hold it back
    const auto isMeasure = [](const Field* f) { return f->storage == StorageType::Double; };
    if (std::ranges::any_of(d.unlike, isMeasure)) renewWholes(document_, e);
  }
  if (d.isNews) state(slots, d.slot, d.own);
  else if (!d.isLike) alike->becomeLike(*d.wanted);
}
void Definition::Comparison::settle(const Slots& slots) {
  const std::vector<Difference> differences = std::exchange(differences_, {});
  std::map<int, geo::Trf> moved;  // somebody has done that here
  for (const Difference& d : differences)
    if (document_.find(slots[d.slot].id) == d.element) {
      settle(slots, d);
      if (const auto move = d.isNews ? findMove(*definition_->elements_[d.slot], *newer().elements_[d.slot])
                                     : std::nullopt)
        moved.emplace(d.slot, geo::Trf::move(move->second - move->first));
      if (document_.find(slots[d.slot].id)) seen_.stamps[std::size_t(d.slot)] = d.element->changedAt();
    }
  if (!moved.empty()) bringAlong(slots, moved);
  settleOutlines(slots, differences);
  compared_ = {};
  shifts_.clear();
}

// What a member carries in other places alone, as a column its footing on the lowest storey, goes along there.
void Definition::Comparison::bringAlong(const Slots& slots, const std::map<int, geo::Trf>& moved) {
  for (int i = 0; i < std::min(slots.size(), definition_->size()); ++i) {
    const State& state = slots[i].id == ElementId() ? definition_->elements_[i] : nullptr;
    if (!state || definition_->isForInner(i)) continue;
    for (const Field& link : state->getRuntimeClass().links)
      link.eachId(*state, [&](ElementId id) {
        const auto by = link.role().carried && isInner(id) ? moved.find(innerNumberOf(id)) : moved.end();
        if (by == moved.end()) return;
        Owner<Element> copy = standIn(document_, *state);
        if (!copy->hasOwnPlace()) return;
        copy->transform(by->second);
        newer().replace(i, State(copy.relinquish()));
      });
  }
}

// Whether that side of a floor goes with no wall any more, or that of a mesh with no edge, as somebody has moved it
// away from there in another place.
bool Definition::Comparison::isLetGo(int i, const Element& e) const {
  const State before = BesideOthers::is(e) ? stateBefore(i) : nullptr;
  return before && BesideOthers::find(*definition_->elements_[i])->getNeighbour() == ElementId() &&
         (AtEdge::is(*before) || document_.find(BesideOthers::find(*before)->getNeighbour()));
}
// The slots of all sides that a floor or a mesh is drawn with. None: none of these goes with a wall outside or an edge,
// or has done so.
std::vector<int> Definition::Comparison::outlineOf(const Slots& slots, ElementId sketch) const {
  std::vector<int> all;
  bool isOwn = false;
  const auto isSide = [](const Element& e) { return BesideOthers::is(e); };
  document_.elements().eachUser(sketch, nullptr, isSide, [&](const Element& side, const Field&) {
    const int i = slots.numberOf(side.id());
    if (i < 0 || i >= definition_->size() || !definition_->elements_[i]) return;
    all.push_back(i);
    isOwn |= AtEdge::is(*definition_->elements_[i]) || Neighbourhood(document_).followsOutside(side, slots) ||
             document_.overview<Repeated>().wasBeside(whole_.id(), side.id());
  });
  return isOwn ? all : std::vector<int>();
}
// Draws such an outline as the definition has it, and lets it go with the walls that are here: all sides at once, so
// that it stays closed.
void Definition::Comparison::redraw(const Slots& slots, const std::vector<int>& outline) {
  for (const int i : outline) {
    const Element& side = document_.at<Element>(slots[i].id);
    const Owner<Element> wanted = definition_->placedAt(document_, i, slots, at_);
    Element& writable = *document_.edit(side);
    const AtEdge* atEdge = AtEdge::find(side);
    const FieldSet drawn = atEdge ? atEdge->getFollowing() : side.getRuntimeClass().curve()->bit;
    for (const Field& f : side.getRuntimeClass().fields)
      if (f.bit & drawn) f.type->swap(f.of(writable), f.of(*wanted));
    if (isLetGo(i, side)) BesideOthers::of(writable).leaveNeighbour();
  }
  BesideOthers::find(document_.at<Element>(slots[outline[0]].id))->followNeighbours();
  for (const int i : outline) seen_.stamps[std::size_t(i)] = document_.find(slots[i].id)->changedAt();
}
void Definition::Comparison::settleOutlines(const Slots& slots, const std::vector<Difference>& differences) {
  std::map<ElementId, bool> sketches;  // whether that is news
  const auto isCurve = [](const Field* f) { return f->type->isCurve; };
  for (const Difference& d : differences)
    if (const Element* side = document_.find(slots[d.slot].id); side && BesideOthers::is(*side))
      if (d.isNews || !d.isLike || std::ranges::any_of(d.unlike, isCurve))
        eachWholeOrShaped(*side, [&](ElementId sketch) { sketches[sketch] |= d.isNews; });
  for (const auto& [sketch, isNews] : sketches) {
    const std::vector<int> outline = outlineOf(slots, sketch);
    if (!isNews && !outline.empty()) redraw(slots, outline);
    for (const int i : outline)
      if (isNews) state(slots, i);
  }
}

// Tells the definition how the member in that slot is now.
void Definition::Comparison::state(const Slots& slots, int place, const OwnAffairs& own) {
  while (newer().size() <= place) newer().elements_.appendOne(nullptr);
  newer().replace(place, stateOf(newer(), slots, *document_.find(slots[place].id), own, place));
}
// A member as all places are to have it: without what is the affair of this one.
State Definition::Comparison::stateOf(Definition& in, const Slots& slots, const Element& e, const OwnAffairs& own,
                                      int place) {
  State made = in.stateIn(document_, e, slots, at_);
  const double shift = shiftOf(slots, e);
  if (!own && shift == 0) return made;
  Owner<Element> copy = standIn(document_, *made);
  if (own) own.keep(*copy, *definition_->elements_[place]);
  if (shift != 0) static_cast<Insert&>(*copy).along -= shift;
  return State(copy.relinquish());
}

// Compares a wall with its doors: these count from its start, which may lie elsewhere here.
void Definition::Comparison::compareWithInserts(const Slots& slots, int i, const Element& e) {
  if (compared_.insert(i).second) compare(slots, i, e);
  if (!e.getCurve()) return;
  for (const Insert* insert : document_.users<&Insert::hostId>(e.id())) {
    const int number = slots.numberOf(insert->id());
    if (number >= 0 && number < definition_->size() && compared_.insert(number).second) compare(slots, number, *insert);
  }
}

// Compares a member, unless it is known to be alike.
void Definition::Comparison::look(const Slots& slots, int i) {
  const Element* e = document_.find(slots[i].id);
  if (!e) return;
  const bool isConcerned = changed_.find(e->id()) != changed_.end();
  // Undo and files bring back what was alike already.
  const bool isSame = i < seen_.slots.size() && seen_.slots[i] == slots[i];
  const bool isKnown = !document_.isModifiable() || i >= definition_->elements_.size() ||
                       (stood_ && !isFilled_ && isSame && e->changedAt() == seen_.stamps[std::size_t(i)] &&
                        !isConcerned && stateBefore(i) == definition_->elements_[i]);
  if (!isKnown) compareWithInserts(slots, i, *e);
  else if (!document_.isModifiable() && (isConcerned || !isUntouched(slots, i, *e))) {
    affairsOf(slots, *e, e->id());
    if (const auto* insert = cast<Insert>(e); insert && slots.names(insert->hostId))
      affairsOf(slots, document_.at<Element>(insert->hostId), e->id());
  }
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
  if (!coming.empty() && definition_->size() > given.size()) return false;  // the same may have come elsewhere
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
  kvx::set<int> asked;
  for (const ElementId id : changed)
    if (const int i = slots.numberOf(id); i >= 0) asked.insert(i);
  if (!definition_.isSameAs(seen_.definition))
    definition_->elements_.eachUnlike(seen_.definition->elements_, [&](int i) { asked.insert(i); });
  for (const int i : asked) look(slots, i);
  settle(slots);
  return !isMoved_;
}

// What has come to stand here may be what the definition knows from another place already, and then gets that slot:
// rules make the same parts in each place, and somebody may do by hand the same in all storeys.
void Definition::Comparison::recognize(const std::vector<ElementId>& standing, Slots& slots) {
  const PagedList<State>& elements = definition_->elements_;
  std::unordered_map<std::string, std::vector<int>> missing;  // descending: as a rule, they come in the same order
  for (int i = elements.size() - 1; i >= 0; --i)
    if (elements[i] && !definition_->isForInner(i) && (i >= slots.size() || slots[i].id == ElementId()))
      missing[nameOf(*elements[i])].push_back(i);
  if (missing.empty()) return;
  Definition asKnown = *definition_;  // may name more for them: that is nobody's news
  for (const ElementId id : standing) {
    const Element* e = slots.names(id) ? nullptr : document_.find(id);
    if (!e) continue;
    const State state = stateOf(asKnown, slots, *e);
    const auto alike = missing.find(nameOf(*state));
    if (alike == missing.end()) continue;
    const auto isSame = [&](int i) {
      if (isPart(*state)) return true;
      const LikenessInPlace like(*e, *elements[i], slots, at_);
      const FieldSet own = like.how == Stands::InAnother ? placesOf(*e) : 0;  // that one says where it is
      return std::ranges::all_of(e->getRuntimeClass().fields, [&](const Field& f) {
        return !(f.bit & like.shared & ~own) || holdsPlaces(f) || isNear(f, *state, *elements[i]);
      });
    };
    std::vector<int>& all = alike->second;
    const auto known = std::find_if(all.rbegin(), all.rend(), isSame);
    if (known == all.rend()) continue;
    while (slots.size() <= *known) slots.appendOne({});
    slots.set(*known, {id});
    all.erase(std::next(known).base());
  }
}

// The slots of all members that are joined to that one, as ducts are: their states name it, too.
static void eachJoinedTo(const ADocument& document, const Slots& slots, int slot, FunctionRef<void(int)> f) {
  const Element* e = document.find(slots[slot].id);
  const ConnectorOwner* owner = e ? ConnectorOwner::find(*e) : nullptr;
  if (!owner) return;
  for (const OwnConnector& own : owner->ownConnectors)
    for (const ConnectorId& to : own.joined)
      if (const int other = slots.numberOf(to.ownerId); other >= 0) f(other);
}

// Makes the members that have come in other places, and gives slots to what has come to stand here.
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
  for (int i = made; i < slots.size(); ++i) {
    state(slots, i);
    eachJoinedTo(document_, slots, i, [&](int other) { state(slots, other); });
  }
}

void Definition::Comparison::compareAll(Slots& slots) {
  std::vector<ElementId> standing = standingIn(document_, slots);
  if (document_.isModifiable()) {
    const Slots given = slots;
    if (standing != seen_.standing) recognize(standing, slots);
    definition_->complete(document_, at_, slots, given.size());
    isFilled_ = !(slots == given);
  }
  seen_.stamps.resize(std::size_t(slots.size()));
  for (int i = 0; i < slots.size(); ++i) look(slots, i);
  settle(slots);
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

// What stands in the members of this place, as a new door, becomes a member, too. So do new members of its arrays.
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
      eachJoinedTo(document_, slots, i, [&](int other) { changed.insert(other); });
    } else if (const auto* whole = cast<Repeating>(e); whole && slots.nameAll(whole->getPlacedIds())) changed.insert(i);
  }
  for (const int i : changed) state(slots, i);
}

Definition::Conformed Definition::conform(const Element& whole, const Shared<Definition>& definition,
                                          const Place& place, const std::vector<ElementId>& changed) {
  place.seen.bidFarewell(place.slots);
  Comparison comparison(whole, definition, place, changed);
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
