/*
 * Warns of slabs that stand in one place. Each slab is reduced to a trace of its ids, height,
 * extent in plan and length of sketch curves, and `warnOfTwins` gets the class that makes these
 * traces.
 */
#include "engine/slabs/sameSlabs.h"
#include "engine/checks/warnings.h"
#include "engine/slabs/Slab.h"

namespace Vantrel::Engine {

namespace {
class SameSlabs final : public Traces {
public:
  using Traces::Traces;
  static FieldSet fieldsOf(const ARuntimeClass& c) {
    return fieldsIn<Slab, &Slab::typeId, &Slab::levelId, &Slab::heightAboveLevel>(c);
  }
protected:
  std::optional<Trace> traceOf(const Element& e) const override {
    const auto* slab = cast<Slab>(&e);
    if (!slab) return {};
    geo::Outline box;
    double length = 0;
    for (const CurveElem* c : Sketch::of(*slab).getCurves()) {
      length += c->curve->length();
      // Without z, since the height is a part of the trace by itself.
      for (const geo::Vec p : c->curve->tessellate()) box.add({p.x, p.y, 0});
    }
    // The length tells shapes with the same box apart: a square of 10 has 40, a circle in it about
    // 31.4.
    return Trace{placeOf({numberOf(e.typeId), numberOf(e.levelId), numberOf(e.phaseCreated),
                          numberOf(e.phaseDemolished), numberOf(e.designOptionId), coarse(slab->heightAboveLevel),
                          coarse(box.min.x), coarse(box.min.y), coarse(box.max.x), coarse(box.max.y), coarse(length)})};
  }
};
}  // namespace

void warnOfSameSlabs(ADocument& document) {
  warnOfTwins<SameSlabs>(document, BuiltInFailures::OverlapFailures::DuplicateInstances);
}

}  // namespace Vantrel::Engine
