// What the subjects of the engine hand to the application that runs them. No other file knows them all.
#include "engine/analytical/checks.h"
#include "engine/analytical/Framework.h"
#include "engine/analytical/parameters.h"
#include "engine/application/TarsilApplication.h"
#include "engine/checks/checks.h"
#include "engine/circuits/checks.h"
#include "engine/circuits/parameters.h"
#include "engine/circuits/spaceLoads.h"
#include "engine/dimensions/Constraints.h"
#include "engine/documentFile/DocumentFile.h"
#include "engine/energy/EnergyDataSettings.h"
#include "engine/families/FamilyInstance.h"
#include "engine/hosts/HostObj.h"
#include "engine/ifcexchange/IFCIds.h"
#include "engine/imports/ImportInstance.h"
#include "engine/links/TxlLink.h"
#include "engine/masses/MassLevelData.h"
#include "engine/networks/checks.h"
#include "engine/options/DesignOption.h"
#include "engine/parameters/parameters.h"
#include "engine/phases/ProjectPhase.h"
#include "engine/project/preview.h"
#include "engine/reinforcement/RebarHost.h"
#include "engine/sketches/Supports.h"
#include "engine/worksharing/CentralFile.h"
#include "engine/worksharing/LocalCopy.h"

namespace Vantrel::Engine {

void addAllClasses();

// Away from the office there may be no ids for what is new there.
static void showOutsideFiles(ADocument& document) {
  try {
    bringLinksUpToDate(document);
    bringDrawingsUpToDate(document);
  } catch (const IOException& x) {
    document.application().tellUser("Linked files are shown as they were. " + std::string(x.what()));
  }
}

static void openFile(ADocument& document, const std::string& path) {
  const CentralState central = CentralFile::stateOf(path);
  DocumentFile::openOwn(document, path);
  const bool isCentral = central.version > 0;
  if (isCentral) beginLocalCopy(document, central);  // first: what is new gets ids that nobody else has
  showOutsideFiles(document);
  if (isCentral) CentralFile::detach(document);
  Framework::beginIn(document);
  document.overview<Supports>();
}

// The last four ask after changes to elements of any class; all other checks are named by the classes: see
// Element::getChecks.
static void checkCommit(ADocument& document) {
  checkChanges(document);
  Constraints::tellOfKnown(document);
  checkCircuits(document);
  checkNetworks(document);
  checkAnalysis(document);
  checkOwnership(document);
}

static void welcome(const ADocument& document, Element& made) {
  AllProjectPhases::welcome(document, made);
  DesignOption::welcome(document, made);
  sortIntoWorkset(document, made);
  if (cast<HostObj>(&made) || cast<FamilyInstance>(&made)) Framework::beginIn(made.document());
  if (cast<FamilyInstance>(&made)) made.document().overview<Supports>();
}

void joinSubjects(TarsilApplication& application) {
  addAllClasses();
  addCommonProperties();
  addMassParameters();
  addCircuitParameters();
  addSpaceLoadParameters();
  addEnergyParameters();
  addAnalyticalParameters();
  addCoverParameters();
  addIFCParameters();
  application.openFile = openFile;
  application.wasSaved = CentralFile::keepSpareIds;
  application.checkChanges = checkCommit;
  application.welcome = welcome;
  application.drawPreview = drawPreview;
}

}  // namespace Vantrel::Engine
