// Where walls meet, and their solids, which follow from that. A solid is made when somebody asks for it, and kept until
// the wall, what stands in it or a neighbour changes.
#pragma once
#include <unordered_map>
#include "engine/document/ADocument.h"
#include "engine/elements/Joint.h"
#include "engine/walls/VWall.h"
#include "engine/walls/WallShape.h"

namespace Vantrel::Engine {

class WallJoints final : public Overview {
  struct Place {  // all that its neighbours know of a wall
    ElementId level;
    CurvePtr axis;
    double width = 0, base = 0, top = 0;
    int unjoined = 0, leading = 0;
    friend bool operator==(const Place& a, const Place& b) {
      return a.level == b.level && a.axis.isSameAs(b.axis) && a.width == b.width && a.base == b.base &&
             a.top == b.top && a.unjoined == b.unjoined && a.leading == b.leading;
    }
    bool isSolid() const { return axis && width > 0; }
    bool meets(const Place& other) const { return level == other.level && base < other.top && other.base < top; }
  };
  struct Known {
    Place place;
    std::optional<geo::SolidPtr> solid;  // none: out of date
  };
  // The plan in squares, so that only what lies near is looked at.
  struct Square {
    kvx::set<ElementId> walls, ends;  // that lie in it, and that end in it
  };
  const ADocument& document_;
  std::unordered_map<int, Known> walls_;
  std::unordered_map<std::int64_t, Square> squares_;
  kvx::set<ElementId> long_;  // walls in too many squares to list them there

  template<class F> void eachSquare(const Place& place, F f) const;  // that its foot may touch
  const Place* placeOf(ElementId wall) const;                        // null: it takes no room
  void put(ElementId wall, const Place& place);
  static Place placeAt(const VWall& state);
  template<class F> void eachEndingAt(const Place& place, F f) const;  // also in the same point as that one
  void renewAround(const Place& place);
  geo::SolidPtr makeSolid(const VWall& wall, int layer) const;
public:
  explicit WallJoints(const ADocument& document);
  void changed(const Element& e) override;
  void gone(const Element& e) override;
  void eachRenewedBy(const Element& state, FunctionRef<void(ElementId)> f) const override;
  // Of the whole wall, or of one layer. Null: it has no axis or width, or nothing solid can be made of it.
  geo::SolidPtr getSolid(const VWall& wall, int layer = 0);
  std::optional<WallShape> getShape(const VWall& wall) const;  // joined, with openings

  Joint meetingAt(const VWall& wall, int end) const;        // without its type
  std::vector<CurveEnd> endingIn(const VWall& wall) const;  // the ends of others that meet it between its own
};

}  // namespace Vantrel::Engine
