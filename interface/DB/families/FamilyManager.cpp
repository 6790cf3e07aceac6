#include "interface/DB/families/FamilyManager.h"
#include "engine/categories/Category.h"
#include "engine/document/names.h"
#include "engine/families/Association.h"
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"
#include "engine/parameters/bindings.h"
#include "engine/parameters/ExternalParamDatabase.h"
#include "engine/parameters/parameters.h"
#include "engine/units/values.h"
#include "interface/core/Call.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Element.h"
#include "interface/DB/families/FamilyParameter.h"
#include "interface/DB/parameters/Definition.h"
#include "interface/DB/parameters/Parameter.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;
using eng::ParameterValue;

static const char* const kNotRenewed = "Document regeneration failed.";

static const eng::Family& familyOf(const eng::ADocument& document) {
  if (const eng::Family* family = eng::getOwnerFamily(document)) return *family;
  throw InvalidOperationException("The family document is invalid.", FunctionId::ofMember());
}
static const eng::FamilySymbol* currentTypeOf(const eng::ADocument& document) {
  familyOf(document);
  return document.find<eng::FamilySymbol>(document.only<eng::FamilyDocumentSettings>()->currentTypeId);
}
static std::vector<const eng::FamilySymbol*> typesOf(const eng::ADocument& document) {
  return document.users<&eng::FamilySymbol::familyId>(familyOf(document).id());
}

Ref<FamilyManager> Document::get_FamilyManager() const {
  return call([&] {
    if (!eng::getOwnerFamily(engine(this)))
      throw InvalidOperationException("Document.FamilyManager can only be used in the Tarsil Family Editor.");
    return New<FamilyManager>(engine(this));
  });
}

// --- FamilyType

FamilyType::FamilyType(const eng::FamilySymbol& type) : document_(&type.document()), id_(type.id()) {}
const eng::FamilySymbol& FamilyType::getType() const {
  const auto* type = document_ ? document_.ptr()->find<eng::FamilySymbol>(id_) : nullptr;
  if (type) return *type;
  throw InvalidOperationException("The family type does not exist in current document.", FunctionId::ofMember());
}
std::int64_t FamilyType::orderByAge() const { return id_.get_IntegerValue(); }

String FamilyType::get_Name() const {
  return call([&] { return String(getType().name); });
}

// Its value, if it is of that kind.
template<class T> static std::optional<T> read(const FamilyType* type, const Ref<FamilyParameter>& parameter) {
  if (!parameter) throw ArgumentNullException("familyParameter", "Value cannot be null.", FunctionId::ofMember());
  if (parameter->get_Id() == ElementId())
    throw ArgumentException("It is an invalid family parameter.", "familyParameter", FunctionId::ofMember());
  const ParameterValue value = type->getType().getValue(parameter->get_Id());
  const T* own = std::get_if<T>(&value);
  return own ? std::optional(*own) : std::nullopt;
}
std::optional<double> FamilyType::AsDouble(const Ref<FamilyParameter>& familyParameter) const {
  return call([&] { return read<double>(this, familyParameter); });
}
std::optional<int> FamilyType::AsInteger(const Ref<FamilyParameter>& familyParameter) const {
  return call([&] { return read<int>(this, familyParameter); });
}
String FamilyType::AsString(const Ref<FamilyParameter>& familyParameter) const {
  return call([&] {
    const auto text = read<std::string>(this, familyParameter);
    return text ? String(*text) : String();
  });
}
ElementId FamilyType::AsElementId(const Ref<FamilyParameter>& familyParameter) const {
  return call([&] { return read<ElementId>(this, familyParameter).value_or(ElementId()); });
}
String FamilyType::AsValueString(const Ref<FamilyParameter>& familyParameter) const {
  return call([&] {
    const std::optional<double> number = read<double>(this, familyParameter);
    const eng::ADocument& document = getType().document();
    const auto unit = eng::unitTypeOf(getParamDef(document, familyParameter->get_Id())->type);
    return number && unit ? String(formatValue(*unit, getAUnits(document), *number)) : String();
  });
}
bool FamilyType::HasValue(const Ref<FamilyParameter>& familyParameter) const {
  return call([&] {
    read<int>(this, familyParameter);
    return getType().getValue(familyParameter->get_Id()).index() != 0;
  });
}

