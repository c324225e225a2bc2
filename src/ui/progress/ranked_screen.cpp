#include "ui/progress/ranked_screen.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "cardkit/livery.h"
#include "core/i18n.h"
#include "core/player/economy.h"
#include "net/protocol.h"
#include "ui/cards/avatar_view.h"
#include "ui/cards/rail.h"
#include "ui/cards/shelf_cell.h"
#include "ui/detail/ranked_ui.h"
#include "ui/menu/menu_hooks.h"
#include "ui/progress/lip_studs.h"
#include "ui/scenery/lamp.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/progress_ui.h"
#include "ui/toolkit/screen_header.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_motion.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

const Json& ranked() { return Economy::ranked; }
bool is_unlocked() {
  const Json* unlocked = find(ranked(), "unlocked");
  return unlocked && *unlocked == true;
}
int64_t divisions() { return std::max<int64_t>(1, get_int(ranked(), "divisions", 4)); }

// One stud for each division, in the metal of its tier as far as the player has come.
std::vector<LipStud> ladder() {
  const Json& tiers = get_list(ranked(), "tiers");
  const int64_t last = (static_cast<int64_t>(tiers.size()) - 1) * divisions(),
                now = get_int(get_record(ranked(), "rank"), "index");
  std::vector<LipStud> studs;
  for (int64_t i = 0; i <= last; ++i)
    studs.push_back({RankedUI::tier_color(tiers[i / divisions()].get<std::string>()),
                     i == now               ? LipStud::PRESENT
                     : i % divisions() == 0 ? LipStud::LARGE
                                            : LipStud::SMALL,
                     i > now});
  return studs;
}

// The place where the emblem stands: rays around it, in the light of its tier, and a rail below.
class EmblemStand : public Margin {
 public:
  EmblemStand(float width, Color light)
      : Margin(Sides(width * 0.78f, width * 0.3f, width * 0.78f, 34)), _light(light) {}
  void draw(Canvas& canvas) override {
    constexpr int RAYS = 72;
    const Vec2 middle(size().x / 2, size().y * 0.52f);
    const float reach = std::min(size().x, size().y * 1.6f) / 2;
    draw_lamp(canvas, middle, {reach * 2.3f, size().y * 1.15f}, _light.with_alpha(0.34f));
    for (int i = 0; i < RAYS; ++i) {
      const float angle = 6.2831853f * static_cast<float>(i) / RAYS;
      const Vec2 way(std::cos(angle), std::sin(angle));
      const float room = std::min(reach, (size().y / 2 - 14) / std::max(std::abs(way.y), 0.01f));
      canvas.triangles({{middle + way * 40, {}, _light.with_alpha(0.2f)},
                        {middle + way * room + Vec2(-way.y, way.x), {}, _light.with_alpha(0)},
                        {middle + way * room - Vec2(-way.y, way.x), {}, _light.with_alpha(0)}},
                       nullptr, Blend::add);
    }
    const float y = size().y - 22;
    const Color gold = Livery::GOLD, gone = gold.with_alpha(0);
    for (const float side : {0.0f, 1.0f})
      canvas.polygon({{middle.x, y}, {side * size().x, y}, {side * size().x, y + 3}, {middle.x, y + 3}},
                     {gold, gone, gone, gold});
  }

 private:
  const Color _light;
};

}  // namespace

RankedScreen::RankedScreen() : RoadScreen("ranked.title", PORTRAIT_WIDTH, return_scene) {
  name = "RankedScreen";
  const float side = page_side();
  auto& column = body->add<Margin>(Sides(side, 16, side, 28)).add<Column>(16.0f);
  add_status(column);
  _seasons = &column.add<Column>(10.0f);
  _hero = &column.add<Column>(0.0f);
  _rewards = &column.add<Column>(12.0f);
  _board = &column.add<Column>(8.0f);
  _render();
  apply_layout(size());
}

void RankedScreen::fit_body(Vec2 room) {
  constexpr float SIDE_BY_SIDE = 1280;  // the least width for the rank and what follows from it in one row
  const bool narrow = is_tall() || room.x < SIDE_BY_SIDE;
  if (std::exchange(_narrow, narrow) == narrow) return;
  once_at_end_of_step("ranks", [this] {
    _render();
    if (!_board->children().empty()) _show_leaderboard();
  });
}

void RankedScreen::entered() {
  invite_guests(SCENE);
  if (Economy::signed_member()) start(_load());
}

Task<> RankedScreen::_load() {
  tell(tr("collection.loading"));
  co_await Economy::refresh_ranked();
  if (!get_list(ranked(), "seasonRewards").empty()) co_await Economy::refresh();  // they are in the purse
  tell("");
  _render();
  _show_seasons();
  co_await Economy::refresh_leaderboard();
  _show_leaderboard();
}

