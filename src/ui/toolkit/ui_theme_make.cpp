// What each kind of control looks like. The order matters in one place: the focus outline comes last and wins.
#include "core/presentation/presentation_tokens.h"
#include "ui/toolkit/glyph_fonts.h"
#include "ui/toolkit/panel_art.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

// CLEAR is for boxes that draw nothing but still take up their content sides.
constexpr Color WHITE{1, 1, 1}, CLEAR{1, 1, 1, 0};

float scaled(float value) { return TouchKit::scaled(value); }
float whole(float value) { return TouchKit::scaled_whole(value); }
// The size is scaled to a whole number first and then passed through readable(), which has the
// last word.
float text_size(float value) { return TouchKit::readable(whole(value)); }
Sides scaled(float left, float top, float right, float bottom) {
  return {scaled(left), scaled(top), scaled(right), scaled(bottom)};
}

StyleRef line(bool vertical) {
  auto style = std::make_shared<LineStyle>();
  style->color = WHITE.with_alpha(0.11f), style->vertical = vertical;
  return style;
}

// ---- Buttons ----

struct TextTones {
  Color normal, hover, pressed;
  // When left out, no color is set for this state on the kind.
  std::optional<Color> hover_pressed;
};

// Also fills two states that TextTones does not name: focus gets the normal color, disabled the
// normal color at an alpha of 0.4. A kind that wants others must set them after this call, or they
// are overwritten.
void set_tones(Theme& theme, std::string_view kind, const TextTones& tones) {
  theme.set_color(kind, "font_color", tones.normal);
  theme.set_color(kind, "font_focus_color", tones.normal);
  theme.set_color(kind, "font_hover_color", tones.hover);
  theme.set_color(kind, "font_pressed_color", tones.pressed);
  if (tones.hover_pressed) theme.set_color(kind, "font_hover_pressed_color", *tones.hover_pressed);
  theme.set_color(kind, "font_disabled_color", tones.normal.with_alpha(0.4f));
}

// The state names serve twice, as the item in the theme and as the state asked of PanelArt. A
// button that is held while hovered has no picture of its own and uses the pressed one.
void set_frames(Theme& theme, std::string_view kind, std::string_view look, const Sides& content, Color tint = WHITE) {
  for (std::string_view state : {"normal", "hover", "pressed", "disabled"})
    theme.set_style(kind, state, PanelArt::style("button", look, state, content, tint));
  theme.set_style(kind, "hover_pressed", PanelArt::style("button", look, "pressed", content, tint));
}

void set_buttons(Theme& theme) {
  using T = UITheme;
  // Without the display font nothing is set, and these kinds stay with the theme's default font.
  if (const FontRef font = GlyphFonts::display_font(GlyphFonts::BUTTON_WEIGHT))
    for (std::string_view kind : {"Button", "DropDown", "MenuButton", "TabBar", "TabContainer"})
      theme.set_font(kind, "font", font);
  theme.set_font_size("Button", "font_size", text_size(20));
  // These kinds build on "Button" for what they do not set themselves. MenuButton depends on this
  // most: it gets no frames or tones of its own below.
  for (std::string_view kind : {"ButtonPrimary", "ButtonDanger", "ButtonGhost", "ButtonIcon", "DropDown", "MenuButton",
                                "CheckBox", "CheckButton"})
    theme.derive(kind, "Button");

  const Sides content = scaled(14, 7, 14, 7);
  set_frames(theme, "Button", "secondary", content);
  set_tones(theme, "Button", {T::TEXT, T::ACCENT, T::ACCENT, T::ACCENT.lightened(0.2f)});
  set_frames(theme, "ButtonPrimary", "primary", content);
  // The text stays dark in all four tones, as the primary frame does not get the accent color on
  // hover.
  set_tones(theme, "ButtonPrimary", {T::INK, T::INK, T::INK, T::INK});
  theme.set_color("Button", "value_color", T::ACCENT);
  theme.set_color("ButtonPrimary", "value_color", T::INK.with_alpha(0.85f));
  set_frames(theme, "ButtonDanger", "danger", content);
  set_tones(theme, "ButtonDanger", {{1, 0.9f, 0.88f}, WHITE, WHITE, WHITE});
  set_frames(theme, "DropDown", "option", content);
  // No tone for hover_pressed, so that state is left to what the kind derives from "Button".
  set_tones(theme, "DropDown", {T::TEXT, T::ACCENT, T::ACCENT, std::nullopt});
  theme.set_number("DropDown", "arrow_margin", whole(10));

  set_frames(theme, "ButtonGhost", "ghost", {14, 6, 14, 6});
  set_frames(theme, "ButtonIcon", "ghost", {4, 4, 4, 4}, {1.18f, 1.18f, 1.25f});
  // set_tones() is not used here on purpose of the result: hover and pressed stay unset and come
  // from "Button", while the resting text is quieter and brightens to the full text color on
  // focus.
  for (std::string_view kind : {"ButtonGhost", "ButtonIcon"}) {
    theme.set_color(kind, "font_color", T::MUTED.lightened(0.3f));
    theme.set_color(kind, "font_focus_color", T::TEXT);
    theme.set_color(kind, "font_disabled_color", T::MUTED.with_alpha(0.45f));
  }
}

