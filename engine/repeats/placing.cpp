#include "engine/repeats/placing.h"
#include "engine/datums/Level.h"
#include "engine/elements/fieldTypes.h"
#include "engine/hosts/HostObj.h"
#include "engine/hosts/Insert.h"
#include "engine/placement/Oriented.h"
#include "engine/placement/upstairs.h"
#include "engine/repeats/Repeating.h"

namespace Vantrel::Engine {

// Numbers sit in bands one step apart, so a nested number can shift down nine times and still be
// told from an ordinary id: kFirstInner + 5 becomes kFirstInner + 5 - 100,000,000 seen from
// inside.
static constexpr int kStep = 100'000'000, kFirstOuter = kFirstInner - 9 * kStep;
static bool isNumber(ElementId id) { return id.get_IntegerValue() >= kFirstOuter; }
ElementId seenFromOutside(ElementId id) { return isNumber(id) ? ElementId(id.get_IntegerValue() + kStep) : id; }
ElementId seenFromInside(ElementId id) { return isNumber(id) ? ElementId(id.get_IntegerValue() - kStep) : id; }

static const ElementId kOwnMember(INT32_MAX);
bool isOwnMember(ElementId id) { return id == kOwnMember; }

// The fields are swapped out of a temporary copy, so e itself stays untouched and the sample's
// former fields go away with the copy.
Owner<Element> standIn(ADocument& document, const Element& e) {
  Owner<Element> made = document.sample(e.getRuntimeClass());
  const Owner<Element> copy = ARuntimeClass::copyOf(e);
  e.getRuntimeClass().swapFields(*made, *copy);
  return made;
}

Stands howStands(const Element& e, FunctionRef<bool(ElementId)> isHere) {
  Stands how = Stands::Free;
  eachWhole(e, [&](ElementId id) {
    if (isHere(id)) how = Stands::PartOfAnother;
  });
  // Without a place of its own, a part follows its whole, whatever its shapes refer to.
  if (how != Stands::Free && !e.hasOwnPlace()) return how;
  const Stands within = e.getNeeded() == Needed::ByItsWhole ? Stands::PartOfAnother : Stands::InAnother;
  for (const Field& f : e.getRuntimeClass().shapes)
    f.eachId(e, [&](ElementId id) { how = isHere(id) ? within : Stands::Elsewhere; });
  return how != Stands::Elsewhere && e.hasOwnPlace() ? Stands::Free : how;
}

// The result tells the callers whether heights must then be counted anew; a part that is merely
// turned yields false, as its whole brings it along.
bool carry(Element& e, const geo::Trf& by, Stands how) {
  const bool goes = how != Stands::PartOfAnother && how != Stands::InAnother && (e.canBeMoved() || e.hasOwnPlace());
  if (goes) e.transform(by);
  else if (how == Stands::PartOfAnother && Oriented::is(e)) Oriented::turn(e, by);
  const bool isInsert = how == Stands::InAnother && cast<Insert>(&e);
  if (isInsert) static_cast<Insert&>(e).goWithHost(by);
  return goes || isInsert;
}

// --- on levels of its own

void riseInPlace(Element& e, Stands how, double by) {
  // An element in another has already gone with its host.
  if (how != Stands::InAnother) riseWithLevel(e, by);
}

// As that of a wall, whose heights count from there; ducts and pipes have theirs in space.
static bool liesOnItsLevel(Element& e) {
  bool is = false;
  if (cast<HostObj>(&e)) e.eachHeight([&](ElementId level, double&) { is = is || level == e.levelId; });
  return is;
}
void moveLine(ADocument& document, Element& e, double sign) {
  const ARuntimeClass& c = e.getRuntimeClass();
  const Level* level = document.find<Level>(e.levelId);
  // The curve is replaced by a moved one, not changed in place.
  if (const Field* line = level && liesOnItsLevel(e) ? c.curve() : nullptr)
    if (auto& curve = *static_cast<CurvePtr*>(line->of(e)))
      curve = curve->transformed(geo::Trf::move({0, 0, sign * level->elevation}));
  for (const Field& f : c.links)  // an array has a definition of its own
    if (f.type == &fieldType<Shared<Definition>>()) {
      auto& definition = *static_cast<Shared<Definition>*>(f.of(e));
      definition = definition->withLinesMoved(document, sign);
    }
}
// Each member counts its height from its own level: so a storey that becomes higher is no edit of the others.
static void countFrom(ADocument& document, const Level* ground, Element& e, Stands how, double sign) {
  if (!ground) return;
  e.eachHeight([&](ElementId, double& above) { above -= sign * ground->elevation; });
  moveLine(document, e, sign);
  // With the ground at 3 and the own storey at 6, stateOf lowers by 3 and placed raises by 3; if
  // that storey is later at 7, placed raises by 4.
  if (const Storey* own = findStoreyOf(document, e)) riseInPlace(e, how, sign * (own->getHeight() - ground->elevation));
}

State stateOf(ADocument& document, const Element& e, const Slots& slots, const geo::Trf& back, const Level* ground,
              MapId nameInner) {
  Owner<Element> state = standIn(document, e);
  const Stands how = howStands(e, [&](ElementId id) { return slots.names(id); });
  // Must precede the mapping of ids below, since countFrom finds level and storey by the real
  // ones.
  if (carry(*state, back, how)) countFrom(document, ground, *state, how, -1);
  // Those of a group or an array in this place are its own, unless they all stand here, too.
  const auto* whole = cast<Repeating>(&e);
  std::vector<ElementId> members = whole ? whole->getPlacedIds() : std::vector<ElementId>();
  if (slots.nameAll(members)) members = {};
  // binary_search below needs them sorted.
  std::sort(members.begin(), members.end());
  for (const Field& f : e.getRuntimeClass().links)
    f.type->mapIds(f.of(*state), [&](ElementId id) {
      if (std::binary_search(members.begin(), members.end(), id)) return kOwnMember;
      // The first match wins: slot 2 becomes kFirstInner + 2 before nameInner is asked.
      if (const int number = slots.numberOf(id); number >= 0) return ElementId(kFirstInner + number);
      if (const ElementId inner = nameInner(id); inner != ElementId()) return inner;
      return f.role().lostInCopies ? ElementId() : id;
    });
  return State(state.relinquish());
}

void renewWholes(ADocument& document, const Element& part) {
  eachWhole(part, [&](ElementId id) {
    // Opens the whole for editing without changing a field; ids that are not found are skipped.
    if (const Element* whole = document.find(id)) *document.edit(*whole);
  });
}

Owner<Element> placed(ADocument& document, const Element& state, MapId whoIs, const geo::Trf& frame,
                      const Level* ground) {
  Owner<Element> e = standIn(document, state);
  for (const Field& f : state.getRuntimeClass().links)
    f.type->mapIds(f.of(*e), [&](ElementId id) { return isInner(id) && !isOwnMember(id) ? whoIs(id) : id; });
  // Asks the state, not e, whose numbers have already been replaced by whoIs.
  const Stands how = howStands(state, [](ElementId id) { return isInner(id); });
  if (carry(*e, frame, how)) countFrom(document, ground, *e, how, 1);
  return e;
}

}  // namespace Vantrel::Engine
