// Symbols that stand in one view, and title blocks: what their family draws, in its own size on paper.
#pragma once
#include "engine/solids/extent.h"

namespace Vantrel::Engine {

class FamilySymbol;

geo::Extent extentOf(const FamilySymbol& flat);  // of the lines that its family draws
bool isDrawnByFamily(const FamilySymbol& flat);  // else nobody has drawn it yet

}  // namespace Vantrel::Engine
