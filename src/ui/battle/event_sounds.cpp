/*
 * Turns battle events into calls of Sfx::play with a volume and a pitch. Single events go through
 * play(), which joins a row of TONES with the usual effect of the kind and, for the kinds in
 * OF_A_SIDE, with the pitch of the side concerned. Blows that land together go through strikes()
 * instead, which looks at the whole beat before it sounds anything. Nothing is remembered between
 * calls, so the caller says each time which side is the player's own.
 */
#include "ui/battle/event_sounds.h"

#include <algorithm>
#include <array>

#include "ui/toolkit/fx.h"
#include "ui/toolkit/sfx.h"

namespace qm {

namespace {

// Both are factors on the pitch. A kind outside OF_A_SIDE gets the factor 1 in play() and sounds
// alike for both sides.
constexpr float OWN_PITCH = 0.82f, RIVAL_PITCH = 1.1f;

// One row adjusts one kind. With an empty `effect` the kind keeps its usual effect and only volume
// and pitch change.
struct Tone {
  EventKind kind;
  std::string_view effect;  // for a kind without an effect of its own
  float volume_db, pitch;
};
// Kinds that share an effect differ by more than the effect's random spread of pitch. Events that only list what
// follows are silent, and so are hiring and plundering, since the resulting card is heard.
constexpr Tone TONES[] = {{EventKind::poison, "", 0, 0.72f},
                          {EventKind::burn, "", 0, 0.85f},
                          {EventKind::reflect, "hit", 0, 1.18f},
                          {EventKind::barrier, "hit", -2, 1.4f},
                          {EventKind::status_blocked, "hit", -4, 1.65f},
                          {EventKind::fatigue, "heavy_hit", 0, 1},
                          {EventKind::destroy, "heavy_hit", 0, 1},
                          {EventKind::breach, "heavy_hit", -4, 0.68f},
                          {EventKind::guard, "heavy_hit", -5, 1.35f},
                          {EventKind::status, "buff", 0, 0.72f},
                          {EventKind::debuff, "buff", 0, 0.8f},
                          {EventKind::install, "", 0, 0.9f},
                          {EventKind::shield, "", 0, 1.12f},
                          {EventKind::evolve, "", 2, 1.25f},
                          {EventKind::reborn, "heal", 0, 1.22f},
                          {EventKind::cleanse, "heal", -2, 1.4f},
                          {EventKind::charge, "coin", -2, 0.75f},
                          {EventKind::energy, "coin", -1, 0.9f},
                          {EventKind::next_mana, "coin", -1, 0.9f},
                          {EventKind::essence, "coin", -1, 1.12f},
                          {EventKind::essence_held, "coin", -1, 1.12f},
                          {EventKind::essence_reveal, "coin", -2, 1.35f},
                          {EventKind::contract, "whoosh", 0, 0.68f},
                          {EventKind::consume, "whoosh", -1, 0.82f},
                          {EventKind::push, "whoosh", 0, 1},
                          {EventKind::return_hand, "whoosh", 0, 1.2f},
                          {EventKind::lane_arm, "chime", -2, 0.8f},
                          {EventKind::crystal, "chime", 0, 1.1f},
                          {EventKind::reprisal, "slam", 0, 1},
                          {EventKind::stunned, "slam", -4, 1.35f},
                          {EventKind::rift, "boom", -4, 0.66f},
                          {EventKind::discharge, "boom", -4, 1.25f},
                          {EventKind::stealth_end, "reveal", -2, 1.3f},
                          {EventKind::given, "draw", 0, 1},
                          {EventKind::discard, "draw", 0, 0.62f},
                          {EventKind::invalid, "error", 0, 1}};

// Kinds whose pitch differs between the player and the rival
constexpr std::array OF_A_SIDE = {EventKind::order_reveal, EventKind::deploy,    EventKind::summon,
                                  EventKind::spell,        EventKind::death,     EventKind::base_damage,
                                  EventKind::fatigue,      EventKind::heal_base, EventKind::reprisal,
                                  EventKind::draw,         EventKind::given};

float pitch_of_side(bool own) { return own ? OWN_PITCH : RIVAL_PITCH; }

}  // namespace

// TONES is not consulted here, so a volume or pitch entered there has no bearing on these sounds.
void EventSounds::of_side(EventKind kind, bool own) { Sfx::play(Sfx::effect_of(kind), 0, pitch_of_side(own)); }

void EventSounds::play(const Event& event, int local_seat) {
  // The first row of a kind wins; a second row for the same kind would be ignored.
  const auto* found =
      std::find_if(std::begin(TONES), std::end(TONES), [&](const Tone& entry) { return entry.kind == event.kind; });
  // A kind without a row plays unchanged, at 0 dB and pitch 1.
  const Tone tone = found == std::end(TONES) ? Tone{event.kind, "", 0, 1} : *found;
  const std::string_view usual = Sfx::effect_of(event.kind);
  // A spell sounds for its caster, other kinds for the one they reach. Without that entry the
  // event's own player decides.
  const int whose = event.number(event.kind == EventKind::spell ? "from_player" : "to_player", event.player);
  const float side = contains(OF_A_SIDE, event.kind) ? pitch_of_side(whose == local_seat) : 1;
  // The usual effect goes before the one in the table. Fatigue, reprisal and given stand in both
  // tables with a tone pitch of 1, so they sound at exactly 0.82 or 1.1.
  Sfx::play(usual.empty() ? tone.effect : usual, tone.volume_db, tone.pitch * side);
}

// Blows only set flags, and the sounds follow after the loop: two light hits, a death_hit and a
// blow on the rival's base make three sounds, not four.
void EventSounds::strikes(const std::vector<const Event*>& beat, int local_seat) {
  bool on_base[2] = {}, heavy = false, light = false;
  for (const Event* strike : beat) {
    const int struck = strike->number("to_player", strike->player);
    // Base hits are sorted out first, so their amount does not make them count as heavy.
    if (strike->kind == EventKind::base_hit)
      on_base[struck == local_seat] = true;
    else if (strike->kind == EventKind::death_hit || Fx::is_heavy(strike->number("amount")))
      heavy = true;
    else
      light = true;
  }
  for (const bool own : {true, false})
    if (on_base[own]) of_side(EventKind::base_hit, own);
  if (heavy) Sfx::play(Sfx::effect_of(EventKind::death_hit));
  if (light) Sfx::play(Sfx::effect_of(EventKind::hit));
}

// Two effects sound at once, both at the pitch of the side that lost the life.
void EventSounds::life_lost(bool own) {
  of_side(EventKind::life_lost, own);
  Sfx::play("boom", 0, pitch_of_side(own));
}

}  // namespace qm
