/*
 * Puts the memory of elements under load through Element's own operators, without making any
 * elements. One test checks that places stay apart, the other that the heap gets its memory back.
 * Sizes must be passed back as they were asked for, since they select the list of blocks.
 */
#include <malloc.h>
#include <random>
#include "engine/testing/testModel.h"
#include "foundation/sanitized.h"

using namespace Vantrel::Engine;

// More than a block holds, of two sizes, coming and going in any order: nobody gets a place that another one has.
TEST(ElementMemory, NoTwoElementsShareAPlace) {
  struct Place {
    std::size_t size;
    int number;
    int* memory;
  };
  constexpr std::size_t sizes[]{216, 424};
  std::mt19937 random(7);
  std::vector<Place> places;
  const auto make = [&] {
    const std::size_t size = sizes[random() % 2];
    const int number = int(random());
    auto* memory = static_cast<int*>(Element::operator new(size));
    std::fill_n(memory, size / sizeof(int), number);
    places.push_back({size, number, memory});
  };
  const auto remove = [&] {
    std::swap(places[random() % places.size()], places.back());
    const auto [size, number, memory] = places.back();
    places.pop_back();
    // Had two places overlapped, the later number would have been written over this one.
    EXPECT_EQ(std::size_t(std::count(memory, memory + size / sizeof(int), number)), size / sizeof(int));
    Element::operator delete(memory, size);
  };
  for (int round = 0; round < 3; ++round) {
    for (int i = 0; i < 20'000; ++i) make();
    // Each turn leaves one place fewer, so 20,000 turns empty what the first loop filled, and
    // remove never meets an empty list.
    for (int i = 0; i < 20'000; ++i) remove(), make(), remove();
  }
  EXPECT_TRUE(places.empty());
}

TEST(ElementMemory, ALargeModelGivesItBack) {
  if (Vantrel::kIsSanitized) GTEST_SKIP() << "each element has memory of its own";
  constexpr std::size_t kSize = 424, kCount = 200'000;
  const auto used = [] { return mallinfo2().uordblks; };
  std::vector<void*> elements(kCount);
  const std::size_t before = used();
  for (void*& e : elements) e = Element::operator new(kSize);
  EXPECT_GT(used(), before + kCount * kSize);
  for (void* e : elements) Element::operator delete(e, kSize);
  EXPECT_LT(used(), before + kCount * kSize / 10);
}
