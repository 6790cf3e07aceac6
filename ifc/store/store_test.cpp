/*
 * Tests how a store numbers its instances, in which order it lists and walks them, and what memory
 * they take. All but one of the tests build their model through the factory; that one reads it
 * from text. The order of use, which written takes from inOrder, is checked apart from the walk by
 * GetNext and GetPrev, since reading an attribute changes the first and must leave the second
 * alone.
 */
#include "ifc/store/store.h"
#include <gtest/gtest.h>
#include <unistd.h>
#include <atomic>
#include <fstream>
#include <thread>
#include "ifc/create.h"
#include "ifc/test_model.h"

namespace {

using Numbers = std::vector<std::uint32_t>;

Numbers written(IfcInstanceFactory& file) {
  Numbers n;
  for (const ifc::Instance* i : ifc::storeOf(file).inOrder()) n.push_back(i->number);
  return n;
}

// New numbers go down from the lowest: after 10, 11 and 20 come 9 and 8. Once 1 is taken they go
// on above the highest, so 5 is followed by 4 to 1 and then 6, and the gap between 1 and 7 stays
// open.
TEST(Numbers, GrowDownwardsWhileThereIsRoom) {
  struct {
    Numbers read, next;
  } cases[] = {{{}, {1, 2, 3}}, {{10, 11, 20}, {9, 8}}, {{5}, {4, 3, 2, 1, 6}}, {{1, 7}, {8, 9}}};
  for (const auto& c : cases) {
    IfcInstanceFactory file;
    for (const std::uint32_t n : c.read) ifc::storeOf(file).add(n, ifc::findEntity("IFCVERTEX"), {});
    for (const std::uint32_t n : c.next) EXPECT_EQ(file.CreateIfcVertex().GetInstanceNumber(), n);
  }
}

TEST(Numbers, OfMissingInstancesAreTaken) {
  IfcInstanceFactory file;
  ifc::storeOf(file).add(1, ifc::findEntity("IFCVERTEX"), {});
  ifc::storeOf(file).missing(5);
  // 1 is taken, so the number comes from above the highest, and the 5 given to missing counts
  // there: 6, not 2.
  EXPECT_EQ(file.CreateIfcVertex().GetInstanceNumber(), 6u);
}

TEST(Numbers, AreGivenAfreshWhenTheyRunOut) {
  IfcInstanceFactory file;
  const auto vertex = ifc::findEntity("IFCVERTEX");
  const ifc::Instance &first = ifc::storeOf(file).add(1, vertex, {}),
                      &last = ifc::storeOf(file).add(UINT32_MAX, vertex, {}), &missing = ifc::storeOf(file).missing(9);
  const ifc::Quiet quiet;
  // With 1 and UINT32_MAX both in use there is no room at either end, so the instances that are
  // there get 1 to 3 and the new one 4. The references taken before still hold; only the numbers
  // in them change.
  EXPECT_EQ(file.CreateIfcVertex().GetInstanceNumber(), 4u);
  EXPECT_EQ(quiet.sink.GetMessages(), std::vector<std::string>{"          5: Reorganizing instance numbers"});
  EXPECT_EQ(last.number, 1u);
  EXPECT_EQ(first.number, 2u);
  EXPECT_EQ(missing.number, 3u);
}

TEST(Numbers, FindTheirInstances) {
  IfcInstanceFactory file;
  const auto vertex = ifc::findEntity("IFCVERTEX");
  EXPECT_EQ(file.FindInstanceByNumber(1), nullptr);
  const ifc::Instance &low = ifc::storeOf(file).add(2, vertex, {}),
                      &high = ifc::storeOf(file).add(UINT32_MAX, vertex, {});
  ifc::storeOf(file).missing(7);
  EXPECT_EQ(file.FindInstanceByNumber(2), &low);
  EXPECT_EQ(file.FindInstanceByNumber(UINT32_MAX), &high);
  // The number is taken, yet it leads to no instance for the program.
  EXPECT_EQ(file.FindInstanceByNumber(7), nullptr);
  const auto added = file.CreateIfcVertex();
  EXPECT_EQ(file.FindInstanceByNumber(1), added.GetInstance());
  const ifc::Quiet quiet;
  // Lookups have to follow the new numbers: low goes from 2 to 3, and UINT32_MAX no longer leads
  // to high.
  file.Renumber();
  EXPECT_EQ(file.FindInstanceByNumber(3), &low);
  EXPECT_EQ(file.FindInstanceByNumber(UINT32_MAX), nullptr);
}

TEST(Numbers, AreLookedUpBySeveralThreads) {
  std::string records;
  for (int n = 1; n <= 100'000; ++n) records.append("#").append(std::to_string(n)).append("=IFCVERTEX();\n");
  ifc::Model m(records);
  std::atomic<int> found = 0;
  std::vector<std::thread> threads;
  for (int t = 0; t < 4; ++t)
    threads.emplace_back([&] {
      // Each of the 4 threads looks up all 100,000 numbers, so a single wrong answer leaves the
      // sum below 400,000.
      for (const ifc::Instance* i : m.store.order()) found += m.store.find(i->number) == i;
    });
  for (std::thread& t : threads) t.join();
  EXPECT_EQ(found, 400'000);
}

TEST(Order, IsThatOfUseInAFileThatWasBuilt) {
  IfcInstanceFactory file;
  const auto role = [&] { return file.CreateIfcActorRole(IfcRoleEnum::ARCHITECT, {}, {}); };
  const auto first = role();
  role();
  role();
  // This use puts 1 behind 2 and 3, while the walk below still begins with it.
  first.GetRole();
  EXPECT_EQ(written(file), (Numbers{2, 3, 1}));
  Numbers walked;
  for (IfcInstance* i = file.GetFirstInstance(); i; i = i->GetNext()) {
    walked.push_back(i->GetNumber());
    IfcActorRole_Hnd(i).GetRole();  // does not disturb the walk
  }
  EXPECT_EQ(walked, (Numbers{1, 2, 3}));
  EXPECT_EQ(file.GetLastInstance()->GetPrev()->GetNumber(), 2u);
  EXPECT_EQ(file.GetFirstInstance()->GetPrev(), nullptr);

  file.SuspendLruOrder();
  ifc::storeOf(file).stopOrdering();  // as reading does
  file.RestoreLruOrder();
  // With the ordering stopped a use moves nothing; otherwise 1 would go to the end again and leave
  // 2, 3, 1.
  IfcActorRole_Hnd(file.GetFirstInstance()).GetRole();
  EXPECT_EQ(written(file), (Numbers{1, 2, 3}));
  file.Reset();
  EXPECT_EQ(file.GetFirstInstance(), nullptr);
}

TEST(Order, OfTwoModelsIsWalkedSideBySide) {  // however both were used: what was given back is room for others
  constexpr std::uint32_t many = 100'000;
  IfcInstanceFactory files[2];
  for (std::uint32_t n = 1; n <= many; ++n)
    for (IfcInstanceFactory& file : files) {
      const auto role = file.CreateIfcActorRole(IfcRoleEnum::ARCHITECT, {}, "a text of some length, and more");
      // Two in three lose their text again while the others keep theirs, and the first instance is
      // used at every step. Neither may show in the walks, one from the front and one from the
      // back.
      if (n % 3) role.SetDescription({});
      IfcActorRole_Hnd(file.GetFirstInstance()).GetRole();
    }
  IfcInstance *left = files[0].GetFirstInstance(), *right = files[1].GetLastInstance();
  for (std::uint32_t n = 0; n < many; ++n, left = left->GetNext(), right = right->GetPrev()) {
    ASSERT_EQ(left, ifc::storeOf(files[0]).order()[n]);
    ASSERT_EQ(right, ifc::storeOf(files[1]).order()[many - 1 - n]);
  }
  EXPECT_EQ(left, nullptr);
  EXPECT_EQ(right, nullptr);
}

TEST(Order, OutlastsFourBillionUses) {
  struct : IfcInstanceFactory {
    // One below the largest stamp, so the three uses that follow cannot all have a higher one.
    // Still 3, unused since, must come first, then 1, and 2 as the last one used.
    void age() { lastStamp_ = UINT32_MAX - 1; }
  } file;
  const auto role = [&] { return file.CreateIfcActorRole(IfcRoleEnum::ARCHITECT, {}, {}); };
  const auto first = role(), second = role();
  role();
  file.age();
  second.GetRole();
  first.GetRole();
  second.GetRole();
  EXPECT_EQ(written(file), (Numbers{3, 1, 2}));
}

extern "C" [[gnu::weak]] void __asan_init();  // there in a sanitized program only

TEST(Store, ListsThatGrowLeaveNothingBehind) {
  // A weak function that nobody defines has a null address.
  if (__asan_init) GTEST_SKIP() << "it keeps what was given back";
  const auto used = [] {
    long all = 0, resident = 0;
    // The second number there is the resident memory in pages, hence the multiplication.
    std::ifstream("/proc/self/statm") >> all >> resident;
    return resident * ::sysconf(_SC_PAGESIZE);
  };
  IfcInstanceFactory file;
  const auto point = file.CreateIfcCartesianPoint({1.0});
  const auto line = file.CreateIfcPolyline({point});
  const long before = used();
  // Lists of 2 to 5000 points have 12.5 million elements together, so the limit below holds only
  // if replaced lists make room for later ones.
  for (int n = 2; n <= 5000; ++n) {
    auto points = line.GetPoints();
    points.Add(point);
    line.SetPoints(points);
  }
  EXPECT_EQ(line.GetPoints().GetCount(), 5000u);
  EXPECT_LT(used() - before, 20'000'000);  // all lists together had 100 million
}

TEST(Store, SizesFollowChanges) {
  IfcInstanceFactory file;
  const auto role = file.CreateIfcActorRole(IfcRoleEnum::MANUFACTURER, {}, {});
  EXPECT_EQ(role.GetInstance()->GetMemSize(), 32u);
  role.SetDescription("abc");
  // The 32 before were the entity's block alone; the text adds its 3 bytes and 2 more.
  EXPECT_EQ(role.GetInstance()->GetMemSize(), 37u);
}

}  // namespace
