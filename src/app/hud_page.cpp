// Pages for developers: the parts of a match's panels in every state beside each other, and the screens that lie over
// the board before, during and after a match.
#include "app/pages.h"
#include "core/i18n.h"
#include "core/player/economy.h"
#include "core/player/progression_data.h"
#include "ui/battle/result_overlay.h"
#include "ui/cards/card_view.h"
#include "ui/hud/card_pile.h"
#include "ui/hud/charge_bar_view.h"
#include "ui/hud/essence_picker.h"
#include "ui/hud/essence_row.h"
#include "ui/hud/match_banner.h"
#include "ui/hud/pending_orders.h"
#include "ui/hud/pile_modal.h"
#include "ui/hud/player_hud.h"
#include "ui/hud/priority_coin.h"
#include "ui/hud/setup_screen.h"
#include "ui/toolkit/panel_art.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

// Stages the panels and overlays of a match from made-up states, without playing one. Small
// builders prepare the data: seat() makes a player, PanelShow describes a panel, and
// pending_orders() fills the stack of orders. Each make_ function for a page starts from
// make_page(), adds its controls and returns the page, which owns them. Where a control must be
// laid out or filled before it can act, the step is put off by 0.1 seconds with after().
CardRef card_of(std::string_view name) { return CardDB::card_named(name); }

Cards cards(std::initializer_list<const char*> names) {
  Cards list;
  for (const char* name : names) list.push_back(card_of(name));
  return list;
}

std::unique_ptr<ColorBox> make_page() {
  auto page = std::make_unique<ColorBox>(UITheme::BG);
  page->cover();
  PanelArt::dress_backdrop(page.get());
  page->set_theme(UITheme::make());
  return page;
}

// Hands a new screen to the page and returns it by its own type, so that the caller can go on to
// open it.
template <class Screen>
Screen& add_screen(Control& page) {
  auto screen = std::make_unique<Screen>();
  return page.adopt(std::move(screen));
}

// Makes a player in the wanted condition by dealing damage rather than by writing the hit points.
// The character must exist, as the lookup is dereferenced untested.
PlayerState seat(std::string_view character, int index, int lives_lost = 0, int hp = 99) {
  PlayerState player;
  player.index = index;
  const Character* found = Characters::character(character);
  Loadout loadout = Characters::default_loadout();
  loadout.character = character;
  // One reprisal fewer than there are lives: three lives give two. The resize fills only new
  // places with "retribution" and keeps what the default loadout already had.
  loadout.reprisals.resize(found->lives.size() - 1, "retribution");
  player.set_loadout(Characters::resolve(loadout));
  for (int life = 0; life < lives_lost; ++life) {
    player.damage_base(99);
    // The last life has no reprisal, so the index is checked before one is revealed.
    if (life < static_cast<int>(player.reprisals.size())) player.revealed.push_back({life, player.reprisals[life], 3});
  }
  // Deals the difference to the wanted hit points: a base at 20 with hp 14 takes 6. The default of
  // 99 gives a negative difference, which becomes 0 and leaves the base whole.
  player.damage_base(std::max(player.base_hp() - hp, 0));
  return player;
}

// The defaults let each sample name only what sets it apart. Designated initializers must follow
// the order of these fields, so moving a field breaks the calls below.
struct PanelShow {
  std::string name;
  PlayerState player;
  int mana = 3, max_mana = 5;
  Essence essence{}, credit{};
  std::vector<EssenceKind> colors;
  int unassigned = 0;
  int deck = 13, fatigue = 0;
  Cards graveyard;
  bool first = false, glow = false, crystals = false;
};

// Turns one description into a finished panel. The own side gets the player's colour and an
// essence row that can be used, the rival's side the enemy colour and a crimson card back.
void add_panel(Control& home, bool own, PanelShow show) {
  const Color accent = own ? UITheme::PLAYER : UITheme::ENEMY;
  auto& hud = home.add<PlayerHud>(accent, !own);
  auto deck = std::make_unique<CardPile>(CardPile::DECK, accent),
       grave = std::make_unique<CardPile>(CardPile::GRAVEYARD, accent);
  deck->side = grave->side = own ? 0 : 1;
  deck->set_back(own ? "default" : "crimson");
  deck->set_deck(show.deck, show.fatigue);
  grave->set_graveyard(show.graveyard);
  // The panel takes over both piles here, so the local pointers are empty afterwards and the piles
  // have to be filled before.
  hud.add_piles(std::move(deck), std::move(grave));
  // Mana is written straight into the state, which allows samples such as 12 of 10.
  show.player.mana = show.mana;
  show.player.max_mana = show.max_mana;
  if (own) hud.essence_row->make_interactive({});
  if (show.crystals) hud.essence_row->set_style(EssenceRow::STYLE_CRYSTALS);
  hud.set_essence(show.essence, show.colors, show.credit, show.unassigned);
  hud.set_avatar(own ? "quill" : "moon");
  hud.render(show.player, show.name);
  hud.set_priority(show.first);
  hud.set_drop_glow(show.glow);
}

