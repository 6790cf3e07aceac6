// Labels of rooms, spaces and areas on a plan. They outlive what they speak of.
#pragma once
#include "engine/geometry/name.h"
#include "engine/rooms/RoomElem.h"
#include "engine/texts/Writing.h"

namespace Vantrel::Engine {

class RoomTag : public ElementClass<RoomTag, Element>, public OnStorey {
public:
  FIELD(RoomKind, kind);
  FIELD(ElementId, roomId, {}, {Link::Measures, Concerns::Nobody});
  FIELD(XYZ, point, {}, Placed::Point);
  FIELD(bool, hasLeader, {}, {BuiltInParameter::LEADER_LINE, Concerns::Nobody});

  static ElementId create(ADocument& document, ElementId viewId, const RoomElem& room, geo::Vec2 at);
  static BuiltInCategory categoryOf(RoomKind kind);
  ElementId getCategoryId() const override { return categoryOf(kind); }
  const RoomElem* getRoom() const { return document().find<RoomElem>(roomId); }  // null: it is gone
  bool canBeMoved() const override { return true; }
  void transform(const geo::Trf& by) override;
  std::string getText() const;  // what its type says; without one, name and number
  Writing getWriting() const;
  geo::Extent getExtent() const override;
  void annotate(Notes& notes) const override;
  std::vector<geo::Reference> getNoted() const override { return {geo::Reference{{roomId}, {}}}; }
private:
  void riseToLevel(double by) override;  // onto the plan of that level
  geo::Frame getPaper() const;
};

}  // namespace Vantrel::Engine
