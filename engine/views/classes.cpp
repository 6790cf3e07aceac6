/*
 * Hands DBView and DBView3d to addClasses in one call.
 */
#include "engine/elements/addClasses.h"
#include "engine/views/DBView.h"

namespace Vantrel::Engine {
void addViewClasses() { addClasses<DBView, DBView3d>(); }
}
