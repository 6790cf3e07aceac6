// Who ends at walls and is none himself, as a line between rooms. Each kind of these has one of them, and walls need to
// know none of their classes.
#pragma once
#include <utility>
#include <vector>
#include "engine/elements/Joint.h"

namespace Vantrel::Engine {

class VWall;

class EndsAtWalls {
public:
  using Find = void (*)(const VWall& wall, std::vector<CurveEnd>& ends);
  explicit EndsAtWalls(Find find) : find_(find), next_(std::exchange(first_, this)) {}
  EndsAtWalls(const EndsAtWalls&) = delete;
  static void add(const VWall& wall, std::vector<CurveEnd>& ends) {
    for (const EndsAtWalls* e = first_; e; e = e->next_) e->find_(wall, ends);
  }

private:
  const Find find_;
  const EndsAtWalls* const next_;
  static inline const EndsAtWalls* first_ = nullptr;
};

}  // namespace Vantrel::Engine
