/*
 * Puts a checked interface over the engine's drawn curves. Getters read the engine's record inside
 * call or get. A setter that has conditions tests them first and only then passes its edit to
 * change, together with the message to report if the edit fails, so a refusal comes before
 * anything is touched. The creator at the top decides which wrapper class an element gets, from
 * its kind and the kind of its curve. Model and symbolic curves share the free functions for
 * visibility and subcategory, and differ in what they check before calling them.
 */
#include "interface/DB/sketches/CurveElement.h"
#include "engine/families/Family.h"
#include "engine/placement/curveDriver.h"
#include "engine/sketches/CurveElem.h"
#include "engine/sketches/SketchPlane.h"
#include "engine/styles/GStyleElem.h"
#include "interface/core/checks.h"
#include "interface/core/elements.h"
#include "interface/core/Geometry.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/families/FamilyElementVisibility.h"
#include "interface/DB/geometry/Curve.h"
#include "interface/DB/geometry/curveArrays.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/sketches/inFamily.h"
#include "interface/DB/sketches/Sketch.h"
#include "interface/DB/styles/GraphicsStyle.h"

namespace Vantrel::Tarsil {

// By its purpose, then by its curve, in the order of geo::Curve::Kind.
Creator CurveElement_CurveElem_CustomCreator(const AObject& element) {
  using namespace DB;
  using Makers = Creator[5];
  // Both tables are indexed straight from int(curve->kind()), so a sixth kind of curve would need
  // an entry in each of them and a larger Makers.
  static constexpr Makers model{makeWrapper<ModelLine>, makeWrapper<ModelArc>, makeWrapper<ModelEllipse>,
                                makeWrapper<ModelHermiteSpline>, makeWrapper<ModelNurbSpline>};
  // The fourth entry is DetailCurve itself, because there is no detail class for Hermite splines.
  static constexpr Makers detail{makeWrapper<DetailLine>, makeWrapper<DetailArc>, makeWrapper<DetailEllipse>,
                                 makeWrapper<DetailCurve>, makeWrapper<DetailNurbSpline>};
  const auto& c = static_cast<const eng::CurveElem&>(element);
  // Without a curve there is nothing to index the tables with. This comes before the switch, so
  // even a symbolic element gets the plain CurveElement while it has no curve.
  if (!c.curve) return makeWrapper<CurveElement>;
  switch (c.kind) {
    case CurveElementType::SymbolicCurve:
      return makeWrapper<SymbolicCurve>;
    case CurveElementType::DetailCurve:
    case CurveElementType::RepeatingDetail:
    case CurveElementType::Insulation:
    case CurveElementType::Cloud:
      return detail[int(c.curve->kind())];
    default:
      // Kinds not named above count as curves of the model, so a reference line along an arc
      // becomes a ModelArc.
      return model[int(c.curve->kind())];
  }
}

}  // namespace Vantrel::Tarsil

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;
using enum BuiltInParameter;
static const char* const kNotRenewed = "Document regeneration failed.";

// --- the curve

Ref<DB::Curve> CurveElement::get_GeometryCurve() const {
  return call([&]() -> Ref<DB::Curve> {
    // The curve is taken from the element's extract, as its first node, which is how it comes to
    // carry a reference to this element. No representation gives null.
    const geo::Extract whole = extractOf(engine(this));
    return whole.rep ? as<DB::Curve>(GeometryObject::of(whole.at(whole.rep->nodes[0]))) : nullptr;
  });
}
void CurveElement::set_GeometryCurve(const Ref<DB::Curve>& curve) {
  call(
      [&](const geo::Curve& given) {
        const geo::Curve& now = *engine(this).getCurve();
        // The kind is compared before the bounds, so an unbound arc given to a bound line is
        // reported as a wrong type.
        if (given.kind() != now.kind()) throw ArgumentException("Invalid curve type.", "curve");
        // This has to look at the curve as given, before it is converted below. An arc of 2 pi
        // arrives bound and may replace a bound arc, although it is stored as a closed, unbound
        // circle; tested after the conversion, it would be refused.
        if (given.isBound() != now.isBound()) throw ArgumentException("Curve is of invalid bound type.", "curve");
        const geo::Curve whole = getGCurveForCurveCreation(curve);  // one turn closes a circle
        // The engine answers with a bool, which is turned into the error code that change expects.
        // A curve that leaves its sketch plane fails here and not in the checks above.
        change(this, kNotRenewed,
               [&] { return trySetCurveAndHandleJoins(engine(this), whole) ? eng::Err::None : eng::Err::Failed; });
      },
      ARG(curve));
}

