/*
 * Fills an empty family document with its family, settings, styles, units and two centre planes,
 * and then with views to draw in. A flat family gets one drafting view and nothing more; the
 * others get a level, a plan on it and a 3D view. Doors and windows also get a piece of wall,
 * which is placed on that level, so the level has to come first. The host can also be asked for on
 * its own, under the same condition.
 */
#include "engine/templates/family.h"
#include "engine/categories/Category.h"
#include "engine/datums/Level.h"
#include "engine/datums/RefPlane.h"
#include "engine/dividedSurfaces/TilePattern.h"
#include "engine/families/Family.h"
#include "engine/geometry/loop.h"
#include "engine/project/ProjectInfo.h"
#include "engine/slabs/Floor.h"
#include "engine/units/UnitsElem.h"
#include "engine/views/ViewKinds.h"
#include "engine/walls/VWall.h"
#include "engine/walls/WallType.h"

namespace Vantrel::Engine {

// Planes through the family's origin, each with the name by which everybody knows it.
static void addPlane(ADocument& document, const char* name, const XYZ& bubbleEnd, const XYZ& freeEnd) {
  const ElementId made = RefPlane::create(document, bubbleEnd, freeEnd, {0, 0, 1});
  document.edit(document.at<RefPlane>(made))->name = name;
}

// Around the family's origin, and a foot or more beyond what is drawn there as a rule.
void addFamilyHost(ADocument& document, BuiltInCategory hostCategory) {
  // In feet: a wall is 16 long and 10 high, a ceiling 16 by 16, and both are half a foot thick.
  constexpr double kReach = 8, kHeight = 10, kThickness = 0.5;
  // The level is used without a check, so one must exist already. A family for which is2d() holds
  // gets none from addFamilyContent.
  const ElementId level = document.only<Level>()->id();
  // A door's own content takes in the styles of doors and of lines, but not those of walls, so
  // they are fetched here.
  acquireCategoryStyles(document, hostCategory);
  if (hostCategory == BuiltInCategory::OST_Walls) {
    const auto type = document.add<WallType>();
    type->name = "Wall";
    type->layers.appendOne({kThickness, {}});
    VWall::create(document, {geo::Curve::line({-kReach, 0, 0}, {kReach, 0, 0}), kHeight}, *type, level, false, false);
    return;
  }
  // Whatever is not a wall ends up here as a ceiling.
  const auto type = document.add<CeilingAttributes>();
  type->name = "Ceiling";
  type->layers.appendOne({kThickness, {}});
  const auto ceiling = document.add<Ceiling>();
  ceiling->typeId = type->id();
  ceiling->levelId = level;
  const geo::Vec corners[]{{-kReach, -kReach, 0}, {kReach, -kReach, 0}, {kReach, kReach, 0}, {-kReach, kReach, 0}};
  ceiling->drawOutline(geo::CurveLoop::polygon(corners).curves);
}

void addFamilyContent(ADocument& document, BuiltInCategory category, Tarsil::DB::DisplayUnit system) {
  const auto family = document.add<Family>();
  family->name = kNewFamily;
  family->category = category;
  document.add<FamilyDocumentSettings>()->ownerFamilyId = family->id();
  document.add<DocumentPreviewSettings>();
  document.add<InitialViewSettings>();
  using enum BuiltInCategory;
  for (const BuiltInCategory c :
       {category, OST_Lines, OST_CLines, OST_Levels, OST_Dimensions, OST_TextNotes, OST_Views})
    acquireCategoryStyles(document, c);
  setAUnits(document, {system, {}});
  // This plane runs along y at x = 0 and so parts left from right; the next runs along x at y = 0.
  addPlane(document, "Center (Left/Right)", {0, 5, 0}, {0, -5, 0});
  addPlane(document, "Center (Front/Back)", {5, 0, 0}, {-5, 0, 0});
  constexpr const char* ground = "Ref. Level";
  if (family->is2d()) {
    const auto view = document.add<DBViewAnonDrafting>();
    view->name = ground;
    // Detail components and profiles keep the scale that a drafting view has from the start.
    if (category != OST_DetailComponents && category != OST_ProfileFamilies)
      view->scale.ratio = 1;  // drawn as large as on paper
    return;
  }
  const ElementId level = Level::create(document, 0);
  document.edit(document.at<Level>(level))->name = ground;
  // The plan bears the name of its level and needs its id, so the level is made before it.
  DBViewPlan::create(document, ground, level, false);
  document.add<DBView3d>()->name = "{3D}";
  if (family->allows(FamilyOperation::Form)) TilePatternType::addAll(document);
  if (category == OST_Doors || category == OST_Windows) addFamilyHost(document, OST_Walls);
}

}  // namespace Vantrel::Engine
