/*
 * Reduces a structural element to its bare shape for the analysis: a line, a wall's foot line with
 * a top, or a point. boneKindOf sorts the element first, and boneOf then hands it on by type.
 * Columns get their line from the middle of their section, walls and strips from the wall's plan
 * line, slabs and footings a dot. Sketched outlines are lifted plumb onto a slab's upper side, and
 * stretched fits a curve to new ends for whoever moves them later.
 */
#include "engine/analytical/Bone.h"
#include "engine/families/columnEnds.h"
#include "engine/families/FamilyInstance.h"
#include "engine/footings/ContFooting.h"
#include "engine/geometry/planes.h"
#include "engine/sketches/Sketch.h"
#include "engine/slabs/Floor.h"
#include "engine/solids/extent.h"
#include "engine/walls/VWall.h"
#include "engine/walls/WallLine.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Trf, geo::Vec;

static Curve dotAt(Vec at) { return Curve().transformed(Trf::move(at)); }

std::optional<BoneKind> boneKindOf(const Element& e) {
  if (const auto* instance = cast<FamilyInstance>(&e)) switch (instance->structuralType) {
      case StructuralType::Beam:
        return BoneKind::Beam;
      case StructuralType::Brace:
        return BoneKind::Brace;
      case StructuralType::Column:
        return BoneKind::Column;
      case StructuralType::Footing:
        return BoneKind::Footing;
      default:
        return {};
    }
  // A stacked wall has no kind of its own, so nothing is made of it.
  if (const auto* wall = cast<VWall>(&e)) return wall->isStacked() ? std::nullopt : std::optional(BoneKind::Wall);
  if (const auto* floor = cast<Floor>(&e)) return floor->getIsFooting() ? BoneKind::FoundationSlab : BoneKind::Floor;
  return cast<ContFooting>(&e) ? std::optional(BoneKind::StripFooting) : std::nullopt;
}

bool bearsNow(const Element& e) {
  const std::optional<BoneKind> kind = boneKindOf(e);
  // The kind comes from a checked cast in boneKindOf, so it settles the type for these static
  // casts. Kinds other than walls and floors bear as soon as they have one.
  if (kind == BoneKind::Wall) return static_cast<const VWall&>(e).usage != StructuralWallUsage::NonBearing;
  return kind == BoneKind::Floor ? static_cast<const Floor&>(e).isStructural : kind.has_value();
}

// --- members

static geo::Extent shapeOf(const FamilyInstance& member) {  // straight, however it is bent
  geo::Extent box;
  const bool isBent = member.driver && member.driver->kind() != Curve::Kind::line;
  if (const geo::RepPtr rep = isBent ? member.getWholeRep() : member.getRep())
    for (const geo::SolidPtr& solid : solidsOf(*rep)) box.add(*solid);
  return box;
}

MemberSection sectionOf(const FamilyInstance& member) {
  const Trf at = member.getTrf();
  const bool isColumn = member.structuralType == StructuralType::Column;
  MemberSection section{{geo::unit(isColumn ? at.x : at.y), geo::unit(isColumn ? at.y : at.z)}};
  // Without solids the spans stay 0 to 0, and the axis then runs through the member's own line or
  // origin.
  if (const geo::Extent box = shapeOf(member); !box.isEmpty()) {
    const geo::Interval x{box.min.x, box.max.x}, y{box.min.y, box.max.y}, z{box.min.z, box.max.z};
    section.spans = {isColumn ? x : y, isColumn ? y : z};
  }
  return section;
}

// The axis of its section, upwards.
static std::optional<Curve> lineOfColumn(const FamilyInstance& column) {
  const MemberSection s = sectionOf(column);
  // A section that spans -0.5 to 1.5 along an axis shifts the line by 0.5 that way.
  const Vec aside = s.axes[0] * s.spans[0].middle() + s.axes[1] * s.spans[1].middle();
  if (column.driver) {
    const Curve line = reaching(column, column.driver->transformed(Trf::move(aside)));
    return line.from().z <= line.to().z ? line : line.reversed();
  }
  // A missing length counts as 0 and is turned away with those too short to make a line.
  const double length = column.getLength().value_or(0);
  if (length < geo::kShortCurve) return {};
  const Trf at = column.getTrf();
  const Vec foot = at.origin + aside;
  return Curve::line(foot, foot + geo::unit(at.z) * length);
}

static std::optional<Bone> boneOf(const FamilyInstance& member, BoneKind kind) {
  if (kind == BoneKind::Footing) { return Bone{kind, dotAt(geo::toVec(member.getLocation()))}; }
  if (kind == BoneKind::Column) {
    const std::optional<Curve> line = lineOfColumn(member);
    return line ? std::optional(Bone{kind, *line}) : std::nullopt;
  }
  return member.driver ? std::optional(Bone{kind, *member.driver}) : std::nullopt;
}

// --- walls, slabs, strips

