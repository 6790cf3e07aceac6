// Loads, what orders them, and supports.
#include "interface/DB/loads/Load.h"
#include "engine/drawing/Notes.h"
#include "engine/loads/LoadTypes.h"
#include "engine/views/Page.h"
#include "interface/DB/analytical/AnalyticalModel.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/failures/FailureMessage.h"
#include "interface/DB/failures/FailuresAccessor.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/framing/StructuralSettings.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/groups/Group.h"
#include "interface/DB/loads/BoundaryConditions.h"
#include "interface/DB/loads/LoadCase.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/placement/Location.h"
#include "interface/testing/frameModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::DB::Structure;
using namespace Vantrel::Tarsil::Exceptions;

struct NotingLoads : IFailuresPreprocessor {  // those that hang on what bears nothing any more
  // Grows with each message and is never cleared, so a fresh object is needed for each commit that
  // is to be judged.
  std::vector<ElementId> found;
  FailureProcessingResult PreprocessFailures(const Ref<FailuresAccessor>& failures) override {
    // Other failures are passed over, so an unrelated warning can't upset a comparison with the
    // ids found.
    for (const Ref<FailureMessageAccessor>& f : failures->GetFailureMessages())
      if (f->GetFailureDefinitionId() == BuiltInFailures::LoadFailures::HostChangeDisallowsLoadOrBoundaryConditions)
        for (const ElementId id : f->GetFailingElementIds()) found.push_back(id);
    // Noting changes nothing: the failures are neither resolved nor deleted here, and the commit
    // goes on as it would.
    return FailureProcessingResult::Continue;
  }
};

struct Loads : FrameModel {
  // Asked of the document at each call and not kept, since a test may put another document in its
  // place, as GoWhereTheirFrameGoes does when it opens its file again.
  Ref<Creation::Document> create() { return document->get_Create(); }
  // Collects anew at each call, so a result held in a local doesn't show later changes. Tests that
  // take [0] or [1] rely on the order in which the collector gives elements.
  template<class P> std::vector<Ref<P>> all() {
    std::vector<Ref<P>> found;
    for (const Ref<Element>& e : New<FilteredElementCollector>(document)->OfClass<P>()) found.push_back(as<P>(e));
    return found;
  }
  // Read through the parameter, as LoadCase has no getter for its number.
  int numberOf(const Ref<LoadCase>& c) { return c->get_Parameter(BuiltInParameter::LOAD_CASE_NUMBER)->AsInteger(); }
};

// A new project brings eight cases, numbered 1 to 8 in the order collected, eight natures and one
// usage. The rest shows how new ones get numbers and when a name is taken.
TEST_F(Loads, AreOrderedByCases) {
  const auto cases = all<LoadCase>();
  ASSERT_EQ(cases.size(), 8u);
  for (std::size_t i = 0; i < 8; ++i) EXPECT_EQ(numberOf(cases[i]), int(i) + 1);
  EXPECT_EQ(all<LoadNature>().size(), 8u);
  EXPECT_EQ(all<LoadUsage>().size(), 1u);
  const Ref<Category> category = cases[0]->get_Category();
  changed([&] {
    // Index 2 is the case with number 3, which leaves a gap in the numbers.
    document->Delete(cases[2]);
    // A name of blanks alone makes no nature, and the result is null.
    EXPECT_FALSE(create()->NewLoadNature("  "));
    const auto nature = create()->NewLoadNature("Crane");
    // Asking again for a name that exists gives the nature that has it, not a second one.
    EXPECT_EQ(create()->NewLoadNature("Crane"), nature);
    const auto crane = create()->NewLoadCase("CR1", nature, category);
    // The gap is filled first: 1, 2 and 4 to 8 are taken, so 3 is the lowest free number.
    EXPECT_EQ(numberOf(crane), 3);
    // The same name, nature and category lead back to the same case.
    EXPECT_EQ(create()->NewLoadCase("CR1", nature, category), crane);
    EXPECT_FALSE(create()->NewLoadCase("CR1", all<LoadNature>()[0], category)) << "another nature has that name";
    // Now 1 to 8 are all taken, so the next number is 9.
    EXPECT_EQ(numberOf(create()->NewLoadCase("CR2", nature, category)), 9);
  });
}

