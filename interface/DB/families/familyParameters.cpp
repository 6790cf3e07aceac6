// Parameters come to a family, take the place of others, and go.
#include "engine/categories/Category.h"
#include "engine/document/names.h"
#include "engine/parameters/bindings.h"
#include "engine/parameters/ExternalParamDatabase.h"
#include "engine/parameters/parameters.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/elements/Element.h"
#include "interface/DB/families/familyEditor.h"
#include "interface/DB/parameters/Definition.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;
using eng::ParameterValue;

// --- new ones

static void requireGroup(BuiltInParameterGroup group) {
  using enum BuiltInParameterGroup;
  // The list decides, not the enum: a group that is missing here is refused even if it is a proper
  // enumerator, while INVALID is let through.
  static constexpr BuiltInParameterGroup assignable[]{INVALID,
                                                      PG_ANALYSIS_RESULTS,
                                                      PG_ANALYTICAL_MODEL,
                                                      PG_CONSTRAINTS,
                                                      PG_CONSTRUCTION,
                                                      PG_DATA,
                                                      PG_ELECTRICAL,
                                                      PG_ELECTRICAL_CIRCUITING,
                                                      PG_ELECTRICAL_LIGHTING,
                                                      PG_ELECTRICAL_LOADS,
                                                      PG_ENERGY_ANALYSIS,
                                                      PG_FIRE_PROTECTION,
                                                      PG_GENERAL,
                                                      PG_GEOMETRY,
                                                      PG_GRAPHICS,
                                                      PG_GREEN_BUILDING,
                                                      PG_IDENTITY_DATA,
                                                      PG_IFC,
                                                      PG_LIGHT_PHOTOMETRICS,
                                                      PG_MATERIALS,
                                                      PG_MECHANICAL,
                                                      PG_MECHANICAL_AIRFLOW,
                                                      PG_MECHANICAL_LOADS,
                                                      PG_OVERALL_LEGEND,
                                                      PG_PHASING,
                                                      PG_PLUMBING,
                                                      PG_STRUCTURAL,
                                                      PG_STRUCTURAL_ANALYSIS,
                                                      PG_TEXT,
                                                      PG_TITLE,
                                                      PG_VISIBILITY};
  if (std::find(std::begin(assignable), std::end(assignable), group) == std::end(assignable))
    throw ArgumentException("Illegal parameter group.", "parameterGroup", FunctionId::ofMember());
}
static void requireNewParameter(const eng::ADocument& document, const std::string& name, const char* argName,
                                const char* what = "name") {
  // findParam answers with an empty id when no parameter of the family bears the name, so any
  // other id means that it is taken. A caller that lets a parameter keep its own name must skip
  // this check, or the parameter would be found in its own way.
  if (!(familyOf(document).findParam(name) == ElementId()))
    throw ArgumentException("The " + std::string(what) + " '" + name + "' is already in use.", argName,
                            FunctionId::ofMember());
}

// What types have of a new parameter, until somebody says more.
static ParameterValue firstOf(StorageType storage) {
  switch (storage) {
    case StorageType::Integer:
      return 0;
    case StorageType::Double:
      return 0.0;
    case StorageType::String:
      return std::string();
    // Whatever is not a number or a text starts with an empty id, that is, with no element chosen.
    default:
      return ElementId();
  }
}
// The family has the parameter from now on, and all its types a value.
static void enlist(eng::ADocument& document, ElementId id, bool isInstance) {
  // The map holds the instance flag by parameter id, so this one entry both makes the parameter
  // part of the family and says which kind it is.
  document.edit(familyOf(document))->params[id] = isInstance;
  // The definition is looked up by id, so the parameter element must already be in the document
  // with its type set.
  const ParameterValue first = firstOf(eng::storageOf(getParamDef(document, id)->type));
  for (const eng::FamilySymbol* type : typesOf(document)) type->setValue(id, first);
}

// Gathers what a parameter of the family's own needs, so that adding and replacing build it in the
// same way. The callers check the name, group and type beforehand and run addTo within change,
// because it edits the document.
struct OwnParameter {
  std::string name;
  BuiltInParameterGroup group;
  ParameterType type;
  // Filled only by the AddParameter that takes a category; elsewhere it stays empty.
  ElementId categoryId;  // of types
  bool isInstance;
  ElementId addTo(eng::ADocument& document) const {
    const auto made = document.add<eng::ParamElemFamily>();
    made->name = name;
    made->type = type;
    made->group = group;
    made->typeCategoryId = categoryId;
    made->familyId = familyOf(document).id();
    // Comes after the fields are filled, because enlist reads the type back to choose the first
    // value.
    enlist(document, made->id(), isInstance);
    return made->id();
  }
};

