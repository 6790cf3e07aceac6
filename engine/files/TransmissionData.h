// The references of a model to files outside of it, as its file lists them: to be read, and led elsewhere, without
// opening the model. What is desired there holds from the next opening on; its next save begins a new list.
#pragma once
#include <optional>
#include "engine/files/ImportFileData.h"

namespace Vantrel::Engine {

class TransmissionData : public OutsideFiles {
  std::string model_;  // the file that it was read from
  std::optional<ImportFileData> get(ElementId id, OutsideFile Entry::*which) const;
  Entry& at(ElementId id);
public:
  static constexpr int version = 1;
  static TransmissionData read(const std::string& model);
  void write(const std::string& model) const;  // nothing else changes in that file

  std::vector<ElementId> getIds() const;
  std::optional<ImportFileData> getLastSaved(ElementId id) const { return get(id, &Entry::lastSaved); }
  std::optional<ImportFileData> getDesired(ElementId id) const { return get(id, &Entry::desired); }
  void setDesired(ElementId id, const std::string& path, PathType pathType, bool shouldLoad);
  void setDesiredImage(ElementId id, MaterialPropertyPathType which, const std::string& path, PathType pathType,
                       bool shouldLoad);
};

}  // namespace Vantrel::Engine
