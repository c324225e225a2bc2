// Every change from one screen to another. Where motion is allowed a shade and a wipe cover the screen that leaves, the
// new one is built behind them and slides in; until then presses go nowhere. There is no way back stored here: each
// screen knows where its back button leads.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "scene/control.h"

namespace qm {

class ScreenNav {
 public:
  static constexpr double OUT_TIME = 0.18, IN_TIME = 0.22;
  static constexpr float TRAVEL = 0.03f;         // of the window's width
  static constexpr int APPEAR_FRAMES = 3;        // most frames until the new screen is there
  static constexpr int SETTLE_FRAMES = 8;        // and until it runs smoothly
  static constexpr double SETTLED_DELTA = 0.05;  // a frame shorter than this is smooth
  static constexpr std::string_view MAIN_MENU = "scenes/main_menu";

  // The screens, by their path. They are added at start-up.
  using Maker = std::function<std::unique_ptr<Control>()>;
  static void add_screen(std::string_view scene, Maker make);
  template <class T>
  static void add_screen() {
    add_screen(T::SCENE, [] { return std::make_unique<T>(); });
    if constexpr (requires { T::return_scene; }) _add_return(T::SCENE, T::return_scene);
  }
  static bool has_screen(std::string_view scene);
  // Sets where the back button of `scene` leads, for screens that several others open.
  static void set_return(std::string_view scene, std::string_view back_to);

  // Changing. A request during a transition waits; the latest one wins. A hook changes the screen in place of the
  // transition.
  using Hook = std::function<void(std::string_view scene)>;
  static void go(std::string_view scene, Hook hook = nullptr);
  static void show(std::unique_ptr<Control> screen);                // at once, in place of the current one
  static Control* current();                                        // null before the first one
  static inline void (*on_view)(std::string_view scene) = nullptr;  // called for every request; set by the telemetry

  // The transition
  static bool enabled();
  static bool is_busy();
  static bool blocks_input() { return is_busy(); }
  static float shade_alpha();
  class Layer;

 private:
  static void _add_return(std::string_view scene, std::string& return_scene);
};

}  // namespace qm
