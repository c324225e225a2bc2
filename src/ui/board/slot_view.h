// One slot of the board: an empty place, a pending order face up or hidden, or a unit with its numbers, states, modules
// and counters. The battle screen renders it after every change and plays its motions; clicks, drags and drops on it go
// back to the host. It is the source of truth for the 3D table, which follows `view_event`.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "core/texts/explain.h"
#include "scene/tween.h"
#include "scene/widgets.h"
#include "ui/board/slot_show.h"
#include "ui/cards/card_face_lab.h"
#include "ui/effects/card_moment_fx.h"
#include "ui/hud/battle_host.h"
#include "ui/toolkit/effect_target.h"

namespace qm {

class SlotView : public Control, public EffectTarget {
 public:
  static constexpr Vec2 SIZE{152, 208};
  static constexpr float BADGE = 40, SHIELD_BADGE = 30, PLACED_ALPHA = 0.62f, HINT_SIZE = 16;
  static constexpr Color MUTED_GREY{0.4f, 0.4f, 0.45f}, DIMMED{0.55f, 0.55f, 0.6f};

  // Set by the board before the slot enters the tree
  int slot_index = 0, lane = 0;
  LayoutRef layout = BoardLayout::classic();
  bool is_own = false;
  std::string back_id = "default";
  const BattleHost* board = nullptr;
  bool overlay_only = false;                   // draws everything but the card
  std::function<Look(CardRef card)> look_for;  // unset: cards wear what the player has chosen

  SlotView();
  ~SlotView() override;
  void set_cell_size(Vec2 size);
  Vec2 cell_size() const { return _cell_size; }
  void set_card_scale(float factor);  // of the face within the cell
  void set_back(std::string_view id);
  void set_mirrored(bool on);  // a 3D table shows the slot; its own card is invisible
  bool mirror3d() const { return _mirrored; }

  // ----- Showing (slot_view.cpp, slot_content.cpp)
  void render(const SlotShow& show);
  struct Numbers {  // of a unit, as its face shows them
    std::string name;
    int hp = 0, shield = 0, atk = 0;
    bool empty() const { return name.empty(); }
  };
  struct Texts {
    std::string notes, hint, name, atk, hp, shield, atk_mark, hp_mark, charges, evolved;
  };
  const Unit& shown_unit() const { return _args.unit; }  // null when none
  CardRef shown_placed() const;                          // a face-up order's card, or the empty card
  const Numbers& shown_stats() const;                    // of a unit; empty otherwise
  const std::optional<UnitPreview>& shown_placed_stats() const { return _args.placed_stats; }
  CardRef shown_placed_module() const { return _args.placed_module; }
  bool shows_hidden_order() const { return _hidden_order; }
  const SlotFaceArgs& face_args() const { return _args; }
  Texts shown_text() const;
  std::string tip_bbcode() const;
  const Terms& terms() const;  // glossary terms of what is shown

  // For views that show the same face
  struct Face {
    CardRef card = no_card();
    float alpha = 1;
    ShownStats stats;
  };
  static Face lab_of(const SlotFaceArgs& args);
  static std::string face_signature(const SlotFaceArgs& args);
  static ShownStats gem_stats(int atk, int hp, int max_hp, int shield, int printed_atk, int printed_hp,
                              const std::vector<IncomingOrder>& incoming);
  static std::string stats_bbcode(const BattleUnit& unit);

  // ----- Motions (slot_motion.cpp). `pace` multiplies their durations.
  void pop_in(double pace = 1, std::string_view landing = "");
  void reveal_slam(const Unit& unit, double pace = 1, std::function<void()> on_impact = nullptr,
                   std::string_view landing = "");
  void cancel_reveal();
  void turn_face_down(std::function<void()> show_back, double pace = 1);
  void cancel_turn();
  void vanish(double pace = 1, std::string_view cause = "");
  void show_ghost(const std::string& unit_name, double pace = 1, std::string_view cause = "");
  void lunge(Vec2 toward, double pace = 1, bool heavy = false, std::string_view style = "");
  Signal<> impacted;  // a lunge reaches its target
  void flash(Color color, double pace = 1, double hold = 0);
  void shake(double pace = 1, double hold = 0);
  void slide_from(const SlotView& other, double pace = 1);  // its unit was pushed here from `other`
  void glow_pulse(Color color, float peak = 1.8f, double seconds = 0.6);
  void plug_module(CardRef module, double pace = 1);
  void play_moment(const CardMomentFx::Sequences& sequences, double pace = 1);
  bool is_playing_moment() const;
  void highlight(bool on);  // a valid target
  void dim(bool on);
  bool is_highlighted() const { return _valid; }
  bool is_dimmed() const { return _dimmed; }

  // Keywords that act or are gained light up (slot_keywords.cpp)
  void keyword_acts(const std::vector<std::string_view>& ids);
  bool play_gain(std::string_view look, std::string_view moment);  // false: its card has no such look

  // ----- Pointer and shape (slot_input.cpp)
  void set_finger_hover(bool on);  // a finger drags a card over the slot
  bool is_hovered() const { return _hover || _finger_hover; }
  int drag_order_index() const;
  Polygon card_polygon() const override;
  static Polygon polygon_scaled(const Polygon& polygon, float factor);
  static Polygon closed_polygon(Polygon polygon);
  Polygon element_quad(std::string_view element) const;  // on the stage
  void set_screen_rect(const Rect& rect) { _screen_rect = rect; }
  Rect effect_rect() const override;  // where effects aim
  int lane_column() const { return layout->column(slot_index); }
  bool fills_silhouette() const;    // no card face is shown
  Control* part_at(Vec2 at) const;  // the badge, chip or module area there, or null

  Signal<const SlotEvent&> view_event;

  void entered() override;
  void resized() override;
  void input(InputEvent& event) override;
  std::any drag_data(Vec2 at) override;
  bool accepts_drop(Vec2 at, const std::any& data) override;
  void dropped(Vec2 at, const std::any& data) override;
  void drag_ended(bool accepted) override;
  std::string tooltip_at(Vec2 at) const override;  // contains all numbers, so that an outdated tooltip closes
  std::unique_ptr<Control> make_tooltip(const std::string& text) override;

 private:
  struct Content;  // all that it shows at one moment (slot_parts.h)
  struct Parts;    // its widgets and running motions (slot_parts.h)
  class Ground;
  class Overlay;

  // Showing
  void _show(Content content);
  void _show_texts();
  void _fit_notes();
  void _show_live();
  void _place_parts();
  void _sync_face();
  void _sync_modules();
  void _sync_back();
  void _apply_outline();
  Color _side_color() const;
  Vec2 _whole_box() const { return size().x > 1 ? size() : _cell_size; }
  Rect _face_rect() const;

  // Motions
  void _emit(SlotEvent::Kind kind, double pace = 1, double hold = 0);
  void _raise(bool on, bool attacking = false);
  void _at_rest();
  void _drop_chip(CardRef module, double pace);
  void _stop_fading();
  bool _dissolve(double pace, std::string_view cause, double seconds);
  void _stop_moment();
  void _intro_art();

  // Pointer and keywords
  void _update_glow();
  void _hover_face();
  void _sync_keywords();
  void _fit_keywords();

  SlotFaceArgs _args;
  bool _hidden_order = false;
  Vec2 _cell_size = SIZE;
  float _inset = CardFaceLab::OVERHANG_INSET;
  Rect _screen_rect;
  bool _hover = false, _finger_hover = false, _valid = false, _dimmed = false, _attacking = false, _mirrored = false;
  std::unique_ptr<Parts> _parts;
};

}  // namespace qm
