#include "app/pages.h"

#include "app/account_pages.h"
#include "app/battle_pages.h"
#include "app/board_page.h"
#include "app/cards_grid_page.h"
#include "app/cards_page.h"
#include "app/ceremony_pages.h"
#include "app/collection_page.h"
#include "app/decks_page.h"
#include "app/detail_page.h"
#include "app/dialogs_page.h"
#include "app/essence_pages.h"
#include "app/face_page.h"
#include "app/gallery_page.h"
#include "app/hand_page.h"
#include "app/hud_page.h"
#include "app/menu_page.h"
#include "app/nav_page.h"
#include "app/online_pages.h"
#include "app/pack_pages.h"
#include "app/play_pages.h"
#include "app/progress_pages.h"
#include "app/spectacle_pages.h"
#include "app/stage_page.h"
#include "ui/menu/menu_layouts.h"

namespace qm {

const std::vector<Page>& pages() {
  static const std::vector<Page> PAGES = {
      {"menu", "the main menu of a player with an account; --look hub shows another of its looks", make_menu_page, 2},
      {"menu-stage", "its looks: a theatre", [] { return make_menu_look_page(MenuLayouts::STAGE); }, 3},
      {"menu-cards", "a hand of cards", [] { return make_menu_look_page(MenuLayouts::CARDS); }, 3},
      {"menu-showcase", "a museum", [] { return make_menu_look_page(MenuLayouts::SHOWCASE); }, 3},
      {"menu-table", "six-sided stones on a table", [] { return make_menu_look_page(MenuLayouts::TABLE); }, 3},
      {"menu-hub", "the whole deck before its gate", [] { return make_menu_look_page(MenuLayouts::HUB); }, 3},
      {"menu-modes", "the same with the tavern's list of modes open", make_menu_modes_page, 2},
      {"menu-offer", "the same as it greets a newcomer", make_menu_offer_page, 2},
      {"account-gate", "the screen before the menu, without a saved session", make_gate_page, 1.5},
      {"account-gate-tall", "the same, for pictures of tall windows", make_gate_page, 1.5},
      {"account-gate-offline", "the same when no service answers", make_gate_offline_page, 1.5},
      {"account", "the account of a guest", make_account_page, 1.5},
      {"account-tall", "the same, for pictures of tall windows", make_account_page, 1.5},
      {"account-visitor", "the same while nobody is signed in", make_account_visitor_page, 1.5},
      {"account-member", "that of a player with a password", make_account_member_page, 1.5},
      {"sign-out", "the question before a guest signs out", make_sign_out_page, 1.5},
      {"name-prompt", "a member is asked for a name", make_name_prompt_page, 1.5},
      {"guest-prompt", "a screen for members, as a guest sees it", make_guest_prompt_page, 1.5},
      {"battle", "a match: --ai LEVEL, --board ID, --deck ID, --hotseat, --turn-mode, --tutorial", make_battle_page, 2},
      {"battle-planning", "a match some turns in, with orders placed", make_battle_planning_page, 2},
      {"battle-combat", "the same turn as it is played back", make_battle_combat_page, 6},
      {"battle-result", "the last turn of that match, and its result", make_battle_result_page, 12},
      {"tutorial", "the coach explains the rival's lives", make_tutorial_page, 2},
      {"tutorial-lock", "he asks to lock in the orders", make_tutorial_lock_page, 2},
      {"tutorial-step", "a newcomer's first match, played up to --step ID of data/tutorial.json",
       make_tutorial_step_page, 12},
      {"play", "the choice of a match", make_play_page, 1},
      {"play-rival", "its page for the computer as an opponent", make_play_rival_page, 1},
      {"online", "the way to matches against other players", make_online_page, 1.5},
      {"online-search", "while another player is looked for", make_online_search_page, 1.5},
      {"online-room", "while a friend is waited for", make_online_room_page, 1.5},
      {"online-reconnecting", "an online match whose connection was lost", make_online_reconnecting_page, 2},
      {"online-rival-away", "an online match whose rival has lost the connection", make_online_rival_away_page, 2},
      {"play-online", "its page for matches against other players", make_play_online_page, 1},
      {"play-board", "its boards and their styles", make_play_board_page, 1},
      {"versus", "both players meet before a match", make_versus_page, 1.3},
      {"match-objectives", "the goals of a match before its first turn", make_objectives_page, 2},
      {"victory", "the result of a match that was won", make_victory_page, 2.6},
      {"defeat", "the result of one that was lost", make_defeat_page, 2.6},
      {"spectacle", "every event, moment, spell effect, keyword look and finish at a press", make_spectacle_page, 2},
      {"spell", "a spell as it strikes; --card NAME, --after SECONDS", make_spell_page, 2.63},
      {"install", "a module on its way to its unit", make_install_page, 2.1},
      {"order", "a revealed order beside the board, as its module flies to it", make_order_page, 2.55},
      {"reprisal", "a player loses a life, and its card answers", make_reprisal_page, 2.6},
      {"takeover", "a great card comes into play", make_takeover_page, 1.82},
      {"cinematic", "the greatest of them take the screen for their own", make_cinematic_page, 2.4},
      {"match-settings", "the options within a match", make_match_settings_page, 2},
      {"match-glossary", "the glossary over a match", make_match_glossary_page, 2},
      {"history", "all turns before this one, the lines of the last one open", make_history_page, 2},
      {"match-cursor", "a card that is carried by keys or gamepad", make_match_cursor_page, 2},
      {"evolve", "a unit that can evolve in two ways, paid with essence", make_evolve_page, 2},
      {"evolve-paying", "the same with a point still to be chosen", make_evolve_paying_page, 2},
      {"evolve-board", "a colour of essence is chosen: units that can grow with it are lit", make_evolve_board_page, 2},
      {"evolve-card", "how to pay for a card of the hand", make_pay_card_page, 2},
      {"evolve-colors", "essence that still needs its colours", make_assign_page, 2},
      {"board", "a board with every state that a slot can show, and its effects", make_board_page, 1},
      {"cards", "card widgets, tooltips, modules, portraits and marks", make_cards_page, 1.5},
      {"cards-term", "the same with an explanation open", make_cards_term_page, 1.5},
      {"cards-grid", "all cards in a grid with a search field, as collection and deck editor list them",
       make_cards_grid_page, 4},
      {"hand", "both hands at rest and raised, the drop zones, arrows and ribbons", make_hand_page, 1},
      {"hud", "both players' panels in many states, with all that belongs to them", make_hud_page, 0.8},
      {"hud-mulligan", "the opening hand with a card to replace", make_hud_mulligan_page, 1},
      {"hud-decks", "the choice of a deck when two share the device", make_hud_decks_page, 1},
      {"hud-piles", "the cards that a player has played", make_hud_piles_page, 1},
      {"hud-result", "a question over the board", make_hud_result_page, 1},
      {"deck-editor", "a deck on its way to 25 cards", make_deck_editor_page, 3},
      {"deck-editor-tall", "the same, for pictures of tall windows", make_deck_editor_page, 3},
      {"deck-list", "all decks of a player", make_deck_list_page, 3},
      {"collection", "everything there is to collect, as a player with an account sees it", make_collection_page, 4},
      {"collection-card", "a card that is missing, in large", make_collection_card_page, 3},
      {"looks", "the looks of a card, a locked one tried on", make_looks_page, 3},
      {"glossary", "every word of the game, by section", make_glossary_page, 3},
      {"loadout", "the choice of a deck's character and reprisals", make_loadout_page, 3},
      {"card-detail", "a card of a deck in large: --card NAME", make_card_detail_page, 1.5},
      {"detail-equip", "the modules that it can wear", make_card_detail_equip_page, 1.5},
      {"detail-equipment", "the units that can wear a module", make_card_detail_equipment_page, 1.5},
      {"detail-spell", "the same of a spell", make_card_detail_spell_page, 1.5},
      {"detail-module", "the same of a module", make_card_detail_module_page, 1.5},
      {"detail-character", "the same of a character", make_card_detail_character_page, 1.5},
      {"detail-unit", "the same of a unit in a match", make_card_detail_unit_page, 1.5},
      {"filters", "the drawer that narrows a list of cards", make_filters_page, 1},
      {"expedition", "an expedition after its third win, with three cards to choose from", make_expedition_page, 2},
      {"expedition-start", "the choice of its first deck", make_expedition_start_page, 2},
      {"expedition-fight", "its next fight", make_expedition_fight_page, 2},
      {"expedition-end", "its end", make_expedition_end_page, 2},
      {"daily", "the challenge of a day, with a streak to keep", make_daily_page, 2},
      {"conquest", "the campaign's map after five wins", make_conquest_page, 2},
      {"missions", "missions to claim, and the season pass", make_missions_page, 2},
      {"profile", "settings, name and wardrobe", make_profile_page, 2},
      {"ranked", "a ranked season and its best players", make_ranked_page, 2},
      {"rank-change", "what ranked matches can change", make_rank_change_page, 2},
      {"shop", "packs for gold", make_shop_page, 1.5},
      {"pack-sealed", "a pack that waits to be torn", make_pack_sealed_page, 1.2},
      {"pack-tear", "a pack that is half torn", make_pack_tear_page, 1},
      {"pack-burst", "its cards fly out", make_pack_burst_page, 1.15},
      {"pack-pile", "they wait to be turned over", make_pack_pile_page, 3},
      {"pack-reveal", "the last of them is a legendary", make_pack_reveal_page, 11},
      {"pack-summary", "all of them side by side", make_pack_summary_page, 1.5},
      {"reward-reveal", "a card won in a match", make_reward_reveal_page, 1.5},
      {"victory-rewards", "the result of a match and what it has earned", make_victory_rewards_page, 5},
      {"stage", "every container, widget, style, shader and animation of the stage", make_stage_page},
      {"space", "things in space: every shape, surface, light, model and particle", make_space_page, 1.5},
      {"faces", "card faces at rest, leaning, turned, in every finish, under every keyword effect, on a table",
       make_face_page},
      {"gallery", "buttons, frames, fields, badges and titles as the game wears them", make_gallery_page, 1.5},
      {"dialogs", "a dialog with the settings of each that the game has; --dialog NAME opens one", make_dialogs_page,
       1},
      {"nav", "two screens and a modal, to try with mouse, keys and gamepad", make_nav_page},
      {"nav-modal", "the same with the modal open", make_nav_modal_page},
      {"nav-change", "the same on the way from one screen to the other", make_nav_change_page, 0.2},
  };
  return PAGES;
}

const Page* page_named(std::string_view name) {
  for (const Page& page : pages())
    if (page.name == name) return &page;
  return nullptr;
}

}  // namespace qm
