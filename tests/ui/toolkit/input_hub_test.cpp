/*
 * Plays keys, pad buttons and pointer moves into a stage and reads back what the hub shows and
 * which device it believes is in use. An input event is first matched to a source; the hub then
 * picks its signs, texts and hints for that source. Hints belong to the node that set them and
 * give way when a dialog covers that node or the node goes. Some changes are picked up in a frame
 * and not at once, which is why tests run the stage before they look.
 */
#include "ui/toolkit/input_hub.h"
#include "core/i18n.h"

#include "core/player/match_config.h"
#include "ui/toolkit/modal.h"
#include "ui/toolkit/play.h"

namespace qm {
namespace {

using Source = GameInput::Source;
using Type = InputEvent::Type;

class InputHubTest : public PlayTest {
 protected:
  // What the hub's boxes show now, from the top
  std::vector<std::string> shown() {
    // Labels come in tree order and hidden ones are left out, so an empty list means that the bar
    // is away. The hub must already be in the tree at this path.
    std::vector<std::string> texts;
    for (const Label* label : stage.at_path("/root/InputHub")->all<Label>())
      if (label->shown()) texts.push_back(label->text());
    return texts;
  }
  void move_pointer(Vec2 to) {
    stage.move_pointer(to);
    stage.settle();
  }
  using Texts = std::vector<std::string>;
};

TEST_F(InputHubTest, TheBarFollowsTheDeviceUsedLast) {
  // Modifiers alone and a key without a meaning don't count as using the keyboard, so no bar
  // appears.
  for (const Key other : {Key::control, Key::alt, Key::none}) press(other);
  EXPECT_EQ(shown(), Texts{});
  press(Key('q'));
  EXPECT_EQ(shown(), Texts{"[Arrows] Move   [Enter] Select   [Escape] Back"});
  // The bar isn't rewritten by this call itself; the hub notices the new language while the stage
  // runs.
  I18n::use_language("es");
  stage.run_for(0.1);
  EXPECT_EQ(shown(), Texts{"[Flechas] Mover   [Intro] Elegir   [Esc] Volver"});
  I18n::use_language("en");
  // Moving twice makes sure that the second is a real movement from a known place, since motion
  // without a distance belongs to no device.
  move_pointer({10, 10});
  move_pointer({20, 10});
  EXPECT_EQ(shown(), Texts{});
  push(PadButton::y);
  EXPECT_EQ(shown(), Texts{"(D-pad) Move   (A) Select   (B) Back"});
  move_pointer({-8192, -8192});
  EXPECT_EQ(InputHub::source(), Source::pad) << "a parked pointer is nobody's";

  auto& owner = stage.root().add<Node>();
  // The first action has a key and is shown with its sign. The second has none, so its text stands
  // alone without brackets.
  InputHub::set_hints(owner, {{"game_prev_zone", "Back"}, {"game_nothing", "Plain"}});
  InputHub::set_caption("Your side");
  // The root has set no hints, so clearing in its name leaves those of the owner alone.
  InputHub::clear_hints(stage.root());
  press(Key('q'));
  EXPECT_EQ(shown(), (Texts{"Your side", "[Shift+Tab] Back   Plain"}));
  InputHub::set_hints(owner, {});  // the usual ones under a caption
  EXPECT_EQ(shown().size(), 2u);
  // Hints and caption go with their owner; nobody has to clear them first.
  owner.free_later();
  stage.run_for(0.1);
  EXPECT_EQ(shown(), Texts{"[Arrows] Move   [Enter] Select   [Escape] Back"});
}

TEST_F(InputHubTest, TextsFollowTheDeviceToo) {
  auto& label = stage.root().add<Label>();
  // The hub keeps the function and asks it again when the device changes, so the sign must be
  // looked up inside it and not before.
  InputHub::write(label, [] { return tr("pack_opening.swipe_open", InputHub::sign(GameInput::CONFIRM)); });
  EXPECT_EQ(label.text(), "Swipe along the seam to open the pack");
  press(Key('q'));
  EXPECT_EQ(label.text(), "Press [Enter] to open the pack");
  push(PadButton::y);
  EXPECT_EQ(label.text(), "Press (A) to open the pack");
  // A text set by hand ends the connection: the next change of device must not write over it.
  label.set_text("Something else");
  press(Key('q'));
  EXPECT_EQ(label.text(), "Something else");
}

TEST_F(InputHubTest, WhatADialogCoversHasNoHints) {
  auto& screen = stage.root().add<Control>();
  bool warm = true;
  // The function is asked again in later frames, so a change of `warm` shows without telling the
  // hub. It holds a reference, and `warm` has to outlive the calls.
  InputHub::ask_hints(screen, [&] { return InputHub::Hints{{"", warm ? "Warm" : "Cold"}}; });
  press(Key('q'));
  EXPECT_EQ(shown(), Texts{"Warm"});
  warm = false;
  stage.frame();
  EXPECT_EQ(shown(), Texts{"Cold"});
  auto& dialog = stage.root().add<Modal>();
  for (const char* name : {"Yes", "No"}) dialog.content->add<Button>(name).name = name;
  dialog.open_view();
  stage.frame();
  EXPECT_EQ(shown(), Texts{"[Arrows] Move   [Enter] Select   [Escape] Back"});
  // With one button left there is nowhere to move, and "Move" disappears from the bar. The button
  // added behind the dialog must not bring it back.
  dialog.find_as<Button>("No")->hide();
  screen.add<Button>("Behind");
  stage.frame();
  EXPECT_EQ(shown(), Texts{"[Enter] Select   [Escape] Back"});
  auto& part = dialog.content->add<Control>();
  // Hints of a part inside the dialog take the place of the usual ones for as long as the part is
  // shown.
  InputHub::set_hints(part, {{"", "Inside"}});
  EXPECT_EQ(shown(), Texts{"Inside"});
  part.hide();
  stage.frame();
  EXPECT_NE(shown(), Texts{"Inside"});
  dialog.close_view();
  stage.frame();
  EXPECT_EQ(shown(), Texts{"Cold"});
}

TEST_F(InputHubTest, KeysPutAwayWhatThePointerHasAskedFor) {
  auto& explained = stage.root().add<Control>();
  explained.tooltip = "A tooltip";
  explained.set_rect({{0, 0}, {100, 100}});
  move_pointer({10, 10});
  move_pointer({20, 10});
  stage.run_for(2);
  ASSERT_TRUE(stage.tooltip());
  push(PadButton::y);
  stage.run_for(2);
  EXPECT_FALSE(stage.tooltip());
  // This time the pad is used while the tooltip is still waiting, which has to stop the wait as
  // well.
  move_pointer({50, 10});
  push(PadButton::y);  // before it was shown
  stage.run_for(2);
  EXPECT_FALSE(stage.tooltip());
}

TEST_F(InputHubTest, TheModeIsSavedAndDecidesWhetherTheBarShows) {
  // The modes go round from auto to always to never and back to auto.
  InputHub::cycle_hints_mode();
  EXPECT_EQ(MatchConfig::saved_hints(), "always");
  EXPECT_TRUE(InputHub::bar_visible());
  // An unknown mode is ignored: "always" stays, so the next step leads to "never". Had it fallen
  // back to auto, the step would have led to "always".
  InputHub::set_hints_mode("sometimes");
  InputHub::cycle_hints_mode();
  press(Key('q'));
  EXPECT_FALSE(InputHub::bar_visible());
  EXPECT_EQ(InputHub::hints_button_text(), "Control hints: never");
  InputHub::cycle_hints_mode();
  EXPECT_EQ(MatchConfig::saved_hints(), "auto");
  EXPECT_TRUE(InputHub::bar_visible());
  // In auto mode a touch device hides the bar.
  force_touch_device(true);
  EXPECT_FALSE(InputHub::bar_visible());
}

TEST_F(InputHubTest, PadsThatComeAndGoAreTold) {
  Pads::connect(1, "Oak");
  // A pad without a name is told by its number. The notice is the second text, under the bar.
  Pads::connect(2, "");
  EXPECT_EQ(shown()[1], "Controller connected: #2");
  move_pointer({10, 10});
  move_pointer({20, 10});
  EXPECT_TRUE(InputHub::using_pad()) << "it is there, and the mouse shows no signs of its own";
  push(PadButton::x);
  // Another pad is still connected, so the source stays. It changes to the keyboard when the last
  // one goes.
  Pads::disconnect(2);
  EXPECT_EQ(InputHub::source(), Source::pad);
  Pads::disconnect(1);
  EXPECT_EQ(InputHub::source(), Source::keyboard);
  EXPECT_EQ(shown()[1], "Controller disconnected");
  stage.run_for(2.5);
  EXPECT_EQ(shown().size(), 1u);
}

TEST_F(InputHubTest, TheFocusIsPutBackButNeverUnderABattleCursor) {
  Button& low = button(stage.root(), {0, 0, 100, 50}, "low");
  press(Key('q'));
  EXPECT_EQ(focused(), "low");
  stage.click(low);
  EXPECT_EQ(focused(), "") << "a click leaves no ring";
  Node& cursor = stage.root().add<Node>();
  // A node in this group keeps the hub from giving the focus to "low" again.
  cursor.join_group("battle_cursor");
  press(Key('q'));
  stage.frame();
  EXPECT_EQ(focused(), "");
  // The button lies on layer 100, above the cursor, so it may have the focus although the cursor
  // is still there.
  button(stage.root(), {0, 100, 100, 50}, "high").set_layer(100);
  stage.frame();
  EXPECT_EQ(focused(), "high");
}

TEST_F(InputHubTest, WhichDeviceAnEventComesFrom) {
  const auto with = [](InputEvent event, auto change) {
    // Takes the event by value, so each case changes a copy of its own.
    change(event);
    return event;
  };
  // Letting go counts for a mouse button but not for a key or a pad button. An axis counts by its
  // size in either direction: -0.5 is enough, 0.4 is not. Motion needs a distance.
  const std::pair<InputEvent, Source> cases[] = {
      {event(Type::key), Source::keyboard},
      {event(Type::key, false), Source::none},
      {event(Type::pad_button, false), Source::none},
      {with(event(Type::pad_axis), [](auto& e) { e.strength = -0.5f; }), Source::pad},
      {with(event(Type::pad_axis), [](auto& e) { e.strength = 0.4f; }), Source::none},
      {event(Type::mouse_button, false), Source::pointer},
      {event(Type::touch), Source::pointer},
      {event(Type::touch_drag), Source::none},
      {event(Type::motion), Source::none},
      {with(event(Type::motion),
            [](auto& e) {
              e.relative = {1, 0};
            }),
       Source::pointer},
  };
  for (const auto& [event, source] : cases)
    EXPECT_EQ(GameInput::source_of(event), source) << static_cast<int>(event.type) << event.pressed << event.strength;
}

TEST_F(InputHubTest, ActionsHaveTheirKeysAndDirectionsTheirTies) {
  // The strengths are left, right, up and down. Equal opposites cancel each other, and between
  // right and up at 0.7 the horizontal one wins.
  EXPECT_EQ(GameInput::direction(0.6f, 0.6f, 0, 0), Vec2(0, 0));
  EXPECT_EQ(GameInput::direction(0, 0.7f, 0.7f, 0), Vec2(1, 0));
  EXPECT_EQ(GameInput::direction(0, 0, 0, 0.5f), Vec2(0, 1));
  EXPECT_EQ(GameInput::hint("game_lock", false) + GameInput::hint("game_lock", true), "[L](Start)");
  Actions::clear_bindings("game_lock");
  // Filling in the actions must leave one alone that exists with no keys, or a binding taken away
  // would return.
  GameInput::ensure_actions();
  EXPECT_EQ(GameInput::hint("game_lock", false), "") << "what somebody has changed stays";
  InputEvent tab = event(Type::key);
  tab.key = Key::tab;
  // Both actions use Tab, and Shift tells them apart: Tab alone may move to the next zone but not
  // to the previous.
  EXPECT_FALSE(Actions::pressed(tab, GameInput::PREV_ZONE, false, true));
  EXPECT_TRUE(Actions::pressed(tab, GameInput::NEXT_ZONE, false, true));
}

TEST_F(InputHubTest, LettersAndTheRightStickLookAround) {
  InputEvent key = event(InputEvent::Type::key);
  key.key = Key('a');
  stage.input(key);
  EXPECT_EQ(GameInput::held_look(), Vec2(-1, 0));
  // The key has to be let go first, or it would still add its share when the stick is read.
  key.pressed = false;
  stage.input(key);
  InputEvent stick = event(InputEvent::Type::pad_axis);
  stick.axis = PadAxis::right_y, stick.strength = 0.5f;
  stage.input(stick);
  EXPECT_GT(GameInput::held_look().y, 0);
  // A small deflection must give exactly zero, or the view would creep while nobody touches the
  // stick.
  stick.strength = 0.1f;
  stage.input(stick);
  EXPECT_EQ(GameInput::held_look(), Vec2()) << "it never rests quite in its middle";
}

}  // namespace
}  // namespace qm
