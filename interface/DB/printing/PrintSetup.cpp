/*
 * Keeps the print settings that callers hold in step with the engine's print session. The session
 * knows which named setting is chosen, if there is one, and on each use that choice is looked up
 * there and matched with the object held here. Choosing a setting selects it in the session and
 * then writes its parameters there; reading copies them back into an object already handed out.
 * Saving, renaming, deleting and reverting go through one helper, which is given the texts of the
 * refusals.
 */
#include "interface/DB/printing/PrintSetup.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/printing/perform.h"
#include "interface/DB/printing/PrintParameters.h"

namespace Vantrel::Tarsil {

void requirePrintDialog(const eng::ADocument& document, const char* occupied) {
  if (eng::PrintService::of(document).isDialogInUse)
    throw Exceptions::InvalidOperationException(occupied, FunctionId::ofMember());
}

namespace DB {

using namespace Exceptions;

static eng::PrintSession& sessionOf(const eng::ADocument& document) {
  return eng::PrintService::of(document).sessionOf(document);
}

// --- the two kinds of settings

// On a printer that has no such paper, nobody can say how they would come out.
static Ref<DB::PrintParameters> fitted(eng::ADocument& document, eng::PrintParameters parameters) {
  const eng::PrintDevice& device = eng::PrintService::of(document).deviceOf(document);
  const eng::PaperSize& size = parameters.paperSize;
  const eng::PaperSize* ownSize = device.findPaperSize(size.kind, size.width, size.height);
  const eng::PaperSource* ownSource = device.findPaperSource(parameters.paperSource.kind);
  if (!ownSize || !ownSource)
    throw InvalidOperationException("Cannot access the paper size and paper source of current printer.");
  // The parameters came by value, so putting in the printer's own entries leaves the setting in
  // the document as it was.
  parameters.paperSize = *ownSize;
  parameters.paperSource = *ownSource;
  return New<DB::PrintParameters>(document, parameters);
}

// Those of the session go with the printer.
InSessionPrintSetting::InSessionPrintSetting(eng::ADocument& document)
    : m_pPrintParams(New<DB::PrintParameters>(document, sessionOf(document).setting.inSession())) {
  fit(eng::PrintService::of(document).deviceOf(document));
}
// The Ref is const but what it points to is not, so a const method can change the parameters, and
// whoever holds them sees the new paper.
void InSessionPrintSetting::fit(const eng::PrintDevice& device) const {
  call([&] { device.fit(engine(m_pPrintParams)); });
}

String PrintSetting::get_Name() const { return get<&Engine::name>(this); }
void PrintSetting::set_Name(const String&) {
  call([] {
    throw InvalidOperationException(
        "You can NOT set the name here, please set the name via PrintSetup::Rename method!");
  });
}
Ref<DB::PrintParameters> PrintSetting::get_PrintParameters() const {
  return call([&] {
    // Kept after the first call, so later callers share one object and its unsaved changes. If
    // fitting throws, the member stays empty and the next call tries again, perhaps with another
    // printer.
    if (!m_pPrintParams) m_pPrintParams = fitted(documentOf(this), engine(this).parameters);
    return m_pPrintParams;
  });
}
void PrintSetting::show(const eng::PrintParameters& parameters) const {
  // Overwrites the object in place, so references handed out earlier show the new values. If none
  // was made yet there is nothing to do: the first request reads the setting itself.
  if (m_pPrintParams) call([&] { engine(m_pPrintParams) = parameters; });
}

Ref<ElementSet> Document::get_PrintSettings() const {
  return call([&] { return collect<ElementSet, PrintSetting>(engine(this)); });
}

// --- PrintSetup

PrintSetup::PrintSetup(Engine& document)
    : m_wpDocument(&document),
      m_inSessionSetting(New<InSessionPrintSetting>(document)) {}

const Ref<IPrintSetting>& PrintSetup::current() const {
  const eng::PrintSettings* named = sessionOf(engine(this)).setting.getNamed(engine(this));
  const auto known = as<PrintSetting>(m_pCurrentPrintSetting);
  // An object with the same id is kept, because a newly wrapped one would lack the unsaved changes
  // of the old.
  if (!named) m_pCurrentPrintSetting = m_inSessionSetting;
  else if (!known || !(known->get_Id() == named->id()))
    m_pCurrentPrintSetting = as<IPrintSetting>(wrap<PrintSetting>(named));
  return m_pCurrentPrintSetting;
}
void PrintSetup::fit(const eng::PrintDevice& device) const { m_inSessionSetting->fit(device); }
void PrintSetup::write() const {
  sessionOf(engine(this)).setting.set(engine(this), engine(current()->get_PrintParameters()));
}
void PrintSetup::read() const {
  // With the in-session setting current the cast gives null, and nothing is read.
  if (const auto named = as<PrintSetting>(current())) named->show(sessionOf(engine(this)).setting.get(engine(this)));
}

Ref<IPrintSetting> PrintSetup::get_InSession() const { return m_inSessionSetting; }
Ref<IPrintSetting> PrintSetup::get_CurrentPrintSetting() const {
  return call([&] { return current(); });
}
void PrintSetup::set_CurrentPrintSetting(const Ref<IPrintSetting>& printSetting) {
  call([&] {
    requireGiven(printSetting);
    auto& choice = sessionOf(engine(this)).setting;
    const auto named = as<PrintSetting>(printSetting);
    if (named) requireIn(engine(this), named, "printSetting");
    // Comes before the check of the dialog, so choosing what is already chosen succeeds even while
    // the dialog is in use. Null on both sides means the in-session setting.
    if (choice.getNamed(engine(this)) == (named ? &engine(named) : nullptr)) return;
    requirePrintDialog(engine(this), "Cannot change the current print setting because the print resource is occupied.");
    choice.select(named ? &engine(named) : nullptr);
    // Must come before write(), which asks current(): that finds the matching id and keeps this
    // object instead of wrapping a new one.
    if (named) m_pCurrentPrintSetting = printSetting;  // with the changes that it has
    write();
  });
}

bool PrintSetup::Save() {
  return perform<&eng::PrintSession::setting>(
      this,
      {"<In-Session> Print Setting can NOT save!",
       "Cannot save the current print setting because the print resource is occupied.",
       "The Current Print Setting does NOT change!"},
      [](auto& choice, auto& document) { return choice.save(document); });
}
// There is no text for the in-session setting, since that one too can be saved under a new name.
bool PrintSetup::SaveAs(const String& newName) {
  return perform<&eng::PrintSession::setting>(
      this,
      {nullptr, "Cannot save the current print setting because the print resource is occupied.",
       "This name is same with the exist one!"},
      [](auto& choice, auto& document, auto& name) { return choice.saveAs(document, name); }, ARG(newName));
}
bool PrintSetup::Rename(const String& newName) {
  return perform<&eng::PrintSession::setting>(
      this,
      {"Can NOT rename the <In-Session> Setting!",
       "Cannot rename the current print setting because the print resource is occupied.",
       "This name is same with the exist one!"},
      [](auto& choice, auto& document, auto& name) { return choice.rename(document, name); }, ARG(newName));
}
bool PrintSetup::Delete() {
  return perform<&eng::PrintSession::setting>(
      this,
      {"<In-Session> Setting Can NOT be deleted!",
       "Cannot delete the current print setting because the print resource is occupied.", "Deletion failure."},
      [](auto& choice, auto& document) { return choice.remove(document); });
}
void PrintSetup::Revert() {
  perform<&eng::PrintSession::setting>(
      this,
      {"<In-Session> Setting Can NOT be reverted!",
       "Cannot revert the current print setting because the print resource is occupied.", ""},
      [](auto& choice, auto& document) { choice.revert(document); });
}

}  // namespace DB

}  // namespace Vantrel::Tarsil
