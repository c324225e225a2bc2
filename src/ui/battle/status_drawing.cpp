#include "ui/battle/status_drawing.h"

#include "base/text.h"
#include "core/i18n.h"
#include "core/settings.h"
#include "scene/stage.h"
#include "ui/battle/aiming.h"
#include "ui/battle/battle_extras.h"
#include "ui/battle/battle_layout.h"
#include "ui/battle/battle_view.h"
#include "ui/battle/hand_drawing.h"
#include "ui/battle/lock_style.h"
#include "ui/battle/turn_flow.h"
#include "ui/board/battle_board.h"
#include "ui/board/hand_fan.h"
#include "ui/cards/card_view.h"
#include "ui/cards/moon_chip.h"
#include "ui/cards/moon_mark.h"
#include "ui/hud/player_hud.h"
#include "ui/hud/priority_coin.h"
#include "ui/hud/reserve_shelf.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/input_hub.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

StatusDrawing::StatusDrawing(Battle& battle) : _battle(battle) {
  InputHub::device_changed().connect(battle.screen, [this] {
    if (_lesson) teach(_lesson, _lesson_is_error);
  });
}

// Texts

void StatusDrawing::teach(std::function<std::string()> words, bool error) {
  show_toast(words(), error);
  _lesson = std::move(words);
  _lesson_is_error = error;
}

void StatusDrawing::show_toast(const std::string& message, bool error) {
  constexpr Color ERROR_TEXT{1, 0.55f, 0.5f};
  _lesson = nullptr;
  _battle.ui.toast->set_text(message);
  if (_battle.layout_part().phone) _battle.layout_part().on_phone().show_message();
  _battle.ui.toast->override_color("font_color", error ? ERROR_TEXT : UITheme::ACCENT);
}

void StatusDrawing::show_hint(const std::string& text) {
  _hint = text;
  show_toast(text);
}

void StatusDrawing::end_hint() {
  if (!_lesson && _battle.ui.toast->text() != _hint) return;
  // Players who never saw the tutorial are told how to begin until their first order stands, unless they can't pay for
  // any card.
  const bool lost = _battle.may_act() && !lock_ready && _battle.vs_ai && _battle.state()->turn <= 1 &&
                    _battle.me().orders.empty() && _battle.me().played.empty() && Settings::text("tutorial").empty();
  const std::string_view button = _battle.turn_mode() ? "battle.end_turn" : "battle.ready";
  if (!lost) return show_hint("");
  teach([this, button] {
    return _battle.layout_part().tall ? tr("battle.first_card") : tr("battle.first_order", tr(button));
  });
}

void StatusDrawing::set_phase(const std::string& text) {
  const BattleState* match = _battle.state();
  const bool awake = match && match->moon_awake();
  _battle.ui.phase_label->set_text(awake ? tr(match->is_night() ? "battle.night" : "battle.day") + " · " + text : text);
}

void StatusDrawing::render_turn_and_phase() {
  constexpr std::string_view NO_BREAK = "\u00a0";  // keeps "Player 1" on one line
  const BattleState& match = *_battle.state();
  if (!_battle.flow().rival_plays)
    _battle.ui.turn_label->set_text(match.turn_mode ? tr("battle.round_n", match.round_num())
                                                    : tr("battle.turn_n", match.turn));
  const Battle::Phase phase = _battle.phase();
  if (phase == Battle::Phase::watching || phase == Battle::Phase::over) return;
  const bool hotseat = !_battle.vs_ai && !_battle.online;
  if (_battle.online && phase == Battle::Phase::opening)
    set_phase(tr("battle.waiting_rival_s_mulligan"));
  else if (match.turn_mode && _battle.my_turn())
    set_phase(tr("battle.your_turn_play_attack"));
  else if (match.turn_mode)
    set_phase(tr("battle.s_turn", _battle.side_name(match.active)));
  else
    set_phase(tr("battle.programming_s_orders_stay_secret",
                 hotseat ? " — " + replace_all(_battle.me().label(), " ", NO_BREAK) : ""));
}

void StatusDrawing::show_time(double left) {
  const int whole = static_cast<int>(left);
  _battle.ui.timer_label->set_text(tr("battle.n_n", whole / 60, whole % 60));
}

// The lock button

void StatusDrawing::render_lock() {
  constexpr Color INK{0.05f, 0.08f, 0.05f};
  Button& button = *_battle.ui.lock_button;
  const Battle::Phase phase = _battle.phase();
  const bool over = phase == Battle::Phase::over;
  const bool locked = _battle.me().locked || (_battle.is_over() && !over),  // the last turn still plays
      mine = _battle.my_turn() && !_battle.flow().rival_plays;
  const bool waits = locked || _battle.extras().online->is_locking();
  button.set_text(tr(over                  ? "battle.match_over"
                     : _battle.turn_mode() ? (mine ? "battle.end_turn" : "battle.rival_turn")
                     : waits               ? "battle.waiting_opponent"
                                           : "battle.ready"));
  const bool off = phase != Battle::Phase::planning || waits || !mine;
  button.set_disabled(off);

  lock_ready = !locked && !over && _battle.hand().nothing_left_to_play();
  for (int slot = 0; lock_ready && slot < _battle.slot_count(); ++slot)
    lock_ready = !_battle.attacks().can_attack_from(slot);

  constexpr std::string_view STATES[] = {"normal", "hover", "pressed", "focus"};
  constexpr std::string_view TEXTS[] = {"font_color", "font_hover_color", "font_pressed_color", "font_focus_color"};
  if (off) {
    for (std::string_view item : STATES) button.remove_override(item);
    for (std::string_view item : TEXTS) button.remove_override(item);
    button.set_icon(nullptr);
  } else {
    const Color fill = lock_ready ? LOCK_READY : LOCK_PENDING;
    button.override_style("normal", std::make_shared<LockStyle>(fill));
    button.override_style("hover", std::make_shared<LockStyle>(fill.lightened(0.15f)));
    button.override_style("pressed", std::make_shared<LockStyle>(fill.darkened(0.15f)));
    for (std::string_view item : TEXTS) button.override_color(item, INK);
    button.override_color("value_color", INK);
    button.set_icon(LockStyle::nib(INK), 30);
  }
  _pulse_lock(!off);
}

