#include "ui/battle/event_sounds.h"

#include <algorithm>

#include "ui/toolkit/fx.h"
#include "ui/toolkit/sfx.h"

namespace qm {

namespace {

constexpr float OWN_PITCH = 0.82f, RIVAL_PITCH = 1.1f;

struct Borrowed {
  EventKind kind;
  std::string_view effect;
  float volume_db, pitch;
};
constexpr Borrowed BORROWED[] = {
    {EventKind::reborn, "heal", 0, 1.15f},      {EventKind::stunned, "slam", -4, 1.35f},
    {EventKind::status, "buff", 0, 0.72f},      {EventKind::debuff, "buff", 0, 0.8f},
    {EventKind::push, "whoosh", 0, 1},          {EventKind::return_hand, "whoosh", 0, 1.2f},
    {EventKind::barrier, "hit", -2, 1.5f},      {EventKind::reflect, "hit", 0, 1.3f},
    {EventKind::essence, "coin", -1, 1.12f},    {EventKind::energy, "coin", -1, 0.9f},
    {EventKind::next_mana, "coin", -1, 0.9f},   {EventKind::crystal, "chime", 0, 1.1f},
    {EventKind::charge, "coin", -2, 0.75f},     {EventKind::discharge, "boom", -4, 1.25f},
    {EventKind::cleanse, "heal", -2, 1.25f},    {EventKind::status_blocked, "hit", -4, 1.4f},
    {EventKind::stealth_end, "reveal", -2, 1},  {EventKind::reprisal, "slam", 0, 0.9f},
    {EventKind::fatigue, "heavy_hit", 0, 0.9f}, {EventKind::given, "draw", 0, 1},
    {EventKind::destroy, "death", 0, 0.85f},    {EventKind::discard, "draw", 0, 0.8f},
    {EventKind::breach, "heavy_hit", -2, 1},    {EventKind::rift, "boom", -4, 0.8f}};

}  // namespace

void EventSounds::play(const Event& event) {
  if (!Sfx::effect_of(event.kind).empty()) return Sfx::play_event(event.kind);
  const auto* borrowed = std::find_if(std::begin(BORROWED), std::end(BORROWED),
                                      [&](const Borrowed& entry) { return entry.kind == event.kind; });
  if (borrowed != std::end(BORROWED)) Sfx::play(borrowed->effect, borrowed->volume_db, borrowed->pitch);
}

void EventSounds::strikes(const std::vector<const Event*>& beat, int local_seat) {
  bool on_base[2] = {}, heavy = false, light = false;
  for (const Event* strike : beat) {
    const int struck = strike->number("to_player", strike->player);
    if (strike->kind == EventKind::base_hit)
      on_base[struck == local_seat] = true;
    else if (strike->kind == EventKind::death_hit || Fx::is_heavy(strike->number("amount")))
      heavy = true;
    else
      light = true;
  }
  const std::string_view base = Sfx::effect_of(EventKind::base_hit);
  if (on_base[true]) Sfx::play(base, 0, OWN_PITCH);
  if (on_base[false]) Sfx::play(base, 0, RIVAL_PITCH);
  if (heavy) Sfx::play(Sfx::effect_of(EventKind::death_hit));
  if (light) Sfx::play(Sfx::effect_of(EventKind::hit));
}

void EventSounds::life_lost(bool own) {
  Sfx::play_event(EventKind::life_lost);
  Sfx::play("boom", 0, own ? OWN_PITCH : RIVAL_PITCH);
}

}  // namespace qm
