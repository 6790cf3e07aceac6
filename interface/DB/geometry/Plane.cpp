/*
 * Builds planes as frames and reads them back. One constructor takes a normal and leaves the
 * directions within the plane to geo::Frame::onNormal, the other takes those two directions; both
 * check their input before a new frame goes to the base class, from which the getters read.
 */
#include "interface/DB/geometry/Plane.h"
#include "interface/core/Geometry.h"

namespace Vantrel::Tarsil::DB {

static Owner<geo::Frame> onNormal(const XYZ& norm, const XYZ& origin) {
  if (norm.IsNull() || origin.IsNull()) throw Exceptions::ArgumentNullException("");
  require(!norm.IsZeroLength());
  return Owner(new geo::Frame(geo::Frame::onNormal(geo::toVec(origin), geo::toVec(norm))));
}
static Owner<geo::Frame> onVectors(const Arg<XYZ>& xVec, const Arg<XYZ>& yVec, const Arg<XYZ>& origin) {
  return call(
      [&](const XYZ& x, const XYZ& y, const XYZ& at) {
        require(!x.IsZeroLength() && !y.IsZeroLength());
        const geo::Frame frame{geo::toVec(at), unit(geo::toVec(x)), unit(geo::toVec(y))};
        // Both directions have unit length by now, so the bound is on their angle alone: (1,0,0)
        // and (2,0,0) give a dot product of 1 and are refused.
        require(std::abs(dot(frame.x, frame.y)) <= geo::kParallel);
        return Owner(new geo::Frame(frame));
      },
      xVec, yVec, origin);
}

Plane::Plane(const XYZ& norm, const XYZ& origin) : Owning(call([&] { return onNormal(norm, origin); })) {}
Plane::Plane(const XYZ& xVec, const XYZ& yVec, const XYZ& origin)
    : Owning(onVectors(ARG(xVec), ARG(yVec), ARG(origin))) {}
XYZ Plane::get_Origin() const { return get<&geo::Frame::origin>(this); }
XYZ Plane::get_XVec() const { return get<&geo::Frame::x>(this); }
XYZ Plane::get_YVec() const { return get<&geo::Frame::y>(this); }
XYZ Plane::get_Normal() const { return get<&geo::Frame::z>(this); }

}  // namespace Vantrel::Tarsil::DB
