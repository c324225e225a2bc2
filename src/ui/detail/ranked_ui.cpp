/*
 * Draws a player's rank and the panel that shows how a match changed it. The rank arrives as JSON;
 * small readers take the tier and the division from it with defaults, and the tier table gives the
 * name and color. RankEmblem layers a lamp, a shield and a numeral, while change_panel() compares
 * the ranks before and after and sets the emblem beside a bar.
 */
#include "ui/detail/ranked_ui.h"

#include <algorithm>

#include "core/i18n.h"
#include "scene/tween.h"
#include "ui/scenery/lamp.h"
#include "ui/toolkit/progress_ui.h"
#include "ui/toolkit/ui_motion.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

struct Tier {
  std::string_view id, name;
  Color color;
};
// The first entry also supplies the name for an unknown tier, so its place matters.
constexpr Tier TIERS[] = {
    {"bronze", "ranked.tier_bronze", {0.8f, 0.5f, 0.28f}}, {"silver", "ranked.tier_silver", {0.78f, 0.82f, 0.88f}},
    {"gold", "ranked.tier_gold", {1, 0.8f, 0.3f}},         {"platinum", "ranked.tier_platinum", {0.45f, 0.9f, 0.85f}},
    {"diamond", "ranked.tier_diamond", {0.55f, 0.7f, 1}},  {"master", "ranked.tier_master", {0.85f, 0.5f, 1}}};
constexpr std::string_view NUMERALS[] = {"", "I", "II", "III", "IV", "V"}, MASTER = "master";

const Tier* tier_of(std::string_view id) {
  const auto* found =
      std::find_if(std::begin(TIERS), std::end(TIERS), [id](const Tier& tier) { return tier.id == id; });
  return found == std::end(TIERS) ? nullptr : found;
}

// The limits match the six entries of NUMERALS, which rank_name() indexes with the result: a
// division of 7 reads as 5.
int division_in(const Json& rank) { return std::clamp(static_cast<int>(get_int(rank, "division")), 0, 5); }

}  // namespace

// The emblem. Its picture extends beyond the shield, which fills the control.

RankEmblem::RankEmblem(std::string of_tier, int of_division, float width, bool is_lit)
    : tier(std::move(of_tier)), division(of_division), lit(is_lit) {
  constexpr float HEIGHT = 1.12f;
  name = "Emblem";
  pointer = Pointer::ignore;
  set_minimum({width, width * HEIGHT});
}

// One breath takes 2.2 seconds, half of it rising and half falling, and repeats. Each step stores
// the glow and asks for a redraw, as draw() reads it from there.
void RankEmblem::breathe() {
  constexpr double HALF = 1.1;
  if (!UIMotion::enabled()) return;
  const auto glow = [this](float now) { _glow = now, redraw(); };
  tween(*this)
      .each(HALF, 0.0f, 1.0f, glow)
      .curve(Curve::sine_in_out)
      .each(HALF, 1.0f, 0.0f, glow)
      .curve(Curve::sine_in_out)
      .loops();
}

void RankEmblem::draw(Canvas& canvas) {
  constexpr float LEAST_NUMERAL = 48;  // a smaller emblem shows the nib instead
  const float w = size().x;
  // At a width of 100 the picture starts at -70, -40 and measures 240 by 176, so it needs free
  // space around the control.
  const Rect picture{{-0.7f * w, -0.4f * w}, {2.4f * w, 1.76f * w}};
  // The lamp is drawn first and so lies behind the shield.
  if (lit && _glow > 0)
    draw_lamp(canvas, {w / 2, w * 0.53f}, {w * 2.2f, w * 2.2f}, RankedUI::tier_color(tier).with_alpha(0.35f * _glow));
  const bool numbered = division > 0 && tier != MASTER && w >= LEAST_NUMERAL;
  // An unknown tier borrows the bronze shield in its unlit version, even if the emblem is lit.
  const std::string folder = "assets/ui/progress/rank_", shown(tier_of(tier) ? tier : "bronze");
  const bool bright = lit && tier_of(tier);
  canvas.picture(Texture::load(folder + shown + (numbered ? "_n" : "") + (bright ? ".png" : "_off.png")), picture);
  if (numbered)
    canvas.picture(Texture::load(folder + std::to_string(division) + ".png"), picture, {1, 1, 1, lit ? 1 : 0.45f});
}

// Names and colors

Color RankedUI::tier_color(std::string_view tier) {
  const Tier* known = tier_of(tier);
  return known ? known->color : UITheme::MUTED;
}

