#include "engine/curtains/CurtainPanel.h"
#include "engine/datums/Level.h"
#include "engine/document/IApplication.h"
#include "engine/elements/shapes.h"
#include "engine/energy/EnergyDataSettings.h"
#include "engine/energy/EnergyModel.h"
#include "engine/energy/facets.h"
#include "engine/energy/pieces.h"
#include "engine/energy/shades.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/families/operation.h"
#include "engine/geometry/region.h"
#include "engine/geometry/SpaceGrid.h"
#include "engine/hosts/Insert.h"
#include "engine/openings/openings.h"
#include "engine/options/isBuilt.h"
#include "engine/phases/ProjectPhase.h"
#include "engine/rooms/ConstructionSet.h"
#include "engine/rooms/RoomElem.h"
#include "engine/rooms/roomSolid.h"
#include "engine/slabs/Slab.h"
#include "engine/solids/extent.h"
#include "engine/terrain/SiteSurface.h"
#include "engine/walls/VWall.h"
#include "engine/walls/WallLine.h"
#include "engine/walls/WallType.h"

namespace Vantrel::Engine {

namespace {

using analysis::EnergyAnalysisDetailModelTier, analysis::gbXMLOpeningType, analysis::gbXMLSurfaceType;
using geo::Arrangement, geo::Frame, geo::Region, geo::Ring, geo::SolidPtr, geo::Vec;

// The boundary of a room in the middle of its walls; round ones become flat pieces, which are numbered.
std::vector<geo::CurveLoop> flatBoundaryOf(const RoomElem& room) {
  std::vector<geo::CurveLoop> loops = room.getBoundary(BoundaryLocationType::WallCenter);
  for (geo::CurveLoop& loop : loops) {
    geo::CurveLoop flat;
    for (std::size_t i = 0; i < loop.curves.size(); ++i) {
      const std::vector<Vec> points = loop.curves[i].tessellate(kFlat);
      for (std::size_t k = 1; k < points.size(); ++k) {
        flat.curves.push_back(geo::Curve::line(points[k - 1], points[k]));
        flat.origins.push_back(i < loop.origins.size() ? loop.origins[i] : geo::Origin());
        if (points.size() > 2) flat.origins.back().part = int(k);
      }
    }
    loop = std::move(flat);
  }
  return loops;
}

// In a floor or a roof: upright through it, whatever its slope.
struct SlabHole {
  const Element* element;
  std::vector<Vec> corners;
  geo::Outline box;  // with all that surfaces may lie above and below it
};

// Windows that do not say how they open stay shut.
gbXMLOpeningType typeOf(const Element& element, bool isInRoof) {
  using enum gbXMLOpeningType;
  if (const auto* insert = cast<Insert>(&element); insert && insert->isOpening()) return OpeningAir;
  const auto* type = element.document().find<ElementType>(element.typeId);
  const std::string way = type ? getOperation(*type) : "";
  const auto says = [&](auto... word) { return ((way.find(word) != std::string::npos) || ...); };
  if (element.getCategoryId() == ElementId(BuiltInCategory::OST_Doors))
    return says("slid") ? SlidingDoor : NonSlidingDoor;
  const bool opens = !says("fix", "inoperable", "notoperable", "nonoperable") &&
                     says("casement", "hung", "tilt", "turn", "awning", "hopper", "pivot", "slid", "louv", "jalousie",
                          "swing", "fold", "open", "opera", "vent");
  if (isInRoof) return opens ? OperableSkylight : FixedSkylight;
  return opens ? OperableWindow : FixedWindow;
}

class Maker {
  const ADocument& document_;
  const EnergyDataSettings& settings_ = EnergyDataSettings::in(document_);
  const ElementId phaseId_ = EnergyDataSettings::of(document_) ? settings_.getProjectPhase()
                                                               : AllProjectPhases::getLastPhaseId(document_);
  EnergyModel model_;
  std::vector<const RoomElem*> rooms_;  // of the spaces
  geo::SpaceGrid roomsGrid_;
  std::vector<Facet> facets_;
  std::vector<const SiteSurface*> terrain_;
  struct SlabSolid {
    const Slab* slab;
    SolidPtr solid;
  };
  std::vector<SlabSolid> slabs_;
  geo::SpaceGrid slabsGrid_;
  std::vector<SlabHole> holes_;
  geo::SpaceGrid holesGrid_;
  double ground_ = INFINITY;  // unless there is terrain