Ref<FamilyParameter> FamilyManager::AddParameter(const String& parameterName, BuiltInParameterGroup parameterGroup,
                                                 ParameterType parameterType, bool isInstance) {
  return call(
      [&](const std::string& name) {
        // Such a parameter needs a category for its types, which only the overload with
        // familyCategory takes.
        if (parameterType == ParameterType::FamilyType)
          throw ArgumentException("Cannot create family type parameter with this method.", "parameterType");
        eng::validateNameString(name, "parameterName");
        requireGroup(parameterGroup);
        requireMember(parameterType, "parameterType");
        if (parameterType == ParameterType::Invalid)
          throw ArgumentException("Invalid parameter type.", "parameterType");
        // Some types are proper enumerators but store nothing, so no type of the family could hold
        // a value for them.
        if (eng::storageOf(parameterType) == DB::StorageType::None)
          throw ArgumentException("Illegal parameter type.", "parameterType");
        requireNewParameter(native(), name, "parameterName");
        const OwnParameter wanted{name, parameterGroup, parameterType, {}, isInstance};
        // All checks are done by now, so a refused call leaves the document as it was. The id made
        // by addTo comes back through change, and the wrapper is built on it only afterwards.
        return New<FamilyParameter>(native(), change(native(), kNotRenewed, [&] { return wanted.addTo(native()); }));
      },
      ARG(parameterName));
}

// Whose types come with families, and not with the system.
static bool isFamilyBased(const eng::Category& category) {
  using enum BuiltInCategory;
  // Model categories whose types the system provides. They would pass the test for model
  // categories below, so they have to be named here to be kept out.
  static constexpr BuiltInCategory system[]{
      OST_Walls,    OST_Floors,     OST_Roofs,           OST_Ceilings,      OST_Stairs,      OST_StairsRailing,
      OST_Ramps,    OST_Topography, OST_Curtain_Systems, OST_RailingSystem, OST_HostFin,     OST_EdgeSlab,
      OST_Gutter,   OST_Fascia,     OST_RoofSoffit,      OST_Parts,         OST_BuildingPad, OST_Rebar,
      OST_AreaRein, OST_PathRein,   OST_Roads,           OST_Reveals,       OST_Cornices};
  const CategoryInfo* info = category.getCategoryInfo();
  if (!info || category.isSubcategory()) return false;
  const bool isModel = info->kind == CategoryKind::Model && info->takesParameters();
  // The last three categories are accepted by id, whatever their kind. OST_Walls is a model
  // category but stands in the list and is none of the three, so it is refused;
  // OST_DetailComponents passes by its id alone.
  return (isModel && std::find(std::begin(system), std::end(system), info->id) == std::end(system)) ||
         info->id == OST_DetailComponents || info->id == OST_GenericAnnotation || info->id == OST_ProfileFamilies;
}
Ref<FamilyParameter> FamilyManager::AddParameter(const String& parameterName, BuiltInParameterGroup parameterGroup,
                                                 const Ref<Category>& familyCategory, bool isInstance) {
  return call(
      [&](const std::string& name) {
        eng::validateNameString(name, "parameterName");
        requireGroup(parameterGroup);
        if (!familyCategory) throw ArgumentNullException("familyCategory");
        if (!isFamilyBased(familyCategory->getCategory()))
          throw ArgumentException("Illegal category.", "familyCategory");
        requireNewParameter(native(), name, "parameterName");
        // The type is fixed here, and the category's id goes along to say which types the
        // parameter can name.
        const OwnParameter wanted{name, parameterGroup, ParameterType::FamilyType, familyCategory->get_Id(),
                                  isInstance};
        return New<FamilyParameter>(native(), change(native(), kNotRenewed, [&] { return wanted.addTo(native()); }));
      },
      ARG(parameterName));
}

static void requireNotShared(const eng::ADocument& document, const ExternalDefinition& definition) {
  const auto* shared = eng::ParamElemExternal::find(document, definition.get_GUID());
  const std::string name = definition.get_Name();
  // The document can hold the shared parameter without the family having it, and that is no
  // obstacle. Only its presence in the family is refused, and it is recognised by GUID, not by
  // name.
  if (shared && familyOf(document).hasParam(shared->id()))
    throw ArgumentException("The shared parameter '" + name + "' is already in use.", "familyDefinition",
                            FunctionId::ofMember());
  // A different parameter may still bear the same name, which the GUID cannot show.
  requireNewParameter(document, name, "familyDefinition", "shared parameter");
}
static ElementId addShared(eng::ADocument& document, const ExternalDefinition& definition, BuiltInParameterGroup group,
                           bool isInstance) {
  const eng::ParamElemExternal& shared = acquireParameter(document, definition.native());
  // The group is kept on the parameter element itself, while the instance flag goes into the
  // family's map through enlist.
  document.edit(shared)->group = group;
  enlist(document, shared.id(), isInstance);
  return shared.id();
}
Ref<FamilyParameter> FamilyManager::AddParameter(const Ref<ExternalDefinition>& familyDefinition,
                                                 BuiltInParameterGroup parameterGroup, bool isInstance) {
  return call([&] {
    if (!familyDefinition) throw ArgumentNullException("familyDefinition");
    requireGroup(parameterGroup);
    requireNotShared(native(), *familyDefinition);
    const ElementId made = change(native(), "Shared parameter creation failed.",
                                  [&] { return addShared(native(), *familyDefinition, parameterGroup, isInstance); });
    return New<FamilyParameter>(native(), made);
  });
}

