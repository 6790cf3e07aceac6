#include "engine/core/addClasses.h"
#include "engine/hosts/Insert.h"
#include "engine/hosts/VWall.h"
#include "engine/hosts/WallType.h"

namespace Vantrel::Engine {
void addHostClasses() {
  addClass<HostObj>();
  addClass<HostObjAttr>();
  addClass<WallType>();
  addClass<VWall>();
  addClass<Insert>();
}
}
