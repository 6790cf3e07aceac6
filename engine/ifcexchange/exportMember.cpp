// Beams and columns through which something leads, as a duct does. Such a hole is a thing of its own: in a body that
// has holes already, nobody would know the profile again.
#include "engine/cuts/SolidCut.h"
#include "engine/families/FamilyInstance.h"
#include "engine/ifcexchange/exportElement.h"
#include "engine/openings/openings.h"
#include "engine/sketches/Sketch.h"
#include "engine/solids/extent.h"
#include "engine/solids/make.h"

namespace Vantrel::Engine {

using geo::SolidPtr, geo::Vec;

struct HoleInMember {
  ElementId id;
  std::vector<SolidPtr> solids{};  // one for each outline of its sketch
};

// So deep that it comes out on the other side. None: it leaves an island, and no single outline says so.
static std::optional<HoleInMember> holeThrough(const geo::Rep& member, const FrameOpening& opening) {
  const SketchPlan plan = Sketch::of(opening).getPlan();
  const Vec way = plan.plane.z();
  constexpr double kMore = 0.1;
  geo::Extent reach;
  reach.add(member, *geo::Trf{plan.plane.x, plan.plane.y, way, plan.plane.origin}.inverse());
  const double low = reach.min.z - kMore, high = reach.max.z + kMore;
  HoleInMember hole{opening.id()};
  for (const std::vector<geo::CurveLoop>& profile : plan.profiles) {
    if (profile.size() != 1) return {};
    hole.solids.push_back(extrude(std::array{profile[0].transformed(geo::Trf::move(way * low))}, way, high - low));
  }
  return hole;
}

// None: others cut it, too, and it goes out as it is.
static std::vector<HoleInMember> holesIn(const FamilyInstance& member, const geo::RepPtr& whole) try {
  std::vector<HoleInMember> all;
  for (const ElementId cutter : cuttersOf(member)) {
    const auto* opening = member.document().find<FrameOpening>(cutter);
    std::optional<HoleInMember> hole = opening && whole ? holeThrough(*whole, *opening) : std::nullopt;
    if (!hole) return {};
    all.push_back(std::move(*hole));
  }
  return all;
} catch (const geo::GeometryError&) { return {}; }

IFCHandles exportMember(ExporterIFC& exporter, const FamilyInstance& member, const IFCKind& kind) {
  geo::RepPtr whole;
  if (!cuttersOf(member).empty() && spansOf(exporter, member).size() == 1)
    whileUncut(member, [&] { whole = member.getGeometry(); });
  const std::vector<HoleInMember> holes = holesIn(member, whole);
  const IFCHandles products = exportPlain(exporter, member, kind, holes.empty() ? nullptr : whole);
  if (products.empty()) return products;
  const IFCAnyHandle placement = exporter.file().getHandle(products[0], "ObjectPlacement");
  for (const HoleInMember& hole : holes)
    for (std::size_t i = 0; i < hole.solids.size(); ++i) {
      BodyItems body;
      addSolid(exporter, body, *hole.solids[i]->transformed(*member.getTrf().inverse()), {});
      addOpening(exporter, products[0], placement, body, hole.id, i ? "outline " + std::to_string(i + 1) : "");
    }
  return products;
}

}  // namespace Vantrel::Engine
