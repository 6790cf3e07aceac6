/*
 * Reads and changes curves that run through reference points, and uses such curves to divide faces
 * and to draw rectangles. Calls unwrap their arguments to engine objects, check them, and only
 * then edit the model, so that a refused argument leaves it as it was. Points and reference type
 * are changed through change, which gets the message for a failure. The face helpers accept curves
 * of other kinds as well: reading gives a default for them, writing throws.
 */
#include "interface/DB/points/CurveByPoints.h"
#include "engine/points/CurveByPoints.h"
#include "engine/points/FaceSplitter.h"
#include "engine/points/rectangle.h"
#include "engine/solids/graphics.h"
#include "interface/core/elements.h"
#include "interface/core/Geometry.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/families/FamilyElementVisibility.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/points/given.h"
#include "interface/DB/points/ReferencePoint.h"
#include "interface/DB/sketches/inFamily.h"
#include "interface/DB/styles/GraphicsStyle.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;
using ByPoints = eng::CurveByPoints;
// Shared by the setters that go through change directly, for the points and for the reference
// type.
static const char* const kCurveNotRenewed = "Document regeneration failed.";

Ref<SketchPlane> CurveByPoints::get_SketchPlane() const { return nullptr; }
void CurveByPoints::set_SketchPlane(const Ref<DB::SketchPlane>&) {
  call([] { throw InvalidOperationException("CurveByPoints does not support the SketchPlane property."); });
}

// --- its points

Ref<ReferencePointArray> CurveByPoints::GetPoints() const {
  return call([&] {
    // A new array is filled at each call, in the engine's order. Appending to it or clearing it
    // does not touch the curve until the array is passed to SetPoints.
    const auto points = New<ReferencePointArray>();
    for (const eng::ReferencePoint* p : engine(this).getPoints()) points->Append(wrap<ReferencePoint>(p));
    return points;
  });
}

// Gives the ids in the order of the array, since that is the order in which the curve will run.
// The set beside the list only serves to count different points. The caller supplies the wording
// for a null item.
Arr<ElementId> idsOfPoints(const Ref<ReferencePointArray>& points, const eng::ADocument& document,
                           const char* nullItem) {
  Arr<ElementId> ids;
  kvx::set<ElementId> different;
  for (const Ref<ReferencePoint>& p : points) {
    if (!p) throw ArgumentException(nullItem, "points", FunctionId::ofMember());
    // Only the bare id is kept from here on, and it does not tell which document it came from, so
    // a point of another document has to be stopped now.
    requireIn(document, p, "points");
    ids.appendOne(p->get_Id());
    different.insert(p->get_Id());
  }
  // Points A, B, A give three ids but two different ones, so 2 != 3 refuses them. A alone, or A
  // twice, gives one different id and fails the first test, as does an empty array with none.
  if (different.size() < 2 || different.size() != std::size_t(ids.size()))
    throw ArgumentException("Need at least 2 points, and all must be distinct elements", "points",
                            FunctionId::ofMember());
  return ids;
}

void CurveByPoints::SetPoints(const Ref<ReferencePointArray>& points) {
  call(
      this,
      [&](const auto&) {
        // The ids are worked out before change begins, so a bad array throws while the curve still
        // has its old points.
        const Arr<ElementId> ids = idsOfPoints(points, documentOf(this), "Null pointer in array");
        change(this, kCurveNotRenewed, [&] { edit(this)->pointIds = ids; });
      },
      ARG(points));
}

bool CurveByPoints::SortPoints(const Ref<ReferencePointArray>& arr) {
  return callChecked(
      [&](const auto&) {
        // Sorting is done on a separate list of engine points, so arr keeps its order and content
        // if a null item throws or if no order is found.
        std::vector<const eng::ReferencePoint*> points;
        for (const Ref<ReferencePoint>& p : arr) {
          if (!p) throw ArgumentException("Null pointer in array", "arr");
          points.push_back(&engine(p));
        }
        if (!ByPoints::sortPoints(points)) return false;
        // From here on success is certain enough to replace the content. The list holds addresses
        // of engine points and not of entries in arr, so it can still be read after the array is
        // emptied.
        arr->Clear();
        for (const eng::ReferencePoint* p : points) arr->Append(wrap<ReferencePoint>(p));
        return true;
      },
      ARG(arr));
}

// --- how it is drawn

