/*
 * Lets callers build and read the shape of a bar through public objects that sit on an engine
 * draft. A draft holds either segments joined at vertices or an arc, and the factory picks the
 * public class to match. Parameters are added to the draft, and constraints then refer to them by
 * id. Segments and vertices are handed out as small handles that keep the draft and an index, so
 * edits through them land in the same draft. Bends out of the plane are kept apart, in an engine
 * object of their own that does not go through the draft.
 */
#include "interface/DB/reinforcement/RebarShapeDefinition.h"
#include "engine/reinforcement/ShapeDraft.h"
#include "interface/core/Call.h"
#include "interface/core/Geometry.h"
#include "interface/DB/document/Document.h"

namespace Vantrel::Tarsil::DB::Structure {

using Constraint = eng::ShapeConstraint;
using Draft = eng::ShapeDraft;
using Constraints = std::vector<Ref<RebarShapeConstraint>>;

// Gives one public object for each engine constraint, in the same order, with the class chosen by
// kind. No constraints give an empty vector.
static Constraints published(const eng::ShapeConstraints& constraints) {
  Constraints all;
  for (const Constraint& c : constraints) all.push_back(RebarShapeConstraint::of(c));
  return all;
}
// The reverse of published. Callers pass its result straight to replace, so the whole list is
// built before replace starts, and an exception on the way leaves the old constraints in place.
static eng::ShapeConstraints storedAs(const Constraints& constraints) {
  eng::ShapeConstraints all;
  for (const Ref<RebarShapeConstraint>& c : constraints) all.appendOne(engine(c));
  return all;
}
// Only fills the struct and checks nothing; the draft method that receives the result has to judge
// it. Kinds without a side leave the last argument out and get the enumerator with the value zero,
// which means nothing for them.
static Constraint constraint(Constraint::Kind kind, ElementId paramId, RebarShapeArcReferenceType side = {}) {
  Constraint c;
  c.kind = kind;
  c.parameter = paramId;
  c.side = side;
  return c;
}
// Translates the flags of the older style of call, where true means measured to the outside of the
// bend, into the reference type that constraints store.
static RebarShapeSegmentEndReferenceType endAt(bool outside) {
  return outside ? RebarShapeSegmentEndReferenceType::Exterior : RebarShapeSegmentEndReferenceType::Straight;
}

// --- all of them

Ref<RebarShapeDefinition> RebarShapeDefinition::of(Owner<Draft> draft) {
  // The flag is read before the draft is moved into the new object, which takes it over. After
  // either return the caller's pointer no longer owns a draft.
  if (draft->definition.isArc) return New<RebarShapeDefinitionByArc>(std::move(draft));
  return New<RebarShapeDefinitionBySegments>(std::move(draft));
}

bool RebarShapeDefinition::get_Complete() const { return get<&Draft::isComplete>(this); }
bool RebarShapeDefinition::get_IsPlanar() const {
  return call([&] {
    const eng::ShapeDefinition& shape = engine(this).definition;
    // A shape made of segments is planar, and so is each type of arc but the spiral. The arc's
    // type is looked at only when the shape is an arc, as the test stops at the first half
    // otherwise.
    return !shape.isArc || shape.byArc.type != RebarShapeDefinitionByArcType::Spiral;
  });
}
void RebarShapeDefinition::AddParameter(ElementId paramId, double defaultValue) {
  // The add, set and remove methods here name a method of the draft, and set passes the arguments
  // on to it in order. The rules for ids, values and formulas are therefore the draft's and are
  // not repeated here.
  set<&Draft::addParameter>(this, ARG(paramId), ARG(defaultValue));
}
void RebarShapeDefinition::AddFormulaParameter(ElementId paramId, const String& formula) {
  set<&Draft::addFormulaParameter>(this, ARG(paramId), ARG(formula));
}
std::vector<ElementId> RebarShapeDefinition::GetParameters() const { return get<&Draft::getParameters>(this); }
bool RebarShapeDefinition::HasParameter(ElementId paramId) const {
  // Lookups that need an id use call with a lambda, which gets the id out of the wrapped argument
  // and asks the draft.
  return call([&](ElementId id) { return engine(this).hasParameter(id); }, ARG(paramId));
}
double RebarShapeDefinition::GetParameterDefaultValue(ElementId paramId) const {
  return call([&](ElementId id) { return engine(this).getValue(id); }, ARG(paramId));
}
String RebarShapeDefinition::GetParameterFormula(ElementId paramId) const {
  return call([&](ElementId id) { return String(engine(this).getFormula(id)); }, ARG(paramId));
}
void RebarShapeDefinition::SetParameterDefaultValue(ElementId paramId, double value) {
  set<&Draft::setValue>(this, ARG(paramId), ARG(value));
}
void RebarShapeDefinition::SetParameterFormula(ElementId paramId, const String& formula) {
  set<&Draft::setFormula>(this, ARG(paramId), ARG(formula));
}
void RebarShapeDefinition::RemoveParameter(ElementId paramId) { set<&Draft::removeParameter>(this, ARG(paramId)); }
bool RebarShapeDefinition::CheckDefaultParameterValues(double bendRadius, double barDiameter) const {
  return call([&] { return engine(this).checkValues(bendRadius, barDiameter); });
}

// --- segments and bends

RebarShapeSegment::RebarShapeSegment(Draft& shape, int index) : shape_(&shape), index_(index) {}
// The segment is looked up again on each access and no reference to it is kept. A handle therefore
// stands for a position in the draft and not for one particular segment, and stays usable if the
// draft's storage moves.
eng::ShapeSegment& RebarShapeSegment::native() const { return shape_.getValidPtr().segment(index_); }
Constraints RebarShapeSegment::GetConstraints() const {
  return call([&] { return published(engine(this).constraints); });
}
void RebarShapeSegment::SetConstraints(const Constraints& constraints) {
  // The lambda ignores the value call hands to it and converts the list from the outer argument.
  // The change goes through the draft's replace instead of a plain assignment, so the draft takes
  // part in it.
  call([&](auto&) { shape_.getValidPtr().replace(engine(this).constraints, storedAs(constraints)); }, ARG(constraints));
}

RebarShapeVertex::RebarShapeVertex(Draft& shape, int index) : shape_(&shape), index_(index) {}
// Works like the segment's lookup: by index, on each access.
eng::ShapeVertex& RebarShapeVertex::native() const { return shape_.getValidPtr().vertex(index_); }
RebarShapeVertexTurn RebarShapeVertex::get_Turn() const { return get<&eng::ShapeVertex::turn>(this); }
void RebarShapeVertex::set_Turn(RebarShapeVertexTurn turn) {
  call([&] {
    // Checked before the write, so that a refused value leaves the old turn as it was. The bend
    // angle below follows the same order.
    requireMember(turn, "turn");
    engine(this).turn = turn;
  });
}
RebarShapeBendAngle RebarShapeVertex::get_BendAngle() const { return get<&eng::ShapeVertex::angle>(this); }
void RebarShapeVertex::set_BendAngle(RebarShapeBendAngle angle) {
  call([&] {
    requireMember(angle, "angle");
    engine(this).angle = angle;
  });
}
Constraints RebarShapeVertex::GetConstraints() const {
  return call([&] { return published(engine(this).constraints); });
}
void RebarShapeVertex::SetConstraints(const Constraints& constraints) {
  call([&](auto&) { shape_.getValidPtr().replace(engine(this).constraints, storedAs(constraints)); }, ARG(constraints));
}

using BySegments = RebarShapeDefinitionBySegments;
BySegments::RebarShapeDefinitionBySegments(const Ref<Document>& doc, int numberOfSegments)
    : RebarShapeDefinition(make<Draft>(ARG(doc), ARG(numberOfSegments))) {}
int BySegments::get_NumberOfSegments() const {
  return call([&] { return engine(this).definition.bySegments.segments.size(); });
}
int BySegments::get_NumberOfVertices() const {
  return call([&] { return engine(this).definition.bySegments.vertices.size(); });
}
int BySegments::get_MajorSegmentIndex() const {
  return call([&] { return engine(this).definition.bySegments.major; });
}
void BySegments::set_MajorSegmentIndex(int majorSegmentIndex) { set<&Draft::setMajor>(this, ARG(majorSegmentIndex)); }
Ref<RebarShapeSegment> BySegments::GetSegment(int segmentIndex) const {
  return call([&] {
    // The result is dropped on purpose. Looking the segment up now lets a bad index fail in this
    // call and not later, when the handle is first used.
    engine(this).segment(segmentIndex);
    // The handle gets the draft itself and not a copy, so constraints set through it change this
    // definition.
    return New<RebarShapeSegment>(engine(this), segmentIndex);
  });
}
Ref<RebarShapeVertex> BySegments::GetVertex(int vertexIndex) const {
  return call([&] {
    // As for segments, looked up only so that a bad index shows here.
    engine(this).vertex(vertexIndex);
    return New<RebarShapeVertex>(engine(this), vertexIndex);
  });
}

void BySegments::SetSegmentFixedDirection(int iSegment, double vecCoordX, double vecCoordY) {
  set<&Draft::setFixedDirection>(this, ARG(iSegment), ARG(vecCoordX), ARG(vecCoordY));
}
void BySegments::SetSegmentVariableDirection(int iSegment) { set<&Draft::setVariableDirection>(this, ARG(iSegment)); }
// The two flags are independent. With true and false the length runs from the outside of the bend
// at the start (Exterior) to the Straight reference at the end.
void BySegments::AddConstraintParallelToSegment(int iSegment, ElementId paramId, bool measureToOutsideOfBend0,
                                                bool measureToOutsideOfBend1) {
  call(
      [&](ElementId id) {
        Constraint c = constraint(Constraint::SegmentLength, id);
        c.start = endAt(measureToOutsideOfBend0);
        c.end = endAt(measureToOutsideOfBend1);
        engine(this).addToSegment(iSegment, c);
      },
      ARG(paramId));
}
// Measures the segment along a given direction instead of along itself. The sign is that of x1 *
// y2 - y1 * x2, with the constraint's direction first: for (1, 0) and a segment that runs along
// (0, 1) it is 1 * 1 - 0 * 0 = 1, so the segment lies to the left.
void BySegments::AddConstraintToSegment(int iSegment, ElementId paramId, double constraintDirCoordX,
                                        double constraintDirCoordY,
                                        int signOfZCoordOfCrossProductOfConstraintDirBySegmentDir,
                                        bool measureToOutsideOfBend0, bool measureToOutsideOfBend1) {
  call(
      [&](ElementId id) {
        Constraint c = constraint(Constraint::ProjectedLength, id);
        c.direction = {constraintDirCoordX, constraintDirCoordY};
        c.sign = signOfZCoordOfCrossProductOfConstraintDirBySegmentDir;
        c.start = endAt(measureToOutsideOfBend0);
        c.end = endAt(measureToOutsideOfBend1);
        engine(this).addToSegment(iSegment, c);
      },
      ARG(paramId));
}
// Arcs and bends have reference types of their own, External and Internal, so endAt can't serve
// for them.
static RebarShapeArcReferenceType sideAt(bool outside) {
  return outside ? RebarShapeArcReferenceType::External : RebarShapeArcReferenceType::Internal;
}
void BySegments::SetSegmentAs180DegreeBend(int iSegment, ElementId paramId, bool measureToOutsideOfBend) {
  call(
      [&](ElementId id) {
        // The constraint is handed to setHalfTurn and not to addToSegment, because it turns the
        // segment into a half turn as well as tying its radius to the parameter.
        engine(this).setHalfTurn(iSegment, constraint(Constraint::HalfTurnRadius, id, sideAt(measureToOutsideOfBend)));
      },
      ARG(paramId));
}
void BySegments::SetSegmentAs180DegreeBend(int iSegment) {
  // Without a parameter the kind is HalfTurn and the id is left empty, so no radius is tied to the
  // shape.
  call([&] { engine(this).setHalfTurn(iSegment, constraint(Constraint::HalfTurn, {})); });
}
void BySegments::RemoveParameterFromSegment(int iSegment, ElementId paramId) {
  set<&Draft::removeFromSegment>(this, ARG(iSegment), ARG(paramId));
}
void BySegments::AddBendDefaultRadius(int vertexIndex, int turn, RebarShapeBendAngle angle) {
  // The null pointer stands for no radius constraint, which leaves the bend with the default
  // radius.
  call([&] { engine(this).bend(vertexIndex, turn, angle, nullptr); });
}
void BySegments::AddBendVariableRadius(int vertexIndex, int turn, RebarShapeBendAngle angle, ElementId paramId,
                                       bool measureIncludingBarThickness) {
  call(
      [&](ElementId id) {
        const Constraint radius = constraint(Constraint::Radius, id, sideAt(measureIncludingBarThickness));
        // The constraint is a local and its address holds only until the lambda returns, so bend
        // has to copy what it wants to keep.
        engine(this).bend(vertexIndex, turn, angle, &radius);
      },
      ARG(paramId));
}

// The callers leave the parameter, the first field of the dimension, empty, and it is filled in
// here once call has taken the id out of its wrapper. The dimension comes by value, so this
// touches only the local copy.
static void listen(const BySegments* self, const Arg<ElementId>& paramId, eng::ListeningDimension dimension) {
  call(
      [&](ElementId id) {
        dimension.parameter = id;
        engine(self).listen(dimension);
      },
      paramId);
}
void BySegments::AddListeningDimensionSegmentToSegment(ElementId paramId, double constraintDirCoordX,
                                                       double constraintDirCoordY, int iSegment0, int iSegment1) {
  // An end of -1 means the segment itself and not one of its bends. Between segments 0 and 2 the
  // last four fields are 0, -1, 2, -1.
  listen(this, ARG(paramId), {{}, {constraintDirCoordX, constraintDirCoordY}, iSegment0, -1, iSegment1, -1});
}
// Both ends are checked before the dimension is built, since a -1 let through here would turn a
// bend into a whole segment. The first bad end is the one named: with 0 and 2 the exception says
// iEnd1, with 2 and 2 it says iEnd0.
void BySegments::AddListeningDimensionBendToBend(ElementId paramId, double constraintDirCoordX,
                                                 double constraintDirCoordY, int iSegment0, int iEnd0, int iSegment1,
                                                 int iEnd1) {
  call([&] {
    for (const int end : {iEnd0, iEnd1})
      if (end != 0 && end != 1)
        throw Exceptions::ArgumentOutOfRangeException(end == iEnd0 ? "iEnd0" : "iEnd1",
                                                      "A segment has the ends 0 and 1.");
    listen(this, ARG(paramId), {{}, {constraintDirCoordX, constraintDirCoordY}, iSegment0, iEnd0, iSegment1, iEnd1});
  });
}
// Mixes the two forms above: the first segment gets -1 for its end, and only the second has an end
// to check.
void BySegments::AddListeningDimensionSegmentToBend(ElementId paramId, double constraintDirCoordX,
                                                    double constraintDirCoordY, int iSegment0, int iSegment1,
                                                    int iEnd1) {
  call([&] {
    if (iEnd1 != 0 && iEnd1 != 1)
      throw Exceptions::ArgumentOutOfRangeException("iEnd1", "A segment has the ends 0 and 1.");
    listen(this, ARG(paramId), {{}, {constraintDirCoordX, constraintDirCoordY}, iSegment0, -1, iSegment1, iEnd1});
  });
}

// --- arcs

using ByArc = RebarShapeDefinitionByArc;
// Takes the same four values as SetArcTypeSpiral, while the constructor below takes only a type.
ByArc::RebarShapeDefinitionByArc(const Ref<Document>& doc, double height, double pitch, int baseFinishingTurns,
                                 int topFinishingTurns)
    : RebarShapeDefinition(
          make<Draft>(ARG(doc), ARG(height), ARG(pitch), ARG(baseFinishingTurns), ARG(topFinishingTurns))) {}
ByArc::RebarShapeDefinitionByArc(const Ref<Document>& doc, RebarShapeDefinitionByArcType type)
    : RebarShapeDefinition(make<Draft>(ARG(doc), ARG(type))) {}
RebarShapeDefinitionByArcType ByArc::get_Type() const {
  return call([&] { return engine(this).definition.byArc.type; });
}
void ByArc::set_Type(RebarShapeDefinitionByArcType value) { set<&Draft::setType>(this, ARG(value)); }
Constraints ByArc::GetConstraints() const {
  return call([&] { return published(engine(this).definition.byArc.constraints); });
}
void ByArc::SetConstraints(const Constraints& constraints) {
  // Replaces the arc's whole list, so constraints that should stay must be in the new one. The Add
  // methods below extend it one at a time.
  call([&](auto&) { engine(this).replace(engine(this).definition.byArc.constraints, storedAs(constraints)); },
       ARG(constraints));
}
void ByArc::SetArcTypeSpiral(double height, double pitch, int baseFinishingTurns, int topFinishingTurns) {
  set<&Draft::setSpiral>(this, ARG(height), ARG(pitch), ARG(baseFinishingTurns), ARG(topFinishingTurns));
}

// Shared by the Add methods for arcs. Lengths of the arc, its chord and its sagitta have no side
// and leave the last argument out.
static void add(const ByArc* self, Constraint::Kind kind, const Arg<ElementId>& paramId,
                RebarShapeArcReferenceType side = {}) {
  call([&](ElementId id) { engine(self).addToArc(constraint(kind, id, side)); }, paramId);
}
void ByArc::AddConstraintArcLength(ElementId paramId) { add(this, Constraint::ArcLength, ARG(paramId)); }
void ByArc::AddConstraintRadius(ElementId paramId, RebarShapeArcReferenceType arcRefType) {
  add(this, Constraint::Radius, ARG(paramId), arcRefType);
}
void ByArc::AddConstraintDiameter(ElementId paramId, RebarShapeArcReferenceType arcRefType) {
  add(this, Constraint::Diameter, ARG(paramId), arcRefType);
}
void ByArc::AddConstraintCircumference(ElementId paramId, RebarShapeArcReferenceType arcRefType) {
  add(this, Constraint::Circumference, ARG(paramId), arcRefType);
}
void ByArc::AddConstraintSagittaLength(ElementId paramId) { add(this, Constraint::SagittaLength, ARG(paramId)); }
void ByArc::AddConstraintChordLength(ElementId paramId) { add(this, Constraint::ChordLength, ARG(paramId)); }

// --- several planes

using Planes = eng::SeveralPlanes;
using Multiplanar = RebarShapeMultiplanarDefinition;
// Written as a negated range so that NaN is refused too, since it fails both comparisons. Zero and
// kLongest itself are accepted; -1 is not.
static void requireDiameter(double diameter) {
  if (!(diameter >= 0 && diameter <= geo::kLongest))
    throw Exceptions::ArgumentException("There is no such diameter.", "outOfPlaneBendDiameter");
}
// Runs inside call, before the base class takes ownership, so a bad diameter throws before an
// object of planes is made.
static Owner<Planes> planesBentAround(const Arg<double>& diameter) {
  return call(
      [](double d) {
        requireDiameter(d);
        Owner<Planes> made(new Planes);
        made->bendDiameter = d;
        return made;
      },
      diameter);
}
Multiplanar::RebarShapeMultiplanarDefinition(double outOfPlaneBendDiameter)
    : Owning(planesBentAround(ARG(outOfPlaneBendDiameter))) {}
bool Multiplanar::get_IsDuplicateShapePresent() const { return get<&Planes::hasDuplicate>(this); }
bool Multiplanar::get_IsStartConnectorPresent() const { return get<&Planes::hasStart>(this); }
bool Multiplanar::get_IsEndConnectorPresent() const { return get<&Planes::hasEnd>(this); }
double Multiplanar::get_OutOfPlaneBendDiameter() const { return get<&Planes::bendDiameter>(this); }
void Multiplanar::set_OutOfPlaneBendDiameter(double outOfPlaneBendDiameter) {
  call([&] {
    // The same limits as in the constructor, tested before the write so that a refused diameter
    // leaves the old one.
    requireDiameter(outOfPlaneBendDiameter);
    engine(this).bendDiameter = outOfPlaneBendDiameter;
  });
}
ElementId Multiplanar::get_DepthParamId() const { return get<&Planes::depthParamId>(this); }
// Here set is given a field and not a method, so the id is written straight into the planes.
void Multiplanar::set_DepthParamId(ElementId depthParamId) { set<&Planes::depthParamId>(this, ARG(depthParamId)); }
// Writes all three flags at once. To change just one, pass the present values of the other two: to
// add an end connector to a shape that has only a start connector, pass false, true, true.
void Multiplanar::SetPresenceOfSegments(bool isDuplicateShapePresent, bool isStartConnectorPresent,
                                        bool isEndConnectorPresent) {
  call([&] {
    engine(this).hasDuplicate = isDuplicateShapePresent;
    engine(this).hasStart = isStartConnectorPresent;
    engine(this).hasEnd = isEndConnectorPresent;
  });
}

}  // namespace Vantrel::Tarsil::DB::Structure
