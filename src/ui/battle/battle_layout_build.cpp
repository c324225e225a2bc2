#include "ui/battle/battle_layout.h"

#include <algorithm>

#include "core/i18n.h"
#include "core/texts/text_colors.h"
#include "scene/stage.h"
#include "ui/battle/aiming.h"
#include "ui/battle/battle_extras.h"
#include "ui/battle/battle_log.h"
#include "ui/battle/battle_view.h"
#include "ui/battle/held_card.h"
#include "ui/battle/result_overlay.h"
#include "ui/battle/status_drawing.h"
#include "ui/battle/turn_flow.h"
#include "ui/battle/turn_playback.h"
#include "ui/board/battle_board.h"
#include "ui/board/drop_zones.h"
#include "ui/board/hand_fan.h"
#include "ui/board/turn_timer_bar.h"
#include "ui/cards/explain_popup.h"
#include "ui/cards/moon_chip.h"
#include "ui/effects/arrow_layer.h"
#include "ui/effects/arrow_ribbon.h"
#include "ui/hud/card_pile.h"
#include "ui/hud/lives_modal.h"
#include "ui/hud/match_banner.h"
#include "ui/hud/pending_orders.h"
#include "ui/hud/pile_modal.h"
#include "ui/hud/player_hud.h"
#include "ui/hud/reserve_shelf.h"
#include "ui/hud/setup_screen.h"
#include "ui/scenery/ambient.h"
#include "ui/toolkit/glyph_fonts.h"
#include "ui/toolkit/panel_art.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

std::unique_ptr<Label> BattleLayout::text(float size, std::optional<Color> color, bool centered) {
  auto label = std::make_unique<Label>();
  label->override_font_size("font_size", size);
  label->override_color("font_color", color.value_or(UITheme::TEXT));
  label->set_wrap(Wrap::words);
  label->pointer = Pointer::ignore;
  if (centered) label->set_align(Align::center);
  return label;
}

// ----- Building, back to front

void BattleLayout::build() {
  constexpr Color NIGHT{0.1f, 0.16f, 0.42f};
  BattleWidgets& ui = _battle.ui;
  ui.sky = &_battle.screen.add<ColorBox>(UITheme::BG);
  ui.sky->cover();
  PanelArt::dress_backdrop(ui.sky);
  ui.moon_tint = &_battle.screen.add<ColorBox>(NIGHT);
  ui.moon_tint->cover();
  ui.moon_tint->set_alpha(0);
  ui.moon_tint->pointer = Pointer::ignore;
  ui.motes = &_battle.screen.add<Control>();
  ui.motes->cover();
  ui.motes->pointer = Pointer::ignore;
  ui.motes->clip = Clip::rect;
  Ambient::add_to(*ui.motes);
  _build_rows();
  _build_hud_layer();
  _build_modals();
  _build_overlays();
  request_fit();
}

Control& BattleLayout::_build_row(std::unique_ptr<Control> center, std::array<Control*, 2>& seats) {
  auto& row = _battle.ui.middle->add<Row>(SEAT_GAP);
  const auto add_seat = [&row] {
    auto& seat = row.add<Spacer>(Vec2(SIDE_WIDTH, 0));
    return &seat;
  };
  seats[0] = add_seat();
  row.adopt(std::move(center)).expand(true, false);
  seats[1] = add_seat();
  return row;
}

