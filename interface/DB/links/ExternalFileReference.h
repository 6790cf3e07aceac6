// References of a model to files outside of it: linked models, drawings, images.
#pragma once
#include <optional>
#include <vector>
#include "interface/core/Held.h"
#include "runtime/enumerations/Documents.h"
#include "runtime/String.h"

namespace Vantrel::Engine {
struct ImportFileData;
}
namespace Vantrel::Tarsil::DB {

class Document;
class ModelPath;

class ExternalFileReference : public Owning<Vantrel::Engine::ImportFileData> {  // a copy: changing it changes no model
public:
  using Owning::Owning;
  DB::PathType get_PathType() const;
  DB::ExternalFileReferenceType get_ExternalFileReferenceType() const;
  Ref<ModelPath> GetPath() const;          // as the model holds it
  Ref<ModelPath> GetAbsolutePath() const;  // as it leads on from the model's file
  LinkedFileStatus GetLinkedFileStatus() const;
  ElementId GetReferencingId() const;  // the element that holds it
  static bool IsValidExternalFileReference(const Ref<ExternalFileReference>& data);
  bool IsValidPathTypeForExternalFileReference(DB::PathType pathType) const;

  // The images of a material
  bool HasMaterialPath(MaterialPropertyPathType pathType) const;
  std::vector<MaterialPropertyPathType> GetMaterialPropertyPathTypes() const;
  Ref<ModelPath> GetMaterialPath(MaterialPropertyPathType pathType) const;
  Ref<ModelPath> GetAbsoluteMaterialPath(MaterialPropertyPathType pathType) const;
  DB::PathType GetMaterialPathType(MaterialPropertyPathType pathType) const;
  LinkedFileStatus GetMaterialPathStatus(MaterialPropertyPathType pathType) const;
  void SetMaterialPath(MaterialPropertyPathType pathType, const Ref<ModelPath>& path);
  void SetMaterialPathType(MaterialPropertyPathType materialPathType, DB::PathType pathType);
  void SetMaterialPathStatus(MaterialPropertyPathType pathType, LinkedFileStatus loadStatus);  // Loaded or Unloaded
};

class ExternalFileUtils {
public:
  static bool IsExternalFileReference(const Ref<Document>& aDoc, ElementId elemId);
  static Ref<ExternalFileReference> GetExternalFileReference(const Ref<Document>& aDoc, ElementId elemId);  // or null
  static std::vector<ElementId> GetAllExternalFileReferences(const Ref<Document>& aDoc);
};

}  // namespace Vantrel::Tarsil::DB
