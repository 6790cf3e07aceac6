// Two programs work on one central model and are killed at any moment. What a synchronisation has reported as done must
// be there afterwards, no two elements may share an id, and the file must open.
//   program [seconds] [seed]
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>
#include <chrono>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <random>
#include "engine/application/ApplicationOptions.h"
#include "engine/datums/Level.h"
#include "engine/document/UndoScope.h"
#include "engine/documentFile/DocumentFile.h"
#include "engine/worksharing/LocalCopy.h"

using namespace Vantrel;
using namespace Vantrel::Engine;
namespace fs = std::filesystem;

static const char* const kUsers[] = {"anna", "ben"};

// An exception here ends the child by itself, which letWork then counts as a failure.
static void change(ADocument& document, auto f) {
  Transaction t(document, "Change");
  t.start();
  f();
  if (t.commit() != TransactionStatus::Committed) throw std::runtime_error("a change was rolled back");
}

// Makes levels, which both then want to move, and reports each that was synchronised. Now and then it goes on with the
// file that it saved some synchronisations ago.
static void work(const fs::path& folder, int who, unsigned seed) {
  std::mt19937 random(seed);
  TarsilApplication application;
  application.service<ApplicationOptions>().userName = kUsers[who];
  const std::string central = folder / "central.tarsil", own = folder / (std::string(kUsers[who]) + ".tarsil");
  // Appends, because the reports of earlier rounds must stay: check compares them all with the
  // model.
  std::ofstream report(own + ".done", std::ios::app);
  ADocument& document = application.openDocument(random() % 2 && fs::exists(own) ? own : central);
  // A document that has no path yet becomes this user's own file, in place of one left by an
  // earlier round.
  if (document.getPathName().empty()) application.saveDocument(document, own, Existing::Replaced);
  while (true) {
    ElementId made;
    // A whole number, so that it goes through the report as an int and can be compared exactly
    // afterwards.
    const double elevation = int(random() % 1'000'000);
    change(document, [&] {
      const auto level = document.add<Level>();
      level->elevation = elevation;
      made = level->id();
      document.each<Level>([&](const Level& e) {
        if (e.name == "wanted") document.edit(e)->elevation += 1;
      });
    });
    PartitionsSTCOptions options;
    options.relinquishBorrowedElements = random() % 2;
    options.saveLocalFile = random() % 8 == 0;
    options.compactCentralFile = random() % 50 == 0;
    // Reported only after success. A kill between the two leaves a level that nobody reported,
    // which check allows. std::endl hands the line to the system at once; in the buffer it would
    // die with the program, and letWork would not see it.
    if (synchronize(document, options).err == Err::None)
      report << made.get_IntegerValue() << ' ' << int(elevation) << std::endl;
  }
}

// The child never returns from here. As work has no end of its own, it reaches _exit only by an
// exception, and that status tells end that it was not killed.
static pid_t start(const fs::path& folder, int who, unsigned seed) {
  const pid_t child = ::fork();
  if (child != 0) return child;
  try {
    work(folder, who, seed);
  } catch (const std::exception& x) { std::fprintf(stderr, "%s: %s\n", kUsers[who], x.what()); }
  ::_exit(1);
}

// Gives the number of synchronisations.
static int check(const fs::path& folder) {
  TarsilApplication application;
  ADocument all(application);
  DocumentFile::open(all, folder / "central.tarsil");
  // Filled from both reports. If one says "7 500" and the other "7 300", the second insert fails
  // and the shared id is found.
  kvx::map<int, int> elevations;
  for (const char* user : kUsers) {
    std::ifstream report(folder / (std::string(user) + ".tarsil.done"));
    for (int id = 0, elevation = 0; report >> id >> elevation;) {
      if (!elevations.insert({id, elevation}).second) throw std::runtime_error("two elements share an id");
      const Level* level = all.find<Level>(ElementId(id));
      if (!level || level->elevation != elevation) throw std::runtime_error("what was synchronised is lost");
    }
  }
  return int(elevations.size());
}

