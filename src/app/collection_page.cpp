#include "app/collection_page.h"

#include "app/pages.h"
#include "core/player/economy.h"
#include "core/player/progression_data.h"
#include "scene/stage.h"
#include "server/rules/game_service_memory.h"
#include "ui/choices/loadout_picker.h"
#include "ui/collection/collection_screen.h"
#include "ui/decks/deck_editor.h"
#include "ui/detail/card_detail.h"
#include "ui/detail/card_look_picker.h"
#include "ui/detail/glossary_screen.h"
#include "ui/menu/main_menu.h"
#include "ui/menu/menu_loadout.h"
#include "ui/toolkit/screen_header.h"
#include "ui/toolkit/screen_nav.h"

namespace qm {

namespace {

constexpr const char* NAME = "Wren";
constexpr const char* SHOWN = "card:Sentinel Prime";
constexpr const char* DRESSED = "card:Storm Dragon";
constexpr const char* NEWS[] = {"card:Crypt Countess", "card:Kraken", "card:Bloom Ritual", "card:Emergency Plating"};
constexpr const char* MISSING[] = {"card:Winter Matron", "card:Abyssal Maw", "card:Storm Titan", "card:Dread Visage"};

// About two thirds of everything, mastered to different degrees.
void fill_collection(GamePlayer& player) {
  player.level = 14, player.xp = 124, player.gold = 2450, player.dust = 1180;
  player.tutorial_done = true;
  constexpr int XP[] = {60, 190, 480, 1100, 2000};  // on the way to the next level
  int place = 0;
  for (const std::string& item : ProgressionData::published_items()) {
    if (++place % 3 == 0 || ProgressionData::is_free(item)) continue;
    OwnedItem& owned = player.items[item];
    owned.copies = 1 + place % 4;
    owned.mastery_level = place * 7 % 5;
    owned.mastery_xp = XP[owned.mastery_level];
  }
  for (const char* item : {SHOWN, DRESSED}) player.items[item].copies = 1;
  for (const char* look : {"holo", "ember"}) player.items[DRESSED].finishes.push_back({look, "pack"});
  for (const char* item : {"character:greenmantle", "reprisal:retribution", "reprisal:wild_fury"})
    player.items[item].copies = 1;
  for (const std::string& card : DeckStore::default_names()) player.items[ProgressionData::card_item(card)].copies = 2;
  for (const char* item : MISSING) player.items.erase(item);
  for (const char* item : NEWS) player.items.erase(item);
}

GameServiceMemory& service() {
  static auto* one = new GameServiceMemory;  // lives as long as the program
  return *one;
}

}  // namespace

void refresh_collector() {
  service().sign_in(NAME);
  TaskScope scope;
  scope.start([]() -> Task<> { co_await Economy::refresh(); });
}

GamePlayer& other_member(const std::string& name) { return service().player(name); }

GamePlayer& sign_in_collector() {
  GamePlayer& player = service().player(NAME);
  fill_collection(player);
  ScreenHeader::account_name = [] { return std::string(NAME); };
  refresh_collector();
  for (const char* item : NEWS) player.items[item].copies = 1;  // won since the first visit
  refresh_collector();
  return player;
}

namespace {

std::unique_ptr<CollectionScreen> collection() {
  sign_in_collector();
  return std::make_unique<CollectionScreen>();
}

std::unique_ptr<Control> make_collection_page() {
  auto page = collection();
  CollectionScreen& screen = *page;
  screen.start([&screen]() -> Task<> {
    for (int i = 0; i < 3; ++i) co_await next_frame();
    screen.pick(SHOWN);
    screen.detail->hide();
    for (int i = 0; i < 3; ++i) co_await next_frame();  // the focus is back in the list
    if (Control* focused = Stage::get().focused()) focused->release_focus();
    screen.show_selected();
  });
  return page;
}

std::unique_ptr<Control> make_collection_card_page() {
  auto page = collection();
  page->next_frame_call([&screen = *page] { screen.pick(MISSING[0]); });
  return page;
}

std::unique_ptr<Control> make_looks_page() {
  auto page = collection();
  page->next_frame_call([&screen = *page] {
    screen.pick(DRESSED);
    screen.detail->choose(DetailTab::look);
    if (auto* picker = screen.detail->find_as<CardLookPicker>("CardLookPicker")) picker->preview("frostbite");
  });
  return page;
}

std::unique_ptr<Control> make_glossary_page() {
  sign_in_collector();
  auto page = std::make_unique<GlossaryScreen>();
  page->select_section("statuses");
  return page;
}

std::unique_ptr<Control> make_loadout_page() {
  sign_in_collector();
  DeckData decks = DeckStore::load_data();
  decks.decks.front().name = decks.active = "Oak and Crown";
  decks.decks.front().loadout = {"greenmantle", {"retribution", "wild_fury"}};
  DeckStore::save_data(decks);
  auto menu = std::make_unique<MainMenu>();
  auto& row = MenuLoadout::add_to(*menu, *menu, [] { ScreenNav::go(DeckEditor::SCENE); });
  row.set_grow(Grow::both, Grow::begin);
  row.pin({0.5f, 1}, {-500, -20, 1000, 0});
  menu->next_frame_call([&row] { row.open_picker(); });
  return menu;
}

const AddPages COLLECTION_PAGES{
    {"collection", "everything there is to collect, as a player with an account sees it", make_collection_page, 4},
    {"collection-card", "a card that is missing, in large", make_collection_card_page, 3},
    {"looks", "the looks of a card, a locked one tried on", make_looks_page, 3},
    {"glossary", "every word of the game, by section", make_glossary_page, 3},
    {"loadout", "the choice of a deck's character and reprisals", make_loadout_page, 3},
};

}  // namespace
}  // namespace qm
