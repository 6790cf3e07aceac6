// Which beams are the chords and webs of trusses, as the type of the truss says.
#pragma once
#include "engine/elements/Properties.h"

namespace Vantrel::Engine {

class FamilySymbol;
void addTrussProperties(Properties<FamilySymbol>& p);

}  // namespace Vantrel::Engine
