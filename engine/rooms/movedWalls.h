// Whether what bounds rooms has come between a room and its name. Many names stand beside their rooms from the
// beginning, as those of closets.
#pragma once
#include "engine/geometry/PlanGrid.h"
#include "engine/rooms/RoomTag.h"

namespace Vantrel::Engine {

class MovedWalls {  // of a change, on a plan that is cut at some height
  using Line = std::vector<Vec2>;
  struct Way {  // from the room to its name
    Vec2 from, to;
  };
  struct Moved {
    Line before, now;  // none: it was not there, or bounded nothing
  };
  const std::vector<Changed>& changes_;  // by ascending ids
  std::vector<Moved> lines_;
  geo::PlanGrid grid_;
  bool isLinked_ = false;  // nobody knows how the walls of a linked model stood

  template<class E> const E* before(const E& e) const;  // null: it is new
  static Way way(const RoomElem& room, const RoomTag& name);
  static Line lineAt(const Element* e, double height);
  static int count(const Line& line, const Way& way);
  static bool isPassed(const Moved& by, Vec2 point);
public:
  MovedWalls(const std::vector<Changed>& changes, double height);
  bool haveComeBetween(const RoomElem& room, const RoomTag& name) const;

  static CurvePtr lineOf(const Element* e);  // null: it is neither a wall nor a line that bounds rooms
  static Heights heightsOf(const Element& e, const geo::Curve& line);
};

}  // namespace Vantrel::Engine
