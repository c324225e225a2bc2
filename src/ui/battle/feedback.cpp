/*
 * Draws the answers to blows and other events on the battle screen: tints, shakes, numbers,
 * sparks, rings and flashes. impact() is the fullest path and calls the smaller methods in turn,
 * while life_lost() and base_falls() combine them for the greater moments. Durations are scaled by
 * the battle's pace when an effect begins, and a hold lets some parts start later than others. A
 * running board shake is kept in _board_shake and a panel's shake as a mark on the panel, so that
 * a new one can stop the old.
 */
#include "ui/battle/feedback.h"

#include <algorithm>

#include "core/texts/text_colors.h"
#include "ui/battle/battle_view.h"
#include "ui/board/slot_view.h"
#include "ui/effects/base_break.h"
#include "ui/effects/damage_number.h"
#include "ui/effects/impact_art.h"
#include "ui/hud/life_ring.h"
#include "ui/hud/match_banner.h"
#include "ui/hud/player_hud.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/sfx.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

struct KindColor {
  EventKind kind;
  std::string_view category;
};
// These kinds take a color other than the one of their log category; effect_color() looks here
// before it asks for that category.
constexpr KindColor OWN_COLORS[] = {
    {EventKind::spell, "keyword"}, {EventKind::spell_hit, "damage"}, {EventKind::install, "buff"},
    {EventKind::deploy, "buff"},   {EventKind::summon, "buff"},      {EventKind::status, "burn"},
    {EventKind::push, "stun"},     {EventKind::breach, "keyword"},   {EventKind::lane_arm, "keyword"}};

// Only a lost life and the heaviest blows light up the whole screen.
constexpr float FLASH = 0.34f, GREATEST = 3;

// Mark on a panel that holds its running shake
constexpr std::string_view JOLT_MARK = "feedback_jolt";

}  // namespace

// Does nothing for an amount of 0, so impact() can call it for blows that met no shield.
void Feedback::shield_took(const Control& unit, int amount, Vec2 offset) {
  constexpr Vec2 ASIDE{46, 22};  // toward the shield's number, clear of the number for lost health
  if (amount > 0) float_text(unit, "-" + std::to_string(amount), "shield", amount, offset + ASIDE);
}

// `amount` is the whole blow, including `shielded`. With 5 and 2 the unit shows "-2" for the
// shield and "-3" for lost health, while sparks and shake still follow the full 5. If the shield
// takes everything, no damage number appears.
void Feedback::impact(Control& target, Color color, int amount, Vec2 offset, Vec2 direction, int shielded) {
  const double pace = _battle.pace(), hold = Fx::hit_stop_seconds(amount, pace);
  const auto size = static_cast<float>(amount);
  constexpr Vec2 ABOVE_NUMBER{0, -34};
  const auto* panel = dynamic_cast<PlayerHud*>(&target);
  Control& struck = panel ? *panel->life_ring : target;  // hits on a player show on the life ring
  // The tint and jolt go to the whole target, so a player's panel moves as one piece although
  // numbers and sparks sit on its life ring.
  hit(target, color, hold);
  shield_took(struck, shielded, offset);
  if (amount > shielded)
    float_text(struck, "-" + std::to_string(amount - shielded), "damage", amount,
               panel ? offset + ABOVE_NUMBER : offset);
  // A blow of 5 gives 25 sparks at strength 1.6. From 7 on the strength stays at 1.8, while the
  // count keeps growing.
  burst(struck, color, 10 + 3 * amount, 1 + std::min(0.12f * size, 0.8f));
  shake_board(Fx::shake_strength(amount), direction, hold);
  // Whatever is not a slot counts as a base here.
  const bool on_base = dynamic_cast<SlotView*>(&target) == nullptr;
  if (Fx::wants_slash(on_base, amount)) Fx::slash(_battle.screen, &struck, amount, color, pace);
  // What follows is extra for heavy blows and is left out when effects are reduced.
  if (!Fx::is_heavy(amount) || Fx::is_reduced()) return;

  constexpr Color GLARE{1, 0.95f, 0.8f}, SPARKS{1, 0.9f, 0.6f};
  const auto tier = static_cast<float>(Fx::damage_tier(amount));
  const Vec2 middle = Fx::rect_of(struck).center();
  // The flash waits for the same hold as the shake, so both start together; the rings and sparks
  // do not wait.
  if (tier >= GREATEST) Fx::screen_flash(_battle.screen, FLASH, pace, hold);
  ImpactArt::ring(_battle.screen, middle, GLARE, 12, 130 + 25 * tier, 4, 0.45 * pace);
  ImpactArt::ring(_battle.screen, middle, color.lightened(0.3f), 6, 100, 5, 0.35 * pace, true);
  burst(struck, SPARKS, 18 + 2 * amount, 1.6f);
}

