#include "engine/placement/Companions.h"
#include "engine/document/wholes.h"

namespace Vantrel::Engine {

// Whether it names any in such links, and all of them go.
static bool doAllGo(const Element& e, bool LinkRole::*role, FunctionRef<bool(ElementId)> goes) {
  bool any = false, all = true;
  for (const Field& link : e.getRuntimeClass().links)
    if (link.role().*role)
      link.eachId(e, [&](ElementId id) {
        any = true;
        all = all && goes(id);
      });
  return any && all;
}

bool isCarried(const Element& e, FunctionRef<bool(ElementId)> goes) {
  return doAllGo(e, &LinkRole::carried, goes) || e.comesAlong(goes);
}

bool isTakenAlong(const Element& e, FunctionRef<bool(ElementId)> goes) {
  return !e.hasOwnPlace() && doAllGo(e, &LinkRole::carried, goes);
}

void eachCandidate(const Element& e, FunctionRef<bool(ElementId)> matters, FunctionRef<void(const Element&)> f) {
  const ADocument& document = e.document();
  // Who only joins it may go along as well: a system with its base.
  for (bool LinkRole::*role : {&LinkRole::carried, &LinkRole::lostInCopies})
    document.elements().eachUser(
        e.id(), role, [&](const Element& user) { return matters(user.id()); },
        [&](const Element& user, const Field&) { f(user); });
  e.eachCompanion([&](ElementId id) {
    if (const Element* other = matters(id) ? document.find(id) : nullptr) f(*other);
  });
}

// A part that has no place of its own brings what it is a part of, as a panel its curtain wall, or a layer the division
// that made it and the wall that is divided.
static void addWholes(const Element& e, ChosenIds& ids) {
  if (e.getNeeded() != Needed::ByItsWhole && e.canBeMoved()) return;
  const auto add = [&](ElementId id) {
    if (const Element* whole = e.document().find(id); whole && ids.insert(id)) addWholes(*whole, ids);
  };
  eachWholeOrShaped(e, add);
  for (const Field& link : e.getRuntimeClass().links)
    if (link.traits.link == Link::GoesWith) link.eachId(e, add);
}
ChosenIds withMembers(const ADocument& document, ChosenIds ids) {
  for (std::size_t i = 0; i < ids.size(); ++i)
    if (const Element* whole = document.find(ids[i]))
      for (const ElementId id : whole->getMemberIds())
        if (const Element* member = document.find(id); member && ids.insert(id)) addWholes(*member, ids);
  return ids;
}

// In rounds: whoever names several, as a gutter its roofs and a row its members, is asked when all of a round are here,
// and again when others of them come.
template<class Each, class Joins>
static ChosenIds grown(const ADocument& document, ChosenIds ids, Each eachToAsk, Joins joins) {
  for (std::size_t next = 0; next < ids.size();) {
    ChosenIds asked;
    const auto isNew = [&](ElementId id) { return !ids.has(id) && !asked.has(id); };
    for (; next < ids.size(); ++next)
      if (const Element* e = document.find(ids[next]))
        eachToAsk(*e, isNew, [&](const Element& other) { asked.insert(other.id()); });
    for (const ElementId id : asked)
      if (joins(*document.find(id), [&](ElementId other) { return ids.has(other); })) ids.insert(id);
  }
  return ids;
}

ChosenIds withCompanions(const ADocument& document, ChosenIds ids) {
  return grown(document, std::move(ids), eachCandidate, isCarried);
}

ChosenIds withParts(const ADocument& document, ChosenIds ids) {
  const auto gathers = [](const Field& link) { return link.role().gathers; };
  for (std::size_t next = 0; next < ids.size();) {
    ids = withCompanions(document, std::move(ids));
    for (; next < ids.size(); ++next)
      if (const Element* e = document.find(ids[next]); e && std::ranges::none_of(e->getRuntimeClass().links, gathers))
        for (const ElementId member : e->getMemberIds()) ids.insert(member);
  }
  return ids;
}

// As a curtain system that has lost its faces: it goes anywhere.
static bool standsNowhere(const Element& e) {
  return !e.canBeMoved() && !isCarried(e, [](ElementId) { return true; });
}

ChosenIds withWholes(const ADocument& document, ChosenIds ids) {
  const auto eachGathering = [&](const Element& member, auto isNew, auto ask) {
    document.elements().eachUser(
        member.id(), &LinkRole::gathers, [&](const Element& user) { return isNew(user.id()); },
        [&](const Element& user, const Field&) { ask(user); });
  };
  // The planes on which members are drawn come along, though nobody has picked them.
  const auto joins = [&](const Element& whole, auto goes) {
    const auto goesWithIt = [&](ElementId id) { return id == whole.id() || goes(id); };
    const auto goesToo = [&](ElementId id) {
      const Element* member = document.find(id);
      return goes(id) || (member && (isCarried(*member, goesWithIt) || standsNowhere(*member)));
    };
    // Who is nothing but his members has one that stays found soon, and thousands need not be looked at.
    return !whole.outlives(goesToo) && doAllGo(whole, &LinkRole::gathers, goesToo);
  };
  const std::size_t had = ids.size();
  ids = grown(document, std::move(ids), eachGathering, joins);
  for (std::size_t i = had, end = ids.size(); i < end; ++i)
    for (const ElementId member : document.find(ids[i])->getMemberIds()) ids.insert(member);
  return ids;
}

void keepHeights(ADocument& document, const ChosenIds& risen, double rise) {
  if (rise == 0) return;
  for (const ElementId id : risen) {
    const Element& e = *document.find(id);
    bool any = false;  // who only looks changes nothing
    const_cast<Element&>(e).eachHeight([&](ElementId level, double&) { any |= risen.has(level); });
    if (any)
      document.edit(e)->eachHeight([&](ElementId level, double& above) {
        if (risen.has(level)) above -= rise;
      });
  }
}

}  // namespace Vantrel::Engine
