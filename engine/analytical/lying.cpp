/*
 * Moves the line or plane of an element from where it is built to where its analytical model's
 * rules put it. lieAsSaid chooses by kind: framing members are treated end by end and axis by
 * axis, walls by one sideways rule and a rule for foot and head, slabs and footings by height
 * alone. Projection onto a datum goes through projected in all three cases. The model's own offset
 * comes last and applies even where there are no rules.
 */
#include "engine/analytical/lying.h"
#include "engine/analytical/AnalyticalModel.h"
#include "engine/document/ADocument.h"
#include "engine/families/FamilyInstance.h"
#include "engine/framing/StructuralSettings.h"
#include "engine/slabs/Floor.h"
#include "engine/walls/VWall.h"
#include "engine/walls/WallType.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Trf, geo::Vec;
using enum AnalyticalProjectionType;

Vec projected(const ADocument& document, Vec point, Vec along, const AxisRule& rule) {
  const Element* datum = document.find(rule.datumId);
  const std::optional<geo::Frame> plane = datum ? datum->getPlane() : std::nullopt;
  const double across = plane ? dot(plane->z(), along) : 0;
  // Nearly parallel to the plane the division below would throw the point far away. A datum that
  // is gone or has no plane gives 0 and ends here too.
  if (std::abs(across) < 1e-3) return point;
  const bool isLevel = std::abs(plane->z().z) > 0.5;
  // The limit holds for upright planes only; a level draws its point from any distance.
  if (!isLevel && std::abs(plane->height(point)) > kFarFromGrid) return point;
  // A distance within the tolerance is dropped and the point lands in the plane itself; a larger
  // one is kept.
  const bool isElsewhere = std::abs(rule.above) >
                           StructuralSettings::of(document).analyticalModelVerticalAutofixTolerance;
  const double height = isElsewhere ? rule.above * plane->z().z : 0;
  // Dividing by across makes up for a slanting direction. With a level at 10, a point at 10.5 and
  // along upwards, the move is (0 - 0.5) / 1 and ends at 10; with 12 kept as the height it is 11.5
  // and ends at 22.
  return point + along * ((height - plane->height(point)) / across);
}

static AnalyticalProjectionType seenInMirror(AnalyticalProjectionType type) {
  return type == SideOne ? SideTwo : type == SideTwo ? SideOne : type;
}
// In a span from -1 to 0, Top and SideOne give 0, Bottom and SideTwo give -1, and whatever else is
// passed gives the middle, -0.5.
static double placeIn(const geo::Interval& span, AnalyticalProjectionType type) {
  return type == Top || type == SideOne ? span.to : type == Bottom || type == SideTwo ? span.from : span.middle();
}

static Bone lie(const FamilyInstance& member, Bone bone, const AnalyticalModel& model) {
  std::array<Vec, 2> ends{bone.end(0), bone.end(1)};
  const bool isColumn = bone.kind == BoneKind::Column;
  std::optional<MemberSection> section;
  const Vec way = unit(ends[1] - ends[0]);
  for (const int end : {0, 1}) {
    // A reference, so that each axis starts from where the one before has put the end.
    Vec& at = ends[std::size_t(end)];
    const EndRule& rule = model.ruleAt(end);
    for (const int axis : {0, 1, 2}) {
      const AxisRule& r = rule.axis(axis);
      if (r.projection == AutoDetect || r.projection == LocationLine) continue;
      // Worked out once and only when a rule needs it, as many members follow none.
      if (!section) section = sectionOf(member);
      // The section has two axes. A beam's 1 and 2 are its 0 and 1, while a column's 0 and 1 are
      // taken as they are and its 2 is the direction of the line.
      const std::size_t side = std::size_t(isColumn ? axis : axis - 1);
      const Vec along = isColumn && axis == 2 ? way : section->axes[side];
      if (r.projection == DatumPlane) at = projected(member.document(), at, along, r);
      else if (!(isColumn && axis == 2)) {  // a column's line lies in its middle already
        // A flipped member has its sides exchanged, and the rule still means the side that is
        // named.
        const auto own = axis == 1 && member.flippedY ? seenInMirror(r.projection) : r.projection;
        // For a column the middle is taken off: a span from -0.5 to 1 has its middle at 0.25, so
        // SideOne moves the line by 0.75.
        at += along * (placeIn(section->spans[side], own) - (isColumn ? section->spans[side].middle() : 0));
      }
    }
    // Added after the projections, so that a datum plane does not swallow it.
    at += geo::toVec(rule.offset);
  }
  // Ends that have met leave no line to stretch; the old one stays and isVoid tells others not to
  // rely on it.
  bone.isVoid = distance(ends[0], ends[1]) <= geo::kShortCurve;
  if (!bone.isVoid) bone.line = stretched(bone.line, ends[0], ends[1]);
  return bone;
}

