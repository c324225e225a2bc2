// A page for developers: card widgets to hover, drag and turn over, and the small marks, portraits and explanations
// that belong to cards; and the same with an explanation open.
#include "app/pages.h"
#include "core/catalogue/card_db.h"
#include "core/catalogue/characters.h"
#include "core/player/cosmetics.h"
#include "ui/cards/avatar_motion.h"
#include "ui/cards/avatar_view.h"
#include "ui/cards/card_art.h"
#include "ui/cards/card_tooltip.h"
#include "ui/cards/card_view.h"
#include "ui/cards/character_avatar.h"
#include "ui/cards/explain_popup.h"
#include "ui/cards/hero_card.h"
#include "ui/cards/module_badge.h"
#include "ui/cards/module_chip.h"
#include "ui/cards/module_icon.h"
#include "ui/cards/moon_chip.h"
#include "ui/cards/reprisal_icon.h"
#include "ui/toolkit/panel_art.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

// Returns the column and not the label, so that whatever the caller adds stands below the caption.
Column& titled(Control& into, const char* title, float gap = 6) {
  auto& column = into.add<Column>(gap);
  auto& label = column.add<Label>(title);
  label.override_color("font_color", UITheme::MUTED);
  label.override_font_size("font_size", 14);
  return column;
}

// ---- Card widgets ----

// A card that was dragged and let go only swings back.
const CardHost& host() {
  // Shared by all cards and static, since each card is given its address and lives longer than the
  // function that sets it up.
  static const CardHost HOST = {.end_drag = [] {}};
  return HOST;
}

// Adds a captioned card and returns it, so a caller can change its look after setup. Options are
// taken by value because the host is written into them, replacing any that was passed.
CardView& add_card(Control& row, const char* title, const char* name, CardOptions options = {}, ShownStats stats = {}) {
  auto& card = titled(row, title).add<CardView>();
  options.board = &host();
  card.setup(CardDB::card_named(name), options, std::move(stats), CardDB::equipment_named("Aegis Emitter"));
  card.tooltip = name;
  return card;
}

void add_cards(Control& page) {
  auto& row = page.add<Row>(22);
  add_card(row, "hover and drag", "Grand Paladin");
  add_card(row, "turn over, tap", "Leviathan", {.inspect = true, .inspect_detail = false});
  add_card(row, "art only", "Storm Dragon", {.art_only = true});
  add_card(row, "selected, hot", "Trial by Steel", {.selected = true}).set_hot_look(true);
  add_card(row, "too dear", "Kraken", {.can_pay = false});
  // States such as this are set after setup, on the card that add_card returns.
  add_card(row, "playable, cheaper", "Moonlit Pup").refresh_state(0, true, true, true, 0);
  // These numbers stand for a unit's current values, shown in place of those printed on the card.
  add_card(row, "on the board", "Gate Warden", {}, {.atk = 5, .hp = 3, .shield = 2});
  CardView& ghost = titled(row, "held").adopt(CardView::ghost_of(CardDB::card_named("Field Medic")));
  // Puts the ghost in the pose of a drag, though no pointer holds it.
  ghost.hold({0.3f, 0.2f}, CardView::DRAG_TILT);
  titled(row, "back").adopt(CardView::back("crimson"));
  auto& module = titled(row, "a module as a card").add<CardView>();
  // A module has no card of its own to show, so one is made from it first.
  module.setup(CardView::equipment_card(CardDB::equipment_named("Vampire Fang")), {});
  auto& box = titled(row, "dearest of a deck")
                  .add<HeroCard>(std::vector<std::string>{"Flare", "High Marshal", "Mend"}, CardDB::load_cards());
  // Given the size of a CardView, so that it lines up with the other cards in the row.
  box.set_minimum(CardView::SIZE);
}

// ---- Modules ----

