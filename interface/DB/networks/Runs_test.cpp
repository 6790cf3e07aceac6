// Ducts and pipes by themselves: how they are drawn, joined, sized.
#include "interface/DB/connectors/MEPModel.h"
#include "interface/DB/filters/SpatialFilters.h"
#include "interface/DB/networks/DuctInsulation.h"
#include "interface/testing/fanFamily.h"
#include "interface/testing/networkModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

// Checks straight ducts and pipes, hoses, insulation and duct types through the public interface,
// with each test drawing the few elements it needs in the inherited model. Edits go through
// changed(), and their consequences are mostly read after it returns. Ends are numbered: 0 is the
// first point given and 1 the second, but a duct drawn from a connector has its end 1 there and
// its end 0 at the free point. Many checks pin the exact text of a refusal, so rewording a message
// breaks them.
struct Runs : NetworkModel {};

TEST_F(Runs, AreJoinedEndToEnd) {
  const auto [a, b] = changed([&] { return std::pair(duct({}, {10, 0, 0}), duct({10, 0, 0}, {20, 0, 0})); });
  EXPECT_EQ(a->get_Width(), 1);
  EXPECT_EQ(a->get_Height(), 1);
  EXPECT_EQ(thrownBy<InvalidOperationException>([&, a = a] { a->get_Diameter(); }).get_Message(),
            "The shape of the connector is not Round.");
  changed([&, a = a, b = b] {
    const auto from = end(a, 1), to = end(b, 0);
    // One call joins both sides, so the same call made from the other end is refused as a
    // duplicate.
    from->ConnectTo(to);
    EXPECT_EQ(thrownBy<InvalidOperationException>([&] { to->ConnectTo(from); }).get_Message(),
              "Connection already exists.");
    EXPECT_EQ(thrownBy<InvalidOperationException>([&] { from->get_Radius(); }).get_Message(),
              "The shape of the connector is not round.");
    // The largest finite double is refused too, and the exception names the coordinate, not just
    // the argument.
    const auto e = thrownBy<ArgumentException>([&] { from->set_Origin({10, 1.7976931348623157e308, 0}); });
    EXPECT_EQ(e.get_ParamName(), "origin->Y");
    // Changing a joined end reaches beyond its own duct: a becomes 2 wide and ends at 12, a
    // transition takes the next 1.5, and b begins at 13.5.
    from->set_Width(2);
    from->set_Origin({12, 0, 0});
  });
  EXPECT_EQ(a->get_Width(), 2);
  EXPECT_NEAR(at(a, 1).get_X(), 12, 1e-9);
  EXPECT_NEAR(at(b, 0).get_X(), 13.5, 1e-9) << "it begins behind the transition, which has gone along";
  // One undo takes back the join and the resizing together, as they were made in one changed().
  // The ducts come from an earlier one and stay, with both ends free again.
  document->native().undo();
  EXPECT_EQ(a->get_ConnectorManager()->get_UnusedConnectors()->get_Size(), 2);
  EXPECT_EQ(b->get_ConnectorManager()->get_UnusedConnectors()->get_Size(), 2);
}

TEST_F(Runs, KnowHowHighTheirBodiesReach) {
  using enum BuiltInParameter;
  const auto [a, b] = changed([&] { return std::pair(duct({0, 0, 9}, {10, 0, 9}), pipe({0, 5, 3}, {10, 5, 3})); });
  const auto heightOf = [](const auto& run, BuiltInParameter id) { return run->get_Parameter(id)->AsDouble(); };
  // The duct is 1 high around an axis at 9, so it reaches from 8.5 to 9.5.
  EXPECT_NEAR(heightOf(a, QYN_DUCT_TOP_ELEVATION), 9.5, 1e-9);
  EXPECT_NEAR(heightOf(a, QYN_DUCT_BOTTOM_ELEVATION), 8.5, 1e-9);
  // The invert is the lowest point inside the pipe, not of its outside: the axis at 3, less half
  // the outer diameter, plus one wall.
  const double wall = (heightOf(b, QYN_PIPE_OUTER_DIAMETER) - heightOf(b, QYN_PIPE_INNER_DIAM_PARAM)) / 2;
  EXPECT_NEAR(heightOf(b, QYN_PIPE_INVERT_ELEVATION), 3 - heightOf(b, QYN_PIPE_OUTER_DIAMETER) / 2 + wall, 1e-9);
  const auto around = changed([&, a = a] {
    return Mechanical::DuctInsulation::Create(document, a->get_Id(), first<Mechanical::DuctInsulationType>()->get_Id(),
                                              0.2);
  });
  // Insulation is a run without connectors of its own, and asking for them throws instead of
  // returning null.
  EXPECT_EQ(thrownBy<ArgumentNullException>([&] { around->get_ConnectorManager(); }).get_ParamName(), "object");
  changed([&, a = a] {
    EXPECT_EQ(thrownBy<InvalidOperationException>([&] { around->set_LevelOffset(8); }).get_Message(),
              "can not set the offset of the flex curve.");
    // The offset is set on the duct, since its insulation refuses one. The insulation then reports
    // the same 8.
    a->set_LevelOffset(8);
  });
  EXPECT_EQ(around->get_LevelOffset(), 8);
  // A new reference level is also passed on. The offset is compared with that of the duct, not
  // with a fixed number, because it may change along with the level.
  changed([&, a = a] { a->set_ReferenceLevel(create->NewLevel(5)); });
  EXPECT_EQ(around->get_LevelOffset(), a->get_LevelOffset());
  EXPECT_EQ(around->get_ReferenceLevel()->get_Elevation(), 5);
}

