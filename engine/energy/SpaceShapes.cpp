#include "engine/energy/SpaceShapes.h"
#include "engine/geometry/planes.h"
#include "engine/walls/WallLine.h"

namespace Vantrel::Engine {

using geo::Arrangement, geo::Frame, geo::Region, geo::Vec;

void SpaceShapes::add(const geo::Solid& solid) {
  std::vector<SpaceFace>& faces = spaces_.emplace_back();
  const geo::Outline box = solid.outline();
  heights_.push_back({box.min.z, box.max.z});
  for (int face = 0; face < solid.faces(); ++face) addFaces(faces, solid, face);
}

static geo::Outline boxOf(const SpaceFace& face) {
  geo::Outline box;
  for (const Vec p : face.rings[0]) box.add(p);
  return box;
}
SpaceShapes::Faces SpaceShapes::facesLooking(bool up) const {
  Faces found;
  for (std::size_t space = 0; space < spaces_.size(); ++space)
    for (const SpaceFace& face : spaces_[space]) {
      if (face.isUpright() || (face.normal.z > 0) != up) continue;
      const geo::Outline box = boxOf(face);
      found.grid.insert(int(found.all.size()), box);
      found.all.push_back({space, planOf(face), Frame::onNormal(face.rings[0][0], face.normal), box});
    }
  return found;
}

// --- ceilings go up into what lies over them

static constexpr double kHighest = 50;  // above a room that was left lower than its storey
static constexpr double kGap = 3;       // between two floors: with more, a storey or an attic lies there
static constexpr double kStep = 0.25;   // so far below the foot of a space, its floor may end

std::optional<SpaceShapes::Foot> SpaceShapes::footAbove(std::size_t space, Vec at) const {
  std::optional<Foot> lowest;
  feet_.grid.eachNear({at, at + Vec{0, 0, kHighest}}, [&](int number) {
    const Face& foot = feet_.all[std::size_t(number)];
    if (foot.space == space || !contains(foot.plan, flat(at))) return;
    const double height = plumbOnto(foot.plane, at).z;
    if (height > at.z - kFlat && height < (lowest ? lowest->height : at.z + kHighest)) lowest = {foot.space, height};
  });
  return lowest;
}

// Through all that is built, up to the floor on which the next space stands: into the middle of what is thickest there.
// Where nobody is above, an attic or a storey without spaces ends the way, and a low ceiling hangs under a flat roof.
std::optional<MovedPart> SpaceShapes::wayUp(std::size_t space, Vec at, Vec normal, double* top) const {
  constexpr double kFlatRoof = 0.1;  // what falls by less
  constexpr double kHeadroom = 5;    // where people stand
  const std::optional<Foot> next = footAbove(space, at);
  std::optional<EnergySlabs::Layer> thickest;
  double passed = at.z;
  bool hasFloor = false;
  for (const EnergySlabs::Layer& layer : slabs_.layersAt(flat(at), {at.z - kFlat, at.z + kHighest})) {
    const double gap = layer.heights.low - passed;
    if (next && layer.piece->solid->outline().min.z > next->height - geo::kSag) {
      const bool isFloorThere = thickest && passed > next->height - kStep;  // and this lies on it
      if (isFloorThere || layer.heights.high > heights_[next->space].high - kHeadroom) continue;
    }
    if (hasFloor && gap > kGap) break;
    if (!next && gap > kFlat && length(layer.normal / layer.normal.z - normal / normal.z) > kFlatRoof) break;
    if (!thickest || layer.thickness() > thickest->thickness() + geo::kSag) thickest = layer;
    passed = std::max(passed, layer.heights.high);
    hasFloor |= layer.piece->bears();
  }
  if (top) *top = passed;
  const auto lyingAt = [&](double height, Vec slope) { return Frame::onNormal({at.x, at.y, height}, slope); };
  if (thickest)
    return MovedPart{{},
                     lyingAt((thickest->heights.low + thickest->heights.high) / 2, thickest->normal),
                     thickest->piece->slab.sideAt(0)};
  if (next && next->height - at.z <= kGap) return MovedPart{{}, lyingAt((at.z + next->height) / 2, normal), {}};
  return std::nullopt;
}

static void sortLargestFirst(auto& parts) {
  std::ranges::stable_sort(parts, std::greater(), [](const auto& p) { return area(p.first); });
}

// Nothing is built over holes and strips beside walls: these go with the part around them, or with the largest one.
// Parts in one plane are one.
std::vector<MovedPart> SpaceShapes::joined(Parts parts) {
  sortLargestFirst(parts);
  std::vector<MovedPart> moved;
  std::vector<std::vector<const Region*>> regions;
  const auto isKnown = [](const auto& p) { return bool(p.second); };
  const auto largest = std::ranges::find_if(parts, isKnown);
  if (largest == parts.end()) return moved;
  for (const auto& [plan, own] : parts) {
    const auto liesAround = [&hole = plan](const auto& p) {
      const auto holds = [&](const geo::Side& s) { return contains({p.first.outer, {}}, s.at); };
      return p.second && !p.first.holes.empty() && std::ranges::all_of(hole.outer, holds);
    };
    const auto around = own ? parts.end() : std::ranges::find_if(parts, liesAround);
    const MovedPart& to = own ? *own : *(around == parts.end() ? largest : around)->second;
    const auto isSame = [&](const MovedPart& other) {
      return std::ranges::all_of(plan.outer, [&](const geo::Side& s) {
        const Vec at{s.at.u, s.at.v, 0};
        return std::abs(plumbOnto(other.plane, at).z - plumbOnto(to.plane, at).z) < geo::kSag / 10;
      });
    };
    const auto known = std::size_t(std::ranges::find_if(moved, isSame) - moved.begin());
    if (known == moved.size()) moved.push_back(to), regions.emplace_back();
    regions[known].push_back(&plan);
  }
  std::vector<MovedPart> all;
  for (std::size_t i = 0; i < moved.size(); ++i) {
    if (regions[i].size() == 1) {
      all.push_back({*regions[i][0], moved[i].plane, moved[i].slab});
      continue;
    }
    Arrangement whole(10 * geo::kNear);
    for (const Region* r : regions[i]) whole.add(*r, Arrangement::first);
    for (Region& r : whole.regions([](int own, int) { return own > 0; }))
      all.push_back({std::move(r), moved[i].plane, moved[i].slab});
  }
  return all;
}

std::vector<MovedPart> SpaceShapes::partsOfCeiling(std::size_t space, const SpaceFace& face) const {
  const Region plan = planOf(face);
  const Frame plane = Frame::onNormal(face.rings[0][0], face.normal);
  const auto under = [&](const Region& region, double* top) {
    const Vec2 at = pointsIn(region)[0];
    return wayUp(space, plumbOnto(plane, {at.u, at.v, 0}), face.normal, top);
  };
  double top = 0;
  std::optional<MovedPart> whole = under(plan, &top);
  geo::Outline box = boxOf(face);
  box.max.z = std::max(box.max.z, top) + kGap;
  Arrangement cut(10 * geo::kNear);
  cut.add(plan, Arrangement::first);
  Parts parts;
  if (face.isBent || std::abs(face.normal.z) < 0.5 || !slabs_.divide(cut, box)) parts.push_back({plan, whole});
  else
    for (Region& r : cut.regions([](int own, int) { return own > 0; })) {
      std::optional<MovedPart> own = under(r, nullptr);
      parts.push_back({std::move(r), std::move(own)});
    }
  const auto isBuilt = [](const auto& p) { return p.second && p.second->slab.source != ElementId(); };
  if (std::ranges::any_of(parts, isBuilt))
    for (auto& p : parts)
      if (!isBuilt(p)) p.second.reset();
  return joined(std::move(parts));
}

// The planes of a roof rise as a whole, so that they still meet in its ridges. False: what lies over the space is none,
// or several that do not meet.
static bool raiseRoof(std::vector<SpaceFace>& faces, const Moves& moves) {
  std::vector<double> rises(faces.size());
  bool hasSlope = false;
  for (const auto& [number, parts] : moves) {
    const SpaceFace& face = faces[number];
    if (parts.size() != 1 || length(cross(parts[0].plane.z(), face.normal)) > 1e-6) return false;
    const Vec at = face.rings[0][0];
    rises[number] = plumbOnto(parts[0].plane, at).z - at.z;
    hasSlope |= face.normal.z < 1 - 1e-6;
  }
  if (!hasSlope) return false;
  std::vector<SpaceFace> raised = faces;
  lift(raised, rises);
  for (const auto& [number, parts] : moves)
    for (const Vec corner : raised[number].isBent ? Outline3() : raised[number].rings[0])
      if (std::abs(parts[0].plane.height(corner)) > geo::kSag / 2) return false;
  faces = std::move(raised);
  return true;
}

void SpaceShapes::moveCeilings(std::size_t space) {
  std::vector<SpaceFace>& faces = spaces_[space];
  Moves moves;
  for (std::size_t i = 0; i < faces.size(); ++i)
    if (!faces[i].isUpright() && faces[i].normal.z > 0)
      if (std::vector<MovedPart> own = partsOfCeiling(space, faces[i]); !own.empty()) moves[i] = std::move(own);
  if (!raiseRoof(faces, moves)) moveParts(faces, moves);
}

// --- feet follow the ceilings below them

// The ceilings on which a face stands, and what each has of it: the highest first. Where no floor lies at the foot of
// the space, that rises in it, as in a lecture hall.
std::vector<SpaceShapes::Below> SpaceShapes::ceilingsUnder(std::size_t space, const SpaceFace& face) const {
  constexpr double kRise = 8;  // so high above the foot
  const double foot = face.rings[0][0].z;
  geo::Outline box = boxOf(face);
  box.min.z -= kGap, box.max.z += kRise;
  std::vector<Below> below;
  ceilings_.grid.eachNear(box, [&](int number) {
    const Face& ceiling = ceilings_.all[std::size_t(number)];
    if (ceiling.space == space || heights_[ceiling.space].low > foot - kFlat || !ceiling.box.intersects(box)) return;
    Arrangement both(10 * geo::kNear);
    both.add(planOf(face), Arrangement::first);
    both.add(ceiling.plan, Arrangement::second);
    for (Region& r : both.regions([](int own, int under) { return own > 0 && under > 0; })) {
      if (!isSurface(r)) continue;
      const Vec2 middle = pointsIn(r)[0];
      const double height = plumbOnto(ceiling.plane, {middle.u, middle.v, 0}).z;
      const auto floor = slabs_.thickestAt(middle, {foot - kGap, foot}),
                 slab = slabs_.thickestAt(middle, {height - kGap, height + kGap});
      const bool isLevel = floor && floor->heights.high > foot - kStep;
      if (height < foot - kGap || height > foot + (isLevel ? kFlat : kRise)) continue;
      below.push_back({height, std::move(r), {{}, ceiling.plane, slab ? slab->piece->slab.sideAt(0) : geo::Origin()}});
    }
  });
  std::ranges::stable_sort(below, std::greater(), &Below::height);
  return below;
}

std::vector<MovedPart> SpaceShapes::partsOfFoot(std::size_t space, const SpaceFace& face) const {
  Parts parts;
  std::vector<Region> left{planOf(face)};
  for (const Below& b : ceilingsUnder(space, face)) {
    Arrangement both(10 * geo::kNear);
    for (const Region& r : left) both.add(r, Arrangement::first);
    both.add(b.plan, Arrangement::second);
    for (Region& r : both.regions([](int own, int under) { return own > 0 && under > 0; }))
      parts.push_back({std::move(r), b.moved});
    left = both.regions([](int own, int under) { return own > 0 && under <= 0; });
  }
  std::ranges::move(partsOnFloors(std::move(left), face), std::back_inserter(parts));
  return joined(std::move(parts));
}

// Where nobody is below, each floor is level for who stands on it, however it slopes.
SpaceShapes::Parts SpaceShapes::partsOnFloors(std::vector<Region> left, const SpaceFace& face) const {
  Parts parts;
  if (left.empty()) return parts;
  geo::Outline box = boxOf(face);
  box.min.z -= kGap;
  Arrangement cut(10 * geo::kNear);
  for (const Region& r : left) cut.add(r, Arrangement::first);
  if (slabs_.divide(cut, box)) left = cut.regions([](int own, int) { return own > 0; });
  for (Region& r : left) parts.push_back({std::move(r), {}});
  sortLargestFirst(parts);
  std::map<const EnergySlabs::Piece*, MovedPart> floors;
  for (auto& [plan, moved] : parts) {
    const Vec2 at = pointsIn(plan)[0];
    const auto floor = slabs_.thickestAt(at, {box.min.z, box.max.z});
    if (!floor) continue;
    const double middle = (floor->heights.low + floor->heights.high) / 2;
    const MovedPart level{{}, Frame{{at.u, at.v, middle}}, floor->piece->slab.sideAt(0)};
    moved = floors.try_emplace(floor->piece, level).first->second;
  }
  return parts;
}

void SpaceShapes::moveFeet(std::size_t space) {
  std::vector<SpaceFace>& faces = spaces_[space];
  Moves moves;
  for (std::size_t i = 0; i < faces.size(); ++i)
    if (!faces[i].isUpright() && faces[i].normal.z < 0)
      if (std::vector<MovedPart> own = partsOfFoot(space, faces[i]); !own.empty()) moves[i] = std::move(own);
  moveParts(faces, moves);
}

void SpaceShapes::joinStoreys() {
  feet_ = facesLooking(false);
  for (std::size_t i = 0; i < spaces_.size(); ++i) moveCeilings(i);
  ceilings_ = facesLooking(true);
  for (std::size_t i = 0; i < spaces_.size(); ++i) moveFeet(i);
}

}  // namespace Vantrel::Engine
