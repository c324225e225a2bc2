// A screen full of the interface's parts at rest, at 1920 x 1080: backdrop, header, 80 buttons, 40 frames, a grid of
// 500 cells, and one glow that never stands still. The counter tells how often a frame asks for memory.
#include <benchmark/benchmark.h>

#include <cstdlib>
#include <new>

#include "core/i18n.h"
#include "scene/stage.h"
#include "ui/toolkit/glow_overlay.h"
#include "ui/toolkit/lazy_grid.h"
#include "ui/toolkit/panel_art.h"
#include "ui/toolkit/progress_ui.h"
#include "ui/toolkit/screen_header.h"
#include "ui/toolkit/ui_theme.h"

namespace {
// Counts the calls of operator new since the program began, so a measurement takes the difference
// between two readings.
size_t allocations = 0;
}

// Replaces the program's global operator new. Zero bytes become one, because new must return a
// valid pointer where malloc(0) may give null. The standard array form ends up here and is counted
// too.
[[gnu::noinline]] void* operator new(size_t size) {
  ++allocations;
  if (void* memory = std::malloc(size ? size : 1)) return memory;
  throw std::bad_alloc();
}
// Memory comes from malloc above, so both forms of delete must hand it to free.
[[gnu::noinline]] void operator delete(void* memory) noexcept { std::free(memory); }
[[gnu::noinline]] void operator delete(void* memory, size_t) noexcept { std::free(memory); }

namespace qm {
namespace {

void fill(Control& screen) {
  screen.set_theme(UITheme::make());
  auto& back = screen.add<ColorBox>(UITheme::BG);
  back.cover();
  PanelArt::dress_backdrop(&back);
  auto& columns = screen.add<Row>(40);
  columns.cover();
  ScreenHeader::attach(screen, columns, "Rest", [] {});
  auto& buttons = columns.add<Grid>(8, 14, 14);
  for (int i = 0; i < 80; ++i)
    buttons.adopt(UITheme::button("Order " + std::to_string(i), UITheme::BUTTON_VARIANTS[static_cast<size_t>(i) % 4]));
  auto& frames = columns.add<Grid>(4, 24, 24);
  for (int i = 0; i < 40; ++i) {
    auto& panel =
        frames.add<Panel>(PanelArt::style(i % 2 ? "panel" : "modal", PanelArt::LOOKS[static_cast<size_t>(i) % 8]));
    panel.set_minimum({90, 70});
    panel.adopt(ProgressUI::stars(i % 6, 5));
  }
  auto& scroll = columns.add<Scroll>();
  scroll.expand();
  auto& grid = scroll.add<LazyGrid>(20, 20);
  // The builder captures the number by value, since the grid may call it long after this loop has
  // ended.
  for (int i = 0; i < 500; ++i)
    grid.add_cell([i] {
      auto cell = ProgressUI::card_panel(UITheme::ACCENT);
      cell->set_minimum({100, 120});
      cell->add<Label>(std::to_string(i));
      return cell;
    });
}

void frame(benchmark::State& state, bool glow) {
  Stage stage{{.pixels = {1920, 1080}, .hidden = true}};
  I18n::start();
  auto& screen = stage.root().add<Control>();
  screen.cover();
  fill(screen);
  if (glow) {
    auto& lit = screen.add<Control>();
    lit.set_rect({600, 500, 200, 60});
    lit.add<GlowOverlay>().snap_to(UITheme::HIGHLIGHT, 1);
  }
  // One second passes first, so that building and settling the screen do not count as the cost of
  // a frame at rest.
  stage.run_for(1);
  const size_t before = allocations;
  for (auto _ : state) stage.frame();
  // The total is divided by the number of iterations: 600 requests in 200 frames are reported as
  // 3.
  state.counters["allocations"] =
      benchmark::Counter(static_cast<double>(allocations - before), benchmark::Counter::kAvgIterations);
}
BENCHMARK_CAPTURE(frame, at_rest, false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(frame, with_a_glow, true)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace qm
