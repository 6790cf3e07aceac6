// The types of a family, its parameters, and what follows them.
#include "engine/document/names.h"
#include "engine/families/Association.h"
#include "engine/parameters/parameters.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Element.h"
#include "interface/DB/families/familyEditor.h"
#include "interface/DB/parameters/Definition.h"
#include "interface/DB/parameters/Parameter.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;
using eng::ParameterValue;

// Reads and edits a family's types, looks up its parameters, and ties the parameters of elements
// to them. A method runs its body inside call, checks what it was given, and then makes its edits
// inside change, so that a refusal comes before the document is touched. Which type is current is
// an id in the document's FamilyDocumentSettings, and choosing, adding and deleting types write
// that one field. Lookups by name, built-in id, GUID or definition end in parameterOf, which asks
// whether the family has the parameter. An association is an element of its own that joins an
// element's property to a parameter's id.
Ref<FamilyManager> Document::get_FamilyManager() const {
  return call([&] {
    if (!eng::getOwnerFamily(engine(this)))
      throw InvalidOperationException("Document.FamilyManager can only be used in the Tarsil Family Editor.");
    return New<FamilyManager>(engine(this));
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
    // Documents are compared by address. The id of a type from another family could name some
    // other element here, so it must not get as far as the settings.
    if (&type.document() != &native())
      throw InvalidOperationException("The family type does not exist in current document.");
    change(native(), kNotRenewed,
           [&] { native().edit(*native().only<eng::FamilyDocumentSettings>())->currentTypeId = type.id(); });
  });
}
Ref<FamilyTypeSet> FamilyManager::get_Types() const {
  return call([&] {
    const auto types = New<FamilyTypeSet>();
    // The set is a snapshot: a type made afterwards is not in it. The set is marked read-only
    // after the last Insert, since until then it is still being filled.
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
  // The sample stands in for the type that is to come. It needs the family's id before isNameFree
  // is asked, so that the question is about a type of this family and not about one that belongs
  // to none.
  static_cast<eng::FamilySymbol&>(*made).familyId = familyOf(document).id();
  if (!eng::isNameFree(*made, name))
    throw ArgumentException("The name '" + name + "' is already in use.", "typeName", FunctionId::ofMember());
}
Ref<FamilyType> FamilyManager::NewType(const String& typeName) {
  return call(
      [&](const std::string& name) {
        requireNewName(native(), name);
        // Read before the edit, which makes another type current. With W = 3 in A, a new type B
        // starts with W = 3 too. In a family without types this is null, and nothing is copied.
        const eng::FamilySymbol* like = currentTypeOf(native());
        change(native(), kNotRenewed, [&] {
          const auto type = native().add<eng::FamilySymbol>();
          type->name = name;
          type->familyId = familyOf(native()).id();
          if (like) type->takeValues(*like);
          native().edit(*native().only<eng::FamilyDocumentSettings>())->currentTypeId = type->id();
        });
        // Asked again after the change, so the caller gets a wrapper of the type that the document
        // now has as its current one.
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
      // The types are listed after the removal, so the deleted one cannot be chosen again. With A
      // and C, deleting C makes A current. When none is left the settings are not edited here.
      const auto left = typesOf(native());
      if (!left.empty()) native().edit(*native().only<eng::FamilyDocumentSettings>())->currentTypeId = left[0]->id();
    });
  });
}
void FamilyManager::RenameCurrentType(const String& typeName) {
  call(
      [&](const std::string& name) {
        const eng::FamilySymbol* type = currentTypeOf(native());
        // The present name must be let through before requireNewName, which would find it in use
        // by this very type.
        if (type && type->name == name) return;
        requireNewName(native(), name);
        // The name is judged first: with no type, a bad name is reported as a bad name, and a good
        // one gets this message.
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
  // An id alone proves nothing: a built-in parameter may be known to the application and still not
  // be one of this family's. Such an id gives null, not a wrapper.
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
    // That the document has the shared parameter is not enough. The family must have it too, so
    // this goes through parameterOf as well.
    return shared ? parameterOf(native(), shared->id()) : nullptr;
  });
}
Ref<FamilyParameter> FamilyManager::get_Parameter(const Ref<Definition>& definition) const {
  return call([&]() -> Ref<FamilyParameter> {
    // A definition from outside is matched by its GUID, an internal one by the id that it has in
    // this document. A definition of neither kind gives null.
    if (const auto external = as<ExternalDefinition>(definition)) return get_Parameter(external->get_GUID());
    const auto internal = as<InternalDefinition>(definition);
    return internal ? parameterOf(native(), internal->paramIdIn(native())) : nullptr;
  });
}

