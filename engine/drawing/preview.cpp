#include "engine/drawing/preview.h"
#include "engine/drawing/shade.h"

namespace Vantrel::Engine {

static void addPatches(Filled<Patch>& all, const geo::Rep& shape, const Look& look) {
  constexpr std::uint32_t grey = 0xE0E0E0;
  const auto add = [&](const geo::Mesh& mesh, const geo::Trf& placed) {
    for (const auto& [a, b, c] : mesh.triangles) {
      const auto see = [&](int corner) { return look.see(placed.point(mesh.points[std::size_t(corner)])); };
      all.push_back({{see(a), see(placed.mirrors() ? c : b), see(placed.mirrors() ? b : c)}, grey});
    }
  };
  eachPiece(shape, {geo::DetailLevels::Fine}, [&](const geo::Node& n, const geo::Trf& placed) {
    if (const auto* solid = std::get_if<geo::SolidPtr>(&n.shape))
      for (int face = 0; face < (*solid)->faces(); ++face) add((*solid)->mesh(face, geo::kSag), placed);
    if (const auto* mesh = std::get_if<std::shared_ptr<const geo::Mesh>>(&n.shape)) add(**mesh, placed);
  });
}

geo::Image drawPreview(const geo::Rep& shape, int width, int height) {
  Look look;
  look.plane = geo::Frame::onNormal({}, {1, -1.6, 1});
  Filled<Patch> patches;
  addPatches(patches, shape, look);
  geo::Outline around;
  for (const Patch& p : patches)
    for (const geo::Vec corner : p.corners) around.add(corner);
  if (around.isEmpty()) around.add({});
  const geo::Vec size = around.max - around.min, middle = (around.min + around.max) / 2;
  const double pixel = std::max({size.x / width, size.y / height, geo::kNear}) / 0.9;
  const geo::Vec2 half{pixel * width / 2, pixel * height / 2};
  look.min = geo::Vec2{middle.x, middle.y} - half, look.max = geo::Vec2{middle.x, middle.y} + half;
  const Light light{.sun = geo::unit({0.4, -1, 1.4}), .shadows = false};
  geo::Image image = shade(std::move(patches), look, &light, width, height);
  for (std::uint32_t& p : image.pixels)
    if (p >> 24) p = 0xFFFFFF;  // nothing is there
  return image;
}

}  // namespace Vantrel::Engine