bool CurveByPoints::get_IsReferenceLine() const { return get<&ByPoints::isReferenceLine>(this); }
void CurveByPoints::set_IsReferenceLine(bool value) { set<&ByPoints::isReferenceLine>(this, ARG(value)); }
bool CurveByPoints::get_Visible() const { return get<&ByPoints::isVisible>(this); }
void CurveByPoints::set_Visible(bool visible) { set<&ByPoints::isVisible>(this, ARG(visible)); }

DB::ReferenceType CurveByPoints::get_ReferenceType() const { return get<&eng::CurveElem::referenceType>(this); }
void CurveByPoints::set_ReferenceType(DB::ReferenceType referenceType) {
  call([&] {
    // A C++ enumeration can carry a number that none of its members has, by way of a cast. Such a
    // value is turned away before the edit, so it never gets stored.
    if (!isMember(referenceType))
      throw ArgumentOutOfRangeException("referenceType", "Please refer to Vantrel::Tarsil::DB::ReferenceType.");
    change(this, kCurveNotRenewed, [&] { edit(this)->referenceType = referenceType; });
  });
}

// Used for reading as well as for writing: outside a family GetVisibility throws too, and does not
// answer with null.
static void requireFamily(const CurveElement* curve) {
  if (!isInFamily(curve)) throw InvalidOperationException("Visibility is accessible only in family document.");
}
Ref<FamilyElementVisibility> CurveByPoints::GetVisibility() const {
  return call([&] {
    requireFamily(this);
    return visibilityOf(this);
  });
}
void CurveByPoints::SetVisibility(const Ref<FamilyElementVisibility>& visibility) {
  call(
      [&](const eng::FamElemVisibility& record) {
        requireFamily(this);
        setVisibility(this, record);
      },
      ARG(visibility));
}
Ref<GraphicsStyle> CurveByPoints::get_Subcategory() const {
  return call([&] { return subcategoryOf(this); });
}
void CurveByPoints::set_Subcategory(const Ref<GraphicsStyle>& subcategory) { setSubcategory(this, ARG(subcategory)); }

// --- on faces

static const ByPoints& requireByPoints(const eng::CurveElem& curve) {
  // The fields to be written exist only in this derived type. A setter therefore has to throw for
  // other curves, where a getter can fall back on a default.
  if (const auto* c = eng::cast<ByPoints>(&curve)) return *c;
  throw ArgumentException("The curve does not run through reference points.", "curveElem", FunctionId::ofMember());
}
// Other curves are drawn as they are.
template<auto field> static auto ofCurve(const Arg<Ref<CurveElement>>& curveElem) {
  return callChecked(
      [](const eng::CurveElem& curve) {
        const auto* c = eng::cast<ByPoints>(&curve);
        // For a curve of another kind this is the value-initialized type of the field: false for a
        // flag, and the enumerator with the value 0 for the projection.
        return c ? c->*field : std::remove_cvref_t<decltype(c->*field)>();
      },
      curveElem);
}
// The field is a member pointer given at compile time, so one body serves the projection and the
// surface flag. Each caller has to pass a value that is already checked.
template<auto field, class T> static void setOfCurve(const Arg<Ref<CurveElement>>& curveElem, T value) {
  callChecked(
      [&](const eng::CurveElem& curve) {
        // The curve arrives as const. The writable element comes from its document's edit, and the
        // member pointer is applied to that.
        const ByPoints& c = requireByPoints(curve);
        (*c.document().edit(c)).*field = value;
      },
      curveElem);
}

CurveProjectionType CurveByPointsUtils::GetProjectionType(const Ref<CurveElement>& curveElem) {
  return ofCurve<&ByPoints::projection>(ARG(curveElem));
}
void CurveByPointsUtils::SetProjectionType(const Ref<CurveElement>& curveElem, CurveProjectionType value) {
  // Tested before the curve is looked at, so a value outside the enumeration is refused whatever
  // curve comes with it.
  requireMember(value, "value");
  setOfCurve<&ByPoints::projection>(ARG(curveElem), value);
}
bool CurveByPointsUtils::GetSketchOnSurface(const Ref<CurveElement>& curveElem) {
  return ofCurve<&ByPoints::isOnSurface>(ARG(curveElem));
}
void CurveByPointsUtils::SetSketchOnSurface(const Ref<CurveElement>& curveElem, bool sketchOnSurface) {
  setOfCurve<&ByPoints::isOnSurface>(ARG(curveElem), sketchOnSurface);
}
Ref<Reference> CurveByPointsUtils::GetHostFace(const Ref<CurveElement>& curveElem) {
  return callChecked(
      [](const eng::CurveElem& curve) -> Ref<Reference> {
        const auto* c = eng::cast<ByPoints>(&curve);
        // A curve of another kind ends up as an empty optional too, and so gives null just like a
        // curve without a host face.
        const auto face = c ? c->getHostFace() : std::nullopt;
        return face ? Reference::of(*face, curve.document()) : nullptr;
      },
      ARG(curveElem));
}

