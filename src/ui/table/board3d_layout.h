// Where everything lies on the table of stone, and how the camera looks at it. The table top is the plane y = 0, x runs
// across the board as on the flat one, z toward the player; one unit is the width of a slot. Drawing, presses and
// aiming all use these functions, so slots, zones and places on the screen agree everywhere.
#pragma once

#include <optional>
#include <vector>

#include "base/geometry.h"
#include "core/battle/board_layout.h"
#include "scene/math3d.h"

namespace qm {

class Board3DLayout {
 public:
  enum Side { FOE = 0, OWN = 1 };  // the rival's row lies far, the player's near

  static constexpr Vec2 CARD{1, 208.0f / 152};  // a slot; what is drawn on it has the size `card()`
  static constexpr float CELL_GAP = 0.09f, LANE_GAP = 0.7f, PLATE_PAD = 0.46f, ROW_GAP = 0.8f;
  static constexpr float HAND_CARD_WIDTH = 0.84f;
  static constexpr float HAND_FACE_SCALE = 208.0f / 218;  // of a hand card's face in a picture made for slots

  // Camera
  static constexpr float FOV = 30, PITCH = 64;  // degrees
  static constexpr float LIFT_MARGIN = 0.35f;   // height up to which lifted cards must stay in view
  static constexpr float HUD_PAD = 0.25f, FIT_MARGIN = 0.012f;

  // Sizes; gaps and cards follow the presentation tokens of the flat board
  static float cell_gap();
  static float lane_gap();
  static Vec2 card();
  static float lane_width(const Layout& layout, int lane);
  static float content_width(const Layout& layout);
  static float content_depth() { return 2 * CARD.y + ROW_GAP; }
  static float side_reach(const Layout& layout) { return content_width(layout) / 2 + HUD_PAD; }

  // Places
  static float slot_x(const Layout& layout, int slot);
  static float row_z(int side) { return (side == OWN ? 1 : -1) * (ROW_GAP + CARD.y) / 2; }
  static Vec3 slot_center(const Layout& layout, int side, int slot) { return {slot_x(layout, slot), 0, row_z(side)}; }
  static Vec3 lane_center(const Layout& layout, int lane);
  static std::vector<Vec3> corners(const Layout& layout);  // of every slot

  // What lies under a point of the table
  struct Slot {
    int side, slot;
    bool operator==(const Slot&) const = default;
  };
  static std::optional<Slot> slot_at(const Layout& layout, Vec3 point);
  static int header_at(const Layout& layout, Vec3 point);  // the lane whose title is there; -1: none
  static std::optional<Vec3> ray_plane(const Ray3D& ray, float height = 0);

  // The camera that shows the whole board between two bands that panels cover, given as shares of the picture's height
  struct Bands {
    float top, bottom;
  };
  struct Pose {
    Vec3 position, target;
    float fov = FOV, pitch = PITCH;
  };
  static Vec3 view_direction(float pitch = PITCH);
  static Pose camera_pose(const Layout& layout, float aspect, float fov = FOV, float pitch = PITCH,
                          Bands bands = {0, 0});
  // From -1 to 1 over the picture, y up; far outside for what lies behind the camera
  static Vec2 project(Vec3 point, Vec3 camera, Vec3 target, float fov, float aspect);
};

}  // namespace qm