// Lists that open from a button, and menus.
void set_popups(Theme& theme) {
  using T = UITheme;
  const auto radius = static_cast<float>(T::RADIUS_CONTROL);
  const auto panel = T::flat_box(T::SURFACE.lightened(0.03f), T::EDGE.darkened(0.15f), 1, radius);
  // Replaces the usual content sides that flat_box() has put in.
  panel->content = scaled(6);
  panel->shadow_color = T::SHADOW, panel->shadow_size = 10, panel->shadow_offset = {0, 4};
  theme.set_style("PopupPanel", "panel", panel);
  theme.set_style("PopupPanel", "separator", line(false));

  // Half is taken after rounding, so the space above and below is exactly half of that at the
  // sides: 10 gives 5.
  const Sides around{whole(10), whole(10) / 2, whole(10), whole(10) / 2};  // of an entry's text
  const auto hovered = T::flat_box(T::ACCENT.with_alpha(0.16f), T::ACCENT.with_alpha(0), 0, 6);
  const auto resting = T::flat_box(CLEAR, CLEAR, 0, 6);
  // Both boxes get the same content sides, so an entry's text does not shift when the pointer
  // comes or goes.
  hovered->content = resting->content = around;
  for (std::string_view state : {"normal", "disabled"}) theme.set_style("PopupEntry", state, resting);
  // Focus looks the same as hover, so moving through a list by keys or by pointer gives one
  // picture. PopupEntry is not among the kinds that make() gives the focus outline, so this style
  // is not replaced later.
  for (std::string_view state : {"hover", "pressed", "hover_pressed", "focus"})
    theme.set_style("PopupEntry", state, hovered);
  set_tones(theme, "PopupEntry", {T::TEXT, T::ACCENT, T::ACCENT, T::ACCENT});
  // Must follow set_tones(), which has just set the focus and disabled colors from the normal one.
  theme.set_color("PopupEntry", "font_focus_color", T::ACCENT);
  theme.set_color("PopupEntry", "font_disabled_color", T::MUTED.with_alpha(0.6f));
  theme.set_color("PopupPanel", "font_separator_color", T::MUTED);
}

// ---- Fields and toggles ----

void set_fields(Theme& theme) {
  using T = UITheme;
  const Sides content = scaled(12, 6, 12, 6);
  for (std::string_view kind : {"TextField", "TextArea"}) {
    theme.set_style(kind, "normal", PanelArt::style("field", "steel", "normal", content));
    // Read-only fields use the normal picture at an alpha of 0.6, with the same content sides, so
    // the text keeps its place when a field is locked.
    theme.set_style(kind, "read_only", PanelArt::style("field", "steel", "normal", content, WHITE.with_alpha(0.6f)));
    theme.set_color(kind, "font_color", T::TEXT);
    theme.set_color(kind, "placeholder_color", T::MUTED.with_alpha(0.7f));
    theme.set_color(kind, "read_only_color", T::MUTED.with_alpha(0.8f));
    theme.set_color(kind, "caret_color", T::ACCENT);
    theme.set_color(kind, "selection_color", T::ACCENT.with_alpha(0.35f));
    theme.set_color(kind, "clear_button_color", T::MUTED);
    theme.set_color(kind, "clear_button_pressed_color", T::ACCENT);
  }
}

void set_toggle_icons(Theme& theme) {
  struct Slot {
    std::string_view kind, item, picture;
  };
  // Each row names a kind, its icon item in the theme and the picture for it. CheckBox has a
  // second set of four for its radio form.
  static constexpr Slot SLOTS[] = {
      {"CheckBox", "checked", "check_on"},
      {"CheckBox", "unchecked", "check_off"},
      {"CheckBox", "checked_disabled", "check_on_disabled"},
      {"CheckBox", "unchecked_disabled", "check_off_disabled"},
      {"CheckBox", "radio_checked", "radio_on"},
      {"CheckBox", "radio_unchecked", "radio_off"},
      {"CheckBox", "radio_checked_disabled", "radio_on_disabled"},
      {"CheckBox", "radio_unchecked_disabled", "radio_off_disabled"},
      {"CheckButton", "checked", "toggle_on"},
      {"CheckButton", "unchecked", "toggle_off"},
      {"CheckButton", "checked_disabled", "toggle_on_disabled"},
      {"CheckButton", "unchecked_disabled", "toggle_off_disabled"},
  };
  // A picture that is not there leaves its item unset and does not stop the others.
  for (const Slot& slot : SLOTS)
    if (const TextureRef icon = PanelArt::icon(slot.picture)) theme.set_icon(slot.kind, slot.item, icon);
}

