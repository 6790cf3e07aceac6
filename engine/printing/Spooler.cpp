#include "engine/printing/Spooler.h"
#include <sstream>
#include "runtime/runProgram.h"

namespace Vantrel::Engine {

std::vector<std::string> Spooler::getPrinters() const {
  std::vector<std::string> printers;
  const ProgramResult asked = runProgram({status, "-e"});
  std::istringstream lines(asked.exitCode == 0 ? asked.output : std::string());
  for (std::string line; std::getline(lines, line);)
    if (!line.empty()) printers.push_back(line);
  return printers;
}

void Spooler::send(const std::string& file, const std::string& printer, const std::string& title,
                   const PaperSize& paper, int copies, bool collate) const {
  const auto millimetres = [](int tenths) { return std::to_string(tenths / 10) + "." + std::to_string(tenths % 10); };
  const std::string media = "media=Custom." + millimetres(paper.width) + "x" + millimetres(paper.height) + "mm";
  const ProgramResult sent = runProgram({print, "-d", printer, "-t", title, "-n", std::to_string(copies), "-o", media,
                                         "-o", collate ? "collate=true" : "collate=false", "--", file});
  if (sent.exitCode != 0) throw IOException("The printer " + printer + " does not take the drawing. " + sent.errors);
}

}  // namespace Vantrel::Engine
