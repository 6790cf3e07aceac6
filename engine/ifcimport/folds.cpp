// Floors and flat roofs whose corners somebody has lifted one by one. Measured upright, they are as thick everywhere.
#include <algorithm>
#include "engine/ifcfile/faces.h"
#include "engine/ifcimport/IFCImport.h"
#include "engine/ifcimport/slabs.h"
#include "engine/ifcplans/bulk.h"
#include "engine/slabs/SlabEditor.h"

namespace Vantrel::Engine {

using geo::Vec, geo::Vec2;

namespace {

// Faces that look up, and the corners between them.
class FoldedTop {
  std::map<std::array<double, 2>, double> corners_;  // and how high they are
  std::map<std::array<double, 4>, Vec> sides_;       // what looks out of the face on their left
  std::vector<std::array<Vec2, 2>> folds_;
  Outlines outline_{kExact, false};
  double area_ = 0;  // seen from above
public:
  void add(const IFCFace& face) {
    const Vec spread = areaVector(face), out = unit(spread);
    area_ += spread.z;
    outline_.add(face, {});
    for (const std::vector<Vec>& loop : face)
      for (const auto& [a, b] : sidesOf(loop)) {
        corners_[{a.x, a.y}] = a.z;
        if (const auto other = sides_.find({b.x, b.y, a.x, a.y}); other == sides_.end())
          sides_[{a.x, a.y, b.x, b.y}] = out;
        else if (length(cross(other->second, out)) > kExact) folds_.push_back({Vec2{a.x, a.y}, Vec2{b.x, b.y}});
      }
  }
  bool isFolded() const { return !folds_.empty(); }
  double area() const { return area_; }
  const auto& corners() const { return corners_; }
  const auto& folds() const { return folds_; }
  double usualHeight() const {  // at which most of its corners lie
    std::map<std::int64_t, std::pair<int, double>> heights;
    for (const auto& [at, z] : corners_) {
      auto& [count, height] = heights[std::llround(z / kRounded)];
      ++count, height = z;
    }
    return std::ranges::max_element(heights, {}, [](const auto& h) { return h.second.first; })->second.second;
  }
  std::vector<std::vector<geo::Curve>> outline() {
    std::vector<geo::Region> regions = outline_.regions().value_or(std::vector<geo::Region>());
    std::erase_if(regions, [](geo::Region& r) { return !simplify(r, kExact); });
    std::vector<std::vector<geo::Curve>> loops;
    geo::eachRing(regions, [&](const geo::Ring& ring) {
      std::vector<geo::Curve>& loop = loops.emplace_back();
      for (const auto& [a, b] : sidesOf(ring)) loop.push_back(geo::Curve::line({a.u, a.v, 0}, {b.u, b.v, 0}));
    });
    return loops;
  }
};

// Its tag; a new one where there is none. Below zero: it lies beside the slab.
int pointAt(const Slab& slab, Vec2 at) {
  const SlabEditor& now = SlabEditor::of(slab);
  for (const geo::FoldPoint& p : now.getPoints())
    if (length(p.at - at) < geo::kShortCurve) return p.tag;
  return now.addPoint(at);
}

}  // namespace

ElementId addFoldedSlab(IFCImport& in, const IFCAnyHandle& product, const IFCBody& body) {
  ADocument& document = in.document;
  constexpr std::size_t kMostCorners = 200;  // else it is ground
  constexpr double kUpright = 1e-3;
  if (body.faces.empty() || body.isCombined) return {};
  const std::vector<IFCFace> faces = outward(body.faces);
  FoldedTop top;
  for (const IFCFace& f : faces)
    if (const Vec spread = areaVector(f); spread.z > kUpright * length(spread)) top.add(f);
  if (!top.isFolded() || top.corners().size() > kMostCorners) return {};
  const double thickness = volumeOf(faces) / top.area(), height = top.usualHeight();
  const std::vector<std::vector<geo::Curve>> outline = top.outline();
  if (outline.empty() || thickness < geo::kShortCurve) return {};

  const Slab* slab = document.find<Slab>(addLevelSlab(in, product, outline, height - thickness, height));
  const bool isThick = slab && document.regenerate() == Err::None;  // a new type is not, before it is renewed
  if (!isThick || !SlabEditor::isApplicable(*slab)) return {};
  document.edit(*slab)->shape.isAwake = true;
  for (const auto& [at, z] : top.corners()) {
    const int tag = pointAt(*slab, {at[0], at[1]});
    if (tag < 0 || SlabEditor::of(*slab).setOffset(tag, z - height) != Err::None) return {};
  }
  const geo::Trf toSlab = geo::Trf::move({-faces[0][0][0].x, -faces[0][0][0].y, -height});
  const IFCBulk wanted = bulkOf(faces, toSlab);
  const auto isIt = [&] {
    const geo::RepPtr now = document.regenerate() == Err::None ? slab->getGeometry() : nullptr;
    return now && isAlike(bulkOf(*now, toSlab), wanted);
  };
  if (isIt()) return slab->id();
  for (const auto& [from, to] : top.folds())  // between four corners, it may be folded either way
    SlabEditor::of(*slab).addCrease(pointAt(*slab, from), pointAt(*slab, to));
  return isIt() ? slab->id() : ElementId();
}

}  // namespace Vantrel::Engine
