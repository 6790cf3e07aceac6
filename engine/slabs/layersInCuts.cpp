// What a cut through a slab shows: its layers, and in floors the ribs of decks, which run along the span.
#include "engine/cuts/SolidCut.h"
#include "engine/families/FamilySymbol.h"
#include "engine/options/Stay.h"
#include "engine/slabs/Floor.h"
#include "engine/solids/make.h"

namespace Vantrel::Engine {

using geo::Vec, geo::Vec2;

geo::RepPtr Slab::getLayers(ElementId phase) const {
  const auto* type = document().find<HostObjAttr>(typeId);
  if (!type || type->layers.size() < 2 || getThickness() <= 0) return nullptr;
  auto rep = std::make_shared<geo::Rep>();
  try {
    for (const Layer& l : type->layers) {
      if (l.width <= 0) continue;
      const geo::SolidPtr solid = getLayerSolid(l.id);
      if (!solid) return nullptr;
      rep->nodes.push_back({.shape = solidLessCuts(*this, solid, seenAt(document(), phase)), .material = l.materialId});
    }
  } catch (const geo::GeometryError&) { return nullptr; }  // then it shows as a whole
  return rep;
}

namespace {

// The profile of a deck, side by side with itself. The concrete on it reaches down to its upper side, and under its
// lower side there is nothing.
class Ribs {
  static constexpr double kMost = 10000;  // more, and they are too fine to be seen
  static constexpr int kStretch = 16;     // cut at once: the work grows with the square of it
  std::vector<Vec2> upper_, lower_;       // sides of one profile, from left to right
  double width_ = 0;
  int count_ = 0;
  Vec corner_, across_, up_, along_;
  double length_ = 0, reach_ = 0;

  // Of an outline that runs counterclockwise.
  static std::vector<Vec2> sideOf(const std::vector<Vec2>& outline, bool upper) {
    const auto endAt = [&](double way) {
      std::size_t best = 0;
      for (std::size_t i = 1; i < outline.size(); ++i) {
        const double further = way * (outline[i].u - outline[best].u);
        const bool isBeyond = (outline[i].v > outline[best].v) == upper;
        if (further > geo::kNear || (further > -geo::kNear && isBeyond)) best = i;
      }
      return best;
    };
    const std::size_t left = endAt(-1), right = endAt(1), last = upper ? left : right;
    std::vector<Vec2> side;
    for (std::size_t i = upper ? right : left; i != last; i = (i + 1) % outline.size()) side.push_back(outline[i]);
    side.push_back(outline[last]);
    if (upper) std::reverse(side.begin(), side.end());
    return side;
  }

