/*
 * Gathers the solids of floors, ceilings and roofs as pieces, and what is open or of glass in them
 * as holes, then answers what lies at a point or in a box. The constructor fills both lists; the
 * queries only read them. Two grids hold the numbers of pieces and holes as they stand in these
 * lists, so the lists must keep their order. A grid offers candidates, and a query compares the
 * boxes itself before it takes one.
 */
#include "engine/energy/EnergySlabs.h"
#include "engine/curtains/CGDriver.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/hosts/Insert.h"
#include "engine/openings/openings.h"
#include "engine/options/isBuilt.h"
#include "engine/roofs/Roof.h"
#include "engine/slabs/Floor.h"
#include "engine/walls/WallLine.h"

namespace Vantrel::Engine {

using geo::SolidPtr, geo::Vec;

// The phase is asked only of elements of the model itself; in a link, ModelPlace::stands() decides
// without it.
bool standsIn(const ModelPlace& place, const Element& e, ElementId phaseId) {
  return place.link ? ModelPlace::stands(e) : isBuilt(e, phaseId);
}

// Flat faces only, and more than about half a degree from upright, so that rounding makes no
// underside of an edge.
static bool looksDown(const geo::Solid& solid, int face) {
  const geo::Surface surface = solid.surface(face);
  const auto* plane = std::get_if<geo::Plane>(&surface);
  return plane && plane->frame.z().z < -0.01;
}
static std::vector<geo::Ring> outlinesOf(const geo::Solid& solid) {
  std::vector<geo::Ring> outlines;
  for (int face = 0; face < solid.faces(); ++face)
    if (looksDown(solid, face))
      for (const int first : solid.loops(face)) {
        geo::Ring& ring = outlines.emplace_back();
        for (const Vec p : cornersOf(solid, first)) ring.push_back({flat(p), -1});
      }
  return outlines;
}
// A floor of 0.2 does not bear, one of 0.3 does, and a roof does at any thickness.
bool EnergySlabs::Piece::bears() const {
  constexpr double kThinnest = 0.25;
  return cast<RoofBase>(slab.slab) || (!cast<Ceiling>(slab.slab) && slab.slab->getThickness() > kThinnest);
}

EnergySlabs::EnergySlabs(const std::vector<ModelPlace>& places, ElementId phaseId) : phaseId_(phaseId) {
  for (const ModelPlace& place : places)
    place.model->each<Slab>([&](const Slab& e) {
      if (!e.boundsRooms || !standsIn(place, e, phaseId)) return;
      const RoomSlab slab{&e, place, place.link ? Standpoint() : Standpoint{phaseId}};
      const bool isGlass = !CGDriver::gridsOf(e).empty();
      const std::vector<SolidPtr> solids = slab.getSolids();
      for (const SolidPtr& solid : solids) {
        // The number must be the index that the piece gets below, so this comes before push_back.
        piecesGrid_.insert(int(pieces_.size()), solid->outline().grown(geo::kSag));
        if (isGlass) addGlass(slab, place, *solid);
        pieces_.push_back({slab, solid, outlinesOf(*solid)});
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
// Puts each corner at half the height of the slab there: between 9 and 10, at 9.5. Corners come in
// the axes of the slab's own model and are moved first, since the solids stand in those of the
// building.
void EnergySlabs::addHolesIn(const RoomSlab& slab, std::span<const SolidPtr> solids, const ModelPlace& place) {
  const geo::Outline reach = slab.getBox();
  const auto add = [&](const Element& element, std::vector<Vec> corners) {
    for (Vec& p : corners) {
      p = place.trf.point(p);
      geo::Heights own;
      for (const SolidPtr& solid : solids) own.add(heightsIn(*solid, flat(p)));
      // No solid lies at this corner, so there is no range to halve; the box of the whole slab
      // serves instead.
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
      // The last point of a side is the first of the next one, so it is left out.
      corners.insert(corners.end(), points.begin(), points.end() - 1);
    }
    add(*e, std::move(corners));
  }
  for (const Insert* insert : place.model->users<&Insert::hostId>(slab.slab->id())) {
    const auto* instance = cast<FamilyInstance>(insert);
    const FamilySymbol* type = instance && instance->liesOnHost ? instance->getMasterFamilySymbol() : nullptr;
    if (!type || !standsIn(place, *insert, phaseId_)) continue;
    // Whatever the shape of a void, the rectangle around it in the family's axes is the hole; the
    // instance then brings it into place.
    for (const SolidPtr& cut : type->getShape(0, instance->boundParameters)->voids()) {
      const auto [min, max] = cut->outline();
      std::vector<Vec> corners{min, {max.x, min.y, min.z}, {max.x, max.y, min.z}, {min.x, max.y, min.z}};
      for (Vec& p : corners) p = instance->getTrf().point(p);
      add(*instance, std::move(corners));
    }
  }
}
// The solid stands in place already, so unlike the corners in addHolesIn() these are not moved,
// and they stay on the underside. Only the first loop of a face counts.
void EnergySlabs::addGlass(const RoomSlab& slab, const ModelPlace& place, const geo::Solid& solid) {
  for (int face = 0; face < solid.faces(); ++face)
    if (looksDown(solid, face)) addHole(*slab.slab, place, cornersOf(solid, solid.loops(face)[0]));
}

// --- what lies where

const EnergySlabs::Piece* EnergySlabs::find(Vec at, double low, double high) const {
  // Both are offsets from the point: -1 and 2 at a height of 10 search from 9 to 12.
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

std::vector<EnergySlabs::Layer> EnergySlabs::layersAt(Vec2 at, const geo::Heights& between) const {
  std::vector<Layer> layers;
  const geo::Outline near{{at.u, at.v, between.low}, {at.u, at.v, between.high}};
  piecesGrid_.eachNear(near, [&](int number) {
    const Piece& piece = pieces_[std::size_t(number)];
    if (!piece.solid->outline().grown(geo::kSag).intersects(near)) return;
    Layer layer{{}, {0, 0, 1}, &piece};
    layer.heights = heightsIn(*piece.solid, at, &layer.normal);
    const auto& [low, high] = layer.heights;
    // The whole layer must lie in the range: one from 9 to 10 is not found between 8 and 9.5.
    if (low <= high && low >= between.low - geo::kSag && high <= between.high + geo::kSag) layers.push_back(layer);
  });
  // The piece itself comes last, so layers at equal heights keep the order of the list.
  std::ranges::sort(layers, {}, [](const Layer& l) { return std::tuple(l.heights.low, l.heights.high, l.piece); });
  return layers;
}
std::optional<EnergySlabs::Layer> EnergySlabs::thickestAt(Vec2 at, const geo::Heights& between) const {
  std::optional<Layer> thickest;  // of equal ones the lower one, for whoever asks
  for (const Layer& layer : layersAt(at, between))
    if (!thickest || layer.thickness() > thickest->thickness() + geo::kSag) thickest = layer;
  return thickest;
}

bool EnergySlabs::divide(geo::Arrangement& plan, const geo::Outline& box) const {
  bool isCut = false;
  const auto isBeside = [](double a, double b, double low, double high) {
    return std::max(a, b) < low + geo::kSag || std::min(a, b) > high - geo::kSag;
  };
  piecesGrid_.eachNear(box, [&](int number) {
    const Piece& piece = pieces_[std::size_t(number)];
    if (!piece.solid->outline().intersects(box)) return;
    for (const geo::Ring& ring : piece.outlines)
      for (const auto& [a, b] : sidesOf(ring)) {
        // Skips sides that lie wholly beyond one edge of the box. With x from 0 to 10, one from 12
        // to 15 is left out, and one from 5 to 15 goes in at full length if y fits too.
        if (isBeside(a.u, b.u, box.min.x, box.max.x) || isBeside(a.v, b.v, box.min.y, box.max.y)) continue;
        plan.add(a, b, -1, geo::Arrangement::divider);
        isCut = true;
      }
  });
  return isCut;
}

}  // namespace Vantrel::Engine
