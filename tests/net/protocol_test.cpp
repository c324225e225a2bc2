#include "net/protocol.h"

#include <gtest/gtest.h>

#include "base/text.h"
#include "support/fixture.h"

namespace qm {
namespace {

struct ProtocolTest : Fixture {};

TEST_F(ProtocolTest, ReadersTakeWhatKeepsTheRulesAndRefuseTheRestWhole) {
  const std::string name(64, 'n'), long_name(65, 'n');
  const auto hello = [](const std::string& more, const std::string& token = "t") {
    return R"({"kind":"hello","v":4,"deck":["a"],"token":")" + token + '"' + (more.empty() ? "" : "," + more) + "}";
  };
  const auto many = [](int count) {
    Json entries = Json::object();
    for (int i = 0; i < count; ++i) entries["k" + std::to_string(i)] = "v";
    return write_json(entries);
  };
  const struct {
    std::string text;
    bool fine;
  } cases[] = {
      {hello(""), true},
      {hello(R"("mode":"join","code":" ab3de ")"), true},
      {hello(R"("mode":"join","code":"  ")"), false},
      {hello(R"("mode":"pve")"), false},
      {hello(R"("mode":"Quick")"), false},
      {hello("", std::string(4096, 't')), true},
      {hello("", std::string(4097, 't')), false},
      {hello(R"("reprisals":["a","a","a","a","a","a"])"), true},
      {hello(R"("reprisals":["a","a","a","a","a","a","a"])"), false},
      {hello(R"("equipment":)" + many(50)), true},
      {hello(R"("equipment":)" + many(51)), false},
      {hello(R"("cosmetics":)" + many(5)), false},
      {hello(R"("board":")" + name + '"'), true},
      {hello(R"("board":")" + long_name + '"'), false},
      {hello(R"("resume":1)"), false},
      {R"({"kind":"ready","turn":2.0})", true},
      {R"({"kind":"ready","turn":2.5})", false},
      {R"({"kind":"order","hand_index":0,"slot":1,"target_side":-1,"payment":{"red":1.0}})", true},
      {R"({"kind":"order","hand_index":0,"slot":1,"target_side":-1,"payment":{"red":1.5}})", false},
      {R"({"kind":"order","hand_index":0,"slot":1})", false},
      {R"({"kind":"mulligan","hand_indices":[]})", true},
      {R"({"kind":"mulligan","hand_indices":["0"]})", false},
      {R"({"kind":"evolve","slot":1,"route":""})", false},
      {R"({"kind":"unheard_of"})", false},
      {R"({"kind":"go","view":{},"seconds_left":3})", false},  // a server's
      {"  \n", false},
      {"[]", false},
      {"{", false},
  };
  for (const auto& [text, fine] : cases) EXPECT_EQ(!Protocol::decode_request(text).empty(), fine) << text;

  const Json ready = Protocol::decode(R"({"kind":"ready","turn":2.0,"phase":"x"})");
  EXPECT_TRUE(ready["turn"].is_number_integer());
  EXPECT_EQ(ready["phase"], "x");
  EXPECT_FALSE(Protocol::decode(R"({"kind":"queued","position":1,"waited":3})").empty());
}

TEST_F(ProtocolTest, AHelloLeavesOutWhatIsAsUsual) {
  EXPECT_EQ(Protocol::hello({"token", {"Card"}}),
            (Json{{"kind", "hello"}, {"v", 4}, {"client", game_version()}, {"token", "token"}, {"deck", {"Card"}}}));
  Protocol::Hello full{"token", {"Card"}, true, "join", "AB3DE", {{"Unit", "Module"}}, "duo"};
  full.cosmetics.avatar = "leaf";
  full.looks["Card"] = {"gold", 0};
  full.loadout = {"someone", {"spite"}};
  full.board_skin = "frost_hex";
  const Json hello = Protocol::hello(full);
  EXPECT_EQ(hello.size(), 15u);
  EXPECT_FALSE(Protocol::decode_request(Protocol::encode(hello)).empty());
}

// Snapshots

Json snapshot(Json units, Json players = {{{"mana", 1}, {"essence", 2}}, {{"mana", 1}}}) {
  return {{"units", {std::move(units), Json::array()}}, {"players", std::move(players)}};
}
Json turn_of(const std::vector<Json>& snaps) {
  Json events = Json::array();
  for (const Json& snap : snaps) events.push_back({{"kind", "hit"}, {"snap", snap}});
  return Protocol::events(events, Json::object(), 3);
}

TEST_F(ProtocolTest, ATurnCarriesOnlyWhatChangedAndComesBackWhole) {
  const Json unit = {{"hp", 3}, {"words", {"a"}}, {"card", {{"name", "Oak"}}}};
  Json hurt = unit;
  hurt["hp"] = 2;
  const Json turn = turn_of({snapshot({unit, nullptr, nullptr}), snapshot({hurt, nullptr, unit}),
                             snapshot({nullptr, nullptr, unit, unit}, {{{"mana", 1}}, {{"mana", 1}}}), 7});
  const std::string text = Protocol::encode(turn);
  const Json packed = parse_json(text)["events"];
  EXPECT_TRUE(
      same_json(packed[1]["snap"]["units"][0], {{{"~changed", {{"hp", 2}}}, {"~gone", Json::array()}}, "=same", unit}));
  EXPECT_TRUE(same_json(packed[2]["snap"]["units"][0], {nullptr, "=same", "=same", unit}));
  EXPECT_EQ(packed[2]["snap"]["players"][0]["~gone"], (Json{"essence"}));
  EXPECT_TRUE(same_json(Protocol::decode(text), turn));
}

TEST_F(ProtocolTest, SnapshotsThatRestOnNothingOrGrowWithoutBoundAreRefused) {
  const Json change = {{"~changed", Json::object()}, {"~gone", Json::array()}};
  for (const Json& broken : {Json("=same"), change})
    EXPECT_TRUE(Protocol::decode(write_json(turn_of({snapshot(Json::array({broken}))}))).empty());
  const std::vector<Json> swelling(9, snapshot({"=same"}));
  std::vector<Json> snaps = {snapshot({std::string(4'000'000, 'x')})};
  snaps.insert(snaps.end(), swelling.begin(), swelling.end());
  EXPECT_TRUE(Protocol::decode(write_json(turn_of(snaps))).empty());
  snaps.resize(5);
  EXPECT_FALSE(Protocol::decode(write_json(turn_of(snaps))).empty());
}

TEST_F(ProtocolTest, ATurnTooLongForItsSnapshotsKeepsTheLastOne) {
  const std::string most(3'000'000, 'x');
  const auto snap = [&](char mark) { return snapshot({std::string(1, mark) + most}); };
  const std::string once = Protocol::encode(turn_of({snap('a'), snap('b')}));
  const Json read = Protocol::decode(once);
  ASSERT_FALSE(read.empty());
  EXPECT_EQ(read["events"][0]["snap"], read["events"][1]["snap"]);
  EXPECT_EQ(read["events"][0]["snap"]["units"][0][0].get<std::string>()[0], 'b');

  const std::vector<Json> many(14, snap('c'));  // unpacked it would be too much
  const Json last = Protocol::decode(Protocol::encode(turn_of(many)));
  ASSERT_FALSE(last.empty());
  EXPECT_FALSE(last["events"][0].contains("snap"));
  EXPECT_TRUE(last["events"][13].contains("snap"));
}

TEST_F(ProtocolTest, VersionsCompareByTheirNumbers) {
  EXPECT_EQ(version_parts(" v1.2.3-beta "), (std::vector<int64_t>{1, 2, 3}));
  for (const char* none : {"", "V1.2", "1..2", "+1", "1.x", "-1"}) EXPECT_FALSE(is_valid_version(none)) << none;
  EXPECT_FALSE(is_valid_version(std::string(33, '1')));
  EXPECT_TRUE(is_version_at_least("0.1", "0.1.0"));
  EXPECT_FALSE(is_version_at_least("0.0.9", "0.1.0"));
  EXPECT_TRUE(is_version_at_least("1.10", "1.9"));
  EXPECT_TRUE(is_version_at_least("?", " "));
  EXPECT_FALSE(is_version_at_least("?", "0.1.0"));
  EXPECT_TRUE(is_version_at_least(game_version(), Protocol::MIN_CLIENT_VERSION));
  set_build_setting(GAME_VERSION_SETTING, " 2.0 ");
  EXPECT_EQ(game_version(), "2.0");

  write_user_file("root/data/balance_version.json", R"({"version": 7})");
  set_data_roots({user_path("root")});
  EXPECT_EQ(balance_version(), "7");
}

}  // namespace
}  // namespace qm
