// Where instances stand: at a point, on a floor, on a plane, along a line. In walls: inWalls.cpp
#include <cmath>
#include "engine/connectors/fittingCategories.h"
#include "engine/cuts/SolidCut.h"
#include "engine/datums/Level.h"
#include "engine/document/ADocument.h"
#include "engine/document/wholes.h"
#include "engine/elements/Properties.h"
#include "engine/families/columnEnds.h"
#include "engine/families/Family.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/families/properties.h"
#include "engine/geometry/planes.h"
#include "engine/hosts/onSlabs.h"
#include "engine/placement/EndOnLevel.h"
#include "engine/solids/bend.h"
#include "engine/solids/feature.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Trf, geo::Vec;

FamilyInstance::Stand FamilyInstance::getStand() const {
  if (!(superId == ElementId())) return Stand::InWhole;
  if (!(hostId == ElementId())) return liesOnHost ? Stand::OnSlab : Stand::InWall;
  if (!(floorId == ElementId())) return Stand::OnSlab;
  return driver ? Stand::AlongCurve : workPlane ? Stand::OnPlane : Stand::OnLevel;
}

// --- new ones

static Edit<FamilyInstance> newInstance(ADocument& document, const FamilySymbol& symbol, ElementId levelId,
                                        StructuralType structuralType) {
  const Edit<FamilyInstance> made = document.add<FamilyInstance>();
  made->typeId = symbol.id();
  made->boundParameters = symbol.instanceValues;
  made->levelId = levelId;
  made->structuralType = structuralType;
  return made;
}

// Up to the next level, or as high as the type where there is none.
static void reachUp(const Edit<FamilyInstance>& made, const FamilySymbol& symbol, const Level& base) {
  const Level* next = findNextLevel(made->document(), base.elevation);
  made->top = next ? TopLevel{next->id()} : TopLevel{base.id(), symbol.length};
}

// A wall on the face of a mass has no line: what cuts it stands in its middle, along it, and leans as it does.
static std::optional<Trf> placeWithin(const HostObj& wall, Vec at) {
  const geo::RepPtr rep = wall.getGeometry();
  std::vector<geo::Frame> sides;
  for (const HostObj::Side side : {HostObj::Side::Exterior, HostObj::Side::Interior})
    for (const geo::Reference& face : wall.getFaces(side)) {
      const std::optional<geo::Located> found = locate(rep, face);
      if (!found || found->face < 0) continue;
      const geo::Surface surface = found->solid().surface(found->face);
      if (const auto* plane = std::get_if<geo::Plane>(&surface)) {
        sides.push_back(plane->frame);
        break;
      }
    }
  if (sides.size() < 2) return {};
  const geo::Frame& outer = sides[0];
  const Vec out = outer.z(), x = unit(cross(out, {0, 0, 1}));
  return Trf{x, out, cross(x, out), at - out * ((outer.height(at) - sides[1].height(at)) / 2)};
}

ElementId FamilyInstance::create(ADocument& document, const XYZ& location, const FamilySymbol& symbol,
                                 const Element* host, ElementId levelId, StructuralType structuralType) {
  const Edit<FamilyInstance> made = newInstance(document, symbol, levelId, structuralType);
  made->position = location;
  const Level* base = document.find<Level>(levelId);
  if (base && document.at<Family>(symbol.familyId).isColumn()) reachUp(made, symbol, *base);
  if (const auto* own = cast<HostObj>(host)) {
    made->liesOnHost = !own->getCurve() && document.at<Family>(symbol.familyId).cutsHosts;
    (own->getCurve() || made->liesOnHost ? made->hostId : made->floorId) = own->id();
    if (own->getCurve()) made->goInto(*own, geo::toVec(location));
    else if (made->liesOnHost)
      if (const std::optional<Trf> within = placeWithin(*own, geo::toVec(location))) made->placeAt(*within);
  } else if (cast<FamilyInstance>(host)) made->floorId = host->id();  // a footing under its column
  return made->id();
}

