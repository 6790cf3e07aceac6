// Roofs whose planes rise from their sides. What is drawn here is the outline of their underside; its level sides say
// how steep the planes over them are.
#include <algorithm>
#include "engine/datums/Level.h"
#include "engine/ifcfile/faces.h"
#include "engine/ifcimport/IFCImport.h"
#include "engine/ifcimport/slabs.h"
#include "engine/ifcplans/bulk.h"
#include "engine/openings/openings.h"
#include "engine/roofs/Roof.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Vec;

static const ProfileRoof& drawRoof(IFCImport& in, const IFCAnyHandle& product, const RoofPlan& plan,
                                   const RoofAttributesBase& type) {
  ADocument& document = in.document;
  const Level& storey = in.levelOf(product, plan.eaves);
  std::vector<Curve> outline;
  const auto below = [&](Vec p) { return Vec{p.x, p.y, storey.elevation}; };
  for (const RoofSide& s : plan.sides) outline.push_back(Curve::line(below(s.from), below(s.to)));
  std::vector<ElementId> drawn;
  const auto& roof = document.at<ProfileRoof>(ProfileRoof::create(document, outline, type, storey.id(), drawn));
  document.edit(roof)->heightAboveLevel = plan.eaves - storey.elevation;
  for (std::size_t i = 0; i < plan.sides.size(); ++i) {
    if (!plan.sides[i].slope) continue;
    const auto side = document.edit(document.at<FootprintCurve>(drawn[i]));
    side->definesSlope = true;
    side->slope = *plan.sides[i].slope;
    side->heightOffset = plan.sides[i].from.z - plan.eaves;
  }
  for (const RoofHole& hole : plan.holes) Opening::create(document, roof, hole.outline, hole.isAcross);
  return roof;
}

// Glass has no thickness here: its type says what is in its planes. It can lie level.
ElementId drawGlazedRoof(IFCImport& in, const IFCAnyHandle& product, std::vector<RoofLoop> loops,
                         const RoofAttributesBase& type) {
  RoofPlan plan = planOf(std::move(loops), 0, false);
  if (plan.sides.empty()) return {};
  if (!std::isfinite(plan.eaves)) plan.eaves = plan.sides[0].from.z;
  return drawRoof(in, product, plan, type).id();
}

ElementId addSlopedRoof(IFCImport& in, const IFCAnyHandle& product, IFCBody body) {
  ADocument& document = in.document;
  std::erase_if(body.faces, [](const IFCFace& f) { return f.empty() || length(areaVector(f)) < kWeld * kWeld; });
  if (body.faces.empty() || body.isCombined) return {};
  body.faces = outward(std::move(body.faces));
  const auto shown = readRoof(body.faces);
  if (!shown) return {};
  const auto& [plan, thickness, soffit] = *shown;

  const auto& type = in.types.layered(classOf<RoofAttributesBase>(), product, thickness, "Roof");
  const ProfileRoof& roof = drawRoof(in, product, plan, static_cast<const RoofAttributesBase&>(type));
  const geo::Trf toRoof = geo::Trf::move({-plan.sides[0].from.x, -plan.sides[0].from.y, -plan.eaves});
  const IFCBulk wanted = bulkOf(body.faces, toRoof);
  const auto getBulk = [&] {
    const geo::RepPtr now = document.regenerate() == Err::None ? roof.getGeometry() : nullptr;
    return now ? bulkOf(*now, toRoof) : IFCBulk();
  };
  const auto isIt = [&] { return isAlike(getBulk(), wanted); };
  if (soffit && plan.edge - *soffit > kWeld) {
    double steepest = 0;
    for (const RoofSide& s : plan.sides) steepest = std::max(steepest, s.slope.value_or(0));
    const double fascia = plan.edge - *soffit;
    document.edit(roof)->eaveCut = EaveCutterType::TwoCutSquare;
    document.edit(roof)->fasciaDepth = fascia / std::cos(steepest);
    if (isIt()) return roof.id();
    document.edit(roof)->eaveCut = EaveCutterType::TwoCutPlumb;
    document.edit(roof)->fasciaDepth = fascia;
  }
  // Its sides may be cut off in another way. Planes that rise from no side, or end elsewhere, would make another roof
  // of it: one that falls where this one rises can be as large.
  const IFCBulk now = getBulk();
  const bool isSame = std::abs(now.volume - wanted.volume) < 0.01 * wanted.volume &&
                      near(now.box.min, wanted.box.min, thickness) && near(now.box.max, wanted.box.max, thickness);
  return isSame ? roof.id() : ElementId();
}

}  // namespace Vantrel::Engine
