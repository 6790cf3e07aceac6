#include "engine/curtains/WallPanel.h"
#include "engine/curtains/CurtainPanel.h"
#include "engine/document/ADocument.h"
#include "engine/walls/WallType.h"

namespace Vantrel::Engine {

using geo::Vec;

bool WallPanel::canBe(const ElementType& type) { return cast<WallType>(&type); }

bool WallPanel::isParameterModifiable(ElementId id) const {
  using enum BuiltInParameter;
  for (const BuiltInParameter given :
       {WALL_USER_HEIGHT_PARAM, WALL_HEIGHT_TYPE, WALL_TOP_OFFSET, WALL_BASE_OFFSET, PHASE_CREATED, PHASE_DEMOLISHED})
    if (id == given) return false;
  return Parent::isParameterModifiable(id);
}

// Upright and plane, as a panel: on a curved wall it stands on the chord of its cell.
void WallPanel::fillCell(ADocument& document) const {
  const VWall* host = document.find<VWall>(getGrid().hostId);
  const CurtainPanel::Fit fit = CurtainPanel::fitIn(getGrid(), cell);
  if (!host || !host->axis || fit.area.empty()) return;  // its grid takes it away
  Vec foot = fit.trf.origin;
  foot.z = host->axis->from().z;
  const Vec half = fit.trf.x * (fit.width / 2);
  const CurvePtr line = geo::Curve::line(foot - half, foot + half);
  const double rise = fit.trf.origin.z - foot.z;
  Arr<CurvePtr> outline;
  const geo::Ring& ring = fit.area[0].outer;
  if (fit.width * fit.height - geo::area(ring) > geo::kShortCurve * geo::kShortCurve)
    for (std::size_t i = 0; i < ring.size(); ++i) {
      const auto corner = [&](std::size_t k) {
        const geo::Vec2 at = ring[k % ring.size()].at;
        return Vec{at.u + fit.width / 2, at.v, 0};
      };
      if (distance(corner(i), corner(i + 1)) > geo::kShortCurve)
        outline.appendOne(geo::Curve::line(corner(i), corner(i + 1)));
    }
  const auto isSame = [](const CurvePtr& a, const CurvePtr& b) { return a && b && *a == *b; };
  if (isSame(axis, line) && baseOffset == rise && height == fit.height && levelId == host->levelId &&
      topLevelId == ElementId() && std::equal(profile.begin(), profile.end(), outline.begin(), outline.end(), isSame))
    return;
  const auto self = document.edit(*this);
  self->axis = line;
  self->baseOffset = rise;
  self->height = fit.height;
  self->levelId = host->levelId;
  self->topLevelId = {};
  self->profile = outline;
}

void WallPanel::regenerate(ADocument& document) const {
  if (document.isModifiable()) fillCell(document);
  Parent::regenerate(document);
}

}  // namespace Vantrel::Engine