ElementId FamilyInstance::create(ADocument& document, const Curve& curve, const FamilySymbol& symbol, ElementId levelId,
                                 StructuralType structuralType) {
  if (!document.at<Family>(symbol.familyId).hasLength()) return {};
  const Edit<FamilyInstance> made = newInstance(document, symbol, levelId, structuralType);
  made->driver = curve;
  const std::optional<geo::Frame> plane = geo::planeOf({&curve, 1}, {});
  const bool standsUp = curve.kind() != Curve::Kind::line && plane && std::abs(plane->z().z) <= geo::kEqual;
  if (structuralType == StructuralType::Brace || (structuralType == StructuralType::Beam && standsUp))
    made->angle = -geo::kPi / 2;
  // Beams go with the level on which they lie, all others with their own or the nearest one.
  const Level* level = document.find<Level>(levelId);
  const bool bearsNothing = structuralType == StructuralType::NonStructural;
  if (!level && bearsNothing) level = findNearestLevel(document, curve.from().z);
  if (level && (bearsNothing || (structuralType == StructuralType::Beam && liesIn(curve, *level->getPlane()))))
    made->putOn(*level);
  made->endLevelId = made->findEndLevel();
  return made->id();
}

// Braces and slanted columns reach from storey to storey: one end lies on their own level or near it, the other one on
// another. A knee brace hangs below that. None: both go with their own.
ElementId FamilyInstance::findEndLevel() const {
  const bool reachesUp = structuralType == StructuralType::Brace || structuralType == StructuralType::Column;
  if (!reachesUp || !driver || driver->kind() != Curve::Kind::line || !document().find<Level>(levelId)) return {};
  std::array<ElementId, 2> there;
  for (const int end : {0, 1}) {
    double off = 0;
    const Level* level = findNearestLevel(document(), (end ? driver->to() : driver->from()).z, &off);
    if (std::abs(off) <= EndOnLevel::kNearLevel) there[std::size_t(end)] = level->id();
  }
  const auto [from, to] = there;
  if (from == levelId || to == levelId) return from == to ? ElementId() : from == levelId ? to : from;
  const bool hangs = structuralType == StructuralType::Brace &&
                     (from == to || from == ElementId() || to == ElementId());
  return !hangs ? ElementId() : from == ElementId() ? to : from;
}
void FamilyInstance::setCurve(const Curve& curve) {
  Parent::setCurve(curve);
  endLevelId = findEndLevel();
}

static Vec laidInto(const geo::Frame& plane, Vec v) { return v - plane.z() * dot(plane.z(), v); }

// Families are drawn as they stand on the ground: those for walls have their backs to the north and are seen from the
// south, those for ceilings hang down. On a face where they belong their backs lie on it, and they look out of it.
static Trf laidOn(const Family& family, Vec x, Vec out) {
  if (family.hosting == FamilyHostingBehavior::Wall && std::abs(out.z) < 0.5) {
    const Vec up = cross(out, x);
    return up.z < -geo::kNear ? Trf{-x, -out, -up, {}} : Trf{x, -out, up, {}};  // never on its head
  }
  const Vec z = family.hosting == FamilyHostingBehavior::Ceiling ? -out : out;
  return {x, cross(z, x), z, {}};
}
static bool standsIn(const geo::Frame& plane, const Trf& axes) { return std::abs(dot(plane.z(), axes.z)) < 0.5; }

