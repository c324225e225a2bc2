// A place to draw without a window or a display server, for hidden stages and tests.
#pragma once

namespace qm {

// Makes it, once for the whole run, and makes it current. False where the system has none.
bool use_hidden_gl_context();

}  // namespace qm
