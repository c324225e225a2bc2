#include "ui/progress/mission_row.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "cardkit/livery.h"
#include "core/i18n.h"
#include "core/player/reward_texts.h"
#include "ui/progress/reward_thing.h"
#include "ui/toolkit/palette.h"
#include "ui/toolkit/panel_art.h"
#include "ui/toolkit/progress_ui.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr float ROW_HEIGHT = 150;

// The place of the reward, which the lamp lights once it is earned.
class Niche : public Control {
 public:
  Niche(const Json& reward, bool ready) : _ready(ready) {
    pointer = Pointer::ignore;
    clip = Clip::rect;
    if (!reward.empty()) {
      const bool phone = TouchKit::is_upright_phone();  // where it is narrower
      add<RewardThing>(reward, ready).cover({phone ? 6.0f : 30, ready ? 10.0f : 26, phone ? 36.0f : 60, 16});
    }
  }
  void draw(Canvas& canvas) override {
    constexpr int RAYS = 30;
    const Vec2 area = size();
    const Color left = Color::hex(_ready ? "a8701f" : "1d1a3c"), gone = left.with_alpha(0);
    canvas.polygon({{0, 0}, {area.x * 0.4f, 0}, {area.x * 0.4f, area.y}, {0, area.y}},
                   {left.darkened(0.5f), left, left.darkened(0.3f), left.darkened(0.7f)});
    canvas.polygon({{area.x * 0.4f, 0}, {area.x, 0}, {area.x, area.y}, {area.x * 0.4f, area.y}},
                   {left, gone, gone, left.darkened(0.3f)});
    const Vec2 middle((area.x - 30) / 2, area.y * 0.6f);
    for (int i = 0; i < RAYS; ++i) {
      const float angle = 2 * std::numbers::pi_v<float> * static_cast<float>(i) / RAYS;
      const Vec2 way(std::cos(angle), std::sin(angle));
      const float room = (way.y < 0 ? middle.y : area.y - middle.y) / std::max(std::abs(way.y), 0.01f);
      const float reach = std::min({130.0f, room, middle.x / std::max(std::abs(way.x), 0.01f)});
      if (reach > 40)
        canvas.line(middle + way * 40, middle + way * reach, Palette::CANDLE.with_alpha(_ready ? 0.2f : 0.05f), 1.5f);
    }
    canvas.rect({20, area.y - 16, area.x - 70, 2}, Livery::GOLD);
  }

 private:
  const bool _ready;
};

}  // namespace

MissionRow::MissionRow(const Json& shown, Color color, const Options& options)
    : Panel(PanelArt::style("panel",
                            PanelArt::look_for(get_text(shown, "state") == "COMPLETED" ? UITheme::GOOD : color),
                            "normal", {6, 6, 20, 6})),
      mission(shown) {
  constexpr float CLAIMED = 0.6f;
  name = "Mission_" + get_text(mission, "id");
  if (_is("CLAIMED")) set_alpha(CLAIMED);
  const bool phone = TouchKit::is_upright_phone();
  auto& row = add<Row>(phone ? 10.0f : 18.0f);
  row.set_minimum({0, ROW_HEIGHT});
  const Json& rewards = get_list(mission, "rewards");
  row.add<Niche>(rewards.empty() ? Json::object() : rewards[0], !_is("ASSIGNED"))
      .set_minimum({phone            ? 130.0f
                    : options.narrow ? 180.0f
                                     : 250.0f,
                    0});

  auto& middle = row.add<Column>(10.0f);
  middle.expand();
  middle.set_align(Align::center);
  auto& head = middle.add<Row>(12.0f);
  Label& title = head.adopt(UITheme::text_label(mission_title(mission), 26, UITheme::TEXT, 800));
  title.set_wrap(Wrap::words);
  title.expand(true, false);
  _add_objectives(middle);
  auto& chips = middle.add<Flow>(8.0f, 6.0f);
  for (const Json& reward : rewards) chips.adopt(ProgressUI::reward_chip(reward, 16));
  if (get_int(mission, "stages", 1) > 1)  // a phone's title needs its whole line
    (phone ? static_cast<Container&>(chips) : head)
        .adopt(ProgressUI::chip(tr("missions.stage_n_n", get_int(mission, "stage", 1), get_int(mission, "stages", 1)),
                                UITheme::MUTED))
        .fit(Fit::end, Fit::center);
  _add_actions(row, options);
}

void MissionRow::_add_objectives(Column& in) {
  for (const Json& objective : get_list(mission, "objectives")) {
    const int64_t target = std::max<int64_t>(1, get_int(objective, "target", 1)), done = get_int(objective, "progress");
    const Color color = done >= target ? UITheme::GOOD : Color(0.45f, 0.8f, 1);
    auto& line = in.add<Row>(16.0f);
    line.adopt(ProgressUI::bar(color, static_cast<double>(done), static_cast<double>(target), 16, 0,
                               static_cast<double>(done)))
        .expand(true, false);
    Label& count = line.adopt(
        UITheme::text_label(fill("%d / %d", {done, target}), 19, done >= target ? color : UITheme::TEXT, 700));
    count.set_minimum({TouchKit::is_upright_phone() ? 0.0f : 100.0f, 0});
  }
}

void MissionRow::_add_actions(Row& in, const Options& options) {
  if (_is("CLAIMED")) {
    in.adopt(UITheme::text_label("√ " + tr("missions.claimed"), 22, UITheme::GOOD, 700)).fit(Fit::end, Fit::center);
    return;
  }
  const bool ready = _is("COMPLETED");
  auto& actions = in.add<Box>(options.narrow, 10.0f);
  actions.fit(Fit::end, Fit::center);
  claim = &actions.adopt(
      UITheme::button(tr("missions.claim"), ready ? UITheme::BUTTON_PRIMARY : UITheme::BUTTON_SECONDARY));
  claim->name = "Claim_" + get_text(mission, "id");
  const float least = TouchKit::is_upright_phone() ? 138 : 160;
  claim->set_minimum(ready ? Vec2(options.narrow ? 40 + least : 300, 84) : Vec2(least, 54));
  claim->override_font_size("font_size", ready ? 28 : 19);
  claim->set_disabled(!ready || options.busy);
  if (ready && !options.busy) ProgressUI::pulse(*claim, 0.16f);
  if (!options.may_swap || !_is("ASSIGNED")) return;
  swap = &actions.adopt(UITheme::button(tr("missions.swap"), UITheme::BUTTON_GHOST));
  swap->name = "Swap_" + get_text(mission, "id");
  swap->tooltip = tr("missions.swap_hint");
  swap->set_minimum({least, 54});
  swap->set_disabled(options.busy);
}

}  // namespace qm
