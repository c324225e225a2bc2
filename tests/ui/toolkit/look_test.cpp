// Theme, frames, fonts and emblems: what every screen looks like.
#include <set>

#include "base/json.h"
#include "core/i18n.h"
#include "core/presentation/presentation_tokens.h"
#include "core/texts/text_colors.h"
#include "support/fixture.h"
#include "ui/toolkit/cosmetic_shapes.h"
#include "ui/toolkit/display_name.h"
#include "ui/toolkit/frame_style.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/glyph_fonts.h"
#include "ui/toolkit/panel_art.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {
namespace {

class LookTest : public Fixture {};

TEST_F(LookTest, LooksFollowTheHue) {
  // The hue is cut into sixths. In each, one channel is full, one is zero and `x` rises or falls
  // between them: 20.1 degrees give h = 0.335 and the colour (1, 0.335, 0), while 120 gives pure
  // green.
  const auto hue = [](float degrees) {  // full color
    const float h = degrees / 60, x = 1 - std::abs(std::fmod(h, 2.0f) - 1);
    return h < 1   ? Color(1, x, 0)
           : h < 2 ? Color(x, 1, 0)
           : h < 3 ? Color(0, 1, x)
           : h < 4 ? Color(0, x, 1)
           : h < 5 ? Color(x, 0, 1)
                   : Color(1, 0, x);
  };
  // Red reaches round zero, from about 340 to 20 degrees, and both of its borders are tried from
  // either side. The other looks have one sample each.
  const std::pair<float, std::string_view> CASES[] = {{0, "red"},    {19.9f, "red"},     {20.1f, "orange"},
                                                      {50, "gold"},  {120, "green"},     {184, "cyan"},
                                                      {230, "blue"}, {339.8f, "purple"}, {340.2f, "red"}};
  for (const auto& [degrees, look] : CASES) EXPECT_EQ(PanelArt::look_for(hue(degrees)), look) << degrees;
  // Too pale a colour counts as steel although its hue is red, and so does black, which has no
  // hue.
  EXPECT_EQ(PanelArt::look_for({1, 0.8f, 0.8f}), "steel");
  EXPECT_EQ(PanelArt::look_for({0, 0, 0}), "steel");
  EXPECT_EQ(PanelArt::look_for(UITheme::ACCENT), "gold");
}

TEST_F(LookTest, FramesAreSharedAndGrowForFingers) {
  const StyleRef plain = PanelArt::style("panel", "gold");
  // Asking twice with the same values gives the same frame. Another content margin or tint must
  // give a different one, or two users would change each other's look.
  EXPECT_EQ(plain, PanelArt::style("panel", "gold"));
  EXPECT_NE(plain, PanelArt::style("panel", "gold", "normal", {1, 2, 3, 4}));
  EXPECT_NE(plain, PanelArt::style("panel", "gold", "normal", PanelArt::USUAL_CONTENT, {1.18f, 1.15f, 1.1f}));
  EXPECT_EQ(dynamic_cast<FrameStyle&>(*plain).border, Sides(28));
  // Styles asked for from here on are for fingers: the border grows from 28 to 42 and the frame
  // reaches 12 further.
  force_touch_device(true);
  const auto& touched = dynamic_cast<FrameStyle&>(*PanelArt::style("panel", "gold"));
  EXPECT_EQ(touched.border, Sides(42));
  EXPECT_EQ(touched.reach, Sides(12));
}

TEST_F(LookTest, MissingPicturesGiveAPlainBox) {
  // The data is now looked for in the user's folder, where the pictures are not.
  set_data_roots({user_path()});
  const StyleRef box = PanelArt::style("button", "ghost", "hover", {1, 2, 3, 4});
  // The cast to a reference throws if the style is of another type, so it checks the type as well.
  // The flat box keeps the content margins that were asked for.
  EXPECT_EQ(dynamic_cast<FlatStyle&>(*box).border, Sides(2));
  EXPECT_EQ(box->content, Sides(1, 2, 3, 4));
  // The board frame and icons have nothing to stand in for them: callers get null and must be
  // ready for it.
  EXPECT_EQ(PanelArt::board_frame(), nullptr);
  EXPECT_EQ(PanelArt::icon("knob"), nullptr);
}

TEST_F(LookTest, ABackdropIsDressedOnce) {
  // Two boxes are needed, because one that was dressed without shaders already has its painting
  // and would not show the full dressing.
  ColorBox background, calm;
  PanelArt::dress_backdrop(nullptr);
  PanelArt::dress_backdrop(&calm);
  EXPECT_EQ(calm.children().size(), 1u) << "without shaders only the painting";
  Material::allow_without_display(true);
  Fx::force_shaders = 1;
  PanelArt::dress_backdrop(&background);
  // The second call must add nothing, or the painting and the stripes would lie there twice.
  PanelArt::dress_backdrop(&background);
  ASSERT_EQ(background.children().size(), 2u);
  const Control& stripes = *background.children()[1]->as_control();
  // The size is set after the dressing, so the stripes have to follow their background and not
  // keep the size they began with.
  background.set_size({640, 480});
  EXPECT_EQ(std::get<Vec2>(*stripes.material->get("rect_size")), Vec2(640, 480));
}

TEST_F(LookTest, TokensChangeTheNextTheme) {
  // Made before the tokens change, it must keep its old accent: a theme takes its values when it
  // is made.
  const ThemeRef before = UITheme::make();
  PresentationTokens::use({{"format", PresentationTokens::FORMAT},
                           {"version", 1},
                           {"base", {{"color.accent", "#102030"}, {"radius.control", 9.7}, {"font.size.base", 18}}}});
  const ThemeRef after = UITheme::make();
  const Color accent = Color::hex("102030");
  EXPECT_EQ(after->color("Button", "font_hover_color"), accent);
  EXPECT_EQ(after->color("TextField", "caret_color"), accent);
  EXPECT_EQ(UITheme::title_label()->theme_color("font_color"), accent);
  EXPECT_NE(before->color("Button", "font_hover_color"), accent);
  // The radius is cut to a whole number, not rounded: 9.7 becomes 9. The focus ring lies 2 further
  // out, hence 11.
  EXPECT_EQ(UITheme::RADIUS_CONTROL, 9);
  EXPECT_EQ(dynamic_cast<FlatStyle&>(*after->style("Button", "focus")).radius, Sides(11));
  EXPECT_EQ(after->default_font_size, 18);
}

TEST_F(LookTest, ButtonsOfEachVariant) {
  for (const bool touch : {false, true}) {
    // Has to come before the theme and the buttons are made, as their sizes depend on it: 20
    // becomes 26 and 16 becomes 21.
    force_touch_device(touch);
    Control root;
    root.set_theme(UITheme::make());
    auto& plain = root.adopt(UITheme::button("Ready"));
    auto& primary = root.adopt(UITheme::button("Ready", UITheme::BUTTON_PRIMARY));
    EXPECT_EQ(plain.theme_font_size(), touch ? 26 : 20);
    EXPECT_EQ(primary.theme_font_size(), touch ? 21 : 16);
    EXPECT_EQ(primary.theme_color("font_color"), UITheme::INK);
    EXPECT_EQ(primary.theme_font(), GlyphFonts::display_font(700));
    // An unknown variant gives the look of a plain button. The button was primary before, so this
    // also shows that the old look is taken off.
    UITheme::style_button(primary, "no such variant");
    EXPECT_EQ(primary.theme_style("hover"), plain.theme_style("hover"));
  }
  EXPECT_EQ(UITheme::button_type("secondary"), "Button");
  // Touch is still on from the last round of the loop.
  EXPECT_EQ(UITheme::close_button()->custom_minimum(), Vec2(48, 48));
}

TEST_F(LookTest, PanelBoxesAreMetalOnlyWhenSolid) {
  const Color solid{0.1f, 0.1f, 0.2f};
  // A cast of a pointer gives null for another type, so this asks without throwing.
  const auto metal = [](const StyleRef& style) { return dynamic_cast<FrameStyle*>(style.get()) != nullptr; };
  // Metal needs a solid fill, a solid edge, an edge width of 1 and a radius of 9. Each line below
  // takes away one of the four and gets a flat box.
  EXPECT_TRUE(metal(UITheme::panel_box(solid, UITheme::ACCENT, 1, 9)));
  EXPECT_FALSE(metal(UITheme::panel_box(solid, UITheme::ACCENT, 1, 8)));
  EXPECT_FALSE(metal(UITheme::panel_box(solid, UITheme::ACCENT, 0, 9)));
  EXPECT_FALSE(metal(UITheme::panel_box(solid.with_alpha(0.5f), UITheme::ACCENT, 1, 9)));
  EXPECT_FALSE(metal(UITheme::panel_box(solid, UITheme::ACCENT.with_alpha(0.5f), 1, 9)));
}

TEST_F(LookTest, TitlesKeepTheirProportions) {
  struct Case {
    float size, outline, x, y;
  };
  // The outline and the shadow grow with the letters: at 12 they are 2 and 1 by 2, at 64 they are
  // 12 and 3 by 4.
  for (const Case& each : {Case{12, 2, 1, 2}, Case{64, 12, 3, 4}}) {
    const auto title = UITheme::title_label("Ysolde", each.size);
    EXPECT_EQ(title->theme_number("outline_size"), each.outline);
    EXPECT_EQ(Vec2(title->theme_number("shadow_offset_x"), title->theme_number("shadow_offset_y")),
              Vec2(each.x, each.y));
  }
  for (const Case& each : {Case{10, 2, 1, 2}, Case{72, 12, 4, 5}}) {
    const auto title = DisplayName::make("Ysolde", each.size);
    EXPECT_EQ(title->theme_number("outline_size"), each.outline);
    EXPECT_EQ(Vec2(title->theme_number("shadow_offset_x"), title->theme_number("shadow_offset_y")),
              Vec2(each.x, each.y));
  }
  // The arguments are the name, the width it may take and the largest size. Ten letters get 64 in
  // a width of 400 but stay at 30 in 100, where a quarter of the width would ask for 16.
  EXPECT_EQ(DisplayName::fit_size("abcdefghij", 400, 110), 64);
  EXPECT_EQ(DisplayName::fit_size("abcdefghij", 100, 110), 30);
  // An empty name has no width to measure and must still give a usable size, cut to a whole
  // number.
  EXPECT_EQ(DisplayName::fit_size("", 55.5f, 110), 55);
  // The least size of 30 wins even over a largest size of 24.
  EXPECT_EQ(DisplayName::fit_size("a", 900, 24), 30);
}

TEST_F(LookTest, EverySignOfTheTextsHasAGlyph) {
  const FontRef font = GlyphFonts::display_font();
  ASSERT_TRUE(font);
  EXPECT_EQ(font, GlyphFonts::display_font(700));
  EXPECT_NE(font, GlyphFonts::display_font(800));
  // A set, so that a sign is looked up once however often the texts use it.
  std::set<char32_t> signs;
  const auto add = [&signs](std::string_view text) {
    for (char32_t sign : code_points(text)) signs.insert(sign);
  };
  for (const char* file : {"i18n/en.json", "i18n/es.json"}) add(read_file(data_path(file)));
  for (const TextColors::Category& category : TextColors::CATEGORIES) add(category.symbol);
  add("★▣✦◈◆√⏱⚙←→");
  // A sign may come from any of these fonts: the fallbacks of the default font or the display font
  // itself.
  std::vector<FontRef> all = Font::default_font()->fallbacks();
  all.push_back(font);
  std::string missing;
  // Spaces and control signs such as line ends need no glyph. What is missing is collected, so a
  // failure names the signs.
  for (char32_t sign : signs)
    if (sign > ' ' && std::none_of(all.begin(), all.end(), [&](const FontRef& one) { return one->has_glyph(sign); }))
      append_utf8(missing, sign);
  EXPECT_EQ(missing, "");
}

TEST_F(LookTest, FontsOfCardFacesGetTheSymbols) {
  const FontRef file = Font::load(std::string(GlyphFonts::DISPLAY_PATH)), made = Font::variation(file, 600),
                own = Font::variation(file, 650);
  // This font already has a fallback and must keep just that one. Of the four in the list `made`
  // alone is patched: the file itself and null are not counted.
  own->set_fallbacks({file});
  EXPECT_EQ(GlyphFonts::patch_lab_fonts({file, made, own, nullptr}), 1);
  EXPECT_FALSE(made->fallbacks().empty());
  EXPECT_EQ(own->fallbacks().size(), 1u);
}

TEST_F(LookTest, EmblemsHaveTheirShapes) {
  const Polygon& star = CosmeticShapes::unit_polygon("star");
  const auto near = [](Vec2 a, Vec2 b) { return (a - b).length() < 0.002f; };
  // The star begins at its top, as y points down, and goes on in steps of 36 degrees. Outer points
  // lie at a distance of 1, inner ones at about 0.42.
  EXPECT_TRUE(near(star[0], {0, -1}) && near(star[1], {0.247f, -0.340f}) && near(star[2], {0.951f, -0.309f}));
  const Polygon& leaf = CosmeticShapes::unit_polygon("leaf");
  ASSERT_EQ(leaf.size(), 26u);
  // The leaf is closed by repeating its first point at the end. Its tips, points 0 and 12, lie
  // opposite each other at a distance of 1 from the middle.
  EXPECT_TRUE(near(leaf[0], {0.565f, -0.825f}) && near(leaf[25], leaf[0]) && near(leaf[12], {-0.565f, 0.825f}));
  const Polygon& moon = CosmeticShapes::unit_polygon("moon");
  ASSERT_EQ(moon.size(), 50u);
  // Each arc has 25 points, so the first ends at 24 and the second begins at 25. A gap between
  // them would cut a corner off the moon.
  EXPECT_LT((moon[24] - moon[25]).length(), 0.01f) << "its two arcs meet";
  EXPECT_TRUE(CosmeticShapes::unit_polygon("ring").empty());
  for (std::string_view glyph : CosmeticShapes::GLYPHS) {
    Canvas canvas;
    CosmeticShapes::draw(canvas, glyph, {20, 20}, 10, {1, 1, 1});
    EXPECT_FALSE(canvas.empty()) << glyph;
  }
  Canvas canvas;
  // An unknown name draws nothing and does not fail.
  CosmeticShapes::draw(canvas, "nothing", {20, 20}, 10, {1, 1, 1});
  EXPECT_TRUE(canvas.empty());
}

}  // namespace
}  // namespace qm
