/*
 * Works out where a file outside the model lies and whether it is there, from the path as it is
 * written, its path type and the place of the model. Paths go through resolve(), and statusOf()
 * looks at the disk anew with each question, so nothing here is remembered.
 * getExternalFileReference() makes the copies on which the methods work; a change to such a copy
 * does not reach the element by itself.
 */
#include "engine/files/ImportFileData.h"
#include <filesystem>
#include "engine/application/ApplicationOptions.h"
#include "engine/files/ModelPath.h"

namespace Vantrel::Engine {

namespace fs = std::filesystem;

// With the error code the call does not throw: a folder that cannot be entered counts as no file.
static bool isFile(const std::string& path) {
  std::error_code none;
  return fs::is_regular_file(path, none);
}

// Paths of content lead on from the libraries that the user has set.
static std::string findContent(const std::string& path) {
  const auto& libraries = IApplication::current().service<ApplicationOptions>().libraryPaths;
  // The first library that has the file wins, so their order matters.
  for (const auto& [name, folder] : libraries)
    if (const std::string there = (fs::path(folder) / path).lexically_normal(); isFile(there)) return there;
  // Not found: the path goes back as it was given, and the status then depends on whether it leads
  // to a file by itself.
  return path;
}

static std::string resolve(const std::string& path, PathType type, const std::string& model) {
  // An empty path stays empty; joined below, it would become the folder of the model.
  if (type == PathType::Server || path.empty()) return path;
  if (type == PathType::Content) return findContent(path);
  // An absolute path replaces the folder in this join, so it needs no case of its own. For the
  // model /work/a/House.tarsil, "../b/Wall.png" becomes /work/b/Wall.png.
  return fs::absolute(fs::path(model).parent_path() / path).lexically_normal();
}

static LinkedFileStatus statusOf(const std::string& path, bool wanted) {
  // Comes before the look at the disk: a file that is not wanted is Unloaded even where it is
  // missing.
  if (!wanted) return LinkedFileStatus::Unloaded;
  return isFile(path) ? LinkedFileStatus::Loaded : LinkedFileStatus::NotFound;
}

OutsideFile referTo(const std::string& file, ExternalFileReferenceType type, const std::string& model) {
  return seenFrom(model, {type, PathType::Relative, file, file});
}

// A relative path is tried beside the model first, then where the file was last: so links outlive both a copy of the
// folder and a model that is saved elsewhere.
std::string findOutsideFile(const OutsideFile& file, const std::string& model) {
  const std::string path = resolve(file.path, file.pathType, model);
  // If the file is not beside the model and no earlier place is known, the resolved path is
  // returned all the same, and callers find NotFound there.
  return file.pathType == PathType::Relative && !file.found.empty() && !isFile(path) ? file.found : path;
}

std::string ImportFileData::getAbsolutePath() const { return findOutsideFile(*this, model); }
LinkedFileStatus ImportFileData::getLinkedFileStatus() const { return statusOf(getAbsolutePath(), wanted); }

bool ImportFileData::isValidPathType(ExternalFileReferenceType type, PathType pathType) {
  if (type == ExternalFileReferenceType::None || !isMember(pathType)) return false;
  // Links to models may lead to a server but not into the content libraries; for the other kinds
  // it is the reverse.
  const bool isModel = type == ExternalFileReferenceType::TarsilLink;
  return isModel ? pathType != PathType::Content : pathType != PathType::Server;
}
bool ImportFileData::isValid() const {
  if (!isValidPathType(pathType) || path.empty()) return false;
  // Text and type must agree both ways: a server path marked Relative is invalid, and so is a
  // plain path marked Server.
  return ModelPath::serverPathIn(path).has_value() == (pathType == PathType::Server);
}

// --- images of a material

std::vector<MaterialPropertyPathType> ImportFileData::getImageTypes() const {
  std::vector<MaterialPropertyPathType> types;
  for (const auto& [type, image] : images) types.push_back(type);
  return types;
}
const OutsideFile::Image& ImportFileData::getImage(MaterialPropertyPathType which) const {
  const auto image = images.find(which);
  if (image == images.end()) throw ArgumentException("There is no such image.", "pathType");
  return image->second;
}
std::string ImportFileData::getAbsoluteImagePath(MaterialPropertyPathType which) const {
  const Image& image = getImage(which);
  // Images have no second place to try, unlike the file in findOutsideFile().
  return resolve(image.path, image.pathType, model);
}
LinkedFileStatus ImportFileData::getImageStatus(MaterialPropertyPathType which) const {
  return statusOf(getAbsoluteImagePath(which), getImage(which).wanted);
}
OutsideFile::Image& ImportFileData::imageToChange(MaterialPropertyPathType which) {
  if (type != ExternalFileReferenceType::Material || !isMember(which))
    throw ArgumentException("Only materials have images, and only of the kinds that are listed.", "pathType");
  // Adds an empty image where there is none. The check stands before it so that a refused call
  // adds nothing.
  return images[which];
}

std::optional<ImportFileData> getExternalFileReference(const ADocument& document, ElementId id) {
  const Element* e = document.find(id);
  const OutsideFile* file = e ? outsideFileOf(*e) : nullptr;
  if (!file) return {};
  return ImportFileData{seenFrom(document.getPathName(), *file), id, document.getPathName()};
}

}  // namespace Vantrel::Engine
