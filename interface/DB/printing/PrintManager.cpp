#include "interface/DB/printing/PrintManager.h"
#include "engine/application/TarsilApplication.h"
#include "engine/views/activeView.h"
#include "engine/views/DBView.h"
#include "interface/core/checks.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/printing/perform.h"
#include "interface/DB/printing/PrintParameters.h"
#include "interface/DB/printing/PrintSetup.h"
#include "interface/DB/printing/ViewSheetSetting.h"
#include "interface/DB/views/View.h"
#include "runtime/files/fileName.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;

static Owner<eng::PrintChoices> choicesIn(const Arg<Ref<Document>>& document) {
  return call(
      [](const eng::ADocument& d) {
        eng::PrintService::of(d).deviceOf(d);  // where a printer is gone, another takes its place
        return Owner(new eng::PrintChoices(eng::PrintService::of(d).sessionOf(d).choices));
      },
      document);
}
PrintManager::PrintManager(const Ref<Document>& document)
    : Owning(choicesIn(ARG(document))),
      m_pDocument(document),
      m_pPrintSetup(call([&] { return New<DB::PrintSetup>(engine(document)); })) {}

Ref<DB::PrintManager> Document::get_PrintManager() const {
  return call([&] { return New<DB::PrintManager>(Document::of(engine(this))); });
}

static const eng::PrintDevice& deviceOf(const eng::ADocument& document, const eng::PrintChoices& choices) {
  eng::PrintService& service = eng::PrintService::of(document);
  const eng::PrintDevice* chosen = service.findDevice(choices.printerName);
  return chosen ? *chosen : service.deviceOf(document);
}
bool PrintManager::makesFiles() const { return deviceOf(engine(m_pDocument), engine(this)).isVirtual(); }

// --- the printer

String PrintManager::get_PrinterName() const { return get<&Engine::printerName>(this); }
VirtualPrinterType PrintManager::get_IsVirtual() const {
  return call([&] { return deviceOf(engine(m_pDocument), engine(this)).kind; });
}
void PrintManager::SelectNewPrintDriver(const String& strPrinterName) {
  call(
      [&](const std::string& name) {
        const eng::ADocument& document = engine(m_pDocument);
        requirePrintDialog(document, "Cannot select new printer because the print resource is occupied.");
        eng::PrintService& service = eng::PrintService::of(document);
        const eng::PrintDevice* device = service.findDevice(name);
        if (!device) throw InvalidOperationException("Unable to select printer driver: " + name);
        eng::PrintChoices& choices = service.sessionOf(document).choices;
        choices.printerName = name;
        choices.copies = 1;
        engine(this) = choices;
        m_pPrintSetup->fit(*device);
      },
      ARG(strPrinterName));
}

template<class Set, class P, class List> static Ref<Set> setOf(const List& values) {
  const auto set = New<Set>();
  for (const auto& value : values) set->Insert(copyOut<P>(value));
  set->set_IsReadOnlyInternal(true);
  return set;
}
Ref<PaperSizeSet> PrintManager::get_PaperSizes() const {
  return call([&] { return setOf<PaperSizeSet, PaperSize>(deviceOf(engine(m_pDocument), engine(this)).paperSizes); });
}
Ref<PaperSourceSet> PrintManager::get_PaperSources() const {
  return call(
      [&] { return setOf<PaperSourceSet, PaperSource>(deviceOf(engine(m_pDocument), engine(this)).paperSources); });
}

// --- what is printed

Ref<DB::PrintSetup> PrintManager::get_PrintSetup() const { return m_pPrintSetup; }
Ref<DB::ViewSheetSetting> PrintManager::get_ViewSheetSetting() const {
  return call([&] {
    if (engine(this).range != PrintRange::Select)
      throw InvalidOperationException("This property is only available when user choose Select of Print Range.");
    return New<DB::ViewSheetSetting>(engine(m_pDocument));
  });
}

DB::PrintRange PrintManager::get_PrintRange() const { return get<&Engine::range>(this); }
void PrintManager::set_PrintRange(DB::PrintRange printRange) {
  call([&] {
    if (!isMember(printRange)) throw ArgumentException("Invalid enum value.", "printRange");
    const bool isSeen = bool(eng::TarsilApplication::of(engine(m_pDocument)).showToUser);
    if (!isSeen && printRange != PrintRange::Select)
      throw InvalidOperationException("Print ranges other than 'Select' may not be used in UI-less mode.");
    engine(this).range = printRange;
  });
}
bool PrintManager::get_PrintOrderReverse() const { return get<&Engine::reverse>(this); }
void PrintManager::set_PrintOrderReverse(bool printOrderReverse) {
  set<&Engine::reverse>(this, ARG(printOrderReverse));
}