void BattleLayout::_build_rows() {
  BattleWidgets& ui = _battle.ui;
  auto& margin = _battle.screen.add<Margin>(Sides(SCREEN_MARGIN));
  margin.cover();
  ui.middle = &margin.add<Column>(SECTION_GAP);

  auto top = std::make_unique<Control>();
  top->pointer = Pointer::ignore;
  top->set_minimum({0, HandFan::rival_height()});
  ui.top_band = top.get();
  ui.rival_fan = &top->add<HandFan>(false);
  ui.rival_fan->cover();
  _build_row(std::move(top), ui.top_seats);

  _add_board();

  auto zone = std::make_unique<HandDrop>(_battle.host);
  ui.hand_zone = zone.get();
  ui.hand_box = &zone->add<HandFan>(true);
  ui.hand_box->expand(true, false);
  ui.hand_box->modal_open = _battle.host.is_modal_open;
  ui.hand_box->touch_drag_started.connect([this](int index) { _battle.aiming().touch_drag_started(index); });
  ui.hand_box->touch_drag_moved.connect([this](Vec2 finger) { _battle.aiming().touch_drag_moved(finger); });
  _build_row(std::move(zone), ui.bottom_seats);
}

void BattleLayout::_add_board() {
  const auto back = [this](int seat) {
    return _battle.session ? _battle.session->cosmetic(seat).card_back : "default";
  };
  auto board = std::make_unique<BattleBoard>(_battle.layout, _battle.host,
                                             std::array<std::string, 2>{back(_battle.local), back(1 - _battle.local)});
  constexpr int PLACE = 1;  // between the hands
  _battle.ui.board =
      &_battle.ui.middle->adopt(std::move(board), std::min<int>(PLACE, _battle.ui.middle->children().size()));
  _battle.ui.board->expand();
  for (SlotView* slot : _battle.ui.board->views_of(false))  // the rival's cards wear the rival's choice
    slot->look_for = [this](CardRef card) {
      return _battle.session ? _battle.session->look_for(1 - _battle.local, card) : Look();
    };
}

void BattleLayout::_pin(Control& node, bool right, bool bottom) {
  const float x = right ? -SCREEN_MARGIN : SCREEN_MARGIN, y = bottom ? -SCREEN_MARGIN : SCREEN_MARGIN;
  node.set_anchors(right, bottom, right, bottom);
  node.set_grow(right ? Grow::begin : Grow::end, bottom ? Grow::begin : Grow::end);
  node.set_offsets(x, y, x, y);
}

void BattleLayout::_build_toolbar() {
  BattleWidgets& ui = _battle.ui;
  ui.toolbar = &ui.hud_layer->add<Column>(4.0f);
  ui.toolbar->set_minimum({TOOLBAR_WIDTH, 0});
  ui.toolbar->pointer = Pointer::ignore;
  const auto add_text = [](Node& parent, float size, std::optional<Color> color, bool wraps, const char* term) {
    Label& label = parent.adopt(text(size, color, true));
    if (!wraps) label.set_wrap(Wrap::none);
    ExplainPopup::attach(label, std::string("battle:") + term);
    return &label;
  };
  ui.toolbar_head = &ui.toolbar->add<Row>(14.0f);
  ui.toolbar_head->set_align(Align::center);
  ui.turn_label = add_text(*ui.toolbar_head, 26, UITheme::ACCENT, false, "turn");
  if (const FontRef font = GlyphFonts::display_font()) ui.turn_label->override_font("font", font);
  ui.turn_label->fit(Fit::fill, Fit::center);
  ui.timer_label = add_text(*ui.toolbar_head, 22, UITheme::TEXT, false, "timer");
  ui.timer_label->fit(Fit::fill, Fit::center);
  ui.phase_label = add_text(*ui.toolbar, 14, UITheme::MUTED, true, "phase");
  ui.moon_chip = &ui.toolbar->add<MoonChip>();
  ui.moon_chip->fit(Fit::center, Fit::begin);
  ExplainPopup::attach(*ui.moon_chip, "battle:moon");
  ui.rival_label = add_text(*ui.toolbar, 15, TextColors::color("damage"), true, "connection");
  ui.rival_label->hide();
  ui.rival_label->on_visibility_changed.connect([this] {
    if (phone) _phone.share_goals();
  });

  ui.toolbar_buttons = &ui.toolbar->add<Row>(10.0f);
  ui.toolbar_buttons->set_align(Align::center);
  const auto add_button = [&](const char* sign, float size, const char* tip, std::function<void()> pressed) {
    Button& button = ui.toolbar_buttons->adopt(std::make_unique<Button>(sign, std::move(pressed)));
    button.override_font_size("font_size", size);
    button.tooltip = tr(tip);
    button.set_minimum(TOOL_BUTTON);
    button.focus_mode = FocusMode::none;  // the battle cursor handles keys and gamepad
    return &button;
  };
  ui.history_button = add_button("📜", 26, "history.button_tooltip", [this] { _battle.log().open_history(); });
  ui.settings_button = add_button("⚙", 30, "settings.title", [this] { _battle.extras().settings->open(); });
  ui.skip_button = add_button(">>", 26, "battle.skip_tooltip", [this] {
    Stage::get().end_double_press();  // on phones the history button appears in its place at once
    _battle.playback().skip();
  });
  ui.skip_button->on_visibility_changed.connect([this] { _phone.share_buttons(); });
  ui.skip_button->hide();
  _pin(*ui.toolbar, false, false);
}

