/*
 * Describes faces of solids in the model's coordinates and tells which of them lie on each other.
 * facesOf and faceAt find the solids, put them in place and let faceOf measure the face from its
 * mesh. liesOn compares two such results: planes by direction, distance and common area, other
 * surfaces by sample points. findOn runs it over a list.
 */
#include "engine/masses/massFaces.h"
#include "engine/geometry/region.h"

namespace Vantrel::Engine {

using geo::Vec;

// Sums the mesh's triangles for area and height. The point and normal come from the largest
// triangle, as an average over a curved face could lie far off it.
static FaceThere faceOf(geo::Reference reference, const geo::SolidPtr& solid, int face) {
  const geo::Mesh mesh = solid->mesh(face, geo::kSag);
  FaceThere there{std::move(reference), solid->origin(face), {}, {}, 0, 0, solid, face};
  double most = 0;
  for (const auto& [a, b, c] : mesh.triangles) {
    const Vec p = mesh.points[std::size_t(a)], q = mesh.points[std::size_t(b)], r = mesh.points[std::size_t(c)];
    const Vec out = cross(q - p, r - p);
    there.area += length(out) / 2;
    there.height += length(out) / 2 * (p.z + q.z + r.z) / 3;
    // most is twice the triangle's area, the length of the cross product. It is set first, since
    // dividing by it gives a normal of length 1.
    if (length(out) > most) most = length(out), there.middle = (p + q + r) / 3, there.normal = out / most;
  }
  // Turns the sum into the mean height weighted by area; a face without area keeps 0.
  if (there.area > 0) there.height /= there.area;
  return there;
}

std::vector<FaceThere> facesOf(const Element& e) {
  std::vector<FaceThere> all;
  geo::Extract shape{.rep = e.getGeometry(), .path = {e.id()}, .wanted = geo::kAllThere};
  shape.wanted.references = true;
  shape.document = WeakPointer(&e.document());
  eachPiece(shape, [&](const geo::Extract& piece, const geo::Trf& placed) {
    const auto* solid = std::get_if<geo::SolidPtr>(&piece.node->shape);
    if (!solid) return;
    // Copies the solid only if its placement moves it. The face numbers must be the same in both,
    // as the reference is made from the unplaced piece.
    const geo::SolidPtr there = placed.isNear({}) ? *solid : (*solid)->transformed(placed);
    for (int face = 0; face < there->faces(); ++face)
      if (const auto reference = referenceTo(piece.ofFace(face))) all.push_back(faceOf(*reference, there, face));
  });
  return all;
}

std::optional<FaceThere> faceAt(const ADocument& document, const geo::Reference& reference) {
  const Element* e = reference.path.empty() ? nullptr : document.find(reference.path[0]);
  const auto found = e ? geo::locate(e->getGeometry(), reference) : std::nullopt;
  // A reference may also lead to something other than a face; that gives none too.
  if (!found || found->face < 0) return {};
  const geo::SolidPtr& solid = found->as<geo::SolidPtr>();
  return faceOf(reference, found->trf.isNear({}) ? solid : solid->transformed(found->trf), found->face);
}

static geo::Region regionOf(const FaceThere& f, const geo::Frame& plane) {
  geo::Region region;
  for (const int first : f.solid->loops(f.face)) {
    geo::Ring ring;
    for (const int half : f.solid->loop(first)) {
      const std::vector<Vec> points = f.solid->curveAlong(half).tessellate(geo::kSag);
      // Leaves out the last point of each curve, because the next one begins with it.
      for (std::size_t i = 0; i + 1 < points.size(); ++i) ring.push_back({plane.in(points[i])});
    }
    const bool isOuter = region.outer.empty();
    // Outer rings run with positive area and holes with negative. A face that looks against the
    // plane's normal comes in reversed, so direction is set here rather than taken from the solid.
    if ((area(ring) > 0) != isOuter) std::ranges::reverse(ring);
    (isOuter ? region.outer : region.holes.emplace_back()) = std::move(ring);
  }
  return region;
}
// One of them may be a storey of the other.
static bool shareAPoint(const FaceThere& small, const FaceThere& large) {
  // Tries the middle of each triangle of the smaller face, since those of the larger might all
  // miss the smaller one.
  const geo::Mesh mesh = small.solid->mesh(small.face, geo::kSag);
  return std::ranges::any_of(mesh.triangles, [&](const std::array<int, 3>& t) {
    Vec middle;
    for (const int i : t) middle += mesh.points[std::size_t(i)] / 3;
    const auto uv = large.solid->project(large.face, middle);
    // The middle of a flat triangle lies a little off a curved face, hence the tolerance.
    const bool isNear = uv && distance(large.solid->at(large.face, *uv).point, middle) < 2 * geo::kSag;
    // Projection may land on the surface beyond the face's edges.
    return isNear && large.solid->where(large.face, *uv).at != geo::Place::outside;
  });
}
bool liesOn(const FaceThere& one, const FaceThere& other, Looks looks) {
  const geo::Surface a = one.solid->surface(one.face), b = other.solid->surface(other.face);
  if (a.index() != b.index()) return false;
  if (!std::holds_alternative<geo::Plane>(a))
    return one.area < other.area ? shareAPoint(one, other) : shareAPoint(other, one);
  // The cosine between the normals; 1e-6 allows about 0.08 degrees. Curved faces have returned
  // already, so looks has no effect on them.
  const double turn = dot(one.normal, other.normal);
  const bool isAlike = turn > 1 - 1e-6, isOpposite = turn < -1 + 1e-6;
  if (!(isAlike && looks != Looks::Opposite) && !(isOpposite && looks != Looks::Alike)) return false;
  if (std::abs(dot(other.middle - one.middle, one.normal)) > geo::kSag / 2) return false;
  const geo::Frame plane = geo::Frame::onNormal(one.middle, one.normal);
  geo::Arrangement both(10 * geo::kNear);
  both.add(regionOf(one, plane), geo::Arrangement::first);
  both.add(regionOf(other, plane), geo::Arrangement::second);
  double common = 0;
  for (const geo::Region& r : both.regions([](int x, int y) { return x > 0 && y > 0; })) common += area(r);
  // Faces that merely touch along an edge don't count: with areas of 10 and 200, more than 0.01
  // must be common.
  return common > 1e-3 * std::min(one.area, other.area);
}
std::optional<FaceThere> findOn(const std::vector<FaceThere>& all, const FaceThere& face, Looks looks) {
  for (const FaceThere& f : all)
    if (liesOn(f, face, looks)) return f;
  return {};
}

}  // namespace Vantrel::Engine
