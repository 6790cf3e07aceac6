#include "interface/DB/hosts/HostObject.h"
#include "engine/hosts/HostObjAttr.h"
#include "engine/solids/graphics.h"
#include "engine/walls/WallJoints.h"
#include "interface/core/Call.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/hosts/CompoundStructure.h"

namespace Vantrel::Tarsil::DB {

using Side = eng::HostObj::Side;

// No insert casts a shadow into a neighbour.
std::vector<ElementId> HostObject::FindInserts(bool addRectOpenings, bool, bool includeEmbeddedWalls, bool) const {
  return call([&] {
    std::vector<ElementId> all = engine(this).findInserts(addRectOpenings);
    const auto* wall = includeEmbeddedWalls ? eng::cast<eng::VWall>(&engine(this)) : nullptr;
    for (const eng::VWall* part : wall ? wall->getParts() : std::vector<const eng::VWall*>())
      for (const eng::HostOpening& glass : documentOf(this).overview<eng::WallJoints>().getGlass(*part))
        if (std::find(all.begin(), all.end(), glass.id) == all.end()) all.push_back(glass.id);
    return all;
  });
}

// --- HostObjAttributes

Ref<CompoundStructure> HostObjAttributes::GetCompoundStructure() const {
  return call([&]() -> Ref<CompoundStructure> {
    if (engine(this).layers.empty()) return nullptr;
    return New<CompoundStructure>(Owner(new eng::CompoundStructure(engine(this).getCompoundStructure())));
  });
}
void HostObjAttributes::SetCompoundStructure(const Ref<CompoundStructure>& compoundStructure) {
  call(
      [&](const eng::CompoundStructure& structure) {
        const bool fits = engine(this).hasLayers() && (!structure.isVertical() || engine(this).canChangeOverHeight());
        if (!fits || !structure.check(documentOf(this)).empty())
          throw Exceptions::ArgumentException(
              "CompoundStructure is not valid. You can get more details abou the errors by calling the method "
              "IsValid() and checking the output arguments.",
              "compoundStructure");
        change(this, [&] { edit(this)->setCompoundStructure(structure); });
      },
      ARG(compoundStructure));
}

// --- HostObjectUtils

static std::vector<Ref<Reference>> faces(const eng::HostObj& host, Side side) {
  std::vector<Ref<Reference>> all;
  for (const eng::geo::Reference& r : host.getFaces(side)) all.push_back(Reference::of(r, host.document()));
  return all;
}

std::vector<Ref<Reference>> HostObjectUtils::GetTopFaces(const Ref<HostObject>& hostObject) {
  return callChecked([](const eng::HostObj& host) { return faces(host, Side::Top); }, ARG(hostObject));
}
std::vector<Ref<Reference>> HostObjectUtils::GetBottomFaces(const Ref<HostObject>& hostObject) {
  return callChecked([](const eng::HostObj& host) { return faces(host, Side::Bottom); }, ARG(hostObject));
}
std::vector<Ref<Reference>> HostObjectUtils::GetSideFaces(const Ref<HostObject>& hostObject, ShellLayerType side) {
  return callChecked(
      [&](const eng::HostObj& host) {
        return faces(host, side == ShellLayerType::Exterior ? Side::Exterior : Side::Interior);
      },
      ARG(hostObject));
}

}  // namespace Vantrel::Tarsil::DB
