/*
 * Turns the top, bottom or side faces of a host into references for callers; the three queries
 * share one helper and differ only in the side they pass.
 */
#include "interface/DB/hosts/HostObjectUtils.h"
#include "engine/solids/graphics.h"
#include "engine/walls/VWall.h"
#include "interface/core/Call.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/hosts/HostObject.h"

namespace Vantrel::Tarsil::DB {

using Side = eng::HostObj::Side;

// Each reference is made with the document of the host. A host without faces on that side gives an
// empty list.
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
        // Whatever is not Exterior counts as the inner side.
        return faces(host, side == ShellLayerType::Exterior ? Side::Exterior : Side::Interior);
      },
      ARG(hostObject));
}

}  // namespace Vantrel::Tarsil::DB