TEST_F(Runs, BeginAsWideAsWhatTheyAreDrawnFrom) {
  const FanFamily fan{host, BuiltInCategory::OST_MechanicalEquipment};
  const auto [unit, drawn] = changed([&] {
    const auto type = as<FamilySymbol>(*fan.document->LoadFamily(document)->get_Symbols()->begin());
    const auto made = create->NewFamilyInstance({0, 0, 5}, type, level, Structure::StructuralType::NonStructural);
    document->Regenerate();
    // In the project, a connector is found by the id that its element has in the family document.
    const auto out = New<Connector>(Ref<Element>(made), fan.out->get_Id().get_IntegerValue());
    return std::pair(made, create->NewDuct({12, 0, 5.5}, out, nullptr));
  });
  // The size comes from the connector of the fan, 1.5 by 1, and not from the default of 1 by 1.
  EXPECT_EQ(drawn->get_Width(), 1.5);
  EXPECT_EQ(drawn->get_Height(), 1);
  EXPECT_TRUE(end(drawn, 1)->get_IsConnected());
  // The move splits in two. The part along the duct shortens it, from 1..12 to 2..12, while the
  // part across it, 2 in y, takes both ends along.
  changed([&, unit = unit] { document->Move(unit, {1, 2, 0}); });
  EXPECT_TRUE(at(drawn, 1).IsAlmostEqualTo({2, 2, 5.5}));
  EXPECT_TRUE(at(drawn, 0).IsAlmostEqualTo({12, 2, 5.5}));
}

TEST_F(Runs, OfHosesGoThroughTheirPoints) {
  const auto hose = changed([&] { return create->NewFlexDuct({{0, 0, 3}, {5, 2, 3}, {10, 0, 3}}, nullptr); });
  EXPECT_TRUE(ElementIntersectsFilter::IsCategorySupported(hose));
  changed([&] {
    EXPECT_EQ(thrownBy<ArgumentException>([&] {
                hose->set_Points({{0, 0, 0}});
              }).get_Message(),
              "should contain more than one point.\nParameter name: points");
    EXPECT_THROW(hose->set_Points({{0, 0, 0}, nullptr, {9, 0, 0}}), ArgumentNullException);
    // A refused list leaves the old points in place, even if just one entry in the middle is null.
    EXPECT_EQ(hose->get_Points().size(), 3u);
    EXPECT_EQ(thrownBy<InvalidOperationException>([&] { hose->get_LevelOffset(); }).get_Message(),
              "can not get the offset of the flex curve.");
    const auto a = duct({20, 0, 3}, {30, 0, 3}, "Round duct");
    std::vector<XYZ> points{{34, 3, 3}, {40, 3, 3}};
    // The list is also an output: the origin of the connector is put before the two given points,
    // which makes three.
    const auto made = create->NewFlexDuct(end(a, 1), points, nullptr);
    EXPECT_EQ(points.size(), 3u);
    EXPECT_TRUE(points[0].IsAlmostEqualTo({30, 0, 3}));
    EXPECT_TRUE(end(made, 0)->get_IsConnected());
    // The axis of a connector points out of its own run, so at the start of the hose it looks back
    // at the duct.
    EXPECT_TRUE(end(made, 0)->get_CoordinateSystem()->get_BasisZ().IsAlmostEqualTo({-1, 0, 0}));
  });
}

TEST_F(Runs, HaveTypesWithTheirFittings) {
  const auto type = named<Mechanical::DuctType>("Round duct");
  // Checks the whole message including the parameter line, which is the same for each fitting
  // setter used here.
  const auto refuses = [&](const char* message, const std::function<void()>& f) {
    EXPECT_EQ(thrownBy<ArgumentException>(f).get_Message(), std::string(message) + "\nParameter name: familySymbol");
  };
  changed([&] {
    refuses("domain does not match.", [&] { type->set_Elbow(named<Plumbing::PipeType>("Steel 40")->get_Elbow()); });
    refuses("behavior type does not match.", [&] { type->set_Elbow(type->get_Tee()); });
    refuses("should be a multi shape transition fitting.",
            [&] { type->set_MultiShapeTransition(type->get_Transition()); });
    // Null is a valid value here and clears the fitting.
    type->set_Tee(nullptr);
    EXPECT_FALSE(type->get_Tee());
    const auto pipes = named<Plumbing::PipeType>("Copper L");
    // A pipe type refuses any roughness as an operation it lacks, whereas a duct type takes one
    // and checks its value.
    EXPECT_EQ(thrownBy<InvalidOperationException>([&] { pipes->set_Roughness(1); }).get_Message(),
              "Can not set the Roughness to a Pipe Type.");
    EXPECT_EQ(pipes->get_Material()->get_Name(), String("Copper"));
    EXPECT_THROW(type->set_Roughness(NAN), ArgumentOutOfRangeException);
  });
}
