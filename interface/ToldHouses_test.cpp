// Any change, in any storey: what is changed afterwards is as if it had been drawn so. See
// interface/testing/toldHouse.h
#include "interface/testing/toldHouse.h"
#include "runtime/rounds.h"

using namespace Vantrel::Tarsil;
using Vantrel::rounds;

// SEED=n begins with another house, ROUNDS=n tries n times as many. WORD=shared,front: each has these.
struct ToldHouses : TestModel, testing::WithParamInterface<DrawnAs> {
  void tell(int houses, int changes, bool comesBack) {
    const unsigned first = std::getenv("SEED") ? unsigned(std::atoi(std::getenv("SEED"))) : 1;
    for (unsigned seed = first; seed < first + unsigned(rounds(houses)); ++seed) {
      std::mt19937 random(seed);
      const HouseStory story = HouseStory::any(random, GetParam(), changes, comesBack);
      if (story.wrong(application).empty()) continue;
      const HouseStory shortest = story.shortened(application);
      ADD_FAILURE() << "SEED=" << seed << "\n" << shortest.text() << shortest.wrong(application);
    }
  }
};

TEST_P(ToldHouses, AreChangedAsIfTheyHadBeenDrawnSo) { tell(5, 6, false); }
TEST_P(ToldHouses, LieAsBeforeWhenTheyAreChangedBack) { tell(5, 10, true); }
// Not yet in a row: what is repeated so belongs to the first level everywhere.
static std::string nameOf(const testing::TestParamInfo<DrawnAs>& way) {
  return std::array{"Storeys", "Copies", "Groups", "Row"}[std::size_t(way.param)];
}
INSTANTIATE_TEST_SUITE_P(Any, ToldHouses, testing::Values(DrawnAs::Storeys, DrawnAs::Copies, DrawnAs::Groups), nameOf);

// A storey with glass becomes lower, and loses a line of it.
struct ToldHouse : TestModel {};
TEST_F(ToldHouse, KeepsTheGlassOfOtherStoreysForAColleague) {
  HouseStory story;
  story.first.set("drawn as", 0, double(DrawnAs::Groups));
  for (const char* word : {"bay", "shared"}) story.first.set(word, 0, 1);
  story.first.set("height", 0, 17);
  story.changes.push_back({"height", 3, 11.5});
  EXPECT_EQ(story.wrong(application), "");
}

// Neither end of their row lies at a face of a round column, so a square one takes none along.
TEST_F(ToldHouse, KeepsTheBarsOfARoundColumnThatBecomesSquare) {
  HouseStory story;
  for (const char* word : {"frame", "bars"}) story.first.set(word, 0, 1);
  story.first.set("column", 0, 2);
  story.changes.push_back({"column", 2, 1});
  EXPECT_EQ(story.wrong(application), "");
}

// A line between them ends at the face of a facade, which is thick above and below.
TEST_F(ToldHouse, KeepsItsRoomsApartWhenFacadesOfAStoreyBecomeThinner) {
  HouseStory story;
  for (const char* word : {"rooms", "room line"}) story.first.set(word, 0, 1);
  for (const int storey : {1, 2})
    for (const double isThin : {1, 0}) story.changes.push_back({"thin facades", storey, isThin});
  EXPECT_EQ(story.wrong(application), "");
}
