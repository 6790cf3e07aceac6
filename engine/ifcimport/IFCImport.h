// One import: the document that is being filled, what the file says, what was made of it, and of which types. Each
// subject makes its own: subjects.h.
#pragma once
#include "engine/document/ADocument.h"
#include "engine/ifcimport/IFCLedger.h"
#include "engine/ifcimport/IFCPieces.h"
#include "engine/ifcimport/IFCTypes.h"
#include "engine/ifcplans/IFCPorts.h"

namespace Vantrel::Engine {

class Level;
class VWall;
struct TopLevel;

struct IFCImport {
  ADocument& document;
  IFCSource from;
  IFCLedger ledger{document, from};
  IFCTypes types{document, from};
  IFCPorts ports{};
  std::map<ElementId, ElementId> levelsWithin{};  // on which rooms stand above others of their storey, and that one's
  IFCPieces pieces{*this};

  IFCImport(ADocument& filled, IFCFileOwner& file) : document(filled), from(file) {}
  const Level& levelOf(const IFCAnyHandle& product, double foot) const;  // its storey, or the one below
  // What ends at a level goes up with that. Anything else keeps its height above its own, unless a floor lies on it:
  // see underFloors.cpp.
  TopLevel topOf(const Level& own, double top) const;
  void endAt(const VWall& wall, double top) const;
};

}  // namespace Vantrel::Engine
