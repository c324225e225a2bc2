// The shop, a pack on its way from the seal to the last card, and rewards, for developers.
#include "app/ceremony_pages.h"
#include "app/collection_page.h"
#include "app/pages.h"
#include "base/platform.h"
#include "core/catalogue/card_db.h"
#include "core/i18n.h"
#include "scene/stage.h"
#include "server/rules/game_service_player.h"
#include "ui/battle/battle_view.h"
#include "ui/battle/result_overlay.h"
#include "ui/detail/ranked_ui.h"
#include "ui/packs/pack_finish_picker.h"
#include "ui/packs/pack_opening.h"
#include "ui/packs/pack_stage_3d.h"
#include "ui/packs/reward_reveal.h"
#include "ui/packs/rewards_panel.h"
#include "ui/packs/sealed_pack.h"
#include "ui/packs/shop_screen.h"

namespace qm {

namespace {

const Json& pulls() {
  static const Json CARDS = Json::array({
      {{"item", "card:Storm Titan"}, {"rarity", "legendary"}, {"isNew", true}},
      {{"item", "card:Venom Weaver"}, {"rarity", "common"}},
      {{"item", "card:Gate Warden"}, {"rarity", "rare"}, {"isNew", true}},
      {{"item", "card:Kindled Spirit"}, {"rarity", "common"}, {"preset", "repeat:foil"}},
      {{"item", "card:Vengeful Idol"}, {"rarity", "epic"}, {"isNew", true}, {"preset", "holo"}},
  });
  return CARDS;
}

std::unique_ptr<ShopScreen> shop() {
  GamePlayer& player = sign_in_collector();
  player.packs["standard"] = 2;
  return std::make_unique<ShopScreen>();
}

// A pack over the shop, and what the player does with it.
std::unique_ptr<Control> ceremony(Task<> (*play)(PackOpening& pack)) {
  auto screen = shop();
  screen->after(0.1, [shop = screen.get(), play] {
    auto& pack = shop->add<PackOpening>();
    pack.open(pulls(), "collection");
    pack.start(play(pack));
  });
  return screen;
}

// The same pack as the others show, in a finish of its own.
std::unique_ptr<Control> wax_seal(Task<> (*play)(PackOpening& pack)) {
  auto screen = shop();
  screen->after(0.1, [shop = screen.get(), play] {
    auto& pack = shop->add<PackOpening>();
    pack.open(pulls(), "standard", "wax_seal");
    pack.start(play(pack));
  });
  return screen;
}

Task<> swipe(Control& pack, float share) {
  constexpr int STEPS = 12;
  co_await seconds(0.3);
  const auto& sealed = *pack.find_as<SealedPack>("Pack");
  const TearSwipe::Seam seam = sealed.seam();
  const Vec2 from{sealed.global_rect().left() + 0.02f * sealed.size().x, seam[0].y};
  Stage::get().move_pointer(from);
  Stage::get().press_pointer();
  for (int i = 1; i <= STEPS; ++i) {
    Stage::get().move_pointer(from + Vec2(share * sealed.size().x * static_cast<float>(i) / STEPS,
                                          (seam[1].y - seam[0].y) * share * static_cast<float>(i) / STEPS));
    co_await next_frame();
  }
}

Task<> wait(PackOpening& pack) { co_return; }
Task<> tear_half(PackOpening& pack) { co_await swipe(pack, 0.5f); }
Task<> tear_open(PackOpening& pack) { co_await swipe(pack, 0.9f); }
Task<> open_it(PackOpening& pack) {
  co_await seconds(0.1);  // it stands in its place by then
  pack.reveal_next();
}
Task<> reveal_last(PackOpening& pack) {
  co_await seconds(0.1);
  pack.reveal_next();
  co_await seconds(1.4);
  while (pack.front() + 1 < static_cast<int>(pack.cards().size())) {
    pack.reveal_next();
    co_await seconds(0.9);
  }
  pack.reveal_next();
}
Task<> see_all(PackOpening& pack) {
  pack.skip();
  co_return;
}

std::unique_ptr<Control> make_reward_reveal_page() {
  auto screen = make_victory_page();
  screen->after(0.8, [host = screen.get()] {
    RewardReveal::open(host, {.title = tr("rewards.title"),
                              .subtitle = tr("rewards.cards_unlocked_n", 3),
                              .card = CardDB::card_named("Alpha of the Dark Wood")});
  });
  return screen;
}

std::unique_ptr<Control> make_victory_rewards_page() {
  sign_in_collector();
  auto screen = make_victory_page();
  screen->after(0.8, [view = static_cast<BattleView*>(screen.get())] {
    RewardDelta won;
    won.gold = 120, won.dust = 40, won.xp = 85, won.xp_from = 60, won.level_from = won.level_to = 14;
    won.mastery = {{"card:Grand Paladin", 40, 1100, 2, 3}, {"card:Trial by Steel", 24, 200, 1, 1}};
    won.packs = {{"standard", 1}};
    won.items = {"card:Storm Titan", "card:Kraken"};
    view->battle().ui.result->select_tab("rewards");
    auto* panel = view->find_as<RewardsPanel>("RewardsPanel");
    panel->show_delta(won);
    const auto ranked = [](const char* tier, int division, int index, int points) {
      return Json{{"rank", {{"tier", tier}, {"division", division}, {"index", index}, {"points", points}}},
                  {"streak", 3}};
    };
    if (has_option("--ranked"))
      panel->lead_with([before = ranked("silver", 1, 7, 85), after = ranked("gold", 4, 8, 10)] {
        return RankedUI::change_panel(before, after);
      });
    if (auto* reveal = Stage::get().root().find_as<RewardReveal>(RewardReveal::NAME)) reveal->finish();
  });
  return screen;
}

std::unique_ptr<Control> make_pack_finish_page() {
  auto screen = shop();
  screen->after(0.1, [shop = screen.get()] { shop->add<PackFinishPicker>().open("standard", "wax_seal", 5); });
  return screen;
}
std::unique_ptr<Control> make_pack_turns_page() {
  auto page = std::make_unique<ColorBox>(Color::hex("1a1226"));
  page->cover();
  constexpr float TURNS[] = {0, 40, 88, 140, 180}, WIDE = 384;
  for (int i = 0; i < 5 && PackStage3D::available(); ++i) {
    auto& stage = page->add<PackStage3D>();
    stage.setup("standard", false, "wax_seal");
    stage.set_rect({WIDE * static_cast<float>(i), 140, WIDE, 800});
    stage.set_framing(0.7f);
    stage.stop_idle();
    stage.find_as<Node3D>("PackPivot")->rotation = {0, TURNS[i] * 3.14159265f / 180, 0};
  }
  return page;
}
std::unique_ptr<Control> make_shop_page() { return shop(); }
std::unique_ptr<Control> make_pack_sealed_page() { return ceremony(wait); }
std::unique_ptr<Control> make_pack_3d_page() { return wax_seal(tear_half); }
std::unique_ptr<Control> make_pack_tear_page() { return ceremony(tear_half); }
std::unique_ptr<Control> make_pack_burst_page() { return ceremony(tear_open); }
std::unique_ptr<Control> make_pack_pile_page() { return ceremony(open_it); }
std::unique_ptr<Control> make_pack_reveal_page() { return ceremony(reveal_last); }
std::unique_ptr<Control> make_pack_summary_page() { return ceremony(see_all); }

const AddPages PACK_PAGES{
    {"shop", "packs for gold", make_shop_page, 1.5},
    {"pack-finish", "the ring of wrappers from which a pack is taken", make_pack_finish_page, 1.2},
    {"pack-sealed", "a pack that waits to be torn", make_pack_sealed_page, 1.2},
    {"pack-tear", "a pack that is half torn", make_pack_tear_page, 1},
    {"pack-3d", "the same of another finish", make_pack_3d_page, 1},
    {"pack-3d-turns", "a pack from all sides", make_pack_turns_page, 0.1},
    {"pack-burst", "its cards fly out", make_pack_burst_page, 0.86},
    {"pack-pile", "they wait to be turned over", make_pack_pile_page, 3},
    {"pack-reveal", "the last of them is a legendary", make_pack_reveal_page, 11},
    {"pack-summary", "all of them side by side", make_pack_summary_page, 1.5},
    {"reward-reveal", "a card won in a match", make_reward_reveal_page, 1.5},
    {"victory-rewards", "the result of a match and what it has earned; --ranked: also a rank",
     make_victory_rewards_page, 5},
};

}  // namespace
}  // namespace qm
