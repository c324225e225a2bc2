// The system's window with its OpenGL ES context, its pointer, keys, touches and gamepads. Its library stays in
// window.cpp; stage_impl.h declares how the stage uses it.
#pragma once

#include "scene/stage_impl.h"

namespace qm::scene_detail {

void show_cursor(Window& window, Cursor cursor);
// Where a window opens: in the middle of the part of the desktop that panels leave free, and smaller if it would not
// fit there with its title bar. One that may grow takes at least three quarters of the height or width.
Rect place_on_desktop(Vec2 wanted, const Rect& usable, bool may_grow = false);
void follow_text_field(Window& window, const Control* focused);  // turns on typed text and a phone's keyboard

}  // namespace qm::scene_detail
