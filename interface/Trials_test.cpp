// What an add-in tries and takes back, as those do that look for the best height or place: whatever has followed from
// it meanwhile, the house is as it was. Some of this showed only once somebody had tried it.
#include "interface/DB/application/AddInId.h"
#include "interface/DB/filters/ElementFilters.h"
#include "interface/DB/framing/BeamSystem.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/networks/Duct.h"
#include "interface/DB/networks/Pipe.h"
#include "interface/DB/updaters/UpdaterRegistry.h"
#include "interface/testing/toldHouse.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

namespace {

// The points and distances in the tests rest on this house, so changing numbers or the joists
// means finding them anew.
struct Trials : TestModel {
  static HouseNumbers numbers() {
    HouseNumbers all;
    for (const char* word :
         {"door", "frame", "other row", "air", "water", "pipe", "light", "table", "door tag", "widths"})
      all.set(word, 0, 1);
    return all;
  }
  DrawnHouse house{application, numbers()};

  Trials() {
    // The girder that the tests turn lies on the edge x = 32 of this outline, so turning it bears
    // on the joists as well.
    house.changed([&] {  // joists between two rows of columns
      const auto plane = house.make->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), house.at({}, 3)));
      house.make->NewBeamSystem(house.outline(3, {{24, 8, 0}, {32, 8, 0}, {32, 22, 0}, {24, 22, 0}}), plane, {1, 0, 0},
                                false);
    });
  }
  void raise(int storey, double by) {
    const Ref<Level> level = house.levelOf(storey);
    level->set_Elevation(level->get_Elevation() + by);
  }
  Ref<FamilyInstance> thingAt(const XYZ& point) { return house.find<FamilyInstance>(point, 2); }
  void raiseWith(const Ref<Element>& e) { raise(2, 2.25), house.move(e, {0, 0, 0.75}); }
  // across is the normal of an upright plane through (10, 12). With {1, 0, 0} x becomes 20 - x, so
  // a girder at 32 goes to -12; with {0, 1, 0} y becomes 24 - y, and a door at 10 goes to 14.
  void mirror(const Ref<Element>& e, const XYZ& across) {
    ElementTransformUtils::MirrorElement(house.document, e->get_Id(), New<Plane>(across, XYZ(10, 12, 0)));
  }
  // The axis is upright through (32, 15): by 0.3 radians the girder's point (32, 12) goes to about
  // (32.9, 12.1).
  void turn(const Ref<Element>& e) {
    ElementTransformUtils::RotateElement(house.document, e->get_Id(), Line::get_Unbound({32, 15, 0}, {0, 0, 1}), 0.3);
  }
};

TEST_F(Trials, LeaveAHouseAsItWas) {
  const auto door = thingAt({house.says("partition"), 10, 3}), girder = thingAt({32, 12, 9.5}),
             table = thingAt({6, 20, 1}), lamp = thingAt({12, 6, 9}), column = thingAt({32, 8, 4}),
             outlet = thingAt({8, 18, 5.95});
  const auto duct = house.find<Mechanical::Duct>({10, 18, 8}, 2);
  const auto pipe = house.find<Plumbing::Pipe>({25, 22, 8}, 2);
  const auto partition = house.wallAt(house.says("partition"), 15, 2);
  const struct {
    const char* what;
    std::function<void()> run;
  } deeds[]{
      {"two storeys become higher", [&] { raise(2, 1.5), raise(3, 0.75); }},
      {"a storey and a table in it go up", [&] { raiseWith(table); }},
      {"a storey and a lamp in it go up", [&] { raiseWith(lamp); }},
      {"a storey and a column in it go up", [&] { raiseWith(column); }},
      {"a storey and an outlet in it go up", [&] { raiseWith(outlet); }},
      {"a storey and a duct in it go up", [&] { raiseWith(duct); }},
      {"a storey and a pipe in it go up", [&] { raiseWith(pipe); }},
      {"a girder is turned", [&] { turn(girder); }},
      {"a girder is mirrored",
       [&] {
         mirror(girder, {1, 0, 0});
       }},
      {"a wall goes up",
       [&] {
         house.move(partition, {0, 0, 0.75});
       }},
      {"a door is mirrored",
       [&] {
         mirror(door, {0, 1, 0});
       }},
  };
  const auto see = [&] { return pictureOf(house.document->native()); };
  for (const auto& [what, run] : deeds)
    for (const bool isLookedAt : {false, true}) {
      // Taken anew for each trial, so one deed that leaves a trace does not make the later ones
      // fail too.
      const std::string before = see();
      house.changed([&] {
        // The trial is rolled back inside the change, so whatever the change still does at its end
        // finds the deed gone.
        SubTransaction trial(house.document);
        trial.Start();
        run();
        // Works out what follows from the deed while the trial is open, so that has to be taken
        // back as well.
        if (isLookedAt) house.document->Regenerate();
        trial.RollBack();
      });
      // Compared as a bool, so that a failure names the deed and does not print two whole
      // pictures.
      EXPECT_TRUE(see() == before) << what << (isLookedAt ? ", and somebody looks at it" : "");
    }
}

// A girder across its joists leaves no outline for them. Whoever goes on without it loses nothing.
TEST_F(Trials, LeaveAHouseAsItWasWhenTheyAreRefused) {
  const auto girder = thingAt({32, 12, 9.5});
  const auto see = [&] { return pictureOf(house.document->native()); };
  const std::string before = see();
  house.changed([&] {
    // The same girder and axis as in turn, by about 86 degrees instead of 17. The throw is caught
    // inside the change and no trial is rolled back, so the refused call itself must leave nothing
    // behind.
    EXPECT_THROW(ElementTransformUtils::RotateElement(house.document, girder->get_Id(),
                                                      Line::get_Unbound({32, 15, 0}, {0, 0, 1}), 1.5),
                 Exceptions::InvalidOperationException);
  });
  EXPECT_TRUE(see() == before);
}

// Changes the model through run and then throws, so the changes are there already when it fails.
// run must be set before a trigger fires, since an empty function cannot be called.
struct Failing final : IUpdater {
  const Ref<UpdaterId> id = New<UpdaterId>(New<AddInId>(Guid::NewGuid()), Guid::NewGuid());
  std::function<void()> run;
  void Execute(const Ref<UpdaterData>&) override { run(), throw std::runtime_error("no idea"); }
  Ref<UpdaterId> GetUpdaterId() override { return id; }
  ChangePriority GetChangePriority() override { return ChangePriority::InteriorWalls; }
  String GetUpdaterName() override { return "Failing"; }
  String GetAdditionalInformation() override { return ""; }
};
TEST_F(Trials, LeaveAHouseAsItWasWhenAnUpdaterFails) {
  const auto table = thingAt({6, 20, 1});
  // The two values that raiseWith alters: the underside of the table and the height of its storey.
  const auto see = [&] {
    return std::pair(table->get_BoundingBox(nullptr)->get_Min().get_Z(), house.levelOf(2)->get_Elevation());
  };
  const auto before = see();
  const auto failing = New<Failing>();
  failing->run = [&] { raiseWith(table), house.document->Regenerate(); };
  UpdaterRegistry::RegisterUpdater(failing);
  UpdaterRegistry::AddTrigger(failing->id, New<ElementClassFilter>(typeOf<Wall>()), Element::GetChangeTypeAny());
  // The mark only sets the updater off; neither value in see rests on it.
  house.changed([&] { house.wallAt(0, 15, 1)->get_Parameter(BuiltInParameter::ALL_MODEL_MARK)->Set("A"); });
  EXPECT_EQ(see(), before);
}

}  // namespace
