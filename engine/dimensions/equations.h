// By how much many unknowns must change so that equations hold of a few of them each, as distances and equal spaces
// make them.
#pragma once
#include <vector>

namespace Vantrel::Engine {

struct Term {
  int of;  // the number of an unknown
  double factor;
};
struct Equation {
  std::vector<Term> sum;  // of changes, no unknown twice
  double value;
};

struct Solution {
  std::vector<double> changes;
  // Equations that contradict each other, ascending: without the last of them, the others can hold.
  struct Conflict {
    std::vector<int> equations;
    std::vector<int> fixed;  // unknowns that have a part in it because they must not change
  };
  std::vector<Conflict> conflicts;
};

// As many unknowns as possible stay. The first ones are the first to change, those from "fixed" on never do.
Solution solve(const std::vector<Equation>& equations, int unknowns, int fixed);

}  // namespace Vantrel::Engine
