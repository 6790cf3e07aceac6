/*
 * Reads the list of outside files from a stored model, changes what is desired in memory and
 * writes the list back. read() comes first, since it also sets model_, from which relative paths
 * are reckoned; changes reach a file with write() alone. The setters check the new path with
 * written() before they change an entry, so a refused call leaves it as it was.
 */
#include "engine/files/TransmissionData.h"
#include <filesystem>
#include "engine/documentFile/DocumentFile.h"
#include "engine/files/ModelPath.h"

namespace Vantrel::Engine {

namespace fs = std::filesystem;

TransmissionData TransmissionData::read(const std::string& model) {
  TransmissionData data;
  // Fills the inherited part alone; model_ is set on its own below.
  static_cast<OutsideFiles&>(data) = DocumentFile::outsideFiles(model);
  // Absolute, so that a later change of the working directory does not move the folder from which
  // paths lead on.
  data.model_ = fs::absolute(model).lexically_normal();
  return data;
}
void TransmissionData::write(const std::string& model) const { DocumentFile::setOutsideFiles(model, *this); }

std::vector<ElementId> TransmissionData::getIds() const {
  std::vector<ElementId> ids;
  for (const auto& [id, entry] : entries) ids.push_back(id);
  return ids;
}
// The member pointer chooses between lastSaved and desired. The result is a copy: changing it does
// not change the list.
std::optional<ImportFileData> TransmissionData::get(ElementId id, OutsideFile Entry::*which) const {
  const auto entry = entries.find(id);
  if (entry == entries.end()) return {};
  return ImportFileData{entry->second.*which, id, model_};
}
OutsideFiles::Entry& TransmissionData::at(ElementId id) {
  const auto entry = entries.find(id);
  if (entry == entries.end()) throw ArgumentException("The element holds no external file reference.", "elemId");
  return entry->second;
}

// The path as a reference of that kind has it, wherever it was given from.
static std::string written(const std::string& path, ExternalFileReferenceType type, PathType pathType,
                           const std::string& model) {
  // A server path needs the type Server, and that type needs a server path.
  if (!ImportFileData::isValidPathType(type, pathType) ||
      ModelPath::serverPathIn(path).has_value() != (pathType == PathType::Server))
    throw ArgumentException("The type does not fit the path, or a reference of this kind.", "pathType");
  const fs::path folder = fs::path(model).parent_path();
  // With the model /work/a/House.tarsil, /work/b/Wall.png is written as ../b/Wall.png. A path that
  // is relative already stays as it is.
  if (pathType == PathType::Relative && fs::path(path).is_absolute()) return fs::path(path).lexically_relative(folder);
  // A relative path leads on from the folder of the model here, not from the working directory; an
  // absolute one replaces the folder.
  if (pathType == PathType::Absolute) return (folder / path).lexically_normal();
  return path;
}

void TransmissionData::setDesired(ElementId id, const std::string& path, PathType pathType, bool shouldLoad) {
  OutsideFile& desired = at(id).desired;
  // The type of the reference stays; it decides which path types are allowed.
  desired.path = written(path, desired.type, pathType, model_);
  desired.pathType = pathType;
  desired.found.clear();  // else a path that leads nowhere would still find the old file
  desired.wanted = shouldLoad;
}
void TransmissionData::setDesiredImage(ElementId id, MaterialPropertyPathType which, const std::string& path,
                                       PathType pathType, bool shouldLoad) {
  OutsideFile& desired = at(id).desired;
  const auto image = desired.images.find(which);
  // Images can be led elsewhere here, but not added.
  if (image == desired.images.end()) throw ArgumentException("There is no such image.", "materialPathType");
  image->second = {written(path, desired.type, pathType, model_), pathType, shouldLoad};
}

}  // namespace Vantrel::Engine
