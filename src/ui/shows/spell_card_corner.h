// Shows the spells and modules of a turn one at a time, large at an edge of the window. Each slides in, can be read,
// and fades or flies into the unit that installs it.
#pragma once

#include <deque>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "base/task.h"
#include "core/catalogue/card_def.h"
#include "scene/control.h"

namespace qm {

class SpellCardCorner : public Control {
 public:
  static constexpr std::string_view NAME = "SpellCardCorner";
  static constexpr int LAYER = 45;
  static constexpr double IN_TIME = 0.32, OUT_TIME = 0.25, FADE_TIME = 0.5, FLY_HOLD = 0.3, FLY_TIME = 0.4,
                          PLAY_GAP = 0.3;
  static double stay_time(double pace) { return 2.2 * pace; }
  static inline double gap_time = PLAY_GAP;  // between two cards; 0: none

  SpellCardCorner();

  struct Fly {
    std::function<Rect()> rect;                // the target on the stage, asked when the flight starts
    std::function<void(bool landed)> on_land;  // called once, whatever happens
  };
  struct Request {
    CardRef card;
    bool own = true;
    double pace = 1;
    Rect scene;                                // what it acts on, if anything
    std::function<void(Control& from)> shown;  // `from` lives exactly as long as the card is the current one
    std::optional<Fly> fly;
  };
  void enqueue(Request request);
  void make_way(double pace);  // a card at rest leaves now, and the next one doesn't wait
  void clear();                // at once; `on_land` of waiting and flying cards gets false

  Signal<bool> presented;  // a card takes this edge; true: the right one
  bool occupies(bool on_right) const { return _anchor && _on_right == on_right; }
  bool on_right() const { return _on_right; }        // of the last card
  Control* anchor() const { return _anchor.get(); }  // where the current card rests; null when there is none
  int queue_size() const { return static_cast<int>(_queue.size()); }
  std::vector<std::string> history;  // names of all cards presented so far

 private:
  Task<> _present_all();
  Task<> _present(Request request);
  Task<> _fly(Ref<Control> holder, double pace);
  void _slide_in(Control& holder, Vec2 from, double pace);
  void _retire(Control& holder, double pace);

  std::deque<Request> _queue;
  std::optional<Fly> _current_fly;
  Ref<Control> _anchor, _holder;
  bool _on_right = false, _presenting = false;
};

}  // namespace qm
