/*
 * Checks printing through the public interface, from the choice of a printer to the finished PDF.
 * The basic fixture gives each test a folder, a print manager with its setup, and on request shell
 * scripts that act as the spooler; its tests look mostly at values, refusals and kept settings.
 * The second fixture adds a sheet with a plan on it and event handlers that write one log, and its
 * tests send jobs and compare that log with the files. Reading the files back needs pdfinfo and
 * pdftotext on the path.
 */
#include <fstream>
#include <regex>
#include "engine/printing/PrintService.h"
#include "engine/printing/printViews.h"
#include "engine/views/DBView.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/events/EventArgs.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/printing/PrintManager.h"
#include "interface/DB/printing/PrintParameters.h"
#include "interface/DB/printing/PrintSetup.h"
#include "interface/DB/printing/ViewSheetSetting.h"
#include "interface/DB/views/ViewSheet.h"
#include "interface/testing/testModel.h"
#include "runtime/files/runProgram.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

struct Printing : TestModel {
  eng::PrintService& service = host.service<eng::PrintService>();
  // The process id keeps test runs that go on side by side out of each other's files. The slash at
  // the end lets names be appended directly.
  const std::string folder = testing::TempDir() + "prints" + std::to_string(getpid()) + "/";
  Printing() { std::filesystem::create_directories(folder); }
  ~Printing() { std::filesystem::remove_all(folder); }

  // A spooler that knows the printer "Office", and notes what it is told.
  void addPrinter() {
    // The stream is a temporary that closes at the end of its statement, so the script is complete
    // on disk before it is made executable and its path is handed on.
    const auto program = [&](const char* name, const std::string& script) {
      std::ofstream(folder + name) << "#!/bin/sh\n" << script << "\n";
      std::filesystem::permissions(folder + name, std::filesystem::perms::owner_all);
      return folder + name;
    };
    service.spooler.status = program("lpstat", "echo Office");
    // The star marks the default choice of each option, here A4 and Upper. It is not part of the
    // name, and the Custom entry is a pattern and not a paper, as a later test of the names shows.
    service.spooler.options = program("lpoptions",
                                      "echo 'PageSize/Media Size: Letter *A4 100x150mm Custom.WIDTHxHEIGHT'\n"
                                      "echo 'InputSlot/Media Source: *Upper Lower'");
    // Writes each argument on a line of its own, so that arguments with blanks stay whole. The
    // file is overwritten by each job and shows the last one.
    service.spooler.print = program("lp", "printf '%s\\n' \"$@\" > '" + folder + "told'");
  }
  // Members are initialised in the order of their declaration, so the manager must stay above the
  // setup that is taken from it.
  Ref<PrintManager> manager = document->get_PrintManager();
  Ref<PrintSetup> setup = manager->get_PrintSetup();
  static Ref<PrintParameters> parametersOf(const Ref<IPrintSetting>& setting) { return setting->get_PrintParameters(); }
  // Gives the text and not only the type, since many different refusals share this one exception.
  template<class F> static std::string refusal(F f) { return thrownBy<InvalidOperationException>(f).get_Message(); }
  Ref<ViewSet> allViews() { return manager->get_ViewSheetSetting()->get_AvailableViews(); }
};

