// Who stops at whom where walls meet. Some are joined as if they were alone, and all others stop at their faces. What
// two would fill, the one keeps that comes first.
#pragma once
#include "engine/walls/WallPlan.h"

namespace Vantrel::Engine {

struct JoinedEnd {
  const WallPlace* wall;
  int end;
  bool leads;  // see WallShape
};

// Ends that were meant to meet: they miss each other by little, or each lies in the other wall or in front of its end
// by up to half of its width, as far as one reaches whose line runs on to the far side.
bool endTogether(const WallPlace& a, int end, const WallPlace& b, int there);

// The thicker one, then the longer, then the elder. Ids come last: in a copy they say nothing of who stands in a group.
bool comesFirst(const WallPlace& a, const WallPlace& b);
// Who comes first keeps what both would fill. A gable leaves it to others: these would have a gap above its slope.
bool keeps(const WallPlace& a, const WallPlace& b);

// Of ends that meet, those that are joined as if they were alone, by their order, and the point that they share: two of
// them or, as in a star, all that are alike.
struct LeadingEnds {
  std::vector<JoinedEnd> ends;
  Vec2 middle;
};
LeadingEnds leadersOf(std::span<const JoinedEnd> ends, Vec2 at);

}  // namespace Vantrel::Engine
