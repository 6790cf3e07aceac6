#include "engine/families/FamilyInstance.h"
#include <cmath>
#include "engine/cuts/SolidCut.h"
#include "engine/datums/Level.h"
#include "engine/document/ADocument.h"
#include "engine/drawing/scale.h"
#include "engine/elements/Properties.h"
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"
#include "engine/geometry/curve.h"
#include "engine/hosts/HostObj.h"
#include "engine/hosts/HostObjAttr.h"
#include "engine/phases/ProjectPhase.h"
#include "engine/solids/feature.h"

namespace Vantrel::Engine {

// What stands in a host can only stand in another one of its kind.
static const HostObj& hostAt(const HostObj& host, geo::Vec at) {
  if (const HostObj* there = host.hostAt(at)) return *there;
  throw InvalidOperationException("There is no host where the instance would stand.");
}
// Further out than the line's end, not only beside it.
static bool isBeyond(const geo::Curve& line, geo::Vec at) {
  const double t = line.closest(at).parameter;
  const bool isStart = t - line.start() < geo::kNear, isEnd = line.end() - t < geo::kNear;
  const geo::Curve::Jet end = line.at(t);
  const double out = dot(at - end.point, unit(end.d1));
  return (isStart && out < -geo::kShortCurve) || (isEnd && out > geo::kShortCurve);
}

ElementId FamilyInstance::create(ADocument& document, const XYZ& location, const FamilySymbol& symbol,
                                 const Element* host, ElementId levelId, StructuralType structuralType) {
  const Edit<FamilyInstance> made = document.add<FamilyInstance>();
  made->typeId = symbol.id();
  made->boundParameters = symbol.instanceValues;
  made->levelId = levelId;
  made->position = location;
  made->phaseCreated = AllProjectPhases::getLastPhaseId(document);
  made->structuralType = structuralType;
  if (const auto* own = cast<HostObj>(host); own && own->getCurve()) {
    const geo::Vec at = geo::toVec(location);
    if (isBeyond(*own->getCurve(), at)) own = &hostAt(*own, at);
    const geo::Curve& line = *own->getCurve();
    made->hostId = own->id();
    made->along = line.length(line.start(), line.closest(at).parameter);
    made->sill = at.z - line.from().z;
  }
  return made->id();
}

// The line that it stands on; null: it stands on its own.
static CurvePtr lineOf(const FamilyInstance& e) {
  const HostObj* host = e.document().find<HostObj>(e.hostId);
  return host ? host->getCurve() : CurvePtr();
}

// --- values that it has for itself

// It has one for each such parameter of its family: a new one begins with those of its type, and when it gets another
// type, what that has not stays behind.
void FamilyInstance::renewValues() const {
  const FamilySymbol* type = getMasterFamilySymbol();
  if (!type || boundParameters.isSameAs(type->instanceValues)) return;
  const Family& family = document().at<Family>(type->familyId);
  kvx::map<ElementId, ParameterValue> values;
  for (const auto& [id, value] : *boundParameters)
    if (family.isInstanceParam(id) || !document().find<ParamElemFamily>(id)) values[id] = value;
  for (const auto& first : *type->instanceValues) values.insert(first);
  family.recalcFormulas(
      [&](ElementId id) {
        const auto own = values.find(id);
        return own == values.end() ? type->getValue(id) : own->second;
      },
      [&](ElementId id, const ParameterValue& value) {
        if (family.isInstanceParam(id)) values[id] = value;
      });
  if (!(values == *boundParameters)) document().edit(*this)->boundParameters = values;
}
bool FamilyInstance::isParameterModifiable(ElementId id) const {
  const FamilySymbol* type = getMasterFamilySymbol();
  return Parent::isParameterModifiable(id) &&
         !(type && document().at<Family>(type->familyId).isDeterminedByFormula(id));
}
bool FamilyInstance::hasOwnParameter(ElementId id) const {
  const FamilySymbol* type = getMasterFamilySymbol();
  return type && document().at<Family>(type->familyId).isInstanceParam(id);
}

// --- where it stands

void FamilyInstance::regenerate(ADocument& document) const {
  renewValues();
  location_ = position;
  turn_ = 0;
  if (const CurvePtr line = lineOf(*this)) {
    const geo::Curve::Jet here = line->at(line->parameterAt(along));
    const geo::Vec left = unit(cross({0, 0, 1}, here.d1));
    location_ = geo::toXYZ(here.point + left * document.at<HostObj>(hostId).getMiddle() + geo::Vec{0, 0, sill});
    turn_ = std::atan2(here.d1.y, here.d1.x);
  }
}

// In a wall it slides along the wall's line, or goes into the wall that stands there, and turns round when it has to.
void FamilyInstance::transform(const geo::Trf& by) {
  const CurvePtr line = lineOf(*this);
  if (!line) {
    Parent::transform(by);
    if (by.mirrors()) flippedY = !flippedY;
    return;
  }
  const geo::Curve::Jet from = line->at(line->parameterAt(along));
  const geo::Vec there = by.point(from.point);
  const HostObj& host = hostAt(document().at<HostObj>(hostId), there);
  const CurvePtr next = host.getCurve();
  const double parameter = next->closest(there).parameter;
  const geo::Vec to = next->at(parameter).d1, up{0, 0, 1};
  hostId = host.id();
  along = next->length(next->start(), parameter);
  if (dot(by.vector(from.d1), to) < 0) flippedX = !flippedX;
  if (dot(by.vector(cross(up, from.d1)), cross(up, to)) < 0) flippedY = !flippedY;
}

const FamilySymbol* FamilyInstance::getMasterFamilySymbol() const { return document().find<FamilySymbol>(typeId); }

ElementId FamilyInstance::getCategoryId() const {
  const FamilySymbol* symbol = getMasterFamilySymbol();
  return symbol ? symbol->getCategoryId() : BuiltInCategory::OST_Doors;
}

geo::RepPtr FamilyInstance::getRep() const {
  const FamilySymbol* symbol = getMasterFamilySymbol();
  if (!symbol) return nullptr;
  const HostObj* host = document().find<HostObj>(hostId);
  const auto* hostType = host ? document().find<HostObjAttr>(host->typeId) : nullptr;
  const geo::RepPtr rep = symbol->getRep(hostType ? hostType->getWidth() : 0, boundParameters);
  return rep && isMirrored() ? geo::mirrored(*rep) : rep;
}

// A flip is a half turn, a mirrored shape, or both; so the placement itself never mirrors.
geo::Trf FamilyInstance::getTrf() const {
  const double turn = flippedX ? -1 : 1, c = std::cos(angle + turn_) * turn, s = std::sin(angle + turn_) * turn;
  return {{c, s, 0}, {-s, c, 0}, {0, 0, 1}, geo::toVec(location_)};
}

geo::RepPtr FamilyInstance::getGeometry() const {
  const geo::RepPtr rep = getRep();
  if (!rep) return nullptr;
  const geo::Instance placed{ElementId(0), typeId, getTrf(), rep};
  return shapeLessCuts(*this, std::make_shared<const geo::Rep>(geo::Rep{{{placed}}}));
}

geo::Feature FamilyInstance::getFeature(const geo::Reference& part) const {
  if (part.name) return Parent::getFeature(part);
  const CurvePtr line = lineOf(*this);
  return {line ? line->at(line->parameterAt(along)).point + geo::Vec{0, 0, sill} : geo::toVec(position)};
}

double FamilyInstance::getVolume() const {
  double volume = 0;
  for (const geo::SolidPtr& solid : solidsOf(*this)) volume += solid->mass().volume;
  return volume;
}

// A void across the host cuts with its outline: that of the face that looks out of the host.
static std::vector<geo::Vec2> outlineOf(const geo::Solid& solid) {
  std::vector<geo::Vec2> outline;
  for (int f = 0; f < solid.faces() && outline.empty(); ++f) {
    const geo::Surface surface = solid.surface(f);
    const auto* plane = std::get_if<geo::Plane>(&surface);
    if (!plane || plane->frame.z().y > geo::kNear - 1) continue;
    for (const int half : solid.loop(solid.loops(f)[0])) {
      const std::vector<geo::Vec> points = solid.curveAlong(half).tessellate();
      for (std::size_t i = 0; i + 1 < points.size(); ++i) outline.push_back({points[i].x, points[i].z});
    }
  }
  return outline;
}

std::optional<HostOpening> FamilyInstance::getOpening() const {
  const FamilySymbol* symbol = getMasterFamilySymbol();
  if (!symbol) return {};
  if (document().at<Family>(symbol->familyId).definition) {
    const geo::RepPtr rep = symbol->getRep(0, boundParameters);
    HostOpening opening{id(), rep->voids.empty() ? std::vector<geo::Vec2>() : outlineOf(*rep->voids[0])};
    if (opening.boundary.empty()) return {};
    if (flippedX) std::reverse(opening.boundary.begin(), opening.boundary.end());
    for (geo::Vec2& p : opening.boundary) p = {along + (flippedX ? -p.u : p.u), sill + p.v};
    return opening;
  }
  const double from = along - symbol->width / 2, to = along + symbol->width / 2;
  const double head = sill + symbol->height;
  return HostOpening{id(), {{from, sill}, {to, sill}, {to, head}, {from, head}}};
}

void FamilyInstance::addLeader() {
  constexpr double length = 1.0 / 2 / 12;  // on paper
  Leader made;
  made.end = getLocation() - XYZ(length * scaleOfView(document(), ownerViewId), 0, 0);
  leaders.add(made);
}

// --- how high it stands

std::optional<double> FamilyInstance::getSillHeight() const {
  return lineOf(*this) ? std::optional(sill) : std::nullopt;
}
std::optional<double> FamilyInstance::getHeadHeight() const {
  const FamilySymbol* symbol = getMasterFamilySymbol();
  return symbol && lineOf(*this) ? std::optional(sill + symbol->height) : std::nullopt;
}
void FamilyInstance::setHeadHeight(double height) { sill += height - *getHeadHeight(); }

std::optional<double> FamilyInstance::getElevation() const {
  const Level* level = document().find<Level>(levelId);
  return level && !lineOf(*this) ? std::optional(position.get_Z() - level->elevation) : std::nullopt;
}
void FamilyInstance::setElevation(double height) { position = position + XYZ(0, 0, height - *getElevation()); }

void FamilyInstance::properties(Properties<FamilyInstance>& p) {
  p.add<&FamilyInstance::getVolume>(BuiltInParameter::HOST_VOLUME_COMPUTED);
  p.add<&FamilyInstance::levelId>(BuiltInParameter::FAMILY_LEVEL_PARAM);
  p.add<&FamilyInstance::getSillHeight, &FamilyInstance::setSillHeight>(BuiltInParameter::INSTANCE_SILL_HEIGHT_PARAM,
                                                                        &FamilyInstance::sill);
  p.add<&FamilyInstance::getHeadHeight, &FamilyInstance::setHeadHeight>(BuiltInParameter::INSTANCE_HEAD_HEIGHT_PARAM);
  p.add<&FamilyInstance::getElevation, &FamilyInstance::setElevation>(BuiltInParameter::INSTANCE_ELEVATION_PARAM);
}

}  // namespace Vantrel::Engine
