/*
 * Implements transforms, frames and planes on the engine's geometry types. Transform and Frame
 * hold the same engine type, an origin with three vectors, while Plane holds another. Transform's
 * setters pass through writable(), which refuses read-only objects, and its operations return new
 * transforms and leave their operands alone; a Frame is changed in place, also when it is mapped.
 * Questions that make sense only for maps that keep angles go through conformal() first.
 */
#include "interface/DB/geometry/Transform.h"
#include "interface/core/Geometry.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;

// A default geo::Trf is the identity; get_Identity and the comparison in get_IsIdentity rest on
// this too.
Transform::Transform() : Transform(Owner(new geo::Trf)) {}
Transform::Transform(const Ref<Transform>& source) : Transform(make<geo::Trf>(ARG(source))) {}

// Gives a new object each time, so a caller may change it without altering the identity that
// others hold.
Ref<Transform> Transform::get_Identity() { return New<Transform>(); }
Ref<Transform> Transform::Translation(const XYZ& vec) {
  return call([](const XYZ& by) { return copyOut<Transform>(geo::Trf::move(geo::toVec(by))); }, ARG(vec));
}
Ref<Transform> Transform::Rotation(const XYZ& origin, const XYZ& axis, double angle) {
  return call(
      [&](const XYZ& at, const XYZ& about) {
        requireFinite(angle, "angle must be finite", "angle");
        // The axis may have any length but zero, since without a direction there is nothing to
        // turn about.
        require(!about.IsZeroLength());
        return copyOut<Transform>(geo::Trf::turn(geo::toVec(at), geo::toVec(about), angle));
      },
      ARG(origin), ARG(axis));
}
Ref<Transform> Transform::Reflection(const Ref<Plane>& plane) {
  return call([](const geo::Frame& mirror) { return copyOut<Transform>(geo::Trf::mirror(mirror)); }, ARG(plane));
}

// --- its twelve numbers

static geo::Trf& writable(const Transform* transform) {
  if (transform->get_IsReadOnly()) throw InvalidOperationException("Unable to modify the transform");
  return engine(transform);
}
// Gives a reference into the transform, so that get_Basis and set_Basis share the choice of vector
// and the check of the index.
static geo::Vec& column(geo::Trf& trf, int idx) {
  if (idx < 0 || idx > 2) throw ArgumentOutOfRangeException("idx", "Value is out of range.");
  return idx == 0 ? trf.x : idx == 1 ? trf.y : trf.z;
}

XYZ Transform::get_Origin() const { return get<&geo::Trf::origin>(this); }
XYZ Transform::get_BasisX() const { return get<&geo::Trf::x>(this); }
XYZ Transform::get_BasisY() const { return get<&geo::Trf::y>(this); }
XYZ Transform::get_BasisZ() const { return get<&geo::Trf::z>(this); }
XYZ Transform::get_Basis(int idx) const {
  return call([&] { return geo::toXYZ(column(engine(this), idx)); });
}
void Transform::set_Origin(const XYZ& origin) {
  call([&](const XYZ& value) { writable(this).origin = geo::toVec(value); }, ARG(origin));
}
void Transform::set_BasisX(const XYZ& basis) { set_Basis(0, basis); }
void Transform::set_BasisY(const XYZ& basis) { set_Basis(1, basis); }
void Transform::set_BasisZ(const XYZ& basis) { set_Basis(2, basis); }
void Transform::set_Basis(int idx, const XYZ& basis) {
  // writable() is evaluated before column() looks at the index, so index 3 on a read-only
  // transform is reported as unable to modify, not as out of range.
  call([&](const XYZ& value) { column(writable(this), idx) = geo::toVec(value); }, ARG(basis));
}

XYZ Transform::OfPoint(const XYZ& point) const {
  return call([&](const XYZ& p) { return geo::toXYZ(engine(this).point(geo::toVec(p))); }, ARG(point));
}
XYZ Transform::OfVector(const XYZ& vec) const {
  return call([&](const XYZ& v) { return geo::toXYZ(engine(this).vector(geo::toVec(v))); }, ARG(vec));
}

// --- what kind of map it is

bool Transform::get_IsIdentity() const {
  // isNear allows for rounding, so a map multiplied by its inverse still counts as the identity.
  return call([&] { return engine(this).isNear({}); });
}
bool Transform::get_IsTranslation() const {
  // Compares the map with a pure move by its own origin, so only the three vectors can make a
  // difference. The identity passes too, as a move by zero.
  return call([&] { return engine(this).isNear(geo::Trf::move(engine(this).origin)); });
}
bool Transform::get_IsConformal() const { return get<&geo::Trf::isConformal>(this); }
// Guards get_Scale and get_HasReflection. A map with y at (0,2,0) and the other vectors at length
// 1 stretches one axis alone, so it has no single scale and is refused.
static const geo::Trf& conformal(const Transform* transform) {
  if (!engine(transform).isConformal()) throw InvalidOperationException("Transform is not conformal");
  return engine(transform);
}
double Transform::get_Scale() const {
  return call([&] { return conformal(this).scale(); });
}
bool Transform::get_HasReflection() const {
  return call([&] { return conformal(this).mirrors(); });
}
double Transform::get_Determinant() const { return get<&geo::Trf::determinant>(this); }
bool Transform::AlmostEqual(const Ref<Transform>& right) const {
  return call([&](const geo::Trf& other) { return engine(this).isNear(other); }, ARG(right));
}

