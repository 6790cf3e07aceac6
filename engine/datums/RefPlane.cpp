#include "engine/datums/RefPlane.h"
#include "engine/document/ADocument.h"
#include "engine/geometry/vec.h"

namespace Vantrel::Engine {

static constexpr double kLeast = 1e-9;

static void require(bool possible) {
  if (!possible) throw ArgumentException("", "");
}

ElementId RefPlane::create(ADocument& document, const XYZ& bubbleEnd, const XYZ& freeEnd, const XYZ& cutVec) {
  require(cutVec.GetLength() > kLeast);
  const Edit<RefPlane> made = document.add<RefPlane>();
  made->yVec = cutVec.Normalize();
  made->xVec = (bubbleEnd - freeEnd).Normalize();
  made->setEnds(bubbleEnd, freeEnd);
  return made->id();
}

std::optional<geo::Frame> RefPlane::getPlane() const {
  return geo::Frame{geo::toVec(freeEnd), geo::toVec(xVec), geo::toVec(yVec)};
}

void RefPlane::setEnds(const XYZ& bubble, const XYZ& free) {
  const XYZ between = bubble - free;
  const double length = between.GetLength();
  require(length > kLeast && std::abs(between.DotProduct(yVec)) <= kLeast);
  const double way = xVec.DotProduct(between) < 0 ? -1 : 1;  // so that the plane does not turn round
  xVec = between * (way / length);
  reach = way * length;
  freeEnd = free;
}

void RefPlane::setDirection(const XYZ& direction) {
  require(std::abs(direction.DotProduct(yVec)) <= kLeast && direction.GetLength() > kLeast);
  if (xVec.DotProduct(direction) < 0) reach = -reach;
  xVec = direction.Normalize();
}

}  // namespace Vantrel::Engine
