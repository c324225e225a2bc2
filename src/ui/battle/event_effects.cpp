#include "ui/battle/event_effects.h"

#include "core/i18n.h"
#include "core/presentation/keyword_looks.h"
#include "core/presentation/presentation_events.h"
#include "core/presentation/presentation_tokens.h"
#include "core/texts/effect_text.h"
#include "core/texts/text_colors.h"
#include "scene/stage.h"
#include "ui/battle/battle_extras.h"
#include "ui/battle/battle_layout.h"
#include "ui/battle/battle_view.h"
#include "ui/battle/board_picture.h"
#include "ui/battle/card_flights.h"
#include "ui/battle/event_sounds.h"
#include "ui/battle/feedback.h"
#include "ui/battle/status_drawing.h"
#include "ui/battle/turn_playback.h"
#include "ui/board/battle_board.h"
#include "ui/cards/moon_mark.h"
#include "ui/effects/arrow_ribbon.h"
#include "ui/effects/base_break.h"
#include "ui/effects/impact_art.h"
#include "ui/effects/impact_fx.h"
#include "ui/hud/life_ring.h"
#include "ui/hud/match_banner.h"
#include "ui/hud/player_hud.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/sfx.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

Color color_of(CardRef card) { return UITheme::faction_color(text_of(card->faction)); }

// Whose base a spell without a target acts on, by its first ability that does: 1 the rival's, 0 the player's own.
std::optional<int> base_of_global(CardRef card) {
  for (AbilityRef ability : card->abilities) {
    if (ability->effect == Effect::damage_enemy_base) return 1;
    if (ability->effect == Effect::heal_base) return 0;
  }
  return std::nullopt;
}

bool hits_base(CardRef card) {
  for (AbilityRef ability : card->abilities)
    if (ability->effect == Effect::damage_enemy_base || (ability->effect == Effect::damage && card->aims_at_base))
      return true;
  return false;
}

}  // namespace

void EventEffects::later(double seconds, std::function<void()> call) {
  _battle.screen.after(std::max(seconds, 0.0), std::move(call));
}

CardRef EventEffects::card_on(int seat, int slot) const {
  const SlotView* view = _battle.slot_view(seat, slot);
  if (!view) return no_card();
  return view->shown_unit() ? view->shown_unit()->def : view->shown_placed();
}

// ----- The general effect

void EventEffects::play_effect(const Event& event) {
  EventSounds::play(event, _battle.local);
  show_effect(event);
}

void EventEffects::show_effect(const Event& event) {
  if (event.kind == EventKind::death) return _death(event);
  const auto [player, slot] = target_of(event);
  Control* target = _battle.node_for(player, slot);
  if (!target) return;
  Feedback& feedback = _battle.feedback();
  SlotView* view = _battle.slot_view(player, slot);
  const Color color = Feedback::effect_color(event.kind);
  const int amount = event.number("amount");
  if (event.kind == EventKind::deploy && event.card && view) return _deploy(event, *view);
  if (event.kind == EventKind::spell && event.card) {
    _show_spell(event);
    if (Battle::is_global(event.card)) return;
  }
  if (event.kind == EventKind::base_damage || event.kind == EventKind::spell_hit || event.kind == EventKind::recoil) {
    constexpr Vec2 ABOVE_FIGURE{0, -188};  // of the card that strikes this unit
    const bool struck = event.kind == EventKind::spell_hit && view && _aimed_at.get() == view && Fx::flights_on();
    feedback.impact(*target, TextColors::color("damage"), amount, struck ? ABOVE_FIGURE : Vec2());
    if (event.kind == EventKind::spell_hit && view) view->keyword_acts({"taunt"});
    return;
  }
  const SlotView* left = _battle.slot_view(event.number("from_player", -1), event.number("from_slot", -1));
  if (event.kind == EventKind::push && view && left) {
    view->flash(color, _battle.pace());
    return view->slide_from(*left, _battle.pace());
  }
  feedback.hit(*target, color);
  if (event.kind == EventKind::heal && event.word("source") == "lifesteal") {
    if (view) view->keyword_acts({"lifesteal"});
    if (event.has("amount"))
      feedback.float_text(*target, fill("+%d %s", {amount, TextColors::symbol("heal")}), "heal", amount);
  }
  if (event.kind == EventKind::reborn)
    feedback.float_text(*target, EffectText::keyword_name(Keyword::reborn), "health", 1, {0, 40});
  if (event.kind == EventKind::barrier)
    feedback.float_text(*target, EffectText::keyword_name(Keyword::barrier), "shield");
  if (event.kind == EventKind::energy && slot >= 0)  // the energy reserve pays the player who lost the unit
    feedback.float_text(*target, tr("battle.n_mana_next_turn_float", 1), "mana");
  if (event.kind == EventKind::poison || event.kind == EventKind::burn) {
    if (slot >= 0) _battle.picture().at(player, slot).tick_cause = text_of(event.kind);
    feedback.float_text(*target, "-1", text_of(event.kind));
  }
}

