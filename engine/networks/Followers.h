// What is joined stays joined: fittings go along with what people have moved, and runs end where these are. Runs keep
// their directions: they go aside, and take up the rest by their length. So a move ends at the first runs that lead
// each of its ways.
// What goes up with its level is moved by nobody: risers take that up, whichever level they count from, and what lies
// between them stays together. See networks.md.
#pragma once
#include <map>
#include <set>
#include <unordered_map>
#include "engine/document/EndsLate.h"
#include "engine/document/Holder.h"
#include "engine/networks/refit.h"

namespace Vantrel::Engine {

class Followers final : public Holder, public EndsLate {
public:
  explicit Followers(ADocument& document);
  void changed(const Element& e) override;
  void gone(const Element& e) override;
  std::vector<ElementId> hold(bool again) override;
  void transactionEnds() override;

  // While one of these is there, nobody follows: what a file joins stands where the file says, whether it meets or not.
  class Rest {
    ADocument& document_;
  public:
    explicit Rest(ADocument& document);
    Rest(const Rest&) = delete;
    ~Rest();
  };

private:
  struct Place {  // of a run its ends; of what has connectors, its origin and axes
    geo::Vec from, to, up;
    ElementId typeId{};            // what replaces a thing may have its connectors elsewhere
    double width = 0, height = 0;  // of a run, as the next
    ElementId runTypeId{};
    std::array<ElementId, 2> ends{};  // what these are joined to without a fitting, though it has another shape
    double ground = 0;                // the elevation of its level
    bool isNear(const Place& other) const;
    double riseFrom(const Place& before) const;  // with its level, and no other way; 0: it did not
  };
  static Place placeOf(const Element& e);
  struct Plan;
  void follow(const Element& mover, const Place& before);
  void followAt(const Element& mover, const Place& before, const Connector& connector);
  bool push(Plan& plan, ElementId first, int entrance, const geo::Vec& by) const;
  void apply(const Plan& plan);
  using Rises = std::map<int, double>;
  void settle(ElementId first, const Rises& risen, kvx::set<ElementId>& settled);
  void closeEnds(const Run& run);
  void fit(ElementId id);
  void findRoom(ElementId id, const Place& before, const Place& now);
  void forgetMoves(ElementId id);
  void eachEndOf(const kvx::set<ElementId>& ids, FunctionRef<void(const Run& run, int end)> f) const;
  struct Moving {  // what moves meanwhile, nobody has moved
    Followers& all;
    explicit Moving(Followers& all) : all(all) { all.isMoving_ = true; }
    Moving(const Moving&) = delete;
    ~Moving() { all.isMoving_ = false; }
  };

  ADocument& document_;
  std::unordered_map<int, Place> places_;                 // of all that is joined, when it rested last
  std::vector<std::pair<ElementId, Place>> moved_;        // since then, by people, and where it was
  Rises risen_;                                           // since then with their levels, and by how much
  kvx::set<ElementId> held_;                              // those that people have moved: they stay there
  kvx::set<ElementId> turned_;                            // those of them that lead another way now
  kvx::set<ElementId> open_;                              // may not fit their neighbours any more
  kvx::set<ElementId> resized_;                           // runs that people have made wider or narrower
  kvx::set<ElementId> drawn_;                             // or have drawn, or joined to another shape
  kvx::set<ElementId> reshaped_;                          // or have made of another type, or whose machine they turned
  std::vector<std::pair<ElementId, ElementId>> retyped_;  // runs, and the types that they had
  // Ends that differ from what they are joined to. Who has drawn them may still place a transition himself, or
  // something else that needs the room: it comes when the transaction ends.
  std::set<std::pair<ElementId, int>> unlike_;
  int rounds_ = 0;
  bool isMoving_ = false;
};

}  // namespace Vantrel::Engine
