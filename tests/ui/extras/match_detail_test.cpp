#include "ui/battle/battle_extras.h"
#include "ui/battle/status_drawing.h"
#include "ui/battle/table.h"
#include "ui/board/slot_view.h"
#include "ui/cards/card_cell.h"
#include "ui/cards/explain_popup.h"
#include "ui/detail/card_detail.h"
#include "ui/detail/glossary_screen.h"
#include "ui/extras/extras.h"
#include "ui/extras/settings_modal.h"
#include "ui/hud/pile_modal.h"
#include "ui/hud/reserve_shelf.h"

namespace qm {
namespace {

class MatchDetailTest : public Table {
 protected:
  MatchDetailTest() {
    BattleView::fill_extras = fill_extras;
    open_played();
  }
  ~MatchDetailTest() override { BattleView::fill_extras = nullptr; }
  CardDetail& detail() { return *static_cast<CardDetail*>(battle().extras().detail->modal()); }
  std::string shown_and_closed() {
    const std::string name = detail().is_open() ? detail().current_entry()->name : "";
    press(Key::escape);
    EXPECT_FALSE(detail().is_open());
    return name;
  }
};

TEST_F(MatchDetailTest, AnyCardOfAMatchOpensInLarge) {
  int units = 0;
  for (const bool own : {true, false})
    for (SlotView* view : battle().views_of(own))
      if (const Unit& unit = view->shown_unit()) {
        stage.click(*view);
        stage.settle();
        EXPECT_EQ(shown_and_closed(), unit->def->name);
        ++units;
      }
  EXPECT_GT(units, 0);

  stage.click(grip(0));
  stage.settle();
  EXPECT_EQ(shown_and_closed(), battle().hand_card(0)->name);

  ui().pile_modal->open(true, battle().me(), PileModal::TAB_DECK);
  stage.settle();
  CardView& first = *ui().pile_modal->card_views().front();
  stage.click(first);
  stage.settle();
  EXPECT_EQ(shown_and_closed(), first.def->name);
  EXPECT_TRUE(ui().pile_modal->is_open()) << "one step back, not two";
}

TEST_F(MatchDetailTest, AMercenaryOpensOverThePileItIsChosenFrom) {
  force_touch_device(true);
  stage.device.scale = 2.5f;
  stage.set_pixels({1080, 1920});
  ui().reserve->show_cards({CardDB::card_named("Hired Physician"), CardDB::card_named("Field Medic")});
  stage.settle();
  stage.click(*ui().reserve);
  stage.settle();
  stage.click(*screen().all<CardCell>().back());
  stage.settle();
  EXPECT_EQ(detail().current_entry()->name, "Field Medic");
  stage.click(*detail().close_button);  // fails when something lies over it
  stage.settle();
  EXPECT_FALSE(detail().is_open());
  force_touch_device(false);
}

TEST_F(MatchDetailTest, WhatAPlayerReadsIsNotHandedOnWithTheDevice) {
  MatchConfig::quick_start = true;
  open({.kind = NextMatch::Kind::hotseat});
  stage.run_for(0.5);
  stage.click(*ui().result->primary);
  battle().status().show_toast("not enough mana", true);
  screen().open_hand_detail(0);
  ASSERT_TRUE(detail().is_open());
  battle().extras().detail->open_glossary();
  stage.run_for(TurnFlow::TIME_LIMIT + 1, 1);
  EXPECT_EQ(battle().local, 1);
  EXPECT_FALSE(detail().is_open());
  EXPECT_TRUE(screen().all<GlossaryScreen>().empty()) << "keys would open the gate below it";
  EXPECT_EQ(ui().toast->text(), "");
}

TEST_F(MatchDetailTest, TermsAreExplained) {
  EXPECT_TRUE(battle().extras().detail->open_term("statuses:poison"));
  EXPECT_FALSE(battle().extras().detail->open_term("statuses:nothing"));
}

TEST_F(MatchDetailTest, TheGlossaryLiesOverTheMatchAndLeadsBackToIt) {
  const auto glossary = [&]() -> GlossaryScreen* {
    const std::vector<GlossaryScreen*> all = screen().all<GlossaryScreen>();
    return all.empty() ? nullptr : all.front();
  };
  const auto leave = [&] {
    press(Key::escape);
    EXPECT_EQ(glossary(), nullptr);
    EXPECT_FALSE(screen().is_modal_open());
    EXPECT_FALSE(ui().result->is_open()) << "nobody asked to leave the match";
  };
  for (const bool pad : {true, false}) {
    battle().extras().detail->open_term("battle:priority");
    stage.settle();
    pad ? push(PadButton::left) : press(Key::left);  // from the button that closes it
    pad ? push(PadButton::a) : press(Key::enter);
    ASSERT_NE(glossary(), nullptr);
    stage.run_for(0.2);
    EXPECT_EQ(glossary()->section, "battle");
    EXPECT_GT(glossary()->scroll->scroll().y, 0) << "it begins at the word";
    if (pad) leave();
  }
  EXPECT_TRUE(screen().is_modal_open());
  battle().extras().detail->open_glossary();
  EXPECT_EQ(screen().all<GlossaryScreen>().size(), 1);
  leave();

  stage.click(*ui().settings_button);
  stage.settle();
  stage.click(*screen().all<SettingsModal>().front()->glossary_button);
  stage.settle();
  ASSERT_NE(glossary(), nullptr);
  EXPECT_EQ(glossary()->section, "keywords");
  leave();
}

}  // namespace
}  // namespace qm
