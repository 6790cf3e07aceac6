/*
 * Makes the views, lists and sheets that belong to an assembly. The public functions share one
 * path: requireAssembly refuses what is no assembly or may have no views, the view is made, and
 * take ties it to the assembly and names it. Arguments are checked before anything is added, so a
 * refused call leaves no stray view in the document.
 */
#include "engine/assemblies/AssemblyViewUtils.h"
#include "engine/assemblies/AssemblySection.h"
#include "engine/assemblies/AssemblyTable.h"
#include "engine/assemblies/Likeness.h"
#include "engine/document/names.h"
#include "engine/families/FamilySymbol.h"
#include "engine/views/Sheet.h"

namespace Vantrel::Engine {

static bool hasViews(const AssemblyInstance& assembly) {
  // Other elements refer to their assembly by the same field, its members among them, so only
  // views are counted.
  const std::vector<const Element*> users = assembly.document().users<&Element::assemblyInstanceId>(assembly.id());
  return std::any_of(users.begin(), users.end(), [](const Element* e) { return cast<DBView>(e); });
}

bool allowsAssemblyViewCreation(const AssemblyInstance& assembly) {
  const auto& all = assembly.document().overview<Likeness>().instancesOf(assembly.typeId);
  // Its own views are no obstacle. If A and B are alike and A has a view, A may get more, and B is
  // refused until A has none.
  return std::none_of(all.begin(), all.end(), [&](ElementId id) {
    return !(id == assembly.id()) && hasViews(assembly.document().at<AssemblyInstance>(id));
  });
}

static const AssemblyInstance& requireAssembly(const ADocument& document, ElementId id) {
  const auto* assembly = document.find<AssemblyInstance>(id);
  if (!assembly) throw ArgumentException("It is no assembly.", "assemblyInstanceId");
  if (!allowsAssemblyViewCreation(*assembly))
    throw InvalidOperationException("Another assembly of the type has the views.");
  return *assembly;
}

// What it is of, and its name: those of the assembly come first.
static ElementId take(ADocument& document, ElementId viewId, const AssemblyInstance& assembly, const char* title) {
  // The name starts with that of the type, as in "Panel, section A 1", and is made unique once it
  // is complete.
  const auto view = document.edit(document.at<DBView>(viewId));
  view->assemblyInstanceId = assembly.id();
  view->name = assembly.getAssemblyTypeName() + ", " + title + " 1";
  makeNameUnique(*view);
  return viewId;
}

ElementId AssemblyViewUtils::create3DOrthographic(ADocument& document, ElementId assemblyId) {
  const AssemblyInstance& assembly = requireAssembly(document, assemblyId);
  return take(document, DBView3d::create(document, {-0.9, 1.5, -1.1}), assembly, "3D");
}

ElementId AssemblyViewUtils::createDetailSection(ADocument& document, ElementId assemblyId,
                                                 AssemblyDetailViewOrientation direction) {
  const AssemblyInstance& assembly = requireAssembly(document, assemblyId);
  // The direction serves as an index into the titles below, and an enumeration can hold a number
  // that none of its members has.
  if (!isMember(direction)) throw ArgumentOutOfRangeException("direction", "");
  // In the order of the enumeration's values; a further value would need a title here.
  static constexpr const char* titles[]{"plan", "section A", "section B"};
  return take(document, AssemblySection::create(assembly, direction), assembly, titles[int(direction)]);
}

static ElementId createTable(ADocument& document, ElementId assemblyId, bool ofMaterials, const char* title) {
  const AssemblyInstance& assembly = requireAssembly(document, assemblyId);
  const auto table = document.add<AssemblyTable>();
  table->targetId = assemblyId;
  table->ofMaterials = ofMaterials;
  // getRows reads the target and the kind of list, so both are set before this.
  table->write();
  return take(document, table->id(), assembly, title);
}
ElementId AssemblyViewUtils::createPartList(ADocument& document, ElementId assemblyId) {
  return createTable(document, assemblyId, false, "parts");
}
ElementId AssemblyViewUtils::createMaterialTakeoff(ADocument& document, ElementId assemblyId) {
  return createTable(document, assemblyId, true, "materials");
}

ElementId AssemblyViewUtils::createSheet(ADocument& document, ElementId assemblyId, ElementId titleBlockId) {
  const AssemblyInstance& assembly = requireAssembly(document, assemblyId);
  const auto* titleBlock = document.find<FamilySymbol>(titleBlockId);
  const bool isTitleBlock = titleBlock && titleBlock->getCategoryId() == BuiltInCategory::OST_TitleBlocks;
  // The default id is let through and stands for a sheet without a title block; any other id has
  // to be that of one.
  if (!isTitleBlock && !(titleBlockId == ElementId())) throw ArgumentException("It is no title block.", "titleBlockId");
  return take(document, DBViewDrafting::create(document, titleBlock), assembly, "sheet");
}

}  // namespace Vantrel::Engine