void add_modules(Control& row) {
  // The kind decides where a name is looked up: permanent modules are equipment, the others are
  // cards. A name passed with the wrong kind would be searched in the wrong list.
  const auto chip = [](Control& column, const char* name, std::string_view kind,
                       ModuleState state = ModuleState::active) {
    const CardRef card = kind == ModuleChip::PERMANENT ? CardDB::equipment_named(name) : CardDB::card_named(name);
    column.add<ModuleChip>().show_module(card, kind, 230, state);
  };
  auto& chips = titled(row, "module chips");
  chip(chips, "Overclock Chip", ModuleChip::PERMANENT);
  chip(chips, "Last Rites Core", ModuleChip::PERMANENT, ModuleState::disabled);
  chip(chips, "Frost Coil", ModuleChip::TACTICAL);
  chip(chips, "Chain Trigger", ModuleChip::TACTICAL, ModuleState::spent);
  chips.add<ModuleChip>().show_compact(CardDB::equipment_named("Fuse Charge"), 230);

  auto& icons = titled(row, "icons and medallions").add<Grid>(8, 6, 6);
  int place = 0;
  for (CardRef module : CardDB::load_equipment()) {
    // Shows at most 32 modules: places 1 to 16 as plain icons, 17 to 32 as medallions. A shorter
    // catalogue just ends sooner.
    if (++place > 32) break;
    if (place <= 16) {
      icons.add<ModuleIcon>(module, 34.0f);
      continue;
    }
    auto& hit = icons.add<ModuleHit>();
    hit.set_minimum({34, 34});
    // Every eighth place is spent. Among the medallions these are 24 and 32, which gives one spent
    // example of each kind.
    const ModuleState state = place % 8 ? ModuleState::active : ModuleState::spent;
    hit.show_module(module, ModuleChip::PERMANENT, state);
    // Drawing happens later, after the loop has moved on, so the values are copied. `permanent` is
    // worked out now, while `place` is still right: true for 17 to 24, false for 25 to 32. The
    // centre (17, 17) is half of the 34 set as the size.
    hit.on_draw.connect([module, state, permanent = place <= 24](Canvas& canvas) {
      ModuleBadge::draw(canvas, module, permanent, {17, 17}, 34, state);
    });
  }
}

// ---- Portraits and marks ----

void add_people(Control& row) {
  auto& people = titled(row, "avatars and characters");
  auto& avatars = people.add<Grid>(6, 8, 8);
  for (const Avatar& avatar : Cosmetics::AVATARS) {
    auto& view = avatars.add<AvatarView>(52.0f);
    // Only the star gets a coloured accent; the others get a fully transparent one.
    view.setup(std::string(avatar.id), avatar.id == "star" ? UITheme::ACCENT : Color(0, 0, 0, 0));
    // The motion starts a moment later, so that the view is part of the page by then.
    view.after(0.01, [&view] { AvatarMotion::idle(view); });
  }
  auto& characters = people.add<Row>(8);
  // The number of children serves as the counter: after six portraits the loop runs on without
  // adding more.
  for (const Character& character : Characters::characters())
    if (characters.children().size() < 6) characters.add<CharacterAvatar>(52.0f).show_character(character.id);
}

void add_marks(Control& row) {
  auto& marks = titled(row, "reprisals, moon, card art");
  auto& reprisals = marks.add<Row>(12);
  // The list of reprisals must not be empty, as front() has no answer for that.
  const CardRef card = Characters::reprisal_cards().front();
  // Three cases side by side: an opponent's reprisal with no card known, the player's own, and the
  // player's with the other flag set.
  reprisals.add<ReprisalIcon>().show_state(0, no_card(), false, UITheme::ENEMY);
  reprisals.add<ReprisalIcon>().show_state(0, card, false, UITheme::PLAYER);
  reprisals.add<ReprisalIcon>().show_state(1, card, true, UITheme::PLAYER);
  auto& moons = marks.add<Row>(8);
  moons.add<MoonChip>().show_phase(false, 2, false);
  moons.add<MoonChip>().show_phase(true, 1, true);
  auto& pictures = marks.add<Row>(8);
  for (const char* name : {"Kraken", "Meteor Storm", "Iron Plate"}) {
    auto& art = pictures.add<CardArt>();
    art.set_minimum({86, 64});
    art.show_card(CardDB::card_named(name));
  }
  auto& plain = marks.add<Row>(8);
  // The same three cards again, now drawn from only a colour and a text, to compare with the
  // pictures above.
  for (const char* name : {"Kraken", "Meteor Storm", "Iron Plate"}) {
    auto& art = plain.add<CardArt>();
    art.set_minimum({86, 64});
    art.show_blank(CardArt::icon_color(CardDB::card_named(name), {}), CardArt::icon_text(CardDB::card_named(name)));
  }
}

