/*
 * Keeps assemblies and the types that name them. Membership is stored twice, as memberIds in the
 * assembly and as assemblyInstanceId in the member; take and release write both. Where memberIds
 * changed without them, regenerate compares it with told_, the list as last seen, and mends the
 * members' side. Lists given by callers are checked in full before the first change, and one
 * member must be of the naming category. Likeness is told of each assembly that is regenerated,
 * and finds one of a type to copy when another is placed.
 */
#include "engine/assemblies/AssemblyInstance.h"
#include "engine/assemblies/Likeness.h"
#include "engine/categories/Category.h"
#include "engine/document/names.h"
#include "engine/elements/shapes.h"
#include "engine/placement/ElementTransformUtils.h"
#include "engine/solids/extent.h"

namespace Vantrel::Engine {

using Ids = AssemblyInstance::Ids;

static bool holds(const auto& all, ElementId id) { return all.find(id) != all.end(); }

// A type stays while one of its instances stays. Without instances all_of is true, and then only
// isAwaited can keep it.
bool AssemblyType::outlives(FunctionRef<bool(ElementId)> goes) const {
  const auto& all = document().overview<Likeness>().instancesOf(id());
  return !std::all_of(all.begin(), all.end(), goes) || isAwaited();
}
bool AssemblyType::isAwaited() const {
  bool is = false;
  // Looks for users that hold the type by a renewing link and are not assemblies themselves.
  document().elements().eachUser(id(), &LinkRole::renews,
                                 [&](const Element& user, const Field&) { is |= !cast<AssemblyInstance>(&user); });
  return is;
}
bool AssemblyInstance::outlives(FunctionRef<bool(ElementId)> goes) const {
  // An assembly goes with the last of its members; one without members does not outlive anything.
  return !std::all_of(memberIds.begin(), memberIds.end(), goes);
}
void AssemblyInstance::regenerate(ADocument& document) const {
  const auto isThere = [&](ElementId id) { return document.find(id) != nullptr; };
  const bool isEmpty = std::none_of(memberIds.begin(), memberIds.end(), isThere);
  if (isEmpty && document.isModifiable()) {
    document.remove({id()});  // two people took out one member each
    return;
  }
  if (document.isModifiable()) tellMembers();
  else told_ = memberIds;
  document.overview<Likeness>().check(*this);
}

// Where groups or arrays repeat it, it gets others without a call.
void AssemblyInstance::tellMembers() const {
  // Swaps the lists first, so both loops compare the former list with the present one. With 1, 2
  // before and 2, 3 now, 1 is let go and 3 is claimed.
  const PagedSet<ElementId> told = std::exchange(told_, memberIds);
  told.eachNotIn(memberIds, [&](ElementId former) {
    // Cleared only if it still names this assembly, as another may have taken the element
    // meanwhile.
    if (const Element* e = document().find(former); e && e->assemblyInstanceId == id() && !holds(memberIds, former))
      document().edit(*e)->assemblyInstanceId = {};
  });
  memberIds.eachNotIn(told, [&](ElementId member) {
    // An element that already names an assembly is left as it is.
    if (const Element* e = document().find(member); e && e->assemblyInstanceId == ElementId())
      document().edit(*e)->assemblyInstanceId = id();
  });
}

geo::Extent AssemblyInstance::getExtent() const {
  geo::Extent around;
  // Elements with members of their own add nothing, which also keeps this from calling itself
  // without end.
  for (ElementId id : memberIds)  // in a forged file, itself
    if (const Element* e = document().find(id); e && e->getMemberIds().empty()) around.add(e->getExtent());
  return around;
}

// --- who can be in one

// Bars are lines until somebody looks closely.
static bool hasBody(const Element& e) {
  using enum BuiltInCategory;
  const ElementId category = e.getCategoryId();
  const bool isOfBars = category == OST_Rebar || category == OST_AreaRein || category == OST_PathRein;
  // Bars need just a shape at hand; other elements must have at least one solid.
  return isOfBars ? bool(shapeNow(e)) : !solidsOf(e).empty();
}

// Solid things of the building, which belong to nothing else, or to the group in which the assembly stands itself.
static bool canBeMember(const ADocument& document, ElementId id, ElementId assemblyId) {
  const Element *e = document.find(id), *assembly = document.find(assemblyId);
  // For an assembly yet to be made assemblyId is empty and finds nothing, so the element must then
  // be in no group.
  if (!e || !(e->groupId == (assembly ? assembly->groupId : ElementId()))) return false;
  if (!(e->ownerViewId == ElementId())) return false;
  // Members of this same assembly pass, so that setMemberIds can be given a list that repeats
  // them.
  if (!(e->assemblyInstanceId == ElementId()) && !(e->assemblyInstanceId == assemblyId)) return false;
  const auto category = Category::find(document, e->getCategoryId());
  const bool isLink = e->getCategoryId() == BuiltInCategory::OST_TxlLinks;
  return category && category->getCategoryType() == CategoryKind::Model && !isLink && hasBody(*e);
}
bool AssemblyInstance::areElementsValidForAssembly(const ADocument& document, const Ids& ids, ElementId assemblyId) {
  // An empty list is refused by name, since all_of alone would accept it.
  return !ids.empty() &&
         std::all_of(ids.begin(), ids.end(), [&](ElementId id) { return canBeMember(document, id, assemblyId); });
}

static bool isOfCategory(const ADocument& document, ElementId id, ElementId categoryId) {
  const Element* e = document.find(id);
  return e && e->getCategoryId() == categoryId;
}
bool AssemblyInstance::isValidNamingCategory(const ADocument& document, ElementId categoryId, const Ids& memberIds) {
  return std::any_of(memberIds.begin(), memberIds.end(),
                     [&](ElementId id) { return isOfCategory(document, id, categoryId); });
}

// --- as they come and change

ElementId AssemblyInstance::create(ADocument& document, const Ids& memberIds, ElementId namingCategoryId) {
  if (!areElementsValidForAssembly(document, memberIds, {}))
    throw ArgumentException("Some of these elements cannot be in an assembly.", "assemblyMemberIds");
  if (!isValidNamingCategory(document, namingCategoryId, memberIds))
    throw ArgumentException("No member is of that category.", "namingCategoryId");
  const auto type = document.add<AssemblyType>();
  // The category is there: each member was found to have one, and one of them has this id.
  type->name = Category::find(document, namingCategoryId)->getName() + " 1";
  makeNameUnique(*type);
  const auto assembly = document.add<AssemblyInstance>();
  assembly->typeId = type->id();
  // Set before the members, because setMemberIds checks them against it.
  assembly->namingCategoryId = namingCategoryId;
  assembly->setMemberIds(memberIds);
  type->instanceIds.insert(assembly->id());
  return assembly->id();
}

ElementId AssemblyInstance::placeInstance(ADocument& document, ElementId typeId, const XYZ& location) {
  const auto* type = document.find<AssemblyType>(typeId);
  if (!type) throw ArgumentException("It is no type of assemblies.", "assemblyTypeId");
  const AssemblyInstance* like = document.overview<Likeness>().anyOf(typeId);
  if (!like) throw InvalidOperationException("No assembly of this type is left.");
  const geo::Extent around = like->getExtent();
  // The foot is the middle in plan at the lowest height. For an extent from (0, 0, 0) to (4, 2, 3)
  // it is (2, 1, 0), so a location of (10, 10, 0) moves the copy by (8, 9, 0).
  const geo::Vec foot{around.middle().x, around.middle().y, around.min.z};
  return ElementTransformUtils::copyElements(document, std::vector{like->id()},
                                             geo::toXYZ(geo::toVec(location) - foot))[0];
}

void AssemblyInstance::take(ElementId member) {
  // A member already linked is not edited again, which spares it a needless change.
  if (const Element* e = document().find(member); e && !(e->assemblyInstanceId == id()))
    document().edit(*e)->assemblyInstanceId = id();
  memberIds.insert(member);
}
void AssemblyInstance::release(ElementId member) {
  if (const Element* e = document().find(member)) document().edit(*e)->assemblyInstanceId = {};
  memberIds.erase(member);
}

static void requireValid(const AssemblyInstance& assembly, const Ids& ids) {
  if (!AssemblyInstance::areElementsValidForAssembly(assembly.document(), ids, assembly.id()))
    throw ArgumentException("Some of these elements cannot be in the assembly.", "memberIds");
}
static void requireNamed(bool is) {
  if (!is) throw ArgumentException("No member would be of the category that names the assembly.", "memberIds");
}
void AssemblyInstance::setMemberIds(const Ids& ids) {
  // Both checks come before the first release, so a refused list leaves the members as they were.
  requireValid(*this, ids);
  requireNamed(isValidNamingCategory(document(), namingCategoryId, ids));
  // Goes over a copy, since release erases from memberIds during the loop.
  for (ElementId former : PagedSet<ElementId>(memberIds))
    if (!holds(ids, former)) release(former);
  for (ElementId id : ids) take(id);
}
// Nobody looks at all others again.
void AssemblyInstance::addMemberIds(const Ids& ids) {
  // Adding nothing is no error here, though the check below would refuse an empty list. The naming
  // category needs no check, as adding takes no member away.
  if (ids.empty()) return;
  requireValid(*this, ids);
  for (ElementId id : ids) take(id);
}
bool AssemblyInstance::canRemoveElements(const Ids& ids) const {
  // Both are sets, so fewer ids that are all members leave at least one behind: of 3 members 2 can
  // go, but not 3.
  return ids.size() < memberIds.size() &&
         std::all_of(ids.begin(), ids.end(), [&](ElementId id) { return holds(memberIds, id); });
}
void AssemblyInstance::removeMemberIds(const Ids& ids) {
  if (!canRemoveElements(ids))
    throw ArgumentException("These are not all members, or none would be left.", "memberIds");
  // Counts just those that would remain, so the last member of the naming category cannot be taken
  // out, even if others are left.
  requireNamed(std::any_of(memberIds.begin(), memberIds.end(), [&](ElementId id) {
    return !holds(ids, id) && isOfCategory(document(), id, namingCategoryId);
  }));
  for (ElementId id : ids) release(id);
}

void AssemblyInstance::setNamingCategoryId(ElementId id) {
  if (std::none_of(memberIds.begin(), memberIds.end(),
                   [&](ElementId member) { return isOfCategory(document(), member, id); }))
    throw ArgumentException("No member is of that category.", "namingCategoryId");
  namingCategoryId = id;
}

std::string AssemblyInstance::getAssemblyTypeName() const { return document().at<AssemblyType>(typeId).name; }
// The name belongs to the type, so its other instances get the new one too.
void AssemblyInstance::setAssemblyTypeName(const std::string& name) const {
  validateNameString(name, "nameStr");
  document().at<AssemblyType>(typeId).reName(trimmed(name));
}

std::vector<ElementId> AssemblyInstance::disassemble() const {
  // Taken before the assembly is removed, and the members' links are cleared first so that they do
  // not name an assembly that is gone.
  const std::vector<ElementId> members = getMemberIds();
  for (ElementId id : members)
    if (const Element* member = document().find(id)) document().edit(*member)->assemblyInstanceId = {};
  document().remove({id()});
  return members;
}

}  // namespace Vantrel::Engine
