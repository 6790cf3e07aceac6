/*
 * Answers API questions about the points of adaptive families and about the grid of curtain panel
 * families, by reading the engine's objects inside call. Symbols and instances ask the engine for
 * their points and copy each entry into an object of its own, which the getters at the top then
 * read. The panel getters and setters go through gridOf, which refuses a family that is not a
 * panel with a grid; the setters then write inside a change.
 */
#include "interface/DB/adaptive/FamilyPoints.h"
#include "engine/adaptive/AdaptivePoints.h"
#include "engine/adaptive/familyPoints.h"
#include "engine/dividedSurfaces/PanelGrid.h"
#include "engine/families/Family.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "interface/core/elements.h"
#include "interface/core/Geometry.h"
#include "interface/DB/families/Family.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/geometry/Transform.h"

namespace Vantrel::Tarsil::DB {

String FamilyPointLocation::get_Name() const { return get<&eng::FamilyPointLocation::name>(this); }
Ref<Transform> FamilyPointLocation::get_Location() const {
  return call([&] { return copyOut<Transform>(engine(this).trf); });
}

String FamilyPointPlacementReference::get_Name() const {
  return call([&] { return String(engine(this).name); });
}
Ref<Transform> FamilyPointPlacementReference::get_Location() const {
  return call([&] { return copyOut<Transform>(engine(this).trf); });
}
Ref<Reference> FamilyPointPlacementReference::get_PointReference() const {
  return call([&]() -> Ref<Reference> {
    const geo::Reference& point = engine(this).reference;
    eng::ADocument* document = engine(this).document.ptr();
    // The point may have gone since this object was made, so a reference is built only if the
    // document is still there and still finds the first element of the path.
    return document && document->find(point.path[0]) ? Reference::of(point, *document) : nullptr;
  });
}

// P has to be named by the caller, as only List can be deduced. The order is kept, and no points
// give an empty list.
template<class P, class List> static std::vector<Ref<P>> copiesOf(const List& points) {
  std::vector<Ref<P>> all;
  for (const auto& p : points) all.push_back(copyOut<P>(p));
  return all;
}
std::vector<Ref<FamilyPointLocation>> FamilySymbol::GetFamilyPointLocations() const {
  return call([&] { return copiesOf<FamilyPointLocation>(eng::getFamilyPointLocations(engine(this))); });
}
std::vector<Ref<FamilyPointPlacementReference>> FamilyInstance::GetFamilyPointPlacementReferences() const {
  return call(
      [&] { return copiesOf<FamilyPointPlacementReference>(eng::getFamilyPointPlacementReferences(engine(this))); });
}

// --- what conceptual design is made of

bool Family::get_IsConceptualMassFamily() const {
  return call([&] { return engine(this).category == BuiltInCategory::OST_Mass; });
}
bool Family::get_IsCurtainPanelFamily() const {
  return call([&] {
    // The category alone does not decide: without adaptive points the answer is false.
    return engine(this).category == BuiltInCategory::OST_CurtainWallPanels &&
           !eng::AdaptivePoints::of(engine(this)).empty();
  });
}

// --- the grid of a panel

static eng::PanelGrid gridOf(const Family* family) {
  // Two cases end in the same exception: a family that is no panel, for which the engine is not
  // asked for a grid, and a panel for which it has none.
  const auto grid = family->get_IsCurtainPanelFamily() ? eng::PanelGrid::of(engine(family)) : std::nullopt;
  if (!grid) throw Exceptions::InvalidOperationException("Not a Curtain Panel family", FunctionId::ofMember());
  return *grid;
}
static void setSpacing(const Family* family, double eng::PanelGrid::*which, double value) {
  // The engine takes both spacings at once, so the present grid is read and only the chosen member
  // replaced: with u = 3 and v = 5, setting v to 4 writes 3 and 4. gridOf throws before the change
  // begins.
  eng::PanelGrid grid = gridOf(family);
  grid.*which = value;
  change(family, "Document regeneration failed",
         [&] { return eng::PanelGrid::setSpacing(engine(family), grid.u, grid.v); });
}

TilePatternsBuiltIn Family::get_CurtainPanelTilePattern() const {
  return call([&] {
    // Has to come before gridOf, which would report a panel without a grid as no panel at all.
    if (get_IsCurtainPanelFamily() && !eng::PanelGrid::of(engine(this)))
      throw Exceptions::InvalidOperationException("Unexpected: no TilePatternType");
    return gridOf(this).pattern;
  });
}
double Family::get_CurtainPanelHorizontalSpacing() const {
  return call([&] { return gridOf(this).u; });
}
void Family::set_CurtainPanelHorizontalSpacing(double value) {
  call([&] { setSpacing(this, &eng::PanelGrid::u, value); });
}
double Family::get_CurtainPanelVerticalSpacing() const {
  return call([&] { return gridOf(this).v; });
}
void Family::set_CurtainPanelVerticalSpacing(double value) {
  call([&] { setSpacing(this, &eng::PanelGrid::v, value); });
}

}  // namespace Vantrel::Tarsil::DB
