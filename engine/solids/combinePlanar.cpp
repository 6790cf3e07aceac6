#include "engine/solids/combinePlanar.h"
#include <map>
#include "engine/geometry/PlanGrid.h"
#include "engine/solids/sew.h"

// Each face is cut down to what the result keeps of it, and those pieces are sewn together. What has to be known for
// that is what the other solids fill right above and right below the face: two sections that differ only where faces of
// both lie in one plane.
namespace Vantrel::Engine::geo {
namespace {

enum Beside { above, below };

// What a solid fills beside a plane, as directed borders with the solid on their left.
class CrossSection {
  struct Border {
    Vec2 from, to;
  };
  std::vector<Border> borders_;

public:
  CrossSection(const Solid& solid, const Frame& plane, Beside side) {
    const Vec up = plane.z();
    std::vector<double> heights(solid.corners.size());
    for (std::size_t i = 0; i < heights.size(); ++i) {
      heights[i] = plane.height(solid.corners[i]);
      if (std::abs(heights[i]) <= kNear) heights[i] = 0;  // it lies in the plane
    }
    const auto isUp = [&](int corner) { return side == above ? heights[corner] > 0 : heights[corner] >= 0; };
    const auto crossing = [&](int edge) {  // the same for both faces at the edge
      const int a = solid.halves[2 * edge].from, b = solid.halves[2 * edge + 1].from;
      const Vec p = solid.corners[a], q = solid.corners[b];
      return plane.in(p + (q - p) * (heights[a] / (heights[a] - heights[b])));
    };
    std::vector<std::pair<double, Vec2>> marks;
    for (int f = 0; f < solid.faces(); ++f) {
      marks.clear();
      const Vec along = cross(up, std::get<Plane>(solid.surface(f)).frame.z());
      const Vec2 way{dot(along, plane.x), dot(along, plane.y)};
      for (const int first : solid.loops(f)) {
        int h = first;
        do {
          const int next = solid.halves[h].next;
          if (isUp(solid.halves[h].from) != isUp(solid.halves[next].from)) {
            const Vec2 p = crossing(h / 2);
            marks.emplace_back(dot(p, way), p);
          }
          h = next;
        } while (h != first);
      }
      if (marks.empty()) continue;
      if (length(way) < 1e-5) throw GeometryError("Two faces lie almost in one plane.");
      std::sort(marks.begin(), marks.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
      for (std::size_t i = 1; i < marks.size(); i += 2) borders_.push_back({marks[i - 1].second, marks[i].second});
    }
  }
  bool isEmpty() const { return borders_.empty(); }
  void addTo(Arrangement& plan, Arrangement::Shape shape) const {
    for (const Border& b : borders_) plan.add(b.from, b.to, 0, shape);
  }
};

bool touches(const Solid& solid, const Frame& plane) {  // some corner lies in it
  return std::any_of(solid.corners.begin(), solid.corners.end(),
                     [&](Vec p) { return std::abs(plane.height(p)) <= kNear; });
}

class Combination {
  std::vector<const Solid*> solids_;  // the first one, then the tools
  std::vector<Outline> boxes_;
  PlanGrid grid_;
  Combine how_;

  static Box2 footprint(const Outline& box) { return {{box.min.x, box.min.y}, {box.max.x, box.max.y}}; }