  std::vector<const RoomElem*> findRooms(RoomKind kind) const {
    std::vector<const RoomElem*> found;
    document_.elements().each(classOf<RoomElem>(), [&](const Element& e) {
      const auto& room = static_cast<const RoomElem&>(e);
      if (room.kind == kind && room.isPlaced && room.phaseId == phaseId_ && isBuilt(room, {}) && room.getCircuit())
        found.push_back(&room);
    });
    return found;
  }
  void addSpace(const RoomElem& room) {
    const std::vector<geo::CurveLoop> boundary = flatBoundaryOf(room);
    const SolidPtr solid = roomSolid(room, boundary, true, false),
                   own = solid ? roomSolid(room, room.getBoundary(), true, false) : nullptr;
    if (!own) {
      document_.application().writeJournal("The energy model lacks " + room.number + " " + room.name +
                                           ": it has no solid.");
      return;
    }
    const auto* level = document_.find<Level>(room.levelId);
    EnergySpace space{room.id(), room.levelId, room.number, room.name};
    space.description = room.name + (level ? ", " + level->name : "");
    if (room.kind == RoomKind::Space) {
      space.spaceType = analysis::gbXMLSpaceType(int(room.spaceType));
      if (room.conditionType != mep::ConditionType::NoOfConditionTypes)
        space.conditionType = analysis::gbXMLConditionType(int(room.conditionType));
    }
    space.area = room.getArea();
    space.innerVolume = own->mass().volume, space.volume = solid->mass().volume;
    for (const geo::CurveLoop& loop : boundary) {
      Outline3& foot = space.boundary.emplace_back();
      for (const geo::Curve& side : loop.curves) foot.push_back(side.from());
    }
    const std::size_t first = facets_.size();
    for (int face = 0; face < solid->faces(); ++face) {
      addFacets(facets_, int(rooms_.size()), *solid, face);
      facets_.back().isBent |= solid->origin(face).part > 0;
    }
    for (Facet& f : std::span(facets_).subspan(first)) {
      for (const Region& r : withoutHoles(f.left[0])) space.shell.push_back(outlineOf(r, f.frame));
      double thickness = 0;  // walls may stand back to back, with a gap that nobody counts as a space
      for (const VWall* wall : wallsOf(f)) thickness = std::max(thickness, wall->getWidth());
      f.reach = std::max(f.reach, (thickness + settings_.sliverSpaceTolerance) / 2);
    }
    ground_ = std::min(ground_, solid->outline().min.z);
    roomsGrid_.insert(int(rooms_.size()), room.getExtent());
    rooms_.push_back(&room);
    model_.spaces.push_back(std::move(space));
  }

  // --- floors and roofs, and the holes in them

