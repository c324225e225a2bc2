#include "ui/progress/missions_screen.h"

#include <algorithm>
#include <cstdlib>

#include "base/text.h"
#include "core/i18n.h"
#include "core/player/cosmetics.h"
#include "core/player/progression_data.h"
#include "core/player/reward_texts.h"
#include "platform/steam_platform.h"
#include "platform/telemetry.h"
#include "scene/stage.h"
#include "ui/cards/avatar_view.h"
#include "ui/cards/card_back_view.h"
#include "ui/coach/tutorial_director.h"
#include "ui/detail/picker_parts.h"
#include "ui/progress/mission_row.h"
#include "ui/progress/pass_track.h"
#include "ui/progress/reward_thing.h"
#include "ui/scenery/lamplight.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/progress_ui.h"
#include "ui/toolkit/screen_header.h"
#include "ui/toolkit/sfx.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_motion.h"
#include "ui/toolkit/ui_theme.h"
#include "ui/toolkit/ui_widgets.h"

namespace qm {

namespace {

struct Group {
  std::string_view distribution, title;
  Color color;
};
constexpr Group GROUPS[] = {{"DAILY", "missions.group_daily", {0.45f, 0.8f, 1}},
                            {"WEEKLY", "missions.group_weekly", {0.6f, 0.85f, 0.45f}},
                            {"MONTHLY", "missions.group_monthly", {0.85f, 0.6f, 1}},
                            {"PERMANENT", "missions.group_permanent", {1, 0.72f, 0.3f}}};

Color color_of(std::string_view distribution) {
  for (const Group& group : GROUPS)
    if (group.distribution == distribution) return group.color;
  return UITheme::ACCENT;
}

int count(const Json& missions, std::string_view distribution, std::string_view state = "") {
  return static_cast<int>(std::count_if(missions.begin(), missions.end(), [&](const Json& mission) {
    return get_text(mission, "distribution") == distribution && (state.empty() || get_text(mission, "state") == state);
  }));
}

int rank_of(const Json& mission) {  // what can be claimed comes first, what was claimed last
  const std::string state = get_text(mission, "state");
  return state == "COMPLETED" ? 0 : state == "CLAIMED" ? 2 : 1;
}

constexpr int PAID_LAYER = 120;  // for rewards that fly over the screen

const Json& shown_missions() { return get_list(Economy::missions, "missions"); }

}  // namespace

// What to show

std::string MissionsScreen::first_tab(const Json& missions) {
  for (const char* state : {"COMPLETED", ""})
    for (const Group& group : GROUPS)
      if (count(missions, group.distribution, state) > 0) return std::string(group.distribution);
  return std::string(GROUPS[0].distribution);
}

std::optional<LevelReward> MissionsScreen::next_level_reward(int level) {
  std::optional<LevelReward> next;
  for (const auto& [key, value] : get_record(ProgressionData::config("account"), "level_rewards").items()) {
    const int at = std::atoi(key.c_str());
    if (at <= level || (next && next->level < at)) continue;
    const std::string reward = value.get<std::string>(), kind = reward.substr(0, reward.find(':'));
    const std::string id = kind.size() < reward.size() ? reward.substr(kind.size() + 1) : "";
    next = {at, kind, id, kind == "avatar" ? Cosmetics::avatar_name(id) : Cosmetics::back_name(id)};
  }
  return next;
}

// Building

MissionsScreen::MissionsScreen() : RoadScreen("missions.title", PORTRAIT_WIDTH, return_scene) {
  name = "MissionsScreen";
  add<Lamplight>().move_to(1);  // on the backdrop
  const float side = page_side();
  auto& column = body->add<Margin>(Sides(side, 16, side, 28)).add<Column>(14.0f);
  add_status(column);
  _told = &column.add<Column>(10.0f);
  _account = &column.add<Column>(0.0f);
  _pass = &column.add<Column>(0.0f);
  _tabs = &column.add<Row>(8.0f);
  _list = &column.add<Column>(12.0f);
  _list->name = "Missions";
  _redraw();
  apply_layout(size());
}

MissionsScreen::~MissionsScreen() = default;

void MissionsScreen::entered() {
  invite_guests(SCENE);
  Economy::signed_member() ? start(_load()) : _meet_coach();
}

void MissionsScreen::_meet_coach() {
  if (auto* coach = TutorialDirector::attach_screen(
          *this, "missions", [this](std::string_view target) { return target == "missions" ? _list : nullptr; }))
    _coach = *coach;
}

Task<> MissionsScreen::_load() {
  tell(tr("collection.loading"));
  co_await Economy::refresh_missions();
  const Json paid = Economy::take_auto_claimed();
  if (!Economy::limited() || !paid.empty()) co_await Economy::refresh();
  tell("");
  if (!_tab_chosen) _tab.clear();  // the tab that opened before the answer may be the wrong one
  _redraw();
  show_auto_claimed(paid);
  _meet_coach();
}

void MissionsScreen::fit_body(Vec2 room) {
  const bool narrow = is_tall();
  if (std::exchange(_narrow, narrow) != narrow) once_at_end_of_step("rows", [this] { _redraw(); });
}

void MissionsScreen::_redraw() {
  const Control* focused = Stage::get().focused();
  const std::string before = focused ? focused->name : "";
  header->refresh();
  if (const auto* bar = find_as<ProgressBar>("PassBar")) _pass_shown = bar->value();  // it may still be growing
  if (const auto* bar = find_as<ProgressBar>("LevelBar")) _level_shown = bar->value();
  for (Control* box : {static_cast<Control*>(_account), static_cast<Control*>(_pass), static_cast<Control*>(_tabs),
                       static_cast<Control*>(_list)})
    box->clear();
  if (Economy::limited()) _add_account();
  if (Economy::missions.empty()) return;
  const Json& pass = get_record(Economy::missions, "pass");
  if (!pass.empty()) _add_pass(pass);
  const Json& missions = shown_missions();
  SteamPlatform::instance()->mirror_missions(missions);
  if (count(missions, _tab) == 0) _tab = first_tab(missions);
  _add_tabs(missions);
  _add_rows(missions);
  _keep_focus(before);
}

// After a rebuild the focus goes to the control in the old one's place, else to the next reward. It never goes to a
// button to swap, where a hasty second press would lose a mission.
void MissionsScreen::_keep_focus(const std::string& before) {
  at_end_of_step([this, before] {
    if (Stage::get().focused() || FocusKit::open_modal()) return;
    Control* next = before.empty() ? nullptr : find_as<Control>(before);
    if (next && FocusKit::can_focus(*next)) return FocusKit::grab(next);
    next = find_as<Control>("Tab_" + _tab);
    for (const MissionRow* row : _list->all<MissionRow>())
      if (row->claim && !row->claim->disabled()) {
        next = row->claim;
        break;
      }
    FocusKit::grab(next);
  });
}

void MissionsScreen::_add_account() {
  auto& card = _account->add<Row>(18.0f);
  card.name = "Account";
  card.adopt(UIWidgets::badge(std::to_string(Economy::level()), ProgressUI::XP, 30, 72)).fit(Fit::begin, Fit::center);
  auto& progress = card.add<Column>(5.0f);
  progress.expand().set_stretch(1.2f);
  progress.set_align(Align::center);
  progress.adopt(UITheme::title_label(tr("missions.account_level_n", Economy::level()), 25));
  progress.adopt(ProgressUI::level_bar(14, _level_shown)).name = "LevelBar";
  const ProgressUI::LevelProgress xp = ProgressUI::level_progress();
  progress.adopt(UITheme::text_label(tr("missions.xp_n_n", xp.xp, xp.needed), 17, UITheme::TEXT, 600));

  const bool phone = TouchKit::is_upright_phone();
  if (const std::optional<LevelReward> next = next_level_reward(Economy::level())) {
    auto& reward = (phone ? static_cast<Control&>(*_account) : card).add<Row>(10.0f);
    reward.name = "NextLevelReward";
    if (next->kind == "avatar")
      reward.add<AvatarView>(52.0f).setup(next->id).fit(Fit::center, Fit::center);
    else
      reward.add<CardBackView>().setup(next->id).fit(Fit::center, Fit::center).set_minimum({50, 70});
    reward.adopt(ProgressUI::chip(tr("missions.next_level_reward_n_s", next->level, next->name), UITheme::ACCENT))
        .fit(Fit::begin, Fit::center);
  }
  if (phone) return;  // the purse stands in the header
  auto& wallet = card.add<Box>(_narrow, 8.0f);
  wallet.expand(!_narrow, false).fit(Fit::end, Fit::center);
  wallet.set_align(Align::end);
  wallet.adopt(ProgressUI::chip("◆ " + tr("missions.reward_gold", Economy::gold()), ProgressUI::GOLD, false, 17));
  wallet.adopt(ProgressUI::chip("✦ " + tr("missions.reward_dust", Economy::dust()), ProgressUI::DUST, false, 17));
}

void MissionsScreen::_add_pass(const Json& pass) {
  const int64_t steps = get_int(pass, "steps", 1), step = get_int(pass, "step"),
                per = std::max<int64_t>(1, get_int(pass, "pointsPerStep", 100));
  const int64_t points = step >= steps ? per : get_int(pass, "points") % per;
  Panel& panel = _pass->adopt(ProgressUI::card_panel(UITheme::ACCENT, true));
  panel.name = "Pass";
  auto& column = panel.add<Column>(8.0f);
  auto& head = column.add<Row>(14.0f);
  head.adopt(UITheme::title_label(tr("missions.pass_season_n", get_int(pass, "season", 1)), 23));
  head.adopt(ProgressUI::chip("⏱ " + tr("missions.ends_in_s", ProgressUI::time_left(get_int(pass, "endsAt"))),
                              UITheme::MUTED))
      .fit(Fit::begin, Fit::center);
  const auto now = static_cast<double>(points);
  Row& now_line = TouchKit::is_upright_phone() ? column.add<Row>(14.0f) : head;
  ProgressBar& bar = now_line.adopt(
      ProgressUI::bar(UITheme::ACCENT, now, static_cast<double>(per), 16, 0, _pass_shown * static_cast<double>(per)));
  bar.name = "PassBar";
  bar.expand(true, false);
  now_line.adopt(
      UITheme::text_label(step < steps ? tr("missions.pass_points_n_n", points, per) : tr("missions.pass_complete"), 18,
                          UITheme::TEXT, 700));
  column.add<PassTrack>(pass);
}

void MissionsScreen::_add_tabs(const Json& missions) {
  _tabs->set_vertical(_narrow);
  const bool phone = TouchKit::is_upright_phone();  // there they share the width
  Container& tabs = phone ? static_cast<Container&>(_tabs->add<Row>(6.0f)) : _tabs->add<Flow>(8.0f, 8.0f);
  tabs.expand(true, false);
  auto& notes = _tabs->add<Row>(8.0f);
  notes.fit(_narrow ? Fit::begin : Fit::end, Fit::center);
  for (const Group& group : GROUPS) {
    const std::string id(group.distribution);
    if (count(missions, id) == 0) continue;
    const int ready = count(missions, id, "COMPLETED");
    const std::string text = tr(group.title) + (ready > 0 ? "  •" + std::to_string(ready) : "");
    Button& tab = tabs.adopt(choice_button(text));
    tab.set_pressed(id == _tab);
    tab.on_pressed.connect([this, id, &tab] {
      tab.set_pressed(true);
      choose_tab(id);
    });
    tab.name = "Tab_" + id;
    tab.set_minimum({phone ? 0.0f : TouchKit::is_phone() ? 150.0f : 170.0f, 46});
    tab.expand(phone, false);
    tab.override_font_size("font_size", 18);
    if (ready > 0 && id != _tab) ProgressUI::pulse(tab, 0.2f);
  }
  const auto add_chip = [&notes](const std::string& text) {
    notes.adopt(ProgressUI::chip(text, UITheme::MUTED, false, 16));
  };
  for (const Json& mission : missions) {
    const int64_t ends = get_int(mission, "expiresAt");
    if (get_text(mission, "distribution") != _tab || ends == 0) continue;
    add_chip("⏱ " + tr("missions.renews_in_s", ProgressUI::time_left(ends)));
    break;
  }
  if (_tab == "DAILY") add_chip("↻ " + tr("missions.swaps_left_n", get_int(Economy::missions, "swapsLeft")));
}

void MissionsScreen::_add_rows(const Json& missions) {
  std::vector<Json> rows;
  for (const Json& mission : missions)
    if (get_text(mission, "distribution") == _tab) rows.push_back(mission);
  std::stable_sort(rows.begin(), rows.end(), [](const Json& a, const Json& b) { return rank_of(a) < rank_of(b); });
  const bool may_swap = _tab == "DAILY" && get_int(Economy::missions, "swapsLeft") > 0;
  for (size_t i = 0; i < rows.size(); ++i) {
    auto& row =
        _list->add<MissionRow>(rows[i], color_of(_tab), MissionRow::Options{_request.busy(), may_swap, _narrow});
    if (row.claim) row.claim->on_pressed.connect([this, &row] { claim(row); });
    if (row.swap) row.swap->on_pressed.connect([this, id = get_text(rows[i], "id")] { swap(id); });
    if (_rows_enter && rank_of(rows[i]) < 2)  // claimed ones stay faint
      UIMotion::enter(row, UIMotion::cascade(static_cast<int>(i), 0.05, 0.4), 18);
  }
  _rows_enter = false;
}

void MissionsScreen::show_auto_claimed(const Json& entries) {
  if (entries.empty()) return;
  int64_t gold = 0, dust = 0, packs = 0;
  for (const Json& entry : entries) {
    const Json& granted = get_record(entry, "granted");
    gold += get_int(granted, "gold"), dust += get_int(granted, "dust");
    for (const auto& pack : get_record(granted, "packs").items()) packs += pack.value().get<int64_t>();
  }
  Panel& banner = _told->adopt(ProgressUI::card_panel(UITheme::ACCENT, true));
  banner.name = "AutoClaimed";
  auto& row = banner.add<Flow>(10.0f, 6.0f);
  row.adopt(UITheme::text_label(tr("missions.auto_claimed_n", entries.size()), 21, UITheme::ACCENT, 700));
  if (gold > 0) row.adopt(ProgressUI::reward_chip({{"gold", gold}}, 17));
  if (dust > 0) row.adopt(ProgressUI::reward_chip({{"dust", dust}}, 17));
  if (packs > 0) row.adopt(ProgressUI::reward_chip({{"type", "PACK"}, {"amount", packs}}, 17));
  UIMotion::enter(banner, 0.1, 18);
}

// What the player does

void MissionsScreen::choose_tab(const std::string& distribution) {
  if (distribution == _tab) return;
  _tab = distribution;
  _tab_chosen = true;
  _rows_enter = true;
  _redraw();
}

void MissionsScreen::claim(const MissionRow& row) {
  if (_request.busy() || !row.claim) return;
  const Rect button = row.claim->global_rect();
  start(_claim(get_text(row.mission, "id"), row.mission, button.position + button.size / 2,
               Ref<Control>(const_cast<MissionRow&>(row)), row.claim));
}

// Where "Claim" has just been, the next row may have its "Swap": a press in a hurry would lose a mission.
void MissionsScreen::swap(const std::string& mission) {
  if (!_request.busy() && Stage::get().time() >= _swaps_from) start(_swap(mission));
}

// A refusal can mean that the mission has ended while the screen was open. Then the new ones are shown, and what the
// server has paid for the old ones.
Task<EconomyOutcome> MissionsScreen::_act(Task<EconomyOutcome> action) {
  const EconomyOutcome outcome = co_await action;
  const bool outdated = starts_with(outcome.code, "MISSION_");
  if (outcome.ok || outdated) co_await Economy::refresh_missions();
  show_auto_claimed(Economy::take_auto_claimed());
  co_return outcome;
}

Task<> MissionsScreen::_swap(std::string id) { co_await _request.ask(_act(Economy::swap_mission(id))); }

Task<> MissionsScreen::_claim(std::string id, Json mission, Vec2 from, Ref<Control> row, Button* pressed) {
  co_await _request.ask(_pay(std::move(id), std::move(mission), from, row), pressed);
}

// Other missions wait until the player has seen what was paid.
Task<EconomyOutcome> MissionsScreen::_pay(std::string id, Json mission, Vec2 from, Ref<Control> row) {
  constexpr double SHOWN = 0.45, HASTE = 1;
  const EconomyOutcome claimed = co_await _act(Economy::claim_mission(id));
  if (claimed.ok) {
    Sfx::play("coin");
    Telemetry::track("economy", "mission_claimed", {{"mission", id}});
    mission["state"] = "CLAIMED";
    SteamPlatform::instance()->mirror_missions(Json::array({mission}));
    if (_coach) _coach->notify("mission_claimed");
    if (UIMotion::enabled()) {
      std::vector<std::string> texts;
      for (const Json& reward : get_list(mission, "rewards")) texts.push_back("+" + reward_text(reward));
      _celebrate(texts, from, row);
      _fill_purse(get_list(mission, "rewards"), row);
      co_await seconds(SHOWN);
    }
  }
  _swaps_from = Stage::get().time() + HASTE;
  co_return claimed;
}

// The reward jumps from its rail to the purse in the header.
void MissionsScreen::_fill_purse(const Json& rewards, const Ref<Control>& row) {
  constexpr float ARRIVES = 0.22f;  // of its size
  const std::vector<RewardThing*> things = row ? row->all<RewardThing>() : std::vector<RewardThing*>();
  if (things.empty() || rewards.empty()) return;
  const Color kind = ProgressUI::reward_color(rewards[0]);
  const Control* purse = kind == ProgressUI::GOLD   ? header->gold_label
                         : kind == ProgressUI::DUST ? header->dust_label
                                                    : header->name_label;
  const Rect from = things.front()->global_rect(), to = purse->global_rect();
  things.front()->set_alpha(0);
  auto& flying = add<RewardThing>(rewards[0]);
  flying.set_rect({to_local(from.position), to_local(from.end()) - to_local(from.position)});
  flying.set_layer(PAID_LAYER);
  tween(flying)
      .to(0.5, shift_of(flying), to_local(to.center()) - to_local(from.center()))
      .curve(Curve::sine_in_out)
      .with()
      .to(0.5, qm::zoom_of(flying), Vec2(ARRIVES, ARRIVES))
      .call([&flying] { flying.free_later(); });
}

// The texts of the rewards rise from the button.
void MissionsScreen::_celebrate(const std::vector<std::string>& texts, Vec2 from, const Ref<Control>& row) {
  constexpr Color FLASH{1.9f, 1.7f, 1};
  if (row) {
    row->tint = FLASH;
    tween(*row).to(0.5, tint_of(*row), Color(1, 1, 1));
  }
  for (size_t i = 0; i < texts.size(); ++i) {
    Label& text = adopt(UITheme::text_label(texts[i], 26, UITheme::ACCENT, 800));
    text.name = "Paid";
    text.override_color("outline_color", {0, 0, 0, 0.85f});
    text.override_number("outline_size", 6);
    text.pointer = Pointer::ignore;
    text.set_layer(PAID_LAYER);
    const Vec2 needs = text.minimum_size();
    text.set_rect({to_local(from) - Vec2(needs.x / 2, needs.y / 2 + 20 + 32 * static_cast<float>(i)), needs});
    text.set_alpha(0);
    tween(text)
        .wait(0.12 * static_cast<double>(i))
        .to(0.12, alpha_of(text), 1.0f)
        .with()
        .to(0.9, shift_of(text), {0, -70})
        .curve(Curve::cubic_out)
        .to(0.35, alpha_of(text), 0.0f)
        .call([&text] { text.free_later(); });
  }
}

}  // namespace qm
