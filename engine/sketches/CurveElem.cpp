/*
 * Keeps a single drawn curve, the plane it lies in and the style it is drawn with. Its category
 * follows from its sketch, kind and truss role, and decides in turn which styles and parameters it
 * has. Moves can take the curve off its plane; regenerate then brings the two together again, by
 * shifting the curve if a view owns it and by giving it another plane if not. A curve in a sketch
 * takes its plane from there rather than from its own planeId.
 */
#include "engine/sketches/CurveElem.h"
#include "engine/categories/Category.h"
#include "engine/datums/Level.h"
#include "engine/elements/Properties.h"
#include "engine/families/Family.h"
#include "engine/geometry/planes.h"
#include "engine/sketches/CurveEnds.h"
#include "engine/sketches/Sketch.h"
#include "engine/sketches/SketchPlane.h"
#include "engine/solids/graphics.h"

namespace Vantrel::Engine {

// The curve is checked before anything is added, so a refused one leaves no element behind. The
// plane element must have a plane, since it is read without a test.
ElementId CurveElem::create(const SketchPlane& plane, const geo::Curve& curve, CurveElementType kind,
                            ElementId viewId) {
  if (!geo::liesIn(curve, *plane.getPlane())) throw ArgumentException("Curve must be in the plane", "curve");
  const auto made = plane.document().add<CurveElem>();
  made->curve = curve;
  made->planeId = plane.id();
  made->kind = kind;
  made->ownerViewId = viewId;
  return made->id();
}

// --- how it is drawn

ElementId CurveElem::getCategoryId() const {
  using enum BuiltInCategory;
  // Indexed by trussRole, so the order has to match the values of that enumeration. The first
  // entry serves lines with role 0.
  static constexpr BuiltInCategory ofTrusses[]{OST_Lines, OST_TrussTopChordCurve, OST_TrussBottomChordCurve,
                                               OST_TrussDiagWebCurve};
  // Belonging to a sketch outweighs the kind: a reference line within a sketch is a sketch line
  // too.
  if (!(sketchId == ElementId())) return OST_SketchLines;
  if (kind == CurveElementType::ReferenceLine) return OST_ReferenceLines;
  if (kind == CurveElementType::SpaceSeparation) return OST_MEPSpaceSeparationLines;
  if (kind == CurveElementType::AreaSeparation) return OST_AreaSeparationLines;
  return ofTrusses[int(trussRole)];
}

// What a line of a project can look like: as any of its lines do, but not as those that mean something.
static bool isLineStyle(const ADocument& document, const GStyleElem& style) {
  using enum BuiltInCategory;
  static constexpr BuiltInCategory others[]{OST_MEPSpaceSeparationLines, OST_AreaSeparationLines, OST_SketchLines,
                                            OST_AxisOfRotation, OST_InsulationLines};
  const ElementId id = style.styledCategoryId;
  // The exceptions are sorted out before the parent is looked at, so they stay excluded even as
  // subcategories of OST_Lines.
  if (style.kind != Tarsil::DB::GraphicsStyleType::Projection ||
      std::any_of(std::begin(others), std::end(others), [&](BuiltInCategory other) { return id == other; }))
    return false;
  const auto category = Category::find(document, id);
  return id == OST_Lines || (category && category->getParentCategoryId() == OST_Lines);
}
// And one of a family: as the family itself, or a part of it; or it is not seen.
static bool isFamilyStyle(const Family& family, const GStyleElem& style) {
  const ElementId id = style.styledCategoryId;
  const auto category = Category::find(family.document(), id);
  return id == family.category || id == BuiltInCategory::OST_InvisibleLines ||
         (category && category->getParentCategoryId() == family.category);
}

std::vector<ElementId> CurveElem::getPossibleStyles() const {
  std::vector<ElementId> styles;
  // Sketch lines, reference lines, separations and truss chords have no choice of style, and
  // callers get an empty list.
  if (!(getCategoryId() == BuiltInCategory::OST_Lines)) return styles;
  const Family* family = getOwnerFamily(document());
  document().each<GStyleElem>([&](const GStyleElem& style) {
    // In a family the styles are measured against the family's category, in a project against that
    // of lines.
    if (family ? isFamilyStyle(*family, style) : isLineStyle(document(), style)) styles.push_back(style.id());
  });
  return styles;
}

// The style of its own comes first. If there is none, or its element is not found, the category's
// projection style applies; the result is null if the category is not found either.
const GStyleElem* CurveElem::getGStyle() const {
  if (const auto* own = document().find<GStyleElem>(styleId)) return own;
  const auto category = Category::find(document(), getCategoryId());
  return category ? category->getGStyle(Tarsil::DB::GraphicsStyleType::Projection) : nullptr;
}

Err CurveElem::setGStyleId(ElementId id) {
  // The style in effect is accepted without being stored. So a line that draws with its category's
  // style and is asked to take that same style keeps its styleId unchanged.
  if (const GStyleElem* now = getGStyle(); now && now->id() == id) return Err::None;  // lines of a sketch have no other
  const std::vector<ElementId> possible = getPossibleStyles();
  if (std::find(possible.begin(), possible.end(), id) == possible.end()) return Err::Failed;
  styleId = id;
  return Err::None;
}

// A line of a sketch is not seen by itself: what is made from the sketch is.
geo::RepPtr CurveElem::getGeometry() const {
  if (!curve) return nullptr;
  // The plane is looked up for curves that are not shown as part of the model; for the others its
  // normal stays a zero vector in getSides.
  const SketchPlane* plane = visibility.model ? nullptr : getSketchPlane();
  const auto in = plane ? plane->getPlane() : std::nullopt;
  // One node holds the curve. It is marked invisible when the curve belongs to a sketch, but it is
  // still part of the geometry.
  return std::make_shared<const geo::Rep>(geo::Rep{{{.shape = *curve,
                                                     .style = styleId,
                                                     .origin = {{}, 0, 0, geo::Role::curve, -1},
                                                     .levels = visibility.getLevels(),
                                                     .visible = sketchId == ElementId(),
                                                     .sides = visibility.getSides(in ? in->z() : geo::Vec())}}});
}

// --- its parameters: some are there in families only, some in projects only

static std::optional<ElementId> styleIn(const CurveElem& c, bool family) {
  const bool hasStyle = c.getCategoryId() == BuiltInCategory::OST_Lines;
  // One field lies behind two parameters. Each asks for its own sort of document, so at most one
  // of them has a value at a time, and neither does for a curve outside OST_Lines.
  return hasStyle && family == bool(getOwnerFamily(c.document())) ? std::optional(c.styleId) : std::nullopt;
}
static std::optional<ElementId> getLineStyle(const CurveElem& c) { return styleIn(c, false); }
static std::optional<ElementId> getSubcategory(const CurveElem& c) { return styleIn(c, true); }
static void setStyle(CurveElem& c, ElementId id) {
  if (c.setGStyleId(id) != Err::None) throw ArgumentException("The curve cannot be drawn in this style.", "value");
}

static std::optional<bool> getReferenceLine(const CurveElem& c) {
  const bool isLine = c.kind == CurveElementType::ModelCurve || c.kind == CurveElementType::ReferenceLine;
  // The question makes sense for a free line of a family; elsewhere the parameter is absent rather
  // than false.
  return isLine && c.sketchId == ElementId() && getOwnerFamily(c.document())
             ? std::optional(c.kind == CurveElementType::ReferenceLine)
             : std::nullopt;
}
static void setReferenceLine(CurveElem& c, bool is) {
  c.kind = is ? CurveElementType::ReferenceLine : CurveElementType::ModelCurve;
}

// Symbolic curves alone have this parameter; for them the flag is given as 0 or 1.
static std::optional<int> getForeground(const CurveElem& c) {
  return c.kind == CurveElementType::SymbolicCurve ? std::optional(int(c.inForeground)) : std::nullopt;
}
// Values other than 1 all mean the background.
static void setForeground(CurveElem& c, int value) { c.inForeground = value == 1; }

static double getLength(const CurveElem& c) { return c.curve ? c.curve->length() : 0; }

void CurveElem::properties(Properties<CurveElem>& p) {
  using enum BuiltInParameter;
  p.add<&getLength>(CURVE_ELEM_LENGTH, &CurveElem::curve);
  p.add<&getLineStyle, &setStyle>(BUILDING_CURVE_GSTYLE);
  p.add<&getSubcategory, &setStyle>(FAMILY_CURVE_GSTYLE_PLUS_INVISIBLE);
  p.add<&getReferenceLine, &setReferenceLine>(CURVE_IS_REFERENCE_LINE);
  p.add<&getForeground, &setForeground>(HEAD_ON_PLACEMENT_METHOD);
}

// --- where it is drawn

const SketchPlane* CurveElem::getSketchPlane() const {
  // A sketch that is found decides, even if it has no plane to give; planeId counts when there is
  // no such sketch.
  const auto* sketch = document().find<Sketch>(sketchId);
  return sketch ? sketch->getSketchPlane() : document().find<SketchPlane>(planeId);
}

void CurveElem::setSketchPlane(const SketchPlane& plane) {
  const geo::Frame there = *plane.getPlane();
  // Shifts the curve along the plane's normal until its start lies in the plane. For a level plane
  // at 10 and a start at 4 the height is -6, so the curve rises by 6. It is not turned: one that
  // was tilted against the plane remains so. Both the curve and the plane must exist.
  curve = curve->transformed(geo::Trf::move(there.z() * -there.height(curve->from())));
  planeId = plane.id();
}

bool CurveElem::allowsCurve(const geo::Curve& c) const {
  // A bounded curve must not be too short. An unbounded one has to be periodic, so a full circle
  // passes and an endless line does not.
  if (c.isBound() ? c.length() < geo::kShortCurve : !c.period()) return false;
  const SketchPlane* plane = getSketchPlane();
  // With no plane to be found there is nothing to lie in, and the length or period alone decides.
  return !plane || geo::liesIn(c, *plane->getPlane());
}

Joint CurveElem::getJoint(int end) const {
  Joint joint;
  // What meets at an end is looked up in an overview of the document and not kept in the curve.
  joint.ends = document().overview<CurveEnds>().meeting(*this, end);
  return joint;
}

void CurveElem::transform(const geo::Trf& by) {
  Parent::transform(by);
  const SketchPlane* plane = getSketchPlane();
  // Set after a move if the sketch plane has axes; the next regenerate clears it.
  wasCarried = plane && plane->hasAxes();
}

// A line between rooms belongs to the plans of its level. One that is drawn on the plane of a datum goes with that.
void CurveElem::followLevel() const {
  const bool isBetweenRooms = kind == CurveElementType::RoomSeparation || kind == CurveElementType::SpaceSeparation ||
                              kind == CurveElementType::AreaSeparation;
  // The level stays null for kinds that do not separate rooms, for a missing curve and for an
  // unknown level, so that one test below covers them all.
  const Level* level = isBetweenRooms && curve ? document().find<Level>(levelId) : nullptr;
  const SketchPlane* plane = document().find<SketchPlane>(planeId);
  // A plane with a support is left alone: lifting the curve by its level as well would take it off
  // that plane.
  if (!level || (plane && !plane->support.path.empty())) return;
  const double rise = ground_.riseOf(*this, levelId, level->elevation, curve->from().z);
  // A rise of 0 makes no edit, so a curve that already lies right is not changed again at each
  // regeneration.
  if (rise != 0) document().edit(*this)->curve = curve->transformed(geo::Trf::move({0, 0, rise}));
}

// Taken out of its plane, a line of the model gets one of its own there. One of a view comes back.
void CurveElem::regenerate(ADocument& document) const {
  if (wasCarried) document.edit(*this)->wasCarried = false;
  // This comes before the plane is tested, since it can lift the curve out of its plane, which the
  // steps below then settle.
  followLevel();
  const SketchPlane* plane = document.find<SketchPlane>(planeId);
  // Nothing is left to do without a plane or a curve, or when the two already agree.
  if (!plane || !curve || geo::liesIn(*curve, *plane->getPlane())) return;
  if (document.find(ownerViewId)) {
    const geo::Frame in = *plane->getPlane();
    // The same shift as in setSketchPlane, by the height of the start.
    const geo::Curve back = curve->transformed(geo::Trf::move(in.z() * -in.height(curve->from())));
    // A shift mends a distance from the plane but not a tilt, so a tilted curve still fails here,
    // before it is stored.
    if (!geo::liesIn(back, in)) throw InvalidOperationException("The curve does not lie in the plane of its view.");
    document.edit(*this)->curve = back;
    return;
  }
  // The search is given the current plane along with this one curve. A curve that bends out of
  // every plane yields nothing and is refused.
  const std::optional<geo::Frame> there = geo::planeOf({&*curve, 1}, *plane->getPlane());
  if (!there) throw InvalidOperationException("The curve does not lie in a plane.");
  // The plane element answers with the id to use for the new place. If that is the present one,
  // the curve is not edited.
  if (const ElementId own = plane->leaveFor(*there); own != planeId) document.edit(*this)->planeId = own;
}

}  // namespace Vantrel::Engine
