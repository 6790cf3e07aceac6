// What the application did, line by line: the latest in memory, all of them in a file when the host names one.
#pragma once
#include <deque>
#include <string>

namespace Vantrel::Engine {

class Journal {
  static constexpr std::size_t kept = 10'000;  // lines in memory
  std::deque<std::string> lines_;
  std::string path_;
  int file_ = -1;
public:
  Journal() = default;
  Journal(const Journal&) = delete;
  ~Journal();
  void record(const std::string& path);  // from now on, at the end of that file; an empty path ends it
  const std::string& getRecordingJournalFilename() const { return path_; }  // empty: no file

  void push_back(std::string comment);
  void writeComment(const std::string& comment, bool timeStamp);

  const std::string& operator[](std::size_t i) const { return lines_.at(i); }
  const std::string& front() const { return lines_.front(); }
  const std::string& back() const { return lines_.back(); }
  std::size_t size() const { return lines_.size(); }
  auto begin() const { return lines_.begin(); }
  auto end() const { return lines_.end(); }
};

}  // namespace Vantrel::Engine
