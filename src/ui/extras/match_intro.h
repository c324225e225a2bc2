// Both players meet, before the first hand can be seen: two halves slide together along a blade of light, hold for a
// moment and fade. It covers the screen, can be skipped after a moment, and frees itself when it is over.
#pragma once

#include <array>
#include <string>

#include "ui/extras/intro_half.h"

namespace qm {

class MatchIntro : public Control {
 public:
  static constexpr double MIN_SECONDS = 1.6, STATIC_MIN_SECONDS = 1, SKIP_AFTER = 0.8, SLIDE_TIME = 0.45,
                          POP_TIME = 0.35, FADE_TIME = 0.25;
  static constexpr float SKEW = 0.05f;  // how far the divide leans, as a share of the window's longer side

  MatchIntro(const IntroPlayer& you, const IntroPlayer& rival, const std::string& board);
  Signal<> finished;  // before it fades

  void set_match_ready(bool ready) { _ready = ready; }  // false: the intro waits beyond its time
  bool skippable() const { return !is_finished && elapsed >= SKIP_AFTER; }
  bool skip();
  void finish();
  double min_seconds = MIN_SECONDS, elapsed = 0;
  bool is_finished = false;

  // Both halves, the player's first. `slide` 0: apart and outside the window, 1: they meet
  static std::array<Polygon, 2> halves(Vec2 window, float slide = 1);

  void entered() override;
  void update(double dt) override;
  void resized() override { _lay_out(); }
  void input(InputEvent& event) override;
  void early_input(InputEvent& event) override;

 private:
  class Blade;
  class Seal;
  class Sweep;
  void _build_footer(const std::string& board);
  void _lay_out();
  void _place_footer();
  void _slide_to(float share);
  void _meet();  // the halves have come together: light
  void _animate();

  std::array<IntroHalf*, 2> _halves;
  std::array<Blade*, 2> _blades;
  Seal* _seal;
  Control* _night;
  Column* _footer;
  Sweep* _sweep;
  Label *_status, *_hint;
  float _slide = 1;
  bool _ready = true, _animated = false;
};

}  // namespace qm
