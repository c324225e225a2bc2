#include "ui/packs/shop_screen.h"

#include "core/i18n.h"
#include "core/player/economy.h"
#include "server/rules/game_service_memory.h"
#include "ui/packs/pack_opening.h"
#include "ui/packs/pack_tile.h"
#include "ui/toolkit/play.h"

namespace qm {
namespace {

constexpr const char* ME = "Wren";
Task<QKHttpResult> (*answered)(std::string, std::string, Json) = nullptr;
int asked = 0;

class ShopTest : public PlayTest {
 protected:
  ShopTest() {
    ScreenNav::add_screen("scenes/main_menu", [] { return std::make_unique<Screen>(); });
  }
  ShopScreen& open() {
    ScreenNav::show(std::make_unique<ShopScreen>());
    stage.run_for(0.2);
    return static_cast<ShopScreen&>(*ScreenNav::current());
  }
  GamePlayer& me() { return service.player(ME); }
  void sign_in(int gold, int packs) {
    service.sign_in(ME);
    me().gold = gold;
    me().packs["standard"] = packs;
  }
  // Buys one and takes the wrapper that is at the front.
  void buy(ShopScreen& shop) {
    stage.click(*shop.tile("standard")->buy);
    stage.run_for(0.5);
    press(Key::enter);
  }
  int copies() {
    int count = 0;
    for (const auto& [id, item] : me().items) count += item.copies;
    return count;
  }

