#include "ui/coach/coach_layer.h"

#include <algorithm>

#include "core/i18n.h"
#include "core/player/tutorial_script.h"
#include "scene/stage.h"
#include "scene/tween.h"
#include "ui/coach/coach_marks.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/game_input.h"
#include "ui/toolkit/input_hub.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr Sides ROOM{20, 16};  // around what the bubble holds

}  // namespace

CoachLayer::CoachLayer() : CanvasLayer(LAYER), makes_way([] { return FocusKit::open_modal() != nullptr; }) {
  name = "CoachLayer";
  root = &add<Control>();
  root->name = "CoachRoot";
  root->cover();
  root->pointer = Pointer::ignore;
  root->set_theme(UITheme::make());
  dim = &root->add<ColorBox>(DIM);
  dim->cover();
  frame = &root->add<CoachTarget>();
  _spent = &root->add<Control>();
  _spent->hide();
  _build_bubble();
  clear();
  updates(true);
  listen(early);
}

void CoachLayer::_build_bubble() {
  constexpr float LINE_GAP = 3;
  const StyleRef look = UITheme::panel_box(UITheme::PANEL, UITheme::ACCENT, 2, UITheme::RADIUS_PANEL)->copy();
  look->content = ROOM;
  bubble = &root->add<Panel>(look);
  bubble->name = "CoachBubble";
  bubble->on_draw.connect([this](Canvas& canvas) { draw_lamplight(canvas, bubble->size()); });
  _scribe = &root->add<ScribeCoin>();
  _tip = &root->add<BubbleTip>();
  _pen = &root->add<CoachPen>();

  _words = &bubble->add<Row>(12.0f);
  auto& column = _words->add<Column>(12.0f);
  column.expand(true, false).fit(Fit::fill, Fit::center);
  text = &column.adopt(UITheme::text_label("", 20, UITheme::TEXT));
  text->set_wrap(Wrap::words);
  text->set_line_spacing(LINE_GAP);
  _buttons = &column.add<Row>(12.0f);  // both keep their places: an extra press on Next must not end the lesson
  skip = &_buttons->adopt(
      UITheme::button(tr("tutorial.skip"), UITheme::BUTTON_GHOST, [this] { _pressed(*skip, skip_pressed); }));
  _buttons->add<Spacer>(Vec2{}, true);
  next = &_buttons->adopt(
      UITheme::button(tr("tutorial.next"), UITheme::BUTTON_PRIMARY, [this] { _pressed(*next, next_pressed); }));
  for (Button* button : {skip, next}) button->ignore_double_presses();  // one must not skip the next text
  skip->name = "CoachSkip";
  next->name = "CoachNext";
  skip->set_minimum({110, 48});
  skip->fit(Fit::fill, Fit::center);
  _shape(false);
  next->set_minimum({150, 48});
  next->set_layer(1);  // keys reach it before Skip
  skip->override_font_size("font_size", 18);
  next->override_font_size("font_size", 21);
}

void CoachLayer::show_step(const Json& step, Control* target) {
  const auto block = step.find("block_input");
  const bool blocks = block != step.end() && block->is_boolean() && block->get<bool>();
  const std::string key = get_text(step, "text");
  InputHub::write(*text, [key] { return key.empty() ? "" : tr(key); });
  next->set_visible(get_text(step, "wait_for") == TutorialScript::NEXT);
  dim->set_visible(blocks);
  dim->pointer = blocks ? Pointer::stop : Pointer::ignore;
  _target = Ref<Control>(target);
  bubble->show();
  frame->light(_target.alive());
  _pen->fly();
  place();
  offer_focus();
  _make_way();  // at once: the next frame may take long
}

void CoachLayer::_pressed(const Button& button, Signal<>& answer) {
  _spend(button.global_rect());
  answer.emit();
}

// For a moment the place of a pressed button takes presses: they must not reach what the bubble uncovered.
void CoachLayer::_spend(const Rect& spot) {
  _since_spent = 0;
  _spent->set_rect({spot.position / root->scale(), spot.size / root->scale()});
  _spent->show();
}

