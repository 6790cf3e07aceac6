// Files of other programs that are brought into a model.
#include <filesystem>
#include "engine/application/TarsilApplication.h"
#include "engine/exchange/importGbxml.h"
#include "engine/images/RasterImage.h"
#include "engine/views/DBView.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Element.h"
#include "interface/DB/exchange/ImportOptions.h"
#include "interface/DB/views/View.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;

static void requireImportable(const eng::ADocument& document) {
  if (document.isLimited(eng::ADocument::Importing) ||
      eng::TarsilApplication::of(document).isAPITempLimited(eng::ADocument::Importing))
    throw InvalidOperationException("Import is temporarily disabled.", FunctionId::ofMember());
}
static void requireFile(const std::string& path) {
  if (path.empty()) throw ArgumentException("file is NullOrEmpty", "file", FunctionId::ofMember());
  if (!std::filesystem::exists(path)) throw FileNotFoundException(path, FunctionId::ofMember());
}

// Says what is about to come in, and how it ended. Import gives the id of what has come, if that is one element.
static bool bringIn(eng::ADocument& document, const std::string& path, ImportExportFileFormat format,
                    FunctionRef<ElementId()> import) {
  auto& application = eng::TarsilApplication::of(document);
  ElementId made;
  const auto bring = [&] {
    made = import();
    return eng::Err::None;
  };
  const bool allowed = application.raise<eng::FileImportingEventArgs>(&document, path, format);
  return application.perform("Import " + path, allowed, bring, [&](eng::TarsilAPIEventStatus status) {
    application.report<eng::FileImportedEventArgs>(&document, status, path, format, made);
  }) == eng::Err::None;
}

bool Document::Import(const String& file, const Ref<ImageImportOptions>& options, const Ref<View>& view,
                      Ref<DB::Element>& element) {
  return call(
      this,
      [&](const eng::DBView& in) {
        element = nullptr;
        eng::ADocument& document = engine(this);
        requireImportable(document);
        const std::string& path = file;
        requireFile(path);
        const Ref<ImageImportOptions> how = options ? options : New<ImageImportOptions>();
        const int dotsPerInch = how->get_Resolution();
        if (dotsPerInch < 1 || dotsPerInch > 10000) throw ArgumentException("OutOfRange", "options.Resolution");
        if (!in.canBePrinted()) throw ArgumentException("CanBePrinted = false", "view");
        const XYZ at = how->get_RefPoint().IsNull() ? eng::geo::toXYZ(in.getFrame().origin) : how->get_RefPoint();
        try {
          return bringIn(document, path, ImportExportFileFormat::Image, [&] {
            element = create<DB::Element>(document, "", [&](eng::ADocument&) {
              return eng::RasterImage::create(in, path, dotsPerInch, at, how->get_Placement());
            });
            return element->get_Id();
          });
        } catch (const InvalidDataStreamException&) { throw ArgumentException("", ""); }
      },
      ARG(view));
}

bool Document::Import(const String& file, const Ref<GBXMLImportOptions>&) {
  return call(
      [&](const std::string& path) {
        eng::ADocument& document = engine(this);
        requireImportable(document);
        requireFile(path);
        const auto refuse = [](const char* why) { throw ArgumentException(why, "file", FunctionId::ofMember()); };
        try {
          return bringIn(document, path, ImportExportFileFormat::GBXML, [&] {
            change(document, [&] {
              if (eng::importGbxml(document, path) != eng::Err::None)
                refuse("The GBXml file does not contains what it should!");
            });
            return ElementId();
          });
        } catch (const InvalidDataStreamException&) {
          refuse("The GBXml file is not valid for importing!");
          return false;
        }
      },
      ARG(file));
}

}  // namespace Vantrel::Tarsil::DB
