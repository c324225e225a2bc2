#include "server/contender.h"

#include "core/battle/board_layout.h"
#include "core/player/board_skins.h"
#include "core/player/deck_store.h"
#include "core/player/progression_data.h"
#include "net/protocol.h"

namespace qm {

HelloProblem Contender::check_version(const Json& hello) {
  if (get_int(hello, "v") != Protocol::VERSION) return {"version", "net.game_version_cannot_play_server"};
  if (!is_version_at_least(get_text(hello, "client"), Protocol::MIN_CLIENT_VERSION))
    return {"client_outdated", "net.game_out_date_update_game"};
  return {};
}

namespace {

// The deck's own rules ignore names that belong to no card.
HelloProblem deck_problem(const std::vector<std::string>& names, const Cards& deck) {
  const std::string problem = DeckStore::problem(names);
  if (problem == "small" || problem == "large") return {"bad_deck", "deck.active_deck_must_have_exactly"};
  if (!problem.empty() || deck.size() != names.size()) return {"bad_deck", "server.deck_not_valid"};
  return {};
}

}  // namespace

HelloProblem Contender::bring(const Json& hello) {
  mode = get_text(hello, "mode", Protocol::MODE_QUICK);
  code = get_text(hello, "code");
  board = get_text(hello, "board", BoardLayout::DEFAULT_ID);
  if (!BoardLayout::is_valid_id(board)) return {"bad_board", "server.unknown_board"};

  Json seat = {{"deck", hello["deck"]},
               {"equipment", get_record(hello, "equipment")},
               {"loadout", {{"character", get_text(hello, "character")}, {"reprisals", get_list(hello, "reprisals")}}}};
  if (get_text(hello, "character").empty()) seat["loadout"] = Characters::default_loadout().record();
  if (mode == Protocol::MODE_TUTORIAL) {
    seat = ProgressionData::tutorial_seat(seat);
    seat["loadout"] = Characters::default_loadout().record();
  }

  deck_names = seat["deck"].get<std::vector<std::string>>();
  const Cards deck = CardDB::deck_from_names(CardDB::load_cards(), deck_names);
  if (const HelloProblem problem = deck_problem(deck_names, deck)) return problem;
  if (!DeckStore::equipment_problem_for(deck_names, seat["equipment"]).empty())
    return {"bad_equipment", "net.deck_s_equipment_not_valid"};
  if (!Characters::loadout_problem(seat["loadout"]).empty()) return {"bad_loadout", "net.deck_s_character_not_valid"};

  equipment_names = seat["equipment"].get<Equipment>();
  side = {deck, DeckStore::equipment_modules(equipment_names), Characters::fixed_loadout(seat["loadout"])};
  cosmetics = Cosmetics::sanitize(get_record(hello, "cosmetics"));
  looks = CardLook::sanitize_shared(get_record(hello, "looks"));
  for (auto& [name, look] : looks) look.mastery = 0;  // only the account service knows it
  board_skin = BoardSkins::shared(get_text(hello, "board_skin", BoardSkins::NONE));
  return {};
}

}  // namespace qm
