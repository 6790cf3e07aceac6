// What can be done to masses, and to grids on their faces.
#include "engine/dividedSurfaces/DividedSurface.h"
#include "engine/families/Family.h"
#include "engine/templates/family.h"
#include "interface/Creation/FamilyItemFactory.h"
#include "interface/DB/dividedSurfaces/DividedSurface.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/masses/MassInstanceUtils.h"
#include "interface/DB/sketches/Sketch.h"
#include "interface/DB/walls/WallSweep.h"
#include "interface/testing/braceFamily.h"
#include "interface/testing/deeds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

// Looks for a loaded mass type first and draws a family only when oneOf throws. After that the
// type is in the document, and later calls find it there.
static Ref<FamilySymbol> massType(Doer& d) {  // 10 by 15 ft, 30 high
  try {
    return d.oneOf(BuiltInCategory::OST_Mass);
  } catch (const Exceptions::InvalidOperationException&) {  // it is not loaded yet
    const auto drawn = d.newFamilyOf(BuiltInCategory::OST_Mass);
    DB::Transaction t(drawn, "Draw");
    t.Start();
    const auto draws = drawn->get_FamilyCreate();
    draws->NewExtrusion(true, profileOf({{0, 0, 0}, {10, 0, 0}, {10, 15, 0}, {0, 15, 0}}),
                        draws->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ())), 30);
    // The drawing is committed before the family is loaded, and the family's document is closed
    // only after the load. The symbol returned comes from the loaded family, not from the closed
    // document.
    t.Commit();
    const Ref<Family> loaded = drawn->LoadFamily(d.document);
    d.host.closeDocument(drawn->native());
    return *loaded->get_Symbols()->begin();
  }
}
static Ref<FamilyInstance> someMass(Doer& d) {
  return d.one<FamilyInstance>(
      [](const Ref<FamilyInstance>& e) { return e->native().getCategoryId() == BuiltInCategory::OST_Mass; });
}
// Picks a surface, then either its U or its V rule, so the layout deeds reach both directions.
static Ref<SpacingRule> someRule(Doer& d) {
  const auto surface = d.one<DividedSurface>();
  return d.perhaps() ? surface->get_USpacingRule() : surface->get_VSpacingRule();
}
static SpacingRuleJustification someSide(Doer& d) {
  using enum SpacingRuleJustification;
  return d.oneOf({Center, Beginning, End});
}
static Ref<Family> panelFamily(Doer& d) {
  return d.one<Family>([](const Ref<Family>& f) { return f->get_IsCurtainPanelFamily(); });
}

// Prepares what the deeds look for: a mass, a divided surface on one of its faces and a curtain
// panel family.
static void addMasses(Doer& d) {
  const XYZ at = d.plot();
  const auto level = d.one<Level>();
  const auto mass = d.create()->NewFamilyInstance(at, massType(d), level, Structure::StructuralType::NonStructural);
  // The new instance is regenerated before faceOf is asked for one of its faces.
  d.document->Regenerate();
  eng::DividedSurface::create(d.document->native(), d.faceOf(mass)->get_Reference()->native());
  try {
    // Called only to see whether it throws; the family found is not used. If there is none, the
    // brace family is loaded, so that the two spacing deeds for panels have one to work on.
    panelFamily(d);
  } catch (const Exceptions::InvalidOperationException&) { newBraceFamily(d.host)->LoadFamily(d.document); }
}

static const Deed toMasses[] = {
    {"AddMassLevelDataToMassInstance",
     [](Doer& d) {
       const auto mass = someMass(d);
       MassInstanceUtils::AddMassLevelDataToMassInstance(d.document, mass->get_Id(), d.one<Level>()->get_Id());
     }},
    {"FaceWall.Create",
     [](Doer& d) {
       const auto face = d.faceOf(someMass(d))->get_Reference();
       const auto type = d.one<WallType>();
       FaceWall::Create(d.document, type->get_Id(), WallLocationLine(d.pick(6)), face);
     }},
    {"SpacingRule.SetLayoutFixedNumber",
     [](Doer& d) {
       const auto rule = someRule(d);
       // Each draw gets a line of its own, because C++ does not fix the order in which arguments
       // are evaluated; only the last one stands in the call. Adding 1 keeps the count above zero
       // when pick gives 0.
       const int count = 1 + d.pick(8);
       const auto side = someSide(d);
       const double turn = d.number(0, 0.6);
       rule->SetLayoutFixedNumber(count, side, turn, d.number(0, 2));
     }},
    {"SpacingRule.SetLayoutMaximumSpacing",
     [](Doer& d) {
       const auto rule = someRule(d);
       const auto side = someSide(d);
       // Declarators in one declaration are evaluated from left to right, so these two draws keep
       // their order as well.
       const double most = d.number(3, 10), turn = d.number(0, 0.6);
       rule->SetLayoutMaximumSpacing(most, side, turn, d.number(0, 2));
     }},
    SETS(DividedSurface, BorderTile, BorderTile(d.pick(3))),
    {"DividedSurface.AddIntersectionElement",
     [](Doer& d) {
       const auto surface = d.one<DividedSurface>();
       surface->AddIntersectionElement(d.one<Level>()->get_Id());
     }},
    {"Family.CurtainPanelHorizontalSpacing",
     [](Doer& d) { panelFamily(d)->set_CurtainPanelHorizontalSpacing(d.number(1, 5)); }},
    {"Family.CurtainPanelVerticalSpacing",
     [](Doer& d) { panelFamily(d)->set_CurtainPanelVerticalSpacing(d.number(1, 5)); }},
};
// Ties the preparation to the deeds: toMasses counts on what addMasses has put into the document.
static const Subject masses("Masses", addMasses, toMasses);
