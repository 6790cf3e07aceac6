// How networks are drawn, and what they say of themselves.
#include "engine/drawing/draw.h"
#include "engine/elements/shapes.h"
#include "engine/views/takeScene.h"
#include "interface/DB/networks/DuctInsulation.h"
#include "interface/DB/networks/PipeInsulation.h"
#include "interface/DB/rooms/Space.h"
#include "interface/DB/styles/Color.h"
#include "interface/networkModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using Mechanical::RiseDropSymbol;

// Adds to NetworkModel a way to draw the plan of Level 1 and to count what was drawn, so that a
// test can compare drawings made before and after a change.
struct NetworkDrawings : NetworkModel {
  // Sets the detail in a change of its own and takes the scene afterwards, so the drawing shows
  // the model as that change left it. The view keeps this detail until the next call sets another.
  eng::Drawing drawn(DetailLevels detail) {
    eng::ADocument& model = document->native();
    const ElementId plan = named<ViewPlan>("Level 1")->get_Id();
    changed([&] { model.edit(model.at<eng::DBView>(plan))->detailLevel = detail; });
    return eng::draw(eng::takeScene(model.at<eng::DBView>(plan)));
  }
  // Counts points, not feet: two counts tell whether more was drawn, not where.
  static std::size_t lengthOf(const eng::Drawing& drawing) { return drawing.points.size(); }
};

// From a pump, water goes up and aside.
TEST_F(NetworkDrawings, ShowRunsAsTheirSystemSays) {
  Ref<FamilyInstance> pump, elbow;
  Ref<Plumbing::PipingSystem> system;
  changed([&] {
    pump = put("Pump", {0, 0, 0});
    const auto out = of(pump, Domain::DomainPiping);
    const XYZ start = out->get_Origin(), way = out->get_CoordinateSystem()->get_BasisZ();
    const auto first = create->NewPipe(start + way * 5, out, named<Plumbing::PipeType>("Steel 40"));
    // It starts at end 0 of the first pipe and has the diameter of the pump's outlet, twice its
    // radius. Both ends of the elbow come out alike that way, which the size read at the end
    // counts on.
    const auto upright = pipe(start + way * 5, start + way * 5 + XYZ(0, 0, 9), 2 * out->get_Radius());
    elbow = create->NewElbowFitting(end(first, 0), end(upright, 0));
    const auto type = named<Plumbing::PipingSystemType>("Hydronic Supply");
    system = Plumbing::PipingSystem::Create(document, type->get_Id(), "Heat");
    system->set_BaseEquipmentConnector(out);
    // The upright pipe hangs on the pump by way of the elbow and the first pipe, so the system has
    // to reach through the fitting to be found here.
    EXPECT_TRUE(upright->get_MEPSystem() == system);
  });
  const auto type = as<Plumbing::PipingSystemType>(document->get_Element(system->GetTypeId()));
  const auto red = [&](DetailLevels detail) {
    const eng::Drawing drawing = drawn(detail);
    // Red is in the lowest byte: Color(0xF0, 1, 2) becomes 0x0201F0, with blue 02, green 01 and
    // red F0.
    return std::any_of(drawing.pens.begin(), drawing.pens.end(), [](const eng::Pen& p) { return p.color == 0x0201F0; });
  };
  // The pen must be missing until the type gets its color, or finding it later would prove
  // nothing.
  EXPECT_FALSE(red(DetailLevels::Fine));
  changed([&] { type->set_LineColor(New<Color>(0xF0, 1, 2)); });
  EXPECT_TRUE(red(DetailLevels::Fine));
  EXPECT_TRUE(red(DetailLevels::Coarse));

  // It rises: each symbol shows.
  changed([&] { type->set_TwoLineRiseType(RiseDropSymbol::NoSymbol); });
  // The drawing without a symbol is the measure, and each symbol has to add points to it. The loop
  // counts through the enumerators as numbers.
  const std::size_t without = lengthOf(drawn(DetailLevels::Medium));
  for (int symbol = 1; symbol <= int(RiseDropSymbol::CrossNoOutline); ++symbol) {
    changed([&] { type->set_TwoLineRiseType(RiseDropSymbol(symbol)); });
    EXPECT_GT(lengthOf(drawn(DetailLevels::Medium)), without) << symbol;
  }
  // Coarse drawings take the symbol of a bend from another setting of the type, so the comparison
  // is made again with that one.
  changed([&] { type->set_SingleLineBendRiseType(RiseDropSymbol::NoSymbol); });
  const std::size_t coarse = lengthOf(drawn(DetailLevels::Coarse));
  changed([&] { type->set_SingleLineBendRiseType(RiseDropSymbol::BendFullCircle); });
  EXPECT_GT(lengthOf(drawn(DetailLevels::Coarse)), coarse);

  const auto textOf = [](const auto& e, BuiltInParameter id) { return e->get_Parameter(id)->AsString(); };
  EXPECT_EQ(textOf(elbow, BuiltInParameter::QYN_SYSTEM_NAME_PARAM), system->get_Name());
  // An elbow names the sizes of both its ends with a hyphen between. The parts before and after
  // the first hyphen must agree, as both pipes are equally wide.
  const std::string size(textOf(elbow, BuiltInParameter::QYN_CALCULATED_SIZE));
  EXPECT_EQ(size.substr(0, size.find('-')), size.substr(size.find('-') + 1)) << size;
}

