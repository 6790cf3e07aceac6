// Bars that lie side by side over an area of a host's face, or along a path on it. Nothing of them is stored: they are
// laid when somebody asks.
#pragma once
#include "engine/geometry/region.h"
#include "engine/placement/AtEdge.h"
#include "engine/reinforcement/BarLayout.h"
#include "engine/reinforcement/BarPiece.h"
#include "engine/reinforcement/RebarHost.h"
#include "engine/repeats/Alike.h"
#include "engine/sketches/CurveElem.h"

namespace Vantrel::Engine {

struct LaidBar {
  int layer = 0, row = 0;
  double diameter = 0;
  BarPieces pieces;
};
// Bars that differ in nothing but their place.
struct BarRow {
  int layer = 0;
  ElementId barTypeId;
  std::array<ElementId, 2> hookTypeIds;
  bool hooksInSameDirection = true;
  double length = 0;
  int count = 0;
};
struct LaidBars {
  std::vector<LaidBar> bars;
  std::vector<BarRow> rows;
  bool isTooMany = false;
  double getLength() const;
};

struct BarEnd {  // a hook, or none
  ElementId hookTypeId;
  bool isTurnedOut = false;  // towards the face; usually it leads into the concrete
  static constexpr auto members() { return std::tuple(&BarEnd::hookTypeId, &BarEnd::isTurnedOut); }
};

// Of the line of a wall, seen from above: where it was, and how far it has gone along that line.
struct StretchedEnd {
  geo::Vec at, by;
};

class ReinforcementRegion : public ElementClass<ReinforcementRegion, Element> {
public:
  FIELD(ElementId, hostId, {}, Link::LiesIn);
  FIELD(geo::Reference, face, {}, Link::Needs);  // of the host, on which it is drawn

  // Of a host, on which regions lie: the upper or the outer one. None: it has no such face.
  static std::optional<geo::Reference> findFace(const Element& host);
  bool hasOwnPlace() const override { return true; }
  bool canBeMoved() const override { return true; }
  bool knowsPhases() const override { return true; }
  void regenerate(ADocument& document) const override;  // refuses a sketch of which nothing can be made
  // What is drawn stays on its face, and goes where the host went by itself, as with its level.
  void follow(const std::vector<HostFace>& faces, const std::optional<geo::Trf>& along) const;
  // After that, with what is drawn up to these, or to an end of the host's line.
  virtual void followEdges(const std::vector<HostFace>&, std::span<const StretchedEnd>) const {}

  const LaidBars& getBars() const;
  int getCount() const;
  int countRows() const { return int(getBars().rows.size()); }
  double getTotalLength() const { return getBars().getLength(); }
  double getVolume() const;

  std::optional<geo::Frame> getPlane() const override;  // of its face; z leads out of the host
  geo::RepPtr getGeometry() const override;
  geo::RepPtr getShapeIn(const DBView& view) const override;
  geo::Extent getExtent() const override;
  void annotate(Notes& notes) const override;
  std::span<const Check> getChecks() const override;
  virtual void warn() const {}  // of what nobody can have meant
  static void properties(Properties<ReinforcementRegion>& p);
protected:
  // Where its face lies, what it covers, and where the opposite one is.
  struct Ground {
    geo::Frame plane;               // z out of the host
    std::vector<geo::Region> area;  // labels number the covers
    std::vector<double> covers;
    std::array<double, 2> depths{};  // below the plane, at which the covers of both sides end
    double thickness = 0;
  };
  std::optional<Ground> getGround() const;  // none: the face is gone
  virtual LaidBars lay() const { return {}; }
  virtual void requireSketch() const {}
  // A bar in the host: straight, with hooks that lead into it or out of it.
  LaidBar makeBar(int layer, const RebarBarType& type, geo::Vec from, geo::Vec to, geo::Vec inwards,
                  const std::array<BarEnd, 2>& ends) const;
  virtual geo::Vec getWay() const { return {}; }  // in which its bars run
private:
  std::vector<geo::Curve> getSketched() const;
  bool isSeenIn(const Notes& notes) const;
  void drawSymbol(Notes& notes, const geo::Frame& plane) const;
  struct Known;
  mutable std::shared_ptr<const Known> known_;  // as it was laid last, and from what
};

// --- areas

class AreaReinforcementType : public ElementClass<AreaReinforcementType, ElementType> {
public:
  ElementId getCategoryId() const override { return BuiltInCategory::OST_AreaRein; }
  Needed getNeeded() const override { return Needed::OneOfItsClass; }
};

// A side of an area. It may say itself which hooks the bars have that end there.
class ReinforcementCurve : public ElementClass<ReinforcementCurve, CurveElem>, public AtEdge {
public:
  FIELD(bool, overrides, {}, BuiltInParameter::REBAR_SYSTEM_OVERRIDE);
  FIELD(Arr<BarEnd>, ends, {}, Link::Uses);  // for each layer
  // The face of the host that goes down there, and where its middle was then: it goes with that edge until somebody
  // moves it.
  FIELD(geo::Reference, edge, {}, {Link::Needs, Concerns::Nobody});
  FIELD(XYZ, settledAt, {}, {Placed::Point, Concerns::Nobody});
  BarEnd getEnd(int layer) const { return layer < ends.size() ? ends[layer] : BarEnd(); }
  void setEnd(int layer, const BarEnd& end);

