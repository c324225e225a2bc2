/*
 * Builds a menu look with the entries as tabs on top, promos, commander and active deck in the
 * middle, and the play button in a bar below. The constructor creates the nodes once from a deck
 * read at the start; _place later sets sizes and visibility for the window. _square is created
 * before the commander and the deck, which hand it the nodes it works with. If flights are on,
 * ready() hides the cards and _muster() brings them in. Changes in the economy rewrite just the
 * player's texts.
 */
#include "ui/menu/menu_hub.h"

#include <algorithm>
#include <cmath>

#include "cardkit/livery.h"
#include "cardkit/stones.h"
#include "core/i18n.h"
#include "core/player/economy.h"
#include "scene/tween.h"
#include "ui/cards/avatar_view.h"
#include "ui/cards/card_holder.h"
#include "ui/cards/shelf_cell.h"
#include "ui/detail/card_detail.h"
#include "ui/menu/hub_promos.h"
#include "ui/menu/hub_square.h"
#include "ui/menu/main_menu.h"
#include "ui/menu/menu_layouts.h"
#include "ui/scenery/ambient.h"
#include "ui/scenery/lamp_glow.h"
#include "ui/toolkit/display_name.h"
#include "ui/toolkit/focus_grid.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/glyph_fonts.h"
#include "ui/toolkit/palette.h"
#include "ui/toolkit/panel_art.h"
#include "ui/toolkit/screen_header.h"
#include "ui/toolkit/touch_hub.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr float MARGIN = 10, TITLE = 36;
constexpr Vec2 LOGO{150, 58}, TAB{124, 48};

// The size passes through TouchKit here, and the mark records that. Labels ignore the pointer, so
// they don't catch clicks meant for what lies beneath.
Label& add_hub_label(Node& parent, std::string text, float size, Color color, int weight = 600) {
  Label& label = parent.adopt(
      UITheme::text_label(std::move(text), TouchKit::readable(TouchKit::scaled_whole(size)), color, weight));
  label.set_mark(TouchHub::FONT_SCALED, true);
  label.pointer = Pointer::ignore;
  return label;
}
Label& add_kicker(Node& parent, const char* text, float size, Color color, int weight = 600) {
  return add_hub_label(parent, upper(tr(text)), size, color, weight);
}

// Large letters on a picture: a thin outline is enough
Label& add_name(Node& parent, std::string text, float size) {
  Label& label = parent.adopt(DisplayName::make(std::move(text), size, Color(1, 1, 1)));
  label.override_number("outline_size", std::round(size * 0.09f));
  return label;
}

// The padding is scaled here; code that has to undo it, like the margin around _square, must scale
// the same numbers.
StyleRef panel_of(Color color, float pad_x, float pad_y) {
  const float x = TouchKit::scaled(pad_x), y = TouchKit::scaled(pad_y);
  return PanelArt::style("panel", PanelArt::look_for(color), "normal", {x, y, x, y});
}