void Feedback::life_lost(bool own) {
  constexpr Color BLOOD{1, 0.42f, 0.36f}, GLARE{1, 0.9f, 0.8f};
  constexpr float SHAKE = 12;
  const double pace = _battle.pace();
  LifeRing& ring = *_battle.ui.hud(own)->life_ring;
  const Vec2 middle = Fx::rect_of(ring).center();
  Fx::screen_flash(_battle.screen, FLASH, pace);
  // Only the rings depend on this setting; the sparks are released either way.
  if (Fx::motion_on()) {
    ImpactArt::ring(_battle.screen, middle, GLARE, 40, 300, 10, 0.6 * pace);
    ImpactArt::ring(_battle.screen, middle, BLOOD, 20, 190, 6, 0.45 * pace);
  }
  burst(ring, BLOOD, 40, 2);
  shake_board(SHAKE);
}

// The streak is 9 thick plus 1.8 for each point, so 18 for an amount of 5, and stops growing at
// 26, which is reached from 10 on.
void Feedback::reach_base(const Control& attacker, const PlayerHud& base, int amount) {
  constexpr Color LIGHT{1, 0.62f, 0.3f};
  constexpr float THIN = 9, OF_AMOUNT = 1.8f, THICK = 26;
  constexpr double TIME = 0.42;
  if (Fx::flights_on())
    ImpactArt::streak(_battle.screen, Fx::rect_of(attacker).center(), Fx::rect_of(*base.life_ring).center(), LIGHT,
                      std::min(THIN + OF_AMOUNT * static_cast<float>(amount), THICK), TIME * _battle.pace());
}

void Feedback::base_falls(bool own) {
  constexpr Color OWN{1, 0.34f, 0.3f}, RIVAL{1, 0.66f, 0.24f};  // a wound, or a triumph
  constexpr float SHAKE = 24, LIGHT = 0.4f;
  // Time until the cracks are through. Flash and shake are held back by it, while the sound and
  // the breaking itself begin at once.
  const double pace = _battle.pace(), bursts = BaseBreak::CRACKS * pace;
  const PlayerHud& panel = *_battle.ui.hud(own);
  Sfx::play("last_blow");
  BaseBreak::play(_battle.screen, panel, Fx::rect_of(*panel.life_ring).center(), own ? OWN : RIVAL, pace);
  Fx::screen_flash(_battle.screen, LIGHT, pace, bursts);
  shake_board(SHAKE, {}, bursts);
}

// The result runs from center to center and is not normalized, so its length is the distance on
// screen. It is zero if the event names no source slot or either node is not found.
Vec2 Feedback::knock_direction(const Event& event) const {
  const int slot = event.number("from_slot", -1);
  if (!event.has("from_player") || slot < 0) return {};
  const Control* source = _battle.node_for(event.number("from_player"), slot);
  const Control* target = _battle.node_for(event.number("to_player", -1), event.number("to_slot", -1));
  return source && target ? Fx::rect_of(*target).center() - Fx::rect_of(*source).center() : Vec2();
}

// A slot runs its own flash and shake and honors `hold`. Other controls are tinted and jolted here
// at once, without the hold.
void Feedback::hit(Control& target, Color color, double hold) {
  constexpr double STEP = 0.04, FADE = 0.4;
  const double pace = _battle.pace();
  if (auto* slot = dynamic_cast<SlotView*>(&target)) {
    slot->flash(color, pace, hold);
    slot->shake(pace, hold);
    return;
  }
  if (!Fx::tweens_on()) return;
  // A blow during a shake must not leave the panel where the shake had moved it.
  if (const TweenRef running = target.mark<TweenRef>(JOLT_MARK)) running->stop();
  const TweenRef jolt = make_tween(target);
  target.set_mark(JOLT_MARK, jolt);
  // The stopped shake may have left an offset, and the new one counts from 0.
  target.display().pixels = {};
  target.tint = color;
  jolt->to(FADE * pace, tint_of(target), Color(1, 1, 1));
  Tween& sideways = *jolt;
  double at = 0;
  float from = 0;
  // Each step starts where the last one ended, after a delay equal to the steps before it, so the
  // five follow one another beside the fading tint. At pace 1 they take 0.2 seconds and the tint
  // 0.4. The closing 0 brings the panel back to its place.
  for (const float to : {-8.0f, 8.0f, -5.0f, 5.0f, 0.0f}) {
    sideways.with().each(STEP * pace, from, to, [&target](float x) { target.display().pixels.x = x; }).delay(at);
    at += STEP * pace;
    from = to;
  }
}

