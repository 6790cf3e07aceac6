/*
 * Makes a wall follow the cell of the grid that it fills. regenerate fits it into the cell and
 * fillCell writes axis, offset, height and outline as for an upright wall. If the cell slopes,
 * lean_ holds the turn from that upright place into the cell, and getSolid applies it to a solid
 * built upright. Solids for the default Standpoint are kept in leaning_ until the next regenerate.
 */
#include "engine/curtains/WallPanel.h"
#include "engine/datums/Level.h"
#include "engine/document/ADocument.h"
#include "engine/hosts/Insert.h"
#include "engine/options/isBuilt.h"
#include "engine/walls/WallShape.h"
#include "engine/walls/WallType.h"

namespace Vantrel::Engine {

using geo::Vec;

bool WallPanel::canBe(const ElementType& type) { return cast<WallType>(&type); }

bool WallPanel::canFill(const CGDriver& grid, const Cell& cell) {
  const CurtainPanel::Fit fit = CurtainPanel::fitIn(grid, cell);
  // The cell's x axis must be level, as a wall can lean about its foot but not stand on a slanting
  // one.
  return !fit.area.empty() && std::abs(fit.trf.x.z) < geo::kNear;
}

bool WallPanel::isParameterModifiable(ElementId id) const {
  using enum BuiltInParameter;
  // These follow from the cell, and fillCell would overwrite them.
  for (const BuiltInParameter given : {WALL_USER_HEIGHT_PARAM, WALL_HEIGHT_TYPE, WALL_TOP_OFFSET, WALL_BASE_OFFSET})
    if (id == given) return false;
  return Parent::isParameterModifiable(id);
}

// Plane, as a panel: on a curved wall it stands on the chord of its cell.
void WallPanel::fillCell(ADocument& document, const CurtainPanel::Fit& fit) const {
  const Element* host = document.find(getGrid().hostId);
  if (!host || fit.area.empty()) return;  // its grid takes it away
  const Level* level = document.find<Level>(host->levelId);
  Vec foot = fit.trf.origin;
  foot.z = elevationOf(level);
  const Vec half = fit.trf.x * (fit.width / 2);
  const CurvePtr line = geo::Curve::line(foot - half, foot + half);
  // What the cell lies above its host's level: a foot at 13 over a level at 10 gives a base offset
  // of 3.
  const double rise = fit.trf.origin.z - foot.z;
  Arr<CurvePtr> outline;
  const geo::Ring& ring = fit.area[0].outer;
  // A full rectangle needs no outline, as axis and height describe it. Only a cell that lacks more
  // than a tiny square gets one.
  if (fit.width * fit.height - geo::area(ring) > geo::kShortCurve * geo::kShortCurve)
    for (std::size_t i = 0; i < ring.size(); ++i) {
      const auto corner = [&](std::size_t k) {
        // The ring is measured from the middle of the foot, the profile from its left end; the
        // modulo closes the ring.
        const geo::Vec2 at = ring[k % ring.size()].at;
        return Vec{at.u + fit.width / 2, at.v, 0};
      };
      if (distance(corner(i), corner(i + 1)) > geo::kShortCurve)
        outline.appendOne(geo::Curve::line(corner(i), corner(i + 1)));
    }
  const auto isSame = [](const CurvePtr& a, const CurvePtr& b) { return a && b && *a == *b; };
  // Regenerating an unchanged wall must not edit it, so everything written below is compared
  // first.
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

// From its place on its foot to the cell's own plane.
static std::optional<geo::Trf> leanOf(const CurtainPanel::Fit& fit) {
  const Vec up{0, 0, 1};
  if (near(fit.trf.z, up, geo::kParallel)) return {};
  // Shares origin and x axis with the cell, so the product is a plain turn about the foot.
  const geo::Trf upright{fit.trf.x, cross(up, fit.trf.x), up, fit.trf.origin};
  return fit.trf * *upright.inverse();
}

void WallPanel::regenerate(ADocument& document) const {
  const bool isPlaced = getGrid().isPlaced(cell);
  if (isPlaced) getGrid().nameBars(*this, true);
  const CurtainPanel::Fit fit = CurtainPanel::fitBetween(getGrid(), cell, barIds);
  lean_ = leanOf(fit);
  // The kept solids were turned with the former lean.
  leaning_.clear();
  if (isPlaced && document.isModifiable()) fillCell(document, fit);
  Parent::regenerate(document);
}

std::shared_ptr<const geo::Solid> WallPanel::getSolid(int layerId, const Standpoint& when) const {
  if (!lean_) return Parent::getSolid(layerId, when);
  if (!(when == Standpoint())) return makeLeaning(layerId, when);
  // A null result is kept too, so a shape that failed is not tried again until the next
  // regenerate.
  const auto [known, isNew] = leaning_.try_emplace(layerId);
  if (isNew) known->second = makeLeaning(layerId, when);
  return known->second;
}

std::shared_ptr<const geo::Solid> WallPanel::makeLeaning(int layerId, const Standpoint& when) const {
  if (!axis || getWidth() <= 0) return nullptr;
  WallShape shape = getShape();
  shape.standAlone();
  // The openings are added to the upright shape and lean with it, so they need no turn of their
  // own.
  for (const Insert* i : document().users<&Insert::hostId>(id()))
    if (cutsThen(*i, *this, when))
      for (HostOpening& opening : i->getOpenings()) shape.openings.push_back(std::move(opening));
  try {
    return wallSolid(shape, layerId)->transformed(*lean_);
  } catch (const geo::GeometryError&) { return nullptr; }  // one wall must not end a search through all
}

}  // namespace Vantrel::Engine
