// Where curtain walls end. At a corner of two, the mullions of both are cut along the plane between them.
#pragma once
#include <map>
#include <optional>
#include "engine/document/ADocument.h"
#include "engine/geometry/vec.h"

namespace Vantrel::Engine {

class VWall;

class WallCorners final : public Overview {
  using Spot = std::pair<std::int64_t, std::int64_t>;  // seen from above
  const ADocument& document_;
  std::map<Spot, kvx::set<ElementId>> at_;
  std::map<ElementId, std::array<Spot, 2>> known_;
  kvx::set<Spot> reshaped_;  // where walls have come, gone or changed since somebody asked
  void forget(ElementId wall);
  void eachAround(const Spot& spot, FunctionRef<void(ElementId)> f) const;
  std::vector<std::pair<const VWall*, int>> endsAt(geo::Vec corner) const;  // of walls, each with the number of its end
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
