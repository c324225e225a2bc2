// What every card, module and reprisal did in one match, seat by seat. The server feeds it the events of every
// resolution and reports it with the result.
#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <string_view>

#include "base/json_fwd.h"
#include "core/battle/event.h"

namespace qm {

class CardStats {
 public:
  static constexpr std::string_view PLAYED = "played", DAMAGE_UNITS = "damage_units", DAMAGE_BASE = "damage_base",
                                    KILLS = "kills", DAMAGE_TAKEN = "damage_taken";
  using Totals = std::map<std::string, std::map<std::string, int64_t>>;  // item id -> statistic -> total above 0

  void feed(const Events& events);
  Totals of(int seat) const { return seat == 0 || seat == 1 ? seats[seat] : Totals(); }

  std::array<Totals, 2> seats;
  std::map<int, int64_t> base_damage;  // by the seat that dealt it; -1: nobody
  std::map<int, int64_t> unit_damage;  // the same, with all that the result of a match counts

 private:
  void _read(const Event& event);
  void _add(int seat, const std::string& item, std::string_view statistic, int64_t amount = 1);
};

}  // namespace qm
