/*
 * Works out how far an item is mastered and builds the views of it. MasteryProgress::of() joins
 * the player's record with the configured levels, and the stars, the bar and the panel draw from
 * its result. The panel adds the objectives of the current level, the copies needed for the last
 * one and the list of rewards.
 */
#include "ui/detail/mastery_views.h"

#include <algorithm>

#include "core/i18n.h"
#include "core/player/economy.h"
#include "core/player/progression_data.h"
#include "ui/detail/info_parts.h"
#include "ui/toolkit/progress_ui.h"

namespace qm {

namespace {

void add_objective(Column& in, const Json& objective) {
  const bool done = get_bool(objective, "done");
  // A target of at least 1 keeps the bar from an empty range. Progress is cut at the target, so 7
  // of 5 shows as 5/5.
  const int64_t target = std::max<int64_t>(1, get_int(objective, "target"));
  const int64_t progress = std::min(get_int(objective, "progress"), target);
  const Color tone = done ? UITheme::GOOD : ProgressUI::STAR_ON;
  const std::string key = "mastery." + get_text(objective, "id");

  Row& row = in.add<Row>(8);
  row.name = "Objective";
  InfoParts::line(row, done ? "√" : "◇", 16, done ? UITheme::GOOD : UITheme::MUTED);
  // An objective whose id has no text of its own gets the general one. The least widths here and
  // at the count line up the bars of successive rows.
  InfoParts::line(row, tr(I18n::has_text(key) ? key : "mastery.play"), 16, done ? UITheme::GOOD : UITheme::TEXT)
      .set_minimum({190, 0});
  row.adopt(ProgressUI::bar(tone, static_cast<double>(progress), static_cast<double>(target), 8)).expand(true, false);
  InfoParts::line(row, fill("%d/%d", {progress, target}), 14, UITheme::MUTED).set_minimum({56, 0});
}

void add_reward(Column& in, const Json& reward, int level) {
  constexpr float SIZE = 14;
  const int at = static_cast<int>(get_int(reward, "level"));
  const bool reached = at <= level;
  Row& row = in.add<Row>(8);
  row.set_alpha(reached ? 0.6f : 1);
  row.adopt(ProgressUI::chip(fill(reached ? "√ %d" : "★ %d", {at}), ProgressUI::STAR_ON, reached, SIZE));
  // The copy is stripped of the level and the badge, which have chips of their own, so that
  // reward_chip() gets only the rest. For a reward that is just a badge nothing remains, and that
  // chip is left out.
  Json rest = reward;
  rest.erase("level");
  const bool badge = get_bool(rest, "badge");
  rest.erase("badge");
  if (!rest.empty()) row.adopt(ProgressUI::reward_chip(rest, SIZE));
  if (badge) row.adopt(ProgressUI::chip("★ " + tr("collection.reward_badge"), ProgressUI::STAR_ON, false, SIZE));
}

// Of free items and rewards there are no further copies: their last level asks for none.
int needed_copies(const std::string& item) {
  // Zero makes can_invest() false and keeps the line about copies out of the panel.
  if (ProgressionData::is_free(item) || ProgressionData::reward_only(item)) return 0;
  return static_cast<int>(get_int(ProgressionData::config("mastery"), "final_level_copies"));
}

}  // namespace

MasteryProgress MasteryProgress::of(const std::string& item) {
  // The & belongs to `config` and `totals` only; `held` is a copy.
  const Json &config = ProgressionData::config("mastery"), held = Economy::mastery(item),
             &totals = get_list(config, "level_xp");
  MasteryProgress progress;
  progress.levels = static_cast<int>(get_int(config, "levels"));
  // A stored level outside the configured range is pulled into it, so the stars and the reads of
  // `totals` below stay within bounds.
  progress.level = std::clamp(static_cast<int>(get_int(held, "level")), 0, progress.levels);
  progress.xp = get_int(held, "xp");
  // Without a table of totals, floor 0 and next 1 remain from the defaults, which still gives
  // bar() a range to divide by.
  if (totals.empty()) return progress;
  const auto total = [&](int at) {
    const Json& entry = totals[std::min(static_cast<size_t>(at), totals.size() - 1)];
    return entry.is_number() ? entry.get<int64_t>() : 0;
  };
  // Entry i holds the total at which level i + 1 begins. With totals of 100, 300 and 600, level 1
  // runs from 100 to 300, and level 0 from 0 to 100.
  progress.floor = progress.level == 0 ? 0 : total(progress.level - 1);
  // At the last level the index is held at the last entry, so both ends would be 600; the + 1
  // makes next 601. bar() divides by the difference, which must not be zero.
  progress.next = std::max(total(progress.level), progress.floor + 1);
  return progress;
}

std::unique_ptr<Control> MasteryViews::stars(const std::string& item, float font_size) {
  if (!Economy::limited()) return nullptr;
  const MasteryProgress progress = MasteryProgress::of(item);
  auto row = ProgressUI::stars(progress.level, progress.levels, font_size);
  row->name = "MasteryStars";
  row->pointer = Pointer::pass;
  row->tooltip = tr("collection.mastery_level", progress.level, progress.levels);
  if (!progress.maxed()) row->tooltip += "\n" + tr("collection.mastery_xp", progress.xp, progress.next);
  return row;
}

// The bar covers the current level only: 150 points between 100 and 300 fill a quarter. At the
// last level it is full whatever the points.
std::unique_ptr<ProgressBar> MasteryViews::bar(const MasteryProgress& progress, float height) {
  auto made = ProgressUI::plain_bar(progress.maxed() ? ProgressUI::XP : ProgressUI::STAR_ON);
  made->set_minimum({0, height});
  made->fit(Fit::fill, Fit::center);
  const auto done = static_cast<float>(progress.xp - progress.floor);
  made->set_value(progress.maxed() ? 1
                                   : std::clamp(done / static_cast<float>(progress.next - progress.floor), 0.0f, 1.0f));
  return made;
}

// Both conditions matter: a spare copy is of no use once enough are invested, and items that need
// none fail the second test.
bool MasteryViews::can_invest(const std::string& item) {
  return Economy::copies(item) > 0 && Economy::invested(item) < needed_copies(item);
}

std::unique_ptr<Control> MasteryViews::panel(const std::string& item) {
  const MasteryProgress progress = MasteryProgress::of(item);
  const Json &config = ProgressionData::config("mastery"), held = Economy::mastery(item);
  auto panel = ProgressUI::card_panel(ProgressUI::STAR_ON, progress.maxed());
  panel->name = "MasteryPanel";
  Column& column = panel->add<Column>(10);
  Row& head = column.add<Row>(10);
  InfoParts::line(head, tr("collection.mastery_level", progress.level, progress.levels), 20, ProgressUI::STAR_ON)
      .expand(true, false);
  head.adopt(ProgressUI::stars(progress.level, progress.levels, 22));

  if (progress.maxed()) {
    InfoParts::wrapped(column, tr("collection.mastery_max"), 16, ProgressUI::STAR_ON);
  } else {
    column.adopt(bar(progress, 12));
    InfoParts::wrapped(column, tr("collection.mastery_xp", progress.xp, progress.next), 15, UITheme::MUTED);
  }
  // The copies count only for the step to the last level, so the line appears one level before it:
  // at level 4 of 5, for example.
  if (const int needed = needed_copies(item); needed > 0 && progress.level == progress.levels - 1) {
    const int invested = Economy::invested(item);
    InfoParts::wrapped(column, tr("collection.final_level_needs", invested, needed), 15,
                       invested >= needed ? UITheme::GOOD : UITheme::MUTED);
  }
  if (const Json& objectives = get_list(held, "objectives"); !objectives.empty() && !progress.maxed()) {
    // The first objective speaks for the whole list; its level stands in the heading, or 1 if it
    // has none.
    const int64_t level = get_int(objectives[0], "missionLevel", 1);
    InfoParts::wrapped(column, tr("collection.mastery_objectives_n", level), 16, UITheme::TEXT);
    for (const Json& objective : objectives) add_objective(column, objective);
  }
  InfoParts::wrapped(column, tr("collection.mastery_rewards"), 16, UITheme::TEXT);
  Column& rewards = column.add<Column>(4);
  rewards.name = "MasteryRewards";
  for (const Json& reward : get_list(config, "rewards")) add_reward(rewards, reward, progress.level);
  return panel;
}

}  // namespace qm
