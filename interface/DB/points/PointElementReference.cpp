/*
 * Describes where a reference point stands: on a plane, a curve or edge, a face, or where two of
 * these cross. The objects merely hold references and numbers, and a point is moved only when
 * apply is called with a document and that point. Each apply looks up its references in the
 * document, throws for missing or unusable data, and passes a PointHost to stand, whose false
 * means that the engine refused the host. Later changes to such an object need another apply to
 * reach the point.
 */
#include "interface/DB/points/PointElementReference.h"
#include "engine/points/ReferencePoint.h"
#include "engine/sketches/FollowingCurve.h"
#include "engine/sketches/SketchPlane.h"
#include "engine/solids/feature.h"
#include "interface/core/Geometry.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/points/PointLocationOnCurve.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;
using eng::PointHost;

// As an element stores it; refuses those that name nothing in this document.
static const geo::Reference& given(const Ref<Reference>& reference, const eng::ADocument& document,
                                   const char* argName) {
  if (!reference) throw ArgumentNullException(argName);
  const geo::Reference& r = reference->usedIn(document, argName);
  // The first id in the path names the element. Emptiness has to be tested first, since path[0]
  // may not be read on an empty path.
  if (r.path.empty() || !document.find(r.path[0]))
    throw ArgumentException("The reference names nothing in this document.", argName);
  return r;
}
// No document is at hand in the setters, so only null and the kind are judged here. Whether the
// reference names an existing element is found out in apply.
static void requireKind(const Ref<Reference>& reference, ElementReferenceType type) {
  if (!reference) throw ArgumentNullException("reference");
  if (reference->get_ElementReferenceType() != type)
    throw ArgumentException("Must have ElementReferenceType of " + nameOf(type), "reference");
}
// The point comes in as const and is edited through its own document. Which error the engine gave
// is not passed on: anything but None becomes false, and apply returns that to its caller.
static bool stand(const eng::ReferencePoint& point, const PointHost& host) {
  return point.document().edit(point)->setHost(host) == eng::Err::None;
}

// --- on a plane

// The plane to draw on there, made if need be. Null: the reference names no plane.
static const eng::SketchPlane* sketchPlaneOf(eng::ADocument& document, const geo::Reference& r) {
  // A reference to a sketch plane as a whole, with no name set, can use that plane directly, so no
  // second one is made in the same place.
  if (const auto* own = document.find<eng::SketchPlane>(r.path[0]); own && !r.name) return own;
  // If no plane can be made there, the id finds nothing, and the resulting null is what
  // requirePlane turns into an exception.
  return document.find<eng::SketchPlane>(eng::SketchPlane::on(document, r));
}
// May add a sketch plane to the document, so it needs a document that can be changed. To merely
// ask, use IsValidPlaneReference, which takes a const one.
static const eng::SketchPlane& requirePlane(eng::ADocument& document, const geo::Reference& r) {
  if (const auto* plane = sketchPlaneOf(document, r)) return *plane;
  throw ArgumentException("Not a valid plane reference. Check IsValidPlaneReference before calling.", "planeRef");
}

// Takes everything as it comes. A null reference, position or direction is refused only by apply,
// so the setters can still fill it in before that.
PointOnPlane::PointOnPlane(const Ref<Reference>& planeReference, const UV& position, const UV& xvec, double offset)
    : m_planeRef(planeReference),
      m_position(position),
      m_xvec(xvec),
      m_offset(offset) {}

