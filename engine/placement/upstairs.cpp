#include "engine/placement/upstairs.h"
#include <unordered_map>
#include "engine/placement/Companions.h"
#include "engine/placement/Storey.h"

namespace Vantrel::Engine {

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
    const Storey *from = nullptr, *to = nullptr;  // null: it is no level; there is none above it
  };
  std::unordered_map<int, Step> steps_;
public:
  Stairs(const ADocument& document, double rise) : document_(document), rise_(rise) {}
  const Step& from(ElementId id) {
    const auto [known, isNew] = steps_.try_emplace(id.get_IntegerValue());
    if (isNew && (known->second.from = Storey::find(document_.find(id))))
      known->second.to = known->second.from->findHigher(rise_);
    return known->second;
  }
  // Whether all levels that it names have one above them.
  bool leadOn(const Element& e) {
    bool all = true;
    for (const Field& link : e.getRuntimeClass().links)
      link.eachId(e, [&](ElementId id) { all = all && (!from(id).from || from(id).to); });
    return all;
  }
};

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
    const Storey* own = e.levelId == document.find(originals[i])->levelId ? stairs.from(e.levelId).to : nullptr;
    if (!own || staying.has(e.id())) continue;  // or it has gone there already, as rooms do
    // What reaches up to a level that has none above it stays as high, counted from its own.
    const auto above = [&](ElementId level) { return stairs.from(level).to ? stairs.from(level).to : own; };
    Element& copy = *document.edit(e);
    copy.eachHeight([&](ElementId level, double& height) {
      if (const Storey* before = stairs.from(level).from) height -= above(level)->getHeight() - before->getHeight();
    });
    for (const Field& link : copy.getRuntimeClass().links)
      link.type->mapIds(link.of(copy),
                        [&](ElementId id) { return stairs.from(id).from ? above(id)->getLevelId() : id; });
  }
}

}  // namespace Vantrel::Engine
