// The client of the player's collection, and the news about it.
#include "core/player/economy.h"

#include "base/http.h"
#include "core/i18n.h"
#include "core/player/card_news.h"
#include "core/player/deck_store.h"
#include "core/player/progression_data.h"
#include "core/player/progression_link.h"
#include "support/fixture.h"

namespace qm {
namespace {

// One request as the fake transport saw it. The tests compare bodies, because the opId inside
// tells whether two presses count as one purchase.
struct Asked {
  std::string method, path;
  Json body;
};

// Replaces the signed-in account and the server for Economy. A path listed in answers gets that
// answer, and any other path gets status 200 with the present collection, so a test names only the
// requests that go wrong.
class EconomyTest : public Fixture {
 protected:
  EconomyTest() {
    // These records are static so that the lambdas below, which capture nothing, can reach them.
    // They outlive a test and have to be emptied for the next one.
    asked.clear();
    answers.clear();
    account = "ann";
    Economy::signed_member_answer = [] { return !account.empty(); };
    Economy::account_id_answer = [] { return account; };
    Economy::send = [](std::string method, std::string path, Json body) -> Task<QKHttpResult> {
      // The request is recorded before the wait and its answer is looked up after it. A test can
      // therefore change answers, collection or account while a request is on its way.
      asked.push_back({method, path, body});
      co_await next_frame();
      const auto answer = answers.find(path);
      if (answer != answers.end()) co_return answer->second;
      co_return reply(200, collection);
    };
    collection = {{"gold", 1}};
  }
  // An error status is still an answer from the server, so transport_ok is true here whatever the
  // status. Losses are made with transport_failure instead.
  static QKHttpResult reply(int status, Json data) {
    QKHttpResult result;
    result.transport_ok = true;
    result.status = status;
    result.data = std::move(data);
    return result;
  }
  // Writes through a reference, so the outcome has to outlive the task. That is why the outcome is
  // declared before its TaskScope wherever both are local: the scope is destroyed first.
  static Task<> keep(Task<EconomyOutcome> action, EconomyOutcome& outcome) { outcome = co_await action; }
  // Runs an action to its end within the given seconds and fails if it is still busy. The default
  // is enough for a request and the collection fetched after it; an action that repeats a lost
  // request needs about 8.
  EconomyOutcome act(Task<EconomyOutcome> action, double seconds = 0.2) {
    EconomyOutcome outcome;
    TaskScope scope;
    scope.start(keep(std::move(action), outcome));
    advance(seconds);
    EXPECT_TRUE(scope.idle());
    return outcome;
  }
  // Returns the opId of the first request this purchase sends, not that of a repeat. The count is
  // read after the argument was built, so this relies on a task sending nothing until act starts
  // it.
  std::string id_of(Task<EconomyOutcome> purchase, double seconds = 8) {
    const size_t first = asked.size();
    act(std::move(purchase), seconds);
    return get_text(asked[first].body, "opId");
  }
  void refresh() {
    TaskScope scope;
    scope.start([]() -> Task<> { co_await Economy::refresh(); });
    advance(0.1);
  }

