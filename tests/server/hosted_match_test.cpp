#include "server/hosted_match.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <set>

#include "core/battle/match_maker.h"
#include "core/battle/seat_view.h"
#include "core/player/progression_data.h"
#include "server/rivals.h"
#include "support/fixture.h"

namespace qm {
namespace {

// A match without a network: every frame goes to the client of its seat, and is searched for cards that it must not
// name.
class Table {
 public:
  explicit Table(uint64_t seed) : rng(seed), match("match", {_player(0, seed), _player(1, seed)}, _send()) {
    for (int seat : {0, 1})  // rules may name a card that the rival happens to hold
      for (CardRef card : match.player(seat).side.deck)
        for (const std::string& name : match.player(1 - seat).deck_names)
          if (write_json(*card->raw).find('"' + name + '"') != std::string::npos) _seen[seat].insert(name);
    match.begin();
  }

  void play(int most_turns = 60) {
    for (int seat : {0, 1}) ask(seat, Protocol::mulligan({seat}));
    for (int turn = 0; turn < most_turns && !match.is_over(); ++turn) {
      for (int seat : {0, 1}) _plan(seat);
      ASSERT_TRUE(match.has_work());
      const int resolved = match.state.turn;
      match.work();
      _compare();
      for (int seat : {0, 1}) ask(seat, Protocol::ready(resolved));
      for (int seat : {0, 1}) ask(seat, Protocol::played(resolved));
    }
  }
  void ask(int seat, const Json& request) { match.take(seat, Protocol::decode_request(Protocol::encode(request))); }

  Rng rng;
  RemoteSession clients[2];
  std::string leak;  // the first one
  size_t longest = 0;
  HostedMatch match;

 private:
  static Contender _player(int seat, uint64_t seed) {
    Contender player;
    player.account.id = player.token = std::to_string(seat);
    player.guest = seat + 1;
    player.board = BoardLayout::preset_ids()[seed % 7];
    player.deck_names = rival_deck(seat, seed);
    for (const std::string& name : player.deck_names) player.looks[name].mastery = 1;
    player.side = {CardDB::deck_from_names(CardDB::load_cards(), player.deck_names), {}, Characters::default_loadout()};
    return player;
  }
  HostedMatch::Send _send() {
    return [this](Door::Guest guest, const std::string& text) { _take(static_cast<int>(guest) - 1, text); };
  }

  void _take(int seat, const std::string& text) {
    if (match.state.turn <= 12) longest = std::max(longest, text.size());  // later ones name every card of two decks
    _note_seen(seat);
    clients[seat].take_text(text);
    std::string told = text;
    for (const RemoteSession::Update& update : clients[seat].drain())
      for (const Event& event : update.events) {
        told += event.text;
        if (event.kind == EventKind::order_reveal)
          _seen[seat].insert(event.card->name);  // also when it then finds no place
      }
    for (const std::string& name : match.player(1 - seat).deck_names)
      if (const size_t at = told.find(name + '"'); at != std::string::npos && !_seen[seat].count(name) && leak.empty())
        leak = told.substr(std::max<size_t>(at, 200) - 200, 300);
  }
  // Notes the cards that a seat sees now: it knows them from then on.
  void _note_seen(int viewer) {
    const auto note = [&](CardRef card) {
      if (card) _seen[viewer].insert(card->name);
    };
    const PlayerState &own = match.state.players[viewer], &rival = match.state.players[1 - viewer];
    for (const Cards* zone : {&own.hand, &own.deck, &own.graveyard, &rival.graveyard})
      for (CardRef card : *zone) note(card);
    for (const PlayerState* player : {&own, &rival}) {
      for (const Played& played : player->played) note(played.card);
      for (const Unit& unit : player->field)
        if (unit) note(unit->def), note(unit->module);
    }
    for (CardRef card : match.state.reserve) note(card);
  }

  void _plan(int seat) {
    for (int orders = rng.range(0, 4); orders > 0; --orders) {
      const std::vector<Wish> allowed = wishes(clients[seat], seat, rng);
      if (allowed.empty()) break;
      const size_t before = match.state.players[seat].orders.size();
      ask(seat, Protocol::order(allowed[0].hand_index, allowed[0].slot, allowed[0].side));
      EXPECT_EQ(match.state.players[seat].orders.size(), before + 1);  // client and server judge alike
    }
    ask(seat, Protocol::lock());
  }
  // The client's copy of the match must equal the server's view for that seat.
  void _compare() {
    for (int seat : {0, 1}) {
      const Json there = SeatView::view_for(match.state, seat), here = SeatView::view_for(*clients[seat].state, seat);
      for (const auto& [member, value] : here.items())
        EXPECT_TRUE(same_json(value, there[member])) << member << "\n" << value << "\n" << there[member];
    }
  }

