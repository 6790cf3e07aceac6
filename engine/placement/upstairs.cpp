#include "engine/placement/upstairs.h"
#include <array>
#include <cmath>
#include <map>
#include <unordered_map>
#include "engine/elements/fieldTypes.h"
#include "engine/geometry/vec.h"
#include "engine/placement/ComesDown.h"
#include "engine/placement/Companions.h"
#include "engine/placement/EndOnLevel.h"
#include "engine/placement/Storey.h"

namespace Vantrel::Engine {

// Ascending; of several at one height, one.
static std::vector<const Storey*> levelsAbove(const ADocument& document, const Storey& ground) {
  std::vector<const Storey*> above;
  document.elements().each(document.find(ground.getLevelId())->getRuntimeClass(), [&](const Element& e) {
    const Storey* level = Storey::find(&e);
    if (level && level->getHeight() > ground.getHeight() + geo::kNear) above.push_back(level);
  });
  std::ranges::stable_sort(above, {}, &Storey::getHeight);
  const auto isSame = [](const Storey* a, const Storey* b) { return b->getHeight() - a->getHeight() <= geo::kNear; };
  above.erase(std::unique(above.begin(), above.end(), isSame), above.end());
  return above;
}

int countSteps(const ADocument& document, const Storey& ground, double height) {
  return int(std::ranges::count_if(levelsAbove(document, ground), [&](const Storey* level) {
    return level->getHeight() <= ground.getHeight() + height + geo::kNear;
  }));
}

// Between storeys there may be levels for eaves, ceilings and galleries.
const Storey* findLike(const ADocument& document, const Storey& ground, double height, int steps) {
  constexpr double kLeastShare = 0.45, kMostShare = 1.2, kLowest = 7;
  if (std::abs(height) <= geo::kNear) return &ground;
  const std::vector<const Storey*> above = levelsAbove(document, ground);
  if (above.empty() || height < 0) return nullptr;
  const auto heightOf = [&](const Storey* level) { return level->getHeight() - ground.getHeight(); };
  const auto isStorey = [&](const Storey* level) {
    return heightOf(level) >= kLeastShare * height && (heightOf(level) >= kLowest || height < kLowest);
  };
  const Storey *next = above[std::min(std::size_t(std::max(steps, 1)), above.size()) - 1], *highest = nullptr;
  for (const Storey* level : above) {
    if (std::abs(heightOf(level) - height) <= geo::kShortCurve) return level;
    if (isStorey(level) && heightOf(level) < height) highest = level;
  }
  return !highest || (isStorey(next) && heightOf(next) <= kMostShare * height) ? next : highest;
}

ElementId findLevelUnder(const Element& e, FunctionRef<const Element*(ElementId)> find, int most) {
  ElementId found = e.levelId;
  const auto leadsOn = [](const Field& link) {
    return (link.role().dies && link.role().carried) || link.traits.link == Link::GoesWith;
  };
  for (const Field& link : e.getRuntimeClass().links)
    if (leadsOn(link) && most > 0 && found == ElementId())
      link.eachId(e, [&](ElementId id) {
        const Element* around = found == ElementId() ? find(id) : nullptr;
        if (around) found = findLevelUnder(*around, find, most - 1);
      });
  return found;
}
const Storey* findStoreyOf(const ADocument& document, const Element& e) {
  return Storey::find(document.find(findLevelUnder(e, [&](ElementId id) { return document.find(id); })));
}

bool remembersPlaces(const Field& f, const Element& e) {
  const Owner<Element> moved = ARuntimeClass::copyOf(e);
  f.type->carry(f.of(*moved), geo::Trf::move({1, 0, 0}), Placed::Point);
  return !f.equal(*moved, e);
}

void riseWithLevel(Element& e, double by) {
  if (by == 0) return;
  e.transform(geo::Trf::move({0, 0, by}));
  e.eachHeight([&](ElementId, double& above) { above -= by; });
}

namespace {

class Stairs {
  const ADocument& document_;
  const double rise_;
  const Storey* ground_ = nullptr;  // of all that goes up; null: no level lies so much higher
  struct Step {
    const Storey *from = nullptr, *to = nullptr;  // null: it is no level; there is none for it
    double above = 0;                             // where it is missing, the highest one that is there stands for it
  };
  std::unordered_map<int, Step> steps_;
  std::vector<const Storey*> named_;  // by what goes up