ElementId FamilyInstance::createOn(ADocument& document, const Element& plane, const XYZ& location, const XYZ& direction,
                                   const FamilySymbol& symbol) {
  const geo::Frame in = *plane.getPlane();
  const Vec at = geo::toVec(location), way = laidInto(in, geo::toVec(direction));
  const Vec x = length(way) > geo::kEqual ? unit(way) : in.x;
  Trf there = laidOn(document.at<Family>(symbol.familyId), x, in.z());
  there.origin = at - in.z() * in.height(at);
  const Edit<FamilyInstance> made = newInstance(document, symbol, plane.levelId, StructuralType::NonStructural);
  made->placeAt(there);
  made->putOn(plane);
  return made->id();
}
ElementId FamilyInstance::createOn(ADocument& document, const Element& plane, const Curve& line,
                                   const FamilySymbol& symbol) {
  const geo::Frame in = *plane.getPlane();
  const Vec from = line.from() - in.z() * in.height(line.from()), to = line.to() - in.z() * in.height(line.to());
  const Edit<FamilyInstance> made = newInstance(document, symbol, plane.levelId, StructuralType::NonStructural);
  made->driver = Curve::line(from, to);
  const Vec x = unit(to - from);
  made->placeAt({x, cross(in.z(), x), in.z(), from});
  made->putOn(plane);
  return made->id();
}

// What it was put on and may cut: a floor, say, or what has the face that its plane follows. Null: it stands in a wall,
// or on its own.
static const Element* supportOf(const FamilyInstance& e) {
  const ADocument& document = e.document();
  const Element* support = e.liesOnHost ? document.find(e.hostId) : nullptr;
  if (const Element* plane = e.workPlane ? document.find(e.workPlane->planeId) : nullptr)
    for (const Field& f : plane->getRuntimeClass().uses)
      f.eachId(*plane, [&](ElementId id) {
        if (const Element* on = document.find(id); on && on->canBeCut()) support = on;
      });
  return support && support->canBeCut() ? support : nullptr;
}

// A wall asks for the openings in it. All that instances lie on is cut as others cut each other.
void FamilyInstance::renewHostCut() const {
  if (!document().isModifiable() || (!liesOnHost && !workPlane)) return;
  const Element* host = supportOf(*this);
  const ElementId faceOf = host && !liesOnHost ? host->id() : ElementId();
  if (faceOfId != faceOf) document().edit(*this)->faceOfId = faceOf;
  const FamilySymbol* type = host ? getMasterFamilySymbol() : nullptr;
  const bool cuts = type && document().at<Family>(type->familyId).cutsHosts;
  bool isKnown = false;
  for (const SolidCut* cut : document().users<&SolidCut::cutterId>(id()))
    if (cuts && cut->cutId == host->id()) isKnown = true;
    else if (cast<HostCut>(cut)) document().remove({cut->id()});
  if (!cuts || isKnown) return;
  const auto made = document().add<HostCut>();
  made->cutterId = id();
  made->cutId = host->id();
}

// --- its axes

// The shortest way from upright; upside down about x.
static Trf turnedUp(Vec up) {
  if (near(up, {0, 0, 1}, geo::kEqual)) return {};
  if (near(up, {0, 0, -1}, geo::kEqual)) return {{1, 0, 0}, {0, -1, 0}, {0, 0, -1}, {}};
  return geo::shortestTurn({0, 0, 1}, up);
}
// Square to the plane of a curve that is not straight: upwards, or so that a quarter turn leads upwards.
static std::optional<Vec> normalOf(const Curve& curve) {
  const std::optional<geo::Frame> plane = curve.kind() == Curve::Kind::line ? std::nullopt
                                                                            : geo::planeOf({&curve, 1}, {});
  if (!plane) return {};
  const Vec z = plane->z(), way = curve.to() - curve.from();
  const double side = std::abs(z.z) > geo::kEqual ? z.z : dot(z, cross(way, {0, 0, 1}));
  return side < 0 ? -z : z;
}
// A column's z leads along its line; the x of all others does. Their z is square to the plane of a curve, and as far
// upwards as can be on a line.
static Trf alongCurve(const Curve& curve, double at, bool isColumn) {
  const Curve::Jet here = curve.at(at);
  const Vec way = unit(here.d1);
  if (isColumn) {
    Trf t = turnedUp(way);
    t.origin = here.point;
    return t;
  }
  const Vec aside = cross(normalOf(curve).value_or(Vec{0, 0, 1}), way),
            y = length(aside) > geo::kParallel ? unit(aside) : Vec{0, 1, 0};
  return {way, y, cross(way, y), here.point};
}
// Before it is turned by its angle.
static Trf baseOf(const FamilyInstance& e, int end = 0) {
  if (e.driver) return alongCurve(*e.driver, end ? e.driver->end() : e.driver->start(), e.isSlantedColumn());
  Trf t = turnedUp(geo::toVec(e.upright));
  t.origin = geo::toVec(e.position);
  return t;
}
static bool turnsAboutX(const FamilyInstance& e) { return e.driver && !e.isSlantedColumn(); }
static Trf axesOf(const FamilyInstance& e, int end = 0) {
  const double c = std::cos(e.angle), s = std::sin(e.angle);
  return baseOf(e, end) *
         (turnsAboutX(e) ? Trf{{1, 0, 0}, {0, c, s}, {0, -s, c}, {}} : Trf{{c, s, 0}, {-s, c, 0}, {0, 0, 1}, {}});
}

