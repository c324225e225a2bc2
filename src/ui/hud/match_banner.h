// The large announcement in the middle of the battle screen: turns, combat windows, reveals, day and night. One shows
// at a time and at most one waits; a waiting one speeds up the current one.
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "scene/tween.h"
#include "scene/widgets.h"

namespace qm {

class MatchBanner : public Control {
 public:
  static constexpr int LAYER = 50;
  static constexpr float BASE_FONT = 76;
  static constexpr double IN_TIME = 0.38, HOLD = 0.7, OUT_TIME = 0.3;
  static constexpr float HURRY_SPEED = 1.8f;
  struct KindColor {
    std::string_view kind;
    Color color;
  };
  static constexpr KindColor KIND_COLORS[] = {
      {"turn", {0.96f, 0.78f, 0.35f}}, {"reveal", {0.55f, 0.85f, 1}}, {"normal", {1, 0.55f, 0.4f}},
      {"quick", {1, 0.9f, 0.35f}},     {"combat", {1, 0.45f, 0.4f}},  {"day", {1, 0.82f, 0.42f}},
      {"night", {0.62f, 0.72f, 1}},
  };

  MatchBanner();
  void announce(const std::string& text, std::string_view kind = "combat", double pace = 1);
  void skip();                                     // the current and the waiting announcement
  void make_way(const std::vector<Rect>& places);  // the announcement leaves quickly if it covers any of these
  bool is_showing() const { return _holder.alive(); }
  double remaining(std::string_view kind) const;  // seconds left of the current one if it is of this kind, else 0

  static Color color_of(std::string_view kind);
  static std::string_view kind_of_window(std::string_view text);  // of a combat window, by its translated text
  static int font_size_for(std::string_view text, float width = 0);

  std::vector<std::pair<std::string, std::string>> history;  // text and kind of every one that was shown

 private:
  void _start(const std::string& text, const std::string& kind);
  void _finish();

  Ref<Control> _holder, _label;
  std::string _kind, _next_text, _next_kind;
  bool _waiting = false;
  TweenRef _animation;
  double _pace = 1;
  int64_t _ends_ms = 0;
};

}  // namespace qm