Ref<PointOnPlane> PointOnPlane::NewPointOnPlane(const Ref<Document>& doc, const Ref<Reference>& planeReference,
                                                const XYZ& position, const XYZ& xvec) {
  return call(
      [&](eng::ADocument& document, const auto&) {
        const geo::Frame plane = *requirePlane(document, given(planeReference, document, "planeReference")).getPlane();
        // A null position counts as the origin of the model, not of the plane.
        const geo::Vec at = position.IsNull() ? geo::Vec() : geo::toVec(position);
        const auto inPlane = [](geo::Vec2 p) { return UV(p.u, p.v); };
        const geo::Vec way = xvec.IsNull() ? geo::Vec() : geo::toVec(xvec);
        // Turns model coordinates into those of the plane. On a level plane with its origin at (0,
        // 0, 2) and the model's x and y axes, the position (3, 4, 7) becomes the UV (3, 4) with
        // offset 5, and the direction (2, 0, 9) becomes (2, 0), as its part across the plane drops
        // out. A null direction stays null, and apply refuses it until set_XVec gives one.
        return New<PointOnPlane>(planeReference, inPlane(plane.in(at)),
                                 xvec.IsNull() ? UV(nullptr) : UV(dot(way, plane.x), dot(way, plane.y)),
                                 plane.height(at));
      },
      ARG(doc), ARG(planeReference));
}
bool PointOnPlane::IsValidPlaneReference(const Ref<Document>& doc, const Ref<Reference>& planeReference) {
  return call(
      [&](const eng::ADocument& document, const auto&) {
        const geo::Reference& r = planeReference->usedIn(document, "planeReference");
        // An empty path or an unknown element gives false here, where given would throw. The last
        // step asks the element whether the named feature is a plane, without making a sketch
        // plane.
        const eng::Element* e = r.path.empty() ? nullptr : document.find(r.path[0]);
        return e && e->getFeature(r).as<geo::Frame>();
      },
      ARG(doc), ARG(planeReference));
}

bool PointOnPlane::apply(eng::ADocument& document, const eng::ReferencePoint& point) const {
  const eng::SketchPlane& plane = requirePlane(document, given(m_planeRef, document, "planeReference"));
  if (m_position.IsNull()) throw ArgumentNullException("m_position");
  if (m_xvec.IsNull()) throw ArgumentNullException("m_xvec");
  // The point is hosted by the sketch plane that was found or made, not by the original reference.
  // If the engine refuses, the method ends here and the rotation stays as it was.
  if (!stand(point, {PointHost::OnPlane, {{plane.id()}, {}}, {}, m_position.get_U(), m_position.get_V(), m_offset}))
    return false;
  // Only the direction counts, not its length: (0, 2) becomes (0, 1), and atan2(1, 0) turns the
  // point by a quarter circle.
  const UV way = m_xvec.Normalize();
  // A zero-length vector has no direction. Without this test atan2(0, 0) would give 0 and wipe out
  // the rotation the point already has.
  if (!way.IsZeroLength()) document.edit(point)->rotation = std::atan2(way.get_V(), way.get_U());
  return true;
}

Ref<Reference> PointOnPlane::GetPlaneReference() const { return m_planeRef; }
// Stored without a check, since there is no document here to look it up in. The next apply does
// that.
void PointOnPlane::SetPlaneReference(const Ref<Reference>& planeReference) { m_planeRef = planeReference; }
UV PointOnPlane::get_Position() const { return m_position; }
void PointOnPlane::set_Position(const UV& position) { m_position = position; }
UV PointOnPlane::get_XVec() const { return m_xvec; }
void PointOnPlane::set_XVec(const UV& xvec) { m_xvec = xvec; }
double PointOnPlane::get_Offset() const { return m_offset; }
void PointOnPlane::set_Offset(double offset) { m_offset = offset; }

// --- on a curve or edge

PointOnEdge::PointOnEdge(const Ref<Reference>& edgeReference, const Ref<PointLocationOnCurve>& locationOnCurve)
    : m_reference(edgeReference),
      m_locationOnCurve(locationOnCurve) {}

static void requireShare(double param, const char* argName, const char* refusal) {
  // Values that miss the range by no more than kEqual pass, so rounding does no harm, and they are
  // kept unclamped. The condition is written as a negated "inside" because comparisons with NaN
  // are false: this way NaN is refused, while a test for "outside" would let it through.
  if (!(param >= -geo::kEqual && param <= 1 + geo::kEqual))
    throw ArgumentOutOfRangeException(argName, refusal, FunctionId::ofMember());
}
// The check runs while the members are being set, so a bad number throws before the object exists.
// A curveParam of 0.25 means a quarter of the parameter range from the beginning, which need not
// be a quarter of the length.
PointOnEdge::PointOnEdge(const Ref<Reference>& edgeReference, double curveParam)
    : m_reference(edgeReference),
      m_locationOnCurve(call([&] {
        requireShare(curveParam, "curveParam", "Must be between 0.0 and 1.0");
        return New<PointLocationOnCurve>(PointOnCurveMeasurementType::NormalizedCurveParameter, curveParam,
                                         PointOnCurveMeasureFrom::Beginning);
      })) {}

