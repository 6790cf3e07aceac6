// Bars among all else that a model has: what they lie in, what is said about them, and where they show.
#include "engine/families/FamilyInstance.h"
#include "engine/paper/Drawing.h"
#include "engine/reinforcement/RebarHost.h"
#include "engine/sketches/Sketch.h"
#include "engine/views/takeScene.h"
#include "interface/DB/exchange/ExportOptions.h"
#include "interface/DB/failures/FailureMessage.h"
#include "interface/DB/failures/FailuresAccessor.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/groups/Group.h"
#include "interface/DB/ifcexchange/writtenIfc.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/testing/concreteModel.h"

namespace Vantrel::Tarsil::DB::Structure {
namespace {

using namespace Exceptions;
using enum BuiltInParameter;

// Writes down the failures that a commit brings up, in the order of the accessor's list and with
// repeats kept. It resolves nothing and answers Continue.
struct Noting : IFailuresPreprocessor {
  std::vector<FailureDefinitionId> found;
  FailureProcessingResult PreprocessFailures(const Ref<FailuresAccessor>& failures) override {
    for (const auto& f : failures->GetFailureMessages()) found.push_back(f->GetFailureDefinitionId());
    return FailureProcessingResult::Continue;
  }
};

struct ReinforcedModel : ConcreteModel {
  // Runs the change in a transaction of its own and returns what was reported about it. The
  // preprocessor is called during Commit, so the list has to be read after that. Commit is
  // expected to succeed even where failures are found, so that the next change can build on this
  // one.
  std::vector<FailureDefinitionId> after(const std::function<void()>& change) {
    const auto noting = New<Noting>();
    Transaction t(document, "Change");
    t.Start();
    change();
    EXPECT_EQ(t.Commit(t.GetFailureHandlingOptions()->SetFailuresPreprocessor(noting)), TransactionStatus::Committed);
    return noting->found;
  }
  Ref<FamilySymbol> load(const char* family, const char* type) {
    Ref<FamilySymbol> symbol;
    EXPECT_TRUE(document->LoadFamilySymbol(family, type, symbol)) << family;
    return symbol;
  }
  double valueOf(const Ref<Element>& e, BuiltInParameter id) { return e->get_Parameter(id)->AsDouble(); }
};

// The cases are steps of one story: each change is committed, and the next starts from the model
// it leaves. Steps that clear a cause expect an empty list, so a warning that lingers is noticed
// too. Inserting or reordering a step changes what the later ones start from.
TEST_F(ReinforcedModel, TellsWhereBarsDoNotFit) {
  using Bars = BuiltInFailures::RebarFailures;
  using Regions = BuiltInFailures::RebarSystemFailures;
  Ref<Wall> wall;
  Ref<Rebar> bars;
  Ref<Floor> slab;
  const auto area = [&] {
    document->get_Create()->NewAreaReinforcement(slab, loopOf({{0, 0, 0}, {9, 0, 0}, {9, 9, 0}, {0, 9, 0}}), {1, 0, 0});
  };
  const struct {
    const char* what;
    std::function<void()> change;
    std::vector<FailureDefinitionId> found;
  } cases[] = {
      {"all is well",
       [&] {
         wall = newConcreteWall({}, {20, 0, 0}), bars = newUs(wall);
       },
       {}},
      {"too many", [&] { bars->SetLayoutAsMaximumSpacing(1e-4, 19, true, true, true); }, {Bars::TooLargeNumberOfBars}},
      {"bars within each other",
       [&] { bars->SetLayoutAsMaximumSpacing(d / 2, 19, true, true, true); },
       {Bars::RebarSpacingTooSmall}},
      {"two, and both left out",
       [&] { bars->SetLayoutAsFixedNumber(2, 19, true, false, false); },
       {Bars::HideAllBarsInRebarSet}},
      {"fewer", [&] { bars->SetLayoutAsMaximumSpacing(1, 19, true, true, true); }, {}},
      {"beside the wall",
       [&] {
         // The wall reaches 0.375 to either side of its line, so 3 along y takes the bars wholly
         // out of it.
         ElementTransformUtils::MoveElement(document, bars->get_Id(), {0, 3, 0});
       },
       {Bars::OutSideOfHost}},
      {"back again",
       [&] {
         ElementTransformUtils::MoveElement(document, bars->get_Id(), {0, -3, 0});
       },
       {}},
      {"no room between the covers",
       [&] { wall->get_Parameter(WALL_USER_HEIGHT_PARAM)->Set(0.2); },
       {Bars::CannotPlaceRebarWarn}},
      {"and some again", [&] { wall->get_Parameter(WALL_USER_HEIGHT_PARAM)->Set(20.0); }, {}},
      {"a shape that is not for such bars",
       [&] { bars->get_RebarShape()->SetAllowed(bar, false); },
       {Bars::RebarIllegalBarType}},
      {"now it is", [&] { bars->get_RebarShape()->SetAllowed(bar, true); }, {}},
      {"bends as wide as the wall", [&] { bar->set_StandardBendDiameter(2); }, {Bars::RebarBendRadiusTooBigWarn}},
      {"narrower ones", [&] { bar->set_StandardBendDiameter(0.25); }, {}},
      {"a hook that the shape does not have",
       [&] { bars->get_Parameter(REBAR_ELEM_HOOK_START_TYPE)->Set(first<RebarHookType>()->get_Id()); },
       {Bars::RebarHooksDontMatchShape, Bars::CannotPlaceRebarWarn}},
      {"no hook", [&] { bars->get_Parameter(REBAR_ELEM_HOOK_START_TYPE)->Set(ElementId()); }, {}},
      {"an area", [&] { slab = newSlab(), area(); }, {}},
      {"another one in it", area, {Regions::AreaReinforcementsCollision}},
      {"one beside it",
       [&] {
         document->get_Create()->NewAreaReinforcement(slab, loopOf({{90, 0, 0}, {99, 0, 0}, {99, 9, 0}, {90, 9, 0}}),
                                                      {1, 0, 0});
       },
       {Regions::AreaReinforcementOutSideOfHost}},
  };
  // The lists are compared whole, order included. Later steps still run after a mismatch, so the
  // first one reported is the one to look at.
  for (const auto& c : cases) EXPECT_EQ(after(c.change), c.found) << c.what;
}

TEST_F(ReinforcedModel, HasBarsInBeamsAndColumns) {
  // All of this happens within one call of changed, so quantities and lengths are read after an
  // explicit Regenerate.
  changed([&] {
    const auto beam = document->get_Create()->NewFamilyInstance(
        Line::get_Bound({0, 0, 9}, {20, 0, 9}), load("Concrete beam", "12 x 24 in"), level, StructuralType::Beam);
    // These are centrelines, set in from the faces by the cover and half a bar. The beam is 12 x
    // 24 in, that is 1 wide and 2 deep, with its top at 9: its sides are at y = 0.5 and -0.5 and
    // its underside at 9 - 2 = 7.
    const double y = 0.5 - cover - d / 2, low = 7 + cover + d / 2, high = 9 - cover - d / 2, x = cover + d / 2;
    const Ref<Rebar> ties = newBars(beam, {1, 0, 0}, {{x, y, high}, {x, -y, high}, {x, -y, low}, {x, y, low}});
    // The set is a little under 20 long, so a spacing of at most 1 needs 20 spaces and hence 21
    // bars. On the line of 30 below, the same rule gives 31.
    ties->SetLayoutAsMaximumSpacing(1, 20 - 2 * x, true, true, true);
    document->Regenerate();
    EXPECT_EQ(ties->get_Quantity(), 21);
    const double before = lengthOf(ties);
    beam->set_Symbol(load("Concrete beam", "16 x 32 in"));
    document->Regenerate();
    // A tie has three legs: over the top, down one side and back along the bottom. From 12 x 24 to
    // 16 x 32 in, the two level legs gain 4 in each and the upright one 8 in, together 16 / 12 =
    // 1.333 ft.
    EXPECT_NEAR(lengthOf(ties), before + 2 * 4 / 12.0 + 8 / 12.0, 1e-6);
    as<LocationCurve>(beam->get_Location())->set_Curve(Line::get_Bound({500, 0, 19}, {500, 30, 19}));
    document->Regenerate();
    EXPECT_EQ(ties->get_Quantity(), 31);
    EXPECT_NEAR(std::abs(ties->get_Normal().get_Y()), 1, 1e-9);

    const auto column = document->get_Create()->NewFamilyInstance(
        Line::get_Bound({9, 0, 0}, {9, 0, 13}), load("Round concrete column", "24 in"), level, StructuralType::Column);
    Ref<RebarShape> circle;
    for (const Ref<Element>& shape : *document->get_RebarShapes())
      if (shape->get_Name() == String("Circle")) circle = as<RebarShape>(shape);
    // The outer radius of a ring in a column of radius 1. The shape is fitted into a square with
    // its corner at (9 - r, -r) and sides of 2r, which centres it on the column's axis.
    const double r = 1 - cover;
    const Ref<Rebar> rings = Rebar::CreateFromRebarShape(document, circle, bar, column, {9 - r, -r, 1}, {2 * r, 0, 0},
                                                         {0, 2 * r, 0});
    document->Regenerate();
    EXPECT_EQ(RebarHostData::GetRebarHostData(column)->GetRebarsInHost().size(), 1u);
    column->set_Symbol(load("Round concrete column", "18 in"));
    document->Regenerate();
    const auto extent = static_cast<const eng::Rebar&>(rings->native()).getExtent();
    // 18 in are 1.5 ft. The extent goes to the outside of the bars, so the cover comes off twice
    // and no bar diameter enters.
    EXPECT_NEAR(extent.max.x - extent.min.x, 1.5 - 2 * cover, 1e-6);

    const auto timber = document->get_Create()->NewFamilyInstance(
        Line::get_Bound({0, 50, 9}, {14, 50, 9}), load("Timber beam", "6 x 12 in"), level, StructuralType::Beam);
    // The bar would lie well inside this beam, which goes from z = 8 to 9, so the exception is
    // about the beam as a host and not about the place.
    EXPECT_THROW(newBars(timber, {1, 0, 0}, {{1, 50, 8.2}, {1, 50, 8.8}}), ArgumentException);
  });
}

// Stirrups stand on both sides of a hole for a pipe, whichever came first, and go on following their beam.
TEST_F(ReinforcedModel, HasBarsPastHoles) {
  for (const bool isHoleFirst : {true, false}) {
    const double at = isHoleFirst ? 0 : 50;
    const auto beam = changed([&] {
      return document->get_Create()->NewFamilyInstance(
          Line::get_Bound({0, at, 9}, {20, at, 9}), load("Concrete beam", "12 x 24 in"), level, StructuralType::Beam);
    });
    const auto cut = [&] {
      // The hole goes from z = 7.8 to 8.2 in a beam from 7 to 9, so there is concrete above and
      // below it. The same cut is made before the ties in the first round and after them in the
      // second, and the counts expected are those of a beam without a hole.
      document->get_Create()->NewOpening(beam, loopOf({{4, at, 7.8}, {5, at, 7.8}, {5, at, 8.2}, {4, at, 8.2}}),
                                         Creation::eRefFace::CenterY);
    };
    if (isHoleFirst) changed(cut);
    const double y = 0.5 - cover - d / 2, low = 7 + cover + d / 2, high = 9 - cover - d / 2, x = cover + d / 2;
    const Ref<Rebar> ties = changed([&] {
      const auto made = newBars(beam, {1, 0, 0},
                                {{x, at + y, high}, {x, at - y, high}, {x, at - y, low}, {x, at + y, low}});
      made->SetLayoutAsMaximumSpacing(1, 20 - 2 * x, true, true, true);
      return made;
    });
    if (!isHoleFirst) changed(cut);
    EXPECT_EQ(ties->get_Quantity(), 21);
    changed([&] { as<LocationCurve>(beam->get_Location())->set_Curve(Line::get_Bound({0, at, 9}, {30, at, 9})); });
    EXPECT_EQ(ties->get_Quantity(), 31);
  }
}

// Bars over a support go on into the next bay, and those of a column into the next storey. They do so wherever that
// ends.
TEST_F(ReinforcedModel, HasBarsThatLeadOn) {
  const Ref<FamilyInstance> column = changed([&] {
    return document->get_Create()->NewFamilyInstance(Line::get_Bound({}, {0, 0, 12}),
                                                     load("Rectangular concrete column", "18 x 18 in"), level,
                                                     StructuralType::Column);
  });
  // The bar goes 2 beyond the column, which ends at 12. When the column grows to 13, the bar is
  // expected to keep those 2 and end at 15, and not to keep its length or be cut at the new top.
  const Ref<Rebar> bars = changed([&] { return newBars(column, {0, 1, 0}, {{0.5, 0.5, cover}, {0.5, 0.5, 14}}); });
  EXPECT_NEAR(lengthOf(bars), 14 - cover, 1e-6);
  const Ref<Group> group = changed([&] {
    const auto members = New<ElementSet>();
    members->Insert(column);
    members->Insert(bars);
    return document->get_Create()->NewGroup(members);
  });
  // The copy is taken while the column still ends at 12. Afterwards just the first group's column
  // is changed, so the copy's bar gets its new length through the group.
  changed([&] { ElementTransformUtils::CopyElement(document, group->get_Id(), {0, 30, 0}); });
  changed([&] { as<LocationCurve>(column->get_Location())->set_Curve(Line::get_Bound({}, {0, 0, 13})); });
  int count = 0;
  for (const Ref<Element>& each : New<FilteredElementCollector>(document)->OfClass<Rebar>()) {
    EXPECT_NEAR(lengthOf(as<Rebar>(each)), 15 - cover, 1e-6);
    ++count;
  }
  EXPECT_EQ(count, 2);
}

// Half of a bar over a support lies in the next bay, and most of a starter above its footing.
TEST_F(ReinforcedModel, HasBarsThatLieMostlyBeyondTheirHost) {
  const Ref<FamilyInstance> beam = changed([&] {
    return document->get_Create()->NewFamilyInstance(Line::get_Bound({0, 0, 9}, {20, 0, 9}),
                                                     load("Concrete beam", "12 x 24 in"), level, StructuralType::Beam);
  });
  const Ref<FamilyInstance> footing = changed([&] {
    return document->get_Create()->NewFamilyInstance(XYZ(40, 0, 0), load("Isolated footing", "48 x 48 x 18 in"), level,
                                                     StructuralType::Footing);
  });
  // 5 of its 10 lie in the beam and 5 past its end at 20. Once the beam ends at 23, both ends of
  // the bar are expected 3 further on, at 18 and 28: it is neither stretched nor cut.
  const Ref<Rebar> over = changed([&] { return newBars(beam, {0, 1, 0}, {{15, 0, 8.5}, {25, 0, 8.5}}); });
  const Ref<Rebar> starter = changed([&] {
    // The footing is 18 in deep with its top at 0, so its underside is at -1.5. In the deeper one
    // it is at -2: the foot of the starter goes down by 0.5, while the free end stays at 2.5 and
    // the bar gets longer.
    const double foot = cover + d / 2 - 1.5;
    return newBars(footing, {0, 1, 0}, {{41, 0, foot}, {40, 0, foot}, {40, 0, 2.5}});
  });
  changed([&] {
    as<LocationCurve>(beam->get_Location())->set_Curve(Line::get_Bound({0, 0, 9}, {23, 0, 9}));
    footing->set_Symbol(load("Isolated footing", "72 x 72 x 24 in"));
  });
  const eng::geo::Extent bay = over->native().getExtent(), lap = starter->native().getExtent();
  EXPECT_NEAR(bay.min.x, 18, 1e-6);
  EXPECT_NEAR(bay.max.x, 28, 1e-6);
  EXPECT_NEAR(lap.min.z, -2 + cover, 1e-6);
  EXPECT_NEAR(lap.max.z, 2.5, 1e-6);
}

// A shallower beam and a smaller footing leave them less room for a while.
TEST_F(ReinforcedModel, HasItsBarsBackWhenThereIsRoomAgain) {
  const auto beam = changed([&] {
    return document->get_Create()->NewFamilyInstance(Line::get_Bound({0, 0, 9}, {20, 0, 9}),
                                                     load("Concrete beam", "16 x 32 in"), level, StructuralType::Beam);
  });
  const auto footing = changed([&] {
    return document->get_Create()->NewFamilyInstance(XYZ(40, 0, 0), load("Isolated footing", "72 x 72 x 24 in"), level,
                                                     StructuralType::Footing);
  });
  const std::vector<Ref<Rebar>> all = changed([&] {
    // Both bars need the larger hosts. This beam goes down to 9 - 32 / 12 = 6.333, so 6.7 is
    // inside, and this footing reaches 3 from its middle, to x = 43, so 42.6 is inside. The
    // smaller types end at 7.5 and at 42.
    return std::vector{newBars(beam, {0, 1, 0}, {{3, 0, 6.7}, {3, 0, 8.6}, {8, 0, 8.6}}),
                       newBars(footing, {0, 1, 0}, {{42.6, 0, -1.6}, {40, 0, -1.6}, {40, 0, 2.5}})};
  });
  const auto look = [&] {
    std::vector<double> seen;
    for (const Ref<Rebar>& bars : all) {
      const eng::geo::Extent box = bars->native().getExtent();
      // Five figures to a bar, so the index printed by the last loop tells which one is off: 7 is
      // the second bar (7 / 5 = 1) and its min.z (7 % 5 = 2).
      for (const double at : {box.min.x, box.max.x, box.min.z, box.max.z, lengthOf(bars)}) seen.push_back(at);
    }
    return seen;
  };
  const std::vector<double> before = look();
  changed([&] { beam->set_Symbol(load("Concrete beam", "12 x 18 in")); });
  changed([&] { footing->set_Symbol(load("Isolated footing", "48 x 48 x 18 in")); });
  // Shows that the bars did give way in between; if they had not moved, the comparison at the end
  // would prove little.
  EXPECT_GT(all[0]->native().getExtent().min.z, 7.5);
  EXPECT_LT(all[1]->native().getExtent().max.x, 42);
  changed([&] { beam->set_Symbol(load("Concrete beam", "16 x 32 in")); });
  changed([&] { footing->set_Symbol(load("Isolated footing", "72 x 72 x 24 in")); });
  const std::vector<double> after = look();
  // The bars are held against where they lay before the shrinking, so their first position must
  // survive the change of type and not be replaced by the squeezed one.
  for (std::size_t i = 0; i < before.size(); ++i) EXPECT_NEAR(after[i], before[i], 1e-5) << i;
}

// The column has gone up with its level since earlier ones stood in it.
TEST_F(ReinforcedModel, HasNewBarsWhereTheyAreLaid) {
  const Ref<FamilyInstance> column = changed([&] {
    return document->get_Create()->NewFamilyInstance(XYZ(), load("Rectangular concrete column", "18 x 18 in"), level,
                                                     StructuralType::Column);
  });
  const auto lay = [&] { return changed([&] { return newBars(column, {0, 1, 0}, {{0, 0, 4}, {0, 0, 6}}); }); };
  const Ref<Rebar> earlier = lay();
  changed([&] { document->Delete(earlier); });
  changed([&] { level->set_Elevation(2); });
  // The column's foot is at 2 now, but the bar was laid at z = 4 and must start there; 6 would
  // mean that the rise of the level had been added to it.
  EXPECT_NEAR(lay()->GetCenterlineCurves(false)[0]->get_EndPoint(0).get_Z(), 4, 1e-6);
}

// Bars that somebody puts near to stirrups lie right within them, and stay there, in a beam of another size as well.
TEST_F(ReinforcedModel, HasBarsWithinStirrups) {
  const Ref<FamilyInstance> beam = changed([&] {
    return document->get_Create()->NewFamilyInstance(Line::get_Bound({0, 0, 9}, {20, 0, 9}),
                                                     load("Concrete beam", "12 x 24 in"), level, StructuralType::Beam);
  });
  const double x = cover + d / 2, y = 0.5 - x, low = 7 + x, high = 9 - x, near = 0.01;
  // The thickness of the stirrups. expectWithin reads it by reference, so setting it to 0.0625
  // later changes what the same call expects.
  double thick = d;
  Ref<Rebar> stirrups;
  const Ref<Rebar> bars = changed([&] {
    stirrups = newBars(beam, {1, 0, 0}, {{x, y, high}, {x, -y, high}, {x, -y, low}, {x, y, low}},
                       RebarStyle::StirrupTie);
    stirrups->SetLayoutAsMaximumSpacing(1, 20 - 2 * x, true, true, true);
    // From centreline to centreline, a bar that touches a stirrup is half of each away, d in all.
    // The extra 0.01 leaves the bars just short of touching, and the checks below expect that gap
    // to be closed.
    const double inside = y - d - near, above = low + d + near;
    const Ref<Rebar> made = newBars(beam, {0, 1, 0}, {{cover, -inside, above}, {20 - cover, -inside, above}});
    made->SetLayoutAsFixedNumber(3, 2 * inside, true, true, true);
    return made;
  });
  const auto expectWithin = [&](double width, double bottom) {
    const eng::geo::Extent around = bars->native().getExtent();
    // The outside of the bars must meet the inside of the stirrups, cover plus thickness in from
    // the face. A gap still left at 0.01 would fail the 1e-6. Along x the bars stay a cover away
    // from the beam's ends.
    EXPECT_NEAR(around.max.y, width / 2 - cover - thick, 1e-6);
    EXPECT_NEAR(around.min.y, -width / 2 + cover + thick, 1e-6);
    EXPECT_NEAR(around.min.z, bottom + cover + thick, 1e-6);
    EXPECT_NEAR(around.min.x, cover, 1e-6);
    EXPECT_NEAR(around.max.x, 20 - cover, 1e-6);
  };
  expectWithin(1, 7);
  changed([&] { beam->set_Symbol(load("Concrete beam", "16 x 32 in")); });
  expectWithin(16 / 12.0, 9 - 32 / 12.0);
  changed([&] {  // thicker stirrups take more room
    thick = 0.0625;
    // A copy of the type is made thicker and given to the stirrups alone, because the bars inside
    // use the old type and must keep their size.
    const auto type = as<RebarBarType>(bar->Duplicate("Thicker"));
    type->set_BarDiameter(thick);
    stirrups->set_BarType(type);
  });
  expectWithin(16 / 12.0, 9 - 32 / 12.0);
}

// One end of a wall is drawn elsewhere: what lies in it turns along, what is held at that end follows it.
TEST_F(ReinforcedModel, TurnsWithItsHost) {
  const Ref<Wall> wall = changed([&] { return newConcreteWall({}, {20, 0, 0}); });
  const double y = 0.375 - cover - d / 2;
  const Ref<Rebar> us = changed([&] { return newUs(wall); });
  const Ref<Rebar> loose = changed([&] {
    return newBars(wall, {0, 0, 1}, {{5, y, 3}, {8, y, 3}});
  });  // held at one face
  const Ref<AreaReinforcement> area = changed([&] {
    const auto outline = loopOf({{2, 0.375, 2}, {18, 0.375, 2}, {18, 0.375, 18}, {2, 0.375, 18}});
    return document->get_Create()->NewAreaReinforcement(wall, outline, {0, 0, 1});
  });
  ASSERT_TRUE(area);
  const int rows = area->get_NumBarDescriptions(), count = area->get_BarDescription(0)->get_Count();
  const auto redraw = [&](const XYZ& from, const XYZ& to) {
    changed([&] { as<LocationCurve>(wall->get_Location())->set_Curve(Line::get_Bound(from, to)); });
  };
  // from is the start of the wall's line and way the unit vector along it, so the loose bar must
  // begin 5 along and 3 up from wherever the wall starts. The length of a U does not depend on
  // that of the wall, and its normal may point either way.
  const auto expect = [&](const char* what, const XYZ& from, const XYZ& way, int quantity) {
    SCOPED_TRACE(what);
    EXPECT_EQ(us->get_Quantity(), quantity);
    EXPECT_NEAR(lengthOf(us), 39.791482, 1e-6);
    EXPECT_FALSE(static_cast<const eng::Rebar&>(us->native()).sticksOut);
    EXPECT_NEAR(std::abs(us->get_Normal().DotProduct(way)), 1, 1e-9);
    const XYZ at = loose->GetCenterlineCurves(false)[0]->get_EndPoint(0);
    EXPECT_NEAR((at - from).DotProduct(way), 5, 1e-6);
    EXPECT_NEAR(at.get_Z(), from.get_Z() + 3, 1e-9);
  };
  // 18 and 24 make a line of 30 (a 3-4-5 triangle) with the direction (0.6, 0.8). The wall turns
  // and grows by 10 at once, which brings the U's from 21 to 31.
  redraw({}, {18, 24, 0});
  expect("its end elsewhere", {}, {0.6, 0.8, 0}, 31);
  // The area keeps its rows and bars although the wall is longer: its outline stopped at 18, short
  // of the end that moved.
  EXPECT_EQ(area->get_NumBarDescriptions(), rows);
  EXPECT_EQ(area->get_BarDescription(0)->get_Count(), count);
  redraw({500, 7, 0}, {500, 27, 0});
  expect("all of it elsewhere", {500, 7, 0}, {0, 1, 0}, 21);
  redraw({503, 7, 0}, {503, 27, 0});
  expect("aside", {503, 7, 0}, {0, 1, 0}, 21);
}

TEST_F(ReinforcedModel, CountsAndMeasures) {
  const Ref<Wall> wall = changed([&] { return newConcreteWall({}, {20, 0, 0}); });
  const Ref<Rebar> us = changed([&] { return newUs(wall); });
  EXPECT_EQ(us->get_Parameter(REBAR_ELEM_QUANTITY_OF_BARS)->AsInteger(), 21);
  EXPECT_NEAR(valueOf(us, REBAR_ELEM_LENGTH), 39.791482, 1e-6);
  EXPECT_NEAR(valueOf(us, REBAR_ELEM_TOTAL_LENGTH), 21 * 39.791482, 1e-4);
  EXPECT_NEAR(valueOf(us, HOST_VOLUME_COMPUTED), 21 * 39.791482 * std::acos(-1) * d * d / 4, 1e-5);
  // From the middle of the first bar to that of the last it is 20 less two covers and one
  // diameter, split into 20 spaces for 21 bars.
  EXPECT_NEAR(valueOf(us, REBAR_ELEM_BAR_SPACING), (20 - 2 * cover - d) / 20, 1e-9);
}

TEST_F(ReinforcedModel, HasMatsUpToTheEdgesOfItsSlabs) {
  const auto [wall, mat] = changed([&] {
    // The wall's line lies on the slab's edge at x = 20. Moving the wall is expected to take that
    // edge along, and the mat with it.
    const auto made = newConcreteWall({20, 0, 0}, {20, 10, 0});
    const auto edges = loopOf({{0, 0, 0}, {20, 0, 0}, {20, 10, 0}, {0, 10, 0}});
    const auto slab = document->get_Create()->NewFloor(edges, nullptr, level, true);
    return std::pair(made, document->get_Create()->NewAreaReinforcement(slab, edges, {1, 0, 0}));
  });
  // The slab is 10 wide and between 17 and 24 long here, so the longest bars are those along x.
  // They end a cover short of both edges.
  const auto expectLongest = [&](double length) {
    double longest = 0;
    for (int i = 0; i < mat->get_NumBarDescriptions(); ++i)
      longest = std::max(longest, mat->get_BarDescription(i)->get_Length());
    EXPECT_NEAR(longest, length - 2 * cover, 1e-6);
  };
  const auto move = [&](double by) {
    changed([&] { ElementTransformUtils::MoveElement(document, wall->get_Id(), {by, 0, 0}); });
  };
  expectLongest(20);
  move(4);
  expectLongest(24);
  // Takes back the last move, so the following ones count from 20 again: 20 - 3 = 17, then 17 + 5
  // = 22.
  document->native().undo();
  expectLongest(20);
  move(-3);
  expectLongest(17);
  move(5);
  expectLongest(22);
}

// Between two others, at their sides or in corners, drawn along its line or from face to face.
TEST_F(ReinforcedModel, HasMeshesOverWholeWalls) {
  double y = 0;
  for (const bool isCorner : {false, true})
    for (const double off : {0.0, 0.375}) {
      SCOPED_TRACE(std::to_string(isCorner) + ", " + std::to_string(off));
      // The rounds share one document, and their walls reach 10 to either side of y, so 40 apart
      // they do not meet.
      y += 40;
      const auto [far, mesh] = changed([&] {
        const auto across = [&](double x) {
          return newConcreteWall({x, isCorner ? y : y - 10, 0}, {x, y + 10, 0}, 10);
        };
        across(0);
        const auto made = across(20), wall = newConcreteWall({0, y, 0}, {20, y, 0}, 10);
        const auto outline = loopOf({{off, y, 0}, {20 - off, y, 0}, {20 - off, y, 10}, {off, y, 10}});
        return std::pair(made, document->get_Create()->NewAreaReinforcement(wall, outline, {1, 0, 0}));
      });
      const auto longest = [&] {
        double length = 0;
        for (int i = 0; i < mesh->get_NumBarDescriptions(); ++i)
          length = std::max(length, mesh->get_BarDescription(i)->get_Length());
        return length;
      };
      const double first = longest();
      // The lines are 20 apart and half a wall, 0.375, goes off at both ends: 20 - 0.75 = 19.25,
      // whether the outline was drawn to the lines or to the faces. In corners about a cover at
      // either end is left open.
      EXPECT_NEAR(first, 19.25, isCorner ? 2.1 * cover : 1e-6);
      const int uprights = mesh->get_BarDescription(mesh->get_NumBarDescriptions() - 1)->get_Count();
      for (const double by : {3.0, -5.0}) {
        // Read again in each round, as the second move starts from the first: +3, then -5, which
        // leaves the wall 2 shorter. That is why two uprights are gone from the last row.
        const double before = longest();
        changed([&] { ElementTransformUtils::MoveElement(document, far->get_Id(), {by, 0, 0}); });
        EXPECT_NEAR(longest(), before + by, 1e-6);
      }
      EXPECT_EQ(mesh->get_BarDescription(mesh->get_NumBarDescriptions() - 1)->get_Count(), uprights - 2);
    }
}

// A path along one side of a slab: bars square to it, every second one of another kind.
TEST_F(ReinforcedModel, HasBarsAlongPaths) {
  const Ref<Floor> slab = changed([&] { return newSlab(); });
  const auto path = New<CurveArray>();
  path->Append(Line::get_Bound({0, 0, 0}, {30, 0, 0}));
  const Ref<PathReinforcement> bars = changed(
      [&] { return document->get_Create()->NewPathReinforcement(slab, path, false); });
  ASSERT_TRUE(bars);
  EXPECT_EQ(bars->get_Curves()->get_Size(), 1);
  ASSERT_EQ(bars->get_NumBarDescriptions(), 1);
  const int count = bars->get_BarDescription(0)->get_Count();
  changed([&] {
    bars->get_Parameter(PATH_REIN_LENGTH_1)->Set(5.0);
    bars->get_Parameter(PATH_REIN_SPACING)->Set(0.5);
  });
  EXPECT_NEAR(bars->get_BarDescription(0)->get_Length(), 5, 0.2);
  EXPECT_GT(bars->get_BarDescription(0)->get_Count(), count);
  changed([&] {
    bars->get_Parameter(PATH_REIN_ALTERNATING)->Set(1);
    bars->get_Parameter(PATH_REIN_LENGTH_2)->Set(3.0);
  });
  // Must hold before the next lines, as get_BarDescription(1) throws when there is no second row.
  ASSERT_EQ(bars->get_NumBarDescriptions(), 2);
  EXPECT_NEAR(bars->get_BarDescription(1)->get_Length(), 3, 0.2);
  // Bars of the two kinds take turns, so an odd number leaves one over: 7 would be 4 and 3.
  EXPECT_LE(std::abs(bars->get_BarDescription(0)->get_Count() - bars->get_BarDescription(1)->get_Count()), 1);
}

// One of them lies along the moved edge, one ends at it, one goes around its corner, and one keeps away from it.
TEST_F(ReinforcedModel, HasPathsUpToTheEdgesOfItsSlabs) {
  std::vector<Ref<PathReinforcement>> paths;
  const auto wall = changed([&] {
    const auto made = newConcreteWall({20, 0, 0}, {20, 10, 0});
    const auto slab = document->get_Create()->NewFloor(loopOf({{0, 0, 0}, {20, 0, 0}, {20, 10, 0}, {0, 10, 0}}),
                                                       nullptr, level, true);
    // The order matters, since wanted below lists the same paths by index. The last one ends at x
    // = 16, so the edge stays beyond it even at 17.
    const std::vector<XYZ> drawn[]{{{20, 0, 0}, {20, 10, 0}},
                                   {{0, 0, 0}, {20, 0, 0}},
                                   {{20, 2, 0}, {20, 10, 0}, {5, 10, 0}},
                                   {{2, 5, 0}, {16, 5, 0}}};
    for (const auto& corners : drawn) {
      const auto path = New<CurveArray>();
      for (std::size_t i = 1; i < corners.size(); ++i) path->Append(Line::get_Bound(corners[i - 1], corners[i]));
      paths.push_back(document->get_Create()->NewPathReinforcement(slab, path, false));
    }
    return made;
  });
  const auto expect = [&](double x) {
    const std::vector<XYZ> wanted[]{
        {{x, 0, 0}, {x, 10, 0}}, {{0, 0, 0}, {x, 0, 0}}, {{x, 2, 0}, {x, 10, 0}, {5, 10, 0}}, {{2, 5, 0}, {16, 5, 0}}};
    for (std::size_t i = 0; i < paths.size(); ++i) {
      std::size_t at = 0;
      for (const eng::CurveElem* c : eng::Sketch::of(paths[i]->native()).getCurves()) {
        // at walks along the corners: a line must start at one and end at the next, where the
        // following line starts. So the sketch has to give its curves in the order and direction
        // in which they were drawn.
        EXPECT_TRUE(near(c->curve->from(), eng::geo::toVec(wanted[i][at]), 1e-6)) << x << ", path " << i;
        EXPECT_TRUE(near(c->curve->to(), eng::geo::toVec(wanted[i][++at]), 1e-6)) << x << ", path " << i;
      }
    }
  };
  const auto move = [&](double by) {
    changed([&] { ElementTransformUtils::MoveElement(document, wall->get_Id(), {by, 0, 0}); });
  };
  expect(20);
  move(4);
  expect(24);
  document->native().undo();
  expect(20);
  move(-3);
  expect(17);
  move(5);
  expect(22);
}

// For the other half of a house: beside an edge and around a corner, in a slab and in a wall. In a group that stands
// twice, what happens to one place leaves the other one alone.
TEST_F(ReinforcedModel, HasBarsAlongPathsInAMirrorAsTheyWere) {
  const auto [slab, wall] = changed([&] { return std::pair(newSlab(), newConcreteWall({0, 40, 0}, {20, 40, 0})); });
  const auto along = [&](const Ref<Element>& host, const std::vector<XYZ>& corners, bool flip) {
    const auto path = New<CurveArray>();
    for (std::size_t i = 1; i < corners.size(); ++i) path->Append(Line::get_Bound(corners[i - 1], corners[i]));
    return document->get_Create()->NewPathReinforcement(host, path, flip);
  };
  const auto made = changed([&, slab = slab, wall = wall] {
    return std::vector{along(slab, {{0, 0, 0}, {30, 0, 0}}, false), along(slab, {{3, 20, 0}, {3, 4, 0}}, true),
                       along(slab, {{2, 18, 0}, {28, 18, 0}, {28, 2, 0}}, true),
                       along(wall, {{2, 40, 9}, {18, 40, 9}}, false)};
  });
  const auto barsOf = [](const Ref<PathReinforcement>& e) {  // where they lie, and how long they are all together
    const auto& region = static_cast<const eng::ReinforcementRegion&>(e->native());
    const eng::geo::Extent box = region.getExtent();
    // Count, total length, then the box in x and y. Heights are left out, as the mirrors used here
    // stand upright and do not change them.
    return std::array{double(region.getCount()), region.getTotalLength(), box.min.x, box.max.x, box.min.y, box.max.y};
  };
  std::vector<std::array<double, 6>> before;
  for (const auto& e : made) {
    before.push_back(barsOf(e));
    EXPECT_GT(before.back()[0], 10);
  }
  const auto expectMirrored = [&](const std::vector<Ref<PathReinforcement>>& all, double twice) {
    for (std::size_t i = 0; i < before.size(); ++i) {
      const auto &was = before[i], now = barsOf(all[i]);
      // A mirror at x = c takes x to 2c - x, and twice is that 2c. Lowest and highest change
      // places: with the plane at 40, a box from 0 to 30 becomes one from 80 - 30 = 50 to 80 - 0 =
      // 80.
      const std::array wanted{was[0], was[1], twice - was[3], twice - was[2], was[4], was[5]};
      for (std::size_t k = 0; k < now.size(); ++k) EXPECT_NEAR(now[k], wanted[k], 1e-6) << "path " << i << ", " << k;
    }
  };
  const std::vector both{slab->get_Id(), wall->get_Id()};
  changed([&] { ElementTransformUtils::MirrorElements(document, both, New<Plane>(XYZ(1, 0, 0), XYZ(40, 0, 0))); });
  expectMirrored(made, 80);
  // The same mirror again puts everything back, so before is valid once more for the group.
  changed([&] { ElementTransformUtils::MirrorElements(document, both, New<Plane>(XYZ(1, 0, 0), XYZ(40, 0, 0))); });

  const auto [group, second] = changed([&, slab = slab, wall = wall] {
    const auto members = New<ElementSet>();
    for (const Ref<Element>& e : std::vector<Ref<Element>>{slab, wall, made[0], made[1], made[2], made[3]})
      members->Insert(e);
    const auto group = document->get_Create()->NewGroup(members);
    const XYZ at = as<LocationPoint>(group->get_Location())->get_Point();
    return std::pair(group, document->get_Create()->PlaceGroup(at + XYZ(200, 0, 0), group->get_GroupType()));
  });
  changed([&, second = second] {
    // The second group stood 200 further along x, so a point is at x + 200, and the mirror at 200
    // takes it to 400 - (x + 200) = 200 - x. That is why the last check passes 200 for twice.
    ElementTransformUtils::MirrorElement(document, second->get_Id(), New<Plane>(XYZ(1, 0, 0), XYZ(200, 0, 0)));
  });
  for (std::size_t i = 0; i < made.size(); ++i) {
    const auto now = barsOf(made[i]);
    for (std::size_t k = 0; k < now.size(); ++k) EXPECT_NEAR(now[k], before[i][k], 1e-6) << "path " << i << ", " << k;
  }
  std::vector<Ref<PathReinforcement>> there;
  for (const Ref<Element>& e : second->get_Members())
    if (const auto path = as<PathReinforcement>(e)) there.push_back(path);
  // expectMirrored pairs the paths by index, so there must be as many, listed in the order of
  // made.
  ASSERT_EQ(there.size(), made.size());
  expectMirrored(there, 200);
}

TEST_F(ReinforcedModel, IsDrawnWithDotsAndLines) {
  const Ref<Wall> wall = changed([&] { return newConcreteWall({}, {20, 0, 0}); });
  const double y = 0.375 - cover - d / 2;
  const Ref<Rebar> upright = changed([&] {
    const Ref<Rebar> bars = newBars(wall, {1, 0, 0}, {{1, y, cover}, {1, y, 20 - cover}});
    // 18 long at a spacing of at most 1: 18 spaces and 19 bars, from x = 1 to 19. Both 19s below
    // come from this.
    bars->SetLayoutAsMaximumSpacing(1, 18, true, true, true);
    return bars;
  });
  const Ref<ViewPlan> plan = first<ViewPlan>();
  const auto lookAt = [&](const Ref<View>& view) {  // dots, and lines of bars
    std::pair<int, int> seen;
    const eng::Drawing notes = eng::takeScene(static_cast<const eng::DBView&>(view->native())).notes;
    for (const eng::Drawing::Item& item : notes.items) {
      // An item holds a range, so last - first is the number of dots it stands for.
      if (item.kind == eng::Drawing::Kind::Area) seen.first += item.last - item.first;
      if (item.kind == eng::Drawing::Kind::Lines) seen.second += item.last - item.first;
    }
    return seen;
  };
  EXPECT_EQ(lookAt(plan).first, 19);
  const auto box = New<BoundingBoxXYZ>();  // looks at the wall from the front
  // x stays along the wall, y points up and z towards the viewer. The box is 12 deep behind an
  // origin at y = -5, so it reaches y = 7 and has the wall in it.
  const auto ahead = New<Transform>();
  ahead->set_BasisY({0, 0, 1});
  ahead->set_BasisZ({0, -1, 0});
  ahead->set_Origin({0, -5, 0});
  box->set_Transform(ahead);
  box->set_Min({-3, -2, -12});
  box->set_Max({23, 23, 0});
  const Ref<ViewSection> section = changed([&] { return document->get_Create()->NewViewSection(box); });
  const int hidden = lookAt(section).second;
  changed([&] { upright->SetUnobscuredInView(section, true); });
  EXPECT_TRUE(upright->IsUnobscuredInView(section));
  EXPECT_EQ(lookAt(section).second, hidden + 19);
}

TEST_F(ReinforcedModel, IsWrittenAsIfc) {
  const Ref<Wall> wall = changed([&] { return newConcreteWall({}, {20, 0, 0}); });
  const Ref<Rebar> us = changed([&] { return newUs(wall); });
  changed([&] {
    const Ref<Floor> slab = newSlab();
    document->get_Create()->NewAreaReinforcement(slab, loopOf({{0, 0, 0}, {30, 0, 0}, {30, 20, 0}, {0, 20, 0}}),
                                                 {1, 0, 0});
  });
  // The process id keeps runs side by side from writing into one another's folder.
  const std::string folder = testing::TempDir() + "bars" + std::to_string(getpid());
  std::filesystem::create_directory(folder);
  const auto options = New<IFCExportOptions>();
  options->set_ExportBaseQuantities(true);
  EXPECT_TRUE(document->Export(folder, "bars", options));
  const WrittenIfc file = WrittenIfc::read(folder + "/bars.ifc");
  std::filesystem::remove_all(folder);
  EXPECT_TRUE(file.isValid);
  // A set goes out as one bar with a count and not as 21 of them: one for the U's and two for the
  // mat in the slab.
  EXPECT_EQ(file.count.at("IFCREINFORCINGBAR"), 3);
  EXPECT_EQ(file.count.at("IFCSWEPTDISKSOLID"), 3);
  const std::vector<WrittenIfc::Product> bars = file.all("IFCREINFORCINGBAR");
  // The sets are told apart by volume, which is compared in cubic metres: cubic feet times 0.3048
  // cubed.
  const auto same = [&](const WrittenIfc::Product& p) {
    return std::abs(p.volume - valueOf(us, HOST_VOLUME_COMPUTED) * std::pow(0.3048, 3)) < 1e-6;
  };
  const auto found = std::find_if(bars.begin(), bars.end(), same);
  ASSERT_NE(found, bars.end());
  const auto& rebar = static_cast<const eng::Rebar&>(us->native());
  const eng::geo::Extent box = rebar.getExtent();
  // The extent goes round the outside of the bars, while the figures from the file are compared
  // with the centreline, half a bar further in.
  EXPECT_NEAR(found->low[0], (box.min.x + d / 2) * 0.3048, 1e-5);
  EXPECT_NEAR(found->high[0], (box.max.x - d / 2) * 0.3048, 1e-5);
  EXPECT_NEAR(found->low[2], (box.min.z + d / 2) * 0.3048, 1e-5);
  EXPECT_GT(rebar.getQuantity(), 1);
  EXPECT_NEAR(std::stod(found->properties.at("BaseQuantities.Count")), rebar.getQuantity(), 1e-3);
  EXPECT_NEAR(std::stod(found->properties.at("BaseQuantities.Length")), rebar.getTotalLength() * 0.3048, 1e-3);
}

}  // namespace
}  // namespace Vantrel::Tarsil::DB::Structure
