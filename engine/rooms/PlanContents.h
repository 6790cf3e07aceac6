// What may lie in plans of rooms, and where: a new plan takes what is its own, and walks through nothing else.
#pragma once
#include <set>
#include <unordered_map>
#include "engine/geometry/HeightLists.h"
#include "engine/geometry/SpaceGrid.h"
#include "engine/rooms/PlanKey.h"

namespace Vantrel::Engine {

class ADocument;
using geo::Heights;

struct PlanChange {
  ElementId id;
  std::optional<geo::Box2> before = {};  // of a wall: where it stood
  // Where it may matter. Of a wall, those of all walls of its level and of all that stand beside it: it ends at others
  // of these.
  Heights heights = Heights::all();
};

class PlanContents {
public:
  explicit PlanContents(ADocument& document);
  // It has come, changed or gone. None: no plan shows such elements.
  std::optional<PlanChange> note(const Element& e, bool isThere);
  std::vector<ElementId> at(double height);  // and some others; ascending

private:
  struct Stand {
    Heights heights{};
    std::optional<geo::Box2> reach{};  // of a wall
    int level = 0;
  };
  std::optional<Stand> standOf(const Element& e);
  Heights concernedBy(const Stand& stand) const;
  void put(int id, const Stand& stand);
  void remove(int id);
  void measure();

  ADocument& document_;
  std::unordered_map<int, Stand> stands_;
  geo::HeightLists standing_;                // the same, by heights
  geo::SpaceGrid walls_;                     // the walls among them, by their ids
  std::unordered_map<int, Heights> levels_;  // in which the walls of each level stand or have stood
  std::set<int> unmeasured_;                 // columns and what lies on faces count everywhere until then
};

}  // namespace Vantrel::Engine
