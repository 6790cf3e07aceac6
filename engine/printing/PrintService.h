// What users have chosen for their prints, and on which devices they can print.
#pragma once
#include "engine/document/IApplication.h"
#include "engine/printing/NamedChoice.h"
#include "engine/printing/PrintSettings.h"
#include "engine/printing/Spooler.h"

namespace Vantrel::Engine {

using Tarsil::DB::PrintRange;

struct PrintChoices {
  std::string printerName = "PDF";
  PrintRange range = PrintRange::Select;
  bool reverse = false;  // the last view first
  bool toFile = false;   // a printer's drawings, too, go into a file
  bool combined = true;  // all views into one file
  bool collate = true;   // each copy as a whole, one after the other
  int copies = 1;
  std::string fileName;  // empty: that of the document, with another ending
};

struct PrintSession {  // of one document
  PrintChoices choices;
  NamedChoice<&PrintSettings::parameters> setting{{.paperSize = PaperSize::ofDrawing()}};
  NamedChoice<&ViewSheetSet::viewIds> views;
};

class PrintService : public Service {
  std::vector<PrintDevice> devices_;
  kvx::map<int, PrintSession> sessions_;  // by the numbers of their documents, which no others ever have
public:
  Spooler spooler;
  bool isDialogInUse = false;  // the host's own: while it is open, nobody else chooses or prints

  const PrintDevice* findDevice(const std::string& name);  // null: there is none, or no longer
  const PrintDevice& deviceOf(const ADocument& document);
  PrintSession& sessionOf(const ADocument& document) { return sessions_[document.number()]; }
  static PrintService& of(const ADocument& document) { return document.application().service<PrintService>(); }
};

}  // namespace Vantrel::Engine