// A wall on a face has gone with that, and perhaps turned: what cuts it goes into its middle again, the shortest way.
static void followFaceOfWall(const FamilyInstance& e) {
  ADocument& document = e.document();
  const bool mayFollow = e.liesOnHost && !e.driver && document.isModifiable();
  const HostObj* wall = mayFollow ? document.find<HostObj>(e.hostId) : nullptr;
  if (!wall || !(wall->getCategoryId() == BuiltInCategory::OST_Walls)) return;
  const Trf now = axesOf(e);
  std::optional<Trf> within;
  whileUncut(*wall, [&] { within = placeWithin(*wall, now.origin); });
  if (!within) return;
  const Vec out = dot(within->y, now.y) < 0 ? -within->y : within->y;
  if (near(now.origin, within->origin) && near(now.y, out)) return;
  Trf there = geo::shortestTurn(now.y, out) * now;
  there.origin = within->origin;
  document.edit(e)->placeAt(there);
}

void FamilyInstance::placeAt(const Trf& axes) {
  if (!driver) {
    position = geo::toXYZ(axes.origin);
    upright = geo::toXYZ(unit(axes.z));
  }
  const Trf own = *baseOf(*this).inverse() * axes;
  angle = turnsAboutX(*this) ? std::atan2(own.y.z, own.y.y) : std::atan2(own.x.y, own.x.x);
}

// A flip is a half turn, a mirrored shape, or both; so the placement itself never mirrors. What follows a curve then
// begins at its other end.
Trf FamilyInstance::getTrf() const {
  const double turn = flippedX ? -1 : 1;
  if (driver || liesOnHost || !(upright.get_Z() == 1)) {
    const Trf axes = axesOf(*this, flippedX && turnsAboutX(*this));
    return {axes.x * turn, axes.y * turn, axes.z, axes.origin};
  }
  const double c = std::cos(angle + turn_) * turn, s = std::sin(angle + turn_) * turn;
  return {{c, s, 0}, {-s, c, 0}, {0, 0, 1}, geo::toVec(location_)};
}

// A family that nobody has drawn reaches nowhere, and stays as it is.
void FamilyInstance::renewBend() const {
  bent_ = nullptr;
  if (!driver || driver->kind() == Curve::Kind::line) return;
  const FamilySymbol* type = getMasterFamilySymbol();
  const geo::RepPtr straight = type && document().at<Family>(type->familyId).definition ? getWholeRep() : nullptr;
  if (!straight) return;
  if (const SymbolShapePtr shape = getShape(); shape && !shape->parts.empty())
    throw geo::GeometryError("Parts that are elements cannot follow a curve.");
  bent_ = bent(*straight, (flippedX ? driver->reversed() : *driver).transformed(*getTrf().inverse()));
}

