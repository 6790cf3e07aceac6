/*
 * Exports zones of masses by making an energy model of them and handing it to exportGbxml.
 */
#include "engine/exchange/exportMassGbxml.h"
#include "engine/document/IApplication.h"
#include "engine/exchange/exportGbxml.h"
#include "engine/masses/massEnergy.h"

namespace Vantrel::Engine {

// The try spans both making the model and writing the file; exceptions of other kinds pass through
// to the caller.
Err exportMassGbxml(const ADocument& document, const MassGBXMLExportOptions& options, const std::string& path) try {
  return exportGbxml(document, massEnergyModel(document, options.massZoneIds, options.massIds), path);
} catch (const ApplicationException& x) {  // as where nobody may write
  document.application().writeJournal("The zones of masses could not be exported: " + std::string(x.what()));
  return Err::Failed;
}

}  // namespace Vantrel::Engine
