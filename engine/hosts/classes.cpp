/*
 * Registers the classes of hosts, of their types and of inserts.
 */
#include "engine/elements/addClasses.h"
#include "engine/hosts/HostObj.h"
#include "engine/hosts/HostObjAttr.h"
#include "engine/hosts/Insert.h"

namespace Vantrel::Engine {
void addHostClasses() {
  addClass<HostObj>();
  addClass<HostObjAttr>();
  addClass<Insert>();
}
}
