/*
 * Copies the presentation tokens into the shared palette and sizes, and builds buttons, boxes and
 * labels from them. The palette and sizes are static values that can change while the program
 * runs: apply_tokens() writes them, and the makers read whatever they hold at the moment of the
 * call. A color handed to a box or label is copied there, so values meant to follow the tokens
 * need apply_tokens() to have run first. Button variants become names of kinds in the theme, which
 * holds their looks, while boxes and titles get their looks set directly here.
 */
#include "ui/toolkit/ui_theme.h"

#include <algorithm>

#include "base/platform.h"
#include "core/presentation/presentation_tokens.h"
#include "ui/toolkit/glyph_fonts.h"
#include "ui/toolkit/panel_art.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_motion.h"

namespace qm {

namespace {

Sides scaled(const Sides& sides) {
  const float scale = TouchKit::ui_scale();
  return {sides.left * scale, sides.top * scale, sides.right * scale, sides.bottom * scale};
}

struct PaletteEntry {
  std::string_view token;
  Color* color;
};
// The table can be constexpr although the colors change, because it holds the addresses of static
// members and not their values. A color without a row here keeps its starting value whatever the
// tokens say.
constexpr PaletteEntry PALETTE[] = {
    {"color.bg", &UITheme::BG},
    {"color.panel", &UITheme::PANEL},
    {"color.panel_light", &UITheme::PANEL_LIGHT},
    {"color.accent", &UITheme::ACCENT},
    {"color.text", &UITheme::TEXT},
    {"color.muted", &UITheme::MUTED},
    {"color.player", &UITheme::PLAYER},
    {"color.enemy", &UITheme::ENEMY},
    {"color.good", &UITheme::GOOD},
    {"color.equipment", &UITheme::EQUIPMENT},
    {"color.module_card", &UITheme::MODULE_CARD},
    {"color.reward", &UITheme::REWARD},
    {"color.highlight", &UITheme::HIGHLIGHT},
    {"color.surface", &UITheme::SURFACE},
    {"color.field", &UITheme::FIELD},
    {"color.edge", &UITheme::EDGE},
    {"color.ink", &UITheme::INK},
    {"color.shadow", &UITheme::SHADOW},
};
struct SizeEntry {
  std::string_view token;
  int* size;
};
constexpr SizeEntry SIZES[] = {
    {"radius.control", &UITheme::RADIUS_CONTROL},
    {"radius.panel", &UITheme::RADIUS_PANEL},
    {"radius.modal", &UITheme::RADIUS_MODAL},
    {"font.size.title", &UITheme::TITLE_SIZE},
    {"font.size.screen_title", &UITheme::SCREEN_TITLE_SIZE},
    {"font.size.section_title", &UITheme::SECTION_TITLE_SIZE},
};

// The order of the tests decides which color wins: disabled before pressed, pressed before hover
// or focus. The arms follow the shorter side, so the cross stays square on an oblong button.
void draw_cross(const Button& button, Canvas& canvas) {
  const Button::State state = button.state();
  const Color color = state == Button::State::disabled         ? UITheme::MUTED.darkened(0.3f)
                      : button.pressed()                       ? UITheme::ENEMY
                      : button.hovered() || button.has_focus() ? UITheme::TEXT
                                                               : UITheme::MUTED.lightened(0.35f);
  const Vec2 middle = button.size() * 0.5f;
  const float arm = 0.19f * std::min(button.size().x, button.size().y), width = std::max(2.5f, 0.3f * arm);
  for (Vec2 end : {Vec2{arm, arm}, Vec2{arm, -arm}})
    canvas.polyline({middle - end, middle + end}, color, width, false, true);
}

}  // namespace

// Palette

void UITheme::apply_tokens() {
  // Overwrites every listed value, so a color set by hand lasts until the next call, which
  // UITheme::make() also does.
  for (const PaletteEntry& entry : PALETTE) *entry.color = PresentationTokens::color(entry.token);
  // The cast cuts off a fraction: 12.8 would become 12.
  for (const SizeEntry& entry : SIZES) *entry.size = static_cast<int>(PresentationTokens::num(entry.token));
}

Color UITheme::faction_color(std::string_view faction) {
  struct Faction {
    std::string_view name;
    Color color;
  };
  // These colors are fixed and do not follow the tokens.
  static constexpr Faction FACTIONS[] = {{"empire", Color::hex("d9b44a")},      {"forge", Color::hex("e07b39")},
                                         {"wild", Color::hex("7cc47c")},        {"veil", Color::hex("8a5cd6")},
                                         {"primordials", Color::hex("3fb6d9")}, {"corsairs", Color::hex("2fa7a0")}};
  for (const Faction& known : FACTIONS)
    if (known.name == faction) return known.color;
  // Equipment is not in the table because its color can change with the tokens and has to be read
  // at the call. An unknown name falls back to the muted color.
  return faction == "equipment" ? EQUIPMENT : MUTED;
}

// Buttons

std::string_view UITheme::button_type(std::string_view variant) {
  // The names returned must match the kinds that set_buttons() fills in the theme. The secondary
  // variant and any unknown one end at the plain "Button".
  if (variant == BUTTON_PRIMARY) return "ButtonPrimary";
  if (variant == BUTTON_DANGER) return "ButtonDanger";
  if (variant == BUTTON_GHOST) return "ButtonGhost";
  return variant == BUTTON_ICON ? "ButtonIcon" : "Button";
}

std::unique_ptr<Button> UITheme::button(std::string text, std::string_view variant, std::function<void()> pressed) {
  auto made = std::make_unique<Button>(std::move(text), std::move(pressed));
  style_button(*made, variant);
  // Attached once, here; a later change of variant goes through style_button() alone, which leaves
  // the motions as they are.
  UIMotion::attach(*made);
  return made;
}

void UITheme::style_button(Button& button, std::string_view variant) {
  const std::string_view type = button_type(variant);
  button.set_variation(type == "Button" ? "" : std::string(type));
}

std::unique_ptr<Button> UITheme::close_button(std::function<void()> pressed, std::string tooltip) {
  auto made = button("", BUTTON_ICON, std::move(pressed));
  made->set_minimum({CLOSE_SIZE, CLOSE_SIZE});
  made->fit(Fit::fill, Fit::center);
  made->tooltip = std::move(tooltip);
  // The handler draws the cross over a button without text. It captures the bare pointer because
  // the owning one is returned to the caller; the handler is connected to the button's own signal,
  // so the pointer refers to the object that holds it.
  made->on_draw.connect([own = made.get()](Canvas& canvas) { draw_cross(*own, canvas); });
  return made;
}

// Boxes

std::shared_ptr<FlatStyle> UITheme::flat_box(Color fill, Color border, float border_width, float radius) {
  // Each call makes a new box and returns it as a FlatStyle, so a caller can still change its
  // content sides, shadow or corners without touching other boxes. The content sides are scaled
  // here, the border and radius are taken as given.
  auto box = std::make_shared<FlatStyle>();
  box->fill = fill, box->border_color = border;
  box->border = border_width, box->radius = radius;
  box->content = scaled(PanelArt::USUAL_CONTENT);
  return box;
}

StyleRef UITheme::panel_box(Color fill, Color border, float border_width, float radius) {
  constexpr float LEAST_ALPHA = 0.6f, SMALL_RADIUS = 8;
  // The metal frame needs a fill and border with an alpha of at least 0.6, a border wider than 0
  // and a radius above 8. The default radius of 10 passes, exactly 8 stays flat. With the frame,
  // the fill's alpha goes into the tint but its color is not used, and the border's color merely
  // selects the look.
  if (fill.a < LEAST_ALPHA || border_width <= 0 || border.a < LEAST_ALPHA || radius <= SMALL_RADIUS)
    return flat_box(fill, border, border_width, radius);
  return PanelArt::style("panel", PanelArt::look_for(border), "normal", scaled(PanelArt::USUAL_CONTENT),
                         {1, 1, 1, fill.a});
}

StyleRef UITheme::modal_box() { return PanelArt::style("modal", "gold", "normal", scaled(PanelArt::USUAL_CONTENT)); }

std::unique_ptr<Panel> UITheme::modal_panel(Vec2 minimum_size) {
  auto panel = std::make_unique<Panel>(modal_box());
  panel->set_minimum(minimum_size);
  return panel;
}

StyleRef UITheme::focus_box() {
  auto box = std::make_shared<FlatStyle>();
  // Without a center the outline can lie over a control and leave the control's own frame visible.
  box->draw_center = false;
  box->border_color = {1, 0.92f, 0.55f};
  box->border = 3, box->expand = 3;
  // Slightly rounder than the control it surrounds: a control radius of 9 gives 11.
  box->radius = static_cast<float>(RADIUS_CONTROL + 2);
  box->shadow_color = ACCENT.with_alpha(0.45f), box->shadow_size = 6;
  return box;
}

// Texts and titles

std::unique_ptr<Label> UITheme::text_label(std::string text, float size, Color color, int weight) {
  auto label = std::make_unique<Label>(std::move(text));
  label->override_font_size("font_size", size);
  label->override_color("font_color", color);
  // A weight of 0, or a display font that cannot be had, sets no override, so the theme's font
  // stays.
  const FontRef font = weight > 0 ? GlyphFonts::display_font(weight) : nullptr;
  if (font) label->override_font("font", font);
  return label;
}

std::unique_ptr<Label> UITheme::title_label(std::string text, std::optional<float> size, std::optional<Color> color) {
  auto label = std::make_unique<Label>(std::move(text));
  style_title(*label, size, color);
  return label;
}

void UITheme::style_title(Label& label, std::optional<float> wanted_size, std::optional<Color> color) {
  // The default is read at the call, so a title made after the tokens were applied gets their
  // size.
  const float size = wanted_size.value_or(static_cast<float>(TITLE_SIZE));
  if (const FontRef font = GlyphFonts::display_font(GlyphFonts::TITLE_WEIGHT)) label.override_font("font", font);
  label.override_font_size("font_size", size);
  label.override_color("font_color", color.value_or(ACCENT));
  label.override_color("outline_color", {0.02f, 0.015f, 0.06f});
  // Outline and shadow grow with the text, with least values that keep them visible on small
  // titles. At 64 the outline is round(11.52) = 12 and the shadow offset 3 and 4; at 10 they are
  // 2, 1 and 2, where the offsets come from the least values.
  label.override_number("outline_size", std::max(2.0f, round_half_away(size * 0.18f)));
  label.override_color("shadow_color", {0, 0, 0.03f, 0.6f});
  label.override_number("shadow_offset_x", std::max(1.0f, round_half_away(size * 0.045f)));
  label.override_number("shadow_offset_y", std::max(2.0f, round_half_away(size * 0.065f)));
}

std::unique_ptr<PictureBox> UITheme::logo_view() {
  auto logo = std::make_unique<PictureBox>(Texture::load("assets/logo.png"), PictureBox::Mode::keep_centered);
  logo->name = "Logo";
  logo->pointer = Pointer::ignore;
  return logo;
}

}  // namespace qm
