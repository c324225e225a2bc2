#include "ui/shows/big_card_fx.h"

#include <algorithm>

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
  auto& flight = host.add<BigCardFx>(std::move(show));
  flight.name = "BigCard";
  flight.pointer = Pointer::ignore;
  flight.set_layer(LAYER);
  tween(flight).wait(flight._show.delay).call([&flight] { flight._fly(); });
  return &flight;
}

void BigCardFx::_fly() {
  constexpr float ON_PILE = 0.42f;  // of the card widget's size
  constexpr float APART = 1.08f, WIDEST = 0.94f;
  const Control& host = *parent()->as_control();
  const std::vector<BigCardFx*> row = host.all<BigCardFx>();
  const float from_middle = static_cast<float>(std::find(row.begin(), row.end(), this) - row.begin()) -
                            static_cast<float>(row.size() - 1) / 2;
  const Vec2 usual = card_size(host.size().y);
  const float room = host.size().x * WIDEST / (static_cast<float>(row.size()) * APART);
  const Vec2 size = usual * std::min(room / usual.x, 1.0f);
  const Vec2 rest = (host.size() - size) / 2 + Vec2{from_middle * size.x * APART, 0};
  const double pace = _show.pace;
  const float small = ON_PILE * CardView::SIZE.x / size.x;
  adopt(EdgeCards::face(_show.card, size));
  set_rect({host.to_local(_show.from) - size / 2, size});
  set_pivot(size / 2);
  display().scale = {small, small};
  tween(*this)
      .to(FLY_TIME * pace, position_of(*this), rest)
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
