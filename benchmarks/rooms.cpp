// What a question about a room and a change to it cost among a hundred rooms, and among ten thousand: houses on one
// level, each with a room, a space and their tags. The program fails when one grows with the model.
#include "benchmarks/Project.h"
#include "engine/phases/ProjectPhase.h"
#include "engine/rooms/RoomElem.h"
#include "interface/DB/phases/Phase.h"
#include "interface/DB/placement/Location.h"
#include "interface/DB/rooms/PlanTopology.h"
#include "interface/DB/rooms/Room.h"
#include "interface/DB/rooms/Space.h"
#include "interface/DB/rooms/SpatialElementGeometry.h"
#include "interface/DB/rooms/Zone.h"

using Architecture::Room, Mechanical::Space, Mechanical::Zone;

// Times questions about rooms and spaces, and changes to them, in a village of a hundred houses
// and in one of ten thousand, and compares the medians. The table of steps says what to do; each
// step finds its house through next(), which depends on turn, and main advances turn before each
// run. Changes run in a transaction and are undone afterwards, so both villages keep their size.
// An office of adjoining cells then does the same for moving a wall between two of them.
struct Village : Project {
  static constexpr double kPitch = 20;
  const int count;
  const Ref<Phase> phase = wrap<Phase>(model.find(eng::AllProjectPhases::getLastPhaseId(model)));
  std::vector<Ref<Wall>> walls{};
  std::vector<Ref<Room>> rooms{};
  std::vector<Ref<Space>> spaces{};
  Ref<Zone> zone{};
  int turn = 0;
  // A hundred houses to a row: house 250 stands at x 1000, y 40.
  XYZ placeOf(int i) const { return {i % 100 * kPitch, i / 100 * kPitch, 0}; }

  Village(eng::TarsilApplication& application, int houses) : Project(application), count(houses) {
    change([&] {
      for (int i = 0; i < count; ++i) {
        // The :: is needed, since the member room() hides the function that builds the walls. Of
        // these walls the first is kept, for the step that moves one.
        walls.push_back(::room(*this, placeOf(i))[0]);
        const UV middle(placeOf(i).get_X() + 5, placeOf(i).get_Y() + 5);
        rooms.push_back(create->NewRoom(level, middle));
        spaces.push_back(create->NewSpace(level, phase, middle));
      }
      zone = create->NewZone(level, phase);
    });
  }
  // Starts in the middle of the list and wraps round: among 100 houses turn 1 gives house 51 and
  // turn 50 gives house 0. Within one step turn stands still, so room(), space(), middle() and
  // walls[next()] all speak of the same house.
  std::size_t next() const { return std::size_t((count / 2 + turn) % count); }
  const Ref<Room>& room() const { return rooms[next()]; }
  const Ref<Space>& space() const { return spaces[next()]; }
  XYZ middle() const { return placeOf(int(next())) + XYZ(5, 5, 0); }
};

// A floor on which each wall stands between two rooms: what it costs to move one, and to know the rooms again.
struct Office : Project {
  std::vector<Ref<Wall>> walls;
  Ref<Room> beside;  // that wall in the middle
  Office(eng::TarsilApplication& application, int across) : Project(application) {
    change([&] {
      const auto wall = [&](double x, double y, double x2, double y2) {
        walls.push_back(create->NewWall(Line::get_Bound({x, y, 0}, {x2, y2, 0}), level, false));
      };
      for (int i = 0; i <= across; ++i)
        for (int k = 0; k < across; ++k)
          wall(i * 10, k * 10, i * 10, k * 10 + 10), wall(k * 10, i * 10, k * 10 + 10, i * 10);
      const int middle = across / 2;
      beside = create->NewRoom(level, UV(middle * 10 + 5, middle * 10 + 5));
      // The loop above adds two walls for each i and k, the one along y first, so this index finds
      // the wall on the left of the room beside. With across 10 it is 110, the wall from (50, 50)
      // to (50, 60), and the room's point is (55, 55). It takes the first place in the list, where
      // moveWall() looks.
      walls[0] = walls[std::size_t(2 * (middle * across + middle))];
    });
  }
  double moveWall() {
    const double time = change([&] {
      Utils::MoveElement(document, walls[0]->get_Id(), {1, 0, 0});
      document->Regenerate();
      keep(beside->get_Area());
    });
    // Outside the measured time; the next call finds the wall where it was.
    model.undo();
    return time;
  }
};

