#include "ui/decks/catalogue_grid.h"

#include "core/i18n.h"
#include "core/player/card_news.h"
#include "core/player/economy.h"
#include "core/player/progression_data.h"
#include "ui/cards/card_skins.h"
#include "ui/cards/card_tooltip.h"
#include "ui/cards/explain_popup.h"
#include "ui/cards/module_icon.h"
#include "ui/cards/shelf_cell.h"
#include "ui/decks/deck_essence.h"
#include "ui/detail/collection_views.h"
#include "ui/detail/copy_actions.h"
#include "ui/detail/mastery_views.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_motion.h"

namespace qm {

namespace {

constexpr float GAP_X = 16, GAP_Y = 14, FACTS_HEIGHT = 26, CRAFT_HEIGHT = 40, HOLDER_HEIGHT = 40;
constexpr float STARS = 11, STARS_BESIDE_MODULE = 7;  // a cell wider than its card would cost all shelves a column

std::string item_of(CardRef card) {
  return card->equipment ? ProgressionData::module_item(card->name) : ProgressionData::card_item(card->name);
}

}  // namespace

CatalogueGrid::CatalogueGrid(const DeckEditorModel& deck, const CatalogueFilter& filter)
    : Column(0), _deck(deck), _filter(filter) {
  name = "Catalogue";
  _nothing = &adopt(UITheme::text_label(tr("deck_editor.nothing_matches_filter"), 18, UITheme::MUTED));
  _nothing->name = "NothingMatches";
  _nothing->set_align(Align::center, Align::center);
  _nothing->expand();
  auto& scroll = add<Scroll>();
  scroll.expand();
  _grid = &scroll.add<Margin>(Sides(0, 8)).add<LazyGrid>(GAP_X, GAP_Y);
}

void CatalogueGrid::show_listed() {
  _listed = _filter.listed();
  std::vector<LazyGrid::Entry> cells;
  for (CardRef card : _listed) cells.push_back({item_of(card), _key(card), [this, card] { return _cell(card); }});
  _grid->show_cells(std::move(cells));
  _nothing->set_visible(_listed.empty());
  _grid->ancestor<Scroll>()->set_visible(!_listed.empty());
}

std::unique_ptr<Control> CatalogueGrid::_cell(CardRef card) {
  auto cell = card->equipment ? _module_cell(card) : _card_cell(card);
  if (_seen.insert(card).second) UIMotion::enter(*cell);
  return cell;
}

// Covers everything that a cell shows, except CopyActions, which follows the collection by itself.
std::string CatalogueGrid::_key(CardRef card) const {
  const std::string item = item_of(card);
  std::vector<std::string> shown = {std::to_string(get_int(Economy::mastery(item), "xp")),
                                    CardNews::badge_wanted(item) ? "news" : ""};
  const auto add = [&](std::initializer_list<std::string> more) { shown.insert(shown.end(), more); };
  if (card->equipment)
    add({_deck.holder_of(card->name), CardSkins::variant_for(CardView::equipment_card(card)),
         Economy::owns(item) ? "owned" : ""});
  else
    add({std::to_string(_deck.copies_of(card->name)), std::to_string(DeckEditorModel::copies_allowed(card)),
         _deck.is_full() ? "full" : "", _deck.equipment_of_unit(card->name), CardSkins::variant_for(card)});
  return join(shown, "|");
}

Row& CatalogueGrid::_add_facts(ShelfCell& cell, const std::string& item, float stars) const {
  auto& facts = cell.add<Row>(5.0f);
  facts.set_minimum({0, FACTS_HEIGHT});
  auto badge = CollectionViews::news_badge(item);
  if (!badge) badge = MasteryViews::stars(item, stars);
  if (badge) facts.adopt(std::move(badge)).fit(Fit::end, Fit::center);
  return facts;
}

std::unique_ptr<Control> CatalogueGrid::_card_cell(CardRef card) {
  const int copies = _deck.copies_of(card->name), allowed = DeckEditorModel::copies_allowed(card);
  const std::string worn = _deck.equipment_of_unit(card->name), item = item_of(card);
  const CardRef module = worn.empty() ? nullptr : _deck.module_named(worn);
  auto cell = std::make_unique<ShelfCell>(TouchKit::list_boost(), GAP_X);
  CardCell& face = cell->card();
  face.name = card->name;
  cell->show_card(card, {.can_pay = copies < allowed && !_deck.is_full()}, module);
  face.pressed.connect([this, card, &face] { card_pressed(card, Fx::rect_of(face)); });
  face.detail_asked.connect([this, card] { detail_asked(card); });
  if (!TouchKit::is_touch()) {  // a click adds the card, so its rules are in a tooltip
    face.card().tooltip = card->name;
    face.card().tooltip_maker = [card](const std::string&) {
      constexpr bool WITH_TERMS = false;  // they would hide six other cards; the card's detail explains them
      return ExplainPopup::rich_tooltip(CardTooltip::bbcode(card, true, WITH_TERMS));
    };
  }

  Row& facts = _add_facts(*cell, item, module ? STARS_BESIDE_MODULE : STARS);
  Label& count = facts.adopt(UITheme::text_label(tr("card_detail.copies_n_n", copies, allowed), 14,
                                                 copies > 0 ? UITheme::TEXT : UITheme::MUTED),
                             0);
  count.name = "Copies";
  count.set_align(Align::begin, Align::center);
  count.expand(true, false);
  if (module) {
    auto& icon = facts.add<ModuleIcon>(module, 22.0f);
    icon.fit(Fit::end, Fit::center);
    icon.tooltip = I18n::card_name(worn);
  }
  // For a missing copy, the button to craft it replaces the essence, which the card's face shows too. On phones only
  // the card's detail has this button.
  const bool craft = !TouchKit::is_phone() && CopyActions::wants_craft(item, allowed, CardDB::copy_limit(card));
  Column& room = craft ? cell->add<Column>() : DeckEssence::add_line(*cell, card, module);
  if (Economy::limited() && !TouchKit::is_phone()) room.set_minimum({0, CRAFT_HEIGHT});
  if (craft) room.add<CopyActions>(item, true);
  return cell;
}

std::unique_ptr<Control> CatalogueGrid::_module_cell(CardRef module) {
  const std::string holder = _deck.holder_of(module->name), item = item_of(module);
  auto cell = std::make_unique<ShelfCell>(TouchKit::list_boost(), GAP_X);
  CardCell& face = cell->card();
  face.name = "ModuleCard";
  cell->show_card(CardView::equipment_card(module));
  for (Signal<>* asked : {&face.pressed, &face.detail_asked}) asked->connect([this, module] { detail_asked(module); });

  auto line = !holder.empty()
                  ? UITheme::text_label(tr("card_detail.carried_by_s", I18n::card_name(holder)), 14, UITheme::ACCENT)
              : Economy::owns(item) ? UITheme::text_label(tr("deck_editor.free"), 14, UITheme::GOOD)
                                    : UITheme::text_label(tr("loadout.not_owned"), 14, UITheme::MUTED);
  Label& state = cell->adopt(std::move(line));
  state.name = "Holder";
  state.set_align(Align::center, Align::center);
  state.set_wrap(Wrap::words);
  state.set_minimum({CardView::SIZE.x * TouchKit::list_boost(), TouchKit::scaled(HOLDER_HEIGHT)});
  _add_facts(*cell, item, STARS);
  DeckEssence::add_line(*cell, nullptr, module);
  return cell;
}

}  // namespace qm
