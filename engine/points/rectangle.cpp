/*
 * Makes two missing corners from two opposite points, then joins the four with curves. The corners
 * are built in the frame of the start point and take its host where both points share one.
 */
#include "engine/points/rectangle.h"
#include "engine/document/ADocument.h"

namespace Vantrel::Engine {

// The corner that has u of one point and v of the other.
static ElementId cornerOf(const ReferencePoint& forU, const ReferencePoint& forV, const geo::Frame& plane) {
  ADocument& document = forU.document();
  // With the start at (0, 0) and the end at (4, 3), the two calls give (4, 0) and (0, 3).
  const geo::Vec2 at{plane.in(geo::toVec(forU.position)).u, plane.in(geo::toVec(forV.position)).v};
  const ElementId made = ReferencePoint::create(document, {plane.at(at), plane.x, plane.y});
  // The corner already lies near its place when it gets its host, because setHost searches near
  // the position.
  PointHost host = forU.host;
  host.v = forV.host.v;
  const bool isOnBoth = host.kind == PointHost::OnFace || host.kind == PointHost::OnPlane;
  if (isOnBoth && forV.host.kind == host.kind && forV.host.on == host.on &&
      document.edit(document.at<ReferencePoint>(made))->setHost(host) != Err::None)
    return {};
  return made;
}

Err createRectangle(const ReferencePoint& start, const ReferencePoint& end, const RectangleSides& sides,
                    PointRectangle& made) {
  const bool onFace = start.host.kind == PointHost::OnFace && end.host.kind == PointHost::OnFace &&
                      start.host.on == end.host.on;
  const geo::Frame plane = start.getFrame();
  // Points on one face may differ in height, as a face can be curved.
  if (!onFace && std::abs(plane.height(geo::toVec(end.position))) > geo::kNear) return Err::Unfit;
  made.corners = {cornerOf(end, start, plane), cornerOf(start, end, plane)};
  const ElementId ring[]{start.id(), made.corners[0], end.id(), made.corners[1]};
  ADocument& document = start.document();
  for (const auto& [from, to] : geo::sidesOf(ring)) {
    const auto *a = document.find<ReferencePoint>(from), *b = document.find<ReferencePoint>(to);
    // Ends that share a u or v give a side of no length. The new corners exist by then, so the
    // caller must expect them in the document after Unfit.
    if (!a || !b || distance(geo::toVec(a->position), geo::toVec(b->position)) < geo::kShortCurve) return Err::Unfit;
    const ElementId id = CurveByPoints::create(document, {from, to});
    const auto side = document.edit(document.at<CurveByPoints>(id));
    side->isReferenceLine = sides.areReferenceLines;
    side->isOnSurface = sides.followSurface;
    side->projection = sides.projection;
    made.curves.push_back(id);
  }
  return Err::None;
}

}  // namespace Vantrel::Engine
