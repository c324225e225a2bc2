#include "ui/extras/essence_controller.h"

#include "core/i18n.h"
#include "core/texts/effect_text.h"
#include "core/texts/text_colors.h"
#include "scene/stage.h"
#include "ui/battle/battle_view.h"
#include "ui/battle/hand_drawing.h"
#include "ui/battle/player_actions.h"
#include "ui/battle/status_drawing.h"
#include "ui/board/slot_view.h"
#include "ui/extras/essence_modal.h"
#include "ui/extras/extras.h"
#include "ui/hud/essence_row.h"
#include "ui/hud/player_hud.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

using State = EssenceTarget::State;

// Holds the marks and badges over the board, and passes frames and the ends of drags to the controller.
class EssenceController::Layer : public Control {
 public:
  explicit Layer(EssenceController& controller) : _controller(controller) {
    name = "EssenceLayer";
    pointer = Pointer::ignore;
    cover();
    set_layer(LAYER);
    updates(true);
  }
  void update(double) override {
    _controller._ask_for_colors();
    _controller._place();
  }
  void drag_ended(bool) override { _controller._drag_ended(); }

 private:
  EssenceController& _controller;
};

void EssenceController::build() {
  _layer = &_battle.screen.add<Layer>(*this);
  modal = &_battle.screen.add<EssenceModal>(_battle);
  EssenceRow& row = *_battle.ui.you_hud->essence_row;
  row.make_interactive([this](EssenceKind color) { return drag_data(color); });
  row.chip_pressed.connect([this](EssenceKind color) { toggle(color); });
  row.unassigned_pressed.connect([this] { open_assign(); });
}

void EssenceController::reset() {
  cancel_selection();
  _dragged = EssenceKind::none;
  _prompted.reset();
  _unlight();
  close_view();
}

// ----- What a color can do

std::map<int, EssenceTarget> EssenceController::targets(EssenceKind color) const {
  std::map<int, EssenceTarget> best;
  for (EssenceKind each : ESSENCE_COLORS) {
    if (color != each && color != EssenceKind::any) continue;
    for (EssenceTarget& target : _battle.session->essence_targets(_battle.local, each)) {
      const auto known = best.find(target.slot);
      const bool better = known == best.end() || target.state > known->second.state ||
                          (target.state == known->second.state && target.missing < known->second.missing);
      if (better) best.insert_or_assign(target.slot, std::move(target));
    }
  }
  return best;
}

void EssenceController::_light(EssenceKind color, const char* hint) {
  _show_targets(color);
  const std::map<int, EssenceTarget> known = targets(color);
  const bool any = std::any_of(known.begin(), known.end(),
                               [](const auto& target) { return target.second.state != State::incompatible; });
  _battle.status().show_hint(tr(any ? hint : "essence.no_target"));
}

void EssenceController::_show_targets(EssenceKind color) {
  _unlight();
  const std::map<int, EssenceTarget> known = targets(color);
  for (const bool own : {true, false})
    for (SlotView* view : _battle.views_of(own)) {
      const auto target = own ? known.find(view->slot_index) : known.end();
      const State state = target == known.end() ? State::incompatible : target->second.state;
      view->highlight(state == State::valid);
      view->dim(state == State::incompatible);
      if (state != State::partial) continue;
      _marks[view->slot_index] = &_layer->adopt(_make_mark(target->second.missing));
    }
  _place();
}

std::unique_ptr<Control> EssenceController::_make_mark(int missing) {
  if (TouchKit::is_phone()) {  // the words would reach over the next card
    auto notice = HandDrawing::essence_notice(missing, true);
    notice->display().pixels = {0, -16};  // above attack and health
    notice->display().scale = {0.75f, 0.75f};
    return notice;
  }
  auto words = UITheme::text_label(tr("essence.missing_short_n", missing), 15, UITheme::ACCENT);
  words->pointer = Pointer::ignore;
  words->override_color("outline_color", {0, 0, 0, 0.95f});
  words->override_number("outline_size", 6);
  return words;
}

