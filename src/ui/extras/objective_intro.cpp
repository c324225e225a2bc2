#include "ui/extras/objective_intro.h"

#include <algorithm>

#include "core/i18n.h"
#include "scene/stage.h"
#include "scene/tween.h"
#include "ui/cards/card_view.h"
#include "ui/toolkit/game_input.h"
#include "ui/toolkit/input_hub.h"
#include "ui/toolkit/screen.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

ObjectiveIntro::ObjectiveIntro() {
  name = "ObjectiveIntro";
  cover();
  set_layer(LAYER);
  listen(early);
  InputHub::set_hints(*this, {{std::string(GameInput::CONFIRM), tr("hints.skip")}});
  _dim = &add<ColorBox>(Color(0.02f, 0.03f, 0.06f, 0.82f));
  _dim->cover();
  _title = &add<Column>();
  for (const auto& [text, size, color] : {std::tuple("objective.intro_title", 40.0f, UITheme::ACCENT),
                                          std::tuple("objective.intro_hint", 20.0f, UITheme::MUTED)})
    _title->adopt(UITheme::text_label(tr(text), size, color, size > 30 ? 800 : 0)).set_align(Align::center);
  set_pointer_below(Pointer::ignore);
  pointer = Pointer::stop;
  _dim->set_alpha(0);
  _title->set_alpha(0);
}

// Takes all keys and presses, so that nothing below gets them. Any of them ends the reading time.
void ObjectiveIntro::early_input(InputEvent& event) {
  using Type = InputEvent::Type;
  const bool press = event.type == Type::key || event.type == Type::mouse_button || event.type == Type::touch ||
                     event.type == Type::pad_button || event.type == Type::back;
  if (!press || !event.pressed) return;
  _pressed = true;
  event.take();
}

void ObjectiveIntro::_build(const std::vector<Goal>& goals) {
  constexpr float TITLE_ABOVE = 110, TITLE_HEIGHT = 90, LEAST_TOP = 20, ON_PHONE = 1.9f;
  const float zoom = Screen::zoom_of(*this);
  const bool phone = TouchKit::is_phone();
  _scale = phone ? ON_PHONE : BIG_SCALE * zoom;
  const Vec2 big = CardView::SIZE * _scale, room = parent_size();
  const auto span = [](float each, int number) { return static_cast<float>(number) * (each + GAP) - GAP; };
  const int count = static_cast<int>(goals.size());
  const int fitting = TouchKit::is_upright_phone() ? 2 : static_cast<int>(room.x / (big.x + GAP));
  const int in_row = std::clamp(fitting, 1, std::max(count, 1));  // tall windows have room for two beside each other
  const float height = span(big.y, (count + in_row - 1) / in_row);
  const float foot = phone ? std::max(room.y - height - TITLE_ABOVE, 0.0f) / 2 : (room.y - height) / 2;
  Vec2 at{0, room.y - foot - height};
  _title->set_rect({{0, std::max(at.y - TITLE_ABOVE, LEAST_TOP)}, {room.x, TITLE_HEIGHT}});
  _title->set_pivot({room.x / 2, TITLE_HEIGHT});
  _title->set_scale({zoom, zoom});
  for (int i = 0; i < count; ++i) {
    if (i % in_row == 0) {
      at.x = (room.x - span(big.x, std::min(in_row, count - i))) / 2;
      if (i > 0) at.y += big.y + GAP;
    }
    auto& card = add<CardView>();
    card.setup(goals[static_cast<size_t>(i)].card, {.interactive = false, .place = CardPlace::shown, .art_face = true});
    card.set_detail(true);  // readable; the flight turns the card into its small form
    card.set_pointer_below(Pointer::ignore);
    card.set_pivot({});
    card.set_position(at);
    card.set_scale(Vec2(1, 1) * (_scale * 0.85f));
    card.set_alpha(0);
    _cards.push_back(&card);
    at.x += big.x + GAP;
  }
}

TweenRef ObjectiveIntro::_pop(double pace) {
  TweenRef pop = make_tween(*this);
  pop->to(POP_TIME * pace, alpha_of(*_dim), 1.0f).with().to(POP_TIME * pace, alpha_of(*_title), 1.0f);
  double delay = 0;
  for (CardView* card : _cards) {
    pop->with().to(POP_TIME * pace, alpha_of(*card), 1.0f).delay(delay);
    pop->with().to(POP_TIME * pace, scale_of(*card), Vec2(_scale, _scale)).curve(Curve::back_out).delay(delay);
    delay += STAGGER * pace;
  }
  return pop;
}

TweenRef ObjectiveIntro::_fly(const std::vector<Goal>& goals, double pace) {
  constexpr double TITLE_SHARE = 0.6, STAGGER_SHARE = 0.5;
  TweenRef flight = make_tween(*this);
  flight->to(FLY_TIME * pace, alpha_of(*_dim), 0.0f);
  flight->with().to(TITLE_SHARE * FLY_TIME * pace, alpha_of(*_title), 0.0f);
  double delay = 0;
  for (size_t i = 0; i < _cards.size(); ++i) {
    CardView& card = *_cards[i];
    const Vec2 fits = goals[i].place.size / CardView::SIZE;
    const float scale = std::min(fits.x, fits.y);
    const Vec2 target = to_local(goals[i].place.position);
    card.set_detail(false);
    flight->with().to(FLY_TIME * pace, position_of(card), target).curve(Curve::cubic_in_out).delay(delay);
    flight->with().to(FLY_TIME * pace, scale_of(card), Vec2(scale, scale)).curve(Curve::cubic_in_out).delay(delay);
    delay += STAGGER_SHARE * STAGGER * pace;
  }
  return flight;
}

Task<> ObjectiveIntro::play(std::vector<Goal> goals, double speed) {
  const double pace = 1 / speed;
  _build(goals);
  const TweenRef pop = _pop(pace);
  co_await pop->done;
  const Scheduler& clock = Scheduler::main();
  for (const double end = clock.time() + HOLD_TIME * pace; clock.time() < end && !_pressed && in_tree();)
    co_await next_frame();
  const TweenRef flight = _fly(goals, pace);
  co_await flight->done;
  Stage::get().end_double_press();
  finished.emit();
  free_later();
}

}  // namespace qm
