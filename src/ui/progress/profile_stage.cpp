#include "ui/progress/profile_stage.h"

#include <cmath>
#include <numbers>

#include "cardkit/livery.h"
#include "ui/cards/avatar_view.h"
#include "ui/cards/card_back_view.h"
#include "ui/cards/card_view.h"
#include "ui/detail/lamp.h"
#include "ui/toolkit/panel_art.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {
constexpr float RAIL = 52;  // from the lower edge
}  // namespace

ProfileStage::ProfileStage() : Panel(PanelArt::style("panel", "gold", "normal", {20, 24, 20, RAIL})) {
  name = "Stage";
  pointer = Pointer::pass;
  _things = &add<Row>(34.0f);
  _things->set_align(Align::center);
  set_minimum({0, 320});
}

void ProfileStage::show_worn(const WornCosmetics& worn) {
  constexpr float AVATAR = 190, IN_PLAY = 1.15f;
  constexpr Vec2 BACK{190, 266};
  _things->clear();
  auto& avatar = _things->add<AvatarView>(AVATAR).setup(worn.avatar, UITheme::PLAYER);
  avatar.set_minimum({AVATAR, AVATAR});
  auto& back = _things->add<CardBackView>().setup(worn.card_back);
  back.set_minimum(BACK);
  auto& place = _things->add<Control>();
  place.set_minimum(CardView::SIZE * IN_PLAY);
  Control& in_play = place.adopt(CardView::back(worn.card_back, UITheme::PLAYER));
  in_play.set_rect({{}, CardView::SIZE});
  in_play.set_scale({IN_PLAY, IN_PLAY});
  for (Control* thing : {static_cast<Control*>(&avatar), static_cast<Control*>(&back), &place})
    thing->fit(Fit::center, Fit::end);
  _things->set_pointer_below(Pointer::ignore);
}

void ProfileStage::draw(Canvas& canvas) {
  constexpr int RAYS = 48;
  Panel::draw(canvas);
  const Rect inside{{5, 5}, size() - Vec2(10, 10)};
  const Color night = Livery::NIGHT, blue = Color::hex("1f3a78");
  canvas.polygon(shapes::rounded(inside, {4, 4, 4, 4}, 1), night);
  const Vec2 middle(size().x / 2, size().y * 0.55f);
  draw_lamp(canvas, middle, inside.size, blue.with_alpha(0.9f));
  for (int i = 0; i < RAYS; ++i) {
    const float angle = 2 * std::numbers::pi_v<float> * static_cast<float>(i) / RAYS;
    const Vec2 way(std::cos(angle), std::sin(angle));
    canvas.line(middle + way * 60, middle + way * (inside.size.y * 0.42f), UITheme::PLAYER.with_alpha(0.08f), 1.5f);
  }
  canvas.rect({26, size().y - RAIL, size().x - 52, 3}, Livery::GOLD);
  canvas.rect({26, size().y - RAIL + 3, size().x - 52, 2}, Livery::GOLD.darkened(0.6f));
}

}  // namespace qm