void EventEffects::_death(const Event& event) {
  constexpr float SHAKE = 8;
  SlotView* view = _battle.slot_view(event.player, event.slot);
  if (!view) return;
  _battle.screen.unit_removed.emit(event.player, event.slot);
  const std::string name = event.word("name");
  view->show_ghost(name.empty() ? tr("common.unit") : name, _battle.pace(),
                   _battle.picture().at(event.player, event.slot).tick_cause);
  _battle.feedback().burst(*view, TextColors::color("damage"), 24, 1.4f);
  _battle.feedback().shake_board(SHAKE);
}

void EventEffects::_deploy(const Event& event, SlotView& view) {
  const auto [player, slot] = target_of(event);
  const bool flipped = std::exchange(_battle.picture().at(player, slot).flipped, false);
  const double pace = _battle.pace();
  SlotShow show;
  show.unit = BattleUnit::make(event.card, player, slot, _battle.layout);
  view.render(show);

  const CardMoment landing = flipped ? CardMoment() : CardMomentFx::value_for(event.card, "land");
  const std::string_view style = CardMomentFx::landing_of(landing);
  const double land_at = CardMomentFx::land_at(style);
  if (!flipped) view.pop_in(pace, style);
  if (!flipped && !landing.empty())
    later(land_at * pace, [this, preset = landing.preset, node = Ref<Control>(view)] {
      if (node) moment_extras(preset, *node);
    });
  _play_arrival(view, CardMomentFx::value_for(event.card, "deploy"), landing, land_at);

  const Color color = Feedback::effect_color(event.kind);
  _battle.feedback().burst(view, color, 16, 1);
  if (!Fx::flights_on() || !style.empty()) return;
  ImpactArt::ring(_battle.screen, Fx::rect_of(view).center(), color.lightened(0.25f), 8, 94, 5, 0.24 * pace);
  _battle.feedback().shake_board(1.8f);
}

// ----- Spells, modules, orders

void EventEffects::_show_spell(const Event& event) {
  _aimed_at = {};
  const CardRef card = event.card;
  const int caster = event.number("from_player", event.player);
  const auto [player, slot] = target_of(event);
  const Control* target = Battle::is_global(card) ? nullptr : _battle.node_for(player, slot);
  _battle.extras().cards->spell(card, caster == _battle.local, target ? _battle.scene_at(*target) : Rect(),
                                [this, event, caster](Control& from) { _aim_spell(event, caster, from); });
}

void EventEffects::_aim_spell(const Event& event, int caster, Control& from) {
  const CardRef card = event.card;
  const auto [player, slot] = target_of(event);
  Control* target = nullptr;
  if (Battle::is_global(card)) {
    const std::optional<int> base = base_of_global(card);
    if (!base) return _light_side(card, caster);
    target = _battle.ui.hud((*base ? 1 - caster : caster) == _battle.local);
  } else if (event.slot >= 0 || event.number("to_slot", 0) == -1) {
    target = _battle.spell_node(card, player, slot);
  }
  if (!target) return;
  later(TurnPlayback::token("motion.aim.delay") * _battle.pace(), [this, card, source = Ref<Control>(from),
                                                                   target = Ref<Control>(target)] {
    if (!source || !target) return;
    _aimed_at = target;
    _battle.ui.ribbons->cast("play", *source, {target.get()}, ArrowRibbon::category_of_card(card));
    _battle.feedback().burst(*target, color_of(card), 14, 1);
    if (!dynamic_cast<SlotView*>(target.get()) && hits_base(card))
      _battle.extras().spells->projectile(Fx::rect_of(*source).center(), Fx::rect_of(*target).center(), color_of(card));
    _battle.extras().spells->play_card(card, *target);
  });
}

