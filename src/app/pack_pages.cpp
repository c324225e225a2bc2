#include "app/pack_pages.h"

#include "app/collection_page.h"
#include "scene/stage.h"
#include "server/game_service_player.h"
#include "ui/packs/pack_opening.h"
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

Task<> swipe(Control& pack, float share) {
  constexpr int STEPS = 12;
  co_await seconds(0.3);
  const Rect seam = pack.find_as<Control>("Pack")->global_rect();
  const Vec2 from = seam.position + seam.size * Vec2(0.02f, 0.175f);
  Stage::get().move_pointer(from);
  Stage::get().press_pointer();
  for (int i = 1; i <= STEPS; ++i) {
    Stage::get().move_pointer(from + Vec2(seam.size.x * share * static_cast<float>(i) / STEPS, 0));
    co_await next_frame();
  }
}

Task<> tear_half(PackOpening& pack) { co_await swipe(pack, 0.5f); }
Task<> tear_open(PackOpening& pack) { co_await swipe(pack, 0.9f); }
Task<> reveal_last(PackOpening& pack) {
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

}  // namespace

std::unique_ptr<Control> make_shop_page() { return shop(); }
std::unique_ptr<Control> make_pack_tear_page() { return ceremony(tear_half); }
std::unique_ptr<Control> make_pack_burst_page() { return ceremony(tear_open); }
std::unique_ptr<Control> make_pack_reveal_page() { return ceremony(reveal_last); }
std::unique_ptr<Control> make_pack_summary_page() { return ceremony(see_all); }

}  // namespace qm
