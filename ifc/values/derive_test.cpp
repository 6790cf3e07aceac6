/*
 * Checks attributes that are computed when asked for: what a sub context takes from the context
 * above it, the dimensions of a unit from its name, and the ends of an oriented edge from the edge
 * it wraps. The tests read a small text into a Model or fill a Store by hand, ask through handles,
 * then change what lies beneath and ask again. Instances made for an answer join the store but
 * stay out of the written text. The last tests call the vector functions and the file's derive
 * functions directly.
 */
#include <gtest/gtest.h>
#include <cmath>
#include "ifc/file.h"
#include "ifc/test_model.h"
#include "ifc/values/functions.h"

using namespace ifc;

namespace {

std::vector<double> ratios(const IfcDirection_Hnd& d) {
  std::vector<double> all;
  for (const IfcReal r : d.GetDirectionRatios()) all.push_back(r.GetValue());
  return all;
}

// The order is that of the expected lists below: length, mass, time, current, temperature, amount
// of substance, luminous intensity.
std::vector<std::int64_t> exponents(const IfcDimensionalExponents_Hnd& d) {
  std::vector<std::int64_t> all;
  for (const IfcInt& e :
       {d.GetLengthExponent(), d.GetMassExponent(), d.GetTimeExponent(), d.GetElectricCurrentExponent(),
        d.GetThermodynamicTemperatureExponent(), d.GetAmountOfSubstanceExponent(), d.GetLuminousIntensityExponent()})
    all.push_back(e.GetValue());
  return all;
}

using Context = IfcGeometricRepresentationSubContext_Hnd;
using Ratios = std::vector<double>;

}  // namespace

TEST(Derived, ContextsHaveWhatIsAboveThem) {
  // The stars stand for what the sub context derives from #2. That one gives a dimension of 3 and
  // a placement but leaves precision and true north unset, so these two need a further fallback.
  const std::string records =
      "#1=IFCGEOMETRICREPRESENTATIONSUBCONTEXT('Body',$,*,*,*,*,#2,$,.MODEL_VIEW.,$);\n"
      "#2=IFCGEOMETRICREPRESENTATIONCONTEXT($,'Model',3,$,#3,$);\n#3=IFCAXIS2PLACEMENT3D(#4,#5,#6);\n"
      "#4=IFCCARTESIANPOINT((0.,0.,0.));\n#5=IFCDIRECTION((0.,0.,1.));\n#6=IFCDIRECTION((0.,1.,0.));\n";
  Model m(records);
  const auto context = m.at<Context>(0);
  EXPECT_EQ(context.GetCoordinateSpaceDimension().GetValue(), 3);
  EXPECT_EQ(context.GetPrecision().GetValue(), 1e-5);
  EXPECT_EQ(context.GetWorldCoordinateSystem().AsIfcAxis2Placement3D().GetInstanceNumber(), 3u);
  // The north falls back to the y axis of placement #3: z (0,0,1) cross x (0,1,0) gives (-1,0,0).
  EXPECT_EQ(ratios(context.GetTrueNorth()), (Ratios{-1, 0, 0}));
  // Six records were read; the seventh instance is the direction made for the north.
  EXPECT_EQ(m.store.order().size(), 7u);
  EXPECT_EQ(m.text(), records);  // it was made for the answer

  const auto above = m.at<IfcGeometricRepresentationContext_Hnd>(1);
  // A change above has to show in the next answer below, so no earlier answer may be reused.
  // Positions count from 0: the direction at 4 is #5.
  above.SetPrecision(1e-3);
  above.SetTrueNorth(m.at<IfcDirection_Hnd>(4));
  EXPECT_EQ(context.GetPrecision().GetValue(), 1e-3);
  EXPECT_EQ(context.GetTrueNorth().GetInstanceNumber(), 5u);

  // #1 and #2 are each other's parent, #3 leads into that circle and #4 has no parent. The search
  // has to end in each case, with dimension and placement unset and defaults for the other two.
  Model circle(
      "#1=IFCGEOMETRICREPRESENTATIONSUBCONTEXT($,$,*,*,*,*,#2,$,$,$);\n"
      "#2=IFCGEOMETRICREPRESENTATIONSUBCONTEXT($,$,*,*,*,*,#1,$,$,$);\n"
      "#3=IFCGEOMETRICREPRESENTATIONSUBCONTEXT($,$,*,*,*,*,#2,$,$,$);\n"
      "#4=IFCGEOMETRICREPRESENTATIONSUBCONTEXT($,$,*,*,*,*,$,$,$,$);");
  for (std::size_t i = 0; i < 4; ++i) {
    const auto c = circle.at<Context>(i);
    EXPECT_FALSE(c.GetCoordinateSpaceDimension().HasValue());
    EXPECT_FALSE(c.GetWorldCoordinateSystem().HasValue());
    EXPECT_EQ(c.GetPrecision().GetValue(), 1e-5);
    EXPECT_EQ(ratios(c.GetTrueNorth()), (Ratios{0, 1, 0}));
  }
}

