#include "net/tutorial_match.h"

#include "base/text.h"
#include "core/i18n.h"
#include "core/player/match_config.h"
#include "core/player/progression_data.h"
#include "net/local_session.h"
#include "net/next_match.h"
#include "net/protocol.h"

namespace qm {

namespace {

Cards own_deck() { return CardDB::deck_from_names(CardDB::load_cards(), ProgressionData::tutorial_deck_names()); }

}  // namespace

std::shared_ptr<LocalSession> TutorialMatch::make_local_session(int64_t seed) {
  const auto rival = ProgressionData::opponent(Protocol::MODE_TUTORIAL, "");
  const Loadout usual = Characters::default_loadout();
  PreparedMatch match;
  match.board = MatchConfig::saved_board();
  match.deck = own_deck();
  match.loadout = usual;
  match.rival_deck = rival ? CardDB::deck_from_names(CardDB::load_cards(), rival->names) : Cards();
  match.rival_loadout = rival ? rival->loadout.value_or(usual) : usual;
  match.rival_level = rival ? rival->level : "novice";
  match.seed = seed;
  match.objectives = true;  // one step explains them
  return LocalSession::prepared(match);
}

std::string TutorialMatch::rival_name() { return fill("%s (%s)", {tr("intro.ai"), tr("ai.level_easy")}); }

void TutorialMatch::prepare_local() {
  NextMatch::set({.kind = NextMatch::Kind::tutorial,
                  .session = make_local_session(ProgressionData::tutorial_seed()),
                  .names = {"", rival_name()},
                  .deck = own_deck()});
}

}  // namespace qm
