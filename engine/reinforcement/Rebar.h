// A set of equal bars in a piece of concrete.
#pragma once
#include "engine/reinforcement/BarLayout.h"
#include "engine/reinforcement/RebarShape.h"
#include "engine/repeats/Alike.h"

namespace Vantrel::Engine {

class DBView;
struct BarSet;

// Of a set, which lies at the cover of a face. Sides are those of its own axes: back and front along x, along y, and
// along its normal.
struct HeldSide {
  int side = 0;
  geo::Reference face;  // see HostFace::name
  // So far off the cover, where stirrups lie between, or a row begins later; below 0: it leads so far beyond.
  double within = 0;
  // The cover has pushed it off its own place, which lies so much further out, or in; as soon as it can it goes back
  // there. 0: it is held for good.
  double pushed = 0;
  static constexpr auto members() {
    return std::tuple(&HeldSide::side, &HeldSide::face, &HeldSide::within, &HeldSide::pushed);
  }
  bool isPossible() const {
    return side >= 0 && side < 6 && std::abs(within) <= geo::kLongest && std::abs(pushed) <= geo::kLongest;
  }
  bool operator==(const HeldSide&) const = default;
};

// Where somebody has laid bars beyond a cover, as over a support or into the next storey. All places of a group share
// it, however far their concrete reaches.
struct LeadingSide {
  int side = 0;
  double by = 0;
  static constexpr auto members() { return std::tuple(&LeadingSide::side, &LeadingSide::by); }
  bool isPossible() const { return side >= 0 && side < 4 && by >= 0 && by <= geo::kLongest; }
  bool operator==(const LeadingSide&) const = default;
};

// What is stored is where the bars are, never a rule alone. HeldBars moves them when their host changes.
class Rebar : public ElementClass<Rebar, Element>, public Alike {
public:
  FIELD(ElementId, hostId, {}, Link::LiesIn);
  FIELD(ElementId, shapeId, {}, Link::DiesWith);
  FIELD(ElementId, startHookId, {}, Link::Uses);
  FIELD(ElementId, endHookId, {}, Link::Uses);
  FIELD(RebarHookOrientation, startSide, RebarHookOrientation::Left, BuiltInParameter::REBAR_ELEM_HOOK_START_ORIENT);
  FIELD(RebarHookOrientation, endSide, RebarHookOrientation::Left, BuiltInParameter::REBAR_ELEM_HOOK_END_ORIENT);
  FIELD(XYZ, origin, {}, Placed::Point);  // of the plane of the first bar, in the shape's own origin
  FIELD(XYZ, xVec, XYZ(1, 0, 0), Placed::Direction);
  FIELD(XYZ, yVec, XYZ(0, 1, 0), Placed::Direction);
  FIELD(bool, isTurnedOver);  // the shape is seen from behind: its y runs against that of the plane
  FIELD(BarLayout, layout);
  FIELD(Spiral, spiral);
  FIELD(Arr<HeldSide>, held, {}, {Link::Needs, Own::InEachPlace});
  FIELD(Arr<LeadingSide>, leading, {}, Concerns::Nobody);
  // What it was when it took hold; another number: hands have changed it. It tells of places, so it is not the same in
  // all groups of a type.
  FIELD(std::uint64_t, settledAs, {}, {Concerns::Nobody, Own::InEachPlace});
  static constexpr std::uint64_t kPutThere = 1;                           // by its group: where its host is by now
  FIELD(bool, sticksOut, {}, {Concerns::Nobody, Own::InEachPlace});       // of its host, when it took hold
  FIELD(double, settledThick, {}, {Concerns::Nobody, Own::InEachPlace});  // its bars, by then; 0: nobody knows
  FIELD(Arr<ElementId>, inFrontIn, {}, Link::Remarks);                    // views that show it in front of all else
  FIELD(Arr<ElementId>, solidIn, {}, Link::Remarks);  // and those in space that show it as it is thick
  FIELD(std::string, scheduleMark, {}, {BuiltInParameter::REBAR_ELEM_SCHEDULE_MARK, Concerns::Nobody});

