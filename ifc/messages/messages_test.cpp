/*
 * Checks the messages from the outside: the lines a sink keeps, what reaches the callback, the
 * counters, and which sink a thread reports to. The fixture gives each test a fresh sink and a
 * callback that collects lines in a global vector, so that both can be compared.
 */
#include "ifc/messages/messages.h"
#include <gtest/gtest.h>
#include <atomic>
#include <thread>
#include "ifc/test_model.h"

using namespace ifc;

namespace {

// Global because the callback is a plain function pointer and can carry no state.
std::vector<std::string> printed;
int print(const char* line) {
  printed.emplace_back(line);
  return 0;
}

struct Messages : testing::Test {
  Messages() {
    printed.clear();
    IfcSetCurrentSink(&sink);
    IfcSetMsgCallback(print);
  }
  // Only the callback needs resetting. The sink is a member and takes itself out of use when it is
  // destroyed after this body.
  ~Messages() override { IfcResetMsgCallback(); }
  IfcMsgSink sink;
};

// Uses the last codes of the warnings and errors to pin the borders. The two failures are kept and
// printed although they throw, and appear in none of the counters.
TEST_F(Messages, CarryTheirSeverity) {
  sink.Report(0, "a");
  sink.Report(19999, "b");
  sink.Report(29999, "c");
  EXPECT_THROW(sink.Report(30000, "d"), FatalMessage);
  EXPECT_THROW(sink.Report(45000, "e"), FatalMessage);
  const std::vector<std::string> expected{"          0: a", "Warning   19999: b", "Error     29999: c",
                                          "Failure   30000: d", "45000: e"};
  EXPECT_EQ(sink.GetMessages(), expected);
  EXPECT_EQ(printed, expected);
  EXPECT_EQ(sink.GetInfoCount(), 1u);
  EXPECT_EQ(sink.GetWarningCount(), 1u);
  EXPECT_EQ(sink.GetErrorCount(), 1u);
  sink.Clear();
  EXPECT_TRUE(sink.GetMessages().empty());
  EXPECT_EQ(sink.GetErrorCount(), 0u);
}

TEST_F(Messages, GoToTheCurrentSinkAndTheCallback) {
  EXPECT_EQ(IfcSetMsgCallback(nullptr), print);
  report(20045, Nowhere());
  EXPECT_EQ(sink.GetMessages(), std::vector<std::string>{"Error     20045: Process was aborted!"});
  EXPECT_TRUE(printed.empty());
  IfcSetMsgCallback(print);
  {
    // When this sink dies the current one becomes null and does not go back to the one before,
    // which is why the two reports after the block are lost and sink still has its single error.
    IfcMsgSink other;
    EXPECT_EQ(IfcSetCurrentSink(&other), &sink);
    report(20045, Nowhere());
    EXPECT_EQ(other.GetErrorCount(), 1u);
  }
  EXPECT_EQ(IfcGetCurrentSink(), nullptr);  // it went with its sink
  report(20045, Nowhere());
  IfcReportToCurrentFile(20045, "nobody listens");
  EXPECT_EQ(sink.GetErrorCount(), 1u);
  // The one printed line came from the inner sink; the first report had no callback.
  EXPECT_EQ(printed.size(), 1u);
}

TEST_F(Messages, SayWhereTheyComeFrom) {
  report(20028, Reading{12, 2});
  report(20028, Reading{12, 1, "IFCWALL"});
  report(20046, Checking{12, 3});
  report(20055, Checking{12});
  report(20053, InHeader{"FILE_NAME", "name"}, 257);
  report(20030, AtLine{"t.ifc", 8, 30}, 'x');
  report(20019, InLayout{7}, "IFCROOT");
  EXPECT_EQ(sink.GetMessages(),
            (std::vector<std::string>{
                "Error     20028: Instance #12, attribute 2: Missing attribute!",
                "Error     20028: Instance #12, partial entity IFCWALL, attribute 1: Missing attribute!",
                "Error     20046: Instance #12, attribute 3: The attribute shall have a value ($ is not allowed)!",
                "Error     20055: Instance #12: The instance is empty (it shall contain at least one partial entity "
                "instance)!",
                "Error     20053: Header entity <FILE_NAME>, attribute <name>: The string shall contain at most 256 "
                "characters but it contains 257!",
                "Error     20030: <t.ifc>, line 8, column 30: Expecting (') at the end of the text string; found <x>!",
                "Error     20019: Reading instance #7: Entity <IFCROOT> is an abstract supertype that may not be "
                "instantiated without any of its subtypes!"}));
}

TEST_F(Messages, OfAThreadAreItsOwn) {
  IfcSetMsgCallback(nullptr);
  std::vector<std::thread> threads;
  std::atomic<int> wrong = 0;
  for (std::size_t t = 0; t < 4; ++t)
    threads.emplace_back([&, t] {
      // The expected number of messages runs through 0 to 3 and is shifted by the number of the
      // thread, so messages that strayed between threads would show as a wrong count.
      for (std::size_t n = 0; n < 500; ++n) {
        std::string records = "#1=IFCCARTESIANPOINT((1.,2.));";
        for (std::size_t i = 0; i < (n + t) % 4; ++i) records += "#2=IFCNOTHING();";
        // Also checks that the shared sink is current again after the Model is done.
        wrong += Model(records).messages.size() != (n + t) % 4 || IfcGetCurrentSink() != &sink;
      }
      // One warning from each of the four threads, sent to the shared sink.
      report(10010, Nowhere());
    });
  for (std::thread& t : threads) t.join();
  EXPECT_EQ(wrong, 0);
  EXPECT_EQ(sink.GetErrorCount(), 0u);
  EXPECT_EQ(sink.GetWarningCount(), 4u);  // of threads without one
}

// Two of the five lines with 10010 are kept and the one with 10011, which makes 3, while all 6 are
// counted.
TEST_F(Messages, CanBeLimitedAndStillCount) {
  sink.SetLimit(2);
  for (int i = 0; i < 5; ++i) report(10010, Nowhere());
  report(10011, Nowhere());
  EXPECT_EQ(sink.GetMessages().size(), 3u);
  EXPECT_EQ(printed.size(), 3u);
  EXPECT_EQ(sink.GetWarningCount(), 6u);
}

}  // namespace
