// How long a frame like the battle screen takes: 2,000 nodes, 40 cards kept as pictures, 300 texts, three layers over
// the whole window at 1920 x 1080.
#include <GLES3/gl3.h>
#include <benchmark/benchmark.h>

#include "base/random.h"
#include "scene/stage.h"
#include "scene/widgets.h"

namespace qm {
namespace {

constexpr int NODES = 2000, CARDS = 40, TEXTS = 300;
constexpr Vec2 CARD{150, 220};

struct Battle {
  Stage stage{{.pixels = {1920, 1080}, .hidden = true}};
  std::vector<Control*> cards;
  Control* pulse = nullptr;

  static TextureRef noise(int width, int height, uint8_t alpha) {
    Rng random(3);
    Image image(width, height);
    // Every fourth byte is the alpha, the rest is noise; the fixed seed gives the same picture on
    // each run.
    for (size_t i = 0; i < image.rgba.size(); ++i) image.rgba[i] = i % 4 == 3 ? alpha : uint8_t(random.next());
    return Texture::from_image(std::move(image));
  }

  Battle() {
    Control& screen = stage.root().add<Control>();
    screen.cover();
    for (uint8_t alpha : {255, 120, 60})
      screen.add<PictureBox>(noise(1920, 1080, alpha), PictureBox::Mode::stretch).cover();
    auto look = std::make_shared<FlatStyle>();
    look->fill = {0.1f, 0.1f, 0.2f, 0.8f}, look->border_color = {0.8f, 0.7f, 0.3f}, look->border = 1, look->radius = 6;
    // Five are counted ahead: the screen, its three layers and the pulse, which is added last.
    // Each text then counts two, panel and label, so the texts end at 605, the cards at 645, and
    // 1,355 small boxes fill up to 2,000. Change this number when another node is added.
    int count = 5;
    const auto cell = [](int i, int columns, Vec2 step) {
      // With 20 columns and a step of 94 x 68, number 25 stands in column 5 of row 1, at (490,
      // 88).
      return Vec2(20, 20) + Vec2(float(i % columns), float(i / columns)) * step;
    };
    for (int i = 0; i < TEXTS; ++i, count += 2) {
      auto& panel = screen.add<Panel>(look);
      panel.set_rect({cell(i, 20, {94, 68}), {88, 60}});
      panel.add<Label>("Order " + std::to_string(i));
    }
    const TextureRef face = noise(int(CARD.x), int(CARD.y), 255);
    for (int i = 0; i < CARDS; ++i, ++count) {
      auto& card = screen.add<PictureBox>(face, PictureBox::Mode::stretch);
      card.set_rect({cell(i, 10, {185, 255}), CARD});
      card.set_pivot(CARD / 2), card.set_rotation(0.02f * float(i % 7 - 3));
      cards.push_back(&card);
    }
    for (; count < NODES; ++count)
      screen.add<ColorBox>(Color(1, 1, 1, 0.3f)).set_rect({cell(count, 60, {31, 29}), {8, 8}});
    pulse = &screen.add<ColorBox>(Color(1, 0.8f, 0.3f, 0.5f));
    pulse->set_rect({900, 500, 60, 60});
    // These frames run before the timed loop, so the work of the first ones is not measured.
    for (int i = 0; i < 3; ++i) stage.frame();
  }
};

// Nothing moves.
void still(benchmark::State& state) {
  Battle battle;
  // glFinish() waits until the graphics card is done; without it the time would cover little more
  // than handing over the commands.
  for (auto _ : state) battle.stage.frame(), glFinish();
}
// One small thing pulses.
void pulsing(benchmark::State& state) {
  Battle battle;
  int frame = 0;
  // The alpha climbs from 0.30 to 0.79 in 50 frames and jumps back, so each frame differs from the
  // one before.
  for (auto _ : state) battle.pulse->set_alpha(0.3f + 0.01f * float(++frame % 50)), battle.stage.frame(), glFinish();
}
// All cards sway, everything is drawn anew.
void swaying(benchmark::State& state) {
  Battle battle;
  int frame = 0;
  for (auto _ : state) {
    ++frame;
    // All cards share one angle of at most 0.05 radians; a full sway takes about 63 frames.
    for (Control* card : battle.cards) card->set_rotation(0.05f * std::sin(float(frame) * 0.1f));
    battle.stage.frame(), glFinish();
  }
}
BENCHMARK(still)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();
BENCHMARK(pulsing)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();
BENCHMARK(swaying)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();

}  // namespace
}  // namespace qm