TEST_F(Loads, AreCombined) {
  const auto cases = New<LoadCaseArray>();
  cases->Append(all<LoadCase>()[0]);
  const auto usages = New<LoadUsageArray>();
  usages->Append(all<LoadUsage>()[0]);
  // The state is fixed at 1, which reads "Ultimate", and the one case and the one usage are
  // shared. Calls differ only in name, type, factors and the other combinations.
  const auto make = [&](const char* name, int type, const std::vector<double>& factors, const auto& others) {
    return create()->NewLoadCombination(name, type, 1, factors, cases, others, usages);
  };
  changed([&] {
    // Null stands for no other combinations, so one case needs one factor.
    const auto first = make("A", 0, {1.0}, nullptr);
    const auto others = New<LoadCombinationArray>();
    others->Append(first);
    // Factors go to the cases first and then to the other combinations: 1.35 to the case, 1.5 to
    // "A".
    const auto second = make("B", 1, {1.35, 1.5}, others);
    EXPECT_EQ(second->get_NumberOfComponents(), 2);
    EXPECT_EQ(second->get_Factor(1), 1.5);
    EXPECT_EQ(second->get_CombinationCaseName(1), String("A"));
    EXPECT_EQ(second->get_CombinationNatureName(0), String("Dead"));
    // Component 1 is a combination, and that has no nature.
    EXPECT_EQ(second->get_CombinationNatureName(1), String(""));
    EXPECT_EQ(second->get_CombinationType(), String("Envelope"));
    EXPECT_EQ(second->get_CombinationState(), String("Ultimate"));
    EXPECT_EQ(second->get_UsageName(0), String("All"));
    // With the same name and the same contents, the combination that exists is given back.
    EXPECT_EQ(make("B", 1, {1.35, 1.5}, others), second);
    // The name is taken by one with other contents, here 1.5 against 1.4, so there is no result.
    EXPECT_FALSE(make("B", 1, {1.35, 1.4}, others));
    // Types are 0 and 1, and these lie just outside. "C" is a new name, so it can't be the cause
    // of the refusal.
    for (const int type : {2, -1}) EXPECT_FALSE(make("C", type, {1.35, 1.5}, others));
    EXPECT_FALSE(make("C", 0, {1.35}, others)) << "a factor is missing";
    // The case goes while a combination still uses it. The component keeps its place and its
    // factor of 1.35, so later indexes don't shift, but its name is empty.
    document->Delete(all<LoadCase>()[0]);
    EXPECT_EQ(second->get_NumberOfComponents(), 2);
    EXPECT_EQ(second->get_Factor(0), 1.35);
    EXPECT_EQ(second->get_CombinationCaseName(0), String(""));
  });
}

