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
  // What is not there when somebody looks at a wall then.
  struct Absent {
    std::vector<ElementId> holes{};  // what makes holes in it: ascending
    std::vector<Stay> stays{};       // other walls of the plan
    bool operator==(const Absent&) const = default;
  };
  struct Made {
    int layer;  // 0: the whole wall
    Absent absent;
    geo::SolidPtr solid;
  };
  struct OfWall {
    bool isSteady = false;  // as nearly all are: the same in all phases and alternatives
    std::vector<Made> all{};
  };
  using Solids = std::unordered_map<int, OfWall>;
  static constexpr std::size_t kKept = 40'960;  // walls of each generation, as a tower has them; a solid takes 1.6 KB
  const ADocument& document_;
  WallPlan plan_;
  WallPlan glass_;                // curtain walls: these leave the ends of others as they are
  std::vector<Stay> stays_;       // of all that have been on the plan: few
  std::vector<ElementId> notes_;  // walls that the plan does not know as they are now
  std::size_t nextNote_ = 0, mostNotes_ = 1000;
  Solids recent_, older_;
  struct Shaped {  // the wall of the latest solid: its layers come next
    ElementId wall{};
    Absent absent{};
    std::shared_ptr<const WallShape> shape{};  // null: it has none
    bool isSteady = false;                     // whoever it meets has always stood beside it
  } latest_;
  RoundWalls round_;
  // Walls that leave room to another one, by that: when it gets an opening, they close it.
  mutable std::unordered_map<int, std::vector<ElementId>> beside_;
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
  void eachCutting(const VWall& wall, FunctionRef<void(const Element&)> f) const;  // ever
  std::vector<Stay> absentBeside(const Stay& own, const Standpoint& when) const;
  Absent absentFor(const VWall& wall, const Standpoint& when) const;
  std::optional<WallShape> makeShape(const VWall& wall, const Absent& absent, bool& isSteady) const;
  const Shaped& shapeOf(const VWall& wall, const Absent& absent);
  geo::SolidPtr makeSolid(const VWall& wall, int layer, const WallShape& joined);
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
  // faces: others fill all of it.
  geo::SolidPtr getSolid(const VWall& wall, int layer = 0, const Standpoint& when = {});
  std::optional<WallShape> getShape(const VWall& wall, const Standpoint& when = {}) const;  // joined, with openings
  geo::Ring getCoveredAt(const VWall& wall, double height, double sag, const Standpoint& when) const;  // see WallPlan
  // The box around its solid, worked out without one. None: that takes the solid.
  std::optional<geo::Outline> getOutline(const VWall& wall) const;

  Joint meetingAt(const VWall& wall, int end) const;        // without its type
  std::vector<CurveEnd> endingIn(const VWall& wall) const;  // the ends of others that meet it between its own
  // What curtain walls that stand in it cut out of it, ever.
  std::vector<HostOpening> getGlass(const VWall& wall) const;
  std::vector<ElementId> getHostsOfGlass(const VWall& glass) const;  // the walls that it is cut out of
};

}  // namespace Vantrel::Engine