// --- its plane

Ref<DB::SketchPlane> CurveElement::get_SketchPlane() const {
  return call([&] { return wrap<DB::SketchPlane>(engine(this).getSketchPlane()); });
}
void CurveElement::set_SketchPlane(const Ref<DB::SketchPlane>& sketchPlane) {
  call(
      this,
      [&](const eng::SketchPlane& plane) {
        const eng::SketchPlane* now = engine(this).getSketchPlane();
        // For unit normals the length of the cross product is the sine of the angle between them.
        // It is 0 for planes that face the same or opposite ways, and 1 for (0,0,1) against
        // (1,0,0), which is refused. The distance between the planes plays no part. A curve that
        // has no plane now gets the same message.
        if (!now || length(cross(now->getPlane()->z(), plane.getPlane()->z())) > geo::kParallel)
          throw InvalidOperationException(
              "The curves cannot be set to the new sketch plane as they do not share the same orientation.");
        // A default ElementId means that the curve is in no sketch.
        if (!(engine(this).sketchId == ElementId()))
          throw InvalidOperationException(
              "The curve belongs to a sketched-based element, and cannot be modified independently.");
        // Chosen outside change, so that the override in DetailCurve can refuse before an edit
        // begins. The plane that comes back is the one that is set.
        const eng::SketchPlane& chosen = chooseSketchPlaneToSet(sketchPlane);
        change(this, kNotRenewed, [&] { edit(this)->setSketchPlane(chosen); });
      },
      ARG(sketchPlane));
}
const eng::SketchPlane& CurveElement::chooseSketchPlaneToSet(const Ref<DB::SketchPlane>& sketchPlane) const {
  return sketchPlane->chooseSketchPlaneForModelElement(false);
}
// Ignores its argument and throws for whatever detail curve is asked. It is reached only after the
// orientation and sketch checks, so a plane that is not parallel is reported as such first.
const eng::SketchPlane& DetailCurve::chooseSketchPlaneToSet(const Ref<DB::SketchPlane>&) const {
  throw InvalidOperationException(
      "A detail curve's sketch plane cannot be modified.  Instead create a new detail curve in the target view using "
      "Document.Create.NewDetailCurve(Curve, View)");
}

// --- how it is drawn

DB::CurveElementType CurveElement::get_CurveElementType() const { return get<&eng::CurveElem::kind>(this); }

Ref<Element> CurveElement::get_LineStyle() const {
  return call([&] { return wrap<Element>(engine(this).getGStyle()); });
}
void CurveElement::set_LineStyle(const Ref<Element>& lineStyle) {
  call(
      this,
      [&](const eng::Element& style) {
        // Nothing is checked here about what the element is. One that cannot serve as a line style
        // is turned down by the edit, and the caller sees this message.
        change(this, "Document regenratioin failed.", [&] { return edit(this)->setGStyleId(style.id()); });
      },
      ARG(lineStyle));
}
Ref<ElementArray> CurveElement::get_LineStyles() const {
  return call([&] {
    const std::vector<ElementId> styles = engine(this).getPossibleStyles();
    // An empty list becomes null and not an empty array, so callers must test before they iterate.
    return styles.empty() ? nullptr : list<ElementArray, Element>(documentOf(this), styles);
  });
}

