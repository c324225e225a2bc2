// One card on the table or in the 3D hand: the game's own card in space, what lies on it (badges, modules, or a back
// alone), its shadow and a light around it. The owner sets its place; hovering and actions move the pivot there, card
// moments move a node on the pivot.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "base/motion.h"
#include "scene/tween.h"
#include "ui/cards/card_skins.h"
#include "ui/table/card_face_renderer.h"
#include "ui/table/table_eye.h"

namespace qm {

class KitCardView;

class Card3D : public Control {
 public:
  static constexpr float THICKNESS = 0.035f, HOVER_LIFT = 0.38f, HOVER_SCALE = 1.07f, MAX_TILT = 11;
  static constexpr float FACE_Y = THICKNESS + 0.011f, GLOW_Y = 0.006f;
  static constexpr Color BURN_DEFAULT{1, 0.45f, 0.12f};
  static Color burn_color(std::string_view cause);

  // Where it draws what lies below all cards
  struct Ground {
    const TableEye& eye;
    Control &shadows, &glows;
  };
  Card3D(const Ground& ground, Vec2 card_size, const Rect& face_rect = {{0, 0}, {1, 1}});
  ~Card3D() override;
  const Vec2 card_size;

  // To be set by the owner
  float hover_lift = HOVER_LIFT, hover_scale = HOVER_SCALE, sway_amount = CardFaceLab::SWAY_CALM;
  float glow_reach = 1;     // of the light around it, as a share of the usual
  float picture_width = 0;  // in pixels of the view; 0: as wide as the cards of the player's row are seen
  Node3D& place() const { return *_place; }
  void refresh();  // after a change of its place
  void framed();   // after the camera has moved

  // What lies on it. With `keep_old` the last face stays until the new one is drawn. A new face clears alpha and
  // dimming.
  void show_face(CardFaceRenderer& faces, const std::string& key, CardFaceRenderer::Builder build, int priority = 0,
                 bool keep_old = false);
  void clear_face();
  const std::string& face_key() const { return _face_key; }

  // The game's card itself
  struct Shown {
    FaceRequest request;
    std::string_view layout = CardSkins::LAYOUT_FULL_ART;
    Color tint{1, 1, 1};
  };
  void show_card(const Shown& shown);
  void unveil(const Shown& shown);  // the same card with another face: the last one is cut away from below
  void hide_card();
  KitCard* lab_card() const;                                         // null while none is shown
  std::vector<Vec3> element_points(std::string_view element) const;  // its corners in space
  void play_art_intro();

  // Under the pointer. The tilt runs from -1 to 1 between the card's edges.
  void set_hover(bool on);
  void set_tilt(Vec2 tilt);
  bool hovered() const { return _hovered; }
  float live_lift() const { return _pivot->position.y; }
  float live_scale() const { return _place->scale.x * _pivot->scale.x; }
  Node3D& pivot_node() const { return *_pivot; }

  // Feedback
  void set_alpha(float alpha);
  void set_dimmed(bool on);
  void flash(float amount, Color color = {1, 1, 1});
  void set_glow(Color color, float level);
  float glow_level() const { return _glow_level; }
  void glow_pulse(Color color, float peak, double seconds, float rest = 0);
  void light_from(Vec3 source, float strength);  // a blow elsewhere: it darkens, its shadow leans away

  // Actions (card3d_motion.cpp). One at a time moves the card; flashes, shakes, glows and moments run beside it. All
  // times are multiplied by the pace.
  void lunge(Vec3 target, double pace = 1, bool heavy = false, std::string_view style = "");
  void pop_in(double pace = 1, std::string_view landing = "");
  void fly_from(Vec3 start, double pace = 1);
  void slide_from(Vec3 start, double pace = 1);
  void flip(std::function<void()> swap, double pace = 1);
  void turn_down(double pace = 1);
  void reveal_slam(double pace = 1, std::string_view landing = "");
  void hit_flash(Color color, double pace = 1, double hold = 0);
  void shake(double pace = 1, double hold = 0);
  void play_moment(const std::vector<MotionSequence>& sequences, double pace = 1);
  bool is_playing_moment() const { return _moment_run && _moment_run->running(); }
  void dissolve(double pace = 1, std::string_view cause = "", float seed = 0);
  bool dissolving() const { return _dissolving; }
  struct Blow {
    Vec3 at;  // on the table
    bool heavy;
    double pace;
  };
  Signal<const Blow&> impacted;  // a lunge strikes
  Signal<> finished;             // it has burnt away

  void entered() override;
  void left() override;
  void update(double dt) override;

 private:
  float _kit_scale() const;  // units of the table for a point of the card
  Transform3D _face_plane() const;
  Polygon _outline() const;  // on the view
  void _draw_overlay(Canvas& canvas);
  void _draw_shadow(Canvas& canvas) const;
  void _draw_glow(Canvas& canvas) const;
  bool _leans() const { return _hovered && !lab_card(); }  // a back does so as a whole, and glints
  bool _shows_effects() const { return _flash > 0 || _burnt > 0 || _leans(); }
  void _face_ready(const std::string& key);
  void _drop_face();
  KitCardView& _add_view();
  void _cut_veil(float share);
  void _pose(double seconds);
  void _apply_tint();
  void _apply_feedback();
  void _sync_card();

  // Motion
  Property<Vec3> _spot();  // of the pivot
  Property<Vec3> _size();
  Property<float> _presence();
  Tween& _act(bool raised = true);
  Vec3 _up(float height) const;
  void _to_rest();
  void _end_moment();

  const TableEye& _eye;
  const Rect _face_rect;
  Node3D *_place, *_pivot, *_moment, *_holder;
  KitCardView *_view = nullptr, *_veil = nullptr;  // the veil: what is being cut away
  Control* _overlay;
  Ref<Control> _shadow, _glow;

  // Face
  Ref<CardFaceRenderer> _faces;
  std::string _face_key;
  TextureRef _face, _next_face;
  bool _face_shown = false;
  ConnectionId _drawn = 0;

  // Card
  std::optional<Shown> _shown;
  std::string _skin;       // that is loaded: card, variant and language
  std::string _veil_skin;  // the same of the veil

  // Feedback
  bool _hovered = false, _dimmed = false, _dissolving = false;
  float _alpha = 1, _there = 1, _moment_alpha = 1, _light = 1, _lift = 0, _flash = 0, _burnt = 0, _seed = 0,
        _shadow_strength = 1, _glow_level = 0;
  Color _flash_color{1, 1, 1}, _burn = BURN_DEFAULT, _glow_color{1, 1, 1};
  Vec2 _tilt, _shadow_lean;
  Vec3 _struck_at{0, 0, 0};  // where its blow has ended
  TweenRef _action, _posing, _pulse, _moment_run, _unveiling;
  MaterialRef _material, _cut;
};

}  // namespace qm
