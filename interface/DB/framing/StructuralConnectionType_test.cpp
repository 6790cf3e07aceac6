/*
 * Checks what a coarse plan draws for beams and for the connections at their ends. The fixture
 * sets the model's one plan to coarse, and lines() draws it and measures the lines of one
 * category. The tests compare those lengths with the beams, less the gap left where one beam meets
 * another. They also follow a connection type from its creation through use on a beam to the
 * deletion of its symbol.
 */
#include "interface/DB/framing/StructuralConnectionType.h"
#include "engine/views/Page.h"
#include "interface/DB/framing/StructuralSettings.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/framingModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::Exceptions;
using Structure::StructuralConnectionApplyTo;
using Structure::StructuralConnectionType;
using Structure::StructuralSettings;

namespace {

// A plan without details, and what it shows of members.
struct CoarsePlan : FramingModel {
  // Has to be the only plan in the model, as only() is asked for it without a name.
  const eng::DBView& plan = *document->native().only<eng::DBViewPlan>();
  CoarsePlan() {
    changed([&] { plan.document().edit(plan)->detailLevel = DetailLevels::Coarse; });
  }
  // The lengths of the lines of a category, in feet of the model; shortest first.
  std::vector<double> lines(BuiltInCategory category) const {
    // Drawn afresh at each call, so the result shows edits made just before, even inside an open
    // change.
    const eng::Drawing drawn = eng::draw(eng::takePage(plan), 0);
    std::vector<double> lengths;
    for (const eng::Drawing::Item& i : drawn.items)
      if (i.kind == eng::Drawing::Kind::Lines && drawn.pens[std::size_t(i.look)].category == category)
        for (int k = i.first; k < i.last; ++k)
          lengths.push_back(eng::geo::length(drawn.path(k).back() - drawn.path(k).front()) * drawn.scale);
    // Sorted so that expectations do not depend on the order of drawing.
    std::sort(lengths.begin(), lengths.end());
    return lengths;
  }
};

TEST_F(CoarsePlan, ShowsBeamsAsLines) {
  changed([&] { newBeam({0, 0, 0}, {20, 0, 0}); });
  expectNear(lines(BuiltInCategory::OST_StructuralFraming), {20});
  // Starts on the first beam's line at its midpoint, so its own line is cut back there while the
  // first keeps its full 20.
  changed([&] { newBeam({10, 0, 0}, {10, 10, 0}); });
  const double back = StructuralSettings::GetStructuralSettings(document)->get_SymbolicCutbackForBeamAndTruss();
  // The cutback is a length on paper, and the scale's ratio turns it into one in the model: 1/24
  // at a ratio of 48 would take off 2 and leave 8.
  expectNear(lines(BuiltInCategory::OST_StructuralFraming), {10 - back * plan.scale.ratio, 20});
}

// Whoever reads the shape that a view shows gets that, and nothing else.
TEST_F(CoarsePlan, GivesTheShapesThatItShows) {
  const auto member = changed([&] { return newBeam({0, 0, 0}, {20, 0, 0}); });
  const auto options = New<Options>();
  options->set_ComputeReferences(true);
  // Gives the size of the box and not its place, which is enough to tell a solid from a line.
  const auto boxIn = [&](const Ref<View>& view) {
    const auto box = member->get_BoundingBox(view);
    return box->get_Max() - box->get_Min();
  };
  EXPECT_TRUE(as<GeometryInstance>(member->get_Geometry(options)->get_Objects()->get_Item(0)));
  // Without a view the beam has its full body, 20 long with a section of 1 by 1.
  EXPECT_TRUE(boxIn(nullptr).IsAlmostEqualTo({20, 1, 1}));
  const auto coarse = wrap<View>(&plan);
  options->set_View(coarse);
  const auto shown = member->get_Geometry(options)->get_Objects();
  // Stops the test here, as the next step reads item 0.
  ASSERT_EQ(shown->get_Size(), 1);
  const auto line = as<Line>(shown->get_Item(0));
  ASSERT_TRUE(line);
  EXPECT_NEAR(line->get_Length(), 20, 1e-9);
  // In the coarse view the box shrinks to the line that is shown, with no width or height.
  EXPECT_TRUE(boxIn(coarse).IsAlmostEqualTo({20, 0, 0}));
}

// A connection says itself how far lines end before what they meet.
TEST_F(CoarsePlan, LeavesRoomForConnections) {
  changed([&] {
    Ref<FamilySymbol> moment;
    document->LoadFamilySymbol("Moment connection", "Moment connection", moment);
    const auto wide = StructuralConnectionType::Create(document, StructuralConnectionApplyTo::BeamsAndBraces, "Wide",
                                                       moment->get_Id());
    // Takes the place of the cutback in the settings for beams that name this type.
    wide->get_Parameter(BuiltInParameter::STRUCT_CONNECTION_CUTBACK)->Set(1.0 / 24);
    newBeam({0, 0, 0}, {20, 0, 0});
    // The start is the end that lies on the other beam, so that is where the connection has to be
    // named for the gap to change.
    newBeam({10, 0, 0}, {10, 10, 0})
        ->get_Parameter(BuiltInParameter::STRUCT_CONNECTION_BEAM_START)
        ->Set(wide->get_Id());
  });
  // Only the start gives way, by 1/24 on paper times the ratio; the far end at y = 10 meets
  // nothing.
  expectNear(lines(BuiltInCategory::OST_StructuralFraming), {10 - plan.scale.ratio / 24.0, 20});
}

TEST_F(CoarsePlan, ShowsConnectionsBesideTheirEnds) {
  Ref<FamilySymbol> moment;
  const auto beam = changed([&] {
    EXPECT_TRUE(document->LoadFamilySymbol("Moment connection", "Moment connection", moment));
    return newBeam({0, 0, 0}, {20, 0, 0});
  });
  using enum StructuralConnectionApplyTo;
  EXPECT_TRUE(StructuralConnectionType::ValidFamilySymbolId(document, BeamsAndBraces, moment->get_Id()));
  EXPECT_FALSE(StructuralConnectionType::ValidFamilySymbolId(document, BeamsAndBraces, post->get_Id()));
  changed([&] {
    // The symbol refused by ValidFamilySymbolId above makes Create throw too, and the list below
    // shows that no type was left behind.
    EXPECT_THROW(StructuralConnectionType::Create(document, BeamsAndBraces, "Rigid", post->get_Id()),
                 ArgumentException);
    const auto rigid = StructuralConnectionType::Create(document, BeamsAndBraces, "Rigid", moment->get_Id()),
               base = StructuralConnectionType::Create(document, ColumnBase, "Plate", moment->get_Id());
    std::vector<ElementId> all;
    StructuralConnectionType::GetAllStructuralConnectionTypeIds(document, all);
    // Ids ascend, so the type created first comes first.
    EXPECT_EQ(all, (std::vector<ElementId>{rigid->get_Id(), base->get_Id()}));
    EXPECT_EQ(rigid->get_ApplyTo(), BeamsAndBraces);
    EXPECT_EQ(rigid->GetFamilySymbolId(), moment->get_Id());
    const auto start = beam->get_Parameter(BuiltInParameter::STRUCT_CONNECTION_BEAM_START);
    // Set reports the refusal by returning false and does not throw. The beam still has no
    // connection, so no symbol is drawn yet.
    EXPECT_FALSE(start->Set(base->get_Id())) << "it belongs to columns";
    EXPECT_TRUE(lines(BuiltInCategory::OST_StructConnectionSymbols).empty());
    start->Set(rigid->get_Id());
  });
  EXPECT_FALSE(lines(BuiltInCategory::OST_StructConnectionSymbols).empty());
  changed([&] { document->Delete(moment); });
  // The parameter names the type and not the symbol, yet deleting the symbol empties it.
  EXPECT_EQ(beam->get_Parameter(BuiltInParameter::STRUCT_CONNECTION_BEAM_START)->AsElementId(), ElementId());
}

}  // namespace
