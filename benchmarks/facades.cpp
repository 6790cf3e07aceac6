// What it costs to fill a face with triangles, by its openings: ten times as many take hardly more than ten times as
// long. The program fails when they do.
#include "benchmarks/ratios.h"
#include "engine/geometry/region.h"

using namespace Vantrel::Engine::geo;

struct Facade {  // of four storeys
  std::vector<Vec2> points;
  std::vector<std::vector<int>> rings;

  void add(double x, double y, double width, double height, bool isHole) {
    const int first = int(points.size());
    for (const Vec2 p : {Vec2{x, y}, {x + width, y}, {x + width, y + height}, {x, y + height}}) points.push_back(p);
    rings.push_back({first, first + 1, first + 2, first + 3});
    if (isHole) std::reverse(rings.back().begin(), rings.back().end());
  }
  explicit Facade(int windows) {
    add(0, 0, windows * 2, 40, false);
    for (int i = 0; i < windows; ++i) add(i / 4 * 8 + 2, i % 4 * 10 + 3, 4, 5, true);
  }
  void fill() const { keep(triangulate(points, rings).size()); }
};

int main() {
  const Facade few(30), many(300);
  compare(
      "a face with 300 openings / with 30", 12, 99, [&] { many.fill(); }, [&] { few.fill(); });
  return beyond > 0;
}
