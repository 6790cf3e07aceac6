// A front may be drawn in several walls: end to end, of one type and height. Where two of them meet stands one bar, as
// if they were one wall. It belongs to one of them, and the other one has none on that side.
#pragma once
#include "engine/curtains/CGDriver.h"

namespace Vantrel::Engine {

struct FrontPiece {
  const CGDriver* grid;
  int end;  // of its wall, where it meets the one before
};
// The one that goes on at that end of the grid's wall. None: the front ends there.
std::optional<FrontPiece> nextPiece(const CGDriver& grid, int end);
bool leavesBars(const CGDriver& grid, int end);   // to the next piece, as soon as it is renewed
bool hasLeftBars(const CGDriver& grid, int end);  // the last time
// The level line of the next piece that goes on where one of this grid ends; the grid itself for its border. Invalid:
// none does.
ElementId rowBeside(const CGDriver& grid, ElementId row, const CGDriver& next);

}  // namespace Vantrel::Engine
