// The deck editor of a player who has built a few decks.
#include "app/pages.h"
#include "base/json.h"
#include "core/player/economy.h"
#include "core/player/progression_data.h"
#include "ui/decks/deck_editor.h"
#include "ui/toolkit/screen_header.h"

namespace qm {

namespace {

// Everything twice, but for a few cards that are missing a copy.
void sign_in() {
  Json items = Json::object();
  for (const CollectionItem& item : ProgressionData::items()) items[item.id] = {{"copies", 2}};
  for (const char* card : {"Grand Paladin", "Ancient Tree"}) items[ProgressionData::card_item(card)] = {{"copies", 1}};
  Economy::signed_member_answer = [] { return true; };
  ScreenHeader::account_name = [] { return std::string("Wren"); };
  Economy::set_collection({{"level", 14}, {"xp", 124}, {"gold", 2450}, {"dust", 1180}, {"items", items}});
}

const Json& sample_decks() {
  static const Json DRAFT = {"Bloom Ritual",       "Moonlit Pup",         "Shield Recruit",  "Shield Recruit",
                             "Razor Boar",         "Razor Boar",          "Thorn Warden",    "Verdant Harvester",
                             "Verdant Harvester",  "Bloodforged Duelist", "Crimson Duelist", "Wild Druid",
                             "Rootbound Champion", "Oathbound Knight",    "Sylvan Warden",   "Lance Rider",
                             "Thunderhoof",        "Grand Paladin"};
  static const Json RECORD = {{"active", "The South Gate"},
                              {"decks",
                               {{"The South Gate", DeckStore::default_names()},
                                {"Oak and Crown", DRAFT},
                                {"Base deck", DeckStore::default_names()}}},
                              {"characters", {{"Oak and Crown", "greenmantle"}}}};
  return RECORD;
}

std::unique_ptr<DeckEditor> editor() {
  sign_in();
  DeckStore::import_account(sample_decks());
  return std::make_unique<DeckEditor>();
}

std::unique_ptr<Control> make_deck_list_page() { return editor(); }

std::unique_ptr<Control> make_deck_editor_page() {
  auto page = editor();
  page->show_deck("Oak and Crown");
  for (CardRef module : page->model.equipment_catalog())
    if (page->model.assign_equipment("Grand Paladin", module->name)) break;
  return page;
}

const AddPages DECKS_PAGES{
    {"deck-editor", "a deck on its way to 25 cards", make_deck_editor_page, 3},
    {"deck-editor-tall", "the same, for pictures of tall windows", make_deck_editor_page, 3},
    {"deck-list", "all decks of a player", make_deck_list_page, 3},
};

}  // namespace
}  // namespace qm
