// A hotel of like rooms, on which three people work. Whatever they do, no two things stand in one place, each door has
// a wall, and all rooms of a kind are alike.
#include <functional>
#include <map>
#include <random>
#include "engine/groups/ElementGroup.h"
#include "engine/placement/ElementTransformUtils.h"
#include "engine/testing/twoPeople.h"
#include "runtime/rounds.h"

using namespace Vantrel;
using namespace Vantrel::Engine;

// begin makes the hotel, play lets three people act at random, and findFault looks at the model
// after each step. A person has the same index in kUsers and in models.
struct LikeRooms : Worksharing {
  static constexpr const char* kUsers[]{"anna", "ben", "cleo"};
  std::vector<ADocument*> models;
  ElementId kind;  // of the rooms
  int deeds = 0;   // no place is given twice

  // rooms is their number in all: the first is drawn wall by wall and made a group, the others are
  // placed from its kind.
  void begin(int rooms) {
    change(*anna, [&] {
      anna->remove({high, low});
      kvx::set<ElementId> walls;
      const XYZ corners[]{{0, 0, 0}, {12, 0, 0}, {12, 10, 0}, {0, 10, 0}};
      for (int i = 0; i < 4; ++i) {
        const ElementId id = wall(1);
        anna->edit(anna->at<VWall>(id))->axis = line(corners[i], corners[(i + 1) % 4]);
        walls.insert(id);
      }
      door(*walls.begin(), 3);
      kind = anna->at<ElementGroup>(ElementGroup::create(*anna, walls)).typeId;
      std::vector<ElementId> levels;
      for (const double height : {0.0, 10.0, 20.0, 30.0}) {
        const auto level = anna->add<Level>();
        level->elevation = height;
        levels.push_back(level->id());
      }
      for (const VWall* wall : allOf<VWall>(*anna)) anna->edit(*wall)->levelId = levels[0];
    });
    change(*anna, [&] {
      for (int i = 1; i < rooms; ++i) place(*anna);
    });
    sync(*anna), sync(*ben);
    as("cleo");
    // Opened in Cleo's name, after Anna and Ben have synchronised, so that she begins with the
    // whole hotel.
    models = {anna, ben, &application.openDocument(central)};
  }
  // A failed assertion leaves only this method, so play asks HasFailure before it goes on. An
  // exception becomes a failure too, and play still gets to print the history.
  void bringTogether(std::size_t who) {
    as(kUsers[who]);
    try {
      ASSERT_EQ(synchronize(*models[who], {}).err, Err::None);
    } catch (const ApplicationException& x) { FAIL() << x.what(); }
    ASSERT_EQ(findFault(*models[who]), "") << kUsers[who];
  }
  void place(ADocument& d) {  // on any storey
    // The number gives the place: 5 gives x = 100 and height 10. A room is 12 long, so steps of 20
    // keep them clear of each other. If the kind is gone from this model, nothing is placed,
    // though the number is used up.
    const int number = ++deeds;
    if (const auto* type = d.find<ElementGroupType>(kind))
      type->placeGroupAtLocation(XYZ(20.0 * number, 50, 10 * (number % 4)));
  }

  template<class E> static std::vector<const E*> allOf(const ADocument& d) {
    std::vector<const E*> all;
    d.each<E>([&](const E& e) { all.push_back(&e); });
    return all;
  }
  // What somebody does. Empty: there is nothing to which he could do it.
  std::string act(ADocument& d, std::mt19937& random) {
    // The list must not be empty, else the remainder divides by zero; the cases that choose
    // something check this first.
    const auto any = [&](const auto& all) { return all[random() % all.size()]; };
    const auto rooms = allOf<ElementGroup>(d);
    const auto walls = allOf<VWall>(d);
    const auto doors = allOf<FamilyInstance>(d);
    // deeds counts on over all three people, so doors set in different copies get different
    // places: deed 7 gives 1.07, deed 8 gives 1.08.
    const double along = 1 + 0.01 * ++deeds;
    switch (random() % 8) {
      case 0:
        return place(d), "places a room";
      case 1:
        if (rooms.size() < 2) return "";
        d.remove({any(rooms)->id()});
        return "deletes a room";
      case 2:
        if (rooms.empty()) return "";
        ElementTransformUtils::moveElements(d, std::vector{any(rooms)->id()}, XYZ(0, 0.1 * deeds, 0));
        return "moves a room";
      case 3:
      case 4: {
        if (walls.empty()) return "";
        const auto made = d.add<FamilyInstance>();
        made->hostId = any(walls)->id();
        made->along = along;
        return "adds a door";
      }
      case 5:
        if (doors.empty()) return "";
        d.edit(*any(doors))->along = along;
        return "moves a door";
      case 6:
        if (doors.empty()) return "";
        d.remove({any(doors)->id()});
        return "deletes a door";
      default:
        if (walls.size() < 2) return "";
        d.remove({any(walls)->id()});
        return "deletes a wall";
    }
  }