// --- in families

bool isInFamily(const CurveElement* curve) {
  // A document that is no family has no owner family, and that is the whole test.
  const eng::Family* family = eng::getOwnerFamily(documentOf(curve));
  return family != nullptr;
}

// Makes no family check. ModelCurve tests for a family before it calls this, while SymbolicCurve
// calls it directly.
Ref<FamilyElementVisibility> visibilityOf(const CurveElement* curve) {
  return copyOut<FamilyElementVisibility>(engine(curve).visibility);
}
// Replaces the whole record. Callers must have matched its type to the curve already.
void setVisibility(const CurveElement* curve, const eng::FamElemVisibility& record) {
  change(curve, kNotRenewed, [&] { edit(curve)->visibility = record; });
}

// A parameter names the style.
Ref<GraphicsStyle> subcategoryOf(const CurveElement* curve) {
  if (!isInFamily(curve)) throw InvalidOperationException("This property is accessible only in family document.");
  const Ref<Parameter> style = curve->get_Parameter(FAMILY_CURVE_GSTYLE_PLUS_INVISIBLE);
  if (!style)
    throw InvalidOperationException("Cannot get the BuiltInParameter " + nameOf(FAMILY_CURVE_GSTYLE_PLUS_INVISIBLE) +
                                    ".");
  // The style comes from the parameter and not from getGStyle. An id that leads to no element
  // gives null, which stands for the family's own category.
  return wrap<GraphicsStyle>(documentOf(curve).find(style->AsElementId()));
}
void setSubcategory(const CurveElement* curve, const Arg<Ref<GraphicsStyle>>& subcategory) {
  call(
      curve,
      [&](const eng::GStyleElem& style) {
        if (!isInFamily(curve)) throw InvalidOperationException("This property is accessible only in family document.");
        const std::vector<ElementId> possible = engine(curve).getPossibleStyles();
        // Tested apart from the search below, which would otherwise call each style illegal when
        // in truth none is on offer.
        if (possible.empty()) throw InvalidOperationException("Cannot access the SubCategories.");
        if (std::find(possible.begin(), possible.end(), style.id()) == possible.end())
          throw InvalidOperationException("The input subcategory is illegal.");
        // Writes the same style id as set_LineStyle, but only after the id was found among the
        // possible ones.
        change(curve, "SubCategory setting failed.", [&] { return edit(curve)->setGStyleId(style.id()); });
      },
      subcategory);
}

Ref<FamilyElementVisibility> ModelCurve::GetVisibility() const {
  // Null in a project, where get_Subcategory throws instead.
  return call([&] { return isInFamily(this) ? visibilityOf(this) : nullptr; });
}
void ModelCurve::SetVisibility(const Ref<FamilyElementVisibility>& visibility) {
  call(
      [&](const auto&) {
        if (!isInFamily(this)) throw InvalidOperationException("Visibility is accessible only in family document.");
        // Asking for the Model record is also the type check: a view specific visibility makes
        // this call throw.
        setVisibility(this, visibility->getFamElemVisibility(FamilyElementVisibilityType::Model));
      },
      ARG(visibility));
}
Ref<GraphicsStyle> ModelCurve::get_Subcategory() const {
  return call([&] { return subcategoryOf(this); });
}
void ModelCurve::set_Subcategory(const Ref<GraphicsStyle>& subcategory) { setSubcategory(this, ARG(subcategory)); }

// --- lines of trusses, and to measure from

