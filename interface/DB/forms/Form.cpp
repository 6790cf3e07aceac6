/*
 * Answers questions about a form and changes it, by turning callers' references, points and
 * numbers into what the engine's FormElem takes. A question about a reference goes through
 * askPart, which makes a FormDrawing of the form as it stands and puts the question to a function
 * with that drawing. A change of shape goes through changeForm, which hands the engine's form to a
 * function inside change. Moving, turning and scaling a part joins the two: the drawing names the
 * corners, then the engine transforms them. No drawing outlives its call, so the next looks up its
 * references afresh.
 */
#include "interface/DB/forms/Form.h"
#include "engine/forms/FormDrawing.h"
#include "engine/forms/FormElem_Creator.h"
#include "engine/sketches/Sketch.h"
#include "engine/sketches/SketchPlane.h"
#include "engine/solids/feature.h"
#include "interface/core/checks.h"
#include "interface/core/Geometry.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/geometry/CurveKinds.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/sketches/Sketch.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;
using Part = eng::FormDrawing::Part;

static const char* const kFormNotRenewed = "Regeneration failed.";

// --- questions

// f(drawing, reference), for a reference of the form's document.
template<class F> static auto askPart(const Form* form, const Arg<Ref<Reference>>& part, F f) {
  // The reference given to f is the one from usedIn, which is told the form's document and the
  // argument's name, not the one that call unwraps. The drawing lives only while f runs, so f must
  // not return anything that points into it.
  return call(
      [&](const geo::Reference&) {
        const eng::FormDrawing drawing(engine(form));
        return f(drawing, part.value->usedIn(documentOf(form), part.info.argName));
      },
      part);
}
template<auto member> static auto askPart(const Form* form, const Arg<Ref<Reference>>& part) {
  return askPart(form, part, [](const eng::FormDrawing& d, const geo::Reference& r) { return (d.*member)(r); });
}
// getPart gives a reference one kind, so of the four questions built on this, vertex, edge, curve
// and face, at most one is answered with yes.
static bool isPart(const Form* form, const Arg<Ref<Reference>>& part, Part wanted) {
  return askPart(form, part, [&](auto& d, auto& r) { return d.getPart(r) == wanted; });
}
static bool isFace(const Form* form, const Arg<Ref<Reference>>& part, geo::Role role) {
  return askPart(form, part, [&](auto& d, auto& r) { return d.getFaceRole(r) == role; });
}
static Ref<ReferenceArray> referencesTo(const Form* form, const std::vector<geo::Reference>& parts) {
  const auto all = New<ReferenceArray>();
  for (const geo::Reference& part : parts) all->Append(Reference::of(part, documentOf(form)));
  return all;
}

int Form::get_ProfileCount() const { return get<&eng::FormElem::getProfileCount>(this); }

// Valid numbers run from 0 to count - 1, so a count of 0 refuses them all. Callers check here
// before they cast to std::size_t, where -1 would turn into a huge index.
static void requireNumber(int number, int count, const char* argName) {
  if (number < 0 || number >= count) throw ArgumentOutOfRangeException(argName, "", FunctionId::ofMember());
}
int Form::get_ProfileCurveLoopCount(int index) const {
  return call([&] {
    const auto shapes = engine(this).getShapes();
    requireNumber(index, int(shapes.size()), "index");
    return int(shapes[std::size_t(index)].size());
  });
}
Ref<ReferenceArray> Form::get_CurveLoopReferencesOnProfile(int profileIndex, int curveLoopIndex) const {
  return call([&] {
    const eng::FormDrawing drawing(engine(this));
    requireNumber(profileIndex, int(drawing.shapes.size()), "profileIndex");
    requireNumber(curveLoopIndex, int(drawing.shapes[std::size_t(profileIndex)].size()), "curveLoopIndex");
    std::vector<geo::Reference> curves;
    // A curve is named by the corner it starts from, so a corner that is an end gives none:
    // corners a, b and c, with c an end, give the curves from a and from b.
    for (const eng::FormCorner& corner : drawing.cornersOf(profileIndex))
      if (corner.loop == curveLoopIndex && !drawing.isEnd(corner)) curves.push_back(drawing.referToCurveFrom(corner));
    return referencesTo(this, curves);
  });
}
void Form::GetProfileAndCurveLoopIndexFromReference(const Ref<Reference>& curveOrEdgeReference, int& profileIndex,
                                                    int& curveLoopIndex) const {
  // Set before anything can fail, so the caller reads -1 for both when the part is on no profile,
  // and also when the reference is refused with an exception.
  profileIndex = curveLoopIndex = -1;
  askPart(this, ARG(curveOrEdgeReference), [&](const eng::FormDrawing& drawing, const geo::Reference& part) {
    if (!drawing.isProfileEdge(part)) return;
    const eng::FormCorner corner = drawing.getCorners(part).at(0);
    profileIndex = corner.profile;
    curveLoopIndex = corner.loop;
  });
}