void EventEffects::_light_side(CardRef card, int caster) {
  constexpr float AROUND = 10;
  Rect area;
  for (const SlotView* view : _battle.views_of(caster == _battle.local))
    area = area.empty() ? Fx::rect_of(*view) : area.merged(Fx::rect_of(*view));
  _battle.ui.ribbons->glow_area("play", area.grown(AROUND),
                                ArrowRibbon::colour_for(ArrowRibbon::category_of_card(card)), _battle.pace());
  _battle.feedback().burst(*_battle.ui.hud(caster == _battle.local), color_of(card), 14, 1);
}

Task<> EventEffects::play_install(Event event) {
  constexpr double SETTLE = 0.5;
  const auto [player, slot] = target_of(event);
  Ref<SlotView> view = _battle.slot_view(player, slot);
  if (!view || !event.card) {
    play_effect(event);
    co_return;
  }
  Task<bool> flight = _battle.extras().cards->install(
      event.card, event.number("from_player", event.player) == _battle.local, Ref<Control>(view.get()));
  const bool landed = co_await flight;
  if (!landed || !view) co_return;
  EventSounds::play(event, _battle.local);
  view->plug_module(event.card, _battle.pace());
  _battle.extras().spells->plug(*view, color_of(event.card));
  _battle.feedback().float_text(*view, EffectText::short_for(event.card), "buff", 1, {0, 40});
  _battle.feedback().shake_board(4);
  co_await _battle.playback().pause(SETTLE);
}

void EventEffects::reveal_placed(const Event& event) {
  if (!event.card) return;
  EventSounds::play(event, _battle.local);
  BoardPicture::Slot& marks = _battle.picture().at(event.player, event.slot);
  if (event.slot >= 0 && (marks.pending || _battle.turn_mode()))
    marks.pending = BoardPicture::Pending{event.card, true};
  SlotView* view = _battle.slot_view(event.player, event.slot);
  const std::string equipment = event.word("equipment");
  _battle.extras().cards->revealed(event.card, event.player == _battle.local, view ? _battle.scene_at(*view) : Rect(),
                                   equipment.empty() ? nullptr : CardDB::equipment_named(equipment));
  if (!view) return;

  SlotShow hidden;
  hidden.placed = event.card;
  hidden.hidden = true;
  view->render(hidden);
  const CardMoment landing = CardMomentFx::value_for(event.card, "land");
  const std::string style(CardMomentFx::landing_of(landing));
  const auto on_impact = [this, card = event.card, preset = landing.preset, style, node = Ref<SlotView>(view)] {
    if (!node) return;
    _battle.feedback().burst(*node, UITheme::ACCENT, 8, 0.7f);
    if (style != "float") _battle.feedback().shake_board(3);
    moment_extras(preset, *node);
    _battle.extras().cards->mastery(card, *node);
  };
  view->reveal_slam(BattleUnit::make(event.card, event.player, event.slot, _battle.layout), _battle.pace(), on_impact,
                    style);
  _play_arrival(*view, CardMomentFx::value_for(event.card, "order_reveal"), landing,
                CardMomentFx::reveal_land_at(style));
  if (!Fx::flights_on()) _battle.extras().cards->mastery(event.card, *view);
  marks.flipped = true;
}

// ----- Essence, counters, day and night

void EventEffects::play_essence(const Event& event) {
  EventSounds::play(event, _battle.local);
  const std::string reason = event.word("reason"), color = event.word("color");
  SlotView* view = _battle.slot_view(event.player, event.slot);
  if (event.kind == EventKind::essence && view) {
    const bool spent = reason == "spend";
    if (spent || reason == "gain" || reason == "convert_in" || reason == "steal")
      for (const std::string& which : {color, std::string("any")})
        if (view->play_gain(std::string(KeywordLooks::GAIN) + which,
                            spent ? KeywordLooks::SPEND_MOMENT : KeywordLooks::GAIN_MOMENT))
          break;
  }
  Control* hud = _battle.node_for(event.player, -1);
  if (!hud) return;
  _battle.feedback().hit(*hud, Feedback::effect_color(event.kind));
  const int amount = event.number("amount");
  if (event.kind == EventKind::essence_held)
    _battle.feedback().float_text(*hud, tr("essence.held_float_n", amount), "mana");
  if (event.kind != EventKind::essence) return;
  const bool loss = reason == "spend" || reason == "convert_out" || reason == "stolen";
  const char* sign = loss ? "-" : reason == "assign" ? "→ " : "+";
  _battle.feedback().float_text(
      *hud, fill("%s%d %s", {sign, amount, EffectText::essence_name(word_of(color, EssenceKind::none), amount)}),
      "mana");
}

