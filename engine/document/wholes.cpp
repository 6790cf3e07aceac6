#include "engine/document/wholes.h"

namespace Vantrel::Engine {

static constexpr int kDeepest = 16;  // files may say anything

static const Element* nextWhole(const Element& e) {  // null: it is part of nothing
  const Element* whole = nullptr;
  const auto take = [&](ElementId id) {
    if (!whole) whole = e.document().find(id);
  };
  eachWhole(e, take);
  if (whole) return whole;
  const auto isShaping = [](const Field& link) { return link.traits.link == Link::Shapes; };
  if (std::ranges::any_of(e.getRuntimeClass().shapes, isShaping) && e.getNeeded() == Needed::ByItsWhole)
    eachWholeOrShaped(e, take);
  return whole;
}

const Element& Element::getWhole() const {
  const Element* found = this;
  const Element* next = this;
  for (int depth = 0; depth < kDeepest && (next = nextWhole(*next)); ++depth)
    if (!next->getRuntimeClass().internal) found = next;
  return *found;
}

// What stands on a floor or lies on a face has a place of its own there. What has made a hole for itself cannot stay
// without what is around that. Only what can stand in others is asked, and nobody about a division, which lies nowhere:
// it may have thousands of parts, and each is read with all that it names.
static bool hasHoleIn(const Element& e, ElementId host) {
  if (!e.canBeMoved()) return false;
  const auto canStandIn = [](const Element& user) {
    return std::ranges::any_of(user.getRuntimeClass().shapes,
                               [](const Field& f) { return f.traits.link == Link::StandsIn; });
  };
  bool has = false;
  e.document().elements().eachUser(e.id(), nullptr, canStandIn, [&](const Element& cut, const Field& link) {
    if (link.traits.link != Link::LiesIn) return;
    for (const Field& other : cut.getRuntimeClass().shapes)
      if (other.traits.link == Link::StandsIn) other.eachId(cut, [&](ElementId id) { has |= id == host; });
  });
  return has;
}

void eachSupport(const Element& e, FunctionRef<void(const Element&)> f) {
  for (const Field& link : e.getRuntimeClass().links) {
    const Link kind = link.traits.link;
    const bool mayOnlyStand = kind == Link::StandsIn || kind == Link::GoesWith;
    const bool isBar = kind == Link::LiesIn && e.hasOwnPlace();  // it says where it lies in its concrete
    const bool follows = kind == Link::Follows || kind == Link::StandsOn;
    if (!mayOnlyStand && !isBar && kind != Link::Shapes && !follows) continue;
    link.eachId(e, [&](ElementId id) {
      const Element* on = e.document().find(id);
      if (!on) return;
      const bool isIn = isBar || follows || (kind != Link::GoesWith && !e.hasOwnPlace());
      if (isIn || (mayOnlyStand && hasHoleIn(e, id))) f(*on);
    });
  }
}

static ElementId findLevelId(const Element& e, int depth) {
  if (!(e.levelId == ElementId()) || depth > kDeepest) return e.levelId;
  const Element& whole = e.getWhole();
  if (&whole != &e) return findLevelId(whole, depth + 1);
  ElementId found;
  eachSupport(e, [&](const Element& on) {
    if (found == ElementId()) found = findLevelId(on, depth + 1);
  });
  return found;
}
ElementId getLevelIdOf(const Element& e) { return findLevelId(e, 0); }

// --- their time

static constexpr ElementId Element::*stay[]{&Element::phaseCreated, &Element::phaseDemolished,
                                            &Element::designOptionId};

bool differsFromWhole(const Element& part, const Element& whole) {
  if (&part == &whole || whole.phaseCreated == ElementId() || part.getRuntimeClass().internal) return false;
  return std::ranges::any_of(stay, [&](auto field) { return !(part.*field == whole.*field); });
}
void followWhole(const Element& part, const Element& whole) {
  Element& own = *part.document().edit(part);
  for (const auto field : stay) own.*field = whole.*field;
}

}  // namespace Vantrel::Engine
