#include "ui/detail/deck_curve.h"

#include <algorithm>
#include <cmath>

#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr float AXIS_HEIGHT = 1.47f, TOP_PAD = 1.33f;  // in sizes of the numbers
constexpr float BAR_SHARE = 0.62f;                     // of the width of a column
constexpr float CAP = 3, TEXT_GAP = 4;

}  // namespace

int DeckCurve::bucket_of(int cost) { return std::clamp(cost, 0, COST_MAX); }

std::string DeckCurve::bucket_label(int bucket) { return std::to_string(bucket) + (bucket == COST_MAX ? "+" : ""); }

DeckCurve::Counts DeckCurve::count_by_cost(const Cards& cards) {
  Counts counts{};
  for (const CardRef card : cards) ++counts[bucket_of(card->cost)];
  return counts;
}

DeckCurve::DeckCurve(float text_size) : _text_size(text_size) {
  pointer = Pointer::ignore;
  set_minimum({240, 130});
}

void DeckCurve::set_cards(const Cards& cards) {
  _counts = count_by_cost(cards);
  redraw();
}

int DeckCurve::tallest() const { return *std::max_element(_counts.begin(), _counts.end()); }

void DeckCurve::draw(Canvas& canvas) {
  const Vec2 box = size();
  const float letters = TouchKit::readable(TouchKit::scaled_whole(_text_size)), top_pad = std::round(letters * TOP_PAD);
  const float plot = std::max(1.0f, box.y - top_pad - std::round(letters * AXIS_HEIGHT)), axis = top_pad + plot;
  const float slot = box.x / static_cast<float>(_counts.size());
  TextStyle style{.font = theme_font(), .size = letters};
  const auto write = [&](const std::string& text, float middle, float baseline, Color color) {
    style.color = color;
    const FontRef& font = style.font ? style.font : Font::default_font();
    canvas.text(text, {middle - font->width(text, style.size) / 2, baseline}, style);
  };
  canvas.line({0, axis}, {box.x, axis}, UITheme::MUTED.with_alpha(0.6f));
  for (int i = 0; i <= COST_MAX; ++i) {
    const float middle = slot * (static_cast<float>(i) + 0.5f), width = slot * BAR_SHARE;
    if (_counts[i] > 0) {
      const float height = plot * static_cast<float>(_counts[i]) / static_cast<float>(std::max(1, tallest()));
      const Vec2 top(middle - width / 2, axis - height);
      canvas.rect({top, {width, height}}, UITheme::PLAYER);
      canvas.rect({top, {width, CAP}}, UITheme::PLAYER.lightened(0.4f));
      write(std::to_string(_counts[i]), middle, top.y - TEXT_GAP, UITheme::TEXT);
    }
    write(bucket_label(i), middle, box.y - TEXT_GAP, UITheme::MUTED);
  }
}

}  // namespace qm
