/*
 * Keeps the state of the moon that is shared by all cards and derives from it the badge and the
 * tip of a card that reads the moon. Its two icons are computed from shapes, not loaded, and are
 * drawn on first use.
 */
#include "ui/cards/moon_mark.h"

#include <cmath>

#include "core/i18n.h"

namespace qm {

namespace {

constexpr int SIDE = 96, SAMPLES = 3;  // samples on each axis of a pixel

// A crescent: inside one disc but outside a slightly smaller one moved to the upper right.
bool in_moon(Vec2 point) {
  const float radius = 0.36f * SIDE;
  return point.length() <= radius && (point - Vec2(0.5f, -0.28f) * radius).length() > 0.86f * radius;
}

// A disc and eight rays with a gap between. At 96 pixels the disc ends at 19.2 and the rays run
// from about 29.8 to 38.4.
bool in_sun(Vec2 point) {
  const float disc = 0.2f * SIDE, distance = point.length();
  if (distance <= disc) return true;
  if (distance < 1.55f * disc || distance > 0.4f * SIDE) return false;
  // The angle to the nearest ray, at most 22.5 degrees either way. Multiplied by the distance it
  // becomes a width, so rays do not widen outwards.
  const float off_ray = std::remainder(point.angle(), PI / 4);
  return std::abs(off_ray) * distance <= 0.045f * SIDE;
}

// Tests nine points in each pixel and uses the share that hits as alpha, which smooths the edge: 5
// hits give 5/9.
TextureRef draw_icon(bool (*covered)(Vec2)) {
  Image image(SIDE, SIDE);
  for (int y = 0; y < SIDE; ++y)
    for (int x = 0; x < SIDE; ++x) {
      int hits = 0;
      for (int i = 0; i < SAMPLES; ++i)
        for (int j = 0; j < SAMPLES; ++j)
          hits += covered(Vec2(x + (i + 0.5f) / SAMPLES, y + (j + 0.5f) / SAMPLES) - Vec2(SIDE, SIDE) / 2);
      image.set_pixel(x, y, {1, 1, 1, static_cast<float>(hits) / (SAMPLES * SAMPLES)});
    }
  return Texture::from_image(std::move(image));
}

}  // namespace

bool MoonMark::set_state(bool in_battle, bool moon_awake, bool is_night) {
  const bool changed = in_battle != active || moon_awake != awake || is_night != night;
  active = in_battle;
  // Awake implies a battle, and night implies awake, so later tests can rely on that order.
  awake = moon_awake && in_battle;
  night = is_night && awake;
  return changed;
}

std::vector<KeywordEffect> MoonMark::looks_for(CardRef card) {
  if (!active || !card->reads_moon) return {};
  KeywordEffect look;
  look.id = ID;
  look.color = !awake ? ASLEEP : night ? LIT : DAY;
  // A sleeping moon has night cleared, so it must be asked for separately to show the moon and not
  // the sun.
  look.icon = icon(night || !awake);
  look.show_badge = true;
  return {look};
}

std::string MoonMark::tip(CardRef card) {
  if (!active || !card->reads_moon) return {};
  const char* state = !awake ? "battle.moon_reads_asleep" : night ? "battle.moon_reads_lit" : "battle.moon_reads_dim";
  return "\n\n[b]" + tr("battle.moon_reads") + "[/b]  " + tr(state);
}

TextureRef MoonMark::icon(bool as_moon) {
  static TextureRef icons[2];
  TextureRef& icon = icons[as_moon];
  if (!icon) icon = draw_icon(as_moon ? in_moon : in_sun);
  return icon;
}

}  // namespace qm
