/*
 * Builds and updates round badges, rows of pips and health bars out of discs and bars in LitStyle.
 * A badge is a panel with a label named "Text", and a marker is added to that label when first
 * needed; the updating functions find these parts by name and keep no state elsewhere.
 * set_stat_badge() runs set_badge() first and then lays the tone's colors over its result, so one
 * badge can be updated again and again.
 */
#include "ui/toolkit/ui_widgets.h"

#include <algorithm>

#include "core/texts/text_colors.h"
#include "ui/toolkit/glyph_fonts.h"
#include "ui/toolkit/lit_style.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr float BADGE_BORDER = 3;

std::shared_ptr<LitStyle> round_box(Color color, float diameter, float border) {
  auto box = std::make_shared<LitStyle>(LitStyle::Shape::disc);
  box->fill = color, box->border_color = color.darkened(0.45f);
  box->border = border;
  // Half of the whole diameter, cut to a whole number: 27 gives 13.
  box->radius = static_cast<float>(static_cast<int>(diameter) / 2);
  return box;
}

// The panel must have a child label named "Text", as badge() makes it; the result is used without
// a check.
Label& label_of(Panel& badge) { return *badge.child_as<Label>("Text"); }

}  // namespace

// Badges

std::unique_ptr<Panel> UIWidgets::badge(std::string text, Color color, float text_size, float diameter,
                                        Color text_color) {
  auto made = std::make_unique<Panel>();
  made->pointer = Pointer::ignore;
  auto& label = made->adopt(UITheme::text_label("", text_size, text_color, GlyphFonts::TITLE_WEIGHT));
  // The name must be set before set_badge(), which looks the label up by it.
  label.name = "Text";
  label.set_align(Align::center, Align::center);
  set_badge(*made, std::move(text), color, diameter, text_size);
  return made;
}

void UIWidgets::set_badge(Panel& badge, std::string text, Color color, float diameter, float text_size) {
  badge.set_minimum({diameter, diameter});
  badge.override_style("panel", round_box(color, diameter, BADGE_BORDER));
  Label& label = label_of(badge);
  const float room = diameter * 0.8f / TouchKit::ui_scale();  // the text may still grow, the disc does not
  // Measured at the full text_size and not at the label's present size, so a text shrunk once can
  // grow back. It has to happen before the text is moved away.
  const float width = label.theme_font()->width(text, text_size);
  label.set_text(std::move(text));
  // A disc of 40 at a scale of 1 has room for 32, so a text 40 wide at size 20 shrinks to 20 * 32
  // / 40 = 16.
  label.override_font_size("font_size", width > room ? text_size * room / width : text_size);
}

void UIWidgets::set_stat_badge(Panel& badge, std::string text, Color base, std::string_view tone, float diameter,
                               float text_size, Color plain_text) {
  // The tone "same" brings back the plain look: set_badge() restores the border, the marker is
  // blanked and the text gets its plain color.
  const bool changed = tone != "same";
  const Color tone_color = TextColors::tone_color(tone);
  set_badge(badge, std::move(text), changed ? TextColors::BADGE_FILL : base, diameter, text_size);
  Label& marker = marker_of(badge);
  marker.set_text(changed ? std::string(TextColors::tone_marker(tone)) : "");
  label_of(badge).override_color("font_color", changed ? tone_color : plain_text);
  if (!changed) return;
  const auto ring = round_box(TextColors::BADGE_FILL, diameter, BADGE_BORDER);
  ring->border_color = tone_color;
  // Replaces the style that set_badge() has just given the panel, so it must come after that call.
  badge.override_style("panel", ring);
  marker.override_color("font_color", tone_color);
}

Label& UIWidgets::marker_of(Panel& badge) {
  Label& label = label_of(badge);
  // Made on first use and found again by name later, so repeated updates do not pile up markers.
  if (Label* marker = label.child_as<Label>("Marker")) return *marker;
  auto& marker = label.add<Label>();
  marker.name = "Marker";
  marker.override_font_size("font_size", 13);
  marker.set_anchors(1, 0, 1, 0);
  // Measured from the label's top right corner: from 13 before the right edge to 1 beyond it,
  // starting 5 above the top.
  marker.set_offsets(-13, -5, 1, -5);
  return marker;
}

// Pips

std::unique_ptr<Row> UIWidgets::pip_row(float separation) {
  auto row = std::make_unique<Row>(separation);
  row->pointer = Pointer::ignore;
  return row;
}

void UIWidgets::fill_pips(Control& row, int count, int lit, Color color, float diameter) {
  constexpr Color UNLIT{1, 1, 1, 0.12f};
  // The pips are rebuilt on each call. With a count of 5 and 3 lit, indexes 0 to 2 get the color;
  // a count of 0 or less leaves the row empty, and a lit above the count lights them all.
  row.clear();
  for (int i = 0; i < count; ++i) {
    auto& pip = row.add<Panel>(round_box(i < lit ? color : UNLIT, diameter, 0));
    pip.set_minimum({diameter, diameter});
    pip.pointer = Pointer::ignore;
  }
}

// Health

Color UIWidgets::health_color(int value, int maximum) {
  constexpr Color AMBER{0.95f, 0.72f, 0.25f};
  // A maximum of 0 or less counts as 1, which avoids a division by zero. The limits belong to the
  // lower color: 51 of 100 is good, 50 is amber, 25 is already the enemy color.
  const double ratio = static_cast<double>(value) / std::max(maximum, 1);
  return ratio > 0.5 ? UITheme::GOOD : ratio > 0.25 ? AMBER : UITheme::ENEMY;
}

void UIWidgets::style_bar(ProgressBar& bar, Color fill) {
  const auto make = [](LitStyle::Shape shape, Color color) {
    auto box = std::make_shared<LitStyle>(shape);
    box->fill = color, box->radius = 6;
    return box;
  };
  // These overrides take the place of the theme's "background" and "fill" for this one bar.
  bar.override_style("background", make(LitStyle::Shape::groove, {0, 0, 0, 0.45f}));
  bar.override_style("fill", make(LitStyle::Shape::bar, fill));
}

}  // namespace qm