std::string RankedUI::tier_name(std::string_view tier) {
  const Tier* known = tier_of(tier);
  return tr((known ? *known : TIERS[0]).name);
}

std::string RankedUI::tier_in(const Json& rank) { return get_text(rank, "tier", "bronze"); }
// Division 3 of gold adds " III" to the name of the tier; division 0 adds nothing.
std::string RankedUI::rank_name(const Json& rank) {
  const int division = division_in(rank);
  return tier_name(tier_in(rank)) + (division > 0 ? " " + std::string(NUMERALS[division]) : "");
}

std::string RankedUI::progress_text(const Json& rank, int64_t points_per_division) {
  const int64_t points = get_int(rank, "points");
  return tier_in(rank) == MASTER ? tr("ranked.master_points_n", points)
                                 : tr("ranked.points_n_n", points, points_per_division);
}

std::unique_ptr<RankEmblem> RankedUI::emblem(const Json& rank, float width, bool lit) {
  return std::make_unique<RankEmblem>(tier_in(rank), division_in(rank), width, lit);
}

// After a match

std::unique_ptr<Panel> RankedUI::change_panel(const Json& before, const Json& after) {
  const Json& now = get_record(after, "rank");
  // Without an earlier rank the present one stands in for it, so the panel shows neither a
  // difference nor a promotion.
  const Json& was = get_record(before, "rank").empty() ? now : get_record(before, "rank");
  const int64_t per = std::max<int64_t>(1, get_int(after, "pointsPerDivision", 100)), points = get_int(now, "points"),
                index = get_int(now, "index"), old_index = get_int(was, "index", index);
  // Points start again in each division, so every step of the index counts as a full one. From
  // index 4 with 80 points to index 5 with 10, at 100 per division, the gain is 100 + 10 - 80 =
  // 30.
  const int64_t delta = before.empty() ? 0 : (index - old_index) * per + points - get_int(was, "points");
  const Color color = tier_color(tier_in(now));

  auto panel = ProgressUI::card_panel(color);
  panel->name = "RankChange";
  auto& row = panel->add<Row>(64.0f);  // room for the quills
  // Takes no width and keeps the row at least 110 high.
  row.add<Spacer>(Vec2(0, 110));
  RankEmblem& shield = row.adopt(emblem(now, 72));
  shield.fit(Fit::begin, Fit::center);
  auto& column = row.add<Column>(8.0f);
  column.expand();
  column.set_align(Align::center);
  auto& head = column.add<Flow>(10.0f, 4.0f);
  head.adopt(UITheme::title_label(rank_name(now), static_cast<float>(UITheme::SECTION_TITLE_SIZE), color));
  if (delta != 0)
    head.adopt(ProgressUI::chip((delta > 0 ? "+" : "") + std::to_string(delta),
                                delta > 0 ? UITheme::GOOD : UITheme::ENEMY, true))
        .name = "Delta";
  if (index != old_index)
    head.adopt(index > old_index ? ProgressUI::chip(tr("ranked.promoted"), ProgressUI::GOLD, true)
                                 : ProgressUI::chip(tr("ranked.demoted"), UITheme::MUTED))
        .name = "Status";

  const bool master = tier_in(now) == MASTER;
  // The master tier has no next division to fill, so its bar is shown full.
  const int64_t high = master ? 1 : per, value = master ? 1 : points;
  // The bar moves from here to its value: up from empty after a promotion, down from full after a
  // demotion, and otherwise on from the old points.
  const int64_t from = master || index > old_index ? 0 : index < old_index ? per : get_int(was, "points");
  column
      .adopt(ProgressUI::bar(color, static_cast<double>(value), static_cast<double>(high), 16, 0,
                             static_cast<double>(from)))
      .name = "RankBar";
  column.adopt(UITheme::text_label(progress_text(now, per), 17, UITheme::MUTED));
  if (const int64_t streak = get_int(after, "streak"); streak >= 2)
    column.adopt(ProgressUI::chip("▲ " + tr("ranked.streak_n", streak), ProgressUI::GOLD)).fit(Fit::begin, Fit::begin);
  // The small starting scale is set only when the tween that restores it runs too; without motion
  // the shield would stay at 0.3.
  if (UIMotion::enabled() && index != old_index) {
    shield.display().scale = {0.3f, 0.3f};
    tween(shield).wait(0.2).to(0.55, zoom_of(shield), {1, 1}).curve(Curve::back_out);
    shield.breathe();
  }
  return panel;
}

}  // namespace qm
