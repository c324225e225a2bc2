#include "ui/hud/charge_bar_view.h"

#include "base/text.h"
#include "core/texts/effect_text.h"
#include "ui/cards/card_skins.h"

namespace qm {

ChargeBarView::ChargeBarView(ChargeBar bar_) : bar(std::move(bar_)) {
  pointer = Pointer::pass;
  set_minimum({0, HEIGHT});
  tooltip = tip(bar);
}

std::vector<ChargeBar> ChargeBarView::shown(const std::vector<ChargeBar>& bars) {
  std::vector<ChargeBar> list;
  for (const ChargeBar& bar : bars)
    if (!bar.thresholds.empty() || bar.value > 0) list.push_back(bar);
  return list;
}

int ChargeBarView::steps(const ChargeBar& bar) {
  return std::max(bar.thresholds.empty() ? bar.value : bar.thresholds.back(), 1);
}

std::string ChargeBarView::describe(const ChargeBar& bar) {
  std::vector<std::string> thresholds;
  for (int threshold : bar.thresholds) thresholds.push_back(std::to_string(threshold));
  return fill("%s %d/%d [%s]", {EffectText::counter_name(bar.counter), bar.value, steps(bar), join(thresholds, ",")});
}

std::string ChargeBarView::tip(const ChargeBar& bar) {
  if (bar.counter == Counter::none) return "";
  std::string text = fill("%s %d/%d", {EffectText::counter_name(bar.counter), bar.value, steps(bar)});
  for (const ChargeBar::Discharge& discharge : bar.discharges)
    if (const TextLines lines = EffectText::lines_for(std::vector<AbilityRef>{discharge.ability}); !lines.empty())
      text += "\n" + lines.front().text;
  return text;
}

Color ChargeBarView::color_of(Counter counter) { return CardSkins::counter_color(counter); }

void ChargeBarView::draw(Canvas& canvas) {
  if (bar.counter == Counter::none) return;
  const Color color = color_of(bar.counter).darkened(bar.silenced || bar.inert ? 0.45f : 0);
  canvas.rect({{}, size()}, {0.02f, 0.03f, 0.05f, 0.82f});
  const int count = steps(bar);
  const Rect track(4, MARKER + 3, std::max(size().x - LABEL_WIDTH - 8, 1.0f), size().y - MARKER - 7);
  const float step = track.size.x / static_cast<float>(count);
  for (int i = 0; i < count; ++i) {
    const float left = track.left() + step * static_cast<float>(i) + 0.5f;
    canvas.rect({left, track.top(), std::max(step - 1, 1.0f), track.size.y},
                i < bar.value ? color : color.with_alpha(0.22f));
  }

  for (int threshold : bar.thresholds) {
    bool live = false;
    for (const ChargeBar::Discharge& discharge : bar.discharges)
      live = live || (discharge.threshold == threshold && discharge.active);
    const Color mark(1, 1, 1, live ? 1 : 0.35f);
    const float x = track.left() + step * static_cast<float>(threshold) - 0.5f;
    canvas.line({x, track.top() - 1}, {x, track.bottom() + 1}, mark, 1.5f);
    canvas.polygon({{x - MARKER, 1}, {x + MARKER, 1}, {x, 6}}, mark);
  }

  TextStyle style;
  style.size = 11;
  const TextLayout number(fill("%d/%d", {bar.value, count}), style, {});
  const float left = size().x - (LABEL_WIDTH + number.size().x) / 2;
  canvas.text(number, {left, size().y - 4 - number.first_baseline()}, style);
}

}  // namespace qm
