// Doors, windows and lamps in walls: they slide along the wall's line, and count their height from its foot.
#include <cmath>
#include "engine/datums/Level.h"
#include "engine/document/ADocument.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/hosts/HostObj.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Vec;

// What stands in a host can only stand in another one of its kind.
static const HostObj& hostAt(const HostObj& host, Vec at) {
  if (const HostObj* there = host.hostAt(at)) return *there;
  throw InvalidOperationException("There is no host where the instance would stand.");
}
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
  place.z = document().at<HostObj>(hostId).getFoot() + sill;
  return place;
}
// What cuts a hole stands in the middle; a basin stands where it was put.
double FamilyInstance::getAside() const {
  return document().at<HostObj>(hostId).getMiddle() + (getOpenings().empty() ? aside : 0);
}
void FamilyInstance::renewPlaceInWall() const {
  const CurvePtr line = getHostLine();
  if (!line) return;
  const Vec way = line->at(line->parameterAt(along)).d1, left = unit(cross({0, 0, 1}, way));
  location_ = geo::toXYZ(getPlaceInWall() + left * getAside());
  turn_ = std::atan2(way.y, way.x);
}

// --- into another place

void FamilyInstance::goInto(const HostObj& wall, Vec at) {
  const HostObj& host = isBeyond(*wall.getCurve(), at) ? hostAt(wall, at) : wall;
  const Curve& line = *host.getCurve();
  hostId = host.id();
  const double parameter = line.closest(at).parameter;
  along = line.length(line.start(), parameter);
  sill = at.z - host.getFoot();
  aside = leftOf(line.at(parameter), at) - host.getMiddle();
}

// Along the line, up and down, or into the wall that stands there. It turns round when it has to. Only what cuts no
// hole can go away from the line.
void FamilyInstance::slide(const Curve& line, const geo::Trf& by) {
  const bool isHole = !getOpenings().empty();
  const Vec up{0, 0, 1};
  const Curve::Jet from = line.at(line.parameterAt(along));
  const Vec there = by.point(isHole ? from.point : from.point + unit(cross(up, from.d1)) * getAside());
  const double height = by.point(getPlaceInWall()).z;
  const HostObj& own = document().at<HostObj>(hostId);
  const HostObj* host = own.hostAt(by.point(from.point));
  if (!host) host = isHole || isBeyond(line, there) ? &hostAt(own, there) : &own;
  const CurvePtr next = host->getCurve();
  const double parameter = next->closest(there).parameter;
  const Curve::Jet to = next->at(parameter);
  hostId = host->id();
  along = next->length(next->start(), parameter);
  sill = height - host->getFoot();
  if (!isHole) aside = leftOf(to, there) - host->getMiddle();
  if (dot(by.vector(from.d1), to.d1) < 0) flippedX = !flippedX;
  if (dot(by.vector(cross(up, from.d1)), cross(up, to.d1)) < 0) flippedY = !flippedY;
}

// --- upstairs in a wall through several storeys

// With its own level, though the wall stands on another one.
void FamilyInstance::followLevelInWall() const {
  const HostObj* wall = document().find<HostObj>(hostId);
  const Level *level = document().find<Level>(levelId),
              *ofWall = wall ? document().find<Level>(wall->levelId) : nullptr;
  if (!level || !ofWall) return;
  const double rise = ground_.riseOf(*this, levelId, level->elevation - ofWall->elevation);
  if (rise != 0) document().edit(*this)->sill = sill + rise;
}
// It keeps its height above its own: so the one rises with what the other loses.
void FamilyInstance::eachHeightInWall(FunctionRef<void(ElementId, double&)> f) {
  const HostObj* wall = document().find<HostObj>(hostId);
  if (!wall || wall->levelId == levelId || !document().find<Level>(levelId)) return;
  double up = 0, down = 0;
  f(levelId, up);
  f(wall->levelId, down);
  if (up != down) sill += up - down;
}

// From where its sill counts: upstairs in a wall through several storeys, from its own level; else from the wall's
// foot.
static double footOf(const FamilyInstance& e) {
  const HostObj* host = e.document().find<HostObj>(e.hostId);
  const Level* own = host && host->levelId != e.levelId ? e.document().find<Level>(e.levelId) : nullptr;
  return own ? own->elevation - host->getFoot() : 0;
}
std::optional<double> FamilyInstance::getSillHeight() const {
  return getHostLine() ? std::optional(sill - footOf(*this)) : std::nullopt;
}
std::optional<double> FamilyInstance::getHeadHeight() const {
  const FamilySymbol* symbol = getMasterFamilySymbol();
  return symbol && getHostLine() ? std::optional(sill - footOf(*this) + symbol->height) : std::nullopt;
}
void FamilyInstance::setSillHeight(double height) { sill = height + footOf(*this); }
void FamilyInstance::setHeadHeight(double height) { sill += height - *getHeadHeight(); }

}  // namespace Vantrel::Engine
