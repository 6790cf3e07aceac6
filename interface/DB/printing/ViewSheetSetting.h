// Which views are printed together: those chosen for this session, or a set that a document keeps under a name.
#pragma once
#include "interface/DB/elements/Element.h"

namespace Vantrel::Engine {
class ViewSheetSet;
}
namespace Vantrel::Tarsil::DB {

class ViewSet;

class IViewSheetSet {
public:
  virtual ~IViewSheetSet() = default;
  virtual Ref<ViewSet> get_Views() const = 0;  // read-only
  virtual void set_Views(const Ref<ViewSet>& views) = 0;
};

class InSessionViewSheetSet : public Object, public IViewSheetSet {
  TarsilAPIManagedWeakPointer<Vantrel::Engine::ADocument> m_wpDocument;
public:
  using Engine = Vantrel::Engine::ADocument;
  explicit InSessionViewSheetSet(Engine& document);
  Engine& native() const { return m_wpDocument.getValidPtr(); }
  Ref<ViewSet> get_Views() const override;
  void set_Views(const Ref<ViewSet>& views) override;  // counts at once
};

class ViewSheetSet : public Element, public IViewSheetSet {
  Ref<ViewSet> m_views;  // that it is to get; null: those that it has
public:
  using Engine = Vantrel::Engine::ViewSheetSet;
  using Element::Element;
  bool keepsMore() const override { return true; }
  String get_Name() const override;
  void set_Name(const String& name) override;  // refuses: see ViewSheetSetting::Rename
  Ref<ViewSet> get_Views() const override;
  void set_Views(const Ref<ViewSet>& views) override;  // counts when the set is current and is saved
  void read() { m_views = nullptr; }
};

class ViewSheetSetting : public APIObject {
  TarsilAPIManagedWeakPointer<Vantrel::Engine::ADocument> m_wpDocument;
  const Ref<InSessionViewSheetSet> m_inSessionViewSheetSet;
  mutable Ref<IViewSheetSet> m_pCurrentViewSheetSet;
  const Ref<IViewSheetSet>& current() const;  // as it is now: an undo may have taken the last one away
public:
  using Engine = Vantrel::Engine::ADocument;
  explicit ViewSheetSetting(Engine& document);
  Engine& native() const { return m_wpDocument.getValidPtr(); }
  Ref<IViewSheetSet> get_CurrentViewSheetSet() const;
  void set_CurrentViewSheetSet(const Ref<IViewSheetSet>& viewSheetSet);  // its unsaved changes are lost
  Ref<ViewSet> get_AvailableViews() const;                               // that can be printed; null: there are none
  Ref<IViewSheetSet> get_InSession() const;
  // These change the document, and so need a transaction. All but SaveAs need a set with a name.
  bool Save();
  bool SaveAs(const String& newName);
  bool Rename(const String& newName);
  bool Delete();
  void Revert();

  void write() const;  // the views of the current set, for the next print
  void read() const;   // and back
};

}  // namespace Vantrel::Tarsil::DB
