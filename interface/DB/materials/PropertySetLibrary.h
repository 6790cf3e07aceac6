// Property sets that people keep to use them again, also in other documents and as XML files.
#pragma once
#include "interface/DB/elements/Element.h"

namespace Vantrel::Engine {
class PropertySetLibrary;
}
namespace Vantrel::Tarsil::DB {

class PropertySetElement;

class PropertySetLibrary : public Element {
public:
  using Engine = Vantrel::Engine::PropertySetLibrary;
  using Element::Element;
  static Ref<PropertySetLibrary> Create(const Ref<DB::Document>& document);
  static ElementId Find(const Ref<DB::Document>& doc, const String& name);  // invalid: there is none
  String GetName() const;
  void SetName(const String& name);
  bool get_Locked() const;  // its publisher wants it to stay as it is: it is read-only for good
  bool get_ReadOnly() const;
  void set_ReadOnly(bool readOnly);

  // Its sets, by their names. False: it has none of that name, or the new name is taken.
  bool HasPropertySet(const String& name) const;
  void AddPropertySet(ElementId propertySetId);
  void AddPropertySetWithName(ElementId propertySetId, const String& name);
  bool RemovePropertySet(const String& name);
  bool RenamePropertySet(const String& name, const String& newName);
  int RenameSubclass(const String& oldSubclass, const String& newSubclass);  // gives how many sets were of it
  // Copies a set into a document. One that has the name there is overwritten, or stays as it is and is the result.
  Ref<PropertySetElement> AddToDocument(const String& name, const Ref<DB::Document>& document, bool overwrite) const;
  Ref<PropertySetElement> AddToDocumentWithName(const String& name, const Ref<DB::Document>& document, bool overwrite,
                                                const String& addAsName) const;

  // Where the document has a library of that name, that is overwritten, or the new one gets another name.
  static Ref<PropertySetLibrary> ImportXml(const Ref<DB::Document>& document, const String& fileName,
                                           bool overwriteExisting);
  bool ExportXml(const String& fileName) const;  // false: the file cannot be written
};

}  // namespace Vantrel::Tarsil::DB
