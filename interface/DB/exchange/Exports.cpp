// Views as files: pictures, and drawings for other programs.
#include <filesystem>
#include "engine/application/Events.h"
#include "engine/application/TarsilApplication.h"
#include "engine/exchange/exportViews.h"
#include "engine/views/DBView.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/exchange/ExportOptions.h"
#include "runtime/fileName.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;
using eng::ADocument, eng::TarsilApplication;

static void requireExportable(const ADocument& document) {
  if (document.isLimited(ADocument::Exporting) ||
      TarsilApplication::of(document).isAPITempLimited(ADocument::Exporting))
    throw InvalidOperationException("Export is temporarily disabled.", FunctionId::ofMember());
}

// The folder must be there, and the name may lead to no other one.
static void requireTarget(const std::string& folder, const std::string& name) {
  if (folder.empty()) throw ArgumentException("NullOrEmpty", "folder", FunctionId::ofMember());
  if (!std::filesystem::is_directory(folder)) throw DirectoryNotFoundException(folder, FunctionId::ofMember());
  if (!name.empty() && !isFileName(name))
    throw ArgumentException("Contains invalid characters", "name", FunctionId::ofMember());
}
static void requirePrintable(const ADocument& document, const std::vector<ElementId>& views) {
  if (views.empty())
    throw ArgumentException("non empty list of views must be provided", "views", FunctionId::ofMember());
  for (const ElementId id : views) {
    const auto* view = document.find<eng::DBView>(id);
    if (!view || !view->canBePrinted())
      throw ArgumentException("CanBePrinted = false", "views", FunctionId::ofMember());
  }
}

// Says what is about to be written, and how it ended.
static eng::Err announced(ADocument& document, const std::string& path, ImportExportFileFormat format,
                          FunctionRef<eng::Err()> write) {
  TarsilApplication& application = TarsilApplication::of(document);
  return TarsilApplication::perform(
      application.raise<eng::FileExportingEventArgs>(&document, path, format), write,
      [&](auto status) { application.report<eng::FileExportedEventArgs>(&document, status, path, format); });
}

void Document::ExportImage(const Ref<ImageExportOptions>& options) const {
  call(
      [&](const eng::ImageExportOptions& wanted) {
        ADocument& document = engine(this);
        requireExportable(document);
        const eng::Err err = announced(document, wanted.filePath, ImportExportFileFormat::Image,
                                       [&] { return eng::exportImage(document, wanted); });
        if (err == eng::Err::Cancelled) throw OperationCanceledException("The export was cancelled.");
        requireDone(err, "Failed to export image due to an error with the inputs.");
      },
      ARG(options));
}

ElementId Document::SaveToProjectAsImage(const Ref<ImageExportOptions>& options) {
  return call(
      [&](const eng::ImageExportOptions& wanted) {
        return change(engine(this), "The image could not be saved.", [&] {
          const ElementId made = eng::saveToProjectAsImage(engine(this), wanted);
          if (made == ElementId())
            throw ArgumentException("The options do not name one view.", "options", FunctionId::ofMember());
          return made;
        });
      },
      ARG(options));
}

bool Document::Export(const String& folder, const String& name, const std::vector<ElementId>& views,
                      const Ref<DXFExportOptions>& options) const {
  return call(
      [&](const std::string& in, const std::string& called, const std::vector<ElementId>& ids,
          const eng::DXFExportOptions* given) {
        ADocument& document = engine(this);
        requireExportable(document);
        requireTarget(in, called);
        requirePrintable(document, ids);
        return announced(document, in + "/" + called, ImportExportFileFormat::DXF, [&] {
                 eng::exportDxf(document, in, called, ids, given ? *given : eng::DXFExportOptions());
                 return eng::Err::None;
               }) == eng::Err::None;
      },
      ARG(folder), ARG(name), ARG(views), OPTIONAL(options));
}

}  // namespace Vantrel::Tarsil::DB
