// A curved wall with openings is a flat one, rolled up. That is much sooner done than cutting each opening out of it.
#include "engine/solids/roll.h"
#include "engine/walls/solids/wallSolids.h"

namespace Vantrel::Engine {

using namespace geo;

namespace {

// The wall before it is rolled up. Openings go straight across the curved wall, so their jambs lie a little further
// apart on its outer side than on its inner one; in the flat wall they stand askew.
class FlatWall {
  // Where the outline turns: how far along the wall on its base line, its left side and its right one.
  struct Stop {
    double at, left, right;
  };
  const WallShape& wall_;
  int layer_;
  WallSides sides_;
  std::vector<Stop> stops_;
  std::vector<Region> holes_;
  std::vector<Skin> skins_{6};                    // of the wall's own faces, then those of the openings
  std::vector<std::pair<Origin, Frame>> planes_;  // of the openings' faces in the wall as it stands

  void addWay(Vec2 corner, std::vector<Vec>& way) const {
    const Stop& stop = *std::min_element(stops_.begin(), stops_.end(), [&](const Stop& a, const Stop& b) {
      return std::abs(a.at - corner.u) < std::abs(b.at - corner.u);
    });
    way.push_back({stop.left, sides_.left, corner.v});
    way.push_back({stop.right, sides_.right, corner.v});
  }
  void turnSkins(const Ring& ring) {  // into the planes of the flat solid
    for (const auto& [from, to, label] : labelledSidesOf(ring)) {
      std::vector<Vec> a, b;
      addWay(from, a), addWay(to, b);
      skins_[std::size_t(label)].frame = sweptBy(a[0], b[0], a[1] - a[0]);
    }
  }

public:
  FlatWall(const WallShape& wall, int layer) : wall_(wall), layer_(layer), sides_(sidesOf(wall, layer)) {
    for (const int face : {kBottom, kEndFace, kTop, kStartFace})
      skins_[std::size_t(face)].origin = originOf(face, layer);
  }

  // These are false where the wall has to be cut instead.
  bool addEnd(int end) {
    const EndCut& cut = wall_.ends[std::size_t(end)];
    if (cut.line.size() != 2) return false;
    const auto along = [&](double offset) { return wall_.line().unrolled(wall_.cornerAt(cut, offset)).v; };
    stops_.push_back({end ? wall_.length() : 0, along(sides_.left), along(sides_.right)});
    return true;
  }
  bool addOpening(const HostOpening& o) {
    const auto hole = uprightHoleOf(o);
    if (!hole) return false;
    const double radius = wall_.bend.radius, middle = (hole->from + hole->to) / 2, half = (hole->to - hole->from) / 2;
    const auto reach = [&](double offset) { return std::abs(radius) * std::asin(half / std::abs(radius - offset)); };
    const double left = reach(sides_.left), right = reach(sides_.right);
    if (std::isnan(left + right)) return false;
    stops_.push_back({hole->from, middle - left, middle - right});
    stops_.push_back({hole->to, middle + left, middle + right});
    const Frame front = frontOf(wall_, middle);
    Region region;
    for (std::size_t i = 0; i < 4; ++i) {
      const Vec2 from = o.boundary[i] - Vec2{middle, 0}, to = o.boundary[(i + 1) % 4] - Vec2{middle, 0};
      region.outer.push_back({o.boundary[i], int(skins_.size())});
      skins_.push_back({originOfSide(o, i, layer_), {}});
      planes_.emplace_back(skins_.back().origin, sweptBy(front.at(to), front.at(from), front.z()));
    }
    holes_.push_back(std::move(region));
    return true;
  }
  bool isInOrder() {  // no opening reaches into another one or a joint, on any side of the wall
    std::sort(stops_.begin(), stops_.end(), [](const Stop& a, const Stop& b) { return a.at < b.at; });
    for (std::size_t i = 1; i < stops_.size(); ++i) {
      const Stop &a = stops_[i - 1], &b = stops_[i];
      const double on = b.at - a.at, left = b.left - a.left, right = b.right - a.right;
      const bool isSame = on < kNear && std::abs(left) < kNear && std::abs(right) < kNear;
      if (!isSame && std::min({on, left, right}) < kShortCurve) return false;
    }
    return stops_[0].at == 0 && stops_.back().at == wall_.length();
  }

  SolidPtr draw() {  // null: the openings leave nothing
    const double length = wall_.length(), height = wall_.height;
    const Region whole{
        {{{0, 0}, kBottom}, {{length, 0}, kEndFace}, {{length, height}, kTop}, {{0, height}, kStartFace}}, {}};
    const std::vector<Region> regions = subtract(whole, holes_);
    if (regions.empty()) return nullptr;
    eachRing(regions, [&](const Ring& ring) { turnSkins(ring); });
    const Vec along{1, 0, 0}, up{0, 0, 1};
    return drawOut(regions, {originOf(wall_.sideFace(true), layer_), {{0, sides_.left, 0}, -along, up}},
                   {originOf(wall_.sideFace(false), layer_), {{0, sides_.right, 0}, along, up}}, skins_,
                   [&](Vec2 p, std::vector<Vec>& way) { addWay(p, way); });
  }
  Frame planeOf(const Origin& o) const {
    return std::find_if(planes_.begin(), planes_.end(), [&](const auto& p) { return p.first == o; })->second;
  }
};

}  // namespace

SolidPtr rolledSolid(const WallShape& w, int layer) {
  if (!w.bend.radius || w.ends[0].along.radius || w.ends[1].along.radius) return nullptr;
  FlatWall flatWall(w, layer);
  const bool isPlain = flatWall.addEnd(0) && flatWall.addEnd(1) &&
                       std::all_of(w.openings.begin(), w.openings.end(),
                                   [&](const HostOpening& o) { return flatWall.addOpening(o); }) &&
                       flatWall.isInOrder();
  const SolidPtr solid = isPlain ? flatWall.draw() : nullptr;
  if (!solid) return nullptr;
  const Vec2 spoke = unit(flat(w.from) - w.bend.center), way = aside(spoke) * (w.bend.radius < 0 ? -1 : 1);
  const Roll roll{{{w.bend.center.u, w.bend.center.v, w.from.z}, {spoke.u, spoke.v, 0}, {way.u, way.v, 0}},
                  w.bend.radius};
  return kernel::rolled(*solid, roll, *roundSolid(w, layer), [&](const Origin& o) { return flatWall.planeOf(o); });
}

}  // namespace Vantrel::Engine