// --- new ones

Ref<Transform> Transform::get_Inverse() const {
  return call([&] {
    const auto inverse = engine(this).inverse();
    // There is no inverse for a map that flattens space, such as one whose z vector is zero.
    if (!inverse) throw InvalidOperationException("Unable to invert the transformation");
    return copyOut<Transform>(*inverse);
  });
}
Ref<Transform> Transform::Multiply(const Ref<Transform>& right) const {
  return call([&](const geo::Trf& inner) { return copyOut<Transform>(engine(this) * inner); }, ARG(right));
}
Ref<Transform> operator*(const Ref<Transform>& left, const Ref<Transform>& right) {
  return call([](const geo::Trf& outer, const geo::Trf& inner) { return copyOut<Transform>(outer * inner); }, ARG(left),
              ARG(right));
}

// The flag origin tells whether the move is scaled along with the vectors: scaling a move of
// (1,0,0) by 3 leaves its origin at (1,0,0) without the flag and puts it at (3,0,0) with it.
static Ref<Transform> scaled(const Transform* transform, const Arg<double>& by, bool origin) {
  return call(
      [&](double scale) {
        requireFinite(scale, "scale must be a finite number.", "scale");
        // NaN would slip through this comparison, which is why finiteness is checked before it. A
        // negative scale is allowed and turns all three vectors round.
        if (std::abs(scale) < geo::kEqual) throw ArgumentException("scale must not be zero", "scale");
        const geo::Trf& t = engine(transform);
        return copyOut<Transform>({t.x * scale, t.y * scale, t.z * scale, t.origin * (origin ? scale : 1)});
      },
      by);
}
Ref<Transform> Transform::ScaleBasis(double scale) const { return scaled(this, ARG(scale), false); }
Ref<Transform> Transform::ScaleBasisAndOrigin(double scale) const { return scaled(this, ARG(scale), true); }

// --- Frame

static Owner<geo::Trf> frameOf(const Arg<XYZ>& origin, const Arg<XYZ>& x, const Arg<XYZ>& y, const Arg<XYZ>& z) {
  return call(
      [](const XYZ& o, const XYZ& a, const XYZ& b, const XYZ& c) {
        // The origin comes first among the arguments but last in geo::Trf, hence the change of
        // order.
        return Owner(new geo::Trf{geo::toVec(a), geo::toVec(b), geo::toVec(c), geo::toVec(o)});
      },
      origin, x, y, z);
}
Frame::Frame() : Frame(Owner(new geo::Trf)) {}
Frame::Frame(const XYZ& origin, const XYZ& vec1, const XYZ& vec2, const XYZ& vec3)
    : Owning(frameOf(ARG(origin), ARG(vec1), ARG(vec2), ARG(vec3))) {}

// The field to write is a template argument, so the four setters of Frame share this one body.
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
        // Checked before anything is written, so a refused map leaves the frame as it was. A
        // flattening map would leave vectors that no longer span space.
        if (!map.inverse()) throw Exceptions::InvalidOperationException("this operation failed.");
        // The map stands on the left and so acts after the frame: a move by (1,1,1) takes an
        // origin of (1,2,3) to (2,3,4) and leaves the vectors alone.
        engine(this) = map * engine(this);
      },
      ARG(trf));
}

bool Frame::IsOrthogonal() const {
  return call([&] {
    const geo::Trf& f = engine(this);
    const auto upright = [](geo::Vec a, geo::Vec b) {
      // The bound grows with both lengths, so only the angle counts. A zero vector fails, because
      // 0 < 0 is false.
      return std::abs(dot(a, b)) < geo::kParallel * length(a) * length(b);
    };
    return upright(f.x, f.y) && upright(f.y, f.z) && upright(f.z, f.x);
  });
}
bool Frame::IsOrthonormal() const {
  return IsOrthogonal() && get_BasisX().IsUnitLength() && get_BasisY().IsUnitLength() && get_BasisZ().IsUnitLength();
}
bool Frame::IsRightHanded() const {
  // A mirrored frame has a determinant below zero and a flat one has zero, so neither counts as
  // right-handed.
  return call([&] { return engine(this).determinant() > 0; });
}

// --- Plane

static Owner<geo::Frame> onNormal(const XYZ& norm, const XYZ& origin) {
  // Nulls are looked for before the length, so a zero normal with a null origin is reported as a
  // null value.
  if (norm.IsNull() || origin.IsNull()) throw Exceptions::ArgumentNullException("");
  require(!norm.IsZeroLength());
  return Owner(new geo::Frame(geo::Frame::onNormal(geo::toVec(origin), geo::toVec(norm))));
}
static Owner<geo::Frame> onVectors(const Arg<XYZ>& xVec, const Arg<XYZ>& yVec, const Arg<XYZ>& origin) {
  return call(
      [&](const XYZ& x, const XYZ& y, const XYZ& at) {
        require(!x.IsZeroLength() && !y.IsZeroLength());
        // Only the origin, x and y are given here; z, which get_Normal reads, is left to
        // geo::Frame. Bringing x and y to unit length first makes the next check depend on their
        // angle alone.
        const geo::Frame frame{geo::toVec(at), unit(geo::toVec(x)), unit(geo::toVec(y))};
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
