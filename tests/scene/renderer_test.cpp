/*
 * Draws small scenes on a hidden stage and checks single pixels or whole screenshots. The fixture
 * sets a scale where one unit is one pixel, so rectangles can be read as pixel positions. Its
 * expect runs a frame before it reads, so it shows the changes made since the call before. Some
 * tests compare a stage that was drawn step by step with one drawn afresh. The tests are skipped
 * where nothing can draw.
 */
#include <gtest/gtest.h>

#include "base/files.h"
#include "base/platform.h"
#include "scene/gl_context.h"
#include "scene/stage.h"
#include "scene/widgets.h"
#include "support/fixture.h"

namespace qm {
namespace {

constexpr Color RED{1, 0, 0}, GREEN{0, 1, 0}, BLUE{0, 0, 1}, WHITE{1, 1, 1}, BLACK{0, 0, 0};

// Hands its drawing to a function that runs when the control is drawn, not when it is made. What
// the function captures by reference has to live until then.
class Drawn : public Control {
 public:
  explicit Drawn(std::function<void(Canvas&)> how) : _how(std::move(how)) { set_size({200, 100}); }
  void draw(Canvas& canvas) override { _how(canvas); }

 private:
  std::function<void(Canvas&)> _how;
};

// A hidden stage of 200 x 100 pixels, one unit each.
class Drawing : public Fixture {
 protected:
  // Also called by hand after stage.reset(), to begin again with an empty stage.
  void SetUp() override {
    stage = std::make_unique<Stage>(WindowOptions{.pixels = {200, 100}, .hidden = true});
    if (no_display()) GTEST_SKIP() << "nothing here can draw";
    // Without this a unit would be 100 / 1080 of a pixel here; times 10.8 that is exactly 1.
    stage->set_unit_scale(10.8f);
    stage->clear_color = BLACK;
  }
  Control& box(Node& parent, const Rect& rect, Color color) {
    Control& control = parent.add<ColorBox>(color);
    control.set_rect(rect);
    return control;
  }
  Image shot() {
    stage->frame();
    return stage->screenshot();
  }
  void expect(int x, int y, Color color, const char* what) {
    const Color shown = shot().pixel(x, y);
    // Alpha is left out. 0.015 is a little less than four of 255 steps.
    for (auto channel : {&Color::r, &Color::g, &Color::b}) EXPECT_NEAR(shown.*channel, color.*channel, 0.015f) << what;
  }
  std::unique_ptr<Stage> stage;
};

TEST_F(Drawing, LayersCrossBranches) {
  Control& left = box(stage->root(), {0, 0, 50, 50}, RED);
  // The layer counts across the whole stage and not just among the children of left, so this box
  // lies above right too.
  box(left, {0, 0, 50, 50}, GREEN).set_layer(5);
  Control& right = box(stage->root(), {0, 0, 50, 50}, BLUE);
  expect(10, 10, GREEN, "a high number lies above later branches");
  right.set_layer(6);
  expect(10, 10, BLUE, "a higher one above it");
  stage->root().add<CanvasLayer>(1).adopt(std::make_unique<ColorBox>(WHITE));
  static_cast<Control&>(*stage->root().children().back()->children()[0]).set_rect({0, 0, 20, 20});
  expect(10, 10, WHITE, "a canvas layer above all");
}

TEST_F(Drawing, AnotherPixelDensityDrawsAnew) {
  const auto coarse = [this] { return stage->pixels_a_unit() < 1.5f; };
  // The colour depends on the density at the time of drawing, so a drawing kept from before would
  // still be red. With 400 by 200 pixels there are two a unit.
  stage->root().add<Drawn>([&](Canvas& canvas) { canvas.rect({0, 0, 50, 50}, coarse() ? RED : GREEN); });
  expect(10, 10, RED, "one pixel a unit");
  stage->set_pixels({400, 200});
  expect(10, 10, GREEN, "a larger window of the same shape");
}

TEST_F(Drawing, APreparedPictureNeedsItsFileNoMore) {
  Image image(4, 4);
  for (int i = 0; i < 16; ++i) image.set_pixel(i % 4, i / 4, BLUE);
  const std::string path = user_path("picture.png");
  ASSERT_TRUE(image.save_png(path));
  const TextureRef picture = Texture::load(path);
  // Reads the picture to the end, so the file can go before the first drawing.
  picture->prepare();
  delete_file(path);
  stage->root().add<PictureBox>(picture, PictureBox::Mode::stretch).set_rect({0, 0, 50, 50});
  expect(10, 10, BLUE, "read ahead");
}

TEST_F(Drawing, TintsMultiplyAndBrighten) {
  Control& outer = box(stage->root(), {0, 0, 50, 50}, {0.2f, 0.2f, 0.2f});
  Control& inner = box(outer, {10, 10, 20, 20}, {0.2f, 0.1f, 0.4f});
  // Red is 0.2 * 2 * 2 = 0.8, green 0.1 * 1 * 2 = 0.2, and blue 0.4 * 1 * 2 * 0.5 = 0.4, the last
  // factor being the own tint.
  outer.tint = {2, 1, 1}, inner.tint = {2, 2, 2}, inner.own_tint = {1, 1, 0.5f};
  expect(15, 15, {0.8f, 0.2f, 0.4f}, "down the tree and above 1");
  outer.own_tint = {0, 0, 0};
  expect(15, 15, {0.8f, 0.2f, 0.4f}, "an own tint stays with its control");
  expect(5, 5, BLACK, "an own tint");
  // Red is 0.2 * 4 = 0.8, and half of that over black is 0.4. The ground is black because outer
  // still has its own tint of 0.
  outer.tint = WHITE, inner.tint = {4, 4, 4, 0.5f};
  expect(15, 15, {0.4f, 0.2f, 0.4f}, "a bright half clear colour stops at white, then is half there");
  outer.set_alpha(0);
  expect(15, 15, BLACK, "nothing below a clear control");
}

TEST_F(Drawing, ClipsToBoxesAndToWhatTheParentDrew) {
  Control& frame = box(stage->root(), {10, 10, 40, 40}, BLUE);
  // Spans 30 to 90 on the stage, so (55, 55) lies in it but outside the frame, which ends at 50.
  Control& inside = box(frame, {20, 20, 60, 60}, RED);
  expect(55, 55, RED, "no clip");
  frame.clip = Clip::rect;
  expect(55, 55, BLACK, "outside of the box");
  expect(45, 45, RED, "inside of it");
  // Turned by 45 degrees about its centre (30, 30), the frame has a side 20 away along the
  // diagonal. (47, 47) is 24 away and falls outside, while (30, 45) is only 15 from the centre.
  frame.set_pivot({20, 20}), frame.set_rotation(0.7854f);
  expect(47, 47, BLACK, "beside a turned box");
  expect(30, 45, RED, "inside of a turned box");
  frame.free_later();

  auto& shape = stage->root().add<Drawn>([](Canvas& canvas) { canvas.disc({50, 50}, 40, GREEN); });
  auto& ring = shape.add<Drawn>([](Canvas& canvas) { canvas.rect({50, 0, 100, 100}, BLUE); });
  box(ring, {0, 0, 200, 100}, RED);
  // Nested cuts add up: at y 50 the disc spans x 10 to 90 and the rectangle begins at 50, so red
  // shows only from 50 to 90.
  shape.clip = ring.clip = Clip::drawn;
  expect(70, 50, RED, "inside of both shapes");
  expect(30, 50, GREEN, "inside of one");
  expect(95, 50, BLACK, "beside both");
  shape.clip = Clip::drawn_hidden;
  expect(30, 50, BLACK, "a hidden shape still cuts");
  expect(70, 50, RED, "and still shows what it holds");
  (void)inside;
}

TEST_F(Drawing, OffsetsMoveOnlyTheDrawing) {
  Control& control = box(stage->root(), {10, 10, 20, 20}, RED);
  // share counts in the control's own size: 1 * 20 + 5 moves the drawing by 25, to x 35 to 55. The
  // pointer still goes by the rectangle.
  control.display().share = {1, 0}, control.display().pixels = {5, 0};
  expect(20, 20, BLACK, "where it stands");
  expect(50, 20, RED, "where it is drawn");
  EXPECT_EQ(stage->control_at({20, 20}), &control);
  Control& moved = box(box(stage->root(), {100, 0, 10, 10}, BLUE), {0, 0, 10, 10}, GREEN);
  moved.set_screen_placed(true);
  moved.set_position({150, 50});
  expect(155, 55, GREEN, "in screen coordinates");
}

TEST_F(Drawing, WhatIsDrawnInPartsLooksAsDrawnWhole) {
  const auto expect_as_whole = [&](const char* what) {
    const Image partly = shot();
    // 0.001 is too little to change an 8-bit channel, so both pictures can be compared byte by
    // byte.
    stage->clear_color.b = stage->clear_color.b > 0 ? 0 : 0.001f;  // makes everything be drawn again
    EXPECT_EQ(shot().rgba, partly.rgba) << what;
  };
  std::vector<Control*> boxes;
  // Partly clear and overlapping, so a wrong order or a box drawn twice would change the result.
  for (int i = 0; i < 10; ++i)
    boxes.push_back(&box(stage->root(), {i * 20.0f, 0, 150, 50}, {0.1f * float(i), 0.5f, 0, 0.7f}));
  shot();
  boxes[2]->set_position({40, 30});
  boxes[5]->tint = {1, 1, 1, 0.5f};
  boxes[7]->free_later();
  box(stage->root(), {5, 5, 100, 5}, WHITE).behind_parent = true;
  expect_as_whole("after a few changes");

  Control& veil = box(stage->root(), {0, 0, 180, 90}, {0, 0, 1, 0.5f});
  const auto move = [&] {  // what lies below it is kept as a picture after a while
    for (int i = 0; i < 15; ++i) veil.set_position({float(i), 0}), shot();
  };
  move();
  expect_as_whole("below something that moves");
  move();
  boxes[3]->tint = {2, 0.5f, 1};
  expect_as_whole("after a change below it");
}

// Things that stand still, moving ones below, between and above them, and a board that grows.
TEST_F(Drawing, ABusyScreenLooksAsAtFirstSight) {
  const auto picture_after = [&](int frames) {
    stage.reset();
    SetUp();
    Control& root = stage->root();
    box(root, {0, 0, 200, 100}, {0.1f, 0.1f, 0.3f});
    Control& mote = box(root, {0, 0, 120, 60}, {1, 1, 0, 0.5f});
    box(root, {0, 0, 200, 100}, {0, 0, 0, 0.3f});
    Control& board = box(root, {20, 20, 160, 60}, {0, 0.4f, 0, 0.8f});
    board.one_piece = true;
    auto& frame = board.add<Drawn>([](Canvas& canvas) { canvas.rect_outline({2, 2, 150, 50}, {1, 0.5f, 0, 0.6f}, 3); });
    box(frame, {20, 10, 30, 30}, {0.8f, 0, 0, 0.7f});
    Control& unit = box(board, {60, 10, 30, 30}, BLUE);
    box(unit, {5, 5, 20, 10}, {1, 1, 1, 0.5f});
    box(root, {150, 5, 45, 40}, {0, 0.5f, 0.5f, 0.5f});
    // Counts down to 0, so the last frame is set up the same whatever frames was: mote at 30, unit
    // at 60, scale 1.25. Only the way there differs, with the board growing over the last ten
    // frames.
    for (int i = frames; i >= 0; --i) {
      const auto way = static_cast<float>(i);
      mote.set_position({30 - way, 10});
      unit.set_position({60 + way, 10});
      board.set_scale(Vec2(1, 1) * (i < 10 ? 1.25f - 0.01f * way : 1));
      shot();
    }
    return stage->screenshot();
  };
  const Image direct = picture_after(0), busy = picture_after(40);
  int largest = 0;
  for (size_t i = 0; i < direct.rgba.size(); ++i) largest = std::max(largest, std::abs(direct.rgba[i] - busy.rgba[i]));
  EXPECT_LE(largest, 3);
}

TEST_F(Drawing, AShakeMovesTheFinishedPicture) {
  Control& screen = box(stage->root(), {0, 0, 200, 100}, BLUE);
  box(screen, {50, 40, 20, 20}, RED);
  shot();
  screen.display().moves_all = true;
  // Moving right by 15 and up by 5 uncovers strips at the left and at the bottom. (3, 97) lies in
  // both and must not show the black clear colour.
  screen.display().pixels = {15, -5};
  expect(80, 40, RED, "moved");
  expect(55, 55, BLUE, "gone from its place");
  expect(3, 97, BLUE, "no gap at the edge");
}

TEST_F(Drawing, PicturesAndBlending) {
  Image image(2, 1);
  image.set_pixel(0, 0, {1, 0, 0, 0.5f}), image.set_pixel(1, 0, {0, 1, 0});
  const TextureRef texture = Texture::from_image(image, false);
  auto& drawn = stage->root().add<Drawn>([&](Canvas& canvas) {
    canvas.rect({0, 0, 200, 100}, {0, 0, 0.5f});
    // The part is the left pixel, red at half alpha; over a blue of 0.5 it gives red 0.5 and blue
    // 0.25.
    canvas.picture_part(texture, {0, 0, 40, 40}, {0, 0, 1, 1});
    canvas.blend(Blend::add);
    canvas.rect({60, 0, 40, 40}, {0.2f, 0, 0.25f});
    canvas.blend(Blend::normal);
    canvas.rect({120, 0, 40, 40}, {0.4f, 0.2f, 0.1f});
    canvas.blend(Blend::light);
    // The result is what is there * (1 + colour * alpha): 0.4 * 1.5 = 0.6, 0.2 * 1.25 = 0.25 and
    // 0.1 * 1 = 0.1.
    canvas.rect({120, 0, 40, 40}, {1, 0.5f, 0, 0.5f});
  });
  expect(20, 20, {0.5f, 0, 0.25f}, "half clear");
  expect(80, 20, {0.2f, 0, 0.75f}, "added");
  expect(140, 20, {0.6f, 0.25f, 0.1f}, "light on what is there multiplies it");
  drawn.free_later();

  auto& view = stage->root().add<Viewport>(Vec2{50, 50});
  box(view.root(), {0, 0, 25, 50}, {1, 0, 0, 0.5f});
  // Half clear red over black gives 0.5. Applying alpha both in the small stage and again here
  // would give 0.25.
  stage->root().add<PictureBox>(view.texture(), PictureBox::Mode::stretch).set_rect({100, 0, 50, 50});
  expect(110, 20, {0.5f, 0, 0}, "a small stage's picture");
  EXPECT_EQ(view.read_pixels().pixel(40, 20).a, 0);
  ColorBox alone(GREEN);
  EXPECT_EQ(compose(alone, {10, 10}, {20, 30})->size(), Vec2(20, 30));
}

TEST_F(Drawing, ShadersHaveParametersAndReadTheScreen) {
  Control& control = box(stage->root(), {0, 0, 100, 100}, WHITE);
  // The comment behind level sets its usual value, which the first check relies on. The two halves
  // use different parameters, so one pixel is enough to check each.
  control.material = Material::from_source("test_half", R"(
    uniform float level;  // = 0.5
    uniform vec3 shade_color;
    uniform bool flag;
    vec4 shade(vec2 uv, vec4 tint) {
      return uv.x < 0.5 ? vec4(shade_color * level, 1) : vec4(flag ? 1 : 0, 0, 0, tint.a);
    })");
  ASSERT_TRUE(control.material);
  control.material->set("shade_color", Color(0, 1, 0));
  expect(10, 10, {0, 0.5f, 0}, "a usual value");
  // An int for a float, and below it a float for a bool: both have to arrive as the type the
  // uniform has.
  control.material->set("level", 1);
  control.material->set("flag", 1.0f);
  expect(10, 10, GREEN, "a whole number for a real");
  expect(90, 10, RED, "a flag");

  Control& over = box(stage->root(), {0, 0, 200, 100}, WHITE);
  // Swaps red and green of what lies below. The left half there is green by now, so red shows that
  // the screen was read after it was drawn.
  over.material =
      Material::from_source("test_swap", "vec4 shade(vec2 uv, vec4 tint) { return screen_at(screen_uv()).grba; }");
  expect(10, 10, RED, "what is drawn so far");
  EXPECT_FALSE(Material::load("no_such_shader"));
  EXPECT_FALSE(Material::from_source("test_broken", "vec4 shade("));
}

TEST_F(Drawing, WhatIsSeenStaysUntilItsShaderIsLinked) {
  Control& seen = box(stage->root(), {0, 0, 50, 50}, RED);
  expect(10, 10, RED, "without a shader");
  all_is_late = true;
  seen.material = Material::from_source("test_green", "vec4 shade(vec2 uv, vec4 tint) { return vec4(0, 1, 0, 1); }");
  // It shares the material, but has not been drawn before and so has no earlier look to keep.
  box(stage->root(), {50, 0, 50, 50}, RED).material = seen.material;
  expect(10, 10, RED, "as before");
  expect(60, 10, BLACK, "a new one waits");
  EXPECT_FALSE(stage->is_whole());
  all_is_late = false;
  for (int x : {10, 60}) expect(x, 10, GREEN, "linked");

  const auto painted = [](const char* name, Color color) {
    // The uniform is named after the material, so the two share no parameter. While the green one
    // waits, the blue one has to be drawn with the values set on it.
    const MaterialRef material =
        Material::from_source(name, "uniform vec3 " + std::string(name) +
                                        "; vec4 shade(vec2 uv, vec4 tint) { return vec4(" + name + ", 1); }");
    material->set(name, color);
    return material;
  };
  seen.material = painted("test_paint", BLUE);
  expect(10, 10, BLUE, "another one");
  all_is_late = true;
  seen.material = painted("test_other_paint", GREEN);
  expect(10, 10, BLUE, "the one before, with its own parameters");
  all_is_late = false;
  expect(10, 10, GREEN, "the next one");
}

TEST_F(Drawing, WhatStandsStillKeepsToWholePixels) {
  auto& label = stage->root().add<Label>("Wren 14");
  label.set_position({10, 20});
  const Image exact = shot();
  label.set_position({10.3f, 19.6f});
  // 10.3 and 19.6 go to 10 and 20. This shot takes in the move; the next one shows the label at
  // rest.
  shot();
  EXPECT_EQ(shot().rgba, exact.rgba);
  label.set_rotation(0.01f);
  EXPECT_NE(shot().rgba, exact.rgba);
}

}  // namespace
}  // namespace qm