// One stud for each card of the deck, in the metal of its faction, and an empty socket for each that is missing.
class DeckStuds : public Control {
 public:
  // Distance between studs at full size, and the smallest at which the row is still drawn.
  static constexpr float STEP = 33, LEAST_STEP = 17;
  explicit DeckStuds(const Cards& copies) {
    name = "HubStuds";
    pointer = Pointer::ignore;
    for (const CardRef card : copies) _factions.push_back(card->faction);
    // Only the factions are kept, sorted so that studs of one metal stand together.
    std::sort(_factions.begin(), _factions.end());
  }
  void draw(Canvas& canvas) override {
    constexpr int ALL = DeckStore::DECK_SIZE, LARGER_EVERY = 5;
    constexpr float HOLE = 0.7f;
    constexpr Color NEAR_WALL = Color::hex("241a14");  // the lamp shines into a socket
    constexpr Ramp SOCKET({-1, -0.5f, 0, 0.5f, 0.85f, 1}, {Palette::OLD_GOLD, Palette::OLD_GOLD, Color::hex("6a4e22"),
                                                           NEAR_WALL, NEAR_WALL, NEAR_WALL});
    // One step more than there are studs leaves a full step free at both ends of the bar. The
    // studs move closer on a narrow control, and below LEAST_STEP nothing is drawn.
    const float step = std::min(STEP, size().x / (ALL + 1));
    if (step < LEAST_STEP) return;
    const float length = step * (ALL + 1), y = size().y / 2, left = (size().x - length) / 2;
    // The bar is drawn before the studs, so they sit on top of it.
    canvas.rect({left, y - 3.5f, length, 7}, Livery::CUT);
    canvas.rect({left, y - 2.5f, length, 2}, Palette::SHINE);
    canvas.rect({left, y - 0.5f, length, 3}, Livery::GOLD.darkened(0.2f));
    Facets facets(canvas);
    for (int i = 0; i < ALL; ++i) {
      const Vec2 at(left + step * static_cast<float>(i + 1), y);
      // Studs 0, 5, 10 and so on are larger, which helps counting. Sizes shrink with the step: at
      // 24.75, three quarters of STEP, the halves are 8.25 and 6 instead of 11 and 8.
      const float half = (i % LARGER_EVERY == 0 ? 11 : 8) * step / STEP;
      // Cards fill the row from the left; copies beyond DECK_SIZE get no stud.
      if (i < static_cast<int>(_factions.size())) {
        Stones::diamond(facets, at, half, Livery::of(text_of(_factions[i])).ramp);
        continue;
      }
      // An empty socket is a diamond in the colors of a lit rim, with a dark one of 0.7 its size
      // inside as the hole.
      Stones::diamond(facets, at, half, SOCKET);
      const Vec2 side(half * HOLE, 0), up(0, half * HOLE);
      facets.fill({at - up, at + side, at + up, at - side}, Livery::NIGHT);
    }
  }

 private:
  std::vector<Faction> _factions;
};

}  // namespace

// ---- Building ----

MenuHub::MenuHub(MainMenu& menu) : MenuLook(menu), _shown_deck(MenuDeckView::active_deck()) {
  menu.title->hide();
  menu.subtitle->hide();
  menu.motes->hide();
  menu.background->clear();
  menu.shows_footer = false;
  _column = &add<Column>(TouchKit::scaled_whole(10));
  _column->name = "HubColumn";
  _add_top_bar(*_column);

  auto& middle = _column->add<Row>(TouchKit::scaled_whole(12));
  middle.name = "HubMiddle";
  middle.expand(true, true);
  _promos = &middle.add<Column>(TouchKit::scaled_whole(10));
  _promos->name = HubPromos::NAME;
  _promos->set_minimum({TouchKit::scaled(PROMO_WIDTH), 0});
  HubPromos::fill(menu, *_promos);

  constexpr float FRAME = 5;
  auto& hero = middle.add<Panel>(panel_of(UITheme::HIGHLIGHT, HERO_PAD_X, HERO_PAD_Y));
  hero.name = "HubHero";
  hero.expand(true, true);
  // Negative once the scaled padding exceeds FRAME: it cancels the panel's padding, so the square
  // reaches to FRAME from the panel's edge while the row of content keeps its distance. A scaled
  // padding of 20 gives -15.
  const float out_x = FRAME - TouchKit::scaled(HERO_PAD_X), out_y = FRAME - TouchKit::scaled(HERO_PAD_Y);
  const Character* character = Characters::character(_shown_deck.loadout.character);
  // Added before the row, so that the content comes after it among the panel's children. An
  // unknown character gives the neutral faction.
  _square = &hero.add<Margin>(Sides(out_x, out_y, out_x, out_y))
                 .add<HubSquare>(*this, character ? character->faction : Faction::neutral);
  // The menu's own news node moves here, so it has to leave its old parent first. _place pins it
  // at the top middle, from where it grows to both sides and downward.
  _square->adopt(menu.news->detach());
  menu.news->set_grow(Grow::both, Grow::end);
  menu.news->set_layer(1);  // above the deck
  auto& row = hero.add<Row>(TouchKit::scaled_whole(16));
  _add_commander(row);
  _add_deck(row);
  _add_bottom_bar(*_column);
  // Fills the texts now; the listener renews them later. Both need the rows made by the top and
  // the bottom bar, so this stays after them.
  _tell_player();
  _economy = Economy::listen([this] { _tell_player(); });
  _link_focus();
}