TEST(Derived, UnitsHaveDimensions) {
  const std::string metre = "#1=IFCSIUNIT(*,.LENGTHUNIT.,$,.METRE.);\n";
  Model m(metre);
  const auto unit = m.at<IfcSIUnit_Hnd>(0);
  const IfcDimensionalExponents_Hnd length = unit.GetDimensions();
  EXPECT_EQ(exponents(length), (std::vector<std::int64_t>{1, 0, 0, 0, 0, 0, 0}));
  // Each call makes an instance of its own: the unit and two sets of exponents are the three in
  // the store.
  EXPECT_NE(unit.GetDimensions().GetInstance(), length.GetInstance());
  EXPECT_EQ(m.store.order().size(), 3u);
  EXPECT_EQ(m.text(), metre);
  // One unit is renamed again and again, so the answer must follow the current name. A weber, for
  // example, is kg m² / (s² A): length 2, mass 1, time -2, current -1.
  for (const auto& [name, expected] :
       {std::pair{IfcSIUnitName::FARAD, std::vector<std::int64_t>{-2, -1, 4, 1, 0, 0, 0}},
        {IfcSIUnitName::WEBER, {2, 1, -2, -1, 0, 0, 0}},
        {IfcSIUnitName::LUX, {-2, 0, 0, 0, 0, 0, 1}},
        {IfcSIUnitName::RADIAN, {0, 0, 0, 0, 0, 0, 0}}}) {
    unit.SetName(name);
    EXPECT_EQ(exponents(unit.GetDimensions()), expected);
  }
  // Without a name the exponents are seven zeros, not an unset value.
  unit.SetName({});
  EXPECT_EQ(exponents(unit.GetDimensions()), std::vector<std::int64_t>(7));

  IfcInstanceFactory file;  // what another instance refers to is written with it
  const IfcSIUnit_Hnd si = file.CreateIfcSIUnit(IfcUnitEnum::LENGTHUNIT, {}, IfcSIUnitName::METRE);
  file.CreateIfcConversionBasedUnit(si.GetDimensions(), IfcUnitEnum::LENGTHUNIT, "foot", {});
  std::string text;
  Writer writer([&](const char* s, std::size_t n) { text.append(s, n); }, false, false);
  // Marked instances are skipped, so the exponents reach the text just because the conversion
  // based unit uses them.
  for (Instance* i : storeOf(file).inOrder())
    if (!i->IsDeletedOrMarked()) writer.record(*i);
  writer.flush();
  const Model again(text);
  // No messages: the reference to the exponents was resolved. The three instances are the SI unit,
  // its exponents and the conversion based unit.
  EXPECT_EQ(again.messages, std::vector<std::string>());
  EXPECT_EQ(again.store.order().size(), 3u);
}

TEST(Derived, EdgesHaveTheEndsOfTheEdgeBelow) {
  Store store;
  Instance* const start = &store.add(1, IfcVertex_Hnd::entity.first, {});
  Instance* const end = &store.add(2, IfcVertex_Hnd::entity.first, {});
  const Slot ends[] = {{.instance = start}, {.instance = end}};
  Instance* edge = &store.add(3, IfcEdge_Hnd::entity.first, ends);
  Instance* const innermost = edge;
  constexpr std::uint32_t million = 1'000'000;
  // Each call wraps the edge made last and becomes the one that the next call wraps, so the chain
  // grows by one.
  const auto orient = [&](std::uint32_t number, std::uint64_t same) {
    const Slot values[] = {{.bits = 0}, {.bits = 0}, {.instance = edge}, {.choice = same}};
    return edge = &store.add(number, IfcOrientedEdge_Hnd::entity.first, values);
  };
  const auto numbers = [](Instance* i) {
    const IfcEdge_Hnd e(i);
    return std::pair(e.GetEdgeStart().GetInstanceNumber(), e.GetEdgeEnd().GetInstanceNumber());
  };
  EXPECT_EQ(numbers(orient(4, IfcTrue)), (std::pair{1u, 2u}));
  EXPECT_EQ(numbers(orient(5, IfcFalse)), (std::pair{2u, 1u}));
  // An unset orientation turns the edge just as false does: #5 runs from 2 to 1, so #6 runs from 1
  // to 2 again.
  EXPECT_EQ(numbers(orient(6, unset(Kind::Boolean).choice)), (std::pair{1u, 2u}));
  // These are 999,994 turns, an even number, so the ends are as they were at #6. An answer that
  // called itself once for each level could exhaust the stack at this depth.
  for (std::uint32_t n = 7; n <= million; ++n) orient(n, IfcFalse);
  EXPECT_EQ(numbers(edge), (std::pair{1u, 2u}));
  EXPECT_EQ(numbers(orient(million + 1, IfcFalse)), (std::pair{2u, 1u}));

  IfcOrientedEdge_Hnd(store.order()[3]).SetEdgeStart(IfcVertex_Hnd(end));  // it is held, but does not count
  EXPECT_EQ(numbers(store.order()[3]), (std::pair{1u, 2u}));
  // Position 3 is #4 and position 5 is #6, so #4 now wraps #6, which wraps #5, which wraps #4.
  // Edges in the circle or above it have no ends; #3 lies below and keeps its own.
  IfcOrientedEdge_Hnd(store.order()[3]).SetEdgeElement(IfcEdge_Hnd(store.order()[5]));  // a circle of three
  for (std::size_t i = 3; i < 1000; ++i) EXPECT_EQ(numbers(store.order()[i]), (std::pair{0u, 0u}));
  EXPECT_EQ(numbers(innermost), (std::pair{1u, 2u}));
}

