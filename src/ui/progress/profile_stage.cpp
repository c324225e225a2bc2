#include "ui/progress/profile_stage.h"

#include <cmath>
#include <numbers>

#include "cardkit/card_geometry.h"
#include "cardkit/livery.h"
#include "scene/tween.h"
#include "ui/cards/avatar_view.h"
#include "ui/cards/card_back_view.h"
#include "ui/cards/card_view.h"
#include "ui/scenery/lamp.h"
#include "ui/toolkit/panel_art.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_motion.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {
constexpr float STAGE_RAIL = 52;  // from the lower edge
constexpr float AVATAR = 200;

float shown_size() { return TouchKit::is_phone() ? 0.78f : 1; }  // all three stand side by side
}  // namespace

ProfileStage::ProfileStage() : Panel(PanelArt::style("panel", "gold", "normal", {20, 24, 20, STAGE_RAIL})) {
  name = "Stage";
  pointer = Pointer::pass;
  _things = &add<Row>(TouchKit::is_phone() ? 16.0f : 34.0f);
  _things->set_align(Align::center);
  set_minimum({0, 320});
}

void ProfileStage::show_worn(const WornCosmetics& worn) {
  if (worn == _worn) return;
  const bool other_back = worn.card_back != _worn.card_back, is_first = _worn.card_back.empty();
  _worn = worn;
  _things->clear();
  const float side = AVATAR * shown_size();
  auto& avatar = _things->add<AvatarView>(side).setup(worn.avatar, UITheme::PLAYER);
  avatar.set_minimum({side, side});
  Control& pack = _add_pack();
  Control& in_play = _add_card_in_play();
  for (Control* thing : {static_cast<Control*>(&avatar), &pack, &in_play}) thing->fit(Fit::center, Fit::end);
  _things->set_pointer_below(Pointer::ignore);
  if (is_first || !UIMotion::enabled()) return;
  if (!other_back) return _put_on(avatar);
  _put_on(pack);
  _put_on(in_play);
}

// It drops onto the rail, which flashes.
void ProfileStage::_put_on(Control& thing) {
  constexpr double FALL = 0.22;
  tween(thing).from_to(FALL, shift_of(thing), {0, -24}, {0, 0}).curve(Curve::quad_in);
  tween(*this).wait(FALL).each(0.35, 1, 0, [this](float light) { _flash = light, redraw(); });
}

// A pack of cards seen from the side: one back, and the edges of those below it.
Control& ProfileStage::_add_pack() {
  const Vec2 back = Vec2(190, 278) * shown_size();
  constexpr int EDGES = 5;
  auto& pack = _things->add<Control>();
  pack.set_minimum(back + Vec2(EDGES * 3, 0));
  for (int i = EDGES; i >= 0; --i) {
    auto& card = pack.add<CardBackView>().setup(_worn.card_back);
    card.set_rect({{3.0f * static_cast<float>(i), 0}, back});
    if (i > 0) card.tint = Color(0.45f, 0.42f, 0.4f);
  }
  return pack;
}

// The back as it lies on the board, on the cell of a slot.
Control& ProfileStage::_add_card_in_play() {
  constexpr float CELL = 1.28f;
  const float scale = 1.02f * shown_size();
  const Vec2 card = CardView::SIZE * scale, cell = card * CELL;
  auto& place = _things->add<Control>();
  place.set_minimum(cell);
  place.on_draw.connect([cell](Canvas& canvas) {
    for (const auto& [share, color] : {std::pair{1.0f, Color::hex("10204a")}, {0.96f, Color::hex("0a1230")}}) {
      Polygon outline;
      for (const Vec2 corner : CardGeometry::PANEL)
        outline.push_back(cell / 2 + (CardGeometry::unit_to_share(corner) - Vec2(0.5f, 0.5f)) * cell * share);
      canvas.polygon(outline, color.with_alpha(0.8f));
      canvas.polyline(outline, UITheme::PLAYER.with_alpha(0.45f), 2, true);
    }
  });
  Control& in_play = place.adopt(CardView::back(_worn.card_back, UITheme::PLAYER));
  in_play.set_rect({(cell - card) / 2, CardView::SIZE});
  in_play.set_scale({scale, scale});
  return place;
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
  canvas.rect({26, size().y - STAGE_RAIL, size().x - 52, 3}, Livery::GOLD.lightened(_flash));
  if (_flash > 0)
    draw_lamp(canvas, {size().x / 2, size().y - STAGE_RAIL}, {size().x, 120},
              UITheme::ACCENT.with_alpha(0.5f * _flash));
  canvas.rect({26, size().y - STAGE_RAIL + 3, size().x - 52, 2}, Livery::GOLD.darkened(0.6f));
}

}  // namespace qm
