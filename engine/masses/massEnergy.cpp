/*
 * Turns zones of masses into spaces, surfaces, openings and shades. A MassMaker, made anew for
 * each call, adds the zones first: each gives a space and a run of facets that carry its index in
 * zones_. Facets of two zones that lie on each other then become shared surfaces. What remains
 * becomes the outside, where glaze and glazeRoof derive windows and skylights from shares of the
 * area. Masses named beside the zones come last, as shades. The order counts, since later steps
 * read the facets, zones and ground height that earlier ones fill in.
 */
#include "engine/masses/massEnergy.h"
#include <map>
#include "engine/datums/Level.h"
#include "engine/energy/ConceptualConstructionType.h"
#include "engine/energy/EnergyDataSettings.h"
#include "engine/energy/facets.h"
#include "engine/families/FamilyInstance.h"
#include "engine/geometry/Interval.h"
#include "engine/masses/MassEnergyModel.h"
#include "engine/masses/massFaces.h"
#include "engine/masses/MassLevelData.h"

namespace Vantrel::Engine {

using analysis::gbXMLOpeningType, analysis::gbXMLSurfaceType;
using geo::Arrangement, geo::Region, geo::Ring, geo::Vec, geo::Vec2;

// --- glass

static Region shrunkTowards(const Region& region, Vec2 to, double size) {
  // Lengths shrink by size, so areas by its square: 0.5 leaves a quarter. What lies at the given
  // point stays there.
  Region made = region;
  eachRing(made, [&](Ring& ring) {
    for (geo::Side& s : ring) s.at = to + (s.at - to) * size;
  });
  return made;
}
static double areaOf(const std::vector<Region>& regions) {
  double sum = 0;
  for (const Region& r : regions) sum += area(r);
  return sum;
}

// Towards the middle of its foot: so the sill stays where it is.
std::vector<Region> glaze(const Region& facade, double share, double sill) {
  // It bounds lengths, so glass fills at most 0.98 * 0.98 = 0.9604 of that area. A larger share
  // never passes the test below: least then stays 0, and the whole facade is scaled by the root of
  // the share.
  constexpr double most = 0.98;  // of what lies above the sill: the rest is its frame
  const double wanted = share * area(facade);
  // Put as a negation so that NaN gives no glass either.
  if (!(wanted > geo::kShortCurve)) return {};
  const auto [low, high] = std::ranges::minmax(facade.outer, {}, [](const geo::Side& s) { return s.at.v; });
  const auto [left, right] = std::ranges::minmax(facade.outer, {}, [](const geo::Side& s) { return s.at.u; });
  const auto above = [&](double height) {
    Arrangement cut(10 * geo::kNear);
    cut.add(facade, Arrangement::first);
    // The rectangle reaches 1 beyond the facade at the left, right and top, so that only its foot
    // cuts.
    const double foot = low.at.v + height, top = high.at.v + 1, from = left.at.u - 1, to = right.at.u + 1;
    cut.add(Ring{{{from, foot}}, {{to, foot}}, {{to, top}}, {{from, top}}}, Arrangement::second);
    return cut.regions([](int own, int kept) { return own > 0 && kept > 0; });
  };
  // A sill above the top would leave nothing to scale, and size is found by dividing by that area.
  double height = std::min(sill, (high.at.v - low.at.v) * 0.9);
  std::vector<Region> glass = above(height);
  // Too little lies above the sill, so bisection seeks the highest foot with enough; height is
  // always one with too little. On a facade 10 wide and 3 high with its sill at 0.75, a share of
  // 0.9 wants 27. That needs 27 / 0.9604 = 28.1 above the foot, which comes down to about 0.19.
  if (areaOf(glass) * most * most < wanted) {
    double least = 0;  // where there is enough
    for (int i = 0; i < 40; ++i) {
      const double middle = (least + height) / 2;
      (areaOf(above(middle)) * most * most >= wanted ? least : height) = middle;
    }
    glass = above(least);
  }
  // One factor for all pieces makes their sum come to wanted. On the same facade a share of 0.4
  // wants 12 of the 22.5 above the sill: size is 0.73, and the pane 7.3 by 1.64.
  const double size = std::sqrt(wanted / areaOf(glass));
  for (Region& r : glass) {
    const double foot = std::ranges::min(r.outer, {}, [](const geo::Side& s) { return s.at.v; }).at.v;
    // Only corners at the foot count here, so a slanting top doesn't pull the pane sideways.
    geo::Interval along;
    for (const geo::Side& s : r.outer)
      if (s.at.v < foot + geo::kSag) along.add(s.at.u);
    r = shrunkTowards(r, {along.middle(), foot}, size);
  }
  return glass;
}

// Lays a square grid over the roof's bounding box, keeps the places where a square fits, and then
// sizes the squares so that those kept make up the share together.
std::vector<Region> glazeRoof(const Region& roof, double share, double width) {
  const double whole = area(roof), wanted = share * whole;
  if (!(wanted > geo::kShortCurve)) return {};
  const auto [low, high] = std::ranges::minmax(roof.outer, {}, [](const geo::Side& s) { return s.at.v; });
  const auto [left, right] = std::ranges::minmax(roof.outer, {}, [](const geo::Side& s) { return s.at.u; });
  // Each square gets an equal part of the roof. With a roof of 20 by 10, a share of 0.05 and a
  // width of 1, 10 is wanted: ten squares, each in a cell of 200 / 10 = 20, so step is 4.47. The
  // clamp keeps at least one and bounds the grid when width is tiny.
  const double step = std::sqrt(whole / std::clamp(std::round(wanted / width / width), 1.0, 10000.0));
  const auto squareAt = [](Vec2 p, double half) {
    return Ring{
        {{p.u - half, p.v - half}}, {{p.u + half, p.v - half}}, {{p.u + half, p.v + half}}, {{p.u - half, p.v + half}}};
  };
  std::vector<Vec2> places;
  const auto fits = [&](Vec2 p, double half) {
    return std::ranges::all_of(squareAt(p, half), [&](const geo::Side& s) { return contains(roof, s.at); });
  };
  // Half the side if every planned square found its place: 0.5 in the example.
  const double half = std::sqrt(share) * step / 2;
  for (double u = left.at.u + step / 2; u < right.at.u; u += step)
    for (double v = low.at.v + step / 2; v < high.at.v; v += step)
      if (fits({u, v}, half)) places.push_back({u, v});
  // Places lost at the edges make the others larger. The example's grid has 4 by 2 places, so each
  // side grows from 1 to the root of 10 / 8, about 1.12.
  const double side = places.empty() ? 0 : std::sqrt(wanted / double(places.size()));
  // Larger squares may touch their neighbours or cross the edge, so they are tested once more at
  // their final size. If they fail, the roof's own outline, scaled by the root of the share, has
  // the same area.
  if (places.empty() || side > step * 0.98 ||
      !std::ranges::all_of(places, [&](Vec2 p) { return fits(p, side / 2); })) {  // one, as the roof is
    Vec2 middle;
    for (const geo::Side& s : roof.outer) middle = middle + s.at * (1.0 / double(roof.outer.size()));
    return {shrunkTowards(roof, middle, std::sqrt(share))};
  }
  std::vector<Region> all;
  for (const Vec2 p : places) all.push_back({squareAt(p, side / 2), {}});
  return all;
}

// --- the model

namespace {
// Gathers one model and is used up by it: make moves model_ out and leaves the other members
// filled.
class MassMaker {
  const ADocument& document_;
  // Has to stay below document_, because members are initialised in the order of their
  // declaration.
  const EnergyDataSettings& settings_ = EnergyDataSettings::in(document_);
  EnergyModel model_;
  // The index here is the number of the space, in model_.spaces as in Facet::space; both lists
  // grow together in addZone.
  std::vector<const MassZone*> zones_;
  std::vector<Facet> facets_;
  std::map<std::pair<ElementId, FacadeName>, const MassSurfaceData*> surfaces_;  // by model and face
  // Stays so without a ground plane: each slab then lies infinitely far above it and counts as a
  // raised floor.
  double ground_ = -INFINITY;

