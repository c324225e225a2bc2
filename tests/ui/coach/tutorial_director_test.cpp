#include "ui/coach/tutorial_director.h"

#include "ui/coach/coach_layer.h"
#include "ui/coach/coach_marks.h"
#include "ui/toolkit/play.h"
#include "ui/toolkit/screen.h"

namespace qm {
namespace {

TEST(TutorialScriptTest, ItsProblemsAreNamedInOrder) {
  const Json wrong = {{"id", 7}, {"wait_for", "luck"}, {"text", "menu.x"}, {"target", "sky"}, {"screen", "attic"}};
  const std::vector<std::string> battle = {"7: unknown wait_for luck", "7: text is not a tutorial key",
                                           "7: unknown target sky", "7: block_input is not true or false"};
  std::vector<std::string> after = battle;
  after.push_back("7: unknown screen attic");
  const Json none = Json::array(), all = Json::array({wrong});
  const struct {
    Json script;
    std::vector<std::string> problems;
  } CASES[] = {
      {{{"battle", all}, {"after", none}}, battle},
      {{{"battle", none}, {"after", all}}, after},
      {{{"battle", Json::object()}, {"after", Json::array({5})}},
       {"battle: not a list", "after: a step without an id"}},
      {TutorialScript::load_data(), {}},
  };
  for (const auto& one : CASES) EXPECT_EQ(TutorialScript::problems(one.script), one.problems);
  EXPECT_TRUE(TutorialScript::load_data("/nowhere.json").empty());
}

class Coached : public Screen {
 public:
  Coached(std::string_view name, const char* reported) : reported(reported) {
    subject = &add<Control>();
    subject->set_rect({100, 700, 200, 100});
    director = TutorialDirector::attach_screen(*this, name, [this](std::string_view) { return subject; });
  }
  const char* reported;
  Control* subject;
  TutorialDirector* director;
};

class TutorialDirectorTest : public PlayTest {
 protected:
  TutorialDirectorTest() {
    const auto add = [](std::string_view scene, std::string_view name, const char* reported) {
      ScreenNav::add_screen(scene, [=] { return std::make_unique<Coached>(name, reported); });
    };
    add("scenes/shop_screen", "shop", "pack_opened");
    add("scenes/deck_editor", "deck_editor", "next");
    add("scenes/missions_screen", "missions", "next");
    ScreenNav::add_screen(ScreenNav::MAIN_MENU, [] { return std::make_unique<Screen>(); });
    ScreenNav::show(std::make_unique<Screen>());
    stage.settle();
  }
  ~TutorialDirectorTest() override { TutorialDirector::post_index = -1; }