void EventEffects::play_charge(const Event& event) {
  const auto [player, slot] = target_of(event);
  SlotView* view = _battle.slot_view(player, slot);
  if (!view) return;
  EventSounds::play(event, _battle.local);
  Feedback& feedback = _battle.feedback();
  const std::string counter = event.word("counter");
  const int amount = event.number("amount");
  const bool gain = event.kind == EventKind::charge;
  if (!gain || amount > 0)
    view->play_gain(std::string(KeywordLooks::GAIN) + (counter.empty() ? "evolution" : counter),
                    gain ? KeywordLooks::GAIN_MOMENT : KeywordLooks::SPEND_MOMENT);
  const Color color = Feedback::effect_color(event.kind);
  feedback.hit(*view, color);
  const std::string name = EffectText::counter_name(word_of(counter, Counter::none));
  if (gain) feedback.float_text(*view, fill("+%d %s", {amount, name}), "energy");
  if (event.kind == EventKind::discharge) {
    feedback.burst(*view, color, 20, 1.2f);
    feedback.float_text(*view, fill("%s %d!", {name, event.number("threshold")}), "energy");
  }
  if (event.kind == EventKind::evolve) {
    feedback.burst(*view, color, 28, 1.5f);
    feedback.float_text(*view, "★ " + I18n::card_name(event.word("route_name")), "buff");
  }
}

void EventEffects::play_moon(const Event& event) {
  const bool night = event.kind == EventKind::moon_phase && event.fields.value("night", false);
  _battle.feedback().banner(event.text, night ? "night" : "day");
  Sfx::play("turn", 0, night ? 0.65f : 1.25f);  // at another pitch: no turn begins
  _battle.status().refresh_moon();
  if (const SlotView* view = _battle.slot_view(event.player, event.slot))
    _battle.feedback().burst(*view, Color::hex(MoonMark::LIT), 26, 1.4f);
}

// ----- What happens to a player

bool EventEffects::is_last_life(const Event& event) {
  return event.kind == EventKind::life_lost && event.snap && event.snap->players[event.player].lost;
}

// The ring began with the numbers of this event: first it runs out, then the life breaks.
Task<> EventEffects::play_life_lost(Event event) {
  const bool own = event.player == _battle.local;
  co_await _battle.playback().pause(LifeRing::RUN_OUT + LifeRing::HOLD);
  if (is_last_life(event)) {
    _battle.feedback().base_falls(own);
    co_return co_await _battle.playback().pause(BaseBreak::CRACKS + BaseBreak::BURSTS + BaseBreak::HOLD);
  }
  EventSounds::life_lost(own);
  _battle.feedback().life_lost(own);
  co_await _battle.playback().pause(LifeRing::BREAK + LifeRing::FILL);
}

// Waits until the banner is gone. Skipping the turn hides it.
Task<> EventEffects::news_gone() {
  constexpr double STEP = 0.1;
  const MatchBanner& news = *_battle.ui.banner;
  for (double left = news.remaining("reveal"); left > 0 && news.is_showing(); left -= STEP) co_await seconds(STEP);
}

Task<> EventEffects::play_reprisal(Event event) {
  Task<> news = news_gone();
  co_await news;
  EventSounds::play(event, _battle.local);
  PlayerHud* hud = _battle.ui.hud(event.player == _battle.local);
  const int life = event.number("life");
  const std::string title = event.player == _battle.local
                                ? tr("battle.your_reprisal_revealed")
                                : tr("battle.s_reprisal_revealed", _battle.side_name(event.player));
  Task<> show = _battle.extras().cards->reprisal(event.card, title + "\n" + tr("battle.life_n_lost", life + 1),
                                                 hud->life_ring->icon_point(life));
  co_await show;
  _battle.feedback().hit(*hud, UITheme::ACCENT);
}

