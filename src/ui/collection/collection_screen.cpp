/*
 * Shows the catalogue as a lazily filled grid under a filter bar, and opens the picked item in the
 * detail view. All filter controls write into `filter` and then meet in `filters_changed`, which
 * brings the bar in line and hands the grid a new list of cells. Changes in what the player owns
 * arrive through the Economy listener and go through `refresh`, which ends in the same place. The
 * selection is kept as an item id rather than a tile, because tiles come and go. The status label
 * carries loading, refusals and results alike.
 */
#include "ui/collection/collection_screen.h"

#include <algorithm>

#include "core/catalogue/card_sets.h"
#include "core/i18n.h"
#include "core/player/card_news.h"
#include "core/player/progression_data.h"
#include "scene/stage.h"
#include "ui/cards/card_skins.h"
#include "ui/collection/convert_question.h"
#include "ui/detail/card_detail.h"
#include "ui/detail/collection_views.h"
#include "ui/detail/deck_curve.h"
#include "ui/detail/face_card.h"
#include "ui/detail/filter_drawer.h"
#include "ui/detail/item_actions.h"
#include "ui/detail/item_texts.h"
#include "ui/scenery/lamplight.h"
#include "ui/toolkit/focus_grid.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/game_input.h"
#include "ui/toolkit/input_hub.h"
#include "ui/toolkit/lazy_grid.h"
#include "ui/toolkit/screen_header.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_motion.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr std::string_view MISSIONS = "scenes/missions_screen";
constexpr Vec2 GAP{12, 18};
constexpr int ENTRANCES = 40;

}  // namespace

CollectionScreen::CollectionScreen() {
  name = "CollectionScreen";
  I18n::start();
  dress();
  add<Lamplight>(0.8f);
  const float side = TouchKit::is_upright_phone() ? 4 : 24;
  auto& page = add<Margin>(Sides(side, 18, side, 0));
  page.cover();
  auto& column = page.add<Column>(12.0f);
  status = &column.adopt(UITheme::text_label("", 17, UITheme::MUTED));
  status->name = "Status";
  status->set_wrap(Wrap::words);
  Flow& bar = _build_bar(column);
  // Shares its place with the scroll area; `_show_items` shows one of the two and hides the other.
  nothing = &column.adopt(UITheme::text_label(tr("deck_editor.nothing_matches_filter"), 18, UITheme::MUTED));
  nothing->name = "NothingMatches";
  nothing->set_align(Align::center, Align::center);
  nothing->expand();
  _scroll = &column.add<Scroll>();
  _scroll->expand();
  grid = &_scroll->add<Margin>(Sides(14)).add<LazyGrid>(GAP.x, GAP.y, 2);
  grid->eager = !Fx::tweens_on();
  grid->released.connect([] { CardSkins::trim_art_cache(); });

  _header = &ScreenHeader::attach(*this, page, tr("collection.title"), [this] { cancelled(); });
  _header->claim_for_foot(bar);
  Button& missions = _header->add_action(tr("collection.missions"), [this] { go(MISSIONS); });
  Button& convert = _header->add_action(tr("collection.convert_extras"), [this] { ask_convert(); });
  convert.name = "ConvertExtras";
  for (Button* button : {&missions, &convert}) PhoneFoot::set_wish(*button, PhoneFoot::Wish::rest);
  _build_drawer();
  detail = &add<CardDetail>();
  detail->name = "DetailModal";
  // Focus is given back only if nothing else holds it by now.
  detail->closed.connect([this] {  // the tile that had the focus may have been rebuilt meanwhile
    Control* tile = Stage::get().focused() ? nullptr : grid->content(_selected);
    if (Control* card = tile ? FocusKit::first_inside(*tile) : nullptr) card->grab_focus();  // as a click on it does
  });
  _collection_changes = Economy::listen([this] {
    if (status->text() == tr("economy.error_lost")) _say("");  // one more press would now count
    refresh();
  });
  listen(early | late);
  // Comes last, since it reaches through the header, the bar's buttons and the grid, pointers that
  // have no value until the lines above set them.
  refresh();
}

void CollectionScreen::entered() {
  InputHub::ask_hints(*this, [this] {
    const Control* focused = Stage::get().focused();
    // The confirm button opens details on a tile but merely presses elsewhere, so its hint follows
    // the focus.
    const bool on_tile = focused && focused->is_below(*grid);
    return InputHub::Hints{{std::string(GameInput::UP), tr("hints.move")},
                           {std::string(GameInput::CONFIRM), tr(on_tile ? "hints.details" : "hints.confirm")},
                           {std::string(GameInput::NEXT_ZONE), tr("hints.zones")}};
  });
  next_frame_call([this] { FocusKit::grab(FocusKit::first_inside(*grid)); });
  // Guests have nothing to load; for them `refresh` has already put the request for an account
  // into the status line.
  if (Economy::signed_member()) start(_load());
}

// ---- Building ----

