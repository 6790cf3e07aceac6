/*
 * Tells which episode an id belongs to by binary search, which needs the episodes sorted by their
 * first ids.
 */
#include "engine/document/LastingNames.h"
#include <algorithm>
#include <utility>

namespace Vantrel::Engine {

using Tarsil::DB::ElementId;

static auto after(const std::vector<Episode>& episodes, int id) {
  return std::upper_bound(episodes.begin(), episodes.end(), id,
                          [](int id, const Episode& e) { return id < e.firstId; });
}

ElementBasis LastingNames::of(ElementId id) const {
  const auto later = after(episodes_, id.get_IntegerValue());
  // With first ids 100 and 500, id 300 gets the guid of the first; id 50 precedes both and gets an
  // empty one.
  return {later == episodes_.begin() ? Tarsil::Guid() : later[-1].guid, id};
}

// Other people's ids may lie before a new range, and behind it.
void LastingNames::made(ElementId id) {
  // Until endEpisode resets the flag, later elements add nothing.
  if (std::exchange(isWithinOne_, true)) return;
  const int first = id.get_IntegerValue();
  episodes_.insert(after(episodes_, first), {Tarsil::Guid::NewGuid(), first});
}

}  // namespace Vantrel::Engine
