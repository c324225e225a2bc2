#include "ui/extras/damage_bar.h"

namespace qm {

DamageBar::DamageBar() {
  name = "DamageBar";
  pointer = Pointer::ignore;
  set_minimum({60, BAR_HEIGHT});
  expand(true, false).fit(Fit::fill, Fit::center);
}

DamageBar& DamageBar::set_values(int to_units, int to_base, float of_side) {
  units = to_units, base = to_base, share = std::clamp(of_side, 0.0f, 1.0f);
  redraw();
  return *this;
}

std::pair<float, float> DamageBar::segment_fractions() const {
  const float total = static_cast<float>(units + base);
  return total > 0 ? std::pair(share * units / total, share * base / total) : std::pair(0.0f, 0.0f);
}

void DamageBar::draw(Canvas& canvas) {
  constexpr float LEAST = 1;
  canvas.rect({{}, size()}, {1, 1, 1, 0.09f});
  const auto [to_units, to_base] = segment_fractions();
  float x = 0;
  for (const auto& [amount, fraction, color] :
       {std::tuple(units, to_units, UNITS_COLOR), std::tuple(base, to_base, BASE_COLOR)}) {
    if (amount <= 0) continue;
    const float length = std::max(fraction * size().x * grow, LEAST);
    canvas.rect({{x, 0}, {length, size().y}}, color);
    x += length;
  }
}

}  // namespace qm