// --- the types of a family

FamilyManager::FamilyManager(eng::ADocument& document) : document_(&document) {}

Ref<FamilyType> FamilyManager::get_CurrentType() const {
  return call([&] {
    const eng::FamilySymbol* type = currentTypeOf(native());
    return type ? New<FamilyType>(*type) : nullptr;
  });
}
void FamilyManager::set_CurrentType(const Ref<FamilyType>& familyType) {
  call([&] {
    if (!familyType) throw ArgumentNullException("familyType");
    const eng::FamilySymbol& type = familyType->getType();
    if (&type.document() != &native())
      throw InvalidOperationException("The family type does not exist in current document.");
    change(native(), kNotRenewed,
           [&] { native().edit(*native().only<eng::FamilyDocumentSettings>())->currentTypeId = type.id(); });
  });
}
Ref<FamilyTypeSet> FamilyManager::get_Types() const {
  return call([&] {
    const auto types = New<FamilyTypeSet>();
    for (const eng::FamilySymbol* type : typesOf(native())) {
      const auto own = New<FamilyType>(*type);
      own->set_IsReadOnlyInternal(true);
      types->Insert(own);
    }
    types->set_IsReadOnlyInternal(true);
    return types;
  });
}

static void requireNewName(eng::ADocument& document, const std::string& name) {
  eng::validateNameString(name, "typeName");
  const auto made = document.sample(eng::classOf<eng::FamilySymbol>());
  static_cast<eng::FamilySymbol&>(*made).familyId = familyOf(document).id();
  if (!eng::isNameFree(*made, name))
    throw ArgumentException("The name '" + name + "' is already in use.", "typeName", FunctionId::ofMember());
}
Ref<FamilyType> FamilyManager::NewType(const String& typeName) {
  return call(
      [&](const std::string& name) {
        requireNewName(native(), name);
        const eng::FamilySymbol* like = currentTypeOf(native());
        change(native(), kNotRenewed, [&] {
          const auto type = native().add<eng::FamilySymbol>();
          type->name = name;
          type->familyId = familyOf(native()).id();
          if (like) type->takeValues(*like);
          native().edit(*native().only<eng::FamilyDocumentSettings>())->currentTypeId = type->id();
        });
        return get_CurrentType();
      },
      ARG(typeName));
}
void FamilyManager::DeleteCurrentType() {
  call([&] {
    const eng::FamilySymbol* type = currentTypeOf(native());
    if (!type || !native().canDelete({type->id()}))
      throw InvalidOperationException("The current type cannot be deleted.");
    change(native(), kNotRenewed, [&] {
      native().remove({type->id()});
      const auto left = typesOf(native());
      if (!left.empty()) native().edit(*native().only<eng::FamilyDocumentSettings>())->currentTypeId = left[0]->id();
    });
  });
}
void FamilyManager::RenameCurrentType(const String& typeName) {
  call(
      [&](const std::string& name) {
        const eng::FamilySymbol* type = currentTypeOf(native());
        if (type && type->name == name) return;
        requireNewName(native(), name);
        if (!type) throw InvalidOperationException("There is no current type.");
        change(native(), kNotRenewed, [&] { native().edit(*type)->name = name; });
      },
      ARG(typeName));
}

// --- which parameters there are

Ref<FamilyParameterSet> FamilyManager::get_Parameters() const {
  return call([&] {
    const auto parameters = New<FamilyParameterSet>();
    for (const ElementId id : familyOf(native()).getParamIds()) parameters->Insert(New<FamilyParameter>(native(), id));
    parameters->set_IsReadOnlyInternal(true);
    return parameters;
  });
}
static Ref<FamilyParameter> parameterOf(eng::ADocument& document, ElementId id) {
  return familyOf(document).hasParam(id) ? New<FamilyParameter>(document, id) : nullptr;
}
Ref<FamilyParameter> FamilyManager::get_Parameter(const String& parameterName) const {
  return call([&](const std::string& name) { return parameterOf(native(), familyOf(native()).findParam(name)); },
              ARG(parameterName));
}
Ref<FamilyParameter> FamilyManager::get_Parameter(BuiltInParameter parameterId) const {
  return call([&] { return parameterOf(native(), parameterId); });
}
Ref<FamilyParameter> FamilyManager::get_Parameter(const Guid& guid) const {
  return call([&]() -> Ref<FamilyParameter> {
    const auto* shared = eng::ParamElemExternal::find(native(), guid);
    return shared ? parameterOf(native(), shared->id()) : nullptr;
  });
}
Ref<FamilyParameter> FamilyManager::get_Parameter(const Ref<Definition>& definition) const {
  return call([&]() -> Ref<FamilyParameter> {
    if (const auto external = as<ExternalDefinition>(definition)) return get_Parameter(external->get_GUID());
    const auto internal = as<InternalDefinition>(definition);
    return internal ? parameterOf(native(), internal->paramIdIn(native())) : nullptr;
  });
}

