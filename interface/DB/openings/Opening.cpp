/*
 * Answers questions about an opening by asking which engine class stands behind it. One test tells
 * a rectangle cut in a wall from the other openings, and the boundary then comes either as two
 * corners or as a list of curves. A second test admits the openings made in a family, whose two
 * transparency flags can be read and changed.
 */
#include "interface/DB/openings/Opening.h"
#include "engine/openings/openings.h"
#include "interface/core/Geometry.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/geometry/Curve.h"

namespace Vantrel::Tarsil::DB {

static const eng::WallRectOpening* rectangle(const Opening* opening) {
  return eng::cast<eng::WallRectOpening>(&engine(opening));
}

Ref<Element> Opening::get_Host() const { return ref<Element, &eng::OpeningBase::hostId>(this); }
bool Opening::get_IsRectBoundary() const {
  return call([&] { return rectangle(this) != nullptr; });
}
std::optional<std::vector<XYZ>> Opening::get_BoundaryRect() const {
  return call([&]() -> std::optional<std::vector<XYZ>> {
    const auto* r = rectangle(this);
    if (!r) return {};
    const auto [first, second] = r->getCorners();
    return std::vector{geo::toXYZ(first), geo::toXYZ(second)};
  });
}
Ref<CurveArray> Opening::get_BoundaryCurves() const {
  return call([&]() -> Ref<CurveArray> {
    if (rectangle(this)) return nullptr;
    std::vector<Ref<Curve>> curves;
    for (const geo::Curve& c : engine(this).getBoundary()) curves.push_back(Curve::of(c));
    return arrayOf<CurveArray>(curves);
  });
}

// An opening of another kind, a wall rectangle included, ends in the exception, so callers can use
// the reference without a test of their own.
static const eng::FamilyOpening& ofFamily(const Opening* opening) {
  if (const auto* own = eng::cast<eng::FamilyOpening>(&engine(opening))) return *own;
  throw Exceptions::InvalidOperationException("This property is only available in family editor.",
                                              FunctionId::ofMember());
}
// The pointer to member says which of the two flags is written. ofFamily runs before change, so an
// opening of the wrong kind is refused before a change is begun.
static void setTransparent(const Opening* opening, bool eng::FamilyOpening::*in, bool value) {
  const eng::FamilyOpening& own = ofFamily(opening);
  change(opening, [&] { (*documentOf(opening).edit(own)).*in = value; });
}
bool Opening::get_IsTransparentIn3D() const {
  return call([&] { return ofFamily(this).isTransparent3d; });
}
void Opening::set_IsTransparentIn3D(bool value) {
  call([&] { setTransparent(this, &eng::FamilyOpening::isTransparent3d, value); });
}
bool Opening::get_IsTransparentInElevation() const {
  return call([&] { return ofFamily(this).isTransparentElev; });
}
void Opening::set_IsTransparentInElevation(bool value) {
  call([&] { setTransparent(this, &eng::FamilyOpening::isTransparentElev, value); });
}

}  // namespace Vantrel::Tarsil::DB
