#include "ui/detail/collection_views.h"

#include "cardkit/livery.h"
#include "core/i18n.h"
#include "core/player/card_news.h"
#include "core/player/economy.h"
#include "core/player/progression_data.h"
#include "ui/cards/card_holder.h"
#include "ui/cards/card_ink.h"
#include "ui/cards/rail.h"
#include "ui/cards/shelf_cell.h"
#include "ui/detail/face_card.h"
#include "ui/detail/item_texts.h"
#include "ui/detail/mastery_views.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/palette.h"
#include "ui/toolkit/progress_ui.h"
#include "ui/toolkit/touch_kit.h"

namespace qm {

namespace {

constexpr float TILE_GAP = 12;

Polygon card_outline(Vec2 room) {
  const Vec2 card = room * ShelfCell::CARD_SHARE;
  Polygon outline = CardFrame::pentagon(card);
  for (Vec2& point : outline) point = point + (room - card) / 2;
  return outline;
}

// Marks the tile picked last: the card's own outline in the color of its rarity, with a soft glow.
class Ring : public Control {
 public:
  explicit Ring(Color color) : _color(color) {
    name = "Ring";
    pointer = Pointer::ignore;
    cover();
  }
  void draw(Canvas& canvas) override {
    const Polygon outline = card_outline(size());
    CardFrame::draw_soft_glow(canvas, {outline}, _color, 0.6f);
    for (const Polygon& edge : shapes::grown(outline, 8)) canvas.polyline(edge, _color, 3, true);
  }

 private:
  const Color _color;
};

// Rare cards throw a soft light on the background.
class Light : public Control {
 public:
  explicit Light(Color color) : _color(color) {
    pointer = Pointer::ignore;
    cover();
  }
  void draw(Canvas& canvas) override {
    canvas.picture(Fx::dot(), Rect({}, size()).grown(size().x * 0.2f), _color.with_alpha(0.24f), Blend::add);
  }

 private:
  const Color _color;
};

class ItemTile : public ShelfCell {
 public:
  ItemTile(const std::string& item, bool selected, std::function<void()> picked)
      : ShelfCell(CollectionViews::tile_scale(), TILE_GAP), _item(item), _color(color_of(item)) {
    name = "Tile";
    tooltip = ItemTexts::display_name(item) + " · " + ItemTexts::rarity_text(ProgressionData::rarity_of(item));
    if (const std::string more = _meaning_of_chip(); !more.empty()) tooltip += "\n" + more;
    Control& room = *card().parent()->as_control();
    _add_below(room, selected);
    _show_card(std::move(picked));
    _add_above(room);
    _add_mastery();
  }

  // Fainter than elsewhere: there are many.
  void draw(Canvas& canvas) override {
    constexpr float RAIL_Y = 0.945f;
    draw_quiet_rail(canvas, {-TILE_GAP / 2, card().parent()->as_control()->size().y * RAIL_Y}, size().x + TILE_GAP + 1);
  }

 private:
  static Color color_of(const std::string& item) { return ItemTexts::rarity_color(ProgressionData::rarity_of(item)); }

  void _add_below(Control& room, bool selected) {
    auto below = std::make_unique<Control>();
    below->pointer = Pointer::ignore;
    below->set_minimum(room.custom_minimum());
    const bool precious = ItemTexts::rarity_rank(ProgressionData::rarity_of(_item)) >= 2;
    if (precious && CollectionViews::owned(_item)) below->add<Light>(_color);
    below->add<Ring>(_color).set_visible(selected);
    room.adopt(std::move(below), 0);
  }

  void _show_card(std::function<void()> picked) {
    const CardRef shown = face_card(_item);
    CardCell& cell = card();
    cell.name = _item;
    cell.pressed.connect(std::move(picked));
    cell.on_focus_gained.connect([this] {  // including everything around the card
      if (auto* list = ancestor<Scroll>()) list->bring_into_view(*this);
    });
    if (shown->empty()) {  // only its name is known
      Label& label = cell.adopt(UITheme::text_label(ItemTexts::display_name(_item), 16, UITheme::TEXT));
      label.set_wrap(Wrap::words);
      label.set_align(Align::center, Align::center);
      label.pointer = Pointer::ignore;
      label.cover();
      cell.card().hide();
      cell.pointer = Pointer::stop;
      cell.on_input.connect([&cell](InputEvent& event) {
        if (event.type != InputEvent::Type::mouse_button || event.button != MouseButton::left || !event.pressed) return;
        event.take();
        cell.pressed();
      });
      return FocusKit::make_pressable(cell, [&cell] { cell.pressed(); });
    }
    cell.card().name = "Card";
    CardOptions options;
    if (const std::string worn = Economy::worn_preset(_item); !worn.empty()) options.look = Look{worn};
    show_card(shown, options);
    if (!CollectionViews::owned(_item)) ink_card(cell.card());
  }

  int64_t _price() const { return get_int(ProgressionData::config("craft"), ProgressionData::rarity_of(_item)); }
  std::string _meaning_of_chip() const {
    if (!Economy::limited() || ProgressionData::is_free(_item)) return "";
    if (CollectionViews::owned(_item))
      return tr("collection.copies_invested", Economy::copies(_item), Economy::invested(_item));
    return ProgressionData::reward_only(_item) ? ItemTexts::source_text(ProgressionData::reward_source(_item))
                                               : tr("collection.craft_n_dust", _price());
  }

