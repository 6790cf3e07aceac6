// One of the walls of which a stacked wall consists. That one makes it, and says all that it is; nobody else changes
// it.
#pragma once
#include "engine/walls/StackedWallType.h"
#include "engine/walls/VWall.h"

namespace Vantrel::Engine {

class StackedWallMember : public ElementClass<StackedWallMember, VWall> {
public:
  FIELD(ElementId, stackId, {}, Link::PartOf);
  FIELD(int, tier);  // of the stack's type

  const VWall& getStack() const { return document().at<VWall>(stackId); }
  void follow(const StackedWallType& type, const StackedWallType::Stretch& stretch) const;
  ElementId getWholeId() const override { return stackId; }
  ElementId getCategoryId() const override { return BuiltInCategory::OST_Walls; }
  Needed getNeeded() const override { return Needed::ByItsWhole; }
  bool isParameterModifiable(ElementId id) const override;
  void regenerate(ADocument& document) const override;
private:
  // All that follows from the stack: f(field, value).
  template<class F> void eachGiven(const StackedWallType& type, const StackedWallType::Stretch& stretch, F f) const;
  bool follows(const StackedWallType& type, const StackedWallType::Stretch& stretch) const;
  void leaveToStack() const;
};

}  // namespace Vantrel::Engine
