/*
 * Attaches columns to floors, roofs, foundations, beams and reference planes, and works out where
 * they then end. Each column has two ends, 0 for the foot and 1 for the top, whose settings
 * attach() stores and the other functions read. Upright columns get a height from
 * heightAtTarget(), slanted ones a longer or shorter line from reaching(). cutAtTargets() trims
 * the shape itself, and renewTargetCuts() keeps the cuts in the targets in step with the ends.
 */
#include "engine/families/columnEnds.h"
#include "engine/checks/warnings.h"
#include "engine/families/BeamJoints.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/memberEnds/trimEnds.h"
#include "engine/solids/extent.h"

namespace Vantrel::Engine {

using geo::Frame, geo::Vec;

// --- who can be attached to what

bool canBeAttached(const FamilyInstance& column) { return column.top || column.isSlantedColumn(); }
bool canAttachTo(const Element& target) {
  using enum BuiltInCategory;
  const ElementId category = target.getCategoryId();
  // Family instances are settled here: a beam will do, any other is refused whatever its category.
  if (const auto* beam = cast<FamilyInstance>(&target)) return beam->structuralType == StructuralType::Beam;
  return category == OST_Floors || category == OST_Roofs || category == OST_StructuralFoundation ||
         category == OST_CLines;
}

// Null means that this end is free. It reads through ends at once, so renewTargetCuts() and
// checkTargets() test for those first.
const MemberEnd* attachmentOf(const FamilyInstance& column, int end) {
  const MemberEnd& own = (*column.ends)[end];
  return own.targetId == ElementId() ? nullptr : &own;
}

static void change(const FamilyInstance& member, int end, FunctionRef<void(MemberEnd&)> how) {
  member.document().edit(member)->ends.change([&](MemberEnds& ends) { how(ends[end]); });
}
// Sets these four values one by one, so anything else that the end holds is kept.
void attach(const FamilyInstance& column, int end, const MemberEnd& how) {
  change(column, end, [&](MemberEnd& own) {
    own.targetId = how.targetId, own.offset = how.offset;
    own.cutStyle = how.cutStyle, own.justification = how.justification;
  });
}
void detach(const FamilyInstance& column, int end) { attach(column, end, {}); }

// --- where it ends

// The side of the target that it comes upon first. A reference plane has one only.
static std::optional<Frame> sideOf(const Element& target, Vec place, int end) {
  if (const std::optional<Frame> side = target.getSideAt(geo::toXYZ(place), end == 0)) return side;
  const std::optional<Frame> plane = target.getPlane();
  // An upright plane is never met on the way up or down, and the division below would be by almost
  // zero.
  if (!plane || std::abs(plane->z().z) < geo::kNear) return {};
  // Moves straight up or down onto the plane. With a level plane at 10 and a place at 4, the
  // height is -6 and the point rises by 6.
  return Frame{place + Vec{0, 0, -plane->height(place) / plane->z().z}, plane->x, plane->y};
}

// Under the corners of an upright column, as its type draws it.
static std::vector<Vec> cornersOf(const FamilyInstance& column) {
  const geo::Trf axes = column.getTrf();
  std::vector<Vec> corners{axes.origin};
  const FamilySymbol* type = column.getMasterFamilySymbol();
  const geo::RepPtr shape = type ? type->getRep() : nullptr;
  geo::Extent box;
  if (shape) box.add(*shape);
  if (box.isEmpty()) return corners;
  // The corners of the box are taken at local height 0 and carried into the building. With the
  // origin, that makes five places to try.
  for (const double x : {box.min.x, box.max.x})
    for (const double y : {box.min.y, box.max.y}) corners.push_back(axes.point({x, y, 0}));
  return corners;
}

std::optional<double> heightAtTarget(const FamilyInstance& column, int end) {
  const MemberEnd* how = attachmentOf(column, end);
  const Element* target = how ? column.document().find(how->targetId) : nullptr;
  if (!target || column.driver) return {};
  std::optional<double> first, last;  // that it meets on its way out
  // The sign makes "smaller" mean "met earlier" at both ends. A foot over a slope between 2 and 5
  // gives -5 and -2: going down, it meets 5 first.
  const double way = end ? 1 : -1;
  for (const Vec corner : cornersOf(column))
    if (const std::optional<Frame> side = sideOf(*target, corner, end)) {
      const double at = side->origin.z * way;
      first = std::min(first.value_or(at), at), last = std::max(last.value_or(at), at);
    }
  if (!first) return {};
  using enum ColumnAttachmentJustification;
  // For that foot, Minimum gives 5, Midpoint 3.5 and any other setting 2. The offset is added
  // after the sign is undone, so a positive one means upwards at either end.
  const double at = how->justification == Minimum    ? *first
                    : how->justification == Midpoint ? (*first + *last) / 2
                                                     : *last;
  return at * way + how->offset;
}

// Where a slanted column ends: nothing of it is left beyond this plane.
static std::optional<Frame> planeAt(const FamilyInstance& column, const MemberPlace& place, int end) {
  const MemberEnd* how = attachmentOf(column, end);
  const Element* target = how ? column.document().find(how->targetId) : nullptr;
  const std::optional<Frame> side = target ? sideOf(*target, place.end(end), end) : std::nullopt;
  if (!side) return {};
  Frame plane = Frame::onNormal(side->origin + Vec{0, 0, how->offset}, side->z());
  // The normal is turned to point out of the column, so that the dot product with the outward
  // direction is positive for the callers.
  if (dot(plane.z(), place.out(end)) < 0) plane = Frame::onNormal(plane.origin, -plane.z());
  // A dot product under 0.05 means less than about 3 degrees between plane and column. They would
  // meet far away, if at all, and reaching() divides by this number.
  return dot(plane.z(), place.out(end)) < 0.05 ? std::nullopt : std::optional(plane);  // it runs along the column
}

geo::Curve reaching(const FamilyInstance& column, const geo::Curve& line) {
  const std::optional<MemberPlace> place = column.isSlantedColumn() ? placeOf(column) : std::nullopt;
  if (!place || line.kind() != geo::Curve::Kind::line) return line;
  // The line may have been drawn from the top down. Then its first point belongs to end 1, and the
  // index is turned round.
  const bool isUpwards = dot(line.to() - line.from(), place->out(1)) > 0;
  std::array<Vec, 2> ends{line.from(), line.to()};
  for (const int end : {0, 1})
    if (const std::optional<Frame> plane = planeAt(column, *place, end)) {
      Vec& at = ends[std::size_t(isUpwards ? end : 1 - end)];
      // Slides the end along the axis until its height over the plane is 0. At a height of -2 with
      // a dot product of 1 it moves 2 outwards, and beyond the plane it moves back.
      at += place->out(end) * (-plane->height(at) / dot(plane->z(), place->out(end)));
    }
  // If hardly anything would be left between the ends, the line stays as it was.
  return distance(ends[0], ends[1]) > geo::kShortCurve ? geo::Curve::line(ends[0], ends[1]) : line;
}

// What lies beyond a sloping target goes, where the column is cut by it. A slanted column goes on up to there.
geo::RepPtr cutAtTargets(const FamilyInstance& column, const geo::RepPtr& whole) {
  const std::optional<MemberPlace> place = placeOf(column);
  if (!place || place->kind != MemberPlace::Column) return whole;
  // The shape is drawn in the column's own axes, so ends and planes have to be brought there
  // before trimming.
  const geo::Trf inwards = *column.getTrf().inverse();
  std::array<TrimmedEnd, 2> ends;
  for (const int i : {0, 1}) {
    TrimmedEnd& end = ends[std::size_t(i)];
    end = {inwards.point(place->end(i)), inwards.vector(place->out(i)), {}, length(place->high - place->low)};
    const MemberEnd* how = attachmentOf(column, i);
    // An upright column is cut when its justification is Tangent or its style says so. One with a
    // driver needs neither.
    const bool isCut = how && (how->justification == ColumnAttachmentJustification::Tangent ||
                               how->cutStyle == ColumnAttachmentCutStyle::CutColumn);
    const std::optional<Frame> plane = isCut || column.driver ? planeAt(column, *place, i) : std::nullopt;
    if (!plane) continue;
    end.cut = cutAlong(*place, i, {*plane});
    // An upright column can only lose material here, so its reach is held at 0 or below.
    if (!column.driver) end.cut.reach = std::min(end.cut.reach, 0.0);
    for (Frame& p : end.cut.planes) p = {inwards.point(p.origin), inwards.vector(p.x), inwards.vector(p.y)};
  }
  const bool isWhole = ends[0].cut.isWhole() && ends[1].cut.isWhole();
  return isWhole ? whole : trimmed(*whole, ends);
}

// --- what it cuts

void renewTargetCuts(const FamilyInstance& column) {
  ADocument& document = column.document();
  if (!document.isModifiable() || !column.ends) return;
  // Begins as the list of targets to cut. Those with a cut already are struck off, and what
  // remains at the end is made anew.
  std::vector<ElementId> wanted;
  for (const int end : {0, 1})
    if (const MemberEnd* how = attachmentOf(column, end);
        how && how->cutStyle == ColumnAttachmentCutStyle::CutTarget && document.at<Element>(how->targetId).canBeCut())
      wanted.push_back(how->targetId);
  // A cut of another kind by this column also meets the wish, but only a TargetCut is removed when
  // it is no longer wanted.
  for (const SolidCut* cut : document.users<&SolidCut::cutterId>(column.id()))
    if (const auto known = std::find(wanted.begin(), wanted.end(), cut->cutId); known != wanted.end())
      wanted.erase(known);
    else if (cast<TargetCut>(cut)) document.remove({cut->id()});
  for (const ElementId id : wanted) {
    const auto made = document.add<TargetCut>();
    made->cutterId = column.id();
    made->cutId = id;
  }
}

// --- what may be wrong

void checkTargets(ADocument& document) {
  using I = FamilyInstance;
  for (const ElementId id : idsOfChanged(document, fieldsIn<I, &I::ends, &I::position, &I::typeId, &I::angle>)) {
    const auto* column = document.find<FamilyInstance>(id);
    if (!column || !column->ends || column->driver) continue;
    // No height means that neither the axis nor a corner meets the target, or that the target is
    // gone. The attachment itself stays.
    for (const int end : {0, 1})
      if (const MemberEnd* how = attachmentOf(*column, end); how && !heightAtTarget(*column, end))
        document.postFailure(FailureMessage(BuiltInFailures::ColumnFailures::ColumnJoinNonhitFailure)
                                 .setFailingElement(id)
                                 .setAdditionalElement(how->targetId));
  }
}

}  // namespace Vantrel::Engine
