/*
 * Finds the files outside a model that its elements refer to, by looking through the fields of
 * their runtime classes for one of type OutsideFile. The ids found that way lead to the list for
 * the model's file, where paths are first turned to suit the model's folder. Elements can also be
 * stripped of what they merely show of such a file.
 */
#include "engine/documentFile/OutsideFile.h"
#include <filesystem>
#include "engine/elements/fieldTypes.h"

namespace Vantrel::Engine {

static const Field* fieldOf(const ARuntimeClass& c) {
  for (const Field& f : c.fields)
    if (f.type == &fieldType<OutsideFile>()) return &f;
  return nullptr;
}

const OutsideFile* outsideFileOf(const Element& e) {
  const Field* f = fieldOf(e.getRuntimeClass());
  const auto* file = f ? static_cast<const OutsideFile*>(f->of(e)) : nullptr;
  return file && file->type != ExternalFileReferenceType::None ? file : nullptr;
}

std::vector<ElementId> getOutsideFileIds(const ADocument& document) {
  std::vector<ElementId> ids;
  for (const auto& c : ARuntimeClass::all())
    if (c->prototype && fieldOf(*c))
      document.elements().each(*c, [&](const Element& e) {
        if (outsideFileOf(e)) ids.push_back(e.id());
      });
  std::sort(ids.begin(), ids.end());
  ids.erase(std::unique(ids.begin(), ids.end()), ids.end());  // classes may stand above each other
  return ids;
}

FieldSet getShownFields(const Element& e) {
  // Made once, at the first call, in the order of the registered classes, so that a class number
  // is a place in it. A class without a prototype counts as showing nothing, and so does a number
  // beyond the end.
  static const std::vector<bool> can = [] {
    std::vector<bool> all;
    for (const auto& c : ARuntimeClass::all()) all.push_back(dynamic_cast<const ShowsFile*>(c->prototype.ptr()));
    return all;
  }();
  const auto number = std::size_t(e.getRuntimeClass().number);
  return number < can.size() && can[number] ? dynamic_cast<const ShowsFile&>(e).getShown() : 0;
}

Owner<Element> withoutShown(const Element& e) {
  const ARuntimeClass& c = e.getRuntimeClass();
  const FieldSet shown = getShownFields(e);
  Owner<Element> bare = ARuntimeClass::copyOf(e), fresh = c.create();
  // The shown values move into the fresh element and die with it, and its initial ones take their
  // place.
  for (const Field& f : c.fields)
    if (f.bit & shown) f.type->swap(f.of(*bare), f.of(*fresh));
  if (const OutsideFile* file = outsideFileOf(*bare)) const_cast<OutsideFile*>(file)->found.clear();
  return bare;
}

OutsideFile seenFrom(const std::string& model, OutsideFile file) {
  const std::filesystem::path path = file.path;
  // With the model /a/b/m and the file /a/c/d, the path becomes ../c/d. An unsaved model has no
  // folder to start from, so the path stays.
  if (!model.empty() && file.pathType == PathType::Relative && path.is_absolute())
    file.path = path.lexically_relative(std::filesystem::path(model).parent_path());
  return file;
}

OutsideFiles OutsideFiles::of(const ADocument& document, const std::string& model) {
  OutsideFiles all;
  for (const ElementId id : getOutsideFileIds(document)) {
    const OutsideFile file = seenFrom(model, *outsideFileOf(*document.find(id)));
    all.entries[id] = {file, file};
  }
  return all;
}

std::string OutsideFiles::toBytes() const {
  Writer w;
  write(w, *this);
  return std::move(w.bytes());
}
OutsideFiles OutsideFiles::fromBytes(std::string_view bytes) {
  OutsideFiles all;
  Reader r(bytes);
  read(r, all);
  return all;
}

}  // namespace Vantrel::Engine