  // Empty if nothing is found, else the last fault, as later ones replace earlier ones.
  static std::string findFault(const ADocument& d) {
    std::map<std::pair<ElementId, long>, ElementId> places;
    std::string fault;
    for (const FamilyInstance* door : allOf<FamilyInstance>(d)) {
      const std::string name = "door " + door->id().ToString();
      if (!d.find<VWall>(door->hostId)) fault = name + " has no wall";
      // Rounded to 0.0001, so that tiny differences do not hide a shared place: 1.07 becomes
      // 10700. try_emplace keeps the first door in the map, so the message can name both.
      const auto [there, isFree] = places.try_emplace({door->hostId, std::lround(door->along * 1e4)}, door->id());
      if (!isFree) fault = name + " stands where " + there->second.ToString() + " does";
    }
    std::map<std::array<long, 5>, ElementId> lines;
    for (const VWall* wall : allOf<VWall>(d)) {
      const geo::Vec a = wall->axis->from(), b = wall->axis->to();
      // Both ends in plan and the height of the first, so that walls one above the other on two
      // storeys are not taken for one.
      const auto [there, isFree] = lines.try_emplace(
          {std::lround(a.x * 1e4), std::lround(a.y * 1e4), std::lround(b.x * 1e4), std::lround(b.y * 1e4),
           std::lround(a.z * 1e4)},
          wall->id());
      if (!isFree) fault = "wall " + wall->id().ToString() + " stands where " + there->second.ToString() + " does";
    }
    std::map<ElementId, std::pair<ElementId, std::string>> kinds;
    for (const ElementGroup* group : allOf<ElementGroup>(d)) {
      std::set<std::string> members;
      // Takes points back into the group's own coordinates, where rooms of a kind agree wherever
      // they stand.
      const geo::Trf back = *group->getTrf().inverse();
      const auto add = [&](char what, geo::Vec p) {
        // A wall that starts at (12, 0) in these coordinates becomes "w12000,0 ". The set sorts
        // the entries, so the order of the members does not matter. Height is left out; for walls
        // the level is checked instead.
        members.insert(what + std::to_string(std::lround(p.x * 1e3)) + "," + std::to_string(std::lround(p.y * 1e3)) +
                       " ");
      };
      for (const ElementId id : group->getMemberIds()) {
        if (const auto* wall = d.find<VWall>(id)) {
          add('w', back.point(wall->axis->from()));
          const Level* level = d.find<Level>(wall->levelId);
          if (!level || std::abs(level->elevation - wall->axis->from().z) > 0.01)
            fault = "wall " + id.ToString() + " is on another level";
        }
        const auto* door = d.find<FamilyInstance>(id);
        // along counts from the start of the wall's axis. A door without a wall adds nothing here,
        // as the first loop has reported it.
        if (const auto* host = door ? d.find<VWall>(door->hostId) : nullptr)
          add('d', back.point(host->axis->at(host->axis->start() + door->along).point));
      }
      std::string all;
      for (const std::string& member : members) all += member;
      const auto [known, isNew] = kinds.try_emplace(group->typeId, group->id(), all);
      if (!isNew && known->second.second != all)
        fault = "room " + group->id().ToString() + " has " + all + ", and " + known->second.first.ToString() + " " +
                known->second.second;
    }
    return fault;
  }

