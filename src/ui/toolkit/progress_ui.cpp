/*
 * Builds small widgets for levels, rewards and timers, handing each to the caller as a
 * `unique_ptr`; the class keeps no state of its own. A reward's JSON is first reduced to one of
 * four colours, and that colour then picks both the chip's tint and its mark. Bars work on shares
 * of their range, not on raw values, and `level_bar` feeds account data through `level_progress`
 * into `bar`. When `UIMotion` is off, bars start at their final value and highlights do nothing.
 */
#include "ui/toolkit/progress_ui.h"

#include <algorithm>

#include "base/clock.h"
#include "base/json.h"
#include "core/i18n.h"
#include "core/player/economy.h"
#include "core/player/progression_data.h"
#include "core/player/reward_texts.h"
#include "scene/tween.h"
#include "ui/toolkit/lit_style.h"
#include "ui/toolkit/panel_art.h"
#include "ui/toolkit/ui_motion.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

std::string_view reward_mark(Color color) {
  // The colour serves as the key, so these comparisons need the very constants that `reward_color`
  // returns; any other colour gets the last mark, that of gold.
  return color == ProgressUI::PACK     ? "▣ "
         : color == ProgressUI::DUST   ? "✦ "
         : color == ProgressUI::PRESET ? "◈ "
                                       : "◆ ";
}

}  // namespace

// Chips

std::unique_ptr<Panel> ProgressUI::chip(std::string text, Color color, bool filled, float font_size) {
  constexpr float PILL = 999;
  constexpr int WEIGHT = 600;
  auto box = UITheme::flat_box(filled ? color : color.with_alpha(0.16f), color.with_alpha(0.75f), 1, PILL);
  box->content = {10, 2};
  auto made = std::make_unique<Panel>(std::move(box));
  made->pointer = Pointer::pass;
  const Color ink = filled ? UITheme::INK : color.lightened(0.25f);
  made->adopt(UITheme::text_label(std::move(text), font_size, ink, WEIGHT)).set_align(Align::center);
  return made;
}

// The order decides for a reward with several keys: a pack wins over a preset, a preset over dust.
// What matches none of them, an empty reward included, counts as gold.
Color ProgressUI::reward_color(const Json& reward) {
  const std::string type = get_text(reward, "type");
  if (find(reward, "pack") || type == "PACK") return PACK;
  if (find(reward, "preset")) return PRESET;
  return find(reward, "dust") || type == "DUST" ? DUST : GOLD;
}

std::unique_ptr<Panel> ProgressUI::reward_chip(const Json& reward, float font_size) {
  const Color color = reward_color(reward);
  auto made = chip(std::string(reward_mark(color)) + reward_text(reward), color, false, font_size);
  made->name = "Reward";
  return made;
}

// Progress

std::unique_ptr<Row> ProgressUI::stars(int level, int total, float font_size) {
  auto row = std::make_unique<Row>(1);
  row->name = "Stars";
  row->pointer = Pointer::ignore;
  for (int i = 0; i < total; ++i) {
    // Stars with an index below `level` are lit: level 2 of 5 gives two lit and three dim. A level
    // above `total` lights them all, and a `total` of 0 gives an empty row.
    auto& star = row->adopt(UITheme::text_label("★", font_size, i < level ? STAR_ON : STAR_OFF));
    star.override_color("outline_color", {0, 0, 0, 0.8f});
    star.override_number("outline_size", font_size < 13 ? 2 : 4);
  }
  return row;
}

std::unique_ptr<ProgressBar> ProgressUI::plain_bar(Color color) {
  auto made = std::make_unique<ProgressBar>();
  auto fill = std::make_shared<LitStyle>(LitStyle::Shape::bar),
       ground = std::make_shared<LitStyle>(LitStyle::Shape::groove);
  fill->fill = color, ground->fill = {1, 1, 1, 0.08f};
  fill->radius = ground->radius = 6;
  made->override_style("fill", std::move(fill));
  made->override_style("background", std::move(ground));
  return made;
}

