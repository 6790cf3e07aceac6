// Overviews that may move elements which others hold, once all is up to date. They take turns in the order of this
// list, whatever was used first; what they have moved is renewed, and all begins anew, until nothing changes any more.
#pragma once
#include "engine/document/Overviews.h"

namespace Vantrel::Engine {

class FailureMessage;

class Holder : public Overview {
public:
  enum class Turn {
    LateSolids,        // slabs of which openings may have left nothing
    HostedPoints,      // points that stand on others
    Supports,          // furniture on floors, and what hangs on faces
    Constraints,       // what dimensions hold at a distance
    GridSurroundings,  // curtain grids in faces that others cut
    HeldBars,          // bars in their concrete, and mats up to its edges
    Replacements,      // joints of what has taken another's place
    Followers,         // fittings, ducts and pipes
    TrayRuns,          // which trays hang together
    Divisions,         // the pieces of what is divided
    Framework,         // what the analysis takes elements for
    MassModels,        // the same of masses, for their energy
    ResultPlaces,      // results on what was mirrored
    PlanTopologies,    // rooms of which warnings know already
    Repeated,          // groups and arrays. They make their places alike at the very end: see HoldsLast
    Likeness,          // assemblies that are alike, and their drawings
  };
  const Turn turn;
  explicit Holder(Turn turn, const ARuntimeClass& heard = classOf<Element>()) : Overview(heard), turn(turn) {}
  // Again: it did so just now. Gives those that cannot hold; asked to explain them, it posts why.
  virtual std::vector<ElementId> hold(bool again) = 0;
  virtual void explain(const std::vector<ElementId>& /*unfinished*/, FunctionRef<void(const FailureMessage&)>) const {}
};

}  // namespace Vantrel::Engine