  void addHole(const Element& element, std::vector<Vec> corners, const geo::Outline& slab) {
    geo::Outline box;
    for (const Vec p : corners) box.add(p);
    if (box.isEmpty()) return;
    box.min.z = slab.min.z - kThickestSlab, box.max.z = slab.max.z + kThickestSlab;
    holesGrid_.insert(int(holes_.size()), box);
    holes_.push_back({&element, std::move(corners), box});
  }
  void addHolesIn(const Slab& slab) {
    const geo::Extent reach = slab.getExtent();
    for (const Element* e : slab.getOpenings()) {
      if (!isBuilt(*e, phaseId_)) continue;
      std::vector<Vec> corners;
      for (const geo::Curve& side : static_cast<const OpeningBase*>(e)->getBoundary()) {
        const std::vector<Vec> points = side.tessellate(kFlat);
        corners.insert(corners.end(), points.begin(), points.end() - 1);
      }
      addHole(*e, std::move(corners), reach);
    }
    for (const Insert* insert : document_.users<&Insert::hostId>(slab.id())) {
      const auto* instance = cast<FamilyInstance>(insert);
      const FamilySymbol* type = instance && instance->liesOnHost ? instance->getMasterFamilySymbol() : nullptr;
      if (!type || !isBuilt(*insert, phaseId_)) continue;
      for (const SolidPtr& cut : type->getShape(0, instance->boundParameters).voids()) {
        const auto [min, max] = cut->outline();
        std::vector<Vec> corners{min, {max.x, min.y, min.z}, {max.x, max.y, min.z}, {min.x, max.y, min.z}};
        for (Vec& p : corners) p = instance->getTrf().point(p);
        addHole(*instance, std::move(corners), reach);
      }
    }
  }
  void addGlass(const Slab& slab, const geo::Solid& solid) {
    for (int face = 0; face < solid.faces(); ++face) {
      const geo::Surface surface = solid.surface(face);
      const auto* plane = std::get_if<geo::Plane>(&surface);
      if (plane && plane->frame.z().z < -0.01) addHole(slab, cornersOf(solid, solid.loops(face)[0]), solid.outline());
    }
  }
  void findSlabs() {
    document_.elements().each(classOf<Slab>(), [&](const Element& e) {
      const auto& slab = static_cast<const Slab&>(e);
      if (!slab.boundsRooms || !isBuilt(slab, phaseId_)) return;
      const bool isGlass = !CGDriver::gridsOf(slab).empty();
      const std::vector<SolidPtr> solids = solidsOf(slab);
      for (const SolidPtr& solid : solids)
        if (solid->faces()) {
          slabsGrid_.insert(int(slabs_.size()), solid->outline().grown(geo::kSag));
          slabs_.push_back({&slab, solid});
          if (isGlass) addGlass(slab, *solid);
        }
      if (!isGlass && !solids.empty()) addHolesIn(slab);
    });
  }

  // --- what a surface is

