// Tells every screen whether it may move things and use shaders, and how strong a hit is. The player's choice of
// reduced effects and the display decide. Also the shared effects on cards, and what they draw with.
//
// Without `tweens_on` end states apply at once; without `motion_on` decoration is left out, but changes still show;
// shader materials and pictures of the screen are used only with `shaders_on`.
#pragma once

#include <functional>
#include <string_view>
#include <vector>

#include "base/random.h"
#include "scene/control.h"
#include "scene/particles.h"
#include "scene/widgets.h"

namespace qm {

class Fx {
 public:
  // Switches
  static bool is_reduced();
  static void set_reduced(bool on, bool save = true);
  static bool motion_on() { return !is_reduced(); }  // shakes, flashes, pulses, idle sway
  static bool shaders_on();
  static bool tweens_on();                                         // animations over time may be made at all
  static bool flights_on() { return tweens_on() && motion_on(); }  // cards may fly across the screen
  static int force_shaders, force_tweens;                          // -1: the display decides, 0 off, 1 on

  // How hard a hit feels: tier 0 below 3 damage, 1 from 3, 2 from 5, 3 from 7
  static constexpr int NUMBER_SIZES[] = {32, 42, 56, 72};  // of floating numbers, by tier
  static constexpr int HIT_STOP_FROM = 5;
  static constexpr double HIT_STOP_BIG = 0.05, HIT_STOP_HUGE = 0.08;
  static int damage_tier(int amount);
  static int number_size(int amount) { return NUMBER_SIZES[damage_tier(amount)]; }
  static float shake_strength(int amount);  // pixels
  static float scale_shake(float strength) { return is_reduced() ? 0 : strength; }
  static bool is_heavy(int amount) { return amount >= HIT_STOP_FROM; }
  static double hit_stop_seconds(int amount, double pace = 1);
  static std::vector<Vec2> shake_points(float strength, Vec2 direction, int steps, Rng& rng);
  static int particle_count(int count);
  static bool wants_slash(bool on_base, int amount);
  struct SlashParams {
    float thickness, length_frac, glow_energy;
    double duration;
    bool crossed;
  };
  static SlashParams slash_params(int amount);

  // Colors
  struct KillStyle {
    Color burn, ember;
    float energy;
  };
  static KillStyle kill_style(std::string_view cause);  // of a card that burns away
  static Color lane_tint(std::string_view lane_effect);
  static std::string_view number_category(std::string_view kind);  // of a floating number
  static float foil_strength(int cost) { return cost >= 4 ? 0.35f : 0; }

  // What effects draw with. A material is never null: on a missing program, or without a display, it only keeps its
  // parameters. To get the program itself, ask `shader`.
  static constexpr int OVER_CHROME_Z = 44;  // layer of effects, above every screen's own parts
  static constexpr int DOT_SIZE = 16;
  static MaterialRef shader(std::string_view name);                          // null when it cannot be used
  static MaterialRef material(std::string_view name);                        // a new one for each use
  static TextureRef dot();                                                   // soft and white
  static float dot_scale(float pixels) { return pixels * 1.6f / DOT_SIZE; }  // at which the dot looks that large
  static constexpr Blend ADDITIVE = Blend::add;                              // for particles and glows
  static constexpr std::string_view WARMED[] = {
      "slash",       "dissolve_burn", "hit_flash", "outline_glow", "bar_fill_liquid", "arena_bg",    "card_tilt_foil",
      "reveal_fade", "board_pattern", "cosmos_bg", "arrow_ribbon", "chromatic_split", "screen_wipe", "card_face"};
  static void warm_up(Control& host);  // so that the first real hit does not wait for a shader
  static void warm_up(Control& host, const std::vector<std::string_view>& shaders);  // the same for a screen's own

  // Where an effect on a control plays, on the stage. The 3D table stores here where it shows the control.
  static constexpr std::string_view SCREEN_RECT_META = "screen_rect";
  static Rect rect_of(const Control& control);
  static void set_screen_rect(Control& control, const Rect& rect);  // an empty one removes it
  static Polygon card_silhouette(const Control& view);              // a little larger than the card
  static Polygon (*card_outline)(Vec2 box);  // of a card without a shape of its own; the card frame's
  // Keeps an effect within a polygon of 3 to 12 points. `pixels`: size of the effect, when it differs from `size`.
  static void apply_silhouette(Material& material, const Polygon& polygon, Vec2 size, Vec2 pixels = {});

  // Effects. Each adds its picture to the host and frees it when it is over; nothing happens when a switch forbids it.
  static void screen_flash(Control& host, float strength, double pace = 1, double delay = 0);
  static TextureRef snapshot(const Control& control);  // its pixels on the screen, or null
  static Control* dissolve(Control& view, Control& host, std::string_view cause, double duration, float seed = 0);
  static Control* shine_fade(Control& view, Control& host, double duration);
  static void slash(Control& host, Control* target, int amount, Color glow, double pace = 1);
};

}  // namespace qm
