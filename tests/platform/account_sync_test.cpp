// The player's things on several devices.
#include "platform/account_sync.h"
#include "core/player/board_skins.h"
#include "core/player/card_look.h"
#include "core/player/card_news.h"
#include "core/player/cosmetics.h"
#include "core/player/deck_store.h"
#include "core/player/economy.h"
#include "core/player/expedition.h"
#include "core/player/match_config.h"
#include "platform/auth_service.h"
#include "support/fixture.h"
#include "test_service.h"

namespace qm {
namespace {

using Names = std::vector<std::string>;

class AccountSyncTest : public Fixture {
 protected:
  AccountSyncTest() : _home(user_path()) {
    for (const char* id : {"ann", "bob"}) service.add(id);
  }

  // The program starts anew on another device, or on the same one.
  void start_on(int device) {
    AuthService::reset();
    CardLook::reset_for_tests();
    set_user_folder(_home);
    CardNews::snapshot();  // forgets the other device's
    set_user_folder(_home + "/device" + std::to_string(device));
    AccountSync::start();
  }
  void run(Task<> task, double most = 20) {
    scope.start(std::move(task));
    for (double waited = 0; !scope.idle() && waited < most; waited += 0.05) advance(0.05, 0.05);
    EXPECT_TRUE(scope.idle());
  }
  // As the gate does it: the saved session, else a new one; then the profile, which begins a sync.
  void sign_in(const std::string& id, bool begin_sync = true) {
    run([](std::string id, bool begin_sync) -> Task<> {
      const auto client = AuthService::client();
      if (id != "guest") co_await client->restore_session();
      if (client->account_id() != id) {
        if (client->is_signed_in()) co_await client->logout();
        if (id == "guest")
          co_await client->guest();
        else
          co_await client->password_login(id, "password of " + id);
      }
      if (begin_sync) co_await AuthService::refresh_profile();
    }(id, begin_sync));
  }
  std::string sync(const std::string& kind) {
    std::string outcome;
    run([](std::string kind, std::string& outcome) -> Task<> { outcome = co_await AccountSync::sync(kind); }(kind,
                                                                                                             outcome));
    return outcome;
  }
  void settle() {
    for (const char* kind : {"decks", "looks", "board", "seen"}) sync(kind);
  }

  static void put_deck(const std::string& name, const Names& cards) {
    DeckData data = DeckStore::load_data();
    if (!data.find(name)) data.decks.insert(data.decks.begin(), Deck{name, {}, {}, Characters::default_loadout(), ""});
    data.find(name)->cards = cards;
    DeckStore::save_data(data);
  }
  static Names deck(const std::string& name) {
    const DeckData data = DeckStore::load_data();
    return data.find(name) ? data.find(name)->cards : Names{};
  }