void CoachLayer::remind() {
  if (!Fx::flights_on()) return;
  for (Control* part : std::initializer_list<Control*>{bubble, _scribe, _tip}) {
    Tween& motion = tween(*part);
    for (const float x : {-9.0f, 9.0f, -6.0f, 6.0f, 0.0f}) motion.to(0.04, shift_of(*part), {x, 0});
  }
}

void CoachLayer::clear() {
  for (Control* part : std::initializer_list<Control*>{dim, bubble, _scribe, _tip, _pen}) part->hide();
  dim->pointer = Pointer::ignore;
  _target = {};
  frame->light(false);
}

// A dialog that opened since has taken the focus from both buttons. In a battle the bubble takes the focus by itself
// only while it waits for Next. Otherwise the keys belong to the match, whose cursor gives Skip the focus when it gets
// there.
void CoachLayer::offer_focus() {
  const bool asks = next->visible(), dialog = FocusKit::open_modal();
  const bool lent = !asks && !dialog && Stage::get().first_in_group("battle_cursor");
  for (Button* button : {skip, next}) button->focus_mode = lent ? FocusMode::click : FocusMode::all;
  root->set_layer(asks ? InputHub::MODAL_DEPTH : 0);
  bubble->keeps_focus = !dialog;  // else arrows lead back there
  if (!asks) return skip->release_focus();
  at_end_of_step([this] {
    if (next->shown() && InputHub::source() != InputHub::Source::pointer) next->grab_focus();
  });
}

// A player who changes from mouse to keys finds Next first, not a dialog below.
void CoachLayer::early_input(InputEvent& event) {
  const auto source = GameInput::source_of(event);
  const bool keys = source == InputHub::Source::keyboard || source == InputHub::Source::pad;
  if (keys && !InputHub::keys_active() && next->shown()) offer_focus();
}

// ----- Layout

void CoachLayer::update(double dt) {
  constexpr double SPENT_TIME = 0.7, WAITING_TIME = 1.2;
  const bool rests = _spent->hovered() && !TouchKit::is_touch();  // a mouse that waits there for the next Next
  _since_spent += dt;
  if (_since_spent > (rests ? WAITING_TIME : SPENT_TIME)) _spent->hide();
  _make_way();
  if (!bubble->visible()) return;
  const Rect before = next->global_rect();
  place();
  if (next->shown() && !before.overlaps(next->global_rect())) _spend(before);
  _spare_raised(dt);
}

void CoachLayer::_make_way() {
  const bool alone = !makes_way();
  if (visible() == alone) return;
  set_visible(alone);
  if (alone && bubble->visible()) offer_focus();
}

void CoachLayer::_spare_raised(double dt) {
  constexpr float FADES = 0.15f;  // seconds
  const Rect card = raised ? raised() : Rect();
  const float step = static_cast<float>(dt) / FADES;
  const auto spare = [&](std::initializer_list<Control*> parts, bool crossed) {
    const float alpha = std::clamp((*parts.begin())->tint.a + (crossed ? -step : step), 0.0f, 1.0f);
    for (Control* part : parts) part->set_alpha(alpha);
  };
  const auto crosses = [&card](const Control& part) { return !card.empty() && card.overlaps(part.global_rect()); };
  spare({frame, _pen}, crosses(*frame));
  spare({bubble, _tip}, crosses(*bubble) && !InputHub::keys_active());  // with keys a card is always raised
}

Rect CoachLayer::_focus() {
  if (!_target.alive()) {
    if (frame->visible()) frame->light(false);
    return {};
  }
  if (Control* now = find_target ? find_target() : nullptr) _target = Ref<Control>(now);
  if (!_target->shown()) return {};
  Rect seen = Fx::rect_of(*_target);
  for (auto* list = _target->ancestor<Scroll>(); list; list = list->ancestor<Scroll>())
    seen = seen.clipped(list->global_transform().bounds(list->clip_box()));
  return seen;
}

// A low bubble has its buttons beside the text.
void CoachLayer::_shape(bool low) {
  Row& home = low ? *_words : *_buttons;
  text->set_minimum({low ? 0 : BUBBLE_WIDTH - ROOM.total().x, 0});
  _buttons->set_visible(!low);
  if (skip->parent() == &home) return;
  home.adopt(skip->detach(), 0);
  home.adopt(next->detach());
}

