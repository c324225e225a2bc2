// For benchmarks of whole screens: a window, how long frames take, and what the program holds.
#pragma once

#include <GLES3/gl3.h>
#include <benchmark/benchmark.h>
#include <unistd.h>

#include <algorithm>
#include <ctime>
#include <fstream>
#include <functional>
#include <vector>

#include "base/clock.h"
#include "scene/containers.h"
#include "scene/stage.h"
#include "ui/toolkit/screen_nav.h"

namespace qm {

inline Stage& stage() {
  static Stage one{{.pixels = {1920, 1080}, .hidden = true}};
  return one;
}

inline double draw_ms() {
  const double begun = steady_seconds();
  stage().frame();
  glFinish();
  return (steady_seconds() - begun) * 1000;
}

// Times of a stage's frames until they are drawn. `main_most_ms`, the longest time on the main thread, and `cpu_ms`,
// the mean time on all processors, are meaningful on a busy machine too.
class FrameTimes {
 public:
  // While the shade between two screens is closed, nothing moves: only how long that lasts counts, as `closed_ms`.
  void frame_of_change(Stage& stage) {
    if (ScreenNav::shade_alpha() < 1) return frame(stage);
    const double begun = steady_seconds();
    stage.frame();
    glFinish();
    _closed += steady_seconds() - begun;
  }
  // `press`: what the player does at its beginning
  void frame(Stage& stage, const std::function<void()>& press = nullptr) {
    const double begun = steady_seconds(), all = _seconds_of(CLOCK_PROCESS_CPUTIME_ID),
                 main = _seconds_of(CLOCK_THREAD_CPUTIME_ID);
    if (press) press();
    stage.frame();
    glFinish();
    _main_most = std::max(_main_most, _seconds_of(CLOCK_THREAD_CPUTIME_ID) - main);
    _cpu += _seconds_of(CLOCK_PROCESS_CPUTIME_ID) - all;
    _frames.push_back(steady_seconds() - begun);
  }
  void report(benchmark::State& state) const {
    state.counters["slowest_ms"] = *std::max_element(_frames.begin(), _frames.end()) * 1000;
    state.counters["over_33_ms"] =
        static_cast<double>(std::count_if(_frames.begin(), _frames.end(), [](double took) { return took > 0.033; }));
    state.counters["main_most_ms"] = _main_most * 1000;
    state.counters["cpu_ms"] = _cpu * 1000 / static_cast<double>(_frames.size());
    if (_closed > 0) state.counters["closed_ms"] = _closed * 1000;
  }

 private:
  static double _seconds_of(clockid_t clock) {
    timespec now{};
    clock_gettime(clock, &now);
    return static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec) * 1e-9;
  }

  std::vector<double> _frames;  // seconds
  double _main_most = 0, _cpu = 0, _closed = 0;
};

inline double memory_mb() {
  std::ifstream file("/proc/self/statm");
  double all = 0, resident = 0;
  file >> all >> resident;
  return resident * static_cast<double>(sysconf(_SC_PAGESIZE)) / 1e6;
}

// Scrolls through a whole list, each time from its beginning: how long its frames take, and what stays in memory.
inline void scroll_through(benchmark::State& state, Scroll& list) {
  constexpr int FRAMES = 300;
  std::vector<double> memory;
  double worst = 0, all = 0;
  int slow = 0;
  for (auto _ : state) {
    for (int i = 0; i <= FRAMES; ++i) {
      list.set_scroll({0, list.scroll_range().y * static_cast<float>(i) / FRAMES});
      const double took = draw_ms();
      worst = std::max(worst, took), all += took, slow += took > 1000.0 / 30;
    }
    memory.push_back(memory_mb());
    list.set_scroll({});
    draw_ms();
  }
  state.counters["worst_ms"] = worst;
  state.counters["above_33_ms"] = slow;
  state.counters["mean_ms"] = all / (FRAMES * static_cast<double>(memory.size()));
  state.counters["memory_mb"] = memory.front();
  state.counters["memory_again_mb"] = memory.back();
}

}  // namespace qm
