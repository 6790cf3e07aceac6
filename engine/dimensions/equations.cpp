#include "engine/dimensions/equations.h"
#include <algorithm>
#include <cmath>
#include <map>
#include <optional>
#include <set>
#include <utility>

namespace Vantrel::Engine {

static constexpr double kNothing = 1e-9, kTolerance = 1e-6;

namespace {

// Most equations say of two unknowns how much further one must go. Such go in bundles, and what they are bound with is
// a forest: who contradicts it does so on the one way from unknown to unknown. The last node is the ground. It never
// changes, and what is fixed is bound to it.
class Bundles {
  struct Node {
    int leader;        // of its bundle in the end: the last one, which is the last to change
    double ahead = 0;  // by how much more it changes than the leader
  };
  struct Tie {
    int to, equation;  // -1: it is fixed
  };
  struct Edge {
    int first, second, equation;
  };
  std::vector<Node> nodes_;
  std::vector<Edge> edges_;
  std::vector<std::vector<Tie>> ties_;  // made from the edges when somebody asks, like the next two
  std::vector<Tie> up_;                 // the way to the root of its tree
  std::vector<int> depth_;

  void climb(int from) {  // from a root through its tree
    std::vector<int> open{from};
    up_[std::size_t(from)] = {-1, -1};
    depth_[std::size_t(from)] = 1;
    while (!open.empty()) {
      const int at = open.back();
      open.pop_back();
      for (const Tie& t : ties_[std::size_t(at)])
        if (depth_[std::size_t(t.to)] == 0) {
          up_[std::size_t(t.to)] = {at, t.equation};
          depth_[std::size_t(t.to)] = depth_[std::size_t(at)] + 1;
          open.push_back(t.to);
        }
    }
  }

public:
  const int ground;
  Bundles(int unknowns, int fixed) : ground(unknowns) {
    for (int n = 0; n <= unknowns; ++n) nodes_.push_back({n});
    for (int n = fixed; n < unknowns; ++n) bind(n, ground, 0, -1);
  }

  Node find(int n) {
    int leader = n;
    double ahead = 0;
    for (; nodes_[std::size_t(leader)].leader != leader; leader = nodes_[std::size_t(leader)].leader)
      ahead += nodes_[std::size_t(leader)].ahead;
    const Node found{leader, ahead};
    while (n != leader) {  // the next one finds it at once
      const Node before = std::exchange(nodes_[std::size_t(n)], {leader, ahead});
      ahead -= before.ahead;
      n = before.leader;
    }
    return found;
  }

  // The second changes by so much more than the first. False: that contradicts what they are bound with.
  bool bind(int first, int second, double more, int equation) {
    const Node a = find(first), b = find(second);
    if (a.leader == b.leader) return std::abs(b.ahead - a.ahead - more) <= kTolerance;
    const double way = a.ahead + more - b.ahead;  // from the first leader to the second
    if (a.leader < b.leader) nodes_[std::size_t(a.leader)] = {b.leader, -way};
    else nodes_[std::size_t(b.leader)] = {a.leader, way};
    edges_.push_back({first, second, equation});
    return true;
  }

  // Adds what binds two unknowns of one bundle. From then on nothing more can be bound.
  void addWay(int a, int b, std::set<int>& equations, std::set<int>& fixed) {
    if (ties_.empty()) {
      ties_.resize(nodes_.size()), up_.resize(nodes_.size()), depth_.resize(nodes_.size());
      for (const Edge& e : edges_) {
        ties_[std::size_t(e.first)].push_back({e.second, e.equation});
        ties_[std::size_t(e.second)].push_back({e.first, e.equation});
      }
      for (int n = ground; n >= 0; --n)
        if (depth_[std::size_t(n)] == 0) climb(n);
    }
    while (a != b) {
      int& lower = depth_[std::size_t(a)] > depth_[std::size_t(b)] ? a : b;
      const Tie& t = up_[std::size_t(lower)];
      if (t.equation >= 0) equations.insert(t.equation);
      else fixed.insert(lower);
      lower = t.to;
    }
  }
};

// All other equations, after the unknowns of each bundle have become one.
struct Row {
  std::map<int, double> sum;  // by leaders
  double value;
  std::map<int, double> from;  // of which equations it is made
  void add(const Row& other, double times) {
    for (const auto& [part, what] : {std::pair(&sum, &other.sum), {&from, &other.from}})
      for (const auto& [of, factor] : *what)
        if (double& own = (*part)[of]; std::abs(own += factor * times) <= kNothing) part->erase(of);
    value += other.value * times;
  }
};

Solution::Conflict conflictOf(const std::set<int>& equations, const std::set<int>& fixed) {
  return {{equations.begin(), equations.end()}, {fixed.begin(), fixed.end()}};
}

// Each row is solved for the first of its unknowns, which is the first to change. So whatever can stay is left over.
class Rows {
  const std::vector<Equation>& equations_;
  Bundles& bundles_;
  std::map<int, Row> solved_;  // by what they are solved for