// --- into files

bool PrintManager::get_PrintToFile() const {
  return call([&] { return !makesFiles() && engine(this).toFile; });
}
void PrintManager::set_PrintToFile(bool printToFile) {
  call([&] {
    if (!makesFiles()) engine(this).toFile = printToFile;
    else if (!printToFile)
      throw InvalidOperationException("The PrintToFile property cannot be set to false while the printer is Virtual.");
  });
}
String PrintManager::get_PrintToFileName() const {
  return call([&] { return makesFiles() || engine(this).toFile ? String(engine(this).fileName) : String(); });
}
void PrintManager::set_PrintToFileName(const String& fileName) {
  call([&] {
    if (fileName.IsNull()) throw ArgumentNullException("fileName is nullptr");
    const std::string& path = fileName;
    if (!isFileName(std::string_view(path).substr(path.find_last_of('/') + 1)))
      throw ArgumentException("Invalid fileName", "");
    engine(this).fileName = path;
  });
}

static void requireVirtual(bool makesFiles) {
  if (!makesFiles)
    throw InvalidOperationException(
        "Only virtual printers support combine multiple selected views/sheets into a single file!",
        FunctionId::ofMember());
}
bool PrintManager::get_CombinedFile() const {
  return call([&] {
    requireVirtual(makesFiles());
    return engine(this).range != PrintRange::Select || engine(this).combined;
  });
}
void PrintManager::set_CombinedFile(bool combinedFile) {
  call([&] {
    requireVirtual(makesFiles());
    if (!combinedFile && engine(this).range != PrintRange::Select)
      throw InvalidOperationException(
          "CombinedFile property cannot be set to false when the Print Range is Current/Visible!");
    engine(this).combined = combinedFile;
  });
}

// --- onto paper

int PrintManager::get_CopyNumber() const {
  return call([&] { return makesFiles() || engine(this).toFile ? 0 : engine(this).copies; });
}
void PrintManager::set_CopyNumber(int copyNumber) {
  call([&] {
    if (copyNumber < 1 || copyNumber > 999) throw ArgumentOutOfRangeException("", "");
    if (makesFiles()) throw InvalidOperationException("This property is not available.");
    if (engine(this).toFile)
      throw InvalidOperationException("This property is only available when user do NOT choose print to file.");
    engine(this).copies = copyNumber;
  });
}
void PrintManager::requireCopies() const {
  if (get_CopyNumber() <= 1 || engine(this).range != PrintRange::Select)
    throw InvalidOperationException(
        "Collate is only available when there are more than 1 views and more than 1 copies.", FunctionId::ofMember());
}
bool PrintManager::get_Collate() const {
  return call([&] {
    requireCopies();
    return engine(this).collate;
  });
}
void PrintManager::set_Collate(bool collate) {
  call([&] {
    requireCopies();
    engine(this).collate = collate;
  });
}

void PrintManager::write(const char* occupied) const {
  const eng::ADocument& document = engine(m_pDocument);
  requirePrintDialog(document, occupied);
  eng::PrintService::of(document).sessionOf(document).choices = engine(this);
  m_pPrintSetup->write();
}
void PrintManager::Apply() {
  call([&] { write("Cannot apply the change because the print resource is occupied."); });
}

// --- printing

bool PrintManager::print(std::vector<ElementId> viewIds) const {
  eng::ADocument& document = engine(m_pDocument);
  write("Cannot printing because the print resource is occupied.");
  if (viewIds.empty()) throw InvalidOperationException("There is no valid View!", FunctionId::ofMember());
  return printDocument(document, newPrintJob(document, std::move(viewIds))).status ==
         Events::TarsilAPIEventStatus::Succeeded;
}
bool PrintManager::SubmitPrint(const Ref<View>& view) {
  return call(
      m_pDocument.ptr(),
      [&](const eng::DBView& printed) {
        validateNotLimited(engine(m_pDocument), eng::ADocument::Printing, "Print");
        if (!printed.canBePrinted()) throw ArgumentOutOfRangeException("", "The input view can not be printed.");
        return print({printed.id()});
      },
      ARG(view));
}
bool PrintManager::SubmitPrint() {
  return call([&] {
    const eng::ADocument& document = engine(m_pDocument);
    validateNotLimited(document, eng::ADocument::Printing, "Print");
    if (engine(this).range == PrintRange::Select)
      return print(published(eng::PrintService::of(document).sessionOf(document).views.get(document)));
    const eng::DBView* active = getActiveView(document);
    if (!active) throw InvalidOperationException("There is no Active View.");
    return print({active->id()});
  });
}

}  // namespace Vantrel::Tarsil::DB
