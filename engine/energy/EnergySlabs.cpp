#include "engine/energy/EnergySlabs.h"
#include "engine/curtains/CGDriver.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/hosts/Insert.h"
#include "engine/openings/openings.h"
#include "engine/options/isBuilt.h"
#include "engine/walls/WallLine.h"

namespace Vantrel::Engine {

using geo::SolidPtr, geo::Vec;

bool standsIn(const ModelPlace& place, const Element& e, ElementId phaseId) {
  return place.link ? ModelPlace::stands(e) : isBuilt(e, phaseId);
}

EnergySlabs::EnergySlabs(const std::vector<ModelPlace>& places, ElementId phaseId) : phaseId_(phaseId) {
  for (const ModelPlace& place : places)
    place.model->each<Slab>([&](const Slab& e) {
      if (!e.boundsRooms || !standsIn(place, e, phaseId)) return;
      const RoomSlab slab{&e, place, place.link ? Standpoint() : Standpoint{phaseId}};
      const bool isGlass = !CGDriver::gridsOf(e).empty();
      const std::vector<SolidPtr> solids = slab.getSolids();
      for (const SolidPtr& solid : solids) {
        piecesGrid_.insert(int(pieces_.size()), solid->outline().grown(geo::kSag));
        if (isGlass) addGlass(slab, place, *solid);
        pieces_.push_back({slab, solid});
      }
      if (!isGlass) addHolesIn(slab, solids, place);
    });
}

// --- holes

void EnergySlabs::addHole(const Element& element, const ModelPlace& place, std::vector<Vec> corners) {
  geo::Outline box;
  for (const Vec p : corners) box.add(p);
  if (box.isEmpty()) return;
  box.min.z -= kThickestSlab, box.max.z += kThickestSlab;
  holesGrid_.insert(int(holes_.size()), box);
  holes_.push_back({&element, &place, std::move(corners), box});
}
// Between which heights it lies at a point, which may be the corner of a hole.
static geo::Heights heightsIn(const geo::Solid& solid, Vec2 at) {
  const auto [min, max] = solid.outline();
  const geo::Curve way = geo::Curve::line({at.u, at.v, min.z - 1}, {at.u, at.v, max.z + 1});
  geo::Heights heights;
  for (int face = 0; face < solid.faces(); ++face)
    for (const geo::Hit& hit : solid.hits(face, way))
      if (solid.where(face, hit.uv).at != geo::Place::outside) heights.add({hit.point.z, hit.point.z});
  return heights;
}
void EnergySlabs::addHolesIn(const RoomSlab& slab, std::span<const SolidPtr> solids, const ModelPlace& place) {
  const geo::Outline reach = slab.getBox();
  const auto add = [&](const Element& element, std::vector<Vec> corners) {
    for (Vec& p : corners) {
      p = place.trf.point(p);
      geo::Heights own;
      for (const SolidPtr& solid : solids) own.add(heightsIn(*solid, flat(p)));
      if (!(own.low <= own.high)) own = {reach.min.z, reach.max.z};
      p.z = (own.low + own.high) / 2;
    }
    addHole(element, place, std::move(corners));
  };
  for (const Element* e : slab.slab->getOpenings()) {
    if (!standsIn(place, *e, phaseId_)) continue;
    std::vector<Vec> corners;
    for (const geo::Curve& side : static_cast<const OpeningBase*>(e)->getBoundary()) {
      const std::vector<Vec> points = side.tessellate(kFlat);
      corners.insert(corners.end(), points.begin(), points.end() - 1);
    }
    add(*e, std::move(corners));
  }
  for (const Insert* insert : place.model->users<&Insert::hostId>(slab.slab->id())) {
    const auto* instance = cast<FamilyInstance>(insert);
    const FamilySymbol* type = instance && instance->liesOnHost ? instance->getMasterFamilySymbol() : nullptr;
    if (!type || !standsIn(place, *insert, phaseId_)) continue;
    for (const SolidPtr& cut : type->getShape(0, instance->boundParameters).voids()) {
      const auto [min, max] = cut->outline();
      std::vector<Vec> corners{min, {max.x, min.y, min.z}, {max.x, max.y, min.z}, {min.x, max.y, min.z}};
      for (Vec& p : corners) p = instance->getTrf().point(p);
      add(*instance, std::move(corners));
    }
  }
}
void EnergySlabs::addGlass(const RoomSlab& slab, const ModelPlace& place, const geo::Solid& solid) {
  for (int face = 0; face < solid.faces(); ++face) {
    const geo::Surface surface = solid.surface(face);
    const auto* plane = std::get_if<geo::Plane>(&surface);
    if (plane && plane->frame.z().z < -0.01) addHole(*slab.slab, place, cornersOf(solid, solid.loops(face)[0]));
  }
}

// --- what lies where

const EnergySlabs::Piece* EnergySlabs::find(Vec at, double low, double high) const {
  const Vec foot = at + Vec{0, 0, low}, head = at + Vec{0, 0, high};
  const geo::Curve way = geo::Curve::line(foot, head);
  int found = int(pieces_.size());  // the first, in whatever order they are met
  piecesGrid_.eachNear({foot, head}, [&](int number) {
    const SolidPtr& solid = pieces_[std::size_t(number)].solid;
    if (number > found || !solid->outline().grown(geo::kSag).intersects({foot, head})) return;
    for (int face = 0; face < solid->faces() && number < found; ++face)
      for (const geo::Hit& hit : solid->hits(face, way))
        if (hit.point.z <= head.z && hit.point.z >= foot.z && solid->where(face, hit.uv).at != geo::Place::outside)
          found = number;
  });
  return found < int(pieces_.size()) ? &pieces_[std::size_t(found)] : nullptr;
}

std::optional<geo::Heights> EnergySlabs::thickestAt(Vec2 at, const geo::Heights& between) const {
  std::optional<geo::Heights> thickest;
  const geo::Outline near{{at.u, at.v, between.low}, {at.u, at.v, between.high}};
  piecesGrid_.eachNear(near, [&](int number) {
    const geo::Solid& solid = *pieces_[std::size_t(number)].solid;
    if (!solid.outline().grown(geo::kSag).intersects(near)) return;
    const geo::Heights own = heightsIn(solid, at);
    if (!(own.low <= own.high) || own.low < between.low - geo::kSag || own.high > between.high + geo::kSag) return;
    const double more = thickest ? own.high - own.low - (thickest->high - thickest->low) : 1;
    const bool isSame = std::abs(more) < geo::kSag;  // then the lower one, for whoever asks
    if (isSame ? own.low < thickest->low : more > 0) thickest = own;
  });
  return thickest;
}

}  // namespace Vantrel::Engine