TEST_F(Loads, StandAlone) {
  const XYZ down(0, 0, -5), none;
  changed([&] {
    // The nulls leave the choice of case to the engine, which the check of the nature below relies
    // on.
    const auto point = create()->NewPointLoad({1, 2, 3}, down, none, false, nullptr, nullptr);
    EXPECT_TRUE(point->get_Point().IsAlmostEqualTo({1, 2, 3}));
    EXPECT_TRUE(point->get_Force().IsAlmostEqualTo(down));
    EXPECT_EQ(point->get_LoadNatureName(), String("Dead")) << "the case with the lowest number";
    EXPECT_FALSE(point->get_HostElement());
    // This is the very case the load was given. The load outlives it and then has no case name.
    document->Delete(all<LoadCase>()[0]);
    EXPECT_EQ(point->get_LoadCaseName(), String(""));

    // The second force differs on purpose: as the load is uniform, the first must be read at both
    // ends.
    const auto line = create()->NewLineLoad({{0, 0, 0}, {9, 0, 0}}, {down, {1, 0, 0}}, {none, none}, true, false, false,
                                            nullptr, nullptr);
    EXPECT_TRUE(line->get_Force2().IsAlmostEqualTo(down)) << "it is uniform";
    EXPECT_TRUE(line->get_Point(1).IsAlmostEqualTo({9, 0, 0}));
    // Ends are 0 and 1, so 2 is the first index that gives a zero.
    EXPECT_TRUE(line->get_Point(2).IsZeroLength());
    // Three forces for two ends are refused. The whole message is compared, including the line
    // that names the parameter.
    EXPECT_EQ(std::string(thrownBy<ArgumentException>([&] {
                            create()->NewLineLoad({{0, 0, 0}, {9, 0, 0}}, {down, down, down}, {none, none}, true, false,
                                                  false, nullptr, nullptr);
                          }).get_Message()),
              "Forces array must contain exactly 2 points\nParameter name: forces");

    const auto square = loopOf({{0, 0, 0}, {4, 0, 0}, {4, 4, 0}, {0, 4, 0}});
    // Each reference point is a border curve and one of its ends. Curves 0, 1 and 2 with end 0
    // give the corners (0, 0, 0), (4, 0, 0) and (4, 4, 0).
    const auto area = create()->NewAreaLoad(square, {0, 1, 2}, {0, 0, 0}, {down, down, none}, false, nullptr);
    EXPECT_EQ(area->get_NumRefPoints(), 3);
    EXPECT_TRUE(area->get_RefPoint(1).IsAlmostEqualTo({4, 0, 0}));
    // There is no point 5, so the start of the first border curve is given, which is the origin
    // here.
    EXPECT_TRUE(area->get_RefPoint(5).IsZeroLength());
    EXPECT_EQ(area->get_NumCurves(0), 4);
    // The four sides are 0 to 3, so 4 is one past the last.
    EXPECT_FALSE(area->get_Curve(0, 4));
    // 4 by 4 feet.
    EXPECT_NEAR(area->get_Parameter(BuiltInParameter::LOAD_AREA_AREA)->AsDouble(), 16, 1e-9);
    // Two points with three forces: the sizes must agree.
    EXPECT_EQ(std::string(thrownBy<ArgumentsInconsistentException>([&] {
                            create()->NewAreaLoad(square, {0, 1}, {0, 0}, {down, down, down}, false, nullptr);
                          }).get_Message()),
              "Ref point, end point, and force array sizes must match.\nParameter name: multiple");
  });
}

// The lengths of the lines in a view from aside, in feet of the model, by categories.
TEST_F(Loads, AreDrawnAsTypesAndSettingsSay) {
  const auto member = changed([&] { return beam({0, 0, 10}, {10, 0, 10}); });
  const Ref<View3D> view = changed([&] {
    using enum TranslationRotationValue;
    // Stands 9 feet off the beam and pushes straight down, across a view that looks along y, so
    // its arrow is seen at full length.
    create()->NewPointLoad({0, 9, 0}, {0, 0, -1e5}, {}, false, nullptr, nullptr);
    create()->NewPointBoundaryConditions(partOf(member, AnalyticalCurveSelector::StartPoint), Fixed, 0, Fixed, 0, Fixed,
                                         0, Release, 0, Release, 0, Release, 0);
    const auto made = create()->NewView3D({0, 1, 0});
    // The measurements below need both categories to be drawn, so they are switched on by hand.
    for (const BuiltInCategory c : {BuiltInCategory::OST_PointLoads, BuiltInCategory::OST_BoundaryConditions})
      made->setVisibility(document->get_Settings()->get_Categories()->get_Item(c), true);
    return made;
  });
  // Measures each path from its first point to its last and scales that from the page back to the
  // model. The page is taken anew at each call, so later changes to types and settings show.
  const auto linesOf = [&](BuiltInCategory category) {
    const eng::Drawing drawn = eng::draw(eng::takePage(static_cast<const eng::DBView&>(view->native())), 0);
    std::vector<double> lengths;
    for (const eng::Drawing::Item& i : drawn.items)
      if (i.kind == eng::Drawing::Kind::Lines && drawn.pens[std::size_t(i.look)].category == category)
        for (int k = i.first; k < i.last; ++k)
          lengths.push_back(eng::geo::length(drawn.path(k).back() - drawn.path(k).front()) * drawn.scale);
    // Longest first, so at(0) is the longest line, and two lists can be compared whatever the
    // order of drawing.
    std::sort(lengths.rbegin(), lengths.rend());
    return lengths;
  };
  // With at, a load that isn't drawn throws and fails the test, where [0] would read past the end.
  const double arrow = linesOf(BuiltInCategory::OST_PointLoads).at(0);
  const std::vector<double> support = linesOf(BuiltInCategory::OST_BoundaryConditions);
  changed([&] {
    const auto type = document->native().only<eng::PointLoadType>();
    // Twice the factor must give twice the length, as the first check below expects.
    wrap<Element>(type)->get_Parameter(BuiltInParameter::LOAD_ATTR_FORCE_SCALE_FACTOR)->Set(2 * type->forceScale);
    Ref<FamilySymbol> symbol;
    EXPECT_TRUE(document->LoadFamilySymbol("Other support", "Other support", symbol));
    StructuralSettings::GetStructuralSettings(document)->set_BoundaryConditionFamilySymbolPinned(symbol->get_Id());
  });
  EXPECT_NEAR(linesOf(BuiltInCategory::OST_PointLoads).at(0), 2 * arrow, 1e-9);
  // The whole lists are compared, so one line of another length is enough, or another number of
  // lines.
  EXPECT_NE(linesOf(BuiltInCategory::OST_BoundaryConditions), support);
}

