/*
 * Gives each end point a number, notes which curve ends meet there, and then walks from curve to
 * curve through these meetings. A point has room for two ends; a third marks the result as forked,
 * and it is returned without chains. Otherwise each curve lands in exactly one chain.
 */
#include "engine/geometry/chains.h"
#include <array>
#include "engine/geometry/PointIndex.h"

namespace Vantrel::Engine::geo {

Chains chainsOf(std::span<const Curve> curves) {
  struct End {
    int curve = -1, number = 0;
  };
  Chains chains;
  PointIndex points;
  std::vector<std::array<int, 2>> pointOf;  // of each curve's start and end
  std::vector<std::array<End, 2>> meeting;  // in each point
  for (std::size_t i = 0; i < curves.size(); ++i) {
    const Curve& c = curves[i];
    pointOf.push_back({points.numberOf(c.from()), points.numberOf(c.to())});
    meeting.resize(std::size_t(points.size()));
    // A curve that ends where it starts fills both places of its point, and becomes a closed chain
    // of its own.
    for (const int end : {0, 1}) {
      auto& here = meeting[std::size_t(pointOf[i][std::size_t(end)])];
      const auto free = std::find_if(here.begin(), here.end(), [](const End& e) { return e.curve < 0; });
      if (free == here.end()) chains.forked = true;
      else *free = {int(i), end};
    }
  }
  if (chains.forked) return chains;

  std::vector<bool> used(curves.size());
  // Walks on from an end of a curve, over curves that no chain has yet.
  const auto walk = [&](End from, std::vector<Step>& steps) {
    while (true) {
      const auto& here = meeting[std::size_t(pointOf[std::size_t(from.curve)][std::size_t(from.number)])];
      const bool isFirst = here[0].curve == from.curve && here[0].number == from.number;
      const End next = here[isFirst ? 1 : 0];
      // Stops at a loose end, or where a ring comes round to a curve already taken.
      if (next.curve < 0 || used[std::size_t(next.curve)]) return;
      used[std::size_t(next.curve)] = true;
      // A curve entered at its end is walked backwards, and left by its start.
      steps.push_back({next.curve, next.number == 1});
      from = {next.curve, 1 - next.number};
    }
  };
  for (std::size_t i = 0; i < curves.size(); ++i) {
    if (used[i]) continue;
    used[i] = true;
    Chain chain{{{int(i), false}}};
    walk({int(i), 1}, chain.steps);
    const Step last = chain.steps.back();
    // Compares the point where the last step leaves with the start of the first curve.
    chain.closed = pointOf[std::size_t(last.curve)][last.back ? 0 : 1] == pointOf[i][0];
    if (!chain.closed) {  // it may have begun somewhere in the middle
      std::vector<Step> before;
      walk({int(i), 0}, before);
      std::reverse(before.begin(), before.end());
      // These steps were found walking away from the start, so both order and direction turn
      // round. With curve 0 from q to r and curve 1 from p to q, the walk finds 1 backwards; the
      // chain becomes 1, 0, both forwards.
      for (Step& s : before) s.back = !s.back;
      chain.steps.insert(chain.steps.begin(), before.begin(), before.end());
    }
    chains.all.push_back(std::move(chain));
  }
  return chains;
}

}  // namespace Vantrel::Engine::geo
