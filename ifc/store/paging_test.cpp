/*
 * Checks that a model whose values move to a scratch file between uses behaves like one that stays
 * in memory. The tests fill an IfcFile with small limits, force the values out with pageOut() or
 * let the upper limit do it, and then compare sizes, flag bytes, record bytes and messages. Later
 * ones damage, lock, abandon or fill up the scratch file. Paged gives each test a fresh folder, in
 * which scratch and given are the paths the tests work with. Many numbers are exact, so a change
 * to the memory layout or to the record format shows up here.
 */
#include "ifc/store/paging.h"
#include <fcntl.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/file.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>
#include <filesystem>
#include <fstream>
#include <random>
#include <sstream>
#include "ifc/file.h"
#include "ifc/test_model.h"

using namespace ifc;

namespace {

std::string contents(const std::string& path) {
  std::ostringstream all;
  all << std::ifstream(path).rdbuf();
  return all.str();
}

// The process number keeps runs that go on at the same time apart.
struct Paged : testing::Test {
  Paged() { std::filesystem::create_directory(folder); }
  ~Paged() override { std::filesystem::remove_all(folder); }

  // folder stands first, since scratch and given are built from it and members are initialised in
  // this order.
  const std::string folder = testing::TempDir() + "ifc_paging_" + std::to_string(::getpid()),
                    scratch = folder + "/scratch", given = folder + "/given.ifc";
};

// Counts 144 bytes in memory and takes 32 in the scratch file: 4 for the size, 4 for the count and
// 3 * 8 for the coordinates.
IfcCartesianPoint_Hnd newPoint(IfcInstanceFactory& file, double x) {
  IfcList<IfcLengthMeasure> coordinates;
  for (const double c : {x, 0.5, 1.5}) coordinates.Add(c);
  return file.CreateIfcCartesianPoint(coordinates);
}

TEST_F(Paged, ValuesLeaveInTheOrderOfTheirLastUse) {
  const Quiet quiet;
  IfcFile file(scratch.c_str(), 50000, 60000);  // too small: they are 100000 and 300000
  const auto role = file.CreateIfcActorRole(IfcRoleEnum::MANUFACTURER, {}, "abc");
  const auto sizeOf = [](const IfcAnyHandle& h) { return h.GetInstance()->GetMemSize(); };
  // 32 without a text; "abc" adds 5, and later "other" adds 7, which makes 39.
  EXPECT_EQ(sizeOf(role), 37u);
  std::vector<IfcCartesianPoint_Hnd> points;
  while (points.size() < 2083) points.push_back(newPoint(file, double(points.size())));
  // 299989, still below 300000, so nothing is written yet.
  EXPECT_EQ(storeOf(file).present(), 37u + 2083 * 144);
  EXPECT_EQ(std::filesystem::file_size(scratch), 0u);
  points.push_back(newPoint(file, 2083));  // one too many: 300133

  // The role leaves first, then 1390 points: 300096 - 1390 * 144 = 99936. One point fewer would
  // leave 100080, above the lower limit.
  EXPECT_EQ(storeOf(file).present(), 99936u);
  EXPECT_EQ(sizeOf(role), 0u);
  // 0x30 is seen when the values are only in the scratch file, 0x40 after a change.
  EXPECT_EQ(role.GetInstance()->GetFlagByte(), 0x30);
  EXPECT_EQ(std::ranges::count_if(points, [&](const auto& p) { return !sizeOf(p); }), 1390);
  EXPECT_EQ(sizeOf(points[1389]), 0u);
  const std::string records = contents(scratch);
  // 19 bytes for the role and 1390 * 32 for the points.
  EXPECT_EQ(records.size(), 44499u);
  // Size 37, choice 2, no text, then length 3 and its characters. The 19 is needed because of the
  // zero bytes within.
  EXPECT_TRUE(records.starts_with(std::string("\x25\0\0\0\2\0\0\0\xFF\xFF\xFF\xFF\3\0\0\0abc", 19)));

  EXPECT_STREQ(role.GetDescription().GetText(), "abc");
  EXPECT_EQ(storeOf(file).present(), 99973u);
  for (std::size_t i = 0; i < points.size(); ++i) ASSERT_EQ(points[i].GetCoordinates()[0].GetValue(), double(i));

  storeOf(file).pageOut();
  const auto written = std::filesystem::file_size(scratch);
  role.GetRole();
  storeOf(file).pageOut();  // what has not changed since is not written again
  EXPECT_EQ(std::filesystem::file_size(scratch), written);
  role.SetDescription("other");
  EXPECT_EQ(role.GetInstance()->GetFlagByte(), 0x40);
  EXPECT_EQ(storeOf(file).present(), 39u);
  storeOf(file).pageOut();
  EXPECT_EQ(role.GetInstance()->GetFlagByte(), 0x30);
  EXPECT_EQ(storeOf(file).present(), 0u);
  EXPECT_STREQ(role.GetDescription().GetText(), "other");
  EXPECT_TRUE(quiet.sink.GetMessages().empty());
}

TEST_F(Paged, AFileThatWasReadKeepsItsOrder) {  // so its first values leave first, used or not
  std::string points;
  for (int n = 1; n <= 4000; ++n)
    points.append("#").append(std::to_string(n)).append("=IFCCARTESIANPOINT((1.,2.,3.));\n");
  std::ofstream(given) << exchange(points);
  IfcFile file(scratch.c_str(), 1, 1);
  EXPECT_TRUE(file.ReadFileData(given.c_str()));
  storeOf(file).pageOut();
  const auto use = [&](std::size_t place) {
    Instance* const i = storeOf(file).order()[place];
    IfcCartesianPoint_Hnd(i).GetCoordinates();
    return i;
  };
  // The last place is used first; by last use it would have to leave before the first.
  Instance* const last = use(3999);
  Instance* const first = use(0);
  // Goes on until the first has left, which takes 2084 points in memory: 2084 * 144 = 300096.
  for (std::size_t place = 1; first->GetMemSize(); ++place) use(place);
  EXPECT_EQ(last->GetMemSize(), 144u);
}

TEST_F(Paged, WhatWasReadCountsUntilItLeaves) {
  std::string points;
  for (int n = 1; n <= 4000; ++n)
    points.append("#").append(std::to_string(n)).append("=IFCCARTESIANPOINT((").append(show(n)).append(".,2.,3.));\n");
  std::ofstream(given) << exchange(points);
  IfcFile file(scratch.c_str(), 1, 1);
  EXPECT_TRUE(file.ReadFileData(given.c_str()));
  const auto& all = storeOf(file).order();
  const auto first = std::ranges::find_if(all, [](Instance* i) { return i->GetMemSize() > 0; });
  std::uint64_t present = 0;
  for (auto i = all.begin(); i != all.end(); ++i) {
    // Those away form one run at the start: as soon as one is present, the rest must be too.
    const bool away = !present && *i != *first;
    EXPECT_EQ((*i)->GetFlagByte(), away ? 0x30 : 0);
    EXPECT_EQ((*i)->GetMemSize(), away ? 0u : 144u);
    present += (*i)->GetMemSize();
  }
  EXPECT_EQ(storeOf(file).present(), present);
  EXPECT_LT(present, 300'000u);
  const auto x = [](Instance* i) { return IfcCartesianPoint_Hnd(i).GetCoordinates()[0].GetValue(); };
  EXPECT_EQ(x(all.back()), 4000);
  EXPECT_EQ(storeOf(file).present(), present);
  // #3999 gets values of its own, which the older record must not replace when all leave and
  // return.
  IfcCartesianPoint_Hnd(all[3998]).SetCoordinates({-1.0, 0.0});
  for (int n = 1; n <= 4000; ++n) ASSERT_EQ(x(all[n - 1]), n == 3999 ? -1 : n);
  storeOf(file).pageOut();
  EXPECT_EQ(storeOf(file).present(), 0u);
  for (int n = 4000; n >= 1; --n) ASSERT_EQ(x(all[n - 1]), n == 3999 ? -1 : n);
}

TEST_F(Paged, OneInstanceHoldsManyTexts) {
  std::string names = "'a'";
  for (int n = 1; n < 200'000; ++n) names += ",'b'";
  Model m("#1=IFCPERSON($,'x',$,(" + names + "),$,$,$,$);", false, "2;1", true);
  EXPECT_EQ(m.at<IfcPerson_Hnd>(0).GetMiddleNames().GetCount(), 200'000u);
}

TEST_F(Paged, RecordsHoldOneValueBehindTheOther) {
  IfcFile file(scratch.c_str(), 1, 1);
  file.CreateIfcPropertySingleValue("n", {}, IfcLabel("ab"), {});
  storeOf(file).pageOut();
  // After the size: length 1 and n, no description, type 28 (0x1C) of the select with length 2 and
  // ab, and 0xFF for the empty last value. That is 4 + 1 + 4 + 1 + 4 + 2 + 1 = 17.
  EXPECT_EQ(contents(scratch).substr(4), std::string("\1\0\0\0n\xFF\xFF\xFF\xFF\x1C\2\0\0\0ab\xFF", 17));
}

TEST_F(Paged, LossIsToldAndNeverSaved) {
  const Quiet quiet;
  const std::string saved = exchange("#1=IFCACTORROLE(.MANUFACTURER.,$,'abc');");
  std::ofstream(given) << saved;
  IfcFile file(scratch.c_str(), 1, 1);
  EXPECT_TRUE(file.ReadFileData(given.c_str()));
  const IfcActorRole_Hnd role(file.GetFirstInstance());
  storeOf(file).pageOut();
  // Cuts the 19-byte record. Its first value still lies within the 10 bytes, yet the record counts
  // as lost as a whole.
  std::filesystem::resize_file(scratch, 10);
  EXPECT_FALSE(role.GetDescription().HasValue());
  EXPECT_FALSE(role.GetRole().HasValue());
  EXPECT_EQ(role.GetInstance()->GetMemSize(), 0u);
  EXPECT_EQ(storeOf(file).present(), 0u);

  role.SetRole(IfcRoleEnum::MANUFACTURER);  // what the schema asks for; but its description is still lost
  EXPECT_EQ(role.GetInstance()->GetMemSize(), 32u);
  EXPECT_EQ(storeOf(file).present(), 32u);
  EXPECT_FALSE(file.CheckAllInstances());
  EXPECT_FALSE(file.WriteFileData(given.c_str(), 0, file.GetFileName(), file.GetFileDescription()));
  EXPECT_EQ(contents(given), saved);
  const std::string incomplete =
      "Error     20064: Some values were lost with the temporary swapfile: the model is not "
      "complete!";
  // The loss is told once, though two values were asked for; the check and the save each add that
  // the model is not complete.
  EXPECT_EQ(quiet.sink.GetMessages(),
            (std::vector<std::string>{"Error     20056: Error reading the temporary swapfile <" + scratch +
                                          ">: Instance #1 is restored with default values!",
                                      incomplete, incomplete,
                                      "Error     20062: The file <" + given + "> could not be written!"}));
}

TEST_F(Paged, AScratchFileThatSomebodyChangedDoesNoHarm) {
  const Quiet quiet;
  // A fixed seed, so a failure can be repeated with the same bytes.
  std::mt19937 random(1);
  for (int round = 0; round < 40; ++round) {
    IfcFile file(scratch.c_str(), 1, 1);
    for (int n = 0; n < 50; ++n) {
      const auto point = newPoint(file, n);
      IfcSet<IfcProperty_Hnd> properties;
      properties.Add(file.CreateIfcPropertySingleValue("name", {}, IfcLabel("value"), {}));
      file.CreateIfcPropertySet("2O2Fr$t4X7Zf8NOew3FNr2", {}, "set", {}, properties);
      file.CreateIfcVertexPoint(point);
    }
    // All values must be away, or the save would take them from memory and miss the damage.
    storeOf(file).pageOut();
    std::fstream records(scratch, std::ios::in | std::ios::out | std::ios::binary);
    const auto size = std::filesystem::file_size(scratch);
    for (int i = 0; i < 300; ++i) {
      records.seekp(std::streamoff(random() % size));
      records.put(char(random()));
    }
    records.close();
    EXPECT_FALSE(file.WriteFileData(given.c_str(), 0, {}, {}));
    EXPECT_FALSE(std::filesystem::exists(given));
  }
}

TEST_F(Paged, TheScratchFileIsNobodyElses) {
  const auto complaint = [&] {
    const Quiet quiet;
    IfcFile file(scratch.c_str(), 1, 1);
    for (int i = 0; i < 3000; ++i) newPoint(file, i);  // works on without
    EXPECT_EQ(IfcCartesianPoint_Hnd(file.GetFirstInstance()).GetCoordinates()[0].GetValue(), 0);
    return quiet.sink.GetMessages();
  };
  const std::vector<std::string> refused{"Error     20056: Error opening the temporary swapfile <" + scratch + ">!"};
  std::ofstream(scratch) << "somebody's";
  EXPECT_EQ(complaint(), refused);
  EXPECT_EQ(contents(scratch), "somebody's");
  std::filesystem::remove(scratch);
  // The link leads to a file that does not exist; opening must not follow it and create given.
  std::filesystem::create_symlink(given, scratch);
  EXPECT_EQ(complaint(), refused);
  EXPECT_FALSE(std::filesystem::exists(given));
  std::filesystem::remove(scratch);
  {
    IfcFile file(scratch.c_str(), 1, 1);
    struct stat status;
    ASSERT_EQ(::stat(scratch.c_str(), &status), 0);
    EXPECT_EQ(status.st_mode & 0777, 0600u);
    // The lock belongs to the opened file, so a second open within the same process meets the lock
    // of the model.
    const int other = ::open(scratch.c_str(), O_RDWR);
    EXPECT_NE(::flock(other, LOCK_EX | LOCK_NB), 0);
    ::close(other);
    EXPECT_EQ(complaint(), refused);  // while another model has it
    // The refused model must not delete the file of the other on its way out.
    EXPECT_TRUE(std::filesystem::exists(scratch));
  }
  EXPECT_FALSE(std::filesystem::exists(scratch));
  // With a limit of 0, or an upper one below the lower, no scratch file is made.
  for (const auto& [lower, upper] : {std::pair{0, 1000000}, {1000000, 0}, {500000, 400000}}) {
    IfcFile file(scratch.c_str(), std::uint64_t(lower), std::uint64_t(upper));
    EXPECT_FALSE(std::filesystem::exists(scratch));
  }
}

TEST_F(Paged, AScratchFileIsTakenOverFromAProgramThatWasKilled) {
  const Quiet quiet;
  // SIGKILL runs no destructor, so the child leaves its scratch file behind. Waiting makes sure
  // that it has ended before the file is opened again.
  if (const pid_t child = ::fork(); child == 0) {
    IfcFile file(scratch.c_str(), 1, 1);
    for (int i = 0; i < 3000; ++i) newPoint(file, i);
    ::raise(SIGKILL);
  } else {
    ::waitpid(child, nullptr, 0);
  }
  ASSERT_GT(std::filesystem::file_size(scratch), 0u);
  const std::filesystem::path before = std::filesystem::current_path();
  std::filesystem::current_path(folder);
  {
    IfcFile file("scratch", 1, 1);
    // The relative name must go on meaning the old folder, also for the removal at the end.
    std::filesystem::current_path(before);  // as programs do
    for (int i = 0; i < 9000; ++i) newPoint(file, i);
    EXPECT_GT(std::filesystem::file_size(scratch), 0u);
    EXPECT_LE(storeOf(file).present(), 300'000u);
  }
  EXPECT_TRUE(std::filesystem::is_empty(folder));
  EXPECT_TRUE(quiet.sink.GetMessages().empty());
}

// Limits the size of files for the whole process: with SIGXFSZ ignored, a write beyond it fails
// instead of ending the program. handler is initialised before the constructor body runs, so the
// signal is ignored before the limit falls; the destructor goes the other way round.
struct FullDisk {
  explicit FullDisk(std::uint64_t bytes) {
    ::getrlimit(RLIMIT_FSIZE, &before);
    // Only the soft limit falls, for a lowered hard one could not be raised again without
    // privileges.
    const rlimit full{bytes, before.rlim_max};
    ::setrlimit(RLIMIT_FSIZE, &full);
  }
  ~FullDisk() {
    ::setrlimit(RLIMIT_FSIZE, &before);
    ::signal(SIGXFSZ, handler);
  }
  rlimit before;
  const sighandler_t handler = ::signal(SIGXFSZ, SIG_IGN);
};

TEST_F(Paged, AFileIsReadAlthoughTheDiskIsFull) {
  const Quiet quiet;
  std::string firms;
  for (int n = 1; n <= 15'000; ++n)
    firms.append("#")
        .append(show(n))
        .append("=IFCORGANIZATION($,'")
        .append(1000, char('a' + n % 26))
        .append("',$,$,$);\n");
  std::ofstream(given) << exchange(firms);
  IfcFile file(scratch.c_str(), 1, 1);
  {
    // Each record takes 1024 bytes: the first block of 4194304 fits, the second would end at
    // 8388608.
    const FullDisk full(6'000'000);
    EXPECT_TRUE(file.ReadFileData(given.c_str()));
  }
  EXPECT_EQ(quiet.sink.GetMessages(),
            std::vector<std::string>{"Error     20056: Error writing the temporary swapfile <" + scratch + ">!"});
  int n = 0;
  for (IfcInstance* i = file.GetFirstInstance(); i; i = i->GetNext())
    ASSERT_EQ(IfcOrganization_Hnd(i).GetName().view(), std::string(1000, char('a' + ++n % 26)));
  EXPECT_EQ(n, 15'000);
}

TEST_F(Paged, NothingLeavesThatCouldNotBeWritten) {
  const Quiet quiet;
  IfcFile file(scratch.c_str(), 1, 1);
  for (int i = 0; i < 3000; ++i) newPoint(file, i);
  {
    // Room for three records of 32 bytes and a part of a fourth.
    const FullDisk full(std::filesystem::file_size(scratch) + 100);
    for (int i = 3000; i < 9000; ++i) newPoint(file, i);
  }
  EXPECT_EQ(quiet.sink.GetMessages(),
            std::vector<std::string>{"Error     20056: Error writing the temporary swapfile <" + scratch + ">!"});
  double x = 0;
  for (IfcInstance* i = file.GetFirstInstance(); i; i = i->GetNext())
    ASSERT_EQ(IfcCartesianPoint_Hnd(i).GetCoordinates()[0].GetValue(), x++);
  EXPECT_EQ(x, 9000);
  EXPECT_FALSE(storeOf(file).hasLost());
}

// The same work with and without limits: the same messages, inverse attributes and text.
TEST_F(Paged, ProgramsDoNotNotice) {
  IfcList<IfcLengthMeasure> moved;
  for (const double c : {1.25, 2.5}) moved.Add(c);
  const auto work = [&](IfcFile& file, const std::string& path) {
    const Quiet quiet;
    std::string seen = file.ReadFileData(path.c_str()) ? "whole " : "in part ";
    std::size_t n = 0;
    for (IfcInstance* i = file.GetFirstInstance(); i; i = i->GetNext(), ++n) {
      const IfcRoot_Hnd root(i);
      if (root.IsKindOf(IfcCartesianPoint_Hnd::entity) && n % 20 == 0) IfcCartesianPoint_Hnd(i).SetCoordinates(moved);
      // IfcRoot_Hnd is put around every instance, so those of other kinds are left out here.
      if (!root.IsKindOf(root.entity)) continue;
      if (n % 3 == 0) root.SetName("文 new");
      if (root.IsKindOf(IfcObject_Hnd::entity))
        for (const IfcRelDefines_Hnd defines : IfcObject_Hnd(i).GetIsDefinedBy()) {
          seen.append(std::to_string(defines.GetInstanceNumber())).append(" ");
          if (n % 7 == 0) defines.SetDescription("changed");
        }
    }
    // Both models write to this path, so messages that name it agree; the text is read before the
    // other one overwrites it.
    const std::string target = folder + "/out.ifc";
    file.WriteFileData(target.c_str(), 0, file.GetFileName(), file.GetFileDescription(), false, true);
    for (const std::string& line : quiet.sink.GetMessages()) seen.append("\n").append(line);
    return seen + contents(target);
  };
  std::string many;  // more than ten times what the limits allow
  for (int n = 100; n < 21000; ++n) {
    const std::string number = std::to_string(n);
    many.append("#").append(number).append("=IFCCARTESIANPOINT((").append(number).append(".5,2.,3.));\n");
  }
  // Here #7 stands twice, references lead nowhere or to a wrong type, and a bracket and attributes
  // are missing. Both models must judge all of it alike.
  std::ofstream(given) << exchange(
      many +
      "#9=IFCVERTEXPOINT(#7);#7=IFCCARTESIANPOINT((1.));#1=IFCVERTEXPOINT(#7);#7=IFCCARTESIANPOINT((2.));\n"
      "#2=IFCVERTEXPOINT(#7);#3=IFCRELVOIDSELEMENT('a',#50,$,$,#4,#5);#4=IFCWALL('w',$,$,$,$,$,$,$);\n"
      "#5=IFCWALL('no opening',$,$,$,$,$,$,$);#6=IFCFOO(#51);#8=IFCPOLYLINE((#52,#9,#50);#10=IFCWALL('short',#53);\n"
      "#11=IFCPROPERTYSINGLEVALUE('\\X2\\4E2D\\X0\\',$,IFCCOMPLEXNUMBER((1.,2.)),#12);#12=(IFCACTORROLE(.OWNER.,$,$))"
      ";");
  std::vector<std::string> paths{given};
  std::error_code without;  // real files, where there are some
  for (const auto& entry : std::filesystem::directory_iterator(IFC_SAMPLES, without))
    if (entry.path().extension() == ".ifc") paths.push_back(entry.path().string());
  for (const std::string& path : paths) {
    IfcFile whole, paged(nullptr, 1, 1);
    EXPECT_EQ(work(paged, path), work(whole, path)) << path;
    EXPECT_EQ(work(paged, path), work(whole, path)) << path << " again";
  }
}

}  // namespace