TEST_F(Printing, ChoicesDependOnThePrinter) {
  // No printer has been selected yet: the manager starts with a virtual one, which can only print
  // to a file.
  EXPECT_EQ(manager->get_IsVirtual(), VirtualPrinterType::AdobePDF);
  EXPECT_FALSE(manager->get_PrintToFile());
  EXPECT_NO_THROW(manager->set_PrintToFile(true));
  EXPECT_EQ(refusal([&] { manager->set_PrintToFile(false); }),
            "The PrintToFile property cannot be set to false while the printer is Virtual.");
  // Reading gives 0 where copies do not apply, while setting throws.
  EXPECT_EQ(manager->get_CopyNumber(), 0);
  EXPECT_EQ(refusal([&] { manager->set_CopyNumber(2); }), "This property is not available.");
  // The same name is accepted below, once the scripts of the spooler are in place.
  EXPECT_EQ(refusal([&] { manager->SelectNewPrintDriver("Office"); }), "Unable to select printer driver: Office");

  addPrinter();
  manager->SelectNewPrintDriver("Office");
  EXPECT_EQ(manager->get_PrinterName(), String("Office"));
  EXPECT_EQ(manager->get_IsVirtual(), VirtualPrinterType::None);
  const std::string onlyVirtual =
      "Only virtual printers support combine multiple selected views/sheets into a single file!";
  // Here even reading throws, unlike the number of copies above.
  EXPECT_EQ(refusal([&] { manager->get_CombinedFile(); }), onlyVirtual);
  EXPECT_EQ(refusal([&] { manager->set_CombinedFile(true); }), onlyVirtual);
  // No number of copies has been set yet at this point. After the loops below it is 999, and then
  // collating can be set.
  EXPECT_THROW(manager->get_Collate(), InvalidOperationException);
  // Both ends of the range 1 to 999 are tried: 0 and 1000 lie just outside, 1 and 999 just inside.
  for (int wrong : {-1, 0, 1000}) EXPECT_THROW(manager->set_CopyNumber(wrong), ArgumentOutOfRangeException);
  for (int right : {1, 999}) manager->set_CopyNumber(right);
  EXPECT_NO_THROW(manager->set_Collate(false));
  EXPECT_TRUE(manager->get_PrintToFileName().IsNull());
  manager->set_PrintToFile(true);
  // The 999 copies from above read as 0 as soon as the job goes to a file.
  EXPECT_EQ(manager->get_CopyNumber(), 0);
  EXPECT_EQ(refusal([&] { manager->set_CopyNumber(2); }),
            "This property is only available when user do NOT choose print to file.");
}

TEST_F(Printing, FilesAndRangesAreLookedAt) {
  // Only the form of the name is looked at here, for this folder need not exist. A missing folder
  // is refused when the job is submitted.
  manager->set_PrintToFileName("/somewhere/House.pdf");
  EXPECT_EQ(manager->get_PrintToFileName(), String("/somewhere/House.pdf"));
  // Refused are an empty name, paths that end in a folder and so name no file, and names with a
  // colon or a bar.
  for (const char* name : {"", "/tmp/", "/tmp/..", "a:b", "a|b"})
    EXPECT_EQ(thrownBy<ArgumentException>([&] { manager->set_PrintToFileName(name); }).get_Message(),
              "Invalid fileName");
  EXPECT_EQ(thrownBy<ArgumentNullException>([&] { manager->set_PrintToFileName(nullptr); }).get_ParamName(),
            "fileName is nullptr");

  EXPECT_THROW(manager->set_PrintRange(PrintRange(3)), ArgumentException);
  EXPECT_EQ(refusal([&] { manager->set_PrintRange(PrintRange::Current); }),
            "Print ranges other than 'Select' may not be used in UI-less mode.");
  // With a way to show messages the host no longer counts as UI-less, so the range that was just
  // refused is accepted.
  host.showToUser = [](const std::string&) {};
  // Set to false first, so that the true read below can only come from the change of range.
  manager->set_CombinedFile(false);
  manager->set_PrintRange(PrintRange::Current);
  EXPECT_TRUE(manager->get_CombinedFile());
  EXPECT_EQ(refusal([&] { manager->set_CombinedFile(false); }),
            "CombinedFile property cannot be set to false when the Print Range is Current/Visible!");
  EXPECT_EQ(refusal([&] { manager->get_ViewSheetSetting(); }),
            "This property is only available when user choose Select of Print Range.");

  // A manager fetched anew starts from what was applied, so it shows whether the changes of the
  // first one have reached the document.
  EXPECT_EQ(document->get_PrintManager()->get_PrintRange(), PrintRange::Select);  // nothing was applied
  service.isDialogInUse = true;
  EXPECT_EQ(refusal([&] { manager->Apply(); }), "Cannot apply the change because the print resource is occupied.");
  service.isDialogInUse = false;
  manager->Apply();
  EXPECT_EQ(document->get_PrintManager()->get_PrintRange(), PrintRange::Current);
  EXPECT_EQ(newProject()->get_PrintManager()->get_PrintRange(), PrintRange::Select);  // each document has its own
}

