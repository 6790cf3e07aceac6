// The walls of a document on their plan, and their solids, which follow from that. A solid is made when somebody asks
// for it; those last asked for are kept until the wall, what stands in it or a neighbour changes.
#pragma once
#include <unordered_set>
#include "engine/document/ADocument.h"
#include "engine/elements/Joint.h"
#include "engine/walls/RoundWalls.h"
#include "engine/walls/VWall.h"
#include "engine/walls/WallPlan.h"

namespace Vantrel::Engine {

class WallJoints final : public Overview {
  struct Made {
    int layer;                      // 0: the whole wall
    std::vector<ElementId> absent;  // see Holes
    geo::SolidPtr solid;
  };
  struct OfWall {
    bool isSteady = false;
    std::vector<Made> all{};
  };
  using Solids = std::unordered_map<int, OfWall>;
  // What makes holes in a wall, but not at that time: ascending. Steady: nearly all walls have the same holes in all
  // phases and alternatives.
  struct Holes {
    bool isSteady = true;
    std::vector<ElementId> absent{};
  };
  static constexpr std::size_t kKept = 40'960;  // walls of each generation, as a tower has them; a solid takes 1.6 KB
  const ADocument& document_;
  WallPlan plan_;
  WallPlan glass_;                // curtain walls: these leave the ends of others as they are
  std::vector<ElementId> notes_;  // walls that the plan does not know as they are now
  std::size_t nextNote_ = 0, mostNotes_ = 1000;
  Solids recent_, older_;
  struct Shaped {  // the wall of the latest solid: its layers come next
    ElementId wall{};
    std::vector<ElementId> absent{};
    std::shared_ptr<const WallShape> shape{};  // null: it has none
  } latest_;
  RoundWalls round_;
  struct Spot {  // where a wall has come, gone or changed
    geo::Box2 box;
    ElementId level;  // it meets others of its level, and what stands beside it
    double base, top;
    geo::Outline around;  // all of these
    Spot(const WallPlan& plan, const WallPlace& wall)
        : box(wall.reach()),
          level(wall.level),
          base(wall.base),
          top(wall.top),
          around(plan.concernedBy(wall)) {}
    bool concerns(const WallPlace& other) const {
      return (other.level == level || (other.base < top && base < other.top)) && other.reach().touches(box);
    }
  };
  std::vector<Spot> renewed_;   // since somebody asked for a solid
  std::vector<Spot> reshaped_;  // and since somebody asked for those whose shapes have changed
  bool tellsReshaped_ = false;  // these are all

  void forget(ElementId wall);
  void forgetAll();
  void note(const Element& e);
  void put(const VWall& wall);
  void takeOut(ElementId wall);
  void putGlass(const VWall& wall);
  void takeOutGlass(ElementId wall);
  const WallPlan& planOf(const VWall& wall) const { return plan().find(wall.id()) ? plan_ : glass_; }
  void concern(const WallPlace& changed);
  void readNotes();
  void settle();
  void eachAround(const std::vector<Spot>& changed, FunctionRef<void(ElementId)> f) const;
  void noteReshaped(const WallPlace& changed);
  Holes holesOf(const VWall& wall, ElementId phase) const;
  std::optional<WallShape> makeShape(const VWall& wall, const std::vector<ElementId>& absent) const;
  std::shared_ptr<const WallShape> shapeOf(const VWall& wall, const std::vector<ElementId>& absent);
  geo::SolidPtr makeSolid(const VWall& wall, int layer, const std::vector<ElementId>& absent);
public:
  explicit WallJoints(const ADocument& document);
  void changed(const Element& e) override { note(e); }
  void gone(const Element& e) override { note(e); }
  void eachRenewedBy(const Element& state, FunctionRef<void(ElementId)> f) const override;
  void eachReshaped(FunctionRef<void(ElementId)> f) override;
  const WallPlan& plan() const {
    if (!notes_.empty()) const_cast<WallJoints*>(this)->readNotes();
    return plan_;
  }
  template<class F> void eachPlan(F f) const {  // that of curtain walls, too
    plan();
    for (const WallPlan* plan : {&plan_, &glass_}) f(*plan);
  }
  // Of the whole wall, or of one layer. Null: it has no axis or width, or nothing solid can be made of it. Without
  // faces: others fill all of it. At the end of a phase: see VWall::getSolid.
  geo::SolidPtr getSolid(const VWall& wall, int layer = 0, ElementId phase = {});
  std::optional<WallShape> getShape(const VWall& wall, ElementId phase = {}) const;  // joined, with openings
  // The box around its solid, worked out without one. None: that takes the solid.
  std::optional<geo::Outline> getOutline(const VWall& wall) const;

  Joint meetingAt(const VWall& wall, int end) const;        // without its type
  std::vector<CurveEnd> endingIn(const VWall& wall) const;  // the ends of others that meet it between its own
  // What curtain walls that stand in it cut out of it.
  std::vector<HostOpening> getGlass(const VWall& wall) const;
  std::vector<ElementId> getHostsOfGlass(const VWall& glass) const;  // the walls that it is cut out of
};

}  // namespace Vantrel::Engine
