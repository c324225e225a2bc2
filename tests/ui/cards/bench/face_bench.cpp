// What card faces cost: composing a new one, and a frame with forty of them, resting, leaning and in a finish.
#include <GLES3/gl3.h>
#include <benchmark/benchmark.h>

#include "cardkit/card_kit.h"
#include "cardkit/kit_card_view.h"
#include "core/catalogue/card_db.h"
#include "scene/widgets.h"
#include "ui/cards/bench/bench_stage.h"
#include "ui/cards/card_face_lab.h"
#include "ui/cards/card_skins.h"

namespace qm {
namespace {

constexpr int FACES = 40;
constexpr float PIXELS = CardGeometry::CARD_SIZE.x;

// `state.range(0)`: 1 to read the card's picture from its file as well, as for a card that has not been seen yet.
void compose_face(benchmark::State& state) {
  stage().frame();
  const Cards& cards = CardDB::load_cards();
  size_t next = 0;
  for (auto _ : state) {
    state.PauseTiming();
    KitCard kit;
    CardSkins::setup(kit, {.card = cards[next++ % cards.size()]});
    if (!state.range(0))
      kit.face(PIXELS);
    else
      CardKit::textures().clear();
    FaceCache::clear();
    kit.set_title(kit.title() + " ");
    glFinish();
    state.ResumeTiming();
    benchmark::DoNotOptimize(kit.face(PIXELS));
    glFinish();
  }
}
BENCHMARK(compose_face)
    ->ArgName("reads_picture")
    ->Arg(0)
    ->Arg(1)
    ->Unit(benchmark::kMillisecond)
    ->MeasureProcessCPUTime()
    ->UseRealTime();

enum Pose { no_faces, resting, leaning, in_finish };  // the first tells what the empty screen costs

void draw_faces(benchmark::State& state) {
  Control& screen = stage().root().add<Control>();
  screen.cover();
  auto& ground = screen.add<ColorBox>(Color(0.05f, 0.04f, 0.1f));
  ground.cover();
  std::vector<CardFaceLab*> faces;
  for (int i = 0; i < (state.range(0) == no_faces ? 0 : FACES); ++i) {
    auto& cell = screen.add<Control>();
    cell.set_rect({Vec2(15 + 190.0f * float(i % 10), 15 + 262.0f * float(i / 10)), CardGeometry::CARD_SIZE});
    auto& face = cell.add<CardFaceLab>();
    face.outline_at_rest = false;
    const char* finish = state.range(0) == in_finish ? "holo" : "";
    faces.push_back(&face.setup(CardDB::load_cards()[i], true, {.sway = 0, .variant = finish}));
  }
  for (int i = 0; i < 4; ++i) stage().frame();
  int frame = 0;
  for (auto _ : state) {
    ground.set_color({0.05f, 0.04f, 0.1f + 0.001f * float(++frame % 2)});  // everything is drawn anew
    if (state.range(0) == leaning)
      for (CardFaceLab* face : faces) face->drive_tilt({0.5f, 0.01f * float(frame % 50)}, 0, true);
    stage().frame();
    glFinish();
  }
  screen.free_later();
  stage().frame();
}
BENCHMARK(draw_faces)
    ->ArgName("pose")
    ->DenseRange(no_faces, in_finish)
    ->Unit(benchmark::kMillisecond)
    ->MeasureProcessCPUTime()
    ->UseRealTime();

}  // namespace
}  // namespace qm
