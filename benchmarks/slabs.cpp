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
#include "engine/openings/openings.h"
#include "engine/roofs/Roof.h"
#include "engine/slabs/Floor.h"
#include "engine/walls/VWall.h"
#include "engine/walls/WallType.h"

using namespace Vantrel::Engine;

namespace {

// Times the same change in a small and a large document and sets one against the other. Town
// builds its houses in one transaction, and moveWall then shifts a wall of the last house and
// checks that the roof came along. Hall borrows a Town without houses for its level and types, and
// makes and removes one roof in each call of open. Edits go through Town::change, which throws
// when the commit is not Committed, so that a refused change cannot pass as a fast one.
struct Town {
  ADocument& document;
  const VWall* wall = nullptr;  // of the last house, with its roof
  const ProfileRoof* roof = nullptr;
  // Its parity gives the direction of the next move: the wall swings between two places, and after
  // every second move the house is as it was built.
  int moves_ = 0;

  template<class F> void change(F f) {
    Transaction t(document);
    t.start();
    f();
    if (t.commit() != Vantrel::Tarsil::DB::TransactionStatus::Committed) throw std::runtime_error("It was refused.");
  }
  // Adds to the document, so it has to be called within a change, as the constructor does.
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
        // Fifty houses stand in a row, and each is 20 by 10, which leaves 10 between neighbours
        // both ways. House 53 stands at x = 3 * 30 = 90 and y = 1 * 20 = 20.
        const geo::Vec at{i % 50 * 30.0, i / 50 * 20.0, 0};
        const std::array corners{at, at + geo::Vec{20, 0, 0}, at + geo::Vec{20, 10, 0}, at + geo::Vec{0, 10, 0}};
        std::vector<geo::Curve> outline;
        for (std::size_t k = 0; k < 4; ++k) {
          outline.push_back(geo::Curve::line(corners[k], corners[(k + 1) % 4]));
          // Overwritten by each wall, so in the end it is the last edge of the last house, from
          // corner 3 back to corner 0. That edge runs along y, and a move along x makes the house
          // longer or shorter.
          wall = &document.at<VWall>(VWall::create(document, {outline.back(), 10}, walls, level, false, false));
        }
        document.regenerate();  // so that the outline finds the walls
        Floor::create(document, outline, floors, level, 0, false);
        std::vector<ElementId> eaves;
        roof = &document.at<ProfileRoof>(ProfileRoof::create(document, outline, roofs, level, eaves));
        // All four edges slope, which makes it a hip roof; a wall that moves then shifts the ridge
        // as well.
        for (const ElementId id : eaves) document.edit(document.at<FootprintCurve>(id))->definesSlope = true;
      }
    });
  }
  void moveWall() {
    // Read before the change, to be compared with the volume after it. The first move goes by -1,
    // as moves_ is still 0, and the second by 1.
    const double before = roof->getSolid()->mass().volume, by = moves_++ % 2 ? 1 : -1;
    change([&] { document.edit(*wall)->axis = wall->axis->transformed(geo::Trf::move({by, 0, 0})); });
    if (roof->getSolid()->mass().volume == before) throw std::runtime_error("The roof stays where it was.");
    keep(wall->getSolid());
  }
};

// Skylights in one roof, made one by one as an add-in does: each is renewed before the next.
struct Hall {
  Town town;
  // With no houses the town's wall and roof stay null, so moveWall must not be called on it. The
  // level and the types are there nevertheless.
  explicit Hall(TarsilApplication& application) : town(application, 0) {}
  void open(int count, bool acrossFace) {
    ADocument& document = town.document;
    const auto square = [](double x, double y, double width, double depth) {
      const geo::Vec corners[]{{x, y, 0}, {x + width, y, 0}, {x + width, y + depth, 0}, {x, y + depth, 0}};
      return geo::CurveLoop::polygon(corners).curves;
    };
    ElementId id;
    town.change([&] {
      std::vector<ElementId> eaves;
      // The roof is equally long for every count, so that the runs differ in their openings alone.
      // The last of 400 begins at 5 + 399 * 10 = 3995, well within 10,000.
      id = ProfileRoof::create(document, square(0, 0, 10'000, 100), *document.only<RoofAttributesBase>(),
                               document.only<Level>()->id(), eaves);
      // Edges 0 and 2 are the long ones, at y = 0 and y = 100. The openings at y = 20 and y = 70
      // thus fall in turn on the one slope and on the other.
      for (const int i : {0, 2}) document.edit(document.at<FootprintCurve>(eaves[std::size_t(i)]))->definesSlope = true;
    });
    const auto& roof = document.at<ProfileRoof>(id);
    const double whole = roof.getVolume();
    town.change([&] {
      for (int i = 0; i < count; ++i) {
        Opening::create(document, roof, square(5 + i * 10, i % 2 ? 20 : 70, 3, 4), acrossFace);
        document.regenerate();
      }
    });
    // An opening measures 3 by 4, which is 12 in plan, and has to take away at least 11. For 400
    // of them the roof must have lost 4,400.
    if (roof.getVolume() > whole - 11 * count) throw std::runtime_error("The roof is whole.");
    town.change([&] { document.remove({id}); });
  }
};

}  // namespace

int main() {
  TarsilApplication application;
  Hall hall(application);
  for (const bool acrossFace : {false, true})
    compare(
        acrossFace ? "400 skylights across one roof / 100" : "400 upright skylights in one roof / 100", 8, 3,
        [&] { hall.open(400, acrossFace); }, [&] { hall.open(100, acrossFace); });

  // Four walls to a house: 25 houses have 100 walls and 2,500 have 10,000.
  Town village(application, 25), town(application, 2500);
  compare(
      "move a wall of 10,000, its floor and roof follow / of 100", 1.5, 301, [&] { town.moveWall(); },
      [&] { village.moveWall(); });

  // A fixed seed, so that each run of the program gets the same points.
  std::mt19937 random(1);
  std::vector<geo::Vec2> points;
  while (points.size() < 100'000) points.push_back({random() * 1e-6, random() * 1e-6});
  compare(
      "triangulate 100,000 points / sort them", kNone, 5, [&] { keep(geo::Triangulation(points).triangles.size()); },
      [&] {
        // Sorted in a copy, as otherwise later runs would be given points that are in order
        // already.
        std::vector<geo::Vec2> sorted = points;
        std::sort(sorted.begin(), sorted.end(), [](geo::Vec2 a, geo::Vec2 b) { return a.u < b.u; });
        keep(sorted.size());
      });
  return beyond;
}
