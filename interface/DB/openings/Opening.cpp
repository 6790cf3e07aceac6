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

// Families here have no host of their own that they could open.
[[noreturn]] static void refuse(const eng::OpeningBase&) {
  throw Exceptions::InvalidOperationException("This property is only available in family editor.");
}
bool Opening::get_IsTransparentIn3D() const {
  return call([&]() -> bool { refuse(engine(this)); });
}
void Opening::set_IsTransparentIn3D(bool) {
  call([&] { refuse(engine(this)); });
}
bool Opening::get_IsTransparentInElevation() const {
  return call([&]() -> bool { refuse(engine(this)); });
}
void Opening::set_IsTransparentInElevation(bool) {
  call([&] { refuse(engine(this)); });
}

}  // namespace Vantrel::Tarsil::DB
