// The system's window with its OpenGL ES context, its pointer, keys, touches and gamepads. Its library stays in
// window.cpp; stage_impl.h declares how the stage uses it.
#pragma once

#include "scene/stage_impl.h"

namespace qm::scene_detail {

void show_cursor(Window& window, Cursor cursor);
// Where a window opens: in the middle of the desktop that panels leave free, smaller in both directions when it would
// not fit there with its title.
Rect place_on_desktop(Vec2 wanted, const Rect& usable);
void follow_text_field(Window& window, const Control* focused);  // typed text, and the virtual keyboard of phones

}  // namespace qm::scene_detail