  const Step& from(ElementId id) {
    const auto [known, isNew] = steps_.try_emplace(id.get_IntegerValue());
    Step& step = known->second;
    if (!isNew || !(step.from = Storey::find(document_.find(id)))) return step;
    const double height = ground_ ? step.from->getHeight() - ground_->getHeight() : -1;
    if (height < 0) return step.to = step.from->findHigher(rise_), step;
    const Storey& there = *ground_->findHigher(rise_);
    step.to = findLike(document_, there, height, countSteps(document_, *ground_, height));
    if (!step.to) step.to = &there, step.above = height;
    else
      for (const Storey* other : named_) {
        const double lower = other->getHeight() - ground_->getHeight();
        if (isStoreyBetween(lower, height) && this->from(other->getLevelId()).to == step.to)
          step.above = std::max(step.above, height - lower);
      }
    return step;
  }
  double growth(const Step& step) const {
    return step.to ? step.to->getHeight() + step.above - step.from->getHeight() - rise_ : 0;
  }
  bool hasRoom(const Element& original, const Step& own);

public:
  Stairs(const ADocument& document, const std::vector<ElementId>& originals, double rise);
  const Storey* findStorey(ElementId levelId) { return from(levelId).to; }
  void take(Element& copy, const Element& original);
  double growthUnder(const Element& original) {
    const Storey* level = findStoreyOf(document_, original);
    return level ? growth(from(level->getLevelId())) : 0;
  }
};

Stairs::Stairs(const ADocument& document, const std::vector<ElementId>& originals, double rise)
    : document_(document),
      rise_(rise) {
  std::unordered_map<int, bool> asked;
  for (const ElementId id : originals) {
    const Element& e = *document.find(id);
    for (const Field& link : e.getRuntimeClass().links)
      link.eachId(e, [&](ElementId named) {
        if (!asked.try_emplace(named.get_IntegerValue()).second) return;
        const Storey* level = Storey::find(document.find(named));
        if (level) named_.push_back(level);
        const bool isLower = level && (!ground_ || level->getHeight() < ground_->getHeight());
        if (isLower && level->findHigher(rise)) ground_ = level;
      });
  }
}

void eachHeightOf(const Element& e, auto&& f) {  // who only looks changes nothing
  const_cast<Element&>(e).eachHeight([&](ElementId level, double& above) { f(level, double(above)); });
}

// A low storey has none for what begins high up in another one.
bool Stairs::hasRoom(const Element& original, const Step& own) {
  double foot = own.to->getHeight(), head = HUGE_VAL;
  eachHeightOf(original, [&](ElementId id, double height) {
    const Step& step = from(id);
    if (!step.to) return;
    const double there = step.to->getHeight() + step.above + height;
    if (step.from == own.from) foot = std::max(foot, there);
    else head = std::min(head, there);
  });
  return head > foot + geo::kShortCurve;
}

void Stairs::take(Element& copy, const Element& original) {
  const Step own = from(copy.levelId);
  const bool hasRoom = this->hasRoom(original, own);
  const auto stepOf = [&](ElementId id) {
    Step step = from(id);
    const bool fits = hasRoom || step.from == own.from;
    if (step.from && !(fits && step.to))  // it stays as high, counted from its own
      step.to = own.to, step.above = own.above + step.from->getHeight() - own.from->getHeight();
    return step;
  };
  std::vector<double> heights;
  eachHeightOf(original, [&](ElementId, double above) { heights.push_back(above); });
  std::size_t next = 0;
  copy.eachHeight([&](ElementId id, double& height) {
    const Step step = stepOf(id);
    if (step.from && next < heights.size()) height = heights[next] + step.above;
    ++next;
  });
  if (const Step end = stepOf(EndOnLevel::levelOf(copy)); end.from) {
    auto& line = *static_cast<CurvePtr*>(copy.getRuntimeClass().curve()->of(copy));
    const int there = EndOnLevel::endOf(*line, end.from->getHeight() > own.from->getHeight());
    const bool hangs = EndOnLevel::hangs(*original.getCurve(), there, own.from->getHeight());
    if (const double by = growth(end) - growth(own); std::abs(by) > geo::kNear)
      line = EndOnLevel::raised(*line, there, by, hangs);
  }
  for (const Field& link : copy.getRuntimeClass().links)
    link.type->mapIds(link.of(copy), [&](ElementId id) {
      const Step step = stepOf(id);
      if (!step.from) return id;
      const bool isMissing = step.above != 0 && remembersPlaces(link, original);  // it does not lie on the ground
      return isMissing ? ElementId() : step.to->getLevelId();
    });
}

}  // namespace

static bool gathers(const Element& e) {
  return std::ranges::any_of(e.getRuntimeClass().links, [](const Field& link) { return link.role().gathers; });
}
// What it is joined to in space. Circuits have no place of their own, and wires lie on plans.
static void eachJoined(const Element& e, FunctionRef<void(const Element&)> f) {
  for (const Field& link : e.getRuntimeClass().links)
    if (link.traits.link == Link::Joins)
      link.eachId(e, [&](ElementId id) {
        const Element* other = e.document().find(id);
        if (other && other->canBeMoved() && other->ownerViewId == ElementId()) f(*other);
      });
}
static bool isRiser(const Element& e) {
  const CurvePtr& line = e.getCurve();
  const geo::Vec way = line && line->isBound() ? line->to() - line->from() : geo::Vec();
  return std::abs(way.z) > geo::kNear && std::hypot(way.x, way.y) <= geo::kNear;
}
static double heightOf(const Element& e) {
  if (const CurvePtr& line = e.getCurve()) return (line->from().z + line->to().z) / 2;
  for (const Field& f : e.getRuntimeClass().places)
    if (f.type == &fieldType<XYZ>() && f.traits.placed == Placed::Point)
      return static_cast<const XYZ*>(f.of(e))->get_Z();
  return 0;
}
// On a floor, or on its level.
static bool stands(const Element& e, const Storey* own) {
  if (e.getCurve()) return false;
  bool does = own && std::abs(heightOf(e) - own->getHeight()) <= geo::kNear;
  for (const Field& link : e.getRuntimeClass().links)
    if (link.traits.link == Link::StandsOn) link.eachId(e, [&](ElementId) { does = true; });
  return does;
}

namespace {

// How much farther than the storey as a whole each of its copies goes up. A duct belongs to the nearest level, its
// diffuser to the storey: what is joined stays together, and goes no farther. But what is fixed to something that goes
// farther, as a sprinkler to the slab above, goes with that, and all that leads to it goes as far. In groups, each has
// the level of its storey.
class Rises {
  std::unordered_map<int, double> all_;
  std::vector<const Element*> fixed_, standing_;
  ChosenIds loose_;                           // joined to others, and to nothing else
  std::map<const Element*, double> hanging_;  // of these, what hangs free above its level: how far it would go