  // Of a face, what its solid's neighbours leave.
  std::vector<Region> left(const Region& face, const Frame& plane, const Outline& box, int own) const {
    Arrangement plan;
    plan.add(face, Arrangement::first);
    int times = 1;  // how often a piece has to be covered to stay
    bool isCut = false;
    const auto draw = [&](int solid, Beside side, Arrangement::Shape shape) {
      const CrossSection section(*solids_[std::size_t(solid)], plane, side);
      section.addTo(plan, shape);
      isCut |= !section.isEmpty();
    };
    const auto need = [&](int solid, Beside side) { draw(solid, side, Arrangement::first), ++times, isCut = true; };
    std::vector<int> others;
    grid_.eachNear(footprint(box), [&](int i) {
      if (i != own && boxes_[std::size_t(i)].intersects(box)) others.push_back(i);
    });
    std::sort(others.begin(), others.end());
    const bool isTool = own > 0 && how_ != Combine::unite;
    if (isTool) {  // it shows inside of the first solid alone
      if (others.empty() || others[0] != 0) return {};
      need(0, above);
      if (touches(*solids_[0], plane)) need(0, below);
    }
    if (own == 0 && how_ == Combine::intersect) {  // any of the tools will do
      for (const int i : others) draw(i, below, Arrangement::second);
      return plan.regions([](int inFace, int inTools) { return inFace > 0 && inTools > 0; });
    }
    for (const int i : others) {
      if (isTool && i == 0) continue;
      if (own == 0 && how_ == Combine::subtract) {
        draw(i, below, Arrangement::second);
        continue;
      }
      draw(i, above, Arrangement::second);
      if (i < own && touches(*solids_[std::size_t(i)], plane))
        draw(i, below, Arrangement::second);  // it has this piece
    }
    if (!isCut) return {face};
    return plan.regions([times](int covered, int taken) { return covered >= times && taken <= 0; });
  }

public:
  Combination(const Solid& first, std::span<const SolidPtr> tools, Combine how) : solids_{&first}, how_(how) {
    for (const SolidPtr& t : tools) solids_.push_back(t.get());
    // Where faces of several tools coincide, the one that comes first gives the name: whatever order they came in.
    std::stable_sort(solids_.begin() + 1, solids_.end(),
                     [](const Solid* a, const Solid* b) { return a->origins < b->origins; });
    for (const Solid* s : solids_) {
      boxes_.push_back(s->outline().grown(kNear));
      grid_.insert(int(boxes_.size()) - 1, footprint(boxes_.back()));
    }
  }

