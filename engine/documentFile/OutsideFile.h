// A file outside of the model that an element refers to: a linked model, a drawing, the images of a material. A field
// of this type is all that it takes. By that the reference is found, listed in the model's file, and led elsewhere by
// those who change the list there:
//   FIELD(OutsideFile, file);
#pragma once
#include "engine/document/ADocument.h"
#include "runtime/enumerations/Documents.h"

namespace Vantrel::Engine {

using Tarsil::DB::ExternalFileReferenceType, Tarsil::DB::LinkedFileStatus, Tarsil::DB::MaterialPropertyPathType,
    Tarsil::DB::PathType;

struct OutsideFile {
  struct Image {
    std::string path;
    PathType pathType = PathType::Relative;
    bool wanted = true;
    static constexpr auto members() { return std::tuple(&Image::path, &Image::pathType, &Image::wanted); }
  };
  ExternalFileReferenceType type = ExternalFileReferenceType::None;
  PathType pathType = PathType::Relative;
  std::string path{};   // as it is written; a relative one leads on from the folder of the model, when that has one
  std::string found{};  // where the file was last: the model may have been saved in another folder since
  bool wanted = true;
  kvx::map<MaterialPropertyPathType, Image> images{};  // of a material

  static constexpr auto members() {
    return std::tuple(&OutsideFile::type, &OutsideFile::pathType, &OutsideFile::path, &OutsideFile::found,
                      &OutsideFile::wanted, &OutsideFile::images);
  }
};

// As a model in that file names it. Before it was saved, the model could not say where something lies beside it.
OutsideFile seenFrom(const std::string& model, OutsideFile file);

const OutsideFile* outsideFileOf(const Element& e);                   // null: it refers to none
std::vector<ElementId> getOutsideFileIds(const ADocument& document);  // of those that do; ascending

// Of an element, what follows from such a file, as the lines of a linked drawing do. Whoever opens the model brings it
// up to date: so it is no change that anybody has made, and each may have it as his own copy of the file says.
class ShowsFile {
public:
  virtual FieldSet getShown() const = 0;  // kAllFields: the element comes and goes with what the file says
protected:
  ~ShowsFile() = default;
};
FieldSet getShownFields(const Element& e);  // none: it shows no file
// The element as it would be before anybody has looked at the file.
Owner<Element> withoutShown(const Element& e);

// What a model's file says of them beside its elements. What is desired there holds from the next opening on.
struct OutsideFiles {
  struct Entry {
    OutsideFile lastSaved, desired;
    static constexpr auto members() { return std::tuple(&Entry::lastSaved, &Entry::desired); }
  };
  bool isTransmitted = false;
  std::string userData{};                // of the tool that wrote it
  kvx::map<ElementId, Entry> entries{};  // by the elements that refer to them
  static constexpr auto members() {
    return std::tuple(&OutsideFiles::isTransmitted, &OutsideFiles::userData, &OutsideFiles::entries);
  }

  static OutsideFiles of(const ADocument& document, const std::string& model);  // in that file
  std::string toBytes() const;
  static OutsideFiles fromBytes(std::string_view bytes);
};

}  // namespace Vantrel::Engine