DB::TrussCurveType ModelCurve::get_TrussCurveType() const { return get<&eng::CurveElem::trussRole>(this); }
void ModelCurve::set_TrussCurveType(DB::TrussCurveType type) {
  call([&] {
    requireMember(type, "type");
    // Must come before the family check, so that setting the present role is harmless everywhere,
    // such as NonTrussCurve on a plain curve in a project.
    if (type == engine(this).trussRole) return;
    const eng::Family* family = eng::getOwnerFamily(documentOf(this));
    if (!family || family->category != BuiltInCategory::OST_Truss)
      throw InvalidOperationException("Curve may only be made into a truss curve in a truss family document.");
    // The role is known to differ by now, so this can only be an attempt to undo a truss curve.
    if (type == DB::TrussCurveType::NonTrussCurve)
      throw InvalidOperationException("Can't change a truss curve to be a non-truss curve");
    const geo::Curve::Kind kind = engine(this).getCurve()->kind();
    // A line may take any role that gets this far. An arc is refused as Web but passes as
    // TopChord, and an ellipse is refused for both.
    if (kind != geo::Curve::Kind::line) {
      if (type == DB::TrussCurveType::Web) throw InvalidOperationException("A web curve may only be linear.");
      if (kind != geo::Curve::Kind::arc) throw InvalidOperationException("A chord curve may only be linear or an arc.");
    }
    change(this, kNotRenewed, [&] { edit(this)->trussRole = type; });
  });
}

bool ModelCurve::get_IsReferenceLine() const {
  return call([&] { return engine(this).kind == DB::CurveElementType::ReferenceLine; });
}
void ModelCurve::ChangeToReferenceLine() {
  call([&] {
    if (!isInFamily(this))
      throw InvalidOperationException("The attempted operation is only permitted in family document.");
    validateFamilyCreationMethod(documentOf(this), eng::FamilyOperation::ReferenceLine);
    // A second call does nothing, but it still has to pass the family checks above.
    if (get_IsReferenceLine()) return;
    const Ref<Parameter> is = get_Parameter(CURVE_IS_REFERENCE_LINE);
    if (!is) throw InvalidOperationException("Cannot get the BuiltInParameter CURVE_IS_REFERENCE_LINE.");
    // The change goes through the parameter, whose Set reports failure by returning false.
    if (!is->Set(1)) throw InvalidOperationException("Parameter setting failed.");
  });
}

// --- symbolic curves

bool SymbolicCurve::get_IsDrawnInForeground() const { return get<&eng::CurveElem::inForeground>(this); }
void SymbolicCurve::set_IsDrawnInForeground(bool value) {
  change<&eng::CurveElem::inForeground>(this, {"Failed to set IsDrawnInForeground.", kNotRenewed}, ARG(value));
}
DB::ReferenceType SymbolicCurve::get_ReferenceType() const { return get<&eng::CurveElem::referenceType>(this); }
void SymbolicCurve::set_ReferenceType(DB::ReferenceType referenceType) {
  call([&] {
    if (!isMember(referenceType))
      throw ArgumentOutOfRangeException("referenceType", "Please refer to Vantrel::Tarsil::DB::ReferenceType.");
    change(this, kNotRenewed, [&] { edit(this)->referenceType = referenceType; });
  });
}
Ref<FamilyElementVisibility> SymbolicCurve::GetVisibility() const {
  return call([&] { return visibilityOf(this); });
}
void SymbolicCurve::SetVisibility(const Ref<FamilyElementVisibility>& visibility) {
  call(
      [&](const auto&) {
        // Tested here so that the caller gets an ArgumentException naming the parameter, unlike
        // ModelCurve, which leaves the refusal to getFamElemVisibility.
        if (visibility->get_VisibilityType() == FamilyElementVisibilityType::Model)
          throw ArgumentException("Invalid visibility type.", "visibility");
        setVisibility(this, visibility->getFamElemVisibility(FamilyElementVisibilityType::ViewSpecific));
      },
      ARG(visibility));
}
Ref<GraphicsStyle> SymbolicCurve::get_Subcategory() const {
  return call([&] { return subcategoryOf(this); });
}
void SymbolicCurve::set_Subcategory(const Ref<GraphicsStyle>& subcategory) { setSubcategory(this, ARG(subcategory)); }

}  // namespace Vantrel::Tarsil::DB