void FamilyInstance::regenerate(ADocument&) const {
  renewValues();
  followPlane();
  followGround();
  followFaceOfWall(*this);
  keepHead();
  renewBend();
  location_ = driver ? geo::toXYZ(driver->from()) : position;
  if (const std::optional<double> foot = heightAtTarget(*this, 0))
    location_ = XYZ(position.get_X(), position.get_Y(), *foot);
  turn_ = 0;
  if (getStand() == Stand::InWall) renewPlaceInWall();
  renewHostCut();
  renewTargetCuts(*this);
  renewParts();
}

// --- other places

void FamilyInstance::transform(const Trf& by) {
  if (const CurvePtr line = getHostLine()) return slide(*line, by);
  const Vec foot = baseOf(*this).origin;
  eachHeight([&](ElementId, double& above) { above += by.point(foot).z - foot.z; });
  if (by.mirrors()) flippedY = !flippedY;
  if (!driver && !workPlane && upright.get_Z() == 1 && !isFittingCategory(getCategoryId()))
    return Parent::transform(by);
  Trf there = by * axesOf(*this);
  if (by.mirrors()) there.y = -there.y;
  if (driver) driver = driver->transformed(by);
  placeAt(there);
}

bool FamilyInstance::hasOwnPlace() const { return getStand() != Stand::InWall && getStand() != Stand::InWhole; }

geo::Feature FamilyInstance::getFeature(const geo::Reference& part) const {
  if (part.name) return Parent::getFeature(part);
  if (getStand() == Stand::InWall) return {getPlaceInWall()};
  return {driver ? driver->from() : geo::toVec(position)};
}

// --- on a floor or a level

// Of the floor on which somebody stands, or of the column over a footing. None: it is neither.
static std::optional<double> footOf(const Element* support) {
  if (const auto* slab = cast<HostObj>(support)) return slab->getFoot();
  if (const auto* column = cast<FamilyInstance>(support)) return column->getLocation().get_Z();
  return {};
}
// A socket on the side of a wall goes up with the storey of that, which its plane does not tell. In a facade through
// several storeys, what hangs higher up belongs to another one.
static const Level* findLevelOfFace(const FamilyInstance& e) {
  const Element* support = e.workPlane ? e.document().find(e.faceOfId) : nullptr;
  const Level* level = support ? e.document().find<Level>(support->levelId) : nullptr;
  if (!level || std::abs(cross(geo::toVec(e.workPlane->x), geo::toVec(e.workPlane->y)).z) > geo::kNear) return nullptr;
  const Level* next = findNextLevel(e.document(), level->elevation);
  return next && axesOf(e).origin.z >= next->elevation ? nullptr : level;
}
void FamilyInstance::followGround() const {
  const Stand stand = getStand();
  const std::optional<double> foot = stand == Stand::OnSlab ? footOf(document().find(getHostId())) : std::nullopt;
  const bool isFree = stand == Stand::OnLevel || (stand == Stand::OnSlab && !foot);
  const bool goesWithLevel = stand == Stand::AlongCurve || (isFree && isRigid());
  const Level* level = goesWithLevel ? document().find<Level>(levelId) : nullptr;
  if (!foot && !level) level = findLevelOfFace(*this);
  if (!foot && !level) return;
  const Level* other = level && driver ? document().find<Level>(endLevelId) : nullptr;
  if (other) return followLevels(*level, *other);
  const double z = driver ? driver->from().z : position.get_Z();
  const double rise = foot ? ground_.riseOf(*this, getHostId(), *foot, z)
                           : ground_.riseOf(*this, levelId, level->elevation, z);
  if (rise == 0) return;
  const Edit<FamilyInstance> own = document().edit(*this);
  if (driver) own->driver = driver->transformed(Trf::move({0, 0, rise}));
  else own->position = position + XYZ(0, 0, rise);
}

