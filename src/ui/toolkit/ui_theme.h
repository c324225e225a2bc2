// The one look of every screen: the palette, radii and title sizes, the theme that each screen gives its root when it
// is built, and the makers of buttons, boxes and titles.
//
// The palette starts at the usual values and follows the presentation tokens whenever a theme is made; themes that
// exist already stay as they are.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "scene/theme.h"
#include "scene/widgets.h"

namespace qm {

class UITheme {
 public:
  // Palette
  static inline Color BG{0.045f, 0.04f, 0.095f}, PANEL{0.1f, 0.088f, 0.19f}, PANEL_LIGHT{0.17f, 0.15f, 0.31f};
  static inline Color SURFACE{0.052f, 0.047f, 0.11f}, FIELD{0.03f, 0.03f, 0.06f}, EDGE{0.34f, 0.38f, 0.62f};
  static inline Color ACCENT{0.96f, 0.78f, 0.35f}, HIGHLIGHT{0.32f, 0.95f, 1};
  static inline Color TEXT{0.95f, 0.955f, 1}, MUTED{0.63f, 0.65f, 0.8f}, INK{0.1f, 0.075f, 0.03f};
  static inline Color SHADOW{0, 0, 0.03f, 0.55f};
  static inline Color PLAYER{0.25f, 0.78f, 1}, ENEMY{1, 0.36f, 0.48f}, GOOD{0.45f, 0.95f, 0.62f};
  static inline Color EQUIPMENT{1, 0.64f, 0.24f}, MODULE_CARD{0.38f, 0.85f, 1}, REWARD{1, 0.52f, 0.78f};
  static Color faction_color(std::string_view faction);

  // Sizes
  static inline int RADIUS_CONTROL = 9, RADIUS_PANEL = 12, RADIUS_MODAL = 16;
  static inline int TITLE_SIZE = 64, SCREEN_TITLE_SIZE = 40, SECTION_TITLE_SIZE = 24;

  // The theme
  static void apply_tokens();
  static ThemeRef make();

  // Buttons
  static constexpr std::string_view BUTTON_PRIMARY = "primary", BUTTON_SECONDARY = "secondary",
                                    BUTTON_DANGER = "danger", BUTTON_GHOST = "ghost", BUTTON_ICON = "icon";
  static constexpr std::string_view BUTTON_VARIANTS[] = {BUTTON_PRIMARY, BUTTON_SECONDARY, BUTTON_DANGER, BUTTON_GHOST,
                                                         BUTTON_ICON};
  static constexpr float CLOSE_SIZE = 48;
  static std::string_view button_type(std::string_view variant);  // its kind in the theme; "Button" for the plain one
  static std::unique_ptr<Button> button(std::string text = "", std::string_view variant = BUTTON_SECONDARY,
                                        std::function<void()> pressed = nullptr);
  static void style_button(Button& button, std::string_view variant = BUTTON_SECONDARY);
  static std::unique_ptr<Button> close_button(std::function<void()> pressed = nullptr, std::string tooltip = "");

  // Boxes. A panel box is a frame of metal in a look that goes with the border's color, unless it is see-through or has
  // small corners.
  static StyleRef focus_box();
  static std::shared_ptr<FlatStyle> flat_box(Color fill, Color border, float border_width = 1, float radius = 10);
  static StyleRef panel_box(Color fill, Color border, float border_width = 1, float radius = 10);
  static StyleRef modal_box();
  static std::unique_ptr<Panel> modal_panel(Vec2 minimum_size = {});

  // Texts. `weight`: of the display font; 0 keeps the theme's font.
  static std::unique_ptr<Label> text_label(std::string text, float size, Color color, int weight = 0);

  // Titles, in the accent color and the largest size unless told otherwise
  static std::unique_ptr<Label> title_label(std::string text = "", std::optional<float> size = std::nullopt,
                                            std::optional<Color> color = std::nullopt);
  static void style_title(Label& label, std::optional<float> size = std::nullopt,
                          std::optional<Color> color = std::nullopt);
  static std::unique_ptr<PictureBox> logo_view();
  static void set_bbcode(RichText& label, std::string markup) { label.set_text(std::move(markup)); }
};

}  // namespace qm
