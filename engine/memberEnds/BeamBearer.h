// What bears the ends of beams and is no member itself, as a wall. Each kind of these has one of them, and beams need
// to know none of their classes.
#pragma once
#include "engine/memberEnds/BeamPlan.h"

namespace Vantrel::Engine {

class ADocument;

class BeamBearer {
public:
  using Find = void (*)(ADocument& document, const MemberPlace& beam, int end, FunctionRef<void(ElementId)> f);
  explicit BeamBearer(Find find) : find_(find), next_(std::exchange(first_, this)) {}
  BeamBearer(const BeamBearer&) = delete;
  static void each(ADocument& document, const MemberPlace& beam, int end, FunctionRef<void(ElementId)> f) {
    for (const BeamBearer* b = first_; b; b = b->next_) b->find_(document, beam, end, f);
  }

private:
  const Find find_;
  const BeamBearer* const next_;
  static inline const BeamBearer* first_ = nullptr;
};

}  // namespace Vantrel::Engine