void BattleLayout::_build_hud_layer() {
  BattleWidgets& ui = _battle.ui;
  ui.hud_layer = &_battle.screen.add<Control>();
  ui.hud_layer->name = "HudLayer";
  ui.hud_layer->cover();
  ui.hud_layer->pointer = Pointer::ignore;  // only the panels in its corners take the pointer
  _build_toolbar();

  const auto add_hud = [&](bool own) {
    const Color accent = own ? UITheme::PLAYER : UITheme::ENEMY;
    auto& hud = ui.hud_layer->add<PlayerHud>(accent, !own);
    hud.drop_board = &_battle.host;
    hud.drop_own = own;
    hud.reprisal_pressed.connect([this](CardRef card) { _battle.aiming().inspect_reprisal(card); });
    hud.lives_pressed.connect([this, own] { _battle.aiming().open_lives(own); });
    auto deck = std::make_unique<CardPile>(CardPile::DECK, accent);
    auto grave = std::make_unique<CardPile>(CardPile::GRAVEYARD, accent);
    deck->side = grave->side = own ? 0 : 1;
    deck->set_clickable(own);
    deck->pressed.connect([this, own] { _battle.aiming().open_pile(own, PileModal::TAB_DECK); });
    grave->pressed.connect([this, own] { _battle.aiming().open_pile(own, PileModal::TAB_GRAVEYARD); });
    (own ? ui.own_deck : ui.rival_deck) = deck.get();
    (own ? ui.own_grave : ui.rival_grave) = grave.get();
    hud.add_piles(std::move(deck), std::move(grave));
    _pin(hud, !own, own);
    hud.on_resized.connect([this] { _pivot_huds(); });
    hud.on_needs_changed.connect([this] { request_fit(); });
    return &hud;
  };
  ui.rival_hud = add_hud(false);
  ui.you_hud = add_hud(true);
  ui.toolbar->on_needs_changed.connect([this] { request_fit(); });
  _build_ready_corner();
}

void BattleLayout::_build_ready_corner() {
  BattleWidgets& ui = _battle.ui;
  ui.ready_corner = &ui.hud_layer->add<Row>(6.0f);
  ui.ready_corner->name = "ReadyCorner";
  ui.ready_corner->pointer = Pointer::ignore;
  ui.side_column = &ui.ready_corner->add<Control>();
  ui.side_column->pointer = Pointer::ignore;
  ui.side_column->expand();
  auto& column = ui.ready_corner->add<Column>(6.0f);
  column.set_align(Align::end);
  column.pointer = Pointer::ignore;
  ui.toast = &column.adopt(text(16, UITheme::ACCENT, true));
  ui.toast->set_minimum({READY_WIDTH, 0});
  ui.lock_button = &column.adopt(std::make_unique<Button>("", [this] { _battle.flow().lock_pressed(); }));
  ui.lock_button->name = "LockButton";
  ui.lock_button->override_font_size("font_size", 24);
  ui.lock_button->set_wrap(Wrap::words);
  ui.lock_button->fit(Fit::end, Fit::fill);
  ui.lock_button->on_resized.connect([this] { _phone.fit_lock_text(); });
  ui.lift = &column.add<Spacer>();
  _pin(*ui.ready_corner, true, true);
  ui.ready_corner->on_resized.connect([this] { _pivot_huds(); });
}