TEST_F(Printing, ParametersFitTogether) {
  const auto p = parametersOf(setup->get_InSession());
  // The setters build on each other: the placement must be Margins before a margin type can be
  // set, and the type must be UserDefined before a margin can.
  EXPECT_EQ(refusal([&] { p->set_MarginType(MarginType::PrinterLimit); }), "The PaperPlacement is NOT Margins.");
  p->set_PaperPlacement(PaperPlacementType::Margins);
  p->set_MarginType(MarginType::PrinterLimit);
  EXPECT_EQ(refusal([&] { p->set_UserDefinedMarginX(1); }),
            "Current PaperPlacement is NOT Margins and Current MarginType is NOT User defined.");
  p->set_MarginType(MarginType::UserDefined);
  // Negative margins are valid.
  p->set_UserDefinedMarginX(-0.5);
  EXPECT_EQ(p->get_UserDefinedMarginX(), -0.5);
  // The first is finite but far too large. NaN needs its own case because each ordered comparison
  // with it is false, so a check written as "too small or too large" would let it pass.
  for (double wrong : {1e200, std::nan("")})
    EXPECT_THROW(p->set_UserDefinedMarginY(wrong), ArgumentOutOfRangeException);
  EXPECT_EQ(refusal([&] { p->get_Zoom(); }), "Current Zoom Type is NOT Zoom.");
  p->set_ZoomType(ZoomType::Zoom);
  p->set_Zoom(1);
  // The refused 0 must leave the 1 from before in place, which the next check reads.
  EXPECT_EQ(thrownBy<ArgumentOutOfRangeException>([&] { p->set_Zoom(0); }).get_Message(),
            "Zoom value can not less than 1.");
  EXPECT_EQ(p->get_Zoom(), 1);
  // The number stands directly before the text, without a blank. Callers may compare messages, so
  // the wording is checked to the letter.
  EXPECT_EQ(thrownBy<ArgumentOutOfRangeException>([&] { p->set_RasterQuality(RasterQualityType(100)); }).get_Message(),
            "100does not belong to Vantrel::Tarsil::DB::RasterQualityType!");
  EXPECT_THROW(p->set_MarginType(MarginType(3)), ArgumentOutOfRangeException);

  std::vector<String> names;
  // Each paper that the manager offers must be accepted by the parameters. The last one set stays,
  // hence the comparison with the back of the list.
  for (const Ref<PaperSize>& size : manager->get_PaperSizes()) {
    p->set_PaperSize(size);
    names.push_back(size->get_Name());
  }
  EXPECT_EQ(names[0], String("A4"));
  EXPECT_EQ(p->get_PaperSize()->get_Name(), names.back());
  // Only the width varies. With 2100 by 2970, which is A4 in tenths of a millimetre, the paper is
  // accepted in spite of its own name and kind; with a width of 1 the printer has no match and the
  // argument is refused.
  const auto paper = [&](int width) {
    return New<PaperSize>(Vantrel::Owner(new eng::PaperSize{"Own", 77, width, 2970}));
  };
  EXPECT_NO_THROW(p->set_PaperSize(paper(2100)));
  EXPECT_EQ(thrownBy<ArgumentException>([&] { p->set_PaperSize(paper(1)); }).get_ParamName(), "ps");
  EXPECT_THROW(p->set_PaperSize(nullptr), ArgumentNullException);
  for (const Ref<PaperSource>& tray : manager->get_PaperSources()) p->set_PaperSource(tray);
  EXPECT_EQ(p->get_PaperSource()->get_Name(), String("<default tray>"));
}