Flow& CollectionScreen::_build_bar(Column& in) {
  auto& bar = in.add<Flow>(10.0f, 8.0f);
  bar.name = "FilterBar";
  const auto add_button = [&](const char* key) {
    Button& button = bar.adopt(UITheme::button(tr(key)));
    button.name = key;
    button.set_minimum({0, 44});
    button.override_font_size("font_size", 17);
    return &button;
  };
  filters = add_button("filter.title");
  filters->on_pressed.connect([this] { drawer->open_view(); });
  owned_only = add_button("deck_editor.owned_only");
  owned_only->set_toggle(true);
  // This button and the drawer's ownership chip stand for one setting. A press here sets the
  // filter and the chip; a change in the drawer comes back through `filters_changed`, which sets
  // this button.
  owned_only->on_toggled.connect([this](bool on) {
    filter.filters.ownership = on ? CardFilters::Ownership::owned : CardFilters::Ownership::all;
    drawer->press_chip("ownership", on ? "owned" : "all");
    filters_changed();
  });
  news_only = add_button("collection.show_news");
  news_only->set_toggle(true);
  news_only->on_toggled.connect([this](bool on) {
    filter.news_only = on;
    filters_changed();
  });
  return bar;
}

void CollectionScreen::_build_drawer() {
  // The callback resets what this screen adds to the drawer: search text, faction and cost. The
  // chips are pressed by hand because `filter.clear` changes only the values, and the item kind
  // stays as it was.
  drawer = &add<FilterDrawer>(filter.filters, filter.cards(), [this] {
    filter.clear();
    search->set_text("");
    drawer->press_chip("faction", ItemFilter::ALL);
    drawer->press_chip("mana_cost", "-1");
  });
  drawer->changed.connect([this] { filters_changed(); });

  auto part = std::make_unique<Column>(10.0f);
  search = &part->add<TextField>("", tr("deck_editor.search_by_name"));
  search->name = "Search";
  search->set_minimum({0, 44});
  search->set_clear_button(true);
  search->on_changed.connect([this](const std::string& text) {
    filter.set_search(text);
    filters_changed();
  });
  FocusGrid::leave_line_edit(*search);

  // Each pair is a chip's key and its text, and the first pair of a list starts out pressed. Cost
  // keys must be whole numbers, since `std::stoi` reads them below; "-1" stands for any cost.
  std::vector<std::pair<std::string, std::string>> kinds, factions = {{"all", tr("collection.faction_all")}},
                                                          costs = {{"-1", tr("deck_editor.all")}};
  for (const auto& [kind, key] : ItemTexts::KIND_KEYS) kinds.emplace_back(kind, tr(key));
  // Neutral is passed over here and added after the loop, so that it comes last wherever the card
  // sets list it.
  for (const Faction faction : CardSets::factions())
    if (faction != Faction::neutral) factions.emplace_back(text_of(faction), I18n::faction_name(text_of(faction)));
  factions.emplace_back("neutral", I18n::faction_name("neutral"));
  for (int bucket = 0; bucket <= DeckCurve::COST_MAX; ++bucket)
    costs.emplace_back(std::to_string(bucket), DeckCurve::bucket_label(bucket));

  auto& kind_row = part->add<Flow>(6.0f, 6.0f);
  kind_row.name = "Filter_kind";
  _add_choices(kind_row, kinds, [this](const std::string& key) { filter.kind = key; });
  _add_choices(FilterDrawer::add_row(*part, "deck_editor.faction"), factions,
               [this](const std::string& key) { filter.faction = key; });
  _add_choices(FilterDrawer::add_row(*part, "deck_editor.mana_cost"), costs,
               [this](const std::string& key) { filter.cost = std::stoi(key); });
  // The drawer takes over the same column object, so `search` and the rows stay valid after the
  // move.
  drawer->body->adopt(std::move(part), 0);
}

void CollectionScreen::_add_choices(Flow& row, const std::vector<std::pair<std::string, std::string>>& choices,
                                    std::function<void(const std::string&)> choose) {
  // Key and callback are copied into each chip, because the lists are locals of `_build_drawer`
  // and gone by the time a chip is pressed.
  for (const auto& [key, text] : choices)
    FilterDrawer::add_chip(row, key, text, key == choices.front().first, true, [this, key = key, choose](bool) {
      // The filter has to change first: the signal runs `filters_changed`, which reads it at once.
      choose(key);
      drawer->changed();
    });
}

// ---- What it shows ----

void CollectionScreen::_say(std::string text) {
  // Tested before the next line moves the text away. An empty text hides the label altogether.
  status->set_visible(!text.empty());
  status->set_text(std::move(text));
}

void CollectionScreen::filters_changed() {
  owned_only->set_pressed(filter.filters.ownership == CardFilters::Ownership::owned);
  filters->set_text(filter.caption());
  _show_items();
}

void CollectionScreen::refresh() {
  _header->refresh();
  // For a guest the request for an account replaces any message. For a member a message that is
  // showing stays, so a refresh in the middle of loading doesn't wipe it.
  if (!Economy::signed_member())
    _say(tr("collection.needs_account"));
  else if (status->text().empty())
    status->hide();
  const int news = CardNews::count();
  // With 3 new items " (3)" follows the caption; with none there is no number.
  news_only->set_text(tr("collection.show_news") + (news > 0 ? fill(" (%d)", {news}) : ""));
  filters_changed();
}