// --- new ones

static void requireGroup(BuiltInParameterGroup group) {
  using enum BuiltInParameterGroup;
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
    default:
      return ElementId();
  }
}
// The family has the parameter from now on, and all its types a value.
static void enlist(eng::ADocument& document, ElementId id, bool isInstance) {
  document.edit(familyOf(document))->params[id] = isInstance;
  const ParameterValue first = firstOf(eng::storageOf(getParamDef(document, id)->type));
  for (const eng::FamilySymbol* type : typesOf(document)) type->setValue(id, first);
}

struct OwnParameter {
  std::string name;
  BuiltInParameterGroup group;
  ParameterType type;
  ElementId categoryId;  // of types
  bool isInstance;
  ElementId addTo(eng::ADocument& document) const {
    const auto made = document.add<eng::ParamElemFamily>();
    made->name = name;
    made->type = type;
    made->group = group;
    made->typeCategoryId = categoryId;
    made->familyId = familyOf(document).id();
    enlist(document, made->id(), isInstance);
    return made->id();
  }
};

Ref<FamilyParameter> FamilyManager::AddParameter(const String& parameterName, BuiltInParameterGroup parameterGroup,
                                                 ParameterType parameterType, bool isInstance) {
  return call(
      [&](const std::string& name) {
        if (parameterType == ParameterType::FamilyType)
          throw ArgumentException("Cannot create family type parameter with this method.", "parameterType");
        eng::validateNameString(name, "parameterName");
        requireGroup(parameterGroup);
        requireMember(parameterType, "parameterType");
        if (parameterType == ParameterType::Invalid)
          throw ArgumentException("Invalid parameter type.", "parameterType");
        if (eng::storageOf(parameterType) == DB::StorageType::None)
          throw ArgumentException("Illegal parameter type.", "parameterType");
        requireNewParameter(native(), name, "parameterName");
        const OwnParameter wanted{name, parameterGroup, parameterType, {}, isInstance};
        return New<FamilyParameter>(native(), change(native(), kNotRenewed, [&] { return wanted.addTo(native()); }));
      },
      ARG(parameterName));
}

// Whose types come with families, and not with the system.
static bool isFamilyBased(const eng::Category& category) {
  using enum BuiltInCategory;
  static constexpr BuiltInCategory system[]{
      OST_Walls,    OST_Floors,     OST_Roofs,           OST_Ceilings,      OST_Stairs,      OST_StairsRailing,
      OST_Ramps,    OST_Topography, OST_Curtain_Systems, OST_RailingSystem, OST_HostFin,     OST_EdgeSlab,
      OST_Gutter,   OST_Fascia,     OST_RoofSoffit,      OST_Parts,         OST_BuildingPad, OST_Rebar,
      OST_AreaRein, OST_PathRein,   OST_Roads,           OST_Reveals,       OST_Cornices};
  const CategoryInfo* info = category.getCategoryInfo();
  if (!info || category.isSubcategory()) return false;
  const bool isModel = info->kind == CategoryKind::Model && info->takesParameters();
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
        const OwnParameter wanted{name, parameterGroup, ParameterType::FamilyType, familyCategory->get_Id(),
                                  isInstance};
        return New<FamilyParameter>(native(), change(native(), kNotRenewed, [&] { return wanted.addTo(native()); }));
      },
      ARG(parameterName));
}