  const Slab* findSlab(Vec at, double low, double high) const {  // that far below and above; null: there is none
    const Vec foot = at + Vec{0, 0, low}, head = at + Vec{0, 0, high};
    const geo::Curve way = geo::Curve::line(foot, head);
    int found = int(slabs_.size());  // the first, in whatever order they are met
    slabsGrid_.eachNear({foot, head}, [&](int number) {
      const SolidPtr& solid = slabs_[std::size_t(number)].solid;
      if (number > found || !solid->outline().grown(geo::kSag).intersects({foot, head})) return;
      for (int face = 0; face < solid->faces() && number < found; ++face)
        for (const geo::Hit& hit : solid->hits(face, way))
          if (hit.point.z <= head.z && hit.point.z >= foot.z && solid->where(face, hit.uv).at != geo::Place::outside)
            found = number;
    });
    return found < int(slabs_.size()) ? slabs_[std::size_t(found)].slab : nullptr;
  }
  static Vec pointIn(const Region& region, const Frame& frame) {  // the middle of its largest triangle
    std::vector<Vec2> points;
    std::vector<int> ring;
    for (const geo::Side& s : region.outer) ring.push_back(int(points.size())), points.push_back(s.at);
    double most = 0;
    Vec2 found = points[0];
    for (const auto& [a, b, c] : geo::triangulate(points, {ring})) {
      const Vec2 p = points[std::size_t(a)], q = points[std::size_t(b)], r = points[std::size_t(c)];
      if (const double size = std::abs(cross(q - p, r - p)); size > most) most = size, found = (p + q + r) * (1.0 / 3);
    }
    return frame.at(found);
  }
  double groundAt(Vec at) const {
    std::optional<double> height;
    for (const SiteSurface* s : terrain_)
      if (const auto own = s->getHeightAt(flat(at))) height = std::max(height.value_or(*own), *own);
    return height.value_or(ground_);
  }
  std::vector<const VWall*> wallsOf(const Facet& f) const {
    std::vector<const VWall*> walls;
    for (const geo::Origin& o : f.origins)
      if (const auto* wall = document_.find<VWall>(o.source)) walls.push_back(wall);
    return walls;
  }
  // With what is built there.
  EnergySurface classified(const Facet& f, const Region& region, bool isShared) const {
    using enum gbXMLSurfaceType;
    constexpr double kStep = 1;  // by which a floor on the ground may lie above or below it
    const Vec at = pointIn(region, f.frame);
    EnergySurface surface{SurfaceAir, {f.space}, {}, outlineOf(region, f.frame)};
    if (f.isSide()) {
      const auto built = std::ranges::find_if(f.origins,
                                              [&](const geo::Origin& o) { return document_.find<HostObj>(o.source); });
      if (built == f.origins.end()) return surface;
      surface.elementId = built->source;
      surface.type = isShared ? InteriorWall : at.z < groundAt(at) ? UndergroundWall : ExteriorWall;
      return surface;
    }
    const Slab* slab = f.looksDown() ? findSlab(at, -kThickestSlab, geo::kSag)
                                     : findSlab(at, -geo::kSag, kThickestSlab);
    if (slab) surface.elementId = slab->id();
    if (isShared) {
      const bool isBelowPlenum = f.looksDown() && rooms_[std::size_t(f.space)]->isPlenum;
      if (slab) surface.type = isBelowPlenum ? Ceiling : InteriorFloor;
      return surface;
    }
    const double above = at.z - groundAt(at);
    if (!f.looksDown()) surface.type = above < 0 ? UndergroundCeiling : Roof;
    else surface.type = above > kStep ? RaisedFloor : above < -kStep ? UndergroundSlab : SlabOnGrade;
    return surface;
  }

  // --- surfaces, and what is open in them