  std::vector<Patch> patches() const {
    std::vector<Patch> all;
    for (int s = 0; s < int(solids_.size()); ++s) {
      const Solid& solid = *solids_[std::size_t(s)];
      std::multimap<int, Origin> merged(solid.merged.begin(), solid.merged.end());
      for (int f = 0; f < solid.faces(); ++f) {
        Patch face{solid.origin(f), std::get<Plane>(solid.surface(f)).frame, {}, {}};
        for (auto [o, end] = merged.equal_range(f); o != end; ++o) face.others.push_back(o->second);
        Region whole;
        Outline box;
        for (const int first : solid.loops(f)) {
          Ring ring;
          for (const int h : solid.loop(first)) {
            const Vec p = solid.corners[std::size_t(solid.halves[std::size_t(h)].from)];
            box.add(p);
            ring.push_back({face.frame.in(p)});
          }
          if (whole.outer.empty()) whole.outer = std::move(ring);
          else whole.holes.push_back(std::move(ring));
        }
        for (Region& r : left(whole, face.frame, box.grown(kNear), s)) {
          face.region = std::move(r);
          all.push_back(s > 0 && how_ == Combine::subtract ? seenFromBehind(face) : face);
        }
      }
    }
    return all;
  }
};

std::vector<std::vector<Patch>> byPlanes(std::vector<Patch> patches) {
  const auto offset = [](const Patch& p) { return dot(p.frame.origin, p.frame.z()); };
  std::sort(patches.begin(), patches.end(), [&](const Patch& a, const Patch& b) {
    const double x = offset(a), y = offset(b);
    return x != y ? x < y : a.origin < b.origin;
  });
  std::vector<std::vector<Patch>> planes;
  std::size_t open = 0;  // planes before this one lie too far back
  for (Patch& p : patches) {
    while (open < planes.size() && offset(p) - offset(planes[open][0]) > 10 * kNear) ++open;
    const auto isSame = [&](const std::vector<Patch>& plane) {
      const Frame& f = plane[0].frame;
      const auto lies = [&](const Side& s) { return std::abs(f.height(p.frame.at(s.at))) <= kNear; };
      return dot(f.z(), p.frame.z()) > 0.5 && std::all_of(p.region.outer.begin(), p.region.outer.end(), lies);
    };
    const auto plane = std::find_if(planes.begin() + std::ptrdiff_t(open), planes.end(), isSame);
    if (plane == planes.end()) planes.push_back({std::move(p)});
    else plane->push_back(std::move(p));
  }
  return planes;
}

// Which pieces, by their numbers, each of these regions is made of. Sides are labelled with the pieces that they come
// from.
std::vector<std::vector<std::size_t>> partsOf(const std::vector<Region>& regions, const std::vector<Patch>& pieces) {
  std::vector<std::vector<std::size_t>> parts(regions.size());
  std::vector<bool> isKnown(pieces.size());
  for (std::size_t r = 0; r < regions.size(); ++r)
    eachRing(regions[r], [&](const Ring& ring) {
      for (const Side& s : ring) parts[r].push_back(std::size_t(s.label)), isKnown[std::size_t(s.label)] = true;
    });
  const Frame& frame = pieces[0].frame;
  for (std::size_t i = 0; i < pieces.size(); ++i)  // those that others surround
    for (std::size_t r = 0; !isKnown[i] && r < regions.size(); ++r)
      if (contains(regions[r], frame.in(pieces[i].frame.at(pieces[i].region.outer[0].at))))
        parts[r].push_back(i), isKnown[i] = true;
  return parts;
}

// A region in the plane of the first piece. It takes its name and its own plane from the first of its origins.
Patch patchOf(Region region, const std::vector<std::size_t>& parts, const std::vector<Patch>& pieces) {
  std::vector<Origin> origins;
  for (const std::size_t i : parts) {
    origins.push_back(pieces[i].origin);
    origins.insert(origins.end(), pieces[i].others.begin(), pieces[i].others.end());
  }
  std::sort(origins.begin(), origins.end());
  origins.erase(std::unique(origins.begin(), origins.end()), origins.end());
  const auto first = std::find_if(parts.begin(), parts.end(),
                                  [&](std::size_t i) { return pieces[i].origin == origins[0]; });
  const Frame &drawn = pieces[0].frame, &own = first == parts.end() ? drawn : pieces[*first].frame;
  eachRing(region, [&](Ring& ring) {
    for (Side& s : ring) s.at = own.in(drawn.at(s.at));
  });
  return {origins[0], own, std::move(region), {origins.begin() + 1, origins.end()}};
}

// Pieces of one plane that lie side by side become one, which comes from all of them.
std::vector<Patch> joined(std::vector<Patch> patches) {
  std::vector<Patch> out;
  for (std::vector<Patch>& plane : byPlanes(std::move(patches))) {
    if (plane.size() == 1) {
      out.push_back(std::move(plane[0]));
      continue;
    }
    Arrangement plan;
    for (std::size_t i = 0; i < plane.size(); ++i)
      eachRing(plane[i].region, [&](Ring ring) {
        for (Side& s : ring) s = {plane[0].frame.in(plane[i].frame.at(s.at)), int(i)};
        plan.add(ring, Arrangement::first);
      });
    std::vector<Region> regions = plan.regions([](int n, int) { return n > 0; });
    const std::vector<std::vector<std::size_t>> parts = partsOf(regions, plane);
    for (std::size_t r = 0; r < regions.size(); ++r) out.push_back(patchOf(std::move(regions[r]), parts[r], plane));
  }
  return out;
}

}  // namespace

SolidPtr combinePlanar(const Solid& solid, std::span<const SolidPtr> tools, Combine how) {
  std::vector<Patch> patches = Combination(solid, tools, how).patches();
  return sew(how == Combine::unite ? joined(std::move(patches)) : patches);
}

}  // namespace Vantrel::Engine::geo
