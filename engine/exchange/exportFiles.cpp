/*
 * Builds the paths that exports write to, first one from a folder, a name and an ending, then from
 * it one for each view, keeping the names already given so that none comes twice.
 */
#include "engine/exchange/exportFiles.h"
#include <strings.h>
#include "engine/document/ADocument.h"
#include "engine/views/Sheet.h"
#include "runtime/files/fileName.h"

namespace Vantrel::Engine {

// Upper and lower case count as equal: "Plan.DXF" without ".dxf" is "Plan", so an ending that is
// already there is not doubled. A path shorter than the ending comes back whole.
static std::string without(const std::string& path, const std::string& ending) {
  const std::size_t rest = path.size() - std::min(path.size(), ending.size());
  return strcasecmp(path.c_str() + rest, ending.c_str()) == 0 ? path.substr(0, rest) : path;
}

std::string exportPath(const ADocument& document, const std::string& folder, const std::string& name,
                       const std::string& ending) {
  // A name without a dot gives npos, and substr then keeps all of it.
  const std::string file = document.getFileName(), own = file.substr(0, file.rfind('.'));
  return folder + "/" + (name.empty() ? own : without(name, ending)) + ending;
}

// "Floor plan - Level 1", or a sheet's number and name. Nothing in it leads to another folder.
static std::string fileNameOf(const DBView& view) {
  const auto* sheet = cast<DBViewDrafting>(&view);
  const std::string name = (sheet ? "Sheet - " + sheet->number : nameOf(view.getViewType())) + " - " + view.name;
  return toFileName(name);
}

std::string ExportFiles::next(const DBView& view, const std::string& ending) {
  const std::string path = without(path_, ending);
  if (!areSeveral_) return path + ending;
  const auto isFree = [&](const std::string& name) { return taken_.find(name) == taken_.end(); };
  const std::string name = toFreeFileName(fileNameOf(view), isFree);
  taken_.insert(name);
  return path + " - " + name + ending;
}

}  // namespace Vantrel::Engine
