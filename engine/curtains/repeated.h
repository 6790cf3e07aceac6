#pragma once
#include "engine/curtains/CGDriver.h"

namespace Vantrel::Engine {

// Groups and arrays repeat a grid's lines and what stands between them. Its removed segments, its offsets and how it is
// justified stay its own: they cannot be changed while its host is repeated, for the places would no longer be alike.
void requireUnrepeated(const CGDriver& grid);
void tellOfNewPart(const CGDriver& grid);  // those who repeat its host: hands have made it here

}  // namespace Vantrel::Engine
