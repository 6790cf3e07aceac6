// Moves, turns, mirrors and copies elements with all that belongs to them: the members of a group, what stands in a
// wall. What is joined, as walls are in a corner, stays joined.
#pragma once
#include "engine/placement/Following.h"

namespace Vantrel::Engine {

struct ElementTransformUtils {
  using Ids = std::vector<ElementId>;  // in any order; who comes twice counts once
  static bool canMirrorElements(const ADocument& document, const Ids& ids);
  // Whether there can be others of it: copies, and those in the places of arrays and groups.
  static bool canBeRepeated(const Element& e);
  // The same of some that are taken together, as a part can only be repeated with its whole. In a sentence; null: they
  // can.
  static const char* whyNotRepeated(const ADocument& document, const Ids& ids);
  static void moveElements(ADocument& document, const Ids& ids, const XYZ& translation);
  static void rotateElements(ADocument& document, const Ids& ids, const geo::Curve& axis, double angle);
  static void mirrorElements(ADocument& document, const Ids& ids, const geo::Frame& plane);
  // The copies of the given elements, by ascending ids, then those of what came along.
  static std::vector<ElementId> copyElements(ADocument& document, const Ids& ids, const XYZ& translation);
  static std::vector<ElementId> copyElements(ADocument& document, const Ids& ids, const geo::Trf& by);
  static void transformElements(ADocument& document, const Ids& ids, const geo::Trf& by);
  // The same of what goes with its whole, as the members of an array do: nobody asks them. Amid a regeneration no
  // neighbour can follow.
  static void carryElements(ADocument& document, const Ids& ids, const geo::Trf& by, bool neighboursFollow);
  static void carryDrawings(const Element& view, const geo::Trf& by);  // what is drawn in it; it has gone there itself
};

// Takes each element its own way. Curves that met in a corner meet there again and keep their directions: they grow or
// shrink. So do those that end at a moved one.
void moveEach(ADocument& document, const Moves& moves);

}  // namespace Vantrel::Engine
