/*
 * Presents queued cards one after another at the left or right edge. enqueue starts the coroutine
 * _present_all unless one is running; it hands the requests in order to _present, which places the
 * card, waits, lets it fly if asked and retires it. _holder, _anchor and _current_fly belong to
 * the card being shown, and _presenting marks the running loop. make_way and clear stop that loop
 * from outside, so they must reset this state themselves.
 */
#include "ui/shows/spell_card_corner.h"

#include "scene/tween.h"
#include "ui/shows/edge_cards.h"
#include "ui/toolkit/fx.h"

namespace qm {

SpellCardCorner::SpellCardCorner() {
  name = NAME;
  pointer = Pointer::ignore;
  cover();
  set_layer(LAYER);
}

void SpellCardCorner::enqueue(Request request) {
  constexpr double LEAST_PACE = 0.01;
  // A pace of 0 or less becomes 0.01, which keeps the times multiplied by it above zero.
  request.pace = std::max(request.pace, LEAST_PACE);
  _queue.push_back(std::move(request));
  if (!_presenting && in_tree()) start(_present_all());
}

void SpellCardCorner::make_way(double pace) {
  // With a flight pending or cards waiting nothing is cut short, so stopping the tasks below can't
  // lose an on_land call.
  if (_current_fly || !_queue.empty()) return;
  tasks().stop_all();
  // The stopped loop can't reset this itself, and enqueue would never start another.
  _presenting = false;
  if (_anchor) _anchor->free_later();
  if (_holder) _retire(*std::exchange(_holder, nullptr), pace);
}

// The callbacks may go on with the turn and bring the next card at once, so they run last.
void SpellCardCorner::clear() {
  std::vector<Fly> dropped;
  if (_current_fly) dropped.push_back(*std::exchange(_current_fly, std::nullopt));
  for (Request& request : std::exchange(_queue, {}))
    if (request.fly) dropped.push_back(std::move(*request.fly));
  _anchor = nullptr;
  _presenting = false;
  tasks().stop_all();
  Node::clear();
  for (const Fly& fly : dropped)
    if (fly.on_land) fly.on_land(false);
}

Task<> SpellCardCorner::_present_all() {
  _presenting = true;
  while (!_queue.empty()) {
    Request request = std::move(_queue.front());
    _queue.pop_front();
    const double pace = request.pace;
    Task<> show = _present(std::move(request));
    co_await show;
    if (!_queue.empty() && gap_time > 0 && Fx::tweens_on()) co_await seconds(gap_time * pace);
  }
  _presenting = false;
}

Task<> SpellCardCorner::_present(Request request) {
  const double pace = request.pace;
  const Rect screen{{}, size()};
  _on_right = request.scene.empty() ? !request.own : EdgeCards::on_right_for(screen, request.scene);
  const Rect rest = EdgeCards::place(screen, EdgeCards::card_size(size().y), _on_right, request.scene);
  _holder = adopt(EdgeCards::holder(request.card, rest.size));
  EdgeCards::light(*_holder, request.own);
  _holder->set_position(rest.position);
  auto& anchor = add<Control>();
  anchor.pointer = Pointer::ignore;
  anchor.set_rect(rest);
  _anchor = anchor;
  // Kept in a member, not in the coroutine, so that clear can still answer on_land while this is
  // suspended.
  _current_fly = std::move(request.fly);
  const bool flies = _current_fly.has_value();

  presented.emit(_on_right);
  history.push_back(request.card->name);
  if (request.shown) request.shown(anchor);
  if (Fx::tweens_on()) {
    _slide_in(*_holder, rest.position, pace);
    // At pace 1 a flying card waits 0.62 s before it sets off, and a resting one 2.2 - 0.25 = 1.95
    // s.
    co_await seconds(flies ? (IN_TIME + FLY_HOLD) * pace : stay_time(pace) - OUT_TIME * pace);
  } else if (!flies) {
    co_await seconds(stay_time(pace));
  }
  if (flies) {
    Task<> flight = _fly(_holder, pace);
    co_await flight;
  }
  if (_anchor) _anchor->free_later();
  if (_holder) _retire(*std::exchange(_holder, nullptr), pace);
  // The fly leaves the member before the call, so a clear from inside on_land can't call it a
  // second time.
  if (const auto fly = std::exchange(_current_fly, std::nullopt); fly && fly->on_land) fly->on_land(true);
}

void SpellCardCorner::_slide_in(Control& holder, Vec2 rest, double pace) {
  constexpr float SLIDE = 150, SMALL = 0.7f;
  const double time = IN_TIME * pace;
  Tween& way = tween(holder);
  way.from_to(time * 0.6, alpha_of(holder), 0.0f, 1.0f);
  holder.set_alpha(0);
  if (!Fx::motion_on()) return;
  const Vec2 outside = rest + Vec2(_on_right ? SLIDE : -SLIDE, 0);
  way.with().from_to(time, position_of(holder), outside, rest).curve(Curve::back_out);
  way.with().from_to(time, zoom_of(holder), {SMALL, SMALL}, {1, 1}).curve(Curve::back_out);
}

Task<> SpellCardCorner::_fly(Ref<Control> holder, double pace) {
  const Rect target = _current_fly->rect ? _current_fly->rect() : Rect();
  // Without a flight _present goes straight on: the card retires where it rests, and on_land still
  // gets true.
  if (!holder || !Fx::flights_on() || target.empty()) co_return;
  // A target 100 wide and a card 400 wide give 0.25; a target 50 wide would give 0.125 and is
  // raised to 0.2.
  const float scale = std::clamp(target.size.x / holder->size().x, 0.2f, 0.6f);
  const double time = FLY_TIME * pace;
  tween(*holder)
      .to(time, position_of(*holder), to_local(target.center()) - holder->size() / 2)
      .curve(Curve::quart_in)
      .with()
      .to(time, zoom_of(*holder), Vec2(scale, scale))
      .curve(Curve::quart_in);
  co_await seconds(time);
}

void SpellCardCorner::_retire(Control& holder, double pace) {
  constexpr float RISE = 22;
  if (Fx::tweens_on() && Fx::shine_fade(holder, *this, FADE_TIME * pace)) return holder.free_later();
  if (!Fx::flights_on()) return holder.free_later();
  tween(holder)
      .to(OUT_TIME * pace, alpha_of(holder), 0.0f)
      .with()
      .to(OUT_TIME * pace, position_of(holder), holder.position() - Vec2(0, RISE))
      .call([&holder] { holder.free_later(); });
}

}  // namespace qm