int Form::get_PathCurveCount() const {
  return call([&] { return int(engine(this).getPathCurves().size()); });
}
Ref<Reference> Form::get_PathCurveReference(int curveIndex) const {
  return call([&] {
    const auto curves = engine(this).getPathCurves();
    requireNumber(curveIndex, int(curves.size()), "curveIndex");
    // The path holds just the curve's own id, so the reference names the curve element and not a
    // part of the form.
    return Reference::of({{curves[std::size_t(curveIndex)]->id()}, {}}, documentOf(this));
  });
}
int Form::GetPathCurveIndexByCurveReference(const Ref<Reference>& curveReference) const {
  return call(
      [&](const geo::Reference& part) {
        const auto curves = engine(this).getPathCurves();
        // Compares the first id of the path alone, which is what get_PathCurveReference writes,
        // and counts in the same order. With curves of ids 7, 9 and 12, a reference to 9 gives 1;
        // an empty path matches none and gives -1.
        const auto found = std::find_if(curves.begin(), curves.end(), [&](const eng::CurveElem* c) {
          return !part.path.empty() && part.path[0] == c->id();
        });
        return found == curves.end() ? -1 : int(found - curves.begin());
      },
      ARG(curveReference));
}

bool Form::get_HasOneOrMoreReferenceProfiles() const {
  return call([&] {
    const eng::FormElem& form = engine(this);
    for (int i = 0; i < form.getProfileCount(); ++i)
      if (form.isReferenceOnlyProfile(i)) return true;
    return false;
  });
}
bool Form::IsReferenceOnlyProfile(int profileIndex) const {
  return call([&] { return engine(this).isReferenceOnlyProfile(profileIndex); });
}
bool Form::get_HasOpenGeometry() const { return get<&eng::FormElem::isOpen>(this); }

bool Form::IsVertexReference(const Ref<Reference>& subElementReference) const {
  return isPart(this, ARG(subElementReference), Part::Vertex);
}
bool Form::IsEdgeReference(const Ref<Reference>& subElementReference) const {
  return isPart(this, ARG(subElementReference), Part::Edge);
}
bool Form::IsCurveReference(const Ref<Reference>& subElementReference) const {
  return isPart(this, ARG(subElementReference), Part::Curve);
}
bool Form::IsFaceReference(const Ref<Reference>& subElementReference) const {
  return isPart(this, ARG(subElementReference), Part::Face);
}
bool Form::IsBeginningFace(const Ref<Reference>& faceReference) const {
  return isFace(this, ARG(faceReference), geo::Role::start);
}
bool Form::IsEndFace(const Ref<Reference>& faceReference) const {
  return isFace(this, ARG(faceReference), geo::Role::end);
}
bool Form::IsSideFace(const Ref<Reference>& faceReference) const {
  return isFace(this, ARG(faceReference), geo::Role::side);
}
bool Form::IsAutoCreaseEdge(const Ref<Reference>& edgeReference) const {
  return askPart<&eng::FormDrawing::isAutoCreaseEdge>(this, ARG(edgeReference));
}
bool Form::IsConnectingEdge(const Ref<Reference>& edgeReference) const {
  return askPart<&eng::FormDrawing::isConnectingEdge>(this, ARG(edgeReference));
}
bool Form::IsProfileEdge(const Ref<Reference>& curveOrEdgeReference) const {
  return askPart<&eng::FormDrawing::isProfileEdge>(this, ARG(curveOrEdgeReference));
}