TEST_F(Printing, SettingsAreKeptUnderNames) {
  // No named setting is current at the start, so these four are refused. SaveAs gets past that
  // point and fails only because no transaction is open.
  EXPECT_EQ(refusal([&] { setup->Save(); }), "<In-Session> Print Setting can NOT save!");
  EXPECT_EQ(refusal([&] { setup->Rename("x"); }), "Can NOT rename the <In-Session> Setting!");
  EXPECT_EQ(refusal([&] { setup->Delete(); }), "<In-Session> Setting Can NOT be deleted!");
  EXPECT_EQ(refusal([&] { setup->Revert(); }), "<In-Session> Setting Can NOT be reverted!");
  EXPECT_THROW(setup->SaveAs("Grey"), ModificationOutsideTransactionException);

  parametersOf(setup->get_InSession())->set_ColorDepth(ColorDepthType::GrayScale);
  changed([&] {
    EXPECT_TRUE(setup->SaveAs("Grey"));
    EXPECT_EQ(refusal([&] { setup->SaveAs("Grey"); }), "This name is same with the exist one!");
    // SaveAs has just stored the parameters, so there is no difference left to save.
    EXPECT_EQ(refusal([&] { setup->Save(); }), "The Current Print Setting does NOT change!");
    setup->SaveAs("Grey, no links");
  });
  // The setting saved last has become the current one.
  const auto second = as<PrintSetting>(setup->get_CurrentPrintSetting());
  EXPECT_EQ(second->get_Name(), String("Grey, no links"));
  // Changes the in-session parameters only. The named setting must still have the GrayScale it was
  // saved with, and the BlackLine set here is looked for again after the deletion.
  parametersOf(setup->get_InSession())->set_ColorDepth(ColorDepthType::BlackLine);
  const auto p = second->get_PrintParameters();
  EXPECT_EQ(p->get_ColorDepth(), ColorDepthType::GrayScale);
  p->set_HideScopeBoxes(false);
  changed([&] { setup->Rename("Scopes"); });  // keeps what is not saved yet
  EXPECT_FALSE(p->get_HideScopeBoxes());
  // Goes back to the saved value, true, and the object fetched before shows it without being asked
  // for again.
  setup->Revert();
  EXPECT_TRUE(p->get_HideScopeBoxes());
  p->set_HideScopeBoxes(false);
  changed([&] { EXPECT_TRUE(setup->Save()); });

  // A second manager of the same document sees the same current setting, with its new name.
  const auto manager2 = document->get_PrintManager();
  EXPECT_EQ(as<PrintSetting>(manager2->get_PrintSetup()->get_CurrentPrintSetting())->get_Name(), String("Scopes"));
  // The first setting was saved with scope boxes hidden and the second was changed to false, so
  // the expected order is true, false.
  std::vector<bool> flags;
  for (const Ref<Element>& setting : document->get_PrintSettings())
    flags.push_back(as<PrintSetting>(setting)->get_PrintParameters()->get_HideScopeBoxes());
  EXPECT_EQ(flags, (std::vector{true, false}));  // each has its own

  EXPECT_THROW(second->set_Name("x"), InvalidOperationException);
  service.isDialogInUse = true;
  EXPECT_EQ(refusal([&] { setup->set_CurrentPrintSetting(setup->get_InSession()); }),
            "Cannot change the current print setting because the print resource is occupied.");
  EXPECT_EQ(refusal([&] { setup->Save(); }),
            "Cannot save the current print setting because the print resource is occupied.");
  // Nothing would change, so the occupied dialog does not matter.
  EXPECT_NO_THROW(setup->set_CurrentPrintSetting(second));  // it is
  service.isDialogInUse = false;
  changed([&] { setup->Delete(); });
  // With the named setting gone the choice falls back to the in-session one, which still has its
  // own BlackLine.
  EXPECT_EQ(setup->get_CurrentPrintSetting(), setup->get_InSession());
  EXPECT_EQ(parametersOf(setup->get_CurrentPrintSetting())->get_ColorDepth(), ColorDepthType::BlackLine);
  ASSERT_TRUE(document->native().undo());  // it is there again, and current again
  // Ids are compared and not objects, because the setting may have been wrapped anew after the
  // undo.
  EXPECT_EQ(as<PrintSetting>(setup->get_CurrentPrintSetting())->get_Id(), second->get_Id());
  EXPECT_THROW(setup->set_CurrentPrintSetting(nullptr), ArgumentNullException);
}