void MenuHub::ready() {
  MenuLook::ready();
  _follow(*_tabs);
  // The square's picture depends on where the commander and the cards stand, so it is redrawn
  // whenever either is moved or resized, not only when the window changes.
  const auto redraw_square = [this] { _square->draw_anew(); };
  for (Control* part : {static_cast<Control*>(_grid), static_cast<Control*>(_commander)})
    for (Signal<>* change : {&part->on_resized, &part->on_moved}) change->connect(*this, redraw_square);
  // Without flights the cards and shadows simply stay visible. Otherwise they start hidden, and
  // _muster has to run to show them.
  if (!Fx::flights_on()) return;
  _square->set_shadows(0);
  for (Control* place : _places) place->set_alpha(0);
}

// Once every card has its face the ranks step up, the rear ones last; then their shadows grow.
Task<> MenuHub::_muster() {
  constexpr double STEP_TIME = 0.25, APART = 0.1, SHADOW_TIME = 0.4;
  constexpr int LONGEST_WAIT = 60;  // frames
  const auto ready = [](const CardView* card) { return MenuDeckView::face_loaded(*card); };
  const std::vector<CardView*> cards = _grid->all<CardView>();
  // Waits for the faces, but not for longer than LONGEST_WAIT, so a face that fails to load can't
  // keep the deck hidden.
  for (int i = 0; i < LONGEST_WAIT && !std::all_of(cards.begin(), cards.end(), ready); ++i) co_await next_frame();
  constexpr Vec2 BELOW{0, 24};
  // Rounded up, so a last rank that is only partly filled counts: 30 cards in 8 columns make (30 +
  // 7) / 8 = 4 ranks.
  const size_t columns = static_cast<size_t>(_grid->columns()), ranks = (_places.size() + columns - 1) / columns;
  for (size_t i = 0; i < _places.size(); ++i) {
    Control& place = *_places[i];
    // The top row is the rear rank and waits longest. With 4 ranks, row 0 starts after 0.3 seconds
    // and row 3 at once. The unsigned difference can't drop below zero, as the row is always less
    // than `ranks`.
    const double delay = APART * static_cast<double>(ranks - 1 - i / columns);
    // Only the displayed position is shifted; the tween below brings it back to zero as the card
    // fades in.
    place.display().pixels = BELOW;
    tween(place)
        .to(STEP_TIME, shift_of(place), Vec2())
        .curve(Curve::cubic_out)
        .delay(delay)
        .with()
        .to(STEP_TIME, alpha_of(place), 1.0f)
        .delay(delay);
  }
  // Waits until the last rank has arrived: 0.25 + 0.1 * 3 = 0.55 seconds for 4 ranks. The max
  // keeps an empty deck's 0 ranks from wrapping around when 1 is subtracted.
  tween(*_square)
      .wait(STEP_TIME + APART * static_cast<double>(std::max<size_t>(ranks, 1) - 1))
      .each(SHADOW_TIME, [this](float length) { _square->set_shadows(length); })
      .curve(Curve::quad_out);
}

void MenuHub::refresh(MainMenu& menu) {
  // The column is looked up by its name, and nothing happens if the menu has none.
  if (auto* promos = menu.find_as<Column>(HubPromos::NAME)) HubPromos::fill(menu, *promos);
}

void MenuHub::_add_top_bar(Column& column) {
  auto& panel = column.add<Panel>(PanelArt::header({20, 10, 20, 14}));
  panel.name = "HubTopBar";
  auto& bar = panel.add<Row>(TouchKit::scaled_whole(12));
  const float gap = TouchKit::scaled_whole(4);
  _tabs = &bar.add<Flow>(gap, gap);
  _tabs->name = "HubTop";
  _tabs->expand(true, false);
  auto& logo = _tabs->adopt(UITheme::logo_view());
  logo.name = "Logo";
  logo.set_minimum(TouchKit::scaled_size(LOGO));
  logo.fit(Fit::begin, Fit::center);
  for (Button* entry : _menu.entries()) {
    // Play is left out here, because _add_bottom_bar takes it.
    if (entry == _menu.play_button) continue;
    MenuLayouts::adopt(*entry, *_tabs);
    MenuLayouts::style_entry(*entry, TAB, 16, UITheme::BUTTON_GHOST);
    entry->set_text(upper(entry->text()));
    entry->override_font("font", GlyphFonts::display_font(GlyphFonts::BUTTON_WEIGHT));
    entry->override_color("font_color", {0.86f, 0.88f, 1, 0.92f});
    for (const char* color : {"font_hover_color", "font_focus_color"}) entry->override_color(color, UITheme::HIGHLIGHT);
    entry->override_color("font_pressed_color", UITheme::ACCENT);
  }
  _add_account(bar);
}

