/*
 * Turns the rooms or spaces of a document into an energy model: spaces, the surfaces round them
 * with their openings, constructions and shades. The solid of a room is shaped into faces, which
 * become facets; facets of neighbours are paired, and what they share or leave over is classified
 * as wall, floor, roof or air. Spaces, rooms and shapes go by one shared number, which facets and
 * surfaces carry along. The ground must be known before surfaces are classified, shades are taken
 * while the facets are still whole, and constructions wait until the surfaces exist.
 */
#include "engine/datums/Level.h"
#include "engine/document/IApplication.h"
#include "engine/document/names.h"
#include "engine/elements/shapes.h"
#include "engine/energy/EnergyDataSettings.h"
#include "engine/energy/EnergyModel.h"
#include "engine/energy/EnergySlabs.h"
#include "engine/energy/EnergyWalls.h"
#include "engine/energy/Ground.h"
#include "engine/energy/pieces.h"
#include "engine/energy/shades.h"
#include "engine/energy/SpaceShapes.h"
#include "engine/families/operation.h"
#include "engine/geometry/planes.h"
#include "engine/geometry/region.h"
#include "engine/hosts/Insert.h"
#include "engine/options/isBuilt.h"
#include "engine/phases/ProjectPhase.h"
#include "engine/rooms/ConstructionSet.h"
#include "engine/rooms/RoomElem.h"
#include "engine/rooms/roomSolid.h"

