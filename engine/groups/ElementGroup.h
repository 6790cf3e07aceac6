// Elements that are handled as one. A group is a place of its type's definition: an edit of a member goes to all groups
// of the type, and the type can be placed again even when no group is left.
#pragma once
#include "engine/placement/ComesDown.h"
#include "engine/placement/Storey.h"
#include "engine/repeats/Repeating.h"
#include "engine/solids/extent.h"
#include "engine/types/ElementType.h"

namespace Vantrel::Engine {

class ElementGroup : public ElementClass<ElementGroup, Repeating>, public StoreyByStorey, public ComesDown {
public:
  // Its members and what stands in them, for each element of the definition. Repeated tells when they change.
  FIELD(Slots, slots, {}, {Link::Gathers, Concerns::Nobody});

  // Its own levels, where its type names none of the model: then it stands on the lowest one, and its origin counts
  // from there. So each place of a typical storey belongs to its own, and rises with it.
  FIELD(Arr<OwnLevel>, levels, {}, {Link::Needs, Concerns::Nobody});

  ElementId getCategoryId() const override {
    return ownerViewId == ElementId() ? BuiltInCategory::OST_IOSModelGroups : BuiltInCategory::OST_IOSDetailGroups;
  }
  // With a type of its own. Invalid: there is nothing that could stand in a group.
  static ElementId create(ADocument& document, const kvx::set<ElementId>& elementIds);
  std::vector<ElementId> getMemberIds() const override;  // ascending
  std::vector<ElementId> getTwins(ElementId member) const override;
  bool outlives(FunctionRef<bool(ElementId)> goes) const override;  // it is nothing but its members
  geo::Extent getExtent() const override;                           // around its members
  geo::Trf getTrf() const override;
  void eachHeight(FunctionRef<void(ElementId, double&)> f) override;
  void placeMembers() const override;
  std::vector<ElementId> getPlacedIds() const override { return slots.ids(); }
  std::optional<Seat> findSeat(ElementId member) const override;
  ElementId findAt(Seat seat) const override { return seat.slot < slots.size() ? slots[seat.slot].id : ElementId(); }
  bool isLike(const Element& state) const override;
  void becomeLike(const Element& state) const override;
  bool knowsItsMembers() const override { return !seen_.slots.empty(); }
  void conform() const override;
  std::vector<Definition::Seen> getSeen() const override;
  void returnTo(std::vector<Definition::Seen> seen) const override { seen_ = std::move(seen[0]); }
  const Definition* getDefinition() const override;
  std::vector<ElementId> ungroup() const;  // the group goes, its former members stay
  void prepareToRise(double by) const override;
  void comeDown(FunctionRef<bool(ElementId)> isNew) const override;
private:
  friend class ElementGroupType;
  void defineType() const;
  void dissolve() const;
  void takeMembers(const std::vector<ElementId>& ids) const;
  Spot getSpot() const;
  Definition::Place getPlace() const { return {slots, getSpot(), seen_}; }
  void findLevels(const Definition& definition) const;
  void standByItself(const Definition& definition) const;
  void standAsMuchHigherAs(const ElementGroup& other) const;
  bool standsOn(const ElementGroup& other) const;
  std::vector<ElementId> findFootings(const std::vector<ElementId>& among) const;
  void leaveFootings(const std::vector<ElementId>& among, bool isNew = false) const;
  bool releaseMoved(ADocument& document, const std::vector<ElementId>& changed) const;
  mutable Definition::Seen seen_;
};

class ElementGroupType : public ElementClass<ElementGroupType, ElementType> {
public:
  FIELD(Shared<Definition>, definition, {}, {Link::Uses, Concerns::Nobody});
  ElementId getCategoryId() const override { return BuiltInCategory::OST_IOSModelGroups; }
  void regenerate(ADocument& document) const override;
  std::vector<ElementId> getPlacedInstances() const;
  void applyTo(const Element& group) const override;          // its members become those of this type
  ElementId placeGroupAtLocation(const XYZ& location) const;  // refuses when nothing of the definition is left
  // Two people have worked on it, each in his copy of the model: all its groups become like one that both know. Those
  // that gave way to what the others have are also told as they were here; null: this one did not. IsShared: both know.
  void reunite(FunctionRef<const ElementGroup*(ElementId)> asItWasHere, FunctionRef<bool(ElementId)> isShared) const;
private:
  friend class ElementGroup;
  bool isIn(const Definition& definition) const;  // a group of this type, or another that has one in itself
  void define(const Shared<Definition>& as) const;
  void replaceMembers(const ElementGroup& group) const;
  const Level* findGround(const Definition& of) const;
  void leaveLevels() const;
  void leaveLevelsAlike(const std::vector<const ElementGroup*>& groups) const;  // all of them, or none
  void leaveLevelsFor(const ElementGroup& first) const;
  void leaveLevelsToRise(double by) const;  // if another storey lies there
};

}  // namespace Vantrel::Engine