  static void addOpening(EnergySurface& surface, const Facet& f, const Region& region, const Element& element,
                         Ring ring) {
    if (area(ring) < 0) std::ranges::reverse(ring);
    Arrangement both(10 * geo::kNear);
    both.add(region, Arrangement::first);
    both.add(ring, Arrangement::second);
    const gbXMLOpeningType type = typeOf(element, surface.type == gbXMLSurfaceType::Roof);
    for (const Region& r : both.regions([](int own, int hole) { return own > 0 && hole > 0; }))
      if (isSurface(r)) surface.openings.push_back({element.id(), type, outlineOf(r, f.frame)});
  }
  void addHoles(EnergySurface& surface, const Facet& f, const Region& region) const {
    holesGrid_.eachNear(f.box, [&](int number) {
      const SlabHole& hole = holes_[std::size_t(number)];
      if (!hole.box.intersects(f.box)) return;
      Ring ring;
      for (const Vec p : hole.corners) ring.push_back({f.frame.in(p - Vec{0, 0, f.frame.height(p) / f.frame.z().z})});
      addOpening(surface, f, region, *hole.element, std::move(ring));
    });
  }
  void addPanels(EnergySurface& surface, const Facet& f, const Region& region, const VWall& wall) const {
    for (const CGDriver* grid : CGDriver::gridsOf(wall))
      for (const CurtainPanel* panel : grid->getPanels()) {
        const CurtainPanel::Fit fit = model_.options.exportMullions
                                          ? CurtainPanel::fitBetween(*grid, panel->cell, grid->barsAround(panel->cell))
                                          : CurtainPanel::fitIn(*grid, panel->cell);
        for (const Region& glass : fit.area) {
          Ring ring;
          for (const geo::Side& s : glass.outer) ring.push_back({f.frame.in(fit.trf.point({s.at.u, 0, s.at.v}))});
          addOpening(surface, f, region, *panel, std::move(ring));
        }
      }
  }
  void addOpenings(EnergySurface& surface, const Facet& f, const Region& region, const VWall& wall) const {
    const auto* type = document_.find<WallType>(wall.typeId);
    if (type && type->getKind() == WallKind::Curtain) {
      if (!model_.options.simplifyCurtainSystems) return addPanels(surface, f, region, wall);
      surface.openings.push_back({wall.id(), gbXMLOpeningType::FixedWindow, surface.outline});
      return;
    }
    const auto* whole = document_.find<VWall>(wall.getWholeId());
    for (const VWall* host : whole&& whole != &wall ? std::vector{&wall, whole} : std::vector{&wall}) {
      // How far along the wall the ends of the surface lie; between them, it runs beside it.
      const WallLine line = host->getLine();
      const auto [first, last] = std::ranges::minmax(region.outer, {}, [](const geo::Side& s) { return s.at.u; });
      const double left = first.at.u, width = last.at.u - left;
      const double from = line.unrolled(flat(f.frame.at({left, 0}))).v;
      const double length = line.unrolled(flat(f.frame.at({left + width, 0}))).v - from;
      if (std::abs(length) < geo::kShortCurve) continue;
      for (const Insert* insert : document_.users<&Insert::hostId>(host->id())) {
        if (!isBuilt(*insert, phaseId_)) continue;
        for (const HostOpening& opening : insert->getOpenings()) {
          Ring ring;
          for (const Vec2 p : opening.boundary)
            ring.push_back({{left + (p.u - from) / length * width, host->getFoot() + p.v - f.frame.origin.z}});
          const auto [start, end] = std::ranges::minmax(ring, {}, [](const geo::Side& s) { return s.at.u; });
          if (end.at.u <= left || start.at.u >= left + width) continue;
          addOpening(surface, f, region, *insert, std::move(ring));
        }
      }
    }
  }
  static constexpr int kNobody = -1;
  void addSurfaces(const Facet& f, const std::vector<Region>& regions, int other, bool isShared) {
    for (const Region& whole : regions)
      for (const Region& region : withoutHoles(whole)) {
        if (!isSurface(region)) continue;
        EnergySurface surface = classified(f, region, isShared);
        if (other != kNobody) surface.spaces.push_back(other);
        if (model_.options.tier == EnergyAnalysisDetailModelTier::Final) {
          if (f.isSide())
            for (const VWall* wall : wallsOf(f)) addOpenings(surface, f, region, *wall);
          else addHoles(surface, f, region);
        }
        model_.surfaces.push_back(std::move(surface));
      }
  }

  // Each space with its own surfaces: they only know whether somebody is beyond.
  void addOwnSurfaces() {
    std::vector<double> shared(facets_.size());
    for (const FacetPair& p : findPairs(facets_)) {
      Facet a = facets_[std::size_t(p.first)], b = facets_[std::size_t(p.second)];
      for (const Region& r : takeCommon(a, b))
        for (const int i : {p.first, p.second}) shared[std::size_t(i)] += area(r);
    }
    for (std::size_t i = 0; i < facets_.size(); ++i) {
      const Facet& f = facets_[i];
      double all = 0;
      for (const Region& r : f.left) all += area(r);
      addSurfaces(f, f.left, kNobody, shared[i] > all / 2);
    }
  }

  // --- constructions, as the set of a space has them, or that of the project

