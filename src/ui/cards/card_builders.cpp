// What other screens make of cards without a widget of their own.

#include "base/json.h"
#include "core/catalogue/card_db.h"
#include "ui/cards/card_back_view.h"
#include "ui/cards/card_view.h"
#include "ui/toolkit/fx.h"

namespace qm {

namespace {

constexpr int WARM_UP_FRAMES = 6, TITLE_MIN_SIZE = 11;

Task<> free_after_frames(Control& node, int frames) {
  for (int i = 0; i < frames; ++i) co_await next_frame();
  node.free_later();
}

void add_warm_up(Control& host, std::unique_ptr<Control> node, std::string_view name) {
  node->name = name;
  node->set_pointer_below(Pointer::ignore);
  Control& added = static_cast<Control&>(host.adopt(std::move(node), 0));
  added.start(free_after_frames(added, WARM_UP_FRAMES));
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

// Draws one face of each kind for a few frames, so that the first real card does not wait for its shaders.
CardView* CardView::warm_up(Control& host, CardRef card) {
  if (!Fx::shaders_on() || !host.in_tree()) return nullptr;
  CardRef unit = card, spell = no_card();
  for (CardRef entry : CardDB::load_cards()) {
    if (unit->empty() && entry->is_unit())
      unit = entry;
    else if (spell->empty() && entry->is_spell())
      spell = entry;
  }
  if (unit->empty()) return nullptr;
  CardView* first = nullptr;
  constexpr std::pair<bool, float> KINDS[] = {{false, 1}, {true, 1}, {true, 0.6f}};  // small ones are painted otherwise
  for (CardRef shown : {unit, spell})
    for (const auto& [art, scale] : KINDS) {
      if (shown->empty()) continue;
      auto view = std::make_unique<CardView>();
      view->art_face = art;
      view->face_sway = CardFaceLab::SWAY_CALM;
      view->setup(shown, {-1, true, false, false});
      view->set_scale({scale, scale});
      CardView* made = view.get();
      add_warm_up(host, std::move(view), first ? "" : WARM_UP_NAME);
      if (!first) first = made;
    }
  add_warm_up(host, back(), WARM_UP_BACK_NAME);
  first->move_to(0);
  Fx::warm_up(host);
  return first;
}

float CardView::fit_title_size(const FontRef& font, std::string_view text, float width, float height, float largest) {
  float size = largest;
  while (size > TITLE_MIN_SIZE && font->measure(text, size, width).y > height) --size;
  return size;
}

}  // namespace qm
