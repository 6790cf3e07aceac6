/*
 * Builds a curve from reference points and keeps it in step with them. The points are read from
 * the document each time, joined by a line or spline, and, if the curve is to lie on a surface and
 * they share one curved face, sampled and projected onto it. Creation and regeneration both go
 * through makeCurve, so they follow the same rules. Sorting is a separate step on a caller's list
 * and changes no element.
 */
#include "engine/points/CurveByPoints.h"
#include "engine/document/ADocument.h"
#include "engine/sketches/FollowingCurve.h"
#include "engine/solids/graphics.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Vec;
using Points = std::vector<const ReferencePoint*>;

ElementId CurveByPoints::create(ADocument& document, const Arr<ElementId>& pointIds) {
  const auto made = document.add<CurveByPoints>();
  made->kind = CurveElementType::CurveByPoints;
  made->pointIds = pointIds;
  // Throws GeometryError when fewer than two points were given.
  made->curve = made->makeCurve();
  return made->id();
}

Points CurveByPoints::getPoints() const {
  Points points;
  for (const ElementId id : pointIds) points.push_back(&document().at<ReferencePoint>(id));
  return points;
}

std::vector<ElementId> CurveByPoints::getMemberIds() const { return {pointIds.begin(), pointIds.end()}; }

// Counts the points that stay: of three, one may go, but when two go the curve goes with them.
bool CurveByPoints::outlives(FunctionRef<bool(ElementId)> goes) const {
  return std::count_if(pointIds.begin(), pointIds.end(), [&](ElementId id) { return !goes(id); }) >= 2;
}

static Vec placeOf(const ReferencePoint* p) { return geo::toVec(p->position); }

// From the point that lies furthest out, always on to the nearest one.
bool CurveByPoints::sortPoints(Points& points) {
  // On false the caller's list keeps its order, because the sorting below works on a copy.
  if (points.size() < 2) return false;
  Vec middle;
  for (const ReferencePoint* p : points) middle += placeOf(p) / double(points.size());
  // Compares as less-than, so max_element yields the point furthest from the middle. For x = 0, 10
  // and 4 the middle is 4.67, the start is 10, and the order becomes 10, 4, 0.
  const auto far = [&](const ReferencePoint* a, const ReferencePoint* b) {
    return distance(placeOf(a), middle) < distance(placeOf(b), middle);
  };
  Points sorted = points;
  std::iter_swap(sorted.begin(), std::max_element(sorted.begin(), sorted.end(), far));
  // What lies before next is settled; the nearest of the rest is swapped into its place.
  for (auto next = sorted.begin() + 1; next != sorted.end(); ++next) {
    const Vec here = placeOf(next[-1]);
    std::iter_swap(next, std::min_element(next, sorted.end(), [&](const ReferencePoint* a, const ReferencePoint* b) {
                     return distance(placeOf(a), here) < distance(placeOf(b), here);
                   }));
    // If even the nearest remaining point coincides with this one, the two are one place and no
    // order helps.
    if (near(placeOf(*next), here)) return false;
  }
  points = std::move(sorted);
  return true;
}

// --- on a face

std::optional<geo::Reference> CurveByPoints::getHostFace() const {
  std::optional<geo::Reference> face;
  for (const ReferencePoint* p : getPoints()) {
    // One point that is not hosted on a face, or is on another face than those before it, is
    // enough for no result. An empty list gives none as well.
    if (p->host.kind != PointHost::OnFace || !p->isHosted() || (face && !(*face == p->host.on))) return {};
    face = p->host.on;
  }
  return face;
}

namespace {
// Brings points of a curve onto the face on which its ends stand.
class Projection {
  const geo::Located face_;
  const geo::Trf inside_;
public:
  Projection(const geo::Located& face, const geo::Trf& inside) : face_(face), inside_(inside) {}
  Vec at(geo::Vec2 uv) const { return face_.trf.point(face_.solid().at(face_.face, uv).point); }
  // The nearest place of the surface in this direction; the point itself where there is none.
  Vec along(Vec point, Vec way) const {
    // The solid has its own coordinates, so the ray goes in through the inverse and hits come back
    // through face_.trf. The line is unbound, so places on both sides of the point count.
    const Curve ray = Curve::unboundLine(inside_.point(point), inside_.vector(way));
    std::optional<Vec> nearest;
    for (const geo::Hit& hit : face_.solid().hits(face_.face, ray)) {
      const Vec there = face_.trf.point(hit.point);
      if (!nearest || distance(there, point) < distance(*nearest, point)) nearest = there;
    }
    return nearest.value_or(point);
  }
  // Level, and square to the surface there.
  Vec level(Vec point) const {
    // Takes the surface normal below the point and drops its height. On a level face nothing is
    // left of it to give a direction, and the point stays where it is.
    const auto uv = face_.solid().project(face_.face, inside_.point(point));
    if (!uv) return point;
    Vec out = face_.trf.vector(face_.solid().at(face_.face, *uv).normal);
    out.z = 0;
    return length(out) < geo::kNear ? point : along(point, out);
  }
};
}  // namespace

