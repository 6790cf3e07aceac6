// Fill and line patterns.
#include "interface/DB/patterns/Patterns.h"
#include <cmath>
#include "engine/drawing/draw.h"
#include "engine/views/takeScene.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/materials/Material.h"
#include "interface/DB/materials/Materials.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

using Patterns = TestModel;

// Two grids at right angles, 0.5 and 2 apart. The tests below work out their numbers from these,
// so changing them changes what is expected there.
static Ref<FillPattern> hatch(const String& name, FillPatternTarget target = FillPatternTarget::Drafting) {
  return New<FillPattern>(name, target, FillPatternHostOrientation::ToView, 0, 0.5, 2);
}

TEST_F(Patterns, AreMeasured) {
  const Ref<FillPattern> pattern = hatch("Brick");
  EXPECT_EQ(pattern->get_GridCount(), 2);
  // 1 / 0.5 + 1 / 2 = 2.5. Undashed lines are drawn along their whole length, so the length per
  // area is the same number, while there are no strokes to count.
  EXPECT_EQ(pattern->get_LinesPerLength(), 2.5);
  EXPECT_EQ(pattern->get_LengthPerArea(), 2.5);
  EXPECT_EQ(pattern->get_StrokesPerArea(), 0);
  const Ref<FillGrid> grid = pattern->GetFillGrid(0);
  grid->SetSegments({3, 1, 0, 4});
  EXPECT_EQ(grid->CalculateLengthPerArea(), 2 * 3 / 8.0);
  EXPECT_EQ(grid->CalculateStrokesPerArea(), 2 * 2 / 8.0);
  EXPECT_TRUE(pattern->GetFillGrid(0)->GetSegments().empty()) << "that was a copy";
  // There is no dot to expand yet, since the segments were set on the copy and not given back.
  EXPECT_FALSE(pattern->ExpandDots());
  pattern->SetFillGrid(0, grid);
  EXPECT_TRUE(pattern->GetFillGrids()[0]->IsEqual(grid));
  EXPECT_TRUE(pattern->ExpandDots());
  const std::vector<double> drawn = pattern->GetFillGrid(0)->GetSegments();
  // The dot has become a dash, and the space behind it has shrunk by as much.
  EXPECT_GT(drawn[2], 0);
  EXPECT_DOUBLE_EQ(drawn[2] + drawn[3], 4);
  // Same name and same spacings, but the dashes of the first grid tell the two apart.
  EXPECT_FALSE(pattern->IsEqual(hatch("Brick")));
  EXPECT_TRUE(New<FillPattern>(pattern)->IsEqual(pattern));
  EXPECT_TRUE(
      New<FillPattern>("Full", FillPatternTarget::Model, FillPatternHostOrientation::ToHost)->get_IsSolidFill());
}

TEST_F(Patterns, TellTheClosestLine) {
  // With the origin moved to x = 1 the lines stand at x = 1, -1, -3 and so on, numbered 0, 1, 2.
  const Ref<FillGrid> grid = New<FillGrid>(std::acos(-1) / 2, 2);  // upright lines, the next one to the left
  grid->set_Origin({1, 0});
  UV nearest;
  EXPECT_EQ(grid->GetPointLineZone({-3.5, 7}, nearest), 2);
  EXPECT_TRUE(nearest.IsAlmostEqualTo({-3, 7}));
  EXPECT_EQ(grid->GetPointLineZone({1.9, 0}), 0);
  EXPECT_TRUE((grid->GetHatchingDirection() - UV(-1, 0)).IsZeroLength());
  EXPECT_TRUE((grid->GetSegmentDirection() - UV(0, 1)).IsZeroLength());
}

TEST_F(Patterns, StandInDocumentsUnderNamesOfTheirOwn) {
  changed([&] {
    const Ref<FillPatternElement> brick = FillPatternElement::Create(document, hatch("Brick"));
    const Ref<FillPatternElement> model = FillPatternElement::Create(document,
                                                                     hatch("Brick", FillPatternTarget::Model));
    EXPECT_THROW(FillPatternElement::Create(document, hatch("Brick")), ArgumentException);
    // Gives an invalid id when nothing is found, so that the checks below need not look into a
    // null reference.
    const auto find = [&](FillPatternTarget target, const char* name) {
      const auto found = FillPatternElement::GetFillPatternElementByName(document, target, name);
      return found ? found->get_Id() : ElementId();
    };
    EXPECT_EQ(find(FillPatternTarget::Drafting, "Brick"), brick->get_Id());
    EXPECT_EQ(find(FillPatternTarget::Model, "Brick"), model->get_Id());
    // Renaming the element renames the pattern inside it and frees the old name for drafting.
    brick->set_Name("Stone");
    EXPECT_EQ(brick->GetFillPattern()->get_Name(), String("Stone"));
    EXPECT_EQ(find(FillPatternTarget::Drafting, "Brick"), ElementId());
    // hatch makes a drafting pattern unless told otherwise, so this would change both name and
    // target and meet the renamed brick.
    EXPECT_THROW(model->SetFillPattern(hatch("Stone")), ArgumentException) << "it would be the second for drafting";
    EXPECT_EQ(model->GetFillPattern()->get_Target(), FillPatternTarget::Model);

    const Ref<LinePattern> dashed = New<LinePattern>("Dashed");
    dashed->SetSegments({New<LinePatternSegment>(LinePatternSegmentType::Dash, 0.1),
                         New<LinePatternSegment>(LinePatternSegmentType::Space, 0.05)});
    const Ref<LinePatternElement> line = LinePatternElement::Create(document, dashed);
    // Emptied after Create: the element must still have both segments, since it keeps a pattern of
    // its own.
    dashed->SetSegments({});
    EXPECT_EQ(LinePatternElement::GetLinePattern(document, line->get_Id())->GetSegments()[1]->get_Length(), 0.05);
    EXPECT_EQ(LinePatternElement::GetLinePatternElementByName(document, "Dashed")->get_Id(), line->get_Id());
    EXPECT_TRUE(
        LinePatternElement::GetLinePattern(document, LinePatternElement::GetSolidPatternId())->GetSegments().empty());
    // The level is an element of this document but holds no line pattern.
    EXPECT_THROW(LinePatternElement::GetLinePattern(document, level->get_Id()), ArgumentException);
  });
}