void MenuHub::_add_account(Row& bar) {
  // Stays empty until _tell_player fills it.
  _account = &bar.add<Row>(TouchKit::scaled_whole(14));
  _account->name = "HubAccount";
  _account->fit(Fit::fill, Fit::center);
}

// Name, level and purse
void MenuHub::_tell_player() {
  // Runs again at each change of the economy, so both rows are emptied before they are filled;
  // otherwise the entries would pile up.
  _account->clear();
  const auto entry = [](std::string text, Color color) {
    auto label = UITheme::text_label(std::move(text), TouchKit::scaled_whole(18), color, 600);
    label->set_mark(TouchHub::FONT_SCALED, true);
    label->fit(Fit::fill, Fit::center);
    return label;
  };
  _account->adopt(
      ScreenHeader::wallet_entry("icon_gold", entry(tr("collection.gold_n", Economy::gold()), UITheme::ACCENT)));
  _account->adopt(
      ScreenHeader::wallet_entry("icon_dust", entry(tr("collection.dust_n", Economy::dust()), {0.65f, 0.8f, 1})));
  _account->adopt(entry(ScreenHeader::player_name(), UITheme::TEXT));
  // Called after the entries are added, so that it reaches them too.
  _account->set_pointer_below(Pointer::ignore);

  _standing->clear();
  auto& badge = _standing->add<Panel>(panel_of(UITheme::ACCENT, 16, 16));
  badge.set_minimum(TouchKit::scaled_size({66, 66}));
  badge.fit(Fit::fill, Fit::center);
  // Where the economy isn't limited there is no level to show: the badge gets a star, and the
  // level line below is left out.
  badge.adopt(DisplayName::make(Economy::limited() ? std::to_string(Economy::level()) : "★", 28, UITheme::ACCENT));
  auto& lines = _standing->add<Column>(0.0f);
  lines.set_align(Align::center);
  add_kicker(lines, "menu.hub_standing", 14, UITheme::MUTED);
  add_hub_label(lines, ScreenHeader::player_name(), 22, UITheme::TEXT, 700);
  if (Economy::limited()) add_hub_label(lines, upper(tr("header.level_n", Economy::level())), 14, UITheme::ACCENT, 700);
}

// `scale` is only the first size for the cards of the deck, which _fit_cards rescales; the
// commander's and reprisal cards keep theirs. Without text the card is shown with its detail off.
CardView& MenuHub::_show(Control& holder, CardRef card, float scale, bool with_text) {
  CardView& view = holder.add<CardHolder>(scale).show_card(MenuLayouts::card_of(_menu, card));
  view.set_detail(with_text);
  return view;
}

void MenuHub::_add_commander(Row& hero) {
  constexpr float CARD = 1.06f;
  _commander = &hero.add<Column>(TouchKit::scaled_whole(6));
  _commander->name = "HubCommander";
  _commander->pointer = Pointer::ignore;
  _commander->set_minimum({TouchKit::scaled(COMMANDER_WIDTH), 0});
  _commander->set_align(Align::center);
  auto& portrait = _commander->add<Center>();
  portrait.name = "HubPortrait";
  portrait.set_minimum(TouchKit::scaled_size({184, 238}));
  const std::string& id = _shown_deck.loadout.character;
  // A character without a card comes back as an empty card, not as null; the default avatar takes
  // its place then.
  if (const CardRef card = Characters::card(id); !card->empty())
    _show(portrait, card, CARD, true).name = "HubCharacterCard";
  else
    portrait.add<AvatarView>(TouchKit::scaled(120)).setup("default", UITheme::ACCENT);
  add_kicker(*_commander, "loadout.character", 14, UITheme::TEXT.with_alpha(0.8f)).set_align(Align::center);
  const Character* character = Characters::character(id);
  add_name(*_commander, character ? I18n::card_name(character->name) : "", 19).name = "HubCharacterName";
  _add_reprisals(*_commander);
  // The square keeps the pointers it is given here and in _add_deck, so these nodes must not be
  // replaced without telling it.
  _square->commander = _commander;
}