// --- others in their place

void FamilyManager::RemoveParameter(const Ref<FamilyParameter>& familyParameter) {
  call([&] {
    requireOwn(this, familyParameter, "familyParameter", "It is an invalid family  parameter.");
    const ElementId id = familyParameter->get_Id();
    // Built-in parameters have negative ids; those made in a document do not.
    if (id.get_IntegerValue() < 0)
      throw ArgumentException("It is a builtIn parameter which cannot be removed.", "familyParameter");
    change(native(), kNotRenewed, [&] {
      // A parameter of the family's own goes by removing its element. A shared one keeps its
      // element in the document and only leaves the family, so its entry in the map and its value
      // in each type are taken out one by one.
      if (native().find<eng::ParamElemFamily>(id)) return void(native().remove({id}));
      native().edit(familyOf(native()))->removeParam(id);
      for (const eng::FamilySymbol* type : typesOf(native())) type->dropValue(id);
    });
  });
}
void FamilyManager::RenameParameter(const Ref<FamilyParameter>& familyParameter, const String& name) {
  call(
      [&](const std::string& wanted) {
        requireOwn(this, familyParameter, "familyParameter", "Invalid family parameter.");
        eng::validateNameString(wanted, "name");
        const ElementId id = familyParameter->get_Id();
        if (id.get_IntegerValue() < 0) throw InvalidOperationException("Cannot rename the built-in parameter.");
        const auto* own = native().find<eng::ParamElemFamily>(id);
        // What is neither built-in nor the family's own is shared, and its name comes from the
        // shared definition.
        if (!own) throw InvalidOperationException("Cannot rename the shared parameter.");
        // Has to come before the check for a free name, which would find this very parameter and
        // refuse.
        if (own->name == wanted) return;
        requireNewParameter(native(), wanted, "name");
        // The id stays the same, so the values that types hold under it are not touched.
        change(native(), "Rename failed.", [&] { native().edit(*own)->name = wanted; });
      },
      ARG(name));
}

// Whoever names the one names the other from now on.
static void replace(eng::ADocument& document, ElementId before, ElementId now) {
  // Users are gathered first and edited afterwards, because the edits change the very links that
  // eachUser walks. If an element is listed twice, the second pass finds no old id left and
  // changes nothing.
  std::vector<const eng::Element*> users;
  document.elements().eachUser(before, [&](const eng::Element& e, const eng::Field&) { users.push_back(&e); });
  // Goes through every link field of each user and swaps only the one id. With before = 7 and now
  // = 30, the ids 7, 12, 7 become 30, 12, 30.
  for (const eng::Element* user : users)
    for (const eng::Field& f : user->getRuntimeClass().links)
      f.type->mapIds(f.of(*document.edit(*user)), [&](ElementId id) { return id == before ? now : id; });
  // Only after the links are moved, so that nobody refers to the element when it goes. A shared
  // parameter stays in the document.
  if (document.find<eng::ParamElemFamily>(before)) document.remove({before});
}
// The new parameter takes over all that the old one was, but for what is said anew.
template<class F>
static Ref<FamilyParameter> replaceBy(eng::ADocument& document, ElementId before, bool isInstance, F make) {
  const ElementId made = change(document, "Parameter replacement failed.", [&] {
    const ElementId now = make();
    // make has just enlisted the new parameter with first values. These entries are taken out
    // again, so that the old ones can move to the new id without meeting a second entry there, and
    // the types keep the values they had.
    document.edit(familyOf(document))->removeParam(now);
    for (const eng::FamilySymbol* type : typesOf(document)) type->dropValue(now);
    replace(document, before, now);
    // The flag is set after the move, so the one the caller asked for wins over the old
    // parameter's.
    document.edit(familyOf(document))->params[now] = isInstance;
    // Last, once the ids and the flag are settled; makeInstance also sorts again after a change of
    // the flag.
    for (const eng::FamilySymbol* type : typesOf(document)) type->sortValues();
    return now;
  });
  return New<FamilyParameter>(document, made);
}

