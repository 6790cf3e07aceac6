/*
 * Brings the types of a loaded family into the document in which that family is edited. Types are
 * matched by name: those already there get the loaded values, missing ones are added, and the rest
 * are removed. Ids differ between the two documents, so parameters and the elements that values
 * name are translated through the family's counterparts. All this runs in one sub-transaction, and
 * the user is told if it cannot be completed.
 */
#include "engine/families/editedFamily.h"
#include <algorithm>
#include "engine/document/FailuresAccessor.h"
#include "engine/document/IApplication.h"
#include "engine/document/UndoScope.h"
#include "engine/elements/fieldTypes.h"
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"

namespace Vantrel::Engine {

using Types = std::vector<const FamilySymbol*>;
static Types typesOf(const Family& family) { return family.document().users<&FamilySymbol::familyId>(family.id()); }
// Null if no type bears this name; of several, the first counts.
static const FamilySymbol* namesake(const Types& types, const FamilySymbol& type) {
  const auto found = std::ranges::find(types, type.name, &FamilySymbol::name);
  return found == types.end() ? nullptr : *found;
}

// What a value names and the editor does not know, as a material of the building, stays as it is there.
static void giveValues(const FamilySymbol& own, const FamilySymbol& type, const IdMap& there) {
  const Family& loaded = type.document().at<Family>(type.familyId);
  for (const ElementId id : loaded.getParamIds()) {
    const auto known = there.find(id);
    // Built-in parameters have negative ids, which are the same in both documents. Others need a
    // counterpart; without one the id stays empty and the value is not passed on.
    const ElementId inner = id.get_IntegerValue() < 0 ? id : known == there.end() ? ElementId() : known->second;
    ParameterValue value = type.getValue(id);
    // Index 0 means that there is no value. What a formula determines is left to the formula.
    bool isKnown = value.index() != 0 && !(inner == ElementId()) && !loaded.isDeterminedByFormula(id);
    if (auto* named = std::get_if<ElementId>(&value); named && named->get_IntegerValue() >= 0) {
      const auto here = there.find(*named);
      isKnown = isKnown && here != there.end();
      if (isKnown) *named = here->second;
    }
    if (isKnown) own.setValue(inner, value);
  }
}

static bool takeTypes(const Family& loaded, ADocument& editor) {
  const Family& family = *getOwnerFamily(editor);
  IdMap there;
  for (const Counterpart& c : loaded.counterparts) there.insert({c.id, ElementId(c.inDefinition)});
  // Both lists are taken before anything is added, so before holds only the types that the editor
  // had.
  const Types types = typesOf(loaded), before = typesOf(family);
  Types now;
  for (const FamilySymbol* type : types) {
    const FamilySymbol* own = namesake(before, *type);
    if (!own) {
      const Edit<FamilySymbol> made = editor.add<FamilySymbol>();
      made->familyId = family.id();
      made->name = type->name;
      // A new type starts from the values of the first one there, so that what giveValues leaves
      // out still has a value.
      if (!before.empty()) made->takeValues(*before[0]);
      own = &*made;
    }
    giveValues(*own, *type, there);
    now.push_back(own);
  }
  const auto& settings = *editor.only<FamilyDocumentSettings>();
  std::vector<ElementId> gone;
  for (const FamilySymbol* type : before)
    if (!namesake(now, *type)) gone.push_back(type->id());
  // The current type must move to one that stays before its own is removed. The caller has made
  // sure that now is not empty.
  if (std::ranges::find(gone, settings.currentTypeId) != gone.end())
    editor.edit(settings)->currentTypeId = now[0]->id();
  editor.remove(gone);
  return FailuresAccessor::settle(editor) == Err::None;
}

void takeTypesOf(const Family& loaded, ADocument& editor) {
  // Without this, every type in the editor would be removed and there would be none to make
  // current.
  if (typesOf(loaded).empty()) return;
  SubTransaction scope(editor);
  scope.start();
  std::string why = "Its shape cannot follow them.";
  try {
    // Only a document that settles without error is committed. Both a failure and an exception
    // lead on to the message below, the latter with its own reason.
    if (takeTypes(loaded, editor)) return void(scope.commit());
  } catch (const InvalidOperationException& x) { why = x.what(); }
  editor.application().tellUser(loaded.name + " is edited with the types of its file, not with those of the project. " +
                                why);
}

}  // namespace Vantrel::Engine
