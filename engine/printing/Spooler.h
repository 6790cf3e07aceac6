// The printers of the machine, as its spooler knows them. Where there is no spooler, there are none.
#pragma once
#include <string>
#include <vector>
#include "engine/printing/PrintParameters.h"

namespace Vantrel::Engine {

struct Spooler {
  std::string status = "lpstat", print = "lp", options = "lpoptions";  // its programs

  std::vector<std::string> getPrinters() const;
  struct Choices {  // of one printer, as it calls them; none where it does not say
    std::vector<std::string> papers, trays;
  };
  Choices getChoices(const std::string& printer) const;
  // Throws what the spooler says when it does not take the file.
  void send(const std::string& file, const std::string& printer, const std::string& title, const PaperSize& paper,
            const PaperSource& source, int copies, bool collate) const;
};

}  // namespace Vantrel::Engine
