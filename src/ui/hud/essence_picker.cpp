#include "ui/hud/essence_picker.h"

#include <cctype>

#include "core/i18n.h"
#include "core/texts/effect_text.h"
#include "ui/hud/essence_row.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

EssencePicker::EssencePicker() : Column(6) {
  for (int i = 0; i < static_cast<int>(_rows.size()); ++i) {
    const EssenceRow::Gemstone& look = EssenceRow::COLORS[i];
    Line& line = _rows[i];
    line.row = &add<Row>(10);
    line.row->add<EssenceRow::Gem>(look.shape, look.color);
    std::string name_text = EffectText::essence_name(look.id);
    name_text[0] = static_cast<char>(std::toupper(static_cast<unsigned char>(name_text[0])));
    Label& name = line.row->adopt(UITheme::text_label(std::move(name_text), 18, UITheme::TEXT, 600));
    name.set_minimum({104, 0});
    name.fit(Fit::fill, Fit::center);
    line.note = &line.row->add<Label>();
    line.note->expand(true, false).fit(Fit::fill, Fit::center);
    line.note->override_color("font_color", UITheme::MUTED);

    const auto step = [&](const char* sign, int by) {
      const auto pressed = [this, i, by] { _step(i, by); };
      Button& button = line.row->adopt(UITheme::button(sign, UITheme::BUTTON_SECONDARY, pressed));
      button.set_minimum({44, 40});
      return &button;
    };
    line.minus = step("−", -1);
    line.count = &line.row->adopt(UITheme::text_label("", 20, UITheme::TEXT, 700));
    line.count->set_minimum({28, 0});
    line.count->set_align(Align::center, Align::center);
    line.plus = step("+", 1);
  }
  _footer = &add<Label>();
  _footer->set_align(Align::end);
}

void EssencePicker::configure(const Essence& minimums, const Essence& maximums, int target, const Essence& initial,
                              const std::array<std::string, 4>& notes) {
  _minimums = minimums;
  _maximums = maximums;
  _target = target;
  for (size_t i = 0; i < _rows.size(); ++i) {
    _values[i] = std::clamp(initial[i], minimums[i], std::max(maximums[i], minimums[i]));
    _rows[i].row->set_visible(maximums[i] > 0);
    _rows[i].note->set_text(notes[i]);
  }
  _show();
}

GainColors EssencePicker::colors() const {
  GainColors list;
  for (EssenceKind color : ESSENCE_COLORS)
    for (int i = 0; i < assigned(color); ++i) list.push_back(color);
  return list;
}

void EssencePicker::_step(int color, int by) {
  const int value = _values[color] + by;
  if (value < _minimums[color] || value > _maximums[color] || (by > 0 && total() >= _target)) return;
  _values[color] = value;
  _show();
  changed();
}

void EssencePicker::_show() {
  for (size_t i = 0; i < _rows.size(); ++i) {
    _rows[i].count->set_text(std::to_string(_values[i]));
    _rows[i].minus->set_disabled(_values[i] <= _minimums[i]);
    _rows[i].plus->set_disabled(_values[i] >= _maximums[i] || total() >= _target);
  }
  _footer->set_text(tr("essence.assigned_n_of_n", total(), _target));
  _footer->override_color("font_color", complete() ? UITheme::TEXT : UITheme::ACCENT);
}

}  // namespace qm
