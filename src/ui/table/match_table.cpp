/*
 * Keeps a 3D view in step with the flat board, which goes on working with its alpha at zero.
 * Changes of mode or window shape pass through _sync, which acts only when the wanted state
 * differs; changes of quality, layout or measures go through _rebuild, which detaches and attaches
 * again. The view asks _frame for its place, and that call also hides a covered sky, opens the
 * table and moves the lanes' names. build must come first, since _sync uses the hint it creates.
 */
#include "ui/table/match_table.h"

#include <algorithm>

#include "core/player/board_skins.h"
#include "core/player/match_config.h"
#include "core/presentation/presentation_tokens.h"
#include "ui/battle/aiming.h"
#include "ui/battle/battle_layout.h"
#include "ui/battle/battle_view.h"
#include "ui/battle/state_drawing.h"
#include "ui/board/battle_board.h"
#include "ui/board/hand_fan.h"
#include "ui/hud/player_hud.h"
#include "ui/scenery/ambient.h"
#include "ui/table/board3d_view.h"
#include "ui/table/hand3d.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/rotate_hint.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

MatchTable::~MatchTable() = default;

void MatchTable::build() {
  _mode = MatchConfig::saved_view_mode();
  _turn = &RotateHint::attach(_battle.screen);
  _turn->set_layer(BattleLayout::MODAL_Z - 1);  // dialogs have the window for themselves
  // The notice about a rival who is away uses the same place.
  _turn->gains = [this] { return _mode == "3d" && TouchKit::is_tablet() && !_battle.ui.rival_label->visible(); };
  _battle.ui.rival_label->on_visibility_changed.connect(*_turn, [this] { _turn->refresh(); });
  // Covers the objectives, since every other place down to the lock button is in play.
  _turn->foot = [this] { return static_cast<Margin*>(_battle.ui.middle->parent())->margin().top; };
}

Control* MatchTable::view() { return _view.get(); }

// An unknown mode changes nothing. Without save the choice holds for this object alone and the
// stored setting stays as it was.
void MatchTable::set_view_mode(std::string_view mode, bool save) {
  if (!contains(MatchConfig::VIEW_MODES, mode)) return;
  _mode = mode;
  if (save) MatchConfig::save_view_mode(mode);
  _sync();
  if (_battle.state()) _battle.drawing().refresh();
}

void MatchTable::set_quality(std::string_view level) {
  if (!contains(MatchConfig::QUALITIES, level)) return;
  // Saved before the rebuild, because the table's parts read the stored level only while they are
  // being built.
  MatchConfig::save_quality(level);
  _rebuild();
}

void MatchTable::form_changed() { _sync(); }

void MatchTable::_sync() {
  // The hint depends on the mode too, so it is refreshed even when the table stays as it is.
  _turn->refresh();
  const bool wanted = _mode == "3d" && !_battle.layout_part().phone;
  if (wanted == is_attached()) return;
  if (wanted)
    _attach();
  else
    _detach();
}

void MatchTable::_rebuild() {
  if (!is_attached()) return;
  _detach();
  _attach();
  if (_battle.state()) _battle.drawing().refresh();
}

// ----- Over the flat board

void MatchTable::_attach() {
  BattleWidgets& ui = _battle.ui;
  _built_for = _measures();
  Control& rows = *ui.middle->parent()->as_control();
  auto made = std::make_unique<Board3DView>(_battle.host);
  Board3DView& view = *made;
  // From here on is_attached is true. This must be set before the callbacks can run, since _frame
  // reaches the board through it; the screen then takes ownership of the view.
  _view = view;
  _battle.screen.adopt(std::move(made), rows.index());  // below the hands
  view.lane_clicked = [this](int lane) { _battle.aiming().lane_clicked(lane); };
  view.lane_strip = [this](int lane) -> Control* { return _battle.ui.board->lane_strips[lane]; };
  view.frame = [this] { return _frame(*_battle.ui.board); };
  view.setup(_battle.layout, ui.board->enemy_slots, ui.board->player_slots);
  view.board().attach_hand(*ui.hand_box, *ui.rival_fan);
  for (Control* above : {&rows, static_cast<Control*>(ui.middle), static_cast<Control*>(ui.board)})
    above->pointer = Pointer::ignore;
  ui.board->set_alpha(0);  // it stays laid out and gets every change
  // _opens makes the first _frame after the opening phase call open_up, once for this attachment.
  if (_battle.phase() == Battle::Phase::opening) view.board().lie_in_the_dark(), _opens = true;
  _show_sky(true);
  _push_lanes();
  _battle.layout_part().request_fit();
}

void MatchTable::_detach() {
  // The order matters: _place_names still reads the view's titles, and the hands are given back
  // before the teardown, so _view is cleared only after both.
  _place_names(false);
  _view->board().hand()->release();
  _view->teardown();
  _view = nullptr;
  _battle.ui.board->set_alpha(1);
  _show_sky(false);
  _battle.layout_part().request_fit();
}