Ref<FamilyParameter> FamilyManager::ReplaceParameter(const Ref<FamilyParameter>& currentParameter,
                                                     const String& parameterName, BuiltInParameterGroup parameterGroup,
                                                     bool isInstance) {
  return call(
      [&](const std::string& name) {
        requireOwn(this, currentParameter, "currentParameter", "Invalid family parameter.");
        eng::validateNameString(name, "parameterName");
        const ElementId before = currentParameter->get_Id();
        if (before.get_IntegerValue() < 0) throw InvalidOperationException("Cannot replace a built-in parameter.");
        // So only a shared parameter gets past this point, to be replaced by one of the family's
        // own.
        if (native().find<eng::ParamElemFamily>(before))
          throw InvalidOperationException(
              "Cannot replace a family parameter with another family parameter, use RenameParameter() instead.");
        requireGroup(parameterGroup);
        const eng::ParamDef definition = *getParamDef(native(), before);
        // The old name may be kept, since its holder is about to give way. A shared "Width" can
        // become the family's own "Width", but it can become "Height" only if no other parameter
        // is called that.
        if (definition.caption != name) requireNewParameter(native(), name, "parameterName", "parameter");
        // The type is taken from the old parameter, because its values pass on to the new one.
        const OwnParameter wanted{name, parameterGroup, definition.type, {}, isInstance};
        return replaceBy(native(), before, isInstance, [&] { return wanted.addTo(native()); });
      },
      ARG(parameterName));
}
Ref<FamilyParameter> FamilyManager::ReplaceParameter(const Ref<FamilyParameter>& currentParameter,
                                                     const Ref<ExternalDefinition>& familyDefinition,
                                                     BuiltInParameterGroup parameterGroup, bool isInstance) {
  return call([&] {
    requireOwn(this, currentParameter, "currentParameter", "Invalid family parameter.");
    if (!familyDefinition) throw ArgumentNullException("familyDefinition");
    const ElementId before = currentParameter->get_Id();
    if (before.get_IntegerValue() < 0) throw InvalidOperationException("Cannot replace a built-in parameter.");
    // The types keep their values under the new id, so both parameters must hold the same type of
    // value.
    if (getParamDef(native(), before)->type != familyDefinition->get_ParameterType())
      throw ArgumentException("Cannot replace a parameter with a parameter of a different ParameterType.",
                              "familyDefinition");
    const auto* shared = native().find<eng::ParamElemExternal>(before);
    // It is already the wanted parameter, so the caller gets the same object back and the document
    // is not changed; the group and the flag passed in play no part.
    if (shared && shared->guid == familyDefinition->get_GUID()) return currentParameter;
    requireGroup(parameterGroup);
    // With an unchanged caption, the check would find the name taken by the parameter that is
    // being replaced.
    if (getParamDef(native(), before)->caption != std::string(familyDefinition->get_Name()))
      requireNotShared(native(), *familyDefinition);
    return replaceBy(native(), before, isInstance,
                     [&] { return addShared(native(), *familyDefinition, parameterGroup, isInstance); });
  });
}

static void makeInstance(const FamilyManager* manager, const Ref<FamilyParameter>& parameter, bool is) {
  requireOwn(manager, parameter, "familyParameter");
  if (parameter->get_Id().get_IntegerValue() < 0)
    throw ArgumentException("A BuiltInParameter cannot be changed from instance to type or type to instance.",
                            "familyParameter");
  // Only the way from instance to type is barred; a reporting parameter that is to be an instance
  // passes.
  if (!is && parameter->get_IsReporting())
    throw InvalidOperationException("A reporting parameter cannot be changed from instance to type.",
                                    FunctionId::ofMember());
  // Nothing to change, so the document is not edited at all.
  if (parameter->get_IsInstance() == is) return;
  eng::ADocument& document = manager->native();
  change(document, "Family parameter type setting failed.", [&] {
    document.edit(familyOf(document))->params[parameter->get_Id()] = is;
    for (const eng::FamilySymbol* type : typesOf(document)) type->sortValues();
    // The formulas can be judged only with the new flag in place, so this comes after the edit and
    // throws from within change. If a type parameter has the formula Width * 2, making Width an
    // instance parameter ends here.
    if (familyOf(document).areTypeParamsDrivenByInstance())
      throw InvalidOperationException("Instance Parameters can't be used in Type Parameter formulas.");
  });
}
void FamilyManager::MakeInstance(const Ref<FamilyParameter>& familyParameter) {
  call([&] { makeInstance(this, familyParameter, true); });
}
// Only in this direction can makeInstance refuse a reporting parameter.
void FamilyManager::MakeType(const Ref<FamilyParameter>& familyParameter) {
  call([&] { makeInstance(this, familyParameter, false); });
}

}  // namespace Vantrel::Tarsil::DB
