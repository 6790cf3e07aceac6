/*
 * Looks through what has changed in a document and posts warnings about curtain walls: bars
 * without room, unsuitable panels, corners that lost their partner and corners too sharp to share.
 * Each check first picks the elements whose relevant fields have changed, then judges them by
 * their present state and gathers ids, so that related elements share one message. The tables at
 * the end tie the checks to the classes that ask for them through getChecks.
 */
#include <map>
#include <set>
#include "engine/checks/warnings.h"
#include "engine/curtains/CurtainGridLine.h"
#include "engine/curtains/CurtainPanel.h"
#include "engine/curtains/Mullion.h"
#include "engine/curtains/systemFamilies.h"
#include "engine/curtains/WallCorners.h"
#include "engine/walls/VWall.h"

namespace Vantrel::Engine {

// Warns of mullions that have no room between the others at their ends.
static void checkMullions(ADocument& document) {
  // The widest half of any type in the document limits the search: with 0.1, only bars shorter
  // than 0.8 between their crossings are looked at closely.
  double widest = 0;
  document.each<SysMullionFamSym>([&](const SysMullionFamSym& type) {
    widest = std::max({widest, type.getHalfWidth(0), type.getHalfWidth(1)});
  });
  kvx::set<ElementId> seen;
  kvx::map<ElementId, Ids> tight;  // by their grids
  const auto check = [&](const Mullion& m) {
    // The order matters for speed: first whether it was seen, then the plain length, and last the
    // location curve, for which the neighbours at both ends must be found.
    if (seen.insert(m.id()).second && m.isShorterThan(8 * widest) && !m.getLocationCurve())
      tight[m.gridId].push_back(m.id());
  };
  const auto isSought = [](const ARuntimeClass& c) {
    return fieldsIn<Mullion, &Mullion::edge, &Mullion::joined, &Mullion::broken, &Element::typeId>(c) |
           fieldsIn<CurtainGridLine, &CurtainGridLine::position>(c);
  };
  document.eachChanged(isSought, [&](const Element& e, bool) {
    // A changed bar is checked itself. A moved grid line has no bar of its own, so the bars that
    // refer to it are checked instead.
    if (const auto* mullion = cast<Mullion>(&e)) return check(*mullion);
    document.elements().eachUser(e.id(), [&](const Element& user, const Field&) {
      if (const auto* mullion = cast<Mullion>(&user)) check(*mullion);
    });
  });
  for (const auto& [grid, ids] : tight) {
    using Mullions = BuiltInFailures::CurtainGridFamilyFailures;
    // The message for all is used only if the bars found now are as many as the grid has.
    const bool isAll = ids.size() == document.at<CGDriver>(grid).getMullions().size();
    document.postFailure(
        FailureMessage(isAll ? Mullions::AllMullionsAreTooShort : Mullions::SomeMullionsAreTooShort)
            .setFailingElements(ids)
            .addResolution(FailureResolutionType::DeleteElements, DeleteElements::create(document, ids)));
  }
}

// Warns of doors and the like in cells that are no rectangles.
static void checkPanels(ADocument& document) {
  kvx::map<ElementId, Ids> odd;  // by their grids
  const auto isSought = [](const ARuntimeClass& c) {
    return fieldsIn<CurtainPanel, &Element::typeId, &CurtainPanel::cell>(c);
  };
  document.eachChanged(isSought, [&](const Element& e, bool) {
    // The cast relies on isSought, which asks only for fields of CurtainPanel.
    const auto& panel = static_cast<const CurtainPanel&>(e);
    if (panel.standsBetweenBars() && !panel.isRectangular()) odd[panel.gridId].push_back(e.id());
  });
  for (const auto& [grid, ids] : odd) {
    using Panels = BuiltInFailures::CurtainGridFamilyFailures;
    document.postFailure(FailureMessage(Panels::NonSystemPanelFamiliesCannotBeUsed).setFailingElements(ids));
  }
}

// --- corners of curtain walls

static Ids barsAt(const VWall& wall, int end) {
  // A bar without a wall end compares unequal to 0 and 1 alike, so inner, level and round ones
  // drop out.
  Ids bars;
  for (const CGDriver* grid : CGDriver::gridsOf(wall))
    for (const Mullion* m : grid->getMullions())
      if (m->getWallEnd() == end) bars.push_back(m->id());
  return bars;
}

// The type belongs to it, as a change of type can make a curtain wall of another wall or the
// reverse.
static FieldSet placeOfWalls(const ARuntimeClass& c) {
  return fieldsIn<VWall, &VWall::axis, &VWall::height, &VWall::baseOffset, &Element::typeId>(c);
}

// Warns of walls that stay behind, with a bar for a corner that is none any more.
static void checkLostCorners(ADocument& document) {
  const std::vector<ClassChange>& classes = document.changedClasses();
  // Spares the walk through all changes unless some wall was deleted or changed its place.
  if (std::none_of(classes.begin(), classes.end(), [](const ClassChange& c) {
        return c.elementClass->isKindOf(classOf<VWall>()) && (c.deleted || c.fields & placeOfWalls(*c.elementClass));
      }))
    return;
  std::map<ElementId, const VWall*> before;  // null: it is new
  // A deleted wall is known by its earlier state, a new one only by its present one, which is then
  // entered as null.
  for (const Changed& c : document.changedSince(0))
    if (cast<VWall>(c.before ? c.before : c.now)) before[c.id] = cast<VWall>(c.before);
  const auto& corners = document.overview<WallCorners>();
  kvx::set<ElementId> alone;
  const auto leave = [&](const VWall& was, geo::Vec corner) {
    const std::vector<const VWall*> left = corners.wallsBeside(was, corner);
    // Exactly one wall may be left, with nothing beside it. If the changed wall still ends here,
    // it stands beside the one that is left, and there is no warning. Where three met and one
    // goes, two are left and none is warned of either.
    if (left.size() != 1 || !corners.wallsBeside(*left[0], corner).empty()) return;
    const auto known = before.find(left[0]->id());
    // A wall that is not among the changed ones was the same before. A new one gives null and is
    // passed over, since it never had this corner.
    const VWall* earlier = known == before.end() ? left[0] : known->second;
    // It must have ended here before as well, and still have bars at that end.
    if (earlier && earlier->axis && WallCorners::endNear(*earlier, corner) &&
        !barsAt(*left[0], *WallCorners::endNear(*left[0], corner)).empty())
      alone.insert(left[0]->id());
  };
  // Only walls that had a curtain type before can have left a corner, and both of their former
  // ends are tried.
  for (const auto& [id, was] : before)
    if (was && was->axis && CurtainRules::of(document.find(was->typeId)))
      for (const geo::Vec corner : {was->axis->from(), was->axis->to()}) leave(*was, corner);
  for (ElementId id : alone)
    document.postFailure(
        FailureMessage(BuiltInFailures::CurtainWallFailures::DanglingCurtainWallCorner).setFailingElement(id));
}

// Warns of bars that cannot share their corner, and stand in each other.
static void checkSharpCorners(ADocument& document) {
  kvx::set<ElementId> walls;
  const auto isSought = [](const ARuntimeClass& c) {
    return placeOfWalls(c) | fieldsIn<Mullion, &Mullion::edge, &Element::typeId>(c);
  };
  document.eachChanged(isSought, [&](const Element& e, bool) {
    const auto* mullion = cast<Mullion>(&e);
    // Whatever is no mullion here is a wall. A changed bar leads to its host, but only if it
    // stands at an end of it.
    if (!mullion) walls.insert(e.id());
    else if (mullion->getWallEnd()) walls.insert(mullion->getHostId());
  });
  const auto& corners = document.overview<WallCorners>();
  std::set<Ids> told;
  for (ElementId id : walls) {
    const auto* wall = document.find<VWall>(id);
    if (!wall || !wall->axis || !CurtainRules::of(document.find(wall->typeId))) continue;
    for (const int end : {0, 1}) {
      // Asked at half the height of the wall, away from the walls above and below.
      const auto other = corners.neighborAt(*wall, end, wall->getFoot() + wall->height / 2);
      if (!other || !other->isTooSharp) continue;
      Ids bars = barsAt(*wall, end);
      const Ids its = barsAt(*other->wall, other->end);
      // Without bars on both sides nothing stands in each other.
      if (bars.empty() || its.empty()) continue;
      bars.insert(bars.end(), its.begin(), its.end());
      // Both walls of a corner may be in the set and find the same bars in another order. Sorted,
      // the two lists are equal, and told lets only the first one through.
      std::sort(bars.begin(), bars.end());
      if (!told.insert(bars).second) continue;
      using Mullions = BuiltInFailures::CurtainGridFamilyFailures;
      document.postFailure(
          FailureMessage(Mullions::CannotCreateCornerMullionDueAngle)
              .setFailingElements(bars)
              .addResolution(FailureResolutionType::DeleteElements, DeleteElements::create(document, bars)));
    }
  }
}

static constexpr Check kChecksOfGrids[]{checkLostCorners, checkSharpCorners};
std::span<const Check> CGDriver::getChecks() const { return kChecksOfGrids; }

static constexpr Check kChecksOfPanels[]{checkPanels};
std::span<const Check> CurtainPanel::getChecks() const { return kChecksOfPanels; }

static constexpr Check kChecksOfMullions[]{checkMullions};
std::span<const Check> Mullion::getChecks() const { return kChecksOfMullions; }
// Grid lines share the check of the mullions, as moving a line can take the room from bars that
// have not changed themselves.
std::span<const Check> CurtainGridLine::getChecks() const { return kChecksOfMullions; }

}  // namespace Vantrel::Engine