  void play(unsigned seed, int steps) {
    std::mt19937 random(seed);
    begin(2 + int(random() % 4));
    std::string history;
    for (int i = 0; i < steps && !HasFailure(); ++i) {
      const std::size_t who = random() % 3;
      std::string done;
      as(kUsers[who]);
      Transaction t(*models[who], "change");
      t.start();
      try {
        done = act(*models[who], random);
      } catch (const ApplicationException& x) { done = x.what(); }
      // Also after an exception: the transaction is still to be committed, and the message stands
      // in the history in place of the deed.
      ASSERT_EQ(t.commit(), TransactionStatus::Committed) << history << done;
      history += std::string(kUsers[who]) + " " + done + "\n";
      // Ends the play without a failure. So whoever synchronises in the next line had no fault
      // just before, and one found there came with the exchange.
      if (findFault(*models[who]) != "") return;  // he has done it alone
      if (random() % 4 == 0) history += std::string(kUsers[who]) + " synchronises\n", bringTogether(who);
    }
    // The seed says who begins: 4 gives Ben, Cleo, Anna. After the first round the central model
    // has had everybody's work, and the second hands it to all; the third takes in what these
    // exchanges have themselves changed.
    for (int round = 0; round < 3 && !HasFailure(); ++round)
      for (std::size_t who = 0; who < 3 && !HasFailure(); ++who) {
        history += std::string(kUsers[(who + seed) % 3]) + " synchronises\n";
        bringTogether((who + seed) % 3);
      }
    if (!HasFailure()) {
      EXPECT_EQ(sharedPart(*models[0]), sharedPart(*models[1]));
      EXPECT_EQ(sharedPart(*models[0]), sharedPart(*models[2]));
    }
    // Both numbers can be given back as SEED and STEPS to repeat the play.
    if (HasFailure()) std::cerr << "SEED=" << seed << " STEPS=" << steps << "\n" << history;
  }
};