  int construct(const EnergySurface& surface, ConstructionType kind) {
    const RoomElem& room = *rooms_[std::size_t(surface.spaces[0])];
    const auto* set = document_.find<ConstructionSetBase>(room.constructionSetId);
    if (!set) set = ConstructionSetBase::findOfProject(document_);
    const ConstructionRow* row = set ? set->getConstruction(kind) : nullptr;
    return row ? model_.numberOf({row->id, row->name, row->uValue, row->heat, row->light}) : -1;
  }
  void construct() {
    using enum ConstructionType;
    static constexpr ConstructionType kinds[]{InteriorWall,          ExteriorWall, Roof, Floor,
                                              NoOfConstructionTypes, ExteriorWall, Slab, Ceiling,
                                              NoOfConstructionTypes, Roof,         Slab, Slab};  // by gbXMLSurfaceType
    for (EnergySurface& s : model_.surfaces) {
      const ConstructionType kind = kinds[std::size_t(s.type)];
      if (kind != NoOfConstructionTypes) s.construction = construct(s, kind);
      for (EnergyOpening& o : s.openings) {
        if (o.type == gbXMLOpeningType::OpeningAir) continue;
        const bool isDoor = o.type == gbXMLOpeningType::SlidingDoor || o.type == gbXMLOpeningType::NonSlidingDoor;
        o.construction = construct(s, isDoor                ? Door
                                      : kind == Roof        ? Skylight
                                      : s.spaces.size() > 1 ? InteriorWindow
                                                            : ExteriorWindow);
      }
    }
  }

  void addShades() {
    std::vector<SlabShade> slabs;
    for (const auto& [slab, solid] : slabs_) slabs.push_back({slab->id(), solid});
    std::vector<SpaceFoot> feet;
    for (const Facet& f : facets_)
      if (!f.isSide()) {
        SpaceFoot& foot = feet.emplace_back(SpaceFoot{f.box, {}});
        for (const Region& r : f.left)
          for (const geo::Side& s : r.outer) foot.outline.push_back(flat(f.frame.at(s.at)));
      }
    std::set<ElementId> bounding;
    for (const Facet& f : facets_)
      for (const geo::Origin& o : f.origins) bounding.insert(o.source);
    addSlabShades(model_.shades, slabs, feet);
    addWallShades(model_.shades, document_, phaseId_, bounding, [&](Vec2 at, double low, double high) {
      bool isThere = false;
      roomsGrid_.eachNear({{at.u, at.v, low}, {at.u, at.v, high}}, [&](int number) {
        const RoomElem& room = *rooms_[std::size_t(number)];
        const double foot = room.getFoot();
        isThere |= foot < high - geo::kSag && foot + room.getHeight() > low + geo::kSag &&
                   room.getCircuit()->contains(at);
      });
      return isThere;
    });
  }

public:
  Maker(const ADocument& document, const EnergyModelOptions& options) : document_(document) {
    model_.options = options;
  }
  EnergyModel make() {
    if (model_.options.tier == EnergyAnalysisDetailModelTier::NotComputed) return std::move(model_);
    const bool wantsRooms = settings_.exportCategory == ElementId(BuiltInCategory::OST_Rooms);
    std::vector<const RoomElem*> rooms = findRooms(wantsRooms ? RoomKind::Room : RoomKind::Space);
    if (rooms.empty()) rooms = findRooms(wantsRooms ? RoomKind::Space : RoomKind::Room);
    for (const RoomElem* room : rooms) addSpace(*room);
    if (const auto* plane = document_.find<Level>(settings_.groundPlane)) ground_ = plane->elevation;
    findSlabs();
    document_.elements().each(classOf<SiteSurface>(),
                              [&](const Element& e) { terrain_.push_back(static_cast<const SiteSurface*>(&e)); });
    if (model_.options.includeShadingSurfaces) addShades();
    if (model_.options.tier == EnergyAnalysisDetailModelTier::FirstLevelBoundaries) addOwnSurfaces();
    else {
      for (const FacetPair& p : findPairs(facets_)) {
        Facet &a = facets_[std::size_t(p.first)], &b = facets_[std::size_t(p.second)];
        addSurfaces(a, takeCommon(a, b), b.space, true);
      }
      for (const Facet& f : facets_) addSurfaces(f, f.left, kNobody, false);
    }
    construct();
    model_.nameAll(document_);
    return std::move(model_);
  }
};

}  // namespace

EnergyModel EnergyModel::of(const ADocument& document, const EnergyModelOptions& options) {
  return Maker(document, options).make();
}

}  // namespace Vantrel::Engine
