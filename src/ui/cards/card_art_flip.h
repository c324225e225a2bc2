// The large card of the card detail. A drag turns it over by its edge; its back is the player's card back. A click on
// the front asks the host for the other face, art or text, and the faces morph into each other. At rest the card leans
// toward the pointer, or sways while the pointer is away.
#pragma once

#include <functional>
#include <optional>

#include "scene/tween.h"
#include "ui/cards/card_face_lab.h"

namespace qm {

class KeywordLayer;

class CardArtFlip : public Control {
 public:
  static constexpr float MARGIN = 0.08f;  // room on each side, as a share of the card area
  static constexpr float EASE_RATE = 12;  // a second
  static constexpr float DRAG_YAW = 0.012f, DRAG_PITCH = 0.005f, MAX_PITCH = 0.45f;  // radians, the first two a pixel
  static constexpr float DRAG_LIGHT = 0.6f, THICKNESS = 0.07f, RELIEF = 0.055f;
  static constexpr Vec2 LIGHT_REACH{-1, 2};
  static constexpr double DETAIL_MORPH = 0.36;
  static constexpr float DETAIL_WINDOW = 0.5f, DETAIL_ROLL_FROM = 1.02f, DETAIL_FADE_FROM = 0.6f;
  static constexpr int LAYER = 30;

  struct Shown {
    CardRef card = no_card();
    bool full_art = true;  // the face it begins with
    ShownStats stats;
    CardRef module = nullptr;
    std::optional<Look> look;  // overrides the player's choice
  };
  CardArtFlip(Vec2 card_size, Shown shown, const std::string& back_id = "default", Vec2 card_box = {});
  const Vec2 card_size;
  const std::string back_id;

  // Its faces
  void set_full_art(bool on, bool animated = true);
  void each_face(std::function<void(CardFaceLab&)> dress);  // applies to existing faces and to later ones
  CardFaceLab* face = nullptr;                              // the one on the front
  KitCard* lab() const;                                     // its kit card, once it is loaded
  bool is_morphing() const { return _morph != nullptr; }

  // Turning
  Vec2 turn() const { return {_yaw, _pitch}; }  // radians
  void drag_by(Vec2 pixels);
  void steer(Vec2 pixels);  // from keys and gamepad: in every frame, and zero once they are released
  void turn_to(Vec2 turn);  // until the next frame
  void release();           // the card turns on to its nearer side
  void settle_now();
  bool is_dragging() const { return _dragging || _steered; }
  bool is_resting() const;  // on one of its sides
  bool showing_back() const;
  float front_facing() const;  // 0 to 1: how directly the front faces the viewer

  // Leaning
  struct Lean {
    Vec2 target, light;
  };
  bool hover_tilt = true;
  Ref<Control> tilt_area;  // the card follows the pointer only in here; none: anywhere
  std::optional<Vec2> pointer_override;
  std::optional<Lean> pointer_tilt() const;
  const Lean& last_drive() const { return _last_drive; }

  // What follows the turned card
  Polygon element_quad(std::string_view element) const;  // on the stage
  KeywordLayer* keyword_layer() const { return _keywords; }
  void lay_keywords();

  Signal<> ready_to_show;  // in the third frame, when its pictures are there
  Signal<> clicked;        // a press and a release on its front
  Signal<> held;           // a finger rests on the card; no click follows

  void entered() override;
  void update(double dt) override;
  void early_input(InputEvent& event) override;

 private:
  CardFaceLab& _make_face(bool full_art);
  void _make_keywords();
  void _show_keywords();
  void _press(InputEvent& event);
  void _let_go(const InputEvent& event);
  void _count_press(double dt);
  void _ensure_backs();
  void _apply_turn();
  void _apply_lean(double dt);
  void _start_morph();
  void _apply_morph(float roll);
  void _finish_morph();
  float _detail_window() const;
  float _facing() const;
  template <class Act>
  void _each_moving_face(Act act);

  const Shown _shown;
  std::function<void(CardFaceLab&)> _dress;
  CardFaceLab *_details = nullptr, *_art = nullptr;
  Control *_holder, *_lean, *_hit;
  KeywordLayer* _keywords = nullptr;
  Polygon _outline;  // of the card, in its points
  bool _dragging = false, _moved = false, _steered = false;
  Vec2 _way;  // moved since the press
  double _pressed_for = 0;
  float _yaw = 0, _pitch = 0, _yaw_target = 0;
  int _frames = 0;
  double _time = 0, _since_sway = 0;
  Lean _last_drive{{}, {0.5f, 0.5f}};
  TweenRef _morph;
};

}  // namespace qm