// However small a load is, its arrow tells whence it comes; only what runs along the line of sight is a ring.
TEST_F(Loads, AreArrowsHoweverSmallTheyAre) {
  // Gives the number of points in the longest path drawn for one load. A straight stroke has 2,
  // while a ring is a path of many points.
  const auto cornersOf = [&](const XYZ& force) {
    const Ref<View3D> view = changed([&] {
      create()->NewPointLoad({0, 9, 0}, force, {}, false, nullptr, nullptr);
      const auto made = create()->NewView3D({0, 1, 0});
      const auto categories = document->get_Settings()->get_Categories();
      made->setVisibility(categories->get_Item(BuiltInCategory::OST_PointLoads), true);
      return made;
    });
    const eng::Drawing drawn = eng::draw(eng::takePage(static_cast<const eng::DBView&>(view->native())), 0);
    std::size_t most = 0;
    for (const eng::Drawing::Item& i : drawn.items)
      for (int k = i.first; k < i.last && i.kind == eng::Drawing::Kind::Lines; ++k)
        most = std::max(most, drawn.path(k).size());
    // Otherwise the next call would draw this load too, and all<PointLoad>()[0] might no longer be
    // its own.
    changed([&] { document->Delete(all<PointLoad>()[0]); });
    return most;
  };
  // About 3.28084, since a meter is 1 / 0.3048 feet and the unit of force has a length in it.
  constexpr double newton = 1 / 0.3048;  // in the units of the model
  // From a thousandth of a newton to a hundred thousand, so a length in proportion to the force
  // would vanish at one end of the range.
  for (const double size : {1e-3, 1.0, 1e5}) {
    // Down is across the line of sight, so the load is an arrow of straight strokes. Along y it
    // points into the view and becomes a ring.
    EXPECT_EQ(cornersOf({0, 0, -size * newton}), 2u) << size;
    EXPECT_GT(cornersOf({0, size * newton, 0}), 8u) << size;
  }
}

