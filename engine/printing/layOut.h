// A drawing on the paper that it is printed on, as the settings of the print say.
#pragma once
#include "engine/paper/Drawing.h"
#include "engine/printing/PrintParameters.h"

namespace Vantrel::Engine {

Drawing layOut(Drawing shown, const PrintParameters& parameters);
double zoomOf(geo::Vec2 drawn, const PrintParameters& parameters);  // so many times larger it comes onto that paper

}  // namespace Vantrel::Engine
