// What a change costs among ten walls, and among a million: each is a transaction of its own, made through the public
// interface, and undone again. The program fails when one grows with the model.
#include "benchmarks/ratios.h"
#include "engine/application/TarsilApplication.h"
#include "engine/datums/Level.h"
#include "engine/document/UndoScope.h"
#include "engine/families/FamilySymbol.h"
#include "engine/templates/project.h"
#include "engine/walls/VWall.h"
#include "engine/walls/WallType.h"
#include "interface/core/Call.h"
#include "interface/core/exports.h"
#include "interface/Creation/Document.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/datums/Datums.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/families/Family.h"
#include "interface/DB/geometry/CurveKinds.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/groups/Group.h"
#include "interface/DB/materials/Material.h"
#include "interface/DB/materials/Materials.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/placement/Location.h"
#include "interface/DB/transactions/Transaction.h"
#include "interface/DB/walls/Wall.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using Move = ElementTransformUtils;

// Commits the project content before returning, because Building looks up its level, wall type and
// door type in it right away.
static eng::ADocument& newProject(eng::TarsilApplication& application) {
  eng::ADocument& document = application.newDocument();
  eng::Transaction t(document);
  t.start();
  eng::addProjectContent(document);
  t.commit();
  return document;
}

// The walls are written straight into the model in one transaction, while the measured changes use
// the interface's wrappers below. The state that moves is turn: next derives a wall from it, and
// id, level, wall, free and line all answer for that same wall until turn is raised.
struct Building {  // rows of ten walls, each with room around it, on up to a hundred levels above each other
  eng::ADocument& model;
  const int count;
  std::vector<ElementId> walls{};
  int turn = 0;
  // Walls of 8 at a pitch of 12 leave 4 between one end and the next.
  static constexpr double kLength = 8, kPitch = 12;
  static constexpr int kLevels = 100;
  static constexpr double kHigh = 12;
  std::vector<ElementId> levels{};
  // Ten neighbours share a level, and after a hundred levels the count starts again at the lowest:
  // wall 1,234 is in row 123, on level 23.
  static int levelOf(int i) { return i / 10 % kLevels; }
  // The whole-number divisions must stay in this order. For wall 1,234 they give x = 4 * 12 = 48,
  // y = 1 * 12 = 12 and z = 23 * 12 = 276.
  static XYZ placeOf(int i) { return {i % 10 * kPitch, i / 10 / kLevels * kPitch, levelOf(i) * kHigh}; }

  Building(eng::TarsilApplication& application, int walls_) : model(newProject(application)), count(walls_) {
    eng::Transaction t(model);
    t.start();
    const ElementId type = model.only<eng::WallType>()->id();
    // The level that came with the project content serves as the lowest, so the loop makes the
    // others from 1 upwards.
    levels.push_back(model.only<eng::Level>()->id());
    // Rounds the rows up and stops at a hundred, so that no level stays empty: 10 walls need no
    // further level, 1,000 need 99 more, and so do a million.
    for (int i = 1; i < std::min(kLevels, (count + 9) / 10); ++i)
      levels.push_back(eng::Level::create(model, i * kHigh));
    for (int i = 0; i < count; ++i) {
      const auto w = model.add<eng::VWall>();
      const eng::geo::Vec from = eng::geo::toVec(placeOf(i));
      w->axis = eng::geo::Curve::line(from, from + eng::geo::Vec{kLength, 0, 0});
      w->typeId = type;
      w->levelId = levels[std::size_t(levelOf(i))];
      w->height = kHigh;
      walls.push_back(w->id());
    }
    t.commit();
  }
  // These members are initialised before the body of the constructor runs, although they stand
  // after it. The document has to come before create, which is taken from it.
  const Ref<Document> document = Document::of(model);
  const Ref<Creation::Document> create = document->get_Create();
  const Ref<WallType> wallType = wrap<WallType>(model.only<eng::WallType>());
  const Ref<FamilySymbol> doorType = wrap<FamilySymbol>(model.only<eng::FamilySymbol>());

  // Starts in the middle and wraps around: with 10 walls, turn 6 gives (5 + 6) % 10 = 1. A small
  // building comes back to the same wall after ten turns, which works because each change is
  // undone.
  int next() const { return (count / 2 + turn) % count; }
  ElementId id() const { return walls[std::size_t(next())]; }  // of the wall whose turn it is
  Ref<Level> level() const { return as<Level>(document->get_Element(levels[std::size_t(levelOf(next()))])); }
  Ref<Wall> wall() const { return as<Wall>(document->get_Element(id())); }
  // Half a pitch to the side, midway between two rows, where a new wall touches no other.
  XYZ free() const { return placeOf(next()) + XYZ(0, kPitch / 2, 0); }  // beside it
  Ref<Line> line() const { return Line::get_Bound(free(), free() + XYZ(kLength, 0, 0)); }
};