TEST_F(Printing, ViewsAreChosenTogether) {
  const auto setting = manager->get_ViewSheetSetting();
  const Ref<View> plan = first<View>();
  const auto views = New<ViewSet>();
  views->Insert(plan);
  setting->get_InSession()->set_Views(views);
  // Emptying the caller's set must not reach the setting, which still has its one view.
  views->Clear();  // a set of its own
  EXPECT_EQ(setting->get_InSession()->get_Views()->get_Size(), 1);
  // What is handed out cannot be edited, so changes have to go through set_Views.
  EXPECT_TRUE(setting->get_InSession()->get_Views()->get_IsReadOnly());
  EXPECT_EQ(refusal([&] { setting->Delete(); }), "<In-Session> View Sheet Set Can NOT be deleted!");
  EXPECT_EQ(refusal([&] { setting->Rename("x"); }), "Can NOT rename the <In-Session> set!");

  changed([&] { setting->SaveAs("Plans"); });
  const auto plans = as<ViewSheetSet>(setting->get_CurrentViewSheetSet());
  EXPECT_EQ(plans->get_Name(), String("Plans"));
  EXPECT_EQ(plans->get_Views()->get_Size(), 1);
  plans->set_Views(allViews());
  EXPECT_EQ(plans->get_Views()->get_Size(), allViews()->get_Size());
  setting->set_CurrentViewSheetSet(setting->get_InSession());
  // Unlike a print setting, which keeps its unsaved changes when it is chosen again, the set
  // returns to the one view it was saved with.
  setting->set_CurrentViewSheetSet(plans);  // and what was not saved is lost
  EXPECT_EQ(plans->get_Views()->get_Size(), 1);
  plans->set_Views(allViews());
  changed([&] {
    EXPECT_TRUE(setting->Save());
    EXPECT_EQ(refusal([&] { setting->Save(); }), "The Current View Sheet Set does NOT change!");
  });
  EXPECT_EQ(document->get_ViewSheetSets()->get_Size(), 1);
  const int all = plans->get_Views()->get_Size();
  // A deleted view leaves the sets that had it, saved or not: the named one shrinks by one, and
  // the in-session one goes from 1 to 0.
  changed([&] { document->Delete(plan); });
  EXPECT_EQ(plans->get_Views()->get_Size(), all - 1);
  EXPECT_EQ(setting->get_InSession()->get_Views()->get_Size(), 0);
}

// While nobody listens, pages are drawn side by side; else each is printed before the next one begins.
TEST_F(Printing, WhoListensGetsTheSameFile) {
  const auto views = New<ViewSet>();
  changed([&] {
    // Each plan gets its own level and a wall of its own length and place, so pages in the wrong
    // order would change the file. For i = 3 the level is at 40 and the wall is 23 long at y = 3.
    for (int i = 0; i < 20; ++i) {
      const auto on = document->get_Create()->NewLevel(10 * i + 10);
      const XYZ from(0, i, 10 * i + 10);
      document->get_Create()->NewWall(Line::get_Bound(from, from + XYZ(20 + i, 0, 0)), on, false);
      views->Insert(document->get_Create()->NewViewPlan("Plan " + std::to_string(i), on, ViewPlanType::FloorPlan));
    }
  });
  manager->get_ViewSheetSetting()->get_InSession()->set_Views(views);
  // Prints under the same name each time, so that the two results can be compared byte by byte.
  const auto print = [&] {
    manager->set_PrintToFileName(folder + "all.pdf");
    EXPECT_TRUE(manager->SubmitPrint());
    std::ifstream file(folder + "all.pdf");
    return std::string(std::istreambuf_iterator<char>(file), {});
  };
  const std::string together = print();
  int printed = 0;
  // Added only after the first print, so that one ran without a listener. The index must count up
  // from 0 without gaps.
  document->add_ViewPrinted(
      [&](auto&, const Ref<Events::ViewPrintedEventArgs>& args) { EXPECT_EQ(args->get_Index(), printed++); });
  // EXPECT_EQ would write both files into the output when they differ.
  EXPECT_TRUE(print() == together);
  EXPECT_EQ(printed, 20);
}

// --- jobs, read back with another program

struct PrintJobs : Printing {
  std::string log;  // what the handlers hear
  const Ref<View> plan = first<View>();
  const Ref<Wall> wall = changed([&] { return newWall(30); });
  // Needs the plan, which is declared above it and so already exists. The sheet takes the title
  // block named A3, which sets the page size checked later.
  const Ref<ViewSheet> sheet = changed([&] {
    Ref<FamilySymbol> titleBlock;
    for (const Ref<Element>& e : New<FilteredElementCollector>(document)->OfClass<FamilySymbol>())
      if (e->get_Name() == "A3") titleBlock = as<FamilySymbol>(e);
    const auto made = document->get_Create()->NewViewSheet(titleBlock);
    made->AddView(plan, UV(0.7, 0.5));
    return made;
  });
  const std::string file = folder + "House.pdf";