  ElementId getNeighbour() const override { return edge.path.empty() ? ElementId() : edge.path[0]; }
  FieldSet getFollowing() const override;
  void leaveNeighbour() override { edge = {}; }
  void followNeighbours() const override;  // all of its area, as soon as the host is up to date
  void findNeighbours(FunctionRef<bool(ElementId)>) override {}
  static void properties(Properties<ReinforcementCurve>& p);
};

struct RegionLayer {
  bool isOn = false;
  ElementId barTypeId;
  double spacing = 1;
  int number = 10;  // of bars, where the layout rule asks for it
  BarEnd end;
  bool isPossible() const { return spacing > 0 && spacing <= geo::kLongest && number >= 1; }
  static constexpr auto members() {
    return std::tuple(&RegionLayer::isOn, &RegionLayer::barTypeId, &RegionLayer::spacing, &RegionLayer::number,
                      &RegionLayer::end);
  }
};

class AreaReinforcement : public ElementClass<AreaReinforcement, ReinforcementRegion> {
public:
  // Along the direction and across it, at its own face; then at the opposite one.
  static constexpr int kLayers = 4;
  FIELD(Arr<RegionLayer>, layers, {}, Link::Uses);
  FIELD(RebarLayoutRule, rule, RebarLayoutRule::MaximumSpacing, BuiltInParameter::REBAR_SYSTEM_LAYOUT_RULE);
  FIELD(XYZ, direction, XYZ(1, 0, 0), Placed::Direction);
  FIELD(double, offset, {}, {BuiltInParameter::REBAR_SYSTEM_ADDL_TOP_OFFSET, Limit::Offset});  // further in
  FIELD(double, oppositeOffset, {}, {BuiltInParameter::REBAR_SYSTEM_ADDL_BOTTOM_OFFSET, Limit::Offset});

  // Curves at any height above the face. Invalid: the host has no face for it.
  static ElementId create(ADocument& document, const Element& host, const std::vector<geo::Curve>& curves,
                          const geo::Vec& direction);
  ElementId getCategoryId() const override { return BuiltInCategory::OST_AreaRein; }
  RegionLayer getLayer(int number) const { return number < layers.size() ? layers[number] : RegionLayer(); }
  void setLayer(int number, const RegionLayer& layer);
  void followEdges(const std::vector<HostFace>& faces, std::span<const StretchedEnd> ends) const override;
  void warn() const override;
  static void properties(Properties<AreaReinforcement>& p);
protected:
  LaidBars lay() const override;
  void requireSketch() const override;
  geo::Vec getWay() const override { return geo::toVec(direction); }
private:
  bool isTooThin(const Ground& ground) const;
};

// --- paths

class PathReinforcementType : public ElementClass<PathReinforcementType, ElementType> {
public:
  ElementId getCategoryId() const override { return BuiltInCategory::OST_PathRein; }
  Needed getNeeded() const override { return Needed::OneOfItsClass; }
};

struct PathBar {
  ElementId typeId;
  double length = 6;
  BarEnd start, end;
  bool isPossible() const { return length >= geo::kShortCurve && length <= geo::kLongest; }
  static constexpr auto members() {
    return std::tuple(&PathBar::typeId, &PathBar::length, &PathBar::start, &PathBar::end);
  }
};

class PathCurve : public ElementClass<PathCurve, CurveElem>, public AtEdge, public Alike {
public:
  // The faces of the host that go down where it begins, along it, and where it ends: it goes with these edges until
  // somebody moves it.
  FIELD(Arr<geo::Reference>, edges, {}, {Link::Needs, Concerns::Nobody, Own::InEachPlace});
  geo::Reference getEdge(int number) const { return number < edges.size() ? edges[number] : geo::Reference(); }

  ElementId getNeighbour() const override { return getEdge(1).path.empty() ? ElementId() : edges[1].path[0]; }
  using Alike::getFollowing;
  FieldSet getFollowing() const override;
  void leaveNeighbour() override { edges = {}; }
  void followNeighbours() const override;  // all of its path, as soon as the host is up to date
  void findNeighbours(FunctionRef<bool(ElementId)>) override {}
  bool isLike(const Element& state) const override;  // where it ends along its edge
};

class PathReinforcement : public ElementClass<PathReinforcement, ReinforcementRegion> {
public:
  FIELD(PathBar, primary, {}, Link::Uses);
  FIELD(PathBar, alternating, {}, Link::Uses);  // every second one
  FIELD(bool, alternates, {}, BuiltInParameter::PATH_REIN_ALTERNATING);
  FIELD(double, spacing, 1, {BuiltInParameter::PATH_REIN_SPACING, Limit::Size});
  FIELD(double, offset, {}, {BuiltInParameter::PATH_REIN_ADDL_OFFSET, Limit::Offset});            // further in
  FIELD(double, alternatingOffset, {}, {BuiltInParameter::PATH_REIN_ALT_OFFSET, Limit::Offset});  // from the path
  FIELD(bool, isFlipped);   // its bars lie to the right of the path
  FIELD(bool, isOpposite);  // at the opposite face
  // Where its corners were when its lines found their edges.
  FIELD(Arr<XYZ>, settledAt, {}, {Placed::Point, Concerns::Nobody, Own::InEachPlace});

  static ElementId create(ADocument& document, const Element& host, const std::vector<geo::Curve>& curves, bool flip);
  ElementId getCategoryId() const override { return BuiltInCategory::OST_PathRein; }
  void transform(const geo::Trf& by) override { Parent::transform(by), isFlipped ^= by.mirrors(); }
  void followEdges(const std::vector<HostFace>& faces, std::span<const StretchedEnd> ends) const override;
  void warn() const override;
  static void properties(Properties<PathReinforcement>& p);
protected:
  LaidBars lay() const override;
  void requireSketch() const override;
  geo::Vec getWay() const override;
};

}  // namespace Vantrel::Engine