  void addZone(const MassZone& zone) {
    // Relies on make, which turns empty zones away before they get here.
    const MassEnergyAnalyticalModel::Zone& shape = *zone.getShape();
    EnergySpace space{zone.id(), zone.getLowerLevelId(), {}, zone.getName()};
    space.description = space.name;
    space.spaceType = zone.spaceType, space.conditionType = zone.conditionType;
    space.area = shape.floorArea, space.innerVolume = space.volume = shape.volume;
    const std::size_t first = facets_.size();
    for (const geo::Node& node : shape.shape->nodes) {
      const auto& solid = std::get<geo::SolidPtr>(node.shape);
      // The zone isn't in zones_ yet, so the size of that list is the index it is about to get.
      for (int face = 0; face < solid->faces(); ++face) addFacets(facets_, int(zones_.size()), *solid, face);
    }
    // Only this zone's facets, and before make pairs any of them: the shell needs whole faces,
    // shared or not.
    for (const Facet& f : std::span(facets_).subspan(first))
      for (const Region& r : withoutHoles(f.left[0])) {
        space.shell.push_back(outlineOf(r, f.frame));
        if (f.looksDown()) space.boundary.push_back(space.shell.back());
      }
    for (const MassSurfaceData* s : zone.getModel().getSurfaces()) surfaces_[{zone.modelId, s->face}] = s;
    zones_.push_back(&zone);
    model_.spaces.push_back(std::move(space));
  }
  const MassSurfaceData* surfaceOf(const Facet& f) const {
    // Facets have no data of their own; the model of their zone and the first origin lead to it.
    // Null sends callers to the common settings.
    const auto found = surfaces_.find({zones_[std::size_t(f.space)]->modelId, FacadeName(f.origins[0])});
    return found == surfaces_.end() ? nullptr : found->second;
  }