static Bone lie(const VWall& wall, Bone bone, const AnalyticalModel& model) {
  const EndRule &foot = model.ruleAt(0), &head = model.ruleAt(1);
  // Flipping turns the sign, so SideOne changes sides with the wall: for a width of 1 and a middle
  // of 0.25 it lies at 0.75, or at -0.25 when flipped.
  const double half = wall.getWidth() / 2 * (wall.flipped ? -1 : 1), middle = wall.getMiddle();
  const auto* type = wall.document().find<WallType>(wall.typeId);
  const auto at = [&](double aside) { bone.line = lineOfWall(wall, aside); };
  // The foot's rule alone decides how the whole wall lies sideways. A projection without a branch
  // here leaves the line as the bone had it.
  if (foot.y.projection == SideOne) at(middle + half);
  else if (foot.y.projection == SideTwo) at(middle - half);
  else if (foot.y.projection == LocationLine) at(0);
  else if (foot.y.projection == CenterOfCore && type)
    at(middle + type->offsetOf(WallLocationLine::CoreCenterline) * (wall.flipped ? -1 : 1));
  else if (foot.y.projection == DatumPlane && bone.line.kind() == Curve::Kind::line) {
    // Each end is taken square to the wall onto the plane, which only a straight wall can follow.
    const Vec way = unit(bone.end(1) - bone.end(0)), aside = cross({0, 0, 1}, way);
    bone.line = stretched(bone.line, projected(wall.document(), bone.end(0), aside, foot.y),
                          projected(wall.document(), bone.end(1), aside, foot.y));
  }
  const auto heightOf = [&](const AxisRule& r, double own) {
    // Foot and head are both projected above the wall's start, and the one height holds for its
    // whole length.
    const Vec from{bone.end(0).x, bone.end(0).y, own};
    return r.projection == DatumPlane ? projected(wall.document(), from, {0, 0, 1}, r).z : own;
  };
  const double low = heightOf(foot.z, bone.end(0).z);
  bone.top = heightOf(head.z, bone.top);
  bone.line = bone.line.transformed(Trf::move({0, 0, low - bone.end(0).z}));
  return bone;
}

// Slabs and footings: as high as their upper side.
static Bone lieFlat(const Element& e, Bone bone, const AnalyticalModel& model) {
  const AxisRule& r = model.ruleAt(0).z;
  const Vec at = bone.end(0);
  // Measured from the upper side: a slab 0.8 thick spans -0.8 to 0, so Center lowers it by 0.4 and
  // Bottom by 0.8.
  geo::Interval depth{-bone.thickness, 0};
  // A footing made from a family takes its span from what is built, unless that is empty.
  if (const auto* footing = cast<FamilyInstance>(&e); footing && r.projection != AutoDetect)
    if (const geo::Extent box = footing->getExtent(); !box.isEmpty()) depth = {box.min.z - at.z, box.max.z - at.z};
  // Stays 0 for AutoDetect and other projections without a branch, which keeps the upper side.
  double rise = 0;
  if (r.projection == DatumPlane) rise = projected(e.document(), at, {0, 0, 1}, r).z - at.z;
  else if (r.projection == Top || r.projection == Center || r.projection == Bottom) rise = placeIn(depth, r.projection);
  else if (const auto* slab = cast<Floor>(&e); slab && r.projection == CenterOfCore)
    if (const auto* type = e.document().find<HostObjAttr>(slab->typeId))
      rise = depth.middle() + type->getCompoundStructure().offsetOf(WallLocationLine::CoreCenterline);
  bone.line = bone.line.transformed(Trf::move({0, 0, rise}));
  bone.top += rise;
  return bone;
}

Bone lieAsSaid(const Element& e, Bone bone, const AnalyticalModel& model) {
  if (model.getRules()) {
    // The casts rely on the kind alone: a bone of a framing kind must come from a FamilyInstance,
    // one of the wall kind from a VWall.
    if (isFraming(bone.kind)) bone = lie(static_cast<const FamilyInstance&>(e), std::move(bone), model);
    else if (bone.kind == BoneKind::Wall) bone = lie(static_cast<const VWall&>(e), std::move(bone), model);
    else bone = lieFlat(e, std::move(bone), model);
  }
  const Vec by = geo::toVec(model.offset);
  if (by == Vec()) return bone;
  bone.line = bone.line.transformed(Trf::move(by));
  // The top is kept apart from the line and has to rise with it.
  bone.top += by.z;
  return bone;
}

}  // namespace Vantrel::Engine
