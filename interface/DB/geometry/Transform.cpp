#include "interface/DB/geometry/Transform.h"
#include "interface/core/Geometry.h"
#include "interface/DB/geometry/Plane.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;

Transform::Transform() : Transform(Owner(new geo::Trf)) {}
Transform::Transform(const Ref<Transform>& source) : Transform(make<geo::Trf>(ARG(source))) {}

Ref<Transform> Transform::get_Identity() { return New<Transform>(); }
Ref<Transform> Transform::Translation(const XYZ& vec) {
  return call([](const XYZ& by) { return copyOut<Transform>(geo::Trf::move(geo::toVec(by))); }, ARG(vec));
}
Ref<Transform> Transform::Rotation(const XYZ& origin, const XYZ& axis, double angle) {
  return call(
      [&](const XYZ& at, const XYZ& about) {
        requireFinite(angle, "angle must be finite", "angle");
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
  return call([&] { return engine(this).isNear({}); });
}
bool Transform::get_IsTranslation() const {
  return call([&] { return engine(this).isNear(geo::Trf::move(engine(this).origin)); });
}
bool Transform::get_IsConformal() const { return get<&geo::Trf::isConformal>(this); }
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

static Ref<Transform> scaled(const Transform* transform, const Arg<double>& by, bool origin) {
  return call(
      [&](double scale) {
        requireFinite(scale, "scale must be a finite number.", "scale");
        if (std::abs(scale) < geo::kEqual) throw ArgumentException("scale must not be zero", "scale");
        const geo::Trf& t = engine(transform);
        return copyOut<Transform>({t.x * scale, t.y * scale, t.z * scale, t.origin * (origin ? scale : 1)});
      },
      by);
}
Ref<Transform> Transform::ScaleBasis(double scale) const { return scaled(this, ARG(scale), false); }
Ref<Transform> Transform::ScaleBasisAndOrigin(double scale) const { return scaled(this, ARG(scale), true); }

}  // namespace Vantrel::Tarsil::DB
