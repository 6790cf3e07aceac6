#include "engine/footings/ContFooting.h"
#include "engine/elements/Properties.h"
#include "engine/phases/ProjectPhase.h"
#include "engine/solids/graphics.h"
#include "engine/solids/make.h"
#include "engine/walls/VWall.h"

namespace Vantrel::Engine {

ElementId ContFooting::create(ADocument& document, const ContFootingType& type, const VWall& wall) {
  const auto made = document.add<ContFooting>();
  made->typeId = type.id();
  made->wallId = wall.id();
  made->levelId = wall.levelId;
  made->phaseCreated = AllProjectPhases::getLastPhaseId(document);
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
  const VWall* wall = document().find<VWall>(wallId);
  const ContFootingType* type = document().find<ContFootingType>(typeId);
  if (!type || !wall || !wall->axis) return nullptr;
  const geo::Vec up{0, 0, 1};
  const geo::Curve line = wall->axis->transformed(geo::Trf::move(up * (wall->getFoot() - wall->axis->from().z)));
  const std::array foot{geo::CurveLoop::thicken(line, type->footingWidth, up)};
  return std::make_shared<const geo::Rep>(geo::Rep{{geo::Node{extrude(foot, -up, type->thickness)}}});
}

void ContFooting::properties(Properties<ContFooting>& p) {
  p.add<&ContFooting::getLength>(BuiltInParameter::CONTINUOUS_FOOTING_LENGTH);
  p.add<&ContFooting::getVolume>(BuiltInParameter::HOST_VOLUME_COMPUTED);
}

}  // namespace Vantrel::Engine