namespace Vantrel::Engine {

namespace {

using analysis::EnergyAnalysisDetailModelTier, analysis::gbXMLOpeningType, analysis::gbXMLSurfaceType;
using geo::Arrangement, geo::Frame, geo::Region, geo::Ring, geo::SolidPtr, geo::Vec;

// The boundary of a room in the middle of its walls, whatever stands in or beside these; round ones become flat pieces,
// which are numbered.
std::vector<geo::CurveLoop> flatBoundaryOf(const RoomElem& room) {
  std::vector<geo::CurveLoop> loops = room.getBoundary(BoundaryLocationType::WallCenter, false);
  for (geo::CurveLoop& loop : loops) {
    geo::CurveLoop flat;
    for (std::size_t i = 0; i < loop.curves.size(); ++i) {
      const std::vector<Vec> points = loop.curves[i].tessellate(kFlat);
      for (std::size_t k = 1; k < points.size(); ++k) {
        flat.curves.push_back(geo::Curve::line(points[k - 1], points[k]));
        // Curves and origins stay parallel lists: where the room names no origin for a curve, an
        // empty one fills the place.
        flat.origins.push_back(i < loop.origins.size() ? loop.origins[i] : geo::Origin());
        // An arc that yields four points becomes three lines with the parts 1, 2 and 3; a straight
        // side keeps its origin unnumbered.
        if (points.size() > 2) flat.origins.back().part = int(k);
      }
    }
    loop = std::move(flat);
  }
  return loops;
}

// Windows that do not say how they open stay shut.
gbXMLOpeningType typeOf(const Element& element, bool isInRoof) {
  using enum gbXMLOpeningType;
  if (const auto* insert = cast<Insert>(&element); insert && insert->isOpening()) return OpeningAir;
  const auto* type = element.document().find<ElementType>(element.typeId);
  const std::string way = type ? getOperation(*type) : "";
  // Looks for parts of words, so "hung" is also found in "double hung".
  const auto says = [&](auto... word) { return ((way.find(word) != std::string::npos) || ...); };
  if (element.getCategoryId() == ElementId(BuiltInCategory::OST_Doors))
    return says("slid") ? SlidingDoor : NonSlidingDoor;
  // The refusals come first because "inoperable" also contains "opera" and would otherwise count
  // as a window that opens.
  const bool opens = !says("fix", "inoperable", "notoperable", "nonoperable") &&
                     says("casement", "hung", "tilt", "turn", "awning", "hopper", "pivot", "slid", "louv", "jalousie",
                          "swing", "fold", "open", "opera", "vent");
  if (isInRoof) return opens ? OperableSkylight : FixedSkylight;
  return opens ? OperableWindow : FixedWindow;
}

// Works for one call: make() moves the model out at its end, so a Maker cannot be used twice.
class Maker {
public:
  Maker(const ADocument& document, const EnergyModelOptions& options) : document_(document), model_{options} {}
  EnergyModel make() {
    if (model_.options.tier == EnergyAnalysisDetailModelTier::NotComputed) return std::move(model_);
    const bool wantsRooms = settings_.exportCategory == ElementId(BuiltInCategory::OST_Rooms);
    std::vector<const RoomElem*> rooms = findRooms(wantsRooms ? RoomKind::Room : RoomKind::Space);
    // Rooms and spaces are not mixed: the other kind serves only if the chosen one yields nothing
    // at all.
    if (rooms.empty()) rooms = findRooms(wantsRooms ? RoomKind::Space : RoomKind::Room);
    SpaceShapes shapes(slabs_);
    for (const RoomElem* room : rooms) addSpace(shapes, *room);
    shapeSpaces(shapes);
    // Needs the lowest foot that addSpace has gathered, and must precede the surfaces, which are
    // split and classified by the ground.
    findGround();
    // Reads what is left of the facets, so it runs before takeCommon gets hold of them below.
    if (model_.options.includeShadingSurfaces) addShades();
    if (model_.options.tier == EnergyAnalysisDetailModelTier::FirstLevelBoundaries) addOwnSurfaces();
    else {
      for (const FacetPair& p : findPairs(facets_)) {
        // References, not copies: the loop over the facets after this one relies on what
        // takeCommon has done to them.
        Facet &a = facets_[std::size_t(p.first)], &b = facets_[std::size_t(p.second)];
        // A shared surface is made once, as seen from the first facet, and lists both spaces. What
        // remains of either facet follows below with an empty Beyond, which means the outside.
        addSurfaces(a, takeCommon(a, b), {true, areOpen(a, b), b.space});
      }
      for (const Facet& f : facets_) addSurfaces(f, f.left, {});
    }
    construct();
    model_.nameAll(document_);
    return std::move(model_);
  }

private:
  // The order of these members matters, as their initialisers use each other: the phase needs the
  // settings, the places need the phase, and slabs and walls need the places. The walls also take
  // the options out of the model.
  const ADocument& document_;
  const EnergyDataSettings& settings_ = EnergyDataSettings::in(document_);
  // Without energy settings of its own, a document is taken at the end of its last phase.
  const ElementId phaseId_ = EnergyDataSettings::of(document_) ? settings_.getProjectPhase()
                                                               : AllProjectPhases::getLastPhaseId(document_);
  EnergyModel model_;
  const std::vector<ModelPlace> places_ = findPlaces(true);
  const EnergySlabs slabs_{places_, phaseId_};
  const EnergyWalls walls_{places_, phaseId_, model_.options, settings_.sliverSpaceTolerance};
  // The index here is that of the space in the model and the number in the grid and in the facets.
  std::vector<const RoomElem*> rooms_;  // of the spaces
  geo::SpaceGrid roomsGrid_;
  std::vector<Facet> facets_;
  Ground ground_{findPlaces(false), phaseId_};  // nobody lets a site bound rooms

  // The document itself, and the models that its links show, or those that bound its rooms.
  std::vector<ModelPlace> findPlaces(bool onlyBounding) const {
    std::vector<ModelPlace> places = ModelPlace::in(const_cast<ADocument&>(document_), onlyBounding);
    // Links that are not built in the phase drop out; the document itself has no link and stays.
    std::erase_if(places, [&](const ModelPlace& p) { return p.link && !isBuilt(*p.link, phaseId_); });
    return places;
  }
  std::vector<const RoomElem*> findRooms(RoomKind kind) const {
    std::vector<const RoomElem*> found;
    document_.each<RoomElem>([&](const RoomElem& room) {
      // Rooms without a circuit must stay out: isIndoors and the shade test use getCircuit()
      // without asking whether there is one.
      if (room.kind == kind && room.isPlaced && room.phaseId == phaseId_ && isBuilt(room, {}) && room.getCircuit())
        found.push_back(&room);
    });
    return found;
  }