void MenuHub::_add_reprisals(Column& column) {
  constexpr float CARD = 0.62f;
  std::vector<std::string> ids;  // the same one may stand for several lives
  // Empty slots and repeats are dropped while the order is kept: "a", "", "a", "b" gives a, b.
  for (const std::string& id : _shown_deck.loadout.reprisals)
    if (!id.empty() && !contains(ids, id)) ids.push_back(id);
  // Leaves before the heading is added, so that no heading stands above nothing.
  if (ids.empty()) return;
  column.add<Spacer>(Vec2(0, 4));
  add_kicker(column, "loadout.reprisal", 14, UITheme::TEXT.with_alpha(0.8f)).set_align(Align::center);
  auto& cards = column.add<Flow>(TouchKit::scaled_whole(8), TouchKit::scaled_whole(6));
  cards.name = "HubReprisalCards";
  cards.set_align(Align::center);
  for (const std::string& id : ids) {
    const CardRef card = Characters::playable(id);
    if (card->empty()) continue;
    _show(cards, card, CARD).name = "HubReprisalCard";
  }
}

void MenuHub::_add_deck(Row& hero) {
  auto& column = hero.add<Column>(TouchKit::scaled_whole(8));
  column.expand(true, true);
  auto& titles = column.add<Column>(0.0f);
  titles.fit(Fit::fill, Fit::begin);
  add_kicker(titles, "menu.hub_featured_deck", 16, UITheme::HIGHLIGHT, 700);
  // Created at full size; _fit_cards lowers the font size until the name fits, and clipping
  // handles what is still too long.
  _title = &add_name(titles, _shown_deck.name, TITLE);
  _title->name = "HubDeckName";
  _title->set_clip_text(true);
  _title->set_align(Align::begin, Align::center);
  _square->title = &titles;
  auto& center = column.add<Center>();
  center.name = "HubCardsCenter";
  center.expand(true, true);
  const float gap = TouchKit::scaled_whole(8);
  // One column is just a start, as the number depends on the window and is set in _fit_cards.
  _grid = &center.add<Grid>(1, gap, gap);
  _grid->name = "HubCards";
  // An empty deck shows a line of text inside the grid. It isn't added to _places, so the code
  // that sizes and animates cards passes over it.
  if (_shown_deck.cards.empty()) add_name(*_grid, tr("menu.layout_active_deck_s", _shown_deck.name), 18);
  for (size_t i = 0; i < _shown_deck.cards.size(); ++i) _add_card(_shown_deck.cards[i], _shown_deck.counts[i]);
  // Handed over after the loop, when the list is complete.
  _square->places = _places;
}

void MenuHub::_add_card(CardRef card, int copies) {
  // A plain control serves as the cell. It takes the full cell size in the grid, while the holder
  // inside can be smaller and centered, and it carries the badge as well.
  auto& place = _grid->add<Control>();
  // Numbered from 0, as the place is not in the list yet.
  place.name = "HubCard_" + std::to_string(_places.size());
  place.pointer = Pointer::ignore;
  _places.push_back(&place);
  _show(place, card, 1);
  if (copies < 2) return;
  Label& badge = place.adopt(UITheme::text_label(fill("×%d", {copies}), 14, UITheme::ACCENT, 800));
  badge.name = "CountBadge";
  badge.pointer = Pointer::ignore;
  badge.set_mark(TouchHub::FONT_SCALED, true);
  badge.override_color("outline_color", {0.02f, 0.015f, 0.05f, 0.95f});
  badge.override_number("outline_size", 8);
  badge.set_align(Align::end);
  // Measured from the upper right corner: it starts 40 to the left and is 36 wide, so it ends 4
  // short of the edge.
  badge.pin({1, 0}, {TouchKit::scaled(-40), 0, TouchKit::scaled(36), TouchKit::scaled(22)});
}

