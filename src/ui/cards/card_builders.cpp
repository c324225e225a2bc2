// The builders of CardView that other screens share.

#include "base/json.h"
#include "core/catalogue/card_db.h"
#include "scene/viewport.h"
#include "ui/cards/card_back_view.h"
#include "ui/cards/card_view.h"
#include "ui/toolkit/fx.h"

namespace qm {

namespace {

// Below everything that the host shows
Task<> draw_for_a_moment(Control& host, std::unique_ptr<Control> node) {
  constexpr int FRAMES = 2;
  node->set_pointer_below(Pointer::ignore);
  const Ref<Control> drawn(static_cast<Control&>(host.adopt(std::move(node), 0)));
  for (int i = 0; i < FRAMES; ++i) co_await next_frame();
  if (drawn) drawn->free_later();
}

}  // namespace

std::unique_ptr<Control> CardView::back(const std::string& back_id, Color tint) {
  auto holder = std::make_unique<Control>();
  holder->set_minimum(SIZE);
  holder->set_size(SIZE);
  CardFrame& frame = holder->add<CardFrame>();
  frame.set_outline_under(true);
  frame.setup(tint, 1.5f);
  CardBackView& art = frame.body().add<CardBackView>();
  art.name = "BackArt";
  art.setup(back_id, false, tint.with_alpha(0.85f));
  holder->set_mark("back_id", art.back_id);
  holder->set_pointer_below(Pointer::ignore);
  return holder;
}

CardRef CardView::equipment_card(CardRef module) {
  Json record = module->raw ? *module->raw : Json::object();
  record["type"] = "tactical_module";
  record["permanent"] = true;
  record["faction"] = "equipment";
  record["cost"] = record["attack"] = record["health"] = 0;
  record["icon_color"] = "#d98a2b";
  record["icon_text"] = "";
  return intern_card(record);
}

// Does what the first real card would wait for, one step after the other: makes mipmaps, loads the shaders of effects,
// then draws a face of each kind.
Task<> CardView::warm_up(Control& host) {
  constexpr CardType TYPES[] = {CardType::unit, CardType::spell};
  constexpr std::pair<bool, float> KINDS[] = {{false, 1}, {true, 1}, {true, 0.6f}};  // small ones are painted otherwise
  if (!Fx::shaders_on()) co_return;
  for (const Vec2 size : {Vec2(3, 3), Vec2(5, 5)}) {  // with one mipmap level, then with two
    Control blank;
    compose(blank, size, size, true);
    co_await next_frame();
  }
  for (const std::string_view shader : Fx::WARMED) {
    Fx::warm_up(host, {shader});
    co_await next_frame();
  }
  const Cards& cards = CardDB::load_cards();
  for (const CardType type : TYPES) {
    const auto card = std::find_if(cards.begin(), cards.end(), [type](CardRef each) { return each->type == type; });
    if (card == cards.end()) continue;
    for (const auto& [art, scale] : KINDS) {
      auto view = std::make_unique<CardView>();
      view->setup(*card, {.interactive = false, .art_face = art, .face_sway = CardFaceLab::SWAY_CALM});
      view->set_scale({scale, scale});
      Task<> drawing = draw_for_a_moment(host, std::move(view));
      co_await drawing;
    }
  }
  Task<> drawing = draw_for_a_moment(host, back());
  co_await drawing;
}

float CardView::fit_title_size(const FontRef& font, std::string_view text, float width, float height, float largest) {
  constexpr float TITLE_MIN_SIZE = 11;
  float size = largest;
  while (size > TITLE_MIN_SIZE && font->measure(text, size, width).y > height) --size;
  return size;
}

}  // namespace qm
