#include "ui/shows/big_card_fx.h"

#include "scene/tween.h"
#include "ui/cards/card_view.h"
#include "ui/shows/edge_cards.h"
#include "ui/toolkit/fx.h"

namespace qm {

namespace {

void call(const std::function<void()>& what) {
  if (what) what();
}

}  // namespace

Vec2 BigCardFx::card_size(float height) { return EdgeCards::enlarged(2, 0.62f, height); }

BigCardFx* BigCardFx::play(Control& host, Show show) {
  if (!Fx::flights_on() || !host.in_tree()) return nullptr;
  const Vec2 size = card_size(host.size().y);
  auto& flight = host.add<BigCardFx>(std::move(show));
  flight.name = "BigCard";
  flight.pointer = Pointer::ignore;
  flight.set_layer(LAYER);
  flight.set_size(size);
  flight.set_pivot(size / 2);
  flight.adopt(EdgeCards::face(flight._show.card, size));
  flight._fly({(host.size() - size) / 2, size});
  return &flight;
}

void BigCardFx::_fly(const Rect& rest) {
  constexpr float ON_PILE = 0.42f;  // of the card widget's size
  const double pace = _show.pace;
  const float small = ON_PILE * CardView::SIZE.x / rest.size.x;
  set_position(parent()->as_control()->to_local(_show.from) - rest.size / 2);
  display().scale = {small, small};
  set_alpha(0);
  tween(*this)
      .wait(_show.delay)
      .call([this] { set_alpha(1); })
      .to(FLY_TIME * pace, position_of(*this), rest.position)
      .curve(Curve::cubic_out)
      .with()
      .to(FLY_TIME * pace, zoom_of(*this), Vec2(1, 1))
      .curve(Curve::back_out)
      .call([this] { call(_show.shown); })
      .wait(HOLD_TIME * pace)
      .call([this] { _burn(); });
}

void BigCardFx::_burn() {
  constexpr float SEED = 3, GROWN = 1.12f;
  constexpr Color CHARRED{1.2f, 0.5f, 0.4f, 0};
  const double time = BURN_TIME * _show.pace;
  call(_show.burning);
  Tween& end = tween(*this);
  if (Fx::dissolve(*this, *parent()->as_control(), "burn", time, SEED)) {
    hide();
    end.wait(time);
  } else {
    end.to(time, tint_of(*this), CHARRED).with().to(time, zoom_of(*this), Vec2(GROWN, GROWN));
  }
  end.call([this] {
    free_later();
    call(_show.gone);
  });
}

}  // namespace qm
