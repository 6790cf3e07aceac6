// What bounds rooms in a plan: walls, columns and separation lines, and the walls of linked models.
#pragma once
#include "engine/document/ADocument.h"
#include "engine/rooms/circuits.h"
#include "engine/rooms/PlanKey.h"

namespace Vantrel::Engine {

class RoomBounds {
public:
  RoomBounds(ADocument& document, const PlanKey& plan);
  static bool canBound(const Element& e);                     // in some plan
  static bool stands(const Element& e, const PlanKey& plan);  // at that time, beside that design option
  double getHeight() const { return height_; }

  // None: it does not stand there at that time, or bounds no rooms.
  std::optional<RoomBound> of(ElementId id) const;
  std::vector<RoomBound> ofLink(ElementId id);  // their keys are below zero, and new ones each time

private:
  bool stands(const Element& e) const { return stands(e, plan_); }

  ADocument& document_;
  PlanKey plan_;
  double height_;  // at which all is cut
  int lastLinked_ = 0;
};

}  // namespace Vantrel::Engine
