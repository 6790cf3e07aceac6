/*
 * Gives an instance its shape, its place in the document and the openings that it makes in its
 * host. The type makes the shape from the host's width at the sill and the values of the instance;
 * placed then sets it where the instance stands and takes off the cuts. Openings are asked of the
 * type with the same width, so that hole and shape fit each other.
 */
#include "engine/families/FamilyInstance.h"
#include "engine/cuts/SolidCut.h"
#include "engine/document/ADocument.h"
#include "engine/elements/shapes.h"
#include "engine/families/BeamJoints.h"
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"
#include "engine/families/hostAtSill.h"
#include "engine/families/properties.h"
#include "engine/hosts/HostObj.h"
#include "engine/hosts/HostObjAttr.h"
#include "engine/paper/scale.h"

namespace Vantrel::Engine {

const FamilySymbol* FamilyInstance::getMasterFamilySymbol() const { return document().find<FamilySymbol>(typeId); }

ElementId FamilyInstance::getCategoryId() const {
  if (id() == ElementId() && typeId == ElementId()) return BuiltInCategory::OST_StructuralFraming;  // it stands nowhere
  const FamilySymbol* symbol = getMasterFamilySymbol();
  return symbol ? symbol->getCategoryId() : BuiltInCategory::OST_Doors;
}

double hostWidthOf(const FamilyInstance& e) {
  const HostObj* host = e.document().find<HostObj>(e.hostId);
  const auto* type = host ? e.document().find<HostObjAttr>(host->typeId) : nullptr;
  return type ? type->getWidth() : 0;
}
HostAtSill hostAtSillOf(const FamilyInstance& e) {
  const HostObj* host = e.document().find<HostObj>(e.hostId);
  const auto* type = host ? e.document().find<HostObjAttr>(host->typeId) : nullptr;
  HostAtSill there{type ? type->getWidth() : 0};
  // A type without layers leaves the answer to the parts of the host; until one fits, the width is
  // the type's own and there is no shift.
  if (!type || type->hasLayers()) return there;
  // With kNear added, a part that begins exactly at the sill counts. Of parts that begin at 0, 3
  // and 8, a sill at 3 takes the second.
  const double sill = e.getSillAt() + geo::kNear;
  const HostObj* lower = nullptr;  // the highest of its parts that begins below the sill
  e.document().elements().eachUser(host->id(), classOf<HostObj>(), [&](const Element& user, const Field& link) {
    const auto& part = static_cast<const HostObj&>(user);
    const auto* own = e.document().find<HostObjAttr>(part.typeId);
    if (link.traits.link != Link::PartOf || !own || !own->hasLayers() || part.getFoot() > sill) return;
    if (lower && lower->getFoot() >= part.getFoot()) return;
    lower = &part;
    // The shift is measured from the middle of the whole host to that of the part.
    there = {own->getWidth(), part.getMiddle() - host->getMiddle()};
  });
  return there;
}
SymbolShapePtr FamilyInstance::getShapeWith(const ParameterValues& own) const {
  const FamilySymbol* symbol = getMasterFamilySymbol();
  ParameterValues values = own;
  // Written after the instance's own values, so a measure replaces one of the same id.
  FamilyInstance::eachGiven([&](ElementId id, double measure) { values.change([&](auto& v) { v[id] = measure; }); });
  return symbol ? symbol->getShape(hostAtSillOf(*this).width, values) : nullptr;
}
geo::RepPtr FamilyInstance::getWholeRep() const {
  // A bent shape is given as it is, without the mirroring below.
  if (bent_) return bent_;
  const SymbolShapePtr shape = getShape();
  return shape && shape->rep && isMirrored() ? geo::mirrored(*shape->rep) : shape ? shape->rep : nullptr;
}

geo::RepPtr placed(const FamilyInstance& e, const geo::RepPtr& rep) {
  // A member whose section cannot be drawn shows as its line: it bears all the same.
  if (e.driver && e.structuralType != StructuralType::NonStructural && (!rep || rep->nodes.empty()))
    return std::make_shared<const geo::Rep>(geo::Rep{{{.shape = *e.driver, .visible = e.isVisible}}});
  if (!rep) return nullptr;
  // The shape stays in its own axes and the transform stands beside it, so instances at different
  // places can share one rep.
  const geo::Instance placed{ElementId(0), e.typeId, e.getTrf(), rep};
  return shapeLessCuts(e, std::make_shared<const geo::Rep>(geo::Rep{{{.shape = placed, .visible = e.isVisible}}}));
}
geo::RepPtr FamilyInstance::getGeometry() const { return placed(*this, getRep()); }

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
    // Looks for a flat face whose normal is -y but for kNear; the first one found ends the search.
    // A solid without such a face gives an empty outline, which getOpenings passes over.
    if (!plane || plane->frame.z().y > geo::kNear - 1) continue;
    for (const int half : solid.loop(solid.loops(f)[0])) {
      const std::vector<geo::Vec> points = solid.curveAlong(half).tessellate();
      // The last point of each curve is left out because the next curve begins there. A face of
      // four straight edges gives 4 points, not 8.
      for (std::size_t i = 0; i + 1 < points.size(); ++i) outline.push_back({points[i].x, points[i].z});
    }
  }
  return outline;
}

std::vector<HostOpening> FamilyInstance::getOpenings() const {
  const FamilySymbol* symbol = getMasterFamilySymbol();
  if (!symbol || !document().find(hostId)) return {};
  const double sill = getSillAboveFoot();
  if (!document().at<Family>(symbol->familyId).definition) {
    // Without a definition there are no voids to ask, so the opening is a rectangle about along.
    // With along 10, width 3, height 7 and the sill at 0 it reaches from 8.5 to 11.5 and from 0 to
    // 7.
    const double from = along - symbol->width / 2, to = along + symbol->width / 2;
    const double head = sill + symbol->height;
    return {{id(), {{from, sill}, {to, sill}, {to, head}, {from, head}}}};
  }
  std::vector<HostOpening> all;
  for (const geo::SolidPtr& solid : symbol->getShape(hostAtSillOf(*this).width, boundParameters)->voids()) {
    // The last number is -1 for the first opening, then 0, 1 and so on. Voids without an outline
    // are not counted.
    HostOpening opening{id(), outlineOf(*solid), int(all.size()) - 1};
    if (opening.boundary.empty()) continue;
    // Changing the sign of u turns the sense of the boundary round; reversing the points keeps it
    // as it was. With along 10, a point at u = 1 comes to 9.
    if (flippedX) std::reverse(opening.boundary.begin(), opening.boundary.end());
    for (geo::Vec2& p : opening.boundary) p = {along + (flippedX ? -p.u : p.u), sill + p.v};
    all.push_back(std::move(opening));
  }
  return all;
}

void FamilyInstance::addLeader() {
  constexpr double length = 1.0 / 2 / 12;  // on paper
  Leader made;
  // Paper length times scale gives the length in the model: half an inch is 1/24 foot, so at a
  // scale of 48 the leader ends 2 feet from the location, towards -x.
  made.end = getLocation() - XYZ(length * scaleOfView(document(), ownerViewId), 0, 0);
  leaders.add(made);
}

}  // namespace Vantrel::Engine
