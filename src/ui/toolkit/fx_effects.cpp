// The shared effects. Each is a picture of its own, placed on the stage, that frees itself when it is over.
#include <algorithm>

#include "base/platform.h"
#include "scene/stage.h"
#include "scene/tween.h"
#include "scene/viewport.h"
#include "ui/toolkit/effect_target.h"
#include "ui/toolkit/fx.h"

namespace qm {

namespace {

// `layer` counts from the stage, where dialogs and packs are higher than their effects' usual one.
template <class T>
T& add_overlay(Control& host, std::unique_ptr<T> made, const Rect& place, int layer) {
  T& overlay = host.adopt(std::move(made));
  overlay.pointer = Pointer::ignore;
  overlay.set_screen_placed(true);
  overlay.set_rect(place);
  overlay.set_layer(std::max(layer, host.total_layer()));
  return overlay;
}

// Adds a picture of the view, drawn by a shader whose `progress` runs from 0 to 1.
PictureBox& add_picture(Control& view, Control& host, TextureRef picture, MaterialRef material, const Rect& place,
                        int layer) {
  material->set("progress", 0.0f);
  Fx::apply_silhouette(*material, Fx::card_silhouette(view), view.size(), place.size);
  auto box = std::make_unique<PictureBox>(std::move(picture), PictureBox::Mode::stretch);
  box->material = std::move(material);
  return add_overlay(host, std::move(box), place, std::max(layer, view.total_layer()));
}

void run_and_free(Control& overlay, double seconds, Curve curve, double delay = 0) {
  tween(overlay)
      .to(seconds, parameter_of(overlay.material, "progress"), 1.0f)
      .curve(curve)
      .delay(delay)
      .call([&overlay] { overlay.free_later(); });
}

constexpr double LEAST_SECONDS = 0.05;

}  // namespace

void Fx::screen_flash(Control& host, float strength, double pace, double delay) {
  if (!host.shown() || is_reduced()) return;
  auto& flash = add_overlay(host, std::make_unique<ColorBox>(), {{}, Stage::get().size()}, OVER_CHROME_Z + 3);
  flash.name = "ScreenFlash";
  flash.set_alpha(0);
  tween(flash)
      .to(0.04 * pace, alpha_of(flash), strength)
      .delay(std::max(0.0, delay))
      .to(0.3 * pace, alpha_of(flash), 0.0f)
      .curve(Curve::quad_out)
      .call([&flash] { flash.free_later(); });
}

TextureRef Fx::snapshot(const Control& control) {
  constexpr float LEAST_PIXELS = 4;
  if (!shaders_on() || no_display() || !control.shown()) return nullptr;
  const Rect seen = control.global_rect().clipped({{}, Stage::get().size()});
  const Vec2 pixels = seen.size * Stage::get().pixels_a_unit();
  return pixels.x < LEAST_PIXELS || pixels.y < LEAST_PIXELS ? nullptr : screen_part(seen);
}

Control* Fx::dissolve(Control& view, Control& host, std::string_view cause, double duration, float seed) {
  const TextureRef picture = motion_on() ? snapshot(view) : nullptr;
  if (!picture) return nullptr;
  const KillStyle style = kill_style(cause);
  const MaterialRef burning = material("dissolve_burn");
  burning->set("burn_color", style.burn);
  burning->set("ember_color", style.ember);
  burning->set("glow_energy", style.energy);
  burning->set("seed", seed);
  const Rect place{view.to_global({}), view.size()};
  auto& overlay = add_picture(view, host, picture, burning, place, OVER_CHROME_Z);
  run_and_free(overlay, std::max(duration, LEAST_SECONDS), Curve::linear);
  return &overlay;
}

Control* Fx::shine_fade(Control& view, Control& host, double duration) {
  const TextureRef picture = motion_on() ? snapshot(view) : nullptr;
  if (!picture) return nullptr;
  auto& overlay = add_picture(view, host, picture, material("reveal_fade"), view.global_rect(), OVER_CHROME_Z + 1);
  run_and_free(overlay, std::max(duration, LEAST_SECONDS), Curve::sine_in_out);
  return &overlay;
}

void Fx::slash(Control& host, Control* target, int amount, Color glow, double pace) {
  static int made = 0;  // decides which way the next one leans
  if (!shaders_on() || !motion_on() || !target || !host.shown()) return;
  const SlashParams params = slash_params(amount);
  const Rect aim = rect_of(*target);
  const float side = std::clamp(1.15f * std::max(aim.size.x, aim.size.y), 130.0f, 250.0f);
  const Rect square{aim.center() - Vec2{side, side} * 0.5f, {side, side}};
  const auto* shaped = dynamic_cast<const EffectTarget*>(target);
  Polygon outline;
  if (shaped && !shaped->card_polygon().empty())
    for (Vec2 point : card_silhouette(*target)) outline.push_back(target->to_global(point) - square.position);

  for (int i = 0; i < (params.crossed ? 2 : 1); ++i) {
    const float flip = (++made + i) % 2 == 0 ? 1 : -1;
    auto& stroke = add_overlay(host, std::make_unique<ColorBox>(), square, OVER_CHROME_Z + 1);
    stroke.name = "Slash";
    stroke.material = material("slash");
    stroke.material->set("angle_deg", flip * 38 + 14.0f * static_cast<float>(i));
    stroke.material->set("thickness", params.thickness);
    stroke.material->set("length_frac", params.length_frac);
    stroke.material->set("glow_energy", params.glow_energy);
    stroke.material->set("glow_color", glow);
    stroke.material->set("rect_size", square.size);
    stroke.material->set("progress", 0.0f);
    apply_silhouette(*stroke.material, outline, square.size);
    run_and_free(stroke, params.duration * pace, Curve::quad_out, 0.07 * pace * i);
  }
}

}  // namespace qm
