#include "ui/progress/pass_track.h"

#include <algorithm>

#include "base/json.h"
#include "cardkit/livery.h"
#include "ui/progress/reward_thing.h"
#include "ui/scenery/lamp.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/palette.h"
#include "ui/toolkit/progress_ui.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr float THING = 92, DOT = 32, TOP = 8;
constexpr float RAIL = TOP + THING + DOT / 2 - 6;

}  // namespace

// The rail under the steps
class PassTrack::Rail : public Row {
 public:
  explicit Rail(int next) : Row(LINK), _next(next) {}
  float middle_of_next() const {  // steps with long words are wider; after the last one the whole rail is lit
    const auto& steps = children();
    return _next < static_cast<int>(steps.size()) ? steps[_next]->as_control()->rect().center().x : size().x;
  }
  void draw(Canvas& canvas) override {
    const float lit = middle_of_next();
    canvas.rect({0, RAIL, size().x, 3}, Color::hex("34325a"));
    canvas.rect({0, RAIL - 5, lit, 13}, Color::hex("ffcf52").with_alpha(0.12f));
    canvas.rect({0, RAIL, lit, 3}, Color::hex("ffcf52"));
    canvas.rect({0, RAIL, lit, 1}, Color::hex("fff3c8"));
    draw_lamp(canvas, {lit, RAIL - THING / 2}, {220, 200}, Palette::LAMP.with_alpha(0.4f));
  }

 private:
  const int _next;
};

class PassTrack::Dot : public Control {
 public:
  Dot(int step, int next) : _step(step), _next(next) {
    pointer = Pointer::ignore;
    set_minimum({DOT, DOT});
    fit(Fit::center, Fit::begin);
    const bool reached = step < next;
    Label& label = adopt(
        UITheme::text_label(reached ? "√" : std::to_string(step + 1), 15, reached ? UITheme::INK : UITheme::TEXT, 800));
    label.cover();
    label.set_align(Align::center, Align::center);
    if (step == next) ProgressUI::pulse(*this, 0.25f);
  }
  void draw(Canvas& canvas) override {
    const Vec2 middle = size() / 2;
    const bool reached = _step < _next, next = _step == _next;
    if (next) draw_lamp(canvas, middle, size() * 2.2f, UITheme::ACCENT.with_alpha(0.5f));
    canvas.disc(middle, DOT / 2, Livery::CUT);
    canvas.disc(middle, DOT / 2 - 2, reached || next ? Livery::GOLD : Palette::IRON);
    canvas.disc(middle, DOT / 2 - 5, reached ? UITheme::ACCENT : Livery::NIGHT);
  }

 private:
  const int _step, _next;
};

PassTrack::PassTrack(const Json& pass) : _next(static_cast<int>(get_int(pass, "step"))) {
  constexpr float TAKEN = 0.55f;
  name = "PassTrack";
  set_bars(Bar::automatic, Bar::off);
  auto& rail = add<Rail>(_next);
  _rail = &rail;
  const Json& rewards = get_list(pass, "rewards");
  for (int i = 0; i < get_int(pass, "steps", 1); ++i) {
    auto& node = rail.add<Column>(-6.0f);
    node.name = "Step_" + std::to_string(i + 1);
    node.set_minimum({NODE, 0});
    node.add<Spacer>(Vec2(0, TOP + 6));
    const Json reward = i < static_cast<int>(rewards.size()) ? rewards[i] : Json::object();
    auto& thing = node.add<RewardThing>(reward);
    thing.set_minimum({NODE, THING});
    thing.set_alpha(reward.empty() ? 0 : i < _next ? 0.34f : 1);
    node.add<Dot>(i, _next);
    node.add<Spacer>(Vec2(0, 20));
    if (!reward.empty()) {
      Panel& chip = node.adopt(ProgressUI::reward_chip(reward));
      chip.fit(Fit::center, Fit::begin);
      if (i < _next) chip.set_alpha(TAKEN);
    }
    node.add<Spacer>(Vec2(0, 18));          // above the scroll bar
    FocusKit::make_pressable(node, [] {});  // so that keys and pad can look at all of them
  }
}

void PassTrack::resized() {
  Scroll::resized();
  next_frame_call([this] { set_scroll({std::max(0.0f, _rail->middle_of_next() - size().x / 2), 0}); });
}

}  // namespace qm
