// Doors, windows and lamps in walls: they slide along the wall's line, and stand as high as Insert says.
#include <cmath>
#include "engine/datums/Level.h"
#include "engine/document/ADocument.h"
#include "engine/families/Family.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/families/hostAtSill.h"
#include "engine/hosts/HostObj.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Vec;

// What stands in a host can only stand in another one of its kind.
static const HostObj& hostAt(const HostObj& host, Vec at, const Insert& insert) {
  if (const HostObj* there = host.hostAt(at, insert)) return *there;
  throw InvalidOperationException("There is no host where the instance would stand.");
}
static double angleOf(Vec way) { return std::atan2(way.y, way.x); }  // seen from above
static double leftOf(const Curve::Jet& line, Vec at) { return dot(at - line.point, unit(cross({0, 0, 1}, line.d1))); }
// Further out than the line's end, not only beside it.
static bool isBeyond(const Curve& line, Vec at) {
  const double t = line.closest(at).parameter;
  const bool isStart = t - line.start() < geo::kNear, isEnd = line.end() - t < geo::kNear;
  const Curve::Jet end = line.at(t);
  const double out = dot(at - end.point, unit(end.d1));
  return (isStart && out < -geo::kShortCurve) || (isEnd && out > geo::kShortCurve);
}

CurvePtr FamilyInstance::getHostLine() const {
  const HostObj* host = document().find<HostObj>(hostId);
  return host ? host->getCurve() : CurvePtr();
}
Vec FamilyInstance::getPlaceInWall() const {
  const CurvePtr line = getHostLine();
  if (!line) return geo::toVec(position);
  Vec place = line->at(line->parameterAt(along)).point;
  place.z = getSillAt();
  return place;
}
// What cuts a hole stands in the middle; a basin hangs on the face behind it, also when the wall gets another type.
double FamilyInstance::getAside() const {
  const double middle = document().at<HostObj>(hostId).getMiddle();
  if (!getOpenings().empty()) return middle + hostAtSillOf(*this).left;
  const double thicker = (hostWidthOf(*this) - besideWidth) / 2;
  return middle + (std::abs(aside) <= geo::kNear ? 0 : std::copysign(std::max(std::abs(aside) + thicker, 0.0), aside));
}
void FamilyInstance::setAside(const HostObj& wall, double left) {
  aside = left - wall.getMiddle();
  besideWidth = hostWidthOf(*this);
}

// --- at an angle to the wall

// Doors and windows lie in it, and what is made for walls has its back there. All else stands as somebody turns it.
static bool isAlongWall(const FamilyInstance& e) {
  const ElementId category = e.getCategoryId();
  const FamilySymbol* type = e.getMasterFamilySymbol();
  return !type || category == BuiltInCategory::OST_Doors || category == BuiltInCategory::OST_Windows ||
         e.document().at<Family>(type->familyId).hosting == FamilyHostingBehavior::Wall || !e.getOpenings().empty();
}
// What stays along the wall has two ways alone. Told to lead square to that, it stays as it is, whatever the last digit
// says.
static double angleTo(Vec way, Vec wall, bool isAlong) {
  const double angle = angleOf(way) - angleOf(wall);
  return !isAlong ? angle : std::cos(angle) < -geo::kNear ? geo::kPi : 0;
}
// Who leads backwards is flipped both ways instead: so he says the same, however often somebody has turned him.
static void setAngle(FamilyInstance& e, double angle) {
  angle = std::remainder(angle, 2 * geo::kPi);
  if (angle > geo::kPi / 2 + geo::kNear || angle < geo::kNear - geo::kPi / 2) {
    e.flippedX = !e.flippedX, e.flippedY = !e.flippedY;
    angle = std::remainder(angle + geo::kPi, 2 * geo::kPi);
  }
  e.angle = std::abs(angle) > geo::kEqual ? angle : 0;
}
static void mirror(FamilyInstance& e) {
  e.flippedY = !e.flippedY;
  setAngle(e, 0 - e.angle);
}

