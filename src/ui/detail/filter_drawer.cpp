/*
 * Shows the filters of a card list as rows of toggle chips in a drawer on the right. A chip writes
 * straight into the host's CardFilters and then emits `changed`. The chips take their pressed
 * state from the filters when they are built, so clearing means emptying the filters first and
 * then building the rows anew.
 */
#include "ui/detail/filter_drawer.h"

#include "core/i18n.h"
#include "core/player/economy.h"
#include "core/player/progression_data.h"
#include "core/texts/effect_text.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr std::pair<CardFilters::Ownership, const char*> OWNERSHIPS[] = {{CardFilters::Ownership::all, "all"},
                                                                         {CardFilters::Ownership::owned, "owned"},
                                                                         {CardFilters::Ownership::locked, "locked"}};
constexpr int MOST_MASTERY = 5;

std::string or_more(int value) { return fill("%d+", {value}); }

// Lets filters ask the player's collection about items.
void answer_filters() {
  // The facts are static and thus shared by all filters; each new drawer sets the same functions
  // again, which hold no state.
  CardFilters::facts.rarity = [](const std::string& item) { return ProgressionData::rarity_of(item); };
  CardFilters::facts.owned = [](const std::string& item) { return Economy::owns(item); };
  CardFilters::facts.mastery = [](const std::string& item) {
    return static_cast<int>(get_int(Economy::mastery(item), "level"));
  };
}

}  // namespace

FilterDrawer::FilterDrawer(CardFilters& host_filters, const Cards& catalogue, std::function<void()> on_clear)
    : Modal({.least = {TouchKit::is_phone() ? PHONE_WIDTH : TouchKit::scaled(WIDTH), 0},
             .spare = {},
             .gap = 10,
             .layer = 90,
             .dark = 0.6f,
             .place = Place::right}),
      filters(host_filters),
      _catalogue(catalogue),
      _on_clear(std::move(on_clear)) {
  name = "FilterDrawer";
  answer_filters();
  Row& head = add_head(tr("filter.title"), 28);
  clear_button = &head.adopt(UITheme::button(tr("filter.clear"), UITheme::BUTTON_GHOST, [this] { clear_all(); }));
  clear_button->name = "Clear";
  auto& list = content->add<Scroll>();
  list.expand();
  body = &list.add<Margin>(Sides(8)).add<Column>(12);
  // A column of its own, so that clear_all() can throw away these rows and leave those that the
  // host put into `body`.
  rows = &body->add<Column>(12);
  _build_rows();
  on_visibility_changed.connect([this] {  // also for the mouse: most players open it to type a name
    if (!visible() || TouchKit::is_touch()) return;
    at_end_of_step([this] {
      // Without a visible search field first_focus() yields some other control; the cast then
      // fails and the focus stays where it is.
      if (auto* search = dynamic_cast<TextField*>(first_focus())) search->grab_focus();
    });
  });
}

// Not the button that clears all choices: a double press would trigger it.
Control* FilterDrawer::first_focus() {
  auto* search = body->find_as<TextField>("Search");  // the hosts' own
  return search && search->visible() ? search : FocusKit::first_inside(*body);
}

void FilterDrawer::clear_all() {
  // The order matters: the new chips read the emptied filters, and the host's own choices are
  // reset before `changed` makes it apply everything.
  filters.clear();
  rows->clear();
  _build_rows();
  if (_on_clear) _on_clear();
  changed();
}

// ---- Chips ----

Flow& FilterDrawer::add_row(Column& in, const std::string& title_key) {
  Column& part = in.add<Column>(6);
  part.adopt(UITheme::text_label(tr(title_key), 18, UITheme::ACCENT, 700));
  Flow& row = part.add<Flow>(4.0f, 6.0f);
  // "filter.rarity" gives "Filter_rarity", the name by which press_chip() finds the row. A key
  // without a dot is kept whole, as npos + 1 wraps to 0.
  row.name = "Filter_" + title_key.substr(title_key.find('.') + 1);
  return row;
}

Button& FilterDrawer::add_chip(Flow& row, const std::string& key, std::string text, bool on, bool exclusive,
                               std::function<void(bool on)> pressed) {
  Button& chip = row.adopt(UITheme::button(std::move(text)));
  chip.name = key;
  chip.set_mark(FILTER_KEY, key);
  chip.override_font_size("font_size", 16);
  chip.set_minimum({TouchKit::pressable(48), 40});
  chip.set_toggle(true);
  // The row's number is part of the group's name, so that chips exclude one another within their
  // row and not across rows with the same title.
  if (exclusive) chip.set_exclusive(row.name + std::to_string(row.number()));
  // Set before the handler is connected, so building a chip can't run `pressed`.
  chip.set_pressed(on);
  chip.on_pressed.connect([&chip, pressed = std::move(pressed)] { pressed(chip.pressed()); });
  return chip;
}

