// Analytical models in the places of groups and arrays: what somebody says of one of them holds for all.
#include "engine/analytical/AnalyticalModel.h"
#include "engine/repeats/OwnInEachPlace.h"

namespace Vantrel::Engine {

static bool areNear(const XYZ& a, const XYZ& b) { return geo::near(geo::toVec(a), geo::toVec(b), geo::kEqual); }

static bool isSame(const AxisRule& a, const AxisRule& b) {  // how far it has been taken up is no choice
  return a.projection == b.projection && a.datumId == b.datumId && a.looks == b.looks;
}
static bool isSame(const EndRule& a, const EndRule& b) {
  return isSame(a.x, b.x) && isSame(a.y, b.y) && isSame(a.z, b.z) && areNear(a.offset, b.offset) &&
         a.isAdjusted == b.isAdjusted && a.targetId == b.targetId && a.targetCurve == b.targetCurve &&
         a.targetEnd == b.targetEnd && a.released == b.released;
}

// An end that was locked to something outside is the affair of its place.
Shared<ModelRules> AnalyticalModel::rulesLike(const AnalyticalModel& other) const {
  if (!other.rules) return {};
  ModelRules made = *other.rules;
  for (const int end : {0, 1}) {
    EndRule& rule = made.at(end);
    const EndRule mine = rules ? rules->at(end) : EndRule();
    const auto isOutside = [&](ElementId id) { return id != ElementId() && !areRepeatedTogether(*this, id); };
    if (!isOutside(rule.targetId) && !isOutside(mine.targetId)) continue;
    rule.offset = mine.offset, rule.isAdjusted = mine.isAdjusted;
    rule.targetId = mine.targetId, rule.targetCurve = mine.targetCurve, rule.targetEnd = mine.targetEnd;
  }
  return made;
}

// These are compared here alone.
FieldSet AnalyticalModel::getFollowing(FunctionRef<bool(ElementId)>) const {
  const ARuntimeClass& c = getRuntimeClass();
  return c.bitOf(&AnalyticalModel::offset) | c.bitOf(&AnalyticalModel::rules) | c.bitOf(&AnalyticalModel::sketchRules);
}
bool AnalyticalModel::isLike(const Element& state) const {
  const auto& other = static_cast<const AnalyticalModel&>(state);
  const Shared<ModelRules> wanted = rulesLike(other);
  const auto isSameLine = [](const SketchRule& a, const SketchRule& b) {
    return a.tag == b.tag && isSame(a.rule, b.rule);
  };
  return areNear(offset, other.offset) && isSame(rules->start, wanted->start) && isSame(rules->end, wanted->end) &&
         std::ranges::equal(sketchRules, other.sketchRules, isSameLine);
}

void AnalyticalModel::becomeLike(const Element& state) const {
  const auto& other = static_cast<const AnalyticalModel&>(state);
  Shared<ModelRules> wanted = rulesLike(other);
  const Edit<AnalyticalModel> mine = document().edit(*this);
  mine->offset = other.offset;
  mine->rules = std::move(wanted);
  mine->sketchRules = other.sketchRules;
}

}  // namespace Vantrel::Engine