void set_toggles(Theme& theme) {
  using T = UITheme;
  // Two less than other controls: a control radius of 9 gives 7.
  const auto radius = static_cast<float>(T::RADIUS_CONTROL - 2);
  // The resting box is invisible but has to be set, since both kinds derive from "Button" and
  // would otherwise show its frame. One box serves several states of both kinds, so changing it
  // later would change them all.
  const StyleRef rest = T::flat_box(CLEAR, CLEAR, 0, radius);
  const StyleRef hot = T::flat_box(WHITE.with_alpha(0.07f), T::ACCENT.with_alpha(0.35f), 1, radius);
  const StyleRef down = T::flat_box(T::ACCENT.with_alpha(0.1f), T::ACCENT.with_alpha(0.5f), 1, radius);
  for (std::string_view kind : {"CheckBox", "CheckButton"}) {
    theme.set_style(kind, "normal", rest);
    theme.set_style(kind, "disabled", rest);
    theme.set_style(kind, "hover", hot);
    theme.set_style(kind, "hover_pressed", hot);
    theme.set_style(kind, "pressed", down);
    set_tones(theme, kind, {T::TEXT, T::ACCENT, T::TEXT, T::ACCENT});
    // Set after set_tones(), which would put the normal color at 0.4 here.
    theme.set_color(kind, "font_disabled_color", T::MUTED.with_alpha(0.6f));
    theme.set_number(kind, "icon_gap", whole(8));
  }
  set_toggle_icons(theme);
}

void set_tabs(Theme& theme) {
  using T = UITheme;
  const Sides content = scaled(16, 8, 16, 8);
  for (std::string_view kind : {"TabBar", "TabContainer"}) {
    // The selected tab borrows the hover picture of the secondary button, which sets it apart from
    // the ghost frames of the rest.
    theme.set_style(kind, "tab_selected", PanelArt::style("button", "secondary", "hover", content));
    theme.set_style(kind, "tab_unselected", PanelArt::style("button", "ghost", "normal", content));
    theme.set_style(kind, "tab_hovered", PanelArt::style("button", "ghost", "hover", content));
    theme.set_style(kind, "tab_disabled", PanelArt::style("button", "ghost", "disabled", content));
    // Set here for both kinds, because the loop at the end of make() fills the item "focus" and
    // not this one.
    theme.set_style(kind, "tab_focus", T::focus_box());
    theme.set_color(kind, "font_selected_color", T::ACCENT);
    theme.set_color(kind, "font_unselected_color", T::MUTED);
    theme.set_color(kind, "font_hovered_color", T::TEXT);
    theme.set_color(kind, "font_disabled_color", T::MUTED.with_alpha(0.5f));
  }
  const auto page = T::flat_box(T::PANEL, T::PANEL_LIGHT, 1, static_cast<float>(T::RADIUS_PANEL));
  page->radius.left = 0;  // the corner below the first tab
  theme.set_style("TabContainer", "panel", page);
  theme.set_style("TabContainer", "tabbar_background", std::make_shared<EmptyStyle>());
}

// ---- Ranges ----

StyleRef pill(Color fill, float thickness, bool vertical) {
  auto box = std::make_shared<FlatStyle>();
  box->fill = fill;
  // Half the thickness makes the ends round, and rounding up avoids corners that fall short: 8
  // gives 4, 7 gives 4 and not 3.5.
  box->radius = std::ceil(thickness / 2);
  // The content sides give the bar its thickness: 8 becomes 4 on either side across its direction,
  // and nothing along it.
  box->content = vertical ? Sides(thickness / 2, 0) : Sides(0, thickness / 2);
  return box;
}

TextureRef drawn_knob(Color color) {
  // From a lighter center to the plain color at 0.78, then a dark rim at 0.92 that fades to
  // nothing at the edge, so the circle has no hard outline.
  return radial_gradient({{0, color.lightened(0.25f)},
                          {0.78f, color},
                          {0.92f, color.darkened(0.5f).with_alpha(0.9f)},
                          {1, color.with_alpha(0)}},
                         static_cast<int>(whole(20)));
}

