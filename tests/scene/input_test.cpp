/*
 * Checks the way of input from raw events to actions, listeners and controls. The stage first
 * offers an event to early listeners, then to the control under the pointer, then to late
 * listeners, and any of them can take it. Touches that no one takes are turned into presses like
 * those of the mouse. The helpers send single events or ask which control lies at a point, while
 * time only passes where a test runs frames. That matters for double presses, tooltips and lists,
 * which all depend on how long ago something happened or on a finished layout.
 */
#include "scene/input.h"

#include <gtest/gtest.h>

#include <functional>

#include "scene/stage.h"
#include "scene/widgets.h"
#include "support/fixture.h"

namespace qm {
namespace {

using Type = InputEvent::Type;

class InputTest : public Fixture {
 protected:
  Control& box(Node& parent, const Rect& rect, const char* name) {
    Control& control = parent.add<Control>();
    control.set_rect(rect);
    control.name = name;
    return control;
  }
  std::string at(Vec2 point) {
    // Without this, sizes and places set just before might not be worked out yet. Controls need a
    // name here, as an empty answer stands for no control at all.
    stage.settle();
    const Control* control = stage.control_at(point);
    return control ? control->name : "";
  }
  void touch(Vec2 at, bool pressed, int finger = 0) { send(Type::touch, at, pressed, finger); }
  void touch_to(Vec2 at, int finger = 0) { send(Type::touch_drag, at, true, finger); }

  Stage stage{{.display = false}};

