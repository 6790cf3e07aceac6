// Conceptual masses from their family to the project: what is drawn there stands here, with its floors and panels.
#include "engine/dividedSurfaces/SurfaceTile.h"
#include "interface/DB/cuts/SolidSolidCutUtils.h"
#include "interface/DB/dividedSurfaces/DividedSurface.h"
#include "interface/DB/families/FamilyLoadOptions.h"
#include "interface/DB/masses/MassInstanceUtils.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/solids/Solid.h"
#include "interface/testing/braceFamily.h"
#include "interface/testing/conceptModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;
using Utils = MassInstanceUtils;

// The test's document is the mass's family; beside it there is a project.
struct ConceptualMass : ConceptModel {
  // Set once the base is constructed, so it keeps whatever document the base held at that moment.
  // Giving document another value later leaves this one alone.
  Ref<Document> project = document;

  // Swaps the two documents, runs f through changed, and swaps them back in a destructor, so the
  // family is the document again even if f throws. The result is made before that destructor runs.
  // Calls must not be nested: a second swap would make the family the document again in the middle
  // of the work.
  template<class F> auto inProject(F f) {
    std::swap(document, project);
    struct Back {
      ConceptualMass& test;
      ~Back() { std::swap(test.document, test.project); }
    } back{*this};  // meanwhile the project is the document
    return changed(f);
  }
  Ref<Family> load() {
    // Inside inProject the names have changed places: project is the family here and document is
    // where it is loaded.
    return inProject([&] { return project->LoadFamily(document, New<TarsilUIFamilyLoadOptions>()); });
  }
  // Puts the family's first symbol at the origin. It returns an id, which tests look up in project
  // after the swap is undone.
  ElementId place(const Ref<Family>& family) {
    return inProject([&] {
      const auto symbol = as<FamilySymbol>(*family->get_Symbols()->begin());
      return document->get_Create()
          ->NewFamilyInstance(XYZ(), symbol, level, Structure::StructuralType::NonStructural)
          ->get_Id();
    });
  }
  // Makes a new level for each height, all within one change. The ids come back in the order of
  // heights, so floors[i] belongs to heights[i].
  std::vector<ElementId> addFloors(ElementId mass, const std::vector<double>& heights) {
    return inProject([&] {
      std::vector<ElementId> floors;
      for (const double height : heights)
        floors.push_back(
            Utils::AddMassLevelDataToMassInstance(document, mass, document->get_Create()->NewLevel(height)->get_Id()));
      return floors;
    });
  }
};

TEST_F(ConceptualMass, IsMeasuredInTheProject) {
  const Ref<Form> form = changed([&] { return block(); });
  const ElementId mass = place(load());
  // The block is 10 by 10 and 5 high: volume 500, and 100 for the one floor halfway up.
  EXPECT_NEAR(Utils::GetGrossVolume(project, mass), 500, 1e-9);
  addFloors(mass, {2.5});
  EXPECT_NEAR(Utils::GetGrossFloorArea(project, mass), 100, 1e-9);
  EXPECT_EQ(thrownBy<InvalidOperationException>([&] { form->get_TopOffset(); }).get_Message(),
            "TopOffset is only valid for locked Form.");
}

// Another mass takes a corner out of it, where there are panels: these still do not count.
TEST_F(ConceptualMass, IsMeasuredWithoutPanelsWhenItIsCut) {
  const Ref<Document> brace = newBraceFamily(host);
  changed([&] {
    const auto panel = as<FamilySymbol>(*brace->LoadFamily(document)->get_Symbols()->begin());
    const Ref<Form> form = block();
    // IsSideFace and NewDividedSurface both take a face's reference, so the geometry is asked to
    // come with references.
    const auto options = New<Options>();
    options->set_ComputeReferences(true);
    for (const Ref<GeometryObject>& o : form->get_Geometry(options)->get_Objects())
      if (const auto solid = as<Solid>(o))
        for (const Ref<Face>& face : solid->get_Faces())
          if (form->IsSideFace(face->get_Reference()))
            create->NewDividedSurface(face->get_Reference())->ChangeTypeId(panel->get_Id());
  });
  // load sends whatever document is at that time, so the family with panels has to go before
  // openFamily brings the next one.
  const Ref<Family> family = load();
  openFamily(BuiltInCategory::OST_Mass);
  changed([&] {
    document->native().edit(*eng::getOwnerFamily(document->native()))->name = "Without panels";
    block();
  });
  const ElementId mass = place(family), cutter = place(load());
  // What is left of the mass when the cutter stands x and y away from it, for offsets from 0 to
  // 10. At (5, 6) they share 5 * 4 * 5 = 100, which leaves 400; at (8, 6) they share 2 * 4 * 5 =
  // 40, which leaves 460.
  const auto shared = [&](double x, double y) { return 500 - (10 - x) * (10 - y) * 5; };
  inProject([&] {
    ElementTransformUtils::MoveElement(document, cutter, {5, 6, 0});
    SolidSolidCutUtils::AddCutBetweenSolids(document, document->get_Element(mass), document->get_Element(cutter));
  });
  EXPECT_NEAR(Utils::GetGrossVolume(project, mass), shared(5, 6), 1e-6);
  // The move is relative: 5 + 3 gives x = 8. No cut is added again, so the existing one has to
  // follow the cutter.
  inProject([&] { ElementTransformUtils::MoveElement(document, cutter, {3, 0, 0}); });
  EXPECT_NEAR(Utils::GetGrossVolume(project, mass), shared(8, 6), 1e-6);
  EXPECT_GT(ConceptModel::volume(project->get_Element(mass)), shared(8, 6) + 1) << "its shape has them";
}