// Also in a view that shows nothing else.
TEST_F(Loads, AreWrittenBesideTheirArrows) {
  using eng::geo::Vec2;
  const XYZ none;
  const Ref<View3D> view = changed([&] {
    double y = 0;
    // Down, up, level and aslant, so texts have to keep clear of arrows in different directions.
    for (const XYZ& way : {XYZ(0, 0, -5), XYZ(0, 0, 5), XYZ(0, 4, 0), XYZ(-3, 0, 1)}) {
      // Rows lie at y = 40, 80, 120 and 160, which keeps the loads of one row apart from those of
      // the next.
      y += 40;
      const XYZ force = way * 2e4;
      create()->NewPointLoad({0, y, 0}, force, none, false, nullptr, nullptr);
      create()->NewLineLoad({{20, y, 0}, {50, y, 0}}, {force, force}, {none, none}, true, false, false, nullptr,
                            nullptr);
    }
    // An oblique look that none of the four directions runs along, so each is seen as an arrow.
    const auto made = create()->NewView3D({-1, 1.4, -0.9});
    for (const BuiltInCategory c : {BuiltInCategory::OST_PointLoads, BuiltInCategory::OST_LineLoads})
      made->setVisibility(document->get_Settings()->get_Categories()->get_Item(c), true);
    return made;
  });
  const eng::Drawing drawn = eng::draw(eng::takePage(static_cast<const eng::DBView&>(view->native())), 0);
  // Four directions with a point load and a line load each make 8 texts. It must hold before going
  // on: without texts the loop below would check nothing.
  ASSERT_EQ(drawn.texts.size(), 8u);
  // Tells on which side of the line from a to b the point p lies. With a = (0, 0), b = (2, 0) and
  // p = (1, 1), 2 * 1 > 0 * 1 holds, so p is left; a point on the line itself is not.
  const auto isLeft = [](Vec2 a, Vec2 b, Vec2 p) { return (b.u - a.u) * (p.v - a.v) > (b.v - a.v) * (p.u - a.u); };
  // Two pieces cross where the ends of each lie on different sides of the other.
  const auto cross = [&](Vec2 a, Vec2 b, Vec2 c, Vec2 d) {
    return isLeft(a, b, c) != isLeft(a, b, d) && isLeft(c, d, a) != isLeft(c, d, b);
  };
  for (const eng::Text& t : drawn.texts) {
    // The direction of the writing, and the same turned a quarter to the left: at angle 0 these
    // are (1, 0) and (0, 1).
    const Vec2 along{std::cos(t.angle), std::sin(t.angle)}, up{-along.v, along.u};
    const double wide = eng::Script{{}, t}.widthOf(t.text);
    // The text is tested as one line through the middle of its height. Its start moves back by the
    // aligned share of the width: 4 wide with an align of 0.5, it starts 2 before t.at.
    const Vec2 from = t.at + up * (t.height / 2) - along * (wide * t.align), to = from + along * wide;
    // Each text is held against all lines of the drawing, those of other loads too.
    for (const eng::Drawing::Item& i : drawn.items)
      for (int k = i.first; k < i.last && i.kind == eng::Drawing::Kind::Lines; ++k)
        for (std::size_t p = 1; p < drawn.path(k).size(); ++p)
          EXPECT_FALSE(cross(from, to, drawn.path(k)[p - 1], drawn.path(k)[p])) << t.text;
  }
}

// They go, turn and grow with it.
TEST_F(Loads, LieOnAnalyticalModels) {
  const auto member = changed([&] { return beam({0, 0, 10}, {10, 0, 10}); });
  const XYZ down(0, 0, -5), none;
  // Made on a reference to the end of the beam's model, without coordinates, so its place has to
  // come from the host.
  const auto onEnd = changed([&] {
    return create()->NewPointLoad(partOf(member, AnalyticalCurveSelector::EndPoint), down, none, false, nullptr,
                                  nullptr);
  });
  const auto along = changed([&] {
    return create()->NewLineLoad(modelOf(member), {down, down}, {none, none}, true, false, false, nullptr, nullptr);
  });
  EXPECT_EQ(along->get_HostElement(), modelOf(member));
  changed([&] {
    // acos(0) is a quarter turn, about the z axis through the origin, so the end at (10, 0, 10)
    // comes to (0, 10, 10).
    ElementTransformUtils::RotateElement(document, member->get_Id(), Line::get_Bound({}, {0, 0, 1}), std::acos(0.0));
  });
  EXPECT_TRUE(onEnd->get_Point().IsAlmostEqualTo({0, 10, 10}));
  EXPECT_TRUE(along->get_EndPoint().IsAlmostEqualTo({0, 10, 10}));
  // Now the beam itself gets longer, from 10 to 14 feet, and the load along it has to follow.
  changed([&] { as<LocationCurve>(member->get_Location())->set_Curve(Line::get_Bound({0, 0, 10}, {0, 14, 10})); });
  EXPECT_NEAR(along->get_Parameter(BuiltInParameter::LOAD_LINEAR_LENGTH)->AsDouble(), 14, 1e-9);
  const auto copies = changed([&] {
    return ElementTransformUtils::CopyElement(document, member->get_Id(), {9, 0, 0});
  });
  EXPECT_EQ(all<LineLoad>().size(), 2u) << "a copy has loads of its own";
  EXPECT_EQ(all<Structure::AnalyticalModel>().size(), 2u);
  // The loads on the first beam go with it. Of the two line loads, the one on the copy is left.
  changed([&] { document->Delete(member); });
  EXPECT_EQ(all<LineLoad>().size(), 1u);
}