// Turns on the chip with that key and turns off the others of the row, even in a row that allows
// several. An unknown row is ignored. No filter is written here; that is up to the caller.
void FilterDrawer::press_chip(std::string_view row, std::string_view key) {
  const Node* chips = body->find("Filter_" + std::string(row));
  if (!chips) return;
  for (Button* chip : chips->all<Button>()) chip->set_pressed(chip->mark<std::string>(FILTER_KEY) == key);
}

// ---- Rows ----

void FilterDrawer::_one_of(const std::string& title, const Choices& choices, const std::string& now,
                           std::function<void(const std::string&)> choose) {
  Flow& row = add_row(*rows, title);
  // The handlers copy the key and `choose`, because the choices are locals of _build_rows() and
  // are gone when a chip is pressed.
  for (const auto& [key, text] : choices)
    add_chip(row, key, text, key == now, true, [this, choose, key = key](bool) {
      choose(key);
      changed();
    });
}

void FilterDrawer::_any_of(const std::string& title, const Choices& choices, CardFilters::Ids& chosen) {
  Flow& row = add_row(*rows, title);
  // `chosen` is captured by reference: it is a set inside the host's filters, so a press changes
  // the host's set directly.
  for (const auto& [key, text] : choices)
    add_chip(row, key, text, chosen.contains(key), false, [this, &chosen, key = key](bool on) {
      if (on)
        chosen.insert(key);
      else
        chosen.erase(key);
      changed();
    });
}

void FilterDrawer::_build_rows() {
  const std::string all = tr("deck_editor.all");
  // These first keys mean no restriction: "-1" for attack and health, where 0 is a real value, and
  // "0" for mastery. A filter that holds this number lights the chip for all.
  Choices ownerships, stats = {{"-1", all}}, masteries = {{"0", all}}, rarities, families, keywords, mechanics;
  std::string ownership;
  for (const auto& [value, key] : OWNERSHIPS) {
    ownerships.push_back({key, value == CardFilters::Ownership::all ? all : tr(std::string("filter.") + key)});
    if (filters.ownership == value) ownership = key;
  }
  // Each value is a chip of its own, and only the last one also covers what lies above it. Mastery
  // is a minimum, so there every level reads as "1+" to "5+".
  for (int value = 0; value <= CardFilters::STAT_MAX; ++value)
    stats.push_back({std::to_string(value), value == CardFilters::STAT_MAX ? or_more(value) : std::to_string(value)});
  for (int level = 1; level <= MOST_MASTERY; ++level) masteries.push_back({std::to_string(level), or_more(level)});
  for (const char* rarity : {"common", "rare", "epic", "legendary"})
    rarities.push_back({rarity, tr(std::string("filter.") + rarity)});

  // Sets, so three cards of one family still give one chip.
  CardFilters::Ids known_families, known_keywords;
  for (CardRef card : _catalogue) {
    if (card->family != Family::none) known_families.insert(std::string(text_of(card->family)));
    known_keywords.merge(CardFilters::keywords_of(card));
  }
  for (const std::string& family : known_families) families.push_back({family, I18n::family_name(family)});
  for (const std::string& keyword : known_keywords) keywords.push_back({keyword, EffectText::keyword_name(keyword)});
  for (const std::string& mechanic : CardFilters::all_mechanics())
    mechanics.push_back({mechanic, tr("filter." + mechanic)});

  // The chip only knows its key, so the table is searched backwards for the value that belongs to
  // it.
  _one_of("filter.ownership", ownerships, ownership, [this](const std::string& key) {
    for (const auto& [value, word] : OWNERSHIPS)
      if (key == word) filters.ownership = value;
  });
  const auto number = [this](const char* title, const Choices& choices, int& value) {
    // Every key of a number row was written as a whole number above, which std::stoi relies on.
    // `value` refers to a field of the host's filters and so remains valid after this call.
    _one_of(title, choices, std::to_string(value), [&value](const std::string& key) { value = std::stoi(key); });
  };
  number("filter.attack", stats, filters.attack);
  number("filter.health", stats, filters.health);
  _any_of("filter.rarity", rarities, filters.rarities);
  number("filter.mastery", masteries, filters.mastery_min);
  _any_of("filter.family", families, filters.families);
  _any_of("filter.keywords", keywords, filters.keywords);
  _any_of("filter.mechanics", mechanics, filters.mechanics);
}

}  // namespace qm
