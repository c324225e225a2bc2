/*
 * Checks the life of nodes and what hangs on it: handles, signals, waiting steps, timers, updates,
 * layers and placement. The stage has no display and is driven by hand, by a settle that ends the
 * step, by single frames or by a stretch of time. Many tests let nodes and listeners write into
 * one shared string, so that a single comparison shows both what happened and in which order.
 * Freeing is in two stages throughout: a node leaves the tree at once but is destroyed only when
 * the step ends.
 */
#include "scene/containers.h"
#include "scene/stage.h"
#include "scene/timer.h"
#include "scene/tween.h"
#include "scene/widgets.h"
#include "support/fixture.h"

namespace qm {
namespace {

class TreeTest : public Fixture {
 protected:
  std::string said;  // outlives the stage: nodes talk to the end
  Stage stage{{.display = false}};
  // Added first, so that it comes before whatever a test adds to the root later.
  Control& screen = stage.root().add<Control>();
};

// Tells what happens to it.
class Talker : public Node {
 public:
  // The signs in front of the name: + entered, ! ready, - left, ~ destroyed. A bare name is an
  // update.
  Talker(std::string& said, std::string own_name) : _said(said) { name = std::move(own_name); }
  ~Talker() override { _said += "~" + name + " "; }
  void entered() override { _said += "+" + name + " "; }
  void ready() override { _said += "!" + name + " "; }
  void left() override { _said += "-" + name + " "; }
  void update(double) override { _said += name + " "; }

