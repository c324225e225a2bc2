// The one widget that shows a card anywhere in the game: in hands, lists, reveals, drag ghosts and flying copies. A
// screen makes it, calls `setup` once and adds it to its own layout. Its size is fixed; hosts scale it.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "cardkit/card_geometry.h"
#include "cardkit/keyword_layer.h"
#include "core/player/cosmetics.h"
#include "scene/containers.h"
#include "scene/tween.h"
#include "ui/cards/card_face_lab.h"
#include "ui/cards/card_frame.h"
#include "ui/cards/card_host.h"
#include "ui/cards/shown_stats.h"
#include "ui/toolkit/effect_target.h"
#include "ui/toolkit/touch_card.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

class CardThumb;

// How a card differs from the usual one.
struct CardOptions {
  int hand_index = -1;
  bool can_pay = true, selected = false, interactive = true;
  bool ghost = false;               // a copy for show: ignores the pointer, swings as it moves
  const CardHost* board = nullptr;  // what happens on drags and drops; must outlive the card
  CardPlace place = CardPlace::alone;
  bool art_face = false;                        // has a second face that is all art; shown at rest
  bool art_only = false;                        // that face is the only one
  bool lazy_detail = false;                     // with art_face: the detail face loads later
  bool inspect = false, inspect_detail = true;  // shown alone: a drag turns it over, a tap changes its face
  bool picture = false;                         // in long lists: a ready-made picture where the device wants it
  bool defer_faces = false;                     // faces load once they are on the screen
  bool live_faces = true;
  float face_sway = CardFaceLab::SWAY;
  bool hover_tilt = false;  // leans toward the pointer although it is not interactive
  bool hover_glow = true;
  std::optional<Look> look;  // to show in place of the player's own
};

class CardView : public Panel, public EffectTarget, public TouchCard {
 public:
  static constexpr Vec2 SIZE = CardGeometry::CARD_SIZE;
  static constexpr Color HEALTH_COLOR{0.91f, 0.32f, 0.3f}, SHIELD_COLOR{0.4f, 0.66f, 1},
      PLAYABLE_COLOR{0.3f, 0.95f, 0.45f};
  static constexpr double DETAIL_MORPH = 0.36, LONG_PRESS_SECS = 0.5;
  static constexpr float DRAG_TILT = 0.07f, LIFT_SCALE = 0.06f;
  static constexpr int HOVER_LAYER = 3;  // of a card that grows under the pointer
  static constexpr Color DRAG_GHOST_MODULATE{1, 1, 1, 0.9f};

  // Building
  CardView();
  ~CardView() override;
  CardView& setup(CardRef card, const CardOptions& options, ShownStats stats = {}, CardRef module = nullptr);
  static std::unique_ptr<CardView> ghost_of(CardRef card, CardOptions options = {}, ShownStats stats = {},
                                            CardRef module = nullptr);
  std::unique_ptr<CardView> ghost_copy(float sway = CardFaceLab::SWAY) const;  // of what this one shows
  const CardOptions& options() const { return _options; }                      // as it was built

  // State
  CardRef def = no_card(), module = nullptr;
  ShownStats stats;
  int hand_index = -1;
  bool affordable = true, interactive = true, draggable = true, long_press_enabled = false;
  bool fan_managed = false;  // its parent is the hand, which decides when it is lifted
  bool playable() const { return _halo.alive(); }
  void set_playable(bool on);  // the green halo
  void refresh_state(int hand_index, bool can_pay, bool can_interact, bool can_play, int cost);
  void show_cost(int cost);
  int shown_cost() const { return _cost; }
  void refresh_moon();

  // Faces
  void set_detail(bool on);  // the text face, or the one that is all art
  bool detail() const { return _detail; }
  float detail_window() const;  // position of the picture on the text face, in card heights
  const std::vector<CardFaceLab*>& faces() const { return _faces; }
  CardFrame* frame() const { return _frame; }
  KeywordLayer* keyword_layer() const { return _keywords; }