void EssenceController::_unlight() {
  for (const auto& [slot, mark] : _marks) mark->free_later();
  _marks.clear();
  _battle.actions().clear_highlights();
}

// ----- A color that is dragged

std::any EssenceController::drag_data(EssenceKind color) {
  if (!ready_to_spend()) return {};
  cancel_selection();
  _dragged = color;
  _light(color, "essence.drop_hint");
  return DragData(EssenceDrag{color});
}

bool EssenceController::can_drop(int slot, EssenceKind color, bool own) const {
  if (!own || !ready_to_spend()) return false;
  const std::map<int, EssenceTarget> known = targets(color);
  const auto target = known.find(slot);
  return target != known.end() && target->second.state != State::incompatible;
}

void EssenceController::drop(int slot, EssenceKind color) {
  cancel_selection();
  _dragged = EssenceKind::none;
  _unlight();
  _battle.status().end_hint();
  modal->open_evolve(slot, color);
}

void EssenceController::_drag_ended() {
  if (std::exchange(_dragged, EssenceKind::none) != EssenceKind::none) {
    _unlight();
    _battle.status().end_hint();
  }
  if (std::exchange(_order_dragged, false)) ask(_battle.host.end_drag);
}

// ----- A color that is chosen by a press

void EssenceController::toggle(EssenceKind color) {
  const bool again = color == _selected;
  cancel_selection();
  if (again || !ready_to_spend()) return;
  _selected = color;
  _battle.ui.you_hud->essence_row->set_selected(color);
  _light(color, "essence.tap_hint");
}

void EssenceController::cancel_selection() {
  if (_selected == EssenceKind::none) return;
  _selected = EssenceKind::none;
  _battle.ui.you_hud->essence_row->set_selected(EssenceKind::none);
  _unlight();
  _battle.status().end_hint();
}

bool EssenceController::click(int slot, bool own) {
  if (_selected == EssenceKind::none) return false;
  if (can_drop(slot, _selected, own))
    drop(slot, _selected);
  else
    cancel_selection();
  return true;
}

// ----- The dialog

bool EssenceController::is_open() const { return modal && modal->is_open(); }
void EssenceController::close_view() { modal->close_view(); }

bool EssenceController::open_assign() {
  if (!ready_to_spend()) return false;
  cancel_selection();
  return modal->open_assign();
}

bool EssenceController::wants_choice(int hand_index, int slot) const {
  const Essence totals = _battle.session->essence_pool(_battle.local).total;
  return EssenceModal::has_choice(_battle.hand_card(hand_index)->essence_cost, totals) ||
         _battle.session->gain_points(_battle.local, hand_index, slot) > 0;
}

void EssenceController::open_play(int hand_index, int slot, bool own) { modal->open_play(hand_index, slot, own); }

// Runs each frame, so that the dialog opens as soon as nothing is in its way.
void EssenceController::_ask_for_colors() {
  if (!ready_to_spend() || Stage::get().dragging()) return;
  const std::pair now(_battle.state()->turn, _battle.local);
  if (_prompted == now || _battle.screen.is_modal_open() || _battle.session->unassigned_essence(_battle.local) == 0)
    return;
  _prompted = now;
  open_assign();
}

// ----- After every redraw

void EssenceController::sync() {
  const bool ready = ready_to_spend();
  if (!ready) {
    cancel_selection();
    if (_battle.phase() != Battle::Phase::planning) close_view();
  }
  if (modal->is_assigning() && (!ready || _battle.session->unassigned_essence(_battle.local) == 0)) {
    close_view();
    _prompted.reset();
  }
  if (modal->is_outdated()) close_view();
  if (const EssenceKind lit = _dragged != EssenceKind::none ? _dragged : _selected; lit != EssenceKind::none)
    _show_targets(lit);
  _ask_for_colors();
  _make_badges();
  _place();
}

