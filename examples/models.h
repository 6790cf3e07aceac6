// What the larger examples share: how they find things by their names, and what runs them. Each builds something in
// every new project, and draws its sheets when that is saved.
#pragma once
#include <tarsil/DB.h>
#include <tarsil/DB/Events.h>
#include <string>
#include <vector>

namespace models {

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

template<class P> std::vector<Ref<P>> all(const Ref<Document>& document) {
  std::vector<Ref<P>> elements;
  for (const Ref<Element>& e : New<FilteredElementCollector>(document)->OfClass<P>()) elements.push_back(as<P>(e));
  return elements;
}
template<class P> Ref<P> named(const Ref<Document>& document, const char* name) {
  for (const Ref<P>& e : all<P>(document))
    if (e->get_Name() == String(name)) return e;
  return nullptr;
}
inline Ref<FamilySymbol> typeNamed(const Ref<Document>& document, const char* family, const char* name) {
  for (const Ref<FamilySymbol>& t : all<FamilySymbol>(document))
    if (t->get_Family()->get_Name() == String(family) && t->get_Name() == String(name)) return t;
  return nullptr;
}

// Beside the document's file, each so many pixels wide.
inline void drawPictures(const Ref<Document>& document, const std::vector<ElementId>& views, int width) {
  if (views.empty()) return;
  const auto options = New<ImageExportOptions>();
  const std::string path = document->get_PathName();
  options->set_FilePath(path.substr(0, path.rfind('.')));
  options->set_ExportRange(ExportRange::SetOfViews);
  options->SetViewsAndSheets(views);
  options->set_PixelSize(width);
  document->ExportImage(options);
}
inline void drawSheets(const Ref<Document>& document) {
  std::vector<ElementId> sheets;
  for (const Ref<ViewSheet>& sheet : all<ViewSheet>(document)) sheets.push_back(sheet->get_Id());
  drawPictures(document, sheets, 3000);
}

// Building is made of a document, and has a member build().
template<class Building> class BuildsInNewProjects : public IExternalDBApplication {
protected:
  ExternalDBApplicationResult OnStartup(const Ref<ApplicationServices::ControlledApplication>& application) override {
    application->add_DocumentCreated([](auto&, const Ref<Events::DocumentCreatedEventArgs>& args) {
      if (!args->get_Document()->get_IsFamilyDocument()) Building{args->get_Document()}.build();
    });
    application->add_DocumentSavedAs(
        [](auto&, const Ref<Events::DocumentSavedAsEventArgs>& args) { drawSheets(args->get_Document()); });
    return ExternalDBApplicationResult::Succeeded;
  }
  ExternalDBApplicationResult OnShutdown(const Ref<ApplicationServices::ControlledApplication>&) override {
    return ExternalDBApplicationResult::Succeeded;
  }
};

}  // namespace models
