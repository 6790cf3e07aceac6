// Any change, in any storey: what is changed afterwards is as if it had been drawn so. See
// interface/testing/toldHouse.h
#include "interface/testing/toldHouse.h"
#include "runtime/rounds.h"

using namespace Vantrel::Tarsil;
using Vantrel::rounds;

struct ToldHouses : TestModel {};

// SEED=n begins with another house, ROUNDS=n tries n times as many.
TEST_F(ToldHouses, AreChangedAsIfTheyHadBeenDrawnSo) {
  const unsigned first = std::getenv("SEED") ? unsigned(std::atoi(std::getenv("SEED"))) : 1;
  for (unsigned seed = first; seed < first + unsigned(rounds(20)); ++seed) {
    std::mt19937 random(seed);
    HouseNumbers numbers;
    numbers.set("high facades", 0, random() % 2);
    const HouseStory story = HouseStory::any(random, numbers, 6, {"front", "foot", "thick partition"});
    if (story.wrong(application).empty()) continue;
    const HouseStory shortest = story.shortened(application);
    FAIL() << "SEED=" << seed << "\n" << shortest.text() << shortest.wrong(application);
  }
}