Ref<ReferenceArray> Form::GetControlPoints(const Ref<Reference>& curveOrEdgeOrFaceReference) const {
  return askPart(this, ARG(curveOrEdgeOrFaceReference),
                 [&](const eng::FormDrawing& drawing, const geo::Reference& part) {
                   std::vector<geo::Reference> points;
                   for (const eng::FormCorner& corner : drawing.getCorners(part))
                     points.push_back(drawing.referTo(corner));
                   return referencesTo(this, points);
                 });
}
Ref<ReferenceArray> Form::GetCurvesAndEdgesReference(const Ref<Reference>& pointReference) const {
  return askPart(this, ARG(pointReference),
                 [&](auto& drawing, auto& part) { return referencesTo(this, drawing.getCurvesAndEdges(part)); });
}
// Asks about the same corners that transformPart would hand to transformCorners, so it speaks for
// moving, turning and scaling, not for deletion.
bool Form::CanManipulateSubElement(const Ref<Reference>& subElementReference) const {
  return askPart(this, ARG(subElementReference),
                 [&](auto& drawing, auto& part) { return engine(this).canManipulate(drawing.getCorners(part)); });
}
bool Form::CanManipulateProfile(int profileIndex) const {
  return call([&] { return engine(this).canManipulateProfile(profileIndex); });
}

// --- changes

template<class F> static auto changeForm(const Form* form, F f) {
  // Returns what f returns, which AddProfile needs for its number. The engine's form comes as
  // const; what alters it are const methods of its own.
  return change(form, kFormNotRenewed, [&] { return f(engine(form)); });
}
static void transformPart(const Form* form, const Arg<Ref<Reference>>& part, const geo::Trf& by) {
  // The drawing is made before the change begins, so the corners are those of the form as it stood
  // when the caller named the part.
  askPart(form, part, [&](const eng::FormDrawing& drawing, const geo::Reference& r) {
    changeForm(form, [&](const eng::FormElem& f) { f.transformCorners(drawing.getCorners(r), by); });
  });
}
static geo::Trf turnAbout(const geo::Curve& axis, double angle) {
  requireFinite(angle, "Invalid parameter.", "angle");
  const auto* line = std::get_if<geo::Line>(&axis.shape());
  if (!line) throw ArgumentException("The axis is no line.", "axis", FunctionId::ofMember());
  return geo::Trf::turn(line->origin, line->direction, angle);
}
static geo::Trf scaleAbout(const XYZ& origin, double factor) {
  // Written as a negation so that NaN, which compares false with everything, is refused together
  // with zero and negative factors; isfinite then refuses infinity.
  if (!(factor > 0) || !std::isfinite(factor))
    throw ArgumentOutOfRangeException("factor", "A factor is greater than 0.", FunctionId::ofMember());
  const geo::Vec at = geo::toVec(origin);
  // The shift keeps the origin in place, since factor times the origin plus (1 - factor) times the
  // origin is the origin again. With factor 2 and an origin at x = 3, x becomes 2x - 3: 3 stays 3
  // and 5 goes to 7.
  return {{factor, 0, 0}, {0, factor, 0}, {0, 0, factor}, at * (1 - factor)};
}

void Form::DeleteSubElement(const Ref<Reference>& subElementReference) {
  askPart(this, ARG(subElementReference), [&](auto&, const geo::Reference& part) {
    changeForm(this, [&](const eng::FormElem& form) { form.deleteSubElement(part); });
  });
}
void Form::DeleteProfile(int profileIndex) {
  call([&] { changeForm(this, [&](const eng::FormElem& form) { form.deleteProfile(profileIndex); }); });
}
void Form::MoveSubElement(const Ref<Reference>& subElementReference, const XYZ& offset) {
  call([&](const XYZ& by) { transformPart(this, ARG(subElementReference), geo::Trf::move(geo::toVec(by))); },
       ARG(offset));
}
void Form::MoveProfile(int profileIndex, const XYZ& offset) {
  call(
      [&](const XYZ& by) {
        changeForm(this, [&](auto& form) { form.transformProfile(profileIndex, geo::Trf::move(geo::toVec(by))); });
      },
      ARG(offset));
}
void Form::RotateSubElement(const Ref<Reference>& subElementReference, const Ref<Line>& axis, double angle) {
  call([&](const geo::Curve& about) { transformPart(this, ARG(subElementReference), turnAbout(about, angle)); },
       ARG(axis));
}
void Form::RotateProfile(int profileIndex, const Ref<Line>& axis, double angle) {
  call(
      [&](const geo::Curve& about) {
        const geo::Trf by = turnAbout(about, angle);
        changeForm(this, [&](auto& form) { form.transformProfile(profileIndex, by); });
      },
      ARG(axis));
}
void Form::ScaleSubElement(const Ref<Reference>& subElementReference, double factor, const XYZ& origin) {
  call([&](const XYZ& about) { transformPart(this, ARG(subElementReference), scaleAbout(about, factor)); },
       ARG(origin));
}
void Form::ScaleProfile(int profileIndex, double factor, const XYZ& origin) {
  call(
      [&](const XYZ& about) {
        const geo::Trf by = scaleAbout(about, factor);
        changeForm(this, [&](auto& form) { form.transformProfile(profileIndex, by); });
      },
      ARG(origin));
}

