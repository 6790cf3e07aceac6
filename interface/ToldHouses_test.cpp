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
    numbers.set("drawn as", 0, random() % 3);
    const bool isInGroups = numbers.drawnAs() == DrawnAs::Groups, isHigh = !isInGroups && random() % 2;
    numbers.set("high facades", 0, isHigh);
    // Known faults, which would hide all others: beams in groups go up with the levels of other places, and partitions
    // upstairs stay when a facade through all storeys goes.
    if (isInGroups) numbers.set("frame", 0, 0);
    const std::set<std::string> without = isHigh ? std::set<std::string>{"front"} : std::set<std::string>();
    const HouseStory story = HouseStory::any(random, numbers, 6, without);
    if (story.wrong(application).empty()) continue;
    const HouseStory shortest = story.shortened(application);
    FAIL() << "SEED=" << seed << "\n" << shortest.text() << shortest.wrong(application);
  }
}
