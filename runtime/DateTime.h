// Dates with times, as add-ins use them, and as the engine keeps them.
#pragma once
#include <compare>
#include <tuple>
#include "runtime/Enum.h"

namespace Vantrel::Tarsil {

ENUM(DateTimeKind, Unspecified, Utc, Local)

class DateTime {
  std::int64_t ticks_ = 0;  // of 100 nanoseconds, since the first of January of the year 1
  DateTimeKind kind_ = DateTimeKind::Unspecified;
public:
  DateTime() = default;
  explicit DateTime(std::int64_t ticks, DateTimeKind kind = DateTimeKind::Unspecified);
  DateTime(int year, int month, int day, int hour = 0, int minute = 0, int second = 0,
           DateTimeKind kind = DateTimeKind::Unspecified);
  std::int64_t get_Ticks() const { return ticks_; }
  DateTimeKind get_Kind() const { return kind_; }
  int get_Year() const;
  int get_Month() const;
  int get_Day() const;
  int get_DayOfYear() const;
  int get_Hour() const;
  int get_Minute() const;
  int get_Second() const;
  DateTime AddSeconds(double value) const;
  DateTime ToUniversalTime() const;  // an unspecified time counts as local here, and as universal below
  DateTime ToLocalTime() const;
  // By the clock alone: the kinds are not compared.
  friend bool operator==(const DateTime& a, const DateTime& b) { return a.ticks_ == b.ticks_; }
  friend auto operator<=>(const DateTime& a, const DateTime& b) { return a.ticks_ <=> b.ticks_; }
};

struct ATime {  // of the engine: whole seconds since 1970, universal time
  static constexpr std::int64_t kUnset = -1;
  std::int64_t seconds = kUnset;
  ATime() = default;
  explicit ATime(const DateTime& dateTime);  // refuses times before 1970, and those that could mean any place
  explicit operator DateTime() const;        // an unset one: the beginning of 1970, unspecified
  static constexpr auto members() { return std::tuple(&ATime::seconds); }
  friend bool operator==(const ATime&, const ATime&) = default;
};

}  // namespace Vantrel::Tarsil
