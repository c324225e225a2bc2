/*
 * Plays drags through a stage without a display and checks who is asked, who gets the drop and who
 * hears of the end. The card offers the number 7 and a ghost through drag.start; accept() makes a
 * box take a certain number and note where the drop fell. The pointer, touches and start_drag()
 * all lead into the same drag, which ends by a release or by cancel_drag().
 */
#include <gtest/gtest.h>

#include "scene/stage.h"
#include "scene/widgets.h"
#include "support/fixture.h"

namespace qm {
namespace {

// A box that writes down what drag and drop asks of it.
struct Box : Control {
  Box(std::string name_, const Rect& rect) {
    name = std::move(name_);
    set_rect(rect);
  }
  // Each box hears of the end, whether it gave the data, took them or did neither, so one drop
  // writes a word into all three boxes.
  void drag_ended(bool accepted) override { ended += accepted ? "yes " : "no "; }
  std::string ended;
};

class DragTest : public Fixture {
 protected:
  DragTest() {
    card.drag.start = [this](Vec2 at) -> std::any {
      asked.push_back(at);
      // An empty value means there is nothing to drag, and the press goes on as a plain press.
      if (!gives) return {};
      auto ghost = std::make_unique<ColorBox>();
      ghost->name = "ghost";
      stage.set_drag_preview(std::move(ghost), {5, 5});
      return 7;
    };
  }
  void accept(Control& control, int wanted = 7) {
    // The cast throws for anything but an int, so drags in these tests must carry one.
    control.drag.accepts = [wanted](Vec2, const std::any& data) { return std::any_cast<int>(data) == wanted; };
    control.drag.drop = [this, &control](Vec2 at, const std::any& data) {
      EXPECT_EQ(std::any_cast<int>(data), 7);
      dropped = control.name;
      dropped_at = at;
    };
  }

  // The boxes below are references into the tree of this stage, so it has to be declared before
  // them.
  Stage stage{{.display = false}};
  Box& board = stage.root().add<Box>("board", Rect{0, 200, 600, 400});
  Box& strip = board.add<Box>("strip", Rect{0, 0, 600, 400});
  Box& card = stage.root().add<Box>("card", Rect{0, 0, 100, 100});
  bool gives = true;
  std::vector<Vec2> asked;
  std::string dropped;
  Vec2 dropped_at;
};

TEST_F(DragTest, ADropPassesWhoRefusesAndWhoKnowsNoDrops) {
  accept(board);
  accept(strip, 8);
  // The layer puts the strip in front, yet it wants 8 and is passed over. The modal has no drag
  // functions and is passed over too, which leaves the board. That begins at y 200, so the drop at
  // (300, 300) is (300, 100) to it.
  strip.set_layer(43);
  stage.root().add<Box>("modal", Rect{0, 200, 600, 400});
  stage.drag({50, 40}, {300, 300});
  EXPECT_EQ(dropped, "board");
  EXPECT_EQ(dropped_at, Vec2(300, 100));
  EXPECT_EQ(asked, std::vector<Vec2>{Vec2(50, 40)}) << "asked once, for the place of the press";
  EXPECT_EQ(card.ended + board.ended + strip.ended, "yes yes yes ");
  EXPECT_FALSE(stage.dragging());

  accept(strip);
  stage.drag({50, 40}, {300, 300});
  EXPECT_EQ(dropped, "strip") << "the front-most of those that accept";
  board.set_alpha(0);
  accept(board, 8);
  dropped.clear();
  stage.drag({50, 40}, {300, 300});
  EXPECT_EQ(dropped, "") << "what a transparent board holds takes no drops";
  EXPECT_EQ(card.ended, "yes yes no ");
}

TEST_F(DragTest, TheGhostHangsAtThePointerAndTheCardLosesItsPress) {
  std::vector<bool> clicks;
  auto& button = card.add<Button>("Card", [&] { clicks.push_back(true); });
  button.set_rect({0, 0, 100, 100});
  stage.settle();
  stage.move_pointer({50, 50});
  stage.press_pointer();
  // Six pixels are still a press, twenty are a drag.
  stage.move_pointer({56, 50});
  EXPECT_FALSE(stage.dragging());
  stage.move_pointer({70, 50});
  ASSERT_TRUE(stage.dragging());
  EXPECT_EQ(std::any_cast<int>(stage.drag_data()), 7);
  auto* ghost = stage.root().find_as<Control>("ghost");
  ASSERT_NE(ghost, nullptr);
  stage.move_pointer({60, 60});
  // The ghost was given with the offset (5, 5), so its corner lies that far to the left of and
  // above the pointer.
  EXPECT_EQ(ghost->position(), Vec2(55, 55));
  EXPECT_EQ(stage.control_at({60, 60}), &button) << "the ghost is not in the way";
  stage.release_pointer();
  EXPECT_TRUE(clicks.empty());
  EXPECT_EQ(stage.root().find("ghost"), nullptr);

  gives = false;
  stage.drag({50, 50}, {90, 50});
  EXPECT_FALSE(stage.dragging());
  EXPECT_EQ(clicks.size(), 1u) << "without data it stays a press";
}

TEST_F(DragTest, CodeStartsADragUnderAFinger) {
  accept(board);
  const auto touch = [&](InputEvent::Type type, Vec2 at, bool pressed, int finger = 0) {
    InputEvent event;
    event.type = type;
    event.position = at;
    event.pressed = pressed;
    event.finger = finger;
    stage.input(event);
  };
  struct Fan : Node {  // wants the touch for itself, then lets the drag have it
    void early_input(InputEvent& event) override {
      // Taking the touch early keeps it from becoming a press on the card, so the drag comes from
      // start_drag() alone and not from card.drag.start.
      if (event.type == InputEvent::Type::touch && event.pressed) event.take();
      if (event.type == InputEvent::Type::touch_drag && !Stage::get().dragging()) Stage::get().start_drag(7);
    }
  };
  stage.root().add<Fan>().listen(Node::early);
  touch(InputEvent::Type::touch, {50, 50}, true);
  touch(InputEvent::Type::touch_drag, {80, 50}, true);
  touch(InputEvent::Type::touch_drag, {300, 300}, true);
  EXPECT_TRUE(stage.dragging());
  touch(InputEvent::Type::touch, {300, 300}, false);
  EXPECT_EQ(dropped, "board");

  touch(InputEvent::Type::touch, {500, 500}, true);  // the thumb that holds the phone
  touch(InputEvent::Type::touch, {50, 50}, true, 1);
  touch(InputEvent::Type::touch_drag, {200, 300}, true, 1);
  touch(InputEvent::Type::touch, {200, 300}, false, 1);
  EXPECT_FALSE(stage.dragging());
  EXPECT_EQ(dropped_at, Vec2(200, 100)) << "not below the thumb";
}

TEST_F(DragTest, ADragOutlivesItsCardAndEndsWhenCancelled) {
  accept(board);
  stage.settle();
  stage.move_pointer({50, 50});
  stage.press_pointer();
  stage.move_pointer({300, 300});
  // The data belong to the drag and not to the card, so it goes on after the card has gone, until
  // it is cancelled. The later release then has nothing left to drop.
  card.free_later();
  stage.frame();
  EXPECT_TRUE(stage.dragging());
  stage.cancel_drag();
  EXPECT_EQ(board.ended, "no ");
  stage.release_pointer();
  EXPECT_EQ(dropped, "");
}

}  // namespace
}  // namespace qm
