// A drawing on the paper that it is printed on, as the settings of the print say.
#pragma once
#include "engine/drawing/Drawing.h"
#include "engine/printing/PrintParameters.h"

namespace Vantrel::Engine {

Drawing layOut(const Drawing& drawing, const PrintParameters& parameters);

}  // namespace Vantrel::Engine
