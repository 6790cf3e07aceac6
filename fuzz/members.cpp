// Calls every public member with anything: see fuzz/Caller.h. It does so in a building that has something of
// everything, in families, and in several documents at once; between the calls it undoes, saves and opens. Each round
// runs in a process of its own. One that crashes, hangs, or meets an error that no add-in should see is printed with
// its last calls.
//   program [seconds] [seed]          from that seed on
//   program [seconds] -members        all of them, by how often they were called
#include <execinfo.h>
#include <sys/mman.h>
#include <sys/resource.h>
#include <sys/time.h>
#include <sys/wait.h>
#include <algorithm>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstring>
#include "fuzz/addIns.h"
#include "interface/Creation/Application.h"
#include "interface/Creation/FamilyItemFactory.h"
#include "interface/deeds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
namespace fs = std::filesystem;

namespace Vantrel::Tarsil {

// --- anything that is no matter of the types

static const int kParameters[]{
// A table holds one ROW per entry, and this keeps its second argument. The macro serves all four
// tables below and is undefined after the last.
#define ROW(name, value, ...) value,
#include "runtime/vocabulary/parameters.inc"
};
static const int kCategories[]{
#include "runtime/vocabulary/categories.inc"
};
static const int kGroups[]{
#include "runtime/vocabulary/parameterGroups.inc"
};
static const int kTypes[]{
#include "runtime/vocabulary/parameterTypes.inc"
#undef ROW
};
template<std::size_t n> static int oneOf(Caller& c, const int (&all)[n]) { return all[c.pick(int(n))]; }
int anyValue(Caller& c, BuiltInParameter) { return oneOf(c, kParameters); }
int anyValue(Caller& c, BuiltInCategory) { return oneOf(c, kCategories); }
int anyValue(Caller& c, BuiltInParameterGroup) { return oneOf(c, kGroups); }
int anyValue(Caller& c, ParameterType) { return oneOf(c, kTypes); }

double anyNumber(Caller& c) {
  static constexpr double kOdd[]{0,
                                 -1,
                                 1e-12,
                                 1e-3,
                                 1e6,
                                 1e20,
                                 1e200,
                                 -1e200,
                                 std::numeric_limits<double>::max(),
                                 -0.5,
                                 1e-300,
                                 std::numeric_limits<double>::infinity(),
                                 std::numeric_limits<double>::quiet_NaN()};
  if (c.isOne(12)) return kOdd[c.pick(int(std::size(kOdd)))];
  return c.pick(120) / 4.0;
}
int anyCount(Caller& c) {
  static constexpr int kOdd[]{-1, 1000, INT32_MAX, INT32_MIN};
  return c.isOne(15) ? kOdd[c.pick(int(std::size(kOdd)))] : c.pick(6);
}
std::string anyText(Caller& c) {
  // The length 3 is given because a plain literal would end at its zero byte.
  static const std::string kOdd[]{"",      std::string(300, 'x'),  "a/b", "..", "\xFF\xFE",
                                  "{[|]}", std::string("a\0b", 3), "%s"};
  // any.tarsil is the name that doSomethingElse() saves under, so a member that opens a file can
  // find one.
  static const char* const kUsual[]{"A", "Width", "Level 1", "any.tarsil", "any.dxf", "any.png", "W * 2", "12", "Copy"};
  return c.isOne(8) ? kOdd[c.pick(int(std::size(kOdd)))] : kUsual[c.pick(int(std::size(kUsual)))];
}
ElementId anyId(Caller& c) {
  // This gives -2, -1 or 0; the next line gives the number of a category or parameter as if it
  // were an element's. Otherwise it is the id of an element that the caller finds, or the default
  // one if there is none.
  if (c.isOne(20)) return ElementId(c.pick(3) - 2);
  if (c.isOne(20)) return ElementId(c.isOne(2) ? oneOf(c, kCategories) : oneOf(c, kParameters));
  const Ref<Element> e = c.find<Element>();
  return e ? e->orderInSets() : ElementId();
}

}  // namespace Vantrel::Tarsil

