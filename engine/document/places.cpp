/*
 * Finds elements by their boxes without measuring all of them each time. note() and reshaped()
 * only put ids down; the next question goes through eachBest(), which has renew() measure what has
 * changed and then visits what the tree offers. Elements whose boxes do not last are kept apart
 * from the tree and visited besides, so callers also get some that do not fit. A question asked
 * while boxes are being measured is answered with all elements that are not internal.
 */
#include "engine/document/places.h"
#include "engine/solids/extent.h"

namespace Vantrel::Engine {

// When half of all have changed, it is as good to begin anew.
void Places::note(const Element& e) {
  if (!isMeasured_) return;
  changed_.push_back(e.id().get_IntegerValue());
  if (changed_.size() < mostChanged_) return;
  std::sort(changed_.begin(), changed_.end());
  changed_.erase(std::unique(changed_.begin(), changed_.end()), changed_.end());
  // Duplicates are sorted out only now and then: 1000 notes on 10 elements shrink to 10, and the
  // next sorting waits for 1020.
  mostChanged_ = 2 * changed_.size() + 1000;
  if (changed_.size() > boxes_.size() / 2 + 1000) isMeasured_ = false, boxes_ = {}, changed_ = {}, reshaped_ = {};
}

// The box of a group or an assembly reaches around its members.
std::vector<int> Places::withWholes(std::vector<int> ids) const {
  std::unordered_set<int> known;
  // By index, since ids grows meanwhile: a group added here is looked at in its turn, for what
  // stands around it. known ends this also where they form a circle.
  for (std::size_t i = 0; i < ids.size(); ++i)
    if (const Element* e = document_.find(ElementId(ids[i])))
      for (const ElementId whole : {e->groupId, e->assemblyInstanceId})
        if (document_.find(whole) && known.insert(whole.get_IntegerValue()).second)
          ids.push_back(whole.get_IntegerValue());
  return ids;
}
std::vector<int> Places::withFollowers(const std::vector<ElementId>& ids) const {
  std::vector<int> all;
  if (!ids.empty())
    for (const Element* e : document_.withFollowers(ids)) all.push_back(e->id().get_IntegerValue());
  return withWholes(std::move(all));
}

void Places::addRestless(const Element& e, const geo::Outline& box) {
  const Element* view = document_.find(e.ownerViewId);
  const std::optional<geo::Frame> paper = view ? view->getPlane() : std::nullopt;
  const bool isOnPlan = paper && std::abs(paper->z().z) > 1 - geo::kNear && box.max.z - box.min.z < geo::kShortCurve &&
                        std::abs(box.min.z) < geo::kFarthest;
  // A flat note at height 12.4 is kept under 12, one at -0.5 under -1.
  const int at = isOnPlan ? int(std::floor(box.min.z)) : kAnywhere;
  restless_[at].insert(e.id().get_IntegerValue());
  restlessAt_[e.id().get_IntegerValue()] = at;
}

geo::Outline Places::measure(int id) {
  const Element* e = document_.find(ElementId(id));
  // Forgets the old place first, since the element may have moved, be gone or have a lasting box
  // now.
  if (const auto known = restlessAt_.find(id); known != restlessAt_.end()) {
    restless_[known->second].erase(id);
    restlessAt_.erase(known);
  }
  if (!e) return {};
  if (e->getRuntimeClass().annotates && e->hasNotes() && !document_.find(e->ownerViewId)) writing_.add(e->id());
  if (e->getRuntimeClass().internal) return {};
  geo::Extent box;
  try {
    if (box = e->getExtent(); box.lasts) {
      if (box.isEmpty()) boxless_.add(ElementId(id));
      return box;
    }
  } catch (const std::exception&) { box = {}; }  // whoever looks at it hears of that
  // Reached also after an exception, so that the element is still visited by whoever looks around.
  addRestless(*e, box);
  return {};
}

void Places::renew() {
  // Must come before the flag is dropped, because reshaped() takes ids only while it is set.
  if (isMeasured_) document_.tellReshaped();
  const kvx::set<ElementId> reshaped = std::exchange(reshaped_, {});
  const bool anew = !std::exchange(isMeasured_, false);  // also where this throws
  std::vector<int> ids;
  if (anew) {
    boxes_ = {}, boxless_ = {}, writing_ = {}, restless_.clear(), restlessAt_.clear();
    document_.elements().each([&](const Element& e) { ids.push_back(e.id().get_IntegerValue()); });
  } else {
    ids = withWholes(std::exchange(changed_, {}));
    for (const int id : withFollowers({reshaped.begin(), reshaped.end()})) ids.push_back(id);
  }
  if (!ids.empty()) boxes_.put(std::move(ids), [&](int id) { return measure(id); });
  if (anew) document_.tellReshaped();  // the first answer names all: what comes from now on counts
  isMeasured_ = true;
}

void Places::eachBest(const double& least, FunctionRef<double(const geo::Outline&)> worth,
                      FunctionRef<void(ElementId)> visit) {
  if (isMeasuring_)  // the shape of an element follows from what stands near it
    return document_.elements().each([&](const Element& e) {
      if (!e.getRuntimeClass().internal) visit(e.id());
    });
  {
    struct Measuring {
      bool& is;
      explicit Measuring(bool& b) : is(b) { is = true; }
      Measuring(const Measuring&) = delete;
      ~Measuring() { is = false; }
    };
    const Measuring now(isMeasuring_);
    renew();
  }
  // Copied before the visits: a visitor that asks again may renew and so change these sets.
  std::vector<int> restless;
  for (const auto& [height, ids] : restless_) {
    constexpr double far = geo::kFarthest;
    // Notes kept under 12 begin between 12 and 13, and this slab reaches around them from 11 to
    // 14. Since no box may be worth more than one around it, a slab that is not worth enough rules
    // them all out.
    const geo::Outline paper{{-far, -far, height - 1.0}, {far, far, height + 2.0}};
    if (height == kAnywhere || worth(paper) > least) restless.insert(restless.end(), ids.begin(), ids.end());
  }
  for (const int id : restless) visit(ElementId(id));
  for (const int id : withFollowers(document_.unfinished())) visit(ElementId(id));
  boxes_.eachBest(least, worth, [&](std::span<const int> ids) {
    for (const int id : ids) visit(ElementId(id));
  });
}

Arr<ElementId> Places::find(FunctionRef<bool(const geo::Outline&)> isSo) {
  std::vector<ElementId> found;
  eachBest(
      0, [&](const geo::Outline& box) { return double(isSo(box)); }, [&](ElementId id) { found.push_back(id); });
  std::sort(found.begin(), found.end());
  found.erase(std::unique(found.begin(), found.end()), found.end());
  return found;
}

Arr<ElementId> Places::joined(Arr<ElementId> found, const IdList& others) {
  // {2, 5} and {3, 5} become {2, 5, 3, 5}, merged {2, 3, 5, 5}, and at last {2, 3, 5}.
  const int count = found.size();
  found.append(others.get());
  std::inplace_merge(found.begin(), found.begin() + count, found.end());
  found.shrink(int(found.end() - std::unique(found.begin(), found.end())));
  return found;
}

}  // namespace Vantrel::Engine
