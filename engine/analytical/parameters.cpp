// What parameters tell of analytical models, and change in them.
#include "engine/analytical/parameters.h"
#include "engine/analytical/AnalyticalModel.h"
#include "engine/analytical/Framework.h"
#include "engine/analytical/surfaces.h"
#include "engine/elements/Properties.h"
#include "engine/families/FamilyInstance.h"
#include "engine/footings/ContFooting.h"
#include "engine/slabs/Floor.h"
#include "engine/walls/VWall.h"

namespace Vantrel::Engine {

using M = AnalyticalModel;
using Selector = AnalyticalElementSelector;
using Direction = AnalyticalDirection;
using enum BuiltInParameter;
// An empty answer from a getter below means that the parameter does not apply to this element,
// which differs from a value of 0 or an empty id.
template<class T> using Maybe = std::optional<T>;

// The kinds of elements that have a parameter, a bit for each.
constexpr int bitOf(BoneKind kind) { return 1 << int(kind); }
// Braces share the parameters of beams, and foundation slabs those of floors.
constexpr int kBeams = bitOf(BoneKind::Beam) | bitOf(BoneKind::Brace), kColumns = bitOf(BoneKind::Column),
              kWalls = bitOf(BoneKind::Wall), kSlabs = bitOf(BoneKind::Floor) | bitOf(BoneKind::FoundationSlab);
// Asks the element and not the model for its kind; an element that is gone or has no bone kind
// belongs to none.
static bool isAmong(const M& m, int kinds) {
  const Element* e = m.document().find(m.elementId);
  const Maybe<BoneKind> kind = e ? boneKindOf(*e) : std::nullopt;
  // The kind's own bit is shifted down to the lowest place: a kind numbered 3 is among 0b01000 but
  // not among 0b00110.
  return kind && kinds >> int(*kind) & 1;
}

// --- measures

static Maybe<double> lengthOf(const M& m) {
  const Maybe<geo::Curve> line = m.getCurve();
  return line ? Maybe<double>(line->length()) : std::nullopt;
}
// Beams and columns get no area instead of an area of 0.
static Maybe<double> areaOf(const M& m) {
  return isAmong(m, kWalls | kSlabs) ? Maybe<double>(areaWithin(m.getOutline())) : std::nullopt;
}
static Maybe<double> perimeterOf(const M& m) {
  if (!isAmong(m, kWalls | kSlabs)) return {};
  double sum = 0;
  for (const geo::CurveLoop& loop : m.getOutline()) sum += loop.length();
  return sum;
}
static Maybe<double> rotationOf(const M& m) {
  const auto* member = m.document().find<FamilyInstance>(m.elementId);
  // Read from the member itself, so it follows the built element and cannot be set here.
  return member && m.isLine() ? Maybe<double>(member->angle) : std::nullopt;
}
static ElementId physicalTypeOf(const M& m) {
  const Element* e = m.document().find(m.elementId);
  return e ? e->typeId : ElementId();
}

// --- as what it is analysed, in the other numbers

using Tarsil::DB::AnalyzesAsType;
struct AnalyzesRow {
  AnalyzeAs as;
  AnalyzesAsType shown;
};
// The two enumerations are matched by this table and not by a cast. Both directions read it, so a
// new value needs one row to be shown and to be set.
static constexpr AnalyzesRow analyzesRows[]{{AnalyzeAs::Hanger, AnalyzesAsType::AA_Hanger},
                                            {AnalyzeAs::Gravity, AnalyzesAsType::AA_Gravity},
                                            {AnalyzeAs::Lateral, AnalyzesAsType::AA_Lateral},
                                            {AnalyzeAs::SlabOneWay, AnalyzesAsType::AA_SlabOneWay},
                                            {AnalyzeAs::Mat, AnalyzesAsType::AA_Mat},
                                            {AnalyzeAs::SlabOnGrade, AnalyzesAsType::AA_SlabOnGrade},
                                            {AnalyzeAs::NotForAnalysis, AnalyzesAsType::AA_Not_For_Analysis},
                                            {AnalyzeAs::SlabTwoWay, AnalyzesAsType::AA_SlabTwoWay},
                                            {AnalyzeAs::GravityLateral, AnalyzesAsType::AA_GravityLateral}};
static Maybe<AnalyzesAsType> analyzesAs(const M& m) {
  const AnalyzeAs as = m.getAnalyzeAs();
  for (const AnalyzesRow& row : analyzesRows)
    if (row.as == as) return row.shown;
  // A value without a row is not shown at all.
  return {};
}
static void setAnalyzesAs(M& m, AnalyzesAsType to) {
  // A value without a row changes nothing.
  for (const AnalyzesRow& row : analyzesRows)
    if (row.shown == to) m.setAnalyzeAs(row.as);
}

// --- ends

template<int kinds> static Maybe<AnalyticalRigidLinksOption> linksOf(const M& m) {
  // The kinds are part of the template so that beams and columns can show the same field under a
  // parameter of their own.
  return isAmong(m, kinds) && m.canHaveRigidLinks() ? Maybe<AnalyticalRigidLinksOption>(m.rigidLinks) : std::nullopt;
}
static Maybe<double> deviationOf(const M& m) { return m.canApproximate() ? Maybe<double>(m.deviation) : std::nullopt; }

// End and direction are template arguments because a property takes plain functions; each
// combination becomes a getter of its own.
template<int kinds, Selector end, Direction way> static Maybe<AnalyticalProjectionType> projectionOf(const M& m) {
  return isAmong(m, kinds) ? Maybe<AnalyticalProjectionType>(m.getProjection(end, way)) : std::nullopt;
}
template<Selector end, Direction way> static void setProjection(M& m, AnalyticalProjectionType to) {
  m.setProjection(end, way, to);
}
template<int kinds, Selector end, Direction way> static Maybe<AnalyticalAlignmentMethod> alignmentOf(const M& m) {
  return isAmong(m, kinds) ? Maybe<AnalyticalAlignmentMethod>(m.getAlignment(end, way)) : std::nullopt;
}
template<Selector end, Direction way> static void setAlignment(M& m, AnalyticalAlignmentMethod to) {
  m.setAlignment(end, way, to);
}
// How far a column reaches beyond what is built.
template<int end> static Maybe<double> extensionOf(const M& m) {
  const Maybe<Bone> bone = isAmong(m, kColumns) ? boneOf(m.getElement()) : std::nullopt;
  const Maybe<geo::Curve> line = bone ? m.getCurve() : std::nullopt;
  if (!line) return {};
  // Compared by height alone, with the end of what is built as zero.
  const double rise = (end ? line->to() : line->from()).z - bone->end(end).z;
  // The sign is turned at the base so that reaching out is positive at both ends: a line from 9 to
  // 21 on a column built from 10 to 20 gives 1 and 1.
  return end ? rise : -rise;
}
template<int end> static Maybe<ElementId> supportOf(const M& m) {
  if (!isAmong(m, kBeams)) return {};
  const Stance* stance = m.document().overview<Framework>().find(m.elementId);
  // A beam without a bearer, or without a stance, answers with an empty id, so the parameter stays
  // visible on it.
  return stance ? stance->ends[end].bearerId : ElementId();
}

// Reads one freedom of an end from its bit mask; release writes the same bit.
template<int kinds, int end, int bit> static Maybe<bool> isReleased(const M& m) {
  return isAmong(m, kinds) ? Maybe<bool>(m.ruleAt(end).released >> bit & 1) : std::nullopt;
}
template<int end, int bit> static void release(M& m, bool to) {
  // Clears the one bit and keeps the other five. From 0b000101, freeing bit 4 gives 0b010101, and
  // fixing bit 2 gives 0b000001.
  const int others = m.ruleAt(end).released & ~(1 << bit);
  m.setReleased(end, others | int(to) << bit);
}
// The type is not stored but recognised from the freedoms, so switching a single one can change
// the type that is shown.
template<int kinds, int end> static Maybe<StructuralReleaseType> releaseTypeOf(const M& m) {
  if (!isAmong(m, kinds)) return {};
  using enum StructuralReleaseType;
  // The whole mask has to match; one bit more or less than a named type makes it user-defined.
  for (const StructuralReleaseType type : {kFixed, kPinned, kBendingMoment})
    if (m.ruleAt(end).released == freedomsOf(type)) return type;
  return kUserDefined;
}
template<int end> static void setReleaseType(M& m, StructuralReleaseType to) {
  // User-defined stands for no particular freedoms, so choosing it leaves them as they are.
  if (to != StructuralReleaseType::kUserDefined) m.setReleased(end, freedomsOf(to));
}
// The ids must come in a fixed order: the type first, then the three forces and the three moments
// for bits 0 to 5. They all have one C++ type, so a swapped pair compiles and switches the wrong
// freedom.
template<int kinds, int end> static void addReleases(Properties<M>& p, std::array<BuiltInParameter, 7> ids) {
  p.add<&releaseTypeOf<kinds, end>, &setReleaseType<end>>(ids[0]);
  p.add<&isReleased<kinds, end, 0>, &release<end, 0>>(ids[1]);
  p.add<&isReleased<kinds, end, 1>, &release<end, 1>>(ids[2]);
  p.add<&isReleased<kinds, end, 2>, &release<end, 2>>(ids[3]);
  p.add<&isReleased<kinds, end, 3>, &release<end, 3>>(ids[4]);
  p.add<&isReleased<kinds, end, 4>, &release<end, 4>>(ids[5]);
  p.add<&isReleased<kinds, end, 5>, &release<end, 5>>(ids[6]);
}

// Registers a projection and, where one is given, the alignment of the same end and direction. An
// end has a single alignment parameter, so it is passed with only one of its directions.
template<int kinds, Selector end, Direction way>
static void addProjection(Properties<M>& p, BuiltInParameter projection, BuiltInParameter alignment = INVALID) {
  p.add<&projectionOf<kinds, end, way>, &setProjection<end, way>>(projection);
  if (alignment != INVALID) p.add<&alignmentOf<kinds, end, way>, &setAlignment<end, way>>(alignment);
}

// Ties each parameter to a getter, and to a setter where it can be changed; those with a getter
// alone are measures or findings. Parameters of several kinds stand side by side, and the getters'
// kinds decide which of them an element shows.
void AnalyticalModel::properties(Properties<AnalyticalModel>& p) {
  constexpr auto Start = Selector::StartOrBase, End = Selector::EndOrTop, Whole = Selector::Whole;
  constexpr auto X = Direction::X, Y = Direction::Y, Z = Direction::Z;
  p.add<&M::isEnabled, &M::enable>(STRUCTURAL_ANALYTICAL_MODEL);
  p.add<&lengthOf>(ANALYTICAL_MODEL_LENGTH);
  p.add<&areaOf>(ANALYTICAL_MODEL_AREA);
  p.add<&perimeterOf>(ANALYTICAL_MODEL_PERIMETER);
  p.add<&rotationOf>(ANALYTICAL_MODEL_ROTATION);
  p.add<&physicalTypeOf>(ANALYTICAL_MODEL_PHYSICAL_TYPE);
  p.add<&analyzesAs, &setAnalyzesAs>(STRUCTURAL_ANALYZES_AS);
  // The setter is shared with the column's parameter below, as both write the same field.
  p.add<&linksOf<kBeams>, &M::setRigidLinks>(STRUCTURAL_ANALYTICAL_BEAM_RIGID_LINK);
  p.add<&linksOf<kColumns>, &M::setRigidLinks>(STRUCTURAL_ANALYTICAL_COLUMN_RIGID_LINK);
  p.add<&deviationOf, &M::setDeviation>(STRUCTURAL_ANALYTICAL_TESS_DEVIATION);

  // Beams take their alignment through Y; Z has a projection only.
  addProjection<kBeams, Start, Y>(p, ANALYTICAL_MODEL_START_Y_PROJECTION, ANALYTICAL_MODEL_START_ALIGNMENT_METHOD);
  addProjection<kBeams, Start, Z>(p, ANALYTICAL_MODEL_START_Z_PROJECTION);
  addProjection<kBeams, End, Y>(p, ANALYTICAL_MODEL_END_Y_PROJECTION, ANALYTICAL_MODEL_END_ALIGNMENT_METHOD);
  addProjection<kBeams, End, Z>(p, ANALYTICAL_MODEL_END_Z_PROJECTION);
  // Columns are placed across their line, in X and Y, and take their alignment through X.
  addProjection<kColumns, Start, X>(p, ANALYTICAL_MODEL_BASE_X_PROJECTION, ANALYTICAL_MODEL_BASE_ALIGNMENT_METHOD);
  addProjection<kColumns, Start, Y>(p, ANALYTICAL_MODEL_BASE_Y_PROJECTION);
  addProjection<kColumns, End, X>(p, ANALYTICAL_MODEL_TOP_X_PROJECTION, ANALYTICAL_MODEL_TOP_ALIGNMENT_METHOD);
  addProjection<kColumns, End, Y>(p, ANALYTICAL_MODEL_TOP_Y_PROJECTION);
  // A wall lies sideways as a whole but has heights of its own at foot and head.
  addProjection<kWalls, Whole, Y>(p, ANALYTICAL_MODEL_WALL_PROJECTION, ANALYTICAL_MODEL_WALL_ALIGNMENT_METHOD);
  addProjection<kWalls, Start, Z>(p, ANALYTICAL_MODEL_WALL_BASE_PROJECTION);
  addProjection<kWalls, End, Z>(p, ANALYTICAL_MODEL_WALL_TOP_PROJECTION);
  // A slab has one height for all of it, so neither ends nor sides are offered.
  addProjection<kSlabs, Whole, Z>(p, ANALYTICAL_MODEL_FLOOR_PROJECTION, ANALYTICAL_MODEL_FLOOR_ALIGNMENT_METHOD);
  p.add<&extensionOf<0>>(ANALYTICAL_MODEL_BASE_EXTENSION);
  p.add<&extensionOf<1>>(ANALYTICAL_MODEL_TOP_EXTENSION);
  p.add<&supportOf<0>>(STRUCTURAL_BEAM_START_SUPPORT);
  p.add<&supportOf<1>>(STRUCTURAL_BEAM_END_SUPPORT);

  // End 0 is a beam's start and a column's bottom, end 1 a beam's end and a column's top.
  addReleases<kBeams, 0>(p, {STRUCTURAL_START_RELEASE_TYPE, STRUCTURAL_START_RELEASE_FX, STRUCTURAL_START_RELEASE_FY,
                             STRUCTURAL_START_RELEASE_FZ, STRUCTURAL_START_RELEASE_MX, STRUCTURAL_START_RELEASE_MY,
                             STRUCTURAL_START_RELEASE_MZ});
  addReleases<kBeams, 1>(
      p, {STRUCTURAL_END_RELEASE_TYPE, STRUCTURAL_END_RELEASE_FX, STRUCTURAL_END_RELEASE_FY, STRUCTURAL_END_RELEASE_FZ,
          STRUCTURAL_END_RELEASE_MX, STRUCTURAL_END_RELEASE_MY, STRUCTURAL_END_RELEASE_MZ});
  addReleases<kColumns, 0>(p, {STRUCTURAL_BOTTOM_RELEASE_TYPE, STRUCTURAL_BOTTOM_RELEASE_FX,
                               STRUCTURAL_BOTTOM_RELEASE_FY, STRUCTURAL_BOTTOM_RELEASE_FZ, STRUCTURAL_BOTTOM_RELEASE_MX,
                               STRUCTURAL_BOTTOM_RELEASE_MY, STRUCTURAL_BOTTOM_RELEASE_MZ});
  addReleases<kColumns, 1>(
      p, {STRUCTURAL_TOP_RELEASE_TYPE, STRUCTURAL_TOP_RELEASE_FX, STRUCTURAL_TOP_RELEASE_FY, STRUCTURAL_TOP_RELEASE_FZ,
          STRUCTURAL_TOP_RELEASE_MX, STRUCTURAL_TOP_RELEASE_MY, STRUCTURAL_TOP_RELEASE_MZ});
}

// --- on the elements themselves

static Maybe<bool> hasModelOn(const Element& e) {
  // An element that does not bear at present shows no switch, even if it has a model.
  const M* model = bearsNow(e) ? M::of(e) : nullptr;
  return model ? Maybe<bool>(model->isEnabled()) : std::nullopt;
}
static void setModelOn(Element& e, bool on) {
  // The model found is read-only; edit hands out the one that may be changed. Without a model the
  // call does nothing.
  if (const M* model = M::of(e)) e.document().edit(*model)->enable(on);
}
// Adds the same switch to each class in turn, on the element's own properties and not on the
// model's.
template<class... E> static void addTo() {
  (Properties<E>(descriptorOf<E>->properties).template add<&hasModelOn, &setModelOn>(STRUCTURAL_ANALYTICAL_MODEL), ...);
}
void addAnalyticalParameters() {
  // The four classes get the parameter together, so finding it on walls tells that all have it,
  // and a second call adds nothing twice.
  if (!descriptorOf<VWall>->property(STRUCTURAL_ANALYTICAL_MODEL)) addTo<FamilyInstance, VWall, Floor, ContFooting>();
}

}  // namespace Vantrel::Engine
