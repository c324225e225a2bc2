// Builds the widgets of the battle screen once and keeps them fitted to the window: the form, the size of the panels
// and hands, and the cells so large that the board fills the room between them.
#pragma once

#include "ui/battle/battle.h"
#include "ui/battle/phone_layout.h"

namespace qm {

class BattleLayout {
 public:
  static constexpr float SCREEN_MARGIN = 16, SECTION_GAP = 8, SEAT_GAP = 20, SIDE_WIDTH = 484, TOOLBAR_WIDTH = 200,
                         READY_WIDTH = 260, MIN_CELL_SCALE = 0.6f, PHONE_CELL_SCALE = 0.4f, WIDE_HUD_SCALE = 1.08f,
                         WIDE_FROM = 1900;
  static constexpr Vec2 TOOL_BUTTON{56, 52};
  static constexpr int MODAL_Z = 100, INTRO_Z = 150;
  struct Pair {
    float compact, regular;
  };
  static constexpr Pair READY_HEIGHT{112, 88}, READY_LIFT{48, 24};
  static constexpr Pair PHONE_HUD_SCALE{1.25f, 1.15f};  // of the player's and of the rival's panel

  explicit BattleLayout(Battle& battle) : _battle(battle) {}

  void build();
  void fit_slots(int settle = 0);  // to the window; safe at any time
  void request_fit();              // at the end of the step
  void refresh_presentation();     // after the presentation tokens changed
  void sync_board();               // another board when the match has another layout
  void make_room_for_hints();      // for keys, at the foot of the screen
  const PhoneLayout& on_phone() const { return _phone; }
  bool compact = false;
  static bool is_compact(Vec2 screen);
  bool phone = false, tall = false;  // tall: a phone that is held upright
  static std::string breakpoint();   // of the window, as the presentation documents name it

  // Texts of the screen, all made the same way
  static std::unique_ptr<Label> text(float size, std::optional<Color> color = std::nullopt, bool centered = false);

 private:
  void _build_rows();
  void _add_board();
  void _build_toolbar();
  void _build_hud_layer();
  void _build_ready_corner();
  void _build_overlays();
  void _build_modals();
  void _build_reconnect_overlay();
  Control& _build_row(std::unique_ptr<Control> center, std::array<Control*, 2>& seats);
  static void _pin(Control& node, bool right, bool bottom);
  void _apply_form(Vec2 screen);
  void _frame_rows();
  void _pin_corners();
  void _pivot_huds();
  Vec2 _fit_bands(Vec2 screen);
  void _follow_breakpoint();
  void _apply_zones();
  void _refresh_widgets();

  Battle& _battle;
  PhoneLayout _phone{_battle};
  float _foot = 0;         // kept free below everything
  int _planned_turn = 0;   // when `_foot` was last checked; 0: nobody planned
  bool _fit_next[3] = {};  // passes that wait for the next frame, by settle count
};

}  // namespace qm
