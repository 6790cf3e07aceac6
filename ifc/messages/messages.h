// What the toolkit has to say while it reads, writes and checks: numbered messages, counted by severity.
//
// A message is a code, a context and the values that stand in its text:
//   report(20046, Checking{instance.number, attribute});
//   report(10022, AtLine{path, line, column}, "x");
// Texts are put together only when somebody listens. Nothing reacts to a message afterwards.
#pragma once
#include <concepts>
#include <cstdint>
#include <exception>
#include <initializer_list>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

enum IfcMsgType { IfcMsgInfo, IfcMsgWarning, IfcMsgError, IfcMsgFailure };  // a code divided by 10000

// Keeps and counts the lines that are reported while it is the current sink.
class IfcMsgSink {
  std::vector<std::string> lines_;
  std::uint32_t counts_[3] = {};
  std::uint32_t limit_ = 0;
  std::vector<std::pair<int, std::uint32_t>> ofCode_;
public:
  IfcMsgSink() = default;
  IfcMsgSink(const IfcMsgSink&) = delete;
  IfcMsgSink& operator=(const IfcMsgSink&) = delete;
  ~IfcMsgSink();

  // A code from 30000 up ends the operation that reported it.
  void Report(int code, std::string_view text);
  void Clear();

  const std::vector<std::string>& GetMessages() const { return lines_; }  // the oldest first
  // Also of lines that the limit keeps out. Failures, from 30000 up, are among the messages and in none of these.
  std::uint32_t GetInfoCount() const { return counts_[IfcMsgInfo]; }
  std::uint32_t GetWarningCount() const { return counts_[IfcMsgWarning]; }
  std::uint32_t GetErrorCount() const { return counts_[IfcMsgError]; }

  // Keeps and prints no more than so many lines of each code, and goes on counting. 0: all of them.
  void SetLimit(std::uint32_t linesOfEachCode) { limit_ = linesOfEachCode; }
};

// Null for none; answers the one before. The thread in which the process began sets the sink of all threads. Another
// thread sets one for itself alone, until it sets that of all again.
IfcMsgSink* IfcSetCurrentSink(IfcMsgSink*);
IfcMsgSink* IfcGetCurrentSink();

using IfcMsgCallback = int (*)(const char* line);
int IfcPrintMsg(const char* line);                 // to standard output: the callback at the start
IfcMsgCallback IfcSetMsgCallback(IfcMsgCallback);  // null: lines are only kept; answers the one before
// Lines go to standard output again; answers the one before.
IfcMsgCallback IfcResetMsgCallback();
// To the current sink; lost when there is none.
void IfcReportToCurrentFile(unsigned code, std::string_view text);

namespace ifc {

// Thrown by a report with a code from 30000 up, and caught where the toolkit was entered.
struct FatalMessage : std::exception {
  const char* what() const noexcept override { return "a fatal message was reported"; }
};

// Where a message comes from. Each gives the text its beginning.
struct Nowhere {};
struct Reading {  // an attribute of a record, or of one part of it
  std::uint32_t instance;
  std::uint32_t attribute;  // from 1
  std::string_view part = {};
};
struct Checking {
  std::uint32_t instance;
  std::uint32_t attribute = 0;  // from 1; 0: the instance as a whole
};
struct InHeader {
  std::string_view record, attribute;
};
struct AtLine {
  std::string_view path;
  std::uint64_t line, column;
};
struct InLayout {
  std::uint32_t instance;
};

std::string describe(Nowhere);
std::string describe(const Reading&);
std::string describe(const Checking&);
std::string describe(const InHeader&);
std::string describe(const AtLine&);
std::string describe(const InLayout&);

inline std::string show(std::string_view text) { return std::string(text); }
inline std::string show(char c) { return std::string(1, c); }
std::string show(double);  // as "%.16g"
template<std::integral Number> std::string show(Number n) { return std::to_string(n); }
// "s" after everything but one.
inline std::string_view plural(std::uint64_t count) { return count == 1 ? "" : "s"; }

std::string messageText(int code, std::initializer_list<std::string> values);  // of the catalogue

template<class Where, class... Values> void report(int code, const Where& where, const Values&... values) {
  if (IfcMsgSink* sink = IfcGetCurrentSink())
    sink->Report(code, describe(where).append(messageText(code, {show(values)...})));
}

}  // namespace ifc
