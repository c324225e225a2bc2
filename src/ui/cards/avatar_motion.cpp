/*
 * Moves a portrait by tweening its scale, rotation and own tint, one motion at a time. The idle
 * loop and the reactions both start through begin(), which stops the previous motion and stores
 * the new tween as a mark on the control, so the state lives on the control and not in this class.
 * A reaction other than the bow ends with the portrait at rest and, if asked, the idle loop
 * running again.
 */
#include "ui/cards/avatar_motion.h"

#include "core/player/match_config.h"
#include "ui/toolkit/fx.h"

namespace qm {

namespace {

constexpr std::string_view KEY = "avatar_motion", IDLE_META = "avatar_idle";

Property<Color> own_tint_of(Control& control) {
  return {[&control] { return control.own_tint; }, [&control](Color color) { control.own_tint = color; }};
}

void rest(Control& control) {
  control.set_scale({1, 1});
  control.set_rotation(0);
  control.own_tint = {1, 1, 1};
}

bool is_any(std::string_view kind, std::initializer_list<std::string_view> kinds) {
  return std::find(kinds.begin(), kinds.end(), kind) != kinds.end();
}

// Both callers have checked in_tree(), so stop() also resets the pose here, and the new steps
// start from scale 1, no rotation and a white tint.
TweenRef begin(Control& control, bool idle) {
  AvatarMotion::stop(control);
  control.set_pivot(control.size() / 2);
  TweenRef motion = make_tween(control);
  control.set_mark(KEY, motion);
  control.set_mark(IDLE_META, idle);
  return motion;
}

void bow(Tween& motion, Control& control) {
  motion.to(0.25, rotation_of(control), 0.22f).curve(Curve::back_out);
  motion.with().to(0.25, scale_of(control), Vec2(0.92f, 0.9f));
  motion.with().to(0.25, own_tint_of(control), Color(0.62f, 0.6f, 0.72f));
}

void cheer(Tween& motion, Control& control) {
  motion.to(0.12, scale_of(control), Vec2(1.18f, 1.18f)).curve(Curve::back_out);
  motion.to(0.12, scale_of(control), Vec2(0.94f, 1.06f)).curve(Curve::sine_in_out);
  motion.to(0.14, scale_of(control), Vec2(1, 1)).curve(Curve::sine_out);
}

// Also takes kinds that are not listed. The groups nest: "base_hit" gets the larger tilt, the
// strong squash and the red tint, "hit" the same with the smaller tilt, "spell_hit" the strong
// squash with the paler tint, and "deploy" the light squash.
void flinch(Tween& motion, Control& control, std::string_view kind) {
  const bool base = is_any(kind, {"base_hit", "base_damage", "life_lost"});
  const bool struck = base || is_any(kind, {"hit", "damage"}), heavy = struck || kind == "spell_hit";
  // Set at once, not tweened: the blow lands as a jolt, and a step below turns it back to 0.
  control.set_rotation(base ? -0.12f : -0.08f);
  motion.to(0.06, scale_of(control), heavy ? Vec2(1.18f, 0.84f) : Vec2(1.1f, 0.92f)).curve(Curve::quad_out);
  motion.with().to(0.06, own_tint_of(control), struck ? Color(1.7f, 0.8f, 0.8f) : Color(1.5f, 1.2f, 1.2f));
  motion.with().to(0.22, rotation_of(control), 0.0f).curve(Curve::back_out);
  motion.to(0.16, scale_of(control), Vec2(1, 1)).curve(Curve::back_out);
  motion.with().to(0.18, own_tint_of(control), Color(1, 1, 1));
}

}  // namespace

bool AvatarMotion::allowed() { return Fx::motion_on() && Fx::tweens_on(); }
bool AvatarMotion::idle_allowed() { return allowed() && MatchConfig::saved_quality() != "low"; }

void AvatarMotion::stop(Control& control) {
  if (const TweenRef motion = control.mark<TweenRef>(KEY)) motion->stop();
  control.remove_mark(KEY);
  control.set_mark(IDLE_META, false);
  // Outside the tree the marks are cleared, but the pose keeps its last values.
  if (control.in_tree()) rest(control);
}

TweenRef AvatarMotion::idle(Control& control) {
  if (!control.in_tree() || !idle_allowed()) return nullptr;
  const TweenRef motion = begin(control, true);
  motion->to(1.4, scale_of(control), Vec2(1.035f, 0.975f)).curve(Curve::sine_in_out);
  motion->to(1.6, scale_of(control), Vec2(0.98f, 1.03f)).curve(Curve::sine_in_out);
  // Ends at the scale that begin() left, so the loop starts over without a jump.
  motion->to(1.2, scale_of(control), Vec2(1, 1)).curve(Curve::sine_in_out);
  motion->loops();
  return motion;
}

bool AvatarMotion::react(Control& control, std::string_view kind, bool restart_idle) {
  if (!control.in_tree() || !allowed()) return false;
  const TweenRef motion = begin(control, false);
  if (is_any(kind, {"death", "defeat", "lose"})) {
    bow(*motion, control);
    // Returns before the closing call is added, so the bowed pose and its mark stay until the next
    // stop() or begin(), and restart_idle has no effect.
    return true;
  }
  if (is_any(kind, {"victory", "win"}))
    cheer(*motion, control);
  else
    flinch(*motion, control, kind);
  motion->call([&control, restart_idle] {
    rest(control);
    // Has to come before idle(): its stop() would otherwise find this tween and stop it from
    // inside its own callback.
    control.remove_mark(KEY);
    if (restart_idle) idle(control);
  });
  return true;
}

}  // namespace qm
