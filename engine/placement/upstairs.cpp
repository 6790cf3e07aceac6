#include "engine/placement/upstairs.h"
#include <cmath>
#include <map>
#include <unordered_map>
#include "engine/geometry/vec.h"
#include "engine/placement/Companions.h"
#include "engine/placement/EndOnLevel.h"
#include "engine/placement/Storey.h"

namespace Vantrel::Engine {

const Storey* findAbove(const ADocument& document, const Storey& storey, double height) {
  const Storey* nearest = nullptr;
  const auto farness = [&](const Storey& s) { return std::pair(std::abs(s.getHeight() - height), s.getHeight()); };
  document.elements().each(document.find(storey.getLevelId())->getRuntimeClass(), [&](const Element& e) {
    const Storey* other = Storey::find(&e);
    if (other && other->getHeight() > storey.getHeight() + geo::kNear &&
        (!nearest || farness(*other) < farness(*nearest)))
      nearest = other;
  });
  return nearest;
}

void prepareToRise(const ADocument& document, const std::vector<ElementId>& originals, double rise) {
  if (rise == 0) return;
  for (const ElementId id : originals)
    if (const StoreyByStorey* group = StoreyByStorey::find(*document.find(id))) group->prepareToRise(rise);
}

namespace {

class Stairs {
  const ADocument& document_;
  const double rise_;
  struct Step {
    const Storey *from = nullptr, *to = nullptr;  // null: it is no level; none lies so much higher
  };
  std::unordered_map<int, Step> steps_;
  std::map<std::pair<const Storey*, const Storey*>, const Storey*> next_;  // by levels and the storeys from there

  const Step& from(ElementId id) {
    const auto [known, isNew] = steps_.try_emplace(id.get_IntegerValue());
    if (isNew && (known->second.from = Storey::find(document_.find(id))))
      known->second.to = known->second.from->findHigher(rise_);
    return known->second;
  }
  // What it names in place of a level. Where none lies so much higher, storeys differ: it is the next one that is
  // meant, as if it had been drawn there. Null: there is none.
  const Storey* findLike(const Storey& level, const Step& own) {
    const Step& step = from(level.getLevelId());
    if (step.to || !own.to || level.getHeight() <= own.from->getHeight()) return step.to;
    const auto [known, isNew] = next_.try_emplace({&level, own.to});
    if (isNew) known->second = findAbove(document_, *own.to, level.getHeight() + rise_);
    return known->second;
  }
  double growth(const Storey& level, const Storey& there) const {
    return there.getHeight() - level.getHeight() - rise_;
  }
  bool hasRoom(Element& copy, const Step& own);

public:
  Stairs(const ADocument& document, double rise) : document_(document), rise_(rise) {}
  const Storey* findStorey(ElementId levelId) { return from(levelId).to; }
  // Whether all levels that it names have one above them.
  bool leadOn(const Element& e) {
    const Step& own = from(e.levelId);
    bool all = true;
    for (const Field& link : e.getRuntimeClass().links)
      link.eachId(e, [&](ElementId id) { all = all && (!from(id).from || findLike(*from(id).from, own)); });
    return all;
  }
  void take(Element& copy);
};

// A low storey has none for what begins high up in another one.
bool Stairs::hasRoom(Element& copy, const Step& own) {
  double foot = own.to->getHeight(), head = HUGE_VAL;
  copy.eachHeight([&](ElementId id, double& height) {
    const Storey* level = from(id).from;
    const Storey* there = level ? findLike(*level, own) : nullptr;
    if (level == own.from) foot = std::max(foot, level->getHeight() + height);
    else if (there) head = std::min(head, there->getHeight() + height - rise_);
  });
  return head > foot + geo::kShortCurve;
}

// What reaches up to a level that has none above it stays as high, counted from its own.
void Stairs::take(Element& copy) {
  const Step own = from(copy.levelId);
  const bool hasRoom = this->hasRoom(copy, own);
  const auto likeOf = [&](const Storey& level) { return hasRoom ? findLike(level, own) : from(level.getLevelId()).to; };
  copy.eachHeight([&](ElementId id, double& height) {
    const Storey* level = from(id).from;
    const Storey* there = level ? likeOf(*level) : nullptr;
    if (there) height -= rise_;
    else if (level) height -= own.to->getHeight() - level->getHeight();
  });
  const Storey* end = from(EndOnLevel::levelOf(copy)).from;
  if (const Storey* there = end ? likeOf(*end) : nullptr; there && std::abs(growth(*end, *there)) > geo::kNear) {
    auto& line = *static_cast<CurvePtr*>(copy.getRuntimeClass().curve()->of(copy));
    line = EndOnLevel::raised(*line, EndOnLevel::endOf(*line, true), growth(*end, *there));
  }
  for (const Field& link : copy.getRuntimeClass().links)
    link.type->mapIds(link.of(copy), [&](ElementId id) {
      const Storey* level = from(id).from;
      const Storey* there = level ? likeOf(*level) : nullptr;
      return there ? there->getLevelId() : level ? own.to->getLevelId() : id;
    });
}

}  // namespace

static bool gathers(const Element& e) {
  return std::ranges::any_of(e.getRuntimeClass().links, [](const Field& link) { return link.role().gathers; });
}

void belongUpstairs(ADocument& document, const std::vector<ElementId>& originals, const std::vector<ElementId>& copies,
                    double rise) {
  if (rise == 0) return;
  Stairs stairs(document, rise);
  ChosenIds staying;  // as what repeats them has it
  for (const ElementId id : copies)
    if (const Element& e = *document.find(id); gathers(e) && !e.getMemberIds().empty())
      if (!StoreyByStorey::find(e) || e.levelId == ElementId() || !stairs.leadOn(e))
        for (const ElementId member : withMembers(document, ChosenIds(std::vector{id}))) staying.insert(member);
  for (std::size_t i = 0; i < copies.size(); ++i) {
    const Element& e = *document.find(copies[i]);
    const bool hasGone = e.levelId != document.find(originals[i])->levelId;  // as rooms have
    if (!hasGone && !staying.has(e.id()) && stairs.findStorey(e.levelId)) stairs.take(*document.edit(e));
  }
}

}  // namespace Vantrel::Engine
