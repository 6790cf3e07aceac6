// Draws a set of each model that is opened: a sheet for each storey and one of the building in space, in one PDF beside
// the model: house.pdf, and house.ifc.pdf of an IFC file. draw_sets does so with many.
#include <tarsil/Creation.h>
#include <tarsil/DB.h>
#include <tarsil/DB/Events.h>
#include <cstdio>
#include <filesystem>
#include "models.h"

using namespace Vantrel::Tarsil;
using namespace models;
using namespace Vantrel::Tarsil::DB;

// Two models of one name may lie in a folder.
static std::filesystem::path setOf(std::filesystem::path model) {
  return model.extension() == ".tarsil" ? model.replace_extension(".pdf") : model += ".pdf";
}

static void drawSet(const Ref<Document>& document, const std::filesystem::path& model) {
  const auto sheets = New<ViewSet>();
  const auto add = [&](const Ref<View>& view) {
    if (!fitOnPaper(view, 1.2, 0.7)) return;
    const Ref<ViewSheet> sheet = document->get_Create()->NewViewSheet(typeNamed(document, "Title block", "A3"));
    sheet->set_Name(view->get_ViewName());
    sheet->AddView(view, {0.69, 0.55});
    sheets->Insert(sheet);
  };
  Transaction transaction(document, "Draw the set");
  transaction.Start();
  for (const Ref<Level>& level : all<Level>(document))
    add(document->get_Create()->NewViewPlan("Plan of " + level->get_Name(), level, ViewPlanType::FloorPlan));
  add(document->get_Create()->NewView3D({-1, 1, -1}));
  transaction.Commit();

  const Ref<PrintManager> printer = document->get_PrintManager();
  printer->set_PrintRange(PrintRange::Select);
  printer->get_ViewSheetSetting()->get_CurrentViewSheetSet()->set_Views(sheets);
  printer->set_CombinedFile(true);
  printer->set_PrintToFileName(setOf(model).string());
  printer->SubmitPrint();
  std::printf("%s: %d sheets\n", model.filename().c_str(), sheets->get_Size());
}

class DrawingSets : public IExternalDBApplication {
  std::string model_;  // what is opened: a copy of a central model has no file yet, nor has what comes from IFC
  ExternalDBApplicationResult OnStartup(const Ref<ApplicationServices::ControlledApplication>& application) override {
    application->add_DocumentOpening(
        [this](auto&, const Ref<Events::DocumentOpeningEventArgs>& opening) { model_ = opening->get_PathName(); });
    application->add_DocumentOpened([this](auto&, const Ref<Events::DocumentOpenedEventArgs>& opened) {
      const Ref<Document> document = opened->get_Document();  // null: it could not be opened
      if (document && !document->get_IsFamilyDocument()) drawSet(document, model_);
    });
    return ExternalDBApplicationResult::Succeeded;
  }
  ExternalDBApplicationResult OnShutdown(const Ref<ApplicationServices::ControlledApplication>&) override {
    return ExternalDBApplicationResult::Succeeded;
  }
};
TARSIL_ADD_IN(DrawingSets, "Drawing sets", "6b1d94e7-08fa-4c23-b6e5-72c3f8a0d149", "Tarsil examples")
