// Where memory ends: each request for some fails in turn. Whatever was not done has then changed nothing.
#include <gtest/gtest.h>
#include <sys/mman.h>
#include <sys/syscall.h>
#include <unistd.h>
#include <atomic>
#include <cerrno>
#include <cstdlib>
#include <fstream>
#include <functional>
#include "ifc/file.h"
#include "ifc/test_model.h"

namespace {

std::atomic<long> requestsLeft = 0;  // 0: none fails
// Answers true just for the request that brings the count to 0. With 3, two requests succeed, the
// third fails, and later ones succeed again.
bool fails() { return requestsLeft > 0 && --requestsLeft == 0; }

}  // namespace

void* operator new(std::size_t bytes) {
  // malloc may answer null for 0 bytes, which would pass for a failure.
  void* const block = fails() ? nullptr : std::malloc(bytes ? bytes : 1);
  if (!block) throw std::bad_alloc();
  return block;
}
void operator delete(void* block) noexcept { std::free(block); }
void operator delete(void* block, std::size_t) noexcept { std::free(block); }

// Takes the place of the library's mmap, so that mappings such as those of Memory::map count as
// requests too. It fails as the system would.
extern "C" void* mmap(void* at, std::size_t bytes, int rights, int flags, int file, off_t from) noexcept {
  if (fails()) {
    errno = ENOMEM;
    return MAP_FAILED;
  }
  // Calling mmap here would come back to this function. On an error syscall sets errno and answers
  // -1, which is MAP_FAILED.
  return reinterpret_cast<void*>(::syscall(SYS_mmap, at, bytes, rights, flags, file, from));
}

using namespace ifc;

