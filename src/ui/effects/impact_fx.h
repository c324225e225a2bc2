// Jolts the whole screen at the heavy moments of a turn: a white flash, a quick zoom of the board, color fringes and a
// shake. The kind of event and its damage set the strength.
#pragma once

#include <string_view>

#include "core/catalogue/event_kind.h"
#include "scene/tween.h"

namespace qm {

class ImpactFx {
 public:
  static constexpr std::string_view LIGHT = "light", MEDIUM = "medium", HEAVY = "heavy";
  struct Preset {
    std::string_view name;
    float flash, zoom, chromatic;
    double stop;  // seconds
    float shake;  // pixels
  };
  static constexpr Preset PRESETS[] = {{LIGHT, 0.08f, 0.014f, 0, 0, 2.5f},
                                       {MEDIUM, 0.16f, 0.03f, 0.5f, 0.025, 6},
                                       {HEAVY, 0.24f, 0.05f, 0.85f, 0.045, 11}};
  struct EventPreset {
    EventKind kind;
    std::string_view preset;
  };
  static constexpr EventPreset EVENT_PRESETS[] = {{EventKind::deploy, LIGHT},        {EventKind::reveal, MEDIUM},
                                                  {EventKind::order_reveal, MEDIUM}, {EventKind::evolve, MEDIUM},
                                                  {EventKind::base_hit, MEDIUM},     {EventKind::base_damage, MEDIUM},
                                                  {EventKind::death, HEAVY}};
  static constexpr float SPLIT_SCALE = 0.0035f;
  static constexpr double PUNCH_IN = 0.05;

  static std::string_view preset_for_event(EventKind kind, int amount = 0);  // empty: no impact by default
  static std::string_view event_strength(EventKind kind, int amount = 0);    // when an event asks for an impact
  struct Strength : Preset {
    double time = 0;
    Curve curve = Curve::quad_out;
  };
  static Strength strength(std::string_view preset);  // scaled by the presentation tokens

  struct Applied {  // 0 for each part that did not play
    float flash = 0, zoom = 0, chromatic = 0, shake = 0;
    bool played = false;
  };
  // `target` zooms and shakes; null: the host.
  static Applied impact(Control& host, std::string_view preset = MEDIUM, Control* target = nullptr, double pace = 1);

 private:
  static void _punch(Control& target, float zoom, double hold, double settle, Curve curve);
  static void _shake(Control& target, float reach, double hold, double pace);
  static void _split(Control& host, float strength, double fade);
};

}  // namespace qm