// --- edges and profiles

// The point that a reference means, of the form or of anything else.
static geo::Vec pointAt(const Form* form, const Ref<Reference>& reference, const char* argName) {
  const geo::Reference& part = reference->usedIn(documentOf(form), argName);
  const eng::FormDrawing drawing(engine(form));
  // A corner of the form is answered from the drawing; anything else is left to the feature of the
  // element that the path begins with.
  if (drawing.getPart(part) == Part::Vertex) return drawing.pointOf(drawing.getCorners(part).at(0));
  const eng::Element* e = part.path.empty() ? nullptr : documentOf(form).find(part.path[0]);
  const std::optional<geo::Vec> point = e ? e->getFeature(part).point() : std::nullopt;
  if (!point) throw ArgumentException("The reference names no point.", argName, FunctionId::ofMember());
  return *point;
}
static geo::Vec pointOn(const Form* form, const Ref<Reference>& edge, double share, const char* argName) {
  const auto at = eng::FormDrawing(engine(form)).locate(edge->usedIn(documentOf(form), argName));
  // An edge comes in two kinds: a drawn curve, which is the shape of the node itself, or a
  // numbered edge of a solid, for which at->edge is 0 or more. A reference that gives neither is
  // refused.
  const auto* drawn = at ? std::get_if<geo::Curve>(&at->node->shape) : nullptr;
  if (!at || (at->edge < 0 && !drawn))
    throw ArgumentException("The reference names no edge of the form.", argName, FunctionId::ofMember());
  // Also refuses NaN, for which both comparisons are false.
  if (!(share >= 0 && share <= 1))
    throw ArgumentOutOfRangeException(argName, "A place on an edge is a share from 0 to 1.", FunctionId::ofMember());
  // The share is laid over the curve's own parameter range: with a range from 2 to 10, a share of
  // 0.25 gives 2 + 8 x 0.25 = 4. It is a share of the parameter, which need not be the same share
  // of the length.
  const geo::Curve c = drawn ? *drawn : at->solid().curve(at->edge);
  return c.at(c.start() + (c.end() - c.start()) * share).point;
}

void Form::AddEdge(const Ref<Reference>& startPointReference, const Ref<Reference>& endPointReference) {
  call(
      [&](auto&, auto&) {
        // Both points are worked out before the change begins, so a reference without a point
        // fails with the form untouched. From here on the engine gets the two points and no longer
        // the references.
        const geo::Vec from = pointAt(this, startPointReference, "startPointReference"),
                       to = pointAt(this, endPointReference, "endPointReference");
        changeForm(this, [&](const eng::FormElem& form) { form.addCrease(from, to); });
      },
      ARG(startPointReference), ARG(endPointReference));
}
void Form::AddEdge(const Ref<Reference>& startEdgeReference, double startParam, const Ref<Reference>& endEdgeReference,
                   double endParam) {
  call(
      [&](auto&, auto&) {
        const geo::Vec from = pointOn(this, startEdgeReference, startParam, "startEdgeReference"),
                       to = pointOn(this, endEdgeReference, endParam, "endEdgeReference");
        changeForm(this, [&](const eng::FormElem& form) { form.addCrease(from, to); });
      },
      ARG(startEdgeReference), ARG(endEdgeReference));
}
void Form::AddEdge(const Ref<Reference>& faceReference, const XYZ& point) {
  call(
      [&](auto&, const XYZ& at) {
        // The face serves this check alone: addCrease gets just the point.
        if (!IsSideFace(faceReference))
          throw ArgumentException("The reference names no side of the form.", "faceReference", FunctionId::ofMember());
        changeForm(this, [&](const eng::FormElem& form) { form.addCrease(geo::toVec(at)); });
      },
      ARG(faceReference), ARG(point));
}
int Form::AddProfile(const Ref<Reference>& edgeReference, double param) {
  return askPart(this, ARG(edgeReference), [&](auto&, const geo::Reference& part) {
    return changeForm(this, [&](const eng::FormElem& form) { return form.addProfile(part, param); });
  });
}