void RankedScreen::play() {
  if (!is_unlocked()) return;
  MenuHooks::play_online(*this, Protocol::MODE_RANKED);
}

void RankedScreen::_render() {
  _hero->clear();
  _rewards->clear();
  if (!ranked().empty()) {
    _add_hero();
    _add_rewards();
    _add_badges();
  }
  header->refresh();
  if (ranked().empty()) return;
  if (std::exchange(_has_entered, true)) return;
  UIMotion::enter(*_hero, 0, 22);
  UIMotion::enter(*_rewards, 0.12, 22);
}

// The player's rank

void RankedScreen::_add_hero() {
  const bool unlocked = is_unlocked();
  const Json& rank = get_record(ranked(), "rank");
  Panel& panel = _hero->adopt(ProgressUI::card_panel(RankedUI::tier_color(RankedUI::tier_in(rank))));
  panel.name = "Hero";
  panel.on_draw.connect([&panel](Canvas& canvas) { draw_lip_studs(canvas, panel.size().x, ladder()); });
  auto& parts = panel.add<Margin>(Sides(0, 12, 0, 0)).add<Box>(_narrow, 30.0f);  // below the studs
  auto& standing = parts.add<Box>(TouchKit::is_upright_phone(), 0.0f);
  standing.expand().set_stretch(2.9f);
  const float width = _narrow ? 130 : 215;
  auto& stand =
      standing.add<EmblemStand>(width, unlocked ? RankedUI::tier_color(RankedUI::tier_in(rank)) : UITheme::MUTED);
  RankEmblem& emblem = stand.adopt(RankedUI::emblem(rank, width, unlocked));
  emblem.fit(Fit::center, Fit::center);
  if (unlocked) emblem.breathe();
  auto& lines = standing.add<Column>(12.0f);
  lines.expand();
  lines.set_align(Align::center);
  _add_standing(lines);

  auto& start = parts.add<Column>(12.0f);
  start.expand();
  start.set_align(Align::center);
  Button& button = start.adopt(UITheme::button(tr("ranked.play"), UITheme::BUTTON_PRIMARY, [this] { play(); }));
  button.name = "Play";
  button.set_minimum({300, 92});
  button.override_font_size("font_size", 30);
  button.set_disabled(!unlocked);
  if (unlocked) ProgressUI::pulse(button, 0.16f);
  header->claim_for_foot(start);
  Label& note = start.adopt(UITheme::text_label(tr("ranked.play_note"), 17, UITheme::MUTED));
  note.set_wrap(Wrap::words);
  note.set_align(Align::center);
  at_end_of_step([this, play = Ref<Control>(button)] {
    if (play && FocusKit::can_focus(*play) && !FocusKit::open_modal()) FocusKit::grab(play.get());
  });
}

void RankedScreen::_add_standing(Column& in) {
  const Json &rank = get_record(ranked(), "rank"), &best = get_record(ranked(), "best");
  const Color color = RankedUI::tier_color(RankedUI::tier_in(rank));
  const bool unlocked = is_unlocked();
  auto& season = in.add<Flow>(10.0f, 6.0f);
  season.adopt(ProgressUI::chip(tr("ranked.season_n", get_int(ranked(), "season", 1)), UITheme::ACCENT, false, 16));
  season.adopt(ProgressUI::chip("⏱ " + tr("ranked.ends_in_s", ProgressUI::time_left(get_int(ranked(), "endsAt"))),
                                UITheme::MUTED, false, 16));
  in.adopt(UITheme::title_label(RankedUI::rank_name(rank), _narrow ? 52 : 70, unlocked ? color : UITheme::MUTED));
  if (!unlocked) {
    const int64_t needed = get_int(ranked(), "unlockLevel", 5);
    Label& text =
        in.adopt(UITheme::text_label(tr("ranked.unlocks_at_level_n_n", needed, Economy::level()), 19, UITheme::TEXT));
    text.set_wrap(Wrap::words);
    in.adopt(ProgressUI::bar(ProgressUI::XP, static_cast<double>(std::min<int64_t>(Economy::level(), needed)),
                             static_cast<double>(needed), 20));
    return;
  }
  const bool master = RankedUI::tier_in(rank) == "master";
  const int64_t per = get_int(ranked(), "pointsPerDivision", 100);
  in.adopt(ProgressUI::bar(color, master ? 1 : static_cast<double>(get_int(rank, "points")),
                           master ? 1 : static_cast<double>(per), 22));
  in.adopt(UITheme::text_label(RankedUI::progress_text(rank, per), 19, UITheme::TEXT, 700));
  auto& record = in.add<Flow>(10.0f, 6.0f);
  record.adopt(ProgressUI::chip(tr("ranked.record_n_n", get_int(ranked(), "wins"), get_int(ranked(), "losses")),
                                UITheme::PLAYER, false, 16));
  if (const int64_t streak = get_int(ranked(), "streak"); streak >= 2) {
    Panel& chip = record.adopt(ProgressUI::chip("▲ " + tr("ranked.streak_n", streak), ProgressUI::GOLD, true, 16));
    chip.name = "Streak";
    ProgressUI::pulse(chip, 0.2f);
  }
  if (get_int(best, "index") > get_int(rank, "index"))
    record.adopt(ProgressUI::chip("★ " + tr("ranked.best_s", RankedUI::rank_name(best)),
                                  RankedUI::tier_color(RankedUI::tier_in(best)), false, 16));
}

