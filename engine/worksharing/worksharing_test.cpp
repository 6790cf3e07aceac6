/*
 * Two users, anna and ben, work in documents that share one central model, and the tests check
 * what becomes of their work when it meets. A change stays in the document where it was made until
 * sync hands it over and fetches what central holds. So the order of the sync calls decides who
 * gives way: the first has his work in central, and the sync of the other returns the ids of what
 * he has lost. The first must then sync again before the two documents can be compared, often
 * through sharedPart.
 */
#include <filesystem>
#include "engine/arrays/BaseArray.h"
#include "engine/curtains/CGDriver.h"
#include "engine/curtains/CurtainGridLine.h"
#include "engine/curtains/CurtainWallType.h"
#include "engine/cuts/SolidCut.h"
#include "engine/document/FailureMessage.h"
#include "engine/documentFile/DocumentFile.h"
#include "engine/files/ModelPath.h"
#include "engine/files/TransmissionData.h"
#include "engine/groups/ElementGroup.h"
#include "engine/hosts/Insert.h"
#include "engine/links/TxlLink.h"
#include "engine/options/DesignOption.h"
#include "engine/phases/ProjectPhase.h"
#include "engine/slabs/Floor.h"
#include "engine/testing/twoPeople.h"
#include "engine/views/ViewKinds.h"
#include "engine/worksets/worksets.h"
#include "engine/worksharing/WorksharingViewModeSettings.h"

using namespace Vantrel;
using namespace Vantrel::Engine;
namespace fs = std::filesystem;
using enum CheckoutStatus;
using enum ModelUpdatesStatus;

// Checkout status tells who has an element, update status how a document stands against central.
// The test moves one through the other: a change takes ownership at once, while central learns of
// it at the sync, which also gives the ownership back.
TEST_F(Worksharing, EveryStatusCanBeReached) {
  const ElementId level = newLevel(*anna);
  // This change is not synced yet, and still high counts as current, for central holds nothing
  // newer than what anna started from. What does change at once is the owner.
  setHeight(*anna, high, 11);
  EXPECT_EQ(getModelUpdatesStatus(*anna, level), NotYetInCentral);
  EXPECT_EQ(getModelUpdatesStatus(*anna, high), CurrentWithCentral);
  EXPECT_EQ(getCheckoutStatus(*anna, high), OwnedByCurrentUser);
  EXPECT_EQ(getCheckoutStatus(*anna, low), NotOwned);
  as("ben");
  std::string owner;
  EXPECT_EQ(getCheckoutStatus(*ben, high, &owner), OwnedByOtherUser);
  EXPECT_EQ(owner, "anna");
  EXPECT_EQ(getModelUpdatesStatus(*ben, high), CurrentWithCentral);
  // One sync carries both the new height of high and the loss of low, so ben can meet
  // UpdatedInCentral and DeletedInCentral before he has fetched either.
  change(*anna, [&] { anna->remove({low}); });
  sync(*anna);
  EXPECT_EQ(getModelUpdatesStatus(*ben, high), UpdatedInCentral);
  EXPECT_EQ(getModelUpdatesStatus(*ben, low), DeletedInCentral);
  EXPECT_EQ(getCheckoutStatus(*ben, high), NotOwned);
  // Ben fetches the height, the deletion and the new level in one go. None of it may land in his
  // undo history, or his undo would reverse the work of anna.
  sync(*ben);
  EXPECT_EQ(heightIn(*ben, high), 11);
  EXPECT_EQ(ben->find(low), nullptr);
  EXPECT_EQ(ben->getTimeInvariantId(level), anna->getTimeInvariantId(level));
  EXPECT_FALSE(ben->undo()) << "nobody takes back what others have done";
}

