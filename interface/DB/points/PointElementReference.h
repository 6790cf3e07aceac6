// What a reference point stands on: a plane, a curve or edge, a face, or where two of these cross. Plain values, which
// change no point until one is given them: see ReferencePoint::SetPointElementReference.
#pragma once
#include "runtime/Object.h"
#include "runtime/UV.h"
#include "runtime/Values.h"

namespace Vantrel::Engine {
class ADocument;
class ReferencePoint;
}
namespace Vantrel::Tarsil::DB {

class Document;
class PointLocationOnCurve;
class Reference;

class PointElementReference : public Object {
  friend class ReferencePoint;
  // Puts the point there. False: there is no such place.
  virtual bool apply(Vantrel::Engine::ADocument& document, const Vantrel::Engine::ReferencePoint& point) const = 0;
};

class PointOnPlane : public PointElementReference {
  Ref<Reference> m_planeRef;
  UV m_position, m_xvec;
  double m_offset;
  bool apply(Vantrel::Engine::ADocument& document, const Vantrel::Engine::ReferencePoint& point) const override;
public:
  // In the coordinates of the plane's sketch plane; xvec turns the point about its normal.
  PointOnPlane(const Ref<Reference>& planeReference, const UV& position, const UV& xvec, double offset);
  static Ref<PointOnPlane> NewPointOnPlane(const Ref<Document>& doc, const Ref<Reference>& planeReference,
                                           const XYZ& position, const XYZ& xvec);  // in those of the model
  static bool IsValidPlaneReference(const Ref<Document>& doc, const Ref<Reference>& planeReference);
  Ref<Reference> GetPlaneReference() const;
  void SetPlaneReference(const Ref<Reference>& planeReference);
  UV get_Position() const;
  void set_Position(const UV& position);
  UV get_XVec() const;
  void set_XVec(const UV& xvec);
  double get_Offset() const;
  void set_Offset(double offset);
};

class PointOnEdge : public PointElementReference {  // or on any other curve
  Ref<Reference> m_reference;
  Ref<PointLocationOnCurve> m_locationOnCurve;
  bool apply(Vantrel::Engine::ADocument& document, const Vantrel::Engine::ReferencePoint& point) const override;
public:
  PointOnEdge(const Ref<Reference>& edgeReference, const Ref<PointLocationOnCurve>& locationOnCurve);
  PointOnEdge(const Ref<Reference>& edgeReference, double curveParam);  // 0 where the curve starts, 1 where it ends
  Ref<Reference> GetEdgeReference() const;
  void SetEdgeReference(const Ref<Reference>& reference);
  Ref<PointLocationOnCurve> get_LocationOnCurve() const;
  double get_CurveParameter() const;  // refuses a location that is measured otherwise
  void set_CurveParameter(double param);
};

class PointOnFace : public PointElementReference {
  Ref<Reference> m_reference;
  DB::UV m_uv;
  bool apply(Vantrel::Engine::ADocument& document, const Vantrel::Engine::ReferencePoint& point) const override;
public:
  PointOnFace(const Ref<Reference>& faceReference, const DB::UV& uv);
  Ref<Reference> GetFaceReference() const;
  void SetFaceReference(const Ref<Reference>& reference);
  DB::UV get_UV() const;
  void set_UV(const DB::UV& uv);
};

class PointOnEdgeFaceIntersection : public PointElementReference {
  Ref<Reference> m_edge, m_face;
  bool m_orientWithEdge;
  bool apply(Vantrel::Engine::ADocument& document, const Vantrel::Engine::ReferencePoint& point) const override;
public:
  PointOnEdgeFaceIntersection(const Ref<Reference>& edgeReference, const Ref<Reference>& faceReference,
                              bool orientWithEdge);
  Ref<Reference> GetEdgeReference() const;
  void SetEdgeReference(const Ref<Reference>& edgeReference);
  Ref<Reference> GetFaceReference() const;
  void SetFaceReference(const Ref<Reference>& reference);
  bool get_OrientWithEdge() const;  // else with the face
  void set_OrientWithEdge(bool value);
};

class PointOnEdgeEdgeIntersection : public PointElementReference {
  Ref<Reference> m_edge1, m_edge2;
  bool apply(Vantrel::Engine::ADocument& document, const Vantrel::Engine::ReferencePoint& point) const override;
public:
  PointOnEdgeEdgeIntersection(const Ref<Reference>& edgeReference1, const Ref<Reference>& edgeReference2);
  Ref<Reference> GetEdgeReference1() const;
  void SetEdgeReference1(const Ref<Reference>& edgeReference);
  Ref<Reference> GetEdgeReference2() const;
  void SetEdgeReference2(const Ref<Reference>& edgeReference);
};

}  // namespace Vantrel::Tarsil::DB
