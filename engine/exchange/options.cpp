/*
 * Holds the checks and lookups behind the export options: whether a file name or a choice of views
 * will do, which guid stands for an element, and which named setups a document has. The setups are
 * elements of the document, so listing and finding them walks over it, and adding the standard
 * ones changes it.
 */
#include "engine/exchange/options.h"
#include <algorithm>
#include "engine/document/ADocument.h"
#include "engine/views/activeView.h"
#include "engine/views/DBView.h"
#include "runtime/files/fileName.h"

namespace Vantrel::Engine {

// --- pictures

bool ImageExportOptions::isValidFileName(const std::string& path) {
  // Without a slash find_last_of gives npos, and adding 1 wraps it to 0, so the whole path is
  // tested.
  return isFileName(std::string_view(path).substr(path.find_last_of('/') + 1));
}

bool ImageExportOptions::isValidForSaveToProjectAsImage(const ImageExportOptions& options, const ADocument& document) {
  if (options.exportRange != ExportRange::SetOfViews) return getActiveView(document);
  return options.viewsAndSheets.size() == 1 && document.find<DBView>(options.viewsAndSheets[0]);
}

// --- ids in other programs

Tarsil::Guid getExportId(const ADocument& document, ElementId id) {
  // The time in which it was made has a guid, and the element has its number in that time.
  const ElementBasis name = document.getTimeInvariantId(id);
  // The first 36 characters are the guid in its usual text form; the element's number is read
  // separately below.
  const Tarsil::Guid episode(name.toString().substr(0, 36));
  std::uint64_t halves[2] = {};
  for (int i = 0; i < 16; ++i) halves[i / 8] = halves[i / 8] << 8 | episode.bytes()[i];
  // The number changes just the low 32 bits: 5 flips bits 0 and 2. The cast to unsigned keeps a
  // negative number from spreading its sign into the upper half.
  return {halves[0], halves[1] ^ std::uint32_t(name.id().get_IntegerValue())};
}

// --- setups with names

static std::vector<const ExportSetup*> setupsOf(const ADocument& document) {
  std::vector<const ExportSetup*> all;
  document.each<ExportSetup>([&](const ExportSetup& e) { all.push_back(&e); });
  return all;
}
std::vector<std::string> ExportSetup::getPredefinedSetupNames(const ADocument& document) {
  std::vector<std::string> names;
  for (const ExportSetup* setup : setupsOf(document)) names.push_back(setup->name);
  return names;
}
const ExportSetup* ExportSetup::find(const ADocument& document, const std::string& name) {
  // If several setups share a name, the first in the document's order wins.
  for (const ExportSetup* setup : setupsOf(document))
    if (setup->name == name) return setup;
  return nullptr;
}

void ExportSetup::addStandard(ADocument& document) {
  const struct {
    const char* name;
    KDRWExportOptions options;
  } setups[] = {
      {"Standard", {}},
      {"Site plan in metres", {.targetUnit = ExportUnit::Meter, .sharedCoords = true}},
      {"Model in colour", {.colors = ExportColorMode::TrueColor, .exportOfSolids = SolidGeometry::ACIS}},
  };
  for (const auto& [name, options] : setups) {
    const auto setup = document.add<ExportSetup>();
    setup->name = name;
    setup->options = options;
  }
}

}  // namespace Vantrel::Engine
