#include "interface/DB/hosts/HostObject.h"
#include "engine/walls/VWall.h"
#include "interface/core/Call.h"

namespace Vantrel::Tarsil::DB {

// No wall of this engine is embedded in another, and no insert casts a shadow into a neighbour.
std::vector<ElementId> HostObject::FindInserts(bool addRectOpenings, bool, bool, bool) const {
  return call([&] { return engine(this).findInserts(addRectOpenings); });
}

}  // namespace Vantrel::Tarsil::DB
