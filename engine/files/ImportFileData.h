// A reference of a model to a file outside of it, as it is handed out: a copy that knows whose it is.
#pragma once
#include "engine/documentFile/OutsideFile.h"

namespace Vantrel::Engine {

struct ImportFileData : OutsideFile {
  ElementId holder;   // the element that refers to the file
  std::string model;  // the file of its model

  std::string getAbsolutePath() const;
  LinkedFileStatus getLinkedFileStatus() const;  // it does not open the file
  bool isValid() const;                          // it has a type and a path that fits
  bool isValidPathType(PathType pathType) const { return isValidPathType(type, pathType); }
  static bool isValidPathType(ExternalFileReferenceType type, PathType pathType);

  // The images of a material. One that it does not have is refused.
  bool hasImage(MaterialPropertyPathType which) const { return images.find(which) != images.end(); }
  std::vector<MaterialPropertyPathType> getImageTypes() const;
  const Image& getImage(MaterialPropertyPathType which) const;
  std::string getAbsoluteImagePath(MaterialPropertyPathType which) const;
  LinkedFileStatus getImageStatus(MaterialPropertyPathType which) const;
  Image& imageToChange(MaterialPropertyPathType which);  // which it gets with that, if it is of a material
};

// The reference that a model at that path gets to a file: it leads on from its folder, so both can be copied together.
OutsideFile referTo(const std::string& file, ExternalFileReferenceType type, const std::string& model);
// Where the file is, as the model at that path sees it.
std::string findOutsideFile(const OutsideFile& file, const std::string& model);

std::optional<ImportFileData> getExternalFileReference(const ADocument& document, ElementId id);  // none: it has none

}  // namespace Vantrel::Engine
