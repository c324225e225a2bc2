// Frames of the battle screen at 1920 x 1080, on an upright phone and on one held across: planning with a card in hand,
// and a whole turn as it is played back. The slowest frame is reported too; it must stay below 33 ms under software
// drawing, and no form may take longer than the wide one.
#include <cmath>
#include <numbers>

#include "base/platform.h"
#include "net/played_match.h"
#include "support/measure.h"
#include "ui/battle/battle_view.h"
#include "ui/battle/match_setup.h"
#include "ui/battle/turn_flow.h"
#include "ui/board/hand_fan.h"
#include "ui/toolkit/agents.h"
#include "ui/toolkit/screen_nav.h"

namespace qm {
namespace {

struct Window {
  const char* name;
  Vec2 pixels;
  float density;  // of phones; 0: no touch screen
};
constexpr Window WINDOWS[] = {
    {"wide", {1920, 1080}, 0}, {"upright", {1080, 1920}, 2.5f}, {"across", {2400, 1080}, 2.5f}};

struct Table {
  const Window& window;
  Stage stage{{.pixels = window.pixels, .hidden = true}};
  BattleView* screen;
  FrameTimes times;

  explicit Table(int64_t form) : window(WINDOWS[form]) {
    force_touch_device(window.density > 0);
    stage.device.mouse_is_finger = window.density > 0;
    if (window.density > 0) stage.device.scale = window.density;
    install_agents(stage);
    NextMatch::set({.kind = NextMatch::Kind::sandbox, .session = PlayedMatch{}.play()});
    auto view = std::make_unique<BattleView>();
    screen = view.get();
    ScreenNav::show(std::move(view));
    stage.run_for(4);  // every face is loaded
    glFinish();        // nothing of that is left to be drawn
  }
  void report(benchmark::State& state) const {
    times.report(state);
    state.SetLabel(window.name);
  }
};

// The card goes twice round the board: what it passes over differs.
constexpr int ROUND = 126;  // frames
void planning(benchmark::State& state) {
  Table table(state.range(0));
  const HandFan& hand = *table.screen->battle().ui.hand_box;
  const Vec2 from = hand.drawn_rect(0).center();
  table.stage.move_pointer(from);
  table.stage.press_pointer();
  float way = 0;
  for (auto _ : state) {
    table.stage.move_pointer(from + Vec2(std::sin(way) * 300, -300 + std::cos(way) * 200));
    way += 2 * std::numbers::pi_v<float> / ROUND;
    table.times.frame(table.stage);
  }
  table.report(state);
}
BENCHMARK(planning)->Unit(benchmark::kMillisecond)->Iterations(2 * ROUND)->DenseRange(0, 2);

void playback(benchmark::State& state) {
  Table table(state.range(0));
  table.screen->battle().flow().lock_pressed();
  for (auto _ : state) {
    if (!table.screen->battle().busy()) state.SkipWithError("the turn is over");
    table.times.frame(table.stage);
  }
  table.report(state);
}
BENCHMARK(playback)->Unit(benchmark::kMillisecond)->Iterations(300)->DenseRange(0, 2);

}  // namespace
}  // namespace qm
