// The lines that lead from a text or a symbol to what it is about. They are parts of the element that has them, which
// knows each by a number of its own.
#pragma once
#include "engine/elements/Element.h"

namespace Vantrel::Engine {

struct Leader {
  int number = 0;
  XYZ end, elbow;
  bool isStraight = true;  // it has no elbow
  bool onRight = false;    // the side of its owner at which it begins
  static constexpr auto members() {
    return std::tuple(&Leader::number, &Leader::end, &Leader::elbow, &Leader::isStraight, &Leader::onRight);
  }

  static const Leader* find(const Element& owner, int number);  // null: it is gone
  void setEnd(const XYZ& to) { end = to; }
  void setElbow(const XYZ& to) {
    elbow = to;
    isStraight = false;
  }
};

struct Leaders {
  Arr<Leader> list;
  int last = 0;  // number; none is used again, so nobody takes a new leader for one that was removed
  static constexpr auto members() { return std::tuple(&Leaders::list, &Leaders::last); }

  int add(Leader made) {  // and gives its number
    made.number = ++last;
    list.appendOne(made);
    return last;
  }
  void moveElbows(const XYZ& by) {
    for (Leader& leader : list)
      if (!leader.isStraight) leader.elbow = leader.elbow + by;
  }
};

}  // namespace Vantrel::Engine