namespace {

// They print on paper, or make as many elements as somebody asks for, however many that are.
constexpr const char* kLeftOut[]{"PrintManager.SubmitPrint", "Document.NewRooms", "Document.NewSpaces"};

// Calls listMembers for the parts 0 to PARTS - 1 in order. A member's place in the result is its
// number from then on, in turns_, in the trail and in its counts, so the list must not change once
// rounds have begun.
std::vector<Member> allMembers() {
  std::vector<Member> all;
  [&]<int... parts>(std::integer_sequence<int, parts...>) { (listMembers<parts>(all), ...); }
  (std::make_integer_sequence<int, PARTS>());
  std::erase_if(all, [](const Member& m) {
    return !m.call || std::ranges::any_of(kLeftOut, [&](const char* name) { return m.name == name; });
  });
  return all;
}

// --- what a round leaves behind for whoever started it

struct Trail {
  static constexpr int kLast = 25;
  int count;
  int members[kLast];  // the latest calls, by their numbers
  char what[2000];     // an error that no add-in should see
  // Indexed by a member's number without a check, so allMembers() must give no more than 20,000.
  int calls[20'000];   // of each member
};
// Shared and mapped before the first fork, so what a child writes stays for the parent even if the
// child crashes. It starts as zeros, and tryOut() resets only count and what, so calls adds up
// over all rounds.
Trail* const trail = static_cast<Trail*>(
    ::mmap(nullptr, sizeof(Trail), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));

// --- a round

class Round {
  Doer& d_;
  const std::vector<Member>& members_;
  Caller caller_;
  std::vector<int> turns_;  // of each member
  std::vector<Ref<Document>> documents_;

  // Handlers call members, too, and throw.
  void answer() {
    // Of the four cases one throws, one does nothing and two call a member, which may come back
    // here in turn.
    const int what = caller_.pick(4);
    if (what == 0) throw std::runtime_error("an add-in has failed");
    if (what > 1) call();
  }
  void call() {
    constexpr int kTries = 20;  // most objects are to be had from others
    for (int i = 0; i < kTries; ++i) {
      int number = 0;
      for (int k = 0, fewest = INT32_MAX; k < 3; ++k)  // of three the one that had its turn least often
        if (const int one = caller_.pick(int(members_.size())); turns_[std::size_t(one)] < fewest)
          number = one, fewest = turns_[std::size_t(one)];
      // Counted before the call, and even if that comes to nothing, so that members which cannot
      // be called yet fall back in later choices.
      ++turns_[std::size_t(number)];
      if (call(number)) return;
    }
  }
  bool call(int number) {
    constexpr int kLongest = 20;  // seconds that the processor works
    // Noted before the call, so that one that crashes is the last in the trail. The slots form a
    // ring: call 27, counted from 0, goes to slot 27 % 25 = 2.
    trail->members[trail->count++ % Trail::kLast] = number;
    // Each call starts the timer afresh, and it fires once. It counts processor time, so waiting
    // does not use it up; when it runs out, SIGPROF ends the round.
    const itimerval alarm{{}, {kLongest, 0}};
    ::setitimer(ITIMER_PROF, &alarm, nullptr);
    try {
      if (!members_[std::size_t(number)].call(caller_)) {
        --trail->count;
        return false;
      }
    } catch (const Exceptions::InternalException& x) {  // some members say so what is wrong
      if (x.get_Message().starts_with("An un")) tell(number, Exceptions::describeException());
    } catch (const Exceptions::ApplicationException&) {  // it said why not
    } catch (const std::exception& x) {
      // This is the text that answer() throws. The two must stay the same, or the planned failures
      // would be reported as errors.
      if (std::strcmp(x.what(), "an add-in has failed") != 0)
        tell(number, std::string("another exception: ") + x.what());
    }
    ++trail->calls[number];
    return true;
  }
  void tell(int number, const std::string& what) {
    std::snprintf(trail->what, sizeof trail->what, "%s: %s", members_[std::size_t(number)].name.c_str(), what.c_str());
    ::_exit(1);
  }

