// Forms of conceptual design: what lies between profiles that may stand anywhere in space. They are changed by their
// corners, edges and faces, which references name, and by their profiles, which are numbered from 0.
#pragma once
#include "interface/DB/forms/GenericForm.h"

namespace Vantrel::Engine {
class FormElem;
}
namespace Vantrel::Tarsil::DB {

class Line;
class Reference;
class ReferenceArray;
class SketchPlane;

class Form : public GenericForm {
public:
  using Engine = Vantrel::Engine::FormElem;
  using GenericForm::GenericForm;

  // Profiles, and the path along which they may stand
  int get_ProfileCount() const;
  int get_ProfileCurveLoopCount(int index) const;
  Ref<ReferenceArray> get_CurveLoopReferencesOnProfile(int profileIndex, int curveLoopIndex) const;
  void GetProfileAndCurveLoopIndexFromReference(const Ref<Reference>& curveOrEdgeReference, int& profileIndex,
                                                int& curveLoopIndex) const;  // -1: it is on none
  int get_PathCurveCount() const;
  Ref<Reference> get_PathCurveReference(int curveIndex) const;
  int GetPathCurveIndexByCurveReference(const Ref<Reference>& curveReference) const;  // -1: it is none of them
  bool get_HasOneOrMoreReferenceProfiles() const;  // which follow what they were picked from
  bool IsReferenceOnlyProfile(int profileIndex) const;
  bool get_HasOpenGeometry() const;  // it is a surface

  // What a reference names
  bool IsVertexReference(const Ref<Reference>& subElementReference) const;
  bool IsEdgeReference(const Ref<Reference>& subElementReference) const;
  bool IsCurveReference(const Ref<Reference>& subElementReference) const;
  bool IsFaceReference(const Ref<Reference>& subElementReference) const;
  bool IsBeginningFace(const Ref<Reference>& faceReference) const;
  bool IsEndFace(const Ref<Reference>& faceReference) const;
  bool IsSideFace(const Ref<Reference>& faceReference) const;
  bool IsAutoCreaseEdge(const Ref<Reference>& edgeReference) const;  // where profiles have a corner
  bool IsConnectingEdge(const Ref<Reference>& edgeReference) const;  // from profile to profile
  bool IsProfileEdge(const Ref<Reference>& curveOrEdgeReference) const;
  Ref<ReferenceArray> GetControlPoints(const Ref<Reference>& curveOrEdgeOrFaceReference) const;
  Ref<ReferenceArray> GetCurvesAndEdgesReference(const Ref<Reference>& pointReference) const;
  bool CanManipulateSubElement(const Ref<Reference>& subElementReference) const;
  bool CanManipulateProfile(int profileIndex) const;

  // Changes. Each happens as a whole, or the form stays as it was.
  void DeleteSubElement(const Ref<Reference>& subElementReference);
  void DeleteProfile(int profileIndex);
  void MoveSubElement(const Ref<Reference>& subElementReference, const XYZ& offset);
  void MoveProfile(int profileIndex, const XYZ& offset);
  void RotateSubElement(const Ref<Reference>& subElementReference, const Ref<Line>& axis, double angle);
  void RotateProfile(int profileIndex, const Ref<Line>& axis, double angle);
  void ScaleSubElement(const Ref<Reference>& subElementReference, double factor, const XYZ& origin);
  void ScaleProfile(int profileIndex, double factor, const XYZ& origin);
  // An edge over one side of the form, from profile to profile. Parameters are shares of an edge, from 0 to 1. Between
  // two profiles it may lead to a corner that does not correspond; then all sides that are not plane are folded.
  void AddEdge(const Ref<Reference>& startPointReference, const Ref<Reference>& endPointReference);
  void AddEdge(const Ref<Reference>& startEdgeReference, double startParam, const Ref<Reference>& endEdgeReference,
               double endParam);
  void AddEdge(const Ref<Reference>& faceReference, const XYZ& point);
  int AddProfile(const Ref<Reference>& edgeReference, double param);  // at an edge that connects profiles
  void Rehost(const Ref<SketchPlane>& sketchPlane, const XYZ& location);
  void Rehost(const Ref<Reference>& hostRef, const XYZ& location);

  // Locked profiles have one shape. Only then the form has offsets: how high its first and last profile stand.
  bool get_AreProfilesConstrained() const;
  void set_AreProfilesConstrained(bool value);
  void ConstrainProfiles(int masterProfileIndex);  // all get the shape of that one
  double get_TopOffset() const;
  void set_TopOffset(double offset);
  double get_BaseOffset() const;
  void set_BaseOffset(double offset);

  bool get_IsInXRayMode() const;  // one form of a document can be
  void set_IsInXRayMode(bool value);
};

class FormUtils : public Object {
public:
  // Gives the lines that the forms were made from, as they are now.
  static std::vector<ElementId> DissolveForms(const Ref<Document>& ADoc, const std::vector<ElementId>& elements);
  // Also tells through which reference points these lines run.
  static std::vector<ElementId> DissolveForms(const Ref<Document>& ADoc, const std::vector<ElementId>& elements,
                                              std::vector<ElementId>& BondingPointSet);
  static bool CanBeDissolved(const Ref<Document>& ADoc, const std::vector<ElementId>& elements);
};

}  // namespace Vantrel::Tarsil::DB
