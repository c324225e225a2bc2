/*
 * Gives wall time and steady time, and converts wall time to UTC text and back. The readers first
 * look at one shared pair of optional values and turn to the system clocks when the one they need
 * is empty. The conversions do not read a clock: they work with whole days and seconds in integer
 * arithmetic.
 */
#include "base/clock.h"

#include <chrono>
#include <cmath>
#include <cstdio>
#include <optional>

#include "base/platform.h"

namespace qm {

namespace {

struct Hands {
  std::optional<double> unix_time;
  std::optional<int64_t> steady_ms;
};
Hands& hands() {
  static Hands set_by_tests;
  // Registered on the first use of either clock, so that a reset also drops the times set by
  // tests.
  static const bool registered = (on_reset(use_system_clocks), true);
  (void)registered;
  return set_by_tests;
}

// Counts from the first call, not from the launch of the program. The start is fixed before the
// second reading, so the result is not negative.
std::chrono::nanoseconds since_start() {
  static const auto start = std::chrono::steady_clock::now();
  return std::chrono::steady_clock::now() - start;
}

}  // namespace

double unix_time() {
  if (hands().unix_time) return *hands().unix_time;
  return std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
}

int64_t steady_ms() {
  if (hands().steady_ms) return *hands().steady_ms;
  return std::chrono::duration_cast<std::chrono::milliseconds>(since_start()).count();
}

double steady_seconds() {
  // Follows the same override as steady_ms(), so the two agree: 1500 ms reads as 1.5.
  if (hands().steady_ms) return static_cast<double>(*hands().steady_ms) / 1000;
  return std::chrono::duration<double>(since_start()).count();
}

void set_unix_time(double seconds) { hands().unix_time = seconds; }
void set_steady_ms(int64_t ms) { hands().steady_ms = ms; }
void use_system_clocks() { hands() = {}; }

// Days are counted from the first of March of the year 0, so that the leap day ends a year.
std::string utc_date(double unix_seconds) {
  // 719468 days lie between 0000-03-01 and 1970-01-01. Rounding down puts -1 second on the day
  // before, 1969-12-31.
  const int64_t days = static_cast<int64_t>(std::floor(unix_seconds / 86400)) + 719468;
  // An era is 400 years or 146097 days. The shift by 146096 makes the division round down for
  // negative days as well.
  const int64_t era = (days >= 0 ? days : days - 146096) / 146097, day_of_era = days - era * 146097;
  // For 1970-01-01, day 135080 of era 4 gives year 369 and day 306, which is month 10 from March:
  // January. January and February belong to the next calendar year, hence 369 + 1600 + 1 = 1970.
  const int64_t year_of_era = (day_of_era - day_of_era / 1460 + day_of_era / 36524 - day_of_era / 146096) / 365;
  const int64_t day_of_year = day_of_era - (365 * year_of_era + year_of_era / 4 - year_of_era / 100);
  const int64_t month_from_march = (5 * day_of_year + 2) / 153;
  const int64_t month = month_from_march < 10 ? month_from_march + 3 : month_from_march - 9;
  char text[64];
  std::snprintf(text, sizeof text, "%04lld-%02lld-%02lld",
                static_cast<long long>(year_of_era + era * 400 + (month <= 2 ? 1 : 0)), static_cast<long long>(month),
                static_cast<long long>(day_of_year - (153 * month_from_march + 2) / 5 + 1));
  return text;
}

std::string utc_time(double unix_seconds) {
  // The remainder of a negative number is negative, so a day is added and the remainder taken
  // again: -1 becomes 86399, or 23:59:59.
  const int64_t second = (static_cast<int64_t>(std::floor(unix_seconds)) % 86400 + 86400) % 86400;
  char text[16];
  std::snprintf(text, sizeof text, "T%02d:%02d:%02dZ", static_cast<int>(second / 3600),
                static_cast<int>(second / 60 % 60), static_cast<int>(second % 60));
  return utc_date(unix_seconds) + text;
}

double time_of(const std::string& utc) {
  int year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0;
  // All six numbers must be read; what follows the seconds, such as the "Z", is not looked at.
  if (std::sscanf(utc.c_str(), "%4d-%2d-%2dT%2d:%2d:%2d", &year, &month, &day, &hour, &minute, &second) != 6) return 0;
  const int64_t from_march = month > 2 ? month - 3 : month + 9, years = month > 2 ? year : year - 1;
  const int64_t days = years * 365 + years / 4 - years / 100 + years / 400 + (153 * from_march + 2) / 5 + day - 1;
  return static_cast<double>((days - 719468) * 86400 + hour * 3600 + minute * 60 + second);
}

}  // namespace qm
