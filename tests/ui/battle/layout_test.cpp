#include "core/presentation/presentation_layout.h"
#include "core/presentation/presentation_tokens.h"
#include "ui/battle/battle_layout.h"
#include "ui/battle/state_drawing.h"
#include "ui/battle/status_drawing.h"
#include "ui/battle/table.h"
#include "ui/board/hand_fan.h"
#include "ui/hud/essence_row.h"
#include "ui/hud/life_ring.h"
#include "ui/hud/pending_orders.h"
#include "ui/hud/pile_modal.h"
#include "ui/hud/player_hud.h"
#include "ui/hud/reserve_shelf.h"
#include "ui/toolkit/touch_kit.h"

namespace qm {
namespace {

class LayoutTest : public Table {
 protected:
  void open_planning(const std::string& board = "classic") {
    open_played({.board = board});
    stage.run_for(0.1);
  }
  void put_phone_away() {
    force_touch_device(false);
    stage.device.scale = 1;
    PresentationBreakpoints::forced.clear();
    stage.set_pixels({1920, 1080});
  }
};

TEST_F(LayoutTest, TheBoardFillsTheRoomBetweenTheHands) {
  for (const Vec2 window : {Vec2(1920, 1080), Vec2(1280, 720), Vec2(2560, 1080)})
    for (const char* board : {"classic", "line7", "narrow_flank"}) {
      stage.set_pixels(window);
      open_planning(board);
      SCOPED_TRACE(std::string(board) + " in " + number_text(window.x) + " x " + number_text(window.y));
      const Rect room = ui().middle->global_rect(), arena = ui().board->global_rect();
      EXPECT_LE(ui().board->minimum_size().x, room.size.x + 0.5f);
      EXPECT_LE(arena.bottom(), ui().hand_zone->global_rect().top());
      const float cell = ui().board->player_slots[0]->cell_size().x / SlotView::SIZE.x;
      EXPECT_GE(cell, BattleLayout::MIN_CELL_SCALE - 0.001f);
      for (const bool own : {true, false})
        for (const SlotView* view : battle().views_of(own)) {
          EXPECT_EQ(view->cell_size(), ui().board->player_slots[0]->cell_size());
          EXPECT_TRUE(arena.grown(1).contains(view->global_rect().center()));
        }
    }
}

TEST_F(LayoutTest, TheRivalsHandMakesWayForMercenaries) {
  open_planning();
  BattleState& match = *battle().state();
  match.players[1].hand.resize(9, CardDB::card_named("Mend"));
  const auto draw = [this] {
    battle().drawing().refresh();
    stage.run_for(0.2);
  };
  draw();
  const Rect alone = ui().rival_fan->global_rect();
  for (const char* name : {"Field Medic", "Lance Rider", "Mend"}) match.reserve.push_back(CardDB::card_named(name));
  draw();
  ASSERT_TRUE(ui().reserve->shown());
  for (const Control* card : ui().rival_fan->cards())
    EXPECT_GE(card->global_rect().left(), ui().reserve->global_rect().right());
  match.reserve.clear();
  draw();
  EXPECT_EQ(ui().rival_fan->global_rect(), alone);
}

TEST_F(LayoutTest, OnAPhoneNothingLiesOverAnotherPart) {
  for (const Vec2 pixels :
       {Vec2(1080, 1920), Vec2(1080, 2400), Vec2(1080, 1440), Vec2(2400, 1080), Vec2(1920, 1080), Vec2(1440, 1080)})
    for (const char* board : {"classic", "line7", "big_center"}) {
      hold_phone(pixels);
      open_planning(board);
      SCOPED_TRACE(std::string(board) + " in " + number_text(pixels.x) + " x " + number_text(pixels.y));
      const Rect window({}, stage.size());
      const std::vector<Rect> parts = {ui().you_hud->global_rect(),        ui().rival_hud->global_rect(),
                                       ui().board->global_rect(),          ui().hand_box->resting_rect().grown(-6),
                                       ui().lock_button->global_rect(),    ui().toolbar->global_rect(),
                                       ui().toolbar_buttons->global_rect()};
      for (size_t i = 0; i < parts.size(); ++i) {
        EXPECT_EQ(parts[i].clipped(window), parts[i]) << "part " << i;
        for (size_t k = 0; k < i; ++k) EXPECT_FALSE(parts[i].grown(-1).overlaps(parts[k])) << i << " over " << k;
      }
      EXPECT_NEAR(ui().lock_button->global_rect().bottom(), window.bottom(), 10) << "no room is left below";
    }
}

TEST_F(LayoutTest, OnAnUprightPhoneTheLongestMessageFillsTheLockButton) {
  I18n::set_language("es");  // its texts are the longer ones
  hold_phone({1080, 1920});
  open_planning();
  const Button& lock = *ui().lock_button;
  const std::string name = lock.text();
  battle().status().show_hint(tr("battle.drag_order_hint") + " " + tr("battle.drag_order_cascade", 2));
  stage.settle();
  EXPECT_LE(lock.global_rect().bottom(), stage.size().y);
  battle().status().end_hint();
  EXPECT_EQ(lock.text(), name);
}

TEST_F(LayoutTest, TheHintsOfAKeyboardHaveTheirOwnPlaceInATallWindow) {
  stage.set_pixels({1080, 1920});
  open_planning();
  press(Key::right);
  stage.run_for(0.2);
  const Rect free({}, stage.size() - Vec2(0, InputHub::bar_room()));
  EXPECT_LT(free.size.y, stage.size().y);
  EXPECT_EQ(ui().lock_button->global_rect().clipped(free), ui().lock_button->global_rect());
  for (const Label* line : stage.at_path("/root/InputHub")->all<Label>())
    EXPECT_TRUE(!line->shown() || line->global_rect().size.x < free.size.x) << line->text();
}

TEST_F(LayoutTest, TheBadgeOfAnUprightPhoneMovesNothingBesideTenMana) {
  I18n::set_language("es");  // its word is the longer one
  hold_phone({1080, 1920});
  open_planning();
  std::vector<std::vector<Rect>> places;
  for (const int first : {0, 1}) {
    for (PlayerState& player : battle().state()->players) player.mana = player.max_mana = 10;
    battle().state()->reveal_first = first;
    battle().drawing().refresh();
    stage.run_for(2);
    EXPECT_TRUE(ui().hud(first == 0)->priority_chip->visible());
    places.push_back({ui().you_hud->pile_row->global_rect(), ui().rival_hud->life_ring->global_rect()});
  }
  EXPECT_EQ(places[0], places[1]);
}

TEST_F(LayoutTest, EssenceWithoutAColourIsPressedWithoutTakingRoomOnAPhone) {
  hold_phone({1080, 1920});
  open_planning();
  PlayerHud& hud = *ui().you_hud;
  const Rect place = hud.global_rect();
  hud.set_essence({2, 1, 1, 0}, {EssenceKind::green, EssenceKind::red, EssenceKind::yellow}, {}, 2);
  stage.run_for(0.2);
  const Control& sign = *hud.essence_row->unassigned_button;
  EXPECT_EQ(hud.global_rect(), place);
  EXPECT_LE(sign.global_rect().bottom(), place.bottom());
  EXPECT_EQ(stage.control_at(sign.global_rect().center() - Vec2{0, TouchKit::PHONE_TARGET / 2}), &sign);
}

TEST_F(LayoutTest, APhoneThatIsTurnedAndBecomesAWindowAgainLooksAsBefore) {
  open_planning();
  const auto places = [&] {
    std::vector<Rect> all;
    for (Control* part : std::initializer_list<Control*>{ui().you_hud, ui().rival_hud, ui().board, ui().hand_box,
                                                         ui().rival_fan, ui().lock_button, ui().toolbar, ui().toast})
      all.push_back(part->global_rect());
    all.push_back(ui().pending->stack_rect());
    return all;
  };
  const std::vector<Rect> before = places();
  ASSERT_FALSE(before.back().empty());
  constexpr std::array PHONES = {Vec2(1080, 1920), Vec2(2400, 1080)};
  std::vector<Rect> locks;
  for (const Vec2 pixels : PHONES) {
    hold_phone(pixels);
    stage.run_for(0.1);
    locks.push_back(ui().lock_button->global_rect());
    EXPECT_NE(places(), before);
  }
  put_phone_away();
  stage.run_for(0.1);
  EXPECT_EQ(places(), before);
  for (size_t i = 0; i < PHONES.size(); ++i) {
    hold_phone(PHONES[i]);
    open_planning();
    EXPECT_EQ(ui().lock_button->global_rect(), locks[i]) << "where it is in a match that begins there";
  }
}

TEST_F(LayoutTest, AWindowMadeNarrowDuringAMatchShowsAllOfIt) {
  open_planning();
  for (const Vec2 pixels : {Vec2(960, 1040), Vec2(640, 720), Vec2(500, 900)}) {
    stage.set_pixels(pixels);
    stage.run_for(0.2);
    SCOPED_TRACE(number_text(pixels.x) + " x " + number_text(pixels.y));
    const Rect window = Rect({}, stage.size()).grown(0.1f);
    for (const Control* part : std::initializer_list<Control*>{ui().you_hud, ui().board, ui().lock_button})
      EXPECT_EQ(part->global_rect().clipped(window), part->global_rect()) << part->name;
  }
}

TEST_F(LayoutTest, PhonesInLandscapeGetTheCompactForm) {
  EXPECT_FALSE(BattleLayout::is_compact({1600, 1000}));
  force_touch_device(true);
  EXPECT_TRUE(BattleLayout::is_compact({1600, 1000}));
  EXPECT_FALSE(BattleLayout::is_compact({1500, 1000}));
  open_planning();
  EXPECT_EQ(ui().toolbar_buttons->parent(), ui().toolbar_head);
  EXPECT_FLOAT_EQ(ui().you_hud->scale().x, BattleLayout::PHONE_HUD_SCALE.compact);
}

TEST_F(LayoutTest, AnotherBoardTakesTheOldOnesPlace) {
  open_planning();
  battle().session = PlayedMatch{.board = "line5"}.play();
  battle().layout_part().sync_board();
  battle().drawing().refresh();
  stage.run_for(0.2);
  EXPECT_EQ(battle().views_of(true).size(), 5u);
  const float board = ui().board->global_rect().center().y;
  EXPECT_GT(board, ui().top_band->global_rect().bottom());
  EXPECT_LT(board, ui().hand_zone->global_rect().top());
}

TEST_F(LayoutTest, TheLayoutDocumentReachesModalsAndHands) {
  PresentationLayout::use(parse_json(R"({"base": {"modal.pile": {"scale": 1.2}, "own_hand": {"layer": 3}}})"));
  open_planning();
  EXPECT_FLOAT_EQ(ui().pile_modal->panel->display().scale.x, 1.2f);
  EXPECT_EQ(ui().hand_zone->layer(), 3);
}

TEST_F(LayoutTest, TheLockTellsWhetherAnythingIsLeftToDo) {
  open_planning();
  EXPECT_FALSE(battle().status().lock_ready);
  EXPECT_FALSE(ui().lock_button->disabled());
  battle().state()->players[0].mana = 0;
  battle().drawing().refresh();
  EXPECT_TRUE(battle().status().lock_ready) << "every card is too dear";
  battle().state()->players[0].locked = true;
  battle().drawing().refresh();
  EXPECT_TRUE(ui().lock_button->disabled());
}

}  // namespace
}  // namespace qm