  Screen& screen() { return *static_cast<Screen*>(ScreenNav::current()); }
  Coached* tour() { return dynamic_cast<Coached*>(ScreenNav::current()); }
  static Json step(const char* id, const char* wait, Json block = false) {
    return {{"id", id}, {"text", "tutorial.win"}, {"wait_for", wait}, {"block_input", block}, {"target", "it"}};
  }
};

TEST_F(TutorialDirectorTest, OneReportMovesOneStep) {
  auto& director = screen().add<TutorialDirector>();
  std::vector<bool> ends;
  director.finished.connect([&](bool skipped) { ends.push_back(skipped); });
  director.start(Json::array({step("a", "hit"), step("b", "hit"), step("c", "next")}));
  EXPECT_FALSE(director.notify("deploy"));
  EXPECT_TRUE(director.notify("hit"));
  EXPECT_FALSE(director.layer->next->visible());
  EXPECT_TRUE(director.notify("hit"));
  stage.settle();
  EXPECT_TRUE(director.layer->next->has_focus());
  stage.click(*director.layer->next);
  EXPECT_EQ(ends, std::vector<bool>{false});
  EXPECT_FALSE(director.layer->bubble->visible());
  director.skip();
  EXPECT_EQ(TutorialDirector::saved_state(), "") << "it was over";
}

TEST_F(TutorialDirectorTest, WhatIsSavedDecidesWhetherItIsOffered) {
  const auto offered = [] { return TutorialDirector::should_offer(false, TutorialDirector::saved_state()); };
  EXPECT_TRUE(offered());
  EXPECT_FALSE(TutorialDirector::should_offer(true, ""));
  auto& director = screen().add<TutorialDirector>();
  director.start(Json::array({step("a", "next"), step("b", "hit")}));
  stage.settle();
  const Vec2 next = director.layer->next->global_rect().center(), skip = director.layer->skip->global_rect().center();
  for (int i = 0; i < 3; ++i) stage.click(next);
  EXPECT_TRUE(offered()) << "who presses Next once too often does not skip";
  stage.click(skip);
  EXPECT_EQ(TutorialDirector::saved_state(), "skipped");
  EXPECT_FALSE(offered());
  director.match_over(false);
  EXPECT_EQ(TutorialDirector::saved_state(), "skipped");
  director.match_over(true);
  EXPECT_EQ(TutorialDirector::saved_state(), "done");
  EXPECT_FALSE(offered());
}

TEST_F(TutorialDirectorTest, TheBubbleKeepsAwayFromItsSubject) {
  auto& layer = screen().add<CoachLayer>();
  auto& subject = screen().add<Control>();
  const float middle = stage.size().y / 2, low = stage.size().y - CoachLayer::MARGIN;
  for (const float y : {middle - 1, middle}) {
    subject.set_rect({300, y - 20, 100, 40});
    layer.show_step(step("a", "next"), &subject);
    stage.settle();
    EXPECT_NEAR(y < middle ? layer.bubble->rect().bottom() : layer.bubble->rect().top(),
                y < middle ? low : CoachLayer::MARGIN, 0.5f);
    EXPECT_EQ(layer.frame->rect(), subject.rect().grown(CoachLayer::GLOW_PAD));
    EXPECT_FLOAT_EQ(layer.bubble->rect().center().x, stage.size().x / 2);
  }
  layer.raised = [&subject] { return subject.rect().moved({0, -30}); };
  stage.run_for(0.3);
  EXPECT_EQ(layer.frame->tint.a, 0) << "no line through a card that is held up";
  layer.raised = nullptr;
  stage.run_for(0.3);
  EXPECT_EQ(layer.frame->tint.a, 1);
  subject.set_rect({300, 20, 100, 40});
  press(Key('q'));
  stage.run_for(0.1);
  const Panel& hints = *stage.at_path("/root/InputHub")->all<Panel>().front();
  EXPECT_LT(layer.bubble->global_rect().bottom(), hints.global_rect().top()) << "whoever plays with keys sees Next";

  stage.set_pixels({1080, 1920});
  layer.free_from = [] { return 0.0f; };
  subject.set_rect({-6, -6, 300, 100});
  layer.raised = [] { return Rect(); };
  stage.run_for(0.3);
  EXPECT_LT(layer.bubble->global_rect().bottom(), stage.size().y / 2);
  EXPECT_GT(layer.bubble->global_rect().top(), subject.rect().bottom());
  EXPECT_EQ(layer.frame->tint.a, 1) << "no card is held up";
  subject.free_later();
  stage.run_for(0.1);
  EXPECT_FALSE(layer.frame->visible());
}

TEST_F(TutorialDirectorTest, ASecondPressOnNextReachesNothingElse) {
  int presses = 0;
  Button& below = button(screen(), {{}, stage.size()}, "Below");
  below.on_pressed.connect([&] { ++presses; });
  auto& subject = screen().add<Control>();
  subject.set_rect({300, 20, 100, 40});
  auto& director = screen().add<TutorialDirector>();
  const auto first_has_subject = [&](std::string_view) { return director.index == 0 ? &subject : nullptr; };
  director.start(Json::array({step("low", "next"), step("high", "next"), step("last", "next"), step("end", "hit")}),
                 first_has_subject);
  for (const int index : {1, 2, 3}) {  // the bubble goes to the top, stays there, and loses its button
    stage.run_for(1);
    const Vec2 next = director.layer->next->global_rect().center();
    stage.click(next);
    stage.click(next);
    EXPECT_EQ(director.index, index);
    EXPECT_EQ(presses, 0);
  }
  stage.run_for(1);
  stage.click(stage.size() / 2);
  EXPECT_EQ(presses, 1);

  director.start(Json::array({step("low", "next"), step("high", "hit")}), first_has_subject);
  const Vec2 next = director.layer->next->global_rect().center();
  stage.click(next);
  force_touch_device(true);  // a finger does not rest where it pressed
  stage.run_for(1);
  stage.click(next);
  EXPECT_EQ(presses, 2);
  force_touch_device({});
}

TEST_F(TutorialDirectorTest, AnotherFormOfTheWindowMayHaveAnotherSubject) {
  auto& wide = screen().add<Control>();
  auto& tall = screen().add<Control>();
  wide.set_rect({300, 700, 100, 40});
  tall.set_rect({600, 800, 50, 90});
  auto& director = screen().add<TutorialDirector>();
  director.start(Json::array({step("a", "next")}), [&](std::string_view) { return wide.visible() ? &wide : &tall; });
  stage.settle();
  for (const bool is_wide : {true, false, true}) {
    wide.set_visible(is_wide);
    stage.run_for(0.1);
    EXPECT_EQ(director.layer->frame->rect(), (is_wide ? wide : tall).rect().grown(CoachLayer::GLOW_PAD));
  }
}

TEST_F(TutorialDirectorTest, OnlyABlockingStepKeepsThePointerAway) {
  int presses = 0;
  Button& below = button(screen(), {200, 600, 200, 60}, "Below");
  below.on_pressed.connect([&] { ++presses; });
  auto& layer = screen().add<CoachLayer>();
  for (const auto& [block, expected] : {std::pair<Json, int>{true, 0}, {"true", 1}, {false, 2}}) {
    layer.show_step(step("a", "next", block), nullptr);
    stage.settle();
    stage.click(below.global_rect().center());
    EXPECT_EQ(presses, expected) << block;
  }
}

TEST_F(TutorialDirectorTest, TheTourLeadsFromScreenToScreen) {
  TutorialDirector::begin_post(screen());
  for (const char* wait : {"pack_opened", "next", "next"}) {
    stage.run_for(1);
    ASSERT_TRUE(tour() && tour()->director) << wait;
    EXPECT_EQ(tour()->reported, std::string(wait));
    EXPECT_TRUE(tour()->director->notify(wait));
  }
  EXPECT_EQ(TutorialDirector::post_index, -1);
}

TEST_F(TutorialDirectorTest, TheTourWaitsForWhoLeavesItAndEndsWithASkip) {
  TutorialDirector::begin_post(screen());
  stage.run_for(1);
  screen().go(ScreenNav::MAIN_MENU);
  stage.run_for(1);
  ASSERT_FALSE(tour());
  EXPECT_FALSE(TutorialDirector::attach_screen(screen(), "missions", nullptr));
  screen().go("scenes/shop_screen");
  stage.run_for(1);
  ASSERT_TRUE(tour() && tour()->director) << "it is still its turn";
  tour()->director->skip();
  stage.run_for(1);
  EXPECT_EQ(TutorialDirector::post_index, -1);
  EXPECT_EQ(tour()->reported, std::string("pack_opened")) << "nothing else opens";
}

}  // namespace
}  // namespace qm