// The old badges may be pressed or dragged right now: they are freed at the end of the step, and the drag goes on.
void EssenceController::_make_badges() {
  for (const auto& [slot, badge] : _badges) badge->free_later();
  _badges.clear();
  if (_battle.busy() || !_battle.state()) return;
  const Orders& orders = _battle.me().orders;
  for (int i = 0; i < static_cast<int>(orders.size()); ++i)
    if (orders[i].kind == OrderKind::evolve) _badges[orders[i].slot] = &_layer->add<PendingBadge>(*this, orders[i], i);
}

// Marks and badges grow with the cells, which are larger in tall windows.
void EssenceController::_place() {
  constexpr float MARK_HEIGHT = 22, BADGE_HEIGHT = 26, BADGE_WIDTH = 150, USUAL_CELL = 195;
  if (!_layer->in_tree()) return;
  const auto place = [this](Control& control, int slot, float most_width, float height, float down) {
    const SlotView* view = _battle.slot_view(_battle.local, slot);
    const Rect card = view ? Fx::rect_of(*view) : Rect();
    const float zoom = std::max(card.size.x / USUAL_CELL, 1.0f), width = std::min(card.size.x, most_width * zoom);
    control.set_scale({zoom, zoom});
    control.set_rect({{card.center().x - width / 2, card.top() + down * card.size.y}, {width / zoom, height}});
  };
  for (const auto& [slot, badge] : _badges) place(*badge, slot, BADGE_WIDTH, BADGE_HEIGHT, BADGE_AT);
  for (const auto& [slot, mark] : _marks) place(*mark, slot, mark->minimum_width(), MARK_HEIGHT, MARK_AT);
}

PendingBadge* EssenceController::badge_for(int slot) const {
  const auto found = _badges.find(slot);
  return found == _badges.end() ? nullptr : found->second;
}

Control* EssenceController::mark_for(int slot) const {
  const auto found = _marks.find(slot);
  return found == _marks.end() ? nullptr : found->second;
}

// ----- A pending evolution

PendingBadge::PendingBadge(EssenceController& controller, const Order& order, int index)
    : order_index(index), slot(order.slot) {
  constexpr Color FILL{0.04f, 0.06f, 0.1f, 0.92f}, HOVER_FILL{0.1f, 0.13f, 0.2f, 0.96f};
  const Color color = TextColors::color("buff");
  name = "PendingBadge";
  focus_mode = FocusMode::all;
  cursor = Cursor::hand;
  const std::string route = order.route->name.empty() ? order.route->id : I18n::card_name(order.route->name);
  set_text(TouchKit::is_phone() ? "★ ✖" : "★ " + route + " ✖");  // phone cards have no room for the name
  set_clip_text(true);
  Price paid;
  paid.fixed = order.essence;
  tooltip = tr("evolve.pending_badge_s", EffectText::price_text(paid));
  override_font_size("font_size", 12);
  for (const char* state : {"font_color", "font_hover_color", "font_pressed_color", "font_focus_color"})
    override_color(state, color);
  override_style("normal", UITheme::flat_box(FILL, color, 1, 8));
  for (const char* state : {"hover", "pressed"})
    override_style(state, UITheme::flat_box(HOVER_FILL, color.lightened(0.3f), 2, 8));

  Battle& battle = controller._battle;
  on_pressed.connect([&battle, index] { battle.actions().cancel_order(index); });
  drag.start = [this, &controller, &battle](Vec2) -> std::any {
    if (!battle.actions().can_drag_order(order_index)) return {};
    Stage::get().set_drag_preview(std::make_unique<Label>(text()));
    controller._order_dragged = true;
    battle.host.begin_order_drag(order_index);
    return DragData(OrderDrag{order_index});
  };
  drag.accepts = [this, &battle](Vec2, const std::any& data) {
    const DragData* what = drag_of(data);
    return what && battle.actions().can_drop_on_slot(slot, *what);
  };
  drag.drop = [this, &battle](Vec2, const std::any& data) {
    if (const DragData* what = drag_of(data)) battle.actions().drop_on_slot(slot, *what);
  };
}

std::unique_ptr<EssencePart> make_essence(Battle& battle) { return std::make_unique<EssenceController>(battle); }

}  // namespace qm
