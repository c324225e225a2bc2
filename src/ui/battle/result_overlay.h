// The dimmed layer over the board with a title, a text and one or two buttons: hand-overs of the device, questions, and
// the end of a match with its summary and rewards.
#pragma once

#include <functional>
#include <string>

#include "scene/widgets.h"

namespace qm {

class ResultOverlay : public Control {
 public:
  static constexpr Sides MARGIN{28, 18};
  static constexpr float LEAST_WIDTH = 620;
  static constexpr Color SHADE{0, 0, 0, 0.72f}, OPAQUE{0.035f, 0.03f, 0.075f, 1};

  ResultOverlay();

  struct Choice {
    std::string text;  // empty: no such button
    std::function<void()> action;
  };
  // `opaque`: nothing behind it shows, for the moment in which the device changes hands.
  void open(const std::string& title, const std::string& body, Choice primary, Choice secondary = {},
            bool opaque = false);
  void advise_against_first();  // it loses something: the second choice is golden and has the focus
  void close_others();          // dialogs and the glossary
  bool is_open() const { return visible(); }
  bool is_opaque() const { return _opaque; }
  bool back();                // the second choice, if there is one
  void hold(double seconds);  // ignores the buttons so long: a player who hurried may still be pressing

  // What stands between text and buttons; both are removed at the next `open`
  void show_summary(std::unique_ptr<Control> summary);
  void show_rewards(std::unique_ptr<Control> rewards);
  void select_tab(std::string_view tab);  // "rewards", "stats"
  const std::string& tab() const { return _tab; }
  void fit();
  // Keeps a share of the window free for the scene of a match's end, above the panel or left of it, until the next
  // `open`. `share` is called for every new size.
  void keep_free(std::function<Vec2()> share);
  bool has_scene_beside() const { return _free.x > 0; }
  Vec2 room() const;  // left for the panel, in the panel's units, which are larger in tall windows

  Panel* panel = nullptr;
  Label *title = nullptr, *body = nullptr;
  Button *primary = nullptr, *secondary = nullptr;

  void draw(Canvas& canvas) override;
  void resized() override { _place(); }

 private:
  void _build();
  void _place();
  void _sync_tabs();
  std::string _tab;
  std::function<Vec2()> _share;
  Vec2 _free;  // the last value of `_share`
  Center* _stand = nullptr;
  Column* _column = nullptr;
  Row* _tab_bar = nullptr;
  Button *_tab_rewards = nullptr, *_tab_stats = nullptr;
  Scroll* _rewards = nullptr;
  Margin* _summary = nullptr;
  Choice _first, _second;
  Button* _advised = nullptr;  // keys find it first
  bool _opaque = false, _fit_again = false, _held = false;
};

}  // namespace qm