// A twisted tower, 300 high: 20 x 40 panels around it, and 30 floors.
TEST_F(ConceptualMass, IsATowerOfPanelsAndFloors) {
  const Ref<Document> brace = newBraceFamily(host);
  std::vector<Ref<DividedSurface>> sides;
  const Ref<Form> form = changed([&] {
    const auto panel = as<FamilySymbol>(*brace->LoadFamily(document)->get_Symbols()->begin());
    const Ref<Form> made = tower();
    const auto options = New<Options>();
    options->set_ComputeReferences(true);
    for (const Ref<GeometryObject>& o : made->get_Geometry(options)->get_Objects())
      for (const Ref<Face>& face : as<Solid>(o)->get_Faces()) {
        if (!made->IsSideFace(face->get_Reference())) continue;
        const Ref<DividedSurface> s = create->NewDividedSurface(face->get_Reference());
        // 5 by 40 makes 200 panels on a side; the four sides give 20 around the tower and 800 in
        // all.
        s->get_USpacingRule()->SetLayoutFixedNumber(5, SpacingRuleJustification::Center, 0, 0);
        s->get_VSpacingRule()->SetLayoutFixedNumber(40, SpacingRuleJustification::Center, 0, 0);
        s->ChangeTypeId(panel->get_Id());
        sides.push_back(s);
      }
    return made;
  });
  ASSERT_EQ(sides.size(), 4u);
  std::size_t panels = 0;
  for (const auto& s : sides) panels += document->native().users<&eng::SurfaceTile::surfaceId>(s->get_Id()).size();
  EXPECT_EQ(panels, 800u);

  const ElementId mass = place(load());
  std::vector<double> heights;
  // Floors stand at 0, 10 and so on to 290. There is none at the top, 300, which is why the
  // integral below has to add the top's area itself.
  for (int i = 0; i < 30; ++i) heights.push_back(i * 10);
  const std::vector<ElementId> floors = addFloors(mass, heights);
  // Reads the parameters anew at each call, so the same lambda serves before the reload, after it
  // and after undo.
  const auto areas = [&] {
    std::vector<double> all;
    for (const ElementId floor : floors)
      all.push_back(project->get_Element(floor)->get_Parameter(BuiltInParameter::LEVEL_DATA_FLOOR_AREA)->AsDouble());
    return all;
  };
  // Between the floors the area changes smoothly
  const auto isTheirIntegral = [&] {
    const std::vector<double> all = areas();
    // The trapezoid rule with steps of 10: the bottom and the top count half, the floors between
    // them fully. If every area were 1800, the sum would be 0 + 30 * 1800 = 54000, and times 10
    // that is 540000 = 1800 * 300.
    double sum = (1800 - all[0]) / 2;  // the top is a square as the bottom is
    for (const double area : all) sum += area;
    const double volume = Utils::GetGrossVolume(project, mass);
    EXPECT_NEAR(sum * 10, volume, volume * 1e-3);
    EXPECT_NEAR(volume, ConceptModel::volume(form), volume * 1e-6) << "panels do not count";
  };
  isTheirIntegral();
  EXPECT_NEAR(areas()[0], 1800, 1e-6);
  for (const std::size_t i : {0U, 11U, 29U}) {  // what is drawn is what was measured
    const auto shape = project->get_Element(floors[i])->native().getGeometry();
    // A thin slab shows its area twice, above and below, so half the total is compared; the
    // tolerance leaves room for its rim.
    const double area = std::get<eng::geo::SolidPtr>(shape->nodes.at(0).shape)->totalArea() / 2;
    EXPECT_NEAR(area, areas()[i], areas()[i] * 1e-3) << i;
  }

  // Both pictures are taken before the profile is turned, as the undo steps at the end are
  // measured against them.
  const std::string family = pictureOf(document->native()), building = pictureOf(project->native());
  const std::vector<double> before = areas();
  changed([&] { form->RotateProfile(2, Line::get_Bound({}, {0, 0, 1}), 0.3); });
  // Loads the changed family over the one already there. The mass and its floors keep their ids,
  // so areas still finds them.
  load();
  isTheirIntegral();
  const std::vector<double> after = areas();
  // The bottom stays as it was, while the floor at 110 must change by more than 1.
  EXPECT_NEAR(after[0], before[0], 1e-6);
  EXPECT_GT(std::abs(after[11] - before[11]), 1);
  eng::ADocument again(host);
  eng::DocumentFile::openImage(again, eng::DocumentFile::image(project->native()));
  // Compared as a plain condition, so a failure does not print two whole pictures.
  EXPECT_TRUE(pictureOf(again) == pictureOf(project->native()));
  // One undo in the project takes back the reload, its last change, and the areas must return
  // exactly. The family has its own undo, which takes back the turned profile.
  ASSERT_TRUE(project->native().undo());
  EXPECT_TRUE(pictureOf(project->native()) == building);
  EXPECT_EQ(areas(), before);
  ASSERT_TRUE(document->native().undo());
  EXPECT_TRUE(pictureOf(document->native()) == family);
}