  double wayOf(const Element& e) const {
    const auto known = all_.find(e.id().get_IntegerValue());
    return known == all_.end() ? 0 : known->second;
  }
  // Up to the next risers, which take up what one of their ends goes farther than the other; or past them.
  void lead(std::vector<const Element*>& from, bool pastRisers) {
    for (std::size_t i = 0; i < from.size(); ++i)
      eachJoined(*from[i], [&, by = wayOf(*from[i])](const Element& next) {
        const bool goesAlong = loose_.has(next.id()) && (pastRisers || !isRiser(next));
        if (goesAlong && all_.try_emplace(next.id().get_IntegerValue(), by).second) from.push_back(&next);
      });
  }
  // Where nothing stands or is fixed, all that is joined goes as far as what hangs there.
  void hang() {
    for (const auto& [e, by] : hanging_) {
      if (!all_.try_emplace(e->id().get_IntegerValue(), by).second) continue;
      std::vector<const Element*> joined{e};
      lead(joined, true);
      const bool areOfOneStorey = std::ranges::all_of(joined, [&, by = by](const Element* other) {
        const auto known = hanging_.find(other);
        return known == hanging_.end() || std::abs(known->second - by) <= geo::kNear;
      });
      if (!areOfOneStorey)
        for (const Element* other : joined) all_[other->id().get_IntegerValue()] = 0;
    }
  }
public:
  // By itself, with its own level.
  void add(const Element& e, const Element& original, const Storey* own, double byItself,
           FunctionRef<bool(ElementId)> isHere) {
    int joints = 0;
    bool isFixed = false;
    if (e.groupId == ElementId()) eachJoined(e, [&](const Element&) { ++joints; });
    const bool isJoined = joints > 0;
    for (const Field& link : e.getRuntimeClass().links)
      if (isJoined && link.role().carried) link.eachId(e, [&](ElementId id) { isFixed |= isHere(id); });
    const bool stands = isJoined && Engine::stands(original, own);
    if (isJoined && !isFixed && !stands) {
      loose_.insert(e.id());
      if (joints == 1 && !e.getCurve() && own && heightOf(original) > own->getHeight()) hanging_[&e] = byItself;
      return;
    }
    all_[e.id().get_IntegerValue()] = byItself;
    if (isJoined) (stands ? standing_ : fixed_).push_back(&e);
  }
  void spread() { lead(standing_, false), lead(fixed_, true), lead(standing_, true), hang(); }
  // Its lower and its upper end. A riser reaches from the lowest that is joined to it to the highest.
  std::array<double, 2> of(const Element& e) const {
    std::map<double, double> byHeight;
    if (isRiser(e))
      eachJoined(e, [&](const Element& next) {
        if (all_.contains(next.id().get_IntegerValue())) byHeight.emplace(heightOf(next), wayOf(next));
      });
    if (byHeight.empty()) return {wayOf(e), wayOf(e)};
    return {byHeight.begin()->second, byHeight.rbegin()->second};
  }
};

void lift(Element& copy, double low, double high) {
  riseWithLevel(copy, low);
  if (std::abs(high - low) <= geo::kNear) return;
  auto& line = *static_cast<CurvePtr*>(copy.getRuntimeClass().curve()->of(copy));
  if (line->length() + high - low > geo::kShortCurve)
    line = EndOnLevel::raised(*line, EndOnLevel::endOf(*line, true), high - low, false);
}

}  // namespace

void belongUpstairs(ADocument& document, const std::vector<ElementId>& originals, const std::vector<ElementId>& copies,
                    double rise) {
  if (rise == 0) return;
  Stairs stairs(document, originals, rise);
  ChosenIds staying;  // as what repeats them has it
  for (const ElementId id : copies)
    if (const Element& e = *document.find(id); gathers(e) && !e.getMemberIds().empty())
      if (!StoreyByStorey::find(e) || !stairs.findStorey(e.levelId))
        for (const ElementId member : withMembers(document, ChosenIds(std::vector{id}))) staying.insert(member);
  const ChosenIds all(copies);
  const auto eachGoing = [&](auto f) {
    for (std::size_t i = 0; i < copies.size(); ++i) {
      const Element &e = *document.find(copies[i]), &original = *document.find(originals[i]);
      const bool hasGone = e.levelId != original.levelId;  // as rooms have
      if (!hasGone && !staying.has(e.id())) f(e, original);
    }
  };
  const auto isHere = [&](ElementId id) { return all.has(id); };
  Rises rises;
  eachGoing([&](const Element& e, const Element& original) {
    rises.add(e, original, findStoreyOf(document, original), stairs.growthUnder(original), isHere);
  });
  rises.spread();
  std::vector<std::pair<const Element*, std::array<double, 2>>> rising;  // all are asked before the first has gone
  eachGoing([&](const Element& e, const Element&) {
    const std::array<double, 2> ends = rises.of(e);
    const bool any = std::abs(ends[0]) > geo::kNear || std::abs(ends[1]) > geo::kNear;
    if (any && !isTakenAlong(e, isHere)) rising.emplace_back(&e, ends);
  });
  for (const auto& [e, ends] : rising) lift(*document.edit(*e), ends[0], ends[1]);
  eachGoing([&](const Element& e, const Element& original) {
    if (stairs.findStorey(e.levelId)) stairs.take(*document.edit(e), original);
  });
  if (rise < 0)
    for (const ElementId id : copies)
      if (const ComesDown* group = ComesDown::find(*document.find(id))) group->comeDown(isHere);
}

// Each group as far as its own ground: it may stand above another one, on a storey that is higher or lower there.
void prepareToRise(const ADocument& document, const std::vector<ElementId>& originals, double rise) {
  std::optional<Stairs> stairs;
  const auto riseOf = [&](const Element& group) {
    if (!stairs) stairs.emplace(document, originals, rise);
    const Storey* ground = nullptr;
    for (const ElementId id : withMembers(document, ChosenIds(std::vector{group.id()})))
      for (const Field& link : document.find(id)->getRuntimeClass().links)
        link.eachId(*document.find(id), [&](ElementId named) {
          const Storey* level = Storey::find(document.find(named));
          if (level && (!ground || level->getHeight() < ground->getHeight())) ground = level;
        });
    const Storey* there = ground ? stairs->findStorey(ground->getLevelId()) : nullptr;
    return there ? there->getHeight() - ground->getHeight() : rise;
  };
  for (const ElementId id : originals)
    if (const Element& e = *document.find(id); rise != 0 && e.levelId == ElementId())
      if (const StoreyByStorey* group = StoreyByStorey::find(e)) group->prepareToRise(riseOf(e));
}

}  // namespace Vantrel::Engine
