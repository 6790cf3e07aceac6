// Holes that are nothing else: in walls, floors, ceilings and roofs, and shafts through all floors.
#pragma once
#include <map>
#include <unordered_map>
#include "engine/document/ADocument.h"
#include "engine/geometry/curve.h"
#include "engine/geometry/HeightLists.h"
#include "engine/hosts/Insert.h"
#include "engine/placement/HostLine.h"

namespace Vantrel::Engine {

class HostObj;

class OpeningBase : public ElementClass<OpeningBase, Insert> {
public:
  bool isOpening() const override { return true; }
  std::vector<geo::Curve> getBoundary() const;          // of its sketch, in the order in which it was drawn
  void regenerate(ADocument& document) const override;  // refuses a sketch that encloses nothing
};

// An upright rectangle in a wall, straight or curved.
class WallRectOpening : public ElementClass<WallRectOpening, OpeningBase> {
public:
  FIELD(double, width, 1, Limit::Size);
  FIELD(double, height, 1, Limit::Size);

  void standOnStorey(double height);  // on the one that is there
  // Between two corners, each as near to the wall as it can be. Invalid: they leave no room between them, or beside it.
  static ElementId create(ADocument& document, const HostObj& wall, const geo::Vec& start, const geo::Vec& end);
  // From one corner to the opposite one, along the wall and up: it may lie where its joints make the wall longer.
  static ElementId create(ADocument& document, const HostObj& wall, geo::Vec2 from, geo::Vec2 to);
  ElementId getCategoryId() const override;
  void regenerate(ADocument&) const override {}  // it has no sketch
  std::vector<HostOpening> getOpenings() const override;
  double getWayToMiddle() const override { return width / 2; }
  std::array<geo::Vec, 2> getCorners() const;  // the lower one at its start, and the opposite one
  void transform(const geo::Trf& by) override;
  void turnRound() override { along -= width; }  // its other side comes first
private:
  geo::Vec pointAt(double along, double up) const;  // of the wall, above the sill
  double getBeside() const;                         // so much further along a round wall each of its corners lies
};

// Along a sketch of its own, through a floor, a ceiling or a roof.
class Opening : public ElementClass<Opening, OpeningBase> {
public:
  FIELD(bool, acrossFace);  // at right angles to the face, else upright
  // Curves at any height; they are drawn on the plane of the host's own sketch, or of its level.
  static ElementId create(ADocument& document, const HostObj& host, const std::vector<geo::Curve>& outline,
                          bool acrossFace);
  ElementId getCategoryId() const override;
  std::span<const Check> getChecks() const override;
};

// In the document of a family: through the wall or the ceiling that stands there for the hosts of its instances, and
// through each of those.
class FamilyOpening : public ElementClass<FamilyOpening, Opening> {
public:
  // Where it is not transparent, such views show a blank where it is.
  FIELD(bool, isTransparent3d, true);
  FIELD(bool, isTransparentElev, true);
  // On the host's middle plane; curves beside it are laid onto it. Refuses others, and what encloses nothing.
  static ElementId create(ADocument& document, const HostObj& host, const std::vector<geo::Curve>& outline);
  ElementId getCategoryId() const override;
  std::vector<HostOpening> getOpenings() const override;
  geo::RepPtr getGeometry() const override;  // voids, which cut wherever the family stands
};

// Through a column, a beam or a brace, across one of its middle planes.
class FrameOpening : public ElementClass<FrameOpening, OpeningBase> {
public:
  // On the plane; curves beside it are laid onto it.
  static ElementId create(ADocument& document, const Element& instance, const geo::Frame& plane,
                          const std::vector<geo::Curve>& outline);
  ElementId getCategoryId() const override { return BuiltInCategory::OST_StructuralFramingOpening; }
  geo::RepPtr getGeometry() const override;  // a void
  void regenerate(ADocument& document) const override;
private:
  struct Stood {  // when it was renewed last
    ElementId hostId;
    HostLine host;
    geo::Vec own;
  };
  mutable std::optional<Stood> stood_;
  void followHost() const;
};

// A hole through all slabs from its level up to another one, or without end.
class ShaftOpening : public ElementClass<ShaftOpening, OpeningBase> {
public:
  FIELD(ElementId, topLevelId, {}, Link::Uses);
  FIELD(double, baseOffset, {}, {BuiltInParameter::WALL_BASE_OFFSET, Limit::Offset});  // from its level up to its foot
  FIELD(double, topOffset, {}, {BuiltInParameter::WALL_TOP_OFFSET, Limit::Offset});    // beyond its top level
  void eachHeight(FunctionRef<void(ElementId, double&)> f) override;
  void transform(const geo::Trf& by) override;
  static ElementId create(ADocument& document, const std::vector<geo::Curve>& outline, ElementId bottomLevelId,
                          ElementId topLevelId);
  ElementId getCategoryId() const override { return BuiltInCategory::OST_ShaftOpening; }
  OverviewOf getOverview() const override;
};

// The shafts of a document. A slab asks which ones pass it, so shafts and slabs need no links to each other.
class Shafts final : public Overview {
public:
  explicit Shafts(const ADocument& document);
  void changed(const Element& e) override;
  void gone(const Element& e) override;
  void eachReshaped(FunctionRef<void(ElementId)> f) override;
  struct Shaft {
    const ShaftOpening* element;
    geo::Outline box;       // around it
    std::uint64_t version;  // another one after each change
  };
  std::vector<Shaft> through(const Element& slab, const geo::Outline& plan, double height);
private:
  void noteChange(int shaft, const geo::Outline& box);
  std::map<int, Shaft> all_;
  std::unordered_map<int, geo::Outline> slabs_;  // that have asked
  std::map<int, geo::Outline> changed_;          // where shafts were and are that have since somebody asked for slabs
  geo::HeightLists shaftsByHeight_, slabsByHeight_;
  std::uint64_t version_ = 0;
};

}  // namespace Vantrel::Engine