 private:
  std::string& _said;
};

TEST_F(TreeTest, NodesHearOfTheirLife) {
  auto outer = std::make_unique<Talker>(said, "outer");
  outer->add<Talker>(said, "inner");
  // Adding to a node that is not in a tree itself sets nothing off.
  EXPECT_EQ(said, "");
  Node& node = screen.adopt(std::move(outer));
  // Parents enter before their children, but are ready after them, when all they hold is ready.
  EXPECT_EQ(said, "+outer +inner !inner !outer ");

  said.clear();
  auto held = node.detach();
  screen.adopt(std::move(held));
  EXPECT_EQ(said, "-inner -outer +outer +inner ") << "ready comes once";

  said.clear();
  node.free_later();
  // They leave from the inside out. Destruction goes the other way, as the body of a destructor
  // runs before the children held by its base are released.
  EXPECT_EQ(said, "-inner -outer ");
  EXPECT_EQ(screen.find("inner"), nullptr);
  stage.settle();
  EXPECT_EQ(said, "-inner -outer ~outer ~inner ");
}

TEST_F(TreeTest, HandlesKnowWhoIsGone) {
  auto& panel = screen.add<Control>();
  auto& inner = panel.add<Control>();
  const Ref<Control> held(inner);
  EXPECT_TRUE(held.alive() && held.in_tree() && held.shown());
  panel.hide();
  EXPECT_TRUE(held.in_tree() && !held.shown());
  panel.free_later();
  EXPECT_FALSE(held.alive()) << "a parent that is about to go takes it along";
  EXPECT_EQ(held.get(), nullptr);
  panel.clear();  // too late: what it holds leaves with it
  EXPECT_TRUE(inner.leaving() && inner.parent() == &panel) << "but it is whole until the end of the step";
  // Detaching takes the inner one out of the panel before the step ends, so it isn't destroyed
  // with it and the handle is valid again.
  screen.adopt(inner.detach());
  EXPECT_TRUE(held) << "and can still be rescued";
  inner.free_later();
  stage.settle();
  EXPECT_FALSE(held);
}

TEST_F(TreeTest, FindsByNamePathKindGroupAndMark) {
  auto& row = screen.add<Row>();
  row.name = "Row";
  auto& ok = row.add<Button>("OK");
  ok.name = "Ok";
  screen.name = "Screen";
  auto& agent = stage.root().add<Node>();
  agent.name = "MusicAgent";

  EXPECT_EQ(stage.at_path("/root/MusicAgent"), &agent);
  // From the button, three steps up lead over the row and the screen to the root.
  EXPECT_EQ(ok.at_path("../../../MusicAgent"), &agent);
  EXPECT_EQ(stage.at_path("/elsewhere/MusicAgent"), nullptr);
  EXPECT_EQ(screen.at_path("Row/Ok"), &ok);
  EXPECT_EQ(screen.find_as<Button>("Ok"), &ok);
  EXPECT_EQ(screen.child("Ok"), nullptr) << "it is no direct child";
  EXPECT_EQ(ok.ancestor<Row>(), &row);
  EXPECT_EQ(stage.root().all<Button>(), std::vector<Button*>{&ok});

  // In tree order, whatever the order of joining.
  agent.join_group("cursor"), ok.join_group("cursor"), row.join_group("cursor");
  EXPECT_EQ(stage.group("cursor"), (std::vector<Node*>{&row, &ok, &agent}));
  // A search below a node leaves out the node itself.
  EXPECT_EQ(stage.group("cursor", &row), std::vector<Node*>{&ok});
  row.free_later();
  // The button is left out as well, since it goes with its row.
  EXPECT_EQ(stage.first_in_group("cursor"), &agent);

  agent.set_mark("silent", true);
  agent.set_mark("filter_key", "dark");
  EXPECT_TRUE(agent.mark<bool>("silent"));
  EXPECT_EQ(agent.mark<std::string>("filter_key"), "dark");
  agent.remove_mark("silent");
  EXPECT_FALSE(agent.has_mark("silent"));
}

TEST_F(TreeTest, ChildrenMove) {
  for (const char* name : {"a", "b", "c", "d"}) screen.add<Node>().name = name;
  const auto order = [&] {
    std::string all;
    for (const auto& child : screen.children()) all += child->name;
    return all;
  };
  // The new index counts without the moved node: "bcd" with a put in at 2 is "bcad".
  screen.child("a")->move_to(2);
  EXPECT_EQ(order(), "bcad");
  screen.child("d")->move_to(0);
  EXPECT_EQ(order(), "dbca");
  // -1 means the last place.
  screen.child("b")->move_to(-1);
  EXPECT_EQ(order(), "dcab");
  // The replaced node is gone afterwards, so one fewer is left.
  screen.child("b")->take_place_of(*screen.child("c"));
  EXPECT_EQ(order(), "dba");
  screen.clear();
  EXPECT_EQ(order(), "");
}

TEST_F(TreeTest, AButtonFreesTheListItStandsIn) {
  auto& list = screen.add<Column>();
  auto& button = list.add<Button>("Delete all");
  list.add<Button>("Another");
  button.on_pressed.connect([&] {
    list.free_later();
    // Clearing a list that is already leaving must not destroy the button whose signal is being
    // sent.
    list.clear();           // by a caller that doesn't know
    said += button.text();  // still whole
  });
  // This connection belongs to the list, so it falls silent once the first listener has freed it.
  button.on_pressed.connect(list, [&] { said += " too late"; });
  stage.click(button);
  EXPECT_EQ(said, "Delete all");
  EXPECT_TRUE(screen.children().empty());
}

TEST_F(TreeTest, ListenersMayChangeTheSignalWhileItIsSent) {
  Signal<int> signal;
  auto& first = screen.add<Node>();
  auto& second = screen.add<Node>();
  signal.connect(first, [&](int value) {
    said += "first" + std::to_string(value) + " ";
    second.free_later();
    // The inner sending reaches "first" and "once" with 2; "second" is already gone. Back in the
    // outer one, "once" is used up, and listeners added meanwhile are not called before a later
    // sending.
    if (value < 2) signal.emit(value + 1);
    signal.connect([&](int) { said += "new "; });
  });
  signal.connect(second, [&](int) { said += "second "; });
  signal.once([&](int value) { said += "once" + std::to_string(value) + " "; });
  signal.emit(1);
  EXPECT_EQ(said, "first1 first2 once2 ") << "sent again from inside, the outer sending goes on with who is left";

  // A sender that is freed by its own listener.
  auto sender = std::make_unique<Signal<>>();
  // Destroys the signal in the middle of its own sending; the remaining listener must still be
  // called.
  sender->connect([&] { sender.reset(); });
  sender->connect([&] { said = "still heard"; });
  sender->emit();
  EXPECT_EQ(said, "still heard");
}

// The word is taken by value because the coroutine goes on after the caller's argument is gone.
// The string is only referred to and has to live longer.
Task<> wait_and_say(std::string& said, double time, std::string word) {
  co_await seconds(time);
  said += word + " ";
}

TEST_F(TreeTest, StepsEndWithTheirNode) {
  auto& screen_gone = screen.add<Control>();
  auto& moved = screen.add<Control>();
  screen_gone.start(wait_and_say(said, 0.2, "gone"));
  moved.start(wait_and_say(said, 0.2, "moved"));
  stage.run_for(0.1);
  screen_gone.free_later();
  // Detached and adopted again within one step, so its waiting goes on and ends 0.2 after the
  // start.
  stage.root().adopt(moved.detach());
  stage.run_for(0.2);
  EXPECT_EQ(said, "moved ");

  moved.start(wait_and_say(said, 0.1, "kept aside"));
  // Keeps the node alive outside the tree across the end of a step, which is enough to drop its
  // waiting.
  const auto held = moved.detach();
  stage.run_for(0.2);
  EXPECT_EQ(said, "moved ") << "who is out of the tree when a step ends waits no more";
}

TEST_F(TreeTest, TheEndOfTheStepComesBeforeTheNextFrame) {
  auto& list = screen.add<Column>();
  // Reads the height after the layout. One spacer gives 40; had the filling run three times, it
  // would be at least 120.
  list.next_frame_call([&] { said += "frame" + std::to_string(static_cast<int>(list.size().y)) + " "; });
  for (int i = 0; i < 3; ++i)
    list.once_at_end_of_step("fill", [&] {
      said += "fill ";
      list.add<Spacer>(Vec2{10, 40});
      // Asked for from inside under the same name, it is not taken for a repeat and still runs
      // before the next frame.
      list.once_at_end_of_step("fill", [&] { said += "again "; });
    });
  list.after(0.05, [&] { said += "later "; });
  stage.run_for(0.06);
  EXPECT_EQ(said, "fill again frame40 later ") << "sizes are settled when the next frame begins";
}

TEST_F(TreeTest, TimersStartAnewAndRepeat) {
  Timer once([&] { said += "once "; }), again([&] {
    said += "again ";
    // "once " and three times "again " make 23 characters, the first length above 20, so it stops
    // after the third although time is left for more.
    if (said.size() > 20) again.stop();
  });
  once.start(0.1);
  stage.run_for(0.08);
  // Starting anew moves the end from 0.1 to 0.18, so at 0.16 nothing has been said yet.
  once.start(0.1);
  stage.run_for(0.08);
  EXPECT_EQ(said, "");
  stage.run_for(0.1);
  EXPECT_EQ(said, "once ");
  EXPECT_FALSE(once.running());
  again.start(0.1, true);
  stage.run_for(1);
  EXPECT_EQ(said, "once again again again ");
}

TEST_F(TreeTest, UpdatesRunInTreeOrderAndCanBeStopped) {
  auto& agent = stage.root().add<Talker>(said, "agent");
  auto& outer = screen.add<Talker>(said, "outer");
  auto& inner = outer.add<Talker>(said, "inner");
  // Switched on from the inside out, to show that the order of updates comes from the tree and not
  // from here.
  for (Node* node : {&inner, &outer, &agent}) static_cast<Talker*>(node)->updates(true);
  agent.run_while_paused(true);
  const auto frame = [&] {
    said.clear();
    stage.frame();
    return said;
  };
  EXPECT_EQ(frame(), "outer inner agent ");
  // Freezing also stops what the node holds.
  outer.freeze(true);
  EXPECT_EQ(frame(), "agent ");
  outer.freeze(false);
  stage.set_paused(true);
  EXPECT_EQ(frame(), "agent ");
  stage.set_paused(false);
  inner.updates(false);
  EXPECT_EQ(frame(), "outer agent ");
}

// The pointer and the renderer use the same order.
TEST_F(TreeTest, HighLayersStandAboveOtherBranches) {
  const auto box = [](Node& parent, const char* name) -> ColorBox& {
    auto& made = parent.add<ColorBox>();
    made.name = name;
    made.set_rect({0, 0, 100, 100});
    return made;
  };
  auto& board = box(screen, "board");
  auto& strip = box(board, "strip");
  auto& hud = box(screen, "hud");
  const auto front = [&] { return stage.control_at({50, 50})->name; };
  EXPECT_EQ(front(), "hud");
  strip.set_layer(43);
  EXPECT_EQ(front(), "strip") << "across branches";
  // The banner stands at 40 + 4 = 44, just above the strip's 43; the hud alone would not be.
  hud.set_layer(40), box(hud, "banner").set_layer(4);
  EXPECT_EQ(front(), "banner") << "numbers add up along the parents";
  EXPECT_EQ(hud.child_as<Control>("banner")->total_layer(), 44);
  auto& coach = stage.root().add<CanvasLayer>(20);
  box(coach, "coach");
  EXPECT_EQ(front(), "coach") << "canvas layers lie above all numbers";
  coach.hide();
  // The banner can no longer be hit. The hud still can, but its 40 is below the strip's 43.
  hud.tint.a = 0;
  EXPECT_EQ(front(), "strip") << "what a transparent control holds is not there";
  strip.tint.a = 0;
  EXPECT_EQ(front(), "strip") << "a transparent control itself is";
  auto& behind = box(strip, "behind");
  // The strip must be opaque again: while it is transparent its children are not hit anyway, and
  // the test would say nothing about being behind.
  behind.behind_parent = true, strip.tint.a = 1;
  EXPECT_EQ(front(), "strip");
}

TEST_F(TreeTest, TheDisplayOffsetLeavesLayoutAndPointerAlone) {
  auto& row = screen.add<Row>();
  auto& card = row.add<ColorBox>();
  card.set_minimum({100, 100});
  stage.settle();
  card.display().pixels = {0, -300};
  // The share is measured in the control's own size: 1 * 100 to the right, together with 300
  // pixels up, gives (100, -300).
  card.display().share = {1, 0};
  stage.settle();
  EXPECT_EQ(card.rect(), Rect(0, 0, 100, 100));
  EXPECT_EQ(card.global_rect(), Rect(100, -300, 100, 100));
  EXPECT_EQ(stage.control_at({50, 50}), &card);
  // Until this is set the pointer still finds the card at its place in the layout.
  card.display().moves_input = true;
  EXPECT_NE(stage.control_at({50, 50}), &card);

  card.clear_display();
  screen.set_scale({2, 2});
  screen.set_position({10, 0});
  EXPECT_EQ(card.global_rect(), Rect(10, 0, 200, 200));
  // Undoes position and scale: (110 - 10) / 2 = 50 and 100 / 2 = 50.
  EXPECT_EQ(card.to_local({110, 100}), Vec2(50, 50));
  auto& chip = card.add<ColorBox>();
  chip.set_rect({10, 10, 20, 20});
  // At (10, 10) in a card scaled by 2 and moved by 10, the chip stands at (30, 20) on the screen.
  // Its own size stays 20, as the scale of the old parents is not carried over.
  chip.move_under(stage.root());
  EXPECT_EQ(chip.rect(), Rect(30, 20, 20, 20)) << "it keeps its place on the screen";
  auto& flying = card.add<ColorBox>();
  flying.set_rect({500, 500, 10, 10});
  flying.set_screen_placed(true);
  EXPECT_EQ(flying.global_rect(), Rect(500, 500, 10, 10)) << "on the stage, whatever its parents do";
}

}  // namespace
}  // namespace qm
