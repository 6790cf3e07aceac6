// The plane that curves are drawn on. It stays where it is, or follows a datum, a view or a face; and what is drawn on
// it follows it.
#pragma once
#include "engine/elements/Element.h"
#include "engine/geometry/name.h"
#include "engine/geometry/vec.h"
#include "engine/repeats/Alike.h"

namespace Vantrel::Engine {

struct FacePoint {  // in the parameters of a face
  double u = 0, v = 0;
  static constexpr auto members() { return std::tuple(&FacePoint::u, &FacePoint::v); }
};

class SketchPlane : public ElementClass<SketchPlane, Element>, public Alike {
public:
  FIELD(geo::Reference, support, {}, Link::Uses);  // when that goes, the plane stays where it is
  FIELD(XYZ, origin);
  FIELD(XYZ, xVec, XYZ(1, 0, 0));
  FIELD(XYZ, yVec, XYZ(0, 1, 0));
  FIELD(Shared<FacePoint>, touches);            // a round face, there; null: it lies on a plane
  FIELD(bool, isForOne, {}, Concerns::Nobody);  // nobody asked for it: it was made for what is drawn on it

  static ElementId create(ADocument& document, const geo::Frame& plane);
  // On a level, a grid, a reference plane or a view; or on a plane face. Who asks twice gets the same one. Invalid:
  // there is no plane.
  static ElementId on(const Element& element);
  static ElementId on(ADocument& document, const geo::Reference& support);
  // Of one's own: it touches a round face where that is nearest to the point, and follows it. Invalid: there is no
  // face.
  static ElementId touching(ADocument& document, const geo::Reference& face, const geo::Vec& at);

  // Whoever draws on it has gone to another place: the plane there, which is its own from now on.
  ElementId leaveFor(const geo::Frame& place) const;

  std::string getName() const override;  // that of its support
  std::optional<geo::Frame> getPlane() const override;
  // It lies on a plane of a point, whose axes it keeps to: then what is drawn on it goes wherever the point goes.
  bool hasAxes() const;
  bool isViewSpecificOrRelated() const;  // for what is drawn in one view alone
  // It goes with its support, for what lies on both. Where that is gone, with all that is drawn on it.
  bool comesAlong(FunctionRef<bool(ElementId)> goes) const override;
  bool hasOwnPlace() const override { return !isSupported(); }
  void transform(const geo::Trf& by) override;
  FieldSet getFollowing(FunctionRef<bool(ElementId)> isHere) const override;
  void regenerate(ADocument& document) const override;
private:
  void lieOn(const geo::Frame& plane);
  bool isSupported() const { return !support.path.empty() && support.path[0].get_IntegerValue() >= 0; }
};

}  // namespace Vantrel::Engine