void CollectionScreen::_show_items() {
  const std::vector<std::string> shown = filter.visible_items();
  nothing->set_visible(shown.empty());
  _scroll->set_visible(!shown.empty());
  // A selection that the filter hides passes to the first visible item. An empty list keeps the
  // old one, so it is still there if the filter is loosened again.
  if (!shown.empty() && !contains(shown, _selected)) _select(shown.front());
  std::vector<LazyGrid::Entry> cells;
  // No tile is built here: the grid gets a callback per item, which holds its own copy of the id.
  for (const std::string& item : shown)
    cells.push_back({item, CollectionViews::tile_key(item), [this, item] { return _tile(item); }});
  grid->show_cells(std::move(cells));
}

std::unique_ptr<Control> CollectionScreen::_tile(const std::string& item) {
  auto tile = CollectionViews::tile(item, _picked && item == _selected, [this, item] { pick(item); });
  // The counter runs for the life of the screen and doesn't start over, so only the first 40 tiles
  // built move in. Later ones, after scrolling or a new filter, are there at once.
  if (_entrances < ENTRANCES) UIMotion::enter(*tile, UIMotion::cascade(_entrances++, 0.008, 0.35));
  return tile;
}

void CollectionScreen::_select(const std::string& item) {
  // Either tile may not exist at the moment; `_tile` then gives it the right ring when it is
  // built. Before the first pick `_picked` is false, so the selection made by `_show_items` stays
  // without a ring.
  if (Control* before = grid->content(_selected)) CollectionViews::set_selected(*before, false);
  _selected = item;
  if (Control* now = grid->content(item)) CollectionViews::set_selected(*now, _picked);
}

// ---- What the player does ----

void CollectionScreen::pick(const std::string& item) {
  CardNews::mark_seen(item);
  Control* tile = grid->content(item);
  auto* seal = tile ? tile->find_as<Control>("NewBadge") : nullptr;
  if (seal) CollectionViews::tear_off(*seal);
  // Set before `_select`, which reads it to decide whether the ring shows.
  _picked = true;
  _select(item);
  const auto open = [this, item] {
    // After the delay the player may have picked another item, which opens by itself; then this
    // one must not open over it. Items without a face card open nothing.
    if (const CardRef card = face_card(item); !card->empty() && item == _selected) detail->open_item(card, item);
  };
  if (seal && Fx::flights_on())
    after(CollectionViews::TEAR, open);  // the detail would hide the animation
  else
    open();
}

void CollectionScreen::show_selected() {
  const std::vector<std::string> shown = filter.visible_items();
  const auto at = std::find(shown.begin(), shown.end(), _selected) - shown.begin();
  // Rounded up, so that a last row which isn't full counts: 23 tiles in 5 columns make 5 rows.
  const auto rows = static_cast<float>((grid->count() + grid->columns() - 1) / grid->columns());
  // One gap is added to the height because the last row has none below it; divided by the rows,
  // that gives one row with its gap. Tile 12 of 5 columns is in row 2, and the 1 taken off leaves
  // a row visible above it.
  _scroll->set_scroll({0, (grid->size().y + GAP.y) / rows * static_cast<float>(at / grid->columns() - 1)});
}

void CollectionScreen::ask_convert() {
  // The name is the one that `ConvertQuestion` gives itself, so a second press while it is open
  // doesn't stack another. The request starts only once the player confirms.
  if (!find("ConvertConfirm")) add<ConvertQuestion>([this] { start(_convert()); }).open_view();
}

bool CollectionScreen::cancelled() {
  go(return_scene);
  return true;
}

// The list is long: the shoulder buttons and the tab key leave it and return.
void CollectionScreen::early_input(InputEvent& event) {
  const bool asked = Actions::pressed(event, GameInput::NEXT_ZONE) || Actions::pressed(event, GameInput::PREV_ZONE);
  // While a modal is open the event is left untouched for it.
  if (!asked || FocusKit::open_modal()) return;
  event.take();
  Control* focused = Stage::get().focused();
  if (focused && focused->is_below(*grid)) {
    _had_focus = focused;
    return filters->grab_focus();
  }
  // The tile may have been destroyed or hidden since the focus left the list; then the first tile
  // takes its place.
  Control* tile = _had_focus.get();
  if (!tile || !FocusKit::can_focus(*tile)) tile = FocusKit::first_inside(*grid);
  if (tile) tile->grab_focus();
}

Task<> CollectionScreen::_load() {
  _say(tr("collection.loading"));
  co_await Economy::refresh();
  // Takes away the loading text, which `refresh` would otherwise leave standing.
  _say("");
  refresh();
  detail->redraw();  // a card may have been opened before the collection was here
}

Task<> CollectionScreen::_convert() {
  const EconomyOutcome outcome = co_await _request.ask(ItemActions::convert_extras());
  // Only success is told here, as a refusal reaches the status line through the callback of
  // `_request`. The amount is the server's answer, not the sum previewed in the question.
  if (outcome.ok) _say(tr("collection.converted_n_dust", get_int(outcome.data, "dust")));
}

}  // namespace qm
