#include "ui/effects/damage_number.h"

#include "core/texts/text_colors.h"
#include "scene/tween.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/glyph_fonts.h"
#include "ui/toolkit/screen.h"
#include "ui/toolkit/touch_hub.h"
#include "ui/toolkit/touch_kit.h"

namespace qm {

DamageNumber& DamageNumber::spawn(Control& host, const Control& anchor, const std::string& text,
                                  std::string_view category, int weight, Vec2 offset, double pace, float sway) {
  const int tier = Fx::damage_tier(weight);
  const float zoom = Screen::portrait_zoom(host.size(), Screen::DESIGN_WIDTH);
  auto& number = host.add<DamageNumber>(text);
  number.pointer = Pointer::ignore;
  number.set_screen_placed(true);
  number.set_layer(Fx::OVER_CHROME_Z + 3);
  number.override_font_size("font_size", TouchKit::scaled_whole(zoom * static_cast<float>(Fx::number_size(weight))));
  number.set_mark(TouchHub::FONT_SCALED, true);  // it is placed by its final size
  if (const FontRef font = GlyphFonts::display_font(GlyphFonts::TITLE_WEIGHT)) number.override_font("font", font);
  number.override_color("font_color", TextColors::color(category));
  number.override_color("outline_color", {0.03f, 0.02f, 0.06f});
  number.override_number("outline_size", static_cast<float>(10 + 3 * tier));
  number.override_color("shadow_color", {0, 0, 0, 0.6f});
  number.override_number("shadow_offset_x", 2);
  number.override_number("shadow_offset_y", 4);

  Vec2 box = number.minimum_size();
  const float widest = TouchKit::scaled(zoom * LINE_WIDTH);
  const bool sentence = box.x > widest;
  if (sentence) {
    number.override_font_size("font_size", TouchKit::scaled(zoom * SENTENCE_FONT));
    number.set_wrap(Wrap::words);
    number.set_align(Align::center);
    box = {widest, number.minimum_height(widest)};
  }
  Vec2 start = Fx::rect_of(anchor).center() + offset - box / 2;
  const Rect window = Fx::rect_of(host).grown(-30);  // texts over the outer lanes would reach past it
  if (window.size.x > box.x) start.x = std::clamp(start.x, window.left(), window.right() - box.x);
  const float top = Fx::rect_of(host).top();  // over the rival's panel there is no room to rise
  start.y = std::max(start.y, top);
  number.set_rect({start, box});

  const bool pops = Fx::motion_on();
  Tween& motion = tween(number);
  if (pops) {
    constexpr double POP = 0.14, UPRIGHT = 0.2, COOL = 0.18, SETTLE = 0.1;
    const float peak = sentence ? 1 : 1.15f + 0.12f * static_cast<float>(tier),
                bright = Fx::is_heavy(weight) ? 2.2f : 1.5f;
    number.display().scale = {0.3f, 0.3f};
    number.display().rotation = -0.18f * sway;
    number.tint = {bright, bright, bright};
    motion.to(POP * pace, zoom_of(number), Vec2(peak, peak)).curve(Curve::back_out);
    motion.with().to(UPRIGHT * pace, turn_of(number), 0.0f).curve(Curve::sine_out);
    motion.with().to(COOL * pace, tint_of(number), Color(1, 1, 1));
    motion.to(SETTLE * pace, zoom_of(number), Vec2(1, 1)).curve(Curve::sine_in_out);
  } else {
    number.display().scale = {0.8f, 0.8f};
    motion.to(0.15 * pace, zoom_of(number), Vec2(1, 1));
  }
  motion.wait(HOLD * pace);
  motion.to(RISE * pace, position_of(number), Vec2(start.x + (pops ? 22 * sway : 0), std::max(start.y - 64, top)))
      .curve(Curve::quad_out);
  motion.with().to(RISE * pace, alpha_of(number), 0.0f).curve(Curve::quad_in);
  motion.call([&number] { number.free_later(); });
  return number;
}

}  // namespace qm
