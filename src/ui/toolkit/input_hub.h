// Remembers which device the player used last and acts on it: the bar with control hints at the bottom of the screen,
// word of gamepads that come and go, and a focus for keys and pad whenever nothing has it. Lives for the whole run.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "scene/node.h"
#include "scene/widgets.h"
#include "ui/toolkit/game_input.h"

namespace qm {

class InputHub : public Node {
 public:
  static constexpr std::string_view NAME = "InputHub";
  static constexpr int BAR_LAYER = 110;
  static constexpr double TOAST_SECONDS = 2.4;
  static constexpr int MODAL_DEPTH = 100;  // beside a battle cursor only what is drawn this high takes the focus

  // The device
  using Source = GameInput::Source;
  static Source source();
  static void force_source(Source source);
  static bool keys_active();          // keyboard or pad
  static bool using_pad();            // which signs the hints show
  static Signal<>& device_changed();  // for what `write` can't change

  // Texts that tell what to do. A text has a form for each device (I18n::use_device); `words` is asked for it now, and
  // again whenever the player takes up another device.
  static void write(Label& label, std::function<std::string()> words);
  static std::string sign(std::string_view action);  // the key or button of an action: "[Enter]", "(A)"

  // The hint bar. Pairs of an action and what it does here; they stay until their owner clears them or is gone, and
  // wait while the owner is hidden or lies below an open dialog. Of several owners the latest counts.
  using Hints = std::vector<std::pair<std::string, std::string>>;
  static void set_hints(Node& owner, Hints hints);
  static void ask_hints(Node& owner, std::function<Hints()> ask);  // asked each frame; no hints: the usual ones
  static void clear_hints(const Node& owner);
  static Hints hints();  // those of this moment
  static bool shows_hints_of(const Node& owner);
  static void set_caption(const std::string& text);             // a line above them, gone with them
  static Hints default_hints(bool back = true);                 // back: escape and the pad's B mean something
  static std::string hints_text(const Hints& hints, bool pad);  // GameInput::UP stands for all four directions
  static bool bar_visible();
  static float bar_room();  // what of the window's foot it covers now

  // When the bar shows: "auto", "always" or "never"
  static const std::string& hints_mode();
  static void set_hints_mode(std::string_view mode, bool save = true);
  static void cycle_hints_mode();
  static std::string hints_button_text();

  static void show_toast(const std::string& text);

  InputHub();
  void entered() override;
  void left() override;
  void early_input(InputEvent& event) override;
  void update(double dt) override;

 private:
  static void _refresh();
  static void _restore_focus();
  void _build();
  void _show_hints();
  void _pad_changed(int device, bool connected);
  Ref<Control> _layer, _bar, _toast;
  Ref<Label> _caption, _hints, _toast_text;
  double _toast_left = 0;
  float _width = 0;            // of the window that the hints were broken for
  std::string_view _language;  // in which they stand there
};

}  // namespace qm
