// What a document does as a whole. Members that belong to a subject are defined beside its classes: get_WallTypes in
// walls/, Move in placement/.
#include "interface/DB/document/Document.h"
#include <filesystem>
#include "engine/application/TarsilApplication.h"
#include "engine/document/FailuresAccessor.h"
#include "engine/files/SaveOptions.h"
#include "engine/parameters/ParamDef.h"
#include "engine/project/ProjectInfo.h"
#include "interface/core/checks.h"
#include "interface/core/elements.h"
#include "interface/DB/document/ModelPath.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/elements/Element.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;
using eng::ADocument, eng::Err;

// Stands between callers of the interface and the engine's document. Members fetch the native
// model, check that the act is allowed now, let the engine do it, and turn its error codes into
// exceptions, false or an empty optional. Shorter overloads lead to the fullest one of their kind,
// which holds the checks. Changes need an open transaction; saving and closing ask for other
// conditions, and closing may save first.
Document::Document(Engine& document) : m_wpRefObject(&document) {}

// The first call makes the wrapper and leaves it with the engine's document; later calls return
// that same object, which keeps one object for each model.
Ref<Document> Document::of(Engine& document) {
  if (!document.wrapper) document.wrapper = New<Document>(document);
  return as<Document>(document.wrapper);
}

String Document::get_PathName() const { return get<&ADocument::getPathName>(this); }
String Document::get_Title() const { return get<&ADocument::getFileName>(this); }
bool Document::get_IsModifiable() const { return get<&ADocument::isModifiable>(this); }
bool Document::get_IsModified() const { return get<&ADocument::isModified>(this); }
bool Document::get_IsReadOnly() const { return get<&ADocument::isReadOnly>(this); }
bool Document::get_IsReadOnlyFile() const { return get<&ADocument::isReadOnlyFile>(this); }

// --- elements

Ref<DB::Element> Document::get_Element(ElementId id) const {
  return call([&](ElementId id) { return wrap<DB::Element>(engine(this).find(id)); }, ARG(id));
}
Ref<DB::Element> Document::get_Element(const String& uniqueId) const {
  return call(
      [&](const std::string& text) {
        // Text that is no unique id at all is an error of the caller and throws. A well-formed one
        // is first translated to the id that the element has in this document.
        const auto basis = eng::ElementBasis::fromString(text);
        if (!basis) throw ArgumentException("", "");
        return wrap<DB::Element>(engine(this).find(engine(this).currentId(*basis)));
      },
      ARG(uniqueId));
}

StorageType Document::get_TypeOfStorage(BuiltInParameter parameterId) const {
  return call([&] {
    // The result is not used: the call is there so that a closed document is reported, though the
    // answer does not depend on the model.
    engine(this);
    // The first class that knows the parameter decides, and within a class a field goes before a
    // property.
    for (const auto& c : eng::ARuntimeClass::all()) {
      if (const eng::Field* f = c->field(parameterId)) return f->storage;
      if (const eng::Property* p = c->property(parameterId)) return p->storage;
    }
    // Parameters that no class holds are looked up by their type of value. None counts as not
    // known and ends in the exception.
    const ParameterInfo* info = infoOf(parameterId);
    const StorageType storage = info ? eng::storageOf(info->type) : StorageType::None;
    if (storage != StorageType::None) return storage;
    throw InvalidOperationException("");
  });
}

std::optional<Document::Ids> Document::Delete(const Ids& ids) {
  return call([&]() -> std::optional<Ids> {
    ADocument& document = engine(this);
    Ids named = ids;
    // Null ids are passed over: {null, 7} deletes 7, while {null} leaves nothing to delete and
    // gives no value.
    std::erase_if(named, [](ElementId id) { return id.IsNull(); });
    if (named.empty() || !document.canDelete(named)) return {};
    Ids gone;
    // When the attempt does not end as Done, the list is dropped, so a caller never gets ids from
    // a deletion that failed.
    if (attempt(document, [&] { gone = document.remove(named); }) != Outcome::Done) return {};
    return gone;
  });
}
std::optional<Document::Ids> Document::Delete(const Ref<ElementSet>& elements) {
  return call(
      this, [&](const Ref<ElementSet>& set) { return Delete(idsOf(set)); }, ARG(elements));
}
std::optional<Document::Ids> Document::Delete(const Ref<DB::Element>& element) {
  return call(
      this, [&](const eng::Element& e) { return Delete(Ids{e.id()}); }, ARG(element));
}
std::optional<Document::Ids> Document::Delete(ElementId id) { return Delete(Ids{id}); }

Ref<DB::Document> Element::get_Document() const {
  // Goes through of, so elements of one model all lead to the same Document.
  return call([&] { return Document::of(engine(this).document()); });
}

// --- the model as a whole

static void requireModifiable(const ADocument& document, const char* otherwise) {
  // Asked before anything is settled, so that a missing transaction is not reported as a failed
  // regeneration.
  if (!document.isModifiable()) throw InvalidOperationException(otherwise);
}