  GameServiceMemory service;
};

TEST_F(ShopTest, OnlyWhatCanBePaidOrIsOwnedCanBeOpened) {
  struct Case {
    int gold, packs;
    bool buy, stock;
  };
  for (const Case& one : {Case{100, 0, true, false}, {99, 1, false, true}}) {
    sign_in(one.gold, one.packs);
    const PackTile& tile = *open().tile("standard");
    EXPECT_EQ(tile.buy->disabled(), !one.buy) << one.gold;
    EXPECT_EQ(tile.stock->disabled(), !one.stock) << one.packs;
    EXPECT_EQ(tile.stock->text(), tr("collection.open_unopened_n", one.packs));
  }
}

TEST_F(ShopTest, GuestsSeeWhatTheyWouldGet) {
  ShopScreen& shop = open();
  EXPECT_EQ(shop.status->text(), tr("collection.needs_account"));
  EXPECT_NE(shop.child("GuestPrompt"), nullptr);
  for (std::string_view kind : ShopScreen::KINDS)
    EXPECT_TRUE(shop.tile(kind)->buy->disabled() && shop.tile(kind)->stock->disabled());
}

TEST_F(ShopTest, APackIsPaidOpenedAndItsCardsAreThere) {
  sign_in(250, 1);
  const int before = copies();
  ShopScreen& shop = open();
  buy(shop);
  stage.run_for(0.2);
  ASSERT_NE(shop.ceremony(), nullptr);
  EXPECT_EQ(shop.ceremony()->cards().size(), 5u);
  EXPECT_EQ(me().gold, 150);
  EXPECT_EQ(copies(), before + 5);
  shop.ceremony()->finish();
  shop.open_pack("standard", true);
  stage.run_for(0.5);
  press(Key::enter);
  stage.run_for(0.2);
  EXPECT_EQ(me().packs["standard"], 0);
  EXPECT_EQ(Economy::gold(), me().gold);
  EXPECT_TRUE(shop.tile("standard")->stock->disabled());
}

TEST_F(ShopTest, QuickPressesBuyNoPackBeforeOrAfterTheOneThatIsOpened) {
  sign_in(250, 0);
  ShopScreen& shop = open();
  press(Key::right);  // from now on keys are in use
  shop.tile("standard")->buy->grab_focus();
  const auto press_often = [&] {
    for (int i = 0; i < 5; ++i) press(Key::enter), stage.run_for(0.15);
    stage.run_for(0.5);
  };
  press_often();
  ASSERT_NE(shop.picker(), nullptr);
  EXPECT_EQ(me().gold, 250) << "the wrapper is still to be chosen";
  press(Key::enter);
  stage.run_for(0.5);
  ASSERT_NE(shop.ceremony(), nullptr);
  press_often();
  EXPECT_EQ(shop.ceremony(), nullptr);
  EXPECT_EQ(shop.picker(), nullptr);
  EXPECT_EQ(me().gold, 150);
}

TEST_F(ShopTest, KeysBeginAtAPackThatWaits) {
  sign_in(300, 1);
  me().packs["collection"] = 1;
  press(Key::right);  // from now on they are in use
  ShopScreen& shop = open();
  EXPECT_EQ(stage.focused(), shop.tile("collection")->stock) << "and not at one that costs gold";
  press(Key::enter);
  stage.run_for(0.5);
  press(Key::enter);
  stage.run_for(0.2);
  shop.ceremony()->finish();
  stage.run_for(0.1);
  EXPECT_EQ(stage.focused(), shop.tile("standard")->stock) << "after the last one of its kind";

  answered = Economy::send;
  Economy::send = [](std::string method, std::string path, Json body) -> Task<QKHttpResult> {
    co_await seconds(1);
    Task<QKHttpResult> request = answered(method, path, body);
    co_return co_await request;
  };
  ShopScreen& slow = open();
  EXPECT_EQ(stage.focused(), slow.tile("standard")->stock) << "also before the server answers";
  Button& back = *slow.find_as<Button>("Back");
  back.grab_focus();
  stage.run_for(2);
  EXPECT_EQ(stage.focused(), &back) << "who has gone on before the server answers stays there";
}

TEST_F(ShopTest, KeysComeBackToWhereTheyLeftTheShop) {
  sign_in(0, 3);
  ShopScreen& shop = open();
  const Button* const stock = shop.tile("standard")->stock;
  press(Key::right);  // from now on they are in use
  shop.tile("standard")->stock->grab_focus();
  press(Key::enter);
  ASSERT_NE(shop.picker(), nullptr);
  press(Key::escape);
  EXPECT_EQ(stage.focused(), stock) << "nothing was chosen";
  press(Key::enter);
  stage.run_for(0.5);
  press(Key::enter);
  stage.run_for(0.2);
  ASSERT_NE(shop.ceremony(), nullptr);
  shop.ceremony()->finish();
  stage.settle();
  EXPECT_EQ(stage.focused(), stock) << "a pack was opened";
}

TEST_F(ShopTest, ARefusalIsToldAndOpensNothing) {
  sign_in(100, 0);
  ShopScreen& shop = open();
  me().gold = 0;  // spent on another device
  buy(shop);
  stage.run_for(0.2);
  EXPECT_EQ(shop.ceremony(), nullptr);
  EXPECT_EQ(shop.status->text(), tr("economy.error_not_enough_gold"));
  EXPECT_FALSE(shop.busy());
  EXPECT_EQ(shop.picker(), nullptr);
}

TEST_F(ShopTest, ALostAnswerIsFetchedAgainAndPaidOnce) {
  sign_in(250, 0);
  ShopScreen& shop = open();
  const int before = copies();
  answered = Economy::send, asked = 0;
  Economy::send = [](std::string method, std::string path, Json body) -> Task<QKHttpResult> {
    Task<QKHttpResult> request = answered(method, path, body);
    const QKHttpResult result = co_await request;
    if (path == "/game/packs/open" && asked++ == 0) co_return QKHttpResult::transport_failure("lost", "cut");
    co_return result;
  };
  buy(shop);
  stage.run_for(1);
  Economy::send = answered;
  ASSERT_NE(shop.ceremony(), nullptr);
  EXPECT_EQ(asked, 2);
  EXPECT_EQ(me().gold, 150);
  EXPECT_EQ(copies(), before + 5);
}

TEST_F(ShopTest, NobodyLeavesBeforeAPaidPackIsThere) {
  sign_in(250, 0);
  ShopScreen& shop = open();
  answered = Economy::send;
  Economy::send = [](std::string method, std::string path, Json body) -> Task<QKHttpResult> {
    co_await seconds(1);
    Task<QKHttpResult> request = answered(method, path, body);
    co_return co_await request;
  };
  buy(shop);
  stage.run_for(0.5);
  press(Key::escape);
  stage.run_for(3);
  Economy::send = answered;
  ASSERT_EQ(ScreenNav::current(), &shop);
  EXPECT_NE(shop.ceremony(), nullptr);
}

}  // namespace
}  // namespace qm