// Lining leaves the air less room, and rubs more.
TEST_F(NetworkDrawings, TellWhatLiesAroundRuns) {
  using enum BuiltInParameter;
  const auto run = changed([&] { return duct({0, 0, 3}, {10, 0, 3}); });
  const auto numberOf = [&](BuiltInParameter id) { return run->get_Parameter(id)->AsDouble(); };
  // The duct is one foot square, and four times the area by the perimeter is 4 * 1 / 4 = 1.
  EXPECT_NEAR(numberOf(QYN_HYDRAULIC_DIAMETER_PARAM), 1, 1e-9);
  changed([&] {
    Mechanical::DuctLining::Create(document, run->get_Id(), first<Mechanical::DuctLiningType>()->get_Id(), 0.1);
    Mechanical::DuctInsulation::Create(document, run->get_Id(), first<Mechanical::DuctInsulationType>()->get_Id(), 0.2);
  });
  // The lining takes 0.1 from each of the four sides: 4 * 0.64 / 3.2 = 0.8. The insulation lies
  // outside and leaves this number alone.
  EXPECT_NEAR(numberOf(QYN_HYDRAULIC_DIAMETER_PARAM), 0.8, 1e-9);
  EXPECT_NEAR(numberOf(QYN_REFERENCE_LINING_THICKNESS), 0.1, 1e-9);
  EXPECT_NEAR(numberOf(QYN_REFERENCE_INSULATION_THICKNESS), 0.2, 1e-9);
  // The air now meets the lining, so its roughness counts. It is taken over and not calculated,
  // hence the exact comparison.
  EXPECT_EQ(numberOf(QYN_CURVETYPE_ROUGHNESS_PARAM), first<Mechanical::DuctLiningType>()->get_Roughness());
  EXPECT_FALSE(run->get_Parameter(QYN_REFERENCE_LINING_TYPE)->AsString() == String(""));
}

// What is bought of wool: nothing for the pipe within. Bends of small pipes are wrapped as well.
TEST_F(NetworkDrawings, WrapRunsAndTheirBends) {
  const auto volumeOf = [](const Ref<Element>& e) {
    double sum = 0;
    for (const auto& solid : eng::solidsOf(e->native())) sum += solid->mass().volume;
    return sum;
  };
  for (const double diameter : {0.5 / 12, 0.25, 1.0}) {
    SCOPED_TRACE(diameter);
    // The distance grows with the diameter and keeps the three bends apart: they begin at y =
    // 4.17, 25 and 100, and each reaches 8 feet further.
    const double y = diameter * 100, wool = 1.0 / 12;
    const auto [run, elbow] = changed([&] {
      const auto a = pipe({0, y, 3}, {10, y, 3}, diameter), b = pipe({10, y, 3}, {10, y + 8, 3}, diameter);
      return std::pair(a, create->NewElbowFitting(end(a, 1), end(b, 0)));
    });
    const auto type = first<Plumbing::PipeInsulationType>()->get_Id();
    const auto [along, around] = changed([&, run = run, elbow = elbow] {
      return std::pair(Plumbing::PipeInsulation::Create(document, run->get_Id(), type, wool),
                       Plumbing::PipeInsulation::Create(document, elbow->get_Id(), type, wool));
    });
    const double outer = run->get_Parameter(BuiltInParameter::QYN_PIPE_OUTER_DIAMETER)->AsDouble();
    // The wool is a ring around the outer diameter, not the nominal one. With an outer diameter of
    // 0.5 it would be pi / 4 * (0.667 * 0.667 - 0.25), about 0.153 square feet.
    const double ring = std::numbers::pi / 4 * (std::pow(outer + 2 * wool, 2) - outer * outer);
    // The run starts at x = 0, so the x of its other end is the length that the elbow has left it.
    EXPECT_NEAR(volumeOf(along), ring * at(run, 1).get_X(), 1e-6);
    const double reach = 10 - at(run, 1).get_X();  // of the bend: it turns by a right angle
    // An arc with this reach as its radius is 1.57 times as long, and two straight legs would be
    // twice as long, so the wool must lie between one and three times the reach.
    EXPECT_GT(volumeOf(around), ring * reach);
    EXPECT_LT(volumeOf(around), ring * reach * 3);
  }
  const auto [air, lining] = changed([&] {
    const auto a = duct({0, 0, 9}, {10, 0, 9});
    return std::pair(
        a, Mechanical::DuctLining::Create(document, a->get_Id(), first<Mechanical::DuctLiningType>()->get_Id(), 0.1));
  });
  // Lining lies within the duct: of one square foot, 0.8 * 0.8 stays open, and 0.36 over 10 feet
  // makes 3.6 cubic feet.
  EXPECT_NEAR(volumeOf(lining), 10 * (1 - 0.8 * 0.8), 1e-9);
}

