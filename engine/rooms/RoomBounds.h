// What bounds rooms in a plan: walls, also those of glass and on the faces of masses, columns and separation lines, and
// the walls of linked models.
#pragma once
#include "engine/document/ADocument.h"
#include "engine/geometry/heights.h"
#include "engine/rooms/circuits.h"
#include "engine/rooms/PlanKey.h"

namespace Vantrel::Engine {

using geo::Heights;

class RoomBounds {
public:
  RoomBounds(ADocument& document, const PlanKey& plan);
  static bool canBound(const Element& e);                                // in some plan
  static bool stands(const Element& e, const PlanKey& plan);             // at that time, beside that design option
  static double heightOf(const ADocument& document, ElementId levelId);  // at which its plans cut all
  double getHeight() const { return height_; }
  static Heights heightsOf(const Element& e);  // in which a column, or what lies on a face, may bound rooms

  // None: it does not stand there at that time, or bounds no rooms.
  std::optional<RoomBound> of(ElementId id) const;
  std::vector<RoomBound> ofLink(ElementId id);  // their keys are below zero, and new ones each time

  // An end of a line lies in a wall or at its face. Else it was meant to end at one that it misses by less than kMiss.
  static bool endsInWall(ADocument& document, Vec2 end, double height);

private:
  CurvePtr upToWalls(const geo::Curve& line) const;
  bool stands(const Element& e) const { return stands(e, plan_); }

  ADocument& document_;
  PlanKey plan_;
  double height_;
  int lastLinked_ = 0;
};

}  // namespace Vantrel::Engine