  TestService service;
  TaskScope scope;
  std::string _home;  // of all devices
};

TEST_F(AccountSyncTest, DecksFollowThePlayer) {
  start_on(1);
  EXPECT_EQ(sync("decks"), "offline");
  sign_in("ann");
  advance(1);
  EXPECT_EQ(service.count("PUT /player/data/decks"), 0);  // an untouched device has nothing to tell

  put_deck("Mine", {"Flare"});
  advance(1);
  CardLook::assign("Flare", "gold");
  advance(1.9);
  EXPECT_EQ(service.count("PUT /player/data/decks"), 0);
  advance(0.3);
  EXPECT_EQ(service.asked.back(), "PUT /player/data/looks");
  EXPECT_EQ(service.count("PUT /player/data/decks"), 1);

  start_on(2);
  sign_in("ann");
  advance(5);
  EXPECT_EQ(deck("Mine"), Names{"Flare"});
  EXPECT_EQ(CardLook::variant_of("Flare"), "gold");
  EXPECT_EQ(service.count("PUT /player/data/decks"), 1);  // what came from the account does not go back
  EXPECT_EQ(sync("decks"), "unchanged");
}

TEST_F(AccountSyncTest, OnlyWhatChangedHereIsLaidOverANewerValue) {
  start_on(1);
  sign_in("ann");
  for (const char* name : {"A", "B", "C"}) put_deck(name, {"old"});
  settle();
  start_on(2);
  sign_in("ann");
  settle();
  put_deck("A", {"from two"});
  put_deck("B", {"from two"});
  settle();
  start_on(1);
  put_deck("B", {"from one"});
  sign_in("ann", false);
  run([]() -> Task<> { co_await AuthService::refresh_profile(); }());
  settle();
  EXPECT_EQ(deck("A"), Names{"from two"});
  EXPECT_EQ(deck("B"), Names{"from one"});
  EXPECT_TRUE(same_json(service.accounts["ann"].data["decks"].value, AccountSync::snapshot("decks")));
}

TEST_F(AccountSyncTest, WhatArrivedWithoutAnAnswerIsNoNewChange) {
  start_on(1);
  sign_in("ann");
  settle();
  put_deck("A", {"first"});
  service.unanswered = "PUT";
  EXPECT_EQ(sync("decks"), "failed");
  service.unanswered.clear();
  start_on(2);
  sign_in("ann");
  settle();
  put_deck("A", {"second"});
  settle();
  start_on(1);
  sign_in("ann");
  settle();
  EXPECT_EQ(deck("A"), Names{"second"});
}

TEST_F(AccountSyncTest, AFullDiskDeletesNothingOnTheAccount) {
  start_on(1);
  sign_in("ann");
  put_deck("A", {"x"});
  settle();
  start_on(2);
  make_folders(DeckStore::path());  // nothing can be written there
  sign_in("ann");
  EXPECT_EQ(sync("decks"), "failed");
  EXPECT_EQ(service.accounts["ann"].data["decks"].version, 1);
  delete_folder(DeckStore::path());
  EXPECT_EQ(sync("decks"), "downloaded");
  EXPECT_EQ(deck("A"), Names{"x"});
}

TEST_F(AccountSyncTest, AServiceRestoredFromABackupGetsBackWhatItLost) {
  start_on(1);
  sign_in("ann");
  put_deck("Old", {"x"});
  settle();
  const auto backup = service.accounts["ann"].data;
  put_deck("Old", {"y"});
  put_deck("New", {"z"});
  CardLook::assign("Flare", "gold");
  settle();
  service.accounts["ann"].data = backup;
  start_on(1);
  sign_in("ann");
  settle();
  EXPECT_EQ(deck("Old"), Names{"y"});
  EXPECT_EQ(deck("New"), Names{"z"});
  EXPECT_EQ(CardLook::variant_of("Flare"), "gold");
  EXPECT_TRUE(same_json(service.accounts["ann"].data["decks"].value, AccountSync::snapshot("decks")));
}

// After the restore, the second device saves as often as the backup had missed.
TEST_F(AccountSyncTest, ARestoredServiceThatReachesAKnownVersionAgainHasANewValue) {
  start_on(1);
  sign_in("ann");
  settle();
  const auto backup = service.accounts["ann"].data;
  for (const char* card : {"x", "y"}) {
    put_deck("Old", {card});
    settle();
  }
  start_on(2);
  sign_in("ann");
  settle();
  service.accounts["ann"].data = backup;
  settle();
  put_deck("New", {"z"});
  settle();
  start_on(1);
  sign_in("ann");
  settle();
  EXPECT_EQ(deck("New"), Names{"z"});
  EXPECT_EQ(deck("Old"), Names{"y"});
  EXPECT_EQ(sync("decks"), "unchanged");
}

TEST_F(AccountSyncTest, ADamagedMemberOfTheSyncFileCountsAsMissing) {
  for (const Json& damaged : {Json::array({1}), Json("text"), Json(7), Json()}) {
    for (const char* member : {"ann", "_away", "_arriving", "_owner"}) {
      start_on(1);
      sign_in("ann");
      put_deck("A", {"x"});
      settle();
      Json file = load_json(user_path(AccountSync::FILE));
      file[member] = damaged;
      save_json(user_path(AccountSync::FILE), file);
      start_on(1);
      sign_in("ann");
      settle();
      EXPECT_EQ(deck("A"), Names{"x"}) << member << write_json(damaged);
      EXPECT_EQ(sync("decks"), "unchanged") << member << write_json(damaged);
    }
  }
}

TEST_F(AccountSyncTest, AnotherPlayersThingsArePutAwayUntilHeReturns) {
  start_on(1);
  put_deck("Before", {"x"});  // made before the first sign-in: it goes with the player
  sign_in("ann");
  settle();
  service.online = false;
  put_deck("Unsent", {"x"});
  service.online = true;
  const ExpeditionRun run = Expedition::new_run(7, Expedition::deck_ids().front());
  Expedition::save(run);
  MatchConfig::save_cosmetics("crimson", "flame");
  write_file(BoardSkins::images_dir() + "/own.png", "\x89PNG");
  BoardSkins::save("image:own");
  DeckData data = DeckStore::load_data();
  const std::string preset = data.active = std::string(DeckStore::PRESET_PREFIX) + "first_steps";
  DeckStore::save_data(data);
  start_on(1);  // the program ended before the sync
  sign_in("bob");
  settle();
  EXPECT_TRUE(deck("Before").empty() && deck("Unsent").empty() && Expedition::load_run().empty());
  EXPECT_EQ(MatchConfig::saved_avatar(), Cosmetics::DEFAULT_ID);
  EXPECT_EQ(BoardSkins::worn(0), BoardSkins::NONE);
  EXPECT_EQ(service.accounts["bob"].data["decks"].version, 0);
  sign_in("ann");
  EXPECT_EQ(deck("Unsent"), Names{"x"});
  EXPECT_EQ(DeckStore::load_data().active, preset);
  EXPECT_EQ(Expedition::load_run(), run);
  EXPECT_EQ(BoardSkins::worn(0), "image:own");
  settle();
  EXPECT_TRUE(service.accounts["ann"].data["decks"].value["decks"].contains("Unsent"));
  sign_in("guest");
  settle();
  EXPECT_EQ(deck("Before"), Names{"x"});  // a guest keeps what is there
  EXPECT_EQ(Expedition::load_run(), run);

  // The device is still known as ann's when the record of it is lost.
  sign_in("ann");
  settle();
  start_on(1);
  write_file(user_path(AccountSync::FILE), "{");
  sign_in("bob");
  settle();
  EXPECT_TRUE(deck("Before").empty());
  EXPECT_EQ(service.accounts["bob"].data["decks"].version, 0);
}

TEST_F(AccountSyncTest, ABoardPictureStaysOnItsDevice) {
  write_file(BoardSkins::images_dir() + "/own.png", "\x89PNG");
  MatchConfig::save_board("line5");
  BoardSkins::save("image:own");
  EXPECT_EQ(AccountSync::snapshot("board"), (Json{{"layout", "line5"}}));
  AccountSync::apply("board", {{"layout", "no such board"}});
  EXPECT_EQ(MatchConfig::saved_board() + BoardSkins::saved(), "classicimage:own");
  BoardSkins::wear(0, "image:own");
  AccountSync::apply("board", {{"skin", "frost_hex"}});
  EXPECT_EQ(BoardSkins::worn(0), "frost_hex");
  EXPECT_EQ(BoardSkins::saved(), "frost_hex");
}

// What can happen to three devices of two players, in random order. Each edit writes a version of its own, which knows
// the one that it was made from.
class History : public AccountSyncTest {
 protected:
  static constexpr int DEVICES = 3, STEPS = 40;

