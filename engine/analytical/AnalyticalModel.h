// What the analysis takes an element for: its line, surface or point, and what somebody has said of that. One belongs
// to each element that bears. Where it lies follows from its neighbours, too: that is asked of the Framework.
#pragma once
#include "engine/analytical/rules.h"
#include "engine/elements/Element.h"
#include "engine/placement/Oriented.h"
#include "engine/repeats/Alike.h"
#include "engine/solids/graphics.h"
#include "runtime/enumerations/Documents.h"

namespace Vantrel::Engine {

struct Stance;
using Tarsil::DB::StructuralReleaseType;
using Tarsil::DB::Structure::AnalyticalCurveSelector, Tarsil::DB::Structure::AnalyticalCurveType,
    Tarsil::DB::Structure::AnalyticalRigidLinksOption, Tarsil::DB::Structure::AnalyticalSupportPriority,
    Tarsil::DB::Structure::AnalyticalSupportType, Tarsil::DB::Structure::AnalyzeAs;

struct AnalyticalSupport {
  AnalyticalSupportType type{};
  AnalyticalSupportPriority priority{};
  ElementId elementId{};              // that bears
  geo::Vec point{};                   // where
  std::optional<geo::Curve> curve{};  // along which
  std::optional<geo::Pick> face{};    // on which
};

// A part of an analytical model, as somebody names it.
struct AnalyticalSelection {
  AnalyticalCurveSelector part = AnalyticalCurveSelector::WholeCurve;
  std::optional<geo::Curve> curve{};  // none: the first
  explicit AnalyticalSelection(AnalyticalCurveSelector part = AnalyticalCurveSelector::WholeCurve) : part(part) {}
  explicit AnalyticalSelection(const geo::Curve& curve,
                               AnalyticalCurveSelector part = AnalyticalCurveSelector::WholeCurve)
      : part(part),
        curve(curve) {}
};

class AnalyticalModel : public ElementClass<AnalyticalModel, Element>, public Oriented, public Alike {
public:
  using Selector = AnalyticalElementSelector;
  using Direction = AnalyticalDirection;

  FIELD(ElementId, elementId, {}, Link::PartOf);
  bool isSameThingAs(const Element& other) const override {
    return elementId == static_cast<const AnalyticalModel&>(other).elementId;
  }
  FIELD(bool, isOff);                                      // by hand. It is so, too, while its element bears nothing
  FIELD(AnalyzeAs, analyzedAs, AnalyzeAs::NotApplicable);  // of members. Walls and floors say it themselves
  FIELD(AnalyticalRigidLinksOption, rigidLinks, AnalyticalRigidLinksOption::Disabled);
  FIELD(bool, isApproximated, {}, BuiltInParameter::STRUCTURAL_ANALYTICAL_TESSELLATE);
  FIELD(double, deviation, 1.0 / 12);
  FIELD(bool, usesHardPoints, {}, BuiltInParameter::STRUCTURAL_ANALYTICAL_HARD_POINTS);
  FIELD(XYZ, offset, {}, Placed::Direction);            // of all of it
  FIELD(Shared<ModelRules>, rules, {}, Link::Uses);     // null: nobody has said anything
  FIELD(Arr<SketchRule>, sketchRules, {}, Link::Uses);  // where lines of a slab do not look for what bears them

  static const AnalyticalModel* of(const Element& e);  // null: it has none
  const Element& getElement() const;
  ElementId getCategoryId() const override;
  std::string getName() const override;
  bool canBeMoved() const override { return false; }  // alone. What was said of it goes and turns with its element
  bool hasOwnPlace() const override { return rules || geo::toVec(offset) != geo::Vec(); }
  void transform(const geo::Trf& by) override;
  void eachHeight(FunctionRef<void(ElementId, double&)> f) override;
  FieldSet getFollowing(FunctionRef<bool(ElementId)> isHere) const override;
  bool isLike(const Element& state) const override;  // in what somebody has said of it
  void becomeLike(const Element& state) const override;
  bool canBeInDesignOption() const override { return true; }
  Tarsil::DB::WorksetKind getWorksetKind() const override { return Tarsil::DB::WorksetKind::UserWorkset; }
  Needed getNeeded() const override { return Needed::ByItsWhole; }