  // Pointer
  Signal<int> clicked_card, long_pressed;  // with the hand index
  Signal<bool> inspect_toggled;
  Signal<CardView&, bool> hover_changed;
  void hover(bool on);
  void start_hover_fx();
  void stop_hover_fx();
  void set_hot_look(bool on);
  void reset_hover();
  void inspect_toggle();
  bool hit(Vec2 at) const override;
  void input(InputEvent& event) override;
  void early_input(InputEvent& event) override;

  // Dragging. A held ghost hangs from the point where it was grabbed.
  void set_draggable(bool on) override { draggable = on; }
  bool can_touch_drag() const { return interactive && affordable && !_options.ghost && draggable; }
  bool start_touch_drag(Vec2 grab);
  void hold(Vec2 grab, float lean = 0);  // in shares of the card
  void put_down(const Swing* source = nullptr);
  Swing* swing() const;  // of a ghost; null otherwise
  std::any drag_data(Vec2 at) override;
  bool accepts_drop(Vec2 at, const std::any& data) override;
  void dropped(Vec2 at, const std::any& data) override;
  void drag_ended(bool accepted) override;

  // Tooltip: shown once a host has set any tooltip text
  std::string stats_tip() const;
  std::unique_ptr<Control> make_tooltip(const std::string& text) override;

  // Effects follow its outline
  Polygon card_polygon() const override;

  void update(double dt) override;
  void draw(Canvas& canvas) override {}

  // Builders that other screens share
  static std::unique_ptr<Control> back(const std::string& back_id = std::string(Cosmetics::DEFAULT_ID),
                                       Color tint = UITheme::ENEMY);
  static CardRef equipment_card(CardRef module);  // a module to be shown as a card
  static Task<> warm_up(Control& host);           // loads what the first card would wait for, in short steps
  static float fit_title_size(const FontRef& font, std::string_view text, float width, float height, float largest);

 private:
  class LiftShadow;

  // Building
  void _build();
  CardFaceLab& _add_face(bool full_art);
  void _add_thumb();
  void _show_state();
  void _make_keywords();
  void _show_looks();
  void _fit_keywords();
  std::vector<KeywordEffect> _looks_of_card() const;

  // Faces
  void _start_morph();
  void _morph_to(float t);
  void _finish_morph();

  // Pointer
  bool _may_drag();         // tells the screen when the price forbids it
  bool _fan_takes() const;  // the hand handles this gesture itself
  void _press(const InputEvent& event);
  void _wait_long_press();
  std::unique_ptr<Control> _make_ghost(Vec2 grab);
  void _begin_drag();
  void _apply_swing();

  // Turning over
  void _inspect_press(InputEvent& event);
  void _inspect_follow(InputEvent& event);
  void _inspect_release(const InputEvent& event);
  void _apply_turn(float angle);
  void _settle_turn(float target);
  bool _back_shows() const;

  CardOptions _options;
  bool _listed = false, _hovering = false;
  int _cost = -1;
  CardFrame* _frame = nullptr;
  CardFaceLab *_detail_face = nullptr, *_art_face = nullptr;
  std::vector<CardFaceLab*> _faces;
  KeywordLayer* _keywords = nullptr;
  Ref<Control> _halo;

  bool _detail = false;
  float _morph = 0;  // 0: the art face, 1: the detail face
  TweenRef _morphing;

  Vec2 _press_point;
  uint32_t _press_serial = 0;  // a waiting long press counts only while this is still its number
  bool _long_fired = false, _drag_source = false;
  std::optional<Swing> _last_swing;  // of the ghost, when it was let go
  Vec2 _swing_pivot = SIZE / 2;
  float _rest_roll = 0;
  LiftShadow* _shadow = nullptr;

  bool _inspecting = false, _turning = false;
  Vec2 _dragged;
  float _turn = 0;  // radians; 0: the front
  TweenRef _settling;
  Control* _back = nullptr;
};

}  // namespace qm
