#include "engine/core/addClasses.h"
#include "engine/storage/ESSchema.h"

namespace Vantrel::Engine {
void addStorageClasses() { addClass<SchemaElement>(); }
}
