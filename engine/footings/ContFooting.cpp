/*
 * Makes strip footings and answers for their length, volume and shape. The element keeps little
 * more than ids: the length is read from the wall, the solid comes from the overview Footings, and
 * the volume is measured on that same geometry. So a strip whose wall cannot be found has length
 * 0, no shape and volume 0.
 */
#include "engine/footings/ContFooting.h"
#include "engine/checks/warnings.h"
#include "engine/elements/Properties.h"
#include "engine/footings/Footings.h"
#include "engine/solids/graphics.h"
#include "engine/walls/VWall.h"

namespace Vantrel::Engine {

ElementId ContFooting::create(ADocument& document, const ContFootingType& type, const VWall& wall) {
  const auto made = document.add<ContFooting>();
  made->typeId = type.id();
  made->wallId = wall.id();
  // Copied once, here; Footings places the strip by the level that the wall has at the time.
  made->levelId = wall.levelId;
  return made->id();
}

double ContFooting::getLength() const {
  const VWall* wall = document().find<VWall>(wallId);
  return wall ? wall->getLength() : 0;
}
double ContFooting::getVolume() const {
  const geo::RepPtr shape = getGeometry();
  return shape ? volumeOf(*shape) : 0;
}

geo::RepPtr ContFooting::getGeometry() const {
  const geo::SolidPtr solid = document().overview<Footings>().getSolid(*this);
  if (!solid) return nullptr;
  const auto* type = document().find<ContFootingType>(typeId);
  // Without a type the solid is still shown, with an empty material id.
  return std::make_shared<const geo::Rep>(
      geo::Rep{{{.shape = solid, .material = type ? type->materialId : ElementId()}}});
}
OverviewOf ContFooting::getOverview() const {
  return [](ADocument& d) -> const Overview& { return d.overview<Footings>(); };
}

namespace {
class SameWalls final : public Traces {  // one strip under a wall is enough
public:
  using Traces::Traces;
  static FieldSet fieldsOf(const ARuntimeClass& c) { return fieldsIn<ContFooting, &ContFooting::wallId>(c); }
protected:
  std::optional<Trace> traceOf(const Element& e) const override {
    const auto* footing = cast<ContFooting>(&e);
    // The trace holds the wall's number and nothing else: two strips under wall 7 are twins even
    // if their types differ.
    return footing ? std::optional(Trace{placeOf({numberOf(footing->wallId)})}) : std::nullopt;
  }
};
}  // namespace
static void checkDuplicates(ADocument& document) {
  warnOfTwins<SameWalls>(document, BuiltInFailures::OverlapFailures::DuplicateInstances);
}
std::span<const Check> ContFooting::getChecks() const {
  // Static, because the span that is returned only points to it.
  static constexpr Check all[]{checkDuplicates};
  return all;
}

void ContFooting::properties(Properties<ContFooting>& p) {
  p.add<&ContFooting::getLength>(BuiltInParameter::CONTINUOUS_FOOTING_LENGTH);
  p.add<&ContFooting::getVolume>(BuiltInParameter::HOST_VOLUME_COMPUTED);
}

}  // namespace Vantrel::Engine
