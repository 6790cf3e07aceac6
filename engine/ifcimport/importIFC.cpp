#include "engine/ifcimport/importIFC.h"
#include "engine/documentFile/DocumentFile.h"
#include "engine/files/library.h"
#include "engine/ifcimport/IFCFacts.h"
#include "engine/ifcimport/IFCServices.h"
#include "engine/ifcimport/project.h"
#include "engine/networks/Followers.h"
#include "engine/templates/project.h"

namespace Vantrel::Engine {

static void begin(ADocument& document, bool isInFeet) {
  const std::string usual = findFile(isInFeet ? "imperial/Default" : "metric/Default", kProjectTemplates);
  if (!usual.empty()) return DocumentFile::openTemplate(document, usual);
  Transaction first(document, "New document");
  first.start();
  addProjectContent(document, isInFeet ? Tarsil::DB::DisplayUnit::IMPERIAL : Tarsil::DB::DisplayUnit::METRIC);
  first.commit();
}

Err importIFC(ADocument& document, const std::string& path) {
  IFCFileOwner file;
  try {
    if (!file.load(path)) return Err::Unfit;
  } catch (const std::bad_alloc&) {
    throw FileAccessException("There is not enough memory for the file " + path + '.');
  }
  IFCImporter importer(document, file);
  begin(document, importer.from.isInFeet());
  Transaction building(document, "Open IFC");
  building.start();
  importer.tellLosses(path);
  importProject(importer, path);
  importStoreys(importer);
  importGrids(importer);
  importer.ports.read(importer.from);
  importer.importWalls();
  importer.importSlabs();
  importer.cutWallsByRoofs();
  importer.importColumns();
  importer.importGround();
  importer.importCurtainSystems();
  importer.importWallsLeft();
  importer.importMembers();
  IFCServices services(importer);
  services.importRuns();
  importer.pieces.importFurniture();
  const Followers::Rest all(document);
  services.importSystems();
  importer.pieces.importWholes();
  importer.importRooms();
  importer.importColors();
  IFCFacts facts(importer);
  facts.importProperties();
  importer.importMarks();
  facts.importIds(services);
  importer.tellOmissions(path);
  services.tellOmissions(path);
  facts.tellOmissions(path);
  return building.commit() == TransactionStatus::Committed ? Err::None : Err::Failed;
}

}  // namespace Vantrel::Engine
