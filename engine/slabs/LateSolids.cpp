/*
 * Adds up what the openings of each slab take from it, as areas of their sketches, so that a solid
 * need be made early only where they might leave nothing. The sums follow the openings through
 * changed and gone, both by way of forget. Slab::regenerate hands in slabs through add; hold then
 * builds the doubtful ones among those renewed since its last run, and check builds those that
 * have come in since its own.
 */
#include "engine/slabs/LateSolids.h"
#include "engine/document/FailureMessage.h"
#include "engine/openings/openings.h"
#include "engine/slabs/Slab.h"

namespace Vantrel::Engine {

static double areaOf(const Element& sketched) {
  double area = 0;
  for (const geo::Region& r : Sketch::of(sketched).getPlan().regions) area += geo::area(r);
  return area;
}

LateSolids::LateSolids(ADocument& document) : Holder(Turn::LateSolids, classOf<Opening>()), document_(document) {
  document.each<Opening>([&](const Opening& e) {
    try {
      changed(e);
    } catch (const std::exception&) {}  // it cannot be renewed itself
  });
}

void LateSolids::forget(ElementId opening) {
  const auto known = holes_.find(opening.get_IntegerValue());
  if (known == holes_.end()) return;
  const auto all = all_.find(known->second.slabId.get_IntegerValue());
  all->second.area -= known->second.area;
  // The count decides when the entry goes, as the area may keep a rounding error after the last
  // hole is taken off.
  if (--all->second.count == 0) all_.erase(all);
  holes_.erase(known);
}

void LateSolids::changed(const Element& e) {
  const auto& opening = static_cast<const Opening&>(e);
  // The old entry goes first, so an opening that changes twice, or gets another host, counts once.
  forget(e.id());
  const double area = areaOf(e) * (opening.acrossFace ? 2 : 1);  // it may take as much beyond a ridge
  Holes& all = all_[opening.hostId.get_IntegerValue()];
  ++all.count, all.area += area;
  holes_[e.id().get_IntegerValue()] = {opening.hostId, area};
}

bool LateSolids::hasHoles(const Slab& slab) const { return all_.contains(slab.id().get_IntegerValue()); }

void LateSolids::add(const Slab& slab) {
  renewed_.insert(slab.id());
  late_.insert(slab.id());
}

bool LateSolids::isSomethingLeft(const Slab& slab) const {
  constexpr double most = 0.9;
  const double area = areaOf(slab);  // also without holes: there is none where its lines cross
  const auto holes = all_.find(slab.id().get_IntegerValue());
  // Holes that overlap are counted twice, so the sum errs towards building: of a slab of 100,
  // holes of 85 leave something for certain, while with 95 only the solid can tell.
  return holes == all_.end() || holes->second.area < most * area;
}

std::vector<ElementId> LateSolids::hold(bool) {
  std::vector<ElementId> failed;
  for (const ElementId id : std::exchange(renewed_, {})) {
    const Slab* slab = document_.find<Slab>(id);
    try {
      if (slab && !isSomethingLeft(*slab)) slab->requireSolid();
    } catch (const std::exception&) { failed.push_back(id); }
  }
  return failed;
}

void LateSolids::check(ADocument& document) {
  for (const ElementId id : std::exchange(document.overview<LateSolids>().late_, {})) {
    const Slab* slab = document.find<Slab>(id);
    try {
      if (slab && slab->getThickness() > 0) slab->requireSolid();
    } catch (const geo::GeometryError&) {
      document.postFailure(
          FailureMessage(BuiltInFailures::SlabShapeFailures::SlabShapeEditFailedError).setFailingElement(id));
    } catch (const ElementFailure&) {}  // of an opening's sketch, which says so itself
  }
}

}  // namespace Vantrel::Engine
