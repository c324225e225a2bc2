/*
 * Builds the search field and the rows of chips, and keeps them in step with the filter and the
 * drawer. A pressed chip writes its key into the shared filter and then has the drawer announce
 * the change; a new kind also decides which of the other rows can be seen. `choose_kind` and
 * `cleared` go the other way, from code to filter and chips.
 */
#include "ui/decks/filter_rows.h"

#include "core/catalogue/card_sets.h"
#include "core/i18n.h"
#include "ui/detail/deck_curve.h"
#include "ui/toolkit/focus_grid.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

FilterRows::FilterRows(CatalogueFilter& filter, FilterDrawer& drawer) : _filter(filter), _drawer(drawer) {
  auto part = std::make_unique<Column>(10.0f);
  part->name = "EditorFilters";
  search = &part->add<TextField>("", tr("deck_editor.search_by_name"));
  search->name = "Search";
  search->set_minimum({0, 44});
  search->set_clear_button(true);
  search->on_changed.connect([this](const std::string& text) {
    _filter.set_search(text);
    _drawer.changed();
  });
  FocusGrid::leave_line_edit(*search);

  const std::string all(CatalogueFilter::ALL);
  // Factions and costs begin with a choice for all of them. For costs its key is "-1", because
  // std::stoi reads these keys and they must be numbers.
  Choices kinds, equipment, factions = {{all, tr("deck_editor.all")}}, costs = {{"-1", tr("deck_editor.all")}};
  for (const auto& [key, text] : CatalogueFilter::KINDS) kinds.push_back({std::string(key), tr(text)});
  for (const auto& [key, text] : CatalogueFilter::EQUIPMENT) equipment.push_back({std::string(key), tr(text)});
  for (const Faction faction : CardSets::factions())
    factions.push_back({std::string(text_of(faction)), I18n::faction_name(text_of(faction))});
  for (int bucket = 0; bucket <= DeckCurve::COST_MAX; ++bucket)
    costs.push_back({std::to_string(bucket), DeckCurve::bucket_label(bucket)});

  auto& kind_row = part->add<Flow>(6.0f, 6.0f);
  kind_row.name = "Filter_kind";
  _fill_row(kind_row, kinds, _filter.kind, [this](const std::string& key) {
    _filter.kind = key;
    _show_rows();
  });
  // The chip is found by its key, so the row has to be filled first.
  kind_row.child_as<Button>("equipment")->tooltip = tr("deck_editor.equipment_assigned_unit_deck_stays");
  auto& modules = part->add<Column>(10.0f);
  _equipment = &modules;
  _fill_row(FilterDrawer::add_row(modules, "common.equipment"), equipment, all,
            [this](const std::string& key) { _filter.equipment = key; });
  auto& cards = part->add<Column>(10.0f);
  _card_rows = &cards;
  _fill_row(FilterDrawer::add_row(cards, "deck_editor.faction"), factions, all,
            [this](const std::string& key) { _filter.faction = key; });
  // Runs before the cost row is added, while `cards` holds just the faction chips; later the cost
  // keys would be taken for factions too.
  for (Button* chip : cards.all<Button>())
    if (const std::string key = chip->mark<std::string>(FilterDrawer::FILTER_KEY); key != all)
      chip->override_color("font_color", UITheme::faction_color(key).lightened(0.25f));
  _fill_row(FilterDrawer::add_row(cards, "deck_editor.mana_cost"), costs, "-1",
            [this](const std::string& key) { _filter.cost = std::stoi(key); });
  _drawer.body->adopt(std::move(part), 0);
  // Needs `search`, `_equipment` and `_card_rows`, which are set by now.
  _show_rows();
}

void FilterRows::_fill_row(Flow& row, const Choices& choices, const std::string& now,
                           std::function<void(const std::string&)> choose) {
  // The chips outlive `choices`, so each keeps its own copy of the key and of `choose`.
  for (const auto& [key, text] : choices)
    FilterDrawer::add_chip(row, key, text, key == now, true, [this, key = key, choose](bool) {
      // The filter changes first, so that whoever hears `changed` finds the new choice in it.
      choose(key);
      _drawer.changed();
    });
}

void FilterRows::_show_rows() {
  // Equipment shows search and its own row; other cards show search, faction and cost; characters
  // and reprisals show none of these.
  _equipment->set_visible(_filter.lists_equipment());
  _card_rows->set_visible(!_filter.lists_equipment() && !_filter.lists_loadout());
  search->set_visible(!_filter.lists_loadout());  // all characters and reprisals are always shown
  _drawer.rows->set_visible(!_filter.lists_loadout());
}

void FilterRows::choose_kind(const std::string& kind) {
  _filter.kind = kind;
  _drawer.press_chip("kind", kind);
  _show_rows();
  _drawer.changed();
}

// Leaves the kind chip as it is and does not call the drawer's `changed` itself.
void FilterRows::cleared() {
  _filter.clear();
  search->set_text("");
  for (const char* row : {"equipment", "faction"}) _drawer.press_chip(row, CatalogueFilter::ALL);
  _drawer.press_chip("mana_cost", "-1");
}

}  // namespace qm
