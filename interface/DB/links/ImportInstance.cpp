/*
 * Brings drawings into a document, as a link or as an import, and handles the family visibility of
 * the instance that results. Document::Import and Document::Link differ only in a flag and share
 * bringIn, which checks the limits, raises the importing event, does the work inside a change and
 * reports the outcome.
 */
#include "interface/DB/links/ImportInstance.h"
#include "engine/application/TarsilApplication.h"
#include "engine/imports/ImportInstance.h"
#include "engine/views/DBView.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/exchange/ImportOptions.h"
#include "interface/DB/families/FamilyElementVisibility.h"
#include "interface/DB/views/View.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;

static bool isInFamily(const ImportInstance* import) {
  return Document::of(documentOf(import))->get_IsFamilyDocument();
}
// Outside a family document the answer is null, while SetVisibility throws there.
Ref<FamilyElementVisibility> ImportInstance::GetVisibility() const {
  return call([&] { return isInFamily(this) ? copyOut<FamilyElementVisibility>(engine(this).visibility) : nullptr; });
}
void ImportInstance::SetVisibility(const Ref<FamilyElementVisibility>& visibility) {
  call([&] {
    // Comes before the null check, so in a project even a null visibility gives
    // InvalidOperationException.
    if (!isInFamily(this)) throw InvalidOperationException("Visibility is accessible only in family document.");
    if (!visibility) throw ArgumentNullException("famelemvisb");
    const auto type = visibility->get_VisibilityType();
    change(this, "Document regeneration failed.",
           [&] { edit(this)->visibility = visibility->getFamElemVisibility(type); });
  });
}
bool ImportInstance::get_IsLinked() const { return get<&Engine::isLinked>(this); }

// --- how they come

static bool bringIn(const Document* self, bool linked, const Arg<String>& file, const Ref<DWGImportOptions>& options,
                    const Arg<Ref<View>>& view, ElementId& elementId) {
  return call(
      self,
      [&](const std::string& path, const eng::DBView& in) {
        eng::ADocument& document = engine(self);
        eng::TarsilApplication& application = eng::TarsilApplication::of(document);
        const char* const action = linked ? "Link" : "Import";
        // Either the document or the whole application can forbid importing for the time being;
        // links are held to the same limit.
        if (document.isLimited(eng::ADocument::Importing) || application.isAPITempLimited(eng::ADocument::Importing))
          throw InvalidOperationException(std::string(action) + " is temporarily disabled.");
        constexpr auto format = ImportExportFileFormat::DXF;
        // Without options the engine's defaults apply.
        const eng::DWGImportOptions how = options ? engine(options) : eng::DWGImportOptions();
        // Cleared first, so the caller and the report see an empty id if nothing is brought in,
        // not one left over from an earlier call.
        elementId = {};
        const auto bring = [&] {
          elementId = change(document, "Regeneration failed.",
                             [&] { return eng::importDrawing(document, path, how, in, linked); });
          return eng::Err::None;
        };
        // Takes elementId by reference and so reads it when it is called: the new id after bring
        // has succeeded, else the empty one.
        const auto report = [&](Events::TarsilAPIEventStatus status) {
          application.report<eng::FileImportedEventArgs>(&document, status, path, format, elementId);
        };
        const bool allowed = application.raise<eng::FileImportingEventArgs>(&document, path, format);
        // The parentheses are needed: action is a char pointer, and action + ' ' would move that
        // pointer instead of joining text. With the path a.dxf and linked true the name is "Link
        // a.dxf".
        return application.perform(action + (' ' + path), allowed, bring, report) == eng::Err::None;
      },
      file, view);
}
bool Document::Import(const String& file, const Ref<DWGImportOptions>& options, const Ref<View>& pDBView,
                      ElementId& elementId) {
  return bringIn(this, false, ARG(file), options, ARG(pDBView), elementId);
}
bool Document::Link(const String& file, const Ref<DWGImportOptions>& options, const Ref<View>& pDBView,
                    ElementId& elementId) {
  return bringIn(this, true, ARG(file), options, ARG(pDBView), elementId);
}

}  // namespace Vantrel::Tarsil::DB
