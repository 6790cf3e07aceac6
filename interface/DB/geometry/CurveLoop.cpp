#include "interface/DB/geometry/CurveLoop.h"
#include "engine/geometry/loop.h"
#include "interface/core/Geometry.h"
#include "interface/DB/geometry/Curve.h"
#include "interface/DB/geometry/Plane.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;

CurveLoop::CurveLoop() : CurveLoop(Owner(new geo::CurveLoop)) {}
Ref<CurveLoop> CurveLoop::Create(const std::vector<Ref<Curve>>& curves) {
  return call(
      [](const std::vector<Ref<Curve>>& chain) {
        geo::CurveLoop loop;
        for (const Ref<Curve>& c : chain) shapeOf([&] { loop.append(engine(c)); }, "curves");
        return copyOut<CurveLoop>(loop);
      },
      ARG(curves));
}
Ref<CurveLoop> CurveLoop::CreateViaCopy(const Ref<CurveLoop>& original) {
  return call([](const geo::CurveLoop& loop) { return copyOut<CurveLoop>(loop); }, ARG(original));
}
Ref<CurveLoop> CurveLoop::CreateViaThicken(const Ref<Curve>& pCurve, double thickness, const XYZ& normal) {
  return call(
      [&](const geo::Curve& curve, const XYZ& up) {
        requireFinite(thickness, "thickness must be finite", "thickness");
        return copyOut<CurveLoop>(
            shapeOf([&] { return geo::CurveLoop::thicken(curve, thickness, geo::toVec(up)); }, "pCurve"));
      },
      ARG(pCurve), ARG(normal));
}

void CurveLoop::Append(const Ref<Curve>& curve) {
  call([&](const geo::Curve& next) { shapeOf([&] { engine(this).append(next); }, "curve"); }, ARG(curve));
}
void CurveLoop::Flip() {
  call([&] { engine(this) = engine(this).reversed(); });
}

bool CurveLoop::IsOpen() const { return get<&geo::CurveLoop::isOpen>(this); }
bool CurveLoop::IsCounterclockwise(const XYZ& normal) const {
  return call(
      [&](const XYZ& up) {
        if (engine(this).isOpen()) throw InvalidOperationException("The curve loop is open.");
        return dot(spread(engine(this)), geo::toVec(up)) > 0;
      },
      ARG(normal));
}
Ref<Plane> CurveLoop::GetPlane() const {
  return call([&] {
    const auto plane = engine(this).plane();
    if (!plane) throw InvalidOperationException("The curve loop does not lie in one plane.");
    return copyOut<Plane>(*plane);
  });
}
double CurveLoop::GetExactLength() const { return get<&geo::CurveLoop::length>(this); }

bool CurveLoop::IsRectangular(const Ref<Plane>& plane) const {
  return call([&](const geo::Frame& frame) { return engine(this).rectangle(frame).has_value(); }, ARG(plane));
}
static geo::CurveLoop::Rectangle rectangle(const CurveLoop* loop, const geo::Frame& plane) {
  const auto found = engine(loop).rectangle(plane);
  if (!found) throw InvalidOperationException("The curve loop is not rectangular.");
  return *found;
}
double CurveLoop::GetRectangularWidth(const Ref<Plane>& plane) const {
  return call([&](const geo::Frame& frame) { return rectangle(this, frame).width; }, ARG(plane));
}
double CurveLoop::GetRectangularHeight(const Ref<Plane>& plane) const {
  return call([&](const geo::Frame& frame) { return rectangle(this, frame).height; }, ARG(plane));
}

}  // namespace Vantrel::Tarsil::DB