  Row rowOf(int number) {
    const Equation& equation = equations_[std::size_t(number)];
    Row row{{}, equation.value, {{number, 1}}};
    for (const Term& t : equation.sum) {
      const auto [leader, ahead] = bundles_.find(t.of);
      row.value -= t.factor * ahead;
      if (leader == bundles_.ground) continue;
      if (double& own = row.sum[leader]; std::abs(own += t.factor) <= kNothing) row.sum.erase(leader);
    }
    return row;
  }
  Solution::Conflict conflictIn(const Row& row) {
    std::set<int> equations, fixed;
    std::map<int, int> met;  // of each bundle, one that has a part in it
    for (const auto& [equation, factor] : row.from) {
      equations.insert(equation);
      for (const Term& t : equations_[std::size_t(equation)].sum)
        bundles_.addWay(t.of, met.try_emplace(bundles_.find(t.of).leader, t.of).first->second, equations, fixed);
    }
    return conflictOf(equations, fixed);
  }

public:
  Rows(const std::vector<Equation>& equations, Bundles& bundles) : equations_(equations), bundles_(bundles) {}

  // What it contradicts; none: it holds together with the others.
  std::optional<Solution::Conflict> add(int number) {
    Row row = rowOf(number);
    while (!row.sum.empty()) {
      const auto [first, factor] = *row.sum.begin();
      const auto known = solved_.find(first);
      if (known == solved_.end()) {
        solved_.emplace(first, std::move(row));
        return {};
      }
      row.add(known->second, -factor / known->second.sum.begin()->second);
    }
    if (std::abs(row.value) <= kTolerance) return {};  // it follows from the others
    return conflictIn(row);
  }

  std::vector<double> changes(int unknowns) {
    std::vector<double> ofLeaders(std::size_t(unknowns) + 1), all;
    for (auto row = solved_.rbegin(); row != solved_.rend(); ++row) {
      const auto& [unknown, solved] = *row;
      double rest = solved.value;
      for (const auto& [of, factor] : solved.sum)
        if (of != unknown) rest -= factor * ofLeaders[std::size_t(of)];
      ofLeaders[std::size_t(unknown)] = rest / solved.sum.begin()->second;
    }
    for (int n = 0; n < unknowns; ++n) {
      const auto [leader, ahead] = bundles_.find(n);
      all.push_back(ofLeaders[std::size_t(leader)] + ahead);
    }
    return all;
  }
};

}  // namespace

Solution solve(const std::vector<Equation>& equations, int unknowns, int fixed) {
  struct Contradiction {
    int equation, first, second;
  };
  Bundles bundles(unknowns, fixed);
  std::vector<Contradiction> contradictions;
  std::vector<int> others;
  for (int number = 0; number < int(equations.size()); ++number) {
    const auto& [sum, value] = equations[std::size_t(number)];
    const bool isTie = sum.size() < 2 || (sum.size() == 2 && std::abs(sum[0].factor + sum[1].factor) <= kNothing);
    if (!isTie) {
      others.push_back(number);
      continue;
    }
    const int first = sum.size() == 2 ? sum[0].of : bundles.ground, second = sum.empty() ? first : sum.back().of;
    const double more = sum.empty() ? value : value / sum.back().factor;
    if (!bundles.bind(first, second, more, number)) contradictions.push_back({number, first, second});
  }

  Solution solution;
  for (const auto& [equation, first, second] : contradictions) {
    std::set<int> with{equation}, still;
    bundles.addWay(first, second, with, still);
    solution.conflicts.push_back(conflictOf(with, still));
  }
  Rows rows(equations, bundles);
  for (const int number : others)
    if (auto conflict = rows.add(number)) solution.conflicts.push_back(*std::move(conflict));
  solution.changes = rows.changes(unknowns);
  return solution;
}

}  // namespace Vantrel::Engine