// Ids must differ between users before any sync, and also across a reopened file that is older
// than the last id given out.
TEST_F(Worksharing, NewElementsNeverShareAnId) {
  const ElementId a = newLevel(*anna), b = newLevel(*ben);
  EXPECT_FALSE(a == b);
  const std::string local = folder / "ben.tarsil";
  // The file is written before given is made. An id counter read back from it alone would hand out
  // the same id a second time, though central already has an element under it.
  application.saveDocument(*ben, local);
  const ElementId given = newLevel(*ben);
  sync(*ben);
  application.closeDocument(*ben);  // his file does not know of the last one, but the others do
  // The old document is closed, so ben has to point to the one just opened before he is used
  // again.
  ben = &application.openDocument(local);
  const ElementId next = newLevel(*ben);
  EXPECT_FALSE(next == given);
  sync(*ben);
  sync(*anna);
  for (const ElementId id : {a, b, given, next}) EXPECT_TRUE(anna->find<Level>(id)) << id.get_IntegerValue();
  int count = 0;
  change(*anna, [&] {
    anna->elements().each([&](const Element&) {  // ids of this session lie below those that have come since
      // The limit turns an endless walk into a failed count: if the walk met its own additions, it
      // would stop adding at 10,000 and miss the bound of 100 below, instead of hanging.
      if (++count < 10'000) anna->add<Level>();
    });
  });
  EXPECT_LT(count, 100) << "a walk does not meet what it adds";
}

// Anna changes high first and so owns it. Ben may still change it in his document, but he is
// warned, noted as a requester, and loses his value at his next sync.
TEST_F(Worksharing, TheOwnersChangeStandsAndTheOtherIsTold) {
  setHeight(*anna, high, 11);
  setHeight(*ben, high, 12);
  EXPECT_NE(std::string(application.journal.back()).find("Another user owns the element."), std::string::npos);
  const WorksharingTooltipInfo info = getWorksharingTooltipInfo(*anna, high);
  EXPECT_EQ(info.owner + info.creator + info.lastChangedBy, "annaannaanna");
  EXPECT_EQ(info.requesters, std::vector<std::string>{"ben"});
  // The height falls back to 20 and not to 11, because anna has not synced yet and central still
  // has the old value.
  EXPECT_EQ(sync(*ben), std::vector{high});
  EXPECT_EQ(heightIn(*ben, high), 20) << "as the others know it";
  EXPECT_EQ(getCheckoutStatus(application.openDocument(central), high), OwnedByOtherUser);
  // Ownership is kept in a file beside the central model. Without it, elements count as not owned,
  // and it is made again with the permissions of the central file, here 0660, so that others who
  // may write the model may write this too.
  fs::remove(central + ".owners");
  fs::permissions(central, fs::perms(0660));
  EXPECT_EQ(getCheckoutStatus(application.openDocument(central), high), NotOwned) << "and no harm is done";
  EXPECT_EQ(fs::status(central + ".owners").permissions(), fs::perms(0660)) << "who may work here may say so";
  // Losing the record of owners does not cost anna her change: nobody else has put a newer high
  // into central, so her 11 goes through and reaches ben.
  EXPECT_TRUE(sync(*anna).empty());
  sync(*ben);
  EXPECT_EQ(heightIn(*ben, high), 11);
}

// Ben hangs a door in a wall that anna deletes. Wall high is the round where the door reaches
// central first, wall low the round where the deletion does.
TEST_F(Worksharing, WhatOneDeletesAndTheOtherUsesStaysWholeInBothOrders) {
  for (const ElementId wall : {high, low}) {
    change(*ben, [&] {
      const auto door = ben->add<FamilyInstance>();
      door->hostId = wall;
    });
    change(*anna, [&] { anna->remove({wall}); });
    const bool doorFirst = wall == high;
    sync(doorFirst ? *ben : *anna);
    sync(doorFirst ? *anna : *ben);
    sync(*anna);
    sync(*ben);
    EXPECT_EQ(sharedPart(*anna), sharedPart(*ben));
    // Central is read into a document of its own, so that the file itself is checked and not just
    // the two documents in memory.
    ADocument fresh(application);
    DocumentFile::open(fresh, central);
    EXPECT_EQ(sharedPart(fresh), sharedPart(*ben));
    // No winner is laid down here. Wall and door must be both there or both gone, since a door
    // without its host would be broken.
    EXPECT_EQ(fresh.find(wall) == nullptr, fresh.only<FamilyInstance>() == nullptr);
  }
}

// One draws walls of a type, the other purges what he thinks that nobody uses.
TEST_F(Worksharing, WhoTidiesUpCostsNobodyHisWork) {
  std::vector<std::string> told;
  // Messages are gathered instead of shown, so that their number and wording can be checked.
  application.showToUser = [&](const std::string& text) { told.push_back(text); };
  for (const bool purgerGivesFirst : {false, true}) {
    SCOPED_TRACE(purgerGivesFirst);
    std::vector<ElementId> drawn;
    // These walls exist in anna's document alone, so ben cannot know that the type he removes is
    // in use again.
    change(*anna, [&] {
      for (int i = 0; i < 3; ++i) drawn.push_back(wall(5, 10 * i));
    });
    change(*ben, [&] { ben->remove({type}); });
    ASSERT_FALSE(ben->find(high)) << "it went with its type";
    told.clear();
    // With false the order is anna, ben, anna, ben; with true it is ben, anna, anna, ben. The last
    // two syncs let both documents take in what the first two have brought back.
    for (ADocument* d : {purgerGivesFirst ? ben : anna, purgerGivesFirst ? anna : ben, anna, ben}) sync(*d);
    // The type and all five walls must be back in both documents. The second round depends on this
    // too, as it removes the same type again.
    for (const ADocument* d : {anna, ben})
      for (const ElementId id : {type, high, low, drawn[0], drawn[1], drawn[2]}) EXPECT_TRUE(d->find(id));
    EXPECT_EQ(sharedPart(*anna), sharedPart(*ben));
    // The message is checked just for the round where ben syncs second: central then holds the new
    // walls already, and his deletion is what gives way.
    if (purgerGivesFirst) continue;
    ASSERT_EQ(told.size(), 1u) << "he hears of it";
    EXPECT_EQ(told[0].find("Others use these elements. They are back: Generic"), 0u) << told[0];
  }
}

// One changes what names something and can do without it; the other deletes that. A field says so with its Link.
TEST_F(Worksharing, WhoeverOnlyRemarksOnSomethingBringsItBackToNobody) {
  // The second case fills this in make and reads it in change, so it must outlive both calls.
  ElementId set;
  const auto newPhase = [&] { return AllProjectPhases::add(*anna, "Phase"); };
  struct Case {
    // For each case, make creates the thing that ben will delete and returns its id, and change
    // lets anna alter something that merely mentions it. Such a mention must not undo the
    // deletion, unlike the use of a type by a wall.
    const char* what;
    std::function<ElementId()> make;
    std::function<void(ElementId)> change;
  };
  const Case cases[]{
      {"a phase, and the list of all", newPhase, [&](ElementId) { newPhase(); }},
      {"the option that counts, and its set",
       [&] {
         set = anna->add<DesignOptionSet>()->id();
         const ElementId first = DesignOption::create(*anna, set, "A");
         // The comma makes option B as well but returns A, the one that is to be deleted.
         return DesignOption::create(*anna, set, "B"), first;
       },
       [&](ElementId) { anna->edit(anna->at<DesignOptionSet>(set))->name = "Stairs"; }},
      {"a wall, and the plan that hides it", [&] { return wall(5, 70); },
       [&](ElementId wall) {
         // The view now holds the id of the wall without needing the wall. When the deletion
         // arrives, the view has to stay and the wall has to go.
         anna->each<DBView>([&](const DBView& view) { anna->edit(view)->hiddenIds.insert(wall); });
       }},
  };
  // A plan must exist before the cases run, so that the loop over views in the last case has
  // something to edit.
  change(*anna, [&] { anna->add<DBViewPlan>()->levelId = level; });
  for (const Case& c : cases)
    for (const bool deleterGivesFirst : {false, true}) {
      SCOPED_TRACE(std::string(c.what) + (deleterGivesFirst ? ", deleted first" : ""));
      ElementId named;
      change(*anna, [&] { named = c.make(); });
      // Both need the new element before they part ways; otherwise ben would have nothing to
      // delete.
      sync(*anna), sync(*ben);
      change(*anna, [&] { c.change(named); });
      change(*ben, [&] { ben->remove({named}); });
      for (ADocument* d : {deleterGivesFirst ? ben : anna, deleterGivesFirst ? anna : ben, anna, ben}) sync(*d);
      for (const ADocument* d : {anna, ben}) EXPECT_FALSE(d->find(named));
      EXPECT_EQ(sharedPart(*anna), sharedPart(*ben));
    }
}

// Each change is sound, and both together are not.
TEST_F(Worksharing, WhatCannotStandTogetherGivesWayToTheCentralModel) {
  // Five corners with the first repeated give four lines, each from corner i to corner i + 1, so
  // the loop closes. square(30, 10) spans x from 30 to 40.
  const auto square = [](double x, double side) {
    const XYZ corners[] = {{x, 0, 0}, {x + side, 0, 0}, {x + side, side, 0}, {x, side, 0}, {x, 0, 0}};
    std::vector<geo::Curve> curves;
    for (int i = 0; i < 4; ++i) curves.push_back(*line(corners[i], corners[i + 1]));
    return curves;
  };
  ElementId floor;
  std::vector<ElementId> left, right;  // the lines of both parts of the floor
  change(*anna, [&] {
    const ElementId type = anna->add<FloorAttributes>()->id();
    anna->edit(anna->at<FloorAttributes>(type))->layers = {{1, {}}};
    std::vector<geo::Curve> outline = square(0, 10);
    for (const geo::Curve& c : square(30, 10)) outline.push_back(c);
    floor = Floor::create(*anna, outline, anna->at<FloorAttributes>(type), level, 0, false);
    // The split relies on the sketch giving its curves in the order of the outline: the first four
    // belong to the square at 0, the rest to the one at 30.
    for (const CurveElem* c : Sketch::of(*anna->find(floor)).getCurves())
      (left.size() < 4 ? left : right).push_back(c->id());
  });
  sync(*anna);
  sync(*ben);
  const auto move = [&](ADocument& d, const std::vector<ElementId>& lines, double by) {
    change(d, [&] {
      for (const ElementId id : lines) d.edit(*d.find(id))->transform(geo::Trf::move({by, 0, 0}));
    });
  };
  const auto cut = [&](ADocument& d, ElementId cutter, ElementId wall) {
    ElementId made;
    change(d, [&] { made = addCut(d, *d.find(cutter), *d.find(wall)); });
    return made;
  };
  // Anna's square goes from 0..10 to 12..22, ben's from 30..40 to 17..27. Either move alone leaves
  // the squares apart, but together they would overlap from 17 to 22.
  move(*anna, left, 12);
  move(*ben, right, -13);
  // The two cuts run in opposite directions between the same walls, so keeping both would make a
  // circle.
  const ElementId annas = cut(*anna, high, low), bens = cut(*ben, low, high);  // each would wait for the other
  setHeight(*ben, low, 33);
  sync(*anna);
  // What ben loses is listed in order: the four lines he moved, then his cut. His new height for
  // low is not among them, as it clashes with nothing.
  std::vector<ElementId> lost = right;
  lost.push_back(bens);
  EXPECT_EQ(sync(*ben), lost);
  sync(*anna);
  EXPECT_EQ(sharedPart(*anna), sharedPart(*ben));
  EXPECT_TRUE(ben->find(annas));
  EXPECT_FALSE(ben->find(bens));
  EXPECT_EQ(heightIn(*anna, low), 33) << "all else stands";
  // Anna's square at 12..22 and the unmoved one at 30..40 do not touch, so the area is 2 × 10 × 10
  // = 200.
  EXPECT_NEAR(anna->at<Floor>(floor).getArea(), 200, 1e-9);
}

// Both add lines to the grid of one wall. The grid's list has to be merged, not taken from one
// side, and a line drawn where another already lies is dropped.
TEST_F(Worksharing, LinesThatTwoDrawInOneGridBothStay) {
  change(*anna, [&] {
    // The low wall gets a curtain wall type first, which gives it the grid that both then draw in.
    const ElementId type = anna->add<CurtainWallType>()->id();
    anna->edit(anna->at<VWall>(low))->typeId = type;
  });
  sync(*anna);
  sync(*ben);
  const auto draw = [&](ADocument& d, double along) {
    ElementId line;
    change(d, [&] {
      const CGDriver& grid = CGDriver::get(d.at<VWall>(low), 0);
      line = grid.addLine(false, grid.getFace().at({along, 0}), false);
    });
    return line;
  };
  const ElementId annas = draw(*anna, 12), bens = draw(*ben, 5);
  // In ben's document the place at 12 is still free, so the line is accepted there. The clash
  // shows up when his sync meets the line of anna.
  draw(*ben, 12);  // where there is one now
  sync(*anna);
  sync(*ben);
  sync(*anna);
  for (ADocument* d : {anna, ben}) {
    const CGDriver& grid = CGDriver::get(d->at<VWall>(low), 0);
    // The order follows the place along the wall and not the time of arrival: ben's line at 5
    // comes before anna's at 12, though hers reached central first.
    EXPECT_EQ(std::vector(grid.v.order.begin(), grid.v.order.end()), (std::vector{bens, annas}));
    // Counting the users of the grid shows that the second line at 12 is really gone, not just
    // left out of the order.
    EXPECT_EQ(d->users<&CurtainGridLine::gridId>(grid.id()).size(), 2u);
  }
  EXPECT_EQ(sharedPart(*anna), sharedPart(*ben));
}

TEST_F(Worksharing, WhoDoubtsWhatOthersHaveDoneKeepsNobodyFromWork) {
  setHeight(*anna, high, 11);
  sync(*anna);
  // The hook objects to whatever change it is shown. It is set after anna's sync, so that her
  // height is in central before anybody can refuse it.
  application.checkChanges = [](ADocument& d) {  // as an updater does that this user has
    d.postFailure(FailureMessage(BuiltInFailures::EditingFailures::CannotMoveElement));
  };
  Transaction t(*ben);
  t.start();
  ben->edit(*ben->find(low))->pinned = true;
  // His own change is rolled back by the failure, but the sync below must still bring him the
  // height, as central has already accepted it.
  EXPECT_EQ(t.commit(), TransactionStatus::RolledBack);
  EXPECT_TRUE(sync(*ben).empty());
  EXPECT_EQ(heightIn(*ben, high), 11);
  const auto says = [](const std::string& line) { return line.find("cannot be moved") != std::string::npos; };
  // At least two lines are expected: one from the commit that was refused, one from the sync that
  // went through in spite of the same objection.
  EXPECT_GE(std::count_if(application.journal.begin(), application.journal.end(), says), 2);
}

// Both have changed the row: it becomes as the others know it, and repeats the door that somebody has drawn here anew.
TEST_F(Worksharing, ARowThatGivesWayKeepsItsNewDoors) {
  ElementId row;
  change(*anna, [&] { row = Pattern::create(*anna, std::vector{high}, 4, XYZ(0, 40, 0), ArrayAnchorMember::Second); });
  sync(*anna), sync(*ben);
  const auto members = anna->at<Pattern>(row).getMemberIds();
  // Changing one member changes the row, which repeats the height in the others; that is why 7 is
  // expected for all members later.
  setHeight(*ben, members[2], 7);
  const auto doorsIn = [](const ADocument& d) {
    int count = 0;
    d.each<Insert>([&](const Insert&) { ++count; });
    return count;
  };
  change(*anna, [&] { door(members[1], 1); });
  // One door drawn in one member has been repeated in all four.
  ASSERT_EQ(doorsIn(*anna), 4);
  // Ben syncs first, so his row stands and anna's gives way. Her door is a new element, though,
  // and has to survive in the row as he left it.
  sync(*ben);
  EXPECT_FALSE(sync(*anna).empty());
  // Several rounds are run because taking in a row can lead to new changes, such as repeated
  // doors, which then have to travel back. The result must settle and not grow from round to
  // round.
  for (int round = 0; round < 3; ++round) sync(*ben), sync(*anna);
  for (ADocument* d : {anna, ben}) {
    EXPECT_EQ(doorsIn(*d), 4);
    for (const ElementId id : members) {
      EXPECT_EQ(heightIn(*d, id), 7);
      EXPECT_EQ(d->users<&Insert::hostId>(id).size(), 1u);
    }
  }
  // Where the row has grown here, too, its new members go, with their doors.
  change(*ben, [&] { ben->at<Pattern>(row).changeNumMembers(*ben, 5); });
  // Anna's row would have six members with two doors each. Ben syncs first with five, so her two
  // added members go with their doors, while the door in members[3], which both know, is kept and
  // repeated: 5 × 2 = 10.
  change(*anna, [&] {
    anna->at<Pattern>(row).changeNumMembers(*anna, 6);
    door(members[3], 5);
  });
  for (int round = 0; round < 3; ++round) sync(*ben), sync(*anna);
  for (ADocument* d : {anna, ben}) {
    EXPECT_EQ(d->at<Pattern>(row).getNumMembers(), 5);
    EXPECT_EQ(doorsIn(*d), 10);
  }
  EXPECT_EQ(sharedPart(*anna), sharedPart(*ben));
  // Deleting one door is not repeated along the row, so 10 − 1 = 9 remain in both documents.
  change(*anna, [&] { anna->remove({anna->users<&Insert::hostId>(members[1])[0]->id()}); });
  for (int round = 0; round < 3; ++round) sync(*anna), sync(*ben);
  for (ADocument* d : {anna, ben}) EXPECT_EQ(doorsIn(*d), 9);
}

// Anna swaps the content of the first group for that of the second, while ben merely pins the
// first. His sync comes first, so her change to the group gives way although its walls have been
// replaced already.
TEST_F(Worksharing, AGroupThatGivesWayLeavesTheWallsThatHaveReplacedItsOwn) {
  ElementId group, other;
  change(*anna, [&] {
    group = ElementGroup::create(*anna, std::vector{high});
    other = ElementGroup::create(*anna, std::vector{low});
  });
  sync(*anna), sync(*ben);
  change(*ben, [&] { ben->edit(ben->at<ElementGroup>(group))->pinned = true; });
  change(*anna, [&] {
    anna->at<ElementGroupType>(anna->at<ElementGroup>(other).typeId).applyTo(anna->at<ElementGroup>(group));
  });
  for (int round = 0; round < 3; ++round) sync(*ben), sync(*anna);
  for (ADocument* d : {anna, ben}) {
    int walls = 0;
    d->each<VWall>([&](const VWall&) { ++walls; });
    // Two walls is one for each group. Three would mean that the old wall came back beside its
    // replacement, one that both were lost.
    EXPECT_EQ(walls, 2);
  }
}

// Deleting a group by ungroup must reach the others as the loss of the group alone, not of the
// walls that were in it.
TEST_F(Worksharing, AGroupThatIsDissolvedLeavesItsMembersToAll) {
  ElementId group;
  change(*anna, [&] { group = ElementGroup::create(*anna, std::vector{high, low}); });
  sync(*anna), sync(*ben);
  change(*anna, [&] { anna->at<ElementGroup>(group).ungroup(); });
  for (int round = 0; round < 2; ++round) sync(*anna), sync(*ben);
  for (ADocument* d : {anna, ben}) {
    EXPECT_FALSE(d->find(group));
    for (const ElementId member : {high, low}) EXPECT_TRUE(d->find(member));
  }
}

// Equal names do not make two new elements one, as their ids differ. The one that reaches central
// second is renamed, here to Roof 2, and anna sees that after her second sync.
TEST_F(Worksharing, TwoNewElementsOfOneNameAreTwo) {
  const ElementId a = newLevel(*anna, "Roof"), b = newLevel(*ben, "Roof");
  sync(*anna);
  sync(*ben);
  sync(*anna);
  EXPECT_EQ(anna->at<Level>(a).name, "Roof");
  EXPECT_EQ(anna->at<Level>(b).name, "Roof 2");
}

// Both append a phase to the same list. The phase of anna comes first since she syncs first, and
// ben's is put behind it instead of replacing it.
TEST_F(Worksharing, PhasesOfBothHaveTheirPlace) {
  const auto add = [&](ADocument& d, const char* name) {
    ElementId made;
    change(d, [&] { made = AllProjectPhases::add(d, name); });
    return made;
  };
  const ElementId first = add(*anna, "New");
  sync(*anna);
  sync(*ben);
  const ElementId annas = add(*anna, "Rebuilt"), bens = add(*ben, "Extended");
  sync(*anna);
  sync(*ben);
  sync(*anna);
  for (const ADocument* d : {anna, ben}) EXPECT_EQ(AllProjectPhases::of(*d), (Arr<ElementId>{first, annas, bens}));
}

// Neither document has settings yet, so getOrCreate makes an element in each, under two ids. After
// the syncs one may remain, and it is anna's, because hers is in central first.
TEST_F(Worksharing, SettingsAreOneForAll) {
  const WorksharingViewModeGraphicSettings red{true, 200}, blue{true, 200 << 16};
  const auto color = [&](ADocument& d, const char* user, const WorksharingViewModeGraphicSettings& in) {
    change(d, [&] { d.edit(WorksharingViewModeSettings::getOrCreate(d))->setOverrides(std::string(user), in); });
  };
  color(*anna, "anna", red);
  color(*ben, "ben", blue);
  sync(*anna);
  EXPECT_EQ(sync(*ben), std::vector{ben->only<WorksharingViewModeSettings>()->id()}) << "he hears that his are lost";
  EXPECT_TRUE(ben->only<WorksharingViewModeSettings>()->hasOverrides("anna"));
  EXPECT_EQ(ben->elements().idsOf(classOf<WorksharingViewModeSettings>()).size(), 1u);
}

// Which option is active belongs to the user and not to the model: it is neither handed on nor
// counted as lost when both choose differently.
TEST_F(Worksharing, EverybodyEditsTheDesignOptionThatHeLikes) {
  ElementId options[2];
  change(*anna, [&] {
    const ElementId set = anna->add<DesignOptionSet>()->id();
    for (const int i : {0, 1}) options[i] = DesignOption::create(*anna, set, i ? "B" : "A");
    DesignOption::activate(*anna, options[0]);
  });
  sync(*anna);
  sync(*ben);
  EXPECT_EQ(DesignOption::getActiveDesignOptionId(*ben), ElementId());
  change(*ben, [&] { DesignOption::activate(*ben, options[1]); });
  EXPECT_TRUE(sync(*ben).empty());
  EXPECT_TRUE(sync(*anna).empty());
  EXPECT_EQ(DesignOption::getActiveDesignOptionId(*anna), options[0]);
  const std::string next = folder / "next.tarsil";
  fs::remove(central);
  // Sharing anna's document anew must not pass her active option on to whoever opens the new
  // central model, nor take it from her.
  ASSERT_EQ(share(*anna, next), Err::None);
  as("ben");
  EXPECT_EQ(DesignOption::getActiveDesignOptionId(application.openDocument(next)), ElementId());
  EXPECT_EQ(DesignOption::getActiveDesignOptionId(*anna), options[0]);
}

// Three ways to overwrite or split a central model are refused: saving a local copy onto it,
// sharing a local copy while its central model is there, and sharing another document under its
// path.
TEST_F(Worksharing, NobodyWritesOverACentralModel) {
  EXPECT_THROW(application.saveDocument(*ben, central), InvalidOperationException);
  EXPECT_THROW(share(*ben, folder / "other.tarsil"), InvalidOperationException);
  ADocument& other = application.newDocument();
  EXPECT_THROW(share(other, central), InvalidOperationException);
  const std::string backup = folder / "backup.tarsil";
  copyModel(application, ModelPath::file(central), backup, false);
  ADocument& again = application.openDocument(backup);
  // A document opened from a central model has no path of its own, which tells it apart from an
  // ordinary file opened for editing.
  EXPECT_TRUE(again.getPathName().empty()) << "it is a central model, too";
  EXPECT_EQ(heightIn(again, high), 20);
}

// The link is redirected in the central file itself, without a document being open on it. Those
// who open it see the new target at once, the others after their next sync.
TEST_F(Worksharing, AToolLeadsLinksElsewhereForAllWhoWorkOnTheModel) {
  for (const char* name : {"garage.tarsil", "stable.tarsil"})
    DocumentFile::save(application.newDocument(), folder / name);
  ElementId link;
  change(*ben, [&] { link = TxlLinkSymbol::create(*ben, folder / "garage.tarsil"); });
  sync(*ben);
  // This is read after ben's sync, since the link has to be in central before its id can be given
  // a new target.
  TransmissionData data = TransmissionData::read(central);
  data.userData = "seen";
  data.setDesired(link, "stable.tarsil", PathType::Relative, true);
  data.write(central);
  const auto pathIn = [&](ADocument& d) { return fs::path(d.at<TxlLinkSymbol>(link).file.path).filename(); };
  EXPECT_EQ(pathIn(application.openDocument(central)), "stable.tarsil");
  sync(*anna);
  sync(*ben);
  EXPECT_EQ(pathIn(*anna), "stable.tarsil");
  EXPECT_EQ(pathIn(*ben), "stable.tarsil");
  // The syncs of anna and ben have written central since, and must carry along the data that the
  // tool left there.
  EXPECT_EQ(TransmissionData::read(central).userData, "seen");
  EXPECT_EQ(TransmissionData::read(central).getLastSaved(link)->path, "stable.tarsil");
}

// While central is in place, a local copy cannot be shared; once it is out of reach, this is the
// way to go on. Ben's height of 30, which was not synced, becomes part of the new central model.
TEST_F(Worksharing, WhenTheCentralModelIsLostACopyBecomesTheNextOne) {
  setHeight(*ben, high, 30);
  fs::rename(central, central + ".lost");
  const std::string next = folder / "next.tarsil";
  ASSERT_EQ(share(*ben, next), Err::None);
  const ElementId level = newLevel(*ben);
  sync(*ben);
  as("anna");
  ADocument& again = application.openDocument(next);
  EXPECT_EQ(heightIn(again, high), 30);
  EXPECT_TRUE(again.find(level));
  // The new central model goes on giving out fresh ids, so a level made there is not taken for the
  // one that ben added.
  EXPECT_FALSE(again.find(newLevel(again)) == again.find(level));
}

// A local copy may serve as a template, but what is made from it has no tie to central. It
// therefore works on after central is removed, while ben's own document warns on changes and
// throws on sync.
TEST_F(Worksharing, ADocumentThatBeginsWithALocalCopyFollowsNobody) {
  application.saveDocument(*ben, folder / "ben.tarsil");
  ADocument& fresh = application.newDocument(DocumentType::Project, std::string(folder / "ben.tarsil"));
  fs::remove(central);
  EXPECT_FALSE(LocalCopy::of(fresh));
  EXPECT_TRUE(fresh.find(newLevel(fresh)));
  // A marker at the end of the journal: if the last line is another one afterwards, the change has
  // written something.
  application.journal.push_back("here");
  setHeight(*ben, high, 30);
  EXPECT_NE(application.journal.back(), "here") << "a warning: the central model is out of reach";
  EXPECT_EQ(heightIn(*ben, high), 30) << "work goes on";
  EXPECT_THROW(sync(*ben), FileAccessException);
}

// New elements go into the workset that is active in the document, and having that workset means
// having what lies in it. Types are kept apart from this, in worksets of the kind StandardWorkset.
TEST_F(Worksharing, UsersSortTheModelIntoWorksets) {
  const auto worksetOf = [](ADocument& d, ElementId id) { return getWorksetId(*d.find(id)); };
  const WorksetId first = worksetOf(*anna, high);
  as("ben");
  workIn(*ben, "Facade");
  ElementId made;
  // The copy follows the active workset, not that of the wall it was copied from.
  change(*ben, [&] { made = ben->copy({high})[0]; });
  const WorksetId facade = getActiveWorksetId(*ben);
  EXPECT_EQ(worksetOf(*ben, made), facade);
  EXPECT_FALSE(facade == first);
  EXPECT_EQ(worksetOf(*ben, type), PartitionInterface::find(*ben, worksetOf(*ben, type))->getId());
  EXPECT_EQ(PartitionInterface::find(*ben, worksetOf(*ben, type))->kind, WorksetKind::StandardWorkset);
  sync(*ben);
  std::string owner;
  EXPECT_EQ(getCheckoutStatus(*ben, made, &owner), OwnedByCurrentUser) << "his workset is still his";
  sync(*anna);
  EXPECT_EQ(worksetOf(*anna, made), facade);
  EXPECT_EQ(getCheckoutStatus(*anna, made), OwnedByOtherUser);
  as("ben");
  PartitionsSTCOptions options;
  // An ordinary sync keeps the workset with ben, so both relinquish options are set here before
  // the element counts as not owned.
  options.relinquishUserCreatedWorksets = options.relinquishBorrowedElements = true;
  EXPECT_EQ(synchronize(*ben, options).err, Err::None);
  EXPECT_EQ(getCheckoutStatus(*ben, made), NotOwned);
}

// Opening and closing a workset affects one document alone. Two refusals are checked first: the
// active workset cannot be closed, and neither can one that does not exist.
TEST_F(Worksharing, AClosedWorksetIsOutOfOneUsersSight) {
  ElementId view;
  change(*anna, [&] { view = anna->add<DBView3d>()->id(); });
  const WorksetId first = getWorksetId(*anna->find(high));
  const auto isSeen = [&](ADocument& d) {
    const auto& in = d.at<DBView>(view);
    return in.shows(*d.find(high), in);
  };
  EXPECT_THROW(openWorkset(*anna, "Workset1", false), InvalidOperationException) << "what is made there must be seen";
  EXPECT_THROW(openWorkset(*anna, "Workset9", false), InvalidOperationException);
  // With Facade active, Workset1 is free to be closed.
  workIn(*anna, "Facade");
  sync(*anna);
  openWorkset(*anna, "Workset1", false);
  sync(*anna);
  sync(*ben);
  EXPECT_FALSE(isWorksetOpen(*anna, first) || isSeen(*anna));
  EXPECT_TRUE(isWorksetOpen(*ben, first) && isSeen(*ben));
  openWorkset(*anna, "Workset1", true);
  EXPECT_TRUE(isSeen(*anna));
}

// Releasing takes ownership from ben without touching his document, so his changes may still come
// in later. They then count where nobody has been faster: low keeps his 12, high takes anna's 11.
TEST_F(Worksharing, WhoHasLeftKeepsNobodyFromWork) {
  setHeight(*ben, high, 12);
  setHeight(*ben, low, 12);
  as("anna");
  EXPECT_EQ(getCheckoutStatus(*anna, high), OwnedByOtherUser);
  EXPECT_EQ(releaseElementsOf(*anna, "ben"), 2);
  // The return value counts the elements released, so a second call finds none.
  EXPECT_EQ(releaseElementsOf(*anna, "ben"), 0);
  EXPECT_EQ(getCheckoutStatus(*anna, high), NotOwned);
  setHeight(*anna, high, 11);
  EXPECT_TRUE(sync(*anna).empty());
  EXPECT_EQ(sync(*ben), std::vector{high}) << "he is back";
  EXPECT_EQ(heightIn(*ben, high), 11);
  EXPECT_EQ(heightIn(*ben, low), 12) << "which nobody else has changed";
  sync(*anna);
  EXPECT_EQ(heightIn(*anna, low), 12);
}

TEST_F(Worksharing, AViewColoursElementsByWhoHasThem) {
  using enum WorksharingDisplayMode;
  const auto colorOf = [&](ADocument& d, ElementId id, WorksharingDisplayMode mode) {
    const auto graphics = WorksharingViewModeSettings::getGraphics(*d.find(id), mode);
    // No graphics for a mode is told apart from a colour by −1, which the checks below use for
    // elements that stay as they are.
    return graphics ? int(graphics->lineColor) : -1;
  };
  setHeight(*anna, high, 11);
  // In this mode the colour depends on who is looking: anna sees her own element, ben sees one
  // that another has.
  const int mine = colorOf(*anna, high, Tarsil::DB::WorksharingDisplayMode::CheckoutStatus);
  as("ben");
  EXPECT_NE(colorOf(*ben, high, Tarsil::DB::WorksharingDisplayMode::CheckoutStatus), mine);
  EXPECT_EQ(colorOf(*ben, high, Off), -1);
  EXPECT_EQ(colorOf(*ben, low, Owners), -1) << "nobody has it";
  EXPECT_NE(colorOf(*ben, high, Owners), -1);
  EXPECT_EQ(colorOf(*ben, high, Worksets), colorOf(*ben, low, Worksets));
  // With central gone, the owners cannot be read again. The view must keep what it last knew
  // instead of showing the element as free.
  fs::remove(central);
  ADocument& late = *ben;
  ::usleep(60'000);  // it looks there again after a while
  EXPECT_NE(colorOf(late, high, Owners), -1) << "as it was known last";
}
