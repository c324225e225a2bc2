/*
 * Checks the camera, the order of rotations and the drawing order of a 3D world. The camera is
 * compared with a second projection written out from vectors, then with its own rays, which have
 * to lead back to the projected point. The drawing test renders four pairs or pictures into the
 * corners of a small viewport and reads the colour at projected points. Only that test needs a
 * display.
 */
#include "scene/space/world3d.h"

#include <gtest/gtest.h>

#include <cmath>
#include <glm/geometric.hpp>

#include "scene/stage.h"
#include "support/fixture.h"

namespace qm {
namespace {

class Scene3DTest : public Fixture {};

// The picture's place of a point, worked out from the camera's three directions.
Vec2 expected(Vec3 point, Vec3 from, Vec3 target, float degrees, Vec2 pixels) {
  // Crossing with the upward axis fails for a camera that looks straight up or down, so the
  // targets below avoid that.
  const Vec3 forward = glm::normalize(target - from), right = glm::normalize(glm::cross(forward, Vec3(0, 1, 0)));
  const Vec3 up = glm::cross(right, forward), way = point - from;
  // Half the vertical angle in radians: 24 degrees give tan(12 degrees), about 0.213. The width
  // follows from the picture's shape.
  const float depth = glm::dot(way, forward), half = std::tan(degrees * 3.14159265f / 360);
  const Vec2 share{glm::dot(way, right) / depth / (half * pixels.x / pixels.y), glm::dot(way, up) / depth / half};
  // The shares run from -1 to 1 with y upwards, while pixels count downwards. A share of (0, 0)
  // lands in the middle, at (960, 540).
  return Vec2{(share.x + 1) / 2, (1 - share.y) / 2} * pixels;
}

TEST_F(Scene3DTest, TheCameraAgreesWithItsGeometryAndItsOwnRays) {
  const Vec2 pixels{1920, 1080};
  Node3D holder;  // rotated and scaled: the scale must not change the picture
  holder.position = {1, 0, 0};
  holder.scale = {2, 2, 2};
  auto& camera = holder.add<Camera3D>();
  camera.field_of_view = 24;
  for (const Vec3 target : {Vec3(0, 0, 0), Vec3(3, -1, -2), Vec3(1, 9, 4)}) {
    // Under the holder this is (1, 0, 0) + 2 * (0, 4.5, 5) = (1, 9, 10) in the world, the eye that
    // the expected place is worked out from.
    camera.position = {0, 4.5f, 5};
    camera.look_at(target);
    for (const Vec3 point : {target, target + Vec3(0.5f, 0.2f, -0.3f), target + Vec3(-1, 0, 0.4f)}) {
      const Vec2 seen = camera.project(point, pixels), wanted = expected(point, {1, 9, 10}, target, 24, pixels);
      EXPECT_NEAR(seen.x, wanted.x, 0.1f);
      EXPECT_NEAR(seen.y, wanted.y, 0.1f);
      const Ray3D ray = camera.ray_at(seen, pixels);
      EXPECT_GT(glm::dot(ray.direction, glm::normalize(point - ray.origin)), 0.99999f);
    }
    // The point lies behind the camera for all three targets. Divided by its negative depth, it
    // would be mirrored into the picture for the first of them.
    const Vec2 behind = camera.project({1, 90, 100}, pixels);
    EXPECT_FALSE(Rect({}, pixels).contains(behind));
  }
}

TEST_F(Scene3DTest, RotationIsYawThenPitchThenRoll) {
  Node3D node;
  node.rotation = {0.3f, 0.8f, 0.5f};
  // A w of 0 makes it a direction. Roll turns about this very axis and leaves it alone, pitch of
  // 0.3 lifts it to sin(0.3), and yaw keeps that height.
  const Vec3 forward(node.transform() * glm::vec4(0, 0, -1, 0));
  EXPECT_NEAR(forward.y, std::sin(0.3f), 1e-5f) << "pitch lifts, whatever yaw and roll";
  EXPECT_NEAR(std::atan2(-forward.x, -forward.z), 0.8f, 1e-5f);
}

TEST_F(Scene3DTest, DrawsSolidThingsThenTheRestByPriorityThenFarthestFirst) {
  Stage stage({.pixels = {64, 64}, .hidden = true});
  if (no_display()) GTEST_SKIP() << "no OpenGL here";
  auto& view = stage.root().add<Viewport>(Vec2{64, 64});
  auto& world = view.add<World3D>();
  world.camera().position = {0, 0, 10};
  const auto add = [&](Vec2 at, float z, Color color, int priority) -> Item3D& {
    auto& item = world.add<Item3D>(Shape3D::upright({1, 1}));
    item.position = {at.x, at.y, z};
    item.tint = color;
    item.priority = priority;
    return item;
  };
  const Color red(1, 0, 0), green(0, 1, 0), blue(0, 0, 1);
  // The farther one is added last, so drawing in the order of adding would show green.
  add({-1, 1}, 1, red, 0), add({-1, 1}, 0, green, 0);                 // left top: the nearer one is seen
  add({1, 1}, 1, red, 0), add({1, 1}, 0, green, 1);                   // right top: the higher priority
  // The solid one is drawn first and hides what is deeper, even though green has the higher
  // priority.
  add({-1, -1}, 1, red, 0).solid = true, add({-1, -1}, 0, green, 5);  // left bottom: nothing shows through a solid one
  auto& half = add({1, -1}, 0, blue, 0);  // right bottom: a picture, upright, its upper half green
  Image image(1, 2);
  // Row 0 is the top of the image.
  image.set_pixel(0, 0, green), image.set_pixel(0, 1, {1, 1, 1});
  half.texture = Texture::from_image(std::move(image), false);
  // The tint multiplies the texture, so the blue from above has to be replaced by white.
  half.tint = {1, 1, 1};
  view.draw_once();
  stage.frame();

  const Image picture = view.read_pixels();
  ASSERT_EQ(picture.width, 64);
  const auto seen = [&](Vec3 point) {
    const Vec2 at = world.camera().project(point, {64, 64});
    return picture.pixel(static_cast<int>(at.x), static_cast<int>(at.y)).to_hex();
  };
  EXPECT_EQ(seen({-1, 1, 0}), red.to_hex());
  EXPECT_EQ(seen({1, 1, 0}), green.to_hex());
  EXPECT_EQ(seen({-1, -1, 0}), red.to_hex());
  // The square reaches from -1.5 to -0.5, so -0.6 lies in its upper half and -1.4 in its lower.
  EXPECT_EQ(seen({1, -0.6f, 0}), green.to_hex());
  EXPECT_EQ(seen({1, -1.4f, 0}), Color(1, 1, 1).to_hex());
  // The squares leave the middle free, and the background there stays transparent.
  EXPECT_EQ(picture.pixel(32, 32).a, 0);
}

}  // namespace
}  // namespace qm
