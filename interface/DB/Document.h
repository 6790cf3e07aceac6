#pragma once
#include <optional>
#include <vector>
#include "interface/core/Held.h"
#include "runtime/Delegate.h"
#include "runtime/String.h"
#include "runtime/Values.h"

namespace Vantrel::Engine {
class ADocument;
}
namespace Vantrel::Tarsil::ApplicationServices {
class Application;
}
namespace Vantrel::Tarsil::Creation {
class Document;
}
namespace Vantrel::Tarsil::DB::Events {
class DocumentSavingEventArgs;
}
namespace Vantrel::Tarsil::DB {

class Element;
class ElementSet;
class Reference;
class SaveAsOptions;
class SaveOptions;
class WallTypeSet;

// An open model. There is one object for each; once the model is closed, every member says so.
class Document : public Object {
  TarsilAPIManagedWeakPointer<Vantrel::Engine::ADocument> m_wpRefObject;
public:
  using Engine = Vantrel::Engine::ADocument;
  using Ids = std::vector<ElementId>;
  explicit Document(Engine& document);
  static Ref<Document> of(Engine& document);  // the one object for this open document
  Engine& native() const { return m_wpRefObject.getValidPtr(); }

  Ref<ApplicationServices::Application> get_Application() const;
  String get_PathName() const;    // empty when it was never saved
  String get_Title() const;       // the name of its file
  bool get_IsModifiable() const;  // a transaction is open
  bool get_IsModified() const;    // there are changes that its file does not have
  bool get_IsReadOnly() const;    // no transaction can be started now
  bool get_IsReadOnlyFile() const;

  // Elements
  Ref<DB::Element> get_Element(ElementId id) const;            // null when there is none
  Ref<DB::Element> get_Element(const String& uniqueId) const;  // which holds in every copy of the file
  Ref<DB::Element> GetElement(const Ref<DB::Reference>& reference) const;
  Ref<DB::WallTypeSet> get_WallTypes() const;
  StorageType get_TypeOfStorage(BuiltInParameter parameterId) const;
  // Deletes elements and all that cannot be without them. The result names what is gone, in ascending order; without a
  // value, nothing was deleted.
  std::optional<Ids> Delete(const Ids& ids);
  std::optional<Ids> Delete(const Ref<ElementSet>& elements);
  std::optional<Ids> Delete(const Ref<DB::Element>& element);
  std::optional<Ids> Delete(ElementId id);

  Ref<Creation::Document> get_Create() const;
  void Regenerate();        // brings up to date what follows from the changes so far
  void AutoJoinElements();  // and joins the elements that meet

  // Files. False: the host or a handler did not let it happen.
  bool Save();
  bool Save(const Ref<SaveOptions>& options);
  bool SaveAs(const String& fileName);
  bool SaveAs(const String& fileName, bool changeDocumentFilename);
  bool SaveAs(const String& fileName, const Ref<SaveAsOptions>& options);
  bool Close();  // after saving it
  bool Close(bool saveModified);

  void add_DocumentSaving(const EventHandler<Events::DocumentSavingEventArgs>& handler);
  void remove_DocumentSaving(const EventHandler<Events::DocumentSavingEventArgs>& handler);
};

}  // namespace Vantrel::Tarsil::DB
