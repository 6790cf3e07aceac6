// What the larger examples share, and an add-in of your own may begin with: copy it. It finds things by their kinds and
// names, writes tables, draws pictures, and runs what builds something in every new project.
#pragma once
#include <tarsil/Creation.h>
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

// Gives it the largest of the usual scales in which its picture is no larger than that, in feet on paper. False: it
// shows nothing.
inline bool fitOnPaper(const Ref<View>& view, double width, double height) {
  for (const int scale : {20, 50, 75, 100, 200, 500, 1000}) {
    view->set_Scale(scale);
    const UV size = view->get_Outline()->get_Max() - view->get_Outline()->get_Min();
    if (size.get_U() == 0) return false;
    if (size.get_U() <= width && size.get_V() <= height) break;
  }
  return true;
}

// With lines around its cells. Columns: where each begins, and where the last one ends.
template<class Row> void writeTable(const Ref<ViewSheet>& sheet, const XYZ& corner, const std::vector<double>& columns,
                                    const std::vector<Row>& rows) {
  constexpr double height = 0.025;
  const Ref<Creation::Document> create = sheet->get_Document()->get_Create();
  const auto line = [&](double fromX, double fromY, double toX, double toY) {
    create->NewDetailCurve(sheet, Line::get_Bound(corner + XYZ(fromX, fromY, 0), corner + XYZ(toX, toY, 0)));
  };
  for (const double x : columns) line(x, 0, x, -height * double(rows.size()));
  line(0, 0, columns.back(), 0);
  double y = 0;
  for (const Row& row : rows) {
    for (std::size_t i = 0; i < row.size(); ++i)
      if (!row[i].empty())
        create->NewTextNote(sheet, corner + XYZ(columns[i] + 0.008, y - 0.006, 0), {1, 0, 0}, {0, 1, 0},
                            columns[i + 1] - columns[i] - 0.016, TextAlignFlags::TEF_ALIGN_LEFT, row[i]);
    y -= height;
    line(0, y, columns.back(), y);
  }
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