  void addSpace(SpaceShapes& shapes, const RoomElem& room) {
    const std::vector<geo::CurveLoop> boundary = flatBoundaryOf(room);
    // Two solids: the first reaches to the slabs and the middle of the walls and gives the faces,
    // the second follows the room's own boundary and gives the inner volume. If either fails, the
    // room is left out before anything is stored, so the shared numbering has no gaps.
    const SolidPtr solid = roomSolid(room, boundary, true, RoomReach::ToSlabs),
                   own = solid ? roomSolid(room, room.getBoundary(), true, RoomReach::WhereItGoesOn) : nullptr;
    if (!own) {
      document_.application().writeJournal("The energy model lacks " + room.number + " " + room.name +
                                           ": it has no solid.");
      return;
    }
    const auto* level = document_.find<Level>(room.levelId);
    EnergySpace space{room.id(), room.levelId, room.number, room.name};
    space.description = room.name + (level ? ", " + level->name : "");
    if (room.kind == RoomKind::Space) {
      // Carried over by number, so both enumerations must keep the same order; the same holds for
      // the condition below.
      space.spaceType = analysis::gbXMLSpaceType(int(room.spaceType));
      if (room.conditionType != mep::ConditionType::NoOfConditionTypes)
        space.conditionType = analysis::gbXMLConditionType(int(room.conditionType));
    }
    space.area = room.getArea();
    space.innerVolume = own->mass().volume;
    for (const geo::CurveLoop& loop : boundary) {
      Outline3& foot = space.boundary.emplace_back();
      // The loops are closed and made of lines, so the start of each side is enough.
      for (const geo::Curve& side : loop.curves) foot.push_back(side.from());
    }
    // Shapes, rooms and spaces must grow together and in this order: the grid takes its number
    // from the size of the list before the room is added.
    shapes.add(*solid);
    ground_.plane = std::min(ground_.plane, solid->outline().min.z);
    roomsGrid_.insert(int(rooms_.size()), room.getExtent());
    rooms_.push_back(&room);
    model_.spaces.push_back(std::move(space));
  }
  void shapeSpaces(SpaceShapes& shapes) {
    // Needs the solids of all spaces, hence not done while they are being added.
    shapes.joinStoreys();
    for (std::size_t i = 0; i < model_.spaces.size(); ++i) {
      EnergySpace& space = model_.spaces[i];
      space.volume = volumeOf(shapes.facesOf(i));
      for (const SpaceFace& face : shapes.facesOf(i)) {
        Facet f = facetOf(int(i), face);
        // Slivers get neither shell nor facet, so the number of a facet is not that of its face.
        if (!isSurface(f.left[0])) continue;
        for (const Region& r : withoutHoles(f.left[0])) space.shell.push_back(outlineOf(r, f.frame));
        const double outerFace = f.isSide() ? walls_.bodyAt(f).outerFace : 0;
        // The reach must get past the outer face of the wall: with that at 0.5 and a tolerance of
        // 1, it is at least 1. Other faces count from 0 and reach at least half the tolerance.
        f.reach = std::max(f.reach, outerFace + settings_.sliverSpaceTolerance / 2);
        facets_.push_back(std::move(f));
      }
    }
  }

  // Where nobody has said at which level it lies, no house stands above it.
  void findGround() {
    const EnergyDataSettings* own = EnergyDataSettings::of(document_);
    const auto* plane = own ? document_.find<Level>(own->getGroundPlane()) : nullptr;
    if (!plane) return;
    const bool isChosen = plane->id() == own->groundPlane;
    // A chosen level holds even if the spaces lie above it. Otherwise the higher of level and
    // lowest foot counts: with the level at 0, a foot at 5 gives 5, and one at -10 gives 0.
    // Without any level the lowest foot stays.
    ground_.plane = isChosen ? plane->elevation : std::max(plane->elevation, ground_.plane);
  }