// What the season brings

void RankedScreen::_add_rewards() {
  auto& head = _rewards->add<Flow>(14.0f, 2.0f);
  head.adopt(UITheme::title_label(tr("ranked.season_rewards"), static_cast<float>(UITheme::SECTION_TITLE_SIZE)));
  head.adopt(UITheme::text_label(tr("ranked.season_rewards_hint"), 17, UITheme::MUTED)).fit(Fit::begin, Fit::center);
  auto& tiers = _rewards->add<Grid>(TouchKit::is_upright_phone() ? 2 : _narrow ? 3 : 6, 10.0f, 10.0f);
  tiers.name = "Tiers";
  int64_t begins = 0;
  for (const Json& tier : get_list(ranked(), "tiers")) {
    const bool reached = is_unlocked() && get_int(get_record(ranked(), "best"), "index") >= begins;
    _add_tier(tiers, tier.get<std::string>(), reached);
    begins += divisions();
  }
}

void RankedScreen::_add_tier(Grid& in, const std::string& tier, bool reached) {
  constexpr float WIDTH = 162, AHEAD = 0.72f, TOP = 34;
  const float emblem = _narrow ? 66 : 88;
  const bool best = get_text(get_record(ranked(), "best"), "tier") == tier;
  const Color color = RankedUI::tier_color(tier);
  auto card = ProgressUI::card_panel(color);
  if (!best) {
    auto bare = UITheme::flat_box({0, 0, 0, 0}, {0, 0, 0, 0}, 0);
    bare->content = card->theme_style("panel")->content;  // so that all stand on one rail
    card->override_style("panel", bare);
  }
  card->on_draw.connect([own = card.get(), y = TOP + emblem * 1.12f + 14](Canvas& canvas) {
    draw_rail(canvas, {-5, y}, own->size().x + 10);
  });
  card->name = "Tier_" + tier;
  card->set_minimum({WIDTH, 0});
  card->expand(true, false);
  if (!reached && !best) card->set_alpha(AHEAD);
  auto& column = card->add<Column>(8.0f);
  column.add<Spacer>(Vec2(0, TOP - 8));
  column.adopt(RankedUI::emblem({{"tier", tier}}, emblem, reached)).fit(Fit::center, Fit::begin);
  column.add<Spacer>(Vec2(0, 8));
  column.adopt(UITheme::text_label(RankedUI::tier_name(tier), 20, reached ? color : UITheme::MUTED, 800))
      .set_align(Align::center);
  if (best) column.adopt(ProgressUI::chip("★ " + tr("ranked.your_best"), color, true, 14)).fit(Fit::center, Fit::begin);
  auto& rewards = column.add<Flow>(6.0f, 6.0f);
  rewards.set_align(Align::center);
  for (const Json& reward : get_list(get_record(ranked(), "rewards"), tier))
    rewards.adopt(ProgressUI::reward_chip(reward, 14));
  in.adopt(std::move(card));
}

void RankedScreen::_add_badges() {
  constexpr std::string_view PREFIX = "badge:ranked_s";
  const Json& badges = get_list(ranked(), "badges");
  if (badges.empty()) return;
  auto& row = _rewards->add<Flow>(10.0f, 6.0f);
  row.name = "Badges";
  row.adopt(UITheme::text_label(tr("ranked.badges"), 18, UITheme::ACCENT, 700));
  for (const Json& badge : badges) {
    const std::string text = badge.get<std::string>().substr(std::min(PREFIX.size(), badge.get<std::string>().size()));
    const size_t cut = std::min(text.find('_'), text.size());
    const std::string tier = cut < text.size() ? text.substr(cut + 1) : "";
    row.adopt(ProgressUI::chip(
        "◈ " + tr("ranked.badge_s_n", RankedUI::tier_name(tier), std::atoi(text.substr(0, cut).c_str())),
        RankedUI::tier_color(tier)));
  }
}

