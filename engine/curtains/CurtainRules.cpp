// The rules of types, and the parameters under which people know them.
#include "engine/curtains/CurtainRules.h"
#include "engine/curtains/CGDriver.h"
#include "engine/curtains/CurtainPanel.h"
#include "engine/curtains/CurtainWallType.h"
#include "engine/curtains/CurtaSystem.h"
#include "engine/document/FailureMessage.h"
#include "engine/elements/Properties.h"
#include "engine/families/FamilySymbol.h"
#include "engine/walls/VWall.h"

namespace Vantrel::Engine {

// The result points into the type itself, so it lasts no longer than that. Types of other classes
// give null, which getRuledTypeId of a panel turns into an invalid id.
const CurtainRules* CurtainRules::of(const Element* type) {
  if (const auto* wall = cast<CurtainWallType>(type)) return &wall->rules;
  if (const auto* roof = cast<CurtainRoofAttributes>(type)) return &roof->rules;
  const auto* system = cast<CurtaSystemAttr>(type);
  return system ? &system->rules : nullptr;
}

// --- what they give their walls and roofs

// There is nothing in which a door could stand, but for the cells of the grid.
static void dropInserts(ADocument& document, const VWall& wall) {
  // The inserts are gathered once, so that one message stands for all of them, and a wall without
  // any causes none.
  const std::vector<ElementId> inserts = wall.findInserts(true);
  if (inserts.empty()) return;
  FailureMessage message(BuiltInFailures::LooseDimensionFailures::LooseInsertsForCurtainWall);
  document.postFailure(message.setFailingElement(wall.id()));
  document.remove(inserts);
}

void CurtainWallType::furnish(ADocument& document, const VWall& wall) const {
  if (!document.isModifiable() || !wall.getCurve()) return;
  // A wall without a grid is new to this type: it loses its inserts and gets its one grid. From
  // then on the grid is found, so later calls add nothing, and an insert that turns up is refused
  // with an exception instead of being removed.
  if (CGDriver::gridsOf(wall).empty()) {
    dropInserts(document, wall);
    document.add<CGDriver>()->hostId = wall.id();
  } else if (!wall.findInserts(true).empty())
    throw InvalidOperationException("Only panels can stand in a curtain wall.");
}

void CurtainRoofAttributes::furnish(ADocument& document, const RoofBase& roof) const {
  if (!document.isModifiable()) return;
  const geo::SolidPtr skin = roof.getSkin();
  // The faces that already have a grid, as indices in the present skin. Indices are looked up anew
  // by name at each call; a grid whose name finds no face takes none.
  kvx::set<int> taken;
  for (const CGDriver* grid : CGDriver::gridsOf(roof))
    if (const std::vector<int> faces = grid->reference.name ? find(*skin, *grid->reference.name) : std::vector<int>();
        !faces.empty())
      taken.insert(faces[0]);
  // If faces 0 and 1 have the role start and a grid lies on 0, only 1 gets a new one. Running this
  // again adds nothing while the names still find their faces.
  for (int face = 0; face < skin->faces(); ++face) {
    if (skin->origin(face).role != geo::Role::start || taken.find(face) != taken.end()) continue;
    // A face without a name is left out: the loop above could not find its grid again, and each
    // call would add another.
    const std::optional<geo::Name> name = nameOfFace(*skin, face);
    if (!name) continue;
    const auto grid = document.add<CGDriver>();
    grid->hostId = roof.id();
    grid->reference = {{roof.id()}, name};
  }
}

// Measures the faces under the grids, not the panels, so empty cells count too. A host without
// grids has the area 0.
static double areaOfGrids(const HostObj& host) {
  double sum = 0;
  for (const CGDriver* grid : CGDriver::gridsOf(host))
    for (const geo::Region& r : grid->getFace().within({})) sum += geo::area(r);
  return sum;
}
double CurtainWallType::areaOf(const HostObj& host) const { return areaOfGrids(host); }
double CurtainRoofAttributes::areaOf(const HostObj& host) const { return areaOfGrids(host); }
double CurtaSystemAttr::areaOf(const HostObj& host) const { return areaOfGrids(host); }

// --- parameters

template<class C, auto... way> static auto ruleOf(const C& type) { return (type.rules.*....*way); }
// The path is a row of member pointers, followed from the rules inwards: &R::u,
// &LineLayout::spacing reaches type.rules.u.spacing. ruleOf reads along the same path, and its
// return type fixes what may be set here.
template<class C, auto... way> static void setRule(C& type, decltype(ruleOf<C, way...>(type)) value) {
  (type.rules.*....*way) = value;
}

// Types of what cannot stand there are refused: the rule keeps the one that it has.
static bool isBar(const ElementType& type) {
  return cast<FamilySymbol>(&type) && type.getCategoryId() == BuiltInCategory::OST_CurtainWallMullions;
}
// An invalid id always passes, as it means that nothing is to stand there; without that test a
// kind could never be cleared. Any other id has to name a type in this document that canBe
// accepts.
template<class C, bool (*canBe)(const ElementType&), auto... way> static void setKind(C& type, ElementId kind) {
  const auto* named = type.document().template find<ElementType>(kind);
  if (kind == ElementId() || (named && canBe(*named))) setRule<C, way...>(type, kind);
}

// Filled by position in the lists below. All six have one type, so a swapped pair would still
// compile and tie a parameter to the wrong rule.
struct LineParameters {
  BuiltInParameter spacing, distance, number, inner, first, last;
};
template<auto lines, auto mullions, class C> static void addLines(Properties<C>& p, const LineParameters& names) {
  const auto add = [&]<auto... way>(BuiltInParameter id) {
    p.template add<&ruleOf<C, way...>, &setRule<C, way...>>(id, &C::rules);
  };
  // Bars go through setKind and not setRule, so that a parameter cannot name, say, a door as a
  // mullion.
  const auto addBar = [&]<auto side>(BuiltInParameter id) {
    using R = CurtainRules;
    p.template add<&ruleOf<C, &R::furniture, mullions, side>, &setKind<C, isBar, &R::furniture, mullions, side>>(
        id, &C::rules);
  };
  add.template operator()<lines, &LineLayout::spacing>(names.spacing);
  add.template operator()<lines, &LineLayout::distance>(names.distance);
  add.template operator()<lines, &LineLayout::number>(names.number);
  addBar.template operator()<&Furniture::Mullions::inner>(names.inner);
  addBar.template operator()<&Furniture::Mullions::first>(names.first);
  addBar.template operator()<&Furniture::Mullions::last>(names.last);
}
// Ties one set of parameters to the rules of any type that has a field called rules. The u names
// go to the lines along the face, the v names to the upright ones.
template<class C> static void addRules(Properties<C>& p, const LineParameters& u, const LineParameters& v,
                                       BuiltInParameter panel, BuiltInParameter joint) {
  using R = CurtainRules;
  addLines<&R::u, &Furniture::u>(p, u);
  addLines<&R::v, &Furniture::v>(p, v);
  // Panels are checked by the same test that CurtainPanel offers to others, so doors and windows
  // can be named here and mullions cannot.
  p.template add<&ruleOf<C, &R::furniture, &Furniture::panel>,
                 &setKind<C, CurtainPanel::canBe, &R::furniture, &Furniture::panel>>(panel, &C::rules);
  p.template add<&ruleOf<C, &R::joint>, &setRule<C, &R::joint>>(joint, &C::rules);
}

using enum BuiltInParameter;
// On a wall the lines along the face are the level ones, so the HORIZ names belong to u. BORDER1
// is the first border, lower or left, and BORDER2 the last.
void CurtainWallType::properties(Properties<CurtainWallType>& p) {
  addRules(p,
           {SPACING_LAYOUT_HORIZ, SPACING_LENGTH_HORIZ, SPACING_NUM_DIVISIONS_HORIZ, AUTO_MULLION_INTERIOR_HORIZ,
            AUTO_MULLION_BORDER1_HORIZ, AUTO_MULLION_BORDER2_HORIZ},
           {SPACING_LAYOUT_VERT, SPACING_LENGTH_VERT, SPACING_NUM_DIVISIONS_VERT, AUTO_MULLION_INTERIOR_VERT,
            AUTO_MULLION_BORDER1_VERT, AUTO_MULLION_BORDER2_VERT},
           AUTO_PANEL_WALL, AUTO_JOIN_CONDITION_WALL);
}
// Roofs and systems share these names. Their faces may slope, so the directions are numbered 1 and
// 2, again u before v.
template<class C> static void addRulesOfFaces(Properties<C>& p) {
  addRules(p,
           {SPACING_LAYOUT_1, SPACING_LENGTH_1, SPACING_NUM_DIVISIONS_1, AUTO_MULLION_INTERIOR_GRID1,
            AUTO_MULLION_BORDER1_GRID1, AUTO_MULLION_BORDER2_GRID1},
           {SPACING_LAYOUT_2, SPACING_LENGTH_2, SPACING_NUM_DIVISIONS_2, AUTO_MULLION_INTERIOR_GRID2,
            AUTO_MULLION_BORDER1_GRID2, AUTO_MULLION_BORDER2_GRID2},
           AUTO_PANEL, AUTO_JOIN_CONDITION);
}
void CurtainRoofAttributes::properties(Properties<CurtainRoofAttributes>& p) { addRulesOfFaces(p); }
void CurtaSystemAttr::properties(Properties<CurtaSystemAttr>& p) { addRulesOfFaces(p); }

}  // namespace Vantrel::Engine
