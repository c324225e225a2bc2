// A card's art as large as the window, without frame and numbers, while the camera glides over the scene to a face. The
// card detail opens it over itself; the great moment of a match shows it within the card's enlarged frame.
#pragma once

#include <optional>

#include "cardkit/kit_card.h"
#include "core/player/card_look.h"
#include "scene/widgets.h"

namespace qm {

class MetalText;

class CardImmersive : public Control {
 public:
  static constexpr double MOVE_TIME = 4.5;
  static constexpr float OVERSCAN = 1.22f,
                         DOLLY = 1.12f;                                // zoom at the start, and further zoom by the end
  static constexpr Vec2 PAN_FROM{-0.2f, -0.35f}, PAN_TO{0.2f, 0.35f};  // shares of the free room
  static constexpr float FOCUS_HIGH = 0.17f, FOCUS_SPARE = 0.06f;      // shares of the height that is seen
  static constexpr float HEAD_AT = 0.18f;                              // of a figure, from its top
  static constexpr Vec2 SWING{0.3f, 0.15f};
  static constexpr float MAX_TILT = 5, FOV = 24, DEPTH_BOOST = 1.8f;
  static constexpr float DRAG_LOOK = 0.004f, TAP_SLOP = 12;
  static constexpr float OVERFLOW_FACTOR = CardGeometry::WITH_MARGINS;  // size of the art, relative to its card

  // Opens it over a host and starts it. It closes with a tap, the cancel keys or its button.
  static CardImmersive* open(Node& host, CardRef card, const std::optional<Look>& look = std::nullopt);
  // For the great moment of a match; null for a card whose art has no layers. It plays once it is in the tree.
  static std::unique_ptr<Control> scene_for(CardRef card);

  CardImmersive(CardRef card, bool embedded, const std::optional<Look>& look = std::nullopt);
  const CardRef card;
  const bool embedded;

  void play();
  void close();
  Signal<> finished;  // the camera has arrived; never for a card that could not be loaded
  Signal<> closed;

  // Drags look around; tests and pictures jump.
  void drag_by(Vec2 pixels);
  void seek_move(float share);

  // What it shows. Positions are on the card's plane, in its points: x to the right, y up.
  KitCard* lab() const { return _loaded ? _kit : nullptr; }
  MetalText* title() const { return _title; }
  bool is_moving() const { return _moving; }
  std::optional<Vec2> focus() const { return _focus; }
  Rect art_rect() const { return _art; }
  Vec2 look_offset() const { return _look_offset; }
  Vec3 camera_pose() const { return _camera->position; }
  Rect visible_rect() const;

  void entered() override;
  void update(double dt) override;
  void resized() override;
  void input(InputEvent& event) override;
  void early_input(InputEvent& event) override;

 private:
  struct Placed {  // a layer of the art on the plane
    Vec2 center, half;
  };
  void _add_controls();
  void _load();
  void _measure();
  void _dress();
  Placed _place(size_t layer) const;
  float _first_height() const;
  void _scale_figure();
  TextureRef _picture(size_t layer) const;
  void _show_name();
  void _apply_pose(double dt);
  void _light_eyes();
  Vertex _corner(size_t layer, Vec2 uv) const;  // where a point of its picture is seen
  void _draw_layer(Canvas& canvas, size_t layer) const;
  void _draw_eyes(Canvas& canvas) const;
  void _draw_glow(Canvas& canvas);
  void _compose_light();
  void _redraw_art();
  float _share() const { return static_cast<float>(_time / MOVE_TIME); }

  const std::optional<Look> _look;
  KitCard* _kit;
  Camera3D* _camera;
  Control *_ground, *_behind_figure, *_figure;  // _ground: the lowest layer, _figure: all others
  Control *_eyes, *_glow, *_letters;
  std::vector<TextureRef> _great;  // larger pictures, once they are read
  MetalText* _title = nullptr;
  std::vector<Control*> _controls;  // what only the full form has
  Rect _art;
  std::optional<Vec2> _focus;
  Vec2 _subject;             // its size on the plane; none: not known
  float _figure_scale = 1;   // share to which the figure is shrunk
  float _figure_top = 1e9f;  // the view stays below this height, where the figure is cut off
  Rect _eyes_at;             // shares of the figure's picture
  TextureRef _light;         // around them
  Rect _light_at;
  Vec2 _look_offset;
  double _time = 0;
  bool _loaded = false, _moving = false, _closed = false;
  std::optional<Vec2> _pressed;
  bool _dragged = false;
};

}  // namespace qm