bool PointOnEdge::apply(eng::ADocument& document, const eng::ReferencePoint& point) const {
  if (!m_reference) throw InternalException("Invalid GeomRef");
  const geo::Reference& r = m_reference->usedIn(document, "edgeReference");
  // Tests the same things as given, but throws InternalException, which matters to callers who
  // catch by type.
  if (r.path.empty() || !document.find(r.path[0])) throw InternalException("Invalid GeomRef");
  if (!m_locationOnCurve) throw InternalException("Invalid ManagedToNative conversion of location.");
  const std::optional<geo::Curve> curve = eng::curveAt(document, r);
  if (!curve) throw InvalidOperationException("PointOnEdge does not correspond to a geometric curve or edge");
  // A location is made without knowing its curve, so whether it fits can be judged only now that
  // the curve is found.
  if (!engine(m_locationOnCurve).isValidOn(*curve))
    throw ArgumentException(
        "The PointLocationOnCurve properties are not valid for the given curve or edge assigned to this reference "
        "point.",
        "locationOnCurve");
  return stand(point, {.kind = PointHost::OnCurve, .on = r, .location = engine(m_locationOnCurve)});
}

Ref<Reference> PointOnEdge::GetEdgeReference() const { return m_reference; }
void PointOnEdge::SetEdgeReference(const Ref<Reference>& reference) {
  call([&] {
    // Runs before the assignment, so a refused reference leaves the old one in place.
    requireKind(reference, ElementReferenceType::REFERENCE_TYPE_LINEAR);
    m_reference = reference;
  });
}
Ref<PointLocationOnCurve> PointOnEdge::get_LocationOnCurve() const { return m_locationOnCurve; }

// The part of the curve, where the location is measured like that.
static eng::PointLocationOnCurve& shareOf(const Ref<PointLocationOnCurve>& location, const char* done) {
  // The plain parameter has a meaning only for a location that is normalized and measured from the
  // beginning. Others, and a null one, throw instead of being converted. The word in done
  // completes the message for reading or writing.
  if (location && engine(location).type == PointOnCurveMeasurementType::NormalizedCurveParameter &&
      engine(location).from == PointOnCurveMeasureFrom::Beginning)
    return engine(location);
  throw InapplicableDataException(std::string("The obsolete curveParam can not be ") + done +
                                  " when the measurement type is not normalized curve parameter or the measure-from is "
                                  "not Beginning..");
}
double PointOnEdge::get_CurveParameter() const {
  return call([&] { return shareOf(m_locationOnCurve, "obtained").value; });
}
void PointOnEdge::set_CurveParameter(double param) {
  call([&] {
    // The range is judged first, so a number outside it is reported as such even when the location
    // is measured in another way.
    requireShare(param, "param", "Must be between 0 and 1");
    // Written into the location object itself. Whoever shares that object, having passed it to the
    // constructor or got it from get_LocationOnCurve, sees the new value too.
    shareOf(m_locationOnCurve, "set").value = param;
  });
}

// --- on a face

PointOnFace::PointOnFace(const Ref<Reference>& faceReference, const DB::UV& uv)
    : m_reference(faceReference),
      m_uv(uv) {}