static const EndOnLevel endOfBraces([](const Element& e) {
  const auto* member = cast<FamilyInstance>(&e);
  return member && member->driver ? member->endLevelId : ElementId();
});
// Each end with its own.
void FamilyInstance::followLevels(const Level& own, const Level& other) const {
  Vec from = driver->from(), to = driver->to();
  const bool isEnd = EndOnLevel::endOf(*driver, other.elevation > own.elevation);
  Vec &far = isEnd ? to : from, &near = isEnd ? from : to;
  const double rise = ground_.riseOf(*this, own.id(), own.elevation, near.z),
               farRise = endGround_.riseOf(*this, other.id(), other.elevation, far.z);
  if (rise == 0 && farRise == 0) return;
  const bool hangs = EndOnLevel::hangs(*driver, isEnd, own.elevation - rise);
  near.z += hangs ? farRise : rise, far.z += farRise;
  document().edit(*this)->driver = Curve::line(from, to);
}

// When the level goes up to which it reaches, a column stays as high as it was.
void FamilyInstance::keepHead() const {
  if (!top) return;
  const Level *upper = document().find<Level>(top->levelId), *base = document().find<Level>(levelId);
  if (upper) head_ = upper->elevation + top->offset;
  else if (base && head_ && document().isModifiable())
    document().edit(*this)->top = TopLevel{levelId, *head_ - base->elevation};
}

// --- on a plane

void FamilyInstance::putOn(const Element& plane) {
  const geo::Frame f = *plane.getPlane();
  workPlane = WorkPlane{plane.id(), geo::toXYZ(f.origin), geo::toXYZ(f.x), geo::toXYZ(f.y),
                        geo::toXYZ(axesOf(*this).origin)};
}

// Whoever has gone with it already, as when a whole building is moved, stays.
void FamilyInstance::followPlane() const {
  const Element* plane = workPlane ? document().find(workPlane->planeId) : nullptr;
  const std::optional<geo::Frame> now = plane ? plane->getPlane() : std::nullopt;
  if (!now || !document().isModifiable()) return;
  const geo::Frame before{geo::toVec(workPlane->origin), geo::toVec(workPlane->x), geo::toVec(workPlane->y)};
  const Trf axes = axesOf(*this);
  const Vec here = axes.origin, earlier = geo::toVec(workPlane->at);
  const auto same = [](Vec a, Vec b) { return near(a, b, geo::kEqual); };
  const bool isStill = same(before.origin, now->origin) && same(before.x, now->x) && same(before.y, now->y);
  if (isStill && same(here, earlier)) return;
  const auto liesOn = [&](const geo::Frame& f) {
    const bool standsUp = std::abs(dot(f.z(), axes.z)) <= geo::kNear;  // as what is drawn for walls does in their faces
    return std::abs(f.height(here)) <= geo::kNear && (standsUp || length(cross(f.z(), axes.z)) <= geo::kNear);
  };
  const auto seenFrom = [](const geo::Frame& f, Vec p) { return Vec{f.in(p).u, f.in(p).v, f.height(p)}; };
  const bool wasTaken = !same(here, earlier) && near(seenFrom(*now, here), seenFrom(before, earlier));
  const auto back = Trf{before.x, before.y, before.z(), before.origin}.inverse();
  const Edit<FamilyInstance> own = document().edit(*this);
  if (!isStill && back && !wasTaken && !(liesOn(*now) && !liesOn(before))) {
    const Trf by = Trf{now->x, now->y, now->z(), now->origin} * *back;
    Trf there = by * axes;
    if (driver) own->driver = driver->transformed(by);
    else if (keepsPlan(document().find(faceOfId), *now) && std::abs(before.height(here)) <= geo::kNear)
      there.origin = geo::plumbOnto(*now, here);
    own->placeAt(there);
  }
  own->putOn(*plane);
}

// What lies on a face of a wall goes with that, and so does the plane between them. A system that nothing feeds, as
// drains, names nobody: its members name it.
void FamilyInstance::eachCompanion(FunctionRef<void(ElementId)> f) const {
  if (faceOfId != ElementId()) f(workPlane->planeId);
  for (const OwnConnector& own : ownConnectors)
    if (own.systemId != ElementId()) f(own.systemId);
}

