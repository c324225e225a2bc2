// Shows one kit card in a control. The card has a place in space and a camera of its own before it; each frame only a
// leaning picture of its composed face is drawn, and a card at rest costs nothing.
#pragma once

#include "cardkit/kit_card.h"
#include "scene/control.h"

namespace qm {

class CardBody;

class KitCardView : public Control {
 public:
  enum class Updates { never, once, always };  // when changes of the card are drawn

  KitCardView();
  KitCard& card() const { return *_card; }

  // To be set by the host
  bool interactive = false;  // leans toward the pointer while it is hovered
  bool idle_sway = false;
  float sway_amount = 0.35f;
  bool in_depth = false;   // art layers move against each other; for enlarged cards
  void set_live(bool on);  // moves and draws by itself; off: only after refresh
  bool live() const { return _live; }
  void set_fit_margin(float margin);  // how much more than the card the camera sees
  void set_render_shrink(int by);     // draws that much coarser; 1 to 64
  // A material whose parameters edge, feather and shine cut the picture at a height of the view
  void set_canvas_material(MaterialRef material);
  const MaterialRef& canvas_material() const { return _canvas_material; }

  // Drawing
  void refresh();
  void set_updates(Updates mode);
  void process(bool on);  // its work of every frame
  bool processing() const { return _processing; }
  // Half of the work of composing its face is to read the pictures that it needs. In a busy moment that is done before.
  bool prepare_pictures(Texture::Pace pace);
  bool prepare();  // composes the face now, where its cost counts; false: a web page still reads its pictures

  // Pointer: the view ignores it, its host tells
  Signal<> on_entered, on_exited;
  bool is_hovered() const { return _hovered; }

  // Camera: it fits the card
  static constexpr float ANGLE = 30;  // vertical, in degrees
  Camera3D& camera() const { return *_camera; }
  Vec2 project(Vec3 point) const { return _eye().project(point, size()); }  // from the world to the view's own pixels
  float pixels_a_point() const;                                             // at rest
  // In a scene of many cards: 3D nodes above it say where the card is, and the scene's camera, which must outlive the
  // view, sees it. `card_width`: in the view's own pixels, for the picture of its face.
  void stand_before(const Camera3D& eye, float card_width);

  void draw(Canvas& canvas) override;
  void update(double dt) override;
  void resized() override;

 private:
  class Beside;
  using Corners = std::array<Vertex, 4>;  // in order around, from the upper left of the picture
  const Camera3D& _eye() const { return _scene_eye ? *_scene_eye : *_camera; }
  Vec3 _eye_place() const { return Vec3(_eye().global_transform()[3]); }
  void _fit_camera();
  void _sharpen();
  void _sway(double dt);
  void _changed();
  void _draw_face(Canvas& canvas);
  void _draw_below(Canvas& canvas);
  void _draw_above(Canvas& canvas);
  void _draw_stones(Canvas& canvas);
  CardBody _body() const;
  void _draw_layer(Canvas& canvas, size_t index);
  void _draw_finish(Canvas& canvas, size_t index);
  Vertex _corner(Vec2 point, float z) const;  // a point of the card as the camera sees it
  Corners _corners(bool back) const;
  void _choose_material(bool back, const Corners& corners);
  float _pixels_a_unit() const;  // of the screen or the small stage around it, for a unit of its own
  float _full_pixels() const;    // its width on the screen
  float _card_pixels() const;    // the width in which it is drawn
  float _pixels_to_draw(float wanted);
  bool _rests() const;
  FacePart _face_part() const { return {_layered() ? FacePart::COVER : FacePart::ALL, false, _card->is_lit()}; }
  bool _layered() const { return in_depth || _card->in_layers(); }

  KitCard* _card;
  Camera3D* _camera;
  Beside* _below;                                // what the face lies on: the card's edge, layers of art that move
  Beside *_above = nullptr, *_stones = nullptr;  // light that runs over it, and stones that stand out of it
  MaterialRef _canvas_material;
  const Camera3D* _scene_eye = nullptr;
  float _scene_width = 0;
  float _fit_margin = 1;
  int _shrink = 1;
  Updates _updates = Updates::always;
  float _drawn_pixels = 0, _wanted_pixels = 0;  // the width of the picture drawn last, and the one it had then
  uint64_t _wanted_since = 0;                   // frame
  Vec3 _drawn_rotation{0, 0, 0};
  double _sway_time = 0;
  bool _swaying = false;
  bool _live = false, _processing = true, _hovered = false;
};

}  // namespace qm