TEST(Derived, DirectionsFollowTheSchema) {
  using namespace IfcSchemaFunctions;
  // The sizes are compared first, so an empty expected direction means that the result must be
  // unset.
  const auto near = [](const Direction& found, const Direction& expected) {
    ASSERT_EQ(found.size(), expected.size());
    for (std::size_t i = 0; i < found.size(); ++i) EXPECT_NEAR(found[i], expected[i], 1e-15);
  };
  const double half = std::sqrt(0.5);
  near(Normalise(Direction{3, 0, 4}), {0.6, 0, 0.8});
  near(Normalise(Vector({0, 2}, 5)).Orientation, {0, 1});
  EXPECT_FALSE(Normalise(Vector({0, 2}, 0)).HasValue());
  near(Normalise(Direction{0, 0, 0}), {});
  near(OrthogonalComplement({1, 0}), {0, 1});
  near(OrthogonalComplement({1, 0, 0}), {});
  near(CrossProduct({1, 0, 0}, {0, 1, 0}).Orientation, {0, 0, 1});
  // Parallel directions have no normal: the first one comes back as it was given, not at length 1,
  // with magnitude 0.
  near(CrossProduct({2, 0, 0}, {1, 0, 0}).Orientation, {2, 0, 0});
  EXPECT_EQ(CrossProduct({2, 0, 0}, {1, 0, 0}).Magnitude, 0);
  EXPECT_FALSE(CrossProduct({1, 0}, {0, 1, 0}).HasValue());
  EXPECT_FALSE(CrossProduct({0, 0, 0}, {0, 1, 0}).HasValue());
  EXPECT_NEAR(DotProduct({1, 1, 0}, {1, 0, 0}).GetValue(), half, 1e-15);
  EXPECT_FALSE(DotProduct({0, 0, 0}, {1, 0, 0}).HasValue());
  near(ScalarTimesVector(-2.0, Direction{0, 1, 0}).Orientation, {0, -1, 0});
  EXPECT_EQ(ScalarTimesVector(-2.0, Direction{0, 1, 0}).Magnitude, 2);
  near(FirstProjAxis({1, 0, 0}, {}), {0, 1, 0});
  near(FirstProjAxis({-1, 0, 0}, {}), {0, 1, 0});  // never along the axis itself
  near(FirstProjAxis({0, 1, 0}, {}), {1, 0, 0});
  // Taking the z part out of (1,1,1) leaves equal x and y, which at length 1 are the root of one
  // half each.
  near(FirstProjAxis({0, 0, 1}, {1, 1, 1}), {half, half, 0});
  near(FirstProjAxis({0, 0, 1}, {0, 0, 2}), {});
  near(Build2Axes({1, 1})[1], {-half, half});
  near(Build2Axes({})[1], {0, 1});
  near(BuildAxes({}, {})[1], {0, 1, 0});
}

TEST(Derived, AFileAnswersForSubtypesOnly) {
  Model m(
      "#1=IFCSIUNIT(*,.LENGTHUNIT.,$,.METRE.);\n#2=IFCCONTEXTDEPENDENTUNIT(#3,.LENGTHUNIT.,'ell');\n"
      "#3=IFCDIMENSIONALEXPONENTS(2,0,0,0,0,0,0);");
  IfcDimensionalExponents_Hnd value;
  // This unit states its dimensions itself, in #3, so there is nothing to derive: the call answers
  // false and leaves the value unset.
  EXPECT_FALSE(IfcFile::DeriveDimensions(m.store.order()[1], &value));
  EXPECT_FALSE(value.HasValue());
  EXPECT_TRUE(IfcFile::DeriveDimensions(m.store.order()[0], &value));
  EXPECT_EQ(exponents(value)[0], 1);
  IfcReal precision;
  EXPECT_FALSE(IfcFile::DerivePrecision(m.store.order()[0], &precision));
}
