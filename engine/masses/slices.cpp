#include "engine/masses/slices.h"

namespace Vantrel::Engine::geo {

namespace {
// What of a solid's skin lies above a height. All else follows from it: what looks up there covers the floor, and the
// rest of the volume stands on that.
struct Above {
  double skin = 0, covered = 0, moment = 0, border = 0;  // moment: of the covered area, times its height
  void add(Vec a, Vec b, Vec c) {
    const Vec across = cross(b - a, c - a) / 2;
    skin += length(across);
    covered += across.z;
    moment += across.z * (a.z + b.z + c.z) / 3;
  }
  void cut(const std::array<Vec, 3>& triangle, double height) {
    std::array<Vec, 4> kept;
    std::size_t n = 0;
    std::array<Vec, 2> crossed;
    std::size_t crossings = 0;
    const auto isAbove = [&](const Vec& p) { return p.z > height + kNear; };
    for (const auto& [p, q] : sidesOf(triangle)) {
      if (isAbove(p)) kept[n++] = p;
      if (isAbove(p) == isAbove(q)) continue;
      const double share = std::clamp((height - p.z) / (q.z - p.z), 0.0, 1.0);
      kept[n++] = crossed[crossings++] = p + (q - p) * share;
    }
    for (std::size_t i = 2; i < n; ++i) add(kept[0], kept[i - 1], kept[i]);
    if (crossings == 2) border += distance(crossed[0], crossed[1]);
  }
};
}  // namespace

std::vector<Slice> slices(const Solid& solid, std::span<const double> heights) {
  std::vector<Above> above(heights.size());
  // As fine as its size asks for: the twisted faces of a whole tower would fall into millions of triangles.
  const double sag = std::max(kSag / 100, 1e-5 * std::sqrt(solid.totalArea()));
  for (int f = 0; f < solid.faces(); ++f) {
    const Mesh mesh = solid.mesh(f, sag);
    for (const auto& [a, b, c] : mesh.triangles) {
      const std::array triangle{mesh.points[std::size_t(a)], mesh.points[std::size_t(b)], mesh.points[std::size_t(c)]};
      const double top = std::max({triangle[0].z, triangle[1].z, triangle[2].z});
      for (std::size_t i = 0; i < heights.size() && heights[i] < top; ++i) above[i].cut(triangle, heights[i]);
    }
  }
  const auto volume = [&](std::size_t i) { return above[i].moment - heights[i] * above[i].covered; };
  std::vector<Slice> all;
  for (std::size_t i = 0; i < heights.size(); ++i) {
    const bool isLast = i + 1 == heights.size();
    all.push_back({above[i].covered, above[i].border, above[i].skin - (isLast ? 0 : above[i + 1].skin),
                   volume(i) - (isLast ? 0 : volume(i + 1))});
  }
  return all;
}

}  // namespace Vantrel::Engine::geo
