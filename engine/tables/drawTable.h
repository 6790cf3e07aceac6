// A table on paper, also in pieces that stand side by side.
#pragma once
#include "engine/paper/Drawing.h"

namespace Vantrel::Engine {

class TableView;

struct TablePieces {     // of the rows of its body
  int titles = 0;        // so many stand above each piece
  Arr<int> firstRows{};  // of all pieces but the first
  static constexpr auto members() { return std::tuple(&TablePieces::titles, &TablePieces::firstRows); }
};
geo::Vec2 sizeOfTable(const TableView& view, const TablePieces& pieces = {});
void drawTable(const TableView& view, Drawing& paper, geo::Vec2 lowerLeft, const TablePieces& pieces = {});

}  // namespace Vantrel::Engine
