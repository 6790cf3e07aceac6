// The walls of a document and of the linked models that bound its rooms, as they stand at one time.
#pragma once
#include <functional>
#include "engine/rooms/ModelPlace.h"
#include "engine/walls/VWall.h"
#include "engine/walls/WallPlan.h"

namespace Vantrel::Engine {

inline constexpr double kThickestWall = 6;  // with all its leaves, and the gaps between them

class StandingWalls {
public:
  using Stands = std::function<bool(const Element&)>;  // asked of the document's own
  StandingWalls(ADocument& document, Stands stands) : stands_(std::move(stands)), places_(ModelPlace::in(document)) {}
  StandingWalls(std::vector<ModelPlace> places, Stands stands)
      : stands_(std::move(stands)),
        places_(std::move(places)) {}

  struct Wall {
    const VWall& wall;
    const WallPlace& plan;    // in its model
    const ModelPlace& place;  // of that
  };
  void eachNear(const geo::Outline& box, FunctionRef<void(const Wall&)> f) const;  // and some others
  bool areAt(geo::Vec2 at, const geo::Heights& heights) const;                     // somewhere between these

private:
  Stands stands_;
  std::vector<ModelPlace> places_;
};

}  // namespace Vantrel::Engine
