#include "ui/extras/battle_nav.h"

#include <gtest/gtest.h>

namespace qm {
namespace {

using Zone = BattleNav::Zone;
using Mode = BattleNav::Mode;
using Kind = NavAction::Kind;
constexpr Vec2 UP{0, -1}, DOWN{0, 1}, LEFT{-1, 0}, RIGHT{1, 0};

struct Spot {
  Zone zone;
  int index;
  bool operator==(const Spot&) const = default;
};
void PrintTo(const Spot& spot, std::ostream* out) { *out << static_cast<int>(spot.zone) << ":" << spot.index; }

BattleNav nav_at(Spot spot, int hand = 5) {
  BattleNav nav;
  nav.configure(BoardLayout::classic(), hand);
  nav.zone = spot.zone, nav.index = spot.index;
  return nav;
}
Spot spot_of(const BattleNav& nav) { return {nav.zone, nav.index}; }

TEST(BattleNavTest, StepsLeadFromZoneToZone) {
  struct Case {
    int hand;
    Spot from;
    Vec2 step;
    Spot to;
  };
  const Case cases[] = {
      {5, {Zone::HAND, 2}, UP, {Zone::OWN_BOARD, 4}},
      {5, {Zone::HAND, 4}, UP, {Zone::OWN_BOARD, 8}},
      {1, {Zone::HAND, 0}, UP, {Zone::OWN_BOARD, 4}},
      {3, {Zone::OWN_BOARD, 8}, DOWN, {Zone::HAND, 2}},
      {3, {Zone::OWN_BOARD, 4}, DOWN, {Zone::HAND, 1}},
      {4, {Zone::OWN_BOARD, 4}, DOWN, {Zone::HAND, 2}},
      {0, {Zone::OWN_BOARD, 4}, DOWN, {Zone::OWN_BOARD, 4}},
      {5, {Zone::OWN_BOARD, 3}, UP, {Zone::RIVAL_BOARD, 3}},
      {5, {Zone::RIVAL_BOARD, 3}, DOWN, {Zone::OWN_BOARD, 3}},
      {5, {Zone::RIVAL_BOARD, 3}, UP, {Zone::PILES, 0}},
      {5, {Zone::PILES, 1}, UP, {Zone::RIVAL_BOARD, 4}},
      {5, {Zone::PILES, 1}, DOWN, {Zone::HUD, 2}},
      {5, {Zone::HUD, 0}, UP, {Zone::PILES, 0}},
      {5, {Zone::HUD, 0}, DOWN, {Zone::HUD, 0}},
      {5, {Zone::HAND, 0}, DOWN, {Zone::HAND, 0}},
      {5, {Zone::HAND, 4}, RIGHT, {Zone::HAND, 4}},
      {5, {Zone::PILES, 0}, LEFT, {Zone::PILES, 0}},
      {5, {Zone::PILES, 0}, RIGHT, {Zone::PILES, 1}},
  };
  for (const Case& step : cases) {
    BattleNav nav = nav_at(step.from, step.hand);
    EXPECT_EQ(nav.move(step.step), !(step.from == step.to));
    EXPECT_EQ(spot_of(nav), step.to) << testing::PrintToString(step.from);
  }
}

TEST(BattleNavTest, ZonesAreCycledAndRemembered) {
  BattleNav nav = nav_at({Zone::HAND, 3});
  EXPECT_TRUE(nav.cycle_zone(-1));
  EXPECT_EQ(spot_of(nav), (Spot{Zone::HUD, 2}));
  nav.move(LEFT);
  nav.cycle_zone(1);
  EXPECT_EQ(spot_of(nav), (Spot{Zone::HAND, 3}));
  nav.cycle_zone(-1);
  EXPECT_EQ(spot_of(nav), (Spot{Zone::HUD, 1}));

  nav.configure(nav.layout, 0);
  nav.cycle_zone(1);
  EXPECT_EQ(spot_of(nav), (Spot{Zone::OWN_BOARD, 4})) << "an empty hand is passed over";
  nav = nav_at({Zone::HAND, 3});
  nav.configure(nav.layout, 0);
  EXPECT_EQ(spot_of(nav), (Spot{Zone::OWN_BOARD, 0})) << "or left";
}

TEST(BattleNavTest, ACardGoesOnlyWhereItIsAccepted) {
  BattleNav nav = nav_at({Zone::HAND, 2});
  std::vector<int> own, rival;
  nav.can_drop = [&](bool on_own, int slot, Mode mode, int carried) {
    EXPECT_EQ(std::pair(mode, carried), std::pair(Mode::CARRY_CARD, 2));
    const std::vector<int>& accepting = on_own ? own : rival;
    return std::find(accepting.begin(), accepting.end(), slot) != accepting.end();
  };
  EXPECT_EQ(nav.confirm().kind, Kind::no_target);
  EXPECT_FALSE(nav.is_carrying());

  rival = {4};
  own = {0, 8};
  EXPECT_EQ(nav.confirm().kind, Kind::carry);
  EXPECT_EQ(spot_of(nav), (Spot{Zone::OWN_BOARD, 0})) << "the own side first, the lower slot of two that are as near";
  nav.move(RIGHT);
  EXPECT_EQ(spot_of(nav), (Spot{Zone::OWN_BOARD, 8}));
  EXPECT_FALSE(nav.move(RIGHT));
  EXPECT_FALSE(nav.move(DOWN));
  nav.cycle_zone(1);
  EXPECT_EQ(spot_of(nav), (Spot{Zone::RIVAL_BOARD, 4}));
  const NavAction drop = nav.confirm();
  EXPECT_EQ(std::tuple(drop.kind, drop.own, drop.index), std::tuple(Kind::drop_slot, false, 4));
  EXPECT_TRUE(nav.is_carrying()) << "until the drop took effect";
  rival.clear();
  EXPECT_EQ(nav.confirm().kind, Kind::no_target);

  EXPECT_EQ(nav.cancel().kind, Kind::carry_cancel);
  EXPECT_EQ(spot_of(nav), (Spot{Zone::HAND, 2}));
  EXPECT_EQ(nav.cancel().kind, Kind::back);
  nav.confirm();
  nav.finish_carry();
  EXPECT_EQ(spot_of(nav), (Spot{Zone::OWN_BOARD, 0})) << "it stays where it dropped";
}

TEST(BattleNavTest, BasesLieBeyondTheBoards) {
  BattleNav nav = nav_at({Zone::HAND, 0});
  nav.own_base = 1, nav.rival_base = 2;
  bool slots = true;
  nav.can_drop = [&](bool own, int slot, Mode, int) { return !own && (slots || slot == BattleNav::BASE); };
  nav.confirm();
  ASSERT_EQ(spot_of(nav), (Spot{Zone::RIVAL_BOARD, 0}));
  EXPECT_TRUE(nav.move(UP));
  EXPECT_EQ(spot_of(nav), (Spot{Zone::HUD, 2}));
  EXPECT_FALSE(nav.move(UP) || nav.move(LEFT));
  const NavAction drop = nav.confirm();
  EXPECT_EQ(std::tuple(drop.kind, drop.own, drop.index), std::tuple(Kind::drop_slot, false, BattleNav::BASE));
  EXPECT_TRUE(nav.move(DOWN));
  EXPECT_EQ(spot_of(nav), (Spot{Zone::RIVAL_BOARD, 0}));

  nav.cancel();
  slots = false;
  EXPECT_EQ(nav.confirm().kind, Kind::carry);
  EXPECT_EQ(spot_of(nav), (Spot{Zone::HUD, 2})) << "the only place that takes it";
  nav.finish_carry();
  EXPECT_EQ(spot_of(nav), (Spot{Zone::HAND, 0}));
}

TEST(BattleNavTest, AnOrderReturnsToTheHand) {
  BattleNav nav = nav_at({Zone::OWN_BOARD, 3});
  nav.order_at = [](int slot) { return slot == 3 ? 7 : -1; };
  nav.can_drop = [](bool own, int slot, Mode, int) { return own && slot == 5; };
  nav.confirm();
  EXPECT_FALSE(nav.move(DOWN)) << "this one can't be taken back";
  nav.can_take_back = [](int order) { return order == 7; };
  EXPECT_TRUE(nav.move(DOWN));
  EXPECT_EQ(nav.detail().kind, Kind::none);
  EXPECT_TRUE(nav.move(UP));
  EXPECT_EQ(spot_of(nav), (Spot{Zone::OWN_BOARD, 5}));
  EXPECT_TRUE(nav.cycle_zone(1));
  const NavAction drop = nav.confirm();
  EXPECT_EQ(std::pair(drop.kind, drop.index), std::pair(Kind::take_back, 7));
  nav.configure(nav.layout, 6);
  nav.finish_carry();
  EXPECT_EQ(spot_of(nav), (Spot{Zone::HAND, 5})) << "at the card that came back";
}

TEST(BattleNavTest, AGlobalSpellNeedsNoPlace) {
  BattleNav nav = nav_at({Zone::HAND, 1});
  bool castable = false;
  nav.is_global_card = [](int) { return true; };
  nav.can_drop_zone = [&](int hand) { return hand == 1 && castable; };
  EXPECT_EQ(nav.confirm().kind, Kind::carry);
  EXPECT_FALSE(nav.move(UP) || nav.move(RIGHT) || nav.cycle_zone(1));
  EXPECT_EQ(nav.confirm().kind, Kind::no_target);
  castable = true;
  const NavAction cast = nav.confirm();
  EXPECT_EQ(std::pair(cast.kind, cast.index), std::pair(Kind::drop_zone, 1));
  nav.finish_carry();
  EXPECT_EQ(spot_of(nav), (Spot{Zone::HAND, 1}));
}

TEST(BattleNavTest, APressMeansWhatLiesThere) {
  struct Case {
    Spot at;
    Kind confirm, detail;
    bool own = true, graveyard = false;
  };
  const Case cases[] = {
      {{Zone::HAND, 1}, Kind::no_card, Kind::open_card},
      {{Zone::OWN_BOARD, 0}, Kind::open_slot, Kind::open_slot},
      {{Zone::OWN_BOARD, 3}, Kind::carry, Kind::open_slot},
      {{Zone::RIVAL_BOARD, 3}, Kind::open_slot, Kind::open_slot, false},
      {{Zone::PILES, 0}, Kind::open_pile, Kind::none},
      {{Zone::PILES, 1}, Kind::open_pile, Kind::none, true, true},
      {{Zone::PILES, 2}, Kind::pile_info, Kind::none, false},
      {{Zone::PILES, 3}, Kind::open_pile, Kind::none, false, true},
      {{Zone::HUD, 1}, Kind::hud, Kind::none},
  };
  for (const Case& press : cases) {
    BattleNav nav = nav_at(press.at);
    nav.can_carry_card = [](int) { return false; };
    nav.order_at = [](int slot) { return slot == 3 ? 7 : -1; };
    nav.can_drop = [](bool, int, Mode, int) { return false; };
    EXPECT_EQ(nav.detail().kind, press.detail);
    const NavAction action = nav.confirm();
    EXPECT_EQ(std::tuple(action.kind, action.own, action.graveyard),
              std::tuple(press.confirm, press.own, press.graveyard))
        << testing::PrintToString(press.at);
    if (action.kind != Kind::carry) continue;
    EXPECT_EQ(std::pair(nav.mode, nav.carried), std::pair(Mode::CARRY_ORDER, 7));
    EXPECT_EQ(nav.confirm().kind, Kind::carry_cancel) << "a second press puts it back";
  }
}

}  // namespace
}  // namespace qm
