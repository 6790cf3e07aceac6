/*
 * Puts the engine's boxes behind the interface: an outline along the model axes, and a bounded
 * space with its own transform and six bounds that switch on and off. Work on these runs inside
 * call(), which unwraps the ARG arguments for the lambda. Changes to a BoundingBoxXYZ pass through
 * writable(), and its setters for one side end in the indexed ones. The UV box holds plain values
 * and needs no engine object.
 */
#include "interface/DB/geometry/Boxes.h"
#include "engine/geometry/box.h"
#include "engine/solids/extent.h"
#include "interface/core/Geometry.h"
#include "interface/DB/geometry/Transform.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;

// Keeps the corners as given and does not sort them, so a minimum above the maximum makes an empty
// outline.
static Owner<geo::Outline> between(const Arg<XYZ>& minimum, const Arg<XYZ>& maximum) {
  return call(
      [](const XYZ& a, const XYZ& b) {
        return Owner(new geo::Outline{geo::toVec(a), geo::toVec(b)});
      },
      minimum, maximum);
}
Outline::Outline(const XYZ& minimumPoint, const XYZ& maximumPoint)
    : Owning(between(ARG(minimumPoint), ARG(maximumPoint))) {}
Outline::Outline(const Ref<Outline>& OtherOutline) : Owning(make<geo::Outline>(ARG(OtherOutline))) {}

XYZ Outline::get_MinimumPoint() const { return get<&geo::Outline::min>(this); }
void Outline::set_MinimumPoint(const XYZ& minimumPoint) { set<&geo::Outline::min>(this, ARG(minimumPoint)); }
XYZ Outline::get_MaximumPoint() const { return get<&geo::Outline::max>(this); }
void Outline::set_MaximumPoint(const XYZ& maximumPoint) { set<&geo::Outline::max>(this, ARG(maximumPoint)); }
bool Outline::get_IsEmpty() const { return get<&geo::Outline::isEmpty>(this); }

void Outline::AddPoint(const XYZ& point) {
  call([&](const XYZ& p) { engine(this).add(geo::toVec(p)); }, ARG(point));
}
// The finite test also turns away NaN and infinity, which would spoil both corners.
bool Outline::IsScaleValid(double scale) const { return std::isfinite(scale) && scale > 0; }
void Outline::Scale(double scale) {
  call([&] {
    if (!IsScaleValid(scale)) throw Exceptions::ArgumentException("scale must be greater than zero.", "scale");
    geo::Outline& own = engine(this);
    // Both values are taken before own is overwritten. From 0 to 10 with scale 2, the middle is 5
    // and the half 10, giving -5 to 15.
    const geo::Vec middle = (own.min + own.max) / 2, half = (own.max - own.min) / 2 * scale;
    own = {middle - half, middle + half};
  });
}

bool Outline::Intersects(const Ref<Outline>& outline, double tolerance) const {
  // Only this outline grows, so the tolerance counts once, not for both boxes.
  return call([&](const geo::Outline& other) { return engine(this).grown(tolerance).intersects(other); }, ARG(outline));
}
bool Outline::Contains(const XYZ& point, double tolerance) const {
  return call([&](const XYZ& p) { return engine(this).grown(tolerance).contains(geo::toVec(p)); }, ARG(point));
}
bool Outline::ContainsOtherOutline(const Ref<Outline>& otherOutline, double tolerance) const {
  return call([&](const geo::Outline& other) { return engine(this).grown(tolerance).contains(other); },
              ARG(otherOutline));
}

// --- BoundingBoxXYZ

static geo::BoundedSpace& writable(const BoundingBoxXYZ* box) {
  if (box->get_IsReadOnly()) throw InvalidOperationException("Unable to modify the bounding box");
  return engine(box);
}
// Turning and moving pass, stretching and skewing do not, so a length in the box is the same
// length in the model. Mirroring is tested apart.
static bool keepsSizes(const geo::Trf& trf) { return trf.isConformal() && std::abs(trf.scale() - 1) < geo::kEqual; }

