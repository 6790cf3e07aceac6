/*
 * Declares the document that callers hold, a thin object over the engine's. It keeps no data of
 * its own besides a weak pointer, and every method reads or changes the engine document behind it.
 * The other types are only named here, which is enough behind Ref and the weak pointer.
 */
#pragma once
#include <vector>
#include "interface/core/Held.h"
#include "runtime/Delegate.h"
#include "runtime/String.h"
#include "runtime/Units.h"
#include "runtime/Values.h"

namespace Vantrel::Engine {
class ADocument;
}
namespace Vantrel::Tarsil::Creation {
class Document;
}
namespace Vantrel::Tarsil::DB::Events {
class DocumentSavingEventArgs;
}
namespace Vantrel::Tarsil::DB {

class BindingMap;
class Element;
class Reference;
class Settings;
class WallTypeSet;

class Document : public Object {
  // Weak because the engine document holds this wrapper: owning each other, neither would ever be
  // freed.
  TarsilAPIManagedWeakPointer<Vantrel::Engine::ADocument> m_wpRefObject;
public:
  using Engine = Vantrel::Engine::ADocument;
  // Doesn't enter itself as the document's wrapper, so use of to get the shared object.
  explicit Document(Engine& document);
  static Ref<Document> of(Engine& document);  // the one object for this open document
  // Asks anew each time, as this object can outlive its document.
  Engine& native() const { return m_wpRefObject.getValidPtr(); }

  String get_PathName() const;
  bool get_IsModifiable() const;
  Ref<Creation::Document> get_Create() const;
  Ref<DB::WallTypeSet> get_WallTypes() const;
  Ref<DB::Element> get_Element(ElementId id) const;
  Ref<DB::Element> GetElement(const Ref<Reference>& reference) const;
  std::vector<ElementId> Delete(const std::vector<ElementId>& elementIds);
  void Regenerate();
  Ref<DB::Settings> get_Settings() const;
  Ref<BindingMap> get_ParameterBindings() const;
  DisplayUnit get_DisplayUnitSystem() const;
  bool SaveAs(const String& fileName);  // false when a handler cancelled it
  void Close();
  void add_DocumentSaving(const EventHandler<Events::DocumentSavingEventArgs>& handler);
  void remove_DocumentSaving(const EventHandler<Events::DocumentSavingEventArgs>& handler);
};

}  // namespace Vantrel::Tarsil::DB