// Each case does one forbidden thing and names the parameter that the exception must blame.
TEST_F(Patterns, RefuseWhatCannotBeDrawn) {
  // The second reference, none, stays null.
  const Ref<FillGrid> grid = New<FillGrid>(), none;
  const struct {
    const char* param;
    std::function<void()> run;
  } cases[] = {
      {"sourceGrid", [&] { FillGrid copy(none); }},
      {"spacing", [&] { FillGrid endless(0, INFINITY); }},
      {"segArr",
       [&] {
         grid->SetSegments({1, -1});
       }},
      {"segArr",
       [&] {
         // Zeros alone make a repeat without length.
         grid->SetSegments({0, 0});
       }},
      {"offset", [&] { grid->set_Offset(NAN); }},
      {"gridIdx", [&] { hatch("x")->GetFillGrid(2); }},
      {"gridIdx", [&] { hatch("x")->SetFillGrid(-1, grid); }},
      {"target", [&] { hatch("x")->set_Target(FillPatternTarget(3)); }},
      {"fillGrids",
       [&] {
         hatch("x")->SetFillGrids({grid, nullptr});
       }},
      {"length", [&] { LinePatternSegment back(LinePatternSegmentType::Dash, -1); }},
      {"type", [&] { LinePatternSegment odd(LinePatternSegmentType(9), 1); }},
  };
  for (const auto& c : cases) EXPECT_EQ(thrownBy<ArgumentException>(c.run).get_ParamName(), c.param);
}

// Insulation lies along its wall, whichever way that runs; other hatches go on from wall to wall.
TEST_F(Patterns, FollowTheirWallsOrTheView) {
  const double turn = eng::geo::kPi / 6;
  const Ref<Material> wool = changed([&] {
    const Ref<Material> made = document->get_Settings()->get_Materials()->AddOther("Wool");
    const auto type = document->native().add<eng::WallType>();
    type->name = "Wool";
    type->layers = {{0.5, made->get_Id()}};
    // The third wall runs along the same direction as the second but the other way, half a turn
    // on. Its hatch has to come out at the same angle.
    for (const double angle : {0.0, turn, turn + eng::geo::kPi}) {
      // The starting points lie at y = 0, about 20.9 and about 146.6, which keeps the three walls
      // from touching.
      const XYZ from(500, 40 * angle, 0), way(20 * std::cos(angle), 20 * std::sin(angle), 0);
      document->get_Create()->NewWall(Line::get_Bound(from, from + way),
                                      as<WallType>(document->get_Element(type->id())), level, 10, 0, false, false);
    }
    return made;
  });
  const auto plan = changed([&] {
    auto& model = document->native();
    return model.at<eng::DBView>(eng::DBViewPlan::create(model, "Hatches", level->get_Id(), false)).id();
  });
  const auto anglesOf = [&](FillPatternHostOrientation orientation) {
    changed([&] {
      // The number of the orientation goes into the name, because this runs once for each
      // orientation in one document and a repeated name would be refused.
      const auto lines = New<FillPattern>("Along" + std::to_string(int(orientation)), FillPatternTarget::Drafting,
                                          orientation, 0.25, 0.01);
      wool->set_CutPattern(FillPatternElement::Create(document, lines));
    });
    // Whole thousandths can be compared exactly, and a multiset also keeps how often an angle
    // occurs.
    std::multiset<int> angles;  // thousandths
    const eng::Drawing drawing = eng::draw(eng::takeScene(document->native().at<eng::DBView>(plan)), 0);
    for (const auto& item : drawing.items)
      if (item.kind == eng::Drawing::Kind::Area)
        if (const eng::Fill& fill = drawing.fills[std::size_t(item.look)]; fill.hatch)
          angles.insert(int(std::lround(1000 * fill.hatch->getFillGrids()[0].angle)));
    return angles;
  };
  // 0.25 + pi / 6 is about 0.7736, so 774. The wall that is turned by half a turn more gives 774
  // as well.
  const int turned = int(std::lround(1000 * (0.25 + turn)));
  EXPECT_EQ(anglesOf(FillPatternHostOrientation::ToView), (std::multiset{250}));
  EXPECT_EQ(anglesOf(FillPatternHostOrientation::ToHost), (std::multiset{250, turned, turned}));
  EXPECT_EQ(anglesOf(FillPatternHostOrientation::AsText), (std::multiset{250, turned, turned}));
}
