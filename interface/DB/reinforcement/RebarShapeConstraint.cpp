/*
 * Gives the engine's one constraint struct a set of public classes, one for each of its kinds. A
 * constructor picks the kind, fills the fields that kind uses and has the result checked before
 * the object owns it. In the other direction a factory reads the kind of an engine constraint and
 * wraps it in the matching class. Getters read the fields straight from the held struct. Setters
 * change a copy, check it and only then write it back, so what is held has passed the same check
 * as a new one.
 */
#include "interface/DB/reinforcement/RebarShapeConstraint.h"
#include "engine/reinforcement/ShapeConstraint.h"
#include "interface/core/Call.h"
#include "interface/core/Geometry.h"

namespace Vantrel::Tarsil::DB::Structure {

using Constraint = eng::ShapeConstraint;
using ArcSide = RebarShapeArcReferenceType;
using End = RebarShapeSegmentEndReferenceType;

// Turns an engine constraint into the public class for its kind. The kind is used directly as an
// index into the table, so a kind added, removed or moved in the enumeration needs the same change
// at the same position here.
Ref<RebarShapeConstraint> RebarShapeConstraint::of(const Constraint& constraint) {
  using Maker = Ref<RebarShapeConstraint> (*)(const Constraint&);
  // The pointer argument only carries the type P and is never read, which is why a null one will
  // do. The inner lambda captures nothing, so it converts to the plain function pointer that the
  // table stores.
  static constexpr auto as = []<class P>(P*) -> Maker {
    return [](const Constraint& c) -> Ref<RebarShapeConstraint> { return copyOut<P>(c); };
  };
#define MAKES(P) as(static_cast<P*>(nullptr))
  static const Maker makers[]{
      // in the order of the kinds
      MAKES(RebarShapeConstraintFixedSegmentDir),
      MAKES(RebarShapeConstraintAngleFromFixedDir),
      MAKES(RebarShapeConstraintSegmentLength),
      MAKES(RebarShapeConstraintProjectedSegmentLength),
      MAKES(RebarShapeConstraint180DegreeDefaultBend),
      MAKES(RebarShapeConstraint180DegreeBendRadius),
      MAKES(RebarShapeConstraint180DegreeBendArcLength),
      MAKES(RebarShapeConstraintRadius),
      MAKES(RebarShapeConstraintDiameter),
      MAKES(RebarShapeConstraintCircumference),
      MAKES(RebarShapeConstraintArcLength),
      MAKES(RebarShapeConstraintChordLength),
      MAKES(RebarShapeConstraintSagittaLength),
  };
#undef MAKES
  return makers[constraint.kind](constraint);
}

ElementId RebarShapeConstraint::GetParamId() const { return get<&Constraint::parameter>(this); }

// --- what each is made from

static void requirePossible(const Constraint& made) {
  // The check looks at the constraint as a whole, since whether one field fits can depend on the
  // kind and on the others. That is why the exception names no single argument.
  if (!made.isPossible())
    throw Exceptions::ArgumentException("There is no such constraint.", "", FunctionId::ofMember());
}
// Shared by the public constructors below. The lambda receives the values that call takes out of
// the wrapped arguments, in the same order, so fill must accept them in that order. Fields that
// fill leaves alone keep the defaults of the struct.
template<class... A> static Owner<Constraint> constraint(Constraint::Kind kind, auto fill, const Arg<A>&... arguments) {
  return call(
      [&](const auto&... values) {
        Owner<Constraint> made(new Constraint);
        made->kind = kind;
        fill(*made, values...);
        // This has to come after fill, because before it the struct has a kind but not yet the
        // values that go with it.
        requirePossible(*made);
        return made;
      },
      arguments...);
}
static void hasParameter(Constraint& c, ElementId paramId) { c.parameter = paramId; }
// For the kinds that measure an arc, where the side tells which face of the bar the measure is
// taken to.
static void hasSide(Constraint& c, ElementId paramId, ArcSide side) {
  c.parameter = paramId;
  c.side = side;
}

using This = RebarShapeConstraint;
// The default bend has no parameter, so nothing is filled in and the kind alone describes it.
RebarShapeConstraint180DegreeDefaultBend::RebarShapeConstraint180DegreeDefaultBend()
    : This(constraint(Constraint::HalfTurn, [](Constraint&) {})) {}
RebarShapeConstraint180DegreeBendRadius::RebarShapeConstraint180DegreeBendRadius(ElementId paramId, ArcSide refType)
    : This(constraint(Constraint::HalfTurnRadius, hasSide, ARG(paramId), ARG(refType))) {}
RebarShapeConstraint180DegreeBendArcLength::RebarShapeConstraint180DegreeBendArcLength(ElementId paramId)
    : This(constraint(Constraint::HalfTurnLength, hasParameter, ARG(paramId))) {}
RebarShapeConstraintRadius::RebarShapeConstraintRadius(ElementId paramId, ArcSide refType)
    : This(constraint(Constraint::Radius, hasSide, ARG(paramId), ARG(refType))) {}
RebarShapeConstraintDiameter::RebarShapeConstraintDiameter(ElementId paramId, ArcSide refType)
    : This(constraint(Constraint::Diameter, hasSide, ARG(paramId), ARG(refType))) {}
RebarShapeConstraintCircumference::RebarShapeConstraintCircumference(ElementId paramId, ArcSide refType)
    : This(constraint(Constraint::Circumference, hasSide, ARG(paramId), ARG(refType))) {}
RebarShapeConstraintArcLength::RebarShapeConstraintArcLength(ElementId paramId)
    : This(constraint(Constraint::ArcLength, hasParameter, ARG(paramId))) {}
RebarShapeConstraintChordLength::RebarShapeConstraintChordLength(ElementId paramId)
    : This(constraint(Constraint::ChordLength, hasParameter, ARG(paramId))) {}
RebarShapeConstraintSagittaLength::RebarShapeConstraintSagittaLength(ElementId paramId)
    : This(constraint(Constraint::SagittaLength, hasParameter, ARG(paramId))) {}

static geo::Vec2 toVec2(const UV& uv) { return {uv.get_U(), uv.get_V()}; }
RebarShapeConstraintFixedSegmentDir::RebarShapeConstraintFixedSegmentDir(const UV& dir)
    : This(constraint(
          Constraint::FixedDirection, [](Constraint& c, const UV& d) { c.direction = toVec2(d); }, ARG(dir))) {}
// The sign is stored next to the direction it counts from: with direction (1, 0) and sign 1 the
// angle opens counterclockwise from the first axis, with -1 clockwise.
RebarShapeConstraintAngleFromFixedDir::RebarShapeConstraintAngleFromFixedDir(ElementId paramId, int sign,
                                                                             const UV& direction)
    : This(constraint(
          Constraint::AngleFromDirection,
          [](Constraint& c, ElementId id, int grows, const UV& from) {
            c.parameter = id;
            c.sign = grows;
            c.direction = toVec2(from);
          },
          ARG(paramId), ARG(sign), ARG(direction))) {}
RebarShapeConstraintSegmentLength::RebarShapeConstraintSegmentLength(ElementId paramId, End refType0, End refType1)
    : This(constraint(
          Constraint::SegmentLength,
          [](Constraint& c, ElementId id, End start, End end) {
            c.parameter = id;
            c.start = start;
            c.end = end;
          },
          ARG(paramId), ARG(refType0), ARG(refType1))) {}
// Uses the same sign field as the angle constraint, but here it tells on which side of the
// direction the segment lies. The two end references go to start and end, which endOf later reads
// back by index.
RebarShapeConstraintProjectedSegmentLength::RebarShapeConstraintProjectedSegmentLength(ElementId paramId,
                                                                                       const UV& direction,
                                                                                       int tripleProductSign,
                                                                                       End refType0, End refType1)
    : This(constraint(
          Constraint::ProjectedLength,
          [](Constraint& c, ElementId id, const UV& along, int side, End start, End end) {
            c.parameter = id;
            c.direction = toVec2(along);
            c.sign = side;
            c.start = start;
            c.end = end;
          },
          ARG(paramId), ARG(direction), ARG(tripleProductSign), ARG(refType0), ARG(refType1))) {}

// --- what each says

ArcSide RebarShapeConstraint180DegreeBendRadius::get_ArcReferenceType() const { return get<&Constraint::side>(this); }
ArcSide RebarShapeConstraintRadius::get_ArcReferenceType() const { return get<&Constraint::side>(this); }
ArcSide RebarShapeConstraintDiameter::get_ArcReferenceType() const { return get<&Constraint::side>(this); }
ArcSide RebarShapeConstraintCircumference::get_ArcReferenceType() const { return get<&Constraint::side>(this); }

// Opens no call of its own, so the public getters wrap it in one.
static UV directionOf(const RebarShapeConstraint* self) {
  return UV(engine(self).direction.u, engine(self).direction.v);
}
// Works on a copy so that a refused value does no harm: if requirePossible throws, the held
// constraint still has its old fields. The object is changed although the pointer is to const,
// because engine gives access to the held struct and not to the wrapper.
static void changeTo(const RebarShapeConstraint* self, auto member, const auto& value) {
  Constraint changed = engine(self);
  changed.*member = value;
  requirePossible(changed);
  engine(self) = changed;
}
// Shared by the two classes whose direction can be set. The projected length has only a getter for
// its direction.
static void setDirection(const RebarShapeConstraint* self, const Arg<UV>& direction) {
  call([&](const UV& to) { changeTo(self, &Constraint::direction, toVec2(to)); }, direction);
}
UV RebarShapeConstraintFixedSegmentDir::get_Direction() const {
  return call([&] { return directionOf(this); });
}
void RebarShapeConstraintFixedSegmentDir::set_Direction(const UV& direction) { setDirection(this, ARG(direction)); }
UV RebarShapeConstraintAngleFromFixedDir::get_Direction() const {
  return call([&] { return directionOf(this); });
}
void RebarShapeConstraintAngleFromFixedDir::set_Direction(const UV& direction) { setDirection(this, ARG(direction)); }
int RebarShapeConstraintAngleFromFixedDir::get_Sign() const { return get<&Constraint::sign>(this); }
void RebarShapeConstraintAngleFromFixedDir::set_Sign(int sign) {
  call([&] { changeTo(this, &Constraint::sign, sign); });
}
int RebarShapeConstraintProjectedSegmentLength::get_TripleProductSign() const { return get<&Constraint::sign>(this); }
UV RebarShapeConstraintProjectedSegmentLength::get_Direction() const {
  return call([&] { return directionOf(this); });
}

// Index 0 gives the reference at the start of the segment and 1 the one at its end. Anything else,
// such as -1 or 2, throws instead of being taken as the end.
static End endOf(const RebarShapeConstraint* self, int index) {
  if (index != 0 && index != 1)
    throw Exceptions::ArgumentOutOfRangeException("index", "A segment has the ends 0 and 1.", FunctionId::ofMember());
  return index ? engine(self).end : engine(self).start;
}
End RebarShapeConstraintSegmentLength::GetSegmentEndReferenceType(int index) const {
  return call([&] { return endOf(this, index); });
}
End RebarShapeConstraintProjectedSegmentLength::GetSegmentEndReferenceType(int index) const {
  return call([&] { return endOf(this, index); });
}

}  // namespace Vantrel::Tarsil::DB::Structure
