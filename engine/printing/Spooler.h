// The printers of the machine, as its spooler knows them. Where there is no spooler, there are none.
#pragma once
#include <string>
#include <vector>
#include "engine/printing/PrintParameters.h"

namespace Vantrel::Engine {

struct Spooler {
  std::string status = "lpstat", print = "lp";  // its programs

  std::vector<std::string> getPrinters() const;
  // Throws what the spooler says when it does not take the file.
  void send(const std::string& file, const std::string& printer, const std::string& title, const PaperSize& paper,
            int copies, bool collate) const;
};

}  // namespace Vantrel::Engine
