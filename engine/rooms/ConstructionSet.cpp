/*
 * Keeps a fixed catalogue of constructions and the sets that choose from it. A set stores one id
 * for each kind, at the kind's own number, and getConstruction turns that id back into a row of
 * the catalogue. The project's set is known by its flag, and is made when first asked for through
 * getOrAddOfProject.
 */
#include "engine/rooms/ConstructionSet.h"
#include <algorithm>
#include "engine/document/names.h"
#include "foundation/letters.h"

namespace Vantrel::Engine {

std::span<const ConstructionRow> constructionCatalogue() {
  // Built from the included list, one row for each entry. The rows are static, so spans and
  // pointers to them hold as long as the program runs.
  static constexpr ConstructionRow rows[]{
#define CONSTRUCTION(kind, ...) {ConstructionType::kind, __VA_ARGS__},
#include "engine/rooms/constructions.inc"
#undef CONSTRUCTION
  };
  return rows;
}

const ConstructionRow* findConstruction(ConstructionType kind, const std::string& id) {
  for (const ConstructionRow& row : constructionCatalogue())
    if (row.kind == kind && equalIgnoringCase(row.id, id)) return &row;
  return nullptr;
}

ElementId ConstructionSetBase::create(ADocument& document, const std::string& name) {
  const auto made = document.add<ConstructionSetBase>();
  made->name = name;
  // Adds an entry even for a kind without rows, or the later ones would move down and no longer
  // stand at their kind's number.
  for (int kind = 0; kind < int(ConstructionType::NoOfConstructionTypes); ++kind) {
    const auto rows = constructionCatalogue();
    const auto first = std::find_if(rows.begin(), rows.end(), [&](const auto& r) { return int(r.kind) == kind; });
    made->constructionIds.appendOne(first == rows.end() ? "" : first->id);
  }
  makeNameUnique(*made);
  return made->id();
}

const ConstructionSetBase* ConstructionSetBase::findOfProject(const ADocument& document) {
  const ConstructionSetBase* found = nullptr;
  document.each<ConstructionSetBase>([&](const ConstructionSetBase& set) {
    if (!found && set.isOfProject) found = &set;
  });
  return found;
}
ElementId ConstructionSetBase::getOrAddOfProject(ADocument& document) {
  if (const ConstructionSetBase* known = findOfProject(document)) return known->id();
  const ElementId made = create(document, "<Building>");
  // Flagged only after it is made. Its name may have been changed to make it unique, so the flag
  // and not the name tells which set it is.
  document.edit(document.at<ConstructionSetBase>(made))->isOfProject = true;
  return made;
}

// Null for a kind beyond the stored entries, and for an id that the catalogue does not have.
const ConstructionRow* ConstructionSetBase::getConstruction(ConstructionType kind) const {
  const int at = int(kind);
  return at >= 0 && at < constructionIds.size() ? findConstruction(kind, constructionIds[at]) : nullptr;
}
// The id is stored unchecked; one that the catalogue lacks shows when it is looked up.
void ConstructionSetBase::setConstruction(ConstructionType kind, const std::string& id) {
  constructionIds[int(kind)] = id;
}

}  // namespace Vantrel::Engine
