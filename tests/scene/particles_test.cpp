/*
 * Checks particle systems by how many particles they draw at a given time and where these stand.
 * The stage is run for fixed spans without a display, so the expected counts follow from release
 * time and lifetime.
 */
#include "scene/particles.h"

#include <gtest/gtest.h>

#include "scene/recording.h"
#include "scene/stage.h"
#include "support/fixture.h"

namespace qm {
namespace {

class ParticlesTest : public Fixture {
 protected:
  static size_t count(Particles& particles) {
    Canvas canvas;
    particles.draw(canvas);
    // Each particle is a quad of two triangles, hence six vertices.
    return canvas.recording().vertices.size() / 6;
  }
  Stage stage{{.display = false}};
};

TEST_F(ParticlesTest, ABurstLivesItsTimeAndFreesItself) {
  // Half released at once spreads the ten over 0.5 seconds, one every 0.05. At 0.26 six are out;
  // at 1.26 those six have died and four remain.
  auto& burst = stage.root().add<Particles>(ParticleLook{.amount = 10, .lifetime = 1, .released_at_once = 0.5f});
  burst.free_when_done = true;
  const Ref<Particles> alive(burst);
  int finished = 0;
  burst.on_finished.connect([&] { ++finished; });
  stage.run_for(0.26);
  EXPECT_EQ(count(burst), 6u) << "half of them have been let go after half of the half second";
  stage.run_for(0.5);
  EXPECT_EQ(count(burst), 10u);
  EXPECT_FALSE(burst.emitting());
  stage.run_for(0.5);
  EXPECT_EQ(count(burst), 4u);
  stage.run_for(0.3);
  EXPECT_EQ(finished, 1);
  EXPECT_FALSE(alive);
}

TEST_F(ParticlesTest, AStreamBeginsInFullAndRunsDryWhenStopped) {
  auto& stream =
      stage.root().add<Particles>(ParticleLook{.amount = 10, .lifetime = 2, .one_shot = false, .run_ahead = 16});
  EXPECT_EQ(count(stream), 10u);
  stage.run_for(5.03);
  EXPECT_EQ(count(stream), 10u);
  stream.set_emitting(false);
  stage.run_for(1.05);
  EXPECT_NEAR(static_cast<double>(count(stream)), 5, 1);
  stage.run_for(1);
  EXPECT_EQ(count(stream), 0u);
}

TEST_F(ParticlesTest, GravityAndDampingFollowFromTheAge) {
  ParticleLook look{.amount = 1, .lifetime = 10, .released_at_once = 1};
  look.direction = look.spread = 0;
  look.speed_min = look.speed_max = 100;
  look.damping = 50;
  look.gravity = {0, 10};
  look.size_min = look.size_max = 2;
  auto& particles = stage.root().add<Particles>(look);
  // Speed 100 slowed by 50 stops after 2 seconds at 200 - 100 = 100, and gravity gives 10 * 16 / 2
  // = 80. Summing four steps of one second would miss these values. The corner lies half the size,
  // 1, before the centre.
  for (int i = 0; i < 4; ++i) stage.frame(1);
  Canvas canvas;
  particles.draw(canvas);
  const Vec2 corner = canvas.recording().vertices[0].position;
  EXPECT_NEAR(corner.x, 100 - 1, 0.01) << "it stopped after two seconds";
  EXPECT_NEAR(corner.y, 80 - 1, 0.01);
}

}  // namespace
}  // namespace qm
