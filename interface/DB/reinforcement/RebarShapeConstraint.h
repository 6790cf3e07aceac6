// What holds the segments, bends and arcs of a bar's shape. Most tie a parameter of the shape to a length, a radius or
// an angle; two need none.
#pragma once
#include "interface/core/Held.h"
#include "runtime/enumerations/Reinforcement.h"

namespace Vantrel::Engine {
struct ShapeConstraint;
}
namespace Vantrel::Tarsil::DB::Structure {

class RebarShapeConstraint : public Owning<Vantrel::Engine::ShapeConstraint> {
public:
  using Owning::Owning;
  static Ref<RebarShapeConstraint> of(const Engine& constraint);
  ElementId GetParamId() const;
};

// --- a segment that is a half turn

class RebarShapeConstraint180DegreeDefaultBend : public RebarShapeConstraint {  // bent as the bar's type says
public:
  using RebarShapeConstraint::RebarShapeConstraint;
  RebarShapeConstraint180DegreeDefaultBend();
};
class RebarShapeConstraint180DegreeBendRadius : public RebarShapeConstraint {
public:
  using RebarShapeConstraint::RebarShapeConstraint;
  RebarShapeConstraint180DegreeBendRadius(ElementId paramId, RebarShapeArcReferenceType refType);
  RebarShapeArcReferenceType get_ArcReferenceType() const;
};
class RebarShapeConstraint180DegreeBendArcLength : public RebarShapeConstraint {
public:
  using RebarShapeConstraint::RebarShapeConstraint;
  explicit RebarShapeConstraint180DegreeBendArcLength(ElementId paramId);
};

// --- the direction and the length of a segment

class RebarShapeConstraintFixedSegmentDir : public RebarShapeConstraint {
public:
  using RebarShapeConstraint::RebarShapeConstraint;
  explicit RebarShapeConstraintFixedSegmentDir(const UV& dir);
  UV get_Direction() const;
  void set_Direction(const UV& direction);
};
class RebarShapeConstraintAngleFromFixedDir
    : public RebarShapeConstraint {  // 1: it grows counterclockwise; -1: clockwise
public:
  using RebarShapeConstraint::RebarShapeConstraint;
  RebarShapeConstraintAngleFromFixedDir(ElementId paramId, int sign, const UV& direction);
  int get_Sign() const;
  void set_Sign(int sign);
  UV get_Direction() const;
  void set_Direction(const UV& direction);
};
class RebarShapeConstraintSegmentLength : public RebarShapeConstraint {
public:
  using RebarShapeConstraint::RebarShapeConstraint;
  RebarShapeConstraintSegmentLength(ElementId paramId, RebarShapeSegmentEndReferenceType refType0,
                                    RebarShapeSegmentEndReferenceType refType1);
  RebarShapeSegmentEndReferenceType GetSegmentEndReferenceType(int index) const;  // 0: where it starts
};
// Seen along a direction. The segment lies to the left of that (1) or to the right (-1).
class RebarShapeConstraintProjectedSegmentLength : public RebarShapeConstraint {
public:
  using RebarShapeConstraint::RebarShapeConstraint;
  RebarShapeConstraintProjectedSegmentLength(ElementId paramId, const UV& direction, int tripleProductSign,
                                             RebarShapeSegmentEndReferenceType refType0,
                                             RebarShapeSegmentEndReferenceType refType1);
  int get_TripleProductSign() const;
  UV get_Direction() const;
  RebarShapeSegmentEndReferenceType GetSegmentEndReferenceType(int index) const;
};

// --- arcs and bends

class RebarShapeConstraintRadius : public RebarShapeConstraint {
public:
  using RebarShapeConstraint::RebarShapeConstraint;
  RebarShapeConstraintRadius(ElementId paramId, RebarShapeArcReferenceType refType);
  RebarShapeArcReferenceType get_ArcReferenceType() const;
};
class RebarShapeConstraintDiameter : public RebarShapeConstraint {
public:
  using RebarShapeConstraint::RebarShapeConstraint;
  RebarShapeConstraintDiameter(ElementId paramId, RebarShapeArcReferenceType refType);
  RebarShapeArcReferenceType get_ArcReferenceType() const;
};
class RebarShapeConstraintCircumference : public RebarShapeConstraint {
public:
  using RebarShapeConstraint::RebarShapeConstraint;
  RebarShapeConstraintCircumference(ElementId paramId, RebarShapeArcReferenceType refType);
  RebarShapeArcReferenceType get_ArcReferenceType() const;
};
class RebarShapeConstraintArcLength : public RebarShapeConstraint {
public:
  using RebarShapeConstraint::RebarShapeConstraint;
  explicit RebarShapeConstraintArcLength(ElementId paramId);
};
class RebarShapeConstraintChordLength : public RebarShapeConstraint {
public:
  using RebarShapeConstraint::RebarShapeConstraint;
  explicit RebarShapeConstraintChordLength(ElementId paramId);
};
class RebarShapeConstraintSagittaLength : public RebarShapeConstraint {  // the height of the arc over its chord
public:
  using RebarShapeConstraint::RebarShapeConstraint;
  explicit RebarShapeConstraintSagittaLength(ElementId paramId);
};

}  // namespace Vantrel::Tarsil::DB::Structure
