/*
 * Offers the engine's libraries of property sets to callers. call and ARG turn documents and text
 * into the engine's documents and std::string before a lambda runs. Queries read through
 * engine(this) or get, changes go through edit(this) or set, and what yields an element is wrapped
 * by create. A set comes in by AddPropertySet and goes out by AddToDocument, or with its whole
 * library by ExportXml and ImportXml.
 */
#include "interface/DB/materials/PropertySetLibrary.h"
#include "engine/materials/PropertySetLibrary.h"
#include "interface/core/checks.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/materials/Materials.h"

namespace Vantrel::Tarsil::DB {

using Library = eng::PropertySetLibrary;

Ref<PropertySetLibrary> PropertySetLibrary::Create(const Ref<DB::Document>& document) {
  return call([](eng::ADocument& in) { return create<PropertySetLibrary>(in, "", Library::create); }, ARG(document));
}
ElementId PropertySetLibrary::Find(const Ref<DB::Document>& doc, const String& name) {
  return call([](eng::ADocument& in, const std::string& wanted) { return Library::find(in, wanted); }, ARG(doc),
              ARG(name));
}

String PropertySetLibrary::GetName() const { return get<&Library::name>(this); }
void PropertySetLibrary::SetName(const String& name) { set<&Library::setName>(this, ARG(name)); }
// This has no setter: the lock comes in with an imported file that says so, and
// set_ReadOnly(false) then throws.
bool PropertySetLibrary::get_Locked() const { return get<&Library::locked>(this); }
bool PropertySetLibrary::get_ReadOnly() const { return get<&Library::isReadOnly>(this); }
void PropertySetLibrary::set_ReadOnly(bool readOnly) { set<&Library::setReadOnly>(this, ARG(readOnly)); }

bool PropertySetLibrary::HasPropertySet(const String& name) const {
  return call([&](const std::string& wanted) { return engine(this).hasPropertySet(wanted); }, ARG(name));
}
void PropertySetLibrary::AddPropertySet(ElementId propertySetId) {
  // The set goes in under its own name. If the library has that name already, this throws, and
  // AddPropertySetWithName is the way to keep both.
  set<&Library::addPropertySet>(this, ARG(propertySetId));
}
void PropertySetLibrary::AddPropertySetWithName(ElementId propertySetId, const String& name) {
  call(
      [&](ElementId id, const std::string& given) {
        // Looks at the caller's own String, and before edit, so that a missing name is refused
        // before the library is touched.
        verifyStringArgumentIsNotNullOrEmpty(name, "name");
        edit(this)->addPropertySetWithName(id, given);
      },
      ARG(propertySetId), ARG(name));
}
bool PropertySetLibrary::RemovePropertySet(const String& name) {
  // An unknown name gives false, but a read-only library throws InvalidOperationException, so
  // callers have two kinds of refusal to handle.
  return call([&](const std::string& wanted) { return edit(this)->removePropertySet(wanted); }, ARG(name));
}
bool PropertySetLibrary::RenamePropertySet(const String& name, const String& newName) {
  return call([&](const std::string& from, const std::string& to) { return edit(this)->renamePropertySet(from, to); },
              ARG(name), ARG(newName));
}
int PropertySetLibrary::RenameSubclass(const String& oldSubclass, const String& newSubclass) {
  return call([&](const std::string& from, const std::string& to) { return edit(this)->renameSubclass(from, to); },
              ARG(oldSubclass), ARG(newSubclass));
}

Ref<PropertySetElement> PropertySetLibrary::AddToDocument(const String& name, const Ref<DB::Document>& document,
                                                          bool overwrite) const {
  // The name serves twice: to find the set in the library and to name it in the document.
  return AddToDocumentWithName(name, document, overwrite, name);
}
Ref<PropertySetElement> PropertySetLibrary::AddToDocumentWithName(const String& name, const Ref<DB::Document>& document,
                                                                  bool overwrite, const String& addAsName) const {
  return call(
      [&](const std::string& wanted, eng::ADocument& into, const std::string& asName) {
        // The result need not be new: without overwrite, a set that already has the name is what
        // addToDocument gives, and create wraps that one.
        return create<PropertySetElement>(
            into, "", [&](eng::ADocument&) { return engine(this).addToDocument(wanted, into, overwrite, asName); });
      },
      ARG(name), ARG(document), ARG(addAsName));
}

Ref<PropertySetLibrary> PropertySetLibrary::ImportXml(const Ref<DB::Document>& document, const String& fileName,
                                                      bool overwriteExisting) {
  return call(
      [&](eng::ADocument& in, const std::string& path) {
        // When a library is overwritten it keeps its id, so ids that others hold still lead to it.
        return create<PropertySetLibrary>(
            in, "", [&](eng::ADocument&) { return Library::importXml(in, path, overwriteExisting); });
      },
      ARG(document), ARG(fileName));
}
bool PropertySetLibrary::ExportXml(const String& fileName) const {
  return call(
      [&](const std::string& path) {
        // Only an IOException becomes false. Anything else that exportXml throws goes on to the
        // caller.
        try {
          engine(this).exportXml(path);
          return true;
        } catch (const Exceptions::IOException&) { return false; }
      },
      ARG(fileName));
}

}  // namespace Vantrel::Tarsil::DB
