// Badges, progress, glow, liquid bar and the screen header.
#include "base/json.h"
#include "core/player/economy.h"
#include "core/player/reward_texts.h"
#include "core/texts/text_colors.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/glow_overlay.h"
#include "ui/toolkit/liquid_bar.h"
#include "ui/toolkit/play.h"
#include "ui/toolkit/progress_ui.h"
#include "ui/toolkit/screen_header.h"
#include "ui/toolkit/stat_layout.h"
#include "ui/toolkit/ui_theme.h"
#include "ui/toolkit/ui_widgets.h"

namespace qm {
namespace {

// Checks small toolkit controls against fixed expected values. Plain results are compared
// directly, while animated controls hang under root and are read after stage.run_for has moved
// time on, so the steps within those tests build on one another. The header tests also lay out a
// host by frames, with the player's figures coming from Economy.
class ToolkitWidgetsTest : public PlayTest {
 protected:
  // Joins the labels without a separator, so a number and its arrow in separate labels would still
  // read as "2▼".
  static std::string text_of(const Control& control) {
    std::string all;
    for (const Label* label : control.all<Label>()) all += label->text();
    return all;
  }
  Control& root = stage.root();
};

TEST_F(ToolkitWidgetsTest, HealthColours) {
  constexpr Color AMBER{0.95f, 0.72f, 0.25f};
  // The limits belong to the lower band: 5 of 10 is already amber and 25 of 100 already has the
  // enemy colour, while 6 of 10 is still good.
  EXPECT_EQ(UIWidgets::health_color(6, 10), UITheme::GOOD);
  EXPECT_EQ(UIWidgets::health_color(5, 10), AMBER);
  EXPECT_EQ(UIWidgets::health_color(25, 100), UITheme::ENEMY);
  // A maximum of zero gives no ratio to judge, and the good colour is expected.
  EXPECT_EQ(UIWidgets::health_color(3, 0), UITheme::GOOD);
}

TEST_F(ToolkitWidgetsTest, BadgesShowTheirTone) {
  const Color base{1, 0.6f, 0.2f};
  const auto badge = UIWidgets::badge("4", base, 14, 25);
  // Looks the style up on each call, so a check after set_stat_badge reads the style in force by
  // then, even if the object was replaced.
  const auto disc = [&]() -> FlatStyle& { return dynamic_cast<FlatStyle&>(*badge->theme_style("panel")); };
  // 12 is the size 25 halved as a whole number. Note that badge takes 14 before 25 and
  // set_stat_badge takes them the other way round.
  EXPECT_EQ(disc().radius, Sides(12));
  UIWidgets::set_stat_badge(*badge, "2", base, "down", 25, 14);
  EXPECT_EQ(text_of(*badge), "2▼");
  EXPECT_EQ(disc().fill, TextColors::BADGE_FILL);
  EXPECT_EQ(disc().border_color, TextColors::tone_color("down"));
  // The same badge is used again, which shows that "same" takes back the arrow and the fill left
  // by "down".
  UIWidgets::set_stat_badge(*badge, "4", base, "same", 25, 14);
  EXPECT_EQ(text_of(*badge), "4");
  EXPECT_EQ(disc().fill, base);
  // The shield is centred over the given rect and ends 2 above it: the middle is -40 + 15 = -25,
  // less half of 20 is -35, and -40 - 20 - 2 = -62.
  EXPECT_EQ(StatLayout::shield_rect({-40, -40, 30, 30}, 20), Rect(-35, -62, 20, 20));
}

TEST_F(ToolkitWidgetsTest, ABadgeHoldsItsWholeNumber) {
  for (const char* level : {"1", "99", "1000", "9999"})
    EXPECT_LT(UIWidgets::badge(level, {1, 1, 1}, 30, 72)->child_as<Label>("Text")->minimum_width(), 64) << level;
}

TEST_F(ToolkitWidgetsTest, RewardsHaveMarkAndText) {
  // A reward names its kind either by key or by type and amount. A pack wins over dust in the same
  // reward, an id such as "relic" is shown as it stands, and preset ids become capitalised words.
  const std::pair<Json, std::string> CASES[] = {{{{"pack", "standard"}, {"dust", 5}}, "▣ Standard pack"},
                                                {{{"pack", "relic"}}, "▣ relic"},
                                                {{{"type", "DUST"}, {"amount", 5}}, "✦ 5 dust"},
                                                {{{"dust", 7}}, "✦ 7 dust"},
                                                {{{"gold", 150}}, "◆ 150 gold"},
                                                {{{"preset", "golden_relief"}}, "◈ Golden Relief"},
                                                {{{"preset", "moon_dust"}}, "◈ Moon Dust"},
                                                {{{"type", "PACK"}, {"amount", 2}}, "▣ ×2"}};
  for (const auto& [reward, text] : CASES) EXPECT_EQ(text_of(*ProgressUI::reward_chip(reward)), text);
}

TEST_F(ToolkitWidgetsTest, MissionsAreNamedAfterWhatTheyCount) {
  // Each mission built here also carries "Own title", so that text in a result means no sentence
  // was made from the objective.
  const auto title = [](const char* objective) {
    return mission_title({{"title", "Own title"}, {"objectives", Json::array({parse_json(objective)})}});
  };
  EXPECT_EQ(title(R"({"event":"MATCH_WON","filters":{"mode":"pvp"},"target":3})"),
            "Win 3 matches against other players");
  EXPECT_EQ(title(R"({"event":"CARD_PLAYED","filters":{"faction":"wild"},"target":8})"),
            "Play 8 cards of the Wild faction");
  // Without a target the sentence speaks of a single card.
  EXPECT_EQ(title(R"({"event":"CARD_PLAYED","filters":{"faction":"wild"}})"), "Play a card of the Wild faction");
  EXPECT_EQ(title(R"({"event":"CARD_PLAYED","filters":{"kind":"module"}})"), "Own title");
  EXPECT_EQ(mission_title({{"campaign", "Gates"}}), "Gates");
}

TEST_F(ToolkitWidgetsTest, TimeLeftInItsTwoLargestParts) {
  // Parts are rounded down and never fall below a minute: 90 seconds is "1 min", as is a time
  // already past. 90000 seconds are 86400 + 3600, hence a day and an hour with the minutes left
  // out.
  const std::pair<int, const char*> CASES[] = {
      {-5, "1 min"}, {0, "1 min"}, {90, "1 min"}, {3600, "1 h 0 min"}, {90000, "1 d 1 h"}};
  // The end is given in milliseconds but the present in seconds, hence the factor on the first
  // argument only.
  for (const auto& [seconds, text] : CASES)
    EXPECT_EQ(ProgressUI::time_left((1000 + seconds) * 1000ll, 1000), text) << seconds;
}

TEST_F(ToolkitWidgetsTest, BarsFillWhenMotionIsOn) {
  EXPECT_EQ(ProgressUI::bar(ProgressUI::XP, 30, 100)->value(), 0.3f);
  // Must come before the next bar is made, since that one is expected to start at its old value,
  // 20 of 100, instead of 0.6.
  Fx::force_tweens = 1;
  auto& bar = root.adopt(ProgressUI::bar(ProgressUI::XP, 60, 100, 12, 0, 20));
  EXPECT_EQ(bar.value(), 0.2f);
  // The bar waits before it moves: after 0.1 seconds it still shows 0.2, and by 0.9 it has
  // arrived.
  stage.run_for(0.1);
  EXPECT_EQ(bar.value(), 0.2f);
  stage.run_for(0.8);
  EXPECT_FLOAT_EQ(bar.value(), 0.6f);
  EXPECT_EQ(ProgressUI::stars(5, 3)->children().size(), 3u);
}

TEST_F(ToolkitWidgetsTest, AGlowPulsesAndRests) {
  const Color blue{0, 0, 1}, red{1, 0, 0};
  auto& glow = root.add<GlowOverlay>();
  EXPECT_FALSE(glow.visible());
  // Sets the state of rest that the pulse must return to, blue at 0.5.
  glow.snap_to(blue, 0.5f);
  EXPECT_TRUE(glow.visible());
  glow.pulse(red, 2, 0.4);
  // The peak is reached about 0.1 seconds in; one more frame makes sure that moment has been
  // passed.
  stage.run_for(0.1 + 1.0 / 60);
  EXPECT_NEAR(glow.level(), 2, 0.1);
  EXPECT_EQ(std::get<Color>(*glow.material->get("glow_color")), red);
  stage.run_for(0.4);
  EXPECT_FLOAT_EQ(glow.level(), 0.5f);
  EXPECT_EQ(std::get<Color>(*glow.material->get("glow_color")), blue);
  // A level of zero ends in hiding the control, not just in a dark glow.
  glow.glow_to(blue, 0);
  stage.run_for(0.2);
  EXPECT_FALSE(glow.visible());
}

TEST_F(ToolkitWidgetsTest, ALossDrainsAway) {
  auto& bar = root.add<LiquidBar>();
  const auto shown = [&bar] { return Vec2{bar.ratio(), bar.trail_ratio()}; };
  const auto near = [](Vec2 a, Vec2 b) { return (a - b).length() < 0.001f; };
  bar.set_amount(30, 100, UITheme::GOOD);
  EXPECT_TRUE(near(shown(), {0.3f, 0.3f})) << "the first amount is there at once";
  bar.set_amount(10, 100, UITheme::GOOD);
  // On a loss the bar itself drops first and the trail stays at the old 0.3, then follows within
  // the next 0.55 seconds.
  stage.run_for(0.25);
  EXPECT_TRUE(near(shown(), {0.1f, 0.3f}));
  stage.run_for(0.55);
  EXPECT_TRUE(near(shown(), {0.1f, 0.1f}));
  bar.set_amount(50, 100, UITheme::GOOD);
  // On a gain nothing trails: both values climb together, so they are compared for exact equality
  // on the way.
  stage.run_for(0.2);
  EXPECT_TRUE(bar.ratio() > 0.1f && bar.ratio() < 0.5f && bar.ratio() == bar.trail_ratio());
  stage.run_for(0.3);
  EXPECT_TRUE(near(shown(), {0.5f, 0.5f}));
  // With a maximum of zero the bar counts as full, and no time has to pass before it shows.
  bar.set_amount(1, 0, UITheme::GOOD, false);
  EXPECT_EQ(bar.ratio(), 1);
}

TEST_F(ToolkitWidgetsTest, TheHeaderShowsThePlayer) {
  auto& host = root.add<Control>();
  auto& content = host.add<Control>();
  host.cover(), content.cover();
  int back = 0;
  ScreenHeader& header = ScreenHeader::attach(host, content, "Shop", [&back] { ++back; });
  EXPECT_EQ(header.name_label->text(), "Guest");
  EXPECT_FALSE(header.level_box->visible());
  header.back_button->press();
  EXPECT_EQ(back, 1);
  Economy::set_collection({{"gold", 2450}, {"xp", 250}, {"level", 3}});
  // The labels are read after an explicit refresh, which follows the new collection.
  header.refresh();
  EXPECT_EQ(header.gold_label->text(), "2450 gold");
  EXPECT_EQ(header.level_label->text(), "Level 3");
  EXPECT_TRUE(header.level_box->visible());

  stage.frame();
  EXPECT_EQ(content.position(), Vec2(0, header.size().y));
  // Frees the host from its parent's size, so that set_size can play the window.
  host.set_anchors(0, 0, 0, 0);
  host.set_size({1080, 1920});
  stage.frame();
  // A width of 1080 is laid out as 1000 units at scale 1.08, and the header's height grows by the
  // same factor.
  EXPECT_FLOAT_EQ(content.scale().x, 1.08f);
  EXPECT_FLOAT_EQ(content.position().y, header.size().y * 1.08f);
  EXPECT_FLOAT_EQ(content.size().x, 1000);
  host.set_size({1920, 1080});
  stage.frame();
  EXPECT_EQ(content.scale(), Vec2(1, 1));
  EXPECT_EQ(content.rect(), Rect(0, header.size().y, 1920, 1080 - header.size().y));
}

TEST_F(ToolkitWidgetsTest, InATallWindowNothingOfTheHeaderIsCutOff) {
  Economy::set_collection({{"gold", 123450}, {"dust", 98760}, {"xp", 250}, {"level", 30}});
  // Only the long title in the narrow window needs a second line; the other two cases show that
  // neither length nor width alone causes it.
  struct {
    float width;
    const char* title;
    bool two_lines;
  } const cases[] = {{1920, "Expedition through the Lamplit Quarter", false},
                     {1080, "Shop", false},
                     {1080, "Expedition through the Lamplit Quarter", true}};
  for (const auto& c : cases) {
    auto& host = root.add<Control>();
    auto& content = host.add<Control>();
    host.set_size({c.width, c.width == 1920 ? 1080.0f : 1920.0f});
    content.cover();
    ScreenHeader& header = ScreenHeader::attach(host, content, c.title, [] {});
    stage.frame(), stage.frame();
    EXPECT_EQ(header.name_label->global_rect().top() > header.title_label->global_rect().bottom(), c.two_lines);
    EXPECT_LE(header.name_label->global_rect().right(), c.width);
    EXPECT_NEAR(content.global_rect().top(), header.global_rect().bottom(), 0.5f);
    // Taken before clipping is switched off, so it is the width the layout gave, to be held
    // against what the whole title needs.
    const float given = header.title_label->size().x;
    header.title_label->set_clip_text(false);
    EXPECT_GE(given, header.title_label->minimum_width()) << c.title;
    // The title is centred in the window itself, not in the space left between its neighbours.
    if (c.width == 1920) EXPECT_NEAR(header.title_label->global_rect().center().x, c.width / 2, 1);
    host.free_later();
  }
}

}  // namespace
}  // namespace qm
