/*
 * Makes a triangle mesh of a solid's face and lays it out flat, so that places on it can be found
 * both ways. FaceMesh::of() takes the mesh, finds u and v for its points, moves the points into
 * the model and unrolls closed directions. ResultFace then measures how long steps of u and v are,
 * and files its triangles in a grid by their flat corners. From there find() leads from a flat
 * place to a triangle, whose shares give the point in the model, while nearest() goes the other
 * way by trying the triangles in turn.
 */
#include "engine/results/ResultFace.h"
#include <map>
#include "runtime/storage/Archive.h"

namespace Vantrel::Engine {

using geo::Vec, geo::Vec2;

// --- its triangles

// A face that closes on itself has two parameters where it does: each triangle takes those that lie together.
static void unroll(FaceMesh& face, int axis, double period) {
  const auto at = [axis](Vec2& p) -> double& { return axis ? p.v : p.u; };
  // Keyed by the original point, so that neighbouring triangles share one copy and stay joined.
  std::map<int, int> beyond;  // points that a triangle needs a turn further on
  for (std::array<int, 3>& triangle : face.mesh.triangles) {
    double most = -1e300;
    for (const int i : triangle) most = std::max(most, at(face.uv[std::size_t(i)]));
    for (int& i : triangle) {
      // With a period of 6.28, a triangle at u 0, 6.1 and 6.1 has its first corner more than half
      // a turn behind; that corner moves to a copy at 6.28.
      if (most - at(face.uv[std::size_t(i)]) < period / 2) continue;
      const auto [known, isNew] = beyond.emplace(i, int(face.uv.size()));
      if (isNew) {
        Vec2 further = face.uv[std::size_t(i)];
        at(further) += period;
        face.uv.push_back(further);
        // The copy has the same place in the model. Both lists must grow together, as one index
        // serves them both.
        face.mesh.points.push_back(Vec(face.mesh.points[std::size_t(i)]));
      }
      i = known->second;
    }
  }
}

FaceMesh FaceMesh::of(const geo::Solid& solid, int face, const geo::Trf& placed) {
  FaceMesh made{solid.mesh(face, geo::kSag), {}};
  for (Vec& p : made.mesh.points) {
    // Must come before the point is moved: the solid is asked in the coordinates its mesh came in.
    made.uv.push_back(solid.project(face, p).value_or(Vec2()));
    p = placed.point(p);
  }
  // The second pass also sees the points added by the first, so a corner that lies behind in both
  // directions is moved on in both.
  for (const int axis : {0, 1})
    if (const auto period = solid.period(face, axis)) unroll(made, axis, *period);
  return made;
}

bool FaceMesh::operator==(const FaceMesh& o) const {
  return mesh.points == o.mesh.points && mesh.triangles == o.mesh.triangles && uv == o.uv;
}
// The constructor of ResultFace and its lookups use the indices unchecked, and triangleAt() needs
// at least one triangle; both are made sure of here.
bool FaceMesh::isPossible() const {
  const auto isPoint = [](Vec p) { return length(p) < geo::kFarthest; };
  if (uv.size() != mesh.points.size() || mesh.triangles.empty()) return false;
  for (std::size_t i = 0; i < uv.size(); ++i)
    if (!isPoint(mesh.points[i]) || !isPoint({uv[i].u, uv[i].v, 0})) return false;
  for (const auto& triangle : mesh.triangles)
    for (const int i : triangle)
      if (i < 0 || std::size_t(i) >= uv.size()) return false;
  return true;
}
void FaceMesh::save(Writer& w) const {
  // One count serves for points and uv, which are written in pairs.
  w.put(std::uint32_t(uv.size()));
  for (std::size_t i = 0; i < uv.size(); ++i) w.put(mesh.points[i]), w.put(uv[i]);
  w.put(std::uint32_t(mesh.triangles.size()));
  for (const auto& t : mesh.triangles) w.put(t);
}
FaceMesh FaceMesh::load(Reader& r) {
  FaceMesh made;
  for (auto count = r.get<std::uint32_t>(); count > 0; --count) {
    made.mesh.points.push_back(r.get<Vec>());
    made.uv.push_back(r.get<Vec2>());
  }
  for (auto count = r.get<std::uint32_t>(); count > 0; --count)
    made.mesh.triangles.push_back(r.get<std::array<int, 3>>());
  return made;
}

// --- laid out

ResultFace::ResultFace(std::shared_ptr<const FaceMesh> face) : face_(std::move(face)) {
  // How many feet one step of u and of v is, on the whole.
  double alongU = 0, alongV = 0, all = 0;
  bool isFlat = true;
  Vec first;
  for (const auto& [a, b, c] : face_->mesh.triangles) {
    const Vec ab = there(b) - there(a), ac = there(c) - there(a), out = cross(ab, ac);
    const Vec2 p = face_->uv[std::size_t(a)], q = face_->uv[std::size_t(b)] - p, r = face_->uv[std::size_t(c)] - p;
    const double size = length(out), turn = cross(q, r);
    // Added before the test below, so triangles without extent in u and v still count towards the
    // area.
    area_ += size / 2;
    if (size == 0 || std::abs(turn) < 1e-12) continue;
    if (all == 0) first = out / size;
    // Flat as long as the normals point the same way as the first one, but for a tiny angle.
    isFlat &= dot(first, out) > (1 - 1e-9) * size;
    // Solves the two sides for the step along u, weighted by the triangle's size. If u and v run
    // along sides of 3 and 2 feet, each one step long, turn is 1 and the steps come out as 3 and
    // 2.
    alongU += length(ab * r.v - ac * q.v) / std::abs(turn) * size;
    alongV += length(ac * q.u - ab * r.u) / std::abs(turn) * size;
    all += size;
  }
  // Must be set before the next loop, since corner() uses it. If no triangle was usable it stays
  // 1, 1, and parametersOf() can still divide by it.
  if (all > 0) scale_ = {alongU / all, alongV / all};
  std::map<std::pair<int, int>, int> uses;  // of each side
  for (std::size_t t = 0; t < face_->mesh.triangles.size(); ++t) {
    const Triangle& triangle = face_->mesh.triangles[t];
    geo::Box2 box{corner(triangle[0]), corner(triangle[0])};
    for (const auto& [a, b] : geo::sidesOf(triangle)) {
      // The smaller index goes first, because two neighbours may run along their common side in
      // opposite directions.
      ++uses[{std::min(a, b), std::max(a, b)}];
      const Vec2 p = corner(a);
      box = {{std::min(box.min.u, p.u), std::min(box.min.v, p.v)},
             {std::max(box.max.u, p.u), std::max(box.max.v, p.v)}};
    }
    grid_.insert(int(t), box);
  }
  // A side used once is a border. That includes the seam of an unrolled face, where the triangles
  // use different copies of the points.
  for (const auto& [ends, count] : uses)
    if (count == 1 || !isFlat) sides_.push_back({corner(ends.first), corner(ends.second)});
}

// How much of each corner is in a point; they add up to 1. Below zero: it lies beside the triangle.
static std::array<double, 3> sharesOf(Vec2 p, Vec2 a, Vec2 b, Vec2 c) {
  // For corners (0, 0), (4, 0), (0, 4) and the point (1, 1), all is 16 and the shares are 0.5,
  // 0.25 and 0.25.
  const double all = cross(b - a, c - a);
  // These still add up to 1, but the -1 keeps find() from choosing a triangle without area.
  if (all == 0) return {-1, 1, 1};
  const double ofB = cross(p - a, c - a) / all, ofC = cross(b - a, p - a) / all;
  return {1 - ofB - ofC, ofB, ofC};
}

int ResultFace::find(Vec2 p) const {
  int found = -1;
  grid_.eachNear(geo::Box2{p, p}.grown(geo::kNear), [&](int t) {
    const auto& [a, b, c] = face_->mesh.triangles[std::size_t(t)];
    const std::array<double, 3> shares = sharesOf(p, corner(a), corner(b), corner(c));
    // The small allowance keeps points on a common side from falling between two triangles. If
    // several match, the last one visited counts.
    if (std::min({shares[0], shares[1], shares[2]}) >= -1e-6) found = t;
  });
  return found;
}
const ResultFace::Triangle& ResultFace::triangleAt(Vec2 p) const {
  const int found = find(p);
  // Beside the face the first triangle stands in.
  return face_->mesh.triangles[std::size_t(std::max(found, 0))];
}
Vec ResultFace::at(Vec2 p) const {
  const auto& [a, b, c] = triangleAt(p);
  const std::array<double, 3> shares = sharesOf(p, corner(a), corner(b), corner(c));
  return there(a) * shares[0] + there(b) * shares[1] + there(c) * shares[2];
}
Vec ResultFace::normal(Vec2 p) const {
  const auto& [a, b, c] = triangleAt(p);
  const Vec out = cross(there(b) - there(a), there(c) - there(a));
  // A triangle without area has no normal, so straight up is taken.
  return length(out) > 0 ? unit(out) : Vec{0, 0, 1};
}

Vec2 ResultFace::nearest(Vec point) const {
  double least = 1e300;
  Vec2 found;
  for (const auto& [a, b, c] : face_->mesh.triangles) {
    const Vec ab = there(b) - there(a), ac = there(c) - there(a), out = cross(ab, ac), way = point - there(a);
    const double size = dot(out, out);
    if (size == 0) continue;
    std::array<double, 3> shares{0, dot(cross(way, ac), out) / size, dot(cross(ab, way), out) / size};
    shares[0] = 1 - shares[1] - shares[2];
    double sum = 0;  // what lies beside the triangle goes to its border
    // Shares -0.5, 0.5 and 1 become 0, 0.5 and 1 and, divided by their sum 1.5, 0, 1/3 and 2/3.
    // The sum cannot fall below about 1, since dropping negative shares only raises it.
    for (double& s : shares) sum += s = std::max(s, 0.0);
    for (double& s : shares) s /= sum;
    const double away = distance(point, there(a) * shares[0] + there(b) * shares[1] + there(c) * shares[2]);
    if (away >= least) continue;
    least = away;
    // The same shares, applied to the flat corners, give the place in the layout.
    found = corner(a) * shares[0] + corner(b) * shares[1] + corner(c) * shares[2];
  }
  return found;
}

}  // namespace Vantrel::Engine
