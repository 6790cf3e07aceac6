// Ribbed steel under the concrete of floors, as sections show it.
#include "engine/slabs/Floor.h"
#include "engine/views/takeScene.h"
#include "engine/views/ViewKinds.h"
#include "interface/Creation/Application.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/hosts/CompoundStructure.h"
#include "interface/DB/materials/Material.h"
#include "interface/DB/materials/Materials.h"
#include "interface/testing/familyModel.h"

namespace Vantrel::Tarsil {

namespace {

// The floor covers 20 by 10, which gives the 200 square feet that the volumes expected in the test
// are multiplied from.
struct Decks : FamilyModel {
  const Ref<Floor> floor = changed([&] {
    return document->get_Create()->NewFloor(loopOf({{0, 0, 0}, {20, 0, 0}, {20, 10, 0}, {0, 10, 0}}), false);
  });
  // A sheet 0.05 thick, whose ribs are 0.2 high and repeat after a foot: under them are 0.12 square feet of air.
  ElementId newProfile() {
    const Ref<Document> family = newFamily("Ribs", BuiltInCategory::OST_ProfileFamilies);
    in(family, [&] {
      // The corners run along the underside from x = 0 to 1 and come back 0.05 higher, so the
      // steel fills 0.05 square feet. The air is a trapezoid under the raised part: (0.7 + 0.5) /
      // 2 * 0.2 = 0.12.
      const std::vector<XYZ> corners{{0, 0, 0},    {0.3, 0, 0},    {0.4, 0.2, 0},  {0.9, 0.2, 0},  {1, 0, 0},
                                     {1, 0.05, 0}, {0.9, 0.25, 0}, {0.4, 0.25, 0}, {0.3, 0.05, 0}, {0, 0.05, 0}};
      const auto view = wrap<View>(family->native().only<eng::DBViewAnonDrafting>());
      // After corner 9 the modulo leads back to corner 0, which closes the outline.
      for (std::size_t i = 0; i < corners.size(); ++i)
        family->get_FamilyCreate()->NewDetailCurve(view,
                                                   Line::get_Bound(corners[i], corners[(i + 1) % corners.size()]));
    });
    return changed([&] { return FamilyModel::type(family->LoadFamily(document), "Ribs")->get_Id(); });
  }
  // A floor without layers gives 0. A node of this material that holds no solid makes std::get
  // throw, so it cannot drop out of the sum unnoticed.
  double volumeOf(const Ref<Material>& material, const Ref<Floor>& of = nullptr) {
    const eng::geo::RepPtr layers = (of ? of : floor)->native().getLayers();
    double sum = 0;
    for (const eng::geo::Node& n : layers ? layers->nodes : std::vector<eng::geo::Node>())
      if (n.material == material->get_Id()) sum += std::get<eng::geo::SolidPtr>(n.shape)->mass().volume;
    return sum;
  }
};

TEST_F(Decks, LieUnderTheConcrete) {
  const ElementId profile = newProfile();
  const auto materials = document->get_Settings()->get_Materials();
  const Ref<Material> concrete = changed([&] { return materials->AddGeneric("Poured"); });
  const Ref<Material> steel = changed([&] { return materials->AddGeneric("Sheet"); });
  // The order of the layers matters: the concrete comes first, so it is the layer above that the
  // deck can merge with.
  const auto setDeck = [&](StructDeckEmbeddingType embedding, double width) {
    const auto deck = New<CompoundStructureLayer>(width, MaterialFunctionAssignment::StructuralDeck, steel->get_Id());
    deck->set_DeckEmbeddingType(embedding);
    deck->set_DeckProfileId(profile);
    changed([&] {
      floor->get_FloorType()->SetCompoundStructure(CompoundStructure::CreateSimpleCompoundStructure(
          {New<CompoundStructureLayer>(0.5, MaterialFunctionAssignment::Structure, concrete->get_Id()), deck}));
    });
  };
  setDeck(StructDeckEmbeddingType::MergeWithLayerAbove, 0);
  // Along either side a whole number of ribs fits, 20 or 10, so the volumes can be compared
  // closely.
  for (const double span : {0.0, std::acos(0.0)}) {
    changed([&] { floor->set_SpanDirectionAngle(span); });
    EXPECT_NEAR(volumeOf(steel), 200 * 0.05, 1e-6) << span;
    // The merged deck takes its room from the concrete: of 0.5 feet, 0.05 go to steel and 0.12 to
    // air, which leaves 200 * 0.33 = 66.
    EXPECT_NEAR(volumeOf(concrete), 200 * (0.5 - 0.05 - 0.12), 1e-6) << span;
  }
  // Askew, the sides of the floor cut through ribs at odd places, hence the wider tolerance.
  changed([&] { floor->set_SpanDirectionAngle(0.5); });
  EXPECT_NEAR(volumeOf(steel), 200 * 0.05, 0.1);

  changed([&] { floor->set_SpanDirectionAngle(0); });
  eng::ADocument& model = document->native();
  // The view's axes are the model's y, z and x, and its origin lies at x = 10, so it cuts the
  // floor halfway along.
  const ElementId section = changed([&] {
    return eng::DBViewSection::create(model, {{{0, 1, 0}, {0, 0, 1}, {1, 0, 0}, {10, 0, 0}}, {-1, -2, -9}, {11, 1, 0}});
  });
  const eng::Scene seen = eng::takeScene(model.at<eng::DBView>(section));
  // One body is the concrete and one the steel.
  EXPECT_EQ(std::count_if(seen.bodies.begin(), seen.bodies.end(),
                          [&](const auto& body) { return body.element == floor->get_Id() && body.filled; }),
            2);
  const auto ramp = changed([&] {
    const auto outline = loopOf({{0, 20, 0}, {20, 20, 0}, {20, 30, 0}, {0, 30, 0}});
    return document->get_Create()->NewSlab(outline, level, Line::get_Bound({0, 20, 0}, {20, 20, 0}), 0.75, false);
  });
  // The ramp rises by 0.75 radians, so 20 feet in plan are 20 / 0.7317 = 27.33 along the slope.
  const double length = 20 / std::cos(0.75);
  EXPECT_NEAR(volumeOf(steel, ramp), length * 10 * 0.05, 1e-6);
  EXPECT_NEAR(volumeOf(concrete, ramp), length * 10 * (0.5 - 0.05 - 0.12), 1e-6);

  // Standing alone, the deck is 0.25 high, 0.2 of rib and 0.05 of sheet, and the concrete keeps
  // its full 0.5.
  setDeck(StructDeckEmbeddingType::Standalone, 0.25);
  EXPECT_NEAR(volumeOf(steel), 200 * 0.05, 1e-6);
  EXPECT_NEAR(volumeOf(concrete), 200 * 0.5, 1e-6);
}

}  // namespace

}  // namespace Vantrel::Tarsil