void EventEffects::play_given(const Event& event) {
  Control* hud = _battle.node_for(event.player, -1);
  if (!hud || !event.card) return;
  const bool own = event.player == _battle.local;
  EventSounds::play(event, _battle.local);
  _battle.feedback().hit(*hud, UITheme::ACCENT);
  _battle.feedback().float_text(*hud, "+ " + I18n::card_name(event.card->name), "buff");
  _battle.flights().play_draw(own, 1, {}, _battle.ui.hud(own)->life_ring->global_rect().center());
}

void EventEffects::play_next_mana(const Event& event) {
  Control* hud = _battle.node_for(event.player, -1);
  if (!hud) return;
  EventSounds::play(event, _battle.local);
  _battle.feedback().hit(*hud, TextColors::color("mana"));
  _battle.feedback().float_text(*hud, tr("battle.n_mana_next_turn_float", event.number("amount")), "mana");
}

void EventEffects::_react_avatars(const Event& event) {
  struct Reaction {
    EventKind kind;
    std::string_view reaction;
  };
  using enum EventKind;
  constexpr Reaction REACTIONS[] = {
      {hit, "hit"},
      {spell_hit, "hit"},
      {base_hit, "base_hit"},
      {life_lost, "base_hit"},
      {base_damage, "base_damage"},
      {death, "death"},
      {death_hit, "death"},
      {deploy, "deploy"},
      {spell, "deploy"},
      {evolve, "deploy"},
  };
  const int seat = target_of(event).player;
  if (seat != 0 && seat != 1) return;
  for (const Reaction& entry : REACTIONS)
    if (entry.kind == event.kind) _battle.ui.hud(seat == _battle.local)->react_avatar(entry.reaction);
}

// ----- With every event

void EventEffects::play_preset(const Event& event) {
  const EventPresentation record = PresentationEvents::record(event.kind);
  const int amount = event.number("amount");
  const double pace = _battle.pace();
  const bool asked = record.preset == "impact";
  _play_card_moment(event);  // first: a jolt is smaller under a card that takes the screen
  if (const std::string_view jolt = asked ? "" : ImpactFx::preset_for_event(event.kind, amount); !jolt.empty())
    ImpactFx::impact(_battle.screen, jolt, _battle.ui.board, pace);
  _react_avatars(event);
  if (record.preset == PresentationEvents::NONE && record.vfx.empty()) return;

  const auto [player, slot] = target_of(event);
  Control* target = player == 0 || player == 1 ? _battle.node_for(player, slot) : &_battle.screen;
  if (!target) return;
  Feedback& feedback = _battle.feedback();
  const Color color = Feedback::effect_color(event.kind);
  if (record.preset == "flash")
    feedback.hit(*target, color);
  else if (record.preset == "burst")
    feedback.burst(*target, color, 22, 1.3f);
  else if (record.preset == "shake")
    feedback.shake_board(10);
  else if (record.preset == "banner")
    feedback.banner(event.text.empty() ? std::string(text_of(event.kind)) : event.text, "reveal");
  else if (asked)
    ImpactFx::impact(_battle.screen, ImpactFx::event_strength(event.kind, amount), _battle.ui.board, pace);
  if (!record.vfx.empty()) _battle.extras().spells->play(record.vfx, *target, color);
  _battle.screen.preset_played.emit(event.kind, record.preset, record.vfx);
}

void EventEffects::confetti() {
  constexpr Color PINK{1, 0.45f, 0.7f};
  constexpr double LIFETIME = 3.2;
  if (!Fx::tweens_on()) return;
  const Vec2 size = Stage::get().size();
  for (const Color& color : {UITheme::ACCENT, UITheme::PLAYER, UITheme::GOOD, PINK}) {
    ParticleLook look;
    look.amount = 40;
    look.lifetime = LIFETIME;
    look.released_at_once = 0.35f;
    look.box = {size.x / 2, 6};
    look.direction = 1.5707963f;
    look.spread = 0.4363323f;
    look.speed_min = 120, look.speed_max = 320;
    look.gravity = {0, 260};
    look.spin_min = -5.2359878f, look.spin_max = 5.2359878f;
    look.size_min = 4, look.size_max = 9;
    look.color = color;
    auto& rain = _battle.screen.add<Particles>(look);
    rain.set_position({size.x / 2, -10});
    rain.set_layer(BattleLayout::MODAL_Z + 2);  // over the result
    rain.pointer = Pointer::ignore;
    rain.free_when_done = true;
  }
}

