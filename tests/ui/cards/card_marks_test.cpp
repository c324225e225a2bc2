// The small things around cards: explanations, module chips, reprisals, portraits.
#include "core/battle/match_maker.h"
#include "core/texts/text_colors.h"
#include "ui/cards/avatar_motion.h"
#include "ui/cards/avatar_view.h"
#include "ui/cards/card_art.h"
#include "ui/cards/explain_popup.h"
#include "ui/cards/keyword_layers.h"
#include "ui/cards/module_badge.h"
#include "ui/cards/module_chip.h"
#include "ui/cards/module_icon.h"
#include "ui/cards/moon_chip.h"
#include "ui/cards/reprisal_icon.h"
#include "ui/toolkit/play.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {
namespace {

// Motion is off unless a derived fixture asks for it, so most of these tests see end states
// without waiting for an animation.
class CardMarksTest : public PlayTest {
 protected:
  explicit CardMarksTest(bool motion = false) : PlayTest(motion) {}
  // The popup is looked up by its group at each call and not kept, so a popup that has gone gives
  // null here. One that is merely hidden is still found, which is why open() asks for visibility
  // too.
  ExplainPopup* popup() { return dynamic_cast<ExplainPopup*>(stage.first_in_group(ExplainPopup::GROUP)); }
  bool open() { return popup() && popup()->visible(); }
};

TEST_F(CardMarksTest, AClickOpensAnExplanation) {
  auto& chip = stage.root().add<Control>();
  chip.set_rect({{300, 300}, {100, 40}});
  // The chip lets the pointer through until attach() makes it clickable. Attaching three times
  // must do no harm.
  chip.pointer = Pointer::ignore;
  for (int i = 0; i < 3; ++i) ExplainPopup::attach(chip, "battle:moon", "Night");
  EXPECT_EQ(chip.tooltip, Explain::tip("battle:moon", "Night"));
  struct {
    float moved;
    bool touch, opens;
  } const cases[] = {{0, false, true}, {8, false, true}, {21, false, false}, {12, true, true}, {21, true, false}};
  // How far the pointer travelled decides between a click and a drag. Even 310 + 21 = 331 lies
  // within the chip, which spans 300 to 400, so it is the distance and not the leaving that
  // cancels the click.
  for (const auto& c : cases) {
    force_touch_device(c.touch);
    stage.move_pointer({310, 320});
    stage.press_pointer();
    stage.move_pointer({310 + c.moved, 320});
    stage.release_pointer();
    EXPECT_EQ(open(), c.opens) << c.moved << (c.touch ? " by touch" : "");
    if (open()) press(Key::escape);
    EXPECT_FALSE(open());
  }
}

TEST_F(CardMarksTest, TheExplanationIsClosedByKeysAndLeadsToTheGlossary) {
  // A key without an explanation opens nothing, not even an empty popup.
  ExplainPopup::open("battle:nothing", &stage.root());
  EXPECT_EQ(popup(), nullptr);
  ExplainPopup::open("lanes:crypt", &stage.root());
  ASSERT_TRUE(open());
  std::string section;
  int closed = 0;
  popup()->glossary_requested.connect([&](const std::string& asked) { section = asked; });
  popup()->closed.connect([&] { ++closed; });
  press(Key::enter);
  EXPECT_FALSE(open());
  EXPECT_EQ(closed, 1);
  // A closed popup no longer answers to keys, so the count stays at 1.
  press(Key::enter);
  EXPECT_EQ(closed, 1);
  ExplainPopup::open("statuses:poison", &stage.root());
  // Opening again must not pile popups up. The listeners connected at the first opening hear this
  // one too, as the click below shows.
  EXPECT_EQ(stage.group(ExplainPopup::GROUP).size(), 1u);
  stage.settle();
  // Searches depth first in child order, which finds the glossary button before the one that
  // closes. It is a std::function because it calls itself.
  const std::function<Button*(Node&)> first_button = [&](Node& node) -> Button* {
    if (auto* button = dynamic_cast<Button*>(&node)) return button;
    for (const auto& child : node.children())
      if (Button* found = first_button(*child)) return found;
    return nullptr;
  };
  stage.click(*first_button(*popup()));
  // The glossary is asked for the part of the key before the colon.
  EXPECT_EQ(section, "statuses");
  EXPECT_FALSE(open());
}

TEST_F(CardMarksTest, TheExplanationBelongsToTheScreenThatAsks) {
  auto& screen = stage.root().add<Control>();
  screen.set_theme(UITheme::make());
  auto& chip = screen.add<Control>().add<Control>();
  ExplainPopup::open("battle:moon", &chip);
  ASSERT_TRUE(popup() && popup()->is_below(screen)) << "it wears the screen's theme";
  const std::vector<Button*> buttons = popup()->all<Button>();
  EXPECT_FALSE(buttons.front()->visible()) << "there is no glossary to open";
  EXPECT_TRUE(buttons.back()->visible());
  // The popup hangs below the screen and goes with it. No frame is run before the check, so it
  // must be out of its group at once.
  screen.free_later();
  EXPECT_EQ(popup(), nullptr);
}

TEST_F(CardMarksTest, ModuleStylesAndIcons) {
  // The first case is styled by its name, since its poison ability would not suggest a shield. The
  // others are all called X and are judged by abilities and keywords: replace_module is passed
  // over in favour of regenerate, and the attack bonus before the shield decides the blade, while
  // the figure still follows the shield.
  struct {
    const char* name;
    std::vector<Json> abilities;
    std::vector<const char*> keywords;
    std::string_view glyph, color, figure;
  } const cases[] = {{"Liquid Shield", {ability("on_attack", "poison", 1)}, {}, "shield", "0ea5e9", "chip"},
                     {"X",
                      {ability("on_install", "replace_module"), ability("on_turn_start", "regenerate", 1)},
                      {},
                      "plus_shield",
                      ModuleBadge::COLOR_DEFENCE,
                      "chip"},
                     {"X", {}, {"stealth", "taunt"}, "star", ModuleBadge::COLOR_RITUAL, "chip"},
                     {"X",
                      {ability("on_install", "bonus_attack", 1), ability("on_install", "shield", 1)},
                      {},
                      "blade",
                      ModuleBadge::COLOR_ATTACK,
                      "shield"}};
  for (const auto& c : cases) {
    const CardRef module = module_card(c.name, c.abilities, {{"keywords", c.keywords}});
    EXPECT_EQ(ModuleBadge::style_of(module).glyph, c.glyph);
    EXPECT_EQ(ModuleBadge::style_of(module).color, Color::hex(c.color));
    EXPECT_EQ(ModuleIcon::kind_of(module), c.figure);
  }
  // An unknown glyph still gets a texture, and asking for size 4 gives 8 by 8 pixels.
  EXPECT_EQ(ModuleBadge::glyph_texture("unheard of", 4)->size(), Vec2(8, 8));
}

// Full art has no text: what a card can do has to show on it.
TEST_F(CardMarksTest, EveryKeywordShows) {
  for (std::string_view word : Vocabulary<Keyword>::TEXTS) {
    if (word.empty()) continue;
    // Each keyword has to give exactly one effect. Having no effect is allowed only if a badge
    // with an icon stands in for it, so a new keyword without a look fails here.
    const auto effects = KeywordLayers::effects_of(KeywordLooks::for_keywords({word_of(word, Keyword::none)}));
    ASSERT_EQ(effects.size(), 1u) << word;
    EXPECT_TRUE(effects[0].effect != "none" || (effects[0].show_badge && effects[0].icon)) << word;
  }
}

TEST_F(CardMarksTest, AChipTellsWhereItSitsAndWhetherItWorks) {
  const CardRef flash = module_card("Flash", {ability("on_install", "shield", 2)}, {{"duration", "this_turn"}});
  ModuleChip chip;
  chip.show_module(flash, ModuleChip::TACTICAL, 200, ModuleState::spent);
  EXPECT_NEAR(chip.tint.a, 0.6f, 1e-6);
  const std::string details = chip.details_bbcode();
  EXPECT_NE(details.find(tr("module_chip.temporary_module_until_turn_ends")), std::string::npos);
  // A spent module is explained with the text of the mode called once, even though limited_mode()
  // gives nothing for this card, as the end of the test shows.
  EXPECT_NE(details.find(tr("module_chip.spent") + ": " + tr(Glossary::module_mode("once")->body_key)),
            std::string::npos);
  // The same chip is used again, so show_module() has to undo what the spent state left behind. In
  // a permanent slot the note about the end of the turn goes too, though the card still lasts only
  // this turn.
  chip.show_module(flash, ModuleChip::PERMANENT, 200);
  EXPECT_EQ(chip.tint.a, 1);
  EXPECT_EQ(chip.details_bbcode().find(tr("module_chip.temporary_module_until_turn_ends")), std::string::npos);
  EXPECT_EQ(ModuleChip::limited_mode(
                module_card("X", {ability("on_attack", "poison", 1), ability("on_attack", "consume_bonus", 1)})),
            "consumed");
  EXPECT_EQ(ModuleChip::limited_mode(flash), "");
}

TEST_F(CardMarksTest, ReprisalsTellOnlyWhatIsKnown) {
  auto& icon = stage.root().add<ReprisalIcon>();
  icon.set_position({300, 300});
  CardRef pressed = nullptr;
  icon.pressed.connect([&](CardRef card) { pressed = card; });
  // Indices count from 0 and tips from 1, so index 0 reads as reprisal 1. As long as the card is
  // unknown, a click explains reprisals in general and does not send pressed.
  icon.show_state(0, no_card(), false, {1, 0, 0});
  EXPECT_EQ(icon.tip(), tr("battle.reprisal_hidden_n", 1));
  stage.click(icon);
  EXPECT_TRUE(open() && popup()->current == "battle:reprisal");
  EXPECT_EQ(pressed, nullptr);
  press(Key::escape);
  const CardRef wrath = make_card("reprisal", "Wrath", {}, {});
  icon.show_state(1, wrath, true, {1, 0, 0});
  EXPECT_TRUE(starts_with(icon.tip(), "[b]" + tr("battle.reprisal_used_n", 2) + "[/b]\n[b]Wrath")) << icon.tip();
  // Pressing on the icon and letting go elsewhere is no click.
  stage.move_pointer({305, 305});
  stage.press_pointer();
  stage.move_pointer({500, 500});
  stage.release_pointer();
  EXPECT_EQ(pressed, nullptr);
  stage.click(icon);
  EXPECT_EQ(pressed, wrath);
}

TEST_F(CardMarksTest, TheMoonChipHidesWhileNothingIsLeft) {
  MoonChip chip;
  // The last value checks that a hidden chip comes back.
  for (const int left : {2, 0, 1}) {
    chip.show_phase(true, left, false);
    EXPECT_EQ(chip.visible(), left > 0);
  }
}

TEST_F(CardMarksTest, PicturesFillTheirBox) {
  // The full width is kept, and the height follows the box: 1000 * 50 / 100 = 500. Of the 500 left
  // over, 60 are cut at the top, which is 0.12 of it. The second picture has 200 left over and
  // loses 24, the same share. More is cut below than above, so what is high in the picture stays
  // in view.
  EXPECT_EQ(CardArt::crop({1000, 1000}, {100, 50}), Rect({0, 60}, {1000, 500}));
  EXPECT_EQ(CardArt::crop({200, 400}, {200, 200}), Rect({0, 24}, {200, 200}));
}

class MovingMarksTest : public CardMarksTest {
 protected:
  MovingMarksTest() : CardMarksTest(true) {}
};

TEST_F(MovingMarksTest, AvatarsAnswerAndComeToRest) {
  AvatarView alone;
  // An unknown avatar becomes the default one. Outside the stage a view cannot react, and react()
  // says so by returning false.
  EXPECT_EQ(alone.setup("nobody").avatar_id, "default");
  EXPECT_FALSE(AvatarMotion::react(alone, "hit"));
  auto& view = stage.root().add<AvatarView>();
  EXPECT_TRUE(AvatarMotion::react(view, "base_hit", false));
  // Short steps catch the blow while it still turns the view. Afterwards scale, rotation and tint
  // must be back exactly, or repeated hits would add up.
  stage.run_for(0.05, 0.01);
  EXPECT_LT(view.rotation(), -0.01f);
  stage.run_for(0.6, 0.01);
  EXPECT_TRUE(view.scale() == Vec2(1, 1) && view.rotation() == 0 && view.own_tint == Color(1, 1, 1));
  AvatarMotion::react(view, "death");
  stage.run_for(1, 0.02);
  // Death is the reaction that does not return to rest: the view stays tilted. Deploying then
  // starts from its own angle of -0.08 at once, whatever was left before.
  EXPECT_NEAR(view.rotation(), 0.22f, 1e-4);
  AvatarMotion::react(view, "deploy");
  EXPECT_NEAR(view.rotation(), -0.08f, 1e-4);
  Fx::set_reduced(true, false);
  EXPECT_FALSE(AvatarMotion::react(view, "hit"));
  EXPECT_EQ(AvatarMotion::idle(view), nullptr);
}

}  // namespace
}  // namespace qm
