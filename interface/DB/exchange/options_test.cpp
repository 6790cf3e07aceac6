// The options of exports and imports keep what they are told, also what no enumeration knows: each export judges them.
#include "engine/views/activeView.h"
#include "engine/views/ViewKinds.h"
#include "interface/DB/exchange/ExportOptions.h"
#include "interface/DB/exchange/ImportOptions.h"
#include "interface/DB/views/View.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

using ExchangeOptions = TestModel;

TEST_F(ExchangeOptions, OfDrawingsAreCopiesOfTheirOwn) {
  const auto options = New<DWGExportOptions>();
  options->set_FileVersion(KDRWVersion::R2010);
  options->set_MergedViews(true);
  options->set_LayerMapping("layers.txt");
  const auto copy = New<DWGExportOptions>(options);
  options->set_FileVersion(KDRWVersion(4));
  EXPECT_EQ(int(options->get_FileVersion()), 4);
  EXPECT_EQ(int(copy->get_FileVersion()), 16);
  EXPECT_TRUE(copy->get_MergedViews());
  EXPECT_EQ(copy->get_LayerMapping(), String("layers.txt"));
  EXPECT_EQ(thrownBy<ArgumentNullException>([&] { copy->set_LayerMapping(nullptr); }).get_ParamName(), "LayerMapping");
  copy->Dispose();
  EXPECT_THROW(copy->get_MergedViews(), InvalidObjectException);
}

TEST_F(ExchangeOptions, OfDrawingsComeFromTheSetupsOfADocument) {
  const auto names = KDRWExportOptions::GetPredefinedSetupNames(document);
  ASSERT_EQ(names.size(), 3u);
  const auto site = DXFExportOptions::GetPredefinedOptions(document, names[1]);
  EXPECT_EQ(site->get_TargetUnit(), ExportUnit::Meter);
  EXPECT_TRUE(site->get_SharedCoords());
  site->set_SharedCoords(false);
  EXPECT_TRUE(DWGExportOptions::GetPredefinedOptions(document, names[1])->get_SharedCoords());
  EXPECT_FALSE(DWGExportOptions::GetPredefinedOptions(document, "Another"));
  EXPECT_THROW(DWGExportOptions::GetPredefinedOptions(document, nullptr), ArgumentNullException);

  const std::string path = testing::TempDir() + "setups" + std::to_string(getpid()) + ".tarsil";
  ASSERT_TRUE(document->SaveAs(path));
  ASSERT_TRUE(document->Close(false));
  const auto opened = Document::of(host.openDocument(path));
  EXPECT_EQ(KDRWExportOptions::GetPredefinedSetupNames(opened), names);
  EXPECT_EQ(DXFExportOptions::GetPredefinedOptions(opened, names[2])->get_ExportOfSolids(), SolidGeometry::ACIS);
  std::filesystem::remove(path);
}

TEST_F(ExchangeOptions, OfPicturesNameViewsAndFiles) {
  const auto options = New<ImageExportOptions>();
  const ElementId view = first<View>()->get_Id();
  options->SetViewsAndSheets({view, level->get_Id()});
  EXPECT_EQ(options->GetViewsAndSheets(), (std::vector{view, level->get_Id()}));
  EXPECT_EQ(thrownBy<ArgumentNullException>([] { ImageExportOptions::IsValidFileName(nullptr); }).get_ParamName(),
            "filePath");
  for (const char* path : {"plan.png", "/tmp/plan", "süd"}) EXPECT_TRUE(ImageExportOptions::IsValidFileName(path));
  for (const char* path : {"", "/tmp/", "a:b", "/tmp/..", "a\\b"})
    EXPECT_FALSE(ImageExportOptions::IsValidFileName(path));

  const auto fit = [&] { return ImageExportOptions::IsValidForSaveToProjectAsImage(options, document); };
  EXPECT_FALSE(fit());  // nobody looks at a view
  Vantrel::Engine::setActiveView(*document->native().only<Vantrel::Engine::DBView>());
  EXPECT_TRUE(fit());
  options->set_ExportRange(ExportRange::SetOfViews);
  EXPECT_FALSE(fit());
  options->SetViewsAndSheets({view});
  EXPECT_TRUE(fit());
}

TEST_F(ExchangeOptions, OfBuildingModelsAreAssigned) {
  const auto from = New<IFCExportOptions>();
  from->set_FileVersion(IFCVersion::IFCCOBIE);
  from->set_FilterViewId(level->get_Id());
  const auto to = New<IFCExportOptions>();
  to->Assign(from);
  from->set_FilterViewId(ElementId());
  EXPECT_EQ(int(to->get_FileVersion()), 17);
  EXPECT_EQ(to->get_FilterViewId(), level->get_Id());
  EXPECT_EQ(thrownBy<ArgumentNullException>([&] { to->set_FilterViewId(nullptr); }).get_ParamName(), "FilterViewId");
  EXPECT_THROW(to->Assign(nullptr), ArgumentNullException);
}

TEST_F(ExchangeOptions, OfOtherProgramsBeginAsTheirFilesDo) {
  EXPECT_EQ(int(New<DWFXExportOptions>()->get_ImageQuality()), 10);
  EXPECT_EQ(New<DGNExportOptions>()->get_TemplateFile(), String(""));
  const auto site = New<BuildingSiteExportOptions>();
  EXPECT_FALSE(site->get_PropertyLine());
  site->set_TotalOccupancy(7);
  EXPECT_EQ(site->get_TotalOccupancy(), 7);
  const auto image = New<ImageImportOptions>();
  EXPECT_EQ(image->get_Resolution(), 72);
  EXPECT_TRUE(image->get_RefPoint().IsNull());
  image->set_RefPoint({1, 2, 3});
  EXPECT_EQ(image->get_RefPoint().get_Z(), 3);

  const auto drawing = New<DWGImportOptions>();
  drawing->SetLayerSelection({"B", "A", "A"});
  EXPECT_EQ(drawing->GetLayerSelection(), (std::vector<String>{"A", "B"}));
  drawing->SetLineWeights({3, 1});
  drawing->SetRefPoint({4, 5, 6});
  const auto copy = New<DWGImportOptions>(drawing);
  drawing->SetLineWeights({});
  EXPECT_EQ(copy->GetLineWeights(), (std::vector{3, 1}));
  EXPECT_EQ(copy->GetRefPoint().get_Y(), 5);
  EXPECT_EQ(thrownBy<ArgumentNullException>([&] { copy->SetRefPoint(nullptr); }).get_ParamName(), "point");
}

TEST_F(ExchangeOptions, ExportIdsStandForElementsInEveryCopy) {
  const Ref<Wall> a = changed([&] { return newWall(); }), b = changed([&] { return newWall(); });
  const Guid id = ExportUtils::GetExportId(document, a->get_Id());
  EXPECT_FALSE(id == ExportUtils::GetExportId(document, b->get_Id()));
  const std::string path = testing::TempDir() + "ids" + std::to_string(getpid()) + ".tarsil";
  ASSERT_TRUE(document->SaveAs(path, false));
  const auto copy = Document::of(host.openDocument(path));
  EXPECT_EQ(ExportUtils::GetExportId(copy, a->get_Id()), id);
  std::filesystem::remove(path);
  EXPECT_EQ(thrownBy<ArgumentNullException>([&] { ExportUtils::GetExportId(nullptr, a->get_Id()); }).get_ParamName(),
            "document");
  EXPECT_THROW(ExportUtils::GetExportId(document, ElementId(999999)), ArgumentException);
}
