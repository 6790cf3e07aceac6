#include "interface/DB/results/SpatialFieldManager.h"
#include "engine/drawing/draw.h"
#include "engine/drawing/paint.h"
#include "engine/results/SpatialFieldManager.h"
#include "engine/views/takeScene.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/results/AnalysisDisplayStyle.h"
#include "interface/DB/results/AnalysisResultSchema.h"
#include "interface/DB/results/FieldDomainPoints.h"
#include "interface/DB/results/FieldValues.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/solids/Solid.h"
#include "interface/DB/styles/Color.h"
#include "interface/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::DB::Analysis;
using namespace Vantrel::Tarsil::Exceptions;

namespace {

Ref<FieldValues> valuesOf(const std::vector<std::vector<double>>& all) {
  std::vector<Ref<ValueAtPoint>> values;
  for (const std::vector<double>& v : all) values.push_back(New<ValueAtPoint>(v));
  return New<FieldValues>(values);
}

struct Results : TestModel {
  Ref<Wall> wall = changed([&] {  // 20 long and 10 high, its outer side to the south
    return document->get_Create()->NewWall(Line::get_Bound({0, 0, 0}, {20, 0, 0}), wallType, level, 10, 0, true, false);
  });
  Ref<Face> southFaceOf(const Ref<Wall>& of) {
    const auto options = New<Options>();
    options->set_ComputeReferences(true);
    const auto solid = as<Solid>(of->get_Geometry(options)->get_Objects()->get_Item(0));
    for (const Ref<Face>& f : solid->get_Faces())
      if (const auto plane = as<PlanarFace>(f); plane && plane->get_Normal().IsAlmostEqualTo({0, -1, 0})) return plane;
    return nullptr;
  }
  Ref<View> newSection(double at, double depth) {  // looks north
    const eng::geo::BoundedSpace box{{{1, 0, 0}, {0, 0, 1}, {0, -1, 0}, {0, at, 0}}, {-5, -5, -depth}, {25, 15, 0}};
    return changed([&] {
      auto& model = document->native();
      return wrap<View>(model.find(eng::DBViewSection::create(model, box)));
    });
  }
  // Of the lower left corner, and so on, as seen from the south.
  std::vector<UV> corners(const Ref<Face>& face) {
    std::vector<UV> all;
    for (const XYZ& p : {XYZ(0, 0, 0), XYZ(20, 0, 0), XYZ(20, 0, 10), XYZ(0, 0, 10)})
      all.push_back(face->Project(face->Project(p) ? p : p)->get_UVPoint());
    return all;
  }
  std::uint32_t pixelAt(const Ref<View>& view, double x, double z) {
    const auto& v = static_cast<const eng::DBView&>(engineOf(view));
    const eng::Scene scene = eng::takeScene(v);
    constexpr double dots = 150;
    const eng::geo::Image image = eng::paint(eng::draw(scene, dots), dots);
    const eng::geo::Vec2 at = scene.look.onPaper(scene.look.see({x, 0, z})) * (12 * dots);
    return image.pixels[std::size_t(image.height - 1 - int(at.v)) * std::size_t(image.width) + std::size_t(at.u)] &
           0xFFFFFF;
  }
  const eng::Element& engineOf(const Ref<Element>& e) { return *document->native().find(e->get_Id()); }
};

TEST_F(Results, AreKeptWithTheirMeasurementsAndUnits) {
  const Ref<View> view = newSection(-5, 20);
  const auto manager = changed([&] { return SpatialFieldManager::CreateSpatialFieldManager(view, 2); });
  EXPECT_EQ(SpatialFieldManager::GetSpatialFieldManager(view), manager);
  EXPECT_EQ(SpatialFieldManager::GetSpatialFieldManager(nullptr), nullptr);
  const auto face = southFaceOf(wall);
  const auto points = New<FieldDomainPointsByUV>(std::vector<UV>{{1, 1}, {2, 1}, {3, 1}});
  const int result = changed([&] {
    thrownBy<InvalidOperationException>([&] { SpatialFieldManager::CreateSpatialFieldManager(view, 1); });
    const int place = manager->AddSpatialFieldPrimitive(face->get_Reference());
    const int r = manager->RegisterResult(New<AnalysisResultSchema>("Heat", "at noon"));
    manager->UpdateSpatialFieldPrimitive(place, points, valuesOf({{1, 10}, {3, 30}, {2, 20}}), r);
    EXPECT_EQ(thrownBy<ArgumentNullException>([&] {
                manager->UpdateSpatialFieldPrimitive(place, points, nullptr);
              }).get_ParamName(),
              "fieldValues");
    thrownBy<ArgumentsInconsistentException>([&] {
      manager->UpdateSpatialFieldPrimitive(place, nullptr, valuesOf({{1, 1}, {2, 2}}), r);
    });
    thrownBy<ArgumentsInconsistentException>([&] {
      manager->UpdateSpatialFieldPrimitive(place, nullptr, valuesOf({{1}, {2}, {3}}), r);
    });
    thrownBy<ArgumentOutOfRangeException>(
        [&] { manager->UpdateSpatialFieldPrimitive(place + 1, points, valuesOf({})); });
    return r;
  });
  EXPECT_EQ(manager->GetMinimum(result, true), 1);
  EXPECT_EQ(manager->GetMaximum(result, true), 3);
  changed([&] { manager->set_CurrentMeasurement(1); });
  EXPECT_EQ(manager->GetMinimum(result, true), 10);
  EXPECT_EQ(manager->GetMaximum(result, true), 30);
  changed([&] {
    thrownBy<ArgumentOutOfRangeException>([&] { manager->set_CurrentMeasurement(2); });
    thrownBy<ArgumentsInconsistentException>([&] { manager->SetUnits({"a"}, {}); });
    manager->SetUnits({"a", "b"}, {1, 100});
    manager->set_CurrentUnits(1);
  });
  EXPECT_EQ(manager->GetMaximum(result, false), 3000);
  changed([&] {  // a schema's own units come first
    const auto schema = manager->GetResultSchema(result);
    schema->SetUnits({"c"}, {2});
    EXPECT_EQ(manager->GetMaximum(result, false), 3000) << "until it is stored";
    manager->SetResultSchema(result, schema);
  });
  EXPECT_EQ(manager->GetMaximum(result, false), 60);
  changed([&] { manager->set_UseRangeForAllMeasurements(true); });
  EXPECT_EQ(manager->GetMinimum(result, true), 1);

  changed([&] { document->Delete(wall); });
  thrownBy<InvalidOperationException>([&] { manager->GetMaximum(result, true); });
  EXPECT_EQ(manager->GetRegisteredResults(), std::vector{result});
  document->native().undo();
  EXPECT_EQ(manager->GetMaximum(result, true), 30);
  while (SpatialFieldManager::GetSpatialFieldManager(view)) ASSERT_TRUE(document->native().undo());
  thrownBy<InvalidObjectException>([&] { manager->get_CurrentUnits(); });
}

TEST_F(Results, PlacesAndValuesAreCopies) {
  const auto grid = New<FieldDomainPointsByUV>(std::vector<UV>{{0, 0}}, std::vector<double>{3, 1, 2, 1},
                                               std::vector<double>{});
  EXPECT_EQ(grid->native().uLines, (std::vector<double>{1, 2, 3}));
  const auto value = New<ValueAtPoint>(std::vector<double>{5, 6});
  EXPECT_EQ(thrownBy<ArgumentNullException>([&] {
              New<FieldValues>(std::vector<Ref<ValueAtPoint>>{value, nullptr});
            }).get_ParamName(),
            "valueAtPoint");
  const auto values = New<FieldValues>(std::vector<Ref<ValueAtPoint>>{value});
  value->SetFlags(1);
  EXPECT_EQ(value->GetFlags(1), 1);
  value->ClearFlagsAt(1);
  EXPECT_EQ(value->GetFlags(0) * 2 + value->GetFlags(1), 2);
  thrownBy<ArgumentOutOfRangeException>([&] { value->GetFlags(2); });
  EXPECT_TRUE(values->native().at[0].flags.empty());
  const auto copy = New<ValueAtPoint>(value);
  value->Dispose();
  EXPECT_EQ(copy->GetFlags(0), 1);
  thrownBy<InvalidObjectException>([&] { value->GetFlags(0); });
}

// From 0 at the left end of the wall to 20 at the right one.
TEST_F(Results, EachPixelHasTheColourOfItsValue) {
  const Ref<View> view = newSection(-5, 20);
  const Ref<Face> face = southFaceOf(wall);
  const Ref<AnalysisDisplayStyle> style = changed([&] {
    const auto colors = New<AnalysisDisplayColorSettings>();
    colors->set_MinColor(New<Color>(0, 0, 0));
    colors->set_MaxColor(New<Color>(200, 100, 0));
    const auto made = AnalysisDisplayStyle::CreateAnalysisDisplayStyle(
        document, "Heat", New<AnalysisDisplayColoredSurfaceSettings>(), colors, nullptr);
    view->set_AnalysisDisplayStyleId(made->get_Id());
    const auto manager = SpatialFieldManager::CreateSpatialFieldManager(view, 1);
    std::vector<UV> places;
    for (const XYZ& p : {XYZ(0, 0, 0), XYZ(20, 0, 0), XYZ(20, 0, 10), XYZ(0, 0, 10)}) {
      const auto origin = as<PlanarFace>(face);
      const XYZ way = p - origin->get_Origin();
      places.push_back({way.DotProduct(origin->get_Vector(0)), way.DotProduct(origin->get_Vector(1))});
    }
    manager->UpdateSpatialFieldPrimitive(manager->AddSpatialFieldPrimitive(face->get_Reference()),
                                         New<FieldDomainPointsByUV>(places), valuesOf({{0}, {20}, {20}, {0}}));
    return made;
  });
  const auto expectColor = [&](double x, int red, int green, int blue) {
    const std::uint32_t pixel = pixelAt(view, x, 5);
    EXPECT_NEAR(int(pixel & 255), red, 4) << x;
    EXPECT_NEAR(int(pixel >> 8 & 255), green, 4) << x;
    EXPECT_NEAR(int(pixel >> 16 & 255), blue, 4) << x;
  };
  expectColor(10.1, 101, 50, 0);
  expectColor(15.1, 151, 75, 0);
  expectColor(-2, 255, 255, 255);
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
  expectColor(13.2, 0, 255, 0);
  expectColor(13.5, 255, 0, 0);
  changed([&] { view->get_Parameter(BuiltInParameter::VIEW_ANALYSIS_RESULTS_VISIBILITY)->Set(0); });
  expectColor(15.1, 255, 255, 255);
}

TEST_F(Results, StylesAreOfOneKind) {
  EXPECT_EQ(AnalysisDisplayStyle::GetElements(document).size(), 4u) << "a new project has one of each";
  const auto style = changed([&] {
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
  EXPECT_TRUE(AnalysisDisplayStyle::IsNameUnique(document, "Wind", style));
  EXPECT_FALSE(AnalysisDisplayStyle::IsNameUnique(document, "Wind", nullptr));

  const auto colors = style->GetColorSettings();
  colors->set_MinColor(New<Color>(1, 2, 3));
  EXPECT_FALSE(style->GetColorSettings()->IsEqual(colors));
  EXPECT_FALSE(colors->IsEqual(nullptr));
  changed([&] { style->SetColorSettings(colors); });
  EXPECT_TRUE(style->GetColorSettings()->IsEqual(colors));
  const auto entry = [](double value) { return New<AnalysisDisplayColorEntry>(New<Color>(9, 9, 9), value); };
  EXPECT_FALSE(colors->AreIntermediateColorsValid({entry(2), entry(1)}));
  EXPECT_FALSE(colors->AreIntermediateColorsValid({entry(2), New<AnalysisDisplayColorEntry>(New<Color>(9, 9, 9))}));
  thrownBy<ArgumentException>([&] { colors->SetIntermediateColors({entry(2), entry(2)}); });
  thrownBy<ArgumentOutOfRangeException>([&] { New<AnalysisDisplayLegendSettings>()->set_NumberOfSteps(0); });
  EXPECT_EQ(
      thrownBy<ArgumentNullException>([&] { New<AnalysisResultSchema>("", "")->IsEqual(nullptr); }).get_ParamName(),
      "other");

  const Ref<View> view = first<ViewPlan>();
  changed([&] {
    const auto parameter = view->get_Parameter(BuiltInParameter::VIEW_ANALYSIS_DISPLAY_STYLE);
    EXPECT_FALSE(parameter->Set(level->get_Id()));
    EXPECT_TRUE(parameter->Set(style->get_Id()));
  });
  EXPECT_EQ(view->get_AnalysisDisplayStyleId(), style->get_Id());
  changed([&] { document->Delete(style); });
  EXPECT_EQ(view->get_AnalysisDisplayStyleId(), ElementId());
}

}  // namespace
