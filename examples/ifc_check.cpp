// Reads an IFC2X3 file, says what is wrong with it and what it holds, and writes it again when asked.
//
//   ifc_check IN.ifc [OUT.ifc]
//
// Ends with 0 when there was no error, neither in the text nor against the schema, 1 when there were some, 2 when a
// file could not be read or written. A file of another schema than IFC2X3 is an error, and is not written.
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <map>
#include <string>
#include <vector>

#include "ifc/file.h"

namespace {

using Clock = std::chrono::steady_clock;

// Shows on a terminal how far it is, once an operation has taken a second.
class CheckedFile : public IfcFile {
public:
  void Progress(std::uint32_t done, std::uint32_t total, std::uint32_t phase) override {
    if (phase != phase_) {
      phase_ = phase;
      next_ = Clock::now() + std::chrono::seconds(1);
    }
    if (!terminal_ || ++calls_ % 1024 || Clock::now() < next_) return;
    static constexpr const char* doing[] = {"Reading", "Writing", "Checking"};
    std::fprintf(stderr, "\r%s: %.0f %%", doing[phase], 100.0 * done / std::max(total, 1u));
    next_ = Clock::now() + std::chrono::milliseconds(100);
    shown = true;
  }
  static inline bool shown = false;

private:
  const bool terminal_ = ::isatty(STDERR_FILENO);
  std::uint32_t phase_ = UINT32_MAX, calls_ = 0;
  Clock::time_point next_;
};

void clearProgress() {
  if (std::exchange(CheckedFile::shown, false)) std::fputs("\r\x1B[K", stderr);
}

int printMessage(const char* line) {
  clearProgress();
  return std::printf("%s\n", line);
}

void printTable(const IfcFile& file) {
  std::map<std::string, std::size_t> counts;
  std::size_t all = 0;
  for (IfcInstance* i = file.GetFirstInstance(); i; i = i->GetNext())
    if (const IfcAnyHandle instance(i); instance.IsSimpleInstance()) {
      ++counts[instance.GetTypeName()];
      ++all;
    }
  std::vector<std::pair<std::string, std::size_t>> rows(counts.begin(), counts.end());
  std::ranges::stable_sort(rows, std::greater(), &std::pair<std::string, std::size_t>::second);
  for (const auto& [name, count] : rows) std::printf("%9zu  %s\n", count, name.c_str());
  std::printf("%9zu  instances of %zu entities\n", all, rows.size());
}

void printSummary(const IfcMsgSink& messages) {
  const std::uint32_t errors = messages.GetErrorCount(), warnings = messages.GetWarningCount(),
                      notes = messages.GetInfoCount();
  std::printf("%u errors, %u warnings, %u notes\n", errors, warnings, notes);
  const std::size_t all = std::size_t{errors} + warnings + notes, shown = messages.GetMessages().size();
  if (shown < all) std::printf("%zu more of the same kinds go only into a file or a pipe\n", all - shown);
}

}  // namespace

int main(int argc, char** argv) {
  if (argc < 2 || argc > 3) {
    std::fputs("usage: ifc_check IN.ifc [OUT.ifc]\n", stderr);
    return 2;
  }
  IfcMsgSink messages;
  if (::isatty(STDOUT_FILENO)) messages.SetLimit(100);  // of each kind; a broken file can have millions
  IfcSetCurrentSink(&messages);
  IfcSetMsgCallback(printMessage);

  CheckedFile file;
  const bool good = file.ReadFileData(argv[1]);
  clearProgress();
  if (!good && !file.GetFileSchema().HasValue() && file.GetCount() == 0) return 2;  // not even a header
  printTable(file);
  printSummary(messages);

  const bool sound = good && messages.GetErrorCount() == 0;
  if (argc == 3 && file.IsWritable()) {
    const IfcConfClass level = file.GetConfClass() == IfcLevel22 ? IfcLevel22 : IfcLevel21;  // as it was
    const bool written = file.WriteFileData(argv[2], level, file.GetFileName(), file.GetFileDescription());
    clearProgress();
    if (!written) return 2;
  }
  return sound ? 0 : 1;
}
