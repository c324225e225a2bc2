/*
 * Runs a stage without a display through time in small frames and checks what tweens leave in a
 * control's display transform and tint: for buttons, entering controls, counting labels and
 * modals. The fixtures force tweens on, so values can be sampled halfway between two runs; one
 * modal fixture turns them off to see the end state at once. The modal tests share a counter
 * raised by the close callback, which tells a finished close from one that was cancelled or
 * ignored.
 */
#include "ui/toolkit/modal_motion.h"
#include "ui/toolkit/play.h"
#include "ui/toolkit/ui_motion.h"

namespace qm {
namespace {

class MotionTest : public PlayTest {
 protected:
  MotionTest() : PlayTest(true) { UIMotion::attach(pushed); }
  // Steps of 5 ms, so 0.11 s is about 22 frames and a sample lands near the moment asked for.
  void run(double seconds) { stage.run_for(seconds, 0.005); }
  // A control without a display transform counts as scale 1, so the checks hold whether a finished
  // tween leaves a neutral transform or none.
  float scale() const { return pushed.display_if_any() ? pushed.display_if_any()->scale.x : 1; }

  Button& pushed = button(stage.root(), {100, 100, 200, 60}, "pushed");
};

TEST_F(MotionTest, AButtonAnswersToPointerPressAndFocus) {
  stage.settle();
  stage.move_pointer({200, 130});
  run(0.11);
  EXPECT_FLOAT_EQ(scale(), 1.03f);
  EXPECT_EQ(pushed.display().pixels, Vec2(0, -2));
  stage.press_pointer();
  run(0.09);
  EXPECT_FLOAT_EQ(scale(), 0.95f);
  stage.release_pointer();
  run(0.19);
  EXPECT_FLOAT_EQ(scale(), 1);
  stage.move_pointer({201, 130});
  run(0.11);
  EXPECT_FLOAT_EQ(scale(), 1.03f) << "the first move after the click lifts it again";

  pushed.grab_focus();
  run(0.01);
  EXPECT_FLOAT_EQ(scale(), 1.03f) << "no pulse under the pointer";
  // The pointer leaves and the focus is given up first, so the next grab is a fresh focus without
  // hover; only then does the pulse come.
  stage.move_pointer({900, 900});
  pushed.release_focus();
  run(0.2);
  pushed.grab_focus();
  run(0.08);
  EXPECT_NEAR(scale(), 1.045f, 0.004f);
  run(0.2);
  EXPECT_FLOAT_EQ(scale(), 1);
  EXPECT_EQ(UIMotion::tween_of(pushed), nullptr);

  // Hidden 0.05 s into the lift: the scale has to be 1 again without another frame being run.
  stage.move_pointer({200, 130});
  run(0.05);
  pushed.hide();
  EXPECT_EQ(scale(), 1);
}

TEST_F(MotionTest, ControlsFadeInToWhatTheyWere) {
  Control& control = stage.root().add<Control>();
  control.set_alpha(0.5f);
  // The second round begins before the first has faded in fully. It must still aim at 0.5, the
  // alpha before the first call, not at the lower one it finds.
  for (int i = 0; i < 2; ++i) {
    UIMotion::enter(control, 0.1, 30);
    EXPECT_EQ(control.tint.a, 0);
    EXPECT_EQ(control.display().pixels, Vec2(0, 30));
    run(0.2);
    EXPECT_LT(control.tint.a, 0.5f);
  }
  run(0.3);
  EXPECT_FLOAT_EQ(control.tint.a, 0.5f);
  EXPECT_EQ(control.display().pixels, Vec2());
  // Each step adds 0.025, so 3 give 0.075; 40 would give 1.0 but are capped at 0.45.
  EXPECT_DOUBLE_EQ(UIMotion::cascade(3), 0.075);
  EXPECT_DOUBLE_EQ(UIMotion::cascade(40), 0.45);
  EXPECT_EQ(UIMotion::enter_buttons(stage.root()), 1);
  EXPECT_EQ(pushed.display().pixels, Vec2());
}

TEST_F(MotionTest, NumbersCount) {
  auto& label = stage.root().add<Label>();
  UIMotion::count_to(label, 1000, "%d gold");
  EXPECT_EQ(label.text(), "1000 gold");
  // The first call had no number to count from and showed 1000 at once; this one counts up from
  // there.
  UIMotion::count_to(label, 1500, "%d gold");
  run(0.1);
  const int between = std::atoi(label.text().c_str());
  EXPECT_GT(between, 1000);
  EXPECT_LT(between, 1500);
  EXPECT_EQ(label.text(), std::to_string(between) + " gold");
  EXPECT_GT(label.display().scale.x, 1.05f);
  run(0.6);
  EXPECT_EQ(label.text(), "1500 gold");
  EXPECT_EQ(label.display().scale, Vec2(1, 1));
}

class ModalTest : public PlayTest {
 protected:
  explicit ModalTest(bool motion = true) : PlayTest(motion) {
    modal.hide();
    ModalMotion::attach(modal, panel);
  }
  void close() {
    ModalMotion::close(modal, [this] { ++finished, modal.hide(); });
  }
  // Initialised in order of declaration: the panel is added to the modal, so the modal has to come
  // first.
  Control& modal = stage.root().add<Control>();
  Control& panel = modal.add<Control>();
  int finished = 0;
};
class StillModalTest : public ModalTest {
 protected:
  StillModalTest() : ModalTest(false) {}
};

TEST_F(ModalTest, OpensAndClosesAroundItsRestScale) {
  close();
  EXPECT_EQ(finished, 0) << "it is hidden";
  ModalMotion::set_rest_scale(panel, {2, 1});
  ModalMotion::open(modal);
  EXPECT_EQ(modal.tint.a, 0);
  // Opening starts at 0.92 of the rest scale on each axis: 2 * 0.92 = 1.84 and 1 * 0.92 = 0.92.
  EXPECT_EQ(panel.display().scale, Vec2(1.84f, 0.92f));
  EXPECT_TRUE(ModalMotion::is_animating(modal));
  stage.run_for(0.25);
  EXPECT_EQ(panel.display().scale, Vec2(2, 1));
  close();
  close();
  EXPECT_TRUE(ModalMotion::is_closing(modal));
  stage.run_for(0.2);
  EXPECT_EQ(finished, 1);
  EXPECT_FALSE(modal.visible());
  EXPECT_EQ(modal.tint.a, 1) << "ready for the next time";
  EXPECT_EQ(panel.display().scale, Vec2(2, 1));
}

TEST_F(ModalTest, OpeningDuringACloseCancelsIt) {
  ModalMotion::open(modal);
  stage.run_for(0.2);
  close();
  stage.run_for(0.05);
  ModalMotion::open(modal);
  EXPECT_FALSE(ModalMotion::is_closing(modal));
  stage.run_for(0.4);
  EXPECT_EQ(finished, 0);
  EXPECT_TRUE(modal.visible());
  EXPECT_EQ(modal.tint.a, 1);
  close();
  // Freed in the middle of its close: the callback, which would hide the modal, must not run any
  // more.
  modal.free_later();
  stage.run_for(0.2);
  EXPECT_EQ(finished, 0);
}

TEST_F(StillModalTest, WithoutMotionEverythingIsAtOnce) {
  ModalMotion::open(modal);
  EXPECT_EQ(modal.tint.a, 1);
  EXPECT_EQ(panel.display().scale, Vec2(1, 1));
  // No frame runs here, so the callback has to be called before close() returns.
  close();
  EXPECT_EQ(finished, 1);
}

}  // namespace
}  // namespace qm
