/*
 * Reads and edits what a model records of a file outside of it, and finds such records in a
 * document. A reference works on its own copy of an ImportFileData: the readers take their answers
 * from that copy, and the SetMaterial methods alter nothing else. ExternalFileUtils and Element
 * look a record up in the document by element id and hand out a new copy, or null where the
 * element has none. Paths are plain text in the engine and become ModelPath objects on the way
 * out.
 */
#include "interface/DB/links/ExternalFileReference.h"
#include "engine/files/ImportFileData.h"
#include "engine/files/ModelPath.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/document/ModelPath.h"
#include "interface/DB/elements/Element.h"

namespace Vantrel::Tarsil::DB {

using eng::ImportFileData;

// The one way from the engine's text to a ModelPath; SetMaterialPath goes back by userVisible, so
// both sides must keep to the user-visible form.
static Ref<ModelPath> toPath(const std::string& path) {
  return ModelPathUtils::ConvertUserVisiblePathToModelPath(path);
}

DB::PathType ExternalFileReference::get_PathType() const { return get<&ImportFileData::pathType>(this); }
DB::ExternalFileReferenceType ExternalFileReference::get_ExternalFileReferenceType() const {
  return get<&ImportFileData::type>(this);
}
Ref<ModelPath> ExternalFileReference::GetPath() const {
  return call([&] { return toPath(engine(this).path); });
}
Ref<ModelPath> ExternalFileReference::GetAbsolutePath() const {
  return call([&] { return toPath(engine(this).getAbsolutePath()); });
}
LinkedFileStatus ExternalFileReference::GetLinkedFileStatus() const {
  return get<&ImportFileData::getLinkedFileStatus>(this);
}
ElementId ExternalFileReference::GetReferencingId() const { return get<&ImportFileData::holder>(this); }
// Static because the reference to be judged is the argument, which is unwrapped by ARG like any
// other.
bool ExternalFileReference::IsValidExternalFileReference(const Ref<ExternalFileReference>& data) {
  return call([](const ImportFileData& d) { return d.isValid(); }, ARG(data));
}
bool ExternalFileReference::IsValidPathTypeForExternalFileReference(DB::PathType pathType) const {
  return call([&] { return engine(this).isValidPathType(pathType); });
}

// --- images of a material

bool ExternalFileReference::HasMaterialPath(MaterialPropertyPathType pathType) const {
  return call([&] { return engine(this).hasImage(pathType); });
}
std::vector<MaterialPropertyPathType> ExternalFileReference::GetMaterialPropertyPathTypes() const {
  return get<&ImportFileData::getImageTypes>(this);
}
// Throws an ArgumentException if the reference has no image of this kind, so ask HasMaterialPath
// first.
Ref<ModelPath> ExternalFileReference::GetMaterialPath(MaterialPropertyPathType pathType) const {
  return call([&] { return toPath(engine(this).getImage(pathType).path); });
}
Ref<ModelPath> ExternalFileReference::GetAbsoluteMaterialPath(MaterialPropertyPathType pathType) const {
  return call([&] { return toPath(engine(this).getAbsoluteImagePath(pathType)); });
}
DB::PathType ExternalFileReference::GetMaterialPathType(MaterialPropertyPathType pathType) const {
  return call([&] { return engine(this).getImage(pathType).pathType; });
}
LinkedFileStatus ExternalFileReference::GetMaterialPathStatus(MaterialPropertyPathType pathType) const {
  return call([&] { return engine(this).getImageStatus(pathType); });
}
// An image of this kind need not be there yet: imageToChange supplies the entry to write to, and
// from then on HasMaterialPath is true for it.
void ExternalFileReference::SetMaterialPath(MaterialPropertyPathType pathType, const Ref<ModelPath>& path) {
  call([&](const eng::ModelPath& p) { engine(this).imageToChange(pathType).path = p.userVisible(); }, ARG(path));
}
void ExternalFileReference::SetMaterialPathType(MaterialPropertyPathType materialPathType, DB::PathType pathType) {
  call([&] {
    // Asked before imageToChange, so a refused type does not leave a new, empty image entry
    // behind.
    if (!engine(this).isValidPathType(pathType))
      throw Exceptions::ArgumentException("Images cannot have a path of this type.", "pathType");
    engine(this).imageToChange(materialPathType).pathType = pathType;
  });
}
void ExternalFileReference::SetMaterialPathStatus(MaterialPropertyPathType pathType, LinkedFileStatus loadStatus) {
  call([&] {
    using enum LinkedFileStatus;
    if (loadStatus != Loaded && loadStatus != Unloaded)  // whether it is found is for the file to say
      throw Exceptions::ArgumentException("An image can be loaded or unloaded.", "loadStatus");
    // Only the wish is stored. GetMaterialPathStatus asks the engine for the status, which also
    // depends on whether the file is there.
    engine(this).imageToChange(pathType).wanted = loadStatus == Loaded;
  });
}

// --- of a document

static Ref<ExternalFileReference> referenceOf(const eng::ADocument& document, ElementId id) {
  // The result may be empty, which callers get as null; otherwise they get a copy that they own.
  const auto found = getExternalFileReference(document, id);
  return found ? copyOut<ExternalFileReference>(*found) : nullptr;
}

bool ExternalFileUtils::IsExternalFileReference(const Ref<Document>& aDoc, ElementId elemId) {
  return call([](const eng::ADocument& d, ElementId id) { return bool(getExternalFileReference(d, id)); }, ARG(aDoc),
              ARG(elemId));
}
Ref<ExternalFileReference> ExternalFileUtils::GetExternalFileReference(const Ref<Document>& aDoc, ElementId elemId) {
  return call([](const eng::ADocument& d, ElementId id) { return referenceOf(d, id); }, ARG(aDoc), ARG(elemId));
}
std::vector<ElementId> ExternalFileUtils::GetAllExternalFileReferences(const Ref<Document>& aDoc) {
  return call([](const eng::ADocument& d) { return getOutsideFileIds(d); }, ARG(aDoc));
}

bool Element::IsExternalFileReference() const {
  return call([&] { return bool(outsideFileOf(engine(this))); });
}
// Looks itself up by document and id, so the answer is the same as that of ExternalFileUtils for
// this element.
Ref<ExternalFileReference> Element::GetExternalFileReference() const {
  return call([&] { return referenceOf(engine(this).document(), engine(this).id()); });
}

}  // namespace Vantrel::Tarsil::DB