void CoachLayer::place() {
  constexpr float BAR_GAP = 12, GAP = 10;  // above the hint bar; around the bubble where room is scarce
  const Vec2 window = in_tree() ? Stage::get().size() : Vec2(1920, 1080);
  const bool tall = window.y > window.x;
  const float zoom = tall ? std::max(1.0f, window.x / TALL_WIDTH) : 1;
  root->set_scale({zoom, zoom});
  const Vec2 screen = window / zoom;
  const Rect seen = _focus(), focus{seen.position / zoom, seen.size / zoom};
  const float edge = tall ? screen.y * TALL_EDGE : MARGIN;
  if (!focus.empty()) frame->set_rect(focus.grown(GLOW_PAD));
  constexpr float PANELS = 190;  // across, they stand beside the board, of which the bubble covers little
  const bool dear = free_from && (tall || TouchKit::is_phone()), across = dear && !tall;
  const bool low = across || (dear && !next->visible());
  _shape(low);
  const float usual = low ? screen.x - 2 * PANELS : BUBBLE_WIDTH;
  const float widest = dear && tall ? screen.x - 2 * GAP : std::min(usual, screen.x - 2 * MARGIN);
  const float width = std::max(widest, bubble->minimum_width());
  const float height = bubble->minimum_height(width);
  const bool below = !across && !focus.empty() && focus.center().y < screen.y / 2;  // across, the hand is there
  const float foot = std::max(edge, InputHub::bar_room() / zoom + BAR_GAP);
  const float under = dear && tall ? focus.bottom() + GLOW_PAD + 2 * CoachPen::SIZE.y : screen.y - height - foot;
  const float over = dear ? free_from() / zoom + GAP : edge;
  bubble->set_rect({(screen.x - width) / 2, below ? under : over, width, height});
  const Rect place = bubble->rect();
  _scribe->set_position(
      {place.left() + ScribeCoin::OVERLAP - ScribeCoin::SIDE, place.center().y - ScribeCoin::SIDE / 2});
  _scribe->set_visible(!low && _scribe->position().x >= 0);
  const bool apart = focus.clipped(place).empty();  // a target that fills the screen needs no pen
  _tip->set_visible(!focus.empty() && apart);
  _pen->set_visible(!focus.empty() && apart);
  if (!focus.empty()) _place_pen(focus, below, screen);
}

// The tip is as near to the target as the bubble's edge allows. The pen comes from the edge of the screen where there
// is room for it, since other buttons lie toward the middle. A small target has the bubble above and to the right, so
// the pen comes from the free corner; one in the lower right corner has it above, so the pen comes from the left.
void CoachLayer::_place_pen(const Rect& focus, bool below, Vec2 screen) {
  constexpr float CORNER = 60, GAP = 4, SMALL = 48;
  const Rect place = bubble->rect(), around = focus.grown(GLOW_PAD + GAP);
  const float x = std::clamp(focus.center().x, place.left() + CORNER, place.right() - CORNER);
  _tip->set_rotation(below ? PI : 0);
  const Vec2 way = focus.center() - Vec2(x, below ? place.top() : place.bottom());
  _tip->lean((below ? -way.x : way.x) / std::max(std::abs(way.y), 1.0f));
  _tip->set_position({x - BubbleTip::SIZE.x / 2, below ? place.top() - BubbleTip::SIZE.y : place.bottom()});
  const bool at_edge = (below ? around.top() : screen.y - around.bottom()) > CoachPen::SIZE.y;
  if (focus.size.y < SMALL && !at_edge) return _pen->point_at(around.end(), 0.75f * PI);
  const bool in_corner = !below && focus.left() > screen.x / 2 && screen.x - around.right() < CoachPen::SIZE.y;
  if (in_corner && !at_edge) return _pen->point_at({around.left(), focus.center().y}, -0.5f * PI);
  const bool upwards = below != at_edge;
  _pen->point_at({focus.center().x, upwards ? around.bottom() : around.top()}, upwards ? PI : 0);
}

}  // namespace qm