void MatchTable::_show_sky(bool on) const {
  constexpr float DRIFT = 0.05f;
  ColorBox* sky = _battle.ui.sky;
  if (!sky) return;
  if (on && Fx::shaders_on()) {
    if (!sky->material) sky->material = Fx::shader("cosmos_bg");
    if (sky->material) sky->material->set("speed", Fx::motion_on() ? DRIFT : 0);
    sky->set_color({1, 1, 1});
  } else {
    sky->material = nullptr;
    sky->set_color(UITheme::BG);
    // _frame may have hidden the sky behind the table, so it is shown again.
    sky->show();
  }
  for (Ambient* squares : _battle.screen.all<Ambient>()) squares->set_visible(!on);  // they would drift under the stone
  // The backdrop art gives way only to a shader; with shaders off or none loaded it stays, even
  // while the 3D table is shown.
  if (auto* backdrop = sky->child_as<Control>("BackdropArt")) backdrop->set_visible(!sky->material);
}

// The bands between which the table lies: the flat board's own place, since effects use that for the table too.
Board3DView::Frame MatchTable::_frame(BattleBoard& board) {
  if (_battle.ui.sky) _battle.ui.sky->set_visible(!_view->board().covers_view());
  if (_opens && _battle.phase() != Battle::Phase::opening) _opens = false, _view->board().open_up();
  _place_names(true);
  constexpr float TOP_TRIM = 55, LEAST = 80;
  // Blows scale the flat board about its middle for a moment, so this takes its place at rest.
  const Vec2 half = board.size() / 2, middle = board.global_layout_transform() * half;
  const Rect flat{middle - half, board.size()};
  // A board top at 200 gives 145, but one at 100 gives 80, since 45 would be less than the least.
  // A compact layout can push it further down, to the lower edge of the rival's HUD.
  float top = std::max(flat.top() - TOP_TRIM, LEAST);
  if (_battle.layout_part().compact) top = std::max(top, resting_place(*_battle.ui.rival_hud).bottom());
  return {top, _battle.screen.size().y - flat.bottom(), _battle.ui.moon_tint->tint.a, board.focused_lane()};
}

// ----- What changes

void MatchTable::_push_lanes() const {
  std::vector<Board3DView::LaneTexts> lanes;
  const BattleBoard& board = *_battle.ui.board;
  for (size_t lane = 0; lane < board.lane_headers.size(); ++lane)
    lanes.push_back(
        {board.lane_headers[lane]->text(), board.lane_rules[lane]->text(), board.lane_tint(static_cast<int>(lane))});
  _view->set_lanes(lanes);
  for (const int side : {Board3DLayout::FOE, Board3DLayout::OWN})
    _view->board().set().dress(side, BoardSkins::worn(side == Board3DLayout::OWN ? 0 : 1));
}

void MatchTable::_place_names(bool on_table) const {
  const BattleBoard& flat = *_battle.ui.board;
  for (size_t lane = 0; lane < flat.lane_headers.size(); ++lane) {
    const LaneTitle3D* title = _view->board().lane_title(static_cast<int>(lane));
    // The title's bounds are on the view, and the transform takes them to the stage. A lane
    // without a title, or a table about to be detached, gives an empty place.
    const Rect place = on_table && title ? _view->global_transform().bounds(title->bounds()) : Rect();
    for (Control* name : {flat.lane_headers[lane], flat.lane_rules[lane]})
      if (place.empty() || Fx::rect_of(*name) != place) Fx::set_screen_rect(*name, place);
  }
}

void MatchTable::board_changed() {
  if (!is_attached()) return;
  // Another layout needs the table built again; _attach then pushes the lanes itself, hence the
  // return.
  if (_view->board().layout != _battle.layout) return _rebuild();
  _push_lanes();
}

std::array<double, 3> MatchTable::_measures() const {
  return {PresentationTokens::num("arena.card.scale"), PresentationTokens::num("arena.slot.gap"),
          PresentationTokens::num("arena.lane.gap")};
}

void MatchTable::presentation_changed() {
  // Compared with the values taken at the last _attach. While detached, _rebuild does nothing, and
  // the next _attach records fresh ones.
  if (_measures() != _built_for) _rebuild();
}

bool MatchTable::touch_drag_over(Vec2 finger, const DragData& data) {
  return is_attached() && _view->touch_drag_over(finger, data);
}

Polygon MatchTable::element_quad(const SlotView& view, std::string_view element) {
  return is_attached() ? _view->element_quad(view, element) : Polygon();
}

Polygon MatchTable::seat_outline(const SlotView& view) { return is_attached() ? _view->seat_outline(view) : Polygon(); }

bool MatchTable::fly_to_hand(const HandFlight& flight) {
  // False means that no 3D hand took the flight.
  if (!is_attached()) return false;
  _view->board().hand()->fly_to_hand(flight);
  return true;
}
int MatchTable::flight_count() const { return is_attached() ? _view->board().hand()->flight_count() : 0; }
void MatchTable::clear_flights() {
  if (is_attached()) _view->board().hand()->clear_flights();
}

}  // namespace qm
