/*
 * Sorts glazing into planes. A panel that fits no plane so far begins one, the widest first, and
 * bars then join the planes they stand on. Bars left over make planes of their own where they run
 * two ways. Planes point into the given parts, so these must outlive them and stay where they are.
 */
#include "engine/ifcplans/GlassPlane.h"
#include <algorithm>
#include "engine/ifcfile/faces.h"

namespace Vantrel::Engine {

using geo::Vec;

static constexpr double kSamePlane = 0.02;

// Takes unit vectors. Opposite ones are alike, so both faces of a pane give one direction; the
// limit is about 0.8 degrees.
static bool runAlike(Vec a, Vec b) { return std::abs(std::abs(dot(a, b)) - 1) < 1e-4; }

double GlassPlane::distanceTo(const IFCBody& body) const {
  Interval across;
  for (const Vec p : body.points) across.add(dot(p - middle, out));
  return std::abs(across.middle());
}

static Vec middleOf(const IFCBody& body, Vec out) {  // as far out as half of it
  const geo::Outline box = body.box();
  Interval across;
  for (const Vec p : body.points) across.add(dot(p, out));
  const Vec middle = (box.min + box.max) / 2;
  // The box follows the axes of the model, so its middle can be off in a tilted body. This
  // corrects it along out, which must have length 1.
  return middle + out * (across.middle() - dot(middle, out));
}

// The widest first: what is narrower than thick has larger faces that look elsewhere.
std::vector<GlassPlane> GlassPlane::among(const std::vector<CurtainPart>& parts) {
  struct Panel {
    const CurtainPart* part;
    Vec spread;  // of its largest face
  };
  std::vector<Panel> panels;
  for (const CurtainPart& part : parts) {
    if (!part.isFlat() || part.body.faces.empty()) continue;
    const auto sizeOf = [](const IFCFace& f) { return length(areaVector(f)); };
    const Vec spread = areaVector(*std::ranges::max_element(part.body.faces, {}, sizeOf));
    if (length(spread) > geo::kNear) panels.push_back({&part, spread});
  }
  // Panels go before walls, then by area in tenths: 1.98 and 2.04 both count as 20 and keep their
  // order.
  std::ranges::stable_sort(panels, std::greater(), [](const Panel& p) {
    return std::pair(p.part->kind == CurtainPart::Panel, std::llround(10 * length(p.spread)));
  });
  std::vector<GlassPlane> planes;
  for (const auto& [part, spread] : panels) {
    GlassPlane* own = nullptr;
    double least = kSamePlane;
    if (part->kind == CurtainPart::Wall) {  // another one in the same place can have taken a side of it
      Interval across;
      for (const Vec p : part->body.points) across.add(dot(p, unit(spread)));
      least = std::max(least, across.size());
    }
    // The nearest plane wins, as least shrinks with each hit. Any face that runs alike will do,
    // not just the largest.
    for (GlassPlane& plane : planes) {
      const auto runsAlong = [&](const IFCFace& f) {
        const Vec side = areaVector(f);
        return length(side) > geo::kNear && runAlike(unit(side), plane.out);
      };
      if (const double away = plane.distanceTo(part->body);
          away < least && std::ranges::any_of(part->body.faces, runsAlong))
        own = &plane, least = away;
    }
    // A new plane can move the others in memory, so own is not kept beyond this round.
    if (!own) own = &planes.emplace_back(GlassPlane{unit(spread), middleOf(part->body, unit(spread))});
    own->panels.push_back(part);
  }
  return planes;
}

// --- bars

namespace {

struct BarShape {
  const CurtainPart* part;
  Vec along;                 // its longest edge
  std::vector<Vec> sides{};  // what looks out of those that run along it; of a stump, out of all
  double thickest = 0;
  bool isStump = false;  // it may be wider than long
  explicit BarShape(const CurtainPart& bar) : part(&bar), along(longestEdgeOf(bar.body.faces)) {
    if (length(along) < geo::kShortCurve) return;
    const double size = length(along);
    along = along / size;
    std::vector<Vec> ends;
    for (const IFCFace& f : bar.body.faces) {
      const Vec spread = areaVector(f);
      if (length(spread) < geo::kNear) continue;
      // Directions are kept, not faces: a square bar with straight ends has two sides and one end.
      std::vector<Vec>& like = std::abs(dot(unit(spread), along)) > 0.1 ? ends : sides;
      const auto isKnown = [&](Vec side) { return runAlike(side, unit(spread)); };
      if (std::ranges::none_of(like, isKnown)) like.push_back(unit(spread));
    }
    for (const Vec side : sides) {
      Interval across;
      for (const Vec p : bar.body.points) across.add(dot(p, side));
      thickest = std::max(thickest, across.size());
    }
    // A bar 0.12 long and 0.05 thick is a stump, as 0.12 is less than 0.15. Its longest edge may
    // not be its way, so its ends count as sides too.
    isStump = size < 3 * thickest;
    if (isStump) sides.insert(sides.end(), ends.begin(), ends.end());
  }
};

}  // namespace

// False: it lies on none of them.
static bool putOnPlane(const BarShape& bar, std::vector<GlassPlane>& planes) {
  GlassPlane* own = nullptr;
  // A bar may be off the glass by less than its own thickness.
  double least = bar.thickest;
  for (GlassPlane& p : planes)
    if (const double away = p.distanceTo(bar.part->body);
        away < least && std::ranges::any_of(bar.sides, [&](Vec side) { return runAlike(side, p.out); }))
      own = &p, least = away;
  if (own) own->bars.push_back(bar.part);
  return own;
}

std::vector<GlassPlane> GlassPlane::withBars(const std::vector<CurtainPart>& parts) {
  std::vector<GlassPlane> planes = among(parts), others;
  std::vector<BarShape> left, stumps;
  for (const CurtainPart& part : parts) {
    if (part.kind != CurtainPart::Bar || part.body.points.empty()) continue;
    if (const BarShape bar(part); !putOnPlane(bar, planes)) (bar.isStump ? stumps : left).push_back(bar);
  }
  // A bar goes into one candidate for each direction of its sides; ways then lets only one plane
  // keep it.
  for (const BarShape& bar : left)
    for (const Vec side : bar.sides) {
      const auto same = std::ranges::find_if(others, [&](const GlassPlane& p) {
        return runAlike(p.out, side) && p.distanceTo(bar.part->body) < kSamePlane;
      });
      (same == others.end() ? others.emplace_back(GlassPlane{side, middleOf(bar.part->body, side)}) : *same)
          .bars.push_back(bar.part);
    }
  std::map<const CurtainPart*, Vec> ways;
  for (const BarShape& bar : left) ways[bar.part] = bar.along;
  std::ranges::stable_sort(others, std::greater(), [](const GlassPlane& p) { return p.bars.size(); });
  for (GlassPlane& p : others) {
    // Bars that a larger plane has taken are gone from ways. If none is left, p.bars[0] is not
    // read.
    std::erase_if(p.bars, [&](const CurtainPart* bar) { return !ways.contains(bar); });
    const auto runsOtherwise = [&](const CurtainPart* bar) { return !runAlike(ways[bar], ways[p.bars[0]]); };
    if (!std::ranges::any_of(p.bars, runsOtherwise)) continue;
    for (const CurtainPart* const bar : p.bars) ways.erase(bar);
    planes.push_back(std::move(p));
  }
  // Last, so that stumps can join planes made of bars, too. One that fits none is dropped.
  for (const BarShape& bar : stumps) putOnPlane(bar, planes);
  return planes;
}

}  // namespace Vantrel::Engine
