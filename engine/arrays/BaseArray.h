// Elements repeated in a row or around an axis. An array makes and removes copies until their number fits, and keeps
// them alike: an edit of one, a move included, goes to all. When it is deleted itself, they stay.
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

class BaseArray : public ElementClass<BaseArray, Repeating> {
public:
  using Ids = kvx::set<ElementId>;
  FIELD(Arr<ArrayPosition>, positions, {}, Link::Gathers);  // the first holds the originals. See Repeated
  FIELD(Shared<Definition>, definition, {}, Link::Uses);
  FIELD(ArrayAnchorMember, anchorMember);

  std::vector<ElementId> getMemberIds() const override;
  void placeMembers() const override;
  std::vector<ElementId> getPlacedIds() const override { return getMemberIds(); }
  bool isLike(const Element& state) const override;
  void becomeLike(const Element& state) const override;
  void conform() const override;
  const Definition* getDefinition() const override { return &*definition; }
  int getNumMembers() const { return positions.size(); }
  virtual bool canHaveNumMembers(int) const { return false; }
  std::vector<ElementId> getOriginalMemberIds() const;
  std::vector<ElementId> getCopiedMemberIds() const;
  void changeNumMembers(ADocument& document, int count, bool amidRegeneration = false) const;
  static bool isElementArrayable(const ADocument& document, ElementId id);

protected:
  virtual geo::Trf way(double) const { return {}; }  // to a place of that reach
  virtual bool endsWhereItBegins() const { return false; }
  void fill(ADocument& document, const Ids& ids, int count, ArrayAnchorMember anchor);
  std::vector<ElementId> dissolve(ADocument& document) const;  // gives the copies

private:
  double reachOf(int position, int count) const;
  geo::Trf frameAt(double reach) const { return way(reach) * getTrf(); }
  Definition::Place getPlace(int position) const;
  void releaseMoved(ADocument& document, const std::vector<ElementId>& changed) const;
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
  bool endsWhereItBegins() const override;
};

}  // namespace Vantrel::Engine
