/*
 * Shows essence as chips that are all built once, hidden, and afterwards only filled, shown or
 * restyled. Setting new essence stores the amounts first and then redraws each chip from them, so
 * a change of style can redraw from the same stored numbers without its caller passing them again.
 * A chip shows its amount either as a gem with numbers or as one small stone per point. Input is
 * wired separately and on request; until then the chips ignore taps and the chip for any color
 * stays hidden.
 */
#include "ui/hud/essence_row.h"

#include <algorithm>
#include <cctype>

#include "cardkit/stones.h"
#include "core/i18n.h"
#include "scene/stage.h"
#include "ui/toolkit/glyph_fonts.h"
#include "ui/toolkit/touch_hub.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr Color PLAIN{1, 1, 1}, SELECTED{1.7f, 1.7f, 1.7f};
// The enum value doubles as the index into COLORS and _chips, so all three orders must agree.
// Callers pass real colors; `any` has no entry there and is handled before this is reached.
constexpr size_t index_of(EssenceKind color) { return static_cast<size_t>(color); }

std::unique_ptr<Label> amount_label(float size, Color color) {
  auto label = std::make_unique<Label>();
  label->pointer = Pointer::ignore;
  if (const FontRef font = GlyphFonts::display_font()) label->override_font("font", font);
  label->override_font_size("font_size", size);
  label->override_color("font_color", color);
  label->override_color("outline_color", {0, 0, 0, 0.9f});
  label->override_number("outline_size", 4);
  return label;
}

// As small as everything in its row, but its touch area reaches farther up.
class UnassignedSign : public Button {
 public:
  using Button::Button;
  bool hit(Vec2 at) const override {
    // Grows the area by what the height lacks. With a height of 24 and a least target of 44,
    // `more` is 20: the area starts 20 above the button and 10 to its left, is 20 wider, and still
    // ends at the button's own lower edge, so it takes no touches from what lies below.
    const float more = TouchKit::is_touch() ? std::max(TouchKit::current_min_target() - size().y, 0.0f) : 0;
    return Rect(-more / 2, -more, size().x + more, size().y + more).contains(at);
  }
};

}  // namespace

// Gems

EssenceRow::Gem::Gem(std::string_view shape_, Color color_) : shape(shape_), color(color_) {
  pointer = Pointer::ignore;
  set_minimum({ICON, ICON});
  fit(Fit::fill, Fit::center);
}

void EssenceRow::Gem::draw(Canvas& canvas) {
  // The outline is in units of this radius around zero. One unit is held back so that the rim line
  // stays inside the box.
  const float radius = std::min(size().x, size().y) / 2 - 1;
  const Polygon& outline = Stones::essence_outline(shape);
  {
    Facets facets(canvas);
    Stones::bare(facets, outline, size() / 2, radius, color);
  }
  Polygon rim;
  for (Vec2 point : outline) rim.push_back(size() / 2 + point * radius);
  canvas.polyline(rim, color.lightened(0.55f), 1, true);
}

// The row

EssenceRow::EssenceRow() : Flow(6, 2) {
  pointer = Pointer::ignore;
  hide();
  for (size_t i = 0; i < COLORS.size(); ++i) {
    const Gemstone& look = COLORS[i];
    Chip& chip = _chips[i];
    chip.box = &add<Row>(3);
    chip.box->name = look.id;
    // "green" becomes the node name "Green". The cast matters because toupper is undefined for
    // negative char values.
    chip.box->name[0] = static_cast<char>(std::toupper(static_cast<unsigned char>(look.id[0])));
    chip.gem = &chip.box->add<Gem>(look.shape, look.color);
    chip.pips = &chip.box->add<Row>(1);
    chip.pips->name = "Pips";
    chip.pips->pointer = Pointer::ignore;
    chip.pips->hide();
    chip.count = &chip.box->adopt(amount_label(FONT_SIZE, UITheme::TEXT));
    chip.credit = &chip.box->adopt(amount_label(14, look.color.with_alpha(0.75f)));
    chip.box->hide();
  }
  _any = &add<Row>(0);
  _any->name = "Any";
  _any->add<Gem>(ANY.shape, ANY.color);
  _any->hide();

  unassigned_button = &add<UnassignedSign>("", [this] { unassigned_pressed(); });
  unassigned_button->set_mark(TouchHub::OWN_TARGET, true);
  Button& button = *unassigned_button;
  button.name = "Unassigned";
  button.cursor = Cursor::hand;
  button.focus_mode = FocusMode::all;
  button.fit(Fit::fill, Fit::center);
  if (const FontRef font = GlyphFonts::display_font()) button.override_font("font", font);
  button.override_font_size("font_size", 15);
  for (const char* state : {"font_color", "font_hover_color", "font_pressed_color", "font_focus_color"})
    button.override_color(state, UITheme::ACCENT);
  for (const char* state : {"normal", "hover", "pressed"}) {
    const Color border = UITheme::ACCENT.lightened(std::string_view(state) == "normal" ? 0 : 0.3f);
    auto box = UITheme::flat_box({0.32f, 0.24f, 0.05f, 0.97f}, border, 2, 10);
    box->content = {8, 0, 8, 0};
    button.override_style(state, box);
  }
  button.hide();
}