  // Gives the number by which surfaces refer to a construction within model_, or -1 if the type
  // isn't in the document.
  int construct(ElementId typeId) {
    const auto* type = document_.find<ConceptualConstructionType>(typeId);
    if (!type) return -1;
    const ConceptualRow& row = type->getRow();
    return model_.numberOf({std::to_string(row.number), type->name, row.uValue, row.heat, row.light, row.weight});
  }
  int constructAs(BuiltInCategory part) {
    const int number = MassPart::numberOf(ElementId(part));
    // settings_ is a reference and can't tell whether the document holds settings; the pointer
    // from of() can. Without them there is no construction.
    return EnergyDataSettings::of(document_) ? construct(settings_.getConstructionId(number)) : -1;
  }

  void addGlass(EnergySurface& surface, const Facet& f, const std::vector<Region>& glass, gbXMLOpeningType type,
                const MassSurfaceData* data) {
    const bool isSkylight = type == gbXMLOpeningType::FixedSkylight;
    const int construction = constructAs(isSkylight ? BuiltInCategory::OST_MassSkylights
                                                    : BuiltInCategory::OST_MassWindow);
    const ElementId id = data ? data->id() : ElementId();
    for (const Region& r : glass) {
      surface.openings.push_back({id, type, outlineOf(r, f.frame), construction});
      const bool isShaded = data ? data->getIsGlazingShaded() : settings_.isGlazingShaded;
      // Skylights get no shelf, whatever the data or settings say.
      if (isSkylight || !isShaded) continue;
      // A shelf above it, as wide as it is.
      const double depth = data ? data->get(&MassSurfaceData::shadeDepth, &EnergyDataSettings::shadeDepth)
                                : settings_.shadeDepth;
      const auto [left, right] = std::ranges::minmax(r.outer, {}, [](const geo::Side& s) { return s.at.u; });
      const double top = std::ranges::max(r.outer, {}, [](const geo::Side& s) { return s.at.v; }).at.v;
      const Vec a = f.frame.at({left.at.u, top}), b = f.frame.at({right.at.u, top}), out = f.frame.z() * depth;
      // A shelf of no real depth would be an outline without area. The corners run so that it
      // looks up where v leads up.
      if (depth > geo::kShortCurve)
        model_.shades.push_back({gbXMLSurfaceType::Shade,
                                 {},
                                 id,
                                 {b, a, a + out, b + out},
                                 {},
                                 constructAs(BuiltInCategory::OST_MassShade)});
    }
  }
  // The subcategory of a face says what it is, else how it lies.
  void addSurface(const Facet& f, const Region& region, int other) {
    using enum gbXMLSurfaceType;
    using enum BuiltInCategory;
    // An exterior wall unless a branch below says otherwise, so subcategories not named there keep
    // this type.
    EnergySurface surface{ExteriorWall, {f.space}, {}, outlineOf(region, f.frame)};
    // Taken at the lowest point of the facet. Within kSag of the ground a slab counts as lying on
    // it.
    const double above = f.box.min.z - ground_;
    // Between two zones: one surface names both spaces, gets no glass and is done here.
    if (other >= 0) {
      surface.spaces.push_back(other);
      surface.type = f.isSide() ? InteriorWall : InteriorFloor;
      surface.construction = constructAs(f.isSide() ? OST_MassInteriorWall : OST_MassFloor);
      if (!f.isSide()) {
        const auto* floor = document_.find<MassLevelData>(zones_[std::size_t(f.space)]->place.floorId);
        // The floor's own construction replaces the common one for floors.
        if (floor) surface.elementId = floor->id(), surface.construction = construct(floor->getConstructionId());
      }
      model_.surfaces.push_back(std::move(surface));
      return;
    }
    const MassSurfaceData* data = surfaceOf(f);
    const double rise = f.frame.z().z;
    // The normal's height is the cosine of the pitch: a face pitched at 45 degrees has 0.71 and is
    // a roof, one at 60 degrees or steeper is a wall.
    const ElementId part = data                    ? data->subcategoryId
                           : std::abs(rise) <= 0.5 ? ElementId(OST_MassExteriorWall)
                                                   : ElementId(rise > 0 ? OST_MassRoof : OST_MassSlab);
    if (data) surface.elementId = data->id();
    surface.construction = data ? construct(data->getConstructionId())
                                : constructAs(BuiltInCategory(part.get_IntegerValue()));
    if (part == ElementId(OST_MassRoof)) surface.type = Roof;
    else if (part == ElementId(OST_MassSlab))
      surface.type = above > geo::kSag ? RaisedFloor : above < -geo::kSag ? UndergroundSlab : SlabOnGrade;
    else if (part == ElementId(OST_MassInteriorWall)) surface.type = InteriorWall;
    else if (part == ElementId(OST_MassExteriorWallUnderground)) surface.type = UndergroundWall;
    else if (part == ElementId(OST_MassOpening)) surface.type = SurfaceAir;
    const auto valueOf = [&](auto own, auto common) { return data ? data->get(own, common) : settings_.*common; };
    using D = MassSurfaceData;
    using S = EnergyDataSettings;
    // Glass must be in before the surface is moved into the model below.
    if (surface.type == ExteriorWall)
      addGlass(
          surface, f,
          glaze(region, valueOf(&D::percentageGlazing, &S::percentageGlazing), valueOf(&D::sillHeight, &S::sillHeight)),
          gbXMLOpeningType::FixedWindow, data);
    else if (surface.type == Roof)
      addGlass(surface, f,
               glazeRoof(region, valueOf(&D::percentageSkylights, &S::percentageSkylights),
                         valueOf(&D::skylightWidth, &S::skylightWidth)),
               gbXMLOpeningType::FixedSkylight, data);
    model_.surfaces.push_back(std::move(surface));
  }
  void addSurfaces(const Facet& f, const std::vector<Region>& regions, int other) {
    for (const Region& whole : regions)
      for (const Region& region : withoutHoles(whole))
        if (isSurface(region)) addSurface(f, region, other);
  }

public:
  explicit MassMaker(const ADocument& document) : document_(document) {}
  EnergyModel make(const std::vector<ElementId>& zoneIds, const std::vector<ElementId>& massIds) {
    for (const ElementId id : zoneIds) {
      const auto* zone = document_.find<MassZone>(id);
      // One such zone gives up the whole model, even if others were added already.
      if (!zone || zone->isEmpty()) return {};
      // A zone named twice would otherwise lie on itself and yield two spaces.
      if (std::ranges::find(zones_, zone) == zones_.end()) addZone(*zone);
    }
    const EnergyDataSettings* own = EnergyDataSettings::of(document_);
    if (const auto* plane = own ? document_.find<Level>(own->getGroundPlane()) : nullptr) ground_ = plane->elevation;
    // Pairs go first: the loop after this one hands out what is in left as facing no other zone.
    for (const FacetPair& p : findPairs(facets_)) {
      Facet &a = facets_[std::size_t(p.first)], &b = facets_[std::size_t(p.second)];
      // Facets farther apart than this share nothing, and each keeps its own outside.
      if (p.distance < 2 * geo::kSag) addSurfaces(a, takeCommon(a, b), b.space);
    }
    for (const Facet& f : facets_) addSurfaces(f, f.left, -1);
    for (const ElementId id : massIds)
      if (const auto* mass = document_.find<FamilyInstance>(id); mass && isMass(*mass)) addShade(*mass);
    model_.nameAll(document_);
    return std::move(model_);
  }
  void addShade(const FamilyInstance& mass) {
    // A mass with a zone in the model is there already and mustn't shade itself.
    const bool isThere = std::ranges::any_of(zones_,
                                             [&](const MassZone* z) { return z->getModel().massId == mass.id(); });
    const geo::SolidPtr body = isThere ? nullptr : bodyOf(mass);
    if (!body) return;
    std::vector<Facet> faces;
    // The 0 is no real space: these facets stay in a list of their own and are never paired.
    for (int face = 0; face < body->faces(); ++face) addFacets(faces, 0, *body, face);
    for (const Facet& f : faces)
      for (const Region& r : withoutHoles(f.left[0]))
        if (!f.looksDown())
          model_.shades.push_back({gbXMLSurfaceType::Shade,
                                   {},
                                   mass.id(),
                                   outlineOf(r, f.frame),
                                   {},
                                   constructAs(BuiltInCategory::OST_MassShade)});
  }
};
}  // namespace

EnergyModel massEnergyModel(const ADocument& document, const std::vector<ElementId>& zoneIds,
                            const std::vector<ElementId>& massIds) {
  return MassMaker(document).make(zoneIds, massIds);
}

}  // namespace Vantrel::Engine
