// The two clocks of the program. Tests can set both.
#pragma once

#include <cstdint>
#include <string>

namespace qm {

double unix_time();   // seconds since 1970, with fraction
int64_t steady_ms();  // milliseconds since the start, never backwards
double steady_seconds();

void set_unix_time(double seconds);  // stands still until the next call
void set_steady_ms(int64_t ms);
void use_system_clocks();

std::string utc_date(double unix_seconds);  // "2026-12-31"
std::string utc_time(double unix_seconds);  // "2026-12-31T23:59:59Z"
double time_of(const std::string& utc);     // the reverse of utc_time; 0 for any other text

}  // namespace qm
