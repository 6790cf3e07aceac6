// A profile along one wall: a moulding on it, or a groove in it. Those of a wall type run along all its walls.
#pragma once
#include "engine/hosts/HostObjAttr.h"
#include "engine/solids/graphics.h"
#include "engine/walls/VWall.h"

namespace Vantrel::Engine {

class WallSweepAttr : public ElementClass<WallSweepAttr, HostObjAttr> {  // the type of mouldings, or of grooves
public:
  FIELD(WallSweepType, kind);
  FIELD(ElementId, profileId, {}, {Link::Uses, BuiltInParameter::WALL_SWEEP_PROFILE_PARAM});
  FIELD(ElementId, materialId, {}, {Link::Uses, BuiltInParameter::MATERIAL_ID_PARAM});
  ElementId getCategoryId() const override {
    return kind == WallSweepType::Reveal ? BuiltInCategory::OST_Reveals : BuiltInCategory::OST_Cornices;
  }
};

class WallSweep : public ElementClass<WallSweep, HostObj> {
public:
  FIELD(ElementId, wallId, {}, Link::Shapes);
  FIELD(WallSweepInfo, info, {}, Link::Uses);

  static bool isAllowedOn(const VWall& wall);
  static ElementId create(ADocument& document, const VWall& wall, const WallSweepAttr& type, WallSweepInfo info);
  ElementId getCategoryId() const override;
  geo::RepPtr getGeometry() const override;  // a groove has none: see its wall
  void regenerate(ADocument& document) const override;
  std::span<const Check> getChecks() const override;
private:
  struct Made;
  mutable std::shared_ptr<const Made> made_;  // along a curved wall: that takes long
};

// What runs along a wall, with the element or the type that it belongs to.
struct WallProfile {
  ElementId owner;
  WallSweepInfo info;
  std::vector<geo::Vec2> outline;  // out of the wall and up
  // Pieces between the ends of the wall, and what cuts them. The outer side may be the left or the right one. What
  // cannot be made there is left out: then the answer to the last question is no.
  std::vector<geo::SolidPtr> getSolids(const WallShape& wall, bool outerIsLeft, bool* isComplete = nullptr) const;
  bool operator==(const WallProfile&) const = default;
};
std::vector<WallProfile> profilesOf(const VWall& wall);  // those of its type
std::vector<WallProfile> groovesOf(const VWall& wall);
// What is left of a wall between its grooves. Those that cannot be cut are left out, and their owners told when asked.
geo::SolidPtr withoutGrooves(const VWall& wall, const WallShape& shape, const geo::SolidPtr& solid,
                             kvx::set<ElementId>* uncut = nullptr);

}  // namespace Vantrel::Engine
