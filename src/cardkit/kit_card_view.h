// Shows one KitCard in a control, through a camera of its own. Each frame only draws the card's composed face, tilted;
// a card at rest costs nothing.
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
  void set_live(bool on);  // moves and draws by itself; off: draws only after refresh()
  bool live() const { return _live; }
  void set_fit_margin(float margin);  // size of what the camera sees, relative to the card
  void set_render_shrink(int by);     // divides the resolution; 1 to 64
  // A material whose parameters edge, feather and shine cut the picture off at a height of the view
  void set_canvas_material(MaterialRef material);
  const MaterialRef& canvas_material() const { return _canvas_material; }

  // Drawing
  void refresh();
  void set_updates(Updates mode);
  void process(bool on);  // whether it updates every frame
  bool processing() const { return _processing; }
  bool is_blank() const { return _blank; }  // no picture of the card was there to draw yet
  // Loading pictures is half the work of composing a face. Call this ahead of a busy moment.
  bool prepare_pictures(Texture::Pace pace);
  bool prepare();  // composes the face now, while there is time; false: a web page is still loading its pictures

  // The view ignores the pointer; its host emits these.
  Signal<> on_entered, on_exited;
  bool is_hovered() const { return _hovered; }

  // Camera: it fits the card
  static constexpr float ANGLE = 30;  // vertical, in degrees
  Camera3D& camera() const { return *_camera; }
  Vec2 project(Vec3 point) const { return _eye().project(point, size()); }  // from the world to the view's own pixels
  float pixels_a_point() const;                                             // at rest
  // For a scene of many cards: the 3D nodes above the view place the card, and the scene's camera, which must outlive
  // the view, looks at it. `card_width`, in the view's own pixels, decides the resolution of the face.
  void stand_before(const Camera3D& eye, float card_width);

  void draw(Canvas& canvas) override;
  void update(double dt) override;
  void resized() override;

 private:
  class Beside;
  using Corners = std::array<Vertex, 4>;  // clockwise from the upper left of the picture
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
  float _pixels_a_unit() const;  // pixels of the screen, or of the Viewport around it, for one unit of the view
  float _full_pixels() const;    // the card's width on the screen
  float _card_pixels() const;    // the width of the picture to draw
  float _pixels_to_draw(float wanted);
  bool _rests() const;
  FacePart _face_part() const { return {_layered() ? FacePart::COVER : FacePart::ALL, false, _card->is_lit()}; }
  bool _layered() const { return in_depth || _card->in_layers(); }

  KitCard* _card;
  Camera3D* _camera;
  Beside* _below;                                // below the face: the card's edge, layers of art that move
  Beside *_above = nullptr, *_stones = nullptr;  // above the face: light that runs over it, stones that stand out
  MaterialRef _canvas_material;
  const Camera3D* _scene_eye = nullptr;
  float _scene_width = 0;
  float _fit_margin = 1;
  int _shrink = 1;
  Updates _updates = Updates::always;
  float _drawn_pixels = 0, _wanted_pixels = 0;  // width of the picture drawn last; width that it should have
  uint64_t _wanted_since = 0;                   // frame in which that width last changed
  Vec3 _drawn_rotation{0, 0, 0};
  double _sway_time = 0;
  bool _swaying = false;
  bool _live = false, _processing = true, _hovered = false, _blank = !no_display();
};

}  // namespace qm