void FamilyInstance::turnTo(const XYZ& direction) {
  const Vec way = geo::toVec(direction);
  if (way.x == 0 && way.y == 0) return;
  const CurvePtr line = getHostLine();
  if (!line) return void(angle = angleOf(way));
  flippedX = flippedY = false;
  setAngle(*this, angleTo(way, line->at(line->parameterAt(along)).d1, isAlongWall(*this)));
}
void FamilyInstance::renewPlaceInWall() const {
  const CurvePtr line = getHostLine();
  if (!line) return;
  const Vec way = line->at(line->parameterAt(along)).d1, left = unit(cross({0, 0, 1}, way));
  location_ = geo::toXYZ(getPlaceInWall() + left * getAside());
  turn_ = angleOf(way);
  if (angle != 0 && isAlongWall(*this)) turn_ -= angle;  // since it has another type
}
// What lies on a slab has a place of its own, and is mirrored there.
void FamilyInstance::goWithHost(const geo::Trf& by) {
  Parent::goWithHost(by);
  if (!by.mirrors() || liesOnHost) return;
  aside = -aside;
  mirror(*this);
}
// Doors and windows turn round with their wall. What stands beside it stays there.
void FamilyInstance::turnRound() {
  if (!getOpenings().empty()) return;
  aside = -aside;
  flippedX = !flippedX, flippedY = !flippedY;
}

// --- into another place

void FamilyInstance::goInto(const HostObj& wall, Vec at) {
  const HostObj& host = isBeyond(*wall.getCurve(), at) ? hostAt(wall, at, *this) : wall;
  const Curve& line = *host.getCurve();
  hostId = host.id();
  const double parameter = line.closest(at).parameter;
  along = line.length(line.start(), parameter);
  standAt(at.z);
  setAside(host, leftOf(line.at(parameter), at));
}

// Along the line, up and down, or into the wall that stands there, on the storey of that. It turns round when it has
// to. Only what cuts no hole can go away from the line. Who is moved and not turned keeps its angle to the wall.
void FamilyInstance::slide(const Curve& line, const geo::Trf& by) {
  const bool isHole = !getOpenings().empty(), isMoved = by.isNear(geo::Trf::move(by.origin));
  const bool isUpright = near(by.z, {0, 0, by.mirrors() && by.z.z < 0 ? -1.0 : 1.0});  // also mirrored in a floor
  if (!isUpright) throw InvalidOperationException("The element can only stand upright.");
  const Curve::Jet from = line.at(line.parameterAt(along));
  const Vec left = unit(cross({0, 0, 1}, from.d1)), here = isHole ? from.point : from.point + left * getAside(),
            there = by.point(here);
  const double height = by.point(getPlaceInWall()).z;
  const HostObj& own = document().at<HostObj>(hostId);
  const FamilySymbol* type = isHole ? getMasterFamilySymbol() : nullptr;
  Vec middle = by.point(from.point);
  middle.z = height + (type ? type->height / 2 : 0);
  const bool staysThere = !isHole && near(here, there);  // whatever wall is where its own would be
  const HostObj* host = staysThere ? &own : own.hostAt(middle, *this);
  if (!host) host = isHole || isBeyond(line, there) ? &hostAt(own, middle, *this) : &own;
  const CurvePtr next = host->getCurve();
  const double parameter = next->closest(there).parameter;
  const Curve::Jet to = next->at(parameter);
  hostId = host->id();
  if (levelId == own.levelId) levelId = host->levelId;
  along = next->length(next->start(), parameter);
  standAt(height);
  if (!isHole) setAside(*host, leftOf(to, there));
  const Vec way = by.vector(from.d1);
  if (cross(way, by.vector(left)).z < 0) mirror(*this);
  if (!isMoved || host != &own) setAngle(*this, angle + angleTo(way, to.d1, isMoved || isAlongWall(*this)));
}

// --- seen from the floor

// Of its own level. Where its wall stands a storey higher than that, as in a row of storeys, the floor is there.
static double floorOf(const FamilyInstance& e) {
  const Level* own = e.document().find<Level>(e.levelId);
  const double foot = e.document().at<HostObj>(e.hostId).getFoot();
  if (!own || foot <= own->elevation + geo::kShortCurve) return own ? own->elevation : foot;
  return std::max(own->elevation, findLevelBelow(e.document(), foot)->elevation);
}
std::optional<double> FamilyInstance::getSillHeight() const {
  return getHostLine() ? std::optional(getSillAt() - floorOf(*this)) : std::nullopt;
}
std::optional<double> FamilyInstance::getHeadHeight() const {
  const FamilySymbol* symbol = getMasterFamilySymbol();
  return symbol && getHostLine() ? std::optional(*getSillHeight() + symbol->height) : std::nullopt;
}
void FamilyInstance::setSillHeight(double height) { standAt(floorOf(*this) + height); }
void FamilyInstance::setHeadHeight(double height) { setSillHeight(*getSillHeight() + height - *getHeadHeight()); }

}  // namespace Vantrel::Engine