void add_panels(Control& home) {
  using enum EssenceKind;
  const std::vector<EssenceKind> all(ESSENCE_COLORS.begin(), ESSENCE_COLORS.end());
  add_panel(home, true,
            {.name = "Wren",
             .player = seat("default", 0, 0, 14),
             .mana = 2,
             .max_mana = 7,
             .essence = {0, 2, 1, 0},
             .credit = {0, 0, 1, 0},
             .colors = {red, yellow},
             .unassigned = 1,
             .graveyard = cards({"Field Medic", "Rally Cry", "Rally Cry"}),
             .first = true});
  add_panel(home, false,
            {.name = "Mistral",
             .player = seat("lantern_widow", 1, 1, 5),
             .mana = 6,
             .max_mana = 6,
             .essence = {1, 0, 0, 2},
             .colors = {green, blue},
             .deck = 14,
             .graveyard = cards({"Pale Wisp", "Soul Leech", "Soul Leech", "Knell Priest"})});
  // The crowded case: a long name, more mana than the maximum, two-digit essence and all the
  // colours at once, to show whether the panel still holds them.
  add_panel(home, true,
            {.name = "A player with a very long name",
             .player = seat("hermit", 0),
             .mana = 12,
             .max_mana = 10,
             .essence = {12, 3, 14, 2},
             .credit = {1, 0, 0, 10},
             .colors = all,
             .unassigned = 3,
             .deck = 25,
             .glow = true});
  add_panel(home, false,
            {.name = "A player with a very long name",
             .player = seat("marrow", 1, 2, 2),
             .mana = 0,
             .max_mana = 10,
             .essence = {12, 3, 14, 2},
             .colors = all,
             .deck = 1,
             .graveyard = cards({"Gibbering Mass"}),
             .first = true});
  // The opposite end: an empty deck with fatigue 2, no mana left, and the essence drawn as
  // crystals.
  add_panel(home, true,
            {.name = "Wren",
             .player = seat("greenmantle", 0, 1, 3),
             .mana = 0,
             .max_mana = 1,
             .essence = {2, 1, 0, 0},
             .credit = {1, 0, 0, 0},
             .colors = {green, red, blue},
             .deck = 0,
             .fatigue = 2,
             .crystals = true});
  add_panel(home, false,
            {.name = "Mistral", .player = seat("brassheart", 1, 2), .mana = 1, .max_mana = 1, .deck = 0, .glow = true});
}

// The counters of three units, and what may have become of them
void add_bars(Control& home) {
  const auto add = [&](ChargeBar bar) {
    home.add<ChargeBarView>(std::move(bar)).set_minimum({180, ChargeBarView::HEIGHT});
  };
  int found = 0;
  for (CardRef each : CardDB::load_cards()) {
    // Once three units are found the remaining cards are passed over.
    if (!each->is_unit() || found == 3) continue;
    Unit unit = BattleUnit::make(each, 0, 1, BoardLayout::classic());
    // The counters grow with each unit found, 1, 2 and then 3, so the bars are filled to different
    // lengths.
    for (const Counter counter : {Counter::charge, Counter::evolution}) unit->counters[counter] = 1 + found;
    const std::vector<ChargeBar> bars = ChargeBarView::shown(unit->charge_bars());
    // Units without a bar, or whose first bar has no thresholds, are skipped before found goes up,
    // so they do not use up one of the three places.
    if (bars.empty() || bars.front().thresholds.empty()) continue;
    ++found;
    for (const ChargeBar& bar : bars) add(bar);
    // Works on a copy, so the bars already shown stay as they are; the copy shows the first bar
    // silenced and with its discharges off.
    ChargeBar spent = bars.front();
    spent.silenced = true;
    for (ChargeBar::Discharge& discharge : spent.discharges) discharge.active = false;
    add(spent);
  }
}

void add_picker(Control& home) {
  auto& panel = home.add<Panel>(UITheme::modal_box());
  // Keeps the panel at its own size in the corner of its place instead of stretching it.
  panel.fit(Fit::begin, Fit::begin);
  auto& picker = panel.add<EssencePicker>();
  // The 2 and 3 in the texts repeat the first two amounts of the second group, so change them
  // together.
  picker.configure({0, 1, 0, 0}, {2, 3, 0, 1}, 3, {1, 1, 0, 0},
                   {tr("essence.available_n", 2), tr("essence.available_n", 3), "", ""});
}

Orders pending_orders() {
  Orders orders;
  for (const char* name : {"Rally Cry", "Overdrive Cell", "Trial by Steel", "Iron Plate", "Line Captain"}) {
    // The reference holds only until the next emplace_back may move the list, so each order is
    // completed within its own turn of the loop.
    Order& order = orders.emplace_back();
    order.card = card_of(name);
    // Units become evolutions, modules stay modules, and whatever is neither counts as a spell.
    order.kind = order.card->is_unit()     ? OrderKind::evolve
                 : order.card->is_module() ? OrderKind::module
                                           : OrderKind::spell;
    order.cost = order.card->cost;
  }
  // Gives the last order a unit that can evolve, together with its first route. The loop does not
  // stop at a match, so the last such unit in the catalogue wins. The cost remains the one set
  // above.
  for (CardRef unit : CardDB::load_cards())
    if (!unit->evolutions.empty()) orders.back().card = unit, orders.back().route = &unit->evolutions.front();
  return orders;
}