void MenuHub::_add_bottom_bar(Column& column) {
  auto& panel = column.add<Panel>(panel_of(UITheme::ACCENT, BAR_PAD_X, BAR_PAD_Y));
  panel.name = "HubBottom";
  auto& bar = panel.add<Row>(TouchKit::scaled_whole(14));
  // Filled by _tell_player, like the account row in the top bar.
  _standing = &bar.add<Row>(bar.gap());
  auto& divider = bar.add<ColorBox>(UITheme::ACCENT.with_alpha(0.35f));
  divider.name = "HubDivider";
  divider.pointer = Pointer::ignore;
  divider.set_minimum({2, 46});
  divider.fit(Fit::center, Fit::center);
  auto& deck = bar.add<Column>(0.0f);
  deck.set_align(Align::center);
  deck.expand(true, false).set_stretch(0.4f);
  add_kicker(deck, "menu.hub_active_deck", 14, UITheme::MUTED);
  _deck_name = &add_hub_label(deck, _shown_deck.name, 22, UITheme::TEXT, 700);
  _deck_name->set_minimum({0, 26});
  _deck_name->set_clip_text(true);
  // Takes one entry per copy, not the distinct cards, since each copy has a stud of its own.
  _studs = &bar.add<DeckStuds>(_shown_deck.copies());
  _studs->expand(true, false);
  _change = &bar.adopt(UITheme::button(tr("menu.hub_change_deck"), UITheme::BUTTON_GHOST,
                                       [this] { _menu.open_screen("scenes/deck_editor"); }));
  _change->name = "HubChangeDeck";
  _change->set_minimum(TouchKit::scaled_size({154, 48}));
  _change->fit(Fit::fill, Fit::center);
  // Comes last so that the play button stands at the right end of the bar.
  MenuLayouts::adopt(*_menu.play_button, bar);
  MenuLayouts::style_entry(*_menu.play_button, {320, 86}, 36, UITheme::BUTTON_PRIMARY);
  light_up(*_menu.play_button);
}

void MenuHub::_link_focus() {
  std::vector<Control*> tabs;
  for (Button* entry : _menu.entries())
    if (entry != _menu.play_button) tabs.push_back(entry);
  Button& play = *_menu.play_button;
  FocusGrid::row(tabs);
  // Up and down from any tab lead to play. From play, down goes to the first tab and up to the
  // last; if there are no tabs, play links to itself.
  for (Control* tab : tabs)
    for (const Edge side : {Edge::top, Edge::bottom}) FocusGrid::link(*tab, side, play);
  FocusGrid::link(play, Edge::bottom, tabs.empty() ? play : *tabs.front());
  FocusGrid::link(play, Edge::top, tabs.empty() ? play : *tabs.back());
}

// ---- Placing ----

void MenuHub::_place() {
  constexpr float TOUCH_ROOM = 1.12f;  // the larger notices need more height than the window has
  const Vec2 area = MenuLayouts::apply_phone_zoom(_menu, *this, TouchKit::is_touch() ? TOUCH_ROOM : 1);
  const float margin = TouchKit::scaled(MARGIN);
  // The lower limit of 240 keeps the column from getting a tiny or negative size in a very small
  // window.
  _column->set_rect({margin, margin, std::max(area.x - 2 * margin, 240.0f), std::max(area.y - 2 * margin, 240.0f)});
  const bool narrow = area.x < NARROW_WIDTH || TouchKit::is_phone();
  if (TouchKit::is_phone()) _share_tabs(area);
  // A narrow window drops the side columns, the deck button and the studs, leaving the width to
  // the cards. _fit_cards gets the same flag, because its width has to match what is visible.
  for (Control* part :
       {static_cast<Control*>(_promos), static_cast<Control*>(_commander), static_cast<Control*>(_change), _studs})
    part->set_visible(!narrow);
  _account->set_visible(area.x >= ACCOUNT_WIDTH);
  Button& play = *_menu.play_button;
  play.set_minimum(TouchKit::scaled_size(narrow ? Vec2(200, 72) : Vec2(320, 86)));
  play.override_font_size("font_size", TouchKit::scaled_whole(narrow ? 28 : 36));
  _deck_name->override_font_size("font_size", TouchKit::scaled_whole(narrow ? 19 : 22));
  _fit_cards(area, narrow);
  // Read after _fit_cards, which sets the title's font size and with it this height.
  const float below_title = TouchKit::scaled(HERO_PAD_Y) + _square->title->minimum_size().y;
  // Upright, the news goes below the title, as it would cover the name there; otherwise it sits
  // near the top edge.
  _menu.news->pin({0.5f, 0}, {0, area.y > area.x ? below_title : 12, 0, 0});
  _square->draw_anew();
}

