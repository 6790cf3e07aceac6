// Fill and line patterns.
#include "interface/DB/patterns/Patterns.h"
#include <cmath>
#include "interface/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

using Patterns = TestModel;

static Ref<FillPattern> hatch(const String& name, FillPatternTarget target = FillPatternTarget::Drafting) {
  return New<FillPattern>(name, target, FillPatternHostOrientation::ToView, 0, 0.5, 2);
}

TEST_F(Patterns, AreMeasured) {
  const Ref<FillPattern> pattern = hatch("Brick");
  EXPECT_EQ(pattern->get_GridCount(), 2);
  EXPECT_EQ(pattern->get_LinesPerLength(), 2.5);
  EXPECT_EQ(pattern->get_LengthPerArea(), 2.5);
  EXPECT_EQ(pattern->get_StrokesPerArea(), 0);
  const Ref<FillGrid> grid = pattern->GetFillGrid(0);
  grid->SetSegments({3, 1, 0, 4});
  EXPECT_EQ(grid->CalculateLengthPerArea(), 2 * 3 / 8.0);
  EXPECT_EQ(grid->CalculateStrokesPerArea(), 2 * 2 / 8.0);
  EXPECT_TRUE(pattern->GetFillGrid(0)->GetSegments().empty()) << "that was a copy";
  EXPECT_FALSE(pattern->ExpandDots());
  pattern->SetFillGrid(0, grid);
  EXPECT_TRUE(pattern->GetFillGrids()[0]->IsEqual(grid));
  EXPECT_TRUE(pattern->ExpandDots());
  const std::vector<double> drawn = pattern->GetFillGrid(0)->GetSegments();
  EXPECT_GT(drawn[2], 0);
  EXPECT_DOUBLE_EQ(drawn[2] + drawn[3], 4);
  EXPECT_FALSE(pattern->IsEqual(hatch("Brick")));
  EXPECT_TRUE(New<FillPattern>(pattern)->IsEqual(pattern));
  EXPECT_TRUE(
      New<FillPattern>("Full", FillPatternTarget::Model, FillPatternHostOrientation::ToHost)->get_IsSolidFill());
}

TEST_F(Patterns, TellTheClosestLine) {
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
    const auto find = [&](FillPatternTarget target, const char* name) {
      const auto found = FillPatternElement::GetFillPatternElementByName(document, target, name);
      return found ? found->get_Id() : ElementId();
    };
    EXPECT_EQ(find(FillPatternTarget::Drafting, "Brick"), brick->get_Id());
    EXPECT_EQ(find(FillPatternTarget::Model, "Brick"), model->get_Id());
    brick->set_Name("Stone");
    EXPECT_EQ(brick->GetFillPattern()->get_Name(), String("Stone"));
    EXPECT_EQ(find(FillPatternTarget::Drafting, "Brick"), ElementId());
    EXPECT_THROW(model->SetFillPattern(hatch("Stone")), ArgumentException) << "it would be the second for drafting";
    EXPECT_EQ(model->GetFillPattern()->get_Target(), FillPatternTarget::Model);

    const Ref<LinePattern> dashed = New<LinePattern>("Dashed");
    dashed->SetSegments({New<LinePatternSegment>(LinePatternSegmentType::Dash, 0.1),
                         New<LinePatternSegment>(LinePatternSegmentType::Space, 0.05)});
    const Ref<LinePatternElement> line = LinePatternElement::Create(document, dashed);
    dashed->SetSegments({});
    EXPECT_EQ(LinePatternElement::GetLinePattern(document, line->get_Id())->GetSegments()[1]->get_Length(), 0.05);
    EXPECT_EQ(LinePatternElement::GetLinePatternElementByName(document, "Dashed")->get_Id(), line->get_Id());
    EXPECT_TRUE(
        LinePatternElement::GetLinePattern(document, LinePatternElement::GetSolidPatternId())->GetSegments().empty());
    EXPECT_THROW(LinePatternElement::GetLinePattern(document, level->get_Id()), ArgumentException);
  });
}

TEST_F(Patterns, RefuseWhatCannotBeDrawn) {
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
