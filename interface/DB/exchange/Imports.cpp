// Files of other programs that are brought into a model.
#include <filesystem>
#include "engine/application/TarsilApplication.h"
#include "engine/images/RasterImage.h"
#include "engine/views/DBView.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Element.h"
#include "interface/DB/exchange/ImportOptions.h"
#include "interface/DB/views/View.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;

bool Document::Import(const String& file, const Ref<ImageImportOptions>& options, const Ref<View>& view,
                      Ref<DB::Element>& element) {
  return call(
      this,
      [&](const eng::DBView& in) {
        element = nullptr;
        eng::ADocument& document = engine(this);
        auto& application = eng::TarsilApplication::of(document);
        if (document.isLimited(eng::ADocument::Importing) || application.isAPITempLimited(eng::ADocument::Importing))
          throw InvalidOperationException("Import is temporarily disabled.");
        const std::string& path = file;
        if (path.empty()) throw ArgumentException("file is NullOrEmpty", "file");
        if (!std::filesystem::exists(path)) throw FileNotFoundException(path);
        const Ref<ImageImportOptions> how = options ? options : New<ImageImportOptions>();
        const int dotsPerInch = how->get_Resolution();
        if (dotsPerInch < 1 || dotsPerInch > 10000) throw ArgumentException("OutOfRange", "options.Resolution");
        if (!in.canBePrinted()) throw ArgumentException("CanBePrinted = false", "view");
        const XYZ at = how->get_RefPoint().IsNull() ? eng::geo::toXYZ(in.getFrame().origin) : how->get_RefPoint();
        constexpr auto kImage = ImportExportFileFormat::Image;
        const auto import = [&] {
          element = create<DB::Element>(document, "", [&](eng::ADocument&) {
            return eng::RasterImage::create(in, path, dotsPerInch, at, how->get_Placement());
          });
          return eng::Err::None;
        };
        const bool allowed = application.raise<eng::FileImportingEventArgs>(&document, path, kImage);
        try {
          return eng::TarsilApplication::perform(allowed, import, [&](eng::TarsilAPIEventStatus status) {
                   application.report<eng::FileImportedEventArgs>(&document, status, path, kImage,
                                                                  element ? element->get_Id() : ElementId());
                 }) == eng::Err::None;
        } catch (const InvalidDataStreamException&) { throw ArgumentException("", ""); }
      },
      ARG(view));
}

}  // namespace Vantrel::Tarsil::DB