namespace {

enum Outcome { Done, Failed, DoneAtOnce };  // the last: there were fewer requests

// Runs the work with one request refused, the one that failing counts to. Only bad_alloc is
// caught; anything else reaches the test.
Outcome doWith(long failing, const std::function<void()>& work) {
  requestsLeft = failing;
  Outcome outcome = Done;
  try {
    work();
  } catch (const std::bad_alloc&) { outcome = Failed; }
  // Setting 0 lets the checks that follow have their memory. What was left tells whether the
  // refusal ever came: work with 5 requests leaves 1 when the sixth should fail.
  return requestsLeft.exchange(0) > 0 ? DoneAtOnce : outcome;
}

// All that a model says of its instances, and who refers to them.
std::string contents(IfcFile& file) {
  std::string all;
  Writer writer([&](const char* s, std::size_t n) { all.append(s, n); });
  for (Instance* i : storeOf(file).order()) {
    if (i->entity != noEntity) writer.record(*i);
    writer.flush();
    for (std::uint32_t relation = 0; relation < std::size(relations); ++relation)
      storeOf(file).eachReferrer(*i, relation, [&](const Instance& from) { all.append(show(from.number)) += ' '; });
  }
  // With the free number, a failed creation that used up a number shows as well.
  return all.append(show(file.GetFreeNumber()));
}

struct WhereMemoryEnds : testing::Test {
  ~WhereMemoryEnds() override { ::unlink(path.c_str()); }
  const std::string path = testing::TempDir() + "ifc_failing_" + std::to_string(::getpid());
  Quiet quiet;
};

TEST_F(WhereMemoryEnds, ReadingLeavesAllOrNothing) {
  std::string records;
  for (int n = 1; n <= 4000; n += 2)
    records.append("#")
        .append(show(n))
        .append("=IFCVERTEXPOINT(#")
        .append(show(n + 1))
        .append(");\n#")
        .append(show(n + 1))
        .append("=IFCCARTESIANPOINT((1.,")
        .append(show(n))
        .append(".));\n");
  // No record has #1000000000, so reading also has to make a placeholder.
  records += "#4001=IFCORGANIZATION($,'\\X2\\4E2D\\X0\\',$,$,$);\n#4002=IFCVERTEXPOINT(#1000000000);\n";
  std::ofstream(path) << exchange(records);
  for (const std::uint64_t limit : {0, 1}) {
    // The same object is read into again and again, so a failed reading must also leave it usable
    // for the next.
    IfcFile whole(nullptr, limit, limit), file(nullptr, limit, limit);
    whole.ReadFileData(path.c_str());
    const std::string expected = contents(whole);
    Outcome outcome = Done;
    // Each request up to the 100th is tried, then 102, 104 and so on in growing steps, which keeps
    // the loop short.
    for (long n = 1; outcome != DoneAtOnce; n += 1 + n / 100) {
      outcome = doWith(n, [&] { file.ReadFileData(path.c_str()); });
      // After a failure an empty file is right too. One with instances must have them all.
      const bool isThere = outcome != Failed || file.GetCount();
      ASSERT_EQ(isThere ? contents(file) : expected, expected) << n;
    }
  }
}

TEST_F(WhereMemoryEnds, ChangesAreMadeOrNot) {
  struct Built {
    explicit Built(std::uint64_t limit) : file(nullptr, limit, limit) {
      file.SuspendLruOrder();
      for (int n = 0; n < 100; ++n) {
        // The first wall is in all 200 sets, each later one in two.
        walls.push_back(file.CreateIfcWall("2O2Fr$t4X7Zf8NOew3FNr2", {}, "wall", {}, {}, {}, {}, {}));
        for (int both = 0; both < 2; ++both)
          sets.push_back(file.CreateIfcRelDefinesByType({}, {}, "set", {}, {walls[0], walls.back()}, {}));
      }
      storeOf(file).pageOut();
    }
    IfcFile file;
    std::vector<IfcWall_Hnd> walls;
    std::vector<IfcRelDefinesByType_Hnd> sets;
  };
  const std::function<void(Built&)> works[] = {
      [](Built& b) { b.walls[3].GetName().GetText(); },
      [](Built& b) { b.walls[3].SetName("another name, which is longer than the one before"); },
      [](Built& b) {
        // Set 9 was made with walls 0 and 4: both stay, and 3, 5 and 6 are new to it.
        b.sets[9].SetRelatedObjects({b.walls[3], b.walls[4], b.walls[5], b.walls[6], b.walls[0]});
      },
      [](Built& b) { b.sets[150].SetRelatedObjects({}); },  // the first wall knows too many to search
      [](Built& b) {
        b.file.CreateIfcRelDefinesByType("2O2Fr$t4X7Zf8NOew3FNr2", {}, "n", {}, {b.walls[0], b.walls[1]}, {});
      },
      [](Built& b) { b.file.CreateIfcPropertySingleValue("name", "text", IfcLabel("value"), {}); },
      [](Built& b) { b.file.FindInstanceByNumber(7); },
      [](Built& b) { b.file.CheckAllInstances(); },
      [&](Built& b) { b.file.WriteFileData(path.c_str(), 0, {}, {}); },
  };
  for (const std::uint64_t limit : {0, 1})
    for (const auto& work : works) {
      Built whole(limit);
      const std::string before = contents(whole.file);
      work(whole);
      const std::string after = contents(whole.file);
      Outcome outcome = Done;
      for (long n = 1; outcome != DoneAtOnce; n += 1 + n / 50) {
        Built built(limit);
        outcome = doWith(n, [&] { work(built); });
        ASSERT_EQ(contents(built.file), outcome == Failed ? before : after) << &work - works << " at " << n;
        // Now nothing fails: the same work must succeed on what the failure left, and once more
        // after paging out.
        work(built);
        storeOf(built.file).pageOut();
        work(built);
        // Works that change the model are not compared again, as a creation run three times leaves
        // more than one run.
        ASSERT_EQ(before == after ? contents(built.file) : after, after) << &work - works << " at " << n;
      }
    }
}

TEST_F(WhereMemoryEnds, WhatHasNoRoomToLeaveStays) {
  Outcome outcome = Done;
  for (long n = 1; outcome != DoneAtOnce; n += 1 + n / 20) {
    IfcFile file(nullptr, 1, 1);
    std::vector<IfcCartesianPoint_Hnd> points;
    while (points.size() < 2083) points.push_back(file.CreateIfcCartesianPoint({double(points.size()), 0.5, 1.5}));
    outcome = doWith(n, [&] { file.CreateIfcCartesianPoint({2083.0, 0.5, 1.5}); });  // one too many
    ASSERT_EQ(file.GetCount(), outcome == Failed ? 2083u : 2084u);
    while (points.size() < 5000) points.push_back(file.CreateIfcCartesianPoint({double(points.size()), 0.5, 1.5}));
    for (std::size_t i = 0; i < points.size(); ++i) ASSERT_EQ(points[i].GetCoordinates()[0].GetValue(), double(i));
    // A failure must not end the leaving for good: nearly 3000 points later, the limit still has
    // to hold.
    EXPECT_LE(storeOf(file).present(), 300'000u);
  }
}

}  // namespace
