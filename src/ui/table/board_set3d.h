// The static parts of the 3D table: a slab of stone with rails, a plate for each lane, a seat for each card, and
// between the lanes strips with an obelisk and two fires. They are rendered once, with their light, into one picture.
// Moving parts, such as the flames, are drawn on the stage.
#pragma once

#include <array>
#include <map>
#include <string>
#include <vector>

#include "core/battle/board_layout.h"
#include "scene/space/world3d.h"
#include "ui/scenery/table_light.h"

namespace qm {

class BoardSet3D : public Node3D {
 public:
  static constexpr float SIDE_MARGIN = 1.1f, FAR_MARGIN = 3.2f, NEAR_MARGIN = 3.4f, SLAB_HEIGHT = 0.55f,
                         RAIL_WIDTH = 0.16f, RAIL_HEIGHT = 0.085f, CORNER = 0.27f;
  static constexpr Color WARM{1, 0.58f, 0.24f}, ARCANE{0.62f, 0.4f, 1}, COLD{0.24f, 0.6f, 1};

  explicit BoardSet3D(const Layout& layout);
  Rect extent() const;  // of the slab: x and z

  // Where the moving parts belong
  struct Fire {
    Vec3 foot;
    float phase;
  };
  struct Drop {  // of light, held by an obelisk
    Vec3 middle;
    Color tint;
  };
  const std::vector<Fire>& fires() const { return _fires; }
  const std::vector<Drop>& drops() const { return _drops; }

  // Where the hands lie. `size` scales the tray.
  struct Tray {
    Vec3 middle;
    float size;
    bool turned;
  };
  void place_trays(const std::vector<Tray>& trays);
  void tint_lane(int lane, Color tint);
  void dress(int side, const std::string& skin);  // the flat board's skin, on that half of every plate

 private:
  void _place_fires();
  void _lay_stone();
  void _lay_lane(int lane);
  void _lay_sign(int side, int slot);
  void _lay_light();
  Item3D& _lay(const char* picture, Vec3 middle, Vec2 size, int priority, Color tint = {1, 1, 1},
               Blend blend = Blend::normal);
  void _build_frame(TableLight& light) const;
  void _build_divider(TableLight& light, float x, Color tint) const;
  void _build_fire(TableLight& light, Vec3 foot) const;
  void _add_gem(TableLight& light, Vec3 middle, float radius, float half_height, Color color) const;
  float _divider_x(int lane) const;  // of the divider right of `lane`

  const Layout& _layout;
  const Vec2 _content;
  std::vector<Fire> _fires;
  std::vector<Drop> _drops;
  std::vector<Item3D*> _trays, _plates;
  std::map<std::string_view, TextureRef> _signs;  // by their mode
  struct Dress {
    std::string skin;
    std::vector<Ref<Item3D>> parts;
  };
  std::array<Dress, 2> _dresses;  // by side
};

}  // namespace qm
