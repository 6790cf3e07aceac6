// Who follows whom: the ends of all that met what goes elsewhere, so that they meet it again, and no room opens. Ask
// before anything is written, while all still stand where they met; carry it out when they have gone.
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
  // Corners of what goes any other way go along with it, and others turn, as when somebody drags them there. Or they
  // do not, either: who is held at a distance is moved so that it fits, and nothing else is meant.
  enum class Corners { GoAlong, StayInLine };
  static Following of(const ADocument& document, const ChosenIds& moved, WayOf wayOf, Corners corners,
                      MayChange mayChange = anybody);
  static Following of(const ADocument& document, const Moves& moves, Corners corners, MayChange mayChange = anybody);
  // When one is to be as another element is. That says where its own ends are, but for those that follow others.
  static Following of(const Element& e, const Element& wanted, std::array<bool, 2> follows, MayChange mayChange);
  void carryOut(const ADocument& document) const;
  bool isEmpty() const { return steps_.empty() && bends_.empty(); }

private:
  class Search;
  struct Step {
    CurveEnd end;
    geo::Vec to;
    ElementId side{};       // at which it ends; invalid: they end together
    bool isBeyond = false;  // or on the line beyond that one's ends
    bool isLine = false;    // it goes to that point, if the side reaches there; else to where both cross by then
  };
  std::vector<Step> steps_;
  std::vector<std::pair<CurveEnd, CurveEnd>> bends_;  // arcs, which end where a line does when that is settled
  static bool take(const ADocument& document, const Step& step);
};

}  // namespace Vantrel::Engine
