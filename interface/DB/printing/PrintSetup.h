// The settings of prints: those of this session, and those that a document keeps under names.
#pragma once
#include "interface/DB/elements/Element.h"
#include "interface/DB/printing/IPrintSetting.h"

namespace Vantrel::Engine {
class PrintSettings;
struct PrintDevice;
struct PrintParameters;
}
namespace Vantrel::Tarsil::DB {

class InSessionPrintSetting : public Object, public IPrintSetting {  // it has no name, and no document keeps it
  const Ref<DB::PrintParameters> m_pPrintParams;
public:
  explicit InSessionPrintSetting(Vantrel::Engine::ADocument& document);
  Ref<DB::PrintParameters> get_PrintParameters() const override { return m_pPrintParams; }
  void fit(const Vantrel::Engine::PrintDevice& device) const;  // to the papers and trays that it has
};

class PrintSetting : public Element, public IPrintSetting {
  mutable Ref<DB::PrintParameters> m_pPrintParams;  // made when first asked for
public:
  using Engine = Vantrel::Engine::PrintSettings;
  using Element::Element;
  bool keepsMore() const override { return true; }
  String get_Name() const override;
  void set_Name(const String& name) override;  // refuses: see PrintSetup::Rename
  Ref<DB::PrintParameters> get_PrintParameters() const override;
  void show(const Vantrel::Engine::PrintParameters& parameters) const;  // for those who hold them already
};

// Which setting is current. Its parameters go into the document when they are saved.
class PrintSetup : public APIObject {
  TarsilAPIManagedWeakPointer<Vantrel::Engine::ADocument> m_wpDocument;
  const Ref<InSessionPrintSetting> m_inSessionSetting;
  mutable Ref<IPrintSetting> m_pCurrentPrintSetting;
  const Ref<IPrintSetting>& current() const;  // as it is now: an undo may have taken the last one away
public:
  using Engine = Vantrel::Engine::ADocument;
  explicit PrintSetup(Engine& document);
  Engine& native() const { return m_wpDocument.getValidPtr(); }
  Ref<IPrintSetting> get_CurrentPrintSetting() const;
  void set_CurrentPrintSetting(const Ref<IPrintSetting>& printSetting);
  Ref<IPrintSetting> get_InSession() const;
  // These change the document, and so need a transaction. All but SaveAs need a setting with a name.
  bool Save();
  bool SaveAs(const String& newName);
  bool Rename(const String& newName);
  bool Delete();
  void Revert();

  void write() const;  // the parameters of the current setting, for the next print
  void read() const;   // and back
  void fit(const Vantrel::Engine::PrintDevice& device) const;
};

}  // namespace Vantrel::Tarsil::DB
