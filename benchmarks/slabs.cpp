// Houses with four walls, a floor and a hip roof that follow them. Moving a wall must cost the same among many as among
// few. And terrain: triangles between many points.
#include <array>
#include <random>
#include <stdexcept>
#include "benchmarks/ratios.h"
#include "engine/application/TarsilApplication.h"
#include "engine/datums/Level.h"
#include "engine/document/UndoScope.h"
#include "engine/geometry/Triangulation.h"
#include "engine/roofs/Roof.h"
#include "engine/slabs/Floor.h"
#include "engine/walls/VWall.h"
#include "engine/walls/WallType.h"

using namespace Vantrel::Engine;

namespace {

struct Town {
  ADocument& document;
  const VWall* wall = nullptr;  // of the last house, with its roof
  const ProfileRoof* roof = nullptr;
  int moves_ = 0;

  template<class F> void change(F f) {
    Transaction t(document);
    t.start();
    f();
    if (t.commit() != Vantrel::Tarsil::DB::TransactionStatus::Committed) throw std::runtime_error("It was refused.");
  }
  template<class T> const T& newType() {
    const auto type = document.add<T>();
    type->layers = {{1, {}}};
    return *type;
  }
  Town(TarsilApplication& application, int houses) : document(application.newDocument()) {
    change([&] {
      const ElementId level = Level::create(document, 0);
      const WallType& walls = newType<WallType>();
      const FloorAttributes& floors = newType<FloorAttributes>();
      const RoofAttributesBase& roofs = newType<RoofAttributesBase>();
      for (int i = 0; i < houses; ++i) {
        const geo::Vec at{i % 50 * 30.0, i / 50 * 20.0, 0};
        const std::array corners{at, at + geo::Vec{20, 0, 0}, at + geo::Vec{20, 10, 0}, at + geo::Vec{0, 10, 0}};
        std::vector<geo::Curve> outline;
        for (std::size_t k = 0; k < 4; ++k) {
          outline.push_back(geo::Curve::line(corners[k], corners[(k + 1) % 4]));
          wall = &document.at<VWall>(VWall::create(document, {outline.back(), 10}, walls, level, false, false));
        }
        document.regenerate();  // so that the outline finds the walls
        Floor::create(document, outline, floors, level, 0, false);
        std::vector<ElementId> eaves;
        roof = &document.at<ProfileRoof>(ProfileRoof::create(document, outline, roofs, level, eaves));
        for (const ElementId id : eaves) document.edit(document.at<FootprintCurve>(id))->definesSlope = true;
      }
    });
  }
  void moveWall() {
    const double before = roof->getSolid()->mass().volume, by = moves_++ % 2 ? 1 : -1;
    change([&] { document.edit(*wall)->axis = wall->axis->transformed(geo::Trf::move({by, 0, 0})); });
    if (roof->getSolid()->mass().volume == before) throw std::runtime_error("The roof stays where it was.");
    keep(wall->getSolid());
  }
};

}  // namespace

int main() {
  TarsilApplication application;
  Town village(application, 25), town(application, 2500);
  compare(
      "move a wall of 10,000, its floor and roof follow / of 100", 1.5, 301, [&] { town.moveWall(); },
      [&] { village.moveWall(); });

  std::mt19937 random(1);
  std::vector<geo::Vec2> points;
  while (points.size() < 100'000) points.push_back({random() * 1e-6, random() * 1e-6});
  compare(
      "triangulate 100,000 points / sort them", kNone, 5, [&] { keep(geo::Triangulation(points).triangles.size()); },
      [&] {
        std::vector<geo::Vec2> sorted = points;
        std::sort(sorted.begin(), sorted.end(), [](geo::Vec2 a, geo::Vec2 b) { return a.u < b.u; });
        keep(sorted.size());
      });
  return beyond;
}