struct Step {
  const char* name;
  void (*make)(Village&);
  // Set for steps that alter the model: main then runs them in a transaction and undoes them.
  bool isChange = false;
  double limit = 3;
};
static const Step steps[] = {
    {"its area", [](Village& v) { keep(v.room()->get_Area()); }},
    {"its boundary", [](Village& v) { keep(v.room()->get_Boundary()); }},
    {"its solid", [](Village& v) { keep(v.room()->get_ClosedShell()); }},
    {"its faces",
     [](Village& v) {
       keep(New<SpatialElementGeometryCalculator>(v.document)->CalculateSpatialElementGeometry(v.room()));
     }},
    {"whether a point is in it", [](Village& v) { keep(v.room()->IsPointInRoom(v.middle())); }},
    {"the room at a point", [](Village& v) { keep(v.document->GetRoomAtPoint(v.middle())); }},
    {"the space at a point", [](Village& v) { keep(v.document->GetSpaceAtPoint(v.middle())); }},
    {"the room of a space", [](Village& v) { keep(v.space()->get_Room()); }},
    {"the zone of a space", [](Village& v) { keep(v.space()->get_Zone()); }},
    {"the lighting load of a space", [](Village& v) { keep(v.space()->get_ActualLightingLoad()); }, false, 4},
    {"make a room", [](Village& v) { v.create->NewRoom(v.level, UV(v.middle().get_X() + 1, v.middle().get_Y())); },
     true},
    {"make a room without a place", [](Village& v) { v.create->NewRoom(v.phase); }, true},
    {"make a space",
     [](Village& v) { v.create->NewSpace(v.level, v.phase, UV(v.middle().get_X() + 1, v.middle().get_Y())); }, true},
    {"tag a room",
     [](Village& v) { v.create->NewRoomTag(v.room(), UV(v.middle().get_X(), v.middle().get_Y()), v.plan); }, true},
    {"make a zone", [](Village& v) { v.create->NewZone(v.level, v.phase); }, true},
    {"put a space into a zone",
     [](Village& v) {
       const auto some = New<Mechanical::SpaceSet>();
       some->Insert(v.space());
       v.zone->AddSpaces(some);
     },
     true},
    {"give it a number", [](Village& v) { v.room()->set_Number("A 1"); }, true},
    {"give it a name", [](Village& v) { v.room()->set_Name("Hall"); }, true},
    {"give it another height", [](Village& v) { v.room()->set_LimitOffset(9); }, true},
    {"take it from its place", [](Village& v) { v.room()->Unplace(); }, true},
    {"move it",
     [](Village& v) {
       Utils::MoveElement(v.document, v.room()->get_Id(), {1, 0, 0});
     },
     true},
    {"delete it", [](Village& v) { v.document->Delete(v.room()); }, true},
    {"move a wall of it, and ask for its area",
     [](Village& v) {
       Utils::MoveElement(v.document, v.walls[v.next()]->get_Id(), {0, -1, 0});
       // The wall has moved within a transaction that is still open; the model is brought up to
       // date here, so that the area asked for next is that of the changed room.
       v.document->Regenerate();
       keep(v.room()->get_Area());
     },
     true},
    {"build a wall through it, and ask for its area",
     [](Village& v) {
       // From the corner of the house the new wall runs from (7, 0) to (7, 10), and the room's own
       // point at (5, 5) stays to one side of it.
       const XYZ at = v.middle();
       v.create->NewWall(Line::get_Bound(at + XYZ(2, -5, 0), at + XYZ(2, 5, 0)), v.level, false);
       v.document->Regenerate();
       keep(v.room()->get_Area());
     },
     true},
};

int main() {
  eng::TarsilApplication application;
  apiInitialise();
  Village villages[]{{application, 100}, {application, 10'000}};
  std::printf("%-48s %9s %9s   (us, the median)\n", "among so many rooms", "100", "10,000");
  constexpr int kRounds = 31;
  for (const Step& step : steps) {
    double median[2];
    for (int s = 0; s < 2; ++s) {
      Village& v = villages[s];
      std::vector<double> times;
      // 34 runs, of which the last 31 count.
      for (int round = -3; round < kRounds; ++round) {  // the first ones make what is kept from then on
        ++v.turn;
        const double time = step.isChange ? v.change([&] { step.make(v); }) : once([&] { step.make(v); });
        // Undone after the clock has stopped, so the undo is not in the figure and the next run
        // meets the same village.
        if (step.isChange) v.model.undo();
        if (round >= 0) times.push_back(time * 1000);
      }
      // Only the middle one has to be in its place, so no full sort is needed: with 31 times it is
      // index 15.
      std::nth_element(times.begin(), times.begin() + kRounds / 2, times.end());
      median[s] = times[kRounds / 2];
    }
    const double growth = median[1] / median[0];
    std::printf("%-48s %9.1f %9.1f   ratio %5.2f %s %.2f\n", step.name, median[0], median[1], growth,
                growth > step.limit ? "BEYOND" : "of", step.limit);
    std::fflush(stdout);
    beyond += growth > step.limit;
  }
  Office offices[]{{application, 10}, {application, 70}};
  compareTimes(
      "move a wall among 100 or 4,900 rooms, and ask for an area", 3, kRounds, [&] { return offices[1].moveWall(); },
      [&] { return offices[0].moveWall(); });
  return beyond > 0;
}