TEST_F(NetworkDrawings, BringAirIntoSpaces) {
  changed([&] {
    const XYZ corners[]{{0, 0, 0}, {20, 0, 0}, {20, 20, 0}, {0, 20, 0}};
    // The remainder closes the ring: the last wall leads from (0, 20) back to (0, 0).
    for (int i = 0; i < 4; ++i) newWall(corners[i], corners[(i + 1) % 4]);
    const auto in = of(put("Supply diffuser", {10, 10, 8.5}), Domain::DomainHvac);
    // This one stands beyond the wall at x = 20. If its 7 were counted, the supply would be 10 and
    // not 3.
    of(put("Supply diffuser", {30, 10, 8.5}), Domain::DomainHvac)->set_AssignedFlow(7);
    of(put("Return diffuser", {15, 10, 8.5}), Domain::DomainHvac)->set_AssignedFlow(2);
    in->set_AssignedFlow(3);
  });
  const auto space = changed([&] { return create->NewSpace(level, UV(5, 5)); });
  EXPECT_NEAR(space->get_ActualSupplyAirflow(), 3, 1e-9);
  EXPECT_NEAR(space->get_ActualReturnAirflow(), 2, 1e-9);
  EXPECT_EQ(space->get_ActualExhaustAirflow(), 0);
  // What returns is as much as comes in, until somebody says how much.
  const auto returning = [&](Mechanical::ReturnAirflowType basis) {
    changed([&] { space->set_ReturnAirflow(basis); });
    return space->get_DesignReturnAirflow();
  };
  // The design differs from the 3 that really come in, so the results below show which of the two
  // each basis reads.
  changed([&] { space->set_DesignSupplyAirflow(7); });
  EXPECT_EQ(returning(Mechanical::ReturnAirflowType::SpecifiedSupplyAirflow), 7);
  EXPECT_NEAR(returning(Mechanical::ReturnAirflowType::ActualSupplyAirflow), 3, 1e-9);
  EXPECT_EQ(returning(Mechanical::ReturnAirflowType::CalculatedSupplyAirflow), 0) << "nobody has calculated it";
  // Giving a number also changes the basis: it was CalculatedSupplyAirflow a moment ago and is
  // Specified afterwards.
  changed([&] { space->set_DesignReturnAirflow(5); });
  EXPECT_EQ(space->get_DesignReturnAirflow(), 5);
  EXPECT_EQ(space->get_ReturnAirflow(), Mechanical::ReturnAirflowType::Specified);
}

TEST_F(NetworkDrawings, EndWhereAHoseLeadsFarAway) {
  // The last point is 300 million feet away. The drawing has to come to an end all the same, and
  // to hold something.
  changed([&] { create->NewFlexDuct({{0, 0, 3}, {10, 5, 3}, {3e8, 0, 3}}, nullptr); });
  EXPECT_GT(lengthOf(eng::draw(eng::takeScene(*document->native().only<eng::DBView3d>()))), 0u);
}

// Spaces are ten feet high at first, storeys often lower. A grille belongs to the storey on which it is.
TEST_F(NetworkDrawings, BringAirIntoOneStorey) {
  std::vector<Ref<Mechanical::Space>> spaces;
  changed([&] {
    for (const double height : {0.0, 9.0}) {
      const auto on = height == 0 ? level : create->NewLevel(height);
      const XYZ corners[]{{0, 0, 0}, {20, 0, 0}, {20, 20, 0}, {0, 20, 0}};
      for (int i = 0; i < 4; ++i) create->NewWall(Line::get_Bound(corners[i], corners[(i + 1) % 4]), on, false);
      spaces.push_back(create->NewSpace(on, UV(5, 5)));
    }
    // At 9.4 it is above the upper level at 9, but still below the ten feet to which the lower
    // space would reach. Height alone would count it in both.
    of(put("Return diffuser", {10, 10, 9.4}), Domain::DomainHvac)->set_AssignedFlow(2);
  });
  EXPECT_EQ(spaces[0]->get_ActualReturnAirflow(), 0);
  EXPECT_NEAR(spaces[1]->get_ActualReturnAirflow(), 2, 1e-9);
}