// The function is a plain pointer, so the lambdas in the table cannot capture and get what they
// need from the building. The limit bounds the median among a million walls divided by that among
// ten.
struct Change {
  const char* name;
  void (*make)(Building&);
  double limit = 3;
};
// Each entry runs inside a transaction that main has opened under its name, and is undone before
// the next, so the entries do not build upon each other. Looking up the wall is part of the time
// measured.
static const Change changes[] = {
    {"make a wall", [](Building& b) { b.create->NewWall(b.line(), b.level(), false); }},
    {"make a wall in another",  // which it warns of
     [](Building& b) {
       // From 1 to 5 along a wall that reaches from 0 to 8, so the new one lies wholly within it.
       const XYZ at = Building::placeOf(b.next());
       b.create->NewWall(Line::get_Bound(at + XYZ(1, 0, 0), at + XYZ(5, 0, 0)), b.level(), false);
     }},
    {"make a door",
     [](Building& b) {
       // The middle of a wall 8 long.
       b.create->NewFamilyInstance(Building::placeOf(b.next()) + XYZ(4, 0, 0), b.doorType, b.wall(),
                                   Structure::StructuralType::NonStructural);
     }},
    {"make a grid line", [](Building& b) { b.create->NewGrid(b.line()); }},
    {"make a level", [](Building& b) { b.create->NewLevel(1290); }},
    {"make a material", [](Building& b) { b.document->get_Settings()->get_Materials()->AddGeneric("Plaster"); }},
    {"make a group of a wall",
     [](Building& b) {
       const auto members = New<ElementSet>();
       members->Insert(b.wall());
       b.create->NewGroup(members);
     }},
    {"delete a wall", [](Building& b) { b.document->Delete(std::vector{b.id()}); }},
    {"move a wall",
     [](Building& b) {
       Move::MoveElement(b.document, b.id(), {0, 1, 0});
     }},
    {"copy a wall",
     [](Building& b) {
       Move::CopyElement(b.document, b.id(), {0, 5, 0});
     }},
    {"mirror a wall",
     [](Building& b) {
       // The plane stands 3 to the side, so the mirrored wall lands 6 away, midway to the next
       // row.
       Move::MirrorElement(b.document, b.id(), New<Plane>(XYZ(0, 1, 0), Building::placeOf(b.next()) + XYZ(0, 3, 0)));
     }},
    {"turn a wall",
     [](Building& b) {
       // The axis is upright and stands 6 beside the wall; the line of length 1 gives its place
       // and direction.
       Move::RotateElement(b.document, b.id(), Line::get_Bound(b.free(), b.free() + XYZ(0, 0, 1)), 0.1);
     }},
    {"give it another line", [](Building& b) { as<LocationCurve>(b.wall()->get_Location())->set_Curve(b.line()); }},
    {"flip it", [](Building& b) { b.wall()->flip(); }},
    {"pin it", [](Building& b) { b.wall()->set_Pinned(true); }},
    {"do not join its end", [](Building& b) { WallUtils::DisallowWallJoinAtEnd(b.wall(), 1); }},
    {"set its height",
     [](Building& b) { b.wall()->get_Parameter(BuiltInParameter::WALL_USER_HEIGHT_PARAM)->Set(9.0); }},
    {"set its mark", [](Building& b) { b.wall()->get_Parameter(BuiltInParameter::ALL_MODEL_MARK)->Set("M"); }},
    {"give it a new type", [](Building& b) { b.wall()->set_WallType(as<WallType>(b.wallType->Duplicate("Another"))); }},
};

int main() {
  eng::TarsilApplication application;
  apiInitialise();
  Building buildings[]{{application, 10}, {application, 1000}, {application, 100'000}, {application, 1'000'000}};
  constexpr int kSizes = std::size(buildings), kRounds = 61;
  std::printf("%-28s %10s %10s %10s %10s   (us, the median; one after the other)\n", "among so many walls", "10",
              "1,000", "100,000", "1,000,000");
  // Gathers the undo times of all changes, by size of building: 19 changes of 61 rounds make 1,159
  // for each.
  std::vector<double> back[kSizes];
  const auto show = [&](const char* name, std::vector<double>* times, double limit) {
    std::printf("%-28s", name);
    double median[kSizes];
    for (int s = 0; s < kSizes; ++s) {
      // Brings the median into its place without sorting the rest; of 61 times it is the one at
      // index 30. The list is reordered by this.
      std::nth_element(times[s].begin(), times[s].begin() + times[s].size() / 2, times[s].end());
      // Stores the median while printing it, turned from milliseconds into microseconds.
      std::printf(" %10.1f", median[s] = times[s][times[s].size() / 2] * 1000);
    }
    const double growth = median[kSizes - 1] / median[0];
    std::printf("   ratio %5.2f %s %.2f\n", growth, growth > limit ? "BEYOND" : "of", limit);
    beyond += growth > limit;
  };
  for (const Change& change : changes) {
    std::vector<double> times[kSizes];
    // Rounds -3 to -1 run in full but are not recorded, which leaves 61 that count. The four sizes
    // take turns within a round, so a slow spell of the machine does not fall on one size alone.
    for (int round = -3; round < kRounds; ++round)  // the first ones make what is kept from then on
      for (int s = 0; s < kSizes; ++s) {
        Building& b = buildings[s];
        // Raised before the clock starts, and in the unrecorded rounds too, so that successive
        // rounds meet different walls.
        ++b.turn;
        const double made = once([&] {
          Transaction t(b.document, change.name);
          t.Start();
          change.make(b);
          // The comma keeps both the message and the count under the one condition. A change that
          // is not committed makes the program fail, however fast it was.
          if (t.Commit() != TransactionStatus::Committed) std::printf("%s: NOT DONE\n", change.name), ++beyond;
        });
        // Timed apart from the change, and needed in each round so that the building keeps its
        // size.
        const double undone = once([&] { b.model.undo(); });
        if (round < 0) continue;
        times[s].push_back(made);
        back[s].push_back(undone);
      }
    show(change.name, times, change.limit);
  }
  show("undo any of these", back, 3);
  // Turns the count of broken limits into an exit code of 0 or 1.
  return beyond > 0;
}