// A load whose wall stops bearing is reported but kept, and the model comes back when the wall
// bears again, unless someone had switched it off.
TEST_F(Loads, WaitWhileTheirWallBearsNothing) {
  const auto wall = changed([&] {
    return document->get_Create()->NewWall(Line::get_Bound({}, {10, 0, 0}), level, true);
  });
  const XYZ down(0, 0, -5), none;
  const auto load = changed([&] {
    return create()->NewLineLoad(partOf(wall, AnalyticalCurveSelector::WholeCurve), {down, down}, {none, none}, true,
                                 false, false, nullptr, nullptr);
  });
  const auto model = modelOf(wall);
  const auto noting = New<NotingLoads>();
  // Run by hand, as the commit has to be given options that carry the preprocessor.
  Transaction t(document, "Change");
  t.Start();
  wall->set_StructuralUsage(StructuralWallUsage::NonBearing);
  t.Commit(t.GetFailureHandlingOptions()->SetFailuresPreprocessor(noting));
  // Compared whole: the load is named exactly once, and nothing else is.
  EXPECT_EQ(noting->found, std::vector{load->get_Id()});
  EXPECT_EQ(all<LineLoad>().size(), 1u);
  EXPECT_FALSE(model->IsEnabled());
  changed([&] { wall->set_StructuralUsage(StructuralWallUsage::Bearing); });
  EXPECT_TRUE(model->IsEnabled());
  // Switched off by hand while the wall bears. The two changes of usage that follow must not
  // switch it on again.
  changed([&] { model->Enable(false); });
  changed([&] { wall->set_StructuralUsage(StructuralWallUsage::NonBearing); });
  changed([&] { wall->set_StructuralUsage(StructuralWallUsage::Bearing); });
  EXPECT_FALSE(model->IsEnabled()) << "it was switched off by hand";
}

TEST_F(Loads, MeetSupports) {
  using enum TranslationRotationValue;
  const auto member = changed([&] { return beam({0, 0, 10}, {10, 0, 10}); });
  changed([&] {
    // Each direction takes a kind and a value for its spring. Only the third, along z, is a spring
    // here, with 7; the two checks of parameters below read that pair back.
    const auto foot = create()->NewPointBoundaryConditions(partOf(member, AnalyticalCurveSelector::StartPoint), Fixed,
                                                           0, Fixed, 0, Spring, 7, Release, 0, Release, 0, Release, 0);
    EXPECT_TRUE(foot->get_Point().IsAlmostEqualTo({0, 0, 10}));
    EXPECT_EQ(foot->get_NumCurves(), 0);
    EXPECT_EQ(foot->get_Parameter(BuiltInParameter::BOUNDARY_RESTRAINT_Z)->AsInteger(), int(Spring));
    EXPECT_EQ(foot->get_Parameter(BuiltInParameter::BOUNDARY_Z_TRANSLATION_SPRING)->AsDouble(), 7);
    const auto load = create()->NewPointLoad({0, 0, 10}, {0, 0, 5}, {}, true, nullptr, nullptr);
    // The id is valid but belongs to a beam, so associating fails with false and doesn't throw.
    EXPECT_FALSE(foot->associateWithLoad(member->get_Id()));
    EXPECT_TRUE(foot->associateWithLoad(load->get_Id()));
    EXPECT_EQ(foot->get_AssociatedLoad(), load);

    const auto strip = create()->NewLineBoundaryConditions(modelOf(member), Fixed, 0, Fixed, 0, Fixed, 0, Release, 0);
    EXPECT_EQ(strip->get_NumCurves(), 1);
    // A support along a line has a curve and no point, so the origin is given. With neither,
    // get_Point would throw.
    EXPECT_TRUE(strip->get_Point().IsZeroLength());
    EXPECT_FALSE(strip->get_Curve(1));
    // A beam's model is refused as the host of a support over an area.
    EXPECT_THROW(create()->NewAreaBoundaryConditions(modelOf(member), Fixed, 0, Fixed, 0, Fixed, 0), ArgumentException);
  });
}

