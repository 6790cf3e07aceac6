// What an element consists of is the same for all who ask.
#include "engine/elements/shapes.h"
#include "engine/materials/MaterialElem.h"
#include "interface/DB/exchange/ExportOptions.h"
#include "interface/DB/families/FamilyElementVisibility.h"
#include "interface/DB/ifcexchange/writtenIfc.h"
#include "interface/testing/familyModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

// A family that is drawn once for coarse views and once for all others.
TEST_F(FamilyModel, PiecesForCoarseViewsCountOnlyThere) {
  const Ref<Document> bench = newFamily("Bench");
  in(bench, [&] {
    const auto oak = bench->native().add<eng::MaterialElem>();
    oak->name = "Oak";
    const auto shownIn = [&](const Ref<Extrusion>& made, bool isCoarse) {
      // Each box is shown either in coarse views or in medium and fine ones, so no level shows
      // both.
      const auto where = New<FamilyElementVisibility>(FamilyElementVisibilityType::Model);
      where->set_IsShownInCoarse(isCoarse);
      where->set_IsShownInMedium(!isCoarse);
      where->set_IsShownInFine(!isCoarse);
      made->SetVisibility(where);
      made->get_Parameter(BuiltInParameter::MATERIAL_ID_PARAM)->Set(oak->id());
    };
    // The bases differ, 4 by 5 against 2 by 3, so a wrong choice shows in the sums: at a height of
    // 1, the coarse box alone would give 20 and both together 26 instead of 6.
    shownIn(box(bench, true, {}, {4, 5, 0}), true);
    shownIn(box(bench, true, {}, {2, 3, 0}), false);
  });
  const auto placed = changed([&] { return place(type(bench->LoadFamily(document), "Bench")); });

  const std::vector<eng::geo::SolidPtr> solids = solidsOf(placed->native());
  // An assertion that stops the test, since solids[0] is read next.
  ASSERT_EQ(solids.size(), 1u);
  EXPECT_NEAR(solids[0]->mass().volume, 6, 1e-9);
  EXPECT_NEAR(volume(placed), 6, 1e-9);
  const auto quantities = placed->native().getMaterialQuantities();
  ASSERT_EQ(quantities.size(), 1u);
  EXPECT_NEAR(quantities[0].volume, 6, 1e-9);
  // A box of 2 by 3 by 1 has two faces each of 6, 2 and 3, together 22.
  EXPECT_NEAR(quantities[0].area, 2 * (6 + 2 + 3), 1e-9);

  EXPECT_TRUE(document->Export(folder, "bench", New<IFCExportOptions>()));
  double written = 0;
  // Adding up all products also catches a coarse box that was written as a product of its own.
  for (const auto& [id, product] : WrittenIfc::read(folder + "bench.ifc").products) written += product.volume;
  // The model counts in feet and the file in metres: 6 cubic feet are about 0.1699 cubic metres.
  EXPECT_NEAR(written, 6 * 0.3048 * 0.3048 * 0.3048, 1e-6);
}