  // --- where it lies
  bool isPoint() const;
  bool isLine() const;                                                // of a member or a strip
  std::vector<geo::Curve> getCurves(AnalyticalCurveType type) const;  // of a surface, its outline
  const Stance* getStance() const;  // null: it belongs to no member, or that is none now
  std::optional<geo::Curve> getCurve() const;
  std::optional<geo::Vec> getPoint() const;
  std::vector<geo::CurveLoop> getOutline() const;    // of a surface
  std::optional<geo::Curve> getLink(int end) const;  // from there to where its neighbour lies
  std::vector<AnalyticalSupport> getSupports() const;
  bool isFullySupported() const;
  void annotate(Notes& notes) const override;
  geo::RepPtr getGeometry() const override;

  // --- what can be said of it
  const ModelRules* getRules() const;  // its own, or as a truss says of its members; null: nobody has said anything
  const EndRule& ruleAt(int end) const;
  bool isEnabled() const;
  bool canDisable() const;
  void enable(bool on);
  bool isModified() const;

  bool canHaveRigidLinks() const;
  bool isRigidLinksOptionValid(AnalyticalRigidLinksOption option) const;
  void setRigidLinks(AnalyticalRigidLinksOption option);
  bool hasRigidLinksWith(ElementId neighbour) const;

  AxisSet axesOf(Selector selector, Direction direction) const;
  AnalyticalProjectionType getProjection(Selector selector, Direction direction) const;
  void setProjection(Selector selector, Direction direction, AnalyticalProjectionType type);
  bool isProjectionValid(Selector selector, Direction direction, AnalyticalProjectionType type) const;
  ElementId getDatum(Selector selector, Direction direction) const;
  void setDatum(Selector selector, Direction direction, ElementId id);
  bool isDatumValid(Selector selector, Direction direction, ElementId id) const;

  bool looks(Direction direction) const;  // for whom it could end at
  void setLooks(Direction direction, bool on);
  std::vector<ElementId> getFound(Direction direction) const;
  AnalyticalAlignmentMethod getAlignment(Selector selector, Direction direction) const;
  void setAlignment(Selector selector, Direction direction, AnalyticalAlignmentMethod method);
  void disconnect(Selector selector);

  bool canBeOffset() const;  // footings stay under what they bear
  void setOffset(const XYZ& by);
  void turn(const geo::Trf& by) override;
  XYZ getEndOffset(Selector selector) const;
  void setEndOffset(Selector selector, const XYZ& by);

  // A part of it, as loads and dimensions name it. None: it has no such part.
  std::optional<geo::Reference> getReference(AnalyticalCurveSelector part, int curve = 0) const;
  std::optional<geo::Reference> getReference(const AnalyticalSelection& selection) const;
  struct Part {
    int curve = 0, end = -1;  // no end: all of the curve
  };
  std::optional<Part> findPart(const geo::Reference& reference) const;

  void setReleased(int end, int freedoms);  // a bit for each of Fx, Fy, Fz, Mx, My, Mz

  bool canBeAdjusted() const { return isMemberLine(); }
  bool isSource(const geo::Reference& source) const;
  bool isTarget(const geo::Reference& target, const geo::Reference& source) const;
  void adjust(const geo::Reference& source, const geo::Reference& target, bool lock);
  bool resetAdjustment();
  bool isAdjusted() const;
  std::vector<ElementId> getAdjustedTo() const;

  bool canApproximate() const;
  void setApproximated(bool on);
  void setDeviation(double feet);
  bool canUseHardPoints() const { return canApproximate(); }
  void setUsesHardPoints(bool on);

  AnalyzeAs getAnalyzeAs() const;
  bool isAnalyzeAsValid(AnalyzeAs as) const;
  void setAnalyzeAs(AnalyzeAs as);

  const AxisRule& ruleOf(int tag) const;  // of a line of its sketch
  template<class F> void changeRuleOf(int tag, F f) {
    for (SketchRule& r : sketchRules)
      if (r.tag == tag) return f(r.rule);
    f(sketchRules.appendOne({tag, {}}).rule);
  }
  static void properties(Properties<AnalyticalModel>& p);
private:
  std::optional<BoneKind> getKind() const;
  BoneKind needKind() const;  // refuses while its element bears nothing
  bool isMemberLine() const;
  template<class F> void changeRules(F f);
  Shared<ModelRules> rulesLike(const AnalyticalModel& other) const;
};

}  // namespace Vantrel::Engine