  // All that lies under that side of some ribs, or over it.
  geo::SolidPtr fill(const std::vector<Vec2>& side, int first, bool over) const {
    const int end = std::min(first + kStretch, count_);
    const double far = over ? reach_ : -reach_;
    std::vector<Vec2> ring{{first * width_, far}, {end * width_, far}};
    for (int rib = end - 1; rib >= first; --rib)
      for (std::size_t i = side.size(); i-- > 0;) {
        const Vec2 next{side[i].u + rib * width_, side[i].v};
        if (length(next - ring.back()) < geo::kNear) continue;
        if (const Vec2 a = ring.back() - ring[ring.size() - 2], b = next - ring.back();
            std::abs(a.u * b.v - a.v * b.u) < geo::kNear * length(b) && a.u * b.u + a.v * b.v > 0)
          ring.pop_back();  // it goes straight on
        ring.push_back(next);
      }
    if (over) std::reverse(ring.begin(), ring.end());
    std::vector<Vec> corners;
    for (const Vec2 p : ring) corners.push_back(corner_ + across_ * p.u + up_ * p.v);
    const std::array loop{geo::CurveLoop::polygon(corners)};
    return geo::extrude(loop, along_, length_);
  }

public:
  // On a plane that lies so deep under the floor's upper side.
  Ribs(std::vector<Vec2> outline, const geo::Frame& top, double depth, double span, const geo::Outline& floor) {
    Vec2 least = outline[0], most = least;
    for (const Vec2 p : outline) {
      least = {std::min(least.u, p.u), std::min(least.v, p.v)};
      most = {std::max(most.u, p.u), std::max(most.v, p.v)};
    }
    for (Vec2& p : outline) p = p - least;
    width_ = most.u - least.u;
    upper_ = sideOf(outline, true), lower_ = sideOf(outline, false);
    up_ = top.z();
    const double x = std::cos(span), y = std::sin(span);
    along_ = unit(Vec{x, y, -(up_.x * x + up_.y * y) / up_.z});
    across_ = cross(up_, along_);
    Vec2 from{1e300, 1e300}, to{-1e300, -1e300};
    for (int i = 0; i < 8; ++i) {
      const Vec p = Vec{(i & 1 ? floor.min : floor.max).x, (i & 2 ? floor.min : floor.max).y,
                        (i & 4 ? floor.min : floor.max).z} -
                    top.origin;
      from = {std::min(from.u, dot(p, across_)), std::min(from.v, dot(p, along_))};
      to = {std::max(to.u, dot(p, across_)), std::max(to.v, dot(p, along_))};
    }
    const double count = std::ceil((to.u - from.u) / width_ - geo::kNear);
    count_ = count <= kMost ? int(count) : 0;
    corner_ = top.origin - up_ * depth + across_ * from.u + along_ * (from.v - 1);
    length_ = to.v - from.v + 2;
    reach_ = depth + most.v - least.v + 1;
  }
  bool canBeSeen() const { return count_ > 0; }
  // What of a layer is concrete, and what is deck.
  void part(const geo::Solid& layer, FunctionRef<void(const geo::SolidPtr&)> concrete,
            FunctionRef<void(const geo::SolidPtr&)> deck) const {
    const bool isFlat = std::all_of(lower_.begin(), lower_.end(), [](Vec2 p) { return p.v < geo::kNear; });
    for (int first = 0; first < count_; first += kStretch) {
      concrete(combine(layer, std::array{fill(upper_, first, true)}, geo::Combine::intersect));
      const geo::SolidPtr filled = combine(layer, std::array{fill(upper_, first, false)}, geo::Combine::intersect);
      const bool isWhole = isFlat || filled->faces() == 0;
      deck(isWhole ? filled : combine(*filled, std::array{fill(lower_, first, false)}, geo::Combine::subtract));
    }
  }
};

std::optional<geo::Frame> upperSideOf(const geo::Solid& slab) {  // none: it is folded
  std::optional<geo::Frame> top;
  for (int face = 0; face < slab.faces(); ++face) {
    if (slab.origin(face).role != geo::Role::end) continue;
    const geo::Surface surface = slab.surface(face);
    const auto* plane = std::get_if<geo::Plane>(&surface);
    if (!plane || (top && !near(top->z(), plane->frame.z()))) return {};
    top = plane->frame;
  }
  return top;
}

}  // namespace

geo::RepPtr Floor::getLayers(ElementId phase) const {
  const auto* type = document().find<HostObjAttr>(typeId);
  if (!type || getThickness() <= 0) return nullptr;
  const Arr<Layer>& layers = type->layers;
  const auto profileOf = [&](const Layer& l) {
    const auto* profile = l.isDeck() ? document().find<FamilySymbol>(l.deckProfileId) : nullptr;
    return profile && profile->getProfileLoops().size() == 1 ? profile : nullptr;
  };
  const auto top = std::any_of(layers.begin(), layers.end(), profileOf) ? upperSideOf(*getSolid()) : std::nullopt;
  if (!top) return Parent::getLayers(phase);
  auto rep = std::make_shared<geo::Rep>();
  const auto add = [&](const geo::SolidPtr& solid, ElementId material) {
    if (solid && solid->faces() > 0) rep->nodes.push_back({.shape = solid, .material = material});
  };
  try {
    double depth = 0;
    for (int i = 0; i < layers.size(); ++i) {
      depth += layers[i].width;
      // A deck that merges with the layer above it takes its ribs out of that: then both are drawn together.
      const auto merges = [&](int deck) {
        return deck > 0 && deck < layers.size() && !layers[deck - 1].isDeck() && profileOf(layers[deck]) &&
               layers[deck].deckEmbedding == StructDeckEmbeddingType::MergeWithLayerAbove;
      };
      if (merges(i + 1)) continue;
      const FamilySymbol* profile = profileOf(layers[i]);
      const std::optional<Ribs> ribs = profile ? std::optional<Ribs>(std::in_place, profile->getProfile(), *top, depth,
                                                                     spanDirection, getSolid()->outline())
                                               : std::nullopt;
      for (int band = merges(i) ? i - 1 : i; band <= i; ++band) {
        if (layers[band].width <= 0) continue;
        const geo::SolidPtr whole = solidLessCuts(*this, getLayerSolid(layers[band].id), seenAt(document(), phase));
        const auto addConcrete = [&](const geo::SolidPtr& solid) {
          if (merges(i)) add(solid, layers[i - 1].materialId);
        };
        const auto addDeck = [&](const geo::SolidPtr& solid) { add(solid, layers[i].materialId); };
        if (ribs && ribs->canBeSeen()) ribs->part(*whole, addConcrete, addDeck);
        else add(whole, layers[band].materialId);
      }
    }
  } catch (const geo::GeometryError&) { return Parent::getLayers(phase); }
  return rep;
}

}  // namespace Vantrel::Engine
