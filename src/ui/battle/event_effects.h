// What each kind of event looks like when it is played back: arrivals, deaths, spells, modules, essence, counters, day
// and night, and the card's own moments. Strikes belong to TurnPlayback.
#pragma once

#include <functional>
#include <string>

#include "base/task.h"
#include "core/battle/event.h"
#include "ui/battle/battle.h"
#include "ui/effects/card_moment_fx.h"

namespace qm {

class SlotView;

class EventEffects {
 public:
  explicit EventEffects(Battle& battle) : _battle(battle) {}

  // By kind
  void play_effect(const Event& event);
  void show_effect(const Event& event);  // the same without its sound
  Task<> play_install(Event event);
  void reveal_placed(const Event& event);
  void play_essence(const Event& event);
  void play_charge(const Event& event);
  void play_moon(const Event& event);
  Task<> play_life_lost(Event event);
  static bool is_last_life(const Event& event);  // the whole base falls
  Task<> news_gone();                            // waits for the banner, which would cover a large card
  Task<> play_reprisal(Event event);
  void play_given(const Event& event);
  void play_next_mana(const Event& event);

  // With every event: what the presentation adds to its kind, the screen's jolt, the card's moment, the faces of the
  // players
  void play_preset(const Event& event);
  void confetti();

  // Where an event arrives: its target, or the place it belongs to
  struct Place {
    int player, slot;
  };
  static Place target_of(const Event& event) {
    return {event.number("to_player", event.player), event.number("to_slot", event.slot)};
  }

  // Card moments
  CardRef card_on(int seat, int slot) const;  // the card in the slot, or the empty card
  void moment_extras(std::string_view preset, Control& node);
  void later(double seconds, std::function<void()> call);

 private:
  void _deploy(const Event& event, SlotView& view);
  void _death(const Event& event);
  void _show_spell(const Event& event);
  void _aim_spell(const Event& event, int caster, Control& from);
  void _light_side(CardRef card, int caster);
  void _play_card_moment(const Event& event);
  void _play_arrival(SlotView& view, const CardMoment& arrival, const CardMoment& landing, double land_at);
  void _react_avatars(const Event& event);

  Battle& _battle;
  Ref<Control> _aimed_at;  // by the spell that is shown
};

}  // namespace qm