// The side passed on is drawn at random, 1 or -1 with equal chance.
void Feedback::float_text(const Control& anchor, const std::string& text, std::string_view category, int weight,
                          Vec2 offset) {
  DamageNumber::spawn(_battle.screen, anchor, text, category, weight, offset, _battle.pace(),
                      _rng.chance(0.5) ? 1.0f : -1.0f);
}

// `strength` scales the speed only: 1.6 gives 144 to 368. The anchor's center is read once, so the
// sparks do not follow it if it moves.
void Feedback::burst(const Control& anchor, Color color, int count, float strength) {
  constexpr double LIFE = 0.6;
  ParticleLook look;
  look.amount = Fx::particle_count(count);
  look.lifetime = LIFE * _battle.pace();
  look.released_at_once = 1;
  look.speed_min = 90 * strength, look.speed_max = 230 * strength;
  look.gravity = {0, 280};
  look.size_min = 0.3f * Fx::DOT_SIZE, look.size_max = 0.7f * Fx::DOT_SIZE;
  look.color_over_life = {{0, color.with_alpha(1)}, {1, color.with_alpha(0)}};
  look.texture = Fx::dot(), look.blend = Fx::ADDITIVE;
  auto& sparks = _battle.screen.add<Particles>(look);
  sparks.name = "Burst";
  sparks.pointer = Pointer::ignore;
  sparks.set_screen_placed(true);
  sparks.set_position(Fx::rect_of(anchor).center());
  sparks.set_layer(Fx::OVER_CHROME_Z);
  // Twice the lifetime leaves the particles time to fade before their node is freed.
  sparks.after(2 * LIFE * _battle.pace(), [&sparks] { sparks.free_later(); });
}

// `hold` is used as given because the callers have already worked the pace into it; the steps are
// scaled here.
void Feedback::shake_board(float strength, Vec2 direction, double hold) {
  constexpr int STEPS = 6;
  constexpr double STEP = 0.035, BACK = 0.05;
  const float reach = Fx::scale_shake(strength);
  if (reach <= 0 || !Fx::tweens_on()) return;
  // Two shakes would pull at the same shift, so the older one ends first.
  if (_board_shake) _board_shake->stop();
  _battle.screen.display().moves_all = true;
  _board_shake = make_tween(_battle.screen);
  if (hold > 0) _board_shake->wait(hold);
  const double pace = _battle.pace();
  for (const Vec2 point : Fx::shake_points(reach, direction, STEPS, _rng))
    _board_shake->to(STEP * pace, shift_of(_battle.screen), point);
  _board_shake->to(BACK * pace, shift_of(_battle.screen), Vec2());
  // Has to stay last: it takes back the moves_all set above once the screen is at its origin
  // again.
  _board_shake->call([&screen = _battle.screen] { screen.display().moves_all = false; });
}

void Feedback::banner(const std::string& text, std::string_view kind) {
  if (kind == "turn") Sfx::play("turn");
  _battle.ui.banner->announce(text, kind, _battle.pace());
}

// Uses 0.55 of the normal pace and, unlike banner(), plays no sound for the kind "turn".
void Feedback::announce(const std::string& text, std::string_view kind) {
  constexpr double BRIEF = 0.55;
  _battle.ui.banner->announce(text, kind, _battle.pace() * BRIEF);
}

// A blocked status is muted before any table is asked. Then OWN_COLORS decides, and the log
// category serves the remaining kinds.
Color Feedback::effect_color(EventKind kind) {
  if (kind == EventKind::status_blocked) return UITheme::MUTED;
  for (const KindColor& own : OWN_COLORS)
    if (own.kind == kind) return TextColors::color(own.category);
  return TextColors::color(TextColors::log_category(kind));
}

}  // namespace qm