// In a group that stands twice, far away and high up, and after saving and opening.
TEST_F(Loads, GoWhereTheirFrameGoes) {
  const XYZ down(0, 0, -5), none;
  const auto members = New<ElementSet>();
  Ref<FamilyInstance> girder;
  changed([&] {
    // Two columns 20 feet apart, with their tops at a height of 36.
    for (const double x : {500, 520}) members->Insert(column({x, 0, 24}, {x, 0, 36}));
    // Its ends miss the tops of the columns by a few tenths of a foot: 0.3, 0.2 and 0.3 at the
    // first, 0.4, 0 and 0.3 at the second.
    girder = beam({500.3, 0.2, 36.3}, {519.6, 0, 36.3});
    members->Insert(girder);
  });
  const auto load = changed([&] {
    return create()->NewLineLoad(modelOf(girder), {down, down}, {none, none}, true, false, false, nullptr, nullptr);
  });
  // The way from start to end, which stays the same when a load is only moved.
  const auto ends = [&](const Ref<LineLoad>& l) { return l->get_EndPoint() - l->get_StartPoint(); };
  // The girder spans 19.3 feet, but the load runs the full 520 - 500 = 20 between the axes of the
  // columns: it follows the analytical model, not the beam as drawn.
  EXPECT_TRUE(ends(load).IsAlmostEqualTo({20, 0, 0}));
  const auto first = changed([&] { return create()->NewGroup(members); });
  // The copy lies far off in y and higher up. Its load must have the same 20 feet as the first.
  const auto second = changed([&] { return create()->PlaceGroup({0, 900, 60}, first->get_GroupType()); });
  ASSERT_EQ(all<LineLoad>().size(), 2u);
  EXPECT_TRUE(ends(all<LineLoad>()[1]).IsAlmostEqualTo({20, 0, 0}));
  changed([&] {
    // The mirror stands aslant, so directions along x and y change into each other. With the
    // offset below, the lines compared after opening are less plain than the first ones.
    ElementTransformUtils::MirrorElement(document, second->get_Id(), New<Plane>(XYZ(1, 1, 0), XYZ(0, 900, 0)));
    modelOf(girder)->SetOffset(AnalyticalElementSelector::EndOrTop, {0, 0, 1});
  });
  // Each frame has two columns and a girder, so three models for each load: 6 for the two.
  EXPECT_EQ(all<Structure::AnalyticalModel>().size(), all<LineLoad>().size() * 3);

  // The process id keeps runs at the same time from writing to one file.
  const std::string path = testing::TempDir() + "frame" + std::to_string(getpid()) + ".tarsil";
  // Writes the lines of all models into one text, so that their order counts as well. It looks up
  // document when called and so reads the opened one later.
  const auto linesOfAll = [&] {
    std::string text;
    for (const auto& model : all<Structure::AnalyticalModel>())
      text += lineOf(document->get_Element(model->GetElementId())) + "; ";
    return text;
  };
  const std::string before = linesOfAll();
  ASSERT_TRUE(document->SaveAs(path));
  document->Close(false);
  // From here on the elements held above belong to the closed document, so only what is collected
  // anew is used.
  document = application->OpenDocumentFile(path);
  EXPECT_EQ(linesOfAll(), before);
  // A change that has nothing to do with the frames. The models must not shift when the opened
  // document is worked on.
  changed([&] { create()->NewLevel(90); });
  EXPECT_EQ(linesOfAll(), before);
  // Closed before its file is removed.
  document->Close(false);
  std::filesystem::remove(path);
}