void BattleLayout::_build_modals() {
  BattleWidgets& ui = _battle.ui;
  BattleView& screen = _battle.screen;
  ui.global_zone = &screen.add<DropZone>(_battle.host);

  ui.pile_modal = &screen.add<PileModal>();
  ui.pile_modal->set_layer(MODAL_Z);
  ui.pile_modal->module_for = [this](CardRef card) { return _battle.own_module(card); };
  ui.pile_modal->card_pressed.connect([this](CardRef card) {
    const bool own = _battle.ui.pile_modal->own;
    _battle.extras().detail->open_card(card, {}, own ? _battle.own_module(card) : nullptr, own);
  });

  ui.lives_modal = &screen.add<LivesModal>();
  ui.lives_modal->card_pressed.connect([this](CardRef card) { _battle.aiming().inspect_reprisal(card); });

  ui.reserve = &screen.add<ReserveShelf>();
  ui.reserve->set_layer(8);
  ui.reserve->card_pressed.connect([this](CardRef card) { _battle.extras().detail->open_card(card); });
  for (Control* control : {static_cast<Control*>(ui.toolbar), static_cast<Control*>(ui.history_button)})
    control->on_resized.connect([this] { _battle.status().place_objectives(); });
}

void BattleLayout::_build_overlays() {
  constexpr int ARROW_LAYER = BattleBoard::LANE_STRIP_Z + 1;  // above the cards of the hand and what is aimed at
  BattleWidgets& ui = _battle.ui;
  BattleView& screen = _battle.screen;
  ui.arrows = &screen.add<ArrowLayer>();
  ui.arrows->set_layer(ARROW_LAYER);
  ui.ribbons = &screen.add<ArrowRibbon>();
  screen.add<HeldCard>(_battle).follow_hand();
  ui.banner = &screen.add<MatchBanner>();
  ui.pending = &screen.add<PendingOrders>();
  ui.pending->board = &_battle.host;
  ui.pending->panel = ui.side_column;
  ui.result = &screen.add<ResultOverlay>();
  ui.result->set_layer(MODAL_Z + 1);
  ui.turn_bar = &screen.add<TurnTimerBar>();
  ui.turn_bar->hide();
  ui.setup_screen = &screen.add<SetupScreen>();
  ui.setup_screen->set_layer(MODAL_Z);
  ui.setup_screen->read.connect(
      [this](CardRef card, CardRef module) { _battle.extras().detail->open_card(card, {}, module, true); });
  ui.setup_screen->hide();
  _build_reconnect_overlay();
}

// Shown while reconnecting to a server; the player can only wait.
void BattleLayout::_build_reconnect_overlay() {
  constexpr Color SHADE{0.02f, 0.03f, 0.06f, 0.8f};
  BattleWidgets& ui = _battle.ui;
  ui.reconnect = &_battle.screen.add<ColorBox>(SHADE);
  ui.reconnect->cover();
  ui.reconnect->set_layer(INTRO_Z + 1);  // also above a card lifted out of the opening hand
  auto& middle = ui.reconnect->add<Center>();
  middle.cover();
  middle.pointer = Pointer::ignore;
  auto& panel = middle.add<Panel>();
  panel.set_minimum({560, 0});
  auto& column = panel.add<Margin>(Sides(26, 18)).add<Column>(14.0f);
  ui.reconnect_title = &column.adopt(text(32, UITheme::ACCENT, true));
  ui.reconnect_body = &column.adopt(text(18, std::nullopt, true));
  ui.reconnect->hide();
}

}  // namespace qm