// ----- A card's own moments

void EventEffects::_play_card_moment(const Event& event) {
  const bool spends = event.kind == EventKind::essence && event.word("reason") == "spend";
  const bool arrives = event.kind == EventKind::deploy || event.kind == EventKind::order_reveal;
  constexpr std::array ACTS = {EventKind::evolve, EventKind::charge, EventKind::discharge};
  if (!spends && !arrives && !contains(ACTS, event.kind)) return;
  const std::string_view moment = spends ? "essence_spend" : text_of(event.kind);
  const auto [player, slot] = spends ? Place{event.player, event.slot} : target_of(event);
  const CardRef card = event.card && !event.card->empty() ? event.card : card_on(player, slot);
  if (card->empty()) return;
  const CardMoment value = CardMoments::moment_value(card, moment);
  if (value.empty()) return;
  if (arrives && contains(CardMomentFx::FULL_SCREEN, value.preset))
    _battle.extras().cards->full_screen(value.preset, card, moment, _battle.node_for(player, slot));
  SlotView* view = _battle.slot_view(player, slot);
  if (arrives || !view || !CardMomentFx::active()) return;
  view->play_moment(CardMomentFx::sequences_of(value), _battle.pace());
  moment_extras(value.preset, *view);
}

void EventEffects::_play_arrival(SlotView& view, const CardMoment& arrival, const CardMoment& landing, double land_at) {
  CardMomentFx::Sequences sequences = CardMomentFx::sequences_of(arrival);
  for (MotionSequence& late : CardMomentFx::delayed(CardMomentFx::sequences_of(landing), land_at))
    sequences.push_back(std::move(late));
  if (!sequences.empty()) view.play_moment(sequences, _battle.pace());
  moment_extras(arrival.preset, view);
}

void EventEffects::moment_extras(std::string_view preset, Control& node) {
  if (preset.empty() || !CardMomentFx::active()) return;
  const double pace = _battle.pace();
  const Color energy = TextColors::color("energy"), bright = energy.lightened(0.3f), gold{1, 0.9f, 0.55f};
  const Ref<Control> at(node);
  const auto ring = [this, at, pace](Color color, float from, float to, float width, double seconds) {
    if (at) ImpactArt::ring(_battle.screen, Fx::rect_of(*at).center(), color, from, to, width, seconds * pace);
  };
  const auto burst = [this, at](Color color, int count, float strength) {
    if (at) _battle.feedback().burst(*at, color, count, strength);
  };
  const auto glow = [at](Color color, float peak, double seconds) {
    if (auto* view = dynamic_cast<SlotView*>(at.get())) view->glow_pulse(color, peak, seconds);
  };
  Feedback& feedback = _battle.feedback();
  if (preset == "double_spin")
    later(0.62 * pace, [=] { ring(UITheme::ACCENT.lightened(0.3f), 10, 120, 5, 0.3), burst(UITheme::ACCENT, 14, 1); });
  else if (preset == "slam")
    ring({1, 0.93f, 0.78f}, 14, 160, 9, 0.4), burst({1, 0.85f, 0.55f}, 22, 1.4f), feedback.shake_board(7);
  else if (preset == "float")
    glow({0.85f, 0.95f, 1}, 1.6f, 0.7);
  else if (preset == "heavy")
    ring({1, 0.8f, 0.5f}, 10, 140, 8, 0.35), feedback.shake_board(9);
  else if (preset == "dash")
    ring({1, 1, 1}, 6, 90, 4, 0.22);
  else if (preset == "ascend")
    later(0.28 * pace, [=] { glow(gold, 2.6f, 0.7), ring({1, 0.92f, 0.6f}, 20, 130, 6, 0.4), burst(gold, 18, 1.2f); });
  else if (preset == "pulse")
    glow(energy, 2.2f, 0.28), later(0.28 * pace, [=] { glow(energy, 2, 0.3); });
  else if (preset == "flare")
    ring(bright, 8, 150, 7, 0.32), burst(bright, 24, 1.4f), glow(bright, 2.6f, 0.4);
  else if (preset == "drain")
    ring(TextColors::color("mana"), 130, 12, 6, 0.4), glow(TextColors::color("mana"), 1.8f, 0.5);
}

}  // namespace qm
