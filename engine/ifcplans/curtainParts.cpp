// What the file shows of a curtain wall: the bodies of its panels and bars.
#include <algorithm>
#include "engine/ifcplans/CurtainPlan.h"

namespace Vantrel::Engine {

using geo::Vec, geo::Vec2;

// Takes the plane from the largest upright face. Panels go first, flat parts stand in where there
// are none, and without those every part counts. It throws where no face is upright, or where a
// part other than an insert reaches too far out of the plane.
geo::Frame uprightPlaneOf(std::span<const CurtainPart> parts) {
  const bool hasGlass = std::ranges::any_of(parts, [](const CurtainPart& p) { return p.kind == CurtainPart::Panel; });
  const auto isPanel = [&](const CurtainPart& p) { return hasGlass ? p.kind == CurtainPart::Panel : p.isFlat(); };
  const bool hasPanels = std::ranges::any_of(parts, isPanel);
  const CurtainPart* largest = nullptr;
  Vec normal;
  for (const CurtainPart& part : parts)
    for (const IFCFace& face : part.body.faces) {
      // A part that may not lead gets a zero vector and so loses the comparison below. The length
      // of normal is the size to beat, and a face whose vector tips more than about 1 in 100 out
      // of level is not upright.
      const Vec spread = hasPanels && !isPanel(part) ? Vec() : areaVector(face);
      if (std::hypot(spread.x, spread.y) > length(normal) + geo::kNear && std::abs(spread.z) < 0.01 * length(spread))
        largest = &part, normal = {spread.x, spread.y, 0};
    }
  if (!largest) throw InvalidOperationException("It does not stand upright.");
  const Vec up{0, 0, 1};
  Vec along = unit(cross(up, normal));
  // Front and back of a panel must give the same frame. A normal of (0, 5, 0) gives (-1, 0, 0)
  // here, which is turned to (1, 0, 0), just as (0, -5, 0) gives at once.
  if (along.x < -geo::kNear || (along.x < geo::kNear && along.y < 0)) along = -along;
  const Vec out = cross(along, up);
  Interval across;
  for (const Vec p : largest->body.points) across.add(dot(p, out));
  constexpr double kThickest = 3;
  for (const CurtainPart& part : parts)
    for (const Vec p : part.body.points)
      if (part.kind != CurtainPart::Insert && std::abs(dot(p, out) - across.middle()) > kThickest / 2)
        throw InvalidOperationException("It does not stand in one plane.");
  // The origin is moved along out alone, so places along and up are still measured from the origin
  // of the model.
  return {out * across.middle(), along, up};
}

// A curtain wall that stands in a cell of another one, as if it were a plate.
static IFCBody bodyAround(const std::vector<CurtainPart>& parts) {
  const geo::Frame plane = uprightPlaneOf(parts);
  Interval along, up, out;
  for (const bool withAll : {false, true})
    for (const CurtainPart& part : parts)
      if (part.isFlat() || (withAll && !(along.size() > 0)))  // bars reach into its neighbours
        for (const Vec p : part.body.points) {
          const Vec2 at = plane.in(p);
          along.add(at.u), up.add(at.v), out.add(plane.height(p));
        }
  std::vector<Vec> corners;
  for (const Vec2 p : {Vec2{along.from, up.from}, {along.to, up.from}, {along.to, up.to}, {along.from, up.to}})
    corners.push_back(plane.at(p) + plane.z() * out.from);
  IFCBody body;
  addSweep(body.faces, {corners}, plane.z() * out.size());
  // The points are needed beside the faces: partsOf drops a body without points, and
  // uprightPlaneOf measures thickness by them.
  for (const Vec p : corners) body.points.push_back(p), body.points.push_back(p + plane.z() * out.size());
  return body;
}

static std::vector<CurtainPart> partsOf(IFCSource& from, const IFCAnyHandle& product, int depth) {
  constexpr int kDeepest = 3;
  std::vector<CurtainPart> parts;
  const auto add = [&](const IFCAnyHandle& part) {
    const auto isA = [&](const char* entity) { return from.file.isA(part, entity); };
    // What none of these tests knows counts as a panel.
    const auto kind = isA("IfcMember")                          ? CurtainPart::Bar
                      : isA("IfcDoor") || isA("IfcWindow")      ? CurtainPart::Insert
                      : isA("IfcWall") || isA("IfcCurtainWall") ? CurtainPart::Wall
                                                                : CurtainPart::Panel;
    IFCBody body = from.getBody(part);
    const auto isTriangle = [](const IFCFace& f) { return f.size() == 1 && f[0].size() == 3; };
    // This holds for a body without any faces, too, so the cut body is also asked for where the
    // first one is empty.
    if (std::ranges::all_of(body.faces, isTriangle)) body = from.getCutBody(part);  // no edge says which way it runs
    if (body.points.empty() && isA("IfcCurtainWall") && depth < kDeepest)
      if (const std::vector<CurtainPart> own = partsOf(from, part, depth + 1); !own.empty()) body = bodyAround(own);
    if (!body.points.empty()) parts.push_back({part, kind, std::move(body)});
  };
  for (const IFCAnyHandle& part : from.getParts(product)) add(part);
  // The product stands for itself at the top level alone. A nested wall without parts returns an
  // empty list instead, which ends the recursion through add and leaves that wall out.
  if (parts.empty() && depth == 0) add(product);
  return parts;
}
std::vector<CurtainPart> curtainPartsOf(IFCSource& from, const IFCAnyHandle& product) {
  return partsOf(from, product, 0);
}

bool haveBars(const std::vector<CurtainPart>& parts) {
  const auto isBar = [](const CurtainPart& p) { return p.kind == CurtainPart::Bar; };
  // More than half must be bars: 3 of 5 will do, 2 of 4 will not, and an empty list has none.
  return 2 * std::size_t(std::ranges::count_if(parts, isBar)) > parts.size();
}

}  // namespace Vantrel::Engine
