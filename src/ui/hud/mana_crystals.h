// A seat's mana as crystals: lit ones can be spent, those beyond the maximum are a bonus in another color. Spent
// crystals burst, refilled ones light up one after the other.
#pragma once

#include "scene/tween.h"
#include "scene/widgets.h"

namespace qm {

class ManaCrystals : public Control {
 public:
  static constexpr int COLUMNS = 2, ROWS_MIN = 5;
  static constexpr float CRYSTAL = 26, GAP = 4, CELL_MIN = 6, ROW_CRYSTAL = 22, LONGEST_ROW = 128;
  static constexpr double SPEND_TIME = 0.28, REFILL_TIME = 0.4;

  ManaCrystals();
  void set_row(bool reversed = false);           // switches for good from a grid to a row
  void set_sizes(float largest, float longest);  // of a crystal and of the row
  void set_mana(int now, int maximum);

  int mana = 0, max_mana = 0;
  float shown = 0;  // lit crystals, while animating to `filled`
  float burst = 0;  // 1 to 0 while spent crystals burst
  int burst_from = 0, burst_to = 0;
  bool in_row = false, row_reversed = false;
  int total() const { return std::max(max_mana, mana); }
  int filled() const { return std::clamp(mana, 0, total()); }
  int extra() const { return std::max(mana - max_mana, 0); }
  Vec2 crystal_center(int index) const;

  struct Cells {
    int columns, rows;
    float cell;
  };
  static Cells grid(int count, Vec2 area);
  static float row_cell(int count, Vec2 area, float largest = ROW_CRYSTAL);
  static float lit_fraction(int index, float lit) { return std::clamp(lit - index, 0.0f, 1.0f); }
  static void draw_crystal(Canvas& canvas, Vec2 center, float cell, bool lit, bool bonus = false, float partial = 0);
  static std::unique_ptr<Control> cost_icon(int cost, float diameter = 30);

  void draw(Canvas& canvas) override;

 private:
  void _begin_burst(int from, int to);
  void _size_row();
  float _largest = ROW_CRYSTAL, _longest = LONGEST_ROW;
  bool _seen = false;
  TweenRef _filling, _bursting;
};

}  // namespace qm
