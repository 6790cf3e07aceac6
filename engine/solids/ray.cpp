/*
 * Finds where a ray passes the faces of placed solids and meshes, and adds a pick for each such
 * place. addPicks() visits the pieces of a shape; for each, the ray is brought into the piece's
 * own coordinates, met with its faces or triangles, and the points are placed back outside.
 * Distances are measured there, so they compare between pieces of different scale. Picks come in
 * the order of the visit, not by distance.
 */
#include "engine/solids/ray.h"

namespace Vantrel::Engine::geo {

bool Ray::meets(const Outline& box) const {
  double first = 0, last = Outline::kNowhere;  // where the ray is inside, so far
  for (const auto axis : {&Vec::x, &Vec::y, &Vec::z}) {
    // Distances to the two sides of the box along this axis, widened by kNear. Starting at 0 with
    // a way of 0.5, a box from 1 to 3 is entered at 2 and left at 6. The ray meets the box if the
    // stretches of all axes overlap; first starts at 0, so a box behind it fails.
    const double low = box.min.*axis - kNear - from.*axis, high = box.max.*axis + kNear - from.*axis;
    // Along this axis the ray never moves, so it is between the sides all the way or not at all;
    // dividing would fail.
    if (way.*axis == 0) {
      if (low > 0 || high < 0) return false;
      continue;
    }
    const auto [enter, leave] = std::minmax({low / way.*axis, high / way.*axis});
    first = std::max(first, enter);
    last = std::min(last, leave);
  }
  return first <= last;
}

// How far along the ray it meets the triangle.
static std::optional<double> meeting(const Ray& ray, Vec a, Vec b, Vec c) {
  const Vec ab = b - a, ac = c - a, side = cross(ray.way, ac);
  const double all = dot(ab, side);
  if (std::abs(all) < kEqual * length(ab) * length(ac)) return {};  // it runs along it
  const Vec from = ray.from - a, up = cross(from, ab);
  // Shares of the way from a towards b and c; within the triangle neither is negative and their
  // sum is at most 1. The slack keeps a ray from slipping through between two triangles, and the
  // caller drops the double hit.
  const double towardsB = dot(from, side) / all, towardsC = dot(ray.way, up) / all;
  const bool isWithin = towardsB >= -kEqual && towardsC >= -kEqual && towardsB + towardsC <= 1 + kEqual;
  return isWithin ? std::optional(dot(ac, up) / all) : std::nullopt;
}

// A mesh has no faces that could be named, so it is met as a whole, once where two of its triangles meet.
static void addPicksOfMesh(std::vector<Pick>& all, const Extract& piece, const Ray& ray, const Trf& placed) {
  const Mesh& mesh = *piece.as<std::shared_ptr<const Mesh>>();
  const Trf back = *placed.inverse();
  // The way is made unit length again, so distances here are in the mesh's own scale: at a scale
  // of 2, 3 in here is 6 outside.
  const Ray inside{back.point(ray.from), unit(back.vector(ray.way))};
  std::vector<double> met;
  for (const auto& [a, b, c] : mesh.triangles)
    if (const auto away = meeting(inside, mesh.points[std::size_t(a)], mesh.points[std::size_t(b)],
                                  mesh.points[std::size_t(c)]);
        away && *away >= -kNear && std::ranges::none_of(met, [&](double m) { return std::abs(m - *away) <= kNear; })) {
      met.push_back(*away);
      const Vec point = placed.point(inside.from + inside.way * *away);
      all.push_back({Reference{piece.path, {}}, piece.document, piece, placed, distance(ray.from, point), point});
    }
}

static void addPicksOf(std::vector<Pick>& all, const Extract& piece, const Ray& ray, const Trf& placed) {
  if (std::holds_alternative<std::shared_ptr<const Mesh>>(piece.node->shape))
    return addPicksOfMesh(all, piece, ray, placed);
  if (!std::holds_alternative<SolidPtr>(piece.node->shape)) return;
  const Solid& solid = piece.solid();
  const Trf back = *placed.inverse();
  const Ray inside{back.point(ray.from), unit(back.vector(ray.way))};
  if (!inside.meets(solid.outline())) return;
  const Curve line = Curve::unboundLine(inside.from, inside.way);
  for (int f = 0; f < solid.faces(); ++f)
    for (const Hit& hit : solid.hits(f, line)) {
      // hits() may lie beyond the face's loops, and the line runs both ways, so both are sorted
      // out here. The border counts, so a ray through an edge can pick both its faces.
      if (hit.parameter < -kNear || solid.where(f, hit.uv).at == Place::outside) continue;
      Extract face = piece.ofFace(f);
      const auto reference = referenceTo(face);
      face.lasting = reference.has_value();  // without a name it is not found again
      const Vec point = placed.point(hit.point);
      all.push_back({reference.value_or(Reference{piece.path, {}}), piece.document, face, placed,
                     distance(ray.from, point), point, hit.uv});
    }
}
void addPicks(std::vector<Pick>& all, const Extract& shape, const Ray& ray, const Trf& placed) {
  eachPiece(
      shape, [&](const Extract& piece, const Trf& at) { addPicksOf(all, piece, ray, at); }, placed);
}

}  // namespace Vantrel::Engine::geo