void StatusDrawing::_pulse_lock(bool on) {
  constexpr Color BRIGHT{1.25f, 1.2f, 0.85f};
  constexpr double HALF = 0.8;
  const bool running = _lock_pulse && _lock_pulse->running();
  if (running == on) return;
  Button& button = *_battle.ui.lock_button;
  if (running) _lock_pulse->stop();
  button.tint = {1, 1, 1};
  if (!on || !Fx::tweens_on()) return;
  _lock_pulse = make_tween(button);
  _lock_pulse->to(HALF, tint_of(button), BRIGHT)
      .curve(Curve::sine_in_out)
      .to(HALF, tint_of(button), Color{1, 1, 1})
      .curve(Curve::sine_in_out)
      .loops();
}

// Who reveals first

void StatusDrawing::render_priority() {
  const int first = _battle.state()->reveal_first;
  const int before = std::exchange(_priority_first, first);
  if (before >= 0 && before != first) _fly_priority(before, first);
  _draw_priority();
}

void StatusDrawing::_draw_priority() {
  for (const bool own : {true, false})
    _battle.ui.hud(own)->set_priority(!_coin && _priority_first == _battle.seat_of(own));
}

void StatusDrawing::_fly_priority(int from, int to) {
  drop_coin();
  const auto point = [&](int seat) { return _battle.ui.hud(seat == _battle.local)->priority_point(); };
  PriorityCoin* coin = PriorityCoin::fly(_battle.screen, point(from), point(to), _battle.pace(), [this] {
    _coin = nullptr;
    if (_battle.state()) _draw_priority();
  });
  if (coin) _coin = coin;
}

void StatusDrawing::drop_coin() {
  if (_coin) _coin->free_later();
  _coin = nullptr;
}

// Day and night, mercenaries, objectives, lanes

void StatusDrawing::refresh_moon() {
  constexpr float VEIL = 0.22f;
  constexpr double VEIL_TIME = 0.9;
  const BattleState& match = *_battle.state();
  const bool night = match.moon_awake() && match.is_night();
  _battle.ui.moon_chip->show_phase(night, match.moon_turns_left(), match.turn_mode);
  if (std::exchange(_veiled, night) != night) {
    ColorBox& veil = *_battle.ui.moon_tint;
    const float alpha = night ? VEIL : 0;
    if (_veil) _veil->stop();
    if (Fx::tweens_on()) {
      _veil = make_tween(veil);
      _veil->to(VEIL_TIME * _battle.pace(), alpha_of(veil), alpha);
    } else {
      veil.set_alpha(alpha);
    }
  }
  if (!MoonMark::set_state(true, match.moon_awake(), night)) return;
  for (CardView* card : _battle.ui.hand_box->card_views()) card->refresh_moon();
}

void StatusDrawing::refresh_reserve() {
  const auto& reserve = _battle.state()->reserve;
  _battle.ui.reserve->show_cards({reserve.begin(), reserve.end()});
  place_objectives();
}

void StatusDrawing::place_objectives() {
  constexpr float BUTTON_GAPS = 20, GAP = 16, TOP = 12, CHIP_GAP = 12;
  const BattleWidgets& ui = _battle.ui;
  if (_battle.layout_part().phone) return;  // they have places of their own
  const auto width = [](const Control& control) { return std::max(control.size().x, control.minimum_width()); };
  const float column =
      std::max({BattleLayout::TOOLBAR_WIDTH, width(*ui.history_button) * 3 + BUTTON_GAPS, ui.toolbar->minimum_width()});
  Vec2 at{BattleLayout::SCREEN_MARGIN + column * ui.toolbar->scale().x + GAP, TOP};
  if (Control* panel = _battle.extras().objectives->panel()) {
    panel->set_position(at);
    if (panel->visible()) at.x += width(*panel) + CHIP_GAP;
  }
  ui.reserve->set_position(at);
  // The rival's hand makes way for the mercenaries: its room begins beside them.
  const float taken = ui.reserve->visible() ? at.x + width(*ui.reserve) - ui.top_band->global_rect().left() : 0;
  ui.rival_fan->cover({std::max(taken - HandFan::BADGE_ROOM + CHIP_GAP, 0.0f), 0, 0, 0});
}

void StatusDrawing::refresh_objectives(bool force) {
  if (!force && _battle.busy()) return;
  const std::vector<ObjectiveView> view = _battle.state()->objective_view();
  Json list = Json::array();
  for (const ObjectiveView& objective : view) list.push_back(objective.record());
  const std::string key = std::to_string(_battle.local) + ":" + write_json(list);
  if (std::exchange(_objectives_key, key) == key && !force) return;  // `force`: a playback may have changed the panel
  _battle.extras().objectives->set_objectives(view, _battle.local);
  _battle.layout_part().request_fit();
}

void StatusDrawing::refresh_lane_headers() {
  const LaneEffects& effects = _battle.state()->lane_effects;
  bool changed = false;
  for (size_t lane = 0; lane < effects.size() && lane < _battle.ui.board->lane_strips.size(); ++lane)
    changed = _battle.ui.board->set_lane(static_cast<int>(lane), effects[lane]) || changed;
  if (changed) _battle.extras().table->board_changed();
}

}  // namespace qm
