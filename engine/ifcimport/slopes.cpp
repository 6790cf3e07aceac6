// Floors and ceilings that lean, between two parallel planes: ramps, terraces, what lies under a roof.
#include <algorithm>
#include "engine/datums/Level.h"
#include "engine/ifcfile/faces.h"
#include "engine/ifcimport/IFCImport.h"
#include "engine/ifcimport/slabs.h"
#include "engine/slabs/Floor.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Vec;

// Its outline is that of its middle, and its sides stand upright: many are cut off square to their slope.
ElementId addSlopedSlab(IFCImport& in, const IFCAnyHandle& product, const IFCBody& body) {
  ADocument& document = in.document;
  constexpr double kSteepest = 1.2, kFlattest = 1e-4;  // from the horizontal
  if (body.faces.empty() || body.isCombined) return {};
  const double volume = volumeOf(body.faces);
  const Vec largest = std::copysign(1.0, volume) *
                      areaVector(*std::ranges::max_element(body.faces, {}, [&](const IFCFace& f) {
                        return std::copysign(1.0, volume) * areaVector(f).z;
                      }));
  if (!(largest.z > 0)) return {};
  const Vec out = unit(largest);
  const double slope = std::atan2(std::hypot(out.x, out.y), out.z);
  if (slope > kSteepest || slope < kFlattest) return {};
  double low = INFINITY, high = -INFINITY;
  for (const Vec p : body.points) low = std::min(low, dot(p, out)), high = std::max(high, dot(p, out));
  const double thickness = high - low;
  if (thickness * thickness > length(largest)) return {};  // it is a block, or a beam

  const geo::Frame middle = geo::Frame::onNormal(out * (low + thickness * 0.5001), out);  // not between two layers
  std::vector<geo::Region> regions = in.from.getSection(product, middle);
  std::erase_if(regions, [](geo::Region& r) { return !simplify(r, kExact); });
  const Vec uphill = unit(Vec{-out.x, -out.y, 0});
  std::vector<std::vector<Vec>> loops;
  Vec foot;
  double begin = INFINITY, end = -INFINITY;  // uphill
  geo::eachRing(regions, [&](const geo::Ring& ring) {
    std::vector<Vec>& loop = loops.emplace_back();
    for (const geo::Side& s : ring) {
      const Vec p = middle.at(s.at);
      loop.push_back({p.x, p.y, 0});
      const double along = dot(loop.back(), uphill);
      if (along < begin) begin = along, foot = loop.back();
      end = std::max(end, along);
    }
  });
  if (loops.empty()) return {};
  const double top = (high - dot(foot, out)) / out.z;  // there
  const Level& level = in.levelOf(product, top);
  const Vec up{0, 0, level.elevation};
  std::vector<Curve> outline;
  for (const std::vector<Vec>& loop : loops)
    for (const auto& [from, to] : sidesOf(loop)) outline.push_back(Curve::line(from + up, to + up));
  ElementId made;
  if (in.from.file.isA(product, "IfcCovering")) {
    made = addCeiling(document, outline, in.types.layered(classOf<CeilingAttributes>(), product, thickness, "Ceiling"),
                      level, top);
  } else {
    const auto& type = in.types.layered(classOf<FloorAttributes>(), product, thickness, "Floor");
    made = Floor::create(document, outline, static_cast<const FloorAttributes&>(type), level.id(),
                         top - level.elevation, false);
  }
  const auto& slab = document.at<CeilingAndFloor>(made);
  slab.drawSlopeArrow(Curve::line(foot + up, foot + uphill * (end - begin) + up), slope);
  document.regenerate();
  const bool isSame = std::abs(slab.getVolume() - std::abs(volume)) < 0.01 * std::abs(volume);
  return isSame ? made : ElementId();  // else its sides lean, or it has steps
}

}  // namespace Vantrel::Engine
