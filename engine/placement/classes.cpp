#include "engine/core/addClasses.h"
#include "engine/placement/Instance.h"

namespace Vantrel::Engine {
void addPlacementClasses() { addClass<Instance>(); }
}