  // Every save waits for the disk: a folder in memory makes a thousand of them quick.
  History() {
    if (folder_exists("/dev/shm")) _home = "/dev/shm/quillmark-" + to_hex(random_bytes(8));
  }
  ~History() override { delete_folder(_home); }

  void play(uint64_t seed) {
    chance.reseed(seed);
    service.chance.reseed(seed + 1);
    service.most_frames = 2;
    start_on(device);
    for (int step = 0; step < STEPS; ++step) {
      service.online = !chance.chance(0.2);
      service.lost_requests = chance.chance(0.3) ? 0.3 : 0;
      service.lost_answers = chance.chance(0.4) ? 0.4 : 0;
      _step();
    }
    service.online = true;
    service.lost_requests = service.lost_answers = 0;
    for (const std::string owner : {"ann", "bob"}) _check(owner);
  }

 private:
  void _step() {
    const int what = chance.range(0, 19);
    if (what < 3) return _go_to(chance.range(0, DEVICES - 1));
    if (what < 5) return _sign_in(chance.chance(0.5) ? "ann" : "bob");
    if (what < 12) return _edit_deck();
    if (what < 13) return _delete_deck();
    if (what < 15) return _edit_look();
    if (what < 16) return _damage();
    if (what < 17) return MatchConfig::save_board(chance.chance(0.5) ? "duo" : "line5");
    advance(chance.real(0, 3), 0.05);
  }
  void _go_to(int next) {
    device = next;
    start_on(device);
    _sign_in(owner[device]);
  }
  // Without a connection the player goes on with what lies on the device.
  void _sign_in(const std::string& id) {
    if (id.empty()) return;
    sign_in(id);
    if (!AuthService::account_id().empty()) owner[device] = id;
  }
  std::string _new_version(const std::string& before) {
    const std::string version = "v" + std::to_string(++versions);
    parent[version] = before;
    return version;
  }
  void _give_up(std::string version) {
    for (; !version.empty(); version = parent[version]) gone.insert(version);
  }
  void _edit_deck() {
    if (owner[device].empty()) return;
    const std::string name = owner[device] + " " + std::to_string(chance.range(1, 4));
    const Names now = deck(name);
    put_deck(name, {_new_version(now.empty() ? "" : now[0])});
  }
  void _delete_deck() {
    DeckData data = DeckStore::load_data();
    const std::string name = owner[device] + " " + std::to_string(chance.range(1, 4));
    const Names now = deck(name);
    if (!DeckStore::delete_deck(data, name)) return;
    deleted.insert(name);
    _give_up(now.empty() ? "" : now[0]);
    DeckStore::save_data(data);
  }
  void _edit_look() {
    if (owner[device].empty()) return;
    const std::string card = owner[device] + " card " + std::to_string(chance.range(1, 3));
    const std::string now = CardLook::variant_of(card);
    CardLook::assign(card, _new_version(now == "default" ? "" : now));
  }
  // Damages a file while the program isn't running. Versions that only this file held are lost.
  void _damage() {
    const bool decks = chance.chance(0.7);
    const std::string path = decks ? DeckStore::path() : Settings::path();
    for (const std::string& version : _versions_in(AccountSync::snapshot(decks ? "decks" : "looks"))) _give_up(version);
    const std::string content = read_file(path);
    if (content.empty()) return;
    const int how = chance.range(0, 2);
    if (how == 0) delete_file(path);
    if (how == 1) write_file(path, "\x01\x02");
    if (how == 2) write_file(path, content.substr(0, content.size() / 2));
    start_on(device);
    if (chance.chance(0.5)) _edit_deck();  // before the next sync sees it
    _sign_in(owner[device]);
  }

