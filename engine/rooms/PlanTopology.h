// The circuits of a level at one time, and the rooms in them. Only what lies around a change is worked out again.
#pragma once
#include <map>
#include <set>
#include <unordered_map>
#include "engine/document/ADocument.h"
#include "engine/document/Holder.h"
#include "engine/rooms/PlanContents.h"
#include "engine/rooms/RoomBounds.h"

namespace Vantrel::Engine {

class Level;

// Keeps the ids of circuits: each has the same one as long as the same sides bound it, also after an undo.
class CircuitIds {
  std::unordered_map<std::uint64_t, int> known_;
public:
  int of(std::uint64_t key, const std::map<int, int>& taken);
};

class PlanTopology {
public:
  PlanTopology(ADocument& document, const PlanKey& key, CircuitIds& ids, PlanContents& contents);
  const PlanKey key;
  // Rooms whose circuits may be other ones than when the same one asked before.
  enum class Asking : std::uint8_t { ForShapes, ForWarnings };
  std::set<ElementId> takeReshaped(Asking who);
  bool hasReshaped(Asking who) const { return !news_[int(who)].rooms.empty(); }
  bool isNewTo(Asking who) const { return news_[int(who)].isFirst; }

  std::map<int, const Circuit*> circuits() const;  // by their ids
  const Circuit* at(Vec2 point) const;             // null: in a wall, or outside
  const Circuit* find(int id) const;
  std::vector<ElementId> roomsIn(int circuit) const;  // the eldest first: see RoomElem::getCircuit
  std::vector<ElementId> rooms() const;               // that are placed on this level, ascending
  int circuitOf(ElementId room) const;                // 0: it lies in none
  void renew(std::span<const PlanChange> changes);
  double getHeight() const { return finder_.getHeight(); }  // at which it is cut
  bool isBuiltOn(Vec2 point) const;  // a wall or a column stands there, or a line runs through it

private:
  static constexpr int kNowhere = 0;
  void renewAll();
  void renewBounds(const std::vector<PlanChange>& changes);
  void setBound(int key, std::optional<RoomBound> bound);
  void arrangeAround(const std::set<int>& renewed, const std::vector<geo::Box2>& touched);
  void place(ElementId room);
  void displace(ElementId room);
  void noteReshaped(int yard, ElementId room);
  void settleLost();  // those beside circuits that other rooms have taken or left

  ADocument& document_;
  CircuitIds& ids_;
  RoomBounds finder_;
  std::unordered_map<int, RoomBound> bounds_;         // by key
  std::unordered_map<int, std::vector<int>> linked_;  // the keys of what each link brings, which are below zero

  // What a ring of walls encloses, and what stands free: in there, or outside, which as a whole is nowhere. Thousands
  // of houses may stand in one yard: when one changes, nobody looks at the others.
  struct Yard {
    Circuit outline;                         // without the islands; its id is that of the whole
    std::set<int> islands{};                 // that stand in it
    std::uint64_t key = 0;                   // of all that bounds it
    double area = 0;                         // that is left
    mutable std::optional<Circuit> whole{};  // made when somebody asks
  };
  struct Island {
    Border border;
    int yard = kNowhere;
  };
  int enclose(const Border& outline);
  void openUp(int yard, std::set<int>& islands);  // gives those that stood in it
  int addIsland(Border border);
  Border removeIsland(int island);
  void settle(int island, int yard);  // it stands there now
  int yardAround(const Border& island) const;
  int yardAt(Vec2 point) const;
  int yardBeside(Vec2 point) const;
  std::set<int> name();  // gives those that are not what they were their ids
  const Circuit& wholeOf(int yard) const;
  std::unordered_map<int, Yard> yards_;
  std::unordered_map<int, Island> islands_;
  int lastYard_ = 0, lastIsland_ = 0, lastGap_ = 0;
  std::set<int> unnamed_;
  std::map<int, int> numbers_;                     // of the yards, by the ids of circuits. Those of gaps are below zero
  geo::PlanGrid grid_, boundsGrid_, islandsGrid_;  // of the yards, of what bounds them, and of the islands
  struct Place {
    int yard;
    Vec2 at;
    bool isLost;  // it does not lie in there
  };
  struct Inhabitants {
    std::set<ElementId> all{};
    int settled = 0;  // so many of them do not only lie beside it
  };
  std::map<int, Inhabitants> rooms_;       // by yard
  std::unordered_map<int, Place> places_;  // of each room
  geo::PlanGrid lost_;                     // the rooms whose points lie in no circuit
  std::map<int, geo::Box2> taken_;         // yards that other rooms have taken or left since these were settled
  struct News {                            // rooms, and all others in some yards
    std::set<ElementId> rooms{};
    std::set<int> yards{};
    bool isFirst = true;  // nobody has asked before: all are named
  };
  std::array<News, 2> news_;
};

class PlanTopologies final : public Holder {
  struct Plan {
    Owner<PlanTopology> topology;
    std::size_t seen;  // so many of the changes are in it
    double elevation;  // of its level, when it was made
  };
  ADocument& document_;
  std::map<PlanKey, Plan> plans_;
  std::optional<PlanContents> contents_;  // of all of them, while there are any
  std::vector<PlanChange> changes_;
  std::size_t told_ = 0;  // of so many it is known whose rooms they have reshaped
  bool asksAll_ = false;  // of some that are not kept any more it is not
  CircuitIds ids_;
  bool knowsReshaped_ = false;  // the plans name all rooms that may be
  kvx::set<ElementId> rooms_;   // that have changed since somebody asked for those: they may lie in no plan yet
  std::set<PlanKey> dropped_;   // plans that were not good any more
  bool isQuiet_ = false;        // nothing of that has happened since: who looks for neighbours asks at each step
  std::optional<std::set<PlanKey>> keys_;  // of all rooms that have ever been placed; none: nobody has asked
  void note(const Element& e, bool isThere);
  void drop(const Level& level, bool isThere);
public:
  explicit PlanTopologies(ADocument& document) : Holder(Turn::PlanTopologies), document_(document) {}
  void changed(const Element& e) override { note(e, true); }
  void gone(const Element& e) override { note(e, false); }
  void eachReshaped(FunctionRef<void(ElementId)> f) override;
  // Who takes something back is warned of nothing. Warnings count from there: whoever does it again is warned again.
  std::vector<ElementId> hold(bool again) override;
  PlanTopology& of(const PlanKey& key);  // as it is now; good until something changes
  // The plans in which rooms may have got other circuits since this was last asked: they name these. New plans, which
  // know nothing of that, come only where something concerns them.
  void eachResettled(FunctionRef<bool(const PlanKey&)> concerns, FunctionRef<void(PlanTopology&, bool isNew)> f);
};

}  // namespace Vantrel::Engine