 private:
  void send(Type type, Vec2 at, bool pressed, int finger) {
    InputEvent event;
    event.type = type;
    event.position = at;
    event.pressed = pressed;
    event.finger = finger;
    stage.input(event);
  }
};

// ---- Actions ----

InputEvent key(Key key, bool shift = false, bool repeat = false) {
  // This is a single event that is never sent to a stage: the questions about actions below are
  // asked of the event itself.
  InputEvent event;
  event.type = Type::key;
  event.key = key;
  event.pressed = true;
  event.shift = shift;
  event.repeat = repeat;
  return event;
}

TEST_F(InputTest, ShiftTabMeansBothTabActionsUnlessAskedExactly) {
  EXPECT_TRUE(Actions::pressed(key(Key::tab, true), "ui_previous"));
  EXPECT_TRUE(Actions::pressed(key(Key::tab, true), "ui_next"));
  // The last argument asks for an exact match, so shift rules out the plain tab action. The one
  // before it lets repeats of a held key count, which otherwise do not.
  EXPECT_FALSE(Actions::pressed(key(Key::tab, true), "ui_next", false, true));
  EXPECT_FALSE(Actions::pressed(key(Key::tab), "ui_previous"));
  EXPECT_FALSE(Actions::pressed(key(Key::tab, false, true), "ui_next"));
  EXPECT_TRUE(Actions::pressed(key(Key::tab, false, true), "ui_next", true));
}

TEST_F(InputTest, AStickPressesAnActionOnceWhenItLeavesTheDeadZone) {
  struct Heard : Node {
    void early_input(InputEvent& event) override {
      // The answers are added as 0 or 1, so a second report for the same tilt would show up in the
      // count.
      pressed += Actions::pressed(event, "ui_right");
      released += Actions::released(event, "ui_right");
    }
    int pressed = 0, released = 0;
  };
  auto& heard = stage.root().add<Heard>();
  heard.listen(Node::early);
  const auto push = [&](float strength) {
    InputEvent event;
    event.type = Type::pad_axis;
    event.axis = PadAxis::left_x;
    event.strength = strength;
    stage.input(event);
  };
  // At 0.4 the stick is inside the dead zone and reads as 0; at 0.5 it is out and reads as it is,
  // not scaled anew. Going on to 0.9 is no second press.
  push(0.4f);
  EXPECT_EQ(Actions::strength("ui_right"), 0);
  push(0.5f);
  EXPECT_EQ(Actions::strength("ui_right"), 0.5f);
  push(0.9f);
  EXPECT_EQ(heard.pressed, 1);
  // The jump from one side to the other passes no zero, yet it has to release the right action as
  // well as press the left one.
  push(-0.9f);
  EXPECT_EQ(heard.released, 1);
  EXPECT_TRUE(Actions::held("ui_left"));
  Actions::release_all();
  EXPECT_FALSE(Actions::held("ui_left"));
}

TEST_F(InputTest, PadsAreKnownWhileConnected) {
  std::vector<std::pair<int, bool>> changes;
  Pads::on_changed().connect([&](int device, bool connected) { changes.emplace_back(device, connected); });
  Pads::connect(3, "Pad");
  EXPECT_EQ(Pads::name(3), "Pad");
  Pads::disconnect(3);
  // Only the first of the two is reported, as the pad is no longer known at the second.
  Pads::disconnect(3);
  EXPECT_TRUE(Pads::connected().empty());
  EXPECT_EQ(changes, (std::vector<std::pair<int, bool>>{{3, true}, {3, false}}));
}

// ---- The way of an event ----

struct Listener : Node {
  Listener(std::string name_, std::vector<std::string>& heard_, int stages) : heard(heard_) {
    name = std::move(name_);
    listen(stages);
  }
  void early_input(InputEvent& event) override { hear("early ", event); }
  void late_input(InputEvent& event) override { hear("late ", event); }
  void hear(const char* stage, InputEvent& event) {
    // Mouse moves pass through here too and would fill the list with entries the tests do not ask
    // about.
    if (event.type != Type::mouse_button && event.type != Type::key) return;
    // It is written down before it is taken, so a listener that stops an event still shows up.
    heard.push_back(stage + name);
    if (takes) event.take();
  }
  std::vector<std::string>& heard;
  bool takes = false;
};

TEST_F(InputTest, EarlyListenersThenControlsThenLateListenersLastInTheTreeFirst) {
  std::vector<std::string> heard;
  auto& outer = stage.root().add<Listener>("outer", heard, Node::early | Node::late);
  auto& inner = outer.add<Listener>("inner", heard, Node::early | Node::late);
  Control& panel = box(stage.root(), {0, 0, 100, 100}, "panel");
  panel.on_input.connect([&](InputEvent& event) {
    if (event.left_press()) heard.push_back("panel");
  });

  // A key press sends two events, down and up, so the whole order appears twice. The inner
  // listener is a child of the outer one and comes later in the tree, so it hears first.
  stage.press_key(Key('x'));
  EXPECT_EQ(heard, (std::vector<std::string>{"early inner", "early outer", "late inner", "late outer", "early inner",
                                             "early outer", "late inner", "late outer"}));
  heard.clear();
  stage.move_pointer({50, 50});
  stage.press_pointer();  // the panel stops it
  EXPECT_EQ(heard, (std::vector<std::string>{"early inner", "early outer", "panel"}));
  heard.clear();
  // From here on the inner one takes both the release and the next press, so neither the outer
  // listener nor the panel hears of them.
  inner.takes = true;
  stage.release_pointer();
  stage.press_pointer();
  EXPECT_EQ(heard, (std::vector<std::string>{"early inner", "early inner"}));
}

TEST_F(InputTest, TheSecondHalfOfADoublePressIsKnownByAnyDeviceAndDoesNotReachAnotherView) {
  int all = 0, single = 0;
  const auto add_button = [&](float x, int& presses) -> Button& {
    auto& button = stage.root().add<Button>("", [&] { ++presses; });
    button.set_rect({x, 0, 100, 100});
    return button;
  };
  Button& usual = add_button(0, all);
  Button& careful = add_button(100, single);
  // This button drops the second half of a double press by itself; the usual one counts every
  // press until end_double_press() is called.
  careful.ignore_double_presses();
  const auto click = [&](Vec2 at) { stage.click(at); };
  const auto tap = [&](Vec2 at) { touch(at, true), touch(at, false); };
  const auto enter = [&](Vec2 at) {
    (at.x < 100 ? usual : careful).grab_focus();
    stage.press_key(Key::enter);
  };
  const std::vector<std::function<void(Vec2)>> devices = {click, tap, enter};
  for (const auto& press : devices) {
    // Three presses with one frame of 0.1 between them: the usual button counts 3, the careful one
    // 1. The 0.4 afterwards ends the row, so the next button starts afresh.
    const auto press_thrice = [&](Vec2 at) {
      all = single = 0;
      for (int i = 0; i < 3; ++i) press(at), stage.frame(0.1);  // however long a frame takes, no more time passes
      stage.run_for(0.4);
    };
    press_thrice({50, 50});
    EXPECT_EQ(all, 3);
    press_thrice({150, 50});
    EXPECT_EQ(single, 1);

    all = 0;
    press({50, 50});
    stage.end_double_press();
    // The five presses spread over a whole second and still none counts, so each dropped press
    // starts the wait anew. After the last one, 0.3 without a press is enough.
    for (int i = 0; i < 5; ++i) stage.run_for(0.2), press({50, 50});
    EXPECT_EQ(all, 1) << "a row of quick presses never gets through";
    stage.run_for(0.3);
    press({50, 50});
    EXPECT_EQ(all, 2) << "somebody in a hurry waits no longer than that";
    // The next device must not begin inside the wait of this one.
    stage.run_for(0.5);
  }
  click({50, 50});
  stage.end_double_press();
  // The count stood at 1 from the last row of presses. The place differs from that of the first
  // click, so this one passes at once.
  click({150, 50});
  EXPECT_EQ(single, 2) << "somebody who knows the new view presses elsewhere";
  InputEvent wheel;
  wheel.type = Type::wheel;
  wheel.position = {150, 50};
  // Turning the wheel between two clicks on the same place ends the wait, so the second one counts
  // although no time has passed.
  stage.input(wheel);
  click({150, 50});
  EXPECT_EQ(single, 3) << "another button may have come here";

  struct Curtain : Node {
    Curtain() { listen(early); }
    void early_input(InputEvent& event) override { event.take(); }
  };
  auto& curtain = stage.root().add<Curtain>();
  all = 0;
  tap({50, 50});
  curtain.free_later();
  // The first tap never reached the button, as the curtain took it early. It still counts as the
  // first half, so the tap that follows in the same place is dropped.
  stage.end_double_press();
  stage.frame();
  tap({50, 50});
  EXPECT_EQ(all, 0) << "this tap was meant for the curtain";
}

TEST_F(InputTest, APausedStageHearsOnlyWhatRunsOn) {
  std::vector<std::string> heard;
  stage.root().add<Listener>("hub", heard, Node::early).run_while_paused(true);
  stage.root().add<Listener>("screen", heard, Node::early);
  stage.set_paused(true);
  // This is the press alone, without a release, hence a single entry.
  stage.press_pointer();
  EXPECT_EQ(heard, std::vector<std::string>{"early hub"});
}

// ---- Picking ----

TEST_F(InputTest, ThePointerMeetsWhatIsDrawnInFront) {
  Control& board = box(stage.root(), {0, 0, 400, 400}, "board");
  Control& strip = box(board, {0, 0, 400, 100}, "strip");
  Control& hud = box(stage.root(), {0, 0, 400, 400}, "hud");
  EXPECT_EQ(at({50, 50}), "hud");
  strip.set_layer(43);
  EXPECT_EQ(at({50, 50}), "strip") << "a high number lies above other branches";
  // The strip now lies at 43 - 50 = -7, below the 0 of the hud.
  board.set_layer(-50);
  EXPECT_EQ(at({50, 50}), "hud") << "numbers add up";
  // With true the number stands for itself and the -50 of the board no longer counts.
  strip.set_layer(43, true);
  EXPECT_EQ(at({50, 50}), "strip");
  auto& coach = stage.root().add<CanvasLayer>(20);
  Control& hint = box(coach, {0, 0, 60, 60}, "hint");
  // Being first in the tree would put it at the very back among plain controls.
  coach.move_to(0);
  EXPECT_EQ(at({50, 50}), "hint") << "a canvas layer lies above all numbers";
  hint.pointer = Pointer::ignore;
  EXPECT_EQ(at({50, 50}), "strip");
  strip.hide();
  hud.hide();
  EXPECT_EQ(at({50, 50}), "board");
}

TEST_F(InputTest, TransparentParentsTakeNoPointerTransparentControlsDo) {
  Control& parent = box(stage.root(), {0, 0, 100, 100}, "parent");
  Control& badge = box(parent, {0, 0, 100, 100}, "badge");
  // Its own alpha does not keep a control from the pointer, so an invisible area can be pressed.
  // The alpha of a parent does: the badge is skipped and the parent itself is found.
  badge.set_alpha(0);
  EXPECT_EQ(at({50, 50}), "badge");
  parent.set_alpha(0);
  EXPECT_EQ(at({50, 50}), "parent");
  parent.pointer = Pointer::ignore;
  EXPECT_EQ(at({50, 50}), "");
}

TEST_F(InputTest, PickingFollowsClipsTransformsAndOffsetsThatMoveIt) {
  Control& window = box(stage.root(), {100, 100, 100, 100}, "window");
  Control& content = box(window, {50, 0, 200, 50}, "content");
  // The content reaches from 150 to 350 across, the window only to 200. Without a clip the part
  // that sticks out can be hit, with one it cannot.
  EXPECT_EQ(at({320, 120}), "content");
  window.clip = Clip::rect;
  EXPECT_EQ(at({320, 120}), "");
  EXPECT_EQ(at({180, 120}), "content");
  window.clip = Clip::none;

  window.set_scale({2, 2});
  // At twice the size the content reaches from (200, 100) to (600, 200).
  EXPECT_EQ(at({590, 190}), "content");
  window.set_rotation(3.14159265f / 2);  // about its left top corner: to the left and down
  // Seen from the corner at (100, 100), the point is 50 to the left and 490 down. Turned back that
  // is (490, 50), and at half the size (245, 25), inside the content, which spans 50 to 250 and 0
  // to 50.
  EXPECT_EQ(at({50, 590}), "content");
  window.set_scale({1, 1});
  window.set_rotation(0);

  // The display offset moves only the picture, 300 down, while picking stays at the old place
  // until moves_input is set.
  content.display().pixels = {0, 300};
  EXPECT_EQ(at({160, 410}), "") << "drawn there only";
  EXPECT_EQ(at({160, 110}), "content");
  content.display().moves_input = true;
  EXPECT_EQ(at({160, 410}), "content");
}

// ---- Press, move, release ----

TEST_F(InputTest, WhoTakesAPressGetsMovesAndReleaseWhereverTheyHappen) {
  Control& slider = box(stage.root(), {100, 100, 50, 50}, "slider");
  Control& other = box(stage.root(), {300, 100, 50, 50}, "other");
  std::vector<Vec2> places;
  slider.on_input.connect([&](InputEvent& event) { places.push_back(event.position); });
  int others = 0;
  other.on_input.connect([&](InputEvent&) { ++others; });
  stage.move_pointer({110, 110});
  stage.press_pointer();
  stage.move_pointer({310, 120});
  EXPECT_FALSE(other.hovered()) << "nothing else lights up while something is held";
  stage.release_pointer();
  // These are the move, the press, the move and the release, each counted from the corner of the
  // slider at (100, 100). The last two lie far outside it and still arrive.
  EXPECT_EQ(places, (std::vector<Vec2>{{10, 10}, {10, 10}, {210, 20}, {210, 20}}));
  EXPECT_TRUE(other.hovered());
  EXPECT_EQ(others, 0);
}

TEST_F(InputTest, HoverHoldsForAllThatHoldTheControl) {
  Control& card = box(stage.root(), {0, 0, 100, 100}, "card");
  Control& badge = box(card, {0, 0, 20, 20}, "badge");
  std::string log;
  card.on_pointer_entered.connect([&] { log += "+card "; });
  card.on_pointer_left.connect([&] { log += "-card "; });
  badge.on_pointer_entered.connect([&] { log += "+badge "; });
  badge.on_pointer_left.connect([&] { log += "-badge "; });
  stage.move_pointer({10, 10});
  // The pointer leaves the badge but not the card, which holds both places, so the card is told
  // nothing.
  stage.move_pointer({50, 50});
  stage.frame();
  card.hide();  // under a resting pointer
  // The pointer does not move here; it is the frame that finds out that nothing lies under it any
  // more.
  stage.frame();
  EXPECT_EQ(log, "+card +badge -badge -card ");
  EXPECT_EQ(stage.hovered(), nullptr);
}

TEST_F(InputTest, AButtonMayFreeTheListItStandsIn) {
  auto& list = stage.root().add<Column>();
  Ref<Button> second;
  for (int i = 0; i < 3; ++i) {
    auto& button = list.add<Button>("Entry", [&list, i] {
      if (i == 1) list.free_later();
    });
    if (i == 1) second = button;
  }
  const Ref<Column> alive(list);
  stage.click(*second);
  // The references are empty as soon as freeing has been asked for, before the frame. The button
  // freed its own list from inside its press, and the stage must not touch it afterwards.
  EXPECT_FALSE(alive);
  EXPECT_FALSE(second);
  stage.frame();
  EXPECT_EQ(stage.hovered(), nullptr);
}

TEST_F(InputTest, AClickOnSomethingCoveredFailsLoudly) {
  auto& button = stage.root().add<Button>("Ok");
  stage.click(button);
  box(stage.root(), {0, 0, 500, 500}, "dialog");
  // The click looks for what lies at the place of the button, and if that is something else it
  // throws. A test thus cannot press what a player could not reach.
  EXPECT_THROW(stage.click(button), std::runtime_error);
}

// ---- Touch ----

TEST_F(InputTest, ATouchThatNobodyWantsPressesLikeTheMouse) {
  int presses = 0;
  auto& button = stage.root().add<Button>("Ok", [&] { ++presses; });
  stage.settle();
  const Vec2 middle = button.global_rect().center();
  touch(middle, true);
  touch({900, 900}, true, 1);  // a second finger is no mouse
  touch({900, 900}, false, 1);
  touch(middle, false);
  EXPECT_EQ(presses, 1);

  struct Fan : Node {
    void early_input(InputEvent& event) override {
      // Taking the touch early is enough to keep it from becoming a press.
      if (event.type == Type::touch) event.take();
    }
  };
  stage.root().add<Fan>().listen(Node::early);
  touch(middle, true);
  touch(middle, false);
  EXPECT_EQ(presses, 1);
}

TEST_F(InputTest, OneThumbTapsBeforeTheOtherHasLifted) {
  int taps = 0;
  Control& slot = box(stage.root(), {600, 600, 200, 80}, "slot");
  // A release also arrives when the press was lost, for instance to a longer move, so only one
  // that was not lost counts as a tap.
  slot.on_input.connect([&](InputEvent& event) { taps += event.left_release() && !event.lost_release(); });
  std::vector<bool> told;
  Control& card = box(stage.root(), {0, 0, 200, 200}, "card");
  card.on_input.connect([&](InputEvent& event) { told.push_back(event.pressed); });
  touch({100, 100}, true);
  touch({150, 150}, true, 1);
  touch({150, 150}, false, 1);
  // The card is held by the first finger, so neither the press nor the release of the second one
  // reaches it, although both lie on the card.
  EXPECT_EQ(told, std::vector{true}) << "it follows one finger";
  touch({700, 640}, true, 1);
  touch({700, 640}, false, 1);
  EXPECT_EQ(taps, 1);
  // The finger wanders 160 pixels across the slot. It lifts on the same control, but the way was
  // too long for a tap.
  touch({620, 640}, true, 1);
  touch({780, 640}, false, 1);
  EXPECT_EQ(taps, 1) << "it wanted to move a list";
  stage.start_drag(7);
  touch({700, 640}, true, 1);
  touch({700, 640}, false, 1);
  EXPECT_EQ(taps, 1) << "the card is not on the board yet";
  // The second finger lands during the drag but lifts after the first one has dropped the card. It
  // is the moment of lifting that decides, so this tap counts.
  touch({700, 640}, true, 1);
  touch({100, 100}, false);
  touch({700, 640}, false, 1);
  EXPECT_EQ(taps, 2);
}

TEST_F(InputTest, ASlowPressOnAButtonCountsAlthoughAnotherFingerLands) {
  int presses = 0;
  stage.root().add<Button>("Lock in", [&] { ++presses; }).set_rect({600, 600, 200, 80});
  touch({700, 640}, true);
  // The second finger would turn a quick press into something else to judge; after a whole second
  // on the button, the first one still counts when it lifts.
  stage.run_for(1);
  touch({100, 100}, true, 1);
  touch({700, 640}, false);
  EXPECT_EQ(presses, 1);

  // The dialog comes later in the tree than the button and covers the whole window, so once shown
  // it lies over it. The card comes later still and can be pressed although the dialog is there.
  Control& dialog = box(stage.root(), {0, 0, 1920, 1080}, "dialog");
  dialog.hide();
  Control& card = box(stage.root(), {100, 100, 200, 200}, "card");
  card.on_input.connect([&](InputEvent& event) {
    if (event.left_release()) card.next_frame_call([&] { dialog.show(); });  // a new one has no size before
  });
  const auto open_dialog = [&] {
    for (const bool down : {true, false}) touch({150, 150}, down, 1);
    stage.run_for(0.1);
  };
  bool held = false;
  // Each event sets this anew, so it must be read right after the touch it is meant for.
  dialog.on_input.connect([&](InputEvent& event) { held = event.left_press(); });
  for (const bool scrolls : {false, true}) {
    touch({700, 640}, true);
    open_dialog();
    if (scrolls) touch({400, 400}, true, 1);
    EXPECT_EQ(held, scrolls) << "the other finger can scroll there at once";
    // The first finger pressed the button before the dialog came. When it lifts, the button is
    // covered there, and the press is lost in both rounds.
    touch({700, 640}, false);
    EXPECT_EQ(presses, 1) << "it lies below what the other finger has opened";
    touch({400, 400}, false, 1);
    dialog.hide();
  }

  // Now the dialog covers the button only from 600 to 650. The finger at 620 lies under it, but
  // the middle of the button is free, and the press counts.
  dialog.set_rect({500, 500, 150, 300});
  touch({620, 640}, true);
  open_dialog();
  touch({620, 640}, false);
  EXPECT_EQ(presses, 2) << "a raised card reaches only over its edge";
}

TEST_F(InputTest, AFingerMovesAListAlthoughButtonsFillIt) {
  int presses = 0, starts = 0;
  auto& scroll = stage.root().add<Scroll>();
  scroll.set_rect({0, 0, 300, 300});
  scroll.on_scroll_started.connect([&] { ++starts; });
  auto& list = scroll.add<Column>(0.0f);
  for (int i = 0; i < 20; ++i) list.add<Button>("Entry", [&] { ++presses; }).set_minimum({200, 60});
  stage.frame();

  touch({100, 250}, true);
  // The finger goes in steps of 10, 150 pixels in all, so the list sees when a tap turns into
  // scrolling. The entry that got the press has to give it up.
  for (int y = 240; y >= 100; y -= 10) touch_to({100, static_cast<float>(y)});
  touch({100, 100}, false);
  stage.frame();
  EXPECT_EQ(presses, 0) << "the press was lost to the list";
  EXPECT_EQ(starts, 1);
  EXPECT_GT(scroll.scroll().y, 100);

  touch({100, 100}, true);
  touch_to({102, 103});
  touch({102, 103}, false);
  EXPECT_EQ(presses, 1) << "a short way is a tap";

  float before = scroll.scroll().y;
  // This starts the wait for double presses right after a tap in the same place. It may only drop
  // presses; a swipe that begins inside the wait still has to move the list.
  stage.end_double_press();
  touch({100, 100}, true);
  for (int y = 100; y >= 50; y -= 10) touch_to({100, static_cast<float>(y)});
  touch({100, 50}, false);
  EXPECT_GT(scroll.scroll().y, before) << "nor is it the second half of a double press";
  EXPECT_EQ(presses, 1);
  stage.frame();

  before = scroll.scroll().y;
  InputEvent wheel;
  wheel.type = Type::wheel;
  wheel.position = {100, 100};
  wheel.relative = {0, 1};
  stage.move_pointer({100, 100});
  stage.input(wheel);
  stage.frame();
  EXPECT_LT(scroll.scroll().y, before);

  before = scroll.scroll().y;
  touch({100, 200}, true);  // the thumb that holds the phone
  // The thumb rests on an entry long enough to count as a slow press. The other finger scrolls the
  // list meanwhile, so lifting the thumb must not press the entry.
  stage.run_for(0.5);
  touch({150, 250}, true, 1);
  for (int y = 240; y >= 100; y -= 10) touch_to({150, static_cast<float>(y)}, 1);
  touch({150, 100}, false, 1);
  touch({100, 200}, false);
  EXPECT_GT(scroll.scroll().y, before);
  EXPECT_EQ(presses, 1);

  before = scroll.scroll().y;
  touch({900, 900}, true);
  // No release is sent for this finger, so the stage still takes it for a finger that is down. The
  // second one has to be able to scroll all the same.
  touch_to({900, 500});  // over nothing, and the system never tells that it has gone
  touch({150, 250}, true, 1);
  for (int y = 240; y >= 100; y -= 10) touch_to({150, static_cast<float>(y)}, 1);
  EXPECT_GT(scroll.scroll().y, before);
}

// ---- Tooltips ----

TEST_F(InputTest, ATooltipComesWhenThePointerRestsAndGoesWithItsControl) {
  Control& row = box(stage.root(), {0, 0, 200, 200}, "row");
  box(row, {0, 0, 50, 50}, "icon");
  row.tooltip = "Two\nlines";
  stage.move_pointer({10, 10});
  // The pointer rests on the icon, which has no text of its own, so the row that holds it answers.
  // After 0.4 it is too early, after 0.6 in all the tooltip is there.
  stage.run_for(0.4);
  EXPECT_EQ(stage.tooltip(), nullptr);
  stage.run_for(0.2);
  ASSERT_NE(stage.tooltip(), nullptr);
  EXPECT_EQ(stage.tooltip()->all<Label>().at(0)->text(), "Two\nlines");
  // Only the picture moves away; the row stays under the pointer for picking, so its tooltip stays
  // too.
  row.display().pixels = {500, 0};
  stage.run_for(0.1);
  EXPECT_NE(stage.tooltip(), nullptr) << "a card that lunges is still explained";
  stage.press_pointer();
  stage.release_pointer();
  stage.run_for(2);
  EXPECT_EQ(stage.tooltip(), nullptr) << "a press puts it away until the pointer moves";
  touch({10, 10}, true), touch_to({40, 10}), touch({40, 10}, false);
  stage.run_for(2);
  EXPECT_EQ(stage.tooltip(), nullptr) << "a finger that has gone asks for none";

  row.tooltip = " ";  // a blank asks for a control made on demand
  row.tooltip_maker = [](const std::string&) { return std::make_unique<ColorBox>(); };
  // The press above keeps tooltips away until the pointer moves, so it leaves the row and comes
  // back to start the wait again.
  stage.move_pointer({1800, 1000});
  stage.move_pointer({12, 12});
  stage.run_for(0.6);
  ASSERT_NE(stage.tooltip(), nullptr);
  EXPECT_EQ(stage.tooltip()->all<ColorBox>().size(), 1u);
  row.hide();
  // The tooltip goes in the first frame after its control is hidden, without any move of the
  // pointer.
  stage.frame();
  EXPECT_EQ(stage.tooltip(), nullptr);
}

}  // namespace
}  // namespace qm
