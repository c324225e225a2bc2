// The page for developers: every container, widget, style, text form, clip, layer, shader, particle kind and curve of
// the stage at a glance. In a window it can also be played with.
#pragma once

#include <functional>
#include <vector>

#include "scene/control.h"

namespace qm {

// One field of the page: `fill` puts the things to see into a control of at least this size.
struct StageSample {
  const char* title;
  Vec2 size;
  std::function<void(Control& into)> fill;
};
std::vector<StageSample> widget_samples();   // stage_widgets.cpp
std::vector<StageSample> drawing_samples();  // stage_drawing.cpp
std::vector<StageSample> space_samples();    // stage_space.cpp

}  // namespace qm