// Whoever begins, and whoever gives first.
TEST_F(LikeRooms, KeepWhatBothHaveDone) {
  begin(4);
  using Deed = std::function<void(ADocument&)>;
  const auto wallOf = [&](ADocument& d, int number) {  // of the first room
    const auto* room = allOf<ElementGroup>(d)[0];
    std::vector<ElementId> walls;
    for (const ElementId id : room->getMemberIds())
      if (d.find<VWall>(id)) walls.push_back(id);
    return walls[std::size_t(number)];
  };
  const auto add = [&](int wall) {
    // wall is copied, since the parameter is gone by the time the deed is done; what is taken by
    // reference lives as long as the test.
    return [&, wall](ADocument& d) {
      const ElementId host = wallOf(d, wall);
      const auto made = d.add<FamilyInstance>();
      made->hostId = host;
      made->along = 1 + 0.01 * ++deeds;
    };
  };
  const auto doorOf = [&](ADocument& d) -> const FamilyInstance& { return *allOf<FamilyInstance>(d)[0]; };
  const Deed moveDoor = [&](ADocument&d) { d.edit(doorOf(d))->along = 1 + 0.01 * ++deeds; },
             deleteDoor = [&](ADocument&d) { d.remove({doorOf(d).id()}); },
             deleteWall = [&](ADocument&d) { d.remove({wallOf(d, 2)}); }, placeRoom = [&](ADocument&d) { place(d); },
             moveRoom = [&](ADocument&d) {
               ElementTransformUtils::moveElements(d, std::vector{allOf<ElementGroup>(d)[1]->id()}, XYZ(0, 3, 0));
             };
  const struct {
    const char* name;
    Deed one, other;
    // A door that Anna moves first stays (0), but not if Ben has deleted it before (-1). Her new
    // door in the wall that Ben deletes counts 1 both ways, so the wall must stay with it.
    int doors, doorsWhenTheOtherBegins;  // more or less, in each room
  } cases[]{
      {"moves a door, deletes it", moveDoor, deleteDoor, 0, -1},
      {"a door in a wall that goes", add(2), deleteWall, 1, 1},
      {"places a room, deletes a door", placeRoom, deleteDoor, -1, -1},
      {"each draws a door", add(0), add(0), 2, 2},
      {"moves a room, deletes a door", moveRoom, deleteDoor, -1, -1},
  };
  for (const auto& c : cases)
    for (const int order : {0, 1, 2, 3}) {
      SCOPED_TRACE(std::string(c.name) + ", " + std::to_string(order));
      const auto doors = [&](ADocument& d) { return int(allOf<FamilyInstance>(d).size()); };
      const auto rooms = [&](ADocument& d) { return int(allOf<ElementGroup>(d).size()); };
      change(*anna, [&] { add(0)(*anna); });  // so there is always one
      for (ADocument* d : {anna, ben, anna}) sync(*d);
      // Rooms are alike, so this leaves no remainder: 4 rooms with 8 doors have 2 each. If then a
      // room is placed and a door deleted, 5 rooms must have 5 * (2 - 1) = 5 doors.
      const int before = doors(*anna) / rooms(*anna);
      // Order 1: Ben changes first, but Anna synchronises first. Order 2 is the reverse; in 0 Anna
      // is first in both, in 3 Ben.
      const bool otherBegins = order & 1, otherGives = order & 2;
      if (otherBegins) change(*ben, [&] { c.other(*ben); });
      change(*anna, [&] { c.one(*anna); });
      if (!otherBegins) change(*ben, [&] { c.other(*ben); });
      // The first two give in the order to be tried; the other three carry the result to both
      // copies.
      for (ADocument* d : {otherGives ? ben : anna, otherGives ? anna : ben, anna, ben, anna}) sync(*d);
      for (ADocument* d : {anna, ben}) {
        EXPECT_EQ(findFault(*d), "");
        EXPECT_EQ(doors(*d), rooms(*d) * (before + (otherBegins ? c.doorsWhenTheOtherBegins : c.doors)));
      }
      EXPECT_EQ(sharedPart(*anna), sharedPart(*ben));
    }
}

// Ben was first to say on which storey it is placed; what he has said is not what Anna has, who owns it meanwhile.
TEST_F(LikeRooms, OfTypicalStoreysStandOnTheirOwnLevels) {
  begin(1);
  for (ADocument* d : {anna, ben})
    change(*d, [&] {
      // Anna's room goes to the storey at 10, Ben's to that at 20. With the first room at 0, each
      // of three levels must end up with four walls.
      const XYZ storey(0, d == anna ? 50 : 100, d == anna ? 10 : 20);
      d->at<ElementGroupType>(kind).placeGroupAtLocation(allOf<ElementGroup>(*d)[0]->origin + storey);
    });
  for (ADocument* d : {ben, anna, ben, anna}) sync(*d);
  for (ADocument* d : {anna, ben}) {
    EXPECT_EQ(findFault(*d), "");
    std::map<double, int> walls;
    for (const VWall* wall : allOf<VWall>(*d)) ++walls[d->at<Level>(wall->levelId).elevation];
    EXPECT_EQ(walls, (std::map<double, int>{{0, 4}, {10, 4}, {20, 4}}));
  }
  EXPECT_EQ(sharedPart(*anna), sharedPart(*ben));
}

class LikeRoomsOfMany : public LikeRooms, public testing::WithParamInterface<int> {};
TEST_P(LikeRoomsOfMany, StayAlikeWhateverThreePeopleDo) {
  // Without STEPS the number still hangs on the parameter: 0, 1, 2 give 3, 6, 9 steps. To repeat a
  // play exactly, give both.
  const char *seed = std::getenv("SEED"), *steps = std::getenv("STEPS");
  play(seed ? unsigned(std::atoi(seed)) : unsigned(GetParam()), steps ? std::atoi(steps) : 3 + GetParam() % 3 * 3);
}
INSTANTIATE_TEST_SUITE_P(Seed, LikeRoomsOfMany, testing::Range(0, Vantrel::rounds(30)));