// A box of the page as a small screen of its own
Control& add_box(Control& home, Vec2 size) {
  auto& box = home.add<Control>();
  box.set_minimum(size);
  // Cuts off what reaches past the box, so that moving parts do not run into their neighbours.
  box.clip = Clip::rect;
  return box;
}

std::unique_ptr<Control> make_hud_page() {
  // Sets shared state, not something of this page, and does so before the panels are built: the
  // default character's card gets mastery level 3.
  Economy::set_collection(
      {{"items", {{ProgressionData::item_of(Characters::card("default")), {{"mastery", {{"level", 3}}}}}}}});
  auto page = make_page();
  auto& margin = page->add<Margin>(Sides(16));
  margin.cover();
  auto& column = margin.add<Column>(20.0f);
  auto& panels = column.add<Flow>(24.0f, 16.0f);
  add_panels(panels);
  auto& parts = column.add<Flow>(32.0f, 16.0f);
  auto& bars = parts.add<Column>(8.0f);
  add_bars(bars);
  add_picker(parts);

  static const BattleHost HOST;
  auto& stack = add_box(parts, {400, 260});
  // The stack of orders is a child of the page and only points to the box, which gives it its
  // area. Board and panel are set before the orders arrive.
  auto& pending = page->add<PendingOrders>();
  pending.board = &HOST;
  pending.panel = &stack;
  pending.set_orders(pending_orders());
  pending.mark({3});

  auto& coins = add_box(parts, {260, 170});
  // Three moments of the same path, at its start, a fifth of the way and half way, stand still
  // beside each other.
  for (const float t : {0.0f, 0.2f, 0.5f}) {
    auto& coin = coins.add<PriorityCoin>();
    coin.set_screen_placed(false);
    coin.place({40, 130}, {400, 130}, t);
  }
  for (const char* kind : {"turn", "night"})
    page->after(0.1, [&banner = add_box(column, {0, 130}).add<MatchBanner>(), kind] {
      banner.announce(tr("battle.turn_n", 6), kind);
    });
  return page;
}

std::unique_ptr<Control> make_hud_mulligan_page() {
  auto page = make_page();
  auto& setup = add_screen<SetupScreen>(*page);
  setup.show_mulligan("Wren", cards({"Field Medic", "Lance Rider", "Rally Cry", "Oathbound Knight", "Overdrive Cell"}));
  // Sends the click of the second card by hand, so that it is shown as chosen for replacement.
  // This needs at least two cards, and that they are CardViews.
  page->after(0.1, [&setup] { static_cast<CardView*>(setup.cards()[1])->clicked_card(1); });
  return page;
}

std::unique_ptr<Control> make_hud_decks_page() {
  auto page = make_page();
  // A copy of the stored decks; the unfinished one is added to this copy and nothing here writes
  // it back.
  DeckData data = DeckStore::load_data();
  Deck draft;
  draft.name = "Half a deck";
  // Twelve copies of one card make a short deck, to show how the choice treats it beside the
  // stored ones.
  draft.cards.assign(12, "Rally Cry");
  data.decks.push_back(draft);
  add_screen<SetupScreen>(*page).show_deck_choice("Wren", SetupScreen::deck_options(data, CardDB::load_cards()));
  return page;
}

std::unique_ptr<Control> make_hud_piles_page() {
  auto page = make_page();
  PlayerState player = seat("default", 0);
  // Takes every fifth card, up to index 65, so the catalogue needs at least 66. Two cards fall to
  // each turn: i / 2 gives turns 1, 1, 2, 2 and so on up to 7.
  for (int i = 0; i < 14; ++i) player.played.push_back({.card = CardDB::load_cards()[i * 5], .turn = 1 + i / 2});
  player.deck = cards({"Field Medic", "Lance Rider", "Rally Cry"});
  player.graveyard = cards({"Field Medic"});
  add_screen<PileModal>(*page).open(true, player, PileModal::TAB_PLAYED);
  return page;
}

std::unique_ptr<Control> make_hud_result_page() {
  auto page = make_page();
  auto& question = add_screen<ResultOverlay>(*page);
  // Both answers carry an empty action, since there is no match here to give up or go on with.
  question.open(tr("battle.forfeit_match"), tr("battle.rival_wins_match_ends"), {tr("battle.forfeit"), {}},
                {tr("battle.keep_playing"), {}});
  question.advise_against_first();
  return page;
}

const AddPages HUD_PAGES{
    {"hud", "both players' panels in many states, with all that belongs to them", make_hud_page, 0.8},
    {"hud-mulligan", "the opening hand with a card to replace", make_hud_mulligan_page, 1},
    {"hud-decks", "the choice of a deck when two share the device", make_hud_decks_page, 1},
    {"hud-piles", "the cards that a player has played", make_hud_piles_page, 1},
    {"hud-result", "a question over the board", make_hud_result_page, 1},
};

}  // namespace
}  // namespace qm
