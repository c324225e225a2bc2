// One face of a card on the screen. It owns a KitCardView, loads the card's skin when its turn comes, pauses while
// nobody sees the face, and maps points of the leaning card to the screen, so that glows, badges and crests follow it.
// A host calls `setup` once and adds the face to its own layout.
#pragma once

#include <array>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/json.h"
#include "cardkit/card_geometry.h"
#include "core/catalogue/card_def.h"
#include "scene/control.h"
#include "scene/math3d.h"
#include "ui/cards/card_place.h"
#include "ui/cards/card_skins.h"
#include "ui/cards/shown_stats.h"
#include "ui/cards/swing.h"
#include "ui/toolkit/size_check.h"

namespace qm {

class KitCard;
class KitCardView;
class ModuleMedallions;

class CardFaceLab : public Control, public PrintedTexts {
 public:
  // Shared geometry and colors
  static constexpr Vec2 UNITS = CardGeometry::UNITS;
  static constexpr const auto& PANEL = CardGeometry::PANEL;
  static constexpr float MODULE_WIDTH = 18.5f;    // of a medallion, in units
  static constexpr float OVERHANG_INSET = 0.84f;  // hosts shrink a face by it, since gems hang over its edge
  static constexpr float MARGIN = CardGeometry::MARGIN;
  static constexpr Color NUMBER_BUFF = Color::hex("55ff7e"), NUMBER_NERF = Color::hex("ff6c7a");
  static constexpr float THICKNESS = CardGeometry::THICKNESS;
  static Vec2 module_center(bool permanent);  // in units
  static Color tone_color(std::string_view tone);

  static constexpr float RESOLUTION = 2, RESOLUTION_LOW = 1, RESOLUTION_TOUCH_LIST = 1.35f;
  static constexpr float SWAY = 0.35f, SWAY_CALM = 0.2f;
  static constexpr int ON_SCREEN_EVERY = 8;       // frames between two checks whether it is on the screen
  static constexpr float MOTION_JUMP = 400;       // pixels in one frame: a longer way is a jump, not a movement
  static constexpr float RING_EPSILON = 0.0005f;  // smallest turn of the card after which outlines are mapped again
  static constexpr int WAITING_SHRINK = 64;
  static constexpr double LOAD_BUDGET_MS = 6;  // a frame, for all faces together
  static constexpr double LIST_BUDGET_MS = 4;  // the same in long lists: two or three steps in a frame
  static constexpr float NEAR = 0.5f;          // in screen heights: faces this close to the screen load ahead
  static constexpr float REVEAL_FULL = 1 + MARGIN, REVEAL_FEATHER = 0.035f;

  static MaterialRef premultiplied();  // for every kit card view

  // How a face differs from the usual one.
  struct Options {
    CardPlace place = CardPlace::alone;
    bool draw_card = true;  // false: only the medallions show
    bool live = true;
    float sway = SWAY;
    bool defer_load = false;           // loads when it is on or near the screen, a placeholder shows meanwhile
    bool load_later = false;           // loads soon after it enters the tree, seen or not
    const Control* follows = nullptr;  // leans as this control moves, which must outlive the face
    bool show_mana = true;
    bool keep_reveal = false;
    std::string variant;       // empty: the card's own look
    std::optional<Look> look;  // that the card carries
    ShownStats stats;
    CardRef module = nullptr;
    Vec2 box = CardGeometry::CARD_SIZE;
  };
  CardFaceLab();
  ~CardFaceLab() override;
  CardFaceLab& setup(CardRef card, bool as_full_art, const Options& options);
  const Options& options() const { return _options; }

  // State
  CardRef def = no_card();  // a host may replace it by an equal card
  bool full_art = false;
  Json content;  // the last face content
  std::string_view layout_name() const { return face_layout_at(_options.place, full_art); }
  KitCardView* view() const { return _view.get(); }  // null when no card is drawn
  KitCard* lab() const;                              // the view's card
  bool is_loaded() const { return _loaded; }
  bool is_waiting() const { return _waiting.alive(); }
  bool is_hovered() const { return _hovered; }
  bool is_paused() const { return _paused; }
  Signal<> loaded;  // once, after a skin was loaded

  // What it shows
  void load_now();  // a `load_later` face that is needed at once
  void show_cost(int cost);
  void update_stats(const ShownStats& stats);
  void show_modules(CardRef permanent, ModuleState permanent_state, CardRef tactical, ModuleState tactical_state);
  ModuleMedallions& medallions() const { return *_medallions; }
  void set_hovered(bool on);
  void set_paused(bool on);  // a modal covers it
  void flash(Color color, double seconds = 0.3);
  // Cuts the face at a height, in box heights from the top; REVEAL_FULL shows all of it.
  void set_reveal(float bottom);
  void set_shine(float amount);  // of the light on the cut
  float reveal() const { return _reveal; }
  std::vector<Rect> effect_zones() const;  // in shares of the card

  // Leaning
  void drive_tilt(Vec2 target, double dt, bool exact = false, std::optional<Vec2> light = std::nullopt);
  void release_tilt();
  bool is_driven() const { return _driven; }
  Swing swing;  // of a face that follows a control

  // Mapping from the flat face to the leaning card, in the face's own pixels unless noted
  static constexpr float NOWHERE = 1e30f;
  Polygon outline_polygon() const;  // flat
  Polygon tilted_outline() const;   // closed; empty while nothing is loaded
  bool project_outline(Polygon& into) const;
  Vec2 project_unit(Vec2 point) const;  // a card point; NOWHERE while nothing is loaded
  Polygon project_flat(Polygon points) const;
  Polygon element_quad(std::string_view element) const;  // on the stage: top left, top right, bottom right, bottom left
  Transform2D tilt_transform() const;
  Vec3 tilt_key() const;                           // changes as the card turns; NOWHERE while nothing is loaded
  static bool key_changed(Vec3 before, Vec3 now);  // by enough to map points again

  // The ring around the card
  bool outline_at_rest = true;
  void set_outline(Color color, float width, bool hot);
  Color outline_color() const { return _outline_color; }
  float outline_width() const { return _outline_width; }
  bool outline_hot() const { return _outline_hot; }

  void entered() override;
  void update(double dt) override;
  void resized() override;
  Transform2D print(Canvas& canvas) const override;

 private:
  class Ring;
  Vec2 _face_box() const;
  void _make_view();
  void _load();
  bool _is_cached();
  bool _may_load(double budget_ms) const;
  void _check_turn();
  void _follow(double dt);
  void _settle();
  bool _on_screen(float reach = 0) const;  // or within `reach` screen heights above or below it
  void _apply_on_screen(bool on);
  void _hold_paused();
  void _push_content();
  FaceRequest _request() const;

  Options _options;
  int _cost = -1;
  Ref<KitCardView> _view;
  Ref<Control> _waiting;
  ModuleMedallions* _medallions = nullptr;
  Ring* _ring = nullptr;
  bool _load_begun = false, _loaded = false, _load_done = false, _hovered = false, _paused = false, _driven = false,
       _swinging = false;
  bool _active = true;  // on the screen and not covered
  uint64_t _entered_frame = 0;
  float _reveal = REVEAL_FULL;
  MaterialRef _reveal_material;
  std::optional<Vec2> _last_spot;
  Polygon _outline;  // in card points
  Color _outline_color{1, 1, 1};
  float _outline_width = 0.6f;
  bool _outline_hot = false;
};

// Stands in for a face that has not loaded yet.
class WaitingCard : public Control {
 public:
  explicit WaitingCard(Color tint);
  void draw(Canvas& canvas) override;

 private:
  Color _tint;
};

}  // namespace qm
