#include "engine/core/addClasses.h"
#include "engine/views/DBView.h"

namespace Vantrel::Engine {
void addViewClasses() { addClass<DBView>(); }
}