  // Outside the card's shoulder: the number of copies, or the price of one. Some cards can only be won.
  void _add_above(Control& room) {
    auto& above = room.add<Control>();
    above.set_minimum(room.custom_minimum());
    const bool owned = CollectionViews::owned(_item);
    if (Economy::limited() && !ProgressionData::is_free(_item) && (owned || !ProgressionData::reward_only(_item))) {
      const int64_t price = _price();
      Panel& chip = above.adopt(ProgressUI::chip(owned ? fill("×%d", {Economy::copies(_item)}) : fill("✦ %d", {price}),
                                                 owned ? _color : ProgressUI::DUST, owned, TouchKit::scaled_whole(13)));
      chip.name = "Copies";
      chip.set_grow(Grow::begin, Grow::end);
      chip.pin({1, 0}, {-2, 0, 0, 0});
    }
    if (auto badge = CollectionViews::news_badge(_item)) {
      Control& seal = above.adopt(std::move(badge));
      seal.set_layer(CardView::HOVER_LAYER);  // also on a card that is raised under the pointer
      seal.set_grow(Grow::begin, Grow::end);
      seal.pin({1, 0}, {7, room.custom_minimum().y * 0.24f, 0, 0});
    }
    above.set_pointer_below(Pointer::ignore);
  }

  void _add_mastery() {
    constexpr float SIZE = 14, WIDTH = 0.62f;  // of the tile
    const MasteryProgress progress = MasteryProgress::of(_item);
    auto& lines = add<Column>(2.0f);
    lines.fit(Fit::center, Fit::begin);
    lines.set_minimum({custom_width() * WIDTH, 0});
    auto& row = lines.add<Row>(6.0f);
    row.adopt(UITheme::text_label("◆", SIZE, _color));
    row.adopt(ProgressUI::stars(progress.level, progress.levels, SIZE));
    lines.adopt(MasteryViews::bar(progress, 4)).name = "MasteryBar";
    lines.set_pointer_below(Pointer::ignore);
    if (!CollectionViews::owned(_item)) lines.set_alpha(0.45f);
  }
  float custom_width() const { return card().parent()->as_control()->custom_minimum().x; }

  const std::string _item;
  const Color _color;
};

}  // namespace

float CollectionViews::tile_scale() {
  return TouchKit::is_phone() ? TouchKit::list_boost() : TouchKit::is_touch() ? TOUCH_TILE_SCALE : TILE_SCALE;
}

bool CollectionViews::owned(const std::string& item) {
  return !Economy::limited() || ProgressionData::is_free(item) || Economy::copies(item) + Economy::invested(item) > 0;
}

std::unique_ptr<Control> CollectionViews::tile(const std::string& item, bool selected, std::function<void()> picked) {
  return std::make_unique<ItemTile>(item, selected, std::move(picked));
}

std::string CollectionViews::tile_key(const std::string& item) {
  if (!Economy::limited()) return "";
  const Json& entry = Economy::entry(item);
  return join(
      {"owned", std::to_string(Economy::copies(item)), std::to_string(Economy::invested(item)),
       Economy::worn_preset(item), write_json(get_record(entry, "mastery")), CardNews::badge_wanted(item) ? "new" : ""},
      "|");
}

void CollectionViews::set_selected(Control& tile, bool on) {
  if (auto* ring = tile.find_as<Control>("Ring")) ring->set_visible(on);
}

std::unique_ptr<Control> CollectionViews::news_badge(const std::string& item) {
  if (!CardNews::badge_wanted(item)) return nullptr;
  constexpr Color SEAL = Color::hex("d92935"), EDGE = Color::hex("8a0d18");
  auto style = UITheme::flat_box(SEAL, EDGE, 1, 8);
  style->content = {8, 1, 8, 2};
  style->shadow_color = {0, 0, 0, 0.5f};
  style->shadow_size = 3;
  auto badge = std::make_unique<Panel>(std::move(style));
  badge->name = "NewBadge";
  badge->tooltip = tr("collection.badge_news_tip");
  badge->adopt(UITheme::text_label(tr("collection.badge_new"), 14, {1, 1, 1}, 700));
  badge->set_pointer_below(Pointer::ignore);
  return badge;
}

void CollectionViews::tear_off(Control& news_badge) {
  constexpr Vec2 AWAY{64, -10};
  if (!Fx::flights_on()) return news_badge.free_later();
  news_badge.name = "TornBadge";
  tween(news_badge)
      .to(TEAR, shift_of(news_badge), AWAY)
      .curve(Curve::quad_in)
      .with()
      .to(TEAR, rotation_of(news_badge), 0.5f)
      .with()
      .to(TEAR, alpha_of(news_badge), 0.0f)
      .call([&news_badge] { news_badge.free_later(); });
}

std::unique_ptr<Control> CollectionViews::scaled_card(const std::string& item, float scale) {
  const CardRef card = face_card(item);
  if (card->empty()) {
    auto label = UITheme::text_label(ItemTexts::display_name(item), 16, UITheme::TEXT);
    label->set_wrap(Wrap::words);
    label->set_minimum(CardView::SIZE * scale);
    return label;
  }
  auto holder = std::make_unique<CardHolder>(scale);
  auto view = std::make_unique<CardView>();
  view->name = "Card";
  view->setup(
      card,
      {.interactive = false, .picture = true, .defer_faces = Fx::tweens_on(), .live_faces = false, .face_sway = 0});
  holder->show_card(std::move(view));
  return holder;
}

}  // namespace qm
