/*
 * Puts curtain grids on chosen faces and takes them off again. The system keeps no list: each grid
 * names its host and its face, and findGrid compares those references, so adding a face twice
 * changes nothing. Area comes from the type, which adds up the faces of the same grids.
 */
#include "engine/curtains/CurtaSystem.h"
#include "engine/curtains/CGDriver.h"
#include "engine/curtains/gridFaces.h"
#include "engine/document/FailureMessage.h"
#include "engine/elements/Properties.h"

namespace Vantrel::Engine {

ElementId CurtaSystem::create(ADocument& document, const CurtaSystemAttr& type,
                              const std::vector<geo::Reference>& faces) {
  const auto made = document.add<CurtaSystem>();
  made->typeId = type.id();
  // One unfit face ends the creation with an exception. A face listed twice passes, since addGrid
  // answers None for it.
  for (const geo::Reference& face : faces)
    if (made->addGrid(face) != Err::None) throw InvalidOperationException("");
  return made->id();
}

bool CurtaSystem::comesAlong(FunctionRef<bool(ElementId)> goes) const {
  const auto grids = CGDriver::gridsOf(*this);
  // all_of holds for an empty range: without the first test, a system with no grids would come
  // along with anything.
  return !grids.empty() && std::ranges::all_of(grids, [&](const CGDriver* grid) { return goes(grid->id()); });
}

const CGDriver* CurtaSystem::findGrid(const geo::Reference& face) const {
  for (const CGDriver* grid : CGDriver::gridsOf(*this))
    if (grid->reference == face) return grid;
  return nullptr;
}

Err CurtaSystem::addGrid(const geo::Reference& face) const {
  if (findGrid(face)) return Err::None;
  if (!canHaveGrid(document(), face)) return Err::Unfit;
  const auto grid = document().add<CGDriver>();
  grid->hostId = id();
  grid->reference = face;
  return Err::None;
}

void CurtaSystem::removeGrid(const geo::Reference& face) const {
  const CGDriver* grid = findGrid(face);
  if (!grid) return;
  using Lines = BuiltInFailures::CurtainWallFailures;
  // A grid without lines goes silently. The lines have to be looked at before the grid is removed.
  if (!grid->u.order.empty() || !grid->v.order.empty())
    document().postFailure(FailureMessage(Lines::DeletingCurtainSystemFaceGridLines).setFailingElement(id()));
  document().remove({grid->id()});
}

double CurtaSystem::getArea() const { return document().at<CurtaSystemAttr>(typeId).areaOf(*this); }
void CurtaSystem::properties(Properties<CurtaSystem>& p) {
  p.add<&CurtaSystem::getArea>(BuiltInParameter::HOST_AREA_COMPUTED);
}

}  // namespace Vantrel::Engine