void EssenceRow::set_essence(const Essence& counts, const std::vector<EssenceKind>& shown, const Essence& credit,
                             int unassigned) {
  // The amounts are stored before anything is drawn, because count_of, credit_of and _draw_amount
  // read these fields and not the arguments.
  _counts = counts;
  _credit = credit;
  _unassigned = unassigned;
  _shown.clear();
  // Walking the fixed list instead of `shown` keeps the colors in one order and drops duplicates,
  // whatever the caller passes.
  for (EssenceKind color : ESSENCE_COLORS)
    if (contains(shown, color)) _shown.push_back(color);

  for (EssenceKind color : ESSENCE_COLORS) {
    const Chip& chip = _chips[index_of(color)];
    const int count = count_of(color), promised = credit_of(color);
    chip.box->set_visible(contains(_shown, color));
    chip.count->set_text(std::to_string(count));
    // With no credit this text is "+0", but _draw_amount hides the label then.
    chip.credit->set_text(fill("+%d", {promised}));
    chip.box->tooltip = tr("essence.tooltip", tr(look_of(color).name_key), count);
    if (promised > 0) chip.box->tooltip += " " + tr("essence.tooltip_credit", promised);
    _draw_amount(color);
  }
  // make_interactive repeats this test, so the two calls may come in either order.
  _any->set_visible(_interactive && !_shown.empty());
  unassigned_button->set_visible(unassigned > 0);
  unassigned_button->set_text(fill("? %d", {unassigned}));
  unassigned_button->tooltip = tr("essence.unassigned_tooltip", unassigned);
  set_visible(!_shown.empty() || unassigned > 0);
}

void EssenceRow::set_large(bool on) {
  // Turning it off restores the sizes from here, so the small values must match those in the
  // constructor. Gems and pips keep their size.
  constexpr float LARGE = 20;
  for (const Chip& chip : _chips) {
    chip.count->override_font_size("font_size", on ? LARGE : FONT_SIZE);
    chip.credit->override_font_size("font_size", on ? LARGE : 14);
  }
  unassigned_button->override_font_size("font_size", on ? LARGE : 15);
}

void EssenceRow::set_style(std::string_view style) {
  if (style == _style) return;
  _style = style;
  for (EssenceKind color : ESSENCE_COLORS) _draw_amount(color);
}

void EssenceRow::_draw_amount(EssenceKind color) {
  const Chip& chip = _chips[index_of(color)];
  const int count = count_of(color), promised = credit_of(color);
  // Promised points count towards the limit too: 6 with 3 promised makes 9, above MAX_PIPS, so the
  // chip falls back to gem and numbers even in the crystal style.
  const bool crystals = _style == STYLE_CRYSTALS && count + promised <= MAX_PIPS;
  chip.pips->clear();
  chip.pips->set_visible(crystals);
  chip.gem->set_visible(!crystals);
  chip.count->set_visible(!crystals);
  chip.credit->set_visible(!crystals && promised > 0);
  if (!crystals) return;
  // 3 points with 2 promised give three full pips and two at 0.45. With nothing at all, one pip at
  // 0.25 still holds the place, so an empty chip can be seen and tapped.
  for (int i = 0; i < std::max(count + promised, 1); ++i) {
    Gem& pip = chip.pips->add<Gem>(chip.gem->shape, chip.gem->color);
    pip.set_minimum({PIP, ICON});
    pip.set_alpha(i < count ? 1 : promised > 0 ? 0.45f : 0.25f);
  }
}

// Taps and drags

void EssenceRow::make_interactive(std::function<std::any(EssenceKind color)> make_drag) {
  _make_drag = std::move(make_drag);
  // Wired once, or a second call would make each tap count twice. A new `make_drag` still takes
  // effect, since the drag handler looks up _make_drag when a drag starts.
  if (!_interactive) {
    for (EssenceKind color : ESSENCE_COLORS) _wire(*_chips[index_of(color)].box, color);
    _wire(*_any, EssenceKind::any);
  }
  _interactive = true;
  _any->tooltip = tr("essence.any_handle");
  _any->set_visible(!_shown.empty());
}

void EssenceRow::_wire(Control& chip, EssenceKind color) {
  chip.cursor = Cursor::hand;
  chip.pointer = Pointer::stop;
  chip.on_input.connect(*this, [this, color](InputEvent& event) {
    if (event.left_press()) _press_at = event.global;
    // A release counts as a tap if it is no farther from the press than the slop. Other events are
    // left untaken, so that they can still serve a drag.
    if (!event.left_release() || (event.global - _press_at).length() > TouchKit::tap_slop()) return;
    event.take();
    chip_pressed(color);
  });
  chip.drag.start = [this, color](Vec2) {
    std::any data = _make_drag ? _make_drag(color) : std::any();
    // Empty data means that there is nothing to drag, so no preview is made either.
    if (!data.has_value()) return data;
    const Gemstone& look = look_of(color);
    const Vec2 ghost_size = Vec2{ICON, ICON} * 1.8f;
    auto ghost = std::make_unique<Gem>(look.shape, look.color);
    ghost->set_size(ghost_size);
    Stage::get().set_drag_preview(TouchKit::preview(std::move(ghost), ghost_size, {0.5f, 0.5f}));
    return data;
  };
}

void EssenceRow::set_selected(EssenceKind color) {
  // A kind that is neither a color nor `any` matches no chip and so clears the selection.
  for (EssenceKind each : ESSENCE_COLORS) _chips[index_of(each)].box->tint = each == color ? SELECTED : PLAIN;
  _any->tint = color == EssenceKind::any ? SELECTED : PLAIN;
}

// Reading

Control* EssenceRow::chip(EssenceKind color) const {
  if (color == EssenceKind::any) return _any;
  return is_color(color) ? _chips[index_of(color)].box : nullptr;
}

Label* EssenceRow::count_label(EssenceKind color) const {
  return is_color(color) ? _chips[index_of(color)].count : nullptr;
}

int EssenceRow::pip_count(EssenceKind color) const {
  // 0 while the chip shows numbers, since _draw_amount empties the pips first. In the crystal
  // style an amount of zero gives 1, for the faint placeholder.
  return is_color(color) ? static_cast<int>(_chips[index_of(color)].pips->children().size()) : 0;
}

}  // namespace qm