static std::optional<geo::Frame> planeUnder(const FamilyInstance& e) {
  const Element* plane = e.workPlane ? e.document().find(e.workPlane->planeId) : nullptr;
  return plane ? plane->getPlane() : std::nullopt;
}
bool FamilyInstance::isWorkPlaneFlipped() const {
  const std::optional<geo::Frame> plane = planeUnder(*this);
  const FamilySymbol* type = plane ? getMasterFamilySymbol() : nullptr;
  if (!type) return false;
  const Trf axes = axesOf(*this);
  if (standsIn(*plane, axes)) return dot(plane->z(), axes.y) > 0;
  const bool hangs = document().at<Family>(type->familyId).hosting == FamilyHostingBehavior::Ceiling;
  return dot(plane->z(), axes.z) * (hangs ? -1 : 1) < 0;
}
void FamilyInstance::flipWorkPlane() {
  const Trf axes = axesOf(*this);
  const std::optional<geo::Frame> plane = planeUnder(*this);
  const bool turns = plane && standsIn(*plane, axes);
  placeAt(turns ? Trf{-axes.x, -axes.y, axes.z, axes.origin} : Trf{axes.x, -axes.y, -axes.z, axes.origin});
}

// --- what its type lets it do

bool FamilyInstance::can(ControlShape control) const {
  using enum ControlShape;
  const FamilySymbol* type = getMasterFamilySymbol();
  const Family* family = type ? document().find<Family>(type->familyId) : nullptr;
  if (!family || document().find(superId)) return false;
  if (!family->definition) return true;  // a plain panel
  const auto has = [&](ControlShape c) { return findInArr(family->controls, c) >= 0; };
  const bool isTurned = has(VerticalArrow) || has(HorizontalArrow);
  if (control == DoubleHorizontalArrow) return has(control) || (isTurned && has(DoubleVerticalArrow));
  if (control == DoubleVerticalArrow) return has(control) || (isTurned && has(DoubleHorizontalArrow));
  return isTurned || (has(DoubleVerticalArrow) && has(DoubleHorizontalArrow));
}

// --- how high it stands, and how far it reaches

void FamilyInstance::eachHeight(FunctionRef<void(ElementId, double&)> f) {
  if (getStand() == Stand::InWall) return Parent::eachHeight(f);
  if (!top) return;
  double offset = top->offset;
  f(top->levelId, offset);
  if (offset != top->offset) top = TopLevel{top->levelId, offset};
}
std::optional<double> FamilyInstance::getElevation() const {
  const Level* level = document().find<Level>(levelId);
  return level && getStand() != Stand::InWall && !driver ? std::optional(position.get_Z() - level->elevation)
                                                         : std::nullopt;
}
void FamilyInstance::setElevation(double height) { position = position + XYZ(0, 0, height - *getElevation()); }

std::optional<double> FamilyInstance::getLength() const {
  if (driver) return driver->length();
  const Level* level = top ? document().find<Level>(top->levelId) : nullptr;
  const std::optional<double> foot = heightAtTarget(*this, 0), head = heightAtTarget(*this, 1);
  if (!level && !head) return {};
  return head.value_or(level ? level->elevation + top->offset : 0) - foot.value_or(position.get_Z());
}
// That of its host or of its whole, where it has none itself: a door in a glass wall stands in a storey, too.
static ElementId getStorey(const FamilyInstance& e) { return getLevelIdOf(e); }
static void setLevel(FamilyInstance& e, ElementId to) {
  const Level* level = e.document().find<Level>(to);
  if (!level) throw ArgumentException("An instance stands on a level.", "value");
  if (const std::optional<double> height = e.getElevation())
    e.position = XYZ(e.position.get_X(), e.position.get_Y(), level->elevation + *height);
  e.levelId = to;
}
// A column has a base beside its top: what others call their level and elevation.
static std::optional<ElementId> getBaseLevel(const FamilyInstance& e) {
  return e.top ? std::optional(e.levelId) : std::nullopt;
}
static std::optional<double> getBaseOffset(const FamilyInstance& e) { return e.top ? e.getElevation() : std::nullopt; }
static std::optional<ElementId> getTopLevel(const FamilyInstance& e) {
  return e.top ? std::optional(e.top->levelId) : std::nullopt;
}
static void setTopLevel(FamilyInstance& e, ElementId id) {
  if (!e.document().find<Level>(id)) throw ArgumentException("A column ends at a level.", "value");
  e.top = TopLevel{id, e.top->offset};
}
static std::optional<double> getTopOffset(const FamilyInstance& e) {
  return e.top ? std::optional(e.top->offset) : std::nullopt;
}
static void setTopOffset(FamilyInstance& e, double offset) { e.top = TopLevel{e.top->levelId, offset}; }