bool Document::get_ReactionsAreUpToDate() const {
  return call([&] { return eng::FailuresAccessor::isUpToDate(engine(this)); });
}
void Document::Regenerate() {
  call([&] {
    requireModifiable(engine(this),
                      "Modification of the document is forbidden.  Typically, this is because there is no open "
                      "transaction;  consult documentation for Document.IsModified for other possible causes.");
    if (eng::FailuresAccessor::settle(engine(this)) != Err::None)
      throw RegenerationFailedException("Failed to regenerate.");
  });
}
void Document::AutoJoinElements() {  // joints follow from where the elements stand
  call([&] {
    // Settles the model just as Regenerate does; only the message and the type of exception
    // differ.
    requireModifiable(engine(this), "Modification of the document is forbidden.");
    if (eng::FailuresAccessor::settle(engine(this)) != Err::None)
      throw AutoJoinFailedException("Failed to autojoin elements.");
  });
}

// --- files

static void requireAllowed(const ADocument& document, unsigned limitation, const std::string& action) {
  validateNotLimited(document, limitation, action);
  // Closing is not held back here during a dynamic update, but a Close that saves meets this check
  // through Save.
  if (limitation == ADocument::Saving) validateNotInDynamicUpdate(document, action);
}
// For one save, the file shows this view.
class PreviewScope {
  ADocument& document_;
public:
  PreviewScope(ADocument& document, ElementId viewId) : document_(document) {
    // Checked before the field is set: when a constructor throws, its destructor does not run, and
    // nothing would clear the field.
    if (!eng::DocumentPreviewSettings::isViewIdValidForPreview(document, viewId))
      throw ArgumentException("options.PreviewViewId is not valid for generation of a preview.", "options",
                              FunctionId::ofMember());
    document.file.previewViewId = viewId;
  }
  // A copy would clear the field when it ends, while the first scope is still in use.
  PreviewScope(const PreviewScope&) = delete;
  // Clears the view rather than restoring an earlier one, so these scopes must not be nested. It
  // also runs when saving throws.
  ~PreviewScope() { document_.file.previewViewId = {}; }
};

bool Document::Save() { return Save(New<SaveOptions>()); }
bool Document::Save(const Ref<SaveOptions>& options) {
  return call([&] {
    if (!options) throw ArgumentNullException("options");
    ADocument& document = engine(this);
    requireAllowed(document, ADocument::Saving, "Save");
    const std::string path = document.getPathName();
    if (path.empty())
      throw InvalidOperationException(
          "File path must be already set to be able to save the document.It needs to be first saved using the SaveAs "
          "method instead.");
    // Asked at each save, as the file may have become read-only since it was opened.
    if (isReadOnly(path)) throw InvalidOperationException("The file is read-only, can not be saved.");
    // Needs a name: an unnamed object would end with this statement, before the file is written.
    const PreviewScope preview(document, engine(options).previewViewId);
    return eng::TarsilApplication::of(document).saveDocument(document, path) == Err::None;
  });
}

bool Document::SaveAs(const String& fileName) { return SaveAs(fileName, true); }
bool Document::SaveAs(const String& fileName, bool changeDocumentFilename) {
  const auto options = New<SaveAsOptions>();
  options->set_Rename(changeDocumentFilename);
  return SaveAs(fileName, options);
}
bool Document::SaveAs(const String& fileName, const Ref<SaveAsOptions>& options) {
  return call([&] {
    // A null name and an empty one are told apart: they throw different exceptions.
    if (fileName.IsNull()) throw ArgumentNullException("fileName");
    const std::string name = engine(fileName);
    if (name.empty()) throw ArgumentException("Non-empty string must be provided.", "fileName");
    if (!options) throw ArgumentNullException("options");
    ADocument& document = engine(this);
    requireAllowed(document, ADocument::Saving, "SaveAs");
    const eng::SaveAsOptions& how = engine(options);
    // Relative names count from the current directory, and dots are resolved in the text alone:
    // from /work, "models/../house" becomes /work/house.
    const std::string path = std::filesystem::absolute(name).lexically_normal();
    // Made ahead because it is thrown in two places: when the file is there beforehand, and when
    // the engine fails to write it.
    const InvalidOperationException exists("File already exists!");
    if (std::filesystem::exists(path)) {
      if (!how.overwriteExistingFile) throw exists;
      if (isReadOnly(path)) throw InvalidOperationException("The target file is read-only, can not be overwritten.");
    }
    const PreviewScope preview(document, how.previewViewId);
    // Tells the engine as well to keep an existing file, since one may appear between the check
    // above and the writing.
    const auto existing = how.overwriteExistingFile ? Existing::Replaced : Existing::Kept;
    const Err err = eng::TarsilApplication::of(document).saveDocument(document, path, existing, how.rename);
    if (err == Err::Failed) throw exists;  // another program was faster
    return err == Err::None;
  });
}

bool Document::Close() { return Close(true); }
bool Document::Close(bool saveModified) {
  return call([&] {
    ADocument& document = engine(this);
    requireAllowed(document, ADocument::Closing, "Close");
    auto& application = eng::TarsilApplication::of(document);
    if (application.activeDocument.ptr() == &document)
      throw InvalidOperationException("The active document may not be closed from the API.");
    // Comes before saving, so that a document that cannot be closed is refused without its file
    // being written.
    application.requireClosable(document);
    // Saves whether or not there are changes. A document without a path makes Save throw its own
    // exception; the one here is for a Save that returns false.
    if (saveModified && !Save()) throw InternalException("Failed to save the document before closing it.");
    return application.closeDocument(document) == Err::None;
  });
}

}  // namespace Vantrel::Tarsil::DB