  void lookAround() {
    documents_.clear();
    caller_.meet(as<Object>(d_.application));
    caller_.meet(as<Object>(d_.application->get_Create()));
    const auto id = New<UpdaterId>(New<AddInId>(Guid("5a7fc8a1-0d3c-4a3b-9f0e-5b6f1c8d2e90")),
                                   Guid("6b8fd9b2-1e4d-5b4c-8a1f-6c7a2d9e3fa1"));
    for (int i = 0; i < 5; ++i) caller_.meet(as<Object>(New<AnyAddIn>(caller_, id)));
    for (const auto& open : d_.host.documents()) documents_.push_back(Document::of(*open));
    // The list is built anew because calls may have opened or closed documents, and it must not
    // stay empty, since doSomethingElse() and play() pick from it.
    if (documents_.empty()) documents_.push_back(d_.newProject());
    for (const Ref<Document>& document : documents_) {
      caller_.meet(as<Object>(document));
      if (document->get_IsFamilyDocument()) caller_.meet(as<Object>(document->get_FamilyCreate()));
      else caller_.meet(as<Object>(document->get_Create()));
      document->native().elements().each([&](const Vantrel::Engine::Element& e) {
        if (const Ref<Element> shown = document->get_Element(e.id())) caller_.meet(as<Object>(shown));
      });
    }
  }
  template<class F> static void attempt(F f) {
    try {
      f();
    } catch (const std::exception&) {}
  }
  void doSomethingElse() {
    const Ref<Document> document = documents_[std::size_t(caller_.pick(int(documents_.size())))];
    attempt([&] {
      Vantrel::Engine::ADocument& model = document->native();
      switch (caller_.pick(12)) {
        case 0:
          return void(model.undo());
        case 1:
          return void(model.undo() && model.redo());
        case 2:
          // The working folder is the round's own, set in tryOut(), so rounds do not find each
          // other's files.
          d_.host.saveDocument(model, fs::current_path() / "any.tarsil", Vantrel::Existing::Replaced, caller_.isOne(2));
          return;
        case 3:
          return caller_.meet(as<Object>(d_.application->OpenDocumentFile("any.tarsil")));
        case 4:
          return caller_.meet(as<Object>(d_.newProject()));
        case 5:
          return caller_.meet(as<Object>(d_.newFamilyOf(BuiltInCategory::OST_Furniture)));
      }
    });
  }
public:
  Round(Doer& d, const std::vector<Member>& members, unsigned seed) : d_(d), members_(members), turns_(members.size()) {
    caller_.random.seed(seed);
    // The lambda keeps this, so a Round must not be copied or moved while its caller_ is in use.
    caller_.answer = [this](Caller&) { answer(); };
  }
  void play() {
    constexpr int kTransactions = 40, kCalls = 100;
    for (int i = 0; i < kTransactions; ++i) {
      if (i % 5 == 0) lookAround();
      const Ref<Document> document = documents_[std::size_t(caller_.pick(int(documents_.size())))];
      attempt([&] {
        Transaction t(document, "Anything");
        t.Start();
        // Makes 1 to 100 calls, as n starts between 0 and 99 and the call at 0 counts, too.
        for (int n = caller_.pick(kCalls); n >= 0; --n) call();
        if (!t.HasEnded()) caller_.isOne(4) ? t.RollBack() : t.Commit();
      });
      doSomethingElse();
    }
  }
};

// Where it was; then the system's way. The stack may be full.
void tellWhere(int signal) {
  // Once the frames are printed, the default action is restored and the signal raised again, so
  // that the process dies of it and the parent can tell which one it was.
  void* frames[40];
  ::backtrace_symbols_fd(frames, ::backtrace(frames, int(std::size(frames))), 2);
  ::signal(signal, SIG_DFL);
  ::raise(signal);
}
void listenToSignals() {
  // The handler gets a stack of its own, as after an overflow the usual one has no room left. It
  // is static because it must outlast this function.
  static char stack[1 << 16];
  const stack_t other{stack, 0, sizeof stack};
  ::sigaltstack(&other, nullptr);
  struct sigaction action {};
  action.sa_handler = tellWhere;
  // SA_NODEFER lets the raise() in tellWhere() take effect at once instead of waiting until the
  // handler returns.
  action.sa_flags = SA_ONSTACK | SA_NODEFER;
  for (const int signal : {SIGSEGV, SIGABRT, SIGFPE, SIGBUS, SIGPROF}) ::sigaction(signal, &action, nullptr);
}

// Empty: all is well.
std::string tryOut(Doer& d, const std::vector<Member>& members, unsigned seed) {
  trail->count = 0;
  trail->what[0] = 0;
  // Otherwise the child would inherit text not yet printed and could print it a second time.
  std::fflush(stdout);
  // The child works on a copy of the building that main() furnished once, so each round starts
  // from the same state and the parent's stays untouched.
  const pid_t child = ::fork();
  if (child == 0) {
    // Named by the child's process id, which the parent has from fork() and uses to remove the
    // folder even after a crash.
    const fs::path folder = fs::temp_directory_path() / ("members-" + std::to_string(::getpid()));
    fs::create_directory(folder);
    fs::current_path(folder);
    listenToSignals();
    Round(d, members, seed).play();
    ::_exit(0);
  }
  int status = 0;
  ::waitpid(child, &status, 0);
  std::error_code none;
  fs::remove_all(fs::temp_directory_path() / ("members-" + std::to_string(child)), none);
  if (status == 0) return {};
  std::string how = trail->what;
  // A signal outranks the text in the trail. With neither of them, the process has left with a
  // status other than 0 and said nothing.
  if (WIFSIGNALED(status)) how = WTERMSIG(status) == SIGPROF ? "it hangs" : ::strsignal(WTERMSIG(status));
  else if (how.empty()) how = "the program ended by itself";
  how += ". The last calls:";
  // From the oldest call kept to the latest: with a count of 30, i runs from 5 to 29 and reads the
  // slots 5 to 24, then 0 to 4.
  for (int i = std::max(0, trail->count - Trail::kLast); i < trail->count; ++i)
    how += ' ' + members[std::size_t(trail->members[i % Trail::kLast])].name;
  return how;
}

// Something of everything.
void furnish(Doer& d) {
  for (const Subject* subject : Subject::all()) {
    d.returnToFirstPlot();
    try {
      d.changed([&] { subject->add(d); });
    } catch (const Exceptions::ApplicationException&) {}  // others stand in its way
  }
}

}  // namespace

int main(int argc, char** argv) {
  const double seconds = argc > 1 ? std::atof(argv[1]) : 5;
  const bool lists = argc > 2 && std::strcmp(argv[2], "-members") == 0;
  const std::vector<Member> members = allMembers();
  Doer d("Default");
  furnish(d);
  int failed = 0, rounds = 0;
  unsigned seed = argc > 2 && !lists ? unsigned(std::atoi(argv[2])) : 1;
  const auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(seconds);
  // At least one round runs, even with 0 seconds. The time is looked at only between rounds, so
  // the last may run over.
  do {
    const std::string wrong = tryOut(d, members, seed);
    if (!wrong.empty()) std::printf("SEED %u: %s\n", seed, wrong.c_str());
    failed += !wrong.empty();
    ++seed, ++rounds;
  } while (std::chrono::steady_clock::now() < end);
  const auto called = std::count_if(trail->calls, trail->calls + members.size(), [](int n) { return n > 0; });
  if (lists)
    for (std::size_t i = 0; i < members.size(); ++i) std::printf("%6d %s\n", trail->calls[i], members[i].name.c_str());
  std::printf("%zu members, %d of them called, in %d rounds\n", members.size(), int(called), rounds);
  return failed > 0;
}
