// Symbols that stand in one view, and title blocks: what their family draws, in its own size on paper.
#pragma once
#include "engine/solids/extent.h"

namespace Vantrel::Engine {

class FamilySymbol;
struct Notes;

geo::Extent extentOf(const FamilySymbol& flat);  // of the lines that its family draws
// Its lines, or those of an instance with values of its own, there on paper.
void drawSymbol(Notes& notes, const FamilySymbol& flat, const geo::Rep& shape, const geo::Trf& onPaper);
void drawSymbol(Notes& notes, const FamilySymbol& flat, geo::Vec2 at, double angle = 0);
bool isDrawnByFamily(const FamilySymbol& flat);  // else nobody has drawn it yet

}  // namespace Vantrel::Engine
