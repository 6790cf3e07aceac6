// How a network takes up a move that no run can take up alone, as where pipes slope, or bend by other than right
// angles: the nearest ones share it, so that it and what each gains or loses in length add up to nothing.
#pragma once
#include "engine/networks/Run.h"

namespace Vantrel::Engine {

struct JointAt {  // of something that has moved, at its connector, to another one
  const Element* moved;
  int number;
  ConnectorId other;
};
// So far the other one would have to go to meet it there.
geo::Vec gapAt(const JointAt& joint);

struct PieceMove {
  ElementId id;
  geo::Vec by;  // of a run, aside: it ends where its fittings are then
};
// What has to go that way, or whatever meets it all the same. Stays: people have put it there. None: too much would
// have to go, or too far.
std::vector<PieceMove> shareMove(const JointAt& joint, const geo::Vec& by, FunctionRef<bool(ElementId)> stays);

}  // namespace Vantrel::Engine