bool CurveByPointsUtils::ValidateCurveElementIdArrayForFaceRegions(const Ref<Document>& document,
                                                                   const std::vector<ElementId>& curveElemIds) {
  return call([](const eng::ADocument& d, const auto& ids) { return eng::FaceSplitter::canDivide(d, ids); },
              ARG(document), ARG(curveElemIds));
}
// Does not ask ValidateCurveElementIdArrayForFaceRegions first. The result of divide goes back to
// change together with the message, so callers who want a plain yes or no should validate
// beforehand.
void CurveByPointsUtils::AddCurvesToFaceRegion(const Ref<Document>& document,
                                               const std::vector<ElementId>& curveElemIds) {
  call(
      [](eng::ADocument& d, const auto& ids) {
        change(d, "Failed to add curves to FaceRegion.", [&] { return eng::FaceSplitter::divide(d, ids); });
      },
      ARG(document), ARG(curveElemIds));
}
std::vector<Ref<Reference>> CurveByPointsUtils::GetFaceRegions(const Ref<Document>& cda,
                                                               const Ref<Reference>& referenceOfFace) {
  return call(
      [&](eng::ADocument& d, const auto&) {
        std::vector<Ref<Reference>> regions;
        // A face that was never divided has no splitter, and the answer is then an empty list and
        // no exception. The loop keeps the engine's order, on which callers rely to find the
        // remainder of the face at the end.
        if (const auto* splitter = eng::FaceSplitter::find(d, referenceOfFace->usedIn(d, "referenceOfFace")))
          for (const geo::Reference& r : splitter->getRegions()) regions.push_back(Reference::of(r, d));
        return regions;
      },
      ARG(cda), ARG(referenceOfFace));
}
ElementId FaceSplitter::get_SplitElementId() const {
  return call([&] {
    // The first id in the path is the element that owns the face. With an empty path the answer is
    // a default ElementId.
    const auto& path = engine(this).face.path;
    return path.empty() ? ElementId() : path[0];
  });
}

void CurveByPointsUtils::CreateRectangle(const Ref<Document>& document, const Ref<ReferencePoint>& startPoint,
                                         const Ref<ReferencePoint>& endPoint, CurveProjectionType projectionType,
                                         bool boundaryReferenceLines, bool boundaryCurvesFollowSurface,
                                         std::vector<ElementId>& createdCurvesIds,
                                         std::vector<ElementId>& createdCornersIds) {
  callChecked(
      [&](eng::ADocument& model, const eng::ReferencePoint& start, const eng::ReferencePoint& end) {
        // These three checks come before the output lists are touched, so a refused argument
        // leaves the caller's lists as they were.
        requireMember(projectionType, "projectionType");
        requireIn(model, startPoint, "startPoint");
        requireIn(model, endPoint, "endPoint");
        eng::PointRectangle made;
        const Outcome outcome = attempt(model, [&] {
          // The options are filled by position. The last two are both flags, so swapping them
          // would still compile and would mix up reference lines with following the surface.
          return createRectangle(start, end, {projectionType, boundaryReferenceLines, boundaryCurvesFollowSurface},
                                 made);
        });
        if (outcome != Outcome::Done) made = {};  // nothing is left of them
        // Both lists are replaced, not added to, and this happens before requireDone can throw.
        // After a failed attempt the caller therefore finds them empty, and not with old ids or
        // with ids of elements that are gone.
        createdCurvesIds = made.curves;
        createdCornersIds = made.corners;
        requireDone(outcome, "Unable to create rectangle.");
      },
      ARG(document), ARG(startPoint), ARG(endPoint));
}

}  // namespace Vantrel::Tarsil::DB