  static inline std::vector<Asked> asked;
  static inline std::map<std::string, QKHttpResult> answers;
  static inline std::string account;
  static inline Json collection;
};

TEST_F(EconomyTest, AnActionReportsSuccessWhenItsEffectIsHere) {
  collection = {{"gold", 7}, {"dust", 2}};
  const EconomyOutcome crafted = act(Economy::craft("card:Flare"));
  EXPECT_TRUE(crafted.ok);
  EXPECT_EQ(Economy::gold(), 7);
  // Two requests for one craft: the purchase itself, then the collection that shows its effect.
  ASSERT_EQ(asked.size(), 2u);
  EXPECT_EQ(asked[0].method + asked[0].path + asked[0].body["item"].get<std::string>(),
            "POST/game/collection/craftcard:Flare");
  EXPECT_EQ(asked[0].body["opId"].get<std::string>().size(), 32u);
  act(Economy::choose_preset("card:Flare", ""));
  // Choosing a preset carries no opId, and an empty preset is sent as null.
  EXPECT_EQ(asked[2].body, (Json{{"item", "card:Flare"}, {"preset", nullptr}}));

  collection = {{"gold", 7}, {"dust", 0}};  // another device has spent it
  answers["/game/collection/craft"] = reply(409, {{"code", "NOT_ENOUGH_DUST"}, {"message", "m"}});
  // The refusal itself holds no dust value. That dust falls from 2 to 0 shows that the collection
  // is fetched after a refusal too.
  const EconomyOutcome refused = act(Economy::craft("card:Flare"));
  EXPECT_EQ(refused.code + refused.message, "NOT_ENOUGH_DUSTm");
  EXPECT_EQ(Economy::dust(), 0);
  account = "";
  EXPECT_EQ(act(Economy::craft("card:Flare")).code, "SIGNED_OUT");
}

// The server may have carried out a request although its answer was lost. It recognizes the repeated one by its id.
TEST_F(EconomyTest, ALostAnswerIsAskedForAgain) {
  const QKHttpResult lost = QKHttpResult::transport_failure("lost", "");
  // None of these settles whether the first request was carried out. The last two are web pages,
  // so even their status 200 or 403 must not be taken for the game server's word.
  const QKHttpResult tell_nothing[] = {
      lost,
      QKHttpResult::transport_failure("not_sent", ""),                             // the server restarts
      reply(503, {{"code", "UNAVAILABLE"}}),                                       // its disk is full
      reply(401, {{"code", "UNAUTHENTICATED"}}),                                   // another window renews the session
      QKHttpResult::of({HttpReply::Result::done, 200, {}, "<h1>Our hotel</h1>"}),  // a public network's pages
      QKHttpResult::of({HttpReply::Result::done, 403, {}, "<h1>Accept our terms</h1>"})};
  // A reference into the map, valid only until answers is assigned anew below.
  QKHttpResult& answer = answers["/game/collection/craft"];
  // Each round loses the first answer and gives the repeats another one. The outcome must stay
  // "lost", since a later "not_sent" or 401 says nothing about the first request.
  for (const QKHttpResult& told : tell_nothing) {
    answer = lost;
    EconomyOutcome outcome;
    TaskScope scope;
    scope.start(keep(Economy::craft("card:Flare"), outcome));
    advance(0.2);
    answer = told;
    advance(8);
    EXPECT_EQ(outcome.code, "lost");
    act(Economy::craft("card:Flare"), 8);  // the player presses again
  }
  // The craft is now answered with 200 and only the collection fails. The purchase still counts as
  // unsettled and keeps its opId.
  answers = {{"/game/collection", lost}};
  EXPECT_EQ(act(Economy::craft("card:Flare")).code, "lost") << "paid, but the player still sees the old collection";
  answers.clear();
  EXPECT_TRUE(act(Economy::craft("card:Flare")).ok);
  // Without the fetches only the craft requests are left. All of them up to the first success must
  // have the same body, opId included.
  std::erase_if(asked, [](const Asked& one) { return one.method == "GET"; });
  for (const Asked& again : asked) EXPECT_EQ(again.body, asked[0].body);
  EXPECT_TRUE(act(Economy::craft("card:Flare")).ok);
  // The last request is the collection's, so the one before it is the craft.
  EXPECT_NE(asked.end()[-2].body, asked[0].body) << "now the player wants one more";

  answers = {{"/game/collection", lost}};
  // Unlike a craft, a pack succeeds without the collection, because its own answer holds the
  // cards. Each opening leaves a purchase and a fetch, so -4 and -2 are the two purchases.
  for (int pack = 0; pack < 2; ++pack) EXPECT_TRUE(act(Economy::open_pack("standard", false)).ok);
  EXPECT_NE(asked.end()[-4].body, asked.end()[-2].body) << "the answer has shown the first pack's cards";
}

TEST_F(EconomyTest, ALateCollectionTakesNothingBack) {
  // This server answers with the collection as it was when asked, after the delay written in that
  // same collection.
  Economy::send = [](std::string, std::string, Json) -> Task<QKHttpResult> {
    // Copied before the wait. Read afterwards, the late answer would carry the new collection and
    // the test would prove nothing.
    const Json now = collection;
    co_await seconds(get_real(now, "delay"));
    co_return reply(200, now);
  };
  TaskScope screen;
  // The refresh asks first and is answered after 5 seconds with 40 dust. The craft asks later but
  // is answered at once with 0. The older answer arrives last and must be dropped.
  collection = {{"dust", 40}, {"delay", 5}};
  screen.start([]() -> Task<> { co_await Economy::refresh(); });
  collection = {{"dust", 0}, {"delay", 0.01}};
  EXPECT_TRUE(act(Economy::craft("card:Flare")).ok);
  advance(6);
  EXPECT_EQ(Economy::collection(), collection);
}

TEST_F(EconomyTest, APurchaseWithoutAnAnswerIsTheSameUntilThePlayerSeesIt) {
  answers["/game/packs/open"] = answers["/game/collection/craft"] = QKHttpResult::transport_failure("lost", "");
  const std::string craft = id_of(Economy::craft("card:Flare")), pack = id_of(Economy::open_pack("standard", false));
  // Less gold does not tell which purchase went through, so a successful action in between leaves
  // both ids as they were.
  collection = {{"gold", 0}};  // the pack was paid
  EXPECT_TRUE(act(Economy::convert_extras()).ok);
  EXPECT_EQ(id_of(Economy::craft("card:Flare")), craft);
  EXPECT_EQ(id_of(Economy::open_pack("standard", false)), pack) << "its cards were never shown";
  // A craft is settled once the collection shows more of its item than before, here through the
  // invested count. The next press is then a new purchase.
  collection["items"]["card:Flare"]["invested"] = 1;  // crafted, and invested since
  refresh();
  EXPECT_NE(id_of(Economy::craft("card:Flare")), craft);

  TaskScope scope;
  EconomyOutcome outcome;
  const size_t first = asked.size();
  // The collection shows the effect while the craft is still being repeated, before the player
  // hears of the loss. That must not release the id, or the press that follows the bad news would
  // pay twice.
  scope.start(keep(Economy::craft("card:Flare"), outcome));
  collection["items"]["card:Flare"]["invested"] = 2;
  refresh();
  advance(8);
  EXPECT_EQ(outcome.code, "lost");
  EXPECT_EQ(id_of(Economy::craft("card:Flare")), get_text(asked[first].body, "opId")) << "shown before it was told";
  answers["/game/collection/craft"] = QKHttpResult::transport_failure("not_sent", "");
  for (int press = 0; press < 2; ++press)
    EXPECT_EQ(id_of(Economy::craft("card:Flare")), get_text(asked[first].body, "opId")) << "tried again, offline";
  // The same collection comes again, but this time after the loss was told, so now it settles the
  // purchase.
  refresh();
  EXPECT_NE(id_of(Economy::craft("card:Flare")), get_text(asked[first].body, "opId"))
      << "told, and the words have gone";

  // Open purchases belong to an account: the second player does not take over the first one's pack
  // id.
  account = "bob";
  EXPECT_NE(id_of(Economy::open_pack("standard", false)), pack);
}

// A player may leave a screen that waits for an answer, and press again on the next one.
TEST_F(EconomyTest, APromiseHoldsWhateverBecomesOfOtherPresses) {
  const std::string crafting = "/game/collection/craft", opening = "/game/packs/open";
  const QKHttpResult lost = QKHttpResult::transport_failure("lost", "");
  answers = {{crafting, lost}, {opening, lost}};
  TaskScope scope;
  EconomyOutcome outcome;
  // Both presses write to the same outcome, so what is left in it comes from the one that ends
  // last.
  for (int press = 0; press < 2; ++press) {
    scope.start(keep(Economy::craft("card:Flare"), outcome));
    advance(0.2);
  }
  // The answer is let through from 2.5 to 2.7 seconds after the first press. That window is as
  // wide as the 0.2 seconds between the presses, so it catches a repeat of the first and none of
  // the second.
  advance(2.1);
  answers.erase(crafting);
  advance(0.2);  // only the first press gets its answer
  answers[crafting] = lost;
  advance(8);
  EXPECT_EQ(outcome.code, "lost");
  EXPECT_EQ(id_of(Economy::craft("card:Flare")), get_text(asked[0].body, "opId")) << "answered before it was told";

  const std::string pack = id_of(Economy::open_pack("standard", false));
  // At 7 seconds this press has given up and told the player. The one started a second later is
  // still asking and gets the answer, yet the id must hold, because the player was told "lost".
  scope.start(keep(Economy::open_pack("standard", false), outcome));
  advance(1);
  scope.start([]() -> Task<> { co_await Economy::open_pack("standard", false); });
  advance(6);
  EXPECT_EQ(outcome.code, "lost");
  answers.erase(opening);
  advance(1);
  EXPECT_EQ(id_of(Economy::open_pack("standard", false)), pack) << "answered after it was told";

  // The older craft is still being repeated when the collection shows its card and a newer press
  // is made. When the older one then ends as lost, the id of the newer press has to survive.
  scope.start(keep(Economy::craft("card:Mend"), outcome));
  advance(1);
  collection["items"]["card:Mend"]["copies"] = 1;
  refresh();
  answers = {{"/game/collection", lost}};
  const std::string next = id_of(Economy::craft("card:Mend"), 0.2);
  answers = {{crafting, lost}};
  advance(8);
  EXPECT_EQ(outcome.code, "lost");
  EXPECT_EQ(id_of(Economy::craft("card:Mend")), next) << "an older purchase was lost after it was told";
}

// Each request takes 20 seconds to fail, and the action must be over after 21. A second try would
// last until 40, so a loss that took this long is not followed by a repeat.
TEST_F(EconomyTest, ADeadLineHoldsThePlayerForOneRequest) {
  Economy::send = [](std::string, std::string, Json) -> Task<QKHttpResult> {
    co_await seconds(20);
    co_return QKHttpResult::transport_failure("lost", "");
  };
  EXPECT_EQ(act(Economy::craft("card:Flare"), 21).code, "lost");
}

TEST_F(EconomyTest, AnActionGoesOnWhenItsScreenIsLeft) {
  // The scope is destroyed at the end of each pass while the craft still waits for its answer. The
  // action has to run on without it, or the gold would never arrive.
  for (int opened = 0; opened < 2; ++opened) {
    TaskScope screen;
    screen.start([]() -> Task<> { co_await Economy::craft("card:Flare"); });
  }
  advance(0.2);
  EXPECT_EQ(Economy::gold(), 1);
  EXPECT_EQ(asked[0].body, asked[1].body) << "it is still the same purchase";
}

TEST_F(EconomyTest, AnAnswerForAnotherPlayerChangesNothing) {
  TaskScope scope;
  scope.start([]() -> Task<> { co_await Economy::refresh(); });
  scope.start([]() -> Task<> { co_await Economy::refresh_missions(); });
  // Both requests were made for the first account. Their answers must reach neither the memory nor
  // the saved collection file of either player.
  account = "bob";
  advance(0.2);
  EXPECT_FALSE(Economy::limited());
  EXPECT_TRUE(Economy::missions.empty());
  for (const char* id : {"ann", "bob"}) EXPECT_FALSE(file_exists(user_path(std::string("collection_") + id + ".json")));

  EconomyOutcome outcome;
  const size_t first = asked.size();
  scope.start(keep(Economy::open_pack("standard", false), outcome));
  advance(0.01);
  // Makes sure that the account changes between the purchase's answer and the collection's, which
  // is the case meant here.
  ASSERT_EQ(asked.back().path, "/game/collection");
  account = "ann";  // while the collection is on its way
  advance(0.2);
  EXPECT_EQ(outcome.code, "SIGNED_OUT");
  account = "bob";
  // The pack was paid but its cards were not shown, so the same id is used when its owner is back.
  EXPECT_EQ(id_of(Economy::open_pack("standard", false)), get_text(asked[first].body, "opId")) << "its cards wait";
}

TEST_F(EconomyTest, TheLastCollectionServesWithoutAConnection) {
  refresh();
  // Drops the collection in memory, so that what serves later can only be the saved one.
  Economy::forget();
  // An error from a server that does answer must not bring the saved collection back; only a
  // failed connection does.
  answers["/game/collection"] = reply(500, nullptr);
  refresh();
  EXPECT_FALSE(Economy::limited());
  answers["/game/collection"] = QKHttpResult::transport_failure("not_sent", "");
  refresh();
  EXPECT_EQ(Economy::gold(), 1);
  // The saved collection is kept by account, so a player without one gets nothing.
  account = "bob";
  Economy::forget();
  refresh();
  EXPECT_FALSE(Economy::limited());
}

TEST_F(EconomyTest, ClaimedMissionsAreToldOnce) {
  answers["/game/missions"] = reply(200, {{"autoClaimed", {1}}});
  act(Economy::refresh_missions());
  act(Economy::refresh_missions());
  // Two refreshes report mission 1 each, and the list keeps both. Taking it also empties it.
  EXPECT_EQ(Economy::take_auto_claimed(), (Json{1, 1}));
  EXPECT_EQ(Economy::take_auto_claimed(), Json::array());
}

TEST_F(EconomyTest, ADeckNeedsItsCopies) {
  std::string rare;
  // Picks the first published card that is not free, because a free one needs no copies and could
  // not cause a problem.
  for (const std::string& item : ProgressionData::published_items())
    if (rare.empty() && starts_with(item, "card:") && !ProgressionData::is_free(item)) rare = item;
  const std::string name(ProgressionData::local_id(rare));
  const auto problem = [&](int owned) {
    // Here an item maps to a plain count, while the server's collection below has an object with
    // copies. The deck asks for two.
    return ProgressionLink::ownership_problem({{"items", {{rare, owned}}}}, {name, name}, {}, {});
  };
  for (const char* language : {"es", "en"}) {
    I18n::use_language(language);
    EXPECT_NE(problem(1).find(I18n::card_name(name)), std::string::npos);
  }
  EXPECT_EQ(problem(2), "");
  // The loop above ended in English, so the English name is expected. The character is checked
  // even when the deck is empty.
  EXPECT_NE(ProgressionLink::ownership_problem({}, {}, {}, {"hermit", {}}).find("Avel the Hermit"), std::string::npos);

  DeckData data = DeckStore::load_data();
  data.decks.insert(data.decks.begin(), Deck{"Mine", {name, name}, {}, Characters::default_loadout(), ""});
  data.active = "Mine";
  DeckStore::save_data(data);
  // With two copies the deck stays active. When a refresh brings only one, the choice falls back
  // to a preset.
  collection = {{"items", {{rare, {{"copies", 2}}}}}};
  refresh();
  EXPECT_EQ(DeckStore::load_data().active, "Mine");
  collection = {{"items", {{rare, {{"copies", 1}}}}}};
  refresh();
  EXPECT_EQ(DeckStore::load_data().active, "preset:first_steps");
}

TEST_F(EconomyTest, WhatGrewSinceItWasSeenIsNews) {
  std::vector<std::string> items;
  for (const std::string& item : ProgressionData::published_items())
    if (!ProgressionData::is_free(item)) items.push_back(item);
  const std::string old = items[0], fresh = items[1];
  // Sets the collection directly, without a request. The second argument adds further items beside
  // the old one.
  const auto own = [&](Json of_old, Json more = Json::object()) {
    Json all = {{old, of_old}};
    all.update(more);
    Economy::set_collection({{"items", all}});
  };
  // Static because on_saved captures nothing, and set to 0 here so that a repeated run starts
  // afresh.
  static int told;
  told = 0;
  CardNews::on_saved = [] { ++told; };
  own({{"copies", 1}, {"mastery", {{"level", 1}, {"objectives", {{{"done", true}}}}}}});
  // One copy, level 1 and one finished objective give the three ones; nothing in this collection
  // feeds the second part.
  EXPECT_EQ(CardNews::signature(old), "1.0.1.1");
  CardNews::baseline();
  EXPECT_EQ(CardNews::count(), 0);  // the first collection is no news

  own({{"copies", 1}, {"mastery", {{"level", 2}}}}, {{fresh, {{"copies", 1}}}});
  EXPECT_TRUE(CardNews::has_news(old) && CardNews::is_new(fresh));
  // A second baseline must not mark anything as seen: both items are still news after it.
  CardNews::baseline();
  EXPECT_EQ(CardNews::count(), 2);
  Json file = load_json(user_path(CardNews::FILE));
  // The other window has seen the fresh item. mark_seen must add to what the file now holds;
  // writing its own older record would bring that item back as news.
  file[account][fresh] = "1.0.0.0";
  save_json(user_path(CardNews::FILE), file);  // in another window
  CardNews::mark_seen(old);
  EXPECT_EQ(CardNews::count(), 0);
  EXPECT_EQ(told, 2);
  // Only growth is news, so falling to 0 copies raises nothing.
  own({{"copies", 0}}, {{fresh, {{"copies", 0}}}});
  EXPECT_EQ(CardNews::count(), 0);

  own({{"copies", 1}});
  account = "bob";
  EXPECT_EQ(CardNews::snapshot(), Json::object());
  // A record applied from outside does not call on_saved, so told stays at 2.
  CardNews::apply({{"_init", 1}, {old, "1.0.0"}});
  EXPECT_EQ(told, 2);
  EXPECT_FALSE(CardNews::badge_wanted(old));  // a missing part counts as 0
  own({{"copies", 1}, {"mastery", {{"objectives", {{{"done", true}}}}}}});
  EXPECT_TRUE(CardNews::has_news(old));
  EXPECT_EQ(CardNews::merge({{"_init", "1"}, {"a", "1.0.0.0"}}, {{"a", "1.1.0.0"}, {"b", "1.0.0.0"}}),
            (Json{{"_init", "1"}, {"a", "1.1.0.0"}, {"b", "1.0.0.0"}}));
  Economy::set_collection({});
  EXPECT_FALSE(CardNews::badge_wanted(old));
}

}  // namespace
}  // namespace qm
