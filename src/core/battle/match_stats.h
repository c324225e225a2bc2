// A ledger of the damage that each card dealt in one match. The battle screen feeds it every event it plays back and
// shows its summary at the end.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "core/battle/event.h"

namespace qm {

class MatchStats {
 public:
  static constexpr std::array UNIT_KINDS = {EventKind::hit, EventKind::death_hit, EventKind::reflect,
                                            EventKind::spell_hit};  // damage to units

  struct Row {
    std::string name;
    CardRef card = no_card();  // empty for a card known from events only
    int copies = 1;
    bool played = false;
    int units = 0, base = 0, total = 0;        // damage dealt
    int pct = 0, units_pct = 0, base_pct = 0;  // shares of the seat's damage
    bool mvp = false;                          // the seat's best card
  };
  struct Summary {
    std::vector<Row> rows;
    int total = 0, units = 0, base = 0;
  };

  void add_event(const Event& event);
  void reset() { _ledger = {}; }
  int total(int seat) const;
  Summary summary(int seat, const Cards& deck, const Cards& played, bool show_unplayed) const;

 private:
  struct Dealt {
    std::string card;
    int units = 0, base = 0;
  };
  std::array<std::vector<Dealt>, 2> _ledger;  // in the order in which the cards first dealt damage
};

}  // namespace qm
