#include "runtime/DateTime.h"
#include <chrono>
#include <cmath>
#include <ctime>
#include "runtime/Exceptions.h"

namespace Vantrel::Tarsil {

using namespace Exceptions;
using namespace std::chrono;

constexpr std::int64_t kSecond = 10'000'000, kMinute = 60 * kSecond, kHour = 60 * kMinute, kDay = 24 * kHour;
constexpr std::int64_t kEnd = 3'652'059 * kDay;  // of the year 9999
constexpr sys_days kFirst = year(1) / 1 / 1, k1970 = year(1970) / 1 / 1;
constexpr std::int64_t kTicksTo1970 = (k1970 - kFirst).count() * kDay;

static year_month_day dateOf(std::int64_t ticks) { return kFirst + days(ticks / kDay); }

DateTime::DateTime(std::int64_t ticks, DateTimeKind kind) : ticks_(ticks), kind_(kind) {
  if (ticks < 0 || ticks >= kEnd)
    throw ArgumentOutOfRangeException("ticks", "The time must lie between the years 1 and 9999.");
}

DateTime::DateTime(int year, int month, int day, int hour, int minute, int second, DateTimeKind kind) : kind_(kind) {
  const year_month_day date{std::chrono::year(year), std::chrono::month(unsigned(month)),
                            std::chrono::day(unsigned(day))};
  const auto within = [](int value, int end) { return value >= 0 && value < end; };
  if (year < 1 || year > 9999 || !within(month, 13) || !within(day, 32) || !date.ok())
    throw ArgumentOutOfRangeException("", "There is no such date.");
  if (!within(hour, 24) || !within(minute, 60) || !within(second, 60))
    throw ArgumentOutOfRangeException("", "There is no such time of day.");
  ticks_ = (sys_days(date) - kFirst).count() * kDay + hour * kHour + minute * kMinute + second * kSecond;
}

int DateTime::get_Year() const { return int(dateOf(ticks_).year()); }
int DateTime::get_Month() const { return int(unsigned(dateOf(ticks_).month())); }
int DateTime::get_Day() const { return int(unsigned(dateOf(ticks_).day())); }
int DateTime::get_DayOfYear() const {
  const year_month_day date = dateOf(ticks_);
  return int((sys_days(date) - sys_days(date.year() / 1 / 1)).count()) + 1;
}
int DateTime::get_Hour() const { return int(ticks_ % kDay / kHour); }
int DateTime::get_Minute() const { return int(ticks_ % kHour / kMinute); }
int DateTime::get_Second() const { return int(ticks_ % kMinute / kSecond); }

DateTime DateTime::AddSeconds(double value) const {
  if (!(std::abs(value) < double(kEnd / kSecond)))
    throw ArgumentOutOfRangeException("value", "The time must lie between the years 1 and 9999.");
  return DateTime(ticks_ + std::int64_t(std::round(value * 1000)) * (kSecond / 1000), kind_);
}

// How far local time is ahead at this moment.
static std::int64_t ahead(std::time_t moment) {
  std::tm local{};
  localtime_r(&moment, &local);
  return local.tm_gmtoff * kSecond;
}

DateTime DateTime::ToUniversalTime() const {
  if (kind_ == DateTimeKind::Utc) return *this;
  std::tm clock{};
  clock.tm_year = get_Year() - 1900;
  clock.tm_mon = get_Month() - 1;
  clock.tm_mday = get_Day();
  clock.tm_hour = get_Hour();
  clock.tm_min = get_Minute();
  clock.tm_sec = get_Second();
  clock.tm_isdst = -1;
  return DateTime(ticks_ - ahead(std::mktime(&clock)), DateTimeKind::Utc);
}

DateTime DateTime::ToLocalTime() const {
  if (kind_ == DateTimeKind::Local) return *this;
  return DateTime(ticks_ + ahead((ticks_ - kTicksTo1970) / kSecond), DateTimeKind::Local);
}

ATime::ATime(const DateTime& dateTime) {
  if (dateTime.get_Kind() == DateTimeKind::Unspecified)
    throw ArgumentException(
        "Tarsil does not accept input DateTime objects if they are of kind DateTypeKind.Unspecified", "dateTime");
  const std::int64_t ticks = dateTime.ToUniversalTime().get_Ticks() - kTicksTo1970;
  if (ticks < 0)
    throw ArgumentException("Tarsil does not accept input DateTime objects before January 1, 1970 Utc", "dateTime");
  seconds = ticks / kSecond;
}

ATime::operator DateTime() const {
  return seconds == kUnset ? DateTime(kTicksTo1970) : DateTime(kTicksTo1970 + seconds * kSecond, DateTimeKind::Utc);
}

}  // namespace Vantrel::Tarsil
