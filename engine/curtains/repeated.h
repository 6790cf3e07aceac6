#pragma once
#include "engine/curtains/CGDriver.h"

namespace Vantrel::Engine {

void tellOfNewPart(const CGDriver& grid);  // those who repeat its host: hands have made it here

}  // namespace Vantrel::Engine
