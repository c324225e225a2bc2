/*
 * Turns a game event or the name of a preset into a short jolt made of up to four parts that
 * overlap. An event gives a preset name, strength() scales that preset's numbers by the
 * presentation tokens, and impact() starts a part only if its number is above zero and its kind of
 * effect is switched on. The zoom and the shake keep their running tween as a mark on the control
 * they move, so a second impact replaces the first instead of fighting it. The color split uses a
 * cover of its own, which frees itself.
 */
#include "ui/effects/impact_fx.h"

#include <algorithm>

#include "core/presentation/presentation_tokens.h"
#include "scene/stage.h"
#include "ui/cards/mastery_crest_fx.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/sfx.h"

namespace qm {

namespace {

// A pace of zero or less is raised to this, so the durations that impact() multiplies by it can't
// turn negative or vanish because of it.
constexpr double LEAST_PACE = 0.01;
float token(std::string_view key) { return static_cast<float>(PresentationTokens::num(key)); }

std::string_view preset_of_damage(int amount) {
  const int tier = Fx::damage_tier(amount);
  return tier >= 3 ? ImpactFx::HEAVY : tier == 2 ? ImpactFx::MEDIUM : ImpactFx::LIGHT;
}

// The tweens that run on a control, so that a new impact can stop them
constexpr std::string_view PUNCH_MARK = "impact_punch", SHAKE_MARK = "impact_shake";
// Stops the tween stored under this mark and stores a new, still empty one. The stopped tween
// leaves the control wherever it was, so _punch and _shake reset the scale or the shift before
// they add steps.
TweenRef restart(Control& target, std::string_view mark) {
  if (const TweenRef running = target.mark<TweenRef>(mark)) running->stop();
  TweenRef motion = make_tween(target);
  target.set_mark(mark, motion);
  return motion;
}
// The mark is removed only while it still holds the tween that is ending. If a newer impact has
// put its own there, it stays. `own` is only compared.
void forget(Control& target, std::string_view mark, const Tween* own) {
  if (target.mark<TweenRef>(mark).get() == own) target.remove_mark(mark);
}

}  // namespace

// Hits are graded by their damage and so have no row in EVENT_PRESETS. Without a row the answer is
// empty, as it is for every event while the token isn't "on".
std::string_view ImpactFx::preset_for_event(EventKind kind, int amount) {
  if (PresentationTokens::text("impact.auto") != "on") return "";
  if (kind == EventKind::hit || kind == EventKind::death_hit) return preset_of_damage(amount);
  for (const EventPreset& event : EVENT_PRESETS)
    if (event.kind == kind) return event.preset;
  return "";
}

// The same choice without the token's switch, and with MEDIUM instead of an empty name for an
// event that has no row.
std::string_view ImpactFx::event_strength(EventKind kind, int amount) {
  if (kind == EventKind::hit || kind == EventKind::death_hit) return preset_of_damage(amount);
  for (const EventPreset& event : EVENT_PRESETS)
    if (event.kind == kind) return event.preset;
  return MEDIUM;
}

ImpactFx::Strength ImpactFx::strength(std::string_view name) {
  // Index of the MEDIUM row, which stands in for an unknown or empty name. It has to follow if the
  // rows of PRESETS are reordered.
  constexpr size_t USUAL = 1;
  const auto* found =
      std::find_if(std::begin(PRESETS), std::end(PRESETS), [&](const Preset& preset) { return preset.name == name; });
  Strength strength{found == std::end(PRESETS) ? PRESETS[USUAL] : *found};
  strength.flash *= token("impact.flash");
  strength.zoom *= token("impact.zoom");
  strength.chromatic *= token("impact.chromatic");
  strength.stop *= token("impact.stop");
  strength.shake *= token("impact.shake");
  // Time and curve come from the tokens alone, as the presets have none. The numbers above are
  // products, so a token of 0 switches its part off.
  strength.time = PresentationTokens::num("impact.time");
  strength.curve = curve_named(PresentationTokens::curve("impact.curve", "out"), Curve::quad_out);
  return strength;
}

ImpactFx::Applied ImpactFx::impact(Control& host, std::string_view preset, Control* target, double pace) {
  constexpr float BRIGHTEST = 0.75f;
  Applied applied;
  if (!host.in_tree() || Fx::is_reduced()) return applied;
  const Strength now = strength(preset);
  pace = std::max(pace, LEAST_PACE);
  // Only the zoom and the shake move this control. The flash and the split are given the host.
  Control& struck = target ? *target : host;
  applied.played = true;
  if (preset == HEAVY) Sfx::play_moment("boom");
  const double hold = now.stop * pace, settle = now.time * pace;
  if (now.flash > 0) {
    // Caps what the token can do: 0.24 for HEAVY with a token of 4 would be 0.96 and becomes 0.75.
    applied.flash = std::min(now.flash, BRIGHTEST);
    Fx::screen_flash(host, applied.flash, pace);
  }
  if (now.zoom > 0 && Fx::tweens_on()) {
    applied.zoom = now.zoom;
    _punch(struck, now.zoom, hold, settle, now.curve);
  }
  if (now.chromatic > 0 && Fx::shaders_on()) {
    applied.chromatic = now.chromatic * SPLIT_SCALE;
    _split(host, applied.chromatic, settle);
  }
  if (now.shake > 0 && Fx::tweens_on()) {
    applied.shake = now.shake;
    _shake(struck, now.shake, hold, pace);
  }
  return applied;
}

// The board grows at once, rests at its peak and settles back.
void ImpactFx::_punch(Control& target, float zoom, double hold, double settle, Curve curve) {
  // With a zoom of 0.05 the control grows to 1.05 in 0.05 s whatever the pace, waits for `hold`
  // and returns to 1 during `settle`.
  const TweenRef motion = restart(target, PUNCH_MARK);
  const float peak = 1 + zoom;
  // Growth goes out from the middle. The pivot returns to the corner only at the end, when the
  // scale is 1 again and the change can't be seen.
  target.set_pivot(target.size() / 2);
  target.set_scale({1, 1});
  motion->to(PUNCH_IN, scale_of(target), Vec2(peak, peak));
  if (hold > 0) motion->wait(hold);
  motion->to(settle, scale_of(target), Vec2(1, 1)).curve(curve);
  motion->call([&target, own = motion.get()] {
    target.set_scale({1, 1});
    target.set_pivot({});
    forget(target, PUNCH_MARK, own);
  });
}

// Every shake follows the same path, scaled by its reach.
void ImpactFx::_shake(Control& target, float reach, double hold, double pace) {
  constexpr double STEP = 0.035, BACK = 0.05;
  constexpr uint64_t SEED = 7;
  constexpr int STEPS = 5;
  const TweenRef motion = restart(target, SHAKE_MARK);
  target.display().pixels = {};
  if (hold > 0) motion->wait(hold);
  // A new generator with the same seed for each shake is what makes the path repeat.
  Rng rng(SEED);
  for (const Vec2 point : Fx::shake_points(reach, {}, STEPS, rng)) motion->to(STEP * pace, shift_of(target), point);
  motion->to(BACK * pace, shift_of(target), Vec2());
  motion->call([&target, own = motion.get()] {
    target.display().pixels = {};
    forget(target, SHAKE_MARK, own);
  });
}

// Reads the whole screen, so it is skipped while a card covers what the effect would show on.
void ImpactFx::_split(Control& host, float strength, double fade) {
  if (!Fx::shader("chromatic_split") || Stage::get().first_in_group(MasteryCrestFx::CINEMATIC_GROUP)) return;
  auto& cover = host.add<ColorBox>();
  cover.name = "ChromaticSplit";
  cover.pointer = Pointer::ignore;
  cover.set_screen_placed(true);
  cover.set_rect({{}, Stage::get().size()});
  cover.set_layer(Fx::OVER_CHROME_Z + 2);
  cover.material = Fx::material("chromatic_split");
  // The strength starts at its full value and the tween below takes it to 0, so the cover no
  // longer splits colors when it is freed.
  cover.material->set("strength", strength);
  cover.material->set("center", Vec2(0.5f, 0.5f));
  tween(cover).to(fade, parameter_of(cover.material, "strength"), 0.0f).curve(Curve::quad_out).call([&cover] {
    cover.free_later();
  });
}

}  // namespace qm
