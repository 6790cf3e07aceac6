// A conceptual form: what lies between profiles that may stand anywhere in space, or what they make along a path.
// Each profile is a sketch of the form's own: lines that were picked for it became a part of it; edges and reference
// lines stay what they are, and the profile follows them.
#pragma once
#include "engine/families/FamilyInstance.h"
#include "engine/forms/GenSweep.h"
#include "engine/geometry/name.h"

namespace Vantrel::Engine {

namespace geo {
struct CurveLoop;
}
class CurveElem;
class Path3d;
struct FormCorner;

// An edge over one side of a form, between corners that do not correspond: from where a curve of the first profile
// begins to where that of the second one ends, or the other way.
struct FormDiagonal {
  int curve = 0;  // its tag, the same in both profiles
  bool fromEnd = false;
  static constexpr auto members() { return std::tuple(&FormDiagonal::curve, &FormDiagonal::fromEnd); }
};

class FormElem : public ElementClass<FormElem, GenSweep> {
public:
  static constexpr int kPath = -1, kAxis = -2;  // numbers among its sketches; profiles count from 0
  // Locked profiles all have the shape of one of them, the master. Steps: from a point that they share to each profile.
  FIELD(int, masterProfile, -1);
  FIELD(Arr<XYZ>, lockedSteps, {}, Placed::Direction);

  FIELD(Arr<FormDiagonal>, diagonals);                  // one over each side at most
  FIELD(Shared<WorkPlane>, workPlane, {}, Link::Uses);  // on which it was put, and with which it goes; null: none

  using Profile = std::vector<geo::CurveLoop>;  // the outer loop, then holes. Origins hold the tags of curves
  std::vector<const Path3d*> getProfiles() const;
  std::vector<Profile> getShapes() const;  // loops and corners of all profiles correspond to each other in their order
  int getProfileCount() const;
  bool isReferenceOnlyProfile(int profile) const;
  std::vector<const CurveElem*> getPathCurves() const;
  void numberCurves(int profile) const;  // of a new one, so that they correspond to those of the profile before
  void copyShape(int from, int to, const geo::Trf& by) const;  // draws that profile, or draws it anew

  // Changes. They throw what says why they cannot be made.
  bool canManipulate(const std::vector<FormCorner>& corners) const;
  bool canManipulateProfile(int profile) const;
  void transformCorners(const std::vector<FormCorner>& corners, const geo::Trf& by) const;
  void transformProfile(int profile, const geo::Trf& by) const;
  void deleteSubElement(const geo::Reference& part) const;
  void deleteProfile(int profile) const;
  int addProfile(const geo::Reference& edge, double at) const;  // at a share, from 0 to 1, of an edge between profiles
  void addCrease(geo::Vec from, geo::Vec to) const;             // from a point on a profile to one on another
  void addCrease(geo::Vec onSide) const;                        // from the first profile to the last
  void rehost(const Element& plane, geo::Vec location) const;   // the first profile comes to lie there, and stays so
  void drawOut(geo::Vec by) const;                              // its one profile gets a second one there
  void thicken(geo::Vec by) const;                              // a surface becomes a body

  bool isLocked() const { return masterProfile >= 0; }
  void setMasterProfileIndex(int profile) const;  // -1: each may have its own shape again
  std::optional<double> getTopOffset() const;     // of the last profile, along its normal; none: they are not locked
  std::optional<double> getBaseOffset() const;
  void setTopOffset(double offset);
  void setBaseOffset(double offset);

  bool isOpen() const;  // it is a surface, without a volume
  geo::RepPtr getGeometry() const override;
  void regenerate(ADocument& document) const override;
  static void properties(Properties<FormElem>& p);
protected:
  Solids makeSolids() const override;
private:
  void requireProfile(int profile) const;
  void draw(int profile, const Profile& shape) const;
  void addDiagonal(const FormCorner& side, bool fromEnd) const;
  void removeCorner(const FormCorner& corner) const;
  void split(int loop, int curve, const std::vector<double>& shares) const;
  std::optional<double> getOffset(bool top) const;
  void setOffset(bool top, double offset);
  void followMaster() const;
  void followPlane() const;
  void moveAll(const geo::Trf& by) const;  // with its profiles
};

class RevolveForm : public ElementClass<RevolveForm, FormElem> {  // one profile, turned about an axis
public:
  FIELD(double, startAngle);
  FIELD(double, endAngle, 2 * geo::kPi);
  void transform(const geo::Trf& by) override;
protected:
  Solids makeSolids() const override;
};

// The form, if any, that a document shows as if it were of glass, with all that it is made of.
class XRayContext : public ElementClass<XRayContext, InternalElement> {
public:
  FIELD(ElementId, elementId, {}, Link::Remarks);
  bool staysBehind() const override { return true; }
  static bool isXRayingElement(const ADocument& document, ElementId id);
  static void setXRayingElement(ADocument& document, ElementId id);  // invalid: none
};

}  // namespace Vantrel::Engine
