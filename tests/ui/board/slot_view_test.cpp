#include "ui/board/slot_view.h"

#include "core/catalogue/card_db.h"
#include "core/i18n.h"
#include "core/texts/text_colors.h"
#include "ui/cards/card_view.h"
#include "ui/effects/pentagon_glow.h"
#include "ui/toolkit/play.h"

namespace qm {
namespace {

using Kind = SlotEvent::Kind;

class SlotTest : public PlayTest {
 protected:
  explicit SlotTest(bool motion = true) : PlayTest(motion) {}

  SlotView& slot(bool own = true, int index = 1) {
    auto made = std::make_unique<SlotView>();
    made->is_own = own, made->slot_index = index, made->board = &host;
    made->view_event.connect([this](const SlotEvent& event) { events.push_back(event.kind); });
    SlotView& view = stage.root().adopt(std::move(made));
    view.set_rect({{300, 300}, SlotView::SIZE});
    stage.settle();
    return view;
  }
  static Unit unit(const char* name, const std::function<void(BattleUnit&)>& change = nullptr) {
    Unit made = BattleUnit::make(CardDB::card_named(name), 0, 1, BoardLayout::classic());
    if (change) change(*made);
    return made;
  }
  static SlotShow shows(Unit unit, std::vector<IncomingOrder> incoming = {}) {
    SlotShow show;
    show.unit = std::move(unit), show.incoming = std::move(incoming);
    return show;
  }
  static SlotShow order(const char* name, bool hidden = false) {
    SlotShow show;
    show.placed = CardDB::card_named(name), show.hidden = hidden;
    return show;
  }
  int count(Kind kind) const { return static_cast<int>(std::count(events.begin(), events.end(), kind)); }

