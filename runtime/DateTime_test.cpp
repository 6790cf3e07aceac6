#include "runtime/DateTime.h"
#include <gtest/gtest.h>
#include "runtime/Exceptions.h"

using namespace Vantrel::Tarsil;
using Exceptions::ArgumentException, Exceptions::ArgumentOutOfRangeException;

static std::string written(const DateTime& t) {
  char text[40];
  std::snprintf(text, sizeof text, "%04d-%02d-%02d %02d:%02d:%02d", t.get_Year(), t.get_Month(), t.get_Day(),
                t.get_Hour(), t.get_Minute(), t.get_Second());
  return text + std::string(" ") + Vantrel::nameOf(t.get_Kind());
}

struct InBerlin : testing::Test {  // an hour ahead, two in summer
  const std::string before = std::getenv("TZ") ? std::getenv("TZ") : "";
  InBerlin() { set("CET-1CEST,M3.5.0,M10.5.0/3"); }
  ~InBerlin() override { set(before); }
  static void set(const std::string& zone) {
    zone.empty() ? unsetenv("TZ") : setenv("TZ", zone.c_str(), 1);
    tzset();
  }
};

TEST_F(InBerlin, LocalAndUniversalTimesNameTheSameMoment) {
  const DateTime summer(2012, 7, 1, 1, 30, 0, DateTimeKind::Local), winter(2012, 1, 1, 0, 30, 0, DateTimeKind::Local);
  EXPECT_EQ(written(summer.ToUniversalTime()), "2012-06-30 23:30:00 Utc");
  EXPECT_EQ(written(winter.ToUniversalTime()), "2011-12-31 23:30:00 Utc");
  EXPECT_EQ(written(summer.ToUniversalTime().ToLocalTime()), written(summer));
  EXPECT_EQ(ATime(summer), ATime(summer.ToUniversalTime()));
  EXPECT_EQ(written(DateTime(ATime(summer))), "2012-06-30 23:30:00 Utc");
}

TEST(DateTime, KnowsTheCalendar) {
  EXPECT_EQ(DateTime(2012, 12, 31).get_DayOfYear(), 366);
  EXPECT_EQ(written(DateTime(2012, 2, 28, 23, 59, 59).AddSeconds(1)), "2012-02-29 00:00:00 Unspecified");
  EXPECT_EQ(DateTime(1, 1, 1).get_Ticks(), 0);
  EXPECT_EQ(DateTime(9999, 12, 31).get_Ticks(), 3155378112000000000);
  EXPECT_THROW(DateTime(2011, 2, 29), ArgumentOutOfRangeException);
  EXPECT_THROW(DateTime(2011, 2, 1, 24), ArgumentOutOfRangeException);
  EXPECT_THROW(DateTime(9999, 12, 31).AddSeconds(1e6), ArgumentOutOfRangeException);
}

TEST(ATime, HoldsSecondsSince1970) {
  const DateTime first(1970, 1, 1, 0, 0, 0, DateTimeKind::Utc);
  EXPECT_EQ(ATime(first).seconds, 0);
  EXPECT_EQ(written(DateTime(ATime(first))), "1970-01-01 00:00:00 Utc");
  EXPECT_EQ(written(DateTime(ATime())), "1970-01-01 00:00:00 Unspecified") << "never set";
  const auto refusal = [](const DateTime& t) -> std::string {
    try {
      return std::to_string(ATime(t).seconds);
    } catch (const ArgumentException& x) { return x.get_Message(); }
  };
  EXPECT_EQ(refusal(first.AddSeconds(-1)),
            "Tarsil does not accept input DateTime objects before January 1, 1970 Utc\nParameter name: dateTime");
  EXPECT_EQ(refusal(DateTime(2012, 1, 1)),
            "Tarsil does not accept input DateTime objects if they are of kind DateTypeKind.Unspecified\nParameter "
            "name: dateTime");
}