// --- where it stands

static void rehost(const Form* form, ElementId planeId, const XYZ& location, const char* failure) {
  const auto* plane = documentOf(form).template find<eng::SketchPlane>(planeId);
  if (!plane) throw InvalidOperationException(failure);
  // ModificationForbiddenException leaves as it is and has to be caught first, or the handler for
  // InvalidOperationException would replace it. Other errors of that kind are thrown anew with the
  // text of the overload that was called.
  try {
    changeForm(form, [&](const eng::FormElem& f) { f.rehost(*plane, geo::toVec(location)); });
  } catch (const ModificationForbiddenException&) { throw; } catch (const InvalidOperationException&) {
    throw InvalidOperationException(failure);
  }
}
void Form::Rehost(const Ref<SketchPlane>& sketchPlane, const XYZ& location) {
  call(
      this,
      [&](const eng::SketchPlane& plane, const XYZ& at) {
        rehost(this, plane.id(), at, "Failed to rehost form to sketchPlane.");
      },
      ARG(sketchPlane), ARG(location));
}
void Form::Rehost(const Ref<Reference>& hostRef, const XYZ& location) {
  call(
      [&](auto&, const XYZ& at) {
        const char* const failure = "Failed to rehost form to reference.";
        const geo::Reference& support = hostRef->usedIn(documentOf(this), "hostRef");
        // A form cannot stand on a part of itself, as it would then depend on its own shape.
        if (!support.path.empty() && support.path[0] == engine(this).id()) throw InvalidOperationException(failure);
        // One change spans both steps, getting the plane on the support and moving the form to it;
        // changeForm inside rehost makes its own change within this one.
        change(this, kFormNotRenewed,
               [&] { rehost(this, eng::SketchPlane::on(documentOf(this), support), at, failure); });
      },
      ARG(hostRef), ARG(location));
}

// --- locked profiles

bool Form::get_AreProfilesConstrained() const { return get<&eng::FormElem::isLocked>(this); }
void Form::set_AreProfilesConstrained(bool value) {
  call([&] {
    // Asked for even when the value stays the same, so a call outside a transaction fails alike in
    // both cases.
    documentOf(this).requireTransaction();
    // Without this, setting true on a form locked to profile 2 would make profile 0 the master.
    if (value == engine(this).isLocked()) return;
    // Locking makes profile 0 the master; -1 stands for no master, which unlocks.
    changeForm(this, [&](const eng::FormElem& form) { form.setMasterProfileIndex(value ? 0 : -1); });
  });
}
void Form::ConstrainProfiles(int masterProfileIndex) {
  call([&] {
    // Keeps out -1, which would unlock the form instead. Unlike the setter above, this goes on
    // when the form is already locked, and so can change the master.
    requireNumber(masterProfileIndex, engine(this).getProfileCount(), "masterProfileIndex");
    changeForm(this, [&](const eng::FormElem& form) { form.setMasterProfileIndex(masterProfileIndex); });
  });
}

namespace {
// What sets the top offset apart from the base offset: the parameter that holds it, and the texts
// for a form that is not locked, a failed read and a failed write. The functions below serve both
// offsets through it.
struct FormOffset {
  BuiltInParameter parameter;
  const char *unlocked, *cannotGet, *cannotSet;
};
constexpr FormOffset kTop{BuiltInParameter::LOCKED_TOP_OFFSET, "TopOffset is only valid for locked Form.",
                          "Can not get Top Offset property of the specified Form object.",
                          "Can not set Top Offset property of the specified Form object."},
    kBase{BuiltInParameter::LOCKED_BASE_OFFSET, "BaseOffset is only valid for locked Form.",
          "Can not get Base Offset property of the specified Form object.",
          "Can not set Base Offset property of the specified Form object."};
}  // namespace