static void requireNotShared(const eng::ADocument& document, const ExternalDefinition& definition) {
  const auto* shared = eng::ParamElemExternal::find(document, definition.get_GUID());
  const std::string name = definition.get_Name();
  if (shared && familyOf(document).hasParam(shared->id()))
    throw ArgumentException("The shared parameter '" + name + "' is already in use.", "familyDefinition",
                            FunctionId::ofMember());
  requireNewParameter(document, name, "familyDefinition", "shared parameter");
}
static ElementId addShared(eng::ADocument& document, const ExternalDefinition& definition, BuiltInParameterGroup group,
                           bool isInstance) {
  const eng::ParamElemExternal& shared = acquireParameter(document, definition.native());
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

static void requireOwn(const FamilyManager* manager, const Ref<FamilyParameter>& parameter, const char* argName,
                       const char* refusal = "It is an invalid family parameter.") {
  if (!parameter) throw ArgumentNullException(argName, "Value cannot be null.", FunctionId::ofMember());
  if (!parameter->isOf(manager->native()) || !getParamDef(manager->native(), parameter->get_Id()))
    throw ArgumentException(refusal, argName, FunctionId::ofMember());
}

void FamilyManager::RemoveParameter(const Ref<FamilyParameter>& familyParameter) {
  call([&] {
    requireOwn(this, familyParameter, "familyParameter", "It is an invalid family  parameter.");
    const ElementId id = familyParameter->get_Id();
    if (id.get_IntegerValue() < 0)
      throw ArgumentException("It is a builtIn parameter which cannot be removed.", "familyParameter");
    change(native(), kNotRenewed, [&] {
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
        if (!own) throw InvalidOperationException("Cannot rename the shared parameter.");
        if (own->name == wanted) return;
        requireNewParameter(native(), wanted, "name");
        change(native(), "Rename failed.", [&] { native().edit(*own)->name = wanted; });
      },
      ARG(name));
}

// Whoever names the one names the other from now on.
static void replace(eng::ADocument& document, ElementId before, ElementId now) {
  std::vector<const eng::Element*> users;
  document.elements().eachUser(before, [&](const eng::Element& e, const eng::Field&) { users.push_back(&e); });
  for (const eng::Element* user : users)
    for (const eng::Field& f : user->getRuntimeClass().links)
      f.type->mapIds(f.of(*document.edit(*user)), [&](ElementId id) { return id == before ? now : id; });
  if (document.find<eng::ParamElemFamily>(before)) document.remove({before});
}
// The new parameter takes over all that the old one was, but for what is said anew.
template<class F>
static Ref<FamilyParameter> replaceBy(eng::ADocument& document, ElementId before, bool isInstance, F make) {
  const ElementId made = change(document, "Parameter replacement failed.", [&] {
    const ElementId now = make();
    document.edit(familyOf(document))->removeParam(now);
    for (const eng::FamilySymbol* type : typesOf(document)) type->dropValue(now);
    replace(document, before, now);
    document.edit(familyOf(document))->params[now] = isInstance;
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
        if (native().find<eng::ParamElemFamily>(before))
          throw InvalidOperationException(
              "Cannot replace a family parameter with another family parameter, use RenameParameter() instead.");
        requireGroup(parameterGroup);
        const eng::ParamDef definition = *getParamDef(native(), before);
        if (definition.caption != name) requireNewParameter(native(), name, "parameterName", "parameter");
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
    if (getParamDef(native(), before)->type != familyDefinition->get_ParameterType())
      throw ArgumentException("Cannot replace a parameter with a parameter of a different ParameterType.",
                              "familyDefinition");
    const auto* shared = native().find<eng::ParamElemExternal>(before);
    if (shared && shared->guid == familyDefinition->get_GUID()) return currentParameter;
    requireGroup(parameterGroup);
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
  if (!is && parameter->get_IsReporting())
    throw InvalidOperationException("A reporting parameter cannot be changed from instance to type.",
                                    FunctionId::ofMember());
  if (parameter->get_IsInstance() == is) return;
  eng::ADocument& document = manager->native();
  change(document, "Family parameter type setting failed.", [&] {
    document.edit(familyOf(document))->params[parameter->get_Id()] = is;
    for (const eng::FamilySymbol* type : typesOf(document)) type->sortValues();
    if (familyOf(document).areTypeParamsDrivenByInstance())
      throw InvalidOperationException("Instance Parameters can't be used in Type Parameter formulas.");
  });
}
void FamilyManager::MakeInstance(const Ref<FamilyParameter>& familyParameter) {
  call([&] { makeInstance(this, familyParameter, true); });
}
void FamilyManager::MakeType(const Ref<FamilyParameter>& familyParameter) {
  call([&] { makeInstance(this, familyParameter, false); });
}

// --- reporting, and locked

static ParameterType typeOf(const eng::ADocument& document, const Ref<FamilyParameter>& parameter) {
  return getParamDef(document, parameter->get_Id())->type;
}
static void makeReporting(const FamilyManager* manager, const Ref<FamilyParameter>& parameter, bool is) {
  requireOwn(manager, parameter, "familyParameter");
  const auto refuse = [](const char* message) { throw InvalidOperationException(message, FunctionId::ofMember()); };
  if (parameter->get_IsReporting() == is) return;
  if (!parameter->get_IsInstance()) refuse("A type family parameter cannot be changed to reporting parameter.");
  const eng::ADocument& document = manager->native();
  const ParameterType type = typeOf(document, parameter);
  if (is && type != ParameterType::Length && type != ParameterType::Angle)
    refuse("This parameter can not be changed to a reporting parameter");
  if (is && parameter->get_IsDeterminedByFormula())
    refuse("A parameter whose value follows from a formula cannot report another one.");
  change(manager->native(), kNotRenewed,
         [&] { manager->native().edit(familyOf(document))->setReporting(parameter->get_Id(), is); });
}
void FamilyManager::MakeReporting(const Ref<FamilyParameter>& familyParameter) {
  call([&] { makeReporting(this, familyParameter, true); });
}
void FamilyManager::MakeNonReporting(const Ref<FamilyParameter>& familyParameter) {
  call([&] { makeReporting(this, familyParameter, false); });
}

bool FamilyManager::IsParameterLockable(const Ref<FamilyParameter>& familyParameter) const {
  return call([&] {
    requireOwn(this, familyParameter, "familyParameter");
    const ParameterType type = typeOf(native(), familyParameter);
    return familyOf(native()).allowsDirectManipulation() &&
           (type == ParameterType::Length || type == ParameterType::Angle);
  });
}
static void requireManipulation(const FamilyManager* manager, const Ref<FamilyParameter>& parameter) {
  requireOwn(manager, parameter, "familyParameter");
  if (!familyOf(manager->native()).allowsDirectManipulation())
    throw InvalidOperationException("Document doens't support direct manipulation of famimly parameters",
                                    FunctionId::ofMember());
}
bool FamilyManager::IsParameterLocked(const Ref<FamilyParameter>& familyParameter) const {
  return call([&] {
    requireManipulation(this, familyParameter);
    return familyOf(native()).isLocked(familyParameter->get_Id());
  });
}
void FamilyManager::SetParameterLocked(const Ref<FamilyParameter>& familyParameter, bool locked) {
  call([&] {
    requireManipulation(this, familyParameter);
    if (!IsParameterLockable(familyParameter)) throw ArgumentException("Not lockable", "familyParameter");
    change(native(), "Document regeneration failed",
           [&] { native().edit(familyOf(native()))->setLocked(familyParameter->get_Id(), locked); });
  });
}

// --- values

// Refuses, in the order in which it is said, what cannot be set at all; then writes the value, with all that follows.
template<class T> static void write(const FamilyManager* manager, const Ref<FamilyParameter>& parameter, const T& value,
                                    std::initializer_list<DB::StorageType> kinds, const char* otherKind) {
  requireOwn(manager, parameter, "familyParameter");
  eng::ADocument& document = manager->native();
  const DB::StorageType storage = parameter->get_StorageType();
  if (std::find(kinds.begin(), kinds.end(), storage) == kinds.end())
    throw ArgumentException(otherKind, "familyParameter", FunctionId::ofMember());
  if (parameter->get_IsDeterminedByFormula())
    throw InvalidOperationException("Cannot set the value of a parameter determined by a formula.",
                                    FunctionId::ofMember());
  if (parameter->get_IsReporting())
    throw InvalidOperationException("Cannot set the value of a reporting parameter.", FunctionId::ofMember());
  ParameterValue own = value;
  if constexpr (std::is_same_v<T, ElementId>) {
    const eng::Element* named = document.find(value);
    if (!named) throw ArgumentException("Invalid element id.", "value", FunctionId::ofMember());
    if (!eng::canName(document, parameter->get_Id(), *named))
      throw ArgumentOutOfRangeException("familyParameter", "", FunctionId::ofMember());
  }
  if constexpr (std::is_arithmetic_v<T>) {
    const bool isYesNo = getParamDef(document, parameter->get_Id())->type == ParameterType::YesNo;
    if (!std::isfinite(double(value)) || (storage == DB::StorageType::Integer && std::abs(double(value)) > INT_MAX) ||
        (isYesNo && value != T(0) && value != T(1)))
      throw ArgumentOutOfRangeException("familyParameter", "", FunctionId::ofMember());
    if (storage == DB::StorageType::Double) own = double(value);
    else own = int(value);
  }
  const eng::FamilySymbol* type = currentTypeOf(document);
  if (!type) throw InvalidOperationException("There is no current type.", FunctionId::ofMember());
  change(document, "Parameter set failed.", [&]() -> eng::Err {
    try {
      type->setValue(parameter->get_Id(), own);
      return eng::Err::None;
    } catch (const InvalidOperationException&) { return eng::Err::Failed; }
  });
}
static constexpr std::initializer_list<DB::StorageType> kNumbers{DB::StorageType::Double, DB::StorageType::Integer};
static const char* const kNoNumber = "The storage type of family parameter is not a double type or integer type.";

void FamilyManager::Set(const Ref<FamilyParameter>& familyParameter, double value) {
  call([&] { write(this, familyParameter, value, kNumbers, kNoNumber); });
}
void FamilyManager::Set(const Ref<FamilyParameter>& familyParameter, int value) {
  call([&] { write(this, familyParameter, value, kNumbers, kNoNumber); });
}
void FamilyManager::Set(const Ref<FamilyParameter>& familyParameter, const String& value) {
  call([&] {
    if (!familyParameter) throw ArgumentNullException("familyParameter");
    if (value.IsNull()) throw ArgumentNullException("value");
    write(this, familyParameter, static_cast<const std::string&>(value), {DB::StorageType::String},
          "The storage type of family parameter is not a string type.");
  });
}
void FamilyManager::Set(const Ref<FamilyParameter>& familyParameter, ElementId value) {
  call([&] {
    write(this, familyParameter, value, {DB::StorageType::ElementId},
          "The storage type of family parameter is not an Vantrel::Tarsil::DB::ElementId^ type.");
  });
}
void FamilyManager::SetValueString(const Ref<FamilyParameter>& familyParameter, const String& value) {
  call([&] {
    requireOwn(this, familyParameter, "familyParameter");
    if (value.IsNull()) throw ArgumentNullException("value");
    if (familyParameter->get_IsDeterminedByFormula())
      throw InvalidOperationException("Cannot set the value of a parameter determined by a formula.");
    if (familyParameter->get_IsReporting())
      throw InvalidOperationException("Cannot set the value of a reporting parameter.");
    const auto unit = eng::unitTypeOf(getParamDef(native(), familyParameter->get_Id())->type);
    if (!unit) throw InvalidOperationException("Cannot set the parameter which is not value type.");
    const auto number = parseValue(*unit, getAUnits(native()), static_cast<const std::string&>(value));
    if (!number) throw ArgumentException("It is an illegal string.", "value");
    write(this, familyParameter, *number, kNumbers, kNoNumber);
  });
}

void FamilyManager::SetFormula(const Ref<FamilyParameter>& familyParameter, const String& formula) {
  call([&] {
    requireOwn(this, familyParameter, "familyParameter");
    if (!familyParameter->get_CanAssignFormula())
      throw ArgumentException("This parameter cannot be assigned a formula.", "familyParameter");
    if (typesOf(native()).empty()) throw InvalidOperationException("There is no valid family type.");
    const ElementId id = familyParameter->get_Id();
    eng::Formula steps;
    if (!formula.IsNull()) {
      const std::string& text = formula;
      std::vector<eng::KnownParameter> known;
      for (const ElementId other : familyOf(native()).getParamIds()) {
        const auto* own = native().find<eng::ParamElem>(other);
        if (own && text.find(own->name) == std::string::npos) continue;  // there may be thousands
        if (const eng::ParamDef d = *getParamDef(native(), other); eng::storageOf(d.type) != DB::StorageType::ElementId)
          known.push_back({other, d.caption, eng::measureOf(d.type)});
      }
      steps = eng::parseFormula(text, eng::measureOf(getParamDef(native(), id)->type), known);
    }
    change(native(), "Formula setting failed.", [&] {
      eng::Family::Formulas& formulas = native().edit(familyOf(native()))->formulas;
      if (steps.empty()) formulas.erase(id);
      else formulas[id] = steps;
      return familyOf(native()).areTypeParamsDrivenByInstance() ? eng::Err::Failed : eng::Err::None;
    });
  });
}

// --- elements that follow parameters

// The types of a family within this one can follow it. Where that is a shared one, they are the building's own.
static bool isOfPart(const eng::Element& type) {
  const auto* symbol = eng::cast<eng::FamilySymbol>(&type);
  const auto* family = symbol ? type.document().find<eng::Family>(symbol->familyId) : nullptr;
  return family && family->definition && !family->isShared;
}
// What has a name has it for itself: two types of the family would give it two.
static bool canBeAssociated(const Ref<Parameter>& p) {
  const Ref<Element> element = p->get_Element();
  if (!element || p->get_Id() == ElementId()) return false;
  const eng::Element& e = engine(element);
  const eng::CarriedParam carried = getCarriedParam(e, p->get_Id());
  const eng::Field* name = eng::getNameField(e);
  const bool canFollow = !eng::cast<eng::FamilyBase>(&e) && (!eng::cast<eng::ElementType>(&e) || isOfPart(e));
  return eng::getOwnerFamily(e.document()) && canFollow && !carried.readOnly &&
         carried.storage != DB::StorageType::None && !(name && p->get_Id() == name->traits.parameter);
}
// A length follows a length. Where the element's parameter does not say what it is, what it stores must be alike.
static bool suits(const Ref<Parameter>& p, const Ref<FamilyParameter>& familyParameter) {
  if (p->get_StorageType() != familyParameter->get_StorageType()) return false;
  const ParameterType own = p->get_Definition()->get_ParameterType();
  const ParameterType other = familyParameter->get_Definition()->get_ParameterType();
  return own == ParameterType::Invalid || own == other;
}

bool FamilyManager::CanElementParameterBeAssociated(const Ref<Parameter>& elementParameter) const {
  return call([&](const auto&) { return canBeAssociated(elementParameter); }, ARG(elementParameter));
}
void FamilyManager::AssociateElementParameterToFamilyParameter(const Ref<Parameter>& elementParameter,
                                                               const Ref<FamilyParameter>& familyParameter) {
  call(
      [&](const auto&) {
        if (!canBeAssociated(elementParameter))
          throw ArgumentException("This parameter cannot be associated.", "elementParameter");
        const eng::Element& element = engine(elementParameter->get_Element());
        if (&element.document() != &native())
          throw ArgumentException("It is an invalid element parameter.", "elementParameter");
        if (familyParameter) {
          requireOwn(this, familyParameter, "familyParameter");
          if (!suits(elementParameter, familyParameter))
            throw InvalidOperationException("Cannot bind these two parameters due to mismatched parameter type.");
        }
        const ElementId property = elementParameter->get_Id();
        change(native(), kNotRenewed, [&] {
          if (const auto* before = eng::Association::find(element, property)) native().remove({before->id()});
          if (familyParameter) eng::Association::create(element, property, familyParameter->get_Id());
        });
      },
      ARG(elementParameter));
}
Ref<FamilyParameter> FamilyManager::GetAssociatedFamilyParameter(const Ref<Parameter>& elementParameter) const {
  return call(
      [&](const auto&) -> Ref<FamilyParameter> {
        const Ref<Element> element = elementParameter->get_Element();
        if (!element || elementParameter->get_Id() == ElementId())
          throw ArgumentException("Invalid element parameter.", "elementParameter");
        const auto* found = eng::Association::find(engine(element), elementParameter->get_Id());
        return found ? New<FamilyParameter>(native(), found->parameterId) : nullptr;
      },
      ARG(elementParameter));
}

}  // namespace Vantrel::Tarsil::DB
