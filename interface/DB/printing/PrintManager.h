// Prints the views of a document: on which printer, which of them, how often, and into which file.
#pragma once
#include <vector>
#include "interface/core/Held.h"
#include "runtime/enumerations/Printing.h"
#include "runtime/Property.h"
#include "runtime/String.h"

namespace Vantrel::Engine {
struct PrintChoices;
}
namespace Vantrel::Tarsil::DB {

class Document;
class PaperSizeSet;
class PaperSourceSet;
class PrintSetup;
class View;
class ViewSheetSetting;

// Choices count when they are applied, and for what it prints itself.
class PrintManager : public Owning<Vantrel::Engine::PrintChoices, APIObject> {
  const Ref<Document> m_pDocument;
  const Ref<DB::PrintSetup> m_pPrintSetup;
  bool makesFiles() const;
  void requireCopies() const;
  bool print(std::vector<ElementId> viewIds) const;
  void write(const char* occupied) const;  // what was chosen, for all that follows
public:
  explicit PrintManager(const Ref<Document>& document);
  String get_PrinterName() const;
  VirtualPrinterType get_IsVirtual() const;  // None: it prints on paper; the others make files
  void SelectNewPrintDriver(const String& strPrinterName);
  Ref<PaperSizeSet> get_PaperSizes() const;
  Ref<PaperSourceSet> get_PaperSources() const;
  Ref<DB::PrintSetup> get_PrintSetup() const;
  Ref<DB::ViewSheetSetting> get_ViewSheetSetting() const;  // while the range is Select

  DB::PrintRange get_PrintRange() const;
  void set_PrintRange(DB::PrintRange printRange);
  bool get_PrintToFile() const;
  void set_PrintToFile(bool printToFile);
  String get_PrintToFileName() const;  // null: it prints on paper
  void set_PrintToFileName(const String& fileName);
  bool get_CombinedFile() const;  // all views in one file. Virtual printers can do that
  void set_CombinedFile(bool combinedFile);
  int get_CopyNumber() const;  // 0 where files are made
  void set_CopyNumber(int copyNumber);
  bool get_PrintOrderReverse() const;
  void set_PrintOrderReverse(bool printOrderReverse);
  bool get_Collate() const;  // each copy as a whole. Of several copies of several views
  void set_Collate(bool collate);

  void Apply();  // for the next print manager, too
  // False: a handler has cancelled it, or some view could not be printed; the journal says why.
  bool SubmitPrint();  // all views of the range, in one job
  bool SubmitPrint(const Ref<View>& view);
};

}  // namespace Vantrel::Tarsil::DB
