// Elements repeated in a row or around an axis. An array makes and removes copies until their number fits, and keeps
// them alike: an edit of one, a move included, goes to all. Only who moves the anchor member, and nothing else of it,
// says how far apart they stand. When the array is deleted itself, they stay.
#pragma once
#include <tuple>
#include "engine/geometry/curve.h"
#include "engine/repeats/Repeating.h"
#include "runtime/enumerations/Elements.h"

namespace Vantrel::Engine {

using Tarsil::DB::ArrayAnchorMember;

struct ArrayPosition {
  double reach = 0;  // how far from the originals; 1 is the way that was given for the anchor member
  Slots slots;
  static constexpr auto members() { return std::tuple(&ArrayPosition::reach, &ArrayPosition::slots); }
};
class ArrayPositions : public Arr<ArrayPosition> {
public:
  using Arr::Arr;
  static const ManyIds manyIds;
};

class BaseArray : public ElementClass<BaseArray, Repeating> {
public:
  using Ids = kvx::set<ElementId>;
  FIELD(ArrayPositions, positions, {}, Link::Gathers);  // the first holds the originals. See Repeated
  FIELD(Shared<Definition>, definition, {}, Link::Uses);
  FIELD(ArrayAnchorMember, anchorMember);
  FIELD(Arr<int>, picked);  // the slots of those that somebody chose; the others came along. None: nobody knows

  std::vector<ElementId> getMemberIds() const override;
  std::vector<ElementId> getTwins(ElementId member) const override;
  bool outlives(FunctionRef<bool(ElementId)> goes) const override;  // it is nothing but its members
  void placeMembers() const override;
  std::vector<ElementId> getPlacedIds() const override { return getMemberIds(); }
  std::optional<Seat> findSeat(ElementId member) const override;
  ElementId findAt(Seat seat) const override;
  bool isLike(const Element& state) const override;
  void becomeLike(const Element& state) const override;
  bool knowsItsMembers() const override;
  void conform() const override;
  std::vector<Definition::Seen> getSeen() const override;
  void returnTo(std::vector<Definition::Seen> seen) const override { seen_ = std::move(seen); }
  const Definition* getDefinition() const override { return &*definition; }
  int getNumMembers() const { return positions.size(); }
  virtual bool canHaveNumMembers(int) const { return false; }
  std::vector<ElementId> getOriginalMemberIds() const { return getPickedIds(0, std::min(1, positions.size())); }
  std::vector<ElementId> getCopiedMemberIds() const { return getPickedIds(1, positions.size()); }
  bool isAnchor(ElementId member) const;  // it stands where the way to the others leads
  void changeNumMembers(ADocument& document, int count, bool amidRegeneration = false) const;
  static bool isElementArrayable(const ADocument& document, ElementId id);

protected:
  virtual geo::Trf way(double) const { return {}; }  // to a place of that reach
  virtual bool endsWhereItBegins() const { return false; }
  // What leads from the one point to the other and keeps the members in their row; none: nothing does.
  virtual std::optional<geo::Trf> findStep(geo::Vec, geo::Vec) const { return {}; }
  virtual void spread(const geo::Trf& /*step*/, double /*reach*/) {}  // so much farther at that reach
  void fill(ADocument& document, const Ids& ids, int count, ArrayAnchorMember anchor);
  std::vector<ElementId> dissolve(ADocument& document) const;  // gives the copies

private:
  std::vector<ElementId> getPickedIds(int from, int to) const;
  int getAnchor() const { return anchorMember == ArrayAnchorMember::Second ? 1 : positions.size() - 1; }
  double reachOf(int position, int count) const;
  geo::Trf frameAt(double reach) const { return way(reach) * getTrf(); }
  Definition::Place getPlace(int position) const;
  void followAnchor(ADocument& document, const std::vector<ElementId>& changed) const;
  void releaseMoved(ADocument& document, const std::vector<ElementId>& changed) const;
  std::vector<std::vector<ElementId>> byPosition(const std::vector<ElementId>& changed) const;
  void closeGaps(ADocument& document) const;
  mutable std::vector<Definition::Seen> seen_;  // of each position
};

class Pattern : public ElementClass<Pattern, BaseArray> {  // in a row
public:
  FIELD(XYZ, translation, {}, Placed::Direction);  // to the anchor member
  static bool isValidArraySize(int count) { return count >= 2 && count <= 200; }
  bool canHaveNumMembers(int count) const override { return isValidArraySize(count); }
  static ElementId create(ADocument& document, const Ids& ids, int count, const XYZ& translationToAnchorMember,
                          ArrayAnchorMember anchor);
  static std::vector<ElementId> arrayElementsWithoutAssociation(ADocument& document, const Ids& ids, int count,
                                                                const XYZ& translationToAnchorMember,
                                                                ArrayAnchorMember anchor);
protected:
  geo::Trf way(double reach) const override;
  std::optional<geo::Trf> findStep(geo::Vec from, geo::Vec to) const override;
  void spread(const geo::Trf& step, double reach) override;
};

class RadialArray : public ElementClass<RadialArray, BaseArray> {
public:
  FIELD(XYZ, center, {}, Placed::Point);
  FIELD(XYZ, direction, {}, Placed::Direction);  // of the axis
  FIELD(double, sweep);                          // about it, to the anchor member
  void transform(const geo::Trf& by) override;
  static bool isValidArraySize(int count) { return count >= 3 && count <= 200; }
  bool canHaveNumMembers(int count) const override { return isValidArraySize(count); }
  static ElementId create(ADocument& document, const Ids& ids, int count, const geo::Curve& axis, double angle,
                          ArrayAnchorMember anchor);
  static std::vector<ElementId> arrayElementsWithoutAssociation(ADocument& document, const Ids& ids, int count,
                                                                const geo::Curve& axis, double angle,
                                                                ArrayAnchorMember anchor);
protected:
  geo::Trf way(double reach) const override;
  std::optional<geo::Trf> findStep(geo::Vec from, geo::Vec to) const override;
  void spread(const geo::Trf& step, double reach) override;
  bool endsWhereItBegins() const override;
};

}  // namespace Vantrel::Engine
