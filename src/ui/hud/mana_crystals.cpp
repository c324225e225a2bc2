/*
 * Draws mana as crystals, in a grid or in a single row, and animates spending and refilling. The
 * amount on screen is a fraction that a tween moves towards the real one, so a crystal can be
 * partly lit; a second tween drives the rings around crystals just spent. Sizes and centers are
 * worked out anew from the control's current size whenever they are needed, so a resize needs no
 * other step than drawing again.
 */
#include "ui/hud/mana_crystals.h"

#include <cmath>

#include "cardkit/stones.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr float ROW_GAP = ManaCrystals::GAP / 2;

// A crystal with its cost on it
class CostIcon : public Control {
 public:
  CostIcon(int cost, float diameter) {
    pointer = Pointer::ignore;
    set_minimum({diameter, diameter * 1.15f});
    Label& number = add<Label>(std::to_string(cost));
    number.cover();
    number.set_align(Align::center, Align::center);
    number.pointer = Pointer::ignore;
    number.override_font_size("font_size", round_half_away(diameter * 0.5f));
    number.override_color("font_color", {1, 1, 1});
    number.override_color("outline_color", {0, 0, 0, 0.8f});
    number.override_number("outline_size", 4);
  }
  void draw(Canvas& canvas) override {
    // Takes the extra height back out: a diameter of 20 makes a box of 20 by 23, and 23 / 1.15 is
    // 20 again.
    ManaCrystals::draw_crystal(canvas, size() / 2, std::min(size().x, size().y / 1.15f), true);
  }
};

}  // namespace

ManaCrystals::ManaCrystals() {
  pointer = Pointer::ignore;
  set_minimum({COLUMNS * CRYSTAL + (COLUMNS - 1) * GAP, ROWS_MIN * CRYSTAL + (ROWS_MIN - 1) * GAP});
}

void ManaCrystals::set_row(bool reversed) {
  in_row = true;
  row_reversed = reversed;
  set_minimum({0, ROW_CRYSTAL});
  redraw();
}

void ManaCrystals::set_sizes(float largest, float longest) {
  _largest = largest, _longest = longest;
  _size_row();
}

void ManaCrystals::_size_row() {
  const auto count = static_cast<float>(std::max(total(), 1));
  // Each crystal brings a gap and the last gap is taken off again. Past _longest the row stops
  // growing and row_cell makes the crystals smaller instead. An empty row keeps room for one.
  set_minimum({std::min(count * (_largest + ROW_GAP) - ROW_GAP, _longest), _largest});
}

void ManaCrystals::set_mana(int now, int maximum) {
  // Kept for the burst below, which needs the amount before this change.
  const int before = mana;
  mana = now;
  max_mana = maximum;
  if (in_row) _size_row();
  const auto target = static_cast<float>(filled());
  const bool first = !_seen;
  _seen = true;
  redraw();
  // The first amount, a hidden control and disabled flights all jump to the end. Running tweens
  // are stopped first, or they would go on overwriting these values.
  if (first || !Control::shown() || !Fx::flights_on()) {
    if (_filling) _filling->stop();
    if (_bursting) _bursting->stop();
    shown = target;
    burst = 0;
    return;
  }
  if (target == shown) return;
  if (_filling) _filling->stop();
  const bool spending = target < shown;
  // Going from 7 to 4 puts rings around the crystals with index 4, 5 and 6. A negative amount
  // starts at index 0.
  if (spending && now < before) _begin_burst(std::max(now, 0), before);
  // Small refills are quicker: 3 crystals take 0.75 of REFILL_TIME, 4 or more the whole, and a
  // single one 0.4 instead of 0.25.
  const double time = spending ? SPEND_TIME : REFILL_TIME * std::clamp(std::abs(target - shown) / 4.0f, 0.4f, 1.0f);
  _filling = make_tween(*this);
  // Starts from what is on screen, so a change in the middle of a tween does not jump.
  _filling->each(time, shown, target, [this](float lit) { shown = lit, redraw(); }).curve(Curve::cubic_out);
}

void ManaCrystals::_begin_burst(int from, int to) {
  burst_from = from;
  burst_to = to;
  burst = 1;
  if (_bursting) _bursting->stop();
  _bursting = make_tween(*this);
  _bursting->each(SPEND_TIME * 1.4, 1, 0, [this](float left) { burst = left, redraw(); });
}