void set_ranges(Theme& theme) {
  using T = UITheme;
  const float bar = scaled(8), slider = scaled(6);
  for (const bool vertical : {true, false}) {
    const std::string_view scroll = vertical ? "VScrollBar" : "HScrollBar";
    theme.set_style(scroll, "scroll", pill(WHITE.with_alpha(0.045f), bar, vertical));
    theme.set_style(scroll, "scroll_focus", pill(T::ACCENT.with_alpha(0.12f), bar, vertical));
    theme.set_style(scroll, "grabber", pill(T::MUTED.with_alpha(0.5f), bar, vertical));
    theme.set_style(scroll, "grabber_highlight", pill(T::ACCENT.darkened(0.2f), bar, vertical));
    theme.set_style(scroll, "grabber_pressed", pill(T::ACCENT, bar, vertical));

    const std::string_view kind = vertical ? "VSlider" : "HSlider";
    // Lets both directions share what is set once on "Slider": the knobs below and the focus
    // outline from make().
    theme.derive(kind, "Slider");
    theme.set_style(kind, "slider", pill(T::FIELD.lightened(0.08f), slider, vertical));
    theme.set_style(kind, "grabber_area", pill(T::ACCENT.darkened(0.3f), slider, vertical));
    theme.set_style(kind, "grabber_area_highlight", pill(T::ACCENT, slider, vertical));
  }
  struct Knob {
    std::string_view item, picture;
  };
  for (const Knob& knob :
       {Knob{"grabber", "knob"}, Knob{"grabber_highlight", "knob_hi"}, Knob{"grabber_disabled", "knob_disabled"}}) {
    const TextureRef icon = PanelArt::icon(knob.picture);
    // Without a picture a knob is drawn instead, in the same color for all three states.
    theme.set_icon("Slider", knob.item, icon ? icon : drawn_knob(T::ACCENT.darkened(0.08f)));
  }
  // The bars get no content sides, unlike the panels and buttons.
  theme.set_style("ProgressBar", "background", PanelArt::style("bar", "track", "normal", {}));
  theme.set_style("ProgressBar", "fill", PanelArt::style("bar", "gold", "normal", {}));
  theme.set_color("ProgressBar", "font_color", T::TEXT);
}

// ---- Surfaces ----

void set_surfaces(Theme& theme) {
  using T = UITheme;
  theme.set_style("Panel", "panel", PanelArt::style("panel", "steel", "normal", scaled(12, 6, 12, 6)));
  theme.set_style("TooltipPanel", "panel", PanelArt::style("panel", "gold", "normal", scaled(18, 14, 18, 14)));
  theme.set_color("TooltipLabel", "font_color", T::TEXT);
  // An alpha of 0 keeps the tooltip's text free of a shadow.
  theme.set_color("TooltipLabel", "shadow_color", {0, 0, 0, 0});
  theme.set_font_size("TooltipLabel", "font_size", text_size(15));
  theme.set_style("HSeparator", "separator", line(false));
  theme.set_style("VSeparator", "separator", line(true));
  for (std::string_view kind : {"HSeparator", "VSeparator"}) theme.set_number(kind, "separation", whole(8));
}

}  // namespace

ThemeRef UITheme::make() {
  // Comes first because all the functions below copy colors and radii out of the palette; run
  // later, the theme would hold the values from before.
  apply_tokens();
  // Done before set_buttons() asks GlyphFonts for the display font.
  GlyphFonts::install();
  const auto theme = std::make_shared<Theme>();
  theme->default_font_size = text_size(static_cast<float>(PresentationTokens::num("font.size.base")));
  // Without a family name no default font is set here.
  if (const std::string& family = PresentationTokens::text("font.family"); !family.empty())
    theme->default_font = Font::load(family);
  theme->set_color("Label", "font_color", TEXT);
  theme->set_color("RichText", "default_color", TEXT);
  set_buttons(*theme);
  set_popups(*theme);
  set_fields(*theme);
  set_toggles(*theme);
  set_tabs(*theme);
  set_ranges(*theme);
  set_surfaces(*theme);
  // Each kind gets a box of its own. Button variants such as "ButtonPrimary" are not listed, as
  // they derive from "Button". This runs after the set functions so that its outline replaces a
  // focus style any of them may have set.
  for (std::string_view kind : {"Button", "CheckBox", "CheckButton", "DropDown", "MenuButton", "TextField", "TextArea",
                                "ItemList", "TabBar", "Slider"})
    theme->set_style(kind, "focus", focus_box());
  return theme;
}

}  // namespace qm
