// Compares the toolkit with what must be beaten, as ratios, which hold on any machine:
//
//   bench_ifc_bars SAMPLE.ifc…
//
// The samples are repeated to 200 MB. Every measurement has a process of its own, and all take turns.
#include <simdjson.h>
#include <sys/resource.h>
#include <unistd.h>
#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <map>
#include <string>
#include <vector>
#include "benchmarks/ifc/samples.h"
#include "benchmarks/ifc/touched.h"
#include "ifc/file.h"

namespace {

using Figures = std::map<std::string, double>;

double now() { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }
// statm counts in pages, the second number being the resident ones: 25000 pages of 4096 bytes are
// 102.4 MB.
double heldBytes() {
  long pages = 0, resident = 0;
  std::ifstream("/proc/self/statm") >> pages >> resident;
  return resident * ::sysconf(_SC_PAGESIZE);
}
// Linux gives the peak in units of 1024 bytes. It covers the whole life of the process and never
// falls, which is why one process cannot measure two things.
double mostBytes() {
  rusage use;
  ::getrusage(RUSAGE_SELF, &use);
  return double(use.ru_maxrss) * 1024;
}

class Measured : public IfcFile {  // with all that a program can ask for, but nothing that a disk does
public:
  using IfcFile::IfcFile;
  // Opening to write succeeds without touching a file, which is why the callers can pass "" as a
  // path; reading goes the usual way.
  bool Open(const char* path, std::uint32_t write) override { return write || IfcFile::Open(path, write); }
  void PutString(const char* text) override { written += std::strlen(text); }
  void PutChar(char) override { ++written; }
  bool HasStreamError() override { return false; }
  void Progress(std::uint32_t, std::uint32_t, std::uint32_t phase) override {
    ++steps;
    // The first report of phase 2 marks the end of loading; later ones must not move it.
    if (phase == 2 && !checking) checking = now();
  }
  bool QueryCancel() override { return false; }
  std::size_t written = 0, steps = 0;
  double checking = 0;  // since when
};

Figures loadAndWrite(const char* path) {
  IfcSetMsgCallback(nullptr);
  const double empty = heldBytes(), start = now();
  Measured file;
  file.ReadFileData(path);
  // Memory is read before writing, which would otherwise count too. If no checking was reported,
  // loading lasts until done and the check takes 0; with its start at 3 s and done at 4 s, load is
  // 3 and check 1.
  const double done = now(), held = heldBytes(), most = mostBytes(), loaded = file.checking ? file.checking : done;
  file.WriteFileData("", 0, file.GetFileName(), file.GetFileDescription());
  return {{"load", loaded - start},
          {"check", done - loaded},
          {"write", now() - done},
          {"held", held - empty},
          {"peak", most - empty}};
}

// What the limits of a model count, and the most memory that one takes whose upper limit is a tenth of that.
Figures countValues(const char* path) {
  IfcSetMsgCallback(nullptr);
  Measured file;
  file.ReadFileData(path);
  double bytes = 0;
  for (IfcInstance* i : ifc::storeOf(file).order()) bytes += i->GetMemSize();
  return {{"values", bytes}};
}
// Loads, changes and writes a model under a limit. "paged load" ends before the first change,
// "paging" covers all three parts, and the peak is that of the whole.
Figures page(const char* path, std::uint64_t limit) {
  IfcSetMsgCallback(nullptr);
  const double empty = heldBytes(), start = now();
  Measured file(nullptr, limit / 2, limit);
  file.ReadFileData(path);
  const double loaded = now();
  // seen counts all instances, next is the place after which another may be changed. Of 2000000
  // instances, a change at 1 sets next to 2001, and the first root from 2002 on is changed next.
  std::uint32_t seen = 0, next = 0;  // changed at a thousand places
  for (IfcInstance* i = file.GetFirstInstance(); i; i = i->GetNext())
    if (const IfcRoot_Hnd root(i); ++seen > next && root.IsKindOf(root.entity)) {
      root.SetName("changed");
      next = seen + file.GetCount() / 1000;
    }
  file.WriteFileData("", 0, file.GetFileName(), file.GetFileDescription(), false, true);
  return {{"paged", mostBytes() - empty}, {"paged load", loaded - start}, {"paging", now() - start}};
}

// Includes reading the file and getting the parser's memory. An empty array gives 0 instead of a
// time.
Figures buildTree(const char* path) {
  const double start = now();
  simdjson::dom::parser parser;
  const std::size_t records = simdjson::dom::array(parser.load(path)).size();
  return {{"tree", records ? now() - start : 0}};
}

// The same in memory that is there already: fresh memory is dear on some machines and cheap on others.
Figures loadAgain(const char* path) {
  IfcSetMsgCallback(nullptr);
  touchMemory(std::filesystem::file_size(path) * 3);
  const double start = now();
  Measured file;
  file.ReadFileData(path);
  return {{"warm load", (file.checking ? file.checking : now()) - start}};
}
Figures buildTreeAgain(const char* path) {
  simdjson::dom::parser parser;
  parser.load(path).value();
  const double start = now();  // the parser has kept its memory
  parser.load(path).value();
  return {{"warm tree", now() - start}};
}

Figures countLines(const char* path) {
  const double start = now();
  std::FILE* const in = std::fopen(path, "rb");
  std::vector<char> buffer(1 << 18);
  std::size_t lines = 0;
  // Of the last block just n bytes are new; the rest of the buffer still holds older ones and must
  // not be counted.
  for (std::size_t n; (n = std::fread(buffer.data(), 1, buffer.size(), in));)
    lines += std::count(buffer.begin(), buffer.begin() + static_cast<long>(n), '\n');
  std::fclose(in);
  return {{"lines", lines ? now() - start : 0}};
}

// Processor time of compiling a file, with this program's own flags.
double compile(const std::string& flags, const std::string& source) {
  // Counts children that have ended and been waited for, as std::system does, so the difference of
  // two calls is the user time of one command.
  const auto used = [] {
    rusage use;
    ::getrusage(RUSAGE_CHILDREN, &use);
    return double(use.ru_utime.tv_sec) + double(use.ru_utime.tv_usec) * 1e-6;
  };
  const double before = used();
  // COMPILER, SOURCES and GENERATED have to be string literals from the build, as they are joined
  // with their neighbours; the object file is thrown away.
  const std::string command = COMPILER " -std=c++20 -I" SOURCES " -I" GENERATED " " + flags + " -c -o /dev/null " +
                              source;
  if (std::system(command.c_str()) != 0) std::fprintf(stderr, "failed: %s\n", command.c_str());
  return used() - before;
}

Figures compileAll(const std::string& folder) {
  const auto source = [&](const char* name, const char* text) {
    // The stream is a temporary and closes at the end of this statement, so the text is written
    // out before the compiler reads it.
    std::ofstream(folder + name) << text << "\nint main() {}\n";
    return folder + name;
  };
  Figures f;
  f["standard headers"] = compile("-O2",
                                  source("/standard.cpp", "#include <iostream>\n#include <string>\n#include <vector>"));
  f["everything"] = compile("-O2", source("/everything.cpp", "#include \"ifc/file.h\""));
  for (const char* generated : {"schema", "descriptors", "entities", "selects", "create"})
    f["generated"] += compile("-O1", std::string(GENERATED "/ifc/") + generated + ".cpp");
  return f;
}

// Bars::measure reads these lines back and splits them at the first '=', so no name may contain
// one.
void print(const Figures& figures) {
  for (const auto& [name, value] : figures) std::printf("%s=%.6g\n", name.c_str(), value);
}

class Bars {
  std::map<std::string, std::vector<double>> all_;
  int missed_ = 0;
public:
  void measure(const std::string& command) {  // in a process of its own
    std::FILE* const out = ::popen(command.c_str(), "r");
    char line[200];
    while (std::fgets(line, sizeof line, out))
      if (char* const value = std::strchr(line, '=')) {
        *value = 0;
        // The '=' has become a zero, so line is the name alone, and each run adds one value to it.
        all_[line].push_back(std::atof(value + 1));
      }
    ::pclose(out);
  }
  // Five rounds give the third value in order, so one or two disturbed runs do not matter; an
  // unknown name gives 0.
  double median(const std::string& name) {
    std::vector<double>& values = all_[name];
    std::ranges::sort(values);
    return values.empty() ? 0 : values[values.size() / 2];
  }
  void compare(const char* what, double value, double bar) {
    std::printf("%-58s %6.2f   bar %5.2f%s\n", what, value, bar, value <= bar ? "" : "   MISSED");
    missed_ += value > bar;
  }
  int missed() const { return missed_; }
};

int compareAll(const std::string& self, const std::vector<std::string>& samples) {
  char folder[] = "/tmp/ifc_bars_XXXXXX";
  if (!::mkdtemp(folder)) return 2;
  const std::string step = std::string(folder) + "/large.ifc", json = std::string(folder) + "/large.json";
  repeat(samples, 200'000'000, step);
  renderAsJson(step, json);
  // Asked for here, as the folder is gone when the ratios are made.
  const double text = std::filesystem::file_size(step);

  Bars bars;
  bars.measure(self + " values " + step);
  // Needed before the rounds, because the command for page() carries it: 1 GB of values gives a
  // limit of 100 MB.
  const double limit = bars.median("values") / 10;
  const std::string paged = " paged " + step + " " + std::to_string(std::uint64_t(limit));
  // Every round runs everything once, so a slow spell of the machine spreads over all figures
  // instead of spoiling one.
  for (int round = 0; round < 5; ++round) {
    for (const std::string& run :
         {" lines " + step, " tree " + json, " load " + step, " warm-tree " + json, " warm-load " + step, paged})
      bars.measure(self + run);
    bars.measure(self + " compile " + folder);
  }
  std::filesystem::remove_all(folder);

  // The two yardsticks, measured on the same machine in the same rounds, so that ratios and not
  // seconds are held to a bar.
  const double tree = bars.median("tree"), headers = bars.median("standard headers");
  std::printf("%.0f MB: load %.2f s, check %.2f s, write %.2f s, JSON tree %.2f s, counting lines %.2f s\n", text / 1e6,
              bars.median("load"), bars.median("check"), bars.median("write"), tree, bars.median("lines"));
  bars.compare("load / building a document tree of the same in JSON", bars.median("load") / tree, 0.65);
  bars.compare("the same where fresh memory costs nothing", bars.median("warm load") / bars.median("warm tree"), 1);
  bars.compare("check / load", bars.median("check") / bars.median("load"), 1);
  bars.compare("write / the same", bars.median("write") / tree, 0.5);
  bars.compare("most memory while loading / text", bars.median("peak") / text, 1.4);
  bars.compare("memory held afterwards / text", bars.median("held") / text, 1.1);
  // page() does not part checking from loading, so both are in the divisor too.
  bars.compare("load and check a model ten times its limit / without one",
               bars.median("paged load") / (bars.median("load") + bars.median("check")), 2.5);
  bars.compare("most memory of a model ten times its limit / that limit", bars.median("paged") / limit, 2);
  bars.compare("compile a program that includes everything / a small one", bars.median("everything") / headers, 2.5);
  bars.compare("compile all generated sources / the same", bars.median("generated") / headers, 40);
  return bars.missed() != 0;
}

}  // namespace

int main(int argc, char** argv) {
  // Set just for one mode with one operand. "paged" takes two and is tested apart; whatever
  // matches no mode is taken as a list of samples.
  const std::string what = argc == 3 ? argv[1] : "";
  if (what == "load") print(loadAndWrite(argv[2]));
  else if (what == "warm-load") print(loadAgain(argv[2]));
  else if (what == "warm-tree") print(buildTreeAgain(argv[2]));
  else if (what == "values") print(countValues(argv[2]));
  else if (argc == 4 && !std::strcmp(argv[1], "paged")) print(page(argv[2], std::strtoull(argv[3], nullptr, 10)));
  else if (what == "tree") print(buildTree(argv[2]));
  else if (what == "lines") print(countLines(argv[2]));
  else if (what == "compile") print(compileAll(argv[2]));
  else if (argc > 1) return compareAll(std::filesystem::read_symlink("/proc/self/exe"), {argv + 1, argv + argc});
  else std::fputs("usage: bench_ifc_bars SAMPLE.ifc…\n", stderr);
  return argc > 1 ? 0 : 2;
}