// Upright the logo has a line of its own, and three tabs share each line below it.
void MenuHub::_share_tabs(Vec2 area) {
  constexpr float BAR_SIDES = 40, GAP = 4;
  const bool upright = area.y > area.x;
  // Takes off the column's margins and the top bar's side padding, 20 on each side.
  const float room = area.x - 2 * MARGIN - BAR_SIDES;
  // Upright the logo asks for the full room, which pushes the tabs onto the lines below it.
  _tabs->find_as<Control>("Logo")->set_minimum(upright ? Vec2(room, LOGO.y) : LOGO);
  // Rounded down so that three tabs and two gaps surely fit. A width of 400 leaves a room of 340,
  // and (340 - 8) / 3 gives tabs of 110.
  for (Button* tab : _tabs->all<Button>())
    tab->set_minimum({upright ? std::floor((room - 2 * GAP) / 3) : TAB.x, TouchKit::PHONE_TARGET});
}

MenuHub::CardGrid MenuHub::best_grid(int count, Vec2 room) {
  // Goes from few columns to many, and a later grid must be better by WORTH, so near ties go to
  // fewer columns. A count of 0 is treated as 1, which avoids an empty grid.
  constexpr float GAP = 10, WORTH = 0.001f, LEAST = 0.24f, MOST = 1.05f;
  CardGrid best;
  for (int columns = 1; columns <= std::max(count, 1); ++columns) {
    const int rows = (std::max(count, 1) + columns - 1) / columns;
    const Vec2 cells(static_cast<float>(columns), static_cast<float>(rows));
    // The gaps between cells come off the room first, then the rest is divided by the size of the
    // cards at scale 1.
    const Vec2 fits = (room - (cells - Vec2(1, 1)) * TouchKit::scaled(GAP)) / (cells * CardGeometry::CARD_SIZE);
    if (const float fit = std::min(fits.x, fits.y); fit > best.scale + WORTH) best = {columns, fit};
  }
  // Limited only after the search, so that grids beyond either limit can still be compared. In a
  // very small room LEAST wins, and the grid may then be larger than the room.
  best.scale = std::clamp(best.scale, LEAST, MOST);
  return best;
}

void MenuHub::_fit_cards(Vec2 area, bool narrow) {
  // The 12 and 16 repeat the gaps of the middle row and the hero row in the constructor; a change
  // there has to be made here too.
  constexpr float HIGH = 0.47f, BESIDE = PROMO_WIDTH + 12 + COMMANDER_WIDTH + 16;
  const float width = area.x - 2 * TouchKit::scaled(MARGIN) - TouchKit::scaled(2 * HERO_PAD_X + (narrow ? 0 : BESIDE));
  _title->override_font_size("font_size",
                             static_cast<float>(DisplayName::fit_size(_shown_deck.name, width, TITLE, 20)));
  // The cards get 0.47 of the window's height, but at least 200: a height of 720 gives 338.
  const auto [columns, scale] = best_grid(static_cast<int>(_places.size()), {width, std::max(area.y * HIGH, 200.0f)});
  _grid->set_columns(columns);
  // Whole pixels keep the cells of the grid equal and their edges on pixel borders.
  const Vec2 room(std::round(CardGeometry::CARD_SIZE.x * scale), std::round(CardGeometry::CARD_SIZE.y * scale));
  for (Control* place : _places) {
    place->set_minimum(room);
    auto& holder = *place->all<CardHolder>().front();
    // The card fills only CARD_SHARE of its cell. The rectangle below uses the same share and
    // splits the remainder evenly on both sides.
    holder.set_card_scale(scale * ShelfCell::CARD_SHARE);
    const Vec2 card = room * ShelfCell::CARD_SHARE;
    holder.set_rect({(room - card) / 2, card});
    // Only cards with two or more copies have a badge. Its font follows the scale within limits:
    // at 0.6, 14 * 0.6 = 8.4 is raised to 11.
    if (auto* badge = place->child_as<Label>("CountBadge"))
      badge->override_font_size("font_size",
                                TouchKit::readable(TouchKit::scaled_whole(std::clamp(14 * scale, 11.0f, 18.0f))));
  }
}

}  // namespace qm
