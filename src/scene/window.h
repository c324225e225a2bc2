// The system's window with its OpenGL ES context, its pointer, keys, touches and gamepads. Its library stays in
// window.cpp; stage_impl.h declares how the stage uses it.
#pragma once

#include "scene/stage_impl.h"

namespace qm::scene_detail {

void show_cursor(Window& window, Cursor cursor);
void follow_text_field(Window& window, const Control* focused);  // typed text, and the virtual keyboard of phones

}  // namespace qm::scene_detail
