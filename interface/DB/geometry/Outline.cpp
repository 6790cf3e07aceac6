/*
 * Wraps an engine box with a minimum and a maximum corner that can be read, moved, extended and
 * scaled. The queries take a tolerance and apply it to a grown copy of this box, so asking never
 * changes the box.
 */
#include "interface/DB/geometry/Outline.h"
#include "engine/geometry/box.h"
#include "interface/core/Geometry.h"

namespace Vantrel::Tarsil::DB {

static Owner<geo::Outline> between(const Arg<XYZ>& minimum, const Arg<XYZ>& maximum) {
  return call(
      [](const XYZ& a, const XYZ& b) {
        return Owner(new geo::Outline{geo::toVec(a), geo::toVec(b)});
      },
      minimum, maximum);
}
Outline::Outline(const XYZ& minimumPoint, const XYZ& maximumPoint)
    : Owning(between(ARG(minimumPoint), ARG(maximumPoint))) {}
// Builds a separate engine box from the other outline's.
Outline::Outline(const Ref<Outline>& OtherOutline) : Owning(make<geo::Outline>(ARG(OtherOutline))) {}

XYZ Outline::get_MinimumPoint() const { return get<&geo::Outline::min>(this); }
void Outline::set_MinimumPoint(const XYZ& minimumPoint) { set<&geo::Outline::min>(this, ARG(minimumPoint)); }
XYZ Outline::get_MaximumPoint() const { return get<&geo::Outline::max>(this); }
void Outline::set_MaximumPoint(const XYZ& maximumPoint) { set<&geo::Outline::max>(this, ARG(maximumPoint)); }
bool Outline::get_IsEmpty() const { return get<&geo::Outline::isEmpty>(this); }

void Outline::AddPoint(const XYZ& point) {
  call([&](const XYZ& p) { engine(this).add(geo::toVec(p)); }, ARG(point));
}
// Infinity and NaN fail as well as zero and negative values; Scale relies on this check.
bool Outline::IsScaleValid(double scale) const { return std::isfinite(scale) && scale > 0; }
void Outline::Scale(double scale) {
  call([&] {
    if (!IsScaleValid(scale)) throw Exceptions::ArgumentException("scale must be greater than zero.", "scale");
    geo::Outline& own = engine(this);
    // Scaling keeps the centre: from 0 to 10 with scale 2, the middle is 5 and the half size 10,
    // giving -5 to 15. Both are computed before the box is overwritten.
    const geo::Vec middle = (own.min + own.max) / 2, half = (own.max - own.min) / 2 * scale;
    own = {middle - half, middle + half};
  });
}

// The tolerance widens this box and not the other one.
bool Outline::Intersects(const Ref<Outline>& outline, double tolerance) const {
  return call([&](const geo::Outline& other) { return engine(this).grown(tolerance).intersects(other); }, ARG(outline));
}
bool Outline::Contains(const XYZ& point, double tolerance) const {
  return call([&](const XYZ& p) { return engine(this).grown(tolerance).contains(geo::toVec(p)); }, ARG(point));
}
// Here too this box alone is grown, so the other may stick out a little and still count as
// contained.
bool Outline::ContainsOtherOutline(const Ref<Outline>& otherOutline, double tolerance) const {
  return call([&](const geo::Outline& other) { return engine(this).grown(tolerance).contains(other); },
              ARG(otherOutline));
}

}  // namespace Vantrel::Tarsil::DB
