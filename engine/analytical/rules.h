// What somebody has said of where an analytical model lies, and which of that can be said: a table for each kind.
#pragma once
#include "engine/analytical/Bone.h"
#include "engine/elements/FieldType.h"
#include "runtime/enumerations/StructuralAnalysis.h"

namespace Vantrel::Engine {

using Tarsil::DB::Structure::AnalyticalAlignmentMethod, Tarsil::DB::Structure::AnalyticalDirection,
    Tarsil::DB::Structure::AnalyticalElementSelector, Tarsil::DB::Structure::AnalyticalProjectionType;

// Where an end, or all of a surface, lies along one axis.
struct AxisRule {
  AnalyticalProjectionType projection = AnalyticalProjectionType::AutoDetect;
  ElementId datumId{};  // onto which it is projected
  bool looks = true;    // for whom it could end at
  double above = 0;     // that datum: so far the element has been taken up without it
  static constexpr auto members() {
    return std::tuple(&AxisRule::projection, &AxisRule::datumId, &AxisRule::looks, &AxisRule::above);
  }
  bool isFree() const { return looks && projection == AnalyticalProjectionType::AutoDetect; }
};

struct EndRule {
  AxisRule x{}, y{}, z{};  // of columns: their section's axes; of all others x is none, y leads across and z up
  XYZ offset{};
  bool isAdjusted = false;  // by hand
  ElementId
      targetId{};  // the model to which it is locked since; invalid: to none, the offset says how far it was moved
  int targetCurve = 0, targetEnd = -1;  // no end: the nearest point of that curve
  int released = 0;                     // a bit for each of Fx, Fy, Fz, Mx, My, Mz
  static constexpr auto members() {
    return std::tuple(&EndRule::x, &EndRule::y, &EndRule::z, &EndRule::offset, &EndRule::isAdjusted, &EndRule::targetId,
                      &EndRule::targetCurve, &EndRule::targetEnd, &EndRule::released);
  }
  AxisRule& axis(int number) { return number == 0 ? x : number == 1 ? y : z; }
  const AxisRule& axis(int number) const { return const_cast<EndRule*>(this)->axis(number); }
};

// What such an end leaves free, a bit for each; not asked of those that users define themselves.
constexpr int freedomsOf(Tarsil::DB::StructuralReleaseType type) {
  constexpr int all[]{0, 0b111000, 0b110000};  // fixed, pinned, hinged in bending alone
  return all[int(type)];
}

struct ModelRules {
  EndRule start{}, end{};  // of a wall: its foot and its top. All that is the same everywhere stands in the first
  static constexpr auto members() { return std::tuple(&ModelRules::start, &ModelRules::end); }
  EndRule& at(int number) { return number ? end : start; }
  const EndRule& at(int number) const { return number ? end : start; }
};

struct SketchRule {  // of one line of a slab's outline
  int tag = 0;       // that line's, in its sketch
  AxisRule rule{};
  static constexpr auto members() { return std::tuple(&SketchRule::tag, &SketchRule::rule); }
};

// Places for a rule: a bit for each axis of the first end, then of the second.
using AxisSet = std::uint8_t;
AxisSet axesOf(BoneKind kind, AnalyticalElementSelector selector, AnalyticalDirection direction);  // 0: none
template<class F> void eachAxis(AxisSet axes, F f) {                                               // f(end, axis)
  for (int i = 0; i < 6; ++i)
    if (axes >> i & 1) f(i / 3, i % 3);
}
bool canBeProjected(BoneKind kind, AxisSet axes, AnalyticalProjectionType type);

}  // namespace Vantrel::Engine
