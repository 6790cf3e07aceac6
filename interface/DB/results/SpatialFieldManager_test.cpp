// What a view keeps of analyses, and the colours that each place has on its drawing.
#include "engine/results/FieldData.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/testing/resultsModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::Exceptions;

namespace {

struct Results : ResultsModel {};

// Follows one manager through its life: values go in, bad input is turned away, ranges are read
// under changing measurements and units, and undo takes it all back. The checks build on each
// other, so moving one changes the numbers that later ones expect.
TEST_F(Results, AreKeptWithTheirMeasurementsAndUnits) {
  const Ref<View> view = newSection(-5, 20);
  const auto manager = changed([&] { return SpatialFieldManager::CreateSpatialFieldManager(view, 2); });
  EXPECT_EQ(SpatialFieldManager::GetSpatialFieldManager(view), manager);
  EXPECT_EQ(SpatialFieldManager::GetSpatialFieldManager(nullptr), nullptr);
  const auto face = southFaceOf(wall);
  const auto points = New<FieldDomainPointsByUV>(std::vector<UV>{{1, 1}, {2, 1}, {3, 1}});
  const int result = changed([&] {
    // A view holds one manager, so a second one for the same view is refused while the first stays
    // usable.
    thrownBy<InvalidOperationException>([&] { SpatialFieldManager::CreateSpatialFieldManager(view, 1); });
    const int place = manager->AddSpatialFieldPrimitive(face->get_Reference());
    const int r = manager->RegisterResult(New<AnalysisResultSchema>("Heat", "at noon"));
    // Each inner list belongs to one point and holds one number per measurement. So the first
    // measurement has 1, 3 and 2 over the three places, and the second has 10, 30 and 20.
    manager->UpdateSpatialFieldPrimitive(place, points, valuesOf({{1, 10}, {3, 30}, {2, 20}}), r);
    EXPECT_EQ(thrownBy<ArgumentNullException>([&] {
                manager->UpdateSpatialFieldPrimitive(place, points, nullptr);
              }).get_ParamName(),
              "fieldValues");
    // Null places keep the three from before, so two values cannot be matched to them.
    thrownBy<ArgumentsInconsistentException>([&] {
      manager->UpdateSpatialFieldPrimitive(place, nullptr, valuesOf({{1, 1}, {2, 2}}), r);
    });
    // The number of points is right here, but each has one value where the manager was made for
    // two measurements.
    thrownBy<ArgumentsInconsistentException>([&] {
      manager->UpdateSpatialFieldPrimitive(place, nullptr, valuesOf({{1}, {2}, {3}}), r);
    });
    // The number after the only one given out belongs to no primitive, and that is what the
    // exception reports.
    thrownBy<ArgumentOutOfRangeException>(
        [&] { manager->UpdateSpatialFieldPrimitive(place + 1, points, valuesOf({})); });
    return r;
  });
  // The refused updates have left the first values alone. With the first measurement current, 1, 3
  // and 2 give a range from 1 to 3.
  EXPECT_EQ(manager->GetMinimum(result, true), 1);
  EXPECT_EQ(manager->GetMaximum(result, true), 3);
  changed([&] { manager->set_CurrentMeasurement(1); });
  EXPECT_EQ(manager->GetMinimum(result, true), 10);
  EXPECT_EQ(manager->GetMaximum(result, true), 30);
  changed([&] {
    // Measurements count from 0, so with two of them 1 is the last that can be current.
    thrownBy<ArgumentOutOfRangeException>([&] { manager->set_CurrentMeasurement(2); });
    // Names and multipliers go in pairs, and one name without a multiplier is refused.
    thrownBy<ArgumentsInconsistentException>([&] { manager->SetUnits({"a"}, {}); });
    manager->SetUnits({"a", "b"}, {1, 100});
    manager->set_CurrentUnits(1);
  });
  // Not raw, so the multiplier of the current units applies: 30 * 100 = 3000.
  EXPECT_EQ(manager->GetMaximum(result, false), 3000);
  changed([&] {  // a schema's own units come first
    // What comes back is a copy. Units set on it do nothing to the manager until SetResultSchema
    // stores it.
    const auto schema = manager->GetResultSchema(result);
    schema->SetUnits({"c"}, {2});
    EXPECT_EQ(manager->GetMaximum(result, false), 3000) << "until it is stored";
    manager->SetResultSchema(result, schema);
  });
  // The schema has a single unit with the multiplier 2, and that is used although the manager's
  // current units are still its second: 30 * 2 = 60.
  EXPECT_EQ(manager->GetMaximum(result, false), 60);
  changed([&] { manager->set_UseRangeForAllMeasurements(true); });
  // The current measurement is still the second, whose least value is 10, but the range now spans
  // both measurements and so starts at 1.
  EXPECT_EQ(manager->GetMinimum(result, true), 1);

  // The values lie on a face of this wall and go with it. The result stays registered, yet without
  // values it has no maximum to give.
  changed([&] { document->Delete(wall); });
  thrownBy<InvalidOperationException>([&] { manager->GetMaximum(result, true); });
  EXPECT_EQ(manager->GetRegisteredResults(), std::vector{result});
  document->native().undo();
  // One undo brings back the wall and its values together.
  EXPECT_EQ(manager->GetMaximum(result, true), 30);
  while (SpatialFieldManager::GetSpatialFieldManager(view)) ASSERT_TRUE(document->native().undo());
  // The loop above has undone steps until the view has no manager, so the handle from before now
  // stands for nothing and throws.
  thrownBy<InvalidObjectException>([&] { manager->get_CurrentUnits(); });
}

TEST_F(Results, PlacesAndValuesAreCopies) {
  // The points are followed by lines in u and lines in v. The u lines come unsorted and with 1
  // twice; they are kept sorted and each once, as 1, 2, 3.
  const auto grid = New<FieldDomainPointsByUV>(std::vector<UV>{{0, 0}}, std::vector<double>{3, 1, 2, 1},
                                               std::vector<double>{});
  EXPECT_EQ(grid->native().uLines, (std::vector<double>{1, 2, 3}));
  const auto value = New<ValueAtPoint>(std::vector<double>{5, 6});
  EXPECT_EQ(thrownBy<ArgumentNullException>([&] {
              New<FieldValues>(std::vector<Ref<ValueAtPoint>>{value, nullptr});
            }).get_ParamName(),
            "valueAtPoint");
  // The values are copied here. The flags set on the point afterwards must not reach this copy,
  // which is checked below by its flags being empty.
  const auto values = New<FieldValues>(std::vector<Ref<ValueAtPoint>>{value});
  // Without a measurement the flag goes to all of them, here both.
  value->SetFlags(1);
  EXPECT_EQ(value->GetFlags(1), 1);
  value->ClearFlagsAt(1);
  // Packs both flags into one number: 1 for the first and 0 for the second give 1 * 2 + 0 = 2, so
  // a mix-up of the two would show as 1.
  EXPECT_EQ(value->GetFlags(0) * 2 + value->GetFlags(1), 2);
  thrownBy<ArgumentOutOfRangeException>([&] { value->GetFlags(2); });
  EXPECT_TRUE(values->native().flags.empty());
  // All points of one set need equally many measurements.
  thrownBy<ArgumentsInconsistentException>([&] { valuesOf({{1, 2}, {3}}); });
  // Made after the second flag was cleared, so it carries the flags as they are now, and it
  // outlives the disposal of its source.
  const auto copy = New<ValueAtPoint>(value);
  value->Dispose();
  EXPECT_EQ(copy->GetFlags(0), 1);
  thrownBy<InvalidObjectException>([&] { value->GetFlags(0); });
}

// From 0 at the left end of the wall to 20 at the right one.
TEST_F(Results, EachPixelHasTheColourOfItsValue) {
  // Values run along the wall as x does, so a pixel at x shows the colour for the value x. The
  // colours are chosen so that the expected ones can be worked out by hand.
  const Ref<View> view = newSection(-5, 20);
  const Ref<PlanarFace> face = southFaceOf(wall);
  const Ref<AnalysisDisplayStyle> style = changed([&] {
    const auto colors = New<AnalysisDisplayColorSettings>();
    colors->set_MinColor(New<Color>(0, 0, 0));
    colors->set_MaxColor(New<Color>(200, 100, 0));
    const auto made = AnalysisDisplayStyle::CreateAnalysisDisplayStyle(
        document, "Heat", New<AnalysisDisplayColoredSurfaceSettings>(), colors, nullptr);
    view->set_AnalysisDisplayStyleId(made->get_Id());
    const auto manager = SpatialFieldManager::CreateSpatialFieldManager(view, 1);
    // The four values go with the corners in the order that cornersOf gives them: the first and
    // last are at the left end with 0, the two between at the right end with 20.
    manager->UpdateSpatialFieldPrimitive(manager->AddSpatialFieldPrimitive(face->get_Reference()), cornersOf(face),
                                         valuesOf({{0}, {20}, {20}, {0}}));
    return made;
  });
  const auto expectColor = [&](double x, int red, int green, int blue) {
    // Red is in the lowest byte, then green, then blue. The tolerance of 4 leaves room for
    // rounding and for the width of a pixel.
    const std::uint32_t pixel = pixelAt(view, x, 5);
    EXPECT_NEAR(int(pixel & 255), red, 4) << x;
    EXPECT_NEAR(int(pixel >> 8 & 255), green, 4) << x;
    EXPECT_NEAR(int(pixel >> 16 & 255), blue, 4) << x;
  };
  // 10.1 of 20 is a share of 0.505, which gives red 200 * 0.505 = 101 and green 100 * 0.505 =
  // 50.5.
  expectColor(10.1, 101, 50, 0);
  expectColor(15.1, 151, 75, 0);
  // Left of the wall there is only paper.
  expectColor(-2, 255, 255, 255);
  // This wall stands before the coloured face from x = -1 to 8. It hides the colours at 4.3, and
  // those at 15.1 stay as they were.
  changed([&] { newWall({-1, -2, 0}, {8, -2, 0}); });
  expectColor(4.3, 255, 255, 255);
  expectColor(15.1, 151, 75, 0);

  changed([&] {  // three ranges from 0 to 20, each of one colour
    const auto colors = style->GetColorSettings();
    colors->set_MaxColor(New<Color>(255, 0, 0));
    colors->SetIntermediateColors({New<AnalysisDisplayColorEntry>(New<Color>(0, 255, 0))});
    colors->set_ColorSettingsType(AnalysisDisplayStyleColorSettingsType::SolidColorRanges);
    style->SetColorSettings(colors);
  });
  // Three colours split 0 to 20 at about 6.67 and 13.33. So 13.2 is still in the middle range and
  // 13.5 in the last, with no blending between them.
  expectColor(13.2, 0, 255, 0);
  expectColor(13.5, 255, 0, 0);
  changed([&] { view->get_Parameter(BuiltInParameter::VIEW_ANALYSIS_RESULTS_VISIBILITY)->Set(0); });
  expectColor(15.1, 255, 255, 255);
}

TEST_F(Results, StylesAreOfOneKind) {
  EXPECT_EQ(AnalysisDisplayStyle::GetElements(document).size(), 4u) << "a new project has one of each";
  const auto style = changed([&] {
    // The typed null picks the overload for vectors. The settings that decide the kind are
    // required, while those for colours and legend may be null, as the next call shows.
    thrownBy<ArgumentNullException>([&] {
      AnalysisDisplayStyle::CreateAnalysisDisplayStyle(document, "Wind", Ref<AnalysisDisplayVectorSettings>(), nullptr,
                                                       nullptr);
    });
    return AnalysisDisplayStyle::CreateAnalysisDisplayStyle(document, "Wind", New<AnalysisDisplayVectorSettings>(),
                                                            nullptr, nullptr);
  });
  EXPECT_TRUE(style->HasVectorSettings());
  EXPECT_FALSE(style->HasColoredSurfaceSettings() || style->HasMarkersAndTextSettings() || style->HasDiagramSettings());
  thrownBy<InvalidOperationException>([&] { style->GetDiagramSettings(); });
  EXPECT_EQ(AnalysisDisplayStyle::FindByName(document, "Wind"), style->get_Id());
  EXPECT_EQ(AnalysisDisplayStyle::FindByName(document, "Rain"), ElementId());
  // The style passed last is left out of the comparison, so a style may keep its own name. With
  // null there, the name counts as taken.
  EXPECT_TRUE(AnalysisDisplayStyle::IsNameUnique(document, "Wind", style));
  EXPECT_FALSE(AnalysisDisplayStyle::IsNameUnique(document, "Wind", nullptr));

  // A copy again: it differs from the style's settings once changed, until SetColorSettings stores
  // it.
  const auto colors = style->GetColorSettings();
  colors->set_MinColor(New<Color>(1, 2, 3));
  EXPECT_FALSE(style->GetColorSettings()->IsEqual(colors));
  EXPECT_FALSE(colors->IsEqual(nullptr));
  changed([&] { style->SetColorSettings(colors); });
  EXPECT_TRUE(style->GetColorSettings()->IsEqual(colors));
  const auto entry = [](double value) { return New<AnalysisDisplayColorEntry>(New<Color>(9, 9, 9), value); };
  // Values of the colours between must rise. Falling ones are refused, equal ones too as seen
  // below, and so are entries with a value mixed with entries without.
  EXPECT_FALSE(colors->AreIntermediateColorsValid({entry(2), entry(1)}));
  EXPECT_FALSE(colors->AreIntermediateColorsValid({entry(2), New<AnalysisDisplayColorEntry>(New<Color>(9, 9, 9))}));
  thrownBy<ArgumentException>([&] { colors->SetIntermediateColors({entry(2), entry(2)}); });
  thrownBy<ArgumentOutOfRangeException>([&] { New<AnalysisDisplayLegendSettings>()->set_NumberOfSteps(0); });
  // A schema throws when compared with null, unlike the colour settings above, which just say that
  // they are not equal.
  EXPECT_EQ(
      thrownBy<ArgumentNullException>([&] { New<AnalysisResultSchema>("", "")->IsEqual(nullptr); }).get_ParamName(),
      "other");

  const Ref<View> view = first<ViewPlan>();
  changed([&] {
    const auto parameter = view->get_Parameter(BuiltInParameter::VIEW_ANALYSIS_DISPLAY_STYLE);
    // An id of something other than a display style is answered with false, not with an exception.
    EXPECT_FALSE(parameter->Set(level->get_Id()));
    EXPECT_TRUE(parameter->Set(style->get_Id()));
  });
  EXPECT_EQ(view->get_AnalysisDisplayStyleId(), style->get_Id());
  // The view outlives its style and falls back to having none.
  changed([&] { document->Delete(style); });
  EXPECT_EQ(view->get_AnalysisDisplayStyleId(), ElementId());
}

}  // namespace