  // --- what a surface is

  struct Beyond {                          // a surface
    bool isSpace = false, isOpen = false;  // to that space
    // Stays -1 where the neighbour is not named, as in addOwnSurfaces, even if isSpace is set.
    int space = -1;                        // where the surface belongs to both
  };

  // Measured as isSurface does, so small compact pieces count as strips too: 5 by 5 gives 50
  // against 60.
  static constexpr double kWidestStrip = 3;  // of those that walls leave beside others

  // Above a space that is lower than its storey.
  bool isIndoors(Vec at) const {
    // With no slab within 100 above, the point lies under the open sky, whatever room is below.
    if (!slabs_.find(at, 0, 100)) return false;
    bool found = false;
    roomsGrid_.eachNear({{at.x, at.y, at.z - 100}, at}, [&](int number) {
      const RoomElem& room = *rooms_[std::size_t(number)];
      const double foot = room.getFoot();
      constexpr double kStep = 1;  // what lies no higher is a finish
      // The room must lie below the point and contain it in plan, with no slab between. For a foot
      // at 0 and a point at 12, slabs from 1 to 12 above the foot are looked for; a point at 0.5
      // is accepted without that, as the range would be upside down.
      found = found ||
              (foot < at.z && room.getCircuit()->contains(flat(at)) &&
               (at.z - foot < kStep + geo::kShortCurve || !slabs_.find({at.x, at.y, foot}, kStep, at.z - foot)));
    });
    return found;
  }
  // Of a strip, half way between its long sides: most of it borders on what that does.
  static Vec2 middleOf(const Region& region) {
    return isSurface(region, kWidestStrip) ? pointsIn(region)[0] : pointIn(region);
  }
  // What is left of a storey where the walls of the next one are thinner, or stand elsewhere.
  bool isLedge(const Region& region, const Frame& frame, bool looksDown) const {
    constexpr double kStep = 0.25;
    // Only strips can be ledges; a wide piece is a roof or a floor in its own right.
    if (isSurface(region, kWidestStrip)) return false;
    const Vec at = frame.at(middleOf(region));
    // Walls are sought just clear of the slab: if it reaches from 10 to 11, between 11.25 and 11.5
    // for a face that looks up, and between 9.5 and 9.75 for one that looks down. Where no slab is
    // found, the height of the piece stands for both its faces.
    const auto layer = slabs_.thickestAt(flat(at), {at.z - kThickestSlab, at.z + kThickestSlab});
    const geo::Heights slab = layer ? layer->heights : geo::Heights{at.z, at.z};
    return walls_.areAt(flat(at), looksDown ? geo::Heights{slab.low - 2 * kStep, slab.low - kStep}
                                            : geo::Heights{slab.high + kStep, slab.high + 2 * kStep});
  }

