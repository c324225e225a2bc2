#include "ui/battle/battle_view.h"

#include "base/page.h"
#include "core/i18n.h"
#include "core/player/match_config.h"
#include "core/presentation/presentation_tokens.h"
#include "scene/stage.h"
#include "ui/battle/aiming.h"
#include "ui/battle/battle_extras.h"
#include "ui/battle/battle_layout.h"
#include "ui/battle/battle_log.h"
#include "ui/battle/game_over.h"
#include "ui/battle/hand_drawing.h"
#include "ui/battle/match_setup.h"
#include "ui/battle/result_overlay.h"
#include "ui/battle/state_drawing.h"
#include "ui/battle/status_drawing.h"
#include "ui/battle/turn_flow.h"
#include "ui/battle/turn_playback.h"
#include "ui/board/battle_board.h"
#include "ui/board/hand_fan.h"
#include "ui/board/turn_timer_bar.h"
#include "ui/cards/explain_popup.h"
#include "ui/cards/moon_mark.h"
#include "ui/hud/lives_modal.h"
#include "ui/hud/mana_crystals.h"
#include "ui/hud/pile_modal.h"
#include "ui/hud/player_hud.h"
#include "ui/hud/setup_screen.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/game_input.h"
#include "ui/toolkit/music_agent.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

BattleView::BattleView() : _battle(std::make_unique<Battle>(*this)) {
  name = "BattleView";
  updates(true);
}

BattleView::~BattleView() {
  tasks().stop_all();  // the tasks use the parts
}

void BattleView::entered() {
  if (_battle->ui.middle) return;
  I18n::start();
  MusicAgent::ask("battle");
  _battle->layout = _battle->match.layout();
  TouchKit::enlarge_upright(true);
  PresentationTokens::set_breakpoint(BattleLayout::breakpoint());
  PresentationTokens::set_board(_battle->layout->id);
  set_theme(UITheme::make());
  _battle->layout_part().build();
  _battle->extras().build();
  Fx::warm_up(*this);
  _battle->playback().apply_speed();
  _battle->extras().reports->match_started(_battle->setup().mode());
  keep_page(true);
  start(_battle->setup().begin());
}

void BattleView::left() {
  MoonMark::set_state(false, false, false);
  TouchKit::enlarge_upright(false);
  if (!_battle->game_over().was_shown()) _battle->extras().reports->match_left(_battle->setup().mode());
  _battle->extras().online->close();
  keep_page(false);
}

void BattleView::update(double dt) {
  if (!_battle->ui.middle) return;
  _battle->layout_part().make_room_for_hints();
  _battle->aiming().keep_up();
  _battle->attacks().keep_up();
  if (_battle->online) _battle->extras().online->update(dt);
  _battle->flow().run_clock(dt);
}

void BattleView::resized() {
  if (_battle->ui.middle) _battle->layout_part().fit_slots();
}

void BattleView::late_input(InputEvent& event) {
  const bool space = event.type == InputEvent::Type::key && event.key == Key::space && event.pressed && !event.repeat;
  if (space && _battle->playback().can_skip()) {
    event.take();
    _battle->playback().skip();
  } else if (GameInput::is_cancel(event)) {
    event.take();
    _battle->game_over().handle_back();
  }
}

bool BattleView::is_modal_open() const {
  const BattleWidgets& ui = _battle->ui;
  for (const Control* modal : {static_cast<const Control*>(ui.pile_modal), static_cast<const Control*>(ui.lives_modal),
                               static_cast<const Control*>(ui.result), static_cast<const Control*>(ui.setup_screen),
                               static_cast<const Control*>(ui.reconnect)})
    if (modal && modal->visible()) return true;
  if (FocusKit::open_modal()) return true;
  const BattleExtras& extras = _battle->extras();
  if (extras.detail->is_open() || extras.history->is_open() || extras.settings->is_open() || extras.intro->is_open() ||
      extras.essence->is_open())
    return true;
  if (!in_tree()) return false;
  Node* popup = Stage::get().first_in_group(ExplainPopup::GROUP);
  return popup && popup->as_control()->visible();
}

Control* BattleView::coach_target(std::string_view target) {
  const BattleWidgets& ui = _battle->ui;
  if (target == "hand") return ui.hand_box;
  if (target == "mana")
    return ui.you_hud->mana_crystals->visible() ? static_cast<Control*>(ui.you_hud->mana_crystals) : ui.you_hud;
  if (target == "lock") return ui.lock_button;
  if (target == "board") return ui.board;
  if (target == "lives") return ui.you_hud;
  if (target == "rival_lives") return ui.rival_hud;
  if (target == "objectives") return _battle->extras().objectives->panel();
  if (target != "slot") return nullptr;
  const std::vector<SlotView*>& slots = _battle->views_of(true);
  for (SlotView* slot : slots)
    if (slot->visible()) return slot;
  return slots.empty() ? nullptr : slots.front();
}

// For tools

bool BattleView::is_playing() const { return _battle->playback().is_playing(); }

void BattleView::sync_after_tool() {
  _battle->log().log_all(_battle->session->flush_events());
  _battle->drawing().refresh();
}

void BattleView::preview_event(const Event& event) {
  if (!_battle->busy()) start(_battle->flow().preview({event}));
}

void BattleView::open_own_pile() { _battle->aiming().open_pile(true, PileModal::TAB_DECK); }

void BattleView::open_hand_detail(int hand_index) {
  const CardRef card = _battle->hand_card(hand_index);
  if (!card->empty())
    _battle->extras().detail->open_card(card, _battle->hand().hand_stats(card), _battle->own_module(card), true);
}

void BattleView::refresh_presentation() { _battle->layout_part().refresh_presentation(); }

bool BattleView::intro_enabled() { return !MatchConfig::skip_intro && !MatchConfig::quick_start && Fx::tweens_on(); }

}  // namespace qm
