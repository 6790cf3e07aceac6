#pragma once
#include <vector>
#include "interface/core/Held.h"
#include "runtime/enumerations/Documents.h"
#include "runtime/String.h"

namespace Vantrel::Engine {
class TransmissionData;
}
namespace Vantrel::Tarsil::DB {

class ExternalFileReference;
class ModelPath;

// What a model's file says of the files that the model refers to. It is read and written without opening the model, and
// what it desires holds from the next opening on.
class TransmissionData : public Owning<Vantrel::Engine::TransmissionData> {
public:
  using Owning::Owning;
  explicit TransmissionData(const Ref<TransmissionData>& other);
  static Ref<TransmissionData> ReadTransmissionData(const Ref<ModelPath>& path);
  static void WriteTransmissionData(const Ref<ModelPath>& path, const Ref<TransmissionData>& data);
  static bool IsDocumentTransmitted(const Ref<ModelPath>& filePath);

  bool get_IsTransmitted() const;
  void set_IsTransmitted(bool isTransmitted);
  String get_UserData() const;  // a text of the tool that wrote it
  void set_UserData(const String& userData);
  int get_Version() const;
  std::vector<ElementId> GetAllExternalFileReferenceIds() const;
  Ref<ExternalFileReference> GetLastSavedReferenceData(ElementId elemId) const;  // null: the element holds none
  Ref<ExternalFileReference> GetDesiredReferenceData(ElementId elemId) const;
  void SetDesiredReferenceData(ElementId elemId, const Ref<ModelPath>& path, PathType pathType, bool shouldLoad);
  void SetDesiredReferenceData(ElementId elemId, MaterialPropertyPathType materialPathType, const Ref<ModelPath>& path,
                               PathType pathType, bool shouldLoad);
};

}  // namespace Vantrel::Tarsil::DB
