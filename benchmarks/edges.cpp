// The names of all edges of a plate with holes, as of a wall with its doors: they must cost in proportion to the holes.
#include "benchmarks/ratios.h"
#include "engine/solids/make.h"
#include "engine/solids/solid.h"

using namespace Vantrel::Engine;

static geo::SolidPtr plateWith(int holes) {
  const auto rectangle = [](double from, double to, double low, double high, int maker) {
    const geo::Vec corners[]{{from, low, 0}, {to, low, 0}, {to, high, 0}, {from, high, 0}};
    return geo::CurveLoop::polygon(corners, Vantrel::Tarsil::DB::ElementId(maker));
  };
  std::vector<geo::CurveLoop> loops{rectangle(0, 5 * holes + 2, 0, 10, 1)};
  for (int i = 0; i < holes; ++i) loops.push_back(rectangle(5 * i + 2, 5 * i + 5, 1, 8, 2 + i));
  return geo::extrude(loops, {0, 0, 1}, 0.5);
}

int main() {
  const auto nameAll = [](int holes) {
    const geo::SolidPtr plate = plateWith(holes);  // a new one: it keeps its names
    return once([&] {
      for (int e = 0; e < plate->edges(); ++e) keep(geo::nameOfEdge(*plate, e).has_value());
    });
  };
  compareTimes(
      "edges of a wall with 400 doors against 50", 18, 9, [&] { return nameAll(400); }, [&] { return nameAll(50); });
  return beyond;
}
