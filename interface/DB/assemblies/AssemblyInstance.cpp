/*
 * Passes the calls of the public assembly classes on to the engine. Whatever creates an element,
 * be it an assembly or one of its views, goes through one template, and changes of the member list
 * go through another; both run the engine's work inside attempt and hand the outcome to
 * requireDone. Questions and plain values take a shorter way, in which a small function gets the
 * engine's object and the converted arguments. So most methods only name an engine function, a
 * result class and their arguments.
 */
#include "interface/DB/assemblies/AssemblyInstance.h"
#include "engine/assemblies/AssemblyDifference.h"
#include "engine/assemblies/AssemblyViewUtils.h"
#include "engine/solids/extent.h"
#include "interface/core/Call.h"
#include "interface/DB/assemblies/AssemblyDifference.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/views/ViewKinds.h"
#include "interface/DB/views/ViewSheet.h"

namespace Vantrel::Tarsil::DB {

using Assembly = eng::AssemblyInstance;

// Makes something in a document, as a whole, and leaves the renewal for later.
template<class P, auto make, class... T>
static Ref<P> made(const Arg<Ref<DB::Document>>& document, const Arg<T>&... args) {
  return call(
      [](eng::ADocument& model, const auto&... values) {
        // Declared outside the attempt, as the function in it fills the id by reference and the
        // lookup below still needs it.
        ElementId id;
        requireDone(attempt(
                        model, [&] { id = make(model, values...); }, false),
                    "");
        // The element is looked up by its id only after requireDone has seen the outcome, so a
        // pointer from inside the attempt is never carried out. P has to suit what make creates.
        return wrap<P>(model.find(id));
      },
      document, args...);
}

Ref<AssemblyInstance> AssemblyInstance::Create(const Ref<DB::Document>& document,
                                               const std::vector<ElementId>& assemblyMemberIds,
                                               ElementId namingCategoryId) {
  // The engine function is a template argument, so the compiler ties each method to its function;
  // the types of the remaining arguments are deduced from the call.
  return made<AssemblyInstance, Assembly::create>(ARG(document), ARG(assemblyMemberIds), ARG(namingCategoryId));
}
Ref<AssemblyInstance> AssemblyInstance::PlaceInstance(const Ref<DB::Document>& document, ElementId assemblyTypeId,
                                                      const XYZ& location) {
  return made<AssemblyInstance, Assembly::placeInstance>(ARG(document), ARG(assemblyTypeId), ARG(location));
}

bool AssemblyInstance::AreElementsValidForAssembly(const Ref<DB::Document>& document,
                                                   const std::vector<ElementId>& assemblyMemberIds,
                                                   ElementId assemblyId) {
  // The assembly goes in as a bare id and not as an object, because for a new assembly there is
  // none yet and the id is invalid.
  return call([](const eng::ADocument& model, const auto& ids,
                 ElementId assembly) { return Assembly::areElementsValidForAssembly(model, ids, assembly); },
              ARG(document), ARG(assemblyMemberIds), ARG(assemblyId));
}
bool AssemblyInstance::CanRemoveElementsFromAssembly(const Ref<AssemblyInstance>& assemblyInstance,
                                                     const std::vector<ElementId>& memberIds) {
  return callChecked([](const Assembly& assembly, const auto& ids) { return assembly.canRemoveElements(ids); },
                     ARG(assemblyInstance), ARG(memberIds));
}
bool AssemblyInstance::IsValidNamingCategory(const Ref<DB::Document>& document, ElementId namingCategoryId,
                                             const std::vector<ElementId>& assemblyMemberIds) {
  return call([](const eng::ADocument& model, ElementId category,
                 const auto& ids) { return Assembly::isValidNamingCategory(model, category, ids); },
              ARG(document), ARG(namingCategoryId), ARG(assemblyMemberIds));
}
Ref<AssemblyDifference> AssemblyInstance::CompareAssemblyInstances(const Ref<AssemblyInstance>& instance1,
                                                                   const Ref<AssemblyInstance>& instance2) {
  return callChecked(
      [&](const Assembly& first, const Assembly& second) {
        // Differences are told in element ids, which mean something only within one document, so
        // the second instance is held against the document of the first before anything is
        // compared.
        requireIn(first.document(), instance2, "instance2");
        return AssemblyDifference::of(eng::compareAssemblyInstances(first, second));
      },
      ARG(instance1), ARG(instance2));
}

ElementId AssemblyInstance::get_NamingCategoryId() const { return get<&Assembly::namingCategoryId>(this); }
void AssemblyInstance::set_NamingCategoryId(ElementId namingCategoryId) {
  set<&Assembly::setNamingCategoryId>(this, ARG(namingCategoryId));
}
String AssemblyInstance::get_AssemblyTypeName() const { return get<&Assembly::getAssemblyTypeName>(this); }
void AssemblyInstance::set_AssemblyTypeName(const String& nameStr) {
  set<&Assembly::setAssemblyTypeName>(this, ARG(nameStr));
}

std::vector<ElementId> AssemblyInstance::GetMemberIds() const { return get<&Assembly::getMemberIds>(this); }
template<auto operation>
static void changeMembers(const AssemblyInstance* self, const Arg<std::vector<ElementId>>& memberIds) {
  // Works like made, but for an element that exists: the document comes from the element itself,
  // and the write runs inside the attempt. Its last argument is false as there, so the renewal is
  // left for later and the type may not yet fit the new members when this returns.
  const auto change = [&](const auto& ids) {
    requireDone(attempt(
                    documentOf(self), [&] { return write<operation>(self, ids); }, false),
                "");
  };
  // The change is handed to call together with the ids, so it receives them converted and need not
  // know about Arg.
  call(self, change, memberIds);
}
void AssemblyInstance::SetMemberIds(const std::vector<ElementId>& memberIds) {
  changeMembers<&Assembly::setMemberIds>(this, ARG(memberIds));
}
void AssemblyInstance::AddMemberIds(const std::vector<ElementId>& memberIds) {
  changeMembers<&Assembly::addMemberIds>(this, ARG(memberIds));
}
void AssemblyInstance::RemoveMemberIds(const std::vector<ElementId>& memberIds) {
  changeMembers<&Assembly::removeMemberIds>(this, ARG(memberIds));
}
XYZ AssemblyInstance::GetCenter() const {
  // Worked out anew from the extent at each call. It is the middle of a box and not a centre of
  // mass: a box from 0 to 16 along x gives 8, wherever the heavier members lie.
  return call([&] { return eng::geo::toXYZ(engine(this).getExtent().middle()); });
}
bool AssemblyInstance::AllowsAssemblyViewCreation() const {
  return call([&] { return eng::allowsAssemblyViewCreation(engine(this)); });
}
std::vector<ElementId> AssemblyInstance::Disassemble() {
  // Goes through edit, unlike the questions above, which read through engine; the ids are those
  // that the engine gives back.
  return call([&] { return edit(this)->disassemble(); });
}

// --- its views

using Views = eng::AssemblyViewUtils;

Ref<View3D> AssemblyViewUtils::Create3DOrthographic(const Ref<Document>& document, ElementId assemblyInstanceId) {
  return made<View3D, Views::create3DOrthographic>(ARG(document), ARG(assemblyInstanceId));
}
Ref<ViewSection> AssemblyViewUtils::CreateDetailSection(const Ref<Document>& document, ElementId assemblyInstanceId,
                                                        AssemblyDetailViewOrientation direction) {
  // The direction passes through the same template as the ids, which takes any number of arguments
  // after the document.
  return made<ViewSection, Views::createDetailSection>(ARG(document), ARG(assemblyInstanceId), ARG(direction));
}
Ref<View> AssemblyViewUtils::CreatePartList(const Ref<Document>& document, ElementId assemblyInstanceId) {
  // Lists and takeoffs are wrapped as the general View, while the other methods here name a
  // narrower class.
  return made<View, Views::createPartList>(ARG(document), ARG(assemblyInstanceId));
}
Ref<View> AssemblyViewUtils::CreateMaterialTakeoff(const Ref<Document>& document, ElementId assemblyInstanceId) {
  return made<View, Views::createMaterialTakeoff>(ARG(document), ARG(assemblyInstanceId));
}
Ref<ViewSheet> AssemblyViewUtils::CreateSheet(const Ref<Document>& document, ElementId assemblyInstanceId,
                                              ElementId titleBlockId) {
  // An invalid title block id is allowed and goes on to the engine as it is, so it must not be
  // refused here.
  return made<ViewSheet, Views::createSheet>(ARG(document), ARG(assemblyInstanceId), ARG(titleBlockId));
}

}  // namespace Vantrel::Tarsil::DB