  void SetUp() override {
    manager->set_PrintToFileName(file);
    const auto views = New<ViewSet>();
    views->Insert(plan);
    views->Insert(sheet);
    manager->get_ViewSheetSetting()->get_InSession()->set_Views(views);
    // The handlers build one line per job, such as "printing 2; 0/2; 1/2; Succeeded 2 0": the
    // number of views, each view's index and the total, then the status with the printed and the
    // failed views. A test that prints more than once clears it in between.
    document->add_DocumentPrinting([&](auto&, const Ref<Events::DocumentPrintingEventArgs>& args) {
      log += "printing " + std::to_string(args->GetViewElementIds().size()) + "; ";
      EXPECT_TRUE(args->get_Settings());
    });
    document->add_ViewPrinting([&](auto&, const Ref<Events::ViewPrintingEventArgs>& args) {
      log += std::to_string(args->get_Index()) + "/" + std::to_string(args->get_TotalViews()) + "; ";
    });
    document->add_DocumentPrinted([&](auto&, const Ref<Events::DocumentPrintedEventArgs>& args) {
      log += Vantrel::nameOf(args->get_Status()) + " " + std::to_string(args->GetPrintedViewElementIds().size()) + " " +
             std::to_string(args->GetFailedViewElementIds().size());
    });
  }
  static std::string textOf(const std::string& path) { return Vantrel::runProgram({"pdftotext", path, "-"}).output; }
  // The smaller of the two keeps the pointer inside the text. Without "Pages:" the sum npos + 6
  // wraps round to 5, and for empty output the size 0 wins, so that atoi gives 0.
  static int pagesOf(const std::string& path) {
    const std::string told = Vantrel::runProgram({"pdfinfo", path}).output;
    return std::atoi(told.c_str() + std::min(told.size(), told.find("Pages:") + 6));
  }
  // VmHWM is the peak of resident memory in kB, so dividing by 1000 gives MB. Where the system has
  // no such file the result is 0.
  static double mostMemory() {
    std::ifstream status("/proc/self/status");
    for (std::string line; std::getline(status, line);)
      if (line.starts_with("VmHWM:")) return std::atof(line.c_str() + 6) / 1000;
    return 0;
  }
  bool isThere(const std::string& path) const { return std::filesystem::exists(path); }
};

TEST_F(PrintJobs, PutAllViewsIntoOneFile) {
  EXPECT_TRUE(manager->SubmitPrint());
  EXPECT_EQ(log, "printing 2; 0/2; 1/2; Succeeded 2 0");
  EXPECT_EQ(pagesOf(file), 2);
  // Each page is as large as its drawing: in points, of which an inch has 72.
  const std::string sizes = Vantrel::runProgram({"pdfinfo", "-l", "2", file}).output;
  // An A3 page lying on its side: 420 mm / 25.4 * 72 = 1190.55 points, and 297 mm / 25.4 * 72 =
  // 841.89.
  EXPECT_NE(sizes.find("size:  1190.55 x 841.89"), std::string::npos) << sizes;
  EXPECT_NE(textOf(file).find(std::string(sheet->get_SheetNumber())), std::string::npos);
}

// Thirty feet at 1 : 100 are 3.6 inches of paper, 72 points each.
TEST_F(PrintJobs, KeepTheScale) {
  // Both grid lines run along y, at x = 0 and x = 30, so their labels stand 30 feet apart across
  // the page.
  const std::vector<Ref<Grid>> grids = changed([&] {
    const auto at = [&](double x) { return document->get_Create()->NewGrid(Line::get_Bound({x, -5, 0}, {x, 5, 0})); };
    return std::vector{at(0), at(30)};
  });
  const Ref<PrintParameters> parameters = parametersOf(setup->get_CurrentPrintSetting());
  // The type comes first, since a zoom is refused while the type is another.
  parameters->set_ZoomType(ZoomType::Zoom);
  parameters->set_Zoom(100);
  EXPECT_TRUE(manager->SubmitPrint(plan));
  const std::string words = Vantrel::runProgram({"pdftotext", "-bbox", file, "-"}).output;
  // Takes the middle of the label, so that labels of different widths do not shift the result. In
  // this kind of regex a dot matches no line end, so both numbers come from the line of the word
  // itself.
  const auto middleOf = [&](const Ref<Grid>& grid) {
    const std::regex word("xMin=\"([0-9.]+)\".*xMax=\"([0-9.]+)\".*>" + std::string(grid->get_Name()) + "</word>");
    std::smatch found;
    EXPECT_TRUE(std::regex_search(words, found, word)) << words;
    return found.empty() ? 0 : (std::stod(found[1]) + std::stod(found[2])) / 2;
  };
  EXPECT_NEAR(middleOf(grids[1]) - middleOf(grids[0]), 259.2, 0.01);
}