  BattleHost host;
  std::vector<Kind> events;
};

// ----- What it shows

TEST_F(SlotTest, ADeadUnitGivesWayToWhatElseIsThere) {
  SlotView& view = slot();
  const Unit dead = unit("Line Captain", [](BattleUnit& captain) { captain.dead = true; });
  SlotShow show = order("Line Captain", true);
  show.unit = dead;
  view.render(show);
  EXPECT_TRUE(view.shows_hidden_order());
  EXPECT_TRUE(view.shown_placed()->empty());
  show.hidden = false;
  view.render(show);
  EXPECT_FALSE(view.shows_hidden_order());
  EXPECT_EQ(view.shown_placed()->name, "Line Captain");
  view.render(shows(dead));
  EXPECT_EQ(view.shown_unit(), nullptr);
  EXPECT_EQ(view.shown_text().hint, tr("battle.center"));
  EXPECT_EQ(view.terms(), Terms{"battle:center"});
}

TEST_F(SlotTest, NumbersForetellWhatPendingOrdersDo) {
  const CardRef spell = CardDB::card_named("Trial by Steel");
  const auto coming = [&](int atk, int hp, int shield) { return IncomingOrder{spell, {atk, hp, shield, {}}}; };
  const struct {
    int hp, shield;
    std::vector<IncomingOrder> incoming;
    std::string atk, health, shield_text, mark;
    int face_shield;
  } cases[] = {
      {4, 0, {}, "2", "4", "", "", 0},
      {3, 0, {}, "2", "3", "", "✖", 0},
      {4, 0, {coming(0, -2, 0)}, "2", "4→2", "", "▼", 0},
      {4, 0, {coming(2, 3, 0), coming(-2, -3, 0)}, "2", "4", "", "", 0},
      {4, 0, {coming(2, 0, 2)}, "2→4", "4", "0→2", "", 2},
      {4, 1, {coming(0, 0, -3)}, "2", "4", "1→0", "", 0},
  };
  SlotView& view = slot();
  for (const auto& c : cases) {
    view.render(shows(unit("Line Captain", [&](BattleUnit& captain) { captain.hp = c.hp, captain.shield = c.shield; }),
                      c.incoming));
    const SlotView::Texts texts = view.shown_text();
    EXPECT_EQ(texts.atk, c.atk);
    EXPECT_EQ(texts.hp, c.health);
    EXPECT_EQ(texts.shield, c.shield_text);
    EXPECT_EQ(texts.hp_mark, c.mark);
    EXPECT_EQ(SlotView::lab_of(view.face_args()).stats.shield, c.face_shield);
  }
}

TEST_F(SlotTest, HarmThatIsOnItsWayIsNoGain) {
  SlotView& view = slot(false);
  const std::string note = "for 1 turn";
  for (const auto& [spell, category] : {std::pair("Thunder Stun", "debuff"), {"Liquid Shield", "buff"}}) {
    view.render(shows(unit("Line Captain"), {{CardDB::card_named(spell), {.notes = {note}}}}));
    const std::vector<RichText*> texts = view.all<RichText>();
    EXPECT_TRUE(std::any_of(texts.begin(), texts.end(), [&](const RichText* text) {
      return text->text().find(TextColors::tag(category, note)) != std::string::npos;
    })) << spell;
  }
}

TEST_F(SlotTest, WhatHasNoNumbersShowsNone) {
  SlotView& view = slot();
  view.render(shows(unit("Rampart")));
  ASSERT_TRUE(view.shown_unit()->is_structure());
  EXPECT_EQ(view.shown_text().atk, "");
  view.render(order("Trial by Steel"));
  EXPECT_EQ(view.shown_text().hp, "");
  EXPECT_FLOAT_EQ(SlotView::lab_of(view.face_args()).alpha, SlotView::PLACED_ALPHA);
  view.render(shows(unit("Line Captain", [](BattleUnit& captain) { captain.is_token = true; })));
  EXPECT_EQ(view.shown_text().name, "Line Captain (token)");
  EXPECT_EQ(view.tooltip, "Line Captain");
}

// ----- Keywords

TEST_F(SlotTest, ALostBarrierBreaksOnlyOnTheSameCard) {
  SlotView& view = slot();
  const auto shielded = [](BattleUnit& unit) { unit.barrier = true; };
  view.render(shows(unit("Line Captain", shielded)));
  events.clear();
  view.render(shows(unit("Line Captain")));
  EXPECT_EQ(events, (std::vector{Kind::keyword_break, Kind::render}));
  view.render(shows(unit("Line Captain", shielded)));
  events.clear();
  view.render(shows(unit("Gate Warden")));
  EXPECT_EQ(count(Kind::keyword_break), 0);
}

TEST_F(SlotTest, AGainStaysWithItsCard) {
  SlotView& view = slot();
  EXPECT_FALSE(view.play_gain("gain_red", "gain")) << "nothing is there";
  view.render(order("Line Captain"));
  ASSERT_TRUE(view.play_gain("gain_red", "gain"));
  view.render(shows(unit("Line Captain")));
  events.clear();
  view.keyword_acts({"gain_red", "taunt"});
  EXPECT_EQ(count(Kind::keyword), 1) << "the gain is still shown, the other keyword is not there";
  view.render({});
  view.render(shows(unit("Line Captain")));
  events.clear();
  view.keyword_acts({"gain_red"});
  EXPECT_EQ(count(Kind::keyword), 0);
}

// ----- Motions

TEST_F(SlotTest, ALungeStrikesInTimeAndNeverTooFar) {
  const struct {
    bool heavy;
    const char* style;
    float distance;
    double pace, strikes;
    float reach;
  } cases[] = {{false, "", 100, 1, 0.44, 42},     {true, "", 100, 1, 0.56, 50},
               {false, "", 1000, 1, 0.44, 110},   {true, "", 1000, 0.5, 0.28, 130},
               {false, "dash", 100, 1, 0.44, 60}, {false, "dash", 1000, 1, 0.44, 170}};
  for (const auto& c : cases) {
    SlotView& view = slot();
    double struck = -1;
    const double start = stage.time();
    view.impacted.connect([&] { struck = stage.time() - start; });
    view.lunge(view.global_rect().center() + Vec2(c.distance, 0), c.pace, c.heavy, c.style);
    for (int i = 0; i < 400 && struck < 0; ++i) stage.frame(1 / 200.0);
    EXPECT_NEAR(struck, c.strikes, 0.011) << c.style << c.distance;
    EXPECT_NEAR(view.display().pixels.x, c.reach, 1) << c.style << c.distance;
    stage.run_for(1);
    EXPECT_EQ(view.display().pixels, Vec2());
    EXPECT_EQ(view.layer(), 0);
    view.free_later();
  }
}

TEST_F(SlotTest, ARevealEndsBeforeAnotherBegins) {
  SlotView& view = slot(false);
  view.render(order("Line Captain", true));
  int landed = 0;
  view.reveal_slam(unit("Line Captain"), 1, [&] { ++landed; });
  stage.run_for(0.2);
  EXPECT_EQ(view.layer(), Fx::OVER_CHROME_Z);
  view.render(order("Line Captain", true));
  stage.run_for(0.05);
  EXPECT_NE(view.display().scale, Vec2(1, 1)) << "a render does not end it";
  view.cancel_reveal();
  EXPECT_EQ(view.display().scale, Vec2(1, 1));
  EXPECT_EQ(view.layer(), 0);
  view.reveal_slam(
      unit("Line Captain"), 0.5, [&] { ++landed; }, "slam");
  stage.run_for(1);
  EXPECT_EQ(landed, 1);
  EXPECT_EQ(view.shown_stats().name, "Line Captain");
  EXPECT_EQ(view.display().scale, Vec2(1, 1));
}

TEST_F(SlotTest, AUnitThatStrikesAsItIsRevealedStaysAboveTheBoard) {
  SlotView& view = slot();
  view.render(order("Line Captain", true));
  view.reveal_slam(unit("Line Captain"), 1, nullptr);
  stage.run_for(0.75);
  view.lunge({900, 300});
  stage.run_for(0.4);
  EXPECT_EQ(view.layer(), Fx::OVER_CHROME_Z);
  EXPECT_NE(view.display().pixels, Vec2());
  stage.run_for(1);
  EXPECT_EQ(view.layer(), 0);
  EXPECT_EQ(view.display().scale, Vec2(1, 1));
  EXPECT_EQ(view.display().pixels, Vec2());
}

TEST_F(SlotTest, ARenderCancelsATurnThatHasNotShownTheBack) {
  SlotView& view = slot();
  view.render(order("Line Captain"));
  int turned = 0;
  const auto show_back = [&] { ++turned, view.render(order("Line Captain", true)); };
  view.turn_face_down(show_back);
  stage.run_for(0.05);
  view.render(order("Line Captain"));
  stage.run_for(0.5);
  EXPECT_EQ(turned, 0);
  EXPECT_EQ(view.display().scale, Vec2(1, 1));
  view.turn_face_down(show_back);
  stage.run_for(0.5);
  EXPECT_EQ(turned, 1);
  EXPECT_TRUE(view.shows_hidden_order());
}

TEST_F(SlotTest, AUnitThatRisesAgainDoesNotFadeWithTheFallenOne) {
  SlotView& view = slot();
  for (const bool ghost : {false, true}) {
    view.render(shows(unit("Pale Wisp")));
    if (ghost)
      view.show_ghost("Pale Wisp");
    else
      view.vanish();
    stage.run_for(0.3);
    view.render(shows(unit("Pale Wisp")));
    stage.run_for(1);
    EXPECT_EQ(view.shown_stats().name, "Pale Wisp");
    EXPECT_EQ(view.tint, Color(1, 1, 1));
    EXPECT_EQ(view.display().scale, Vec2(1, 1));
  }
}

TEST_F(SlotTest, AMomentLeavesTheSlotAsItWas) {
  SlotView& view = slot();
  view.render(shows(unit("Pale Wisp")));
  view.pop_in();
  view.play_moment({CardMomentFx::preset_sequence("drain")});
  stage.run_for(0.3);
  EXPECT_TRUE(view.is_playing_moment());
  EXPECT_NE(view.scale(), Vec2(1, 1));
  stage.run_for(1);
  EXPECT_FALSE(view.is_playing_moment());
  EXPECT_EQ(view.scale(), Vec2(1, 1));
  EXPECT_EQ(view.tint.a, 1) << "although it faded while the unit still arrived";
  events.clear();
  view.play_moment({});
  EXPECT_TRUE(events.empty());
}

class StillSlotTest : public SlotTest {
 protected:
  StillSlotTest() : SlotTest(false) {}
};

TEST_F(StillSlotTest, WithoutAnimationsEveryMotionEndsAtOnce) {
  SlotView& view = slot();
  view.render(order("Line Captain", true));
  events.clear();
  view.reveal_slam(unit("Line Captain"), 1, [] { FAIL() << "there is no impact"; });
  EXPECT_EQ(events, std::vector{Kind::render});
  int struck = 0;
  view.impacted.connect([&] { ++struck; });
  view.lunge({900, 300});
  EXPECT_EQ(struck, 1);
  view.pop_in();
  EXPECT_EQ(view.tint, Color(1, 1, 1));
  view.vanish();
  EXPECT_TRUE(view.shown_stats().empty());
  bool turned = false;
  view.turn_face_down([&] { turned = true; });
  EXPECT_TRUE(turned);
}

// ----- Pointer

TEST_F(SlotTest, ATooltipClosesWhenItsNumbersAreOutdated) {
  SlotView& view = slot();
  view.render(shows(unit("Line Captain")));
  stage.move_pointer(view.global_rect().center());
  stage.run_for(1);
  ASSERT_TRUE(stage.tooltip());
  view.render(shows(unit("Line Captain", [](BattleUnit& captain) { captain.hp = 1; })));
  stage.run_for(0.1);
  EXPECT_FALSE(stage.tooltip());
}

TEST_F(SlotTest, ATapClicksADragDoesNot) {
  int clicks = 0;
  host.slot_clicked = [&](int index, bool own) { clicks += index == 1 && !own; };
  SlotView& view = slot(false);
  view.render(shows(unit("Line Captain")));
  const Vec2 middle = view.global_rect().center();
  stage.click(middle);
  EXPECT_EQ(clicks, 1);
  stage.drag(middle, middle + Vec2(60, 0));
  EXPECT_EQ(clicks, 1);
  stage.click(view.global_transform() * Vec2(23, 160));
  EXPECT_EQ(clicks, 1) << "the attack badge explains itself";
}

TEST_F(SlotTest, OnlyAnOwnOpenOrderCanBeDraggedAway) {
  int begun = 0, ended = 0;
  bool allowed = true;
  host.pending_order_at = [&](int) { return allowed ? 3 : -1; };
  host.begin_order_drag = [&](int order) { begun += order == 3; };
  host.end_drag = [&] { ++ended; };
  const auto drag = [&](SlotView& view) {
    const Vec2 middle = view.global_rect().center();
    stage.drag(middle, middle + Vec2(500, 0));
    view.free_later();
    return std::pair(std::exchange(begun, 0), std::exchange(ended, 0));
  };
  const auto with = [&](bool own, const SlotShow& show) -> SlotView& {
    SlotView& view = slot(own);
    view.render(show);
    return view;
  };
  EXPECT_EQ(drag(with(true, order("Line Captain"))), std::pair(1, 1));
  EXPECT_EQ(drag(with(false, order("Line Captain"))), std::pair(0, 0));
  EXPECT_EQ(drag(with(true, order("Line Captain", true))), std::pair(0, 0));
  EXPECT_EQ(drag(with(true, shows(unit("Line Captain")))), std::pair(0, 0));
  allowed = false;
  EXPECT_EQ(drag(with(true, order("Line Captain"))), std::pair(0, 0));
}

TEST_F(SlotTest, TheStrongestReasonLightsIt) {
  Material::allow_without_display(true);
  Fx::force_shaders = 1;
  SlotView& view = slot();
  view.render(shows(unit("Line Captain")));
  PentagonGlow& glow = *view.all<PentagonGlow>().front();
  const auto level = [&] {
    stage.run_for(0.2);
    return glow.level();
  };
  EXPECT_EQ(level(), 0);
  view.set_finger_hover(true);
  EXPECT_FLOAT_EQ(level(), 1.1f);
  view.highlight(true);
  EXPECT_FLOAT_EQ(level(), 2);
  view.set_finger_hover(false);
  EXPECT_FLOAT_EQ(level(), 1.2f);
  view.lunge({900, 300});
  EXPECT_FLOAT_EQ(level(), 1.7f);
  stage.run_for(2);
  events.clear();
  view.highlight(true);
  EXPECT_TRUE(events.empty()) << "it was already";
  view.dim(true);
  EXPECT_EQ(view.tint, Color(1, 1, 1));
  view.highlight(false);
  view.render({});
  EXPECT_EQ(view.tint, SlotView::DIMMED) << "the match may be drawn anew during a drag";
  view.set_finger_hover(true);
  EXPECT_EQ(level(), 0) << "an empty slot does not glow";
}

}  // namespace
}  // namespace qm