// --- elements that follow parameters

// The types of a family within this one can follow it. Where that is a shared one, they are the building's own.
static bool isOfPart(const eng::Element& type) {
  // Each step may come to nothing: a type that is no FamilySymbol, a symbol whose family is not
  // found, a family without a definition. In those cases, as with a shared family, the answer is
  // false.
  const auto* symbol = eng::cast<eng::FamilySymbol>(&type);
  const auto* family = symbol ? type.document().find<eng::Family>(symbol->familyId) : nullptr;
  return family && family->definition && !family->isShared;
}
// What has a name has it for itself: two types of the family would give it two.
static bool canBeAssociated(const Ref<Parameter>& p) {
  const Ref<Element> element = p->get_Element();
  // Must come before the engine is asked, as the lines below need both an element and a property.
  if (!element || p->get_Id() == ElementId()) return false;
  const eng::Element& e = engine(element);
  const eng::CarriedParam carried = getCarriedParam(e, p->get_Id());
  const eng::Field* name = eng::getNameField(e);
  // Families are out, and types are in only where isOfPart accepts them. Other elements, such as
  // an extrusion, may follow.
  const bool canFollow = !eng::cast<eng::FamilyBase>(&e) && (!eng::cast<eng::ElementType>(&e) || isOfPart(e));
  return eng::getOwnerFamily(e.document()) && canFollow && !carried.readOnly &&
         carried.storage != DB::StorageType::None && !(name && p->get_Id() == name->traits.parameter);
}
// A length follows a length. Where the element's parameter does not say what it is, what it stores must be alike.
static bool suits(const Ref<Parameter>& p, const Ref<FamilyParameter>& familyParameter) {
  // Alike in storage is not yet alike in meaning: a length and an angle are both numbers. So the
  // parameter types are compared as well, and only the element's side may leave its type open.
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
        // There is an element to take here, because canBeAssociated has refused a parameter
        // without one.
        const eng::Element& element = engine(elementParameter->get_Element());
        if (&element.document() != &native())
          throw ArgumentException("It is an invalid element parameter.", "elementParameter");
        // Null skips these checks, since then an association is only taken away.
        if (familyParameter) {
          requireOwn(this, familyParameter, "familyParameter");
          if (!suits(elementParameter, familyParameter))
            throw InvalidOperationException("Cannot bind these two parameters due to mismatched parameter type.");
        }
        const ElementId property = elementParameter->get_Id();
        change(native(), kNotRenewed, [&] {
          // The old association goes before the new one is made, so that the property does not
          // follow two parameters. With a null familyParameter the removal is the whole change.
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
        // A parameter without an element is an error here, while CanElementParameterBeAssociated
        // answers false for it. Null is kept for a property that follows nothing.
        if (!element || elementParameter->get_Id() == ElementId())
          throw ArgumentException("Invalid element parameter.", "elementParameter");
        const auto* found = eng::Association::find(engine(element), elementParameter->get_Id());
        return found ? New<FamilyParameter>(native(), found->parameterId) : nullptr;
      },
      ARG(elementParameter));
}

}  // namespace Vantrel::Tarsil::DB