BoundingBoxXYZ::BoundingBoxXYZ() : BoundingBoxXYZ(Owner(new geo::BoundedSpace)) {}
Ref<BoundingBoxXYZ> BoundingBoxXYZ::of(const geo::BoundedSpace& space) {
  return call([&] {
    require(std::abs(std::abs(space.trf.determinant()) - 1) < geo::kEqual);
    geo::BoundedSpace own = space;
    // Turning the z axis round makes a mirrored space right-handed. The z bounds must then change
    // sign and places to cover the same room: 2 to 5 becomes -5 to -2. Their switches trade places
    // with them. The old values come from space, since own is already changing.
    if (own.trf.mirrors()) {
      own.trf.z = -own.trf.z;
      own.min.z = -space.max.z, own.max.z = -space.min.z;
      std::swap(own.active[0][2], own.active[1][2]);
    }
    return copyOut<BoundingBoxXYZ>(own);
  });
}

Ref<DB::Transform> BoundingBoxXYZ::get_Transform() const { return ref<DB::Transform, &geo::BoundedSpace::trf>(this); }
void BoundingBoxXYZ::set_Transform(const Ref<DB::Transform>& transform) {
  call(
      [&](const geo::Trf& trf) {
        // Holds to the same rule as of(): right-handed and true to size.
        require(keepsSizes(trf) && !trf.mirrors());
        writable(this).trf = trf;
      },
      ARG(transform));
}

XYZ BoundingBoxXYZ::get_Min() const { return get<&geo::BoundedSpace::min>(this); }
void BoundingBoxXYZ::set_Min(const XYZ& min) { set_Bounds(0, min); }
XYZ BoundingBoxXYZ::get_Max() const { return get<&geo::BoundedSpace::max>(this); }
void BoundingBoxXYZ::set_Max(const XYZ& max) { set_Bounds(1, max); }
XYZ BoundingBoxXYZ::get_Bounds(int bound) const {
  return call([&] {
    requireEnd(bound, "bound");
    return bound == 0 ? get_Min() : get_Max();
  });
}
void BoundingBoxXYZ::set_Bounds(int bound, const XYZ& value) {
  call([&] {
    // A null value is reported before a bad index, and both before a read-only box.
    if (value.IsNull()) throw ArgumentNullException("");
    requireEnd(bound, "bound");
    geo::BoundedSpace& own = writable(this);
    (bound == 0 ? own.min : own.max) = geo::toVec(value);
  });
}

bool BoundingBoxXYZ::get_Enabled() const { return get<&geo::BoundedSpace::on>(this); }
void BoundingBoxXYZ::set_Enabled(bool enabled) {
  call([&] { writable(this).on = enabled; });
}
bool BoundingBoxXYZ::get_MinEnabled(int dim) const { return get_BoundEnabled(0, dim); }
void BoundingBoxXYZ::set_MinEnabled(int dim, bool enabled) { set_BoundEnabled(0, dim, enabled); }
bool BoundingBoxXYZ::get_MaxEnabled(int dim) const { return get_BoundEnabled(1, dim); }
void BoundingBoxXYZ::set_MaxEnabled(int dim, bool enabled) { set_BoundEnabled(1, dim, enabled); }

static void requireBound(int bound, int dim) {
  if (bound < 0 || bound > 1 || dim < 0 || dim > 2)
    throw ArgumentOutOfRangeException("bound or dim", "Value is out of range.");
}
bool BoundingBoxXYZ::get_BoundEnabled(int bound, int dim) const {
  return call([&] {
    // Must come first, as the two numbers index the array directly.
    requireBound(bound, dim);
    return engine(this).active[bound][dim];
  });
}
void BoundingBoxXYZ::set_BoundEnabled(int bound, int dim, bool enabled) {
  call([&] {
    requireBound(bound, dim);
    // Single bounds can be switched only while the box as a whole is on; reading them works either
    // way.
    if (!engine(this).on) throw InvalidOperationException("");
    writable(this).active[bound][dim] = enabled;
  });
}

// --- BoundingBoxUV

void BoundingBoxUV::set_Min(const UV& min) {
  if (!min.IsNull()) min_ = min;
}
void BoundingBoxUV::set_Max(const UV& max) {
  if (!max.IsNull()) max_ = max;
}
UV BoundingBoxUV::get_Bounds(int idx) const {
  // Past this check, an index other than 0 means the maximum.
  requireEnd(idx, "idx");
  return idx == 0 ? min_ : max_;
}

}  // namespace Vantrel::Tarsil::DB