  static std::set<std::string> _versions_in(const Json& value) {
    std::set<std::string> found;
    for (const auto& deck : get_record(value, "decks").items())
      if (!deck.value().empty()) found.insert(deck.value()[0].get<std::string>());
    for (const auto& look : value.items()) found.insert(get_text(look.value(), "variant"));
    return found;
  }

  void _check(const std::string& id) {
    std::vector<Json> held;
    for (int round = 0; round < 2; ++round) {
      held.clear();
      for (device = 0; device < DEVICES; ++device) {
        start_on(device);
        sign_in(id);
        settle();
        held.push_back({{"decks", AccountSync::snapshot("decks")},
                        {"looks", AccountSync::snapshot("looks")},
                        {"board", AccountSync::snapshot("board")}});
      }
    }
    for (const Json& other : held)
      ASSERT_EQ(write_json(other), write_json(held[0])) << "the devices of " << id << " disagree";
    std::set<std::string> versions_left = _versions_in(held[0]["decks"]), looks = _versions_in(held[0]["looks"]);
    versions_left.insert(looks.begin(), looks.end());
    for (const auto& deck : held[0]["decks"]["decks"].items())
      ASSERT_TRUE(deck.key() == "Base deck" || starts_with(deck.key(), id)) << id << " holds " << deck.key();
    for (const auto& look : held[0]["looks"].items()) ASSERT_TRUE(starts_with(look.key(), id)) << look.key();
    _check_age(versions_left);
    _check_missing(id, held[0]["decks"]["decks"]);
  }
  // A version may be left only if no newer one was made from it, or if that one was lost with its file.
  void _check_age(const std::set<std::string>& left) {
    std::set<std::string> known;
    for (const Json& value : service.stored_values) known.merge(_versions_in(value));
    for (const auto& [version, before] : parent) {
      if (gone.count(version) && !known.count(version)) continue;
      for (std::string older = before; !older.empty(); older = parent[older])
        ASSERT_FALSE(left.count(older)) << older << " is left, though " << version << " was made of it";
    }
  }
  void _check_missing(const std::string& id, const Json& decks) {
    for (const Json& value : service.stored_values)
      for (const auto& deck : get_record(value, "decks").items())
        ASSERT_TRUE(deleted.count(deck.key()) || !starts_with(deck.key(), id) || decks.contains(deck.key()))
            << deck.key() << " is gone";
  }

  Rng chance;
  int device = 0, versions = 0;
  std::string owner[DEVICES];
  std::map<std::string, std::string> parent;
  std::set<std::string> gone, deleted;
};

class Histories : public History, public testing::WithParamInterface<int> {};

TEST_P(Histories, NothingIsLostMixedOrOlder) { play(static_cast<uint64_t>(GetParam())); }
INSTANTIATE_TEST_SUITE_P(Random, Histories, testing::Range(1, 101));

}  // namespace
}  // namespace qm
