/*
 * Puts one announcement at a time on a layer that ignores the pointer. announce() either starts a
 * text at once or, while one is showing, stores it as the waiting one. _start() builds a holder
 * with label and band, and a tween whose last step calls _finish(). _finish() drops the holder and
 * starts the waiting text, so the chain runs on by itself until nothing waits. The holder doubles
 * as the sign that something is showing.
 */
#include "ui/hud/match_banner.h"

#include <algorithm>

#include "base/clock.h"
#include "base/text.h"
#include "core/i18n.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/glyph_fonts.h"
#include "ui/toolkit/touch_kit.h"

namespace qm {

namespace {
constexpr Vec2 USUAL_SIZE{1152, 648};  // while the layer has no size yet
constexpr int MIN_FONT = 24;
constexpr float LETTER_WIDTH = 0.55f;  // of the font's size
}  // namespace

MatchBanner::MatchBanner() {
  pointer = Pointer::ignore;
  set_layer(LAYER);
  cover();
}

// An unknown kind falls back to the color of "combat". That entry must stay in KIND_COLORS, or the
// fallback would call itself without end.
Color MatchBanner::color_of(std::string_view kind) {
  for (const KindColor& entry : KIND_COLORS)
    if (entry.kind == kind) return entry.color;
  return color_of("combat");
}

// Compares with the texts of the current language, so the caller must pass the translated text and
// not its key. Other texts count as "combat".
std::string_view MatchBanner::kind_of_window(std::string_view text) {
  if (text == tr("battle.quick_attacks")) return "quick";
  return text == tr("battle.normal_attacks") ? "normal" : "combat";
}

// Estimates the width from the number of characters. 40 characters in a width of 1152 give 1152 *
// 0.9 / (40 * 0.55) = 47.1, so 47 unless the scaled base size is smaller. A width of 0 skips the
// fitting. MIN_FONT wins over the fit, so a long text can still come out too wide; _start() wraps
// it then.
int MatchBanner::font_size_for(std::string_view text, float width) {
  float size = TouchKit::scaled(BASE_FONT);
  if (width > 0 && !text.empty())
    size = std::min(size, width * 0.9f / (static_cast<float>(length(text)) * LETTER_WIDTH));
  return std::max(static_cast<int>(size), MIN_FONT);
}

void MatchBanner::announce(const std::string& text, std::string_view kind, double pace) {
  _pace = pace;
  if (!is_showing()) return _start(text, std::string(kind));
  // A later call replaces the text that waits; it does not queue behind it.
  _next_text = text;
  _next_kind = kind;
  _waiting = true;
  if (Fx::flights_on()) _animation->speed(HURRY_SPEED);
}

void MatchBanner::skip() {
  // Cleared first, because _finish() would otherwise start the waiting announcement.
  _waiting = false;
  if (is_showing()) _finish();
}

void MatchBanner::make_way(const std::vector<Rect>& places) {
  constexpr float QUICKLY = 6;
  const auto covered = [this](const Rect& place) { return _label->global_rect().overlaps(place); };
  // The label must be tested before the search, since the lambda dereferences it.
  if (_label && std::any_of(places.begin(), places.end(), covered)) _animation->speed(QUICKLY);
}

double MatchBanner::remaining(std::string_view kind) const {
  if (!is_showing() || kind != _kind) return 0;
  return std::max(static_cast<double>(_ends_ms - steady_ms()) / 1000, 0.0);
}

void MatchBanner::_start(const std::string& text, const std::string& kind) {
  // Recorded at the start, so a text that was replaced or skipped while waiting does not appear
  // here.
  history.emplace_back(text, kind);
  _kind = kind;
  const bool moves = Fx::flights_on();
  // Planned end for remaining(): at pace 1 about 1380 ms with movement, and 700 ms without, where
  // only the hold counts.
  _ends_ms = steady_ms() + static_cast<int64_t>((moves ? IN_TIME + HOLD + OUT_TIME : HOLD) * _pace * 1000);

  const Vec2 room = size().x > 0 ? size() : USUAL_SIZE;
  const Color accent = color_of(kind);
  // Takes the real width and not `room`: without a size the fitting is skipped, and the wrapping
  // below works with USUAL_SIZE.
  const auto font_size = static_cast<float>(font_size_for(text, size().x));
  Control& holder = add<Control>();
  holder.pointer = Pointer::ignore;
  holder.cover();
  _holder = &holder;
  ColorBox& band = holder.add<ColorBox>(accent.with_alpha(0.55f));
  band.pointer = Pointer::ignore;
  Label& label = holder.add<Label>(text);
  label.pointer = Pointer::ignore;
  _label = &label;
  if (const FontRef font = GlyphFonts::display_font(GlyphFonts::TITLE_WEIGHT)) label.override_font("font", font);
  label.override_font_size("font_size", font_size);
  label.override_color("font_color", accent.lightened(0.15f));
  label.override_color("outline_color", {0.03f, 0.03f, 0.06f});
  label.override_number("outline_size", std::max(std::floor(font_size * 0.18f), 8.0f));
  label.override_color("shadow_color", accent.darkened(0.6f).with_alpha(0.8f));
  label.override_number("shadow_offset_x", 0);
  label.override_number("shadow_offset_y", std::max(std::floor(font_size * 0.06f), 3.0f));

  Vec2 text_size = label.minimum_size();
  if (const float most = room.x * 0.94f; text_size.x > most) {  // a whole sentence, in a tall window
    label.set_wrap(Wrap::words);
    label.set_align(Align::center);
    text_size = {most, label.minimum_height(most)};
  }
  const Vec2 center = room * Vec2{0.5f, 0.44f};
  const Vec2 place = center - text_size / 2;
  label.set_rect({place, text_size});
  // The pivot is the middle, so the label grows around its center and not out of its top left
  // corner.
  label.set_pivot(text_size / 2);
  const Vec2 band_size{std::max(room.x, text_size.x * 1.4f), std::max(text_size.y * 0.06f, 3.0f)};
  band.set_rect({{center.x - band_size.x / 2, place.y + text_size.y}, band_size});
  band.set_pivot(band_size / 2);

  _animation = make_tween(holder);
  Tween& animation = *_animation;
  // Steps joined with with() run together, so the entrance lasts IN_TIME and the exit OUT_TIME, as
  // counted in _ends_ms. The start values must be set before the steps, or the text would flash at
  // its final place.
  if (moves) {
    const double in = IN_TIME * _pace, out = OUT_TIME * _pace;
    label.set_alpha(0);
    label.set_scale({0.6f, 0.6f});
    label.set_position(place - Vec2{room.x * 0.12f, 0});
    band.set_alpha(0);
    band.set_scale({0, 1});
    animation.to(in / 2, alpha_of(label), 1.0f);
    animation.with().to(in, scale_of(label), {1, 1}).curve(Curve::back_out);
    animation.with().to(in, position_of(label), place).curve(Curve::back_out);
    animation.with().to(in, scale_of(band), {1, 1}).curve(Curve::cubic_out);
    animation.with().to(in / 2, alpha_of(band), 1.0f);
    animation.wait(HOLD * _pace);
    animation.to(out, alpha_of(label), 0.0f);
    animation.with().to(out, position_of(label), place + Vec2{room.x * 0.1f, 0}).curve(Curve::quad_in);
    animation.with().to(out, alpha_of(band), 0.0f);
  } else {
    animation.wait(HOLD * _pace);
  }
  animation.call([this] { _finish(); });
}

// Can run inside the holder's own tween, hence free_later(). Clearing _holder makes is_showing()
// false at once, and _waiting is reset before _start() so that the same text is not started again.
void MatchBanner::_finish() {
  _animation->stop();
  _holder->free_later();
  _holder = nullptr;
  if (!_waiting) return;
  _waiting = false;
  _start(_next_text, _next_kind);
}

}  // namespace qm
