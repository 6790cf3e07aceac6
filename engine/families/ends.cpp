// Where beams, braces and columns end: at others, at levels, and at what a column is attached to.
#include "engine/datums/Level.h"
#include "engine/document/ADocument.h"
#include "engine/elements/Joint.h"
#include "engine/elements/Properties.h"
#include "engine/families/BeamJoints.h"
#include "engine/families/columnEnds.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/families/notches.h"
#include "engine/families/properties.h"
#include "engine/memberEnds/BeamBearer.h"
#include "engine/parameters/parameters.h"
#include "engine/solids/feature.h"

namespace Vantrel::Engine {

using geo::Vec;

OverviewOf FamilyInstance::getOverview() const {
  return [](ADocument& document) -> const Overview& { return document.overview<BeamJoints>(); };
}

// Beams and braces do.
static bool endsAtOthers(const FamilyInstance& e) {
  // The driver is tested here too, so whoever gets true may use the line without asking again.
  return e.driver && (e.structuralType == StructuralType::Beam || e.structuralType == StructuralType::Brace);
}
geo::RepPtr FamilyInstance::getRep() const {
  // An unfinished beam or brace gets its shape from the joints, which depend on its neighbours.
  // Anything else starts from its own whole shape.
  if (endsAtOthers(*this) && !ends->isFinished)
    return withoutNotches(*this, document().overview<BeamJoints>().getRep(*this));
  const geo::RepPtr whole = getWholeRep();
  // From the inside out: cut at the targets, then reach out, then take the notches away. An
  // instance without ends, or without a shape, skips all three.
  return ends && whole ? withoutNotches(*this, reachingOut(*this, cutAtTargets(*this, whole))) : whole;
}

geo::RepPtr shapeThen(const FamilyInstance& e, const Standpoint& when) {
  // Another standpoint matters only to a shape that the joints determine, so all others give their
  // present geometry. So does a member for which the joints have no shape at that standpoint.
  const bool mayDiffer = !(when == Standpoint()) && endsAtOthers(e) && !e.ends->isFinished;
  const geo::RepPtr rep = mayDiffer ? e.document().overview<BeamJoints>().getRepThen(e, when) : nullptr;
  return rep ? placed(e, withoutNotches(e, rep)) : e.getGeometry();
}

// --- whom it meets

// None: it is free there.
static std::optional<JoinType> typeOf(const MemberPlace& place, int end, const BeamPlan::Meeting& meeting) {
  // A member that passes through decides first, whatever other ends meet here.
  if (!meeting.passing.empty()) return JoinType::Abut;
  // The only end is the member's own.
  if (meeting.ends.size() == 1) return {};
  // The member is found by its address, and the result is used without a test. So place must come
  // from the same plan as the meeting, and the meeting must be the one at this end.
  const auto own = std::ranges::find_if(
      meeting.ends, [&](const BeamPlan::Meeting::End& e) { return e.member == &place && e.number == end; });
  if (!own->isExtended) return JoinType::Abut;
  // If two ends meet and both are extended, both are mitred. If only one is, that one is squared
  // off and the other abuts it.
  return meeting.extended() > 1 ? JoinType::Miter : JoinType::SquareOff;
}

// A ground beam hangs below its line, and so below the foot of the column at which it ends; another beam lies on the
// head of its column. So columns reach a little beyond their own ends.
static MemberPlace reachingOn(MemberPlace column, bool down, bool up) {
  constexpr double kBeyond = 0.05;  // enough to touch what is there
  const Vec by = column.frame[0].x * kBeyond;
  column.line = geo::Curve::line(column.end(0) - by * down, column.end(1) + by * up);
  // The frames must move with the line, or the ends would still be taken to lie where they were. A
  // column from 0 to 3 that reaches on both ways runs from -0.05 to 3.05.
  column.frame[0].origin = column.line.from(), column.frame[1].origin = column.line.to();
  return column;
}
// The beam misses the column as it stands, but stops at it once the column's top is raised a
// little.
static bool liesOnHead(const BeamPlan& plan, const MemberPlace& beam, int end, const MemberPlace& column) {
  return beam.kind == MemberPlace::Beam && !plan.stopsAt(beam, end, column) &&
         plan.stopsAt(beam, end, reachingOn(column, false, true));
}
static void eachColumnAt(const BeamPlan& plan, const MemberPlace& member, int end,
                         FunctionRef<void(const MemberPlace&)> f) {
  // The search box spans the four corners of the section at this end. Its margin of 0.1 is wider
  // than the 0.05 by which columns reach on, so a column that only touches is still found.
  geo::Outline around;
  const geo::Frame& frame = member.frame[std::size_t(end)];
  for (const double y : {member.low.u, member.high.u})
    for (const double z : {member.low.v, member.high.v}) around.add(frame.origin + frame.y * y + frame.z() * z);
  plan.eachNear(around.grown(0.1), [&](const MemberPlace& other) {
    if (other.kind == MemberPlace::Column) f(other);
  });
}

Joint FamilyInstance::getJoint(int end) const {
  Joint joint;
  // Columns and whatever else does not end at others get an empty joint.
  if (!endsAtOthers(*this)) return joint;
  const BeamPlan& plan = document().overview<BeamJoints>().plan();
  const MemberPlace* place = plan.find(id());
  if (!place) return joint;
  const BeamPlan::Meeting meeting = plan.meetingAt(*place, end);
  for (const BeamPlan::Meeting::End& e : meeting.ends)
    if (e.member != place) joint.ends.push_back({e.member->id, e.number});
  for (const MemberPlace* other : meeting.passing)
    if (other->kind != MemberPlace::Column) joint.passing.push_back(other->id);
    else if (!document().find(other->id)->getCurve()) joint.passingBeside.push_back(other->id);
  // Only a beam that nothing passes can rest on something. What bears it, and a column whose head
  // it lies on, are added to those beside and do not change the type of the joint.
  if (place->kind == MemberPlace::Beam && meeting.passing.empty()) {
    BeamBearer::each(document(), *place, end, [&](ElementId id) { joint.passingBeside.push_back(id); });
    eachColumnAt(plan, *place, end, [&](const MemberPlace& column) {
      if (liesOnHead(plan, *place, end, column) && !document().find(column.id)->getCurve())
        joint.passingBeside.push_back(column.id);
    });
  }
  joint.type = typeOf(*place, end, meeting);
  return joint;
}

// Where columns stand on each other, a brace ends at both, but runs beside one of them. So does a beam, which hangs
// below its line: the upper column may begin under the floor. One that lies there with its middle belongs to the lower.
// At a corner column, beams end beside each other, and belong to that: also when one of them lies a little off.
static bool runsBeside(const MemberPlace& member, int end, const MemberPlace& other) {
  const geo::Frame& frame = member.frame[std::size_t(end)];
  const geo::Vec2 middle = (member.low + member.high) * 0.5;
  // A point 0.1 back from the end, in the middle of the section, tells on which side of a column's
  // foot or head the member lies.
  const Vec inside = frame.origin - member.out(end) * 0.1 + frame.y * middle.u + frame.z() * middle.v;
  const double up = dot(inside - other.end(0), other.frame[0].x), length = other.line.length();
  // The bounds are shifted alike, so that exactly one of two stacked columns matches. If the lower
  // is 3 long and the point lies at the seam, it is at 3 along the lower, which counts, and at 0
  // along the upper, which does not.
  if (other.kind == MemberPlace::Column) return up > geo::kNear && up < length + geo::kNear;
  // Beside a beam or brace, the end must be more than this far from both of its ends, so one of
  // length 3 or less never qualifies.
  constexpr double kCorner = 1.5;
  const Vec line = other.line.closest(frame.origin).point;
  // Measured across the other's line and level, so a difference in height does not count as lying
  // aside.
  const double aside = dot(frame.origin - line, cross(other.frame[0].x, {0, 0, 1}));
  return up > kCorner && up < length - kCorner && std::abs(aside) < geo::kShortCurve;
}
static bool belongsToAnother(const BeamPlan& plan, const MemberPlace& member, int end, const MemberPlace& own) {
  // Running beside its own column settles the matter before any other is looked at.
  if (runsBeside(member, end, own)) return false;
  bool found = false;
  eachColumnAt(plan, member, end, [&](const MemberPlace& column) {
    // Another column claims the end if the member stops there and runs beside it, or if it does
    // not stop there but lies on its head.
    found = found ||
            (column.id != own.id && (plan.stopsAt(member, end, column) ? runsBeside(member, end, column)
                                                                       : liesOnHead(plan, member, end, column)));
  });
  return found;
}

// Whether a beam that only touches a column belongs to it: on its head, or hanging at its foot. Whoever else bears it
// there holds it.
static bool touches(const ADocument& document, const BeamPlan& plan, const MemberPlace& beam, int end,
                    const MemberPlace& column) {
  // The column is lengthened both ways here, so a beam at its foot passes as well as one on its
  // head.
  if (beam.kind != MemberPlace::Beam || column.kind != MemberPlace::Column ||
      !plan.stopsAt(beam, end, reachingOn(column, true, true)))
    return false;
  const Joint joint = document.find(beam.id)->getJoint(end);
  // On the head, the joint may list this very column among those beside, so that list need not be
  // empty. At the foot it must be, as anything in it bears the beam already.
  return joint.passing.empty() && (liesOnHead(plan, beam, end, column) || joint.passingBeside.empty());
}

// Of a column, all that end at it.
std::vector<CurveEnd> FamilyInstance::getEndsBetween() const {
  std::vector<CurveEnd> all;
  if (structuralType == StructuralType::NonStructural) return all;
  const BeamPlan& plan = document().overview<BeamJoints>().plan();
  const MemberPlace* place = plan.find(id());
  if (!place) return all;
  const bool isColumn = place->kind == MemberPlace::Column;
  // The search covers the lengthened column, or beams that only touch its head or foot would not
  // be visited. An end that stops here counts unless it belongs to another; one that does not stop
  // must at least touch.
  plan.eachNear((isColumn ? reachingOn(*place, true, true) : *place).reach(), [&](const MemberPlace& other) {
    for (const int end : {0, 1})
      if (plan.stopsAt(other, end, *place) ? !belongsToAnother(plan, other, end, *place)
                                           : touches(document(), plan, other, end, *place))
        all.push_back({other.id, end});
  });
  // Sorted by id and then by end, so the result does not depend on the order in which the plan
  // visits members.
  std::sort(all.begin(), all.end(), [](const CurveEnd& a, const CurveEnd& b) {
    return std::pair(a.elementId, a.number) < std::pair(b.elementId, b.number);
  });
  return all;
}

std::optional<geo::Frame> FamilyInstance::getSideAt(const XYZ& point, bool isUpper) const {
  // Sides are sought on the whole shape, before ends are cut or notched. A member that is not
  // structural has none.
  const geo::RepPtr shape = structuralType == StructuralType::NonStructural ? nullptr : getWholeRep();
  return shape ? geo::sideAt(*shape, getTrf(), geo::toVec(point), isUpper) : std::nullopt;
}

// --- how long it is

std::optional<double> FamilyInstance::getReach() const {
  // A slanted column is measured along its line as it reaches its targets, not along the line it
  // was drawn with.
  return isSlantedColumn() ? std::optional(reaching(*this, *driver).length()) : getLength();
}
std::optional<double> FamilyInstance::getCutLength() const {
  const std::optional<double> length = getReach();
  // A finished member has its reaches stored, so the joints are not asked.
  if (length && ends->isFinished) return *length + ends->startReach + ends->endReach;
  // Structural members that do not end at others, such as columns, keep their length; those that
  // are not structural have no cut length.
  if (!length || !endsAtOthers(*this)) return structuralType == StructuralType::NonStructural ? std::nullopt : length;
  const BeamPlan& plan = document().overview<BeamJoints>().plan();
  const MemberPlace* place = plan.find(id());
  // A negative reach shortens: a length of 5 with reaches of -0.2 and 0.1 gives 4.9. A member that
  // the plan does not know keeps its full length.
  const double cut = place ? *length + plan.cutOf(*place, 0).reach + plan.cutOf(*place, 1).reach : *length;
  // With a length of 3 and -1.6 at both ends nothing would be left, so 3 is returned.
  return cut > geo::kShortCurve ? cut : *length;  // one that lies within others stays whole
}

// --- what users read and set of them

static const Level* levelOf(const FamilyInstance& e) {
  return endsAtOthers(e) ? e.document().find<Level>(e.levelId) : nullptr;
}
static std::optional<ElementId> getReferenceLevel(const FamilyInstance& e) {
  return endsAtOthers(e) ? std::optional(e.levelId) : std::nullopt;
}
static void setReferenceLevel(FamilyInstance& e, ElementId id) {
  // An id that names no level is ignored and the member keeps the one it has.
  if (e.document().find<Level>(id)) e.levelId = id;
}

// The end is a template argument, so that each end has a function of its own to register as a
// property.
template<int end> static std::optional<double> getEndHeight(const FamilyInstance& e) {
  const Level* level = levelOf(e);
  return level ? std::optional((end ? e.driver->to() : e.driver->from()).z - level->elevation) : std::nullopt;
}
template<int end> static void setEndHeight(FamilyInstance& e, double height) {
  const geo::Curve& line = *e.driver;
  // The present height is used without a test, so the member must have a level and a line. If the
  // end is 3 above its level and 5 is asked for, it moves up by 2.
  const Vec up{0, 0, height - *getEndHeight<end>(e)};
  // Only this end moves; the other stays, so slope and length change.
  const geo::Curve tilted = geo::Curve::line(end ? line.from() : line.from() + up, end ? line.to() + up : line.to());
  // Checked before anything is set: a curved member, or a line that the member does not allow, is
  // refused and left as it was.
  if (line.kind() != geo::Curve::Kind::line || !e.allowsCurve(tilted))
    throw ArgumentException("The member cannot end at this height.", "value");
  e.setCurve(tilted);
}

template<int end> static std::optional<bool> isAttached(const FamilyInstance& e) {
  return canBeAttached(e) ? std::optional(attachmentOf(e, end) != nullptr) : std::nullopt;
}
template<int end> static void setAttached(FamilyInstance& e, bool is) {
  // Switching off detaches. Switching on cannot attach, as a bare yes names no target; it is
  // accepted only where an attachment already exists.
  if (!is) detach(e, end);
  else if (!attachmentOf(e, end)) throw ArgumentException("Nobody has said what the column ends at.", "value");
}
template<int end, auto field> static auto getOfAttachment(const FamilyInstance& e) {
  const MemberEnd* own = attachmentOf(e, end);
  // No value at an end that is not attached.
  return own ? std::optional(own->*field) : std::nullopt;
}
template<int end, auto field, class T> static void setOfAttachment(FamilyInstance& e, T value) {
  e.ends.change([&](MemberEnds& ends) { ends[end].*field = value; });
}

template<int end, int bearer> static std::optional<ElementId> getConnection(const FamilyInstance& e) {
  const bool isColumn = e.structuralType == StructuralType::Column;
  // With bearer 0 the property applies to beams and braces, with 1 to columns; elsewhere it has no
  // value.
  return (bearer ? isColumn : endsAtOthers(e)) ? std::optional((*e.ends)[end].connectionId) : std::nullopt;
}
// Types say to which ends they apply.
template<int end, int bearer> static void setConnection(FamilyInstance& e, ElementId id) {
  using enum Tarsil::DB::Structure::StructuralConnectionApplyTo;
  const int applies = int(!bearer ? BeamsAndBraces : end ? ColumnTop : ColumnBase);
  const Element* type = e.document().find(id);
  // An id without an element passes this test, so a connection can be taken away again.
  if (type && !(getParameterValue(*type, BuiltInParameter::STRUCT_CONNECTION_APPLY_TO) == ParameterValue(applies)))
    throw ArgumentException("This connection is one for other ends.", "value");
  e.ends.change([&](MemberEnds& ends) { ends[end].connectionId = id; });
}

template<auto field> static auto getOfMember(const FamilyInstance& e) {
  return endsAtOthers(e) ? std::optional((*e.ends).*field) : std::nullopt;
}
template<auto field, class T> static void setOfMember(FamilyInstance& e, T value) {
  e.ends.change([&](MemberEnds& ends) { ends.*field = value; });
}
static std::optional<BracePlanRepresentation> getPlanRepresentation(const FamilyInstance& e) {
  // A brace without a line still gets none, as getOfMember asks for one.
  return e.structuralType == StructuralType::Brace ? getOfMember<&MemberEnds::inPlans>(e) : std::nullopt;
}

template<int end> static void addEnd(Properties<FamilyInstance>& p, BuiltInParameter attached, BuiltInParameter offset,
                                     BuiltInParameter cut, BuiltInParameter justification) {
  p.add<&isAttached<end>, &setAttached<end>>(attached);
  p.add<&getOfAttachment<end, &MemberEnd::offset>, &setOfAttachment<end, &MemberEnd::offset, double>>(offset);
  p.add<&getOfAttachment<end, &MemberEnd::cutStyle>,
        &setOfAttachment<end, &MemberEnd::cutStyle, ColumnAttachmentCutStyle>>(cut);
  p.add<&getOfAttachment<end, &MemberEnd::justification>,
        &setOfAttachment<end, &MemberEnd::justification, ColumnAttachmentJustification>>(justification);
}
void addEndProperties(Properties<FamilyInstance>& p) {
  using enum BuiltInParameter;
  p.add<&getReferenceLevel, &setReferenceLevel>(INSTANCE_REFERENCE_LEVEL_PARAM);
  p.add<&getEndHeight<0>, &setEndHeight<0>>(STRUCTURAL_BEAM_END0_ELEVATION);
  p.add<&getEndHeight<1>, &setEndHeight<1>>(STRUCTURAL_BEAM_END1_ELEVATION);
  // Registered without a setter, because the length follows from the joints.
  p.add<&FamilyInstance::getCutLength>(STRUCTURAL_FRAME_CUT_LENGTH);
  addEnd<0>(p, COLUMN_BASE_ATTACHED_PARAM, COLUMN_BASE_ATTACHMENT_OFFSET_PARAM, COLUMN_BASE_ATTACH_CUT_PARAM,
            COLUMN_BASE_ATTACH_JUSTIFICATION_PARAM);
  addEnd<1>(p, COLUMN_TOP_ATTACHED_PARAM, COLUMN_TOP_ATTACHMENT_OFFSET_PARAM, COLUMN_TOP_ATTACH_CUT_PARAM,
            COLUMN_TOP_ATTACH_JUSTIFICATION_PARAM);
  p.add<&getConnection<0, 0>, &setConnection<0, 0>>(STRUCT_CONNECTION_BEAM_START);
  p.add<&getConnection<1, 0>, &setConnection<1, 0>>(STRUCT_CONNECTION_BEAM_END);
  p.add<&getConnection<0, 1>, &setConnection<0, 1>>(STRUCT_CONNECTION_COLUMN_BASE);
  p.add<&getConnection<1, 1>, &setConnection<1, 1>>(STRUCT_CONNECTION_COLUMN_TOP);
  p.add<&getOfMember<&MemberEnds::stickSymbol>, &setOfMember<&MemberEnds::stickSymbol, StickSymbolLocation>>(
      STRUCTURAL_STICK_SYMBOL_LOCATION);
  p.add<&getPlanRepresentation, &setOfMember<&MemberEnds::inPlans, BracePlanRepresentation>>(
      STRUCTURAL_BRACE_REPRESENTATION);
}

}  // namespace Vantrel::Engine
