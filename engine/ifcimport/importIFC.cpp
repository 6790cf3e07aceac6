/*
 * Reads an IFC file and builds its elements in the document. The file is loaded first, so one that
 * is unfit leaves the document as it was. Then the document gets its project content, and the
 * importers run one after another in a single transaction. They share one IFCImport, whose ledger,
 * types and ports hand on what earlier steps have found or made.
 */
#include "engine/ifcimport/importIFC.h"
#include "engine/documentFile/DocumentFile.h"
#include "engine/files/library.h"
#include "engine/ifcimport/IFCFacts.h"
#include "engine/ifcimport/IFCServices.h"
#include "engine/ifcimport/subjects.h"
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
  IFCImport in(document, file);
  // This has to be over before the transaction below starts, as without a template it starts and
  // commits one of its own.
  begin(document, in.from.isInFeet());
  Transaction building(document, "Open IFC");
  building.start();
  in.ledger.tellLosses(path);
  importProject(in, path);
  importStoreys(in);
  importGrids(in);
  in.ports.read(in.from);
  importWalls(in);
  importSlabs(in);
  cutWallsByRoofs(in);
  importColumns(in);
  importGround(in);
  importCurtainSystems(in);
  importWallsLeft(in);
  importMembers(in);
  IFCServices services(in);
  services.importRuns();
  in.pieces.importRest();
  endUnderFloors(in);
  const Followers::Rest all(document);
  services.importSystems();
  in.pieces.importWholes();
  importRooms(in);
  importColors(in);
  IFCFacts facts(in);
  facts.importProperties();
  importMarks(in);
  facts.importIds(services);
  // Omissions are told last, when the importers have all had their turn at the file.
  in.ledger.tellOmissions(path);
  services.tellOmissions(path);
  facts.tellOmissions(path);
  return building.commit() == TransactionStatus::Committed ? Err::None : Err::Failed;
}

}  // namespace Vantrel::Engine
