/*
 * Keeps an origin and three vectors in an engine transform and lets callers read, replace, map and
 * test them. Vectors are stored as given, so nothing here makes them orthogonal or of unit length;
 * the three tests at the end tell whether they are.
 */
#include "interface/DB/geometry/Frame.h"
#include "interface/core/Geometry.h"
#include "interface/DB/geometry/Transform.h"

namespace Vantrel::Tarsil::DB {

static Owner<geo::Trf> frameOf(const Arg<XYZ>& origin, const Arg<XYZ>& x, const Arg<XYZ>& y, const Arg<XYZ>& z) {
  return call(
      [](const XYZ& o, const XYZ& a, const XYZ& b, const XYZ& c) {
        // The engine type takes the three vectors first and the origin last, unlike the
        // parameters.
        return Owner(new geo::Trf{geo::toVec(a), geo::toVec(b), geo::toVec(c), geo::toVec(o)});
      },
      origin, x, y, z);
}
Frame::Frame() : Frame(Owner(new geo::Trf)) {}
Frame::Frame(const XYZ& origin, const XYZ& vec1, const XYZ& vec2, const XYZ& vec3)
    : Owning(frameOf(ARG(origin), ARG(vec1), ARG(vec2), ARG(vec3))) {}

// The member to write is a template argument, so all four setters share this one body.
template<geo::Vec geo::Trf::*vector> static void setVector(const Frame* frame, const Arg<XYZ>& value) {
  call([&](const XYZ& v) { engine(frame).*vector = geo::toVec(v); }, value);
}
XYZ Frame::get_Origin() const { return get<&geo::Trf::origin>(this); }
void Frame::set_Origin(const XYZ& basePoint) { setVector<&geo::Trf::origin>(this, ARG(basePoint)); }
XYZ Frame::get_BasisX() const { return get<&geo::Trf::x>(this); }
void Frame::set_BasisX(const XYZ& firstBaseVector) { setVector<&geo::Trf::x>(this, ARG(firstBaseVector)); }
XYZ Frame::get_BasisY() const { return get<&geo::Trf::y>(this); }
void Frame::set_BasisY(const XYZ& secondBaseVector) { setVector<&geo::Trf::y>(this, ARG(secondBaseVector)); }
XYZ Frame::get_BasisZ() const { return get<&geo::Trf::z>(this); }
void Frame::set_BasisZ(const XYZ& thirdBaseVector) { setVector<&geo::Trf::z>(this, ARG(thirdBaseVector)); }

void Frame::Transform(const Ref<DB::Transform>& trf) {
  call(
      [&](const geo::Trf& map) {
        // A map without an inverse would flatten the frame; it is refused before the frame is
        // touched.
        if (!map.inverse()) throw Exceptions::InvalidOperationException("this operation failed.");
        engine(this) = map * engine(this);
      },
      ARG(trf));
}

bool Frame::IsOrthogonal() const {
  return call([&] {
    const geo::Trf& f = engine(this);
    const auto upright = [](geo::Vec a, geo::Vec b) {
      // The limit scales with both lengths, so long vectors are judged like short ones. A zero
      // vector gives 0 < 0 and is never upright.
      return std::abs(dot(a, b)) < geo::kParallel * length(a) * length(b);
    };
    return upright(f.x, f.y) && upright(f.y, f.z) && upright(f.z, f.x);
  });
}
bool Frame::IsOrthonormal() const {
  return IsOrthogonal() && get_BasisX().IsUnitLength() && get_BasisY().IsUnitLength() && get_BasisZ().IsUnitLength();
}
bool Frame::IsRightHanded() const {
  // Vectors in one plane have determinant 0 and count as not right-handed.
  return call([&] { return engine(this).determinant() > 0; });
}

}  // namespace Vantrel::Tarsil::DB