void RankedScreen::_show_seasons() {
  _seasons->clear();
  for (const Json& entry : get_list(ranked(), "seasonRewards")) {
    const std::string tier = RankedUI::tier_in(entry);
    const Json& granted = get_record(entry, "granted");
    Panel& banner = _seasons->adopt(ProgressUI::card_panel(RankedUI::tier_color(tier)));
    banner.name = "SeasonEnded";
    auto& row = banner.add<Row>(56.0f);
    row.add<Spacer>(Vec2(0, 96));
    RankEmblem& emblem = row.adopt(RankedUI::emblem({{"tier", tier}}, 64));
    emblem.fit(Fit::begin, Fit::center);
    emblem.breathe();
    auto& column = row.add<Column>(10.0f);
    column.expand();
    column.set_align(Align::center);
    Label& title = column.adopt(
        UITheme::title_label(tr("ranked.season_ended_n_s", get_int(entry, "season"), RankedUI::tier_name(tier)), 23));
    title.set_wrap(Wrap::words);
    auto& chips = column.add<Flow>(8.0f, 6.0f);
    for (const char* kind : {"gold", "dust"})
      if (const int64_t amount = get_int(granted, kind); amount > 0)
        chips.adopt(ProgressUI::reward_chip({{kind, amount}}));
    for (const auto& pack : get_record(granted, "packs").items())
      for (int64_t i = 0; i < pack.value().get<int64_t>(); ++i)
        chips.adopt(ProgressUI::reward_chip({{"pack", pack.key()}}));
  }
}

// The best players

void RankedScreen::_show_leaderboard() {
  constexpr Color MEDALS[] = {ProgressUI::GOLD, {0.8f, 0.84f, 0.9f}, {0.8f, 0.5f, 0.28f}};
  _board->clear();
  _board->adopt(UITheme::title_label(tr("ranked.leaderboard"), static_cast<float>(UITheme::SECTION_TITLE_SIZE)));
  const Json& players = get_list(Economy::leaderboard, "players");
  if (players.empty()) _board->adopt(UITheme::text_label(tr("ranked.leaderboard_empty"), 19, UITheme::MUTED));
  for (size_t i = 0; i < std::min(players.size(), BOARD_ROWS); ++i) {
    const Json& player = players[i];
    const Json& rank = get_record(player, "rank");
    const int64_t place = get_int(player, "place", static_cast<int64_t>(i) + 1);
    const bool medal = place >= 1 && place <= 3;
    Panel& panel = _board->adopt(ProgressUI::card_panel(medal ? MEDALS[place - 1] : UITheme::EDGE, place == 1));
    panel.name = "Player_" + std::to_string(place);
    auto& row = panel.add<Row>(16.0f);
    const auto add_text = [](Box& to, std::string text, Color color, float width) {
      Label& label = to.adopt(UITheme::text_label(std::move(text), 19, color, 700));
      label.fit(Fit::fill, Fit::center).set_minimum({width, 0});
      return &label;
    };
    add_text(row, "#" + std::to_string(place), medal ? MEDALS[place - 1] : UITheme::MUTED, 52);
    row.add<AvatarView>(36.0f).setup(get_text(player, "avatar", "default")).fit(Fit::center, Fit::center);
    Label* name_label = add_text(row, get_text(player, "name"), UITheme::TEXT, 0);
    name_label->expand(true, false);
    name_label->set_clip_text(true);
    row.adopt(RankedUI::emblem(rank, 34)).fit(Fit::center, Fit::center);
    if (_narrow) row.add<Spacer>(Vec2(8, 0));                        // the emblem's quills reach past it
    auto& standing = row.add<Box>(_narrow, _narrow ? 0.0f : 16.0f);  // in two lines, so that names have room
    add_text(standing, RankedUI::rank_name(rank), RankedUI::tier_color(RankedUI::tier_in(rank)), _narrow ? 0 : 240)
        ->set_align(_narrow ? Align::begin : Align::center);
    add_text(standing, tr("ranked.record_n_n", get_int(player, "wins"), get_int(player, "losses")), UITheme::TEXT, 0);
    FocusKit::make_pressable(panel, [] {});  // so that keys and pad can scroll to it
    UIMotion::enter(panel, UIMotion::cascade(static_cast<int>(i), 0.03, 0.3), 14);
  }
}

}  // namespace qm