// ---- Tooltips, standing open ----

void add_tooltip(Control& row, const char* title, std::unique_ptr<Control> content) {
  auto& frame = titled(row, title).add<Panel>();
  // Named after the theme's tooltip style, so that the box looks like a real tooltip while it
  // stands open in the page.
  frame.kind = "TooltipPanel";
  frame.adopt(std::move(content));
}

void add_tooltips(Control& page) {
  auto& row = page.add<Flow>(16.0f, 16.0f);
  // Joins the text of the card with that of its current values, so one tooltip carries both.
  const auto of = [](const char* name, const ShownStats& stats = {}, bool can_pay = true) {
    const CardRef card = CardDB::card_named(name);
    return ExplainPopup::rich_tooltip(CardTooltip::bbcode(card, can_pay) + CardTooltip::stats_bbcode(card, stats));
  };
  add_tooltip(row, "a unit on the board", of("Gate Warden", {.atk = 5, .hp = 3, .shield = 2}));
  add_tooltip(row, "a card that is too dear", of("Plague Queen", {}, false));
  // This chip never joins the page. It is set up only because its tooltip is made from what it
  // shows, and it is gone when the function returns, while the tooltip stays.
  ModuleChip chip;
  chip.show_module(CardDB::card_named("Frost Coil"), ModuleChip::TACTICAL, 230, ModuleState::disabled);
  add_tooltip(row, "a module", chip.make_tooltip(""));
  // Used in the same way as the chip: state first, then the tooltip.
  ReprisalIcon reprisal;
  reprisal.show_state(0, Characters::reprisal_cards().back(), true, UITheme::PLAYER);
  add_tooltip(row, "a reprisal", reprisal.make_tooltip(""));
  titled(row, "boxes")
      .adopt(ExplainPopup::panel_tooltip({CardTooltip::bbcode(CardDB::card_named("Mend"), true, false),
                                          Explain::definitions_bbcode({"statuses:poison", "statuses:burn"})}));
}

std::unique_ptr<Control> make_cards_page() {
  auto page = std::make_unique<ColorBox>(UITheme::BG);
  page->cover();
  PanelArt::dress_backdrop(page.get());
  page->set_theme(UITheme::make());
  auto& column = page->add<Margin>(Sides(30, 20)).add<Column>(18);
  // The margin was made inside the line above and has no name, so it is reached through its child
  // to be stretched over the page.
  static_cast<Control*>(column.parent())->cover();
  add_cards(column);
  auto& row = column.add<Row>(36);
  add_modules(row);
  add_people(row);
  add_marks(row);
  // The tooltips go into the column and not into the row, so they flow across the full width below
  // the rest.
  add_tooltips(column);
  return page;
}

std::unique_ptr<Control> make_cards_term_page() {
  auto page = make_cards_page();
  // Added after the whole page, so it lies above everything else.
  auto& popup = page->add<ExplainPopup>();
  // Opened after a short wait instead of during building, when the page is not yet on the stage.
  // The reference stays valid because the page owns the popup.
  popup.after(0.05, [&popup] { popup.show_entry("lanes:energy"); });
  return page;
}

const AddPages CARDS_PAGES{
    {"cards", "card widgets, tooltips, modules, portraits and marks", make_cards_page, 1.5},
    {"cards-term", "the same with an explanation open", make_cards_term_page, 1.5},
};

}  // namespace
}  // namespace qm
