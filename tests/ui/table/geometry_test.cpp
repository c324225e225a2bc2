/*
 * Checks the arithmetic behind the 3D table against written-out numbers: places of rows, lanes and
 * slots, the camera's pose, the slot or header under a point, gaps taken from tokens, and texture
 * sizes. The layout functions are static and get the board as an argument, but the gaps come from
 * PresentationTokens, which all tests share. The fixture therefore loads the built-in tokens
 * before each test body runs.
 */
#include "core/presentation/presentation_tokens.h"
#include "scene/space/node3d.h"
#include "support/fixture.h"
#include "ui/table/board3d_layout.h"
#include "ui/table/quality3d.h"

namespace qm {
namespace {

using Places = Board3DLayout;
constexpr Vec2 WIDE{1920, 1080};

class TableGeometry : public Fixture {
 protected:
  // GoogleTest builds a new fixture for each test, so tokens set by GapsFollowTheFlatBoards are
  // gone before the next test measures anything.
  TableGeometry() { PresentationTokens::use(Json::object()); }  // the built-in values
  const Layout& classic = *BoardLayout::classic();
};

TEST_F(TableGeometry, SlotsLieInTwoRowsOfLanes) {
  // Nine slots of width 1, six gaps of 0.09 inside the lanes and two of 0.7 between them: 9 + 0.54
  // + 1.4 = 10.94.
  EXPECT_NEAR(Places::content_width(classic), 10.94f, 1e-4);
  EXPECT_NEAR(Places::content_depth(), 3.5368f, 1e-4);
  EXPECT_NEAR(Places::row_z(Places::OWN), 1.0842f, 1e-4);
  EXPECT_NEAR(Places::row_z(Places::FOE), -1.0842f, 1e-4);
  EXPECT_NEAR(Places::slot_x(classic, 0), -4.97f, 1e-4);
  EXPECT_NEAR(Places::lane_center(classic, 2).x, 3.88f, 1e-4);
  // Slots run from 0 to 8 and lanes from 0 to 2, so 9 and 3 are one too far and must give zero.
  EXPECT_EQ(Places::slot_x(classic, 9), 0);
  EXPECT_EQ(Places::lane_center(classic, 3), Vec3(0, 0, 0));
}

TEST_F(TableGeometry, TheCameraShowsTheBoardBetweenThePanels) {
  struct Case {
    Places::Bands bands;
    float distance, target;
    Vec3 camera;
  };
  for (const Case& given :
       {Case{{}, 12.71f, 0.006f, {0, 11.42f, 5.58f}}, Case{{0.2f, 0.15f}, 12.7916f, -0.1808f, {0, 11.4970f, 5.4267f}},
        Case{{136 / 1080.0f, 265 / 1080.0f}, 12.5142f, 0.4519f, {0, 11.2477f, 5.9378f}}}) {
    // The case without bands is written with fewer decimals, so it gets the wider tolerance.
    const double exact = given.bands.top > 0 ? 2e-4 : 1e-2;
    const Places::Pose pose = Places::camera_pose(classic, WIDE.x / WIDE.y, Places::FOV, Places::PITCH, given.bands);
    EXPECT_NEAR(glm::length(pose.position - pose.target), given.distance, exact);
    EXPECT_NEAR(pose.target.z, given.target, exact);
    EXPECT_NEAR(pose.position.y, given.camera.y, exact);
    EXPECT_NEAR(pose.position.z, given.camera.z, exact);
  }
  // The bands take 0.99 of the height together, and the distance must still come out finite, near
  // 400.
  const Places::Pose crushed = Places::camera_pose(classic, 1, Places::FOV, Places::PITCH, {0.5f, 0.49f});
  EXPECT_NEAR(glm::length(crushed.position - crushed.target), 400, 1);  // there is no room for it
}

TEST_F(TableGeometry, BothWaysToTheScreenAgree) {
  const Places::Pose pose = Places::camera_pose(classic, WIDE.x / WIDE.y, Places::FOV, Places::PITCH, {0.126f, 0.245f});
  Camera3D camera;
  camera.position = pose.position, camera.field_of_view = pose.fov;
  camera.look_at(pose.target);
  std::vector<Vec3> points = Places::corners(classic);
  points.push_back({3, 2, -4});
  for (const Vec3 point : points) {
    const Vec2 share = Places::project(point, pose.position, pose.target, pose.fov, WIDE.x / WIDE.y);
    // Shares run from -1 to 1 with y upwards, pixels from the top left corner: share (0, 1)
    // becomes pixel (960, 0).
    const Vec2 pixel = Vec2{(share.x + 1) / 2, (1 - share.y) / 2} * WIDE, other = camera.project(point, WIDE);
    EXPECT_LT((pixel - other).length(), 0.5f);
  }
  // Twice the camera's position lies behind the camera; its share must fall far outside -1 to 1,
  // so that it cannot pass for a visible point.
  EXPECT_GT(Places::project(pose.position * 2.0f, pose.position, pose.target, pose.fov, 1).x, 900);
}

TEST_F(TableGeometry, APointOfTheTableBelongsToOneSlotOrTitle) {
  // Half of the 1.09 between two slot centres: -4.97 + 0.545 = -4.425 is where slots 0 and 1 meet.
  const float own = Places::row_z(Places::OWN), edge = Places::slot_x(classic, 0) + 0.545f;
  struct Case {
    Vec3 point;
    std::optional<Places::Slot> slot;
    int header;
  };
  // The own row begins at z = 0.4, so 0.41 hits a slot and 0.39 the header of the lane. The last
  // two points lie outside the board, whose half depth is 1.77 and half width 5.47.
  for (const Case& given :
       {Case{{Places::slot_x(classic, 4), 0, own}, Places::Slot{Places::OWN, 4}, -1},
        Case{{Places::slot_x(classic, 4), 0, -own}, Places::Slot{Places::FOE, 4}, -1},
        Case{{edge - 0.001f, 0, own}, Places::Slot{Places::OWN, 0}, -1},                        // neighbours meet
        Case{{edge + 0.001f, 0, own}, Places::Slot{Places::OWN, 1}, -1},                        //
        Case{{Places::slot_x(classic, 0), 0, 0.41f}, Places::Slot{Places::OWN, 0}, -1},         // down to its edge
        Case{{(Places::slot_x(classic, 2) + Places::slot_x(classic, 3)) / 2, 0, own}, {}, -1},  // between two lanes
        Case{{Places::slot_x(classic, 7), 0, 0.39f}, {}, 2}, Case{{0, 0, 2.5f}, {}, -1}, Case{{9, 0, 0}, {}, -1}}) {
    EXPECT_EQ(Places::slot_at(classic, given.point), given.slot) << given.point.x << " " << given.point.z;
    EXPECT_EQ(Places::header_at(classic, given.point), given.header) << given.point.x << " " << given.point.z;
  }
  // A ray along the table or away from it has no meeting point and gives an empty result.
  EXPECT_FALSE(Places::ray_plane({{0, 5, 0}, {1, 0, 0}}));
  EXPECT_FALSE(Places::ray_plane({{0, 5, 0}, {0, 1, 0}}));
  EXPECT_EQ(Places::ray_plane({{1, 5, 2}, {0, -1, 0}}, 2), Vec3(1, 2, 2));
}

TEST_F(TableGeometry, GapsFollowTheFlatBoards) {
  struct Case {
    int cells, lanes;
    float cell_gap, lane_gap;
  };
  // In proportion to the first case, 60 would give 1.35 and 4.2, and a lane gap of 2 would give
  // 0.14. The expected 0.54, 2.8 and 0.49 show the limits at both ends.
  for (const Case& given : {Case{4, 10, 0.09f, 0.7f}, Case{0, 2, 0, 0.49f}, Case{60, 60, 0.54f, 2.8f}}) {
    PresentationTokens::use({{"format", PresentationTokens::FORMAT},
                             {"version", PresentationTokens::VERSION},
                             {"base", {{"arena.slot.gap", given.cells}, {"arena.lane.gap", given.lanes}}}});
    EXPECT_NEAR(Places::cell_gap(), given.cell_gap, 1e-5);
    EXPECT_NEAR(Places::lane_gap(), given.lane_gap, 1e-5);
  }
}

TEST_F(TableGeometry, QualityKnowsWhatItsPicturesTake) {
  EXPECT_EQ(Quality3D::texture_bytes("high"), 16187392u);
  EXPECT_EQ(Quality3D::texture_bytes("low"), 3035136u);
  // Addresses are compared: "medium" must lead to the HIGH profile itself, not to an equal copy.
  EXPECT_EQ(&Quality3D::profile("medium"), &Quality3D::profile(Quality3D::HIGH));
}

}  // namespace
}  // namespace qm
