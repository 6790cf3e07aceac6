// Who follows whom: the ends of all that met what goes elsewhere, so that they meet it again, and no room opens. Ask
// before anything is written, while all still stand where they met; carry it out when they have gone. See following.md.
#pragma once
#include <array>
#include <map>
#include "engine/document/ADocument.h"
#include "engine/document/ChosenIds.h"
#include "engine/elements/Joint.h"
#include "engine/geometry/curve.h"

namespace Vantrel::Engine {

using Moves = std::map<ElementId, geo::Trf>;

class Following {
public:
  using WayOf = FunctionRef<const geo::Trf*(ElementId)>;  // where one goes; null: it stays
  using MayChange = FunctionRef<bool(const Element&)>;    // whose ends may go elsewhere, if they are not pinned
  static constexpr auto anybody = [](const Element&) { return true; };
  // What goes sideways leaves all others their directions: they grow or shrink, and it ends where it comes to them.
  // What goes any other way takes its corners along, and its neighbours turn, as when somebody drags the corners there.
  // Or it leaves them in line, too, when a dimension or a group moves it: nobody has meant its neighbours.
  enum class Corners { GoAlong, StayInLine };
  static Following of(const ADocument& document, const ChosenIds& moved, WayOf wayOf, Corners corners,
                      MayChange mayChange = anybody);
  static Following of(const ADocument& document, const Moves& moves, Corners corners, MayChange mayChange = anybody);
  // When an element is to become as another state of it says, in a place of a group. Its own ends lie where that has
  // them, but for those that follow neighbours.
  static Following of(const Element& e, const Element& wanted, std::array<bool, 2> follows, MayChange mayChange);
  void carryOut(const ADocument& document) const;
  bool isEmpty() const { return steps_.empty() && bends_.empty(); }

private:
  class Search;
  struct Step {
    CurveEnd end;
    geo::Vec to;
    ElementId side{};       // the element at whose side it ends; invalid: it goes to that point, whoever is there
    bool isBeyond = false;  // it also ends there where that element does not reach so far
    bool isLine = false;    // it goes to that very point, and not to where both curves cross by then
  };
  std::vector<Step> steps_;
  std::vector<std::pair<CurveEnd, CurveEnd>> bends_;  // arcs, which end where a line does when that is settled
  static bool take(const ADocument& document, const Step& step);
};

}  // namespace Vantrel::Engine
