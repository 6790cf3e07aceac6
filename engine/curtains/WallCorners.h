// Where curtain walls end. At a corner of two, the mullions of both are cut along the plane between them.
#pragma once
#include <map>
#include <optional>
#include "engine/document/ADocument.h"
#include "engine/geometry/HeightLists.h"

namespace Vantrel::Engine {

class VWall;

class WallCorners final : public Overview {
  using Spot = std::pair<std::int64_t, std::int64_t>;  // seen from above
  const ADocument& document_;
  struct Stand {
    std::array<Spot, 2> ends;
    geo::Heights heights;
  };
  std::map<Spot, geo::HeightLists> at_;  // a tower has one in the same spot on each storey
  std::map<ElementId, Stand> known_;
  std::map<Spot, geo::Heights> reshaped_;  // where walls have come, gone or changed since somebody asked
  void forget(ElementId wall);
  void eachAround(const Spot& spot, const geo::Heights& heights, FunctionRef<void(ElementId)> f) const;
  // Of walls, each with the number of its end; some stand a little above or below.
  std::vector<std::pair<const VWall*, int>> endsAt(geo::Vec corner, const geo::Heights& heights) const;
public:
  explicit WallCorners(const ADocument& document);
  void changed(const Element& e) override;
  void gone(const Element& e) override { forget(e.id()); }
  void eachReshaped(FunctionRef<void(ElementId)> f) override;
  static std::optional<int> endNear(const VWall& wall, geo::Vec corner);  // that end of the wall, seen from above
  // The curtain walls that end there, seen from above, and stand beside that one, which itself may be gone by now.
  std::vector<const VWall*> wallsBeside(const VWall& wall, geo::Vec corner) const;
  struct Neighbor {
    const VWall* wall;
    int end;          // of that wall
    bool isTooSharp;  // the angle: no plane could part them
    geo::Vec way;     // into that wall
  };
  std::optional<Neighbor> neighborAt(const VWall& wall, int end, double height) const;  // none, too, where several meet
  // Where two faces meet, whose ways from there are given. None: the corner is too sharp.
  static std::optional<geo::Frame> planeBetween(geo::Vec corner, geo::Vec own, geo::Vec other);
  // The plane between that end of the wall and the only other curtain wall that ends there, at that height. None: it
  // stands alone, or the corner is too sharp for it.
  std::optional<geo::Frame> planeAt(const VWall& wall, int end, double height) const;
};

}  // namespace Vantrel::Engine
