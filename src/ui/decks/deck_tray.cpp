#include "ui/decks/deck_tray.h"

#include <algorithm>

#include "core/i18n.h"
#include "scene/stage.h"
#include "scene/tween.h"
#include "ui/cards/card_skins.h"
#include "ui/cards/shelf_cell.h"
#include "ui/choices/loadout_summary.h"
#include "ui/decks/deck_essence.h"
#include "ui/detail/deck_curve.h"
#include "ui/scenery/lamp.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/lazy_grid.h"
#include "ui/toolkit/panel_art.h"
#include "ui/toolkit/screen.h"
#include "ui/toolkit/touch_kit.h"

namespace qm {

namespace {

constexpr float DECK_ROW_SHARE = 0.2f, TOUCH_ROW_SHARE = 0.24f;  // of the screen's height, for a card
constexpr float LEAST_SCALE = 0.7f, MOST_SCALE = 1.3f, BRIEF_WIDTH = 230;
constexpr float PHONE_SCALE = 0.92f, ACROSS_SCALE = 0.54f;  // on a phone held sideways, the catalogue needs the space
constexpr float BELOW_CARD = 78, PHONE_BELOW = 48, ESSENCE_ROOM = 24;  // of the row's height
constexpr Vec2 STEP_BUTTON{38, 32};
constexpr float STEP_FONT = 22, GAP = 10;
constexpr float INFO_WIDTH = 250, LOADOUT_WIDTH = 200, TRAY_LOADOUT_SIZE = 64, ABOUT_HEIGHT = 256;
constexpr Sides ROW_MARGIN{14, 12, 14, 4};
constexpr double FLIGHT_TIME = 0.42, RISE_TIME = 0.25;
constexpr float RISE = 40;
constexpr int GHOST_LAYER = 70, MOST_FRAMES = 20;

// The sunken background of the row, lit by the lamp
class Hollow : public Margin {
 public:
  Hollow() { clip = Clip::rect; }
  void draw(Canvas& canvas) override {
    constexpr Color TOP = Color::hex("07050f"), FOOT = Color::hex("1d1636"), DARK(0, 0, 0, 0.5f);
    constexpr float SHADOW = 14;
    const Vec2 box = size();
    const auto shade = [&](const Rect& at, const std::array<Color, 4>& corners) {
      canvas.polygon({at.position, {at.right(), at.top()}, {at.right(), at.bottom()}, {at.left(), at.bottom()}},
                     {corners.begin(), corners.end()});
    };
    shade({{}, box}, {TOP, TOP, FOOT, FOOT});
    draw_lamp(canvas, {250, 90}, {700, 330}, Color::hex("ffbe64").with_alpha(0.2f));
    const Color gone = DARK.with_alpha(0);
    shade({{}, {box.x, SHADOW}}, {DARK, DARK, gone, gone});
    shade({{}, {SHADOW, box.y}}, {DARK, gone, gone, DARK});
  }
};

}  // namespace

DeckTray::DeckTray(DeckEditorModel& deck) : _deck(deck) {
  name = "DeckPanel";
  override_style("panel", PanelArt::style("panel", "gold", "normal", {10, 14, 10, 10}));
  _floors = &add<Box>(false, 0.0f);
  _add_brief();
  _facts = &_floors->add<Column>(GAP);
  _about = &_facts->add<Row>(GAP);
  _about->expand();
  _add_info(*_about);
  _about->add<Separator>(true);
  _add_loadout(*_about);
  _essence_line = &_about->add<Separator>(true);
  _essence = &_about->add<DeckEssence>();
  _add_row();
}

void DeckTray::_add_brief() {
  _brief = &_floors->adopt(UITheme::button("", UITheme::BUTTON_SECONDARY));
  _brief->name = "Brief";
  _brief->set_toggle(true);
  _brief->set_text_align(Align::begin);
  _brief->set_wrap(Wrap::words);
  _brief->on_toggled.connect([this](bool on) { _unfold(on); });
  _brief->hide();
}

void DeckTray::_unfold(bool on) {
  const bool phone = _brief->visible();
  _facts->set_visible(on || !phone);
  _hollow->set_visible(!on || !phone);
}

void DeckTray::_add_info(Row& in) {
  _info = &in.add<Margin>(Sides(10, 4, 0, 4));
  auto& column = _info->add<Column>(2.0f);
  column.set_minimum({INFO_WIDTH - 10, 0});
  const auto add_line = [&](float size, Color color, int weight = 0) {
    Label& label = column.adopt(UITheme::text_label("", size, color, weight));
    return &label;
  };
  _title = add_line(22, UITheme::TEXT, 800);
  _title->set_text(tr("deck_editor.deck"));
  _count = add_line(16, UITheme::MUTED);
  _count->name = "Count";
  _validity = add_line(15, UITheme::TEXT, 600);
  _validity->name = "Validity";
  _validity->set_wrap(Wrap::words);
  _curve_title = add_line(15, UITheme::PLAYER);
  _curve_title->set_text(tr("deck_editor.mana_curve"));
  _curve = &column.add<DeckCurve>();
  _curve->set_minimum({0, TouchKit::is_touch() ? 40.0f : 70.0f});
  _curve->expand();
  for (Label* label : {_title, _curve_title}) label->set_visible(!TouchKit::is_touch());
}

// The reprisal is beside the character: below it, the catalogue would lose its second row.
void DeckTray::_add_loadout(Row& in) {
  auto& column = in.add<Column>(8.0f);
  column.name = "Loadout";
  column.set_align(Align::center);
  column.set_minimum({LOADOUT_WIDTH, 0});
  _loadout = &column.add<LoadoutSummary>(true, TRAY_LOADOUT_SIZE);
  if (auto* cards = _loadout->find_as<Box>("LoadoutCards")) cards->set_vertical(false);
  if (auto* reprisals = _loadout->find_as<Control>("ReprisalCards")) reprisals->fit(Fit::center, Fit::end);
  change_loadout =
      &column.adopt(UITheme::button(tr("loadout.change"), UITheme::BUTTON_SECONDARY, [this] { loadout_asked(); }));
  change_loadout->name = "ChangeLoadout";
  change_loadout->set_minimum({120, 40});
  change_loadout->override_font_size("font_size", 17);
  change_loadout->fit(Fit::center, Fit::begin);
}

void DeckTray::_add_row() {
  _hollow = &_floors->add<Hollow>();
  _hollow->expand();
  _empty = &_hollow->adopt(UITheme::text_label(tr("deck_editor.deck_empty_click_cards_catalogue"), 16, UITheme::MUTED));
  _empty->name = "EmptyDeck";
  _empty->set_align(Align::center, Align::center);
  _scroll = &_hollow->add<Scroll>();
  _scroll->name = "DeckScroll";
  _scroll->set_bars(Scroll::Bar::automatic, Scroll::Bar::off);
  _row = &_scroll->add<Margin>(ROW_MARGIN).add<LazyGrid>(GAP, 0.0f, LazyGrid::ONE_ROW);
}

void DeckTray::draw(Canvas& canvas) {
  Panel::draw(canvas);
  _lip.draw(canvas);
}

void DeckTray::fit_to(Vec2 screen) {
  const float share = TouchKit::is_touch() ? TOUCH_ROW_SHARE : DECK_ROW_SHARE;
  const bool tall = screen.y > Screen::TALL * screen.x, phone = TouchKit::is_phone();
  const float scale = phone ? (tall ? PHONE_SCALE : ACROSS_SCALE)
                            : std::clamp(screen.y * share / CardView::SIZE.y, LEAST_SCALE, MOST_SCALE);
  _brief->set_visible(phone);
  _brief->set_minimum({tall ? 0 : BRIEF_WIDTH, TouchKit::PHONE_TARGET});
  _unfold(_brief->pressed());
  Node& place = phone ? static_cast<Node&>(*_facts) : *_about;  // on phones below the others
  if (_essence->parent() != &place) place.adopt(_essence->detach());
  _floors->set_vertical(tall);
  _about->set_minimum({0, tall ? ABOUT_HEIGHT : 0});
  if (scale == _card_scale) return;
  _card_scale = scale;
  _show_row();
}

void DeckTray::rise() {
  _lip.light_up();
  if (Fx::flights_on()) tween(*this).from_to(RISE_TIME, shift_of(*this), {0, RISE}, {0, 0}).curve(Curve::quad_out);
}

// ---- What it shows ----

void DeckTray::show_deck() {
  const Cards cards = _deck.cards();
  const EssenceBalance balance =
      EssenceBalance::of(cards, DeckStore::equipment_modules(_deck.equipment(), _deck.equipment_catalog()));
  _has_essence = !balance.colors.empty();
  _essence->show_balance(balance);
  _essence_line->set_visible(_essence->visible());
  _curve->set_cards(cards);
  _loadout->show_loadout(DeckStore::loadout_of(_deck.data(), _deck.current()));
  _lip.show_cards(cards);
  _show_info();
  _show_row();
}

void DeckTray::_show_info() {
  using Tone = DeckEditorModel::Tone;
  const DeckEditorModel::Message validity = _deck.validity();
  _count->set_text(tr("deck_editor.cards_n_n", _deck.size(), DeckStore::DECK_SIZE));
  _brief->set_text(_count->text() + " · " + validity.text);
  _validity->set_text(validity.text);
  _validity->override_color("font_color", validity.tone == Tone::good  ? UITheme::GOOD
                                          : validity.tone == Tone::bad ? UITheme::ENEMY
                                                                       : UITheme::ACCENT);
}

void DeckTray::_show_row() {
  std::vector<LazyGrid::Entry> cells;
  for (CardRef card : _deck.sorted_cards())
    cells.push_back({card->name,
                     join({std::to_string(_deck.copies_of(card->name)), _deck.equipment_of_unit(card->name),
                           _deck.can_add(card->name) ? "open" : "", _deck.is_preset() ? "preset" : "",
                           CardSkins::variant_for(card), _has_essence ? "essence" : "", std::to_string(_card_scale)},
                          "|"),
                     [this, card] { return _cell(card); }});
  _empty->set_visible(cells.empty());
  _hollow->set_minimum({0, CardView::SIZE.y * _card_scale + (TouchKit::is_phone() ? PHONE_BELOW : BELOW_CARD) +
                               (_has_essence ? ESSENCE_ROOM : 0)});
  _row->show_cells(std::move(cells));
}

std::unique_ptr<Control> DeckTray::_cell(CardRef card) {
  const std::string worn = _deck.equipment_of_unit(card->name);
  const CardRef module = worn.empty() ? nullptr : _deck.module_named(worn);
  auto cell = std::make_unique<ShelfCell>(_card_scale, GAP);
  cell->name = "DeckCard";
  cell->card().name = card->name;
  const bool named = _card_scale > ACROSS_SCALE;  // otherwise it is too small for a name
  cell->show_card(card, {.place = named ? CardPlace::hand : CardPlace::board}, module);
  for (Signal<>* asked : {&cell->card().pressed, &cell->card().detail_asked})
    asked->connect([this, card] { detail_asked(card); });

  auto& steps = cell->add<Row>(6.0f);
  steps.set_align(Align::center);
  const auto add_step = [&](const char* sign, const char* tip, bool possible, std::function<void()> change) {
    Button& button = steps.adopt(UITheme::button(sign, UITheme::BUTTON_SECONDARY, std::move(change)));
    button.name = sign;
    button.set_minimum(TouchKit::scaled_size(STEP_BUTTON));
    button.override_font_size("font_size", STEP_FONT);
    button.tooltip = tr(tip);
    button.set_disabled(!possible);
  };
  const bool phone = TouchKit::is_phone();  // there the card's detail changes its copies
  if (!phone)
    add_step("−", "deck_editor.remove_one_copy", !_deck.is_preset(), [this, name = card->name] { _remove_copy(name); });
  Label& count = steps.adopt(UITheme::text_label(fill("×%d", {_deck.copies_of(card->name)}), 18, UITheme::TEXT));
  count.set_align(Align::center, Align::center);
  count.set_minimum({30, 0});
  if (!phone)
    add_step("+", "deck_editor.add_one_copy", _deck.can_add(card->name),
             [this, name = card->name] { _add_copy(name); });
  if (_has_essence) DeckEssence::add_line(*cell, card, module);
  return cell;
}

void DeckTray::_remove_copy(const std::string& card) {
  _deck.remove_card(card);
  if (_deck.copies_of(card) == 0) Stage::get().end_double_press();  // the next card takes its place
}

// ---- Cards that join the deck ----

void DeckTray::_add_copy(const std::string& card) {
  const auto* cell = dynamic_cast<ShelfCell*>(_row->content(card));
  const Rect from = cell ? Fx::rect_of(cell->card()) : Rect();
  if (_deck.add_card(card)) fly_in(card, from);
}

void DeckTray::fly_in(const std::string& card, const Rect& from) {
  if (!from.empty() && Fx::flights_on() && in_tree()) start(_fly(card, from));
}

// The card's cell is rebuilt in the next frames, and perhaps again during the flight; the new cell is then no longer
// transparent.
Task<> DeckTray::_fly(std::string card, Rect from) {
  const bool first_copy = _deck.copies_of(card) == 1;
  const Cards order = _deck.sorted_cards();
  const auto place = std::find_if(order.begin(), order.end(), [&](CardRef each) { return each->name == card; });
  co_await next_frame();
  const float step = _row->size().x / static_cast<float>(std::max<size_t>(1, order.size()));
  const float left = step * static_cast<float>(place - order.begin());
  const float now = _scroll->scroll().x, room = _scroll->size().x;
  if (left < now || left + step > now + room) _scroll->set_scroll({left - (room - step) / 2, 0});
  co_await next_frame();
  Ref<Control> cell;
  for (int i = 0; i < MOST_FRAMES && !cell; ++i) {
    if (Control* made = _row->content(card)) cell = *made;
    if (!cell) co_await next_frame();
  }
  auto* screen = ancestor<Screen>();
  if (!cell || !screen) co_return;
  if (first_copy) cell->set_alpha(0);

  const Rect target = Fx::rect_of(static_cast<ShelfCell&>(*cell).card());
  auto made_ghost = CardView::ghost_of(_deck.card_named(card));
  CardView& ghost = screen->adopt(std::move(made_ghost));
  ghost.set_pointer_below(Pointer::ignore);
  ghost.set_layer(GHOST_LAYER);
  ghost.set_pivot({});
  const auto scale_for = [](const Rect& at) { return Vec2(1, 1) * (at.size.x / CardView::SIZE.x); };
  ghost.set_position(screen->to_local(from.position));
  ghost.set_scale(scale_for(from));
  Tween& flight = tween(ghost)
                      .to(FLIGHT_TIME, position_of(ghost), screen->to_local(target.position))
                      .curve(Curve::cubic_in_out)
                      .with()
                      .to(FLIGHT_TIME, scale_of(ghost), scale_for(target))
                      .curve(Curve::cubic_in_out);
  co_await flight.done;
  ghost.free_later();
  if (!cell) co_return;
  cell->set_alpha(1);
  tween(*cell)
      .to(0.1, qm::zoom_of(*cell), Vec2(1.08f, 1.08f))
      .to(0.18, qm::zoom_of(*cell), Vec2(1, 1))
      .curve(Curve::back_out);
}

}  // namespace qm
