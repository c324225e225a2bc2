/*
 * Leads a match to its first planning as a chain of coroutines that wait for the players' answers.
 * begin() picks one of three ways: an online match goes to its own part, a session brought along
 * is played as it is, and otherwise a local one is created. The two local ways share the opening
 * hands and the objectives, which a sandbox skips. With two on one device, _device_owner tells
 * when it must be passed on.
 */
#include "ui/battle/match_setup.h"

#include "core/i18n.h"
#include "core/player/deck_store.h"
#include "core/player/match_config.h"
#include "net/local_session.h"
#include "ui/battle/battle_extras.h"
#include "ui/battle/battle_log.h"
#include "ui/battle/battle_view.h"
#include "ui/battle/card_flights.h"
#include "ui/battle/result_overlay.h"
#include "ui/battle/state_drawing.h"
#include "ui/battle/status_drawing.h"
#include "ui/battle/turn_flow.h"
#include "ui/cards/card_shape.h"
#include "ui/cards/card_skins.h"
#include "ui/hud/setup_screen.h"
#include "ui/toolkit/screen_header.h"
#include "ui/toolkit/screen_nav.h"

namespace qm {

// Which match it is

std::string MatchSetup::mode() const {
  return _battle.online ? _battle.extras().online->mode() : std::string(_battle.match.mode());
}

Task<> MatchSetup::begin() {
  _battle.session = _battle.match.session;
  if (_battle.online) {
    if (!_battle.extras().online->start()) _battle.screen.go(ScreenNav::MAIN_MENU);
    co_return;
  }
  Task<> match = _battle.session ? _prepared_match() : _new_match();
  co_await match;
}

void MatchSetup::set_deck_shapes(const Cards& own, const Cards* rival) {
  // Side 1 may be copied from side 0, so side 0 must be set first.
  CardShape::reset();
  CardShape::set_deck(0, own);
  if (rival)
    CardShape::set_deck(1, *rival);
  else
    CardShape::copy_side(1, 0);
}

// Starts once the opening hand is visible, so that its cards load first.
Task<> MatchSetup::warm_art() {
  while (_battle.extras().intro->is_open()) co_await next_frame();
  // A copy, because the list grows below and the hand in the state must stay as it is.
  Cards cards = _battle.state()->players[_battle.local].hand;
  const Cards goals = _battle.extras().objectives->pictured();
  cards.insert(cards.end(), goals.begin(), goals.end());
  const Cards& rival = _battle.state()->players[1 - _battle.local].hand;
  cards.insert(cards.end(), rival.begin(), rival.end());
  for (const PlayerState& seat : _battle.state()->players)
    cards.insert(cards.end(), seat.deck.rbegin(), seat.deck.rend());
  CardSkins::warm_art(_battle.screen, cards);
}

Task<> MatchSetup::_new_match() {
  auto session = std::make_shared<LocalSession>(_battle.layout->id);
  session->turn_mode = _battle.match.turn_mode;
  const MatchDeck deck = DeckStore::match_deck();
  const MatchSession::Side own{deck.cards, deck.equipment, deck.loadout};
  // The rival starts with the same cards but no equipment. Against the computer, deck and loadout
  // are replaced below; two people choose theirs in _choose_decks(), unless quick_start keeps this
  // pair.
  MatchSession::Side rival{deck.cards, {}, deck.loadout};
  std::string rival_name;
  if (_battle.vs_ai) {
    const auto seed = static_cast<int64_t>(Rng::random().next());
    const std::string& level = _battle.match.rival_level;
    const ComputerOpponent setup = level.empty()
                                       ? MatchConfig::ai_setup(seed)
                                       : MatchConfig::choose_opponent(level, MatchConfig::saved_ai_personality(), seed);
    session->ai = AIPlayer::for_level(setup.level, setup.seed, setup.personality, setup.budget_ms);
    rival.deck = CardDB::deck_from_names(CardDB::load_cards(), setup.deck);
    rival.loadout = setup.loadout;
  }
  set_deck_shapes(own.deck, &rival.deck);
  // Set before show_intro(), which reads the cosmetics from it.
  _battle.session = session;
  Events opening = session->start_match(own, rival, _battle.vs_ai);
  show_intro();
  if (_battle.vs_ai && deck.fallback)
    _battle.log().log(
        Event(EventKind::invalid, tr("battle.active_deck_s_not_valid", DeckStore::display_name(deck.name))));
  if (!_battle.vs_ai && !MatchConfig::quick_start) {
    // Starts the session a second time, now with the decks chosen.
    Task<Events> choice = _choose_decks();
    const Events started = co_await choice;
    opening.insert(opening.end(), started.begin(), started.end());
  }
  // Runs beside the rest instead of being awaited, since it waits until the intro has closed. It
  // reads hands and decks from the state, so the decks must be final by now.
  _battle.screen.start(warm_art());
  _battle.status().refresh_lane_headers();
  _battle.log().log_all(opening);
  if (!MatchConfig::quick_start) {
    Task<> choice = _mulligans();
    co_await choice;
  }
  Task<> objectives = _battle.extras().intro->play_objectives();
  co_await objectives;
  // The computer needs no hand-over. Two people begin with the active seat in turn mode, else with
  // seat 0.
  if (_battle.vs_ai)
    _start_planning();
  else
    show_handoff(_battle.turn_mode() ? _battle.state()->active : 0);
}

Task<> MatchSetup::_prepared_match() {
  const NextMatch& match = _battle.match;
  set_deck_shapes(match.deck.empty() ? DeckStore::match_deck().cards : match.deck);
  _battle.screen.start(warm_art());
  _battle.status().refresh_lane_headers();
  _battle.log().log_all(_battle.session->flush_events());
  if (match.kind != NextMatch::Kind::sandbox) {
    show_intro();
    // Attached before _mulligans(), so that it is in place when mulligan_shown is emitted.
    if (match.kind == NextMatch::Kind::tutorial) _battle.extras().tutorial->attach();
    if (!MatchConfig::quick_start) {
      Task<> choice = _mulligans();
      co_await choice;
    }
    Task<> objectives = _battle.extras().intro->play_objectives();
    co_await objectives;
  }
  _start_planning();
}

void MatchSetup::show_intro() {
  if (!BattleView::intro_enabled()) return;
  std::array<IntroSide, 2> sides;
  // Later steps overwrite earlier names: first a numbered default, then the online or computer
  // names, at last those that the match gives.
  for (int seat = 0; seat < 2; ++seat) {
    sides[seat].worn = _battle.session->cosmetic(seat);
    sides[seat].name = tr("battle.player_n", seat + 1);
  }
  // account_name can be unset; the name is then empty.
  const std::string account = ScreenHeader::account_name ? Cosmetics::sanitize_name(ScreenHeader::account_name()) : "";
  if (_battle.online) {
    for (int seat = 0; seat < 2; ++seat) {
      const std::string& told = _battle.session->names[seat];
      sides[seat].name = !told.empty() ? told : seat == _battle.local ? account : _battle.side_name(seat);
    }
  }
  if (_battle.vs_ai) {
    sides[0].name = account;
    sides[1].name = fill("%s (%s)", {tr("intro.ai"), tr("ai.level_" + MatchConfig::saved_ai_difficulty())});
  }
  for (int seat = 0; seat < 2; ++seat)
    if (const std::string& given = _battle.match.names[seat]; !given.empty()) sides[seat].name = given;
  _battle.extras().intro->play(sides, _battle.layout->id);
}

// Two on one device

Task<> MatchSetup::_hand_device_to(int seat) {
  // At -1 nobody has held the device yet, so the first player sees no gate. Two people who choose
  // decks and then opening hands go through seats 0, 1, 0, 1: the first step is free, and each of
  // the three changes asks for the device.
  const int owner = std::exchange(_device_owner, seat);
  if (_battle.vs_ai || owner == seat || owner < 0) co_return;
  SetupScreen& gate = *_battle.ui.setup_screen;
  gate.show_gate(tr("battle.pass_device_s", _battle.side_name(seat)));
  auto taken = next_of(gate.confirmed);
  co_await taken;
}

Task<Events> MatchSetup::_choose_decks() {
  std::array<MatchSession::Side, 2> sides;
  for (int seat = 0; seat < 2; ++seat) {
    Task<> hand_over = _hand_device_to(seat);
    co_await hand_over;
    SetupScreen& choice = *_battle.ui.setup_screen;
    choice.show_deck_choice(_battle.side_name(seat),
                            SetupScreen::deck_options(DeckStore::load_data(), CardDB::load_cards()));
    auto chosen = next_of(choice.deck_chosen);
    const auto answer = co_await chosen;
    const std::vector<std::string>& names = std::get<0>(answer);
    sides[seat].deck = CardDB::deck_from_names(CardDB::load_cards(), names);
    sides[seat].equipment =
        DeckStore::equipment_modules(DeckStore::clean_equipment(names, Json(choice.chosen_equipment)));
    sides[seat].loadout = choice.chosen_loadout;
  }
  co_return _battle.session->start_match(sides[0], sides[1], false);
}

void MatchSetup::show_handoff(int seat) {
  _battle.flow().plan();
  _battle.flights().clear_draws();
  // From here on the screen belongs to the other seat; HandDrawing, for one, asks the rules for
  // _battle.local.
  _battle.local = seat;
  _device_owner = seat;
  _battle.status().show_toast("");
  _handed_over.begin();
  _battle.ui.result->open(tr("battle.player_n_s_turn_program", seat + 1),
                          tr("battle.pass_device_player_n_orders", seat + 1),
                          {tr("battle.i_m_player_n_show", seat + 1),
                           [this] {
                             if (_handed_over.keeps_on()) return;
                             _battle.ui.result->hide();
                             _battle.drawing().refresh();
                           }},
                          {}, true);
  // The seat has changed, so the screen is redrawn at once with the overlay open, and again when
  // its button closes it.
  _battle.drawing().refresh();
}

// Opening hands

Task<> MatchSetup::_mulligans() {
  for (int seat = 0; seat < 2; ++seat) {
    // Seat 1 is the computer here: it exchanges cards without a screen, and the loop ends.
    if (_battle.vs_ai && seat == 1) {
      _battle.session->mulligan_opponent();
      break;
    }
    Task<> hand_over = _hand_device_to(seat);
    co_await hand_over;
    SetupScreen& choice = *_battle.ui.setup_screen;
    const BattleState& match = *_battle.state();
    choice.pace = _battle.pace();
    choice.show_mulligan(_battle.vs_ai ? "" : _battle.side_name(seat), match.players[seat].hand,
                         match.equipment[seat].map());
    _battle.screen.mulligan_shown.emit();
    auto confirmed = next_of(choice.confirmed);
    const auto answer = co_await confirmed;
    // Refers into answer, which lives until this round ends; play_draw() still needs the count.
    const std::vector<int>& replaced = std::get<0>(answer);
    _battle.session->mulligan(seat, replaced);
    _battle.screen.mulligan_done.emit();
    // Two people get no redraw between their choices, just the one after the loop.
    if (!_battle.vs_ai) continue;
    _battle.drawing().refresh();
    _battle.flights().play_draw(true, static_cast<int>(replaced.size()));
  }
  _battle.drawing().refresh();
}

void MatchSetup::_start_planning() {
  _battle.flow().plan();
  _battle.drawing().refresh();
  _battle.status().end_hint();
}

}  // namespace qm
