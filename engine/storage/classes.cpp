/*
 * Registers the element class with which documents keep their schemas.
 */
#include "engine/elements/addClasses.h"
#include "engine/storage/SchemaRegistry.h"

namespace Vantrel::Engine {
void addStorageClasses() { addClass<SchemaElement>(); }
}