float ManaCrystals::row_cell(int count, Vec2 area, float largest) {
  const auto n = static_cast<float>(std::max(count, 1));
  // The floor of 2 keeps the width from turning zero or negative when the gaps alone fill the
  // area.
  return std::min({largest, area.y, std::max((area.x - (n - 1) * ROW_GAP) / n, 2.0f)});
}

ManaCrystals::Cells ManaCrystals::grid(int count, Vec2 area) {
  for (int columns = COLUMNS;; ++columns) {
    // Rounds up: 11 crystals in 5 columns need 3 rows.
    const int rows = std::max((count + columns - 1) / columns, 1);
    const float cell = std::min({CRYSTAL, (area.y - static_cast<float>(rows - 1) * GAP) / static_cast<float>(rows),
                                 (area.x - static_cast<float>(columns - 1) * GAP) / static_cast<float>(columns)});
    // More columns mean fewer rows, so one is added until the cells are big enough or everything
    // fits in one row, which also ends the loop. If even that is too tight, CELL_MIN is used and
    // the crystals may overflow.
    if (cell >= CELL_MIN || columns >= std::max(count, 1)) return {columns, rows, std::max(cell, CELL_MIN)};
  }
}

Vec2 ManaCrystals::crystal_center(int index) const {
  const auto i = static_cast<float>(index);
  if (in_row) {
    const float cell = row_cell(total(), size(), _largest), x = cell / 2 + i * (cell + ROW_GAP);
    return {row_reversed ? size().x - x : x, size().y / 2};
  }
  const Cells cells = grid(total(), size());
  // One GAP is added back because the last column has none after it; without it the grid would sit
  // off center.
  const float step = cells.cell + GAP, left = (size().x - static_cast<float>(cells.columns) * step + GAP) / 2;
  const auto column = static_cast<float>(index % cells.columns), row = static_cast<float>(index / cells.columns);
  // Counted from the lower edge, so the first crystal is at the bottom left and new rows go on
  // top.
  return {left + column * step + cells.cell / 2, size().y - row * step - cells.cell / 2};
}

void ManaCrystals::draw(Canvas& canvas) {
  if (total() == 0) return;
  const float cell = in_row ? row_cell(total(), size(), _largest) : grid(total(), size()).cell;
  for (int i = 0; i < total(); ++i) {
    const float lit = lit_fraction(i, shown);
    // A crystal that is half lit is drawn at 0.82 + 0.09 = 0.91 of its size; dark and full ones
    // keep theirs.
    const float grown = lit > 0 && lit < 1 ? 0.82f + 0.18f * lit : 1;
    draw_crystal(canvas, crystal_center(i), cell * grown, lit >= 1, i >= max_mana, lit);
    if (burst > 0 && i >= burst_from && i < burst_to)
      canvas.circle(crystal_center(i), cell * (0.6f + 0.9f * (1 - burst)),
                    UITheme::PLAYER.lightened(0.5f).with_alpha(burst * 0.8f), 2);
  }
}

void ManaCrystals::draw_crystal(Canvas& canvas, Vec2 center, float cell, bool lit, bool bonus, float partial) {
  static const Polygon DIAMOND = {{0, -1}, {0.78f, 0}, {0, 1}, {-0.78f, 0}};
  const Color color = bonus ? UITheme::ACCENT : UITheme::PLAYER;
  // 0.75 is half the width of the thicker outline, which therefore stays inside the cell.
  const float half = cell / 2 - 0.75f;
  Polygon outline;
  for (Vec2 point : DIAMOND) outline.push_back(center + point * half);
  if (lit) {
    Facets facets(canvas);
    Stones::bare(facets, DIAMOND, center, half, color);
  } else {
    // `partial` matters only for a crystal that is not fully lit: its fill goes from a faint 0.14
    // up to solid.
    canvas.polygon(outline, color.with_alpha(0.14f + 0.86f * partial));
  }
  canvas.polyline(outline, lit ? color.lightened(0.55f) : color.with_alpha(0.55f), lit ? 1 : 1.5f, true);
}

std::unique_ptr<Control> ManaCrystals::cost_icon(int cost, float diameter) {
  return std::make_unique<CostIcon>(cost, diameter);
}

}  // namespace qm
