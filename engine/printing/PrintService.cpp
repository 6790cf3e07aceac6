/*
 * Turns what the spooler says of its printers into devices with papers and trays, and finds
 * devices by name. The list is kept between calls and built anew when a name is not in it. Such a
 * lookup replaces all devices, so a pointer from an earlier one must not be kept. A rebuild puts
 * "PDF" first, which gives deviceOf something to fall back on.
 */
#include "engine/printing/PrintService.h"
#include <charconv>
#include <cmath>
#include <optional>

namespace Vantrel::Engine {

// Width and height are in tenths of a millimetre: A4 with 2100 by 2970 is 210 by 297 mm.
static const PaperSize papers[] = {
    {"A4", 9, 2100, 2970},       {"A3", 8, 2970, 4200},        {"A2", 66, 4200, 5940},      {"A1", 200, 5940, 8410},
    {"A0", 201, 8410, 11890},    {"A5", 11, 1480, 2100},       {"B4", 42, 2500, 3530},      {"Letter", 1, 2159, 2794},
    {"Legal", 5, 2159, 3556},    {"Tabloid", 3, 2794, 4318},   {"ANSI C", 24, 4318, 5588},  {"ANSI D", 25, 5588, 8636},
    {"ANSI E", 26, 8636, 11176}, {"ARCH A", 202, 2286, 3048},  {"ARCH B", 203, 3048, 4572}, {"ARCH C", 204, 4572, 6096},
    {"ARCH D", 205, 6096, 9144}, {"ARCH E", 206, 9144, 12192},
};
static PrintDevice newDevice(std::string name, VirtualPrinterType kind) {
  PrintDevice device{.name = std::move(name), .kind = kind, .paperSources = {PaperSource()}};
  for (const PaperSize& paper : papers) device.paperSizes.appendOne(paper);
  return device;
}

// As printers call them: by a name that everybody knows, or by their size, "100x150mm".
static std::optional<PaperSize> paperNamed(const std::string& name) {
  const auto plain = [](std::string_view text) {  // "ANSI C" is AnsiC, too
    std::string letters;
    for (const char c : text)
      if (c != ' ') letters += char(std::tolower(static_cast<unsigned char>(c)));
    return letters;
  };
  for (const PaperSize& paper : papers)
    if (plain(paper.name) == plain(name)) return paper;
  double width = 0, height = 0;
  const char* const end = name.data() + name.size();
  // from_chars leaves its target alone when it finds no number, so an unknown word keeps a width
  // of 0 and fails the check of the range.
  const char* at = std::from_chars(name.data(), end, width).ptr;
  if (at != end && *at == 'x') at = std::from_chars(at + 1, end, height).ptr;
  const std::string_view unit(at, end);
  const double tenths = unit.starts_with("mm") ? 10 : unit.starts_with("in") ? 254 : 0;
  // "100x150mm" gives 1000 by 1500 tenths, "8.5x11in" 2159 by 2794. An unknown unit makes both
  // products 0. The condition is negated as a whole so that NaN, which from_chars can read, is
  // refused too.
  if (!(width * tenths >= 1 && width * tenths <= 100'000 && height * tenths >= 1 && height * tenths <= 100'000))
    return {};
  constexpr unsigned kUserDefined = 256;
  return PaperSize{name, kUserDefined, int(std::lround(width * tenths)), int(std::lround(height * tenths))};
}

static PrintDevice newPrinter(const std::string& name, const Spooler::Choices& choices) {
  PrintDevice device = newDevice(name, VirtualPrinterType::None);
  Arr<PaperSize> known;
  for (const std::string& paper : choices.papers)
    if (const auto size = paperNamed(paper)) known.appendOne(*size);
  // When none of the printer's names is understood, the whole table from newDevice stays.
  if (known.size() > 0) device.paperSizes = known;
  // The default source is already in the list, so the first tray gets the number 1, which is also
  // its index.
  for (const std::string& tray : choices.trays) device.paperSources.appendOne({tray, device.paperSources.size()});
  return device;
}

const PrintDevice* PrintService::findDevice(const std::string& name) {
  const auto look = [&]() -> const PrintDevice* {
    for (const PrintDevice& device : devices_)
      if (device.name == name) return &device;
    return nullptr;
  };
  if (const PrintDevice* known = look()) return known;
  devices_ = {newDevice("PDF", VirtualPrinterType::AdobePDF)};
  devices_[0].paperSizes.appendOne(PaperSize::ofDrawing());
  for (const std::string& printer : spooler.getPrinters())
    devices_.push_back(newPrinter(printer, spooler.getChoices(printer)));
  return look();
}
const PrintDevice& PrintService::deviceOf(const ADocument& document) {
  PrintChoices& choices = sessionOf(document).choices;
  if (const PrintDevice* chosen = findDevice(choices.printerName)) return *chosen;
  choices.printerName = "PDF";  // the printer is gone
  // This needs no check for null: the lookup that failed just above has rebuilt the list with
  // "PDF" in it.
  return *findDevice(choices.printerName);
}

}  // namespace Vantrel::Engine