static Curve onSurface(const Curve& straight, const Points& points, const Projection& face, CurveProjectionType how) {
  // Gives seven places between neighbours, besides the points themselves: three points make 1 + 2
  // * 8 = 17 places for the spline.
  constexpr int parts = 8;  // between two points
  std::vector<Vec> through{placeOf(points[0])};
  for (std::size_t i = 1; i < points.size(); ++i) {
    const PointHost &a = points[i - 1]->host, &b = points[i]->host;
    // The last point takes the curve's end rather than its closest parameter: in a ring it stands
    // where the first one does, and closest could answer with the start, which would send the last
    // stretch backwards.
    const double from = straight.closest(placeOf(points[i - 1])).parameter,
                 to = i + 1 == points.size() ? straight.end() : straight.closest(placeOf(points[i])).parameter;
    for (int k = 1; k < parts; ++k) {
      const double share = double(k) / parts;
      const Vec above = straight.at(from + (to - from) * share).point;
      // Otherwise the place is blended between the hosts' own face parameters, without looking at
      // the straight curve: from u = 2 to u = 6, a share of 0.25 gives u = 3.
      through.push_back(how == CurveProjectionType::FromTopDown ? face.along(above, {0, 0, 1})
                        : how == CurveProjectionType::ParallelToLevel
                            ? face.level(above)
                            : face.at({a.u + (b.u - a.u) * share, a.v + (b.v - a.v) * share}));
    }
    // The reference points go in unprojected, so the curve passes through them exactly.
    through.push_back(placeOf(points[i]));
  }
  return Curve::hermite(std::move(through));
}

// --- the curve

Curve CurveByPoints::makeCurve() const {
  const Points points = getPoints();
  if (points.size() < 2) throw geo::GeometryError("A curve needs two points.");
  std::vector<Vec> through;
  for (const ReferencePoint* p : points) through.push_back(placeOf(p));
  // A ring needs at least four entries, such as A, B, C, A; with three, A, B, A would only go
  // there and back.
  const bool closes = through.size() > 3 && near(through.front(), through.back());
  const Curve plain = through.size() == 2 ? Curve::line(through[0], through[1]) : Curve::hermite(through, closes);
  const auto host = isOnSurface ? getHostFace() : std::nullopt;
  const auto found = host ? geo::locate(document().at<Element>(host->path[0]).getGeometry(), *host) : std::nullopt;
  const auto inside = found && found->face >= 0 ? found->trf.inverse() : std::nullopt;
  // The plain curve also serves when the points share no face, or the face cannot be found or its
  // placement inverted. On a plane it already lies in the face, so projecting would gain nothing.
  if (!inside || std::holds_alternative<geo::Plane>(found->solid().surface(found->face))) return plain;
  return onSurface(plain, points, {*found, *inside}, projection);
}

void CurveByPoints::regenerate(ADocument& document) const {
  // A curve that is still missing is made even then.
  if (curve && !document.isModifiable()) return;  // undo and files bring back what it was
  const Curve now = makeCurve();
  // Opens an edit only for a real difference, so regenerating an unchanged curve leaves the
  // element alone.
  if (!curve || !areAlike(*curve, now)) document.edit(*this)->curve = now;
}

// --- how it is drawn

ElementId CurveByPoints::getCategoryId() const {
  return isReferenceLine ? BuiltInCategory::OST_ReferenceLines : Parent::getCategoryId();
}

geo::RepPtr CurveByPoints::getGeometry() const {
  const geo::RepPtr shown = Parent::getGeometry();
  if (isVisible || !shown) return shown;
  // Hides a copy, so that the representation which the parent returned stays as it was.
  auto hidden = std::make_shared<geo::Rep>(*shown);
  hidden->nodes[0].visible = false;
  return hidden;
}

}  // namespace Vantrel::Engine
