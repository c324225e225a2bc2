// The page for developers that shows how the game looks: every button in every state, fields, frames, bars, badges,
// chips, emblems, titles and a long grid. Look here first after changing the theme or a frame.
#include "app/pages.h"
#include "base/json.h"
#include "base/log.h"
#include "core/i18n.h"
#include "core/player/cosmetics.h"
#include "core/presentation/presentation_tokens.h"
#include "core/texts/text_colors.h"
#include "ui/toolkit/cosmetic_shapes.h"
#include "ui/toolkit/display_name.h"
#include "ui/toolkit/glow_overlay.h"
#include "ui/toolkit/lazy_grid.h"
#include "ui/toolkit/liquid_bar.h"
#include "ui/toolkit/panel_art.h"
#include "ui/toolkit/progress_ui.h"
#include "ui/toolkit/screen.h"
#include "ui/toolkit/screen_header.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"
#include "ui/toolkit/ui_widgets.h"

namespace qm {

namespace {

// Builds one long scrolling page out of the game's own widgets, so that a change to the theme can
// be judged side by side. Each add_ function appends its samples to the column it is given, mostly
// under a heading from section() and with captions from note(). The GalleryPage constructor calls
// them in order, and the control tree then owns what they made. Its resized() turns two nested
// boxes to suit the shape of the window. The entry at the end offers the page under the name
// "gallery".
constexpr const char* SAMPLE_RULES =
    "[b]Gate Warden[/b] · Soldier\n"
    "[color=#ff9f43]⚔ Attack 2[/color] [color=#ff7a8a]♥ 3 of 5 ✖[/color]\n"
    "[color=#5fa8ff]⛨ Each hit it takes[/color]: [color=#5fa8ff]-1[/color] damage\n"
    "[color=#f5c759][b]✦ Taunt[/b][/color]";

// ---- Parts of the page ----

Label& note(Control& into, std::string text, Color color = UITheme::MUTED, float size = 14) {
  // The parent takes ownership through adopt; the returned reference is there for callers that
  // want another alignment or wrapping.
  auto& label = into.adopt(UITheme::text_label(std::move(text), size, color));
  label.fit(Fit::fill, Fit::center);
  return label;
}

// A title with a line that fades out, and below it room for what the section shows.
Column& section(Control& page, std::string title, float gap = 12) {
  // The head is a column of its own with a gap of 2, so the line stays close under the title
  // whatever gap the caller picks for the content. The returned column already holds that head, so
  // whatever callers add lands below it.
  auto& column = page.add<Column>(gap);
  auto& head = column.add<Column>(2);
  head.adopt(UITheme::title_label(std::move(title), static_cast<float>(UITheme::SECTION_TITLE_SIZE)));
  const Color gold = UITheme::ACCENT.darkened(0.2f);
  auto& line = head.add<PictureBox>(linear_gradient({{0, gold.with_alpha(0.8f)}, {1, gold.with_alpha(0)}}, false),
                                    PictureBox::Mode::stretch);
  // Only a height is asked for; the width comes from the column, and the stretched gradient fills
  // it.
  line.set_minimum({0, 1.5f});
  return column;
}

// ---- Buttons ----

struct StateLook {
  // The title is the caption and also what hold_in tests to find the focus case; style and color
  // are names of entries in the theme.
  const char *title, *style, *color;
};
// Focus borrows the normal box, because hold_in draws the focus frame over it and only the font
// colour differs.
constexpr StateLook STATES[] = {{"normal", "normal", "font_color"},
                                {"hover", "hover", "font_hover_color"},
                                {"pressed", "pressed", "font_pressed_color"},
                                {"disabled", "disabled", "font_disabled_color"},
                                {"focus", "normal", "font_focus_color"}};

// Shows a button as it looks in a state; it still answers to the pointer.
void hold_in(Button& button, const StateLook& state, const Theme& theme) {
  // A variation wins over the control's kind, so a themed button is looked up by its variant and a
  // plain DropDown by its own kind.
  const std::string_view kind = button.variation().empty() ? std::string_view(button.kind) : button.variation();
  // Disabled is the one state that is really set, so such a button no longer answers. The others
  // are only dressed up below.
  if (state.style == std::string_view("disabled")) return button.set_disabled(true);
  // Only the entries for the resting state are replaced. With "pressed", for example, the button
  // at rest wears the pressed box, while its real hover and pressed looks stay as the theme has
  // them.
  button.override_style("normal", theme.style(kind, state.style));
  // The result is dereferenced without a test, so each kind shown here needs its font colours in
  // the theme for the states in STATES.
  button.override_color("font_color", *theme.color(kind, state.color));
  // The frame is drawn by hand, as only one control can hold the real focus. The size is read at
  // each drawing, so the frame follows the layout.
  if (state.title == std::string_view("focus"))
    button.on_draw.connect([&button](Canvas& canvas) { canvas.style(*UITheme::focus_box(), {{}, button.size()}); });
}

// Lays out a table with a row for each kind of button and a column for each state. The grid fills
// cell by cell, so a row must add exactly six children, a caption and five samples; one more or
// less shifts everything after it. A new entry in STATES therefore also needs a new column count.
void add_buttons(Control& page, const Theme& theme) {
  struct Variant {
    const char* title;
    std::string_view variant;
    const char* text;
  };
  static constexpr Variant VARIANTS[] = {{"Primary", UITheme::BUTTON_PRIMARY, "battle.ready"},
                                         {"Secondary", UITheme::BUTTON_SECONDARY, "hints.history"},
                                         {"Danger", UITheme::BUTTON_DANGER, "menu.quit"},
                                         {"Ghost", UITheme::BUTTON_GHOST, "loadout.change"}};
  auto& grid = section(page, "Buttons").add<Grid>(6, TouchKit::is_touch() ? 7.0f : 16.0f, 15.0f);
  // Fills the empty corner above the row captions, so that the state names start over the second
  // column.
  grid.add<Spacer>();
  for (const StateLook& state : STATES) note(grid, state.title).set_align(Align::center);
  for (const Variant& variant : VARIANTS) {
    note(grid, variant.title, UITheme::TEXT);
    for (const StateLook& state : STATES) {
      auto& button = grid.adopt(UITheme::button(tr(variant.text), variant.variant));
      button.set_minimum({0, 44});
      button.expand(true, false);
      hold_in(button, state, theme);
    }
  }
  note(grid, "Option", UITheme::TEXT);
  for (const StateLook& state : STATES) {
    // A drop-down passes through hold_in like the buttons, and its entries give it something to
    // show and to open.
    auto& option = grid.add<DropDown>();
    for (const char* rarity : {"filter.common", "filter.rare", "filter.epic", "filter.legendary"})
      option.add_entry(tr(rarity));
    option.set_minimum({0, 44});
    option.expand(true, false);
    hold_in(option, state, theme);
  }
  note(grid, "Close, icon", UITheme::TEXT);
  for (const StateLook& state : STATES) {
    // Two small buttons share one row control, so that together they take a single cell of the
    // grid.
    auto& pair = grid.add<Row>(TouchKit::is_touch() ? 4.0f : 14.0f);
    pair.set_align(Align::center);
    hold_in(pair.adopt(UITheme::close_button(nullptr, tr("battle.pile_close"))), state, theme);
    auto& gear = pair.adopt(UITheme::button("⚙", UITheme::BUTTON_ICON));
    gear.set_minimum({56, 48});
    gear.override_font_size("font_size", 24);
    hold_in(gear, state, theme);
  }
}

// ---- Frames ----

void add_frames(Control& page) {
  // Adds one panel for each look that PanelArt lists, captioned with the look's name, so a new
  // look there appears here without a change.
  const auto add = [](Control& grid, const char* kind, Vec2 size) {
    for (std::string_view look : PanelArt::LOOKS) {
      auto& panel = grid.add<Panel>(PanelArt::style(kind, look));
      panel.set_minimum(size);
      panel.expand(true, false);
      note(panel, std::string(look), UITheme::TEXT).set_align(Align::center, Align::center);
    }
  };
  add(section(page, "Panels", 16).add<Grid>(8, 22, 22), "panel", {60, 60});
  add(section(page, "Modals", 20).add<Grid>(4, 34, 34), "modal", {120, 74});
}

// Assembles a whole dialog with title, close button, text and two answers, to show the modal frame
// around real content and not just as an empty sample.
void add_modal(Control& page) {
  auto& panel = page.adopt(UITheme::modal_panel());
  auto& column = panel.add<Margin>(Sides(14, 10)).add<Column>(10);
  auto& head = column.add<Row>(12);
  head.adopt(UITheme::title_label(tr("settings.title"), 30)).expand(true, false);
  head.adopt(UITheme::close_button());
  auto& texts = column.add<Row>(24);
  auto& text = note(texts, "An order in ink has to be obeyed by whatever it names: a soldier, a river, a dead man.",
                    UITheme::TEXT, 16);
  // Wrapping needs a width to wrap to; the expand on the next line lets the text take what the row
  // has left.
  text.set_wrap(Wrap::words);
  text.expand(true, false);
  auto& buttons = column.add<Row>(14);
  // The expanding spacer takes up the free width and so pushes both buttons to the right end.
  buttons.add<Spacer>(Vec2{}, true);
  for (const auto& [key, variant] :
       {std::pair("essence.cancel", UITheme::BUTTON_GHOST), std::pair("essence.confirm", UITheme::BUTTON_PRIMARY)})
    buttons.adopt(UITheme::button(tr(key), variant)).set_minimum({150, 44});
}

// ---- Texts and fields ----

void add_titles(Control& page) {
  auto& column = section(page, "Titles", 4);
  column.adopt(UITheme::title_label(tr("collection.title")));
  column.adopt(UITheme::title_label(tr("menu.hub_promo_daily"), static_cast<float>(UITheme::SCREEN_TITLE_SIZE)));
  column.adopt(UITheme::title_label(tr("loadout.your_deck"), static_cast<float>(UITheme::SECTION_TITLE_SIZE)));
  column.adopt(DisplayName::make(tr("battle.round_n", 3), 60, UITheme::ACCENT.lightened(0.15f)))
      .set_align(Align::begin);
  note(column, "Body text 16. An order in ink has to be obeyed.", UITheme::TEXT, 16);
  note(column, "Notes 14, muted: two turns left.");
}

// These are plain pictures chosen by icon name, not working controls, so states that exclude each
// other can stand in one row.
void add_switches(Control& into) {
  auto& row = into.add<Flow>(7, 8);
  for (const char* icon : {"check_on", "check_off", "check_on_disabled", "check_off_disabled", "radio_on", "radio_off",
                           "radio_on_disabled", "radio_off_disabled", "toggle_on", "toggle_off", "toggle_on_disabled",
                           "toggle_off_disabled", "knob", "knob_hi", "knob_disabled"})
    row.add<PictureBox>(PanelArt::icon(icon)).set_counts_size(true);
}

void add_fields(Control& page) {
  auto& column = section(page, "Fields, switches, bars");
  auto& fields = column.add<Row>(16);
  auto& search = fields.add<TextField>("", tr("deck_editor.search_by_name"));
  auto& typed = fields.add<TextField>("Marsh");
  auto& fixed = fields.add<TextField>("read only");
  typed.set_clear_button(true);
  // Draws the focus frame while the field lacks the focus, so the sample looks focused either way.
  // Once it has the focus, this handler adds nothing.
  typed.on_draw.connect([&typed](Canvas& canvas) {
    if (!typed.has_focus()) canvas.style(*UITheme::focus_box(), {{}, typed.size()});
  });
  fixed.set_read_only(true);
  // The list holds pointers because an initializer list cannot hold references to the three
  // fields.
  for (TextField* field : {&search, &typed, &fixed}) field->set_minimum({0, 40}), field->expand(true, false);
  add_switches(column);

  // Two columns, so each bar must be followed by exactly one caption.
  auto& bars = column.add<Grid>(2, 16, 12);
  auto& progress = bars.add<ProgressBar>();
  progress.set_value(0.62f);
  progress.set_minimum({0, 26});
  progress.expand(true, false);
  note(bars, "progress");
  bars.adopt(ProgressUI::bar(ProgressUI::XP, 60, 100, 14));
  note(bars, "experience");
  auto& life = bars.add<ProgressBar>();
  // The colour is picked for 9 of 20, which is the 0.45 set as the value below; change both
  // together.
  UIWidgets::style_bar(life, UIWidgets::health_color(9, 20));
  life.set_value(0.45f);
  life.set_minimum({0, 14});
  life.fit(Fit::fill, Fit::center);
  note(bars, "health");
  auto& liquid = bars.add<LiquidBar>(10);
  liquid.set_amount(14, 20, UITheme::GOOD);
  // Starts at 14 of 20 and drops to 11 after 0.2 seconds, so the bar goes from 0.7 to 0.55 in
  // view. Setting 11 at once would leave no loss to show.
  liquid.after(0.2, [&liquid] { liquid.set_amount(11, 20, UITheme::GOOD); });
  note(bars, "liquid, after a loss");
}

// ---- Small things ----

void add_chips(Control& page) {
  auto& column = section(page, "Chips, badges, pips, stars");
  auto& chips = column.add<Flow>(8, 8);
  // Each reward is an object with a single key, so the row shows one chip for each kind of reward.
  for (const Json& reward :
       {Json{{"gold", 150}}, Json{{"dust", 40}}, Json{{"pack", "standard"}}, Json{{"preset", "golden_relief"}}})
    chips.adopt(ProgressUI::reward_chip(reward));
  chips.adopt(ProgressUI::chip(tr("collection.badge_new"), ProgressUI::GOLD, true));
  chips.adopt(ProgressUI::chip(tr("setup.ready"), UITheme::GOOD, true));

  auto& badges = column.add<Flow>(12, 10);
  const Color attack{1, 0.62f, 0.2f}, health{0.95f, 0.32f, 0.34f}, shield{0.37f, 0.66f, 1};
  for (const auto& [text, color] : {std::pair("3", attack), std::pair("5", health), std::pair("2", shield)})
    badges.adopt(UIWidgets::badge(text, color, 20, 40));
  // The same orange badge is dressed once for each tone, so that any difference between them comes
  // from the tone alone.
  for (const auto& [text, tone] :
       {std::pair("6", "up"), std::pair("1", "down"), std::pair("4", "damaged"), std::pair("3", "same")}) {
    auto& badge = badges.adopt(UIWidgets::badge(text, attack, 20, 40));
    UIWidgets::set_stat_badge(badge, text, attack, tone, 40, 20);
  }
  auto& marks = badges.add<Column>(6);
  UIWidgets::fill_pips(marks.adopt(UIWidgets::pip_row()), 6, 4, UITheme::PLAYER, 14);
  marks.adopt(ProgressUI::stars(3, 5));
}

void add_emblems(Control& page) {
  auto& column = section(page, "Emblems, glow");
  auto& row = column.add<Flow>(10, 10);
  // One index runs through both tables: the shape comes from GLYPHS and only the colours from
  // AVATARS. AVATARS must therefore have at least as many entries as GLYPHS.
  for (size_t i = 0; i < CosmeticShapes::GLYPHS.size(); ++i) {
    const Avatar& avatar = Cosmetics::AVATARS[i];
    auto& disc = row.adopt(UIWidgets::badge("", avatar.disc, 10, 46));
    // The index and the colour are captured by value, since drawing happens long after the loop
    // has moved on. The glyph is centred at a quarter of the disc's width, which is 11.5 for a
    // disc 46 wide.
    disc.on_draw.connect([&disc, i, color = avatar.glyph_color](Canvas& canvas) {
      CosmeticShapes::draw(canvas, CosmeticShapes::GLYPHS[i], disc.size() * 0.5f, disc.size().x / 4, color);
    });
  }
  const auto ground = UITheme::flat_box(UITheme::SURFACE, UITheme::EDGE);
  // Clears the inner margins before the panel gets the box, so that the caption and the glow are
  // laid out over the whole panel and not inside a padding.
  ground->content = {};
  auto& lit = row.add<Panel>(ground);
  lit.set_minimum({110, 46});
  note(lit, "glow", UITheme::TEXT).set_align(Align::center, Align::center);
  lit.add<GlowOverlay>().snap_to(UITheme::HIGHLIGHT, 1);
}

void add_tooltip(Control& page) {
  auto& row = section(page, "Tooltip, tabs").add<Row>(18);
  auto& tooltip = row.add<Panel>(PanelArt::style("panel", "gold", "normal", {18, 14}));
  // Without wrapping, the longest line of the sample sets the tooltip's width.
  tooltip.add<RichText>(SAMPLE_RULES).set_wrap(false);
  auto& tabs = row.add<Column>(12);
  const Sides content{16, 8};
  // The tabs are ordinary buttons dressed as an open tab and a closed one: the first borrows the
  // hover box of "secondary" with the accent colour, the second the resting "ghost" box with muted
  // text.
  for (const auto& [key, look, state] :
       {std::tuple("result.tab_rewards", "secondary", "hover"), std::tuple("missions.title", "ghost", "normal")}) {
    auto& tab = tabs.add<Button>(tr(key));
    tab.override_style("normal", PanelArt::style("button", look, state, content));
    tab.override_color("font_color", look == std::string_view("ghost") ? UITheme::MUTED : UITheme::ACCENT);
  }
}

// ---- Grid ----

constexpr int CELLS = 500;

// Builds one card of the long grid from its number alone, so it can be made at any time and in any
// order. Index 6, for example, gives the caption 7 and 6 % 4 = 2 of 3 stars.
std::unique_ptr<Control> make_cell(int index) {
  // The remainder repeats the avatars over all cells. The index must not be negative, because the
  // cast would turn it into a huge number.
  const Avatar& avatar = Cosmetics::AVATARS[static_cast<size_t>(index) % Cosmetics::AVATARS.size()];
  auto cell = ProgressUI::card_panel(avatar.disc.lightened(0.2f));
  cell->set_minimum({104, 112});
  auto& column = cell->add<Column>(4);
  column.set_align(Align::center);
  auto& emblem = column.add<Control>();
  emblem.set_minimum({0, 44});
  // The emblem lets the pointer through, so it does not get in the way of the card beneath it.
  emblem.pointer = Pointer::ignore;
  // The avatar is a reference into the static table, so the handler can still use it after this
  // function has returned.
  emblem.on_draw.connect([&emblem, &avatar](Canvas& canvas) {
    CosmeticShapes::draw(canvas, avatar.glyph, emblem.size() * 0.5f, 18, avatar.disc.lightened(0.45f));
  });
  note(column, std::to_string(index + 1), UITheme::TEXT, 16).set_align(Align::center);
  column.adopt(ProgressUI::stars(index % 4, 3, 12)).fit(Fit::center, Fit::center);
  return cell;
}

void add_grid(Control& page) {
  auto& column = section(page, "Grid of 500");
  // The section takes the height left in its column, and the scroll area inside grows with it from
  // a minimum of 380.
  column.expand(false, true);
  auto& scroll = column.add<Scroll>();
  scroll.set_minimum({0, 380});
  scroll.expand(true, true);
  auto& grid = scroll.add<Margin>(Sides(10)).add<LazyGrid>(20, 20);
  // The grid is given a maker and not a finished cell, so 500 entries need not mean 500 built
  // cards. The index is captured by value, as the maker outlives the loop.
  for (int i = 0; i < CELLS; ++i) grid.add_cell([i] { return make_cell(i); });
}

// ---- The page ----

class GalleryPage : public Screen {
 public:
  // The theme must be in place before add_buttons dereferences it, and the boxes must exist before
  // the closing call to resized().
  GalleryPage() {
    name = "GalleryPage";
    dress();
    // Problems with the tokens are only printed; the page is still built.
    for (const std::string& problem : PresentationTokens::problems()) print_line("tokens.json: " + problem);
    auto& scroll = add<Scroll>();
    scroll.cover();
    auto& margin = scroll.add<Margin>(Sides(26, 16));
    margin.expand(true, false);
    // The outer box holds the first column and an inner box with the other two. This nesting is
    // what allows three columns, one above two, or a single one.
    _all = &margin.add<Box>(false, 34.0f);
    auto& first = _all->add<Column>(14);
    auto& others = _all->add<Box>(false, 34.0f);
    _others = &others;
    for (Control* part : {static_cast<Control*>(&first), static_cast<Control*>(&others)}) part->expand(true, true);
    first.set_stretch(0.72f);
    add_buttons(first, *theme());
    add_frames(first);
    add_modal(first);
    auto& second = others.add<Column>(18);
    auto& third = others.add<Column>(18);
    second.expand(true, true), third.expand(true, true);
    add_titles(second);
    add_fields(second);
    add_chips(second);
    add_emblems(second);
    add_tooltip(third);
    add_grid(third);
    // The header's actions are empty, as it is here for its looks only.
    auto& header = ScreenHeader::attach(*this, scroll, "Gallery", [] {});
    header.add_action(tr("common.glossary"), [] {});
    header.move_to(scroll.index());  // first in line for the focus, so that the samples look as they should
    // Sets the directions of the boxes now that both exist, without waiting for the next change of
    // size.
    resized();
  }
  // A wide window without touch shows three columns side by side. A tall window or a touch device
  // puts the first above the other two, and a tall touch device stacks all three.
  void resized() override {
    const bool tall = size().y > size().x;
    // The size may change before the constructor has made the boxes, hence the test. Only _all is
    // tested, so both pointers have to be set together.
    if (_all) _all->set_vertical(tall || TouchKit::is_touch()), _others->set_vertical(tall && TouchKit::is_touch());
  }

 private:
  // Plain pointers to boxes that the control tree owns.
  Box *_all = nullptr, *_others = nullptr;
};

std::unique_ptr<Control> make_gallery_page() { return std::make_unique<GalleryPage>(); }

const AddPages GALLERY_PAGES{
    {"gallery", "buttons, frames, fields, badges and titles as the game wears them", make_gallery_page, 1.5},
};

}  // namespace
}  // namespace qm
