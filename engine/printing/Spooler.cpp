/*
 * Runs the command-line programs of the printing system and reads their output line by line. A
 * query whose program ends with an error gives an empty result, whereas a print that is refused
 * throws with the program's own words. Nothing is remembered between calls, so each one starts a
 * program again.
 */
#include "engine/printing/Spooler.h"
#include <sstream>
#include "runtime/files/runProgram.h"

namespace Vantrel::Engine {

std::vector<std::string> Spooler::getPrinters() const {
  std::vector<std::string> printers;
  const ProgramResult asked = runProgram({status, "-e"});
  std::istringstream lines(asked.exitCode == 0 ? asked.output : std::string());
  for (std::string line; std::getline(lines, line);)
    if (!line.empty()) printers.push_back(line);
  return printers;
}

// Lines such as "PageSize/Media Size: Letter *A4 210x297mm"; the star is before the usual one.
Spooler::Choices Spooler::getChoices(const std::string& printer) const {
  Choices choices;
  const ProgramResult asked = runProgram({options, "-p", printer, "-l"});
  std::istringstream lines(asked.exitCode == 0 ? asked.output : std::string());
  for (std::string line; std::getline(lines, line);) {
    // Lines about other options get null here and are skipped below.
    auto* list = line.starts_with("PageSize/")    ? &choices.papers
                 : line.starts_with("InputSlot/") ? &choices.trays
                                                  : nullptr;
    const std::size_t start = line.find(':');
    if (!list || start == std::string::npos) continue;
    std::istringstream names(line.substr(start + 1));
    // The example above gives Letter, A4 and 210x297mm. Reading with >> splits at white space and
    // never yields an empty name, so name[0] exists.
    for (std::string name; names >> name;) list->push_back(name[0] == '*' ? name.substr(1) : name);
  }
  return choices;
}

void Spooler::send(const std::string& file, const std::string& printer, const std::string& title,
                   const PaperSize& paper, const PaperSource& source, int copies, bool collate) const {
  // Whole numbers give exactly one decimal, with a point in every locale: 2159 becomes 215.9 and
  // 2100 becomes 210.0.
  const auto millimetres = [](int tenths) { return std::to_string(tenths / 10) + "." + std::to_string(tenths % 10); };
  const std::string media = "media=Custom." + millimetres(paper.width) + "x" + millimetres(paper.height) + "mm";
  std::vector<std::string> command{print,
                                   "-d",
                                   printer,
                                   "-t",
                                   title,
                                   "-n",
                                   std::to_string(copies),
                                   "-o",
                                   media,
                                   "-o",
                                   collate ? "collate=true" : "collate=false"};
  // A negative kind names no tray, which leaves the choice to the printer's own settings.
  if (source.kind >= 0) command.insert(command.end(), {"-o", "InputSlot=" + source.name});
  // This must come last: what follows "--" is no longer read as an option, even a file name that
  // begins with a dash.
  command.insert(command.end(), {"--", file});
  const ProgramResult sent = runProgram(command);
  if (sent.exitCode != 0) throw IOException("The printer " + printer + " does not take the drawing. " + sent.errors);
}

}  // namespace Vantrel::Engine
