#include "interface/core/Registry.h"
#include "interface/DB/Family.h"
#include "interface/DB/FamilyInstance.h"
#include "interface/DB/Grid.h"
#include "interface/DB/HostObject.h"
#include "interface/DB/Level.h"
#include "interface/DB/ParameterFilterElement.h"
#include "interface/DB/Wall.h"
#include "interface/DB/WallType.h"

namespace Vantrel::Tarsil {
void pairDB() {
  using namespace DB;
  pair<Element>();
  pair<Family>();
  pair<FamilyInstance>();
  pair<FamilySymbol>();
  pair<Grid>();
  pair<HostObject>();
  pair<Level>();
  pair<ParameterFilterElement>();
  pair<Wall>();
  pair<WallType>();
}
}