// --- what it bears

StructuralInstanceUsage FamilyInstance::getStructUsage() const {
  using enum StructuralInstanceUsage;
  static constexpr StructuralInstanceUsage usual[]{Undefined, Girder, Brace, Column, Undefined, Undefined};
  return structUsage == Undefined ? usual[int(structuralType)] : structUsage;
}
Err FamilyInstance::setStructUsage(StructuralInstanceUsage usage) {
  using enum StructuralInstanceUsage;
  struct Row {
    StructuralInstanceUsage usage;
    StructuralType of;
  };
  static constexpr Row rows[]{{Column, StructuralType::Column},
                              {Girder, StructuralType::Beam},
                              {Joist, StructuralType::Beam},
                              {Purlin, StructuralType::Beam},
                              {HorizontalBracing, StructuralType::Beam},
                              {Brace, StructuralType::Brace},
                              {KickerBracing, StructuralType::Brace}};
  const bool fits = std::any_of(std::begin(rows), std::end(rows),
                                [&](const Row& r) { return r.usage == usage && r.of == structuralType; });
  if (!fits && usage != Other) return Err::Failed;
  structUsage = usage;
  return Err::None;
}
static void setUsage(FamilyInstance& e, StructuralInstanceUsage usage) {
  if (e.setStructUsage(usage) != Err::None) throw ArgumentException("The instance does not bear in this way.", "value");
}

void FamilyInstance::properties(Properties<FamilyInstance>& p) {
  using enum BuiltInParameter;
  p.add<&FamilyInstance::getVolume>(HOST_VOLUME_COMPUTED);
  p.add<&getStorey, &setLevel>(FAMILY_LEVEL_PARAM);
  p.add<&FamilyInstance::getSillHeight, &FamilyInstance::setSillHeight>(INSTANCE_SILL_HEIGHT_PARAM);
  p.add<&FamilyInstance::getHeadHeight, &FamilyInstance::setHeadHeight>(INSTANCE_HEAD_HEIGHT_PARAM);
  p.add<&FamilyInstance::getElevation, &FamilyInstance::setElevation>(INSTANCE_ELEVATION_PARAM);
  p.add<&FamilyInstance::getReach>(INSTANCE_LENGTH_PARAM);
  p.add<&getBaseLevel, &setLevel>(FAMILY_BASE_LEVEL_PARAM);
  p.add<&getBaseOffset, &FamilyInstance::setElevation>(FAMILY_BASE_LEVEL_OFFSET_PARAM);
  p.add<&getTopLevel, &setTopLevel>(FAMILY_TOP_LEVEL_PARAM);
  p.add<&getTopOffset, &setTopOffset>(FAMILY_TOP_LEVEL_OFFSET_PARAM);
  p.add<&FamilyInstance::getStructUsage, &setUsage>(INSTANCE_STRUCT_USAGE_PARAM);
  addEndProperties(p);
  addNetworkProperties(p);
}

}  // namespace Vantrel::Engine