  // Stairs may lead through its middle.
  const EnergySlabs::Piece* slabAt(const Facet& f, const Region& region) const {
    // Tries the points in turn, the best one first, and takes the first slab found on the outer
    // side of the facet. Null means that none of them has a slab.
    for (const Vec2 point : pointsIn(region)) {
      const Vec at = f.frame.at(point);
      if (const EnergySlabs::Piece* slab = f.looksDown() ? slabs_.find(at, -kThickestSlab, geo::kSag)
                                                         : slabs_.find(at, -geo::kSag, kThickestSlab))
        return slab;
    }
    return nullptr;
  }
  void name(ElementId& elementId, ElementId& linkedId, const Built& built) const {
    elementId = built.place->idOf(*built.element);
    linkedId = built.place->linkedIdOf(*built.element);
  }
  Built builtAt(const Facet& side) const {
    // Origins that lead to no HostObj are passed over; callers tell by the missing element that
    // nothing is built there.
    for (const geo::Origin& o : side.origins)
      if (const Built own = walls_.find(o); cast<HostObj>(own.element)) return own;
    return {};
  }
  // Where one of two sides ends at a mere line, as that of a gallery does, nothing is between them.
  bool areOpen(const Facet& a, const Facet& b) const {
    return a.isSide() && !(builtAt(a).element && builtAt(b).element);
  }
  // With what is built there.
  EnergySurface classified(const Facet& f, const Region& region, const Beyond& beyond, bool isUnderground) const {
    using enum gbXMLSurfaceType;
    constexpr double kStep = 1;  // by which a floor on the ground may lie above or below it
    const Vec at = f.frame.at(middleOf(region));
    // Starts as air and stays so on the paths below that find nothing built between two spaces.
    // The facet's own space comes first, and construct takes its set from there.
    EnergySurface surface{SurfaceAir, {f.space}, {}, outlineOf(region, f.frame)};
    if (f.isSide()) {
      Built built = builtAt(f);
      if (!built.element || beyond.isOpen) return surface;
      // The origin only proves that something is built; where walls are found at the facet, the
      // first of them gives the name and the ids.
      if (const std::vector<Built> walls = walls_.wallsAt(f); !walls.empty()) built = walls[0];
      name(surface.elementId, surface.linkedId, built);
      surface.nameAfter(*built.element);
      // A point just past the outer face, to learn what lies behind the wall.
      const Vec there = at + f.frame.z() * (f.reach + kFlat);
      const bool isInWall = !isSurface(region, kWidestStrip) && walls_.areAt(flat(there), {at.z - kFlat, at.z + kFlat});
      const bool isInner = beyond.isSpace || isInWall || isIndoors(there);
      // Inner wins over underground: a strip that another wall abuts, or a side with a room behind
      // it, is interior even below the ground.
      surface.type = isInner ? InteriorWall : isUnderground ? UndergroundWall : ExteriorWall;
      return surface;
    }
    const EnergySlabs::Piece* slab = slabAt(f, region);
    if (slab) {
      name(surface.elementId, surface.linkedId, {slab->slab.slab, &slab->slab.place});
      surface.nameAfter(*slab->slab.slab);
    }
    if (beyond.isSpace) {
      // A plenum's floor is the ceiling of the space beneath it.
      const bool isBelowPlenum = f.looksDown() && rooms_[std::size_t(f.space)]->isPlenum;
      if (slab) surface.type = isBelowPlenum ? Ceiling : InteriorFloor;
      return surface;
    }
    // A floor 2 above the ground is raised, one 3 below it is an underground slab, and one at 0.5
    // either way lies on grade. Ledges are sorted out before, whatever their height.
    const double above = at.z - ground_.heightAt(flat(at));
    if (isLedge(region, f.frame, f.looksDown())) surface.type = InteriorFloor;
    else if (!f.looksDown()) surface.type = above < 0 ? UndergroundCeiling : Roof;
    else surface.type = above > kStep ? RaisedFloor : above < -kStep ? UndergroundSlab : SlabOnGrade;
    return surface;
  }

  // --- surfaces, and what is open in them