  struct Hooks {
    std::array<const RebarHookType*, 2> types{};
    std::array<RebarHookOrientation, 2> sides{RebarHookOrientation::Left, RebarHookOrientation::Left};
  };
  // The first shape that fits, or a new one. Invalid: there is none, and no new one is wanted.
  static ElementId createFromCurves(ADocument& document, RebarStyle style, const RebarBarType& type, const Hooks& hooks,
                                    const Element& host, const geo::Vec& normal, const std::vector<geo::Curve>& curves,
                                    bool usesShapes, bool makesShape);
  // In a box: x and y say how wide and how high it is.
  static ElementId createFromShape(ADocument& document, const RebarShape& shape, const RebarBarType& type,
                                   const Element& host, const geo::Vec& origin, const geo::Vec& x, const geo::Vec& y);

  ElementId getCategoryId() const override { return BuiltInCategory::OST_Rebar; }
  bool knowsPhases() const override { return true; }
  bool hasOwnPlace() const override { return true; }
  bool hasOwnParameter(ElementId id) const override;  // those of its shape
  bool isParameterModifiable(ElementId id) const override;
  void transform(const geo::Trf& by) override;
  void regenerate(ADocument& document) const override;

  const RebarShape* getShape() const { return document().find<RebarShape>(shapeId); }
  const RebarBarType* getBarType() const { return document().find<RebarBarType>(typeId); }
  RebarBendData getBendData() const;
  Hooks getHooks() const;
  bool hasHooksOfShape() const;
  double getDiameter() const;
  geo::Vec getNormal() const { return cross(geo::toVec(xVec), geo::toVec(yVec)); }
  // Of the first position, whether there is a bar or not. Empty: it has no shape.
  BarPieces getPieces() const;
  std::vector<geo::Curve> getCenterlineCurves(bool adjustForSelfIntersection) const;
  std::optional<geo::Curve> getDistributionPath() const;  // none: it is one bar

  // How many there are, and how long
  int getQuantity() const;
  int getPositions() const;
  double getBarLength() const;
  double getTotalLength() const { return getQuantity() * getBarLength(); }
  double getVolume() const;
  std::optional<double> getSpacing() const;  // none: it is one bar

  // What the layout rule does not work out itself
  Err setMaxSpacing(double spacing);
  Err setPositions(int number);
  Err setArrayLength(double length);
  Err setIncludeFirstBar(bool include);
  Err setIncludeLastBar(bool include);
  void setLayout(const BarLayout& layout);  // refuses what is none

  // From cover to cover, a set is as long as the concrete is in its place, and begins where that does.
  FieldSet getFollowing(FunctionRef<bool(ElementId)> isHere) const override;
  void lieLikeThis(Element& state) const override;
  bool isLike(const Element& state) const override;
  void becomeLike(const Element& state) const override;
  const HeldSide* findEndOfRow() const;  // at which it begins, and not at the other one; null: there is none

  bool isSpiral() const;
  template<auto member> auto getSpiral() const { return spiral.*member; }
  template<auto member> void setSpiral(std::remove_cvref_t<decltype(std::declval<Spiral>().*member)> value) {
    Spiral changed = spiral;
    changed.*member = value;
    requireSpiral(changed);
    spiral = changed;
  }
  double getDepth() const;  // between its planes; 0: it lies in one
  void setDepth(double depth);

  void setHost(const Element& host);
  void setShape(const RebarShape& shape);  // it fills the box that it had, with the hooks of that shape
  void scaleToBox(const geo::Vec& corner, const geo::Vec& x, const geo::Vec& y, std::optional<double> height = {});

  // Views
  bool isInFrontIn(const DBView& view) const;
  void setInFrontIn(const DBView& view, bool is);
  bool isSolidIn(const DBView& view) const;
  void setSolidIn(const DBView& view, bool is);
  geo::RepPtr getGeometry() const override;
  // Within concrete that the view shows there is nothing to be seen of them.
  geo::RepPtr getShapeIn(const DBView& view) const override;
  geo::Extent getExtent() const override;
  void annotate(Notes& notes) const override;

  std::span<const Check> getChecks() const override;
  static void properties(Properties<Rebar>& p);
private:
  bool reachesBothCovers(int axis) const;
  Owner<Rebar> fittedLikeThis(const Element& state) const;
  void requireSpiral(const Spiral& changed) const;
  void takeHooksOf(const RebarShape& shape, const RebarBarType& type);
};

}  // namespace Vantrel::Engine
