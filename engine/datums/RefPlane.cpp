#include "engine/datums/RefPlane.h"
#include "engine/document/ADocument.h"
#include "engine/drawing/Notes.h"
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

// A line where a view looks along it, with its name at the end that has the bubble. It has an end on each side, but
// none up or down: there it goes through the whole picture.
void RefPlane::annotate(Notes& notes) const {
  if (!notes.isPlan() && !notes.isUpright()) return;
  const geo::Frame plane = *getPlane();
  const auto isSeen = [&](const geo::Vec& way) { return std::abs(dot(way, notes.look.plane.z())) < 1e-3; };
  if (!isSeen(plane.z()) || (!isSeen(plane.x) && !isSeen(plane.y))) return;
  constexpr double far = 1e6;
  const bool hasEnds = isSeen(plane.x);
  geo::Vec2 from = notes.at(hasEnds ? plane.origin : plane.origin - plane.y * far);
  geo::Vec2 to = notes.at(hasEnds ? geo::toVec(getBubbleEnd()) : plane.origin + plane.y * far);
  if (!notes.clip(from, to, 2 * kMillimetre)) return;
  const Script script = notes.scriptOf(getCategoryId(), nullptr);
  notes.paper.line(script.pen, {from, to});
  if (!name.empty()) notes.writeAlong(script, from, to, name);
}

void RefPlane::setEnds(const XYZ& bubble, const XYZ& free) {
  const auto isNear = [](const XYZ& p) {  // nobody regenerates before the end
    return std::max({std::abs(p.get_X()), std::abs(p.get_Y()), std::abs(p.get_Z())}) <= geo::kFarthest;
  };
  const XYZ between = bubble - free;
  const double length = between.GetLength();
  require(isNear(bubble) && isNear(free) && length > kLeast && length <= geo::kFarthest &&
          std::abs(between.DotProduct(yVec)) <= kLeast);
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
