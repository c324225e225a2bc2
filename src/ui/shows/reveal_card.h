// Shows a revealed order's card beside the board, long enough to be read. One at a time; a played card at the same edge
// keeps the outer place.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/catalogue/card_def.h"
#include "core/player/card_look.h"
#include "scene/control.h"

namespace qm {

class MasteryCrestFx;
class SpellCardCorner;

class RevealCard : public Control {
 public:
  static constexpr int LAYER = 44;
  static constexpr float GAP = 16;  // to a played card at the same edge
  static constexpr double IN_TIME = 0.3, FADE_TIME = 0.55, STAY = 1.7, MODULE_AFTER = 0.7, REVEAL_GAP = 0.3;
  static inline double gap_time = REVEAL_GAP;  // between two cards; 0: none

  explicit RevealCard(SpellCardCorner& played);

  struct Request {
    CardRef card;
    bool own = true;
    double pace = 1;
    Rect scene;                // what the order acts on
    CardRef module = nullptr;  // that the unit wears; it flies onto the card
    std::optional<Look> look;  // none: the player's own
  };
  void show_card(Request request);  // of several within one gap only the last is shown
  void make_way(double pace);       // the card leaves now, and the next one doesn't wait
  void clear();

  Control* current() const { return _holder.get(); }
  std::vector<std::string> history;  // names of all cards presented so far

 private:
  void _present(const Request& request);
  void _slide_in(Control& holder, double pace);
  void _forge_crest(const Request& request);
  void _fly_module(const Request& request);
  void _put_on_module(const Request& request);
  void _retire(double pace, bool quick);

  SpellCardCorner& _played;
  Ref<Control> _holder, _leaving, _module;
  Ref<MasteryCrestFx> _crest;
  std::optional<Request> _waiting;
  bool _in_gap = false, _on_right = false;
};

}  // namespace qm