bool PointOnFace::apply(eng::ADocument& document, const eng::ReferencePoint& point) const {
  const geo::Reference& r = given(m_reference, document, "faceReference");
  // A null UV can get this far, because neither the constructor nor set_UV looks at it.
  if (m_uv.IsNull()) throw ArgumentNullException("uv");
  // No offset is passed, unlike on a plane: the two numbers alone fix the place on the face.
  return stand(point, {PointHost::OnFace, r, {}, m_uv.get_U(), m_uv.get_V()});
}
Ref<Reference> PointOnFace::GetFaceReference() const { return m_reference; }
void PointOnFace::SetFaceReference(const Ref<Reference>& reference) {
  call([&] {
    requireKind(reference, ElementReferenceType::REFERENCE_TYPE_SURFACE);
    m_reference = reference;
  });
}
UV PointOnFace::get_UV() const { return m_uv; }
void PointOnFace::set_UV(const DB::UV& uv) { m_uv = uv; }

// --- where two things cross

PointOnEdgeFaceIntersection::PointOnEdgeFaceIntersection(const Ref<Reference>& edgeReference,
                                                         const Ref<Reference>& faceReference, bool orientWithEdge)
    : m_edge(edgeReference),
      m_face(faceReference),
      m_orientWithEdge(orientWithEdge) {}

bool PointOnEdgeFaceIntersection::apply(eng::ADocument& document, const eng::ReferencePoint& point) const {
  // Members in braces are evaluated from left to right, so if both references are bad, the edge is
  // the one reported. Whether edge and face meet is not asked here; it is left to setHost, and a
  // refusal comes back as false.
  return stand(point, {.kind = PointHost::CurveAndFace,
                       .on = given(m_edge, document, "edgeReference"),
                       .other = given(m_face, document, "faceReference"),
                       .orientWithEdge = m_orientWithEdge});
}
Ref<Reference> PointOnEdgeFaceIntersection::GetEdgeReference() const { return m_edge; }
void PointOnEdgeFaceIntersection::SetEdgeReference(const Ref<Reference>& edgeReference) {
  call([&] {
    requireKind(edgeReference, ElementReferenceType::REFERENCE_TYPE_LINEAR);
    m_edge = edgeReference;
  });
}
Ref<Reference> PointOnEdgeFaceIntersection::GetFaceReference() const { return m_face; }
void PointOnEdgeFaceIntersection::SetFaceReference(const Ref<Reference>& reference) {
  call([&] {
    // Asks for a surface, where the setter for the edge asks for something linear, so the two
    // references cannot be swapped through the setters.
    requireKind(reference, ElementReferenceType::REFERENCE_TYPE_SURFACE);
    m_face = reference;
  });
}
bool PointOnEdgeFaceIntersection::get_OrientWithEdge() const { return m_orientWithEdge; }
// Copied into the host by apply, so a point that is already placed keeps its old setting until
// then.
void PointOnEdgeFaceIntersection::set_OrientWithEdge(bool value) { m_orientWithEdge = value; }

PointOnEdgeEdgeIntersection::PointOnEdgeEdgeIntersection(const Ref<Reference>& edgeReference1,
                                                         const Ref<Reference>& edgeReference2)
    : m_edge1(edgeReference1),
      m_edge2(edgeReference2) {}

bool PointOnEdgeEdgeIntersection::apply(eng::ADocument& document, const eng::ReferencePoint& point) const {
  // Both references have equal standing here, and no orientation is passed along, so the host
  // keeps its default for that.
  return stand(point, {.kind = PointHost::TwoCurves,
                       .on = given(m_edge1, document, "edgeReference1"),
                       .other = given(m_edge2, document, "edgeReference2")});
}
Ref<Reference> PointOnEdgeEdgeIntersection::GetEdgeReference1() const { return m_edge1; }
// Stored as it comes, like the second one. Null, or a reference to an element that is not in the
// document, is turned away by given in the next apply.
void PointOnEdgeEdgeIntersection::SetEdgeReference1(const Ref<Reference>& edgeReference) { m_edge1 = edgeReference; }
Ref<Reference> PointOnEdgeEdgeIntersection::GetEdgeReference2() const { return m_edge2; }
void PointOnEdgeEdgeIntersection::SetEdgeReference2(const Ref<Reference>& edgeReference) { m_edge2 = edgeReference; }

}  // namespace Vantrel::Tarsil::DB
