#include "ui/battle/battle_layout.h"

#include <algorithm>

#include "core/presentation/presentation_breakpoints.h"
#include "core/presentation/presentation_tokens.h"
#include "scene/stage.h"
#include "ui/battle/battle_extras.h"
#include "ui/battle/battle_view.h"
#include "ui/battle/state_drawing.h"
#include "ui/battle/status_drawing.h"
#include "ui/board/battle_board.h"
#include "ui/board/drop_zones.h"
#include "ui/board/hand_fan.h"
#include "ui/hud/card_pile.h"
#include "ui/hud/essence_row.h"
#include "ui/hud/life_ring.h"
#include "ui/hud/mana_crystals.h"
#include "ui/hud/pile_modal.h"
#include "ui/hud/player_hud.h"
#include "ui/toolkit/input_hub.h"
#include "ui/toolkit/presentation_applier.h"
#include "ui/toolkit/touch_kit.h"

namespace qm {

// ----- Fitting

bool BattleLayout::is_compact(Vec2 screen) {
  constexpr float LANDSCAPE = 1.6f;
  return TouchKit::is_touch() && screen.x >= LANDSCAPE * screen.y;
}

std::string BattleLayout::breakpoint() {
  const Stage& stage = Stage::get();
  std::string name = PresentationBreakpoints::current(
      stage.pixels(), PresentationBreakpoints::pixels_per_dp(stage.device.scale, stage.device.dpi));
  // Wide windows keep the wide layout except on phones, however few density-independent pixels they have.
  return name != "desktop" && !TouchKit::is_phone() ? "desktop" : name;
}

void BattleLayout::_pivot_huds() {
  PlayerHud &own = *_battle.ui.you_hud, &rival = *_battle.ui.rival_hud;
  own.set_pivot({0, own.size().y});
  rival.set_pivot({rival.size().x, 0});
  _battle.ui.ready_corner->set_pivot(_battle.ui.ready_corner->size());
}

void BattleLayout::_pin_corners() {
  const BattleWidgets& ui = _battle.ui;
  _pin(*ui.toolbar, false, false);
  _pin(*ui.rival_hud, true, false);
  _pin(*ui.you_hud, false, true);
  _pin(*ui.ready_corner, true, true);
}

void BattleLayout::_apply_form(Vec2 screen) {
  BattleWidgets& ui = _battle.ui;
  const bool was_phone = std::exchange(phone, _phone.follow(screen, _foot));
  const bool was_tall = std::exchange(tall, phone && PhoneLayout::upright(screen));
  if (was_phone != phone || was_tall != tall)  // cards look different there
    _battle.screen.next_frame_call([this] { _battle.drawing().refresh(); });
  compact = !phone && is_compact(screen);
  if (phone != was_phone) ui.hand_box->refresh_presentation();
  if (phone) return _battle.extras().table->form_changed();
  if (was_phone) _frame_rows(), _pin_corners();
  const float own = compact ? PHONE_HUD_SCALE.compact : screen.x >= WIDE_FROM ? WIDE_HUD_SCALE : 1;
  ui.you_hud->set_scale({own, own});
  const float rival = compact ? PHONE_HUD_SCALE.regular : 1;
  ui.rival_hud->set_scale({rival, rival});
  _pivot_huds();
  Node& home = compact ? static_cast<Node&>(*ui.toolbar_head) : *ui.toolbar;
  if (ui.toolbar_buttons->parent() != &home) {
    home.adopt(ui.toolbar_buttons->detach());
    ui.toolbar->set_size({});
  }
  ui.lock_button->set_minimum({READY_WIDTH, compact ? READY_HEIGHT.compact : READY_HEIGHT.regular});
  ui.lift->set_minimum({0, compact ? READY_LIFT.compact : READY_LIFT.regular});
  _battle.status().place_objectives();
  _battle.extras().table->form_changed();
}

void BattleLayout::make_room_for_hints() {
  constexpr float HINTS = 44, MORE_LINES = 80;
  if (_battle.busy()) return;  // nothing moves while a turn plays
  const int planned = _battle.phase() == Battle::Phase::planning ? _battle.state()->turn : 0;
  const bool goes_on = std::exchange(_planned_turn, planned) == planned && planned != 0;
  const float foot = !InputHub::bar_visible() ? 0 : tall ? MORE_LINES : HINTS;
  // Who takes up the mouse is about to press something: the room stays until the next turn.
  if (foot == _foot || (foot == 0 && goes_on)) return;
  _foot = foot;
  if (!phone) _frame_rows();
  request_fit();
}

void BattleLayout::_frame_rows() {
  static_cast<Margin*>(_battle.ui.middle->parent())
      ->set_margin({SCREEN_MARGIN, SCREEN_MARGIN, SCREEN_MARGIN, SCREEN_MARGIN + _foot});
  _battle.ui.hud_layer->cover({0, 0, 0, _foot});
}

void BattleLayout::request_fit() {
  _battle.screen.once_at_end_of_step("fit_slots", [this] { fit_slots(); });
}

void BattleLayout::fit_slots(int settle) {
  constexpr Vec2 USUAL{1920, 1080};
  constexpr float SHRINK = 0.98f, SLACK = 0.5f;
  BattleWidgets& ui = _battle.ui;
  if (!ui.board || ui.board->enemy_slots.empty() || ui.board->lane_strips.empty() || !_battle.screen.in_tree()) return;
  _follow_breakpoint();
  BattleBoard& board = *ui.board;
  board.apply_presentation();
  const Vec2 size = _battle.screen.size(), screen = size.x <= 0 || size.y <= 0 ? USUAL : size;
  _apply_form(screen);

  const Vec2 room = phone ? _phone.board_room() : _fit_bands(screen);
  if (phone && board.size().x > room.x + SLACK) board.give_way();

  // The largest cells that fit into what is left
  board.set_form(!phone ? BattleBoard::Form::wide : tall ? BattleBoard::Form::upright : BattleBoard::Form::across);
  const Vec2 span = board.cell_span();
  const float lanes = static_cast<float>(board.layout->locations), slots = span.x;
  float strip = 0;
  for (const Panel* panel : board.lane_strips) strip = std::max(strip, panel->minimum_size().y);
  const float lane_gap = BattleBoard::lane_gap(), pad = BattleBoard::frame_pad(), gap = BattleBoard::cell_gap();
  const float divider = phone ? lane_gap : BattleBoard::DIVIDER + 2 * lane_gap;
  const Vec2 fixed{2 * board.arena_pad() + (lanes - 1) * divider + lanes * 2 * pad + (slots - lanes) * gap + slots,
                   2 * board.arena_pad() + 4 * pad + strip + 2 * lane_gap + 2};
  const float least = phone ? PHONE_CELL_SCALE : MIN_CELL_SCALE;
  const float largest = std::max(static_cast<float>(PresentationTokens::num("arena.slot.max")), least);
  float factor = std::clamp(
      std::min((room.x - fixed.x) / slots / SlotView::SIZE.x, (room.y - fixed.y) * 0.5f / span.y / SlotView::SIZE.y),
      least, largest);
  board.set_cell_size(SlotView::SIZE * factor);
  const auto too_large = [&] {
    const Vec2 needs = board.minimum_size();
    return needs.x > room.x + SLACK || needs.y > room.y + SLACK;
  };
  while (factor > least && too_large()) {
    factor = std::max(factor * SHRINK, least);
    board.set_cell_size(SlotView::SIZE * factor);
  }
  const float smaller = static_cast<float>(PresentationTokens::num("arena.slot.scale"));
  if (smaller < 1) board.set_cell_size(SlotView::SIZE * factor * smaller);
  _apply_zones();
  if (DropZone& zone = *ui.global_zone; zone.visible()) zone.show_for_drag(zone.is_highlighted(), board.global_rect());

  // The containers only get their new sizes in this frame's layout, so two more passes follow.
  if (settle >= 2 || _fit_next[settle]) return;
  _fit_next[settle] = true;
  _battle.screen.next_frame_call([this, settle] {
    _fit_next[settle] = false;
    fit_slots(settle + 1);
  });
}

// Makes room for the hands and for the panels in the corners beside them; returns what is left for the board.
Vec2 BattleLayout::_fit_bands(Vec2 screen) {
  const BattleWidgets& ui = _battle.ui;
  const auto least = [](const Control& part) { return part.minimum_size() * part.scale(); };
  const Vec2 own = least(*ui.you_hud), rival = least(*ui.rival_hud);
  const float side = std::max({SIDE_WIDTH, own.x, rival.x}), corners = std::max(rival.y, least(*ui.toolbar).y);
  const float top = std::max(HandFan::rival_height(), corners), bottom = std::max(HandFan::own_height(), own.y);
  for (auto* seats : {&ui.top_seats, &ui.bottom_seats})
    for (Control* seat : *seats) seat->set_minimum({side, 0});
  ui.top_band->set_minimum({0, top});
  ui.hand_zone->set_minimum({0, bottom});
  ui.ready_corner->set_minimum({side, bottom});
  return {screen.x - 2 * SCREEN_MARGIN, screen.y - 2 * SCREEN_MARGIN - _foot - top - bottom - 2 * SECTION_GAP};
}

void BattleLayout::_follow_breakpoint() {
  const std::string now = breakpoint();
  if (now == PresentationTokens::breakpoint_name()) return;
  PresentationTokens::set_breakpoint(now);
  _refresh_widgets();
}

void BattleLayout::_refresh_widgets() {
  for (const bool own : {true, false}) {
    _battle.ui.fan(own)->refresh_presentation();
    _battle.ui.hud(own)->refresh_presentation();
  }
  _battle.extras().objectives->refresh_presentation();
  _battle.extras().table->presentation_changed();
}

void BattleLayout::refresh_presentation() {
  _refresh_widgets();
  fit_slots();
}

void BattleLayout::_apply_zones() {
  const BattleWidgets& ui = _battle.ui;
  const BattleExtras& extras = _battle.extras();
  BattleZones zones;
  zones.screen = &_battle.screen;
  zones.toolbar = ui.toolbar;
  zones.turn_label = ui.turn_label;
  zones.timer_label = ui.timer_label;
  zones.phase_label = ui.phase_label;
  zones.history_button = ui.history_button;
  zones.settings_button = ui.settings_button;
  zones.ready_corner = ui.ready_corner;
  zones.objective_panel = extras.objectives->panel();
  zones.objective_cards = extras.objectives->cards();
  zones.arena_root = ui.board;
  zones.view3d = extras.table->view();
  const auto controls = [](const std::vector<Panel*>& panels) {
    return std::vector<Control*>(panels.begin(), panels.end());
  };
  zones.lane_boxes_foe = controls(ui.board->lane_boxes_foe);
  zones.lane_boxes_own = controls(ui.board->lane_boxes_own);
  zones.lane_strips = controls(ui.board->lane_strips);
  for (const bool own : {true, false}) {
    PlayerHud& hud = *ui.hud(own);
    BattleZones::Side& side = own ? zones.own : zones.rival;
    side.hud = &hud;
    side.hand = own ? static_cast<Control*>(ui.hand_zone) : ui.top_band;
    side.deck = ui.deck(own);
    side.grave = ui.grave(own);
    side.mana_line = hud.mana_line;
    side.essence_row = hud.essence_row;
    side.life_ring = hud.life_ring;
    side.header_line = hud.header_line;
    side.priority_slot = hud.priority_slot;
    side.mana_crystals = hud.mana_crystals;
    side.mana_value = hud.mana_value;
    for (size_t i = 0; i < side.essence_chips.size(); ++i)
      side.essence_chips[i] = hud.essence_row->chip(ESSENCE_COLORS[i]);
  }
  zones.pile_modal = ui.pile_modal;
  zones.detail = extras.detail->modal();
  zones.history_modal = extras.history->modal();
  zones.settings = extras.settings->modal();
  PresentationApplier::apply(zones);
}

// ----- Another board

void BattleLayout::sync_board() {
  if (!_battle.state() || _battle.state()->layout == _battle.layout) return;
  _battle.layout = _battle.state()->layout;
  PresentationTokens::set_board(_battle.layout->id);
  _battle.ui.board->free_later();
  _add_board();
  request_fit();
  _battle.status().refresh_lane_headers();
}

}  // namespace qm