// Long sets need hardly more memory than short ones: each page has 17 MB of pixels.
TEST_F(PrintJobs, TakeOnePageOfPixelsAtATime) {
  // Goes straight to the engine, past the manager, so that the job holds just what is set here.
  // Raster processing makes each page a picture.
  eng::PrintJob job{{}, {}, {}};
  job.choices.fileName = file;
  job.parameters.hiddenLineViews = HiddenLineViewsType::RasterProcessing;
  job.parameters.rasterQuality = RasterQualityType::Medium;
  const auto print = [&](std::size_t pages) {  // MB that it takes at most
    // The same sheet again and again, so that each page costs the same.
    job.viewIds.assign(pages, sheet->get_Id());
    // Writing 5 here makes Linux reset the peak to what is in use now. Without it the second
    // measurement would still contain the peak of the first.
    std::ofstream("/proc/self/clear_refs") << 5;
    const double before = mostMemory();
    EXPECT_TRUE(call([&] { return eng::printViews(engine(document), job); }).failed.empty());
    EXPECT_EQ(pagesOf(file), int(pages));
    return mostMemory() - before;
  };
  // A first run whose result is dropped, so that what is loaded only once does not count for the
  // single page below.
  print(1);
  const double one = print(1);
  // Twelve pages held together would take about 12 * 17 = 204 MB, far above the 40 MB allowed over
  // a single page.
  EXPECT_LT(print(12), one + 40);
  // pdftotext ends each page with a form feed, so these and line ends may remain; any other
  // character would mean that text was written as text.
  EXPECT_EQ(textOf(file).find_first_not_of("\f\n"), std::string::npos) << "pixels only";
}

TEST_F(PrintJobs, GiveEachViewItsOwnFile) {
  manager->set_CombinedFile(false);
  EXPECT_TRUE(manager->SubmitPrint());
  // The chosen name is not used as it stands when each view gets a file of its own.
  EXPECT_FALSE(isThere(file));
  int files = 0;
  // Counts whatever lies in the folder, so this test must not put scripts or other files there.
  for (const auto& entry : std::filesystem::directory_iterator(folder)) {
    EXPECT_EQ(pagesOf(entry.path()), 1);
    ++files;
  }
  EXPECT_EQ(files, 2);
}

TEST_F(PrintJobs, CanBeCancelledAndCanFail) {
  const auto cancel = [](auto&, const Ref<Events::DocumentPrintingEventArgs>& args) { args->Cancel(); };
  // Kept in a variable because the same handler is needed again to remove it.
  const Vantrel::Tarsil::EventHandler<Events::DocumentPrintingEventArgs> handler(cancel);
  document->add_DocumentPrinting(handler);
  EXPECT_FALSE(manager->SubmitPrint());
  // The end is reported even for a cancelled job, but no view is begun, and none counts as printed
  // or failed.
  EXPECT_EQ(log, "printing 2; Cancelled 0 0");
  EXPECT_FALSE(isThere(file));
  document->remove_DocumentPrinting(handler);

  log.clear();
  service.isDialogInUse = true;
  // What can be known beforehand is refused by an exception, before the first event; so is the
  // missing folder below.
  EXPECT_EQ(refusal([&] { manager->SubmitPrint(); }), "Cannot printing because the print resource is occupied.");
  service.isDialogInUse = false;
  manager->set_PrintToFileName(folder + "nowhere/House.pdf");
  EXPECT_THROW(manager->SubmitPrint(), InvalidOperationException);
  EXPECT_EQ(log, "");  // nobody hears of what cannot be

  std::ofstream(file) << "earlier";
  // A folder already has this name, so no file can be put there. That shows only after the pages
  // were drawn: the result is false and not an exception, and both views count as failed.
  std::filesystem::create_directory(folder + "taken.pdf");
  manager->set_PrintToFileName(folder + "taken.pdf");
  EXPECT_FALSE(manager->SubmitPrint());
  EXPECT_EQ(log, "printing 2; 0/2; 1/2; Failed 0 2");
}

