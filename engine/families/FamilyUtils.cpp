/*
 * Tells whether a family is drawn in a host, and frees it from that host by removing the host
 * elements from its definition. A family open in its own document is changed in place; one loaded
 * into another document is unpacked into a copy, changed there, packed and loaded again.
 */
#include "engine/families/FamilyUtils.h"
#include "engine/document/UndoScope.h"
#include "engine/documentFile/DocumentFile.h"
#include "engine/families/loadFamily.h"
#include "engine/hosts/HostObj.h"

namespace Vantrel::Engine {

static std::vector<ElementId> hostsIn(const ADocument& definition) {
  std::vector<ElementId> ids;
  definition.each<HostObj>([&](const HostObj& e) { ids.push_back(e.id()); });
  return ids;
}
// Null: there is none, as of a plain panel.
static const ADocument* definitionOf(const Family& family) {
  // While a family is being edited, the document it lies in is itself the definition.
  if (getOwnerFamily(family.document()) == &family) return &family.document();
  return family.definition ? &family.definition->getDocument(family.document().application()) : nullptr;
}

static bool isInfill(const Family& family) {
  return family.category == BuiltInCategory::OST_Doors || family.category == BuiltInCategory::OST_Windows;
}
bool FamilyUtils::isHosted(const Family& family) {
  const ADocument* definition = definitionOf(family);
  return isInfill(family) || (definition && !hostsIn(*definition).empty());
}
bool FamilyUtils::familyCanConvertToFaceHostBased(const Family& family) {
  // Doors and windows count as hosted even without a definition, but are refused here.
  return !isInfill(family) && !family.isInPlace && isHosted(family);
}

Err FamilyUtils::convertFamilyToFaceHostBased(const Family& family) {
  if (!familyCanConvertToFaceHostBased(family)) return Err::Failed;
  ADocument& document = family.document();
  // The test above found hosts, so without a stored definition this document must be the family's
  // own.
  if (!family.definition) {
    document.remove(hostsIn(document));
    return Err::None;
  }
  ADocument changed(document.application());
  DocumentFile::openImage(changed, family.definition->getImage());
  Transaction t(changed, "Hosts");
  t.start();
  changed.remove(hostsIn(changed));
  if (t.commit() != TransactionStatus::Committed) return Err::Failed;
  const FamilyDefinitionPtr definition(new FamilyDefinition(FamilyDefinition::pack(DocumentFile::image(changed))));
  const auto goOn = [](const Family&, bool, bool&) { return true; };
  // The assignment is also the answer: it sets the flag and returns true.
  const auto keepShared = [](const Family&, bool, bool& fromProject, bool&) { return fromProject = true; };
  return loadFamily(document, definition, family.name, goOn, keepShared) ? Err::None : Err::Failed;
}

}  // namespace Vantrel::Engine