  std::set<std::string> _seen[2];
};

struct HostedMatchTest : Fixture {
  HostedMatchTest() { I18n::use_language("en"); }
};

TEST_F(HostedMatchTest, MirrorsFollowTheMatchAndNoFrameNamesAHiddenCard) {
  const char* wanted = std::getenv("QUILLMARK_TEST_MATCHES");
  const int matches = wanted ? std::atoi(wanted) : 8;
  int finished = 0, heavy = 0;
  for (int seed = 0; seed < matches && !HasFailure(); ++seed) {
    Table table(static_cast<uint64_t>(seed));
    table.play();
    EXPECT_EQ(table.leak, "") << "match " << seed;
    finished += table.match.is_over() && table.clients[0].ended && table.clients[1].ended;
    heavy += table.longest >= 130'000;
  }
  EXPECT_GE(finished * 10, matches * 8);  // some last beyond 60 turns
  EXPECT_LE(heavy * 4, matches);  // every match is dealt anew: now and then one has a turn beyond the usual busy ones
}

TEST_F(HostedMatchTest, ClocksLockSeatsAndEndPlaybacks) {
  Table table(3);
  const auto pass = [&](double seconds) {
    advance(seconds, 1);
    table.match.tick();
  };
  pass(59);
  EXPECT_EQ(table.clients[0].phase, "mulligan");
  pass(1);
  EXPECT_EQ(table.clients[0].phase, "planning");
  pass(90);
  ASSERT_TRUE(table.match.has_work());
  table.match.work();
  EXPECT_EQ(table.clients[1].phase, "playback");
  table.ask(0, Protocol::order(0, 0));
  EXPECT_EQ(table.clients[0].errors.back().code, "phase");
  table.ask(1, Protocol::ready(1));
  pass(HostedMatch::READY_SECONDS);
  EXPECT_EQ(table.clients[1].play_turn, 1) << "nobody waits for one who is never ready";
  EXPECT_EQ(table.clients[1].phase, "playback") << "and whoever is sees the turn to its end";
  pass(HostedMatch::playback_seconds(60));
  EXPECT_EQ(table.clients[1].phase, "planning");

  table.match.lose(0);
  EXPECT_EQ(table.clients[1].rival_state, "disconnected");
  table.match.lose(1);
  for (int seat : {0, 1}) table.match.take_back(seat, {.guest = seat + 1}, true);
  EXPECT_EQ(table.clients[1].rival_state, "connected") << "the rival came back while this line was down too";
  table.match.lose(0);
  pass(60);
  EXPECT_TRUE(table.match.is_over());
  EXPECT_EQ(table.match.state.winner, 1);
  EXPECT_EQ(table.match.result()["gaveUp"], 0);
  table.match.take_back(0, {.guest = 1}, true);
  EXPECT_TRUE(table.clients[0].ended);
}

TEST_F(HostedMatchTest, TheLastTurnEndsWithTheFirstPlayerWhoIsDoneWithIt) {
  for (const std::string way : {"watched", "left", "returned"}) {
    SCOPED_TRACE(way);
    Table table(3);
    HostedMatch& match = table.match;
    for (int seat : {0, 1}) table.ask(seat, Protocol::mulligan({}));
    PlayerState& loser = match.state.players[1];
    loser.life_index = static_cast<int>(loser.life_hp.size()) - 1;
    loser.life_hp[loser.life_index] = 1;
    match.state.players[0].field[0] = BattleUnit::make(unit_card("Victor", 9, 9), 0, 0, match.state.layout);
    for (int seat : {0, 1}) table.ask(seat, Protocol::lock());
    match.work();
    for (int seat : {0, 1}) table.ask(seat, Protocol::ready(1));
    ASSERT_TRUE(match.state.is_over() && !match.is_over());
    if (way == "watched") table.ask(0, Protocol::played(1));
    if (way == "left") table.ask(0, Protocol::forfeit());
    if (way == "returned") match.lose(0), match.take_back(0, {.guest = 1}, false);
    EXPECT_TRUE(match.is_over());
    EXPECT_EQ(match.result()["winner"], 0);
  }
}

TEST_F(HostedMatchTest, NoClockHurriesANewcomer) {
  Contender newcomer;
  newcomer.mode = Protocol::MODE_TUTORIAL;
  newcomer.side.deck = CardDB::deck_from_names(CardDB::load_cards(), ProgressionData::tutorial_deck_names());
  const auto match = HostedMatch::against_computer("first", newcomer, [](Door::Guest, const std::string&) {});
  match->begin();
  match->take(0, Protocol::decode_request(Protocol::encode(Protocol::mulligan({}))));
  advance(20 * 60, 1);
  match->tick();
  EXPECT_FALSE(match->has_work());
  match->take(0, Protocol::decode_request(Protocol::encode(Protocol::lock())));
  EXPECT_TRUE(match->has_work());
}

TEST_F(HostedMatchTest, TheComputerPlansInPartsWhileNoClockRuns) {
  Contender player;
  player.mode = Protocol::MODE_PVE;
  player.code = ProgressionData::challenges().back();
  player.side.deck = CardDB::deck_from_names(CardDB::load_cards(), rival_deck(0, 1));
  player.guest = 1;
  std::string heard;
  const auto match =
      HostedMatch::against_computer("last", player, [&](Door::Guest, std::string text) { heard = std::move(text); });
  match->begin();
  match->take(0, Protocol::decode_request(Protocol::encode(Protocol::mulligan({}))));
  match->state.players[1].hand = {unit_card("Recruit", 3, 3)};  // it may keep a hand of spells for later
  match->take(0, Protocol::decode_request(Protocol::encode(Protocol::lock())));
  EXPECT_NE(heard.find(R"("locked":true)"), std::string::npos) << "the player's answer waits for no plan";
  int parts = 0;
  size_t orders = 0;
  for (; match->has_work() && parts < 10; ++parts) {
    advance(HostedMatch::PLANNING_SECONDS, 10);  // so many others may be served first
    match->tick();
    match->work();
    orders = std::max(orders, match->state.players[1].orders.size());
  }
  EXPECT_EQ(parts, 3);  // a search is prepared, ends with orders, and the turn is resolved
  EXPECT_GT(orders, 0u);
  EXPECT_EQ(match->state.turn, 2);
}

TEST_F(HostedMatchTest, StatisticsCountWhatCardsDid) {
  CardStats stats;
  const CardRef card = CardDB::load_cards()[0];
  const auto hit = [](EventKind kind, int amount) {
    return Event(kind, "").with("amount", amount).with("src_card", "A").with("dst_card", "B").with("to_player", 1);
  };
  Event death(EventKind::death, "", 0);
  stats.feed({Event(EventKind::deploy, "", 0).with_card(card),
              Event(EventKind::spell, "", 1).with_card(card).with("from_player", 0),
              hit(EventKind::hit, 3).with("from_player", 0), hit(EventKind::hit, 0).with("from_player", 0),
              hit(EventKind::spell_hit, 2), hit(EventKind::base_hit, 4).with("src_player", 0),
              Event(EventKind::reflect, "").with("amount", 2).with("from_player", 0),
              Event(EventKind::death, "", 1).with("killer_player", 0).with("killer_card", "A"),
              Event(EventKind::death, "", 0).with("killer_player", 0).with("killer_card", "A"), death,
              Event(EventKind::reprisal, "", 0)});
  EXPECT_EQ(stats.of(0), (CardStats::Totals{{"card:" + card->name, {{"played", 2}}},
                                            {"card:A", {{"damage_units", 3}, {"damage_base", 4}, {"kills", 1}}}}));
  EXPECT_EQ(stats.of(1), (CardStats::Totals{{"card:B", {{"damage_taken", 5}}}}));
  EXPECT_EQ(stats.base_damage[0], 4);
  EXPECT_EQ(stats.unit_damage[0], 5);
  EXPECT_TRUE(stats.of(2).empty());
}

TEST_F(HostedMatchTest, UnitsDefeatedAsATurnStartsCountToo) {
  Table table(3);
  for (int seat : {0, 1}) table.ask(seat, Protocol::mulligan({}));
  BattleState& state = table.match.state;
  state.lane_effects[0] = LaneEffect::none;  // a crypt would raise the fallen unit
  const auto put = [&](int seat, CardRef card) {
    state.players[seat].field[0] = BattleUnit::make(card, seat, 0, state.layout);
  };
  put(0, unit_card("Dawn", 0, 5, {composed("on_turn_start", {part("damage", "opposing_unit", 9)})}));
  put(1, unit_card("Sleeper", 0, 5));
  for (int seat : {0, 1}) table.ask(seat, Protocol::lock());
  table.match.work();
  ASSERT_EQ(state.players[1].field[0], nullptr);
  EXPECT_EQ(table.match.result()["seats"][0]["unitsDefeated"], 1);
}

}  // namespace
}  // namespace qm
