/*
 * Draws a shape into a small grey picture without any graphics hardware. Scene walks the nodes,
 * meshes the solids and turns each triangle into view coordinates with a shade, while it gathers
 * the extent of them all. Only then can draw() choose the scale, so the scene must be complete
 * before the first pixel. It fills the triangles one by one and keeps the nearest depth for each
 * pixel, so their order does not matter except at equal depth.
 */
#include "engine/solids/preview.h"
#include "engine/solids/extent.h"

namespace Vantrel::Engine::geo {

namespace {

struct Triangle {
  std::array<Vec, 3> corners;  // in the picture: right, up, towards the viewer
  std::uint8_t grey;
};

// The shape as triangles, as a viewer sees it.
struct Scene {
  // The order counts: right is made from back, and up from both. All three are unit vectors at
  // right angles, so dot products with them give undistorted view coordinates.
  const Vec back = unit({1, -1.6, 1}), right = unit(cross({0, 0, 1}, back)), up = cross(back, right);
  const Vec light = unit({0.4, -1, 1.4});
  std::vector<Triangle> triangles;
  Extent extent;

  void add(const Mesh& mesh, const Trf& placed) {
    for (const auto& t : mesh.triangles) {
      std::array<Vec, 3> at, seen;
      for (std::size_t i = 0; i < 3; ++i) {
        at[i] = placed.point(mesh.points[std::size_t(t[i])]);
        seen[i] = {dot(at[i], right), dot(at[i], up), dot(at[i], back)};
        extent.add(seen[i]);
      }
      const Vec normal = cross(at[1] - at[0], at[2] - at[0]);
      const double size = length(normal);
      // The grey runs from 90 to 230, which fits a byte. The absolute value shades a triangle
      // alike whichever way its corners run, as after mirroring. Triangles without area have no
      // normal and are dropped.
      if (size > 0) triangles.push_back({seen, std::uint8_t(90 + 140 * std::abs(dot(normal, light)) / size)});
    }
  }
  void add(const Rep& shape, const Trf& placed) {
    for (const Node& n : shape.nodes) {
      if (!n.visible) continue;
      if (const auto* solid = std::get_if<SolidPtr>(&n.shape))
        for (int face = 0; face < (*solid)->faces(); ++face) add((*solid)->mesh(face, kSag), placed);
      if (const auto* mesh = std::get_if<std::shared_ptr<const Mesh>>(&n.shape)) add(**mesh, placed);
      // The inner placement applies first, then the outer one. A hidden node hides all that its
      // instance holds.
      if (const auto* inner = std::get_if<Instance>(&n.shape)) add(*inner->rep, placed * inner->trf);
    }
  }
};

}  // namespace

Image draw(const Rep& shape, int width, int height) {
  Scene scene;
  scene.add(shape, {});
  const std::size_t count = std::size_t(width) * std::size_t(height);
  Image image{width, height, std::vector<std::uint32_t>(count, 0xFFFFFF)};
  if (scene.extent.isEmpty()) return image;
  const Vec size = scene.extent.max - scene.extent.min, middle = scene.extent.middle();
  // The tighter direction decides, with a tenth left free: a view of 4 by 1 in 200 by 100 pixels
  // gets 0.9 * min(50, 100) = 45 pixels per unit. kNear avoids dividing by 0 when the shape is
  // seen as a line or point.
  const double scale = 0.9 * std::min(width / std::max(size.x, kNear), height / std::max(size.y, kNear));
  std::vector<double> nearest(count, -std::numeric_limits<double>::infinity());
  for (const Triangle& t : scene.triangles) {
    std::array<Vec, 3> p;  // in pixels
    for (std::size_t i = 0; i < 3; ++i)
      p[i] = {width / 2.0 + (t.corners[i].x - middle.x) * scale, height / 2.0 - (t.corners[i].y - middle.y) * scale,
              t.corners[i].z};
    const auto side = [](Vec a, Vec b, double x, double y) {
      return (b.x - a.x) * (y - a.y) - (b.y - a.y) * (x - a.x);
    };
    const double area = side(p[0], p[1], p[2].x, p[2].y);
    if (area == 0) continue;  // seen from its edge
    const auto [left, right] = std::minmax({p[0].x, p[1].x, p[2].x});
    const auto [top, bottom] = std::minmax({p[0].y, p[1].y, p[2].y});
    for (int y = std::max(0, int(top)); y <= std::min(height - 1, int(bottom)); ++y)
      for (int x = std::max(0, int(left)); x <= std::min(width - 1, int(right)); ++x) {
        // Weights of p[0] and p[1] at the middle of the pixel. Dividing by the signed area makes
        // them positive inside for either direction of the corners.
        const double u = side(p[1], p[2], x + 0.5, y + 0.5) / area, v = side(p[2], p[0], x + 0.5, y + 0.5) / area;
        if (u < 0 || v < 0 || u + v > 1) continue;
        const std::size_t pixel = std::size_t(y) * std::size_t(width) + std::size_t(x);
        const double depth = p[0].z * u + p[1].z * v + p[2].z * (1 - u - v);
        if (depth <= nearest[pixel]) continue;
        nearest[pixel] = depth;
        image.pixels[pixel] = t.grey * 0x010101u;
      }
  }
  return image;
}

}  // namespace Vantrel::Engine::geo
