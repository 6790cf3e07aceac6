/*
 * Finds out which bodies of a large scene are wholly hidden in a view, so that they need not be
 * drawn. The constructor puts a box around each body as seen, lays the large flat faces of big
 * bodies into a foreground of cells, and then asks that foreground about each box. Doubt counts as
 * seen: a box may be larger than its body, and bodies without a usable box stay in.
 */
#include "engine/drawing/seenBodies.h"
#include "foundation/inParallel.h"

namespace Vantrel::Engine {

using geo::Vec;

template<class F> static void eachCorner(const Scene::Body& body, F f) {  // of the box around it, as it stands
  geo::Outline own;
  if (body.solid) own = body.solid->outline();
  else
    for (const Vec p : body.triangles->points) own.add(p);
  // The bits of the number choose the sides: corner 5 is max x, min y, max z. The box is taken
  // before placing, so around a turned body the outcome can be larger than needed. An empty one
  // calls nothing.
  for (int corner = 0; corner < 8 && !own.isEmpty(); ++corner)
    f(body.placed.point(
        {corner & 1 ? own.max.x : own.min.x, corner & 2 ? own.max.y : own.min.y, corner & 4 ? own.max.z : own.min.z}));
}
geo::Outline outlineOf(const Scene::Body& body) {
  geo::Outline box;
  eachCorner(body, [&](Vec p) { box.add(p); });
  return box;
}

// A box around it in the picture. Empty: it reaches behind the eye.
static geo::Outline boxOf(const Scene::Body& body, const Look& look) {
  geo::Outline seen;
  bool isBehind = false;
  eachCorner(body, [&](Vec p) {
    // One corner at or behind the eye is enough, since such a point has no proper place in the
    // picture.
    isBehind |= look.eye && look.plane.height(p) > *look.eye - geo::kShortCurve;
    seen.add(look.see(p));
  });
  return isBehind ? geo::Outline() : seen;
}

// Its border are the sides that no two triangles share.
static LargeFace faceOf(const geo::Mesh& mesh, const geo::Trf& placed, const Look& look, bool turned) {
  std::vector<Vec> seen;
  for (const Vec p : mesh.points) seen.push_back(look.see(placed.point(p)));
  const auto at = [&](int i) { return seen[std::size_t(i)]; };
  LargeFace face;
  std::vector<std::array<int, 2>> sides;
  for (const auto& [a, b, c] : mesh.triangles) {
    face.triangles.push_back({at(a), at(turned ? c : b), at(turned ? b : c)});
    sides.insert(sides.end(), {{a, b}, {b, c}, {c, a}});
  }
  std::sort(sides.begin(), sides.end());
  // Neighbours that turn alike run along their common side in opposite directions. Triangles 0 1 2
  // and 0 2 3 have 2-0 and 0-2, which cancel; 0-1, 1-2, 2-3 and 3-0 remain.
  for (const auto& [a, b] : sides)
    if (!std::binary_search(sides.begin(), sides.end(), std::array{b, a})) face.border.push_back({at(a), at(b)});
  return face;
}

// Whether the viewer sees it from outside.
static bool looksBack(const Scene::Body& body, const geo::Frame& face, const Look& look, bool turned) {
  const auto see = [&](Vec p) { return look.see(body.placed.point(p)); };
  // The normal comes from the axes as they are seen, so it includes placing and view. Faces seen
  // nearly edge-on fail the test as well.
  const Vec origin = see(face.origin),
            normal = cross(see(face.origin + face.x) - origin, see(face.origin + face.y) - origin);
  return (turned ? -normal.z : normal.z) > Foreground::kSteepest * length(normal);
}

// All of its large faces that hide what lies behind them.
template<class F>
static void eachLargeFace(const Scene& scene, const Scene::Body& body, const Look& from, double least, F found) {
  // Two mirrorings cancel each other, so only one of them alone turns the triangles round.
  const bool turned = from.mirrored != body.placed.mirrors();
  for (int f = 0; f < body.faces(); ++f) {
    const geo::Surface surface = body.solid->surface(f);
    const auto* plane = std::get_if<geo::Plane>(&surface);
    if (!plane || !(from.cuts || scene.finishOf(body, f).isSolid())) continue;
    if (!from.eye && !looksBack(body, plane->frame, from, turned)) continue;
    const LargeFace face = faceOf(body.mesh(f), body.placed, from, turned);
    geo::Outline box;
    for (const auto& triangle : face.triangles)
      for (const Vec p : triangle) box.add(p);
    // In a view that cuts, a face that reaches above height 0 of the view hides nothing.
    if (std::min(box.max.x - box.min.x, box.max.y - box.min.y) > least && !(from.cuts && box.max.z > 0)) found(face);
  }
}

SeenBodies::SeenBodies(const Scene& scene, const Look& from) : look(from), areSeen(scene.bodies.size(), true) {
  constexpr double kMostCells = 1e6, kCellsOfBody = 16, kLarge = 3;  // cells along a large face
  constexpr std::size_t kMany = 5000;                                // to draw fewer is as fast
  const std::size_t n = scene.bodies.size();
  // All bodies begin as seen, so each early return leaves everything to be drawn.
  if (n < kMany) return;
  std::vector<geo::Outline> boxes(n);
  inParallel(n, [&] { return [&](std::size_t i) { boxes[i] = boxOf(scene.bodies[i], from); }; });
  geo::Outline all;
  for (const geo::Outline& box : boxes)
    if (!box.isEmpty()) all.add(box.min), all.add(box.max);
  if (all.isEmpty()) return;
  // Cells are square. For 5000 bodies in a view of 200 by 100 feet there are 80000 of them, each
  // 0.5 feet wide, and a large face must then exceed 1.5 feet both ways.
  const double cell = std::sqrt((all.max.x - all.min.x) * (all.max.y - all.min.y) /
                                std::min(kMostCells, kCellsOfBody * double(n)));
  if (!(cell > geo::kShortCurve)) return;

  std::vector<geo::Outline> large;
  std::vector<std::size_t> theirs;
  for (std::size_t i = 0; i < n; ++i) {
    const Vec size = boxes[i].max - boxes[i].min;
    const Scene::Body& body = scene.bodies[i];
    if (!body.seen || body.goes || !body.solid || !(std::min(size.x, size.y) > kLarge * cell)) continue;
    large.push_back(boxes[i]);
    theirs.push_back(i);
  }
  // The foremost first: then most of the others are found to be hidden, and need not be cut into triangles.
  std::sort(theirs.begin(), theirs.end(), [&](std::size_t a, std::size_t b) {
    // The index settles ties, so the order is the same each time.
    return std::pair(-boxes[a].max.z, a) < std::pair(-boxes[b].max.z, b);
  });
  foreground = Foreground(large, all, cell);
  inParallel(
      theirs.size(),
      [&] {
        // Each worker keeps one buffer of cells for all its bodies instead of making a new one for
        // each face.
        return [&, cells = std::vector<char>()](std::size_t i) mutable {
          if (foreground.hides(boxes[theirs[i]])) return;
          eachLargeFace(scene, scene.bodies[theirs[i]], from, kLarge * cell,
                        [&](const LargeFace& face) { foreground.lay(face, cells); });
        };
      },
      8);
  // Must wait until all faces are laid, since a body asked earlier might miss one that hides it.
  inParallel(n, [&] { return [&](std::size_t i) { areSeen[i] = boxes[i].isEmpty() || !foreground.hides(boxes[i]); }; });
}

}  // namespace Vantrel::Engine