// The reports only grow, so a larger sum means that somebody has synchronised. A report that does
// not exist yet counts as nothing.
static std::uintmax_t reported(const fs::path& folder) {
  std::uintmax_t bytes = 0;
  std::error_code none;
  for (const char* user : kUsers)
    if (const auto size = fs::file_size(folder / (std::string(user) + ".tarsil.done"), none); !none) bytes += size;
  return bytes;
}

// A child that has ended keeps its process id until waitpid, so the signal cannot hit a stranger.
// Each child may be ended only once.
static bool end(pid_t child) {  // false: it had ended already
  ::kill(child, SIGKILL);
  int how = 0;
  ::waitpid(child, &how, 0);
  return WIFSIGNALED(how);
}

// Lets both work until somebody has synchronised, however slow the machine is, and a little longer. Now and then one
// ends before, as while it opens the model.
static bool letWork(const fs::path& folder, std::mt19937& random) {
  constexpr auto kLongest = std::chrono::minutes(2);
  const std::uintmax_t before = reported(folder);
  const pid_t first = start(folder, 0, random()), second = start(folder, 1, random());
  bool killed = true, isFirstThere = true;
  // In one round of four the first is killed within 0.2 seconds, perhaps while it opens the model;
  // the second must then get through alone.
  if (random() % 4 == 0) {
    ::usleep(random() % 200'000);
    killed = end(first);
    isFirstThere = false;
  }
  const auto latest = std::chrono::steady_clock::now() + kLongest;
  while (reported(folder) == before && std::chrono::steady_clock::now() < latest) ::usleep(1000);
  // Taken before the kills. The random pauses that follow let them fall at any point of the next
  // synchronisation.
  const bool done = reported(folder) != before;
  ::usleep(random() % 300'000);
  if (isFirstThere) killed &= end(first);
  ::usleep(random() % 100'000);
  killed &= end(second);
  // False if a program ended before its kill or if nothing was reported in time.
  return killed && done;
}

int main(int argc, char** argv) {
  const double seconds = argc > 1 ? std::atof(argv[1]) : 3;
  // The seed repeats the choices, but not the timing between the processes.
  std::mt19937 random(argc > 2 ? std::atoi(argv[2]) : 1);
  const fs::path folder = fs::temp_directory_path() / ("central-" + std::to_string(::getpid()));
  fs::create_directory(folder);
  try {
    {
      // This application is gone before the first fork, so no child inherits it.
      TarsilApplication application;
      ADocument& document = application.newDocument();
      change(document, [&] { document.add<Level>()->name = "wanted"; });
      share(document, folder / "central.tarsil");
    }
    int count = 0, rounds = 0;
    for (const auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(seconds);
         std::chrono::steady_clock::now() < end; ++rounds) {
      if (!letWork(folder, random)) throw std::runtime_error("nobody got through, or a program has ended by itself");
      // Both programs are dead by now, so nobody writes while the model is read. It happens in
      // rounds 0, 20, 40 and so on; the check after the loop covers the rest.
      if (rounds % 20 == 0) count = check(folder);
    }
    count = check(folder);
    std::printf("%d synchronisations in %d rounds\n", count, rounds);
    if (count == 0) throw std::runtime_error("nobody got through");
    // With 100 synchronisations the file may take 1,200,000 bytes.
    if (fs::file_size(folder / "central.tarsil") > 1'000'000u + 2'000u * count)
      throw std::runtime_error("the file grows faster than what is in it");
    fs::remove_all(folder);
    return 0;
  } catch (const std::exception& x) {
    // The folder is removed only after success; here it stays, with the model and the reports, to
    // be looked at.
    std::fprintf(stderr, "%s: see %s\n", x.what(), folder.c_str());
    return 1;
  }
}
