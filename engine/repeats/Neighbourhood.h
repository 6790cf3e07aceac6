// What a member has to do with neighbours that are in no group or array is the affair of its place alone:
// where its line ends at a facade, how high it stands on a floor. Who moves that facade edits no group.
#pragma once
#include <array>
#include "engine/document/ADocument.h"
#include "engine/repeats/Slots.h"

namespace Vantrel::Engine {

struct OwnAffairs {
  std::array<bool, 2> ends{};  // of its line
  bool height = false;
  std::vector<ElementId> neighbours{};  // from whom it has that
  explicit operator bool() const { return ends[0] || ends[1] || height; }
  void keep(Element& e, const Element& like) const;  // as that has them
};

class Neighbourhood {
  ADocument& document_;
  bool isOutside(ElementId id) const;
public:
  explicit Neighbourhood(ADocument& document) : document_(document) {}
  // A side of a floor goes with the wall that it runs along.
  bool followsOutside(const Element& side, const Slots& slots) const;
  OwnAffairs affairsOf(const Element& member, const Slots& slots) const;  // in which it stands
};

}  // namespace Vantrel::Engine