static void requireLocked(const Form* form, const FormOffset& offset) {
  if (!engine(form).isLocked()) throw InvalidOperationException(offset.unlocked);
}
static double getOffset(const Form* form, const FormOffset& offset) {
  requireLocked(form, offset);
  const eng::ParameterValue value = eng::getParameterValue(engine(form), offset.parameter);
  const double* number = std::get_if<double>(&value);
  if (!number) throw InvalidOperationException(offset.cannotGet);
  return *number;
}
static void setOffset(const Form* form, const FormOffset& offset, double value) {
  // The order decides which error a caller sees: a missing transaction, then an unlocked form,
  // then a bad number.
  documentOf(form).requireTransaction();
  requireLocked(form, offset);
  if (!isDoubleParameterValid(value)) throw ArgumentException("Invalid parameter.", "", FunctionId::ofMember());
  changeForm(form, [&](const eng::FormElem& f) {
    if (eng::setParameterValue(f, offset.parameter, value) != eng::Err::None)
      throw ApplicationException(offset.cannotSet);
  });
}
double Form::get_TopOffset() const {
  return call([&] { return getOffset(this, kTop); });
}
void Form::set_TopOffset(double offset) {
  call([&] { setOffset(this, kTop, offset); });
}
double Form::get_BaseOffset() const {
  return call([&] { return getOffset(this, kBase); });
}
void Form::set_BaseOffset(double offset) {
  call([&] { setOffset(this, kBase, offset); });
}

// --- glass

bool Form::get_IsInXRayMode() const {
  return call([&] { return eng::XRayContext::isXRayingElement(documentOf(this), engine(this).id()); });
}
void Form::set_IsInXRayMode(bool value) {
  call([&] {
    documentOf(this).requireTransaction();
    // Turning the mode off clears the one x-rayed element of the document, whichever it is.
    // Without this return, setting false on form A would also end the mode for form B.
    if (value == get_IsInXRayMode()) return;
    change(this, {"Cannot set XRay mode due to unknown reason.", kFormNotRenewed},
           [&] { eng::XRayContext::setXRayingElement(documentOf(this), value ? engine(this).id() : ElementId()); });
  });
}

// --- back to lines

std::vector<ElementId> FormUtils::DissolveForms(const Ref<Document>& ADoc, const std::vector<ElementId>& elements) {
  return call(
      [&](eng::ADocument& document, const std::vector<ElementId>& ids) {
        return published(change(document, kFormNotRenewed,
                                [&] { return eng::FormUtils::dissolveForms(document, eng::FormUtils::Ids(ids)); }));
      },
      ARG(ADoc), ARG(elements));
}
std::vector<ElementId> FormUtils::DissolveForms(const Ref<Document>& ADoc, const std::vector<ElementId>& elements,
                                                std::vector<ElementId>& BondingPointSet) {
  return call(
      [&](const eng::ADocument& document, const std::vector<ElementId>&) {
        // Dissolving comes first, as the points are read from the lines that it gives.
        const std::vector<ElementId> lines = DissolveForms(ADoc, elements);
        eng::FormUtils::Ids points;
        for (const ElementId line : lines)
          for (const ElementId point : document.find(line)->getMemberIds()) points.insert(point);
        // Replaces what the caller's list held, but not before dissolving has succeeded: if that
        // throws, the list stays as it was.
        BondingPointSet = published(points);
        return lines;
      },
      ARG(ADoc), ARG(elements));
}
bool FormUtils::CanBeDissolved(const Ref<Document>& ADoc, const std::vector<ElementId>& elements) {
  return call(
      [&](const eng::ADocument& document, const std::vector<ElementId>& ids) {
        // Makes the same Ids from the list as DissolveForms does, so both judge the same elements;
        // here the document is const and stays unchanged.
        return eng::FormUtils::canBeDissolved(document, eng::FormUtils::Ids(ids));
      },
      ARG(ADoc), ARG(elements));
}

}  // namespace Vantrel::Tarsil::DB