std::unique_ptr<ProgressBar> ProgressUI::bar(Color color, double value, double high, float height, double low,
                                             double from) {
  auto made = plain_bar(color);
  made->set_minimum({0, height});
  made->fit(Fit::fill, Fit::center);
  // The top lies at least 1 above `low`, so `share` never divides by zero, even where `high` is 0
  // or below `low`.
  const double top = std::max(high, low + 1), start = from < 0 ? low : from;
  // With low 0 and high 200, a value of 50 becomes 0.25. Nothing is clamped here: a value above
  // `high` gives a share above 1.
  const auto share = [=](double at) { return static_cast<float>((at - low) / (top - low)); };
  if (!UIMotion::enabled() || start == value) {
    made->set_value(share(value));
    return made;
  }
  // The start is set at once because the tween waits 0.12 seconds before it moves the bar.
  made->set_value(share(start));
  tween(*made)
      .each(0.7, share(start), share(value), [own = made.get()](float now) { own->set_value(now); })
      .curve(Curve::cubic_out)
      .delay(0.12);
  return made;
}

ProgressUI::LevelProgress ProgressUI::level_progress() {
  constexpr int64_t USUAL_XP = 100;
  // At least 1, as the XP is divided by it in the next line. With 100 per level, 250 XP in total
  // leave 50 towards the next level.
  const int64_t needed = std::max<int64_t>(1, get_int(ProgressionData::config("account"), "xp_per_level", USUAL_XP));
  return {get_int(Economy::collection(), "xp") % needed, needed};
}

std::unique_ptr<ProgressBar> ProgressUI::level_bar(float height, float shown) {
  const LevelProgress progress = level_progress();
  const auto now = static_cast<double>(progress.xp), needed = static_cast<double>(progress.needed);
  // `shown` is a share from 0 to 1. With 100 needed, 0.25 shown and 40 XP now, the bar grows from
  // 25; with 0.8 shown and 5 XP now, a new level has begun and it grows from 0. The extra 1
  // absorbs rounding: 0.6f * 100 lies slightly above 60.
  return bar(XP, now, needed, height, 0, shown * needed < now + 1 ? shown * needed : 0);
}

std::string ProgressUI::time_left(int64_t end_ms, double now) {
  if (now < 0) now = unix_time();
  // `end_ms` is in milliseconds, `now` in seconds. 93784 seconds left are 1 day, 2 hours and 3
  // minutes, of which only days and hours are shown. A time already past counts as 0 and ends up
  // as one minute below.
  const auto left = static_cast<int64_t>(std::max(0.0, static_cast<double>(end_ms) / 1000 - now));
  const int64_t days = left / 86400, hours = left % 86400 / 3600, minutes = left % 3600 / 60;
  if (days > 0) return tr("progress.time_days_hours", days, hours);
  if (hours > 0) return tr("progress.time_hours_minutes", hours, minutes);
  return tr("progress.time_minutes", std::max<int64_t>(1, minutes));
}

// Highlights

void ProgressUI::pulse(Control& control, float strength) {
  if (!UIMotion::enabled()) return;
  // Green rises by less than red and blue not at all, so the control brightens towards a warm
  // tone: strength 0.35 gives 1.35, 1.28 and 1.
  tween(control)
      .to(0.7, tint_of(control), Color(1 + strength, 1 + 0.8f * strength, 1))
      .curve(Curve::sine_in_out)
      .to(0.7, tint_of(control), Color(1, 1, 1))
      .curve(Curve::sine_in_out)
      .loops();
}

std::unique_ptr<Panel> ProgressUI::card_panel(Color accent, bool glow) {
  return std::make_unique<Panel>(
      PanelArt::style("panel", glow ? "gold" : PanelArt::look_for(accent), "normal", {16, 12, 16, 12}));
}

}  // namespace qm
