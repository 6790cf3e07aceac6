// The ground around a building: the surface of its site, or what is drawn in the layer that is called so.
#include "engine/categories/Category.h"
#include "engine/ifcfile/faces.h"
#include "engine/ifcimport/subjects.h"
#include "engine/terrain/SiteSurface.h"

namespace Vantrel::Engine {

using geo::Vec;

// Some show it as a solid, with sides and an underside.
static ElementId addGround(IFCImport& in, const IFCAnyHandle& product) {
  constexpr double kUpright = 1e-3;
  const IFCBody body = in.from.getBody(product);
  if (!areInReach(body.faces)) throw InvalidOperationException("It is out of reach.");
  std::vector<Vec> above, below;
  Outlines from(kRounded, true), under(kRounded, true);  // seen from above
  for (const IFCFace& face : body.faces) {
    const Vec spread = areaVector(face);
    if (std::abs(spread.z) <= kUpright * length(spread)) continue;
    std::vector<Vec>& side = spread.z > 0 ? above : below;
    for (const std::vector<Vec>& loop : face) side.insert(side.end(), loop.begin(), loop.end());
    (spread.z > 0 ? from : under).add(face, {});
  }
  if (above.empty() && below.empty()) return {};
  const ElementId made = SiteSurface::create(in.document, above.empty() ? below : above);
  const auto covered = (above.empty() ? under : from).regions().value_or(std::vector<geo::Region>());
  Arr<XYZ> gaps;  // where it goes on around something, as a house
  for (const geo::Region& r : covered)
    for (const geo::Ring& hole : r.holes)
      for (const auto& [a, b] : sidesOf(hole))
        for (const geo::Vec2 p : {a, b}) gaps.appendOne(XYZ(p.u, p.v, 0));
  if (!gaps.empty()) in.document.edit(in.document.at<SiteSurface>(made))->gaps = gaps;
  return made;
}

void importGround(IFCImport& in) {
  IFCSource& from = in.from;
  for (const IFCAnyHandle& site : from.all("IfcSite"))  // which is a place, and keeps its id
    if (from.file.getHandle(site, "Representation").hasValue() &&
        in.ledger.attempt([&] { return addGround(in, site); }) == ElementId())
      in.ledger.refuse(site, in.ledger.why());
  const auto category = Category::find(in.document, BuiltInCategory::OST_Topography);
  for (const IFCAnyHandle& product : from.all("IfcBuildingElementProxy"))
    if (category && from.getLayer(product) == category->getName())
      in.ledger.take(product, [&] { return addGround(in, product); });
}

}  // namespace Vantrel::Engine