TEST_F(PrintJobs, ReachAPrinterAsOneFile) {
  addPrinter();
  manager->SelectNewPrintDriver("Office");
  manager->set_CopyNumber(2);
  EXPECT_TRUE(manager->SubmitPrint());
  std::string told, line;
  for (std::ifstream in(folder + "told"); std::getline(in, line);) told += line + " ";
  // What stands before "--" are the options, joined by blanks: printer, title, copies, paper and
  // collating. The paper is A4 written in millimetres.
  EXPECT_EQ(told.substr(0, told.find("--")), "-d Office -t " + std::string(document->get_Title()) +
                                                 " -n 2 -o media=Custom.210.0x297.0mm -o collate=true ");
  // Cuts out the path: 3 skips "-- ", and the 4 taken from the length are those three and the
  // blank at the end. From "-- /x.pdf " this leaves "/x.pdf".
  EXPECT_FALSE(isThere(told.substr(told.find("--") + 3, told.size() - told.find("--") - 4)));  // it goes with the job

  // Overwriting keeps the permissions, so the script can still be run. It now ends with 1, and a
  // spooler that refuses makes the job fail for both views, though they were drawn.
  std::ofstream(folder + "lp") << "#!/bin/sh\necho 'no paper' >&2\nexit 1\n";
  log.clear();
  EXPECT_FALSE(manager->SubmitPrint());
  EXPECT_EQ(log, "printing 2; 0/2; 1/2; Failed 0 2");
}

TEST_F(PrintJobs, HaveThePapersAndTraysOfTheirPrinter) {
  addPrinter();
  manager->SelectNewPrintDriver("Office");
  std::string names;
  for (const Ref<PaperSize>& size : manager->get_PaperSizes()) names += std::string(size->get_Name()) + " ";
  // The star is gone from A4, and the Custom pattern is not offered as a paper.
  EXPECT_EQ(names, "Letter A4 100x150mm ");
  const auto p = parametersOf(setup->get_InSession());
  // Upper is the default, so only a tray chosen on purpose can show up as Lower among the
  // arguments.
  for (const Ref<PaperSource>& tray : manager->get_PaperSources())
    if (tray->get_Name() == String("Lower")) p->set_PaperSource(tray);
  EXPECT_TRUE(manager->SubmitPrint());
  std::string told, line;
  for (std::ifstream in(folder + "told"); std::getline(in, line);) told += line + " ";
  EXPECT_NE(told.find("-o InputSlot=Lower --"), std::string::npos) << told;
}

TEST_F(PrintJobs, OfDocumentsAndViewsUseTheSettingsOfTheActiveDocument) {
  const auto views = New<ViewSet>();
  views->Insert(plan);
  // The document prints with what was applied, so the file name from SetUp must be applied first.
  manager->Apply();
  for (const bool useCurrent : {true, false}) {  // nobody works with any: its own count
    document->Print(views, useCurrent);
    EXPECT_EQ(log, "printing 1; 0/1; Succeeded 1 0");
    EXPECT_EQ(pagesOf(file), 1);
    log.clear();
    // Removed so that the next round cannot pass with the file of this one.
    std::filesystem::remove(file);
  }

  host.activeDocument = Vantrel::WeakPointer(&document->native());
  const std::string before = pictureOf(document->native());
  plan->Print(plan);  // as a template
  // Printing from the view tells only the view handlers; the document handlers add nothing to the
  // log.
  EXPECT_EQ(log, "0/1; ");
  EXPECT_EQ(pagesOf(file), 1);
  // The template must not leave a trace in the document.
  EXPECT_EQ(pictureOf(document->native()), before);

  const auto placeholder = changed([&] { return ViewSheet::CreatePlaceholder(document); });
  EXPECT_FALSE(placeholder->get_CanBePrinted());
  EXPECT_EQ(refusal([&] { placeholder->Print(); }), "This view can not be printed.");
  // One view that cannot be printed is enough to refuse the whole set, and the message names it.
  views->Insert(placeholder);
  EXPECT_EQ(refusal([&] { document->Print(views); }),
            std::string(placeholder->get_Name()) + " is not a printable view!");
  const auto withNull = New<ViewSet>();
  withNull->Insert(nullptr);
  EXPECT_EQ(thrownBy<ArgumentException>([&] { document->Print(withNull); }).get_Message(),
            "Set contains a null element!\nParameter name: views");
  // The manager calls the same view an argument out of range, while the view and the document
  // answer with an invalid operation.
  EXPECT_EQ(thrownBy<ArgumentOutOfRangeException>([&] { manager->SubmitPrint(placeholder); }).get_Message(),
            "The input view can not be printed.");
}