Curve lineOfWall(const VWall& wall, double aside) {
  const WallLine line = wall.getLine();
  const double length = line.length(), foot = wall.getFoot();
  const auto at = [&](double along) {
    const geo::Vec2 p = line.plan(along, aside);
    return Vec{p.u, p.v, foot};
  };
  // The third point fixes the bend: a length of 10 gives points at 0 and 10, and the one at 5 that
  // the arc passes through.
  return line.bend.radius ? Curve::arc(at(0), at(length), at(length / 2)) : Curve::line(at(0), at(length));
}

// What is drawn in plan, on the upper side of a slab that slopes: an arc becomes a piece of an ellipse.
static Curve laidOn(const geo::Frame& plane, const Curve& drawn) {
  const Vec normal = plane.z();
  const auto up = [&](Vec p) { return plumbOnto(plane, {p.x, p.y, 0}); };
  if (drawn.kind() == Curve::Kind::line) return Curve::line(up(drawn.from()), up(drawn.to()));
  const auto* arc = std::get_if<geo::Ellipse>(&drawn.shape());
  // On a plane that is all but level the shape stays as drawn, so lifting it by the rise at its
  // start is enough.
  if (normal.z > 1 - geo::kParallel || !arc || !arc->isArc)
    return drawn.transformed(Trf::move(up(drawn.from()) - drawn.from()));
  // An arc drawn the other way round has its frame's z downwards. Turning the second axis over
  // lets the angle still grow along the drawn direction.
  const double side = arc->frame.z().z > 0 ? 1 : -1;
  const Vec way = unit(Vec{plane.x.x, plane.x.y, 0}), across = plane.y * side, from = drawn.from() - arc->frame.origin;
  const double start = std::atan2(dot(from, across), dot(from, way));
  // Seen in plan the ellipse must cover the circle, so it is longer along the slope: a radius of 4
  // under a normal.z of 0.8 becomes 5. Angles in plan stay the ellipse's parameters, so the sweep
  // is kept.
  return Curve::ellipse({up(arc->frame.origin), plane.x, across}, arc->rx / normal.z, arc->rx, start,
                        start + drawn.end() - drawn.start());
}

std::vector<geo::CurveLoop> laidOn(const Floor& slab, const Sketch& sketch) {
  std::vector<geo::CurveLoop> loops;
  const geo::Frame plane = slab.getUpperSide();
  for (std::vector<geo::CurveLoop>& profile : sketch.getPlan().profiles)
    for (geo::CurveLoop& loop : profile) {
      for (Curve& c : loop.curves) c = laidOn(plane, c);
      loops.push_back(std::move(loop));
    }
  return loops;
}

// Empty for what is no floor, and for a floor without a sketch.
std::vector<geo::CurveLoop> outlineOf(const Element& slab) {
  const auto* floor = cast<Floor>(&slab);
  const Sketch* sketch = floor ? Sketch::findOf<Sketch>(slab, 0) : nullptr;
  return sketch ? laidOn(*floor, *sketch) : std::vector<geo::CurveLoop>();
}

static std::optional<Bone> boneOf(const Floor& slab, BoneKind kind) {
  const geo::Extent box = slab.getExtent();
  if (box.isEmpty()) return {};
  const Vec middle{box.middle().x, box.middle().y, slab.getHeight()};
  return Bone{kind, dotAt(middle), middle.z, slab.getThickness()};
}

std::optional<Bone> boneOf(const Element& e) {
  const std::optional<BoneKind> kind = boneKindOf(e);
  if (!kind) return {};
  if (const auto* member = cast<FamilyInstance>(&e)) return boneOf(*member, *kind);
  if (const auto* slab = cast<Floor>(&e)) return boneOf(*slab, *kind);
  const auto* strip = cast<ContFooting>(&e);
  const auto* wall = strip ? e.document().find<VWall>(strip->wallId) : cast<VWall>(&e);
  // Written as a negated comparison, this also turns away a length that is not a number.
  if (!wall || !wall->axis || !(wall->axis->length() > geo::kShortCurve)) return {};
  const double foot = wall->getFoot();
  // With a foot at 2 and a height of 10 a wall reaches 12, while the strip under it stays flat at
  // 2.
  return Bone{*kind, lineOfWall(*wall, wall->getMiddle()), strip ? foot : foot + wall->height,
              strip ? 0 : wall->getWidth()};
}

// --- curves

Curve stretched(const Curve& curve, Vec from, Vec to) {
  if (curve.kind() == Curve::Kind::line) return Curve::line(from, to);
  const Vec before = curve.to() - curve.from(), now = to - from;
  // A closed curve has no chord to turn or scale by, so it is just moved to the new start.
  if (length(before) < geo::kShortCurve || length(now) < geo::kShortCurve)
    return curve.transformed(Trf::move(from - curve.from()));
  const Trf turn = geo::shortestTurn(unit(before), unit(now));
  const double scale = length(now) / length(before);
  // One scale for all three axes keeps an arc an arc. A chord of 10 along x that becomes 20 along
  // y is turned by a quarter and doubled; the origin then puts the start on from, and the end
  // falls on to.
  Trf by{turn.x * scale, turn.y * scale, turn.z * scale, {}};
  by.origin = from - by.vector(curve.from());
  return curve.transformed(by);
}

}  // namespace Vantrel::Engine