  void addOpening(EnergySurface& surface, const Facet& f, const Region& region, const Built& built, Ring ring) const {
    // Rings must run the positive way round, since only regions with a positive count of the hole
    // are taken below.
    if (area(ring) < 0) std::ranges::reverse(ring);
    Arrangement both(10 * geo::kNear);
    both.add(region, Arrangement::first);
    both.add(ring, Arrangement::second);
    // Depends on the type that classified has given: only in a Roof do windows become skylights.
    const gbXMLOpeningType type = typeOf(*built.element, surface.type == gbXMLSurfaceType::Roof);
    // Just the part of the ring within this region counts, so a window across two pieces leaves an
    // opening in each.
    for (const Region& r : both.regions([](int own, int hole) { return own > 0 && hole > 0; })) {
      if (!isSurface(r, kFlat)) continue;  // where a dormer ends, a little of its hole may be left
      EnergyOpening& opening = surface.openings.emplace_back(EnergyOpening{{}, type, outlineOf(r, f.frame)});
      name(opening.elementId, opening.linkedId, built);
      opening.nameAfter(*built.element);
    }
  }
  void addOpenings(EnergySurface& surface, const Facet& f, const Region& region) const {
    if (f.isSide()) {
      for (EnergyWalls::Opening& o : walls_.openingsIn(f, region))
        addOpening(surface, f, region, o.built, std::move(o.ring));
      return;
    }
    slabs_.eachHole(f.box, [&](const EnergySlabs::Hole& hole) {
      Ring ring;
      constexpr double kSameSlab = 0.25;  // the roof of a dormer lies over the hole in the other one, as does glass
      double away = 0;
      for (const Vec p : hole.corners) {
        // The corners are moved straight up or down onto the facet, and the farthest one decides:
        // with corners 0.1 and 0.3 away, the hole belongs to another slab.
        const Vec there = plumbOnto(f.frame, p);
        away = std::max(away, std::abs(there.z - p.z));
        ring.push_back({f.frame.in(there)});
      }
      if (away <= kSameSlab) addOpening(surface, f, region, {hole.element, hole.place}, std::move(ring));
    });
  }
  void addSurface(const Facet& f, const Region& region, const Beyond& beyond, bool isUnderground) {
    if (!isSurface(region)) return;
    EnergySurface surface = classified(f, region, beyond, isUnderground);
    // The neighbour comes second; construct takes more than one space as the sign of an inner
    // window.
    if (beyond.space >= 0) surface.spaces.push_back(beyond.space);
    if (model_.options.tier == EnergyAnalysisDetailModelTier::Final) addOpenings(surface, f, region);
    model_.surfaces.push_back(std::move(surface));
  }
  void addSurfaces(const Facet& f, const std::vector<Region>& regions, const Beyond& beyond) {
    for (const Region& whole : regions)
      for (const Region& region : withoutHoles(whole)) {
        // Only outer sides are divided by the ground. Floors and roofs are compared with it as a
        // whole in classified, and what lies between two spaces does not ask for it.
        if (!f.isSide() || beyond.isSpace) {
          addSurface(f, region, beyond, false);
          continue;
        }
        const Ground::Parts parts = ground_.divide(region, f.frame, f.reach);
        for (const Region& r : parts.above) addSurface(f, r, beyond, false);
        for (const Region& r : parts.below) addSurface(f, r, beyond, true);
      }
  }

  // Each space with its own surfaces: they only know whether somebody is beyond.
  void addOwnSurfaces() {
    std::vector<double> shared(facets_.size()), open(facets_.size());
    for (const FacetPair& p : findPairs(facets_)) {
      // Copies, so that each pair is measured against whole facets and these are still whole when
      // their surfaces are made.
      Facet a = facets_[std::size_t(p.first)], b = facets_[std::size_t(p.second)];
      const bool isOpen = areOpen(a, b);
      for (const Region& r : takeCommon(a, b))
        for (const int i : {p.first, p.second}) (isOpen ? open : shared)[std::size_t(i)] += area(r);
    }
    for (std::size_t i = 0; i < facets_.size(); ++i) {
      const Facet& f = facets_[i];
      double all = 0;
      for (const Region& r : f.left) all += area(r);
      const bool isOpen = open[i] > shared[i];
      // A facet is not divided here but judged by its larger part: of 100, with 30 shared and 25
      // open, 55 exceed the half and it borders on a space; with 30 and 15 it does not.
      addSurfaces(f, f.left, {shared[i] + open[i] > all / 2, isOpen});
    }
  }

  // --- constructions, as the set of a space has them, or that of the project

