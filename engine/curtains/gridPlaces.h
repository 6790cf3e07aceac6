// The places in a curtain grid, named by its lines: so they are the same ones while the lines move. The grid itself
// stands for its border; an invalid id, for a line that is gone.
#pragma once
#include <tuple>
#include "foundation/kvx.h"
#include "runtime/Values.h"

namespace Vantrel::Engine {

using Tarsil::DB::ElementId;

inline bool isThere(ElementId line) { return !(line == ElementId()); }

// A piece of the grid between lines, those before it and those behind it. The two lines before it are its name.
struct Cell {
  ElementId u, v, uEnd, vEnd;
  static constexpr auto members() { return std::tuple(&Cell::u, &Cell::v, &Cell::uEnd, &Cell::vEnd); }
  bool isComplete() const { return isThere(u) && isThere(v) && isThere(uEnd) && isThere(vEnd); }
  friend bool operator<(const Cell& a, const Cell& b) { return a.u == b.u ? a.v < b.v : a.u < b.u; }
  friend bool operator==(const Cell&, const Cell&) = default;
};

// A piece of a line, or of a side of the grid's border, between two lines that cross it.
struct Edge {
  enum Border { Inner, First, Last };  // First: the lower or left border
  bool isU = false;                    // it runs along the face
  int border = Inner;
  int side = 0;  // of the face's outline
  ElementId line, from, to;
  static constexpr auto members() {
    return std::tuple(&Edge::isU, &Edge::border, &Edge::side, &Edge::line, &Edge::from, &Edge::to);
  }
  bool isComplete() const { return isThere(line) && isThere(from) && isThere(to); }
  friend bool operator<(const Edge& a, const Edge& b) {
    const auto key = [](const Edge& e) {
      return std::tuple(e.line.get_IntegerValue(), e.border, e.side, e.from.get_IntegerValue());
    };
    return key(a) < key(b);
  }
  friend bool operator==(const Edge&, const Edge&) = default;
};

using Crossings = kvx::map<ElementId, kvx::set<ElementId>>;  // of a line, those behind these lines that cross it
inline bool has(const Crossings& crossings, ElementId line, ElementId crossing) {
  const auto known = crossings.find(line);
  return known != crossings.end() && known->second.find(crossing) != known->second.end();
}

}  // namespace Vantrel::Engine
