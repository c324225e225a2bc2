/*
 * Shows one day's match beside the player's streak, and hands the match to the next scene when
 * Play is pressed. The constructor fixes the challenge and builds both halves with empty labels;
 * _fill then writes the texts from Economy's progress, and again once a member's data is
 * refreshed. After that _follow_time rewrites the countdown every second. The time left is shared
 * through _left, which the studs on the rival's panel read whenever they are drawn.
 */
#include "ui/progress/daily_challenge_screen.h"

#include "base/clock.h"
#include "cardkit/livery.h"
#include "core/i18n.h"
#include "core/player/economy.h"
#include "core/player/expedition.h"
#include "core/player/opponent_texts.h"
#include "net/local_session.h"
#include "net/next_match.h"
#include "ui/cards/card_view.h"
#include "ui/cards/hero_card.h"
#include "ui/choices/board_schematic.h"
#include "ui/progress/candle_row.h"
#include "ui/progress/card_stand.h"
#include "ui/progress/lip_studs.h"
#include "ui/scenery/country.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/progress_ui.h"
#include "ui/toolkit/screen_header.h"
#include "ui/toolkit/text_line.h"
#include "ui/toolkit/ui_motion.h"

namespace qm {

namespace {

struct TwistTexts {
  std::string_view twist, name, about;
};
// Text keys for each twist. The first entry also serves for a twist that is not in the table, so
// standard has to stay first.
constexpr TwistTexts TWIST_KEYS[] = {
    {"standard", "daily.twist_standard", "daily.twist_standard_desc"},
    {"veteran", "daily.twist_veteran", "daily.twist_veteran_desc"},
    {"expert", "daily.twist_expert", "daily.twist_expert_desc"},
    {"no_objectives", "daily.twist_no_objectives", "daily.twist_no_objectives_desc"},
    {"novice_rival", "daily.twist_novice_rival", "daily.twist_novice_rival_desc"},
};
const TwistTexts& texts_of(std::string_view twist) {
  for (const TwistTexts& texts : TWIST_KEYS)
    if (texts.twist == twist) return texts;
  return TWIST_KEYS[0];
}

// The hours of the day on the panel's lip: those that are left shine.
std::vector<LipStud> hours(int seconds_left) {
  constexpr int HOURS = 24;
  // Rounds the time left up to whole hours, so an hour that has begun still counts. 5400 seconds
  // count as 2 hours, which makes stud 22 the present one; a full day gives 0, and 0 seconds give
  // 24, where no stud is present.
  const int present = HOURS - (seconds_left + 3599) / 3600;
  std::vector<LipStud> studs;
  for (int hour = 0; hour < HOURS; ++hour)
    studs.push_back({Livery::GOLD,
                     hour == present ? LipStud::PRESENT
                     : hour % 6 == 0 ? LipStud::LARGE
                                     : LipStud::SMALL,
                     hour < present});
  return studs;
}

void report(int64_t day, bool won) {
  // With a recorder set, the result goes there and Economy is not called.
  if (DailyChallengeScreen::recorder) return DailyChallengeScreen::recorder(day, won);
  TaskScope begun;  // the request outlives this function
  begun.start([day, won]() -> Task<> { co_await Economy::record_daily(day, won); });
}

}  // namespace

DailyChallengeScreen::DailyChallengeScreen(int64_t shown_day)
    : RoadScreen("daily.title", PORTRAIT_WIDTH, return_scene),
      challenge(DailyChallenge::for_day(shown_day < 0 ? DailyChallenge::today() : shown_day)),
      _shown_day(shown_day) {
  auto& margin = body->add<Margin>(Sides(24, 26, 24, 24));
  margin.expand();
  _parts = &margin.add<Row>(30.0f);
  _build_rival();
  _build_side();
  // Needs both halves: it writes the labels of the side, and the countdown may redraw the rival's
  // panel.
  _fill();
  apply_layout(size());
  start(_follow_time());
  at_end_of_step([this] { FocusKit::grab(_play); });
}

// Asked anew at each call, so it moves on when the day turns, while challenge stays the one made
// in the constructor.
int64_t DailyChallengeScreen::day() const { return _shown_day < 0 ? DailyChallenge::today() : _shown_day; }

// ---- Building ----

void DailyChallengeScreen::_build_rival() {
  Panel& panel = _parts->adopt(ProgressUI::card_panel(UITheme::ACCENT));
  panel.name = "Rival";
  panel.expand().set_stretch(1.4f);
  // Reads _left at every drawing, so a redraw of the panel is enough to move the studs on.
  panel.on_draw.connect([this, &panel](Canvas& canvas) { draw_lip_studs(canvas, panel.size().x, hours(_left)); });
  _rival = &panel;
  // Added before the row, so that the landscape lies behind the card and the texts; it takes no
  // pointer input. The anchors below keep it to the left 60 percent of this layer.
  auto& behind = panel.add<Control>();
  behind.pointer = Pointer::ignore;
  auto& land = behind.add<Country>();
  land.set_anchors(0, 0, 0.6f, 1);
  land.set_offsets(0, 0, 0, 0);
  auto& row = panel.add<Row>(30.0f);
  auto hero = std::make_unique<HeroCard>(Expedition::deck_of(challenge.opponent), CardDB::load_cards());
  // Has to be read before the hero is moved into the stand. The same card chooses the landscape,
  // and a hero without a view falls back to no_card.
  const CardRef card = hero->view ? hero->view->def : no_card();
  land.show_card(card);
  auto& stand = row.add<Margin>(Sides(0, 0, 0, 40)).expand().add<CardStand>(card, std::move(hero), 2.6f);
  stand.set_minimum({300, 480});
  // The panel already shows the land of this card, so the stand leaves out its own.
  stand.hide_land();
  stand.set_lit(true);
  UIMotion::enter(stand, 0.05);  // a large card takes a moment to be drawn

  auto& lines = row.add<Column>(12.0f);
  lines.expand();
  lines.set_align(Align::center);
  Label& rival =
      lines.adopt(UITheme::title_label(tr("daily.rival_deck_n", computer_deck_name(challenge.opponent)), 38));
  rival.set_wrap(Wrap::words);
  add_line(lines, tr("daily.own_deck_n", computer_deck_name(challenge.own_deck)), 22, UITheme::TEXT, {.wrap = true});
  auto& board = lines.add<Flow>(16.0f, 6.0f);
  board.adopt(UITheme::text_label(tr("daily.board_n", BoardLayout::display_name(challenge.board)), 22, UITheme::TEXT));
  board.add<BoardSchematic>(BoardLayout::get_layout(challenge.board), 1.0f, true).fit(Fit::begin, Fit::center);
  add_line(lines, tr("daily.level_n", level_text(challenge.level)), 22, UITheme::TEXT, {.wrap = true});
  lines.add<Separator>();
  const TwistTexts& twist = texts_of(challenge.twist);
  add_line(lines, tr("daily.twist_n", tr(twist.name)), 28, UITheme::ACCENT, {.weight = 800, .wrap = true});
  add_line(lines, tr(twist.about), 20, UITheme::MUTED.lightened(0.3f), {.wrap = true});
}

void DailyChallengeScreen::_build_side() {
  auto& side = _parts->add<Column>(14.0f);
  side.name = "Side";
  side.expand();
  side.set_align(Align::center);
  // This label and the others below start empty: _fill and _fill_countdown write them, so new data
  // changes the texts without building the side again.
  _date = &add_line(side, "", 26, UITheme::ACCENT, {.weight = 800, .wrap = true});
  _candles = &side.add<CandleRow>();
  auto& streaks = side.add<Row>(30.0f);
  streaks.fit(Fit::center, Fit::begin);
  _streak = &streaks.adopt(UITheme::title_label("", 52));
  _best = &streaks.adopt(UITheme::text_label("", 22, UITheme::MUTED.lightened(0.25f), 600));
  _best->fit(Fit::fill, Fit::center);
  _status = &add_line(side, "", 22, UITheme::TEXT, {.weight = 600, .wrap = true});
  _countdown = &add_line(side, "", 20, UITheme::MUTED, {.wrap = true});
  for (Label* line : {_date, _status, _countdown}) line->set_align(Align::center);
  side.add<Spacer>(Vec2(0, 10));
  _play = &side.adopt(UITheme::button("", UITheme::BUTTON_PRIMARY, [this] { start_play(); }));
  _play->name = "Play";
  _play->set_minimum({0, 96});
  _play->override_font_size("font_size", 34);
  header->claim_for_foot(side);
}

void DailyChallengeScreen::fit_body(Vec2 room) { _parts->set_vertical(is_tall()); }

// ---- Texts ----

void DailyChallengeScreen::_fill() {
  const DailyProgress progress = Economy::daily_progress();
  const int64_t today = day();
  const int streak = DailyChallenge::streak(progress, today);
  const bool done = DailyChallenge::done(progress, today);
  _date->set_text(tr("daily.date_n", DailyChallenge::day_label(today)));
  _candles->show_streak(streak, done);
  _streak->set_text(tr("daily.streak_n", streak));
  _best->set_text(tr("daily.best_n", progress.best_streak));
  // Guests see the same status with a note on a line of its own below it.
  const std::string note = Economy::signed_member() ? "" : "\n" + tr("daily.guest_note");
  _status->set_text(tr(done ? "daily.status_done" : "daily.status_open") + note);
  _play->set_text(tr(done ? "daily.play_again" : "daily.play"));
  header->refresh();
  _fill_countdown();
}

void DailyChallengeScreen::_fill_countdown() {
  // A screen opened for a fixed day shows a full day that never runs down.
  const int left = _shown_day < 0 ? DailyChallenge::seconds_left(unix_time()) : DailyChallenge::SECONDS_PER_DAY;
  // exchange stores the new time and returns the old one, so the panel is redrawn only when the
  // whole hours differ: from 7200 to 7199, but not from 7199 to 7198. Updating the label each
  // second stays cheap this way.
  if (std::exchange(_left, left) / 3600 != left / 3600) _rival->redraw();  // the studs count hours
  // 5025 seconds become 01:23:45: 5025 / 3600 = 1, 83 minutes % 60 = 23, and 45 seconds remain.
  _countdown->set_text(tr("daily.next_in_n", fill("%02d:%02d:%02d", {left / 3600, left / 60 % 60, left % 60})));
}

Task<> DailyChallengeScreen::_follow_time() {
  // The constructor has already filled the texts from the data at hand. Members get them again
  // after the refresh, and their countdown starts ticking only then; guests go straight to the
  // loop.
  if (Economy::signed_member()) {
    co_await Economy::refresh();
    _fill();
  }
  while (true) {
    co_await seconds(1);
    _fill_countdown();
  }
}

// ---- Playing ----

// The result counts for the day on which Play was pressed, whatever day the screen shows.
void DailyChallengeScreen::start_play() {
  // The match must be set before go changes the scene. The callback holds the day by value and not
  // the screen, so it does not depend on the screen still being there when the match ends. The day
  // is taken here, at the press, so a match that runs past the turn of the day still counts for
  // the day it began.
  NextMatch::set({.kind = NextMatch::Kind::daily,
                  .session = LocalSession::prepared(DailyChallenge::prepare(challenge)),
                  .names = {"", computer_deck_name(challenge.opponent)},
                  .deck = CardDB::deck_from_names(CardDB::load_cards(), Expedition::deck_of(challenge.own_deck)),
                  .return_scene = std::string(SCENE),
                  .return_label = tr("daily.back_to"),
                  .on_finished = [today = day()](bool won, int, int) { report(today, won); }});
  go(NextMatch::SCENE);
}

}  // namespace qm