  int construct(const EnergySurface& surface, ConstructionType kind) {
    // Surfaces between two spaces take the set of the first one. The result is a number within the
    // model, or -1 if no set has a row for this kind.
    const RoomElem& room = *rooms_[std::size_t(surface.spaces[0])];
    const auto* set = document_.find<ConstructionSetBase>(room.constructionSetId);
    if (!set) set = ConstructionSetBase::findOfProject(document_);
    const ConstructionRow* row = set ? set->getConstruction(kind) : nullptr;
    return row ? model_.numberOf({row->id, row->name, row->uValue, row->heat, row->light}) : -1;
  }
  void construct() {
    using enum ConstructionType;
    // The place in the table is the value of the type, so the order must follow that enumeration,
    // and a type beyond these twelve would need an entry. NoOfConstructionTypes marks those that
    // get no construction.
    static constexpr ConstructionType kinds[]{InteriorWall,          ExteriorWall, Roof, Floor,
                                              NoOfConstructionTypes, ExteriorWall, Slab, Ceiling,
                                              NoOfConstructionTypes, Roof,         Slab, Slab};  // by gbXMLSurfaceType
    for (EnergySurface& s : model_.surfaces) {
      const ConstructionType kind = kinds[std::size_t(s.type)];
      if (kind != NoOfConstructionTypes) s.construction = construct(s, kind);
      for (EnergyOpening& o : s.openings) {
        if (o.type == gbXMLOpeningType::OpeningAir) continue;
        const bool isDoor = o.type == gbXMLOpeningType::SlidingDoor || o.type == gbXMLOpeningType::NonSlidingDoor;
        // The order decides: a door stays a door even in a roof. Openings are made in the Final
        // tier alone, where shared surfaces list both spaces, so their count tells inner windows
        // from outer ones.
        o.construction = construct(s, isDoor                ? Door
                                      : kind == Roof        ? Skylight
                                      : s.spaces.size() > 1 ? InteriorWindow
                                                            : ExteriorWindow);
      }
    }
  }

  void addShades() {
    std::vector<SlabShade> slabs;
    for (const EnergySlabs::Piece& p : slabs_.pieces())
      slabs.push_back({p.slab.place.idOf(*p.slab.slab), p.slab.place.linkedIdOf(*p.slab.slab), p.solid});
    std::vector<SpaceFoot> feet;
    std::vector<geo::Heights> heights(rooms_.size());  // what hangs within a space is no shade
    // Joined over all facets of a space, this gives its full height, which its foot and its head
    // both receive below.
    for (const Facet& f : facets_) heights[std::size_t(f.space)].add({f.box.min.z, f.box.max.z});
    std::set<const Element*> bounding;
    for (const Facet& f : facets_) {
      if (f.isSide()) {
        // Walls that already bound a space are remembered, so that addWallShades does not add them
        // again.
        for (const Built& wall : walls_.bodyAt(f).layers) bounding.insert(wall.element);
        continue;
      }
      SpaceFoot& foot = feet.emplace_back(SpaceFoot{f.box, {}});
      foot.box.min.z = heights[std::size_t(f.space)].low, foot.box.max.z = heights[std::size_t(f.space)].high;
      for (const Region& r : f.left)
        for (const geo::Side& s : r.outer) foot.outline.push_back(flat(f.frame.at(s.at)));
    }
    addSlabShades(model_.shades, slabs, feet);
    const auto isInSpace = [&](Vec2 at, double low, double high) {
      bool isThere = false;
      roomsGrid_.eachNear({{at.u, at.v, low}, {at.u, at.v, high}}, [&](int number) {
        const RoomElem& room = *rooms_[std::size_t(number)];
        const double foot = room.getFoot();
        // The heights must overlap by more than kSag: a wall from 10 to 13 on top of a space from
        // 0 to 10 is not within it.
        isThere |= foot < high - geo::kSag && foot + room.getHeight() > low + geo::kSag &&
                   room.getCircuit()->contains(at);
      });
      return isThere;
    };
    for (const ModelPlace& place : places_) addWallShades(model_.shades, place, phaseId_, bounding, isInSpace);
  }
};

}  // namespace

EnergyModel EnergyModel::of(const ADocument& document, const EnergyModelOptions& options) {
  return Maker(document, options).make();
}

}  // namespace Vantrel::Engine
