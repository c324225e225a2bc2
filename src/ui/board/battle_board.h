// The 2D board of one layout: a framed arena with a column for each lane - the rival's cells, the lane's strip, the
// player's own cells - over the board skins of both sides. The battle screen makes a new one when the match turns out
// to have another layout.
#pragma once

#include <array>
#include <vector>

#include "scene/widgets.h"
#include "ui/board/slot_view.h"

namespace qm {

class CellField;
class SideBackdrop;

class BattleBoard : public Margin {
 public:
  static constexpr float ARENA_PAD = 10, PHONE_PAD = 2, DIVIDER = 2;
  float arena_pad() const;
  static constexpr int LANE_STRIP_Z = 41;  // below the ribbons
  static constexpr Color STRIP_TEXT{0.45f, 0.9f, 1}, NO_TINT{0.02f, 0.04f, 0.07f, 0.45f};

  // `backs`: the card backs of the player's and of the rival's side.
  BattleBoard(LayoutRef layout, const BattleHost& host, const std::array<std::string, 2>& backs);
  const LayoutRef layout;

  // Cells, by slot
  std::vector<SlotView*> player_slots, enemy_slots;
  const std::vector<SlotView*>& views_of(bool own) const { return own ? player_slots : enemy_slots; }
  void set_cell_size(Vec2 size);
  enum class Form { wide, upright, across };  // of the window; the last two are a phone's
  void set_form(Form form);                   // upright the cells of each lane stand in two rows
  Vec2 cell_span() const;                     // of one side, across and down, in cells
  void give_way();                            // lets a phone's texts wrap anew in a narrower window
  void apply_presentation();                  // card scale, gaps and margins from the presentation tokens
  static float cell_gap();
  static float lane_gap();
  static float frame_pad();

  // Lanes, by index
  std::vector<Panel*> lane_boxes_foe, lane_boxes_own, lane_strips;
  std::vector<Label*> lane_headers, lane_rules;
  bool set_lane(int lane, LaneEffect effect);  // title, rule, explanation and tint; false: it shows them already
  void focus_lane(int lane);                   // -1: none
  void set_crossed(bool on);                   // by ribbons: a phone's lanes then show their texts above the ribbons
  int focused_lane() const { return _focused; }
  Color lane_tint(int lane) const { return _by_lane[lane].tint; }

  // What the players wear
  void refresh_side_skins();
  void set_back(bool own, std::string_view id);
  void set_motion(bool on);  // of the animated ground
  void entered() override;
  ColorBox *arena_bg = nullptr, *arena_pattern = nullptr;  // null without shaders

 private:
  struct Lane {
    Column *column = nullptr, *inner = nullptr;
    std::optional<LaneEffect> effect;
    Color tint = NO_TINT, title = STRIP_TEXT;
  };
  void _build_arena();
  void _build_lane(int lane);
  Panel& _build_strip(Column& column);
  Panel& _build_cells(Column& column, int lane, bool own);
  void _size_texts();
  void _lift_texts();
  void _fit_strips();
  void _draw_rails(Canvas& canvas) const;
  void _style_strip(int lane);
  void _style_lanes();
  void _style_lane(int lane, bool own);
  void _queue_fit();
  void _fit();
  void _fit_backdrops();
  void _fit_arena();
  void _fit_pattern();

  const BattleHost& _host;
  std::array<std::string, 2> _backs;
  std::vector<Lane> _by_lane;
  int _focused = -1;
  bool _crossed = false;
  Panel* _arena = nullptr;
  Control* _side_layer = nullptr;
  std::array<SideBackdrop*, 2> _backdrops{};  // own, rival
  Row* _row = nullptr;
  std::vector<CellField*> _fields;
  Form _form = Form::wide;
  std::vector<Control*> _wide_only;
  bool _fit_queued = false;
};

}  // namespace qm
